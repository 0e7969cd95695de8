namespace Orvane.Game;

/// <summary>
/// Keeps what the shop sells, and what a shop screen shows when it opens next. It lives as long as the game.
/// </summary>
public partial class KQ_ShopMGR : KQ_Manager
{
    private readonly Dictionary<KQ_WebDownloadType, int> m_dicWebDownVER = [];

    public static KQ_ShopMGR a_inst => KQ_SingletonOBJ<KQ_ShopMGR>.a_inst;

    /// <summary>The tab that the shop shows when it opens next, or "count" for the usual one.</summary>
    public KQ_ShopTabType a_eShopCallTabType { get; set; } = KQ_ShopTabType.count;

    /// <summary>Id of the package that the shop shows when it opens next, or -1 for the first one.</summary>
    public int a_iShopPakegeIndex { get; set; } = -1;

    /// <summary>Returns the version of the downloaded pictures of a kind, or 0 if none were downloaded.</summary>
    public int GetWebDownVER(KQ_WebDownloadType eType) => m_dicWebDownVER.GetValueOrDefault(eType);

    public void SetWebDownVER(KQ_WebDownloadType eType, int iVersion) => m_dicWebDownVER[eType] = iVersion;
}
