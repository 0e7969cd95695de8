using static Orvane.Game.Tests.Controls;

namespace Orvane.Game.Tests;

/// <summary>Tests the stick and the action buttons on the screen, and the keys that do the same.</summary>
public sealed class StickTests : IDisposable
{
    // The stick has sixteen directions, clockwise from the top.
    private const int Up = 0;
    private const int JustRightOfUp = 1;
    private const int Right = 4;
    private const int DownRight = 6;
    private const int Down = 8;
    private const int Left = 12;
    private const int JustLeftOfUp = 15;
    private const int NoDirection = KQ_JoystickCtrl.m_iDirectionNone;

    private static readonly Vector2 CentreOfFixedStick = new(-504, -200);

    /// <summary>A place to the left of the hero, who is in the middle of the screen.</summary>
    private static readonly Vector2 NothingToClick = new(-200, -100);

    private readonly ControlsClient game = new();

    private KQ_JoystickCtrl Stick => game.Stick;

    private Vector2 AttackButton => PlaceOf("Attack");

    private KQ_SkillBase FirstSkill => game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!;

    public void Dispose() => game.Dispose();

    /// <summary>Angles are in degrees, clockwise from the top.</summary>
    [Theory]
    [InlineData(0, Up)]
    [InlineData(90, Right)]
    [InlineData(180, Down)]
    [InlineData(-180, Down)]
    [InlineData(-90, Left)]
    [InlineData(-20, JustLeftOfUp)]
    public void Stick_angles_snap_to_the_nearest_of_sixteen_directions(float angle, int expectedDirection) =>
        Assert.Equal(expectedDirection, Stick.CalcDIR(angle));

    [Fact]
    public void Halfway_between_two_directions_a_stick_angle_snaps_clockwise()
    {
        // There are sixteen directions in 360 degrees.
        const float halfway = 360 / 16f / 2;

        Assert.Equal(Up, Stick.CalcDIR(halfway - 0.05f));
        Assert.Equal(JustRightOfUp, Stick.CalcDIR(halfway));
        Assert.Equal(Up, Stick.CalcDIR(-halfway));
    }

    /// <summary>A floating stick has no fixed place on the screen.</summary>
    [Fact]
    public void A_floating_stick_is_shown_only_while_the_player_touches_the_screen()
    {
        var finger = new Vector2(-400, -100);
        Assert.False(Stick.m_vJoystick!.Active);

        game.InputQueue.TouchDown(finger);
        game.Step();
        Assert.True(Stick.m_vJoystick.Active);

        game.InputQueue.TouchUp(finger);
        game.Step();
        Assert.False(Stick.m_vJoystick.Active);
    }

    /// <summary>The head of the stick is the part that moves. The centre stays where the touch began.</summary>
    [Fact]
    public void The_head_of_a_floating_stick_follows_the_finger_around_the_centre()
    {
        var centre = new Vector2(-400, -100);
        game.InputQueue.TouchDown(centre);

        // Positions are in pixels to the right of the centre.
        AssertFloatingStick(centre, fingerAt: 0, headAt: 0, NoDirection);

        // The head follows the finger only up to a limit.
        AssertFloatingStick(centre, fingerAt: 200, headAt: Stick.m_fBound, Right);

        // When the finger comes back, the head is under it again.
        AssertFloatingStick(centre, fingerAt: 12, headAt: 12, Right);

        // Less than ten pixels away from the centre, the stick gives no direction.
        AssertFloatingStick(centre, fingerAt: 9, headAt: 9, NoDirection);
        AssertFloatingStick(centre, fingerAt: -30, headAt: -30, Left);

        // Without the finger, the hero stops.
        game.InputQueue.TouchUp(centre);
        game.Step();
        Assert.Equal(NoDirection, Stick.a_iDIR);
    }

    /// <summary>For example, the game turns a hero towards a target.</summary>
    [Fact]
    public void The_game_can_turn_a_hero_only_while_the_player_does_not_move_them()
    {
        // The player runs to the left, so the game cannot turn the hero to the right.
        game.Hold(RunWest);
        TurnHero(Right);
        Assert.Equal(FacingOf(Left), Stick.a_iLocalDIR);

        // The hero stops, and still looks to the left.
        game.InputQueue.KeyUp(RunWest);
        game.Step();
        Assert.Equal(FacingOf(Left), Stick.a_iLocalDIR);

        // Now the game can turn the hero.
        TurnHero(Right);
        Assert.Equal(FacingOf(Right), Stick.a_iLocalDIR);
    }

    [Fact]
    public void A_finger_on_the_stick_overrides_the_keys_until_it_is_lifted()
    {
        Stick.ResetStickFixed(isFixed: true);
        game.Hold(RunWest);

        // The finger is above the centre of the stick, and a little to the right.
        game.InputQueue.TouchDown(CentreOfFixedStick + new Vector2(12, 30));

        // A second finger is ignored.
        game.InputQueue.TouchDown(CentreOfFixedStick - new Vector2(0, 40), finger: 1);
        game.Step();
        Assert.Equal(JustRightOfUp, Stick.a_iDIR);

        // The player still holds the key, so the hero runs to the left again.
        game.InputQueue.TouchUp(CentreOfFixedStick);
        game.Step();
        Assert.Equal(Left, Stick.a_iDIR);
    }

    [Fact]
    public void Without_a_finger_on_the_screen_the_hero_follows_the_keys_or_the_gamepad()
    {
        Stick.ResetStickFixed(isFixed: true);

        game.Hold(RunWest);
        Assert.Equal(Left, Stick.a_iDIR);

        // The stick on the screen shows the direction of the key.
        Assert.Equal(-Stick.m_fBound, Stick.m_vHead!.LocalPosition.X);

        // The player releases the key, and uses the stick of the gamepad.
        game.InputQueue.KeyUp(RunWest);
        game.InputQueue.Stick = new Vector2(0.5f, -0.5f);
        game.Step();
        Assert.Equal(DownRight, Stick.a_iDIR);
        Assert.Equal(FacingOf(DownRight), Stick.a_iLocalDIR);
    }

    [Fact]
    public void The_movement_hint_disappears_once_the_player_moves()
    {
        // Show the hint.
        Stick.MoveHand();
        game.Step();
        Assert.True(Stick.m_vJoystickFX!.Active);

        game.Hold(RunWest);
        Assert.False(Stick.m_vJoystickFX.Active);
    }

    /// <summary>The hint explains to new players how they move the hero.</summary>
    [Fact]
    public void The_movement_hint_explains_the_keys_until_the_player_uses_a_touch_screen()
    {
        // Show the hint.
        Stick.MoveHand();
        game.Step();
        Assert.NotNull(game.Find("lessonKeys"));
        Assert.Null(game.Find("lessonStick"));

        // Finger 0 could also be the mouse, but finger 1 needs a touch screen.
        game.InputQueue.TouchDown(Vector2.Zero, finger: 1);
        game.Step(2);
        Assert.Null(game.Find("lessonKeys"));
        Assert.NotNull(game.Find("lessonStick"));
    }

    /// <summary>A fixed stick is always shown. Any other stick appears when the player touches the screen.</summary>
    [Fact]
    public void The_setting_for_a_fixed_stick_applies_only_to_stages()
    {
        using var client = new ControlsClient(hasFixedStick: true);
        Assert.True(client.Stick.m_vJoystick!.Active);

        // This scene is no stage.
        client.GoTo("dev_dialogs");
        var stickOfOtherScene = KQ_UIBase.a_vCurrentUI!.AddItem<KQ_JoystickCtrl>(KQ_Constant.m_strJoystickUI, null)!;
        Assert.False(stickOfOtherScene.m_vJoystick!.Active);
    }

    [Fact]
    public void A_stick_that_is_switched_off_ignores_a_finger_that_was_already_on_it()
    {
        game.InputQueue.TouchDown(CentreOfFixedStick);
        game.Step();
        Stick.EnableJoystickCtrl(bEnable: false);

        // The finger moves to the right. Usually, the hero would run there.
        game.InputQueue.Move(CentreOfFixedStick + new Vector2(50, 0));
        game.Step();

        Assert.Equal(NoDirection, Stick.a_iDIR);
    }

    [Fact]
    public void Keys_and_skill_buttons_do_nothing_while_the_stick_is_switched_off()
    {
        Stick.EnableJoystickCtrl(bEnable: false);
        game.Hold(RunNorth);
        game.Hold(Attack);

        Assert.Equal(NoDirection, Stick.a_iDIR);
        Assert.False(IsRequested("Attack"));
        Assert.False(game.CanTap("skill1/skill"));

        // When the stick is on again, the hero runs at once, because the player still holds the key.
        Stick.EnableJoystickCtrl(bEnable: true);
        game.Step();
        Assert.Equal(Up, Stick.a_iDIR);
        Assert.True(game.CanTap("skill1/skill"));
    }

    [Fact]
    public void Held_keys_are_released_when_a_popup_takes_the_keyboard()
    {
        game.Hold(RunNorth);
        game.Hold(Attack);

        // From now on, the keys belong to the popup.
        KQ_JoystickCtrl.a_bEnableKeyINPUT = false;
        game.Step();

        // The player still holds both keys, but the hero neither runs nor attacks.
        Assert.Equal(NoDirection, Stick.a_iDIR);
        Assert.False(IsHeldDown("Attack"));
    }

    /// <summary>A tap also counts if the hero is still busy for a moment.</summary>
    [Theory]
    [InlineData("Attack", "attack", Attack, Key.PadWest)]
    [InlineData("Dodge", "dodge", Dodge, Key.PadSouth)]
    public void A_tap_is_remembered_for_a_fifth_of_a_second(string action, string button, Key key, Key gamepadButton)
    {
        game.Tap(button);
        AssertIsRememberedFor(0.2f, action);

        game.Press(key);
        AssertIsRememberedFor(0.2f, action);

        game.Press(gamepadButton);
        AssertIsRememberedFor(0.2f, action);
    }

    /// <summary>The hero may be lying on the ground, or the cooldown may be almost over.</summary>
    [Theory]
    [InlineData("Skill1", "skill1/skill", Skill1, Key.PadNorth)]
    [InlineData("Skill2", "skill2/skill", Skill2, Key.PadEast)]
    [InlineData("Skill3", "skill3/skill", Skill3, Key.PadLeftShoulder)]
    public void A_tap_on_the_key_of_a_skill_is_remembered_for_two_seconds(
        string action,
        string button,
        Key key,
        Key gamepadButton
    )
    {
        game.Press(key);
        AssertIsRememberedFor(2, action);

        game.Press(gamepadButton);
        AssertIsRememberedFor(2, action);

        // This is the button on the screen.
        game.Tap(button);
        AssertIsRememberedFor(0.2f, action);
    }

    /// <summary>A short tap is forgotten after a fifth of a second.</summary>
    [Fact]
    public void A_held_attack_button_is_remembered_until_the_hero_has_attacked()
    {
        game.Hold(Attack);
        game.Wait(1);
        Assert.True(IsRequested("Attack"));

        // The hero has attacked.
        Stick.ResetTouched("Attack");
        game.Step();
        Assert.False(IsRequested("Attack"));

        // The player still holds the button, but that does not count as a second request.
        Assert.True(IsHeldDown("Attack"));
    }

    [Fact]
    public void A_held_key_must_be_pressed_again_after_the_game_has_released_all_buttons()
    {
        game.Hold(Attack);

        // The game releases all buttons, for example at the end of a fight. The player still holds the key, which must
        // not press its button again in the next frame.
        Stick.ReleaseALL();
        game.Step(3);
        Assert.False(IsHeldDown("Attack"));

        // The player releases the key, and presses it again.
        game.InputQueue.KeyUp(Attack);
        game.Step();
        game.Hold(Attack);
        Assert.True(IsRequested("Attack"));
    }

    [Fact]
    public void A_held_attack_key_attacks_again_after_a_skill()
    {
        // The attack button is off while the hero uses the skill.
        game.Hold(Attack);
        StartFirstSkill();
        game.Wait(0.5f);
        Assert.False(IsRequested("Attack"));

        EndSkill();
        game.Wait(0.1f);
        Assert.True(IsRequested("Attack"));
    }

    /// <summary>A held key repeats attacks, but each use of a skill needs a new press.</summary>
    [Fact]
    public void A_held_skill_key_does_not_use_the_skill_again_after_its_cooldown()
    {
        game.Hold(Skill1);
        StartFirstSkill();
        game.Wait(0.5f);
        EndSkill();

        // The cooldown takes ten seconds.
        game.Wait(12);
        Assert.False(IsRequested("Skill1"));
    }

    [Fact]
    public void An_attack_key_released_while_the_stick_is_off_does_not_attack_afterwards()
    {
        game.Hold(Attack);
        game.Wait(1);

        // The player releases the key while the stick is off. Then the stick is switched on again.
        Stick.EnableJoystickCtrl(bEnable: false);
        game.InputQueue.KeyUp(Attack);
        game.Step();
        Stick.EnableJoystickCtrl(bEnable: true);
        game.Step(2);

        Assert.False(IsRequested("Attack"));
    }

    /// <summary>During a skill, the attack button is off.</summary>
    [Fact]
    public void A_finger_that_stays_on_the_attack_button_during_a_skill_attacks_afterwards()
    {
        game.InputQueue.TouchDown(AttackButton, finger: 1);
        game.Step();
        StartFirstSkill();
        game.Wait(1);
        Assert.False(IsHeldDown("Attack"));

        EndSkill();
        game.Wait(0.1f);
        Assert.True(IsHeldDown("Attack"));

        game.InputQueue.TouchUp(AttackButton, finger: 1);
        game.Wait(0.5f);
        Assert.False(IsHeldDown("Attack"));
    }

    [Fact]
    public void A_finger_that_touches_the_attack_button_during_a_skill_attacks_afterwards()
    {
        StartFirstSkill();
        game.Wait(0.5f);
        game.InputQueue.TouchDown(AttackButton, finger: 1);
        game.Wait(0.5f);
        Assert.False(IsHeldDown("Attack"));

        EndSkill();
        game.Wait(0.1f);
        Assert.True(IsHeldDown("Attack"));

        game.InputQueue.TouchUp(AttackButton, finger: 1);
        game.Wait(0.5f);
        Assert.False(IsHeldDown("Attack"));
    }

    /// <summary>Players click on the enemies, wherever they are.</summary>
    [Fact]
    public void The_left_mouse_button_attacks_until_it_is_released()
    {
        game.InputQueue.TouchDown(NothingToClick);
        game.Wait(1);
        Assert.True(IsHeldDown("Attack"));

        // The mouse may move over the controls meanwhile.
        game.InputQueue.Move(PlaceOf("Dodge"));
        game.Wait(1);
        Assert.True(IsHeldDown("Attack"));

        game.InputQueue.TouchUp(PlaceOf("Dodge"));
        game.Wait(0.5f);
        Assert.False(IsHeldDown("Attack"));
        Assert.False(IsRequested("Dodge"));
    }

    [Fact]
    public void The_left_mouse_button_does_not_attack_if_it_was_pressed_on_another_control()
    {
        // This button is disabled, but still visible.
        game.Hero.StartDodgeCooldown();
        game.Step();

        foreach (var control in new[] { PlaceOf("Dodge"), PlaceOf("Skill1"), CentreOfFixedStick })
        {
            game.InputQueue.TouchDown(control);
            game.InputQueue.Move(NothingToClick);
            game.Step();
            Assert.False(IsRequested("Attack"));

            game.InputQueue.TouchUp(NothingToClick);
            game.Step();
        }
    }

    [Fact]
    public void A_finger_attacks_only_on_the_attack_button()
    {
        game.InputQueue.TouchDown(NothingToClick, finger: 1);
        game.Step();
        Assert.False(IsRequested("Attack"));

        game.InputQueue.TouchDown(AttackButton, finger: 2);
        game.Step();
        Assert.True(IsRequested("Attack"));
    }

    [Fact]
    public void An_empty_skill_slot_looks_empty_and_ignores_its_key()
    {
        // This hero has no ancient skill, which belongs in the fourth slot.
        game.Press(AncientSkill);

        Assert.False(IsRequested("Skill4"));
        Assert.True(IsShown("skill4/empty"));
        Assert.False(IsShown("skill4/skill"));
    }

    [Fact]
    public void During_a_skill_all_other_buttons_are_disabled()
    {
        StartFirstSkill();
        game.Wait(0.5f);

        Assert.True(IsShown("skill2/grey"));
        Assert.False(game.CanTap("attack"));

        // The button of the skill itself shows the cooldown instead.
        Assert.False(IsShown("skill1/grey"));
    }

    [Fact]
    public void A_skill_button_that_is_tapped_on_the_screen_during_a_skill_is_not_used_after_it()
    {
        StartFirstSkill();
        game.Wait(0.5f);

        game.TapAt(PlaceOf("Skill2"));
        EndSkill();
        game.Wait(0.1f);

        Assert.False(IsRequested("Skill2"));
    }

    [Fact]
    public void A_skill_key_that_is_tapped_early_in_the_cooldown_does_nothing_after_it()
    {
        // The cooldown takes ten seconds.
        UseFirstSkill();
        game.Wait(7.5f);

        game.Press(Skill1);
        game.Wait(3);

        Assert.False(IsRequested("Skill1"));
    }

    [Fact]
    public void A_player_who_taps_a_skill_key_all_the_time_uses_the_skill_as_soon_as_its_cooldown_is_over()
    {
        game.Press(Skill1);
        UseFirstSkill();
        while (!game.CanTap("skill1/skill"))
        {
            game.Press(Skill1);
            game.Wait(0.2f);
        }

        Assert.True(IsRequested("Skill1"));
    }

    [Fact]
    public void A_skill_on_cooldown_shows_the_remaining_time_and_cannot_be_used()
    {
        // The cooldown takes ten seconds, so 7.5 are left. The button rounds them up.
        StartFirstSkill();
        game.Wait(2.5f);

        Assert.Equal("8", game.TextOf("skill1/seconds"));
        Assert.Equal(0.75f, Fill("skill1/cooldown"), 0.02f);

        game.Press(Skill1);
        Assert.False(IsRequested("Skill1"));
    }

    /// <summary>
    /// A skill can be used after its cooldown of ten seconds. If the player waits longer, the skill charges for six
    /// seconds, which raises its damage.
    /// </summary>
    [Fact]
    public void After_its_cooldown_a_skill_charges_for_six_seconds()
    {
        const int cooldown = 10;
        const int halfOfCharging = 3;
        const string gaugeOfWholeCharge = "skill1/real";
        const string gaugeOfFirstFifth = "skill1/basic";
        UseFirstSkill();

        // The cooldown is over, and half of the charge is reached.
        game.Wait(cooldown + halfOfCharging);
        Assert.True(game.CanTap("attack"));
        Assert.True(game.CanTap("skill1/skill"));
        Assert.False(IsShown("skill1/charged"));
        Assert.Equal(0.5f, Fill(gaugeOfWholeCharge), 0.02f);

        // The first fifth of the charge does not raise the damage yet. Its gauge ends at 0.2.
        Assert.Equal(0.2f, Fill(gaugeOfFirstFifth), 0.02f);

        // The charge is complete. An effect replaces the gauge.
        game.Wait(halfOfCharging + 0.1f);
        Assert.True(IsShown("skill1/charged"));
        Assert.False(IsShown(gaugeOfWholeCharge));
        Assert.False(IsShown("skill1/seconds"));
    }

    [Fact]
    public void The_dodge_button_is_disabled_during_the_cooldown()
    {
        // The cooldown takes two seconds.
        game.Hero.StartDodgeCooldown();

        // The last tenth of a second is left. The button rounds it up.
        game.Wait(1.9f);
        Assert.Equal("1", game.TextOf("dodgeSeconds"));
        Assert.False(game.CanTap("dodge"));

        game.Wait(0.2f);
        Assert.True(game.CanTap("dodge"));
    }

    private enum SkillButton
    {
        Hidden,
        Locked,
        Highlighted,
        Normal,
    }

    [Fact]
    public void The_tutorial_unlocks_attacks_first_and_skills_later()
    {
        const KQ_SkillSLOT attack = KQ_SkillSLOT.basic_attack;
        const KQ_SkillSLOT skill = KQ_SkillSLOT.skill_Stun;

        // First, the player only learns to move.
        Assert.Equal(SkillButton.Hidden, ButtonDuring(KQ_TutorialStageType.Tutorial_move, attack));
        Assert.Equal(SkillButton.Hidden, ButtonDuring(KQ_TutorialStageType.Tutorial_move, skill));

        // The next step explains attacks.
        Assert.Equal(SkillButton.Highlighted, ButtonDuring(KQ_TutorialStageType.Tutorial_attack, attack));
        Assert.Equal(SkillButton.Locked, ButtonDuring(KQ_TutorialStageType.Tutorial_attack, skill));

        // The last step explains skills.
        Assert.Equal(SkillButton.Normal, ButtonDuring(KQ_TutorialStageType.Tutorial_useskill, attack));
        Assert.Equal(SkillButton.Highlighted, ButtonDuring(KQ_TutorialStageType.Tutorial_useskill, skill));
    }

    /// <summary>The value "count" stands for no step of the tutorial.</summary>
    [Fact]
    public void Outside_of_the_tutorial_the_skill_buttons_are_unlocked() =>
        Assert.Equal(SkillButton.Normal, ButtonDuring(KQ_TutorialStageType.count, KQ_SkillSLOT.skill_Stun));

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void The_controls_allocate_no_memory_during_a_fight()
    {
        // The hero runs and attacks. They have lost health, so they could also drink a potion.
        game.Stage.AddPotion(owned: 1234, KQ_StageType.subjugate, allowedUses: 5);
        game.Hero.MissingHealth = QuietHero.FullHealth / 2;
        game.Hold(RunNorth);
        game.Hold(Attack);

        // The first cooldown of a skill creates texts, which the next one uses again.
        var thirdSkill = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_Stun)!;
        thirdSkill.Invoke(game.Hero);
        game.Wait(12);

        thirdSkill.Invoke(game.Hero);
        Assert.Equal(0, game.BytesAllocatedInFrames(150));

        // The cooldown was counting down all the time.
        Assert.True(IsShown("skill3/seconds"));
    }

    /// <summary>Moves the finger, and checks where the head of the stick is then.</summary>
    private void AssertFloatingStick(Vector2 centre, float fingerAt, float headAt, int direction)
    {
        game.InputQueue.Move(centre + Vector2.UnitX * fingerAt);
        game.Step();
        Assert.Equal(direction, Stick.a_iDIR);
        Assert.Equal(centre.X + headAt, Stick.m_vHead!.Position.X, 0.01f);
    }

    private void StartFirstSkill()
    {
        FirstSkill.Invoke(game.Hero);
        game.Hero.Skill = FirstSkill;
    }

    /// <summary>Uses the first skill for one frame, after which its cooldown runs.</summary>
    private void UseFirstSkill()
    {
        StartFirstSkill();
        game.Step();
        EndSkill();
    }

    private void EndSkill() => game.Hero.Skill = null;

    /// <summary>Turns the hero as the game does, and not the player.</summary>
    private void TurnHero(int direction) => Stick.a_iLocalDIR = FacingOf(direction);

    /// <summary>True if the player has pressed the button, and the hero has not acted on it yet.</summary>
    private bool IsRequested(string action) => Stick.GetTouched(action);

    private void AssertIsRememberedFor(float seconds, string action)
    {
        game.Wait(seconds - 0.1f);
        Assert.True(IsRequested(action));

        game.Wait(0.15f);
        Assert.False(IsRequested(action));
        Assert.False(IsHeldDown(action));
    }

    /// <summary>Where the button of an action is on the screen.</summary>
    private Vector2 PlaceOf(string action) => Stick.GetButtonCtrl(action)!.Owner.Get<Widget>()!.ScreenBounds.Centre;

    private bool IsHeldDown(string action) => Stick.GetPressed(action);

    /// <summary>Shows the button of a slot as in a step of the tutorial, and returns how it looks.</summary>
    private SkillButton ButtonDuring(KQ_TutorialStageType step, KQ_SkillSLOT slot)
    {
        var skill = game.Hero.a_vCharacterDB!.a_vSkillSLOTs[(int)slot]!;
        var button = Stick.m_vButton![(int)slot]!;
        Stick.ResetPad(step, slot, skill);

        // The skill itself is locked together with its button.
        bool isLocked = button.m_vLock!.Active;
        Assert.Equal(isLocked, skill.a_UseTutorial);

        return !button.Owner.ActiveInTree ? SkillButton.Hidden
            : isLocked ? SkillButton.Locked
            : button.m_vTutorialFX!.Active ? SkillButton.Highlighted
            : SkillButton.Normal;
    }

    /// <summary>Returns how the game stores that the hero looks in a direction of the stick.</summary>
    private static int FacingOf(int direction) => direction * KQ_JoystickCtrl.FacingSteps / 16;

    private bool IsShown(string widget) => game.Find(widget) != null;

    private float Fill(string widget) => game.Widget(widget).Get<Sprite>()!.Fill;
}
