namespace Orvane.Testing;

/// <summary>Measures how much memory an action allocates.</summary>
public static class Garbage
{
    /// <summary>
    /// Returns the fewest bytes that this thread allocates in any of several rounds. While other tests run, some rounds
    /// count a few kilobytes too many. Real garbage is allocated in every round.
    /// </summary>
    public static long BytesAllocatedBy(Action work, int rounds = 4)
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
