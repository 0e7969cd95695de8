namespace Orvane.Engine.Tests;

public class WidgetLayoutTests : InterfaceTest
{
    [Theory]
    [InlineData("""at="16 88" size="100 50" """, 1280, 720, 16, 88, 100, 50)]
    [InlineData("""at="bottom-right -24 -16" size="100 50" """, 1280, 720, 1156, 654, 100, 50)]
    [InlineData("""at="bottom-right -24 -16" size="100 50" """, 3360, 1440, 1556, 654, 100, 50)]
    [InlineData("""at="bottom-right -24 -16" size="100 50" """, 1024, 768, 1156, 894, 100, 50)]
    [InlineData("""at="top 0 8" size="-32 72" """, 1680, 720, 16, 8, 1648, 72)]
    [InlineData("""at="left" size="200 fill" """, 1024, 768, 0, 0, 200, 960)]
    public void A_widget_is_anchored_to_the_real_screen_size(
        string place,
        int windowWidth,
        int windowHeight,
        int x,
        int y,
        int width,
        int height
    )
    {
        Show($"""<object><sprite id="it" {place}/></object>""");
        Screen.Resize(windowWidth, windowHeight);
        Player.Step();
        Assert.Equal(new Rect(x, y, width, height), BoundsOf("it"));
    }

    [Fact]
    public void An_anchored_widget_keeps_offsets_set_by_code_and_its_edge_when_resized()
    {
        Show("""<sprite id="board" at="top-right" size="100" />""");
        Root.FindDescendant("board")!.LocalPosition += new Vector3(0, -50, 0);
        The<Widget>("board").Size = new Vector2(200, 300);
        Screen.Resize(1480, 720);
        Player.Step();
        Assert.Equal(new Rect(1280, 50, 200, 300), BoundsOf("board"));
    }

    [Fact]
    public void Anchored_edges_follow_a_target_elsewhere_in_the_tree()
    {
        Show(
            """
            <object at="100 100"><sprite id="target" at="0 0" size="200 100" /></object><sprite id="rim" pivot="left" />
            """
        );
        The<Widget>("rim").AnchorEdges(Root.FindDescendant("target")!, left: -10, bottom: -20, right: 30, top: 40);
        Root.FindDescendant("target")!.LocalPosition += new Vector3(5, 0, 0);
        Player.Step();
        Assert.Equal(new Rect(95, 60, 240, 160), BoundsOf("rim"));
    }

    [Fact]
    public void A_grid_skips_inactive_and_destroyed_children_and_can_sort_them()
    {
        Show(
            """
            <grid id="grid" at="10 10" cell="60 70" columns="2">
              <sprite id="a" size="50" /><sprite id="off" size="50" active="false" /><sprite id="b" size="50" />
              <sprite id="c" size="50" /><sprite id="d" size="50" />
            </grid>
            """
        );
        Assert.Equal((new Vector2(70, 10), new Vector2(10, 80)), (BoundsOf("b").Min, BoundsOf("c").Min));
        Root.FindDescendant("d")!.Destroy();
        The<Grid>("grid").Compare = (left, right) => string.CompareOrdinal(right.Name, left.Name);
        The<Grid>("grid").RepositionNow();
        Assert.Equal((new Vector2(10, 10), new Vector2(10, 80)), (BoundsOf("c").Min, BoundsOf("a").Min));
    }

    [Fact]
    public void A_centred_table_follows_the_sizes_of_its_children()
    {
        Show(
            """
            <table at="bottom" columns="0" gap="20"><sprite id="a" size="100 40" /><sprite id="b" size="60 20" />
            </table>
            """
        );
        Assert.Equal((new Rect(550, 680, 100, 40), new Rect(670, 690, 60, 20)), (BoundsOf("a"), BoundsOf("b")));
        The<Widget>("a").Width = 200;
        Player.Step();
        Assert.Equal(720, BoundsOf("b").X);
    }

    [Fact]
    public void A_window_fits_its_content_and_its_buttons_close_up_when_one_is_hidden()
    {
        Show(
            """
            <window id="window" width="600" motion="none">
              <sprite at="top 0 40" size="-48 100" />
              <foot><button id="no" size="100 56" /><button id="yes" size="200 56" /><button id="off" active="false" />
              </foot>
            </window>
            """
        );
        Assert.Equal(new Rect(340, 242, 600, 236), BoundsOf("window"));
        Assert.Equal((new Rect(482, 398, 100, 56), new Rect(598, 398, 200, 56)), (BoundsOf("no"), BoundsOf("yes")));
        Root.FindDescendant("no")!.SetActive(false);
        Player.Step();
        Assert.Equal(540, BoundsOf("yes").X);
    }

    [Theory]
    [InlineData("""<label style="huge" />""", "There is no text style \"huge\": write one of")]
    [InlineData("""<sprite at="middle 0 0" />""", "There is no point \"middle\"")]
    [InlineData("""<list at="middle 0 0" columns="2" emptyKey="none" />""", "There is no point \"middle\"")]
    [InlineData("""<button size="wide 3" />""", "\"wide\" is no number")]
    [InlineData("""<window caption="x" />""", "<window> has no \"caption\"")]
    public void An_invalid_layout_shorthand_is_reported_with_its_line_and_the_rest_is_built(
        string wrong,
        string message
    )
    {
        Player.ExpectError($"made(2): {message}");
        Show($"\n{wrong}\n<label text=\"Still here\" />");
        Assert.Equal(["Still here"], Player.Texts);
    }
}
