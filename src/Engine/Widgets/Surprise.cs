namespace Orvane.Engine;

/// <summary>
/// Whoever types or strikes on while something comes up has not seen it yet, nor what lies bare when it goes by itself. So neither takes
/// a key until the hands have rested for a moment.
/// </summary>
internal sealed class Surprise
{
    private const int ReactionsToSee = 3;

    private Component? cause;
    private bool goesWithCause;
    private bool onlyOrdersCount;
    private float end = float.MinValue;
    private float seenAt;

    public bool Lasts => Time.Running < end && (!goesWithCause || cause.OrNone() is { IsShown: true });

    /// <param name="arrived">Once it has gone, there is nothing left to spare. None if something has vanished instead.</param>
    /// <param name="onlyOrders">The player may be in a fight, whose blows and steps are no haste.</param>
    /// <param name="isAnswer">It came at his own order, so he looks at it: whoever still strikes after a while means it.</param>
    public void Begin(Component? arrived, bool onlyOrders = false, bool isAnswer = false)
    {
        (cause, goesWithCause, onlyOrdersCount) = (arrived, arrived.Exists(), onlyOrders);
        seenAt = isAnswer ? Time.Running + ReactionsToSee * InputFeed.Current.ReactionSeconds : float.MaxValue;
        GoOn();
    }

    public void GoOn() => end = Time.Running + InputFeed.Current.ReactionSeconds;

    public void End() => end = float.MinValue;

    /// <summary>Whether it came too soon, in which case the next one has to wait anew. To look around is no haste.</summary>
    /// <param name="isOrder">It would press something.</param>
    public bool Catches(in InputEvent input, bool isOrder)
    {
        if (!Lasts)
            return false;
        if (Time.Running < seenAt && (isOrder || !onlyOrdersCount) && input.Kind != InputKind.KeyRepeat
            && input.Key is not (Key.Tab or Key.Left or Key.Right or Key.Up or Key.Down))
            GoOn();
        return isOrder;
    }
}

/// <summary>Announces a popup to the keyboard. Every veil has one.</summary>
internal sealed class Arrival : Component
{
    protected override void OnShown()
    {
        base.OnShown();
        Ui.Current.Keyboard.Announce(this);
    }
}
