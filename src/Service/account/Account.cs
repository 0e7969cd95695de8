namespace Orvane.Service;

/// <summary>One account on one server, and the checks with which a handler gets at it.</summary>
/// <param name="Device">The device that holds it: the only one that may change it.</param>
public sealed record Account(long Serial, string? Nickname, string Device, byte Slot, long FileVersion, bool IsDeleted)
{
    /// <summary>The form of the account's tables; it rises when a client could no longer read them.</summary>
    public const int ApiVersion = 1;

    // A deleted account keeps its row, without name or login, so that its number is never given out again.
    public const string Tables = """
        CREATE TABLE account (
            serial INTEGER PRIMARY KEY AUTOINCREMENT,
            world INTEGER NOT NULL,
            login_id TEXT,
            login_type INTEGER NOT NULL,
            nickname TEXT COLLATE NOCASE,
            device TEXT NOT NULL,
            slot INTEGER NOT NULL DEFAULT 3,
            icon_mode INTEGER NOT NULL DEFAULT 0,
            file_version INTEGER NOT NULL DEFAULT 0,
            vip INTEGER NOT NULL DEFAULT 0,
            barred INTEGER NOT NULL DEFAULT 0,
            created TEXT NOT NULL,
            last_login TEXT,
            UNIQUE (login_id, login_type, world),
            UNIQUE (nickname, world));
        CREATE TABLE account_device (
            account INTEGER NOT NULL REFERENCES account,
            device TEXT NOT NULL,
            push_token TEXT,
            push_language INTEGER,
            PRIMARY KEY (account, device))
        """;

    /// <summary>The account that "lAccNo" names, for a device that has logged in to it. Any other request fails.</summary>
    public static Account Of(WebCall call, string parameter = "lAccNo") => Of(call, call.Long(parameter));

    public static Account Of(WebCall call, long serial) =>
        Find(call, serial) is { IsDeleted: false } account ? account : throw new Refusal(Reply.Failure());

    /// <summary>The same, for the device that holds the account: every change starts here.</summary>
    public static Account HeldBy(WebCall call, string parameter = "lAccNo") => HeldBy(call, call.Long(parameter));

    public static Account HeldBy(WebCall call, long serial) =>
        Of(call, serial) is var account && account.IsHeldBy(call) ? account : throw new Refusal(Reply.Failure());

    /// <summary>Null unless the calling device has logged in to the account; it may have been deleted since.</summary>
    public static Account? Find(WebCall call, long serial) => call.Db.Query(
        $"""
        SELECT serial, nickname, account.device, slot, file_version, login_id IS NULL
        FROM account JOIN account_device ON account = serial
        WHERE serial = {serial} AND account_device.device = {call.Device}
        """,
        row => new Account(
            row.GetInt64(0), row.GetValue(1) as string, row.GetString(2), row.GetByte(3), row.GetInt64(4), row.GetBoolean(5)))
        .FirstOrDefault();

    public bool IsHeldBy(WebCall call) => Device == call.Device;

    public Row ToRow() => new() { ["API Version"] = ApiVersion, ["File Version"] = FileVersion, ["Slot Index"] = Slot };
}
