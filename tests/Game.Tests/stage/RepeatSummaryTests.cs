namespace Orvane.Game.Tests;

/// <summary>Tests the window that says what several runs of the same stage have brought.</summary>
public sealed class RepeatSummaryTests : IDisposable
{
    private readonly ScreenClient client = new();
    private readonly KQ_ContinuityReward earnings = new() { m_lExp = 1, m_lGold = 1 };

    public RepeatSummaryTests() => KQ_AccountMGR.a_inst.a_vContinuityReward = earnings;

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_summary_is_not_shown_while_runs_continue()
    {
        // The game will start the stage again.
        KQ_GameMGR.a_bConsecutivelyFlag = true;

        client.Screen.OnCheckContinuityExploreRsult();

        Assert.Equal(0, client.OpenPopupCount);

        // The game keeps the earnings, because the summary will show them after the last run.
        Assert.Same(earnings, KQ_AccountMGR.a_inst.a_vContinuityReward);
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(1, 0)]
    public void The_summary_is_not_shown_if_either_gold_or_experience_is_missing(long gold, long experience)
    {
        earnings.m_lGold = gold;
        earnings.m_lExp = experience;

        client.Screen.OnCheckContinuityExploreRsult();

        Assert.Equal(0, client.OpenPopupCount);
    }

    [Fact]
    public void The_summary_shows_experience_gold_and_the_number_of_items_of_each_grade()
    {
        earnings.m_lExp = 6000;
        earnings.m_lBonusExp = 1500;
        earnings.m_lGold = 24_000;
        earnings.m_iGradeCount[(int)KQ_ItemGradeType.advanced] = 3;
        earnings.m_iGradeCount[(int)KQ_ItemGradeType.ancient] = 1;

        client.Screen.OnCheckContinuityExploreRsult();
        client.WaitForAnimations();

        Assert.Equal("EXP 6,000 (+1,500)", client.TextOf("exp"));
        Assert.Equal("Gold 24,000", client.TextOf("gold"));
        Assert.Equal("Uncommon ×3", client.TextOf("grade1"));
        Assert.Equal("Ancient ×1", client.TextOf("grade4"));
        Assert.True(client.IsTextAbsent("text_key_ui_continuity_no_items"));
    }

    [Fact]
    public void Grades_without_items_leave_no_gap_in_the_summary()
    {
        // There are no items of the grades between these two.
        earnings.m_iGradeCount[(int)KQ_ItemGradeType.advanced] = 3;
        earnings.m_iGradeCount[(int)KQ_ItemGradeType.ancient] = 1;

        client.Screen.OnCheckContinuityExploreRsult();
        client.WaitForAnimations();

        // Places are counted from 0, so the ancient item is in the second one.
        Assert.Equal(client.Widget("place1").Position, client.Widget("grade4").Position);
    }

    [Fact]
    public void The_summary_shows_which_items_were_sold_automatically_and_for_how_much()
    {
        earnings.m_lItemSellGold = 1280;

        // The setting consists of the highest grade that is sold, and a condition that the summary does not show.
        const int condition = 0x100;
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = condition + (int)KQ_ItemGradeType.rare;

        client.Screen.OnCheckContinuityExploreRsult();
        client.WaitForAnimations();

        Assert.True(client.Shows("Sold for 1,280"));
        Assert.True(client.Shows("Rare and below"));
    }

    [Fact]
    public void The_summary_shows_no_sale_if_the_player_has_not_switched_it_on()
    {
        const int off = 255;
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = off;

        client.Screen.OnCheckContinuityExploreRsult();
        client.WaitForAnimations();

        // Neither the price nor the grades of sold items are shown.
        Assert.True(client.IsTextAbsent("text_key_ui_format_supp_auto_sell"));
        Assert.True(client.IsTextAbsent("text_key_ui_format_color_val_under"));
    }

    [Fact]
    public void A_closed_summary_does_not_appear_again()
    {
        client.Screen.OnCheckContinuityExploreRsult();
        client.WaitForAnimations();

        // The player closes the summary, so the game forgets the earnings.
        client.PressEscape();
        Assert.Null(KQ_AccountMGR.a_inst.a_vContinuityReward);

        client.Screen.OnCheckContinuityExploreRsult();
        Assert.Equal(0, client.OpenPopupCount);
    }
}
