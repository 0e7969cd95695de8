namespace Orvane.Engine;

/// <summary>
/// Marks a button that costs something or gives something up, or a window of such buttons, and that the player has not called up: a
/// revival, a challenge, another box. It takes no press before he can have meant it, and is dim until then.
/// </summary>
public sealed class Proposal : Component
{
    private const float Dimmest = 0.35f;

    /// <summary>By then what the player has got covers it, if anything does.</summary>
    private const float SecondsToShow = 3;

    private float bareSince = float.MaxValue;

    /// <summary>
    /// The latest payment after which the player has come back to it. What he has got may cover it for long, or hide it; only what is paid
    /// while it is away does not concern it.
    /// </summary>
    private float settled = float.MaxValue;
    private bool isLaidOut;

    /// <summary>For what the player comes for himself: only to pay once more is a proposal.</summary>
    public bool IsRepeat { get; set; }

    /// <summary>Whether it does not hear the player yet.</summary>
    internal bool IsDim { get; private set; }

    /// <summary>Since when it lies there as a proposal.</summary>
    internal float Since => !IsRepeat ? bareSince : HeldAt > settled ? MathF.Max(HeldAt, bareSince) : HeldAt;

    /// <summary>For how long it has to lie there. What he has come for himself the player knows when it is back in view.</summary>
    internal float Rest => IsRepeat ? InputFeed.Current.ReactionSeconds : Intent.Pause;

    private static float HeldAt => Ui.Current.Intent.PurseHeldAt;

    /// <summary>The player has paid, or something has ended by itself. Wherever he can pay again, the same strokes shall not.</summary>
    public static void HoldPurse() => Ui.Current.Intent.HoldPurse();

    /// <summary>Whether the latest key counts, where it stands for that button without being its shortcut.</summary>
    public static bool Allows(SceneObject? target) => Ui.Current.Intent.AllowsKey(target);

    protected override void OnShown()
    {
        base.OnShown();
        isLaidOut = false;
        bareSince = IsRepeat && settled == float.MaxValue ? float.MinValue : float.MaxValue;
        settled = MathF.Min(settled, HeldAt);
        if (InputFeed.Current.ReactionSeconds <= 0 || Time.Watched - Since >= Rest && !Ui.Current.Intent.StrikesOnSince(Since))
            return;
        IsDim = true;
        foreach (var button in Owner.FindAll<Button>())
        {
            if (button.Style != null && button.Owner.Get<Widget>() is { } plate)
                plate.Alpha = Dimmest;
        }
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        if (HeldAt <= settled)
            settled = float.MaxValue;
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        if (IsRepeat && HeldAt <= settled && !IsDim && Time.Watched - HeldAt >= Rest)
            return;

        // In its first frame nothing of it has a place yet.
        if (!isLaidOut)
        {
            isLaidOut = true;
            return;
        }

        bool isBare = false, isPlaced = false, wasDim = IsDim;
        IsDim = false;
        foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
        {
            if (!spot.Source.Exists() || !spot.Source.Owner.IsInside(Owner))
                continue;
            isPlaced = true;
            isBare |= UiReach.IsReachable(spot);
            if (spot.Source.Owner.Get<Button>() is not { Style: not null } || spot.Source.Owner.Get<Widget>() is not { } plate)
                continue;
            float readiness = spot.TakesTouches ? Ui.Current.Intent.Readiness(this, spot) : 1;
            IsDim |= readiness < 1;
            if (IsDim || wasDim)
                plate.Alpha = Dimmest + (1 - Dimmest) * readiness * readiness;
        }

        // What is faded out has no place either, and has to brighten when it comes back.
        IsDim |= wasDim && !isPlaced;

        // The click that brings the player back to the window is meant for the window.
        bareSince = isBare && !Client.Current.IsPlayerAway ? MathF.Min(bareSince, Time.Watched) : float.MaxValue;
        if (isBare && !IsDim && (bareSince > HeldAt || Time.Watched - HeldAt > SecondsToShow))
            settled = HeldAt;
    }
}
