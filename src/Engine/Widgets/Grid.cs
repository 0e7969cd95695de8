namespace Orvane.Engine;

/// <summary>
/// Arranges the active children of its object in rows. It does so again when children are added, removed, shown or
/// hidden, or change their size.
/// </summary>
public abstract class ChildLayout : Component, ILayoutListener
{
    private readonly List<SceneObject> items = [];

    // The fingerprint of the children when they were last arranged. Null if they must be arranged again.
    private int? arrangedFingerprint;

    /// <summary>Number of children in a row, or 0 to put all children into one row.</summary>
    public int Columns { get; set; } = 1;

    /// <summary>
    /// The place of all rows together inside the object's widget: (0, 0) is bottom left, (1, 1) is top right. Without a
    /// widget, this point of the rows is at the object's position.
    /// </summary>
    public Vector2 Align { get; set; } = new(0, 1);

    /// <summary>Sorts the children. Null to keep the order that they have in the scene.</summary>
    public Comparison<SceneObject>? Compare { get; set; }

    /// <summary>The children that are arranged, in their order. Inactive children are left out.</summary>
    public List<SceneObject> Items
    {
        get
        {
            var active = Owner.Children.Where(IsArranged);
            return [.. Compare == null ? active : active.Order(Comparer<SceneObject>.Create(Compare))];
        }
    }

    /// <summary>Arranges the children at once.</summary>
    public void RepositionNow()
    {
        arrangedFingerprint = ComputeFingerprint();
        items.Clear();
        items.AddRange(Items);
        if (items.Count == 0)
            return;

        // Each column is as wide as its widest child, and each row as high as its highest child.
        int columnCount = Columns > 0 ? Math.Min(Columns, items.Count) : items.Count;
        int rowCount = (items.Count + columnCount - 1) / columnCount;
        var columnWidths = new float[columnCount];
        var rowHeights = new float[rowCount];
        for (int i = 0; i < items.Count; i++)
        {
            var (row, column) = Math.DivRem(i, columnCount);
            var cell = CellFor(items[i]);
            columnWidths[column] = MathF.Max(columnWidths[column], cell.X);
            rowHeights[row] = MathF.Max(rowHeights[row], cell.Y);
        }

        PlaceItems(columnWidths, rowHeights);
    }

    /// <summary>Arranges the children before the next frame is drawn.</summary>
    public void RepositionLater() => arrangedFingerprint = null;

    public void Arrange()
    {
        if (arrangedFingerprint != ComputeFingerprint())
            RepositionNow();
    }

    /// <summary>Returns the size of a child, including the gap to the next one.</summary>
    private protected abstract Vector2 CellFor(SceneObject child);

    /// <summary>Returns the rectangle of a child, relative to the child's position.</summary>
    private protected virtual Rect BoundsOf(SceneObject child) => child.Get<Widget>().OrNull()?.Bounds ?? default;

    private static bool IsArranged(SceneObject child) => child.Active && child.Lifecycle < Lifecycle.PendingDestroy;

    /// <summary>Moves each child to its cell. The first cell is at the top left.</summary>
    private void PlaceItems(float[] columnWidths, float[] rowHeights)
    {
        // The cells include gaps, but there is none after the last column and row.
        var gap = new Vector2(float.MaxValue);
        foreach (var item in items)
            gap = Vector2.Min(gap, CellFor(item) - BoundsOf(item).Size);

        var size = new Vector2(columnWidths.Sum(), rowHeights.Sum()) - gap;
        var frame = Owner.Get<Widget>().OrNull()?.Bounds ?? default;
        var topLeft = frame.At(Align) - size * Align + new Vector2(0, size.Y);
        var cellCorner = topLeft;
        for (int i = 0; i < items.Count; i++)
        {
            var (row, column) = Math.DivRem(i, columnWidths.Length);
            if (column == 0 && row > 0)
                cellCorner = new Vector2(topLeft.X, cellCorner.Y - rowHeights[row - 1]);

            PlaceItem(items[i], cellCorner, new Vector2(columnWidths[column], rowHeights[row]), columnWidths.Length);
            cellCorner.X += columnWidths[column];
        }
    }

    /// <summary>Moves a child to its cell. If the cell is larger, the child is centred vertically.</summary>
    private void PlaceItem(SceneObject item, Vector2 cellCorner, Vector2 cellSize, int columnCount)
    {
        // An anchor would move the child away again. A child that stretches needs its anchor to get its size.
        var widget = item.Get<Widget>().OrNull();
        if (widget != null && widget.Stretch == Vector2.Zero)
            widget.Anchor = null;

        // In a single column, children of different widths are aligned like the whole layout.
        var freeSpace = cellSize - CellFor(item);
        var shift = freeSpace * new Vector2(columnCount == 1 ? Align.X : 0, -0.5f);
        var itemCorner = BoundsOf(item).At(Vector2.UnitY);
        item.LocalPosition = new Vector3(cellCorner + shift - itemCorner, item.LocalPosition.Z);
    }

    /// <summary>Returns a number that changes when the children have to be arranged again.</summary>
    private int ComputeFingerprint()
    {
        var hash = new HashCode();
        hash.Add(Owner.Get<Widget>().OrNull()?.Bounds ?? default);
        foreach (var child in Owner.ChildSpan)
        {
            if (IsArranged(child))
                hash.Add((child.InstanceId, BoundsOf(child).Size));
        }

        return hash.ToHashCode();
    }
}

/// <summary>Arranges children in cells of equal size.</summary>
public sealed class Grid : ChildLayout
{
    /// <summary>The size of a cell, including the gap to the next one.</summary>
    public Vector2 Cell { get; set; } = new(88);

    private protected override Vector2 CellFor(SceneObject child) => Cell;
}

/// <summary>
/// Arranges children of different sizes. Each column is as wide as its widest child, and each row as high as its
/// highest.
/// </summary>
public sealed class Table : ChildLayout
{
    /// <summary>The space between columns (X) and between rows (Y).</summary>
    public Vector2 Gap { get; set; } = new(8);

    private protected override Vector2 CellFor(SceneObject child) => BoundsOf(child).Size + Gap;

    /// <summary>
    /// Returns the rectangle of the child's widget. If that has no size, or if the child arranges children itself,
    /// returns the rectangle around its content.
    /// </summary>
    private protected override Rect BoundsOf(SceneObject child)
    {
        var widget = child.Get<Widget>().OrNull();
        bool hasOwnSize = widget != null && !widget.Bounds.IsEmpty && !child.Get<ChildLayout>().Exists();
        return hasOwnSize ? widget!.Bounds : UiCanvas.ContentBounds(child, child) ?? default;
    }
}
