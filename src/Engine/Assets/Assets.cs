namespace Orvane.Engine;

/// <summary>Looks for assets in the client's open bundles, the one opened last first.</summary>
public sealed class Assets
{
    public const string BuiltInName = "builtin";

    private readonly List<Bundle> openBundles = [];
    private int version;

    /// <summary>
    /// What is built into the program: the bundle of that name, which whoever makes the client opens first.
    /// </summary>
    public static Bundle? BuiltIn => OpenBundles.FirstOrDefault(bundle => bundle.Name == BuiltInName);

    public static IReadOnlyList<Bundle> OpenBundles => Client.State<Assets>().openBundles;

    /// <summary>
    /// Rises whenever a bundle opens or closes: the time to look again for what was missing or is gone.
    /// </summary>
    public static int Version => Client.State<Assets>().version;

    public static T? Find<T>(string? path)
        where T : EngineObject => (T?)Find(path, typeof(T));

    public static EngineObject? Find(string? path, Type type) => FindBundle(path, type)?.Load(path!, type);

    public static Bundle? FindBundle(string? path, Type type)
    {
        if (string.IsNullOrEmpty(path))
            return null;
        if (path.IndexOf(':') is > 0 and var colon)
            return FindBundle(path[..colon], typeof(Asset));
        var bundles = OpenBundles;
        for (int i = bundles.Count - 1; i >= 0; i--)
        {
            if (bundles[i].Has(path, type))
                return bundles[i];
        }

        return null;
    }

    internal static Bundle Register(Bundle bundle)
    {
        var assets = Client.State<Assets>();
        assets.openBundles.Add(bundle);
        assets.version++;
        return bundle;
    }

    internal static void Unregister(Bundle bundle)
    {
        var assets = Client.State<Assets>();
        assets.openBundles.Remove(bundle);
        assets.version++;
    }
}
