namespace Orvane.Service;

/// <summary>
/// The save of a whole account. What a player owns changes only through calls that the service can check, so of all
/// that is uploaded it keeps the preferences. They do not count before the commit.
/// </summary>
internal static class SaveCalls
{
    [Migration("save")]
    internal const string Tables = """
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

    [Migration("save.without_amounts")]
    internal const string WithoutAmounts = "DROP TABLE pending_amount";

    private const int HeldByOtherAtBegin = -2;
    private const int HeldByOtherAtCommit = -3;

    [Answers(KQ_API.kq_begin_save)]
    public static Reply Begin(WebCall call) =>
        Account.GetForRead(call).IsHeldBy(call) ? new Reply() : throw new Refusal(HeldByOtherAtBegin);

    /// <summary>This opens the save: a client that had to take the account over first does not begin again.</summary>
    [Answers(KQ_API.kq_save_acc)]
    public static Reply SaveAccount(WebCall call)
    {
        var account = Account.GetForRead(call);
        call.Db.Execute(
            $"""
            INSERT OR REPLACE INTO pending_save (account, device, icon_mode, slot, file_version)
            VALUES ({account.Serial}, {call.Device}, {call.Byte("btIconMode")}, {call.Byte("btSlotID")}, {call.Long(
                "lVerFILE"
            )})
            """
        );
        return new Reply();
    }

    [Answers(KQ_API.kq_save_resource)]
    [Answers(KQ_API.kq_save_char)]
    [Answers(KQ_API.kq_save_item)]
    [Answers(KQ_API.kq_save_stage)]
    [Answers(KQ_API.kq_save_skill)]
    public static Reply Acknowledge(WebCall call)
    {
        foreach (long serial in call.Rows().Select(row => WebCall.Number(row, "v3")).Distinct())
            Account.GetForRead(call, serial);
        return Reply.List(call.Rows().Select(_ => new Reply()));
    }

    [Answers(KQ_API.kq_commit_save)]
    public static Reply Commit(WebCall call)
    {
        var account = Account.GetForRead(call);
        Refusal.ThrowUnless(account.IsHeldBy(call), HeldByOtherAtCommit);
        call.Db.Execute(
            $"""
            UPDATE account SET icon_mode = save.icon_mode, file_version = save.file_version,
                slot = coalesce((SELECT slot FROM character WHERE account = save.account AND slot = save.slot), account.slot)
            FROM pending_save AS save WHERE serial = {account.Serial} AND save.account = serial AND save.device = {call.Device}
            """
        );
        call.Db.Execute($"DELETE FROM pending_save WHERE account = {account.Serial} AND device = {call.Device}");
        return new Reply();
    }
}
