using System.Collections.Concurrent;
using System.IO.Compression;

namespace Orvane.Testing;

/// <summary>
/// Uncompressed copies of the built bundles, for the many tests that only read them. All tests share the copies. A copy
/// has the file time of its bundle, and is made again when the bundle has changed.
/// </summary>
public static class LooseBundles
{
    private static readonly string Folder = Path.Combine(Repository.Root, "build", "loose");
    private static readonly ConcurrentDictionary<string, Lazy<string>> Files = [];

    /// <summary>Returns the path of the uncompressed copy of a built bundle.</summary>
    public static string Of(string name) => Files.GetOrAdd(name, _ => new(() => Unpack(name))).Value;

    /// <summary>
    /// Links the copy of a bundle to the given path. Not every Windows user may create links, so Windows gets a copy.
    /// </summary>
    public static void Link(string name, string place)
    {
        if (File.GetLastWriteTimeUtc(Of(name)) != TimeOf(name))
        {
            throw new TestFailure(
                $"A test has written to \"{name}\", which all share. Make its scenario with ownContent: true."
            );
        }
        if (OperatingSystem.IsWindows())
            File.Copy(Of(name), place);
        else
            File.CreateSymbolicLink(place, Of(name));
    }

    private static DateTime TimeOf(string name) =>
        File.GetLastWriteTimeUtc(Path.Combine(Repository.BuiltContent, name));

    private static string Unpack(string name)
    {
        string packed = Path.Combine(Repository.BuiltContent, name),
            loose = Path.Combine(Folder, name);
        if (File.GetLastWriteTimeUtc(loose) != TimeOf(name))
        {
            // Other test projects may read this file now, so it is written under another name and then moved.
            Directory.CreateDirectory(Path.GetDirectoryName(loose)!);
            string beside = $"{loose}.{Guid.NewGuid():N}";
            Copy(packed, beside);
            File.SetLastWriteTimeUtc(beside, TimeOf(name));
            File.Move(beside, loose, overwrite: true);
        }

        return loose;
    }

    private static void Copy(string packed, string loose)
    {
        using var from = ZipFile.OpenRead(packed);
        using var to = ZipFile.Open(loose, ZipArchiveMode.Create);
        foreach (var entry in from.Entries)
        {
            using Stream source = entry.Open(),
                target = to.CreateEntry(entry.FullName, CompressionLevel.NoCompression).Open();
            source.CopyTo(target);
        }
    }
}
