namespace Orvane.Service;

/// <summary>
/// Stores what bosses have dropped for the players, separately for each type of stage, until the players collect it or
/// the stage closes.
/// </summary>
public static class DropStore
{
    [Migration("drop_store")]
    internal const string Tables = """
        CREATE TABLE drop_store (
            account INTEGER NOT NULL REFERENCES account,
            stage_type INTEGER NOT NULL,
            resource INTEGER NOT NULL,
            count INTEGER NOT NULL,
            stage_id INTEGER NOT NULL,
            PRIMARY KEY (account, stage_type, resource));
        CREATE TABLE drop_collection (
            account INTEGER NOT NULL REFERENCES account,
            stage_type INTEGER NOT NULL,
            stage_id INTEGER NOT NULL,
            PRIMARY KEY (account, stage_type))
        """;

    private const string MailHeading = "text_key_mail_boss_drops";
    private const string LedgerReason = "boss drops";

    // Results of CS_TAKEITEM_REQ.
    private const byte NothingToCollect = 1;
    private const byte NotPaid = 2;

    /// <summary>
    /// Stores what a boss has dropped for a player, until they collect it. Does not store more than the account can
    /// still take. Returns how much has been stored.
    /// </summary>
    public static int Add(LocalService service, long account, KQ_StageData stage, KQ_ResourceType resource, int count)
    {
        var storedDrops = Load(service, account, stage.a_eType).Where(drop => drop.Resource == resource);
        long alreadyStored = storedDrops.Sum(drop => drop.Count);
        long capacity = new Ledger(service, account, reason: "").RemainingCapacityOf(resource);
        int added = (int)Math.Clamp(capacity - alreadyStored, 0, count);
        if (added > 0)
        {
            service.Db.Execute(
                $"""
                INSERT INTO drop_store (account, stage_type, resource, count, stage_id)
                VALUES ({account}, {stage.a_eType}, {resource}, {added}, {stage.a_iID})
                ON CONFLICT DO UPDATE SET count = count + excluded.count
                """
            );
        }

        return added;
    }

    /// <summary>
    /// Ends the opening hours of a type of stage: sends by mail what players have not collected of the boss drops, and
    /// makes each player's next collection free again.
    /// </summary>
    public static void Close(LocalService service, KQ_StageType type)
    {
        var accounts = service.Db.QueryColumn<long>(
            $"SELECT DISTINCT account FROM drop_store WHERE stage_type = {type}"
        );
        foreach (long account in accounts)
        {
            var ledger = new Ledger(service, account, LedgerReason);
            var drops = Load(service, account, type);
            foreach (var drop in drops)
                ledger.SendMail(new Mail(MailHeading, drop.Resource, drop.Count));

            var session = service.RoomServer.Members.FirstOrDefault(member => member.Account == account);
            session?.Connection.Send(CreateNotice(drops, byMail: true));
        }

        service.Db.Execute($"DELETE FROM drop_store WHERE stage_type = {type}");
        service.Db.Execute($"DELETE FROM drop_collection WHERE stage_type = {type}");
    }

    /// <summary>
    /// Closes the stages whose opening hours ended while the service was off. No stage stays open across a full hour,
    /// so whatever is stored at that time is left from such hours.
    /// </summary>
    [EventListener]
    internal static void CloseMissed(HourlyReset reset)
    {
        var storedTypes = reset.Service.Db.QueryColumn<KQ_StageType>(
            $"SELECT stage_type FROM drop_store UNION SELECT stage_type FROM drop_collection"
        );
        foreach (var type in storedTypes)
            Close(reset.Service, type);
    }

    /// <summary>
    /// Sends the list of what bosses have dropped for the player, and whether collecting it costs odin (the paid
    /// currency).
    /// </summary>
    [Receives]
    internal static void SendList(RoomMember sender, CS_CONQUESTREWARD_REQ request)
    {
        var type = (KQ_StageType)request.btStageType;
        var drops = Load(sender.Service, sender.Account, type);
        var pricedStage = FindPricedStage(sender, type);
        bool costsOdin = pricedStage != null;

        // The client reads the price from the table row of this stage. If collecting is free, any stage will do.
        int stageId = pricedStage?.a_iID ?? drops.FirstOrDefault()?.StageId ?? 0;
        sender.Connection.Send(
            new CS_CONQUESTREWARD_ACK
            {
                btStatus = (byte)(costsOdin ? 1 : 0),
                iStage = stageId,
                lstType = drops.ConvertAll(drop => (int)drop.Resource),
                lstCount = drops.ConvertAll(drop => drop.Count),
            }
        );
    }

    /// <summary>
    /// Gives a player what bosses have dropped for them. The first time in the opening hours of a mode is free, and
    /// each further one costs odin (the paid currency).
    /// </summary>
    [Receives]
    internal static void Collect(RoomMember sender, CS_TAKEITEM_REQ request)
    {
        var db = sender.Service.Db;
        var type = (KQ_StageType)request.btStageType;
        var drops = Load(sender.Service, sender.Account, type);
        if (drops.Count == 0)
        {
            sender.Connection.Send(new CS_TAKEITEM_ACK { btResult = NothingToCollect });
            return;
        }

        var ledger = new Ledger(sender.Service, sender.Account, LedgerReason);
        var pricedStage = FindPricedStage(sender, type);
        if (pricedStage != null)
        {
            bool isPaid = request.bOdin && ledger.TryCharge(KQ_ResourceType.odin, pricedStage.a_iAcceptCost);
            if (!isPaid)
            {
                sender.Connection.Send(new CS_TAKEITEM_ACK { btResult = NotPaid });
                return;
            }
        }

        foreach (var drop in drops)
            ledger.GrantInFull(drop.Resource, drop.Count, MailHeading);
        db.Execute($"DELETE FROM drop_store WHERE account = {sender.Account} AND stage_type = {type}");

        // From now on, collecting costs what the table says for this stage, until the mode closes.
        db.Execute(
            $"""
            INSERT OR REPLACE INTO drop_collection (account, stage_type, stage_id)
            VALUES ({sender.Account}, {type}, {drops[0].StageId})
            """
        );
        sender.Connection.Send(CreateNotice(drops, byMail: false));
    }

    /// <summary>
    /// Returns the stage whose collection price the player must pay next. Null while collecting is free, which is once
    /// in each opening.
    /// </summary>
    private static KQ_StageData? FindPricedStage(RoomMember member, KQ_StageType type)
    {
        int stageId = member.Service.Db.QueryScalar<int>(
            $"SELECT stage_id FROM drop_collection WHERE account = {member.Account} AND stage_type = {type}"
        );
        return StageRun.FindStageData(stageId);
    }

    private static List<StoredDrop> Load(LocalService service, long account, KQ_StageType type) =>
        service.Db.Query(
            $"SELECT * FROM drop_store WHERE account = {account} AND stage_type = {type} ORDER BY resource DESC",
            row => new StoredDrop(row.Get<KQ_ResourceType>("resource"), row.Int("count"), row.Int("stage_id"))
        );

    private static CS_TAKEITEM_ACK CreateNotice(List<StoredDrop> drops, bool byMail) =>
        new()
        {
            bUseMail = byMail,
            lstType = drops.ConvertAll(drop => (int)drop.Resource),
            lstCount = drops.ConvertAll(drop => drop.Count),
        };

    private sealed record StoredDrop(KQ_ResourceType Resource, int Count, int StageId);
}
