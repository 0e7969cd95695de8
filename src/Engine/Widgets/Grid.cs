namespace Orvane.Engine;

/// <summary>
/// Lays the active children of its object out in rows, and again by itself whenever they come, go or change their size.
/// </summary>
public abstract class ChildLayout : Component, ILayoutListener
{
    private readonly List<SceneObject> placed = [];
    private int? arrangedFor;

    /// <summary>Children in a row; 0 puts all in one row.</summary>
    public int Columns { get; set; } = 1;

    /// <summary>
    /// Where the block of children stands in the object's widget, or else on its origin; counted like a pivot.
    /// </summary>
    public Vector2 Align { get; set; } = new(0, 1);

    /// <summary>The order of the children, where that is not their order in the tree.</summary>
    public Comparison<SceneObject>? Compare { get; set; }

    /// <summary>The children that are laid out, in their order: the active ones that are not about to go.</summary>
    public List<SceneObject> Items
    {
        get
        {
            var items = Owner.Children.Where(Counts);
            return [.. Compare == null ? items : items.Order(Comparer<SceneObject>.Create(Compare))];
        }
    }

    public void RepositionNow()
    {
        arrangedFor = Fingerprint();
        placed.Clear();
        placed.AddRange(Items);
        if (placed.Count == 0)
            return;
        int columns = Columns > 0 ? Math.Min(Columns, placed.Count) : placed.Count;
        var widths = new float[columns];
        var heights = new float[(placed.Count + columns - 1) / columns];
        for (int i = 0; i < placed.Count; i++)
        {
            var cell = CellFor(placed[i]);
            widths[i % columns] = MathF.Max(widths[i % columns], cell.X);
            heights[i / columns] = MathF.Max(heights[i / columns], cell.Y);
        }

        Place(widths, heights);
    }

    /// <summary>Before the next picture is drawn.</summary>
    public void RepositionLater() => arrangedFor = null;

    public void Arrange()
    {
        if (arrangedFor != Fingerprint())
            RepositionNow();
    }

    /// <summary>The room that a child takes, with the gap after it.</summary>
    private protected abstract Vector2 CellFor(SceneObject child);

    /// <summary>The child's rectangle about its own position.</summary>
    private protected virtual Rect BoundsOf(SceneObject child) => child.Get<Widget>().OrNull()?.Bounds ?? default;

    private static bool Counts(SceneObject child) => child.Active && child.Lifecycle < Lifecycle.PendingDestroy;

    private void Place(float[] widths, float[] heights)
    {
        var gap = placed.Aggregate(new Vector2(float.MaxValue), (least, child) =>
            Vector2.Min(least, CellFor(child) - BoundsOf(child).Size)
        );
        var block = new Vector2(widths.Sum(), heights.Sum()) - gap;
        var frame = Owner.Get<Widget>().OrNull()?.Bounds ?? default;
        var start = frame.At(Align) - block * Align + new Vector2(0, block.Y);
        var corner = start;
        for (int i = 0; i < placed.Count; i++)
        {
            int column = i % widths.Length;
            if (column == 0 && i > 0)
                corner = new Vector2(start.X, corner.Y - heights[i / widths.Length - 1]);

            // From now on the row is what places it.
            if (placed[i].Get<Widget>().OrNull() is { } widget && widget.Stretch == Vector2.Zero)
                widget.Anchor = null;
            var spare = new Vector2(widths[column], heights[i / widths.Length]) - CellFor(placed[i]);
            var topLeft = corner + spare * new Vector2(widths.Length == 1 ? Align.X : 0, -0.5f);
            placed[i].LocalPosition = new Vector3(
                topLeft - BoundsOf(placed[i]).At(Vector2.UnitY),
                placed[i].LocalPosition.Z
            );
            corner.X += widths[column];
        }
    }

    private int Fingerprint()
    {
        var hash = new HashCode();
        hash.Add(Owner.Get<Widget>().OrNull()?.Bounds ?? default);
        foreach (var child in Owner.ChildSpan)
        {
            if (Counts(child))
                hash.Add((child.InstanceId, BoundsOf(child).Size));
        }

        return hash.ToHashCode();
    }
}

/// <summary>Children in cells of one size.</summary>
public sealed class Grid : ChildLayout
{
    /// <summary>From one child to the next, the gap included.</summary>
    public Vector2 Cell { get; set; } = new(88);

    private protected override Vector2 CellFor(SceneObject child) => Cell;
}

/// <summary>
/// Children in rows and columns that are as large as their largest child. A lower child is centred in its row.
/// </summary>
public sealed class Table : ChildLayout
{
    public Vector2 Gap { get; set; } = new(8);

    private protected override Vector2 CellFor(SceneObject child) => BoundsOf(child).Size + Gap;

    private protected override Rect BoundsOf(SceneObject child) =>
        child.Get<Widget>().OrNull() is { Bounds.IsEmpty: false } widget && !child.Get<ChildLayout>().Exists()
            ? widget.Bounds
            : UiCanvas.ContentBounds(child, child) ?? default;
}
