namespace Orvane.Service;

/// <summary>
/// Limits what players earn in fields by the time that has passed. Entering a field costs nothing, so without this
/// limit players could enter again and again and earn the most of a run each time. For each account, the service stores
/// up to which time the player has been paid.
/// </summary>
internal static class FieldPay
{
    [Migration("field_pay")]
    internal const string Tables = """
        CREATE TABLE field_pay (
            account INTEGER NOT NULL REFERENCES account,
            kind INTEGER NOT NULL,
            until TEXT NOT NULL,
            PRIMARY KEY (account, kind))
        """;

    /// <summary>
    /// The most time that a player can be paid for at once. Clients submit their earnings every minute, or at the end
    /// of a round, so nobody is owed more.
    /// </summary>
    private static readonly TimeSpan MaxUnpaidTime = TimeSpan.FromMinutes(15);

    /// <summary>Returns for how many minutes in a field the player has not been paid yet.</summary>
    public static double GetUnpaidMinutes(StageRun run, EntryKind kind) =>
        Math.Max(0, (run.Hero.Service.Now - GetPaidUntil(run, kind)).TotalMinutes);

    /// <summary>
    /// Counts a payment as the time that it takes to earn the amount, and stores up to which time the player is paid
    /// now.
    /// </summary>
    /// <param name="maxPerMinute">The most that a player can earn in a minute.</param>
    public static void AddPayment(StageRun run, EntryKind kind, long amount, double maxPerMinute)
    {
        if (amount <= 0)
            return;

        // The database stores whole seconds.
        double paidSeconds = Math.Ceiling(60 * amount / maxPerMinute);
        var paidUntil = GetPaidUntil(run, kind).AddSeconds(paidSeconds);
        run.Hero.Service.Db.Execute(
            $"INSERT OR REPLACE INTO field_pay (account, kind, until) VALUES ({run.Hero.Account}, {kind}, {paidUntil})"
        );
    }

    /// <summary>
    /// Returns up to which time the player has been paid for a field. What players can earn there is limited by the
    /// time that has passed since. But they can earn something at once, so a run pays some time in advance.
    /// </summary>
    private static DateTime GetPaidUntil(StageRun run, EntryKind kind)
    {
        // A run that has started at 10:00 and pays a minute in advance counts as paid until 9:59 at first.
        var now = run.Hero.Service.Now;
        var advance = GetAdvance(run.Stage, kind);
        var paidUntilAtStart = Clamp(run.Started, earliest: now - MaxUnpaidTime, latest: now) - advance;
        var paidUntilByLastPayment = LoadPaidUntil(run, kind, latestPossible: now + advance);
        return paidUntilByLastPayment > paidUntilAtStart ? paidUntilByLastPayment : paidUntilAtStart;
    }

    /// <summary>
    /// Returns the time that was stored with the last payment, or the earliest possible one if no payment counts.
    /// </summary>
    private static DateTime LoadPaidUntil(StageRun run, EntryKind kind, DateTime latestPossible)
    {
        var paidUntil = run.Hero.Service.Db.QueryScalar<DateTime>(
            $"SELECT until FROM field_pay WHERE account = {run.Hero.Account} AND kind = {kind}"
        );

        // Payments are rounded up, so one can reach a little into the future. If it reaches further than possible, the
        // clock has been set back since, for example at the end of summer time. Then it does not count.
        bool wasClockSetBack = paidUntil > latestPossible;
        return wasClockSetBack ? DateTime.MinValue : paidUntil;
    }

    /// <summary>
    /// Returns for how much time a player can be paid in advance. A boss gives most of a minute's gold at once. Items
    /// are limited to one a minute, but all items of a run can drop at its beginning.
    /// </summary>
    private static TimeSpan GetAdvance(KQ_StageData stage, EntryKind kind) =>
        TimeSpan.FromMinutes(kind == EntryKind.Item ? Math.Max(1, stage.a_iDropMAX) : 1);

    private static DateTime Clamp(DateTime time, DateTime earliest, DateTime latest)
    {
        if (time < earliest)
            return earliest;
        return time > latest ? latest : time;
    }
}
