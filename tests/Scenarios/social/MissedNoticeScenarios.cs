using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests what players hear of notices that were sent while they were disconnected. A notice waits for them, as long as
/// it still matters.
/// </summary>
public sealed class MissedNoticeScenarios : IDisposable
{
    private const string Maintenance = "Restarting for maintenance";

    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>Guilds can attack each other in the plunder, which begins at 18:00.</summary>
    [Fact]
    public void A_returning_player_is_told_of_an_attack_on_the_guild_only_while_it_goes_on()
    {
        var attacker = StartGuildMember("Ada", "Iron Crown");
        var earlyMember = StartGuildMember("Bo", "Stormwatch");
        var lateMember = StartGuildMember("Cy", "Stormwatch");
        scenario.AdvanceTo(18);

        // The computers of both others sleep when the attack begins.
        PutToSleep(earlyMember, lateMember);

        // Ada attacks the guild of the others.
        attacker.Wait(1);
        attacker.WaitAndTap("plunder");
        attacker.WaitForText("Stormwatch");
        attacker.WaitForText("defending");
        attacker.Idle().TapInRow("Stormwatch", "attack");
        attacker.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);

        // Bo hears of it in the chat, and sees the button that leads to the fight.
        WakeUp(earlyMember);
        Assert.True(earlyMember.HasRead("Iron Crown is attacking us!"));
        Assert.NotNull(earlyMember.Find("call"));

        // Ada gives up, so Cy doesn't need to know.
        attacker.GoTo(KQ_Constant.m_strSceneTown);
        attacker.SettleInTown();
        WakeUp(lateMember);
        Assert.True(lateMember.HasNotRead("text_key_showoff_guild_attacked"));
    }

    /// <summary>In the plunder, which ends at 22:00, guilds attack each other.</summary>
    [Fact]
    public void Players_who_return_after_a_plunder_are_told_its_outcome()
    {
        const string Outcome = "Plunder: rank";
        var ada = StartGuildMember("Ada", "Iron Crown");
        var sleeper = StartGuildMember("Bo", "Iron Crown");
        var crashed = StartGuildMember("Cy", "Iron Crown");
        scenario.AdvanceTo(21, 58);

        // Ada has fought for her guild. Otherwise only members who are online would be told.
        long account = ada.Account.a_lSerialNO;
        scenario.InService(service =>
            service.Db.Execute(
                $"INSERT INTO plunder_fighter (account, guild) SELECT account, guild FROM guild_member WHERE account = {account}"
            )
        );
        ada.Wait(2);
        PutToSleep(sleeper, crashed);
        ada.Wait(1);

        // The plunder ends at 22:00.
        scenario.AdvanceTo(22);
        ada.WaitFor(() => ada.HasRead(Outcome));

        WakeUp(sleeper);
        Assert.True(sleeper.HasRead(Outcome));

        // Cy, whose game has crashed, hears of it after a restart.
        crashed = scenario.Restart(crashed, afterCrash: true).ReturnToTown();
        crashed.WaitFor(() => crashed.IsOnline(GROUP_TYPE.CHAT_GUILD), frames: 1200);
        crashed.Wait(2);
        Assert.True(crashed.HasRead(Outcome));
    }

    [Fact]
    public void Notices_about_a_battle_leave_the_chat_preview_after_a_minute_and_whispers_return()
    {
        const string Battle = "The Free Fight";
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");

        // Bo whispers to Ada, some time before the free fight.
        scenario.AdvanceTo(13, 6);
        bo.Whisper(ada, "psst");
        ada.WaitForText("psst");

        // The game announces at 13:27 that the free fight is about to begin, at 13:30 that it begins, and at 13:40 that
        // it ends.
        WaitForNoticeAndItsEnd(minute: 27);
        WaitForNoticeAndItsEnd(minute: 30);
        WaitForNoticeAndItsEnd(minute: 40);

        // The whisper is still there after a visit to another screen.
        ada.GoTo("ui_scene_inventory").GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        Assert.True(ada.Shows("psst"));

        void WaitForNoticeAndItsEnd(int minute)
        {
            scenario.AdvanceTo(13, minute);
            ada.WaitForText(Battle);
            scenario.Advance(TimeSpan.FromMinutes(1));
            ada.Wait(0.1f);
            Assert.False(ada.Shows(Battle));
            Assert.True(ada.Shows("psst"));
        }
    }

    [Fact]
    public void A_player_who_returns_before_maintenance_is_told_about_it()
    {
        var ada = scenario.StartInTown("Ada");
        var sleeper = scenario.StartInTown("Bo");

        // Bo's computer sleeps when the service announces the maintenance.
        PutToSleep(sleeper);
        ada.Wait(1);
        scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText(Maintenance);

        sleeper.Client.SetPaused(false);

        sleeper.WaitForText(Maintenance, frames: 1200);
    }

    /// <summary>The service keeps a notice until the game has received it.</summary>
    [Fact]
    public void Notices_lost_with_the_connection_are_sent_again_and_received_ones_are_not()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        ada.Whisper(bo, "psst");
        bo.WaitFor(() => bo.HasRead("psst"));
        bo.WaitLong(10);

        // The notice is still on its way when the connection breaks.
        scenario.Faults.Delay = TimeSpan.FromMinutes(2);
        scenario.Service.RoomServer.AnnounceMaintenance();
        scenario.Disconnect(bo, GROUP_TYPE.CHAT_CHANNEL);
        scenario.Faults.Delay = TimeSpan.Zero;

        // Bo gets the lost notice after he has reconnected. The whisper had arrived, so it doesn't come again.
        bo.WaitForText(Maintenance, frames: 1200);
        Assert.Single(GetWhispers(bo));
    }

    [Fact]
    public void A_returning_player_stays_connected_however_many_notices_were_missed()
    {
        var ada = scenario.StartInTown("Ada");
        var sleeper = scenario.StartInTown("Bo");
        PutToSleep(sleeper);
        ada.Wait(1);

        // All these notices arrive at once when Bo returns. They must not break his connection.
        for (int notice = 0; notice < 150; notice++)
            scenario.Service.RoomServer.AnnounceMaintenance();
        ada.Wait(1);

        sleeper.Client.SetPaused(false);

        sleeper.WaitForText(Maintenance, frames: 1200);
        sleeper.Wait(1);
        Assert.True(sleeper.IsOnline(GROUP_TYPE.GAME_ROOM));
        Assert.True(sleeper.IsOnline(GROUP_TYPE.CHAT_CHANNEL));
    }

    /// <summary>A whisper is a chat line to a single player.</summary>
    [Fact]
    public void Each_whisper_arrives_once_while_the_player_changes_channels()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");

        // Bo changes to another channel nine times. The whispers arrive at different moments of the change.
        for (int channel = 1; channel <= 9; channel++)
        {
            bo.ChannelChat.SendCS_CHANGEGROUP_REQ(nGroupID: channel, nMapID: 0, lTargetID: 0);
            bo.Wait(channel % 3 * 0.03f);
            ada.Whisper(bo, $"psst {channel}");
            bo.Wait(1.5f);
        }

        bo.WaitFor(() => bo.HasRead("psst 9"));
        Assert.Equal(Enumerable.Range(1, 9).Select(channel => $"psst {channel}"), GetWhispers(bo));
    }

    private static void PutToSleep(params Player[] players) =>
        Array.ForEach(players, player => player.Client.SetPaused(true));

    private static void WakeUp(Player guildMember)
    {
        guildMember.Client.SetPaused(false);
        guildMember.WaitFor(() => guildMember.IsOnline(GROUP_TYPE.CHAT_GUILD), frames: 1200);
        guildMember.Wait(2);
    }

    private static List<string> GetWhispers(Player player) =>
        player.Ask(() =>
            KQ_ChattingMGR
                .a_inst.a_vChatLog.Select(line => line.a_strMSG)
                .Where(line => line.StartsWith("psst"))
                .ToList()
        );

    private Player StartGuildMember(string nickname, string guild)
    {
        var player = scenario.StartInTown(nickname, level: 30, prepare: (hero, _) => hero.JoinGuild(guild));
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        return player;
    }
}
