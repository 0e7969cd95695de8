namespace Orvane.Game;

/// <summary>
/// A place where a resource can be had: a stage kind or a shop tab. The column that does not apply is negative.
/// </summary>
[ChartRow(KQ_ChartType.LinkResource)]
public partial class KQ_LinkResourceData : KQ_ChartData
{
    private int m_iResourceType;
    private int m_iStageType;
    private int m_iShopTabType;

    public int a_iResourceType => m_iResourceType;
    public int a_iStageType => m_iStageType;
    public int a_iShopTabType => m_iShopTabType;
}
