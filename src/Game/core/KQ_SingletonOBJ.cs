namespace Orvane.Game;

/// <summary>Holds the current client's one manager of a class and makes it at first use.</summary>
/// <example><c>public static KQ_MailMGR a_inst => KQ_SingletonOBJ&lt;KQ_MailMGR&gt;.a_inst;</c></example>
public sealed class KQ_SingletonOBJ<T>
    where T : Component, new()
{
    private T? m_vInstance;

    public static T a_inst => a_vExisting ?? Holder.FindOrCreate();

    /// <summary>The manager if there is one, for code that must not call it into being.</summary>
    public static T? a_vExisting => Holder.m_vInstance.OrNull();

    private static KQ_SingletonOBJ<T> Holder => Client.State<KQ_SingletonOBJ<T>>();

    /// <summary>Destroys the held manager with its object; the next use makes a fresh one.</summary>
    public static void Destroy()
    {
        a_vExisting.OrNull()?.Owner.Destroy();
        Holder.m_vInstance = null;
    }

    private T FindOrCreate()
    {
        m_vInstance = Scenes.Find<T>();
        if (m_vInstance.Exists())
            return m_vInstance;

        // Held before its creation hook runs, which may ask for the manager again.
        var vManager = m_vInstance = new T();
        var vOBJ = new SceneObject(typeof(T).Name);
        vOBJ.KeepAcrossScenes();
        return vOBJ.Add(vManager);
    }
}
