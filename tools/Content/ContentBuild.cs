using System.Runtime.CompilerServices;
using System.Security.Cryptography;
using System.Text;
using System.Xml;
using Orvane.Dev;
using Orvane.Game;
using Orvane.Service;
using Orvane.Tools;

namespace Orvane.Content;

/// <summary>A file of the content folder.</summary>
/// <param name="Name">
/// Path relative to the content folder, such as "art/ui/window.svg". The names of generated files leave out their
/// folder "generated".
/// </param>
/// <param name="IsGenerated">
/// True if the art generator has created the file. The build ignores generated files that have the same name as a
/// handmade file.
/// </param>
public sealed record SourceFile(string Name, string FullPath, bool IsGenerated = false);

/// <summary>An asset that will be packed into a bundle.</summary>
/// <param name="Path">The path by which the game loads the asset.</param>
/// <param name="Extension">File extension for this kind of asset, as in <see cref="AssetKind.All"/>.</param>
/// <param name="SourcePath">
/// The file from which the asset was created. If the asset contains a mistake, the build reports this file.
/// </param>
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

/// <summary>
/// Converts the content folder into the files that players get. All steps of the build share this object.
/// </summary>
public sealed class ContentBuild(string sourceFolder, string outputFolder)
{
    private const string GeneratedFolder = "generated/";

    private PatchList patchList = null!;

    public string SourceFolder => sourceFolder;

    public string OutputFolder => outputFolder;

    /// <summary>
    /// Folder for imported assets. The next build uses them again if their source files have not changed.
    /// </summary>
    public string CacheFolder => outputFolder + "-cache";

    /// <summary>
    /// Root folder of the repository. The build searches the code of the game for names of missing texts and assets. If
    /// null, the build skips this search.
    /// </summary>
    public string? CodeFolder { get; init; }

    public Findings Findings { get; } = new();

    public IReadOnlyList<SourceFile> Sources { get; private set; } = [];

    public List<PackedAsset> Assets { get; } = [];

    public HashSet<string> TextKeys { get; } = [];

    /// <summary>
    /// Number of values that each text needs for its placeholders, by text key. For example, "{0} of {1}" needs 2.
    /// </summary>
    public Dictionary<string, int> TextArguments { get; } = [];

    /// <summary>
    /// Says which asset belongs to which bundle. Only use this property after all assets have been imported.
    /// </summary>
    public BundlePlan Plan => field ??= BundlePlan.Read(this);

    public static string FingerprintOf(ReadOnlySpan<byte> bytes) =>
        Convert.ToHexStringLower(SHA256.HashData(bytes))[..24];

    public static string FingerprintOf(IEnumerable<string> parts) =>
        FingerprintOf(Encoding.UTF8.GetBytes(string.Join('\n', parts)));

    /// <summary>Returns true if an asset with this path and type exists.</summary>
    /// <param name="pathOrName">
    /// Path of the asset. If the asset is not a layout, the last part of the path is enough. A colon and the name of a
    /// part can follow, such as a mesh of a model. In this case, the method ignores the type.
    /// </param>
    public bool HasAsset(string pathOrName, Type type)
    {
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

    /// <summary>
    /// Writes a file that players download, such as "Charts/x.quib". Does nothing if the fingerprint is the same as in
    /// the last build. Otherwise the file gets a new version, so that players download it again.
    /// </summary>
    public void Publish(string path, string fingerprint, Func<byte[]> create) =>
        patchList.Publish(path, fingerprint, create);

    /// <summary>Runs all steps of the build. Afterwards, <see cref="Findings"/> contains all mistakes.</summary>
    public void Run()
    {
        // Only one build at a time may write to the folder.
        using var turn = Turn.Take(CacheFolder);
        patchList = new PatchList(outputFolder);
        try
        {
            RunSteps();
        }
        catch (Exception failure) when (FindMissingSource(failure) is { } file)
        {
            // The file can be missing for a moment while an editor saves it, or while git switches to another branch.
            Findings.AddError(file, 1, "This file disappeared during the build: build again");
        }
    }

    private static bool HasType(PackedAsset asset, Type type) =>
        AssetKind.All.Any(kind => kind.Extension == asset.Extension && kind.Type.IsAssignableTo(type));

    private void RunSteps()
    {
        // These static constructors register the components of the game and of the developer scenes in the engine.
        RuntimeHelpers.RunClassConstructor(typeof(GameAssembly).TypeHandle);
        RuntimeHelpers.RunClassConstructor(typeof(DevContent).TypeHandle);
        Sources = ListSources();

        // Skip the build if nothing has changed since the last successful build.
        string stampFile = Path.Combine(CacheFolder, "stamp");
        string stamp = StampOfInputs();
        if (File.Exists(stampFile) && File.ReadAllText(stampFile) == stamp && patchList.IsComplete)
            return;
        File.Delete(stampFile);

        // All steps need bundles.xml and theme.xml. If one of them is invalid, stop and keep the output of the last
        // build.
        bool canReadPlan = TryReadXml(BundlePlan.FileName, () =>
            BundlePlan.Read(new ContentBuild(sourceFolder, outputFolder))
        );
        if (!canReadPlan)
            return;
        if (!TryReadXml("theme.xml", () => RuntimeHelpers.RunClassConstructor(typeof(Theme).TypeHandle)))
            return;

        foreach (var step in ContentStep.CreateAll<ContentStep>().OrderBy(step => step.Phase))
            step.Run(this);
        patchList.Save(deletesOldFiles: !Findings.HasErrors);
        if (!Findings.HasErrors)
            File.WriteAllText(stampFile, stamp);
    }

    /// <summary>
    /// If a missing source file has caused the exception, returns the path of this file. Otherwise returns null.
    /// </summary>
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

    /// <summary>
    /// Lists all files of the content folder. If there is a handmade and a generated file with the same name, only the
    /// handmade file is listed.
    /// </summary>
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

    /// <summary>
    /// Returns a hash of everything that can change the result of the build. This includes the game's program files,
    /// because the build checks layouts and tables against the code. It also includes the columns of the service's
    /// tables.
    /// </summary>
    private string StampOfInputs()
    {
        var programFiles = Directory
            .EnumerateFiles(AppContext.BaseDirectory, "Orvane.*.dll")
            .Where(file => Path.GetFileName(file) != "Orvane.Service.dll");
        return FingerprintOf(
            Sources
                .Select(source => source.FullPath)
                .Concat(programFiles)
                .Select(path => new FileInfo(path))
                .Select(file => $"{file.FullName} {file.Length} {file.LastWriteTimeUtc.Ticks}")
                .Append(ServiceTables.Shape)
        );
    }
}
