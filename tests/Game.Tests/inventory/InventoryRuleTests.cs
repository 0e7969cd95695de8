using static Orvane.Game.KQ_DetailinfoCtrl;
using static Orvane.Game.KQ_DetailinfoCtrl.KQ_SmithType;
using static Orvane.Game.KQ_EquipPart;
using static Orvane.Game.KQ_InventoryUI;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests which items the smithy lists, what can be done with them there, and which items auto-equip chooses. The owner
/// is a burster who has only the items that the test adds.
/// </summary>
public sealed class InventoryRuleTests : IDisposable
{
    // IDs of ancient sets. Each set has ten parts, one for each part of the body.
    private const int Ember = 21101;
    private const int Frostfang = 21102;
    private const int Stormhammer = 21103;
    private const int EmberForSabers = 21201;

    private readonly AccountClient client = new();
    private readonly KQ_CharacterDB owner;

    public InventoryRuleTests() => owner = client.Account.GetCharacterDB()!;

    public void Dispose() => client.Dispose();

    /// <summary>In the smithy, an item gains levels by using up other items.</summary>
    [Fact]
    public void An_item_can_use_up_all_others_that_are_neither_equipped_nor_locked()
    {
        var target = AddWeapon(legend);

        // The grade does not matter. "Normal" is the lowest one, and "imperishability" the highest.
        var worse = AddWeapon(normal);
        var better = AddWeapon(imperishability);

        Lock(AddWeapon(normal));
        EquipInAnotherGearSet(AddWeapon(normal));

        Assert.Equal([worse, better], ItemsListedFor(KQ_InventoryType.grow, target));
    }

    [Fact]
    public void Two_items_can_be_combined_if_they_have_the_same_grade_and_level_20()
    {
        // The player wants to combine this item with another one.
        var target = AddWeapon(legend, level: 20);
        var match = AddWeapon(legend, level: 20);

        // The first of these has a lower level, and the second one has another grade, which is called "hero". The
        // others are locked or equipped.
        AddWeapon(legend, level: 19);
        AddWeapon(hero, level: 20);
        Lock(AddWeapon(legend, level: 20));
        EquipInAnotherGearSet(AddWeapon(legend, level: 20));

        Assert.Equal([match], ItemsListedFor(KQ_InventoryType.mix, target));
    }

    [Fact]
    public void Items_of_the_highest_grade_can_be_combined_at_any_level()
    {
        // The highest grade is "imperishability", and "mythology" is one below.
        var target = AddWeapon(imperishability, level: 1);
        var match = AddWeapon(imperishability, level: 1);
        AddWeapon(mythology, level: 20);

        Assert.Equal([match], ItemsListedFor(KQ_InventoryType.mix, target));
    }

    /// <summary>To transcend an item, the player uses up another one of the highest grade.</summary>
    [Fact]
    public void An_item_can_be_transcended_only_with_one_of_the_same_set()
    {
        var target = AddWeapon(imperishability, level: 1, Ember);
        var sameSet = AddWeapon(imperishability, level: 1, Ember);

        // One of these belongs to another set, and the other one does not have the highest grade.
        AddWeapon(imperishability, level: 1, Frostfang);
        AddWeapon(mythology, level: 20, Ember);

        Assert.Equal([sameSet], ItemsListedFor(KQ_InventoryType.transcend, target));
    }

    /// <summary>Only to transcend an item, players need another one of the same set.</summary>
    [Fact]
    public void Items_of_different_sets_can_be_combined()
    {
        // Items of the highest grade, "imperishability", can be combined at any level.
        var target = AddWeapon(imperishability, level: 1, Ember);
        var otherSet = AddWeapon(imperishability, level: 1, Frostfang);

        Assert.Equal([otherSet], ItemsListedFor(KQ_InventoryType.mix, target));
    }

    [Fact]
    public void Options_can_be_changed_on_all_items_from_the_ancient_grade_upwards()
    {
        // The grade "hero" is one below "ancient". The other two grades are above it.
        AddWeapon(hero);
        var lowestSuitable = AddWeapon(ancient);
        var locked = AddWeapon(legend);
        var equipped = AddWeapon(imperishability);

        // Options are the bonus stats of an item. They can also be changed on locked and equipped items.
        Lock(locked);
        EquipInAnotherGearSet(equipped);

        Assert.Equal([lowestSuitable, locked, equipped], ItemsListedFor(KQ_InventoryType.option_change, target: null));
    }

    /// <summary>To upgrade an item to the next grade, players pay with halcons, and not with other items.</summary>
    [Fact]
    public void The_smithy_lists_no_other_items_for_an_upgrade()
    {
        var target = AddWeapon(legend, level: 20);

        // The smithy would list this item if the player wanted to combine two.
        AddWeapon(legend, level: 20);

        Assert.Empty(ItemsListedFor(KQ_InventoryType.advancement, target));
    }

    [Fact]
    public void Items_below_the_highest_grade_must_have_level_20_to_be_combined_or_upgraded()
    {
        var belowLevel20 = AddWeapon(legend, level: 19);
        var atLevel20 = AddWeapon(legend, level: 20);

        // Until level 20, players can only level up the item (grow). Reinforcing has nothing to do with the level.
        Assert.Equal([grow, reinforce], PossibleWorkOn(belowLevel20));

        // At level 20, they can combine it with another item (mix), or upgrade it to the next grade (adv).
        Assert.Equal([mix, adv, reinforce], PossibleWorkOn(atLevel20));
    }

    [Fact]
    public void Equipped_items_cannot_be_combined()
    {
        var equipped = AddWeapon(legend, level: 20);
        EquipInAnotherGearSet(equipped);

        // Players can still upgrade it to the next grade (adv) and reinforce it. If it were not equipped, they could
        // also combine it with another item (mix).
        Assert.Equal([adv, reinforce], PossibleWorkOn(equipped));
    }

    [Fact]
    public void Items_of_the_highest_grade_can_be_transcended_at_their_max_level_up_to_ten_times()
    {
        // The highest grade is "imperishability". The max level is 20, and each transcendence raises it by 2.
        var belowMaxLevel = AddWeapon(imperishability, level: 19);
        var atMaxLevel = AddWeapon(imperishability, level: 20);
        var transcendedTenTimes = AddWeapon(imperishability, level: 20 + 10 * 2);
        transcendedTenTimes.a_iTranscendence = 10;

        // Only the second item can be transcended (trans). Only the first one can still gain levels (grow).
        Assert.Equal([grow, mix, reinforce], PossibleWorkOn(belowMaxLevel));
        Assert.Equal([mix, trans, reinforce], PossibleWorkOn(atMaxLevel));
        Assert.Equal([mix, reinforce], PossibleWorkOn(transcendedTenTimes));
    }

    [Fact]
    public void Auto_equip_by_strength_chooses_the_best_items_that_the_class_can_use()
    {
        AddWeapon(rare);
        var bestWeapon = AddWeapon(mythology);
        var onlyRing = Add(ring, normal);

        // This weapon is even better, but the hero is no saber.
        AddWeapon(imperishability, level: 1, EmberForSabers);

        Assert.Equal([bestWeapon, onlyRing], ItemsChosenBy(autoEquip => autoEquip.AutoEquipBetter()));
    }

    [Fact]
    public void Auto_equip_by_set_uses_the_most_complete_set_and_the_best_items_for_the_other_parts()
    {
        // The hero has three parts of this set.
        var emberWeapon = Add(weapon, normal, Ember);
        var emberArmor = Add(armor, normal, Ember);
        var emberHelmet = Add(helmet, normal, Ember);

        // The items of this set are better, but the hero has only two of them.
        Add(weapon, mythology, Frostfang);
        Add(armor, mythology, Frostfang);

        // The hero has no ring of the first set, so the better one of these is equipped.
        Add(ring, normal, Stormhammer);
        var bestRing = Add(ring, mythology, Stormhammer);

        var chosen = ItemsChosenBy(autoEquip => autoEquip.AutoEquipGroup());

        Assert.Equal([emberWeapon, emberArmor, emberHelmet, bestRing], chosen);
    }

    [Fact]
    public void Auto_equip_by_set_prefers_the_better_one_of_two_equally_complete_sets()
    {
        Add(weapon, rare, Ember);
        Add(armor, rare, Ember);
        var frostfangWeapon = Add(weapon, rare, Frostfang);
        var frostfangArmor = Add(armor, rare, Frostfang);

        // The hero has two parts of both sets, but one of the Frostfang set has a higher level.
        frostfangArmor.a_iUpgrade = 2;

        // This third Ember item does not make that set more complete, because heroes can equip only one weapon.
        Add(weapon, rare, Ember);

        Assert.Equal([frostfangWeapon, frostfangArmor], ItemsChosenBy(autoEquip => autoEquip.AutoEquipGroup()));
    }

    [Fact]
    public void Auto_equip_by_set_chooses_nothing_if_the_hero_has_no_part_of_a_set()
    {
        var itemWithoutSet = KQ_ItemData.a_vSpecialItemData.First(row => row.a_iSetGroup == 0);
        Add(itemWithoutSet, mythology, level: 1);

        Assert.Null(new AutoEquip(owner).AutoEquipGroup());
    }

    /// <summary>The player selects one set as the ancient force of the hero.</summary>
    [Fact]
    public void Auto_equip_by_ancient_force_prefers_the_selected_set_to_better_items()
    {
        owner.a_dicAncientForce[Ember] = new KQ_AncientForce(Ember, bApplying: true);
        var emberRing = Add(ring, normal, Ember);
        Add(ring, mythology, Frostfang);

        Assert.Equal([emberRing], ItemsChosenBy(autoEquip => autoEquip.AutoEquipAncient()));
    }

    /// <summary>
    /// Returns what the smithy can do with an item now: level it up (grow), combine it (mix), upgrade it to the next
    /// grade (adv), transcend it (trans) or reinforce it.
    /// </summary>
    private static List<KQ_SmithType> PossibleWorkOn(KQ_GearItem item) =>
        [.. new[] { grow, mix, adv, trans, reinforce }.Where(work => FindObstacle(work, item) == null)];

    /// <summary>Returns the items that the smithy lists in one of its modes.</summary>
    /// <param name="target">The item to improve, or null if the player has not chosen one yet.</param>
    private IEnumerable<KQ_GearItem> ItemsListedFor(KQ_InventoryType mode, KQ_GearItem? target) =>
        owner.a_vITEMs.Cast<KQ_GearItem>().Where(item => IsListed(mode, item, target));

    /// <summary>Returns the items that auto-equip would put on, beginning with the weapon.</summary>
    private IEnumerable<KQ_ItemBase> ItemsChosenBy(Func<AutoEquip, string?> choose)
    {
        // The serial is 0 if the hero has no item for a part of the body.
        string[] serials = choose(new AutoEquip(owner))!.Split(',');
        return serials
            .Where(serial => serial != "0")
            .Select(serial => owner.a_vITEMs.Single(item => $"{item.a_lGUID}" == serial));
    }

    private KQ_GearItem AddWeapon(KQ_ItemGradeType grade, int level = 1, int set = Ember) =>
        Add(FindRow(weapon, set), grade, level);

    private KQ_GearItem Add(KQ_EquipPart part, KQ_ItemGradeType grade, int set = Ember) =>
        Add(FindRow(part, set), grade, level: 1);

    private KQ_GearItem Add(KQ_ItemData row, KQ_ItemGradeType grade, int level)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
        item.a_lGUID = owner.a_vITEMs.Count + 1;
        item.a_eGrade = grade;
        item.a_iUpgrade = level;
        owner.AddITEM(item, bNew: false);
        return item;
    }

    private static KQ_ItemData FindRow(KQ_EquipPart part, int set) =>
        KQ_ItemData.a_vBookItemData.First(row => row.a_iSetGroup == set && row.a_eEquipPartID == part);

    private static void Lock(KQ_GearItem item) => item.a_bLock = true;

    private void EquipInAnotherGearSet(KQ_GearItem item) => owner.EquipGEAR(item, KQ_GearSetType.set_2);
}
