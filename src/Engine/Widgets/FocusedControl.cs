namespace Orvane.Engine;

/// <summary>How the keyboard focus came to a control.</summary>
internal enum FocusReason
{
    /// <summary>
    /// The player moved it there. This includes the next row of a list whose focused row has disappeared.
    /// </summary>
    Player,

    /// <summary>The player moved it there while steering a hero by the arrow keys.</summary>
    PlayerWhileSteering,

    /// <summary>
    /// It moved on by itself, because its button disappeared from a view that stays, or because the player pressed the
    /// open tab or row. The player may still be mashing what had the focus before.
    /// </summary>
    MovedOn,

    /// <summary>The whole view with the focused control gave way to another view.</summary>
    ViewReplaced,

    /// <summary>The game put it where a player would start, for example when a window opened.</summary>
    Automatic,
}

/// <summary>
/// One stay of the keyboard focus at a control. <see cref="UiFocus"/> makes a new one for each move, and keeps the old
/// ones to which the focus may return.
/// </summary>
/// <param name="opener">The stay before the view opened in which this control is, or null.</param>
internal sealed class FocusedControl(SceneObject target, Rect bounds, FocusReason reason, FocusedControl? opener)
{
    /// <summary>The player stops mashing by pressing nothing for this long.</summary>
    private const float PauseSeconds = 1;

    private readonly bool wasDefaultButton = IsDefaultButton(target);
    private readonly bool wasStart = IsStart(target);

    public SceneObject Target => target;

    /// <summary>Name of the target, also after that is destroyed.</summary>
    public string Name { get; } = target.Name;

    public FocusReason Reason => reason;

    /// <summary>True if the player neither moved the focus here nor pressed something to go on from.</summary>
    public bool IsPlacedByGame => reason is FocusReason.Automatic or FocusReason.ViewReplaced;

    public FocusedControl? Opener => opener;

    /// <summary>Where the player was before the first of the views opened that have led here.</summary>
    public FocusedControl FirstOpener => opener?.FirstOpener ?? this;

    /// <summary>
    /// The latest opener that is on the screen, if it disappeared and came back during this stay. Otherwise null.
    /// </summary>
    public FocusedControl? ReturnedOpener
    {
        get
        {
            var latest = opener;
            while (latest is { IsAvailable: false })
                latest = latest.Opener;
            return latest != null && UiTargets.TouchableSince(latest.Target) >= Since ? latest : null;
        }
    }

    /// <summary>When the focus came, by <see cref="Time.CappedNow"/> as all times here.</summary>
    public float Since { get; } = Time.CappedNow;

    /// <summary>Where the control was last seen on the screen.</summary>
    public Rect Bounds { get; set; } = bounds;

    /// <summary>Direction of the arrow key that moved the focus here. Zero if none did.</summary>
    public Vector2 ArrowDirection { get; set; }

    /// <summary>Control that the arrow key moved the focus away from, or null.</summary>
    public SceneObject? ArrowStart { get; set; }

    /// <summary>True once the player has clicked the control by key, or changed its value.</summary>
    public bool IsUsed { get; set; }

    /// <summary>When the player last pressed a key that could click something.</summary>
    public float LastKeyAt { get; set; } = Time.CappedNow;

    /// <summary>True if that key was Escape or another way back.</summary>
    public bool WasLastKeyBack { get; set; }

    /// <summary>True if the player has paused, and so isn't mashing.</summary>
    public bool HasPaused => Time.CappedNow - LastKeyAt > PauseSeconds;

    /// <summary>Until then, a click on the control may bring a default button that gets the focus.</summary>
    public float AwaitsDefaultUntil { get; set; }

    /// <summary>When the focus moves on into the page of this tab, or to the actions of this row.</summary>
    public float EntersPageAt { get; set; } = float.MaxValue;

    /// <summary>
    /// True while a better control for the focus may still be loading, and the player hasn't used this one.
    /// </summary>
    public bool IsProvisional => IsPlacedByGame && !IsUsed && Time.CappedNow - Since < UiFocus.WindowSeconds;

    /// <summary>
    /// True if the player has used the default button, as a "yes". The next press may be more of the same mashing.
    /// </summary>
    public bool IsConfirmed => wasDefaultButton && IsUsed;

    /// <summary>
    /// True if the control is no longer the default button or the marked start that it was. It may now do something
    /// else.
    /// </summary>
    public bool HasChangedRole => wasStart && target.Exists() && !IsStart(target);

    public bool IsAvailable => FocusFallback.IsActive(target) && !HasChangedRole && !IsOffScreen;

    /// <summary>False for a row that is scrolled out of view, since its list can scroll back.</summary>
    private bool IsOffScreen
    {
        get
        {
            if (UiPointers.ScrollViewOf(target).Exists() || target.Get<Widget>().OrNull() is not { } widget)
                return false;
            return widget.ScreenBounds.Intersect(Screen.Bounds).IsEmpty;
        }
    }

    private static bool IsStart(SceneObject target) => IsDefaultButton(target) || UiTargets.IsMarkedAsStart(target);

    private static bool IsDefaultButton(SceneObject target) => target.Get<Button>().OrNull()?.Shortcut == Key.Enter;
}
