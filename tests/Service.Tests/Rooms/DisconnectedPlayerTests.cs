using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests a player whose game closed without a logout. Their place is kept for a while, but nobody is matched with them.
/// </summary>
public sealed class DisconnectedPlayerTests() : RunningService(new ServiceSetup { Timetable = true })
{
    [Fact]
    public void A_trial_boss_spawns_in_a_channel_with_players_who_are_still_connected()
    {
        const int OtherTrial = 1010200;

        // One player crashes shortly before the boss spawns, so only Ada's channel has a connected player.
        AdvanceTo(12);
        Service.Advance(TimeSpan.FromSeconds(20));
        var gone = Play("Gone", StageIds.Trial);
        Crash(gone);
        var ada = Play("Ada", OtherTrial);

        // A minute after 12:00, one boss spawns in one of the trials of the world. The game of a connected player is
        // asked to spawn it.
        Service.Advance(TimeSpan.FromSeconds(45));

        Assert.Contains(CS_PROTOCOL.CS_MONSPAWN_ACK, ada.Drain());
    }

    [Fact]
    public void A_player_who_joins_a_live_raid_meets_the_waiting_player_instead_of_absent_ones()
    {
        const int LiveRaid = Game.KQ_Constant.m_iREALTIMERAIDROOM_AUTO;
        var gone = Play("Gone", LiveRaid, level: 45);
        var goneToo = Play("GoneToo", LiveRaid, level: 45);
        var quitter = Play("Quitter", LiveRaid, level: 45);
        var waiting = Play("Ada", LiveRaid, level: 45);

        // Only Ada is still there.
        quitter.Leave();
        Crash(gone, goneToo);

        var newcomer = Play("Bo", LiveRaid, level: 45);

        // They play in the same room.
        Assert.Equal(waiting.Login.nGroupID, newcomer.Login.nGroupID);
    }

    [Fact]
    public void A_player_who_joins_a_battlefield_replaces_the_disconnected_opponent()
    {
        // A round has begun at 11:05.
        AdvanceTo(11, 10);
        var ada = Play("Ada", StageIds.Battlefield, level: 23);
        var gone = Play("Gone", StageIds.Battlefield, level: 23);
        // The two players are opponents.
        Assert.NotEqual(ada.Login.btTeam, gone.Login.btTeam);
        Crash(gone);

        var newcomer = Play("Bo", StageIds.Battlefield, level: 23);

        Assert.Equal(gone.Login.btTeam, newcomer.Login.btTeam);
    }

    [Fact]
    public void Players_left_in_a_free_fight_get_bots_back_after_others_disconnect()
    {
        // A free fight begins at half past each hour.
        AdvanceTo(12, 30);
        var ada = Play("Ada", StageIds.FreeFight);
        Play("Bo", StageIds.FreeFight);
        var gone = Play("Gone", StageIds.FreeFight);

        // There are no bots in a fight of four players.
        var goneToo = Play("GoneToo", StageIds.FreeFight);
        Crash(gone, goneToo);
        ada.Drain();

        // The places of the two are kept for two minutes. After that, Ada and Bo are only two players again.
        Service.Advance(TimeSpan.FromMinutes(3));

        Assert.Contains(CS_PROTOCOL.CS_BOTADD_ACK, ada.Drain());
    }

    private BareSession Play(string name, int stage, int level = 30)
    {
        var session = LogInWithHero(name, level).Enter(login => login.nMapID = stage);
        session.FinishLoading();
        session.Drain();
        return session;
    }
}
