global using static Orvane.Art.Places.Measures;
using Orvane.Art.Ways;

namespace Orvane.Art.Places;

internal sealed class PlaceGroup : ArtGroup
{
    public override string Name => "Places";

    public override string[] Inputs => ["tools/Art/Ways/Way.cs", "tools/Art/Landmarks/Parts.cs"];

    public override void Make(ArtOutput output)
    {
        Func<Site>[] places =
        [
            Arena.Compose,
            Battlefield.Compose,
            Town.Compose,
            Hall.Compose,
            Muster.Compose,
            TailorsCorner.Compose,
            Shrine.Compose,
            Court.Compose,
            Valour.Compose,
            Keep.Field,
            Keep.Snows,
            Keep.Crater,
            Keep.Stormgate,
            Keep.Longnight,
            Keep.WyrmsSeat,
        ];
        Parallel.ForEach(places, compose => compose().Write(output));

        // Where the campaign fights too, a landmark stands on the ground.
        (string Name, Func<Site> Compose)[] arenas =
        [
            ("fields", Fields.Compose),
            ("ice", Ice.Compose),
            ("ember", Ember.Compose),
            ("dungeon", Dungeon.Compose),
            ("tower", Tower.Compose),
        ];
        Parallel.ForEach(arenas, arena =>
        {
            var site = arena.Compose();
            site.Write(output);
            site.WriteLand(output, $"{arena.Name}_siege_land", without: Way.Arena(arena.Name).Plots.Single().Footprint);
        });
        output.Write("models/places/seat.glb", Seat.Model());
        output.Write("models/places/ember_roost.glb", Roost.Model());
    }
}
