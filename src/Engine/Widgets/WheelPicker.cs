namespace Orvane.Engine;

/// <summary>
/// Lets the player choose one of the children of its object by turning them like a wheel. The chosen child is in the
/// middle, and the first one follows the last. The wheel can be dragged, turned with the mouse wheel or the arrow keys,
/// and clicked above or below the middle.
/// </summary>
public sealed class WheelPicker : Component, ITouchListener, ILayoutListener
{
    // How quickly the wheel approaches the chosen child. A greater value is faster.
    private const float GlideRate = 16;

    // How much of its alpha a child loses for each place between it and the middle.
    private const float FadePerPlace = 0.62f;

    // A touch that moves further than this, in units of the interface, is a drag and no click.
    private const float MaxClickMovement = 6;

    // Indices of children: the one in the middle now, and the chosen one. They go on counting beyond the last child, so
    // that the step from the last child to the first is as short as any other.
    private float middleIndex;
    private int chosenIndex;

    private bool isHeld;
    private float draggedDistance;

    /// <summary>Distance from one child to the next.</summary>
    public float Spacing { get; set; } = 48;

    /// <summary>The chosen child, which is in the middle or moves there. Null if there are no children.</summary>
    public SceneObject? Centred => Count == 0 ? null : Owner.ChildSpan[(chosenIndex % Count + Count) % Count];

    private int Count => Owner.ChildSpan.Length;

    /// <summary>Chooses a child at once, without an animation.</summary>
    public void CentreOn(SceneObject child)
    {
        chosenIndex = Math.Max(0, Owner.ChildSpan.IndexOf(child));
        middleIndex = chosenIndex;
    }

    /// <summary>Turns the wheel. Positive steps choose later children.</summary>
    public void TurnBy(int steps) => chosenIndex += steps;

    /// <summary>Lets the arrow keys turn this wheel.</summary>
    public void Focus() => Ui.Current.Keyboard.SetFocus(Owner);

    public void OnPress(bool pressed)
    {
        isHeld = pressed;
        if (pressed)
            draggedDistance = 0;
    }

    public void OnDrag(Vector2 delta)
    {
        draggedDistance += MathF.Abs(delta.Y);
        middleIndex += delta.Y / Spacing;
        chosenIndex = (int)MathF.Round(middleIndex);
    }

    public void OnClick()
    {
        if (draggedDistance >= MaxClickMovement)
            return;

        float clickedHeight = Owner.ToLocal(new Vector3(Input.PointerPosition, 0)).Y;
        TurnBy(-(int)MathF.Round(clickedHeight / Spacing));
    }

    /// <summary>Moves the wheel towards the chosen child, and places and fades all children.</summary>
    void ILayoutListener.Arrange()
    {
        const float tolerance = 0.01f;

        if (!isHeld)
        {
            bool hasArrived = MathF.Abs(chosenIndex - middleIndex) < tolerance;
            float remainingShare = MathF.Exp(-GlideRate * Time.UnscaledDelta);
            middleIndex = hasArrived ? chosenIndex : float.Lerp(chosenIndex, middleIndex, remainingShare);
        }

        for (int i = 0; i < Count; i++)
        {
            // The remainder is the shortest way around the wheel.
            float placesBelowMiddle = MathF.IEEERemainder(i - middleIndex, Count);
            var child = Owner.ChildSpan[i];
            child.LocalPosition = child.LocalPosition with { Y = -placesBelowMiddle * Spacing };
            child.Get<Widget>().OrNull()?.Alpha = MathF.Max(0, 1 - MathF.Abs(placesBelowMiddle) * FadePerPlace);
        }
    }
}
