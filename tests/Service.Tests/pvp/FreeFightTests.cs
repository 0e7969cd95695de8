using Orvane.Game;
using Orvane.Peer;
using static Orvane.Service.Tests.RoomSteps;

namespace Orvane.Service.Tests;

/// <summary>
/// In the free fight, everybody fights against everybody for ten minutes, from half past each hour. While there are
/// fewer than four players, each of them also controls a bot. The room counts the points, which decide the reward, and
/// the streak, which is the number of kills without a revival.
/// </summary>
public partial class FreeFightTests() : RunningService(new ServiceSetup { Timetable = true })
{
    private const int HeroHealth = 1000;

    /// <summary>The highest attack rate of a skill. The points of a hit depend on it.</summary>
    private const float MaxAttackRate = 30;

    // Minutes of each hour.
    private const int FightBegins = 30;
    private const int FightEnds = 40;

    [Theory]
    [InlineData(26, false)]
    [InlineData(27, true)]
    [InlineData(39, true)]
    [InlineData(40, false)]
    public void The_free_fight_opens_three_minutes_before_its_start_and_closes_at_its_end(int minute, bool isOpen)
    {
        var ada = LogInWithHero("Ada", level: 30);
        AdvanceToMinute(minute);

        Assert.Equal(isOpen ? RoomLogin.Accepted : RoomLogin.Refused, TryEnter(ada, StageIds.FreeFight));
    }

    /// <summary>
    /// Each hour, the free fight opens at minute 27, and ends at minute 40. The melee field is another mode, which is
    /// open during the rest of the hour.
    /// </summary>
    [Theory]
    [InlineData(26, true)]
    [InlineData(27, false)]
    [InlineData(39, false)]
    public void The_melee_field_closes_when_the_free_fight_opens(int minute, bool isOpen)
    {
        var ada = LogInWithHero("Ada", level: 30);
        AdvanceToMinute(minute);

        Assert.Equal(isOpen ? RoomLogin.Accepted : RoomLogin.Refused, TryEnter(ada, StageIds.Melee));
    }

    [Fact]
    public void Players_cannot_enter_the_free_fight_of_a_higher_league()
    {
        // Ada has no arena points, so she is in the lowest league. The ids of these stages are 100 apart.
        var ada = LogInWithHero("Ada", level: 30);
        const int FreeFightOfNextLeague = StageIds.FreeFight + 100;
        AdvanceToMinute(FightBegins);

        Assert.Equal(RoomLogin.Refused, TryEnter(ada, FreeFightOfNextLeague));
    }

    /// <summary>In the melee field, players only watch until they enter the fight.</summary>
    [Fact]
    public void In_the_melee_field_only_players_who_have_entered_the_fight_can_hit_and_be_hit()
    {
        var ada = EnterStage(LogInWithHero("Ada", level: 30), StageIds.Melee);
        var bo = EnterStage(LogInWithHero("Bo", level: 30), StageIds.Melee);

        // Bo still watches.
        EnterMeleeFight(ada);
        Assert.False(CanHit(ada, target: bo));
        Assert.False(CanHit(bo, target: ada));

        EnterMeleeFight(bo);
        Assert.True(CanHit(bo, target: ada));

        LeaveMeleeFight(bo);
        Assert.False(CanHit(bo, target: ada));
    }

    /// <summary>In the melee field, players fight or watch. Their games tell each other about these roles.</summary>
    [Fact]
    public void Unknown_roles_in_the_melee_field_are_not_passed_on()
    {
        const byte UnknownRole = 9;
        var ada = EnterStage(LogInWithHero("Ada", level: 30), StageIds.Melee);
        ada.ReadWaitingMessages();

        // Ada's own game would get the role, too.
        bool isPassedOn = ReportMeleeRole(ada, UnknownRole);

        Assert.False(isPassedOn);
    }

    [Fact]
    public void Every_player_and_every_bot_is_in_a_team_of_their_own()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        var bo = Join("Bo");
        var cy = Join("Cy");

        byte[] teams = [ada.Team, ada.BotTeam, bo.Team, bo.BotTeam, cy.Team, cy.BotTeam];
        Assert.Distinct(teams);
    }

    [Fact]
    public void Bots_obey_only_the_player_who_controls_them()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        var bo = Join("Bo");

        // Ada's bot can hit Bo's bot, but she cannot let his bot hit him.
        Assert.True(ada.Room.TryReport(HitOnHero(attacker: ada.Bot, bo.Bot, damage: 1)));
        Assert.False(ada.Room.TryReport(HitOnHero(attacker: bo.Bot, bo.Room.Account, damage: 1)));

        // She cannot report the score of his bot either. Otherwise, the room would send it to everybody, also to her.
        ada.Room.Broadcast(new CC_FREE_FIGHT_DATA { m_lUnitID = bo.Bot });
        Assert.Empty(ada.Room.ReadWaitingMessages());
    }

    [Fact]
    public void Bots_leave_for_a_fourth_player_and_come_back_when_that_player_leaves()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        Join("Bo");
        Join("Cy");
        ada.Room.ReadWaitingMessages();

        // Ada's game is told that all three bots leave.
        var fourthPlayer = EnterStage(LogInWithHero("Di", level: 30), StageIds.FreeFight);
        int leavingBots = ada.Room.ReadWaitingMessages().Count(message => message == CS_PROTOCOL.CS_LEAVE_ACK);
        Assert.Equal(3, leavingBots);

        // Then it is told that the player leaves, and gets a new bot.
        fourthPlayer.Leave();
        ada.Room.Receive<CS_LEAVE_ACK>();
        long newBot = ada.Room.Receive<CS_BOTADD_ACK>().lUnitID;
        Assert.NotEqual(ada.Bot, newBot);
    }

    /// <summary>
    /// Bots use their skills so well that players would lose most fights. When a player joins, all games introduce
    /// their heroes and bots again.
    /// </summary>
    [Fact]
    public void A_bot_enters_wounded_and_has_full_health_after_its_revival_whoever_joins_then()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        Assert.InRange(IntroduceBot(ada), 1, HeroHealth / 2);

        KillBot(ada, times: 1);

        Assert.Equal(HeroHealth, IntroduceBot(ada));
    }

    [Fact]
    public void A_free_fight_has_places_for_eight_players_who_all_fight_alone()
    {
        AdvanceToMinute(FightBegins);
        var players = Enumerable
            .Range(1, 9)
            .Select(number => EnterStage(LogInWithHero($"Hero{number}", level: 30), StageIds.FreeFight).LoginReply)
            .ToList();

        int firstRoom = players[0].nGroupID;
        var firstEight = players.Take(8).ToList();
        Assert.All(firstEight, player => Assert.Equal(firstRoom, player.nGroupID));
        Assert.Distinct(firstEight.Select(player => player.btTeam));

        // The ninth player gets another room.
        Assert.NotEqual(firstRoom, players[8].nGroupID);
    }

    [Fact]
    public void Impossible_hits_do_not_count()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");

        // No skill has such an attack rate, and nobody can hit themselves.
        Assert.False(HitBot(ada, rate: 1_000_000));
        Assert.False(HitBot(ada, rate: float.NaN));
        Assert.False(ada.Room.TryReport(HitOnHero(ada.Room.Account, ada.Room.Account, damage: 1)));

        Assert.True(HitBot(ada, rate: 1));
    }

    [Fact]
    public void The_room_counts_points_and_streaks_itself_and_ignores_what_a_game_reports()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        KillBot(ada, times: 4);

        var scoreFromRoom = ReportScore(ada, points: 9000, streak: 99);

        // Each of the four hits brings 5 points. The first kill brings 150 points, and each further one 5 more.
        Assert.Equal(4 * 5 + 150 + 155 + 160 + 165, scoreFromRoom.Points);
        Assert.Equal(4, scoreFromRoom.Streak);
        Assert.Equal(4, scoreFromRoom.LongestStreak);
    }

    [Fact]
    public void From_the_eleventh_kill_of_a_streak_on_there_are_extra_points()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        KillBot(ada, times: 12);

        var scoreFromRoom = ReportScore(ada, points: 0, streak: 12);

        // The first kill brings 150 points, the second one 155, and so on.
        int pointsOfHits = 12 * 5;
        int pointsOfKills = Enumerable.Range(1, 12).Sum(kill => 145 + 5 * kill);

        // The eleventh kill brings 1 extra point, and the twelfth 2.
        const int ExtraPoints = 1 + 2;
        Assert.Equal(pointsOfHits + pointsOfKills + ExtraPoints, scoreFromRoom.Points);
    }

    [Fact]
    public void A_revival_ends_the_streak_even_if_the_game_does_not_report_that()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        KillBot(ada, times: 3);

        // The bot kills Ada, and she is revived.
        var deadlyHit = HitOnHero(attacker: ada.Bot, target: ada.Room.Account, damage: HeroHealth);
        var revival = ActionOnHero(KQ_DefendAction.Revival, ada.Room.Account, HeroHealth);
        Assert.True(ada.Room.TryReport(deadlyHit));
        Assert.True(ada.Room.TryReport(revival));

        // Her game still reports the three kills as a streak.
        var scoreFromRoom = ReportScore(ada, points: 9000, streak: 3);
        Assert.Equal(0, scoreFromRoom.Streak);
        Assert.Equal(3, scoreFromRoom.LongestStreak);
    }

    /// <summary>In a free fight, each game reports its score, and the room sends it to all players.</summary>
    [Fact]
    public void An_infinite_score_is_not_sent_to_the_players()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");

        ada.Room.Broadcast(
            new CC_FREE_FIGHT_DATA { m_lUnitID = ada.Room.Account, m_fFreeFightPoint = float.PositiveInfinity }
        );

        // Ada would get her own score, too.
        Assert.DoesNotContain(CS_PROTOCOL.CS_BROADCASTING, ada.Room.ReadWaitingMessages());
    }

    private void AdvanceToMinute(int minute) => AdvanceClockTo(Service.Now.Hour, minute);

    private static RoomLogin TryEnter(BarePlayer player, int stage) =>
        player.EnterRoom(login => login.nMapID = stage).LoginResult();

    /// <summary>Enters a stage with a hero of 1000 health.</summary>
    private static BareSession EnterStage(BarePlayer player, int stage)
    {
        var room = player.EnterRoom(login => login.nMapID = stage);
        room.ReportStageLoaded();
        room.TryReport(ActionOnHero(KQ_DefendAction.SetHP, room.Account, HeroHealth));
        return room;
    }

    /// <summary>Joins the free fight as one of the first three players, who get a bot.</summary>
    private Fighter Join(string name) => Join(LogInWithHero(name, level: 30));

    /// <param name="channel">0 for the first channel that has a place.</param>
    private static Fighter Join(BarePlayer player, int channel = 0)
    {
        var room = player.EnterRoom(login =>
        {
            login.nMapID = StageIds.FreeFight;
            login.nGroupID = channel;
        });
        var bot = room.Receive<CS_BOTADD_ACK>();
        room.ReportStageLoaded();
        room.TryReport(ActionOnHero(KQ_DefendAction.SetHP, room.Account, HeroHealth));
        room.TryReport(ActionOnHero(KQ_DefendAction.SetHP, bot.lUnitID, HeroHealth));
        return new Fighter(player, room, bot.lUnitID, bot.btTeam);
    }

    private static bool CanHit(BareSession attacker, BareSession target) =>
        attacker.TryReport(HitOnHero(attacker.Account, target.Account, damage: 1));

    private static void EnterMeleeFight(BareSession player)
    {
        player.Broadcast(new CC_ENTER(new CC_UNIT_DATA()) { m_lUnitID = player.Account });
        player.ReadWaitingMessages();
    }

    private static void LeaveMeleeFight(BareSession player) =>
        ReportMeleeRole(player, (byte)KQ_MeleeBattleType.Watch, isRemoved: true);

    /// <summary>Reports a new role in the melee field, and returns whether the room passes it on.</summary>
    private static bool ReportMeleeRole(BareSession player, byte role, bool isRemoved = false)
    {
        player.Broadcast(
            new CC_MELEE_WATCH
            {
                m_lUnitID = player.Account,
                m_btMeleeBattleType = role,
                m_bRemove = isRemoved,
            }
        );
        return player.ReadWaitingMessages().Contains(CS_PROTOCOL.CS_BROADCASTING);
    }

    private static bool HitBot(Fighter fighter, float rate, int damage = 1)
    {
        var hit = HitOnHero(fighter.Room.Account, fighter.Bot, damage);
        hit.m_fFreeFightAttackRate = rate;
        return fighter.Room.TryReport(hit);
    }

    /// <summary>
    /// Introduces the player's bot, and returns its health in the introduction that the room sends to everybody.
    /// </summary>
    private static int IntroduceBot(Fighter owner)
    {
        owner.Room.ReadWaitingMessages();
        owner.Room.Broadcast(new CC_ENTER(new CC_UNIT_DATA()) { m_lUnitID = owner.Bot, m_bBot = true });
        return owner.Room.ReceiveBroadcast<CC_ENTER>().m_vDATA.m_iHP;
    }

    /// <summary>Kills the fighter's own bot, and revives it each time.</summary>
    private static void KillBot(Fighter fighter, int times)
    {
        for (int time = 0; time < times; time++)
        {
            Assert.True(HitBot(fighter, rate: 1, HeroHealth));
            Assert.True(fighter.Room.TryReport(ActionOnHero(KQ_DefendAction.Revival, fighter.Bot, HeroHealth)));
        }
    }

    /// <summary>Reports a score to the others, and returns the one that the room has sent them instead.</summary>
    private static Score ReportScore(Fighter fighter, float points, int streak)
    {
        fighter.Room.ReadWaitingMessages();
        fighter.Room.Broadcast(
            new CC_FREE_FIGHT_DATA
            {
                m_lUnitID = fighter.Room.Account,
                m_fFreeFightPoint = points,
                m_iContinuityKILL = streak,
            }
        );

        var sentScore = fighter.Room.ReceiveBroadcast<CC_FREE_FIGHT_DATA>();
        return new Score(
            (int)sentScore.m_fFreeFightPoint,
            sentScore.m_iContinuityKILL,
            sentScore.m_iBestContinuityKILL
        );
    }

    /// <param name="Bot">The id of the bot that this player's game controls.</param>
    private sealed record Fighter(BarePlayer Player, BareSession Room, long Bot, byte BotTeam)
    {
        public byte Team => Room.LoginReply.btTeam;
    }

    private sealed record Score(int Points, int Streak, int LongestStreak);
}
