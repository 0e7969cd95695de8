/*
 * Translates game enums into IMAGE_TYPE pictures, by table or by calculation. The two dictionaries
 * are filled once and list each pair: ResourceOfReward turns a mission reward into a resource, and
 * OfResource turns a resource into a picture. The second lookup can miss, for example for
 * KQ_ResourceType.item, so callers need a lookup that allows a missing key. OfMiniGame and
 * OfMercenary instead calculate the picture from the number of the enum value, and so depend on
 * the numbering of both enums. Bare names such as gold_boost are members of IMAGE_TYPE, because of
 * the static using.
 */
using System.Collections.Frozen;
using static Orvane.Game.IMAGE_TYPE;

namespace Orvane.Game;

/// <summary>The pictures of resources, rewards and grades. What is not listed has no picture.</summary>
public static class IconKinds
{
    /// <summary>
    /// The picture of each resource. Gold, odin and adventure points are missing, because they have several pictures
    /// (see <see cref="KQ_IconCtrl.SetResourceImage"/>).
    /// </summary>
    public static readonly FrozenDictionary<KQ_ResourceType, IMAGE_TYPE> OfResource = new Dictionary<
        KQ_ResourceType,
        IMAGE_TYPE
    >
    {
        [KQ_ResourceType.friendship] = friendship_point,
        [KQ_ResourceType.fame] = battle_medal,
        [KQ_ResourceType.fire_halcon] = halcon_fire,
        [KQ_ResourceType.ice_halcon] = halcon_ice,
        [KQ_ResourceType.thunder_halcon] = halcon_thunder,
        [KQ_ResourceType.poison_halcon] = halcon_posion,
        [KQ_ResourceType.dark_halcon] = halcon_dark,
        [KQ_ResourceType.magicstone] = magic_stone,
        [KQ_ResourceType.costume_stone] = costume_stone,
        [KQ_ResourceType.upgradestone_bundle] = upgrade_stone_bundle,
        [KQ_ResourceType.gold_boost] = gold_boost,
        [KQ_ResourceType.exp_boost] = exp_boost,
        [KQ_ResourceType.item_boost] = item_boost,
        [KQ_ResourceType.suppress_boost] = stage_clear_ticket,
        [KQ_ResourceType.daily_key] = day_key,
        [KQ_ResourceType.arena_key] = arena_key,
        [KQ_ResourceType.raid_key] = raid_key,
        [KQ_ResourceType.kaya_key] = kaya_key,
        [KQ_ResourceType.Territory_key] = territory_key,
        [KQ_ResourceType.Plunder_key] = plunder_key,
        [KQ_ResourceType.RealTimeRaid_key] = realtime_raidkey,
        [KQ_ResourceType.hp_potion] = hp_potion,
        [KQ_ResourceType.mysterybox_key] = mystery_box_key,
        [KQ_ResourceType.ticket_C] = subjugate_ticket,
        [KQ_ResourceType.ticket_B] = battlefield_ticket,
        [KQ_ResourceType.ticket_P] = reinforce_ticket,
        [KQ_ResourceType.ancient_bless] = ancient_Resource_1,
        [KQ_ResourceType.ancient_wreckage] = ancient_Resource_2,
        [KQ_ResourceType.ancient_soul] = ancient_Resource_3,
        [KQ_ResourceType.ancient_token] = ancient_Resource_4,
        [KQ_ResourceType.ancient_force] = ancient_Resource_5,
        [KQ_ResourceType.ancient_crystal] = ancient_Resource_6,
        [KQ_ResourceType.ancient_change_ticket] = ancient_change_ticket,
        [KQ_ResourceType.tribute_choice] = tribute_choice,
        [KQ_ResourceType.free_fight_buff_ticket] = free_fight_buff_ticket,
    }.ToFrozenDictionary();

    /// <summary>
    /// The resource that a mission reward consists of. For halcons, this is the one of fire, to which the number of the
    /// element is added.
    /// </summary>
    public static readonly FrozenDictionary<KQ_MissionRewardType, KQ_ResourceType> ResourceOfReward = new Dictionary<
        KQ_MissionRewardType,
        KQ_ResourceType
    >
    {
        [KQ_MissionRewardType.gold] = KQ_ResourceType.gold,
        [KQ_MissionRewardType.cash] = KQ_ResourceType.odin,
        [KQ_MissionRewardType.advpoint] = KQ_ResourceType.adv_point,
        [KQ_MissionRewardType.potion] = KQ_ResourceType.hp_potion,
        [KQ_MissionRewardType.suppress] = KQ_ResourceType.suppress_boost,
        [KQ_MissionRewardType.item] = KQ_ResourceType.item,
        [KQ_MissionRewardType.halcon] = KQ_ResourceType.fire_halcon,
        [KQ_MissionRewardType.expboost] = KQ_ResourceType.exp_boost,
        [KQ_MissionRewardType.goldboost] = KQ_ResourceType.gold_boost,
        [KQ_MissionRewardType.itemboost] = KQ_ResourceType.item_boost,
        [KQ_MissionRewardType.famepoint] = KQ_ResourceType.fame,
        [KQ_MissionRewardType.halcon_random] = KQ_ResourceType.item,
        [KQ_MissionRewardType.mysterykey] = KQ_ResourceType.mysterybox_key,
        [KQ_MissionRewardType.UpgradeStone_bundle] = KQ_ResourceType.upgradestone_bundle,
        [KQ_MissionRewardType.ancient_ticket] = KQ_ResourceType.ancient_change_ticket,
        [KQ_MissionRewardType.costume_stone] = KQ_ResourceType.costume_stone,
        [KQ_MissionRewardType.reinforce_ticket] = KQ_ResourceType.ticket_P,
    }.ToFrozenDictionary();

    /// <summary>
    /// Adds the last two digits of the value to the first picture of its class, so a buster value
    /// that ends in 03 gives the third picture after buster_basic. This needs the pictures of each
    /// class to stand consecutively in IMAGE_TYPE, in the order of those digits; a member inserted
    /// between them would shift the pictures after it. Values that match no case give null, unlike
    /// losing, which has the picture empty_box.
    /// </summary>
    public static IMAGE_TYPE? OfMiniGame(KQ_MiniGameIconType eType) =>
        eType switch
        {
            KQ_MiniGameIconType.gold => gold_icon,
            KQ_MiniGameIconType.odin => odin_icon,
            KQ_MiniGameIconType.losing => empty_box,
            >= KQ_MiniGameIconType.buster_basic and <= KQ_MiniGameIconType.buster_skill_6 => buster_basic
                + NumberInGroup((int)eType),
            >= KQ_MiniGameIconType.saber_basic and <= KQ_MiniGameIconType.saber_skill_6 => saber_basic
                + NumberInGroup((int)eType),
            >= KQ_MiniGameIconType.blade_basic and <= KQ_MiniGameIconType.blade_skill_6 => blade_basic
                + NumberInGroup((int)eType),
            _ => null,
        };

    /// <summary>
    /// Both groups take their offset from BadgeIndex, so grades 1 to 8 need seven consecutive
    /// pictures from mercenary_grade_1 on and seven from command_grade_1 on. The ranges start at
    /// grade 1 because a number of 0 would give the offset -1, the picture before the first badge.
    /// Grades outside both ranges give null.
    /// </summary>
    public static IMAGE_TYPE? OfMercenary(KQ_MercenaryGradeType eGrade) =>
        eGrade switch
        {
            >= KQ_MercenaryGradeType.Selection_1 and <= KQ_MercenaryGradeType.Selection_8 => mercenary_grade_1
                + BadgeIndex(eGrade),
            >= KQ_MercenaryGradeType.Command_1 and <= KQ_MercenaryGradeType.Command_8 => command_grade_1
                + BadgeIndex(eGrade),
            _ => null,
        };

    /// <summary>
    /// Returns the last two digits of an enum value. The hundreds are the group, such as the class of a hero.
    /// </summary>
    private static int NumberInGroup(int iValue) => iValue % 100;

    /// <summary>Returns the index of the badge for a grade. Grades 6 and 7 have the same badge.</summary>
    private static int BadgeIndex(KQ_MercenaryGradeType eGrade)
    {
        var iGrade = NumberInGroup((int)eGrade);
        // From 7 on, one more is subtracted because of the shared badge: 6 gives 6 - 1 = 5, 7
        // gives 7 - 2 = 5, and 8 gives 8 - 2 = 6, the last index. A separate badge for grade 7
        // would need one more picture in both groups of IMAGE_TYPE.
        return iGrade < 7 ? iGrade - 1 : iGrade - 2;
    }
}
