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

    /// <summary>After a payment, the window with the bought goods opens within this time.</summary>
    private const float ResultSeconds = 3;

    /// <summary>Two clicks or taps count as the same place up to this distance, in units of the interface.</summary>
    private const float SamePlaceDistance = 40;

    /// <summary>Value of <see cref="releasedAt"/> while the player holds a key or button.</summary>
    private const float NotReleased = float.MaxValue;

    /// <summary>Value of <see cref="Press.Point"/> for a key, which is not near any place on the screen.</summary>
    private static readonly Vector2 Nowhere = new(float.MaxValue);

    private static readonly Press NoPress = new(Key.None, Nowhere, null, float.MinValue);

    private Press lastPress = NoPress;

    /// <summary>True if the last press was one of several, without a pause between them.</summary>
    private bool isMashing;

    private MashingStart mashingStart;

    /// <summary>When the player released the last key or button, or <see cref="NotReleased"/>.</summary>
    private float releasedAt = float.MinValue;

    /// <summary>Opening time of the popup that was in front at the last press.</summary>
    private float pressedPopupSince = float.MinValue;

    /// <summary>
    /// When a scene was last loaded, a popup last closed by itself, or the focus last moved by itself.
    /// </summary>
    private float unexpectedChangeAt = float.MinValue;

    private float paidAt = float.MinValue;

    public PressFilter()
    {
        Scenes.Unloaded += () => IsFighting = false;
        Scenes.Loaded += NoteUnexpectedChange;
    }

    /// <summary>
    /// What the player was doing when they began to press again and again. None after a pause or a click elsewhere.
    /// </summary>
    private enum MashingStart
    {
        None,
        Fight,
        Payment,
    }

    public bool IsFighting { get; set; }

    /// <summary>Control that ignored the last press because the player has to pause first, or null.</summary>
    public SceneObject? BlockedTarget { get; private set; }

    /// <summary>
    /// How much of the pause that ends the mashing is over, from 0 to 1. It is 0 while the player holds a key or
    /// button.
    /// </summary>
    public float PauseProgress => Math.Clamp((Time.CappedNow - releasedAt) / PauseSeconds, 0, 1);

    /// <summary>
    /// False for a moment after a popup has opened or closed, or the focus has moved by itself. The player can't have
    /// noticed yet that keys now do something else.
    /// </summary>
    public bool AllowsKey => HasHadTimeToSee(FrontPopupSince) && HasHadTimeToSee(unexpectedChangeAt);

    private static float ReactionSeconds => InputQueue.Current.ReactionSeconds;

    /// <summary>When the popup in front opened.</summary>
    private static float FrontPopupSince => UiTargets.FrontPopup?.Since ?? float.MinValue;

    /// <summary>
    /// True if the last press has closed the window with the bought goods. Behind that window is the button that buys
    /// the same again, so the next press could pay by accident.
    /// </summary>
    private bool HasClosedBoughtGoods
    {
        get
        {
            bool hasClosedPopup = FrontPopupSince < pressedPopupSince;
            bool hadBoughtGoods = pressedPopupSince < paidAt + ResultSeconds;
            return hasClosedPopup && hadBoughtGoods;
        }
    }

    /// <summary>
    /// Popup that was in front when the canvas was last built, and has closed since then. Null if there is none, or if
    /// the popup had no buttons.
    /// </summary>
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
    /// Checks whether a popup has closed by itself. For a moment, keys then do nothing, because the player meant them
    /// for the popup. Call this in every frame, before the canvas is rebuilt.
    /// </summary>
    public void NoticeClosedPopup()
    {
        // If the player has pressed anything since they could see the popup, they have closed it themselves.
        bool hasPopupClosedByItself = ClosedPopup is { } popup && lastPress.Time - popup.Since < ReactionSeconds;
        if (hasPopupClosedByItself)
            NoteUnexpectedChange();
    }

    /// <summary>
    /// True if the player is fighting with this key, such as Space for an attack, and the target has a
    /// <see cref="MisclickGuard"/>. The key must then not click the target.
    /// </summary>
    public bool IsForFight(Key key, SceneObject? target) =>
        IsFighting && Input.IsFightKey(key) && MisclickGuard.Protects(target);

    /// <summary>
    /// Registers a key press, and decides whether the player can have meant it. Always accepts keys that only the game
    /// uses, such as those for walking.
    /// </summary>
    /// <param name="target">The control that the key clicks, or null if the game gets the key.</param>
    /// <returns>False if the player has probably pressed the key by accident, so that it must do nothing.</returns>
    public bool TryAcceptKey(Key key, SceneObject? target)
    {
        bool isOnlyForGame = target == null && !UiKeyboard.IsMenuKey(key);
        if (isOnlyForGame)
            return true;

        PressKey(key);
        if (!AllowsKey)
            return false;
        return target == null || !BlockIfMashing(target);
    }

    /// <summary>Call this when the player has paid, or when the next press might pay.</summary>
    public void NotePayment()
    {
        mashingStart = MashingStart.Payment;
        paidAt = Time.CappedNow;
    }

    /// <summary>
    /// Registers a key press, and finds out whether the player is mashing: pressing keys again and again, without
    /// looking at what they click.
    /// </summary>
    public void PressKey(Key key)
    {
        // Players may still press the keys for attacks right after a fight. But other keys, such as Enter, are not for
        // fights, so the player means the first press of such a key.
        bool isMeant = mashingStart == MashingStart.Fight && !Input.IsFightKey(key);
        bool wasLastPressKey = lastPress.Key != Key.None;
        var press = new Press(key, Nowhere, Target: null, Time.CappedNow);
        RegisterPress(press, isRepeated: wasLastPressKey && !isMeant);
    }

    /// <summary>Registers a click or tap, and decides whether the player can have meant the target.</summary>
    /// <returns>
    /// False if the target, or the popup in front, has appeared so late that the player can't have seen it before.
    /// </returns>
    public bool TryAcceptClick(Vector2 point, SceneObject? target)
    {
        var previous = lastPress;
        bool isSamePlace = IsSamePlaceAsLastPress(point, target);

        // A click elsewhere is aimed at something else, so it ends the mashing.
        if (!isSamePlace)
            mashingStart = MashingStart.None;
        RegisterPress(new Press(Key.None, point, target, Time.CappedNow), isRepeated: isSamePlace);

        if (!HasHadTimeToSee(FrontPopupSince))
            return false;

        // The player knows the target: they have moved the mouse or finger there, or have clicked the target before.
        if (!isSamePlace || target == previous.Target)
            return true;

        // The player has clicked the same place again, but another target is there now. Either the target has just been
        // switched on, or the previous click has removed what was in front of it.
        float uncoveredAt = MathF.Max(previous.Time, TouchableSince(target));
        return HasHadTimeToSee(uncoveredAt);
    }

    /// <summary>True if the click hits the same control as the last press, or nearly the same place.</summary>
    private bool IsSamePlaceAsLastPress(Vector2 point, SceneObject? target)
    {
        bool isSameControl = target.Exists() && target == lastPress.Target && UiTargets.IsControl(target);
        return isSameControl || WasLastPressNear(Rect.Around(point, Vector2.Zero));
    }

    /// <summary>
    /// Call this when something has changed that the player may not expect, such as the place of the focus. For a
    /// moment, keys then do nothing.
    /// </summary>
    public void NoteUnexpectedChange() => unexpectedChangeAt = Time.CappedNow;

    /// <summary>
    /// Starts to measure the pause that ends the mashing. Call this when the player releases a key or button.
    /// </summary>
    public void Release() => releasedAt = Time.CappedNow;

    /// <summary>
    /// Call this when the player has moved the keyboard focus. This ends the mashing, because the next press is aimed
    /// at something else.
    /// </summary>
    public void NoteFocusMoved()
    {
        // Shortly after a fight, the player may still have meant the arrow keys for the hero.
        bool wasJustFighting = mashingStart == MashingStart.Fight && PauseProgress < 1;
        if (wasJustFighting)
            return;

        lastPress = NoPress;
        mashingStart = MashingStart.None;
        BlockedTarget = null;
    }

    /// <summary>True if the last press was a click or tap in or near the place.</summary>
    public bool WasLastPressNear(in Rect place) => place.Grown(SamePlaceDistance).Contains(lastPress.Point);

    /// <summary>
    /// Finds out whether the target must ignore the last press, because the player is mashing (pressing again and
    /// again) and could click the target by accident. If so, remembers the target as <see cref="BlockedTarget"/>.
    /// </summary>
    /// <returns>True if the target must ignore the press.</returns>
    public bool BlockIfMashing(SceneObject target)
    {
        BlockedTarget = null;
        if (!isMashing || !MisclickGuard.PlayerNeedsReactionTime)
            return false;

        // The focus may have moved to the target by itself, for example when another control disappeared.
        var keyboard = Ui.Current.Keyboard;
        bool hasUnexpectedFocus = keyboard.Focus.HasMovedUnexpectedly && keyboard.FocusedControl?.Owner == target;
        bool isUnexpected = hasUnexpectedFocus || MisclickGuard.IsUnexpected(target);

        // After a fight or a payment, every guarded button ignores mashing, even an expected one.
        bool isAfterFightOrPayment = mashingStart != MashingStart.None && MisclickGuard.Protects(target);

        bool isBlocked = isUnexpected || isAfterFightOrPayment;
        if (isBlocked)
            BlockedTarget = target;
        return isBlocked;
    }

    /// <summary>When the object's touch area was switched on.</summary>
    private static float TouchableSince(SceneObject? target) =>
        target.OrNull()?.Get<TouchArea>().OrNull()?.Since ?? float.MinValue;

    /// <summary>
    /// True if the player has had time to see and understand what appeared at the given <see cref="Time.CappedNow"/>.
    /// </summary>
    private static bool HasHadTimeToSee(float appearedAt) => Time.CappedNow - appearedAt >= ReactionSeconds;

    /// <summary>
    /// Remembers the press, to compare the next one with it. Also finds out whether the player is mashing (pressing
    /// again and again without a pause), and what they were doing when the mashing began.
    /// </summary>
    /// <param name="isRepeated">
    /// True if the player has pressed a key after a key, or has clicked the same place or control again.
    /// </param>
    private void RegisterPress(Press press, bool isRepeated)
    {
        bool hasPaused = PauseProgress >= 1;
        isMashing = isRepeated && !hasPaused;
        mashingStart = FindMashingStart(hasPaused);

        // The next pause begins only when the player releases the key or button.
        releasedAt = NotReleased;
        lastPress = press;
        pressedPopupSince = FrontPopupSince;
        BlockedTarget = null;
    }

    /// <summary>Returns what the player was doing when they began to press without a pause.</summary>
    private MashingStart FindMashingStart(bool hasPaused)
    {
        if (IsFighting)
            return MashingStart.Fight;
        if (hasPaused)
            return MashingStart.None;

        // The mashing has begun earlier, so its start stays the same.
        if (mashingStart != MashingStart.None)
            return mashingStart;
        return HasClosedBoughtGoods ? MashingStart.Payment : MashingStart.None;
    }

    /// <summary>A key press, click or tap.</summary>
    /// <param name="Key">The key, or None for a click or tap.</param>
    /// <param name="Point">Place of the click or tap, or <see cref="Nowhere"/> for a key.</param>
    /// <param name="Target">Object that was clicked. Null for a key, or if there was none.</param>
    private readonly record struct Press(Key Key, Vector2 Point, SceneObject? Target, float Time);
}
