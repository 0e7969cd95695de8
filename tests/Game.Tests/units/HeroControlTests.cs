using static Orvane.Game.KQ_AnimatableUnit;
using static Orvane.Game.Tests.Bout;
using static Orvane.Game.Tests.Controls;

namespace Orvane.Game.Tests;

/// <summary>Tests how a hero moves and attacks when the player presses keys.</summary>
public sealed class HeroControlTests
{
    /// <summary>A place in front of the hero that attacks and skills reach without a step.</summary>
    private static readonly Vector3 InReach = North(2);

    [Theory]
    [InlineData(KQ_ClassType.burster, 30)]
    [InlineData(KQ_ClassType.saber, 60)]
    [InlineData(KQ_ClassType.blade, 144)]
    public void A_hero_runs_and_dodges_equally_far_at_any_frame_rate(KQ_ClassType heroClass, int framesPerSecond)
    {
        using var game = new Bout(heroClass);
        var hero = game.Hero.Owner;

        // Run east for a second. At any frame rate, a hero runs 4.5 metres in this time.
        game.Feed.KeyDown(RunEast);
        RunOneSecond();
        Assert.Equal(4.5f, hero.Position.X, 0.005f);
        Assert.Equal(0, hero.Position.Z, 0.005f);

        // Dodge to the south, which leads a few metres away. The hero turns at once, so they hardly move east any more.
        game.Feed.KeyUp(RunEast);
        game.Feed.KeyDown(RunSouth);
        game.Feed.KeyDown(Dodge);
        game.Step(1, 1f / framesPerSecond);
        Assert.Equal(m_iAnimDodge, game.HeroState);
        game.Feed.KeyUp(RunSouth);
        game.Feed.KeyUp(Dodge);
        RunOneSecond();
        Assert.InRange(hero.Position.Z, -5, -3);
        Assert.InRange(hero.Position.X, 4.4f, 4.7f);

        // A second dodge has to wait for its cooldown.
        game.Press(Dodge);
        Assert.Equal(m_iAnimIdle, game.HeroState);

        void RunOneSecond() => game.Step(framesPerSecond, 1f / framesPerSecond);
    }

    [Fact]
    public void The_camera_shows_the_hero_together_with_the_only_enemy_even_if_that_is_far_behind()
    {
        using var game = new Bout();

        // The hero looks north, and the enemy is twelve metres to the south.
        var distantEnemy = game.AddDummy(North(-12));

        game.Wait(2);

        Assert.True(IsInView(game.Hero));
        Assert.True(IsInView(distantEnemy));
    }

    [Fact]
    public void The_camera_ignores_a_distant_enemy_while_another_is_near()
    {
        using var game = new Bout();

        // One enemy is right in front of the hero, and the other one is twelve metres behind.
        game.AddDummy(InReach);
        var distantEnemy = game.AddDummy(North(-12));

        game.Wait(2);

        Assert.True(IsInView(game.Hero));
        Assert.False(IsInView(distantEnemy));
    }

    /// <summary>The second key is a button of the gamepad.</summary>
    [Theory]
    [InlineData(Attack, m_iAnimAttack)]
    [InlineData(Key.PadWest, m_iAnimAttack)]
    [InlineData(Skill1, m_iAnimSkill)]
    public void An_attack_on_an_enemy_starts_within_two_frames_of_the_key_press(Key key, int expectedState)
    {
        using var game = new Bout();
        game.AddDummy(InReach);
        game.Step(6);

        game.Feed.KeyDown(key);
        game.Step(2);

        Assert.Equal(expectedState, game.HeroState);
    }

    [Theory]
    [InlineData(Attack, m_iAnimAttack)]
    [InlineData(Skill2, m_iAnimSkill)]
    public void Without_an_enemy_an_attack_of_a_running_hero_also_starts_within_two_frames(Key key, int expectedState)
    {
        using var game = new Bout();
        game.Feed.KeyDown(RunWest);
        game.Step(6);

        // The hero is already running when the player presses the key.
        game.Feed.KeyDown(key);
        game.Step(2);

        Assert.Equal(expectedState, game.HeroState);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, 30)]
    [InlineData(KQ_ClassType.saber, 144)]
    [InlineData(KQ_ClassType.blade, 60)]
    public void Holding_the_attack_key_runs_to_the_target_and_chains_three_attacks_that_each_hit_once(
        KQ_ClassType heroClass,
        int framesPerSecond
    )
    {
        using var game = new Bout(heroClass);
        // The target is about eleven metres away, too far for an attack.
        var distantTarget = game.AddDummy(new Vector3(7, 0, -9));
        var hits = new AttackCounter(distantTarget);

        game.Feed.KeyDown(Attack);
        var attacks = game.RecordSkills(seconds: 5, framesPerSecond: framesPerSecond);
        game.Feed.KeyUp(Attack);

        // Let the last attack end, so that it can hit as well.
        attacks.AddRange(game.RecordSkills(seconds: 2));

        // After the third attack, the chain begins again.
        Assert.Equal(["attack 1", "attack 2", "attack 3", "attack 1"], attacks[..4]);
        Assert.Equal(attacks.Count, hits.Count);
    }

    /// <summary>
    /// After the three attacks of a chain comes the skill of the weapon. During its cooldown, the next chain begins
    /// instead.
    /// </summary>
    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.blade)]
    public void The_weapon_skill_ends_an_attack_chain_and_then_goes_on_cooldown(KQ_ClassType heroClass)
    {
        using var game = new Bout(heroClass);
        var target = game.AddDummy(InReach);
        GiveWeaponSkill(game.Hero);

        game.Feed.KeyDown(Attack);

        AssertWeaponSkillEndsChainsAfterItsCooldown(game, target);
    }

    /// <summary>
    /// After the three attacks of a chain comes the skill of the weapon. During its cooldown, the next chain begins
    /// instead.
    /// </summary>
    [Fact]
    public void Auto_play_uses_the_weapon_skill_like_the_player()
    {
        using var game = new Bout(KQ_ClassType.saber);
        var target = game.AddDummy(InReach);
        GiveWeaponSkill(game.Hero);

        // The hero attacks automatically, without the skills that have buttons.
        game.Hero.a_vCharacterDB!.a_eAutoType = KQ_AutoPlayType.only_basic;

        AssertWeaponSkillEndsChainsAfterItsCooldown(game, target);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Each_tap_adds_one_attack_to_the_chain_however_early_it_comes(int taps)
    {
        using var game = new Bout();
        game.AddDummy(InReach);
        int remainingTaps = taps - 1;
        int stateBefore = m_iAnimIdle;

        // After the first tap, tap again in the frame in which each attack starts.
        game.Feed.KeyDown(Attack);
        var attacks = game.RecordSkills(seconds: 4, frame =>
        {
            int state = game.Hero.a_iLazeAnimState;
            bool hasAttackStarted = state == m_iAnimAttack && stateBefore != m_iAnimAttack;
            stateBefore = state;
            if (hasAttackStarted && remainingTaps > 0)
            {
                remainingTaps--;
                game.Feed.KeyDown(Attack);
            }
            else if (frame > 0)
            {
                // A tap lasts for one frame.
                game.Feed.KeyUp(Attack);
            }
        });

        string[] chain = ["attack 1", "attack 2", "attack 3"];
        Assert.Equal(chain[..taps], attacks);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    public void Two_taps_a_second_are_fast_enough_to_chain_attacks(KQ_ClassType heroClass)
    {
        using var game = new Bout(heroClass);
        game.AddDummy(InReach);

        // At 60 frames a second, this is about half a second. Each tap lasts for three frames.
        const int framesBetweenTaps = 32;
        var attacks = game.RecordSkills(seconds: 1.6f, frame =>
        {
            if (frame % framesBetweenTaps == 0)
                game.Feed.KeyDown(Attack);
            else if (frame % framesBetweenTaps == 3)
                game.Feed.KeyUp(Attack);
        });

        Assert.Equal(["attack 1", "attack 2", "attack 3"], attacks);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    public void Moving_cancels_the_end_of_an_attack(KQ_ClassType heroClass)
    {
        using var game = new Bout(heroClass);
        game.AddDummy(InReach);
        game.Press(Attack);

        // Wait until only the end of the attack is left.
        game.Wait(0.4f);
        Assert.Equal(m_iAnimAttack, game.HeroState);

        // The hero does not finish the attack, but runs at once.
        game.Feed.KeyDown(RunEast);
        game.Step(4);

        Assert.Equal(m_iAnimMove, game.HeroState);
    }

    /// <summary>A linked skill follows its skill by itself. There are two variants of each skill.</summary>
    [Theory]
    [InlineData(KQ_ClassType.burster, 1)]
    [InlineData(KQ_ClassType.saber, 2)]
    [InlineData(KQ_ClassType.blade, 2)]
    public void A_skill_interrupts_an_attack_and_triggers_its_linked_skill_once(
        KQ_ClassType heroClass,
        int skillVariant
    )
    {
        using var game = new Bout(heroClass, skillVariant);
        var target = game.AddDummy(InReach);

        Assert.Equal(["skill 1", "linked skill 1"], InterruptAttackWith(Skill1));
        Assert.Equal(["skill 2", "linked skill 2"], InterruptAttackWith(Skill2));
        Assert.Equal(["skill 3", "linked skill 3"], InterruptAttackWith(Skill3));

        List<string> InterruptAttackWith(Key skill)
        {
            // Begin an attack in front of the target.
            game.Hero.ResetPOS(target.Owner.Position - InReach);
            game.Press(Attack);
            game.Step(4);

            // Then tap the skill for three frames.
            game.Feed.KeyDown(skill);
            return game.RecordSkills(seconds: 5, frame =>
            {
                if (frame == 3)
                    game.Feed.KeyUp(skill);
            });
        }
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void A_skill_tapped_during_the_weapon_skill_starts_right_after_it(KQ_ClassType heroClass)
    {
        using var game = new Bout(heroClass);
        game.AddDummy(InReach);
        GiveWeaponSkill(game.Hero);

        // Attack until the weapon skill starts, which comes after three attacks. The ID of a skill begins with its
        // class.
        int weaponSkill = (int)heroClass * 100_000 + 901;
        game.Feed.KeyDown(Attack);
        game.WaitFor(() => game.Hero.a_vActiveSkill?.a_iID == weaponSkill, frames: 300);
        game.Feed.KeyUp(Attack);
        game.Step(6);

        game.Press(Skill1);

        Assert.Equal("skill 1", game.RecordSkills(seconds: 2)[0]);
    }

    /// <summary>The saber is nine metres away from the target, and has to run there first.</summary>
    [Theory]
    [InlineData(KQ_ClassType.burster, 2)]
    [InlineData(KQ_ClassType.saber, 9)]
    [InlineData(KQ_ClassType.blade, 2)]
    public void Skills_tapped_in_a_row_are_used_one_after_the_other(KQ_ClassType heroClass, float distanceOfTarget)
    {
        using var game = new Bout(heroClass);
        game.AddDummy(North(distanceOfTarget));

        // The player taps a skill in each of these frames, and holds no key in the others.
        var keyOfFrame = new Dictionary<int, Key>
        {
            [0] = Skill1,
            [10] = Skill2,
            [20] = Skill3,
        };

        var skills = game.RecordSkills(seconds: 8, frame =>
        {
            if (keyOfFrame.TryGetValue(frame, out var key))
                game.Feed.KeyDown(key);
            else
                Array.ForEach([Skill1, Skill2, Skill3], game.Feed.KeyUp);
        });

        // Linked skills may come in between.
        Assert.Equal(["skill 1", "skill 2", "skill 3"], skills.Where(skill => !skill.StartsWith("linked")));
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void A_skill_tapped_at_any_moment_of_an_attack_is_used_before_the_chain_continues(KQ_ClassType heroClass)
    {
        using var game = new Bout(heroClass);
        game.AddDummy(InReach);
        // This is skill 1, which the player taps.
        var skill = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!;
        for (int framesAfterAttack = 2; framesAfterAttack < 45; framesAfterAttack++)
        {
            game.Press(Attack);
            game.Step(framesAfterAttack);

            // The player taps the skill together with the next attack of the chain.
            game.Press(Attack, Skill1);
            game.Wait(0.2f);

            // The skill is on cooldown, so the hero has used it.
            Assert.False(skill.IsReady(), $"The skill was tapped {framesAfterAttack} frames after the attack.");

            // Prepare the next round.
            game.WaitFor(() => game.HeroState == m_iAnimIdle && game.Hero.a_vAISkill == null, frames: 600);
            game.Wait(0.5f);
            skill.ResetCoolTime();
            game.Step();
        }
    }

    [Fact]
    public void A_hero_who_gets_up_uses_a_skill_that_was_tapped_in_the_last_half_second_but_no_older_one()
    {
        // Each time, an enemy knocks the hero down, and the player taps the skill so many seconds before the hero gets
        // up.
        Assert.Equal("skill 1", FirstSkillAfterGettingUp(skillTappedSecondsBefore: 0.1f));
        Assert.Equal("skill 1", FirstSkillAfterGettingUp(skillTappedSecondsBefore: 0.4f));
        Assert.Null(FirstSkillAfterGettingUp(skillTappedSecondsBefore: 0.7f));

        // Presses of the attack key in the meantime don't replace the skill.
        Assert.Equal("skill 1", FirstSkillAfterGettingUp(skillTappedSecondsBefore: 0.4f, alsoMashesAttack: true));
        Assert.Equal("attack 1", FirstSkillAfterGettingUp(skillTappedSecondsBefore: 0.7f, alsoMashesAttack: true));
    }

    /// <summary>A hit with the result "pass" goes through the hero and does nothing.</summary>
    [Fact]
    public void The_hero_is_invulnerable_during_the_ancient_skill_and_briefly_after_it()
    {
        using var game = new Bout();
        var enemy = game.AddDummy(InReach);

        game.Press(AncientSkill);
        game.Step(3);
        Assert.Equal(KQ_HitResult.Pass, Hit(enemy, game.Hero));

        // Wait until the skill has ended. The hero is still safe.
        game.WaitFor(() => game.Hero.a_vActiveSkill == null);
        Assert.Equal(KQ_HitResult.Pass, Hit(enemy, game.Hero));

        // A moment later, the hero can be hit again.
        game.Wait(0.75f);
        Assert.NotEqual(KQ_HitResult.Pass, Hit(enemy, game.Hero));
    }

    [Fact]
    public void The_ancient_skill_puts_the_other_skills_on_cooldown()
    {
        using var game = new Bout();
        game.AddDummy(InReach);
        var otherSkill = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_Stun)!;

        game.Press(AncientSkill);
        game.Step(3);

        // All skills have this common cooldown after an ancient skill. It has just begun.
        Assert.Equal(KQ_FormulaData.GetAncientSkillGroupCoolTime(), otherSkill.a_fReuseTime, 0.2f);
    }

    /// <summary>Heavy hits have several animations, which are counted from 0.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void A_heavy_hit_interrupts_the_hero_and_blocks_input_until_they_recover(int hitAnimation)
    {
        using var game = new Bout();
        var enemy = game.AddDummy(InReach);
        game.Feed.KeyDown(Attack);
        game.Step(10);

        // A light hit does not interrupt the attack.
        Hit(enemy, game.Hero, new KQ_ColliderCtrl { m_iHitAnimState = m_iAnimHit });
        game.Step();
        Assert.Equal(m_iAnimAttack, game.HeroState);

        // A heavy hit knocks the hero down. For a while, the held attack key does nothing.
        Hit(enemy, game.Hero, HeavyHit(hitAnimation));
        Assert.Empty(game.RecordSkills(seconds: 0.7f));
        Assert.Equal(m_iAnimPowerHit, game.HeroState);
        Assert.Null(game.Hero.a_vActiveSkill);

        // The player still holds the key, so the hero attacks again after getting up.
        game.WaitFor(() => game.HeroState == m_iAnimAttack, frames: 150);
    }

    [Fact]
    public void A_pinned_hero_is_released_even_if_another_hit_interrupts_the_grab()
    {
        const int pinnedAnimation = 3;
        using var game = new Bout();
        var enemy = game.AddDummy(InReach);

        // With this kind of hit, the enemy holds the hero down.
        Hit(enemy, game.Hero, HeavyHit(pinnedAnimation));
        game.WaitFor(game.Hero.IsBlocked, frames: 60);

        // In the meantime, another hit comes.
        Hit(enemy, game.Hero, new KQ_ColliderCtrl { m_iHitAnimState = m_iAnimDoPowerHit });
        game.Wait(0.5f);

        // The player can control the hero again.
        game.WaitFor(() => game.Hero.CanControl() && !game.Hero.IsBlocked(), frames: 180);
    }

    [Fact]
    public void Dead_units_lie_along_a_slope_and_a_revived_hero_stands_upright()
    {
        using var game = new Bout();
        var enemy = game.AddDummy(InReach);

        // This ground rises by one metre for every two metres to the east.
        game.Make(
            """<object position="60 0 0"><NavSurface Polygons="-9 -4.5 -9, 9 4.5 -9, 9 4.5 9, -9 -4.5 9" /></object>"""
        );
        var upFromSlope = Vector3.Normalize(new Vector3(-1, 2, 0));
        game.Hero.ResetPOS(new Vector3(60, 0, 0));
        enemy.ResetPOS(new Vector3(60, 0, 3));

        // Both look diagonally across the slope when they die.
        foreach (var unit in (KQ_AnimatableUnit[])[game.Hero, enemy])
        {
            unit.ResetROT(new Vector3(0, 50, 0));
            unit.SetHP(0);
        }
        game.Wait(1);
        Assert.InRange(Vector3.Distance(game.Hero.Owner.Up, upFromSlope), 0, 0.02f);
        Assert.InRange(Vector3.Distance(enemy.Owner.Up, upFromSlope), 0, 0.02f);

        // This is the first revival of the hero.
        game.Hero.Revival(iRevival: 1, game.Hero);
        game.Wait(0.5f);

        // The hero is not tilted any more.
        Assert.Equal(1, game.Hero.Owner.Up.Y, 0.001f);
    }

    [Fact]
    public void A_hero_killed_while_running_lies_still_and_runs_on_after_a_revival()
    {
        using var game = new Bout();
        var hero = game.Hero;
        game.Feed.KeyDown(RunWest);
        game.Wait(0.5f);

        // The hero dies, and must not slide on.
        hero.SetHP(0);
        game.Wait(0.3f);
        var placeOfDeath = hero.Owner.Position;
        game.Wait(3);
        Assert.Equal(m_iAnimDead, game.HeroState);
        Assert.Equal(placeOfDeath, hero.Owner.Position);

        // This is the first revival of the hero. The player still holds the key for running.
        hero.Revival(iRevival: 1, hero);
        game.Wait(0.5f);
        Assert.Equal(m_iAnimMove, game.HeroState);
        Assert.Equal(hero.a_iMaxHP, hero.a_iHP);
    }

    /// <summary>A hit with the result "pass" goes through the hero and does nothing.</summary>
    [Fact]
    public void A_revived_hero_is_invulnerable_for_a_while()
    {
        using var game = new Bout();
        var enemy = game.AddDummy(InReach);
        game.Hero.SetHP(0);
        game.Wait(1);

        // This is the first revival of the hero.
        game.Hero.Revival(iRevival: 1, game.Hero);
        game.Wait(0.5f);
        Assert.Equal(KQ_HitResult.Pass, Hit(enemy, game.Hero));

        // After this time, the hero can be hit again.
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
    public void A_hero_killed_during_an_attack_does_no_more_damage()
    {
        using var game = new Bout();
        var hero = game.Hero;
        var enemy = game.AddDummy(InReach);
        for (int framesUntilDeath = 4; framesUntilDeath < 40; framesUntilDeath += 2)
        {
            game.Press(Attack);
            game.Step(framesUntilDeath);
            hero.SetHP(0);
            game.Step();
            int healthOfEnemy = enemy.a_iHP;

            // Wait for the moment in which the attack would have hit, and then prepare the next round. Revivals are
            // numbered, and this is the next one.
            game.Wait(0.6f);
            hero.Revival(hero.a_iRevival + 1, hero);
            game.Wait(0.6f);

            Assert.True(healthOfEnemy == enemy.a_iHP, $"The hero died {framesUntilDeath} frames after the key press.");
        }
    }

    /// <summary>
    /// The hero must attack in any case. The list contains what else they must use. A linked skill follows its skill by
    /// itself.
    /// </summary>
    [Fact]
    public void Auto_play_with_skills_uses_all_of_them()
    {
        string[] skills = ["skill 1", "skill 2", "skill 3"];
        string[] linkedSkills = ["linked skill 1", "linked skill 2", "linked skill 3"];

        AssertAutoPlayUses(KQ_AutoPlayType.use_active, [.. skills, .. linkedSkills]);
    }

    /// <summary>The hero must attack in any case. The list contains what else they must use: nothing.</summary>
    [Fact]
    public void Auto_play_without_skills_only_attacks() =>
        AssertAutoPlayUses(KQ_AutoPlayType.only_basic, expectedSkills: []);

    [Fact]
    public void The_player_can_run_away_while_the_hero_is_on_the_way_to_a_target()
    {
        using var game = new Bout();
        game.AddDummy(North(13));

        // The player attacks, so the hero runs north to the target.
        game.Press(Attack);
        game.Wait(0.4f);
        float start = game.Hero.Owner.Position.Z;

        game.Feed.KeyDown(RunSouth);
        game.Wait(0.5f);

        // The hero has turned round and run south.
        Assert.InRange(game.Hero.Owner.Position.Z - start, -5, -2);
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
        game.AddDummy(North(distanceOfTarget));
        game.Feed.KeyDown(Attack);
        game.Wait(0.45f);
        float start = game.Hero.Owner.Position.Z;

        game.Feed.KeyDown(RunSouth);
        game.Feed.KeyDown(Dodge);
        game.Wait(0.5f);

        // The dodge has led south, away from the target.
        Assert.InRange(game.Hero.Owner.Position.Z - start, -5, -3);
    }

    [Fact]
    public void Attacks_hit_the_target_even_if_the_player_holds_another_direction()
    {
        using var game = new Bout();
        var target = game.AddDummy(InReach);
        var hits = new AttackCounter(target);

        // The target is in the north, but the player holds west.
        game.Feed.KeyDown(RunWest);
        game.Feed.KeyDown(Attack);

        // In this time, the hero can finish one chain of attacks.
        Assert.Equal(["attack 1", "attack 2", "attack 3"], game.RecordSkills(seconds: 2.1f));
        Assert.Equal(3, hits.Count);
    }

    [Fact]
    public void Attacks_in_a_held_direction_chain_even_if_the_only_enemy_is_too_far_away()
    {
        using var game = new Bout();
        // The enemy is in a corner of the field, about 27 metres away.
        var distantEnemy = game.AddDummy(new Vector3(19, 0, -19));
        var hits = new AttackCounter(distantEnemy);

        game.Feed.KeyDown(RunWest);
        game.Feed.KeyDown(Attack);

        // In this time, the hero can finish one chain of attacks.
        Assert.Equal(["attack 1", "attack 2", "attack 3"], game.RecordSkills(seconds: 2.1f));
        Assert.Equal(0, hits.Count);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, 60)]
    [InlineData(KQ_ClassType.saber, 20)]
    [InlineData(KQ_ClassType.blade, 144)]
    public void Mashing_buttons_in_a_crowd_never_leaves_the_hero_stuck(KQ_ClassType heroClass, int framesPerSecond)
    {
        using var game = new Bout(heroClass, skillVariant: 2);
        var hero = game.Hero;
        float secondsPerFrame = 1f / framesPerSecond;
        var wolves = MonsterKind.Wolf.ToPack();
        wolves.Count = 3;
        Arena.Field.AddPack(wolves);
        Arena.Field.AddPack(MonsterKind.Ogre.ToPack());

        // Press and release random keys for 90 seconds. The attack key is twice as likely as the others.
        Key[] movementKeys = [RunNorth, RunWest, RunSouth, RunEast];
        Key[] keys = [.. movementKeys, Attack, Attack, Dodge, Skill1, Skill2, Skill3, AncientSkill];
        LocalRandom.Seed(framesPerSecond);
        int state = m_iAnimNone;
        float secondsInState = 0;
        for (int frame = 0; frame < 90 * framesPerSecond; frame++)
        {
            var key = keys[LocalRandom.Range(0, keys.Length)];
            if (LocalRandom.Value < 8 * secondsPerFrame)
                game.Feed.KeyDown(key);
            else if (LocalRandom.Value < 30 * secondsPerFrame)
                game.Feed.KeyUp(key);

            // The hero never dies.
            hero.a_iHP = hero.a_iMaxHP;
            game.Step(1, secondsPerFrame);

            // Only standing and moving can last longer than three seconds.
            secondsInState = game.HeroState == state ? secondsInState + secondsPerFrame : 0;
            state = game.HeroState;
            Assert.True(secondsInState < 3 || state <= m_iAnimDash, $"State {state} does not end.");

            bool canWeaponHit = hero.m_vWeapons!.Any(weapon => weapon!.Owner.Get<Collider>()!.Enabled);
            bool isAttacking = hero.a_iLazeAnimState >= m_iAnimAttack;
            Assert.False(canWeaponHit && !isAttacking, $"The weapon can hit in state {state}.");
        }

        // When the monsters have gone, the hero can still run normally, which is 4.5 metres a second.
        Array.ForEach(keys, game.Feed.KeyUp);
        Arena.Field.Enabled = false;
        Scenes.FindAll<KQ_MonsterCtrl>().ToList().ForEach(monster => monster.Remove());
        game.Wait(4);
        hero.ResetPOS(Vector3.Zero);
        game.Feed.KeyDown(RunNorth);
        game.Step(60);
        Assert.Equal(4.5f, hero.Owner.Position.Z, 0.05f);
    }

    [Fact]
    public void The_gamepad_moves_the_hero_and_makes_them_dodge()
    {
        using var game = new Bout();
        var east = Vector3.UnitX;

        // In a second, a hero runs 4.5 metres.
        game.Feed.Stick = Vector2.UnitX;
        game.Wait(1);
        Assert.InRange(Vector3.Distance(game.Hero.Owner.Position, east * 4.5f), 0, 0.2f);

        // This is the button for dodging.
        game.Press(Key.PadSouth);
        Assert.Equal(m_iAnimDodge, game.HeroState);
    }

    /// <summary>Until then, the weapon keeps its ordinary model, which has the number 2.</summary>
    [Theory]
    [InlineData(false, "burster_weapon_2")]
    [InlineData(true, "burster_weapon_6")]
    public void A_complete_set_of_the_highest_grade_changes_its_weapon_model_once_unlocked(
        bool isUnlocked,
        string expectedModel
    )
    {
        const int emberSet = 21101;
        using var game = new Bout();
        var hero = game.Hero.a_vCharacterDB!;

        // The hero wears all pieces of the set, each in the highest grade.
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
            Equip(hero, emberSet, part, KQ_ItemGradeType.imperishability);

        hero.m_dicAncientForce[emberSet] = new KQ_AncientForce(emberSet, bApplying: true, bLiberate: isUnlocked);
        game.Hero.ResetGEARs();

        var expectedMesh = KQ_ResMGR
            .a_inst.Load<SceneObject>($"Prefabs/MeshPacks/{expectedModel}")!
            .Get<KQ_MeshPackCtrl>()!
            .a_vMeshPack.a_vMesh;
        var weapon = game.Hero.m_vMeshParts[(int)KQ_MeshPart.weapon]!;
        Assert.Same(expectedMesh, weapon.Get<Renderer>()!.Mesh);
    }

    [Fact]
    public void A_hero_glows_with_a_complete_set_of_one_element_until_a_piece_is_removed()
    {
        const int emberSet = 21101;
        const int otherFireSet = 22101;
        using var game = new Bout();
        var hero = game.Hero;
        var record = hero.a_vCharacterDB!;
        var glowOfOneSet = hero.m_vCompleteChemiFXs![(int)KQ_ElementType.Fire]!;
        var glowOfMixedSets = hero.m_vInCompleteChemiFXs![(int)KQ_ElementType.Fire]!;
        var armour = hero.m_vMeshParts[(int)KQ_MeshPart.armor]!;

        // The hero wears all pieces of one set.
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
            Equip(record, emberSet, part, KQ_ItemGradeType.legend);
        UpdateFigure();
        Assert.True(glowOfOneSet.Active);
        Assert.False(glowOfMixedSets.Active);

        // Another update must not add the effects on the armour again.
        int effectsOnArmour = armour.Children.Count;
        UpdateFigure();
        Assert.Equal(2, effectsOnArmour);
        Assert.Equal(2, armour.Children.Count);

        // With a ring of another fire set, the hero glows in another way.
        Equip(record, otherFireSet, KQ_EquipPart.ring, KQ_ItemGradeType.legend);
        UpdateFigure();
        Assert.False(glowOfOneSet.Active);
        Assert.True(glowOfMixedSets.Active);
        Assert.Equal(2, armour.Children.Count);

        // Without a ring, the hero does not glow any more, and the armour has lost one of its effects.
        record.ReleaseGEAR(KQ_EquipPart.ring);
        UpdateFigure();
        Assert.False(glowOfOneSet.Active);
        Assert.False(glowOfMixedSets.Active);
        Assert.Single(armour.Children);

        void UpdateFigure()
        {
            hero.ResetGEARs();
            game.Step();
        }
    }

    private static bool IsInView(KQ_UnitBase unit)
    {
        var place = Camera.Main!.WorldToViewport(unit.Owner.Position);
        bool isInFrontOfCamera = place.Z > 0;
        return isInFrontOfCamera && Camera.Main.Viewport.Contains(place.AsVector2());
    }

    /// <summary>A hit that knocks the hero down.</summary>
    private static KQ_ColliderCtrl HeavyHit(int animation) =>
        new() { m_iHitAnimState = m_iAnimPowerHit, m_vHitBlends = [animation] };

    /// <summary>Makes the hero's weapon legendary. Such a weapon has a skill, which ends each attack chain.</summary>
    private static void GiveWeaponSkill(KQ_CharacterCtrl hero)
    {
        var weapon = hero.a_vCharacterDB!.GetGearItem(KQ_EquipPart.weapon)!;
        weapon.a_eGrade = KQ_ItemGradeType.legend;
        weapon.CreateItemSkill();
        weapon.UpdateSTATs();
    }

    private static void Equip(KQ_CharacterDB hero, int set, KQ_EquipPart part, KQ_ItemGradeType grade)
    {
        var row = KQ_ItemData.GetItemData(set * 100 + (int)part);
        var gear = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
        gear.a_eGrade = grade;
        hero.EquipGEAR(gear);
    }

    /// <summary>Checks when a hero who attacks all the time uses the weapon skill.</summary>
    private static void AssertWeaponSkillEndsChainsAfterItsCooldown(Bout game, KQ_UnitBase target)
    {
        var hits = new AttackCounter(target);
        string[] chainWithWeaponSkill = ["attack 1", "attack 2", "attack 3", "weapon skill"];

        // The second chain comes during the cooldown.
        var skills = game.RecordSkills(9);
        Assert.Equal([.. chainWithWeaponSkill, "attack 1", "attack 2", "attack 3", "attack 1"], skills[..8]);

        // A weapon skill can hit more than once, and the last attack may not have hit yet.
        Assert.InRange(hits.Count, skills.Count - 1, skills.Count + 2);

        // The cooldown ends once in the next 26 seconds.
        skills = game.RecordSkills(26);
        Assert.Single(skills, "weapon skill");
        int place = skills.IndexOf("weapon skill");
        Assert.Equal(chainWithWeaponSkill, skills[(place - 3)..(place + 1)]);
    }

    /// <summary>
    /// Knocks the hero down, taps skill 1 before the hero gets up, and returns the first skill or attack that follows.
    /// </summary>
    private static string? FirstSkillAfterGettingUp(float skillTappedSecondsBefore, bool alsoMashesAttack = false)
    {
        using var game = new Bout();
        var enemy = game.AddDummy(InReach);

        // Measure how long the hero lies on the ground.
        KnockDown();
        int framesOnTheGround = 0;
        for (; game.HeroState == m_iAnimPowerHit; framesOnTheGround++)
            game.Step();
        game.Wait(1);

        KnockDown();
        game.Step(framesOnTheGround - (int)(skillTappedSecondsBefore * 60));
        game.Press(Skill1);
        var skills = game.RecordSkills(2, frame =>
        {
            if (alsoMashesAttack && frame % 12 == 0)
                game.Feed.KeyDown(Attack);
            else
                game.Feed.KeyUp(Attack);
        });
        return skills.FirstOrDefault();

        void KnockDown()
        {
            Hit(enemy, game.Hero, HeavyHit(animation: 0));
            game.WaitFor(() => game.HeroState == m_iAnimPowerHit);
        }
    }

    /// <summary>
    /// Lets a hero play automatically against one distant enemy, and checks which skills the hero uses beside attacks.
    /// </summary>
    private static void AssertAutoPlayUses(KQ_AutoPlayType mode, string[] expectedSkills)
    {
        using var game = new Bout(KQ_ClassType.saber);
        var enemy = game.AddDummy(new Vector3(-9, 0, 6));
        game.Hero.a_vCharacterDB!.a_eAutoType = mode;

        var started = game.RecordSkills(12);

        var attacks = started.Where(skill => skill.StartsWith("attack"));
        Assert.Contains("attack 1, attack 2, attack 3", string.Join(", ", attacks));
        var skills = started.Where(skill => !skill.StartsWith("attack"));
        Assert.Equal(expectedSkills.Order(), skills.Distinct().Order());

        // After the fight, the hero returns to where it began.
        enemy.SetHP(0);
        game.WaitFor(() => game.Hero.Owner.Position.Length() < 1.1f);
    }
}
