namespace Orvane.Game;

/// <summary>
/// An anchored widget that keeps another object's touch area, or else its box volume, on its own rectangle.
/// </summary>
public class ColliderAnchorCtrl : Widget
{
    /// <summary>The object with the area or the volume.</summary>
    public SceneObject? m_Collider;

    protected override void OnAnchored()
    {
        base.OnAnchored();
        if (!m_Collider.Exists() || !m_Collider.ActiveInTree)
            return;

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
