namespace Orvane.Engine.Tests;

/// <summary>
/// Tests a banner with three pages, numbered from 0. The player turns them by dragging the banner to the side.
/// </summary>
public sealed class PagingTests : InterfaceTest
{
    private const float PageWidth = 200;

    // Distances by which the player drags the banner.
    private const float Short = 30;
    private const float MoreThanOnePage = 250;

    private ScrollView Banner => Get<ScrollView>("banner");

    [Theory]
    // The banner has the pages 0, 1 and 2. A drag to the left shows the next one.
    [InlineData(0, -Short, 1)]
    [InlineData(2, -Short, 0)]
    // A drag to the right shows the previous one.
    [InlineData(0, Short, 2)]
    // A long drag turns only one page, too.
    [InlineData(1, MoreThanOnePage, 0)]
    public void A_drag_turns_one_page_and_the_first_page_follows_the_last(
        int pageBefore,
        float draggedDistance,
        int expectedPage
    )
    {
        ShowBanner();
        Banner.ScrollTo(pageBefore * PageWidth);
        // Forget the turns until now.
        TakeRecordedEvents();

        Player.Drag("banner", new Vector2(draggedDistance, 0));
        Player.Wait(1);

        // The page is exactly in its place, and the banner has logged the turn once.
        Assert.Equal(expectedPage, Banner.Page);
        Assert.Equal(expectedPage * PageWidth, Banner.Offset, 0.5f);
        Assert.Equal("turned", TakeRecordedEvents());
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

        // Pull the banner a little to the right, and hold it there for more than two seconds.
        const float FingerDistance = 60;
        Player.InputQueue.TouchDown(Vector2.Zero);
        Player.Step();
        Player.InputQueue.Move(new Vector2(FingerDistance, 0));
        Player.Wait(3);

        // The banner still shows the first page, and is still pulled a little to the side.
        Assert.Equal(0, Banner.Page);
        float pulledDistance = -Banner.Offset;
        Assert.InRange(pulledDistance, 10, FingerDistance);
    }

    [Fact]
    public void Pages_turn_by_themselves_two_seconds_after_the_last_key_press()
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
