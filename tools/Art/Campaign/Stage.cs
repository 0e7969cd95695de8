using Orvane.Art.Variants;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>One of a chapter's twelve stages, by its place from 1: its row, its texts and its monsters.</summary>
internal sealed record Stage(ChapterPlan Chapter, int Number) : IScriptedStage
{
    public const int InAChapter = 12;

    private const int LastChapter = 24;

    /// <summary>
    /// As in chapter 1: an exploration adds some two fifths to the gold of the clears that it asks for.
    /// </summary>
    private const float ExplorationShare = 0.001f;

    /// <summary>His place among the portraits of a message box.</summary>
    private const int Sage = 2;

    /// <summary>Wider than any clearing, so that a monster goes home only when the hero has left its own.</summary>
    private const float Leash = 20;

    /// <summary>
    /// The life, in units of a stage's strength, that a hero who is up to the stage takes off in a second.
    /// </summary>
    private const float Pace = 1600;

    private static readonly string[] Elements = [.. Element.All.Select(element => element.Name)];

    private static readonly string[] Guides =
    [
        "npc_portrait_04",
        "npc_001",
        "npc_003",
        "npc_005",
        "npc_portrait_06",
        "npc_portrait_05",
        "npc_portrait_01",
        "npc_004",
        "npc_002",
    ];

    private static readonly (int Early, int Late, string Icon)[] Drops =
    [
        (1021, 1022, "weapon"),
        (1024, 1027, "armor"),
        (1025, 1028, "sub_armor"),
        (1026, 1029, "accessory"),
    ];

    public int Id => IdOf(CampaignNumber);

    public string LevelName => $"stage_{Id}";

    public MonsterKind[] Cast => Array.ConvertAll(Chapter.List("cast"), MonsterKind.Get);

    public StageMonster? Leader =>
        Number == InAChapter ? new StageMonster(MonsterKind.Get(Chapter.List("boss")[0]), MonsterRank.Boss)
        : Number % 4 == 0
            ? new StageMonster(MonsterKind.Get(Chapter.List("champions")[Number / 4 - 1]), MonsterRank.Champion)
        : null;

    /// <summary>In a siege all waves come to one place, where those who are left add up.</summary>
    public WaveTiming WaveTiming => new(Fallen: Pattern == "siege" ? 0.7f : 0.5f, Notice: 0.05f);

    public Route Route =>
        Pattern == "siege"
            ? Route.ForArena(PlaceKind)
            : Route.Get($"{PlaceKind}_{PickInTurn(Chapter.List("routes"), turn: Number - 1 + (Number - 1) / 4)}");

    /// <summary>The name of its place in its chapter's look.</summary>
    public string PlaceName => $"{Route.Name}_{Chapter.Number}";

    /// <summary>The name of its model.</summary>
    public string SceneryName => OwnStyle == null ? Route.Name : PlaceName;

    /// <summary>The chapter's own, if it has one for this place.</summary>
    public RouteStyle? OwnStyle =>
        Route switch
        {
            { Place: "fields", Passages: not [] } when Chapter.FieldsColours is { } season => RouteStyle.For(season),
            { Place: "ice", Passages: not [] } when Chapter.IceStyle is { } frost => RouteStyle.For(frost),
            _ => null,
        };

    private int CampaignNumber => (Chapter.Number - 1) * InAChapter + Number;

    /// <summary>
    /// Leaders and sieges are fought more slowly than their life would have it, and chapter 2 is still a lesson.
    /// </summary>
    private float Leniency => (Leader != null || Pattern == "siege" ? 1.17f : 1) * (Chapter.Number == 2 ? 1.25f : 1);

    private string PlaceKind => Chapter.Places[(Number - 1) / 4];

    private string Pattern =>
        Leader is { } leader
            ? leader.Rank == MonsterRank.Boss
                ? "boss"
                : "champion"
            : PickInTurn(
                Chapter.List("patterns"),
                turn: Number - 1 - Number / 4 + (Chapter.List("patterns").Length == 3 ? Number / 4 : 0)
            );

    public static List<Stage> AllOf(ChapterPlan chapter) =>
        [.. Enumerable.Range(1, InAChapter).Select(place => new Stage(chapter, place))];

    /// <summary>A stage opens and closes with its own pattern, and has the chapter's others between.</summary>
    public string[] PatternsIn(int clearing)
    {
        string[] others = [.. Chapter.List("patterns").Except([Pattern, "siege"]), "pack"];
        string between = PickInTurn(others, turn: Number + clearing);
        bool isLast = clearing == Route.Passages.Length;
        return Pattern == "siege" ? ["siege", between, "siege", PickInTurn(others, turn: Number + 1)]
            : isLast
                ? Leader != null ? []
                    : [between, Pattern]
            : clearing == 0 ? [Leader != null ? between : Pattern]
            : Route.Passages.Length < 3 ? [between, PickInTurn(others, Number)]
            : [between];
    }

    public List<Spawn> CreateWave(string pattern, Clearing clearing, int turn)
    {
        // Once common monsters know a combo, those whom a leader calls would take more of the hero's life than he does.
        bool areCalled = pattern == "minions";
        bool areSmall = areCalled && Chapter.Number >= StageMonster.ComboFrom;
        var wave = new WavePatterns(Cast, clearing, turn: Number + turn).CreateWave(
            areSmall ? "small minions" : pattern
        );
        return areCalled ? wave.ConvertAll(entry => entry with { Foe = entry.Foe with { IsMinion = true } }) : wave;
    }

    public void Write(TableWriter sheets, Plan plan, Difficulty scale, MonsterSkills blows)
    {
        var level = new LevelWriter(sheets, this);
        level.Write();
        foreach (var blow in blows.RowsFor(CampaignNumber, strength: scale.Strength(CampaignNumber)))
            level.Add("unit_skill", blow);

        // The reward for clearing is two fifths of a run, the monsters carry the rest, and Perfect doubles both.
        bool led = Leader != null;
        float gold = scale.Gold(CampaignNumber) * (led ? 0.75f : 0.5f);
        float experience = scale.Experience(CampaignNumber) * (led ? 0.6f : 0.47f);
        float life = level.Foes.Sum(foe => foe.Health);
        float carriers = level.Foes.Where(foe => !foe.IsMinion).Sum(foe => foe.Health);
        long Share(StageMonster foe, float whole) => foe.IsMinion ? 0 : (long)(whole * 0.6f * foe.Health / carriers);
        long Perfect(float whole) => 2 * (Round(whole * 0.4f) + level.Foes.Sum(foe => Share(foe, whole)));

        var drops = PickInTurn(Drops, turn: Number - 1 - Number / 4 + Math.Max(Chapter.Number - 2, 0));
        int group =
            led ? 1023
            : CampaignNumber <= 18 ? drops.Early
            : drops.Late;
        foreach (var foe in level.Foes.Distinct())
        {
            WriteUnit(
                sheets,
                level,
                foe,
                strength: scale.Strength(CampaignNumber),
                ("lDropGold", Share(foe, gold)),
                ("lDropEXP", Share(foe, experience)),
                ("iDropGroup", foe.IsMinion ? null : group),
                (
                    "iDropRate",
                    foe.IsLeader ? 10000
                    : foe.IsMinion ? null
                    : (int)Math.Min(34000 * foe.Health / carriers, 5000)
                )
            );
        }

        var site = plan.Sites(PlaceKind)[Number - 1];
        var land = Chapter.Text("land");
        float limit = MathF.Round((level.IdleSeconds + life / Pace * Leniency) / 5) * 5;
        var (least, most) = Difficulty.Grades(Chapter.Number, led);
        var (kind, reward, count) = ExtraReward();
        string? warning =
            Number == InAChapter && Chapter.Warning is { } words ? sheets.Text($"{LevelName}_warning", words) : null;
        sheets.Add(
            "stage",
            ("iID", Id),
            (
                "strNameKey",
                sheets.Text(LevelName, new($"{land.English} {site.English}", $"{land.Korean} {site.Korean}"))
            ),
            ("btType", 0),
            ("iChapter", Chapter.Number),
            ("iMission", Number),
            ("iCoreLevel", Difficulty.Advised(CampaignNumber)),
            ("strScenePath", $"stage_{PlaceName}"),
            ("strChartPath", LevelName),
            ("strStageImageNameKey", $"picture_{PlaceKind}"),
            ("iRequiredID", IdOf(CampaignNumber - 1)),
            ("iPrevID", IdOf(CampaignNumber - 1)),
            ("iNextID", CampaignNumber < LastChapter * InAChapter ? IdOf(CampaignNumber + 1) : null),
            ("fTime0", limit),
            ("fTime1", MathF.Round(limit * 0.3f) * 5),
            ("fTime2", MathF.Max(limit * 3, 180)),
            ("lUseAdventurePoint", 4 + (Chapter.Number + 3) / 8 + (led ? 1 : 0)),
            ("lGold", Round(gold * 0.4f)),
            ("lEXP", Round(experience * 0.4f)),
            ("lGoldinfo", Perfect(gold)),
            ("lEXPinfo", Perfect(experience)),
            ("iDropGroup", group),
            ("iDropMAX", led ? 4 : 3),
            ("iDropGradeMIN", least),
            ("iDropGradeMAX", most),
            ("fRewardRate", MathF.Round(scale.Gold(CampaignNumber) * ExplorationShare, 1)),
            ("btAddRewardsType", kind),
            ("iAddRewardsID", reward),
            ("iAddRewardsCount", count),
            (
                "iObjectIndex",
                Number switch
                {
                    4 => 0,
                    6 => 4,
                    InAChapter => 2,
                    _ => reward == null ? null : 1,
                }
            ),
            ("iBossID1", led ? 301 : null),
            ("btPotion", Difficulty.Drinks(Chapter.Number)),
            ("fPotionTime", 60),
            ("btRevival", 3),
            ("iRevivalCost", 10),
            ("fRevivalRemainSec", 10),
            ("btCamType", 1),
            ("fCamPitch", 31),
            ("fStartX", Route.Start.X),
            ("fStartY", Route.Clearings[0].Height),
            ("fStartZ", Route.Start.Y),
            ("iGambleGroup", group),
            ("strTabIcon", $"achieve_{(led ? "weapon" : drops.Icon)}"),
            ("strGainMaxGrade", "text_key_gain_max_grade"),
            ("strNpcSprite", PickInTurn(Guides, CampaignNumber)),
            ("strNpcTalkkey", TalkKey(sheets)),
            ("strMsgText", warning),
            ("iMsgNPCIndex", warning == null ? null : Sage)
        );
    }

    /// <summary>The template that has its colours.</summary>
    public string VariantOf(StageMonster foe) =>
        ElementOf(foe) < 0 || foe.Kind.OwnScale != null ? foe.Kind.Model : $"{foe.Kind.Model}_{Chapter.Element}";

    private static int IdOf(int ordinal) =>
        ((ordinal - 1) / InAChapter + 1) * 10000 + ((ordinal - 1) % InAChapter + 1) * 100;

    private static T PickInTurn<T>(T[] choices, int turn) => choices[turn % choices.Length];

    /// <summary>To three figures, as a person would write it.</summary>
    private static long Round(float value)
    {
        double step = Math.Pow(10, Math.Max(0, Math.Floor(Math.Log10(value)) - 2));
        return (long)(Math.Round(value / step) * step);
    }

    private string TalkKey(TableWriter sheets) =>
        Chapter.GuideTexts is { Length: > 0 } tales
            ? sheets.Text($"{LevelName}_talk", tales[Number - 1])
            : $"text_key_{LevelName}_talk";

    private (int Kind, int? Id, int? Count) ExtraReward() =>
        Number switch
        {
            4 => (1, 2, 30 + 5 * Chapter.Number),
            6 => (1, 501, 1),
            2 or 8 or 10 => (1, 101 + (Chapter.Number * 3 + Number / 5) % 5, 10 + 4 * Chapter.Number),
            InAChapter => (0, 1023, 1),
            _ => (255, null, null),
        };

    /// <summary>The second of the cast keeps its own colours, which sets the others off.</summary>
    private int ElementOf(StageMonster foe) =>
        !foe.IsLeader && foe.Kind == Cast[1] ? -1 : Array.IndexOf(Elements, Chapter.Element);

    private void WriteUnit(
        TableWriter sheets,
        LevelWriter level,
        StageMonster foe,
        float strength,
        params (string, object?)[] drops
    )
    {
        int element = ElementOf(foe);
        string variant = VariantOf(foe);
        string name =
            foe.Rank == MonsterRank.Boss
                ? sheets.Text($"boss_{Chapter.Number}", Chapter.Text("bossName"))
                : sheets.Text($"foe_{variant}_{(int)foe.Rank}", foe.Name(element < 0 ? "" : Chapter.Element));
        long Stat(float multiple) => Round(multiple * strength);
        level.Add(
            "unit",
            [
                ("iID", foe.Id),
                ("strNameKey", name),
                ("strModel", $"Prefabs/Units/{(foe.Rank == MonsterRank.Boss ? $"chief_{Chapter.Number}" : variant)}"),
                ("fScale", foe.Scale),
                ("fRange", 30),
                ("fReturn", Route.Passages is [] ? null : Leash),
                ("fSelectWeight", foe.IsLeader ? 2 : null),
                ("btCanAttack", 1),
                ("btCanPushed", foe.IsLeader ? 0 : 1),
                ("iHP", Stat(foe.Health)),
                ("iAP", Stat(foe.Attack)),
                ("iDP", Stat(foe.Kind.Defence)),
                ("iAL", Stat(200)),
                ("iDL", Stat(foe.Kind.Evasion)),
                ("iCriticalAL", Stat(60)),
                ("iCriticalDL", Stat(200)),
                ("iCriticalAP", Stat(55)),
                ("iCriticalDP", Stat(20)),
                ("btElementType", element < 0 ? null : element),
                ("iElementAP", element < 0 ? null : Stat(20)),
                ("iElementDP", element < 0 ? null : Stat(30)),
                .. drops,
            ]
        );
        foreach (var row in foe.AIRows(Chapter.Number, heavyRate: Difficulty.HeavyRate(CampaignNumber)))
            level.Add("ai", row);
    }
}
