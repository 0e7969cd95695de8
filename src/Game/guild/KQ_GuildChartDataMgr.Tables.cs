namespace Orvane.Game;

// The guild tables, and methods that look values up in them.
public sealed partial class KQ_GuildChartDataMgr
{
    private Tables m_vTables = new();

    public static List<KQ_GuildGradeData> m_vGuildGradeDATA => a_vTables.m_vGuildGradeDATA;
    public static List<KQ_GuildTerritoryMapData> m_vGuildTerritoryMapDATA => a_vTables.m_vGuildTerritoryMapDATA;
    public static List<KQ_GuildTerritoryRewardData> m_vGuildRewardDATA => a_vTables.m_vGuildRewardDATA;
    public static List<KQ_GuildTierData> m_vGuildTierDATA => a_vTables.m_vGuildTierDATA;
    public static List<KQ_GuildBonusReinforceData> m_vGuildBounsReinforceDATA => a_vTables.m_vGuildBounsReinforceDATA;
    public static List<KQ_GuildPlunderRewardData> m_vGuildPlunderRewardData => a_vTables.m_vGuildPlunderRewardData;
    public static Dictionary<KQ_GuildBasicType, int> m_dicBasicDATA => a_vTables.m_dicBasicDATA;
    public static Dictionary<KQ_GuildMethodType, int> m_dicExpMethodDATA => a_vTables.m_dicExpMethodDATA;
    public static Dictionary<KQ_GuildTerritoryBasicType, float> m_dicTerritoryBasicDATA =>
        a_vTables.m_dicTerritoryBasicDATA;
    public static Dictionary<KQ_GuildMemberPositionType, KQ_GuildPositionData> m_dicGuildPositionDATA =>
        a_vTables.m_dicGuildPositionDATA;
    public static Dictionary<KQ_GuildSkillKind, KQ_GuildSkillData> m_dicGuildSkillDATA => a_vTables.m_dicGuildSkillDATA;
    public static Dictionary<KQ_GuildSymbolPartType, List<KQ_ChartData>> m_dicSymbolDATA => a_vTables.m_dicSymbolDATA;
    public static Dictionary<KQ_GuildRecruitCondition, List<KQ_ChartData>> m_dicRecruitConditionDATA =>
        a_vTables.m_dicRecruitConditionDATA;

    private static Tables a_vTables => Client.State<KQ_GuildChartDataMgr>().m_vTables;

    /// <summary>Returns a basic guild value, or 0 if the table lacks it.</summary>
    public static int Basic(KQ_GuildBasicType eValue) => m_dicBasicDATA.GetValueOrDefault(eValue);

    /// <summary>
    /// Returns a value for the guild wars as a whole number, such as points or seconds. Returns 0 if the table lacks
    /// it.
    /// </summary>
    public static int WarValue(KQ_GuildTerritoryBasicType eValue) =>
        (int)m_dicTerritoryBasicDATA.GetValueOrDefault(eValue);

    /// <summary>Returns the highest grade for which a guild has enough honour.</summary>
    public static int GetGrade(int iHonor) => m_vGuildGradeDATA.FindLast(vRow => vRow.a_iHonor <= iHonor)?.a_iID ?? 0;

    /// <summary>Returns the name of a member's tier in the current language.</summary>
    public static string GetTier(int iHonor) => $"{TierOf(iHonor)}";

    /// <summary>
    /// Returns the name of a member's tier for a label, which translates it again when the language changes. Each row
    /// of the table contains the most honour for its tier. Members with more than that have the last tier.
    /// </summary>
    public static LocalizedText? TierOf(int iHonor)
    {
        var vTier = m_vGuildTierDATA.Find(vRow => iHonor <= vRow.a_iHonor) ?? m_vGuildTierDATA.LastOrDefault();
        if (vTier == null)
            return null;

        var vName = new LocalizedText(vTier.a_strTierKEY);
        var bHasHonor = iHonor >= 1;
        return bHasHonor ? new LocalizedText("text_key_ui_guild_tier_format", vName, vTier.a_iLevel) : vName;
    }

    /// <summary>Returns the row of a list of recruiting conditions, or null if the index is outside the list.</summary>
    public static T? GetRecruiteConditionData<T>(KQ_GuildRecruitCondition eTYPE, int iIndex)
        where T : KQ_ChartData => m_dicRecruitConditionDATA.GetValueOrDefault(eTYPE)?.ElementAtOrDefault(iIndex) as T;

    /// <summary>
    /// Returns the minimum level of new members from the index that a guild stores. An index outside the list counts as
    /// the first entry.
    /// </summary>
    public static int RequiredLevelAt(int iIndex)
    {
        var vRows = m_dicRecruitConditionDATA.GetValueOrDefault(KQ_GuildRecruitCondition.Recruit_Level);
        return RowOrFirst<KQ_GuildRecruitLevelData>(vRows, iIndex)?.a_iLevel ?? 1;
    }

    /// <summary>
    /// Returns the text key for how players join a guild, from the index that the guild stores. An index outside the
    /// list counts as the first entry.
    /// </summary>
    public static string? RecruitTypeKeyAt(int iIndex)
    {
        var vRows = m_dicRecruitConditionDATA.GetValueOrDefault(KQ_GuildRecruitCondition.Recruit_Type);
        return RowOrFirst<KQ_GuildRecruitTypeData>(vRows, iIndex)?.a_strTypeNameKEY;
    }

    /// <summary>
    /// Returns the text key of a guild's region, from the index that the guild stores. An index outside the list counts
    /// as the first entry.
    /// </summary>
    public static string? RegionKeyAt(int iIndex) =>
        RowOrFirst<KQ_GuildRecruitRegionData>(a_lstGuildRegionData, iIndex)?.a_strRegionNameKEY;

    /// <summary>Returns the table row of one part of a guild symbol.</summary>
    public static T? SymbolRow<T>(int iSymbol, KQ_GuildSymbolPartType ePart)
        where T : KQ_ChartData =>
        RowOrFirst<T>(m_dicSymbolDATA.GetValueOrDefault(ePart), SymbolPartIndex(iSymbol, ePart));

    /// <summary>
    /// Returns the table index of one part of a guild symbol. A symbol ID has one byte for each part, and the mark is
    /// the lowest byte.
    /// </summary>
    public static byte SymbolPartIndex(int iSymbol, KQ_GuildSymbolPartType ePart) =>
        unchecked((byte)(iSymbol >> (8 * (int)ePart)));

    /// <summary>Returns whether members with this position have a right.</summary>
    public static bool HasRight(KQ_GuildMemberPositionType ePosition, KQ_GuildAuthorityType eRight) =>
        m_dicGuildPositionDATA.GetValueOrDefault(ePosition)?.a_eAuthority[(int)eRight] == KQ_AuthorityType.Possible;

    /// <summary>
    /// Returns the position after a promotion, or null if there is no higher one. Nobody is promoted to owner: the
    /// owner has to hand the guild over.
    /// </summary>
    public static KQ_GuildMemberPositionType? PositionAbove(KQ_GuildMemberPositionType ePosition) =>
        ePosition switch
        {
            KQ_GuildMemberPositionType.member => KQ_GuildMemberPositionType.elder,
            KQ_GuildMemberPositionType.elder => KQ_GuildMemberPositionType.subowner,
            _ => null,
        };

    /// <summary>Returns the position after a demotion, or null if the member cannot be demoted.</summary>
    public static KQ_GuildMemberPositionType? PositionBelow(KQ_GuildMemberPositionType ePosition) =>
        ePosition switch
        {
            KQ_GuildMemberPositionType.subowner => KQ_GuildMemberPositionType.elder,
            KQ_GuildMemberPositionType.elder => KQ_GuildMemberPositionType.member,
            _ => null,
        };

    /// <summary>
    /// Returns the extra item experience, in percent, for a member's rank within the guild last week. The rows are
    /// sorted by rank, and each row applies up to its lowest rank.
    /// </summary>
    public static float GetBounsReinforceValue(int iRanking)
    {
        var bHasRank = iRanking > 0;
        if (!bHasRank)
            return 0;

        return m_vGuildBounsReinforceDATA.Find(vRow => iRanking <= vRow.a_iLimitLine)?.a_fBonusValue ?? 0;
    }

    /// <summary>
    /// Removes all rows of the guild tables. The regions stay, because they come from the service and not from a table.
    /// </summary>
    public static void ClearGuildData() => Client.State<KQ_GuildChartDataMgr>().m_vTables = new();

    private static T? RowOrFirst<T>(IReadOnlyList<object>? vRows, int iIndex)
        where T : class => (vRows?.ElementAtOrDefault(iIndex) ?? vRows?.ElementAtOrDefault(0)) as T;

    private sealed class Tables
    {
        public readonly List<KQ_GuildGradeData> m_vGuildGradeDATA = [];
        public readonly List<KQ_GuildTerritoryMapData> m_vGuildTerritoryMapDATA = [];
        public readonly List<KQ_GuildTerritoryRewardData> m_vGuildRewardDATA = [];
        public readonly List<KQ_GuildTierData> m_vGuildTierDATA = [];
        public readonly List<KQ_GuildBonusReinforceData> m_vGuildBounsReinforceDATA = [];
        public readonly List<KQ_GuildPlunderRewardData> m_vGuildPlunderRewardData = [];
        public readonly Dictionary<KQ_GuildBasicType, int> m_dicBasicDATA = [];
        public readonly Dictionary<KQ_GuildMethodType, int> m_dicExpMethodDATA = [];
        public readonly Dictionary<KQ_GuildTerritoryBasicType, float> m_dicTerritoryBasicDATA = [];
        public readonly Dictionary<KQ_GuildMemberPositionType, KQ_GuildPositionData> m_dicGuildPositionDATA = [];
        public readonly Dictionary<KQ_GuildSkillKind, KQ_GuildSkillData> m_dicGuildSkillDATA = [];
        public readonly Dictionary<KQ_GuildSymbolPartType, List<KQ_ChartData>> m_dicSymbolDATA = [];
        public readonly Dictionary<KQ_GuildRecruitCondition, List<KQ_ChartData>> m_dicRecruitConditionDATA = [];
    }
}
