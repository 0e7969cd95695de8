using System.Numerics;
using static Orvane.Game.KQ_StatType;

namespace Orvane.Service;

/// <summary>
/// What a blow in a room can be at most. The attacker's own game works it out, so every bound errs on its side; but
/// nobody fells another from across the level, or with one touch a boss that takes hundreds.
/// </summary>
internal sealed class HitLimits(Room room)
{
    // The strongest skill at full charge strikes with nine times the hero's power. Luck adds a fifth, and buffs may
    // double both.
    private const int BestOfHero = 24;
    private const int BestOfMonster = 4;

    // The farthest throw, and how far two can have run since they were last heard of.
    private const float Reach = 30;
    private const float Speed = 15;

    private static readonly KQ_StatType[] Powers = [AP, ExtraAP, CriticalAP, PierceAP, BloodAP, pvpAP, pveAP];
    private static readonly TimeSpan BetweenLooks = TimeSpan.FromSeconds(1);

    private Dictionary<int, (long Power, int Life)>? monsters;

    private LocalService Service => room.Server.Service;

    private int Fury => room.Rules.MaxFuryMultiplier;

    /// <summary>The level's own, by spawn.</summary>
    public Dictionary<int, (long Power, int Life)> Monsters =>
        monsters ??= room.Rules.Stage is { } stage ? ReadMonsters(stage) : [];

    /// <summary>A hero grows and dresses anew, so he is looked at again before a blow is refused.</summary>
    public bool IsInPowerOf(Fighter fighter, long damage)
    {
        var now = Service.Clock.Elapsed;
        if (damage > fighter.GreatestBlow && now >= fighter.NextLook)
            (fighter.GreatestBlow, fighter.NextLook) = (Measure(fighter), now + BetweenLooks);
        return damage <= fighter.GreatestBlow;
    }

    /// <summary>
    /// A trap, or whatever else has no name in the room, is no worse than the level's strongest monster.
    /// </summary>
    public bool IsInPowerOfLevel(long damage) =>
        damage <= Fury * Monsters.Values.Select(monster => monster.Power).DefaultIfEmpty(Fight.GreatestDamage).Max();

    /// <summary>Whether it can have come there since it was last heard of.</summary>
    public static bool CanHaveRun(Fighter fighter, Vector3 place, TimeSpan now) =>
        fighter.Place is not { } from
        || Vector3.Distance(from, place) <= Reach + Speed * (now - fighter.PlacedAt).TotalSeconds;

    public bool IsInReach(Fighter attacker, Fighter target)
    {
        if (attacker.Place is not { } from || target.Place is not { } to)
            return true;
        var unheard = 2 * Service.Clock.Elapsed - attacker.PlacedAt - target.PlacedAt;
        return Vector3.Distance(from, to) <= Reach + Speed * unheard.TotalSeconds;
    }

    private static long PowerOf(KQ_FormulaDB record) => Powers.Sum(stat => (long)record.GetSTAT(stat));

    private static long ElementsOf(Func<KQ_ElementType, int> power) =>
        Enumerable.Range(0, (int)KQ_ElementType.Count).Sum(element => (long)power((KQ_ElementType)element));

    private long Measure(Fighter fighter) =>
        Fury * (fighter.Owner == 0 ? PowerOfMonster(fighter.SpawnId) : MeasureHero(fighter.Owner));

    private long PowerOfMonster(int spawnId) =>
        Monsters.TryGetValue(spawnId, out var monster) ? monster.Power : Fight.GreatestDamage;

    /// <summary>A bot is a copy of its host.</summary>
    private long MeasureHero(long account)
    {
        if (Hero.FindCurrent(Service, account)?.Record is not { } record)
            return 0;
        record.a_iRevCoreLevel = room.Rules.Stage?.a_iLevelREV ?? 0;
        record.UpdateSTATs();
        long ofSkill = record
            .a_dicSKILLs.Values.Select(skill => PowerOf(skill) + ElementsOf(_ => skill.GetSTAT(ElementAP)))
            .DefaultIfEmpty()
            .Max();
        return BestOfHero * (PowerOf(record) + ElementsOf(record.GetElementAP) + ofSkill);
    }

    private Dictionary<int, (long Power, int Life)> ReadMonsters(KQ_StageData stage)
    {
        var units = LevelTables
            .Rows(Service, stage, KQ_ChartType.Unit)
            .ToDictionary(row => KQ_JSONCtrl.GetINT(row, "iID"), Measure);
        return LevelTables
            .Rows(Service, stage, KQ_ChartType.Spawn)
            .ToDictionary(
                row => KQ_JSONCtrl.GetINT(row, "iID"),
                row => units.GetValueOrDefault(KQ_JSONCtrl.GetINT(row, "iUnitID"))
            );
    }

    private static (long Power, int Life) Measure(JsonNode row)
    {
        var data = new KQ_UnitData();
        data.Load(row);
        var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(data);
        return (
            BestOfMonster * (PowerOf(record) + ElementsOf(record.GetElementAP)),
            record.GetSTAT(HP) + record.GetSTAT(ExtraHP)
        );
    }
}
