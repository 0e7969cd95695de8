using System.Text;

namespace Orvane.Content;

/// <summary>
/// Lists all files that players download, and the version of the content in which each file last changed. With this
/// list, a game downloads only the files that have changed since its last download.
/// </summary>
internal sealed class PatchList
{
    private static readonly DateTime FirstDay = new(2026, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    private readonly string folder;
    private readonly Dictionary<string, (int Version, string Fingerprint)> files = [];
    private readonly HashSet<string> publishedPaths = [];
    private readonly int newVersion;

    public PatchList(string folder)
    {
        this.folder = folder;
        ReadFile();

        // The new version must also be higher than the versions of files that are no longer in the list.
        int lastVersion = files.Values.Select(file => file.Version).DefaultIfEmpty().Max();
        int minutesSinceFirstDay = (int)(DateTime.UtcNow - FirstDay).TotalMinutes;
        newVersion = Math.Max(lastVersion + 1, minutesSinceFirstDay);
    }

    public bool IsComplete => files.Count > 0 && files.Keys.All(path => File.Exists(Path.Combine(folder, path)));

    private string ListFile => Path.Combine(folder, "patchlist.txt");

    public void Publish(string path, string fingerprint, Func<byte[]> create)
    {
        string file = Path.Combine(folder, path);
        lock (files)
        {
            publishedPaths.Add(path);
            bool isUnchanged = files.GetValueOrDefault(path).Fingerprint == fingerprint;
            if (isUnchanged && File.Exists(file))
                return;
        }

        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        AtomicFile.Write(file, create(), isForAll: true);
        lock (files)
            files[path] = (newVersion, fingerprint);
    }

    /// <param name="deletesOldFiles">
    /// True to delete files that were not published in this build. Use false after a build with mistakes, which may
    /// have published too few files.
    /// </param>
    public void Save(bool deletesOldFiles)
    {
        if (deletesOldFiles)
        {
            foreach (string path in files.Keys.Except(publishedPaths).ToList())
            {
                File.Delete(Path.Combine(folder, path));
                files.Remove(path);
            }
        }

        var lines = files
            .OrderBy(file => file.Value.Version)
            .ThenBy(file => file.Key, StringComparer.Ordinal)
            .Select(file => $"{file.Value.Version} {file.Value.Fingerprint} {file.Key}\n");
        AtomicFile.Write(ListFile, Encoding.UTF8.GetBytes(string.Concat(lines)), isForAll: true);
    }

    private void ReadFile()
    {
        if (!File.Exists(ListFile))
            return;
        foreach (string line in File.ReadAllLines(ListFile))
        {
            string[] parts = line.Split(' ', 3);
            if (parts.Length == 3 && int.TryParse(parts[0], out int version))
                files[parts[2]] = (version, Fingerprint: parts[1]);
        }
    }
}
