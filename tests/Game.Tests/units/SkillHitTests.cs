using static Orvane.Game.KQ_AnimatableUnit;
using static Orvane.Game.Tests.Arena;

namespace Orvane.Game.Tests;

/// <summary>
/// Checks models, animation clips and effects against the tables: every skill that a unit can start must also hit.
/// </summary>
public sealed class SkillHitTests : IDisposable
{
    /// <summary>Metres that a target is nearer than the range of a skill, so that it is certainly in reach.</summary>
    private const float SafetyMargin = 0.05f;

    private readonly Arena game = new();

    public static TheoryData<MonsterKind> AllMonsters => [.. Enum.GetValues<MonsterKind>()];

    public void Dispose() => game.Dispose();

    /// <summary>
    /// The frame rate must make no difference. At a low one, a weapon moves further in each frame, and could miss.
    /// </summary>
    [Theory]
    [InlineData(KQ_ClassType.burster, 20)]
    [InlineData(KQ_ClassType.saber, 20)]
    [InlineData(KQ_ClassType.saber, 144)]
    [InlineData(KQ_ClassType.blade, 30)]
    public void Every_skill_of_a_class_hits_a_target_at_the_end_of_its_range(
        KQ_ClassType heroClass,
        int framesPerSecond
    )
    {
        var hero = AddHero(heroClass);
        foreach (int skill in SkillsOf(heroClass, KQ_ElementType.Fire))
        {
            hero.ResetPOS(Vector3.Zero);
            var target = AddPassiveMonster(MonsterKind.Drake, metresToHero: RangeOf(skill) - SafetyMargin);
            var hits = new AttackCounter(target);
            game.WaitFor(target.CanControl);

            // All hits of a skill come within three seconds.
            UseSkill(hero, skill);
            game.Step(framesPerSecond * 3, 1f / framesPerSecond);

            // Most skills hit once, but some of them several times.
            Assert.True(hits.Count == ExpectedHitsOf(skill), $"Skill {skill} has hit {hits.Count} times.");

            target.Remove();
            game.Step();
        }
    }

    [Theory]
    [MemberData(nameof(AllMonsters))]
    public void Every_skill_of_a_monster_hits_a_hero_at_the_end_of_its_range(MonsterKind kind)
    {
        var hero = AddHero();
        var hits = new AttackCounter(hero);
        foreach (var skill in ActiveSkillsOf(kind))
        {
            // Add a monster that is as far from the hero as the skill reaches.
            PutBackAndHeal(hero);
            var monster = AddPassiveMonster(kind, metresToHero: skill.GetRangeMAX() - SafetyMargin);
            var start = monster.Owner.Position;
            game.WaitFor(monster.CanControl);

            // The monster is near enough to start the skill without a step.
            monster.InvokeSkill(skill.a_iID);
            game.WaitFor(() => monster.a_vActiveSkill != null, what: $"the start of skill {skill.a_iID}");
            Near.Equal(start, monster.Owner.Position, within: 0.1f);

            // Then the skill hits the hero. The pictures show it before and after that.
            int hitsBefore = hits.Count;
            game.Picture($"{kind}_{skill.a_iID}_start", afterSeconds: 0.6f);
            game.WaitFor(() => hits.Count > hitsBefore, frames: 100, what: $"a hit of skill {skill.a_iID}");
            game.Picture($"{kind}_{skill.a_iID}_hit", afterSeconds: 0.08f);

            WaitAndRemove(seconds: 4, monster);
        }
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, KQ_ElementType.Ice)]
    [InlineData(KQ_ClassType.saber, KQ_ElementType.Thunder)]
    [InlineData(KQ_ClassType.blade, KQ_ElementType.Poison)]
    public void The_number_flash_and_sound_of_a_hit_come_in_the_same_frame_as_its_damage(
        KQ_ClassType heroClass,
        KQ_ElementType element
    )
    {
        var hero = AddHero(heroClass);
        var speaker = new RecordingSpeaker();
        Sounds.Output = speaker;

        // A miss has neither a flash nor a sound.
        LetEveryAttackHit();

        foreach (int skill in SkillsOf(heroClass, element))
        {
            hero.ResetPOS(Vector3.Zero);
            var targets = AddThreeSkeletonsInFrontOfHero();
            var hits = Array.ConvertAll(targets, target => new AttackCounter(target));
            game.Wait(1.5f);
            speaker.PlayedSounds.Clear();

            // Stop in the frame in which the first attack arrives.
            UseSkill(hero, skill);
            game.WaitFor(() => hits.Any(counter => counter.Count > 0));

            var damagedTarget = Array.Find(targets, target => target.a_iHP < target.a_iMaxHP);
            Assert.NotNull(damagedTarget);
            Assert.True(IsDamageNumberVisible());
            Assert.True(damagedTarget.Owner.Find<SkinnedMeshRenderer>()!.Materials[0]!.Flash > 0.1f);
            Assert.Contains(speaker.PlayedSounds, sound => sound.Name.Contains("hit_"));

            game.Picture($"{heroClass}_{skill}", afterSeconds: 0.14f);
            WaitAndRemove(seconds: 3, targets);
        }
    }

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void After_a_while_hardly_any_hit_allocates_memory()
    {
        var hero = AddHero();
        AddMonster(MonsterKind.Goblin, metresToHero: 1);
        AddMonster(MonsterKind.Archer, metresToHero: 2);
        AddMonster(MonsterKind.Wisp, metresToHero: 7);

        // In this time, the monsters hit the hero, and the game creates effects and numbers that it will use again.
        game.Wait(40);

        // Measure the memory of each frame with a hit in the next 40 seconds.
        var bytesOfHits = MeasureFramesWithHits(hero, seconds: 40);
        Assert.True(bytesOfHits.Count > 20, $"Only {bytesOfHits.Count} hits");

        // A few hits may need one more effect, because many are visible at the same time.
        int hitsWithNewMemory = bytesOfHits.Count(bytes => bytes > 0);
        Assert.True(hitsWithNewMemory <= 3, string.Join(' ', bytesOfHits));
    }

    /// <summary>If the first hit had to create its effects, the game would stutter.</summary>
    [Fact]
    public void The_effects_and_numbers_of_the_first_hit_are_created_together_with_the_monster()
    {
        var hits = new AttackCounter(AddHero());
        Assert.Empty(Scenes.FindAll<KQ_DamageCtrl>());
        AddMonster(MonsterKind.Goblin, metresToHero: 0.5f);

        // Each new object has a higher ID than all older ones. So remember the last ID before the hit.
        int lastIdBeforeHit = new SceneObject("last object").InstanceId;
        game.WaitFor(() => hits.Count > 0);

        // The hit shows sprites, such as the digits of its number, and particles. All of them existed before it.
        Assert.NotEmpty(Scenes.FindAll<KQ_DamageCtrl>());
        var sprites = KQ_UIBaseEx.a_vCurrent3D!.m_vFXs!.FindAll<Sprite>();
        var emitters = Scenes.FindAll<ParticleEmitter>();
        Assert.All(sprites, sprite => Assert.True(sprite.InstanceId < lastIdBeforeHit, $"{sprite} is new."));
        Assert.All(emitters, emitter => Assert.True(emitter.InstanceId < lastIdBeforeHit, $"{emitter} is new."));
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

        // With so little health, the hero does not survive the throw, which ends when the ogre can act again.
        hero.SetHP(1);
        game.WaitFor(() => hero.IsDie() && ogre.CanControl());
        var placeOfLanding = hero.Owner.Position;

        // The animation of the death must not move the hero to another place.
        game.WaitFor(() => hero.a_iActiveAnimState == m_iAnimDead);
        Near.Equal(placeOfLanding, hero.Owner.Position, within: 0.1f);
    }

    [Fact]
    public void A_hero_who_escapes_a_grab_is_not_lifted_from_the_ground()
    {
        var hero = AddHero();
        var ogre = StartGrabOfOgre();

        // The hero breaks free again and again, until the ogre begins to lift its empty hand.
        game.WaitFor(() =>
        {
            BreakFree(hero);
            return ogre.a_iActiveAnimState == m_iAnimGrab;
        });

        for (int frame = 0; frame < 120; frame++)
        {
            Assert.Equal(0, hero.Owner.Position.Y);
            game.Step();
        }

        Assert.True(hero.CanControl());
    }

    [Fact]
    public void Elemental_damage_appears_a_moment_after_the_ordinary_damage()
    {
        var display = AddHero().CreateDamageCtrl()!;
        display.ResetDamage(KQ_DamageType.pierce, 345);
        display.ResetElementDamage(KQ_ElementType.Ice, 7);

        display.Exec();
        Assert.Equal(["345"], ShownNumbers(display));

        game.Wait(0.2f);
        Assert.Equal(["345", "7"], ShownNumbers(display));
    }

    /// <summary>Creating a display takes time, so the next hit uses the same one.</summary>
    [Fact]
    public void A_damage_display_that_is_used_again_does_not_show_its_old_numbers()
    {
        var hero = AddHero();
        var display = hero.CreateDamageCtrl()!;
        display.ResetDamage(KQ_DamageType.pierce, 345);
        display.ResetElementDamage(KQ_ElementType.Ice, 7);
        display.Exec();

        // After this time, the numbers have disappeared.
        game.Wait(1.2f);
        var displayOfNextHit = hero.CreateDamageCtrl()!;
        Assert.Same(display, displayOfNextHit);

        displayOfNextHit.ResetDamage(KQ_DamageType.pierce, 9);
        displayOfNextHit.Exec();
        game.Wait(0.3f);
        Assert.Equal(["9"], ShownNumbers(displayOfNextHit));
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
    public void The_name_and_guild_of_a_hero_are_shown_above_the_head()
    {
        var hero = AddHero();
        hero.a_strNickName = "Aldric";
        var namePlate = hero.CreateDynamicGaugeCtrl(KQ_RelationType.alliance, KQ_UnitType.Char)!;
        namePlate.ResetGuildInfo("Dawn", iGuildSymbolID: 0, KQ_GuildLeague.Master, isShown: true);

        game.Picture("plate");

        Assert.True(game.Shows("<Dawn>"));

        // The name is centred above the head, and close to it.
        var name = namePlate.m_vNameLabel!.ScreenBounds.Centre;
        var head = PlaceOfHeadOnScreen(hero);
        Assert.Equal(head.X, name.X, 1f);
        Assert.InRange(name.Y, head.Y + 10, head.Y + 70);
    }

    [Fact]
    public void What_a_hero_says_disappears_after_five_seconds()
    {
        const string speech = "Anybody for the ogre? I need two more.";
        var hero = AddHero();
        hero.CreateSpeechBubbleCtrl()!.SetSpeeshBubble(speech, GROUP_TYPE.GAME_ROOM, eShowOff: default);
        game.Picture("speech");
        Assert.True(game.Shows(speech));

        game.Wait(5);
        Assert.False(game.Shows(speech));
    }

    [Fact]
    public void The_name_and_the_speech_bubble_of_a_hero_disappear_with_the_hero()
    {
        var hero = AddHero();
        hero.CreateDynamicGaugeCtrl(KQ_RelationType.alliance, KQ_UnitType.Char);
        hero.CreateSpeechBubbleCtrl()!.SetSpeeshBubble("Wait for me!", GROUP_TYPE.GAME_ROOM, eShowOff: default);
        game.Step();
        Assert.Equal(2, Scenes.FindAll<KQ_BillboardCtrl>().Count);

        hero.Remove();
        game.Step(2);

        Assert.Empty(Scenes.FindAll<KQ_BillboardCtrl>());
    }

    /// <summary>
    /// Armour glows if its grade is "ancient" or higher. "Legend" and "imperishability" are two of these grades.
    /// </summary>
    [Theory]
    [InlineData(KQ_ClassType.burster, KQ_ElementType.Fire, KQ_ItemGradeType.imperishability)]
    [InlineData(KQ_ClassType.saber, KQ_ElementType.Ice, KQ_ItemGradeType.legend)]
    public void Armour_of_a_high_grade_glows_even_after_a_hit_but_common_armour_does_not(
        KQ_ClassType heroClass,
        KQ_ElementType element,
        KQ_ItemGradeType highGrade
    )
    {
        var hero = AddHero(heroClass);
        var armour = hero.m_vMeshParts[(int)KQ_MeshPart.armor]!;
        WearCompleteSet(hero, heroClass, element);

        // A hit replaces the materials of the hero for a moment. After that, the armour must glow again.
        ChangeGradeOfGear(hero, highGrade);
        FlashAfterHit(hero);
        game.Picture($"gear_{highGrade}", afterSeconds: 2);
        AssertGlows(armour);

        // All gear of the hero belongs to one set, which has an effect of its own.
        Assert.Single(hero.m_vCompleteChemiFXs!, effect => effect!.Active);

        ChangeGradeOfGear(hero, KQ_ItemGradeType.normal);
        AssertDoesNotGlow(armour);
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
        var ogre = AddPassiveMonster(MonsterKind.Ogre, metresToHero: 1);
        game.WaitFor(ogre.CanControl);
        ogre.InvokeSkill(grab);
        return ogre;
    }

    /// <summary>Ends the animation in which an enemy holds the hero.</summary>
    private static void BreakFree(KQ_CharacterCtrl hero) => hero.ResetAnimation(m_iAnimCancel, m_iBlendNone);

    private static float RangeOf(int skill) => Brawl.CreateSkill(skill).GetRangeMAX();

    /// <summary>Returns how often a skill of a hero hits the same target.</summary>
    private static int ExpectedHitsOf(int skill)
    {
        const int whirlwind = 100_022;
        const int bladeStorm = 200_022;
        const int ancientFlurry = 200_901;

        // The ID of a skill begins with its class. The basic attack is a chain of three.
        bool isBasicAttack = skill % 100_000 == 1;
        return skill switch
        {
            whirlwind => 2,
            bladeStorm or ancientFlurry => 3,
            _ => isBasicAttack ? 3 : 1,
        };
    }

    /// <summary>Returns the skills that a kind of monster starts by itself.</summary>
    private KQ_SkillBase[] ActiveSkillsOf(MonsterKind kind)
    {
        var sample = AddMonster(kind, metresToHero: 1);
        var skills = sample.a_vUnitBaseDB!.GetActiveSKILLs()!.ToArray();
        sample.Remove();
        game.Step();
        return skills!;
    }

    private static void PutBackAndHeal(KQ_CharacterCtrl hero)
    {
        hero.ResetPOS(Vector3.Zero);
        hero.SetHP(hero.a_iMaxHP);
    }

    /// <summary>Lets a skill end, and removes its user or its targets before the next skill begins.</summary>
    private void WaitAndRemove(float seconds, params KQ_MonsterCtrl[] monsters)
    {
        game.Wait(seconds);
        Array.ForEach(monsters, monster => monster.OrNull()?.Remove());
        game.Step();
    }

    private static void LetEveryAttackHit()
    {
        const int certain = 100;
        KQ_FormulaData.GetFormulaData(KQ_StatType.HR)!.a_vParam!.AsSpan().Fill(certain);
    }

    private static KQ_MonsterCtrl[] AddThreeSkeletonsInFrontOfHero()
    {
        Vector3[] places = [new(0, 0, 2.4f), new(-1, 0, 2.8f), new(1, 0, 2.7f)];
        return Array.ConvertAll(places, place => AddPassiveMonster(MonsterKind.Skeleton, place));
    }

    private static bool IsDamageNumberVisible() =>
        Ui.Current.Canvas.Widgets.ToArray().Any(placed => placed.Widget.Owner.FindAbove<KQ_DamageCtrl>().Exists());

    /// <summary>Returns the bytes that were allocated in each frame in which a monster has hit the hero.</summary>
    private List<long> MeasureFramesWithHits(KQ_CharacterCtrl hero, int seconds)
    {
        var hits = new AttackCounter(hero);
        int frames = seconds * 60;
        var bytesOfHits = new List<long>(frames);
        for (int frame = 0; frame < frames; frame++)
        {
            // The hero must not die.
            hero.SetHP(hero.a_iMaxHP);
            int hitsBefore = hits.Count;
            long bytesBefore = GC.GetAllocatedBytesForCurrentThread();
            game.Client.Frame(TestClient.FrameSeconds);
            if (hits.Count > hitsBefore)
                bytesOfHits.Add(GC.GetAllocatedBytesForCurrentThread() - bytesBefore);
        }

        return bytesOfHits;
    }

    /// <summary>Returns the visible numbers of a display. The ordinary damage comes first.</summary>
    private static IEnumerable<string> ShownNumbers(KQ_DamageCtrl display)
    {
        foreach (var number in display.Owner.FindAll<KQ_NumberCtrl>())
        {
            // The sprites of the digits begin with the last digit. Their names end with the digit.
            var digits = number.Owner.FindAll<Sprite>().Where(sprite => sprite.Owner.Name == "digit").Reverse();
            string text = string.Concat(digits.Select(digit => digit.SpriteName![^1]));
            if (text != "")
                yield return text;
        }
    }

    private static Vector2 PlaceOfHeadOnScreen(KQ_UnitBase unit)
    {
        var head = unit.Owner.Position + Vector3.UnitY * unit.a_fHeight;
        return Screen.FromViewport(Camera.Main!.WorldToViewport(head).AsVector2());
    }

    private static void WearCompleteSet(KQ_CharacterCtrl hero, KQ_ClassType heroClass, KQ_ElementType element)
    {
        // The ID of a gear set contains its class and its element.
        int set = 21001 + (int)heroClass * 100 + (int)element;
        foreach (var row in KQ_ItemData.a_vBookItemData.Where(row => row.a_iSetGroup == set && row.a_btSetID == 0))
            hero.a_vCharacterDB!.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(row));
    }

    /// <summary>The glow is an additional material, with particles on the surface of the armour.</summary>
    private static void AssertGlows(SceneObject armour)
    {
        var materials = armour.Get<Renderer>()!.Materials;
        Assert.Equal(Shading.Additive, materials[^1]!.Shading);
        Assert.Same(armour.Get<Renderer>(), armour.Find<ParticleEmitter>()!.Surface);
    }

    /// <summary>Common armour has only its own material, and no particles.</summary>
    private static void AssertDoesNotGlow(SceneObject armour)
    {
        var onlyMaterial = Assert.Single(armour.Get<Renderer>()!.Materials)!;
        Assert.Equal(Shading.Lit, onlyMaterial.Shading);
        Assert.Null(armour.Find<ParticleEmitter>());
    }

    private void ChangeGradeOfGear(KQ_CharacterCtrl hero, KQ_ItemGradeType grade)
    {
        Array.ForEach(hero.a_vCharacterDB!.a_vGEARs, gear => gear?.a_eGrade = grade);
        hero.ResetGEARs();
        game.Step();
    }

    /// <summary>Replaces the materials of the hero and restores them, as each hit does.</summary>
    private static void FlashAfterHit(KQ_CharacterCtrl hero)
    {
        hero.Owner.Get<KQ_GameObjCtrl>()!.ChangeMaterials(iSetID: 0);
        hero.Owner.Get<KQ_GameObjCtrl>()!.RestoreMaterials();
    }
}
