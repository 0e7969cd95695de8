namespace Orvane.Game.Tests;

/// <summary>Tests the progress that loading screens show, from 0 to 1.</summary>
public sealed class ProgressTests : IDisposable
{
    private const float Tolerance = 1e-6f;

    private readonly TestClient game = new();

    private static KQ_Progress Progress => KQ_Progress.a_inst;

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_progress_bar_shows_the_slowest_task()
    {
        FillWholeBarWithOnePhase();

        Progress.Add(new KQ_ProgressValue { a_fValue = 0.5f });
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.8f });

        Assert.Equal(0.5f, Progress.a_fValue);
    }

    [Fact]
    public void A_job_keeps_the_progress_bar_empty_until_it_is_done()
    {
        FillWholeBarWithOnePhase();
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.5f });

        var job = Job.Run(() => { });
        Progress.Add(job);

        // The bar shows the slowest task, which is the job.
        Assert.Equal(0, Progress.a_fValue);

        // Now only the other task counts.
        game.WaitFor(() => job.IsDone);
        Assert.Equal(0.5f, Progress.a_fValue);
    }

    [Fact]
    public void A_download_fills_its_own_part_of_a_phase_until_it_is_cancelled()
    {
        // Downloads fill the first half of this phase. Another task is half done.
        Progress.Init(fMIN: 0, fRANGE: 1, fWWW_MIN: 0, fWWW_RANGE: 0.5f);
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.5f });

        // This download stops at 40 percent, which is 20 percent of the phase.
        Web.Transport = (request, _) =>
        {
            request.Progress = 0.4f;
            return new TaskCompletionSource<byte[]>().Task;
        };
        using var download = new KQ_WWW("https://example.test/file");
        Progress.Add(download);

        // The bar shows the slowest task, which is the download.
        Assert.Equal(0.2f, Progress.a_fValue);

        // A cancelled download no longer counts.
        download.Dispose();
        Assert.Equal(0.5f, Progress.a_fValue);
    }

    [Theory]
    [InlineData(0, 0.4f, 0.2f)]
    [InlineData(0.4f, 1, 0.7f)]
    public void A_loading_phase_fills_its_own_part_of_the_progress_bar(float start, float end, float middle)
    {
        Progress.Init(start, fRANGE: end - start, fWWW_MIN: 0, fWWW_RANGE: 1);

        // The only task of this phase is half done.
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.5f });
        Assert.Equal(middle, Progress.a_fValue, Tolerance);

        // Without any tasks, the phase is complete.
        Progress.Clear();
        Assert.Equal(end, Progress.a_fValue, Tolerance);
    }

    [Fact]
    public void A_loading_phase_that_is_too_long_fills_only_the_rest_of_the_progress_bar()
    {
        // This phase begins at 40 percent of the bar, and would end at 130 percent.
        Progress.Init(fMIN: 0.4f, fRANGE: 0.9f, fWWW_MIN: 0, fWWW_RANGE: 1);

        // So it fills the rest of the bar. Half of that ends at 70 percent.
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.5f });
        Assert.Equal(0.7f, Progress.a_fValue, Tolerance);

        Progress.Clear();
        Assert.Equal(1, Progress.a_fValue, Tolerance);
    }

    private static void FillWholeBarWithOnePhase() => Progress.Init(fMIN: 0, fRANGE: 1, fWWW_MIN: 0, fWWW_RANGE: 1);
}
