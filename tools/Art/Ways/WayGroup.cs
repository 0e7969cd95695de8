namespace Orvane.Art.Ways;

internal sealed class WayGroup : ArtGroup
{
    public override string Name => "Ways";

    public override string[] Inputs => ["tools/Art/Places/Kit", "tools/Art/Places/Site.cs", "tools/Art/Places/Site.Writing.cs"];

    public override void Make(ArtOutput output)
    {
        Parallel.ForEach(Way.All, way => new Trail(way, Country.Of(way)).Compose().Write(output));
        foreach (var way in Way.All.DistinctBy(way => way.Place))
            Gates.Write(output, way.Place, Country.Of(way));
    }
}
