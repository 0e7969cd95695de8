namespace Orvane.Service;

/// <summary>The amounts that an account owns.</summary>
public static class Resources
{
    public const string Tables = """
        CREATE TABLE resource (
            account INTEGER NOT NULL REFERENCES account,
            type INTEGER NOT NULL,
            amount INTEGER NOT NULL CHECK (amount >= 0),
            charged TEXT NOT NULL,
            PRIMARY KEY (account, type))
        """;

    /// <summary>Every row carries its charge time: without one the client would recharge the resource at once.</summary>
    public static List<Row> Of(Database db, long account) =>
        db.Rows($"SELECT type AS Type, amount AS Count, charged AS MaxTime FROM resource WHERE account = {account} ORDER BY type");

    public static long Amount(Database db, long account, KQ_ResourceType type) =>
        db.Scalar<long>($"SELECT amount FROM resource WHERE account = {account} AND type = {type}");

    public static void Set(WebCall call, long account, KQ_ResourceType type, long amount) => call.Db.Execute(
        $"INSERT INTO resource VALUES ({account}, {type}, {amount}, {call.Now}) ON CONFLICT DO UPDATE SET amount = excluded.amount");

    /// <summary>A new account starts with nothing but full points and keys.</summary>
    public static void GiveFirstKeys(WebCall call, long account)
    {
        for (var type = KQ_ResourceType.adv_point; type <= KQ_ResourceType.RealTimeRaid_key; type++)
            call.Db.Execute($"INSERT INTO resource VALUES ({account}, {type}, {KQ_ResourceData.GetResourcesCountMax(type)}, {call.Now})");
    }

    /// <summary>Follows a client that has recharged a resource by its own clock, as far as the time that has passed allows.</summary>
    public static void Recharge(WebCall call, long account, KQ_ResourceType type, long claimed)
    {
        var held = call.Db.Query(
            $"SELECT amount, charged FROM resource WHERE account = {account} AND type = {type}",
            row => (row.GetInt64(0), row.GetDateTime(1)));
        if (held is not [var (amount, charged)] || KQ_ResourceData.GetData(type) is not { a_iChargeTime: > 0 } rule)
            return;

        var period = TimeSpan.FromMinutes(rule.a_iChargeTime);
        long periods = (call.Now - charged).Ticks / period.Ticks;
        bool refills = type is KQ_ResourceType.daily_key or KQ_ResourceType.Territory_key;
        long due = refills && periods > 0 ? rule.a_iCountMAX : Math.Min(rule.a_iCountMAX, amount + periods);
        long granted = Math.Min(claimed, due);
        if (granted <= amount)
            return;

        var since = refills || granted == rule.a_iCountMAX ? call.Now : charged + period * (granted - amount);
        call.Db.Execute($"UPDATE resource SET amount = {granted}, charged = {since} WHERE account = {account} AND type = {type}");
    }
}
