using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests the popups that open by themselves when a player arrives in town.</summary>
public sealed class TownArrivalScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;
    private const string Town = KQ_Constant.m_strSceneTown;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Popups_on_arrival_in_town_appear_one_by_one_and_not_again_after_a_reconnect()
    {
        const KQ_ContentsMoveNPCType Tower = KQ_ContentsMoveNPCType.kaya;
        var player = scenario.StartInTown().GoTo(Map);

        // The player was voted out of a battlefield, wants to visit the NPC of the tower, and one of the town's
        // requests will fail, together with its automatic retry.
        KQ_ResMGR.a_inst.a_bKickState = true;
        KQ_ResMGR.a_inst.a_eMoveToNPC = Tower;
        scenario.Faults.Fail(KQ_API.kq_load_button_img, Fault.Refused, times: 2);
        player.GoTo(Town).TapButton("text_key_ui_ignore");

        // The hero waits in the middle of the town until the player has read the message.
        player.WaitForBox("text_key_ui_success_kick_msg");
        player.Wait(2);
        Assert.InRange(player.Town.a_vMainChar!.Owner.Position.Length(), 0, 1.5f);

        // When the message is closed, the hero walks to the NPC, who opens a menu.
        player.Back();
        player.WaitFor(() => player.Town.m_vPosts![(int)Tower]!.HasVisitor && !player.Town.EnableKeyINPUT());
        player.SettleInTown();

        // A new connection repeats none of that, not even the calls.
        int oldLoads = scenario.Faults.CountOf(KQ_API.kq_load_buffs);
        scenario.Disconnect(player);
        player.WaitFor(() => !player.Room.a_bReady);
        player.WaitFor(() => player.Room.a_bReady && player.Town.EnableKeyINPUT());
        Assert.Equal(oldLoads, scenario.Faults.CountOf(KQ_API.kq_load_buffs));
    }

    [Fact]
    public void Advertisements_wait_until_the_daily_check_in_is_closed()
    {
        // The daily check-in opens by itself. Most tests switch that off, but this one needs it.
        scenario.Meets = Meets.Attendance;
        var player = scenario.StartHero(level: 10).WaitForTown();
        player.WaitFor(() => player.CanTap("stampDay") && player.Find("popup_wait") == null, Player.FramesToAScene);
        player.Wait(1);
        Assert.Null(player.Town.a_vADScreenCTRL);

        // Stamp the day, and close the calendar. Now the advertisements open.
        player.Tap("stampDay");
        player.WaitForText("You received");
        player.WaitFor(() => !player.Shows("You received"));
        player.Wait(0.5f);
        player.Back();

        player.WaitFor(() => player.Town.a_vADScreenCTRL != null);
        player.SettleInTown();
    }

    [Fact]
    public void The_next_stage_is_suggested_once_and_accepting_it_opens_the_map()
    {
        var player = scenario.StartInTown(level: 5);

        // Forget the last suggestion.
        KQ_SquareUI.m_vPrevMyLastStage = null;
        player.Town.CheckSTAGE();
        player.Picture("next stage");

        // The game asks whether to go to the next stage. The player accepts.
        player.TapButton("text_key_ui_ok");
        player.RunTo(Map);

        // Back in town, the game doesn't suggest the same stage again.
        player.GoTo(Town).SettleInTown().Town.CheckSTAGE();
        Assert.False(player.Town.a_bShowsPopup);
    }

    [Fact]
    public void Winning_stage_7_of_chapter_3_leads_to_a_request_for_a_review_in_town()
    {
        const int Stage7OfChapter3 = 30700;
        int level = scenario.InService(_ => Veterans.LevelAt(StageRun.FindStageData(Stage7OfChapter3)!));
        var player = scenario.StartInTown(level: level).EnterStage(Stage7OfChapter3);

        // Win without a fight.
        player.Stage.Start(player.Stage.ExitMission(vAction: null, vHost: null));
        player.WaitFor(() => player.CanTap("result_window/lobby"));
        player.LeaveStage().GoTo(Town);

        // The game asks whether the player would like to write a review.
        player.WaitForBox("text_key_ui_feedback_msg");
    }
}
