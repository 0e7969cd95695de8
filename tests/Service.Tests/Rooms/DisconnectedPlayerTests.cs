using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests a player whose game closed without a logout. Their place is kept for a while, but nobody is matched with them.
/// </summary>
public sealed class DisconnectedPlayerTests() : RunningService(new ServiceSetup { Timetable = true })
{
    /// <summary>
    /// One minute after 12:00, a boss spawns in one of the trials. The service asks the game of a player to spawn it,
    /// so somebody must be connected there.
    /// </summary>
    [Fact]
    public void A_trial_boss_spawns_where_a_player_is_still_connected()
    {
        const int OtherTrial = 1010200;
        AdvanceClockTo(12);
        var gone = Play("Gone", StageIds.Trial);
        Disconnect(gone);
        var ada = Play("Ada", OtherTrial);

        Service.AdvanceClock(TimeSpan.FromMinutes(1));

        Assert.Contains(CS_PROTOCOL.CS_MONSPAWN_ACK, ada.ReadWaitingMessages());
    }

    /// <summary>Before a live raid, players gather in waiting rooms with three seats.</summary>
    [Fact]
    public void A_player_who_joins_a_live_raid_meets_the_waiting_player_instead_of_absent_ones()
    {
        const int WaitingRoom = Game.KQ_Constant.m_iREALTIMERAIDROOM_AUTO;

        // Three players fill the first room, so Ada has to wait in a second one.
        var gone = Play("Gone", WaitingRoom, level: 45);
        var goneToo = Play("GoneToo", WaitingRoom, level: 45);
        var quitter = Play("Quitter", WaitingRoom, level: 45);
        var ada = Play("Ada", WaitingRoom, level: 45);

        // A seat in the first room becomes free, but the other two players there are disconnected.
        quitter.Leave();
        Disconnect(gone, goneToo);

        var newcomer = Play("Bo", WaitingRoom, level: 45);

        int roomOfAda = ada.LoginReply.nGroupID;
        int roomOfNewcomer = newcomer.LoginReply.nGroupID;
        Assert.Equal(roomOfAda, roomOfNewcomer);
    }

    /// <summary>Two teams fight on a battlefield. A new player joins the smaller one.</summary>
    [Fact]
    public void A_player_who_joins_a_battlefield_replaces_the_disconnected_opponent()
    {
        // A round has begun at 11:05.
        AdvanceClockTo(11, 10);
        var ada = Play("Ada", StageIds.Battlefield, level: 23);
        var opponent = Play("Gone", StageIds.Battlefield, level: 23);
        Assert.NotEqual(ada.LoginReply.btTeam, opponent.LoginReply.btTeam);
        Disconnect(opponent);

        var newcomer = Play("Bo", StageIds.Battlefield, level: 23);

        Assert.Equal(opponent.LoginReply.btTeam, newcomer.LoginReply.btTeam);
    }

    /// <summary>In a free fight, each player gets a bot as long as there are fewer than four players.</summary>
    [Fact]
    public void Players_left_in_a_free_fight_get_bots_back_after_others_disconnect()
    {
        // A free fight begins at half past each hour.
        AdvanceClockTo(12, 30);
        var ada = Play("Ada", StageIds.FreeFight);
        Play("Bo", StageIds.FreeFight);
        var gone = Play("Gone", StageIds.FreeFight);
        var goneToo = Play("GoneToo", StageIds.FreeFight);
        Disconnect(gone, goneToo);
        ada.ReadWaitingMessages();

        // After two minutes, the service no longer expects the two to come back.
        Service.AdvanceClock(TimeSpan.FromMinutes(3));

        Assert.Contains(CS_PROTOCOL.CS_BOTADD_ACK, ada.ReadWaitingMessages());
    }

    private BareSession Play(string name, int stage, int level = 30)
    {
        var session = LogInWithHero(name, level).EnterRoom(login => login.nMapID = stage);
        session.ReportStageLoaded();
        session.ReadWaitingMessages();
        return session;
    }
}
