using System.Text;

namespace Orvane.Engine;

// Reads the assets of a scene on another thread, so that the game does not stand still while it loads.
public sealed partial class Bundle
{
    /// <summary>
    /// Decodes all assets that a layout and its templates use on another thread, and then runs
    /// <paramref name="lastStep"/> on the main thread. The assets are in memory by then, so that the last step takes
    /// little time.
    /// </summary>
    internal static Job<T> ReadAhead<T>(string layout, Func<T> lastStep)
    {
        List<Entry> entries = [];
        CollectUsedEntries(layout, entries);

        // Layouts create scene objects, which only the main thread can do.
        entries.RemoveAll(entry => entry.Kind == AssetKind.Layout);

        // Counted by the other thread, and read here to measure the progress.
        int decodedCount = 0;
        var job = Job.Run(
            () =>
                entries.ConvertAll(entry =>
                {
                    object? decoded = TryDecode(entry);
                    Interlocked.Increment(ref decodedCount);
                    return decoded;
                }),
            decodedAssets =>
            {
                AddToEntries(decodedAssets, entries);
                return lastStep();
            }
        );

        // One more than the number of entries, because the last step remains to be done.
        job.MeasureProgress = () => Volatile.Read(ref decodedCount) / (entries.Count + 1f);
        return job;
    }

    /// <summary>
    /// Adds a layout and all assets that it names to the list, unless they are loaded already. This takes every word
    /// with a slash for a path. An asset that it misses is loaded later, together with the layout.
    /// </summary>
    private static void CollectUsedEntries(string path, List<Entry> entries)
    {
        var bundle = Assets.FindBundle(path, typeof(EngineObject)).OrNull();
        var entry = bundle?.Find(path, typeof(EngineObject));
        if (entry == null || entry.Loaded.Exists() || entries.Contains(entry))
            return;

        entries.Add(entry);
        if (entry.Kind != AssetKind.Layout || TryDecode(entry) is not byte[] layout)
            return;
        foreach (string word in Encoding.UTF8.GetString(layout).Split(['"', '\'', ' ', ':', '\r', '\n']))
        {
            if (word.Contains('/'))
                CollectUsedEntries(word, entries);
        }
    }

    /// <summary>
    /// Makes the decoded assets available, except those that have been loaded in another way meanwhile.
    /// </summary>
    private static void AddToEntries(List<object?> decodedAssets, List<Entry> entries)
    {
        for (int i = 0; i < entries.Count; i++)
        {
            object? decoded = decodedAssets[i];
            if (decoded != null && !entries[i].Loaded.Exists())
                entries[i].Create(decoded);
        }
    }

    /// <summary>
    /// Returns the decoded asset, or null if it cannot be read. The error is logged later, when the asset is loaded in
    /// the usual way.
    /// </summary>
    private static object? TryDecode(Entry entry)
    {
        try
        {
            return entry.Decode();
        }
        catch (Exception)
        {
            return null;
        }
    }
}
