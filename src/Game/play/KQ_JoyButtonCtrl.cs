namespace Orvane.Game;

/// <summary>
/// Action button beside the joystick, for attack, dodge and skills. Remembers a press until the hero has acted on it,
/// and shows the cooldown and the overforce charge.
/// </summary>
public class KQ_JoyButtonCtrl : KQ_SimpleComp, ITouchListener
{
    /// <summary>Seconds for which a short tap is remembered if the hero cannot act on it at once.</summary>
    public const float m_fResetDelay = 0.2f;

    /// <summary>Effect that is shown while the overforce is fully charged.</summary>
    public SceneObject? m_vOverForceFX;

    /// <summary>Gauges of the overforce charge. The index is an <see cref="OVER_FORCE_TYPE"/>.</summary>
    public KQ_GaugeCtrl?[]? m_vOverForceGauge;

    /// <summary>
    /// Gauge of the remaining cooldown, from 1 to 0. Only buttons with a gauge and a counter show a cooldown.
    /// </summary>
    public KQ_GaugeCtrl? m_vCoolDownGauge;

    /// <summary>Remaining seconds of the cooldown.</summary>
    public Label? m_vCoolDownCounter;

    /// <summary>Picture of the disabled button.</summary>
    public Sprite? m_vDisableIMG;

    /// <summary>Picture of the enabled button.</summary>
    public Sprite? m_vEnableIMG;

    /// <summary>Touch area of the button. While it is disabled, the button ignores its key, too.</summary>
    public TouchArea? m_vCollider;

    /// <summary>Name of the button's command. The input button that presses it has the same name.</summary>
    public string m_strKeyName = "";

    /// <summary>True if a press counts as used as soon as somebody has read it.</summary>
    public bool m_bAutoReset;

    /// <summary>Probability in percent that <see cref="RandomTouch"/> returns true.</summary>
    public int m_iRandomTouchRATE;

    /// <summary>Effect that points out the button in the tutorial.</summary>
    public SceneObject? m_vTutorialFX;

    /// <summary>Cover of a skill that the tutorial has not explained yet.</summary>
    public SceneObject? m_vLock;

    /// <summary>
    /// Shown in place of the button if the slot has no skill. Must be outside the button, which is hidden then.
    /// </summary>
    public SceneObject? m_vLockSkill;

    protected bool m_bEnableIMG = true;
    protected float m_fTotalTIME;
    protected float m_fCoolTIME;
    protected float m_fOverforceCoolTIME;
    protected float m_fOverforceTotalTIME;

    // Presses and clicks that the hero has not acted on yet.
    private bool m_bTouched;
    private bool m_bClicked;

    // True if the press or click has been used, and is forgotten at the end of the frame.
    private bool m_bResetTouched;
    private bool m_bResetClicked;

    // Seconds for which a press is still remembered.
    private float m_fResetTIME;

    // True while the button is held down by its key, or by a finger or the mouse.
    private bool m_bKeyDown;
    private bool m_bPressed;

    // True while UpdateKEY reports the key, so that OnPress can tell it from a finger.
    private bool m_bKeyNotify;

    // True if the key is ignored until the player releases it.
    private bool m_bFreezeKey;

    // False while the screen has switched the button off.
    private bool m_bEnabled = true;

    // True if the gauge jumps to its next value instead of moving there.
    private bool m_bInitCooldownGauge = true;
    private bool m_bInitOverforceGauge = true;

    public enum OVER_FORCE_TYPE
    {
        /// <summary>First part of the charge, which does not raise the damage yet.</summary>
        Basic,

        /// <summary>The whole charge.</summary>
        Real,
    }

    [NotContent]
    public bool a_bLockSlot
    {
        set => m_vLock.OrNull()?.SetActive(value);
    }

    [NotContent]
    public bool a_bTutorialFX
    {
        set => m_vTutorialFX.OrNull()?.SetActive(value);
    }

    [NotContent]
    public bool a_bLockSkilll
    {
        set => m_vLockSkill.OrNull()?.SetActive(value);
    }

    /// <summary>True while the button ignores presses.</summary>
    private bool IsOff => m_vCollider.OrNull() is { Enabled: false };

    protected bool ShowsCooldown => m_vCoolDownGauge.Exists() && m_vCoolDownCounter.Exists();

    /// <summary>True for the attack button. All others show a cooldown.</summary>
    private bool IsAttackButton => !ShowsCooldown;

    protected bool IsCooling => m_fCoolTIME > 0 && m_fTotalTIME > 0;

    /// <summary>Presses and clicks the button when the player presses its key, and releases it with the key.</summary>
    public virtual void UpdateKEY()
    {
        if (m_strKeyName.Length == 0)
            return;

        // A frozen key is ignored until the player releases it or presses it again.
        var isKeyHeld = Owner.ActiveInTree && GetButton();
        if (!isKeyHeld || Input.WasPressed(m_strKeyName))
            m_bFreezeKey = false;

        var hasChanged = isKeyHeld != m_bKeyDown;
        if (m_bFreezeKey || !hasChanged)
            return;

        var isPressRefused = isKeyHeld && IsOff;
        if (isPressRefused)
            return;

        // This tells OnPress that the key is the cause, and not a finger or the mouse.
        m_bKeyNotify = true;
        Touches.Press(Owner, isKeyHeld);
        if (isKeyHeld)
            Touches.Click(Owner);

        m_bKeyNotify = false;
    }

    /// <summary>True while the player holds the button's key.</summary>
    public virtual bool GetButton() => Input.IsHeld(m_strKeyName);

    /// <summary>
    /// Called when a finger, the mouse or the button's key presses or releases the button. ResetEnableCtrl releases a
    /// button before it disables it.
    /// </summary>
    public virtual void OnPress(bool bPressed)
    {
        if (IsOff)
            return;

        var isCausedByKey = m_bKeyNotify;
        if (bPressed)
        {
            if (isCausedByKey)
                m_bKeyDown = true;
            else
                m_bPressed = true;

            // m_bTouched remembers the press for a short time, until the hero can act on it.
            m_bTouched = true;
            m_fResetTIME = m_fResetDelay;
        }
        else
        {
            // A finger or the game has released the button. If the player still holds its key, that would press the
            // button again in the next frame. So UpdateKEY ignores the key until it is not held.
            if (!isCausedByKey)
                m_bFreezeKey = true;

            m_bKeyDown = false;
            m_bPressed = false;
        }
    }

    public virtual void OnClick()
    {
        if (!IsOff)
        {
            m_fResetTIME = m_fResetDelay;
            m_bClicked = true;
        }
    }

    /// <summary>
    /// Runs at the end of each frame. Forgets a press and its click as soon as the hero has acted on one of them, or
    /// after a short time. While the player holds the button, only the one that the hero has acted on is forgotten.
    /// </summary>
    public virtual void Reset()
    {
        var isPressUsed = m_bResetTouched;
        var isClickUsed = m_bResetClicked;
        var isTimeLeft = m_fResetTIME > 0;
        if (!isPressUsed && !isClickUsed && isTimeLeft)
        {
            m_fResetTIME -= Time.Delta;
            return;
        }

        var isHeld = GetPressed();
        m_bTouched = m_bTouched && isHeld && !isPressUsed;
        m_bClicked = m_bClicked && isHeld && !isClickUsed;
        m_bResetTouched = false;
        m_bResetClicked = false;
        m_fResetTIME = 0;
    }

    /// <summary>Enables or disables the button, and shows the picture for that state.</summary>
    public virtual void ResetEnableIMG(bool bEnable)
    {
        m_vDisableIMG.OrNull()?.Owner.SetActive(!bEnable);
        m_vEnableIMG.OrNull()?.Owner.SetActive(bEnable);
        m_bEnableIMG = bEnable;
        ResetEnableCtrl(bEnable);
    }

    /// <summary>
    /// Disables or enables the button. Enabling does nothing if something else keeps the button disabled, such as a
    /// cooldown.
    /// </summary>
    public virtual void ResetEnableCtrl(bool bEnable)
    {
        if (!bEnable)
        {
            ReleaseToDisable();
            m_vCollider.OrNull()?.Enabled = false;
        }
        else if (CanEnable())
        {
            m_vCollider.OrNull()?.Enabled = true;
        }
    }

    private void ReleaseToDisable()
    {
        var isAttackHeld = m_bKeyDown && IsAttackButton;
        ReleaseKEY();

        // A button that is released by the game ignores its key until the player has let go of it. But the attack
        // button is only disabled while a skill runs, and players who hold its key want to attack again afterwards.
        if (isAttackHeld)
            m_bFreezeKey = false;
    }

    /// <summary>
    /// True if nothing keeps the button disabled: neither a running skill, nor the screen, nor a cooldown.
    /// </summary>
    public virtual bool CanEnable()
    {
        var isOnCooldown = ShowsCooldown && IsCooling;
        return m_bEnableIMG && m_bEnabled && !isOnCooldown;
    }

    public virtual void OnLateUPDATE() => Reset();

    /// <summary>
    /// Runs in every frame: reads the key, and updates the button's state, cooldown and overforce charge.
    /// </summary>
    public virtual void OnUPDATE(KQ_UIBaseEx? vHostUI, KQ_UnitBase? vUnit)
    {
        ReadFingerAndKey();

        // Disables the button while the unit uses a strong skill.
        CanUseSkill(vUnit);
        if (ShowsCooldown)
            UpdateCooldown(m_vCoolDownGauge!);
    }

    private void ReadFingerAndKey()
    {
        // A skill disables the attack button for a moment, which releases it. A key that is still held afterwards
        // presses it again by itself. Do the same for a finger.
        if (IsAttackButton && !IsOff && !GetPressed())
            Touches.PressIfHeld(Owner);

        if (KQ_JoystickCtrl.a_bEnableKeyINPUT)
        {
            UpdateKEY();
            return;
        }

        // While keys are switched off, nobody would notice that the player releases this one.
        if (m_bKeyDown)
            ReleaseKEY();
    }

    public virtual string GetKeyName() => m_strKeyName;

    public virtual void ResetSKILL(KQ_CharSkillBase? vSkill) => ResetEnableIMG(true);

    /// <summary>Lets the screen switch the button off and on, for example during a pause.</summary>
    public virtual void EnableCtrl(bool bEnable)
    {
        m_bEnabled = bEnable;
        ResetEnableCtrl(bEnable);
    }

    public virtual void ReleasePRESS() => OnPress(false);

    public virtual void ReleaseKEY() => Touches.Press(Owner, pressed: false);

    /// <summary>Marks the press as used, so that it is forgotten at the end of the frame.</summary>
    public virtual void ResetTouched() => m_bResetTouched = true;

    /// <summary>Marks the click as used, so that it is forgotten at the end of the frame.</summary>
    public virtual void ResetClicked() => m_bResetClicked = true;

    /// <summary>True while a finger, the mouse or the key holds the button down.</summary>
    public virtual bool GetPressed() => m_bPressed || m_bKeyDown;

    /// <summary>
    /// True if the player has pressed the button and the hero has not acted on it yet. With <see cref="m_bAutoReset"/>,
    /// reading uses up the press.
    /// </summary>
    public virtual bool GetTouched()
    {
        if (m_bTouched && m_bAutoReset)
            m_bResetTouched = true;

        return m_bTouched;
    }

    /// <summary>Like <see cref="GetTouched"/>, but for clicks.</summary>
    public virtual bool GetClicked()
    {
        if (m_bClicked && m_bAutoReset)
            m_bResetClicked = true;

        return m_bClicked;
    }

    /// <summary>Returns true at random, as often as <see cref="m_iRandomTouchRATE"/> says.</summary>
    public virtual bool RandomTouch() => m_iRandomTouchRATE > 0 && LocalRandom.Range(0, 100) < m_iRandomTouchRATE;

    public virtual KQ_GaugeCtrl? GetOverforceGauge(OVER_FORCE_TYPE eType) => m_vOverForceGauge.At((int)eType);

    /// <summary>
    /// Disables the button while the unit is about to use, or is using, a skill that must not be interrupted, and
    /// enables it afterwards. Buttons on cooldown are left alone.
    /// </summary>
    public void CanUseSkill(KQ_UnitBase? vUnit)
    {
        var vSkill = vUnit.OrNull()?.a_vAISkill ?? vUnit.OrNull()?.a_vActiveSkill;
        var isStrongSkill =
            vSkill?.GetSkillGROUP()
            is (>= KQ_SkillGroup.TakeDown and <= KQ_SkillGroup.Linked_Stun)
                or KQ_SkillGroup.Active_Ancient;
        var bMustWait = isStrongSkill && m_fCoolTIME == 0;
        if (bMustWait == m_bEnableIMG)
            ResetEnableIMG(!bMustWait);
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // Disabled components receive no touches.
        Enabled = true;
    }

    /// <summary>
    /// Shows the cooldown while it runs, and the overforce charge after it. The button is disabled during the cooldown.
    /// </summary>
    private void UpdateCooldown(KQ_GaugeCtrl vGauge)
    {
        m_vCoolDownCounter!.Owner.SetActive(IsCooling);
        vGauge.Owner.SetActive(IsCooling);
        ResetEnableCtrl(!IsCooling);
        if (IsCooling)
            ShowCooldown(vGauge);
        else
            m_bInitCooldownGauge = true;

        ShowOverforce();
    }

    /// <summary>
    /// Shows the remaining cooldown. The gauge jumps to the first value of a new cooldown, and moves to the following
    /// ones.
    /// </summary>
    private void ShowCooldown(KQ_GaugeCtrl vGauge)
    {
        var fShareLeft = m_fCoolTIME / m_fTotalTIME;
        if (m_bInitCooldownGauge)
        {
            m_bInitCooldownGauge = false;
            vGauge.InitValue(fShareLeft);

            // Hide the effect of the full charge. ShowOverforce does not do this for buttons without charge gauges.
            m_vOverForceFX.OrNull()?.SetActive(false);
        }
        else
        {
            vGauge.ResetValue(fShareLeft);
        }

        NumberText.Show(m_vCoolDownCounter, (int)m_fCoolTIME + 1);
    }

    /// <summary>
    /// Shows how far the overforce is charged. The longer the player waits after a cooldown, the more damage the skill
    /// does. At the full charge, an effect replaces the gauges.
    /// </summary>
    private void ShowOverforce()
    {
        // The first gauge ends where the damage begins to rise, and the second one shows the whole charge.
        var vFirstGauge = GetOverforceGauge(OVER_FORCE_TYPE.Basic).OrNull();
        var vWholeGauge = GetOverforceGauge(OVER_FORCE_TYPE.Real).OrNull();
        if (vFirstGauge == null || vWholeGauge == null)
            return;

        // A skill that needs no charge always counts as charged.
        var isCharging = !IsCooling && m_fOverforceCoolTIME > 0 && m_fOverforceTotalTIME > 0;
        var isFull = !IsCooling && !isCharging;
        vFirstGauge.Owner.SetActive(isCharging);
        vWholeGauge.Owner.SetActive(isCharging);
        m_vOverForceFX.OrNull()?.SetActive(isFull);
        if (isCharging)
            ShowCharge(vFirstGauge, vWholeGauge);

        // The next charge begins at 0. Let the gauges jump there instead of moving back from the full charge.
        if (IsCooling)
            m_bInitOverforceGauge = true;
    }

    /// <summary>Moves both gauges to the current charge. They jump there when a new charge begins.</summary>
    private void ShowCharge(KQ_GaugeCtrl vFirstGauge, KQ_GaugeCtrl vWholeGauge)
    {
        var fSecondsLeft = m_fOverforceCoolTIME;
        var fCharge = 1 - fSecondsLeft / m_fOverforceTotalTIME;
        if (m_bInitOverforceGauge)
        {
            m_bInitOverforceGauge = false;
            vFirstGauge.InitValue(fCharge);
            vWholeGauge.InitValue(fCharge);
            return;
        }

        // The first gauge only shows the part of the charge that does not raise the damage yet.
        if (fCharge < KQ_FormulaData.GetOverforceMinimum())
            vFirstGauge.ResetValue(fCharge);

        vWholeGauge.ResetValue(fCharge);
    }
}
