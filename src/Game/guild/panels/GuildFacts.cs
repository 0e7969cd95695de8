using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

/// <summary>
/// Shows the details of a guild that every player may see: symbol, name, grade, honour, members, conditions and
/// description.
/// </summary>
public class GuildFacts : KQ_SimpleComp
{
    /// <summary>Sprites of the guild's symbol. [0] mark, [1] frame.</summary>
    [Needed]
    public Sprite[] m_vSymbol = [];

    [Needed]
    public Label m_vName = null!,
        m_vGrade = null!,
        m_vHonor = null!,
        m_vMembers = null!,
        m_vDescription = null!;

    [Needed]
    public Label m_vRecruitType = null!,
        m_vRecruitLevel = null!,
        m_vRegion = null!;

    /// <summary>Shows all details of a guild.</summary>
    /// <param name="iMembers">Number of members, or 0 while it is not known yet.</param>
    public void Show(IGuildFacts? vGuild, int iMembers)
    {
        if (vGuild == null)
            return;

        GuildUiHelper.ShowSymbol(vGuild.a_iSymbolID, m_vSymbol);
        ResetFormatKEY(m_vName, GuildUiHelper.PlainFormatKey, vGuild.a_strGuildName);
        ResetFormatKEY(m_vGrade, "text_key_ui_guild_grade", GetGrade(vGuild.a_iHonor));
        ResetWealth(m_vHonor, vGuild.a_iHonor);

        object vShownMembers = iMembers > 0 ? iMembers : TextFormatter.NoValue;

        var iMaxMembers = Basic(KQ_GuildBasicType.MaxinumMember);
        ResetFormatKEY(m_vMembers, "text_key_ui_format_val_per_val", vShownMembers, iMaxMembers);

        ResetFormatKEY(m_vRecruitType, RecruitTypeKeyAt((int)vGuild.a_eGuildRecruitType));
        ResetFormatKEY(m_vRecruitLevel, "text_key_ui_recruit_level", RequiredLevelAt(vGuild.a_btGuildRecruitLevel));
        ResetFormatKEY(m_vRegion, RegionKeyAt(vGuild.a_iGuildRecruitRegion));
        ShowDescription(vGuild.a_strDescription);
    }

    private void ShowDescription(string strDescription)
    {
        var bIsEmpty = strDescription == "";
        m_vDescription.Colour = Theme.Colours[bIsEmpty ? "text3" : "text1"];
        if (bIsEmpty)
            ResetFormatKEY(m_vDescription, "text_key_guild_no_description");
        else
            ResetFormatKEY(m_vDescription, GuildUiHelper.PlainFormatKey, strDescription);
    }
}

/// <summary>
/// Lets a guild's officers choose its region, how players join it, and the minimum level of new members. Each choice
/// has two arrows, which go through a list and begin again at its end.
/// </summary>
public class GuildConditions : KQ_SimpleComp
{
    [Needed]
    public Label m_vRecruitType = null!,
        m_vRecruitLevel = null!,
        m_vRegion = null!;

    /// <summary>Parent of all arrows. Hidden if the player may not change the settings.</summary>
    [Needed]
    public SceneObject m_vArrows = null!;

    private int m_iRegionIndex,
        m_iTypeIndex,
        m_iLevelIndex;

    /// <summary>Indices of the chosen entries in the three lists.</summary>
    public (int Region, byte Type, byte Level) Chosen => (m_iRegionIndex, (byte)m_iTypeIndex, (byte)m_iLevelIndex);

    public bool Editable
    {
        set => m_vArrows.SetActive(value);
    }

    public void Show(IGuildFacts vGuild)
    {
        m_iRegionIndex = vGuild.a_iGuildRecruitRegion;
        m_iTypeIndex = (int)vGuild.a_eGuildRecruitType;
        m_iLevelIndex = vGuild.a_btGuildRecruitLevel;
        ResetLabels();
    }

    public void ResetLabels()
    {
        ResetFormatKEY(m_vRecruitType, RecruitTypeKeyAt(m_iTypeIndex));
        ResetFormatKEY(m_vRecruitLevel, GuildUiHelper.PlainFormatKey, RequiredLevelAt(m_iLevelIndex));
        ResetFormatKEY(m_vRegion, RegionKeyAt(m_iRegionIndex));
    }

    public void OnRecruitTypeNext() => CalcIndex(KQ_GuildRecruitCondition.Recruit_Type, 1);

    public void OnRecruitTypePrev() => CalcIndex(KQ_GuildRecruitCondition.Recruit_Type, -1);

    public void OnRecruitLevelNext() => CalcIndex(KQ_GuildRecruitCondition.Recruit_Level, 1);

    public void OnRecruitLevelPrev() => CalcIndex(KQ_GuildRecruitCondition.Recruit_Level, -1);

    public void OnRecruitRegionNext() => CalcIndexRegion(1);

    public void OnRecruitRegionPrev() => CalcIndexRegion(-1);

    /// <summary>Chooses the next or previous way of joining or minimum level.</summary>
    /// <param name="iStep">1 for the next entry, -1 for the previous one.</param>
    public void CalcIndex(KQ_GuildRecruitCondition eList, int iStep)
    {
        var iCount = m_dicRecruitConditionDATA[eList].Count;
        if (eList == KQ_GuildRecruitCondition.Recruit_Type)
            m_iTypeIndex = StepIndex(m_iTypeIndex, iStep, iCount);
        else
            m_iLevelIndex = StepIndex(m_iLevelIndex, iStep, iCount);
        ResetLabels();
    }

    /// <summary>Chooses the next or previous region.</summary>
    /// <param name="iStep">1 for the next entry, -1 for the previous one.</param>
    public void CalcIndexRegion(int iStep)
    {
        m_iRegionIndex = StepIndex(m_iRegionIndex, iStep, a_lstGuildRegionData.Count);
        ResetLabels();
    }

    /// <summary>Returns the index after a step. After the last entry comes the first one.</summary>
    private static int StepIndex(int iIndex, int iStep, int iCount) =>
        iCount > 0 ? (iIndex + iStep + iCount) % iCount : 0;
}
