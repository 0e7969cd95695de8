namespace Orvane.Game;

/// <summary>Whether a tab of the shop shows its event mark.</summary>
public sealed class KQ_ShopTabData(JsonNode vDATA)
{
    public readonly int m_iIndex = KQ_JSONCtrl.GetINT(vDATA, "TabID", 1) - 1;
    public readonly bool m_bActive = KQ_JSONCtrl.GetBYTE(vDATA, "Active") == 1;

    public int a_iIndex => m_iIndex;
    public bool a_IsActive => m_bActive;
}
