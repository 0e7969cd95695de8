using static Orvane.Game.KQ_DetailinfoCtrl;
using static Orvane.Game.KQ_InventoryUI;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>Tests the inventory's rules with a signed-in hero whose bag is filled by each test.</summary>
public sealed class InventoryRuleTests : IDisposable
{
    private readonly Scenario scenario = new();
    private readonly KQ_CharacterDB wearer;

    public InventoryRuleTests()
    {
        wearer = scenario.StartHero("ui_scene_skill", level: 2).Account.GetCharacterDB()!;
        wearer.ClearInventory();
    }

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Each_smithy_mode_lists_only_usable_items_and_each_item_only_possible_actions()
    {
        var (target, ripe, young) = (Add(0, legend, 20), Add(0, legend, 20), Add(0, legend, 19));
        var (locked, worn, lesser) = (Add(0, legend, 20), Add(0, legend, 20), Add(0, hero, 20));
        var (top, otherTop, strangeTop) = (
            Add(0, imperishability),
            Add(0, imperishability),
            Add(0, imperishability, set: 1)
        );
        locked.a_bLock = true;
        wearer.EquipGEAR(worn, KQ_GearSetType.set_2);
        KQ_GearItem[] tops = [top, otherTop, strangeTop];

        Assert.Equal([ripe, young, lesser, .. tops], Listed(KQ_InventoryType.grow, target));
        Assert.Equal([ripe], Listed(KQ_InventoryType.mix, target));
        Assert.Equal([otherTop, strangeTop], Listed(KQ_InventoryType.mix, top));
        Assert.Equal([otherTop], Listed(KQ_InventoryType.transcend, top));
        Assert.Equal([target, ripe, young, locked, worn, .. tops], Listed(KQ_InventoryType.option_change, null));
        Assert.Empty(Listed(KQ_InventoryType.advancement, target));

        (otherTop.a_iUpgrade, strangeTop.a_iUpgrade, strangeTop.a_iTranscendence) = (20, 40, 10);
        Assert.Equal(
            [
                "mix adv reinforce",
                "grow reinforce",
                "adv reinforce",
                "grow mix reinforce",
                "mix trans reinforce",
                "mix reinforce",
            ],
            ((KQ_GearItem[])[ripe, young, worn, .. tops]).Select(item =>
                string.Join(
                    ' ',
                    Enum.GetValues<KQ_SmithType>().SkipLast(1).Where(type => FindObstacle(type, item) == null)
                )
            )
        );

        IEnumerable<KQ_GearItem> Listed(KQ_InventoryType mode, KQ_GearItem? of) =>
            wearer.a_vITEMs.Cast<KQ_GearItem>().Where(item => IsListed(mode, item, of));
    }

    [Fact]
    public void Auto_equip_prefers_the_most_complete_set_then_the_best_gear_for_the_class()
    {
        foreach (
            var row in KQ_ItemData
                .a_vSpecialItemData.Where(row => Fits(row) && row.a_iSetGroup == 0)
                .DistinctBy(row => row.a_eKind)
        )
        {
            Add(row, mythology, 1);
        }
        Add(KQ_ItemData.a_vBookItemData.First(row => !Fits(row)), imperishability, 1);
        var plain = Chosen(wardrobe => wardrobe.AutoEquipBetter())!;
        Assert.All(plain, item => Assert.Equal(mythology, item.a_eGrade));
        Assert.Null(Chosen(wardrobe => wardrobe.AutoEquipGroup()));

        KQ_GearItem[] first = [Add(0, rare), Add(1, rare)],
            second = [Add(0, rare, set: 1), Add(1, rare, set: 1)];
        Add(0, rare);
        Assert.Equal([.. first, .. plain[2..]], Chosen(wardrobe => wardrobe.AutoEquipGroup()));
        second[1].a_iUpgrade = 2;
        Assert.Equal([.. second, .. plain[2..]], Chosen(wardrobe => wardrobe.AutoEquipGroup()));
        var third = Add(2, normal);
        Assert.Equal([.. first, third, .. plain[3..]], Chosen(wardrobe => wardrobe.AutoEquipGroup()));

        var ring = Add(
            KQ_ItemData.a_vBookItemData.Last(row => row.a_iSetGroup == wearer.a_vAncientForce!.a_iSetGroupID),
            normal,
            1
        );
        Assert.Equal(ring, Chosen(wardrobe => wardrobe.AutoEquipAncient())![^1]);

        KQ_ItemBase[]? Chosen(Func<AutoEquip, string?> choose) =>
            choose(new(wearer))
                ?.Split(',')
                .Select(serial => wearer.a_vITEMs.Single(item => $"{item.a_lGUID}" == serial))
                .ToArray();
    }

    private bool Fits(KQ_ItemData row) => wearer.CheckClassCode(row.a_iClassCode);

    private KQ_GearItem Add(int part, KQ_ItemGradeType grade, int level = 1, int set = 0)
    {
        int group = KQ_ItemGroupData.a_dicCategoryDATA[KQ_InfluenceType.Deva][set].a_iID;
        return Add(
            KQ_ItemData.a_vBookItemData.First(row => row.a_iSetGroup == group && (int)row.a_eEquipPartID == part),
            grade,
            level
        );
    }

    private KQ_GearItem Add(KQ_ItemData row, KQ_ItemGradeType grade, int level)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
        (item.a_lGUID, item.a_eGrade, item.a_iUpgrade) = (wearer.a_vITEMs.Count + 1, grade, level);
        wearer.AddITEM(item, false);
        return item;
    }
}
