namespace Orvane.Engine;

/// <summary>
/// Marks a button that costs something or gives something up, or a window of such buttons, and that the player has not called up: a
/// revival, a challenge, another box. Nobody takes it who only strikes on at what was there before.
/// </summary>
public sealed class Proposal : Component
{
    /// <summary>For what the player comes for himself: it only does not hear strokes go on by which he has just paid or fought.</summary>
    public bool IsRepeat { get; set; }

    /// <summary>It only leads on, from the end of a fight or from what is told there. No blow does that, but Enter always.</summary>
    public bool IsFree { get; set; }

    /// <summary>Whether somebody plays who takes time to see what is new.</summary>
    public static bool TakesTime => InputFeed.Current.ReactionSeconds > 0;

    /// <summary>Whether the player, who may press on, has his hand there.</summary>
    public static bool IsUnderHand(in Rect place) => Ui.Current.Intent.HasPressedIn(place);

    /// <summary>In this scene the player strikes, and what comes up over it hears no key that does.</summary>
    /// <param name="advice">The key of a text that tells whoever strikes there in vain to press {0}.</param>
    public static void BeginFight(string? advice = null)
    {
        EndBlows();
        (Ui.Current.Blows.IsFight, Ui.Current.Blows.Advice) = (true, advice);
    }

    /// <summary>Something is to be read now, whose pages a player turns at the pace of his blows.</summary>
    public static void EndBlows() => Ui.Current.Blows.End();

    /// <summary>The player may be about to pay: the strokes that have begun by now take nothing with a price.</summary>
    /// <param name="hasPaid">He has just paid, and may be striking on at any pace.</param>
    public static void HoldPurse(bool hasPaid = false) => Ui.Current.Intent.NotePayment(hasPaid);

    /// <summary>Whether a key counts that the game takes by itself.</summary>
    public static bool Allows() => Ui.Current.Intent.AllowsKey;

    /// <summary>Whether the button costs something or gives something up.</summary>
    internal static bool Costs(SceneObject? target) => Over(target) is { IsFree: false };

    /// <summary>Whether it has come without being called up.</summary>
    internal static bool IsUnasked(SceneObject? target) => Over(target) is { } offer && (!offer.IsRepeat || IsUnasked(offer.Owner.Parent));

    // A question may come unasked though its own "yes" has no price.
    private static Proposal? Over(SceneObject? target) =>
        target.OrNone() is not { } owner ? null : owner.Get<Proposal>() is { IsShown: true } offer ? offer : Over(owner.Parent);
}
