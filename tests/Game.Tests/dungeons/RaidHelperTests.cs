/*
 * Creates helper rows of three classes repeatedly, and compares the sets of localized names that
 * they get.
 */
using static Orvane.Game.KQ_ClassType;

namespace Orvane.Game.Tests;

public sealed class RaidHelperTests
{
    [Fact]
    public void Bursters_and_blades_among_the_raid_helpers_share_eight_names_and_sabers_have_four_others()
    {
        using var game = new GameClient();

        // Each call draws 200 times. If eight names are equally likely, the chance of missing one
        // is about 8 × (7/8)^200, or 2 in 100 billion.
        var bursters = DrawAllNames(burster);
        var sabers = DrawAllNames(saber);
        var blades = DrawAllNames(blade);

        Assert.Equal(8, bursters.Count);
        // Both are sets, so the order of the draws does not matter.
        Assert.Equal(bursters, blades);
        Assert.Equal(4, sabers.Count);
        Assert.Empty(sabers.Intersect(bursters));
    }

    /// <summary>Loads the helper of a class so often that all possible names are drawn.</summary>
    private static HashSet<string> DrawAllNames(KQ_ClassType heroClass) =>
        [
            .. Enumerable
                .Range(0, 200)
                .Select(_ => TestTables.CreateRow<KQ_RaidHelperData>($"iID={(int)heroClass}").a_strNickNameKEY)
                .Select(key => Localization.Get(key)),
        ];
}
