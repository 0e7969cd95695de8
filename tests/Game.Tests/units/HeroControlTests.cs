using static Orvane.Game.KQ_AnimatableUnit;
using static Orvane.Game.Tests.Bout;
using static Orvane.Game.Tests.Controls;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how a hero moves and attacks when the player presses keys. Neither the class of the hero nor the frame rate
/// may make a difference. A hero attacks in chains of three attacks. After them, a legendary weapon uses a skill of its
/// own, which has a cooldown of 30 seconds. Some skills are followed by a linked skill. A hit with the result "pass"
/// goes through the hero and does nothing.
/// </summary>
public sealed class HeroControlTests
{
    /// <summary>A place in front of the hero that attacks and skills reach without a step.</summary>
    private static readonly Vector3 InReach = North(2);

    private const float MetresRunInOneSecond = 4.5f;

    // What a heavy hit does to a hero. Each effect has its own animation.
    private const int KnockedDown = 0;
    private const int ThrownIntoTheAir = 1;
    private const int Stunned = 2;
    private const int PinnedToTheGround = 3;

    // Gear sets with the element fire.
    private const int EmberSet = 21101;
    private const int OtherFireSet = 22101;

    /// <summary>The keys that a player presses at random. The attack key is twice as likely as the others.</summary>
    private static readonly Key[] MashedKeys =
    [
        RunNorth,
        RunWest,
        RunSouth,
        RunEast,
        Attack,
        Attack,
        Dodge,
        Skill1,
        Skill2,
        Skill3,
        AncientSkill,
    ];

    private static readonly Vector3 MiddleOfSlope = new(60, 0, 0);

    /// <summary>The direction in which the surface of the slope looks.</summary>
    private static readonly Vector3 UpFromSlope = Vector3.Normalize(new Vector3(-1, 2, 0));

    [Theory]
    [InlineData(KQ_ClassType.burster, 30)]
    [InlineData(KQ_ClassType.saber, 60)]
    [InlineData(KQ_ClassType.blade, 144)]
    public void A_hero_runs_and_dodges_equally_far_at_any_frame_rate(KQ_ClassType heroClass, int framesPerSecond)
    {
        using var game = new Bout(heroClass);
        var hero = game.Hero.Owner;

        game.InputQueue.KeyDown(RunEast);
        WaitOneSecond();
        Assert.Equal(MetresRunInOneSecond, MetresEast(), 0.005f);
        Assert.Equal(0, MetresSouth(), 0.005f);
        game.InputQueue.KeyUp(RunEast);

        // A dodge is about four metres long.
        StartToDodgeSouth(game, secondsPerFrame: 1f / framesPerSecond);
        WaitOneSecond();
        Assert.InRange(MetresSouth(), 3, 5);

        // The hero has turned at once, and did not run further east.
        Assert.InRange(MetresEast() - MetresRunInOneSecond, -0.1f, 0.2f);

        void WaitOneSecond() => game.Step(framesPerSecond, 1f / framesPerSecond);
        float MetresEast() => hero.Position.X;
        float MetresSouth() => -hero.Position.Z;
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void A_second_dodge_has_to_wait_for_its_cooldown(KQ_ClassType heroClass)
    {
        using var game = new Bout(heroClass);
        game.Press(Dodge);
        Assert.Equal(m_iAnimDodge, game.HeroState);

        // After a second, the first dodge has ended, but its cooldown has not.
        game.Wait(1);
        game.Press(Dodge);

        Assert.Equal(m_iAnimIdle, game.HeroState);
    }

    /// <summary>Players would feel a longer delay.</summary>
    [Theory]
    [InlineData(Attack, m_iAnimAttack)]
    [InlineData(Key.PadWest, m_iAnimAttack)]
    [InlineData(Skill1, m_iAnimSkill)]
    public void A_standing_hero_attacks_within_two_frames_of_the_key_press(Key key, int expectedState)
    {
        using var game = new Bout();
        game.AddHarmlessMonster(InReach);

        game.InputQueue.KeyDown(key);
        game.Step(2);

        Assert.Equal(expectedState, game.HeroState);
    }

    [Theory]
    [InlineData(Attack, m_iAnimAttack)]
    [InlineData(Skill2, m_iAnimSkill)]
    public void A_running_hero_without_an_enemy_attacks_within_two_frames_of_the_key_press(Key key, int expectedState)
    {
        using var game = new Bout();
        game.InputQueue.KeyDown(RunWest);
        game.Step(6);
        Assert.Equal(m_iAnimMove, game.HeroState);

        game.InputQueue.KeyDown(key);
        game.Step(2);

        Assert.Equal(expectedState, game.HeroState);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, 30)]
    [InlineData(KQ_ClassType.saber, 144)]
    [InlineData(KQ_ClassType.blade, 60)]
    public void While_the_player_holds_the_attack_key_the_hero_runs_to_the_target_and_keeps_hitting_it(
        KQ_ClassType heroClass,
        int framesPerSecond
    )
    {
        using var game = new Bout(heroClass);

        // The target is about eleven metres away, too far for an attack.
        var distantTarget = game.AddHarmlessMonster(new Vector3(7, 0, -9));
        var hits = new AttackCounter(distantTarget);

        game.InputQueue.KeyDown(Attack);
        var attacks = game.RecordSkills(seconds: 5, framesPerSecond: framesPerSecond);
        game.InputQueue.KeyUp(Attack);

        // Wait until the last attack has hit as well.
        attacks.AddRange(game.RecordSkills(seconds: 2));

        // There are three different attacks. After the third, the hero begins again with the first.
        Assert.Equal(["attack 1", "attack 2", "attack 3", "attack 1"], attacks[..4]);

        // Each attack has hit the target once.
        Assert.Equal(attacks.Count, hits.Count);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.blade)]
    public void While_the_player_holds_the_attack_key_the_weapon_skill_follows_three_attacks_if_it_is_ready(
        KQ_ClassType heroClass
    )
    {
        using var game = new Bout(heroClass);
        var target = game.AddHarmlessMonster(InReach);
        GiveWeaponSkill(game.Hero);

        game.InputQueue.KeyDown(Attack);

        // The weapon skill is ready at first. After the next three attacks, it is still on cooldown.
        var skills = RecordSkillsThatHit(target, game, seconds: 9);
        Assert.Equal(["attack 1", "attack 2", "attack 3", "weapon skill"], skills[..4]);
        Assert.Equal(["attack 1", "attack 2", "attack 3", "attack 1"], skills[4..8]);

        // These 9 seconds and the next 26 are a little more than one cooldown. So the weapon skill follows three
        // attacks once more.
        var laterSkills = game.RecordSkills(seconds: 26);
        Assert.Single(laterSkills, "weapon skill");
        Assert.Equal(["attack 1", "attack 2", "attack 3"], ThreeSkillsBeforeWeaponSkill(laterSkills));
    }

    [Fact]
    public void In_auto_play_the_weapon_skill_follows_three_attacks_if_it_is_ready()
    {
        using var game = new Bout(KQ_ClassType.saber);
        var target = game.AddHarmlessMonster(InReach);
        GiveWeaponSkill(game.Hero);

        // In this mode, the hero attacks automatically, but uses none of the skills that have a button.
        game.Hero.a_vCharacterDB!.a_eAutoType = KQ_AutoPlayType.only_basic;

        var skills = RecordSkillsThatHit(target, game, seconds: 9);
        Assert.Equal(["attack 1", "attack 2", "attack 3", "weapon skill"], skills[..4]);
        Assert.Equal(["attack 1", "attack 2", "attack 3", "attack 1"], skills[4..8]);

        var laterSkills = game.RecordSkills(seconds: 26);
        Assert.Single(laterSkills, "weapon skill");
        Assert.Equal(["attack 1", "attack 2", "attack 3"], ThreeSkillsBeforeWeaponSkill(laterSkills));
    }

    /// <summary>
    /// The game remembers a tap for a fifth of a second. The first attack of this hero takes almost half a second.
    /// </summary>
    [Fact]
    public void A_tap_near_the_end_of_an_attack_continues_the_chain_but_an_earlier_one_is_forgotten()
    {
        Assert.Equal(["attack 1", "attack 2"], AttacksOfTwoTaps(secondsBetween: 0.3f));
        Assert.Equal(["attack 1"], AttacksOfTwoTaps(secondsBetween: 0.1f));

        static List<string> AttacksOfTwoTaps(float secondsBetween)
        {
            using var game = new Bout(KQ_ClassType.saber);
            game.AddHarmlessMonster(InReach);
            return
            [
                .. TapAndRecordSkills(game, Attack, secondsBetween),
                .. TapAndRecordSkills(game, Attack, seconds: 1),
            ];
        }
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    public void A_tap_after_the_end_of_an_attack_begins_a_new_chain(KQ_ClassType heroClass)
    {
        // An attack takes at most two thirds of a second.
        const float secondsBetweenTaps = 0.75f;
        using var game = new Bout(heroClass);
        game.AddHarmlessMonster(InReach);

        List<string> attacks =
        [
            .. TapAndRecordSkills(game, Attack, secondsBetweenTaps),
            .. TapAndRecordSkills(game, Attack, secondsBetweenTaps),
        ];

        Assert.Equal(["attack 1", "attack 1"], attacks);
    }

    /// <summary>An attack ends with a movement that does no more damage. Only the next attack needs it.</summary>
    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.blade)]
    public void An_attack_ends_early_unless_the_player_still_presses_the_attack_key(KQ_ClassType heroClass)
    {
        Assert.Equal(m_iAnimIdle, StateAfterHalfASecond(isKeyHeld: false));
        Assert.Equal(m_iAnimAttack, StateAfterHalfASecond(isKeyHeld: true));

        int StateAfterHalfASecond(bool isKeyHeld)
        {
            using var game = new Bout(heroClass);
            game.AddHarmlessMonster(InReach);
            game.InputQueue.KeyDown(Attack);
            game.Step();
            if (!isKeyHeld)
                game.InputQueue.KeyUp(Attack);

            game.Wait(0.5f);
            return game.HeroState;
        }
    }

    /// <summary>Each skill has two variants, and the hero has learned one of them.</summary>
    [Theory]
    [InlineData(KQ_ClassType.burster, 1)]
    [InlineData(KQ_ClassType.saber, 2)]
    [InlineData(KQ_ClassType.blade, 2)]
    public void A_skill_interrupts_an_attack_and_is_followed_by_its_linked_skill(
        KQ_ClassType heroClass,
        int skillVariant
    )
    {
        using var game = new Bout(heroClass, skillVariant);
        var target = game.AddHarmlessMonster(InReach);

        Assert.Equal(["skill 1", "linked skill 1"], InterruptAttackWith(Skill1));
        Assert.Equal(["skill 2", "linked skill 2"], InterruptAttackWith(Skill2));
        Assert.Equal(["skill 3", "linked skill 3"], InterruptAttackWith(Skill3));

        List<string> InterruptAttackWith(Key skill)
        {
            // Begin an attack in front of the target.
            game.Hero.ResetPOS(target.Owner.Position - InReach);
            game.Press(Attack);
            game.Step(4);

            return TapAndRecordSkills(game, skill, seconds: 5);
        }
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void A_skill_whose_key_is_tapped_during_the_weapon_skill_starts_right_after_it(KQ_ClassType heroClass)
    {
        using var game = new Bout(heroClass);
        game.AddHarmlessMonster(InReach);
        GiveWeaponSkill(game.Hero);

        game.InputQueue.KeyDown(Attack);
        game.WaitFor(() => IsUsingWeaponSkill(game.Hero), frames: 300);
        game.InputQueue.KeyUp(Attack);
        game.Step(6);

        game.Press(Skill1);
        var nextSkills = game.RecordSkills(seconds: 2);

        Assert.Equal("skill 1", nextSkills[0]);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, 2, 0.3f)]
    [InlineData(KQ_ClassType.saber, 9, 1.2f)] // This hero runs to the target first.
    [InlineData(KQ_ClassType.blade, 2, 0.3f)]
    public void Three_skills_that_are_tapped_one_after_another_are_each_used_once(
        KQ_ClassType heroClass,
        float metresToTarget,
        float secondsBetweenTaps
    )
    {
        using var game = new Bout(heroClass);
        game.AddHarmlessMonster(North(metresToTarget));

        // The buttons of the other skills are disabled until the first one has ended.
        var skills = TapAndRecordSkills(game, Skill1, secondsBetweenTaps);
        skills.AddRange(TapAndRecordSkills(game, Skill2, secondsBetweenTaps));
        skills.AddRange(TapAndRecordSkills(game, Skill3, seconds: 14));

        // Some skills are followed by a linked skill, which doesn't matter here.
        skills.RemoveAll(skill => skill.StartsWith("linked"));
        Assert.Equal(["skill 1", "skill 2", "skill 3"], skills);
    }

    /// <summary>Players who want to get away must not be held back by a skill that they have tapped before.</summary>
    [Fact]
    public void A_dodge_cancels_the_skill_that_was_tapped_during_another_one()
    {
        using var game = new Bout();
        game.AddHarmlessMonster(InReach);
        game.Press(Skill1);
        game.Wait(0.3f);
        game.Press(Skill2);
        game.Wait(0.3f);

        game.Press(Dodge);

        Assert.DoesNotContain("skill 2", game.RecordSkills(seconds: 5));
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void A_skill_tapped_at_any_moment_of_an_attack_is_used_before_the_next_attack(KQ_ClassType heroClass)
    {
        const int framesOfAttack = 45;
        using var game = new Bout(heroClass);
        game.AddHarmlessMonster(InReach);
        var skill1 = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!;
        for (int frame = 2; frame < framesOfAttack; frame++)
        {
            game.Press(Attack);
            game.Step(frame);

            // The player taps the skill, and the attack key again.
            game.Press(Attack, Skill1);
            game.Wait(0.2f);

            // This was too short for another attack. But the skill is on cooldown, so the hero has used it.
            Assert.False(skill1.IsReady(), $"The skill was tapped {frame} frames after the attack.");

            // Prepare the next round.
            WaitUntilIdle(game);
            skill1.ResetCoolTime();
            game.Step();
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_hero_who_gets_up_uses_the_skill_that_was_tapped_on_the_ground(bool alsoMashesAttack) =>
        Assert.Equal("skill 1", FirstSkillAfterGettingUp(secondsSinceTap: 1.5f, alsoMashesAttack));

    [Fact]
    public void The_hero_is_invulnerable_during_the_ancient_skill_and_briefly_after_it()
    {
        using var game = new Bout();
        var enemy = game.AddHarmlessMonster(InReach);

        game.Press(AncientSkill);
        game.Step(3);
        Assert.Equal(KQ_HitResult.Pass, Hit(enemy, game.Hero));

        // When the skill has ended, the hero is still safe for 0.7 seconds.
        game.WaitFor(() => game.Hero.a_vActiveSkill == null);
        Assert.Equal(KQ_HitResult.Pass, Hit(enemy, game.Hero));

        // After that, the hero can be hit again.
        game.Wait(0.75f);
        Assert.NotEqual(KQ_HitResult.Pass, Hit(enemy, game.Hero));
    }

    [Fact]
    public void The_ancient_skill_puts_the_other_skills_on_cooldown()
    {
        using var game = new Bout();
        game.AddHarmlessMonster(InReach);
        var skill3 = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_Stun)!;
        Assert.True(skill3.IsReady());

        game.Press(AncientSkill);
        game.Step(3);

        // Skill 3 stands for all others. The cooldown has only just begun, so almost all of it is left.
        float wholeCooldown = KQ_FormulaData.GetAncientSkillGroupCoolTime();
        float remainingCooldown = skill3.a_fReuseTime;
        Assert.Equal(wholeCooldown, remainingCooldown, 0.2f);
    }

    [Fact]
    public void A_light_hit_does_not_interrupt_an_attack()
    {
        using var game = new Bout();

        // AL is the accuracy. A miss would not interrupt the hero either, so this enemy must hit.
        var enemy = game.AddMonster(
            TestTables.CreateRow<KQ_UnitData>("strModel=Prefabs/Units/skeleton iHP=9999 iAL=9999 btCanAttack=1"),
            InReach
        );
        game.Press(Attack);
        game.Step(10);

        var lightHit = new KQ_ColliderCtrl { m_iHitAnimState = m_iAnimHit };
        Assert.Equal(KQ_HitResult.Hit, Hit(enemy, game.Hero, lightHit));
        game.Step();

        Assert.Equal(m_iAnimAttack, game.HeroState);
    }

    [Theory]
    [InlineData(KnockedDown)]
    [InlineData(ThrownIntoTheAir)]
    [InlineData(Stunned)]
    [InlineData(PinnedToTheGround)]
    public void A_heavy_hit_interrupts_an_attack_and_the_hero_cannot_attack_again_until_they_recover(int effectOfHit)
    {
        using var game = new Bout();
        var enemy = game.AddHarmlessMonster(InReach);
        game.InputQueue.KeyDown(Attack);
        game.Step(10);
        Assert.Equal(m_iAnimAttack, game.HeroState);

        Hit(enemy, game.Hero, HeavyHit(effectOfHit));

        // For a while, the attack key does nothing, although the player still holds it.
        Assert.Empty(game.RecordSkills(seconds: 0.7f));
        Assert.Equal(m_iAnimPowerHit, game.HeroState);
        Assert.Null(game.Hero.a_vActiveSkill);

        // Then the hero has recovered, and attacks again.
        game.WaitFor(() => game.HeroState == m_iAnimAttack, frames: 150);
    }

    /// <summary>
    /// A pinned hero can get up at the end of an animation. If another hit interrupts it, this end never comes. Then
    /// the hero gets up after 2.5 seconds.
    /// </summary>
    [Fact]
    public void A_hero_pinned_to_the_ground_can_get_up_even_after_another_hit()
    {
        using var game = new Bout();
        var enemy = game.AddHarmlessMonster(InReach);
        Hit(enemy, game.Hero, HeavyHit(PinnedToTheGround));
        game.WaitFor(game.Hero.IsBlocked, frames: 60);

        // The animation of the next hit interrupts the first one.
        var hitWithOtherAnimation = new KQ_ColliderCtrl { m_iHitAnimState = m_iAnimDoPowerHit };
        Hit(enemy, game.Hero, hitWithOtherAnimation);
        game.Wait(0.5f);

        game.WaitFor(() => game.Hero.CanControl() && !game.Hero.IsBlocked(), frames: 180);
    }

    [Fact]
    public void Dead_units_lie_along_a_slope()
    {
        using var game = new Bout();
        var enemy = game.AddHarmlessMonster(InReach);
        AddSlope(game);

        DieOnSlope(game.Hero, MiddleOfSlope);
        DieOnSlope(enemy, MiddleOfSlope + North(3));
        game.Wait(1);

        // Their bodies are tilted like the ground.
        Near.Equal(UpFromSlope, game.Hero.Owner.Up, within: 0.02f);
        Near.Equal(UpFromSlope, enemy.Owner.Up, within: 0.02f);
    }

    [Fact]
    public void A_hero_revived_on_a_slope_stands_upright()
    {
        using var game = new Bout();
        AddSlope(game);
        DieOnSlope(game.Hero, MiddleOfSlope);
        game.Wait(1);
        Near.Equal(UpFromSlope, game.Hero.Owner.Up, within: 0.02f);

        Revive(game.Hero);
        game.Wait(0.5f);

        Near.Equal(Vector3.UnitY, game.Hero.Owner.Up, within: 0.02f);
    }

    [Fact]
    public void A_hero_killed_while_running_does_not_slide_on()
    {
        using var game = new Bout();
        game.InputQueue.KeyDown(RunWest);
        game.Wait(0.5f);

        // The hero needs a moment to stop.
        game.Hero.SetHP(0);
        game.Wait(0.3f);
        var placeOfDeath = game.Hero.Owner.Position;
        game.Wait(3);

        Assert.Equal(m_iAnimDead, game.HeroState);
        Assert.Equal(placeOfDeath, game.Hero.Owner.Position);
    }

    [Fact]
    public void A_revived_hero_has_full_health_and_runs_if_the_player_still_holds_the_key()
    {
        using var game = new Bout();
        game.InputQueue.KeyDown(RunWest);
        game.Wait(0.5f);

        // The hero dies and is revived. All the time, the player holds the key.
        game.Hero.SetHP(0);
        game.Wait(3.3f);
        Revive(game.Hero);
        game.Wait(0.5f);

        Assert.Equal(game.Hero.a_iMaxHP, game.Hero.a_iHP);
        Assert.Equal(m_iAnimMove, game.HeroState);
    }

    [Fact]
    public void A_revived_hero_is_invulnerable_for_a_while()
    {
        using var game = new Bout();
        var enemy = game.AddHarmlessMonster(InReach);
        game.Hero.SetHP(0);
        game.Wait(1);

        Revive(game.Hero);
        game.Wait(0.5f);
        Assert.Equal(KQ_HitResult.Pass, Hit(enemy, game.Hero));

        game.Wait(KQ_FormulaData.GetImmotalTime());
        Assert.NotEqual(KQ_HitResult.Pass, Hit(enemy, game.Hero));
    }

    [Fact]
    public void A_repeated_message_about_the_same_revival_does_not_revive_the_hero_again()
    {
        using var game = new Bout();
        var hero = game.Hero;
        const int firstRevival = 1;

        // The hero dies. A message with the number of the revival brings them back.
        hero.SetHP(0);
        game.Wait(1);
        hero.Revival(firstRevival, hero);
        game.Wait(0.5f);
        Assert.False(hero.IsDead());

        // The hero dies again, and the old message arrives once more.
        hero.SetHP(0);
        game.Wait(1);
        hero.Revival(firstRevival, hero);

        Assert.True(hero.IsDead());
    }

    [Fact]
    public void A_hero_killed_at_any_moment_of_an_attack_does_no_more_damage()
    {
        const int framesOfAttack = 40;
        using var game = new Bout();
        var enemy = game.AddHarmlessMonster(InReach);
        for (int frame = 4; frame < framesOfAttack; frame += 2)
        {
            game.Press(Attack);
            game.Step(frame);
            game.Hero.SetHP(0);
            game.Step();
            int healthOfEnemy = enemy.a_iHP;

            // The attack would hit in this time. After a revival, it must not go on either.
            game.Wait(0.6f);
            Revive(game.Hero);
            game.Wait(0.6f);

            Assert.True(healthOfEnemy == enemy.a_iHP, $"The hero died {frame} frames after the key press.");
        }
    }

    [Fact]
    public void Auto_play_with_skills_uses_all_attacks_and_skills()
    {
        var usedSkills = SkillsInAutoPlay(KQ_AutoPlayType.use_active);

        HashSet<string> attacks = ["attack 1", "attack 2", "attack 3"];
        HashSet<string> skills = ["skill 1", "skill 2", "skill 3"];
        HashSet<string> linkedSkills = ["linked skill 1", "linked skill 2", "linked skill 3"];
        Assert.Equal([.. attacks, .. skills, .. linkedSkills], usedSkills.ToHashSet());
    }

    [Fact]
    public void Auto_play_without_skills_only_attacks()
    {
        var usedSkills = SkillsInAutoPlay(KQ_AutoPlayType.only_basic);

        Assert.Equal(["attack 1", "attack 2", "attack 3"], usedSkills[..3]);
        Assert.All(usedSkills, skill => Assert.StartsWith("attack", skill));
    }

    [Theory]
    [InlineData(KQ_AutoPlayType.only_basic)]
    [InlineData(KQ_AutoPlayType.use_active)]
    public void After_a_fight_in_auto_play_the_hero_returns_to_where_they_began(KQ_AutoPlayType mode)
    {
        using var game = new Bout(KQ_ClassType.saber);
        var beginning = game.Hero.Owner.Position;
        var enemy = game.AddHarmlessMonster(new Vector3(-9, 0, 6));
        game.Hero.a_vCharacterDB!.a_eAutoType = mode;

        // The hero runs to the enemy, which is about eleven metres away.
        game.WaitFor(() => Vector3.Distance(game.Hero.Owner.Position, beginning) > 7);

        enemy.SetHP(0);
        game.WaitFor(() => Vector3.Distance(game.Hero.Owner.Position, beginning) < 1.1f);
    }

    [Fact]
    public void In_auto_play_the_player_can_run_away_with_the_attack_key_held()
    {
        using var game = new Bout();
        game.AddHarmlessMonster(North(13));
        game.Hero.a_vCharacterDB!.a_eAutoType = KQ_AutoPlayType.only_basic;
        game.Wait(0.5f);
        float start = game.Hero.Owner.Position.Z;

        game.InputQueue.KeyDown(Attack);
        game.InputQueue.KeyDown(RunSouth);
        game.Wait(0.5f);
        Assert.InRange(game.Hero.Owner.Position.Z - start, -5, -2);
    }

    [Fact]
    public void In_auto_play_the_player_can_attack_while_steering_towards_an_enemy()
    {
        using var game = new Bout();
        game.AddHarmlessMonster(InReach);
        game.Hero.a_vCharacterDB!.a_eAutoType = KQ_AutoPlayType.only_basic;
        game.Wait(0.5f);

        game.InputQueue.KeyDown(Attack);
        game.InputQueue.KeyDown(RunNorth);
        Assert.InRange(game.RecordSkills(seconds: 3).Count, 4, 6);
    }

    [Fact]
    public void On_the_way_to_the_target_of_an_attack_the_hero_ignores_directions()
    {
        using var game = new Bout();
        game.AddHarmlessMonster(North(13));

        // The player attacks, so the hero runs north to the target.
        game.Press(Attack);
        game.Wait(0.4f);
        float start = game.Hero.Owner.Position.Z;

        game.InputQueue.KeyDown(RunSouth);
        game.Wait(0.5f);
        Assert.InRange(game.Hero.Owner.Position.Z - start, 2, 5);
    }

    /// <summary>
    /// When the player dodges, the hero is attacking the near target, or still running to the distant one.
    /// </summary>
    [Theory]
    [InlineData(2)]
    [InlineData(13)]
    public void The_player_can_dodge_away_from_a_target_while_holding_the_attack_key(float distanceOfTarget)
    {
        using var game = new Bout();
        game.AddHarmlessMonster(North(distanceOfTarget));
        game.InputQueue.KeyDown(Attack);
        game.Wait(0.45f);
        float start = game.Hero.Owner.Position.Z;

        game.InputQueue.KeyDown(RunSouth);
        game.InputQueue.KeyDown(Dodge);
        game.Wait(0.5f);

        // The dodge has led south, away from the target.
        Assert.InRange(game.Hero.Owner.Position.Z - start, -5, -3);
    }

    [Fact]
    public void The_player_can_turn_the_hero_to_another_enemy_during_an_attack()
    {
        using var game = new Bout();
        var hitsInNorth = new AttackCounter(game.AddHarmlessMonster(InReach));
        var hitsInSouth = new AttackCounter(game.AddHarmlessMonster(-InReach));

        // The hero looks north, and begins to attack the enemy there.
        game.InputQueue.KeyDown(Attack);
        game.Step(4);
        Assert.Equal(m_iAnimAttack, game.HeroState);

        game.InputQueue.KeyDown(RunSouth);
        game.Wait(0.4f);

        Assert.Equal(0, hitsInNorth.Count);
        Assert.Equal(1, hitsInSouth.Count);
    }

    [Fact]
    public void Without_an_enemy_in_range_the_hero_repeats_the_first_attack()
    {
        using var game = new Bout();

        // Usually, attacks go towards an enemy. But this one is in a corner of the field, about 27 metres away.
        var distantEnemy = game.AddHarmlessMonster(new Vector3(19, 0, -19));
        var hits = new AttackCounter(distantEnemy);

        // The player attacks towards the west, where nobody is.
        game.InputQueue.KeyDown(RunWest);
        game.InputQueue.KeyDown(Attack);
        var attacks = game.RecordSkills(seconds: 2.1f);

        Assert.Equal(["attack 1", "attack 1", "attack 1"], attacks[..3]);
        Assert.Equal(0, hits.Count);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, 60)]
    [InlineData(KQ_ClassType.saber, 20)]
    [InlineData(KQ_ClassType.blade, 144)]
    public void Mashing_buttons_in_a_crowd_never_leaves_the_hero_stuck(KQ_ClassType heroClass, int framesPerSecond)
    {
        using var game = new Bout(heroClass, skillVariant: 2);
        float secondsPerFrame = 1f / framesPerSecond;
        AddWolvesAndOgre();

        // The player mashes buttons for 90 seconds. The seed makes each run of the test equal.
        LocalRandom.Seed(framesPerSecond);
        int state = m_iAnimNone;
        float secondsInState = 0;
        for (int frame = 0; frame < 90 * framesPerSecond; frame++)
        {
            MashButtonsForOneFrame(game, secondsPerFrame);

            // Only standing and running can last longer than three seconds.
            secondsInState = game.HeroState == state ? secondsInState + secondsPerFrame : 0;
            state = game.HeroState;
            bool isStandingOrRunning = state <= m_iAnimDash;
            Assert.True(isStandingOrRunning || secondsInState < 3, $"State {state} does not end.");

            // An interrupted attack must not leave a weapon that still hurts enemies.
            Assert.True(IsAttacking(game.Hero) || !CanWeaponHit(game.Hero), $"The weapon can hit in state {state}.");
        }

        // Afterwards, the hero can still run as fast as before.
        ReleaseAllKeys(game);
        RemoveMonsters();
        game.Wait(4);
        Assert.Equal(MetresRunInOneSecond, RunNorthForOneSecond(game), 0.05f);
    }

    [Fact]
    public void The_gamepad_moves_the_hero_and_makes_them_dodge()
    {
        using var game = new Bout();
        var east = Vector3.UnitX;

        game.InputQueue.Stick = Vector2.UnitX;
        game.Wait(1);
        Near.Equal(east * MetresRunInOneSecond, game.Hero.Owner.Position, within: 0.2f);

        // This is the button for dodging.
        game.Press(Key.PadSouth);
        Assert.Equal(m_iAnimDodge, game.HeroState);
    }

    /// <summary>
    /// Players can unlock an ancient set. If a hero then wears the complete set in the highest grade, the weapon looks
    /// more precious.
    /// </summary>
    [Theory]
    [InlineData(false, "burster_weapon_2")] // This is the usual model of the weapon.
    [InlineData(true, "burster_weapon_6")] // This one looks more precious.
    public void The_weapon_of_a_complete_set_gets_another_model_when_the_set_is_unlocked(
        bool isUnlocked,
        string expectedModel
    )
    {
        using var game = new Bout();
        var record = game.Hero.a_vCharacterDB!;
        WearCompleteSet(record, EmberSet, KQ_ItemGradeType.imperishability);

        record.m_dicAncientForce[EmberSet] = new KQ_AncientForce(EmberSet, bApplying: true, bLiberate: isUnlocked);
        game.Hero.ResetGEARs();

        var weapon = game.Hero.m_vMeshParts[(int)KQ_MeshPart.weapon]!;
        Assert.Same(FindMesh(expectedModel), weapon.Get<Renderer>()!.Mesh);
    }

    [Fact]
    public void A_hero_glows_if_all_pieces_of_gear_have_the_same_element()
    {
        using var game = new Bout();
        var record = game.Hero.a_vCharacterDB!;
        var glowOfOneSet = game.Hero.m_vCompleteChemiFXs![(int)KQ_ElementType.Fire]!;
        var glowOfMixedSets = game.Hero.m_vInCompleteChemiFXs![(int)KQ_ElementType.Fire]!;

        // All pieces belong to one fire set.
        WearCompleteSet(record, EmberSet, KQ_ItemGradeType.legend);
        game.Hero.ResetGEARs();
        Assert.True(glowOfOneSet.Active);
        Assert.False(glowOfMixedSets.Active);

        // With a ring of another fire set, the hero glows in another way.
        Equip(record, OtherFireSet, KQ_EquipPart.ring, KQ_ItemGradeType.legend);
        game.Hero.ResetGEARs();
        Assert.False(glowOfOneSet.Active);
        Assert.True(glowOfMixedSets.Active);

        // Without a ring, the hero does not glow any more.
        record.ReleaseGEAR(KQ_EquipPart.ring);
        game.Hero.ResetGEARs();
        Assert.False(glowOfOneSet.Active);
        Assert.False(glowOfMixedSets.Active);
    }

    /// <summary>
    /// Armour has an effect for its high grade. It has a second one while all pieces of gear have the same element.
    /// </summary>
    [Fact]
    public void The_effects_on_the_armour_are_replaced_when_the_gear_changes()
    {
        using var game = new Bout();
        var record = game.Hero.a_vCharacterDB!;
        WearCompleteSet(record, EmberSet, KQ_ItemGradeType.legend);
        Assert.Equal(2, CountArmourEffectsAfterUpdate(game));

        // The same gear must not add the effects again.
        Assert.Equal(2, CountArmourEffectsAfterUpdate(game));

        // A ring of another fire set has the same element.
        Equip(record, OtherFireSet, KQ_EquipPart.ring, KQ_ItemGradeType.legend);
        Assert.Equal(2, CountArmourEffectsAfterUpdate(game));

        // Without a ring, only the effect for the grade is left.
        record.ReleaseGEAR(KQ_EquipPart.ring);
        Assert.Equal(1, CountArmourEffectsAfterUpdate(game));
    }

    /// <summary>A hit that interrupts the hero.</summary>
    /// <param name="effect">What the hit does to the hero, such as <see cref="KnockedDown"/>.</param>
    private static KQ_ColliderCtrl HeavyHit(int effect) =>
        new() { m_iHitAnimState = m_iAnimPowerHit, m_vHitBlends = [effect] };

    /// <summary>Revives the hero as the room does. Revivals are numbered, so that none happens twice.</summary>
    private static void Revive(KQ_CharacterCtrl hero) => hero.Revival(hero.a_iRevival + 1, hero);

    /// <summary>Taps a key, and returns the skills that the hero starts from then on.</summary>
    private static List<string> TapAndRecordSkills(Bout game, Key key, float seconds)
    {
        game.InputQueue.KeyDown(key);
        return game.RecordSkills(seconds, frame =>
        {
            if (frame == 3)
                game.InputQueue.KeyUp(key);
        });
    }

    private static void WaitUntilIdle(Bout game)
    {
        game.WaitFor(() => game.HeroState == m_iAnimIdle && game.Hero.a_vAISkill == null, frames: 600);
        game.Wait(0.5f);
    }

    /// <summary>Adds ground that rises by one metre for every two metres to the east.</summary>
    private static void AddSlope(Bout game) =>
        game.CreateFromLayout(
            """<object position="60 0 0"><NavSurface Polygons="-9 -4.5 -9, 9 4.5 -9, 9 4.5 9, -9 -4.5 9" /></object>"""
        );

    /// <summary>Moves a unit to the slope and kills it there. It looks diagonally across the slope.</summary>
    private static void DieOnSlope(KQ_AnimatableUnit unit, Vector3 place)
    {
        unit.ResetPOS(place);
        unit.ResetROT(new Vector3(0, 50, 0));
        unit.SetHP(0);
    }

    private static void AddWolvesAndOgre()
    {
        var wolves = MonsterKind.Wolf.ToPack();
        wolves.Count = 3;
        Arena.Field.AddPack(wolves);
        Arena.Field.AddPack(MonsterKind.Ogre.ToPack());
    }

    /// <summary>Removes all monsters, which would otherwise be replaced after their death.</summary>
    private static void RemoveMonsters()
    {
        Arena.Field.Enabled = false;
        Scenes.FindAll<KQ_MonsterCtrl>().ToList().ForEach(monster => monster.Remove());
    }

    /// <summary>
    /// Presses or releases a random key, if it is time for that: keys are pressed about eight times a second.
    /// </summary>
    private static void PressOrReleaseRandomKey(Bout game, float secondsPerFrame)
    {
        var key = MashedKeys[LocalRandom.Range(0, MashedKeys.Length)];
        if (LocalRandom.Value < 8 * secondsPerFrame)
            game.InputQueue.KeyDown(key);
        else if (LocalRandom.Value < 30 * secondsPerFrame)
            game.InputQueue.KeyUp(key);
    }

    private static void MashButtonsForOneFrame(Bout game, float secondsPerFrame)
    {
        PressOrReleaseRandomKey(game, secondsPerFrame);
        KeepAlive(game.Hero);
        game.Step(1, secondsPerFrame);
    }

    /// <summary>Lets the hero run from the middle of the field, and returns how many metres they get.</summary>
    private static float RunNorthForOneSecond(Bout game)
    {
        game.Hero.ResetPOS(Vector3.Zero);
        game.InputQueue.KeyDown(RunNorth);
        game.Wait(1);
        return game.Hero.Owner.Position.Z;
    }

    /// <summary>Presses the keys for a dodge for one frame, and checks that the hero dodges.</summary>
    private static void StartToDodgeSouth(Bout game, float secondsPerFrame)
    {
        game.InputQueue.KeyDown(RunSouth);
        game.InputQueue.KeyDown(Dodge);
        game.Step(1, secondsPerFrame);
        Assert.Equal(m_iAnimDodge, game.HeroState);
        game.InputQueue.KeyUp(RunSouth);
        game.InputQueue.KeyUp(Dodge);
    }

    private static void ReleaseAllKeys(Bout game) => Array.ForEach(MashedKeys, game.InputQueue.KeyUp);

    private static void KeepAlive(KQ_UnitBase unit) => unit.a_iHP = unit.a_iMaxHP;

    private static bool IsAttacking(KQ_CharacterCtrl hero) => hero.a_iLazeAnimState >= m_iAnimAttack;

    private static bool CanWeaponHit(KQ_CharacterCtrl hero) =>
        hero.m_vWeapons!.Any(weapon => weapon!.Owner.Get<Collider>()!.Enabled);

    private static Mesh FindMesh(string model)
    {
        var pack = KQ_ResMGR.a_inst.Load<SceneObject>($"Prefabs/MeshPacks/{model}")!.Get<KQ_MeshPackCtrl>()!;
        return pack.a_vMeshPack.a_vMesh!;
    }

    /// <summary>Makes the hero's weapon legendary. Such a weapon has a skill, which follows three attacks.</summary>
    private static void GiveWeaponSkill(KQ_CharacterCtrl hero)
    {
        var weapon = hero.a_vCharacterDB!.GetGearItem(KQ_EquipPart.weapon)!;
        weapon.a_eGrade = KQ_ItemGradeType.legend;
        weapon.CreateItemSkill();
        weapon.UpdateSTATs();
    }

    private static bool IsUsingWeaponSkill(KQ_CharacterCtrl hero)
    {
        // The ID of a skill begins with the class of the hero.
        const int weaponSkillOfAnyClass = 901;
        return hero.a_vActiveSkill?.a_iID % 100_000 == weaponSkillOfAnyClass;
    }

    private static void WearCompleteSet(KQ_CharacterDB hero, int set, KQ_ItemGradeType grade)
    {
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
            Equip(hero, set, part, grade);
    }

    private static int CountArmourEffectsAfterUpdate(Bout game)
    {
        game.Hero.ResetGEARs();
        game.Step();
        return game.Hero.m_vMeshParts[(int)KQ_MeshPart.armor]!.Children.Count;
    }

    private static void Equip(KQ_CharacterDB hero, int set, KQ_EquipPart part, KQ_ItemGradeType grade)
    {
        var row = KQ_ItemData.GetItemData(set * 100 + (int)part);
        var gear = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
        gear.a_eGrade = grade;
        hero.EquipGEAR(gear);
    }

    /// <summary>Returns the skills that the hero starts, and checks that they hit the target.</summary>
    private static List<string> RecordSkillsThatHit(KQ_UnitBase target, Bout game, float seconds)
    {
        var hits = new AttackCounter(target);
        var skills = game.RecordSkills(seconds);

        // A weapon skill can hit more than once, and the last attack may not have hit yet.
        Assert.InRange(hits.Count, skills.Count - 1, skills.Count + 2);
        return skills;
    }

    private static List<string> ThreeSkillsBeforeWeaponSkill(List<string> skills)
    {
        int place = skills.IndexOf("weapon skill");
        return skills[(place - 3)..place];
    }

    /// <summary>
    /// Knocks the hero down, taps skill 1 before the hero gets up, and returns the first skill or attack that follows.
    /// </summary>
    private static string? FirstSkillAfterGettingUp(float secondsSinceTap, bool alsoMashesAttack)
    {
        using var game = new Bout();
        var enemy = game.AddHarmlessMonster(InReach);

        // Measure how long the hero lies on the ground.
        KnockDown();
        int framesOnTheGround = 0;
        for (; game.HeroState == m_iAnimPowerHit; framesOnTheGround++)
            game.Step();
        game.Wait(1);

        KnockDown();
        game.Step(framesOnTheGround - (int)(secondsSinceTap * 60));
        game.Press(Skill1);
        var skills = game.RecordSkills(2, frame =>
        {
            if (alsoMashesAttack && frame % 12 == 0)
                game.InputQueue.KeyDown(Attack);
            else
                game.InputQueue.KeyUp(Attack);
        });
        return skills.FirstOrDefault();

        void KnockDown()
        {
            Hit(enemy, game.Hero, HeavyHit(KnockedDown));
            game.WaitFor(() => game.HeroState == m_iAnimPowerHit);
        }
    }

    /// <summary>
    /// Lets a hero play automatically against one distant enemy, and returns all attacks and skills that the hero uses.
    /// </summary>
    private static List<string> SkillsInAutoPlay(KQ_AutoPlayType mode)
    {
        using var game = new Bout(KQ_ClassType.saber);
        game.AddHarmlessMonster(new Vector3(-9, 0, 6));
        game.Hero.a_vCharacterDB!.a_eAutoType = mode;
        return game.RecordSkills(12);
    }
}
