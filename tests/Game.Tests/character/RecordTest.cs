using static Orvane.Game.KQ_ChartType;

namespace Orvane.Game.Tests;

/// <summary>
/// A client with small tables whose results are easy to calculate: a new hero has 100 in attack, defence and health, an
/// item of the fire set adds 100 to attack and defence, and one of the ice set adds 250. Heroes are bursters.
/// </summary>
/// <remarks>
/// In general, a stat is 100 * rate * core level. The rate is 1 for a hero, 1/2 for gear, 1/4 for an option, 1/8 for
/// chemistry and 1/16 for a costume.
/// </remarks>
public abstract class RecordTest : IDisposable
{
    // Ids of the two item sets. An item has the id of its set plus the number of its KQ_EquipPart, so the weapons have
    // the ids of the sets.
    protected const int FireSet = 500;
    protected const int IceSet = 600;

    private readonly Dictionary<KQ_ChartType, string[]> tables = [];

    protected RecordTest()
    {
        string rateColumns = Ten(i => $"fEquipRate{i},fOptionRate{i}", ",");
        const string itemStats = "btUseStat0,btUseStat1,btUseStat2,fStat0,fStat1";
        const string skillStats = "iStatCount,btUseStat0,fStatRate0,btUseStat1,fStatRate1,fStat0";
        Define(
            Formula,
            $"""
            iID,btBasicStat,fCharRate,fChemiRate,iParamCount,fParam0,fParam1,fParam2,fParam3,{rateColumns}
            {StatRow(1, 1, 1)}
            {StatRow(2, 2, 1)}
            {StatRow(3, 3, 1)}
            {StatRow(12, 1, 0)}
            {StatRow(16, 2, 0)}
            {TuningRow(KQ_StatType.OptionRateLimit, "0.3,0.6,0.9,0")}
            {TuningRow(KQ_StatType.OptionPerforRate, "0.1,1.2,0,0")}
            {TuningRow(KQ_StatType.InvenFirstLevel, "2,0,0,0")}
            {TuningRow(KQ_StatType.CostumeRate, "0.0625,14,2,1")}
            {TuningRow(KQ_StatType.ChemiStatByAncientForce, "50,0.5,0,0")}
            """
        );
        Define(CoreLevel, "iID,fLC\n" + string.Join('\n', Enumerable.Range(1, 99).Select(level => $"{level},{level}")));
        Define(Level, "iID,iCoreLevel,lEXP\n1,1,100\n2,2,200\n3,3,300");
        Define(
            Class,
            "iID,fStat0,fStat1,fStat2,iPart2,iGroup0,iGroup1,iGroup2,btGrade1\n"
                + "1,100,100,100,602,7,7,7,3\n2,100,100,100,,,,,"
        );
        Define(
            ItemGrade,
            """
            iID,iCoreLevel,fCoreINC,iStatCount,iGradeupItem
            1,0,1,3,0
            2,10,1.5,1,10
            3,10,0.5,3,20
            4,0,0,3,40
            5,0,0,3,80
            6,0,0,3,160
            7,0,0,3,320
            8,0,0,3,0
            """
        );
        string itemColumns = "iID,btType,btKind,btEquipPartID,btTabType,btElementType,iSetGroup,iClass,iCoreLevel";
        Define(
            Item,
            $"""
            {itemColumns},{itemStats},iSkillID,btBook
            {Ten(part => $"{FireSet + part},0,{part},{part},0,0,{FireSet},1,2,1,2,12,100,100,90,1")}
            {Ten(part => $"{IceSet + part},0,{part},{part},0,1,{IceSet},1,5,1,2,12,100,100,,0")}
            900,1,,,,,,,,,,,,,,
            """
        );
        Define(
            ItemGroup,
            """
            iID,btCategoryID,iElement,btSetStat1,btSetStat2,fStat0,fStat1,fStat2
            9000,,,,,100,100,100
            10001,,,,,100,100,100
            7,,,,,,,
            500,1,0,1,3,100,100,100
            600,1,1,2,3,100,100,100
            """
        );
        Define(ItemExt, "iID,iGroupID,iItemID,iRate\n1,7,500,30\n2,7,601,0\n3,7,404,50");
        Define(
            ItemOption,
            "iID,iGroupID,btStatID,fRate,iClassCode,iItemKindCode\n11,1,1,1,1,1023\n21,2,2,1,1,1023\n123,3,3,1,1,1023"
        );
        Define(ItemChemi, "iID,iPartOne,iPartTwo,fChemiRate\n1,0,1,1\n2,0,9,2\n3,2,0,4");
        Define(ChemiGrade, "iID,iPerformLevel\n1,2\n2,2\n3,2\n4,4\n5,4\n6,4\n7,4\n8,8\n9,16");
        Define(Reinforce, "iID,btLevelInc\n10,1\n20,7");
        Define(CostumeItem, "iID,btEquipPartID,iCoreLevel,btHide2\n1,0,5,1\n2,1,4,0");
        Define(Chapter, "iID\n1\n2");
        Define(
            CharSkill,
            $"""
            iID,btType,btGroupType,iClass,IsLearning,iCanLearnLevel,iRate,fReuseTime,iCoreLevel,{skillStats},iNextID
            1,1,0,1,1,1,10,0,1,1,1,1,,,100,2
            2,3,0,1,1,1,,,,,,,,,,
            3,1,1,1,1,1,10,8,1,1,1,1,,,100,
            4,1,5,1,1,1,10,5,1,1,1,1,,,100,
            5,0,11,1,0,3,,,1,2,1,0.25,12,0.125,100,
            6,1,2,2,1,1,10,5,1,1,1,1,,,100,
            90,2,,,1,,,,1,1,1,1,,,100,
            5000,1,10,1,1,1,10,60,1,1,1,1,,,100,
            """
        );
        LoadTables();
    }

    protected static KQ_GlobalChartMGR Charts => KQ_GlobalChartMGR.a_inst;

    protected static KQ_AccountCtrl Account => Charts.a_vAccountCtrl;

    protected TestClient Game { get; } = new();

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        Game.Dispose();
    }

    /// <summary>Replaces one table and loads all of them again.</summary>
    protected void ReplaceTable(KQ_ChartType type, string csv)
    {
        Define(type, csv);
        LoadTables();
    }

    /// <summary>Creates a row of a reply from "key=value;key=value".</summary>
    protected static JsonNode Row(string fields)
    {
        var row = JsonNode.Object();
        foreach (string[] field in fields.Split(';').Select(field => field.Split('=')))
            KQ_JSONCtrl.Set(row, field[0], field[1]);
        return row;
    }

    protected static JsonNode Rows(params string[] rows) => JsonNode.Array(rows.Select(Row));

    /// <summary>Writes an upload form as "key=value key=value".</summary>
    protected static string FieldsOf(JsonNode? form) =>
        string.Join(' ', form!.Members.Select(member => $"{member.Key}={member.Value.Text}"));

    /// <summary>Creates a burster who does not belong to the account, and has neither items nor skills.</summary>
    protected static KQ_CharacterDB CreateHero(long experience = 0) =>
        KQ_CharacterDB.CreateDB(KQ_ClassType.burster, experience);

    /// <summary>
    /// Creates an account with a burster of serial number 77 in the first slot, and returns the burster.
    /// </summary>
    protected static KQ_CharacterDB CreateOwnHero()
    {
        Account.LoadCHARs(Rows("Slot Index=0;Class ID=1;Serial No=77"));
        Account.UpdateSTATs();
        return Account.GetCharacterDB()!;
    }

    /// <summary>Creates an item that belongs to nobody yet.</summary>
    /// <param name="fields">What its row in a reply contains. See <see cref="Row"/>.</param>
    protected static KQ_GearItem CreateGear(int id, string fields = "Upgrade=1")
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(id))!;
        item.FromJSON(Row(fields));
        item.CreateItemSkill();
        item.UpdateSTATs();
        return item;
    }

    /// <summary>Equips all ten items of a set.</summary>
    protected static void EquipSet(KQ_CharacterDB hero, int set, string fields = "Upgrade=1")
    {
        for (int part = 0; part < 10; part++)
            hero.EquipGEAR(CreateGear(set + part, fields));
    }

    protected static KQ_CostumeItem CreateCostume(int id, string fields)
    {
        var costume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(
            Charts.GetData<KQ_CostumeItemData>(CostumeItem, id)
        )!;
        costume.Parse(Row(fields));
        costume.UpdateSTATs();
        return costume;
    }

    protected static KQ_CharSkillBase GetSkill(KQ_CharacterDB hero, int id) => hero.a_dicSKILLs[id];

    private void Define(KQ_ChartType type, string csv)
    {
        var lines = csv.Split('\n').Select(line => line.Split(',')).ToList();
        tables[type] =
        [
            .. lines
                .Skip(1)
                .Select(cells =>
                    string.Join(' ', lines[0].Zip(cells, (name, text) => text == "" ? "" : $"{name}={text}"))
                ),
        ];
    }

    private void LoadTables() => TestTables.Load([.. tables.Select(table => (table.Key, table.Value))]);

    private static string Ten(Func<int, string> text, string between = "\n") =>
        string.Join(between, Enumerable.Range(0, 10).Select(text));

    private static string StatRow(int id, int basic, int characterRate) =>
        $"{id},{basic},{characterRate},0.125,2,0,1,,,{Ten(_ => "0.5,0.25", ",")}";

    private static string TuningRow(KQ_StatType type, string parameters) =>
        $"{(int)type + 1},,,,4,{parameters},{Ten(_ => ",", ",")}";
}
