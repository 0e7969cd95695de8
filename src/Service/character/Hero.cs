namespace Orvane.Service;

/// <summary>
/// A stored character, for the length of one call or message. Change its <see cref="Record"/> as the game would, then
/// <see cref="Save"/>; only experience, and getting or losing items, go through the <see cref="Ledger"/>.
/// </summary>
public sealed class Hero
{
    private KQ_CharacterDB? record;
    private List<string> stored = [];

    private Hero(LocalService service, DatabaseRow row)
    {
        (Service, Serial, Account, Slot) = (service, row.Long("serial"), row.Long("account"), row.Get<byte>("slot"));
        (ClassId, Experience) = (row.Int("class"), row.Long("exp"));
    }

    public LocalService Service { get; }

    public long Serial { get; }

    public long Account { get; }

    public byte Slot { get; }

    public int ClassId { get; }

    public long Experience { get; private set; }

    public int Level => KQ_LevelData.LevelOf(Experience);

    /// <summary>
    /// With gear, skills, stages and ancient force, and its stats computed. It is loaded when first asked for.
    /// </summary>
    public KQ_CharacterDB Record => record ?? Load();

    /// <summary>
    /// The hero that "lCharNo" names, for a device that has logged in to its account; else the call is refused.
    /// </summary>
    public static Hero GetForRead(WebCall call) =>
        Checked(call, call.Long("lCharNo"), held: false, Refusal.UnspecifiedReason);

    /// <summary>
    /// The same, for the device that holds the account. If the call names an account too, it must be the hero's.
    /// </summary>
    public static Hero GetForUpdate(WebCall call, string parameter = "lCharNo") =>
        GetForUpdate(call, call.Long(parameter));

    public static Hero GetForUpdate(WebCall call, long serial) =>
        Checked(call, serial, held: true, Refusal.UnspecifiedReason);

    /// <summary>The item that a parameter names and the held hero who owns it.</summary>
    public static (Hero Hero, KQ_GearItem Item) GetItemForUpdate(
        WebCall call,
        string parameter,
        int otherwise = Refusal.UnspecifiedReason
    )
    {
        long guid = call.Long(parameter);
        var hero = Checked(
            call,
            call.Db.QueryScalar<long>($"SELECT character FROM item WHERE guid = {guid}"),
            held: true,
            otherwise
        );
        return (hero, hero.Item(guid, otherwise));
    }

    /// <summary>The hero that an account plays now; null while it has none.</summary>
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

    /// <summary>Anybody's hero, without asking who wants to know.</summary>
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

    /// <summary>One of this hero's items; else the call is refused.</summary>
    public KQ_GearItem Item(long guid, int otherwise = Refusal.UnspecifiedReason) =>
        Record.a_vITEMs.Find(item => item.a_lGUID == guid) as KQ_GearItem ?? throw new Refusal(otherwise);

    /// <summary>The character's row of a reply, as it is stored.</summary>
    public ReplyRow ToRow() =>
        Service.Db.Query($"SELECT * FROM character WHERE serial = {Serial}", Characters.RowOf)[0];

    /// <summary>An item's row of a reply, as the record has it now.</summary>
    public ReplyRow RowOf(KQ_ItemBase item)
    {
        var row = Items.RowOf(item);
        row["Slot Index"] = Slot;
        foreach (var set in KQ_CharacterDB.GearSets)
            row[KQ_CharacterDB.m_strGearSetKEY + (int)set] = Record.IsEquipped(item as KQ_GearItem, set);
        return row;
    }

    /// <summary>Writes what has changed in the record, and computes its stats anew.</summary>
    public void Save()
    {
        if (record == null)
            return;
        var statements = Statements(record);
        foreach (var statement in statements.ExceptBy(stored, FormattableString.Invariant))
            Service.Db.Execute(statement);
        stored = statements.ConvertAll(FormattableString.Invariant);
        record.UpdateSTATs();
    }

    internal void SetExperience(long experience)
    {
        Service.Db.Execute($"UPDATE character SET exp = {experience} WHERE serial = {Serial}");
        Experience = experience;
        record?.a_lEXP = experience;
        record?.UpdateSTATs();
    }

    private static Hero Checked(WebCall call, long serial, bool held, int otherwise)
    {
        if (
            FindById(call.Service, serial) is { } hero
            && Orvane.Service.Account.Find(call, hero.Account) is { } account
            && (!held || account.CanBeChangedBy(call))
            && (call.AccountNo ?? hero.Account) == hero.Account
        )
        {
            return hero;
        }
        Log.Warning($"The request {call} is refused: it names what the device does not hold.");
        throw new Refusal(otherwise);
    }

    private KQ_CharacterDB Load()
    {
        var classRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_ClassData>(KQ_ChartType.Class, ClassId);
        record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(classRow);
        record.FromJSON(ToRow().Node);
        Items.Load(this, record);
        StageRecords.Load(this, record);
        Skills.Load(this, record);
        AncientForce.Load(this, record);
        Costumes.Load(this, record);
        record.UpdateSTATs();
        stored = Statements(record).ConvertAll(FormattableString.Invariant);
        return record;
    }

    private List<FormattableString> Statements(KQ_CharacterDB of) =>
        [
            $"""
                UPDATE character SET gear_set = {of.a_eGearSetID}, chapter = {of.a_iChapterID}, ancient_passive = {of.m_eAncientPassive}
                WHERE serial = {Serial}
                """,
            .. of.a_vITEMs.Select(item => Items.Store(of, item)),
            .. of.a_dicSTAGEs.Values.Select(stage => StageRecords.Store(of, stage)).OfType<FormattableString>(),
            .. of.a_dicSKILLs.Values.Select(skill => Skills.Store(of, skill)),
            .. of.m_dicAncientForce.Values.Select(force => AncientForce.Store(of, force)),
            .. of.a_vCOSTUMEITEMs.Select(Costumes.Store),
        ];
}
