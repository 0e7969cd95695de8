using System.Net;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class WebServerTests : RunningService
{
    private BarePlayer Visitor => new(Service.Address, "Visitor");

    [Theory]
    [InlineData(ServiceStatus.Open, 104, 2, 2, 0)]
    [InlineData(ServiceStatus.Open, 103, 2, -1, -1)]
    [InlineData(ServiceStatus.Maintenance, 104, 1, 1, 0)]
    [InlineData(ServiceStatus.Closed, 104, 0, 0, 0)]
    public void The_startup_calls_return_the_service_status_and_version(
        ServiceStatus status,
        int subVersion,
        int open,
        int version,
        int patches
    )
    {
        Service.FaultInjection.Status = status;
        Assert.Equal(open, BarePlayer.ResultOf(Visitor.Call(KQ_API.kq_service_status, 9)));
        Assert.Equal(version, BarePlayer.ResultOf(Visitor.Call(KQ_API.kq_check_app_version, 9, 1, subVersion)));
        Assert.Equal(patches, BarePlayer.ResultOf(Visitor.Call(KQ_API.kq_get_patch_list, 0, 1, subVersion)));
    }

    [Fact]
    public async Task A_game_can_start_and_download_while_the_service_is_busy()
    {
        using var done = new ManualResetEventSlim();
        var work = Service.Run(() => done.Wait(TimeSpan.FromSeconds(30)));
        Assert.Equal(2, BarePlayer.ResultOf(Visitor.Call(KQ_API.kq_service_status, 9)));
        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(Visitor.Call(KQ_API.kq_get_patch_list, 0, 1, 104)));
        Assert.False(work.IsCompleted);
        done.Set();
        Assert.True(await work);
    }

    [Fact]
    public void Only_listed_files_are_served_and_only_newer_ones_are_listed()
    {
        var all = Visitor.Call(KQ_API.kq_get_patch_list, 0, 1, 104);
        string folder = KQ_JSONCtrl.Get(all["table0"]?[0], "URL") + "Android/";
        foreach (string name in (string[])["AssetBundleConfig.quib", "Assets/base"])
        {
            var row = all.Rows("table1").First(file => KQ_JSONCtrl.Get(file, "strLocalPath") == name);
            using var unpacked = new MemoryStream();
            Encryptor.Decompress(Visitor.Get(folder + KQ_JSONCtrl.Get(row, "strRemotePath")), unpacked);
            Assert.Equal(File.ReadAllBytes(Path.Combine(Repository.BuiltContent, name)), unpacked.ToArray());
        }

        int newest = KQ_JSONCtrl.GetINT(all["table0"]?[0], "ibundleVersion");
        Assert.Empty(Visitor.Call(KQ_API.kq_get_patch_list, newest, 1, 104).Rows("table1"));
        Assert.All(
            new[] { folder + "patchlist.txt", folder + "..%2F..%2FOrvane.slnx", Service.Address + "kq_nothing.html" },
            url =>
                Assert.Equal(
                    HttpStatusCode.NotFound,
                    Assert.Throws<HttpRequestException>(() => Visitor.Get(url)).StatusCode
                )
        );
    }

    [Fact]
    public void Patch_files_are_ordered_so_that_a_file_count_shows_the_real_download_progress()
    {
        var build = Visitor
            .Call(KQ_API.kq_get_patch_list, 0, 1, 104)
            .Rows("table1")
            .GroupBy(file => KQ_JSONCtrl.GetINT(file, "iVersion"))
            .MaxBy(files => files.Count())!
            .Select(file =>
                (double)
                    new FileInfo(
                        Path.Combine(Repository.BuiltContent, KQ_JSONCtrl.Get(file, "strLocalPath", ""))
                    ).Length
            )
            .ToList();
        double all = build.Sum(),
            come = 0;
        for (int i = 0; i < build.Count; i++)
        {
            come += build[i];
            Assert.InRange(come / all - (i + 1.0) / build.Count, -0.02, build.Max() / all);
        }
    }

    [Fact]
    public async Task An_interrupted_download_can_be_resumed()
    {
        var list = Visitor.Call(KQ_API.kq_get_patch_list, 0, 1, 104);
        string address = KQ_JSONCtrl.Get(list["table0"]?[0], "URL") + "Android/Assets/ui";
        using var web = new HttpClient();
        byte[] whole = await web.GetByteArrayAsync(address);
        web.DefaultRequestHeaders.Range = new(100_000, null);
        using var rest = await web.GetAsync(address);

        Assert.Equal($"bytes 100000-{whole.Length - 1}/{whole.Length}", $"{rest.Content.Headers.ContentRange}");
        Assert.Equal(whole[100_000..], await rest.Content.ReadAsByteArrayAsync());
    }

    [Fact]
    public void A_long_request_line_is_accepted_and_an_invalid_value_fails_the_request()
    {
        Assert.Equal(2, BarePlayer.ResultOf(Visitor.Call(KQ_API.kq_service_status, new string('9', 900_000))));
        Assert.Equal("""{"result":"LTE="}""", Visitor.Call(KQ_API.kq_get_patch_list, "1;DROP", 1, 104).ToString());
    }

    [Fact]
    public void A_repeated_call_gets_the_stored_reply_even_after_a_restart_until_a_new_update_begins()
    {
        var ada = LogIn("Ada");
        string Update(long version)
        {
            ada.Call(KQ_API.kq_begin_update, 1, ada.Name, ada.Account, version, 0);
            return ada.Call(KQ_API.kq_delete_account, ada.Account).ToString();
        }

        Service.FaultInjection.Fail(KQ_API.kq_delete_account, Fault.Cut);
        Assert.Throws<InvalidDataException>(() => Update(10));
        Assert.Null(InService(() => Service.Db.QueryScalar<string>($"SELECT nickname FROM account")));
        string answer = Update(10);
        Service.Restart();

        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(JsonNode.Parse(answer)!));
        Assert.Equal(answer, Update(10));
        Assert.NotEqual(answer, Update(11));
    }

    [Fact]
    public void A_change_is_made_once_for_a_direct_repeat_and_again_after_another_request()
    {
        var ada = LogIn("Ada");
        InService(() =>
            Service.Db.Execute(
                $"""
                CREATE TABLE applied (token TEXT);
                CREATE TRIGGER note AFTER UPDATE ON account_device BEGIN INSERT INTO applied VALUES (new.push_token); END
                """
            )
        );
        ada.Call(KQ_API.kq_begin_update, 1, ada.Name, ada.Account, 10, 0);

        foreach (string token in new[] { "a", "a", "b", "a", "a" })
            ada.Call(KQ_API.kq_fcm, ada.Account, token, 1);

        Assert.Equal(["a", "b", "a"], InService(() => Service.Db.QueryColumn<string>($"SELECT token FROM applied")));
    }

    [Fact]
    public void A_refused_request_counts_as_a_request_between_two_repeats()
    {
        var ada = LogInWithHero("Ada", level: 1);
        long hero = ada.Hero;
        int Save(long gold) =>
            BarePlayer.ResultOf(ada.Call(KQ_API.kq_save_stageresource_result, 1, ada.Account, hero, 0, gold, 0));
        long held = AmountOf(ada.Account, Game.KQ_ResourceType.gold);
        Assert.Equal((0, -1), (Save(held), Save(-1)));
        InService(() => new Ledger(Service, ada.Account, "test").Pay(Game.KQ_ResourceType.gold, 1));
        Assert.Equal(-1, Save(held));
    }

    [Fact]
    public void A_repeated_read_returns_current_data()
    {
        var ada = LogIn("Ada");
        ada.Call(KQ_API.kq_begin_update, 1, ada.Name, ada.Account, 10, 0);
        string before = ada.Call(KQ_API.kq_load_resource, 1, ada.Account).ToString();
        InService(() => Service.Db.Execute($"UPDATE resource SET amount = amount + 1"));
        Assert.NotEqual(before, ada.Call(KQ_API.kq_load_resource, 1, ada.Account).ToString());
    }
}
