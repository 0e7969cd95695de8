using SystemParallel = System.Threading.Tasks.Parallel;

namespace Orvane.Art;

/// <summary>
/// Runs at most four items at the same time, because each unfinished place or piece of music needs a lot of memory. In
/// this project, this class is used instead of System.Threading.Tasks.Parallel, which would start more and more items
/// while others wait.
/// </summary>
internal static class Parallel
{
    private static readonly ParallelOptions FourAtATime = new() { MaxDegreeOfParallelism = 4 };

    public static void ForEach<T>(IEnumerable<T> items, Action<T> make) =>
        SystemParallel.ForEach(items, FourAtATime, make);

    public static void Invoke(params Action[] steps) => SystemParallel.Invoke(FourAtATime, steps);
}
