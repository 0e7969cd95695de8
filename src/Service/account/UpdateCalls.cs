namespace Orvane.Service;

/// <summary>
/// The web call with which every update of an account begins, and the updates that concern the account as a whole.
/// </summary>
internal static class UpdateCalls
{
    /// <summary>
    /// Checks whether the device may change the account. This also accepts deleted accounts, because a client repeats
    /// the whole update if the reply to the deletion was lost.
    /// </summary>
    [Answers(KQ_API.kq_begin_update)]
    public static Reply Begin(WebCall call)
    {
        var account = Account.Find(call, call.Long("lAccNo"));
        if (account == null)
            throw Refusal.BadRequest("The device has not logged in to the account.");
        Refusal.ThrowUnless(account.CanBeChangedBy(call), KQ_AccountCtrl.HeldByOtherDevice);
        return new Reply().AddTable(account.ToRow());
    }

    [Answers(KQ_API.kq_load_resource)]
    public static Reply LoadResources(WebCall call) =>
        Reply.CreateWithoutResult().AddTable(call.LedgerOf(Account.GetForRead(call).Serial).AllResources);

    /// <summary>Deletes an account with all heroes. The master of a guild has to leave the guild first.</summary>
    [Answers(KQ_API.kq_delete_account)]
    public static Reply Delete(WebCall call)
    {
        var account = Account.GetForUpdate(call);
        long serial = account.Serial;
        var guild = Guild.FindByMember(call.Service, serial);
        Refusal.ThrowUnless(guild == null || guild.Owner != serial, KQ_AccountCtrl.GuildMasterMustStay);
        Events.Raise(new AccountDeleting(call.Service, account));

        // Delete all rows of other tables that refer to the account. The account's own row and its devices stay, so
        // that the service still recognises a repetition of this call.
        call.Db.DeleteDependants("account", serial, except: "account_device");
        call.Db.Execute($"UPDATE account_device SET push_token = NULL WHERE account = {serial}");
        call.Db.Execute($"UPDATE account SET login_id = NULL, nickname = NULL WHERE serial = {serial}");
        RoomPass.Delete(call, serial);
        return new Reply();
    }
}
