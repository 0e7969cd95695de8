namespace Orvane.Engine;

/// <summary>
/// A component that brings itself up to date when the interface is laid out, parents before children.
/// </summary>
internal interface ILayoutListener
{
    void Arrange();
}

/// <summary>
/// A rectangle of the interface. Its object's local position is where its pivot lies, y up. A plain widget draws
/// nothing: it is a frame for its children to hold on to, and it fades them.
/// </summary>
public class Widget : Component, ILayoutListener
{
    private Vector2 size;

    // Only changes of this point move the object, so that code and tweens remain free to move it too.
    [Content]
    private Vector2 heldPoint;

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
    /// The point of the rectangle that lies on the object's position: (0, 0) is bottom left, (1, 1) top right.
    /// </summary>
    public Vector2 Pivot { get; set; } = new(0.5f);

    /// <summary>The tint. Its alpha also fades everything below the object.</summary>
    public Colour Colour { get; set; } = Colour.White;

    public float Alpha
    {
        get => Colour.A;
        set => Colour = Colour with { A = value };
    }

    /// <summary>Among siblings the greater depth lies on top; at equal depth, the later one.</summary>
    public int Depth { get; set; }

    /// <summary>
    /// The point, counted like the pivot, at which the rectangle holds on to its frame: the nearest widget above.
    /// </summary>
    public Vector2? Anchor { get; set; }

    /// <summary>1 for each direction in which the size is the frame's plus <see cref="Extra"/>, else 0.</summary>
    public Vector2 Stretch { get; set; }

    public Vector2 Extra { get; set; }

    /// <summary>The frame, where that is not the nearest widget above.</summary>
    public SceneObject? AnchorTarget { get; set; }

    /// <summary>In the object's own space.</summary>
    public Rect Bounds => Rect.Between(-Pivot * Size, (Vector2.One - Pivot) * Size);

    /// <summary>In the space of the interface.</summary>
    public Rect ScreenBounds => Bounds.Transformed(UiCanvas.ToScreen(Owner));

    /// <summary>The size that was given, before a label's text has had its say.</summary>
    internal Vector2 GivenSize => size;

    /// <summary>Holds the four edges to those of the target; the offsets count to the right and upwards.</summary>
    public void AnchorEdges(SceneObject target, float left, float bottom, float right, float top)
    {
        (AnchorTarget, Anchor, Stretch) = (target, Pivot, Vector2.One);
        Extra = new Vector2(right - left, top - bottom);
        heldPoint = Vector2.Zero;
        Owner.LocalPosition = new Vector3(new Vector2(left, bottom) + Extra * Pivot, Owner.LocalPosition.Z);
        UpdateAnchor();
    }

    /// <summary>Follows the frame at once; otherwise this happens before the next picture is drawn.</summary>
    public void UpdateAnchor()
    {
        if (Anchor is not { } anchor || !TryGetFrame(out var frame))
            return;
        if (Stretch != Vector2.Zero)
            Size = Vector2.Max(Vector2.Zero, (frame.Size + Extra) * Stretch + size * (Vector2.One - Stretch));
        var point = frame.At(anchor) + (Pivot == anchor ? Vector2.Zero : (Pivot - anchor) * Size);
        if (point != heldPoint)
            Owner.LocalPosition += new Vector3(point - heldPoint, 0);
        heldPoint = point;
        OnAnchored();
    }

    void ILayoutListener.Arrange() => UpdateAnchor();

    protected override void OnCreate()
    {
        base.OnCreate();
        UpdateAnchor();
    }

    /// <summary>After every update of the anchor.</summary>
    protected virtual void OnAnchored() { }

    private bool TryGetFrame(out Rect frame)
    {
        var parent = Owner.Parent.OrNull();
        if (AnchorTarget.OrNull() is { } target)
        {
            var bounds = target.Get<Widget>().OrNull()?.Bounds ?? default;
            frame = bounds.Transformed(UiCanvas.Between(target, parent));
            return true;
        }

        var above = parent?.FindAbove<Widget>().OrNull();
        frame = above?.Bounds ?? Rect.Around(Vector2.Zero, Screen.DesignSize);
        return above != null || Lifecycle == Lifecycle.Template;
    }
}
