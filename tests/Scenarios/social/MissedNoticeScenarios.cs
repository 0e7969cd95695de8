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

    /// <summary>In the plunder, which begins at 18:00, guilds attack each other.</summary>
    [Fact]
    public void A_returning_player_is_told_of_an_attack_on_the_guild_only_while_it_goes_on()
    {
        var ada = StartGuildMember("Ada", "Iron Crown");
        var bo = StartGuildMember("Bo", "Stormwatch");
        var cy = StartGuildMember("Cy", "Stormwatch");

        // Ada attacks the guild of Bo and Cy while their computers sleep.
        scenario.AdvanceClockTo(18);
        PutToSleep(bo, cy);
        ada.AttackCoreOf("Stormwatch");

        // Bo returns during the attack. The chat tells him of it, and the plunder button glows.
        ReturnToGuildChat(bo);
        Assert.True(bo.ChatContains("Iron Crown is attacking us!"));
        Assert.NotNull(bo.Find("call"));

        // Ada leaves, which ends the attack. Cy returns after that, so he doesn't need to know of it.
        ada.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();
        ReturnToGuildChat(cy);
        Assert.True(cy.IsTextAbsentFromChat("text_key_showoff_guild_attacked"));
    }

    /// <summary>In the plunder, which ends at 22:00, guilds attack each other.</summary>
    [Fact]
    public void Players_who_return_after_a_plunder_are_told_its_outcome()
    {
        const string Outcome = "Plunder: rank";
        var ada = StartGuildMember("Ada", "Iron Crown");
        var sleeper = StartGuildMember("Bo", "Iron Crown");
        var crashed = StartGuildMember("Cy", "Iron Crown");

        // Ada has fought for the guild. If nobody had, members who sign in later would not be told.
        scenario.AdvanceClockTo(21, 58);
        AddPlunderFighter(ada);

        // The plunder ends while two of the members are away.
        PutToSleep(sleeper, crashed);
        scenario.AdvanceClockTo(22);
        ada.WaitFor(() => ada.ChatContains(Outcome));

        // The first returns when the computer wakes up.
        ReturnToGuildChat(sleeper);
        Assert.True(sleeper.ChatContains(Outcome));

        // The game of the other has crashed, so this player signs in again.
        crashed = scenario.RestartGame(crashed, afterCrash: true).ReturnToTown();
        ReturnToGuildChat(crashed);
        Assert.True(crashed.ChatContains(Outcome));
    }

    [Fact]
    public void A_player_who_returns_before_maintenance_is_told_about_it()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");

        // The service announces the maintenance while Bo's computer sleeps. So only Ada is told at once.
        PutToSleep(bo);
        scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText(Maintenance);

        bo.ResumeComputer();

        bo.WaitForText(Maintenance, frames: 1200);
    }

    /// <summary>The service keeps a notice until the game has received it.</summary>
    [Fact]
    public void Notices_lost_with_the_connection_are_sent_again_and_received_ones_are_not()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");

        // Bo receives a whisper.
        ada.Whisper(bo, "psst");
        bo.WaitFor(() => bo.ChatContains("psst"));
        bo.Wait(1);

        // Then his connection breaks while a notice is still on its way to him, so this notice is lost.
        scenario.Faults.Delay = TimeSpan.FromMinutes(2);
        scenario.Service.RoomServer.AnnounceMaintenance();
        scenario.Disconnect(bo, GROUP_TYPE.CHAT_CHANNEL);
        scenario.Faults.Delay = TimeSpan.Zero;

        // When Bo is connected again, he gets the notice, but not the whisper for a second time.
        bo.WaitForText(Maintenance, frames: 1200);
        Assert.Single(GetWhispers(bo));
    }

    /// <summary>
    /// A game closes its connections if more than 200 messages wait for it. So the service must keep only the newest
    /// notices for a player who is away.
    /// </summary>
    [Fact]
    public void A_returning_player_stays_connected_however_many_notices_were_missed()
    {
        const int MissedNotices = 300;
        var player = scenario.StartInTown();
        PutToSleep(player);
        for (int notice = 0; notice < MissedNotices; notice++)
            scenario.Service.RoomServer.AnnounceMaintenance();
        player.Wait(1);

        player.ResumeComputer();

        player.WaitForText(Maintenance, frames: 1200);
        player.Wait(1);
        Assert.True(player.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        Assert.True(player.IsConnectedTo(GROUP_TYPE.CHAT_CHANNEL));
    }

    /// <summary>
    /// A whisper is a chat line to a single player. The game ignores those that arrive in a channel while it is leaving
    /// it, so the service has to send them again in the new one.
    /// </summary>
    [Fact]
    public void Each_whisper_arrives_once_while_the_player_changes_channels()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        List<string> whispers = [];
        for (int channel = 1; channel <= 9; channel++)
        {
            bo.ChannelChat.SendCS_CHANGEGROUP_REQ(nGroupID: channel, nMapID: 0, lTargetID: 0);

            // Ada whispers at once, or two or four frames after Bo has begun to change the channel.
            bo.WaitFrames(channel % 3 * 2);
            whispers.Add($"psst {channel}");
            ada.Whisper(bo, whispers[^1]);
            bo.Wait(1.5f);
        }

        bo.WaitFor(() => bo.ChatContains(whispers[^1]));
        Assert.Equal(whispers, GetWhispers(bo));
    }

    /// <summary>Suspends the players' games, and waits until everything that they had sent has arrived.</summary>
    private static void PutToSleep(params Player[] players)
    {
        Array.ForEach(players, player => player.SuspendComputer());
        players[0].Wait(1);
    }

    /// <summary>Wakes the player's computer up if it sleeps, and waits for the news in the guild's chat.</summary>
    private static void ReturnToGuildChat(Player player)
    {
        player.ResumeComputer();
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD), frames: 1200);
        player.Wait(2);
    }

    /// <summary>Stores that the player has fought for the guild in the plunder of this day.</summary>
    private void AddPlunderFighter(Player player)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            service.Db.Execute(
                $"""
                INSERT INTO plunder_fighter (account, guild)
                SELECT account, guild FROM guild_member WHERE account = {account}
                """
            )
        );
        player.Wait(2);
    }

    private static List<string> GetWhispers(Player player) =>
        player.InGame(() =>
            KQ_ChattingMGR
                .a_inst.a_vChatLog.Select(line => line.a_strMSG)
                .Where(line => line.StartsWith("psst"))
                .ToList()
        );

    /// <summary>Starts in town at 13:06, where a whisper from another player arrives.</summary>
    private Player StartInTownAndReceiveWhisper(string text)
    {
        var receiver = scenario.StartInTown("Ada");
        var sender = scenario.StartInTown("Bo");
        scenario.AdvanceClockTo(13, 6);
        sender.Whisper(receiver, text);
        receiver.WaitForText(text);
        return receiver;
    }

    private Player StartGuildMember(string nickname, string guild)
    {
        var player = scenario.StartInTown(nickname, level: 30, prepare: (hero, _) => hero.JoinGuild(guild));
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
        return player;
    }
}
