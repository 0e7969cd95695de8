using System.Numerics;
using static Orvane.Game.KQ_StatType;

namespace Orvane.Service;

/// <summary>
/// Knows the most damage that a hit can do, and from how far away. The attacker's game calculates the exact damage, so
/// these limits are generous. They only stop manipulated games from killing somebody across the level, or a boss with
/// one hit.
/// </summary>
internal sealed class HitLimits(Room room)
{
    // The strongest skill at full charge does nine times the hero's attack power. Random luck adds a fifth, and buffs
    // can double both.
    private const int HeroFactor = 24;
    private const int MonsterFactor = 4;

    // The farthest throw, and how far a unit can run in a second.
    private const float LongestReach = 30;
    private const float RunningSpeed = 15;

    private static readonly KQ_StatType[] AttackStats = [AP, ExtraAP, CriticalAP, PierceAP, BloodAP, pvpAP, pveAP];
    private static readonly TimeSpan MeasurementInterval = TimeSpan.FromSeconds(1);

    private Dictionary<int, (long MaxDamage, int Health)>? monsters;

    /// <summary>The highest damage and the health of the level's monsters, by spawn id.</summary>
    public Dictionary<int, (long MaxDamage, int Health)> Monsters =>
        monsters ??= room.Rules.Stage is { } stage ? ReadMonsters(stage) : [];

    private LocalService Service => room.Server.Service;

    private int MaxFury => room.Rules.MaxFuryMultiplier;

    /// <summary>True if the unit can have moved to a position since its last position was reported.</summary>
    public static bool CanHaveMovedTo(Fighter fighter, Vector3 position, TimeSpan now)
    {
        if (fighter.Position is not { } lastPosition)
            return true;

        double secondsSinceReport = (now - fighter.PositionTime).TotalSeconds;
        return Vector3.Distance(lastPosition, position) <= LongestReach + RunningSpeed * secondsSinceReport;
    }

    /// <summary>
    /// True if one hit of this fighter can do so much damage. Heroes gain levels and change their equipment, so their
    /// limit is calculated again before a hit is refused, but at most once a second.
    /// </summary>
    public bool CanDeal(Fighter attacker, long damage)
    {
        var now = Service.Clock.Elapsed;
        if (damage > attacker.MaxHitDamage && now >= attacker.NextMeasurement)
        {
            attacker.MaxHitDamage = CalculateMaxDamage(attacker);
            attacker.NextMeasurement = now + MeasurementInterval;
        }

        return damage <= attacker.MaxHitDamage;
    }

    /// <summary>
    /// True if a trap, or something else that is no fighter, can do so much damage. The limit is the level's strongest
    /// monster.
    /// </summary>
    public bool CanLevelDeal(long damage)
    {
        long strongest = Monsters.Values.Select(monster => monster.MaxDamage).DefaultIfEmpty(Fight.MaxDamage).Max();
        return damage <= MaxFury * strongest;
    }

    /// <summary>
    /// True if the attacker can reach the target. Both can have moved since their positions were reported, so the
    /// allowed distance grows with that time.
    /// </summary>
    public bool IsInReach(Fighter attacker, Fighter target)
    {
        if (attacker.Position is not { } attackerPosition || target.Position is not { } targetPosition)
            return true;

        var now = Service.Clock.Elapsed;
        var timeSinceReports = (now - attacker.PositionTime) + (now - target.PositionTime);
        double allowedDistance = LongestReach + RunningSpeed * timeSinceReports.TotalSeconds;
        return Vector3.Distance(attackerPosition, targetPosition) <= allowedDistance;
    }

    private static long SumAttackStats(KQ_FormulaDB record) => AttackStats.Sum(stat => (long)record.GetSTAT(stat));

    private static long SumElements(Func<KQ_ElementType, int> attackPowerOf) =>
        Enumerable.Range(0, (int)KQ_ElementType.Count).Sum(element => (long)attackPowerOf((KQ_ElementType)element));

    private long CalculateMaxDamage(Fighter fighter)
    {
        if (!fighter.IsMonster)
            return MaxFury * CalculateHeroDamage(fighter.Owner);

        bool isKnown = Monsters.TryGetValue(fighter.SpawnId, out var monster);
        return MaxFury * (isKnown ? monster.MaxDamage : Fight.MaxDamage);
    }

    /// <summary>
    /// Returns the most damage that the hero of an account can do with one hit. It is estimated generously, because
    /// only the attacker's game knows the exact damage. Bots are copies of their host's hero, so this applies to them
    /// too.
    /// </summary>
    private long CalculateHeroDamage(long account)
    {
        // Each call reads a new copy of the hero from the database. The changes below are never saved.
        var copy = Hero.FindCurrent(Service, account)?.Record;
        if (copy == null)
            return 0;

        // Some stages give all heroes the same core level, from which the stats are calculated. 0 keeps their own.
        copy.a_iRevCoreLevel = room.Rules.Stage?.a_iLevelREV ?? 0;
        copy.UpdateSTATs();
        long heroPower = SumAttackStats(copy) + SumElements(copy.GetElementAP);
        long strongestSkillPower = copy.a_dicSKILLs.Values.Select(GetSkillPower).DefaultIfEmpty().Max();

        // Charged skills, luck and buffs multiply the power.
        return HeroFactor * (heroPower + strongestSkillPower);
    }

    private static long GetSkillPower(KQ_FormulaDB skill)
    {
        // A skill has one value for all elements, and adds it to the damage of each.
        long elementalPower = (long)KQ_ElementType.Count * skill.GetSTAT(ElementAP);
        return SumAttackStats(skill) + elementalPower;
    }

    private Dictionary<int, (long MaxDamage, int Health)> ReadMonsters(KQ_StageData stage)
    {
        var monstersByUnitId = LevelTables
            .Rows(Service, stage, KQ_ChartType.Unit)
            .ToDictionary(row => KQ_JSONCtrl.GetINT(row, "iID"), ReadMonster);
        return LevelTables
            .Rows(Service, stage, KQ_ChartType.Spawn)
            .ToDictionary(
                row => KQ_JSONCtrl.GetINT(row, "iID"),
                row => monstersByUnitId.GetValueOrDefault(KQ_JSONCtrl.GetINT(row, "iUnitID"))
            );
    }

    private static (long MaxDamage, int Health) ReadMonster(JsonNode row)
    {
        var data = new KQ_UnitData();
        data.Load(row);
        var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(data);
        long power = SumAttackStats(record) + SumElements(record.GetElementAP);
        return (MonsterFactor * power, record.GetSTAT(HP) + record.GetSTAT(ExtraHP));
    }
}
