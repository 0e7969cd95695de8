namespace Orvane.Engine.Tests;

/// <summary>
/// Tests where widgets are. Positions are measured in units of the interface, from the top left corner of the window.
/// </summary>
public class WidgetLayoutTests : InterfaceTest
{
    [Theory]
    [InlineData(1280, 720, 1280, 720)]
    // Twice as many pixels as necessary, and a very wide window.
    [InlineData(3360, 1440, 1680, 720)]
    // Fewer pixels, in an old-fashioned format.
    [InlineData(1024, 768, 1280, 960)]
    public void The_interface_is_at_least_1280_by_720_units_large_in_every_window(
        int widthInPixels,
        int heightInPixels,
        float expectedWidth,
        float expectedHeight
    )
    {
        Screen.Resize(widthInPixels, heightInPixels);

        Assert.Equal(new Vector2(expectedWidth, expectedHeight), Screen.Size);
    }

    [Fact]
    public void A_widget_without_an_anchor_is_measured_from_the_top_left_corner()
    {
        Show("""<object><sprite id="button" at="16 88" size="100 50" /></object>""");

        Assert.Equal(new Rect(16, 88, 100, 50), BoundsOf("button"));
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(3360, 1440)]
    [InlineData(1024, 768)]
    public void An_anchored_widget_keeps_its_distance_from_the_corner_in_every_window(
        int widthInPixels,
        int heightInPixels
    )
    {
        // The widget is 24 units from the right edge, and 16 from the lower one.
        Show("""<object><sprite id="button" at="bottom-right -24 -16" size="100 50" /></object>""");

        Screen.Resize(widthInPixels, heightInPixels);
        Player.Step();

        var bounds = BoundsOf("button");
        Assert.Equal(24, Screen.Size.X - bounds.Max.X);
        Assert.Equal(16, Screen.Size.Y - bounds.Max.Y);
        Assert.Equal(new Vector2(100, 50), bounds.Size);
    }

    [Fact]
    public void A_widget_can_be_as_wide_or_high_as_the_screen_except_for_a_margin()
    {
        Show(
            """
            <object>
              <sprite id="bar" at="top 0 8" size="-32 72" />
              <sprite id="column" at="left" size="200 fill" />
            </object>
            """
        );

        // The bar is always 32 units narrower than the screen.
        Screen.Resize(1680, 720);
        Player.Step();

        Assert.Equal(new Rect(16, 8, 1680 - 32, 72), BoundsOf("bar"));
        Assert.Equal(new Rect(0, 0, 200, 720), BoundsOf("column"));
    }

    [Fact]
    public void An_anchored_widget_that_code_has_moved_and_enlarged_still_follows_its_corner_of_the_window()
    {
        Show("""<sprite id="panel" at="top-right" size="100" />""");

        // Move the panel down by 50 units. In positions of objects, y points up.
        Root.FindDescendant("panel")!.LocalPosition += new Vector3(0, -50, 0);
        Get<Widget>("panel").Size = new Vector2(200, 300);
        Screen.Resize(1480, 720);
        Player.Step();

        // The panel is at the right edge of the new window, and still 50 units below the upper edge.
        var bounds = BoundsOf("panel");
        Assert.Equal(1480, bounds.Max.X);
        Assert.Equal(50, bounds.Y);
        Assert.Equal(new Vector2(200, 300), bounds.Size);
    }

    [Fact]
    public void The_edges_of_a_widget_can_follow_those_of_another_widget()
    {
        Show(
            """
            <object at="100 100"><sprite id="target" at="0 0" size="200 100" /></object>
            <sprite id="frame" pivot="left" />
            """
        );
        // The frame extends beyond its target by 10 units on the left, 20 below, 30 on the right and 40 above.
        Get<Widget>("frame").AnchorEdges(Root.FindDescendant("target")!, left: -10, bottom: -20, right: 30, top: 40);

        // Move the target to the right.
        Root.FindDescendant("target")!.LocalPosition += new Vector3(5, 0, 0);
        Player.Step();

        var target = BoundsOf("target");
        var frame = BoundsOf("frame");
        Assert.Equal(100 + 5, target.X);

        // The frame has followed. In these bounds, a smaller y is further up.
        Assert.Equal(target.X - 10, frame.X);
        Assert.Equal(target.Max.X + 30, frame.Max.X);
        Assert.Equal(target.Y - 40, frame.Y);
        Assert.Equal(target.Max.Y + 20, frame.Max.Y);
    }

    [Fact]
    public void A_grid_leaves_no_gap_for_inactive_children()
    {
        Show(
            """
            <grid at="10 10" cell="60 70" columns="2">
              <sprite id="first" size="50" />
              <sprite size="50" active="false" />
              <sprite id="second" size="50" />
              <sprite id="third" size="50" />
            </grid>
            """
        );

        // The grid has two columns, and its cells are 60 units wide and 70 high.
        Assert.Equal(new Vector2(10, 10), BoundsOf("first").Min);
        Assert.Equal(new Vector2(10 + 60, 10), BoundsOf("second").Min);
        Assert.Equal(new Vector2(10, 10 + 70), BoundsOf("third").Min);
    }

    [Fact]
    public void A_grid_leaves_no_gap_for_destroyed_children()
    {
        Show(
            """
            <grid id="grid" at="10 10" cell="60 70" columns="2">
              <sprite id="first" size="50" />
              <sprite id="destroyed" size="50" />
              <sprite id="second" size="50" />
            </grid>
            """
        );

        Root.FindDescendant("destroyed")!.Destroy();
        Get<Grid>("grid").RepositionNow();

        // The second child is in the second column. The cells of the grid are 60 units wide.
        Assert.Equal(new Vector2(10, 10), BoundsOf("first").Min);
        Assert.Equal(new Vector2(10 + 60, 10), BoundsOf("second").Min);
    }

    [Fact]
    public void A_grid_can_sort_its_children()
    {
        Show(
            """
            <grid id="grid" at="10 10" cell="60 70" columns="2">
              <sprite id="a" size="50" />
              <sprite id="b" size="50" />
              <sprite id="c" size="50" />
            </grid>
            """
        );

        // Sort the names backwards.
        Get<Grid>("grid").Compare = (left, right) => string.CompareOrdinal(right.Name, left.Name);
        Get<Grid>("grid").RepositionNow();

        // The grid has two columns, and its cells are 60 units wide and 70 high.
        Assert.Equal(new Vector2(10, 10), BoundsOf("c").Min);
        Assert.Equal(new Vector2(10 + 60, 10), BoundsOf("b").Min);
        Assert.Equal(new Vector2(10, 10 + 70), BoundsOf("a").Min);
    }

    [Fact]
    public void The_children_of_a_table_stay_in_a_centred_row_when_one_of_them_grows()
    {
        // With 0 columns, a table has a single row.
        Show(
            """
            <table at="bottom" columns="0" gap="20">
              <sprite id="first" size="100 40" />
              <sprite id="second" size="60 20" />
            </table>
            """
        );
        AssertThatFirstAndSecondAreInCentredRow(gap: 20);

        Get<Widget>("first").Width = 200;
        Player.Step();
        AssertThatFirstAndSecondAreInCentredRow(gap: 20);
    }

    [Fact]
    public void A_window_is_as_high_as_its_content()
    {
        Show(WindowWithTwoButtons);

        // From top to bottom, the window consists of these parts. Its layout sets the first two. The others are the
        // same in all windows.
        const float MarginAtTop = 40;
        const float Content = 100;
        const float MarginAboveButtons = 16;
        const float Buttons = 56;
        const float MarginAtBottom = 24;
        var window = BoundsOf("window");
        Assert.Equal(MarginAtTop + Content + MarginAboveButtons + Buttons + MarginAtBottom, window.Height);
        Assert.Equal(window.Max.Y - MarginAtBottom, BoundsOf("yes").Max.Y);
    }

    [Fact]
    public void The_visible_buttons_of_a_window_are_centred()
    {
        // The window has the buttons "no" and "yes" side by side.
        Show(WindowWithTwoButtons);
        const float CentreOfScreen = 640;
        Assert.Equal(CentreOfScreen, (BoundsOf("no").X + BoundsOf("yes").Max.X) / 2);

        Disappear("no");
        Player.Step();

        Assert.Equal(CentreOfScreen, BoundsOf("yes").Centre.X);
    }

    [Theory]
    [InlineData("""<label style="huge" />""", "There is no text style \"huge\": write one of")]
    [InlineData("""<sprite at="middle 0 0" />""", "There is no point \"middle\"")]
    // The settings after the mistake are valid, so there must be no other error about them.
    [InlineData("""<list at="middle 0 0" columns="2" emptyKey="none" />""", "There is no point \"middle\"")]
    [InlineData("""<button size="wide 3" />""", "\"wide\" is no number")]
    [InlineData("""<window caption="x" />""", "<window> has no \"caption\"")]
    public void A_mistake_in_a_layout_is_reported_with_its_line_and_the_other_widgets_still_appear(
        string mistake,
        string expectedMessage
    )
    {
        // The layout has the name "made", and the mistake is in its second line.
        Player.ExpectError($"made(2): {expectedMessage}");

        Show($"\n{mistake}\n<label text=\"Still here\" />");

        Assert.Equal(["Still here"], Player.Texts);
    }

    private const string WindowWithTwoButtons = """
        <window id="window" width="600" motion="none">
          <sprite at="top 0 40" size="-48 100" />
          <foot>
            <button id="no" size="100 56" />
            <button id="yes" size="200 56" />
            <button active="false" />
          </foot>
        </window>
        """;

    /// <summary>Checks that two widgets are side by side in the middle of the lower edge of the screen.</summary>
    private void AssertThatFirstAndSecondAreInCentredRow(float gap)
    {
        var first = BoundsOf("first");
        var second = BoundsOf("second");
        Assert.Equal(gap, second.X - first.Max.X);
        Assert.Equal(first.Centre.Y, second.Centre.Y);
        Assert.Equal(720, first.Max.Y);

        // There is equal space on both sides. The screen is 1280 units wide.
        float spaceAtTheLeft = first.X;
        float spaceAtTheRight = 1280 - second.Max.X;
        Assert.Equal(spaceAtTheLeft, spaceAtTheRight);
    }
}
