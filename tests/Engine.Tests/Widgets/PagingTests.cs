namespace Orvane.Engine.Tests;

public sealed class PagingTests : InterfaceTest
{
    private ScrollView View => The<ScrollView>("strip");

    [Theory]
    [InlineData(0, -30, 1)]
    [InlineData(1, 250, 0)]
    [InlineData(2, -30, 0)]
    [InlineData(0, 30, 2)]
    public void A_drag_turns_one_page_and_wraps_around_at_the_ends(int from, float by, int to)
    {
        Open("");
        View.ScrollTo(from * 200);
        TakeLog();

        Player.Drag("strip", new Vector2(by, 0));
        Player.Wait(1);

        Assert.Equal((to, to * 200f, "turned"), (View.Page, MathF.Round(View.Offset), TakeLog()));
    }

    [Fact]
    public void Pages_turn_automatically_only_while_nobody_touches_them_or_does_anything_else()
    {
        Open("turnsAfter='2'");
        Player.Feed.TouchDown(Vector2.Zero);
        Player.Step();
        Player.Feed.Move(new Vector2(60, 0));
        Player.Wait(3);
        Assert.True(View is { Page: 0, Offset: < -10 and > -60 });

        Player.Feed.TouchUp(Vector2.Zero);
        Player.Wait(3);
        Player.Feed.Move(new Vector2(0, 200));
        Player.Wait(1.5f);
        Player.Press(Key.A);
        Player.Wait(1.9f);
        Assert.Equal((0, 0f), (View.Page, MathF.Round(View.Offset)));
        Player.Wait(0.3f);
        Assert.Equal(1, View.Page);
    }

    private void Open(string more) =>
        Show(
            $"""
            <scroll id="strip" size="200 100" horizontal="true" pageLength="200" pageChanged="#log.Add(turned)" {more}>
              <object at="left" size="600 100" />
            </scroll>
            """
        );
}
