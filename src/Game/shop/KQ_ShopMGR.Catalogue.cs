namespace Orvane.Game;

public partial class KQ_ShopMGR
{
    private readonly OrderedDictionary<KQ_ShopTabType, List<KQ_ShopBase>> m_dicShop = [];

    /// <summary>The entries of each tab, in the service's order.</summary>
    public OrderedDictionary<KQ_ShopTabType, List<KQ_ShopBase>> a_dicShop => m_dicShop;

    /// <summary>Rises whenever the entries are replaced by newly loaded ones.</summary>
    public int Edition { get; private set; }

    public IReadOnlyList<KQ_DayliShopData> a_vDayliShopData { get; private set; } = [];

    public IReadOnlyList<KQ_ShopTabData> a_vShopTabData { get; private set; } = [];

    private IEnumerable<KQ_ShopBase> Entries => m_dicShop.Values.SelectMany(vTab => vTab);

    /// <summary>Something on one of the shop's tabs waits to be taken for nothing.</summary>
    public bool HasGift
    {
        get
        {
            for (var eTab = KQ_ShopTabType.gear; eTab < KQ_ShopTabType.count; eTab++)
            {
                if (HasGiftOn(eTab))
                    return true;
            }

            return false;
        }
    }

    public bool HasGiftOn(KQ_ShopTabType eTab) =>
        m_dicShop.GetValueOrDefault(eTab)?.Exists(static vEntry => vEntry.IsGift) == true;

    public KQ_ShopBase? GetShopItem(int iShopID) => Entries.FirstOrDefault(vItem => vItem.a_vShopData.a_iID == iShopID);

    public KQ_ShopData? GetShopData(int iShopID) => GetShopItem(iShopID)?.a_vShopData;

    public KQ_ShopData? GetShopDataByGambleID(KQ_ShopTabType eTab, int iGambleID) =>
        m_dicShop.GetValueOrDefault(eTab)?.Find(vItem => vItem.a_vShopData.a_iGambleGroupID == iGambleID)?.a_vShopData;

    /// <summary>The club's row while the account is a member; its buff value is the bonus in percent.</summary>
    public KQ_ShopData? GetPlusConsumer() =>
        m_dicShop
            .GetValueOrDefault(KQ_ShopTabType.package)
            ?.Find(vItem => vItem.a_vShopData.a_eGoodsType == KQ_ShopGoodsType.bonus_odin)
            is { } vClub
        && vClub.a_dtPackageStartTime > DateTime.MinValue
            ? vClub.a_vShopData
            : null;

    /// <summary>The row that prices the mystery box in that currency; of several, the last.</summary>
    public KQ_ShopData? GetMysteryBox(KQ_ShopPriceType ePrice) =>
        Entries
            .Select(vItem => vItem.a_vShopData)
            .LastOrDefault(vData => vData.a_eGoodsType == KQ_ShopGoodsType.mysterybox && vData.a_ePriceType == ePrice);

    public virtual bool LoadShopData(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        Edition++;
        m_dicShop.Clear();
        foreach (var vTab in vDATA.Select(KQ_ShopBase.CreateShopItem).GroupBy(vItem => vItem.a_vShopData.a_eTabType))
            m_dicShop[vTab.Key] = [.. vTab];

        return true;
    }

    /// <summary>Applies the player's own state to the entries that the rows name.</summary>
    public virtual void LoadShopInst(IEnumerable<JsonNode> vRows)
    {
        var vByID = Entries.ToLookup(vItem => vItem.a_vShopData.a_iID);
        foreach (var vRow in vRows)
        {
            foreach (var vItem in vByID[KQ_JSONCtrl.GetINT(vRow, "ID")])
                vItem.FromJSON(vRow);
        }
    }

    public virtual void LoadShopGambleData(IEnumerable<JsonNode> vRows)
    {
        var vByGroup = Entries
            .Select(vItem => vItem.a_vShopData)
            .ToLookup(vData => (vData.a_eTabType, vData.a_iGambleGroupID));
        foreach (var vRow in vRows)
        {
            foreach (var vData in vByGroup[(KQ_ShopData.TabOf(vRow), KQ_JSONCtrl.GetINT(vRow, "GambleGroupID"))])
                vData.SetGambleData(vRow);
        }
    }

    public virtual void LoadShopDayliInsertCost(IEnumerable<JsonNode> vRows) =>
        a_vDayliShopData = [.. vRows.Select(vRow => new KQ_DayliShopData(vRow))];

    public virtual bool LoadShopTabData(JsonNode? vDATA)
    {
        if (vDATA != null)
            a_vShopTabData = [.. vDATA.Select(vRow => new KQ_ShopTabData(vRow))];

        return vDATA != null;
    }
}
