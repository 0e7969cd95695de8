namespace Orvane.Scenarios;

/// <summary>
/// Checks that a gamepad player always finds the focus highlight where they expect it, whatever happens to a window.
/// </summary>
public abstract class GamepadFocusScenarios : EveryButton
{
    private static readonly (Key There, Key Back)[] OppositeKeys =
    [
        (Key.PadUp, Key.PadDown),
        (Key.PadLeft, Key.PadRight),
        (Key.PadDown, Key.PadUp),
        (Key.PadRight, Key.PadLeft),
    ];

    protected readonly List<string> focusFaults = [];

    /// <summary>Each page, and each position of a list, whose buttons have been compared with the focus.</summary>
    protected readonly HashSet<string> checkedViews = [];

    private int openedWindows;

    protected GamepadFocusScenarios(string[] begin, string[] leave)
        : base(byPad: true, begin, leave) { }

    [Fact]
    public void The_gamepad_focus_stays_visible_and_reaches_every_clickable_button()
    {
        // Press every button of some scenes and of the windows that open there. After each press, a visible control
        // must have the focus, and the D-pad must lead from there to all others. If not, a fault is added to the list.
        ForEachButton(
            (button, _) =>
            {
                if (IsForGamepad(button.Owner))
                    PressAndCheckFocus(button);
            },
            beginPlace: CheckFocusOnAllPages
        );

        Assert.True(focusFaults.Count == 0, string.Join('\n', focusFaults));

        // Make sure that the test has found the windows of the game.
        Assert.InRange(openedWindows, 60, 1000);
        Assert.InRange(checkedViews.Count, 60, 1000);
    }

    /// <summary>The shoulder buttons turn to other pages and tabs.</summary>
    private void CheckFocusOnAllPages()
    {
        player.Press(Key.PadDown);
        CheckView($"{place}");
        foreach (var key in (Key[])[Key.PadPageDown, Key.PadPageDown, Key.PadRightShoulder, Key.PadRightShoulder])
        {
            player.Press(key);
            player.Wait(1);
            CheckView($"{place} after {key}");
        }
    }

    /// <summary>Presses the button, and checks the focus in what it opens and after the way back.</summary>
    private void PressAndCheckFocus(PressableButton button)
    {
        string where = $"{place}: {button.Name}";
        string oldScene = Scenes.Current;
        var oldWindow = player.FrontPopup?.Window;
        var oldCentre = CentreOf(button.Owner);

        if (TryOpen(button, byKey: true))
            openedWindows++;
        player.Wait(SecondsToReact);
        var firstFocus = player.FocusedControl;
        bool hasButtons = Buttons().Exists(static other => IsForGamepad(other.Owner));
        player.Wait(1);
        if (IsInFight)
            return;

        if (hasButtons && player.FocusedControl != firstFocus)
            focusFaults.Add($"{where}: the focus moves by itself from {firstFocus} to {player.FocusedControl}");

        bool hasOtherWindow = player.FrontPopup?.Window != oldWindow;
        if (hasOtherWindow && firstFocus?.Get<Button>() is { Style: "danger" })
            focusFaults.Add($"{where}: the focus starts on the dangerous button {firstFocus}");

        if (!hasOtherWindow && Scenes.Current == oldScene)
            CheckFocusOnReplacement(where, button, oldCentre);

        CheckView(where);
        if (hasOtherWindow && Scenes.Current == oldScene)
            CheckFocusAfterClosing(where, button, oldWindow);
    }

    /// <summary>If another button has appeared in the place of the pressed one, it must have the focus.</summary>
    private void CheckFocusOnReplacement(string where, PressableButton pressed, Vector2 oldCentre)
    {
        bool hasGone = !pressed.Owner.Exists() || !pressed.Owner.ActiveInTree;
        if (!hasGone)
            return;
        var replacement = Buttons()
            .Find(other => IsForGamepad(other.Owner) && Vector2.Distance(CentreOf(other.Owner), oldCentre) < 10)
            ?.Owner;

        // The layout may have declared another control on which the focus starts.
        var focus = player.FocusedControl;
        if (replacement != null && focus != replacement && focus != player.DeclaredStart)
            focusFaults.Add($"{where}: {replacement} has taken its place, but the focus is on {focus}");
    }

    /// <summary>When B closes a window, the focus must return to the button that has opened the window.</summary>
    private void CheckFocusAfterClosing(string where, PressableButton opener, SceneObject? oldWindow)
    {
        string oldScene = Scenes.Current;
        player.Press(Key.PadEast);
        player.Wait(1);

        bool isBack = player.FrontPopup?.Window == oldWindow && Scenes.Current == oldScene;

        // The focus may leave a button that has been disabled by its own click, such as "Claim all", or that has folded
        // meanwhile, such as those on the right side of the town.
        bool canPressAgain = Buttons().Exists(button => button.Owner == opener.Owner);
        if (isBack && canPressAgain && player.FocusedControl != opener.Owner)
            focusFaults.Add($"{where}: after closing what it opens, the focus is on {player.FocusedControl}");
    }

    /// <summary>
    /// Checks that the focus is on a visible control and can reach all visible buttons. Each page and each position of
    /// a list is checked only once.
    /// </summary>
    protected void CheckView(string where)
    {
        bool isTyping = player.HasFocus && player.FocusedControl == null;
        if (IsLoading || isTyping)
            return;
        focusFaults.AddRange(player.KeysThatPressSeveralButtons().Select(key => $"{where}: {key}"));

        var buttons = Buttons();
        var expected = FindButtonsThatNeedFocus(buttons);
        if (expected.Count == 0)
            return;

        if (player.FocusedControl == null)
        {
            // In town the focus highlight appears only after a press on the D-pad.
            bool isInTownItself = player.FrontPopup == null && KQ_UIBase.a_vCurrentUI is KQ_SquareUI;
            if (!isInTownItself)
                focusFaults.Add($"{where}: nothing has the focus");
            player.Press(Key.PadDown);
        }

        var focus = player.FocusedControl;
        if (focus == null)
        {
            focusFaults.Add($"{where}: the D-pad brings no focus");
            return;
        }

        if (focus.Get<Button>() is { Usable: true } && !buttons.Exists(button => button.Owner == focus))
        {
            focusFaults.Add($"{where}: the focus is on {focus}, which is out of view");
            return;
        }

        var positions = expected.Select(static button => $"{button.Name} {button.Point:0}").Order();
        if (checkedViews.Add(string.Join(' ', positions)))
        {
            CheckArrows(where, focus, expected);
            CheckWayBack(where, focus);
        }
    }

    /// <summary>
    /// Leaves out buttons whose centre is covered, because they are for the mouse only, and buttons beside a window,
    /// which are checked after the window has closed.
    /// </summary>
    private List<PressableButton> FindButtonsThatNeedFocus(List<PressableButton> buttons)
    {
        var window = player.FrontPopup?.Window.Parent;
        return buttons.FindAll(button =>
            IsForGamepad(button.Owner)
            && (window == null || button.Owner.IsInside(window))
            && Vector2.Distance(button.Point, CentreOf(button.Owner)) < 2
        );
    }

    private void CheckArrows(string where, SceneObject focus, List<PressableButton> expected)
    {
        var steps = player.FocusMovesFrom(focus);
        foreach (var button in expected)
        {
            if (button.Owner != focus && !steps.Exists(step => step.To == button.Owner))
                focusFaults.Add($"{where}: the D-pad does not lead from {focus} to {button.Name}");
        }

        // A press must not move the focus in the opposite direction, except along a winding path, and between a row and
        // the buttons on it.
        foreach (var (from, direction, to) in steps)
        {
            bool isOpposite = Vector2.Dot(CentreOf(to) - CentreOf(from), direction) <= 0;
            bool isOnWindingPath = from.FindAbove<FocusOrder>() is { IsPath: true };
            bool isWithinRow = to.IsInside(from) || from.IsInside(to);
            if (isOpposite && !isOnWindingPath && !isWithinRow)
                focusFaults.Add($"{where}: {direction} leads from {from} in the opposite direction, to {to}");
        }
    }

    /// <summary>A press on the D-pad and one in the opposite direction must lead back to the same control.</summary>
    private void CheckWayBack(string where, SceneObject start)
    {
        foreach (var (there, back) in OppositeKeys)
        {
            player.Press(there);

            // Beyond the last button, the map turns to its next page.
            if (player.FocusedControl is not { } next)
                return;
            player.Press(back);
            if (player.FocusedControl != start)
                player.Wait(SecondsToReact);
            var end = player.FocusedControl;

            // Left and Right first visit the buttons of the same row.
            bool isSideways = there is Key.PadLeft or Key.PadRight;
            bool visitsRowOfNext = isSideways && start.Parent != next.Parent && end?.Parent == next.Parent;
            bool isStartInView = Buttons().Exists(button => button.Owner == start);
            if (next != start && end != start && isStartInView && !visitsRowOfNext)
                focusFaults.Add($"{where}: {back} does not lead back from {next} to {start}, but to {end}");

            player.FocusedControl = start;
        }
    }

    /// <summary>False for buttons that only the mouse needs, and for those above units in the 3D scene.</summary>
    private static bool IsForGamepad(SceneObject button) =>
        button.Get<Button>()!.Style != null
        && button.Get<IPointerHint>() is not { OffersClick: false }
        && button.FindAbove<UiRoot>() is not { Pinned: true };

    private static Vector2 CentreOf(SceneObject button) => button.Get<Widget>()?.ScreenBounds.Centre ?? default;
}

public sealed class TownFocusScenarios()
    : GamepadFocusScenarios([KQ_Constant.m_strSceneTown], leave: ViewUpdateScenarios.Menus);

public sealed class MenuFocusScenarios()
    : GamepadFocusScenarios(ViewUpdateScenarios.Menus, leave: [KQ_Constant.m_strSceneTown])
{
    private const int StageWithRevival = 20300;

    [Fact]
    public void Each_window_of_a_fight_has_a_focus_and_the_D_pad_reaches_all_its_buttons()
    {
        StartFightWithoutAutoPlay();

        // Pause the fight, open the options there, and close them again. Each check names the control that must have
        // the focus, and tries to reach all others from there.
        player.Press(Key.PadStart);
        CheckWindow("pause", focus: "resume");
        player.FocusAndPress(player.Widget("settings"), Key.PadSouth);
        CheckWindow("options", focus: "slider");
        player.Press(Key.PadEast);
        CheckWindow("pause after options", focus: "settings");
        ReturnToFight(Key.PadEast);

        // The hero dies. Select presses the default button, which revives the hero.
        player.Die();
        player.WaitFor(() => player.CanTap("revive"));
        CheckWindow("death", focus: "revive");
        ReturnToFight(Key.PadSelect);

        player.WinStage();
        player.WaitFor(() => player.CanTap("next"));
        CheckWindow("victory", focus: "next");

        // The checks of the windows have added what they have found to this list.
        Assert.True(focusFaults.Count == 0, string.Join('\n', focusFaults));
        Assert.InRange(checkedViews.Count, 4, 10);
    }

    private void StartFightWithoutAutoPlay()
    {
        player.EnterStage(StageWithRevival).StopAutoPlay();
        player.WaitFor(() => player.CanTap("dodge"));
        player.Wait(1);
    }

    /// <summary>Closes the last window with this key. In the fight itself, nothing has the focus.</summary>
    private void ReturnToFight(Key key)
    {
        player.Press(key);
        player.Wait(1);
        Assert.Null(player.FocusedControl);
    }

    /// <summary>Checks that this control has the focus, and that the D-pad reaches all other buttons.</summary>
    private void CheckWindow(string name, string focus)
    {
        player.Wait(1);
        Assert.NotNull(player.FrontPopup);
        CheckView(name);
        Assert.Equal(focus, player.FocusedControl?.Name);
    }
}
