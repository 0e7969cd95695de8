using System.Text.RegularExpressions;

namespace Orvane.Service;

/// <summary>
/// The web calls between the sign-in and the town: choosing a world, the login, and loading the account.
/// </summary>
internal static partial class LoginCalls
{
    private const int NoNicknameYet = 1;

    /// <summary>
    /// Lists the worlds, each with accounts of its own, and marks those in which the player has already played.
    /// </summary>
    [Answers(KQ_API.kq_server_list)]
    public static Reply ServerList(WebCall call)
    {
        var worldsOfPlayer = call.Db.Query(
            $"""
            SELECT world FROM account
            WHERE login_id = {call.Text("strAccID")} AND login_type = {call.Byte("btAccType")} AND nickname IS NOT NULL
            """,
            row => row.Int("world")
        );
        var rows = Enumerable
            .Range(1, LocalService.WorldCount)
            .Select(world => CreateServerRow(call, world, worldsOfPlayer.Contains(world)));
        return new Reply().AddTable(rows);
    }

    /// <summary>
    /// Links the accounts of a device to the id with which its player has just signed in. In a world where that id has
    /// an account already, the old one stays with the device.
    /// </summary>
    [Answers(KQ_API.kq_change_accid)]
    public static Reply ChangeLogin(WebCall call)
    {
        var (newId, newType) = ReadLogin(call, "strNewID", "btNewType");
        var (oldId, oldType) = ReadLogin(call, "strOldID", "btOldType");
        Refusal.ThrowUnless(oldType == KQ_AccountType.device);

        // "OR IGNORE" leaves out accounts whose new id would not be unique in their world.
        call.Db.Execute(
            $"""
            UPDATE OR IGNORE account SET login_id = {newId}, login_type = {newType}
            WHERE login_id = {oldId} AND login_type = {KQ_AccountType.device}
            """
        );
        return new Reply(new ReplyRow { ["Account Type"] = newType, ["Account ID"] = newId });
    }

    /// <summary>
    /// Logs a player in to a world, and creates the account at the first time. From then on, the device may use the
    /// account.
    /// </summary>
    [Answers(KQ_API.kq_login, RunsWhenRepeated = true)]
    public static Reply LogIn(WebCall call)
    {
        var (id, type) = ReadLogin(call, "strAccID", "btAccType");

        // Developers can close the service or one of its worlds, to see what players would see.
        bool isClosed = call.Service.FaultInjection.Status != ServiceStatus.Open || IsClosed(call, call.World);
        if (isClosed)
            return RefuseLogin(KQ_AccountCtrl.ServiceInMaintenance);

        long serial = FindOrCreateAccount(call, id, type);
        var (isBarred, isVip, created) = call.Db.Query(
            $"SELECT barred, vip, created FROM account WHERE serial = {serial}",
            row => (row.Flag("barred"), row.Flag("vip"), row.Date("created"))
        )[0];
        if (isBarred)
            return RefuseLogin(KQ_AccountCtrl.AccountIsBlocked);

        StoreLoginOfDevice(call, serial);
        var account = Account.GetForRead(call, serial);
        RoomPass.Issue(call, serial, account.Nickname);
        Events.Raise(new AccountLoggedIn(call.Service, account));
        return new Reply(
            new ReplyRow
            {
                ["Game DB"] = call.World,
                ["Serial No"] = serial,
                ["Now"] = call.Now,
                ["Game IP"] = LocalService.Host,
                ["Port"] = call.Service.RoomPort,
                ["PassDays"] = (call.Now.Date - created.Date).Days,
                ["VIP"] = isVip,
            }
        );
    }

    /// <summary>Returns the nickname if the player has chosen one, and the regions for guilds.</summary>
    [Answers(KQ_API.kq_load_nick)]
    public static Reply LoadNickname(WebCall call)
    {
        string? nickname = Account.GetForRead(call).Nickname;
        return Reply
            .CreateWithResult(nickname == null ? NoNicknameYet : 0, new ReplyRow { ["Nick Name"] = nickname })
            .AddTable(Guilds.Regions);
    }

    /// <summary>Sets the nickname of a new player. It cannot be changed later.</summary>
    [Answers(KQ_API.kq_save_nick)]
    public static Reply SaveNickname(WebCall call)
    {
        string nickname = UnicodeNormalization.Compose(call.Text("strNickName"));
        var account = Account.Find(call, call.Long("lAccNo"));
        if (account == null || account.IsDeleted)
            throw new Refusal(KQ_AccountCtrl.NotLoggedIn);

        if (account.Nickname != null)
        {
            // A repeated request succeeds. If the account has another nickname, a second device has chosen it in the
            // meantime. With this error code, the client logs in again, and gets that nickname.
            Refusal.ThrowUnless(account.Nickname == nickname, KQ_AccountCtrl.NotLoggedIn);
            return new Reply();
        }

        bool isValid = ValidNickname().IsMatch(nickname) && !Names.HasInvisibleLetters(nickname);
        Refusal.ThrowUnless(isValid, KQ_AccountCtrl.NameIsNotAllowed);

        // "OR IGNORE" changes no row if somebody in this world has the nickname.
        int changedRows = call.Db.Execute(
            $"UPDATE OR IGNORE account SET nickname = {nickname} WHERE serial = {account.Serial}"
        );
        Refusal.ThrowUnless(changedRows == 1, KQ_AccountCtrl.NameIsTaken);
        RoomPass.Issue(call, account.Serial, nickname);
        return new Reply();
    }

    [Answers(KQ_API.kq_load_acc)]
    public static Reply LoadAccount(WebCall call)
    {
        var account = Account.GetForRead(call);
        var row = account.ToRow();

        // With the id of the active device, another device could pretend to be that one.
        row["Device ID"] = account.IsActiveOnDeviceOf(call) ? account.Device : "";
        row["Lessons"] = TutorialProgress.GetFinishedBits(call.Db, account.Serial);
        return new Reply(row);
    }

    /// <summary>Makes the calling device the active one, and ends the sessions of the other device.</summary>
    [Answers(KQ_API.kq_chg_device, RunsWhenRepeated = true)]
    public static Reply TakeOver(WebCall call)
    {
        var account = Account.GetForRead(call);
        if (!account.IsActiveOnDeviceOf(call))
        {
            account.MoveToDeviceOf(call);
            RoomPass.RevokeOldDevice(call, account.Serial);
        }

        return new Reply();
    }

    /// <summary>
    /// Returns all data of the account. Each table comes after a row that names it. The heroes must come before
    /// everything that belongs to them, and the client expects exactly these tables.
    /// </summary>
    [Answers(KQ_API.kq_load_data)]
    public static Reply LoadData(WebCall call)
    {
        var account = Account.GetForRead(call);

        // If the player has changed devices, the former one may still save for a few seconds. That ends now. Otherwise,
        // the data of this reply could be outdated at once.
        account.EndHandOver(call);
        var heroes = Hero.GetAll(call.Service, account.Serial);
        (KQ_TableType Type, IEnumerable<ReplyRow> Rows)[] tables =
        [
            (KQ_TableType.Resource, call.LedgerOf(account.Serial).AllResources),
            (KQ_TableType.Character, heroes.Select(hero => hero.ToRow())),
            (KQ_TableType.Inventory, heroes.SelectMany(Items.RowsOf)),
            (KQ_TableType.Stage, heroes.SelectMany(StageRecords.RowsOf)),
            (KQ_TableType.Skill, heroes.SelectMany(Skills.RowsOf)),
            (KQ_TableType.Mission, Missions.RowsOf(call.Db, account.Serial)),
            (KQ_TableType.Ancient, heroes.SelectMany(AncientForce.RowsOf)),
            (KQ_TableType.Mercenary, heroes.Select(hero => MercenaryRecord.Load(hero).ToRow())),
        ];
        var reply = Reply.CreateWithoutResult();
        foreach (var (type, rows) in tables)
            reply.AddTable(new ReplyRow { ["Table Type"] = type }).AddTable(rows);
        return reply;
    }

    [Answers(KQ_API.kq_fcm)]
    public static Reply RegisterPushToken(WebCall call)
    {
        call.Db.Execute(
            $"""
            UPDATE account_device SET push_token = {call.Text("strToken")}, push_language = {call.Int("iLangCode")}
            WHERE account = {Account.GetForRead(call).Serial} AND device = {call.Device}
            """
        );
        return new Reply();
    }

    // From 2 to 12 letters and digits of any language.
    [GeneratedRegex(@"\A[\p{L}\p{Nd}]{2,12}\z")]
    private static partial Regex ValidNickname();

    private static bool IsClosed(WebCall call, int world) => call.Service.FaultInjection.ClosedWorld == world;

    /// <summary>Stores the time of the login, and which device has logged in to the account.</summary>
    private static void StoreLoginOfDevice(WebCall call, long serial)
    {
        call.Db.Execute($"UPDATE account SET last_login = {call.Now} WHERE serial = {serial}");
        call.Db.Execute($"INSERT OR IGNORE INTO account_device (account, device) VALUES ({serial}, {call.Device})");
        call.Db.Execute(
            $"INSERT OR REPLACE INTO device_login (device, world, account) VALUES ({call.Device}, {call.World}, {serial})"
        );
    }

    /// <summary>
    /// Creates the row of a world for the server list. Its "Rate" tells a new player's client which world to select.
    /// That is the first world if it is open, so that the players of one machine meet.
    /// </summary>
    private static ReplyRow CreateServerRow(WebCall call, int world, bool hasAccount)
    {
        const int firstWorld = 1;
        bool isOpen = !IsClosed(call, world);

        // While the first world is closed, all are recommended. The client selects no closed one anyway.
        bool isRecommended = world == firstWorld || IsClosed(call, firstWorld);
        bool isNewest = world == LocalService.WorldCount;
        return new ReplyRow
        {
            ["ID"] = world,
            // The client reads the type, but does not use it.
            ["Type"] = 0,
            ["Name"] = $"text_key_server_name_{world}",
            ["URL"] = call.Service.AddressOf(world),
            ["New"] = isNewest,
            ["HasNick"] = hasAccount,
            ["Condition"] = isOpen ? "text_key_server_condition_open" : "text_key_server_condition_closed",
            ["ConditionColor"] = isOpen ? "6BE07A" : "FF6B62",
            ["StatusCode"] = isOpen ? 1 : 0,
            // With more than 0, the client would sometimes select a world that is not recommended.
            ["Magnification"] = 0,
            ["Rate"] = isRecommended ? 1 : 0,
        };
    }

    /// <summary>
    /// Creates the reply to a refused login. The column "Game DB" has the reason instead of the world.
    /// </summary>
    private static Reply RefuseLogin(int reason) => new(new ReplyRow { ["Game DB"] = reason });

    /// <summary>Returns the serial of the player's account in the world of the call.</summary>
    private static long FindOrCreateAccount(WebCall call, string id, KQ_AccountType type)
    {
        long? existingSerial = call.Db.QueryScalar<long?>(
            $"SELECT serial FROM account WHERE login_id = {id} AND login_type = {type} AND world = {call.World}"
        );
        return existingSerial ?? Account.Create(call.Service, call.World, id, type, call.Device).Serial;
    }

    /// <summary>
    /// Returns the id and type with which a player logs in, from two parameters of the call. A player who has not
    /// signed in uses the id of the device, and only that device may use it.
    /// </summary>
    private static (string Id, KQ_AccountType Type) ReadLogin(WebCall call, string idParameter, string typeParameter)
    {
        string id = call.Text(idParameter);
        var type = (KQ_AccountType)call.Byte(typeParameter);
        bool isComplete = id != "" && call.Device != "" && type < KQ_AccountType.count;
        bool isOtherDevice = type == KQ_AccountType.device && id != call.Device;
        if (!isComplete || isOtherDevice)
            throw Refusal.BadRequest("The login is not one that this device may use.");
        return (id, type);
    }
}
