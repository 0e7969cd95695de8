namespace Orvane.Scenarios;

// Contains fights in which the player uses only the keyboard.
public partial class Player
{
    /// <summary>
    /// Turns on automatic play, and waits until the condition is true. Without a condition, waits for the result
    /// window.
    /// </summary>
    public Player FightByItself(Func<bool>? until = null)
    {
        var hero = Account.GetCharacterDB()!;
        WaitFor(
            () => hero.a_eAutoType == KQ_AutoPlayType.use_active || Switch(),
            seconds: FightFrame,
            what: "automatic play"
        );
        return Watch(until, seconds: 400);

        bool Switch()
        {
            Press(Key.T);
            return false;
        }
    }

    /// <summary>
    /// Controls the hero by keyboard, drinks potions at low health and closes messages until the stage is won.
    /// </summary>
    public Player FightByHand()
    {
        Fight(new Hands(this));
        Assert.InRange(Stage.a_vResultUI!.a_eResult, KQ_StageResult.Perfect, KQ_StageResult.NotBad);
        Wait(3);
        return this;
    }

    /// <summary>Lets the simulated hands play and close messages until a result window opens.</summary>
    public void Fight(Hands hands, bool byPad = false, Action? read = null)
    {
        for (float end = Ask(() => Time.UnscaledNow) + 400; !Stage.a_vResultUI.Exists(); )
        {
            if (Time.UnscaledNow > end)
                Fail("The fight does not end");
            if (Scenes.Find<KQ_MessageCtrl>() != null)
            {
                read?.Invoke();
                Press(byPad ? Key.PadSouth : Key.Enter);
            }

            var keys = hands.Press();
            if (byPad)
                keys = keys.ConvertAll(OnPad);
            keys.ForEach(Feed.KeyDown);
            Step(6, FightFrame);
            keys.ForEach(Feed.KeyUp);
        }
    }

    private static Key OnPad(Key key) =>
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
