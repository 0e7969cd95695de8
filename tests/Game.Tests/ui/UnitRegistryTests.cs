namespace Orvane.Game.Tests;

public sealed class UnitRegistryTests : IDisposable
{
    private readonly ScreenClient game = new(nameof(KQ_UIBaseEx));

    private KQ_UIBaseEx Screen => (KQ_UIBaseEx)game.Screen;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Scene_units_get_their_ID_from_their_position_in_the_list()
    {
        game.AddLayouts(
            (
                "scenes/placed",
                """
                <scene base="plain">
                  <KQ_UIBaseEx m_vSceneUNITs="#smith none #sage" />
                  <object id="smith"><KQ_UnitBase /></object>
                  <object id="sage"><KQ_AnimatableUnit /></object>
                </scene>
                """
            )
        );
        Scenes.Load("placed");
        game.Step();

        Assert.Equal([20000, 20002], Screen.a_dicUNIT.Keys);
        var sage = Screen.FindUnit<KQ_AnimatableUnit>(20002)!;
        Assert.Equal((20002, 20002L, KQ_UnitType.Scene), (sage.a_iID, sage.m_lUnitID, sage.m_eUnitTYPE));
        Assert.Null(Screen.FindUnit<KQ_AnimatableUnit>(20000));
        Assert.Equal(20001, Screen.GenUnitID(KQ_UnitType.Scene));
    }

    [Fact]
    public void Destroying_a_replaced_unit_keeps_its_successor_registered()
    {
        var first = Add(type: KQ_UnitType.Char);
        Add(type: KQ_UnitType.Char);
        var third = Add(type: KQ_UnitType.Char);
        Assert.Equal(30002, third.a_iID);

        third.RegUNIT(30000);
        Assert.Equal([30001, 30000], Screen.a_dicUNIT.Keys);
        first.Owner.DestroyNow();
        Assert.Same(third, Screen.FindUnit<Probe>(30000));

        third.Owner.DestroyNow();
        Assert.Equal([30001], Screen.a_dicUNIT.Keys);
    }

    [Fact]
    public void Units_are_not_registered_on_a_menu_screen()
    {
        Scenes.Load("elsewhere");
        Assert.Equal(0, Add().a_iID);
    }

    [Fact]
    public void Every_update_phase_runs_for_all_units_before_the_next_phase()
    {
        Add("a").OnPass = Note;
        Add("b").OnPass = Note;
        game.Step(1, Time.FixedDelta);

        Assert.Equal(
            "fixed a, fixed b, pre a, pre b, update a, update b, post a, post b, late a, late b",
            string.Join(", ", game.Ran)
        );
    }

    [Fact]
    public void Units_can_be_added_removed_or_fail_during_an_update_phase()
    {
        var (first, leaver, last) = (Add("first"), Add("leaver"), Add("last"));
        (leaver.OnPass, last.OnPass) = (Note, Note);
        first.OnPass = (_, pass) =>
        {
            if (pass != "update")
                return;
            leaver.UnRegUNIT(false);
            Add("heir").OnPass = Note;
            Assert.Equal("heir", Screen.FindUnit<Probe>(10001)?.Owner.Name);
            throw new InvalidOperationException("stumbled");
        };
        game.ExpectError("OnUPDATE of Probe");
        game.Step(1, 0.001f);

        Assert.Equal(
            "pre leaver, pre last, update last, post last, post heir, late last, late heir",
            string.Join(", ", game.Ran.Where(line => !line.StartsWith("fixed")))
        );
    }

    [Fact]
    public void Updating_five_hundred_units_allocates_nothing()
    {
        int visits = 0;
        for (int i = 0; i < 500; i++)
            Add(spawn: "iGroupID=1").OnPass = (_, _) => visits++;
        Add().OnPass = (_, _) =>
            visits += Screen.ExistsAliveUnit(2) || Screen.GetAliveUnit<Probe>(2) != null ? int.MinValue : 0;

        Assert.Equal(0, game.BytesOfFrames(100));
        Assert.InRange(visits, 500 * 4 * 100, int.MaxValue);
    }

    [Theory]
    [InlineData(false, "iSpawnAnim=7 iSpawnBlend=3", 500, 1)]
    [InlineData(true, "iSpawnAnim=7 iSpawnBlend=3", 7, 3)]
    [InlineData(true, null, 40, 2)]
    public void A_unit_is_created_from_its_record_with_position_scale_and_animation(
        bool animated,
        string? spawn,
        int animation,
        int blend
    )
    {
        var model = SceneObject.NewTemplate("model");
        var body = SceneObject.NewTemplate("body");
        body.SetParent(model);
        body.Add<Probe>();
        var screen = new SceneObject("stage").Add(
            new OneModelScreen
            {
                Model = model,
                m_iSpawnAnimID = 40,
                m_iSpawnBlend = 2,
            }
        );
        screen.m_vRoot3D = new SceneObject("world") { Position = new Vector3(100, 0, 0) };
        var row = spawn == null ? null : TestTables.Make<KQ_SpawnData>(spawn);

        var unit = (Probe)
            screen.CreateUnit(
                Record("fScale=2"),
                row,
                KQ_UnitType.None,
                default,
                new(1, 0, 3),
                new(0, 90, 0),
                animated,
                77
            )!;

        Assert.Equal((animation, blend), unit.Entrance);
        Assert.Same(unit, screen.FindUnit<Probe>(77));
        Assert.Same(screen.m_vRoot3D, unit.m_vROOT!.Parent);
        Assert.Equal((new Vector3(1, 0, 3), new Vector3(2)), (unit.m_vROOT.Position, unit.Owner.LocalScale));
        Assert.Equal(1, unit.Owner.Forward.X, 0.001);
    }

    [Theory]
    [InlineData("nowhere")]
    [InlineData("Prefabs/UI/Common/ui_number")]
    public void A_model_without_a_unit_component_creates_nothing(string model)
    {
        Screen.m_vRoot3D = new SceneObject("world");
        Assert.Null(
            Screen.CreateUnit(Record($"strModel={model}"), null, KQ_UnitType.None, default, default, default, false, 0)
        );
        game.Step();
        Assert.Empty(Screen.m_vRoot3D.Children);
    }

    [Fact]
    public void Each_filter_of_a_unit_query_selects_the_right_units()
    {
        var host = Add("host", "btRelationType=0 iGroupID=1");
        var foe = Add("foe", "btRelationType=1 iGroupID=1");
        var corpse = Add("corpse", "btRelationType=1 iGroupID=2");
        Add("gate", "btRelationType=3 iGroupID=2 btSquad=2").Owner.Position = new Vector3(3, 0, 4);
        Add("placed").Owner.Position = new Vector3(0, 0, 5.1f);
        corpse.Dead = true;

        Assert.Equal("host foe", Names(Screen.GetAliveUnit<Probe>(0)));
        Assert.Equal("gate", Names(Screen.GetAliveUnit<Probe>(2)));
        Assert.Equal("foe corpse", Names(Screen.GetUnitList<Probe>(host, KQ_RelationType.enemy)));
        Assert.Equal("foe", Names(Screen.GetUnitList<Probe>(host, KQ_RelationType.enemy, iCountMAX: 1)));
        Assert.Equal(
            "host foe corpse gate placed",
            Names(Screen.GetUnitList<Probe>(null, KQ_RelationType.enemy, fDistance: 1))
        );
        Assert.Equal("host foe corpse gate", Names(Screen.GetUnitList<Probe>(host, fDistance: 5)));
        Assert.Equal("gate", Names(Screen.GetUnitList<Probe>(host, bSquadGate: true)));
        Assert.Equal("host foe gate placed", Names(Screen.GetUnitList<Probe>(host, bCanControl: true)));
        foe.a_iHP = 0;
        Assert.Equal("host gate placed", Names(Screen.GetUnitList<Probe>(host, bCheckAttackable: true)));
        var alreadyHit = new Dictionary<int, KQ_UnitBase> { [foe.a_iID] = foe };
        Assert.Equal("host", Names(Screen.GetUnitList<Probe>(host, dicEXCEPT: alreadyHit, iGroupID: 1)));
        foe.Grabs = [4];
        Assert.Equal("foe", Names(Screen.GetUnitList<Probe>(host, dicGrabBlends: new Dictionary<int, int>())));
        Assert.Null(Screen.GetUnitList<KQ_CharacterCtrl>(host));
        Assert.Equal((true, false), (Screen.ExistsAliveUnit(2), Screen.ExistsAliveUnit(3)));
    }

    [Fact]
    public void A_follow_up_skill_finds_only_units_last_hit_by_the_same_skill_and_host()
    {
        var host = Add("host");
        Add("struck").LastHit = (KQ_SkillBase.m_iMoveSkillID, host.a_iID);
        Add("by another skill").LastHit = (5, host.a_iID);
        Add("by another unit").LastHit = (KQ_SkillBase.m_iMoveSkillID, 9);
        Assert.Null(Screen.GetUnitList<Probe>(host, bNeedLastHIT: true));

        TestTables.Load();
        host.Skill = KQ_SkillBase.GetMoveSkill();
        Assert.Equal("struck", Names(Screen.GetUnitList<Probe>(host, bNeedLastHIT: true)));
    }

    [Fact]
    public void Random_selection_is_drawn_after_all_filters_except_distance()
    {
        var host = Add("never", "iAdvRate=0");
        Add("dead", "iAdvRate=100").Dead = true;
        Add("far", "iAdvRate=100").Owner.Position = new Vector3(50, 0, 0);
        Add("sure", "iAdvRate=100");
        KQ_Util.RandomSeed(5);
        int third = Enumerable.Range(0, 3).Select(_ => KQ_Util.Random()).ToList()[2];

        KQ_Util.RandomSeed(5);
        Assert.Equal(
            "sure",
            Names(Screen.GetUnitList<Probe>(host, bCheckAlive: true, bCheckAdvRate: true, fDistance: 10))
        );
        Assert.Equal(third, KQ_Util.Random());
    }

    [Theory]
    [InlineData(KQ_StageType.mission, 1, 1, KQ_UnitType.None, false, KQ_RelationType.alliance)]
    [InlineData(KQ_StageType.mission, 1, 1, KQ_UnitType.Char, false, KQ_RelationType.enemy)]
    [InlineData(KQ_StageType.mission, 0, 0, KQ_UnitType.Char, false, KQ_RelationType.alliance)]
    [InlineData(KQ_StageType.mission, 3, 1, KQ_UnitType.None, false, KQ_RelationType.none)]
    [InlineData(KQ_StageType.freefight, 0, 0, KQ_UnitType.None, true, KQ_RelationType.enemy)]
    [InlineData(KQ_StageType.melee, 0, 0, KQ_UnitType.None, false, KQ_RelationType.enemy)]
    [InlineData(KQ_StageType.melee, 0, 1, KQ_UnitType.None, true, KQ_RelationType.alliance)]
    public void Unit_relations_depend_on_mode_team_and_spectator_role(
        KQ_StageType stage,
        int side,
        int otherSide,
        KQ_UnitType otherType,
        bool watches,
        KQ_RelationType relation
    )
    {
        new SceneObject("stage").Add(new OneModelScreen { Stage = stage });
        var other = Add("other", $"btRelationType={otherSide}", otherType);
        (other.m_lUnitID, other.m_eMeleeBattleType) = (
            2,
            watches ? KQ_MeleeBattleType.Watch : KQ_MeleeBattleType.Battle
        );

        Assert.Equal(relation, Add("unit", $"btRelationType={side}").GetRelationType(other));
    }

    private static string Names(List<Probe>? units) => string.Join(' ', units!.Select(unit => unit.Owner.Name));

    private static KQ_UnitBaseDB Record(string row) =>
        KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitBaseDB>(TestTables.Make<KQ_UnitData>(row));

    private static Probe Add(string name = "unit", string? spawn = null, KQ_UnitType type = KQ_UnitType.None)
    {
        var unit = new SceneObject(name).Add(new Probe { m_eUnitTYPE = type });
        var row = spawn == null ? null : TestTables.Make<KQ_SpawnData>(spawn);
        row?.a_vSpawnGroup = new KQ_SpawnGroupData();
        unit.ResetDB(Record("fScale=1"), row, default, default, default, 0, 0);
        unit.a_iHP = 10;
        unit.StopSpawnANI();
        unit.RegUNIT(0);
        return unit;
    }

    private void Note(Probe unit, string pass) => game.Ran.Add($"{pass} {unit.Owner.Name}");

    private sealed class OneModelScreen : KQ_UIBaseEx
    {
        public SceneObject? Model;
        public KQ_StageType Stage;

        public override KQ_StageType a_eStageType => Stage;

        public override SceneObject? CreateOBJ(SceneObject? vOBJ, SceneObject? vParent) =>
            base.CreateOBJ(Model, vParent);
    }

    private sealed class Probe : KQ_AnimatableUnit
    {
        internal Action<Probe, string>? OnPass;
        internal (int Animation, int Blend) Entrance;
        internal (int Skill, int Unit) LastHit;
        internal KQ_SkillBase? Skill;
        internal List<int>? Grabs;

        internal bool Dead
        {
            set => m_bIsDead = value;
        }

        public override KQ_SkillBase? a_vActiveSkill => Skill;

        public override int a_iLastHitSKILL => LastHit.Skill;

        public override int a_iLastHitUNIT => LastHit.Unit;

        public override List<int>? GetAvailGrab(IReadOnlyDictionary<int, int>? dicBlends, int iCountMAX) => Grabs;

        public override void OnFixedUPDATE() => OnPass?.Invoke(this, "fixed");

        public override void OnPreUPDATE() => OnPass?.Invoke(this, "pre");

        public override void OnUPDATE() => OnPass?.Invoke(this, "update");

        public override void OnPostUPDATE() => OnPass?.Invoke(this, "post");

        public override void OnLateUPDATE() => OnPass?.Invoke(this, "late");

        public override void ResetDB(
            KQ_UnitBaseDB? vDB,
            KQ_SpawnData? vSpawn,
            Vector3 vBasePOS,
            Vector3 vPOS,
            Vector3 vROT,
            int iSpawnAnimID,
            int iSpawnBlend
        )
        {
            base.ResetDB(vDB, vSpawn, vBasePOS, vPOS, vROT, iSpawnAnimID, iSpawnBlend);
            Entrance = (iSpawnAnimID, iSpawnBlend);
        }
    }
}
