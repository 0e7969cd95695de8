namespace Orvane.Dev;

/// <summary>Monsters of one row of a level's tables.</summary>
[LayoutRecord]
public sealed class Pack
{
    public string Level = "";

    public int Unit;

    public int Count = 1;

    /// <summary>The AI set; a boss has its great attack and its grab in set 1.</summary>
    public int Set;
}

/// <summary>
/// Fills a screen with the game's own units and keeps them fighting: the fallen come back, and heroes are healed in
/// time.
/// </summary>
public sealed class Brawl : Component
{
    private const float HealBelowPercent = 35;
    private const int SampleLevel = 30;

    /// <summary>They play by themselves, and the camera follows the first.</summary>
    public KQ_ClassType[] Heroes = [];

    public Pack[] Packs = [];

    /// <summary>Metres from the middle within which monsters appear.</summary>
    public float Radius = 8;

    /// <summary>Shows the life of the first monster.</summary>
    public KQ_GaugeCtrl? BossGauge;

    private readonly Dictionary<(string Level, int Unit), KQ_UnitData> rows = [];
    private readonly List<(Pack Pack, KQ_MonsterCtrl Unit)> monsters = [];
    private readonly List<KQ_CharacterCtrl> heroes = [];
    private int places;

    private static KQ_UIBaseEx Stage => KQ_UIBaseEx.a_vCurrent3D!;

    /// <summary>
    /// A hero in the ancient set of an element, with the first or second choice of every skill and all that follow
    /// them.
    /// </summary>
    public static KQ_CharacterDB Record(KQ_ClassType kind, int choice = 1, KQ_ElementType element = KQ_ElementType.Fire)
    {
        var charts = KQ_GlobalChartMGR.a_inst;
        long experience = KQ_LevelData.GetLevelData(SampleLevel)!.a_lEXP;
        var record = KQ_CharacterDB.CreateDB(null, null, null, null, experience, (byte)kind, KQ_GearSetType.set_0);
        int set = 21001 + (int)kind * 100 + (int)element;
        charts.EquipItemForAncientforce(record, set);
        int[] own = [1, choice * 10 + 1, choice * 10 + 2, choice * 10 + 3, 31, 32, 33];
        foreach (var skill in own.Select(id => (int)kind * 100_000 + id).Append(set * 10).Select(Skill))
        {
            record.AddSKILL(skill, true);
            record.EquipSkill(skill);
        }

        record.UpdateSTATs();
        return record;
    }

    public static KQ_CharSkillBase Skill(int id) =>
        KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(
            KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, id)
        )!;

    public KQ_CharacterCtrl Enter(KQ_CharacterDB record, Vector3 place)
    {
        var hero = (KQ_CharacterCtrl)
            Stage.CreateUnit(record, null, KQ_UnitType.Char, place, place, Vector3.Zero, false, 0)!;
        (hero.a_eRelationType, hero.m_lUnitID) = (KQ_RelationType.alliance, heroes.Count + 1);
        hero.ResetHostID(SampleGame.Account.a_lSerialNO);
        if (heroes.Count == 0)
            Stage.a_vCamera3D!.SetCamTarget(hero);
        heroes.Add(hero);
        return hero;
    }

    /// <summary>One that does not come back. It faces the middle.</summary>
    public KQ_MonsterCtrl Enter(Pack pack, Vector3 place)
    {
        var cells = JsonNode.Object();
        KQ_JSONCtrl.Set(cells, "btRelationType", (int)KQ_RelationType.enemy);
        KQ_JSONCtrl.Set(cells, "btType", (int)KQ_SpawnType.Moveable);
        KQ_JSONCtrl.Set(cells, "iSpawnAnim", KQ_AnimatableUnit.m_iAnimSpawn);
        KQ_JSONCtrl.Set(cells, "iAdvRate", 100);
        var spawn = new KQ_SpawnData();
        spawn.Load(cells);
        var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(RowOf(pack));
        var unit = Stage.CreateUnit(
            record,
            spawn,
            KQ_UnitType.None,
            place,
            place,
            Vector3.UnitY * Rotations.Bearing(-place),
            true,
            0
        )!;
        record.ResetSKILLs(pack.Set);
        return (KQ_MonsterCtrl)unit;
    }

    /// <summary>Adds monsters that come back whenever they have fallen.</summary>
    public void Add(Pack pack)
    {
        for (int i = 0; i < pack.Count; i++)
        {
            monsters.Add((pack, null!));
            Call(monsters.Count - 1);
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        SampleGame.Begin();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();

        // The gallery draws the place alone.
        if (!KQ_UIBaseEx.a_vCurrent3D.Exists())
            return;

        foreach (var (i, kind) in Heroes.Index())
        {
            var record = Record(kind, i % 2 + 1, (KQ_ElementType)(i % 5));
            record.a_eAutoType = KQ_AutoPlayType.use_active;
            Enter(record, new Vector3((i + 1) / 2 * (i % 2 * 6 - 3), 0, -2));
        }

        Array.ForEach(Packs, Add);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        foreach (var hero in heroes)
        {
            if (Heroes.Length > 0 && hero.a_fHPpercentage < HealBelowPercent)
                hero.RecoveryHP(hero.a_iMaxHP);
        }

        for (int i = 0; i < monsters.Count; i++)
        {
            if (!monsters[i].Unit.Exists())
                Call(i);
        }
    }

    private void Call(int index)
    {
        // Like the seeds of a sunflower, which cover a ring evenly however many there are.
        float distance = Radius * MathF.Sqrt(float.Lerp(0.2f, 1, places * 0.618f % 1));
        var place = Vector3.Transform(Vector3.UnitZ * distance, Rotations.FromEuler(Vector3.UnitY * places++ * 97));
        var unit = Enter(monsters[index].Pack, place);
        monsters[index] = (monsters[index].Pack, unit);
        if (index == 0 && BossGauge.Exists())
        {
            unit.m_bCheckUnitUI = false;
            unit.ResetUnitUI(BossGauge, null, null, null, null);
            Stage.a_vCamera3D!.a_vGaugeTarget = unit;
        }
    }

    private KQ_UnitData RowOf(Pack pack)
    {
        if (rows.TryGetValue((pack.Level, pack.Unit), out var row))
            return row;
        var level = KQ_GameMGR.a_inst;
        var file = KQ_ChartFILE.OfLevel(pack.Level);
        string path = Path.Combine(KQ_ChartMGR.m_strBaseChartPath, file.m_strFileName + KQ_ChartMGR.m_strChartExt);
        level.LoadNow(file, KQ_JSONCtrl.LoadFromFile(path));
        level.ArrangeLevel();
        return rows[(pack.Level, pack.Unit)] = level.GetData<KQ_UnitData>(KQ_ChartType.Unit, pack.Unit)!;
    }
}
