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
            from stage in Stage.AllOf(chapter).DistinctBy(stage => stage.SceneryName)
            where stage.OwnStyle != null
            select new RouteScenery(stage.SceneryName, stage.Route, stage.OwnStyle!);
        var trails = Route.All.Select(way => new RouteScenery(way.Name, way, RouteStyle.For(way))).Concat(seasonal);
        Parallel.ForEach(trails.ToList(), trail => trail.Build().Write(output));
        Emblems.Write(output);
        Breakables.Write(output);
        foreach (var way in Route.All.DistinctBy(way => way.Place))
            Gates.Write(output, way.Place, RouteStyle.For(way));
    }
}
