using System.Diagnostics;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// The longest frame of loading the tables must stay below 16 ms, and a row by id below 50 ns. Run it alone to see a
/// cold start.
/// </summary>
public sealed class Tables : Topic
{
    public override void Run()
    {
        using var data = new TempFolder();
        using var client = new Client();
        (Device.Current.DataFolder, Device.Current.ShippedFolder) = (data.Path, Repository.BuiltContent);

        // The first scene has made the managers long before the tables load.
        _ = (KQ_ResMGR.a_inst, KQ_GlobalChartMGR.a_inst, KQ_Progress.a_inst);
        client.Frame(TestClient.FrameSeconds);
        MeasureLoad(client, "first load");
        MeasureLoad(client, "second load");

        var items = KQ_GlobalChartMGR.a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item).ToDictionary(row => row.a_iID);
        int[] ids = [.. items.Keys];
        MeasureLookup("a row by id, through the manager", ids, id =>
            KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemData>(KQ_ChartType.Item, id)
        );
        MeasureLookup("peer: a bare dictionary", ids, id => items[id]);
    }

    private static void MeasureLoad(Client client, string what)
    {
        var total = Stopwatch.StartNew();
        Coroutine? coroutine = null;
        List<Frame> frames =
        [
            Frame.Of(() => coroutine = KQ_GlobalChartMGR.a_inst.Start(KQ_GlobalChartMGR.a_inst.Load(vFinish: null))),
        ];
        var pausedBefore = GC.GetTotalPauseDuration();
        while (!coroutine!.IsDone)
        {
            Thread.Sleep(TimeSpan.FromMilliseconds(Math.Max(0, 1000 * TestClient.FrameSeconds - frames[^1].Clock)));
            frames.Add(Frame.Of(() => client.Frame(TestClient.FrameSeconds)));
        }

        double collecting = (GC.GetTotalPauseDuration() - pausedBefore).TotalMilliseconds;
        Report(
            $"{what}: {frames.Count} frames in {total.ElapsedMilliseconds} ms, {collecting:F0} ms of them "
                + "collecting garbage",
            $"longest frame {frames.Max(frame => frame.Clock):F1} ms"
        );
        Report(
            "  processor time of the main thread",
            $"longest frame {frames.Max(frame => frame.Processor):F1} ms, the first {frames[0].Processor:F1}, "
                + $"the last {frames[^1].Processor:F1}"
        );
    }

    private static void MeasureLookup(string what, int[] ids, Func<int, object?> find)
    {
        int next = 0;
        Measure(what, () => GC.KeepAlive(find(ids[next++ & 511])), callsARound: 100_000);
    }

    /// <summary>
    /// Milliseconds by the clock, and on the processor, which a busy machine does not stretch (Linux only).
    /// </summary>
    private readonly record struct Frame(double Clock, double Processor)
    {
        public static Frame Of(Action work)
        {
            var (start, spent) = (Stopwatch.GetTimestamp(), ProcessorTime());
            work();
            return new(Stopwatch.GetElapsedTime(start).TotalMilliseconds, ProcessorTime() - spent);
        }
    }
}
