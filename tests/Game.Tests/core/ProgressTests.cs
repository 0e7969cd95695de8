namespace Orvane.Game.Tests;

public sealed class ProgressTests : IDisposable
{
    private readonly GameClient game = new();

    private static KQ_Progress Progress => KQ_Progress.a_inst;

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_progress_bar_shows_the_slowest_task_until_it_finishes_or_is_released()
    {
        Web.Transport = (request, _) =>
        {
            request.Progress = 0.2f;
            return new TaskCompletionSource<byte[]>().Task;
        };
        using var download = new KQ_WWW("https://example.test/file");
        var job = Job.Run(() => { });
        Progress.Init(0, 1, 0, 0.5f);
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.5f });
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.8f });
        Progress.Add(download);
        Progress.Add(job);
        Assert.Equal(0, Progress.a_fValue);

        game.WaitFor(() => job.IsDone);
        Assert.Equal(0.1f, Progress.a_fValue);

        download.Dispose();
        Assert.Equal(0.5f, Progress.a_fValue);
    }

    [Theory]
    [InlineData(0.3f, 0.9f, 0.65f, 1)]
    [InlineData(0, 0.3f, 0.15f, 0.3f)]
    public void A_loading_phase_fills_its_own_range_of_the_progress_bar(
        float start,
        float width,
        float halfWay,
        float end
    )
    {
        Progress.Init(start, width, 0, 1);
        Progress.Add(new KQ_ProgressValue { a_fValue = 0.5f });
        Assert.Equal(halfWay, Progress.a_fValue, 1e-6f);

        Progress.Clear();
        Assert.Equal(end, Progress.a_fValue, 1e-6f);
    }
}
