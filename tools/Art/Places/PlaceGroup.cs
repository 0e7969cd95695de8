global using static Orvane.Art.Places.GroundMath;
using Orvane.Art.Ways;

namespace Orvane.Art.Places;

/// <summary>
/// Generates the models and templates of the town, the arenas and other places. WayGroup generates the campaign's
/// routes.
/// </summary>
internal sealed class PlaceGroup : ArtGroup
{
    /// <summary>
    /// Files with code that other groups also use to build places. These groups add the files to their
    /// <see cref="ArtGroup.Inputs"/>, so that they run again when the code changes.
    /// </summary>
    public static readonly string[] BuildingCode =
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
        Parallel.ForEach(places, build => build().Write(output));

        // Some stages of the campaign, the sieges, take place here around a landmark. Players cannot walk through the
        // landmark, so sieges need their own template of the ground, NAME_siege_land.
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
            var landmark = Route.ForArena(place.Name).LandmarkSpots.Single();
            site.WriteLand(output, $"{place.Name}_siege_land", obstacle: landmark.Footprint);
        });

        output.Write("models/places/seat.glb", Seat.CreateModel());
        output.Write("models/places/ember_roost.glb", Roost.CreateModel());
    }
}
