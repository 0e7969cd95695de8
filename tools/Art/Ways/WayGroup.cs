/*
 * Draws up a scenery for each route and for stages with a style of their own, writes them in
 * parallel, then adds emblems, breakables and one set of gates per place.
 */
using Orvane.Art.Campaign;
using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal sealed class WayGroup : ArtGroup
{
    public override string Name => "Ways";

    public override string[] Inputs =>
        [
            CampaignPlan.File,
            "tools/Art/Campaign/CampaignPlan.cs",
            "tools/Art/Campaign/Stage.cs",
            .. PlaceGroup.InputsForGroupsThatUseSite,
        ];

    public override void Generate(ArtOutput output)
    {
        List<RouteScenery> sceneries =
        [
            .. Route.All.Select(route => new RouteScenery(route.Name, route, RouteStyle.For(route))),
            .. SceneriesWithOwnStyle(CampaignPlan.Read(output.Repository)),
        ];
        // Sceneries run in no set order, so none may rely on another's result, and the output must
        // take calls from several threads.
        Parallel.ForEach(sceneries, scenery => scenery.Build().Write(output));
        Emblems.Write(output);
        Breakables.Write(output);
        // The first route listed for a place sets the style of its gates.
        foreach (var route in Route.All.DistinctBy(route => route.Place))
            Gates.Write(output, route.Place, RouteStyle.For(route));
    }

    /// <summary>
    /// Names are made distinct before styles are checked, so the first stage of a name decides for
    /// its chapter.
    /// </summary>
    private static IEnumerable<RouteScenery> SceneriesWithOwnStyle(CampaignPlan plan) =>
        plan
            .Chapters.Where(chapter => chapter.HasGeneratedStages)
            .SelectMany(chapter => Stage.AllOf(chapter).DistinctBy(stage => stage.SceneryName))
            .Where(stage => stage.OwnStyle != null)
            .Select(stage => new RouteScenery(stage.SceneryName, stage.Route, stage.OwnStyle!));
}
