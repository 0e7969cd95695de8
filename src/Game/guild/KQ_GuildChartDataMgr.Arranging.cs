/*
 * Loads the guild tables that the static lookups read. Each call writes into the Tables object
 * that the client state holds at that moment and replaces the earlier contents, so a repeated load
 * leaves no old rows behind. The ReplaceContents helpers refill a collection in place, while
 * symbols and recruiting conditions get a new list under their key.
 */
namespace Orvane.Game;

// Copies the rows of the tables into the lists and dictionaries that the guild screens use. Lists keep the order of the
// table, because guilds store indices of these lists. If two rows have the same key, the later row is used.
public sealed partial class KQ_GuildChartDataMgr
{
    public static void ArrangeBasicData(IEnumerable<KQ_GuildBasicData> vRows) =>
        ReplaceContents(m_dicBasicDATA, vRows.Select(vRow => ((KQ_GuildBasicType)vRow.a_iID, vRow.a_iDATA)));

    public static void ArrageGetMethodData(IEnumerable<KQ_GuildExpMethodData> vRows) =>
        ReplaceContents(m_dicExpMethodDATA, vRows.Select(vRow => ((KQ_GuildMethodType)vRow.a_iID, vRow.a_iGuildExp)));

    public static void ArrageTerritoryBaiscData(IEnumerable<KQ_GuildTerritoryBasicData> vRows) =>
        ReplaceContents(
            m_dicTerritoryBasicDATA,
            vRows.Select(vRow => ((KQ_GuildTerritoryBasicType)vRow.a_iID, vRow.a_fDATA))
        );

    /// <summary>
    /// The key is the position code and not the row's ID, because HasRight looks rows up by
    /// position.
    /// </summary>
    public static void ArrangePositionData(IEnumerable<KQ_GuildPositionData> vRows) =>
        ReplaceContents(m_dicGuildPositionDATA, vRows.Select(vRow => (vRow.a_ePosition, vRow)));

    public static void ArrageSkillData(IEnumerable<KQ_GuildSkillData> vRows) =>
        ReplaceContents(m_dicGuildSkillDATA, vRows.Select(vRow => ((KQ_GuildSkillKind)vRow.a_iID, vRow)));

    public static void ArrangeSymbolData(KQ_GuildSymbolPartType ePart, IEnumerable<KQ_ChartData> vRows) =>
        m_dicSymbolDATA[ePart] = [.. vRows];

    public static void ArrangeRecruitConditionData(
        KQ_GuildRecruitCondition eCondition,
        IEnumerable<KQ_ChartData> vRows
    ) => m_dicRecruitConditionDATA[eCondition] = [.. vRows];

    /// <summary>
    /// GetGrade takes the last row whose honour is reached, so the rows must ascend. With 0, 100
    /// and 300, a guild with 150 gets the second row.
    /// </summary>
    public static void ArrangeGradeData(IEnumerable<KQ_GuildGradeData> vRows) =>
        ReplaceContents(m_vGuildGradeDATA, vRows);

    public static void ArrangeTerritoryMapData(IEnumerable<KQ_GuildTerritoryMapData> vRows) =>
        ReplaceContents(m_vGuildTerritoryMapDATA, vRows);

    public static void ArrageRewardData(IEnumerable<KQ_GuildTerritoryRewardData> vRows) =>
        ReplaceContents(m_vGuildRewardDATA, vRows);

    public static void ArrageTierData(IEnumerable<KQ_GuildTierData> vRows) => ReplaceContents(m_vGuildTierDATA, vRows);

    /// <summary>
    /// The lookup takes the first row whose limit is not below the rank. With limits 3 and 10, rank
    /// 5 gets the second row and rank 11 gets no bonus.
    /// </summary>
    public static void ArrageBounsReinforceData(IEnumerable<KQ_GuildBonusReinforceData> vRows) =>
        ReplaceContents(m_vGuildBounsReinforceDATA, vRows);

    public static void ArrangePlunderRewardData(IEnumerable<KQ_GuildPlunderRewardData> vRows) =>
        ReplaceContents(m_vGuildPlunderRewardData, vRows);

    private static void ReplaceContents<T>(List<T> vList, IEnumerable<T> vRows)
    {
        // The rows must not come from this same list, which is already empty when they are copied.
        vList.Clear();
        vList.AddRange(vRows);
    }

    private static void ReplaceContents<TKey, TValue>(
        Dictionary<TKey, TValue> dicMap,
        IEnumerable<(TKey, TValue)> vEntries
    )
        where TKey : notnull
    {
        dicMap.Clear();
        // The indexer overwrites a repeated key, where Add would throw.
        foreach (var (vKey, vValue) in vEntries)
            dicMap[vKey] = vValue;
    }
}
