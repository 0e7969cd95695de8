namespace Orvane.Engine;

/// <summary>
/// Shows any number of records in the scroll view on its object. Only the rows in sight and one line beyond exist, and
/// they are filled anew as they come round, so filling must set all that differs between records, and no row may be
/// kept.
/// </summary>
public sealed class ListView : Component, ILayoutListener
{
    private const float ThumbRoom = 16;

    private readonly List<Place> places = [];
    private Action<SceneObject, int>? fill;
    private SceneObject? placesMadeOf;
    private (Vector2 Step, int Across) placedFor;

    /// <summary>The template of a row. It stands at the top left of its cell, and may stretch to it.</summary>
    [Needed]
    public SceneObject? Row { get; set; }

    /// <summary>From one row to the next, the gap included; 0 shares out the list's own width or height.</summary>
    public Vector2 Cell { get; set; } = new(0, 72);

    /// <summary>Cells side by side (in a horizontal list, above each other); 0 for as many as fit.</summary>
    public int Columns { get; set; } = 1;

    /// <summary>Holds the rows and is as large as all of them would be.</summary>
    public Widget? Extent { get; set; }

    /// <summary>Shown in place of no records, though not before the list was first given any.</summary>
    public Label? Empty { get; set; }

    public int Count { get; private set; }

    public ScrollView Scroll => Owner.Get<ScrollView>()!;

    [Content]
    internal int SampleRows { get; set; }

    /// <summary>Shows these records and keeps the place that the player has scrolled to.</summary>
    public void Show<TRow, TRecord>(IEnumerable<TRecord> records, Action<TRow, TRecord> fillRow)
        where TRow : Component
    {
        TRecord[] shown = [.. records];
        Show(shown.Length, (TRow row, int index) => fillRow(row, shown[index]));
    }

    /// <summary>The same for a caller that finds its records by their index.</summary>
    public void Show<TRow>(int count, Action<TRow, int> fillRow)
        where TRow : Component
    {
        Count = count;
        fill = (row, index) =>
            fillRow(row.Get<TRow>() ?? throw new InvalidOperationException($"{row} has no {typeof(TRow).Name}"), index);
        Refresh();
    }

    /// <summary>Fills the rows in sight again, after a record or the choice among them has changed.</summary>
    public void Refresh()
    {
        foreach (var place in places)
            place.Index = -1;
        Empty.OrNull()?.Owner.SetActive(Count == 0 && fill != null);
        Update();
    }

    /// <summary>Jumps just far enough to show a record's row.</summary>
    public void ScrollIntoView(int index)
    {
        Update();
        if (Scroll.Panel.OrNull() is not { } panel || placedFor.Across == 0)
            return;
        float start = index / placedFor.Across * Along(placedFor.Step);
        Scroll.ScrollTo(MathF.Min(start, MathF.Max(Scroll.Offset, start + Along(placedFor.Step) - Along(panel.Size))));
        Update();
    }

    /// <summary>The row that shows a record right now; none while that is out of sight.</summary>
    public T? FindRow<T>(int index)
        where T : Component => index < 0 ? null : places.Find(place => place.Index == index)?.Row.Get<T>();

    /// <summary>The index of the record in whose row the object lies, or -1.</summary>
    public int IndexOf(SceneObject part) => places.Find(place => part.IsInside(place.Row))?.Index ?? -1;

    void ILayoutListener.Arrange() => Update();

    protected override void OnCreate()
    {
        base.OnCreate();
        if (SampleRows > 0)
            (Count, fill) = (SampleRows, static (_, _) => { });
    }

    private float Along(Vector2 size) => Scroll.Horizontal ? size.X : size.Y;

    private Vector2 Turned(Vector2 size) => Scroll.Horizontal ? new Vector2(size.Y, size.X) : size;

    private void Update()
    {
        // Rows are filled only once they live, so that their creation hooks have run.
        if (!Owner.ActiveInTree || !Row.Exists() || !Extent.Exists() || Scroll.Panel.OrNull() is not { } panel)
            return;
        if (placesMadeOf != Row)
        {
            places.ForEach(static place => place.Cell.Owner.DestroyNow());
            places.Clear();
            placesMadeOf = Row;
        }

        // Reckoned as a vertical list: x is across, y along.
        var room = Turned(panel.Size);
        var cell = Turned(Cell);
        float thumb = Scroll.Thumb.Exists() ? ThumbRoom : 0;
        int across = Math.Max(
            1,
            Columns > 0 || cell.X <= 0 ? Columns : (int)((room.X - thumb + ThumbRoom / 2) / cell.X)
        );
        int lines = (Count + across - 1) / across;
        cell.Y = cell.Y > 0 ? cell.Y : MathF.Max(1, room.Y);

        // The thumb's room is the rows' own while there is nothing to scroll.
        if (cell.X <= 0)
            cell.X = (room.X - (cell.Y * lines > room.Y ? thumb : 0)) / across;
        Extent.Size = Turned(new Vector2(cell.X * across, cell.Y * lines));
        if (Scroll.Offset > cell.Y * lines)
            Scroll.ScrollTo(Scroll.Offset);

        // The lines beyond the edges are where the arrow keys lead.
        int kept = Math.Min(lines, (int)MathF.Ceiling(room.Y / cell.Y) + 3);
        int first = Math.Clamp((int)(Scroll.Offset / cell.Y) - 1, 0, lines - kept) * across;
        Assign(first, kept * across, Turned(cell), across);
    }

    private void Assign(int first, int length, Vector2 step, int across)
    {
        bool moved = placedFor != (step, across);
        placedFor = (step, across);
        for (int slot = 0; slot < Math.Max(length, places.Count); slot++)
        {
            // A record keeps its row for as long as it stays in sight.
            int index = slot < length ? first + (slot - first % length + length) % length : Count;
            if (index < Count)
            {
                Put(PlaceAt(slot), index, moved);
            }
            else if (slot < places.Count)
            {
                places[slot].Index = -1;
                places[slot].Cell.Owner.SetActive(false);
            }
        }
    }

    private Place PlaceAt(int slot)
    {
        while (places.Count <= slot)
        {
            var cell = new SceneObject("cell", Extent!.Owner).Add(
                new Widget { Pivot = Vector2.UnitY, Size = placedFor.Step }
            );
            var row = Row!.Clone(cell.Owner);
            row.Get<Widget>().OrNull()?.Anchor = Vector2.UnitY;

            // The last line may be short, and leave places before this one unused.
            cell.Owner.SetActive(places.Count == slot);
            places.Add(new Place(cell, row));
        }

        return places[slot];
    }

    private void Put(Place place, int index, bool moved)
    {
        if (place.Index == index && !moved)
            return;
        var (line, column) = Math.DivRem(index, placedFor.Across);
        var corner = Turned(new Vector2(column, line)) * placedFor.Step;
        (place.Cell.Size, place.Cell.Depth) = (placedFor.Step, index);
        place.Cell.Owner.LocalPosition = new Vector3(corner.X, -corner.Y, 0);
        place.Cell.Owner.SetActive(true);
        place.Row.Get<Widget>().OrNull()?.UpdateAnchor();
        if (place.Index == index)
            return;
        place.Index = index;
        fill?.Invoke(place.Row, index);
    }

    private sealed record Place(Widget Cell, SceneObject Row)
    {
        public int Index { get; set; } = -1;
    }
}
