namespace Orvane.Game;

/// <summary>The guild data that is the same for all players.</summary>
public sealed partial class KQ_GuildChartDataMgr
{
    private readonly List<KQ_GuildRecruitRegionData> m_lstGuildRegionData = [];

    private KQ_GuildInnerFrameKind m_eFirstFrame;

    /// <summary>What the guild screen shows when it next opens.</summary>
    public static KQ_GuildInnerFrameKind m_eShowInnerFrame
    {
        get => Client.State<KQ_GuildChartDataMgr>().m_eFirstFrame;
        set => Client.State<KQ_GuildChartDataMgr>().m_eFirstFrame = value;
    }

    public static IReadOnlyList<KQ_GuildRecruitRegionData> a_lstGuildRegionData =>
        Client.State<KQ_GuildChartDataMgr>().m_lstGuildRegionData;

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
