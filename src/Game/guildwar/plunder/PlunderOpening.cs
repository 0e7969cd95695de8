namespace Orvane.Game;

/// <summary>
/// Opens a plunder with a banner. The other players are already fighting, so there is no cutscene that takes over the
/// camera and the controls.
/// </summary>
public sealed class PlunderOpening : Component
{
    [Needed]
    public SceneObject m_vBanner = null!;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        (KQ_UIBase.a_vCurrentUI.OrNull() as KQ_PlayUI)?.ShowBanner(m_vBanner);
        Owner.Destroy();
    }
}
