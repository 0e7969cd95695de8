using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Copies of objects on the graphics card, for example of textures. A copy is made when the object is first drawn, and
/// freed when it was not drawn for a long time.
/// </summary>
internal abstract class GpuCache<TSource, TCopy> : IDisposable
    where TSource : class
    where TCopy : struct
{
    /// <summary>Number of frames between two searches for unused copies.</summary>
    private const int FramesBetweenSearches = 1200;

    private readonly Dictionary<TSource, (TCopy Copy, long LastUsedFrame)> copies = new(1024);
    private long currentFrame,
        lastSearchFrame;

    /// <summary>Frees copies that were not used since the last search. Call it once in each frame.</summary>
    public void EndFrame()
    {
        currentFrame = Time.Frame;
        if (currentFrame - lastSearchFrame < FramesBetweenSearches)
            return;
        FreeUnusedSince(lastSearchFrame);
        lastSearchFrame = currentFrame;
    }

    public virtual void Dispose() => FreeUnusedSince(long.MaxValue);

    /// <summary>Returns the copy of an object. Uploads the object first if it has no copy.</summary>
    protected ref TCopy CopyOf(TSource source)
    {
        ref var entry = ref CollectionsMarshal.GetValueRefOrAddDefault(copies, source, out bool exists);
        if (!exists)
            entry.Copy = Upload(source);
        entry.LastUsedFrame = currentFrame;
        return ref entry.Copy;
    }

    protected abstract TCopy Upload(TSource source);

    protected abstract void Free(TCopy copy);

    private void FreeUnusedSince(long frame)
    {
        foreach (var (source, entry) in copies)
        {
            if (entry.LastUsedFrame >= frame)
                continue;
            Free(entry.Copy);
            copies.Remove(source);
        }
    }
}
