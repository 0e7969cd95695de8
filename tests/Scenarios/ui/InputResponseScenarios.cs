namespace Orvane.Scenarios;

/// <summary>Checks that every window reacts to a player who keeps pressing keys after it has opened.</summary>
public sealed class InputResponseScenarios : EveryButton
{
    private const int PressesByEachDevice = 3;

    // A button usually opens its window three times by mouse and three times by key, and gets each rate once.
    private static readonly float[] PressesPerSecond = [1.5f, 2.5f, 5, 2, 3, 8];

    [Fact]
    public void Windows_react_to_keys_within_half_a_second_after_a_button_has_opened_them()
    {
        List<string> windowsWithoutReaction = [];
        int opened = 0;

        // Press every button of the town, the menus and their windows, by mouse and by key.
        ForEachButton(
            (firstButton, byKey) =>
            {
                var button = firstButton;
                for (int press = 0; press < PressesByEachDevice && button != null; press++)
                {
                    if (!TryOpen(button, byKey))
                        return;
                    float rate = PressesPerSecond[opened % PressesPerSecond.Length];
                    opened++;

                    // Tutorials and training fights ignore Escape, and continue with Enter.
                    bool hasReacted = PressUntilReaction(Key.Escape, rate) || PressUntilReaction(Key.Enter, rate);
                    if (!hasReacted)
                    {
                        string device = byKey ? "key" : "mouse";
                        windowsWithoutReaction.Add($"{place}: {button.Name} by {device}, then {rate} presses a second");
                    }

                    button = FindAgain(button.Name);
                }
            }
        );
        Assert.True(windowsWithoutReaction.Count == 0, string.Join('\n', windowsWithoutReaction));

        // Make sure that the test has found the windows of the game.
        Assert.InRange(opened, 600, 6000);
    }

    /// <summary>
    /// Presses the key repeatedly. Returns true as soon as the game reacts, and false if it has ignored a press that
    /// came later than half a second after the window has opened.
    /// </summary>
    private bool PressUntilReaction(Key key, float pressesPerSecond)
    {
        string oldScene = Scenes.Current;
        var oldWindow = player.FrontPopup;
        float openedAt = oldWindow?.Since ?? player.Ask(() => Time.UnscaledNow);
        float secondsOpen = 0;
        while (secondsOpen < SecondsToReact)
        {
            player.WaitFrames((int)(60 / pressesPerSecond) - 2);
            secondsOpen = player.Ask(() => Time.UnscaledNow) - openedAt;

            var oldTexts = player.Texts;
            player.Press(key);
            if (IsLoading || Scenes.Current != oldScene || player.FrontPopup != oldWindow)
                return true;

            // Enter may also turn a page.
            if (key == Key.Enter && !player.Texts.SequenceEqual(oldTexts))
                return true;
        }

        return false;
    }
}
