namespace Orvane.Service;

/// <summary>
/// What an account has bought of one row of the shop. How many purchases count against the limit is worked out from the
/// date of the last one, so no reset has to change anything.
/// </summary>
/// <param name="Count">Number of purchases in the same day or week as the last one, whichever the row limits.</param>
/// <param name="Level">Level up to which the rewards of a package have been sent.</param>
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

    /// <summary>True if the player has bought something that can be bought only once.</summary>
    public bool IsUsedUp => Row.Once && Count > 0;

    private bool HasWeeklyLimit => Row.PerWeek > 0;

    /// <summary>Returns how many days a package still runs, including today, or 0 if it has ended.</summary>
    public int DaysLeft(DateTime now)
    {
        if (Count == 0)
            return 0;

        int passedDays = (now.Date - Last.Date).Days;
        return Math.Clamp(Row.Days - passedDays, 0, Row.Days);
    }

    public bool CanBuyAgain(DateTime now) => !IsUsedUp && DaysLeft(now) == 0 && FindEndOfWait(now) == null;

    public Purchase AddPurchase(DateTime now) => this with { Count = CountInPeriod(now) + 1, Last = now };

    public void Save(Database db, long account) =>
        db.Execute(
            $"""
            INSERT OR REPLACE INTO shop_purchase (account, shop_id, count, last, level)
            VALUES ({account}, {Row.Id}, {Count}, {Last}, {Level})
            """
        );

    /// <summary>
    /// Creates the row that tells the client what the player has bought of some goods: how much of the limit is used
    /// up, when they can buy again, and what a package still gives.
    /// </summary>
    public ReplyRow ToRow(LocalService service)
    {
        var now = service.Now;
        int daysLeft = DaysLeft(now);

        // For a package that runs for some days, the client reads the days that are left from this column.
        int dailyBuyCount = Row.Days > 0 ? daysLeft : CountInPeriod(now);

        // The smallest date means that there is no timer. Free goods always have one: a date in the past means that
        // they are ready.
        bool isFree = Row.Currency == null;
        var dateWithoutWait = isFree ? now.AddDays(-1) : DateTime.MinValue;
        return new ReplyRow
        {
            ["ID"] = Row.Id,
            ["DailyBuyCount"] = dailyBuyCount,
            ["EnableTime"] = FindEndOfWait(now) ?? dateWithoutWait,
            ["PackageStart"] = daysLeft > 0 ? Last : DateTime.MinValue,
            ["PackageLevel"] = Packages.NextRewardLevel(service, this),
        };
    }

    private DateTime StartOfPeriod(DateTime now) => HasWeeklyLimit ? ResetSchedule.StartOfWeek(now) : now.Date;

    private DateTime EndOfPeriod(DateTime now) => StartOfPeriod(now).AddDays(HasWeeklyLimit ? 7 : 1);

    private int CountInPeriod(DateTime now) => Last >= StartOfPeriod(now) && Last < EndOfPeriod(now) ? Count : 0;

    /// <summary>
    /// Returns when the player can buy this again, or null if the limit of the day or week has not been reached.
    /// </summary>
    private DateTime? FindEndOfWait(DateTime now)
    {
        int limit = Math.Max(Row.PerDay, Row.PerWeek);
        bool isLimitReached = limit > 0 && CountInPeriod(now) >= limit;
        return isLimitReached ? EndOfPeriod(now) : null;
    }
}
