namespace Orvane.Service;

/// <summary>
/// Raised when a player or resident gets a new account. Listeners can give it something through the ledger.
/// </summary>
public sealed record AccountCreated(LocalService Service, Account Account, Ledger Ledger);

/// <summary>Raised at every successful login to the web server.</summary>
public sealed record AccountLoggedIn(LocalService Service, Account Account);

/// <summary>
/// Raised before an account is deleted, when all of its data is still there. A listener can throw a
/// <see cref="Refusal"/> to prevent that.
/// </summary>
public sealed record AccountDeleting(LocalService Service, Account Account);

/// <summary>
/// A player's account in one world. A player can log in on several devices, but only one of them is active and may
/// change the account. The methods that return an account to a handler check this.
/// </summary>
/// <param name="Device">The active device.</param>
/// <param name="Slot">The slot of the selected hero.</param>
/// <param name="FileVersion">A number that the client changes with each save.</param>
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
    /// <summary>
    /// Version of the format in which clients get an account. It has to be raised if older clients cannot read a new
    /// format.
    /// </summary>
    public const int ApiVersion = 1;

    // A deleted account keeps its row, without name and login, so that its serial is never used again.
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

    // The same letters can be encoded in different ways, and earlier versions allowed two players to have such names.
    // Then the second name stays as it is.
    [Migration("account.whole_names", After = "account")]
    internal const string WholeNames = "UPDATE OR IGNORE account SET nickname = whole(nickname)";

    // The device that was active until another one took over the account. For a few seconds, it may still submit the
    // earnings of the last fight.
    [Migration("account.hand_over", After = "account")]
    internal const string HandOvers = """
        CREATE TABLE hand_over (account INTEGER PRIMARY KEY REFERENCES account, device TEXT NOT NULL, until TEXT NOT NULL)
        """;

    private static readonly TimeSpan HandOverTime = TimeSpan.FromSeconds(10);

    /// <summary>
    /// Returns the account in the parameters of the call. Refuses the call if the device has not logged in to that
    /// account.
    /// </summary>
    public static Account GetForRead(WebCall call) => GetForRead(call, call.AccountNo!.Value);

    public static Account GetForRead(WebCall call, long serial)
    {
        var account = Find(call, serial);
        if (account == null || account.IsDeleted)
            throw Refusal.BadRequest($"The device has not logged in to account {serial}.");
        return account;
    }

    /// <summary>
    /// Returns the account in the parameters of the call, for changing it. Refuses the call if the device is not the
    /// active one.
    /// </summary>
    public static Account GetForUpdate(WebCall call) => GetForUpdate(call, call.AccountNo!.Value);

    public static Account GetForUpdate(WebCall call, long serial)
    {
        var account = GetForRead(call, serial);
        if (!account.CanBeChangedBy(call))
            throw Refusal.BadRequest($"Another device holds account {serial}.");
        return account;
    }

    /// <summary>
    /// Returns the account that the device has logged in to last in this world. Use it for calls that have no account
    /// in their parameters, or another player's.
    /// </summary>
    public static Account GetCaller(WebCall call) => GetForRead(call, GetSerialOfLastLogin(call));

    /// <summary>Does the same as <see cref="GetCaller"/>, for changing the account.</summary>
    public static Account GetCallerForUpdate(WebCall call) => GetForUpdate(call, GetSerialOfLastLogin(call));

    /// <summary>
    /// Returns an account, or null if the device has never logged in to it. The account may have been deleted since.
    /// </summary>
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

    /// <summary>
    /// Returns any player's account, without checking the caller. Returns null if the account does not exist or is
    /// deleted.
    /// </summary>
    public static Account? FindById(Database db, long serial) =>
        db.Query($"SELECT * FROM account WHERE serial = {serial} AND login_id IS NOT NULL", Read).FirstOrDefault();

    /// <summary>Returns the account with a nickname, in upper or lower case. Returns null if there is none.</summary>
    /// <param name="world">
    /// The world to search, or null for all. If players of both worlds have the nickname, the one who has logged in
    /// last is returned.
    /// </param>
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

    /// <summary>
    /// Creates an account, and fills up its keys, which players pay to enter stages. Other features listen to
    /// <see cref="AccountCreated"/>, and add everything else.
    /// </summary>
    public static Account Create(LocalService service, int world, string loginId, KQ_AccountType type, string device)
    {
        long serial = service.Db.Insert(
            $"""
            INSERT INTO account (world, login_id, login_type, device, created)
            VALUES ({world}, {loginId}, {type}, {device}, {service.Now})
            """
        );
        var account = FindById(service.Db, serial)!;
        var ledger = new Ledger(service, serial, "new account");
        var rechargingKeys = KQ_ResourceData.GetKindData(KQ_ResourceKind.key).Where(key => key.a_iChargeTime > 0);
        foreach (var key in rechargingKeys)
            ledger.TopUp(key.a_eType, key.a_iCountMAX);
        Events.Raise(new AccountCreated(service, account, ledger));
        return account;
    }

    /// <summary>True if the call comes from the active device.</summary>
    public bool IsActiveOnDeviceOf(WebCall call) => Device == call.Device;

    /// <summary>
    /// True if the call comes from the active device, or from the one that was active until a moment ago.
    /// </summary>
    public bool CanBeChangedBy(WebCall call) =>
        IsActiveOnDeviceOf(call)
        || call.Db.QueryScalar<bool>(
            $"SELECT 1 FROM hand_over WHERE account = {Serial} AND device = {call.Device} AND until > {call.Now}"
        );

    /// <summary>
    /// Makes the calling device the active one. The old device may still change the account for a few seconds.
    /// </summary>
    public void MoveToDeviceOf(WebCall call)
    {
        call.Db.Execute(
            $"""
            INSERT OR REPLACE INTO hand_over (account, device, until)
            VALUES ({Serial}, {Device}, {call.Now + HandOverTime})
            """
        );
        call.Db.Execute($"UPDATE account SET device = {call.Device} WHERE serial = {Serial}");
    }

    /// <summary>
    /// Ends the time in which the old device may change the account. Called when the active device loads the account,
    /// because its data would otherwise be outdated at once.
    /// </summary>
    public void EndHandOver(WebCall call)
    {
        if (IsActiveOnDeviceOf(call))
            call.Db.Execute($"DELETE FROM hand_over WHERE account = {Serial}");
    }

    public ReplyRow ToRow() =>
        new()
        {
            ["API Version"] = ApiVersion,
            ["File Version"] = FileVersion,
            ["Slot Index"] = Slot,
        };

    private static long GetSerialOfLastLogin(WebCall call) =>
        call.Db.QueryScalar<long>(
            $"SELECT account FROM device_login WHERE device = {call.Device} AND world = {call.World}"
        );

    private static Account Read(DatabaseRow row) =>
        new(
            Serial: row.Long("serial"),
            World: row.Int("world"),
            Nickname: row.Get<string>("nickname"),
            Device: row.Text("device"),
            Slot: row.Get<byte>("slot"),
            FileVersion: row.Long("file_version"),
            IsDeleted: row.Get<string>("login_id") == null,
            IsResident: row.Get<KQ_AccountType>("login_type") == Residents.LoginType
        );
}
