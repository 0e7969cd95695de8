namespace Orvane.Engine;

/// <summary>
/// Protects a button, or all buttons of a window, from being clicked by accident. A button needs a guard if it costs
/// something, ends a run or answers another player. While the player is mashing (pressing again and again), the button
/// does nothing until they pause for a second. The properties allow some mashing. See <see cref="PressFilter"/>.
/// </summary>
public sealed class MisclickGuard : Component
{
    /// <summary>
    /// True if players open the window themselves to use the button, as in a shop. They may then press again and again,
    /// but not too fast to see what each press does. After a fight or a payment, they have to pause.
    /// </summary>
    public bool IsExpected { get; set; }

    /// <summary>
    /// True if the button only leads on, such as "Next". Players may then press as quickly as they like, except after a
    /// fight or a payment.
    /// </summary>
    public bool LeadsOn { get; set; }

    /// <summary>False in most tests, where presses need no reaction time.</summary>
    public static bool PlayerNeedsReactionTime => InputQueue.Current.ReactionSeconds > 0;

    /// <summary>
    /// True if the player's last press was a click or tap in or near the place, so that the next one may hit it too.
    /// </summary>
    public static bool WasLastPressNear(in Rect place) => Ui.Current.PressFilter.WasLastPressNear(place);

    /// <summary>
    /// Call this when a fight begins or ends. While it lasts, the keys for fighting never click a guarded button.
    /// </summary>
    public static void SetFighting(bool isFighting) => Ui.Current.IsFighting = isFighting;

    /// <summary>
    /// Call this when the player has paid, or when the next press might pay. Guarded buttons then ignore mashing.
    /// </summary>
    public static void NotePayment() => Ui.Current.PressFilter.NotePayment();

    /// <summary>
    /// False for a moment after something has appeared or closed by itself. The game should then ignore keys that it
    /// handles itself, because the player can't have seen yet what is on the screen now.
    /// </summary>
    public static bool AllowsKey() => Ui.Current.PressFilter.AllowsKey;

    /// <summary>True if the target or an object above it has an active guard.</summary>
    internal static bool Protects(SceneObject? target) => HasGuard(target, _ => true);

    /// <summary>
    /// True if the target or an object above it has an active guard for something that may appear unasked, such as a
    /// revival or another player's challenge.
    /// </summary>
    internal static bool IsUnexpected(SceneObject? target) =>
        HasGuard(target, guard => !guard.IsExpected && !guard.LeadsOn);

    /// <summary>
    /// True if the target does nothing while the player presses too fast, or keeps pressing after a payment. This is so
    /// if it or an object above it has an active guard whose <see cref="IsExpected"/> is true.
    /// </summary>
    internal static bool IgnoresRushedPresses(SceneObject? target) => HasGuard(target, guard => guard.IsExpected);

    /// <summary>True if the target or an object above it has an active guard that fits the condition.</summary>
    private static bool HasGuard(SceneObject? target, Func<MisclickGuard, bool> fits) =>
        target.Exists()
        && ((target.Get<MisclickGuard>() is { IsShown: true } guard && fits(guard)) || HasGuard(target.Parent, fits));
}
