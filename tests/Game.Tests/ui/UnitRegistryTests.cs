namespace Orvane.Game.Tests;

/// <summary>
/// Tests the list of all units in a stage: which ids they get, when they are updated, and how they are found.
/// </summary>
public sealed class UnitRegistryTests : IDisposable
{
    // Units get ids from these numbers on. The first belongs to units without a type.
    private const int FirstId = 10000;
    private const int FirstIdOfScene = 20000;
    private const int FirstIdOfHeroes = 30000;

    private const int IdOfCreatedUnit = 77;

    // Columns of a row that say on which side a unit is.
    private const string SideOfHeroes = "btRelationType=0";
    private const string SideOfMonsters = "btRelationType=1";
    private const string WithoutSide = "btRelationType=3";

    private readonly ScreenClient game = new(nameof(KQ_UIBaseEx));

    private KQ_UIBaseEx Screen => (KQ_UIBaseEx)game.Screen;

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_unit_of_the_scene_gets_its_id_from_its_place_in_the_list_of_the_layout()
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

        // The second place of the list is empty, so its ID is left for the next new unit.
        Assert.Equal([FirstIdOfScene, FirstIdOfScene + 2], Screen.a_dicUNIT.Keys);
        Assert.Equal(FirstIdOfScene + 1, Screen.GenUnitID(KQ_UnitType.Scene));

        var sage = Screen.FindUnit<KQ_AnimatableUnit>(FirstIdOfScene + 2)!;
        Assert.Equal(FirstIdOfScene + 2, sage.a_iID);
        Assert.Equal(FirstIdOfScene + 2, sage.m_lUnitID);
        Assert.Equal(KQ_UnitType.Scene, sage.m_eUnitTYPE);
    }

    [Fact]
    public void A_unit_is_found_only_as_what_it_is()
    {
        var unit = Screen.InitCtrl<KQ_UnitBase>();
        unit.RegUNIT(FirstId);

        Assert.Same(unit, Screen.FindUnit<KQ_UnitBase>(FirstId));
        Assert.Null(Screen.FindUnit<KQ_AnimatableUnit>(FirstId));
    }

    [Fact]
    public void If_a_unit_takes_the_id_of_another_one_it_keeps_it_when_the_other_one_is_destroyed()
    {
        var first = AddUnit(type: KQ_UnitType.Char);
        AddUnit(type: KQ_UnitType.Char);
        var third = AddUnit(type: KQ_UnitType.Char);
        Assert.Equal(FirstIdOfHeroes + 2, third.a_iID);

        // The third unit takes the id of the first.
        third.RegUNIT(FirstIdOfHeroes);
        Assert.Equal([FirstIdOfHeroes + 1, FirstIdOfHeroes], Screen.a_dicUNIT.Keys);

        // The first unit disappears, but the ID belongs to the third one now.
        first.Owner.DestroyNow();
        Assert.Same(third, Screen.FindUnit<Probe>(FirstIdOfHeroes));

        third.Owner.DestroyNow();
        Assert.Equal([FirstIdOfHeroes + 1], Screen.a_dicUNIT.Keys);
    }

    [Fact]
    public void A_new_unit_gets_the_id_of_one_that_was_removed()
    {
        AddUnit("first");
        var removed = AddUnit("removed");
        AddUnit("last");
        int freeId = removed.a_iID;

        removed.UnRegUNIT(bEnableUI: false);

        Assert.Equal(freeId, AddUnit("new").a_iID);
    }

    [Fact]
    public void Units_get_no_id_on_a_menu_screen()
    {
        // The other screen of these tests has no stage.
        Scenes.Load("elsewhere");

        // The ID 0 stands for none.
        Assert.Equal(0, AddUnit().a_iID);
    }

    [Fact]
    public void Each_phase_of_a_frame_runs_for_all_units_before_the_next_phase()
    {
        AddUnit("a").OnPhase = NotePhase;
        AddUnit("b").OnPhase = NotePhase;

        // This frame is long enough for all phases.
        game.Step(1, Time.FixedDelta);

        Assert.Equal(
            ["fixed a", "fixed b", "pre a", "pre b", "update a", "update b", "post a", "post b", "late a", "late b"],
            game.Ran
        );
    }

    [Fact]
    public void A_unit_that_is_removed_during_a_phase_is_not_updated_any_more()
    {
        var first = AddUnit("first");
        var removed = AddUnit("removed");
        removed.OnPhase = NotePhase;
        first.OnPhase = (_, phase) =>
        {
            if (phase == "update")
                removed.UnRegUNIT(bEnableUI: false);
        };

        StepWithoutFixedPhase();

        // A frame has the phases "pre", "update", "post" and "late". The unit was removed during the second one.
        Assert.Equal(["pre removed"], game.Ran);
    }

    [Fact]
    public void A_unit_that_is_added_during_a_phase_is_updated_from_the_next_phase_on()
    {
        AddUnit("first").OnPhase = (_, phase) =>
        {
            if (phase == "update")
                AddUnit("added").OnPhase = NotePhase;
        };

        StepWithoutFixedPhase();

        // A frame has the phases "pre", "update", "post" and "late". The unit was added during the second one.
        Assert.Equal(["post added", "late added"], game.Ran);
    }

    [Fact]
    public void A_unit_that_throws_an_exception_does_not_keep_others_from_being_updated()
    {
        AddUnit("broken").OnPhase = (_, phase) =>
        {
            if (phase == "update")
                throw new InvalidOperationException("broken");
        };
        AddUnit("last").OnPhase = NotePhase;
        game.ExpectError("OnUPDATE of Probe");

        StepWithoutFixedPhase();

        // The last unit has gone through all four phases of the frame.
        Assert.Equal(["pre last", "update last", "post last", "late last"], game.Ran);
    }

    /// <summary>Garbage in each frame would make the game stutter.</summary>
    [Fact]
    public void Updating_five_hundred_units_allocates_nothing()
    {
        const int PhasesPerFrame = 4;
        const int EmptyGroup = 2;
        int updateCount = 0;
        for (int i = 0; i < 500; i++)
            AddUnit(spawn: "iGroupID=1").OnPhase = (_, _) => updateCount++;

        // Level scripts also search for living units in each frame.
        bool hasFoundUnit = false;
        AddUnit().OnPhase = (_, _) =>
            hasFoundUnit |= Screen.ExistsAliveUnit(EmptyGroup) || Screen.GetAliveUnit<Probe>(EmptyGroup) != null;

        Assert.Equal(0, game.BytesOfFrames(frames: 100));

        // All units were updated in each of the 100 frames.
        Assert.True(updateCount >= 500 * PhasesPerFrame * 100);
        Assert.False(hasFoundUnit);
    }

    [Fact]
    public void A_unit_is_created_at_its_place_with_the_scale_of_its_record()
    {
        var screen = CreateScreenWithModel();

        // The unit is created at (1, 0, 3). Its record says that it is twice as large as usual.
        var unit = CreateUnit(screen, spawn: null, isAnimated: false);

        Assert.Same(unit, screen.FindUnit<Probe>(IdOfCreatedUnit));
        Assert.Same(screen.m_vRoot3D, unit.m_vROOT!.Parent);
        Assert.Equal(new Vector3(1, 0, 3), unit.m_vROOT.Position);
        Assert.Equal(new Vector3(2), unit.Owner.LocalScale);

        // It is turned by 90 degrees.
        Assert.Equal(1, unit.Owner.Forward.X, 0.001);
    }

    [Fact]
    public void A_unit_appears_with_the_animation_of_its_row_or_of_the_screen()
    {
        const string RowWithAnimation = "iSpawnAnim=7 iSpawnBlend=3";
        var screen = CreateScreenWithModel();
        screen.m_iSpawnAnimID = 40;
        screen.m_iSpawnBlend = 2;

        var withRow = CreateUnit(screen, RowWithAnimation, isAnimated: true);
        Assert.Equal(7, withRow.SpawnAnimation);
        Assert.Equal(3, withRow.SpawnBlend);

        var withoutRow = CreateUnit(screen, spawn: null, isAnimated: true);
        Assert.Equal(40, withoutRow.SpawnAnimation);
        Assert.Equal(2, withoutRow.SpawnBlend);

        // This number stands for no animation.
        const int NoAnimation = 500;
        var withoutAnimation = CreateUnit(screen, RowWithAnimation, isAnimated: false);
        Assert.Equal(NoAnimation, withoutAnimation.SpawnAnimation);
        Assert.Equal(1, withoutAnimation.SpawnBlend);
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("Prefabs/UI/Common/ui_number")] // This template is no unit.
    public void A_model_without_a_unit_component_creates_nothing(string model)
    {
        Screen.m_vRoot3D = new SceneObject("world");
        var record = CreateRecord($"strModel={model}");

        Assert.Null(
            Screen.CreateUnit(
                record,
                vSpawn: null,
                KQ_UnitType.None,
                vBasePOS: default,
                vPOS: default,
                vROT: default,
                bDoSpawnANI: false,
                iInstID: 0
            )
        );

        game.Step();
        Assert.Empty(Screen.m_vRoot3D.Children);
    }

    [Fact]
    public void Living_units_are_found_by_their_spawn_group()
    {
        AddUnit("first", $"{SideOfHeroes} iGroupID=1");
        AddUnit("second", $"{SideOfMonsters} iGroupID=1");
        AddUnit("dead", $"{SideOfMonsters} iGroupID=2").Dead = true;
        AddUnit("gate", $"{WithoutSide} iGroupID=2");
        AddUnit("without group");

        // The number is the group.
        Assert.Equal(["first", "second"], NamesOf(Screen.GetAliveUnit<Probe>(1)));
        Assert.Equal(["gate"], NamesOf(Screen.GetAliveUnit<Probe>(2)));
        Assert.True(Screen.ExistsAliveUnit(2));
        Assert.False(Screen.ExistsAliveUnit(3));

        // Group 0 means all groups, but only units that are friends or enemies.
        Assert.Equal(["first", "second"], NamesOf(Screen.GetAliveUnit<Probe>(0)));
    }

    [Fact]
    public void Units_are_found_by_their_relation_to_the_unit_that_searches()
    {
        var hero = AddUnit("hero", SideOfHeroes);
        AddUnit("wolf", SideOfMonsters);
        AddUnit("bear", SideOfMonsters);

        Assert.Equal(["wolf", "bear"], NamesOf(Screen.GetUnitList<Probe>(hero, KQ_RelationType.enemy)));

        // The search can end after the first unit.
        Assert.Equal(["wolf"], NamesOf(Screen.GetUnitList<Probe>(hero, KQ_RelationType.enemy, iCountMAX: 1)));
    }

    [Fact]
    public void Units_are_found_by_their_distance_on_the_ground()
    {
        var hero = AddUnit("hero");

        // This unit is exactly five metres away.
        AddUnit("near").Owner.Position = new Vector3(3, 0, 4);
        AddUnit("far").Owner.Position = new Vector3(0, 0, 5.1f);

        Assert.Equal(["hero", "near"], NamesOf(Screen.GetUnitList<Probe>(hero, fDistance: 5)));
    }

    [Fact]
    public void If_no_unit_searches_relation_and_distance_do_not_matter()
    {
        AddUnit("hero", SideOfHeroes);
        AddUnit("far", SideOfHeroes).Owner.Position = new Vector3(0, 0, 50);

        // Neither unit is an enemy, and one is far away.
        Assert.Equal(["hero", "far"], NamesOf(Screen.GetUnitList<Probe>(null, KQ_RelationType.enemy, fDistance: 1)));
    }

    [Fact]
    public void Units_that_are_dead_or_have_no_health_can_be_left_out()
    {
        var hero = AddUnit("hero");
        AddUnit("dead").Dead = true;
        AddUnit("without health").a_iHP = 0;

        // Skills can aim at a living unit without health, but it cannot be attacked.
        Assert.Equal(["hero", "without health"], NamesOf(Screen.GetUnitList<Probe>(hero, bCanControl: true)));
        Assert.Equal(["hero"], NamesOf(Screen.GetUnitList<Probe>(hero, bCheckAttackable: true)));
    }

    [Fact]
    public void Gates_can_be_searched_for()
    {
        var hero = AddUnit("hero", SideOfHeroes);

        // The squad 2 consists of gates.
        AddUnit("gate", "btSquad=2");

        Assert.Equal(["gate"], NamesOf(Screen.GetUnitList<Probe>(hero, bSquadGate: true)));
    }

    [Fact]
    public void Units_that_were_hit_already_can_be_left_out()
    {
        var hero = AddUnit("hero");
        var wolf = AddUnit("wolf");
        var alreadyHit = new Dictionary<int, KQ_UnitBase> { [wolf.a_iID] = wolf };

        Assert.Equal(["hero"], NamesOf(Screen.GetUnitList<Probe>(hero, dicEXCEPT: alreadyHit)));
    }

    [Fact]
    public void Units_that_can_be_grabbed_can_be_searched_for()
    {
        var hero = AddUnit("hero");

        // There is an animation with which the wolf can be grabbed. Its number does not matter.
        AddUnit("wolf").Grabs = [4];

        Assert.Equal(["wolf"], NamesOf(Screen.GetUnitList<Probe>(hero, dicGrabBlends: new Dictionary<int, int>())));
    }

    [Fact]
    public void A_search_for_another_kind_of_unit_returns_null()
    {
        var unit = AddUnit();

        // The only unit is no hero.
        Assert.Null(Screen.GetUnitList<KQ_CharacterCtrl>(unit));
    }

    [Fact]
    public void A_follow_up_skill_finds_only_units_that_the_same_unit_has_just_hit_with_the_same_skill()
    {
        const int OtherSkill = 5;
        const int OtherUnit = 9;
        var hero = AddUnit("hero");
        AddUnit("hit by the skill").LastHit = (KQ_SkillBase.m_iMoveSkillID, hero.a_iID);
        AddUnit("hit by another skill").LastHit = (OtherSkill, hero.a_iID);
        AddUnit("hit by another unit").LastHit = (KQ_SkillBase.m_iMoveSkillID, OtherUnit);

        // The hero does not use a skill yet.
        Assert.Null(Screen.GetUnitList<Probe>(hero, bNeedLastHIT: true));

        TestTables.Load();
        // Now the hero uses the skill with which the first unit was hit.
        hero.Skill = KQ_SkillBase.GetMoveSkill();
        Assert.Equal(["hit by the skill"], NamesOf(Screen.GetUnitList<Probe>(hero, bNeedLastHIT: true)));
    }

    /// <summary>
    /// All players in a room must draw the same random numbers, but they see units at slightly different places.
    /// </summary>
    [Fact]
    public void A_random_search_draws_a_number_for_each_unit_that_meets_all_conditions_except_the_distance()
    {
        const string Never = "iAdvRate=0";
        const string Always = "iAdvRate=100";
        var hero = AddUnit("never", Never);
        AddUnit("dead", Always).Dead = true;
        AddUnit("far", Always).Owner.Position = new Vector3(50, 0, 0);
        AddUnit("near", Always);

        // Numbers are drawn for "far" and "near".
        KQ_Util.RandomSeed(5);
        KQ_Util.Random();
        KQ_Util.Random();
        int thirdNumber = KQ_Util.Random();

        KQ_Util.RandomSeed(5);
        var found = Screen.GetUnitList<Probe>(hero, bCheckAlive: true, bCheckAdvRate: true, fDistance: 10);

        Assert.Equal(["near"], NamesOf(found));
        Assert.Equal(thirdNumber, KQ_Util.Random());
    }

    [Fact]
    public void Monsters_are_friends_of_each_other_but_never_of_a_hero()
    {
        var wolf = AddUnit("wolf", SideOfMonsters);
        var bear = AddUnit("bear", SideOfMonsters);
        var heroOnTheirSide = AddUnit("hero", SideOfMonsters, KQ_UnitType.Char);

        Assert.Equal(KQ_RelationType.alliance, wolf.GetRelationType(bear));
        Assert.Equal(KQ_RelationType.enemy, wolf.GetRelationType(heroOnTheirSide));
    }

    [Fact]
    public void Heroes_on_the_same_side_are_friends()
    {
        var hero = AddUnit("hero", SideOfHeroes, KQ_UnitType.Char);
        var friend = AddUnit("friend", SideOfHeroes, KQ_UnitType.Char);

        Assert.Equal(KQ_RelationType.alliance, hero.GetRelationType(friend));
    }

    [Fact]
    public void A_unit_without_a_side_is_neither_friend_nor_enemy()
    {
        var gate = AddUnit("gate", WithoutSide);

        Assert.Equal(KQ_RelationType.none, gate.GetRelationType(AddUnit("wolf", SideOfMonsters)));
    }

    [Fact]
    public void In_a_free_fight_everybody_is_an_enemy()
    {
        OpenStage(KQ_StageType.freefight);
        var hero = AddPlayer(number: 1, KQ_MeleeBattleType.Battle);

        Assert.Equal(KQ_RelationType.enemy, hero.GetRelationType(AddPlayer(number: 2, KQ_MeleeBattleType.Battle)));

        // This even applies to players who only watch.
        Assert.Equal(KQ_RelationType.enemy, hero.GetRelationType(AddPlayer(number: 3, KQ_MeleeBattleType.Watch)));
    }

    [Fact]
    public void In_a_melee_everybody_except_spectators_is_an_enemy()
    {
        OpenStage(KQ_StageType.melee);
        var hero = AddPlayer(number: 1, KQ_MeleeBattleType.Battle);

        Assert.Equal(KQ_RelationType.enemy, hero.GetRelationType(AddPlayer(number: 2, KQ_MeleeBattleType.Battle)));
        Assert.Equal(KQ_RelationType.alliance, hero.GetRelationType(AddPlayer(number: 3, KQ_MeleeBattleType.Watch)));
    }

    private static void OpenStage(KQ_StageType type) =>
        new SceneObject("stage").Add(new ScreenWithModel { Stage = type });

    private static IEnumerable<string> NamesOf(List<Probe>? units) => units!.Select(unit => unit.Owner.Name);

    private static KQ_UnitBaseDB CreateRecord(string row) =>
        KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitBaseDB>(TestTables.Make<KQ_UnitData>(row));

    /// <summary>Adds a living unit at the origin.</summary>
    /// <param name="spawn">Its row in the table of the level. Null for units that the table does not have.</param>
    private static Probe AddUnit(string name = "unit", string? spawn = null, KQ_UnitType type = KQ_UnitType.None)
    {
        var unit = new SceneObject(name).Add(new Probe { m_eUnitTYPE = type });
        var row = spawn == null ? null : TestTables.Make<KQ_SpawnData>(spawn);
        row?.a_vSpawnGroup = new KQ_SpawnGroupData();
        unit.ResetDB(CreateRecord("fScale=1"), row, default, default, default, 0, 0);
        unit.a_iHP = 10;
        unit.StopSpawnANI();
        unit.RegUNIT(0);
        return unit;
    }

    /// <summary>Adds a unit on the side of the heroes that takes part in a fight of players, or watches it.</summary>
    private static Probe AddPlayer(long number, KQ_MeleeBattleType role)
    {
        var player = AddUnit($"player {number}", SideOfHeroes);
        player.m_lUnitID = number;
        player.m_eMeleeBattleType = role;
        return player;
    }

    /// <summary>Creates a screen on which all units have a model with a unit inside.</summary>
    private static ScreenWithModel CreateScreenWithModel()
    {
        var model = SceneObject.NewTemplate("model");
        var body = SceneObject.NewTemplate("body");
        body.SetParent(model);
        body.Add<Probe>();
        var screen = new SceneObject("stage").Add(new ScreenWithModel { Model = model });
        screen.m_vRoot3D = new SceneObject("world") { Position = new Vector3(100, 0, 0) };
        return screen;
    }

    /// <summary>Creates a unit of twice the normal size at (1, 0, 3), turned by 90 degrees.</summary>
    private static Probe CreateUnit(ScreenWithModel screen, string? spawn, bool isAnimated) =>
        (Probe)
            screen.CreateUnit(
                CreateRecord("fScale=2"),
                spawn == null ? null : TestTables.Make<KQ_SpawnData>(spawn),
                KQ_UnitType.None,
                vBasePOS: default,
                vPOS: new(1, 0, 3),
                vROT: new(0, 90, 0),
                isAnimated,
                IdOfCreatedUnit
            )!;

    private void NotePhase(Probe unit, string phase) => game.Ran.Add($"{phase} {unit.Owner.Name}");

    /// <summary>Runs a frame that is too short for the phase with a fixed duration.</summary>
    private void StepWithoutFixedPhase()
    {
        game.Step(1, seconds: 0.001f);
        game.Ran.RemoveAll(line => line.StartsWith("fixed"));
    }

    private sealed class ScreenWithModel : KQ_UIBaseEx
    {
        public SceneObject? Model;
        public KQ_StageType Stage;

        public override KQ_StageType a_eStageType => Stage;

        public override SceneObject? CreateOBJ(SceneObject? vOBJ, SceneObject? vParent) =>
            base.CreateOBJ(Model, vParent);
    }

    /// <summary>A unit that notes when it is updated, and whose state the test can set.</summary>
    private sealed class Probe : KQ_AnimatableUnit
    {
        internal Action<Probe, string>? OnPhase;
        internal int SpawnAnimation;
        internal int SpawnBlend;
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

        public override void OnFixedUPDATE() => OnPhase?.Invoke(this, "fixed");

        public override void OnPreUPDATE() => OnPhase?.Invoke(this, "pre");

        public override void OnUPDATE() => OnPhase?.Invoke(this, "update");

        public override void OnPostUPDATE() => OnPhase?.Invoke(this, "post");

        public override void OnLateUPDATE() => OnPhase?.Invoke(this, "late");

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
            SpawnAnimation = iSpawnAnimID;
            SpawnBlend = iSpawnBlend;
        }
    }
}
