using static Orvane.Game.KQ_ClassType;

namespace Orvane.Game.Tests;

public sealed class RaidHelperTests
{
    /// <summary>
    /// Players take two helpers of different classes along, and could not tell them apart by the same name.
    /// </summary>
    [Fact]
    public void Raid_helpers_of_different_classes_never_have_the_same_name()
    {
        using var game = new GameClient();

        var bursters = DrawAllNames(burster);
        var sabers = DrawAllNames(saber);
        var blades = DrawAllNames(blade);

        Assert.Empty(bursters.Intersect(sabers));
        Assert.Empty(bursters.Intersect(blades));
        Assert.Empty(sabers.Intersect(blades));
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
