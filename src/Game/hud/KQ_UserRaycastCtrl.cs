namespace Orvane.Game;

/// <summary>The clear sheet over the square. A drag on it steers; a click picks the statue, a player or one of the town's people.</summary>
public class KQ_UserRaycastCtrl : KQ_SimpleComp, ITouchListener, IPointerHint
{
    /// <summary>How far a press may slip and still be a click.</summary>
    private const float Slack = 8;

    private KQ_JoystickCtrl? m_vJoyStickCtrl;
    private bool m_isRightDrag;
    private KQ_SquareUI? m_vSquareUI;
    private Vector2 m_vSlipped;
    private bool m_bHovered;
    private Component? m_vUnderPointer;

    [NotContent]
    public bool enable { get => Owner.Active; set => Owner.SetActive(value); }

    public bool OffersClick => m_vUnderPointer.Exists();

    public void Initialize(KQ_JoystickCtrl? vJoystick, KQ_SquareUI? vSquareUI)
    {
        (m_vJoyStickCtrl, m_vSquareUI, Enabled) = (vJoystick, vSquareUI, true);
        enable = vJoystick.Exists() && vSquareUI.Exists();
    }

    public void OnPress(bool bPressed)
    {
        if (bPressed)
            (m_isRightDrag, m_vSlipped) = (false, Vector2.Zero);
        else if (m_isRightDrag)
            OnDragEnd();
        else if (enable)
            OnRelease();
    }

    public void OnDrag(Vector2 vDelta)
    {
        if (!enable)
            return;

        if (m_isRightDrag)
            m_vJoyStickCtrl.OrNone()?.OnDrag(vDelta);
        else if ((m_vSlipped += vDelta).Length() > Slack)
            OnDragStart();
    }

    /// <summary>The stick is taken only now, so that it does not flash up under every click.</summary>
    public void OnDragStart()
    {
        m_isRightDrag = true;
        m_vJoyStickCtrl.OrNone()?.OnPress(true);
        m_vJoyStickCtrl.OrNone()?.OnDrag(m_vSlipped);
        m_vSquareUI.OrNone()?.ResetTweenGroupUI(true);
    }

    public void OnDragEnd()
    {
        m_isRightDrag = false;
        ReleaseDIR();
    }

    public void OnHover(bool bOver) => m_bHovered = bOver;

    public void ReleaseDIR()
    {
        m_vSquareUI.OrNone()?.ResetTweenGroupUI(false);
        m_vJoyStickCtrl.OrNone()?.ReleaseDIR();
    }

    public void OnRelease()
    {
        if (PointerRay() is not { } vRay || m_vSquareUI!.a_vChampionCTRL.OrNone()?.HitTest(vRay) == true)
            return;

        switch (Pick(vRay))
        {
            case KQ_CharacterCtrl vPlayer:
                m_vSquareUI.StopWalking();
                m_vSquareUI.CallUserinfoFunc(vPlayer);
                break;
            case TownPost vPost:
                vPost.Choose();
                break;
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        PointAt(m_bHovered && !m_isRightDrag && PointerRay() is { } vRay ? Pick(vRay) : null);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        m_bHovered = false;
        PointAt(null);
    }

    /// <summary>None while the square is not what the player looks at.</summary>
    private Ray? PointerRay() => m_vSquareUI.OrNone()?.a_vTopMenu.OrNone()?.a_eMenuType == KQ_MenuStyle.Lobby
        ? m_vSquareUI!.a_vCamera3D.OrNone()?.Owner.Get<Camera>().OrNone()?.RayAt(Engine.Screen.ToViewport(Input.PointerPosition))
        : null;

    private Component? Pick(Ray vRay)
    {
        foreach (var (_, vChar) in m_vSquareUI!.a_vDicCHARs)
        {
            if (vChar.Exists() && vChar != m_vSquareUI.a_vMainChar && vChar.HitTest(vRay))
                return vChar;
        }

        foreach (var vPost in m_vSquareUI.m_vPosts ?? [])
        {
            if (vPost.Exists() && vPost.HitTest(vRay))
                return vPost;
        }

        return null;
    }

    private void PointAt(Component? vTarget)
    {
        if (vTarget == m_vUnderPointer)
            return;

        (m_vUnderPointer as TownPost).OrNone()?.Highlight(false);
        (vTarget as TownPost).OrNone()?.Highlight(true);
        m_vUnderPointer = vTarget;
    }
}
