using System.Text;

namespace Orvane.Engine;

public sealed partial class Bundle
{
    /// <summary>
    /// Decodes on a pool thread what a layout and its templates name by path, and then runs the last step.
    /// </summary>
    internal static Job<T> ReadAhead<T>(string layout, Func<T> lastStep)
    {
        List<Entry> named = [];
        CollectNamed(layout, named);
        named.RemoveAll(entry => entry.Kind == AssetKind.Layout);
        object?[] decoded = new object?[named.Count];
        int done = 0;
        var job = Job.Run(
            () =>
            {
                for (; done < named.Count; done++)
                    decoded[done] = TryDecode(named[done]);
                return decoded;
            },
            _ =>
            {
                foreach (
                    var (entry, asset) in named
                        .Zip(decoded)
                        .Where(pair => pair.Second != null && !pair.First.Loaded.Exists())
                )
                {
                    entry.Make(asset!);
                }
                return lastStep();
            }
        );
        job.ShareDone = () => Volatile.Read(ref done) / (named.Count + 1f);
        return job;
    }

    // A look at the words is enough: what it overlooks is loaded when the layout is read.
    private static void CollectNamed(string path, List<Entry> named)
    {
        if (
            Assets.FindBundle(path, typeof(EngineObject)).OrNull()?.Find(path, typeof(EngineObject)) is not { } entry
            || entry.Loaded.Exists()
            || named.Contains(entry)
        )
        {
            return;
        }
        named.Add(entry);
        if (entry.Kind != AssetKind.Layout || TryDecode(entry) is not byte[] text)
            return;
        foreach (
            string word in Encoding
                .UTF8.GetString(text)
                .Split(['"', '\'', ' ', ':', '\r', '\n'])
                .Where(word => word.Contains('/'))
        )
        {
            CollectNamed(word, named);
        }
    }

    // The ordinary load meets the same failure again, and reports it.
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
