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
    private const int NoPatch = 0;

    /// <summary>The status code of a service that players can use.</summary>
    private const int Open = 2;

    /// <summary>A game that has not signed in yet.</summary>
    private BarePlayer Visitor => new(Service.Address, "Visitor");

    [Theory]
    [InlineData(ServiceStatus.Open, Open)]
    [InlineData(ServiceStatus.Maintenance, 1)]
    [InlineData(ServiceStatus.Closed, 0)]
    public void A_starting_game_learns_the_status_of_the_service(ServiceStatus status, int statusCode)
    {
        Service.FaultInjection.Status = status;

        Assert.Equal(statusCode, ResultOf(LoadStatus()));
        Assert.Equal(statusCode, ResultOf(CheckVersion(CurrentSubVersion)));

        // Games can download new files even while nobody can play.
        Assert.Equal(ResultCode.Success, ResultOf(GetPatchList(NoPatch)));
    }

    [Fact]
    public void An_old_version_of_the_game_is_refused()
    {
        // The current version is 1.104.
        const int OldSubVersion = 103;

        Assert.Equal(ResultCode.Refused, ResultOf(CheckVersion(OldSubVersion)));
        Assert.Equal(ResultCode.Refused, ResultOf(GetPatchList(NoPatch, OldSubVersion)));
    }

    [Fact]
    public async Task A_game_can_start_and_download_while_the_service_is_busy()
    {
        // Keep the service busy until the gate opens.
        using var gate = new ManualResetEventSlim();
        var work = Service.Run(() => gate.Wait(TimeSpan.FromSeconds(30)));

        Assert.Equal(Open, ResultOf(LoadStatus()));
        Assert.Equal(ResultCode.Success, ResultOf(GetPatchList(NoPatch)));

        Assert.False(work.IsCompleted);
        gate.Set();
        Assert.True(await work);
    }

    [Theory]
    [InlineData("AssetBundleConfig.quib")]
    [InlineData("Assets/base")]
    public void Games_download_compressed_copies_of_the_built_files(string path)
    {
        var list = GetPatchList(NoPatch);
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
        int newestVersion = KQ_JSONCtrl.GetINT(GetPatchList(NoPatch)["table0"]?[0], "ibundleVersion");

        Assert.Empty(GetPatchList(newestVersion).Rows("table1"));
    }

    [Fact]
    public void Only_files_of_the_patch_list_can_be_downloaded()
    {
        string folder = FolderOf(GetPatchList(NoPatch));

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

    /// <summary>The progress bar of a download counts files, but players wait for bytes.</summary>
    [Fact]
    public void Patch_files_are_ordered_so_that_a_file_count_shows_the_real_download_progress()
    {
        var largestPatch = GetPatchList(NoPatch)
            .Rows("table1")
            .GroupBy(file => KQ_JSONCtrl.GetINT(file, "iVersion"))
            .MaxBy(files => files.Count())!;
        List<double> sizes = [.. largestPatch.Select(file => SizeOf(KQ_JSONCtrl.Get(file, "strLocalPath", "")))];

        double totalSize = sizes.Sum();
        double largestFile = sizes.Max() / totalSize;
        double downloadedSize = 0;
        for (int index = 0; index < sizes.Count; index++)
        {
            downloadedSize += sizes[index];
            double progressInBytes = downloadedSize / totalSize;
            double progressInFiles = (index + 1.0) / sizes.Count;

            // The bytes may be behind the file count by 2 %, and ahead of it by the share of the largest file.
            const double MaxDelay = 0.02;
            Assert.InRange(progressInBytes - progressInFiles, -MaxDelay, largestFile);
        }

        static double SizeOf(string path) => new FileInfo(Path.Combine(Repository.BuiltContent, path)).Length;
    }

    [Fact]
    public async Task An_interrupted_download_can_be_resumed()
    {
        const int DownloadedBytes = 100_000;
        string address = FolderOf(GetPatchList(NoPatch)) + "Assets/ui";
        using var web = new HttpClient();
        byte[] file = await web.GetByteArrayAsync(address);

        // The game already has the first part of the file, and asks only for the rest.
        web.DefaultRequestHeaders.Range = new(DownloadedBytes, null);
        using var rest = await web.GetAsync(address);

        Assert.Equal(
            $"bytes {DownloadedBytes}-{file.Length - 1}/{file.Length}",
            $"{rest.Content.Headers.ContentRange}"
        );
        Assert.Equal(file[DownloadedBytes..], await rest.Content.ReadAsByteArrayAsync());
    }

    [Fact]
    public void A_request_line_can_have_almost_a_million_characters()
    {
        // When a game saves the account, whole tables are in the address of the request. Here, a long number takes
        // their place.
        Assert.Equal(Open, ResultOf(LoadStatus(attempt: new string('9', 900_000))));
    }

    [Fact]
    public void A_text_where_the_service_expects_a_number_fails_the_request()
    {
        // The first value should be the version of the installed content.
        var reply = Visitor.Call(KQ_API.kq_get_patch_list, "1;DROP", MainVersion, CurrentSubVersion);

        // This is the result -1, which stands for a refused request. The game expects it in Base64.
        Assert.Equal("""{"result":"LTE="}""", reply.ToString());
    }

    /// <summary>
    /// A game that gets no reply repeats its request. In an update, the service then only repeats its reply, until the
    /// game begins the next update.
    /// </summary>
    [Fact]
    public void A_change_in_an_update_is_made_only_once_even_across_a_restart()
    {
        var ada = LogIn("Ada");

        // The service deletes the account, but the connection breaks before the game has the reply.
        Service.FaultInjection.Fail(KQ_API.kq_delete_account, Fault.Cut);
        Assert.Throws<InvalidDataException>(() => DeleteAccount(updateNumber: 10));
        Assert.Null(InService(() => Service.Db.QueryScalar<string>($"SELECT nickname FROM account")));

        // The game repeats the request, and gets the lost reply, even after a restart.
        string reply = DeleteAccount(updateNumber: 10);
        Assert.Equal(ResultCode.Success, ResultOf(JsonNode.Parse(reply)!));
        Service.Restart();
        Assert.Equal(reply, DeleteAccount(updateNumber: 10));

        // This is a new request, and there is no such account any more.
        Assert.NotEqual(reply, DeleteAccount(updateNumber: 11));

        string DeleteAccount(long updateNumber)
        {
            ada.Call(KQ_API.kq_begin_update, 1, ada.Name, ada.Account, updateNumber, 0);
            return ada.Call(KQ_API.kq_delete_account, ada.Account).ToString();
        }
    }

    /// <summary>
    /// The service takes the second of two equal requests for a repeat, unless another one came in between.
    /// </summary>
    [Fact]
    public void Outside_of_updates_a_change_is_made_again_if_another_request_came_in_between()
    {
        var ada = LogIn("Ada");
        // The database notes each token that the service saves.
        InService(() =>
            Service.Db.Execute(
                $"""
                CREATE TABLE saved (token TEXT);
                CREATE TRIGGER note AFTER UPDATE ON account_device BEGIN INSERT INTO saved VALUES (new.push_token); END
                """
            )
        );
        const int UpdateNumber = 10;
        // An update has begun, but the token for notifications is not saved as a part of it.
        ada.Call(KQ_API.kq_begin_update, 1, ada.Name, ada.Account, UpdateNumber, 0);

        // The second request looks like a repeat of the first one. The last one does not, because another was in
        // between.
        Save("first");
        Save("first");
        Save("second");
        Save("first");

        Assert.Equal(
            ["first", "second", "first"],
            InService(() => Service.Db.QueryColumn<string>($"SELECT token FROM saved"))
        );

        void Save(string token) => ada.Call(KQ_API.kq_fcm, ada.Account, token, 1);
    }

    /// <summary>
    /// The service takes the second of two equal requests for a repeat, unless another one came in between.
    /// </summary>
    [Fact]
    public void A_refused_request_counts_as_a_request_between_two_repeats()
    {
        var ada = LogInWithHero("Ada", level: 1);
        const int Gold = 1000;
        SetAmount(ada, Game.KQ_ResourceType.gold, Gold);

        // The game reports the gold that the hero should have now. Less than before is refused.
        Assert.Equal(ResultCode.Success, LeaveStage(Gold));
        Assert.Equal(ResultCode.Refused, LeaveStage(-1));

        // Ada owns more gold now, so the first request has become invalid. If the service took it for a repeat, it
        // would return the first reply.
        SetAmount(ada, Game.KQ_ResourceType.gold, Gold + 1);
        Assert.Equal(ResultCode.Refused, LeaveStage(Gold));

        int LeaveStage(long gold) =>
            ResultOf(ada.Call(KQ_API.kq_save_stageresource_result, 1, ada.Account, ada.Hero, 0, gold, 0));
    }

    [Fact]
    public void A_repeated_read_returns_current_data()
    {
        var ada = LogIn("Ada");

        // In an update, the service repeats its replies to changes, but not to reads.
        const int UpdateNumber = 10;
        ada.Call(KQ_API.kq_begin_update, 1, ada.Name, ada.Account, UpdateNumber, 0);
        string oldResources = LoadResources();

        InService(() => Service.Db.Execute($"UPDATE resource SET amount = amount + 1"));

        Assert.NotEqual(oldResources, LoadResources());

        string LoadResources() => ada.Call(KQ_API.kq_load_resource, 1, ada.Account).ToString();
    }

    private static string FolderOf(JsonNode patchList) => KQ_JSONCtrl.Get(patchList["table0"]?[0], "URL") + "Android/";

    /// <param name="attempt">How often the game has tried it. The service ignores this number.</param>
    private JsonNode LoadStatus(string attempt = "1") => Visitor.Call(KQ_API.kq_service_status, attempt);

    private JsonNode CheckVersion(int subVersion) =>
        Visitor.Call(KQ_API.kq_check_app_version, 9, MainVersion, subVersion);

    /// <summary>Returns the files that have changed since a version of the content.</summary>
    private JsonNode GetPatchList(int installedVersion, int subVersion = CurrentSubVersion) =>
        Visitor.Call(KQ_API.kq_get_patch_list, installedVersion, MainVersion, subVersion);
}
