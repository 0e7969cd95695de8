namespace Orvane.Game.Tests;

public sealed class ScreenTests : IDisposable
{
    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void Default_screen_settings_return_only_when_the_current_screen_is_destroyed()
    {
        var older = game.Screen;
        var newer = new SceneObject("newer").Add(new NetworkedScreen { m_bCannotBeTeamWithMonster = false });
        older.Owner.DestroyNow();
        Assert.Equal((true, true, true, false), Answers());

        newer.Owner.DestroyNow();
        Assert.Equal((false, false, false, true), Answers());
        Assert.Equal((1, KQ_StageType.count), (KQ_UIBase.a_fActionDR, KQ_UIBase.a_eStageTYPE));

        static (bool, bool, bool, bool) Answers() =>
            (
                KQ_UIBase.a_bCanPlay,
                KQ_UIBase.a_bCanUseNET,
                KQ_UIBase.a_bCanWaitForNET,
                KQ_UIBase.a_bCannotBeTeamWithMonster
            );
    }

    [Theory]
    [InlineData(false, """m_bPauseOnSingle="true" """, true)]
    [InlineData(true, """m_bPauseOnSingle="true" """, false)]
    [InlineData(true, """m_bPauseOnNetwork="true" """, true)]
    [InlineData(false, """m_bPauseOnSingle="true" m_bUseOnSingle="false" """, false)]
    public void Popups_pause_their_kind_of_screen_until_the_last_one_is_closed(bool networked, string flags, bool holds)
    {
        var screen = networked ? new SceneObject("shared").Add<NetworkedScreen>() : game.Screen;
        screen.m_vDynamicUIs =
        [
            game.AddLayouts(("popup", $"<object><KQ_PauseCtrl {flags}/></object>")).Load<SceneObject>("popup"),
        ];
        var first = screen.AddDynamicUI(0);
        var second = screen.AddDynamicUI(0);

        screen.DestroyUI(first);
        Assert.Equal(!holds, KQ_UIBase.a_bCanPlay);
        Assert.Equal(!holds && !networked, screen.EnableKeyINPUT());
        screen.DestroyUI(second);
        Assert.True(KQ_UIBase.a_bCanPlay);

        // A popup that is destroyed in another way, for example with its parent, must not delay the end of a fight
        // forever.
        screen.AddDynamicUI(0)!.DestroyNow();
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void Missing_templates_and_controllers_create_no_objects()
    {
        game.ExpectError("no template \"Prefabs/UI/nothing\"");
        game.ExpectError("has no KQ_EditBoxCtrl");
        game.Screen.m_vDynamicUIs = [null];
        Assert.All([-1, 0, 1], index => Assert.Null(game.Screen.AddDynamicUI(index)));
        Assert.Null(game.Screen.AddDynamicUI("Prefabs/UI/nothing"));
        Assert.Null(game.Screen.AddPopup<KQ_EditBoxCtrl>("Prefabs/Base/UI/Common/popup_msgbox"));
        game.Step();

        Assert.Equal((0, true), (game.Popups, KQ_UIBase.a_bCanPlay));
    }

    [Fact]
    public void Back_closes_the_topmost_popup_first_and_leaves_the_scene_last()
    {
        KQ_ResMGR.a_inst.a_strLastScene = "elsewhere";
        game.Screen.MessageBox(KQ_MBType.OneButton, "Below", null, [null, [game.Note("below")]]);
        game.Screen.EditBox("Between", null, null, game.Note("between"));
        game.Screen.OnQuitApplication();
        var wait = game.Screen.BeginWaitUI();
        game.Settle();

        game.Back();
        Assert.Equal(4, game.Popups);
        game.Screen.CloseUI(wait);
        game.Step();
        for (var left = 2; left >= 0; left--)
        {
            game.Back();
            Assert.Equal(left, game.Popups);
        }

        Assert.Equal(["between", "below"], game.Ran);
        Assert.False(game.Client.WantsToQuit || KQ_ResMGR.a_inst.a_bIsSwitching);
        game.Back();
        game.WaitFor(() => Scenes.Current == "elsewhere");
    }

    [Fact]
    public void The_quit_question_opens_only_once_and_quits_only_when_confirmed()
    {
        game.Screen.OnQuitApplication();
        game.Screen.OnQuitApplication();
        game.WaitAndTap("Continue");
        Assert.Equal((0, false), (game.Popups, game.Client.WantsToQuit));

        game.Screen.OnQuitApplication();
        game.WaitAndTap("Quit");
        Assert.True(game.Client.WantsToQuit);
    }

    [Fact]
    public void Back_does_not_close_the_maintenance_message_and_its_page_opens_after_the_game_ends()
    {
        game.Screen.DoMaintenanceMSG();
        game.Settle();
        game.Back();
        Assert.False(game.Client.WantsToQuit);
        game.Tap("Details");
        Assert.Equal((true, 0), (game.Client.WantsToQuit, game.OpenedPages.Count));

        var page = Localization.Get("text_key_url_service_info");
        game.Client.Dispose();
        Assert.Equal([page], game.OpenedPages);
    }

    [Fact]
    public void Leaving_a_screen_with_a_save_shows_a_wait_popup_and_then_loads_the_scene()
    {
        KQ_ResMGR.a_inst.a_bOFFLINE = true;
        game.Screen.m_vBackLoader!.a_strTargetScene = "elsewhere";
        game.Screen.m_vBackLoader.SaveAccountAndLoadScene();
        Assert.NotEqual(0, game.Popups);

        game.WaitFor(() => Scenes.Current == "elsewhere");
    }

    [Fact]
    public void The_achievement_mark_shows_whether_the_account_has_new_achievements()
    {
        var mark = new SceneObject("mark");
        game.Screen.a_vTopMenu!.m_vNewObjects = [null, mark];
        foreach (var achieved in new[] { true, false, true })
        {
            KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_bMissionArchive = achieved;
            game.Step();
            Assert.Equal(achieved, mark.Active);
        }
    }

    [Fact]
    public void A_screen_with_a_notice_message_box_and_wait_popup_allocates_nothing()
    {
        game.Screen.OnReceiveBMInfoMessage(new CS_ADVERTISEMENT_ACK { strAD = new string('w', 100) });
        game.Screen.MessageBox(KQ_MBType.TwoButton, "Well?", null);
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
        foreach (var name in buttons)
        {
            Scenes.Load("dev_dialogs");
            game.Step();
            game.Tap(name);
            game.WaitFor(() => game.Popups > 0 || game.Find("ui_item_announce") != null, what: name);
        }
    }
}
