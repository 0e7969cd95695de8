using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests a player whose game closed without a logout. Their place is kept for a while, but nobody is matched with them.
/// </summary>
public sealed class DisconnectedPlayerTests() : RunningService(new ServiceSetup { Timetable = true })
{
    private const int Trial = StageIds.Trial,
        OtherTrial = 1010200,
        Battlefield = StageIds.Battlefield,
        FreeFight = StageIds.FreeFight;

    [Fact]
    public void A_trial_boss_spawns_in_a_channel_with_players_who_are_still_connected()
    {
        AdvanceTo(12);
        Service.Advance(TimeSpan.FromSeconds(20));
        Crash(Play("Gone", Trial));
        var ada = Play("Ada", OtherTrial);
        Service.Advance(TimeSpan.FromSeconds(45));
        Assert.Contains(CS_PROTOCOL.CS_MONSPAWN_ACK, ada.Drain());
    }

    [Fact]
    public void A_player_who_joins_a_live_raid_meets_the_waiting_player_instead_of_absent_ones()
    {
        var (gone, goneToo, quitter, ada) = (Enter("Gone"), Enter("GoneToo"), Enter("Quitter"), Enter("Ada"));
        new CS_LEAVE_REQ().Send(quitter);
        quitter.AwaitClose();
        Crash(gone, goneToo);
        Assert.Equal(ada.Login.nGroupID, Enter("Bo").Login.nGroupID);

        BareSession Enter(string name) => Play(name, Game.KQ_Constant.m_iREALTIMERAIDROOM_AUTO, level: 45);
    }

    [Fact]
    public void A_player_who_joins_a_battlefield_replaces_the_disconnected_opponent()
    {
        AdvanceTo(11, 10);
        var (ada, gone) = (Play("Ada", Battlefield, level: 23), Play("Gone", Battlefield, level: 23));
        Crash(gone);
        Assert.Equal(gone.Login.btTeam, Play("Bo", Battlefield, level: 23).Login.btTeam);
        Assert.NotEqual(gone.Login.btTeam, ada.Login.btTeam);
    }

    [Fact]
    public void Players_left_in_a_free_fight_get_bots_back_after_others_disconnect()
    {
        AdvanceTo(12, 30);
        BareSession[] four =
        [
            Play("Ada", FreeFight),
            Play("Bo", FreeFight),
            Play("Gone", FreeFight),
            Play("GoneToo", FreeFight),
        ];
        Crash(four[2..]);
        four[0].Drain();
        Service.Advance(TimeSpan.FromMinutes(3));
        Assert.Contains(CS_PROTOCOL.CS_BOTADD_ACK, four[0].Drain());
    }

    private BareSession Play(string name, int map, int level = 30)
    {
        var session = LogInWithHero(name, level).Enter(login => login.nMapID = map);
        new CS_OBJACT_LIST_REQ().Send(session);
        session.Drain();
        return session;
    }
}
