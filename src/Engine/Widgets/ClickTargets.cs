namespace Orvane.Engine;

/// <summary>The control that a key clicks.</summary>
/// <param name="Binding">If given, its callbacks run instead of a click.</param>
internal readonly record struct ClickTarget(Spot Spot, KeyBinding? Binding = null);

/// <summary>Finds what a key or gamepad button clicks.</summary>
internal static class ClickTargets
{
    private static Ui Ui => Ui.Current;

    /// <summary>
    /// Finds what the key clicks now: a tab, the focused control, or the button that has the key as its shortcut.
    /// Returns null if there is nothing.
    /// </summary>
    public static ClickTarget? Find(Key key)
    {
        if (FindForPadButton(key) is { } padTarget)
            return padTarget;

        var keyboardKey = UiKeyboard.KeyboardKeyOf(key);
        if (FindFocusedOrText(keyboardKey) is { } focused)
            return new ClickTarget(focused);

        // All keys click the button that has them as its shortcut. For Enter, that is the default button. If there is
        // none, Enter clicks the control on which the focus would start. Q and E switch tabs.
        return FindShortcut(keyboardKey)
            ?? keyboardKey switch
            {
                Key.Enter => FindStart(),
                Key.Q or Key.E when !Input.IsSteering => FindTabOrPageButton(step: keyboardKey == Key.Q ? -1 : 1),
                _ => null,
            };
    }

    /// <summary>
    /// Finds what a gamepad button clicks if it has a use that no key of the keyboard has. Returns null for all others.
    /// </summary>
    private static ClickTarget? FindForPadButton(Key key)
    {
        // The shoulder buttons switch tabs, but are for skills while the player steers a hero.
        bool isShoulderButton = key is Key.PadLeftShoulder or Key.PadRightShoulder;
        if (isShoulderButton && !Input.IsSteering)
            return FindTabOrPageButton(step: key == Key.PadLeftShoulder ? -1 : 1);

        // Select means "no" where the N key does, such as in a vote. Elsewhere it is Enter.
        return key == Key.PadSelect ? FindShortcut(Key.N) : null;
    }

    /// <summary>
    /// Finds what Enter and Space click: the focused control. While the player types, Enter clicks the text field,
    /// which sends the text. Space never gets here then, because it is part of the text.
    /// </summary>
    /// <returns>Null if the key does something else, such as clicking the default button.</returns>
    private static Spot? FindFocusedOrText(Key key)
    {
        // Players still press Space to dodge when a fight has ended, and would miss its result.
        bool clicksFocus = key == Key.Enter || (key == Key.Space && !Ui.HasFight);
        if (!clicksFocus)
            return null;

        // Some texts can't be sent. The key then clicks no text field, but the default button.
        if (Ui.Keyboard.Typing.ActiveField.OrNull() is { } textField)
            return textField.Submitted.Count > 0 ? Ui.Canvas.SpotOf(textField.Owner) : null;
        if (Ui.Keyboard.FocusedControl is not { } control || !UsesEnter(control.Owner))
            return null;

        // A button may be disabled until an animation ends. Then the key is not for the button, but skips the
        // animation.
        bool canSkipInstead = !control.TakesTouches && UiTargets.SkippableCover != null;
        return canSkipInstead ? null : control;
    }

    /// <summary>
    /// Finds the frontmost button or <see cref="KeyBinding"/> for the key. If the player is using a side panel,
    /// searches there first. For an arrow key, finds only a <see cref="KeyBinding"/>, because arrows move the focus to
    /// buttons.
    /// </summary>
    public static ClickTarget? FindShortcut(Key key)
    {
        var sidePanel = Ui.Keyboard.UsedSidePanel;
        var targetInPanel = sidePanel == null ? null : FindShortcutIn(sidePanel, key);
        var target = targetInPanel ?? FindShortcutIn(sidePanel: null, key);
        bool isButton = target is { Binding: null };
        return isButton && UiKeyboard.IsArrow(key) ? null : target;
    }

    /// <summary>Finds the frontmost button or <see cref="KeyBinding"/> for the key in one part of the screen.</summary>
    /// <param name="sidePanel">Side panel to search, or null to search everything outside of side panels.</param>
    public static ClickTarget? FindShortcutIn(FocusOrder? sidePanel, Key key)
    {
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0; i--)
        {
            if (FindShortcutOn(spots[i], key) is not { } target)
                continue;
            bool isInRightPart = UiTargets.SidePanelOf(spots[i].Owner) == sidePanel;
            if (isInRightPart && UiTargets.IsReachable(spots[i]))
                return target;
        }

        return null;
    }

    /// <summary>
    /// Returns what the key clicks on one control: its button, or else its <see cref="KeyBinding"/>. Returns null if
    /// neither is for this key.
    /// </summary>
    private static ClickTarget? FindShortcutOn(in Spot control, Key key)
    {
        if (HasButton(control.Owner, key))
            return new ClickTarget(FindFirstInList(control, key));

        var binding = control.Owner.Get<KeyBinding>().OrNull();
        bool isForKey = binding is { IsShown: true } && binding.Key == key;
        return isForKey ? new ClickTarget(control, binding) : null;
    }

    /// <summary>
    /// False for sliders and wheels, which use only arrows. Enter then clicks the default button instead.
    /// </summary>
    private static bool UsesEnter(SceneObject control) =>
        !control.Get<Slider>().Exists() && !control.Get<WheelPicker>().Exists();

    /// <summary>
    /// Finds the control on which the focus would start. Enter clicks this control if no control has the focus and
    /// there is no default button.
    /// </summary>
    private static ClickTarget? FindStart()
    {
        if (Ui.Keyboard.FocusedControl != null || Input.IsSteering)
            return null;
        var start = InitialFocus.FindStartOrDefaultButton();
        return start != null && UsesEnter(start.Value.Owner) ? new ClickTarget(start.Value) : null;
    }

    /// <summary>
    /// Finds the tab beside the open one. If the screen has no tabs, finds what turns its pages with Left and Right.
    /// </summary>
    /// <param name="step">-1 for the tab before, 1 for the next one.</param>
    private static ClickTarget? FindTabOrPageButton(int step)
    {
        var tabs = UiTargets.FocusableControls().FindAll(static spot => spot.Owner.Get<Button>() is { Style: "tab" });
        int openTab = tabs.FindIndex(static tab => tab.Owner.Get<Button>()!.Chosen);
        if (openTab < 0)
            return FindShortcutIn(sidePanel: null, step < 0 ? Key.Left : Key.Right);

        int nextTab = openTab + step;
        if (nextTab < 0 || nextTab >= tabs.Count)
            return null;
        bool isInSameRow = tabs[nextTab].Owner.Parent == tabs[openTab].Owner.Parent;
        return isInSameRow ? new ClickTarget(tabs[nextTab]) : null;
    }

    private static bool HasButton(SceneObject owner, Key shortcut)
    {
        bool isForKey = owner.Get<Button>().OrNull() is { IsShown: true } button && button.Shortcut == shortcut;
        return isForKey && !(shortcut == Key.Enter && MisclickGuard.IsOn(owner));
    }

    /// <summary>
    /// If the button is on a row of a list, other rows may have a button with the same shortcut key. Returns the first
    /// of these buttons that is visible, so that the key acts on the top row. Otherwise returns the given button.
    /// </summary>
    private static Spot FindFirstInList(in Spot button, Key key)
    {
        if (UiPointers.ScrollViewOf(button.Owner).OrNull() is not { } list)
            return button;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            bool isInList = spot.IsInView && spot.Owner.IsInside(list.Owner);
            if (isInList && HasButton(spot.Owner, key) && UiTargets.IsReachable(spot))
                return spot;
        }

        return button;
    }
}
