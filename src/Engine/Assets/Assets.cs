namespace Orvane.Engine;

/// <summary>Looks for assets in the client's open bundles, the one opened last first.</summary>
public sealed class Assets
{
    public const string BuiltInName = "builtin";

    private readonly List<Bundle> open = [];
    private int changes;

    /// <summary>What is built into the program: the bundle of that name, which whoever makes the client opens first.</summary>
    public static Bundle? BuiltIn => Open.FirstOrDefault(bundle => bundle.Name == BuiltInName);

    public static IReadOnlyList<Bundle> Open => Client.State<Assets>().open;

    /// <summary>Rises whenever a bundle opens or closes: the time to look again for what was missing or is gone.</summary>
    public static int Changes => Client.State<Assets>().changes;

    public static T? Find<T>(string? path) where T : EngineObject => (T?)Find(path, typeof(T));

    public static EngineObject? Find(string? path, Type type) => HolderOf(path, type)?.Load(path!, type);

    public static Bundle? HolderOf(string? path, Type type)
    {
        if (string.IsNullOrEmpty(path))
            return null;
        if (path.IndexOf(':') is > 0 and var colon)
            return HolderOf(path[..colon], typeof(Asset));
        var bundles = Open;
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
        assets.open.Add(bundle);
        assets.changes++;
        return bundle;
    }

    internal static void Unregister(Bundle bundle)
    {
        var assets = Client.State<Assets>();
        assets.open.Remove(bundle);
        assets.changes++;
    }
}
