namespace Orvane.Game;

/// <summary>A resource that the player has an amount of, such as gold, halcons or dungeon keys.</summary>
[ChartRow(KQ_ChartType.Resource)]
public partial class KQ_ResourceData : KQ_ChartData
{
    [Column(DefaultValue = 0)]
    private KQ_ResourceKind m_eKind = KQ_ResourceKind.count;

    [Column("iType", DefaultValue = 0)]
    private KQ_ResourceType m_eType = KQ_ResourceType.count;
    private string? m_strNameKey = "";
    private string? m_strIconKey = "";

    /// <summary>The largest amount that the player can have.</summary>
    private int m_iCountMAX;

    /// <summary>Minutes until the player gets another one for free. 0 if this resource does not refill.</summary>
    private int m_iChargeTime;
    private int m_iCostCount;

    /// <summary>Text key of an explanation.</summary>
    private string? m_strSubExplain = "";

    public KQ_ResourceKind a_eKind => m_eKind;
    public KQ_ResourceType a_eType => m_eType;
    public string? a_strNameKey => m_strNameKey;
    public string? a_strIconKey => m_strIconKey;
    public int a_iCountMAX => m_iCountMAX;
    public int a_iChargeTime => m_iChargeTime;
    public int a_iCostCount => m_iCostCount;
    public string? a_strSubExplain => m_strSubExplain;

    public static KQ_ResourceData? GetData(KQ_ResourceType eType)
    {
        // PERF: the top bar calls this in each frame. A LINQ query would allocate memory.
        foreach (var vEntry in KQ_GlobalChartMGR.a_inst.GetChartDB(KQ_ChartType.Resource)!.GetDIC())
        {
            if (vEntry.Value is KQ_ResourceData vRow && vRow.m_eType == eType)
                return vRow;
        }
        return null;
    }

    public static string GetNameKeyData(KQ_ResourceType eType) => GetData(eType)?.m_strNameKey ?? "";

    public static string GetIconKeyData(KQ_ResourceType eType) => GetData(eType)?.m_strIconKey ?? "";

    public static int GetResourcesCountMax(KQ_ResourceType eType) => GetData(eType)?.m_iCountMAX ?? 0;

    public static int GetAncientResourcesCountMax(KQ_ResourceType eType) => GetResourcesCountMax(eType);

    public static List<KQ_ResourceData> GetKindData(KQ_ResourceKind eKind) =>
        [
            .. KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_ResourceData>(KQ_ChartType.Resource)
                .Where(vRow => vRow.m_eKind == eKind),
        ];

    // The next methods convert other enums. Their values have the same order as the resources.
    public static KQ_ResourceType GetMineralResourceType(KQ_MineralType eType) =>
        KQ_ResourceType.fire_halcon + (int)eType;

    public static KQ_ResourceType GetBoostResourceType(KQ_BoostType eType) => KQ_ResourceType.gold_boost + (int)eType;

    public static KQ_ResourceType GetAncientResourceType(KQ_AncientResourcesType eType) =>
        KQ_ResourceType.ancient_bless + (int)eType;

    public static KQ_ResourceType GetContentsResourceType(KQ_KeyType eType) => KQ_ResourceType.daily_key + (int)eType;

    /// <summary>
    /// Returns the resource that a shop entry sells. Returns "item" for a random draw, and "count" if it is no
    /// resource.
    /// </summary>
    public static KQ_ResourceType GetResourceType(KQ_ShopGoodsType eGoods) =>
        eGoods switch
        {
            KQ_ShopGoodsType.item or KQ_ShopGoodsType.random_halcon => KQ_ResourceType.item,
            KQ_ShopGoodsType.advpoint => KQ_ResourceType.adv_point,
            KQ_ShopGoodsType.supp_boost => KQ_ResourceType.suppress_boost,
            KQ_ShopGoodsType.gold_boost => KQ_ResourceType.gold_boost,
            KQ_ShopGoodsType.exp_boost => KQ_ResourceType.exp_boost,
            KQ_ShopGoodsType.item_boost => KQ_ResourceType.item_boost,
            KQ_ShopGoodsType.gold => KQ_ResourceType.gold,
            >= KQ_ShopGoodsType.UpgradeStone_fire and <= KQ_ShopGoodsType.UpgradeStone_dark =>
                KQ_ResourceType.fire_halcon + (eGoods - KQ_ShopGoodsType.UpgradeStone_fire),
            KQ_ShopGoodsType.potion => KQ_ResourceType.hp_potion,
            KQ_ShopGoodsType.FamePoint => KQ_ResourceType.fame,
            KQ_ShopGoodsType.odin => KQ_ResourceType.odin,
            KQ_ShopGoodsType.territory_key => KQ_ResourceType.Territory_key,
            KQ_ShopGoodsType.costume_stone => KQ_ResourceType.costume_stone,
            KQ_ShopGoodsType.gear_refine => KQ_ResourceType.ticket_P,
            KQ_ShopGoodsType.mysterykey => KQ_ResourceType.mysterybox_key,
            KQ_ShopGoodsType.UpgradeStone_bundle => KQ_ResourceType.upgradestone_bundle,
            KQ_ShopGoodsType.ancient_ticket => KQ_ResourceType.ancient_change_ticket,
            KQ_ShopGoodsType.tribute_choice => KQ_ResourceType.tribute_choice,
            >= KQ_ShopGoodsType.ancient_bless and <= KQ_ShopGoodsType.ancient_crystal => KQ_ResourceType.ancient_bless
                + (eGoods - KQ_ShopGoodsType.ancient_bless),
            _ => KQ_ResourceType.count,
        };

    /// <summary>Returns the resource with which players pay for a run in this mode.</summary>
    public static KQ_ResourceType GetResourceType(KQ_StageType eStage) => StageMode.Get(eStage).Price;
}
