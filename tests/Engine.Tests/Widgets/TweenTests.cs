namespace Orvane.Engine.Tests;

/// <summary>Tests tweens: animations that move, scale, turn or fade an object.</summary>
public class TweenTests : InterfaceTest
{
    [Theory]
    [InlineData(0.25f, 25)]
    [InlineData(3, 100)]
    public void A_tween_moves_its_object_evenly_and_leaves_it_at_the_end(float seconds, float expectedX)
    {
        var moved = MakeObjectThatMoves100UnitsInOneSecond();

        Player.Step(frames: 1, seconds);

        Assert.Equal(expectedX, moved.LocalPosition.X, 0.01f);
    }

    [Fact]
    public void A_tween_with_a_delay_starts_later()
    {
        var moved = MakeObjectThatMoves100UnitsInOneSecond("delay='0.5'");

        Player.Step(frames: 1, secondsPerFrame: 0.5f + 0.25f);

        Assert.Equal(25, moved.LocalPosition.X, 0.01f);
    }

    [Fact]
    public void A_tween_in_a_loop_begins_again_at_the_start()
    {
        var moved = MakeObjectThatMoves100UnitsInOneSecond("style='loop'");

        Player.Step(frames: 1, secondsPerFrame: 1.25f);

        Assert.Equal(25, moved.LocalPosition.X, 0.01f);
    }

    [Theory]
    // After one second, the object turns back. After two seconds, it is at the start and moves forward again.
    [InlineData(1.25f, 75)]
    [InlineData(2.25f, 25)]
    public void A_ping_pong_tween_moves_its_object_forward_and_back(float seconds, float expectedX)
    {
        var moved = MakeObjectThatMoves100UnitsInOneSecond("style='pingPong'");

        Player.Step(frames: 1, seconds);

        Assert.Equal(expectedX, moved.LocalPosition.X, 0.01f);
    }

    /// <summary>Like physics, such a tween runs in fixed steps of 0.02 seconds.</summary>
    [Fact]
    public void A_tween_in_fixed_steps_moves_its_object_only_after_each_whole_step()
    {
        var moved = MakeObjectThatMoves100UnitsInOneSecond("inFixedStep='true'");

        // These are two whole steps, and half of the third one.
        Player.Step(frames: 1, secondsPerFrame: 0.05f);

        const float UnitsPerStep = 100 * 0.02f;
        Assert.Equal(2 * UnitsPerStep, moved.LocalPosition.X, 0.01f);
    }

    /// <summary>During a pause, the time scale is zero. Monsters must stop, but windows still open and close.</summary>
    [Fact]
    public void When_the_time_scale_is_zero_only_tweens_that_follow_it_stop()
    {
        Time.Scale = 0;
        Show(
            """
            <object id="window"><ScaleTween to="2" /></object>
            <object id="monster"><ScaleTween to="2" ignoresTimeScale="false" /></object>
            """
        );

        Player.Wait(1);

        // Only the window has grown to twice its size.
        Assert.Equal(2, Root.FindDescendant("window")!.LocalScale.X);
        Assert.Equal(1, Root.FindDescendant("monster")!.LocalScale.X);
    }

    [Fact]
    public void A_tween_can_turn_back_before_it_has_reached_its_end()
    {
        var tween = ShowSpriteThatFadesInWithinOneSecond();

        tween.PlayForward();
        Player.Step(frames: 1, secondsPerFrame: 0.75f);
        tween.PlayBackward();
        Player.Step(frames: 1, secondsPerFrame: 0.25f);

        // The sprite has faded in for three quarters of a second, and out for one quarter.
        Assert.Equal(0.5f, Get<Sprite>("sprite").Alpha, 0.001f);
    }

    [Fact]
    public void A_tween_reports_its_end_after_each_play()
    {
        // At its end, this tween adds "finished" to the log.
        var tween = ShowSpriteThatFadesInWithinOneSecond();

        tween.PlayForward();
        Player.Wait(2);
        Assert.Equal("finished", TakeRecordedEvents());

        tween.Restart();
        Player.Wait(2);
        Assert.Equal("finished", TakeRecordedEvents());
    }

    [Fact]
    public void A_tween_that_turns_back_reports_its_end_only_when_it_is_back_at_the_start()
    {
        var tween = ShowSpriteThatFadesInWithinOneSecond();
        tween.PlayForward();
        Player.Wait(0.5f);

        tween.PlayBackward();
        Assert.Equal("", TakeRecordedEvents());

        Player.Wait(2);
        Assert.Equal("finished", TakeRecordedEvents());

        // A tween disables itself at its end.
        Assert.False(tween.Enabled);
    }

    [Fact]
    public void A_tween_that_has_played_backward_can_restart_forward()
    {
        var tween = ShowSpriteThatFadesInWithinOneSecond();
        tween.PlayForward();
        Player.Wait(0.5f);
        tween.PlayBackward();
        Player.Wait(2);

        tween.Restart();
        Player.Wait(2);

        // The restart has not played backward again, so the sprite is visible.
        Assert.Equal(1, Get<Sprite>("sprite").Alpha);
    }

    [Fact]
    public void A_callback_can_be_limited_to_the_first_end_of_a_tween()
    {
        // At each end, this tween adds "finished" to the log. Only the first time, it also adds "onlyOnce".
        var tween = ShowSpriteThatFadesInWithinOneSecond();
        tween.Finished.Add(new Callback(Root.Get<EventLog>()!, "Add", "onlyOnce") { Once = true });

        tween.PlayForward();
        Player.Wait(2);
        Assert.Equal("finished onlyOnce", TakeRecordedEvents());

        tween.Restart();
        Player.Wait(2);
        Assert.Equal("finished", TakeRecordedEvents());
    }

    /// <summary>A tween player plays several tweens together.</summary>
    [Fact]
    public void A_tween_player_reports_its_end_when_its_longest_tween_has_ended()
    {
        // The tween player activates the stage and enables its tweens. It does not wait for loops, which never end.
        Show(
            """
            <object id="player">
              <TweenPlayer target="#stage" group="1" includesChildren="true" finished="#log.Add(finished)" />
            </object>
            <object id="stage" active="false">
              <ScaleTween group="1" duration="0.2" enabled="false" />
              <object id="longest"><MoveTween group="1" duration="1" enabled="false" /></object>
              <object id="endless"><TurnTween group="1" style="loop" enabled="false" /></object>
            </object>
            """
        );

        Get<TweenPlayer>("player").PlayForward();
        Player.Wait(0.9f);
        Assert.Equal("", TakeRecordedEvents());

        Player.Wait(0.5f);
        Assert.Equal("finished", TakeRecordedEvents());
    }

    [Fact]
    public void A_tween_player_neither_plays_tweens_of_other_groups_nor_waits_for_them()
    {
        // The tween player has group 1. It enables the tweens that it plays.
        Show(
            """
            <object id="player">
              <TweenPlayer target="#stage" group="1" includesChildren="true" finished="#log.Add(finished)" />
            </object>
            <object id="stage">
              <object id="group1"><MoveTween group="1" to="9 0 0" duration="1" enabled="false" /></object>
              <object id="group2"><MoveTween group="2" to="9 0 0" duration="5" enabled="false" /></object>
            </object>
            """
        );

        Get<TweenPlayer>("player").PlayForward();
        Player.Wait(1.5f);

        Assert.Equal("finished", TakeRecordedEvents());
        Assert.Equal(9, Root.FindDescendant("group1")!.LocalPosition.X);
        Assert.Equal(0, Root.FindDescendant("group2")!.LocalPosition.X);
    }

    [Fact]
    public void A_panel_slides_in_whenever_it_is_shown()
    {
        Show("""<sprite id="panel" at="right -16 0" size="100" motion="slideIn right" />""");
        Player.Wait(1);
        float finalX = BoundsOf("panel").X;

        Disappear("panel");
        Appear("panel");

        // The panel begins further to the right, and is invisible at first.
        const float SlidingDistance = 24;
        Assert.Equal(finalX + SlidingDistance, BoundsOf("panel").X);
        Assert.Equal(0, Get<Sprite>("panel").Alpha);

        Player.Wait(1);
        Assert.Equal(finalX, BoundsOf("panel").X);
        Assert.Equal(1, Get<Sprite>("panel").Alpha);
    }

    [Fact]
    public void A_panel_that_slides_in_reports_each_time_when_it_has_arrived()
    {
        Show("""<sprite id="panel" at="right -16 0" size="100" motion="slideIn right" moved="#log.Add(arrived)" />""");
        Player.Wait(1);
        Assert.Equal("arrived", TakeRecordedEvents());

        Disappear("panel");
        Appear("panel");
        Player.Wait(1);
        Assert.Equal("arrived", TakeRecordedEvents());
    }

    [Fact]
    public void A_panel_that_slides_in_while_the_window_is_resized_ends_at_the_new_edge_of_the_window()
    {
        // In the end, the panel is 16 units from the right edge.
        Show("""<sprite id="panel" at="right -16 0" size="100" motion="slideIn right" />""");

        // The panel has just begun to slide in, towards the old edge.
        const int NewWidth = 1480;
        Screen.Resize(NewWidth, 720);
        Player.Wait(1);

        Assert.Equal(NewWidth - 16, BoundsOf("panel").Max.X);
    }

    private SceneObject MakeObjectThatMoves100UnitsInOneSecond(string settings = "") =>
        Player.CreateFromLayout(
            $"""<object><MoveTween to="100 0 0" duration="1" ease="linear" {settings} /></object>"""
        );

    private FadeTween ShowSpriteThatFadesInWithinOneSecond()
    {
        Show(
            """
            <sprite id="sprite">
              <FadeTween duration="1" ease="linear" enabled="false" finished="#log.Add(finished)" />
            </sprite>
            """
        );
        return Get<FadeTween>("sprite");
    }
}
