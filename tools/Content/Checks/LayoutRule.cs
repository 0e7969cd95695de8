namespace Orvane.Content;

/// <summary>
/// Loads every scene and template, and reports mistakes in them. For example, a scene must not use an asset that
/// players download later than the scene.
/// </summary>
internal sealed class LayoutRule : ContentStep
{
    private string currentFile = "";

    public override ContentPhase Phase => ContentPhase.Check;

    public override void Run(ContentBuild build)
    {
        currentFile = build.SourceFolder;
        var filesByPath = build
            .Assets.Where(asset => asset.Extension == AssetKind.Layout.Extension)
            .ToDictionary(asset => asset.Path, asset => asset.SourcePath);
        using var client = new Client();
        client.Log.Written += (level, message) =>
        {
            if (level == LogLevel.Error)
                build.Findings.AddError(currentFile, 1, message);
        };
        var checks = LayoutChecks.Current;
        checks.Report = (place, message) => build.Findings.AddError(filesByPath[place.Layout], place.Line, message);
        checks.CheckEverything(build.TextKeys.Contains, build.HasAsset);

        var placeBundles = build.Plan.Bundles.FindAll(IsOpenOnlyForItsScenes);
        var developerBundles = build.Plan.Bundles.FindAll(bundle => bundle.Arrival == Arrival.Never);
        var otherBundles = build.Plan.Bundles.Except(placeBundles).Except(developerBundles);

        // Bundles that players get at the same time can use each other's assets. So open all of these bundles before
        // checking the first one.
        foreach (var arrivals in otherBundles.GroupBy(bundle => bundle.Arrival).OrderBy(group => group.Key))
        {
            foreach (var bundle in arrivals.Select(Open).ToList())
                CheckLayouts(bundle, build, filesByPath);
        }

        // In the game, only one of these bundles is open at a time. If all were open here, the check would not notice
        // that a place uses an asset of another place.
        foreach (var bundle in placeBundles.Select(Open))
        {
            CheckLayouts(bundle, build, filesByPath);
            bundle.Unload(destroyLoaded: false);
        }

        placeBundles.ForEach(bundle => Open(bundle));
        foreach (var bundle in developerBundles.ConvertAll(Open))
            CheckLayouts(bundle, build, filesByPath);
    }

    private void CheckLayouts(Bundle bundle, ContentBuild build, Dictionary<string, string> filesByPath)
    {
        foreach (var (path, _) in bundle.Contents.Where(entry => entry.Kind == AssetKind.Layout))
        {
            currentFile = filesByPath[path];
            if (bundle.Load<SceneObject>(path).OrNull() is not { } layout)
                continue;
            string[] mistakes =
            [
                .. ClipEventCheck.FindMistakes(layout),
                .. PlaceCheck.FindMistakes(layout),
                .. MisclickGuardCheck.FindMistakes(layout),
                .. KeycapCheck.FindMistakes(layout),
            ];
            foreach (string mistake in mistakes)
                build.Findings.AddError(currentFile, 1, mistake);
        }
    }

    private static bool IsOpenOnlyForItsScenes(PlannedBundle bundle) =>
        bundle.Arrival == Arrival.Patched && bundle.Assets.Exists(asset => BundlePlan.FindSceneName(asset) != null);

    private static Bundle Open(PlannedBundle bundle) =>
        Bundle.FromEntries(bundle.Name, bundle.Assets.Select(asset => (asset.EntryName, asset.Read)));
}
