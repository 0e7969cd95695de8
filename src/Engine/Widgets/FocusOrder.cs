namespace Orvane.Engine;

/// <summary>
/// Changes how the keyboard focus visits the controls on and below its object. Without it, the focus goes in reading
/// order. Layouts set the properties.
/// </summary>
public sealed class FocusOrder : Component
{
    /// <summary>
    /// Below 0: visited first. Above 0: visited last, and passed by if an arrow key can lead to another control, as for
    /// adverts and help buttons.
    /// </summary>
    public int Turn { get; set; }

    /// <summary>
    /// True if the focus starts here when no default button can be used. Enter also clicks this control while there is
    /// no focus and no default button.
    /// </summary>
    public bool IsStart
    {
        get => field && OpenChoiceMark.OrNull()?.ActiveInTree != false;
        set;
    }

    /// <summary>
    /// Object that is shown while the player still has to choose something here. <see cref="IsStart"/> then goes before
    /// the default button, and counts only while the object is shown.
    /// </summary>
    public SceneObject? OpenChoiceMark { get; set; }

    /// <summary>
    /// True for objects along a path, such as the stages of a map. Tab, Right and Left follow the order of the layout.
    /// </summary>
    public bool IsPath { get; set; }

    /// <summary>
    /// True for a panel beside a menu, such as the chat. Its shortcut keys work, and the focus starts there, only while
    /// the player uses the panel.
    /// </summary>
    public bool IsSidePanel { get; set; }

    /// <summary>True while the player still has to choose something here. See <see cref="OpenChoiceMark"/>.</summary>
    internal bool IsOpenChoice => IsStart && OpenChoiceMark.Exists();

    /// <summary>
    /// Gives the focus to the control where the player goes on. Does nothing if the player doesn't use the focus.
    /// </summary>
    public static void MoveFocusTo(SceneObject control) => Ui.Current.Keyboard.FollowTo(control);

    /// <summary>
    /// As <see cref="MoveFocusTo"/>, and then clicks the control for the player, even one who doesn't use the focus.
    /// </summary>
    public static void MoveFocusAndClick(SceneObject control) => Ui.Current.Keyboard.FollowAndClick(control);

    internal static int Of(in Spot spot) => spot.Owner.FindAbove<FocusOrder>().OrNull()?.Turn ?? 0;
}
