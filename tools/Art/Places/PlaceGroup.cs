global using static Orvane.Art.Places.Measures;

namespace Orvane.Art.Places;

internal sealed class PlaceGroup : ArtGroup
{
    public override string Name => "Places";

    public override void Make(ArtOutput output)
    {
        Func<Site>[] places =
        [
            Arena.Compose,
            Battlefield.Compose,
            Town.Compose, Fields.Compose, Ice.Compose, Ember.Compose, Dungeon.Compose, Tower.Compose, Hall.Compose, Muster.Compose,
            TailorsCorner.Compose, Shrine.Compose, Keep.InMeadows, Keep.InSnow, Keep.InAshes,
            Court.Compose, Valour.Compose,
        ];
        Parallel.ForEach(places, compose => compose().Write(output));
        output.Write("models/places/seat.glb", Seat.Model());
        output.Write("models/places/ember_roost.glb", Roost.Model());
    }
}
