namespace Orvane.Engine;

/// <summary>
/// Lets the player scroll the content of the <see cref="Panel"/> on its object: by dragging the content or the thumb of
/// the scroll bar, with the mouse wheel, or with keys. Scrolling moves the object in one direction, and the clipping
/// rectangle of the panel by the same distance in the other, so that the visible part of the screen stays in place.
/// </summary>
public sealed class ScrollView : Component, ILayoutListener
{
    // Distances are in units of the interface.
    private const float DistancePerNotch = 96;
    private const float MinThumbLength = 40;

    // The share of the visible part by which Page Up and Page Down scroll.
    private const float LeafShare = 0.8f;

    // How quickly the view approaches its target. A greater value is faster.
    private const float GlideRate = 14;

    // After a drag, the view moves on as far as it would have moved in this time.
    private const float FlingSeconds = 0.18f;

    // Beyond the first and last page, the content follows a drag only by this share.
    private const float OverscrollShare = 0.35f;

    // If less than this would remain hidden at an end, the view scrolls to that end.
    private const float NegligibleRest = 16;

    // Shorter distances are scrolled at once, and a smaller overhang of the content is a rounding error.
    private const float Tolerance = 0.5f;

    // How far the view still has to move to reach its target. Negative towards the start.
    private float remainingDistance;

    private bool isDragging;
    private float dragSpeed;
    private float draggedThisFrame;
    private float draggedInTotal;
    private float offsetAtDragStart;

    // How far the content moves when the thumb moves by 1.
    private float contentPerThumb;
    private float pageTurnedAt;
    private bool wasAtEnd = true;

    /// <summary>True if the content scrolls from left to right instead of from top to bottom.</summary>
    public bool Horizontal { get; set; }

    /// <summary>Empty space after the last child.</summary>
    public float Padding { get; set; }

    /// <summary>
    /// The thumb of the scroll bar. It is a child of this object, and hidden if everything is visible.
    /// </summary>
    public Sprite? Thumb { get; set; }

    /// <summary>
    /// The length of a page, or 0 if the content has no pages. With pages, the view stops only at the start of a page.
    /// A drag or a notch of the mouse wheel turns one page, and the first page follows the last one.
    /// </summary>
    public float PageLength { get; set; }

    /// <summary>
    /// After how many real seconds the next page appears automatically, or 0 for never. The time begins again with each
    /// action of the player. The page also stays while the mouse is on it, so that no button changes just before a
    /// click.
    /// </summary>
    public float TurnsAfter { get; set; }

    /// <summary>
    /// True if the view stays at the end when the content grows, such as in a chat. If the player has scrolled away
    /// from the end, the view stays where it is.
    /// </summary>
    public bool FollowsEnd { get; set; }

    /// <summary>The number of the current page. The first page is 0.</summary>
    public int Page { get; private set; }

    public int PageCount => PageLength > 0 ? (int)MathF.Ceiling((Range() - Tolerance) / PageLength) + 1 : 1;

    /// <summary>Run when another page becomes the current one.</summary>
    public List<Callback> PageChanged { get; } = [];

    public List<Callback> DragStarted { get; } = [];

    public List<Callback> DragFinished { get; } = [];

    /// <summary>The distance from the start of the content to the start of the visible part.</summary>
    public float Offset => Panel.OrNull() is { } panel ? Along(-panel.ClipOffset) : 0;

    public Panel? Panel => Owner.Get<Panel>();

    internal bool CanScroll => Range() > 0;

    /// <summary>The direction in which the content moves when the player scrolls towards its end.</summary>
    private Vector2 ContentDirection => Horizontal ? -Vector2.UnitX : Vector2.UnitY;

    private bool HasPages => PageLength > 0;

    public void ResetToStart() => ScrollTo(0);

    /// <summary>Scrolls to an offset at once, without an animation.</summary>
    public void ScrollTo(float offset)
    {
        float range = Range();
        remainingDistance = 0;
        wasAtEnd = offset >= range - 1;
        MoveBy(Math.Clamp(offset, 0, range) - Offset);
        if (HasPages)
            TurnTo(Math.Min(PageCount - 1, (int)MathF.Ceiling((Offset - Tolerance) / PageLength)));
    }

    /// <summary>Scrolls to a page. Numbers beyond the last page begin again with the first one.</summary>
    public void TurnTo(int page)
    {
        int previousPage = Page;
        Page = Wrap(page, PageCount);
        pageTurnedAt = Time.UnscaledNow;
        if (Page != previousPage)
            PageChanged.Run();
    }

    public void TurnBy(int pages) => TurnTo(Page + pages);

    /// <summary>Scrolls just far enough to show a rectangle, which is given in the space of the interface.</summary>
    public void ScrollIntoView(Rect screenBounds)
    {
        if (Panel.OrNull()?.ScreenView is not { } view)
            return;

        var beforeStart = Vector2.Max(Vector2.Zero, view.Min - screenBounds.Min);
        var behindEnd = Vector2.Min(Vector2.Zero, view.Max - screenBounds.Max);
        remainingDistance = Along(beforeStart + behindEnd);
        if (HasPages)
        {
            int pages = MathF.Abs(remainingDistance) > 1 ? MathF.Sign(remainingDistance) : 0;
            TurnTo(Math.Clamp(Page + pages, 0, PageCount - 1));
            return;
        }

        // If only a margin would remain hidden at the start or the end, scrolls all the way.
        float hiddenAtStart = Offset + remainingDistance;
        if (hiddenAtStart < NegligibleRest)
        {
            remainingDistance = -Offset;
            return;
        }

        float hiddenAtEnd = Range() - Offset - remainingDistance;
        if (hiddenAtEnd < NegligibleRest + Padding)
            remainingDistance += hiddenAtEnd;
    }

    internal void BeginDrag()
    {
        isDragging = true;
        remainingDistance = 0;
        dragSpeed = 0;
        draggedInTotal = 0;
        offsetAtDragStart = Offset;
        DragStarted.Run();
    }

    /// <summary>Scrolls while the player drags the content.</summary>
    internal void Drag(Vector2 delta)
    {
        float distance = Along(delta);
        draggedThisFrame += distance;
        draggedInTotal += distance;
        if (!HasPages)
        {
            ScrollTo(Offset + distance);
            return;
        }

        // The player can also drag beyond the first and last page, because that turns to the page at the other end.
        float wantedOffset = offsetAtDragStart + draggedInTotal;
        float allowedOffset = Math.Clamp(wantedOffset, 0, Range());
        MoveBy(float.Lerp(allowedOffset, wantedOffset, OverscrollShare) - Offset);
    }

    internal void EndDrag()
    {
        isDragging = false;
        remainingDistance = dragSpeed * FlingSeconds;
        if (HasPages)
            TurnBy(MathF.Abs(draggedInTotal) < 1 ? 0 : MathF.Sign(draggedInTotal));

        DragFinished.Run();
    }

    /// <summary>Scrolls when the player drags the thumb of the scroll bar.</summary>
    internal void DragThumb(Vector2 delta) => ScrollTo(Offset - Along(delta) * contentPerThumb);

    /// <summary>Scrolls with the mouse wheel.</summary>
    /// <param name="notches">How far the wheel was turned. Touchpads also report parts of a notch.</param>
    /// <param name="steps">Number of whole notches, for views with pages.</param>
    internal void Wheel(float notches, int steps)
    {
        if (!HasPages)
            remainingDistance -= notches * DistancePerNotch;
        else if (MathF.Abs(remainingDistance) < PageLength / 2)
            TurnBy(-Math.Sign(steps));
    }

    /// <summary>Scrolls by nearly the whole visible part, or by one page.</summary>
    /// <param name="direction">1 towards the end, -1 towards the start.</param>
    internal void Leaf(int direction)
    {
        if (HasPages)
            TurnBy(direction);
        else if (Panel.OrNull() is { } panel)
            remainingDistance += direction * LeafShare * (Horizontal ? panel.Width : panel.Height);
    }

    /// <summary>Returns whether a control will be visible when the view has reached its target.</summary>
    internal bool WillShow(in Spot spot)
    {
        var finalCentre = spot.ScreenBounds.Centre + ContentDirection * remainingDistance;
        return Panel.OrNull()?.ScreenView.Contains(finalCentre) == true;
    }

    /// <summary>Returns whether there is more content in a direction of the arrow keys.</summary>
    internal bool CanGoOn(Vector2 direction)
    {
        float distance = Along(-direction);
        if (distance == 0 || HasPages)
            return false;

        float hiddenLength = distance > 0 ? Range() - Offset - remainingDistance : Offset + remainingDistance;
        return hiddenLength >= 1;
    }

    /// <summary>Scrolls a little in a direction of the arrow keys.</summary>
    internal void GoOn(Vector2 direction) => remainingDistance += Along(-direction) * DistancePerNotch;

    /// <summary>Moves the view towards its target in each frame.</summary>
    void ILayoutListener.Arrange()
    {
        float stepShare = 1 - MathF.Exp(-GlideRate * Time.UnscaledDelta);
        if (isDragging && Time.UnscaledDelta > 0)
            dragSpeed = float.Lerp(dragSpeed, draggedThisFrame / Time.UnscaledDelta, stepShare);

        draggedThisFrame = 0;

        float range = Range();
        if (FollowsEnd && wasAtEnd && remainingDistance >= 0 && !isDragging)
            MoveBy(range - Offset);

        // Without pages, the limits also bring the view back if the content has become shorter.
        remainingDistance = HasPages ? UpdatePage(range) : Math.Clamp(Offset + remainingDistance, 0, range) - Offset;
        float step = MathF.Abs(remainingDistance) < Tolerance ? remainingDistance : remainingDistance * stepShare;
        remainingDistance -= step;
        MoveBy(step);
        wasAtEnd = Offset >= range - 1;
        UpdateThumb(range);
    }

    protected override void OnShown()
    {
        base.OnShown();
        pageTurnedAt = Time.UnscaledNow;
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Thumb.OrNull()?.Enabled = false;
    }

    private bool IsUnderMouse =>
        Ui.Current.Pointers.RestingPoint is { } point && Panel.OrNull()?.ScreenView is { } view && view.Contains(point);

    private static int Wrap(int index, int count) => (index % count + count) % count;

    /// <summary>Returns how far a vector points towards the end of the content.</summary>
    private float Along(Vector2 vector) => Vector2.Dot(vector, ContentDirection);

    /// <summary>
    /// Turns the page if it is time to, or if the current one no longer exists. Returns the distance from the view to
    /// the start of the current page.
    /// </summary>
    private float UpdatePage(float range)
    {
        if (isDragging)
            return 0;

        float idleSince = MathF.Max(pageTurnedAt, Input.UsedAt);
        if (Page >= PageCount)
            TurnTo(PageCount - 1);
        else if (TurnsAfter > 0 && Time.UnscaledNow - idleSince > TurnsAfter && !IsUnderMouse)
            TurnBy(1);

        return MathF.Min(Page * PageLength, range) - Offset;
    }

    /// <summary>
    /// Moves the content, and the clipping rectangle against it. Positive distances show more of the end.
    /// </summary>
    private void MoveBy(float distance)
    {
        if (distance == 0 || Panel.OrNull() is not { } panel)
            return;

        Owner.LocalPosition += new Vector3(ContentDirection * distance, 0) * Owner.LocalScale;
        panel.ClipOffset -= ContentDirection * distance;
    }

    /// <summary>
    /// Returns the greatest possible offset: the length of the content that does not fit into the panel.
    /// </summary>
    private float Range()
    {
        if (Panel.OrNull() is not { } panel || UiCanvas.ContentBounds(Owner, Owner, Thumb) is not { } content)
            return 0;

        float overhang = Horizontal ? content.Max.X - panel.Bounds.Max.X : panel.Bounds.Y - content.Y;
        return overhang > Tolerance ? overhang + Padding : 0;
    }

    /// <summary>Sets length and place of the thumb, so that it shows which part of the content is visible.</summary>
    private void UpdateThumb(float range)
    {
        if (!Thumb.Exists() || Panel.OrNull() is not { } panel)
            return;

        Thumb.Enabled = range > 0;
        Thumb.Owner.Get<TouchArea>().OrNull()?.Enabled = range > 0;
        float visibleLength = Horizontal ? panel.Width : panel.Height;
        if (range <= 0 || visibleLength <= MinThumbLength)
            return;

        // The thumb is to its bar as the visible part is to the whole content.
        float thumbLength = MathF.Max(MinThumbLength, visibleLength * visibleLength / (visibleLength + range));
        contentPerThumb = range / (visibleLength - thumbLength);
        Thumb.Size = Horizontal ? Thumb.Size with { X = thumbLength } : Thumb.Size with { Y = thumbLength };
        Thumb.Pivot = Horizontal ? Vector2.Zero : Vector2.One;
        var position = panel.View.At(Thumb.Pivot) - ContentDirection * (Offset / contentPerThumb);
        Thumb.Owner.LocalPosition = new Vector3(position, 0);
    }
}

/// <summary>Makes the thumb of a scroll bar draggable. The scroll view is on an object above it.</summary>
public sealed class ScrollThumb : Component, ITouchListener
{
    public void OnDrag(Vector2 delta) => Owner.FindAbove<ScrollView>().OrNull()?.DragThumb(delta);
}
