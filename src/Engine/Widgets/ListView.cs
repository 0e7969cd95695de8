namespace Orvane.Engine;

/// <summary>
/// Shows any number of records in the scroll view on its object. Only the rows that are visible exist, and one line
/// more at each end. When the player scrolls, rows that have left the view are filled with other records. So the code
/// that fills a row must set everything that can differ between records, and must not keep a reference to the row.
/// </summary>
public sealed class ListView : Component, ILayoutListener
{
    private const float ThumbSpace = 16;

    private readonly List<Slot> slots = [];
    private Action<SceneObject, int>? fillRow;

    // The template from which the rows of the slots were created.
    private SceneObject? templateOfSlots;

    // The size of the cells, and the number of cells side by side, when the rows were last placed.
    private (Vector2 CellSize, int Across) placement;

    /// <summary>
    /// The template of a row. It is placed at the top left of its cell, and can stretch to the size of the cell.
    /// </summary>
    [Needed]
    public SceneObject? Row { get; set; }

    /// <summary>
    /// The size of a cell, including the gap to the next one. 0 fills the width or height of the list.
    /// </summary>
    public Vector2 Cell { get; set; } = new(0, 72);

    /// <summary>
    /// Number of cells side by side, or below each other in a horizontal list. 0 means as many as there is space for.
    /// </summary>
    public int Columns { get; set; } = 1;

    /// <summary>
    /// Contains the rows. It is as large as all rows together would be, so that the scroll bar is right.
    /// </summary>
    public Widget? Extent { get; set; }

    /// <summary>
    /// Shown if there are no records, but not before <see cref="Show{TRow}(int, Action{TRow, int})"/> was called.
    /// </summary>
    public Label? Empty { get; set; }

    /// <summary>Number of records.</summary>
    public int Count { get; private set; }

    public ScrollView Scroll => Owner.Get<ScrollView>()!;

    /// <summary>Number of rows that the gallery shows. See <see cref="LayoutSamples"/>.</summary>
    [Content]
    internal int SampleRows { get; set; }

    /// <summary>Shows records. The list stays where the player has scrolled it.</summary>
    public void Show<TRow, TRecord>(IEnumerable<TRecord> records, Action<TRow, TRecord> fillRow)
        where TRow : Component
    {
        TRecord[] shown = [.. records];
        Show(shown.Length, (TRow row, int index) => fillRow(row, shown[index]));
    }

    /// <summary>Shows records that the caller finds by their index.</summary>
    /// <param name="count">Number of records.</param>
    /// <param name="fillRow">Shows the record with a certain index in a row.</param>
    public void Show<TRow>(int count, Action<TRow, int> fillRow)
        where TRow : Component
    {
        Count = count;
        this.fillRow = (row, index) =>
        {
            var component = row.Get<TRow>();
            if (component == null)
                throw new InvalidOperationException($"{row} has no {typeof(TRow).Name}");

            fillRow(component, index);
        };
        Refresh();
    }

    /// <summary>Fills the visible rows again. Call this when a record or the selected record has changed.</summary>
    public void Refresh()
    {
        foreach (var slot in slots)
            slot.Index = Slot.Unfilled;

        Empty.OrNull()?.Owner.SetActive(Count == 0 && fillRow != null);
        Update();
    }

    /// <summary>Scrolls just far enough to show the row of a record, without an animation.</summary>
    public void ScrollIntoView(int index)
    {
        Update();
        var panel = Scroll.Panel.OrNull();
        bool isPlaced = placement.Across > 0;
        if (panel == null || !isPlaced)
            return;

        float lineLength = Along(placement.CellSize);
        float start = index / placement.Across * lineLength;
        float lowestOffset = start + lineLength - Along(panel.Size);
        Scroll.ScrollTo(MathF.Min(start, MathF.Max(Scroll.Offset, lowestOffset)));
        Update();
    }

    /// <summary>Returns the row that shows a record now, or null if the record is not visible.</summary>
    public T? FindRow<T>(int index)
        where T : Component => index < 0 ? null : slots.Find(slot => slot.Index == index)?.Row.Get<T>();

    /// <summary>Returns the index of the record whose row contains an object, or -1.</summary>
    public int IndexOf(SceneObject part) => slots.Find(slot => part.IsInside(slot.Row))?.Index ?? -1;

    void ILayoutListener.Arrange() => Update();

    protected override void OnCreate()
    {
        base.OnCreate();
        if (SampleRows > 0)
        {
            Count = SampleRows;
            fillRow = static (_, _) => { };
        }
    }

    /// <summary>Returns the length of a size in the direction in which the list scrolls.</summary>
    private float Along(Vector2 size) => Scroll.Horizontal ? size.X : size.Y;

    /// <summary>Exchanges X and Y in a horizontal list, so that it can be calculated like a vertical one.</summary>
    private Vector2 SwapIfHorizontal(Vector2 size) => Scroll.Horizontal ? new Vector2(size.Y, size.X) : size;

    /// <summary>Finds out which records are visible, and shows them. Runs in each frame.</summary>
    private void Update()
    {
        // Rows must not be filled before the list is active, because their components are not initialised until then.
        var panel = Scroll.Panel.OrNull();
        if (!Owner.ActiveInTree || !Row.Exists() || !Extent.Exists() || panel == null)
            return;

        RemoveRowsOfOtherTemplate();

        // From here on, all sizes are those of a vertical list: X is the width of a line, Y is the direction of
        // scrolling.
        var visibleSize = SwapIfHorizontal(panel.Size);
        var (cellSize, across, lineCount) = MeasureCells(visibleSize);
        Extent.Size = SwapIfHorizontal(new Vector2(cellSize.X * across, cellSize.Y * lineCount));

        // If the list has become much shorter, its end must be visible before the rows are chosen.
        if (Scroll.Offset > cellSize.Y * lineCount)
            Scroll.ScrollTo(Scroll.Offset);

        // Besides the visible lines, the one before and the one after them exist, so that the arrow keys can reach
        // them. One more is needed because the first and the last visible line can both be cut.
        const int extraLines = 3;
        int existingLines = Math.Min(lineCount, (int)MathF.Ceiling(visibleSize.Y / cellSize.Y) + extraLines);
        int firstLine = Math.Clamp((int)(Scroll.Offset / cellSize.Y) - 1, 0, lineCount - existingLines);
        ShowRecords(firstLine * across, existingLines * across, SwapIfHorizontal(cellSize), across);
    }

    /// <summary>
    /// Returns the size and number of the cells, as if the list were vertical. Cells without a size fill the visible
    /// part.
    /// </summary>
    private (Vector2 Size, int Across, int Lines) MeasureCells(Vector2 visibleSize)
    {
        var cellSize = SwapIfHorizontal(Cell);
        float spaceForThumb = Scroll.Thumb.Exists() ? ThumbSpace : 0;
        int across = CountCellsAcross(visibleSize.X - spaceForThumb, cellSize.X);
        int lineCount = (Count + across - 1) / across;
        if (cellSize.Y <= 0)
            cellSize.Y = MathF.Max(1, visibleSize.Y);

        if (cellSize.X <= 0)
        {
            // While everything is visible, there is no thumb, and the cells can use its space.
            bool hasThumb = cellSize.Y * lineCount > visibleSize.Y;
            cellSize.X = (visibleSize.X - (hasThumb ? spaceForThumb : 0)) / across;
        }

        return (cellSize, across, lineCount);
    }

    private void RemoveRowsOfOtherTemplate()
    {
        if (templateOfSlots == Row)
            return;

        foreach (var slot in slots)
            slot.Cell.Owner.DestroyNow();

        slots.Clear();
        templateOfSlots = Row;
    }

    private int CountCellsAcross(float width, float cellWidth)
    {
        // The gap after the last cell does not have to fit.
        const float gap = ThumbSpace / 2;

        int cellCount = Columns > 0 || cellWidth <= 0 ? Columns : (int)((width + gap) / cellWidth);
        return Math.Max(1, cellCount);
    }

    /// <summary>Shows the records from <paramref name="first"/> on, and hides rows that are not needed.</summary>
    private void ShowRecords(int first, int length, Vector2 cellSize, int across)
    {
        bool hasMoved = placement != (cellSize, across);
        placement = (cellSize, across);
        for (int i = 0; i < Math.Max(length, slots.Count); i++)
        {
            int index = i < length ? FindRecordFor(i, first, length) : Count;
            if (index < Count)
            {
                ShowRecord(GetSlot(i), index, hasMoved);
            }
            else if (i < slots.Count)
            {
                slots[i].Index = Slot.Unfilled;
                slots[i].Cell.Owner.SetActive(false);
            }
        }
    }

    /// <summary>
    /// Returns the index of the record that a slot shows. Each record always gets the slot "index modulo length", so a
    /// row keeps its record while the player scrolls, as long as the record is visible.
    /// </summary>
    private static int FindRecordFor(int slot, int first, int length)
    {
        int slotOfFirst = first % length;
        int slotsAfterFirst = (slot - slotOfFirst + length) % length;
        return first + slotsAfterFirst;
    }

    /// <summary>Returns a slot. Creates it, and the ones before it, if necessary.</summary>
    private Slot GetSlot(int number)
    {
        while (slots.Count <= number)
        {
            var cell = new SceneObject("cell", Extent!.Owner).Add(
                new Widget { Pivot = Vector2.UnitY, Size = placement.CellSize }
            );
            var row = Row!.Clone(cell.Owner);
            row.Get<Widget>().OrNull()?.Anchor = Vector2.UnitY;

            // If the last line is not full, slots before this one may have no record.
            cell.Owner.SetActive(slots.Count == number);
            slots.Add(new Slot(cell, row));
        }

        return slots[number];
    }

    /// <summary>Moves a row to the place of a record, and fills it if it has shown another one.</summary>
    private void ShowRecord(Slot slot, int index, bool hasMoved)
    {
        if (slot.Index == index && !hasMoved)
            return;

        var (line, column) = Math.DivRem(index, placement.Across);
        var corner = SwapIfHorizontal(new Vector2(column, line)) * placement.CellSize;
        slot.Cell.Size = placement.CellSize;
        slot.Cell.Depth = index;
        slot.Cell.Owner.LocalPosition = new Vector3(corner.X, -corner.Y, 0);
        slot.Cell.Owner.SetActive(true);
        slot.Row.Get<Widget>().OrNull()?.UpdateAnchor();
        if (slot.Index == index)
            return;

        slot.Index = index;
        fillRow?.Invoke(slot.Row, index);
    }

    /// <summary>A row that is used for different records.</summary>
    /// <param name="Row">The copy of the template.</param>
    private sealed record Slot(Widget Cell, SceneObject Row)
    {
        public const int Unfilled = -1;

        /// <summary>The index of the record that the row shows, or <see cref="Unfilled"/>.</summary>
        public int Index { get; set; } = Unfilled;
    }
}
