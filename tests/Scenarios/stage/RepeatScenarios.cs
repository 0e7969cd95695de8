using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Players can let the game repeat a cleared stage with automatic play, until they stop it or have no adventure points
/// left.
/// </summary>
public sealed class RepeatScenarios : WorldMapTest
{
    private const int Stage = 10200;
    private const int PointsForTwoRuns = 6;

    private int StartedRuns => scenario.Faults.CountOf(KQ_API.kq_stage_start);

    private int FinishedRuns => scenario.Faults.CountOf(KQ_API.kq_stage_result);

    [Fact]
    public void A_repeat_can_be_cancelled_in_its_countdown()
    {
        var player = StartAtStage(number: 2, level: 12);
        StartAutomatically(player, "repeat");
        player.Picture("countdown");

        // After eight seconds, the countdown would be over.
        player.Back();
        player.Wait(8);

        Assert.Equal(0, StartedRuns);
        Assert.True(player.CanTap("start"));
    }

    [Fact]
    public void A_repeat_continues_while_the_game_is_minimised_until_the_points_run_out()
    {
        var player = StartAtStage(number: 2, level: 12, (hero, _) => hero.SetAmount(adv_point, PointsForTwoRuns));
        long oldGold = player.Account.a_lGold;
        StartAutomatically(player, "repeat");

        player.Client.SetMinimised(true);
        WaitUntilPointsRunOut(player);
        player.Client.SetMinimised(false);

        // The player doesn't want to buy more points. So the repeat ends with a summary.
        player.WaitAndTap("No");
        player.WaitForText("Repeat results");
        player.Picture("summary");
        int foundItems = KQ_AccountMGR.a_inst.a_vContinuityReward!.m_iGradeCount.Sum();
        Assert.Equal(foundItems, player.Widget("popup_continuity_result_info").FindAll<KQ_ItemCtrl>().Count());
        Assert.Equal(2, FinishedRuns);
        Assert.Equal(oldGold + 2 * GetRow(player, Stage).a_lGoldinfo, player.Account.a_lGold);
        player.AssertInSync();
    }

    [Fact]
    public void Each_run_of_a_repeat_earns_the_guild_honour_shown_in_its_window()
    {
        var player = StartOnMap(level: 12, (hero, _) => Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn Patrol"));
        long account = player.Account.a_lSerialNO;

        // Each run earns the same honour.
        int honourOfARun = player.Ask(() => KQ_SuppressResultCtrl.MeritOfARun);
        Assert.True(honourOfARun > 0);
        int oldHonourOfGuild = GetHonourOfGuild();
        int oldHonourOfMember = GetHonourOfMember();
        OpenStage(player, number: 2);
        StartAutomatically(player, "repeat");

        // The first run earns honour for the guild, and the same for the member.
        WaitForResultWindow();
        Assert.Equal(oldHonourOfGuild + honourOfARun, GetHonourOfGuild());
        Assert.Equal(oldHonourOfMember + honourOfARun, GetHonourOfMember());

        // The second run earns the same again.
        player.WaitFor(() => !player.Shows("Guild honour"), frames: 2000);
        WaitForResultWindow();
        Assert.Equal(oldHonourOfGuild + 2 * honourOfARun, GetHonourOfGuild());
        Assert.Equal(oldHonourOfMember + 2 * honourOfARun, GetHonourOfMember());

        // The honour is already saved, so a crash costs nothing.
        player = scenario.Restart(player, afterCrash: true).ReturnToTown();
        player.WaitFor(() => player.Account.a_vGuild?.a_iHonor == GetHonourOfGuild());

        void WaitForResultWindow()
        {
            player.WaitFor(() => player.Shows("Guild honour"), frames: 20_000, Player.FightFrame);
            player.Wait(1);
        }

        int GetHonourOfGuild() => scenario.InService(service => Guild.FindByMember(service, account)!.Honour);

        int GetHonourOfMember() =>
            scenario.InService(service =>
                service.Db.QueryScalar<int>($"SELECT honour FROM guild_member WHERE account = {account}")
            );
    }

    [Theory]
    [InlineData(false, true)]
    [InlineData(false, false)]
    [InlineData(true, false)]
    public void A_level_reward_does_not_interrupt_a_repeat_and_opens_later_on_the_map(bool isMinimised, bool isFocused)
    {
        scenario.Meets = Meets.Achievements;
        var player = StartAtStage(number: 2, level: 12, (hero, _) => hero.SetAmount(adv_point, PointsForTwoRuns));
        StartAutomatically(player, "repeat");

        // The hero has reached a level for which there is a reward.
        player.Missions.AddLevelReached(player.HeroRecord);
        player.Missions.ProgressMission();

        // The game repeats the stage while it is minimised, or while the player uses another window, or neither.
        player.Client.SetMinimised(isMinimised);
        player.Client.SetFocused(isFocused);
        WaitUntilPointsRunOut(player);
        player.Client.SetMinimised(false);
        player.Client.SetFocused(true);

        // The player doesn't want to buy more points. So the repeat ends with a summary, after both runs.
        player.WaitAndTap("No");
        player.WaitForText("Repeat results");
        Assert.Equal(2, FinishedRuns);
        player.GoTo(OtherMenu).GoTo(Map).WaitForText("Level reward");
    }

    [Fact]
    public void A_repeat_waits_while_it_asks_whether_to_stop()
    {
        var player = StartAtStage(number: 2, level: 12);
        StartAutomatically(player, "repeat");
        player.WaitFor(() => player.CanTap("stopRepeat"), frames: 20_000, Player.FightFrame);

        // The player takes longer to answer than the countdown to the next run.
        player.Tap("stopRepeat");
        player.Wait(15);
        player.Picture("stop_asked");

        Assert.Equal(1, StartedRuns);
        player.TapButton("text_key_ui_cancel");
    }

    [Fact]
    public void The_summary_includes_the_run_after_which_the_player_stops_a_repeat()
    {
        var player = StartAtStage(number: 2, level: 12);
        StartAutomatically(player, "repeat");

        // Stop the repeat during its first fight.
        player.WaitFor(() => player.CanTap("repeating"), frames: 2000);
        player.Tap("repeating");
        player.TapButton("text_key_ui_ok");

        player.WaitFor(() => player.CanTap("next"), frames: 20_000, Player.FightFrame);
        player.Tap("next");
        player.WaitForText("Repeat results");
        var summary = KQ_AccountMGR.a_inst.a_vContinuityReward!;
        Assert.Equal(GetRow(player, Stage).a_lGoldinfo, summary.m_lGold + summary.m_lBonusGold);
    }

    [Fact]
    public void A_repeat_ends_if_the_player_moves_on_to_a_stage_that_is_not_cleared()
    {
        var player = StartOnMap(level: 12, (hero, _) =>
        {
            // The hero has tried the stage after this one, but has not won it.
            var nextStage = hero.Record.GetStageDB(10300)!;
            Array.Clear(nextStage.a_iSucceeded);
            nextStage.a_iFailed = 1;
        });
        OpenStage(player, number: 2);
        StartAutomatically(player, "repeat");

        player.WaitFor(() => player.CanTap("next"), frames: 20_000, Player.FightFrame);
        player.Tap("next");

        player.RunTo(Map).WaitForText("Repeat results");
        player.Wait(8);
        Assert.Equal(1, StartedRuns);
        Assert.Equal(Map, Scenes.Current);
    }

    [Fact]
    public void A_repeat_does_not_continue_after_a_new_sign_in()
    {
        var player = StartAtStage(number: 2, level: 12);
        StartAutomatically(player, "repeat");
        player.WaitFor(() => KQ_GameMGR.a_bConsecutivelyFlag);

        KQ_AccountMGR.a_inst.GoToLogin();
        player.RunTo(KQ_ResMGR.LoginScene).AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);

        // No run begins, although the player waits for longer than the countdown.
        OpenStage(WaitForMap(player.GoTo(Map)), number: 3).Wait(8);
        Assert.Equal(0, StartedRuns);
        Assert.True(player.CanTap("start"));
    }

    [Fact]
    public void A_full_bag_prevents_a_repeat_and_shows_no_summary()
    {
        var player = StartOnMap(level: 3, (hero, ledger) => FillBag(hero, ledger, freeSlots: 0));
        OpenStage(player, number: 2);

        StartAutomatically(player, "repeat");

        // A message says that the bag is full.
        player.WaitAndTap("Cancel");

        player.WaitFor(() => player.CanTap("start"));
        Assert.Null(player.Find("popup_continuity_result_info"));
        Assert.Equal(0, StartedRuns);
    }

    /// <summary>Waits for the question with which a repeat ends.</summary>
    private static void WaitUntilPointsRunOut(Player player) =>
        player.WaitFor(() => player.Shows("Go to the shop?"), frames: 20_000, Player.FightFrame);
}
