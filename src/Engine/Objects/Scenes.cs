namespace Orvane.Engine;

/// <summary>The loaded scene. A scene is the template "scenes/NAME" of any open bundle.</summary>
public sealed class Scenes
{
    public const string Folder = "scenes/";

    private string name = "";
    private Action? loaded;
    private Action? emptied;

    /// <summary>After every load, when the new scene's creation hooks have run.</summary>
    public static event Action Loaded
    {
        add => Client.State<Scenes>().loaded += value;
        remove => Client.State<Scenes>().loaded -= value;
    }

    /// <summary>Between two scenes. One destroyed object that is still held keeps its whole scene in memory.</summary>
    internal static event Action Unloaded
    {
        add => Client.State<Scenes>().emptied += value;
        remove => Client.State<Scenes>().emptied -= value;
    }

    public static string Current => Client.State<Scenes>().name;

    /// <summary>The tops of all living trees, those that outlive scenes too.</summary>
    public static IReadOnlyList<SceneObject> Roots => Client.Current.World.Roots;

    public static bool Exists(string name) => Assets.FindBundle(Folder + name, typeof(SceneObject)) != null;

    /// <summary>Any such component on an active object that is not about to go.</summary>
    public static T? Find<T>()
        where T : Component => FindAll<T>().FirstOrDefault();

    public static List<T> FindAll<T>()
        where T : Component
    {
        var found = new List<T>();
        foreach (var root in Roots.Where(root => root.Active))
            root.FindAll(found);
        found.RemoveAll(component => component.Lifecycle != Lifecycle.Alive || component.Owner.IsPendingDestroy);
        return found;
    }

    /// <summary>
    /// Replaces the scene at once; not for a hook or routine of the scene that goes. False, and no change, if there is
    /// no such scene.
    /// </summary>
    public static bool Load(string name) => Replace(name, Assets.Find<SceneObject>(Folder + name));

    /// <summary>
    /// Reads the scene's models on another thread, and replaces the scene at the start of a later frame. Its value is
    /// false, and nothing has changed, if there is no such scene.
    /// </summary>
    public static Job<bool> LoadAsync(string name) => Bundle.ReadAhead(Folder + name, () => Load(name));

    // The old scene goes first, so that nothing new registers with a dying screen.
    private static bool Replace(string name, SceneObject? template)
    {
        if (template == null)
            return false;
        var client = Client.Current;
        var scenes = Client.State<Scenes>();
        client.World.DestroyRoots(alsoKept: false);
        scenes.emptied?.Invoke();
        client.Clock.SceneStart = client.Clock.Now;
        scenes.name = name;
        Log.Info($"Scene \"{name}\"");
        template.Clone();
        foreach (var listener in Delegate.EnumerateInvocationList(scenes.loaded))
            SafeCall.Run(listener, "scene-loaded listener");
        return true;
    }
}
