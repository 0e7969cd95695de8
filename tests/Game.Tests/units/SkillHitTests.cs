using static Orvane.Game.KQ_AnimatableUnit;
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
    public void All_hits_of_a_class_skill_land_at_the_end_of_its_range(KQ_ClassType heroClass, int framesPerSecond)
    {
        const int whirlwind = 100_022;
        const int bladeStorm = 200_022;
        const int ancientFlurry = 200_901;

        // The ID of a skill begins with its class.
        int basicAttack = (int)heroClass * 100_000 + 1;
        var hero = AddHero(heroClass);
        foreach (int skill in SkillsOf(heroClass, KQ_ElementType.Fire))
        {
            game.Step();
            hero.ResetPOS(Vector3.Zero);

            // A few centimetres less make sure that the target is still in range.
            float endOfRange = Brawl.CreateSkill(skill).GetRangeMAX() - 0.05f;
            var target = AddPassiveMonster(MonsterKind.Drake, endOfRange);
            var hits = new AttackCounter(target);
            game.WaitFor(target.CanControl);

            UseSkill(hero, skill);

            // All hits come within three seconds.
            game.Step(framesPerSecond * 3, 1f / framesPerSecond);

            // Most skills hit once. The basic attack is a chain of three.
            int expectedHits = skill switch
            {
                whirlwind => 2,
                bladeStorm or ancientFlurry => 3,
                _ when skill == basicAttack => 3,
                _ => 1,
            };
            Assert.True(expectedHits == hits.Count, $"Skill {skill} has hit {hits.Count} times.");
            target.Remove();
        }
    }

    [Theory]
    [InlineData(MonsterKind.Goblin)]
    [InlineData(MonsterKind.Archer)]
    [InlineData(MonsterKind.Imp)]
    [InlineData(MonsterKind.Wolf)]
    [InlineData(MonsterKind.Skeleton)]
    [InlineData(MonsterKind.Spider)]
    [InlineData(MonsterKind.Wisp)]
    [InlineData(MonsterKind.Golem)]
    [InlineData(MonsterKind.Ogre)]
    [InlineData(MonsterKind.Lich)]
    [InlineData(MonsterKind.Drake)]
    [InlineData(MonsterKind.Chief)]
    [InlineData(MonsterKind.Colossus)]
    public void Every_monster_skill_hits_at_the_end_of_its_range(MonsterKind kind)
    {
        var hero = AddHero();
        var hits = new AttackCounter(hero);

        // This monster only tells which skills it has. Each skill is then used by a new one.
        var sample = AddMonster(kind, gap: 1);
        var skills = sample.a_vUnitBaseDB!.GetActiveSKILLs()!.ToArray();
        sample.Remove();
        foreach (var skill in skills)
        {
            game.Step();
            hero.ResetPOS(Vector3.Zero);
            hero.SetHP(hero.a_iMaxHP);

            // A few centimetres less make sure that the hero is still in range.
            float endOfRange = skill!.GetRangeMAX() - 0.05f;
            var monster = AddPassiveMonster(kind, endOfRange);
            float start = monster.Owner.Position.Z;
            game.WaitFor(monster.CanControl);
            int hitsBefore = hits.Count;

            // The monster starts the skill from where it is.
            monster.InvokeSkill(skill.a_iID);
            game.WaitFor(() => monster.a_vActiveSkill != null, what: $"the start of skill {skill.a_iID}");
            Assert.Equal(start, monster.Owner.Position.Z, 0.1f);

            game.Picture($"{kind}_{skill.a_iID}_start", afterSeconds: 0.6f);
            game.WaitFor(() => hits.Count > hitsBefore, frames: 100, what: $"a hit of skill {skill.a_iID}");
            game.Picture($"{kind}_{skill.a_iID}_hit", afterSeconds: 0.08f);

            game.Wait(4);
            monster.Remove();
        }
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, KQ_ElementType.Ice)]
    [InlineData(KQ_ClassType.saber, KQ_ElementType.Thunder)]
    [InlineData(KQ_ClassType.blade, KQ_ElementType.Poison)]
    public void A_skill_hit_is_seen_and_heard_in_the_frame_in_which_it_does_damage(
        KQ_ClassType heroClass,
        KQ_ElementType element
    )
    {
        var hero = AddHero(heroClass);
        var speaker = new Ears();
        Sounds.Output = speaker;
        Vector3[] places = [new(0, 0, 2.4f), new(-1, 0, 2.8f), new(1, 0, 2.7f)];
        foreach (int skill in SkillsOf(heroClass, element))
        {
            game.Step();
            hero.ResetPOS(Vector3.Zero);
            var targets = Array.ConvertAll(places, place => AddPassiveMonster(MonsterKind.Skeleton, place));
            game.Wait(1.5f);
            speaker.Heard.Clear();

            UseSkill(hero, skill);
            var hits = Array.ConvertAll(targets, target => new AttackCounter(target));
            game.WaitFor(() => hits.Any(counter => counter.Count > 0));

            // This is the frame in which the first attack arrives. It shows a number even if it misses.
            Assert.True(IsDamageNumberVisible());

            // A miss has no flash and no sound, so check these only if a target was damaged.
            var damagedTarget = Array.Find(targets, target => target.a_iHP < target.a_iMaxHP);
            if (damagedTarget != null)
            {
                Assert.True(damagedTarget.Owner.Find<SkinnedMeshRenderer>()!.Materials[0]!.Flash > 0.1f);
                Assert.Contains(speaker.Heard, sound => sound.Name.Contains("hit_"));
            }

            game.Picture($"{heroClass}_{skill}", afterSeconds: 0.14f);
            game.Wait(3);
            Array.ForEach(targets, target => target.OrNull()?.Remove());
        }

        static bool IsDamageNumberVisible() =>
            Ui.Current.Canvas.Widgets.ToArray().Any(placed => placed.Widget.Owner.FindAbove<KQ_DamageCtrl>().Exists());
    }

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void Hits_allocate_nothing_once_their_effects_and_numbers_have_been_used()
    {
        var hero = AddHero();
        AddMonster(MonsterKind.Goblin, gap: 1);
        AddMonster(MonsterKind.Archer, gap: 2);
        AddMonster(MonsterKind.Wisp, gap: 7);
        var hits = new AttackCounter(hero);

        // In the meantime, the game creates effects and numbers that it will use again.
        game.Wait(40);

        // In the next 40 seconds, measure each frame in which a monster hits the hero, who never dies.
        var bytesOfHits = new List<long>(2400);
        for (int frame = 0; frame < 2400; frame++)
        {
            hero.SetHP(hero.a_iMaxHP);
            int hitsBefore = hits.Count;
            long bytesBefore = GC.GetAllocatedBytesForCurrentThread();
            game.Client.Frame(TestClient.FrameSeconds);
            if (hits.Count > hitsBefore)
                bytesOfHits.Add(GC.GetAllocatedBytesForCurrentThread() - bytesBefore);
        }

        // A rare combination of effects may still need one more pooled object.
        Assert.True(bytesOfHits.Count > 20, $"Only {bytesOfHits.Count} hits");
        Assert.True(bytesOfHits.Count(bytes => bytes > 0) <= 3, string.Join(' ', bytesOfHits));
    }

    [Fact]
    public void Effects_and_numbers_for_the_first_monster_hit_are_created_in_advance()
    {
        var hits = new AttackCounter(AddHero());
        Assert.Empty(Scenes.FindAll<KQ_DamageCtrl>());

        // Everything that is created after the monster has a higher ID than this object.
        AddMonster(MonsterKind.Goblin, gap: 0.5f);
        int newestId = new SceneObject("mark").InstanceId;

        // The first hit must not create anything, because the game would stutter.
        game.WaitFor(() => hits.Count > 0);

        Assert.NotEmpty(Scenes.FindAll<KQ_DamageCtrl>());
        var sprites = KQ_UIBaseEx.a_vCurrent3D!.m_vFXs!.FindAll<Sprite>();
        var emitters = Scenes.FindAll<ParticleEmitter>();
        Assert.All(sprites, sprite => Assert.True(sprite.InstanceId < newestId, $"{sprite} is new."));
        Assert.All(emitters, emitter => Assert.True(emitter.InstanceId < newestId, $"{emitter} is new."));
    }

    [Fact]
    public void An_ogre_grabs_and_throws_the_hero_who_then_recovers()
    {
        var hero = AddHero();
        var ogre = StartGrabOfOgre();

        // The ogre lifts the hero up.
        game.WaitFor(() => hero.Owner.Position.Y > 0.8f, frames: 70);
        Assert.Equal("grabbed", hero.Owner.Get<Animator>()!.StateName);

        // Then it throws the hero, who lands a few metres away and gets up.
        game.WaitFor(hero.CanControl);
        Assert.Equal(0, hero.Owner.Position.Y, 0.05f);
        Assert.True(Vector3.Distance(hero.Owner.Position, ogre.Owner.Position) > 3);
    }

    [Fact]
    public void A_hero_killed_by_a_throw_dies_where_they_land()
    {
        var hero = AddHero();
        var ogre = StartGrabOfOgre();

        // With so little health, the hero does not survive the throw.
        hero.SetHP(1);
        game.WaitFor(() => hero.IsDie() && ogre.CanControl());
        var placeOfLanding = hero.Owner.Position;

        // Until the hero lies there dead, they must not move any more.
        game.WaitFor(() => hero.a_iActiveAnimState == m_iAnimDead);

        Assert.InRange(Vector3.Distance(placeOfLanding, hero.Owner.Position), 0, 0.1f);
    }

    [Fact]
    public void A_hero_who_escapes_a_grab_stays_on_the_ground()
    {
        var hero = AddHero();
        var ogre = StartGrabOfOgre();

        // The hero breaks free in each frame until the ogre begins to lift.
        game.WaitFor(() =>
        {
            hero.ResetAnimation(m_iAnimCancel, m_iBlendNone);
            return ogre.a_iActiveAnimState == m_iAnimGrab;
        });

        // The ogre lifts nobody now.
        for (int frame = 0; frame < 120; frame++)
        {
            Assert.Equal(0, hero.Owner.Position.Y);
            game.Step();
        }

        Assert.True(hero.CanControl());
    }

    [Fact]
    public void A_damage_display_shows_each_number_once_and_is_reused_without_old_ones()
    {
        var hero = AddHero();
        var display = hero.CreateDamageCtrl()!;
        display.ResetDamage(KQ_DamageType.pierce, 345);
        display.ResetElementDamage(KQ_ElementType.Ice, 7);

        // The elemental damage follows a moment later. Digits are listed from the last one.
        display.Exec();
        Assert.Equal("543", ShownDigits());
        game.Wait(0.2f);
        Assert.Equal("543" + "7", ShownDigits());

        // Once the numbers have disappeared, the next damage uses the same display.
        game.Wait(1);
        var reusedDisplay = hero.CreateDamageCtrl()!;
        Assert.Same(display, reusedDisplay);
        reusedDisplay.ResetDamage(KQ_DamageType.pierce, 9);
        reusedDisplay.Exec();
        game.Wait(0.3f);
        Assert.Equal("9", ShownDigits());

        string ShownDigits()
        {
            var digits = display.Owner.FindAll<Sprite>().Where(sprite => sprite.Owner.Name == "digit");
            return string.Concat(digits.Select(digit => digit.SpriteName![^1]));
        }
    }

    [Fact]
    public void A_damage_display_without_numbers_disappears()
    {
        var display = AddHero().CreateDamageCtrl()!;

        // Start the display, although it has got no numbers.
        display.Exec();
        game.Wait(1);

        Assert.False(display.IsShown);
    }

    [Fact]
    public void The_name_plate_and_speech_bubble_are_above_the_head_and_disappear_with_the_unit()
    {
        const string guild = "Dawn";
        const string speech = "Anybody for the ogre? I need two more.";
        var hero = AddHero();
        hero.a_strNickName = "Aldric";
        var namePlate = hero.CreateDynamicGaugeCtrl(KQ_RelationType.alliance, KQ_UnitType.Char)!;
        namePlate.ResetGuildInfo(guild, iGuildSymbolID: 0, KQ_GuildLeague.Master, bUse: true);
        hero.CreateSpeechBubbleCtrl()!.SetSpeeshBubble(speech, GROUP_TYPE.GAME_ROOM, default);
        game.Picture("plate");
        Assert.True(game.Shows($"<{guild}>"));
        Assert.True(game.Shows(speech));

        var topOfHero = hero.Owner.Position + Vector3.UnitY * hero.a_fHeight;
        var topOnScreen = Screen.FromViewport(Camera.Main!.WorldToViewport(topOfHero).AsVector2());
        var nameOnScreen = namePlate.m_vNameLabel!.ScreenBounds.Centre;

        // The name is in the middle, and a little above the head.
        Assert.InRange(nameOnScreen.X - topOnScreen.X, -1, 1);
        Assert.InRange(nameOnScreen.Y - topOnScreen.Y, 10, 70);

        // Others have had enough time to read the speech.
        game.Wait(5);
        Assert.False(game.Shows(speech));

        // With the hero, everything above their head disappears.
        hero.Remove();
        game.Step(2);
        Assert.Empty(Scenes.FindAll<KQ_BillboardCtrl>());
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, KQ_ElementType.Fire, KQ_ItemGradeType.imperishability)]
    [InlineData(KQ_ClassType.saber, KQ_ElementType.Ice, KQ_ItemGradeType.legend)]
    public void High_grade_gear_keeps_its_glow_after_a_hit_flash_and_common_gear_has_none(
        KQ_ClassType heroClass,
        KQ_ElementType element,
        KQ_ItemGradeType highGrade
    )
    {
        var hero = AddHero(heroClass);
        var record = hero.a_vCharacterDB!;
        var armour = hero.m_vMeshParts[(int)KQ_MeshPart.armor]!;

        // The ID of a gear set contains its class and its element.
        int set = 21001 + (int)heroClass * 100 + (int)element;
        foreach (var row in KQ_ItemData.a_vBookItemData.Where(row => row.a_iSetGroup == set && row.a_btSetID == 0))
            record.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(row));

        ChangeGradeOfAllGear(highGrade);

        // A hit replaces the materials for a moment.
        hero.Owner.Get<KQ_GameObjCtrl>()!.ChangeMaterials(iSetID: 0);
        hero.Owner.Get<KQ_GameObjCtrl>()!.RestoreMaterials();
        game.Picture($"gear_{highGrade}", afterSeconds: 2);

        // The glow is an additional material, with particles around the armour. A complete set also has an effect of
        // its own.
        Assert.Equal(Shading.Additive, armour.Get<Renderer>()!.Materials[^1]!.Shading);
        Assert.Same(armour.Get<Renderer>(), armour.Find<ParticleEmitter>()!.Surface);
        Assert.Single(hero.m_vCompleteChemiFXs!, effect => effect!.Active);

        // Common armour has only its ordinary material, and no particles.
        ChangeGradeOfAllGear(KQ_ItemGradeType.normal);
        var onlyMaterial = Assert.Single(armour.Get<Renderer>()!.Materials)!;
        Assert.Equal(Shading.Lit, onlyMaterial.Shading);
        Assert.Null(armour.Find<ParticleEmitter>());

        void ChangeGradeOfAllGear(KQ_ItemGradeType grade)
        {
            Array.ForEach(record.a_vGEARs, gear => gear?.a_eGrade = grade);
            hero.ResetGEARs();
            game.Step();
        }
    }

    [Fact]
    public void A_level_up_shows_a_notice_that_closes_by_itself()
    {
        AddHero().OnUnitLevelUP(bExecFX: true);
        game.Picture("level_up");
        Assert.True(game.Shows("Level up!"));

        // The player does nothing, and the notice disappears.
        game.Wait(2.5f);
        Assert.Null(game.Find("ui_warning_levelup_popup"));
    }

    /// <summary>Adds an ogre in front of the hero, which begins to grab the hero.</summary>
    private KQ_MonsterCtrl StartGrabOfOgre()
    {
        const int grab = 1115;
        var ogre = AddPassiveMonster(MonsterKind.Ogre, gap: 1);
        game.WaitFor(ogre.CanControl);
        ogre.InvokeSkill(grab);
        return ogre;
    }
}
