using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests the popups that open by themselves when a player arrives in town.</summary>
public sealed class TownArrivalScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;
    private const string Town = KQ_Constant.m_strSceneTown;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// Players can choose an NPC in another menu. On arrival in town, the hero walks there, and the NPC opens a menu.
    /// It must not cover the messages that are shown first.
    /// </summary>
    [Fact]
    public void The_hero_walks_to_the_chosen_NPC_after_the_player_has_closed_the_messages_on_arrival_in_town()
    {
        const KQ_ContentsMoveNPCType ChosenNpc = KQ_ContentsMoveNPCType.kaya;
        var player = scenario.StartInTown().GoTo(Map);
        KQ_ResMGR.a_inst.a_eMoveToNPC = ChosenNpc;

        // Two messages will open: an error, because the service refuses a request of the town and its retry, and the
        // news that other players have voted this one out of a battlefield.
        scenario.Faults.Fail(KQ_API.kq_load_button_img, Fault.Refused, times: 2);
        KQ_ResMGR.a_inst.a_bKickState = true;

        // The player closes the error. While the other message is open, the hero stays in the middle of the town.
        player.GoTo(Town).TapButton("text_key_ui_ignore");
        player.WaitForMessageBox("text_key_ui_success_kick_msg");
        player.Wait(2);
        float distanceToMiddle = player.Town.a_vMainChar!.Owner.Position.Length();
        Assert.InRange(distanceToMiddle, 0, 1.5f);

        // The player closes this one too. The hero walks to the NPC, who opens a menu.
        player.PressEscape();
        player.WaitFor(() => player.Town.m_vPosts![(int)ChosenNpc]!.HasVisitor && !player.Town.EnableKeyINPUT());
    }

    [Fact]
    public void A_reconnect_in_town_does_not_repeat_what_happens_on_arrival()
    {
        var player = scenario.StartInTown();
        int oldLoads = CountLoads();

        scenario.Disconnect(player);
        player.WaitFor(() => !player.Room.a_bReady);
        player.WaitFor(() => player.Room.a_bReady);

        // No popup opens, and the town doesn't load its data again.
        player.Wait(1);
        Assert.True(player.Town.EnableKeyINPUT());
        Assert.False(player.Town.a_bShowsPopup);
        Assert.Equal(oldLoads, CountLoads());

        int CountLoads() => scenario.Faults.CountOf(KQ_API.kq_load_buffs);
    }

    [Fact]
    public void Advertisements_open_in_front_of_the_calendar_of_the_daily_check_in()
    {
        // The calendar opens by itself on arrival in town. Most tests switch that off.
        scenario.AutomaticPopups = AutomaticPopups.Attendance;
        var player = scenario.StartHero(level: 10).WaitForTown();
        player.WaitFor(() => player.Town.a_vADScreenCTRL != null, Player.FramesToAScene);
        player.Wait(1);
        player.Picture("advertisements");
        Assert.NotNull(player.Find("stampDay"));
        Assert.False(player.CanTap("stampDay"));

        // Without them, the player can stamp the day.
        player.PressEscape();
        player.Wait(0.5f);
        player.Tap("stampDay");
        player.WaitForText("You received");
    }

    /// <summary>On some arrivals in town, the game suggests the stage after the last one that was cleared.</summary>
    [Fact]
    public void The_next_stage_is_suggested_only_once_and_accepting_it_opens_the_map()
    {
        var player = scenario.StartInTown(level: 5);

        // Nothing has been suggested to this player yet.
        KQ_SquareUI.m_vPrevMyLastStage = null;
        SuggestNextStageIfNew(player);
        player.Picture("next stage");

        player.TapButton("text_key_ui_ok");
        player.WaitForScene(Map);

        // Back in town, there is no popup with the same stage again.
        player.GoTo(Town).ArriveInTown();
        SuggestNextStageIfNew(player);
        Assert.False(player.Town.a_bShowsPopup);
    }

    /// <summary>Suggests the next stage as on arrival in town, unless the game has already done so.</summary>
    private static void SuggestNextStageIfNew(Player player) => player.Town.CheckSTAGE();
}
