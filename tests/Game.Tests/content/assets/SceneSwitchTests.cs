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
    public void GoPREV_leads_to_the_scene_before(string visitedScenes, string expectedScene)
    {
        Visit(visitedScenes);

        // This is what a button that leads back does.
        Loader.GoPREV();
        WaitForScene();

        Assert.Equal(expectedScene, Scenes.Current);
    }

    [Theory]
    [InlineData("town bag shop", "town")]
    [InlineData("town stage", "town")]
    [InlineData("bag stage shop", "shop")] // There is no main screen.
    public void GoBACK_leads_to_the_last_main_screen(string visitedScenes, string expectedScene)
    {
        // Only the town is a main screen.
        Visit(visitedScenes);

        Loader.GoBACK();
        WaitForScene();

        Assert.Equal(expectedScene, Scenes.Current);
    }

    [Theory]
    [InlineData("bag", "bag")] // There is only one request.
    [InlineData("bag town shop", "bag shop")]
    [InlineData("bag shop ", "bag shop")] // The last request names no scene.
    [InlineData("bag bag", "bag")]
    [InlineData("bag shop bag", "bag")] // The last request is for the scene that is already loading.
    public void Of_all_scenes_requested_during_a_scene_change_only_the_last_one_follows(
        string requestedScenes,
        string expectedScenes
    )
    {
        // The first scene begins to load at once. All other requests come meanwhile.
        foreach (string scene in requestedScenes.Split(' '))
            Resources.LoadScene(scene);
        WaitForScene();

        Assert.Equal(expectedScenes.Split(' '), loadedScenes);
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

        // The loading scene does not count as the one before.
        Assert.Equal("bag", Resources.a_strPrevScene);
    }

    [Fact]
    public void A_weak_device_always_shows_a_loading_scene()
    {
        const int OldSystem = 21;
        Device.Current.ApiLevel = OldSystem;

        // The manager checks the device when it is created, so create it again.
        KQ_SingletonOBJ<KQ_ResMGR>.Destroy();
        game.Step();

        Resources.LoadScene("bag");
        WaitForScene();
        Assert.Equal([KQ_ResMGR.LightLoadingScene, "bag"], loadedScenes);

        // This request names another loading scene, which is used instead.
        loadedScenes.Clear();
        Resources.LoadScene("shop", KQ_ResMGR.LoadingScene);
        WaitForScene();
        Assert.Equal([KQ_ResMGR.LoadingScene, "shop"], loadedScenes);
    }

    [Fact]
    public void A_newer_system_does_not_count_as_a_weak_device()
    {
        const int NewerSystem = 22;
        Device.Current.ApiLevel = NewerSystem;

        // The manager checks the device when it is created, so create it again.
        KQ_SingletonOBJ<KQ_ResMGR>.Destroy();
        game.Step();

        Resources.LoadScene("bag");
        WaitForScene();

        Assert.Equal(["bag"], loadedScenes);
    }

    [Fact]
    public void The_loading_screen_shows_a_percentage_slightly_ahead_of_the_progress()
    {
        OpenLoadingScreen(progress: 0.5f);

        // Half of the progress is shown as 60 percent. The last part of loading reports no progress, so the bar must be
        // full before it.
        Assert.Equal("60%", game.TextOf("percent"));

        // Updating the text in each frame must cause no garbage.
        Assert.Equal(0, game.BytesOfFrames());
    }

    [Fact]
    public void The_loading_screen_shows_one_tip_with_its_picture()
    {
        OpenLoadingScreen(progress: 0.5f);

        var screen = Scenes.Find<KQ_LoadUI>()!;
        var tip = Assert.Single(screen.m_vToolTipOBJ!, tip => tip!.Active);

        // The picture has the same place in its list as the tip.
        string? picture = screen.m_vSprite![Array.IndexOf(screen.m_vToolTipOBJ!, tip)];
        Assert.Equal(picture, screen.m_vToolTipIMG!.Drawing!.Name);
    }

    [Fact]
    public void The_level_manager_exists_until_the_stage_is_left()
    {
        var startPosition = Vector3.UnitX;
        var startRotation = Vector3.UnitZ;

        // Every stage needs the file of its level. This one is empty.
        KQ_JSONCtrl.SaveToFile(KQ_ChartMGR.m_strChartPath + "stage/cave.quib", JsonNode.Object());

        // This opens a stage with the level "cave".
        Resources.LoadScene("stage", KQ_ResMGR.LoadingScene, "cave", startPosition, startRotation);
        WaitForScene();

        Assert.Equal("stage", Scenes.Current);
        var level = KQ_SingletonOBJ<KQ_GameMGR>.a_vExisting!;
        Assert.Equal(startPosition, level.a_vStartPOS);
        Assert.Equal(startRotation, level.a_vStartDIR);

        game.GoTo("town");
        Assert.False(level.Exists());
    }

    [Theory]
    [InlineData(null)]
    [InlineData(KQ_ResMGR.LoadingScene)]
    public void A_damaged_level_file_shows_an_error_and_is_downloaded_again_at_the_next_start(string? loadingScene)
    {
        // These bytes are no valid file for a level.
        AtomicFile.Write(KQ_ChartMGR.m_strChartPath + "stage/cave.quib", [1, 2, 3]);
        Resources.SaveLocalConfig(iVersion: 93);
        game.GoTo("town");
        game.ExpectError("cave.quib");

        Resources.LoadScene("stage", loadingScene, "cave");
        game.Answer("text_key_error_content", "text_key_ui_quit");

        Assert.DoesNotContain("stage", loadedScenes);
        Assert.True(game.Client.WantsToQuit);

        // Version 0 means that everything must be downloaded.
        Assert.Equal(0, KQ_ResMGR.a_iBundleVersion);
    }

    [Fact]
    public void A_missing_scene_shows_an_error_and_returns_to_hero_selection()
    {
        game.GoTo("town");

        // Neither the scene nor the file of its level exists.
        Resources.LoadScene("missing", KQ_ResMGR.LoadingScene, "nothing");
        game.Answer("text_key_error_scene_missing", "text_key_ui_ok");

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

    private void WaitForScene() => game.WaitFor(() => !Resources.a_bIsSwitching);

    private void OpenLoadingScreen(float progress)
    {
        game.GoTo(KQ_ResMGR.LoadingScene);
        KQ_Progress.a_inst.Init(fMIN: 0, fRANGE: 1, fWWW_MIN: 0, fWWW_RANGE: 1);
        KQ_Progress.a_inst.Add(new KQ_ProgressValue { a_fValue = progress });
        game.Step();
    }
}
