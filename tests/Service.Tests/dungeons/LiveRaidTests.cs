using Orvane.Game;
using Orvane.Peer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>Checks that the room decides what a live raid pays, and to which players.</summary>
public sealed class LiveRaidTests : RunningService
{
    private const int InviteRoom = 2,
        Life = 1000;
    private const byte Character = (byte)KQ_UnitType.Char;

    private readonly BarePlayer ada,
        bo;
    private readonly CS_RAIDSTART_ACK raid;

    public LiveRaidTests()
        : base(new ServiceSetup { Timetable = true })
    {
        Service.FaultInjection.TrustsReportedHealth = true;
        AdvanceTo(19, 30);
        ada = LogInWithHero("Ada", level: 45);
        bo = LogInWithHero("Bo", level: 45);
        var (host, inTown) = (ada.Enter(login => login.nMapID = InviteRoom), bo.Enter(login => login.nMapID = 0));
        new CS_FRIENDINVITE_REQ { lTargetID = bo.Account }.Send(host);
        int room = inTown.Next<CS_FRIENDINVITE_ACK>().nGroupID;
        var guest = bo.Enter(login => (login.nMapID, login.nGroupID) = (InviteRoom, room));
        guest.Next<CS_RAIDHOST_ACK>();
        new CS_RAIDSTART_REQ().Send(host);
        raid = guest.Next<CS_RAIDSTART_ACK>();
    }

    [Fact]
    public void A_player_who_left_a_live_raid_gets_no_share_of_later_rewards()
    {
        var (leaver, witness) = (Enter(ada), Enter(bo));
        long had = ExperienceOf(ada.Hero);
        new CS_LEAVE_REQ().Send(leaver);
        leaver.AwaitClose();
        Slay(witness);
        ada.Change(kq_save_stageresource_result, "01", ada.Account, ada.Hero, long.MaxValue, long.MaxValue, 0);
        Assert.NotEqual(0, Ask(ada).Login.nResult);
        Assert.Equal(had, ExperienceOf(ada.Hero));
    }

    /// <summary>The game no longer adds payments to its own count, so it would show too little.</summary>
    [Fact]
    public void A_player_who_is_about_to_leave_a_live_raid_is_paid_nothing_more()
    {
        var (_, witness) = (Enter(ada), Enter(bo));
        long had = ExperienceOf(ada.Hero);
        ada.Change(kq_save_stageresource_result, "01", ada.Account, ada.Hero, long.MaxValue, long.MaxValue, 0);
        Slay(witness);
        Assert.Equal(had, ExperienceOf(ada.Hero));
    }

    /// <summary>
    /// The room keeps the player's place for two minutes, in which they still earn rewards. Restarting the game may
    /// take longer.
    /// </summary>
    [Fact]
    public void Rewards_earned_while_disconnected_are_paid_even_if_the_player_returns_too_late()
    {
        var (gone, witness) = (Enter(ada), Enter(bo));
        long had = ExperienceOf(ada.Hero);
        Crash(gone);
        Slay(witness);
        Service.Advance(TimeSpan.FromMinutes(3));
        Assert.Equal(2250, ExperienceOf(ada.Hero) - had);
    }

    [Fact]
    public void A_bonus_event_adds_half_to_the_experience_of_a_raid_boss()
    {
        var raider = Enter(ada);
        long had = ExperienceOf(ada.Hero);
        Slay(raider);
        Assert.Equal(2250, ExperienceOf(ada.Hero) - had);
    }

    private long ExperienceOf(long serial) => InService(() => Hero.FindById(Service, serial)!.Experience);

    private BareSession Ask(BarePlayer who) =>
        who.Enter(login => (login.nMapID, login.nGroupID) = (raid.nMapID, raid.nGroup));

    private BareSession Enter(BarePlayer who)
    {
        var room = Ask(who);
        Assert.Equal(0, room.Login.nResult);
        new CS_OBJACT_LIST_REQ().Send(room);
        new CS_DEFEND_REQ
        {
            m_btAction = KQ_DefendAction.SetHP,
            m_btTargetTYPE = Character,
            m_lTargetID = who.Account,
            m_iDamage = 1000,
        }.Send(room);
        room.Drain();
        return room;
    }

    private void Slay(BareSession room)
    {
        int spawn = InService(() => StageRun.FindStageData(raid.nMapID)!.a_vBossID[0]);
        long boss = 10000 + spawn;
        room.Act(
            KQ_NetOBJType.Unit,
            boss,
            new CC_UNIT(new() { m_iHP = Life, m_lHostID = room.Login.lUserID }) { m_iSpawnID = spawn }
        );
        room.Drain();
        new CS_DEFEND_REQ
        {
            m_btAttackTYPE = Character,
            m_lAttackHost = room.Login.lUserID,
            m_lTargetID = boss,
            m_iDamage = Life,
        }.Send(room);
        room.Drain();
    }
}
