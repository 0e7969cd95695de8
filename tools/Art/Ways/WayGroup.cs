using Orvane.Art.Campaign;
using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal sealed class WayGroup : ArtGroup
{
    public override string Name => "Ways";

    public override string[] Inputs =>
        [Plan.File, "tools/Art/Places/Kit", "tools/Art/Places/Site.cs", "tools/Art/Places/Site.Writing.cs"];

    public override void Make(ArtOutput output)
    {
        var seasonal =
            from chapter in Plan.Read(output.Repository).Chapters
            where chapter.HasStages
            from stage in Stage.AllOf(chapter).DistinctBy(stage => stage.Scenery)
            where stage.Country != null
            select new Trail(stage.Scenery, stage.Way, stage.Country!);
        var trails = Way.All.Select(way => new Trail(way.Name, way, Country.Of(way))).Concat(seasonal);
        Parallel.ForEach(trails.ToList(), trail => trail.Compose().Write(output));
        Emblems.Write(output);
        Breakables.Write(output);
        foreach (var way in Way.All.DistinctBy(way => way.Place))
            Gates.Write(output, way.Place, Country.Of(way));
    }
}
