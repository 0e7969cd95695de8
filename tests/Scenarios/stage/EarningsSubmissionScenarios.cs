using System.Reflection;
using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that players keep their earnings when they leave a running stage, for another channel or due to maintenance.
/// </summary>
public sealed class EarningsSubmissionScenarios : IDisposable
{
    private const int StageID = 10100;
    private const string Field = "bare_field";
    private const string Paid = "700 gold, 90 exp";
    private const string Nothing = "0 gold, 0 exp";

    private readonly Scenario scenario = new();
    private Player player;

    public EarningsSubmissionScenarios()
    {
        player = scenario.Start().SignIn().CreateHero("burster");
        player.AddLayouts(
            (
                $"scenes/{Field}",
                """
                <scene base="plain">
                  <RunningStage />
                  <KQ_GamePanelCtrl m_vWorldLocal="#gate" />
                  <KQ_StageCtrl id="gate" a_vLoader="#loader" />
                  <KQ_SceneLoader id="loader" />
                </scene>
                """
            )
        );
    }

    private static RunningStage Stage => (RunningStage)KQ_UIBase.a_vCurrentUI!;

    private KQ_CharacterDB Hero => player.Account.GetCharacterDB()!;

    private string Shown => $"{player.Account.a_lGold} gold, {Hero.a_lEXP} exp";

    private string Kept =>
        scenario
            .Service.Run(() =>
                scenario.Service.Db.QueryScalar<string>(
                    $"SELECT coalesce((SELECT amount FROM resource WHERE type = 1), 0) || ' gold, ' || exp || ' exp' FROM character"
                )
            )
            .Result!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Maintenance_saves_the_earnings_of_a_field_before_the_restart_even_with_a_full_bag()
    {
        Earn(KQ_StageType.subjugate);
        Hero.a_iInvenCountMAX = Hero.a_vITEMs.Count;

        scenario.Service.RoomServer.AnnounceMaintenance();
        player.RunTo(KQ_ResMGR.StartScene);

        Assert.Equal(Paid, Kept);
        player = scenario.Restart(player).SignIn();
        Assert.Equal(Paid, Shown);
    }

    [Fact]
    public void Maintenance_ends_an_adventure_only_when_the_server_closes_and_a_save_can_be_retried()
    {
        Earn(KQ_StageType.mission);
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText(Localization.Get("text_key_auto_update_01"));
        player.Wait(8);
        Assert.Equal((Field, Nothing), (Scenes.Current, Kept));

        scenario.Faults.Fail(kq_stage_result, Fault.Refused, 2);
        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.CHAT_CHANNEL);
        player.WaitFor(() => player.CanTap("Retry"), frames: 3000);

        // The game calls this again each time the chat disconnects. Further calls must change nothing.
        Stage.ForceAutoUpdate();
        player.Tap("Retry");
        player.RunTo(KQ_ResMGR.StartScene);
        Assert.Equal(Paid, Kept);
    }

    [Theory]
    [InlineData(Fault.Refused, 2)]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Lost, 1)]
    [InlineData(Fault.Cut, 1)]
    [InlineData(Fault.Slow, 1)]
    public void Changing_the_channel_pays_the_earnings_once_despite_failed_or_lost_replies(Fault fault, int times)
    {
        Earn(KQ_StageType.battlefield);
        scenario.Faults.Slowness = TimeSpan.FromMilliseconds(60);
        scenario.Faults.Fail(kq_begin_update, fault, times);
        scenario.Faults.Fail(kq_save_stageresource_result, fault, times);

        ChangeChannel(() => player.CanTap("Retry") ? "Retry" : null);

        Assert.Equal((Paid, Paid, true), (Shown, Kept, player.Account.IsSyncAPI()));
    }

    [Theory]
    [InlineData(kq_begin_update, Fault.Refused, Nothing, true)]
    [InlineData(kq_save_stageresource_result, Fault.Refused, Nothing, false)]
    [InlineData(kq_save_stageresource_result, Fault.Lost, Paid, false)]
    public void Ignoring_a_failed_save_shows_no_earnings_and_requires_a_reload_if_it_was_sent(
        KQ_API call,
        Fault fault,
        string kept,
        bool inSync
    )
    {
        Earn(KQ_StageType.subjugate);
        scenario.Faults.Fail(call, fault, 2);

        ChangeChannel(() => player.CanTap("Ignore") ? "Ignore" : null);

        Assert.Equal((Nothing, kept, inSync), (Shown, Kept, player.Account.IsSyncAPI()));
    }

    [Fact]
    public void Earnings_saved_twice_are_paid_once_even_if_the_scene_changes_meanwhile()
    {
        Earn(KQ_StageType.subjugate);
        Stage.Start(Stage.SaveEarnings(null));
        Scenes.Load(Field);
        player.WaitFor(() => !player.Account.m_bAPI_STAGE_RESULT_MISSION);
        Assert.Equal((Paid, Paid), (Shown, Kept));

        player.Run(Stage.SaveEarnings(null));
        Assert.Equal((Paid, Paid), (Shown, Kept));

        Earn(KQ_StageType.subjugate);
        player.Run(Stage.SaveEarnings(null));
        Assert.Equal("1400 gold, 180 exp", Kept);
    }

    [Fact]
    public void Gold_and_experience_gained_while_the_earnings_are_being_saved_do_not_count()
    {
        Earn(KQ_StageType.subjugate);
        Stage.Start(Stage.SaveEarnings(null));
        player.WaitFor(() => Hero.m_bEarningsSubmitted);
        Hero.AddGold(50);
        Hero.AddEXP(50, 0);
        player.WaitFor(() => !player.Account.m_bAPI_STAGE_RESULT_MISSION);

        // The totals must not include the late gains either, because the panel sends them to the room.
        Assert.Equal(Paid, Shown);
        Assert.Equal(Paid, Kept);
        Assert.Equal(700, Hero.GetTotalStageGold());
        Assert.Equal(90, Hero.GetTotalStageExp());
    }

    [Fact]
    public void A_maintenance_countdown_that_ends_during_a_channel_change_still_restarts_the_game()
    {
        Earn(KQ_StageType.subjugate);
        scenario.Faults.Fail(kq_save_stageresource_result, Fault.Refused, 2);
        AskForChannel();
        player.WaitFor(() => player.CanTap("Retry"), frames: 3000);
        Stage.BeginAutoUpdate(KQ_AutoExitType.Maintenance);
        player.Wait(6);
        Assert.Equal(Field, Scenes.Current);

        player.Tap("Retry");
        player.RunTo(KQ_ResMGR.StartScene);
        Assert.Equal(Paid, Kept);
    }

    [Fact]
    public void A_maintenance_restart_happens_even_if_the_scene_changes_during_the_save()
    {
        Earn(KQ_StageType.subjugate);
        Stage.BeginAutoUpdate(KQ_AutoExitType.Maintenance);
        player.WaitFor(() => player.Account.m_bAPI_STAGE_RESULT_MISSION, frames: 3000);

        Scenes.Load(Field);

        player.RunTo(KQ_ResMGR.StartScene);
        Assert.Equal(Paid, Kept);
    }

    [Fact]
    public void A_channel_change_stops_if_another_device_has_taken_over_the_account()
    {
        Earn(KQ_StageType.subjugate);
        GiveAccountToAnotherDevice();

        AskForChannel();
        player.WaitForBox("text_key_change_device_caution");
        player.Wait(2);

        Assert.Equal((Nothing, Nothing), (Shown, Kept));
        Assert.True(player.CanTap(Localization.Get("text_key_ui_reconnect")));
    }

    private static KQ_Session AskForChannel()
    {
        var room = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!;
        room.SendCS_CHANGEGROUP_REQ(5, StageID, 0);
        return room;
    }

    private void GiveAccountToAnotherDevice() =>
        scenario.Service.Run(() => scenario.Service.Db.Execute($"UPDATE account SET device = 'another'")).Wait();

    private void Earn(KQ_StageType kind)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            StageRun.StartWithoutCharging(Service.Hero.FindCurrent(service, account)!, StageRun.FindStageData(StageID)!)
        );
        var row = player.Ask(() => KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, StageID));
        typeof(KQ_StageData)
            .GetField("m_strScenePath", BindingFlags.NonPublic | BindingFlags.Instance)!
            .SetValue(row, Field);
        player.GoTo(Field);
        Stage.Begin(StageID, kind);
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.GAME_ROOM) && player.IsOnline(GROUP_TYPE.CHAT_CHANNEL));
        (Hero.m_lStageGold, Hero.m_lEventGold, Hero.m_lStageEXP) = (500, 200, 90);
        Hero.a_lEXP += 90;
    }

    private void ChangeChannel(Func<string?> answer)
    {
        var left = Stage;
        var room = AskForChannel();
        player.WaitFor(
            () =>
            {
                if (answer() is { } button)
                    player.Tap(button);
                return !left.Exists();
            },
            frames: 3000
        );
        player.RunTo(Field);
        Assert.Equal(5, room.a_iGroupID);
    }
}

public sealed class RunningStage : KQ_PlayUI
{
    public void Begin(int stageID, KQ_StageType kind)
    {
        var cells = JsonNode.Object();
        KQ_JSONCtrl.Set(cells, "iID", stageID);
        KQ_JSONCtrl.Set(cells, "btType", (int)kind);
        KQ_JSONCtrl.Set(cells, "btUseNET", 1);
        var row = new KQ_StageData();
        row.Load(cells);
        (a_vStageDB, a_vGamePanel, a_bGameStarted) = (
            KQ_StageDB.CreateStageDB<KQ_StageDB>(row),
            Owner.Get<KQ_GamePanelCtrl>(),
            true
        );
        KQ_ResMGR.a_inst.a_iCurrentStageID = stageID;
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB()!.ResetSTAGE(stageID);
        KQ_ResMGR.a_inst.a_vNetworkCtrl.ResetMapID(stageID);
        InitGameSession();
    }
}
