namespace Orvane.Engine;

/// <summary>
/// Collects the young generations in small portions, after frames that had little to do. Left to itself the runtime
/// waits for megabytes of new monsters, and then copies them all in the very frame that makes one more.
/// </summary>
public sealed class GarbageCollector
{
    private const long Portion = 400_000,
        QuietFrame = 16_000;

    private long atLastFrame,
        atLastCollection;

    /// <summary>Collects now, while nobody notices, what would otherwise be collected in the middle of play.</summary>
    public static void CollectNow(int generation)
    {
        if (!Client.Current.SharesProcess)
            GC.Collect(generation, GCCollectionMode.Forced, blocking: generation < GC.MaxGeneration);
    }

    public void AfterFrame()
    {
        long made = GC.GetAllocatedBytesForCurrentThread();
        if (made - atLastFrame < QuietFrame && made - atLastCollection > Portion)
        {
            GC.Collect(1);
            atLastCollection = made;
        }

        atLastFrame = made;
    }
}
