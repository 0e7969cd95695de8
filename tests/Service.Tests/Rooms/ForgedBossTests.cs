using Orvane.Game;
using Orvane.Peer;
using static Orvane.Service.Tests.RoomSteps;

namespace Orvane.Service.Tests;

/// <summary>
/// The players' games control the monsters and tell the others about them. A manipulated game that sends false data
/// must neither earn something nor take the drops from the others.
/// </summary>
public sealed class ForgedBossTests() : RunningService(new ServiceSetup { Timetable = true })
{
    private const int Boss = 301;
    private const int HitsToKillBoss = 8;

    /// <summary>An id that belongs to no spawn of the level.</summary>
    private const long InventedBoss = 20301;

    /// <summary>
    /// Bo fights against the boss of a trial. Meanwhile, the game of a liar sends false reports about it.
    /// </summary>
    [Fact]
    public void False_reports_about_a_boss_take_no_drops_from_the_others()
    {
        AdvanceClockTo(12);
        var bo = Enter("Bo", StageIds.Trial);
        var liar = Enter("Liar", StageIds.Trial);
        SpawnAndWeakenBoss(bo, liar);

        // Bo needs four more hits to kill the boss. Before each of them, the game of the liar sends a false report.
        InventAndKillBoss(liar);
        Assert.True(HitBoss(bo));

        ClaimThatBossWasRemoved(liar);
        Assert.True(HitBoss(bo));

        ClaimThatBossHasNoHealthLeft(liar);
        Assert.True(HitBoss(bo));

        ClaimThatBossIsFarAway(liar);
        Assert.True(HitBoss(bo));

        // Bo has killed the boss, and gets the drops of one boss.
        Assert.Single(bo.GetDrops(Boss), drop => drop.Resource == KQ_ResourceType.ancient_token);
        Assert.Empty(liar.GetDrops(Boss));
    }

    /// <summary>
    /// The game of the first player in a room spawns the boss. A manipulated game can report a wrong health for it, but
    /// the room knows the right one from the tables of the level.
    /// </summary>
    [Theory]
    [InlineData(1)] // If this counted, the liar's first hit would kill the boss.
    [InlineData(int.MaxValue)] // If this counted, nobody could kill the boss.
    public void False_boss_health_from_the_first_player_does_not_change_the_boss_for_later_ones(int falseHealth)
    {
        AdvanceClockTo(12);
        var liar = Enter("Liar", StageIds.Trial);
        AdvanceToTrialBoss();
        liar.SpawnOrUpdateMonster(Boss, falseHealth);
        liar.HitMonster(Boss, damage: 1);

        var bo = Enter("Bo", StageIds.Trial);
        HitBoss(bo, times: HitsToKillBoss);

        // Bo has killed the boss with the usual number of hits, and the liar has not.
        Assert.NotEmpty(bo.GetDrops(Boss));
        Assert.Empty(liar.GetDrops(Boss));
    }

    /// <summary>Two teams fight over the boss of a battlefield, and the team that wins gets its drops.</summary>
    [Fact]
    public void An_invented_boss_does_not_decide_a_battlefield()
    {
        // A round has begun at 11:05.
        AdvanceClockTo(11, 10);
        var bo = Enter("Bo", StageIds.Battlefield);
        var liar = Enter("Liar", StageIds.Battlefield);
        SpawnBoss(bo);

        // The game of the liar claims that there was a second boss, which is dead now.
        InventAndKillBoss(liar);

        const int EnoughHits = 20;
        HitBoss(bo, times: EnoughHits);

        Assert.NotEmpty(bo.GetDrops(Boss));
        Assert.Empty(liar.GetDrops(Boss));
    }

    /// <summary>Lets a game spawn the boss. The room gives it the health from the tables of the level.</summary>
    private static void SpawnBoss(BareSession game) => game.SpawnOrUpdateMonster(Boss, health: 1);

    /// <summary>Reports where the player's hero is, so that the room can check the distance to the boss.</summary>
    private static void ReportPosition(BareSession player) =>
        player.Broadcast(new CC_JOYCMD { m_lUnitID = player.Account });

    private static void InventAndKillBoss(BareSession liar)
    {
        var state = new CC_UNIT_DATA { m_iHP = 1, m_lHostID = liar.Account };
        liar.ReportObjectState(KQ_NetOBJType.Unit, InventedBoss, new CC_UNIT(state) { m_iSpawnID = Boss });

        var hit = HitOnMonster(liar.Account, Boss, DamageFor(liar, 1));
        hit.m_lTargetID = InventedBoss;
        liar.TryReport(hit);
    }

    private static void ClaimThatBossWasRemoved(BareSession liar)
    {
        liar.SendMonsterState(Boss, health: 1, boss => boss.m_bDeleted = true);
        liar.ReadWaitingMessages();
    }

    private static void ClaimThatBossHasNoHealthLeft(BareSession liar) => liar.SpawnOrUpdateMonster(Boss, health: 0);

    /// <summary>Claims that the boss is in a place where the others could not hit it.</summary>
    private static void ClaimThatBossIsFarAway(BareSession liar) => liar.SpawnOrUpdateMonster(Boss, health: 1, x: 500);

    private static void HitBoss(BareSession attacker, int times)
    {
        for (int time = 0; time < times; time++)
            HitBoss(attacker);
    }

    /// <summary>Returns true if the room has counted the hit.</summary>
    private static bool HitBoss(BareSession attacker) => attacker.HitMonster(Boss, DamageFor(attacker, 60_000));

    /// <summary>
    /// On a battlefield, team 0 wins by raising the boss's health. In a trial, everybody is in team 1.
    /// </summary>
    private static int DamageFor(BareSession attacker, int damage) =>
        attacker.LoginReply.btTeam == 0 ? -damage : damage;

    /// <summary>The boss of a trial appears one minute after 12:00.</summary>
    private void AdvanceToTrialBoss() => AdvanceClockTo(12, 2);

    /// <summary>
    /// Lets the boss appear near the player. The liar hits it only once. The player hits it until only four hits are
    /// missing.
    /// </summary>
    private void SpawnAndWeakenBoss(BareSession player, BareSession liar)
    {
        AdvanceToTrialBoss();
        SpawnBoss(liar);
        ReportPosition(player);
        liar.HitMonster(Boss, damage: 1);
        HitBoss(player, times: HitsToKillBoss - 4);

        // Just after the boss has appeared, the room could take false reports for outdated ones. So wait a little.
        Service.AdvanceClock(TimeSpan.FromSeconds(5));
    }

    private BareSession Enter(string name, int stage)
    {
        var session = LogInWithHero(name, level: 60).EnterRoom(login => login.nMapID = stage);
        session.ReportStageLoaded();
        session.ReadWaitingMessages();
        return session;
    }
}
