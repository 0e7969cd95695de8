namespace Orvane.Game.Tests;

/// <summary>Tests how the game downloads the picture of a banner. The test plays the web service.</summary>
public sealed class RemotePictureTests : IDisposable
{
    private readonly GameClient game = new();
    private readonly KQ_WebDownData banner = new() { m_strFileName = "spring", m_strURL = "https://pictures.example" };
    private readonly Queue<Func<WebTransfer, Task<byte[]>>> replies = [];

    // The pictures that were loaded.
    private readonly List<EngineObject?> pictures = [];

    public RemotePictureTests()
    {
        game.GoTo(KQ_ResMGR.LoadingScene);
        Web.Transport = (request, _) => replies.Dequeue()(request);
    }

    private static KQ_ResMGR Resources => KQ_ResMGR.a_inst;

    public void Dispose() => game.Dispose();

    [Fact]
    public void After_five_seconds_without_progress_players_can_retry_the_download()
    {
        // The first request gets no reply, and the second one gets the picture.
        replies.Enqueue(_ => Never());
        replies.Enqueue(_ => EnglishPicture());
        var waitPopup = new SceneObject("wait");
        var download = Resources.Start(Resources.LoadRemoteAssetFromWWW(pictures, banner, waitPopup));

        game.Wait(4.9f);
        Assert.True(waitPopup.Active);

        // While the game asks the player, it hides the wait popup.
        game.WaitForMessageBox("text_key_error_connect");
        Assert.False(waitPopup.Active);

        game.AnswerMessageBox("text_key_error_connect", "text_key_ui_popup_retry").WaitFor(() => download.IsDone);
        Assert.True(waitPopup.Active);
        Assert.Single(pictures);
    }

    [Fact]
    public void The_game_downloads_the_picture_for_the_language_of_the_player()
    {
        Localization.Language = "English";
        string? address = null;
        replies.Enqueue(request =>
        {
            address = request.Address;
            return EnglishPicture();
        });

        game.Run(Resources.LoadRemoteAssetFromWWW(pictures, banner, vWaitUI: null));

        // The picture is called "spring".
        Assert.Equal("https://pictures.example/spring_EN", address);
    }

    [Fact]
    public void A_downloaded_picture_is_kept_on_the_device()
    {
        // The test sends a text instead of a picture, because that is easier to compare.
        replies.Enqueue(_ => Task.FromResult(BundleFile.Of(("spring_EN.text", "flowers"))));
        game.Run(Resources.LoadRemoteAssetFromWWW(pictures, banner, vWaitUI: null));
        pictures.Clear();

        // Now the picture comes from the device. Another download would fail, because the test has no further reply.
        game.Run(Resources.LoadRemoteAssetFromLocal(pictures, banner));

        Assert.Equal("flowers", ((TextAsset)Assert.Single(pictures)!).Text);
    }

    [Fact]
    public void A_slow_download_continues_as_long_as_it_makes_progress()
    {
        // The download never ends. The test itself sets how much has arrived.
        WebTransfer? transfer = null;
        replies.Enqueue(request =>
        {
            transfer = request;
            return Never();
        });
        using var download = new KQ_WWW(banner.a_strURL);

        // This lets the download fail after five seconds without progress.
        Resources.Start(KQ_ResMGR.CheckAlive(download));

        // For half a minute, a little more arrives every three seconds.
        for (int i = 0; i < 10; i++)
        {
            transfer!.Progress += 0.01f;
            game.Step(3, secondsPerFrame: 1);
        }
        Assert.False(download.a_bERROR);

        // Now nothing arrives for ten seconds.
        game.Step(10, secondsPerFrame: 1);
        Assert.True(download.a_bERROR);
    }

    [Fact]
    public void Nothing_is_stored_if_the_player_ignores_a_failed_download()
    {
        replies.Enqueue(_ => Task.FromException<byte[]>(new IOException()));

        var download = Resources.Start(Resources.LoadRemoteAssetFromWWW(pictures, banner, vWaitUI: null));
        game.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
        game.WaitFor(() => download.IsDone);

        CheckThatNothingIsStored();
    }

    [Fact]
    public void A_web_page_instead_of_a_picture_is_not_stored()
    {
        // For example, a hotel can answer with the page on which guests sign in.
        replies.Enqueue(_ => Task.FromResult("<html>"u8.ToArray()));

        game.Run(Resources.LoadRemoteAssetFromWWW(pictures, banner, vWaitUI: null));

        CheckThatNothingIsStored();
    }

    [Fact]
    public void A_picture_is_not_stored_if_its_name_leads_out_of_the_folder_for_pictures()
    {
        // This would replace the settings file.
        banner.m_strFileName = "../Config.quib";
        replies.Enqueue(_ => Task.FromResult(BundleFile.Of(("any.text", ""))));

        game.Run(Resources.LoadRemoteAssetFromWWW(pictures, banner, vWaitUI: null));

        CheckThatNothingIsStored();
    }

    /// <summary>Returns a text instead of a picture, because the test has no pictures.</summary>
    private static Task<byte[]> EnglishPicture() => Task.FromResult(BundleFile.Of(("spring_EN.text", "flowers")));

    private static Task<byte[]> Never() => new TaskCompletionSource<byte[]>().Task;

    private void CheckThatNothingIsStored()
    {
        Assert.Empty(pictures);

        // The id of the device is always there.
        Assert.Equal(["device-id"], Directory.GetFileSystemEntries(game.DataFolder).Select(Path.GetFileName));
    }
}
