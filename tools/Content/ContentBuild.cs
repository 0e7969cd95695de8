using System.Runtime.CompilerServices;
using System.Security.Cryptography;
using System.Text;
using System.Xml;
using Orvane.Dev;
using Orvane.Game;
using Orvane.Service;
using Orvane.Tools;

namespace Orvane.Content;

/// <summary>
/// A file of the content folder. What the art generator has made counts as lying where an artist's file would replace
/// it.
/// </summary>
public sealed record SourceFile(string Name, string FullPath, bool IsGenerated = false);

/// <summary>An asset on its way into a bundle. The fingerprint changes whenever its bytes do.</summary>
public sealed record PackedAsset(string Path, string Ending, string SourcePath, string Fingerprint, Func<byte[]> Read)
{
    public string EntryName => $"{Path}.{Ending}";
}

/// <summary>One run of the content tool, and what its steps share.</summary>
public sealed class ContentBuild(string sourceFolder, string outputFolder)
{
    private const string GeneratedFolder = "generated/";

    private PatchList patchList = null!;

    public string SourceFolder => sourceFolder;

    public string OutputFolder => outputFolder;

    public string CacheFolder => outputFolder + "-cache";

    /// <summary>The repository, whose code is searched for the texts it names; none in tests of the tool.</summary>
    public string? CodeFolder { get; init; }

    public Findings Findings { get; } = new();

    public IReadOnlyList<SourceFile> Sources { get; private set; } = [];

    public List<PackedAsset> Assets { get; } = [];

    public HashSet<string> TextKeys { get; } = [];

    /// <summary>By key, how many values a text needs as a format.</summary>
    public Dictionary<string, int> TextArguments { get; } = [];

    public BundlePlan Plan => field ??= BundlePlan.Read(this);

    public static string FingerprintOf(ReadOnlySpan<byte> bytes) =>
        Convert.ToHexStringLower(SHA256.HashData(bytes))[..24];

    public static string FingerprintOf(IEnumerable<string> parts) =>
        FingerprintOf(Encoding.UTF8.GetBytes(string.Join('\n', parts)));

    /// <summary>Whether there is an asset of that path or, as with sprites and sounds, of that name.</summary>
    public bool HasAsset(string pathOrName, Type type)
    {
        string name = pathOrName.Split(':')[0];
        bool Fits(string ending) =>
            name != pathOrName || AssetKind.All.Any(kind => kind.Extension == ending && kind.Type.IsAssignableTo(type));
        return Assets.Exists(asset =>
            (
                asset.Path == name
                || type != typeof(SceneObject) && asset.Path.EndsWith('/' + name, StringComparison.Ordinal)
            ) && Fits(asset.Ending)
        );
    }

    /// <summary>
    /// Hands over a file for players, such as "Charts/x.quib". It is made only if its fingerprint is new, and then gets
    /// a new version.
    /// </summary>
    public void Publish(string path, string fingerprint, Func<byte[]> make) =>
        patchList.Publish(path, fingerprint, make);

    public void Run()
    {
        using var turn = Turn.Take(CacheFolder);
        patchList = new(outputFolder);
        try
        {
            Make();
        }
        catch (Exception failure) when (LostSource(failure) is { } file)
        {
            // An editor that saves, or a change of branch, has come between listing the files and reading them.
            Findings.Error(file, 1, "This file was taken away while it was being read: build again");
        }
    }

    private void Make()
    {
        RuntimeHelpers.RunClassConstructor(typeof(GameAssembly).TypeHandle);
        RuntimeHelpers.RunClassConstructor(typeof(DevContent).TypeHandle);
        Sources = ListSources();
        string stampFile = Path.Combine(CacheFolder, "stamp");
        string stamp = StampOfInputs();
        if (File.Exists(stampFile) && File.ReadAllText(stampFile) == stamp && patchList.IsWhole)
            return;

        File.Delete(stampFile);

        // Nothing can be judged without these two, so the last good output stays as it is.
        if (
            !CanRead(BundlePlan.FileName, () => BundlePlan.Read(new ContentBuild(sourceFolder, outputFolder)))
            || !CanRead("theme.xml", () => RuntimeHelpers.RunClassConstructor(typeof(Theme).TypeHandle))
        )
        {
            return;
        }
        foreach (var step in ContentStep.AllOfKind<ContentStep>().OrderBy(step => step.Phase))
            step.Run(this);
        patchList.Save(dropUnpublished: !Findings.HasErrors);
        if (!Findings.HasErrors)
            File.WriteAllText(stampFile, stamp);
    }

    private string? LostSource(Exception failure) =>
        (failure is AggregateException several ? several.Flatten().InnerExceptions : [failure])
            .OfType<FileNotFoundException>()
            .Select(lost => lost.FileName)
            .FirstOrDefault(file => Sources.Any(source => source.FullPath == file));

    private bool CanRead(string name, Action read)
    {
        try
        {
            read();
            return true;
        }
        catch (Exception failure) when (failure.GetBaseException() is XmlException mistake)
        {
            Findings.Error(Path.Combine(sourceFolder, name), mistake.LineNumber, mistake.Message);
            return false;
        }
    }

    private List<SourceFile> ListSources() =>
        [
            .. Directory
                .EnumerateFiles(sourceFolder, "*", SearchOption.AllDirectories)
                .Select(file => new SourceFile(Path.GetRelativePath(sourceFolder, file).Replace('\\', '/'), file))
                .Where(source => !Path.GetFileName(source.Name).StartsWith('.'))
                .OrderBy(IsGenerated)
                .Select(source =>
                    IsGenerated(source) ? new(source.Name[GeneratedFolder.Length..], source.FullPath, true) : source
                )
                .DistinctBy(source =>
                    source.Name.StartsWith("sounds/", StringComparison.Ordinal)
                        ? Path.ChangeExtension(source.Name, null)
                        : source.Name
                )
                .OrderBy(source => source.Name, StringComparer.Ordinal),
        ];

    private static bool IsGenerated(SourceFile source) =>
        source.Name.StartsWith(GeneratedFolder, StringComparison.Ordinal);

    // Layouts and tables are checked against the code, so a change of the code counts too; of the service's only its
    // tables do.
    private string StampOfInputs()
    {
        var files = Sources
            .Select(source => source.FullPath)
            .Concat(Directory.EnumerateFiles(AppContext.BaseDirectory, "Orvane.*.dll"))
            .Where(file => Path.GetFileName(file) != "Orvane.Service.dll");
        return FingerprintOf(
            files
                .Select(file => new FileInfo(file))
                .Select(file => $"{file.FullName} {file.Length} {file.LastWriteTimeUtc.Ticks}")
                .Append(ServiceTables.Shape)
        );
    }
}
