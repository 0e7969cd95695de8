using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Checks links, which show players where to get a resource. Each link must lead either to a type of stage or to a tab
/// of the shop.
/// </summary>
internal sealed class LinkRule : TableRule
{
    protected override void Check()
    {
        foreach (var link in Tables[KQ_ChartType.LinkResource])
        {
            // An unused column must contain -1. The game reads an empty cell as 0, which is a valid value.
            bool leadsToStage = link.Int("iStageType") >= 0;
            bool leadsToShop = link.Int("iShopTabType") >= 0;
            Require(leadsToStage != leadsToShop, link, "Exactly one of iStageType and iShopTabType must be -1");
        }
    }
}
