using Orvane.Art.Variants;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>
/// One of the twelve stages of a chapter. Stages 4 and 8 end with a champion, and stage 12 ends with the boss. This
/// file chooses the place, the monsters and their leader.
/// </summary>
/// <param name="Chapter">The chapter's element in campaign.xml.</param>
/// <param name="Number">Number of the stage in its chapter, from 1.</param>
internal sealed partial record Stage(ChapterPlan Chapter, int Number) : IScriptedStage
{
    public const int StagesPerChapter = 12;

    private const string SiegePattern = "siege";

    /// <summary>The elements in the order of the game's element types.</summary>
    private static readonly string[] Elements = [.. Element.All.Select(element => element.Name)];

    /// <summary>ID of the stage's row, such as 20100 for stage 2-1.</summary>
    public int Id => IdOf(CampaignNumber);

    public string LevelName => $"stage_{Id}";

    /// <summary>The four kinds of monsters of the chapter. <see cref="WavePatterns"/> describes their roles.</summary>
    public MonsterKind[] Cast => Array.ConvertAll(Chapter.ReadList("cast"), MonsterKind.Get);

    /// <summary>The boss or champion at the end of the stage, or null if the stage has none.</summary>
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
    /// In a siege, all waves come to the same clearing. The next wave waits until more monsters are dead, so that the
    /// hero never faces too many at once.
    /// </summary>
    public WaveTiming WaveTiming => new(DeadShare: IsSiege ? 0.7f : 0.5f, DelaySeconds: 0.05f);

    /// <summary>Ground plan of the stage. Each stage uses the next route in the chapter's list.</summary>
    public Route Route
    {
        get
        {
            if (IsSiege)
                return Route.ForArena(PlaceKind);

            // A chapter has three parts of four stages. Skip one route between two parts, so that they don't use the
            // routes in the same order.
            int turn = Number - 1 + (Number - 1) / 4;
            return Route.Get($"{PlaceKind}_{PickInTurn(Chapter.ReadList("routes"), turn)}");
        }
    }

    /// <summary>Name of the place with the light and weather of this chapter, such as "fields_a_3".</summary>
    public string PlaceName => $"{Route.Name}_{Chapter.Number}";

    /// <summary>
    /// Name of the scenery's model and template. Chapters share them, unless the chapter has its own style.
    /// </summary>
    public string SceneryName => OwnStyle == null ? Route.Name : PlaceName;

    /// <summary>
    /// The chapter's own style for this route, or null if the route keeps its normal style. Arenas never have one.
    /// </summary>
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

    /// <summary>Number of the stage in the whole campaign, from 1.</summary>
    private int CampaignNumber => (Chapter.Number - 1) * StagesPerChapter + Number;

    /// <summary>The kind of place, such as "fields". It changes after every fourth stage.</summary>
    private string PlaceKind => Chapter.Places[(Number - 1) / 4];

    /// <summary>Number of earlier stages in the chapter that have no leader.</summary>
    private int StagesWithoutLeaderBefore => Number - 1 - Number / 4;

    /// <summary>Pattern of the first and the last wave. Empty if the stage has a leader.</summary>
    private string MainPattern
    {
        get
        {
            if (HasLeader)
                return "";

            // With only three patterns, stages 5 to 7 and 9 to 11 would repeat the order of stages 1 to 3. So shift the
            // list by one after every fourth stage.
            string[] patterns = Chapter.ReadList("patterns");
            int shift = patterns.Length == 3 ? Number / 4 : 0;
            return PickInTurn(patterns, StagesWithoutLeaderBefore + shift);
        }
    }

    public static List<Stage> AllOf(ChapterPlan chapter) =>
        [.. Enumerable.Range(1, StagesPerChapter).Select(number => new Stage(chapter, number))];

    /// <summary>
    /// Returns the wave patterns of a clearing. The first and the last wave of a stage have its main pattern, and the
    /// others have the remaining patterns of the chapter. The last clearing of a stage with a leader has no waves.
    /// </summary>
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

        // Short routes have two waves in the middle clearing, so that all stages have about the same number of
        // monsters.
        bool isShortRoute = Route.Passages.Length < 3;
        return isShortRoute ? [otherPattern, PickInTurn(otherPatterns, Number)] : [otherPattern];
    }

    public List<Spawn> CreateWave(string pattern, Clearing clearing, int turn)
    {
        var patterns = new WavePatterns(Cast, clearing, Number + turn);
        if (pattern != LevelWriter.MinionPattern)
            return patterns.CreateWave(pattern);

        // In later chapters, common monsters attack twice in a row. Minions of normal size would then do more damage
        // than their leader.
        bool areSmall = Chapter.Number >= StageMonster.FirstChapterWithCombos;
        var minions = patterns.CreateWave(areSmall ? "small minions" : pattern);
        return minions.ConvertAll(spawn => spawn with { Monster = spawn.Monster with { IsMinion = true } });
    }

    /// <summary>
    /// Returns the name of the monster's template in Prefabs/Units, in the colours of the chapter's element.
    /// </summary>
    public string VariantOf(StageMonster monster)
    {
        bool hasOwnColours = monster.Kind.OwnScale != null || ElementTypeOf(monster) == null;
        return hasOwnColours ? monster.Kind.Model : $"{monster.Kind.Model}_{Chapter.Element}";
    }

    /// <summary>
    /// Returns the number of the monster's element type, or null if the monster has no element. The second monster of
    /// the chapter never has an element, so that its colours differ from those of the other monsters.
    /// </summary>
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
