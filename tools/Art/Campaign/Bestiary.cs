namespace Orvane.Art.Campaign;

/// <summary>
/// A kind of monster. Its stats are multiples of a stage's strength, its reach is that of its plain attack.
/// </summary>
internal sealed record MonsterKind(
    string Model,
    BilingualText Name,
    int Health,
    int Attack,
    int Defence,
    int Evasion,
    float Reach,
    float AttackPause
)
{
    private static readonly OrderedDictionary<string, MonsterKind> All = new()
    {
        ["goblin"] = new(
            "goblin",
            new("Goblin", "고블린"),
            Health: 1200,
            Attack: 180,
            Defence: 30,
            Evasion: 110,
            Reach: 1.2f,
            AttackPause: 2.2f
        ),
        ["archer"] = new(
            "goblin_archer",
            new("Archer", "궁수"),
            Health: 850,
            Attack: 185,
            Defence: 20,
            Evasion: 120,
            Reach: 8,
            AttackPause: 3
        ),
        ["imp"] = new(
            "imp",
            new("Imp", "임프"),
            Health: 1000,
            Attack: 180,
            Defence: 25,
            Evasion: 170,
            Reach: 1.2f,
            AttackPause: 1.8f
        ),
        ["wolf"] = new(
            "wolf",
            new("Wolf", "늑대"),
            Health: 1100,
            Attack: 185,
            Defence: 25,
            Evasion: 160,
            Reach: 1.4f,
            AttackPause: 1.6f
        ),
        ["skeleton"] = new(
            "skeleton",
            new("Skeleton", "해골 병사"),
            Health: 1550,
            Attack: 195,
            Defence: 50,
            Evasion: 90,
            Reach: 1.5f,
            AttackPause: 2.2f
        ),
        ["spider"] = new(
            "spider",
            new("Spider", "거미"),
            Health: 1100,
            Attack: 178,
            Defence: 35,
            Evasion: 140,
            Reach: 1.3f,
            AttackPause: 2.2f
        ),
        ["wisp"] = new(
            "wisp",
            new("Wisp", "도깨비불"),
            Health: 750,
            Attack: 170,
            Defence: 15,
            Evasion: 200,
            Reach: 7,
            AttackPause: 3
        ),
        ["golem"] = new(
            "golem",
            new("Golem", "골렘"),
            Health: 2050,
            Attack: 198,
            Defence: 60,
            Evasion: 40,
            Reach: 1.8f,
            AttackPause: 3
        )
        {
            CanGrab = true,
        },
        ["ogre"] = new(
            "ogre",
            new("Ogre", "오우거"),
            Health: 0,
            Attack: 200,
            Defence: 45,
            Evasion: 80,
            Reach: 2.4f,
            AttackPause: 2.2f
        )
        {
            CanGrab = true,
            IsGiant = true,
        },
        ["lich"] = new(
            "lich",
            new("Lich", "리치"),
            Health: 0,
            Attack: 195,
            Defence: 40,
            Evasion: 130,
            Reach: 7,
            AttackPause: 3
        )
        {
            IsGiant = true,
            Growth = 1.25f,
        },
        ["drake"] = new(
            "drake",
            new("Drake", "용"),
            Health: 0,
            Attack: 205,
            Defence: 50,
            Evasion: 100,
            Reach: 3,
            AttackPause: 2.2f
        )
        {
            CanGrab = true,
            IsGiant = true,
        },
        ["king_fire"] = DungeonBoss("king_fire", reach: 2.6f, scale: 2.4f),
        ["king_ice"] = DungeonBoss("king_ice", reach: 2.4f, scale: 1.4f),
        ["king_thunder"] = DungeonBoss("king_thunder", reach: 2.7f, scale: 2.1f),
        ["king_poison"] = DungeonBoss("king_poison", reach: 2.3f, scale: 1.9f),
        ["king_dark"] = DungeonBoss("king_dark", reach: 2.5f, scale: 1.8f),
        ["raid_warlord"] = DungeonBoss("raid_warlord", reach: 2.6f, scale: 1.1f),
        ["raid_eye"] = DungeonBoss("raid_eye", reach: 5.1f, scale: 2.2f),
        ["raid_hierophant"] = DungeonBoss("raid_hierophant", reach: 7, scale: 1.15f),
        ["raid_wyrm"] = DungeonBoss("raid_wyrm", reach: 3.1f, scale: 1.05f),
        ["lich_deathless"] = new(
            "lich_deathless",
            default,
            Health: 0,
            Attack: 195,
            Defence: 40,
            Evasion: 130,
            Reach: 7,
            AttackPause: 3
        )
        {
            OwnScale = 1.4f,
            IsGiant = true,
        },
    };

    public int Number => All.Values.ToList().IndexOf(this) + 1;

    public bool IsRanged => Reach > 5;

    public bool CanGrab { get; init; }

    /// <summary>By birth; others are scaled up to lead.</summary>
    public bool IsGiant { get; init; }

    /// <summary>What makes a giant of one who was born hardly taller than a hero.</summary>
    public float Growth { get; init; } = 1;

    /// <summary>The scale of a boss of the dungeons, who also keeps his own colours.</summary>
    public float? OwnScale { get; init; }

    public static MonsterKind Get(string name) =>
        All.GetValueOrDefault(name) ?? throw new InvalidDataException($"{Plan.File}: there is no monster \"{name}\"");

    private static MonsterKind DungeonBoss(string model, float reach, float scale) =>
        new(model, default, Health: 0, Attack: 190, Defence: 48, Evasion: 90, reach, AttackPause: 2.4f)
        {
            OwnScale = scale,
            IsGiant = true,
        };
}

internal enum MonsterRank
{
    Common = 1,
    Small,
    Elder,
    Champion,
    Boss,
}

internal readonly record struct StageMonster(MonsterKind Kind, MonsterRank Rank = MonsterRank.Common)
{
    private const int Strike = 1;
    private const int Shot = 2;
    private const int HeavyBlow = 3;
    private const int GreatAttack = 4;
    private const int SecondStrike = 5;
    private const int Grab = 6;

    /// <summary>The chapter from which common monsters know a combo.</summary>
    public const int ComboFrom = 10;

    /// <summary>How often who leads or is old chooses the heavy blow, against 100 strikes.</summary>
    public const int HeavyRate = 60;

    /// <summary>Above the ids of hand-written units, whose AI rows are in every level.</summary>
    public int Id => HandWrittenId ?? (IsMinion ? 2000 : 1000) + (int)Rank * 100 + Kind.Number;

    /// <summary>The id of a hand-written unit.</summary>
    public int? HandWrittenId { get; init; }

    /// <summary>
    /// By a leader, whose fall ends the stage. It carries nothing, or whoever goes for him first would be paid less.
    /// </summary>
    public bool IsMinion { get; init; }

    public bool IsLeader => Rank >= MonsterRank.Champion;

    public int PhaseCount =>
        Rank == MonsterRank.Boss ? 3
        : IsLeader ? 2
        : 1;

    public float Scale =>
        Kind.IsGiant
            ? Kind.OwnScale ?? Kind.Growth
            : Rank switch
            {
                MonsterRank.Small => 0.75f,
                MonsterRank.Elder => Kind.CanGrab ? 1.15f : 1.3f,
                MonsterRank.Common => 1,
                _ => Kind.CanGrab ? 1.5f : 1.65f,
            };

    public float Health =>
        Rank switch
        {
            MonsterRank.Small => Kind.Health * 0.7f,
            MonsterRank.Elder => 4200,
            MonsterRank.Champion => 15000,
            MonsterRank.Boss => 24000,
            _ => Kind.Health * 1.4f,
        };

    public float Attack =>
        Kind.Attack
        * Rank switch
        {
            MonsterRank.Small => 0.93f,
            MonsterRank.Common or MonsterRank.Champion => 0.98f,
            MonsterRank.Elder => 1.05f,
            _ => 0.95f,
        };

    public BilingualText Name(string element)
    {
        BilingualText name = element switch
        {
            "fire" => new("Cinder {0}", "잿불 {0}"),
            "ice" => new("Frost {0}", "서리 {0}"),
            "thunder" => new("Storm {0}", "폭풍 {0}"),
            "poison" => new("Blight {0}", "역병 {0}"),
            "dark" => new("Shadow {0}", "그림자 {0}"),
            _ => new("{0}", "{0}"),
        };
        BilingualText title = Rank switch
        {
            MonsterRank.Small => new("Lesser {0}", "작은 {0}"),
            MonsterRank.Elder => new("Elder {0}", "노련한 {0}"),
            MonsterRank.Champion => new("{0} Champion", "{0} 우두머리"),
            _ => new("{0}", "{0}"),
        };
        return title.Format(name.Format(Kind.Name));
    }

    /// <summary>Its AI rows: one set a phase, each quicker and with more skills than the one before.</summary>
    /// <param name="chapter">In which it is met.</param>
    /// <param name="heavyRate">How often a common one chooses the heavy blow.</param>
    public IEnumerable<(string, object?)[]> AIRows(int chapter, int heavyRate)
    {
        for (int set = 0; set < PhaseCount; set++)
        {
            var foe = this;
            int first = Id * 100 + set * 10;
            int phase = set;
            float reach = Kind.IsRanged || Kind.IsGiant ? Kind.Reach : Kind.Reach * MathF.Min(Scale, 1.4f);
            (string, object?)[] HandWrittenId(
                int skill,
                int? rate,
                float? pause,
                float delay,
                float range,
                int? next = null
            ) =>
                [
                    ("iID", first + skill),
                    ("iUnitID", foe.Id),
                    ("iSetID", phase),
                    ("iSkill", skill),
                    ("iRate", rate),
                    ("fReuseTime", pause),
                    ("fDelay", delay),
                    ("fRangeMAX", range),
                    ("fReviseMAX", foe.Kind.IsRanged ? 1 : 0.3f),
                    ("iNextID", next),
                    ("fRangeMIN", foe.Kind.IsRanged && !foe.IsLeader ? 2 : null),
                    ("fReviseMIN", foe.Kind.IsRanged && !foe.IsLeader ? 1.5f : null),
                ];

            bool chains = set > 0 || !Kind.IsRanged && Rank != MonsterRank.Small && chapter >= ComboFrom;
            float haste = IsLeader ? 1.1f - 0.2f * set : 1.5f;
            yield return HandWrittenId(
                skill: Kind.IsRanged ? Shot : Strike,
                rate: 100,
                pause: Kind.AttackPause * haste,
                delay: 0.5f,
                reach,
                next: chains ? first + SecondStrike : null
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
                    ("iSkill", Kind.IsRanged ? Shot : Strike),
                    ("iRate", 60),
                    ("fReuseTime", 5),
                    ("fDelay", 0.8f),
                    ("fRangeMAX", 1),
                    ("fReviseMAX", 0.3f),
                ];
            }

            if (chains)
                yield return HandWrittenId(SecondStrike, rate: null, pause: null, delay: 0.6f, reach);
            if (Rank != MonsterRank.Small)
            {
                yield return HandWrittenId(
                    HeavyBlow,
                    rate: Rank == MonsterRank.Common ? heavyRate : HeavyRate,
                    pause: 10 * haste,
                    delay: 1.2f,
                    reach
                );
            }
            if (set > 0)
                yield return HandWrittenId(GreatAttack, rate: 200, pause: 15 * haste, delay: 1.6f, reach);
            if (set > 0 && Kind.CanGrab)
                yield return HandWrittenId(Grab, rate: 70, pause: 16, delay: 1, range: 1.2f);
        }
    }
}
