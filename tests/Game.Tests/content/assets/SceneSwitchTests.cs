namespace Orvane.Game.Tests;

public sealed class SceneSwitchTests : IDisposable
{
    private readonly GameClient game = new();
    private readonly List<string> seen = [];

    public SceneSwitchTests()
    {
        game.AddLayouts(
            Screen("hub", """m_bUseBack="true" """),
            Screen("bag"),
            Screen("shop"),
            Screen("stage", """m_bUsePrev="false" """),
            Screen(KQ_ResMGR.CharacterScene)
        );
        Scenes.Loaded += () => seen.Add(Scenes.Current);
    }

    private static KQ_ResMGR Resources => KQ_ResMGR.a_inst;

    private static KQ_SceneLoader Loader => Scenes.Find<KQ_SceneLoader>()!;

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("hub", "", "hub")]
    [InlineData("hub stage", "hub", "hub")]
    [InlineData("hub bag shop", "bag", "hub")]
    [InlineData("hub bag bag", "hub", "hub")]
    [InlineData("bag stage shop", "bag", null)]
    public void GoPREV_and_GoBACK_return_only_to_screens_that_allow_it(string way, string previous, string? last)
    {
        Array.ForEach(way.Split(' '), game.GoTo);
        Assert.Equal((previous, last), (Resources.a_strPrevScene, Resources.a_strLastScene));

        Loader.GoPREV();
        Settle();
        Assert.Equal(previous == "" ? way : previous, Scenes.Current);
        string before = Scenes.Current;
        Loader.GoBACK();
        Settle();
        Assert.Equal(last ?? before, Scenes.Current);
    }

    [Theory]
    [InlineData("bag", "bag")]
    [InlineData("bag hub shop", "bag shop")]
    [InlineData("bag shop ", "bag shop")]
    [InlineData("bag bag", "bag")]
    [InlineData("bag shop bag", "bag")]
    public void The_latest_scene_requested_during_a_scene_change_is_loaded_next(string requests, string loaded)
    {
        foreach (string scene in requests.Split(' '))
            Resources.LoadScene(scene);
        Settle();

        Assert.Equal(loaded.Split(' '), seen);
    }

    [Theory]
    [InlineData(null, null, "bag")]
    [InlineData(22, KQ_ResMGR.LoadingScene, "ui_scene_load bag")]
    [InlineData(21, null, "ui_scene_load_l bag")]
    [InlineData(21, KQ_ResMGR.LoadingScene, "ui_scene_load bag")]
    public void Low_end_devices_use_the_light_loading_scene_unless_another_is_named(
        int? apiLevel,
        string? named,
        string loaded
    )
    {
        Device.Current.ApiLevel = apiLevel;
        KQ_SingletonOBJ<KQ_ResMGR>.Destroy();
        game.Step();
        Resources.LoadScene("bag", named);
        Settle();

        Assert.Equal(loaded.Split(' '), seen);
        Assert.Equal("", Resources.a_strPrevScene);
    }

    [Fact]
    public void The_loading_screen_shows_a_tip_and_a_percentage_slightly_ahead_of_the_progress()
    {
        game.GoTo(KQ_ResMGR.LoadingScene);
        KQ_Progress.a_inst.Init(0, 1, 0, 1);
        KQ_Progress.a_inst.Add(new KQ_ProgressValue { a_fValue = 0.5f });
        game.Step();

        var screen = Scenes.Find<KQ_LoadUI>()!;
        Assert.Equal("60%", game.TextOf("percent"));
        int tip = Array.IndexOf(screen.m_vToolTipOBJ!, Assert.Single(screen.m_vToolTipOBJ!, each => each!.Active));
        Assert.Equal(screen.m_vSprite![tip], screen.m_vToolTipIMG!.Drawing!.Name);
        Assert.Equal(0, game.BytesOfFrames());
    }

    [Fact]
    public void The_level_manager_exists_until_the_stage_is_left()
    {
        KQ_JSONCtrl.SaveToFile(KQ_ChartMGR.m_strChartPath + "stage/cave.quib", JsonNode.Object());
        Resources.LoadScene("stage", KQ_ResMGR.LoadingScene, "cave", Vector3.UnitX, Vector3.UnitZ);
        Settle();
        var level = KQ_SingletonOBJ<KQ_GameMGR>.a_vExisting;
        Assert.Equal(("stage", Vector3.UnitX, Vector3.UnitZ), (Scenes.Current, level!.a_vStartPOS, level.a_vStartDIR));

        game.GoTo("hub");
        Assert.False(level.Exists());
    }

    [Theory]
    [InlineData(null)]
    [InlineData(KQ_ResMGR.LoadingScene)]
    public void A_damaged_level_file_shows_an_error_and_is_downloaded_again_at_the_next_start(string? loadingScene)
    {
        AtomicFile.Write(KQ_ChartMGR.m_strChartPath + "stage/cave.quib", [1, 2, 3]);
        Resources.SaveLocalConfig(93);
        game.GoTo("hub");
        game.ExpectError("cave.quib");
        Resources.LoadScene("stage", loadingScene, "cave");
        game.Answer("text_key_error_content", "text_key_ui_quit");

        Assert.DoesNotContain("stage", seen);
        Assert.Equal((true, 0), (game.Client.WantsToQuit, KQ_ResMGR.a_iBundleVersion));
    }

    [Fact]
    public void A_missing_scene_shows_an_error_and_returns_to_hero_selection()
    {
        game.GoTo("hub");
        Resources.LoadScene("nowhere", KQ_ResMGR.LoadingScene, "nothing");
        game.Answer("text_key_error_scene_missing", "text_key_ui_ok");

        Assert.Equal(["hub", KQ_ResMGR.CharacterScene], seen);
    }

    private static (string, string) Screen(string name, string flags = "") =>
        (
            Scenes.Folder + name,
            $"""
            <scene>
              <KQ_UIBase m_vRootUI="#root" m_vPopupUIs="#root" {flags}/>
              <KQ_SceneLoader />
              <ui id="root" />
            </scene>
            """
        );

    private void Settle() => game.WaitFor(() => !Resources.a_bIsSwitching);
}
