namespace Orvane.Game;

/// <summary>The row of a passive skill, which goes by the name and the picture of the stat that it raises.</summary>
public class KQ_SkillTabItemPassiveCtrl : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vICON = null!;

    [Needed]
    public LocalizedLabel m_vNAME = null!;

    [Needed]
    public Label m_vLEVEL = null!;

    [Needed]
    public Button m_vSelectMark = null!;

    [Needed]
    public SceneObject m_vCanLevelup = null!;

    private KQ_CharSkillBase? m_vSKILLBASE;
    private KQ_SkillPassiveGroupCtrl? m_vParent;

    public static bool CalcStatCanLearning(KQ_CharSkillBase vSkill, int iCharLevel) =>
        vSkill.StatCount() == 1 && (vSkill.CanLearn(iCharLevel) || vSkill.CalcStatCanLearning(0, iCharLevel));

    public void ResetITEM(KQ_CharSkillBase vSkill, KQ_SkillPassiveGroupCtrl vParent)
    {
        (m_vSKILLBASE, m_vParent) = (vSkill, vParent);
        m_vSelectMark.Chosen = vSkill == vParent.Page.a_vCharSkillBase;
        SetAttribute(vSkill);
        CalcStatLevel(vSkill);
        m_vCanLevelup.SetActive(CalcStatCanLearning(vSkill, vParent.Page.CharLevel));
    }

    public void SelectStat() => m_vParent.OrNull()?.Page.SelectStat(m_vParent!, m_vSKILLBASE!);

    private void SetAttribute(KQ_CharSkillBase vSkill)
    {
        (m_vICON.SpriteName, m_vICON.Material) = (
            KQ_FormulaData.GetStatIcon(vSkill.StatAt(0)),
            KQ_SkillContent.LookOf(vSkill)
        );
        ResetLocalizeKEY(m_vNAME, KQ_FormulaData.GetStatTypename(vSkill.StatAt(0)));
    }

    private void CalcStatLevel(KQ_CharSkillBase vSkill)
    {
        if (vSkill.a_IsLearning)
            KQ_SkillStatComponent.ShowLevel(m_vLEVEL, vSkill, 0);
        else
            ResetFormatKEY(m_vLEVEL, "text_key_ui_skill_passive_learn_beforce");
    }
}
