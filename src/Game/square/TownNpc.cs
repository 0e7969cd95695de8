namespace Orvane.Game;

/// <summary>
/// The place of one of the town's people: who stands there, the plate over him, and the ground on which he is met.
/// </summary>
public sealed class TownNpc : KQ_SimpleComp
{
    /// <summary>Who stands here.</summary>
    public KQ_AnimatableUnit? m_vKeeper;

    /// <summary>What a click on the figure meets.</summary>
    public Collider? m_vFigure;

    /// <summary>Shown while the pointer is on the figure or its plate.</summary>
    public SceneObject? m_vHighlight;

    /// <summary>Plays forward meanwhile.</summary>
    public Tween? m_vPlateTween;

    /// <summary>Opens what he has to offer.</summary>
    public List<Callback> m_vOffer = [];

    /// <summary>Over the plate are his sign and what he says, and under it is his visitor's head.</summary>
    private const float TalkHeight = 72;

    private Vector3 m_vSeenAt;

    /// <summary>The player's character is close enough to be served.</summary>
    public bool HasVisitor { get; private set; }

    /// <summary>Where on the screen he and the player talk. None while the player only runs past.</summary>
    public Rect? Talk =>
        HasVisitor && !Enabled && m_vPlateTween.OrNull()?.Owner.Get<Widget>().OrNull() is { ScreenBounds: var vPlate }
            ? vPlate with
            {
                Y = vPlate.Y - TalkHeight,
                Height = vPlate.Height + 2 * TalkHeight,
            }
            : null;

    public bool HitTest(Ray vRay) => m_vFigure.OrNull()?.Raycast(vRay, float.PositiveInfinity, out _) == true;

    public void Highlight(bool bOn)
    {
        m_vHighlight.OrNull()?.SetActive(bOn);
        m_vPlateTween.OrNull()?.Play(bOn);
    }

    public void Choose() => Town.OrNull()?.OnChosen(this);

    /// <summary>He waves, says something of his trade, and shows what he has.</summary>
    public void Serve()
    {
        m_vKeeper.OrNull()?.CreateSpeechBubbleCtrl();
        m_vKeeper.OrNull()?.ResetAnimation(KQ_AnimatableUnit.m_iAnimEmote, 0);
        m_vOffer.Run();
    }

    /// <summary>Whoever only runs past wants nothing, so he is watched until he stands.</summary>
    public void OnEnter() => HasVisitor = Enabled = true;

    /// <summary>What he has said is nobody's any more, and would hang before the next keeper.</summary>
    public void OnExit()
    {
        HasVisitor = Enabled = false;
        m_vKeeper.OrNull()?.a_vSpeechBubbleCtrl?.SetSpeechNPC(null);
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // The plate would turn with the keeper.
        Owner.Rotation = Quaternion.Identity;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Town.OrNull() is not { } vTown || vTown.a_vMainChar.OrNull() is not { } vVisitor)
            return;

        var vPlace = vVisitor.Owner.Position;
        Enabled = Vector3.Distance(vPlace, m_vSeenAt) > 0.2f * Time.Delta;
        m_vSeenAt = vPlace;
        if (!Enabled)
            vTown.OnReached(this);
    }
}

/// <summary>
/// Lets the name plate of a post light it up as its figure does, and fades it where it could not be read whole.
/// </summary>
public sealed class TownNpcNamePlate : Component, ITouchListener
{
    private const float FadeSeconds = 0.15f;

    /// <summary>Bridges the gaps between buttons, where their captions stand.</summary>
    private const float Margin = 4;

    /// <summary>Whose plate it is. Nobody is met at the statue's.</summary>
    public TownNpc? Post { get; set; }

    public void OnHover(bool over) => Post.OrNull()?.Highlight(over);

    // What covers it is known only once the screen has been laid out.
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

        var vBox = vPlate.ScreenBounds;
        var bClear =
            Screen.Bounds.Contains(vBox.Min)
            && Screen.Bounds.Contains(vBox.Max)
            && !Ui.Current.Canvas.HasAreaOver(vBox.Grown(Margin), Owner.FindAbove<UiRoot>()!.Depth)
            && !IsInATalk(vBox);
        vPlate.Alpha = Math.Clamp(vPlate.Alpha + (bClear ? 1 : -1) * Time.UnscaledDelta / FadeSeconds, 0, 1);
        Owner.Get<TouchArea>().OrNull()?.Enabled = vPlate.Alpha > 0;
    }

    /// <summary>It lies where the player talks to somebody else.</summary>
    private bool IsInATalk(Rect vBox)
    {
        foreach (var vNpc in Town.OrNull()?.m_vPosts ?? [])
        {
            if (vNpc != Post && vNpc.OrNull()?.Talk is { } vTalk && !vTalk.Intersect(vBox).IsEmpty)
                return true;
        }

        return false;
    }
}
