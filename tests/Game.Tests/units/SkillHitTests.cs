using static Orvane.Game.Tests.Arena;

namespace Orvane.Game.Tests;

/// <summary>
/// Checks models, animation clips and effects against the tables: every skill that a unit can start must also hit.
/// </summary>
public sealed class SkillHitTests : IDisposable
{
    private readonly Arena game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(KQ_ClassType.burster, 20)]
    [InlineData(KQ_ClassType.saber, 20)]
    [InlineData(KQ_ClassType.saber, 144)]
    [InlineData(KQ_ClassType.blade, 30)]
    public void All_hits_of_a_class_skill_land_at_the_end_of_its_range(KQ_ClassType kind, int framesASecond)
    {
        var hero = Hero(kind);
        int[] own = [1, 11, 12, 13, 21, 22, 23, 31, 32, 33, 901];
        foreach (int id in own.Select(id => (int)kind * 100_000 + id).Append(210_010 + (int)kind * 1000))
        {
            game.Step();
            hero.ResetPOS(Vector3.Zero);
            var foe = Idle(Monster("trial_1010300", 13, Brawl.CreateSkill(id).GetRangeMAX() - 0.05f));
            var tally = new Tally(foe);
            game.WaitFor(foe.CanControl);

            Use(hero, id);
            game.Step(framesASecond * 3, 1f / framesASecond);

            int blows = id switch
            {
                100_022 => 2,
                200_022 or 200_901 => 3,
                _ when id % 100_000 == 1 => 3,
                _ => 1,
            };
            Assert.Equal((id, blows), (id, tally.Blows));
            foe.Remove();
        }
    }

    [Theory]
    [InlineData("stage_10100", 1, 0)]
    [InlineData("stage_10200", 2, 0)]
    [InlineData("stage_10500", 3, 0)]
    [InlineData("stage_10300", 4, 0)]
    [InlineData("stage_10900", 5, 0)]
    [InlineData("stage_10600", 6, 0)]
    [InlineData("stage_11000", 7, 0)]
    [InlineData("stage_10700", 8, 0)]
    [InlineData("stage_10800", 11, 1)]
    [InlineData("stage_11200", 12, 1)]
    [InlineData("trial_1010300", 13, 1)]
    [InlineData("stage_10400", 14, 1)]
    [InlineData("stage_1010100", 15, 1)]
    public void Every_monster_skill_hits_at_the_end_of_its_range(string level, int unit, int set)
    {
        var hero = Hero();
        var tally = new Tally(hero);
        var sample = Monster(level, unit, 1, set);
        var skills = sample.a_vUnitBaseDB!.GetActiveSKILLs()!.ToArray();
        sample.Remove();
        foreach (var skill in skills)
        {
            game.Step();
            hero.ResetPOS(Vector3.Zero);
            hero.SetHP(hero.a_iMaxHP);
            var foe = Idle(Monster(level, unit, skill!.GetRangeMAX() - 0.05f, set));
            var place = foe.Owner.Position;
            game.WaitFor(foe.CanControl);
            int before = tally.Blows;

            foe.InvokeSkill(skill.a_iID);
            game.WaitFor(() => foe.a_vActiveSkill != null, what: $"the start of skill {skill.a_iID}");
            Assert.Equal(place.Z, foe.Owner.Position.Z, 0.1f);
            game.Picture($"{unit}_{skill.a_iID}_a", 0.6f);
            game.WaitFor(() => tally.Blows > before, frames: 100, what: $"a blow of skill {skill.a_iID}");
            game.Picture($"{unit}_{skill.a_iID}_b", 0.08f);

            game.Wait(4);
            foe.Remove();
        }
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void A_skill_hit_is_seen_and_heard_in_the_frame_in_which_it_does_damage(KQ_ClassType kind)
    {
        var hero = Hero(kind);
        var ears = new Ears();
        Sounds.Output = ears;
        int[] own = [1, 11, 12, 13, 21, 22, 23, 31, 32, 33, 901];
        foreach (int id in own.Select(id => (int)kind * 100_000 + id).Append(210_010 + (int)kind * 1010))
        {
            game.Step();
            hero.ResetPOS(Vector3.Zero);
            var foes = Array.ConvertAll([new Vector3(0, 0, 2.4f), new(-1, 0, 2.8f), new(1, 0, 2.7f)], place =>
                Idle(Field.AddMonster(new Pack { Level = "stage_11200", Unit = 5 }, place))
            );
            game.Wait(1.5f);
            ears.Heard.Clear();

            Use(hero, id);
            var tallies = Array.ConvertAll(foes, foe => new Tally(foe));
            game.WaitFor(() => tallies.Any(tally => tally.Blows > 0));

            Assert.Contains(Ui.Current.Canvas.Widgets.ToArray(), placed =>
                placed.Widget.Owner.FindAbove<KQ_DamageCtrl>().Exists()
            );
            if (Array.Find(foes, foe => foe.a_iHP < foe.a_iMaxHP) is { } hurt)
            {
                Assert.True(hurt.Owner.Find<SkinnedMeshRenderer>()!.Materials[0]!.Flash > 0.1f);
                Assert.Contains(ears.Heard, clip => clip.Name.Contains("hit_"));
            }

            game.Picture($"{kind}_{id}", 0.14f);
            game.Wait(3);
            Array.ForEach(foes, foe => foe.OrNull()?.Remove());
        }
    }

    [Fact]
    public void Hits_allocate_nothing_once_their_effects_and_numbers_have_been_used()
    {
        var hero = Hero();
        Array.ForEach([1, 2, 7], unit => Monster(unit == 7 ? "stage_11000" : "stage_10200", unit, unit));
        var tally = new Tally(hero);
        game.Wait(40);

        var made = new List<long>(2400);
        for (int frame = 0; frame < 2400; frame++)
        {
            hero.SetHP(hero.a_iMaxHP);
            var (blows, before) = (tally.Blows, GC.GetAllocatedBytesForCurrentThread());
            game.Client.Frame(TestClient.FrameSeconds);
            if (tally.Blows > blows)
                made.Add(GC.GetAllocatedBytesForCurrentThread() - before);
        }

        // A rare combination of effects may still need one more pooled object.
        Assert.True(made.Count > 20, $"{made.Count} blows");
        Assert.True(made.Count(bytes => bytes > 0) <= 3, string.Join(' ', made));
    }

    [Fact]
    public void Effects_and_numbers_for_the_first_monster_hit_are_created_in_advance()
    {
        var tally = new Arena.Tally(Arena.Hero());
        Assert.Empty(Scenes.FindAll<KQ_DamageCtrl>());
        Arena.Monster("stage_10100", 1, 0.5f);
        int newest = new SceneObject("mark").InstanceId;

        game.WaitFor(() => tally.Blows > 0);

        var shown = KQ_UIBaseEx.a_vCurrent3D!.m_vFXs!.FindAll<Sprite>();
        Assert.NotEmpty(Scenes.FindAll<KQ_DamageCtrl>());
        Assert.All(shown.Concat<Component>(Scenes.FindAll<ParticleEmitter>()), part =>
            Assert.True(part.InstanceId < newest, $"{part}")
        );
    }

    [Fact]
    public void A_boss_grabs_and_throws_the_hero_who_then_recovers()
    {
        const int grab = 1115;
        var hero = Hero();
        var ogre = Idle(Monster("stage_10800", 11, 1, set: 1));
        game.WaitFor(ogre.CanControl);

        ogre.InvokeSkill(grab);

        game.WaitFor(() => hero.Owner.Position.Y > 0.8f, frames: 70);
        Assert.Equal("grabbed", StateOf(hero));
        game.WaitFor(hero.CanControl);
        Assert.Equal(0, hero.Owner.Position.Y, 0.05f);
        Assert.True(Vector3.Distance(hero.Owner.Position, ogre.Owner.Position) > 3);
    }

    [Fact]
    public void A_hero_killed_by_a_throw_dies_where_they_land()
    {
        var hero = Hero();
        var ogre = Idle(Monster("stage_10800", 11, 1, set: 1));
        game.WaitFor(ogre.CanControl);
        hero.SetHP(1);
        ogre.InvokeSkill(1115);
        game.WaitFor(() => hero.IsDie() && ogre.CanControl());
        var landed = hero.Owner.Position;

        game.WaitFor(() => hero.a_iActiveAnimState == KQ_AnimatableUnit.m_iAnimDead);

        Assert.Equal(0, Vector3.Distance(landed, hero.Owner.Position), 0.1f);
    }

    [Fact]
    public void A_hero_who_escapes_a_grab_stays_on_the_ground()
    {
        var hero = Hero();
        var ogre = Idle(Monster("stage_10800", 11, 1, set: 1));
        game.WaitFor(ogre.CanControl);
        ogre.InvokeSkill(1115);
        game.WaitFor(() =>
        {
            hero.ResetAnimation(KQ_AnimatableUnit.m_iAnimCancel, KQ_AnimatableUnit.m_iBlendNone);
            return ogre.a_iActiveAnimState == KQ_AnimatableUnit.m_iAnimGrab;
        });

        float highest = 0;
        for (int frame = 0; frame < 120; frame++, game.Step())
            highest = MathF.Max(highest, hero.Owner.Position.Y);

        Assert.Equal((0, true), (highest, hero.CanControl()));
    }

    [Fact]
    public void A_damage_display_shows_each_number_once_and_is_reused_without_old_ones()
    {
        var hero = Hero();
        var first = hero.CreateDamageCtrl()!;
        first.ResetDamage(KQ_DamageType.pierce, 345);
        first.ResetElementDamage(KQ_ElementType.Ice, 7);
        first.Exec();
        Assert.Equal("543", Digits());
        game.Wait(0.2f);
        Assert.Equal("5437", Digits());
        game.Wait(1);

        var second = hero.CreateDamageCtrl()!;
        second.ResetDamage(KQ_DamageType.pierce, 9);
        second.Exec();
        game.Wait(0.3f);
        Assert.Same(first, second);
        Assert.Equal("9", Digits());

        var empty = hero.CreateDamageCtrl()!;
        empty.Exec();
        game.Wait(1);
        Assert.False(empty.IsShown);

        string Digits() =>
            string.Concat(
                first
                    .Owner.FindAll<Sprite>()
                    .Where(sprite => sprite.Owner.Name == "digit")
                    .Select(sprite => sprite.SpriteName![^1])
            );
    }

    [Fact]
    public void The_name_plate_and_speech_bubble_are_above_the_head_and_disappear_with_the_unit()
    {
        const string Speech = "Anybody for the ogre? I need two more.";
        var hero = Hero();
        hero.a_strNickName = "Aldric";
        var plate = hero.CreateDynamicGaugeCtrl(KQ_RelationType.alliance, KQ_UnitType.Char)!;
        plate.ResetGuildInfo("Dawn", 0, KQ_GuildLeague.Master, true);
        hero.CreateSpeechBubbleCtrl()!.SetSpeeshBubble(Speech, GROUP_TYPE.GAME_ROOM, default);
        game.Picture("plate");

        var head = Camera.Main!.WorldToViewport(hero.Owner.Position + Vector3.UnitY * hero.a_fHeight);
        var overHead = plate.m_vNameLabel!.ScreenBounds.Centre - Screen.FromViewport(new Vector2(head.X, head.Y));
        Assert.InRange(overHead.X, -1, 1);
        Assert.InRange(overHead.Y, 10, 70);
        Assert.True(game.Shows("<Dawn>") && game.Shows(Speech));
        game.Wait(5);
        Assert.False(game.Shows(Speech));

        hero.Remove();
        game.Step(2);
        Assert.Empty(Scenes.FindAll<KQ_BillboardCtrl>());
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, KQ_ElementType.Fire, KQ_ItemGradeType.imperishability)]
    [InlineData(KQ_ClassType.saber, KQ_ElementType.Ice, KQ_ItemGradeType.legend)]
    public void High_grade_gear_keeps_its_glow_after_a_hit_flash_and_common_gear_has_none(
        KQ_ClassType kind,
        KQ_ElementType element,
        KQ_ItemGradeType grade
    )
    {
        var hero = Hero(kind);
        var record = hero.a_vCharacterDB!;
        var armour = hero.m_vMeshParts[(int)KQ_MeshPart.armor]!;
        int set = 21001 + (int)kind * 100 + (int)element;
        foreach (var row in KQ_ItemData.a_vBookItemData.Where(row => row.a_iSetGroup == set && row.a_btSetID == 0))
            record.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(row));

        Wear(grade);
        hero.Owner.Get<KQ_GameObjCtrl>()!.ChangeMaterials(0);
        hero.Owner.Get<KQ_GameObjCtrl>()!.RestoreMaterials();
        game.Picture($"gear_{grade}", 2);
        Assert.Equal(Shading.Additive, armour.Get<Renderer>()!.Materials[^1]!.Shading);
        Assert.Same(armour.Get<Renderer>(), armour.Find<ParticleEmitter>()!.Surface);
        Assert.Single(hero.m_vCompleteChemiFXs!, effect => effect!.Active);

        Wear(KQ_ItemGradeType.normal);
        Assert.Equal(Shading.Lit, Assert.Single(armour.Get<Renderer>()!.Materials)!.Shading);
        Assert.Null(armour.Find<ParticleEmitter>());

        void Wear(KQ_ItemGradeType worn)
        {
            Array.ForEach(record.a_vGEARs, gear => gear?.a_eGrade = worn);
            hero.ResetGEARs();
            game.Step();
        }
    }

    [Fact]
    public void A_level_up_shows_a_notice_that_closes_by_itself()
    {
        Hero().OnUnitLevelUP(true);
        game.Picture("level_up");
        Assert.True(game.Shows("Level up!"));

        game.Wait(2.5f);
        Assert.Null(game.Find("ui_warning_levelup_popup"));
    }
}
