using Orvane.Art.Campaign;
using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>
/// Generates the routes of the campaign. Also generates their gates, the emblems on the ground of clearings, and the
/// breakable objects.
/// </summary>
internal sealed class WayGroup : ArtGroup
{
    public override string Name => "Ways";

    public override string[] Inputs =>
        [
            CampaignPlan.File,
            "tools/Art/Campaign/CampaignPlan.cs",
            "tools/Art/Campaign/Stage.cs",
            .. PlaceGroup.BuildingCode,
        ];

    public override void Generate(ArtOutput output)
    {
        List<RouteScenery> sceneries =
        [
            .. Route.All.Select(route => new RouteScenery(route.Name, route, RouteStyle.For(route))),
            .. SceneriesOfChapters(CampaignPlan.Read(output.Repository)),
        ];
        Parallel.ForEach(sceneries, scenery => scenery.Build().Write(output));
        Emblems.Write(output);
        Breakables.Write(output);
        foreach (var route in Route.All.DistinctBy(route => route.Place))
            Gates.Write(output, route.Place, RouteStyle.For(route));
    }

    /// <summary>
    /// Returns the sceneries for chapters that have their own style. They show the same routes with other colours and
    /// plants.
    /// </summary>
    private static IEnumerable<RouteScenery> SceneriesOfChapters(CampaignPlan plan) =>
        plan
            .Chapters.Where(chapter => chapter.HasStages)
            .SelectMany(chapter => Stage.AllOf(chapter).DistinctBy(stage => stage.SceneryName))
            .Where(stage => stage.OwnStyle != null)
            .Select(stage => new RouteScenery(stage.SceneryName, stage.Route, stage.OwnStyle!));
}
