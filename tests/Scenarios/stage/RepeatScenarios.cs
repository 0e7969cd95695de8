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

    /// <summary>More seconds than the countdown to the next run takes on the map.</summary>
    private const float LongerThanCountdown = 8;

    private int StartedRuns => scenario.Faults.CountOf(KQ_API.kq_stage_start);

    private int FinishedRuns => scenario.Faults.CountOf(KQ_API.kq_stage_result);

    /// <summary>A repeat plays a cleared stage again and again. Its first run begins after a countdown.</summary>
    [Fact]
    public void A_repeat_can_be_cancelled_in_its_countdown()
    {
        var player = StartAtStage(number: 2, level: 12);
        StartRepeat(player);
        player.Picture("countdown");

        player.PressEscape();
        player.Wait(LongerThanCountdown);

        Assert.Equal(0, StartedRuns);
        Assert.True(player.CanTap("start"));
    }

    /// <summary>A repeat ends when the player has no points left for another run.</summary>
    [Fact]
    public void A_repeat_runs_until_the_points_run_out_and_then_shows_a_summary_with_all_found_items()
    {
        var player = StartAtStage(number: 2, level: 12, (hero, _) => hero.SetAmount(adv_point, PointsForTwoRuns));
        long oldGold = player.Account.a_lGold;
        StartRepeat(player);

        // The player minimises the game, which must not stop the repeat.
        player.Client.SetMinimised(true);
        WaitUntilPointsRunOut(player);
        player.Client.SetMinimised(false);
        Assert.Equal(2, FinishedRuns);

        // The game offers to buy more points. The player refuses, so the summary appears.
        player.WaitAndTap("No");
        player.WaitForText("Repeat results");
        player.Picture("summary");
        int foundItems = KQ_AccountMGR.a_inst.a_vContinuityReward!.m_iGradeCount.Sum();
        var summary = player.Widget("popup_continuity_result_info");
        Assert.Equal(foundItems, summary.FindAll<KQ_ItemCtrl>().Count());

        // The player has the gold of both runs.
        long goldPerRun = GetStageRow(player, Stage).a_lGoldinfo;
        Assert.Equal(oldGold + 2 * goldPerRun, player.Account.a_lGold);
        player.AssertSameDataAsService();
    }

    /// <summary>Members earn honour for their guild, which also counts how much each of them has earned.</summary>
    [Fact]
    public void Each_run_of_a_repeat_earns_honour_for_the_guild_and_its_member()
    {
        var player = StartOnMap(level: 12, (hero, _) => hero.JoinGuild("Dawn Patrol"));
        long account = player.Account.a_lSerialNO;
        int honourPerRun = player.InGame(() => KQ_SuppressResultCtrl.MeritOfARun);
        Assert.True(honourPerRun > 0);
        int oldHonourOfGuild = GetHonourOfGuild(account);
        int oldHonourOfMember = GetHonourOfMember(account);

        OpenStage(player, number: 2);
        StartRepeat(player);
        for (int run = 1; run <= 2; run++)
        {
            WaitForNextHonour(player);
            Assert.Equal(oldHonourOfGuild + run * honourPerRun, GetHonourOfGuild(account));
            Assert.Equal(oldHonourOfMember + run * honourPerRun, GetHonourOfMember(account));
        }

        // The game crashes during the repeat. After a restart, it still shows the honour of both runs.
        player = scenario.RestartGame(player, afterCrash: true).ReturnToTown();
        player.WaitFor(() => player.Account.a_vGuild?.a_iHonor == GetHonourOfGuild(account));
    }

    /// <summary>
    /// When the hero has reached certain levels, the map opens a popup with a reward. It closes by itself, because the
    /// player may be away.
    /// </summary>
    [Fact]
    public void A_repeat_shows_a_level_reward_between_two_runs_and_then_continues()
    {
        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        var player = StartAtStage(number: 2, level: 12, (hero, _) => hero.SetAmount(adv_point, PointsForTwoRuns));
        StartRepeat(player);
        EarnLevelReward(player);
        player.Client.SetMinimised(true);

        player.WaitFor(() => player.Shows("Level reward"), frames: 20_000, Player.FightFrameSeconds);
        Assert.Equal(1, FinishedRuns);

        WaitUntilPointsRunOut(player);
        Assert.Equal(2, FinishedRuns);
    }

    /// <summary>After each run of a repeat, a countdown of some seconds leads to the next one.</summary>
    [Fact]
    public void A_repeat_goes_on_while_it_asks_whether_to_stop()
    {
        // The first run has ended, and the countdown has begun.
        var player = StartAtStage(number: 2, level: 12);
        StartRepeat(player);
        player.WaitFor(() => player.CanTap("stopRepeat"), frames: 20_000, Player.FightFrameSeconds);

        // The player doesn't answer, and the next run starts.
        player.Tap("stopRepeat");
        player.Picture("stop_asked");
        player.WaitFor(() => StartedRuns == 2, frames: 20_000, Player.FightFrameSeconds);
    }

    /// <summary>Only cleared stages can be repeated.</summary>
    [Fact]
    public void A_repeat_ends_if_the_player_moves_on_to_a_stage_that_is_not_cleared()
    {
        const int NextStage = 10300;

        // The hero has lost in the next stage, and never won there.
        var player = StartOnMap(level: 12, (hero, _) =>
        {
            var record = hero.Record.GetStageDB(NextStage)!;
            Array.Clear(record.a_iSucceeded);
            record.a_iFailed = 1;
        });
        OpenStage(player, number: 2);
        StartRepeat(player);

        // After the first run, the player chooses the next stage.
        player.WaitFor(() => player.CanTap("next"), frames: 20_000, Player.FightFrameSeconds);
        player.Tap("next");

        // The repeat ends on the map, and no other run starts there.
        player.WaitForScene(Map).WaitForText("Repeat results");
        player.Wait(LongerThanCountdown);
        Assert.Equal(Map, Scenes.Current);
        Assert.Equal(1, StartedRuns);
    }

    [Fact]
    public void A_repeat_ends_if_the_player_returns_to_town_after_a_run()
    {
        var player = StartAtStage(number: 2, level: 12);
        StartRepeat(player);
        player.WaitFor(() => player.CanTap("lobby"), frames: 20_000, Player.FightFrameSeconds);
        player.Tap("lobby");
        player.WaitForScene(KQ_Constant.m_strSceneTown);

        // Later, the player only looks at the stage. No run begins by itself.
        OpenStage(WaitForMap(player.GoTo(Map)), number: 2).Wait(LongerThanCountdown);
        Assert.Equal(1, StartedRuns);
        Assert.True(player.CanTap("start"));
    }

    [Fact]
    public void A_repeat_does_not_continue_after_a_new_sign_in()
    {
        var player = StartAtStage(number: 2, level: 12);
        StartRepeat(player);
        player.WaitFor(() => KQ_GameMGR.a_bConsecutivelyFlag);

        // The game has noted that it is repeating a stage. Now the player signs in again.
        KQ_AccountMGR.a_inst.GoToLogin();
        player
            .WaitForScene(KQ_ResMGR.LoginScene)
            .AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);

        // The game has forgotten the repeat, so no run begins.
        OpenStage(WaitForMap(player.GoTo(Map)), number: 3).Wait(LongerThanCountdown);
        Assert.Equal(0, StartedRuns);
        Assert.True(player.CanTap("start"));
    }

    [Fact]
    public void A_repeat_does_not_start_with_a_full_bag_and_so_it_has_no_summary()
    {
        var player = StartOnMap(level: 3, (hero, ledger) => FillBag(hero, ledger, freeSlots: 0));
        OpenStage(player, number: 2);

        StartRepeat(player);

        // A message says that the bag is full.
        player.WaitAndTap("Cancel");

        player.WaitFor(() => player.CanTap("start"));
        Assert.Null(player.Find("popup_continuity_result_info"));
        Assert.Equal(0, StartedRuns);
    }

    /// <summary>Starts a repeat, and accepts the suggested rule about which items to sell.</summary>
    private static void StartRepeat(Player player) => StartWithSuggestedSaleRule(player, "repeat");

    /// <summary>Waits for the question with which a repeat ends.</summary>
    private static void WaitUntilPointsRunOut(Player player) =>
        player.WaitFor(() => player.Shows("Go to the shop?"), frames: 20_000, Player.FightFrameSeconds);

    /// <summary>Gives the hero the reward for the level that they already have.</summary>
    private static void EarnLevelReward(Player player)
    {
        player.Missions.AddLevelReached(player.HeroRecord);
        player.Missions.ProgressMission();
    }

    /// <summary>
    /// Waits until the result window of the last run has closed, and the next one shows how much honour it has earned.
    /// </summary>
    private static void WaitForNextHonour(Player player)
    {
        player.WaitFor(() => !player.Shows("Guild honour"), frames: 2000);
        player.WaitFor(() => player.Shows("Guild honour"), frames: 20_000, Player.FightFrameSeconds);
        player.Wait(1);
    }

    private int GetHonourOfGuild(long member) =>
        scenario.InService(service => Guild.FindByMember(service, member)!.Honour);

    private int GetHonourOfMember(long member) =>
        scenario.InService(service =>
            service.Db.QueryScalar<int>($"SELECT honour FROM guild_member WHERE account = {member}")
        );
}
