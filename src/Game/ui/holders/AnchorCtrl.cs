namespace Orvane.Game;

/// <summary>Holds the four edges of a widget to those of another object, from its first frame on.</summary>
public class AnchorCtrl : Component
{
    /// <summary>The object to hold on to; without one, the whole screen.</summary>
    public SceneObject? m_Target;

    /// <summary>The widget that follows.</summary>
    public Widget? m_UI;

    /// <summary>Each edge's offset, to the right and upwards.</summary>
    public int m_Left,
        m_Top,
        m_Right,
        m_Bottom;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (
            m_UI.Exists()
            && (m_Target.OrNull() ?? m_UI.Owner.FindAbove<UiRoot>().OrNull()?.Owner).OrNull() is { } vTarget
        )
        {
            m_UI.AnchorEdges(vTarget, m_Left, m_Bottom, m_Right, m_Top);
        }
    }
}
