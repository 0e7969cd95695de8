using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_BattleStatusType;

namespace Orvane.Service.Tests;

/// <summary>
/// On the battlefield, two teams of four players fight over one boss. Hits of one team lower its health, and hits of
/// the other raise it. The team that brings it to 0 or to its maximum wins, and the next boss spawns. The service
/// cannot spawn monsters, so it asks the game of a player. A round takes place every second hour, for example from
/// 11:05 to 11:55. Its last five minutes are extra time, in which no new boss spawns.
/// </summary>
public partial class BattlefieldTests : RunningService
{
    private const int Boss = 301;

    /// <summary>A boss starts with half of its maximum.</summary>
    private const int BossHealth = 1000;
    private const int MaxBossHealth = 2 * BossHealth;

    /// <summary>In this hour, a round takes place from five past to five to.</summary>
    private const int HourOfRound = 11;

    public BattlefieldTests()
        : base(new ServiceSetup { Timetable = true }) =>
        // The tests choose the boss's health.
        Service.FaultInjection.TrustsReportedHealth = true;

    [Fact]
    public void Players_are_told_when_each_phase_of_a_round_begins()
    {
        var session = LogIn("Ada").EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);

        // The round is announced five minutes before its start.
        AdvanceClockTo(11, 0);
        Assert.Equal([new Status(ready, Minutes: 5)], NewStatuses(session));

        // The round takes 50 minutes. The last five of them are extra time. Then come three minutes for the rewards.
        // After them, the status is "normal" again.
        AdvanceClockTo(11, 59);
        Assert.Equal(
            [new Status(start, 50), new Status(addition, 5), new Status(reward, 3), new Status(normal, 0)],
            NewStatuses(session)
        );
    }

    [Fact]
    public void Players_are_not_told_about_phases_that_the_clock_has_skipped()
    {
        var session = LogIn("Ada").EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);

        // The clock jumps over the round at 11:05 into the one at 13:05, which still takes 45 minutes.
        AdvanceClockTo(13, 10);
        Assert.Equal([new Status(start, 45)], NewStatuses(session));

        // It jumps over the round at 15:05 into the one at 17:05. Players are only told that the one at 13:05 has
        // ended, and that this one goes on.
        AdvanceClockTo(17, 10);
        Assert.Equal([new Status(normal, 0), new Status(start, 45)], NewStatuses(session));
    }

    [Fact]
    public void A_player_with_two_sessions_is_told_each_status_once()
    {
        var ada = LogIn("Ada");
        var chat = ada.EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        var town = ada.EnterRoom();

        // The town has sent the present status. Only the next one counts here.
        NewStatuses(town);

        // The next round is announced at 11:00.
        AdvanceClockTo(11, 0);

        // Each notice goes to the session in town, if there is one.
        Assert.Single(NewStatuses(town));
        Assert.Empty(NewStatuses(chat));
    }

    [Fact]
    public void Players_can_enter_from_the_start_of_a_round_until_the_end_of_the_extra_time()
    {
        var early = LogInWithHero("Early", level: 23);
        var late = LogInWithHero("Late", level: 23);

        // The round begins at 11:05, and the extra time ends at 11:55.
        AdvanceClockTo(11, 2);
        Assert.Equal(RoomLogin.Refused, Enter(early).LoginResult());

        AdvanceClockTo(11, 5);
        Assert.Equal(RoomLogin.Accepted, Enter(early).LoginResult());

        AdvanceClockTo(11, 55);
        Assert.Equal(RoomLogin.Refused, Enter(late).LoginResult());
    }

    [Fact]
    public void Players_who_have_lost_the_connection_can_return_until_the_rewards_are_over()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = LogInWithHero("Ada", level: 23);
        Enter(ada);

        // At 11:55, the extra time ends, and three minutes for the rewards begin.
        AdvanceClockTo(11, 55);
        Assert.Equal(RoomLogin.Accepted, Enter(ada, isReconnect: true).LoginResult());

        AdvanceClockTo(11, 58);
        Assert.Equal(RoomLogin.FightIsOver, Enter(ada, isReconnect: true).LoginResult());
    }

    [Fact]
    public void Players_have_to_unlock_the_battlefield()
    {
        AdvanceClockTo(HourOfRound, minute: 10);

        // A hero of level 5 has not cleared the stage that unlocks the battlefield.
        Assert.Equal(RoomLogin.Refused, Enter(LogInWithHero("Novice", level: 5)).LoginResult());
        Assert.Equal(RoomLogin.Accepted, Enter(LogInWithHero("Veteran", level: 23)).LoginResult());
    }

    [Fact]
    public void Each_team_has_four_places_and_the_ninth_player_gets_another_room()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var players = Enumerable.Range(1, 9).Select(number => Play($"Hero{number}").LoginReply).ToList();

        int firstRoom = players[0].nGroupID;
        var firstEight = players.Take(8).ToList();
        Assert.All(firstEight, player => Assert.Equal(firstRoom, player.nGroupID));
        int sizeOfFirstTeam = firstEight.Count(player => player.btTeam == 0);
        Assert.Equal(4, sizeOfFirstTeam);

        Assert.NotEqual(firstRoom, players[8].nGroupID);
    }

    [Fact]
    public void Invited_players_join_the_team_of_the_host_until_it_is_full()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var host = Play("Host");

        // A team has four places.
        Assert.True(JoinsTeamOfHost("Guest1"));
        Assert.True(JoinsTeamOfHost("Guest2"));
        Assert.True(JoinsTeamOfHost("Guest3"));
        Assert.False(JoinsTeamOfHost("Guest4"));

        bool JoinsTeamOfHost(string name)
        {
            var guest = LogInWithHero(name, level: 23);
            using var guestInTown = guest.EnterRoom();
            host.Invite(guestInTown);

            var guestOnBattlefield = Enter(guest);
            return guestOnBattlefield.LoginReply.btTeam == host.LoginReply.btTeam;
        }
    }

    [Fact]
    public void The_boss_stays_as_it_is_while_the_only_player_is_disconnected()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = LogInWithHero("Ada", level: 23);
        var adaOnBattlefield = Enter(ada);
        SpawnBoss(adaOnBattlefield);
        LowerBossHealth(adaOnBattlefield, by: 100);

        // Ada loses the connection for five minutes. If the empty room closed, she would find a new boss.
        Disconnect(adaOnBattlefield);
        Service.AdvanceClock(TimeSpan.FromMinutes(5));

        AssertBossHealthOnReturn(ada, BossHealth - 100);
    }

    [Fact]
    public void The_boss_stays_as_it_is_for_a_disconnected_player_if_the_last_opponent_leaves()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = LogInWithHero("Ada", level: 23);
        var adaOnBattlefield = Enter(ada);
        SpawnBoss(adaOnBattlefield);
        LowerBossHealth(adaOnBattlefield, by: 100);
        var opponent = Play("Bo");

        // Ada loses the connection. Bo is told so, and then leaves for good. If the empty room closed, Ada would find a
        // new boss.
        adaOnBattlefield.Dispose();
        opponent.Receive<CS_LEAVE_ACK>();
        opponent.Leave();
        Service.AdvanceClock(TimeSpan.FromMinutes(5));

        AssertBossHealthOnReturn(ada, BossHealth - 100);
    }

    [Fact]
    public void One_game_after_another_is_asked_to_spawn_the_boss_until_one_does()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var bo = Play("Bo");
        Assert.True(IsAskedToSpawnBoss(ada));
        Assert.False(IsAskedToSpawnBoss(bo));

        // Ada's game does not respond.
        Service.AdvanceClock(TimeSpan.FromSeconds(5));
        Assert.False(IsAskedToSpawnBoss(ada));
        Assert.True(IsAskedToSpawnBoss(bo));

        // Bo leaves without a response, so it is the turn of Ada again.
        bo.Leave();
        Assert.True(IsAskedToSpawnBoss(ada));

        SpawnBoss(ada);
        Service.AdvanceClock(TimeSpan.FromSeconds(5));
        Assert.False(IsAskedToSpawnBoss(ada));
    }

    [Fact]
    public void Only_players_of_the_winning_team_who_have_hit_the_boss_are_rewarded()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Bo");
        var idleTeammate = Play("Cy");
        SpawnBoss(ada);

        // Both teams hit the boss, but Ada brings its health to 0.
        RaiseBossHealth(opponent, by: 600);
        LowerBossHealth(ada, by: BossHealth + 600);

        Assert.Equal(1, CountRewards(ada));
        Assert.Equal(0, CountRewards(opponent));
        Assert.Equal(0, CountRewards(idleTeammate));
    }

    [Fact]
    public void Raising_the_health_of_a_dead_boss_wins_nothing()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Bo");
        SpawnBoss(ada);

        // Both teams hit the boss, but Ada brings its health to 0.
        RaiseBossHealth(opponent, by: 600);
        LowerBossHealth(ada, by: BossHealth + 600);

        // This would be enough for the maximum, but it comes too late.
        RaiseBossHealth(opponent, by: MaxBossHealth);

        Assert.Equal(1, CountRewards(ada));
        Assert.Equal(0, CountRewards(opponent));
    }

    [Fact]
    public void The_team_that_raises_the_health_wins_when_it_reaches_the_maximum()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Bo");
        SpawnBoss(ada);

        LowerBossHealth(ada, by: 100);
        int remainingHealth = BossHealth - 100;
        RaiseBossHealth(opponent, by: MaxBossHealth - remainingHealth);

        Assert.Equal(0, CountRewards(ada));
        Assert.Equal(1, CountRewards(opponent));
    }

    [Fact]
    public void New_bosses_spawn_until_the_extra_time()
    {
        AdvanceClockTo(11, 48);
        var ada = Play("Ada");
        Assert.True(IsAskedToSpawnBoss(ada));
        SpawnAndKillBoss(ada);

        // The next boss comes a minute later.
        Service.AdvanceClock(TimeSpan.FromSeconds(70));
        Assert.True(IsAskedToSpawnBoss(ada));
        SpawnAndKillBoss(ada);
        Assert.Equal(2, CountRewards(ada));

        AdvanceClockTo(11, 54);
        Assert.False(IsAskedToSpawnBoss(ada));
    }

    [Fact]
    public void A_boss_that_a_game_spawns_in_the_extra_time_brings_no_reward()
    {
        // The next boss would come a minute later, but then the extra time has begun.
        AdvanceClockTo(11, 49);
        var ada = Play("Ada");
        SpawnAndKillBoss(ada);
        Assert.Equal(1, CountRewards(ada));

        // Ada has manipulated her game, so it spawns a boss for which the service has not asked.
        AdvanceClockTo(11, 54);
        SpawnAndKillBoss(ada);

        Assert.Equal(1, CountRewards(ada));
    }

    [Fact]
    public void When_the_round_ends_the_team_that_is_ahead_gets_the_reward_by_mail()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Bo");
        SpawnBoss(ada);

        // The boss has more health than at the start, so the opponent is ahead.
        LowerBossHealth(ada, by: 200);
        RaiseBossHealth(opponent, by: 500);

        // The clock jumps into a later round, so this one is over.
        AdvanceClockTo(15, 10);

        // The reward for a boss is 40 fame.
        Assert.Equal(0, MailedFame(ada));
        Assert.Equal(40, MailedFame(opponent));
    }

    [Fact]
    public void When_the_round_ends_the_players_are_disconnected_and_the_next_round_has_a_new_boss()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        SpawnBoss(ada);

        AdvanceClockTo(15, 10);

        ada.WaitUntilClosed();
        Assert.True(IsAskedToSpawnBoss(Play("Bo")));
    }

    [Fact]
    public void When_the_round_ends_with_a_draw_nobody_gets_a_reward()
    {
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Bo");
        SpawnBoss(ada);

        // In the end, the boss has as much health as at the start.
        LowerBossHealth(ada, by: 200);
        RaiseBossHealth(opponent, by: 200);

        AdvanceClockTo(15, 10);

        Assert.Equal(0, MailedFame(ada));
        Assert.Equal(0, MailedFame(opponent));
    }

    private static BareSession Enter(BarePlayer player, bool isReconnect = false) =>
        player.EnterRoom(login =>
        {
            login.nMapID = StageIds.Battlefield;
            login.bGameStarted = isReconnect;
            login.nGroupID = isReconnect ? 1 : 0;
        });

    /// <summary>
    /// Enters the battlefield with a new player. The first player gets into the team that lowers the boss's health, the
    /// second into the other one, and so on.
    /// </summary>
    private BareSession Play(string name) => Enter(LogInWithHero(name, level: 23));

    /// <summary>Returns the statuses that the player has received since the last call.</summary>
    private static List<Status> NewStatuses(BareSession session)
    {
        session.ReadWaitingMessages();
        var statuses = session.BattlefieldStatuses.ConvertAll(status => new Status(
            (KQ_BattleStatusType)status.btStatus,
            status.iSecond / 60
        ));
        session.BattlefieldStatuses.Clear();
        return statuses;
    }

    private static bool IsAskedToSpawnBoss(BareSession player)
    {
        player.ReportStageLoaded();
        return player.ReadWaitingMessages().Contains(CS_PROTOCOL.CS_MONSPAWN_ACK);
    }

    private static void LowerBossHealth(BareSession attacker, int by) => attacker.HitMonster(Boss, damage: by);

    private static void RaiseBossHealth(BareSession attacker, int by) => attacker.HitMonster(Boss, damage: -by);

    private static void SpawnBoss(BareSession player) => player.SpawnOrUpdateMonster(Boss, BossHealth);

    private static void SpawnAndKillBoss(BareSession player)
    {
        SpawnBoss(player);
        LowerBossHealth(player, by: BossHealth);
    }

    /// <summary>Counts the bosses for which the player was rewarded. Each brings fame, besides other drops.</summary>
    private static int CountRewards(BareSession player) =>
        player.GetDrops(Boss).Count(drop => drop.Resource == KQ_ResourceType.fame);

    /// <summary>Returns how much fame the player has got by mail for bosses.</summary>
    private long MailedFame(BareSession player) =>
        InService(() =>
            Mailbox
                .GetMails(Service, player.Account)
                .Where(mail => mail.Heading == "text_key_mail_boss_drops" && mail.Resource == KQ_ResourceType.fame)
                .Sum(mail => (long)mail.Count)
        );

    private static void AssertBossHealthOnReturn(BarePlayer player, int health)
    {
        var session = Enter(player, isReconnect: true);
        session.ReportStageLoaded();

        const byte MonsterUnit = 0;
        var healthMessages = session.Receive<CS_DEFENDLIST_ACK>().lstDefend;
        Assert.Equal(health, healthMessages.Single(message => message.m_btTargetTYPE == MonsterUnit).m_iDamage);
        var (_, boss) = Assert.Single(session.ReceiveObjectStates());
        Assert.Equal(health, Assert.IsType<CC_UNIT>(boss).m_vDATA.m_iHP);
    }

    private sealed record Status(KQ_BattleStatusType Phase, int Minutes);
}
