using System.Reflection;
using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that players keep their earnings when they leave a running stage, for another channel or due to maintenance.
/// The stage is empty, and the hero has already earned something.
/// </summary>
public sealed class EarningsSubmissionScenarios : IDisposable
{
    private const int StageId = StageIds.Intro;
    private const string StageScene = "empty_stage";
    private const int NewChannel = 5;

    private const KQ_StageType Adventure = KQ_StageType.mission;
    private const KQ_StageType Trial = KQ_StageType.subjugate;
    private const KQ_StageType Battlefield = KQ_StageType.battlefield;

    /// <summary>What the hero has earned: 500 gold from monsters, 200 from an event, and experience.</summary>
    private const string Earnings = "700 gold, 90 experience";
    private const string EarningsOfTwoStages = "1400 gold, 180 experience";
    private const string Nothing = "0 gold, 0 experience";

    private readonly Scenario scenario = new();
    private Player player;

    public EarningsSubmissionScenarios()
    {
        player = scenario.StartGame().SignIn().CreateHero("burster");
        player.AddLayouts(
            (
                $"scenes/{StageScene}",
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

    private KQ_CharacterDB Hero => player.HeroRecord;

    /// <summary>The gold and experience that the game shows to the player.</summary>
    private string WealthInGame => $"{player.Account.a_lGold} gold, {Hero.a_lEXP} experience";

    /// <summary>The gold and experience that the service has saved.</summary>
    private string WealthInService =>
        scenario.InService(service =>
        {
            long gold = service.Db.QueryScalar<long>(
                $"SELECT coalesce(sum(amount), 0) FROM resource WHERE type = {KQ_ResourceType.gold}"
            );
            long experience = service.Db.QueryScalar<long>($"SELECT exp FROM character");
            return $"{gold} gold, {experience} experience";
        });

    /// <summary>True if the game must load the account again before it can send another request.</summary>
    private bool MustReloadAccount => !player.Account.IsSyncAPI();

    private bool IsSavingEarnings => player.Account.m_bAPI_STAGE_RESULT_MISSION;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Maintenance_saves_the_earnings_of_a_trial_before_the_restart_even_with_a_full_bag()
    {
        EnterAndEarn(Trial);

        // With a full bag, the game sends only a few requests. It must still save the earnings.
        Hero.a_iInvenCountMAX = Hero.a_vITEMs.Count;

        scenario.Service.RoomServer.AnnounceMaintenance();
        WaitForRestart();

        Assert.Equal(Earnings, WealthInService);

        // After the next start, the player sees the earnings too.
        player = scenario.RestartGame(player).SignIn();
        Assert.Equal(Earnings, WealthInGame);
    }

    [Fact]
    public void An_adventure_continues_until_the_server_closes_for_maintenance_and_then_the_earnings_are_saved()
    {
        EnterAndEarn(Adventure);

        // A message announces the maintenance, but the player can go on.
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText(Localization.Get("text_key_auto_update_01"));
        player.Wait(8);
        Assert.Equal(StageScene, Scenes.Current);
        Assert.Equal(Nothing, WealthInService);

        // The server closes, beginning with the chat. The game fails to save the run, and asks whether to retry.
        scenario.Faults.Fail(kq_stage_result, Fault.Refused, times: 2);
        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.CHAT_CHANNEL);
        player.WaitFor(() => player.CanTap("Retry"), frames: 3000);

        // This is what the game does whenever the chat disconnects. A second time, it must not close the question.
        Stage.ForceAutoUpdate();

        player.Tap("Retry");
        WaitForRestart();
        Assert.Equal(Earnings, WealthInService);
    }

    /// <summary>
    /// The game repeats a failed request once by itself. After a second failure, it asks the player whether to retry.
    /// If only the reply was lost, the service has already paid, and must not pay again.
    /// </summary>
    /// <param name="fault">What goes wrong when the game saves the earnings.</param>
    /// <param name="times">How many times in a row it goes wrong.</param>
    [Theory]
    [InlineData(Fault.Refused, 2)]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Lost, 1)]
    [InlineData(Fault.Cut, 1)]
    [InlineData(Fault.Slow, 1)]
    public void Changing_the_channel_pays_the_earnings_once_despite_failed_lost_or_slow_replies(Fault fault, int times)
    {
        EnterAndEarn(Battlefield);

        // On a channel change, the game saves the earnings with these two requests.
        scenario.Faults.Slowness = TimeSpan.FromMilliseconds(60);
        scenario.Faults.Fail(kq_begin_update, fault, times);
        scenario.Faults.Fail(kq_save_stageresource_result, fault, times);

        ChangeChannel(answerToErrors: "Retry");

        Assert.Equal(Earnings, WealthInGame);
        Assert.Equal(Earnings, WealthInService);
        Assert.False(MustReloadAccount);
    }

    /// <summary>
    /// The game repeats a failed request once by itself. After a second failure, it shows an error message.
    /// </summary>
    [Fact]
    public void Ignoring_an_error_before_the_earnings_were_sent_loses_them()
    {
        EnterAndEarn(Trial);

        // On a channel change, the game sends this request before the earnings.
        scenario.Faults.Fail(kq_begin_update, Fault.Refused, times: 2);

        ChangeChannel(answerToErrors: "Ignore");

        // The game knows that the service has saved nothing, so it need not load the account again.
        Assert.Equal(Nothing, WealthInGame);
        Assert.Equal(Nothing, WealthInService);
        Assert.False(MustReloadAccount);
    }

    /// <summary>
    /// If the service refuses the earnings, it saves nothing. If only its reply is lost, it has saved them. The game
    /// can't know which is true.
    /// </summary>
    [Theory]
    [InlineData(Fault.Refused, Nothing)]
    [InlineData(Fault.Lost, Earnings)]
    public void Ignoring_an_error_after_the_earnings_were_sent_makes_the_game_reload_the_account(
        Fault fault,
        string expectedWealthInService
    )
    {
        EnterAndEarn(Trial);

        // On a channel change, the game sends the earnings, and then once more by itself. Both fail.
        scenario.Faults.Fail(kq_save_stageresource_result, fault, times: 2);

        ChangeChannel(answerToErrors: "Ignore");

        // The game shows no earnings until it has loaded the account again.
        Assert.Equal(Nothing, WealthInGame);
        Assert.Equal(expectedWealthInService, WealthInService);
        Assert.True(MustReloadAccount);
    }

    [Fact]
    public void Earnings_of_a_stage_are_paid_only_once_however_often_the_game_saves_them()
    {
        EnterAndEarn(Trial);

        // The game saves the earnings. Meanwhile the stage is loaded again, which must not stop that.
        Stage.Start(Stage.SaveEarnings(onFinish: null));
        Scenes.Load(StageScene);
        player.WaitFor(() => !IsSavingEarnings);
        Assert.Equal(Earnings, WealthInGame);
        Assert.Equal(Earnings, WealthInService);

        // The game saves them again. That changes nothing.
        player.Run(Stage.SaveEarnings(onFinish: null));
        Assert.Equal(Earnings, WealthInGame);
        Assert.Equal(Earnings, WealthInService);

        // But the earnings of the next stage are paid.
        EnterAndEarn(Trial);
        player.Run(Stage.SaveEarnings(onFinish: null));
        Assert.Equal(EarningsOfTwoStages, WealthInService);
    }

    [Fact]
    public void Gold_and_experience_gained_while_the_earnings_are_being_saved_do_not_count()
    {
        // The game has sent the earnings, but has no reply yet.
        EnterAndEarn(Trial);
        Stage.Start(Stage.SaveEarnings(onFinish: null));
        player.WaitFor(() => Hero.m_bEarningsSubmitted);

        // The fight goes on, and the hero gains more. Nobody will pay for that, so the game must not show it.
        Hero.AddGold(50);
        Hero.AddEXP(50, fEventEXP: 0);
        player.WaitFor(() => !IsSavingEarnings);

        Assert.Equal(Earnings, WealthInGame);
        Assert.Equal(Earnings, WealthInService);

        // The game also reports these totals to the room of the stage.
        Assert.Equal(Earnings, $"{Hero.GetTotalStageGold()} gold, {Hero.GetTotalStageExp()} experience");
    }

    [Fact]
    public void A_maintenance_restart_that_is_due_during_a_channel_change_happens_after_it()
    {
        EnterAndEarn(Trial);

        // The channel change can't save the earnings, and asks the player whether to retry.
        scenario.Faults.Fail(kq_save_stageresource_result, Fault.Refused, times: 2);
        RequestChannelChange();
        player.WaitFor(() => player.CanTap("Retry"), frames: 3000);

        // The game should restart in five seconds, but it waits for the answer.
        AnnounceRestart();
        player.Wait(6);
        Assert.Equal(StageScene, Scenes.Current);

        player.Tap("Retry");
        WaitForRestart();
        Assert.Equal(Earnings, WealthInService);
    }

    /// <summary>The message that counts down to the restart disappears with its scene.</summary>
    [Fact]
    public void A_maintenance_restart_happens_even_if_the_scene_changes_while_the_earnings_are_being_saved()
    {
        EnterAndEarn(Trial);
        AnnounceRestart();
        player.WaitFor(() => IsSavingEarnings, frames: 3000);

        // Load the stage again. The message is not there any more, but the restart must still happen.
        Scenes.Load(StageScene);

        WaitForRestart();
        Assert.Equal(Earnings, WealthInService);
    }

    [Fact]
    public void A_channel_change_stops_if_another_device_has_taken_over_the_account()
    {
        EnterAndEarn(Trial);
        scenario.InService(service => service.Db.Execute($"UPDATE account SET device = 'another'"));

        RequestChannelChange();
        player.WaitForMessageBox("text_key_change_device_caution");
        player.Wait(2);

        // This device may not save anything any more, so the earnings of the stage are lost.
        Assert.Equal(Nothing, WealthInGame);
        Assert.Equal(Nothing, WealthInService);
        Assert.True(player.CanTap(Localization.Get("text_key_ui_reconnect")));
    }

    /// <summary>Enters the empty stage, which follows the rules of the mode, and gives the hero the earnings.</summary>
    private void EnterAndEarn(KQ_StageType mode)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
        {
            var hero = Service.Hero.FindCurrent(service, account)!;
            StageRun.StartWithoutCharging(hero, StageRun.FindStageData(StageId)!);
        });

        var row = player.InGame(() => KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, StageId));
        typeof(KQ_StageData)
            .GetField("m_strScenePath", BindingFlags.NonPublic | BindingFlags.Instance)!
            .SetValue(row, StageScene);
        player.GoTo(StageScene);
        Stage.Begin(StageId, mode);
        player.WaitFor(() =>
            player.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && player.IsConnectedTo(GROUP_TYPE.CHAT_CHANNEL)
        );

        Hero.m_lStageGold = 500;
        Hero.m_lEventGold = 200;
        Hero.m_lStageEXP = 90;
        Hero.a_lEXP += 90;
    }

    /// <summary>
    /// Tells the player about maintenance. In a trial, the game saves the earnings and restarts after five seconds.
    /// </summary>
    private static void AnnounceRestart() => Stage.BeginAutoUpdate(KQ_AutoExitType.Maintenance);

    private void WaitForRestart() => player.WaitForScene(KQ_ResMGR.StartScene);

    private static void RequestChannelChange()
    {
        var room = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!;
        room.SendCS_CHANGEGROUP_REQ(NewChannel, StageId, lTargetID: 0);
    }

    /// <summary>Changes the channel, and answers each error message with this button.</summary>
    private void ChangeChannel(string answerToErrors)
    {
        var oldStage = Stage;
        RequestChannelChange();
        player.WaitFor(
            () =>
            {
                if (player.CanTap(answerToErrors))
                    player.Tap(answerToErrors);
                return !oldStage.Exists();
            },
            frames: 3000
        );
        player.WaitForScene(StageScene);
        Assert.Equal(NewChannel, player.Room.a_iGroupID);
    }
}

/// <summary>A stage without a level, which begins when the test says so.</summary>
public sealed class RunningStage : KQ_PlayUI
{
    public void Begin(int stageId, KQ_StageType mode)
    {
        var cells = JsonNode.Object();
        KQ_JSONCtrl.Set(cells, "iID", stageId);
        KQ_JSONCtrl.Set(cells, "btType", (int)mode);
        KQ_JSONCtrl.Set(cells, "btUseNET", 1);
        var row = new KQ_StageData();
        row.Load(cells);

        a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(row);
        a_vGamePanel = Owner.Get<KQ_GamePanelCtrl>();
        a_bGameStarted = true;
        KQ_ResMGR.a_inst.a_iCurrentStageID = stageId;
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB()!.ResetSTAGE(stageId);
        KQ_ResMGR.a_inst.a_vNetworkCtrl.ResetMapID(stageId);
        InitGameSession();
    }
}
