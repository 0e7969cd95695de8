namespace Orvane.Dev;

/// <summary>A group of equal monsters for a <see cref="Brawl"/>.</summary>
[LayoutRecord]
public sealed class Pack
{
    /// <summary>The level whose tables describe the monster, such as "stage_11000".</summary>
    public string Level = "";

    /// <summary>The id of the monster in the unit table of the level.</summary>
    public int Unit;

    public int Count = 1;

    /// <summary>The number of the monster's AI set. In set 1, a boss uses its strongest attack and its grab.</summary>
    public int Set;
}

/// <summary>
/// Lets the game's own units fight without end in a developer scene. Dead monsters are replaced, and heroes are healed
/// before they die.
/// </summary>
public sealed class Brawl : Component
{
    private const float HealBelowPercent = 35;
    private const int HeroLevel = 30;

    /// <summary>The classes of the heroes. They play automatically, and the camera follows the first one.</summary>
    public KQ_ClassType[] Heroes = [];

    /// <summary>The monsters.</summary>
    public Pack[] Packs = [];

    /// <summary>The greatest distance from the middle at which monsters appear, in metres.</summary>
    public float Radius = 8;

    /// <summary>Shows the health of the first monster. Can be null.</summary>
    public KQ_GaugeCtrl? BossGauge;

    private readonly Dictionary<(string Level, int Unit), KQ_UnitData> unitRows = [];
    private readonly List<(Pack Pack, KQ_MonsterCtrl? Unit)> monsters = [];
    private readonly List<KQ_CharacterCtrl> heroUnits = [];
    private int spawnCount;

    private static KQ_UIBaseEx Stage => KQ_UIBaseEx.a_vCurrent3D!;

    /// <summary>Creates the data of a hero who wears an ancient set and has learned and equipped skills.</summary>
    /// <param name="choice">1 or 2: which of the two variants of each skill the hero has learned.</param>
    /// <param name="element">The element of the ancient set.</param>
    public static KQ_CharacterDB CreateHeroRecord(
        KQ_ClassType kind,
        int choice = 1,
        KQ_ElementType element = KQ_ElementType.Fire
    )
    {
        long experience = KQ_LevelData.GetLevelData(HeroLevel)!.a_lEXP;
        var record = KQ_CharacterDB.CreateDB(kind, experience);

        int ancientSet = 21001 + (int)kind * 100 + (int)element;
        KQ_GlobalChartMGR.a_inst.EquipItemForAncientforce(record, ancientSet);

        // The ids of skills begin with the class. Within a class, 11 to 13 are the first variants, 21 to 23 the second
        // ones, and 31 to 33 belong to both.
        int firstOfClass = (int)kind * 100_000;
        int firstOfChoice = choice * 10;
        int[] classSkills = [1, firstOfChoice + 1, firstOfChoice + 2, firstOfChoice + 3, 31, 32, 33];
        foreach (int id in classSkills)
            LearnSkill(record, firstOfClass + id);

        int skillOfAncientSet = ancientSet * 10;
        LearnSkill(record, skillOfAncientSet);
        record.UpdateSTATs();
        return record;
    }

    public static KQ_CharSkillBase CreateSkill(int id) =>
        KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(
            KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, id)
        )!;

    /// <summary>Adds a hero to the fight. The camera follows the first one.</summary>
    public KQ_CharacterCtrl AddHero(KQ_CharacterDB record, Vector3 place)
    {
        var hero = (KQ_CharacterCtrl)
            Stage.CreateUnit(record, null, KQ_UnitType.Char, place, place, Vector3.Zero, bDoSpawnANI: false, 0)!;
        hero.a_eRelationType = KQ_RelationType.alliance;
        hero.m_lUnitID = heroUnits.Count + 1;
        hero.ResetHostID(SampleGame.Account.a_lSerialNO);
        if (heroUnits.Count == 0)
            Stage.a_vCamera3D!.SetCamTarget(hero);

        heroUnits.Add(hero);
        return hero;
    }

    /// <summary>
    /// Adds one monster of a pack, which looks at the middle. It is not replaced after its death; use
    /// <see cref="AddPack"/> for that.
    /// </summary>
    public KQ_MonsterCtrl AddMonster(Pack pack, Vector3 place)
    {
        var cells = JsonNode.Object();
        KQ_JSONCtrl.Set(cells, "btRelationType", (int)KQ_RelationType.enemy);
        KQ_JSONCtrl.Set(cells, "btType", (int)KQ_SpawnType.Moveable);
        KQ_JSONCtrl.Set(cells, "iSpawnAnim", KQ_AnimatableUnit.m_iAnimSpawn);
        KQ_JSONCtrl.Set(cells, "iAdvRate", 100);
        var spawn = new KQ_SpawnData();
        spawn.Load(cells);

        var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(GetUnitRow(pack));
        var rotation = Vector3.UnitY * Rotations.Bearing(-place);
        var unit = Stage.CreateUnit(record, spawn, KQ_UnitType.None, place, place, rotation, bDoSpawnANI: true, 0)!;
        record.ResetSKILLs(pack.Set);
        return (KQ_MonsterCtrl)unit;
    }

    /// <summary>Adds the monsters of a pack. Each is replaced after its death.</summary>
    public void AddPack(Pack pack)
    {
        for (int i = 0; i < pack.Count; i++)
        {
            monsters.Add((pack, null));
            SpawnMonster(monsters.Count - 1);
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        SampleGame.Begin();
    }

    /// <summary>Adds the heroes and monsters of the layout.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();

        // The gallery opens the scene without the game's code, and draws only the place.
        if (!KQ_UIBaseEx.a_vCurrent3D.Exists())
            return;

        for (int i = 0; i < Heroes.Length; i++)
            AddAutomaticHero(i);

        foreach (var pack in Packs)
            AddPack(pack);
    }

    /// <summary>Heals heroes in time, and replaces dead monsters.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();

        // If the layout names no heroes, a test has added them and decides about their health.
        if (Heroes.Length > 0)
        {
            foreach (var hero in heroUnits)
            {
                if (hero.a_fHPpercentage < HealBelowPercent)
                    hero.RecoveryHP(hero.a_iMaxHP);
            }
        }

        for (int i = 0; i < monsters.Count; i++)
        {
            if (!monsters[i].Unit.Exists())
                SpawnMonster(i);
        }
    }

    private static void LearnSkill(KQ_CharacterDB record, int id)
    {
        var skill = CreateSkill(id);
        record.AddSKILL(skill, bOverwrite: true);
        record.EquipSkill(skill);
    }

    /// <summary>
    /// Adds a hero of the layout. The heroes differ in their skills and elements, and stand in a row.
    /// </summary>
    private void AddAutomaticHero(int index)
    {
        const int elementCount = 5;
        const int distance = 3;

        bool isOnRightSide = index % 2 == 1;
        var record = CreateHeroRecord(
            Heroes[index],
            choice: isOnRightSide ? 2 : 1,
            (KQ_ElementType)(index % elementCount)
        );
        record.a_eAutoType = KQ_AutoPlayType.use_active;

        // The first hero stands in the middle, and the next ones in turn on its right and left.
        int placesFromMiddle = (index + 1) / 2;
        int x = placesFromMiddle * (isOnRightSide ? distance : -distance);
        AddHero(record, new Vector3(x, 0, -2));
    }

    /// <summary>Creates the monster with this index in <see cref="monsters"/>.</summary>
    private void SpawnMonster(int index)
    {
        var pack = monsters[index].Pack;
        var unit = AddMonster(pack, ChooseSpawnPlace());
        monsters[index] = (pack, unit);
        if (index == 0 && BossGauge.Exists())
        {
            unit.m_bCheckUnitUI = false;
            unit.ResetUnitUI(BossGauge, vGaugeEXP: null, vLevelUI: null, vGaugeSprite: null, vMercenarySkillRoot: null);
        }
    }

    /// <summary>
    /// Returns the next place on a ring around the middle. The places are spread evenly, however many are needed,
    /// because angle and distance grow by steps that never repeat.
    /// </summary>
    private Vector3 ChooseSpawnPlace()
    {
        const float goldenRatio = 0.618f;
        const float degreesPerSpawn = 97;
        const float emptyShareOfArea = 0.2f;

        float shareOfArea = float.Lerp(emptyShareOfArea, 1, spawnCount * goldenRatio % 1);
        float distance = Radius * MathF.Sqrt(shareOfArea);
        var rotation = Rotations.FromEuler(Vector3.UnitY * spawnCount * degreesPerSpawn);
        spawnCount++;
        return Vector3.Transform(Vector3.UnitZ * distance, rotation);
    }

    /// <summary>Returns the table row of a monster. Loads the tables of its level if necessary.</summary>
    private KQ_UnitData GetUnitRow(Pack pack)
    {
        var key = (pack.Level, pack.Unit);
        if (unitRows.TryGetValue(key, out var loadedRow))
            return loadedRow;

        var levels = KQ_GameMGR.a_inst;
        var file = KQ_ChartFILE.OfLevel(pack.Level);
        string path = Path.Combine(KQ_ChartMGR.m_strBaseChartPath, file.m_strFileName + KQ_ChartMGR.m_strChartExt);
        levels.LoadNow(file, KQ_JSONCtrl.LoadFromFile(path));
        levels.ArrangeLevel();
        var row = levels.GetData<KQ_UnitData>(KQ_ChartType.Unit, pack.Unit)!;
        unitRows[key] = row;
        return row;
    }
}
