using System.Diagnostics;
using System.Runtime.InteropServices;
using Orvane.Desktop;
using Orvane.Game;

namespace Orvane.Bench;

/// <summary>
/// A group of measurements that belong together. The program finds all derived classes by itself. Each says in its
/// summary how much time the measured parts of the game may need.
/// </summary>
public abstract class Topic
{
    private const int Rounds = 15;

    // The number of the Linux clock that counts the processor time of the current thread.
    private const int ThreadProcessorClock = 3;

    // The runtime compiles code that is often used a second time, with more optimisations. By then, this has happened.
    private static readonly TimeSpan WarmUp = TimeSpan.FromSeconds(0.7);

    /// <summary>True if the topic opens a window.</summary>
    public virtual bool NeedsDisplay => false;

    /// <summary>Takes and prints all measurements.</summary>
    public abstract void Run();

    /// <summary>Compiles the game's code in advance. Otherwise the first frames would take longer.</summary>
    protected static void CompileGame() =>
        Precompiler.Start(typeof(Client).Assembly, typeof(GameWindow).Assembly, typeof(KQ_UIBase).Assembly).Join();

    /// <summary>
    /// Calls an action many times, and prints the median time and the allocated memory of one call. Returns the time in
    /// milliseconds.
    /// </summary>
    /// <param name="what">What the action does, for the output.</param>
    /// <param name="callsPerRound">Number of calls that are measured together. Must be large for very short
    /// actions.</param>
    protected static double Measure(string what, Action action, int callsPerRound = 100)
    {
        var warmUp = Stopwatch.StartNew();
        while (warmUp.Elapsed < WarmUp)
            action();

        var times = new double[Rounds];
        long bytesBefore = GC.GetAllocatedBytesForCurrentThread();
        for (int round = 0; round < Rounds; round++)
        {
            long start = Stopwatch.GetTimestamp();
            for (int call = 0; call < callsPerRound; call++)
                action();

            times[round] = Stopwatch.GetElapsedTime(start).TotalMilliseconds / callsPerRound;
        }

        long bytes = (GC.GetAllocatedBytesForCurrentThread() - bytesBefore) / (Rounds * callsPerRound);
        double median = times.Order().ElementAt(Rounds / 2);
        string time = median < 0.01 ? $"{median * 1e6:F0} ns" : $"{median:F3} ms";
        Report(what, $"{time, 12} {bytes, 10:N0} bytes");
        return median;
    }

    protected static void Report(string what, string result) => Console.WriteLine($"  {what, -72} {result}");

    /// <summary>
    /// Returns how many milliseconds this thread has run on the processor. Unlike a clock, this hardly depends on other
    /// programs. Works only on Linux, and returns NaN elsewhere.
    /// </summary>
    protected static double ProcessorTime()
    {
        long[] secondsAndNanoseconds = [0, 0];
        bool isKnown = OperatingSystem.IsLinux() && ReadClock(ThreadProcessorClock, secondsAndNanoseconds) == 0;
        return isKnown ? secondsAndNanoseconds[0] * 1e3 + secondsAndNanoseconds[1] / 1e6 : double.NaN;
    }

    [DllImport("libc", EntryPoint = "clock_gettime")]
    private static extern int ReadClock(int clock, [Out] long[] secondsAndNanoseconds);
}
