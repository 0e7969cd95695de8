namespace Orvane.Engine.Tests;

/// <summary>
/// Tests a banner with three pages, numbered from 0. The player turns them by dragging the banner to the side.
/// </summary>
public sealed class PagingTests : InterfaceTest
{
    private const float PageWidth = 200;

    private ScrollView Banner => The<ScrollView>("banner");

    [Theory]
    // A drag to the left shows the next page, and a drag to the right the previous one.
    [InlineData(0, -30, 1)]
    [InlineData(2, -30, 0)]
    [InlineData(0, 30, 2)]
    // A longer drag turns no more than one page.
    [InlineData(1, 250, 0)]
    public void A_drag_turns_one_page_and_the_first_page_follows_the_last(
        int firstPage,
        float draggedDistance,
        int expectedPage
    )
    {
        // The banner has three pages, numbered from 0.
        ShowBanner();
        Banner.ScrollTo(firstPage * PageWidth);
        TakeLog();

        Player.Drag("banner", new Vector2(draggedDistance, 0));
        Player.Wait(1);

        Assert.Equal(expectedPage, Banner.Page);
        Assert.Equal(expectedPage * PageWidth, Banner.Offset, 0.5f);
        Assert.Equal("turned", TakeLog());
    }

    [Fact]
    public void Pages_turn_by_themselves_after_two_seconds()
    {
        ShowBanner("turnsAfter='2'");

        Player.Wait(1.9f);
        // Pages are numbered from 0, so this is still the first one.
        Assert.Equal(0, Banner.Page);

        Player.Wait(0.3f);
        Assert.Equal(1, Banner.Page);
    }

    [Fact]
    public void Pages_do_not_turn_by_themselves_while_a_finger_is_on_them()
    {
        ShowBanner("turnsAfter='2'");

        // Pull the banner a little to the side, and hold it there.
        Player.Feed.TouchDown(Vector2.Zero);
        Player.Step();
        Player.Feed.Move(new Vector2(60, 0));
        Player.Wait(3);

        // The banner has followed the finger a little, but it still shows the first page.
        Assert.Equal(0, Banner.Page);
        Assert.InRange(Banner.Offset, -60, -10);
    }

    [Fact]
    public void The_two_seconds_begin_again_when_the_player_does_something_else()
    {
        ShowBanner("turnsAfter='2'");

        Player.Wait(1.5f);
        // The key has no effect, but it shows that the player is busy.
        Player.Press(Key.A);
        Player.Wait(1.9f);
        Assert.Equal(0, Banner.Page);

        Player.Wait(0.3f);
        Assert.Equal(1, Banner.Page);
    }

    private void ShowBanner(string settings = "") =>
        Show(
            $"""
            <scroll id="banner" size="{PageWidth} 100" horizontal="true" pageLength="{PageWidth}"
                pageChanged="#log.Add(turned)" {settings}>
              <object at="left" size="600 100" />
            </scroll>
            """
        );
}
