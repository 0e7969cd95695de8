namespace Orvane.Engine.Tests;

/// <summary>Tests tweens: animations that move, scale, turn or fade an object.</summary>
public class TweenTests : InterfaceTest
{
    [Theory]
    [InlineData("", 0.25f, 25)]
    // After its end, a tween leaves the object where it is.
    [InlineData("", 3, 100)]
    [InlineData("delay='0.5'", 0.5f + 0.25f, 25)]
    // A loop begins again at the start, and "pingPong" goes back and forth.
    [InlineData("style='loop'", 1.25f, 25)]
    [InlineData("style='pingPong'", 1.25f, 75)]
    [InlineData("style='pingPong'", 2.25f, 25)]
    // Fixed steps take 0.02 seconds each, and the last one has not been completed.
    [InlineData("inFixedStep='true'", 0.25f, 24)]
    public void A_tween_that_moves_100_units_in_one_second_is_in_the_right_place_at_any_time(
        string settings,
        float secondsAfterStart,
        float expectedX
    )
    {
        var moved = Player.Make(
            $"""<object><MoveTween to="100 0 0" duration="1" ease="linear" {settings} /></object>"""
        );

        Player.Step(frames: 1, secondsAfterStart);

        Assert.Equal(expectedX, moved.LocalPosition.X, 0.01f);
    }

    [Fact]
    public void A_time_scale_of_zero_stops_only_tweens_that_respect_it()
    {
        // The game stands still, but its windows must still open and close.
        Time.Scale = 0;
        Show(
            """
            <object id="ordinary"><ScaleTween to="2" /></object>
            <object id="stopped"><ScaleTween to="2" ignoresTimeScale="false" /></object>
            """
        );

        Player.Wait(1);

        Assert.Equal(2, Root.FindDescendant("ordinary")!.LocalScale.X);
        Assert.Equal(1, Root.FindDescendant("stopped")!.LocalScale.X);
    }

    [Fact]
    public void A_tween_can_turn_back_before_it_has_reached_its_end()
    {
        var tween = ShowSpriteThatFadesInWithinOneSecond();

        tween.PlayForward();
        Player.Step(frames: 1, seconds: 0.75f);
        tween.PlayBackward();
        Player.Step(frames: 1, seconds: 0.25f);

        // The sprite has faded in for three quarters of a second, and out for one quarter.
        Assert.Equal(0.5f, The<Sprite>("sprite").Alpha, 0.001f);
    }

    [Fact]
    public void A_tween_reports_its_end_after_each_play_and_then_rests()
    {
        var tween = ShowSpriteThatFadesInWithinOneSecond();
        // This callback runs only when the tween ends for the first time.
        tween.Finished.Add(new Callback(Root.Get<EventLog>()!, "Add", "onlyOnce") { Once = true });

        // Turning back in the middle is no end.
        tween.PlayForward();
        Player.Wait(0.5f);
        tween.PlayBackward();
        Player.Wait(2);
        Assert.Equal("finished onlyOnce", TakeLog());
        Assert.False(tween.Enabled);

        tween.Restart();
        Player.Wait(2);
        Assert.Equal("finished", TakeLog());
        Assert.Equal(1, The<Sprite>("sprite").Alpha);
    }

    [Fact]
    public void A_tween_player_reports_its_end_when_the_last_tween_of_its_group_has_ended()
    {
        // The longest tween of group 1 takes one second. A loop never ends, so the player does not wait for it.
        Show(
            """
            <object id="player">
              <TweenPlayer target="#stage" group="1" includesChildren="true" finished="#log.Add(finished)" />
            </object>
            <object id="stage" active="false">
              <ScaleTween group="1" duration="0.2" enabled="false" />
              <object><MoveTween group="1" duration="1" enabled="false" /></object>
              <object><TurnTween group="1" style="loop" enabled="false" /></object>
              <object id="otherGroup"><MoveTween to="9" duration="5" enabled="false" /></object>
            </object>
            """
        );

        The<TweenPlayer>("player").PlayForward();
        Player.Wait(0.9f);
        Assert.Equal("", TakeLog());

        Player.Wait(0.5f);
        Assert.Equal("finished", TakeLog());
        // This tween does not belong to group 1, so it has moved nothing.
        Assert.Equal(Vector3.Zero, Root.FindDescendant("otherGroup")!.LocalPosition);
    }

    [Fact]
    public void A_panel_slides_in_whenever_it_is_shown()
    {
        Show("""<sprite id="panel" at="right -16 0" size="100" motion="slideIn right" moved="#log.Add(moved)" />""");
        Player.Wait(1);
        // The panel has arrived at its place.
        float finalX = BoundsOf("panel").X;
        TakeLog();

        Disappear("panel");
        Appear("panel");
        // At first, the panel is invisible, and a little further to the right.
        Assert.Equal(finalX + 24, BoundsOf("panel").X);
        Assert.Equal(0, The<Sprite>("panel").Alpha);

        Player.Wait(1);
        Assert.Equal(finalX, BoundsOf("panel").X);
        Assert.Equal(1, The<Sprite>("panel").Alpha);
        Assert.Equal("moved", TakeLog());
    }

    [Fact]
    public void A_panel_that_slides_in_while_the_window_is_resized_ends_at_its_anchor()
    {
        Show("""<sprite id="panel" at="right -16 0" size="100" motion="slideIn right" />""");

        // The panel has just begun to slide in.
        Screen.Resize(1480, 720);
        Player.Wait(1);

        Assert.Equal(1480 - 16, BoundsOf("panel").Max.X);
    }

    private FadeTween ShowSpriteThatFadesInWithinOneSecond()
    {
        Show(
            """
            <sprite id="sprite">
              <FadeTween duration="1" ease="linear" enabled="false" finished="#log.Add(finished)" />
            </sprite>
            """
        );
        return The<FadeTween>("sprite");
    }
}
