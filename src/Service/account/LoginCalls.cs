using System.Text.RegularExpressions;

namespace Orvane.Service;

/// <summary>From the list of servers to the loaded account.</summary>
internal static partial class LoginCalls
{
    private const int ShardInMaintenance = 0;
    private const int ShardOfBarredAccounts = 255;
    private const int NoNicknameYet = 1;
    private const int NotLoggedIn = -1;
    private const int NicknameTaken = -3;
    private const int NicknameRefused = -4;

    [Answers(KQ_API.kq_server_list)]
    public static Reply ServerList(WebCall call)
    {
        var homes = call.Db.Query(
            $"""
            SELECT world FROM account
            WHERE login_id = {call.Text("strAccID")} AND login_type = {call.Byte("btAccType")} AND nickname IS NOT NULL
            """,
            row => row.Int("world")
        );
        return new Reply().AddTable(
            Enumerable.Range(1, LocalService.WorldCount).Select(world => Server(call, world, homes.Contains(world)))
        );
    }

    /// <summary>
    /// An account that was played under the device's id follows the player, unless the player has one on that server.
    /// </summary>
    [Answers(KQ_API.kq_change_accid)]
    public static Reply ChangeLogin(WebCall call)
    {
        var (newId, newType) = Login(call, "strNewID", "btNewType");
        if (Login(call, "strOldID", "btOldType") is not (var oldId, KQ_AccountType.device))
            throw new Refusal();

        call.Db.Execute(
            $"""
            UPDATE OR IGNORE account SET login_id = {newId}, login_type = {newType}
            WHERE login_id = {oldId} AND login_type = {KQ_AccountType.device}
            """
        );
        return new Reply(new ReplyRow { ["Account Type"] = newType, ["Account ID"] = newId });
    }

    [Answers(KQ_API.kq_login, IsIdempotent = true)]
    public static Reply LogIn(WebCall call)
    {
        var (id, type) = Login(call, "strAccID", "btAccType");
        if (call.Service.FaultInjection.Status != ServiceStatus.Open || IsClosed(call, call.World))
            return new Reply(new ReplyRow { ["Game DB"] = ShardInMaintenance });

        long? known = call.Db.QueryScalar<long?>(
            $"SELECT serial FROM account WHERE login_id = {id} AND login_type = {type} AND world = {call.World}"
        );
        long serial = known ?? Account.Create(call.Service, call.World, id, type, call.Device).Serial;
        var (barred, vip, created) = call.Db.Query(
            $"SELECT barred, vip, created FROM account WHERE serial = {serial}",
            row => (row.Flag("barred"), row.Flag("vip"), row.Date("created"))
        )[0];
        if (barred)
            return new Reply(new ReplyRow { ["Game DB"] = ShardOfBarredAccounts });

        call.Db.Execute($"UPDATE account SET last_login = {call.Now} WHERE serial = {serial}");
        call.Db.Execute($"INSERT OR IGNORE INTO account_device (account, device) VALUES ({serial}, {call.Device})");
        call.Db.Execute(
            $"INSERT OR REPLACE INTO device_login (device, world, account) VALUES ({call.Device}, {call.World}, {serial})"
        );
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
                ["VIP"] = vip,
            }
        );
    }

    [Answers(KQ_API.kq_load_nick)]
    public static Reply LoadNickname(WebCall call)
    {
        string? nickname = Account.GetForRead(call).Nickname;
        return Reply
            .CreateWithResult(nickname == null ? NoNicknameYet : 0, new ReplyRow { ["Nick Name"] = nickname })
            .AddTable(Guilds.Regions);
    }

    [Answers(KQ_API.kq_save_nick)]
    public static Reply SaveNickname(WebCall call)
    {
        string nickname = UnicodeNormalization.Compose(call.Text("strNickName"));
        if (Account.Find(call, call.Long("lAccNo")) is not { IsDeleted: false } account)
            throw new Refusal(NotLoggedIn);

        // A nickname is chosen once. Whoever finds another one there logs in again and learns it.
        if (account.Nickname != null)
            return account.Nickname == nickname ? new Reply() : throw new Refusal(NotLoggedIn);
        if (!Nickname().IsMatch(nickname) || Names.HasUnseen(nickname))
            throw new Refusal(NicknameRefused);
        if (call.Db.Execute($"UPDATE OR IGNORE account SET nickname = {nickname} WHERE serial = {account.Serial}") == 0)
            throw new Refusal(NicknameTaken);
        RoomPass.Issue(call, account.Serial, nickname);
        return new Reply();
    }

    [Answers(KQ_API.kq_load_acc)]
    public static Reply LoadAccount(WebCall call)
    {
        var account = Account.GetForRead(call);
        var row = account.ToRow();

        // The id of another device would let the caller pass for it.
        row["Device ID"] = account.IsHeldBy(call) ? account.Device : "";
        row["Lessons"] = TutorialProgress.GetFinishedBits(call.Db, account.Serial);
        return new Reply(row);
    }

    [Answers(KQ_API.kq_chg_device, IsIdempotent = true)]
    public static Reply TakeOver(WebCall call)
    {
        var account = Account.GetForRead(call);
        if (!account.IsHeldBy(call))
        {
            account.HandOver(call);
            RoomPass.Renew(call, account.Serial);
        }

        return new Reply();
    }

    /// <summary>The client counts the members of this reply and needs the characters before what they own.</summary>
    [Answers(KQ_API.kq_load_data)]
    public static Reply LoadData(WebCall call)
    {
        var account = Account.GetForRead(call);
        account.EndHandOver(call);
        var heroes = Hero.GetAll(call.Service, account.Serial);
        (KQ_TableType Type, IEnumerable<ReplyRow> Rows)[] tables =
        [
            (KQ_TableType.Resource, call.LedgerOf(account.Serial).AllResources),
            (KQ_TableType.Character, heroes.Select(hero => hero.ToRow())),
            (KQ_TableType.Inventory, heroes.SelectMany(Items.RowsOf)),
            (KQ_TableType.Stage, heroes.SelectMany(StageRecords.RowsOf)),
            (KQ_TableType.Skill, heroes.SelectMany(Skills.Of)),
            (KQ_TableType.Mission, Missions.RowsOf(call.Db, account.Serial)),
            (KQ_TableType.Ancient, heroes.SelectMany(AncientForce.RowsOf)),
            (KQ_TableType.Mercenary, heroes.Select(hero => MercenaryRecord.Load(hero).ToRow())),
        ];
        return tables.Aggregate(Reply.CreateWithoutResult(), (reply, table) =>
            reply.AddTable(new ReplyRow { ["Table Type"] = table.Type }).AddTable(table.Rows)
        );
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

    [GeneratedRegex(@"\A[\p{L}\p{Nd}]{2,12}\z")]
    private static partial Regex Nickname();

    private static bool IsClosed(WebCall call, int world) => call.Service.FaultInjection.ClosedWorld == world;

    // The first server takes the newcomers, so that the players of one machine meet unless they choose otherwise.
    private static ReplyRow Server(WebCall call, int world, bool isHome)
    {
        bool open = !IsClosed(call, world);
        return new ReplyRow
        {
            ["ID"] = world,
            ["Type"] = 0,
            ["Name"] = $"text_key_server_name_{world}",
            ["URL"] = call.Service.AddressOf(world),
            ["New"] = world == LocalService.WorldCount,
            ["HasNick"] = isHome,
            ["Condition"] = open ? "text_key_server_condition_open" : "text_key_server_condition_closed",
            ["ConditionColor"] = open ? "6BE07A" : "FF6B62",
            ["StatusCode"] = open ? 1 : 0,
            ["Magnification"] = 0,
            ["Rate"] = world == 1 || IsClosed(call, 1) ? 1 : 0,
        };
    }

    /// <summary>A login that a request names. A device's id is a login for that device alone.</summary>
    private static (string Id, KQ_AccountType Type) Login(WebCall call, string idParameter, string typeParameter)
    {
        var (id, type) = (call.Text(idParameter), (KQ_AccountType)call.Byte(typeParameter));
        bool valid =
            id != ""
            && call.Device != ""
            && type < KQ_AccountType.count
            && (type != KQ_AccountType.device || id == call.Device);
        return valid ? (id, type) : throw Refusal.BadRequest("The login is not one that this device may use.");
    }
}
