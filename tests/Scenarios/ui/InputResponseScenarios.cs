namespace Orvane.Scenarios;

/// <summary>Checks that every window reacts to a player who keeps pressing keys after it has opened.</summary>
public sealed class InputResponseScenarios : EveryButton
{
    /// <summary>How many keys players press per second in a window that they have opened by mouse.</summary>
    private static readonly float[] SpeedsAfterMouse = [1.5f, 2.5f, 5];

    /// <summary>How many keys players press per second in a window that they have opened by key.</summary>
    private static readonly float[] SpeedsAfterKey = [2, 3, 8];

    [Fact]
    public void Windows_react_to_keys_within_half_a_second_after_a_button_has_opened_them()
    {
        List<string> slowWindows = [];
        int openedWindows = 0;

        // Try every button of the town, the menus and their windows, first by mouse and then by key.
        ForEachButton(
            (button, byKey) =>
            {
                // Open the window of the button several times, and press keys there at a different speed each time.
                foreach (float pressesPerSecond in byKey ? SpeedsAfterKey : SpeedsAfterMouse)
                {
                    if (FindAgain(button.Name) is not { } sameButton || !TryOpen(sameButton, byKey))
                        return;
                    openedWindows++;
                    if (!ReactsInTime(pressesPerSecond))
                        slowWindows.Add($"{place}: {button.Name}, then {pressesPerSecond} presses per second");
                }
            }
        );
        Assert.True(slowWindows.Count == 0, string.Join('\n', slowWindows));

        // Make sure that the test has found the windows of the game.
        Assert.InRange(openedWindows, 600, 6000);
    }

    /// <summary>
    /// Presses Escape in the new window for half a second. Tutorials and training fights ignore it, so this also tries
    /// Enter.
    /// </summary>
    private bool ReactsInTime(float pressesPerSecond) =>
        PressUntilReaction(Key.Escape, pressesPerSecond) || PressUntilReaction(Key.Enter, pressesPerSecond);

    /// <summary>
    /// Presses the key repeatedly. Returns true as soon as the game reacts, and false if it has ignored a press that
    /// came later than half a second after the window has opened.
    /// </summary>
    private bool PressUntilReaction(Key key, float pressesPerSecond)
    {
        string oldScene = Scenes.Current;
        var oldWindow = player.FrontPopup;
        float openedAt = oldWindow?.Since ?? player.InGame(() => Time.UnscaledNow);
        float secondsOpen = 0;
        while (secondsOpen < SecondsToReact)
        {
            player.WaitFrames((int)(60 / pressesPerSecond) - 2);
            secondsOpen = player.InGame(() => Time.UnscaledNow) - openedAt;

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
