namespace Orvane.Game;

/// <summary>
/// An action button of the stick. It remembers a press until the character has used it, and shows cooldown and charge.
/// </summary>
public class KQ_JoyButtonCtrl : KQ_SimpleComp, ITouchListener
{
    /// <summary>Seconds for which a tap that nobody uses is remembered.</summary>
    public const float m_fResetDelay = 0.2f;

    /// <summary>Shown while the overforce charge is full.</summary>
    public SceneObject? m_vOverForceFX;

    /// <summary>The charge, by <see cref="OVER_FORCE_TYPE"/>.</summary>
    public KQ_GaugeCtrl?[]? m_vOverForceGauge;

    /// <summary>The share of the cooldown that is left.</summary>
    public KQ_GaugeCtrl? m_vCoolDownGauge;

    /// <summary>The seconds of the cooldown that are left.</summary>
    public Label? m_vCoolDownCounter;

    /// <summary>The picture while the character is busy with a skill.</summary>
    public Sprite? m_vDisableIMG;

    /// <summary>The picture at all other times.</summary>
    public Sprite? m_vEnableIMG;

    /// <summary>While it is off, keys do nothing either.</summary>
    public TouchArea? m_vCollider;

    /// <summary>The name of its command, and of the input button that presses it.</summary>
    public string m_strKeyName = "";

    /// <summary>A press counts as used as soon as it is read.</summary>
    public bool m_bAutoReset;

    /// <summary>The percentage of <see cref="RandomTouch"/> calls that say yes.</summary>
    public int m_iRandomTouchRATE;

    /// <summary>Points the button out in the tutorial.</summary>
    public SceneObject? m_vTutorialFX;

    /// <summary>Covers a skill that the tutorial has not come to.</summary>
    public SceneObject? m_vLock;

    /// <summary>Stands for a slot without a skill. The button is hidden then, so this must lie outside it.</summary>
    public SceneObject? m_vLockSkill;

    protected bool m_bEnableIMG = true;
    protected float m_fTotalTIME;
    protected float m_fCoolTIME;
    protected float m_fOverforceCoolTIME;
    protected float m_fOverforceTotalTIME;

    private bool m_bResetTouched;
    private bool m_bResetClicked;
    private bool m_bInitCooldownGauge = true;
    private bool m_bInitOverforceGauge = true;
    private bool m_bEnabled = true;
    private bool m_bKeyNotify;
    private bool m_bFreezeKey;
    private bool m_bKeyDown;
    private bool m_bPressed;
    private bool m_bClicked;
    private bool m_bTouched;
    private bool m_bServed;
    private float m_fResetTIME;
    private float m_fPressedAt;

    public enum OVER_FORCE_TYPE
    {
        /// <summary>The first stretch, in which the charge adds nothing yet.</summary>
        Basic,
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

    private bool IsOff => m_vCollider.OrNull() is { Enabled: false };

    private bool ShowsCooldown => m_vCoolDownGauge.Exists() && m_vCoolDownCounter.Exists();

    private bool IsCooling => m_fCoolTIME > 0 && m_fTotalTIME > 0;

    public virtual void UpdateKEY()
    {
        if (m_strKeyName.Length == 0)
            return;

        var bHeld = Owner.ActiveInTree && GetButton();
        m_bFreezeKey &= bHeld;
        if (m_bFreezeKey || bHeld == m_bKeyDown || (bHeld && IsOff))
            return;

        m_bKeyNotify = true;
        Touches.Press(Owner, bHeld);
        if (bHeld)
            Touches.Click(Owner);

        m_bKeyNotify = false;
    }

    public virtual bool GetButton() => Input.IsHeld(m_strKeyName);

    public virtual void OnPress(bool bPressed)
    {
        if (IsOff)
            return;

        if (bPressed)
        {
            m_bKeyDown |= m_bKeyNotify;
            m_bPressed |= !m_bKeyNotify;
            m_fResetTIME = m_fResetDelay;
            m_bTouched = true;
            m_bServed = false;
            m_fPressedAt = Time.Now;
        }
        else
        {
            // A key that is still down would press the button again in the next frame.
            m_bFreezeKey |= !m_bKeyNotify;
            m_bKeyDown = m_bPressed = false;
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

    /// <summary>Forgets a press that was used, and one that was let go and has waited its time.</summary>
    public virtual void Reset()
    {
        if (m_bResetTouched || m_bResetClicked)
        {
            m_fResetTIME = 0;
        }
        else if (m_fResetTIME > 0)
        {
            m_fResetTIME -= Time.Delta;
            return;
        }

        m_bTouched &= GetPressed() && !m_bResetTouched;
        m_bClicked &= GetPressed() && !m_bResetClicked;
        m_bResetTouched = m_bResetClicked = false;
    }

    public virtual void ResetEnableIMG(bool bEnable)
    {
        m_vDisableIMG.OrNull()?.Owner.SetActive(!bEnable);
        m_vEnableIMG.OrNull()?.Owner.SetActive(bEnable);
        m_bEnableIMG = bEnable;
        ResetEnableCtrl(bEnable);
    }

    public virtual void ResetEnableCtrl(bool bEnable)
    {
        if (!bEnable)
        {
            // A skill greys the attack for a moment. Whoever holds its key through that wants to strike on.
            var bGoesOn = m_bKeyDown && !ShowsCooldown;
            ReleaseKEY();
            m_bFreezeKey &= !bGoesOn;
        }

        if (!bEnable || CanEnable())
            m_vCollider.OrNull()?.Enabled = bEnable;
    }

    public virtual bool CanEnable() => m_bEnableIMG && m_bEnabled && !(ShowsCooldown && IsCooling);

    public virtual void OnLateUPDATE() => Reset();

    public virtual void OnUPDATE(KQ_UIBaseEx? vHostUI, KQ_UnitBase? vUnit)
    {
        // A skill greys the attack for a moment, and a finger that rests there wants to strike on, as a held key does.
        if (!ShowsCooldown && !IsOff && !GetPressed())
            Touches.TakeUp(Owner);

        if (KQ_JoystickCtrl.a_bEnableKeyINPUT)
        {
            UpdateKEY();
        }
        else if (m_bKeyDown)
        {
            // The key's release would go unseen.
            ReleaseKEY();
        }

        CanUseSkill(vUnit);
        if (!ShowsCooldown)
            return;

        m_vCoolDownCounter!.Owner.SetActive(IsCooling);
        m_vCoolDownGauge!.Owner.SetActive(IsCooling);
        ResetEnableCtrl(!IsCooling);
        if (IsCooling)
            ShowCooldown(m_vCoolDownGauge);

        m_bInitCooldownGauge = !IsCooling;
        ShowOverforce();
    }

    public virtual string GetKeyName() => m_strKeyName;

    public virtual void ResetSKILL(KQ_CharSkillBase? vSkill) => ResetEnableIMG(true);

    public virtual void EnableCtrl(bool bEnable)
    {
        m_bEnabled = bEnable;
        ResetEnableCtrl(bEnable);
    }

    public virtual void ReleasePRESS() => OnPress(false);

    public virtual void ReleaseKEY() => Touches.Press(Owner, false);

    public virtual void ResetTouched() => m_bResetTouched = true;

    /// <summary>The last press has had its blow.</summary>
    public void MarkServed() => m_bServed = true;

    /// <summary>
    /// Remembers a press that has not, so that a tap early in one blow still brings the next. A grey button forgets it.
    /// </summary>
    /// <param name="fPatience">Seconds since the press.</param>
    public void KeepTouched(float fPatience)
    {
        if (!m_bServed && !IsOff)
            m_fResetTIME = MathF.Max(m_fResetTIME, MathF.Min(m_fResetDelay, m_fPressedAt + fPatience - Time.Now));
    }

    public virtual void ResetClicked() => m_bResetClicked = true;

    public virtual bool GetPressed() => m_bPressed || m_bKeyDown;

    public virtual bool GetTouched()
    {
        m_bResetTouched |= m_bTouched && m_bAutoReset;
        return m_bTouched;
    }

    public virtual bool GetClicked()
    {
        m_bResetClicked |= m_bClicked && m_bAutoReset;
        return m_bClicked;
    }

    public virtual bool RandomTouch() => m_iRandomTouchRATE > 0 && LocalRandom.Range(0, 100) < m_iRandomTouchRATE;

    public virtual KQ_GaugeCtrl? GetOverforceGauge(OVER_FORCE_TYPE eType) => m_vOverForceGauge.At((int)eType);

    /// <summary>
    /// Greys a ready button while the unit is about to use, or is using, a skill that is more than the basic attack.
    /// </summary>
    public void CanUseSkill(KQ_UnitBase? vUnit)
    {
        var vSkill = vUnit.OrNull()?.a_vAISkill ?? vUnit.OrNull()?.a_vActiveSkill;
        var bBusy =
            m_fCoolTIME == 0
            && vSkill?.GetSkillGROUP()
                is (>= KQ_SkillGroup.TakeDown and <= KQ_SkillGroup.Linked_Stun)
                    or KQ_SkillGroup.Active_Ancient;
        if (bBusy == m_bEnableIMG)
            ResetEnableIMG(!bBusy);
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // Touches reach only what is switched on.
        Enabled = true;
    }

    private void ShowCooldown(KQ_GaugeCtrl vGauge)
    {
        if (m_bInitCooldownGauge)
        {
            vGauge.InitValue(m_fCoolTIME / m_fTotalTIME);
            m_vOverForceFX.OrNull()?.SetActive(false);
        }
        else
        {
            vGauge.ResetValue(m_fCoolTIME / m_fTotalTIME);
        }

        NumberText.Show(m_vCoolDownCounter, (int)m_fCoolTIME + 1);
    }

    private void ShowOverforce()
    {
        if (
            GetOverforceGauge(OVER_FORCE_TYPE.Basic).OrNull() is not { } vBasic
            || GetOverforceGauge(OVER_FORCE_TYPE.Real).OrNull() is not { } vReal
        )
        {
            return;
        }

        var bCharging = !IsCooling && m_fOverforceCoolTIME > 0 && m_fOverforceTotalTIME > 0;
        vBasic.Owner.SetActive(bCharging);
        vReal.Owner.SetActive(bCharging);
        m_vOverForceFX.OrNull()?.SetActive(!IsCooling && !bCharging);
        m_bInitOverforceGauge |= IsCooling;
        if (!bCharging)
            return;

        var fCharge = 1 - m_fOverforceCoolTIME / m_fOverforceTotalTIME;
        if (m_bInitOverforceGauge)
        {
            m_bInitOverforceGauge = false;
            vBasic.InitValue(fCharge);
            vReal.InitValue(fCharge);
            return;
        }

        if (fCharge < (KQ_FormulaData.Params(KQ_StatType.OverForceMinimumDB) is [var fMinimum, ..] ? fMinimum : 0))
            vBasic.ResetValue(fCharge);

        vReal.ResetValue(fCharge);
    }
}
