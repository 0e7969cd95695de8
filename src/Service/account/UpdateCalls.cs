namespace Orvane.Service;

/// <summary>The start of every update, and the updates that concern the account as a whole.</summary>
internal static class UpdateCalls
{
    private const int HeldByOtherDevice = -2;
    private const int LeadsGuild = -1;

    /// <summary>A deleted account is still let through, for the repeat of a deletion whose answer got lost.</summary>
    [Answers(KQ_API.kq_begin_update)]
    public static Reply Begin(WebCall call)
    {
        if (Account.Find(call, call.Long("lAccNo")) is not { } account)
            return Reply.Failure();
        return account.IsHeldBy(call) ? new Reply().Table(account.ToRow()) : new Reply(HeldByOtherDevice);
    }

    [Answers(KQ_API.kq_load_resource)]
    public static Reply LoadResources(WebCall call) => Reply.Bare().Table(Resources.Of(call.Db, Account.Of(call).Serial));

    [Answers(KQ_API.kq_delete_account)]
    public static Reply Delete(WebCall call)
    {
        long serial = Account.HeldBy(call).Serial;
        if (Guilds.IsMaster(call.Db, serial))
            return new Reply(LeadsGuild);

        // What a character owns goes with it.
        call.Db.Execute($"DELETE FROM character WHERE account = {serial}");
        call.Db.Execute($"DELETE FROM resource WHERE account = {serial}");
        call.Db.Execute($"DELETE FROM mission WHERE account = {serial}");
        call.Db.Execute($"DELETE FROM guild_member WHERE account = {serial}");
        call.Db.Execute($"UPDATE account_device SET push_token = NULL WHERE account = {serial}");
        call.Db.Execute($"UPDATE account SET login_id = NULL, nickname = NULL WHERE serial = {serial}");
        RoomPass.Withdraw(call, serial);
        return new Reply();
    }
}
