namespace Orvane.Game.Tests;

public sealed class StickTests : IDisposable
{
    private static readonly Vector2 Home = new(-504, -200);

    private readonly ControlsClient game = new();

    private KQ_JoystickCtrl Stick => game.Stick;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Stick_angles_snap_to_the_nearest_of_sixteen_directions() =>
        Assert.Equal(
            [0, 1, 4, 8, 8, 12, 15, 0],
            new[] { 11.2f, 11.25f, 90, 180, -180, -90, -20, -11.25f }.Select(angle => Stick.CalcDIR(angle))
        );

    [Fact]
    public void A_floating_stick_appears_under_the_finger_and_keeps_its_centre()
    {
        var start = new Vector2(-400, -100);
        Assert.False(Stick.m_vJoystick!.Active);
        game.Feed.TouchDown(start);
        foreach (
            var (right, head, direction) in new[] { (0, 0, -1), (200, 56, 4), (12, 12, 4), (9, 9, -1), (-30, -30, 12) }
        )
        {
            game.Feed.Move(start + new Vector2(right, 0));
            game.Step();
            Assert.Equal((true, direction), (Stick.m_vJoystick.Active, Stick.a_iDIR));
            Assert.Equal(start.X + head, Stick.m_vHead!.Position.X, 0.01f);
        }

        Stick.a_iLocalDIR = 7;
        game.Feed.TouchUp(start);
        game.Step();
        Assert.Equal((false, -1, 54), (Stick.m_vJoystick.Active, Stick.a_iDIR, Stick.a_iLocalDIR));
        Stick.a_iLocalDIR = 7;
        Assert.Equal(7, Stick.a_iLocalDIR);
    }

    [Fact]
    public void Touch_overrides_keyboard_and_gamepad_until_the_finger_is_lifted()
    {
        Stick.ResetStickFixed(true);
        game.Hold(Key.A);
        Assert.Equal((12, -56), (Stick.a_iDIR, Stick.m_vHead!.LocalPosition.X));

        game.Feed.TouchDown(Home + new Vector2(12, 30));
        game.Feed.TouchDown(Home - new Vector2(0, 40), finger: 1);
        game.Step();
        Assert.Equal((1, 4), (Stick.a_iDIR, Stick.a_iLocalDIR));

        game.Feed.TouchUp(Home);
        game.Step();
        Assert.Equal((12, 54), (Stick.a_iDIR, Stick.a_iLocalDIR));

        game.Feed.KeyUp(Key.A);
        game.Feed.Stick = new Vector2(0.5f, -0.5f);
        game.Step();
        Assert.Equal((6, 27), (Stick.a_iDIR, Stick.a_iLocalDIR));
    }

    [Fact]
    public void The_movement_hint_disappears_once_the_player_moves()
    {
        Stick.MoveHand();
        game.Step();
        Assert.True(Stick.m_vJoystickFX!.Active);

        game.Hold(Key.A);
        Assert.False(Stick.m_vJoystickFX.Active);
    }

    [Fact]
    public void The_movement_hint_shows_keys_or_a_stick_on_touch_screens()
    {
        Stick.MoveHand();
        game.Step();
        Assert.Equal((true, false), Shown());

        game.Feed.TouchDown(Vector2.Zero, finger: 1);
        game.Step(2);
        Assert.Equal((false, true), Shown());

        (bool, bool) Shown() => (game.Find("lessonKeys") != null, game.Find("lessonStick") != null);
    }

    [Fact]
    public void The_fixed_stick_setting_applies_only_to_stages()
    {
        using var stage = new ControlsClient(fixedStick: true);
        Assert.True(stage.Stick.m_vJoystick!.Active);

        stage.GoTo("dev_dialogs");
        Assert.False(
            KQ_UIBase.a_vCurrentUI!.AddItem<KQ_JoystickCtrl>(KQ_Constant.m_strJoystickUI, null)!.m_vJoystick!.Active
        );
    }

    [Fact]
    public void A_stick_that_is_switched_off_under_the_finger_stays_off()
    {
        game.Feed.TouchDown(Home);
        game.Step();
        Stick.EnableJoystickCtrl(false);
        game.Feed.Move(Home + new Vector2(50, 0));
        game.Step();
        Assert.Equal(-1, Stick.a_iDIR);

        game.Feed.TouchUp(Home);
        game.Hold(Key.W);
        game.Hold(Key.J);
        Assert.Equal((-1, false, false), (Stick.a_iDIR, Stick.GetTouched("Attack"), game.CanTap("skill1/skill")));

        Stick.EnableJoystickCtrl(true);
        game.Step();
        Assert.Equal((0, true), (Stick.a_iDIR, game.CanTap("skill1/skill")));
    }

    [Fact]
    public void Held_keys_are_released_when_a_popup_takes_the_keyboard()
    {
        game.Hold(Key.W);
        game.Hold(Key.J);
        KQ_JoystickCtrl.a_bEnableKeyINPUT = false;
        game.Step();
        Assert.Equal((-1, false), (Stick.a_iDIR, Stick.GetPressed("Attack")));
    }

    [Theory]
    [InlineData("Attack", "attack", Key.J, Key.PadWest)]
    [InlineData("Skill1", "skill1/skill", Key.Digit1, Key.PadNorth)]
    [InlineData("Skill2", "skill2/skill", Key.Digit2, Key.PadEast)]
    [InlineData("Skill3", "skill3/skill", Key.Digit3, Key.PadLeftShoulder)]
    [InlineData("Dodge", "dodge", Key.Space, Key.PadSouth)]
    public void A_tap_is_remembered_for_a_fifth_of_a_second(string command, string widget, Key key, Key pad)
    {
        foreach (var tap in (Action[])[() => game.Tap(widget), () => game.Press(key), () => game.Press(pad)])
        {
            tap();
            game.Wait(0.1f);
            Assert.Equal(
                (true, false, false),
                (Stick.GetTouched(command), Stick.GetPressed(command), Stick.GetTouched("Other"))
            );
            game.Wait(0.15f);
            Assert.False(Stick.GetTouched(command));
        }
    }

    [Fact]
    public void A_held_button_stays_active_until_used_and_needs_a_new_press_after_a_release()
    {
        game.Hold(Key.J);
        game.Wait(1);
        Assert.True(Stick.GetTouched("Attack"));
        Stick.ResetTouched("Attack");
        game.Step();
        Assert.Equal((false, true), (Stick.GetTouched("Attack"), Stick.GetPressed("Attack")));

        Stick.ReleaseALL();
        game.Step(3);
        Assert.False(Stick.GetPressed("Attack"));
        game.Feed.KeyUp(Key.J);
        game.Step();
        game.Hold(Key.J);
        Assert.True(Stick.GetTouched("Attack"));
    }

    [Fact]
    public void A_held_attack_resumes_after_a_skill_but_a_held_skill_does_not_repeat()
    {
        var skill = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!;
        game.Hold(Key.J);
        game.Hold(Key.Digit1);
        skill.Invoke(game.Hero);
        game.Hero.Skill = skill;
        game.Wait(0.5f);
        Assert.False(Stick.GetTouched("Attack"));

        game.Hero.Skill = null;
        game.Wait(0.1f);
        Assert.True(Stick.GetTouched("Attack"));
        game.Wait(12);
        Assert.False(Stick.GetTouched("Skill1"));

        Stick.EnableJoystickCtrl(false);
        game.Feed.KeyUp(Key.J);
        game.Step();
        Stick.EnableJoystickCtrl(true);
        game.Step(2);
        Assert.False(Stick.GetTouched("Attack"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_finger_on_the_attack_button_after_a_skill_attacks_until_it_is_lifted(bool comesDownMeanwhile)
    {
        var skill = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!;
        var attack = Stick.GetButtonCtrl("Attack")!.Owner.Get<Widget>()!.ScreenBounds.Centre;
        if (!comesDownMeanwhile)
            game.Feed.TouchDown(attack, finger: 1);
        game.Step();
        skill.Invoke(game.Hero);
        game.Hero.Skill = skill;
        game.Wait(0.5f);
        if (comesDownMeanwhile)
            game.Feed.TouchDown(attack, finger: 1);
        game.Wait(0.5f);
        Assert.False(Stick.GetPressed("Attack"));

        game.Hero.Skill = null;
        game.Wait(0.1f);
        Assert.True(Stick.GetPressed("Attack"));

        game.Feed.TouchUp(attack, finger: 1);
        game.Wait(0.5f);
        Assert.False(Stick.GetPressed("Attack"));
    }

    [Fact]
    public void An_empty_skill_slot_shows_its_overlay_and_ignores_its_key()
    {
        game.Press(Key.Digit4);
        Assert.Equal(
            (false, true, false),
            (Stick.GetTouched("Skill4"), IsShown("skill4/empty"), IsShown("skill4/skill"))
        );
    }

    [Fact]
    public void A_used_skill_cools_down_then_charges_and_then_glows()
    {
        var skill = game.Hero.Skill = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!;
        skill.Invoke(game.Hero);
        game.Wait(2.5f);
        game.Press(Key.Digit1);
        Assert.Equal(("8", false), (game.TextOf("skill1/seconds"), Stick.GetTouched("Skill1")));
        Assert.Equal(0.75f, Fill("skill1/cooldown"), 0.02f);
        Assert.Equal((false, true, false), (IsShown("skill1/grey"), IsShown("skill2/grey"), game.CanTap("attack")));

        game.Hero.Skill = null;
        game.Wait(7.5f + 3);
        Assert.Equal(
            (true, true, false),
            (game.CanTap("attack"), game.CanTap("skill1/skill"), IsShown("skill1/charged"))
        );
        Assert.Equal(0.2f, Fill("skill1/basic"), 0.02f);
        Assert.Equal(0.5f, Fill("skill1/real"), 0.02f);

        game.Wait(3.1f);
        Assert.Equal(
            (true, false, false),
            (IsShown("skill1/charged"), IsShown("skill1/real"), IsShown("skill1/seconds"))
        );
    }

    [Fact]
    public void The_dodge_button_is_disabled_during_the_cooldown()
    {
        game.Hero.Dodge();
        game.Wait(1.9f);
        Assert.Equal(("1", false), (game.TextOf("dodgeSeconds"), game.CanTap("dodge")));
        game.Wait(0.2f);
        Assert.True(game.CanTap("dodge"));
    }

    [Theory]
    [InlineData(KQ_TutorialStageType.Tutorial_move, KQ_SkillSLOT.basic_attack, false, true, false)]
    [InlineData(KQ_TutorialStageType.Tutorial_move, KQ_SkillSLOT.skill_Stun, false, true, false)]
    [InlineData(KQ_TutorialStageType.Tutorial_attack, KQ_SkillSLOT.basic_attack, true, false, true)]
    [InlineData(KQ_TutorialStageType.Tutorial_attack, KQ_SkillSLOT.skill_Stun, true, true, false)]
    [InlineData(KQ_TutorialStageType.Tutorial_useskill, KQ_SkillSLOT.basic_attack, true, false, false)]
    [InlineData(KQ_TutorialStageType.Tutorial_useskill, KQ_SkillSLOT.skill_Stun, true, false, true)]
    [InlineData(KQ_TutorialStageType.count, KQ_SkillSLOT.skill_Stun, true, false, false)]
    public void The_tutorial_unlocks_the_skill_buttons_step_by_step(
        KQ_TutorialStageType step,
        KQ_SkillSLOT slot,
        bool shown,
        bool locked,
        bool lit
    )
    {
        var skill = game.Hero.a_vCharacterDB!.a_vSkillSLOTs[(int)slot]!;
        var button = Stick.m_vButton![(int)slot]!;
        Stick.ResetPad(step, slot, skill);
        Assert.Equal(shown, button.Owner.ActiveInTree);
        Assert.Equal(locked, skill.a_UseTutorial);
        Assert.Equal(locked, button.m_vLock!.Active);
        Assert.Equal(lit, button.m_vTutorialFX!.Active);
    }

    [Fact]
    public void Moving_with_a_skill_on_cooldown_and_a_potion_ready_allocates_nothing()
    {
        game.Stage.AddPotion("btType=1 btPotion=5", owned: 1234);
        game.Hero.a_iHP /= 2;
        var skill = game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_Stun)!;
        game.Hold(Key.W);
        game.Hold(Key.J);
        skill.Invoke(game.Hero);
        game.Wait(12);
        skill.Invoke(game.Hero);

        Assert.Equal(0, game.BytesOfFrames(150));
        Assert.True(IsShown("skill3/seconds"));
    }

    private bool IsShown(string widget) => game.Find(widget) != null;

    private float Fill(string widget) => game.Widget(widget).Get<Sprite>()!.Fill;
}
