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

    /// <summary>
    /// In menus, the mashing stops after this shorter pause. There, a player may press something once a second and mean
    /// each press.
    /// </summary>
    private const float PauseSecondsInMenu = 0.8f;

    /// <summary>After a payment, the window with the bought goods opens within this time.</summary>
    private const float ResultSeconds = 3;

    /// <summary>Two clicks or taps count as the same place up to this distance, in units of the interface.</summary>
    private const float SamePlaceDistance = 40;

    /// <summary>The last press, or null if there was none, or if the player has moved the focus since then.</summary>
    private Press? lastPress;

    /// <summary>True if the player has paused since the last press. An arrow at the edge does not count.</summary>
    private bool hasPaused;

    /// <summary>True if the last press was one of several, without a pause between them.</summary>
    private bool isMashing;

    /// <summary>
    /// True if the player presses the same key or place too fast to see what each press does, or has kept pressing it
    /// since a payment. Buttons for which players come (<see cref="MisclickGuard.IsExpected"/>) then need a pause.
    /// </summary>
    private bool isRushing;

    /// <summary>
    /// True if the player has been pressing Enter again and again since before they could see the popup in front.
    /// </summary>
    private bool isEnterOlderThanPopup;

    private MashingStart mashingStart;

    /// <summary>Popup with buttons that was in front at the last check, or null.</summary>
    private PopupLayer? lastPopup;

    /// <summary>Opening time of the popup that was in front at the last press.</summary>
    private float pressedPopupSince = float.MinValue;

    /// <summary>
    /// When a scene was last loaded, a popup last closed by itself, or the focus last moved by itself.
    /// </summary>
    private float unexpectedChangeAt = float.MinValue;

    /// <summary>When the last key or letter arrived.</summary>
    private float lastKeyAt = float.MinValue;

    /// <summary>True if the player is still writing although the text field has disappeared.</summary>
    private bool isWritingLostText;

    /// <summary>When the player last paid in this scene.</summary>
    private float paidAt = float.MinValue;

    /// <summary>Starts to check all presses. Nothing else in the interface needs the filter.</summary>
    public PressFilter(Ui ui)
    {
        ui.Keyboard.KeyArriving += OnKeyArriving;
        ui.Keyboard.ChooseEffect = ChooseKeyEffect;
        ui.Pointers.MayPress = AcceptsPress;
        ui.Pointers.MayClick = target => !BlockIfMashing(target);

        Scenes.Loaded += OnSceneLoaded;
        ui.Keyboard.Focus.MovedByItself += NoteUnexpectedChange;
        ui.Keyboard.FocusMovedByPlayer += OnFocusMovedByPlayer;
        ui.Keyboard.FocusMovedByGame += OnFocusMovedByGame;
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

    /// <summary>Control that ignored the last press because the player has to pause first, or null.</summary>
    public SceneObject? BlockedTarget { get; private set; }

    /// <summary>
    /// How much of the pause that ends the mashing is over, from 0 to 1. It is 0 while the player holds a key or
    /// button.
    /// </summary>
    public float PauseProgress
    {
        get
        {
            bool isHolding = Input.IsAnyDown || lastPress?.Time > Input.ReleasedAt;
            return isHolding ? 0 : Math.Clamp((Time.CappedNow - Input.ReleasedAt) / NecessaryPause, 0, 1);
        }
    }

    /// <summary>
    /// False for a moment after a popup has opened or closed, or the focus has moved by itself. The player can't have
    /// noticed yet that keys now do something else.
    /// </summary>
    public bool AllowsKey => HasHadTimeToSee(FrontPopupSince) && HasHadTimeToSee(unexpectedChangeAt);

    /// <summary>How long the player has to press nothing until a blocked control works again.</summary>
    private float NecessaryPause =>
        mashingStart switch
        {
            MashingStart.Payment => PauseSecondsInMenu,
            MashingStart.None when isRushing => PauseSecondsInMenu,
            _ => PauseSeconds,
        };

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
            // If the popup in front is older than the one at the last press, that one has closed.
            bool hasClosedPopup = FrontPopupSince < pressedPopupSince;
            bool hadBoughtGoods = pressedPopupSince < paidAt + ResultSeconds;
            return hasClosedPopup && hadBoughtGoods;
        }
    }

    /// <summary>Call this in each frame when the interface has been laid out.</summary>
    public void Update()
    {
        NoticePause();
        NoticeClosedPopup();
    }

    /// <summary>Call this when the player has paid, or when the next press might pay.</summary>
    public void NotePayment()
    {
        mashingStart = MashingStart.Payment;
        paidAt = Time.CappedNow;
    }

    /// <summary>True if the last press was a click or tap in or near the place.</summary>
    public bool WasLastPressNear(in Rect place) =>
        lastPress?.Point is { } point && place.Grown(SamePlaceDistance).Contains(point);

    /// <summary>
    /// True if the player has had time to see and understand what appeared at the given <see cref="Time.CappedNow"/>.
    /// </summary>
    private static bool HasHadTimeToSee(float appearedAt) => Time.CappedNow - appearedAt >= ReactionSeconds;

    /// <summary>Ends the mashing if the player has pressed nothing for long enough.</summary>
    private void NoticePause()
    {
        if (PauseProgress < 1)
            return;

        hasPaused = true;
        BlockedTarget = null;
    }

    /// <summary>
    /// Checks whether a popup has closed by itself. For a moment, keys then do nothing, because the player meant them
    /// for the popup.
    /// </summary>
    private void NoticeClosedPopup()
    {
        // A popup that has closed may be destroyed already.
        var popup = lastPopup;
        if (popup != null && HasClosedByItself(popup))
            NoteUnexpectedChange();

        // Remembers the popup in front for the next check, unless it has no buttons that the player could press.
        var front = UiTargets.FrontPopup;
        bool hasButtons = front?.Owner.Parent?.Find<Button>() != null;
        lastPopup = hasButtons ? front : null;
    }

    /// <summary>True if the popup has closed before the player could see it and press something.</summary>
    private bool HasClosedByItself(PopupLayer popup)
    {
        bool isOpen = popup.IsShown && !popup.Owner.IsPendingDestroy;
        bool hasPlayerClosedIt = lastPress != null && lastPress.Time - popup.Since >= ReactionSeconds;
        return !isOpen && !hasPlayerClosedIt;
    }

    private void OnSceneLoaded()
    {
        // A popup in the new scene can't show what was bought in the old one.
        paidAt = float.MinValue;
        NoteUnexpectedChange();
    }

    private void OnKeyArriving()
    {
        Update();

        // If the text field disappears while the player is writing, the rest of the word must not click anything. This
        // ends when the player pauses.
        bool hasPausedTyping = HasHadTimeToSee(lastKeyAt);
        lastKeyAt = Time.CappedNow;
        bool hasLostText = Ui.Current.Keyboard.Typing.TryEndLostText();
        isWritingLostText = !hasPausedTyping && (hasLostText || isWritingLostText);
    }

    /// <summary>
    /// For a moment, keys do nothing, because the player may not expect what has changed, such as the place of the
    /// focus.
    /// </summary>
    private void NoteUnexpectedChange() => unexpectedChangeAt = Time.CappedNow;

    /// <summary>Ends the mashing, because the next press is aimed at another control.</summary>
    private void OnFocusMovedByPlayer()
    {
        // Shortly after a fight, the player may still have meant the arrow keys for the hero. So the mashing goes on.
        bool wasJustFighting = mashingStart == MashingStart.Fight && PauseProgress < 1;
        if (wasJustFighting)
            return;

        lastPress = null;
        mashingStart = MashingStart.None;
        BlockedTarget = null;
    }

    /// <summary>
    /// If the control costs something, it ignores mashing, as after a payment. Otherwise, a player who is still
    /// pressing Enter could click it by accident.
    /// </summary>
    private void OnFocusMovedByGame(SceneObject control)
    {
        if (MisclickGuard.Protects(control))
            NotePayment();
    }

    /// <summary>Registers a key press, and decides whether it has its normal effect.</summary>
    /// <param name="target">The control that the key would click, or null if the key is for the game.</param>
    /// <param name="endsText">True if the player was writing a text until this key.</param>
    private KeyEffect ChooseKeyEffect(Key key, SceneObject? target, bool endsText)
    {
        // The player still means the text field that has disappeared.
        if (isWritingLostText)
            return KeyEffect.Nothing;

        // At the edge of the screen, an arrow finds no other control. It does no harm, and doesn't count as a press.
        bool isArrowAtEdge = target == null && UiKeyboard.IsArrow(key) && Ui.Current.Keyboard.FocusedControl != null;
        if (isArrowAtEdge)
            return KeyEffect.Normal;
        RegisterKey(key);

        // During a fight, the keys for attacks are for the hero. A guarded button may appear at any time, and must not
        // be clicked by the next attack.
        bool isForFight = Ui.Current.IsFighting && Input.IsFightKey(key);
        if (isForFight && MisclickGuard.Protects(target))
            return KeyEffect.OnlyGame;

        // The player always means the key that sends or leaves their text, and keys that only the game uses, such as
        // those for walking.
        bool isMenuKey = key is Key.Enter or Key.Escape or Key.PadStart;
        bool isOnlyForGame = target == null && !isMenuKey;
        if (endsText || isOnlyForGame)
            return KeyEffect.Normal;

        // All other keys are ignored if the player can't have seen yet what is on the screen now, or is mashing.
        bool isIgnored = !AllowsKey || (target != null && BlockIfMashing(target));
        return isIgnored ? KeyEffect.Nothing : KeyEffect.Normal;
    }

    /// <summary>
    /// Registers a key press, and finds out whether the player is mashing: pressing keys again and again, without
    /// looking at what they click.
    /// </summary>
    private void RegisterKey(Key key)
    {
        // Right after a fight, players may still press the keys for attacks. Other keys, such as Enter, are not for
        // fights, so the player means the menu.
        bool isForMenu = mashingStart == MashingStart.Fight && !Input.IsFightKey(key);
        bool wasLastPressKey = lastPress is { Point: null };
        isEnterOlderThanPopup = WasPressingEnterBeforePopup(key);
        RegisterPress(new Press(key, Point: null, Target: null, Time.CappedNow), isRepeated: wasLastPressKey);

        // isRushing stays as it is. So if the player has started the stage with the same key, and has pressed it since
        // then, they have to pause before they can start the next one.
        if (isForMenu)
            isMashing = false;
    }

    /// <summary>
    /// True if the player was pressing Enter again and again when the popup in front opened, and has not paused since
    /// then. They can't mean that popup yet.
    /// </summary>
    private bool WasPressingEnterBeforePopup(Key key)
    {
        bool isEnterAgain = UiKeyboard.KeyboardKeyOf(key) == Key.Enter && lastPress?.Key == key && !hasPaused;
        bool couldSeePopup = lastPress?.Time >= FrontPopupSince + ReactionSeconds;
        return isEnterAgain && (isEnterOlderThanPopup || !couldSeePopup);
    }

    /// <summary>Registers a click or tap, and decides whether the player can have meant the target.</summary>
    /// <returns>
    /// False if the target, or the popup in front, has appeared so late that the player can't have seen it before.
    /// </returns>
    private bool AcceptsPress(Vector2 point, SceneObject? target)
    {
        var previous = lastPress;
        bool isSameControl = target.Exists() && target == previous?.Target && UiTargets.IsControl(target);
        bool isSamePlace = isSameControl || WasLastPressNear(Rect.Around(point, Vector2.Zero));

        // A click elsewhere is aimed at something else, so it ends the mashing.
        if (!isSamePlace)
            mashingStart = MashingStart.None;
        isEnterOlderThanPopup = false;
        RegisterPress(new Press(Key.None, point, target, Time.CappedNow), isRepeated: isSamePlace);

        if (!HasHadTimeToSee(FrontPopupSince))
            return false;

        // The player knows the target, because they have moved the mouse or finger to it.
        if (previous == null || !isSamePlace)
            return true;

        // The player knows the target, because they have clicked it before.
        if (target == previous.Target)
            return true;

        // The player has clicked the same place again, but another target is there now. The previous click may have
        // removed what was in front of it, or the target may have been switched on since then. In both cases, the
        // player needs time to see that.
        float touchableSince = target.OrNull()?.Get<TouchArea>().OrNull()?.Since ?? float.MinValue;
        return HasHadTimeToSee(previous.Time) && HasHadTimeToSee(touchableSince);
    }

    /// <summary>
    /// Ignores the last press if the player may have clicked the target by accident, because they are pressing again
    /// and again. Remembers the target as <see cref="BlockedTarget"/> then.
    /// </summary>
    /// <returns>True if the target must ignore the press.</returns>
    private bool BlockIfMashing(SceneObject target)
    {
        if (!MisclickGuard.PlayerNeedsReactionTime || !NeedsPause(target))
            return false;

        BlockedTarget = target;
        return true;
    }

    /// <summary>True if the player has to pause before they can click the target.</summary>
    private bool NeedsPause(SceneObject target)
    {
        // The player can't mean something that has appeared unasked while they were pressing, such as a revival.
        if (MisclickGuard.IsUnexpected(target))
            return isMashing || isEnterOlderThanPopup;

        // The player presses too fast, or has not paused since a payment.
        if (isRushing && MisclickGuard.IgnoresRushedPresses(target))
            return true;
        if (!isMashing)
            return false;

        // The player may still mean the control on which the focus was before.
        var keyboard = Ui.Current.Keyboard;
        bool hasFocusJumpedHere = keyboard.Focus.IsAtUnexpectedPlace && keyboard.FocusedControl?.Owner == target;
        if (hasFocusJumpedHere)
            return true;

        // Right after a fight or a payment, the player may still mean that.
        bool isAfterFightOrPayment = mashingStart != MashingStart.None;
        return isAfterFightOrPayment && MisclickGuard.Protects(target);
    }

    /// <summary>
    /// Remembers the press, to compare the next one with it. Also finds out whether the player is mashing (pressing
    /// again and again without a pause), and what they were doing when the mashing began.
    /// </summary>
    /// <param name="isRepeated">
    /// True if the player has pressed a key after a key, or has clicked the same place or control again.
    /// </param>
    private void RegisterPress(Press press, bool isRepeated)
    {
        NoticePause();
        isMashing = isRepeated && !hasPaused;
        isRushing = isMashing && IsRushedPress(press);
        mashingStart = FindMashingStart();

        lastPress = press;
        hasPaused = false;
        pressedPopupSince = FrontPopupSince;
        BlockedTarget = null;
    }

    /// <summary>
    /// True if the player has pressed the same key again after a payment, or before they could see what it did. This
    /// goes on until they pause or press another key.
    /// </summary>
    private bool IsRushedPress(Press press)
    {
        bool isSameKey = press.Key == lastPress?.Key;
        bool hasJustPaid = mashingStart == MashingStart.Payment;
        bool couldSeeLastPress = lastPress != null && HasHadTimeToSee(lastPress.Time);
        return isSameKey && (isRushing || hasJustPaid || !couldSeeLastPress);
    }

    /// <summary>Returns what the player was doing when they began to press without a pause.</summary>
    private MashingStart FindMashingStart()
    {
        if (Ui.Current.IsFighting)
            return MashingStart.Fight;
        if (hasPaused)
            return MashingStart.None;

        // The mashing has begun earlier, so its start stays the same.
        if (mashingStart != MashingStart.None)
            return mashingStart;
        return HasClosedBoughtGoods ? MashingStart.Payment : MashingStart.None;
    }

    /// <summary>A key press, click or tap.</summary>
    /// <param name="Key">The key, or <see cref="Key.None"/> for a click or tap.</param>
    /// <param name="Point">Place of the click or tap, or null for a key.</param>
    /// <param name="Target">Object that was clicked. Null for a key, or if there was none.</param>
    private sealed record Press(Key Key, Vector2? Point, SceneObject? Target, float Time);
}
