using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that one-time notices wait for players who are offline, as long as the notices still matter.
/// </summary>
public sealed class MissedNoticeScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_returning_player_is_told_of_an_attack_only_while_it_goes_on()
    {
        var (ada, bo, cy) = (Member("Ada", "Iron Crown"), Member("Bo", "Stormwatch"), Member("Cy", "Stormwatch"));
        scenario.AdvanceTo(18);
        Leave(ada, bo, cy);
        ada.WaitAndTap("plunder");
        ada.WaitForText("Stormwatch");
        ada.WaitForText("defending");
        ada.Idle().TapInRow("Stormwatch", "attack");
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        Return(bo);
        Assert.Equal((true, true), (bo.HasRead("Iron Crown is attacking us!"), bo.Find("call") != null));

        ada.GoTo(KQ_Constant.m_strSceneTown);
        ada.SettleInTown();
        Return(cy);
        Assert.True(cy.HasNotRead("text_key_showoff_guild_attacked"));
    }

    [Fact]
    public void A_player_who_returns_after_a_plunder_is_told_its_outcome()
    {
        var (ada, bo, cy) = (Member("Ada", "Iron Crown"), Member("Bo", "Iron Crown"), Member("Cy", "Iron Crown"));
        scenario.AdvanceTo(21, 58);
        ada.Wait(2);
        Leave(ada, bo, cy);
        scenario.AdvanceTo(22);
        ada.WaitFor(() => ada.HasRead("Plunder: rank"));
        Return(bo);
        cy = scenario.Restart(cy, afterCrash: true).ReturnToTown();
        cy.WaitFor(() => cy.IsOnline(GROUP_TYPE.CHAT_GUILD), 1200);
        cy.Wait(2);
        Assert.Equal((true, true), (bo.HasRead("Plunder: rank"), cy.HasRead("Plunder: rank")));
    }

    [Fact]
    public void Old_notices_about_battles_disappear_and_earlier_lines_of_players_are_shown_again()
    {
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        scenario.AdvanceTo(13, 6);
        bo.Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL))!
            .SendCS_WHISPER_REQ(ada.Account.a_lSerialNO, "psst");
        ada.WaitForText("psst");
        foreach (int minute in new[] { 27, 30, 40 })
        {
            scenario.AdvanceTo(13, minute);
            ada.WaitForText("The Free Fight");
            scenario.Advance(TimeSpan.FromMinutes(1));
            ada.Wait(0.1f);
            Assert.Equal((false, true), (ada.Shows("The Free Fight"), ada.Shows("psst")));
        }

        ada.GoTo("ui_scene_inventory").GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        Assert.True(ada.Shows("psst"));
    }

    [Fact]
    public void A_player_who_returns_before_maintenance_is_told_about_it()
    {
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        Leave(ada, bo);
        scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("Restarting for maintenance");
        bo.Client.SetPaused(false);
        bo.WaitForText("Restarting for maintenance", 1200);
    }

    [Fact]
    public void Notices_lost_with_the_connection_are_sent_again_and_received_ones_are_not()
    {
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        long to = bo.Account.a_lSerialNO;
        ada.Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL))!.SendCS_WHISPER_REQ(to, "psst");
        bo.WaitFor(() => bo.HasRead("psst"));
        bo.Wait(10);

        // The notice is still on its way when the connection breaks.
        scenario.Faults.Delay = TimeSpan.FromMinutes(2);
        scenario.Service.RoomServer.AnnounceMaintenance();
        scenario.Service.RoomServer.Disconnect(to, GROUP_TYPE.CHAT_CHANNEL);
        scenario.Faults.Delay = TimeSpan.Zero;
        bo.WaitForText("Restarting for maintenance", 1200);
        Assert.Single(bo.Ask(() => KQ_ChattingMGR.a_inst.a_vChatLog.FindAll(line => line.a_strMSG.Contains("psst"))));
    }

    [Fact]
    public void A_returning_player_stays_connected_however_many_notices_were_missed()
    {
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        Leave(ada, bo);
        for (int notice = 0; notice < 150; notice++)
            scenario.Service.RoomServer.AnnounceMaintenance();
        ada.Wait(1);
        bo.Client.SetPaused(false);
        bo.WaitForText("Restarting for maintenance", 1200);
        bo.Wait(1);
        Assert.True(bo.IsOnline(GROUP_TYPE.GAME_ROOM) && bo.IsOnline(GROUP_TYPE.CHAT_CHANNEL));
    }

    [Fact]
    public void Each_whisper_arrives_once_while_the_player_changes_channels()
    {
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        var (adas, bos) = (ChannelOf(ada), ChannelOf(bo));
        for (int channel = 1; channel <= 9; channel++)
        {
            bos.SendCS_CHANGEGROUP_REQ(channel, 0, 0);
            bo.Wait(channel % 3 * 0.03f);
            adas.SendCS_WHISPER_REQ(bo.Account.a_lSerialNO, $"psst {channel}");
            bo.Wait(1.5f);
        }

        bo.WaitFor(() => bo.HasRead("psst 9"));
        Assert.Equal(
            Enumerable.Range(1, 9).Select(channel => $"psst {channel}"),
            bo.Ask(() =>
                KQ_ChattingMGR
                    .a_inst.a_vChatLog.Select(line => line.a_strMSG)
                    .Where(line => line.StartsWith("psst"))
                    .ToList()
            )
        );

        static KQ_Session ChannelOf(Player player) =>
            player.Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL))!;
    }

    private static void Leave(Player stayer, params Player[] leaving)
    {
        Array.ForEach(leaving, one => one.Client.SetPaused(true));
        stayer.Wait(1);
    }

    private static void Return(Player player)
    {
        player.Client.SetPaused(false);
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.CHAT_GUILD), 1200);
        player.Wait(2);
    }

    private Player Member(string nickname, string guild)
    {
        var player = scenario.StartInTown(nickname, 30, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, guild)
        );
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        return player;
    }
}
