using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Checks the links that show players where to get a resource: in a type of stage, or in a tab of the shop. The column
/// that a link does not use must be -1. If it were empty, the game would read 0, which is a valid stage type and tab.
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
