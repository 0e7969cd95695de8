namespace Orvane.Game;

// The guild tables in the shapes that the guild screens ask for.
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

    public static int Basic(KQ_GuildBasicType eValue) => m_dicBasicDATA.GetValueOrDefault(eValue);

    /// <summary>A value of the wars as whole points or seconds; 0 when the table lacks it.</summary>
    public static int WarValue(KQ_GuildTerritoryBasicType eValue) =>
        (int)m_dicTerritoryBasicDATA.GetValueOrDefault(eValue);

    /// <summary>The grade of a guild: that of the last threshold which its honour has reached.</summary>
    public static int GetGrade(int iHonor) => m_vGuildGradeDATA.FindLast(vRow => vRow.a_iHonor <= iHonor)?.a_iID ?? 0;

    /// <summary>The tier of a member: the first whose threshold is not below his honour.</summary>
    public static string GetTier(int iHonor) => $"{TierOf(iHonor)}";

    /// <summary>The same for a label, which follows the language.</summary>
    public static LocalizedText? TierOf(int iHonor)
    {
        if (
            (m_vGuildTierDATA.Find(vRow => vRow.a_iHonor >= iHonor) ?? m_vGuildTierDATA.LastOrDefault())
            is not { } vTier
        )
        {
            return null;
        }

        var vName = new LocalizedText(vTier.a_strTierKEY);
        return iHonor < 1 ? vName : new LocalizedText("text_key_ui_guild_tier_format", vName, vTier.a_iLevel);
    }

    public static T? GetRecruiteConditionData<T>(KQ_GuildRecruitCondition eTYPE, int iIndex)
        where T : KQ_ChartData => m_dicRecruitConditionDATA.GetValueOrDefault(eTYPE)?.ElementAtOrDefault(iIndex) as T;

    /// <summary>
    /// The least level that a stored place means. Like the next three, it takes the first row for a place beyond.
    /// </summary>
    public static int LevelAt(int iPlace) =>
        RowAt<KQ_GuildRecruitLevelData>(
            m_dicRecruitConditionDATA.GetValueOrDefault(KQ_GuildRecruitCondition.Recruit_Level),
            iPlace
        )?.a_iLevel
        ?? 1;

    public static string? TypeKeyAt(int iPlace) =>
        RowAt<KQ_GuildRecruitTypeData>(
            m_dicRecruitConditionDATA.GetValueOrDefault(KQ_GuildRecruitCondition.Recruit_Type),
            iPlace
        )?.a_strTypeNameKEY;

    public static string? RegionKeyAt(int iPlace) =>
        RowAt<KQ_GuildRecruitRegionData>(a_lstGuildRegionData, iPlace)?.a_strRegionNameKEY;

    public static T? RowInSymbol<T>(int iSymbol, KQ_GuildSymbolPartType ePart)
        where T : KQ_ChartData => RowAt<T>(m_dicSymbolDATA.GetValueOrDefault(ePart), PlaceInSymbol(iSymbol, ePart));

    /// <summary>A symbol has one byte for each part, the mark's lowest.</summary>
    public static byte PlaceInSymbol(int iSymbol, KQ_GuildSymbolPartType ePart) =>
        unchecked((byte)(iSymbol >> (8 * (int)ePart)));

    public static bool HasRight(KQ_GuildMemberPositionType ePosition, KQ_GuildAuthorityType eRight) =>
        m_dicGuildPositionDATA.GetValueOrDefault(ePosition)?.a_eAuthority[(int)eRight] == KQ_AuthorityType.Possible;

    /// <summary>Where a promotion leads, if anywhere. None leads to the owner's position.</summary>
    public static KQ_GuildMemberPositionType? Above(KQ_GuildMemberPositionType ePosition) =>
        ePosition switch
        {
            KQ_GuildMemberPositionType.member => KQ_GuildMemberPositionType.elder,
            KQ_GuildMemberPositionType.elder => KQ_GuildMemberPositionType.subowner,
            _ => null,
        };

    public static KQ_GuildMemberPositionType? Below(KQ_GuildMemberPositionType ePosition) =>
        ePosition switch
        {
            KQ_GuildMemberPositionType.subowner => KQ_GuildMemberPositionType.elder,
            KQ_GuildMemberPositionType.elder => KQ_GuildMemberPositionType.member,
            _ => null,
        };

    /// <summary>The rows are bands of ranks, by rising limit.</summary>
    public static float GetBounsReinforceValue(int iRanking) =>
        iRanking > 0 ? m_vGuildBounsReinforceDATA.Find(vRow => iRanking <= vRow.a_iLimitLine)?.a_fBonusValue ?? 0 : 0;

    /// <summary>Forgets the tables; the regions come from the service and stay.</summary>
    public static void ClearGuildData() => Client.State<KQ_GuildChartDataMgr>().m_vTables = new();

    private static T? RowAt<T>(IReadOnlyList<object>? vRows, int iPlace)
        where T : class => (vRows?.ElementAtOrDefault(iPlace) ?? vRows?.ElementAtOrDefault(0)) as T;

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
