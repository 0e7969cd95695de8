namespace Orvane.Service;

/// <summary>
/// A hero from the database. Load it again for each web call or message. To change a hero, change its
/// <see cref="Record"/> as the game would, and then call <see cref="Save"/>. Experience and the hero's items are an
/// exception: only the <see cref="Ledger"/> may add or remove them.
/// </summary>
public sealed class Hero
{
    private KQ_CharacterDB? record;

    /// <summary>The SQL statements that would store the record as it is in the database now.</summary>
    private List<string> storedStatements = [];

    private Hero(LocalService service, DatabaseRow row)
    {
        Service = service;
        Serial = row.Long("serial");
        Account = row.Long("account");
        Slot = row.Get<byte>("slot");
        ClassId = row.Int("class");
        Experience = row.Long("exp");
    }

    public LocalService Service { get; }

    public long Serial { get; }

    public long Account { get; }

    public byte Slot { get; }

    public int ClassId { get; }

    public long Experience { get; private set; }

    public int Level => KQ_LevelData.LevelOf(Experience);

    /// <summary>
    /// The hero as the game knows it, with gear, skills, stages, ancient force and calculated stats. The first use
    /// loads all of this from the database, and meanwhile the service answers nobody else. So avoid it for lists of
    /// heroes.
    /// </summary>
    public KQ_CharacterDB Record => record ?? LoadRecord();

    /// <summary>
    /// Returns the hero in the parameter "lCharNo". Refuses the call if the device has not logged in to the hero's
    /// account.
    /// </summary>
    public static Hero GetForRead(WebCall call) =>
        GetChecked(call, call.Long("lCharNo"), forUpdate: false, Refusal.UnspecifiedReason);

    /// <summary>
    /// Returns the hero in a parameter of the call, for changing it. Refuses the call if the device is not the active
    /// one of the account, or if another parameter has another account.
    /// </summary>
    public static Hero GetForUpdate(WebCall call, string parameter = "lCharNo") =>
        GetForUpdate(call, call.Long(parameter));

    public static Hero GetForUpdate(WebCall call, long serial) =>
        GetChecked(call, serial, forUpdate: true, Refusal.UnspecifiedReason);

    /// <summary>
    /// Returns the item in a parameter of the call, and the hero who owns it, for changing them. Refuses the call if
    /// they do not belong to the caller.
    /// </summary>
    public static (Hero Hero, KQ_GearItem Item) GetItemForUpdate(
        WebCall call,
        string parameter,
        int errorCode = Refusal.UnspecifiedReason
    )
    {
        long guid = call.Long(parameter);
        long owner = call.Db.QueryScalar<long>($"SELECT character FROM item WHERE guid = {guid}");
        var hero = GetChecked(call, owner, forUpdate: true, errorCode);
        return (hero, hero.GetItem(guid, errorCode));
    }

    /// <summary>Returns the selected hero of an account, or null if the account has no hero yet.</summary>
    public static Hero? FindCurrent(LocalService service, long account) =>
        service
            .Db.Query(
                $"""
                SELECT character.* FROM character JOIN account ON account.serial = character.account AND account.slot = character.slot
                WHERE account.serial = {account}
                """,
                row => new Hero(service, row)
            )
            .FirstOrDefault();

    /// <summary>
    /// Returns any player's hero, without checking the caller. Returns null if there is no such hero.
    /// </summary>
    public static Hero? FindById(LocalService service, long serial) =>
        service
            .Db.Query($"SELECT * FROM character WHERE serial = {serial}", row => new Hero(service, row))
            .FirstOrDefault();

    public static Hero? FindInSlot(LocalService service, long account, byte slot) =>
        GetAll(service, account).Find(hero => hero.Slot == slot);

    public static List<Hero> GetAll(LocalService service, long account) =>
        service.Db.Query($"SELECT * FROM character WHERE account = {account} ORDER BY slot", row => new Hero(
            service,
            row
        ));

    /// <summary>Returns one of this hero's items. Refuses the call if the hero does not have it.</summary>
    public KQ_GearItem GetItem(long guid, int errorCode = Refusal.UnspecifiedReason)
    {
        var item = Record.a_vITEMs.Find(item => item.a_lGUID == guid);
        return item as KQ_GearItem ?? throw new Refusal(errorCode);
    }

    /// <summary>Returns the row with which a reply describes the hero, with the values in the database.</summary>
    public ReplyRow ToRow() =>
        Service.Db.Query($"SELECT * FROM character WHERE serial = {Serial}", Characters.RowOf)[0];

    /// <summary>
    /// Returns the row with which a reply describes one of the hero's items, and in which gear sets it is equipped.
    /// </summary>
    public ReplyRow ItemRowOf(KQ_ItemBase item)
    {
        var row = Items.RowOf(item);
        row["Slot Index"] = Slot;
        foreach (var set in KQ_CharacterDB.GearSets)
            row[KQ_CharacterDB.m_strGearSetKEY + (int)set] = Record.IsEquipped(item as KQ_GearItem, set);
        return row;
    }

    /// <summary>
    /// Stores everything that has changed in the record, and calculates the stats again. A part of the record has
    /// changed if its SQL statement is different from the one when the hero was loaded.
    /// </summary>
    public void Save()
    {
        if (record == null)
            return;

        var statements = CreateSaveStatements(record);
        foreach (var statement in statements.ExceptBy(storedStatements, FormattableString.Invariant))
            Service.Db.Execute(statement);
        storedStatements = statements.ConvertAll(FormattableString.Invariant);
        record.UpdateSTATs();
    }

    /// <summary>
    /// Stores the experience. Normally only <see cref="Ledger.AddExperience"/> calls this, because experience needs an
    /// entry in the ledger.
    /// </summary>
    internal void SetExperience(long experience)
    {
        Service.Db.Execute($"UPDATE character SET exp = {experience} WHERE serial = {Serial}");
        Experience = experience;
        record?.a_lEXP = experience;
        record?.UpdateSTATs();
    }

    /// <summary>
    /// Returns a hero if the caller may read or change it. Otherwise logs a warning and refuses the call.
    /// </summary>
    private static Hero GetChecked(WebCall call, long serial, bool forUpdate, int errorCode)
    {
        var hero = FindById(call.Service, serial);
        if (hero == null || !MayUse(call, hero, forUpdate))
        {
            Log.Warning($"The request {call} is refused: it names what the device does not hold.");
            throw new Refusal(errorCode);
        }

        return hero;
    }

    private static bool MayUse(WebCall call, Hero hero, bool forUpdate)
    {
        var account = Orvane.Service.Account.Find(call, hero.Account);
        if (account == null)
            return false;
        if (forUpdate && !account.CanBeChangedBy(call))
            return false;

        // If the call has an account in its parameters, it has to be that of the hero.
        return call.AccountNo == null || call.AccountNo == hero.Account;
    }

    /// <summary>
    /// Loads everything that the hero has into a record of the game, and calculates its stats. Stats depend on all the
    /// rest, so they come last.
    /// </summary>
    private KQ_CharacterDB LoadRecord()
    {
        var classRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_ClassData>(KQ_ChartType.Class, ClassId);
        record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(classRow);
        record.FromJSON(ToRow().Node);
        Items.LoadInto(this, record);
        StageRecords.LoadInto(this, record);
        Skills.LoadInto(this, record);
        AncientForce.LoadInto(this, record);
        Costumes.LoadInto(this, record);
        record.UpdateSTATs();

        // Saving compares the record with this, and writes only what has changed.
        storedStatements = CreateSaveStatements(record).ConvertAll(FormattableString.Invariant);
        return record;
    }

    /// <summary>Returns the SQL statements that store the whole record, one for each part.</summary>
    private List<FormattableString> CreateSaveStatements(KQ_CharacterDB heroRecord) =>
        [
            $"""
                UPDATE character SET gear_set = {heroRecord.a_eGearSetID}, chapter = {heroRecord.a_iChapterID}, ancient_passive = {heroRecord.m_eAncientPassive}
                WHERE serial = {Serial}
                """,
            .. heroRecord.a_vITEMs.Select(item => Items.CreateSaveStatement(heroRecord, item)),
            .. heroRecord
                .a_dicSTAGEs.Values.Select(stage => StageRecords.CreateSaveStatement(heroRecord, stage))
                .OfType<FormattableString>(),
            .. heroRecord.a_dicSKILLs.Values.Select(skill => Skills.CreateSaveStatement(heroRecord, skill)),
            .. heroRecord.m_dicAncientForce.Values.Select(force => AncientForce.CreateSaveStatement(heroRecord, force)),
            .. heroRecord.a_vCOSTUMEITEMs.Select(Costumes.CreateSaveStatement),
        ];
}
