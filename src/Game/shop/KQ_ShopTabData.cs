namespace Orvane.Game;

/// <summary>Whether a tab of the shop shows its event mark.</summary>
public sealed class KQ_ShopTabData(JsonNode vDATA)
{
    public int a_iIndex { get; } = KQ_JSONCtrl.GetINT(vDATA, "TabID", 1) - 1;

    public bool a_IsActive { get; } = KQ_JSONCtrl.GetBYTE(vDATA, "Active") == 1;
}
