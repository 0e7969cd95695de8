namespace Orvane.Service;

/// <summary>One row of the catalogue. The thousands of its id are its tab + 1.</summary>
/// <param name="Name">A text key that takes the count; <paramref name="Contents"/> takes the bonus.</param>
/// <param name="SubIcon">The picture of a package's page.</param>
/// <param name="Resource">What it pays, where the kind of goods does not say.</param>
/// <param name="Draw">The group of <see cref="Prize"/> from which each of its count is drawn.</param>
/// <param name="AtLeast">The grade that one piece of the draw is sure to reach.</param>
/// <param name="PartOf">The bundle that offers it as a choice, or the package that holds it.</param>
/// <param name="Hidden">Not for sale, although it stands on a tab of the shop.</param>
/// <param name="Sale">It takes its turn in the weekly sale.</param>
/// <param name="Days">How long a package runs.</param>
[ServiceTable("shop")]
public sealed record ShopRow(
    int Id,
    KQ_ShopGoodsType Goods,
    string Name,
    string Contents,
    string Icon,
    string SubIcon,
    int Count,
    int BonusCount,
    int Price,
    KQ_ResourceType? Resource,
    int Draw,
    KQ_ItemGradeType? AtLeast,
    int PartOf,
    bool Hidden,
    bool Sale,
    int PerDay,
    int PerWeek,
    bool Once,
    int Days,
    int Buff,
    float BuffValue,
    int Rank,
    int Difficulty,
    int Costume,
    KQ_ShopPriceType PriceType = KQ_ShopPriceType.none
)
{
    public KQ_ShopTabType Tab =>
        Id == Mail.ItemMailShopId ? KQ_ShopTabType.archive_mail : (KQ_ShopTabType)(Id / 1000 - 1);

    /// <summary>Whether a screen lists it. The rows of other tabs are their features' to list and to sell.</summary>
    public bool IsListed => !Hidden && PartOf == 0;

    public bool IsBundle => Goods is KQ_ShopGoodsType.UpgradeStone_bundle or KQ_ShopGoodsType.tribute_choice;

    /// <summary>What it pays; null for a draw, a bundle and a package.</summary>
    public KQ_ResourceType? GrantedResource =>
        Resource
        ?? (
            KQ_ResourceData.GetResourceType(Goods) is var type and not (KQ_ResourceType.item or KQ_ResourceType.count)
            && !IsBundle
                ? type
                : null
        );

    /// <summary>Null for a row that costs nothing.</summary>
    public KQ_ResourceType? Currency =>
        PriceType switch
        {
            KQ_ShopPriceType.gold => KQ_ResourceType.gold,
            KQ_ShopPriceType.odin => KQ_ResourceType.odin,
            KQ_ShopPriceType.friendshippoint => KQ_ResourceType.friendship,
            KQ_ShopPriceType.honorpoint => KQ_ResourceType.fame,
            KQ_ShopPriceType.daykey => KQ_ResourceType.daily_key,
            KQ_ShopPriceType.arenakey => KQ_ResourceType.arena_key,
            KQ_ShopPriceType.raidkey => KQ_ResourceType.raid_key,
            KQ_ShopPriceType.kayakey => KQ_ResourceType.kaya_key,
            KQ_ShopPriceType.terrikey => KQ_ResourceType.Territory_key,
            KQ_ShopPriceType.mysterykey => KQ_ResourceType.mysterybox_key,
            KQ_ShopPriceType.plunderkey => KQ_ResourceType.Plunder_key,
            _ => null,
        };
}

/// <summary>What the daily dungeon charges in odin for multiplying its reward.</summary>
[ServiceTable("shop_fee")]
public sealed record DungeonFee(int Id, int Difficulty, int Rate, int Price);
