namespace Orvane.Service;

/// <summary>How much of a resource an account has, and when the running period of its recharge began.</summary>
internal readonly record struct Balance(KQ_ResourceType Type, long Amount, DateTime Charged)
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

    // Gifts may lift points and keys above what time refills.
    private const int MostOfATimedResource = 99_999;

    /// <summary>The most that an account can have; 0 for a type that is no resource.</summary>
    public long Limit =>
        KQ_ResourceData.GetData(Type) is { } rule
            ? rule.a_iChargeTime > 0
                ? MostOfATimedResource
                : rule.a_iCountMAX
            : 0;

    public static Balance Read(DatabaseRow row) =>
        new(row.Get<KQ_ResourceType>("type"), row.Long("amount"), row.Date("charged"));

    /// <summary>With all the periods that have passed. One that has begun is kept; at the cap none runs.</summary>
    public Balance At(DateTime now)
    {
        if (KQ_ResourceData.GetData(Type) is not { a_iChargeTime: > 0 } rule)
            return this;

        var period = TimeSpan.FromMinutes(rule.a_iChargeTime);
        long periods = Math.Max(0, (now - Charged).Ticks / period.Ticks);
        bool refillsAtOnce = Type is KQ_ResourceType.daily_key or KQ_ResourceType.Territory_key;
        return Amount + periods >= rule.a_iCountMAX || (refillsAtOnce && periods > 0)
            ? new Balance(Type, Math.Max(Amount, rule.a_iCountMAX), now)
            : new Balance(Type, Amount + periods, Charged + period * periods);
    }

    /// <summary>
    /// The clock may have gone back by some hours, as it does on a journey: the recharge must not wait for them.
    /// </summary>
    [EventListener]
    internal static void Resume(AccountLoggedIn login) =>
        login.Service.Db.Execute(
            $"UPDATE resource SET charged = {login.Service.Now} WHERE account = {login.Account.Serial} AND charged > {login.Service.Now}"
        );

    /// <summary>
    /// Every row carries its charge time: without one the client would recharge the resource at once.
    /// </summary>
    public ReplyRow ToRow() =>
        new()
        {
            ["Type"] = Type,
            ["Count"] = Amount,
            ["MaxTime"] = Charged,
        };
}
