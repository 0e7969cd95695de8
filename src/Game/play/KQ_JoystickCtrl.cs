namespace Orvane.Game;

/// <summary>The stick and buttons that steer the character. Whoever reads them gives them their frames.</summary>
public class KQ_JoystickCtrl : KQ_SimpleComp, ITouchListener
{
    public const int m_iDirectionNone = -1;

    /// <summary>The steps of a full turn in <see cref="a_iLocalDIR"/>.</summary>
    public const int FacingSteps = 72;

    /// <summary>The buttons of the skill slots in their order, then all others.</summary>
    public KQ_JoyButtonCtrl?[]? m_vButton;

    /// <summary>Where a touch takes hold of the stick.</summary>
    public TouchArea? m_vCollider;

    /// <summary>The parent of all buttons.</summary>
    public SceneObject? m_vButtonBase;

    /// <summary>The stick's picture.</summary>
    public SceneObject? m_vJoystick;

    /// <summary>The part of the picture that moves.</summary>
    public SceneObject? m_vHead;

    /// <summary>The radius within which the head gives no direction.</summary>
    public float m_fSensitivity = 5;

    /// <summary>How far the head can move.</summary>
    public float m_fBound = 25;

    /// <summary>How many directions the stick tells apart.</summary>
    public int m_iDirectionCount = 16;

    /// <summary>What the tutorial shows and hides, by <see cref="TUTORIAL_PAD_TYPE"/>.</summary>
    public SceneObject?[]? m_vJoyPads;

    /// <summary>The pointing hand that shows a new player the stick.</summary>
    public SceneObject? m_vJoystickFX;

    /// <summary>Names the keys that steer.</summary>
    public SceneObject? m_vKeyHint;

    /// <summary>Where a fixed stick stands.</summary>
    public Vector3 m_vStickDefaultPos;

    private readonly OrderedDictionary<string, KQ_JoyButtonCtrl> m_dicButton = [];
    private int m_iLocalDIR;
    private Vector2 m_vLocalPOS;
    private int m_iJoystickDIR = m_iDirectionNone;
    private int m_iKeyDIR = m_iDirectionNone;
    private bool m_bFixedType;
    private bool m_bSwitchedOff;

    public enum TUTORIAL_PAD_TYPE
    {
        JoyStickSet,
        JoyButtonSet,
    }

    /// <summary>
    /// Whether keys and pad drive the controls: the switch is on, and the current screen has nothing against it.
    /// </summary>
    public static bool a_bEnableKeyINPUT
    {
        get => Client.State<Keys>().m_bEnableKeyINPUT && KQ_UIBase.a_vCurrentUI.OrNull()?.EnableKeyINPUT() == true;
        set => Client.State<Keys>().m_bEnableKeyINPUT = value;
    }

    /// <summary>
    /// The facing, clockwise from up. It outlasts the release, and can be set only while nothing steers.
    /// </summary>
    [NotContent]
    public int a_iLocalDIR
    {
        get => m_iLocalDIR;
        set => m_iLocalDIR = a_iDIR == m_iDirectionNone ? value : m_iLocalDIR;
    }

    public SceneObject? a_vButtonBase => m_vButtonBase;

    /// <summary>The stick, if it always stands there.</summary>
    public SceneObject? a_vFixedStick => m_bFixedType ? m_vJoystick : null;

    /// <summary>The direction to move in, clockwise from up. A touch holds over the keys.</summary>
    public int a_iDIR => m_iJoystickDIR != m_iDirectionNone ? m_iJoystickDIR : m_iKeyDIR;

    public virtual void OnPress(bool bPressed)
    {
        if (!m_vJoystick.Exists() || !m_vHead.Exists() || (bPressed && m_bSwitchedOff))
            return;

        var vTouch = new Vector3(Input.PointerPosition, m_vJoystick.Position.Z);

        // Measured from the head's place of rest, from which keys may have moved it.
        var vStart = m_bFixedType && bPressed ? (m_vHead.Parent.OrNull() ?? m_vHead).ToLocal(vTouch) : Vector3.Zero;
        UpdateDIR(new Vector2(vStart.X, vStart.Y), true);

        // A second finger must not take the stick from the first.
        Owner.Get<TouchArea>().OrNull()?.Enabled = !bPressed && !m_bSwitchedOff;
        if (!m_bFixedType)
        {
            m_vJoystick.Position = vTouch;
            m_vJoystick.SetActive(bPressed);
        }
    }

    public virtual void OnDrag(Vector2 vDelta)
    {
        if (m_vHead.Exists() && !m_bSwitchedOff)
            UpdateDIR(m_vLocalPOS + vDelta, true);
    }

    public virtual void InitJoystick(bool isFixedStick)
    {
        ResetStickFixed(isFixedStick);
        m_iJoystickDIR = m_iKeyDIR = m_iDirectionNone;
        m_vLocalPOS = Vector2.Zero;
        MoveHead(Vector2.Zero);
    }

    /// <summary>A fixed stick keeps its place; any other appears where the touch begins.</summary>
    public virtual void ResetStickFixed(bool isFixed)
    {
        m_bFixedType = isFixed;
        m_vJoystick.OrNull()?.SetActive(isFixed);
        if (isFixed)
            m_vJoystick.OrNull()?.LocalPosition = m_vStickDefaultPos;
    }

    public virtual void InitButton()
    {
        foreach (var vButton in m_vButton ?? [])
        {
            if (vButton.Exists())
                m_dicButton[vButton.GetKeyName()] = vButton;
        }
    }

    /// <param name="bJoystick">The position comes from a touch, not from the keys.</param>
    public virtual void UpdateDIR(Vector2 vLocalPOS, bool bJoystick)
    {
        var iBefore = a_iDIR;
        var fLength = vLocalPOS.Length();
        var vHead = fLength > m_fBound ? vLocalPOS * (m_fBound / fLength) : vLocalPOS;
        if (bJoystick || (m_bFixedType && m_iJoystickDIR == m_iDirectionNone))
            MoveHead(vHead);

        var iDIR = CalcDIR(fLength < m_fSensitivity ? Vector2.Zero : vHead);
        if (bJoystick)
            (m_iJoystickDIR, m_vLocalPOS) = (iDIR, vLocalPOS);
        else
            m_iKeyDIR = iDIR;

        if (a_iDIR != m_iDirectionNone && a_iDIR != iBefore)
        {
            m_iLocalDIR = a_iDIR * FacingSteps / m_iDirectionCount;
            m_vJoystickFX.OrNull()?.SetActive(false);
        }
    }

    /// <summary>In town the pad's cross is for the buttons.</summary>
    public virtual float GetAxis(bool bVertical) =>
        Input.Axis(bVertical ? "Vertical" : "Horizontal", byCross: KQ_UIBase.a_vCurrentUI is KQ_PlayUI);

    public virtual Vector2 CalcLocalPOSFromAxis() =>
        m_vCollider.OrNull() is { Enabled: false }
            ? Vector2.Zero
            : new Vector2(GetAxis(false), GetAxis(true)) * m_fBound;

    public virtual int CalcDIR(Vector2 vDIR) =>
        vDIR == Vector2.Zero ? m_iDirectionNone : CalcDIR(float.RadiansToDegrees(MathF.Atan2(vDIR.X, vDIR.Y)));

    /// <summary>The nearest direction to so many degrees clockwise from up.</summary>
    public virtual int CalcDIR(float fAngle)
    {
        var fSteps = m_iDirectionCount * fAngle / 360 + 0.5f;
        return (int)(fSteps < 0 ? fSteps + m_iDirectionCount : fSteps) % m_iDirectionCount;
    }

    public virtual KQ_JoyButtonCtrl? GetButtonCtrl(string strKeyName) =>
        m_dicButton.GetValueOrDefault(strKeyName).OrNull();

    public virtual void EnableJoystickCtrl(bool bEnable)
    {
        m_bSwitchedOff = !bEnable;
        foreach (var (_, vButton) in m_dicButton)
            vButton.OrNull()?.EnableCtrl(bEnable);

        if (!bEnable)
            ReleaseDIR();

        m_vCollider.OrNull()?.Enabled = bEnable;
    }

    public virtual void ResetVisible(bool bVisible)
    {
        EnableJoystickCtrl(bVisible);
        Owner.SetActive(bVisible);
    }

    public virtual void ReleaseALL()
    {
        foreach (var (_, vButton) in m_dicButton)
            vButton.OrNull()?.ReleaseKEY();

        ReleaseDIR();
    }

    public virtual void ReleaseDIR()
    {
        Touches.Press(Owner, false);
        UpdateDIR(Vector2.Zero, false);
    }

    public virtual void OnLateUPDATE()
    {
        foreach (var (_, vButton) in m_dicButton)
            vButton.OrNull()?.OnLateUPDATE();
    }

    public virtual void OnUPDATE(KQ_UIBaseEx? vHostUI, KQ_UnitBase? vUnit)
    {
        if (a_bEnableKeyINPUT)
        {
            UpdateDIR(CalcLocalPOSFromAxis(), false);
        }
        else if (m_iKeyDIR != m_iDirectionNone)
        {
            // The key's release would go unseen, and the character run on behind a popup.
            UpdateDIR(Vector2.Zero, false);
        }

        foreach (var (_, vButton) in m_dicButton)
            vButton.OrNull()?.OnUPDATE(vHostUI, vUnit);
    }

    public virtual void ResetTouched(string strKeyName) => GetButtonCtrl(strKeyName).OrNull()?.ResetTouched();

    public virtual void ResetClicked(string strKeyName) => GetButtonCtrl(strKeyName).OrNull()?.ResetClicked();

    public virtual bool GetTouched(string strKeyName) => GetButtonCtrl(strKeyName).OrNull()?.GetTouched() ?? false;

    public virtual bool GetPressed(string strKeyName) => GetButtonCtrl(strKeyName).OrNull()?.GetPressed() ?? false;

    public virtual bool RandomTouch(string strKeyName) => GetButtonCtrl(strKeyName).OrNull()?.RandomTouch() ?? false;

    public virtual void ResetSKILL(KQ_SkillSLOT eSlot, KQ_CharSkillBase? vSkill) =>
        m_vButton.At((int)eSlot).OrNull()?.ResetSKILL(vSkill);

    /// <summary>Shows how to steer, until the player does.</summary>
    public void MoveHand() => m_vJoystickFX.OrNull()?.SetActive(true);

    /// <summary>Opens and points out the slot's button as far as that step of the tutorial has come.</summary>
    public void ResetPad(KQ_TutorialStageType eStep, KQ_SkillSLOT eSlot, KQ_CharSkillBase? vSkill)
    {
        var vButtonSet = m_vJoyPads.At((int)TUTORIAL_PAD_TYPE.JoyButtonSet);
        m_vJoyPads.At((int)TUTORIAL_PAD_TYPE.JoyStickSet).OrNull()?.SetActive(m_bFixedType);
        vButtonSet.OrNull()?.SetActive(true);
        if (
            m_vButton.At((int)eSlot).OrNull() is not { } vButton
            || (uint)eStep > (uint)KQ_TutorialStageType.Tutorial_useskill
        )
        {
            return;
        }

        var eTaughtIn =
            eSlot == KQ_SkillSLOT.basic_attack
                ? KQ_TutorialStageType.Tutorial_attack
                : KQ_TutorialStageType.Tutorial_useskill;
        vButtonSet.OrNull()?.SetActive(eStep != KQ_TutorialStageType.Tutorial_move);
        vSkill?.a_UseTutorial = eStep < eTaughtIn;
        vButton.a_bLockSlot = eStep < eTaughtIn;
        vButton.a_bTutorialFX = eStep == eTaughtIn;
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // Touches and the hidden hook reach only what is switched on.
        Enabled = true;
        InitJoystick(KQ_UIBase.a_vCurrentUI is KQ_PlayUI && KQ_ResMGR.a_inst.a_ControllerFixed);
        InitButton();
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        foreach (var (_, vButton) in m_dicButton)
            vButton.OrNull()?.ReleasePRESS();

        OnPress(false);
    }

    private void MoveHead(Vector2 vPOS)
    {
        if (m_vHead.Exists())
            m_vHead.LocalPosition = new Vector3(vPOS, m_vHead.LocalPosition.Z);
    }

    private sealed class Keys
    {
        public bool m_bEnableKeyINPUT = true;
    }
}
