namespace Orvane.Desktop.Tests;

public sealed class GamepadsTests
{
    private static readonly GamepadState Rest = default;

    [Fact]
    public void A_drifting_stick_is_ignored_and_a_released_stick_returns_to_rest()
    {
        using var game = new TestClient();
        var (pads, queue) = (new Gamepads(), game.Feed);
        Assert.Equal(
            [0, 0, 0, 0.5f, 0.35f, 0, 0],
            new[] { 0.29f, 0.32f, 0.35f, 0.5f, 0.35f, 0.29f, 0.35f }.Select(push =>
            {
                pads.UpdateInput(queue, [new GamepadState(new Vector2(push, 0), Vector2.Zero, 0)], hasFocus: true);
                return queue.Stick.X;
            })
        );
    }

    [Fact]
    public void Any_connected_gamepad_can_be_used_and_a_disconnected_one_holds_no_buttons()
    {
        using var game = new TestClient();
        var (pads, queue) = (new Gamepads(), game.Feed);
        var pushed = new GamepadState(Vector2.UnitX, Vector2.Zero, Gamepads.BitOf(Key.PadWest));

        Step(new GamepadState(new Vector2(0.2f), Vector2.Zero, 0), null);
        Assert.Equal((Vector2.Zero, false), (queue.Stick, Input.WasAnyPressed));
        Step(Rest, pushed);
        Assert.Equal((Vector2.UnitX, true, false), (queue.Stick, Input.IsHeld("Attack"), pads.IsLastUsedDisconnected));
        Step(Rest, null);
        Assert.Equal((Vector2.Zero, false, true), (queue.Stick, Input.IsHeld("Attack"), pads.IsLastUsedDisconnected));
        Step(pushed, null);
        Assert.Equal((true, false), (Input.IsHeld("Attack"), pads.IsLastUsedDisconnected));

        pads.UpdateInput(queue, [pushed, null], hasFocus: false);
        game.Step();
        Assert.Equal((Vector2.Zero, false), (queue.Stick, Input.IsHeld("Attack")));

        void Step(params GamepadState?[] states)
        {
            pads.UpdateInput(queue, states, hasFocus: true);
            game.Step();
        }
    }
}
