namespace Orvane.Game;

/// <summary>Says whether a tab of the shop shows the mark for a special offer.</summary>
public sealed class KQ_ShopTabData(JsonNode vDATA)
{
    /// <summary>Index of the tab. The service counts the tabs from 1.</summary>
    public readonly int m_iIndex = KQ_JSONCtrl.GetINT(vDATA, "TabID", iDefault: 1) - 1;
    public readonly bool m_bActive = KQ_JSONCtrl.GetBYTE(vDATA, "Active") == 1;

    public int a_iIndex => m_iIndex;
    public bool a_IsActive => m_bActive;
}
