namespace Orvane.Game;

/// <summary>
/// Makes a widget as large as another object, and keeps it so. The size of each edge can be corrected.
/// </summary>
public class AnchorCtrl : Component
{
    /// <summary>The object whose size the widget gets. Without it, the widget is as large as the screen.</summary>
    public SceneObject? m_Target;

    /// <summary>The widget that changes its size.</summary>
    public Widget? m_UI;

    /// <summary>How far each edge of the widget is moved, to the right or upwards.</summary>
    public int m_Left,
        m_Top,
        m_Right,
        m_Bottom;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (!m_UI.Exists())
            return;

        var vTarget = m_Target.OrNull() ?? m_UI.Owner.FindAbove<UiRoot>().OrNull()?.Owner;
        if (vTarget.Exists())
            m_UI.AnchorEdges(vTarget, m_Left, m_Bottom, m_Right, m_Top);
    }
}
