using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>A widget as it will be drawn.</summary>
/// <param name="ToScreen">Converts points of the widget's space to the space of the interface.</param>
/// <param name="Clip">The part of the interface in which the widget is visible.</param>
/// <param name="Alpha">The alpha, multiplied with that of all widgets above.</param>
public readonly record struct PlacedWidget(Widget Widget, Matrix3x2 ToScreen, Rect Clip, float Alpha);

/// <summary>
/// A place on which the pointer can be: a touch area, a widget with a tooltip, or a label that cannot show its whole
/// text.
/// </summary>
/// <param name="Source">The touch area, tooltip or label.</param>
/// <param name="Bounds">The rectangle in the space of the object.</param>
/// <param name="ToScreen">Converts points of that space to the space of the interface.</param>
/// <param name="Clip">The part of the interface in which the place is visible.</param>
internal readonly record struct Spot(Component Source, Rect Bounds, Matrix3x2 ToScreen, Rect Clip)
{
    public SceneObject Owner => Source.Owner;

    /// <summary>The rectangle in the space of the interface.</summary>
    public Rect ScreenBounds => Bounds.Transformed(ToScreen);

    public Vector2 Centre => ScreenBounds.Centre;

    /// <summary>False if the centre is scrolled out of view or off the screen.</summary>
    public bool IsInView => Clip.Contains(Centre);

    /// <summary>True if this is an active touch area.</summary>
    public bool TakesTouches => Source.OrNull() is TouchArea { IsShown: true } && !Source.Owner.IsPendingDestroy;

    /// <summary>Returns whether a point of the interface is in this place.</summary>
    public bool Contains(Vector2 point)
    {
        if (!Clip.Contains(point) || !Matrix3x2.Invert(ToScreen, out var fromScreen))
            return false;

        var localPoint = Vector2.Transform(point, fromScreen);
        if (!Bounds.Contains(localPoint))
            return false;

        if (Source.OrNull() is not TouchArea { Shape: TouchShape.Circle })
            return true;

        // In shares of the diameter, so that this also works for ellipses.
        const float radius = 0.5f;
        return ((localPoint - Bounds.Centre) / Bounds.Size).Length() <= radius;
    }
}

/// <summary>
/// The result of the last layout: all visible widgets and all places for the pointer, from back to front. The window
/// draws this, and touches are matched with it. So a click always hits what the player sees.
/// </summary>
public sealed class UiCanvas
{
    // With this alpha or less, nothing can be seen.
    private const float Invisible = 0.004f;

    // How far outlines and shadows can extend beyond their widget.
    private const float Overhang = 8;

    // Points of a touch area that are tried one after the other, to find one that is not covered.

    private static readonly Vector2[] TouchPoints =
    [
        new(0.5f),
        new(0.5f, 0.95f),
        new(0.5f, 0.05f),
        new(0.05f, 0.5f),
        new(0.95f, 0.5f),
    ];

    private readonly List<PlacedWidget> widgets = new(1024);
    private readonly List<Spot> spots = [];

    // Objects that still have to be laid out, of all levels of the tree. Those of the deepest level are at the end.
    private readonly List<(int Depth, SceneObject Child)> pending = [];
    private readonly List<PlacedWidget> drawn = new(1024);

    // Afterimages of objects that are visible in this frame, and of those that were visible before or are still
    // closing.
    private readonly List<Afterimage> visibleAfterimages = [];
    private readonly List<Afterimage> knownAfterimages = [];

    /// <summary>The visible widgets.</summary>
    public ReadOnlySpan<PlacedWidget> Widgets => CollectionsMarshal.AsSpan(widgets);

    /// <summary>
    /// The visible widgets, and the pictures of windows that are just closing. The window draws these.
    /// </summary>
    public ReadOnlySpan<PlacedWidget> Drawn => CollectionsMarshal.AsSpan(drawn);

    internal ReadOnlySpan<Spot> Spots => CollectionsMarshal.AsSpan(spots);

    /// <summary>All active roots.</summary>
    internal List<UiRoot> Roots { get; } = [];

    /// <summary>Returns the touch area that gets a touch at this point, or null.</summary>
    public TouchArea? AreaAt(Vector2 point)
    {
        for (int i = spots.Count - 1; i >= 0; i--)
        {
            if (spots[i].TakesTouches && spots[i].Contains(point))
                return (TouchArea)spots[i].Source;
        }

        return null;
    }

    /// <summary>Returns whether there is a touch area at this point, even if it is disabled.</summary>
    public bool HasAreaAt(Vector2 point)
    {
        foreach (ref readonly var spot in Spots)
        {
            if (spot.Source is TouchArea && spot.Contains(point))
                return true;
        }

        return false;
    }

    /// <summary>
    /// Returns whether a visible touch area overlaps a rectangle. Only areas of roots with a greater depth count, but
    /// not those of names above units.
    /// </summary>
    public bool HasAreaOver(Rect box, int depth)
    {
        foreach (ref readonly var spot in Spots)
        {
            bool overlaps = spot.TakesTouches && !spot.ScreenBounds.Intersect(spot.Clip).Intersect(box).IsEmpty;
            if (!overlaps)
                continue;

            bool isInFront = spot.Owner.FindAbove<UiRoot>().OrNull() is { Pinned: false } root && root.Depth > depth;
            if (isInFront && AlphaOf(spot.Owner) > Invisible)
                return true;
        }

        return false;
    }

    /// <summary>
    /// Returns the place of an object's touch area, even if it is disabled. Returns null if there is none.
    /// </summary>
    internal Spot? SpotOf(SceneObject target)
    {
        foreach (ref readonly var spot in Spots)
        {
            if (spot.Source is TouchArea && spot.Source.Owner == target)
                return spot;
        }

        return null;
    }

    /// <summary>
    /// Returns all touch areas that are not fully covered, from back to front, with a point at which a touch reaches
    /// them. This is the centre, or a point near an edge if the centre is covered.
    /// </summary>
    public IEnumerable<(TouchArea Area, Vector2 Point)> Uncovered()
    {
        foreach (var spot in spots)
        {
            var visibleBounds = spot.ScreenBounds.Intersect(spot.Clip);
            if (!spot.TakesTouches || visibleBounds.IsEmpty)
                continue;

            foreach (var touchPoint in TouchPoints)
            {
                var point = visibleBounds.At(touchPoint);
                if (AreaAt(point) == spot.Source)
                {
                    yield return ((TouchArea)spot.Source, point);
                    break;
                }
            }
        }
    }

    /// <summary>Returns the matrix that converts points of an object's space to the space of the interface.</summary>
    public static Matrix3x2 ToScreen(SceneObject owner)
    {
        ref readonly var world = ref owner.WorldMatrix;
        return new Matrix3x2(world.M11, world.M12, world.M21, world.M22, world.M41, world.M42);
    }

    /// <summary>Returns the alpha of an object, multiplied with that of all widgets above.</summary>
    internal static float AlphaOf(SceneObject? owner)
    {
        float alpha = 1;
        for (; owner.Exists(); owner = owner.Parent)
            alpha *= MathF.Min(owner.Get<Widget>().OrNull()?.Alpha ?? 1, 1);
        return alpha;
    }

    /// <summary>Returns the matrix that converts points from the space of one object to that of another.</summary>
    internal static Matrix3x2 Between(SceneObject from, SceneObject? to) =>
        to.Exists() && Matrix3x2.Invert(ToScreen(to), out var fromScreen)
            ? ToScreen(from) * fromScreen
            : ToScreen(from);

    /// <summary>
    /// Returns the rectangle around all widgets inside an object, or null if there are none. A widget with a size
    /// counts with its own rectangle, even if its children extend beyond it.
    /// </summary>
    /// <param name="holder">The object whose content is measured.</param>
    /// <param name="space">The object in whose space the result is.</param>
    /// <param name="except">A widget that does not count, such as the thumb of a scroll bar.</param>
    internal static Rect? ContentBounds(SceneObject holder, SceneObject space, Widget? except = null)
    {
        Rect? all = null;
        foreach (var child in holder.ChildSpan)
        {
            var widget = child.Get<Widget>().OrNull();
            bool isExcluded = widget != null && widget == except;
            if (isExcluded || !child.Active || child.Lifecycle >= Lifecycle.PendingDestroy)
                continue;

            // A grid must have its final size before it is measured.
            var layout = child.Get<ChildLayout>().OrNull();
            if (layout is { IsShown: true })
                layout.Arrange();

            bool hasOwnSize = layout == null && widget is { Bounds.IsEmpty: false };
            var bounds = hasOwnSize ? widget!.Bounds.Transformed(Between(child, space)) : ContentBounds(child, space);
            if (bounds != null)
                all = all?.Union(bounds.Value) ?? bounds;
        }

        return all;
    }

    /// <summary>Lays out all objects of the interface, and collects the visible ones.</summary>
    internal void Rebuild()
    {
        widgets.Clear();
        spots.Clear();
        visibleAfterimages.Clear();
        var camera = Camera.Main;
        foreach (var root in Roots)
        {
            if (root.Follow(camera))
                Queue(0, root.Depth, root.Owner);
        }

        VisitQueued(0, new Inherited(Screen.Bounds, 1, Touchable: true));
    }

    /// <summary>
    /// Adds the pictures of closing windows to the visible widgets. Runs once in each frame, before drawing.
    /// </summary>
    internal void Compose()
    {
        drawn.Clear();
        drawn.AddRange(widgets);

        // Goes from front to back, because inserting widgets changes the indices of those in front of them.
        for (int i = knownAfterimages.Count - 1; i >= 0; i--)
        {
            var afterimage = knownAfterimages[i];
            bool isStillVisible = visibleAfterimages.Contains(afterimage);
            bool isClosing = !isStillVisible && afterimage.Show(drawn, Math.Min(afterimage.Place, widgets.Count));
            if (!isClosing)
                knownAfterimages.RemoveAt(i);
        }

        knownAfterimages.AddRange(visibleAfterimages);
    }

    /// <summary>Adds an object to the pending ones, and keeps its level of the tree sorted by depth.</summary>
    /// <param name="first">The index at which the level begins.</param>
    // PERF: one list for all levels, sorted while inserting, allocates no memory.
    private void Queue(int first, int depth, SceneObject child)
    {
        int index = pending.Count;
        while (index > first && pending[index - 1].Depth > depth)
            index--;

        pending.Insert(index, (depth, child));
    }

    /// <summary>Lays out the pending objects of the last level of the tree, from back to front.</summary>
    private void VisitQueued(int first, in Inherited inherited)
    {
        int end = pending.Count;
        for (int i = first; i < end; i++)
            Visit(pending[i].Child, inherited);

        pending.RemoveRange(first, pending.Count - first);
    }

    /// <summary>Lays out an object and all of its children.</summary>
    private void Visit(SceneObject owner, in Inherited inherited)
    {
        if (!owner.ActiveInTree || owner.Lifecycle >= Lifecycle.PendingDestroy)
            return;

        Arrange(owner);
        int firstWidget = widgets.Count;
        var forChildren = Place(owner, inherited);
        int firstChild = pending.Count;
        foreach (var child in owner.ChildSpan)
        {
            if (!child.Active)
                continue;

            // Roots are in a list of their own.
            var widget = child.Get<Widget>().OrNull();
            if (widget is not UiRoot)
                Queue(firstChild, widget?.Depth ?? 0, child);
        }

        VisitQueued(firstChild, forChildren);
        var afterimage = owner.Get<Afterimage>().OrNull();
        if (afterimage is { IsShown: true })
        {
            afterimage.Keep(widgets, firstWidget);
            visibleAfterimages.Add(afterimage);
        }
    }

    /// <summary>Lets the components of an object update themselves. If one fails, the others still do.</summary>
    private static void Arrange(SceneObject owner)
    {
        foreach (var component in owner.Components)
        {
            try
            {
                // Hidden widgets keep their place too, because others can be anchored to them.
                bool isActive = component.IsShown || component is Widget;
                if (isActive && component is ILayoutListener listener)
                    listener.Arrange();
            }
            catch (Exception failure)
            {
                Log.Error($"Laying out {component} failed", failure);
            }
        }
    }

    /// <summary>Collects the widget, touch area and tooltip of an object. Returns what its children inherit.</summary>
    private Inherited Place(SceneObject owner, in Inherited inherited)
    {
        var toScreen = ToScreen(owner);
        var forChildren = inherited;
        foreach (var component in owner.Components)
        {
            switch (component)
            {
                case Widget { IsShown: true } widget:
                    forChildren = PlaceWidget(widget, toScreen, inherited, forChildren);
                    break;
                case TouchArea area when forChildren.Touchable:
                    spots.Add(new Spot(area, area.Bounds, toScreen, inherited.Clip));
                    break;
                case Tooltip { IsShown: true } tooltip when forChildren.Touchable:
                    var explainedWidget = owner.Get<Widget>().OrNull();
                    if (explainedWidget != null)
                        spots.Add(new Spot(tooltip, explainedWidget.Bounds, toScreen, inherited.Clip));

                    break;
            }
        }

        return forChildren;
    }

    /// <summary>Collects a widget if it is visible. Returns what the children of its object inherit.</summary>
    /// <param name="inherited">What the object of the widget inherits.</param>
    /// <param name="forChildren">What the children would inherit without this widget.</param>
    private Inherited PlaceWidget(Widget widget, in Matrix3x2 toScreen, in Inherited inherited, Inherited forChildren)
    {
        float alpha = inherited.Alpha * MathF.Min(widget.Alpha, 1);
        if (widget is Panel panel)
        {
            var clip = forChildren.Clip;
            if (panel.Clips)
                clip = clip.Intersect(panel.View.Transformed(toScreen));

            return new Inherited(clip, alpha, forChildren.Touchable && panel.Alpha > Invisible);
        }

        bool isDrawn = widget is Sprite or FigureView or Label { IsEmpty: false };
        if (isDrawn && alpha > Invisible)
        {
            var drawnBounds = widget.Bounds.Transformed(toScreen).Grown(Overhang);
            if (!inherited.Clip.Intersect(drawnBounds).IsEmpty)
                AddVisible(widget, toScreen, inherited.Clip, alpha);
        }

        return forChildren with
        {
            Alpha = alpha,
        };
    }

    private void AddVisible(Widget widget, in Matrix3x2 toScreen, Rect clip, float alpha)
    {
        widgets.Add(new PlacedWidget(widget, toScreen, clip, alpha));

        // A text that is cut off has a tooltip with the whole text.
        if (widget is Label { Block.IsCut: true })
            spots.Add(new Spot(widget, widget.Bounds, toScreen, clip));
    }

    /// <summary>What an object passes on to its children.</summary>
    /// <param name="Clip">The part of the interface in which they are visible.</param>
    /// <param name="Alpha">The alpha of all widgets above them.</param>
    /// <param name="Touchable">False if they are in an invisible panel, so that they get no touches.</param>
    private readonly record struct Inherited(Rect Clip, float Alpha, bool Touchable);
}
