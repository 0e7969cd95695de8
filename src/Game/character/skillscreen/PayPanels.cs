namespace Orvane.Game;

/// <summary>
/// Raising the selected stat: with gold when the character has the level for it, else with the premium currency.
/// </summary>
public class KQ_StrengthenSTAT : KQ_SimpleComp
{
    [Needed]
    public PriceButton m_GOLD = null!;

    [Needed]
    public PriceButton m_ODIN = null!;

    /// <summary>The level that the raise needs, or why there is none.</summary>
    [Needed]
    public Label m_LIMIT = null!;

    /// <summary>Off while a question or a call is open; the pages then ignore the panel's buttons.</summary>
    [NotContent]
    public bool a_Collider { get; set; } = true;

    public void SetUI(
        int iOdin,
        int iGold,
        int iNextNeedLevel,
        int iStatLevel,
        int iMaxLevel,
        int iCharLevel,
        bool bLearn
    )
    {
        bool bCanGrow = bLearn && iStatLevel < iMaxLevel;
        bool bHasLevel = iCharLevel >= iNextNeedLevel;
        m_GOLD.Show(bCanGrow ? iGold : null, bCanGrow && bHasLevel);
        m_ODIN.Show(bCanGrow ? iOdin : null, bCanGrow && !bHasLevel);
        m_LIMIT.Colour = Theme.Colours[bCanGrow ? "danger" : "text2"];
        m_LIMIT.Owner.SetActive(!bCanGrow || !bHasLevel);
        if (bCanGrow)
            ResetFormatKEY(m_LIMIT, "text_key_ui_needlevel", iNextNeedLevel);
        else
            ResetFormatKEY(m_LIMIT, bLearn ? "text_key_ui_max_level_info" : "text_key_ui_before_learn");
    }
}

/// <summary>Learning the selected skill: with gold from its level on, and with the premium currency before.</summary>
public class KQ_SKillLearningBefore : KQ_SimpleComp
{
    [Needed]
    public Label m_LEARNNEEDLEVEL = null!;

    [Needed]
    public PriceButton m_GOLDLEARN = null!;

    [Needed]
    public PriceButton m_ODINLEARN = null!;

    /// <summary>Which of the two buttons is there.</summary>
    [NotContent]
    public bool a_OdinUseLearn
    {
        set
        {
            m_GOLDLEARN.Owner.SetActive(!value);
            m_ODINLEARN.Owner.SetActive(value);
        }
    }

    public void Show(KQ_CharSkillData vRow, int iCharLevel)
    {
        bool bEarly = iCharLevel < vRow.a_iCanLearnLevel;
        ResetFormatKEY(
            m_LEARNNEEDLEVEL,
            bEarly ? "text_key_ui_learnlevel_info2" : "text_key_ui_learnlevel_info1",
            vRow.a_iCanLearnLevel
        );
        a_OdinUseLearn = bEarly;
        m_GOLDLEARN.Show(vRow.a_iUseGoldLearn);
        m_ODINLEARN.Show(vRow.a_iUseOdinLearn);
    }
}
