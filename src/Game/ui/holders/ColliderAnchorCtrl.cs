namespace Orvane.Game;

/// <summary>
/// A widget that gives its own place and size to the touch area of another object, or to its box collider if it has no
/// touch area.
/// </summary>
public class ColliderAnchorCtrl : Widget
{
    /// <summary>The object with the touch area or the collider.</summary>
    public SceneObject? m_Collider;

    /// <summary>
    /// Moves the touch area or the collider to this widget. Runs when the layout has placed the widget.
    /// </summary>
    protected override void OnAnchored()
    {
        base.OnAnchored();
        if (!m_Collider.Exists() || !m_Collider.ActiveInTree)
            return;

        // The centre of this widget, in the coordinates of the other object.
        var vCentre = m_Collider.ToLocal(Owner.ToWorld(new Vector3(Bounds.Centre, 0)));
        if (m_Collider.Get<TouchArea>().OrNull() is { } vArea)
        {
            vArea.Offset = vCentre.AsVector2();
            vArea.Size = Size;
        }
        else if (m_Collider.Get<BoxCollider>().OrNull() is { } vBox)
        {
            vBox.Centre = vCentre;
            vBox.Size = new Vector3(Size, 0);
        }
    }
}
