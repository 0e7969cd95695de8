namespace Orvane.Game;

/// <summary>
/// Opens a plunder with a banner. The fight goes on meanwhile, so the player keeps his camera and controls.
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
