namespace Orvane.Art.Campaign;

/// <summary>
/// A kind of monster, such as the goblin. Its health, attack, defence and evasion are basic values: in harder stages,
/// they are multiplied by a higher factor, <see cref="Difficulty.StrengthOf"/>.
/// </summary>
/// <param name="Model">Name of the template in Prefabs/Units.</param>
/// <param name="Health">Health of common monsters. It is 0 for kinds that only appear as champions or bosses.</param>
/// <param name="Reach">Range of the normal attack, in metres.</param>
/// <param name="AttackPause">Seconds between two normal attacks.</param>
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
    /// <summary>
    /// The keys are the names in campaign.xml. Add new monsters at the end, because the position is part of the unit
    /// ID.
    /// </summary>
    private static readonly OrderedDictionary<string, MonsterKind> All = new()
    {
        ["goblin"] = new("goblin", new("Goblin", "고블린"), 1200, 180, 30, 110, 1.2f, 2.2f),
        ["archer"] = new("goblin_archer", new("Archer", "궁수"), 850, 185, 20, 120, 8, 3),
        ["imp"] = new("imp", new("Imp", "임프"), 1000, 180, 25, 170, 1.2f, 1.8f),
        ["wolf"] = new("wolf", new("Wolf", "늑대"), 1100, 185, 25, 160, 1.4f, 1.6f),
        ["skeleton"] = new("skeleton", new("Skeleton", "해골 병사"), 1550, 195, 50, 90, 1.5f, 2.2f),
        ["spider"] = new("spider", new("Spider", "거미"), 1100, 178, 35, 140, 1.3f, 2.2f),
        ["wisp"] = new("wisp", new("Wisp", "도깨비불"), 750, 170, 15, 200, 7, 3),
        ["golem"] = new("golem", new("Golem", "골렘"), 2050, 198, 60, 40, 1.8f, 3) { CanGrab = true },
        ["ogre"] = new("ogre", new("Ogre", "오우거"), 0, 200, 45, 80, 2.4f, 2.2f) { CanGrab = true, IsGiant = true },
        ["lich"] = new("lich", new("Lich", "리치"), 0, 195, 40, 130, 7, 3) { IsGiant = true, GiantScale = 1.25f },
        ["drake"] = new("drake", new("Drake", "용"), 0, 205, 50, 100, 3, 2.2f) { CanGrab = true, IsGiant = true },
        ["king_fire"] = DungeonBoss("king_fire", reach: 2.6f, scale: 2.4f),
        ["king_ice"] = DungeonBoss("king_ice", reach: 2.4f, scale: 1.4f),
        ["king_thunder"] = DungeonBoss("king_thunder", reach: 2.7f, scale: 2.1f),
        ["king_poison"] = DungeonBoss("king_poison", reach: 2.3f, scale: 1.9f),
        ["king_dark"] = DungeonBoss("king_dark", reach: 2.5f, scale: 1.8f),
        ["raid_warlord"] = DungeonBoss("raid_warlord", reach: 2.6f, scale: 1.1f),
        ["raid_eye"] = DungeonBoss("raid_eye", reach: 5.1f, scale: 2.2f),
        ["raid_hierophant"] = DungeonBoss("raid_hierophant", reach: 7, scale: 1.15f),
        ["raid_wyrm"] = DungeonBoss("raid_wyrm", reach: 3.1f, scale: 1.05f),
        ["lich_deathless"] = new("lich_deathless", default, 0, 195, 40, 130, 7, 3)
        {
            HasOwnColours = true,
            IsGiant = true,
            GiantScale = 1.4f,
        },
    };

    public int Number => All.Values.ToList().IndexOf(this) + 1;

    public bool IsRanged => Reach > 5;

    public bool CanGrab { get; init; }

    public bool IsGiant { get; init; }

    public float GiantScale { get; init; } = 1;

    public bool HasOwnColours { get; init; }

    public static MonsterKind Get(string name) =>
        All.GetValueOrDefault(name)
        ?? throw new InvalidDataException($"{CampaignPlan.File}: there is no monster \"{name}\"");

    /// <summary>
    /// Creates a boss of a dungeon or raid who also appears at the end of a chapter. The name is empty, because it is
    /// in campaign.xml.
    /// </summary>
    private static MonsterKind DungeonBoss(string model, float reach, float scale) =>
        new(model, Name: default, Health: 0, Attack: 190, Defence: 48, Evasion: 90, reach, AttackPause: 2.4f)
        {
            HasOwnColours = true,
            IsGiant = true,
            GiantScale = scale,
        };
}

/// <summary>The numbers are part of the unit IDs, so don't change them.</summary>
internal enum MonsterRank
{
    Common = 1,
    Small = 2,
    Elder = 3,
    Champion = 4,
    Boss = 5,
}

internal readonly record struct StageMonster(MonsterKind Kind, MonsterRank Rank = MonsterRank.Common)
{
    /// <summary>The first chapter in which common monsters can attack twice in a row.</summary>
    public const int FirstChapterWithCombos = 10;

    public const int HeavyRate = 60;
    private const int NormalRate = 100;

    // Skill IDs, which are the same for all monsters.
    private const int MeleeSkill = 1;
    private const int RangedSkill = 2;
    private const int HeavySkill = 3;
    private const int GreatSkill = 4;
    private const int SecondMeleeSkill = 5;
    private const int GrabSkill = 6;

    /// <summary>
    /// ID in the unit table. Generated units have IDs above 1000, and units that are written by hand have lower IDs.
    /// </summary>
    public int Id => HandWrittenId ?? (IsMinion ? 2000 : 1000) + (int)Rank * 100 + Kind.Number;

    public int? HandWrittenId { get; init; }

    /// <summary>True if a champion or boss calls this monster for help during the fight.</summary>
    public bool IsMinion { get; init; }

    public bool IsLeader => Rank >= MonsterRank.Champion;

    /// <summary>
    /// Number of phases in a fight. In each new phase, a champion or boss attacks faster and calls minions for help.
    /// </summary>
    public int PhaseCount =>
        Rank switch
        {
            MonsterRank.Boss => 3,
            MonsterRank.Champion => 2,
            _ => 1,
        };

    public float Scale
    {
        get
        {
            if (Kind.IsGiant)
                return Kind.GiantScale;

            bool hasLargeModel = Kind.Model == "golem";
            return Rank switch
            {
                MonsterRank.Small => 0.75f,
                MonsterRank.Common => 1,
                MonsterRank.Elder => hasLargeModel ? 1.15f : 1.3f,
                _ => hasLargeModel ? 1.5f : 1.65f,
            };
        }
    }

    public float Health =>
        Rank switch
        {
            MonsterRank.Small => Kind.Health * 0.72f,
            MonsterRank.Elder => 4350,
            MonsterRank.Champion => 15500,
            MonsterRank.Boss => 24800,
            _ => Kind.Health * 1.45f,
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

    public BilingualText NameWith(string element)
    {
        BilingualText elementFormat = element switch
        {
            "fire" => new("Cinder {0}", "잿불 {0}"),
            "ice" => new("Frost {0}", "서리 {0}"),
            "thunder" => new("Storm {0}", "폭풍 {0}"),
            "poison" => new("Blight {0}", "역병 {0}"),
            "dark" => new("Shadow {0}", "그림자 {0}"),
            _ => new("{0}", "{0}"),
        };
        BilingualText rankFormat = Rank switch
        {
            MonsterRank.Small => new("Lesser {0}", "작은 {0}"),
            MonsterRank.Elder => new("Elder {0}", "노련한 {0}"),
            MonsterRank.Champion => new("{0} Champion", "{0} 우두머리"),
            _ => new("{0}", "{0}"),
        };
        return rankFormat.Format(elementFormat.Format(Kind.Name));
    }

    public IEnumerable<(string Column, object? Value)[]> AIRows(int chapter, int commonHeavyRate)
    {
        for (int phase = 0; phase < PhaseCount; phase++)
        {
            foreach (var row in AIRowsOfPhase(phase, chapter, commonHeavyRate))
                yield return row;
        }
    }

    private List<(string Column, object? Value)[]> AIRowsOfPhase(int phase, int chapter, int commonHeavyRate)
    {
        var monster = this;
        int firstId = Id * 100 + phase * 10;
        int normalSkill = Kind.IsRanged ? RangedSkill : MeleeSkill;
        bool isReachFixed = Kind.IsRanged || Kind.IsGiant;
        float reach = isReachFixed ? Kind.Reach : Kind.Reach * MathF.Min(Scale, 1.4f);
        float pauseFactor = IsLeader ? 1.1f - 0.2f * phase : 1.5f;
        bool isInLaterPhase = phase > 0;
        bool isMeleeWithCombo = !Kind.IsRanged && Rank != MonsterRank.Small && chapter >= FirstChapterWithCombos;
        bool hasCombo = isInLaterPhase || isMeleeWithCombo;

        List<(string Column, object? Value)[]> rows =
        [
            CreateRow(
                normalSkill,
                NormalRate,
                Kind.AttackPause * pauseFactor,
                delay: 0.5f,
                reach,
                nextId: hasCombo ? firstId + SecondMeleeSkill : null
            ),
        ];

        // In automatic play, heroes do not attack monsters behind an obstacle. A monster with a long range could stay
        // there and attack forever. So also give it an attack for which it must come close.
        if (reach > 1.5f)
        {
            rows.Add([
                ("iID", firstId),
                ("iUnitID", Id),
                ("iSetID", phase),
                ("iSkill", normalSkill),
                ("iRate", 60),
                ("fReuseTime", 5),
                ("fDelay", 0.8f),
                ("fRangeMAX", 1),
                ("fReviseMAX", 0.3f),
            ]);
        }

        if (hasCombo)
            rows.Add(CreateRow(SecondMeleeSkill, rate: null, pause: null, delay: 0.6f, reach));
        if (Rank != MonsterRank.Small)
        {
            int heavyRate = Rank == MonsterRank.Common ? commonHeavyRate : HeavyRate;
            rows.Add(CreateRow(HeavySkill, heavyRate, pause: 10 * pauseFactor, delay: 1.2f, reach));
        }

        if (isInLaterPhase)
            rows.Add(CreateRow(GreatSkill, rate: 200, pause: 15 * pauseFactor, delay: 1.6f, reach));
        if (isInLaterPhase && Kind.CanGrab)
            rows.Add(CreateRow(GrabSkill, rate: 70, pause: 16, delay: 1, reach: 1.2f));
        return rows;

        (string, object?)[] CreateRow(int skill, int? rate, float? pause, float delay, float reach, int? nextId = null)
        {
            bool keepsDistance = monster.Kind.IsRanged && !monster.IsLeader;
            return
            [
                ("iID", firstId + skill),
                ("iUnitID", monster.Id),
                ("iSetID", phase),
                ("iSkill", skill),
                ("iRate", rate),
                ("fReuseTime", pause),
                ("fDelay", delay),
                ("fRangeMAX", reach),
                ("fReviseMAX", monster.Kind.IsRanged ? 1 : 0.3f),
                ("iNextID", nextId),
                ("fRangeMIN", keepsDistance ? 2 : null),
                ("fReviseMIN", keepsDistance ? 1.5f : null),
            ];
        }
    }
}
