namespace Orvane.Service;

/// <summary>A mail. It holds an amount of a resource, a number of shop products, or gear.</summary>
/// <param name="Heading">A text key. In its text, {0} is replaced by the title.</param>
public sealed record Mail(string Heading, KQ_ResourceType Resource = KQ_ResourceType.item, long Count = 0)
{
    /// <summary>The shop row whose name and picture the mailbox shows for a mail with gear.</summary>
    public const int ItemMailShopId = 90001;

    /// <summary>The heading of mail with gear that did not fit into the bag.</summary>
    internal const string BagFullHeading = "text_key_mail_bag_full";

    public static readonly TimeSpan UsualLife = TimeSpan.FromDays(30);

    public KQ_MailType Type { get; init; } = KQ_MailType.present;

    public string Title { get; init; } = "";

    public string Message { get; init; } = "";

    public int ShopId { get; init; }

    public List<KQ_GearItem> Gear { get; init; } = [];

    /// <summary>
    /// The sender's account, or 0 for mail from the game. The mail stays if the sender's account is deleted.
    /// </summary>
    public long Sender { get; init; }

    /// <summary>The sender's nickname at the time of sending.</summary>
    public string SenderName { get; internal init; } = "";

    /// <summary>
    /// When the mail expires. Null means <see cref="UsualLife"/> after it was sent, and <see cref="DateTime.MaxValue"/>
    /// means never.
    /// </summary>
    public DateTime? Expires { get; init; }

    /// <summary>The serial of a mail that has been sent.</summary>
    public long Guid { get; internal init; }

    /// <summary>The account that has received the mail.</summary>
    public long Receiver { get; internal init; }

    /// <summary>Creates a mail that holds an item. The default heading explains that the bag was full.</summary>
    public static Mail WithItem(KQ_GearItem item, string heading = BagFullHeading) =>
        new(heading, Count: 1)
        {
            Type = KQ_MailType.archive,
            ShopId = ItemMailShopId,
            Gear = [item],
            Title = item.a_vItemData?.a_strNameKey ?? "",
        };

    /// <summary>Returns the row with which a reply describes this mail to its receiver.</summary>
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

/// <summary>Raised when an expired mail has been deleted. That happens every full hour.</summary>
public sealed record MailExpired(LocalService Service, Mail Mail);

/// <summary>Reads the mail of the accounts. The <see cref="Ledger"/> sends, collects and deletes mail.</summary>
public static class Mailbox
{
    // The column "item" has the reply rows of all gear in the mail, separated by commas.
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

    // When a mail is collected, the game can show this many items on cards.
    private const int MaxGearPerMail = 10;

    private static readonly TimeSpan LongAbsence = TimeSpan.FromDays(14);

    /// <summary>Returns the mail of an account, oldest first.</summary>
    public static List<Mail> GetMails(LocalService service, long account, bool includeExpired = false) =>
        service.Db.Query(
            $"SELECT * FROM mail WHERE account = {account} AND (expires >= {service.Now} OR {includeExpired}) ORDER BY guid",
            Read
        );

    /// <summary>Returns a mail of the account, or null if there is none with that serial or it has expired.</summary>
    public static Mail? Find(LocalService service, long account, long guid) =>
        service
            .Db.Query(
                $"SELECT * FROM mail WHERE guid = {guid} AND account = {account} AND expires >= {service.Now}",
                Read
            )
            .FirstOrDefault();

    /// <summary>Stores a new mail and returns its serial. Only the ledger calls this.</summary>
    internal static long Insert(LocalService service, long account, Mail mail) =>
        service.Db.Insert(
            $"""
            INSERT INTO mail (account, sender, sender_name, type, heading, title, message, expires, resource, shop_id, count, item)
            VALUES ({account}, {mail.Sender}, coalesce((SELECT nickname FROM account WHERE serial = {mail.Sender}), ''),
                {mail.Type}, {mail.Heading}, {mail.Title}, {mail.Message},
                {mail.Expires ?? service.Now + Mail.UsualLife}, {mail.Resource}, {mail.ShopId}, {mail.Count},
                {(mail.Gear.Count == 0 ? null : string.Join(',', mail.Gear.Select(ToJson)))})
            """
        );

    /// <summary>
    /// Adds an item to a mail with gear that did not fit into the bag before. Returns false if there is no such mail
    /// with room for another item. Only the ledger calls this.
    /// </summary>
    internal static bool TryAddGear(LocalService service, long account, KQ_GearItem item) =>
        service.Db.Execute(
            $"""
            UPDATE mail
            SET item = item || ',' || {ToJson(item)}, count = count + 1, title = '',
                expires = {service.Now + Mail.UsualLife}
            WHERE guid = (SELECT max(guid) FROM mail
                WHERE account = {account} AND heading = {Mail.BagFullHeading} AND expires >= {service.Now}
                    AND count < {MaxGearPerMail})
            """
        ) > 0;

    /// <summary>
    /// Deletes mail that has expired. If that happened while the player was away for weeks, they can still collect it.
    /// </summary>
    [EventListener]
    private static void DeleteExpired(HourlyReset reset)
    {
        var db = reset.Service.Db;
        if (reset.At - reset.Previous > LongAbsence)
            db.Execute($"UPDATE mail SET expires = {reset.At + Mail.UsualLife} WHERE expires < {reset.At}");

        foreach (var mail in db.Query($"SELECT * FROM mail WHERE expires < {reset.At}", Read))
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
            Gear = [.. JsonNode.Parse($"[{row.Get<string>("item")}]")!.Select(Items.FromRow).OfType<KQ_GearItem>()],
        };

    private static string ToJson(KQ_GearItem item) => Items.RowOf(item).Node.ToString();
}
