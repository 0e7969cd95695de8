using SystemParallel = System.Threading.Tasks.Parallel;

namespace Orvane.Art;

/// <summary>
/// Replaces System.Threading.Tasks.Parallel in this project. Runs at most four items at the same time, because each of
/// them can need a lot of memory.
/// </summary>
internal static class Parallel
{
    private static readonly ParallelOptions FourAtATime = new() { MaxDegreeOfParallelism = 4 };

    public static void ForEach<T>(IEnumerable<T> items, Action<T> make) =>
        SystemParallel.ForEach(items, FourAtATime, make);

    public static void Invoke(params Action[] steps) => SystemParallel.Invoke(FourAtATime, steps);
}
