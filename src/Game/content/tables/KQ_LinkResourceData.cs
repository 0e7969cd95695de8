namespace Orvane.Game;

/// <summary>
/// Says where players can get a resource: in a mode, or on a tab of the shop. The column that is not used is -1.
/// </summary>
[ChartRow(KQ_ChartType.LinkResource)]
[EnumColumn("iResourceType", typeof(KQ_ResourceType))]
[EnumColumn("iStageType", typeof(KQ_StageType))]
[EnumColumn("iShopTabType", typeof(KQ_ShopTabType))]
public partial class KQ_LinkResourceData : KQ_ChartData
{
    private int m_iResourceType;
    private int m_iStageType;
    private int m_iShopTabType;

    public int a_iResourceType => m_iResourceType;
    public int a_iStageType => m_iStageType;
    public int a_iShopTabType => m_iShopTabType;
}
