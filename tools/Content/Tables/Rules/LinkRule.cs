using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Checks the links that tell players where to get a resource: in a kind of stage, or in a tab of the shop. One column
/// is set, and the other must be -1. An empty cell would count as 0, which is a valid stage type and a valid tab.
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
