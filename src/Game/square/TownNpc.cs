namespace Orvane.Game;

/// <summary>
/// A person in town, with the name plate above them, and the area in which the player's character can talk to them.
/// </summary>
public sealed class TownNpc : KQ_SimpleComp
{
    /// <summary>Figure of the person.</summary>
    public KQ_AnimatableUnit? m_vKeeper;

    /// <summary>Collider that the mouse has to hit to click the person.</summary>
    public Collider? m_vFigure;

    /// <summary>Shown while the mouse is above the person or their name plate.</summary>
    public SceneObject? m_vHighlight;

    /// <summary>Animation of the name plate, which plays at the same time.</summary>
    public Tween? m_vPlateTween;

    /// <summary>Actions that open what the person offers, such as a menu.</summary>
    public List<Callback> m_vOffer = [];

    // Height of what is above and below the name plate during a conversation: a speech bubble, and the player's
    // character.
    private const float TalkHeight = 72;

    // Position of the player's character in the last frame.
    private Vector3 m_vVisitorPosition;

    /// <summary>True while the player's character is close enough to talk to the person.</summary>
    public bool HasVisitor { get; private set; }

    /// <summary>
    /// Area of the screen in which the person talks to the player, or null if they do not. A character that only runs
    /// past does not count.
    /// </summary>
    public Rect? TalkArea
    {
        get
        {
            var bIsRunningPast = Enabled;
            if (!HasVisitor || bIsRunningPast)
                return null;

            var vPlate = m_vPlateTween.OrNull()?.Owner.Get<Widget>();
            if (!vPlate.Exists())
                return null;

            var vBounds = vPlate.ScreenBounds;
            return vBounds with { Y = vBounds.Y - TalkHeight, Height = vBounds.Height + 2 * TalkHeight };
        }
    }

    /// <summary>Returns whether the mouse is above the person.</summary>
    public bool HitTest(Ray vRay) => m_vFigure.OrNull()?.Raycast(vRay, float.PositiveInfinity, out _) == true;

    public void Highlight(bool bOn)
    {
        m_vHighlight.OrNull()?.SetActive(bOn);
        m_vPlateTween.OrNull()?.Play(bOn);
    }

    /// <summary>Runs when the player clicks the person or their name plate.</summary>
    public void Choose() => Town.OrNull()?.OnChosen(this);

    /// <summary>The person waves, says something, and opens what they offer.</summary>
    public void Serve()
    {
        m_vKeeper.OrNull()?.CreateSpeechBubbleCtrl();
        m_vKeeper.OrNull()?.ResetAnimation(KQ_AnimatableUnit.m_iAnimEmote, iBlend: 0);
        m_vOffer.Run();
    }

    /// <summary>
    /// Runs when the player's character has come near. The person waits until the character stands still, because it
    /// may only run past. <see cref="OnFrame"/> runs only until then.
    /// </summary>
    public void OnEnter()
    {
        HasVisitor = true;
        Enabled = true;
    }

    /// <summary>Runs when the player's character has gone away. The person then stops talking.</summary>
    public void OnExit()
    {
        HasVisitor = false;
        Enabled = false;
        m_vKeeper.OrNull()?.a_vSpeechBubbleCtrl?.SetSpeechNPC(strSpeeshKEY: null);
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // The figure may be turned, but the name plate must face the camera.
        Owner.Rotation = Quaternion.Identity;
    }

    /// <summary>
    /// Runs from when the player's character has come near until it stands still. Then tells the town that it has
    /// reached this person.
    /// </summary>
    protected override void OnFrame()
    {
        const float fMinSpeed = 0.2f;

        base.OnFrame();
        if (Town.OrNull() is not { } vTown || vTown.a_vMainChar.OrNull() is not { } vVisitor)
            return;

        var vPosition = vVisitor.Owner.Position;
        var bIsMoving = Vector3.Distance(vPosition, m_vVisitorPosition) > fMinSpeed * Time.Delta;
        m_vVisitorPosition = vPosition;
        if (bIsMoving)
            return;

        Enabled = false;
        vTown.OnReached(this);
    }
}

/// <summary>
/// Name plate of a person in town. It highlights the person while the mouse is above it, and fades out where something
/// would cover a part of it.
/// </summary>
public sealed class TownNpcNamePlate : Component, ITouchListener
{
    private const float FadeSeconds = 0.15f;

    // The plate must keep this distance from buttons, because there are captions between them.
    private const float Margin = 4;

    /// <summary>The person to whom the plate belongs. Null for the plate of the statue.</summary>
    public TownNpc? Person { get; set; }

    public void OnHover(bool over) => Person.OrNull()?.Highlight(over);

    // Begins invisible, because it is not known yet what covers the plate.
    protected override void OnShown()
    {
        base.OnShown();
        Owner.Get<Widget>().OrNull()?.Alpha = 0;
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        if (Owner.Get<Widget>().OrNull() is not { } vPlate)
            return;

        var fStep = Time.UnscaledDelta / FadeSeconds;
        var bIsReadable = IsReadable(vPlate.ScreenBounds);
        vPlate.Alpha = Math.Clamp(vPlate.Alpha + (bIsReadable ? fStep : -fStep), 0, 1);
        Owner.Get<TouchArea>().OrNull()?.Enabled = vPlate.Alpha > 0;
    }

    /// <summary>
    /// Returns whether the whole plate is on the screen, and neither a button nor a conversation covers it.
    /// </summary>
    private bool IsReadable(Rect vBounds)
    {
        var bIsOnScreen = Screen.Bounds.Contains(vBounds.Min) && Screen.Bounds.Contains(vBounds.Max);
        if (!bIsOnScreen)
            return false;

        var bIsCovered = Ui.Current.Canvas.HasAreaOver(vBounds.Grown(Margin), Owner.FindAbove<UiRoot>()!.Depth);
        return !bIsCovered && !CoversConversation(vBounds);
    }

    /// <summary>
    /// Returns true if this person's name plate would cover the place where the player is talking to another person.
    /// </summary>
    private bool CoversConversation(Rect vBounds)
    {
        foreach (var vNpc in Town.OrNull()?.m_vPosts ?? [])
        {
            var bIsOwnPerson = vNpc == Person;
            if (bIsOwnPerson)
                continue;

            if (vNpc.OrNull()?.TalkArea is { } vTalkArea && !vTalkArea.Intersect(vBounds).IsEmpty)
                return true;
        }

        return false;
    }
}
