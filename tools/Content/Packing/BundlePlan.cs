namespace Orvane.Content;

/// <summary>
/// Says when players get a bundle of assets. A scene that is installed with the game can't use assets that are
/// downloaded later.
/// </summary>
public enum Arrival
{
    /// <summary>Installed with the game, and loaded when the game starts.</summary>
    BuiltIn,

    /// <summary>Installed with the game, and loaded shortly after the start.</summary>
    Shipped,

    /// <summary>Downloaded while the game is running.</summary>
    Patched,

    /// <summary>Only for developers.</summary>
    Never,
}

public sealed record PlannedBundle(string Name, Arrival Arrival, List<PackedAsset> Assets);

public sealed class BundlePlan
{
    public const string FileName = "bundles.xml";

    private readonly List<(string PathStart, PlannedBundle Bundle)> pathStarts = [];

    public List<PlannedBundle> Bundles { get; } = [];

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
