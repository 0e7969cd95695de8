namespace Orvane.Service;

/// <summary>Once for each level that a hero has reached.</summary>
public sealed record LevelGained(Hero Hero, int Level, Ledger Ledger);

/// <summary>What an entry of the ledger counts.</summary>
public enum EntryKind
{
    /// <summary>The subject is the resource's type.</summary>
    Resource,

    /// <summary>The subject is the item's serial, the amount 1 or -1.</summary>
    Item,

    /// <summary>The subject is the hero's serial.</summary>
    Experience,

    /// <summary>The subject is the mail's serial, the amount 1 or -1.</summary>
    Mail,
}

/// <summary>
/// The one place where an account gains or loses something. Every change is written at once and leaves an entry with
/// its reason, so that the entries add up to what the account has. One ledger serves one call, and remembers what the
/// reply has to tell.
/// </summary>
public sealed class Ledger(LocalService service, long account, string reason)
{
    /// <summary>The largest amount of one change.</summary>
    public const long LargestAmount = 2_000_000_000;

    [Migration("ledger")]
    internal const string Tables = """
        CREATE TABLE ledger_entry (
            id INTEGER PRIMARY KEY,
            account INTEGER NOT NULL REFERENCES account,
            at TEXT NOT NULL,
            reason TEXT NOT NULL,
            kind INTEGER NOT NULL,
            subject INTEGER NOT NULL,
            amount INTEGER NOT NULL);
        INSERT INTO ledger_entry (account, at, reason, kind, subject, amount)
        SELECT account, datetime('now', 'localtime'), 'carried over', kind, subject, amount FROM (
            SELECT account, 0 AS kind, type AS subject, amount FROM resource
            UNION ALL SELECT account, 1, guid, 1 FROM item JOIN character ON serial = character
            UNION ALL SELECT account, 2, serial, exp FROM character)
        """;

    private readonly List<KQ_ResourceType> touched = [];
    private readonly List<(Hero Hero, KQ_ItemBase Item)> granted = [];
    private readonly List<long> removed = [];

    public LocalService Service => service;

    public long Account => account;

    /// <summary>For the "Levelup Mail" column: whoever sends such a mail adds its kind.</summary>
    public KQ_MailPreviewMsgType MailNotice { get; set; }

    /// <summary>The rows of all that the account has, as of now.</summary>
    public List<ReplyRow> AllResources =>
        Db.Query($"SELECT * FROM resource WHERE account = {account} ORDER BY type", row =>
            Balance.Read(row).At(service.Now).ToRow()
        );

    /// <summary>The rows of what has been charged or paid here, even by 0, with the new amounts.</summary>
    public List<ReplyRow> ChangedResources => touched.ConvertAll(RowOf);

    /// <summary>The rows of the items that went into a bag here.</summary>
    public List<ReplyRow> GrantedItems => granted.ConvertAll(one => one.Hero.RowOf(one.Item));

    /// <summary>The "Delete GUID" rows of the items removed here.</summary>
    public List<ReplyRow> RemovedItems => removed.ConvertAll(guid => new ReplyRow { ["Delete GUID"] = guid });

    private Database Db => service.Db;

    public long Amount(KQ_ResourceType type) => Stored(type).At(service.Now).Amount;

    /// <summary>How much more the account can hold.</summary>
    public long RoomFor(KQ_ResourceType type) => Math.Max(0, Stored(type).Limit - Amount(type));

    public ReplyRow RowOf(KQ_ResourceType type) => Stored(type).At(service.Now).ToRow();

    /// <summary>Takes a price, or refuses the call with the given result.</summary>
    public void Charge(KQ_ResourceType type, long amount, int whenShort = Refusal.UnspecifiedReason) =>
        Refusal.ThrowUnless(TryCharge(type, amount), whenShort);

    public bool TryCharge(KQ_ResourceType type, long amount)
    {
        if (Amount(type) < Sound(amount))
            return false;
        Change(type, -amount);
        return true;
    }

    /// <summary>Gives the amount that was paid: what goes beyond the resource's cap is left out.</summary>
    public long Pay(KQ_ResourceType type, long amount)
    {
        long paid = Math.Min(Sound(amount), RoomFor(type));
        Change(type, paid);
        return paid;
    }

    /// <summary>The same, but what goes beyond the cap follows by mail.</summary>
    public void PayInFull(KQ_ResourceType type, long amount, string heading)
    {
        if (amount - Pay(type, amount) is > 0 and var rest)
            Send(new Mail(heading, type, rest));
    }

    /// <summary>Pays what the account lacks of that amount.</summary>
    public void TopUp(KQ_ResourceType type, long amount) => Pay(type, Math.Max(0, amount - Amount(type)));

    /// <summary>
    /// Puts a new item into the hero's bag and gives it its serial. False when the bag is full and it went by mail.
    /// </summary>
    public bool Grant(Hero hero, KQ_GearItem item)
    {
        if (Own(hero).Record.IsFullInventory())
        {
            Send(Mail.WithItem(item));
            return false;
        }

        item.a_lGUID = Db.Insert(
            $"INSERT INTO item (character, item_id, grade, level) VALUES ({hero.Serial}, {item.a_vItemData!.a_iID}, 0, 1)"
        );
        hero.Record.AddITEM(item, false);
        Db.Execute(Items.Store(hero.Record, item));
        Enter(EntryKind.Item, item.a_lGUID, 1);
        granted.Add((hero, item));
        return true;
    }

    /// <summary>Refuses an item that is locked, worn in any set, or gone already.</summary>
    public void Remove(Hero hero, KQ_GearItem item, int otherwise = Refusal.UnspecifiedReason)
    {
        Refusal.ThrowUnless(!item.a_bLock && item.IsEquipped(Own(hero).Record) == KQ_EquipType.none, otherwise);
        Refusal.ThrowUnless(
            Db.Execute($"DELETE FROM item WHERE guid = {item.a_lGUID} AND character = {hero.Serial}") == 1,
            otherwise
        );
        hero.Record.RemoveITEM(item);
        Enter(EntryKind.Item, item.a_lGUID, -1);
        removed.Add(item.a_lGUID);
    }

    public void AddExperience(Hero hero, long amount)
    {
        if (Sound(amount) == 0)
            return;

        // Read afresh: the same hero may have been looked up twice.
        long held = Db.QueryScalar<long>($"SELECT exp FROM character WHERE serial = {Own(hero).Serial}");
        int before = KQ_LevelData.LevelOf(held);
        hero.SetExperience(held + amount);
        Enter(EntryKind.Experience, hero.Serial, amount);
        int reached = hero.Level;
        for (int level = before + 1; level <= reached; level++)
            Events.Raise(new LevelGained(hero, level, this));
    }

    /// <summary>Puts a mail into this account's box, and gives its serial.</summary>
    public long Send(Mail mail)
    {
        Sound(mail.Count);
        long guid = Mailbox.Insert(service, account, mail);
        Enter(EntryKind.Mail, guid, 1);
        return guid;
    }

    /// <summary>
    /// The same for a mail of which no reply tells the player: the mail button of his running game lights up.
    /// </summary>
    public void SendAndNotify(Mail mail)
    {
        Send(mail);
        PersonalNotices.NotifyOfMail(service, account);
    }

    /// <summary>
    /// Takes a mail out of the box and hands over its resource or its item; refuses when they do not fit. A catalogue
    /// entry is the caller's to deliver.
    /// </summary>
    public void CollectMail(Mail mail, Hero hero, int whenFull = Refusal.UnspecifiedReason)
    {
        DeleteMail(mail);
        if (mail.Item != null)
            Refusal.ThrowUnless(Grant(hero, mail.Item), whenFull);
        else if (mail.Resource != KQ_ResourceType.item)
            Refusal.ThrowUnless(Pay(mail.Resource, mail.Count) == mail.Count, whenFull);
    }

    /// <summary>Takes a mail out of the box with all that it holds.</summary>
    public void DeleteMail(Mail mail)
    {
        Refusal.ThrowUnless(Db.Execute($"DELETE FROM mail WHERE guid = {mail.Guid} AND account = {account}") == 1);
        Enter(EntryKind.Mail, mail.Guid, -1);
    }

    private static long Sound(long amount) => amount is >= 0 and <= LargestAmount ? amount : throw new Refusal();

    private Hero Own(Hero hero) =>
        hero.Account == account
            ? hero
            : throw new ArgumentException($"Hero {hero.Serial} is not of account {account}.", nameof(hero));

    private Balance Stored(KQ_ResourceType type) =>
        Db.Query($"SELECT * FROM resource WHERE account = {account} AND type = {type}", Balance.Read) is [var held]
            ? held
            : new Balance(type, 0, service.Now);

    // Reading never writes, so a recharge is entered with the next change.
    private void Change(KQ_ResourceType type, long by)
    {
        var stored = Stored(type);
        Refusal.ThrowUnless(stored.Limit > 0);
        if (!touched.Contains(type))
            touched.Add(type);
        if (by == 0)
            return;

        var due = stored.At(service.Now);
        if (due.Amount != stored.Amount)
            Enter(EntryKind.Resource, (long)type, due.Amount - stored.Amount, "recharge");
        Db.Execute(
            $"""
            INSERT OR REPLACE INTO resource (account, type, amount, charged)
            VALUES ({account}, {type}, {due.Amount + by}, {due.Charged})
            """
        );
        Enter(EntryKind.Resource, (long)type, by);
    }

    private void Enter(EntryKind kind, long subject, long amount, string? why = null) =>
        Db.Execute(
            $"""
            INSERT INTO ledger_entry (account, at, reason, kind, subject, amount)
            VALUES ({account}, {service.Now}, {why ?? reason}, {kind}, {subject}, {amount})
            """
        );
}
