namespace Orvane.Game;

/// <summary>
/// Creates the actors of a cutscene. The tracks of the cutscene refer to placeholders, which are replaced by the
/// actors.
/// </summary>
public class KQ_ActorLoaderCtrl : KQ_SimpleComp
{
    /// <summary>A track with several placeholders.</summary>
    public MultiActorTrack? m_vMultiActorGroup;

    /// <summary>A track with one placeholder.</summary>
    public ActorTrack? m_vActorGroup;

    /// <summary>A placeholder for an actor that no track moves.</summary>
    public KQ_ActorDescCtrl? m_vActorDESC;

    /// <summary>Creates the actor of a placeholder. Returns null if the object is no placeholder.</summary>
    public SceneObject? Load(SceneObject? vPlaceholder) =>
        (vPlaceholder.OrNull()?.Get<KQ_ActorDescCtrl>()).OrNull()?.Load();

    protected override void OnCreate()
    {
        base.OnCreate();
        if (m_vMultiActorGroup.Exists())
            m_vMultiActorGroup.Actors = m_vMultiActorGroup.Actors.ConvertAll(Load);

        if (m_vActorGroup.Exists())
            m_vActorGroup.Actor = Load(m_vActorGroup.Actor);

        m_vActorDESC.OrNull()?.Load();
    }
}
