namespace Orvane.Game;

/// <summary>A placeholder in a cutscene. <see cref="KQ_ActorLoaderCtrl"/> replaces it by an actor.</summary>
public class KQ_ActorDescCtrl : KQ_SimpleComp
{
    /// <summary>Template of the actor.</summary>
    public SceneObject? m_vActor;

    /// <summary>Creates the actor below the placeholder. Returns null if there is no template.</summary>
    public SceneObject? Load() => m_vActor.OrNull()?.Clone(Owner);
}
