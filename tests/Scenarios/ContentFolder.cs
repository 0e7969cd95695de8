namespace Orvane.Scenarios;

/// <summary>
/// A folder of built content. It contains a list of file versions, from which the service makes its patches.
/// </summary>
public sealed class ContentFolder(string path)
{
    private const string ListName = "patchlist.txt";
    private const string BundleFolder = "Assets/";

    public string Path => path;

    /// <summary>The newest bundle version.</summary>
    public int Version =>
        ReadList().Where(file => file.Name != Assets.BuiltInName && !IsOfService(file.Name)).Max(file => file.Version);

    /// <summary>Names of the files that a new player has to download.</summary>
    public IEnumerable<string> Files =>
        ReadList().Select(file => file.Name).Where(name => name != Assets.BuiltInName && !IsOfService(name));

    public string PathOf(string name) => System.IO.Path.Combine(path, name);

    /// <summary>Copies all files into another folder.</summary>
    /// <param name="folder">The new folder.</param>
    /// <param name="forPlayer">True to leave out the files that only the service needs.</param>
    public ContentFolder CopyTo(string folder, bool forPlayer = false)
    {
        var copy = new ContentFolder(folder);
        var names = ReadList().Select(file => file.Name).Where(name => !forPlayer || !IsOfService(name));
        foreach (string name in names.Append(ListName))
        {
            Directory.CreateDirectory(System.IO.Path.GetDirectoryName(copy.PathOf(name))!);
            if (forPlayer && IsShared && name.StartsWith(BundleFolder, StringComparison.Ordinal))
                LooseBundles.Link(name, copy.PathOf(name));
            else
                File.Copy(PathOf(name), copy.PathOf(name));
        }

        return copy;
    }

    /// <summary>Adds or replaces a file and gives it a new bundle version, as the content tool does.</summary>
    public void Publish(string name, byte[] bytes)
    {
        AssertOwn();
        AtomicFile.Write(PathOf(name), bytes);
        File.WriteAllLines(PathOf(ListName), [.. LinesWithout(name), $"{Version + 1} {Guid.NewGuid():N} {name}"]);
    }

    /// <summary>Spreads the files over the given number of bundle versions, regardless of their real ones.</summary>
    public void SpreadOverVersions(int versions)
    {
        AssertOwn();
        int newest = Version;
        File.WriteAllLines(
            PathOf(ListName),
            [
                .. File.ReadAllLines(PathOf(ListName))
                    .Select((line, i) => $"{newest - i % versions}{line[line.IndexOf(' ')..]}")
                    .Order(StringComparer.Ordinal),
            ]
        );
    }

    /// <summary>Deletes a file, so that the service no longer offers it.</summary>
    public void Withdraw(string name)
    {
        File.WriteAllLines(PathOf(ListName), LinesWithout(name));
        File.Delete(PathOf(name));
    }

    /// <summary>Fails unless this folder of a player has the same files.</summary>
    public void AssertInstalledIn(string folder) =>
        Assert.DoesNotContain(Files, name =>
            !File.ReadAllBytes(PathOf(name)).SequenceEqual(File.ReadAllBytes(System.IO.Path.Combine(folder, name)))
        );

    /// <summary>True if all tests use this folder, so that none may change it.</summary>
    private bool IsShared => path == Repository.BuiltContent;

    private void AssertOwn()
    {
        if (IsShared)
        {
            throw new InvalidOperationException(
                "Other tests read this content. Make the scenario with ownContent: true."
            );
        }
    }

    /// <summary>
    /// True for the tables of the service and for advertising pictures, which are no part of an update.
    /// </summary>
    private static bool IsOfService(string name) =>
        name == KQ_ChartFILE.m_strServiceFile || name.StartsWith(KQ_WebDownData.Folder, StringComparison.Ordinal);

    private string[] LinesWithout(string name) =>
        [.. File.ReadAllLines(PathOf(ListName)).Where(line => !line.EndsWith(' ' + name, StringComparison.Ordinal))];

    /// <summary>Reads the list of files. Each line has a version, a checksum and a name.</summary>
    private IEnumerable<(int Version, string Name)> ReadList() =>
        File.ReadAllLines(PathOf(ListName))
            .Select(line => line.Split(' ', 3))
            .Select(parts => (int.Parse(parts[0]), parts[2]));
}
