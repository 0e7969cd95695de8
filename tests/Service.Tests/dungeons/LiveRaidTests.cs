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

    /// <summary>Experience that the boss gives to each player. A bonus event adds half to the usual 4500.</summary>
    private const int ExperienceOfBoss = 4500 + 2250;

    private readonly BarePlayer ada;
    private readonly BarePlayer bo;
    private readonly CS_RAIDSTART_ACK raid;

    public LiveRaidTests()
        : base(new ServiceSetup { Timetable = true })
    {
        Service.FaultInjection.TrustsReportedHealth = true;

        // Live raids are open at this time, and there is a bonus event for experience.
        AdvanceClockTo(19, 30);
        ada = LogInWithHero("Ada", level: 45);
        bo = LogInWithHero("Bo", level: 45);
        var adaInInviteRoom = ada.EnterRoom(login => login.nMapID = InviteRoom);
        var boInTown = bo.EnterRoom(login => login.nMapID = 0);
        int inviteRoom = adaInInviteRoom.Invite(boInTown).nGroupID;
        var boInInviteRoom = bo.EnterRoom(login =>
        {
            login.nMapID = InviteRoom;
            login.nGroupID = inviteRoom;
        });
        boInInviteRoom.Receive<CS_RAIDHOST_ACK>();
        new CS_RAIDSTART_REQ().Send(adaInInviteRoom);
        raid = boInInviteRoom.Receive<CS_RAIDSTART_ACK>();
    }

    /// <summary>The raids of these tests take place during a bonus event.</summary>
    [Fact]
    public void A_bonus_event_adds_half_to_the_experience_of_a_raid_boss()
    {
        const int UsualExperience = 4500;
        var adaInRaid = EnterRaid(ada);
        long experienceBefore = ExperienceOf(ada);

        KillBoss(adaInRaid);

        Assert.Equal(experienceBefore + UsualExperience + UsualExperience / 2, ExperienceOf(ada));
    }

    [Fact]
    public void A_player_who_has_left_a_live_raid_gets_no_later_rewards_and_cannot_return()
    {
        var adaInRaid = EnterRaid(ada);
        var boInRaid = EnterRaid(bo);
        long experienceBefore = ExperienceOf(ada);

        new CS_LEAVE_REQ().Send(adaInRaid);
        adaInRaid.WaitUntilClosed();

        // Bo kills the boss, but Ada's game also claims a reward for it.
        KillBoss(boInRaid);
        SubmitEarnings(ada);
        Assert.Equal(experienceBefore, ExperienceOf(ada));

        Assert.NotEqual(RoomLogin.Accepted, TryEnterRaid(ada).LoginResult());
    }

    /// <summary>
    /// Just before a game leaves a raid, it submits the player's earnings. It would not notice a payment after that,
    /// and would show too little experience.
    /// </summary>
    [Fact]
    public void A_player_who_is_about_to_leave_a_live_raid_is_paid_nothing_more()
    {
        EnterRaid(ada);
        var boInRaid = EnterRaid(bo);
        long experienceBefore = ExperienceOf(ada);

        SubmitEarnings(ada);
        KillBoss(boInRaid);

        Assert.Equal(experienceBefore, ExperienceOf(ada));
    }

    /// <summary>
    /// If a player loses the connection, the room keeps their place for two minutes, in which they still earn rewards.
    /// </summary>
    [Fact]
    public void Rewards_earned_while_disconnected_are_paid_even_if_the_player_does_not_return_in_time()
    {
        var adaInRaid = EnterRaid(ada);
        var boInRaid = EnterRaid(bo);
        long experienceBefore = ExperienceOf(ada);

        Disconnect(adaInRaid);
        KillBoss(boInRaid);
        Service.AdvanceClock(TimeSpan.FromMinutes(3));

        Assert.Equal(experienceBefore + ExperienceOfBoss, ExperienceOf(ada));
    }

    private long ExperienceOf(BarePlayer player) => InService(() => Hero.FindById(Service, player.Hero)!.Experience);

    /// <summary>Submits far more than the player can have earned, which the service must not pay.</summary>
    private static void SubmitEarnings(BarePlayer player) =>
        player.CallInUpdate(
            kq_save_stageresource_result,
            "01",
            player.Account,
            player.Hero,
            long.MaxValue,
            long.MaxValue,
            0
        );

    private BareSession TryEnterRaid(BarePlayer player) =>
        player.EnterRoom(login =>
        {
            login.nMapID = raid.nMapID;
            login.nGroupID = raid.nGroup;
        });

    private BareSession EnterRaid(BarePlayer player)
    {
        var session = TryEnterRaid(player);
        Assert.Equal(RoomLogin.Accepted, session.LoginResult());
        session.ReportStageLoaded();
        session.TryReport(RoomSteps.ActionOnHero(KQ_DefendAction.SetHP, player.Account, health: 1000));
        return session;
    }

    private void KillBoss(BareSession attacker)
    {
        const int Health = 1000;
        int boss = InService(() => StageRun.FindStageData(raid.nMapID)!.a_vBossID[0]);
        attacker.SpawnOrUpdateMonster(boss, Health);
        attacker.HitMonster(boss, Health);
    }
}
