using Orvane.Game;
using Orvane.Peer;
using static Orvane.Service.Tests.RoomSteps;

namespace Orvane.Service.Tests;

/// <summary>
/// Two players fight against the boss of a trial. Their games report hits and the state of monsters, and the room
/// decides what counts.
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
        // Ada's game controls the boss, and Bo kills it.
        ada.ReportMonster(Boss, health: 1000);
        bo.HitMonster(Boss, damage: 1000);

        // Ada's game has sent these reports before it knew that the boss is dead. The room must not pass them on.
        Assert.False(IsPassedOn(ada, health: 400, isSpawn: false));
        Assert.False(IsPassedOn(ada, health: 1000, isSpawn: true));
        Assert.False(ada.HitMonster(Boss, damage: 400));

        // For a player who enters now, there is no boss.
        var newcomer = EnterTrial(LogIn("Cy"));
        newcomer.FinishLoading();
        Assert.DoesNotContain(CS_PROTOCOL.CS_OBJACTIONLIST, newcomer.Drain());
    }

    [Fact]
    public void Some_seconds_after_its_death_a_monster_can_spawn_again()
    {
        ada.ReportMonster(Boss, health: 1000);
        bo.HitMonster(Boss, damage: 1000);
        Service.Advance(TimeSpan.FromSeconds(3));

        // A report about the old boss still does not count, but the spawn of a new one does.
        Assert.False(IsPassedOn(ada, health: 400, isSpawn: false));
        Assert.True(IsPassedOn(ada, health: 1000, isSpawn: true));

        // This removes the dead boss, and must not remove the new one.
        Assert.False(IsPassedOn(ada, health: 0, isSpawn: false, isRemoval: true));

        // The health comes from the hits that the room has counted. Nobody has hit the new boss.
        bo.Drain();
        Assert.True(IsPassedOn(ada, health: 7, isSpawn: false));
        var (_, boss) = Assert.Single(bo.NextActions());
        Assert.Equal(1000, Assert.IsType<CC_UNIT>(boss).m_vDATA.m_iHP);
    }

    [Fact]
    public void A_boss_pays_only_players_who_have_done_enough_damage_to_it()
    {
        ada.ReportMonster(Boss, health: 100_000);
        ada.HitMonster(Boss, damage: 99_990);

        // The boss has 10 health left, so it has dropped nothing yet.
        Assert.Empty(ada.GetDrops(Boss));

        // Only 10 of this damage count, because the boss has no more health. What Bo's game claims does not count.
        bo.HitMonster(Boss, damage: 50_000);
        bo.Broadcast(new CC_SUBJUGATE_INFO { m_lstUserID = [bo.Account], m_iDamage = [100_000] });

        // Bo has killed the boss, but only Ada has done enough damage for its reward of 30 tokens.
        Assert.Empty(bo.GetDrops(Boss));
        Assert.Contains(new Drop(KQ_ResourceType.ancient_token, 30), ada.GetDrops(Boss));
    }

    [Fact]
    public void Drops_are_paid_once_although_the_game_can_list_them_again()
    {
        SetAmount(adaPlayer, KQ_ResourceType.ancient_token, 0);
        var drops = KillBossAlone();

        // The game can ask again what the boss has dropped.
        Assert.Equal(drops, ada.GetDrops(Boss));

        // Ada collects the drops. A boss brings 30 tokens, besides other resources.
        new CS_TAKEITEM_REQ { btStageType = (byte)KQ_StageType.subjugate }.Send(ada);
        ada.Next<CS_TAKEITEM_ACK>();
        Assert.Equal(30, AmountOf(adaPlayer.Account, KQ_ResourceType.ancient_token));

        // A game that has lost the connection needs the list again, to know which drops it has already shown.
        var reconnected = EnterTrial(adaPlayer, isReconnect: true);
        Assert.Equal(drops, reconnected.GetDrops(Boss));
        Assert.Equal(30, AmountOf(adaPlayer.Account, KQ_ResourceType.ancient_token));
    }

    [Fact]
    public void Drops_stay_listed_for_a_player_who_returns_after_everybody_was_disconnected()
    {
        var drops = KillBossAlone();

        // Everybody loses the connection, so the room is empty for a minute.
        Service.RoomServer.Disconnect();
        ada.AwaitClose();
        bo.AwaitClose();
        Service.Advance(TimeSpan.FromSeconds(60));
        Assert.Equal(drops, EnterTrial(adaPlayer, isReconnect: true).GetDrops(Boss));

        // Entering the stage again begins a new list.
        Assert.Empty(EnterTrial(adaPlayer).GetDrops(Boss));
    }

    [Fact]
    public void Potions_heal_only_if_the_player_has_them()
    {
        SetAmount(adaPlayer, KQ_ResourceType.hp_potion, 5);
        // Her hero is in the fight, and has 500 health.
        ada.Report(ActionOnHero(KQ_DefendAction.SetHP, ada.Account, health: 500));

        // The player has five potions.
        Assert.False(UsePotions(count: 6));
        Assert.False(UsePotions(count: 0));
        Assert.False(UsePotions(count: -4));
        Assert.True(UsePotions(count: 2));

        Assert.Equal(3, AmountOf(adaPlayer.Account, KQ_ResourceType.hp_potion));

        bool UsePotions(int count)
        {
            var potion = ActionOnHero(KQ_DefendAction.Potion, ada.Account, health: 50);
            potion.m_lAttackHost = count;
            return ada.Report(potion);
        }
    }

    [Fact]
    public void The_room_corrects_what_a_game_says_about_its_hero()
    {
        // The hero has 200 health left.
        ada.Report(ActionOnHero(KQ_DefendAction.SetHP, ada.Account, health: 500));
        ada.Report(ActionOnHero(KQ_DefendAction.Damage, ada.Account, health: 300));
        bo.Drain();

        // Ada's game claims that her hero has full health, belongs to Bo's game, and is a bot.
        var forgedState = new CC_UNIT_DATA { m_iHP = 500, m_lHostID = bo.Account };
        ada.Broadcast(new CC_ENTER(forgedState) { m_lUnitID = ada.Account, m_bBot = true });
        ada.Broadcast(new CC_CHAR_UNIT(forgedState, ada.Account, false));

        var introduction = bo.NextBroadcast<CC_ENTER>();
        Assert.Equal(200, introduction.m_vDATA.m_iHP);
        Assert.Equal(ada.Account, introduction.m_vDATA.m_lHostID);
        Assert.False(introduction.m_bBot);

        // In a trial, everybody is in team 1.
        Assert.Equal(1, (int)introduction.m_btTEAM);
        Assert.Equal(ada.Account, bo.NextBroadcast<CC_CHAR_UNIT>().m_vDATA.m_lHostID);
    }

    /// <summary>
    /// All games start the actions of a level, such as a falling stone, at the same time. The seed decides how the
    /// action looks, so everybody must get the same one.
    /// </summary>
    [Fact]
    public void An_action_that_two_games_start_at_once_runs_once()
    {
        const int AdasSeed = 10;
        const int BosSeed = 20;
        const int LaterSeed = 30;

        // Both games start the first action. Bo's game then also starts a second one.
        StartAction(ada, sequence: 1, AdasSeed);
        ada.Drain();
        StartAction(bo, sequence: 1, BosSeed);
        StartAction(bo, sequence: 2, LaterSeed);

        // Ada's game was the first, so Bo's game gets her seed instead of its own. The later action is a new one.
        Assert.Equal(AdasSeed, NextSeed());
        Assert.Equal(LaterSeed, NextSeed());

        static void StartAction(BareSession game, int sequence, int seed)
        {
            const long FallingStone = 5;
            var action = new CS_OBJACTION(new CC_ACTION { m_iSEED = seed });
            action.SetObj((byte)KQ_NetOBJType.Action, FallingStone, sequence);
            action.Send(game);
        }

        int NextSeed()
        {
            var (_, action) = Assert.Single(bo.NextActions());
            return Assert.IsType<CC_ACTION>(action).m_iSEED;
        }
    }

    private static BareSession EnterTrial(BarePlayer player, bool isReconnect = false) =>
        player.Enter(login =>
        {
            login.nMapID = StageIds.Trial;
            login.bGameStarted = isReconnect;
        });

    /// <summary>Reports the boss, and returns whether the room passes the report on to the other games.</summary>
    private static bool IsPassedOn(BareSession game, int health, bool isSpawn, bool isRemoval = false)
    {
        game.Drain();
        game.SendMonster(Boss, health, boss =>
        {
            // Only the report of a spawn has no rate for the next skill.
            boss.m_vDATA.m_fOverforceRate = isSpawn ? 0 : 1;
            boss.m_bDeleted = isRemoval;
        });
        return game.Drain().Contains(CS_PROTOCOL.CS_OBJACTIONLIST);
    }

    /// <summary>Lets Ada kill the boss, and returns what she gets for it.</summary>
    private List<Drop> KillBossAlone()
    {
        ada.ReportMonster(Boss, health: 1000);
        ada.HitMonster(Boss, damage: 1000);
        var drops = ada.GetDrops(Boss);
        Assert.NotEmpty(drops);
        return drops;
    }
}
