namespace Orvane.Game;

/// <summary>A tip for the result window of one stage kind, perhaps with a shortcut into the shop.</summary>
[ChartRow(KQ_ChartType.BannerGuide)]
public class KQ_BannerGuideData : KQ_ChartData
{
    private string? m_strMessageKey = "";
    private byte m_btUseShortCut;
    private int m_iIndex;
    private byte m_btStageType;

    public string? a_strMessageKey => m_strMessageKey;
    public byte a_btUseShortCut => m_btUseShortCut;
    public int a_iIndex => m_iIndex;
    public byte a_btStageType => m_btStageType;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_strMessageKey = KQ_JSONCtrl.Get(vData, "strMessageKey");
        m_btUseShortCut = KQ_JSONCtrl.GetBYTE(vData, "btUseShortCut", 0);
        m_iIndex = KQ_JSONCtrl.GetINT(vData, "iIndex", 0);
        m_btStageType = KQ_JSONCtrl.GetBYTE(vData, "btStageType", 0);
    }
}
