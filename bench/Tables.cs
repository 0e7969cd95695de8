using System.Diagnostics;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// Loading the game's tables, during which no frame must take longer than 16 ms, and finding a row by its id, which
/// must take less than 50 ns. The first load is only measured correctly if this topic runs alone.
/// </summary>
public sealed class Tables : Topic
{
    /// <summary>Loads all tables twice, and then measures finding rows by their id.</summary>
    public override void Run()
    {
        using var data = new TempFolder();
        using var client = new Client();
        Device.Current.DataFolder = data.Path;
        Device.Current.ShippedFolder = Repository.BuiltContent;

        // In the game, these managers exist long before the tables are loaded. Reading the properties creates them.
        _ = KQ_ResMGR.a_inst;
        _ = KQ_GlobalChartMGR.a_inst;
        _ = KQ_Progress.a_inst;
        client.Frame(TestClient.FrameSeconds);
        MeasureLoad(client, "first load");
        MeasureLoad(client, "second load");

        var items = KQ_GlobalChartMGR.a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item).ToDictionary(row => row.a_iID);
        int[] ids = [.. items.Keys];
        MeasureLookup("a row by id, through the manager", ids, id =>
            KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemData>(KQ_ChartType.Item, id)
        );
        MeasureLookup("for comparison: in a dictionary", ids, id => items[id]);
    }

    /// <summary>Loads all tables while the game runs with 60 frames a second, and prints the longest frame.</summary>
    private static void MeasureLoad(Client client, string what)
    {
        var total = Stopwatch.StartNew();
        var charts = KQ_GlobalChartMGR.a_inst;
        Coroutine? coroutine = null;
        List<Frame> frames = [Frame.Measure(() => coroutine = charts.Start(charts.Load(vFinish: null)))];
        var pausedBefore = GC.GetTotalPauseDuration();
        while (!coroutine!.IsDone)
        {
            double restOfFrame = 1000 * TestClient.FrameSeconds - frames[^1].Milliseconds;
            Thread.Sleep(TimeSpan.FromMilliseconds(Math.Max(0, restOfFrame)));
            frames.Add(Frame.Measure(() => client.Frame(TestClient.FrameSeconds)));
        }

        double collecting = (GC.GetTotalPauseDuration() - pausedBefore).TotalMilliseconds;
        Report(
            $"{what}: {frames.Count} frames in {total.ElapsedMilliseconds} ms, {collecting:F0} ms of them "
                + "collecting garbage",
            $"longest frame {frames.Max(frame => frame.Milliseconds):F1} ms"
        );
        Report(
            "  processor time of the main thread",
            $"longest frame {frames.Max(frame => frame.ProcessorMilliseconds):F1} ms, the first "
                + $"{frames[0].ProcessorMilliseconds:F1}, "
                + $"the last {frames[^1].ProcessorMilliseconds:F1}"
        );
    }

    private static void MeasureLookup(string what, int[] ids, Func<int, object?> find)
    {
        // Uses the first ids in turn. A number of ids that is a power of two makes choosing one nearly free.
        const int idCount = 512;
        int next = 0;
        Measure(what, () => GC.KeepAlive(find(ids[next++ & (idCount - 1)])), callsPerRound: 100_000);
    }

    /// <summary>How long a frame has taken.</summary>
    /// <param name="Milliseconds">The real time.</param>
    /// <param name="ProcessorMilliseconds">The time on the processor, see <see cref="ProcessorTime"/>.</param>
    private readonly record struct Frame(double Milliseconds, double ProcessorMilliseconds)
    {
        public static Frame Measure(Action work)
        {
            long start = Stopwatch.GetTimestamp();
            double processorStart = ProcessorTime();
            work();
            return new Frame(Stopwatch.GetElapsedTime(start).TotalMilliseconds, ProcessorTime() - processorStart);
        }
    }
}
