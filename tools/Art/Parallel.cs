using SystemParallel = System.Threading.Tasks.Parallel;

namespace Orvane.Art;

/// <summary>
/// Hides the system's class of the same name from all groups, and runs at most four items at a time. The system's class
/// would start more and more items while others wait, and each unfinished place or piece of music takes memory.
/// </summary>
internal static class Parallel
{
    private static readonly ParallelOptions FourAtATime = new() { MaxDegreeOfParallelism = 4 };

    public static void ForEach<T>(IEnumerable<T> items, Action<T> make) =>
        SystemParallel.ForEach(items, FourAtATime, make);

    public static void Invoke(params Action[] steps) => SystemParallel.Invoke(FourAtATime, steps);
}
