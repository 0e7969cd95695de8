namespace Orvane.Desktop.Tests;

public sealed class GamepadsTests : IDisposable
{
    private static readonly GamepadState? Disconnected = null;
    private static readonly GamepadState Untouched = default;

    private static readonly GamepadState Attacking = new(Vector2.Zero, Vector2.Zero, Gamepads.BitOf(Key.PadWest));

    private readonly TestClient game = new();
    private readonly Gamepads gamepads = new();

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Old sticks don't return to the exact middle. With a single limit, the hero would start and stop all the time if
    /// the stick was close to it.
    /// </summary>
    [Fact]
    public void A_stick_counts_as_pushed_from_40_percent_on_until_it_is_below_30_percent()
    {
        // The stick has not been pushed far enough yet.
        Assert.Equal(0, PushStick(0.29f));
        Assert.Equal(0, PushStick(0.35f));

        // Once it counts as pushed, it may come back a little.
        Assert.Equal(0.5f, PushStick(0.5f));
        Assert.Equal(0.35f, PushStick(0.35f));

        // Now it has been released, so 35 percent are too little again.
        Assert.Equal(0, PushStick(0.29f));
        Assert.Equal(0, PushStick(0.35f));

        float PushStick(float push)
        {
            Update(new GamepadState(Left: new Vector2(push, 0), Right: Vector2.Zero, Buttons: 0));
            return game.InputQueue.Stick.X;
        }
    }

    /// <summary>Any key can end a cutscene, but an old stick that nobody touches must not do so.</summary>
    [Fact]
    public void A_stick_that_is_slightly_off_the_middle_does_not_count_as_a_pressed_key()
    {
        // A stick that is pushed to its edge has a distance of 1 from the middle.
        Update(new GamepadState(Left: new Vector2(0.2f), Right: Vector2.Zero, Buttons: 0));

        Assert.False(Input.WasAnyPressed);
    }

    [Fact]
    public void Every_button_of_a_gamepad_reaches_the_game()
    {
        foreach (var button in Enum.GetValues<Key>().Where(key => key >= Key.PadSouth))
        {
            Update(Untouched with { Buttons = Gamepads.BitOf(button) });
            Assert.True(Input.WasAnyPressed, $"{button} does nothing.");
        }
    }

    [Fact]
    public void Players_can_use_any_of_the_connected_gamepads()
    {
        // The player attacks with the second gamepad, and then with the first.
        Update(Untouched, Attacking);
        Assert.True(Input.IsHeld("Attack"));

        Update(Attacking, Untouched);
        Assert.True(Input.IsHeld("Attack"));
    }

    [Fact]
    public void Disconnecting_a_gamepad_releases_its_buttons_and_its_stick()
    {
        var runningAndAttacking = Attacking with { Left = Vector2.UnitX };
        Update(runningAndAttacking);
        Assert.Equal(Vector2.UnitX, game.InputQueue.Stick);

        Update(Disconnected);

        Assert.Equal(Vector2.Zero, game.InputQueue.Stick);
        Assert.False(Input.IsHeld("Attack"));
    }

    /// <summary>Without their gamepad, players can't control the game, so it can pause.</summary>
    [Fact]
    public void The_game_notices_if_the_gamepad_that_was_used_last_is_disconnected()
    {
        Update(Untouched, Attacking);
        Assert.False(gamepads.IsLastUsedDisconnected);

        Update(Untouched, Disconnected);
        Assert.True(gamepads.IsLastUsedDisconnected);

        // The player continues with the other gamepad.
        Update(Attacking, Disconnected);
        Assert.False(gamepads.IsLastUsedDisconnected);
    }

    [Fact]
    public void Gamepads_are_ignored_while_another_window_has_the_keyboard()
    {
        var runningAndAttacking = Attacking with { Left = Vector2.UnitX };
        Update(runningAndAttacking);

        // The player still holds the stick and the button, but has switched to another window.
        gamepads.UpdateInput(game.InputQueue, [runningAndAttacking], hasFocus: false);
        game.Step();

        Assert.Equal(Vector2.Zero, game.InputQueue.Stick);
        Assert.False(Input.IsHeld("Attack"));
    }

    /// <summary>Passes the state of each gamepad on to the game, and runs a frame.</summary>
    private void Update(params GamepadState?[] states)
    {
        gamepads.UpdateInput(game.InputQueue, states, hasFocus: true);
        game.Step();
    }
}
