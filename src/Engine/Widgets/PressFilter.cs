namespace Orvane.Engine;

/// <summary>
/// Ignores presses that were meant for something else: for what was there a moment ago, or for the hero in a fight. A
/// moment is <see cref="InputQueue.ReactionSeconds"/>. In most tests, that is 0, and every press counts.
/// </summary>
internal sealed class PressFilter
{
    /// <summary>Players need this long to notice that a fight is over, and to stop pressing its keys.</summary>
    private const float SecondsAfterFight = 1;

    /// <summary>Two clicks count as a double click up to this distance, in units of the interface.</summary>
    private const float DoubleClickDistance = 40;

    /// <summary>The last press that counted, or null.</summary>
    private Press? lastPress;

    /// <summary>Popup with buttons that was in front in the last frame, or null.</summary>
    private PopupLayer? lastPopup;

    /// <summary>
    /// When a scene was last loaded, a popup last closed by itself, or the focus last moved by itself.
    /// </summary>
    private float unexpectedChangeAt = float.MinValue;

    /// <summary>When the last fight ended. While a fight goes on, this is now.</summary>
    private float foughtAt = float.MinValue;

    /// <summary>Starts to check all presses. Nothing else in the interface needs the filter.</summary>
    public PressFilter(Ui ui)
    {
        ui.Keyboard.ChooseEffect = ChooseKeyEffect;
        ui.Pointers.MayPress = AcceptsPress;
        Scenes.Loaded += NoteUnexpectedChange;
        ui.Keyboard.Focus.MovedByItself += NoteUnexpectedChange;
    }

    /// <summary>
    /// False for a moment after a popup has opened, or something has changed by itself. The player can't have noticed
    /// yet that keys now do something else.
    /// </summary>
    public bool AllowsKey => CouldSeePopup && HasPassedSince(unexpectedChangeAt);

    /// <summary>True if the player has had time to see the popup in front, or if there is none.</summary>
    private static bool CouldSeePopup => HasPassedSince(UiTargets.FrontPopup?.Since ?? float.MinValue);

    /// <summary>Call this in each frame when the interface has been laid out.</summary>
    public void Update()
    {
        if (Ui.Current.IsFighting)
            foughtAt = Time.CappedNow;
        if (HasClosedByItself(lastPopup))
            NoteUnexpectedChange();

        // A popup without buttons, such as the one that waits for the service, is not there to be answered.
        var popup = UiTargets.FrontPopup;
        lastPopup = popup?.Owner.Parent?.Find<Button>() == null ? null : popup;
    }

    /// <summary>True if the player has had time to see what happened then.</summary>
    /// <param name="time">A time of <see cref="Time.CappedNow"/>.</param>
    private static bool HasPassedSince(float time) => Time.CappedNow - time >= InputQueue.Current.ReactionSeconds;

    /// <summary>True if the popup has closed before the player could see it and press something.</summary>
    private bool HasClosedByItself(PopupLayer? popup)
    {
        // A popup that has closed may be destroyed already.
        bool isClosed = popup is { IsShown: false } or { Owner.IsPendingDestroy: true };
        float? seenAt = popup?.Since + InputQueue.Current.ReactionSeconds;
        bool hasBeenAnswered = lastPress != null && lastPress.Time >= seenAt;
        return isClosed && !hasBeenAnswered;
    }

    private void NoteUnexpectedChange() => unexpectedChangeAt = Time.CappedNow;

    /// <summary>Decides whether a key has its normal effect.</summary>
    /// <param name="target">The control that the key would click, or null if the key is for the game.</param>
    /// <param name="endsText">True if the player was writing a text until this key.</param>
    private KeyEffect ChooseKeyEffect(Key key, SceneObject? target, bool endsText)
    {
        Update();
        if (IsForHero(key) && MisclickGuard.Protects(target))
            return KeyEffect.OnlyGame;

        // The player always means the key that sends or leaves their text, and keys that only the game uses, such as
        // those for walking.
        bool isMenuKey = key is Key.Enter or Key.Escape or Key.PadStart;
        bool isAlwaysMeant = endsText || (target == null && !isMenuKey);
        bool counts = isAlwaysMeant || (AllowsKey && !IsSecondHalf(target, point: null));
        if (counts)
            lastPress = new Press(target, Point: null, Time.CappedNow);
        return counts ? KeyEffect.Normal : KeyEffect.Nothing;
    }

    /// <summary>True if fights use the key, and there is a fight or has been one a moment ago.</summary>
    private bool IsForHero(Key key)
    {
        bool hasJustFought = MisclickGuard.PlayerNeedsReactionTime && Time.CappedNow - foughtAt < SecondsAfterFight;
        return (Ui.Current.IsFighting || hasJustFought) && Input.IsFightKey(key);
    }

    /// <summary>Decides whether a finger or mouse button can have been meant for what is now under it.</summary>
    private bool AcceptsPress(Vector2 point, SceneObject? target)
    {
        bool counts = CouldSeePopup && !IsSecondHalf(target, point);
        if (counts)
            lastPress = new Press(target, point, Time.CappedNow);
        return counts;
    }

    /// <summary>
    /// True if the press is the second half of a double click that must not count: on a guarded control, or on what was
    /// behind the target of the first half.
    /// </summary>
    /// <param name="point">Place of a click or tap, or null for a key.</param>
    private bool IsSecondHalf(SceneObject? target, Vector2? point)
    {
        if (lastPress == null || HasPassedSince(lastPress.Time))
            return false;
        if (lastPress.HasHit(target))
            return MisclickGuard.Protects(target);
        return point is { } here && lastPress.Point is { } there && Vector2.Distance(here, there) < DoubleClickDistance;
    }

    /// <summary>A key press, click or tap.</summary>
    /// <param name="Target">The control that it has clicked, or null.</param>
    /// <param name="Point">Place of a click or tap, or null for a key.</param>
    private sealed record Press(SceneObject? Target, Vector2? Point, float Time)
    {
        // The target may disappear after the press.
        private readonly string? name = Target.OrNull()?.Name;
        private readonly ScrollView? list = UiPointers.ScrollViewOf(Target);

        /// <summary>True for the target, and for the same button of another row of its list.</summary>
        public bool HasHit(SceneObject? target) =>
            target == Target
            || (list.Exists() && list == UiPointers.ScrollViewOf(target).OrNull() && name == target?.Name);
    }
}
