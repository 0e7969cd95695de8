namespace Orvane.Game.Tests;

public sealed class RepeatSummaryTests : IDisposable
{
    private readonly ScreenClient client = new();
    private readonly KQ_ContinuityReward run = new()
    {
        m_lExp = 6000,
        m_lBonusExp = 1500,
        m_lGold = 24000,
        m_lItemSellGold = 1280,
    };

    public RepeatSummaryTests() => KQ_AccountMGR.a_inst.a_vContinuityReward = run;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(true, 1, 1)]
    [InlineData(false, 0, 1)]
    [InlineData(false, 1, 0)]
    public void The_summary_is_not_shown_while_runs_continue_or_if_nothing_was_earned(
        bool goesOn,
        long gold,
        long experience
    )
    {
        (KQ_GameMGR.a_bConsecutivelyFlag, run.m_lGold, run.m_lExp) = (goesOn, gold, experience);

        client.Screen.OnCheckContinuityExploreRsult();

        Assert.Equal((0, run), (client.Popups, KQ_AccountMGR.a_inst.a_vContinuityReward));
    }

    [Theory]
    [InlineData(255, false)]
    [InlineData(0x0102, true)]
    public void The_summary_of_repeated_runs_shows_totals_once_and_is_discarded_when_closed(
        int autoSellCode,
        bool sells
    )
    {
        (run.m_iGradeCount[1], run.m_iGradeCount[4], KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode) = (
            3,
            1,
            autoSellCode
        );

        client.Screen.OnCheckContinuityExploreRsult();
        client.Settle();

        Assert.Equal(("EXP 6,000 (+1,500)", "Gold 24,000"), (client.TextOf("exp"), client.TextOf("gold")));
        Assert.Equal(("Uncommon ×3", "Ancient ×1"), (client.TextOf("grade1"), client.TextOf("grade4")));
        Assert.Equal(client.Widget("place1").Position, client.Widget("grade4").Position);
        Assert.Equal(
            (sells, sells, false),
            (client.Shows("Sold for 1,280"), client.Shows("Rare and below"), client.Shows("No items"))
        );

        client.Back();
        client.Screen.OnCheckContinuityExploreRsult();
        Assert.Equal((0, null), (client.Popups, KQ_AccountMGR.a_inst.a_vContinuityReward));
    }
}
