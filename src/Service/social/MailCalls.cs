using static Orvane.Game.KQ_MailType;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Game.MailErrorCode;

namespace Orvane.Service;

/// <summary>
/// Answers the mail calls, and sends the game's own gifts. Gold that a player sends to another is in exactly one mail
/// until it is collected, so none of it can be lost or doubled.
/// </summary>
internal static class MailCalls
{
    private const int LevelsPerGift = 10;
    private const int OdinPerGift = 50;
    private const string TestMailHeading = "text_key_mail_gift";

    private static readonly (KQ_ResourceType Type, int Count)[] WelcomeGifts =
    [
        (gold, 10_000),
        (odin, 100),
        (hp_potion, 10),
        (gold_boost, 3),
        (exp_boost, 3),
        (item_boost, 3),
        (adv_point, 30),
    ];

    [Answers(KQ_API.kq_load_mail)]
    public static Reply Load(WebCall call) =>
        new Reply().AddTable(
            Mailbox.GetMails(call.Service, Account.GetForRead(call).Serial).Select(mail => mail.ToRow())
        );

    /// <summary>
    /// Collects the mails of all rows. In each row, v3 is the account, v4 the hero, v5 the mail, and v6 the item chosen
    /// from a bundle. Gear that the hero can't take is mailed again, and the result says why.
    /// </summary>
    [Answers(KQ_API.kq_mail_getreward)]
    public static Reply Collect(WebCall call) =>
        call.AnswerEachRow(row =>
        {
            var hero = Hero.GetForUpdate(call, WebCall.ParseNumber(row, "v4"));
            Refusal.ThrowUnless(hero.Account == WebCall.ParseNumber(row, "v3"));
            var mail = Mailbox.Find(call.Service, hero.Account, WebCall.ParseNumber(row, "v5"))
                ?? throw new Refusal(MailNotFound);

            var ledger = call.LedgerOf(hero.Account);
            if (mail.Type == Exchange_FeeCollect)
                ledger.Charge(odin, KQ_Mail.FeeFor(mail.Count), NotEnoughOdin);
            ledger.CollectMail(mail, hero, FindObstacle());

            bool holdsShopGoods = mail.ShopId > 0 && mail.Gear.Count == 0;
            var gains = holdsShopGoods
                ? DeliverShopGoods(ledger, hero, mail, choice: WebCall.ParseNumber(row, "v6"))
                : [(mail.Resource, mail.Count)];
            bool isComplete = ledger.GrantedItems.Count >= mail.Gear.Count;
            return Reply
                .CreateWithResult(isComplete ? 0 : FindObstacle())
                .AddTable(
                    gains.Select(gain => new ReplyRow
                    {
                        ["GUID"] = mail.Guid,
                        ["Type"] = gain.Type,
                        ["Count"] = gain.Count,
                    })
                )
                .AddTable(ledger.GrantedItems)
                .AddTable(new ReplyRow { ["GUID"] = mail.Guid })
                .AddTable(ledger.ChangedResources);

            // Returns the result if the hero can't take everything in the mail.
            int FindObstacle() =>
                mail.Gear.Count == 0 ? NoRoom
                : hero.Record.IsFullInventory() ? BagFull
                : WrongClass;
        });

    /// <summary>
    /// Sends gold to another player, or returns gold that was received. The call also has texts for the mail. They are
    /// ignored, so that a modified client cannot choose what the receiver reads.
    /// </summary>
    [Answers(KQ_API.kq_send_gold)]
    public static Reply SendOrReturnGold(WebCall call)
    {
        var sender = Account.GetForUpdate(call, call.Long("lSendAccNo"));
        var type = (KQ_MailType)call.Byte("btMailType");
        return type is Exchange_Return_FeeCollect or Exchange_Return_FeePayment
            ? ReturnReceivedGold(call, sender)
            : SendGold(call, sender, type);
    }

    /// <summary>
    /// A developer's command that fills a player's mailbox for a test. The command is "mail NICKNAME", so the parameter
    /// for the account has to be called "nickname".
    /// </summary>
    [ServiceCommand("sends a player one mail of every kind")]
    public static string Mail(LocalService service, Account nickname)
    {
        var ledger = new Ledger(service, nickname.Serial, "order");
        SendTestResources(ledger);
        SendTestGoods(ledger);
        SendTestGold(ledger);
        return ServiceCommands.Done;
    }

    private static void SendTestResources(Ledger ledger)
    {
        (KQ_ResourceType, int)[] resources =
        [
            (gold, 12_345),
            (fire_halcon, 20),
            (ancient_bless, 5),
            (exp_boost, 2),
            (arena_key, 1),
        ];
        foreach (var (type, count) in resources)
            ledger.SendMail(new Mail(TestMailHeading, type, count));

        // This mail shows what happens when one expires.
        ledger.SendMail(new Mail(TestMailHeading, hp_potion, 5) { Expires = ledger.Service.Now.AddMinutes(2) });
    }

    /// <summary>Sends one mail for each kind of shop goods that mails can contain.</summary>
    private static void SendTestGoods(Ledger ledger)
    {
        // The row that is left out only gives mails with gear their name and picture.
        var shopGoods = Catalogue
            .Rows(ledger.Service)
            .Where(row =>
                row is { Tab: KQ_ShopTabType.archive_mail, PartOf: 0 } && row.Id != Service.Mail.ItemMailShopId
            );
        foreach (var row in shopGoods.DistinctBy(row => row.Goods))
            ledger.SendMail(new Mail(TestMailHeading, Count: 1) { ShopId = row.Id });
    }

    /// <summary>
    /// Sends gold as if from another player. These mails have no sender, so their gold can be collected but not
    /// returned.
    /// </summary>
    private static void SendTestGold(Ledger ledger)
    {
        foreach (var type in new[] { Exchange_FeeCollect, Exchange_FeePayment })
            ledger.SendMail(new Mail("text_key_ui_send_gold_basic_msg", gold, KQ_Mail.GoldStep) { Type = type });
    }

    /// <summary>
    /// Sends gold to another player by mail. Only multiples of a fixed amount can be sent, and only by players of a
    /// certain level.
    /// </summary>
    /// <param name="type">
    /// Who pays the fee in odin: the sender for Exchange_FeePayment, the receiver for Exchange_FeeCollect. All other
    /// types are refused.
    /// </param>
    private static Reply SendGold(WebCall call, Account sender, KQ_MailType type)
    {
        int amount = call.Int("iCount");
        CheckGoldRequest(call, type, amount);
        var receiver = Account.FindById(call.Db, call.Long("lReceiveAccNo"));
        Refusal.ThrowUnless(receiver != null && receiver.World == sender.World && receiver.Serial != sender.Serial);

        var hero = Hero.FindCurrent(call.Service, sender.Serial);
        Refusal.ThrowUnless(hero != null && hero.Level >= KQ_FormulaData.GetSendGoldMinimumLevel(), LevelTooLow);

        var ledger = call.LedgerOf(sender.Serial);
        long fee = type == Exchange_FeePayment ? KQ_Mail.FeeFor(amount) : 0;
        ledger.Charge(gold, amount, NotEnoughGold);
        ledger.Charge(odin, fee, NotEnoughOdin);

        var mail = new Mail("text_key_ui_send_gold_basic_msg", gold, amount) { Type = type, Sender = sender.Serial };
        call.LedgerOf(receiver.Serial).SendMailAndNotify(mail);
        return new Reply().AddTable(ledger.ChangedResources);
    }

    /// <summary>Refuses a request to send gold that the client never makes.</summary>
    private static void CheckGoldRequest(WebCall call, KQ_MailType type, int amount)
    {
        Refusal.ThrowUnless(type is Exchange_FeeCollect or Exchange_FeePayment);

        // A mail with a shop id would contain goods of the shop.
        const int noGoods = 0;
        Refusal.ThrowUnless(call.Int("iResourceID") == (int)gold && call.Int("iShopID") == noGoods);

        Refusal.ThrowUnless(amount > 0 && amount % KQ_Mail.GoldStep == 0);
        Refusal.ThrowUnless(amount / KQ_Mail.GoldStep <= KQ_Mail.MaxGoldSteps);
    }

    private static Reply ReturnReceivedGold(WebCall call, Account receiver)
    {
        var mail = Mailbox.Find(call.Service, receiver.Serial, call.Long("lMailNo")) ?? throw new Refusal();
        call.LedgerOf(receiver.Serial).DeleteMail(mail);
        bool isReturned = TryReturnToSender(call.Service, mail);
        Refusal.ThrowUnless(isReturned);
        return new Reply().AddTable();
    }

    /// <summary>
    /// Delivers the shop goods that a mail stands for, and returns the resources among them. Refuses the call if items
    /// do not fit into the hero's bag.
    /// </summary>
    /// <param name="choice">The chosen shop row if the goods are a bundle, otherwise ignored.</param>
    private static List<(KQ_ResourceType Type, long Count)> DeliverShopGoods(
        Ledger ledger,
        Hero hero,
        Mail mail,
        long choice
    )
    {
        var row = Catalogue.FindChosen(hero.Service, mail.ShopId, choice) ?? throw new Refusal(InvalidChoice);
        int whenFull = row.GrantedResource == null ? BagFull : NoRoom;
        var drawnPrizes = Catalogue.Deliver(ledger, hero, row, (int)mail.Count, whenFull);
        if (row.GrantedResource is { } resource)
            return [(resource, (row.Count + row.BonusCount) * mail.Count)];

        return
        [
            .. drawnPrizes
                .Where(drawn => drawn.Item == null)
                .Select(drawn => (drawn.Prize.Resource, (long)drawn.Count)),
        ];
    }

    /// <summary>
    /// Sends the gold of a mail back to its sender. The mail must have been removed from the mailbox before. Returns
    /// false if the mail holds no gold from another player, or if the sender's account no longer exists.
    /// </summary>
    private static bool TryReturnToSender(LocalService service, Mail mail)
    {
        bool isGoldFromPlayer = mail.Type is Exchange_FeeCollect or Exchange_FeePayment;
        if (!isGoldFromPlayer || Account.FindById(service.Db, mail.Sender) == null)
            return false;

        var returnMail = new Mail("text_key_ui_send_gold_return_msg", gold, mail.Count)
        {
            Type = mail.Type == Exchange_FeeCollect ? Exchange_Return_FeeCollect : Exchange_Return_FeePayment,
            Sender = mail.Receiver,
            Expires = DateTime.MaxValue,
        };
        new Ledger(service, mail.Sender, "gold returned").SendMailAndNotify(returnMail);
        return true;
    }

    [EventListener]
    private static void ReturnExpiredGold(MailExpired expired) => TryReturnToSender(expired.Service, expired.Mail);

    [EventListener]
    private static void ReturnGoldOfDeletedAccount(AccountDeleting deletion)
    {
        foreach (var mail in Mailbox.GetMails(deletion.Service, deletion.Account.Serial, includeExpired: true))
            TryReturnToSender(deletion.Service, mail);
    }

    [EventListener]
    private static void SendWelcomeGifts(AccountCreated created)
    {
        if (created.Account.IsResident)
            return;

        foreach (var (type, count) in WelcomeGifts)
            created.Ledger.SendMail(new Mail("text_key_mail_welcome", type, count));
    }

    /// <summary>Sends a player odin (the paid currency) by mail whenever a hero has gained some levels.</summary>
    [EventListener]
    private static void SendLevelGift(LevelGained gained)
    {
        bool isGiftLevel = gained.Level % LevelsPerGift == 0;
        if (!isGiftLevel || Residents.IsResident(gained.Hero.Service.Db, gained.Hero.Account))
            return;

        var gift = new Mail("text_key_mail_level_gift", odin, OdinPerGift)
        {
            Type = event_mail,

            // Clients put the level into the text of the mail.
            Title = $"{gained.Level}",
        };
        gained.Ledger.SendMail(gift);

        // The reply to the call that has brought the level also announces the mail.
        gained.Ledger.MailNotice |= KQ_MailPreviewMsgType.Event;
    }
}
