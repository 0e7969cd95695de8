namespace Orvane.Desktop.Tests;

public sealed class GamepadsTests
{
    private static readonly PadState Rest = default;

    [Fact]
    public void A_worn_stick_that_trembles_on_the_table_is_no_hand_and_one_that_is_let_go_comes_to_rest()
    {
        using var game = new TestClient();
        var (pads, feed) = (new Gamepads(), game.Feed);
        Assert.Equal([0, 0, 0, 0.5f, 0.35f, 0, 0], new[] { 0.29f, 0.32f, 0.35f, 0.5f, 0.35f, 0.29f, 0.35f }.Select(push =>
        {
            pads.Feed(feed, [new PadState(new Vector2(push, 0), Vector2.Zero, 0)], listens: true);
            return feed.Stick.X;
        }));
    }

    [Fact]
    public void Whichever_gamepad_is_used_is_heard_and_one_that_falls_out_holds_nothing()
    {
        using var game = new TestClient();
        var (pads, feed) = (new Gamepads(), game.Feed);
        var pushed = new PadState(Vector2.UnitX, Vector2.Zero, Gamepads.BitOf(Key.PadWest));

        Step(new PadState(new Vector2(0.2f), Vector2.Zero, 0), null);
        Assert.Equal((Vector2.Zero, false), (feed.Stick, Input.AnyWentDown));
        Step(Rest, pushed);
        Assert.Equal((Vector2.UnitX, true, false), (feed.Stick, Input.IsHeld("Attack"), pads.HasLost));
        Step(Rest, null);
        Assert.Equal((Vector2.Zero, false, true), (feed.Stick, Input.IsHeld("Attack"), pads.HasLost));
        Step(pushed, null);
        Assert.Equal((true, false), (Input.IsHeld("Attack"), pads.HasLost));

        pads.Feed(feed, [pushed, null], listens: false);
        game.Step();
        Assert.Equal((Vector2.Zero, false), (feed.Stick, Input.IsHeld("Attack")));

        void Step(params PadState?[] states)
        {
            pads.Feed(feed, states, listens: true);
            game.Step();
        }
    }
}
