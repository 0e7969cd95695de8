namespace Orvane.Service;

/// <summary>
/// The most that a run can have earned. The service does not see the fight, so it errs on the player's side.
/// </summary>
internal static class RunLimits
{
    // Experience goes by damage, and a monster that has recovered gives it again.
    private const double Leeway = 1.25;

    // The client hears of an event's end a little late.
    private static readonly TimeSpan Lag = TimeSpan.FromMinutes(1);

    public static long MostGold(StageRun run) =>
        IsField(run)
            ? run.PaidGold + (long)(GoldAMinute(run) * FieldPay.MinutesLeft(run, EntryKind.Resource))
            : Most(
                run,
                run.Stage.a_lGoldinfo,
                run.Boosts.Gold * KQ_BoostData.RateOf(KQ_BoostType.Gold),
                KQ_EventType.hottime_goldboost,
                KQ_BuffOptionType.gold
            );

    public static long MostExperience(StageRun run) =>
        IsField(run)
            ? run.PaidExperience + (long)(ExperienceAMinute(run) * FieldPay.MinutesLeft(run, EntryKind.Experience))
            : Most(
                run,
                run.Stage.a_lEXPinfo,
                run.Boosts.Experience * KQ_BoostData.RateOf(KQ_BoostType.Exp),
                KQ_EventType.hottime_expboost,
                KQ_BuffOptionType.exp
            );

    /// <summary>To be told of all that a run is paid.</summary>
    public static void Count(StageRun run, long gold, long experience)
    {
        if (!IsField(run))
            return;
        FieldPay.Take(run, EntryKind.Resource, gold, GoldAMinute(run));
        FieldPay.Take(run, EntryKind.Experience, experience, ExperienceAMinute(run));
    }

    /// <summary>How many items each planned drop of one of the runs can have become.</summary>
    public static int ItemsOfADrop(StageRun run, int runIndex) =>
        1
        + (runIndex < run.Boosts.Items ? (int)KQ_BoostData.RateOf(KQ_BoostType.Item) : 0)
        + EventBonus(run.Hero.Service, KQ_EventType.hottime_itemboost, run.Started - Lag) / 100;

    /// <summary>
    /// Takes an item from what a run may still drop, or says that nothing is left. In a field that is one a minute.
    /// </summary>
    public static bool TakeDrop(StageRun run)
    {
        if (!IsField(run))
            return true;
        if (FieldPay.MinutesLeft(run, EntryKind.Item) < 1)
            return false;
        FieldPay.Take(run, EntryKind.Item, 1, ItemsOfADrop(run, 0));
        return true;
    }

    /// <summary>In per cent: all events of that kind that have run at any moment since then.</summary>
    public static int EventBonus(LocalService service, KQ_EventType type, DateTime since) =>
        service.Setup.Timetable
            ? service
                .Timetable.Rows.Where(row => row.Phase == type.ToString() && row.LastAt(service.Now).End > since)
                .Sum(row => row.Value)
            : 0;

    /// <summary>Only an adventure has been paid for, and so earns what a run of it can.</summary>
    private static bool IsField(StageRun run) => run.Stage.a_eType != KQ_StageType.mission;

    private static double GoldAMinute(StageRun run) =>
        AMinute(run, run.Stage.a_lGoldinfo, KQ_EventType.hottime_goldboost);

    private static double ExperienceAMinute(StageRun run) =>
        AMinute(run, run.Stage.a_lEXPinfo, KQ_EventType.hottime_expboost);

    private static double AMinute(StageRun run, long most, KQ_EventType eventType) =>
        most * (1 + EventBonus(run.Hero.Service, eventType, run.Started - Lag) / 100.0) * Leeway;

    /// <param name="perfect">What a Perfect run gives.</param>
    /// <param name="boosted">The sum of the boost's rate over the runs that have it.</param>
    private static long Most(
        StageRun run,
        long perfect,
        float boosted,
        KQ_EventType eventType,
        KQ_BuffOptionType option
    )
    {
        var (hero, since) = (run.Hero, run.Started - Lag);
        double percent = EventBonus(hero.Service, eventType, since);
        var buffs = Buffs.HeldSince(hero, since);
        percent += buffs.Sum(buff => buff.GetOptionData(option)?.a_fRate ?? 0);
        if (
            hero.Record.a_vAncientForce?.a_bLiberate == true
            || buffs.Exists(buff => buff.a_iID == (int)KQ_BuffID.AncientSoul)
        )
        {
            percent += hero.Record.GetAncientSoulBuffRatio();
        }

        double plain = perfect / Math.Max(1.0, KQ_FormulaData.GetRewardRATE(KQ_StageResult.Perfect));
        return (long)Math.Ceiling((run.Runs * (perfect + plain * percent / 100) + plain * boosted) * Leeway);
    }
}
