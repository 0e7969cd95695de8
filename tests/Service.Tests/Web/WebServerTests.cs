using System.Net;
using Orvane.Peer;
using static Orvane.Peer.BarePlayer;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests what a game asks before the sign-in, how it downloads its files, and what happens when it repeats a request.
/// </summary>
public class WebServerTests : RunningService
{
    private const int MainVersion = 1;
    private const int CurrentSubVersion = 104;
    private const int NothingInstalled = 0;

    /// <summary>The status code of a service that players can use.</summary>
    private const int Open = 2;

    /// <summary>A game that has not signed in yet.</summary>
    private BarePlayer Visitor => new(Service.Address, "Visitor");

    [Theory]
    [InlineData(ServiceStatus.Open, 2)]
    [InlineData(ServiceStatus.Maintenance, 1)]
    [InlineData(ServiceStatus.Closed, 0)]
    public void A_starting_game_learns_whether_it_can_play_and_can_always_download(ServiceStatus status, int statusCode)
    {
        Service.FaultInjection.Status = status;

        // The game gets the status code twice, also when it checks its version.
        Assert.Equal(statusCode, ResultOf(LoadStatus()));
        Assert.Equal(statusCode, ResultOf(CheckVersion(CurrentSubVersion)));

        // Even if nobody can play now, the game can ask which files it has to download.
        Assert.Equal(ResultCode.Success, ResultOf(GetPatchList(NothingInstalled)));
    }

    [Fact]
    public void An_old_version_of_the_game_is_refused()
    {
        // The current version is 1.104.
        const int OldSubVersion = 103;

        Assert.Equal(ResultCode.Refused, ResultOf(CheckVersion(OldSubVersion)));
        Assert.Equal(ResultCode.Refused, ResultOf(GetPatchList(NothingInstalled, OldSubVersion)));
    }

    [Fact]
    public async Task A_game_can_start_and_download_while_the_service_is_busy()
    {
        // Keep the service busy until the gate opens.
        using var gate = new ManualResetEventSlim();
        var work = Service.Run(() => gate.Wait(TimeSpan.FromSeconds(30)));

        Assert.Equal(Open, ResultOf(LoadStatus()));
        Assert.Equal(ResultCode.Success, ResultOf(GetPatchList(NothingInstalled)));

        // The service was busy all the time. It becomes free because the gate opens, and not after the 30 seconds.
        Assert.False(work.IsCompleted);
        gate.Set();
        bool hasGateOpened = await work;
        Assert.True(hasGateOpened);
    }

    [Theory]
    [InlineData("AssetBundleConfig.quib")]
    [InlineData("Assets/base")]
    public void Games_download_compressed_copies_of_the_built_files(string path)
    {
        // The list says under which path the game stores each file, and under which one it can be downloaded.
        var list = GetPatchList(NothingInstalled);
        var file = list.Rows("table1").First(row => KQ_JSONCtrl.Get(row, "strLocalPath") == path);

        using var download = Visitor.Get(FolderOf(list) + KQ_JSONCtrl.Get(file, "strRemotePath"));
        using var content = new MemoryStream();
        Encryptor.Decompress(download, content);

        Assert.Equal(File.ReadAllBytes(Path.Combine(Repository.BuiltContent, path)), content.ToArray());
    }

    [Fact]
    public void A_game_with_the_newest_content_has_nothing_to_download()
    {
        // The list of files also names the newest version of the content.
        int newestVersion = KQ_JSONCtrl.GetINT(GetPatchList(NothingInstalled)["table0"]?[0], "ibundleVersion");

        Assert.Empty(GetPatchList(newestVersion).Rows("table1"));
    }

    [Fact]
    public void Only_files_of_the_patch_list_can_be_downloaded()
    {
        string folder = FolderOf(GetPatchList(NothingInstalled));

        // These are the list itself, a file outside of the folder, and a page that does not exist.
        AssertNotFound(folder + "patchlist.txt");
        AssertNotFound(folder + "..%2F..%2FOrvane.slnx");
        AssertNotFound(Service.Address + "kq_nothing.html");

        void AssertNotFound(string address)
        {
            var error = Assert.Throws<HttpRequestException>(() => Visitor.Get(address));
            Assert.Equal(HttpStatusCode.NotFound, error.StatusCode);
        }
    }

    /// <summary>
    /// The progress bar of a download counts files, although some are much larger than others. So the large files are
    /// spread among the small ones.
    /// </summary>
    [Fact]
    public void The_progress_bar_of_a_download_is_never_far_from_the_share_of_downloaded_bytes()
    {
        const double Tolerance = 0.02;
        var sizes = GetFileSizesOfLargestPatch();
        double totalSize = sizes.Sum();
        double shareOfLargestFile = sizes.Max() / totalSize;

        double downloadedSize = 0;
        for (int index = 0; index < sizes.Count; index++)
        {
            downloadedSize += sizes[index];
            double shareOfBytes = downloadedSize / totalSize;
            double progressBar = (index + 1.0) / sizes.Count;

            // The two may differ a little. A single large file can also bring the bytes ahead by its own size.
            Assert.InRange(shareOfBytes, progressBar - Tolerance, progressBar + shareOfLargestFile);
        }
    }

    [Fact]
    public async Task An_interrupted_download_can_be_resumed()
    {
        const int DownloadedBytes = 100_000;
        string address = FolderOf(GetPatchList(NothingInstalled)) + "Assets/ui";
        using var web = new HttpClient();
        byte[] file = await web.GetByteArrayAsync(address);

        // The game already has the first part of the file, and asks only for the rest.
        web.DefaultRequestHeaders.Range = new(DownloadedBytes, to: null);
        using var rest = await web.GetAsync(address);

        Assert.Equal(
            $"bytes {DownloadedBytes}-{file.Length - 1}/{file.Length}",
            $"{rest.Content.Headers.ContentRange}"
        );
        Assert.Equal(file[DownloadedBytes..], await rest.Content.ReadAsByteArrayAsync());
    }

    [Fact]
    public void The_address_of_a_request_can_have_about_a_million_characters_and_not_more()
    {
        // The address contains all values of a request, which can be whole tables. Here, it is one very long number.
        Assert.Equal(Open, ResultOf(LoadStatus(attempt: new string('9', 900_000))));
        Assert.Throws<HttpRequestException>(() => LoadStatus(attempt: new string('9', 1_100_000)));
    }

    [Fact]
    public void A_request_fails_if_it_has_a_text_in_place_of_a_number()
    {
        const string NotANumber = "1;DROP";
        var reply = Visitor.Call(KQ_API.kq_get_patch_list, NotANumber, MainVersion, CurrentSubVersion);

        // For a failure, the game expects only a result code, in Base64.
        string failure = Convert.ToBase64String("-1"u8);
        Assert.Equal($$"""{"result":"{{failure}}"}""", reply.ToString());
    }

    /// <summary>
    /// Before a game changes the account, it begins an update with a new number. If a reply gets lost, the game repeats
    /// the update with the same number.
    /// </summary>
    [Fact]
    public void A_repeated_update_changes_nothing_and_gets_the_lost_reply_even_after_a_restart()
    {
        var ada = LogIn("Ada");

        // The service deletes the account and its nickname, but the connection breaks before the game gets the reply.
        Service.FaultInjection.Fail(KQ_API.kq_delete_account, Fault.Cut);
        Assert.Throws<InvalidDataException>(() => DeleteAccount(updateNumber: 10));
        Assert.Null(InService(() => Service.Db.QueryScalar<string>($"SELECT nickname FROM account")));

        // The game repeats the update.
        string lostReply = DeleteAccount(updateNumber: 10);
        Assert.Equal(ResultCode.Success, ResultOf(JsonNode.Parse(lostReply)!));
        Service.Restart();
        Assert.Equal(lostReply, DeleteAccount(updateNumber: 10));

        // A new update fails, because the account no longer exists.
        Assert.NotEqual(lostReply, DeleteAccount(updateNumber: 11));

        string DeleteAccount(long updateNumber)
        {
            BeginUpdate(ada, updateNumber);
            return ada.Call(KQ_API.kq_delete_account, ada.Account).ToString();
        }
    }

    /// <summary>
    /// If the service gets the same request twice in a row, it takes the second one for a repeat whose reply was lost.
    /// Only the calls of an update of the account can also be repeated later.
    /// </summary>
    [Fact]
    public void The_same_change_is_made_again_only_if_another_request_came_in_between()
    {
        var ada = LogIn("Ada");
        NoteSavedPushTokens();

        // Push tokens never belong to an update. So even after one has begun, only two calls in a row are a repeat.
        BeginUpdate(ada, number: 10);
        SavePushToken(ada, "first");
        SavePushToken(ada, "first");
        SavePushToken(ada, "second");
        SavePushToken(ada, "first");

        string[] savedTokens = ["first", "second", "first"];
        Assert.Equal(savedTokens, InService(() => Service.Db.QueryColumn<string>($"SELECT token FROM saved")));
    }

    /// <summary>
    /// If the service gets the same request twice in a row, it takes the second one for a repeat, and only sends the
    /// first reply again.
    /// </summary>
    [Fact]
    public void A_request_is_no_repeat_if_another_one_came_in_between_even_if_that_was_refused()
    {
        const int Gold = 1000;
        var ada = LogInWithHero("Ada", level: 1);
        SetAmount(ada, Game.KQ_ResourceType.gold, Gold);

        // The reply says how much gold the player has now. A report for a hero that doesn't exist is refused.
        const long NoHero = 0;
        Assert.Equal(Gold, GoldIn(Report(ada.Hero)));
        Assert.Equal(ResultCode.Refused, ResultOf(Report(NoHero)));

        // If the same report counted as a repeat now, its reply would have the old amount.
        SetAmount(ada, Game.KQ_ResourceType.gold, Gold + 1);
        Assert.Equal(Gold + 1, GoldIn(Report(ada.Hero)));

        JsonNode Report(long hero) => ada.Call(KQ_API.kq_save_stageresource_result, 1, ada.Account, hero, 0, Gold, 0);

        static long GoldIn(JsonNode reply) => KQ_JSONCtrl.GetLONG(reply["table1"]![0], "Gold");
    }

    /// <summary>
    /// A game changes the account in numbered updates. If it repeats a change in the same update, the service only
    /// sends its first reply again.
    /// </summary>
    [Fact]
    public void A_repeated_request_that_only_reads_gets_current_data_even_in_an_update()
    {
        var ada = LogIn("Ada");
        BeginUpdate(ada, number: 10);
        string resourcesBefore = LoadResources();

        InService(() => Service.Db.Execute($"UPDATE resource SET amount = amount + 1"));

        Assert.NotEqual(resourcesBefore, LoadResources());

        string LoadResources() => ada.Call(KQ_API.kq_load_resource, 1, ada.Account).ToString();
    }

    private static string FolderOf(JsonNode patchList) => KQ_JSONCtrl.Get(patchList["table0"]?[0], "URL") + "Android/";

    private static void BeginUpdate(BarePlayer player, long number) =>
        player.Call(KQ_API.kq_begin_update, 1, player.Name, player.Account, number, 0);

    private static void SavePushToken(BarePlayer player, string token) =>
        player.Call(KQ_API.kq_fcm, player.Account, token, 1);

    /// <summary>Lets the database write each push token that the service saves to the table "saved".</summary>
    private void NoteSavedPushTokens() =>
        InService(() =>
            Service.Db.Execute(
                $"""
                CREATE TABLE saved (token TEXT);
                CREATE TRIGGER note AFTER UPDATE ON account_device
                BEGIN INSERT INTO saved VALUES (new.push_token); END
                """
            )
        );

    /// <summary>
    /// Returns the sizes of the files in the order of their download. Each version of the content has brought some
    /// files, and this takes the version with the most files.
    /// </summary>
    private List<double> GetFileSizesOfLargestPatch()
    {
        var largestPatch = GetPatchList(NothingInstalled)
            .Rows("table1")
            .GroupBy(file => KQ_JSONCtrl.GetINT(file, "iVersion"))
            .MaxBy(files => files.Count())!;
        return [.. largestPatch.Select(file => SizeOf(KQ_JSONCtrl.Get(file, "strLocalPath", "")))];

        static double SizeOf(string path) => new FileInfo(Path.Combine(Repository.BuiltContent, path)).Length;
    }

    /// <param name="attempt">How often the game has tried it. The service ignores this number.</param>
    private JsonNode LoadStatus(string attempt = "1") => Visitor.Call(KQ_API.kq_service_status, attempt);

    private JsonNode CheckVersion(int subVersion) =>
        Visitor.Call(KQ_API.kq_check_app_version, 9, MainVersion, subVersion);

    /// <summary>Returns the files that have changed since a version of the content.</summary>
    private JsonNode GetPatchList(int installedVersion, int subVersion = CurrentSubVersion) =>
        Visitor.Call(KQ_API.kq_get_patch_list, installedVersion, MainVersion, subVersion);
}
