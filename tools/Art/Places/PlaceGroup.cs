/*
 * Builds the places and writes their models to the output. Generate first handles the places that
 * need only their own files, then the campaign places, which also get a second land file for a
 * siege, and last two separate models. Each place is built and written by the same parallel task.
 */
global using static Orvane.Art.Places.GroundMath;
using Orvane.Art.Ways;

namespace Orvane.Art.Places;

internal sealed class PlaceGroup : ArtGroup
{
    /// <summary>
    /// For the Inputs of other groups that build with Site, so that the shared sources are listed
    /// once.
    /// </summary>
    public static readonly string[] InputsForGroupsThatUseSite =
    [
        "tools/Art/Places/Kit",
        "tools/Art/Places/GroundMath.cs",
        "tools/Art/Places/Palette.cs",
        "tools/Art/Places/Polygon.cs",
        "tools/Art/Places/Site.cs",
        "tools/Art/Places/Site.Writing.cs",
        "tools/Art/Places/WalkableGround.cs",
    ];

    public override string Name => "Places";

    public override string[] Inputs => ["tools/Art/Ways/Route.cs", "tools/Art/Landmarks/LandmarkParts.cs"];

    public override void Generate(ArtOutput output)
    {
        Func<Site>[] places =
        [
            Arena.Build,
            Battlefield.Build,
            Town.Build,
            Hall.Build,
            Muster.Build,
            TailorsCorner.Build,
            Shrine.Build,
            Court.Build,
            Valour.Build,
            Territory.BuildField,
            Territory.BuildSnows,
            Territory.BuildCrater,
            Territory.BuildStormgate,
            Territory.BuildLongnight,
            Territory.BuildWyrmsSeat,
        ];
        // The builders run at the same time, so they must not change shared state without a lock.
        // The call returns when all have finished.
        Parallel.ForEach(places, build => build().Write(output));

        (string Name, Func<Site> Build)[] campaignPlaces =
        [
            ("fields", Fields.Build),
            ("ice", Ice.Build),
            ("ember", Ember.Build),
            ("dungeon", Dungeon.Build),
            ("tower", Tower.Build),
        ];
        Parallel.ForEach(campaignPlaces, place =>
        {
            var site = place.Build();
            site.Write(output);

            // The name must suit Route.ForArena as well as the file name. Single throws unless the
            // route has exactly one landmark spot.
            var landmark = Route.ForArena(place.Name).LandmarkSpots.Single();
            site.WriteLand(output, $"{place.Name}_siege_land", extraObstacle: landmark.Footprint);
        });

        output.Write("models/places/seat.glb", Seat.CreateModel());
        output.Write("models/places/ember_roost.glb", Roost.CreateModel());
    }
}
