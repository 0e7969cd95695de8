namespace Orvane.Engine;

/// <summary>
/// A component that updates itself when the interface is laid out, which happens in each frame. Parents come before
/// their children.
/// </summary>
internal interface ILayoutListener
{
    void Arrange();
}

/// <summary>
/// A rectangle of the interface. Its pivot is at the position of its object, and Y points upwards. This base class
/// draws nothing. It is used alone as a frame to which children are anchored, and to fade them together.
/// </summary>
public class Widget : Component, ILayoutListener
{
    private Vector2 size;

    // The anchor's position when the object was last moved to it. When the anchor moves, the object moves by the same
    // distance. So code and tweens can also move the object without being overruled in the next frame.
    [Content]
    private Vector2 anchorPosition;

    public virtual Vector2 Size
    {
        get => size;
        set => size = value;
    }

    public float Width
    {
        get => Size.X;
        set => Size = size with { X = value };
    }

    public float Height
    {
        get => Size.Y;
        set => Size = size with { Y = value };
    }

    /// <summary>
    /// The point of the rectangle that is at the object's position: (0, 0) is bottom left, (1, 1) is top right.
    /// </summary>
    public Vector2 Pivot { get; set; } = new(0.5f);

    /// <summary>The colour with which the widget is multiplied. Its alpha also fades all children.</summary>
    public Colour Colour { get; set; } = Colour.White;

    public float Alpha
    {
        get => Colour.A;
        set => Colour = Colour with { A = value };
    }

    /// <summary>
    /// Decides which of several siblings is in front: the one with the greater depth, or the later one if they are
    /// equal.
    /// </summary>
    public int Depth { get; set; }

    /// <summary>
    /// The point of the frame to which this widget is anchored: (0, 0) is bottom left, (1, 1) is top right. The frame
    /// is the nearest widget above, or <see cref="AnchorTarget"/>. Null if the widget is not anchored.
    /// </summary>
    public Vector2? Anchor { get; set; }

    /// <summary>
    /// X is 1 if the widget is as wide as its frame, plus <see cref="Extra"/>. Y is the same for the height. Otherwise
    /// they are 0.
    /// </summary>
    public Vector2 Stretch { get; set; }

    /// <summary>Added to the size of the frame if the widget stretches. Usually negative, to leave a margin.</summary>
    public Vector2 Extra { get; set; }

    /// <summary>The object that is the frame. Null if the frame is the nearest widget above.</summary>
    public SceneObject? AnchorTarget { get; set; }

    /// <summary>The rectangle in the space of the object.</summary>
    public Rect Bounds => Rect.Between(-Pivot * Size, (Vector2.One - Pivot) * Size);

    /// <summary>The rectangle in the space of the interface.</summary>
    public Rect ScreenBounds => Bounds.Transformed(UiCanvas.ToScreen(Owner));

    /// <summary>
    /// The size that was assigned. <see cref="Size"/> differs from it in labels that adapt to their text.
    /// </summary>
    internal Vector2 GivenSize => size;

    /// <summary>Anchors each edge to the same edge of the target, with an offset to the right or upwards.</summary>
    public void AnchorEdges(SceneObject target, float left, float bottom, float right, float top)
    {
        AnchorTarget = target;
        Anchor = Pivot;
        Stretch = Vector2.One;
        Extra = new Vector2(right - left, top - bottom);
        anchorPosition = Vector2.Zero;
        Owner.LocalPosition = new Vector3(new Vector2(left, bottom) + Extra * Pivot, Owner.LocalPosition.Z);
        UpdateAnchor();
    }

    /// <summary>
    /// Adapts size and position to the frame at once. Otherwise this happens before the next frame is drawn.
    /// </summary>
    public void UpdateAnchor()
    {
        if (Anchor == null || !TryGetFrame(out var frame))
            return;

        if (Stretch != Vector2.Zero)
        {
            var stretchedSize = (frame.Size + Extra) * Stretch;
            var fixedSize = size * (Vector2.One - Stretch);
            Size = Vector2.Max(Vector2.Zero, stretchedSize + fixedSize);
        }

        // The same point of the widget and of the frame are on top of each other, so the pivot can be beside them.
        // PERF: reading the size can measure a text, which is not needed if both are equal.
        var anchor = Anchor.Value;
        var pivotOffset = Pivot == anchor ? Vector2.Zero : (Pivot - anchor) * Size;
        var newPosition = frame.At(anchor) + pivotOffset;
        if (newPosition != anchorPosition)
            Owner.LocalPosition += new Vector3(newPosition - anchorPosition, 0);

        anchorPosition = newPosition;
        OnAnchored();
    }

    void ILayoutListener.Arrange() => UpdateAnchor();

    protected override void OnCreate()
    {
        base.OnCreate();
        UpdateAnchor();
    }

    /// <summary>Called after each update of the anchor.</summary>
    protected virtual void OnAnchored() { }

    /// <summary>
    /// Finds the rectangle to which this widget is anchored, in the space of its parent. Returns false if there is
    /// none.
    /// </summary>
    private bool TryGetFrame(out Rect frame)
    {
        var parent = Owner.Parent.OrNull();
        var target = AnchorTarget.OrNull();
        if (target != null)
        {
            var bounds = target.Get<Widget>().OrNull()?.Bounds ?? default;
            frame = bounds.Transformed(UiCanvas.Between(target, parent));
            return true;
        }

        if (parent?.FindAbove<Widget>().OrNull() is { } widgetAbove)
        {
            frame = widgetAbove.Bounds;
            return true;
        }

        // The template of a popup has no widget above it yet, so it is measured as if it filled the window.
        frame = Rect.Around(Vector2.Zero, Screen.DesignSize);
        return Lifecycle == Lifecycle.Template;
    }
}
