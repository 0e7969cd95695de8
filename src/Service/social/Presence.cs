namespace Orvane.Service;

/// <summary>Tells who is online, and when everybody else was last online.</summary>
public static class Presence
{
    [Migration("presence")]
    internal const string Tables =
        "CREATE TABLE last_seen (account INTEGER PRIMARY KEY REFERENCES account, at TEXT NOT NULL)";

    /// <summary>
    /// Returns the seconds since the player was last online: 0 for a player who is online now, at least 1 for others.
    /// </summary>
    public static int SecondsSinceOnline(LocalService service, long account)
    {
        bool isOnline = service.RoomServer.Members.Any(member => member.Account == account);
        if (isOnline)
            return 0;

        // "last_seen" has the time at which a player has last left. If the service has ended while the player was
        // online, it is missing or too old. Then the last login is later, and counts.
        var lastOnline = service.Db.QueryScalar<DateTime>(
            $"""
            SELECT max(coalesce(account.last_login, account.created), coalesce(last_seen.at, account.created))
            FROM account LEFT JOIN last_seen ON last_seen.account = account.serial
            WHERE account.serial = {account}
            """
        );
        return (int)Math.Clamp((service.Now - lastOnline).TotalSeconds, 1, int.MaxValue);
    }

    /// <summary>Saves when a player was last online.</summary>
    [EventListener]
    private static void SaveTimeOfLeaving(RoomMemberLeft left)
    {
        // Players are in the channel's chat for as long as they are online.
        var member = left.Member;
        if (member.Room.Key.Type != GROUP_TYPE.CHAT_CHANNEL)
            return;

        // A session also ends when its account is deleted.
        var db = member.Service.Db;
        bool accountExists = Account.FindById(db, member.Account) != null;
        if (accountExists)
        {
            db.Execute(
                $"INSERT OR REPLACE INTO last_seen (account, at) VALUES ({member.Account}, {member.Service.Now})"
            );
        }
    }
}
