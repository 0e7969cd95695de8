namespace Orvane.Game;

/// <summary>Guild tables that are the same for all players, and the regions that the service has sent.</summary>
public sealed partial class KQ_GuildChartDataMgr
{
    private readonly List<KQ_GuildRecruitRegionData> m_lstGuildRegionData = [];

    private KQ_GuildInnerFrameKind m_eOpeningTab;

    /// <summary>The tab that the guild screen shows when it is opened next.</summary>
    public static KQ_GuildInnerFrameKind m_eShowInnerFrame
    {
        get => Client.State<KQ_GuildChartDataMgr>().m_eOpeningTab;
        set => Client.State<KQ_GuildChartDataMgr>().m_eOpeningTab = value;
    }

    public static IReadOnlyList<KQ_GuildRecruitRegionData> a_lstGuildRegionData =>
        Client.State<KQ_GuildChartDataMgr>().m_lstGuildRegionData;

    /// <summary>
    /// Replaces the list of regions with the rows that the service has sent. Without a table, the old list stays.
    /// </summary>
    public static void ArrageGuildRegionData(JsonNode? vTable)
    {
        if (vTable == null)
            return;

        var vRegions = Client.State<KQ_GuildChartDataMgr>().m_lstGuildRegionData;
        vRegions.Clear();
        foreach (var vRow in vTable)
        {
            var vRegion = new KQ_GuildRecruitRegionData();
            vRegion.Load(vRow);
            vRegions.Add(vRegion);
        }
    }
}
