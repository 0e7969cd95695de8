namespace Orvane.Service;

/// <summary>The costumes of a hero. They are part of its record: change them there, then save the hero.</summary>
public static class Costumes
{
    // Worn, selected and elemental hold one bit for each gear set. The former ids are those that a rollback may
    // restore.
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
    private const int DressedOneIn = 3;
    private const int StonesALevel = 5;

    /// <summary>The rows of a hero's costumes, or of one, in order of serial.</summary>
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
    /// The same for a reply that describes another player: there a costume's kind goes by the key that gear has.
    /// </summary>
    public static List<ReplyRow> RowsForOthers(Hero hero)
    {
        var rows = RowsOf(hero);
        rows.ForEach(row => row["ITEM ID"] = KQ_JSONCtrl.GetINT(row.Node, "Item ID"));
        return rows;
    }

    /// <summary>A new costume of the hero's, at its born grade and with drawn element, stats and parts.</summary>
    public static KQ_CostumeItem Grant(Hero hero, KQ_CostumeItemData kind) =>
        Grant(
            hero,
            kind,
            (KQ_ElementType)LocalRandom.Range(0, (int)KQ_ElementType.Count),
            Draw(KQ_CostumeModifyType.Stat),
            Draw(KQ_CostumeModifyType.Part)
        );

    public static List<KQ_CostumeItemData> KindsFor(Hero hero) =>
        KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem)
            .Where(kind => hero.Record.CheckClassCode(kind.a_iClassCode))
            .ToList();

    /// <summary>A costume and the held hero who owns it; else the call is refused.</summary>
    public static (Hero Hero, KQ_CostumeItem Costume) GetForUpdate(WebCall call, long guid)
    {
        var hero = Hero.GetForUpdate(
            call,
            call.Db.QueryScalar<long>($"SELECT character FROM costume WHERE guid = {guid}")
        );
        return (hero, hero.Record.GetCostume(guid) ?? throw new Refusal());
    }

    /// <summary>
    /// Gives a player's raised hero garb and wings with the three main stats, left for him to put on.
    /// </summary>
    internal static void Outfit(Hero hero, Ledger ledger)
    {
        if (Residents.IsResident(hero.Service.Db, hero.Account))
            return;
        foreach (var (i, kind) in KindsFor(hero).Take(2).Index().Skip(hero.Record.a_vCOSTUMEITEMs.Count))
            Grant(hero, kind, (KQ_ElementType)i, [1, 2, 3], [3 * i, 3 * i + 1, 3 * i + 2]);
        ledger.TopUp(KQ_ResourceType.costume_stone, StonesALevel * hero.Level);
    }

    /// <summary>Three different stats or parts, as their ids travel.</summary>
    internal static int[] Draw(KQ_CostumeModifyType type)
    {
        var ids =
            type == KQ_CostumeModifyType.Part
                ? [.. Enumerable.Range(0, (int)KQ_EquipPart.count)]
                : Enumerable
                    .Range(1, (int)KQ_StatType.Count)
                    .Where(id => KQ_FormulaData.GetFormulaData((KQ_StatType)(id - 1))?.CalcValue(1, 1, 1) > 0)
                    .ToList();
        var drawn = new int[Slots];
        foreach (ref int id in drawn.AsSpan())
            ids.Remove(id = ids[LocalRandom.Range(0, ids.Count)]);
        return drawn;
    }

    internal static void Load(Hero hero, KQ_CharacterDB record)
    {
        foreach (var row in RowsOf(hero).Select(row => row.Node))
        {
            var kind = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(
                KQ_ChartType.CostumeItem,
                KQ_JSONCtrl.GetINT(row, "Item ID")
            );
            if (KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(kind) is not { } costume)
                continue;
            costume.Parse(row);
            record.GiveCOSTUME(costume, false);
        }
    }

    internal static FormattableString Store(KQ_CostumeItem costume)
    {
        var (stats, parts) = (costume.a_vUseSTATs, costume.a_eApplyParts);
        return $"""
            UPDATE costume SET grade = {costume.a_eGrade}, level = {costume.a_iUpgrade},
                element = {costume.a_eElementType}, locked = {costume.a_bLock},
                stat0 = {stats[0]}, stat1 = {stats[1]}, stat2 = {stats[2]}, part0 = {parts[0]}, part1 = {parts[
                1
            ]}, part2 = {parts[2]},
                worn = {Bits(costume.a_bGearSet)}, selected = {Bits(costume.m_bSelected)}, elemental = {Bits(
                costume.m_bEquipElement
            )}
            WHERE guid = {costume.a_lGUID}
            """;
    }

    private static KQ_CostumeItem Grant(
        Hero hero,
        KQ_CostumeItemData kind,
        KQ_ElementType element,
        int[] stats,
        int[] parts
    )
    {
        var (record, costume) = (hero.Record, KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(kind)!);
        costume.a_lGUID = hero.Service.Db.Insert(
            $"INSERT INTO costume (character, kind) VALUES ({hero.Serial}, {kind.a_iID})"
        );
        (costume.a_eGrade, costume.m_eElementType) = (kind.a_eBornGrade, element);
        costume.SetIDs(KQ_CostumeModifyType.Stat, stats);
        costume.SetIDs(KQ_CostumeModifyType.Part, parts);
        record.GiveCOSTUME(costume, false);
        hero.Save();
        return costume;
    }

    private static int Bits(bool[] bySet) => bySet.Select((flag, set) => flag ? 1 << set : 0).Sum();

    [ResidentMigration("costumes")]
    private static void DressResidents(LocalService service, int world)
    {
        foreach (var hero in Residents.Of(service, world).Where((_, place) => place % DressedOneIn == 0))
        {
            var lines = KindsFor(hero).GroupBy(kind => kind.a_eBornGrade).ToList();
            int set = (int)hero.Record.a_eGearSetID;
            foreach (var costume in lines[LocalRandom.Range(0, lines.Count)].Select(kind => Grant(hero, kind)))
            {
                costume.a_iUpgrade = Math.Clamp(hero.Level / 3, 1, KQ_CostumeItem.MaxLevel);
                costume.a_bGearSet[set] = costume.m_bSelected[set] = true;
                costume.m_bEquipElement[set] = costume.a_vCostumeItemData!.a_eCostumePartID == KQ_CostumePart.body;
            }

            hero.Save();
        }
    }
}
