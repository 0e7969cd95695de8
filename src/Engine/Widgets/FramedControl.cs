namespace Orvane.Engine;

/// <summary>A control with the focus frame, and what tells where that goes from there.</summary>
/// <param name="origin">What the player was at before the view opened in which this control is.</param>
internal sealed class FramedControl(SceneObject target, Rect place, FramedControl.Way way, FramedControl? origin)
{
    private const float RestSeconds = 1;

    private readonly bool wasDefault = AnswersEnter(target);
    private readonly bool wasChoice = IsChoice(target);

    /// <summary>How the frame came there.</summary>
    internal enum Way
    {
        /// <summary>By the player, or to the next row of his list.</summary>
        Led,

        /// <summary>The button before has gone from among what stays, as a claim that is paid.</summary>
        Strayed,

        /// <summary>By the player, past a hero who takes the arrow keys.</summary>
        LedInHaste,

        /// <summary>By itself, while nothing steered.</summary>
        Found,

        /// <summary>One view has given way to another.</summary>
        Passed,
    }

    public SceneObject Target => target;

    /// <summary>Tells it from others once it has gone.</summary>
    public string Name { get; } = target.Name;

    public FramedControl? Origin => origin;

    /// <summary>Where the player was before the first of the views opened that have led here.</summary>
    public FramedControl First => origin?.First ?? this;

    /// <summary>The last of what has led there that is in sight, if it has come back since.</summary>
    public FramedControl? Opener
    {
        get
        {
            var opener = origin;
            while (opener is { IsThere: false })
                opener = opener.Origin;
            return opener != null && UiReach.SinceOf(opener.Target) >= Since ? opener : null;
        }
    }

    public Way Came => way;

    public float Since { get; } = Time.Watched;

    /// <summary>The page may still be loading what the player begins with, unless he has begun.</summary>
    public bool IsMakeshift => way >= Way.Found && !IsPressed && Time.Watched - Since < UiFocus.WindowSeconds;

    /// <summary>Where it was last seen.</summary>
    public Rect Place { get; set; } = place;

    /// <summary>The arrow that has led there, and from where.</summary>
    public (Vector2 Way, SceneObject? From) Step { get; set; }

    public bool IsPressed { get; set; }

    /// <summary>When the player last pressed a key in its window.</summary>
    public float StruckAt { get; set; } = Time.Watched;

    /// <summary>That key was the way back.</summary>
    public bool WentBack { get; set; }

    /// <summary>He is not just striking on.</summary>
    public bool IsLeftAlone => Time.Watched - StruckAt > RestSeconds;

    /// <summary>Until when what it opens may have a default choice for the frame.</summary>
    public float ChoiceDue { get; set; }

    /// <summary>When the frame goes on from it to what it had opened before it was pressed.</summary>
    public float LeadsOnAt { get; set; } = float.MaxValue;

    /// <summary>The player has said yes by it, and may strike on.</summary>
    public bool IsConfirmed => wasDefault && IsPressed;

    /// <summary>It was the default choice, and is another button now; or its choice was due, and has been made.</summary>
    public bool IsStale => wasChoice && target.Exists() && !IsChoice(target);

    public bool IsThere => Heirs.IsShown(target) && !IsStale && !HasSlidOff;

    /// <summary>A list brings its rows back.</summary>
    private bool HasSlidOff => !UiPointers.ScrollViewOf(target).Exists()
        && target.Get<Widget>().OrNone()?.ScreenBounds.Intersect(Screen.Bounds).IsEmpty == true;

    private static bool IsChoice(SceneObject target) => AnswersEnter(target) || UiReach.IsMarked(target);

    private static bool AnswersEnter(SceneObject target) => target.Get<Button>().OrNone()?.Shortcut == Key.Enter;
}
