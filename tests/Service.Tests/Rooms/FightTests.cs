using Orvane.Game;
using Orvane.Peer;
using static Orvane.Service.Tests.RoomSteps;

namespace Orvane.Service.Tests;

/// <summary>
/// Two players fight against the boss of a trial. Their games report hits and the state of monsters, and the room
/// decides what counts. Ada's game controls the boss. The room passes each valid report of its state on.
/// </summary>
public class FightTests : RunningService
{
    private const int Boss = 301;

    private readonly BarePlayer adaPlayer;
    private readonly BareSession ada;
    private readonly BareSession bo;

    public FightTests()
    {
        // The tests choose the boss's health.
        Service.FaultInjection.TrustsReportedHealth = true;
        adaPlayer = LogInWithHero("Ada", level: 60);
        ada = EnterTrial(adaPlayer);
        bo = EnterTrial(LogInWithHero("Bo", level: 60));
    }

    [Fact]
    public void Late_reports_about_a_dead_monster_do_not_revive_it()
    {
        ada.SpawnOrUpdateMonster(Boss, health: 1000);
        bo.HitMonster(Boss, damage: 1000);

        // Ada's game has sent these messages before it knew that the boss is dead.
        Assert.False(IsReportPassedOn(health: 400));
        Assert.False(IsSpawnPassedOn(health: 1000));
        Assert.False(ada.HitMonster(Boss, damage: 400));

        // A player who enters now gets no list of monsters, because there are none.
        var newcomer = EnterTrial(LogIn("Cy"));
        newcomer.ReportStageLoaded();
        Assert.DoesNotContain(CS_PROTOCOL.CS_OBJACTIONLIST, newcomer.ReadWaitingMessages());
    }

    [Fact]
    public void Some_seconds_after_its_death_a_monster_can_spawn_again()
    {
        ada.SpawnOrUpdateMonster(Boss, health: 1000);
        bo.HitMonster(Boss, damage: 1000);

        // Until now, the room would take a new spawn for a late report about the dead boss.
        Service.AdvanceClock(TimeSpan.FromSeconds(3));

        // This report is still about the dead boss.
        Assert.False(IsReportPassedOn(health: 400));

        Assert.True(IsSpawnPassedOn(health: 1000));

        // The late removal of the dead boss must not remove the new one, so that can still be hit.
        Assert.False(IsRemovalPassedOn());
        Assert.True(bo.HitMonster(Boss, damage: 1));
    }

    [Fact]
    public void The_health_of_a_monster_comes_from_the_hits_and_not_from_reports()
    {
        ada.SpawnOrUpdateMonster(Boss, health: 1000);
        bo.HitMonster(Boss, damage: 300);
        bo.ReadWaitingMessages();

        // Ada's game reports a wrong health. The room passes the report on, but with the right health.
        Assert.True(IsReportPassedOn(health: 5));

        var (_, boss) = Assert.Single(bo.ReceiveObjectStates());
        Assert.Equal(1000 - 300, Assert.IsType<CC_UNIT>(boss).m_vDATA.m_iHP);
    }

    /// <summary>
    /// A boss drops 30 tokens and other resources for each player who has done at least 1 % of the damage.
    /// </summary>
    [Fact]
    public void A_boss_pays_only_players_who_have_done_enough_damage_to_it()
    {
        ada.SpawnOrUpdateMonster(Boss, health: 100_000);
        ada.HitMonster(Boss, damage: 99_990);

        // The boss is still alive.
        Assert.Empty(ada.GetDrops(Boss));

        // Bo's game claims to have done all the damage. In fact, Bo has only done the last 10.
        bo.Broadcast(new CC_SUBJUGATE_INFO { m_lstUserID = [bo.Account], m_iDamage = [100_000] });
        bo.HitMonster(Boss, damage: 50_000);

        Assert.Empty(bo.GetDrops(Boss));
        Assert.Contains(new Drop(KQ_ResourceType.ancient_token, 30), ada.GetDrops(Boss));
    }

    /// <summary>The game asks for the list of drops, and then collects them.</summary>
    [Fact]
    public void Drops_are_paid_once_although_the_game_can_list_them_again()
    {
        SetAmount(adaPlayer, KQ_ResourceType.ancient_token, 0);
        var drops = KillBossAlone();
        Assert.Equal(drops, ada.GetDrops(Boss));

        CollectDrops(ada);
        Assert.Equal(30, AmountOf(adaPlayer.Account, KQ_ResourceType.ancient_token));

        // After a lost connection, the game needs the list again, to know which drops it has already shown.
        var reconnected = EnterTrial(adaPlayer, isReconnect: true);
        Assert.Equal(drops, reconnected.GetDrops(Boss));
        Assert.Equal(30, AmountOf(adaPlayer.Account, KQ_ResourceType.ancient_token));
    }

    /// <summary>
    /// The game shows new entries in the list of drops. After a lost connection, it goes on where it was. A new visit
    /// begins without drops.
    /// </summary>
    [Fact]
    public void Drops_stay_listed_for_a_player_who_reconnects_but_not_for_one_who_enters_again()
    {
        var drops = KillBossAlone();

        // Everybody loses the connection. Even if the room is empty for a minute, the list is kept.
        Service.RoomServer.Disconnect();
        ada.WaitUntilClosed();
        bo.WaitUntilClosed();
        Service.AdvanceClock(TimeSpan.FromMinutes(1));

        var reconnected = EnterTrial(adaPlayer, isReconnect: true);
        Assert.Equal(drops, reconnected.GetDrops(Boss));

        var enteredAgain = EnterTrial(adaPlayer);
        Assert.Empty(enteredAgain.GetDrops(Boss));
    }

    [Fact]
    public void Potions_heal_only_if_the_player_has_them()
    {
        SetAmount(adaPlayer, KQ_ResourceType.hp_potion, 5);

        Assert.False(UsePotions(count: 6));
        Assert.False(UsePotions(count: 0));
        Assert.False(UsePotions(count: -4));

        Assert.True(UsePotions(count: 2));
        Assert.Equal(5 - 2, AmountOf(adaPlayer.Account, KQ_ResourceType.hp_potion));

        bool UsePotions(int count)
        {
            var potion = ActionOnHero(KQ_DefendAction.Potion, ada.Account, health: 50);
            // Potions have no attacker, so this field has their number instead.
            potion.m_lAttackHost = count;
            return ada.TryReport(potion);
        }
    }

    /// <summary>A manipulated game could otherwise give its hero more health, or to another player or team.</summary>
    [Fact]
    public void The_room_corrects_what_a_game_says_about_its_hero()
    {
        // Ada's hero has lost 300 of its 500 health.
        ada.TryReport(ActionOnHero(KQ_DefendAction.SetHP, ada.Account, health: 500));
        ada.TryReport(ActionOnHero(KQ_DefendAction.Damage, ada.Account, health: 300));
        bo.ReadWaitingMessages();

        // Ada's game claims that the hero has full health, belongs to Bo, and is a bot of team 0.
        var forgedState = new CC_UNIT_DATA { m_iHP = 500, m_lHostID = bo.Account };
        IntroduceHeroOfAdaAsBot(forgedState, team: 0);

        // Bo's game gets the truth. In a trial, all players are in team 1.
        var introduction = bo.ReceiveBroadcast<CC_ENTER>();
        Assert.Equal(500 - 300, introduction.m_vDATA.m_iHP);
        Assert.Equal(ada.Account, introduction.m_vDATA.m_lHostID);
        Assert.False(introduction.m_bBot);
        Assert.Equal(1, (int)introduction.m_btTEAM);

        // Another kind of message also says to whom the hero belongs.
        ada.Broadcast(new CC_CHAR_UNIT(forgedState, ada.Account, bAuto: false));
        Assert.Equal(ada.Account, bo.ReceiveBroadcast<CC_CHAR_UNIT>().m_vDATA.m_lHostID);
    }

    /// <summary>
    /// When a stone falls in a level, every game reports that. A random seed decides how it falls. All games must use
    /// the same seed, so the room only passes on the first report.
    /// </summary>
    [Fact]
    public void If_two_games_report_the_same_action_only_the_seed_of_the_first_report_counts()
    {
        const int AdasSeed = 10;
        const int BosSeed = 20;
        const int SeedOfSecondFall = 30;

        // Both games report the first fall of the stone. Ada's report arrives first, and is passed on.
        ReportFall(ada, number: 1, AdasSeed);
        ada.ReadWaitingMessages();
        ReportFall(bo, number: 1, BosSeed);
        Assert.Equal(AdasSeed, ReceiveSeed(bo));

        // The room has dropped Bo's report, so the next seed that it sends is that of the second fall.
        ReportFall(bo, number: 2, SeedOfSecondFall);
        Assert.Equal(SeedOfSecondFall, ReceiveSeed(bo));
    }

    private static BareSession EnterTrial(BarePlayer player, bool isReconnect = false) =>
        player.EnterRoom(login =>
        {
            login.nMapID = StageIds.Trial;
            login.bGameStarted = isReconnect;
        });

    /// <summary>Lets a game report that a stone has fallen.</summary>
    private static void ReportFall(BareSession game, int number, int seed)
    {
        const long Stone = 5;
        var action = new CS_OBJACTION(new CC_ACTION { m_iSEED = seed });
        action.SetObj((byte)KQ_NetOBJType.Action, Stone, number);
        action.Send(game);
    }

    private static int ReceiveSeed(BareSession game)
    {
        var (_, action) = Assert.Single(game.ReceiveObjectStates());
        return Assert.IsType<CC_ACTION>(action).m_iSEED;
    }

    private static void CollectDrops(BareSession player)
    {
        new CS_TAKEITEM_REQ { btStageType = (byte)KQ_StageType.subjugate }.Send(player);
        player.Receive<CS_TAKEITEM_ACK>();
    }

    private void IntroduceHeroOfAdaAsBot(CC_UNIT_DATA state, byte team) =>
        ada.Broadcast(
            new CC_ENTER(state)
            {
                m_lUnitID = ada.Account,
                m_bBot = true,
                m_btTEAM = team,
            }
        );

    /// <summary>Lets Ada's game announce a new boss. Returns true if the room passes that on.</summary>
    private bool IsSpawnPassedOn(int health) => IsPassedOn(health, isSpawn: true);

    /// <summary>Lets Ada's game report the health of the boss. Returns true if the room passes that on.</summary>
    private bool IsReportPassedOn(int health) => IsPassedOn(health, isSpawn: false);

    /// <summary>Lets Ada's game remove the boss. Returns true if the room passes that on.</summary>
    private bool IsRemovalPassedOn() => IsPassedOn(health: 0, isSpawn: false, isRemoval: true);

    private bool IsPassedOn(int health, bool isSpawn, bool isRemoval = false)
    {
        ada.ReadWaitingMessages();
        ada.SendMonsterState(Boss, health, boss =>
        {
            // Only the report of a spawn has no rate for the next skill.
            boss.m_vDATA.m_fOverforceRate = isSpawn ? 0 : 1;
            boss.m_bDeleted = isRemoval;
        });
        return ada.ReadWaitingMessages().Contains(CS_PROTOCOL.CS_OBJACTIONLIST);
    }

    /// <summary>Lets Ada kill the boss, and returns what she gets for it.</summary>
    private List<Drop> KillBossAlone()
    {
        ada.SpawnOrUpdateMonster(Boss, health: 1000);
        ada.HitMonster(Boss, damage: 1000);
        var drops = ada.GetDrops(Boss);
        Assert.NotEmpty(drops);
        return drops;
    }
}
