namespace Orvane.Game.Tests;

/// <summary>
/// Tests the list of all units in a stage: which ids they get, when they are updated, and how they are found. Each
/// frame updates all units in four phases: "pre", "update", "post" and "late".
/// </summary>
public sealed class UnitRegistryTests : IDisposable
{
    // Units get ids from these numbers on.
    private const int FirstIdOfMonsters = 10000;
    private const int FirstIdOfScene = 20000;
    private const int FirstIdOfHeroes = 30000;

    // Columns of a row that say on which side a unit is.
    private const string SideOfHeroes = "btRelationType=0";
    private const string SideOfMonsters = "btRelationType=1";
    private const string WithoutSide = "btRelationType=3";

    // Columns of a row that say how often a random search includes a unit.
    private const string NeverIncluded = "iAdvRate=0";
    private const string AlwaysIncluded = "iAdvRate=100";

    private readonly ScreenClient game = new(nameof(KQ_UIBaseEx));

    private KQ_UIBaseEx Screen => (KQ_UIBaseEx)game.Screen;

    public void Dispose() => game.Dispose();

    /// <summary>
    /// The layout of a scene lists the units that are always there, such as a smith. "none" leaves a place empty.
    /// </summary>
    [Fact]
    public void The_id_of_a_unit_in_the_scene_depends_on_its_place_in_the_list_of_the_layout()
    {
        LoadSceneWithUnits(list: "#smith none #sage");

        Assert.Equal([FirstIdOfScene, FirstIdOfScene + 2], Screen.a_dicUNIT.Keys);
        Assert.Equal("smith", Screen.a_dicUNIT[FirstIdOfScene].Owner.Name);
        Assert.Equal("sage", Screen.a_dicUNIT[FirstIdOfScene + 2].Owner.Name);
    }

    [Fact]
    public void A_new_unit_of_the_scene_gets_the_id_of_an_empty_place_in_the_list_of_the_layout()
    {
        LoadSceneWithUnits(list: "#smith none #sage");

        Assert.Equal(FirstIdOfScene + 1, Screen.GenUnitID(KQ_UnitType.Scene));
    }

    [Fact]
    public void A_unit_of_the_scene_knows_its_id_and_its_type()
    {
        LoadSceneWithUnits(list: "#smith #sage");

        var smith = Screen.a_dicUNIT[FirstIdOfScene];
        Assert.Equal(KQ_UnitType.Scene, smith.m_eUnitTYPE);
        Assert.Equal(FirstIdOfScene, smith.a_iID);

        // This is the id in messages to other players. For units of the scene, it is the same.
        Assert.Equal(FirstIdOfScene, smith.m_lUnitID);
    }

    [Fact]
    public void Each_type_of_unit_has_its_own_range_of_ids()
    {
        // Monsters have the type "None".
        Assert.Equal(FirstIdOfMonsters, AddUnit(type: KQ_UnitType.None).a_iID);
        Assert.Equal(FirstIdOfHeroes, AddUnit(type: KQ_UnitType.Char).a_iID);
        Assert.Equal(FirstIdOfHeroes + 1, AddUnit(type: KQ_UnitType.Char).a_iID);
    }

    [Fact]
    public void A_search_for_an_animated_unit_does_not_find_a_unit_without_animations()
    {
        const int Id = 77;

        // Only units of the class KQ_AnimatableUnit have animations.
        var gate = Screen.InitCtrl<KQ_UnitBase>();
        gate.RegUNIT(Id);

        Assert.Same(gate, Screen.FindUnit<KQ_UnitBase>(Id));
        Assert.Null(Screen.FindUnit<KQ_AnimatableUnit>(Id));
    }

    /// <summary>A unit can replace another one by taking over its id.</summary>
    [Fact]
    public void A_replacement_stays_in_the_list_when_the_replaced_unit_is_destroyed()
    {
        var replaced = AddUnit("replaced");
        var bystander = AddUnit("bystander");
        var replacement = AddUnit("replacement");
        int id = replaced.a_iID;

        // A unit has only one id, so the replacement loses the one that it had before.
        replacement.RegUNIT(id);
        Assert.Equal([bystander.a_iID, id], Screen.a_dicUNIT.Keys);

        replaced.Owner.DestroyNow();
        Assert.Same(replacement, Screen.FindUnit<Probe>(id));

        // It leaves the list only when it is destroyed itself.
        replacement.Owner.DestroyNow();
        Assert.Equal([bystander.a_iID], Screen.a_dicUNIT.Keys);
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
    public void A_unit_gets_no_id_on_a_screen_that_has_no_list_of_units()
    {
        const int NoId = 0;

        // The screen of this scene belongs to the class KQ_UIBase. Only a KQ_UIBaseEx has a list of units.
        Scenes.Load("without_menu");

        Assert.Equal(NoId, AddUnit().a_iID);
    }

    [Fact]
    public void Each_phase_of_a_frame_runs_for_all_units_before_the_next_phase()
    {
        AddUnit("a").OnPhase = (_, phase) => game.CallbacksThatRan.Add($"{phase} a");
        AddUnit("b").OnPhase = (_, phase) => game.CallbacksThatRan.Add($"{phase} b");

        // The phase "fixed" does not run in each frame, but this frame is long enough for it.
        game.Step(1, Time.FixedDelta);

        Assert.Equal(
            ["fixed a", "fixed b", "pre a", "pre b", "update a", "update b", "post a", "post b", "late a", "late b"],
            game.CallbacksThatRan
        );
    }

    [Fact]
    public void A_unit_that_is_removed_during_a_phase_is_not_updated_any_more()
    {
        var first = AddUnit("first");
        var second = AddUnit("second");
        var phasesOfSecond = RecordPhases(second);

        first.OnPhase = (_, phase) =>
        {
            if (phase == "update")
                second.UnRegUNIT(bEnableUI: false);
        };
        game.Step();

        Assert.Equal(["pre"], phasesOfSecond);
    }

    [Fact]
    public void A_unit_that_is_added_during_a_phase_is_updated_from_the_next_phase_on()
    {
        List<string> phasesOfNewUnit = [];

        AddUnit("first").OnPhase = (_, phase) =>
        {
            if (phase == "update")
                phasesOfNewUnit = RecordPhases(AddUnit("new"));
        };
        game.Step();

        Assert.Equal(["post", "late"], phasesOfNewUnit);
    }

    [Fact]
    public void A_unit_that_throws_an_exception_does_not_keep_others_from_being_updated()
    {
        game.ExpectError("OnUPDATE of Probe");
        AddUnit("broken").OnPhase = (_, phase) =>
        {
            if (phase == "update")
                throw new InvalidOperationException("broken");
        };
        var phasesOfOtherUnit = RecordPhases(AddUnit("other"));

        game.Step();

        Assert.Equal(["pre", "update", "post", "late"], phasesOfOtherUnit);
    }

    /// <summary>Garbage in each frame would make the game stutter.</summary>
    [Fact]
    public void Updating_five_hundred_units_allocates_no_memory()
    {
        const int Frames = 100;
        const int Units = 500;
        const int PhasesPerFrame = 4;
        int updateCount = 0;
        for (int i = 0; i < Units; i++)
            AddUnit().OnPhase = (_, _) => updateCount++;

        Assert.Equal(0, game.BytesAllocatedInFrames(Frames));

        // All units were really updated, also in some frames before the measurement.
        Assert.True(updateCount >= Units * PhasesPerFrame * Frames);
    }

    /// <summary>Level scripts search for living units in each frame. Garbage would make the game stutter.</summary>
    [Fact]
    public void Searching_for_living_units_allocates_no_memory_if_there_are_none()
    {
        const int EmptyGroup = 2;
        for (int i = 0; i < 500; i++)
            AddUnit(spawn: "iGroupID=1");

        // Only a search that finds units needs memory, for the list of them.
        Assert.False(Screen.ExistsAliveUnit(EmptyGroup));
        Assert.Null(Screen.GetAliveUnit<Probe>(EmptyGroup));

        Assert.Equal(0, Garbage.BytesAllocatedBy(() => Screen.ExistsAliveUnit(EmptyGroup)));
        Assert.Equal(0, Garbage.BytesAllocatedBy(() => Screen.GetAliveUnit<Probe>(EmptyGroup)));
    }

    [Fact]
    public void A_unit_is_created_with_the_given_place_direction_and_size()
    {
        var place = new Vector3(1, 0, 3);
        var eastwards = new Vector3(0, 90, 0);

        var unit = CreateUnit(CreateScreenWithModel(), "fScale=2", place: place, rotation: eastwards)!;

        Assert.Equal(place, unit.m_vROOT!.Position);
        Assert.Equal(new Vector3(2), unit.Owner.LocalScale);

        // East is the positive X direction.
        Assert.Equal(1, unit.Owner.Forward.X, 0.001);
    }

    [Fact]
    public void A_created_unit_belongs_to_the_world_of_its_screen_and_is_found_by_its_id()
    {
        const int Id = 77;
        var screen = CreateScreenWithModel();

        var unit = CreateUnit(screen, id: Id)!;

        Assert.Same(screen.m_vRoot3D, unit.m_vROOT!.Parent);
        Assert.Same(unit, screen.FindUnit<Probe>(Id));
    }

    /// <summary>Each animation has a number, and can have several variants, which are called blends.</summary>
    [Fact]
    public void A_unit_appears_with_the_animation_of_its_row_in_the_table_of_the_level()
    {
        var screen = CreateScreenWithModel();

        var unit = CreateUnit(screen, spawn: "iSpawnAnim=7 iSpawnBlend=3", isAnimated: true)!;

        Assert.Equal(7, unit.SpawnAnimation);
        Assert.Equal(3, unit.SpawnVariant);
    }

    [Fact]
    public void A_unit_without_a_row_in_the_table_of_the_level_appears_with_the_animation_of_the_screen()
    {
        var screen = CreateScreenWithModel();
        screen.m_iSpawnAnimID = 40;
        screen.m_iSpawnBlend = 2;

        var unit = CreateUnit(screen, spawn: null, isAnimated: true)!;

        Assert.Equal(40, unit.SpawnAnimation);
        Assert.Equal(2, unit.SpawnVariant);
    }

    [Fact]
    public void A_unit_can_appear_without_an_animation()
    {
        const int NoAnimation = KQ_AnimatableUnit.m_iAnimCancel;
        const int UsualVariant = 1;
        var screen = CreateScreenWithModel();

        var unit = CreateUnit(screen, spawn: "iSpawnAnim=7 iSpawnBlend=3", isAnimated: false)!;

        // The row has an animation, but that is ignored.
        Assert.Equal(NoAnimation, unit.SpawnAnimation);
        Assert.Equal(UsualVariant, unit.SpawnVariant);
    }

    [Theory]
    [InlineData("missing")] // There is no such model.
    [InlineData("Prefabs/UI/Common/ui_number")] // This is a part of the interface, not a unit.
    public void Without_a_model_that_contains_a_unit_nothing_is_created(string model)
    {
        Screen.m_vRoot3D = new SceneObject("world");

        Assert.Null(CreateUnit(Screen, $"strModel={model}"));

        // Everything that was created on the way is removed in the next frame.
        game.Step();
        Assert.Empty(Screen.m_vRoot3D.Children);
    }

    [Fact]
    public void Living_units_are_found_by_their_spawn_group()
    {
        AddUnit("wolf", "iGroupID=1");
        AddUnit("bear", "iGroupID=1");
        AddUnit("dead", "iGroupID=1").Dead = true;
        AddUnit("other group", "iGroupID=2");

        Assert.Equal(["wolf", "bear"], NamesOf(Screen.GetAliveUnit<Probe>(iGroupID: 1)));
    }

    [Fact]
    public void Level_scripts_can_ask_whether_a_spawn_group_still_has_living_units()
    {
        AddUnit("wolf", "iGroupID=1");
        AddUnit("dead", "iGroupID=2").Dead = true;

        Assert.True(Screen.ExistsAliveUnit(iGroupID: 1));
        Assert.False(Screen.ExistsAliveUnit(iGroupID: 2));
    }

    /// <summary>
    /// Level scripts search in all spawn groups to see whether a fight goes on. Units without a side do not fight.
    /// </summary>
    [Fact]
    public void A_search_in_all_spawn_groups_leaves_out_units_without_a_side()
    {
        const int AllGroups = 0;
        AddUnit("guard", $"{SideOfHeroes} iGroupID=1");
        AddUnit("wolf", $"{SideOfMonsters} iGroupID=2");
        AddUnit("gate", $"{WithoutSide} iGroupID=2");

        Assert.Equal(["guard", "wolf"], NamesOf(Screen.GetAliveUnit<Probe>(AllGroups)));

        // A search in its own group finds the gate.
        Assert.Equal(["wolf", "gate"], NamesOf(Screen.GetAliveUnit<Probe>(iGroupID: 2)));
    }

    /// <summary>Heroes belong to no spawn group.</summary>
    [Fact]
    public void A_search_in_all_spawn_groups_leaves_out_units_without_a_group()
    {
        const int AllGroups = 0;
        AddUnit("wolf", SideOfMonsters);
        var hero = AddUnit("hero", SideOfHeroes);
        hero.a_vSpawnData!.a_vSpawnGroup = null;

        Assert.Equal(["wolf"], NamesOf(Screen.GetAliveUnit<Probe>(AllGroups)));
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
    public void Units_are_found_by_their_distance_to_the_unit_that_searches()
    {
        var hero = AddUnit("hero");

        // This unit is exactly five metres away.
        AddUnit("near").Owner.Position = new Vector3(3, 0, 4);
        AddUnit("far").Owner.Position = new Vector3(0, 0, 5.1f);

        Assert.Equal(["hero", "near"], NamesOf(Screen.GetUnitList<Probe>(hero, fDistance: 5)));
    }

    /// <summary>
    /// Friends, enemies and distances depend on the unit that searches. Sometimes the game itself searches.
    /// </summary>
    [Fact]
    public void If_no_unit_searches_relation_and_distance_do_not_matter()
    {
        AddUnit("hero", SideOfHeroes);
        AddUnit("far", SideOfHeroes).Owner.Position = new Vector3(0, 0, 50);

        var found = Screen.GetUnitList<Probe>(vHost: null, KQ_RelationType.enemy, fDistance: 1);

        Assert.Equal(["hero", "far"], NamesOf(found));
    }

    /// <summary>A unit does not always die as soon as it has no health, for example while it is grabbed.</summary>
    [Fact]
    public void Skills_can_aim_at_a_unit_without_health_as_long_as_it_is_not_dead()
    {
        var hero = AddUnit("hero");
        AddUnit("dead").Dead = true;
        AddUnit("without health").a_iHP = 0;

        var skillTargets = Screen.GetUnitList<Probe>(hero, bCanControl: true);

        Assert.Equal(["hero", "without health"], NamesOf(skillTargets));
    }

    [Fact]
    public void A_unit_without_health_cannot_be_attacked_even_if_it_is_not_dead_yet()
    {
        var hero = AddUnit("hero");
        AddUnit("dead").Dead = true;
        AddUnit("without health").a_iHP = 0;

        var attackableUnits = Screen.GetUnitList<Probe>(hero, bCheckAttackable: true);

        Assert.Equal(["hero"], NamesOf(attackableUnits));
    }

    [Fact]
    public void A_search_for_gates_leaves_out_all_other_units()
    {
        var hero = AddUnit("hero", SideOfHeroes);

        // All gates belong to squad 2.
        AddUnit("gate", "btSquad=2");

        // Without this condition, the search would also find the hero who searches.
        Assert.Equal(["gate"], NamesOf(Screen.GetUnitList<Probe>(hero, bSquadGate: true)));
    }

    /// <summary>The missiles of an attack only aim at units that it has not hit yet.</summary>
    [Fact]
    public void A_search_can_leave_out_units_that_were_hit_already()
    {
        var hero = AddUnit("hero");
        var wolf = AddUnit("wolf");
        var alreadyHit = new Dictionary<int, KQ_UnitBase> { [wolf.a_iID] = wolf };

        Assert.Equal(["hero"], NamesOf(Screen.GetUnitList<Probe>(hero, dicEXCEPT: alreadyHit)));
    }

    [Fact]
    public void A_search_for_units_to_grab_leaves_out_all_that_cannot_be_grabbed()
    {
        var hero = AddUnit("hero");
        AddUnit("wolf").CanBeGrabbed = true;

        // This usually contains the animations with which the hero can grab. The units of this test ignore them.
        var grabAnimations = new Dictionary<int, int>();
        var found = Screen.GetUnitList<Probe>(hero, dicGrabBlends: grabAnimations);

        Assert.Equal(["wolf"], NamesOf(found));
    }

    [Fact]
    public void A_search_that_finds_nothing_returns_null()
    {
        var wolf = AddUnit("wolf");

        // There are no heroes.
        Assert.Null(Screen.GetUnitList<KQ_CharacterCtrl>(wolf));
    }

    /// <summary>Some attacks go on after a hit. They must only aim at the units that were hit.</summary>
    [Fact]
    public void A_search_for_targets_of_the_current_skill_finds_only_units_that_it_has_just_hit()
    {
        const int OtherSkill = 5;
        const int OtherUnit = 9;
        TestTables.Load();
        var hero = AddUnit("hero");

        // Any skill would do here.
        hero.Skill = KQ_SkillBase.GetMoveSkill();
        int skill = hero.Skill!.GetHostSkillID();

        AddUnit("hit by the skill").LastHit = (skill, hero.a_iID);
        AddUnit("hit by another skill").LastHit = (OtherSkill, hero.a_iID);
        AddUnit("hit by another unit").LastHit = (skill, OtherUnit);

        var found = Screen.GetUnitList<Probe>(hero, bNeedLastHIT: true);

        Assert.Equal(["hit by the skill"], NamesOf(found));
    }

    [Fact]
    public void A_search_for_targets_of_the_current_skill_finds_nothing_if_no_skill_is_used()
    {
        const int FormerSkill = 5;

        // The hero has hit a wolf before, but uses no skill now.
        var hero = AddUnit("hero");
        AddUnit("wolf").LastHit = (FormerSkill, hero.a_iID);

        Assert.Null(Screen.GetUnitList<Probe>(hero, bNeedLastHIT: true));
    }

    /// <summary>
    /// A random search includes each unit with a certain probability. All players in a room must draw the same random
    /// numbers, even if a unit is too far away for one of them but not for another.
    /// </summary>
    [Fact]
    public void A_random_search_also_draws_a_number_for_a_unit_that_is_too_far_away()
    {
        var hero = AddUnit("hero", NeverIncluded);
        AddUnit("near", AlwaysIncluded);
        AddUnit("far", AlwaysIncluded).Owner.Position = new Vector3(50, 0, 0);

        List<Probe>? found = null;
        int drawnNumbers = CountDrawnNumbers(() =>
            found = Screen.GetUnitList<Probe>(hero, bCheckAdvRate: true, fDistance: 10)
        );

        Assert.Equal(["near"], NamesOf(found));

        // One number was drawn for "near" and one for "far". The hero needs none, because the chance is 0.
        Assert.Equal(2, drawnNumbers);
    }

    [Fact]
    public void A_random_search_draws_no_numbers_for_units_that_it_never_includes()
    {
        // The hero's chance is 0, and the search is only for living units.
        var hero = AddUnit("hero", NeverIncluded);
        AddUnit("dead", AlwaysIncluded).Dead = true;

        int drawnNumbers = CountDrawnNumbers(() =>
            Screen.GetUnitList<Probe>(hero, bCheckAlive: true, bCheckAdvRate: true)
        );

        Assert.Equal(0, drawnNumbers);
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

    /// <summary>Only a melee has spectators. In a free fight, this role has no effect.</summary>
    [Fact]
    public void In_a_free_fight_everybody_is_an_enemy_whatever_their_role()
    {
        OpenStage(KQ_StageType.freefight);
        var hero = AddPlayer(number: 1, KQ_MeleeBattleType.Battle);
        var opponent = AddPlayer(number: 2, KQ_MeleeBattleType.Battle);
        var spectator = AddPlayer(number: 3, KQ_MeleeBattleType.Watch);

        Assert.Equal(KQ_RelationType.enemy, hero.GetRelationType(opponent));
        Assert.Equal(KQ_RelationType.enemy, hero.GetRelationType(spectator));
    }

    [Fact]
    public void In_a_melee_everybody_is_an_enemy_except_for_spectators()
    {
        OpenStage(KQ_StageType.melee);
        var hero = AddPlayer(number: 1, KQ_MeleeBattleType.Battle);
        var opponent = AddPlayer(number: 2, KQ_MeleeBattleType.Battle);
        var spectator = AddPlayer(number: 3, KQ_MeleeBattleType.Watch);

        Assert.Equal(KQ_RelationType.enemy, hero.GetRelationType(opponent));
        Assert.Equal(KQ_RelationType.alliance, hero.GetRelationType(spectator));
    }

    private static void OpenStage(KQ_StageType type) =>
        new SceneObject("stage").Add(new ScreenWithModel { Stage = type });

    private static IEnumerable<string> NamesOf(List<Probe>? units) => units!.Select(unit => unit.Owner.Name);

    private static KQ_UnitBaseDB CreateRecord(string row) =>
        KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitBaseDB>(TestTables.CreateRow<KQ_UnitData>(row));

    /// <summary>Adds a living unit at the origin.</summary>
    /// <param name="spawn">Its row in the table of the level. Null for units that the table does not have.</param>
    private static Probe AddUnit(string name = "unit", string? spawn = null, KQ_UnitType type = KQ_UnitType.None)
    {
        var unit = new SceneObject(name).Add(new Probe { m_eUnitTYPE = type });
        var row = spawn == null ? null : TestTables.CreateRow<KQ_SpawnData>(spawn);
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

    /// <summary>Creates a unit like the game does. Returns null if the model contains no unit.</summary>
    /// <param name="record">Its row in the table of units.</param>
    /// <param name="spawn">Its row in the table of the level.</param>
    private static Probe? CreateUnit(
        KQ_UIBaseEx screen,
        string record = "fScale=1",
        string? spawn = null,
        Vector3 place = default,
        Vector3 rotation = default,
        bool isAnimated = false,
        int id = 0
    ) =>
        (Probe?)
            screen.CreateUnit(
                CreateRecord(record),
                spawn == null ? null : TestTables.CreateRow<KQ_SpawnData>(spawn),
                KQ_UnitType.None,
                vBasePOS: default,
                place,
                rotation,
                isAnimated,
                id
            );

    /// <summary>Returns a list to which each phase is added when it updates the unit.</summary>
    private static List<string> RecordPhases(Probe unit)
    {
        List<string> phases = [];
        unit.OnPhase = (_, phase) =>
        {
            // This phase does not run in each frame.
            if (phase != "fixed")
                phases.Add(phase);
        };
        return phases;
    }

    private static int CountDrawnNumbers(Action action)
    {
        const int Seed = 5;
        KQ_Util.RandomSeed(Seed);
        action();
        int nextNumber = KQ_Util.Random();

        // Draw the same numbers again, up to this one.
        KQ_Util.RandomSeed(Seed);
        int count = 0;
        while (KQ_Util.Random() != nextNumber)
            count++;

        return count;
    }

    /// <summary>Loads a scene whose layout contains a smith and a sage.</summary>
    /// <param name="list">The list of units in the layout, such as "#smith #sage".</param>
    private void LoadSceneWithUnits(string list)
    {
        game.AddLayouts(
            (
                "scenes/placed",
                $"""
                <scene base="plain">
                  <KQ_UIBaseEx m_vSceneUNITs="{list}" />
                  <object id="smith" name="smith"><KQ_UnitBase /></object>
                  <object id="sage" name="sage"><KQ_UnitBase /></object>
                </scene>
                """
            )
        );
        Scenes.Load("placed");
        game.Step();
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
        internal int SpawnVariant;
        internal (int Skill, int Unit) LastHit;
        internal KQ_SkillBase? Skill;
        internal bool CanBeGrabbed;

        internal bool Dead
        {
            set => m_bIsDead = value;
        }

        public override KQ_SkillBase? a_vActiveSkill => Skill;

        public override int a_iLastHitSKILL => LastHit.Skill;

        public override int a_iLastHitUNIT => LastHit.Unit;

        public override List<int>? GetAvailGrab(IReadOnlyDictionary<int, int>? dicBlends, int iCountMAX) =>
            CanBeGrabbed ? [] : null;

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
            SpawnVariant = iSpawnBlend;
        }
    }
}
