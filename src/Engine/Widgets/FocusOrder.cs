namespace Orvane.Engine;

/// <summary>
/// Changes how the keyboard focus visits the controls on and below its object. Layouts set the properties.
/// </summary>
public sealed class FocusOrder : Component
{
    /// <summary>
    /// True for what players seldom want, such as adverts and help buttons. The focus doesn't start there, and the Down
    /// key passes it by.
    /// </summary>
    public bool IsMinor { get; set; }

    /// <summary>
    /// True for objects along a path, such as the stages of a map. Left and Right follow the order of the layout.
    /// </summary>
    public bool IsPath { get; set; }

    /// <summary>
    /// True for a panel beside a menu, such as the chat. The focus doesn't start there, and its shortcut keys work only
    /// while the player uses the panel.
    /// </summary>
    public bool IsSidePanel { get; set; }

    /// <summary>
    /// Gives the focus to the control where the player goes on. Does nothing if the player doesn't use the focus.
    /// </summary>
    public static void MoveFocusTo(SceneObject control) => Ui.Current.Keyboard.MoveFocusTo(control);

    /// <summary>
    /// Gives the focus to the control and clicks it for the player. Without a focus, it only clicks the control.
    /// </summary>
    public static void MoveFocusAndClick(SceneObject control) => Ui.Current.Keyboard.MoveFocusAndClick(control);

    internal static bool IsMinorControl(SceneObject control) => control.FindAbove<FocusOrder>() is { IsMinor: true };
}
