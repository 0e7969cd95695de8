namespace Orvane.Game;

/// <summary>One stat of the selected skill, with its level.</summary>
public class KQ_SkillStatComponent : KQ_SimpleComp
{
    private const float ToCome = 0.4f;

    [Needed]
    public Button m_SELECT = null!;

    [Needed]
    public Sprite m_ICON = null!;

    [Needed]
    public LocalizedLabel m_NAME = null!;

    [Needed]
    public Label m_LEVEL = null!;

    [Needed]
    public ProgressBar m_vProgress = null!;

    [Needed]
    public SceneObject m_CanLEARN = null!;

    /// <summary>Takes the button's place where the skill has no stat.</summary>
    [Needed]
    public SceneObject m_NOTUSE = null!;

    public static void ShowLevel(Label vLabel, KQ_CharSkillBase vSkill, int iIndex)
    {
        if (vSkill.GetSkillLevel(iIndex) < vSkill.GetMaximumLevel())
            vLabel.SetFormat("text_key_ui_format_val_per_val", vSkill.GetSkillLevel(iIndex), vSkill.GetMaximumLevel());
        else
            vLabel.SetFormat("text_key_ui_max_level");
    }

    public void UpdateSTAT(KQ_CharSkillBase vSkill, int iIndex, bool bSelected, int iCharLevel)
    {
        var eStat = vSkill.StatAt(iIndex);
        bool bInUse = eStat != SkillRules.UnusedStat;
        m_SELECT.Owner.SetActive(bInUse);
        m_NOTUSE.SetActive(!bInUse);
        if (!bInUse)
            return;

        m_SELECT.Chosen = bSelected;
        (m_ICON.SpriteName, m_ICON.Material) = (KQ_FormulaData.GetStatIcon(eStat), KQ_SkillContent.LookOf(vSkill));
        ResetLocalizeKEY(m_NAME, KQ_FormulaData.GetStatTypename(eStat));
        ShowLevel(m_LEVEL, vSkill, iIndex);

        // It is the level that the skill will begin with.
        m_LEVEL.Alpha = vSkill.a_IsLearning ? 1 : ToCome;
        m_vProgress.Value = vSkill.a_IsLearning
            ? vSkill.GetSkillLevel(iIndex) / (float)Math.Max(1, vSkill.GetMaximumLevel())
            : 0;
        m_CanLEARN.SetActive(vSkill.a_IsLearning && vSkill.CalcStatCanLearning(iIndex, iCharLevel));
    }
}
