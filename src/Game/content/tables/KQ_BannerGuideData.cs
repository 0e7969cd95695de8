namespace Orvane.Game;

/// <summary>A tip for the result window of one stage kind, perhaps with a shortcut into the shop.</summary>
[ChartRow(KQ_ChartType.BannerGuide)]
public partial class KQ_BannerGuideData : KQ_ChartData
{
    private string? m_strMessageKey = "";
    private byte m_btUseShortCut;
    private int m_iIndex;
    private byte m_btStageType;

    public string? a_strMessageKey => m_strMessageKey;
    public byte a_btUseShortCut => m_btUseShortCut;
    public int a_iIndex => m_iIndex;
    public byte a_btStageType => m_btStageType;
}
