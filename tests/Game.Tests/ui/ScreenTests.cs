namespace Orvane.Game.Tests;

/// <summary>
/// Tests what all screens have in common: popups, the way back, and questions before the game quits.
/// </summary>
public sealed class ScreenTests : IDisposable
{
    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_newest_screen_decides_what_players_can_do()
    {
        // The new screen is shared with other players, and allows them to be in a team with monsters.
        var oldScreen = game.Screen;
        new SceneObject("new").Add(new NetworkedScreen { m_bCannotBeTeamWithMonster = false });

        oldScreen.Owner.DestroyNow();

        Assert.True(KQ_UIBase.a_bCanPlay);
        Assert.True(KQ_UIBase.a_bCanUseNET);
        Assert.True(KQ_UIBase.a_bCanWaitForNET);
        Assert.False(KQ_UIBase.a_bCannotBeTeamWithMonster);
    }

    [Fact]
    public void Without_a_screen_players_can_do_nothing()
    {
        game.Screen.Owner.DestroyNow();

        Assert.False(KQ_UIBase.a_bCanPlay);
        Assert.False(KQ_UIBase.a_bCanUseNET);
        Assert.False(KQ_UIBase.a_bCanWaitForNET);
        Assert.True(KQ_UIBase.a_bCannotBeTeamWithMonster);

        // Damage is not reduced, and there is no mode.
        Assert.Equal(1, KQ_UIBase.a_fActionDR);
        Assert.Equal(KQ_StageType.count, KQ_UIBase.a_eStageTYPE);
    }

    [Fact]
    public void A_popup_can_pause_a_screen_of_one_player()
    {
        // The layout of a popup says whether it pauses a screen without other players. The second setting switches that
        // off again.
        CheckPause(game.Screen, """m_bPauseOnSingle="true" """, isPaused: true);
        CheckPause(game.Screen, """m_bPauseOnSingle="true" m_bUseOnSingle="false" """, isPaused: false);
    }

    [Fact]
    public void A_screen_with_other_players_is_paused_only_by_popups_that_say_so()
    {
        var sharedScreen = new SceneObject("shared").Add<NetworkedScreen>();

        CheckPause(sharedScreen, """m_bPauseOnSingle="true" """, isPaused: false);
        CheckPause(sharedScreen, """m_bPauseOnNetwork="true" """, isPaused: true);
    }

    [Fact]
    public void Keys_do_not_move_the_hero_while_a_popup_pauses_the_game()
    {
        game.Screen.m_vDynamicUIs = [CreatePausingPopup("""m_bPauseOnSingle="true" """)];
        Assert.True(game.Screen.EnableKeyINPUT());

        // This opens the popup.
        game.Screen.AddDynamicUI(iTemplate: 0);

        Assert.False(game.Screen.EnableKeyINPUT());
    }

    /// <summary>If the pause did not end, a fight could wait forever.</summary>
    [Fact]
    public void The_pause_also_ends_if_its_popup_is_destroyed_together_with_something_else()
    {
        game.Screen.m_vDynamicUIs = [CreatePausingPopup("""m_bPauseOnSingle="true" """)];
        var popup = game.Screen.AddDynamicUI(iTemplate: 0)!;
        Assert.False(KQ_UIBase.a_bCanPlay);

        popup.DestroyNow();

        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void A_popup_without_a_layout_or_controller_does_not_open()
    {
        game.ExpectError("no template \"Prefabs/UI/nothing\"");
        game.ExpectError("has no KQ_EditBoxCtrl");

        Assert.Null(game.Screen.AddDynamicUI("Prefabs/UI/nothing"));
        Assert.Null(game.Screen.AddPopup<KQ_EditBoxCtrl>("Prefabs/Base/UI/Common/popup_msgbox"));
        game.Step();

        // An open popup could pause the game. Nothing has opened, so the game continues.
        Assert.Equal(0, game.Popups);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void A_popup_with_a_number_that_the_layout_lacks_does_not_open()
    {
        // The only entry is empty.
        game.Screen.m_vDynamicUIs = [null];

        // These numbers are before, at and after the only entry.
        Assert.Null(game.Screen.AddDynamicUI(iTemplate: -1));
        Assert.Null(game.Screen.AddDynamicUI(iTemplate: 0));
        Assert.Null(game.Screen.AddDynamicUI(iTemplate: 1));
    }

    [Fact]
    public void Escape_closes_the_topmost_popup_first_and_leaves_the_scene_last()
    {
        // Three popups are open: a message, a text field, and the question whether to quit.
        KQ_ResMGR.a_inst.a_strLastScene = "elsewhere";
        game.Screen.MessageBox(KQ_MBType.OneButton, "Bottom", vKEYs: null, [null, [game.Note("message closed")]]);
        game.Screen.EditBox("Middle", strKEY: null, vEventOK: null, game.Note("text field closed"));
        game.Screen.OnQuitApplication();
        game.Settle();
        Assert.Equal(3, game.Popups);

        // Escape closes the question first, and the game does not quit.
        game.Back();
        Assert.Equal(2, game.Popups);
        Assert.False(game.Client.WantsToQuit);

        game.Back();
        Assert.Equal(1, game.Popups);
        Assert.Equal(["text field closed"], game.Ran);

        game.Back();
        Assert.Equal(0, game.Popups);
        Assert.Equal(["text field closed", "message closed"], game.Ran);
        Assert.False(KQ_ResMGR.a_inst.a_bIsSwitching);

        // Now nothing is left to close, so Escape leads back to the last scene.
        game.Back();
        game.WaitFor(() => Scenes.Current == "elsewhere");
    }

    [Fact]
    public void Escape_does_not_close_a_wait_popup_or_anything_below_it()
    {
        game.Screen.MessageBox(KQ_MBType.OneButton, "Below", vKEYs: null);
        game.Screen.BeginWaitUI();
        game.Settle();

        game.Back();

        Assert.Equal(2, game.Popups);
    }

    [Fact]
    public void The_question_whether_to_quit_opens_only_once()
    {
        // The game asks twice, but one answer is enough.
        game.Screen.OnQuitApplication();
        game.Screen.OnQuitApplication();

        game.WaitAndTap("Continue");

        Assert.Equal(0, game.Popups);
        Assert.False(game.Client.WantsToQuit);
    }

    [Fact]
    public void The_game_quits_after_the_player_has_confirmed_it()
    {
        game.Screen.OnQuitApplication();

        game.WaitAndTap("Quit");

        Assert.True(game.Client.WantsToQuit);
    }

    [Fact]
    public void Escape_does_not_close_the_message_about_maintenance()
    {
        game.Screen.DoMaintenanceMSG();
        game.Settle();

        game.Back();

        Assert.Equal(1, game.Popups);
        Assert.False(game.Client.WantsToQuit);
    }

    [Fact]
    public void The_page_about_maintenance_opens_after_the_game_has_ended()
    {
        game.Screen.DoMaintenanceMSG();
        game.Settle();
        string page = Localization.Get("text_key_url_service_info");

        // The player wants to read more. The game ends first, and then the browser opens.
        game.Tap("Details");
        Assert.True(game.Client.WantsToQuit);
        Assert.Empty(game.OpenedPages);

        game.Client.Dispose();
        Assert.Equal([page], game.OpenedPages);
    }

    [Fact]
    public void A_screen_that_saves_the_account_shows_a_wait_popup_before_the_next_scene()
    {
        // Without a service, the account is saved at once.
        KQ_ResMGR.a_inst.a_bOFFLINE = true;
        var loader = game.Screen.m_vBackLoader!;
        loader.a_strTargetScene = "elsewhere";

        loader.SaveAccountAndLoadScene();

        Assert.NotEqual(0, game.Popups);
        game.WaitFor(() => Scenes.Current == "elsewhere");
    }

    [Fact]
    public void The_top_bar_marks_new_achievements()
    {
        var account = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

        // The second mark of the bar is for achievements.
        var mark = new SceneObject("mark");
        game.Screen.a_vTopMenu!.m_vNewObjects = [null, mark];

        // There is a new achievement.
        account.a_bMissionArchive = true;
        game.Step();
        Assert.True(mark.Active);

        // The player has seen it. After that, there is another one.
        account.a_bMissionArchive = false;
        game.Step();
        Assert.False(mark.Active);

        account.a_bMissionArchive = true;
        game.Step();
        Assert.True(mark.Active);
    }

    /// <summary>If each frame allocated memory, the game would have to collect garbage again and again.</summary>
    [Fact]
    public void A_screen_with_a_notice_message_box_and_wait_popup_allocates_nothing()
    {
        game.Screen.OnReceiveBMInfoMessage(new CS_ADVERTISEMENT_ACK { strAD = new string('w', 100) });
        game.Screen.MessageBox(KQ_MBType.TwoButton, "Well?", vKEYs: null);
        game.Screen.BeginWaitUI();
        KQ_TimeMGR.a_inst.Initialize();

        Assert.Equal(0, game.BytesOfFrames());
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
            game.WaitFor(() => game.Popups > 0 || game.Find("ui_item_announce") != null, what: button);
        }
    }

    private SceneObject? CreatePausingPopup(string settings) =>
        game.AddLayouts(("popup", $"<object><KQ_PauseCtrl {settings}/></object>")).Load<SceneObject>("popup");

    /// <summary>Opens two popups, and closes them one after the other. The pause must end with the last one.</summary>
    private void CheckPause(KQ_UIBase screen, string settings, bool isPaused)
    {
        screen.m_vDynamicUIs = [CreatePausingPopup(settings)];
        var first = screen.AddDynamicUI(iTemplate: 0);
        var second = screen.AddDynamicUI(iTemplate: 0);

        screen.DestroyUI(first);
        Assert.Equal(!isPaused, KQ_UIBase.a_bCanPlay);

        screen.DestroyUI(second);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }
}
