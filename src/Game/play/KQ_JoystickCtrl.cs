namespace Orvane.Game;

/// <summary>
/// Joystick and action buttons on the screen, together with the keys that do the same. The unit that they move reads
/// them, and calls <see cref="OnUPDATE"/> and <see cref="OnLateUPDATE"/> in every frame.
/// </summary>
public class KQ_JoystickCtrl : KQ_SimpleComp, ITouchListener
{
    /// <summary>Value of <see cref="a_iDIR"/> while the player does not move.</summary>
    public const int m_iDirectionNone = -1;

    /// <summary>Number of steps of a full turn in <see cref="a_iLocalDIR"/>.</summary>
    public const int FacingSteps = 72;

    /// <summary>
    /// Buttons of the skill slots, in the order of <see cref="KQ_SkillSLOT"/>, followed by all other buttons.
    /// </summary>
    public KQ_JoyButtonCtrl?[]? m_vButton;

    /// <summary>Area in which a touch starts to move the joystick.</summary>
    public TouchArea? m_vCollider;

    /// <summary>Parent of all buttons.</summary>
    public SceneObject? m_vButtonBase;

    /// <summary>Picture of the joystick.</summary>
    public SceneObject? m_vJoystick;

    /// <summary>Part of the picture that moves with the finger.</summary>
    public SceneObject? m_vHead;

    /// <summary>If the head is closer to the middle than this, the joystick gives no direction.</summary>
    public float m_fSensitivity = 5;

    /// <summary>Greatest distance of the head from the middle.</summary>
    public float m_fBound = 25;

    /// <summary>Number of directions that the joystick distinguishes.</summary>
    public int m_iDirectionCount = 16;

    /// <summary>Parts that the tutorial shows and hides. The index is a <see cref="TUTORIAL_PAD_TYPE"/>.</summary>
    public SceneObject?[]? m_vJoyPads;

    /// <summary>Pointing hand that shows a new player how to use the joystick.</summary>
    public SceneObject? m_vJoystickFX;

    /// <summary>Names of the keys that move the hero.</summary>
    public SceneObject? m_vKeyHint;

    /// <summary>Position of a fixed joystick.</summary>
    public Vector3 m_vStickDefaultPos;

    private readonly OrderedDictionary<string, KQ_JoyButtonCtrl> m_dicButton = [];
    private int m_iLocalDIR;

    // Position of the finger, seen from the middle of the joystick.
    private Vector2 m_vLocalPOS;
    private int m_iJoystickDIR = m_iDirectionNone;
    private int m_iKeyDIR = m_iDirectionNone;

    // True if the joystick always stays in one place. Otherwise it appears where the player touches the screen.
    private bool m_bFixedType;
    private bool m_bSwitchedOff;

    public enum TUTORIAL_PAD_TYPE
    {
        JoyStickSet,
        JoyButtonSet,
    }

    /// <summary>
    /// True if keyboard and game pad control the hero: neither the game's switch nor the current screen forbids it.
    /// </summary>
    public static bool a_bEnableKeyINPUT
    {
        get => Client.State<Keys>().m_bEnableKeyINPUT && KQ_UIBase.a_vCurrentUI.OrNull()?.EnableKeyINPUT() == true;
        set => Client.State<Keys>().m_bEnableKeyINPUT = value;
    }

    /// <summary>True if keyboard and game pad control the hero, and the joystick is not disabled.</summary>
    public bool TakesKeys => a_bEnableKeyINPUT && m_vCollider.OrNull() is not { Enabled: false };

    /// <summary>
    /// Direction in which the hero looks, in steps clockwise from up. Stays the same after the player releases the
    /// joystick. Setting it has no effect while the player moves.
    /// </summary>
    [NotContent]
    public int a_iLocalDIR
    {
        get => m_iLocalDIR;
        set => m_iLocalDIR = a_iDIR == m_iDirectionNone ? value : m_iLocalDIR;
    }

    public SceneObject? a_vButtonBase => m_vButtonBase;

    /// <summary>
    /// Direction in which the player moves the hero, clockwise from up, or <see cref="m_iDirectionNone"/>. The joystick
    /// has priority over the keys.
    /// </summary>
    public int a_iDIR => m_iJoystickDIR != m_iDirectionNone ? m_iJoystickDIR : m_iKeyDIR;

    /// <summary>
    /// Called when a finger touches or leaves the joystick's area. A joystick that is not fixed appears under the
    /// finger.
    /// </summary>
    public virtual void OnPress(bool bPressed)
    {
        var isIgnored = bPressed && m_bSwitchedOff;
        if (!m_vJoystick.Exists() || !m_vHead.Exists() || isIgnored)
            return;

        var vTouch = new Vector3(Input.PointerPosition, m_vJoystick.Position.Z);

        // A fixed joystick points at the finger at once. In all other cases, the head is in the middle, and the hero
        // stands still.
        var vStickPOS = Vector2.Zero;
        if (m_bFixedType && bPressed)
            vStickPOS = PositionOnStick(vTouch, m_vHead);

        UpdateDIR(vStickPOS, bJoystick: true);

        // While one finger moves the joystick, a second one must not take it over.
        Owner.Get<TouchArea>().OrNull()?.Enabled = !bPressed && !m_bSwitchedOff;

        // A joystick that is not fixed is only visible under the finger.
        if (!m_bFixedType)
        {
            m_vJoystick.Position = vTouch;
            m_vJoystick.SetActive(bPressed);
        }
    }

    /// <summary>Returns where a touch is, seen from the middle of the joystick.</summary>
    private static Vector2 PositionOnStick(Vector3 vTouch, SceneObject vHead)
    {
        // The keys may have moved the head, so measure from its parent.
        var vLocal = (vHead.Parent.OrNull() ?? vHead).ToLocal(vTouch);
        return new Vector2(vLocal.X, vLocal.Y);
    }

    public virtual void OnDrag(Vector2 vDelta)
    {
        if (m_vHead.Exists() && !m_bSwitchedOff)
            UpdateDIR(m_vLocalPOS + vDelta, bJoystick: true);
    }

    public virtual void InitJoystick(bool isFixedStick)
    {
        ResetStickFixed(isFixedStick);
        m_iJoystickDIR = m_iDirectionNone;
        m_iKeyDIR = m_iDirectionNone;
        m_vLocalPOS = Vector2.Zero;
        MoveHead(Vector2.Zero);
    }

    /// <summary>
    /// Chooses between a joystick that always stays in its place, and one that appears where the player touches the
    /// screen.
    /// </summary>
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

    /// <summary>
    /// Sets the direction from a position of the joystick or of the keys, and moves the head of the joystick there.
    /// </summary>
    /// <param name="vLocalPOS">Position, seen from the middle of the joystick.</param>
    /// <param name="bJoystick">True if the position comes from a touch, false if it comes from the keys.</param>
    public virtual void UpdateDIR(Vector2 vLocalPOS, bool bJoystick)
    {
        // a_iDIR follows from m_iJoystickDIR and m_iKeyDIR, which change below. The joystick takes precedence.
        var iPreviousDIR = a_iDIR;
        var fDistance = vLocalPOS.Length();
        var vHeadPOS = fDistance > m_fBound ? vLocalPOS * (m_fBound / fDistance) : vLocalPOS;
        var isInMiddle = fDistance < m_fSensitivity;
        var iNewDIR = isInMiddle ? m_iDirectionNone : CalcDIR(vHeadPOS);
        if (bJoystick)
        {
            m_iJoystickDIR = iNewDIR;
            m_vLocalPOS = vLocalPOS;
        }
        else
        {
            m_iKeyDIR = iNewDIR;
        }

        if (a_iDIR != m_iDirectionNone && a_iDIR != iPreviousDIR)
            TurnHero(a_iDIR);

        // The head of a fixed joystick also moves with the keys, unless a finger moves it.
        var bShowsKeys = m_bFixedType && m_iJoystickDIR == m_iDirectionNone;
        if (bJoystick || bShowsKeys)
            MoveHead(vHeadPOS);
    }

    /// <summary>
    /// Lets the hero look in the direction in which they move, and hides the hand that shows new players how to move.
    /// </summary>
    private void TurnHero(int iDirection)
    {
        m_iLocalDIR = iDirection * FacingSteps / m_iDirectionCount;
        m_vJoystickFX.OrNull()?.SetActive(false);
    }

    /// <summary>Position of the keys or the game pad's stick on one axis, from -1 to 1.</summary>
    public virtual float GetAxis(bool bVertical) => Input.Axis(bVertical ? "Vertical" : "Horizontal");

    /// <summary>
    /// Position that the joystick would have if it moved like the keys. Zero while the joystick is disabled.
    /// </summary>
    public virtual Vector2 CalcLocalPOSFromAxis()
    {
        if (m_vCollider.OrNull() is { Enabled: false })
            return Vector2.Zero;

        return new Vector2(GetAxis(bVertical: false), GetAxis(bVertical: true)) * m_fBound;
    }

    /// <summary>
    /// Number of the direction that the vector points in, or <see cref="m_iDirectionNone"/> for a zero vector.
    /// </summary>
    public virtual int CalcDIR(Vector2 vDIR) =>
        vDIR == Vector2.Zero ? m_iDirectionNone : CalcDIR(float.RadiansToDegrees(MathF.Atan2(vDIR.X, vDIR.Y)));

    /// <summary>Number of the direction that is nearest to an angle.</summary>
    /// <param name="fAngle">Degrees clockwise from up, from -180 to 180.</param>
    public virtual int CalcDIR(float fAngle)
    {
        var fSteps = m_iDirectionCount * fAngle / 360 + 0.5f;
        if (fSteps < 0)
            fSteps += m_iDirectionCount;

        return (int)fSteps % m_iDirectionCount;
    }

    public virtual KQ_JoyButtonCtrl? GetButtonCtrl(string strKeyName) =>
        m_dicButton.GetValueOrDefault(strKeyName).OrNull();

    /// <summary>
    /// Enables or disables the joystick and all buttons. Disabling them also releases whatever the player holds.
    /// </summary>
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

    /// <summary>Releases the joystick and all buttons, as if the player let go of everything.</summary>
    public virtual void ReleaseALL()
    {
        foreach (var (_, vButton) in m_dicButton)
            vButton.OrNull()?.ReleaseKEY();

        ReleaseDIR();
    }

    public virtual void ReleaseDIR()
    {
        Touches.Press(Owner, pressed: false);
        UpdateDIR(Vector2.Zero, bJoystick: false);
    }

    public virtual void OnLateUPDATE()
    {
        foreach (var (_, vButton) in m_dicButton)
            vButton.OrNull()?.OnLateUPDATE();
    }

    /// <summary>Runs in every frame: reads the direction keys, and updates all buttons.</summary>
    public virtual void OnUPDATE(KQ_UIBaseEx? vHostUI, KQ_UnitBase? vUnit)
    {
        if (a_bEnableKeyINPUT)
        {
            UpdateDIR(CalcLocalPOSFromAxis(), bJoystick: false);
        }
        else if (m_iKeyDIR != m_iDirectionNone)
        {
            // While keys are switched off, nobody notices that the player releases them, and the hero would run on
            // behind a popup.
            UpdateDIR(Vector2.Zero, bJoystick: false);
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

    /// <summary>Shows the hand that explains the joystick, until the player moves the hero.</summary>
    public void MoveHand() => m_vJoystickFX.OrNull()?.SetActive(true);

    /// <summary>
    /// Shows a skill slot's button as the current step of the tutorial needs it: locked before its own step, and
    /// pointed out during that step.
    /// </summary>
    public void ResetPad(KQ_TutorialStageType eStep, KQ_SkillSLOT eSlot, KQ_CharSkillBase? vSkill)
    {
        // A slot without a button has nothing to lock or to point out, so this only shows the other buttons.
        var vButton = m_vButton.At((int)eSlot).OrNull();
        if (vButton == null)
        {
            ShowPad(bButtons: true);
            return;
        }

        // The first lesson is about moving, and needs no buttons.
        ShowPad(bButtons: eStep != KQ_TutorialStageType.Tutorial_move);

        // The lessons are moving, attacking and skills. The steps after them don't concern the buttons.
        var isLesson = eStep is >= 0 and <= KQ_TutorialStageType.Tutorial_useskill;
        if (!isLesson)
            return;

        var eStepOfSlot =
            eSlot == KQ_SkillSLOT.basic_attack
                ? KQ_TutorialStageType.Tutorial_attack
                : KQ_TutorialStageType.Tutorial_useskill;

        // a_UseTutorial is true while the tutorial locks the skill.
        var isLocked = eStep < eStepOfSlot;
        vSkill?.a_UseTutorial = isLocked;
        vButton.a_bLockSlot = isLocked;
        vButton.a_bTutorialFX = eStep == eStepOfSlot;
    }

    /// <summary>Shows the joystick if it is fixed, and shows or hides all buttons together.</summary>
    private void ShowPad(bool bButtons)
    {
        m_vJoyPads.At((int)TUTORIAL_PAD_TYPE.JoyStickSet).OrNull()?.SetActive(m_bFixedType);
        m_vJoyPads.At((int)TUTORIAL_PAD_TYPE.JoyButtonSet).OrNull()?.SetActive(bButtons);
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // Disabled components receive neither touches nor OnHidden.
        Enabled = true;
        var isInStage = KQ_UIBase.a_vCurrentUI is KQ_PlayUI;
        InitJoystick(isFixedStick: isInStage && KQ_ResMGR.a_inst.a_ControllerFixed);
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

    /// <summary>The game's switch for keyboard and game pad, shared by all screens.</summary>
    private sealed class Keys
    {
        public bool m_bEnableKeyINPUT = true;
    }
}
