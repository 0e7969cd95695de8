using Orvane.Game;
using Orvane.Peer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// In a live raid, several players fight a boss together. The room decides what the boss pays, and to which players.
/// </summary>
public sealed class LiveRaidTests : RunningService
{
    private const int InviteRoom = 2;

    /// <summary>Experience that the boss gives to each player. A bonus event adds half to the usual 1500.</summary>
    private const int ExperienceOfBoss = 1500 + 750;

    private readonly BarePlayer ada;
    private readonly BarePlayer bo;
    private readonly CS_RAIDSTART_ACK raid;

    public LiveRaidTests()
        : base(new ServiceSetup { Timetable = true })
    {
        Service.FaultInjection.TrustsReportedHealth = true;

        // Live raids are open at this time, and there is a bonus event for experience.
        AdvanceTo(19, 30);
        ada = LogInWithHero("Ada", level: 45);
        bo = LogInWithHero("Bo", level: 45);
        var adaInInviteRoom = ada.Enter(login => login.nMapID = InviteRoom);
        var boInTown = bo.Enter(login => login.nMapID = 0);
        int inviteRoom = adaInInviteRoom.Invite(boInTown).nGroupID;
        var boInInviteRoom = bo.Enter(login =>
        {
            login.nMapID = InviteRoom;
            login.nGroupID = inviteRoom;
        });
        boInInviteRoom.Next<CS_RAIDHOST_ACK>();
        new CS_RAIDSTART_REQ().Send(adaInInviteRoom);
        raid = boInInviteRoom.Next<CS_RAIDSTART_ACK>();
    }

    [Fact]
    public void A_bonus_event_adds_half_to_the_experience_of_a_raid_boss()
    {
        var adaInRaid = EnterRaid(ada);
        long experienceBefore = ExperienceOf(ada);

        KillBoss(adaInRaid);

        // The boss gives 1500 experience, and the event adds 750.
        Assert.Equal(experienceBefore + ExperienceOfBoss, ExperienceOf(ada));
    }

    [Fact]
    public void A_player_who_has_left_a_live_raid_gets_no_share_of_later_rewards_and_cannot_return()
    {
        var adaInRaid = EnterRaid(ada);
        var boInRaid = EnterRaid(bo);
        long experienceBefore = ExperienceOf(ada);

        new CS_LEAVE_REQ().Send(adaInRaid);
        adaInRaid.AwaitClose();

        // Bo kills the boss alone, but Ada's game claims a share.
        KillBoss(boInRaid);
        SubmitEarnings(ada);

        Assert.Equal(experienceBefore, ExperienceOf(ada));
        Assert.NotEqual(RoomLogin.Accepted, TryEnterRaid(ada).LoginResult());
    }

    /// <summary>The game no longer adds payments to its own count, so it would show too little.</summary>
    [Fact]
    public void A_player_who_is_about_to_leave_a_live_raid_is_paid_nothing_more()
    {
        EnterRaid(ada);
        var boInRaid = EnterRaid(bo);
        long experienceBefore = ExperienceOf(ada);

        // The game submits the earnings just before it leaves.
        SubmitEarnings(ada);
        KillBoss(boInRaid);

        Assert.Equal(experienceBefore, ExperienceOf(ada));
    }

    /// <summary>
    /// The room keeps the player's place for two minutes, in which they still earn rewards. Restarting the game may
    /// take longer.
    /// </summary>
    [Fact]
    public void Rewards_earned_while_disconnected_are_paid_even_if_the_player_returns_too_late()
    {
        var adaInRaid = EnterRaid(ada);
        var boInRaid = EnterRaid(bo);
        long experienceBefore = ExperienceOf(ada);

        Crash(adaInRaid);
        KillBoss(boInRaid);

        // Ada has lost her place by now.
        Service.Advance(TimeSpan.FromMinutes(3));

        Assert.Equal(experienceBefore + ExperienceOfBoss, ExperienceOf(ada));
    }

    private long ExperienceOf(BarePlayer player) => InService(() => Hero.FindById(Service, player.Hero)!.Experience);

    /// <summary>Submits far more than the player can have earned, which the service must not pay.</summary>
    private static void SubmitEarnings(BarePlayer player) =>
        player.Change(kq_save_stageresource_result, "01", player.Account, player.Hero, long.MaxValue, long.MaxValue, 0);

    private BareSession TryEnterRaid(BarePlayer player) =>
        player.Enter(login =>
        {
            login.nMapID = raid.nMapID;
            login.nGroupID = raid.nGroup;
        });

    private BareSession EnterRaid(BarePlayer player)
    {
        var session = TryEnterRaid(player);
        Assert.Equal(RoomLogin.Accepted, session.LoginResult());
        session.FinishLoading();
        session.Report(RoomSteps.ActionOnHero(KQ_DefendAction.SetHP, player.Account, health: 1000));
        return session;
    }

    private void KillBoss(BareSession attacker)
    {
        const int Health = 1000;
        int boss = InService(() => StageRun.FindStageData(raid.nMapID)!.a_vBossID[0]);
        attacker.ReportMonster(boss, Health);
        attacker.HitMonster(boss, Health);
    }
}
