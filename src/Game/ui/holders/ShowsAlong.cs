namespace Orvane.Game;

/// <summary>Shows and hides other objects with its own: the plate behind a label that code switches, for instance.</summary>
public sealed class ShowsAlong : KQ_Component
{
    public SceneObject?[] m_vOthers = [];

    protected override void OnShown()
    {
        base.OnShown();
        Array.ForEach(m_vOthers, vOther => vOther.OrNone()?.SetActive(true));
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        if (!Owner.Active)
            Array.ForEach(m_vOthers, vOther => vOther.OrNone()?.SetActive(false));
    }
}
