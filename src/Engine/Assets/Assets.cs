namespace Orvane.Engine;

/// <summary>
/// Finds assets in the open bundles of the client. If several bundles have an asset with the same path, the bundle that
/// was opened last wins.
/// </summary>
public sealed class Assets
{
    public const string BuiltInName = "builtin";

    private readonly List<Bundle> openBundles = [];
    private int version;

    /// <summary>
    /// The bundle that is part of the program itself. The program opens it when it creates the client.
    /// </summary>
    public static Bundle? BuiltIn => OpenBundles.FirstOrDefault(bundle => bundle.Name == BuiltInName);

    public static IReadOnlyList<Bundle> OpenBundles => Client.State<Assets>().openBundles;

    /// <summary>
    /// Rises whenever a bundle is opened or closed. Code that keeps assets, or remembers that one is missing, compares
    /// this number to see when it must search again.
    /// </summary>
    public static int Version => Client.State<Assets>().version;

    /// <summary>Returns the asset with this path, or null if no open bundle has it.</summary>
    public static T? Find<T>(string? path)
        where T : EngineObject => (T?)Find(path, typeof(T));

    public static EngineObject? Find(string? path, Type type) => FindBundle(path, type)?.Load(path!, type);

    /// <summary>Returns the open bundle that has an asset with this path and type, or null if none has.</summary>
    public static Bundle? FindBundle(string? path, Type type)
    {
        if (string.IsNullOrEmpty(path))
            return null;

        // "path:name" is a part of the asset "path".
        int colon = path.IndexOf(':');
        if (colon > 0)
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
