namespace Orvane.Game;

/// <summary>Button of one skill slot.</summary>
public class KQ_SkillButtonCtrl : KQ_JoyButtonCtrl
{
    /// <summary>
    /// True if the button is disabled while the skill has no target. Assigning a skill sets it to false.
    /// </summary>
    public bool m_bCheckTARGET;

    /// <summary>
    /// A tap on the key of a skill counts as held for this many seconds. The time in which other skills run does not
    /// count, so that players can tap several skills in a row.
    /// </summary>
    private const float TapSeconds = 2;

    private KQ_CharSkillBase? m_vSkill;

    // Until when the last tap on the key counts as held.
    private float m_fTapEnd;

    // A skill that runs, or is about to, disables the buttons of the others.
    private bool IsOtherSkillRunning => !m_bEnableIMG;

    public override void UpdateKEY()
    {
        var isTapped = m_strKeyName.Length > 0 && Input.WasPressed(m_strKeyName);
        var isTapWaiting = IsOtherSkillRunning && Time.CappedNow < m_fTapEnd;
        if (isTapped || isTapWaiting)
            m_fTapEnd = Time.CappedNow + TapSeconds;

        // Players who dodge want to get away, and not to use a skill after that.
        if (Input.WasPressed("Dodge"))
            m_fTapEnd = 0;

        base.UpdateKEY();
    }

    /// <summary>
    /// True while the key is down, or while a tap counts as held. Taps on the key of the attack button don't. It is the
    /// only one without a cooldown.
    /// </summary>
    public override bool GetButton() =>
        base.GetButton() || (ShowsCooldown && !IsOtherSkillRunning && Time.CappedNow < m_fTapEnd);

    /// <summary>Marks the press as used. A tap then no longer counts as held.</summary>
    public override void ResetTouched()
    {
        base.ResetTouched();
        m_fTapEnd = 0;
    }

    /// <summary>
    /// Copies the skill's cooldown, charge and tutorial lock to the button, and enables the button if the skill has a
    /// target.
    /// </summary>
    public override void OnUPDATE(KQ_UIBaseEx? vHostUI, KQ_UnitBase? vUnit)
    {
        if (m_vSkill != null)
        {
            if (m_bCheckTARGET)
            {
                var hasTarget = vUnit.OrNull()?.HasTarget(vHostUI, m_vSkill) ?? false;
                if (hasTarget != m_bEnableIMG)
                    ResetEnableIMG(hasTarget);
            }

            m_fCoolTIME = m_vSkill.a_fReuseTime;
            m_fOverforceCoolTIME = m_vSkill.a_fOverforceCoolTime;
            a_bLockSlot = m_vSkill.a_UseTutorial;
        }

        base.OnUPDATE(vHostUI, vUnit);
    }

    /// <summary>
    /// Assigns a skill to the button, and makes it ready at once, even if there is no target. Its overforce charge
    /// starts from zero. Without a skill, the button is hidden.
    /// </summary>
    public override void ResetSKILL(KQ_CharSkillBase? vSkill)
    {
        m_vSkill = vSkill;
        m_bCheckTARGET = false;
        m_fCoolTIME = 0;
        if (vSkill == null)
        {
            m_fTotalTIME = 0;
            a_bLockSkilll = true;
            Owner.SetActive(false);
            return;
        }

        var vHero = (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vMainChar;
        m_fTotalTIME = vSkill.GetReuseTime(vHero);
        vSkill.ResetCoolTime();
        var strIcon = vSkill.a_vCharSkillData?.a_strIconSprite;
        m_vEnableIMG.OrNull()?.SpriteName = strIcon;
        m_vDisableIMG.OrNull()?.SpriteName = strIcon;

        vSkill.ResetOverforceCoolTime();
        m_fOverforceTotalTIME = vSkill.GetOverforceChargingTime();
        ResetEnableIMG(true);
        a_bLockSkilll = false;
        Owner.SetActive(true);
    }
}
