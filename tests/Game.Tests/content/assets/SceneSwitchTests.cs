namespace Orvane.Game.Tests;

/// <summary>
/// Tests how the game changes its scene. The scenes are empty: "town" is a main screen, which players can go back to.
/// "bag" and "shop" are ordinary menus. A "stage" is never opened again by a button that leads back.
/// </summary>
public sealed class SceneSwitchTests : IDisposable
{
    private readonly GameClient game = new();

    // Names of all scenes that were loaded.
    private readonly List<string> loadedScenes = [];

    public SceneSwitchTests()
    {
        game.AddLayouts(
            Screen("town", """m_bUseBack="true" """),
            Screen("bag"),
            Screen("shop"),
            Screen("stage", """m_bUsePrev="false" """),
            Screen(KQ_ResMGR.CharacterScene)
        );
        Scenes.Loaded += () => loadedScenes.Add(Scenes.Current);
    }

    private static KQ_ResMGR Resources => KQ_ResMGR.a_inst;

    private static KQ_SceneLoader Loader => Scenes.Find<KQ_SceneLoader>()!;

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("town bag shop", "bag")]
    [InlineData("town stage", "town")]
    [InlineData("town bag bag", "town")] // Opening the same scene again does not count.
    [InlineData("bag stage shop", "bag")] // A stage cannot be opened again.
    [InlineData("town", "town")] // There is no earlier scene.
    public void GoPREV_leads_to_the_previous_scene(string visitedScenes, string expectedScene)
    {
        Visit(visitedScenes);

        // A button that leads back calls this.
        Loader.GoPREV();
        WaitForScene();

        Assert.Equal(expectedScene, Scenes.Current);
    }

    [Theory]
    [InlineData("town bag shop", "town")]
    [InlineData("town stage", "town")]
    [InlineData("bag stage shop", "shop")] // No main screen was visited, so the player stays in the shop.
    public void GoBACK_leads_to_the_last_main_screen(string visitedScenes, string expectedScene)
    {
        // Only the town is a main screen.
        Visit(visitedScenes);

        Loader.GoBACK();
        WaitForScene();

        Assert.Equal(expectedScene, Scenes.Current);
    }

    [Fact]
    public void Of_all_scenes_requested_during_a_scene_change_only_the_last_one_follows()
    {
        // The bag begins to load at once. The other requests come meanwhile.
        Resources.LoadScene("bag");
        Resources.LoadScene("town");
        Resources.LoadScene("shop");
        WaitForScene();

        Assert.Equal(["bag", "shop"], loadedScenes);
    }

    [Fact]
    public void A_request_without_a_scene_does_not_replace_the_request_that_is_waiting()
    {
        // The bag begins to load at once, and the shop has to wait. Another scene would take the place of the shop.
        Resources.LoadScene("bag");
        Resources.LoadScene("shop");
        Resources.LoadScene("");
        WaitForScene();

        Assert.Equal(["bag", "shop"], loadedScenes);
    }

    [Fact]
    public void A_scene_that_is_already_loading_is_not_loaded_again()
    {
        Resources.LoadScene("bag");
        Resources.LoadScene("bag");
        WaitForScene();

        Assert.Equal(["bag"], loadedScenes);
    }

    [Fact]
    public void Another_request_for_the_scene_that_is_already_loading_cancels_the_requests_between()
    {
        Resources.LoadScene("bag");
        Resources.LoadScene("shop");
        Resources.LoadScene("bag");
        WaitForScene();

        Assert.Equal(["bag"], loadedScenes);
    }

    [Fact]
    public void A_normal_device_shows_a_loading_scene_only_on_request()
    {
        Resources.LoadScene("bag");
        WaitForScene();
        Assert.Equal(["bag"], loadedScenes);

        Resources.LoadScene("shop", KQ_ResMGR.LoadingScene);
        WaitForScene();
        Assert.Equal(["bag", KQ_ResMGR.LoadingScene, "shop"], loadedScenes);
    }

    [Fact]
    public void The_loading_scene_does_not_count_as_the_previous_scene()
    {
        game.GoTo("bag");

        Resources.LoadScene("shop", KQ_ResMGR.LoadingScene);
        WaitForScene();

        Assert.Equal("bag", Resources.a_strPrevScene);
    }

    /// <summary>A device with an old system counts as weak.</summary>
    [Fact]
    public void A_weak_device_always_shows_a_loading_scene()
    {
        UseSystem(version: 21);

        Resources.LoadScene("bag");
        WaitForScene();

        Assert.Equal([KQ_ResMGR.LightLoadingScene, "bag"], loadedScenes);
    }

    [Fact]
    public void A_weak_device_shows_the_loading_scene_that_the_request_names()
    {
        UseSystem(version: 21);

        Resources.LoadScene("shop", KQ_ResMGR.LoadingScene);
        WaitForScene();

        Assert.Equal([KQ_ResMGR.LoadingScene, "shop"], loadedScenes);
    }

    [Fact]
    public void A_device_with_a_newer_system_does_not_count_as_weak()
    {
        UseSystem(version: 22);

        Resources.LoadScene("bag");
        WaitForScene();

        // A weak device would show a loading scene first.
        Assert.Equal(["bag"], loadedScenes);
    }

    [Fact]
    public void The_loading_screen_shows_a_percentage_slightly_ahead_of_the_progress()
    {
        OpenLoadingScreen(progress: 0.5f);

        // The last part of loading reports no progress, so the bar must be full before it. That is why the screen shows
        // 1.2 times the progress.
        Assert.Equal("60%", game.TextOf("percent"));
    }

    [Fact]
    public void The_loading_screen_allocates_no_memory_in_each_frame()
    {
        OpenLoadingScreen(progress: 0.5f);

        Assert.Equal(0, game.BytesAllocatedInFrames());
    }

    [Fact]
    public void The_loading_screen_shows_one_tip_with_its_picture()
    {
        OpenLoadingScreen(progress: 0.5f);

        var screen = Scenes.Find<KQ_LoadUI>()!;
        var tips = screen.m_vToolTipOBJ!;
        var shownTip = Assert.Single(tips, tip => tip!.Active);

        // The names of the pictures have the same order as the tips.
        string expectedPicture = screen.m_vSprite![Array.IndexOf(tips, shownTip)];
        Assert.Equal(expectedPicture, screen.m_vToolTipIMG!.Drawing!.Name);
    }

    [Fact]
    public void The_level_manager_knows_where_the_hero_starts()
    {
        var position = Vector3.UnitX;
        var rotation = Vector3.UnitZ;

        OpenStage(position, rotation);

        var level = KQ_SingletonOBJ<KQ_GameMGR>.a_vExisting!;
        Assert.Equal(position, level.a_vStartPOS);
        Assert.Equal(rotation, level.a_vStartDIR);
    }

    [Fact]
    public void The_level_manager_exists_until_the_stage_is_left()
    {
        OpenStage(startPosition: Vector3.Zero, startRotation: Vector3.Zero);
        var level = KQ_SingletonOBJ<KQ_GameMGR>.a_vExisting;
        Assert.True(level.Exists());

        game.GoTo("town");

        Assert.False(level.Exists());
    }

    [Theory]
    [InlineData(null)] // No loading scene is shown meanwhile.
    [InlineData(KQ_ResMGR.LoadingScene)]
    public void If_the_file_of_a_level_is_damaged_the_game_closes_and_the_next_start_downloads_everything(
        string? loadingScene
    )
    {
        const int NothingIsInstalled = 0;
        Resources.SaveLocalConfig(iVersion: 93);
        game.GoTo("town");

        // These bytes are no valid file for a level.
        AtomicFile.Write(KQ_ChartMGR.m_strChartPath + "stage/cave.quib", [1, 2, 3]);
        game.ExpectError("cave.quib");

        // The player wants to open the stage, but can only close the game.
        Resources.LoadScene("stage", loadingScene, "cave");
        game.AnswerMessageBox("text_key_error_content", "text_key_ui_quit");

        Assert.DoesNotContain("stage", loadedScenes);
        Assert.True(game.Client.WantsToQuit);

        // So the next start downloads everything.
        Assert.Equal(NothingIsInstalled, KQ_ResMGR.a_iBundleVersion);
    }

    [Fact]
    public void A_missing_scene_shows_an_error_and_returns_to_hero_selection()
    {
        game.GoTo("town");

        // Neither the scene nor the file of its level exists.
        Resources.LoadScene("missing", KQ_ResMGR.LoadingScene, "nothing");
        game.AnswerMessageBox("text_key_error_scene_missing", "text_key_ui_ok");

        Assert.Equal(["town", KQ_ResMGR.CharacterScene], loadedScenes);
    }

    private static (string, string) Screen(string name, string settings = "") =>
        (
            Scenes.Folder + name,
            $"""
            <scene>
              <KQ_UIBase m_vRootUI="#root" m_vPopupUIs="#root" {settings}/>
              <KQ_SceneLoader />
              <ui id="root" />
            </scene>
            """
        );

    private void Visit(string scenes)
    {
        foreach (string scene in scenes.Split(' '))
            game.GoTo(scene);
    }

    private void UseSystem(int version)
    {
        Device.Current.ApiLevel = version;

        // The manager checks the device when it is created, so create it again.
        KQ_SingletonOBJ<KQ_ResMGR>.Destroy();
        game.Step();
    }

    private void OpenStage(Vector3 startPosition, Vector3 startRotation)
    {
        // Every stage needs the file of its level. This one is empty.
        KQ_JSONCtrl.SaveToFile(KQ_ChartMGR.m_strChartPath + "stage/cave.quib", JsonNode.Object());

        Resources.LoadScene("stage", KQ_ResMGR.LoadingScene, "cave", startPosition, startRotation);
        WaitForScene();
        Assert.Equal("stage", Scenes.Current);
    }

    private void WaitForScene() => game.WaitFor(() => !Resources.a_bIsSwitching);

    private void OpenLoadingScreen(float progress)
    {
        game.GoTo(KQ_ResMGR.LoadingScene);
        KQ_Progress.a_inst.Init(fMIN: 0, fRANGE: 1, fWWW_MIN: 0, fWWW_RANGE: 1);
        KQ_Progress.a_inst.Add(new KQ_ProgressValue { a_fValue = progress });
        game.Step();
    }
}
