namespace Orvane.Art.Campaign;

/// <summary>
/// A kind of monster. Its stats are multiples of a stage's strength, its reach is that of its plain attack.
/// </summary>
internal sealed record Kind(
    string Model,
    Words Name,
    int Life,
    int Attack,
    int Defence,
    int Evasion,
    float Reach,
    float Pause
)
{
    private static readonly OrderedDictionary<string, Kind> All = new()
    {
        ["goblin"] = new("goblin", new("Goblin", "고블린"), 1200, 180, 30, 110, 1.2f, 2.2f),
        ["archer"] = new("goblin_archer", new("Archer", "궁수"), 850, 185, 20, 120, 8, 3),
        ["imp"] = new("imp", new("Imp", "임프"), 1000, 180, 25, 170, 1.2f, 1.8f),
        ["wolf"] = new("wolf", new("Wolf", "늑대"), 1100, 185, 25, 160, 1.4f, 1.6f),
        ["skeleton"] = new("skeleton", new("Skeleton", "해골 병사"), 1550, 195, 50, 90, 1.5f, 2.2f),
        ["spider"] = new("spider", new("Spider", "거미"), 1100, 178, 35, 140, 1.3f, 2.2f),
        ["wisp"] = new("wisp", new("Wisp", "도깨비불"), 750, 170, 15, 200, 7, 3),
        ["golem"] = new("golem", new("Golem", "골렘"), 2050, 198, 60, 40, 1.8f, 3) { Grabs = true },
        ["ogre"] = new("ogre", new("Ogre", "오우거"), 0, 200, 45, 80, 2.4f, 2.2f) { Grabs = true, IsGiant = true },
        ["lich"] = new("lich", new("Lich", "리치"), 0, 195, 40, 130, 7, 3) { IsGiant = true, Growth = 1.25f },
        ["drake"] = new("drake", new("Drake", "용"), 0, 205, 50, 100, 3, 2.2f) { Grabs = true, IsGiant = true },
        ["king_fire"] = Guest("king_fire", 2.6f, 2.4f),
        ["king_ice"] = Guest("king_ice", 2.4f, 1.4f),
        ["king_thunder"] = Guest("king_thunder", 2.7f, 2.1f),
        ["king_poison"] = Guest("king_poison", 2.3f, 1.9f),
        ["king_dark"] = Guest("king_dark", 2.5f, 1.8f),
        ["raid_warlord"] = Guest("raid_warlord", 2.6f, 1.1f),
        ["raid_eye"] = Guest("raid_eye", 5.1f, 2.2f),
        ["raid_hierophant"] = Guest("raid_hierophant", 7, 1.15f),
        ["raid_wyrm"] = Guest("raid_wyrm", 3.1f, 1.05f),
        ["lich_deathless"] = new("lich_deathless", default, 0, 195, 40, 130, 7, 3) { OwnScale = 1.4f, IsGiant = true },
    };

    public int Number => All.Values.ToList().IndexOf(this) + 1;

    public bool Shoots => Reach > 5;

    public bool Grabs { get; init; }

    /// <summary>By birth; others are scaled up to lead.</summary>
    public bool IsGiant { get; init; }

    /// <summary>What makes a giant of one who was born hardly taller than a hero.</summary>
    public float Growth { get; init; } = 1;

    /// <summary>The scale of a boss of the dungeons, who also keeps his own colours.</summary>
    public float? OwnScale { get; init; }

    public static Kind Named(string name) =>
        All.GetValueOrDefault(name) ?? throw new InvalidDataException($"{Plan.File}: there is no monster \"{name}\"");

    private static Kind Guest(string model, float reach, float scale) =>
        new(model, default, 0, 190, 48, 90, reach, 2.4f) { OwnScale = scale, IsGiant = true };
}

internal enum Rank
{
    Common = 1,
    Small,
    Elder,
    Champion,
    Boss,
}

internal readonly record struct Foe(Kind Kind, Rank Rank = Rank.Common)
{
    private const int Strike = 1,
        Shot = 2,
        HeavyBlow = 3,
        GreatAttack = 4,
        SecondStrike = 5,
        Grab = 6;

    /// <summary>The chapter from which common monsters know a combo.</summary>
    public const int ComboFrom = 10;

    /// <summary>How often who leads or is old chooses the heavy blow, against 100 strikes.</summary>
    public const int HeavyRate = 60;

    /// <summary>Above the ids of hand-written units, whose AI rows are in every level.</summary>
    public int Id => Row ?? (IsCalled ? 2000 : 1000) + (int)Rank * 100 + Kind.Number;

    /// <summary>The id of a hand-written unit.</summary>
    public int? Row { get; init; }

    /// <summary>
    /// By a leader, whose fall ends the stage. It carries nothing, or whoever goes for him first would be paid less.
    /// </summary>
    public bool IsCalled { get; init; }

    public bool Leads => Rank >= Rank.Champion;

    public int Phases =>
        Rank == Rank.Boss ? 3
        : Leads ? 2
        : 1;

    public float Scale =>
        Kind.IsGiant
            ? Kind.OwnScale ?? Kind.Growth
            : Rank switch
            {
                Rank.Small => 0.75f,
                Rank.Elder => Kind.Grabs ? 1.15f : 1.3f,
                Rank.Common => 1,
                _ => Kind.Grabs ? 1.5f : 1.65f,
            };

    public float Life =>
        Rank switch
        {
            Rank.Small => Kind.Life * 0.7f,
            Rank.Elder => 4200,
            Rank.Champion => 15000,
            Rank.Boss => 24000,
            _ => Kind.Life * 1.4f,
        };

    public float Attack =>
        Kind.Attack
        * Rank switch
        {
            Rank.Small => 0.93f,
            Rank.Common or Rank.Champion => 0.98f,
            Rank.Elder => 1.05f,
            _ => 0.95f,
        };

    public Words Name(string element)
    {
        Words name = element switch
        {
            "fire" => new("Cinder {0}", "잿불 {0}"),
            "ice" => new("Frost {0}", "서리 {0}"),
            "thunder" => new("Storm {0}", "폭풍 {0}"),
            "poison" => new("Blight {0}", "역병 {0}"),
            "dark" => new("Shadow {0}", "그림자 {0}"),
            _ => new("{0}", "{0}"),
        };
        Words title = Rank switch
        {
            Rank.Small => new("Lesser {0}", "작은 {0}"),
            Rank.Elder => new("Elder {0}", "노련한 {0}"),
            Rank.Champion => new("{0} Champion", "{0} 우두머리"),
            _ => new("{0}", "{0}"),
        };
        return title.With(name.With(Kind.Name));
    }

    /// <summary>Its AI rows: one set a phase, each quicker and with more skills than the one before.</summary>
    /// <param name="chapter">In which it is met.</param>
    /// <param name="heavyRate">How often a common one chooses the heavy blow.</param>
    public IEnumerable<(string, object?)[]> Wits(int chapter, int heavyRate)
    {
        for (int set = 0; set < Phases; set++)
        {
            var (foe, first, phase) = (this, Id * 100 + set * 10, set);
            float reach = Kind.Shoots || Kind.IsGiant ? Kind.Reach : Kind.Reach * MathF.Min(Scale, 1.4f);
            (string, object?)[] Row(int skill, int? rate, float? pause, float delay, float range, int? next = null) =>
                [
                    ("iID", first + skill),
                    ("iUnitID", foe.Id),
                    ("iSetID", phase),
                    ("iSkill", skill),
                    ("iRate", rate),
                    ("fReuseTime", pause),
                    ("fDelay", delay),
                    ("fRangeMAX", range),
                    ("fReviseMAX", foe.Kind.Shoots ? 1 : 0.3f),
                    ("iNextID", next),
                    ("fRangeMIN", foe.Kind.Shoots && !foe.Leads ? 2 : null),
                    ("fReviseMIN", foe.Kind.Shoots && !foe.Leads ? 1.5f : null),
                ];

            bool chains = set > 0 || !Kind.Shoots && Rank != Rank.Small && chapter >= ComboFrom;
            float haste = Leads ? 1.1f - 0.2f * set : 1.5f;
            yield return Row(
                Kind.Shoots ? Shot : Strike,
                100,
                Kind.Pause * haste,
                0.5f,
                reach,
                chains ? first + SecondStrike : null
            );

            // Automatic play goes only for whom it can run straight at, so who strikes across an obstacle must at times
            // come round.
            if (reach > 1.5f)
            {
                yield return
                [
                    ("iID", first),
                    ("iUnitID", Id),
                    ("iSetID", set),
                    ("iSkill", Kind.Shoots ? Shot : Strike),
                    ("iRate", 60),
                    ("fReuseTime", 5),
                    ("fDelay", 0.8f),
                    ("fRangeMAX", 1),
                    ("fReviseMAX", 0.3f),
                ];
            }

            if (chains)
                yield return Row(SecondStrike, null, null, 0.6f, reach);
            if (Rank != Rank.Small)
                yield return Row(HeavyBlow, Rank == Rank.Common ? heavyRate : HeavyRate, 10 * haste, 1.2f, reach);
            if (set > 0)
                yield return Row(GreatAttack, 200, 15 * haste, 1.6f, reach);
            if (set > 0 && Kind.Grabs)
                yield return Row(Grab, 70, 16, 1, 1.2f);
        }
    }
}
