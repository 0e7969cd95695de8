namespace Orvane.Engine;

/// <summary>
/// Loads scenes. Only one scene is loaded at a time. It is a copy of the template "scenes/NAME" in one of the open
/// bundles.
/// </summary>
public sealed class Scenes
{
    public const string Folder = "scenes/";

    private string name = "";
    private Action? loaded;
    private Action? unloaded;

    /// <summary>Raised after a scene has been loaded and the OnCreate hooks of its components have run.</summary>
    public static event Action Loaded
    {
        add => Client.State<Scenes>().loaded += value;
        remove => Client.State<Scenes>().loaded -= value;
    }

    /// <summary>
    /// Raised after the objects of a scene have been destroyed and before the next scene is created. Listeners must
    /// drop their references to destroyed objects: even a single one would keep the whole old scene in memory.
    /// </summary>
    internal static event Action Unloaded
    {
        add => Client.State<Scenes>().unloaded += value;
        remove => Client.State<Scenes>().unloaded -= value;
    }

    /// <summary>Name of the loaded scene.</summary>
    public static string Current => Client.State<Scenes>().name;

    /// <summary>All living objects without a parent, including those that stay when another scene is loaded.</summary>
    public static IReadOnlyList<SceneObject> Roots => Client.Current.World.Roots;

    public static bool Exists(string name) => Assets.FindBundle(Folder + name, typeof(SceneObject)) != null;

    /// <summary>
    /// Returns the first component of this type on any active object, or null if there is none. Components that are
    /// about to be destroyed don't count.
    /// </summary>
    public static T? Find<T>()
        where T : Component => FindAll<T>().FirstOrDefault();

    /// <summary>
    /// Returns the components of this type on all active objects, except those that are about to be destroyed.
    /// </summary>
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
    /// Replaces the current scene inside this call, so don't call it from a hook or coroutine of that scene. Returns
    /// false and changes nothing if there is no scene with this name.
    /// </summary>
    public static bool Load(string name)
    {
        var template = Assets.Find<SceneObject>(Folder + name);
        if (template == null)
            return false;
        Replace(name, template);
        return true;
    }

    /// <summary>
    /// Reads the models of the scene on another thread, and replaces the current scene at the start of a later frame.
    /// The value of the job is false, and nothing changes, if there is no scene with this name.
    /// </summary>
    public static Job<bool> LoadAsync(string name) => Bundle.ReadAhead(Folder + name, () => Load(name));

    /// <summary>Destroys the current scene and creates the new one.</summary>
    private static void Replace(string name, SceneObject template)
    {
        // The old scene is destroyed first. Otherwise new objects could find its managers, and register with them.
        var client = Client.Current;
        var scenes = Client.State<Scenes>();
        client.World.DestroyRoots(alsoKept: false);
        scenes.unloaded?.Invoke();

        client.Clock.SceneStart = client.Clock.Now;
        scenes.name = name;
        Log.Info($"Scene \"{name}\"");
        template.Clone();
        foreach (var listener in Delegate.EnumerateInvocationList(scenes.loaded))
            SafeCall.Run(listener, "scene-loaded listener");
    }
}
