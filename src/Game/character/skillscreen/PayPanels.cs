namespace Orvane.Game;

/// <summary>
/// Buttons that level up the selected stat: for gold if the hero's level is high enough, otherwise for odin.
/// </summary>
public class KQ_StrengthenSTAT : KQ_SimpleComp
{
    [Needed]
    public PriceButton m_GOLD = null!;

    [Needed]
    public PriceButton m_ODIN = null!;

    /// <summary>
    /// The hero's level that is needed to pay with gold, or the reason why the stat cannot be levelled up.
    /// </summary>
    [Needed]
    public Label m_LIMIT = null!;

    /// <summary>
    /// False while the player is asked a question or the service has not replied yet. The pages ignore the buttons
    /// then.
    /// </summary>
    [NotContent]
    public bool a_Collider { get; set; } = true;

    /// <summary>Shows the price in gold or odin, or tells why the stat cannot be levelled up.</summary>
    /// <param name="iOdin">Price in odin.</param>
    /// <param name="iGold">Price in gold.</param>
    /// <param name="iNextNeedLevel">The hero's level that is needed to pay with gold.</param>
    /// <param name="iStatLevel">Level of the stat.</param>
    /// <param name="iMaxLevel">Highest level of the stat.</param>
    /// <param name="iCharLevel">Level of the hero.</param>
    /// <param name="bLearn">True if the hero has learned the skill.</param>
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
        bool bCanLevelUp = bLearn && iStatLevel < iMaxLevel;
        bool bCanPayGold = iCharLevel >= iNextNeedLevel;
        m_GOLD.Show(bCanLevelUp ? iGold : null, bCanLevelUp && bCanPayGold);
        m_ODIN.Show(bCanLevelUp ? iOdin : null, bCanLevelUp && !bCanPayGold);

        m_LIMIT.Colour = Theme.Colours[bCanLevelUp && !bCanPayGold ? "danger" : "text2"];
        if (bCanLevelUp)
            ResetFormatKEY(m_LIMIT, "text_key_ui_needlevel", iNextNeedLevel);
        else
            ResetFormatKEY(m_LIMIT, bLearn ? "text_key_ui_max_level_info" : "text_key_ui_before_learn");

        // The tooltip covers the label that says why the button is disabled, so it repeats that text. It also lets the
        // button keep the keyboard focus, which would otherwise go to the button for odin.
        m_GOLD.m_vButton.Owner.Get<Tooltip>().OrNull()?.Text = m_GOLD.m_vButton.Usable ? "" : m_LIMIT.Text;
    }
}

/// <summary>
/// Buttons that learn the selected skill: for gold if the hero's level is high enough, otherwise for odin.
/// </summary>
public class KQ_SKillLearningBefore : KQ_SimpleComp
{
    [Needed]
    public Label m_LEARNNEEDLEVEL = null!;

    [Needed]
    public PriceButton m_GOLDLEARN = null!;

    [Needed]
    public PriceButton m_ODINLEARN = null!;

    /// <summary>True to show the button for odin, false to show the one for gold.</summary>
    [NotContent]
    public bool a_OdinUseLearn
    {
        set
        {
            m_GOLDLEARN.Owner.SetActive(!value);
            m_ODINLEARN.Owner.SetActive(value);
        }
    }

    /// <summary>Shows the price, and the level from which the skill costs gold.</summary>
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
