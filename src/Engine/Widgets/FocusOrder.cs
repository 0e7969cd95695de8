namespace Orvane.Engine;

/// <summary>
/// Changes how the keyboard focus visits the control on the same object, and all controls inside that object. Layouts
/// set the properties.
/// </summary>
public sealed class FocusOrder : Component
{
    /// <summary>
    /// True for what players seldom want, such as adverts and help buttons. The focus doesn't start there, and the Down
    /// key passes it by.
    /// </summary>
    public bool IsMinor { get; set; }

    /// <summary>
    /// True for controls along a path, such as the stages of a map. There, Left and Right move the focus in the order
    /// of the layout.
    /// </summary>
    public bool IsPath { get; set; }

    /// <summary>
    /// True for a panel beside a menu, such as the chat. The focus doesn't start there, and its shortcut keys work only
    /// while the player uses the panel.
    /// </summary>
    public bool IsSidePanel { get; set; }

    /// <summary>Control to which the Up key leads from this control. Null for the nearest one.</summary>
    public SceneObject? Up { get; set; }

    /// <summary>Control to which the Down key leads from this control. Null for the nearest one.</summary>
    public SceneObject? Down { get; set; }

    /// <summary>
    /// Moves the keyboard focus to the control that the player needs next. Does nothing while the player uses mouse or
    /// touch, or steers a hero.
    /// </summary>
    public static void MoveFocusTo(SceneObject control) => Ui.Current.Keyboard.MoveFocusTo(control);

    /// <summary>
    /// Forgets where the keyboard focus was in a screen, so that it starts at the beginning when the screen opens
    /// again. Call this before the screen is loaded.
    /// </summary>
    public static void ForgetScreen(string scene) => Ui.Current.Keyboard.Focus.ForgetScreen(scene);

    /// <summary>
    /// Finds the control to which the layout sends the arrow key. Returns null if the layout names none, or if the
    /// focus can't go there now.
    /// </summary>
    internal static Spot? FindNamed(SceneObject focused, Vector2 arrow)
    {
        if (arrow.Y == 0 || focused.Get<FocusOrder>().OrNull() is not { } order)
            return null;

        return UiTargets.FindFocusable(arrow.Y > 0 ? order.Up : order.Down);
    }

    /// <summary>True if the layout has marked the control, or a group around it, with <see cref="IsMinor"/>.</summary>
    internal static bool IsSeldomWanted(SceneObject control) => control.FindAbove<FocusOrder>() is { IsMinor: true };
}
