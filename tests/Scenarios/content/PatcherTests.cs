using System.Text;
using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class PatcherTests
{
    private const string Login = KQ_ResMGR.LoginScene;
    private const string CannotConnect = "text_key_error_connect";
    private const string Retry = "text_key_ui_popup_retry";
    private const string Quit = "text_key_ui_quit";

    [Fact]
    public void A_new_player_downloads_everything_once_with_a_rising_progress_bar()
    {
        using var scenario = new Scenario();
        var player = scenario.StartFirstDay();
        var shown = new List<int>();
        player.WaitFor(
            () =>
            {
                if (player.Shows(Localization.Get(KQ_PatchUI.m_strDownloadPatch)))
                    shown.Add(int.Parse(player.TextOf("percent").TrimEnd('%')));
                return Scenes.Current == Login;
            },
            3000
        );

        Assert.Equal([KQ_ResMGR.StartScene, KQ_ResMGR.PatchScene, Login], player.ScenesSeen);
        Assert.Equal(shown.Order(), shown);
        Assert.True(shown.Distinct().Count() > 3 && shown[^1] > 80, string.Join(' ', shown));
        AssertUpToDate(scenario, player);

        int downloads = scenario.Faults.CountOf(FaultInjection.PatchFile);
        Assert.Equal(scenario.Content.Files.Count(), downloads);
        scenario.Restart(player).RunTo(Login);
        Assert.Equal(downloads, scenario.Faults.CountOf(FaultInjection.PatchFile));
    }

    [Fact]
    public void The_file_name_appears_only_if_the_download_takes_long()
    {
        using var scenario = new Scenario(ownContent: true) { RealTime = true };
        scenario.Quit(scenario.Start());
        scenario.Content.Publish("slow.txt", Encoding.UTF8.GetBytes(string.Join(' ', Enumerable.Range(0, 9000))));
        scenario.Faults.Fail(FaultInjection.PatchFile, Fault.Stalled);
        var player = scenario.Start();
        bool IsNamed() =>
            Ui
                .Current.Canvas.Widgets.ToArray()
                .Any(placed => placed is { Widget: Label { Text: "slow.txt" }, Alpha: > 0 });

        player.WaitFor(() => player.Find("download") != null, 3000);
        player.Wait(0.5f);
        Assert.False(IsNamed());
        player.Wait(1);
        Assert.True(IsNamed());
    }

    [Fact]
    public void Only_changed_files_are_downloaded_at_the_next_start()
    {
        using var scenario = new Scenario(ownContent: true);
        var player = scenario.Start().RunTo(Login);
        scenario.Content.Publish("Assets/fx", BundleFile.Of(("Prefabs/FX/news.layout", """<object name="fresh" />""")));
        scenario.Content.Publish("Notes/새 소식 #1.txt", "hello"u8.ToArray());
        player = scenario.Restart(player).RunTo(Login);

        Assert.Equal("fresh", KQ_ResMGR.a_inst.Load<SceneObject>("Prefabs/FX/news")?.Name);
        Assert.Equal(2, scenario.Faults.CountOf(FaultInjection.PatchFile));
        AssertUpToDate(scenario, player);
    }

    [Fact]
    public void Content_from_an_unknown_build_is_replaced_once()
    {
        using var scenario = new Scenario(ownContent: true);
        var player = scenario.Start();
        File.WriteAllText(Path.Combine(player.DataFolder, "Assets/place_keep"), "Another build's");
        player.Ask(() => KQ_ResMGR.a_inst).SaveLocalConfig(scenario.Content.Version + 12);
        player.RunTo(Login);
        AssertUpToDate(scenario, player);

        int downloads = scenario.Faults.CountOf(FaultInjection.PatchFile);
        scenario.Restart(player).RunTo(Login);
        Assert.Equal(downloads, scenario.Faults.CountOf(FaultInjection.PatchFile));
    }

    [Fact]
    public void The_saved_content_version_stops_before_a_file_that_cannot_be_written()
    {
        using var scenario = new Scenario(ownContent: true);
        scenario.Quit(scenario.Start());
        int installed = scenario.Content.Version;
        foreach (string name in (string[])["a", "b", "c", "full/d", "e"])
            scenario.Content.Publish(name, [1, 2, 3]);

        // The game cannot create a folder if a file has the same name. It treats this error like a full disk.
        string obstacle = Path.Combine(scenario.DataFolderOf("first"), "full");
        File.WriteAllText(obstacle, "");
        var player = scenario.Start().Answer("text_key_error_storage", Retry).Answer("text_key_error_storage", Quit);
        Assert.True(player.Client.WantsToQuit);

        player = scenario.Restart(player).WaitForBox("text_key_error_storage");
        Assert.InRange(KQ_ResMGR.a_iBundleVersion, installed + 1, installed + 3);
        File.Delete(obstacle);
        player.Answer("text_key_error_storage", Retry).RunTo(Login);
        AssertUpToDate(scenario, player);
    }

    [Theory]
    [InlineData("")]
    [InlineData(".")]
    [InlineData("Assets/..")]
    [InlineData("../outside")]
    [InlineData("Assets\\..\\..\\outside")]
    public void Download_paths_outside_the_data_folder_are_rejected(string target)
    {
        using var scenario = new Scenario(ownContent: true);
        var player = scenario.Start();
        Player.Forge(KQ_API.kq_get_patch_list, reply =>
        {
            var row = JsonNode.Object();
            KQ_JSONCtrl.Set(row, "strRemotePath", "Assets/base");
            KQ_JSONCtrl.Set(row, "strLocalPath", target);
            KQ_JSONCtrl.Set(row, "iVersion", int.MaxValue);
            reply["table1"] = JsonNode.Array(row);
        });
        player.Answer(CannotConnect, Quit);

        Assert.Equal([player.DataFolder], Directory.GetFileSystemEntries(Path.GetDirectoryName(player.DataFolder)!));
        AssertUpToDate(scenario, player);
    }

    [Theory]
    [InlineData(null)]
    [InlineData("http://elsewhere.example/function/")]
    public void A_missing_or_unsafe_service_address_counts_as_a_connection_error(string? address)
    {
        using var scenario = new Scenario();
        var player = scenario.Start();
        Player.Forge(KQ_API.kq_service_status, reply => KQ_JSONCtrl.Set(reply["table0"]![0], "URL", address));
        player.WaitForBox(CannotConnect);

        Assert.Equal(scenario.Service.Address, KQ_APICtrl.GetURL());
    }

    [Fact]
    public void Each_start_up_problem_shows_its_own_message_and_a_way_to_continue()
    {
        using var scenario = new Scenario();
        var player = scenario.StartFirstDay();
        var permissions = new ReluctantPlayer();
        player.Device.Permissions = permissions;
        player.Device.Network = new FixedNetworkState(Reachability.None);
        scenario.Faults.Status = ServiceStatus.Closed;
        scenario.Faults.Fail(KQ_API.kq_service_status, Fault.Refused, 2);
        scenario.Faults.Fail(KQ_API.kq_get_patch_list, Fault.Lost, 2);

        player
            .Answer(KQ_PatchUI.m_strPermissionMSG, "text_key_ui_ok")
            .Answer(KQ_PatchUI.m_strPermissionDeniedMSG, Retry);
        player.WaitForBox("text_key_ui_network_state1").Device.Network = new FixedNetworkState(
            Reachability.CarrierData
        );
        player
            .Answer("text_key_ui_network_state1", Retry)
            .Answer(CannotConnect, Retry)
            .WaitForBox("text_key_error_closed");
        scenario.Faults.Status = ServiceStatus.Open;
        player
            .Answer("text_key_error_closed", Retry)
            .Answer(CannotConnect, Retry)
            .WaitForBox("text_key_ui_network_state2");
        Assert.Equal(0, scenario.Faults.CountOf(FaultInjection.PatchFile));

        // The back key must not close the message, because the player could do nothing on the screen behind it.
        player.Back();
        player.Wait(0.5f);
        player.Answer("text_key_ui_network_state2", "text_key_ui_continue").RunTo(Login);
    }

    [Theory]
    [InlineData(false, "text_key_error_maintenance", "text_key_ui_detail", "text_key_url_service_info")]
    [InlineData(true, "text_key_app_mismatch", "text_key_goto_app_update", "text_key_url_google_store")]
    public void Maintenance_and_a_rejected_game_version_open_their_web_page_and_quit(
        bool refused,
        string message,
        string button,
        string page
    )
    {
        using var scenario = new Scenario();
        scenario.Faults.RefusesVersion = refused;
        scenario.Faults.Status = refused ? ServiceStatus.Open : ServiceStatus.Maintenance;
        var player = scenario.StartFirstDay().WaitForBox(message);
        player.Back();
        player.Wait(0.5f);
        Assert.False(player.Client.WantsToQuit);

        player.Answer(message, button);
        Assert.Equal((true, refused ? 0 : 1), (player.Client.WantsToQuit, Time.Scale));
        string address = Localization.Get(page);
        scenario.Quit(player);
        Assert.Equal([address], player.OpenedPages);
        Assert.Equal(0, scenario.Faults.CountOf(FaultInjection.PatchFile));
    }

    [Theory]
    [InlineData("AssetBundleConfig.quib")]
    [InlineData("Assets/base")]
    [InlineData("Assets/ui")]
    [InlineData("Assets/" + Login)]
    public void A_damaged_download_is_reported_and_fetched_again(string file)
    {
        using var scenario = new Scenario(ownContent: true);
        scenario.Quit(scenario.Start());
        File.WriteAllText(Path.Combine(scenario.DataFolderOf("first"), file), "torn");

        var player = scenario.Start().Answer("text_key_error_content", Retry).RunTo(Login);
        AssertUpToDate(scenario, player);
    }

    [Fact]
    public void Corrupt_data_inside_a_bundle_is_detected_at_start_up()
    {
        using var scenario = new Scenario(ownContent: true);
        scenario.Quit(scenario.Start());
        string file = Path.Combine(scenario.DataFolderOf("first"), "Assets/default");
        byte[] bytes = File.ReadAllBytes(file);
        bytes.AsSpan(bytes.Length / 2, 4096).Clear();
        File.WriteAllBytes(file, bytes);

        var player = scenario.Start().Answer("text_key_error_content", Retry).RunTo(Login);
        AssertUpToDate(scenario, player);
    }

    [Fact]
    public void A_damaged_table_file_is_fetched_again_while_the_tables_load()
    {
        using var scenario = new Scenario();
        scenario.Quit(scenario.Start().RunTo(Login));
        string table = Path.Combine(scenario.DataFolderOf("first"), "Charts/kq_item_chart.quib");
        byte[] whole = File.ReadAllBytes(table);
        File.WriteAllText(table, "torn");

        scenario.Start().SignIn("Mender");

        Assert.NotEmpty(KQ_ItemData.a_vBookItemData);
        Assert.Equal(whole, File.ReadAllBytes(table));
        Assert.NotEqual(0, KQ_ResMGR.a_iBundleVersion);
    }

    [Fact]
    public void An_installation_without_the_patch_screen_asks_to_reinstall_the_game()
    {
        using var scenario = new Scenario(ownContent: true);
        File.Delete(scenario.Content.PathOf("Assets/patch"));

        scenario.StartFirstDay().WaitForText("reinstall the game");
    }

    [Fact]
    public void A_game_restart_reloads_all_bundles_and_ignores_other_scene_changes()
    {
        using var scenario = new Scenario();
        var player = scenario.Start().RunTo(Login);
        var before = Assets.OpenBundles.ToList();
        KQ_ResMGR.a_inst.Restart();
        player.Step();
        KQ_ResMGR.a_inst.LoadScene(KQ_ResMGR.LightLoadingScene);
        player.RunTo(Login);

        Assert.Equal(
            [KQ_ResMGR.LoadingScene, KQ_ResMGR.StartScene, KQ_ResMGR.PatchScene, Login],
            player.ScenesSeen.Skip(3)
        );
        Assert.Equal(
            before.Select(bundle => bundle.Name).Order(),
            Assets.OpenBundles.Select(bundle => bundle.Name).Order()
        );
        Assert.Equal([Assets.BuiltIn!], Assets.OpenBundles.Intersect(before));
    }

    private static void AssertUpToDate(Scenario scenario, Player player)
    {
        Assert.Equal(
            scenario.Content.Version,
            KQ_JSONCtrl.GetINT(KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath), "Bundle Version")
        );
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    /// <summary>Denies the permission at the first request and grants it at the second.</summary>
    private sealed class ReluctantPlayer : IPermissions
    {
        private int asked;

        public void Check(IReadOnlyList<string> permissions, Action granted, Action denied) => denied();

        public void Request(IReadOnlyList<string> permissions, Action granted, Action denied) =>
            Client.Current.Post(++asked > 1 ? granted : denied);
    }
}
