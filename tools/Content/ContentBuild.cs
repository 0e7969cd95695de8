using System.Runtime.CompilerServices;
using System.Security.Cryptography;
using System.Text;
using System.Xml;
using Orvane.Dev;
using Orvane.Game;
using Orvane.Service;
using Orvane.Tools;

namespace Orvane.Content;

/// <param name="Name">Path inside the folder "content" or "content/generated", such as "art/ui/window.svg".</param>
/// <param name="IsGenerated">
/// True if the art generator has created the file. Handmade files replace generated files with the same name.
/// </param>
public sealed record SourceFile(string Name, string FullPath, bool IsGenerated = false);

/// <param name="Path">The path by which the game loads the asset, such as "art/ui/window".</param>
/// <param name="Extension">An extension from <see cref="AssetKind.All"/>, such as "sound".</param>
/// <param name="SourcePath">The file that is shown in error messages about the asset.</param>
/// <param name="Fingerprint">A hash that changes whenever the bytes of the asset change.</param>
public sealed record PackedAsset(
    string Path,
    string Extension,
    string SourcePath,
    string Fingerprint,
    Func<byte[]> Read
)
{
    public string EntryName => $"{Path}.{Extension}";
}

/// <summary>Converts the content folder into the files that players get.</summary>
public sealed class ContentBuild(string sourceFolder, string outputFolder)
{
    private const string GeneratedFolder = "generated/";

    private PatchList patchList = null!;

    public string SourceFolder => sourceFolder;

    public string OutputFolder => outputFolder;

    public string CacheFolder => outputFolder + "-cache";

    public string? RepositoryFolder { get; init; }

    public Findings Findings { get; } = new();

    public IReadOnlyList<SourceFile> Sources { get; private set; } = [];

    public List<PackedAsset> Assets { get; } = [];

    public HashSet<string> TextKeys { get; } = [];

    /// <summary>Number of values that each text needs, by text key. For example, "{0} of {1}" needs 2 values.</summary>
    public Dictionary<string, int> TextArguments { get; } = [];

    /// <summary>
    /// Says which assets are in each bundle, and when players get the bundle. Only use this property after all assets
    /// have been imported, because later assets would be missing.
    /// </summary>
    public BundlePlan Plan => field ??= BundlePlan.Read(this);

    public static string FingerprintOf(ReadOnlySpan<byte> bytes) =>
        Convert.ToHexStringLower(SHA256.HashData(bytes))[..24];

    public static string FingerprintOf(IEnumerable<string> parts) =>
        FingerprintOf(Encoding.UTF8.GetBytes(string.Join('\n', parts)));

    /// <param name="pathOrName">
    /// Scenes and templates need the full path. For other assets, the last part of the path is enough.
    /// </param>
    public bool HasAsset(string pathOrName, Type type)
    {
        // "path:name" is a part of an asset, such as a mesh of a model.
        string name = pathOrName.Split(':')[0];
        bool namesPart = name != pathOrName;
        bool canUseLastPart = type != typeof(SceneObject);
        return Assets.Exists(asset =>
        {
            bool hasName =
                asset.Path == name || canUseLastPart && asset.Path.EndsWith('/' + name, StringComparison.Ordinal);
            return hasName && (namesPart || HasType(asset, type));
        });
    }

    /// <summary>Writes a file that players download, but only if it has changed since the last build.</summary>
    /// <param name="fingerprint">A hash that changes whenever the content of the file changes.</param>
    public void Publish(string path, string fingerprint, Func<byte[]> create) =>
        patchList.Publish(path, fingerprint, create);

    public void Run()
    {
        using var turn = Turn.Take(CacheFolder);
        patchList = new PatchList(outputFolder);
        try
        {
            RunSteps();
        }
        catch (Exception failure) when (FindMissingSource(failure) is { } file)
        {
            // A file can be missing for a moment while an editor saves the file, or while git switches to another
            // branch.
            Findings.AddError(file, 1, "This file disappeared during the build: build again");
        }
    }

    private static bool HasType(PackedAsset asset, Type type) =>
        AssetKind.All.Any(kind => kind.Extension == asset.Extension && kind.Type.IsAssignableTo(type));

    private void RunSteps()
    {
        // These static constructors register the components that layouts can contain.
        RuntimeHelpers.RunClassConstructor(typeof(GameAssembly).TypeHandle);
        RuntimeHelpers.RunClassConstructor(typeof(DevContent).TypeHandle);
        Sources = ListSources();

        string fingerprintFile = Path.Combine(CacheFolder, "stamp");
        string fingerprint = FingerprintOfInputs();
        if (File.Exists(fingerprintFile) && File.ReadAllText(fingerprintFile) == fingerprint && patchList.IsComplete)
            return;
        File.Delete(fingerprintFile);

        // No step can run without a valid bundles.xml and a valid theme.xml.
        bool canReadPlan = TryReadXml(BundlePlan.FileName, () =>
            BundlePlan.Read(new ContentBuild(sourceFolder, outputFolder))
        );
        if (!canReadPlan)
            return;
        if (!TryReadXml("theme.xml", () => RuntimeHelpers.RunClassConstructor(typeof(Theme).TypeHandle)))
            return;

        foreach (var step in ContentStep.InstantiateSubclassesOf<ContentStep>().OrderBy(step => step.Phase))
            step.Run(this);
        patchList.Save(deletesOldFiles: !Findings.HasErrors);
        if (!Findings.HasErrors)
            File.WriteAllText(fingerprintFile, fingerprint);
    }

    private string? FindMissingSource(Exception failure)
    {
        IEnumerable<Exception> failures = failure is AggregateException several
            ? several.Flatten().InnerExceptions
            : [failure];
        return failures
            .OfType<FileNotFoundException>()
            .Select(missing => missing.FileName)
            .FirstOrDefault(file => Sources.Any(source => source.FullPath == file));
    }

    private bool TryReadXml(string name, Action read)
    {
        try
        {
            read();
            return true;
        }
        catch (Exception failure) when (failure.GetBaseException() is XmlException mistake)
        {
            Findings.AddError(Path.Combine(sourceFolder, name), mistake.LineNumber, mistake.Message);
            return false;
        }
    }

    private List<SourceFile> ListSources()
    {
        var handmade = new List<SourceFile>();
        var generated = new List<SourceFile>();
        foreach (string file in Directory.EnumerateFiles(sourceFolder, "*", SearchOption.AllDirectories))
        {
            if (Path.GetFileName(file).StartsWith('.'))
                continue;
            string name = Path.GetRelativePath(sourceFolder, file).Replace('\\', '/');
            if (name.StartsWith(GeneratedFolder, StringComparison.Ordinal))
                generated.Add(new SourceFile(name[GeneratedFolder.Length..], file, IsGenerated: true));
            else
                handmade.Add(new SourceFile(name, file));
        }

        // Ignore the extensions of sounds, so that a handmade OGG file can replace a generated WAV file.
        static string KeyOf(SourceFile source) =>
            source.Name.StartsWith("sounds/", StringComparison.Ordinal)
                ? Path.ChangeExtension(source.Name, null)
                : source.Name;

        return [.. handmade.Concat(generated).DistinctBy(KeyOf).OrderBy(source => source.Name, StringComparer.Ordinal)];
    }

    private string FingerprintOfInputs()
    {
        // The build uses the code in these DLLs, so it must run again when one of them has changed.
        var programFiles = Directory
            .EnumerateFiles(AppContext.BaseDirectory, "Orvane.*.dll")
            .Where(file => Path.GetFileName(file) != "Orvane.Service.dll");

        string columnsOfServiceTables = ServiceTables.Shape;
        return FingerprintOf(
            Sources
                .Select(source => source.FullPath)
                .Concat(programFiles)
                .Select(path => new FileInfo(path))
                .Select(file => $"{file.FullName} {file.Length} {file.LastWriteTimeUtc.Ticks}")
                .Append(columnsOfServiceTables)
        );
    }
}
