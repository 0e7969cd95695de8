namespace Orvane.Service;

public sealed record AccountCreated(LocalService Service, Account Account, Ledger Ledger);

/// <summary>At every web login, once the account has been let in.</summary>
public sealed record AccountLoggedIn(LocalService Service, Account Account);

/// <summary>While all of its rows are still there. A listener may refuse.</summary>
public sealed record AccountDeleting(LocalService Service, Account Account);

/// <summary>One account on one server, and the checks with which a handler gets at it.</summary>
/// <param name="Device">The device that holds it: the only one that may change it.</param>
public sealed record Account(
    long Serial,
    int World,
    string? Nickname,
    string Device,
    byte Slot,
    long FileVersion,
    bool IsDeleted,
    bool IsResident
)
{
    /// <summary>The form of the account's tables; it rises when a client could no longer read them.</summary>
    public const int ApiVersion = 1;

    // A deleted account keeps its row, without name or login, so that its number is never given out again.
    [Migration("account")]
    internal const string Tables = """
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

    [Migration("account.last_of_device")]
    internal const string LastOfDevice = """
        CREATE TABLE device_login (
            device TEXT NOT NULL,
            world INTEGER NOT NULL,
            account INTEGER NOT NULL REFERENCES account,
            PRIMARY KEY (device, world));
        INSERT OR REPLACE INTO device_login SELECT device, world, serial FROM account WHERE login_id IS NOT NULL ORDER BY last_login
        """;

    // Of two players whose names an earlier version has taken for different ones, the second keeps his as he wrote it.
    [Migration("account.whole_names", After = "account")]
    internal const string WholeNames = "UPDATE OR IGNORE account SET nickname = whole(nickname)";

    // The device that another one has just relieved. It may still hand in what has been earned there.
    [Migration("account.hand_over", After = "account")]
    internal const string HandOvers = """
        CREATE TABLE hand_over (account INTEGER PRIMARY KEY REFERENCES account, device TEXT NOT NULL, until TEXT NOT NULL)
        """;

    private static readonly TimeSpan LongestHandOver = TimeSpan.FromSeconds(10);

    /// <summary>
    /// The account that the call names, for a device that has logged in to it. Any other request fails.
    /// </summary>
    public static Account GetForRead(WebCall call) => GetForRead(call, call.AccountNo!.Value);

    public static Account GetForRead(WebCall call, long serial) =>
        Find(call, serial) is { IsDeleted: false } account
            ? account
            : throw Refusal.BadRequest($"The device has not logged in to account {serial}.");

    /// <summary>The same, for the device that holds the account: every change starts here.</summary>
    public static Account GetForUpdate(WebCall call) => GetForUpdate(call, call.AccountNo!.Value);

    public static Account GetForUpdate(WebCall call, long serial) =>
        GetForRead(call, serial) is var account && account.CanBeChangedBy(call)
            ? account
            : throw Refusal.BadRequest($"Another device holds account {serial}.");

    /// <summary>
    /// For a call that names no account, or not the actor's: the one that the device last logged in to on this server.
    /// </summary>
    public static Account GetCaller(WebCall call) => GetForRead(call, LastOf(call));

    public static Account GetCallerForUpdate(WebCall call) => GetForUpdate(call, LastOf(call));

    /// <summary>Null unless the calling device has logged in to the account; it may have been deleted since.</summary>
    public static Account? Find(WebCall call, long serial) =>
        call
            .Db.Query(
                $"""
                SELECT account.* FROM account JOIN account_device ON account = serial
                WHERE serial = {serial} AND world = {call.World} AND account_device.device = {call.Device}
                """,
                Read
            )
            .FirstOrDefault();

    /// <summary>Anybody's account, without asking who wants to know; null when there is none, or no longer.</summary>
    public static Account? FindById(Database db, long serial) =>
        db.Query($"SELECT * FROM account WHERE serial = {serial} AND login_id IS NOT NULL", Read).FirstOrDefault();

    /// <summary>
    /// In any case. Without a server, of two players with the same nickname the one who came last is meant.
    /// </summary>
    public static Account? FindByNickname(Database db, string nickname, int? world = null) =>
        db.Query(
                $"""
                SELECT * FROM account
                WHERE nickname IN ({nickname}, {UnicodeNormalization.Compose(
                    nickname
                )}) AND world = coalesce({world}, world)
                ORDER BY nickname = {nickname} DESC, last_login DESC
                """,
                Read
            )
            .FirstOrDefault();

    /// <summary>A new account starts with nothing but full points and keys, and what the listeners give it.</summary>
    public static Account Create(LocalService service, int world, string loginId, KQ_AccountType type, string device)
    {
        long serial = service.Db.Insert(
            $"""
            INSERT INTO account (world, login_id, login_type, device, created)
            VALUES ({world}, {loginId}, {type}, {device}, {service.Now})
            """
        );
        var (account, ledger) = (FindById(service.Db, serial)!, new Ledger(service, serial, "new account"));
        foreach (var key in KQ_ResourceData.GetKindData(KQ_ResourceKind.key).Where(key => key.a_iChargeTime > 0))
            ledger.Pay(key.a_eType, key.a_iCountMAX);
        Events.Raise(new AccountCreated(service, account, ledger));
        return account;
    }

    public bool IsHeldBy(WebCall call) => Device == call.Device;

    /// <summary>Whether the calling device may change it: it holds the account, or did until a moment ago.</summary>
    public bool CanBeChangedBy(WebCall call) =>
        IsHeldBy(call)
        || call.Db.QueryScalar<bool>(
            $"SELECT 1 FROM hand_over WHERE account = {Serial} AND device = {call.Device} AND until > {call.Now}"
        );

    public void HandOver(WebCall call)
    {
        call.Db.Execute(
            $"""
            INSERT OR REPLACE INTO hand_over (account, device, until)
            VALUES ({Serial}, {Device}, {call.Now + LongestHandOver})
            """
        );
        call.Db.Execute($"UPDATE account SET device = {call.Device} WHERE serial = {Serial}");
    }

    /// <summary>What the new holder has read must not change under him.</summary>
    public void EndHandOver(WebCall call)
    {
        if (IsHeldBy(call))
            call.Db.Execute($"DELETE FROM hand_over WHERE account = {Serial}");
    }

    public ReplyRow ToRow() =>
        new()
        {
            ["API Version"] = ApiVersion,
            ["File Version"] = FileVersion,
            ["Slot Index"] = Slot,
        };

    private static long LastOf(WebCall call) =>
        call.Db.QueryScalar<long>(
            $"SELECT account FROM device_login WHERE device = {call.Device} AND world = {call.World}"
        );

    private static Account Read(DatabaseRow row) =>
        new(
            row.Long("serial"),
            row.Int("world"),
            row.Get<string>("nickname"),
            row.Text("device"),
            row.Get<byte>("slot"),
            row.Long("file_version"),
            row.Get<string>("login_id") == null,
            row.Get<KQ_AccountType>("login_type") == Residents.LoginType
        );
}
