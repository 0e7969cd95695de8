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
    public static Dictionary<KQ_GuildTerritoryBasicType, float> m_dicTerritoryBasicDATA => a_vTables.m_dicTerritoryBasicDATA;
    public static Dictionary<KQ_GuildMemberPositionType, KQ_GuildPositionData> m_dicGuildPositionDATA => a_vTables.m_dicGuildPositionDATA;
    public static Dictionary<KQ_GuildSkillKind, KQ_GuildSkillData> m_dicGuildSkillDATA => a_vTables.m_dicGuildSkillDATA;
    public static Dictionary<KQ_GuildSymbolPartType, List<KQ_ChartData>> m_dicSymbolDATA => a_vTables.m_dicSymbolDATA;
    public static Dictionary<KQ_GuildRecruitCondition, List<KQ_ChartData>> m_dicRecruitConditionDATA => a_vTables.m_dicRecruitConditionDATA;

    private static Tables a_vTables => Client.State<KQ_GuildChartDataMgr>().m_vTables;

    /// <summary>The rows are bands of ranks, by rising limit.</summary>
    public static float GetBounsReinforceValue(int iRanking) =>
        iRanking > 0 ? m_vGuildBounsReinforceDATA.Find(vRow => iRanking <= vRow.a_iLimitLine)?.a_fBonusValue ?? 0 : 0;

    /// <summary>Forgets the tables; the regions come from the service and stay.</summary>
    public static void ClearGuildData() => Client.State<KQ_GuildChartDataMgr>().m_vTables = new();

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
