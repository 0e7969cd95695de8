using System.Security.Cryptography;

namespace Orvane.Service;

/// <summary>
/// The built content as downloads. The content tool's list is read at every request, so a rebuild needs no restart.
/// </summary>
internal sealed class PatchFiles(string contentFolder)
{
    private const string PlatformFolder = "Android/";
    private const string BuiltIn = "builtin";

    private static readonly Type[] Parts = [typeof(Client), typeof(CPacket), typeof(KQ_UIBase), typeof(LocalService)];

    /// <summary>Tells this build of the program and its content from any other.</summary>
    public string Build
    {
        get
        {
            var program = Parts.SelectMany(part => part.Module.ModuleVersionId.ToByteArray());
            return Convert.ToHexString(
                SHA256.HashData([.. program, .. File.Exists(ListFile) ? File.ReadAllBytes(ListFile) : []])
            );
        }
    }

    private string ListFile => Path.Combine(contentFolder, "patchlist.txt");

    /// <summary>
    /// The newest version of all, and the files that changed after the given one, oldest first. A version above the
    /// newest is another build's, which says nothing of these files, so all of them count as changed.
    /// </summary>
    public (int Newest, IEnumerable<(int Version, string Path)> Files) NewerThan(int version)
    {
        var files = ReadList().FindAll(file => !IsBanner(file.Path));
        int newest = files.Select(file => file.Version).DefaultIfEmpty().Max();
        var changed = files.Where(file => version > newest || file.Version > version);
        return (newest, changed.GroupBy(file => file.Version).OrderBy(build => build.Key).SelectMany(Spread));
    }

    /// <summary>
    /// The file behind a download's path. Only what the list names is served, so no path leads anywhere else.
    /// </summary>
    public string? Find(string remotePath) =>
        ReadList().Find(file => PlatformFolder + file.Path == remotePath).Path is { } path
            ? Path.Combine(contentFolder, path)
            : null;

    /// <summary>
    /// The advertisements are no patches: a game fetches those that it shows. One version stands for all of them.
    /// </summary>
    public int BannerVersion() =>
        ReadList().Where(file => IsBanner(file.Path)).Select(file => file.Version).DefaultIfEmpty().Max();

    public string? FindBanner(string name) => Find(PlatformFolder + KQ_WebDownData.Folder + name);

    /// <summary>
    /// Puts the large files of a build among the small ones, each at the distance that its size deserves. A game counts
    /// files, so the bar of a download would otherwise stand for minutes and then leap.
    /// </summary>
    private IEnumerable<(int Version, string Path)> Spread(IEnumerable<(int Version, string Path)> build)
    {
        var files = build
            .Select(file => (File: file, Size: SizeOf(file.Path)))
            .OrderBy(one => (one.Size, one.File.Path))
            .ToList();
        double all = files.Sum(one => one.Size),
            listed = 0;
        for (int small = 0, large = files.Count - 1; small <= large; )
        {
            int count = files.Count - 1 - (large - small);
            var (file, size) = files[listed * files.Count <= all * count ? large-- : small++];
            listed += size;
            yield return file;
        }
    }

    private long SizeOf(string path) =>
        new FileInfo(Path.Combine(contentFolder, path)) is { Exists: true } file ? file.Length : 0;

    private static bool IsBanner(string path) => path.StartsWith(KQ_WebDownData.Folder, StringComparison.Ordinal);

    private List<(int Version, string Path)> ReadList()
    {
        List<(int, string)> files = [];
        foreach (string line in File.Exists(ListFile) ? File.ReadAllLines(ListFile) : [])
        {
            if (
                line.Split(' ', 3) is [var number, _, var path and not (BuiltIn or KQ_ChartFILE.m_strServiceFile)]
                && int.TryParse(number, out int version)
            )
            {
                files.Add((version, path));
            }
        }

        return files;
    }
}
