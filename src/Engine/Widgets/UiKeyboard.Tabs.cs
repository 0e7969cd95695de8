namespace Orvane.Engine;

// The shoulder buttons of a gamepad, which switch tabs or turn pages.
internal sealed partial class UiKeyboard
{
    /// <summary>
    /// -1 for the left shoulder button, 1 for the right one, 0 for other keys and while the player steers a hero.
    /// </summary>
    private static int TabStepOf(Key key)
    {
        if (Input.IsSteering)
            return 0;
        return key switch
        {
            Key.PadLeftShoulder => -1,
            Key.PadRightShoulder => 1,
            _ => 0,
        };
    }

    private static bool IsReachableTab(Spot spot) =>
        spot.TakesTouches && spot.Owner.Get<Button>() is { Style: "tab" } && UiTargets.CanFocus(spot);

    /// <summary>
    /// Opens the tab beside the open one, wherever the focus is. On a screen without tabs, turns the page.
    /// </summary>
    private bool TurnTab(Key key)
    {
        int step = TabStepOf(key);
        if (step == 0)
            return false;

        var tabs = ReadingOrder.Of(Ui.Canvas.Spots.ToArray().Where(IsReachableTab).DistinctBy(static tab => tab.Owner));
        int open = tabs.FindIndex(static tab => tab.Owner.Get<Button>()!.Chosen);
        if (open < 0)
        {
            var pageKey = step < 0 ? Key.Left : Key.Right;
            return Trigger(UiTargets.FindShortcut(pageKey), pageKey);
        }

        int next = open + step;
        bool isInSameRow = next >= 0 && next < tabs.Count && tabs[next].Owner.Parent == tabs[open].Owner.Parent;
        if (isInSameRow)
        {
            GoTo(tabs[next]);
            focus.NoteClick();
            Click(tabs[next].Owner);
        }

        return true;
    }
}
