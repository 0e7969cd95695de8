namespace Orvane.Engine;

/// <summary>
/// Marks a button that costs something or gives something up, or a window of such buttons, and that the player has not called up: a
/// revival, a challenge, another box. Nobody takes it who only strikes on at what was there before.
/// </summary>
public sealed class Proposal : Component
{
    /// <summary>The player comes for it himself, or it only leads on: he may strike on there, unless he has just paid or fought.</summary>
    public bool IsRepeat { get; set; }

    /// <summary>Whether somebody plays who takes time to see what is new.</summary>
    public static bool TakesTime => InputFeed.Current.ReactionSeconds > 0;

    /// <summary>Whether the player, who may press on, has his hand there.</summary>
    public static bool IsUnderHand(in Rect place) => Ui.Current.Intent.HasPressedIn(place);

    /// <summary>Whether the player fights now. What comes up meanwhile hears no key by which he does that.</summary>
    public static void Fight(bool isOn) => Ui.Current.Intent.IsFight = isOn;

    /// <summary>The player has just paid, or may be about to: striking on takes nothing with a price.</summary>
    public static void HoldPurse() => Ui.Current.Intent.NotePayment();

    /// <summary>Whether a key counts that the game takes by itself.</summary>
    public static bool Allows() => Ui.Current.Intent.AllowsKey;

    /// <summary>Whether it is one, or in a window of such.</summary>
    internal static bool Is(SceneObject? target) => Over(target) != null;

    /// <summary>Whether it has come without being called up.</summary>
    internal static bool IsUnasked(SceneObject? target) => Over(target) is { } offer && (!offer.IsRepeat || IsUnasked(offer.Owner.Parent));

    // A question may come unasked though its own "yes" has no price.
    private static Proposal? Over(SceneObject? target) =>
        target.OrNone() is not { } owner ? null : owner.Get<Proposal>() is { IsShown: true } offer ? offer : Over(owner.Parent);
}
