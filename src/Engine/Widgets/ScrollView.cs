namespace Orvane.Engine;

/// <summary>
/// Lets the player move the contents of the panel on its object by dragging, with the wheel or by the thumb.
/// It moves the object one way and the panel's clip offset the other, so that the visible rectangle stays in place.
/// </summary>
public sealed class ScrollView : Component, IArranged
{
    private const float NotchDistance = 96;
    private const float GlideRate = 14;
    private const float FlingSeconds = 0.18f;
    private const float ShortestThumb = 40;

    private float glide;
    private float dragSpeed;
    private float draggedThisFrame;
    private bool dragging;
    private float thumbRatio;

    public bool Horizontal { get; set; }

    /// <summary>Room left beyond the last child.</summary>
    public float Padding { get; set; }

    /// <summary>A child that shows which part is in view; hidden while everything is.</summary>
    public Sprite? Thumb { get; set; }

    public List<Callback> DragStarted { get; } = [];

    public List<Callback> DragFinished { get; } = [];

    /// <summary>How far the view is from the start of the contents.</summary>
    public float Offset => Panel.OrNone() is { } panel ? Along(-panel.ClipOffset) : 0;

    public Panel? Panel => Owner.Get<Panel>();

    /// <summary>The way the contents move when the view goes towards their end.</summary>
    private Vector2 Onwards => Horizontal ? -Vector2.UnitX : Vector2.UnitY;

    public void ResetToStart() => ScrollTo(0);

    public void ScrollTo(float offset)
    {
        glide = 0;
        Shift(Math.Clamp(offset, 0, Range()) - Offset);
    }

    /// <summary>Glides just far enough to show a rectangle given in the space of the interface.</summary>
    public void Reveal(Rect screenBounds)
    {
        if (Panel.OrNone()?.View.Transformed(UiCanvas.ToScreen(Owner)) is not { } view)
            return;
        var shift = Vector2.Max(Vector2.Zero, view.Min - screenBounds.Min) + Vector2.Min(Vector2.Zero, view.Max - screenBounds.Max);
        glide = Along(shift);
    }

    internal void BeginDrag()
    {
        (dragging, glide, dragSpeed) = (true, 0, 0);
        DragStarted.Run();
    }

    internal void Drag(Vector2 delta)
    {
        draggedThisFrame += Along(delta);
        ScrollTo(Offset + Along(delta));
    }

    internal void EndDrag()
    {
        (dragging, glide) = (false, dragSpeed * FlingSeconds);
        DragFinished.Run();
    }

    internal void DragThumb(Vector2 delta) => ScrollTo(Offset - Along(delta) * thumbRatio);

    internal void Wheel(float notches) => glide -= notches * NotchDistance;

    void IArranged.Arrange()
    {
        float catchUp = 1 - MathF.Exp(-GlideRate * Time.UnscaledDelta);
        if (dragging && Time.UnscaledDelta > 0)
            dragSpeed = float.Lerp(dragSpeed, draggedThisFrame / Time.UnscaledDelta, catchUp);
        draggedThisFrame = 0;

        // Contents that shrank, or an offset that code set, may have left the view outside.
        float range = Range();
        glide = Math.Clamp(Offset + glide, 0, range) - Offset;
        float step = MathF.Abs(glide) < 0.5f ? glide : glide * catchUp;
        glide -= step;
        Shift(step);
        PlaceThumb(range);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Thumb.OrNone()?.Enabled = false;
    }

    private float Along(Vector2 vector) => Vector2.Dot(vector, Onwards);

    private void Shift(float distance)
    {
        if (distance == 0 || Panel.OrNone() is not { } panel)
            return;
        Owner.LocalPosition += new Vector3(Onwards * distance, 0) * Owner.LocalScale;
        panel.ClipOffset -= Onwards * distance;
    }

    private float Range()
    {
        if (Panel.OrNone() is not { } panel || UiCanvas.ContentBounds(Owner, Owner, Thumb) is not { } contents)
            return 0;
        float beyond = Horizontal ? contents.Max.X - panel.Bounds.Max.X : panel.Bounds.Y - contents.Y;
        return beyond > 0.5f ? beyond + Padding : 0;
    }

    private void PlaceThumb(float range)
    {
        if (!Thumb.Exists() || Panel.OrNone() is not { } panel)
            return;
        Thumb.Enabled = range > 0;
        Thumb.Owner.Get<TouchArea>().OrNone()?.Enabled = range > 0;
        float track = Horizontal ? panel.Width : panel.Height;
        if (range <= 0 || track <= ShortestThumb)
            return;
        float length = MathF.Max(ShortestThumb, track * track / (track + range));
        thumbRatio = range / (track - length);
        Thumb.Size = Horizontal ? Thumb.Size with { X = length } : Thumb.Size with { Y = length };
        Thumb.Pivot = Horizontal ? Vector2.Zero : Vector2.One;
        Thumb.Owner.LocalPosition = new Vector3(panel.View.At(Thumb.Pivot) - Onwards * (Offset / thumbRatio), 0);
    }
}

/// <summary>Lets the player drag the thumb of the scroll view above.</summary>
public sealed class ScrollThumb : Component, ITouchListener
{
    public void OnDrag(Vector2 delta) => Owner.FindAbove<ScrollView>().OrNone()?.DragThumb(delta);
}
