namespace Orvane.Engine.Tests;

public sealed class ListTests : InterfaceTest
{
    private static readonly string[] Names = [.. Enumerable.Range(0, 1000).Select(number => $"row {number}")];

    private ListView List => The<ListView>("list");

    [Theory]
    [InlineData("cell='0 50'", 11, "row 500")]
    [InlineData("cell='100 50' columns='0'", 44, "row 500")]
    [InlineData("cell='100 0' columns='2' horizontal='true'", 16, "row 501")]
    public void A_list_creates_only_its_visible_rows_and_scrolling_allocates_nothing(
        string shape,
        int rows,
        string last
    )
    {
        Open(shape);
        Fill(Names);
        Assert.Equal("row 0", Player.Texts[0]);
        Assert.Equal(BoundsOf("list").Min, BoundsOf("row").Min);

        List.ScrollIntoView(500);
        Assert.True(Player.CanTap(last));
        Assert.Equal(500, List.IndexOf(Player.Widget("row 500")));
        Assert.Null(List.FindRow<Button>(0));
        Assert.Equal(rows, Root.FindAll<Button>(alsoInactive: true).Count);

        List.Owner.Add<Scroller>();
        Assert.Equal(0, Player.BytesOfFrames(100));
        List.Scroll.ScrollTo(float.MaxValue);
        Assert.True(Player.CanTap("row 999"));
    }

    [Fact]
    public void A_list_keeps_its_scroll_position_as_far_as_new_records_allow()
    {
        Open("cell='0 50' emptyKey='Nobody'");
        Assert.Empty(Player.Texts);
        Fill(Names);
        List.Scroll.ScrollTo(5000);

        Fill(Names[1..]);
        Assert.True(Player.CanTap("row 101") && !Player.CanTap("row 100"));
        Fill(Names[..3]);
        Assert.Equal(Names[..3], Player.Texts);
        Fill([]);
        Assert.Equal(["Nobody"], Player.Texts);
    }

    [Fact]
    public void Arrow_keys_move_through_list_rows_that_were_not_created_yet()
    {
        Open("cell='0 50'");
        Fill(Names);
        Player.Step();
        for (int presses = 0; presses <= 30; presses++)
        {
            Player.Press(Key.Down);
            Player.Wait(0.2f);
        }

        Player.Press(Key.Enter);
        Player.TapInRow("row 700");
        Assert.Equal("row 30 row 700", TakeLog());
    }

    private void Open(string shape)
    {
        Player.AddLayouts(("row", """<button name="row" style="row" size="-4 46" text="?" />"""));
        Show($"""<list id="list" size="420 400" row="row" {shape} />""");
    }

    private void Fill(string[] names)
    {
        var ear = Root.Get<EventLog>()!;
        var hearings = names.ToDictionary(name => name, name => new Callback(ear, nameof(ear.Add), name));
        List.Show(names, (Button row, string name) =>
        {
            row.Caption!.Text = name;
            row.Clicked.Clear();
            row.Clicked.Add(hearings[name]);
        });
    }

    private sealed class Scroller : Component
    {
        protected override void OnFrame()
        {
            base.OnFrame();
            var view = Owner.Get<ScrollView>()!;
            view.ScrollTo(view.Offset + 13);
        }
    }
}
