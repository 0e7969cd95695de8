using static Orvane.Game.Tests.Arena;

namespace Orvane.Game.Tests;

/// <summary>Tests that players can recognize the numbers, names, effects and bosses in a fight.</summary>
public sealed class FightReadabilityTests : IDisposable
{
    /// <summary>The sprites of digits have an empty border of this many pixels.</summary>
    private const int BorderOfDigits = 4;

    private readonly Arena game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_damage_numbers_of_a_skill_that_hits_twenty_enemies_do_not_overlap()
    {
        const int skillThatHitsAllAround = 300_013;
        var hero = AddHero(KQ_ClassType.blade);
        SurroundWithSkeletons(count: 20);
        game.Wait(2);

        UseSkill(hero, skillThatHitsAllAround);

        // A few of the twenty attacks may miss, and then have no number.
        const int fewestNumbers = 16;
        game.WaitFor(() => PlacesOfDamageNumbers().Count >= fewestNumbers);
        AssertNoOverlaps(PlacesOfDamageNumbers());

        // The numbers move up. They must not overlap on their way either.
        game.Wait(0.25f);
        Assert.InRange(PlacesOfDamageNumbers().Count, fewestNumbers, 20);
        AssertNoOverlaps(PlacesOfDamageNumbers());
    }

    /// <summary>Golems with the same colours would look like one large rock when they stand close together.</summary>
    [Fact]
    public void Every_second_golem_of_a_group_is_paler()
    {
        AddHero();

        // Without others, a golem has its normal colours.
        var singleGolem = AddGolem(metresAway: 2);
        Assert.Equal(0, CountPaleGolems());
        singleGolem.Owner.Destroy();
        game.Step();

        // Now a group of four golems appears, one after another.
        AddGolem(metresAway: 4);
        Assert.Equal(0, CountPaleGolems());
        AddGolem(metresAway: 6);
        Assert.Equal(1, CountPaleGolems());
        AddGolem(metresAway: 8);
        Assert.Equal(1, CountPaleGolems());
        AddGolem(metresAway: 10);
        Assert.Equal(2, CountPaleGolems());

        // A pale golem is a normal one with a dye.
        static int CountPaleGolems() =>
            Scenes.FindAll<PaleTwin>().Count(golem => golem.Owner.Get<Renderer>()!.Dye != null);
    }

    [Fact]
    public void In_a_crowd_names_damage_numbers_and_the_panel_do_not_cover_each_other()
    {
        // The panel with the buttons covers the left part of the screen.
        var panel = AddPanel();
        var heroes = AddCrowdWithNames(count: 8);
        game.Wait(1);

        // A damage number appears above each hero, near the names.
        heroes.ForEach(hero => ShowDamage(hero, 12345));
        game.Wait(0.2f);

        // There is not enough free space for all eight names, so some are hidden. At least three are still visible.
        var names = PlacesOfVisibleNames();
        Assert.InRange(names.Count, 3, 7);

        // Damage numbers are never hidden.
        var digits = PlacesOfDigits();
        int digitsOfAllHeroes = heroes.Count * "12345".Length;
        Assert.True(digits.Count >= digitsOfAllHeroes);

        // The panel covers neither names nor numbers.
        AssertApart(names, [panel]);
        AssertApart(digits, [panel]);

        // Names are covered neither by numbers nor by other names. Two pixels at their edges don't matter.
        var namesWithoutEdges = names.ConvertAll(name => name.Grown(-2));
        AssertApart(namesWithoutEdges, digits);
        AssertNoOverlaps(namesWithoutEdges);
    }

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void Finding_free_places_for_the_names_of_a_crowd_allocates_nothing()
    {
        AddPanel();
        AddCrowdWithNames(count: 8);
        game.Wait(3);

        Assert.Equal(0, game.BytesAllocatedInFrames(60));
    }

    [Fact]
    public void The_name_of_a_running_hero_never_moves_under_the_panel()
    {
        var panel = AddPanel();

        // The camera follows the first hero, who stands still. Another one will run.
        AddHero();
        var runner = AddHero(KQ_ClassType.saber, Vector3.UnitX * -1);
        var namePlate = AddNamePlate(runner, "Silverquill");
        game.Wait(2);

        // Run to the left until the hero is behind the panel, and the name disappears.
        float smallestGap = float.MaxValue;
        while (IsVisible(namePlate))
        {
            var name = namePlate.m_vNameLabel!.ScreenBounds;
            AssertApart(name, panel);
            smallestGap = MathF.Min(smallestGap, name.Min.X - panel.Max.X);

            runner.ResetPOS(runner.Owner.Position - Vector3.UnitX * 0.1f);
            game.Step();
        }

        // Before that, the name was right beside the panel, less than two pixels away.
        Assert.True(smallestGap < 2);
    }

    /// <summary>The camera moves softly, so it is always a little behind.</summary>
    [Fact]
    public void The_camera_hardly_turns_when_the_hero_runs_across_the_picture()
    {
        const float MetresPerFrame = 0.1f;
        var hero = AddHero();
        game.Wait(1);
        float usualDirection = Camera.Main!.Owner.Euler.Y;

        for (int frame = 0; frame < 120; frame++)
        {
            hero.ResetPOS(hero.Owner.Position + Vector3.UnitX * MetresPerFrame);
            game.Step();
        }

        // A camera that is far behind would have to look to the side.
        Assert.Equal(usualDirection, Camera.Main.Owner.Euler.Y, 10f);
    }

    /// <summary>Otherwise, the players of a party would hide each other's heroes.</summary>
    [Fact]
    public void Only_allies_become_transparent_in_front_of_the_players_hero()
    {
        AddHero();
        var ally = AddHero(KQ_ClassType.saber, Vector3.UnitZ * -1);
        var enemy = AddHero(KQ_ClassType.blade, Vector3.UnitZ * -2);
        enemy.a_eRelationType = KQ_RelationType.enemy;

        game.Step();

        var transparent = Camera.Main!.SeeThroughObjects;
        Assert.Contains(ally.Owner, transparent);
        Assert.DoesNotContain(enemy.Owner, transparent);
    }

    /// <summary>When a boss appears, it roars, and the camera moves around it.</summary>
    [Theory]
    [InlineData(MonsterKind.Wolf)]
    [InlineData(MonsterKind.Wisp)]
    [InlineData(MonsterKind.Golem)]
    [InlineData(MonsterKind.Ogre)]
    [InlineData(MonsterKind.Lich)]
    [InlineData(MonsterKind.Drake)]
    public void The_camera_shows_a_whole_boss_from_head_to_foot_while_it_roars(MonsterKind kind)
    {
        const int roar = 1;
        AddHero();
        var boss = AddPassiveMonster(kind, metresToHero: 3);
        game.WaitFor(boss.CanControl);

        // Let the boss roar for a moment.
        boss.Start(boss.Gesture(roar));
        game.Wait(1.8f);

        foreach (var cameraPlace in CameraPathOfEntrance(boss))
        {
            MoveCamera(boss, cameraPlace);
            var partsOfBody = PlacesOfBodyInView(boss);
            Assert.All(partsOfBody, AssertIsInPicture);

            // The boss must not be too small either: it fills at least a quarter of the width or height.
            var size = partsOfBody.Aggregate(Vector3.Max) - partsOfBody.Aggregate(Vector3.Min);
            Assert.True(MathF.Max(size.X, size.Y) > 0.25f, $"{size}");
        }
    }

    [Fact]
    public void The_boss_camera_avoids_objects_that_block_the_view()
    {
        var boss = AddPassiveMonster(MonsterKind.Lich, metresToHero: 3);
        var middleOfBoss = boss.Owner.Position + Vector3.UnitY;

        // Build a wall between the boss and the place from which the camera would usually look.
        var usualCameraPlace = boss.Owner.ToWorld(CameraPathOfEntrance(boss)[0].Position);
        AddWallBetween(middleOfBoss, usualCameraPlace);
        Assert.False(Scenery.HasLineOfSight(usualCameraPlace, middleOfBoss));

        // So the camera must look from other places.
        var newCameraPlaces = CameraPathOfEntrance(boss).Select(place => boss.Owner.ToWorld(place.Position));
        Assert.All(newCameraPlaces, place => Assert.True(Scenery.HasLineOfSight(place, middleOfBoss)));
    }

    /// <summary>When a boss appears, a short scene shows only the boss. Heroes could stand in front of it.</summary>
    [Fact]
    public void The_entrance_of_a_boss_hides_the_heroes_and_restores_them_afterwards()
    {
        var hero = AddHero();
        var boss = AddPassiveMonster(MonsterKind.Lich, metresToHero: 3);

        // This part is hidden already, and must stay hidden after the entrance.
        hero.Owner.FindDescendant("part_cape")!.Get<Renderer>()!.Enabled = false;

        // This component shows the helmet again in each frame, because the player has not switched helmets off. The
        // entrance must hide it anyway.
        hero.Owner.FindDescendant("part_helmet")!.Add<HelmetOption>();
        int visiblePartsBefore = CountVisibleParts(hero);

        var entrance = StartEntrance(boss);
        game.Step();
        Assert.Equal(0, CountVisibleParts(hero));
        Assert.NotEqual(0, CountVisibleParts(boss));

        entrance.Destroy();
        game.Step();
        Assert.Equal(visiblePartsBefore, CountVisibleParts(hero));

        static int CountVisibleParts(KQ_UnitBase unit) =>
            unit.Owner.FindAll<Renderer>().Count(renderer => renderer.IsShown);
    }

    [Fact]
    public void Flames_get_the_colours_of_their_element_but_dust_keeps_its_own()
    {
        var effect = game.CreateFromLayout(
            """
            <object>
              <ElementColours />
              <particles look="flame" colour="#FF9A20" endColour="#C81C08" />
              <particles look="puff" colour="#D8CBB080" />
            </object>
            """
        );
        var flame = effect.FindAll<ParticleEmitter>()[0];
        var dust = effect.FindAll<ParticleEmitter>()[1];
        var orange = flame.Colour;
        var colourOfDust = dust.Colour;

        // An ice monster uses the effect. The colours of ice are a light and a dark blue.
        effect.Get<ElementColours>()!.SetColours([Colour.Parse("#B0E4FF"), Colour.Parse("#1060E0")]);

        // The flame has become blue, so it has more blue than red. At its end, it is dark blue.
        Assert.True(flame.Colour.B > flame.Colour.R);
        Assert.True(flame.EndColour.B > flame.EndColour.R * 2);
        Assert.Equal(colourOfDust, dust.Colour);

        // A monster without an element uses the effect again.
        effect.Get<ElementColours>()!.SetColours([]);
        Assert.Equal(orange, flame.Colour);
    }

    /// <summary>Adds monsters in a spiral around the middle of the field.</summary>
    private static void SurroundWithSkeletons(int count)
    {
        const float degreesBetweenNeighbours = 137.5f;
        for (int i = 0; i < count; i++)
        {
            float distance = 1.2f + i * 0.14f;
            var direction = Rotations.FromEuler(Vector3.UnitY * i * degreesBetweenNeighbours);
            AddPassiveMonster(MonsterKind.Skeleton, Vector3.Transform(Vector3.UnitZ * distance, direction));
        }
    }

    /// <summary>Adds a golem with an element. Others cannot become paler.</summary>
    private KQ_MonsterCtrl AddGolem(float metresAway)
    {
        var golemOfFifthChapter = new Pack { Level = "stage_50100", Unit = 1108 };
        var golem = MakePassive(AddMonster(golemOfFifthChapter, metresAway));
        game.Step(3);
        return golem;
    }

    private static List<KQ_CharacterCtrl> AddCrowdWithNames(int count)
    {
        var heroes = new List<KQ_CharacterCtrl>();
        for (int i = 0; i < count; i++)
        {
            var hero = AddHero(KQ_ClassType.saber, new Vector3(i * -0.8f, 0, i % 3 * 0.3f));
            AddNamePlate(hero, $"Shadow of {i}");
            heroes.Add(hero);
        }

        return heroes;
    }

    private static void ShowDamage(KQ_CharacterCtrl hero, int damage)
    {
        var display = hero.CreateDamageCtrl()!;
        display.ResetDamage(KQ_DamageType.normal, damage);
        display.Exec();
    }

    private static List<Rect> PlacesOfVisibleNames()
    {
        var visiblePlates = Scenes.FindAll<KQ_DynamicGaugeCtrl>().Where(IsVisible);
        return [.. visiblePlates.Select(plate => plate.m_vNameLabel!.ScreenBounds)];
    }

    /// <summary>Returns where the digits of all damage numbers are on the screen.</summary>
    private static List<Rect> PlacesOfDigits()
    {
        var digits = Scenes.FindAll<KQ_DamageCtrl>().SelectMany(damage => damage.Owner.FindAll<Sprite>());
        var visibleDigits = digits.Where(digit => digit.IsShown);
        return [.. visibleDigits.Select(digit => digit.ScreenBounds.Grown(-BorderOfDigits))];
    }

    /// <summary>Returns where the damage numbers are on the screen.</summary>
    private static List<Rect> PlacesOfDamageNumbers()
    {
        var places = new List<Rect>();
        var numbers = Scenes.FindAll<KQ_DamageCtrl>().SelectMany(damage => damage.m_vDAMAGEs!.OfType<KQ_NumberCtrl>());
        foreach (var number in numbers)
        {
            var digits = number.Owner.FindAll<Sprite>().FindAll(digit => digit.IsShown);
            if (number.a_bEnabled && number.Owner.ActiveInTree && digits.Count > 0)
            {
                var place = digits.Select(digit => digit.ScreenBounds).Aggregate((a, b) => a.Union(b));
                places.Add(place.Grown(-BorderOfDigits));
            }
        }

        return places;
    }

    private static void AssertNoOverlaps(List<Rect> places)
    {
        for (int i = 0; i < places.Count; i++)
        {
            for (int j = 0; j < i; j++)
                AssertApart(places[i], places[j]);
        }
    }

    private static void AssertApart(List<Rect> places, List<Rect> others) =>
        Assert.All(places, place => Assert.All(others, other => AssertApart(place, other)));

    private static void AssertApart(Rect place, Rect other) =>
        Assert.True(place.Intersect(other).IsEmpty, $"{place} overlaps {other}");

    /// <summary>Adds a panel at the left edge of the screen, and returns its place.</summary>
    private Rect AddPanel()
    {
        var panel = game.CreateFromLayout("<ui><sprite sprite='solid' at='left' size='420 720' /></ui>");
        KQ_UIBaseEx.a_vCurrent3D!.m_vGameUIs = panel;
        game.Step();
        return panel.Find<Sprite>()!.ScreenBounds;
    }

    private static KQ_DynamicGaugeCtrl AddNamePlate(KQ_CharacterCtrl hero, string name)
    {
        hero.m_strNickName = name;
        var plate = hero.CreateDynamicGaugeCtrl(KQ_RelationType.enemy, KQ_UnitType.Char)!;
        plate.a_strNickname = name;
        return plate;
    }

    private static bool IsVisible(KQ_DynamicGaugeCtrl namePlate) => namePlate.m_vDisplay!.Get<Widget>()!.Alpha > 0;

    /// <summary>Returns the places of the camera during the entrance of a boss, relative to the boss.</summary>
    private TrackKey[] CameraPathOfEntrance(KQ_MonsterCtrl boss) => StartEntrance(boss).Get<ActorTrack>()!.Keys;

    private static void MoveCamera(KQ_MonsterCtrl boss, TrackKey placeBesideBoss)
    {
        var camera = Camera.Main!.Owner;
        camera.Position = boss.Owner.ToWorld(placeBesideBoss.Position);
        camera.Rotation = boss.Owner.Rotation * Rotations.FromEuler(placeBesideBoss.Euler);
    }

    private static List<Vector3> PlacesOfBodyInView(KQ_MonsterCtrl boss)
    {
        var bones = boss.Owner.Find<SkinnedMeshRenderer>()!.Bones;
        return [.. bones.Select(bone => Camera.Main!.WorldToViewport(bone!.Position))];
    }

    /// <summary>
    /// Checks a place in the picture, which goes from 0 to 1 in both directions. Z is the distance from the camera and
    /// must be more than a metre.
    /// </summary>
    private static void AssertIsInPicture(Vector3 place)
    {
        Assert.InRange(place.X, 0.05f, 0.95f);
        Assert.InRange(place.Y, 0.1f, 0.9f);
        Assert.True(place.Z > 1);
    }

    private static void AddWallBetween(Vector3 boss, Vector3 camera)
    {
        var wall = new SceneObject("wall") { Position = Vector3.Lerp(boss, camera, 0.7f) };
        wall.Forward = (camera - boss) with { Y = 0 };
        wall.Add(new MeshRenderer { Mesh = new Mesh(new MeshChunk(0, TestModels.Square(2, Colour.White))) });
    }

    private SceneObject StartEntrance(KQ_MonsterCtrl boss) =>
        game.CreateFromLayout(
            $"""
            <object>
              <ActorTrack id="track" />
              <PortraitKeys m_vTrack="#track" m_iUnitID="{boss.a_iID}" m_vKeys="0 1.15; 3.9 0.9" />
            </object>
            """
        );
}
