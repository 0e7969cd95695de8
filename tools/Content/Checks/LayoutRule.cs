namespace Orvane.Content;

/// <summary>
/// Reads every scene and template as the game will, with only those bundles open that the game has by then.
/// </summary>
internal sealed class LayoutRule : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Check;

    public override void Run(ContentBuild build)
    {
        var files = build
            .Assets.Where(asset => asset.Ending == AssetKind.Layout.Extension)
            .ToDictionary(asset => asset.Path, asset => asset.SourcePath);
        string reading = build.SourceFolder;
        using var client = new Client();
        client.Log.Written += (level, message) =>
        {
            if (level == LogLevel.Error)
                build.Findings.Error(reading, 1, message);
        };

        var checks = LayoutChecks.Current;
        checks.Report = (place, message) => build.Findings.Error(files[place.Layout], place.Line, message);
        checks.CheckTextKey = (place, key) =>
        {
            if (!build.TextKeys.Contains(key))
                build.Findings.Error(files[place.Layout], place.Line, $"There is no text \"{key}\"");
        };
        checks.CheckAssetName = (place, name, type) =>
        {
            if (!build.HasAsset(name, type))
                build.Findings.Error(files[place.Layout], place.Line, $"There is no {type.Name} \"{name}\"");
        };

        var withScenes = build.Plan.Bundles.Where(IsOpenOnlyForItsScenes).ToList();
        var forDevelopers = build.Plan.Bundles.FindAll(bundle => bundle.Arrival == Arrival.Never);
        var lasting = build.Plan.Bundles.Except(withScenes).Except(forDevelopers);
        foreach (var arrived in lasting.GroupBy(bundle => bundle.Arrival).OrderBy(group => group.Key))
            arrived.Select(Open).ToList().ForEach(ReadLayouts);
        foreach (var bundle in withScenes.Select(Open))
        {
            ReadLayouts(bundle);
            bundle.Unload(destroyLoaded: false);
        }

        withScenes.ForEach(bundle => Open(bundle));
        forDevelopers.ConvertAll(Open).ForEach(ReadLayouts);

        void ReadLayouts(Bundle bundle)
        {
            foreach (var (path, _) in bundle.Contents.Where(entry => entry.Kind == AssetKind.Layout))
            {
                reading = files[path];
                if (bundle.Load<SceneObject>(path).OrNull() is not { } layout)
                    continue;
                foreach (string fault in Faults(layout))
                    build.Findings.Error(reading, 1, fault);
            }
        }
    }

    private static IEnumerable<string> Faults(SceneObject layout) =>
        [
            .. ClipEventCheck.Faults(layout),
            .. PlaceCheck.Faults(layout),
            .. MisclickGuardCheck.Faults(layout),
            .. KeycapCheck.Faults(layout),
        ];

    private static bool IsOpenOnlyForItsScenes(PlannedBundle bundle) =>
        bundle.Arrival == Arrival.Patched && bundle.Assets.Exists(asset => BundlePlan.SceneOf(asset) != null);

    private static Bundle Open(PlannedBundle bundle) =>
        Bundle.FromEntries(bundle.Name, bundle.Assets.Select(asset => (asset.EntryName, asset.Read)));
}
