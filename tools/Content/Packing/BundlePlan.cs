namespace Orvane.Content;

/// <summary>When a bundle is at hand. A layout may refer only to what is there no later than it is itself.</summary>
public enum Arrival
{
    BuiltIn,
    Shipped,
    Patched,

    /// <summary>For developers alone.</summary>
    Never,
}

public sealed record PlannedBundle(string Name, Arrival Arrival, List<PackedAsset> Assets);

/// <summary>Which asset travels in which bundle, as bundles.xml says.</summary>
public sealed class BundlePlan
{
    public const string FileName = "bundles.xml";

    public List<PlannedBundle> Bundles { get; } = [];

    public static BundlePlan Read(ContentBuild build)
    {
        var plan = new BundlePlan();
        var beginnings = new List<(string Text, PlannedBundle Bundle)>();
        foreach (
            var element in XmlAsset
                .Root(File.ReadAllBytes(Path.Combine(build.SourceFolder, FileName)), "bundles")
                .Elements("bundle")
        )
        {
            var arrival = element.Attribute("arrives")?.Read(word => Enum.Parse<Arrival>(word, ignoreCase: true))
                ?? Arrival.Patched;
            var bundle = new PlannedBundle(element.Needed("name").Value, arrival, []);
            plan.Bundles.Add(bundle);
            beginnings.AddRange(
                element.Value.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries).Select(text => (text, bundle))
            );
        }

        foreach (var asset in build.Assets.OrderBy(asset => asset.EntryName, StringComparer.Ordinal))
        {
            var fitting = beginnings.Where(beginning =>
                asset.Path.StartsWith(beginning.Text, StringComparison.Ordinal)
            );
            if (fitting.OrderByDescending(beginning => beginning.Text.Length).FirstOrDefault().Bundle is { } bundle)
                bundle.Assets.Add(asset);
            else if (SceneOf(asset) is { } scene)
                plan.Bundles.Add(new PlannedBundle(scene, Arrival.Patched, [asset]));
            else
                build.Findings.Error(asset.SourcePath, 1, $"No bundle of bundles.xml takes \"{asset.Path}\"");
        }

        return plan;
    }

    /// <summary>The name of the scene that the asset is, if it is one.</summary>
    public static string? SceneOf(PackedAsset asset) => asset.Path.Split('/') is ["scenes", var name] ? name : null;
}
