namespace Orvane.Game;

/// <summary>
/// What one step of a tutorial points at, and what a click there does. Its object is shown for that step alone.
/// </summary>
public sealed class TutorialSpot : Component
{
    /// <summary>
    /// The screen's widget by its name, or by "outer/inner"; several, set apart by spaces, are shown as one.
    /// </summary>
    public string Target { get; set; } = "";

    /// <summary>The words at the pointer.</summary>
    [TextKey]
    public string? Caption { get; set; }

    /// <summary>Run as the spot is shown.</summary>
    public List<Callback> Begun { get; } = [];

    /// <summary>Run by a click into the hole. Without any, a click anywhere goes on.</summary>
    public List<Callback> Clicked { get; } = [];

    /// <summary>There is a place to show, and not just something to say.</summary>
    public bool IsPlace => Target != "" || Clicked.Count > 0;

    /// <summary>The widgets that it means, once they have been found.</summary>
    [NotContent]
    public List<Widget> Found { get; } = [];

    /// <summary>
    /// Where they are on the screen. A screen may still be building them, so they are sought until they are there.
    /// </summary>
    public Rect? Locate()
    {
        if (Found.Count == 0 || Found.Exists(static vWidget => !vWidget.Exists() || !vWidget.Owner.ActiveInTree))
            Seek();

        Rect? vAll = null;
        foreach (var vWidget in Found)
            vAll = vAll?.Union(vWidget.ScreenBounds) ?? vWidget.ScreenBounds;

        return vAll;
    }

    private static IEnumerable<SceneObject> Named(SceneObject vRoot, string strName) =>
        vRoot
            .Children.Where(vChild => vChild.Active)
            .SelectMany(vChild => vChild.Name == strName ? [vChild] : Named(vChild, strName));

    private void Seek()
    {
        Found.Clear();
        foreach (var strPath in Target.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            var vMatches = strPath
                .Split('/')
                .Aggregate(Scenes.Roots.Where(vRoot => vRoot.Active), (vOuter, strName) =>
                    vOuter.SelectMany(vOne => Named(vOne, strName))
                );
            Found.AddRange(vMatches.Select(vMatch => vMatch.Get<Widget>()).OfType<Widget>().Take(1));
        }
    }
}

/// <summary>
/// Darkens the screen but for a hole, which follows the spot's widget through every motion and size of the window.
/// </summary>
public sealed class TutorialVeil : KQ_Component
{
    private const float Margin = 8;
    private const float Beyond = 4000;

    /// <summary>Left, right, below and above the hole.</summary>
    [Needed]
    public Widget[] m_vShades = [];

    /// <summary>Carries the ring, and takes the click.</summary>
    [Needed]
    public Widget m_vHole = null!;

    [Needed]
    public SceneObject m_vPointer = null!;

    [Needed]
    public Widget m_vCaption = null!;

    /// <summary>Takes the caption's place where there is something to explain.</summary>
    [Needed]
    public Widget m_vLesson = null!;

    [Needed]
    public Label m_vLessonText = null!;

    /// <summary>What to do once it has been read.</summary>
    [Needed]
    public Label m_vLessonHint = null!;

    /// <summary>The speakers' pictures.</summary>
    [Needed]
    public SceneObject[] m_vNPCs = [];

    private TutorialSpot? m_vSpot;

    /// <param name="vLesson">What there is to know about the spot, if it has not been told before.</param>
    public void Follow(TutorialSpot vSpot, KQ_MessageData? vLesson = null)
    {
        m_vSpot = vSpot;
        m_vLesson.Owner.SetActive(vLesson != null);
        m_vCaption.Owner.SetActive(vLesson == null);
        m_vNPCs.ShowOnly(vLesson?.a_iNpcIndex ?? 0);
        ResetFormatKEY(m_vLessonText, vLesson?.a_strExplanationKEY);
        var strHintKEY = vSpot.Caption ?? "text_key_tutorial_go_on";
        ResetFormatKEY(m_vLessonHint, strHintKEY);
        ResetFormatKEY(m_vCaption.Owner.Find<Label>(true), strHintKEY);
        Lay();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Lay();

        // The button that is pointed at shows its key, though the veil keeps that from it.
        if (m_vSpot.OrNull() is { Clicked.Count: > 0 } vSpot && vSpot.Found.Exists(HasItsKeyPressed))
            m_vHole.Owner.Get<Button>()!.OnClick();
    }

    private static bool HasItsKeyPressed(Widget vWidget) =>
        vWidget.Exists()
        && vWidget.Owner.Get<Button>().OrNull() is { Shortcut: not (Key.None or Key.Enter or Key.Escape) } vButton
        && Input.WasPressed(vButton.Shortcut);

    private static void Put(Widget vWidget, Rect vPlace) =>
        (vWidget.Size, vWidget.Owner.LocalPosition) = (vPlace.Size, new(vPlace.Centre, 0));

    private void Lay()
    {
        // A widget that is missing or folded away must not leave the player without anything to click.
        var vScreen = Owner.Get<Widget>()!.ScreenBounds;
        var vHole =
            m_vSpot.OrNull()?.Locate() is { } vTarget && vScreen.Contains(vTarget.Centre)
                ? vTarget.Grown(Margin).Moved(-vScreen.Centre)
                : Rect.Around(Vector2.Zero, new(96));
        vHole = Engine.Screen.OnPixels(vHole);
        var vAll = Engine.Screen.OnPixels(Rect.Around(Vector2.Zero, new(2 * Beyond)));
        Put(m_vHole, vHole);
        Put(m_vShades[0], Rect.Between(vAll.Min, new(vHole.Min.X, vAll.Max.Y)));
        Put(m_vShades[1], Rect.Between(new(vHole.Max.X, vAll.Min.Y), vAll.Max));
        Put(m_vShades[2], Rect.Between(new(vHole.Min.X, vAll.Min.Y), new(vHole.Max.X, vHole.Min.Y)));
        Put(m_vShades[3], Rect.Between(new(vHole.Min.X, vHole.Max.Y), new(vHole.Max.X, vAll.Max.Y)));

        // The pointer comes from the side that has more room.
        var bFromBelow = vHole.Centre.Y > 0;
        var (fEdge, iFAway) = bFromBelow ? (vHole.Min.Y, -1) : (vHole.Max.Y, 1);
        var vWords = m_vLesson.Owner.Active ? m_vLesson : m_vCaption;
        var fReach = MathF.Max(0, (vScreen.Width - vWords.Width) / 2 - Margin);
        m_vPointer.LocalPosition = new(vHole.Centre.X, fEdge + iFAway * 32, 0);
        m_vPointer.LocalEuler = new(0, 0, bFromBelow ? 0 : 180);
        vWords.Owner.LocalPosition = new(
            Math.Clamp(vHole.Centre.X, -fReach, fReach),
            fEdge + iFAway * (74 + vWords.Height / 2),
            0
        );
    }
}
