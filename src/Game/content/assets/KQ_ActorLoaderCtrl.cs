namespace Orvane.Game;

/// <summary>
/// Makes a cutscene's actors when it is created, and gives them to its tracks in place of their placeholders.
/// </summary>
public class KQ_ActorLoaderCtrl : KQ_SimpleComp
{
    /// <summary>A track whose actors are all placeholders.</summary>
    public MultiActorTrack? m_vMultiActorGroup;

    /// <summary>A track whose one actor is a placeholder.</summary>
    public ActorTrack? m_vActorGroup;

    /// <summary>One more placeholder, whose actor no track moves.</summary>
    public KQ_ActorDescCtrl? m_vActorDESC;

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
