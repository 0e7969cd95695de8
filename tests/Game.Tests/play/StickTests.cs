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

    /// <summary>Where the middle of a fixed stick is on the screen.</summary>
    private static readonly Vector2 FixedPlace = new(-504, -200);

    private readonly ControlsClient game = new();

    private KQ_JoystickCtrl Stick => game.Stick;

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

    [Fact]
    public void A_floating_stick_appears_under_the_finger_and_keeps_its_centre()
    {
        var start = new Vector2(-400, -100);
        Assert.False(Stick.m_vJoystick!.Active);
        game.Feed.TouchDown(start);

        MoveFinger(0);
        Assert.True(Stick.m_vJoystick.Active);
        AssertStick(NoDirection, headAt: 0);

        // The head of the stick follows the finger only up to its limit.
        MoveFinger(200);
        AssertStick(Right, headAt: Stick.m_fBound);
        MoveFinger(12);
        AssertStick(Right, headAt: 12);

        // Close to the centre, the stick gives no direction.
        MoveFinger(9);
        AssertStick(NoDirection, headAt: 9);
        MoveFinger(-30);
        AssertStick(Left, headAt: -30);

        // The stick disappears with the finger.
        game.Feed.TouchUp(start);
        game.Step();
        Assert.False(Stick.m_vJoystick.Active);
        Assert.Equal(NoDirection, Stick.a_iDIR);

        void MoveFinger(int pixelsToTheRight)
        {
            game.Feed.Move(start + Vector2.UnitX * pixelsToTheRight);
            game.Step();
        }

        void AssertStick(int direction, float headAt)
        {
            Assert.Equal(direction, Stick.a_iDIR);
            Assert.Equal(start.X + headAt, Stick.m_vHead!.Position.X, 0.01f);
        }
    }

    [Fact]
    public void The_hero_keeps_looking_in_the_last_direction_and_can_be_turned_only_while_standing()
    {
        const int otherFacing = 7;

        // The local direction says where the hero looks. While the hero runs, the game cannot change it.
        game.Hold(RunWest);
        Stick.a_iLocalDIR = otherFacing;
        Assert.Equal(FacingOf(Left), Stick.a_iLocalDIR);

        // The hero stops, and still looks to the left.
        game.Feed.KeyUp(RunWest);
        game.Step();
        Assert.Equal(FacingOf(Left), Stick.a_iLocalDIR);

        // Now the game can turn the hero, for example towards a target.
        Stick.a_iLocalDIR = otherFacing;
        Assert.Equal(otherFacing, Stick.a_iLocalDIR);
    }

    [Fact]
    public void Touch_overrides_keyboard_and_gamepad_until_the_finger_is_lifted()
    {
        Stick.ResetStickFixed(isFixed: true);

        // The stick on the screen shows the direction of the keys.
        game.Hold(RunWest);
        Assert.Equal(Left, Stick.a_iDIR);
        Assert.Equal(-Stick.m_fBound, Stick.m_vHead!.LocalPosition.X);

        // Only the first finger counts.
        game.Feed.TouchDown(FixedPlace + new Vector2(12, 30));
        game.Feed.TouchDown(FixedPlace - new Vector2(0, 40), finger: 1);
        game.Step();
        Assert.Equal(JustRightOfUp, Stick.a_iDIR);

        // Without a finger, the key counts again, which the player still holds.
        game.Feed.TouchUp(FixedPlace);
        game.Step();
        Assert.Equal(Left, Stick.a_iDIR);

        // Without a finger or a key, the stick of the gamepad counts.
        game.Feed.KeyUp(RunWest);
        game.Feed.Stick = new Vector2(0.5f, -0.5f);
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

    [Fact]
    public void The_movement_hint_shows_keys_or_a_stick_on_touch_screens()
    {
        // Show the hint.
        Stick.MoveHand();
        game.Step();
        Assert.NotNull(game.Find("lessonKeys"));
        Assert.Null(game.Find("lessonStick"));

        // With the first touch, the game knows that the device has a touch screen.
        game.Feed.TouchDown(Vector2.Zero, finger: 1);
        game.Step(2);
        Assert.Null(game.Find("lessonKeys"));
        Assert.NotNull(game.Find("lessonStick"));
    }

    [Fact]
    public void The_fixed_stick_setting_applies_only_to_stages()
    {
        using var client = new ControlsClient(hasFixedStick: true);
        Assert.True(client.Stick.m_vJoystick!.Active);

        // Outside of stages, the stick is hidden until the player touches the screen.
        client.GoTo("dev_dialogs");
        var stickOfOtherScreen = KQ_UIBase.a_vCurrentUI!.AddItem<KQ_JoystickCtrl>(KQ_Constant.m_strJoystickUI, null)!;
        Assert.False(stickOfOtherScreen.m_vJoystick!.Active);
    }

    [Fact]
    public void A_stick_that_is_switched_off_under_the_finger_stays_off()
    {
        game.Feed.TouchDown(FixedPlace);
        game.Step();

        // The finger stays on the screen, and moves to the right.
        Stick.EnableJoystickCtrl(bEnable: false);
        game.Feed.Move(FixedPlace + new Vector2(50, 0));
        game.Step();

        Assert.Equal(NoDirection, Stick.a_iDIR);
    }

    [Fact]
    public void A_stick_that_is_switched_off_also_ignores_keys_and_skill_buttons()
    {
        Stick.EnableJoystickCtrl(bEnable: false);
        game.Hold(RunNorth);
        game.Hold(Attack);
        Assert.Equal(NoDirection, Stick.a_iDIR);
        Assert.False(Stick.GetTouched("Attack"));
        Assert.False(game.CanTap("skill1/skill"));

        // The player still holds the keys.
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
        Assert.False(Stick.GetPressed("Attack"));
    }

    /// <summary>
    /// "Pressed" means that a button is held down. "Touched" means that the hero still has to act on it.
    /// </summary>
    [Theory]
    [InlineData("Attack", "attack", Attack, Key.PadWest)]
    [InlineData("Skill1", "skill1/skill", Skill1, Key.PadNorth)]
    [InlineData("Skill2", "skill2/skill", Skill2, Key.PadEast)]
    [InlineData("Skill3", "skill3/skill", Skill3, Key.PadLeftShoulder)]
    [InlineData("Dodge", "dodge", Dodge, Key.PadSouth)]
    public void A_tap_is_remembered_for_a_fifth_of_a_second(string action, string button, Key key, Key gamepadButton)
    {
        game.Tap(button);
        AssertIsRemembered();

        game.Press(key);
        AssertIsRemembered();

        game.Press(gamepadButton);
        AssertIsRemembered();

        void AssertIsRemembered()
        {
            game.Wait(0.1f);
            Assert.True(Stick.GetTouched(action));
            Assert.False(Stick.GetPressed(action));

            game.Wait(0.15f);
            Assert.False(Stick.GetTouched(action));
        }
    }

    /// <summary>
    /// "Pressed" means that a button is held down. "Touched" means that the hero still has to act on it.
    /// </summary>
    [Fact]
    public void A_held_button_stays_active_until_the_hero_has_used_it()
    {
        game.Hold(Attack);
        game.Wait(1);
        Assert.True(Stick.GetTouched("Attack"));

        // The hero has attacked.
        Stick.ResetTouched("Attack");
        game.Step();
        Assert.False(Stick.GetTouched("Attack"));
        Assert.True(Stick.GetPressed("Attack"));
    }

    /// <summary>
    /// "Pressed" means that a button is held down. "Touched" means that the hero still has to act on it.
    /// </summary>
    [Fact]
    public void After_all_buttons_were_released_by_the_game_a_held_key_needs_a_new_press()
    {
        game.Hold(Attack);

        // The game releases all buttons, but the player still holds the key.
        Stick.ReleaseALL();
        game.Step(3);
        Assert.False(Stick.GetPressed("Attack"));

        game.Feed.KeyUp(Attack);
        game.Step();
        game.Hold(Attack);
        Assert.True(Stick.GetTouched("Attack"));
    }

    [Fact]
    public void A_held_attack_resumes_after_a_skill_but_a_held_skill_does_not_repeat()
    {
        // The player holds both keys all the time.
        game.Hold(Attack);
        game.Hold(Skill1);
        StartFirstSkill();
        game.Wait(0.5f);
        Assert.False(Stick.GetTouched("Attack"));

        // The skill ends.
        game.Hero.Skill = null;
        game.Wait(0.1f);
        Assert.True(Stick.GetTouched("Attack"));

        // The cooldown of the skill ends in the meantime.
        game.Wait(12);
        Assert.False(Stick.GetTouched("Skill1"));
    }

    [Fact]
    public void An_attack_key_released_while_the_stick_is_off_does_not_attack_afterwards()
    {
        game.Hold(Attack);
        game.Wait(1);

        // The player releases the key while the stick is off. Then the stick is switched on again.
        Stick.EnableJoystickCtrl(bEnable: false);
        game.Feed.KeyUp(Attack);
        game.Step();
        Stick.EnableJoystickCtrl(bEnable: true);
        game.Step(2);

        Assert.False(Stick.GetTouched("Attack"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_finger_on_the_attack_button_after_a_skill_attacks_until_it_is_lifted(bool comesDownDuringSkill)
    {
        var attackButton = Stick.GetButtonCtrl("Attack")!.Owner.Get<Widget>()!.ScreenBounds.Centre;

        // The attack button does nothing during a skill, whether the finger was there before or not.
        if (!comesDownDuringSkill)
            game.Feed.TouchDown(attackButton, finger: 1);
        game.Step();
        StartFirstSkill();
        game.Wait(0.5f);
        if (comesDownDuringSkill)
            game.Feed.TouchDown(attackButton, finger: 1);
        game.Wait(0.5f);
        Assert.False(Stick.GetPressed("Attack"));

        // The skill ends, and the finger is still on the button.
        game.Hero.Skill = null;
        game.Wait(0.1f);
        Assert.True(Stick.GetPressed("Attack"));

        game.Feed.TouchUp(attackButton, finger: 1);
        game.Wait(0.5f);
        Assert.False(Stick.GetPressed("Attack"));
    }

    [Fact]
    public void An_empty_skill_slot_looks_empty_and_ignores_its_key()
    {
        // This hero has no ancient skill, which belongs in the fourth slot.
        game.Press(AncientSkill);

        Assert.False(Stick.GetTouched("Skill4"));
        Assert.True(IsShown("skill4/empty"));
        Assert.False(IsShown("skill4/skill"));
    }

    [Fact]
    public void During_a_skill_the_other_buttons_are_disabled_and_its_own_shows_the_cooldown()
    {
        StartFirstSkill();
        game.Wait(2.5f);

        // The player tries to use the skill again.
        game.Press(Skill1);

        Assert.False(Stick.GetTouched("Skill1"));

        // Of the cooldown of ten seconds, 7.5 are left.
        Assert.Equal("8", game.TextOf("skill1/seconds"));
        Assert.Equal(0.75f, Fill("skill1/cooldown"), 0.02f);
        Assert.False(IsShown("skill1/grey"));
        Assert.True(IsShown("skill2/grey"));
        Assert.False(game.CanTap("attack"));
    }

    [Fact]
    public void After_its_cooldown_a_skill_can_be_used_and_charges_until_it_glows()
    {
        StartFirstSkill();
        game.Wait(0.1f);
        game.Hero.Skill = null;

        // Three seconds after the cooldown of ten seconds, half of the charge is there.
        game.Wait(10 + 3 - 0.1f);
        Assert.True(game.CanTap("attack"));
        Assert.True(game.CanTap("skill1/skill"));
        Assert.False(IsShown("skill1/charged"));

        // One gauge ends at a fifth of the charge, from which on the damage rises. The other shows the whole charge.
        Assert.Equal(0.2f, Fill("skill1/basic"), 0.02f);
        Assert.Equal(0.5f, Fill("skill1/real"), 0.02f);

        // Three seconds later, the charge is complete.
        game.Wait(3.1f);
        Assert.True(IsShown("skill1/charged"));
        Assert.False(IsShown("skill1/real"));
        Assert.False(IsShown("skill1/seconds"));
    }

    [Fact]
    public void The_dodge_button_is_disabled_during_the_cooldown()
    {
        // The cooldown takes two seconds.
        game.Hero.StartDodgeCooldown();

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

        // The steps of the tutorial are moving, attacks, and skills, in this order.
        Assert.Equal(SkillButton.Hidden, ButtonDuring(KQ_TutorialStageType.Tutorial_move, attack));
        Assert.Equal(SkillButton.Hidden, ButtonDuring(KQ_TutorialStageType.Tutorial_move, skill));

        Assert.Equal(SkillButton.Highlighted, ButtonDuring(KQ_TutorialStageType.Tutorial_attack, attack));
        Assert.Equal(SkillButton.Locked, ButtonDuring(KQ_TutorialStageType.Tutorial_attack, skill));

        Assert.Equal(SkillButton.Normal, ButtonDuring(KQ_TutorialStageType.Tutorial_useskill, attack));
        Assert.Equal(SkillButton.Highlighted, ButtonDuring(KQ_TutorialStageType.Tutorial_useskill, skill));
    }

    /// <summary>The value "count" stands for no step of the tutorial.</summary>
    [Fact]
    public void Outside_of_the_tutorial_the_skill_buttons_are_unlocked() =>
        Assert.Equal(SkillButton.Normal, ButtonDuring(KQ_TutorialStageType.count, KQ_SkillSLOT.skill_Stun));

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void Moving_with_a_skill_on_cooldown_and_a_potion_ready_allocates_nothing()
    {
        game.Stage.AddPotion(owned: 1234, KQ_StageType.subjugate, allowedUses: 5);
        game.Hero.MissingHealth = QuietHero.FullHealth / 2;
        var skill = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_Stun)!;
        game.Hold(RunNorth);
        game.Hold(Attack);

        // The first cooldown creates the texts that the second one uses again.
        skill.Invoke(game.Hero);
        game.Wait(12);
        skill.Invoke(game.Hero);

        // These frames allocate no memory, although the cooldown is counting down.
        Assert.Equal(0, game.BytesOfFrames(150));
        Assert.True(IsShown("skill3/seconds"));
    }

    private void StartFirstSkill()
    {
        FirstSkill.Invoke(game.Hero);
        game.Hero.Skill = FirstSkill;
    }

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
