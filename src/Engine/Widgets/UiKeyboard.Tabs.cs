namespace Orvane.Engine;

// What a gamepad's shoulders do where nobody fights.
internal sealed partial class UiKeyboard
{
    private static int StepOf(Key key) =>
        Input.AxesWereRead ? 0 : key switch { Key.PadLeftShoulder => -1, Key.PadRightShoulder => 1, _ => 0 };

    /// <summary>Opens the tab beside the chosen one, wherever the frame is; or else turns the screen's page.</summary>
    private bool TurnTab(Key key)
    {
        int step = StepOf(key);
        if (step == 0)
            return false;
        var tabs = ReadingOrder.Of(Ui.Canvas.Spots.ToArray().Where(IsTab).DistinctBy(static spot => spot.Source.Owner));
        int chosen = tabs.FindIndex(static tab => tab.Source.Owner.Get<Button>()!.Chosen);
        if (chosen < 0)
        {
            var arrow = step < 0 ? Key.Left : Key.Right;
            return Press(UiReach.TakerOf(arrow), arrow);
        }

        var row = tabs[chosen].Source.Owner.Parent;
        if (tabs.ElementAtOrDefault(chosen + step) is not { TakesTouches: true } next || next.Source.Owner.Parent != row)
            return true;
        FocusOn(next);
        focus.ExpectChoice();
        Tap(next.Source.Owner);
        return true;

        static bool IsTab(Spot spot) =>
            spot.TakesTouches && spot.Source.Owner.Get<Button>() is { Style: "tab" } && UiReach.CanFocus(spot);
    }
}
