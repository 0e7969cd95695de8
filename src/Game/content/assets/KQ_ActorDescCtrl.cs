namespace Orvane.Game;

/// <summary>Stands in a cutscene where an actor is to appear.</summary>
public class KQ_ActorDescCtrl : KQ_SimpleComp
{
    /// <summary>The actor's template.</summary>
    public SceneObject? m_vActor;

    /// <summary>Makes the actor under this placeholder; none without a template.</summary>
    public SceneObject? Load() => m_vActor.OrNull()?.Clone(Owner);
}
