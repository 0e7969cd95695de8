namespace Orvane.Service;

/// <summary>
/// Works out the most that a run can have earned. The service does not see the fight, so the limits are rather too high
/// than too low.
/// </summary>
internal static class RunLimits
{
    /// <summary>
    /// Factor for what the client can report above the expected amount. Monsters give experience for damage, so
    /// monsters that recover give more than usual.
    /// </summary>
    private const double Tolerance = 1.25;

    /// <summary>How long after its end the client can still count a bonus event.</summary>
    private static readonly TimeSpan MaxDelayOfEvents = TimeSpan.FromMinutes(1);

    /// <summary>
    /// Returns the most gold that the whole run can have earned so far. In a field, that depends on the time. In an
    /// adventure, it depends on what a perfect run brings, and on boosts, events and buffs.
    /// </summary>
    public static long GetMaxGold(StageRun run)
    {
        if (IsField(run))
        {
            double unpaidMinutes = FieldPay.GetUnpaidMinutes(run, EntryKind.Resource);
            return run.PaidGold + (long)(GetMaxGoldPerMinute(run) * unpaidMinutes);
        }

        return GetMaxOfAdventure(
            run,
            perfectAmount: run.Stage.a_lGoldinfo,
            sumOfBoostRates: run.Boosts.Gold * KQ_BoostData.RateOf(KQ_BoostType.Gold),
            KQ_EventType.hottime_goldboost,
            KQ_BuffOptionType.gold
        );
    }

    /// <summary>
    /// Returns the most experience that the whole run can have earned so far. In a field, that depends on the time. In
    /// an adventure, it depends on what a perfect run brings, and on boosts, events and buffs.
    /// </summary>
    public static long GetMaxExperience(StageRun run)
    {
        if (IsField(run))
        {
            double unpaidMinutes = FieldPay.GetUnpaidMinutes(run, EntryKind.Experience);
            return run.PaidExperience + (long)(GetMaxExperiencePerMinute(run) * unpaidMinutes);
        }

        return GetMaxOfAdventure(
            run,
            perfectAmount: run.Stage.a_lEXPinfo,
            sumOfBoostRates: run.Boosts.Experience * KQ_BoostData.RateOf(KQ_BoostType.Exp),
            KQ_EventType.hottime_expboost,
            KQ_BuffOptionType.exp
        );
    }

    /// <summary>
    /// Counts a payment against the limits of a field. This must be called for each payment of a run.
    /// </summary>
    public static void AddPayment(StageRun run, long gold, long experience)
    {
        if (!IsField(run))
            return;

        FieldPay.AddPayment(run, EntryKind.Resource, gold, GetMaxGoldPerMinute(run));
        FieldPay.AddPayment(run, EntryKind.Experience, experience, GetMaxExperiencePerMinute(run));
    }

    /// <summary>
    /// Returns how many items each planned drop can have become. Boosts and bonus events multiply the items.
    /// </summary>
    /// <param name="runIndex">Run of a sweep, from 0. Only the first ones can have a boost.</param>
    public static int GetMaxItemsPerDrop(StageRun run, int runIndex)
    {
        bool hasBoost = runIndex < run.Boosts.Items;
        int boostItems = hasBoost ? (int)KQ_BoostData.RateOf(KQ_BoostType.Item) : 0;
        int eventPercent = GetEventBonusPercent(run, KQ_EventType.hottime_itemboost);
        return 1 + boostItems + eventPercent / 100;
    }

    /// <summary>
    /// Counts an item against the limit of a field, which is one drop each minute. Returns false if the limit has been
    /// reached. In adventures, only the planned drops limit the items.
    /// </summary>
    public static bool TryAddDrop(StageRun run)
    {
        if (!IsField(run))
            return true;
        if (FieldPay.GetUnpaidMinutes(run, EntryKind.Item) < 1)
            return false;

        FieldPay.AddPayment(run, EntryKind.Item, amount: 1, maxPerMinute: GetMaxItemsPerDrop(run, runIndex: 0));
        return true;
    }

    /// <summary>
    /// Returns by how many per cent the bonus events of one kind raise a reward. All events count that have run at any
    /// moment since the given time.
    /// </summary>
    public static int GetEventBonusPercent(LocalService service, KQ_EventType type, DateTime since)
    {
        if (!service.Setup.Timetable)
            return 0;

        string phase = type.ToString();
        return service
            .Timetable.Rows.Where(row => row.Phase == phase && row.LastOccurrenceAt(service.Now).End > since)
            .Sum(row => row.Value);
    }

    private static int GetEventBonusPercent(StageRun run, KQ_EventType type) =>
        GetEventBonusPercent(run.Hero.Service, type, run.Started - MaxDelayOfEvents);

    /// <summary>
    /// True for all stages but adventures. Fields cost nothing and have no end, so the time limits their earnings.
    /// </summary>
    private static bool IsField(StageRun run) => run.Stage.a_eType != KQ_StageType.mission;

    private static double GetMaxGoldPerMinute(StageRun run) =>
        GetMaxPerMinute(run, run.Stage.a_lGoldinfo, KQ_EventType.hottime_goldboost);

    private static double GetMaxExperiencePerMinute(StageRun run) =>
        GetMaxPerMinute(run, run.Stage.a_lEXPinfo, KQ_EventType.hottime_expboost);

    private static double GetMaxPerMinute(StageRun run, long usualAmount, KQ_EventType eventType)
    {
        int eventPercent = GetEventBonusPercent(run, eventType);
        return usualAmount * (1 + eventPercent / 100.0) * Tolerance;
    }

    /// <summary>
    /// Returns the most gold or experience of all runs of an adventure, with the bonuses of events, buffs and boosts.
    /// </summary>
    /// <param name="perfectAmount">What a run with a perfect result gives.</param>
    /// <param name="sumOfBoostRates">The rate of the boost, added up for all runs that have it.</param>
    private static long GetMaxOfAdventure(
        StageRun run,
        long perfectAmount,
        float sumOfBoostRates,
        KQ_EventType eventType,
        KQ_BuffOptionType buffOption
    )
    {
        var hero = run.Hero;
        var buffs = Buffs.GetActiveSince(hero, run.Started - MaxDelayOfEvents);
        double bonusPercent = GetEventBonusPercent(run, eventType);
        bonusPercent += buffs.Sum(buff => buff.GetOptionData(buffOption)?.a_fRate ?? 0);

        bool isSetLiberated = hero.Record.a_vAncientForce is { a_bLiberate: true };
        bool hasSoulBuff = buffs.Exists(buff => buff.a_iID == (int)KQ_BuffID.AncientSoul);
        if (isSetLiberated || hasSoulBuff)
            bonusPercent += hero.Record.GetAncientSoulBuffRatio();

        // Bonuses and boosts raise only what a run gives without the extra for a perfect result.
        double plainAmount = perfectAmount / Math.Max(1.0, KQ_FormulaData.GetRewardRATE(KQ_StageResult.Perfect));
        double amountOfRuns = run.Runs * (perfectAmount + plainAmount * bonusPercent / 100);
        return (long)Math.Ceiling((amountOfRuns + plainAmount * sumOfBoostRates) * Tolerance);
    }
}
