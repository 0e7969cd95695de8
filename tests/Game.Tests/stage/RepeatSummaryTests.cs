namespace Orvane.Game.Tests;

/// <summary>Tests the window that says what several runs of the same stage have brought.</summary>
public sealed class RepeatSummaryTests : IDisposable
{
    private readonly ScreenClient client = new();
    private readonly KQ_ContinuityReward earnings = new() { m_lExp = 1, m_lGold = 1 };

    public RepeatSummaryTests() => KQ_AccountMGR.a_inst.a_vContinuityReward = earnings;

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_summary_of_repeated_runs_is_not_shown_while_they_continue()
    {
        // The game is still repeating the stage.
        KQ_GameMGR.a_bConsecutivelyFlag = true;

        ShowSummaryIfThereIsOne();

        Assert.Equal(0, client.OpenPopupCount);

        // The game keeps the earnings, because the summary will show them after the last run.
        Assert.Same(earnings, KQ_AccountMGR.a_inst.a_vContinuityReward);
    }

    /// <summary>Each finished run brings gold and experience. Without one of them, there is nothing to show.</summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(1, 0)]
    public void The_summary_of_repeated_runs_is_not_shown_if_gold_or_experience_is_missing(long gold, long experience)
    {
        earnings.m_lGold = gold;
        earnings.m_lExp = experience;

        ShowSummaryIfThereIsOne();

        Assert.Equal(0, client.OpenPopupCount);

        // The next runs are added to them.
        Assert.Same(earnings, KQ_AccountMGR.a_inst.a_vContinuityReward);
    }

    [Fact]
    public void The_summary_of_repeated_runs_shows_experience_gold_and_the_number_of_items_of_each_grade()
    {
        earnings.m_lExp = 6000;
        earnings.m_lBonusExp = 1500;
        earnings.m_lGold = 24_000;
        earnings.m_iGradeCount[(int)KQ_ItemGradeType.advanced] = 3;
        earnings.m_iGradeCount[(int)KQ_ItemGradeType.ancient] = 1;

        ShowSummaryIfThereIsOne();
        client.WaitForAnimations();

        Assert.Equal("EXP 6,000 (+1,500)", client.TextOf("exp"));
        Assert.Equal("Gold 24,000", client.TextOf("gold"));

        // Players know the grade "advanced" as "Uncommon".
        Assert.Equal("Uncommon ×3", client.TextOf("grade1"));
        Assert.Equal("Ancient ×1", client.TextOf("grade4"));
        Assert.True(client.IsTextAbsent("text_key_ui_continuity_no_items"));
    }

    [Fact]
    public void Grades_without_items_leave_no_gap_in_the_summary_of_repeated_runs()
    {
        const string secondPlace = "place1";
        const string ancientItems = "grade4";

        // There are no items of the grades between these two.
        earnings.m_iGradeCount[(int)KQ_ItemGradeType.advanced] = 3;
        earnings.m_iGradeCount[(int)KQ_ItemGradeType.ancient] = 1;

        ShowSummaryIfThereIsOne();
        client.WaitForAnimations();

        Assert.Equal(client.Widget(secondPlace).Position, client.Widget(ancientItems).Position);
    }

    [Fact]
    public void The_summary_of_repeated_runs_shows_which_items_were_sold_automatically_and_for_how_much()
    {
        earnings.m_lItemSellGold = 1280;

        // The player sells items up to the rare grade. The same number contains another setting, which is not shown.
        const int otherSetting = 0x100;
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = (int)KQ_ItemGradeType.rare + otherSetting;

        ShowSummaryIfThereIsOne();
        client.WaitForAnimations();

        Assert.True(client.Shows("Sold for 1,280"));
        Assert.True(client.Shows("Rare and below"));
    }

    [Fact]
    public void The_summary_of_repeated_runs_does_not_mention_sold_items_if_the_automatic_sale_is_off()
    {
        const int off = 255;
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = off;

        ShowSummaryIfThereIsOne();
        client.WaitForAnimations();

        // Neither the price nor the grades of sold items are shown.
        Assert.True(client.IsTextAbsent("text_key_ui_format_supp_auto_sell"));
        Assert.True(client.IsTextAbsent("text_key_ui_format_color_val_under"));
    }

    [Fact]
    public void A_closed_summary_of_repeated_runs_does_not_appear_again()
    {
        ShowSummaryIfThereIsOne();
        client.WaitForAnimations();

        // The player closes the summary, so the game forgets the earnings.
        client.PressEscape();
        Assert.Null(KQ_AccountMGR.a_inst.a_vContinuityReward);

        ShowSummaryIfThereIsOne();
        Assert.Equal(0, client.OpenPopupCount);
    }

    private void ShowSummaryIfThereIsOne() => client.Screen.OnCheckContinuityExploreRsult();
}
