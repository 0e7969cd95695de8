using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// A link tells players where they get a resource: in a kind of stage or in a tab of the shop. The other column must be
/// -1. If it were empty, the game would read it as 0, which is a valid stage type and a valid tab.
/// </summary>
internal sealed class LinkRule : TableRule
{
    protected override void Check()
    {
        foreach (var link in Tables[KQ_ChartType.LinkResource])
        {
            bool leadsToStage = link.Int("iStageType") >= 0;
            bool leadsToShop = link.Int("iShopTabType") >= 0;
            Require(leadsToStage != leadsToShop, link, "Exactly one of iStageType and iShopTabType must be -1");
        }
    }
}
