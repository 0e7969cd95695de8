namespace Orvane.Scenarios;

/// <summary>
/// Checks that a gamepad player always finds the focus highlight where they expect it, whatever happens to a window.
/// </summary>
public abstract class GamepadFocusScenarios : EveryButton
{
    private static readonly (Key, Key)[] Ways =
    [
        (Key.PadUp, Key.PadDown),
        (Key.PadLeft, Key.PadRight),
        (Key.PadDown, Key.PadUp),
        (Key.PadRight, Key.PadLeft),
    ];

    protected readonly List<string> faults = [];
    protected readonly HashSet<string> seen = [];

    protected GamepadFocusScenarios(string[] begin, string[] leave)
        : base(byPad: true, begin, leave) { }

    [Fact]
    public void The_gamepad_focus_stays_visible_and_reaches_every_clickable_button()
    {
        int opened = 0;
        TryAll(
            (button, _) =>
            {
                if (!IsForPads(button.Owner))
                    return;
                var (scene, window, middle) = (Scenes.Current, player.FrontPopup?.Window, MiddleOf(button.Owner));
                opened += Opens(button, byKey: true) ? 1 : 0;
                player.Wait(SecondsToHear);
                var (soon, canPress) = (
                    player.FocusedControl,
                    Buttons().Exists(static other => IsForPads(other.Owner))
                );
                player.Wait(1);
                if (KQ_UIBase.a_vCurrentUI is KQ_PlayUI)
                    return;
                var framed = player.FocusedControl;
                bool isMarked = framed == player.DeclaredStart;
                bool hasGone = !button.Owner.Exists() || !button.Owner.ActiveInTree;
                var instead = Buttons()
                    .Find(other => IsForPads(other.Owner) && Vector2.Distance(MiddleOf(other.Owner), middle) < 10)
                    .Owner;
                string what = $"{place}: {button.Name}";
                if (canPress && soon != player.FocusedControl)
                    faults.Add($"{what}: the frame strays from {soon} to {player.FocusedControl}");
                if (player.FrontPopup?.Window != window && soon?.Get<Button>() is { Style: "danger" })
                    faults.Add($"{what}: the window begins on {soon}, which may be regretted");
                Look(what);
                if (Scenes.Current != scene)
                    return;
                if (player.FrontPopup?.Window == window)
                {
                    if (hasGone && instead != null && instead != framed && !isMarked)
                        faults.Add($"{what}: {instead} has taken its place, but not the frame, which is on {framed}");
                    return;
                }

                // The focus may leave a button that has been disabled by its own click, such as "Claim all".
                player.Press(Key.PadEast);
                player.Wait(1);
                if (
                    player.FrontPopup?.Window == window
                    && Scenes.Current == scene
                    && button.Owner.Exists()
                    && button.Owner.Get<Button>()!.Usable
                    && player.FocusedControl != button.Owner
                )
                {
                    faults.Add($"{what}: what it opens leaves the frame on {player.FocusedControl}");
                }
            },
            look: () =>
            {
                player.Press(Key.PadDown);
                Look($"{place}");
                foreach (
                    var key in (Key[])[Key.PadPageDown, Key.PadPageDown, Key.PadRightShoulder, Key.PadRightShoulder]
                )
                {
                    player.Press(key);
                    player.Wait(1);
                    Look($"{place} after {key}");
                }
            }
        );
        Assert.True(faults.Count == 0, string.Join('\n', faults));
        Assert.InRange(opened, 60, 1000);
        Assert.InRange(seen.Count, 60, 1000);
    }

    private static bool IsForPads(SceneObject button) =>
        button.Get<Button>()!.Style != null
        && button.Get<IPointerHint>() is not { OffersClick: false }
        && button.FindAbove<UiRoot>() is not { Pinned: true };

    private static Vector2 MiddleOf(SceneObject button) => button.Get<Widget>()?.ScreenBounds.Centre ?? default;

    /// <summary>
    /// Compares the focus highlight with the visible buttons, once for each page and each position of a list.
    /// </summary>
    protected void Look(string what)
    {
        if (IsLoading || player.HasFocus && player.FocusedControl == null)
            return;
        faults.AddRange(player.KeysOfSeveral().Select(key => $"{what}: {key}"));
        var buttons = Buttons();

        // Buttons whose centre is covered are for the mouse only. Buttons beside a window are checked after the window
        // has closed.
        var window = player.FrontPopup?.Window.Parent;
        var wanted = buttons.FindAll(button =>
            IsForPads(button.Owner)
            && (window == null || button.Owner.IsInside(window))
            && Vector2.Distance(button.Point, MiddleOf(button.Owner)) < 2
        );
        if (wanted.Count == 0)
            return;
        if (player.FocusedControl == null)
        {
            // In town the focus highlight appears only after a press on the D-pad.
            if (player.FrontPopup != null || KQ_UIBase.a_vCurrentUI is not KQ_SquareUI)
                faults.Add($"{what}: there is no frame");
            player.Press(Key.PadDown);
        }

        if (player.FocusedControl is not { } framed)
        {
            faults.Add($"{what}: the cross brings no frame");
        }
        else if (framed.Get<Button>() is { Usable: true } && !buttons.Exists(button => button.Owner == framed))
        {
            faults.Add($"{what}: the frame is on {framed}, which is out of view");
        }
        else if (seen.Add(string.Join(' ', wanted.Select(static button => $"{button.Name} {button.Point:0}").Order())))
        {
            var steps = player.StepsFrom(framed);
            faults.AddRange(
                wanted
                    .Where(button => button.Owner != framed && !steps.Exists(step => step.To == button.Owner))
                    .Select(button => $"{what}: the cross does not lead from {framed} to {button.Name}")
            );

            // A press must not move the focus in the opposite direction, except along a winding path, and between a row
            // and the buttons on it.
            faults.AddRange(
                steps
                    .Where(static step =>
                        Vector2.Dot(MiddleOf(step.To) - MiddleOf(step.From), step.Way) <= 0
                        && step.From.FindAbove<FocusOrder>() is not { IsPath: true }
                        && !step.To.IsInside(step.From)
                        && !step.From.IsInside(step.To)
                    )
                    .Select(step => $"{what}: {step.Way} leads from {step.From} back, to {step.To}")
            );

            CheckWayBack(what, framed);
        }
    }

    private void CheckWayBack(string what, SceneObject framed)
    {
        foreach (var (there, back) in Ways)
        {
            player.Press(there);

            // Beyond the last button, the map turns to its next page.
            if (player.FocusedControl is not { } next)
                return;
            player.Press(back);
            if (player.FocusedControl != framed)
                player.Wait(SecondsToHear);

            // Left and Right first visit the buttons of the same row.
            bool isSideways = there is Key.PadLeft or Key.PadRight;
            if (isSideways && framed.Parent != next.Parent && player.FocusedControl?.Parent == next.Parent)
            {
                player.FocusedControl = framed;
                continue;
            }

            if (next != framed && Buttons().Exists(button => button.Owner == framed) && player.FocusedControl != framed)
            {
                faults.Add(
                    $"{what}: {back} does not lead back from {next} to {framed}, but to {player.FocusedControl}"
                );
            }

            player.FocusedControl = framed;
        }
    }
}

public sealed class TownFocusScenarios()
    : GamepadFocusScenarios([KQ_Constant.m_strSceneTown], leave: ViewUpdateScenarios.Menus);

public sealed class MenuFocusScenarios()
    : GamepadFocusScenarios(ViewUpdateScenarios.Menus, leave: [KQ_Constant.m_strSceneTown])
{
    [Fact]
    public void The_gamepad_focus_is_visible_and_reaches_every_button_in_the_windows_of_a_fight()
    {
        player.EnterStage(20300);
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        player.WaitFor(() => player.CanTap("dodge"));
        player.Wait(1);
        Meet("paused", Key.PadStart);
        player.FocusedControl = player.Widget("settings");
        Assert.Equal("slider", Meet("options", Key.PadSouth)?.Name);
        Assert.Equal("settings", Meet("paused again", Key.PadEast)?.Name);
        Assert.Null(Meet("playing on", Key.PadEast));

        player.Stage.a_vMainChar!.SetHP(0);
        player.WaitFor(() => player.CanTap("revive"));
        Assert.Equal("revive", Meet("fallen")?.Name);
        Assert.Null(Meet("risen", Key.PadSelect));
        player.Stage.Start(player.Stage.ExitMission(null, null));
        player.WaitFor(() => player.CanTap("next"));
        Assert.Equal("next", Meet("won")?.Name);
        Assert.True(faults.Count == 0, string.Join('\n', faults));
        Assert.InRange(seen.Count, 4, 10);

        SceneObject? Meet(string what, Key key = Key.None)
        {
            if (key != Key.None)
                player.Press(key);
            player.Wait(1);
            if (player.FrontPopup != null)
                Look(what);
            return player.FocusedControl;
        }
    }
}
