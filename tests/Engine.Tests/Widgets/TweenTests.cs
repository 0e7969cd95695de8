namespace Orvane.Engine.Tests;

public class TweenTests : InterfaceTest
{
    [Theory]
    [InlineData("", 0.25f, 25)]
    [InlineData("", 3, 100)]
    [InlineData("delay='0.5'", 0.75f, 25)]
    [InlineData("style='loop'", 1.25f, 25)]
    [InlineData("style='pingPong'", 1.25f, 75)]
    [InlineData("style='pingPong'", 2.25f, 25)]
    [InlineData("inFixedStep='true'", 0.25f, 24)]
    public void A_tween_has_the_right_position_at_any_time(string settings, float seconds, float x)
    {
        var moved = Player.Make(
            $"""<object><MoveTween to="100 0 0" duration="1" ease="linear" {settings} /></object>"""
        );
        Player.Step(1, seconds);
        Assert.Equal(x, moved.LocalPosition.X, 0.01f);
    }

    [Fact]
    public void A_time_scale_of_zero_stops_only_tweens_that_use_scaled_time()
    {
        Time.Scale = 0;
        Show(
            """
            <object id="a"><ScaleTween to="2" /></object><object id="b"><ScaleTween to="2" ignoresTimeScale="false" />
            </object>
            """
        );
        Player.Wait(1);
        Assert.Equal((2, 1), (Root.FindDescendant("a")!.LocalScale.X, Root.FindDescendant("b")!.LocalScale.X));
    }

    [Fact]
    public void A_tween_can_reverse_midway_and_reports_each_play_once()
    {
        Show(
            """
            <sprite id="it"><FadeTween duration="1" ease="linear" enabled="false" finished="#log.Add(end)" /></sprite>
            """
        );
        var tween = The<FadeTween>("it");
        tween.Finished.Add(new Callback(Root.Get<EventLog>()!, nameof(EventLog.Add), "once") { Once = true });
        tween.PlayForward();
        Player.Step(1, 0.75f);
        tween.PlayBackward();
        Player.Step(1, 0.25f);
        Assert.Equal(0.5f, The<Sprite>("it").Alpha, 0.001f);
        Player.Wait(2);
        Assert.Equal(("end once", false), (TakeLog(), tween.Enabled));
        tween.Restart();
        Player.Wait(2);
        Assert.Equal(("end", 1), (TakeLog(), The<Sprite>("it").Alpha));
    }

    [Fact]
    public void A_tween_player_waits_only_for_the_last_tween_of_its_group()
    {
        Show(
            """
            <object id="player"><TweenPlayer target="#stage" group="1" includesChildren="true"
                finished="#log.Add(done)" /></object>
            <object id="stage" active="false">
              <ScaleTween group="1" duration="0.2" enabled="false" />
              <object><MoveTween group="1" duration="1" enabled="false" />
              <TurnTween group="1" style="loop" enabled="false" /></object>
              <object id="other"><MoveTween to="9" duration="5" enabled="false" /></object>
            </object>
            """
        );
        The<TweenPlayer>("player").PlayForward();
        Player.Wait(0.9f);
        Assert.Equal("", TakeLog());
        Player.Wait(0.5f);
        Assert.Equal(("done", Vector3.Zero), (TakeLog(), Root.FindDescendant("other")!.LocalPosition));
    }

    [Fact]
    public void A_motion_plays_whenever_its_object_is_shown_and_ends_at_its_anchored_position()
    {
        Show("""<sprite id="column" at="right -16 0" size="100" motion="slideIn right" moved="#log.Add(in)" />""");
        var column = Root.FindDescendant("column")!;
        column.SetActive(false);
        column.SetActive(true);
        Assert.Equal((1188, 0), (BoundsOf("column").X, The<Sprite>("column").Alpha));
        Screen.Resize(1480, 720);
        Player.Wait(1);
        Assert.Equal((1364, 1, "in"), (BoundsOf("column").X, The<Sprite>("column").Alpha, TakeLog()));
    }
}
