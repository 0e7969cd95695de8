namespace Orvane.Service;

/// <summary>
/// The stored amount of one of an account's resources. Some resources, such as dungeon keys, recharge by one in each
/// period of time, up to a maximum.
/// </summary>
/// <param name="Amount">The amount at the last change, without what has been recharged since.</param>
/// <param name="RechargeStart">When the current recharge period began.</param>
internal readonly record struct Balance(KQ_ResourceType Type, long Amount, DateTime RechargeStart)
{
    [Migration("resource")]
    internal const string Tables = """
        CREATE TABLE resource (
            account INTEGER NOT NULL REFERENCES account,
            type INTEGER NOT NULL,
            amount INTEGER NOT NULL CHECK (amount >= 0),
            charged TEXT NOT NULL,
            PRIMARY KEY (account, type))
        """;

    // Resources that recharge can exceed their recharge maximum through gifts, but not this amount.
    private const int MaxRechargingAmount = 99_999;

    /// <summary>The most that an account can have of this resource, or 0 if the type is not a resource.</summary>
    public long Limit
    {
        get
        {
            var resource = KQ_ResourceData.GetData(Type);
            if (resource == null)
                return 0;
            return resource.a_iChargeTime > 0 ? MaxRechargingAmount : resource.a_iCountMAX;
        }
    }

    /// <summary>False if the type stands for something else, such as gear.</summary>
    public bool IsResource => Limit > 0;

    public static Balance Read(DatabaseRow row) =>
        new(row.Get<KQ_ResourceType>("type"), row.Long("amount"), row.Date("charged"));

    /// <summary>
    /// Returns the balance with everything that has been recharged until now. Resources such as dungeon keys recharge
    /// by one in each period of time, up to a maximum.
    /// </summary>
    public Balance WithRecharge(DateTime now)
    {
        var resource = KQ_ResourceData.GetData(Type);
        if (resource == null || resource.a_iChargeTime <= 0)
            return this;

        var period = TimeSpan.FromMinutes(resource.a_iChargeTime);
        long completedPeriods = Math.Max(0, (now - RechargeStart).Ticks / period.Ticks);

        // These keys come back all at once, after a single period.
        bool refillsAtOnce = Type is KQ_ResourceType.daily_key or KQ_ResourceType.Territory_key;
        bool isFull = Amount + completedPeriods >= resource.a_iCountMAX || (refillsAtOnce && completedPeriods > 0);
        if (isFull)
        {
            // A full resource does not recharge. Its next period begins when the player uses some, and the ledger calls
            // this method right before that. Gifts can raise the amount above the maximum.
            return new Balance(Type, Math.Max(Amount, resource.a_iCountMAX), RechargeStart: now);
        }

        // The period that has begun goes on.
        return new Balance(Type, Amount + completedPeriods, RechargeStart + period * completedPeriods);
    }

    /// <summary>
    /// Returns the row for a reply. It always has "MaxTime", because the client would recharge a resource without one
    /// at once.
    /// </summary>
    public ReplyRow ToRow() =>
        new()
        {
            ["Type"] = Type,
            ["Count"] = Amount,
            ["MaxTime"] = RechargeStart,
        };
}
