namespace Orvane.Engine;

/// <summary>
/// Ignores presses that the player can't have meant: on something that appeared a moment ago, and mashing (pressing
/// again and again) on a control with a <see cref="MisclickGuard"/>. While <see cref="InputQueue.ReactionSeconds"/> is
/// 0, as in most tests, every press counts.
/// </summary>
internal sealed class PressFilter
{
    /// <summary>The player stops mashing by pressing nothing for this long.</summary>
    private const float PauseSeconds = 1;

    /// <summary>How long after a payment the window may appear that shows what the player has got.</summary>
    private const float ResultSeconds = 3;

    /// <summary>Two clicks or taps count as the same place up to this distance, in units of the interface.</summary>
    private const float SamePlaceDistance = 40;

    /// <summary>Position of a press that was made by a key.</summary>
    private static readonly Vector2 Nowhere = new(float.MaxValue);

    private static readonly Press NoPress = new(Key.None, Nowhere, null, float.MinValue);

    private Press lastPress = NoPress;
    private bool isMashing;
    private MashingStart mashingStart;

    /// <summary>When the last press was released. In the future while it is held.</summary>
    private float releasedAt = float.MinValue;

    /// <summary>When the popup opened that was in front at the last press.</summary>
    private float pressedPopupSince = float.MinValue;

    private float unexpectedChangeAt = float.MinValue;
    private bool hadFocusMovedOn;
    private float paidAt = float.MinValue;

    public PressFilter()
    {
        Scenes.Unloaded += () => IsFighting = false;
        Scenes.Loaded += NoteUnexpectedChange;
    }

    /// <summary>What the player was doing when they began to mash. None after a pause or a press elsewhere.</summary>
    private enum MashingStart
    {
        None,
        Fight,
        Payment,
    }

    public bool IsFighting { get; set; }

    /// <summary>Control that ignored the last press because the player has to pause first, or null.</summary>
    public SceneObject? BlockedTarget { get; private set; }

    /// <summary>How much of the required pause is over, from 0 to 1.</summary>
    public float PauseProgress => Math.Clamp((Time.CappedNow - releasedAt) / PauseSeconds, 0, 1);

    /// <summary>False while the player can't have noticed yet that keys now go to something else.</summary>
    public bool AllowsKey => HasSeen(FrontPopupSince) && HasSeen(unexpectedChangeAt);

    private static float ReactionSeconds => InputQueue.Current.ReactionSeconds;

    private static float FrontPopupSince => UiTargets.FrontPopup?.Since ?? float.MinValue;

    /// <summary>
    /// True if the press before has closed the window that shows what the player has bought. Behind it is the button
    /// that buys the same again, so that press counts as part of the payment.
    /// </summary>
    private bool HasClosedPurchase
    {
        get
        {
            bool hasClosedPopup = FrontPopupSince < pressedPopupSince;
            bool wasPurchase = pressedPopupSince < paidAt + ResultSeconds;
            return hasClosedPopup && wasPurchase;
        }
    }

    /// <summary>Popup that was in front at the last layout and has closed since, or null.</summary>
    private static PopupLayer? ClosedPopup
    {
        get
        {
            bool hasButtons = false;
            var spots = Ui.Current.Canvas.Spots;
            for (int i = spots.Length - 1; i >= 0; i--)
            {
                var owner = spots[i].Owner;
                hasButtons = hasButtons || owner.Get<Button>() is not null;
                if (owner.Get<PopupLayer>() is not { } popup)
                    continue;

                // A popup without buttons doesn't count, because the player had nothing to press there.
                bool isClosed = !popup.IsShown || owner.IsPendingDestroy;
                return hasButtons && isClosed ? popup : null;
            }

            return null;
        }
    }

    /// <summary>
    /// Notices a popup that has closed by itself, and a focus that has moved by itself. For a moment, keys then do
    /// nothing, because the player meant them for what was there before. Call this in every frame, before the layout is
    /// updated.
    /// </summary>
    public void Watch()
    {
        // If the player has pressed anything since they could see the popup, they have closed it themselves.
        bool hasClosedByItself = ClosedPopup is { } popup && lastPress.Time - popup.Since < ReactionSeconds;
        bool hasFocusMovedOn = Ui.Current.Keyboard.HasMovedOn;
        if (hasClosedByItself || hasFocusMovedOn && !hadFocusMovedOn)
            NoteUnexpectedChange();
        hadFocusMovedOn = hasFocusMovedOn;
    }

    /// <summary>
    /// True if the key is an attack or the like, which never clicks a button with a <see cref="MisclickGuard"/>.
    /// </summary>
    public bool IsForFight(Key key, SceneObject? target) =>
        IsFighting && Input.IsFightKey(key) && MisclickGuard.Protects(target);

    /// <summary>Registers a key press, and decides whether the player can have meant the target.</summary>
    /// <param name="target">What the key clicks, or null if it is left to the game.</param>
    public bool AcceptsKey(Key key, SceneObject? target)
    {
        if (target == null && !UiKeyboard.IsMenuKey(key))
            return true;
        PressKey(key);
        return AllowsKey && (target == null || !BlockIfMashing(target));
    }

    /// <summary>Call this when the player has paid, or when the next press might pay.</summary>
    public void NotePayment()
    {
        mashingStart = MashingStart.Payment;
        paidAt = Time.CappedNow;
    }

    /// <summary>Registers a key press, and finds out whether the player is mashing.</summary>
    public void PressKey(Key key)
    {
        // Fights don't use Enter, for example. So right after a fight, Enter is already pressed on purpose.
        bool isOnPurpose = mashingStart == MashingStart.Fight && !Input.IsFightKey(key);
        bool followsKey = lastPress.Key != Key.None;
        Register(new Press(key, Nowhere, null, Time.CappedNow), isRepeated: followsKey && !isOnPurpose);
    }

    /// <summary>Registers a click or tap.</summary>
    /// <returns>
    /// False if the target, or the popup in front, appeared too late for the player to have aimed at.
    /// </returns>
    public bool PressPointer(Vector2 point, SceneObject? target)
    {
        var previous = lastPress;
        bool isSamePlace = WasLastPressNear(Rect.Around(point, Vector2.Zero));
        bool isSameControl = target.Exists() && target == previous.Target && UiTargets.IsControl(target);
        bool isRepeated = isSamePlace || isSameControl;
        if (!isRepeated)
            mashingStart = MashingStart.None;
        Register(new Press(Key.None, point, target, Time.CappedNow), isRepeated);

        if (!HasSeen(FrontPopupSince))
            return false;
        if (!isRepeated || target == previous.Target)
            return true;

        // The finger is in the same place, but now over another target. Either that has appeared there, or the previous
        // press has removed what covered it.
        float uncoveredAt = MathF.Max(previous.Time, TouchableSince(target));
        return HasSeen(uncoveredAt);
    }

    public void Release() => releasedAt = Time.CappedNow;

    /// <summary>
    /// Ends the mashing when the player moves the keyboard focus, since the next press is aimed at something else.
    /// </summary>
    public void NoteFocusMoved()
    {
        // Shortly after a fight, the arrow keys may still have been meant for the hero.
        if (mashingStart == MashingStart.Fight && PauseProgress < 1)
            return;
        lastPress = NoPress;
        mashingStart = MashingStart.None;
        BlockedTarget = null;
    }

    /// <summary>True if the last press was a click or tap in or near the place.</summary>
    public bool WasLastPressNear(in Rect place) => place.Grown(SamePlaceDistance).Contains(lastPress.Point);

    /// <summary>
    /// Decides whether the target ignores the last press because the player is mashing. <see cref="BlockedTarget"/>
    /// keeps the answer.
    /// </summary>
    public bool BlockIfMashing(SceneObject target)
    {
        // The focus has come to the target by itself, when another control disappeared.
        var keyboard = Ui.Current.Keyboard;
        bool hasUnexpectedFocus = keyboard.HasMovedOn && keyboard.Focus?.Owner == target;
        bool isUnexpected = hasUnexpectedFocus || MisclickGuard.IsUnexpected(target);
        bool isCostly = mashingStart != MashingStart.None && MisclickGuard.Protects(target);
        bool isBlocked = ReactionSeconds > 0 && isMashing && (isUnexpected || isCostly);
        BlockedTarget = isBlocked ? target : null;
        return isBlocked;
    }

    /// <summary>When the object's touch area was switched on.</summary>
    private static float TouchableSince(SceneObject? target) =>
        target.OrNull()?.Get<TouchArea>().OrNull()?.Since ?? float.MinValue;

    /// <summary>
    /// True if the player has had time to notice what appeared at the given <see cref="Time.CappedNow"/>.
    /// </summary>
    private static bool HasSeen(float appearedAt) => Time.CappedNow - appearedAt >= ReactionSeconds;

    private void NoteUnexpectedChange() => unexpectedChangeAt = Time.CappedNow;

    /// <summary>Remembers the press, and what the player was doing if it is part of mashing.</summary>
    /// <param name="isRepeated">True if the press is like the one before, and may be part of mashing.</param>
    private void Register(Press press, bool isRepeated)
    {
        bool hasPaused = PauseProgress >= 1;
        isMashing = isRepeated && !hasPaused;
        if (IsFighting)
            mashingStart = MashingStart.Fight;
        else if (hasPaused)
            mashingStart = MashingStart.None;
        else if (mashingStart == MashingStart.None && HasClosedPurchase)
            mashingStart = MashingStart.Payment;

        // The pause begins when the player releases the key or button.
        releasedAt = float.MaxValue;
        lastPress = press;
        pressedPopupSince = FrontPopupSince;
        BlockedTarget = null;
    }

    /// <summary>A key press has no point and no target, a click or tap has no key.</summary>
    private readonly record struct Press(Key Key, Vector2 Point, SceneObject? Target, float Time);
}
