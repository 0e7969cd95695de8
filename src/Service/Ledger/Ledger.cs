namespace Orvane.Service;

/// <summary>Raised once for each level that a hero has reached.</summary>
public sealed record LevelGained(Hero Hero, int Level, Ledger Ledger);

/// <summary>What an entry of the ledger counts.</summary>
public enum EntryKind
{
    /// <summary>The subject is the resource's type.</summary>
    Resource,

    /// <summary>The subject is the item's serial, and the amount is 1 or -1.</summary>
    Item,

    /// <summary>The subject is the hero's serial.</summary>
    Experience,

    /// <summary>The subject is the mail's serial, and the amount is 1 or -1.</summary>
    Mail,
}

/// <summary>
/// Gives an account resources, items, experience and mail, or takes them away. Nothing else may do that. Each change is
/// stored at once, together with an entry that names the reason, so the sum of all entries is what the account owns.
/// Every web call uses a new ledger, which also collects the changes for the reply.
/// </summary>
public sealed class Ledger(LocalService service, long account, string reason)
{
    /// <summary>The largest amount that one call can charge, grant or add.</summary>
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

    private readonly List<KQ_ResourceType> changedTypes = [];
    private readonly List<(Hero Hero, KQ_ItemBase Item)> grantedItems = [];
    private readonly List<long> removedItems = [];

    public LocalService Service => service;

    public long Account => account;

    /// <summary>
    /// Kinds of mail that a new level has brought, for the "Levelup Mail" column of a reply. A listener to
    /// <see cref="LevelGained"/> that sends a mail adds its kind here.
    /// </summary>
    public KQ_MailPreviewMsgType MailNotice { get; set; }

    /// <summary>Rows for a reply with the current amounts of all resources.</summary>
    public List<ReplyRow> AllResources =>
        Db.Query($"SELECT * FROM resource WHERE account = {account} ORDER BY type", row =>
            Balance.Read(row).WithRecharge(service.Now).ToRow()
        );

    /// <summary>
    /// Rows for a reply with the current amounts of the resources that this ledger has charged or paid, even if the
    /// amount was 0.
    /// </summary>
    public List<ReplyRow> ChangedResources => changedTypes.ConvertAll(ResourceRowOf);

    /// <summary>Rows for a reply with the items that this ledger has put into a bag.</summary>
    public List<ReplyRow> GrantedItems => grantedItems.ConvertAll(granted => granted.Hero.ItemRowOf(granted.Item));

    /// <summary>Rows for a reply, "Delete GUID", with the items that this ledger has removed.</summary>
    public List<ReplyRow> RemovedItems => removedItems.ConvertAll(guid => new ReplyRow { ["Delete GUID"] = guid });

    private Database Db => service.Db;

    public long AmountOf(KQ_ResourceType type) => LoadBalance(type).WithRecharge(service.Now).Amount;

    /// <summary>Returns how much more of a resource the account can take.</summary>
    public long RemainingCapacityOf(KQ_ResourceType type) => Math.Max(0, LoadBalance(type).Limit - AmountOf(type));

    public ReplyRow ResourceRowOf(KQ_ResourceType type) => LoadBalance(type).WithRecharge(service.Now).ToRow();

    /// <summary>
    /// Charges a price. If the account has too little, the whole call is refused with the error code.
    /// </summary>
    public void Charge(KQ_ResourceType type, long amount, int errorCode = Refusal.UnspecifiedReason)
    {
        bool isCharged = TryCharge(type, amount);
        Refusal.ThrowUnless(isCharged, errorCode);
    }

    /// <summary>Charges a price, or returns false if the account has too little.</summary>
    public bool TryCharge(KQ_ResourceType type, long amount)
    {
        CheckAmount(amount);
        if (AmountOf(type) < amount)
            return false;

        ChangeAmount(type, -amount);
        return true;
    }

    /// <summary>Adds as much of the amount as the account can take, and returns how much that was.</summary>
    public long Grant(KQ_ResourceType type, long amount)
    {
        CheckAmount(amount);
        long granted = Math.Min(amount, RemainingCapacityOf(type));
        ChangeAmount(type, granted);
        return granted;
    }

    /// <summary>Adds as much of the amount as the account can take, and sends the rest by mail.</summary>
    /// <param name="heading">Text key of the mail's heading.</param>
    public void GrantInFull(KQ_ResourceType type, long amount, string heading)
    {
        long rest = amount - Grant(type, amount);
        if (rest > 0)
            SendMail(new Mail(heading, type, rest));
    }

    /// <summary>Adds just enough for the account to have the given amount.</summary>
    public void TopUp(KQ_ResourceType type, long amount) => Grant(type, Math.Max(0, amount - AmountOf(type)));

    /// <summary>
    /// Puts a new item into the hero's bag and gives the item its serial. If the bag is full, the item is sent by mail,
    /// and the result is false.
    /// </summary>
    public bool GrantItem(Hero hero, KQ_GearItem item)
    {
        CheckOwner(hero);
        if (hero.Record.IsFullInventory())
        {
            MailGear(item);
            return false;
        }

        // The first statement creates the row with its serial, and the second one fills in all other columns.
        item.a_lGUID = Db.Insert(
            $"INSERT INTO item (character, item_id, grade, level) VALUES ({hero.Serial}, {item.a_vItemData!.a_iID}, 0, 1)"
        );
        hero.Record.AddITEM(item, bNew: false);
        Db.Execute(Items.CreateSaveStatement(hero.Record, item));
        AddEntry(EntryKind.Item, item.a_lGUID, amount: 1);
        grantedItems.Add((hero, item));
        return true;
    }

    /// <summary>
    /// Deletes one of the hero's items. Refuses the call if the item is locked, equipped in any gear set, or already
    /// deleted.
    /// </summary>
    public void RemoveItem(Hero hero, KQ_GearItem item)
    {
        CheckOwner(hero);
        bool isEquipped = item.IsEquipped(hero.Record) != KQ_EquipType.none;
        Refusal.ThrowUnless(!item.a_bLock && !isEquipped);

        int deletedRows = Db.Execute($"DELETE FROM item WHERE guid = {item.a_lGUID} AND character = {hero.Serial}");
        Refusal.ThrowUnless(deletedRows == 1);
        hero.Record.RemoveITEM(item);
        AddEntry(EntryKind.Item, item.a_lGUID, amount: -1);
        removedItems.Add(item.a_lGUID);
    }

    /// <summary>
    /// Gives a hero experience. If that raises the hero's level, raises the event <see cref="LevelGained"/> for each
    /// new level.
    /// </summary>
    public void AddExperience(Hero hero, long amount)
    {
        CheckAmount(amount);
        if (amount == 0)
            return;

        // The same hero may have been loaded twice, so hero.Experience can be outdated.
        CheckOwner(hero);
        long storedExperience = Db.QueryScalar<long>($"SELECT exp FROM character WHERE serial = {hero.Serial}");
        int oldLevel = KQ_LevelData.LevelOf(storedExperience);
        hero.SetExperience(storedExperience + amount);
        AddEntry(EntryKind.Experience, hero.Serial, amount);

        // A listener may add experience too, and then raises the events for those further levels itself.
        int newLevel = hero.Level;
        for (int level = oldLevel + 1; level <= newLevel; level++)
            Events.Raise(new LevelGained(hero, level, this));
    }

    /// <summary>Puts a mail into this account's mailbox, and returns its serial.</summary>
    public long SendMail(Mail mail)
    {
        CheckAmount(mail.Count);
        long guid = Mailbox.Insert(service, account, mail);
        AddEntry(EntryKind.Mail, guid, amount: 1);
        return guid;
    }

    /// <summary>
    /// Sends a mail and highlights the mail button of the player's running game. Use it if no reply to the player
    /// mentions the mail.
    /// </summary>
    public void SendMailAndNotify(Mail mail)
    {
        SendMail(mail);
        PersonalNotices.NotifyOfMail(service, account);
    }

    /// <summary>
    /// Deletes a mail and gives the player its resource or gear. Gear that does not fit into the bag, or that is for
    /// another class, is mailed again. Refuses the call if the player would get nothing. If the mail holds a shop
    /// product instead, the caller must deliver the product.
    /// </summary>
    public void CollectMail(Mail mail, Hero hero, int errorCode = Refusal.UnspecifiedReason)
    {
        DeleteMail(mail);
        if (mail.Gear.Count > 0)
        {
            foreach (var item in mail.Gear)
            {
                // Heroes cannot pass gear to each other, so a hero of another class could only sell it.
                if (hero.Record.CheckClassCode(item.a_vItemData!.a_iClassCode))
                    GrantItem(hero, item);
                else
                    MailGear(item);
            }

            Refusal.ThrowUnless(grantedItems.Count > 0, errorCode);
        }
        else if (mail.Resource != KQ_ResourceType.item)
        {
            long paid = Grant(mail.Resource, mail.Count);
            Refusal.ThrowUnless(paid == mail.Count, errorCode);
        }
    }

    /// <summary>Deletes a mail together with everything that it holds.</summary>
    public void DeleteMail(Mail mail)
    {
        int deletedRows = Db.Execute($"DELETE FROM mail WHERE guid = {mail.Guid} AND account = {account}");
        Refusal.ThrowUnless(deletedRows == 1);
        AddEntry(EntryKind.Mail, mail.Guid, amount: -1);
    }

    private static void CheckAmount(long amount) => Refusal.ThrowUnless(amount is >= 0 and <= LargestAmount);

    /// <summary>Mails an item that the hero can't take now. Several such items share a mail.</summary>
    private void MailGear(KQ_GearItem item)
    {
        bool isAdded = Mailbox.TryAddGear(service, account, item);
        if (!isAdded)
            SendMail(Mail.WithItem(item));
        PersonalNotices.NotifyOfMail(service, account);
    }

    private void CheckOwner(Hero hero)
    {
        if (hero.Account != account)
            throw new ArgumentException($"Hero {hero.Serial} is not of account {account}.", nameof(hero));
    }

    private Balance LoadBalance(KQ_ResourceType type)
    {
        var balances = Db.Query($"SELECT * FROM resource WHERE account = {account} AND type = {type}", Balance.Read);
        return balances.Count == 1 ? balances[0] : new Balance(type, Amount: 0, RechargeStart: service.Now);
    }

    /// <summary>
    /// Adds to the stored amount of a resource, or subtracts from it. The caller has to check that the new amount is
    /// possible.
    /// </summary>
    private void ChangeAmount(KQ_ResourceType type, long change)
    {
        var stored = LoadBalance(type);
        Refusal.ThrowUnless(stored.IsResource);

        // The reply has a row for each type that the request touches, even if its amount stays the same.
        if (!changedTypes.Contains(type))
            changedTypes.Add(type);
        if (change == 0)
            return;

        // Some resources recharge with time. The database only has the amount of the last change, so add the rest
        // first.
        var recharged = stored.WithRecharge(service.Now);
        if (recharged.Amount != stored.Amount)
            AddEntry(EntryKind.Resource, (long)type, recharged.Amount - stored.Amount, "recharge");
        Db.Execute(
            $"""
            INSERT OR REPLACE INTO resource (account, type, amount, charged)
            VALUES ({account}, {type}, {recharged.Amount + change}, {recharged.RechargeStart})
            """
        );
        AddEntry(EntryKind.Resource, (long)type, change);
    }

    /// <param name="otherReason">Replaces the ledger's own reason.</param>
    private void AddEntry(EntryKind kind, long subject, long amount, string? otherReason = null) =>
        Db.Execute(
            $"""
            INSERT INTO ledger_entry (account, at, reason, kind, subject, amount)
            VALUES ({account}, {service.Now}, {otherReason ?? reason}, {kind}, {subject}, {amount})
            """
        );
}
