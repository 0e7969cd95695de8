namespace Orvane.Engine;

/// <summary>
/// Protects a button, or all buttons of a window, from two kinds of accidents: a double click counts once, and the keys
/// for fighting don't click it in a fight and for a second after it. A button needs a guard if it costs odin, ends a
/// run, answers another player or can't be undone. See <see cref="PressFilter"/>.
/// </summary>
public sealed class MisclickGuard : Component
{
    /// <summary>False in most tests, where presses need no reaction time.</summary>
    public static bool PlayerNeedsReactionTime => InputQueue.Current.ReactionSeconds > 0;

    /// <summary>Call this when a fight begins or ends.</summary>
    public static void SetFighting(bool isFighting)
    {
        Ui.Current.IsFighting = isFighting;
        Ui.Current.HasFight = true;
    }

    /// <summary>
    /// False for a moment after something has appeared or closed by itself. The game should then ignore keys that it
    /// handles itself, because the player can't have seen yet what is on the screen now.
    /// </summary>
    public static bool AllowsKey() => Ui.Current.PressFilter.AllowsKey;

    /// <summary>
    /// True if the control has an active guard of its own, and not only one for the whole window. The focus doesn't
    /// start on such a control, and Enter clicks it only while it has the focus.
    /// </summary>
    internal static bool IsOn(SceneObject control) => control.Get<MisclickGuard>() is { IsShown: true };

    /// <summary>True if the target or an object above it has an active guard.</summary>
    internal static bool Protects(SceneObject? target) => target.Exists() && (IsOn(target) || Protects(target.Parent));
}
