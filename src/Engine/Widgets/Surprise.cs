namespace Orvane.Engine;

/// <summary>
/// Whoever types or strikes on while something comes up has not seen it yet. So it takes no key until the hands have rested for a moment.
/// </summary>
internal sealed class Surprise
{
    private Component? cause;
    private bool goesWithCause;
    private float end = float.MinValue;

    public bool Lasts => Time.Running < end && (!goesWithCause || cause.OrNone() is { IsShown: true });

    /// <param name="arrived">Once it has gone, there is nothing left to spare. None if something has vanished instead.</param>
    public void Begin(Component? arrived)
    {
        (cause, goesWithCause) = (arrived, arrived.Exists());
        GoOn();
    }

    public void GoOn() => end = Time.Running + InputFeed.Current.ReactionSeconds;

    public void End() => end = float.MinValue;

    /// <summary>Whether the key came too soon, in which case the next one has to wait anew. To look around is no haste.</summary>
    public bool Catches(in InputEvent input)
    {
        if (!Lasts)
            return false;
        if (input.Kind != InputKind.KeyRepeat && input.Key is not (Key.Tab or Key.Left or Key.Right or Key.Up or Key.Down))
            GoOn();
        return true;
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
