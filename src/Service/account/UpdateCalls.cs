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
            throw Refusal.BadRequest("The device has not logged in to the account.");
        return account.CanBeChangedBy(call)
            ? new Reply().AddTable(account.ToRow())
            : throw new Refusal(HeldByOtherDevice);
    }

    [Answers(KQ_API.kq_load_resource)]
    public static Reply LoadResources(WebCall call) =>
        Reply.CreateWithoutResult().AddTable(call.LedgerOf(Account.GetForRead(call).Serial).AllResources);

    [Answers(KQ_API.kq_delete_account)]
    public static Reply Delete(WebCall call)
    {
        var account = Account.GetForUpdate(call);
        long serial = account.Serial;
        Refusal.ThrowUnless(Guild.FindByMember(call.Service, serial)?.Owner != serial, LeadsGuild);
        Events.Raise(new AccountDeleting(call.Service, account));

        // The account's own row and its devices stay, so that a repeat of this call is still recognised.
        call.Db.DeleteDependants("account", serial, except: "account_device");
        call.Db.Execute($"UPDATE account_device SET push_token = NULL WHERE account = {serial}");
        call.Db.Execute($"UPDATE account SET login_id = NULL, nickname = NULL WHERE serial = {serial}");
        RoomPass.Withdraw(call, serial);
        return new Reply();
    }
}
