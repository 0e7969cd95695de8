namespace Orvane.Engine;

/// <summary>
/// Keeps the keys that are still on their way from what has just come up, and from what lies bare when something goes by itself.
/// </summary>
internal sealed class Surprise
{
    private Component? cause;
    private bool goesWithCause;
    private bool onlyOrdersCount;
    private float end = float.MinValue;
    private float latestEnd = float.MinValue;

    public bool Lasts => Time.Watched < end && (!goesWithCause || cause.OrNone() is { IsShown: true });

    private static float Reaction => InputFeed.Current.ReactionSeconds;

    /// <param name="arrived">Once it has gone, there is nothing left to spare. None if something has vanished instead.</param>
    /// <param name="reactions">Whoever strikes on has to wait anew, but no longer than so many in all.</param>
    /// <param name="onlyOrders">The player may be in a fight, whose blows and steps are no haste.</param>
    public void Begin(Component? arrived, float reactions = 1, bool onlyOrders = false)
    {
        // Nobody has seen an offer because something else has come up with it.
        float latest = Time.Watched + reactions * Reaction;
        if (!Lasts || latest >= latestEnd)
            (cause, goesWithCause, onlyOrdersCount, latestEnd) = (arrived, arrived.Exists(), onlyOrders, latest);
        GoOn();
    }

    public void GoOn() => end = Time.Watched + Reaction;

    public void End() => end = float.MinValue;

    /// <summary>Whether it came too soon. To look around is no haste.</summary>
    /// <param name="isOrder">It would press something.</param>
    public bool Catches(in InputEvent input, bool isOrder)
    {
        if (!Lasts)
            return false;
        if ((isOrder || !onlyOrdersCount) && input.Kind != InputKind.KeyRepeat
            && input.Key is not (Key.Tab or Key.Left or Key.Right or Key.Up or Key.Down))
            end = MathF.Max(end, MathF.Min(Time.Watched + Reaction, latestEnd));
        return isOrder;
    }
}

/// <summary>Announces a popup to the keyboard. Every veil has one.</summary>
internal sealed class Arrival : Component
{
    public float Since { get; private set; }

    protected override void OnShown()
    {
        base.OnShown();
        Since = Time.Running;
        Ui.Current.Keyboard.Announce(this);
    }
}

/// <summary>
/// Marks what comes unasked and wants something of the player: an invitation, a challenge, a revival that costs. It takes no key before his
/// hands have rested, since whoever strikes on may still mean what was there before, or what has just gone from over it.
/// </summary>
public sealed class Proposal : Component
{
    private bool isBare;

    protected override void OnShown()
    {
        base.OnShown();
        Ui.Current.Keyboard.Announce(this);
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        bool wasBare = isBare;
        isBare = UiReach.TakerOf(Key.Enter) is { Spot: var answer } && answer.Source.Owner.IsInside(Owner);
        if (isBare && !wasBare)
            Ui.Current.Keyboard.Announce(this);
    }
}
