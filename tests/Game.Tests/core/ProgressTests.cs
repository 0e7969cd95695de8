namespace Orvane.Game.Tests;

/// <summary>Tests the progress that loading screens show, from 0 to 1.</summary>
public sealed class ProgressTests : IDisposable
{
    private readonly GameClient game = new();

    private static KQ_Progress Progress => KQ_Progress.a_inst;

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_progress_bar_shows_the_slowest_task_until_it_ends()
    {
        Web.Transport = (request, _) =>
        {
            // The download stops after 20 percent.
            request.Progress = 0.2f;
            return new TaskCompletionSource<byte[]>().Task;
        };
        using var download = new KQ_WWW("https://example.test/file");
        var job = Job.Run(() => { });

        // Downloads and jobs fill the first half of the bar. The other two tasks report 50 and 80 percent.
        Progress.Init(fMIN: 0, fRANGE: 1, fWWW_MIN: 0, fWWW_RANGE: 0.5f);
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.5f });
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.8f });
        Progress.Add(download);
        Progress.Add(job);

        // The job has not finished.
        Assert.Equal(0, Progress.a_fValue);

        // Now the download is the slowest.
        game.WaitFor(() => job.IsDone);
        Assert.Equal(0.2f * 0.5f, Progress.a_fValue);

        // A task that was stopped no longer counts. The two others report their progress in the bar itself.
        download.Dispose();
        Assert.Equal(0.5f, Progress.a_fValue);
    }

    [Theory]
    [InlineData(0, 0.3f, 0.15f, 0.3f)]
    [InlineData(0.3f, 0.9f, 0.65f, 1)] // This phase would end after the end of the bar.
    public void A_loading_phase_fills_its_own_part_of_the_progress_bar(
        float start,
        float width,
        float halfWay,
        float end
    )
    {
        // The only task of this phase is half done.
        Progress.Init(start, width, fWWW_MIN: 0, fWWW_RANGE: 1);
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.5f });
        Assert.Equal(halfWay, Progress.a_fValue, 1e-6f);

        // All tasks have ended.
        Progress.Clear();
        Assert.Equal(end, Progress.a_fValue, 1e-6f);
    }
}
