using static Orvane.Game.KQ_MailType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>Collecting mail, the game's own gifts, and gold between players. Gold on its way lies in exactly one mail.</summary>
internal static class MailCalls
{
    private const int Gone = -3, NoRoom = -4, NoSuchChoice = -5, ForAnotherHero = -6, LevelTooLow = -10, NoGold = -17, NoOdin = -18;
    private const int LevelsAGift = 10;
    private const int LevelGift = 50;

    private static readonly (KQ_ResourceType Type, int Count)[] Welcome =
        [(gold, 10_000), (odin, 100), (hp_potion, 10), (gold_boost, 3), (exp_boost, 3), (item_boost, 3), (adv_point, 30)];

    [Answers(KQ_API.kq_load_mail)]
    public static Reply Load(WebCall call) =>
        new Reply().Table(Mailbox.Of(call.Service, Account.Of(call).Serial).Select(mail => mail.ToRow()));

    [Answers(KQ_API.kq_mail_getreward)]
    public static Reply Collect(WebCall call) => call.EachRow(row =>
    {
        var hero = Hero.HeldBy(call, WebCall.Number(row, "v4"));
        Refusal.Unless(hero.Account == WebCall.Number(row, "v3"));
        var mail = Mailbox.Find(call.Service, hero.Account, WebCall.Number(row, "v5")) ?? throw new Refusal(Gone);

        // Gear can't be handed on, so with the wrong hero it would only be good for sale.
        Refusal.Unless(mail.Item == null || hero.Record.CheckClassCode(mail.Item.a_vItemData!.a_iClassCode), ForAnotherHero);
        var ledger = call.LedgerOf(hero.Account);
        if (mail.Type == Exchange_FeeCollect)
            ledger.Charge(odin, KQ_Mail.FeeFor(mail.Count), NoOdin);

        ledger.Collect(mail, hero, NoRoom);
        var gains =
            mail is { ShopId: > 0, Item: null } ? Deliver(ledger, hero, mail, WebCall.Number(row, "v6")) : [(mail.Resource, mail.Count)];
        return new Reply()
            .Table(gains.Select(gain => new Row { ["GUID"] = mail.Guid, ["Type"] = gain.Type, ["Count"] = gain.Count }))
            .Table(ledger.GrantedItems).Table(new Row { ["GUID"] = mail.Guid }).Table(ledger.ChangedResources);
    });

    /// <summary>Heading, title and message of the call are ignored: they would be one player's words in another's formats.</summary>
    [Answers(KQ_API.kq_send_gold)]
    public static Reply SendGold(WebCall call)
    {
        var sender = Account.HeldBy(call, call.Long("lSendAccNo"));
        var (ledger, type) = (call.LedgerOf(sender.Serial), (KQ_MailType)call.Byte("btMailType"));
        if (type is Exchange_Return_FeeCollect or Exchange_Return_FeePayment)
        {
            var mail = Mailbox.Find(call.Service, sender.Serial, call.Long("lMailNo")) ?? throw new Refusal();
            ledger.Discard(mail);
            Refusal.Unless(GiveBack(call.Service, mail));
            return new Reply().Table();
        }

        var (amount, receiver) = (call.Int("iCount"), Account.Any(call.Db, call.Long("lReceiveAccNo")));
        Refusal.Unless(type is Exchange_FeeCollect or Exchange_FeePayment && call.Int("iResourceID") == (int)gold
            && call.Int("iShopID") == 0);
        Refusal.Unless(amount > 0 && amount % KQ_Mail.GoldStep == 0 && amount / KQ_Mail.GoldStep <= KQ_Mail.MostGoldSteps);
        Refusal.Unless(receiver != null && receiver.World == sender.World && receiver.Serial != sender.Serial);
        Refusal.Unless(Hero.Current(call.Service, sender.Serial)?.Level >= KQ_FormulaData.GetSendGoldMinimumLevel(), LevelTooLow);
        ledger.Charge(gold, amount, NoGold);
        ledger.Charge(odin, type == Exchange_FeePayment ? KQ_Mail.FeeFor(amount) : 0, NoOdin);
        call.LedgerOf(receiver.Serial)
            .Surprise(new Mail("text_key_ui_send_gold_basic_msg", gold, amount) { Type = type, Sender = sender.Serial });
        return new Reply().Table(ledger.ChangedResources);
    }

    [Order("sends a player one mail of every kind")]
    public static string Mail(LocalService service, Account nickname)
    {
        const string Heading = "text_key_mail_gift";
        var ledger = new Ledger(service, nickname.Serial, "order");
        foreach (var (type, count) in new[] { (gold, 12_345), (fire_halcon, 20), (ancient_bless, 5), (exp_boost, 2), (arena_key, 1) })
            ledger.Send(new Mail(Heading, type, count));
        ledger.Send(new Mail(Heading, hp_potion, 5) { Expires = service.Now.AddMinutes(2) });

        var grants = Catalogue.Rows(service)
            .Where(row => row is { Tab: KQ_ShopTabType.archive_mail, PartOf: 0 } && row.Id != Service.Mail.PieceOfGear);
        foreach (var row in grants.DistinctBy(row => row.Goods))
            ledger.Send(new Mail(Heading, Count: 1) { ShopId = row.Id });

        // From nobody, so this gold can be accepted but not returned.
        foreach (var type in new[] { Exchange_FeeCollect, Exchange_FeePayment })
            ledger.Send(new Mail("text_key_ui_send_gold_basic_msg", gold, KQ_Mail.GoldStep) { Type = type });
        return Orders.Done;
    }

    private static List<(KQ_ResourceType Type, long Count)> Deliver(Ledger ledger, Hero hero, Mail mail, long choice)
    {
        var row = Catalogue.Chosen(hero.Service, mail.ShopId, choice) ?? throw new Refusal(NoSuchChoice);
        var drawn = Catalogue.Deliver(ledger, hero, row, (int)mail.Count, whenFull: NoRoom);
        return row.Pays is { } type
            ? [(type, (row.Count + row.BonusCount) * mail.Count)]
            : [.. drawn.Where(one => one.Item == null).Select(one => (one.Prize.Resource, (long)one.Count))];
    }

    /// <summary>For a mail that has left its box. False unless it was gold on offer whose sender is still there.</summary>
    private static bool GiveBack(LocalService service, Mail mail)
    {
        if (mail.Type is not (Exchange_FeeCollect or Exchange_FeePayment) || Account.Any(service.Db, mail.Sender) == null)
            return false;

        new Ledger(service, mail.Sender, "gold returned").Surprise(new Mail("text_key_ui_send_gold_return_msg", gold, mail.Count)
        {
            Type = mail.Type == Exchange_FeeCollect ? Exchange_Return_FeeCollect : Exchange_Return_FeePayment,
            Sender = mail.Receiver,
            Expires = DateTime.MaxValue,
        });
        return true;
    }

    [On]
    private static void ReturnExpired(MailExpired expired) => GiveBack(expired.Service, expired.Mail);

    [On]
    private static void ReturnUnclaimed(AccountDeleting leaving)
    {
        foreach (var mail in Mailbox.Of(leaving.Service, leaving.Account.Serial, expiredToo: true))
            GiveBack(leaving.Service, mail);
    }

    [On]
    private static void Greet(AccountCreated created)
    {
        foreach (var (type, count) in created.Account.IsResident ? [] : Welcome)
            created.Ledger.Send(new Mail("text_key_mail_welcome", type, count));
    }

    [On]
    private static void Congratulate(LevelGained gained)
    {
        if (gained.Level % LevelsAGift != 0 || Residents.Includes(gained.Hero.Service.Db, gained.Hero.Account))
            return;
        gained.Ledger.Send(new Mail("text_key_mail_level_gift", odin, LevelGift) { Type = event_mail, Title = $"{gained.Level}" });
        gained.Ledger.MailNotice |= KQ_MailPreviewMsgType.Event;
    }
}
