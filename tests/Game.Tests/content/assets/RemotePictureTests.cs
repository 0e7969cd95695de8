namespace Orvane.Game.Tests;

public sealed class RemotePictureTests : IDisposable
{
    private readonly GameClient game = new();
    private readonly KQ_WebDownData banner = new() { m_strFileName = "spring", m_strURL = "https://pictures.example" };
    private readonly Queue<Func<WebTransfer, Task<byte[]>>> answers = [];
    private readonly List<EngineObject?> pictures = [];

    public RemotePictureTests()
    {
        game.GoTo(KQ_ResMGR.LoadingScene);
        Web.Transport = (request, _) => answers.Dequeue()(request);
    }

    private static KQ_ResMGR Resources => KQ_ResMGR.a_inst;

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_stalled_download_offers_a_retry_and_the_picture_is_kept_in_its_language()
    {
        answers.Enqueue(_ => new TaskCompletionSource<byte[]>().Task);
        answers.Enqueue(request => Task.FromResult(BundleFile.Of(("spring_EN.text", request.Address))));
        var wait = new SceneObject("wait");
        var loading = Resources.Start(Resources.LoadRemoteAssetFromWWW(pictures, banner, wait));
        game.Wait(4.9f);
        Assert.True(wait.Active);
        game.WaitForBox("text_key_error_connect");
        Assert.False(wait.Active);

        game.Answer("text_key_error_connect", "text_key_ui_popup_retry").WaitFor(() => loading.IsDone);
        game.Run(Resources.LoadRemoteAssetFromLocal(pictures, banner));
        Assert.Equal(
            ["https://pictures.example/spring_EN", "https://pictures.example/spring_EN"],
            pictures.Select(picture => ((TextAsset)picture!).Text)
        );
        Assert.True(wait.Active);
    }

    [Fact]
    public void A_slow_download_is_aborted_only_if_it_stops_progressing()
    {
        WebTransfer? transfer = null;
        answers.Enqueue(request =>
        {
            transfer = request;
            return new TaskCompletionSource<byte[]>().Task;
        });
        using var download = new KQ_WWW(banner.a_strURL);
        Resources.Start(KQ_ResMGR.CheckAlive(download));
        for (int second = 0; second < 30; second += 3)
        {
            transfer!.Progress += 0.01f;
            game.Step(3, 1);
        }

        Assert.False(download.a_bERROR);
        game.Step(10, 1);
        Assert.True(download.a_bERROR);
    }

    [Theory]
    [InlineData("spring", "ignored")]
    [InlineData("spring", "no bundle")]
    [InlineData("../Config.quib", "never asked")]
    public void A_failed_picture_download_stores_nothing(string name, string outcome)
    {
        banner.m_strFileName = name;
        answers.Enqueue(_ =>
            outcome switch
            {
                "ignored" => Task.FromException<byte[]>(new IOException()),
                "no bundle" => Task.FromResult("<html>"u8.ToArray()),
                _ => Task.FromResult(BundleFile.Of(("any.text", ""))),
            }
        );
        var loading = Resources.Start(Resources.LoadRemoteAssetFromWWW(pictures, banner, null));
        if (outcome == "ignored")
            game.Answer("text_key_error_connect", "text_key_ui_ignore");
        game.WaitFor(() => loading.IsDone);

        Assert.Empty(pictures);
        Assert.Equal(["device-id"], Directory.GetFileSystemEntries(game.DataFolder).Select(Path.GetFileName));
    }
}
