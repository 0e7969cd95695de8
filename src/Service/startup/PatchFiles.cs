using System.Security.Cryptography;

namespace Orvane.Service;

/// <summary>
/// The built content as files to download. The list of the content build is read again for each request, so new content
/// needs no restart of the service.
/// </summary>
internal sealed class PatchFiles(string contentFolder)
{
    /// <summary>All download paths begin with this folder, but the files are directly in the content folder.</summary>
    private const string PlatformFolder = "Android/";

    /// <summary>A file of the list that every game already has.</summary>
    private const string BuiltInFile = "builtin";

    /// <summary>One type of each library that game and service share.</summary>
    private static readonly Type[] LibraryTypes =
    [
        typeof(Client),
        typeof(CPacket),
        typeof(KQ_UIBase),
        typeof(LocalService),
    ];

    /// <summary>Identifies the program and its content. It is different after each change to one of them.</summary>
    public string Build =>
        string.Join('-', LibraryTypes.Select(type => type.Module.ModuleVersionId))
        + $"-{Convert.ToHexString(SHA256.HashData(File.ReadAllBytes(ListFile)))}";

    private string ListFile => Path.Combine(contentFolder, "patchlist.txt");

    /// <summary>
    /// Returns the newest version, and the files that have changed since the given version, oldest first. If the given
    /// version is higher than the newest one, the game has content of another build, and needs all files.
    /// </summary>
    public (int Newest, IEnumerable<(int Version, string Path)> Files) NewerThan(int version)
    {
        var files = ReadList().FindAll(file => !IsBanner(file.Path));
        int newestVersion = files.Select(file => file.Version).DefaultIfEmpty().Max();
        bool isOtherBuild = version > newestVersion;
        var changedFiles = files
            .Where(file => isOtherBuild || file.Version > version)
            .GroupBy(file => file.Version)
            .OrderBy(files => files.Key)
            .SelectMany(SpreadLargeFiles);
        return (newestVersion, changedFiles);
    }

    /// <summary>
    /// Returns the file for a download path, or null if the list does not contain it. So no path can lead to files
    /// outside the content.
    /// </summary>
    public string? Find(string downloadPath)
    {
        string? path = ReadList().Find(file => PlatformFolder + file.Path == downloadPath).Path;
        return path == null ? null : Path.Combine(contentFolder, path);
    }

    /// <summary>
    /// Returns the common version of all advertising pictures. They are no patch files: a game only downloads those
    /// that it shows.
    /// </summary>
    public int BannerVersion() =>
        ReadList().Where(file => IsBanner(file.Path)).Select(file => file.Version).DefaultIfEmpty().Max();

    public string? FindBanner(string name) => Find(PlatformFolder + KQ_WebDownData.Folder + name);

    /// <summary>
    /// Sorts the files of a version so that the large files are spread evenly among the small ones. The progress bar of
    /// a download counts files, not bytes. With all large files at the end, it would stop there for minutes.
    /// </summary>
    private IEnumerable<(int Version, string Path)> SpreadLargeFiles(IEnumerable<(int Version, string Path)> files)
    {
        var filesBySize = files
            .Select(file => (File: file, Size: SizeOf(file.Path)))
            .OrderBy(entry => (entry.Size, entry.File.Path))
            .ToList();
        int fileCount = filesBySize.Count;
        double totalSize = filesBySize.Sum(entry => entry.Size);
        double returnedSize = 0;

        // Take files from both ends of the list, which has the smallest file first.
        int smallest = 0;
        int largest = fileCount - 1;
        for (int returnedCount = 0; returnedCount < fileCount; returnedCount++)
        {
            // If the files so far are smaller than average, a large one comes next.
            double expectedSize = totalSize * returnedCount / fileCount;
            bool isLargeNext = returnedSize <= expectedSize;
            int next = isLargeNext ? largest-- : smallest++;
            returnedSize += filesBySize[next].Size;
            yield return filesBySize[next].File;
        }
    }

    private long SizeOf(string path)
    {
        var file = new FileInfo(Path.Combine(contentFolder, path));
        return file.Exists ? file.Length : 0;
    }

    private static bool IsBanner(string path) => path.StartsWith(KQ_WebDownData.Folder, StringComparison.Ordinal);

    /// <summary>
    /// Reads the list of the game's content files, which the build writes. A line has the version in which the file
    /// last changed, a value that is not needed here, and the path.
    /// </summary>
    private List<(int Version, string Path)> ReadList()
    {
        List<(int, string)> files = [];
        if (!File.Exists(ListFile))
            return files;

        foreach (string line in File.ReadAllLines(ListFile))
        {
            string[] columns = line.Split(' ', 3);
            if (columns.Length != 3 || !int.TryParse(columns[0], out int version))
                continue;

            // Every game already has the built-in file, and none may download the service's own tables.
            string path = columns[2];
            if (path is not (BuiltInFile or KQ_ChartFILE.m_strServiceFile))
                files.Add((version, path));
        }

        return files;
    }
}
