namespace Orvane.Service;

/// <summary>
/// The web calls with which a client uploads its whole account. Everything that a player owns only changes through
/// other calls, which the service can check. So from an upload, it only stores the preferences, such as the selected
/// hero. They become valid when the client commits the upload.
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

    [Answers(KQ_API.kq_begin_save)]
    public static Reply Begin(WebCall call)
    {
        bool isActiveDevice = Account.GetForRead(call).IsActiveOnDeviceOf(call);
        Refusal.ThrowUnless(isActiveDevice, KQ_AccountCtrl.HeldByOtherDevice);
        return new Reply();
    }

    /// <summary>
    /// Receives the player's preferences, such as the selected hero. Any device of the account may send them, but they
    /// have no effect until it commits them, which only the active device can do.
    /// </summary>
    [Answers(KQ_API.kq_save_acc)]
    public static Reply SaveAccount(WebCall call)
    {
        var account = Account.GetForRead(call);
        byte iconMode = call.Byte("btIconMode");
        byte slot = call.Byte("btSlotID");
        long fileVersion = call.Long("lVerFILE");

        // A device has one uncommitted upload at most, so this replaces an earlier one.
        call.Db.Execute(
            $"""
            INSERT OR REPLACE INTO pending_save (account, device, icon_mode, slot, file_version)
            VALUES ({account.Serial}, {call.Device}, {iconMode}, {slot}, {fileVersion})
            """
        );
        return new Reply();
    }

    [Answers(KQ_API.kq_save_resource)]
    [Answers(KQ_API.kq_save_char)]
    [Answers(KQ_API.kq_save_item)]
    [Answers(KQ_API.kq_save_stage)]
    [Answers(KQ_API.kq_save_skill)]
    public static Reply IgnoreRows(WebCall call)
    {
        // The column "v3" is the account of each row.
        foreach (long serial in call.Rows().Select(row => WebCall.ParseNumber(row, "v3")).Distinct())
            Account.GetForRead(call, serial);
        return Reply.CreateList(call.Rows().Select(_ => new Reply()));
    }

    /// <summary>Applies the preferences that the device has uploaded before, such as the selected hero.</summary>
    [Answers(KQ_API.kq_commit_save)]
    public static Reply Commit(WebCall call)
    {
        var account = Account.GetForRead(call);
        Refusal.ThrowUnless(account.IsActiveOnDeviceOf(call), KQ_AccountCtrl.HeldByOtherDeviceAtCommit);

        // If there is no hero in the uploaded slot, the hero selected so far stays selected.
        call.Db.Execute(
            $"""
            UPDATE account SET
                icon_mode = uploaded.icon_mode,
                file_version = uploaded.file_version,
                slot = iif(
                    uploaded.slot IN (SELECT slot FROM character WHERE account = {account.Serial}),
                    uploaded.slot,
                    account.slot
                )
            FROM pending_save AS uploaded
            WHERE serial = {account.Serial} AND uploaded.account = serial AND uploaded.device = {call.Device}
            """
        );
        call.Db.Execute($"DELETE FROM pending_save WHERE account = {account.Serial} AND device = {call.Device}");
        return new Reply();
    }
}
