namespace Orvane.Service;

/// <summary>
/// What an account has bought of one row. Limits are worked out from the last purchase, so no turnover resets anything.
/// </summary>
/// <param name="Count">The purchases within the day or week of the last one.</param>
/// <param name="Level">The level up to which a package's rewards have been sent.</param>
internal sealed record Purchase(ShopRow Row, int Count = 0, DateTime Last = default, int Level = 0)
{
    [Migration("shop_purchase")]
    internal const string Tables = """
        CREATE TABLE shop_purchase (
            account INTEGER NOT NULL REFERENCES account,
            shop_id INTEGER NOT NULL,
            count INTEGER NOT NULL,
            last TEXT NOT NULL,
            level INTEGER NOT NULL,
            PRIMARY KEY (account, shop_id));
        CREATE INDEX shop_purchase_of_row ON shop_purchase (shop_id, last)
        """;

    public bool IsUsedUp => Row.Once && Count > 0;

    private int Limit => Math.Max(Row.PerDay, Row.PerWeek);

    /// <summary>The purchase of every row, made or not.</summary>
    public static Func<ShopRow, Purchase> AllOf(Database db, long account)
    {
        var stored = db.Query($"SELECT * FROM shop_purchase WHERE account = {account}", row =>
                (row.Int("shop_id"), (Count: row.Int("count"), Last: row.Date("last"), Level: row.Int("level")))
            )
            .ToDictionary();
        return row =>
            stored.TryGetValue(row.Id, out var one)
                ? new Purchase(row, one.Count, one.Last, one.Level)
                : new Purchase(row);
    }

    /// <summary>The day of the purchase is the first.</summary>
    public int DaysLeft(DateTime now) => Count == 0 ? 0 : Math.Max(0, Row.Days - (now.Date - Last.Date).Days);

    public bool IsOpen(DateTime now) => !IsUsedUp && DaysLeft(now) == 0 && !(NextTime(now) > now);

    public Purchase Again(DateTime now) => this with { Count = Counted(now) + 1, Last = now };

    public void Save(Database db, long account) =>
        db.Execute(
            $"""
            INSERT OR REPLACE INTO shop_purchase (account, shop_id, count, last, level)
            VALUES ({account}, {Row.Id}, {Count}, {Last}, {Level})
            """
        );

    // The smallest date means no timer. A free row needs a real one, or its card would not say that it is ready.
    public ReplyRow ToRow(LocalService service) =>
        new()
        {
            ["ID"] = Row.Id,
            ["DailyBuyCount"] = Row.Days > 0 ? DaysLeft(service.Now) : Counted(service.Now),
            ["EnableTime"] = NextTime(service.Now)
                ?? (Row.Currency == null ? service.Now.AddDays(-1) : DateTime.MinValue),
            ["PackageStart"] = DaysLeft(service.Now) > 0 ? Last : DateTime.MinValue,
            ["PackageLevel"] = Packages.NextLevel(service, this),
        };

    private DateTime PeriodStart(DateTime now) => Row.PerWeek > 0 ? ResetSchedule.StartOfWeek(now) : now.Date;

    private int Counted(DateTime now) => Last >= PeriodStart(now) ? Count : 0;

    private DateTime? NextTime(DateTime now) =>
        Limit > 0 && Counted(now) >= Limit ? PeriodStart(now).AddDays(Row.PerWeek > 0 ? 7 : 1) : null;
}
