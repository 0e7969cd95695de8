namespace Orvane.Game;

/// <summary>
/// Keeps the only instance of a manager class, which is created when it is first used. Each client has its own.
/// </summary>
/// <example><c>public static KQ_MailMGR a_inst => KQ_SingletonOBJ&lt;KQ_MailMGR&gt;.a_inst;</c></example>
public sealed class KQ_SingletonOBJ<T>
    where T : Component, new()
{
    private T? m_vInstance;

    public static T a_inst => a_vExisting ?? Holder.FindOrCreate();

    /// <summary>The manager, or null if it has not been created yet.</summary>
    public static T? a_vExisting => Holder.m_vInstance.OrNull();

    private static KQ_SingletonOBJ<T> Holder => Client.State<KQ_SingletonOBJ<T>>();

    /// <summary>Destroys the manager and its object. The next use creates a new one.</summary>
    public static void Destroy()
    {
        a_vExisting.OrNull()?.Owner.Destroy();
        Holder.m_vInstance = null;
    }

    /// <summary>
    /// Returns the manager that the scene contains. If there is none, creates one that outlives the scene.
    /// </summary>
    private T FindOrCreate()
    {
        m_vInstance = Scenes.Find<T>();
        if (m_vInstance.Exists())
            return m_vInstance;

        // Set the field first: OnCreate runs inside Add, and may already use the manager through a_inst.
        var vManager = new T();
        m_vInstance = vManager;
        var vOwner = new SceneObject(typeof(T).Name);
        vOwner.KeepAcrossScenes();
        return vOwner.Add(vManager);
    }
}
