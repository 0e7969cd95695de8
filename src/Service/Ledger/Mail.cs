namespace Orvane.Service;

/// <summary>One mail. It holds so much of a resource, so many of a catalogue entry, or one very item.</summary>
/// <param name="Heading">A text key, whose text may take the title as {0}.</param>
public sealed record Mail(string Heading, KQ_ResourceType Resource = KQ_ResourceType.item, long Count = 0)
{
    /// <summary>The catalogue entry under which the letter box shows a mail that holds an item.</summary>
    public const int ItemMailShopId = 90001;

    public static readonly TimeSpan UsualLife = TimeSpan.FromDays(30);

    public KQ_MailType Type { get; init; } = KQ_MailType.present;

    public string Title { get; init; } = "";

    public string Message { get; init; } = "";

    public int ShopId { get; init; }

    public KQ_GearItem? Item { get; init; }

    /// <summary>0 for mail from the game. The mail outlives its sender's account.</summary>
    public long Sender { get; init; }

    /// <summary>As he was called when he sent it.</summary>
    public string SenderName { get; internal init; } = "";

    /// <summary>Null for the usual life from the sending; the latest date for a mail that never expires.</summary>
    public DateTime? Expires { get; init; }

    /// <summary>The serial of a mail that lies in a box.</summary>
    public long Guid { get; internal init; }

    /// <summary>Whose box it lies in.</summary>
    public long Receiver { get; internal init; }

    public static Mail WithItem(KQ_GearItem item, string heading = "text_key_mail_bag_full") =>
        new(heading, Count: 1)
        {
            Type = KQ_MailType.archive,
            ShopId = ItemMailShopId,
            Item = item,
            Title = item.a_vItemData?.a_strNameKey ?? "",
        };

    public ReplyRow ToRow() =>
        new()
        {
            ["GUID"] = Guid,
            ["Send AccountNo"] = Sender,
            ["Send Nickname"] = SenderName,
            ["Mail Type"] = Type,
            ["Mail Type Name"] = Heading,
            ["Title"] = Title,
            ["Message"] = Message,
            ["Expire Time"] = Expires,
            ["Resource ID"] = Resource,
            ["Shop ID"] = ShopId,
            ["Count"] = Count,
        };
}

/// <summary>A mail whose time is up has been taken out of its box, at the next full hour.</summary>
public sealed record MailExpired(LocalService Service, Mail Mail);

/// <summary>Reads the accounts' mail. Sending and collecting are the <see cref="Ledger"/>'s.</summary>
public static class Mailbox
{
    [Migration("mail")]
    internal const string Tables = """
        CREATE TABLE mail (
            guid INTEGER PRIMARY KEY AUTOINCREMENT,
            account INTEGER NOT NULL REFERENCES account,
            sender INTEGER NOT NULL,
            sender_name TEXT NOT NULL,
            type INTEGER NOT NULL,
            heading TEXT NOT NULL,
            title TEXT NOT NULL,
            message TEXT NOT NULL,
            expires TEXT NOT NULL,
            resource INTEGER NOT NULL,
            shop_id INTEGER NOT NULL,
            count INTEGER NOT NULL,
            item TEXT);
        CREATE INDEX mail_of_account ON mail (account);
        CREATE INDEX mail_by_expiry ON mail (expires)
        """;

    /// <summary>The mail that has not expired, oldest first.</summary>
    public static List<Mail> Of(LocalService service, long account, bool expiredToo = false) =>
        service.Db.Query(
            $"SELECT * FROM mail WHERE account = {account} AND (expires >= {service.Now} OR {expiredToo}) ORDER BY guid",
            Read
        );

    /// <summary>Null unless it lies in that account's box and has not expired.</summary>
    public static Mail? Find(LocalService service, long account, long guid) =>
        service
            .Db.Query(
                $"SELECT * FROM mail WHERE guid = {guid} AND account = {account} AND expires >= {service.Now}",
                Read
            )
            .FirstOrDefault();

    internal static long Insert(LocalService service, long account, Mail mail) =>
        service.Db.Insert(
            $"""
            INSERT INTO mail (account, sender, sender_name, type, heading, title, message, expires, resource, shop_id, count, item)
            VALUES ({account}, {mail.Sender}, coalesce((SELECT nickname FROM account WHERE serial = {mail.Sender}), ''),
                {mail.Type}, {mail.Heading}, {mail.Title}, {mail.Message},
                {mail.Expires ?? service.Clock.Posting + Mail.UsualLife}, {mail.Resource}, {mail.ShopId}, {mail.Count},
                {(mail.Item == null ? null : Items.RowOf(mail.Item).Node.ToString())})
            """
        );

    /// <summary>What a leap of the date would end keeps the life that it had left: it may be a wrong one.</summary>
    [EventListener]
    private static void Keep(DateJumped leap) =>
        leap.Service.Db.Execute(
            $"UPDATE mail SET expires = datetime(expires, {(long)leap.By.TotalSeconds} || ' seconds') WHERE expires < {leap.Service.Now}"
        );

    [EventListener]
    private static void Expire(HourlyReset reset)
    {
        foreach (var mail in reset.Service.Db.Query($"SELECT * FROM mail WHERE expires < {reset.At}", Read))
        {
            new Ledger(reset.Service, mail.Receiver, "expiry").DeleteMail(mail);
            Events.Raise(new MailExpired(reset.Service, mail));
        }
    }

    private static Mail Read(DatabaseRow row) =>
        new(row.Text("heading"), row.Get<KQ_ResourceType>("resource"), row.Long("count"))
        {
            Guid = row.Long("guid"),
            Receiver = row.Long("account"),
            Sender = row.Long("sender"),
            SenderName = row.Text("sender_name"),
            Type = row.Get<KQ_MailType>("type"),
            Title = row.Text("title"),
            Message = row.Text("message"),
            Expires = row.Date("expires"),
            ShopId = row.Int("shop_id"),
            Item = row.Get<string>("item") is { } item ? Items.FromRow(JsonNode.Parse(item)!) : null,
        };
}
