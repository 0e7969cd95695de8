namespace Orvane.Service;

/// <summary>What a player takes home from a stage that he leaves in the middle of play.</summary>
internal static class FieldCalls
{
    /// <summary>
    /// The client names the new balances, not the gains, so that saving twice pays once. Only a run pays at all, or a
    /// room that has counted by itself. The answer names the balances that hold.
    /// </summary>
    [Answers(KQ_API.kq_save_stageresource_result)]
    public static Reply Save(WebCall call)
    {
        var (hero, db) = (Hero.GetForUpdate(call), call.Db);
        var (ledger, run) = (call.LedgerOf(hero.Account), StageRun.Find(hero));
        if (run != null || !PayByRooms(call.Service, hero.Account))
        {
            var (experience, gold, heldGold) = (
                call.Long("lExp"),
                call.Long("lGold"),
                ledger.Amount(KQ_ResourceType.gold)
            );
            Refusal.ThrowUnless(experience >= hero.Experience && gold >= heldGold);
            run ??= StageCalls.OpenIntro(hero);
            run?.PayUpTo(ledger, run.PaidGold + (gold - heldGold), run.PaidExperience + (experience - hero.Experience));
        }

        StageRun.Settle(hero);
        return new Reply().AddTable(
            new ReplyRow
            {
                ["Levelup Mail"] = ledger.MailNotice,
                ["Gold"] = ledger.Amount(KQ_ResourceType.gold),
                ["EXP"] = db.QueryScalar<long>($"SELECT exp FROM character WHERE serial = {hero.Serial}"),
            }
        );
    }

    /// <summary>The totals are those of the whole run, so a repeated or a late request pays nothing.</summary>
    [Receives]
    public static void SaveEarnings(RoomMember sender, CS_SAVESTAGERESOURCE_REQ request)
    {
        if (sender.Room.Rules.PayOut(sender.Account) is var (gold, experience))
        {
            sender.Connection.Send(
                new CS_SAVESTAGERESOURCE_ACK
                {
                    nIndex = request.nIndex,
                    lGold = gold,
                    lExp = experience,
                }
            );
            return;
        }

        var run = RunOf(sender);
        if (run is { IsSettled: false })
        {
            var ledger = new Ledger(sender.Service, sender.Account, nameof(CS_SAVESTAGERESOURCE_REQ));
            run.PayUpTo(ledger, request.lGold, request.lExp);
            run.LowerPotionsTo(ledger, request.lPotion);

            // The answer has no place for the notice.
            if (ledger.MailNotice != KQ_MailPreviewMsgType.None)
                PersonalNotices.NotifyOfMail(sender.Service, sender.Account);
        }

        sender.Connection.Send(
            new CS_SAVESTAGERESOURCE_ACK
            {
                nResult = run == null ? 1 : 0,
                nIndex = request.nIndex,
                lGold = run?.PaidGold ?? 0,
                lExp = run?.PaidExperience ?? 0,
            }
        );
    }

    /// <summary>
    /// An item that is left out, or that went by mail, gets no serial; only a player without a run is refused.
    /// </summary>
    [Receives]
    public static void SaveItem(RoomMember sender, CS_SAVESTAGEITEM_REQ request)
    {
        var run = RunOf(sender);
        var drop = new Drop(
            request.iItemID,
            (KQ_ItemGradeType)request.btGrade,
            [
                (request.iOption1, request.fOptionRate1),
                (request.iOption2, request.fOptionRate2),
                (request.iOption3, request.fOptionRate3),
            ]
        );
        var ledger = new Ledger(sender.Service, sender.Account, nameof(CS_SAVESTAGEITEM_REQ));
        long serial = run == null ? 0 : new RunDrops(run).GrantOnce(ledger, request.nIndex, drop);
        sender.Connection.Send(
            new CS_SAVESTAGEITEM_ACK
            {
                nResult = run == null ? 1 : 0,
                nIndex = request.nIndex,
                lGUID = serial,
            }
        );
    }

    private static bool PayByRooms(LocalService service, long account) =>
        service
            .RoomServer.Rooms.Where(room => room.Fight.Heroes.ContainsKey(account))
            .ToList()
            .FindAll(room => room.Rules.PayOut(account) != null)
            .Count > 0;

    private static StageRun? RunOf(RoomMember sender) =>
        StageRun.Find(sender.Service, sender.Account) is { Sweeps: 0 } run && run.Stage.a_iID == sender.Room.Key.Map
            ? run
            : null;
}
