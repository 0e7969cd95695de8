namespace Orvane.Service;

/// <summary>Who is here, and when the others were last seen.</summary>
public static class Presence
{
    [SchemaStep("presence")]
    internal const string Tables = "CREATE TABLE last_seen (account INTEGER PRIMARY KEY REFERENCES account, at TEXT NOT NULL)";

    /// <summary>0 only while one of the account's sessions is open.</summary>
    public static int SecondsAway(LocalService service, long account)
    {
        if (service.Rooms.Members.Any(member => member.Account == account))
            return 0;
        var seen = service.Db.Scalar<DateTime>($"""
            SELECT max(coalesce(last_login, created), coalesce(at, created)) FROM account LEFT JOIN last_seen ON account = serial
            WHERE serial = {account}
            """);
        return (int)Math.Clamp((service.Now - seen).TotalSeconds, 1, int.MaxValue);
    }

    [On]
    private static void Leave(MemberLeft left)
    {
        if (left.Member is { Group.Key.Type: GROUP_TYPE.CHAT_CHANNEL, Service: var service, Account: var account }
            && Account.Any(service.Db, account) != null)
            service.Db.Execute($"INSERT OR REPLACE INTO last_seen (account, at) VALUES ({account}, {service.Now})");
    }
}
