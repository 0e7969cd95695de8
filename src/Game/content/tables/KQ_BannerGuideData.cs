namespace Orvane.Game;

/// <summary>A tip in the result window of a mode. It can have a button that leads to the shop.</summary>
[ChartRow(KQ_ChartType.BannerGuide)]
[EnumColumn("btStageType", typeof(KQ_StageType))]
[EnumColumn("btUseShortCut", typeof(KQ_ShopTabType), IsPlusOne = true)]
public partial class KQ_BannerGuideData : KQ_ChartData
{
    private string? m_strMessageKey = "";

    /// <summary>The tab of the shop to which the button leads, counted from 1. 0 if there is no button.</summary>
    private byte m_btUseShortCut;

    /// <summary>Id of a shop entry. The tip appears only if the shop sells it.</summary>
    private int m_iIndex;

    /// <summary>The mode, as a <see cref="KQ_StageType"/>.</summary>
    private byte m_btStageType;

    public string? a_strMessageKey => m_strMessageKey;
    public byte a_btUseShortCut => m_btUseShortCut;
    public int a_iIndex => m_iIndex;
    public byte a_btStageType => m_btStageType;
}
