namespace Orvane.Game;

/// <summary>
/// Shows and hides other objects with its own: the plate behind a label that code switches, for instance.
/// </summary>
public sealed class ShowsAlong : KQ_Component
{
    public SceneObject?[] m_vOthers = [];

    /// <summary>These are shown only while it is not.</summary>
    public SceneObject?[] m_vInstead = [];

    protected override void OnShown()
    {
        base.OnShown();
        Follow(true);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        if (!Owner.Active)
            Follow(false);
    }

    private void Follow(bool bShown)
    {
        foreach (var vOther in m_vOthers)
            vOther.OrNull()?.SetActive(bShown);
        foreach (var vOther in m_vInstead)
            vOther.OrNull()?.SetActive(!bShown);
    }
}
