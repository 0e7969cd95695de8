using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Closing the window is a way out of a stage like any other.</summary>
public sealed partial class ClosedGameScenarios : IDisposable
{
    private const int Adventure = 10200;
    private const int Daily = 3010100;
    private const int Tower = 4000001;
    private const int Raid = 5000001;
    private const int Trial = 1010100;
    private const int Battlefield = 10060100;
    private const int LiveRaid = KQ_Constant.m_iREALTIMERAIDSTAGE;
    private const int TrialBoss = 10301;
    private const int RaidBoss = 10101;

    private readonly Scenario scenario = new(setup: new ServiceSetup { Residents = true, Timetable = true });

    public enum Moment
    {
        Fight,
        Pause,
        Fall,
        LastBlow,
        Window,
        Defeat,
    }

    public void Dispose() => scenario.Dispose();

    /// <summary>What the doors are worth is the business of each mode's own scenarios.</summary>
    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Fall)]
    [InlineData(Adventure, Moment.LastBlow)]
    [InlineData(Adventure, Moment.Window)]
    [InlineData(Adventure, Moment.Fight, true)]
    [InlineData(Adventure, Moment.LastBlow, true)]
    [InlineData(Daily, Moment.Pause)]
    [InlineData(Daily, Moment.LastBlow)]
    [InlineData(Tower, Moment.Fall)]
    [InlineData(Tower, Moment.LastBlow)]
    [InlineData(Raid, Moment.LastBlow)]
    [InlineData(Trial, Moment.Fight)]
    [InlineData(Trial, Moment.Fall)]
    [InlineData(Trial, Moment.Fight, true)]
    [InlineData(Battlefield, Moment.Pause)]
    [InlineData(Battlefield, Moment.Fight, true)]
    [InlineData(LiveRaid, Moment.Fight)]
    [InlineData(LiveRaid, Moment.Fall, true)]
    public void Closing_the_game_at_any_moment_keeps_what_leaving_by_the_door_keeps(
        int stage, Moment moment, bool asleep = false)
    {
        if (stage == Battlefield)
            scenario.AdvanceTo(11, 10);
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (leaver, closer) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        string before = Kept(closer);
        LeaveByTheDoor(ada, moment);

        Reach(bo, moment);
        bo.Client.SetPaused(asleep);
        bo.Pass(asleep ? 1 : 0);
        scenario.Quit(bo);

        Assert.Equal(Kept(leaver), Kept(closer));
        Assert.NotEqual(before, Kept(closer));
    }

    /// <summary>Nobody may be told that he has what a power cut still takes from him.</summary>
    [Theory]
    [InlineData(Adventure, Moment.Window)]
    [InlineData(Adventure, Moment.Window, true)]
    [InlineData(Adventure, Moment.Defeat)]
    [InlineData(Daily, Moment.Window)]
    [InlineData(Tower, Moment.Window)]
    [InlineData(Tower, Moment.Defeat)]
    [InlineData(Raid, Moment.Window)]
    [InlineData(Trial, Moment.Window)]
    [InlineData(Trial, Moment.Fall)]
    [InlineData(Battlefield, Moment.Window)]
    [InlineData(LiveRaid, Moment.Window)]
    public void What_the_window_of_a_result_has_told_outlives_a_crash(int stage, Moment moment, bool repeats = false)
    {
        if (stage == Battlefield)
            scenario.AdvanceTo(11, 10);
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (leaver, crashed) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        string before = Kept(crashed);
        foreach (var player in (Player[])[ada, bo])
        {
            player.Ask(() => KQ_GameMGR.a_bConsecutivelyFlag = repeats);
            Reach(player, moment);
        }

        bo.Pass(moment == Moment.Defeat ? 4 : 1);
        scenario.Kill(bo);
        ada.LeaveStage();

        Assert.Equal(Kept(leaver), Kept(crashed));
        Assert.NotEqual(before, Kept(crashed));
        scenario.Start("Bo").SignIn().AssertInSync();
    }

    [Fact]
    public void Whoever_leaves_while_his_victory_is_being_stored_sees_that_he_waits_and_goes_on_by_himself()
    {
        var ada = Enter("Ada", Adventure);
        scenario.Switches.Fail(KQ_API.kq_stage_result, Fault.Lost, 2);
        Reach(ada, Moment.Window);
        ada.WaitFor(() => scenario.Switches.CountOf(KQ_API.kq_stage_result) == 2 && ada.CanTap("lobby"));
        Assert.Null(ada.Seek("popup_wait"));

        ada.Tap("lobby");
        ada.WaitFor(() => ada.Seek("popup_wait") != null, frames: 5);
        ada.RunTo(KQ_Constant.m_strSceneTown);
        Assert.Equal(3, scenario.Switches.CountOf(KQ_API.kq_stage_result));
    }

    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.LastBlow)]
    [InlineData(Tower, Moment.LastBlow)]
    [InlineData(Trial, Moment.Fight)]
    public void Whoever_wakes_his_machine_and_comes_back_is_paid_once(int stage, Moment moment)
    {
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (leaver, sleeper) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        LeaveByTheDoor(ada, moment);

        Reach(bo, moment);
        for (int i = 0; i < 2; i++)
        {
            bo.Client.SetPaused(true);
            bo.Pass(70);
            bo.Client.SetPaused(false);
            bo.Pass(5);
        }

        // A room has gone on without him, and shows no window.
        if (stage == Trial)
            Pause(bo);
        bo.WaitFor(() => bo.Stage.a_vResultUI.Exists());
        bo.LeaveStage();
        Assert.Equal(Kept(leaver), Kept(sleeper));
    }

    [Theory]
    [InlineData(Adventure)]
    [InlineData(Tower)]
    public void A_victory_counts_though_the_server_restarts_over_its_window(int stage)
    {
        var ada = Enter("Ada", stage);
        long account = ada.Account.a_lSerialNO;
        int before = Clears();
        Reach(ada, Moment.Window);

        scenario.Service.Rooms.AnnounceMaintenance();
        ada.RunTo(KQ_ResMGR.StartScene);

        Assert.Equal(before + 1, Clears());

        int Clears() => scenario.InService(service => service.Db.Scalar<int>($"""
            SELECT perfect + good + not_bad FROM stage_record JOIN character ON serial = character
            WHERE account = {account} AND stage_id = {stage}
            """));
    }

    [Theory]
    [InlineData(Adventure, Moment.Fight)]
    [InlineData(Adventure, Moment.Fight, true)]
    [InlineData(Adventure, Moment.Fall, true)]
    [InlineData(Adventure, Moment.LastBlow)]
    [InlineData(Adventure, Moment.LastBlow, true)]
    [InlineData(Daily, Moment.Pause, true)]
    [InlineData(Tower, Moment.Window)]
    [InlineData(Tower, Moment.Window, true)]
    [InlineData(Raid, Moment.LastBlow, true)]
    [InlineData(Trial, Moment.Fight)]
    [InlineData(Trial, Moment.Fight, true)]
    [InlineData(Trial, Moment.Fall, true)]
    [InlineData(Battlefield, Moment.Fight, true)]
    public void An_account_that_another_window_takes_over_in_a_stage_keeps_what_leaving_keeps(
        int stage, Moment moment, bool asleep = false)
    {
        if (stage == Battlefield)
            scenario.AdvanceTo(11, 10);
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (leaver, taken) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        string before = Kept(taken);
        LeaveByTheDoor(ada, moment);
        Reach(bo, moment);
        bo.Client.SetPaused(asleep);

        var other = TakeOver("Bo");

        bo.Client.SetPaused(false);
        bo.WaitForBox("text_key_change_device_caution");
        Assert.Equal(Kept(leaver), Kept(taken));
        Assert.NotEqual(before, Kept(taken));
        other.AssertInSync();
    }

    [Fact]
    public void Host_and_mercenary_keep_their_points_though_both_close_the_game()
    {
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30, slot: 2).RegisterAsMercenary());
        ada.HireInto(Trial, bo, "Bo");
        ada.Tap("invitePlayers");
        bo.WaitFor(() => bo.Stage.a_vMainChar!.a_vMercenaryHost.Exists());
        scenario.Advance(TimeSpan.FromMinutes(1));
        bo.WaitFor(() => bo.Stage.FindUnit<KQ_UnitBase>(TrialBoss).Exists(), 2000);
        bo.Strike(bo.Stage.FindUnit<KQ_UnitBase>(TrialBoss)!, 1);
        ada.WaitForText("Command points 3");

        ada = scenario.Restart(ada).ReturnToTown();
        bo = scenario.Restart(bo).ReturnToTown();
        Assert.Equal((3, 5), (ada.MercenaryData.a_iCommandPoint, bo.MercenaryData.a_iWeekMercenaryPoint));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_territory_that_was_won_pays_though_the_game_is_closed_or_crashes_over_the_victory(bool crashes)
    {
        var ada = scenario.StartInTown("Ada", 85, prepare: (hero, _) => Guilds.Admit(hero.Service, hero.Account, "Dawn Patrol"));
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        ada.TapSideButton("territory");
        ada.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Snows of Valour");
        int items = ada.Idle().Account.GetCharacterDB()!.a_vITEMs.Count;
        ada.Tap("ready");
        ada.Idle().Tap("byRating");
        ada.Idle().Tap("startBattle");
        ada.RunTo("stage_keep_1").Fight().Pass(2.5f);

        ada = scenario.Restart(ada, afterCrash: crashes).ReturnToTown();
        Assert.Equal((2, items + 5), (ada.Account.GetResources(Territory_key), ada.Account.GetCharacterDB()!.a_vITEMs.Count));
    }

    [Theory]
    [InlineData(true, false)]
    [InlineData(true, true)]
    [InlineData(false, false)]
    [InlineData(false, true)]
    public void A_match_counts_as_it_stood_when_the_game_was_closed_or_taken_over(bool won, bool takenOver)
    {
        var ada = scenario.StartInTown("Ada", 30).OpenArena();
        ada.Tap("arenaStart");
        ada.ReachTheRing();
        if (won)
            ada.Stage.EndDuel(true, ada.Stage);
        ada.Pass(0.2f);
        Assert.False(ada.Stage.a_vResultUI.Exists());

        long account = ada.Account.a_lSerialNO;
        if (takenOver)
        {
            ada.Client.SetPaused(true);
            TakeOver("Ada").AssertInSync();
        }
        else
            scenario.Quit(ada);

        Assert.Equal(won ? (1, 0) : (0, 1), scenario.InService(service => service.Db.Query(
            $"SELECT wins, losses FROM arena_standing WHERE account = {account}",
            row => (row.Int("wins"), row.Int("losses")))).Single());
    }

    [Theory]
    [InlineData(Trial)]
    [InlineData(LiveRaid)]
    public void A_field_saves_by_itself_so_that_a_crash_costs_a_minute_at_most(int stage)
    {
        var ada = Enter("Ada", stage);
        Earn(ada);
        long account = ada.Account.a_lSerialNO;
        string before = Kept(account);
        ada.Pass(61);
        Assert.NotEqual(before, Kept(account));
    }

    [Fact]
    public void A_save_on_the_way_that_fails_is_tried_again_and_asks_nothing_before_the_fight_pauses()
    {
        var ada = Enter("Ada", Trial);
        var counted = ada.Missions.Missions.First(one => one is { a_bComplete: false, a_vProgressCondition: not null });
        counted.a_vProgressCondition!.a_iVirtualValue = 1;
        scenario.Switches.Fail(KQ_API.kq_begin_update, Fault.Refused, 100);
        ada.WaitFor(() => !ada.CanTap("pause") || scenario.Switches.CountOf(KQ_API.kq_begin_update) > 4, 700, 0.1f);
        Assert.True(ada.CanTap("pause") && counted.a_bUpdate);

        Pause(ada);
        ada.WaitForBox("text_key_error_connect");
        scenario.Switches.ClearFaults();
        ada.TapButton("text_key_ui_popup_retry");
        ada.WaitFor(() => !counted.a_bUpdate);
    }

    [Fact]
    public void Nothing_comes_between_a_fall_and_the_way_back_though_the_gains_can_not_be_saved()
    {
        var ada = Enter("Ada", Trial);
        ada.Missions.Missions.First(one => one is { a_bComplete: false, a_vProgressCondition: not null })
            .a_vProgressCondition!.a_iVirtualValue = 1;
        scenario.Switches.Fail(KQ_API.kq_begin_update, Fault.Refused, 100);
        Reach(ada, Moment.Fall);
        for (int i = 0; i < 60; i++, ada.Step())
            Assert.True(ada.CanTap("revive"));
        Assert.NotEqual(0, scenario.Switches.CountOf(KQ_API.kq_begin_update));
    }

    private Player TakeOver(string nickname)
    {
        var other = scenario.Start("other");
        other.TapButton("text_key_ui_continue");
        other.WaitAndTap(nickname);
        return other.SignIn();
    }

    private void LeaveByTheDoor(Player player, Moment moment)
    {
        Reach(player, moment);
        if (moment == Moment.Fight)
            Pause(player);
        player.WaitFor(() => player.Stage.a_vResultUI.Exists());
        player.LeaveStage();
    }

    private static void Pause(Player player)
    {
        player.WaitAndTap("pause");
        player.WaitFor(() => player.CanTap("resume"));
    }

    private static void Earn(Player player)
    {
        if (player.Stage.a_eStageType == KQ_StageType.realtimeraid)
        {
            // There the room alone counts.
            player.WaitFor(() => player.Stage.FindUnit<KQ_UnitBase>(RaidBoss).Exists(), 1200, Player.FightFrame);
            player.Strike(player.Stage.FindUnit<KQ_UnitBase>(RaidBoss)!, 20_000);
            player.Pass(0.3f);
            return;
        }

        var hero = player.Account.GetCharacterDB()!;
        hero.AddGold(30);
        hero.AddEXP(20, 0);
    }

    private Player Enter(string nickname, int stage)
    {
        var player = stage == LiveRaid ? scenario.StartInTown(nickname, 50) : scenario.StartHero(level: 50, nickname: nickname);
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        if (stage is Daily or Tower or Raid)
        {
            // Both are promised the same.
            int card = scenario.InService(service =>
            {
                Chance.Seed(1);
                int difficulty = StageRun.RowOf(Raid)!.a_iMission;
                return Catalogue.Rows(service).First(row => row.Tab == KQ_ShopTabType.raid && row.Difficulty == difficulty).Draw;
            });
            var door = player.Ask(() => new SceneObject("door"));
            var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stage });
            player.Run(player.Account.DoAPI_PVE_STAGE_START(stage, KQ_ShopGoodsType.item, stage == Raid ? card : 1, false, null));
            player.Enters(stage, gate.LoadScene);
        }
        else if (stage == LiveRaid)
        {
            player.GatherForRaid().Tap("startRaid");
            player.Enters(stage, () => player.Agree("alone"));
        }
        else
            player.EnterStage(stage);

        player.WaitFor(() => player.CanTap("pause"));
        return player;
    }

    private Player Reach(Player player, Moment moment)
    {
        Earn(player);
        switch (moment)
        {
            case Moment.Pause:
                Pause(player);
                break;
            case Moment.Fall when player.Stage.a_bUseNET:
                player.Strike(player.Stage.a_vMainChar!);
                player.WaitFor(() => player.CanTap("leave"));
                break;
            case Moment.Fall or Moment.Defeat:
                player.Stage.a_vMainChar!.SetHP(0);
                player.WaitFor(() => player.CanTap("giveUp"));
                if (moment == Moment.Defeat)
                    player.Tap("giveUp");
                break;
            case Moment.LastBlow or Moment.Window:
                player.Stage.Start(player.Stage.ExitMission(null, null));
                player.Step(3);
                if (moment == Moment.Window)
                    player.WaitFor(() => player.Stage.a_vResultUI.Exists());
                else
                    Assert.False(player.Stage.a_vResultUI.Exists());
                break;
        }

        return player;
    }

    /// <summary>Wealth, hero and the records of his stages.</summary>
    private string Kept(long account) => scenario.InService(service => string.Join('\n',
        service.Db.Column<string>($"SELECT type || ': ' || amount FROM resource WHERE account = {account} ORDER BY type")
            .Concat(service.Db.Column<string>($"""
                SELECT exp || ' exp, ' || (SELECT count(*) FROM item WHERE character = serial) || ' items'
                FROM character WHERE account = {account}
                """))
            .Concat(service.Db.Column<string>($"""
                SELECT stage_id || ' won ' || (perfect + good + not_bad) || ', lost ' || failed
                FROM stage_record JOIN character ON serial = character WHERE account = {account} ORDER BY stage_id
                """))));
}
