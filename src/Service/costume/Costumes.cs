namespace Orvane.Service;

/// <summary>
/// Stores the costumes of all heroes. To change a costume, change it in the hero's record, and then save the hero.
/// </summary>
public static class Costumes
{
    // "worn", "selected" and "elemental" have one bit for each gear set. The "former" columns are the ids that the
    // player can restore after the last remodelling.
    [Migration("costumes")]
    internal const string Tables = """
        CREATE TABLE costume (
            guid INTEGER PRIMARY KEY AUTOINCREMENT, character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            kind INTEGER NOT NULL, grade INTEGER, level INTEGER, element INTEGER, locked INTEGER,
            stat0 INTEGER, stat1 INTEGER, stat2 INTEGER, part0 INTEGER, part1 INTEGER, part2 INTEGER,
            worn INTEGER, selected INTEGER, elemental INTEGER, former_stats TEXT, former_parts TEXT);
        CREATE INDEX costume_of_character ON costume (character)
        """;

    private const int Slots = KQ_CostumeItem.m_iCOSTUME_STAT_COUNT;
    private const int ResidentsPerCostume = 3;
    private const int HeroLevelsPerCostumeLevel = 3;
    private const int StonesPerLevel = 5;

    /// <summary>
    /// Returns the reply rows of all costumes of a hero in the order of their serials, or only the row of one costume.
    /// </summary>
    public static List<ReplyRow> RowsOf(Hero hero, long? guid = null) =>
        hero.Service.Db.QueryRows(
            $"""
            SELECT {hero.Slot} AS "Slot Index", kind AS "Item ID", guid AS GUID,
                grade AS Grade, level AS Upgrade, element AS Element, locked AS Lock,
                stat0 + 1 AS StatID1, part0 AS PartID1, stat1 + 1 AS StatID2, part1 AS PartID2, stat2 + 1 AS StatID3, part2 AS PartID3,
                worn & 1 AS "Gear SET0", selected & 1 AS Selected1, elemental & 1 AS "Equip Element1",
                worn >> 1 & 1 AS "Gear SET1", selected >> 1 & 1 AS Selected2, elemental >> 1 & 1 AS "Equip Element2",
                worn >> 2 & 1 AS "Gear SET2", selected >> 2 & 1 AS Selected3, elemental >> 2 & 1 AS "Equip Element3"
            FROM costume WHERE character = {hero.Serial} AND guid = coalesce({guid}, guid) ORDER BY guid
            """
        );

    /// <summary>
    /// Returns the rows of a hero's costumes for a reply that describes another player. In these replies, the client
    /// reads the kind of a costume from the column in which gear has its item id.
    /// </summary>
    public static List<ReplyRow> RowsForOthers(Hero hero)
    {
        var rows = RowsOf(hero);
        foreach (var row in rows)
            row["ITEM ID"] = KQ_JSONCtrl.GetINT(row.Node, "Item ID");
        return rows;
    }

    /// <summary>
    /// Gives a hero a new costume in the first grade of its kind, with random element, stats and parts.
    /// </summary>
    public static KQ_CostumeItem Grant(Hero hero, KQ_CostumeItemData kind) =>
        Grant(
            hero,
            kind,
            (KQ_ElementType)LocalRandom.Range(0, (int)KQ_ElementType.Count),
            DrawIds(KQ_CostumeModifyType.Stat),
            DrawIds(KQ_CostumeModifyType.Part)
        );

    /// <summary>Returns all kinds of costumes that the hero's class can wear.</summary>
    public static List<KQ_CostumeItemData> KindsFor(Hero hero) =>
        KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem)
            .Where(kind => hero.Record.CheckClassCode(kind.a_iClassCode))
            .ToList();

    /// <summary>
    /// Returns a costume and the hero who owns it. Refuses if the caller cannot change this hero's account.
    /// </summary>
    public static (Hero Hero, KQ_CostumeItem Costume) GetForUpdate(WebCall call, long guid)
    {
        long ownerSerial = call.Db.QueryScalar<long>($"SELECT character FROM costume WHERE guid = {guid}");
        var hero = Hero.GetForUpdate(call, ownerSerial);
        return (hero, hero.Record.GetCostume(guid) ?? throw new Refusal());
    }

    /// <summary>
    /// Gives two costumes and stones to improve them to a hero whose level a developer has raised with a command. The
    /// player has to put the costumes on. Residents (simulated players) have costumes of their own.
    /// </summary>
    internal static void GiveStarterCostumes(Hero hero, Ledger ledger)
    {
        if (Residents.IsResident(hero.Service.Db, hero.Account))
            return;

        const int starterCostumes = 2;
        const int partsPerCostume = 3;

        // Costumes count the stats from 1, unlike the enumeration.
        int[] mainStats = [1 + (int)KQ_StatType.AP, 1 + (int)KQ_StatType.DP, 1 + (int)KQ_StatType.HP];

        // A hero who already has a costume gets only the second one.
        var kinds = KindsFor(hero);
        int ownedCount = hero.Record.a_vCOSTUMEITEMs.Count;
        for (int i = ownedCount; i < Math.Min(starterCostumes, kinds.Count); i++)
        {
            // Both have the same stats, but each gives another element, and to three other equipment parts.
            int firstPart = partsPerCostume * i;
            Grant(
                hero,
                kinds[i],
                element: (KQ_ElementType)i,
                stats: mainStats,
                parts: [firstPart, firstPart + 1, firstPart + 2]
            );
        }

        ledger.TopUp(KQ_ResourceType.costume_stone, StonesPerLevel * hero.Level);
    }

    /// <summary>
    /// Draws three different stats for a costume, or three different equipment parts. Returns their ids as the client
    /// reads them.
    /// </summary>
    internal static int[] DrawIds(KQ_CostumeModifyType type)
    {
        List<int> possibleIds = type == KQ_CostumeModifyType.Part ? GetPartIds() : GetStatIds();
        int[] drawnIds = new int[Slots];
        for (int i = 0; i < Slots; i++)
        {
            drawnIds[i] = possibleIds[LocalRandom.Range(0, possibleIds.Count)];
            possibleIds.Remove(drawnIds[i]);
        }

        return drawnIds;
    }

    /// <summary>Returns the ids of all equipment parts, which begin at 0.</summary>
    private static List<int> GetPartIds() => [.. Enumerable.Range(0, (int)KQ_EquipPart.count)];

    /// <summary>
    /// Returns the ids of all stats that a costume can raise. The client counts them from 1, unlike the enumeration.
    /// </summary>
    private static List<int> GetStatIds() =>
        [
            .. Enumerable
                .Range(0, (int)KQ_StatType.Count)
                .Where(stat => IsUsed((KQ_StatType)stat))
                .Select(stat => stat + 1),
        ];

    /// <summary>
    /// Returns false for stats that the game has no use for. Their formulas give 0 for any hero and item.
    /// </summary>
    private static bool IsUsed(KQ_StatType stat) =>
        KQ_FormulaData.GetFormulaData(stat)?.CalcValue(fBasic: 1, fRate: 1, iCoreLevel: 1) > 0;

    /// <summary>Reads the costumes of a hero from the database into the hero's record.</summary>
    internal static void LoadInto(Hero hero, KQ_CharacterDB record)
    {
        foreach (var row in RowsOf(hero).Select(row => row.Node))
        {
            var kind = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(
                KQ_ChartType.CostumeItem,
                KQ_JSONCtrl.GetINT(row, "Item ID")
            );

            // There is no costume if the game's tables no longer have its ID.
            var costume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(kind);
            if (costume == null)
                continue;

            costume.Parse(row);
            record.AddAndApplyCostume(costume, bNew: false);
        }
    }

    /// <summary>
    /// Returns the statement that writes a costume to the database. "worn", "selected" and "elemental" have one bit for
    /// each gear set of the hero: whether the costume is worn, adds its stats, and gives its element there.
    /// </summary>
    internal static FormattableString CreateSaveStatement(KQ_CostumeItem costume)
    {
        var stats = costume.a_vUseSTATs;
        var parts = costume.a_eApplyParts;
        int worn = ToBits(costume.a_bGearSet);
        int selected = ToBits(costume.m_bSelected);
        int elemental = ToBits(costume.m_bEquipElement);
        return $"""
            UPDATE costume SET grade = {costume.a_eGrade}, level = {costume.a_iUpgrade},
                element = {costume.a_eElementType}, locked = {costume.a_bLock},
                stat0 = {stats[0]}, stat1 = {stats[1]}, stat2 = {stats[2]},
                part0 = {parts[0]}, part1 = {parts[1]}, part2 = {parts[2]},
                worn = {worn}, selected = {selected}, elemental = {elemental}
            WHERE guid = {costume.a_lGUID}
            """;
    }

    /// <summary>Gives a hero a new costume in the first grade of its kind, and saves the hero.</summary>
    private static KQ_CostumeItem Grant(
        Hero hero,
        KQ_CostumeItemData kind,
        KQ_ElementType element,
        int[] stats,
        int[] parts
    )
    {
        var costume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(kind)!;
        costume.a_lGUID = hero.Service.Db.Insert(
            $"INSERT INTO costume (character, kind) VALUES ({hero.Serial}, {kind.a_iID})"
        );
        costume.a_eGrade = kind.a_eBornGrade;
        costume.m_eElementType = element;
        costume.SetIDs(KQ_CostumeModifyType.Stat, stats);
        costume.SetIDs(KQ_CostumeModifyType.Part, parts);
        hero.Record.AddAndApplyCostume(costume, bNew: false);
        hero.Save();
        return costume;
    }

    /// <summary>Packs one flag for each gear set into a number. The first set is the lowest bit.</summary>
    private static int ToBits(bool[] flagsBySet)
    {
        int bits = 0;
        for (int set = 0; set < flagsBySet.Length; set++)
        {
            if (flagsBySet[set])
                bits |= 1 << set;
        }

        return bits;
    }

    /// <summary>
    /// Gives every third resident (simulated player) all costumes of one random grade, puts them on, and applies their
    /// stats. The element comes from the costume for the body.
    /// </summary>
    [ResidentMigration("costumes")]
    private static void DressResidents(LocalService service, int world)
    {
        foreach (var hero in Residents.GetHeroes(service, world).Where((_, index) => index % ResidentsPerCostume == 0))
        {
            var kindsByGrade = KindsFor(hero).GroupBy(kind => kind.a_eBornGrade).ToList();
            var drawnKinds = kindsByGrade[LocalRandom.Range(0, kindsByGrade.Count)];
            int set = (int)hero.Record.a_eGearSetID;
            foreach (var kind in drawnKinds)
            {
                var costume = Grant(hero, kind);
                costume.a_iUpgrade = Math.Clamp(hero.Level / HeroLevelsPerCostumeLevel, 1, KQ_CostumeItem.MaxLevel);
                costume.a_bGearSet[set] = true;
                costume.m_bSelected[set] = true;
                costume.m_bEquipElement[set] = kind.a_eCostumePartID == KQ_CostumePart.body;
            }

            hero.Save();
        }
    }
}
