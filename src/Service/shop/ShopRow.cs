namespace Orvane.Service;

/// <summary>One row of the shop's goods. The thousands of its id are the number of its tab plus 1.</summary>
/// <param name="Name">Text key of the name. {0} in the text is the count.</param>
/// <param name="Contents">Text key of the description. {0} in the text is the bonus count.</param>
/// <param name="SubIcon">Picture on the page of a package.</param>
/// <param name="BonusCount">Amount that the player gets in addition to the count.</param>
/// <param name="Resource">Resource that the player gets. Empty if the kind of goods already says which one.</param>
/// <param name="Draw">Group of <see cref="Prize"/> from which the goods are drawn, as often as the count says.</param>
/// <param name="AtLeast">Grade that one of the drawn items has at least.</param>
/// <param name="PartOf">Id of the bundle that offers this row as a choice, or of the package that contains it.</param>
/// <param name="Hidden">True if the row is not for sale, although its tab belongs to the shop.</param>
/// <param name="Sale">True if the row takes turns with others in the weekly sale.</param>
/// <param name="PerDay">How many times a player can buy the row each day, or 0 without a limit.</param>
/// <param name="PerWeek">How many times a player can buy the row each week, or 0 without a limit.</param>
/// <param name="Once">True if each account can buy the row only once.</param>
/// <param name="Days">How many days a package gives its daily goods.</param>
/// <param name="Rank">Hero's level at which a package gives this part, or 0 if it gives the part at once. For a card of
/// a raid, the number of items. In the tower, 0 for the reward of every victory, and more for the others.</param>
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

    /// <summary>
    /// True if the row is offered by itself. The tabs of the shop screen come first in the list of tabs. The rows of
    /// all other tabs belong to features that offer and sell them.
    /// </summary>
    public bool IsListed => !Hidden && PartOf == 0;

    /// <summary>True if the shop screen offers the row.</summary>
    public bool IsOnShopScreen => IsListed && Tab < KQ_ShopTabType.count;

    /// <summary>The hero's level at which a package gives this part, or 0 if it gives the part at once.</summary>
    public int RequiredLevel => Rank;

    /// <summary>True if the player chooses one of several goods.</summary>
    public bool IsBundle => Goods is KQ_ShopGoodsType.UpgradeStone_bundle or KQ_ShopGoodsType.tribute_choice;

    /// <summary>Resource that the player gets, or null for drawn goods, bundles and packages.</summary>
    public KQ_ResourceType? GrantedResource
    {
        get
        {
            if (Resource != null)
                return Resource;

            var type = KQ_ResourceData.GetResourceType(Goods);
            bool isResource = type is not (KQ_ResourceType.item or KQ_ResourceType.count);
            return isResource && !IsBundle ? type : null;
        }
    }

    /// <summary>Resource in which the price is paid, or null if the row is free.</summary>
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

/// <summary>Price in odin for which the daily dungeon multiplies its reward.</summary>
/// <param name="Rate">Factor by which the reward is multiplied.</param>
[ServiceTable("shop_fee")]
public sealed record DungeonFee(int Id, int Difficulty, int Rate, int Price);
