using System.Text.RegularExpressions;

namespace Orvane.Scenarios;

/// <summary>
/// Tests for a player who uses only a gamepad: the D-pad moves the focus, A (PadSouth) presses the focused button, and
/// B (PadEast) goes back.
/// </summary>
public sealed class GamepadScenarios : IDisposable
{
    private const Key ButtonA = Key.PadSouth;
    private const Key ButtonB = Key.PadEast;
    private const Key ButtonX = Key.PadWest;

    private static readonly Key[] DPad = [Key.PadDown, Key.PadRight, Key.PadUp, Key.PadLeft];

    /// <summary>
    /// Finds a key of a keyboard in a text, which names it by a single letter or one of these words. "A" is left out,
    /// because it is also a word.
    /// </summary>
    private static readonly Regex KeyboardKey = new(@"\b(W A S D|[B-Z]|Space|Enter|Esc)\b");

    private readonly Scenario scenario = new();
    private Player player = null!;

    private bool IsInTown =>
        player.InGame(() => !KQ_ResMGR.a_inst.a_bIsSwitching && Scenes.Current == KQ_Constant.m_strSceneTown)
        && player.FrontPopup == null
        && player.Town.EnableKeyINPUT();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_D_pad_reaches_every_town_button_and_B_returns_from_everything_it_opens()
    {
        StartInTown(level: 60);
        List<string> faults = [];
        HashSet<string> checkedButtons = [];
        int openedScreens = 0;

        OpenSideButtons();
        while (FindButtons().Find(button => !checkedButtons.Contains(button.Name)) is { } next)
        {
            string name = next.Name;
            checkedButtons.Add(name);
            if (!FindControlsOnDPad().Contains(next))
            {
                faults.Add($"The D-pad does not reach {name}");
                continue;
            }

            // The side buttons have folded again meanwhile.
            OpenSideButtons();
            if (TryOpenScreen(next))
                openedScreens++;
            if (!TryReturnToTown())
                faults.Add($"B does not lead back from {name}");
            OpenSideButtons();
        }

        Assert.Equal([], faults);

        // Make sure that the test has found the buttons of the town.
        Assert.InRange(openedScreens, 25, 60);
    }

    [Fact]
    public void The_focus_in_the_options_starts_on_the_first_entry()
    {
        const string FirstEntry = "game";
        StartInTown(level: 60);

        player.FocusAndPress(player.Widget("options"), ButtonA);
        player.Wait(1);

        Assert.Equal(FirstEntry, player.FocusedControl?.Name);
    }

    [Fact]
    public void The_focus_in_town_returns_to_the_button_used_last_even_after_a_question()
    {
        StartInTown(level: 60);

        // Open the bag with this button, and come back.
        VisitFromTown("items");
        Assert.Equal("items", player.FocusedControl?.Name);

        // A question appears, and the player closes it.
        player.Town.AskToConfirm("Go and claim your reward?", onYes: null);
        player.Wait(1);
        player.Press(ButtonB);
        player.Wait(1);
        Assert.Equal("items", player.FocusedControl?.Name);
    }

    [Fact]
    public void After_a_visit_to_the_shop_the_bag_shows_its_first_tab_but_keeps_the_focus()
    {
        StartInTown(level: 60);
        Open("items");
        Open("armorTab");

        // Go to the shop and back. An advertisement may open there.
        Open("topBar/shop");
        if (player.Find("popup_ad_screen") != null)
            GoBack();
        GoBack();

        Assert.True(player.Widget("weaponTab").Get<Button>()!.Chosen);
        Assert.Equal("shop", player.FocusedControl?.Name);
    }

    /// <summary>
    /// A player who goes back to a screen finds the focus on the button used last. But a player who opens the skills
    /// again wants a skill, and not the button that led to the shop.
    /// </summary>
    [Fact]
    public void Opening_a_screen_again_does_not_focus_the_button_that_was_used_last()
    {
        StartInTown(level: 60);
        Open("topBar/skills");
        Open("topBar/shop");
        Open("topBar/skills");

        Assert.IsType<KQ_SkillUI>(KQ_UIBase.a_vCurrentUI);
        Assert.NotNull(player.FocusedControl);
        Assert.NotEqual("shop", player.FocusedControl.Name);
    }

    /// <summary>The map remembers its focus, but players who open it in town want to go on with the story.</summary>
    [Fact]
    public void A_map_that_is_opened_in_town_gives_the_focus_to_the_next_stage()
    {
        // The map opens the window of the next stage, which is the first one for a new player. Close this window, and
        // move the focus to the third stage.
        player = scenario.StartGame().SignIn().CreateHero("saber").GoTo(KQ_Constant.m_strSceneStage);
        player.WaitUntilIdle().Wait(2);
        player.PressEscape();
        player.WaitUntilIdle().Wait(2);
        player.FocusedControl = player.Widget("chapter_1").FindDescendant("stage3")!;
        player.Wait(0.5f);
        Assert.Equal("stage3", player.FocusedControl?.Name);

        // Go to the town, and open the map there.
        player.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();
        player.FocusAndPress(player.Widget("adventure"), ButtonA);
        player.WaitForScene(KQ_Constant.m_strSceneStage).WaitUntilIdle().Wait(2);

        // The window of the first stage is open again. Behind it, this stage has the focus.
        player.Press(ButtonB);
        player.Wait(2);
        Assert.Equal("stage1", player.FocusedControl?.Name);
    }

    [Fact]
    public void Down_leads_from_the_side_buttons_to_the_button_directly_below_them()
    {
        const string ButtonBelow = "kaya";
        StartInTown(level: 60);
        OpenSideButtons();
        player.FocusedControl = player.Widget("materials");

        // The first press leads to the last row of the side buttons.
        player.Press(Key.PadDown);
        player.Press(Key.PadDown);

        // The large button beside it begins higher up, so it seems to be closer. But it is not directly below.
        Assert.Equal(ButtonBelow, player.FocusedControl?.Name);
    }

    /// <summary>
    /// The first frame of a fight may take so long that a focus highlight would be seen on a black screen.
    /// </summary>
    /// <param name="buttons">The buttons that lead from the town to the fight.</param>
    [Theory]
    [InlineData("arena", "enterMelee")]
    [InlineData("adventure", "stage1", "start")]
    public void In_the_first_second_of_a_fight_nothing_has_the_focus(params string[] buttons)
    {
        StartInTown(level: 60);

        // The player has already seen the explanation of the arena, so it does not open again.
        KQ_ResMGR.a_inst.a_CheckArenaExplanation = true;
        foreach (string button in buttons)
        {
            player.FocusAndPress(player.Widget(button), ButtonA);
            AssertNoFocusInTownOrFight(secondsAfterLoading: 1);
        }
    }

    /// <summary>
    /// When the player closes the bag, its button in the town gets the focus, but not at once. The first frame of the
    /// town may take so long that the highlight of the focus would be seen on a black screen.
    /// </summary>
    [Fact]
    public void In_the_first_frame_of_the_town_after_a_visit_to_the_bag_nothing_has_the_focus()
    {
        StartInTown(level: 60);
        Open("items");

        const float FirstFrame = 0.03f;
        player.Press(ButtonB);
        AssertNoFocusInTownOrFight(secondsAfterLoading: FirstFrame);
    }

    [Fact]
    public void No_focus_flashes_up_in_town_when_a_popup_closes()
    {
        StartInTown(level: 60);

        // Open the question whether to quit.
        player.Press(Key.PadStart);
        player.WaitForMessageBox("text_key_ui_quit_game").Wait(1);

        // Close it, and look at every frame. Before the question, nothing in town had the focus, so nothing may get it.
        player.InputQueue.KeyDown(ButtonB);
        for (int frame = 0; frame < 60; frame++)
        {
            player.Step();
            bool showsFocus = Ui.Current.IsFocusVisible;
            Assert.False(showsFocus && player.FrontPopup == null);
        }

        Assert.Null(player.FrontPopup);
    }

    [Fact]
    public void The_focus_stays_on_the_previous_stage_button_all_the_way_to_the_first_stage()
    {
        StartOnMap(level: 13);
        Open("stage1");
        player.FocusedControl = player.Widget("prevStage");

        // Begin at stage 2-1. Twelve presses lead to 1-1, and further ones change nothing.
        for (int press = 0; press < 14; press++)
        {
            player.Press(ButtonA);
            player.Wait(1.5f);
            Assert.Equal("prevStage", player.FocusedControl?.Name);
        }

        player.Picture("first stage");
        Assert.Equal("1-1", player.TextOf("prepare/number"));
    }

    /// <param name="chaptersAhead">How far the player turns the map. The chapter after the next one is locked.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    public void The_map_still_has_a_focus_after_a_visit_to_the_skills_and_a_change_of_chapter(int chaptersAhead)
    {
        StartOnMap(level: 13);
        TurnMapAhead(chaptersAhead);

        // After a visit to the skills, the focus is still on the button that leads there.
        VisitSkillsFromMap();
        Assert.Equal("skills", player.FocusedControl?.Name);

        // Open the window of a stage, turn to the previous chapter, and close the window. The stage that had the focus
        // is not on the map any more, so another one must get it.
        Open("stage1");
        player.Press(Key.PadLeftShoulder);
        player.WaitLong(4);
        player.Press(ButtonB);
        player.Wait(1);
        player.Picture($"back on the map {chaptersAhead}");
        Assert.StartsWith("stage", player.FocusedControl?.Name);
    }

    [Fact]
    public void Pressing_an_unused_button_in_a_window_does_not_delay_closing_it()
    {
        StartInTown(level: 60);
        player.Wait(1);
        player.FocusAndPress(player.Widget("options"), ButtonA);
        player.Wait(0.5f);

        // X does nothing in the options.
        player.Press(ButtonX);
        player.Wait(0.3f);

        // B follows quickly, but must not be ignored like the second half of a double click.
        player.Press(ButtonB);
        player.Wait(0.5f);
        Assert.Null(player.FrontPopup);
    }

    [Fact]
    public void The_D_pad_brings_the_focus_back_to_its_place_after_the_player_has_removed_it_with_B()
    {
        StartInTown(level: 60);
        player.FocusAndPress(player.Widget("options"), ButtonA);
        player.Wait(1);

        // Open an entry. Two presses on B lead back to the town, and the third one removes the focus there.
        foreach (var key in (Key[])[ButtonA, ButtonB, ButtonB, ButtonB])
        {
            player.Press(key);
            player.Wait(1);
        }

        Assert.True(IsInTown);
        Assert.Null(player.FocusedControl);

        // Without a focus, A presses no button.
        player.Press(ButtonA);
        Assert.Null(player.FrontPopup);

        player.Press(Key.PadUp);
        Assert.Equal("options", player.FocusedControl?.Name);
    }

    [Fact]
    public void Tutorials_name_no_keyboard_keys_to_a_gamepad_player()
    {
        // The first tutorial explains how to move. Any button shows the game that the player has a gamepad.
        player = scenario.StartHero().WaitForMovementTutorial();
        player.Press(Key.PadRightShoulder);
        player.Picture("tutorial for moving");
        WalkToNextTutorial();

        // Fight, and read all further tutorials.
        HashSet<string> titles = [];
        player.Fight(new Hands(player), byPad: true, onMessage: () =>
        {
            player.Picture($"tutorial {titles.Count + 1}");
            bool isNew = titles.Add(player.TextOf("popup_Message_ctrl/title"));
            if (isNew)
                Assert.DoesNotContain(player.Texts, KeyboardKey.IsMatch);
        });
        Assert.InRange(titles.Count, 3, 6);

        player.Picture("result", afterSeconds: 3);
        player.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown().Picture("town");
    }

    /// <summary>B uses a skill in the fight, but turns the pages of a tutorial.</summary>
    [Fact]
    public void A_skill_button_pressed_again_and_again_does_not_close_a_tutorial_that_opens_meanwhile()
    {
        player = scenario.StartHero().WaitForMovementTutorial();
        string nextTutorial = Localization.Get("text_key_message_attack_title");

        player.RequireReactionTime();

        // Walk to the place where the next tutorial opens, and press the button all the time.
        player.InputQueue.Stick = Vector2.UnitY;
        for (int press = 0; press < 80 && !player.Shows(nextTutorial); press++)
            PressSkill();
        player.InputQueue.Stick = default;

        // The player has not noticed the tutorial, and goes on for some seconds.
        for (int press = 0; press < 12; press++)
            PressSkill();

        Assert.True(player.Shows(nextTutorial));

        void PressSkill()
        {
            player.Press(ButtonB);
            player.Wait(0.25f);
        }
    }

    [Fact]
    public void A_gamepad_can_play_a_stage_and_continue_with_the_next()
    {
        StartInTown(level: 12);

        // Go to the map and start the stage that has the focus.
        var mapButton = player.Widget("adventure");
        Assert.Contains(mapButton, FindControlsOnDPad());
        player.FocusAndPress(mapButton, ButtonA);
        player.WaitForScene(KQ_Constant.m_strSceneStage);
        PressAUntilFightBegins();
        int firstStage = player.InGame(() => KQ_ResMGR.a_inst.a_iCurrentStageID);

        // Win. Select leads from the result to the next stage, and A starts it.
        player.Fight(new Hands(player), byPad: true);
        player.WaitLong(4);
        player.Press(Key.PadSelect);
        PressAUntilFightBegins();
        player.Picture("fight");
        Assert.NotEqual(firstStage, player.InGame(() => KQ_ResMGR.a_inst.a_iCurrentStageID));
    }

    [Fact]
    public void In_a_fight_clicking_the_left_stick_starts_auto_play_and_clicking_the_right_one_shows_the_focus()
    {
        player = scenario.StartHero(level: 8).EnterStage(StageIds.Adventure);
        player.WaitFor(() => player.CanTap("autoOff"));

        // In a window, Select presses the button where the focus would start. In a fight, that would be the one for
        // auto-play, so Select must press nothing.
        player.Press(Key.PadSelect);
        Assert.False(IsOnAutoPlay());

        player.Press(Key.PadLeftThumb);
        Assert.True(IsOnAutoPlay());
        Assert.Null(player.FocusedControl);

        // Now the D-pad moves the focus between the buttons of the fight.
        player.Press(Key.PadRightThumb);
        Assert.Contains(player.Widget("pause"), FindControlsOnDPad());

        bool IsOnAutoPlay() => player.HeroRecord.a_eAutoType == KQ_AutoPlayType.use_active;
    }

    /// <summary>
    /// Before a boss fight, the game shows how the boss enters. The A button skips this. In the fight, the hero dodges
    /// with it.
    /// </summary>
    [Fact]
    public void After_a_bosss_entrance_has_been_skipped_the_same_button_is_for_the_hero_again()
    {
        StartBossFightWithAutoPlay();

        // Give a button of the fight the focus, and attack, which removes it. The game must not restore it later.
        player.Press(Key.PadRightThumb);
        player.Press(ButtonX);
        WaitForBossWithSkipButton();
        Assert.Equal("skip", player.FocusedControl?.Name);

        player.Press(ButtonA);
        player.Wait(1);
        Assert.Null(player.FocusedControl);

        // If a button still had the focus, this press could switch auto-play off.
        player.Press(ButtonA);
        Assert.Equal(KQ_AutoPlayType.use_active, player.HeroRecord.a_eAutoType);
    }

    [Theory]
    [InlineData(Key.PadStart, Key.PadLeft)]
    [InlineData(Key.Escape, Key.Left)]
    public void Keys_pressed_just_before_a_pause_do_not_move_the_focus_in_the_pause_window(Key pause, Key left)
    {
        player = scenario.StartHero(level: 60).EnterStage(StageIds.Adventure);
        player.StopAutoPlay();
        player.WaitFor(() => player.CanTap("dodge"));

        // Turn the hero to the left, attack and pause the fight. The focus starts on "resume".
        player.Press(left);
        player.Press(Key.J);
        player.Press(pause);
        player.WaitFor(() => player.FocusedControl?.Name == "resume");

        // The exit button is two steps to the left. If the earlier press counted too, the focus would not end there.
        player.Press(left);
        player.Press(left);
        Assert.Equal("exit", player.FocusedControl?.Name);
    }

    [Theory]
    [InlineData(StageIds.Adventure)]
    [InlineData(StageIds.Trial)]
    public void The_B_button_closes_the_pause_window_without_casting_a_skill(int stage)
    {
        // In a fight, B casts this skill. After that, the skill has to recharge, and can't be tapped.
        const string SkillOnB = "skill2";
        player = scenario.StartHero(level: 60).EnterStage(stage);
        player.WaitFor(() => player.CanTap(SkillOnB));
        player.StopAutoPlay();
        player.Press(Key.PadStart);
        player.WaitFor(() => player.CanTap("resume"));
        player.Wait(0.5f);

        // While B is held, the window closes, but the skill is not used.
        player.InputQueue.KeyDown(ButtonB);
        player.Wait(1);
        Assert.False(player.CanTap("resume"));
        Assert.True(player.CanTap(SkillOnB));

        // The next press on B uses the skill, and opens no window.
        player.InputQueue.KeyUp(ButtonB);
        player.WaitFor(player.HeroInStage.CanControl);
        player.Press(ButtonB);
        player.WaitFor(() => !player.CanTap(SkillOnB));
        Assert.False(player.HasResultWindow);
    }

    /// <summary>B casts a skill in a fight. Players often notice a death late, and go on pressing B.</summary>
    [Fact]
    public void After_a_death_repeated_presses_on_B_are_ignored()
    {
        player = scenario.StartHero(level: 8).EnterStage(StageIds.Adventure);
        player.WaitForFight();

        player.RequireReactionTime();
        player.Die();
        PressBUntilWindowHasIgnoredIt();
        player.Picture("dead", afterSeconds: 1.2f);
    }

    /// <summary>Select presses the button that has the focus, or the default button if nothing has it.</summary>
    [Fact]
    public void The_default_button_does_not_show_its_key_while_another_button_has_the_focus()
    {
        player = scenario.StartHero(level: 8).EnterStage(StageIds.Adventure);

        // Give up after a death. In the window of the defeat, the focus starts on the default button.
        player.WaitForFight().Die();
        player.WaitFor(() => player.CanTap("giveUp"));
        player.FocusAndPress(player.Widget("giveUp"), Key.PadSelect);
        player.WaitFor(() => player.CanTap("result_window/previous"));
        player.Picture("given up", afterSeconds: 1.5f);
        Assert.Equal("retry", player.FocusedControl?.Name);
        var defaultButton = player.FocusedControl!.Get<Button>()!;

        player.Press(Key.PadLeft);
        player.Picture("other button", afterSeconds: 0.1f);

        Assert.NotEqual(defaultButton.Owner, player.FocusedControl);
        Assert.Equal(0, defaultButton.Keycap!.Alpha);
    }

    private void StartInTown(int level)
    {
        player = scenario.StartInTown(level: level);
        player.RequireReactionTime();
        player.Wait(2);
    }

    private void StartOnMap(int level)
    {
        StartInTown(level);
        player.GoTo(KQ_Constant.m_strSceneStage);
        player.WaitFor(() => player.CanTap("chapters"), Player.FramesToAScene);
        player.WaitUntilIdle().Wait(1);
    }

    private void TurnMapAhead(int chapters)
    {
        for (int chapter = 0; chapter < chapters; chapter++)
        {
            player.Press(Key.PadRightShoulder);
            player.Wait(1.5f);
        }
    }

    private void VisitSkillsFromMap()
    {
        Open("topBar/skills");
        player.WaitLong(4);
        player.Press(ButtonB);
        player.WaitFor(() => player.CanTap("chapters"), Player.FramesToAScene);
        player.Wait(1);
    }

    private void WalkToNextTutorial()
    {
        player.InputQueue.Stick = Vector2.UnitY;
        player.WaitForText(Localization.Get("text_key_message_attack_title"), frames: 1200);
        player.InputQueue.Stick = default;
    }

    private void StartBossFightWithAutoPlay()
    {
        player = scenario.StartHero(level: 60).EnterStage(StageIds.AdventureWithBoss);
        player.HeroRecord.a_eAutoType = KQ_AutoPlayType.use_active;
        player.RequireReactionTime();
        player.WaitFor(() => player.CanTap("dodge"));
    }

    /// <summary>
    /// Waits until the boss enters. Then it shows the button for skipping that, which is hidden from players who have
    /// not won this stage yet.
    /// </summary>
    private void WaitForBossWithSkipButton()
    {
        player.WaitFor(() => player.Find("popup_boss") != null, frames: 6000);
        player.Find("popup_boss")!.FindDescendant("skip")!.SetActive(true);
        player.Wait(0.5f);
    }

    /// <summary>
    /// Goes on pressing B after a death. After a while, a window with the button "giveUp" opens, and must ignore four
    /// presses.
    /// </summary>
    private void PressBUntilWindowHasIgnoredIt()
    {
        int ignoredPresses = 0;
        for (int press = 0; press < 60 && ignoredPresses < 4; press++)
        {
            player.Press(ButtonB);
            player.Wait(0.4f);
            if (player.CanTap("giveUp"))
                ignoredPresses++;
        }

        Assert.Equal(4, ignoredPresses);
    }

    /// <summary>Moves the focus to the button, presses A, and waits until what it opens is complete.</summary>
    private void Open(string button)
    {
        player.FocusAndPress(player.Widget(button), ButtonA);
        WaitForScreen();
    }

    private void GoBack()
    {
        player.Press(ButtonB);
        WaitForScreen();
    }

    /// <summary>Unfolds the buttons on the right side. They fold again after five seconds.</summary>
    private void OpenSideButtons()
    {
        player.Town.FoldRightGroup(bFolded: false);
        player.Wait(0.5f);
    }

    private void VisitFromTown(string button)
    {
        Open(button);
        player.Press(ButtonB);
        player.ArriveInTown().Wait(1);
    }

    /// <summary>Presses a button of the town with A. Returns whether that has opened something.</summary>
    private bool TryOpenScreen(SceneObject button)
    {
        player.FocusAndPress(button, ButtonA);
        player.Wait(1);
        return !IsInTown;
    }

    /// <summary>Goes back to the town with B. If that fails, loads the town and returns false.</summary>
    private bool TryReturnToTown()
    {
        PressBUntilInTown();
        if (IsInTown)
            return true;
        player.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();
        return false;
    }

    /// <summary>Goes back to the town. Some screens open inside another one, and need several presses.</summary>
    private void PressBUntilInTown()
    {
        for (int press = 0; press < 6 && !IsInTown; press++)
        {
            WaitUntilLoaded();
            player.Press(ButtonB);
            player.Wait(1);
        }
    }

    private void WaitForScreen()
    {
        player.Wait(1);
        WaitUntilLoaded();
        player.WaitUntilIdle().Wait(1);
    }

    private void WaitUntilLoaded() => player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);

    /// <summary>
    /// Steps until the next scene has loaded. Fails if something has the focus in the first seconds of the town or of a
    /// fight, unless a popup is open there.
    /// </summary>
    private void AssertNoFocusInTownOrFight(float secondsAfterLoading)
    {
        for (int frame = 0; frame < 180 || KQ_ResMGR.a_inst.a_bIsSwitching; frame++)
        {
            player.Step();
            bool isInTownOrFight = KQ_UIBase.a_vCurrentUI is KQ_PlayUI or KQ_SquareUI;
            bool hasJustLoaded = Time.SinceSceneLoad < secondsAfterLoading;
            if (isInTownOrFight && hasJustLoaded && player.FrontPopup == null)
                Assert.Null(player.FocusedControl);
        }
    }

    private void PressAUntilFightBegins()
    {
        for (int press = 0; press < 10 && !player.InGame(IsFighting); press++)
        {
            player.Press(ButtonA);
            player.Wait(1.2f);
            WaitUntilLoaded();
        }

        Assert.True(player.InGame(IsFighting));

        static bool IsFighting() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI play && !play.a_vResultUI.Exists();
    }

    /// <summary>Returns all visible buttons that a gamepad player must be able to press.</summary>
    private List<SceneObject> FindButtons()
    {
        player.Client.MakeCurrent();
        Ui.Layout();
        return
        [
            .. from touchable in Ui.Current.Canvas.Uncovered()
            let owner = touchable.Area.Owner
            where
                owner.Get<Button>() is { Usable: true, Style: not null }
                && owner.FindAbove<UiRoot>() is not { Pinned: true }
            select owner,
        ];
    }

    /// <summary>Returns everything that the D-pad can reach from the control that has the focus now.</summary>
    private HashSet<SceneObject> FindControlsOnDPad()
    {
        if (player.FocusedControl == null)
            player.Press(Key.PadDown);
        if (player.FocusedControl is not { } start)
            return [];
        HashSet<SceneObject> reached = [start];
        Queue<SceneObject> next = new(reached);
        while (next.TryDequeue(out var from))
        {
            foreach (var direction in DPad)
            {
                player.FocusedControl = from;
                player.Press(direction);
                if (player.FocusedControl is { } to && reached.Add(to))
                    next.Enqueue(to);
            }
        }

        return reached;
    }
}
