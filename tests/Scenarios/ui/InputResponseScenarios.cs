namespace Orvane.Scenarios;

/// <summary>Checks that every window reacts to a player who keeps pressing keys after it has opened.</summary>
public sealed class InputResponseScenarios : EveryButton
{
    private const int PressesByEachHand = 3;

    // Key presses per second. A button usually opens its window three times by mouse and three times by key, and gets
    // each rate once.
    private static readonly float[] StrokesPerSecond = [1.5f, 2.5f, 5, 2, 3, 8];

    [Fact]
    public void Windows_react_to_keys_within_half_a_second_after_a_button_has_opened_them()
    {
        List<string> deaf = [];
        int opened = 0;
        TryAll(
            (button, byKey) =>
            {
                for (int press = 0; press < PressesByEachHand && button.Owner != null && Opens(button, byKey); press++)
                {
                    float rate = StrokesPerSecond[opened++ % StrokesPerSecond.Length];
                    if (!Hears(Key.Escape, rate) && !Hears(Key.Enter, rate))
                    {
                        deaf.Add(
                            $"{place}: {button.Name} by {(byKey ? "key" : "mouse")}, then {rate} strokes a second"
                        );
                    }
                    button = FindAgain(button.Name);
                }
            }
        );
        Assert.True(deaf.Count == 0, string.Join('\n', deaf));
        Assert.InRange(opened, 600, 6000);
    }

    /// <summary>
    /// Presses the key repeatedly until the game reacts, or until it has ignored a press that came late enough.
    /// </summary>
    private bool Hears(Key key, float rate)
    {
        var (scene, window) = (Scenes.Current, player.FrontPopup);
        float since = window?.Since ?? player.Ask(() => Time.UnscaledNow);
        for (float seconds = 0; seconds < SecondsToHear; )
        {
            player.WaitFrames((int)(60 / rate) - 2);
            seconds = player.Ask(() => Time.UnscaledNow) - since;

            // Tutorials and training fights ignore Escape, and continue with Enter.
            var texts = player.Texts;
            player.Press(key);
            if (
                IsLoading
                || Scenes.Current != scene
                || player.FrontPopup != window
                || (key == Key.Enter && !player.Texts.SequenceEqual(texts))
            )
            {
                return true;
            }
        }

        return false;
    }
}
