using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>
/// A sprite or label as it is drawn. The clip is in the space of the interface; the alpha includes all widgets above.
/// </summary>
public readonly record struct PlacedWidget(Widget Widget, Matrix3x2 ToScreen, Rect Clip, float Alpha);

/// <summary>Something that the pointer can be on: a touch area, a tooltip, or a label whose text is cut.</summary>
internal readonly record struct Spot(Component Source, Rect Bounds, Matrix3x2 ToScreen, Rect Clip)
{
    public SceneObject Owner => Source.Owner;

    public Rect ScreenBounds => Bounds.Transformed(ToScreen);

    public Vector2 Centre => ScreenBounds.Centre;

    /// <summary>False if the centre is scrolled out of view or off the screen.</summary>
    public bool IsInView => Clip.Contains(Centre);

    public bool TakesTouches => Source.OrNull() is TouchArea { IsShown: true } && !Source.Owner.IsPendingDestroy;

    public bool Contains(Vector2 point)
    {
        if (!Clip.Contains(point) || !Matrix3x2.Invert(ToScreen, out var back))
            return false;
        var local = Vector2.Transform(point, back);
        return Bounds.Contains(local)
            && (
                Source.OrNull() is not TouchArea { Shape: TouchShape.Circle }
                || ((local - Bounds.Centre) / Bounds.Size).Length() <= 0.5f
            );
    }
}

/// <summary>
/// The interface as it was last laid out, back to front: what the window draws is what the pointer hits.
/// </summary>
public sealed class UiCanvas
{
    private const float Invisible = 0.004f;

    /// <summary>Outlines and shadows reach a little beyond their widget.</summary>
    private const float Overhang = 8;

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
    private readonly List<(int Depth, SceneObject Child)> pending = [];
    private readonly List<PlacedWidget> drawn = new(1024);
    private readonly List<Afterimage> open = [];
    private readonly List<Afterimage> watched = [];

    public ReadOnlySpan<PlacedWidget> Widgets => CollectionsMarshal.AsSpan(widgets);

    /// <summary>The widgets, and among them the afterimages of windows that have just closed.</summary>
    public ReadOnlySpan<PlacedWidget> Drawn => CollectionsMarshal.AsSpan(drawn);

    internal ReadOnlySpan<Spot> Spots => CollectionsMarshal.AsSpan(spots);

    internal List<UiRoot> Roots { get; } = [];

    /// <summary>The area that a touch at this point would get.</summary>
    public TouchArea? AreaAt(Vector2 point)
    {
        for (int i = spots.Count - 1; i >= 0; i--)
        {
            if (spots[i].TakesTouches && spots[i].Contains(point))
                return (TouchArea)spots[i].Source;
        }

        return null;
    }

    /// <summary>
    /// Whether a touch area that can be seen, of a root in front of that depth, reaches into the rectangle.
    /// </summary>
    public bool HasAreaOver(Rect box, int depth)
    {
        foreach (ref readonly var spot in Spots)
        {
            if (
                spot.TakesTouches
                && !spot.ScreenBounds.Intersect(spot.Clip).Intersect(box).IsEmpty
                && spot.Source.Owner.FindAbove<UiRoot>().OrNull() is { Pinned: false } root
                && root.Depth > depth
                && AlphaOf(spot.Source.Owner) > Invisible
            )
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Where the object takes touches, or would if it were switched on.</summary>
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
    /// Every area that can be touched, back to front, and where: in its middle, or near an edge if that is covered.
    /// </summary>
    public IEnumerable<(TouchArea Area, Vector2 Point)> Uncovered() =>
        from spot in spots
        where spot.TakesTouches
        let shown = spot.ScreenBounds.Intersect(spot.Clip)
        where !shown.IsEmpty
        from point in TouchPoints.Select(shown.At).Where(point => AreaAt(point) == spot.Source).Take(1)
        select ((TouchArea)spot.Source, point);

    public static Matrix3x2 ToScreen(SceneObject owner)
    {
        ref readonly var world = ref owner.WorldMatrix;
        return new Matrix3x2(world.M11, world.M12, world.M21, world.M22, world.M41, world.M42);
    }

    /// <summary>With all that it is in.</summary>
    internal static float AlphaOf(SceneObject? owner)
    {
        float alpha = 1;
        for (; owner.Exists(); owner = owner.Parent)
            alpha *= MathF.Min(owner.Get<Widget>().OrNull()?.Alpha ?? 1, 1);
        return alpha;
    }

    internal static Matrix3x2 Between(SceneObject from, SceneObject? to) =>
        to.Exists() && Matrix3x2.Invert(ToScreen(to), out var back) ? ToScreen(from) * back : ToScreen(from);

    /// <summary>
    /// What the widgets below an object cover, in another's space. A widget with an area stands for all that is below
    /// it.
    /// </summary>
    internal static Rect? ContentBounds(SceneObject holder, SceneObject space, Widget? except = null)
    {
        Rect? all = null;
        foreach (var child in holder.ChildSpan)
        {
            var widget = child.Get<Widget>().OrNull();
            if (!child.Active || child.Lifecycle >= Lifecycle.PendingDestroy || widget != null && widget == except)
                continue;
            var layout = child.Get<ChildLayout>().OrNull();
            if (layout is { IsShown: true })
                layout.Arrange();
            var part =
                widget is { Bounds.IsEmpty: false } && layout == null
                    ? widget.Bounds.Transformed(Between(child, space))
                    : ContentBounds(child, space);
            all = part is { } bounds ? all?.Union(bounds) ?? bounds : all;
        }

        return all;
    }

    internal void Rebuild()
    {
        widgets.Clear();
        spots.Clear();
        open.Clear();
        var camera = Camera.Main;
        foreach (var root in Roots)
        {
            if (root.Follow(camera))
                Queue(0, root.Depth, root.Owner);
        }

        VisitQueued(0, new Inherited(Screen.Bounds, 1, Touchable: true));
    }

    /// <summary>Settles what this frame draws.</summary>
    internal void Compose()
    {
        drawn.Clear();
        drawn.AddRange(widgets);

        // From the front to the back, so that the places of the others stay right.
        for (int i = watched.Count - 1; i >= 0; i--)
        {
            if (open.Contains(watched[i]) || !watched[i].Show(drawn, Math.Min(watched[i].Place, widgets.Count)))
                watched.RemoveAt(i);
        }

        watched.AddRange(open);
    }

    // One list serves every level of the tree, and inserting keeps it in order without a sort that would make garbage.
    private void Queue(int first, int depth, SceneObject child)
    {
        int index = pending.Count;
        while (index > first && pending[index - 1].Depth > depth)
            index--;
        pending.Insert(index, (depth, child));
    }

    private void VisitQueued(int first, in Inherited inherited)
    {
        for (int i = first, end = pending.Count; i < end; i++)
            Visit(pending[i].Child, inherited);
        pending.RemoveRange(first, pending.Count - first);
    }

    private void Visit(SceneObject owner, in Inherited inherited)
    {
        if (!owner.ActiveInTree || owner.Lifecycle >= Lifecycle.PendingDestroy)
            return;
        Arrange(owner);
        int firstWidget = widgets.Count;
        var below = Place(owner, inherited);
        int first = pending.Count;
        foreach (var child in owner.ChildSpan)
        {
            var widget = child.Active ? child.Get<Widget>().OrNull() : null;
            if (child.Active && widget is not UiRoot)
                Queue(first, widget?.Depth ?? 0, child);
        }

        VisitQueued(first, below);
        if (owner.Get<Afterimage>().OrNull() is { IsShown: true } afterimage)
        {
            afterimage.Keep(widgets, firstWidget);
            open.Add(afterimage);
        }
    }

    private static void Arrange(SceneObject owner)
    {
        foreach (var component in owner.Components)
        {
            try
            {
                if (component is ILayoutListener arranged && (component.IsShown || component is Widget))
                    arranged.Arrange();
            }
            catch (Exception failure)
            {
                Log.Error($"Laying out {component} failed", failure);
            }
        }
    }

    private Inherited Place(SceneObject owner, in Inherited inherited)
    {
        var toScreen = ToScreen(owner);
        var below = inherited;
        foreach (var component in owner.Components)
        {
            if (component is Widget { IsShown: true } widget)
            {
                below = PlaceWidget(widget, toScreen, inherited, below);
            }
            else if (component is TouchArea area && below.Touchable)
            {
                spots.Add(new Spot(area, area.Bounds, toScreen, inherited.Clip));
            }
            else if (
                component is Tooltip { IsShown: true }
                && below.Touchable
                && owner.Get<Widget>().OrNull() is { } explained
            )
            {
                spots.Add(new Spot(component, explained.Bounds, toScreen, inherited.Clip));
            }
        }

        return below;
    }

    private Inherited PlaceWidget(Widget widget, in Matrix3x2 toScreen, in Inherited inherited, Inherited below)
    {
        float alpha = inherited.Alpha * MathF.Min(widget.Alpha, 1);
        if (widget is Panel panel)
        {
            var clip = panel.Clips ? below.Clip.Intersect(panel.View.Transformed(toScreen)) : below.Clip;
            return new Inherited(clip, alpha, below.Touchable && panel.Alpha > Invisible);
        }

        if (
            widget is Sprite or FigureView or Label { IsEmpty: false }
            && alpha > Invisible
            && !inherited.Clip.Intersect(widget.Bounds.Transformed(toScreen).Grown(Overhang)).IsEmpty
        )
        {
            widgets.Add(new PlacedWidget(widget, toScreen, inherited.Clip, alpha));
            if (widget is Label { Block.IsCut: true })
                spots.Add(new Spot(widget, widget.Bounds, toScreen, inherited.Clip));
        }

        return below with
        {
            Alpha = alpha,
        };
    }

    private readonly record struct Inherited(Rect Clip, float Alpha, bool Touchable);
}
