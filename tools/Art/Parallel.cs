using SystemParallel = System.Threading.Tasks.Parallel;

namespace Orvane.Art;

/// <summary>
/// Works like System.Threading.Tasks.Parallel, but runs at most four actions at the same time to save memory.
/// </summary>
internal static class Parallel
{
    private static readonly ParallelOptions FourAtATime = new() { MaxDegreeOfParallelism = 4 };

    public static void ForEach<T>(IEnumerable<T> items, Action<T> make) =>
        SystemParallel.ForEach(items, FourAtATime, make);

    public static void Invoke(params Action[] steps) => SystemParallel.Invoke(FourAtATime, steps);
}
