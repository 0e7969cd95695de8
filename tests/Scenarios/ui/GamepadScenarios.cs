using System.Text.RegularExpressions;

namespace Orvane.Scenarios;

/// <summary>Tests for a player who uses only a gamepad.</summary>
public sealed class GamepadScenarios : IDisposable
{
    private const string Town = KQ_Constant.m_strSceneTown;

    private static readonly Key[] Cross = [Key.PadDown, Key.PadRight, Key.PadUp, Key.PadLeft];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_D_pad_reaches_every_town_button_and_B_returns_from_everything_it_opens()
    {
        var player = Start(level: 60);
        List<string> faults = [];
        HashSet<string> known = [];
        int opened = 0;
        while (Buttons(player).Find(button => known.Add(button.Name)) is { } next)
        {
            string name = next.Name;
            if (!Reach(player).Contains(next))
            {
                faults.Add($"The cross does not reach {name}");
                continue;
            }

            player.FocusedControl = next;
            player.Press(Key.PadSouth);
            player.Wait(1);
            opened += IsInTown(player) ? 0 : 1;
            for (int press = 0; press < 6 && !IsInTown(player); press++)
            {
                player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
                player.Press(Key.PadEast);
                player.Wait(1);
            }

            if (IsInTown(player))
                continue;
            faults.Add($"B does not lead back from {name}");
            player.GoTo(Town).SettleInTown();
        }

        player.Press(Key.PadEast);
        Assert.Equal((null, true), (player.FocusedControl, IsInTown(player)));
        player.Press(Key.PadStart);
        player.WaitForBox("text_key_ui_quit_game");
        Assert.Equal([], faults);
        Assert.InRange(opened, 25, 60);
    }

    [Theory]
    [InlineData(5)]
    [InlineData(8)]
    public void The_first_D_pad_press_opens_the_side_buttons_and_keeps_them_open(float waits)
    {
        var player = Start(level: 60);
        player.GoTo(Town).SettleInTown().Wait(waits);
        player.Press(Key.PadDown);
        foreach (float seconds in (float[])[1, 6])
        {
            player.Wait(seconds);
            Assert.True(player.CanTap("friends"));
        }

        player.PressByKeys(player.Widget("more"), Key.PadSouth);
        player.Wait(1);
        Assert.False(player.CanTap("friends"));
    }

    [Fact]
    public void The_focus_in_the_options_starts_on_the_first_entry()
    {
        var player = Start(level: 60);
        player.FocusedControl = Buttons(player).Single(static button => button.Name == "options");
        player.Press(Key.PadSouth);
        player.Wait(1);
        Assert.Equal("game", player.FocusedControl?.Name);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_focus_in_town_returns_to_the_button_used_last(bool isTold)
    {
        var player = Start(level: 60);
        player.PressByKeys(player.Widget("items"), Key.PadSouth);
        player.Wait(1);
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        player.SettleInInventory().Wait(1);
        player.Press(Key.PadEast);
        player.SettleInTown().Wait(1);
        if (isTold)
        {
            player.Town.AskToConfirm("Go and claim your reward?", null);
            player.Wait(1);
            player.Press(Key.PadEast);
            player.Wait(1);
        }

        Assert.Equal("items", player.FocusedControl?.Name);
    }

    [Theory]
    [InlineData("armorTab")]
    [InlineData("costumeTab")]
    public void The_bag_keeps_its_tab_and_focus_during_a_visit_to_the_shop(string tab)
    {
        var player = Start(level: 60);
        foreach (string button in (string[])["items", tab, "topBar/shop"])
            Press(Key.PadSouth, player.Widget(button));
        if (player.Find("popup_ad_screen") != null)
            Press(Key.PadEast);
        Press(Key.PadEast);
        player.Picture($"back on {tab}");
        Assert.Equal((true, "shop"), (IsOpen(tab), player.FocusedControl?.Name));

        Press(Key.PadEast);
        Press(Key.PadSouth, player.Widget("items"));
        Assert.True(IsOpen("weaponTab"));

        bool IsOpen(string name) => player.Widget(name).Get<Button>()!.Chosen;

        void Press(Key key, SceneObject? button = null)
        {
            if (button == null)
                player.Press(key);
            else
                player.PressByKeys(button, key);
            player.Wait(1);
            player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
            player.Idle().Wait(1);
        }
    }

    /// <summary>A player who opens the skills again wants a skill, not the shop from which they come.</summary>
    [Fact]
    public void A_screen_that_is_opened_again_through_the_top_bar_does_not_focus_the_button_by_which_the_player_left()
    {
        var player = Start(level: 60);
        foreach (string button in (string[])["skills", "shop", "skills"])
        {
            player.PressByKeys(player.Widget($"topBar/{button}"), Key.PadSouth);
            player.Wait(1);
            player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
            player.Idle().Wait(1);
        }

        Assert.IsType<KQ_SkillUI>(KQ_UIBase.a_vCurrentUI);
        Assert.NotNull(player.FocusedControl);
        Assert.NotEqual("shop", player.FocusedControl.Name);
    }

    /// <summary>New players come to the map before they come to the town, because they begin with a fight.</summary>
    [Fact]
    public void The_map_starts_on_the_next_stage_when_a_new_player_opens_it_in_town()
    {
        var player = scenario.Start().SignIn().CreateHero("saber").GoTo(KQ_Constant.m_strSceneStage);
        player.Idle().Wait(2);
        player.Back();
        player.Idle().Wait(2);
        player.FocusedControl = player.Widget("chapter_1").FindDescendant("stage3")!;
        player.Wait(0.5f);
        Assert.Equal("stage3", player.FocusedControl?.Name);

        player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        player.PressByKeys(player.Widget("adventure"), Key.PadSouth);
        player.RunTo(KQ_Constant.m_strSceneStage).Idle().Wait(2);
        player.Press(Key.PadEast);
        player.Wait(2);
        Assert.Equal("stage1", player.FocusedControl?.Name);
    }

    [Fact]
    public void The_side_buttons_stay_open_after_a_visit_to_one_of_their_screens_until_the_hero_walks()
    {
        var player = Start(level: 60);
        player.Press(Key.PadUp);
        player.Wait(0.5f);
        player.PressByKeys(player.Widget("ancients"), Key.PadSouth);
        player.Wait(1);
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        player.Wait(1);
        player.Press(Key.PadEast);
        player.SettleInTown().Wait(8);
        player.Picture("back");
        Assert.Equal("ancients", player.FocusedControl?.Name);

        // The button directly below the drawer has a larger neighbour, whose top edge is a little higher.
        player.Press(Key.PadDown);
        player.Press(Key.PadDown);
        Assert.Equal("kaya", player.FocusedControl?.Name);

        player.Press(Key.PadEast);
        player.Feed.KeyDown(Key.D);
        player.Wait(0.3f);
        player.Feed.KeyUp(Key.D);
        player.Wait(6);
        Assert.False(player.CanTap("ancients"));
    }

    /// <summary>
    /// The first frame of such a scene may take so long that the focus highlight would be seen on a black screen.
    /// </summary>
    [Theory]
    [InlineData(1, "arena", "enterMelee")]
    [InlineData(1, "adventure", "stage1", "start")]
    [InlineData(0.03f, "items")]
    public void No_focus_flashes_up_when_a_scene_with_a_walking_hero_loads(float seconds, params string[] way)
    {
        var player = Start(level: 60);
        KQ_ResMGR.a_inst.a_CheckArenaExplanation = true;
        foreach (string button in way)
        {
            player.PressByKeys(player.Widget(button), Key.PadSouth);
            Follow();
        }

        player.Press(Key.PadEast);
        Follow();

        void Follow()
        {
            for (int frame = 0; frame < 90 || KQ_ResMGR.a_inst.a_bIsSwitching; frame++)
            {
                player.Step();
                if (
                    KQ_UIBase.a_vCurrentUI is KQ_PlayUI or KQ_SquareUI
                    && Time.SinceSceneLoad < seconds
                    && player.FrontPopup == null
                )
                {
                    Assert.Null(player.FocusedControl);
                }
            }
        }
    }

    [Fact]
    public void No_focus_flashes_up_in_town_when_a_popup_closes()
    {
        var player = Start(level: 60);
        player.Press(Key.PadStart);
        player.Wait(1);
        Assert.NotNull(player.FrontPopup);

        player.Feed.KeyDown(Key.PadEast);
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
        var player = OnMap(level: 13);
        Follow(player, "stage1");
        player.FocusedControl = player.Widget("prevStage");
        List<string> way = [];
        for (int press = 0; press < 14; press++)
        {
            player.Press(Key.PadSouth);
            player.Wait(1.5f);
            way.Add($"{player.TextOf("prepare/number")} {player.FocusedControl?.Name}");
        }

        player.Picture("first stage");
        Assert.All(way, static step => Assert.EndsWith(" prevStage", step));
        Assert.StartsWith("1-1 ", way[^1]);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    public void The_focus_returns_to_its_place_on_the_map_even_in_a_locked_chapter(int chaptersAhead)
    {
        var player = OnMap(level: 13);
        for (int chapter = 0; chapter < chaptersAhead; chapter++)
        {
            player.Press(Key.PadRightShoulder);
            player.Wait(1.5f);
        }

        Follow(player, "topBar/skills");
        player.Wait(4);
        player.Press(Key.PadEast);
        player.WaitFor(() => player.CanTap("chapters"), Player.FramesToAScene);
        player.Wait(1);
        Assert.Equal("skills", player.FocusedControl?.Name);

        // The shoulder button must also lead to the neighbouring chapter while a stage's window is open.
        Follow(player, "stage1");
        player.Press(Key.PadLeftShoulder);
        player.Wait(4);
        player.Press(Key.PadEast);
        player.Wait(1);
        player.Picture($"back on the map {chaptersAhead}");
        Assert.StartsWith("stage", player.FocusedControl?.Name);
    }

    [Fact]
    public void Pressing_an_unused_button_in_a_window_does_not_delay_closing_it()
    {
        var player = Start(level: 60);
        player.RequireReactionTime();
        player.Wait(1);
        player.PressByKeys(player.Widget("options"), Key.PadSouth);
        player.Wait(0.5f);
        player.Press(Key.PadWest);
        player.Wait(0.3f);
        player.Press(Key.PadEast);
        player.Wait(0.5f);
        Assert.Null(player.FrontPopup);
    }

    [Fact]
    public void Pressing_B_too_often_does_not_lose_the_place_of_the_focus_in_town()
    {
        var player = Start(level: 60);
        player.PressByKeys(player.Widget("options"), Key.PadSouth);
        foreach (var key in (Key[])[Key.PadSouth, Key.PadEast, Key.PadEast, Key.PadEast, Key.PadSouth])
        {
            player.Wait(1);
            player.Press(key);
        }

        player.Press(Key.PadUp);
        Assert.Equal("options", player.FocusedControl?.Name);
    }

    [Fact]
    public void Tutorials_show_gamepad_buttons_to_a_gamepad_player()
    {
        var player = scenario.StartHero();
        player.WaitForText(Localization.Get("text_key_message_move_title"), Player.FramesToAScene);
        player.Press(Key.PadRightShoulder);
        player.Picture("lesson of moving");
        player.Feed.Stick = Vector2.UnitY;
        player.WaitForText(Localization.Get("text_key_message_attack_title"), 1200);
        player.Feed.Stick = default;

        HashSet<string> lessons = [];
        player.Fight(new Hands(player), byPad: true, read: () =>
        {
            player.Picture($"lesson {lessons.Count + 1}");
            if (lessons.Add(player.TextOf("popup_Message_ctrl/title")))
            {
                Assert.DoesNotContain(player.Texts, text =>
                    Regex.IsMatch(text, @"\b(W A S D|[B-Z]|Space|Enter|Esc)\b")
                );
            }
        });
        Assert.InRange(lessons.Count, 3, 6);
        player.Picture("result", 3);
        player.GoTo(Town).SettleInTown().Picture("town");
    }

    /// <summary>B is for a skill in the fight, but turns the pages of a lesson.</summary>
    [Fact]
    public void A_skill_button_pressed_again_and_again_does_not_close_a_lesson_that_opens_meanwhile()
    {
        var player = scenario.StartHero();
        player.WaitForText(Localization.Get("text_key_message_move_title"), Player.FramesToAScene);
        player.RequireReactionTime();
        player.Feed.Stick = Vector2.UnitY;
        string lesson = Localization.Get("text_key_message_attack_title");
        for (int press = 0; press < 80 && !player.Shows(lesson); press++)
            PressSkill();
        player.Feed.Stick = default;
        for (int press = 0; press < 12; press++)
            PressSkill();
        Assert.True(player.Shows(lesson));

        void PressSkill()
        {
            player.Press(Key.PadEast);
            player.Wait(0.25f);
        }
    }

    [Fact]
    public void A_gamepad_can_play_a_stage_and_continue_with_the_next()
    {
        var player = Start(level: 12);
        var map = player.Widget("adventure");
        Assert.Contains(map, Reach(player));
        player.FocusedControl = map;
        player.Press(Key.PadSouth);
        player.RunTo(KQ_Constant.m_strSceneStage);
        Begin(player);
        int first = player.Ask(() => KQ_ResMGR.a_inst.a_iCurrentStageID);

        player.Fight(new Hands(player), byPad: true);
        player.Wait(4);
        player.Press(Key.PadSelect);
        Begin(player);
        player.Picture("fight");
        Assert.NotEqual(first, player.Ask(() => KQ_ResMGR.a_inst.a_iCurrentStageID));

        foreach (var (key, isPaused) in new[] { (Key.PadEast, false), (Key.PadStart, true), (Key.PadEast, false) })
        {
            player.Press(key);
            player.Wait(1.2f);
            player.Picture($"after {key}");
            Assert.Equal(isPaused, player.Stage.a_vResultUI.Exists());
        }
    }

    [Fact]
    public void Clicking_the_left_stick_starts_auto_play_and_clicking_the_right_one_shows_the_focus()
    {
        var player = scenario.StartHero(level: 8).EnterStage(StageIds.Adventure);
        player.WaitFor(() => player.CanTap("autoOff"));
        player.Press(Key.PadSelect);
        Assert.NotEqual(KQ_AutoPlayType.use_active, player.Account.GetCharacterDB()!.a_eAutoType);
        player.Press(Key.PadLeftThumb);
        Assert.Equal(KQ_AutoPlayType.use_active, player.Account.GetCharacterDB()!.a_eAutoType);
        Assert.Null(player.FocusedControl);
        player.Press(Key.PadRightThumb);
        Assert.Contains(player.Widget("pause"), Reach(player));
    }

    [Fact]
    public void After_a_bosss_entrance_has_been_skipped_the_same_button_is_for_the_hero_again()
    {
        var player = scenario.StartHero(level: 60).EnterStage(StageIds.AdventureWithBoss);
        var hero = player.Account.GetCharacterDB()!;
        player.RequireReactionTime();
        hero.a_eAutoType = KQ_AutoPlayType.use_active;
        player.WaitFor(() => player.CanTap("dodge"));
        player.Press(Key.PadRightThumb);
        player.Press(Key.PadWest);
        player.WaitFor(() => player.Find("popup_boss") != null, 6000);

        // Only players who have won this stage before can skip the entrance.
        player.Find("popup_boss")!.FindDescendant("skip")!.SetActive(true);
        player.Wait(0.5f);
        Assert.Equal("skip", player.FocusedControl?.Name);

        player.Press(Key.PadSouth);
        player.Wait(1);
        Assert.Null(player.FocusedControl);
        player.Press(Key.PadSouth);
        Assert.Equal(KQ_AutoPlayType.use_active, hero.a_eAutoType);
    }

    [Theory]
    [InlineData(Key.PadStart, Key.PadLeft)]
    [InlineData(Key.Escape, Key.Left)]
    public void The_exit_button_is_two_steps_away_when_the_pause_window_opens(Key pause, Key left)
    {
        var player = scenario.StartHero(level: 60).EnterStage(StageIds.Adventure);
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        player.WaitFor(() => player.CanTap("dodge"));
        player.Press(left);
        player.Press(Key.J);
        player.Press(pause);
        player.WaitFor(() => player.FocusedControl?.Name == "resume");
        player.Press(left);
        player.Press(left);
        Assert.Equal("exit", player.FocusedControl?.Name);
    }

    [Theory]
    [InlineData(10200)]
    [InlineData(StageIds.Trial)]
    public void The_B_button_closes_the_pause_window_without_casting_a_skill(int stage)
    {
        var player = scenario.StartHero(level: 60).EnterStage(stage);
        player.WaitFor(() => player.CanTap("skill2"));
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        player.Press(Key.PadStart);
        player.WaitFor(() => player.CanTap("resume"));
        player.Wait(0.5f);
        player.Feed.KeyDown(Key.PadEast);
        player.Wait(1);
        Assert.Equal((false, true), (player.CanTap("resume"), player.CanTap("skill2")));
        player.Feed.KeyUp(Key.PadEast);
        player.Step();
        player.Press(Key.PadEast);
        player.WaitFor(() => !player.CanTap("skill2"));
    }

    [Fact]
    public void Repeated_B_presses_after_death_do_not_give_up_but_the_Start_button_does()
    {
        var player = scenario.StartHero(level: 8).EnterStage(StageIds.Adventure);
        player.RequireReactionTime();
        player.WaitFor(() => player.CanTap("pause"));
        player.Stage.a_vMainChar!.SetHP(0);
        for (int stroke = 0, seen = 0; seen < 4; stroke++, seen += player.CanTap("giveUp") ? 1 : 0)
        {
            player.Press(Key.PadEast);
            player.Wait(0.4f);
            Assert.True(stroke < 60 && player.Hides("text_key_arena_give_up_ask"));
        }

        player.Picture("fallen", 1.2f);
        Assert.Equal("pad_start", player.Widget("giveUp").Find<Keycap>()!.Plate!.SpriteName);
        player.Press(Key.PadStart);
        player.WaitForText("Give up?");
        player.Wait(0.5f);
        player.Press(Key.PadStart);
        player.WaitFor(() => player.CanTap("giveUp"));

        player.Wait(0.5f);
        player.FocusedControl = player.Widget("giveUp");
        player.Press(Key.PadSelect);
        player.WaitFor(() => player.CanTap("result_window/previous"));
        player.Picture("given up", afterSeconds: 1.5f);
        Assert.Equal("retry", player.FocusedControl?.Name);

        // While another button has the focus, Select presses that button, so the default button must not show a key
        // icon.
        var amber = player.FocusedControl!.Get<Button>()!;
        player.Press(Key.PadLeft);
        player.Picture("led on", afterSeconds: 0.1f);
        Assert.Equal((false, 0), (player.FocusedControl == amber.Owner, amber.Keycap!.Alpha));
    }

    private static void Begin(Player player)
    {
        for (int press = 0; press < 10 && !IsFighting(); press++)
        {
            player.Press(Key.PadSouth);
            player.Wait(1.2f);
            player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        }

        Assert.True(player.Ask(IsFighting));

        static bool IsFighting() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI play && !play.a_vResultUI.Exists();
    }

    private static bool IsInTown(Player player) =>
        player.Ask(() => !KQ_ResMGR.a_inst.a_bIsSwitching && Scenes.Current == Town)
        && player.FrontPopup == null
        && player.Town.EnableKeyINPUT();

    private static List<SceneObject> Buttons(Player player)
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

    /// <summary>Returns everything that the D-pad can reach from the first focused button.</summary>
    private static HashSet<SceneObject> Reach(Player player)
    {
        if (player.FocusedControl == null)
            player.Press(Key.PadDown);
        if (player.FocusedControl is not { } begin)
            return [];
        HashSet<SceneObject> reached = [begin];
        Queue<SceneObject> next = new(reached);
        while (next.TryDequeue(out var from))
        {
            foreach (var arrow in Cross)
            {
                player.FocusedControl = from;
                player.Press(arrow);
                if (player.FocusedControl is { } to && reached.Add(to))
                    next.Enqueue(to);
            }
        }

        return reached;
    }

    private static void Follow(Player player, string button)
    {
        player.PressByKeys(player.Widget(button), Key.PadSouth);
        player.Wait(1);
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        player.Idle().Wait(1);
    }

    private Player OnMap(int level)
    {
        var player = Start(level).GoTo(KQ_Constant.m_strSceneStage);
        player.WaitFor(() => player.CanTap("chapters"), Player.FramesToAScene);
        player.Idle().Wait(1);
        return player;
    }

    private Player Start(int level)
    {
        var player = scenario.StartInTown(level: level);
        player.RequireReactionTime();
        player.Wait(2);
        return player;
    }
}
