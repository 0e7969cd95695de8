/*
 * Takes a snapshot of the object's look in OnCreate, which Restore and its partial variants write
 * back, until a later call of Backup replaces it.
 */
namespace Orvane.Game;

/// <summary>
/// Remembers the colour, position and scale of its widget, so that a layout can restore them after an animation.
/// </summary>
public class WidgetDefaultData : Component
{
    private Vector3 m_vPosition;
    private Vector3 m_vScale;
    private Colour m_vColor;
    private Widget? m_vWidget;

    public virtual void Backup()
    {
        m_vColor = m_vWidget.OrNull()?.Colour ?? m_vColor;
        m_vPosition = Owner.LocalPosition;
        m_vScale = Owner.LocalScale;
    }

    public virtual void Restore()
    {
        RestoreColorAndAlpha();
        RestorePosition();
        RestoreScale();
    }

    public virtual void RestoreColorAndAlpha() => m_vWidget.OrNull()?.Colour = m_vColor;

    public virtual void RestoreColor()
    {
        // Keeps the widget's present alpha: a saved alpha of 1 and a present one of 0.3 give the
        // saved colour at 0.3.
        if (m_vWidget.Exists())
            m_vWidget.Colour = m_vColor with { A = m_vWidget.Alpha };
    }

    public virtual void RestoreAlpha() => m_vWidget.OrNull()?.Alpha = m_vColor.A;

    public virtual void RestorePosition() => Owner.LocalPosition = m_vPosition;

    public virtual void RestoreScale() => Owner.LocalScale = m_vScale;

    protected override void OnCreate()
    {
        base.OnCreate();
        // Must come before Backup, which skips the colour while m_vWidget is null.
        m_vWidget = Owner.Get<Widget>();
        Backup();
        Enabled = false;
    }
}
