using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Orvane.Bench;

/// <summary>A group of measurements that belong side by side. Every class of this kind is found by itself.</summary>
public abstract class Topic
{
    private const int Rounds = 15;
    private const int ThreadClock = 3;

    // Long enough for the runtime to have compiled the hot code a second time.
    private static readonly TimeSpan WarmUp = TimeSpan.FromSeconds(0.7);

    public abstract void Run();

    /// <summary>Prints the median time and the bytes of one call, and answers the time in milliseconds.</summary>
    protected static double Measure(string what, Action action, int callsARound = 100)
    {
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < WarmUp; )
            action();

        var times = new double[Rounds];
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int round = 0; round < Rounds; round++)
        {
            long start = Stopwatch.GetTimestamp();
            for (int call = 0; call < callsARound; call++)
                action();
            times[round] = Stopwatch.GetElapsedTime(start).TotalMilliseconds / callsARound;
        }

        long bytes = (GC.GetAllocatedBytesForCurrentThread() - before) / (Rounds * callsARound);
        double median = times.Order().ElementAt(Rounds / 2);
        Report(what, $"{(median < 0.01 ? $"{median * 1e6:F0} ns" : $"{median:F3} ms"), 12} {bytes, 10:N0} bytes");
        return median;
    }

    protected static void Report(string what, string result) => Console.WriteLine($"  {what, -72} {result}");

    /// <summary>
    /// The milliseconds that this thread has spent on the processor, which a busy machine hardly stretches. Linux only.
    /// </summary>
    protected static double ProcessorTime()
    {
        long[] time = [0, 0];
        return OperatingSystem.IsLinux() && ReadClock(ThreadClock, time) == 0
            ? time[0] * 1e3 + time[1] / 1e6
            : double.NaN;
    }

    [DllImport("libc", EntryPoint = "clock_gettime")]
    private static extern int ReadClock(int clock, [Out] long[] secondsAndNanoseconds);
}
