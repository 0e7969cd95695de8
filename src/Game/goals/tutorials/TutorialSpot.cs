namespace Orvane.Game;

/// <summary>
/// A place on the screen at which a step of a tutorial points, and what happens when the player clicks there. Its
/// object is shown only during that step.
/// </summary>
public sealed class TutorialSpot : Component
{
    /// <summary>
    /// Name of the widget on the screen, such as "raidBoss", or a path of names, such as "gear/cape".
    /// </summary>
    public string Target { get; set; } = "";

    /// <summary>Tells the player what to do here.</summary>
    [TextKey]
    public string? Caption { get; set; }

    /// <summary>Actions that run when the spot is shown.</summary>
    public List<Callback> Begun { get; } = [];

    /// <summary>
    /// Actions that run when the player clicks the spot. Without any, the player can click anywhere to go on.
    /// </summary>
    public List<Callback> Clicked { get; } = [];

    /// <summary>True if this is something on the screen. False if the step only shows a message.</summary>
    public bool IsOnScreen => Target != "" || Clicked.Count > 0;

    /// <summary>The widget at this place, after it has been found.</summary>
    [NotContent]
    public Widget? Found { get; set; }

    /// <summary>
    /// Returns where the widget is on the screen, or null if it does not exist yet. It is searched for until it does,
    /// because the screen may still be loading.
    /// </summary>
    public Rect? Locate()
    {
        if (Found.OrNull() is not { Owner.ActiveInTree: true })
            Found = FindTarget();

        return Found.OrNull()?.ScreenBounds;
    }

    /// <summary>Returns all visible objects with a name below an object, but none inside another match.</summary>
    private static IEnumerable<SceneObject> FindByName(SceneObject vRoot, string strName)
    {
        foreach (var vChild in vRoot.Children.Where(vChild => vChild.Active))
        {
            if (vChild.Name == strName)
            {
                yield return vChild;
                continue;
            }

            foreach (var vMatch in FindByName(vChild, strName))
                yield return vMatch;
        }
    }

    /// <summary>Finds the first widget with the name or path <see cref="Target"/>.</summary>
    private Widget? FindTarget()
    {
        if (Target == "")
            return null;

        var vMatches = Scenes.Roots.Where(vRoot => vRoot.Active);
        foreach (var strName in Target.Split('/'))
            vMatches = vMatches.SelectMany(vParent => FindByName(vParent, strName));

        return vMatches.Select(vMatch => vMatch.Get<Widget>()).OfType<Widget>().FirstOrDefault();
    }
}

/// <summary>
/// Darkens the screen except for a hole at the spot of a tutorial. The hole follows the widgets there when they move or
/// the window changes its size.
/// </summary>
public sealed class TutorialVeil : KQ_Component
{
    // Distances between the widgets and the edge of the hole. Below a button, there can be its key and its name.
    private const float Margin = 20;
    private const float MarginBelow = 30;

    // The veil reaches this far from the centre of the screen, which is more than any window needs.
    private const float Reach = 4000;

    // Used if there is no widget to point at.
    private const float SizeOfEmptyHole = 96;

    // Distances between the hole and the pointer, and between the hole and the text.
    private const float PointerDistance = 32;
    private const float TextDistance = 74;

    // Smallest distance between the text and the edge of the screen.
    private const float TextMargin = 10;

    /// <summary>The dark areas around the hole. [0] left, [1] right, [2] below, [3] above.</summary>
    [Needed]
    public Widget[] m_vShades = [];

    /// <summary>Frame around the hole, which the player can click.</summary>
    [Needed]
    public Widget m_vHole = null!;

    /// <summary>Lets the key of the highlighted button click the hole, because the veil covers the button.</summary>
    [Needed]
    public KeyBinding m_vKey = null!;

    [Needed]
    public SceneObject m_vPointer = null!;

    /// <summary>Short text at the pointer. Shown if there is nothing to explain.</summary>
    [Needed]
    public Widget m_vCaption = null!;

    /// <summary>Box with an explanation, which replaces the short text.</summary>
    [Needed]
    public Widget m_vLesson = null!;

    [Needed]
    public Label m_vLessonText = null!;

    /// <summary>Says how to go on after the explanation.</summary>
    [Needed]
    public Label m_vLessonHint = null!;

    /// <summary>Pictures of the people who explain something.</summary>
    [Needed]
    public SceneObject[] m_vNPCs = [];

    private TutorialSpot? m_vSpot;

    /// <summary>Shows the veil with its hole at a spot.</summary>
    /// <param name="vLesson">Explanation of the spot, or null if a message has already explained it.</param>
    public void Follow(TutorialSpot vSpot, KQ_MessageData? vLesson = null)
    {
        m_vSpot = vSpot;
        m_vLesson.Owner.SetActive(vLesson != null);
        m_vCaption.Owner.SetActive(vLesson == null);
        m_vNPCs.ShowOnly(vLesson?.a_iNpcIndex ?? 0);
        ResetFormatKEY(m_vLessonText, vLesson?.a_strExplanationKEY);

        var strHintKEY = vSpot.Caption ?? "text_key_tutorial_go_on";
        ResetFormatKEY(m_vLessonHint, strHintKEY);
        ResetFormatKEY(m_vCaption.Owner.Find<Label>(alsoInactive: true), strHintKEY);
        UpdateLayout();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateLayout();
    }

    /// <summary>
    /// Returns the key that is shown on a button. Enter and Escape don't count, because they have their own meaning in
    /// a tutorial.
    /// </summary>
    private static Key GetKeyOf(SceneObject? vButton)
    {
        var eKey = vButton?.Find<KeyBinding>()?.Key ?? vButton?.Find<Button>()?.Shortcut;
        return eKey is null or Key.Enter or Key.Escape ? Key.None : eKey.Value;
    }

    private static void SetBounds(Widget vWidget, Rect vBounds)
    {
        vWidget.Size = vBounds.Size;
        vWidget.Owner.LocalPosition = new(vBounds.Centre, 0);
    }

    /// <summary>Moves the hole to the spot, and the pointer and the text beside it.</summary>
    private void UpdateLayout()
    {
        var vScreen = Owner.Get<Widget>()!.ScreenBounds;
        var vHole = Engine.Screen.AlignToPixels(FindHole(vScreen));
        SetBounds(m_vHole, vHole);
        m_vKey.Key = GetKeyOf(m_vSpot.OrNull()?.Found.OrNull()?.Owner);
        PlaceShades(vHole);
        PlacePointerAndText(vHole, vScreen);
    }

    /// <summary>
    /// Returns the place of the hole. If the widget is missing or outside the screen, the hole is in the centre, so
    /// that the player always has something to click.
    /// </summary>
    private Rect FindHole(Rect vScreen)
    {
        var vTarget = m_vSpot.OrNull()?.Locate();
        if (vTarget == null || !vScreen.Contains(vTarget.Value.Centre))
            return Rect.Around(Vector2.Zero, new(SizeOfEmptyHole));

        var vHole = Rect.Between(
            vTarget.Value.Min - new Vector2(Margin, MarginBelow),
            vTarget.Value.Max + new Vector2(Margin)
        );
        return vHole.Intersect(vScreen).Moved(-vScreen.Centre);
    }

    /// <summary>Covers everything around the hole with four dark areas.</summary>
    private void PlaceShades(Rect vHole)
    {
        var vAll = Engine.Screen.AlignToPixels(Rect.Around(Vector2.Zero, new(2 * Reach)));
        SetBounds(m_vShades[0], Rect.Between(vAll.Min, new(vHole.Min.X, vAll.Max.Y)));
        SetBounds(m_vShades[1], Rect.Between(new(vHole.Max.X, vAll.Min.Y), vAll.Max));
        SetBounds(m_vShades[2], Rect.Between(new(vHole.Min.X, vAll.Min.Y), new(vHole.Max.X, vHole.Min.Y)));
        SetBounds(m_vShades[3], Rect.Between(new(vHole.Min.X, vHole.Max.Y), new(vHole.Max.X, vAll.Max.Y)));
    }

    /// <summary>
    /// Places the pointer and the text beside the hole, which is the bright gap in the dark layer over the screen. They
    /// are below a hole in the upper half of the screen, and above one in the lower half. The text stays inside the
    /// screen.
    /// </summary>
    private void PlacePointerAndText(Rect vHole, Rect vScreen)
    {
        var bIsBelow = vHole.Centre.Y > 0;
        var fEdge = bIsBelow ? vHole.Min.Y : vHole.Max.Y;
        var iDirection = bIsBelow ? -1 : 1;
        m_vPointer.LocalPosition = new(vHole.Centre.X, fEdge + iDirection * PointerDistance, 0);
        m_vPointer.LocalEuler = new(0, 0, bIsBelow ? 0 : 180);

        var vText = m_vLesson.Owner.Active ? m_vLesson : m_vCaption;
        var vPlace = new Vector2(vHole.Centre.X, fEdge + iDirection * (TextDistance + vText.Height / 2));
        var vMax = Vector2.Max(Vector2.Zero, (vScreen.Size - vText.Size) / 2 - new Vector2(TextMargin));
        vText.Owner.LocalPosition = new(Vector2.Clamp(vPlace, -vMax, vMax), 0);
    }
}
