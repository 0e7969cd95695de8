using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Copies on the graphics card, made when they are first drawn and freed when they have long been out of use.
/// </summary>
internal abstract class GpuCache<TSource, TCopy> : IDisposable
    where TSource : class
    where TCopy : struct
{
    private const int FramesKept = 1200;

    private readonly Dictionary<TSource, (TCopy Copy, long LastUsed)> copies = new(1024);
    private long frame,
        swept;

    public void EndFrame()
    {
        frame = Time.Frame;
        if (frame - swept < FramesKept)
            return;
        FreeUnusedSince(swept);
        swept = frame;
    }

    public virtual void Dispose() => FreeUnusedSince(long.MaxValue);

    protected ref TCopy CopyOf(TSource source)
    {
        ref var entry = ref CollectionsMarshal.GetValueRefOrAddDefault(copies, source, out bool known);
        if (!known)
            entry.Copy = Upload(source);
        entry.LastUsed = frame;
        return ref entry.Copy;
    }

    protected abstract TCopy Upload(TSource source);

    protected abstract void Free(TCopy copy);

    private void FreeUnusedSince(long oldest)
    {
        foreach (var (source, entry) in copies)
        {
            if (entry.LastUsed >= oldest)
                continue;
            Free(entry.Copy);
            copies.Remove(source);
        }
    }
}
