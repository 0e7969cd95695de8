using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// A link leads either to a stage kind or to a shop tab. An empty cell reads as 0, which is both a kind and a tab.
/// </summary>
internal sealed class LinkRule : TableRule
{
    protected override void Check()
    {
        foreach (var link in Tables[KQ_ChartType.LinkResource])
        {
            Require(
                (link.Int("iStageType") < 0) != (link.Int("iShopTabType") < 0),
                link,
                "Exactly one of iStageType and iShopTabType must be -1"
            );
        }
    }
}
