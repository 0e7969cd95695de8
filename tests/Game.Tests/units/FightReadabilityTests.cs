using static Orvane.Game.Tests.Arena;

namespace Orvane.Game.Tests;

/// <summary>Tests that players can recognize the numbers, effects and bosses in a fight.</summary>
public sealed class FightReadabilityTests : IDisposable
{
    private readonly Arena game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_skill_that_hits_twenty_enemies_shows_their_damage_numbers_without_overlaps()
    {
        var hero = Hero(KQ_ClassType.blade);
        for (int i = 0; i < 20; i++)
        {
            var place = Vector3.Transform(
                Vector3.UnitZ * (1.2f + i * 0.14f),
                Rotations.FromEuler(Vector3.UnitY * i * 137.5f)
            );
            Idle(Field.AddMonster(new Pack { Level = "stage_11000", Unit = 5 }, place));
        }

        game.Wait(2);
        Use(hero, 300_013);
        game.WaitFor(() => Numbers().Count > 15);
        AssertApart();
        game.Wait(0.25f);
        AssertApart();

        static void AssertApart()
        {
            var numbers = Numbers();
            Assert.InRange(numbers.Count, 16, 20);
            Assert.All(numbers.Index(), one =>
                Assert.All(numbers.Skip(one.Index + 1), other =>
                    Assert.True(one.Item.Intersect(other).IsEmpty, $"{one.Item} lies on {other}")
                )
            );
        }

        // The sprites of digits have a small empty border.
        static List<Rect> Numbers() =>
            [
                .. Scenes
                    .FindAll<KQ_DamageCtrl>()
                    .SelectMany(blow => blow.m_vDAMAGEs!.OfType<KQ_NumberCtrl>())
                    .Where(number => number.a_bEnabled && number.Owner.ActiveInTree)
                    .Select(number =>
                        number.Owner.FindAll<Sprite>().Where(digit => digit.IsShown).Select(digit => digit.ScreenBounds)
                    )
                    .Where(digits => digits.Any())
                    .Select(digits => digits.Aggregate((a, b) => a.Union(b)).Grown(-4)),
            ];
    }

    [Fact]
    public void Every_second_golem_in_a_group_is_paler_but_a_single_one_is_not()
    {
        Hero();
        Assert.Equal(
            [0, 0, 1, 1, 2],
            Enumerable
                .Range(0, 5)
                .Select(number =>
                {
                    var golem = Idle(Monster("stage_50100", 1108, 2 + number * 2));
                    game.Step(3);
                    if (number == 0)
                        golem.Owner.Destroy();
                    game.Step();
                    return Scenes.FindAll<PaleTwin>().Count(twin => twin.Owner.Get<Renderer>()!.Dye != null);
                })
        );
    }

    [Fact]
    public void Names_in_a_crowd_do_not_overlap_and_floating_text_is_never_under_the_panel()
    {
        var panel = game.Make("<ui><sprite sprite='solid' at='left' size='420 720' /></ui>");
        KQ_UIBaseEx.a_vCurrent3D!.m_vGameUIs = panel;
        for (int i = 0; i < 8; i++)
        {
            var hero = Field.AddHero(
                Brawl.CreateHeroRecord(KQ_ClassType.saber),
                new Vector3(i * -0.8f, 0, i % 3 * 0.3f)
            );
            Array.Clear(hero.a_vCharacterDB!.a_vSkillSLOTs);
            hero.m_strNickName = $"Shadow of {i}";
            hero.CreateDynamicGaugeCtrl(KQ_RelationType.enemy, KQ_UnitType.Char)!.a_strNickname = hero.m_strNickName;
        }

        game.Wait(1);
        foreach (var hero in Scenes.FindAll<KQ_CharacterCtrl>())
        {
            var blow = hero.CreateDamageCtrl()!;
            blow.ResetDamage(KQ_DamageType.normal, 12345);
            blow.Exec();
        }

        game.Wait(0.2f);
        var covered = panel.Find<Sprite>()!.ScreenBounds;
        var names = Scenes
            .FindAll<KQ_DynamicGaugeCtrl>()
            .Where(plate => plate.m_vDisplay!.Get<Widget>()!.Alpha > 0)
            .Select(plate => plate.m_vNameLabel!.ScreenBounds)
            .ToList();

        // The sprites of digits have a small empty border.
        var digits = Scenes
            .FindAll<KQ_DamageCtrl>()
            .SelectMany(blow => blow.Owner.FindAll<Sprite>())
            .Where(digit => digit.IsShown)
            .Select(digit => digit.ScreenBounds.Grown(-4))
            .ToList();
        Assert.InRange(names.Count, 3, 7);
        Assert.True(digits.Count >= 40);
        Assert.All(names.Concat(digits), place =>
            Assert.True(place.Intersect(covered).IsEmpty, $"{place} is under the panel")
        );
        Assert.All(names.Index(), one =>
            Assert.All(names.Skip(one.Index + 1).Concat(digits), other =>
                Assert.True(one.Item.Grown(-2).Intersect(other).IsEmpty, $"{one.Item} lies on {other}")
            )
        );

        game.Wait(2);
        Assert.Equal(0, game.BytesOfFrames(60));
    }

    [Fact]
    public void The_name_of_a_running_hero_never_moves_under_the_panel()
    {
        var panel = game.Make("<ui><sprite sprite='solid' at='left' size='420 720' /></ui>");
        KQ_UIBaseEx.a_vCurrent3D!.m_vGameUIs = panel;
        Hero();
        var runner = Field.AddHero(Brawl.CreateHeroRecord(KQ_ClassType.saber), Vector3.UnitX * -1);
        Array.Clear(runner.a_vCharacterDB!.a_vSkillSLOTs);
        var plate = runner.CreateDynamicGaugeCtrl(KQ_RelationType.enemy, KQ_UnitType.Char)!;
        plate.a_strNickname = "Silverquill";
        game.Wait(2);
        var covered = panel.Find<Sprite>()!.ScreenBounds;
        bool gaveWay = false;
        while (plate.m_vDisplay!.Get<Widget>()!.Alpha > 0)
        {
            var name = plate.m_vNameLabel!.ScreenBounds;
            Assert.True(name.Intersect(covered).IsEmpty, $"{name} is under the panel");
            gaveWay |= name.Min.X < covered.Max.X + 2;
            runner.ResetPOS(runner.Owner.Position - Vector3.UnitX * 0.1f);
            game.Step();
        }

        Assert.True(gaveWay);
    }

    [Theory]
    [InlineData("stage_10300", 4)]
    [InlineData("stage_11000", 7)]
    [InlineData("stage_10700", 8)]
    [InlineData("stage_10800", 11)]
    [InlineData("stage_11200", 12)]
    [InlineData("trial_1010300", 13)]
    public void The_camera_shows_a_whole_boss_from_head_to_foot_while_it_roars(string level, int unit)
    {
        Hero();
        var chief = Idle(Monster(level, unit, 3));
        game.WaitFor(chief.CanControl);
        chief.Start(chief.Gesture(1));
        game.Wait(1.8f);

        var camera = Camera.Main!;
        foreach (var key in ViewOf(chief))
        {
            camera.Owner.Position = chief.Owner.ToWorld(key.Position);
            camera.Owner.Rotation = chief.Owner.Rotation * Rotations.FromEuler(key.Euler);
            var places = chief
                .Owner.Find<SkinnedMeshRenderer>()!
                .Bones.Select(bone => camera.WorldToViewport(bone!.Position))
                .ToList();
            Assert.All(places, place =>
                Assert.True(place is { X: > 0.05f and < 0.95f, Y: > 0.1f and < 0.9f, Z: > 1 }, $"{place}")
            );
            var size = places.Aggregate(Vector3.Max) - places.Aggregate(Vector3.Min);
            Assert.True(MathF.Max(size.X, size.Y) > 0.25f, $"{size}");
        }
    }

    [Fact]
    public void The_boss_camera_avoids_objects_that_block_the_view()
    {
        var chief = Idle(Monster("stage_11200", 12, 3));
        var middle = chief.Owner.Position + Vector3.UnitY;
        var direct = ViewOf(chief)[0].Position;
        var wall = new SceneObject("wall") { Position = Vector3.Lerp(middle, chief.Owner.ToWorld(direct), 0.7f) };
        wall.Forward = direct with { Y = 0 };
        wall.Add(new MeshRenderer { Mesh = new Mesh(new MeshChunk(0, TestModels.Square(2, Colour.White))) });

        Assert.False(Scenery.HasLineOfSight(chief.Owner.ToWorld(direct), middle));
        Assert.All(ViewOf(chief), key =>
            Assert.True(Scenery.HasLineOfSight(chief.Owner.ToWorld(key.Position), middle))
        );
    }

    [Fact]
    public void A_boss_entrance_hides_the_heroes_and_restores_them_afterwards()
    {
        var (hero, chief) = (Hero(), Idle(Monster("stage_11200", 12, 3)));
        hero.Owner.FindDescendant("part_cape")!.Get<Renderer>()!.Enabled = false;
        hero.Owner.FindDescendant("part_helmet")!.Add<HelmetOption>();
        int before = Seen(hero);

        var entrance = EntranceOf(chief);
        game.Step();
        Assert.Equal((0, true), (Seen(hero), Seen(chief) > 0));

        entrance.Destroy();
        game.Step();
        Assert.Equal(before, Seen(hero));

        static int Seen(KQ_UnitBase unit) => unit.Owner.FindAll<Renderer>().Count(renderer => renderer.IsShown);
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
        var (flame, dust) = (effect.FindAll<ParticleEmitter>()[0], effect.FindAll<ParticleEmitter>()[1]);
        var (fire, grey) = (flame.Colour, dust.Colour);

        effect.Get<ElementColours>()!.SetColours([Colour.Parse("#B0E4FF"), Colour.Parse("#1060E0")]);
        Assert.True(flame.Colour.B > flame.Colour.R && flame.EndColour.B > flame.EndColour.R * 2);
        Assert.Equal(grey, dust.Colour);

        effect.Get<ElementColours>()!.SetColours([]);
        Assert.Equal(fire, flame.Colour);
    }

    private TrackKey[] ViewOf(KQ_MonsterCtrl chief) => EntranceOf(chief).Get<ActorTrack>()!.Keys;

    private SceneObject EntranceOf(KQ_MonsterCtrl chief) =>
        game.Make(
            $"""
            <object>
              <ActorTrack id="track" />
              <PortraitKeys m_vTrack="#track" m_iUnitID="{chief.a_iID}" m_vKeys="0 1.15; 3.9 0.9" />
            </object>
            """
        );
}
