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
    /// Bo fights against the boss of a trial. Meanwhile, the game of a liar invents another boss and kills it. Bo must
    /// still get his drops.
    /// </summary>
    [Fact]
    public void Inventing_another_boss_takes_no_drops_from_the_others() => FightBossWithLiar(InventAndKillBoss);

    /// <summary>
    /// Bo fights against the boss of a trial. Meanwhile, the game of a liar reports that the boss is gone. The reported
    /// health does not matter here, because the room counts the hits itself.
    /// </summary>
    [Fact]
    public void Removing_the_boss_takes_no_drops_from_the_others() =>
        FightBossWithLiar(liar => liar.SendMonster(Boss, health: 9, boss => boss.m_bDeleted = true));

    /// <summary>
    /// Bo fights against the boss of a trial. Meanwhile, the game of a liar reports that the boss has no health left.
    /// Bo must still get his drops.
    /// </summary>
    [Fact]
    public void Reporting_the_boss_as_dead_takes_no_drops_from_the_others() =>
        FightBossWithLiar(liar => liar.ReportMonster(Boss, health: 0));

    /// <summary>
    /// Bo fights against the boss of a trial. Meanwhile, the game of a liar reports that the boss is far away. Heroes
    /// can hit only what is near them, and Bo's hero stays where the boss was, at 0.
    /// </summary>
    [Fact]
    public void Moving_the_boss_out_of_reach_takes_no_drops_from_the_others() =>
        FightBossWithLiar(liar => liar.ReportMonster(Boss, health: 9, x: 500));

    [Theory]
    [InlineData(1)]
    [InlineData(int.MaxValue)]
    public void False_boss_health_from_the_first_player_does_not_change_the_boss_for_later_ones(int falseHealth)
    {
        AdvanceTo(12);
        var liar = Enter("Liar", StageIds.Trial);
        AdvanceToTrialBoss();
        // The liar's game is the first one in the room, so it reports the boss.
        liar.ReportMonster(Boss, falseHealth);
        liar.HitMonster(Boss, damage: 1);

        var bo = Enter("Bo", StageIds.Trial);

        // The boss dies after the usual number of hits.
        HitBoss(bo, times: HitsToKillBoss);

        Assert.NotEmpty(bo.GetDrops(Boss));
        // The liar has hit the boss only once, which is too little for a reward.
        Assert.Empty(liar.GetDrops(Boss));
    }

    [Fact]
    public void An_invented_boss_does_not_decide_a_battlefield()
    {
        // A round of the battlefield takes place at this time. Its boss pays the team that defeats it.
        AdvanceTo(11, 10);
        var bo = Enter("Bo", StageIds.Battlefield);
        var liar = Enter("Liar", StageIds.Battlefield);
        bo.ReportMonster(Boss, health: 1000);

        // The liar kills a boss that does not exist, and Bo defeats the real one.
        InventAndKillBoss(liar);
        HitBoss(bo, times: 20);

        Assert.NotEmpty(bo.GetDrops(Boss));
        Assert.Empty(liar.GetDrops(Boss));
    }

    /// <summary>
    /// Bo kills the boss of a trial. In the middle of the fight, the liar's game sends false data. Bo must get the
    /// drops of one boss, and the liar nothing.
    /// </summary>
    private void FightBossWithLiar(Action<BareSession> lie)
    {
        AdvanceTo(12);
        var bo = Enter("Bo", StageIds.Trial);
        var liar = Enter("Liar", StageIds.Trial);
        AdvanceToTrialBoss();

        // Bo's game reports where his hero is, so the room can check the distance to the boss.
        bo.Broadcast(new CC_JOYCMD { m_lUnitID = bo.Account });
        liar.ReportMonster(Boss, health: 1);
        liar.HitMonster(Boss, damage: 1);

        HitBoss(bo, times: HitsToKillBoss / 2);
        Service.Advance(TimeSpan.FromSeconds(5));
        lie(liar);
        HitBoss(bo, times: HitsToKillBoss / 2);

        Assert.Single(bo.GetDrops(Boss), drop => drop.Resource == KQ_ResourceType.ancient_token);
        Assert.Empty(liar.GetDrops(Boss));
    }

    private static void InventAndKillBoss(BareSession liar)
    {
        var state = new CC_UNIT_DATA { m_iHP = 1, m_lHostID = liar.Account };
        liar.Act(KQ_NetOBJType.Unit, InventedBoss, new CC_UNIT(state) { m_iSpawnID = Boss });

        var hit = HitOnMonster(liar.Account, Boss, DamageFor(liar, 1));
        hit.m_lTargetID = InventedBoss;
        liar.Report(hit);
    }

    private static void HitBoss(BareSession attacker, int times)
    {
        for (int time = 0; time < times; time++)
            attacker.HitMonster(Boss, DamageFor(attacker, 60_000));
    }

    /// <summary>
    /// On a battlefield, team 0 wins by raising the boss's health. In a trial, everybody is in team 1.
    /// </summary>
    private static int DamageFor(BareSession attacker, int damage) => attacker.Login.btTeam == 0 ? -damage : damage;

    /// <summary>The boss of a trial appears one minute after 12:00.</summary>
    private void AdvanceToTrialBoss() => AdvanceTo(12, 2);

    private BareSession Enter(string name, int stage)
    {
        var session = LogInWithHero(name, level: 60).Enter(login => login.nMapID = stage);
        session.FinishLoading();
        session.Drain();
        return session;
    }
}
