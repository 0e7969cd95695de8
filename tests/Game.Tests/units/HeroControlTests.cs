using static Orvane.Game.KQ_AnimatableUnit;

namespace Orvane.Game.Tests;

/// <summary>Tests how a hero moves and attacks when the player presses keys.</summary>
public sealed class HeroControlTests
{
    private static readonly Vector3 InReach = new(0, 0, 2);

    [Theory]
    [InlineData(KQ_ClassType.burster, 30)]
    [InlineData(KQ_ClassType.saber, 60)]
    [InlineData(KQ_ClassType.blade, 144)]
    public void A_hero_runs_turns_and_dodges_the_same_at_any_frame_rate(KQ_ClassType kind, int framesASecond)
    {
        using var game = new Bout(kind);
        var figure = game.Hero.Owner;

        game.Feed.KeyDown(Key.D);
        game.Step(framesASecond, 1f / framesASecond);
        Assert.Equal((4.5f, 0f), (MathF.Round(figure.Position.X, 2), MathF.Round(figure.Position.Z, 2)));

        game.Feed.KeyUp(Key.D);
        game.Feed.KeyDown(Key.S);
        game.Feed.KeyDown(Key.Space);
        game.Step(1, 1f / framesASecond);
        Assert.Equal(m_iAnimDodge, game.Hero.a_iActiveAnimState);
        game.Feed.KeyUp(Key.S);
        game.Feed.KeyUp(Key.Space);
        game.Step(framesASecond, 1f / framesASecond);
        Assert.InRange(figure.Position.Z, -5, -3);
        Assert.InRange(figure.Position.X, 4.4f, 4.7f);

        game.Press(Key.Space);
        Assert.Equal(m_iAnimIdle, game.Hero.a_iActiveAnimState);
    }

    [Theory]
    [InlineData(false, true)]
    [InlineData(true, false)]
    public void The_camera_includes_an_offscreen_enemy_if_no_other_is_near(bool hasOther, bool shows)
    {
        using var game = new Bout();
        if (hasOther)
            game.Dummy(InReach);
        var lurker = game.Dummy(new(0, 0, -12));
        game.Wait(2);

        Assert.Equal((true, shows), (IsSeen(game.Hero), IsSeen(lurker)));

        static bool IsSeen(KQ_UnitBase unit) =>
            Camera.Main!.WorldToViewport(unit.Owner.Position) is { Z: > 0 } place
            && Camera.Main.Viewport.Contains(place.AsVector2());
    }

    [Theory]
    [InlineData(Key.J, m_iAnimAttack, true, false)]
    [InlineData(Key.J, m_iAnimAttack, false, false)]
    [InlineData(Key.PadWest, m_iAnimAttack, true, true)]
    [InlineData(Key.Digit1, m_iAnimSkill, true, true)]
    [InlineData(Key.Digit2, m_iAnimSkill, false, true)]
    public void An_attack_starts_within_two_frames_of_the_key_press(Key key, int state, bool hasTarget, bool runs)
    {
        using var game = new Bout();
        if (hasTarget)
            game.Dummy(InReach);
        if (runs)
            game.Feed.KeyDown(Key.A);
        game.Step(6);

        game.Feed.KeyDown(key);
        game.Step(2);

        Assert.Equal(state, game.Hero.a_iActiveAnimState);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, 30)]
    [InlineData(KQ_ClassType.saber, 144)]
    [InlineData(KQ_ClassType.blade, 60)]
    public void Holding_the_attack_key_runs_to_the_target_and_chains_three_attacks_that_each_hit_once(
        KQ_ClassType kind,
        int framesASecond
    )
    {
        using var game = new Bout(kind);
        var tally = new Arena.Tally(game.Dummy(new Vector3(7, 0, -9)));
        int id = (int)kind * 100_000 + 1;

        game.Feed.KeyDown(Key.J);
        var begun = game.Watch(game.Hero, 5, framesASecond: framesASecond);
        game.Feed.KeyUp(Key.J);
        begun.AddRange(game.Watch(game.Hero, 2));

        Assert.Equal([$"{id}/0", $"{id}/1", $"{id}/2", $"{id}/0"], begun[..4]);
        Assert.Equal(begun.Count, tally.Blows);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, true)]
    [InlineData(KQ_ClassType.saber, false)]
    [InlineData(KQ_ClassType.blade, true)]
    public void The_weapon_skill_ends_an_attack_chain_and_then_goes_on_cooldown(KQ_ClassType kind, bool byHand)
    {
        using var game = new Bout(kind);
        var tally = new Arena.Tally(game.Dummy(InReach));
        var (record, id) = (game.Hero.a_vCharacterDB!, (int)kind * 100_000);
        GivePower(record);
        if (byHand)
            game.Feed.KeyDown(Key.J);
        else
            record.a_eAutoType = KQ_AutoPlayType.only_basic;

        string[] closed = [$"{id + 1}/0", $"{id + 1}/1", $"{id + 1}/2", $"{id + 901}/10"];
        var begun = game.Watch(game.Hero, 9);
        Assert.Equal([.. closed, $"{id + 1}/0", $"{id + 1}/1", $"{id + 1}/2", $"{id + 1}/0"], begun[..8]);
        Assert.InRange(tally.Blows, begun.Count - 1, begun.Count + 2);

        begun = game.Watch(game.Hero, 26);
        Assert.Single(begun, closed[^1]);
        Assert.Equal(closed, begun[(begun.IndexOf(closed[^1]) - 3)..(begun.IndexOf(closed[^1]) + 1)]);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Each_tap_adds_one_attack_to_the_chain_however_early_it_comes(int taps)
    {
        using var game = new Bout();
        game.Dummy(InReach);
        var (left, before) = (taps - 1, m_iAnimIdle);

        game.Feed.KeyDown(Key.J);
        var begun = game.Watch(game.Hero, 4, frame =>
        {
            if (game.Hero.a_iLazeAnimState == m_iAnimAttack && before != m_iAnimAttack && left-- > 0)
                game.Feed.KeyDown(Key.J);
            else if (frame > 0)
                game.Feed.KeyUp(Key.J);
            before = game.Hero.a_iLazeAnimState;
        });

        Assert.Equal(Enumerable.Range(0, taps).Select(blend => $"100001/{blend}"), begun);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    public void Slow_taps_also_chain_attacks_and_moving_cancels_the_end_of_an_attack(KQ_ClassType kind)
    {
        using var game = new Bout(kind);
        game.Dummy(InReach);
        var begun = game.Watch(game.Hero, 1.6f, frame =>
        {
            if (frame % 32 == 0)
                game.Feed.KeyDown(Key.J);
            else if (frame % 32 == 3)
                game.Feed.KeyUp(Key.J);
        });
        Assert.Equal(["0", "1", "2"], begun.Select(blow => blow.Split('/')[1]));

        game.WaitFor(() => game.Hero.a_iActiveAnimState == m_iAnimIdle);
        game.Press(Key.J);
        game.Wait(0.4f);
        Assert.Equal(m_iAnimAttack, game.Hero.a_iActiveAnimState);
        game.Feed.KeyDown(Key.D);
        game.Step(4);
        Assert.Equal(m_iAnimMove, game.Hero.a_iActiveAnimState);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, 1)]
    [InlineData(KQ_ClassType.saber, 2)]
    [InlineData(KQ_ClassType.blade, 2)]
    public void A_skill_interrupts_an_attack_and_triggers_its_linked_skill_once(KQ_ClassType kind, int choice)
    {
        using var game = new Bout(kind, choice);
        var foe = game.Dummy(InReach);
        foreach (var (slot, key) in new[] { Key.Digit1, Key.Digit2, Key.Digit3 }.Index())
        {
            game.Hero.ResetPOS(foe.Owner.Position - InReach);
            game.Press(Key.J);
            game.Step(4);

            game.Feed.KeyDown(key);
            var begun = game.Watch(game.Hero, 5, frame =>
            {
                if (frame == 3)
                    game.Feed.KeyUp(key);
            });

            int first = (int)kind * 100_000 + 1 + slot;
            Assert.Equal([$"{first + choice * 10}/{(choice - 1) * 3 + slot}", $"{first + 30}/{6 + slot}"], begun);
        }
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void A_skill_tapped_during_the_weapon_skill_starts_right_after_it(KQ_ClassType kind)
    {
        using var game = new Bout(kind);
        game.Dummy(InReach);
        GivePower(game.Hero.a_vCharacterDB!);
        game.Feed.KeyDown(Key.J);
        game.WaitFor(() => game.Hero.a_vActiveSkill?.a_iID == (int)kind * 100_000 + 901, frames: 300);
        game.Feed.KeyUp(Key.J);
        game.Step(6);

        game.Press(Key.Digit1);
        Assert.Equal((int)kind * 100_000 + 11, int.Parse(game.Watch(game.Hero, 2)[0].Split('/')[0]));
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, 2)]
    [InlineData(KQ_ClassType.saber, 9)]
    [InlineData(KQ_ClassType.blade, 2)]
    public void Skills_tapped_in_a_row_are_used_one_after_the_other(KQ_ClassType kind, float distance)
    {
        using var game = new Bout(kind);
        game.Dummy(new Vector3(0, 0, distance));
        var taps = new Dictionary<int, Key>
        {
            [0] = Key.Digit1,
            [10] = Key.Digit2,
            [20] = Key.Digit3,
        };

        var used = game.Watch(game.Hero, 8, frame =>
        {
            if (taps.TryGetValue(frame, out var key))
                game.Feed.KeyDown(key);
            else
                Array.ForEach([.. taps.Values], game.Feed.KeyUp);
        });

        var first = (int)kind * 100_000;
        Assert.Equal([first + 11, first + 12, first + 13], used.Select(IdOf).Where(id => id < first + 30));

        static int IdOf(string skill) => int.Parse(skill.Split('/')[0]);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void A_skill_tapped_at_any_moment_of_an_attack_is_used_before_the_chain_continues(KQ_ClassType kind)
    {
        using var game = new Bout(kind);
        game.Dummy(InReach);
        var skill = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!;
        for (int frames = 2; frames < 45; frames++)
        {
            game.Press(Key.J);
            game.Step(frames);
            game.Press(Key.J, Key.Digit1);
            game.Wait(0.2f);

            Assert.False(skill.IsReady(), $"It was tapped {frames} frames after the blow.");
            game.WaitFor(
                () => game.Hero.a_iActiveAnimState == m_iAnimIdle && game.Hero.a_vAISkill == null,
                frames: 600
            );
            game.Wait(0.5f);
            skill.ResetCoolTime();
            game.Step();
        }
    }

    [Theory]
    [InlineData(0.1f, false, "100011")]
    [InlineData(0.4f, false, "100011")]
    [InlineData(0.4f, true, "100011")]
    [InlineData(0.7f, false, "")]
    [InlineData(0.7f, true, "100001")]
    public void Recovering_heroes_use_a_skill_tapped_in_the_last_half_second_but_no_older_one(
        float before,
        bool hammers,
        string first
    )
    {
        using var game = new Bout();
        var foe = game.Dummy(InReach);
        int frames = LieDown();
        game.Wait(1);

        LieDown(frames - (int)(before * 60));
        game.Press(Key.Digit1);
        var begun = game.Watch(game.Hero, 2, frame =>
        {
            if (hammers && frame % 12 == 0)
                game.Feed.KeyDown(Key.J);
            else
                game.Feed.KeyUp(Key.J);
        });
        Assert.Equal(first, begun.FirstOrDefault("").Split('/')[0]);

        int LieDown(int atMost = int.MaxValue)
        {
            Bout.Strike(foe, game.Hero, new KQ_ColliderCtrl { m_iHitAnimState = m_iAnimPowerHit, m_vHitBlends = [0] });
            game.WaitFor(() => game.Hero.a_iActiveAnimState == m_iAnimPowerHit);
            int frame = 0;
            for (; frame < atMost && game.Hero.a_iActiveAnimState == m_iAnimPowerHit; frame++)
                game.Step();
            return frame;
        }
    }

    [Fact]
    public void The_hero_is_invulnerable_during_the_ancient_skill_and_the_others_go_on_cooldown()
    {
        using var game = new Bout();
        var foe = game.Dummy(InReach);

        game.Press(Key.Digit4);
        game.Step(3);

        Assert.Equal(KQ_HitResult.Pass, Bout.Strike(foe, game.Hero));
        float wait = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_Stun)!.a_fReuseTime;
        Assert.Equal(KQ_FormulaData.GetAncientSkillGroupCoolTime(), wait, 0.2f);
        game.WaitFor(() => game.Hero.a_vActiveSkill == null);
        Assert.Equal(KQ_HitResult.Pass, Bout.Strike(foe, game.Hero));
        game.Wait(0.75f);
        Assert.NotEqual(KQ_HitResult.Pass, Bout.Strike(foe, game.Hero));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void A_heavy_hit_blocks_input_until_the_hero_recovers(int blend)
    {
        using var game = new Bout();
        var foe = game.Dummy(InReach);
        game.Feed.KeyDown(Key.J);
        game.Step(10);

        Bout.Strike(foe, game.Hero, new KQ_ColliderCtrl { m_iHitAnimState = m_iAnimHit });
        game.Step();
        Assert.Equal(m_iAnimAttack, game.Hero.a_iActiveAnimState);

        Bout.Strike(foe, game.Hero, new KQ_ColliderCtrl { m_iHitAnimState = m_iAnimPowerHit, m_vHitBlends = [blend] });
        Assert.Empty(game.Watch(game.Hero, 0.7f));
        Assert.Equal((m_iAnimPowerHit, null), (game.Hero.a_iActiveAnimState, game.Hero.a_vActiveSkill));
        game.WaitFor(() => game.Hero.a_iActiveAnimState == m_iAnimAttack, frames: 150);
    }

    [Fact]
    public void A_pinned_hero_is_released_even_if_another_hit_interrupts_the_grab()
    {
        using var game = new Bout();
        var foe = game.Dummy(InReach);
        Bout.Strike(foe, game.Hero, new KQ_ColliderCtrl { m_iHitAnimState = m_iAnimPowerHit, m_vHitBlends = [3] });
        game.WaitFor(game.Hero.IsBlocked, frames: 60);
        Bout.Strike(foe, game.Hero, new KQ_ColliderCtrl { m_iHitAnimState = m_iAnimDoPowerHit });
        game.Wait(0.5f);

        game.WaitFor(() => game.Hero.CanControl() && !game.Hero.IsBlocked(), frames: 180);
    }

    [Fact]
    public void Dead_units_lie_along_a_slope_and_a_revived_hero_stands_upright()
    {
        using var game = new Bout();
        game.Make(
            """<object position="60 0 0"><NavSurface Polygons="-9 -4.5 -9, 9 4.5 -9, 9 4.5 9, -9 -4.5 9" /></object>"""
        );
        var slope = Vector3.Normalize(new Vector3(-1, 2, 0));
        KQ_AnimatableUnit[] fallen = [game.Hero, game.Dummy(InReach)];
        foreach (var (i, unit) in fallen.Index())
        {
            unit.ResetPOS(new Vector3(60, 0, i * 3));
            unit.ResetROT(new Vector3(0, 50, 0));
            unit.SetHP(0);
        }

        game.Wait(1);
        Assert.All(fallen, unit => Assert.InRange(Vector3.Distance(unit.Owner.Up, slope), 0, 0.02f));

        game.Hero.Revival(1, game.Hero);
        game.Wait(0.5f);
        Assert.Equal(1, game.Hero.Owner.Up.Y, 0.001f);
    }

    [Fact]
    public void A_hero_killed_while_running_lies_still_and_runs_on_after_a_revival()
    {
        using var game = new Bout();
        var (hero, foe) = (game.Hero, game.Dummy(InReach));
        game.Feed.KeyDown(Key.A);
        game.Wait(0.5f);

        hero.SetHP(0);
        game.Wait(0.3f);
        var grave = hero.Owner.Position;
        game.Wait(3);
        Assert.Equal((m_iAnimDead, grave), (hero.a_iActiveAnimState, hero.Owner.Position));

        hero.Revival(1, hero);
        game.Wait(0.5f);
        Assert.Equal((m_iAnimMove, hero.a_iMaxHP), (hero.a_iActiveAnimState, hero.a_iHP));
        Assert.Equal(KQ_HitResult.Pass, Bout.Strike(foe, hero));
        game.Wait(KQ_FormulaData.GetImmotalTime());
        Assert.NotEqual(KQ_HitResult.Pass, Bout.Strike(foe, hero));

        hero.SetHP(0);
        game.Wait(1);
        hero.Revival(1, hero);
        Assert.True(hero.IsDead());
    }

    [Fact]
    public void A_hero_killed_during_an_attack_does_no_more_damage()
    {
        using var game = new Bout();
        var (hero, foe) = (game.Hero, game.Dummy(InReach));
        for (int frames = 4; frames < 40; frames += 2)
        {
            game.Press(Key.J);
            game.Step(frames);
            hero.SetHP(0);
            game.Step();
            int life = foe.a_iHP;

            game.Wait(0.6f);
            hero.Revival(hero.a_iRevival + 1, hero);
            game.Wait(0.6f);

            Assert.True(life == foe.a_iHP, $"He fell {frames} frames after the key.");
        }
    }

    [Theory]
    [InlineData(KQ_AutoPlayType.use_active, new[] { 1, 11, 12, 13, 31, 32, 33 })]
    [InlineData(KQ_AutoPlayType.only_basic, new[] { 1 })]
    public void Auto_play_chains_attacks_uses_skills_and_returns_to_the_start(KQ_AutoPlayType mode, int[] used)
    {
        using var game = new Bout(KQ_ClassType.saber);
        var foe = game.Dummy(new Vector3(-9, 0, 6));
        game.Hero.a_vCharacterDB!.a_eAutoType = mode;

        var begun = game.Watch(game.Hero, 12);

        Assert.Equal(used, begun.Select(skill => int.Parse(skill.Split('/')[0]) - 200_000).Distinct().Order());
        Assert.Contains(
            "200001/0 200001/1 200001/2",
            string.Join(' ', begun.Where(skill => skill.StartsWith("200001")))
        );
        foe.SetHP(0);
        game.WaitFor(() => game.Hero.Owner.Position.Length() < 1.1f);
    }

    [Theory]
    [InlineData(13, false, false)]
    [InlineData(13, true, true)]
    [InlineData(2, true, true)]
    public void The_stick_moves_the_hero_away_from_a_target_they_run_to_or_attack(
        float distance,
        bool holdsAttack,
        bool dodges
    )
    {
        using var game = new Bout();
        game.Dummy(new Vector3(0, 0, distance));
        game.Feed.KeyDown(Key.J);
        game.Step(2);
        if (!holdsAttack)
            game.Feed.KeyUp(Key.J);
        game.Wait(0.4f);
        float from = game.Hero.Owner.Position.Z;

        game.Feed.KeyDown(Key.S);
        if (dodges)
            game.Feed.KeyDown(Key.Space);
        game.Wait(0.5f);

        Assert.InRange(game.Hero.Owner.Position.Z - from, -5, dodges ? -3 : -2);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Attacks_with_a_direction_held_hit_the_target_or_chain_without_one(bool hasTarget)
    {
        using var game = new Bout();
        var tally = new Arena.Tally(game.Dummy(hasTarget ? InReach : new Vector3(19, 0, -19)));

        game.Feed.KeyDown(Key.A);
        game.Feed.KeyDown(Key.J);

        Assert.Equal(["100001/0", "100001/1", "100001/2"], game.Watch(game.Hero, 2.1f));
        Assert.Equal(hasTarget ? 3 : 0, tally.Blows);
    }

    [Theory]
    [InlineData(KQ_ClassType.burster, 60)]
    [InlineData(KQ_ClassType.saber, 20)]
    [InlineData(KQ_ClassType.blade, 144)]
    public void Mashing_buttons_in_a_crowd_never_leaves_the_hero_stuck(KQ_ClassType kind, int framesASecond)
    {
        using var game = new Bout(kind, 2);
        Key[] keys =
        [
            Key.W,
            Key.A,
            Key.S,
            Key.D,
            Key.J,
            Key.J,
            Key.Space,
            Key.Digit1,
            Key.Digit2,
            Key.Digit3,
            Key.Digit4,
        ];
        var hero = game.Hero;
        Arena.Field.AddPack(
            new Pack
            {
                Level = "stage_10800",
                Unit = 4,
                Count = 3,
            }
        );
        Arena.Field.AddPack(
            new Pack
            {
                Level = "stage_10800",
                Unit = 11,
                Set = 1,
            }
        );
        LocalRandom.Seed(framesASecond);
        var (state, since) = (m_iAnimNone, 0f);
        for (int frame = 0; frame < 90 * framesASecond; frame++)
        {
            var key = keys[LocalRandom.Range(0, keys.Length)];
            if (LocalRandom.Value < 8f / framesASecond)
                game.Feed.KeyDown(key);
            else if (LocalRandom.Value < 30f / framesASecond)
                game.Feed.KeyUp(key);
            hero.a_iHP = hero.a_iMaxHP;
            game.Step(1, 1f / framesASecond);

            (state, since) = (
                hero.a_iActiveAnimState,
                hero.a_iActiveAnimState == state ? since + 1f / framesASecond : 0
            );
            Assert.True(since < 3 || state <= m_iAnimDash, $"State {state} does not end.");
            bool armed = hero.m_vWeapons!.Any(weapon => weapon!.Owner.Get<Collider>()!.Enabled);
            Assert.False(hero.a_iLazeAnimState < m_iAnimAttack && armed, $"A weapon is out in state {state}.");
        }

        Array.ForEach(keys, game.Feed.KeyUp);
        Arena.Field.Enabled = false;
        Scenes.FindAll<KQ_MonsterCtrl>().ToList().ForEach(monster => monster.Remove());
        game.Wait(4);
        hero.ResetPOS(Vector3.Zero);
        game.Feed.KeyDown(Key.W);
        game.Step(60);
        Assert.Equal(4.5f, hero.Owner.Position.Z, 0.05f);
    }

    [Fact]
    public void The_gamepad_moves_the_hero_and_makes_them_dodge()
    {
        using var game = new Bout();

        game.Feed.Stick = Vector2.UnitX;
        game.Wait(1);
        Assert.InRange(Vector3.Distance(game.Hero.Owner.Position, Vector3.UnitX * 4.5f), 0, 0.2f);

        game.Press(Key.PadSouth);
        Assert.Equal(m_iAnimDodge, game.Hero.a_iActiveAnimState);
    }

    [Theory]
    [InlineData(false, "burster_weapon_2")]
    [InlineData(true, "burster_weapon_6")]
    public void A_complete_imperishable_set_changes_its_weapon_model_once_unlocked(bool liberated, string pack)
    {
        using var game = new Bout();
        var record = game.Hero.a_vCharacterDB!;
        for (int part = 0; part < (int)KQ_EquipPart.count; part++)
        {
            var gear = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(2110100 + part))!;
            gear.a_eGrade = KQ_ItemGradeType.imperishability;
            record.EquipGEAR(gear);
        }

        record.m_dicAncientForce[21101] = new KQ_AncientForce(21101, bApplying: true, liberated);
        game.Hero.ResetGEARs();

        Assert.Same(
            KQ_ResMGR
                .a_inst.Load<SceneObject>("Prefabs/MeshPacks/" + pack)!
                .Get<KQ_MeshPackCtrl>()!
                .a_vMeshPack.a_vMesh,
            game.Hero.m_vMeshParts[(int)KQ_MeshPart.weapon]!.Get<Renderer>()!.Mesh
        );
    }

    [Fact]
    public void A_hero_glows_with_a_complete_set_of_one_element_until_a_piece_is_removed()
    {
        using var game = new Bout();
        var (hero, record) = (game.Hero, game.Hero.a_vCharacterDB!);
        var (whole, mixed) = (
            hero.m_vCompleteChemiFXs![(int)KQ_ElementType.Fire]!,
            hero.m_vInCompleteChemiFXs![(int)KQ_ElementType.Fire]!
        );
        var armour = hero.m_vMeshParts[(int)KQ_MeshPart.armor]!;
        for (int part = 0; part < (int)KQ_EquipPart.count; part++)
            Wear(2110100 + part);

        Assert.Equal((true, false, 2), Redress());
        Assert.Equal((true, false, 2), Redress());

        Wear(2210109);
        Assert.Equal((false, true, 2), Redress());

        record.ReleaseGEAR(KQ_EquipPart.ring);
        Assert.Equal((false, false, 1), Redress());

        void Wear(int item)
        {
            var gear = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(item))!;
            gear.a_eGrade = KQ_ItemGradeType.legend;
            record.EquipGEAR(gear);
        }

        (bool Whole, bool Mixed, int Effects) Redress()
        {
            hero.ResetGEARs();
            game.Step();
            return (whole.Active, mixed.Active, armour.Children.Count);
        }
    }

    /// <summary>Makes the hero's weapon legendary. Such a weapon has a skill, which ends each attack chain.</summary>
    private static void GivePower(KQ_CharacterDB record)
    {
        var weapon = record.GetGearItem(KQ_EquipPart.weapon)!;
        weapon.a_eGrade = KQ_ItemGradeType.legend;
        weapon.CreateItemSkill();
        weapon.UpdateSTATs();
    }
}
