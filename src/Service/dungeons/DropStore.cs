namespace Orvane.Service;

/// <summary>What bosses have dropped for a player waits here, by kind of stage, until he collects it or its opening ends.</summary>
public static class DropStore
{
    [SchemaStep("drop_store")]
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

    private const string Heading = "text_key_mail_boss_drops";
    private const byte NothingThere = 1;
    private const byte PaymentDue = 2;

    /// <summary>Gives how much of it has been kept: no more than the account could still take.</summary>
    public static int Put(LocalService service, long account, KQ_StageData stage, KQ_ResourceType resource, int count)
    {
        long waiting = Of(service, account, stage.a_eType).Where(drop => drop.Resource == resource).Sum(drop => drop.Count);
        int kept = (int)Math.Clamp(new Ledger(service, account, "").RoomFor(resource) - waiting, 0, count);
        if (kept > 0)
        {
            service.Db.Execute($"""
                INSERT INTO drop_store (account, stage_type, resource, count, stage_id)
                VALUES ({account}, {stage.a_eType}, {resource}, {kept}, {stage.a_iID})
                ON CONFLICT DO UPDATE SET count = count + excluded.count
                """);
        }

        return kept;
    }

    /// <summary>An opening is over: what is left goes by mail, and the next collection is free again.</summary>
    public static void Close(LocalService service, KQ_StageType type)
    {
        foreach (long account in service.Db.Column<long>($"SELECT DISTINCT account FROM drop_store WHERE stage_type = {type}"))
        {
            var (ledger, drops) = (new Ledger(service, account, "boss drops"), Of(service, account, type));
            drops.ForEach(drop => ledger.Send(new Mail(Heading, drop.Resource, drop.Count)));
            service.Rooms.Members.FirstOrDefault(member => member.Account == account)?.Connection.Send(Taken(drops, byMail: true));
        }

        service.Db.Execute($"DELETE FROM drop_store WHERE stage_type = {type}");
        service.Db.Execute($"DELETE FROM drop_collection WHERE stage_type = {type}");
    }

    /// <summary>No opening runs across a full hour, so what still waits then is of one that ended while the service was off.</summary>
    [On]
    internal static void MakeUp(HourTurned turn) => turn.Service.Db.Column<KQ_StageType>(
        $"SELECT stage_type FROM drop_store UNION SELECT stage_type FROM drop_collection").ForEach(type => Close(turn.Service, type));

    [Receives]
    internal static void List(Member sender, CS_CONQUESTREWARD_REQ request)
    {
        var type = (KQ_StageType)request.btStageType;
        var (drops, priced) = (Of(sender.Service, sender.Account, type), PricedBy(sender, type));
        sender.Connection.Send(new CS_CONQUESTREWARD_ACK
        {
            btStatus = (byte)(priced == null ? 0 : 1),
            iStage = priced?.a_iID ?? drops.FirstOrDefault()?.Stage ?? 0,
            lstType = drops.ConvertAll(drop => (int)drop.Resource),
            lstCount = drops.ConvertAll(drop => drop.Count),
        });
    }

    [Receives]
    internal static void Collect(Member sender, CS_TAKEITEM_REQ request)
    {
        var (type, db) = ((KQ_StageType)request.btStageType, sender.Service.Db);
        var (drops, ledger) = (Of(sender.Service, sender.Account, type), new Ledger(sender.Service, sender.Account, "boss drops"));
        if (drops.Count == 0
            || (PricedBy(sender, type) is { } priced && !(request.bOdin && ledger.TryCharge(KQ_ResourceType.odin, priced.a_iAcceptCost))))
        {
            sender.Connection.Send(new CS_TAKEITEM_ACK { btResult = drops.Count == 0 ? NothingThere : PaymentDue });
            return;
        }

        drops.ForEach(drop => ledger.PayInFull(drop.Resource, drop.Count, Heading));
        db.Execute($"DELETE FROM drop_store WHERE account = {sender.Account} AND stage_type = {type}");
        db.Execute(
            $"INSERT OR REPLACE INTO drop_collection (account, stage_type, stage_id) VALUES ({sender.Account}, {type}, {drops[0].Stage})");
        sender.Connection.Send(Taken(drops, byMail: false));
    }

    /// <summary>The stage whose price the next collection costs; none while it is free.</summary>
    private static KQ_StageData? PricedBy(Member member, KQ_StageType type) => StageRun.RowOf(
        member.Service.Db.Scalar<int>($"SELECT stage_id FROM drop_collection WHERE account = {member.Account} AND stage_type = {type}"));

    private static List<Waiting> Of(LocalService service, long account, KQ_StageType type) => service.Db.Query(
        $"SELECT * FROM drop_store WHERE account = {account} AND stage_type = {type} ORDER BY resource DESC",
        row => new Waiting(row.Get<KQ_ResourceType>("resource"), row.Int("count"), row.Int("stage_id")));

    private static CS_TAKEITEM_ACK Taken(List<Waiting> drops, bool byMail) => new()
    {
        bUseMail = byMail, lstType = drops.ConvertAll(drop => (int)drop.Resource), lstCount = drops.ConvertAll(drop => drop.Count),
    };

    private sealed record Waiting(KQ_ResourceType Resource, int Count, int Stage);
}
