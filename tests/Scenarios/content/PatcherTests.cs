using System.Text;
using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the first screen of the game, which downloads new content, and tells the player why it can't go on. The first
/// start installs all files.
/// </summary>
public sealed class PatcherTests
{
    private const string Login = KQ_ResMGR.LoginScene;
    private const string CannotConnect = "text_key_error_connect";
    private const string CannotSave = "text_key_error_storage";
    private const string Offline = "text_key_ui_network_state1";
    private const string MayUseMobileNetwork = "text_key_ui_network_state2";
    private const string ServiceIsClosed = "text_key_error_closed";
    private const string DamagedContent = "text_key_error_content";
    private const string Retry = "text_key_ui_popup_retry";
    private const string Quit = "text_key_ui_quit";

    [Fact]
    public void A_new_player_downloads_each_file_once_and_sees_a_rising_progress_bar()
    {
        using var scenario = new Scenario();
        var player = scenario.StartWithoutContent();
        var shownPercentages = ReadProgressUntilLogin(player);
        Assert.Equal([KQ_ResMGR.StartScene, KQ_ResMGR.PatchScene, Login], player.ScenesSeen);

        // The bar never falls. It rises in several steps, almost to its end.
        Assert.Equal(shownPercentages.Order(), shownPercentages);
        Assert.True(shownPercentages.Distinct().Count() > 3, string.Join(' ', shownPercentages));
        Assert.InRange(shownPercentages[^1], 81, 100);

        // The game has downloaded each file once.
        AssertUpToDate(scenario, player);
        int downloadCount = CountDownloads(scenario);
        Assert.Equal(scenario.Content.Files.Count(), downloadCount);

        // The next start downloads nothing.
        scenario.RestartGame(player).WaitForScene(Login);
        Assert.Equal(downloadCount, CountDownloads(scenario));
    }

    [Fact]
    public void The_name_of_the_file_that_is_being_downloaded_is_shown()
    {
        // Only in real time can a download stay unfinished.
        using var scenario = new Scenario(ownContent: true) { RealTime = true };

        // The first start installs all files. After that, there is a new one with a long text. Its download stops in
        // the middle.
        scenario.QuitGame(scenario.StartGame());
        string longText = string.Join(' ', Enumerable.Range(0, 9000));
        scenario.Content.Publish("slow.txt", Encoding.UTF8.GetBytes(longText));
        scenario.Faults.Fail(FaultInjection.PatchFile, Fault.Stalled);
        var player = scenario.StartGame();

        player.WaitForText("slow.txt", frames: 3000);
    }

    [Fact]
    public void Only_changed_files_are_downloaded_at_the_next_start()
    {
        // At the first start, the game has all files, so it downloads nothing.
        using var scenario = new Scenario(ownContent: true);
        var player = scenario.StartGame().WaitForScene(Login);

        // Now there are two new files: a layout, and a text whose name contains special characters.
        var newLayout = BundleFile.Of(("Prefabs/FX/news.layout", """<object name="fresh" />"""));
        scenario.Content.Publish("Assets/fx", newLayout);
        scenario.Content.Publish("Notes/새 소식 #1.txt", "hello"u8.ToArray());

        player = scenario.RestartGame(player).WaitForScene(Login);

        Assert.Equal(2, CountDownloads(scenario));
        AssertUpToDate(scenario, player);

        // The game can already use the new layout.
        Assert.Equal("fresh", KQ_ResMGR.a_inst.Load<SceneObject>("Prefabs/FX/news")?.Name);
    }

    /// <summary>Usually, the game downloads only files that are newer than the version that it has saved.</summary>
    [Fact]
    public void Content_from_another_service_is_replaced_even_if_its_version_is_higher()
    {
        using var scenario = new Scenario(ownContent: true);
        var player = scenario.StartGame();

        // The player has used another service before. So one file is different, and the saved version is higher than
        // that of this service.
        File.WriteAllText(Path.Combine(player.DataFolder, "Assets/place_keep"), "Another build's");
        player.InGame(() => KQ_ResMGR.a_inst).SaveLocalConfig(scenario.Content.Version + 12);

        player.WaitForScene(Login);
        AssertUpToDate(scenario, player);

        // The next start downloads nothing.
        int downloadCount = CountDownloads(scenario);
        scenario.RestartGame(player).WaitForScene(Login);
        Assert.Equal(downloadCount, CountDownloads(scenario));
    }

    /// <summary>
    /// The game saves up to which version it has all files, and later downloads only newer ones. So this version must
    /// not include a file that is missing.
    /// </summary>
    [Fact]
    public void The_saved_content_version_stops_before_a_file_that_cannot_be_written()
    {
        using var scenario = new Scenario(ownContent: true);
        scenario.QuitGame(scenario.StartGame());
        int oldVersion = scenario.Content.Version;

        // Each new file raises the version by one.
        foreach (string name in (string[])["a", "b", "c", "full/d", "e"])
            scenario.Content.Publish(name, [1, 2, 3]);

        // The game can't create the folder "full", because a file has this name. It treats this error like a full disk.
        string obstacle = Path.Combine(scenario.DataFolderOf("first"), "full");
        File.WriteAllText(obstacle, "");
        var player = scenario.StartGame();
        RetryOnceAndQuit(player, CannotSave);

        // Only "a", "b" and "c" can count as installed. The game unpacks several files at the same time, so "b" and "c"
        // may still be incomplete when the error appears.
        player = scenario.RestartGame(player).WaitForMessageBox(CannotSave);
        Assert.InRange(KQ_ResMGR.a_iBundleVersion, oldVersion + 1, oldVersion + 3);

        // Now there is room on the disk.
        File.Delete(obstacle);
        player.AnswerMessageBox(CannotSave, Retry).WaitForScene(Login);
        AssertUpToDate(scenario, player);
    }

    /// <summary>These paths lead to the data folder itself, or out of it.</summary>
    [Theory]
    [InlineData("")]
    [InlineData(".")]
    [InlineData("Assets/..")]
    [InlineData("../outside")]
    [InlineData("Assets\\..\\..\\outside")]
    public void Download_paths_outside_the_data_folder_are_rejected(string path)
    {
        using var scenario = new Scenario(ownContent: true);
        var player = scenario.StartGame();

        // The service tells the game to store a new file in this place. The game treats this like a lost connection.
        OfferNewFile(path);
        player.AnswerMessageBox(CannotConnect, Quit);

        // There is nothing new beside the data folder, and nothing has changed in it.
        string parentFolder = Path.GetDirectoryName(player.DataFolder)!;
        Assert.Equal([player.DataFolder], Directory.GetFileSystemEntries(parentFolder));
        AssertUpToDate(scenario, player);
    }

    /// <summary>
    /// At the start, the service tells the game which address to use from now on. An address on another computer is
    /// unsafe without encryption, because anybody on the way could read along.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("http://elsewhere.example/function/")]
    public void A_missing_or_unsafe_service_address_counts_as_a_connection_error(string? address)
    {
        using var scenario = new Scenario();
        var player = scenario.StartGame();
        Player.ChangeReplies(KQ_API.kq_service_status, reply => KQ_JSONCtrl.Set(reply["table0"]![0], "URL", address));

        player.WaitForMessageBox(CannotConnect);

        // The game still uses the old address.
        Assert.Equal(scenario.Service.Address, KQ_APICtrl.GetURL());
    }

    [Fact]
    public void Each_start_up_problem_shows_its_own_message_and_a_way_to_continue()
    {
        using var scenario = new Scenario();
        var player = scenario.StartWithoutContent();

        DenyPermissionOnce(player);

        // The player tries again, and grants the permission. But the device is offline.
        player.Device.Network = new FixedNetworkState(Reachability.None);
        RetryAfter(player, KQ_PatchUI.m_strPermissionDeniedMSG, nextMessage: Offline);

        // The device finds a mobile network, but can't reach the service, not even when the game repeats the request.
        player.Device.Network = new FixedNetworkState(Reachability.CarrierData);
        scenario.Faults.Fail(KQ_API.kq_service_status, Fault.Refused, times: 2);
        RetryAfter(player, Offline, nextMessage: CannotConnect);

        scenario.Faults.Status = ServiceStatus.Closed;
        RetryAfter(player, CannotConnect, nextMessage: ServiceIsClosed);

        // The service opens, but the list of new files is lost twice.
        scenario.Faults.Status = ServiceStatus.Open;
        scenario.Faults.Fail(KQ_API.kq_get_patch_list, Fault.Lost, times: 2);
        RetryAfter(player, ServiceIsClosed, nextMessage: CannotConnect);

        // The game downloads nothing over a mobile network before the player agrees.
        RetryAfter(player, CannotConnect, nextMessage: MayUseMobileNetwork);
        Assert.Equal(0, CountDownloads(scenario));

        // Escape must not close the message, because the player could do nothing on the screen behind it.
        player.PressEscape();
        player.Wait(0.5f);
        player.AnswerMessageBox(MayUseMobileNetwork, "text_key_ui_continue").WaitForScene(Login);
    }

    [Fact]
    public void During_maintenance_the_game_opens_a_web_page_about_it_and_quits()
    {
        using var scenario = new Scenario();
        scenario.Faults.Status = ServiceStatus.Maintenance;
        var player = scenario.StartWithoutContent();

        // The player can only press the button for details.
        AssertEscapeDoesNotQuit(player, "text_key_error_maintenance");
        player.AnswerMessageBox("text_key_error_maintenance", "text_key_ui_detail");

        AssertQuitsAndOpensPage(scenario, player, "text_key_url_service_info");
    }

    [Fact]
    public void An_outdated_game_opens_the_download_page_and_quits()
    {
        using var scenario = new Scenario();
        scenario.Faults.RefusesVersion = true;
        var player = scenario.StartWithoutContent();

        // The player can only press the button for the update. Nothing moves behind the message.
        AssertEscapeDoesNotQuit(player, "text_key_app_mismatch");
        Assert.Equal(0, Time.Scale);
        player.AnswerMessageBox("text_key_app_mismatch", "text_key_goto_app_update");

        AssertQuitsAndOpensPage(scenario, player, "text_key_url_google_store");
    }

    [Theory]
    [InlineData("AssetBundleConfig.quib")]
    [InlineData("Assets/base")]
    [InlineData("Assets/ui")]
    [InlineData("Assets/" + Login)]
    public void A_damaged_file_is_reported_and_downloaded_again(string file)
    {
        using var scenario = new Scenario(ownContent: true);

        scenario.QuitGame(scenario.StartGame());
        File.WriteAllText(Path.Combine(scenario.DataFolderOf("first"), file), "damaged");

        var player = scenario.StartGame().AnswerMessageBox(DamagedContent, Retry).WaitForScene(Login);

        AssertUpToDate(scenario, player);
    }

    [Fact]
    public void Damage_in_the_middle_of_a_bundle_is_noticed_at_the_start()
    {
        using var scenario = new Scenario(ownContent: true);

        scenario.QuitGame(scenario.StartGame());
        string file = Path.Combine(scenario.DataFolderOf("first"), "Assets/default");
        byte[] bytes = File.ReadAllBytes(file);

        // Overwrite some bytes in the middle of the file. Its length stays the same.
        bytes.AsSpan(bytes.Length / 2, 4096).Clear();
        File.WriteAllBytes(file, bytes);

        var player = scenario.StartGame().AnswerMessageBox(DamagedContent, Retry).WaitForScene(Login);

        AssertUpToDate(scenario, player);
    }

    [Fact]
    public void A_single_damaged_table_is_downloaded_again_without_asking_the_player()
    {
        using var scenario = new Scenario();

        scenario.QuitGame(scenario.StartGame().WaitForScene(Login));
        string table = Path.Combine(scenario.DataFolderOf("first"), "Charts/kq_item_chart.quib");
        byte[] intactTable = File.ReadAllBytes(table);
        File.WriteAllText(table, "damaged");

        scenario.StartGame().SignIn("Mender");

        // The game has replaced the table, and uses it.
        Assert.Equal(intactTable, File.ReadAllBytes(table));
        Assert.NotEmpty(KQ_ItemData.a_vBookItemData);

        // Version 0 would mean that the game has to download all other files again too.
        Assert.NotEqual(0, KQ_ResMGR.a_iBundleVersion);
    }

    [Fact]
    public void An_installation_without_the_patch_screen_asks_to_reinstall_the_game()
    {
        using var scenario = new Scenario(ownContent: true);

        // This file contains the patch screen, which downloads everything else.
        File.Delete(scenario.Content.PathOf("Assets/patch"));

        scenario.StartWithoutContent().WaitForText("reinstall the game");
    }

    /// <summary>
    /// The game restarts by itself to install an update. The content is in bundles, which may be new after that.
    /// </summary>
    [Fact]
    public void A_game_restart_opens_all_bundles_again_and_no_other_scene_can_interrupt_it()
    {
        using var scenario = new Scenario();
        var player = scenario.StartGame().WaitForScene(Login);
        var oldBundles = Assets.OpenBundles.ToList();
        player.ScenesSeen.Clear();

        // The restart begins. In the next frame, something else tries to open another scene.
        KQ_ResMGR.a_inst.Restart();
        player.Step();
        KQ_ResMGR.a_inst.LoadScene(KQ_ResMGR.LightLoadingScene);

        // That scene has never opened.
        player.WaitForScene(Login);
        Assert.Equal([KQ_ResMGR.LoadingScene, KQ_ResMGR.StartScene, KQ_ResMGR.PatchScene, Login], player.ScenesSeen);

        // Bundles with the same names are open. All were opened again, except for the one that is part of the program.
        var newBundles = Assets.OpenBundles;
        Assert.Equal(
            oldBundles.Select(bundle => bundle.Name).Order(),
            newBundles.Select(bundle => bundle.Name).Order()
        );
        Assert.Equal([Assets.BuiltIn!], newBundles.Intersect(oldBundles));
    }

    private static int CountDownloads(Scenario scenario) => scenario.Faults.CountOf(FaultInjection.PatchFile);

    /// <summary>Waits for the login, and returns the percentages that the progress bar has shown.</summary>
    private static List<int> ReadProgressUntilLogin(Player player)
    {
        var shownPercentages = new List<int>();
        player.WaitFor(
            () =>
            {
                if (player.Shows(Localization.Get(KQ_PatchUI.m_strDownloadPatch)))
                    shownPercentages.Add(int.Parse(player.TextOf("percent").TrimEnd('%')));
                return Scenes.Current == Login;
            },
            3000
        );
        return shownPercentages;
    }

    /// <summary>Lets the service's list of new files contain one that the game must store under this path.</summary>
    private static void OfferNewFile(string localPath) => Player.ChangeReplies(KQ_API.kq_get_patch_list, reply =>
        {
            var row = JsonNode.Object();
            KQ_JSONCtrl.Set(row, "strRemotePath", "Assets/base");
            KQ_JSONCtrl.Set(row, "strLocalPath", localPath);
            KQ_JSONCtrl.Set(row, "iVersion", int.MaxValue);
            reply["table1"] = JsonNode.Array(row);
        });

    /// <summary>Fails unless the player has all files of the service, and has saved their version.</summary>
    private static void AssertUpToDate(Scenario scenario, Player player)
    {
        var config = KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath);
        Assert.Equal(scenario.Content.Version, KQ_JSONCtrl.GetINT(config, "Bundle Version"));
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    /// <summary>The game asks for a permission. The player denies it, but would grant it next time.</summary>
    private static void DenyPermissionOnce(Player player)
    {
        player.Device.Permissions = new ReluctantPlayer();
        player.AnswerMessageBox(KQ_PatchUI.m_strPermissionMSG, "text_key_ui_ok");
        player.WaitForMessageBox(KQ_PatchUI.m_strPermissionDeniedMSG);
    }

    /// <summary>Taps "Retry" in a message, and waits for the next one.</summary>
    private static void RetryAfter(Player player, string message, string nextMessage)
    {
        player.AnswerMessageBox(message, Retry);
        player.WaitForMessageBox(nextMessage);
    }

    /// <summary>Taps "Retry", which leads to the same message again, and then "Quit".</summary>
    private static void RetryOnceAndQuit(Player player, string message)
    {
        player.AnswerMessageBox(message, Retry);
        player.AnswerMessageBox(message, Quit);
        Assert.True(player.Client.WantsToQuit);
    }

    private static void AssertEscapeDoesNotQuit(Player player, string message)
    {
        player.WaitForMessageBox(message);
        player.PressEscape();
        player.Wait(0.5f);
        Assert.False(player.Client.WantsToQuit);
    }

    /// <summary>
    /// Fails unless the game wants to quit, has downloaded nothing, and opens only this page in the browser.
    /// </summary>
    private static void AssertQuitsAndOpensPage(Scenario scenario, Player player, string pageKey)
    {
        Assert.True(player.Client.WantsToQuit);
        Assert.Equal(0, CountDownloads(scenario));

        string page = Localization.Get(pageKey);
        scenario.QuitGame(player);
        Assert.Equal([page], player.OpenedPages);
    }

    /// <summary>Denies the permission at the first request and grants it at the second.</summary>
    private sealed class ReluctantPlayer : IPermissions
    {
        private int requestCount;

        public void Check(IReadOnlyList<string> permissions, Action granted, Action denied) => denied();

        public void Request(IReadOnlyList<string> permissions, Action granted, Action denied)
        {
            requestCount++;
            Client.Current.Post(requestCount == 1 ? denied : granted);
        }
    }
}
