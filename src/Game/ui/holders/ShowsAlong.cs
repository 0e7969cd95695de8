namespace Orvane.Game;

/// <summary>
/// Shows and hides other objects together with its own object, for example the background of a label that code shows
/// and hides.
/// </summary>
public sealed class ShowsAlong : KQ_Component
{
    /// <summary>Objects that are shown together with this one.</summary>
    public SceneObject?[] m_vOthers = [];

    /// <summary>Objects that are shown while this one is hidden.</summary>
    public SceneObject?[] m_vInstead = [];

    protected override void OnShown()
    {
        base.OnShown();
        Follow(bShown: true);
    }

    protected override void OnHidden()
    {
        base.OnHidden();

        // If only a parent was hidden, the other objects stay as they are.
        if (!Owner.Active)
            Follow(bShown: false);
    }

    private void Follow(bool bShown)
    {
        foreach (var vOther in m_vOthers)
            vOther.OrNull()?.SetActive(bShown);
        foreach (var vOther in m_vInstead)
            vOther.OrNull()?.SetActive(!bShown);
    }
}
