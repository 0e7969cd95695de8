using System.Text;

namespace Orvane.Content;

/// <summary>
/// The list of all files that players download, which is stored in "patchlist.txt". The service uses it to find the
/// files that have changed since a player's last download. Each line contains the version in which a file last changed,
/// its fingerprint and its path. The list is sorted by version.
/// </summary>
internal sealed class PatchList
{
    private static readonly DateTime FirstDay = new(2026, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    private readonly string folder;
    private readonly Dictionary<string, (int Version, string Fingerprint)> files = [];

    /// <summary>
    /// Paths of the files that belong to this build. All other files are left over from earlier builds.
    /// </summary>
    private readonly HashSet<string> publishedPaths = [];

    /// <summary>The version that this build gives to all changed files.</summary>
    private readonly int newVersion;

    public PatchList(string folder)
    {
        this.folder = folder;
        ReadFile();

        // Players only download files with a higher version than their own. If the build folder has been deleted, the
        // last version is unknown. So use the time, which always increases.
        int lastVersion = files.Values.Select(file => file.Version).DefaultIfEmpty().Max();
        int minutes = (int)(DateTime.UtcNow - FirstDay).TotalMinutes;
        newVersion = Math.Max(lastVersion + 1, minutes);
    }

    public bool IsComplete => files.Count > 0 && files.Keys.All(path => File.Exists(Path.Combine(folder, path)));

    private string ListFile => Path.Combine(folder, "patchlist.txt");

    /// <summary>Writes a file if it is new or its fingerprint has changed. Any thread may call this method.</summary>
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
