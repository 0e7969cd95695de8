namespace Orvane.Game;

/// <summary>Keeps what the shop knows between its screens.</summary>
public partial class KQ_ShopMGR : KQ_Manager
{
    private readonly Dictionary<KQ_WebDownloadType, int> m_dicWebDownVER = [];

    public static KQ_ShopMGR a_inst => KQ_SingletonOBJ<KQ_ShopMGR>.a_inst;

    /// <summary>The tab at which the shop next opens; count for none.</summary>
    public KQ_ShopTabType a_eShopCallTabType { get; set; } = KQ_ShopTabType.count;

    /// <summary>What the player wants there; count for nothing that is known.</summary>
    public KQ_ShopGoodsType a_eShopCallGoods { get; set; } = KQ_ShopGoodsType.count;

    /// <summary>The package that the next shop screen shows first; -1 for none.</summary>
    public int a_iShopPakegeIndex { get; set; } = -1;

    /// <summary>The version of the stored pictures of that kind; 0 when there are none.</summary>
    public int GetWebDownVER(KQ_WebDownloadType eType) => m_dicWebDownVER.GetValueOrDefault(eType);

    public void SetWebDownVER(KQ_WebDownloadType eType, int iVersion) => m_dicWebDownVER[eType] = iVersion;
}
