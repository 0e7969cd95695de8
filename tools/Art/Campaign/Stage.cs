using Orvane.Art.Variants;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>One of a chapter's twelve stages, by its place from 1: its row, its texts and its monsters.</summary>
internal sealed record Stage(ChapterPlan Chapter, int Place) : IStaged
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

    public int Id => IdOf(Ordinal);

    public string LevelName => $"stage_{Id}";

    public Kind[] Cast => Array.ConvertAll(Chapter.List("cast"), Kind.Named);

    public Foe? Leader =>
        Place == InAChapter ? new Foe(Kind.Named(Chapter.List("boss")[0]), Rank.Boss)
        : Place % 4 == 0 ? new Foe(Kind.Named(Chapter.List("champions")[Place / 4 - 1]), Rank.Champion)
        : null;

    /// <summary>In a siege all waves come to one place, where those who are left add up.</summary>
    public Rhythm Rhythm => new(Fallen: Pattern == "siege" ? 0.7f : 0.5f, Notice: 0.05f);

    public Way Way =>
        Pattern == "siege"
            ? Way.Arena(Land)
            : Way.Named($"{Land}_{Turn(Chapter.List("routes"), Place - 1 + (Place - 1) / 4)}");

    /// <summary>The name of its place in its chapter's look.</summary>
    public string Setting => $"{Way.Name}_{Chapter.Number}";

    /// <summary>The name of its model.</summary>
    public string Scenery => Country == null ? Way.Name : Setting;

    /// <summary>The chapter's own, if it has one for this place.</summary>
    public Country? Country =>
        Way switch
        {
            { Place: "fields", Legs: not [] } when Chapter.Season is { } season => Country.Of(season),
            { Place: "ice", Legs: not [] } when Chapter.Frost is { } frost => Country.Of(frost),
            _ => null,
        };

    private int Ordinal => (Chapter.Number - 1) * InAChapter + Place;

    /// <summary>
    /// Leaders and sieges are fought more slowly than their life would have it, and chapter 2 is still a lesson.
    /// </summary>
    private float Leniency => (Leader != null || Pattern == "siege" ? 1.17f : 1) * (Chapter.Number == 2 ? 1.25f : 1);

    private string Land => Chapter.Places[(Place - 1) / 4];

    private string Pattern =>
        Leader is { } leader
            ? leader.Rank == Rank.Boss
                ? "boss"
                : "champion"
            : Turn(
                Chapter.List("patterns"),
                Place - 1 - Place / 4 + (Chapter.List("patterns").Length == 3 ? Place / 4 : 0)
            );

    public static List<Stage> AllOf(ChapterPlan chapter) =>
        [.. Enumerable.Range(1, InAChapter).Select(place => new Stage(chapter, place))];

    /// <summary>A stage opens and closes with its own pattern, and has the chapter's others between.</summary>
    public string[] PatternsIn(int clearing)
    {
        string[] others = [.. Chapter.List("patterns").Except([Pattern, "siege"]), "pack"];
        string between = Turn(others, Place + clearing);
        bool isLast = clearing == Way.Legs.Length;
        return Pattern == "siege" ? ["siege", between, "siege", Turn(others, Place + 1)]
            : isLast
                ? Leader != null ? []
                    : [between, Pattern]
            : clearing == 0 ? [Leader != null ? between : Pattern]
            : Way.Legs.Length < 3 ? [between, Turn(others, Place)]
            : [between];
    }

    public List<Entry> Wave(string pattern, Clearing clearing, int turn)
    {
        // Once common monsters know a combo, those whom a leader calls would take more of the hero's life than he does.
        bool areCalled = pattern == "minions",
            areSmall = areCalled && Chapter.Number >= Foe.ComboFrom;
        var wave = new Patterns(Cast, clearing, Place + turn).Wave(areSmall ? "small minions" : pattern);
        return areCalled ? wave.ConvertAll(entry => entry with { Foe = entry.Foe with { IsCalled = true } }) : wave;
    }

    public void Write(Sheets sheets, Plan plan, Scale scale, Blows blows)
    {
        var level = new Level(sheets, this);
        level.Write();
        foreach (var blow in blows.In(Ordinal, scale.Strength(Ordinal)))
            level.Add("unit_skill", blow);

        // The reward for clearing is two fifths of a run, the monsters carry the rest, and Perfect doubles both.
        bool led = Leader != null;
        var (gold, experience) = (
            scale.Gold(Ordinal) * (led ? 0.75f : 0.5f),
            scale.Experience(Ordinal) * (led ? 0.6f : 0.47f)
        );
        float life = level.Foes.Sum(foe => foe.Life),
            carriers = level.Foes.Where(foe => !foe.IsCalled).Sum(foe => foe.Life);
        long Share(Foe foe, float whole) => foe.IsCalled ? 0 : (long)(whole * 0.6f * foe.Life / carriers);
        long Perfect(float whole) => 2 * (Round(whole * 0.4f) + level.Foes.Sum(foe => Share(foe, whole)));

        var drops = Turn(Drops, Place - 1 - Place / 4 + Math.Max(Chapter.Number - 2, 0));
        int group =
            led ? 1023
            : Ordinal <= 18 ? drops.Early
            : drops.Late;
        foreach (var foe in level.Foes.Distinct())
        {
            WriteUnit(
                sheets,
                level,
                foe,
                scale.Strength(Ordinal),
                ("lDropGold", Share(foe, gold)),
                ("lDropEXP", Share(foe, experience)),
                ("iDropGroup", foe.IsCalled ? null : group),
                (
                    "iDropRate",
                    foe.Leads ? 10000
                    : foe.IsCalled ? null
                    : (int)Math.Min(34000 * foe.Life / carriers, 5000)
                )
            );
        }

        var (site, land) = (plan.Sites(Land)[Place - 1], Chapter.Text("land"));
        float limit = MathF.Round((level.IdleSeconds + life / Pace * Leniency) / 5) * 5;
        var (least, most) = Scale.Grades(Chapter.Number, led);
        var (kind, reward, count) = ExtraReward();
        string? warning =
            Place == InAChapter && Chapter.Warning is { } words ? sheets.Text($"{LevelName}_warning", words) : null;
        sheets.Add(
            "stage",
            ("iID", Id),
            (
                "strNameKey",
                sheets.Text(LevelName, new($"{land.English} {site.English}", $"{land.Korean} {site.Korean}"))
            ),
            ("btType", 0),
            ("iChapter", Chapter.Number),
            ("iMission", Place),
            ("iCoreLevel", Scale.Advised(Ordinal)),
            ("strScenePath", $"stage_{Setting}"),
            ("strChartPath", LevelName),
            ("strStageImageNameKey", $"picture_{Land}"),
            ("iRequiredID", IdOf(Ordinal - 1)),
            ("iPrevID", IdOf(Ordinal - 1)),
            ("iNextID", Ordinal < LastChapter * InAChapter ? IdOf(Ordinal + 1) : null),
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
            ("fRewardRate", MathF.Round(scale.Gold(Ordinal) * ExplorationShare, 1)),
            ("btAddRewardsType", kind),
            ("iAddRewardsID", reward),
            ("iAddRewardsCount", count),
            (
                "iObjectIndex",
                Place switch
                {
                    4 => 0,
                    6 => 4,
                    InAChapter => 2,
                    _ => reward == null ? null : 1,
                }
            ),
            ("iBossID1", led ? 301 : null),
            ("btPotion", Scale.Drinks(Chapter.Number)),
            ("fPotionTime", 60),
            ("btRevival", 3),
            ("iRevivalCost", 10),
            ("fRevivalRemainSec", 10),
            ("btCamType", 1),
            ("fCamPitch", 31),
            ("fStartX", Way.Start.X),
            ("fStartY", Way.Clearings[0].Level),
            ("fStartZ", Way.Start.Y),
            ("iGambleGroup", group),
            ("strTabIcon", $"achieve_{(led ? "weapon" : drops.Icon)}"),
            ("strGainMaxGrade", "text_key_gain_max_grade"),
            ("strNpcSprite", Turn(Guides, Ordinal)),
            ("strNpcTalkkey", TalkKey(sheets)),
            ("strMsgText", warning),
            ("iMsgNPCIndex", warning == null ? null : Sage)
        );
    }

    /// <summary>The template that has its colours.</summary>
    public string VariantOf(Foe foe) =>
        ElementOf(foe) < 0 || foe.Kind.OwnScale != null ? foe.Kind.Model : $"{foe.Kind.Model}_{Chapter.Element}";

    private static int IdOf(int ordinal) =>
        ((ordinal - 1) / InAChapter + 1) * 10000 + ((ordinal - 1) % InAChapter + 1) * 100;

    private static T Turn<T>(T[] choices, int turn) => choices[turn % choices.Length];

    /// <summary>To three figures, as a person would write it.</summary>
    private static long Round(float value)
    {
        double step = Math.Pow(10, Math.Max(0, Math.Floor(Math.Log10(value)) - 2));
        return (long)(Math.Round(value / step) * step);
    }

    private string TalkKey(Sheets sheets) =>
        Chapter.Tales is { Length: > 0 } tales
            ? sheets.Text($"{LevelName}_talk", tales[Place - 1])
            : $"text_key_{LevelName}_talk";

    private (int Kind, int? Id, int? Count) ExtraReward() =>
        Place switch
        {
            4 => (1, 2, 30 + 5 * Chapter.Number),
            6 => (1, 501, 1),
            2 or 8 or 10 => (1, 101 + (Chapter.Number * 3 + Place / 5) % 5, 10 + 4 * Chapter.Number),
            InAChapter => (0, 1023, 1),
            _ => (255, null, null),
        };

    /// <summary>The second of the cast keeps its own colours, which sets the others off.</summary>
    private int ElementOf(Foe foe) => !foe.Leads && foe.Kind == Cast[1] ? -1 : Array.IndexOf(Elements, Chapter.Element);

    private void WriteUnit(Sheets sheets, Level level, Foe foe, float strength, params (string, object?)[] drops)
    {
        int element = ElementOf(foe);
        string variant = VariantOf(foe);
        string name =
            foe.Rank == Rank.Boss
                ? sheets.Text($"boss_{Chapter.Number}", Chapter.Text("bossName"))
                : sheets.Text($"foe_{variant}_{(int)foe.Rank}", foe.Name(element < 0 ? "" : Chapter.Element));
        long Stat(float multiple) => Round(multiple * strength);
        level.Add(
            "unit",
            [
                ("iID", foe.Id),
                ("strNameKey", name),
                ("strModel", $"Prefabs/Units/{(foe.Rank == Rank.Boss ? $"chief_{Chapter.Number}" : variant)}"),
                ("fScale", foe.Scale),
                ("fRange", 30),
                ("fReturn", Way.Legs is [] ? null : Leash),
                ("fSelectWeight", foe.Leads ? 2 : null),
                ("btCanAttack", 1),
                ("btCanPushed", foe.Leads ? 0 : 1),
                ("iHP", Stat(foe.Life)),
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
        foreach (var row in foe.Wits(Chapter.Number, Scale.HeavyRate(Ordinal)))
            level.Add("ai", row);
    }
}
