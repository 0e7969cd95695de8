using Loops = System.Threading.Tasks.Parallel;

namespace Orvane.Art;

/// <summary>
/// Stands for the system's class of that name in all groups. That one begins another piece whenever a thread waits, so
/// the busier the machine is, the more places and pieces of music lie half done in its memory.
/// </summary>
internal static class Parallel
{
    private static readonly ParallelOptions FewAtOnce = new() { MaxDegreeOfParallelism = 4 };

    public static void ForEach<T>(IEnumerable<T> items, Action<T> make) => Loops.ForEach(items, FewAtOnce, make);

    public static void Invoke(params Action[] steps) => Loops.Invoke(FewAtOnce, steps);
}
