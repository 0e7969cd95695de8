namespace Orvane.Content;

/// <summary>
/// When a player has a bundle. A layout can only use assets that arrive before it or together with it. In bundles.xml,
/// these are the values of "arrives".
/// </summary>
public enum Arrival
{
    /// <summary>Opened when the program starts.</summary>
    BuiltIn,

    /// <summary>Installed with the game, and opened a little later.</summary>
    Shipped,

    /// <summary>Downloaded by the game.</summary>
    Patched,

    /// <summary>Players don't get it. It is for developer scenes.</summary>
    Never,
}

public sealed record PlannedBundle(string Name, Arrival Arrival, List<PackedAsset> Assets);

/// <summary>Decides which asset is packed into which bundle, as bundles.xml says.</summary>
public sealed class BundlePlan
{
    public const string FileName = "bundles.xml";

    /// <summary>
    /// Beginnings of asset paths, and the bundle for each. The longest beginning that fits an asset wins.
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
                // A scene that is not listed gets a bundle of its own.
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

    /// <summary>Reads the bundles and the beginnings of their asset paths.</summary>
    private void ReadFile(string file)
    {
        foreach (var element in XmlAsset.Root(File.ReadAllBytes(file), "bundles").Elements("bundle"))
        {
            var arrival = element.Attribute("arrives")?.Read(value => Enum.Parse<Arrival>(value, ignoreCase: true))
                ?? Arrival.Patched;
            var bundle = new PlannedBundle(element.Needed("name").Value, arrival, []);
            Bundles.Add(bundle);

            // Without a separator, the text is split at spaces and line breaks.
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
