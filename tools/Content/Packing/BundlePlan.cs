namespace Orvane.Content;

/// <summary>
/// Says when players get a bundle. A layout can only use assets from bundles that players get at the same time or
/// earlier. In bundles.xml, the attribute "arrives" contains one of these values.
/// </summary>
public enum Arrival
{
    /// <summary>Part of the installation. Opened when the program starts.</summary>
    BuiltIn,

    /// <summary>Part of the installation. Opened shortly after the start of the program.</summary>
    Shipped,

    /// <summary>Downloaded while the game is running.</summary>
    Patched,

    /// <summary>Only for developer scenes. Players never get it.</summary>
    Never,
}

public sealed record PlannedBundle(string Name, Arrival Arrival, List<PackedAsset> Assets);

/// <summary>Distributes all assets to bundles, according to bundles.xml.</summary>
public sealed class BundlePlan
{
    public const string FileName = "bundles.xml";

    /// <summary>
    /// The path prefixes of assets, and the bundle for each prefix. If several prefixes match an asset, the longest one
    /// decides.
    /// </summary>
    private readonly List<(string PathStart, PlannedBundle Bundle)> pathStarts = [];

    public List<PlannedBundle> Bundles { get; } = [];

    /// <summary>Reads bundles.xml and distributes all assets of the build.</summary>
    public static BundlePlan Read(ContentBuild build)
    {
        var plan = new BundlePlan();
        plan.ReadFile(Path.Combine(build.SourceFolder, FileName));
        foreach (var asset in build.Assets.OrderBy(asset => asset.EntryName, StringComparer.Ordinal))
        {
            if (plan.FindBundleFor(asset) is { } bundle)
            {
                bundle.Assets.Add(asset);
            }
            else if (FindSceneName(asset) is { } scene)
            {
                // A scene that bundles.xml does not mention gets its own bundle.
                plan.Bundles.Add(new PlannedBundle(scene, Arrival.Patched, [asset]));
            }
            else
            {
                build.Findings.AddError(
                    asset.SourcePath,
                    1,
                    $"No bundle contains \"{asset.Path}\": add the beginning of its path to {FileName}"
                );
            }
        }

        return plan;
    }

    /// <summary>Returns the name of a scene, or null if the asset is no scene.</summary>
    public static string? FindSceneName(PackedAsset asset) =>
        asset.Path.Split('/') is ["scenes", var name] ? name : null;

    private void ReadFile(string file)
    {
        foreach (var element in XmlAsset.Root(File.ReadAllBytes(file), "bundles").Elements("bundle"))
        {
            var arrival = element.Attribute("arrives")?.Read(value => Enum.Parse<Arrival>(value, ignoreCase: true))
                ?? Arrival.Patched;
            var bundle = new PlannedBundle(element.Needed("name").Value, arrival, []);
            Bundles.Add(bundle);

            // Passing null splits the text at spaces and line breaks.
            foreach (string pathStart in element.Value.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries))
                pathStarts.Add((pathStart, bundle));
        }
    }

    private PlannedBundle? FindBundleFor(PackedAsset asset) =>
        pathStarts
            .Where(entry => asset.Path.StartsWith(entry.PathStart, StringComparison.Ordinal))
            .OrderByDescending(entry => entry.PathStart.Length)
            .FirstOrDefault()
            .Bundle;
}
