namespace Orvane.Service;

/// <summary>
/// Up to when an account has been paid for its time in the fields. Their runs cost nothing and can be opened without
/// end, so what they earn goes by the time that has really passed, and not by how many there were.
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

    // A stay is saved each minute, or at the end of a round. Whoever comes with more than that has not been there.
    private static readonly TimeSpan LongestUnsaved = TimeSpan.FromMinutes(15);

    public static double MinutesLeft(StageRun run, EntryKind kind) =>
        Math.Max(0, (run.Hero.Service.Now - PaidUntil(run, kind)).TotalMinutes);

    /// <param name="aMinute">What a minute brings at most.</param>
    public static void Take(StageRun run, EntryKind kind, long amount, double aMinute)
    {
        if (amount > 0)
        {
            // Times are kept in whole seconds.
            var until = PaidUntil(run, kind).AddSeconds(Math.Ceiling(60 * amount / aMinute));
            run.Hero.Service.Db.Execute(
                $"INSERT OR REPLACE INTO field_pay (account, kind, until) VALUES ({run.Hero.Account}, {kind}, {until})"
            );
        }
    }

    private static DateTime PaidUntil(StageRun run, EntryKind kind)
    {
        // A boss brings most of a minute's gold at once, and all items of a stay may drop early.
        var ahead = TimeSpan.FromMinutes(kind == EntryKind.Item ? Math.Max(1, run.Stage.a_iDropMAX) : 1);
        var (now, db) = (run.Hero.Service.Now, run.Hero.Service.Db);
        var paid = db.QueryScalar<DateTime>(
            $"SELECT until FROM field_pay WHERE account = {run.Hero.Account} AND kind = {kind}"
        );
        var since = now - LongestUnsaved;
        var start =
            (
                run.Started > now ? now
                : run.Started > since ? run.Started
                : since
            ) - ahead;

        // The time of day may have gone back meanwhile, as it does in autumn. Nothing else puts it so far ahead.
        return paid > start && paid <= now + ahead ? paid : start;
    }
}
