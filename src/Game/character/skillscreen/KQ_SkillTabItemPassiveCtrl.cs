namespace Orvane.Game;

/// <summary>
/// Row of a passive skill. It shows the name and the picture of the stat that the skill raises, because players think
/// of these skills as stats.
/// </summary>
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

    /// <summary>Returns true if a hero of this level can learn or level up the skill for gold.</summary>
    public static bool CalcStatCanLearning(KQ_CharSkillBase vSkill, int iCharLevel) =>
        vSkill.StatCount() == 1 && (vSkill.CanLearn(iCharLevel) || vSkill.CalcStatCanLearning(0, iCharLevel));

    public void ResetITEM(KQ_CharSkillBase vSkill, KQ_SkillPassiveGroupCtrl vParent)
    {
        m_vSKILLBASE = vSkill;
        m_vParent = vParent;
        m_vSelectMark.Chosen = vSkill == vParent.Page.a_vCharSkillBase;
        SetAttribute(vSkill);
        CalcStatLevel(vSkill);
        m_vCanLevelup.SetActive(CalcStatCanLearning(vSkill, vParent.Page.CharLevel));
    }

    /// <summary>Called when the player presses the row.</summary>
    public void SelectStat() => m_vParent.OrNull()?.Page.SelectStat(m_vParent!, m_vSKILLBASE!);

    /// <summary>Shows the picture and the name of the stat.</summary>
    private void SetAttribute(KQ_CharSkillBase vSkill)
    {
        var eStat = vSkill.StatAt(0);
        m_vICON.SpriteName = KQ_FormulaData.GetStatIcon(eStat);
        m_vICON.Material = KQ_SkillContent.GetPictureMaterial(vSkill);
        ResetLocalizeKEY(m_vNAME, KQ_FormulaData.GetStatTypename(eStat));
    }

    /// <summary>Shows the level, or that the skill is not learned.</summary>
    private void CalcStatLevel(KQ_CharSkillBase vSkill)
    {
        if (vSkill.a_IsLearning)
            KQ_SkillStatComponent.ShowLevel(m_vLEVEL, vSkill, iIndex: 0);
        else
            ResetFormatKEY(m_vLEVEL, "text_key_ui_skill_passive_learn_beforce");
    }
}
