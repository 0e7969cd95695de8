namespace Orvane.Engine;

/// <summary>
/// Collects garbage often and in small amounts, after frames that had little to do. The runtime itself would wait until
/// megabytes have been allocated, and then cause a visible hitch in the middle of a fight.
/// </summary>
public sealed class GarbageCollector
{
    private const long BytesPerCollection = 400_000;
    private const long MaxBytesOfQuietFrame = 16_000;

    private long bytesAtLastFrame;
    private long bytesAtLastCollection;

    /// <summary>
    /// Collects garbage at once. Call this while a pause is not noticed, for example behind a loading screen.
    /// </summary>
    public static void CollectNow(int generation)
    {
        if (Client.Current.SharesProcess)
            return;
        bool isBlocking = generation < GC.MaxGeneration;
        GC.Collect(generation, GCCollectionMode.Forced, isBlocking);
    }

    /// <summary>Collects garbage if enough has been allocated and this frame had little to do.</summary>
    public void AfterFrame()
    {
        long allocatedBytes = GC.GetAllocatedBytesForCurrentThread();
        bool isQuietFrame = allocatedBytes - bytesAtLastFrame < MaxBytesOfQuietFrame;
        bool isCollectionDue = allocatedBytes - bytesAtLastCollection > BytesPerCollection;
        if (isQuietFrame && isCollectionDue)
        {
            GC.Collect(generation: 1);
            bytesAtLastCollection = allocatedBytes;
        }

        bytesAtLastFrame = allocatedBytes;
    }
}
