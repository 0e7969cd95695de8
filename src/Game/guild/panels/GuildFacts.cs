using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

/// <summary>A guild's symbol, name, standing, conditions and description.</summary>
public class GuildFacts : KQ_SimpleComp
{
    /// <summary>The mark and the frame.</summary>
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

    /// <param name="iMembers">0 until they are loaded.</param>
    public void Show(IGuildFacts? vGuild, int iMembers)
    {
        if (vGuild == null)
            return;

        GuildUiHelper.DrawSymbol(vGuild.a_iSymbolID, m_vSymbol);
        ResetFormatKEY(m_vName, GuildUiHelper.PlainFormatKey, vGuild.a_strGuildName);
        ResetFormatKEY(m_vGrade, "text_key_ui_guild_grade", GetGrade(vGuild.a_iHonor));
        ResetWealth(m_vHonor, vGuild.a_iHonor);
        ResetFormatKEY(
            m_vMembers,
            "text_key_ui_format_val_per_val",
            iMembers > 0 ? iMembers : TextFormatter.NoValue,
            Basic(KQ_GuildBasicType.MaxinumMember)
        );
        ResetFormatKEY(m_vRecruitType, TypeKeyAt((int)vGuild.a_eGuildRecruitType));
        ResetFormatKEY(m_vRecruitLevel, "text_key_ui_recruit_level", LevelAt(vGuild.a_btGuildRecruitLevel));
        ResetFormatKEY(m_vRegion, RegionKeyAt(vGuild.a_iGuildRecruitRegion));
        ResetFormatKEY(
            m_vDescription,
            vGuild.a_strDescription == "" ? "text_key_guild_no_description" : GuildUiHelper.PlainFormatKey,
            vGuild.a_strDescription
        );
        m_vDescription.Colour = Theme.Colours[vGuild.a_strDescription == "" ? "text3" : "text1"];
    }
}

/// <summary>The three selectors that say whom a guild looks for. Each goes round its list.</summary>
public class GuildConditions : KQ_SimpleComp
{
    [Needed]
    public Label m_vRecruitType = null!,
        m_vRecruitLevel = null!,
        m_vRegion = null!;

    /// <summary>Hidden from those who may only read.</summary>
    [Needed]
    public SceneObject m_vArrows = null!;

    private int m_iRegionIndex,
        m_iTypeIndex,
        m_iLevelIndex;

    /// <summary>Places in the three lists.</summary>
    public (int Region, byte Type, byte Level) Chosen => (m_iRegionIndex, (byte)m_iTypeIndex, (byte)m_iLevelIndex);

    public bool Editable
    {
        set => m_vArrows.SetActive(value);
    }

    public void Show(IGuildFacts vGuild)
    {
        (m_iRegionIndex, m_iTypeIndex, m_iLevelIndex) = (
            vGuild.a_iGuildRecruitRegion,
            (int)vGuild.a_eGuildRecruitType,
            vGuild.a_btGuildRecruitLevel
        );
        ResetLabels();
    }

    public void ResetLabels()
    {
        ResetFormatKEY(m_vRecruitType, TypeKeyAt(m_iTypeIndex));
        ResetFormatKEY(m_vRecruitLevel, GuildUiHelper.PlainFormatKey, LevelAt(m_iLevelIndex));
        ResetFormatKEY(m_vRegion, RegionKeyAt(m_iRegionIndex));
    }

    public void OnRecruitTypeNext() => CalcIndex(KQ_GuildRecruitCondition.Recruit_Type, 1);

    public void OnRecruitTypePrev() => CalcIndex(KQ_GuildRecruitCondition.Recruit_Type, -1);

    public void OnRecruitLevelNext() => CalcIndex(KQ_GuildRecruitCondition.Recruit_Level, 1);

    public void OnRecruitLevelPrev() => CalcIndex(KQ_GuildRecruitCondition.Recruit_Level, -1);

    public void OnRecruitRegionNext() => CalcIndexRegion(1);

    public void OnRecruitRegionPrev() => CalcIndexRegion(-1);

    public void CalcIndex(KQ_GuildRecruitCondition eList, int iStep) =>
        Step(
            ref eList == KQ_GuildRecruitCondition.Recruit_Type ? ref m_iTypeIndex : ref m_iLevelIndex,
            iStep,
            m_dicRecruitConditionDATA[eList].Count
        );

    public void CalcIndexRegion(int iStep) => Step(ref m_iRegionIndex, iStep, a_lstGuildRegionData.Count);

    private void Step(ref int iPlace, int iStep, int iCount)
    {
        iPlace = iCount > 0 ? (iPlace + iStep + iCount) % iCount : 0;
        ResetLabels();
    }
}
