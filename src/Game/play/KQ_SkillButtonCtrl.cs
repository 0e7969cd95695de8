namespace Orvane.Game;

/// <summary>The button of one skill slot.</summary>
public class KQ_SkillButtonCtrl : KQ_JoyButtonCtrl
{
    /// <summary>The button is grey while the skill has no target. A new skill switches this off.</summary>
    public bool m_bCheckTARGET;

    private KQ_CharSkillBase? m_vSkill;

    public override void OnUPDATE(KQ_UIBaseEx? vHostUI, KQ_UnitBase? vUnit)
    {
        if (m_vSkill != null)
        {
            if (m_bCheckTARGET && (vUnit.OrNull()?.HasTarget(vHostUI, m_vSkill) ?? false) != m_bEnableIMG)
                ResetEnableIMG(!m_bEnableIMG);

            m_fCoolTIME = m_vSkill.a_fReuseTime;
            m_fOverforceCoolTIME = m_vSkill.a_fOverforceCoolTime;
            a_bLockSlot = m_vSkill.a_UseTutorial;
        }

        base.OnUPDATE(vHostUI, vUnit);
    }

    /// <summary>Makes the skill ready and starts its charge from nothing.</summary>
    public override void ResetSKILL(KQ_CharSkillBase? vSkill)
    {
        m_vSkill = vSkill;
        m_bCheckTARGET = false;
        m_fTotalTIME = vSkill?.GetReuseTime((KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vMainChar) ?? 0;
        m_fCoolTIME = vSkill?.ResetCoolTime() ?? 0;
        if (vSkill != null)
        {
            m_vEnableIMG.OrNull()?.SpriteName = vSkill.a_vCharSkillData?.a_strIconSprite;
            m_vDisableIMG.OrNull()?.SpriteName = vSkill.a_vCharSkillData?.a_strIconSprite;
            vSkill.ResetOverforceCoolTime();
            m_fOverforceTotalTIME = vSkill.GetOverforceChargingTime();
            ResetEnableIMG(true);
        }

        a_bLockSkilll = vSkill == null;
        Owner.SetActive(vSkill != null);
    }
}
