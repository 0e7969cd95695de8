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
    public void A_skill_that_hits_twenty_enemies_shows_their_damage_numbers_without_overlaps()
    {
        const int skillThatHitsAllAround = 300_013;
        var hero = AddHero(KQ_ClassType.blade);
        for (int i = 0; i < 20; i++)
        {
            // The places form a spiral around the hero.
            float distance = 1.2f + i * 0.14f;
            var direction = Rotations.FromEuler(Vector3.UnitY * i * 137.5f);
            AddPassiveMonster(MonsterKind.Skeleton, Vector3.Transform(Vector3.UnitZ * distance, direction));
        }
        game.Wait(2);

        UseSkill(hero, skillThatHitsAllAround);

        // Some of the twenty attacks may miss, and have no number.
        game.WaitFor(() => PlacesOfDamageNumbers().Count > 15);
        AssertNoOverlaps(PlacesOfDamageNumbers());

        // The numbers move up while they are visible.
        game.Wait(0.25f);
        Assert.InRange(PlacesOfDamageNumbers().Count, 16, 20);
        AssertNoOverlaps(PlacesOfDamageNumbers());
    }

    /// <summary>This way, players can tell the golems apart.</summary>
    [Fact]
    public void Every_second_golem_in_a_group_is_paler_but_a_single_one_is_not()
    {
        // Golems of the fifth chapter have an element, whose colours become paler.
        var golemWithElement = new Pack { Level = "stage_50100", Unit = 1108 };
        AddHero();

        var singleGolem = AddGolem(gap: 2);
        Assert.Equal(0, CountPaleGolems());
        singleGolem.Owner.Destroy();
        game.Step();

        // Now four golems appear one by one. The second and the fourth are paler.
        AddGolem(gap: 4);
        Assert.Equal(0, CountPaleGolems());
        AddGolem(gap: 6);
        Assert.Equal(1, CountPaleGolems());
        AddGolem(gap: 8);
        Assert.Equal(1, CountPaleGolems());
        AddGolem(gap: 10);
        Assert.Equal(2, CountPaleGolems());

        KQ_MonsterCtrl AddGolem(float gap)
        {
            var golem = MakePassive(AddMonster(golemWithElement, gap));
            game.Step(3);
            return golem;
        }

        // The colours of a pale golem are changed by a dye.
        static int CountPaleGolems() =>
            Scenes.FindAll<PaleTwin>().Count(golem => golem.Owner.Get<Renderer>()!.Dye != null);
    }

    [Fact]
    public void Names_in_a_crowd_do_not_overlap_and_floating_text_is_never_under_the_panel()
    {
        var panel = AddPanel();
        var heroes = new List<KQ_CharacterCtrl>();
        for (int i = 0; i < 8; i++)
        {
            var hero = AddHero(KQ_ClassType.saber, new Vector3(i * -0.8f, 0, i % 3 * 0.3f));
            AddNamePlate(hero, $"Shadow of {i}");
            heroes.Add(hero);
        }
        game.Wait(1);

        // Now a damage number appears above each hero.
        foreach (var hero in heroes)
        {
            var damage = hero.CreateDamageCtrl()!;
            damage.ResetDamage(KQ_DamageType.normal, 12345);
            damage.Exec();
        }
        game.Wait(0.2f);

        // If there is no free place for a name, it is hidden.
        var names = Scenes
            .FindAll<KQ_DynamicGaugeCtrl>()
            .Where(IsVisible)
            .Select(plate => plate.m_vNameLabel!.ScreenBounds)
            .ToList();
        Assert.InRange(names.Count, 3, 7);
        var digits = Scenes
            .FindAll<KQ_DamageCtrl>()
            .SelectMany(damage => damage.Owner.FindAll<Sprite>())
            .Where(digit => digit.IsShown)
            .Select(digit => digit.ScreenBounds.Grown(-BorderOfDigits))
            .ToList();
        Assert.True(digits.Count >= heroes.Count * "12345".Length);

        Assert.All(names, name => AssertApart(name, panel));
        Assert.All(digits, digit => AssertApart(digit, panel));

        // The edges of a name may be covered by up to two pixels.
        Assert.All(names, name => Assert.All(digits, digit => AssertApart(name.Grown(-2), digit)));
        AssertNoOverlaps(names.ConvertAll(name => name.Grown(-2)));

        // Finding places for the names allocates no memory.
        game.Wait(2);
        Assert.Equal(0, game.BytesOfFrames(60));
    }

    [Fact]
    public void The_name_of_a_running_hero_never_moves_under_the_panel()
    {
        var panel = AddPanel();

        // The camera follows this hero, who stands still. The other one will run.
        AddHero();
        var runner = AddHero(KQ_ClassType.saber, Vector3.UnitX * -1);
        var namePlate = AddNamePlate(runner, "Silverquill");
        game.Wait(2);

        // The hero runs towards the panel, which is at the left edge of the screen, until their name disappears.
        bool hasReachedPanel = false;
        while (IsVisible(namePlate))
        {
            var name = namePlate.m_vNameLabel!.ScreenBounds;
            AssertApart(name, panel);
            hasReachedPanel |= name.Min.X < panel.Max.X + 2;
            runner.ResetPOS(runner.Owner.Position - Vector3.UnitX * 0.1f);
            game.Step();
        }

        Assert.True(hasReachedPanel);
    }

    [Theory]
    [InlineData(MonsterKind.Wolf)]
    [InlineData(MonsterKind.Wisp)]
    [InlineData(MonsterKind.Golem)]
    [InlineData(MonsterKind.Ogre)]
    [InlineData(MonsterKind.Lich)]
    [InlineData(MonsterKind.Drake)]
    public void The_camera_shows_a_whole_boss_from_head_to_foot_while_it_roars(MonsterKind kind)
    {
        AddHero();
        var boss = AddPassiveMonster(kind, gap: 3);
        game.WaitFor(boss.CanControl);

        // With this gesture, a roar, a boss introduces itself.
        boss.Start(boss.Gesture(1));
        game.Wait(1.8f);

        var camera = Camera.Main!;
        foreach (var cameraPlace in CameraPathOfEntrance(boss))
        {
            camera.Owner.Position = boss.Owner.ToWorld(cameraPlace.Position);
            camera.Owner.Rotation = boss.Owner.Rotation * Rotations.FromEuler(cameraPlace.Euler);
            var bones = boss.Owner.Find<SkinnedMeshRenderer>()!.Bones;
            var placesInView = bones.Select(bone => camera.WorldToViewport(bone!.Position)).ToList();

            // The view is from 0 to 1 in both directions. Z is the distance from the camera.
            Assert.All(placesInView, place =>
            {
                Assert.InRange(place.X, 0.05f, 0.95f);
                Assert.InRange(place.Y, 0.1f, 0.9f);
                Assert.True(place.Z > 1);
            });

            // The boss is not too small either.
            var size = placesInView.Aggregate(Vector3.Max) - placesInView.Aggregate(Vector3.Min);
            Assert.True(MathF.Max(size.X, size.Y) > 0.25f, $"{size}");
        }
    }

    [Fact]
    public void The_boss_camera_avoids_objects_that_block_the_view()
    {
        var boss = AddPassiveMonster(MonsterKind.Lich, gap: 3);
        var middleOfBoss = boss.Owner.Position + Vector3.UnitY;
        var usualCameraPlace = boss.Owner.ToWorld(CameraPathOfEntrance(boss)[0].Position);

        var wall = new SceneObject("wall") { Position = Vector3.Lerp(middleOfBoss, usualCameraPlace, 0.7f) };
        wall.Forward = (usualCameraPlace - boss.Owner.Position) with { Y = 0 };
        wall.Add(new MeshRenderer { Mesh = new Mesh(new MeshChunk(0, TestModels.Square(2, Colour.White))) });

        // The wall is between the boss and the place from which the camera would usually look.
        Assert.False(Scenery.HasLineOfSight(usualCameraPlace, middleOfBoss));

        // So the camera must look from another place.
        Assert.All(CameraPathOfEntrance(boss), cameraPlace =>
            Assert.True(Scenery.HasLineOfSight(boss.Owner.ToWorld(cameraPlace.Position), middleOfBoss))
        );
    }

    [Fact]
    public void A_boss_entrance_hides_the_heroes_and_restores_them_afterwards()
    {
        var hero = AddHero();
        var boss = AddPassiveMonster(MonsterKind.Lich, gap: 3);

        // Parts that were hidden before must stay hidden.
        hero.Owner.FindDescendant("part_cape")!.Get<Renderer>()!.Enabled = false;

        // In each frame, this component shows or hides the helmet as the player's options say. That must not bring the
        // helmet back during the entrance.
        hero.Owner.FindDescendant("part_helmet")!.Add<HelmetOption>();
        int partsBefore = CountVisibleParts(hero);

        var entrance = StartEntrance(boss);
        game.Step();
        Assert.Equal(0, CountVisibleParts(hero));
        Assert.NotEqual(0, CountVisibleParts(boss));

        entrance.Destroy();
        game.Step();
        Assert.Equal(partsBefore, CountVisibleParts(hero));

        static int CountVisibleParts(KQ_UnitBase unit) =>
            unit.Owner.FindAll<Renderer>().Count(renderer => renderer.IsShown);
    }

    [Fact]
    public void Flame_effects_use_the_colours_of_their_element_and_dust_stays_unchanged()
    {
        var effect = game.Make(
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
        var colourOfFire = flame.Colour;
        var colourOfDust = dust.Colour;

        // Now the effect belongs to the element ice, so its orange flame becomes blue.
        Colour[] blueColoursOfIce = [Colour.Parse("#B0E4FF"), Colour.Parse("#1060E0")];
        effect.Get<ElementColours>()!.SetColours(blueColoursOfIce);
        Assert.True(flame.Colour.B > flame.Colour.R);
        Assert.True(flame.EndColour.B > flame.EndColour.R * 2);
        Assert.Equal(colourOfDust, dust.Colour);

        // Without colours of an element, the flame gets its own ones back.
        effect.Get<ElementColours>()!.SetColours([]);
        Assert.Equal(colourOfFire, flame.Colour);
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

    private static void AssertApart(Rect place, Rect other) =>
        Assert.True(place.Intersect(other).IsEmpty, $"{place} overlaps {other}");

    /// <summary>Adds a panel at the left edge of the screen, and returns its place.</summary>
    private Rect AddPanel()
    {
        var panel = game.Make("<ui><sprite sprite='solid' at='left' size='420 720' /></ui>");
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

    private SceneObject StartEntrance(KQ_MonsterCtrl boss) =>
        game.Make(
            $"""
            <object>
              <ActorTrack id="track" />
              <PortraitKeys m_vTrack="#track" m_iUnitID="{boss.a_iID}" m_vKeys="0 1.15; 3.9 0.9" />
            </object>
            """
        );
}
