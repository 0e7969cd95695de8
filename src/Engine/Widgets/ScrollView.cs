namespace Orvane.Engine;

/// <summary>
/// Lets the player move the contents of the panel on its object by dragging, with the wheel or by the thumb. It moves
/// the object one way and the panel's clip offset the other, so that the visible rectangle stays in place.
/// </summary>
public sealed class ScrollView : Component, ILayoutListener
{
    private const float NotchDistance = 96;
    private const float LeafShare = 0.8f;
    private const float GlideRate = 14;
    private const float FlingSeconds = 0.18f;
    private const float ShortestThumb = 40;
    private const float OverscrollShare = 0.35f;

    /// <summary>So little beyond the last row is only its rim, for which nobody scrolls.</summary>
    private const float Rim = 16;

    private float glide;
    private float dragSpeed;
    private float draggedThisFrame;
    private bool dragging;
    private float thumbRatio;
    private float dragStart;
    private float pulled;
    private float restingSince;
    private bool wasAtEnd = true;

    public bool Horizontal { get; set; }

    /// <summary>Room left beyond the last child.</summary>
    public float Padding { get; set; }

    /// <summary>A child that shows which part is in view; hidden while everything is.</summary>
    public Sprite? Thumb { get; set; }

    /// <summary>
    /// Makes it rest only on pages of this length. A drag or a notch of the wheel turns one page, and from the last
    /// comes round to the first; so it may be dragged past its ends.
    /// </summary>
    public float PageLength { get; set; }

    /// <summary>
    /// Real seconds after which it turns the page by itself; 0 for never. They count from the last thing that the
    /// player has done, and not while his mouse is on it, so that no button turns into another one under his hand.
    /// </summary>
    public float TurnsAfter { get; set; }

    /// <summary>Keeps the end in view as the contents grow, unless the player has scrolled away from it.</summary>
    public bool FollowsEnd { get; set; }

    public int Page { get; private set; }

    public int PageCount => PageLength > 0 ? (int)MathF.Ceiling((Range() - 0.5f) / PageLength) + 1 : 1;

    public List<Callback> PageChanged { get; } = [];

    public List<Callback> DragStarted { get; } = [];

    public List<Callback> DragFinished { get; } = [];

    /// <summary>How far the view is from the start of the contents.</summary>
    public float Offset => Panel.OrNull() is { } panel ? Along(-panel.ClipOffset) : 0;

    public Panel? Panel => Owner.Get<Panel>();

    internal bool CanScroll => Range() > 0;

    /// <summary>The way the contents move when the view goes towards their end.</summary>
    private Vector2 Onwards => Horizontal ? -Vector2.UnitX : Vector2.UnitY;

    public void ResetToStart() => ScrollTo(0);

    public void ScrollTo(float offset)
    {
        float range = Range();
        (glide, wasAtEnd) = (0, offset >= range - 1);
        Shift(Math.Clamp(offset, 0, range) - Offset);
        if (PageLength > 0)
            TurnTo(Math.Min(PageCount - 1, (int)MathF.Ceiling((Offset - 0.5f) / PageLength)));
    }

    /// <summary>Glides to a page, counted round and round.</summary>
    public void TurnTo(int page)
    {
        int before = Page;
        (Page, restingSince) = ((page % PageCount + PageCount) % PageCount, Time.UnscaledNow);
        if (Page != before)
            PageChanged.Run();
    }

    public void TurnBy(int pages) => TurnTo(Page + pages);

    /// <summary>Glides just far enough to show a rectangle given in the space of the interface.</summary>
    public void ScrollIntoView(Rect screenBounds)
    {
        if (Panel.OrNull()?.ScreenView is not { } view)
            return;
        var shift =
            Vector2.Max(Vector2.Zero, view.Min - screenBounds.Min)
            + Vector2.Min(Vector2.Zero, view.Max - screenBounds.Max);
        glide = Along(shift);
        if (PageLength > 0)
            TurnTo(Math.Clamp(Page + (MathF.Abs(glide) > 1 ? MathF.Sign(glide) : 0), 0, PageCount - 1));
        else if (Offset + glide < Rim)
            glide = -Offset;
        else if (Range() - Offset - glide is var left && left < Rim + Padding)
            glide += left;
    }

    internal void BeginDrag()
    {
        (dragging, glide, dragSpeed, dragStart, pulled) = (true, 0, 0, Offset, 0);
        DragStarted.Run();
    }

    internal void Drag(Vector2 delta)
    {
        draggedThisFrame += Along(delta);
        pulled += Along(delta);
        if (PageLength > 0)
            Shift(float.Lerp(Math.Clamp(dragStart + pulled, 0, Range()), dragStart + pulled, OverscrollShare) - Offset);
        else
            ScrollTo(Offset + Along(delta));
    }

    internal void EndDrag()
    {
        (dragging, glide) = (false, dragSpeed * FlingSeconds);
        if (PageLength > 0)
            TurnBy(MathF.Abs(pulled) < 1 ? 0 : MathF.Sign(pulled));
        DragFinished.Run();
    }

    internal void DragThumb(Vector2 delta) => ScrollTo(Offset - Along(delta) * thumbRatio);

    internal void Wheel(float notches, int steps)
    {
        if (PageLength <= 0)
            glide -= notches * NotchDistance;
        else if (MathF.Abs(glide) < PageLength / 2)
            TurnBy(-Math.Sign(steps));
    }

    /// <summary>Goes on, or back for -1, by nearly all that is in view.</summary>
    internal void Leaf(int direction)
    {
        if (PageLength > 0)
            TurnBy(direction);
        else if (Panel.OrNull() is { } panel)
            glide += direction * LeafShare * (Horizontal ? panel.Width : panel.Height);
    }

    /// <summary>Whether it is in sight once the view has come to rest.</summary>
    internal bool WillShow(in Spot spot) =>
        Panel.OrNull()?.ScreenView.Contains(spot.ScreenBounds.Centre + Onwards * glide) == true;

    /// <summary>Whether there is more to see that way.</summary>
    internal bool CanGoOn(Vector2 direction)
    {
        float way = Along(-direction);
        return way != 0 && PageLength <= 0 && (way > 0 ? Range() - Offset - glide : Offset + glide) >= 1;
    }

    internal void GoOn(Vector2 direction) => glide += Along(-direction) * NotchDistance;

    void ILayoutListener.Arrange()
    {
        float catchUp = 1 - MathF.Exp(-GlideRate * Time.UnscaledDelta);
        if (dragging && Time.UnscaledDelta > 0)
            dragSpeed = float.Lerp(dragSpeed, draggedThisFrame / Time.UnscaledDelta, catchUp);
        draggedThisFrame = 0;

        // Contents that shrank, or an offset that code set, may have left the view outside.
        float range = Range();
        if (FollowsEnd && wasAtEnd && glide >= 0 && !dragging)
            Shift(range - Offset);
        glide = PageLength > 0 ? WayToPage(range) : Math.Clamp(Offset + glide, 0, range) - Offset;
        float step = MathF.Abs(glide) < 0.5f ? glide : glide * catchUp;
        glide -= step;
        Shift(step);
        wasAtEnd = Offset >= range - 1;
        PlaceThumb(range);
    }

    protected override void OnShown()
    {
        base.OnShown();
        restingSince = Time.UnscaledNow;
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Thumb.OrNull()?.Enabled = false;
    }

    private bool IsUnderMouse =>
        Ui.Current.Pointers.RestingPoint is { } point && Panel.OrNull()?.ScreenView is { } view && view.Contains(point);

    private float Along(Vector2 vector) => Vector2.Dot(vector, Onwards);

    private float WayToPage(float range)
    {
        if (dragging)
            return 0;
        if (Page >= PageCount)
        {
            TurnTo(PageCount - 1);
        }
        else if (
            TurnsAfter > 0
            && Time.UnscaledNow - MathF.Max(restingSince, Input.UsedAt) > TurnsAfter
            && !IsUnderMouse
        )
        {
            TurnBy(1);
        }
        return MathF.Min(Page * PageLength, range) - Offset;
    }

    private void Shift(float distance)
    {
        if (distance == 0 || Panel.OrNull() is not { } panel)
            return;
        Owner.LocalPosition += new Vector3(Onwards * distance, 0) * Owner.LocalScale;
        panel.ClipOffset -= Onwards * distance;
    }

    private float Range()
    {
        if (Panel.OrNull() is not { } panel || UiCanvas.ContentBounds(Owner, Owner, Thumb) is not { } contents)
            return 0;
        float beyond = Horizontal ? contents.Max.X - panel.Bounds.Max.X : panel.Bounds.Y - contents.Y;
        return beyond > 0.5f ? beyond + Padding : 0;
    }

    private void PlaceThumb(float range)
    {
        if (!Thumb.Exists() || Panel.OrNull() is not { } panel)
            return;
        Thumb.Enabled = range > 0;
        Thumb.Owner.Get<TouchArea>().OrNull()?.Enabled = range > 0;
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
    public void OnDrag(Vector2 delta) => Owner.FindAbove<ScrollView>().OrNull()?.DragThumb(delta);
}
