using SystemParallel = System.Threading.Tasks.Parallel;

namespace Orvane.Art;

/// <summary>
/// Runs at most four items at the same time. This class hides System.Threading.Tasks.Parallel in this project: that
/// class starts more and more items while others wait, and each unfinished place or piece of music needs memory.
/// </summary>
internal static class Parallel
{
    private static readonly ParallelOptions FourAtATime = new() { MaxDegreeOfParallelism = 4 };

    public static void ForEach<T>(IEnumerable<T> items, Action<T> make) =>
        SystemParallel.ForEach(items, FourAtATime, make);

    public static void Invoke(params Action[] steps) => SystemParallel.Invoke(FourAtATime, steps);
}
