namespace Orvane.Game;

/// <summary>
/// Invisible touch area that covers the town. Dragging moves the character. Clicking selects a player, an NPC or the
/// champion's statue.
/// </summary>
public class KQ_UserRaycastCtrl : KQ_SimpleComp, ITouchListener, IPointerHint
{
    /// <summary>Distance in UI units that the pointer may move during a click. Moving further starts a drag.</summary>
    private const float ClickTolerance = 8;

    private KQ_JoystickCtrl? m_vJoyStickCtrl;

    /// <summary>True if the pointer has moved too far for a click. The name doesn't mean the right button.</summary>
    private bool m_isRightDrag;

    private KQ_SquareUI? m_vSquareUI;
    private Vector2 m_vMovedSincePress;
    private bool m_bPointerIsOver;

    // The player or NPC under the pointer.
    private Component? m_vHovered;

    [NotContent]
    public bool enable
    {
        get => Owner.Active;
        set => Owner.SetActive(value);
    }

    public bool OffersClick => m_vHovered.Exists();

    public void Initialize(KQ_JoystickCtrl? vJoystick, KQ_SquareUI? vSquareUI)
    {
        m_vJoyStickCtrl = vJoystick;
        m_vSquareUI = vSquareUI;
        Enabled = true;
        enable = vJoystick.Exists() && vSquareUI.Exists();
    }

    /// <summary>Called when the player presses or releases the mouse or a finger in the town.</summary>
    public void OnPress(bool bPressed)
    {
        if (bPressed)
        {
            // In spite of its name, this flag has nothing to do with the right button.
            m_isRightDrag = false;
            m_vMovedSincePress = Vector2.Zero;
            return;
        }

        var bWasDragged = m_isRightDrag;
        if (bWasDragged)
            OnDragEnd();
        else if (enable)
            OnRelease();
    }

    /// <summary>
    /// Called when the pointer moves while it is pressed. A small movement can still be a click. A larger one moves the
    /// hero, as with the joystick.
    /// </summary>
    public void OnDrag(Vector2 vDelta)
    {
        if (!enable)
            return;

        var bIsDragging = m_isRightDrag;
        if (bIsDragging)
        {
            m_vJoyStickCtrl.OrNull()?.OnDrag(vDelta);
            return;
        }

        m_vMovedSincePress += vDelta;
        if (m_vMovedSincePress.Length() > ClickTolerance)
            OnDragStart();
    }

    public void OnDragStart()
    {
        m_isRightDrag = true;

        // Pressing the joystick shows it, so this must not happen before it is clear that the press is not a click.
        m_vJoyStickCtrl.OrNull()?.OnPress(true);
        m_vJoyStickCtrl.OrNull()?.OnDrag(m_vMovedSincePress);
        m_vSquareUI.OrNull()?.ResetTweenGroupUI(true);
    }

    public void OnDragEnd()
    {
        m_isRightDrag = false;
        ReleaseDIR();
    }

    public void OnHover(bool bOver) => m_bPointerIsOver = bOver;

    public void ReleaseDIR()
    {
        m_vSquareUI.OrNull()?.ResetTweenGroupUI(false);
        m_vJoyStickCtrl.OrNull()?.ReleaseDIR();
    }

    /// <summary>
    /// Handles a click: opens the popup of the champion's statue or the profile of a player, or lets the hero go to an
    /// NPC.
    /// </summary>
    public void OnRelease()
    {
        if (GetPointerRay() is not { } vRay)
            return;

        // This also opens the statue's popup.
        var bStatueClicked = m_vSquareUI!.a_vChampionCTRL.OrNull()?.HitTest(vRay) == true;
        if (bStatueClicked)
            return;

        switch (FindTarget(vRay))
        {
            case KQ_CharacterCtrl vPlayer:
                m_vSquareUI.StopWalking();
                m_vSquareUI.CallUserinfoFunc(vPlayer);
                break;
            case TownNpc vNpc:
                vNpc.Choose();
                break;
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateHovered();
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        m_bPointerIsOver = false;
        SetHovered(vTarget: null);
    }

    /// <summary>Returns the ray from the camera through the pointer, or null while a menu covers the town.</summary>
    private Ray? GetPointerRay()
    {
        if (m_vSquareUI.OrNull()?.a_vTopMenu.OrNull() is not { a_eMenuType: KQ_MenuStyle.Lobby })
            return null;

        var vCamera = m_vSquareUI!.a_vCamera3D.OrNull()?.Owner.Get<Camera>();
        return vCamera.OrNull()?.RayAt(Engine.Screen.ToViewport(Input.PointerPosition));
    }

    /// <summary>Returns the player or NPC that the ray hits. Players come first.</summary>
    private Component? FindTarget(Ray vRay)
    {
        foreach (var (_, vChar) in m_vSquareUI!.a_vDicCHARs)
        {
            if (vChar.Exists() && vChar != m_vSquareUI.a_vMainChar && vChar.HitTest(vRay))
                return vChar;
        }

        foreach (var vNpc in m_vSquareUI.m_vPosts ?? [])
        {
            if (vNpc.Exists() && vNpc.HitTest(vRay))
                return vNpc;
        }

        return null;
    }

    private void UpdateHovered()
    {
        if (m_bPointerIsOver && !m_isRightDrag && GetPointerRay() is { } vRay)
            SetHovered(FindTarget(vRay));
        else
            SetHovered(vTarget: null);
    }

    /// <summary>Remembers which player or NPC is under the pointer. Highlights it if it is an NPC.</summary>
    private void SetHovered(Component? vTarget)
    {
        if (vTarget == m_vHovered)
            return;

        if (m_vHovered is TownNpc vFormerNpc && vFormerNpc.Exists())
            vFormerNpc.Highlight(false);

        if (vTarget is TownNpc vNpc)
            vNpc.Highlight(true);

        m_vHovered = vTarget;
    }
}
