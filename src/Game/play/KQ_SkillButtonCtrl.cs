namespace Orvane.Game;

/// <summary>Button of one skill slot.</summary>
public class KQ_SkillButtonCtrl : KQ_JoyButtonCtrl
{
    /// <summary>
    /// True if the button is disabled while the skill has no target. Assigning a skill sets it to false.
    /// </summary>
    public bool m_bCheckTARGET;

    private KQ_CharSkillBase? m_vSkill;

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
