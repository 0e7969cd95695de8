global using static Orvane.Art.Places.GroundMath;
using Orvane.Art.Ways;

namespace Orvane.Art.Places;

internal sealed class PlaceGroup : ArtGroup
{
    public override string Name => "Places";

    public override string[] Inputs => ["tools/Art/Ways/Route.cs", "tools/Art/Landmarks/LandmarkParts.cs"];

    public override void Make(ArtOutput output)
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
        Parallel.ForEach(places, compose => compose().Write(output));

        // Where the campaign fights too, a landmark stands on the ground.
        (string Name, Func<Site> Compose)[] arenas =
        [
            ("fields", Fields.Build),
            ("ice", Ice.Build),
            ("ember", Ember.Build),
            ("dungeon", Dungeon.Build),
            ("tower", Tower.Build),
        ];
        Parallel.ForEach(arenas, arena =>
        {
            var site = arena.Compose();
            site.Write(output);
            site.WriteLand(
                output,
                $"{arena.Name}_siege_land",
                without: Route.ForArena(arena.Name).LandmarkSpots.Single().Footprint
            );
        });
        output.Write("models/places/seat.glb", Seat.CreateModel());
        output.Write("models/places/ember_roost.glb", Roost.CreateModel());
    }
}
