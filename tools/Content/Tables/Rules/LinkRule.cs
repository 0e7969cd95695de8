using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Checks the links that show players where to get a resource. A link leads either to a type of stage or to a tab of
/// the shop. The other column must be -1, because the game reads an empty cell as 0, which is a valid type and tab.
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
