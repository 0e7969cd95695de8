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
    private const string EmptyStage = "empty_stage";
    private const int NewChannel = 5;

    private const KQ_StageType Adventure = KQ_StageType.mission;
    private const KQ_StageType Trial = KQ_StageType.subjugate;
    private const KQ_StageType Battlefield = KQ_StageType.battlefield;

    /// <summary>What the hero has earned: 500 gold from monsters, 200 from an event, and experience.</summary>
    private const string Earnings = "700 gold, 90 experience";
    private const string Nothing = "0 gold, 0 experience";

    private readonly Scenario scenario = new();
    private Player player;

    public EarningsSubmissionScenarios()
    {
        player = scenario.Start().SignIn().CreateHero("burster");
        player.AddLayouts(
            (
                $"scenes/{EmptyStage}",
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

    /// <summary>What the player sees.</summary>
    private string ShownWealth => $"{player.Account.a_lGold} gold, {Hero.a_lEXP} experience";

    /// <summary>What the service has saved.</summary>
    private string SavedWealth =>
        scenario.InService(service =>
        {
            long gold = service.Db.QueryScalar<long>(
                $"SELECT coalesce(sum(amount), 0) FROM resource WHERE type = {KQ_ResourceType.gold}"
            );
            long experience = service.Db.QueryScalar<long>($"SELECT exp FROM character");
            return $"{gold} gold, {experience} experience";
        });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Maintenance_saves_the_earnings_of_a_trial_before_the_restart_even_with_a_full_bag()
    {
        EnterAndEarn(Trial);

        // The bag has no room for another item.
        Hero.a_iInvenCountMAX = Hero.a_vITEMs.Count;

        scenario.Service.RoomServer.AnnounceMaintenance();
        player.RunTo(KQ_ResMGR.StartScene);

        Assert.Equal(Earnings, SavedWealth);
        player = scenario.Restart(player).SignIn();
        Assert.Equal(Earnings, ShownWealth);
    }

    [Fact]
    public void Maintenance_ends_an_adventure_only_when_the_server_closes_and_a_save_can_be_retried()
    {
        EnterAndEarn(Adventure);

        // A message announces the maintenance. The player can go on.
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText(Localization.Get("text_key_auto_update_01"));
        player.Wait(8);
        Assert.Equal(EmptyStage, Scenes.Current);
        Assert.Equal(Nothing, SavedWealth);

        // The server closes the chat first. At the same time, the game fails to save the run.
        scenario.Faults.Fail(kq_stage_result, Fault.Refused, times: 2);
        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.CHAT_CHANNEL);
        player.WaitFor(() => player.CanTap("Retry"), frames: 3000);

        // The game calls this each time the chat disconnects. Further calls must change nothing.
        Stage.ForceAutoUpdate();

        player.Tap("Retry");
        player.RunTo(KQ_ResMGR.StartScene);
        Assert.Equal(Earnings, SavedWealth);
    }

    [Theory]
    [InlineData(Fault.Refused, 2)]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Lost, 1)]
    [InlineData(Fault.Cut, 1)]
    [InlineData(Fault.Slow, 1)]
    public void Changing_the_channel_pays_the_earnings_once_despite_failed_or_lost_replies(Fault fault, int times)
    {
        EnterAndEarn(Battlefield);

        // Two requests save the earnings. Both fail once or twice, or are slow. If the game asks whether to retry, the
        // player agrees.
        scenario.Faults.Slowness = TimeSpan.FromMilliseconds(60);
        scenario.Faults.Fail(kq_begin_update, fault, times);
        scenario.Faults.Fail(kq_save_stageresource_result, fault, times);

        ChangeChannel(answerToErrors: "Retry");

        Assert.Equal(Earnings, ShownWealth);
        Assert.Equal(Earnings, SavedWealth);

        // The game and the service agree, so no reload is necessary.
        Assert.True(player.Account.IsSyncAPI());
    }

    [Fact]
    public void Ignoring_an_error_before_the_earnings_were_sent_loses_them()
    {
        EnterAndEarn(Trial);

        // On a channel change, the game first sends this request, and then the earnings. It repeats a failed request
        // once by itself, so it takes two failures until the player sees an error.
        scenario.Faults.Fail(kq_begin_update, Fault.Refused, times: 2);

        ChangeChannel(answerToErrors: "Ignore");

        Assert.Equal(Nothing, ShownWealth);
        Assert.Equal(Nothing, SavedWealth);

        // The game knows that nothing has been saved, so it needs no reload.
        Assert.True(player.Account.IsSyncAPI());
    }

    [Theory]
    [InlineData(Fault.Refused, Nothing)]
    [InlineData(Fault.Lost, Earnings)]
    public void Ignoring_an_error_after_the_earnings_were_sent_requires_a_reload_to_see_whether_they_are_saved(
        Fault fault,
        string expectedSavedWealth
    )
    {
        EnterAndEarn(Trial);

        // On a channel change, the game sends the earnings, and once more if that fails. Both times the service refuses
        // to save them, or it saves them and its reply is lost.
        scenario.Faults.Fail(kq_save_stageresource_result, fault, times: 2);

        ChangeChannel(answerToErrors: "Ignore");

        Assert.Equal(Nothing, ShownWealth);
        Assert.Equal(expectedSavedWealth, SavedWealth);

        // The game can't know what has been saved. So it sends nothing else before it has loaded the account again.
        Assert.False(player.Account.IsSyncAPI());
    }

    [Fact]
    public void Earnings_saved_twice_are_paid_once_even_if_the_scene_changes_meanwhile()
    {
        EnterAndEarn(Trial);

        // The scene changes while the game saves the earnings.
        Stage.Start(Stage.SaveEarnings(onFinish: null));
        Scenes.Load(EmptyStage);
        player.WaitFor(() => !player.Account.m_bAPI_STAGE_RESULT_MISSION);
        Assert.Equal(Earnings, ShownWealth);
        Assert.Equal(Earnings, SavedWealth);

        // Saving them again pays nothing.
        player.Run(Stage.SaveEarnings(onFinish: null));
        Assert.Equal(Earnings, ShownWealth);
        Assert.Equal(Earnings, SavedWealth);

        // The next stage brings the same earnings again. They are paid too, so the player has twice as much.
        EnterAndEarn(Trial);
        player.Run(Stage.SaveEarnings(onFinish: null));
        Assert.Equal("1400 gold, 180 experience", SavedWealth);
    }

    [Fact]
    public void Gold_and_experience_gained_while_the_earnings_are_being_saved_do_not_count()
    {
        EnterAndEarn(Trial);
        Stage.Start(Stage.SaveEarnings(onFinish: null));
        player.WaitFor(() => Hero.m_bEarningsSubmitted);

        // The game has sent the earnings, but has no reply yet. The hero gains more.
        Hero.AddGold(50);
        Hero.AddEXP(50, fEventEXP: 0);
        player.WaitFor(() => !player.Account.m_bAPI_STAGE_RESULT_MISSION);

        Assert.Equal(Earnings, ShownWealth);
        Assert.Equal(Earnings, SavedWealth);

        // The totals must not include the late gains either, because the panel sends them to the room. Before, the hero
        // had earned 700 gold and 90 experience.
        Assert.Equal(700, Hero.GetTotalStageGold());
        Assert.Equal(90, Hero.GetTotalStageExp());
    }

    [Fact]
    public void A_maintenance_countdown_that_ends_during_a_channel_change_still_restarts_the_game()
    {
        EnterAndEarn(Trial);

        // The channel change waits for the player, because the earnings could not be saved.
        scenario.Faults.Fail(kq_save_stageresource_result, Fault.Refused, times: 2);
        RequestChannelChange();
        player.WaitFor(() => player.CanTap("Retry"), frames: 3000);

        // The countdown to the restart ends, but the game first waits for the answer.
        Stage.BeginAutoUpdate(KQ_AutoExitType.Maintenance);
        player.Wait(6);
        Assert.Equal(EmptyStage, Scenes.Current);

        player.Tap("Retry");
        player.RunTo(KQ_ResMGR.StartScene);
        Assert.Equal(Earnings, SavedWealth);
    }

    [Fact]
    public void A_maintenance_restart_happens_even_if_the_scene_changes_during_the_save()
    {
        EnterAndEarn(Trial);

        // After the countdown to the restart, the game saves the earnings. The scene changes meanwhile.
        Stage.BeginAutoUpdate(KQ_AutoExitType.Maintenance);
        player.WaitFor(() => player.Account.m_bAPI_STAGE_RESULT_MISSION, frames: 3000);

        Scenes.Load(EmptyStage);

        player.RunTo(KQ_ResMGR.StartScene);
        Assert.Equal(Earnings, SavedWealth);
    }

    [Fact]
    public void A_channel_change_stops_if_another_device_has_taken_over_the_account()
    {
        EnterAndEarn(Trial);
        scenario.InService(service => service.Db.Execute($"UPDATE account SET device = 'another'"));

        RequestChannelChange();
        player.WaitForBox("text_key_change_device_caution");
        player.Wait(2);

        // This device may not save anything any more, so the earnings of the stage are lost.
        Assert.Equal(Nothing, ShownWealth);
        Assert.Equal(Nothing, SavedWealth);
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

        var row = player.Ask(() => KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, StageId));
        typeof(KQ_StageData)
            .GetField("m_strScenePath", BindingFlags.NonPublic | BindingFlags.Instance)!
            .SetValue(row, EmptyStage);
        player.GoTo(EmptyStage);
        Stage.Begin(StageId, mode);
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.GAME_ROOM) && player.IsOnline(GROUP_TYPE.CHAT_CHANNEL));

        Hero.m_lStageGold = 500;
        Hero.m_lEventGold = 200;
        Hero.m_lStageEXP = 90;
        Hero.a_lEXP += 90;
    }

    private static void RequestChannelChange()
    {
        var room = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!;
        room.SendCS_CHANGEGROUP_REQ(NewChannel, StageId, 0);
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
        player.RunTo(EmptyStage);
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
