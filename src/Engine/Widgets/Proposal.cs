namespace Orvane.Engine;

/// <summary>
/// Marks a button that costs something or gives something up, or a window of such buttons, and that the player has not called up: a
/// revival, a challenge, another box. Nobody takes it who only strikes on at what was there before.
/// </summary>
public sealed class Proposal : Component
{
    /// <summary>For what the player comes for himself: it is held only to pay once more by the same strokes.</summary>
    public bool IsRepeat { get; set; }

    /// <summary>It only leads on. No blow takes it, but whoever presses on with Enter or at its place goes on.</summary>
    public bool IsFree { get; set; }

    /// <summary>Whether the player is holding something that may be one.</summary>
    public static bool IsHeld => Ui.Current.Intent.Held != null;

    /// <summary>The player has paid.</summary>
    public static void HoldPurse() => Ui.Current.Intent.NotePayment();

    /// <summary>Whether a key counts that the game takes by itself.</summary>
    public static bool Allows() => Ui.Current.Intent.AllowsKey();
}
