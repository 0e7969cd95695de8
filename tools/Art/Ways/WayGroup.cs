using Orvane.Art.Campaign;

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
            where chapter.Season != null
            from stage in Stage.AllOf(chapter).DistinctBy(stage => stage.Scenery)
            where stage.Scenery != stage.Way.Name
            select new Trail(stage.Scenery, stage.Way, Country.Of(chapter.Season!));
        var trails = Way.All.Select(way => new Trail(way.Name, way, Country.Of(way))).Concat(seasonal);
        Parallel.ForEach(trails.ToList(), trail => trail.Compose().Write(output));
        Emblems.Write(output);
        foreach (var way in Way.All.DistinctBy(way => way.Place))
            Gates.Write(output, way.Place, Country.Of(way));
    }
}
