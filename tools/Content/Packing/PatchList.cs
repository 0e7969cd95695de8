namespace Orvane.Content;

/// <summary>
/// The files that the tool has written, each with the bundle version at which it last changed: "patchlist.txt", one
/// line of version, fingerprint and path a file, in rising order of versions. The service lists patches from it.
/// </summary>
internal sealed class PatchList
{
    private static readonly DateTime FirstDay = new(2026, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    private readonly string folder;
    private readonly Dictionary<string, (int Version, string Fingerprint)> files = [];
    private readonly HashSet<string> published = [];
    private readonly int newVersion;

    public PatchList(string folder)
    {
        this.folder = folder;
        foreach (string line in File.Exists(ListFile) ? File.ReadAllLines(ListFile) : [])
        {
            if (line.Split(' ', 3) is [var number, var fingerprint, var path] && int.TryParse(number, out int version))
                files[path] = (version, fingerprint);
        }

        // Counting minutes, versions rise even after the build folder was deleted, so a player's older download never
        // wins.
        int last = files.Values.Select(file => file.Version).DefaultIfEmpty().Max();
        newVersion = Math.Max(last + 1, (int)(DateTime.UtcNow - FirstDay).TotalMinutes);
    }

    public bool IsWhole => files.Count > 0 && files.Keys.All(path => File.Exists(Path.Combine(folder, path)));

    private string ListFile => Path.Combine(folder, "patchlist.txt");

    public void Publish(string path, string fingerprint, Func<byte[]> make)
    {
        string file = Path.Combine(folder, path);
        lock (files)
        {
            published.Add(path);
            if (files.GetValueOrDefault(path).Fingerprint == fingerprint && File.Exists(file))
                return;
        }

        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        AtomicFile.Write(file, make(), isForAll: true);
        lock (files)
            files[path] = (newVersion, fingerprint);
    }

    /// <summary>
    /// After a run with errors the last good form of a file is better than none, so nothing is dropped then.
    /// </summary>
    public void Save(bool dropUnpublished)
    {
        foreach (string path in dropUnpublished ? files.Keys.Except(published).ToList() : [])
        {
            File.Delete(Path.Combine(folder, path));
            files.Remove(path);
        }

        var lines = files
            .OrderBy(file => file.Value.Version)
            .ThenBy(file => file.Key, StringComparer.Ordinal)
            .Select(file => $"{file.Value.Version} {file.Value.Fingerprint} {file.Key}\n");
        AtomicFile.Write(ListFile, System.Text.Encoding.UTF8.GetBytes(string.Concat(lines)), isForAll: true);
    }
}
