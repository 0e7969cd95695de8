using System.Globalization;
using Orvane.Content;
using Orvane.Game;
using Orvane.Wire;
using Row = System.Collections.Generic.Dictionary<string, string>;

namespace Orvane.Tools.Tests;

/// <summary>
/// Checks the printed character sheet against a separate calculation from the tables, without the game's formulas.
/// </summary>
public sealed class CharacterSheetTests : IDisposable
{
    private const int ElementAttack = 11;
    private const int ElementDefence = 15;

    private static readonly Dictionary<int, Row> Formulas = Table(KQ_ChartType.Formula);
    private static readonly Dictionary<int, Row> CoreLevels = Table(KQ_ChartType.CoreLevel);
    private static readonly Dictionary<int, Row> Items = Table(KQ_ChartType.Item);
    private static readonly Dictionary<int, Row> Groups = Table(KQ_ChartType.ItemGroup);
    private static readonly Dictionary<int, Row> Pairs = Table(KQ_ChartType.ItemChemi);

    private readonly TestClient client = new();

    public CharacterSheetTests() => KQ_GlobalChartMGR.a_inst.LoadNow(Path.Combine(Repository.BuiltContent, "Charts"));

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(1, 1, 100100, 100110, 0, 1, 0, false)]
    [InlineData(2, 23, 200320, 2220210, 2, 13, 0, false)]
    [InlineData(3, 61, 2330300, 2130310, 5, 20, 7, true)]
    [InlineData(1, 100, 2410500, 2410510, 7, 26, 20, true)]
    public void The_character_sheet_matches_an_independent_calculation(
        int classId,
        int level,
        int visibleGear,
        int jewellery,
        int grade,
        int itemLevel,
        int step,
        bool applied
    )
    {
        Row[] worn = [.. Enumerable.Range(0, 10).Select(part => Items[(part < 7 ? visibleGear : jewellery) + part])];
        (int Id, float Rating)[] options = [(11, 0.8731f), (61, 1.2049f), (33, 0.5f)];
        string settings =
            $",grade={grade},level={itemLevel},step={step}{(applied ? ",applied" : "")}"
            + string.Concat(options.Select(option => $",option={option.Id}@{option.Rating}"));

        var passives = Table(KQ_ChartType.CharSkill)
            .Values.Where(skill => level > 1 && Whole(skill, "btGroupType") is >= 11 and <= 13)
            .Where(skill => (Whole(skill, "iClass") & (1 << (classId - 1))) != 0)
            .ToList();
        var costume = Table(KQ_ChartType.CostumeItem)[classId * 1000 + 21];
        int skillLevel = level / 12;
        int[] costumeStats = [0, 2, ElementDefence];
        string[] extras =
        [
            .. passives.Select(skill => $"skill={skill["iID"]}@{skillLevel}"),
            $"costume={costume["iID"]}@{grade}@{itemLevel},{string.Join(',', costumeStats)}",
        ];

        var sheet = new StringWriter();
        Assert.True(
            CharacterSheet.Print(
                [$"{classId}", $"{level}", .. worn.Select(item => item["iID"] + settings), .. extras],
                sheet
            )
        );

        var (gradeRow, optionRows) = (Table(KQ_ChartType.ItemGrade)[grade + 1], Table(KQ_ChartType.ItemOption));
        float stepLevels = step == 0 ? 0 : Number(Table(KQ_ChartType.Reinforce)[step], "btLevelInc");
        float CoreLevel(Row thing) =>
            Number(gradeRow, "iCoreLevel")
            + Number(thing, "iCoreLevel")
            + (itemLevel - 1) * Number(gradeRow, "fCoreINC");
        int Costume(int stat) =>
            costumeStats.Contains(stat)
                ? Value(
                    stat,
                    Groups[Whole(costume, "iSetGroup")],
                    Number(Formulas[140], "fParam0"),
                    (int)CoreLevel(costume)
                )
                : 0;
        int Passives(int stat) =>
            passives.Sum(skill =>
                Enumerable
                    .Range(0, Whole(skill, "iStatCount"))
                    .Where(i => Whole(skill, "btUseStat" + i) == stat + 1)
                    .Sum(i =>
                        Value(
                            stat,
                            skill,
                            Number(skill, "fStatRate" + i),
                            Whole(skill, "iCoreLevel") + Whole(skill, "fCoreINC") * (skillLevel - 1)
                        )
                    )
            );
        int GearStat(Row item, int stat)
        {
            int core = (int)(CoreLevel(item) + stepLevels);
            bool used = Enumerable
                .Range(0, Whole(gradeRow, "iStatCount"))
                .Any(i => Whole(item, "btUseStat" + i) == stat + 1);
            return (used ? Value(stat, item, Rate(stat, "fEquipRate" + item["btEquipPartID"]), core) : 0)
                + options
                    .Where(option => Whole(optionRows[option.Id], "btStatID") == stat + 1)
                    .Sum(option =>
                        Value(
                            stat,
                            Groups[9000],
                            Rate(stat, "fOptionRate" + item["btEquipPartID"])
                                * Number(optionRows[option.Id], "fRate")
                                * option.Rating,
                            core
                        )
                    );
        }

        var lines = Pairs
            .Values.Select(pair => (One: worn[Whole(pair, "iPartOne")], Two: worn[Whole(pair, "iPartTwo")]))
            .Where(line => line.One["btElementType"] == line.Two["btElementType"])
            .ToList();
        var setLines = lines
            .Where(line =>
                Whole(line.One, "iSetGroup") > 0 && Whole(line.One, "iSetGroup") == Whole(line.Two, "iSetGroup")
            )
            .CountBy(line => Groups[Whole(line.One, "iSetGroup")])
            .ToList();
        int performLevel = Whole(Table(KQ_ChartType.ChemiGrade)[grade + 1], "iPerformLevel");
        int Chemistry(int stat, Row group, int count) =>
            count == 0
                ? 0
                : Value(stat, group, Rate(stat, "fChemiRate") * Number(Pairs[count], "fChemiRate"), performLevel);
        float ancientShare =
            applied && worn.DistinctBy(item => item["iSetGroup"]).Count() == 1 ? Number(Formulas[148], "fParam1") : 0;

        int ownLevel = Whole(Table(KQ_ChartType.Level)[level], "iCoreLevel");
        int Own(int stat) => Value(stat, Table(KQ_ChartType.Class)[classId], Rate(stat, "fCharRate"), ownLevel);
        int Total(int stat) =>
            Own(stat)
            + Passives(stat)
            + Costume(stat)
            + worn.Sum(item => GearStat(item, stat))
            + setLines
                .Where(set => Whole(set.Key, "btSetStat1") == stat + 1 || Whole(set.Key, "btSetStat2") == stat + 1)
                .Select(set => Chemistry(stat, set.Key, set.Value))
                .Sum(value => value + (int)(value * ancientShare));
        int Element(int stat, int element)
        {
            int value =
                (Own(stat) > 1 ? Own(stat) : 0)
                + worn.Where(item => Whole(item, "btElementType") == element).Sum(item => GearStat(item, stat));
            float bonus =
                Chemistry(
                    stat,
                    Groups[10000 + classId],
                    lines.Count(line => Whole(line.One, "btElementType") == element)
                )
                + setLines
                    .Where(set => Whole(set.Key, "iElement") == element)
                    .Sum(set => Chemistry(stat, set.Key, set.Value));
            return value == 0 ? 0 : value + Passives(stat) + (int)(bonus + bonus * ancientShare);
        }

        Assert.Equal(Enumerable.Range(0, 38).Select(Total), Column(sheet, "stat", ^1));
        Assert.Equal(
            Enumerable.Range(0, 5).Select(element => Element(ElementAttack, element)),
            Column(sheet, "element", ^2)
        );
        Assert.Equal(
            Enumerable.Range(0, 5).Select(element => Element(ElementDefence, element)),
            Column(sheet, "element", ^1)
        );
    }

    [Theory]
    [InlineData("knight 1", "\"knight\" is none of")]
    [InlineData("saber 101", "no number from 1 to 100")]
    [InlineData("saber 1 101", "cannot wear item")]
    [InlineData("saber 1 skill=100041@1", "no skill 100041")]
    [InlineData("saber 1 costume=2010@rare@1,AP", "with three stats")]
    [InlineData("saber 1 404", "no item or set 404")]
    [InlineData("saber 1 21201,colour=red", "has no setting")]
    public void Invalid_character_sheet_arguments_are_explained(string arguments, string explanation)
    {
        var output = new StringWriter();

        Assert.False(CharacterSheet.Print(arguments.Split(' '), output));
        Assert.Contains(explanation, output.ToString());
    }

    private static int Value(int stat, Row basics, float rate, int coreLevel)
    {
        if (stat is 5 or 8 or (>= 21 and <= 33))
            return 0;

        var formula = Formulas[stat + 1];
        float growth = Number(CoreLevels[coreLevel], "fLC") * Number(formula, "fParam1") + Number(formula, "fParam0");
        return Math.Max(1, (int)(Number(basics, $"fStat{Whole(formula, "btBasicStat") - 1}") * rate * growth));
    }

    private static float Rate(int stat, string column) => Number(Formulas[stat + 1], column);

    private static float Number(Row row, string column) =>
        row.GetValueOrDefault(column) is { Length: > 0 } text ? float.Parse(text, CultureInfo.InvariantCulture) : 0;

    private static int Whole(Row row, string column) => (int)Number(row, column);

    private static IEnumerable<int> Column(StringWriter sheet, string heading, Index column) =>
        sheet
            .ToString()
            .Split(sheet.NewLine)
            .SkipWhile(line => !line.StartsWith(heading + ' ', StringComparison.Ordinal))
            .Skip(1)
            .TakeWhile(line => line != "")
            .Select(line => int.Parse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[column]));

    private static Dictionary<int, Row> Table(KQ_ChartType type)
    {
        var file = KQ_ChartFILE.a_vGlobalFILEs.Single(file => file.m_vChartTypes.Contains(type));
        string name = file.m_vChartNames[Array.IndexOf(file.m_vChartTypes, type)];
        string path = Path.Combine(Repository.BuiltContent, "Charts", file.m_strFileName + KQ_ChartMGR.m_strChartExt);
        return KQ_JSONCtrl
            .LoadFromFile(path)
            .Rows(name)
            .ToDictionary(
                row => KQ_JSONCtrl.GetINT(row, "iID"),
                row => row.Members.ToDictionary(cell => cell.Key, cell => KQ_JSONCtrl.Get(row, cell.Key, ""))
            );
    }
}
