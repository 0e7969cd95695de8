namespace Orvane.Engine;

/// <summary>What a key clicks.</summary>
/// <param name="Binding">Runs instead of the click, if given.</param>
internal readonly record struct ClickTarget(Spot Spot, KeyBinding? Binding = null);

/// <summary>Finds what a key or gamepad button clicks.</summary>
internal static class ClickTargets
{
    private static Ui Ui => Ui.Current;

    /// <summary>Finds what the key clicks now. Returns null if there is nothing.</summary>
    /// <param name="typing">Text field that the player types into, or null.</param>
    public static ClickTarget? Find(Key key, TextField? typing)
    {
        bool isShoulderButton = key is Key.PadLeftShoulder or Key.PadRightShoulder;
        if (isShoulderButton && !Input.IsSteering)
            return FindTab(step: key == Key.PadLeftShoulder ? -1 : 1);

        // A gamepad's Select is N if anything reacts to N, such as "no" in a vote. Otherwise it is Enter.
        if (key == Key.PadSelect && FindShortcut(Key.N) is { } no)
            return no;

        bool isClickKey = key is Key.Enter or Key.Space or Key.PadSouth or Key.PadSelect;
        if (isClickKey && (typing == null ? FindFocused() : FindText(typing)) is { } focused)
            return new ClickTarget(focused);

        key = UiKeyboard.KeyboardKeyOf(key);
        return FindShortcut(key) ?? (key == Key.Enter ? FindStart() : null);
    }

    /// <summary>
    /// Finds the frontmost button or <see cref="KeyBinding"/> for the key. A side panel that the player is using goes
    /// first. Returns null for an arrow key if there is only a button, because the focus moves there instead.
    /// </summary>
    public static ClickTarget? FindShortcut(Key key)
    {
        var sidePanel = Ui.Keyboard.UsedSidePanel;
        var target = (sidePanel == null ? null : FindShortcut(key, sidePanel)) ?? FindShortcut(key, sidePanel: null);
        return UiKeyboard.IsArrow(key) && target is { Binding: null } ? null : target;
    }

    /// <summary>
    /// Finds the frontmost button or <see cref="KeyBinding"/> for the key in the side panel. If that is null, searches
    /// everything outside of side panels.
    /// </summary>
    public static ClickTarget? FindShortcut(Key key, FocusOrder? sidePanel)
    {
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0; i--)
        {
            var owner = spots[i].Owner;
            bool isButton = HasButton(owner, key);
            var binding = isButton ? null : FindBinding(owner, key);
            bool hasKey = isButton || binding != null;
            if (hasKey && UiTargets.SidePanelOf(owner) == sidePanel && UiTargets.IsReachable(spots[i]))
                return new ClickTarget(isButton ? FindFirstInList(spots[i], key) : spots[i], binding);
        }

        return null;
    }

    /// <summary>Returns the focused control, or null if Enter can't click it.</summary>
    private static Spot? FindFocused() => Ui.Keyboard.Focus is { } focused && UsesEnter(focused.Owner) ? focused : null;

    /// <summary>Sliders and wheels use only arrows, so Enter clicks the default button instead of them.</summary>
    private static bool UsesEnter(SceneObject control) =>
        !control.Get<Slider>().Exists() && !control.Get<WheelPicker>().Exists();

    /// <summary>Returns the text field if Enter sends the text. Returns null if the default button does.</summary>
    private static Spot? FindText(TextField typing) =>
        typing.Submitted.Count == 0 ? null : Ui.Canvas.SpotOf(typing.Owner);

    /// <summary>
    /// Without a focus and a default button, Enter clicks the control on which the focus would start.
    /// </summary>
    private static ClickTarget? FindStart()
    {
        if (Ui.Keyboard.Focus != null || Input.IsSteering)
            return null;
        return InitialFocus.FindMain() is { } start && UsesEnter(start.Owner) ? new ClickTarget(start) : null;
    }

    /// <summary>Finds the tab beside the open one. Without tabs, finds the button that turns the page.</summary>
    /// <param name="step">-1 for the tab before, 1 for the next one.</param>
    private static ClickTarget? FindTab(int step)
    {
        var tabs = UiTargets.FocusableControls().FindAll(static spot => spot.Owner.Get<Button>() is { Style: "tab" });
        int open = tabs.FindIndex(static tab => tab.Owner.Get<Button>()!.Chosen);
        if (open < 0)
            return FindShortcut(step < 0 ? Key.Left : Key.Right, sidePanel: null);
        int next = open + step;
        bool isInSameRow = next >= 0 && next < tabs.Count && tabs[next].Owner.Parent == tabs[open].Owner.Parent;
        return isInSameRow ? new ClickTarget(tabs[next]) : null;
    }

    private static bool HasButton(SceneObject owner, Key shortcut) =>
        owner.Get<Button>().OrNull() is { IsShown: true } button && button.Shortcut == shortcut;

    private static KeyBinding? FindBinding(SceneObject owner, Key key) =>
        owner.Get<KeyBinding>().OrNull() is { IsShown: true } binding && binding.Key == key ? binding : null;

    /// <summary>
    /// If every row of a list has a button with the key, returns the first one in view. Otherwise returns the given
    /// button.
    /// </summary>
    private static Spot FindFirstInList(in Spot button, Key key)
    {
        if (UiPointers.ScrollViewOf(button.Owner).OrNull() is not { } list)
            return button;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            bool isRowButton = spot.IsInView && spot.Owner.IsInside(list.Owner) && HasButton(spot.Owner, key);
            if (isRowButton && UiTargets.IsReachable(spot))
                return spot;
        }

        return button;
    }
}
