using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_BattleStatusType;

namespace Orvane.Service.Tests;

/// <summary>
/// On the battlefield, two teams of four players fight over one boss. Hits of one team lower its health, and hits of
/// the other raise it. The team that brings it to 0 or to its maximum wins, and the next boss spawns. A round takes
/// place every second hour, for example from 11:05 to 11:55.
/// </summary>
public partial class BattlefieldTests : RunningService
{
    private const int Boss = 301;

    /// <summary>A boss starts with half of its maximum.</summary>
    private const int BossHealth = 1000;

    /// <summary>In this hour, a round takes place from five past to five to.</summary>
    private const int HourOfRound = 11;

    public BattlefieldTests()
        : base(new ServiceSetup { Timetable = true }) =>
        // The tests choose the boss's health.
        Service.FaultInjection.TrustsReportedHealth = true;

    /// <summary>On the battlefield, a round takes place every second hour, for example from 11:05 to 11:55.</summary>
    [Fact]
    public void Players_are_told_when_a_round_opens_and_ends()
    {
        var session = LogIn("Ada").Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);

        AdvanceTo(11, 0);
        Assert.Equal([new Status(ready, Minutes: 5)], NewStatuses(session));

        // The round takes 50 minutes, the extra time five, and the rewards three.
        AdvanceTo(11, 59);
        Assert.Equal(
            [new Status(start, 50), new Status(addition, 5), new Status(reward, 3), new Status(normal, 0)],
            NewStatuses(session)
        );

        // After a jump into the middle of a round, players only learn how long it still takes.
        AdvanceTo(13, 10);
        Assert.Equal([new Status(start, 45)], NewStatuses(session));

        // This jump ends one round, and leads into another one.
        AdvanceTo(17, 10);
        Assert.Equal([new Status(normal, 0), new Status(start, 45)], NewStatuses(session));
    }

    [Fact]
    public void A_player_with_two_sessions_is_told_each_status_once()
    {
        var ada = LogIn("Ada");
        var chat = ada.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        var town = ada.Enter();
        NewStatuses(town);

        // The next round is announced at 11:00.
        AdvanceTo(11, 0);

        // Only one of the two sessions gets the message.
        Assert.Single(NewStatuses(town));
        Assert.Empty(NewStatuses(chat));
    }

    [Fact]
    public void Players_can_enter_until_the_extra_time_ends_and_return_from_a_lost_connection_until_the_rewards()
    {
        var ada = LogInWithHero("Ada", level: 23);
        var late = LogInWithHero("Late", level: 23);

        // The round begins at 11:05.
        AdvanceTo(11, 2);
        Assert.Equal(RoomLogin.Refused, Enter(ada).LoginResult());
        AdvanceTo(11, 5);
        Assert.Equal(RoomLogin.Accepted, Enter(ada).LoginResult());

        // The extra time is over. Only players who were already there can still enter.
        AdvanceTo(11, 55);
        Assert.Equal(RoomLogin.Refused, Enter(late).LoginResult());
        Assert.Equal(RoomLogin.Accepted, Enter(ada, isReconnect: true).LoginResult());

        AdvanceTo(11, 58);
        Assert.Equal(RoomLogin.FightIsOver, Enter(ada, isReconnect: true).LoginResult());
    }

    [Fact]
    public void Players_have_to_unlock_the_battlefield()
    {
        AdvanceTo(HourOfRound, minute: 10);

        // A hero of level 5 has not cleared the stage that unlocks the battlefield.
        Assert.Equal(RoomLogin.Refused, Enter(LogInWithHero("Novice", level: 5)).LoginResult());
        Assert.Equal(RoomLogin.Accepted, Enter(LogInWithHero("Veteran", level: 23)).LoginResult());
    }

    [Fact]
    public void Each_team_has_four_places_and_the_ninth_player_gets_another_room()
    {
        AdvanceTo(HourOfRound, minute: 10);
        var players = Enumerable.Range(1, 9).Select(number => Play($"Hero{number}").Login).ToList();

        int firstRoom = players[0].nGroupID;
        Assert.All(players.Take(8), player => Assert.Equal(firstRoom, player.nGroupID));
        Assert.Equal(4, players.Take(8).Count(player => player.btTeam == 0));
        Assert.NotEqual(firstRoom, players[8].nGroupID);
    }

    [Fact]
    public void Invited_players_join_the_team_of_the_host_until_it_is_full()
    {
        AdvanceTo(HourOfRound, minute: 10);
        var host = Play("Host");

        Assert.True(InviteIntoSameTeam("Guest1"));
        Assert.True(InviteIntoSameTeam("Guest2"));
        Assert.True(InviteIntoSameTeam("Guest3"));
        Assert.False(InviteIntoSameTeam("Guest4"));

        bool InviteIntoSameTeam(string name)
        {
            var guest = LogInWithHero(name, level: 23);
            using var town = guest.Enter();
            host.Invite(town);
            return Enter(guest).Login.btTeam == host.Login.btTeam;
        }
    }

    [Fact]
    public void A_player_who_returns_after_minutes_finds_the_boss_unchanged_although_the_room_was_empty()
    {
        AdvanceTo(HourOfRound, minute: 10);
        var player = LogInWithHero("Ada", level: 23);
        var session = Enter(player);
        session.ReportMonster(Boss, BossHealth);
        session.HitMonster(Boss, damage: 100);

        // Ada loses the connection, and nobody else is in the room.
        session.Dispose();
        Service.Advance(TimeSpan.FromMinutes(5));

        AssertBossHealthOnReturn(player, BossHealth - 100);
    }

    [Fact]
    public void A_player_who_returns_after_the_last_opponent_has_left_finds_the_boss_unchanged()
    {
        AdvanceTo(HourOfRound, minute: 10);
        var player = LogInWithHero("Ada", level: 23);
        var session = Enter(player);
        session.ReportMonster(Boss, BossHealth);
        session.HitMonster(Boss, damage: 100);
        var opponent = Play("Bo");

        // Ada loses the connection, and then Bo leaves, too.
        session.Dispose();
        opponent.Next<CS_LEAVE_ACK>();
        opponent.Leave();
        Service.Advance(TimeSpan.FromMinutes(5));

        AssertBossHealthOnReturn(player, BossHealth - 100);
    }

    /// <summary>The service cannot spawn monsters, so it asks the game of a player.</summary>
    [Fact]
    public void One_game_after_another_is_asked_to_spawn_the_boss_until_one_does()
    {
        AdvanceTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var bo = Play("Bo");
        Assert.True(IsAskedToSpawnBoss(ada));
        Assert.False(IsAskedToSpawnBoss(bo));

        // Ada's game does not respond.
        Service.Advance(TimeSpan.FromSeconds(5));
        Assert.False(IsAskedToSpawnBoss(ada));
        Assert.True(IsAskedToSpawnBoss(bo));

        // Bo leaves without a response, so it is the turn of Ada again.
        bo.Leave();
        Assert.True(IsAskedToSpawnBoss(ada));

        ada.ReportMonster(Boss, BossHealth);
        Service.Advance(TimeSpan.FromSeconds(5));
        Assert.False(IsAskedToSpawnBoss(ada));
    }

    /// <summary>
    /// One team wins by lowering the health of the boss to 0, and the other one by raising it to its maximum.
    /// </summary>
    [Fact]
    public void A_boss_pays_only_the_fighters_of_the_winning_team_and_only_once()
    {
        AdvanceTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Bo");
        var idleTeammate = Play("Cy");
        ada.ReportMonster(Boss, BossHealth);

        // The boss has 1000 health, and then 1600. Ada brings it to 0, so the last hit comes too late.
        Raise(opponent, by: 600);
        Lower(ada, by: 1600);
        Raise(opponent, by: 5000);

        Assert.Equal(1, CountWins(ada));
        Assert.Equal(0, CountWins(opponent));
        Assert.Equal(0, CountWins(idleTeammate));
    }

    /// <summary>
    /// One team wins by lowering the health of the boss to 0, and the other one by raising it to its maximum.
    /// </summary>
    [Fact]
    public void The_team_that_raises_the_health_wins_when_it_reaches_the_maximum()
    {
        AdvanceTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Bo");
        ada.ReportMonster(Boss, BossHealth);

        // The boss starts with half of its maximum. The opponent makes up for Ada's hit, and adds the other half.
        Lower(ada, by: 100);
        Raise(opponent, by: 100 + BossHealth);

        Assert.Equal(0, CountWins(ada));
        Assert.Equal(1, CountWins(opponent));
    }

    [Fact]
    public void New_bosses_spawn_until_the_extra_time()
    {
        // The round has begun at 11:05.
        AdvanceTo(11, 48);
        var ada = Play("Ada");
        Assert.True(IsAskedToSpawnBoss(ada));
        KillBoss(ada);

        // The next boss comes a minute later.
        Service.Advance(TimeSpan.FromSeconds(70));
        Assert.True(IsAskedToSpawnBoss(ada));
        KillBoss(ada);
        Assert.Equal(2, CountWins(ada));

        // The extra time begins at 11:50. A boss that a game invents then brings no win.
        AdvanceTo(11, 54);
        Assert.False(IsAskedToSpawnBoss(ada));
        KillBoss(ada);
        Assert.Equal(2, CountWins(ada));
    }

    /// <summary>
    /// One team wins by lowering the health of the boss to 0, and the other one by raising it to its maximum.
    /// </summary>
    [Fact]
    public void When_the_round_ends_the_team_that_is_ahead_gets_the_reward_by_mail()
    {
        AdvanceTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Bo");
        ada.ReportMonster(Boss, BossHealth);

        // The boss has more health than at the start, so the opponent is ahead.
        Lower(ada, by: 200);
        Raise(opponent, by: 500);

        // The clock jumps into another round.
        AdvanceTo(15, 10);

        Assert.Equal(0, MailedFame(ada));
        Assert.Equal(40, MailedFame(opponent));
        opponent.AwaitClose();
        Assert.True(IsAskedToSpawnBoss(Play("Cy")));
    }

    /// <summary>
    /// One team wins by lowering the health of the boss to 0, and the other one by raising it to its maximum.
    /// </summary>
    [Fact]
    public void When_the_round_ends_with_a_draw_nobody_gets_a_reward()
    {
        AdvanceTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Bo");
        ada.ReportMonster(Boss, BossHealth);

        // In the end, the boss has as much health as at the start.
        Lower(ada, by: 200);
        Raise(opponent, by: 200);

        // The clock jumps into another round.
        AdvanceTo(15, 10);

        Assert.Equal(0, MailedFame(ada));
        Assert.Equal(0, MailedFame(opponent));
    }

    private static BareSession Enter(BarePlayer player, bool isReconnect = false) =>
        player.Enter(login =>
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
        session.Drain();
        var statuses = session.BattlefieldStatuses.ConvertAll(status => new Status(
            (KQ_BattleStatusType)status.btStatus,
            status.iSecond / 60
        ));
        session.BattlefieldStatuses.Clear();
        return statuses;
    }

    private static bool IsAskedToSpawnBoss(BareSession player)
    {
        player.FinishLoading();
        return player.Drain().Contains(CS_PROTOCOL.CS_MONSPAWN_ACK);
    }

    private static void Lower(BareSession attacker, int by) => attacker.HitMonster(Boss, damage: by);

    private static void Raise(BareSession attacker, int by) => attacker.HitMonster(Boss, damage: -by);

    private static void KillBoss(BareSession player)
    {
        player.ReportMonster(Boss, BossHealth);
        Lower(player, by: BossHealth);
    }

    /// <summary>Each won boss brings fame, besides other drops.</summary>
    private static int CountWins(BareSession player) =>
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
        session.FinishLoading();

        const byte MonsterUnit = 0;
        var healthMessages = session.Next<CS_DEFENDLIST_ACK>().lstDefend;
        Assert.Equal(health, healthMessages.Single(message => message.m_btTargetTYPE == MonsterUnit).m_iDamage);
        var (_, boss) = Assert.Single(session.NextActions());
        Assert.Equal(health, Assert.IsType<CC_UNIT>(boss).m_vDATA.m_iHP);
    }

    private sealed record Status(KQ_BattleStatusType Phase, int Minutes);
}
