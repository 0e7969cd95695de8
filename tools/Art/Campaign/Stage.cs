using Orvane.Art.Variants;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <param name="Number">Number of the stage in its chapter, from 1 to 12.</param>
internal sealed partial record Stage(ChapterPlan Chapter, int Number) : IScriptedStage
{
    public const int StagesPerChapter = 12;

    private const string SiegePattern = "siege";

    /// <summary>In the unit table, an element such as "fire" is written as its index in this array.</summary>
    private static readonly string[] Elements = [.. Element.All.Select(element => element.Name)];

    /// <summary>ID in the stage table, such as 20100 for stage 1 of chapter 2.</summary>
    public int Id => IdOf(CampaignNumber);

    public string LevelName => $"stage_{Id}";

    /// <summary>
    /// The four kinds of common monsters in the chapter: [0] and [1] fight at close range, [2] shoots, and [3] has
    /// armour.
    /// </summary>
    public MonsterKind[] Cast => Array.ConvertAll(Chapter.ReadList("cast"), MonsterKind.Get);

    public StageMonster? Leader
    {
        get
        {
            if (Number == StagesPerChapter)
                return new StageMonster(MonsterKind.Get(Chapter.ReadList("boss")[0]), MonsterRank.Boss);
            if (Number % 4 != 0)
                return null;

            string champion = Chapter.ReadList("champions")[Number / 4 - 1];
            return new StageMonster(MonsterKind.Get(champion), MonsterRank.Champion);
        }
    }

    /// <summary>
    /// The next group of monsters appears when half of the previous group is dead. A siege waits for more deaths,
    /// because all its groups come to the same clearing and would crowd it.
    /// </summary>
    public WaveTiming WaveTiming => new(DeadShare: IsSiege ? 0.7f : 0.5f, DelaySeconds: 0.05f);

    public Route Route
    {
        get
        {
            if (IsSiege)
                return Route.ForArena(PlaceKind);

            int shiftForVariety = (Number - 1) / 4;
            string route = PickInTurn(Chapter.ReadList("routes"), Number - 1 + shiftForVariety);
            return Route.Get($"{PlaceKind}_{route}");
        }
    }

    public string PlaceName => $"{Route.Name}_{Chapter.Number}";

    public string SceneryName => OwnStyle == null ? Route.Name : PlaceName;

    public RouteStyle? OwnStyle
    {
        get
        {
            if (Route.Passages is [])
                return null;
            if (Route.Place == "fields" && Chapter.FieldsColours is { } colours)
                return RouteStyle.For(colours);
            if (Route.Place == "ice" && Chapter.IceStyle is { } iceStyle)
                return RouteStyle.For(iceStyle);
            return null;
        }
    }

    private bool HasLeader => Leader != null;

    private bool IsSiege => MainPattern == SiegePattern;

    /// <summary>Counts through all chapters: stage 1 of chapter 2 has the number 13.</summary>
    private int CampaignNumber => (Chapter.Number - 1) * StagesPerChapter + Number;

    private string PlaceKind => Chapter.Places[(Number - 1) / 4];

    private int EarlierStagesWithoutLeader => Number - 1 - Number / 4;

    private string MainPattern
    {
        get
        {
            if (HasLeader)
                return "";

            string[] patterns = Chapter.ReadList("patterns");
            bool wouldRepeatOrder = patterns.Length == 3;
            int shiftForVariety = wouldRepeatOrder ? Number / 4 : 0;
            return PickInTurn(patterns, EarlierStagesWithoutLeader + shiftForVariety);
        }
    }

    public static List<Stage> AllOf(ChapterPlan chapter) =>
        [.. Enumerable.Range(1, StagesPerChapter).Select(number => new Stage(chapter, number))];

    public string[] PatternsIn(int clearing)
    {
        string[] otherPatterns = [.. Chapter.ReadList("patterns").Except([MainPattern, SiegePattern]), "pack"];
        string otherPattern = PickInTurn(otherPatterns, Number + clearing);
        if (IsSiege)
            return [SiegePattern, otherPattern, SiegePattern, PickInTurn(otherPatterns, Number + 1)];

        bool isLast = clearing == Route.Passages.Length;
        if (isLast)
            return HasLeader ? [] : [otherPattern, MainPattern];
        if (clearing == 0)
            return [HasLeader ? otherPattern : MainPattern];

        // Short routes have fewer clearings, so put two waves into the middle clearing.
        bool isShortRoute = Route.Passages.Length < 3;
        return isShortRoute ? [otherPattern, PickInTurn(otherPatterns, Number)] : [otherPattern];
    }

    public List<Spawn> CreateWave(string pattern, Clearing clearing, int waveIndex)
    {
        var patterns = new WavePatterns(Cast, clearing, Number + waveIndex);
        if (pattern != LevelWriter.MinionPattern)
            return patterns.CreateWave(pattern);

        // In later chapters, common monsters can attack twice in a row, and would do more damage than the boss whom
        // they help. So use small monsters, which never attack twice in a row.
        bool areSmall = Chapter.Number >= StageMonster.FirstChapterWithCombos;
        var minions = patterns.CreateWave(areSmall ? "small minions" : pattern);
        return minions.ConvertAll(spawn => spawn with { Monster = spawn.Monster with { IsMinion = true } });
    }

    /// <summary>
    /// Returns the name of a template in Prefabs/Units, such as "wolf_ice" for a wolf in the colours of ice.
    /// </summary>
    public string VariantOf(StageMonster monster)
    {
        bool hasElementColours = !monster.Kind.HasOwnColours && ElementTypeOf(monster) != null;
        return hasElementColours ? $"{monster.Kind.Model}_{Chapter.Element}" : monster.Kind.Model;
    }

    /// <summary>Returns the monster's element as an index of <see cref="Elements"/>, or null if it has none.</summary>
    private int? ElementTypeOf(StageMonster monster)
    {
        bool isWithoutElement = !monster.IsLeader && monster.Kind == Cast[1];
        int type = Array.IndexOf(Elements, Chapter.Element);
        return isWithoutElement || type < 0 ? null : type;
    }

    private static int IdOf(int campaignNumber)
    {
        var (chapterIndex, stageIndex) = Math.DivRem(campaignNumber - 1, StagesPerChapter);
        return (chapterIndex + 1) * 10000 + (stageIndex + 1) * 100;
    }

    private static T PickInTurn<T>(T[] choices, int turn) => choices[turn % choices.Length];
}
