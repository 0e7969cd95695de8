namespace Orvane.Scenarios;

/// <summary>Whatever a button opens must hear a player who strikes on.</summary>
public sealed class HasteScenarios : EveryButton
{
    private static readonly float[] StrokesPerSecond = [1.5f, 2, 2.5f, 3, 5, 8];

    /// <param name="turn">Each button is pressed at another rate in each turn.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Whatever_a_button_opens_hears_the_keys_within_half_a_second(int turn)
    {
        List<string> deaf = [];
        int opened = 0;
        TryAll((button, byKey) =>
        {
            if (!Opens(button, byKey))
                return;
            float rate = StrokesPerSecond[(2 * turn + opened++) % StrokesPerSecond.Length];
            if (!Hears(Key.Escape, rate) && !Hears(Key.Enter, rate))
                deaf.Add($"{place}: {button.Name} by {(byKey ? "key" : "mouse")}, then {rate} strokes a second");
        });
        Assert.True(deaf.Count == 0, string.Join('\n', deaf));
        Assert.InRange(opened, 200, 2000);
    }

    /// <summary>Strikes on until something comes of it, or until a stroke has been lost that was late enough.</summary>
    private bool Hears(Key key, float rate)
    {
        var (scene, window) = (Scenes.Current, player.Front);
        float since = window?.Since ?? player.Ask(() => Time.Running);
        for (float seconds = 0; seconds < SecondsToHear;)
        {
            player.Step((int)(60 / rate) - 2);
            seconds = player.Ask(() => Time.Running) - since;

            // A lesson and a training turn Escape away, and Enter leads on in them.
            var texts = player.Texts;
            player.Press(key);
            if (IsLoading || Scenes.Current != scene || player.Front != window
                || (key == Key.Enter && !player.Texts.SequenceEqual(texts)))
                return true;
        }

        return false;
    }
}
