namespace Orvane.Service;

/// <summary>
/// Pays what players earn in fields and other stages before they end: by a web call when they leave, and by messages to
/// the room while they play.
/// </summary>
internal static class FieldCalls
{
    // Results of CS_SAVESTAGERESOURCE_ACK and CS_SAVESTAGEITEM_ACK.
    private const int Saved = 0;
    private const int NoRun = 1;

    /// <summary>
    /// Pays a player who leaves a stage, and returns what the hero has then. Some rooms count the earnings themselves.
    /// In all other stages, the client reports them.
    /// </summary>
    [Answers(KQ_API.kq_save_stageresource_result)]
    public static Reply LeaveStage(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var ledger = call.LedgerOf(hero.Account);

        // A run is the service's record of a visit to a stage. Rooms that count the earnings themselves need none.
        var run = StageRun.Find(hero);
        bool isPaidByRoom = run == null && TryPayInRooms(call.Service, hero.Account);
        if (!isPaidByRoom)
            PayReportedEarnings(call, ledger, hero, run);

        StageRun.NotePlayerLeft(hero);

        // The experience is read again, because rooms pay it without changing this object.
        var row = new ReplyRow
        {
            ["Levelup Mail"] = ledger.MailNotice,
            ["Gold"] = ledger.AmountOf(KQ_ResourceType.gold),
            ["EXP"] = call.Db.QueryScalar<long>($"SELECT exp FROM character WHERE serial = {hero.Serial}"),
        };
        return new Reply().AddTable(row);
    }

    /// <summary>
    /// Pays what the client reports when it leaves a stage. It reports the gold and experience that the hero should
    /// have now, not the difference, so a repeated call pays nothing more.
    /// </summary>
    private static void PayReportedEarnings(WebCall call, Ledger ledger, Hero hero, StageRun? run)
    {
        long ownedGold = ledger.AmountOf(KQ_ResourceType.gold);

        // After a payment that the client has missed, such as that of a live raid after a restart, it reports less than
        // the player owns. A refusal would only make it repeat the request. The reply corrects its numbers.
        long newGold = Math.Max(call.Long("lGold"), ownedGold) - ownedGold;
        long newExperience = Math.Max(call.Long("lExp"), hero.Experience) - hero.Experience;

        // The intro, the first fight of an account, begins without a call, so its run starts here. StartIntro returns
        // null if the account has cleared the intro. Then there is no fight to pay for.
        run ??= StageCalls.StartIntro(hero);
        if (run == null)
            return;

        // PayNewEarnings expects the totals of the whole run, so add what it has paid before.
        run.PayNewEarnings(
            ledger,
            totalGold: run.PaidGold + newGold,
            totalExperience: run.PaidExperience + newExperience
        );
    }

    /// <summary>
    /// Pays what a player has earned in a room since the last message, and removes the potions that they have used.
    /// Messages and replies have the totals of the whole run, so a repeated message pays nothing more.
    /// </summary>
    [Receives]
    public static void SaveEarnings(RoomMember sender, CS_SAVESTAGERESOURCE_REQ request)
    {
        // Some rooms count the earnings themselves, and ignore what the client has counted.
        var totalsOfRoom = sender.Room.Rules.PayOut(sender.Account);
        if (totalsOfRoom != null)
        {
            SendReply(Saved, totalsOfRoom.Value.Gold, totalsOfRoom.Value.Experience);
            return;
        }

        var run = FindRun(sender);
        if (run == null)
        {
            SendReply(NoRun, gold: 0, experience: 0);
            return;
        }

        if (!run.HasPlayerLeft)
            PayRun(run, sender, request);
        SendReply(Saved, run.PaidGold, run.PaidExperience);

        void SendReply(int result, long gold, long experience) =>
            sender.Connection.Send(
                new CS_SAVESTAGERESOURCE_ACK
                {
                    nResult = result,
                    nIndex = request.nIndex,
                    lGold = gold,
                    lExp = experience,
                }
            );
    }

    private static void PayRun(StageRun run, RoomMember player, CS_SAVESTAGERESOURCE_REQ request)
    {
        var ledger = new Ledger(player.Service, player.Account, nameof(CS_SAVESTAGERESOURCE_REQ));
        run.PayNewEarnings(ledger, totalGold: request.lGold, totalExperience: request.lExp);
        run.LowerPotionsTo(ledger, remainingPotions: request.lPotion);

        // Mail for a new level is announced separately, because the reply has no field for it.
        if (ledger.MailNotice != KQ_MailPreviewMsgType.None)
            PersonalNotices.NotifyOfMail(player.Service, player.Account);
    }

    /// <summary>
    /// Gives a player an item that has dropped in a room, and replies with its serial. The serial is 0 if the item was
    /// not possible or was sent by mail. Only players without a run get an error.
    /// </summary>
    [Receives]
    public static void SaveItem(RoomMember sender, CS_SAVESTAGEITEM_REQ request)
    {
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
        var run = FindRun(sender);
        long serial = run == null ? 0 : new RunDrops(run).GrantOnce(ledger, request.nIndex, drop);
        sender.Connection.Send(
            new CS_SAVESTAGEITEM_ACK
            {
                nResult = run == null ? NoRun : Saved,
                nIndex = request.nIndex,
                lGUID = serial,
            }
        );
    }

    /// <summary>
    /// Pays the player in all rooms that count earnings themselves. Returns false if the player is in no such room.
    /// </summary>
    private static bool TryPayInRooms(LocalService service, long account)
    {
        bool hasPaid = false;
        var roomsOfPlayer = service.RoomServer.Rooms.Where(room => room.Fight.Heroes.ContainsKey(account)).ToList();
        foreach (var room in roomsOfPlayer)
        {
            var totals = room.Rules.PayOut(account);
            bool countsItself = totals != null;
            if (!countsItself)
                continue;

            hasPaid = true;

            // The player is leaving. From now on, the room pays nothing more, because the client would not show it.
            room.FindMember(account)?.HasSubmittedEarnings = true;
        }

        return hasPaid;
    }

    /// <summary>Returns the run that the sender plays in this room, or null if there is none.</summary>
    private static StageRun? FindRun(RoomMember sender)
    {
        var run = StageRun.Find(sender.Service, sender.Account);
        return run is { Sweeps: 0 } && run.Stage.a_iID == sender.Room.Key.Map ? run : null;
    }
}
