namespace Orvane.Scenarios;

// Contains fights in which the player uses only the keyboard.
public partial class Player
{
    /// <summary>
    /// Turns on automatic play with its key, and waits until the condition is true. Without a condition, waits for the
    /// result window.
    /// </summary>
    public Player TurnOnAutoPlayAndFight(Func<bool>? until = null)
    {
        WaitFor(
            () =>
            {
                if (HeroRecord.a_eAutoType == KQ_AutoPlayType.use_active)
                    return true;

                // Each press changes to the next mode.
                Press(Key.T);
                return false;
            },
            secondsPerFrame: FightFrameSeconds,
            what: "automatic play"
        );
        return Watch(until, seconds: 400);
    }

    /// <summary>
    /// Controls the hero by keyboard, drinks potions at low health and closes messages until the stage is won.
    /// </summary>
    public Player FightByHand()
    {
        Fight(new Hands(this));
        Assert.True(HasWonStage, "The hero has died");
        Wait(3);
        return this;
    }

    /// <summary>
    /// Lets the simulated hands play and close messages until the condition is true. Without a condition, they stop
    /// when a result window opens.
    /// </summary>
    /// <param name="hands">Decides which keys are pressed.</param>
    /// <param name="byPad">True to press the buttons of a gamepad instead of keys.</param>
    /// <param name="onMessage">Runs whenever a message is open, before it is closed.</param>
    public void Fight(Hands hands, bool byPad = false, Action? onMessage = null, Func<bool>? until = null)
    {
        float end = InGame(() => Time.UnscaledNow) + 400;
        while (!(until?.Invoke() ?? HasResultWindow))
        {
            if (Time.UnscaledNow > end)
                Fail("The fight does not end");
            if (Scenes.Find<KQ_MessageCtrl>() != null)
            {
                onMessage?.Invoke();
                Press(byPad ? Key.PadSouth : Key.Enter);
            }

            var keys = hands.Press();
            if (byPad)
                keys = keys.ConvertAll(GetPadButton);
            keys.ForEach(InputQueue.KeyDown);
            Step(6, FightFrameSeconds);
            keys.ForEach(InputQueue.KeyUp);
        }
    }

    private static Key GetPadButton(Key key) =>
        key switch
        {
            Key.W => Key.PadUp,
            Key.A => Key.PadLeft,
            Key.S => Key.PadDown,
            Key.D => Key.PadRight,
            Key.J => Key.PadWest,
            Key.Digit1 => Key.PadNorth,
            Key.Digit2 => Key.PadEast,
            Key.Digit3 => Key.PadLeftShoulder,
            Key.Space => Key.PadSouth,
            Key.Q => Key.PadLeftTrigger,
            _ => throw new ArgumentOutOfRangeException(nameof(key)),
        };
}
