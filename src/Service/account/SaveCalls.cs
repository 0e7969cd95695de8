namespace Orvane.Service;

/// <summary>
/// The save of a whole account. What a player owns changes only through calls that the service can check, so of all that is
/// uploaded it keeps the preferences and the recharges that were due. Nothing of that counts before the commit.
/// </summary>
internal static class SaveCalls
{
    public const string Tables = """
        CREATE TABLE pending_save (
            account INTEGER NOT NULL REFERENCES account,
            device TEXT NOT NULL,
            icon_mode INTEGER NOT NULL,
            slot INTEGER NOT NULL,
            file_version INTEGER NOT NULL,
            PRIMARY KEY (account, device));
        CREATE TABLE pending_amount (
            account INTEGER NOT NULL,
            device TEXT NOT NULL,
            type INTEGER NOT NULL,
            amount INTEGER NOT NULL,
            PRIMARY KEY (account, device, type),
            FOREIGN KEY (account, device) REFERENCES pending_save ON DELETE CASCADE)
        """;

    private const int HeldByOtherAtBegin = -2;
    private const int HeldByOtherAtCommit = -3;

    [Answers(KQ_API.kq_begin_save)]
    public static Reply Begin(WebCall call) => new(Account.Of(call).IsHeldBy(call) ? 0 : HeldByOtherAtBegin);

    /// <summary>This opens the save: a client that had to take the account over first does not begin again.</summary>
    [Answers(KQ_API.kq_save_acc)]
    public static Reply SaveAccount(WebCall call)
    {
        long serial = Account.Of(call).Serial;
        Discard(call, serial);
        call.Db.Execute(
            $"""
            INSERT INTO pending_save
            VALUES ({serial}, {call.Device}, {call.Byte("btIconMode")}, {call.Byte("btSlotID")}, {call.Long("lVerFILE")})
            """);
        return new Reply();
    }

    [Answers(KQ_API.kq_save_resource)]
    public static Reply SaveResources(WebCall call) => AnswerRows(call, (serial, row) => call.Db.Execute(
        $"""
        INSERT OR REPLACE INTO pending_amount
        SELECT account, device, {WebCall.Number(row, "v4")}, {WebCall.Number(row, "v5")}
        FROM pending_save WHERE account = {serial} AND device = {call.Device}
        """));

    [Answers(KQ_API.kq_save_char)]
    [Answers(KQ_API.kq_save_item)]
    [Answers(KQ_API.kq_save_stage)]
    [Answers(KQ_API.kq_save_skill)]
    public static Reply Acknowledge(WebCall call) => AnswerRows(call, null);

    [Answers(KQ_API.kq_commit_save)]
    public static Reply Commit(WebCall call)
    {
        var account = Account.Of(call);
        if (!account.IsHeldBy(call))
            return new Reply(HeldByOtherAtCommit);

        call.Db.Execute(
            $"""
            UPDATE account SET icon_mode = save.icon_mode, file_version = save.file_version,
                slot = coalesce((SELECT slot FROM character WHERE account = save.account AND slot = save.slot), account.slot)
            FROM pending_save AS save WHERE serial = {account.Serial} AND save.account = serial AND save.device = {call.Device}
            """);
        var amounts = call.Db.Query(
            $"SELECT type, amount FROM pending_amount WHERE account = {account.Serial} AND device = {call.Device}",
            row => ((KQ_ResourceType)row.GetInt64(0), row.GetInt64(1)));
        foreach (var (type, amount) in amounts)
            Resources.Recharge(call, account.Serial, type, amount);
        Discard(call, account.Serial);
        return new Reply();
    }

    private static Reply AnswerRows(WebCall call, Action<long, JsonNode>? keep)
    {
        var rows = call.Rows();
        foreach (var ofAccount in rows.GroupBy(row => WebCall.Number(row, "v3")))
        {
            long serial = Account.Of(call, ofAccount.Key).Serial;
            foreach (var row in ofAccount)
                keep?.Invoke(serial, row);
        }

        return Reply.List(rows.Select(_ => new Reply()));
    }

    private static void Discard(WebCall call, long serial) =>
        call.Db.Execute($"DELETE FROM pending_save WHERE account = {serial} AND device = {call.Device}");
}
