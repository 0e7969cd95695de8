using System.Globalization;
using Orvane.Content;
using Orvane.Game;
using Orvane.Wire;
using Row = System.Collections.Generic.Dictionary<string, string>;

namespace Orvane.Tools.Tests;

/// <summary>
/// The character sheet prints the stats of a hero, so that people can balance the game. These tests calculate the same
/// stats from the tables again, without the game's formulas.
/// </summary>
public sealed class CharacterSheetTests : IDisposable
{
    private const int StatCount = 38;
    private const int ElementCount = 5;

    private const int Burster = 1;
    private const int Saber = 2;
    private const int Blade = 3;

    // The id of the first of the ten items in each set. The others follow.
    private const int RecruitArmour = 100100;
    private const int RecruitJewels = 100110;
    private const int KnightArmour = 200320;
    private const int GlacierJewels = 2220210;
    private const int SkyflashArmour = 2330300;
    private const int StormhammerJewels = 2130310;
    private const int NightravenArmour = 2410500;
    private const int NightravenJewels = 2410510;

    private readonly TestClient client = new();

    public CharacterSheetTests() => KQ_GlobalChartMGR.a_inst.LoadNow(Path.Combine(Repository.BuiltContent, "Charts"));

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_character_sheet_shows_the_right_stats_for_a_newcomer() =>
        AssertPrintedStatsMatchTables(new HeroSetup(Burster, Level: 1, RecruitArmour, RecruitJewels));

    /// <summary>Here, all heroes above level 1 have skills.</summary>
    [Fact]
    public void The_character_sheet_shows_the_right_stats_for_a_hero_with_skills_and_better_items() =>
        AssertPrintedStatsMatchTables(
            new HeroSetup(Saber, Level: 23, KnightArmour, GlacierJewels) { Grade = 2, ItemLevel = 13 }
        );

    [Fact]
    public void The_character_sheet_shows_the_right_stats_for_a_hero_with_reinforced_items_of_two_ancient_sets() =>
        AssertPrintedStatsMatchTables(
            new HeroSetup(Blade, Level: 61, SkyflashArmour, StormhammerJewels)
            {
                Grade = 5,
                ItemLevel = 20,
                ReinforceStep = 7,
                // This must not change the stats, because the ancient force needs a complete set.
                IsAncientForceSelected = true,
            }
        );

    [Fact]
    public void The_character_sheet_shows_the_right_stats_for_a_hero_with_a_complete_ancient_set() =>
        AssertPrintedStatsMatchTables(
            new HeroSetup(Burster, Level: 100, NightravenArmour, NightravenJewels)
            {
                Grade = 7,
                ItemLevel = 26,
                ReinforceStep = 20,
                IsAncientForceSelected = true,
            }
        );

    /// <summary>
    /// The arguments are the class and the level of a hero, and then the ids of items or sets, skills and a costume.
    /// </summary>
    [Theory]
    [InlineData("knight 1", "\"knight\" is none of")]
    [InlineData("saber 101", "no number from 1 to 100")]
    [InlineData("saber 1 101", "cannot wear item")] // Set 101 is for another class.
    [InlineData("saber 1 skill=100041@1", "no skill 100041")]
    [InlineData("saber 1 costume=2010@rare@1,AP", "with three stats")] // Here, the costume has only one.
    [InlineData("saber 1 404", "no item or set 404")]
    [InlineData("saber 1 21201,colour=red", "has no setting")] // Items have no colour.
    public void Wrong_arguments_are_explained(string arguments, string explanation)
    {
        var output = new StringWriter();

        bool isPrinted = CharacterSheet.Print(arguments.Split(' '), output);

        Assert.False(isPrinted);
        Assert.Contains(explanation, output.ToString());
    }

    private static void AssertPrintedStatsMatchTables(HeroSetup hero)
    {
        var expected = new StatCalculator(hero);

        var sheet = new StringWriter();
        Assert.True(CharacterSheet.Print(expected.CreateArguments(), sheet));

        var expectedStats = Enumerable.Range(0, StatCount).Select(expected.FindStat);
        Assert.Equal(expectedStats, ReadColumn(sheet, table: "stat", ^1));

        // The last two columns of this table are the attack and the defence of each element.
        var elements = Enumerable.Range(0, ElementCount);
        var expectedAttacks = elements.Select(element => expected.FindStatOfElement(StatCalculator.Attack, element));
        var expectedDefences = elements.Select(element => expected.FindStatOfElement(StatCalculator.Defence, element));
        Assert.Equal(expectedAttacks, ReadColumn(sheet, table: "element", ^2));
        Assert.Equal(expectedDefences, ReadColumn(sheet, table: "element", ^1));
    }

    /// <summary>Returns the numbers in a column of a printed table.</summary>
    private static IEnumerable<int> ReadColumn(StringWriter sheet, string table, Index column) =>
        sheet
            .ToString()
            .Split(sheet.NewLine)
            .SkipWhile(line => !line.StartsWith(table + ' ', StringComparison.Ordinal))
            .Skip(1)
            .TakeWhile(line => line != "")
            .Select(line => int.Parse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[column]));

    /// <summary>A hero with ten items: a weapon and armour from one set, and jewels from another one.</summary>
    /// <param name="ArmourSet">The id of the first of the ten items in this set. The others follow.</param>
    /// <param name="JewelSet">The id of the first item in the other set.</param>
    private sealed record HeroSetup(int ClassId, int Level, int ArmourSet, int JewelSet)
    {
        public int Grade { get; init; }

        public int ItemLevel { get; init; } = 1;

        public int ReinforceStep { get; init; }

        /// <summary>True if the player has selected the ancient force of the items. It needs a complete set.</summary>
        public bool IsAncientForceSelected { get; init; }

        public int SkillLevel => Level / 12;
    }

    /// <summary>
    /// Calculates stats from the tables. Stats are counted from 0 here. Most tables count them from 1, because 0 stands
    /// for none.
    /// </summary>
    private sealed class StatCalculator
    {
        public const int Attack = 11;
        public const int Defence = 15;

        private const int ItemsOfArmourSet = 7;
        private const int AllItems = 10;

        // Rows of the table of formulas that contain other numbers.
        private const int CostumeRate = 140;
        private const int AncientForceBonus = 148;

        // The group whose basic stats all item options use.
        private const int OptionGroup = 9000;

        // The group of a class whose basic stats the bonus for an element uses has this number plus the id of the
        // class.
        private const int ElementBonusGroup = 10000;

        // The options of each item, and how good they are.
        private static readonly (int Id, float Rating)[] Options = [(11, 0.8731f), (61, 1.2049f), (33, 0.5f)];

        // The player selects three stats of a costume.
        private static readonly int[] CostumeStats = [0, 2, Defence];

        private readonly Dictionary<int, Row> formulas = ReadTable(KQ_ChartType.Formula);
        private readonly Dictionary<int, Row> coreLevels = ReadTable(KQ_ChartType.CoreLevel);
        private readonly Dictionary<int, Row> itemGroups = ReadTable(KQ_ChartType.ItemGroup);
        private readonly Dictionary<int, Row> itemPairs = ReadTable(KQ_ChartType.ItemChemi);
        private readonly Dictionary<int, Row> optionRows = ReadTable(KQ_ChartType.ItemOption);

        private readonly HeroSetup hero;
        private readonly Row classRow;
        private readonly Row levelRow;
        private readonly Row gradeRow;
        private readonly Row costume;
        private readonly Row[] items;
        private readonly List<Row> skills;

        // Levels that the items gain by reinforcing them.
        private readonly float reinforcedLevels;

        // The level that counts for the bonuses of matching items.
        private readonly int bonusLevel;

        // By which share the ancient force increases the bonuses of matching items.
        private readonly float ancientForce;

        // Two items match if the table names their places as a pair, and they have the same element.
        private readonly List<(Row One, Row Other)> matchingItems;

        // The sets of matching items, and how many pairs of each set the hero has.
        private readonly List<KeyValuePair<Row, int>> matchingSets;

        public StatCalculator(HeroSetup hero)
        {
            this.hero = hero;
            classRow = ReadTable(KQ_ChartType.Class)[hero.ClassId];
            levelRow = ReadTable(KQ_ChartType.Level)[hero.Level];
            gradeRow = ReadTable(KQ_ChartType.ItemGrade)[hero.Grade + 1];
            costume = ReadTable(KQ_ChartType.CostumeItem)[hero.ClassId * 1000 + 21];
            bonusLevel = ReadWhole(ReadTable(KQ_ChartType.ChemiGrade)[hero.Grade + 1], "iPerformLevel");
            if (hero.ReinforceStep > 0)
                reinforcedLevels = ReadNumber(ReadTable(KQ_ChartType.Reinforce)[hero.ReinforceStep], "btLevelInc");

            var itemRows = ReadTable(KQ_ChartType.Item);
            items =
            [
                .. Enumerable
                    .Range(0, AllItems)
                    .Select(part => itemRows[part + (part < ItemsOfArmourSet ? hero.ArmourSet : hero.JewelSet)]),
            ];

            // These groups of skills change stats. A newcomer has none of them.
            int bitOfClass = 1 << (hero.ClassId - 1);
            skills = ReadTable(KQ_ChartType.CharSkill)
                .Values.Where(_ => hero.Level > 1)
                .Where(skill => ReadWhole(skill, "btGroupType") is >= 11 and <= 13)
                .Where(skill => (ReadWhole(skill, "iClass") & bitOfClass) != 0)
                .ToList();

            matchingItems = itemPairs
                .Values.Select(pair => (items[ReadWhole(pair, "iPartOne")], items[ReadWhole(pair, "iPartTwo")]))
                .Where(pair => pair.Item1["btElementType"] == pair.Item2["btElementType"])
                .ToList();
            matchingSets = matchingItems
                .Where(pair => ReadWhole(pair.One, "iSetGroup") > 0)
                .Where(pair => pair.One["iSetGroup"] == pair.Other["iSetGroup"])
                .CountBy(pair => itemGroups[ReadWhole(pair.One, "iSetGroup")])
                .ToList();

            bool isSetComplete = items.DistinctBy(item => ReadWhole(item, "iSetGroup")).Count() == 1;
            if (hero.IsAncientForceSelected && isSetComplete)
                ancientForce = ReadNumber(formulas[AncientForceBonus], "fParam1");
        }

        /// <summary>Returns the arguments with which the sheet prints this hero.</summary>
        public string[] CreateArguments()
        {
            string settings = $",grade={hero.Grade},level={hero.ItemLevel},step={hero.ReinforceStep}";
            if (hero.IsAncientForceSelected)
                settings += ",applied";
            foreach (var (id, rating) in Options)
                settings += $",option={id}@{rating}";

            return
            [
                $"{hero.ClassId}",
                $"{hero.Level}",
                .. items.Select(item => item["iID"] + settings),
                .. skills.Select(skill => $"skill={skill["iID"]}@{hero.SkillLevel}"),
                $"costume={costume["iID"]}@{hero.Grade}@{hero.ItemLevel},{string.Join(',', CostumeStats)}",
            ];
        }

        public int FindStat(int stat)
        {
            int bonus = 0;
            foreach (var (set, pairCount) in matchingSets)
            {
                bool hasStat = ReadWhole(set, "btSetStat1") == stat + 1 || ReadWhole(set, "btSetStat2") == stat + 1;
                int bonusOfSet = hasStat ? BonusOfPairs(stat, set, pairCount) : 0;
                bonus += bonusOfSet + (int)(bonusOfSet * ancientForce);
            }

            return OwnStat(stat) + StatOfSkills(stat) + StatOfCostume(stat) + items.Sum(StatOfItem) + bonus;

            int StatOfItem(Row item) => this.StatOfItem(item, stat);
        }

        /// <summary>Returns the attack or defence with an element. Only items of this element count.</summary>
        public int FindStatOfElement(int stat, int element)
        {
            // 1 is the lowest value of a stat, and means that the class has none.
            int ownStat = OwnStat(stat) > 1 ? OwnStat(stat) : 0;
            var itemsOfElement = items.Where(item => ReadWhole(item, "btElementType") == element);
            int value = ownStat + itemsOfElement.Sum(item => StatOfItem(item, stat));
            if (value == 0)
                return 0;

            int pairsOfElement = matchingItems.Count(pair => ReadWhole(pair.One, "btElementType") == element);
            float bonus = BonusOfPairs(stat, itemGroups[ElementBonusGroup + hero.ClassId], pairsOfElement);
            foreach (var (set, pairCount) in matchingSets.Where(set => ReadWhole(set.Key, "iElement") == element))
                bonus += BonusOfPairs(stat, set, pairCount);

            return value + StatOfSkills(stat) + (int)(bonus + bonus * ancientForce);
        }

        private int OwnStat(int stat) =>
            Calculate(stat, classRow, RateOf(stat, "fCharRate"), ReadWhole(levelRow, "iCoreLevel"));

        private int StatOfSkills(int stat)
        {
            int sum = 0;
            foreach (var skill in skills)
            {
                int coreLevel = ReadWhole(skill, "iCoreLevel") + ReadWhole(skill, "fCoreINC") * (hero.SkillLevel - 1);
                int statCount = ReadWhole(skill, "iStatCount");
                for (int i = 0; i < statCount; i++)
                {
                    if (ReadWhole(skill, $"btUseStat{i}") == stat + 1)
                        sum += Calculate(stat, skill, ReadNumber(skill, $"fStatRate{i}"), coreLevel);
                }
            }

            return sum;
        }

        private int StatOfCostume(int stat)
        {
            if (!CostumeStats.Contains(stat))
                return 0;

            var group = itemGroups[ReadWhole(costume, "iSetGroup")];
            float rate = ReadNumber(formulas[CostumeRate], "fParam0");
            return Calculate(stat, group, rate, (int)CoreLevelOf(costume));
        }

        /// <summary>Returns what an item and its options add to a stat.</summary>
        private int StatOfItem(Row item, int stat)
        {
            int coreLevel = (int)(CoreLevelOf(item) + reinforcedLevels);
            string part = item["btEquipPartID"];
            int sum = 0;

            // Better grades have more of the stats that the item lists.
            int statCount = ReadWhole(gradeRow, "iStatCount");
            bool hasStat = Enumerable.Range(0, statCount).Any(i => ReadWhole(item, $"btUseStat{i}") == stat + 1);
            if (hasStat)
                sum += Calculate(stat, item, RateOf(stat, $"fEquipRate{part}"), coreLevel);

            foreach (var (id, rating) in Options)
            {
                var option = optionRows[id];
                if (ReadWhole(option, "btStatID") != stat + 1)
                    continue;

                float rate = RateOf(stat, $"fOptionRate{part}") * ReadNumber(option, "fRate") * rating;
                sum += Calculate(stat, itemGroups[OptionGroup], rate, coreLevel);
            }

            return sum;
        }

        /// <summary>Returns what a number of matching pairs adds to a stat.</summary>
        private int BonusOfPairs(int stat, Row group, int pairCount)
        {
            if (pairCount == 0)
                return 0;

            float rate = RateOf(stat, "fChemiRate") * ReadNumber(itemPairs[pairCount], "fChemiRate");
            return Calculate(stat, group, rate, bonusLevel);
        }

        private float CoreLevelOf(Row item)
        {
            float levelsOfGrade = ReadNumber(gradeRow, "iCoreLevel");
            float levelsOfItem = ReadNumber(item, "iCoreLevel");
            return levelsOfGrade + levelsOfItem + (hero.ItemLevel - 1) * ReadNumber(gradeRow, "fCoreINC");
        }

        private float RateOf(int stat, string column) => ReadNumber(formulas[stat + 1], column);

        /// <summary>Returns a stat that grows with the core level.</summary>
        /// <param name="basics">The row with the basic stats from which this one is calculated.</param>
        private int Calculate(int stat, Row basics, float rate, int coreLevel)
        {
            // These stats have no formula.
            if (stat is 5 or 8 or (>= 21 and <= 33))
                return 0;

            var formula = formulas[stat + 1];
            float growth =
                ReadNumber(coreLevels[coreLevel], "fLC") * ReadNumber(formula, "fParam1")
                + ReadNumber(formula, "fParam0");
            float basicStat = ReadNumber(basics, $"fStat{ReadWhole(formula, "btBasicStat") - 1}");
            return Math.Max(1, (int)(basicStat * rate * growth));
        }

        private static float ReadNumber(Row row, string column) =>
            row.GetValueOrDefault(column) is { Length: > 0 } text ? float.Parse(text, CultureInfo.InvariantCulture) : 0;

        private static int ReadWhole(Row row, string column) => (int)ReadNumber(row, column);

        /// <summary>Returns the rows of a built table by their ids.</summary>
        private static Dictionary<int, Row> ReadTable(KQ_ChartType type)
        {
            var file = KQ_ChartFILE.a_vGlobalFILEs.Single(file => file.m_vChartTypes.Contains(type));
            string name = file.m_vChartNames[Array.IndexOf(file.m_vChartTypes, type)];
            string path = Path.Combine(
                Repository.BuiltContent,
                "Charts",
                file.m_strFileName + KQ_ChartMGR.m_strChartExt
            );
            return KQ_JSONCtrl
                .LoadFromFile(path)
                .Rows(name)
                .ToDictionary(
                    row => KQ_JSONCtrl.GetINT(row, "iID"),
                    row => row.Members.ToDictionary(cell => cell.Key, cell => KQ_JSONCtrl.Get(row, cell.Key, ""))
                );
        }
    }
}
