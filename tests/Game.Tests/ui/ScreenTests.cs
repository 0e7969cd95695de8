namespace Orvane.Game.Tests;

/// <summary>
/// Tests what all screens have in common: popups, the way back, and questions before the game quits.
/// </summary>
public sealed class ScreenTests : IDisposable
{
    // A setting in the layout of a popup.
    private const string PausesGame = """m_bPauseOnSingle="true" """;

    private readonly ScreenClient game = new();

    private bool KeysMoveHero => game.Screen.EnableKeyINPUT();

    public void Dispose() => game.Dispose();

    /// <summary>A new screen can appear before the old one is destroyed.</summary>
    [Fact]
    public void The_newest_screen_is_still_the_current_one_when_the_old_one_is_destroyed()
    {
        var oldScreen = game.Screen;
        var newScreen = new SceneObject("new").Add<NetworkedScreen>();

        oldScreen.Owner.DestroyNow();

        Assert.Same(newScreen, KQ_UIBase.a_vCurrentUI);
    }

    [Fact]
    public void The_game_follows_the_settings_of_the_current_screen()
    {
        // A new screen becomes the current one. On it, monsters can be in the team of a hero.
        new SceneObject("shared").Add(new NetworkedScreen { m_bCannotBeTeamWithMonster = false });
        Assert.True(KQ_UIBase.a_bCanPlay);
        Assert.False(KQ_UIBase.a_bCannotBeTeamWithMonster);

        // It has other players, so the game uses the network.
        Assert.True(KQ_UIBase.a_bCanUseNET);
        Assert.True(KQ_UIBase.a_bCanWaitForNET);
    }

    /// <summary>There is no screen while the next scene loads.</summary>
    [Fact]
    public void Without_a_screen_players_can_do_nothing()
    {
        game.Screen.Owner.DestroyNow();

        Assert.False(KQ_UIBase.a_bCanPlay);
        Assert.False(KQ_UIBase.a_bCanUseNET);
        Assert.False(KQ_UIBase.a_bCanWaitForNET);
        Assert.True(KQ_UIBase.a_bCannotBeTeamWithMonster);
    }

    /// <summary>Some modes reduce the damage of all attacks. While a scene loads, there is no screen.</summary>
    [Fact]
    public void Without_a_screen_there_is_no_mode_and_damage_is_not_reduced()
    {
        const KQ_StageType NoMode = KQ_StageType.count;
        const float FullDamage = 1;

        game.Screen.Owner.DestroyNow();

        Assert.Equal(NoMode, KQ_UIBase.a_eStageTYPE);
        Assert.Equal(FullDamage, KQ_UIBase.a_fActionDR);
    }

    [Theory]
    [InlineData("""m_bPauseOnSingle="true" """, false)]
    [InlineData("""m_bPauseOnSingle="true" m_bUseOnSingle="false" """, true)] // The second setting overrides the first.
    public void The_layout_of_a_popup_says_whether_it_pauses_a_screen_of_a_single_player(string settings, bool canPlay)
    {
        var popup = OpenPopup(game.Screen, settings);
        Assert.Equal(canPlay, KQ_UIBase.a_bCanPlay);

        game.Screen.DestroyUI(popup);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Theory]
    [InlineData("""m_bPauseOnNetwork="true" """, false)]
    [InlineData("""m_bPauseOnSingle="true" """, true)] // This setting is only for screens of a single player.
    public void The_layout_of_a_popup_says_whether_it_pauses_a_screen_with_other_players(string settings, bool canPlay)
    {
        var sharedScreen = new SceneObject("shared").Add<NetworkedScreen>();

        var popup = OpenPopup(sharedScreen, settings);
        Assert.Equal(canPlay, KQ_UIBase.a_bCanPlay);

        sharedScreen.DestroyUI(popup);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void The_game_goes_on_only_when_all_popups_that_pause_it_are_closed()
    {
        var first = OpenPopup(game.Screen, PausesGame);
        var second = OpenPopup(game.Screen, PausesGame);

        game.Screen.DestroyUI(first);
        Assert.False(KQ_UIBase.a_bCanPlay);

        game.Screen.DestroyUI(second);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void Keys_do_not_move_the_hero_while_a_popup_pauses_the_game()
    {
        Assert.True(KeysMoveHero);

        OpenPopup(game.Screen, PausesGame);

        Assert.False(KeysMoveHero);
    }

    /// <summary>If the pause did not end, a fight could wait forever.</summary>
    [Fact]
    public void The_pause_also_ends_if_its_popup_is_destroyed_without_being_closed()
    {
        var popup = OpenPopup(game.Screen, PausesGame);
        Assert.False(KQ_UIBase.a_bCanPlay);

        popup.DestroyNow();

        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void A_popup_without_a_layout_does_not_open()
    {
        game.ExpectError("no template \"Prefabs/UI/nothing\"");

        var popup = game.Screen.AddDynamicUI("Prefabs/UI/nothing");

        Assert.Null(popup);
        Assert.Equal(0, game.OpenPopupCount);
    }

    [Fact]
    public void A_popup_closes_at_once_if_its_layout_belongs_to_another_kind_of_popup()
    {
        game.ExpectError("has no KQ_EditBoxCtrl");

        // This should be a text field, but the layout is that of a message box.
        var textField = game.Screen.AddPopup<KQ_EditBoxCtrl>("Prefabs/Base/UI/Common/popup_msgbox");
        game.Step();

        Assert.Null(textField);
        Assert.Equal(0, game.OpenPopupCount);

        // An open message box would pause the game.
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    /// <summary>The layout of a screen contains a list of popups. The screen opens them by their index.</summary>
    [Theory]
    [InlineData(-1)]
    [InlineData(0)] // The list has this entry, but it is empty.
    [InlineData(1)] // The list has only one entry.
    public void No_popup_opens_for_an_index_without_a_popup(int index)
    {
        game.Screen.m_vDynamicUIs = [null];

        Assert.Null(game.Screen.AddDynamicUI(index));
    }

    [Fact]
    public void Escape_closes_the_topmost_popup_first_and_leaves_the_scene_last()
    {
        KQ_ResMGR.a_inst.a_strLastScene = "without_menu";
        OpenTwoMessagesAndQuitQuestion();
        Assert.Equal(3, game.OpenPopupCount);

        // Escape closes the question first, and the game does not quit.
        game.PressEscape();
        Assert.Equal(2, game.OpenPopupCount);
        Assert.False(game.Client.WantsToQuit);

        game.PressEscape();
        Assert.Equal(1, game.OpenPopupCount);
        Assert.Equal(["second message closed"], game.CallbacksThatRan);

        game.PressEscape();
        Assert.Equal(0, game.OpenPopupCount);
        Assert.Equal(["second message closed", "first message closed"], game.CallbacksThatRan);
        Assert.False(KQ_ResMGR.a_inst.a_bIsSwitching);

        // Now nothing is left to close, so Escape leads back to the last scene.
        game.PressEscape();
        game.WaitFor(() => Scenes.Current == "without_menu");
    }

    [Fact]
    public void Escape_does_not_close_a_wait_popup_or_anything_below_it()
    {
        game.Screen.MessageBox(KQ_MBType.OneButton, "Hello", vKEYs: null);
        game.Screen.BeginWaitUI();
        game.WaitForAnimations();

        game.PressEscape();

        // The message and the wait popup are still open.
        Assert.Equal(2, game.OpenPopupCount);
    }

    [Fact]
    public void The_question_whether_to_quit_opens_only_once()
    {
        // The game asks twice, but one answer is enough.
        game.Screen.OnQuitApplication();
        game.Screen.OnQuitApplication();

        game.WaitAndTap("Continue");

        Assert.Equal(0, game.OpenPopupCount);
        Assert.False(game.Client.WantsToQuit);
    }

    [Fact]
    public void The_game_quits_after_the_player_has_confirmed_it()
    {
        game.Screen.OnQuitApplication();

        game.WaitAndTap("Quit");

        Assert.True(game.Client.WantsToQuit);
    }

    /// <summary>Nobody can play during maintenance, so players must choose one of the buttons.</summary>
    [Fact]
    public void Escape_does_not_close_the_message_about_maintenance()
    {
        game.Screen.DoMaintenanceMSG();
        game.WaitForAnimations();

        game.PressEscape();

        Assert.Equal(1, game.OpenPopupCount);
        Assert.False(game.Client.WantsToQuit);
    }

    [Fact]
    public void The_page_about_maintenance_opens_after_the_game_has_ended()
    {
        game.Screen.DoMaintenanceMSG();
        game.WaitForAnimations();
        string page = Localization.Get("text_key_url_service_info");

        // The player wants to read more. The game ends first, and then the browser opens.
        game.Tap("Details");
        Assert.True(game.Client.WantsToQuit);
        Assert.Empty(game.OpenedPages);

        game.Client.Dispose();
        Assert.Equal([page], game.OpenedPages);
    }

    [Fact]
    public void Players_see_a_wait_popup_while_the_account_is_saved_before_the_next_scene()
    {
        // There is no service in this test. In this state, the game can save without one.
        KQ_ResMGR.a_inst.a_bOFFLINE = true;
        var loader = game.Screen.m_vBackLoader!;
        loader.a_strTargetScene = "without_menu";

        loader.SaveAccountAndLoadScene();

        Assert.NotNull(game.Find("popup_wait"));
        game.WaitFor(() => Scenes.Current == "without_menu");
    }

    [Fact]
    public void The_top_bar_has_a_badge_while_the_player_can_claim_the_reward_of_a_mission()
    {
        // The second badge of the bar is that of the missions.
        var badge = new SceneObject("badge");
        game.Screen.a_vTopMenu!.m_vNewObjects = [null, badge];

        Assert.True(HasBadge(canClaimReward: true));
        Assert.False(HasBadge(canClaimReward: false));

        // Later, the player has completed another mission.
        Assert.True(HasBadge(canClaimReward: true));

        bool HasBadge(bool canClaimReward)
        {
            KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_bMissionArchive = canClaimReward;
            game.Step();
            return badge.Active;
        }
    }

    /// <summary>If each frame allocated memory, the game would have to collect garbage again and again.</summary>
    [Fact]
    public void A_screen_allocates_no_memory_while_a_notice_and_two_popups_are_open()
    {
        string longNotice = new('w', 100);
        game.Screen.OnReceiveBMInfoMessage(new CS_ADVERTISEMENT_ACK { strAD = longNotice });
        game.Screen.MessageBox(KQ_MBType.TwoButton, "Well?", vKEYs: null);
        game.Screen.BeginWaitUI();

        // This starts the clock, which runs in each frame, too.
        KQ_TimeMGR.a_inst.Initialize();

        Assert.Equal(0, game.BytesAllocatedInFrames());
    }

    [Fact]
    public void Every_button_of_the_developers_scene_opens_something()
    {
        Scenes.Load("dev_dialogs");
        var buttons = game
            .Screen.Owner.FindAll<Button>()
            .Select(button => button.Owner.Name)
            .Where(name => name != "back")
            .ToList();
        Assert.NotEmpty(buttons);
        TestTables.Load();

        foreach (string button in buttons)
        {
            Scenes.Load("dev_dialogs");
            game.Step();
            game.Tap(button);

            // Most buttons open a popup, and one shows a notice at the top of the screen.
            game.WaitFor(() => game.OpenPopupCount > 0 || game.Find("ui_item_announce") != null, what: button);
        }
    }

    /// <summary>Opens three popups in front of each other. The first two have a callback for when they close.</summary>
    private void OpenTwoMessagesAndQuitQuestion()
    {
        Callback?[]? onClick = null;
        Callback?[] onFirstClosed = [game.CallbackNamed("first message closed")];
        Callback?[] onSecondClosed = [game.CallbackNamed("second message closed")];
        game.Screen.MessageBox(KQ_MBType.OneButton, "Bottom", vKEYs: null, [onClick, onFirstClosed]);
        game.Screen.MessageBox(KQ_MBType.OneButton, "Middle", vKEYs: null, [onClick, onSecondClosed]);
        game.Screen.OnQuitApplication();
        game.WaitForAnimations();
    }

    /// <summary>Opens a popup whose layout has these settings for the pause.</summary>
    private SceneObject OpenPopup(KQ_UIBase screen, string settings)
    {
        var layouts = game.AddLayouts(("popup", $"<object><KQ_PauseCtrl {settings}/></object>"));
        screen.m_vDynamicUIs = [layouts.Load<SceneObject>("popup")];
        return screen.AddDynamicUI(iTemplate: 0)!;
    }
}
