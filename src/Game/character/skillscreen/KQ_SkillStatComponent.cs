namespace Orvane.Game;

/// <summary>One of the stats of the selected skill. The player selects it to level it up.</summary>
public class KQ_SkillStatComponent : KQ_SimpleComp
{
    /// <summary>Opacity of the level if the skill is not learned.</summary>
    private const float NotLearnedAlpha = 0.4f;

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

    /// <summary>Shown instead of the button if the skill has fewer stats.</summary>
    [Needed]
    public SceneObject m_NOTUSE = null!;

    /// <summary>Shows the level of a stat and the highest level, such as "4 / 20".</summary>
    public static void ShowLevel(Label vLabel, KQ_CharSkillBase vSkill, int iIndex)
    {
        if (vSkill.GetSkillLevel(iIndex) < vSkill.GetMaximumLevel())
            vLabel.SetFormat("text_key_ui_format_val_per_val", vSkill.GetSkillLevel(iIndex), vSkill.GetMaximumLevel());
        else
            vLabel.SetFormat("text_key_ui_max_level");
    }

    /// <summary>Shows a stat of a skill.</summary>
    /// <param name="iIndex">Index of the stat among the stats of the skill.</param>
    /// <param name="iCharLevel">Level of the hero, which limits the levels of skills.</param>
    public void UpdateSTAT(KQ_CharSkillBase vSkill, int iIndex, bool bSelected, int iCharLevel)
    {
        var eStat = vSkill.StatAt(iIndex);
        var bInUse = eStat != SkillRules.UnusedStat;
        m_SELECT.Owner.SetActive(bInUse);
        m_NOTUSE.SetActive(!bInUse);
        if (!bInUse)
            return;

        m_SELECT.Chosen = bSelected;
        m_SELECT.Usable = vSkill.a_IsLearning;
        m_ICON.SpriteName = KQ_FormulaData.GetStatIcon(eStat);
        m_ICON.Material = KQ_SkillContent.GetPictureMaterial(vSkill);
        ResetLocalizeKEY(m_NAME, KQ_FormulaData.GetStatTypename(eStat));

        // If the skill is not learned, this is the level with which it will begin.
        ShowLevel(m_LEVEL, vSkill, iIndex);
        m_LEVEL.Alpha = vSkill.a_IsLearning ? 1 : NotLearnedAlpha;

        var fProgress = vSkill.GetSkillLevel(iIndex) / (float)Math.Max(1, vSkill.GetMaximumLevel());
        m_vProgress.Value = vSkill.a_IsLearning ? fProgress : 0;
        m_CanLEARN.SetActive(vSkill.a_IsLearning && vSkill.CalcStatCanLearning(iIndex, iCharLevel));
    }
}
