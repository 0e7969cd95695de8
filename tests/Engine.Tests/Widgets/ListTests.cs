namespace Orvane.Engine.Tests;

/// <summary>Tests a list with the records "row 0" to "row 999". A row records its text when it is clicked.</summary>
public sealed class ListTests : InterfaceTest
{
    /// <summary>One row below the other. Each is 50 units high.</summary>
    private const string Vertical = "cell='0 50'";

    /// <summary>Several rows beside each other in each line.</summary>
    private const string Grid = "cell='100 50' columns='0'";

    /// <summary>A list that scrolls to the side.</summary>
    private const string Horizontal = "cell='100 0' columns='2' horizontal='true'";

    private static readonly string[] Records = [.. Enumerable.Range(0, 1000).Select(number => $"row {number}")];

    private ListView List => Get<ListView>("list");

    /// <summary>A row is the control of one record. A line can contain several of them.</summary>
    [Theory]
    // The list is 400 units high, and each row 50.
    [InlineData(Vertical, 8, 1)]
    // Here, each line contains four rows, beside each other.
    [InlineData(Grid, 8, 4)]
    // This list scrolls to the side, so its lines are upright. Each contains two rows, one below the other.
    [InlineData(Horizontal, 5, 2)]
    public void A_list_creates_only_the_visible_rows_and_three_more_lines_for_the_arrow_keys(
        string shape,
        int visibleLines,
        int rowsPerLine
    )
    {
        ShowList(shape);
        Fill(Records);

        List.ScrollIntoView(500);

        // The first row is far away, so it does not exist.
        Assert.Null(List.FindRow<Button>(0));
        int existingLines = visibleLines + 3;
        Assert.Equal(existingLines * rowsPerLine, Root.FindAll<Button>(alsoInactive: true).Count);
    }

    [Theory]
    [InlineData(Vertical)]
    [InlineData(Grid)]
    [InlineData(Horizontal)]
    public void A_list_can_scroll_to_any_record(string shape)
    {
        ShowList(shape);
        Fill(Records);

        List.ScrollIntoView(500);

        Assert.True(Player.CanTap("row 500"));
        Assert.Equal(500, List.IndexOf(Player.Widget("row 500")));
    }

    [Theory]
    [InlineData(Vertical)]
    [InlineData(Grid)]
    [InlineData(Horizontal)]
    public void A_list_begins_with_its_first_record_and_ends_with_its_last(string shape)
    {
        ShowList(shape);
        // There are 1,000 records, from "row 0" to "row 999".
        Fill(Records);

        // The first row is in the upper left corner of the list.
        Assert.Equal("row 0", Player.Texts[0]);
        Assert.Equal(BoundsOf("list").Min, BoundsOf("row").Min);

        List.Scroll.ScrollTo(float.MaxValue);
        Assert.True(Player.CanTap("row 999"));
    }

    [Theory]
    [InlineData(Vertical)]
    [InlineData(Grid)]
    [InlineData(Horizontal)]
    public void A_list_allocates_no_memory_while_it_scrolls(string shape)
    {
        ShowList(shape);
        Fill(Records);
        List.Owner.Add<SteadyScrolling>();

        // Otherwise, garbage collection would interrupt the game from time to time.
        Assert.Equal(0, Player.BytesAllocatedInFrames(100));
    }

    [Fact]
    public void A_list_keeps_its_scroll_position_when_it_gets_other_records()
    {
        ShowList(Vertical);
        Fill(Records);
        // Each row is 50 units high, so this scrolls to row 100.
        List.Scroll.ScrollTo(100 * 50);
        Assert.True(Player.CanTap("row 100"));

        // All records move up by one row.
        Fill(Records[1..]);

        Assert.False(Player.CanTap("row 100"));
        Assert.True(Player.CanTap("row 101"));
    }

    [Fact]
    public void A_list_scrolls_back_if_there_are_not_enough_records_left()
    {
        ShowList(Vertical);
        Fill(Records);
        List.Scroll.ScrollTo(100 * 50);

        Fill(Records[..3]);

        Assert.Equal(["row 0", "row 1", "row 2"], Player.Texts);
    }

    [Fact]
    public void A_list_says_so_if_it_has_no_records_but_not_before_it_is_filled()
    {
        ShowList("cell='0 50' emptyKey='Nobody'");
        // The records may still be on their way from the service.
        Assert.Empty(Player.Texts);

        Fill([]);
        Assert.Equal(["Nobody"], Player.Texts);
    }

    [Fact]
    public void The_arrow_keys_scroll_to_rows_that_did_not_exist_yet()
    {
        ShowList(Vertical);
        Fill(Records);
        Player.Step();

        // The first press shows the focus on "row 0". Each of the next 30 presses moves it to the next row.
        for (int press = 0; press <= 30; press++)
        {
            Press("Down");
            Player.Wait(0.2f);
        }

        // Enter clicks the row with the focus.
        Press("Enter");
        Assert.Equal("row 30", TakeRecordedEvents());
    }

    /// <summary>A list has only a few rows. While it scrolls, it uses them again for other records.</summary>
    [Fact]
    public void A_click_on_a_row_is_for_the_record_that_the_row_shows_now()
    {
        ShowList(Vertical);
        Fill(Records);

        Player.TapInRow("row 700");

        Assert.Equal("row 700", TakeRecordedEvents());
    }

    private void ShowList(string shape)
    {
        Player.AddLayouts(("row", """<button name="row" style="row" size="-4 46" text="?" />"""));
        Show($"""<list id="list" size="420 400" row="row" {shape} />""");
    }

    private void Fill(string[] records)
    {
        // The callbacks are created before, so that showing a row allocates nothing.
        var log = Root.Get<EventLog>()!;
        var callbacks = records.ToDictionary(record => record, record => new Callback(log, nameof(log.Add), record));
        List.Show(records, (Button row, string record) =>
        {
            row.Caption!.Text = record;
            row.Clicked.Clear();
            row.Clicked.Add(callbacks[record]);
        });
    }

    private sealed class SteadyScrolling : Component
    {
        protected override void OnFrame()
        {
            base.OnFrame();
            var view = Owner.Get<ScrollView>()!;
            view.ScrollTo(view.Offset + 13);
        }
    }
}
