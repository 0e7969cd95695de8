namespace Orvane.Game;

// The catalogue: everything that the shop and the menus of other features sell.
public partial class KQ_ShopMGR
{
    private readonly OrderedDictionary<KQ_ShopTabType, List<KQ_ShopBase>> m_dicShop = [];

    /// <summary>The entries of each tab, in the order of the service.</summary>
    public OrderedDictionary<KQ_ShopTabType, List<KQ_ShopBase>> a_dicShop => m_dicShop;

    /// <summary>
    /// Increases each time the catalogue is loaded. All <see cref="KQ_ShopBase"/> objects are new then, so screens must
    /// replace theirs.
    /// </summary>
    public int LoadCount { get; private set; }

    /// <summary>Prices of the reward multipliers of the Daily Dungeon.</summary>
    public IReadOnlyList<KQ_DayliShopData> a_vDayliShopData { get; private set; } = [];

    public IReadOnlyList<KQ_ShopTabData> a_vShopTabData { get; private set; } = [];

    private IEnumerable<KQ_ShopBase> AllEntries => m_dicShop.Values.SelectMany(vTab => vTab);

    /// <summary>Returns whether the player can get something for free on a tab of the shop.</summary>
    public bool HasGiftOn(KQ_ShopTabType eTab) =>
        m_dicShop.GetValueOrDefault(eTab)?.Exists(static vEntry => vEntry.IsGift) == true;

    public KQ_ShopBase? GetShopItem(int iShopID) =>
        AllEntries.FirstOrDefault(vItem => vItem.a_vShopData.a_iID == iShopID);

    public KQ_ShopData? GetShopData(int iShopID) => GetShopItem(iShopID)?.a_vShopData;

    public KQ_ShopData? GetShopDataByGambleID(KQ_ShopTabType eTab, int iGambleID) =>
        m_dicShop.GetValueOrDefault(eTab)?.Find(vItem => vItem.a_vShopData.a_iGambleGroupID == iGambleID)?.a_vShopData;

    /// <summary>
    /// Returns the entry of the Plus Club, or null if the player is not a member. Members get more odin for each
    /// purchase, and the entry's buff value is this bonus in percent.
    /// </summary>
    public KQ_ShopData? GetPlusConsumer()
    {
        var vClub = m_dicShop
            .GetValueOrDefault(KQ_ShopTabType.package)
            ?.Find(vItem => vItem.a_vShopData.a_eGoodsType == KQ_ShopGoodsType.bonus_odin);
        bool isMember = vClub?.a_dtPackageStartTime > DateTime.MinValue;
        return isMember ? vClub!.a_vShopData : null;
    }

    /// <summary>
    /// Returns the entry with the price of the mystery box in a currency. If there are several, returns the last one.
    /// </summary>
    public KQ_ShopData? GetMysteryBox(KQ_ShopPriceType ePrice) =>
        AllEntries
            .Select(vItem => vItem.a_vShopData)
            .LastOrDefault(vData => vData.a_eGoodsType == KQ_ShopGoodsType.mysterybox && vData.a_ePriceType == ePrice);

    /// <summary>Replaces all entries. Returns false if there is no table.</summary>
    public virtual bool LoadShopData(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        LoadCount++;
        m_dicShop.Clear();
        foreach (var vTab in vDATA.Select(KQ_ShopBase.CreateShopItem).GroupBy(vItem => vItem.a_vShopData.a_eTabType))
            m_dicShop[vTab.Key] = [.. vTab];

        return true;
    }

    /// <summary>Reads how often the player has bought entries, and when they can buy them again.</summary>
    public virtual void LoadShopInst(IEnumerable<JsonNode> vRows)
    {
        var vEntriesByID = AllEntries.ToLookup(vItem => vItem.a_vShopData.a_iID);
        foreach (var vRow in vRows)
        {
            foreach (var vItem in vEntriesByID[KQ_JSONCtrl.GetINT(vRow, "ID")])
                vItem.FromJSON(vRow);
        }
    }

    /// <summary>Reads the smallest and largest amounts of entries with a random amount.</summary>
    public virtual void LoadShopGambleData(IEnumerable<JsonNode> vRows)
    {
        var vGoodsByDraw = AllEntries
            .Select(vItem => vItem.a_vShopData)
            .ToLookup(vData => (vData.a_eTabType, vData.a_iGambleGroupID));
        foreach (var vRow in vRows)
        {
            var vDraw = (KQ_ShopData.ReadTab(vRow), KQ_JSONCtrl.GetINT(vRow, "GambleGroupID"));
            foreach (var vData in vGoodsByDraw[vDraw])
                vData.SetGambleData(vRow);
        }
    }

    public virtual void LoadShopDayliInsertCost(IEnumerable<JsonNode> vRows) =>
        a_vDayliShopData = [.. vRows.Select(vRow => new KQ_DayliShopData(vRow))];

    public virtual bool LoadShopTabData(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        a_vShopTabData = [.. vDATA.Select(vRow => new KQ_ShopTabData(vRow))];
        return true;
    }
}
