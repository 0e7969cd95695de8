namespace Orvane.Testing;

/// <summary>What work leaves behind for the collector.</summary>
public static class Garbage
{
    /// <summary>
    /// The fewest bytes that this thread allocates in any of some rounds. While other tests keep the collector busy, a
    /// few kilobytes are counted now and then that nobody allocated; real garbage comes in every round.
    /// </summary>
    public static long Of(Action work, int rounds = 4)
    {
        long least = long.MaxValue;
        for (int round = 0; round < rounds && least > 0; round++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            work();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }

        return least;
    }
}
