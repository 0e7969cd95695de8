using Orvane.Dev;
using static Orvane.Game.KQ_InventoryIconType;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

/// <summary>Tests the shipped item templates and tables on a screen that stands in for the inventory.</summary>
public sealed class ItemViewTests : IDisposable
{
    private const int PlainSword = 100100;
    private const int AncientSword = 2110100;

    private readonly GameClient game = new();

    public ItemViewTests()
    {
        game.GoTo("dev_items");
        game.Step(2);
        Hero.ClearInventory();
    }

    private static KQ_CharacterDB Hero => SampleGame.Account.GetCharacterDB()!;

    private static ItemShowcase Screen => (ItemShowcase)KQ_UIBase.a_vCurrentUI!;

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(KQ_Constant.m_strItemUI)]
    [InlineData(KQ_Constant.m_strItemSmallUI)]
    [InlineData(KQ_ItemCtrl.NamedTemplate)]
    public void A_reused_item_slot_looks_like_a_new_one(string template)
    {
        var specialItem = CreateGear(AncientSword, mythology, reinforcement: 15);
        specialItem.a_bNew = true;
        specialItem.a_bLock = true;
        Hero.EquipGearAll(specialItem);
        var plainItem = CreateGear(PlainSword + 1, normal);
        var stones = new KQ_RandomResourceItem { m_eType = KQ_ResourceType.ice_halcon, m_iValue = 3 };
        Action<KQ_ItemCtrl>[] contents =
        [
            slot => slot.ResetITEM(specialItem, big, bEnableDIFF: true),
            slot => slot.ResetITEM(plainItem, small),
            slot => slot.ResetRecourceItem(KQ_ResourceType.gold, 5, bRotate: true),
            slot => slot.ResetResourceItemUI(stones),
            slot => slot.EmptyItemUI(),
        ];

        foreach (var formerContent in contents)
        {
            foreach (var content in contents)
            {
                // Change everything that a slot can show, and empty it again.
                var usedSlot = AddSlot(template);
                formerContent(usedSlot);
                usedSlot.ResetStagePrepareItem(normal, rare);
                usedSlot.SetMaterialSetEnabled(true);
                usedSlot.SetMaterialSellPrice(10);
                usedSlot.a_vAutoSell = true;
                usedSlot.ResetToEmpty();
                var newSlot = AddSlot(template);

                // Now both slots get the same content.
                content(usedSlot);
                content(newSlot);
                game.Step();

                Assert.Equal(DescribeLook(newSlot), DescribeLook(usedSlot));
            }
        }
    }

    [Theory]
    [InlineData(0, null, false)]
    [InlineData(10, "+10", false)]
    [InlineData(11, "+11", true)]
    public void An_item_slot_shows_the_reinforcement_and_from_step_11_a_frame(
        int reinforcement,
        string? expectedText,
        bool hasFrame
    )
    {
        var slot = AddSlot(KQ_Constant.m_strItemUI);

        slot.ResetITEM(CreateGear(PlainSword, rare, reinforcement), big);

        Assert.Equal(expectedText, TextOf(slot.m_vItemReinforce));
        Assert.Equal(hasFrame, slot.m_vReinforceLine!.Owner.Active);
    }

    [Fact]
    public void An_item_slot_shows_how_much_better_or_worse_an_item_is_than_the_equipped_one()
    {
        var equipped = CreateGear(PlainSword, rare);
        var worse = CreateGear(PlainSword, normal);
        var better = CreateGear(PlainSword, legend);
        Hero.EquipGEAR(equipped, KQ_GearSetType.set_0);
        var slot = AddSlot(KQ_Constant.m_strItemUI);

        slot.ResetITEM(better, big, bEnableDIFF: true);
        AssertDifference(gain: better.a_iPureMainSTAT - equipped.a_iPureMainSTAT, loss: null);

        slot.ResetITEM(worse, big, bEnableDIFF: true);
        AssertDifference(gain: null, loss: equipped.a_iPureMainSTAT - worse.a_iPureMainSTAT);

        slot.ResetITEM(equipped, big, bEnableDIFF: true);
        AssertDifference(gain: null, loss: null);

        // Some lists don't compare items.
        slot.ResetITEM(better, big, bEnableDIFF: false);
        AssertDifference(gain: null, loss: null);

        void AssertDifference(int? gain, int? loss)
        {
            Assert.Equal(gain?.ToString("N0"), TextOf(slot.m_vItemDifferValueSet![0]));
            Assert.Equal(loss?.ToString("N0"), TextOf(slot.m_vItemDifferValueSet[1]));
        }
    }

    [Fact]
    public void An_item_slot_marks_the_gear_sets_in_which_the_item_is_equipped()
    {
        var item = CreateGear(PlainSword, rare);

        // A hero has several gear sets, of which the first one is in use now.
        Hero.EquipGEAR(item, KQ_GearSetType.set_0);
        Hero.EquipGEAR(item, KQ_GearSetType.set_2);
        var slot = AddSlot(KQ_Constant.m_strItemUI);

        slot.ResetITEM(item, big);

        var marks = slot.m_vItemSlotSet!.Where(mark => mark!.Owner.Active);
        const string currentSet = "icon_key_4";
        const string otherSet = "icon_key";
        Assert.Equal([currentSet, otherSet], marks.Select(mark => mark!.SpriteName));
    }

    [Fact]
    public void An_item_slot_ignores_an_item_without_a_table_row()
    {
        var item = CreateGear(PlainSword, rare);
        var slot = AddSlot(KQ_Constant.m_strItemUI);
        slot.ResetITEM(item, big);

        // Nothing is known about this item, so the slot keeps the old one.
        slot.ResetITEM(new KQ_GearItem { a_lGUID = 77 }, big);

        Assert.Same(item, slot.a_vItem);
        Assert.Contains(game.LogLines, line => line.Contains("Item 77 has no row"));
    }

    [Fact]
    public void A_tap_selects_an_item_in_a_list_but_not_in_a_detail_window()
    {
        var item = CreateGear(PlainSword, rare);
        var slot = AddSlot(KQ_Constant.m_strItemSmallUI);
        slot.ResetITEM(item, small);

        // First, the slot is in a detail window, and then in a list.
        slot.a_eUIType = KQ_EventUIType.detailinfo;
        game.Tap(slot.Owner);
        Assert.Null(Screen.a_vTargetItem);

        slot.a_eUIType = KQ_EventUIType.itemlist;
        game.Tap(slot.Owner);
        Assert.Same(item, Screen.a_vTargetItem);

        // The tap has not marked the item for a sale.
        Assert.False(slot.GetMaterialSetEnabled());
    }

    [Fact]
    public void Every_kind_of_gear_has_its_own_icon()
    {
        // Only gear has classes that can equip it.
        var gear = KQ_GlobalChartMGR.a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item).Where(row => row.a_iClassCode != 0);

        // Items with the same icon also have the same name.
        foreach (var rowsWithSameIcon in gear.GroupBy(row => row.a_strIconSprite))
            Assert.Single(rowsWithSameIcon.DistinctBy(row => (row.a_eIconType, row.a_strNameKey)));
    }

    [Fact]
    public void Every_stat_has_its_own_icon_and_texts()
    {
        const int stats = 38;
        var icons = Enumerable.Range(0, stats).Select(stat => KQ_FormulaData.GetStatIcon((KQ_StatType)stat));
        Assert.Equal(stats, icons.Distinct().Count());

        // One text shows a current value, the other the value of the next level. Two more texts are not about stats,
        // and have no next level.
        const int otherTexts = 2;
        string[] textKeys = [.. KQ_SkillComponentBase.a_vCurrentSTATKeys.Union(KQ_SkillComponentBase.a_vNextSTATKeys)];
        Assert.Equal(2 * stats + otherTexts, textKeys.Length);
        Assert.All(textKeys, key => Assert.Contains("123", Localization.Format(key, 123)));
    }

    [Fact]
    public void Comparison_arrows_on_the_character_sheet_are_in_the_row_of_their_stat()
    {
        var hero = new HeroWithStats
        {
            [KQ_StatType.AP] = 1,
            [KQ_StatType.DP] = 5,
            [KQ_StatType.AL] = 7,
            [KQ_StatType.MS] = 1,
        };
        var otherHero = new HeroWithStats
        {
            [KQ_StatType.AP] = 1,
            [KQ_StatType.DP] = 9,
            [KQ_StatType.AL] = 2,
        };
        Screen.m_vPanels.SetActive(true);

        // The sheet has shown another hero before.
        Screen.m_vSheet.ResetCharacterInfo(Hero);
        Screen.m_vSheet.ResetCharacterInfo(hero);
        Screen.m_vSheet.ResetCompareInfoArrow(otherHero);

        AssertRow("Defence", value: "5", arrow: "icon_down");
        AssertRow("Accuracy", value: "7", arrow: "icon_up");

        // Everybody has at least 1 of each stat, which is shown as 0.
        AssertRow("Attack", value: "0", arrow: null);
        AssertRow("Move Speed", value: "0", arrow: null);
        AssertRow("Defence vs. Monsters", value: "0", arrow: null);

        // Nothing else is left of the hero that was shown before.
        Assert.Equal(5, Screen.m_vSheet.Owner.FindAll<SheetRow>().Count);

        static void AssertRow(string stat, string value, string? arrow)
        {
            var row = Screen.m_vSheet.Owner.FindAll<SheetRow>().Single(row => row.m_vName.Text == stat);
            Assert.Equal(value, row.m_vValue.Text);
            Assert.Equal(arrow, row.m_vArrow.Owner.Active ? row.m_vArrow.SpriteName : null);
        }
    }

    /// <summary>Equipped items can strengthen each other. This is called chemistry.</summary>
    [Fact]
    public void Chemistry_lines_are_thick_for_one_element_and_have_a_core_for_one_set()
    {
        // Each part of the body has a number, with which the IDs of its items end.
        const int weapon = 0;
        const int shoulder = 3;
        const int gauntlet = 5;
        const int amulet = 7;

        // The sword is of the element fire. Plain gear belongs to no set, and the IDs of its ice items are higher by
        // ten.
        const int shoulderOfSameSet = AncientSword + shoulder;
        const int gauntletOfSameElement = PlainSword + gauntlet;
        const int amuletOfOtherElement = PlainSword + 10 + amulet;
        Hero.EquipGEAR(CreateGear(AncientSword, rare));
        Hero.EquipGEAR(CreateGear(shoulderOfSameSet, rare));
        Hero.EquipGEAR(CreateGear(gauntletOfSameElement, rare));
        Hero.EquipGEAR(CreateGear(amuletOfOtherElement, rare));

        Screen.m_vLines.ResetUI();

        // Lines 0 to 2 connect the weapon with the shoulder, the gauntlet and the amulet. The core is a thin line in
        // the middle of the thick one.
        Assert.Equal([0, 1], IndexesOfShown(Screen.m_vLines.m_vThickSet));
        Assert.Equal([0], IndexesOfShown(Screen.m_vLines.m_vThinSet));

        // Each equipped part is coloured.
        Assert.Equal([weapon, shoulder, gauntlet, amulet], IndexesOfShown(Screen.m_vLines.m_vItemColorSet));

        static IEnumerable<int> IndexesOfShown(Sprite?[]? sprites) =>
            sprites!.Index().Where(sprite => sprite.Item!.Owner.Active).Select(sprite => sprite.Index);
    }

    [Fact]
    public void The_halcon_panel_shows_the_possible_upgrade_and_what_is_missing_for_the_next_one()
    {
        // Halcons are stones that raise the grade of an item. The upgrade of a common one costs 5 of them, and the next
        // upgrade costs 10.
        ShowHalcons(9);
        Assert.Equal("Common › Uncommon", TextOf(Screen.m_vMinerals.m_vPossibleGroup![0]));
        Assert.Equal("1 to the next upgrade", TextOf(Screen.m_vMinerals.m_vNeedGroup![0]));

        // A text that does not apply any more must disappear.
        ShowHalcons(0);
        Assert.Null(TextOf(Screen.m_vMinerals.m_vPossibleGroup[0]));
        Assert.Equal("5 to the next upgrade", TextOf(Screen.m_vMinerals.m_vNeedGroup[0]));

        ShowHalcons(9000);
        Assert.Equal("Mythic › Eternal", TextOf(Screen.m_vMinerals.m_vPossibleGroup[0]));
        Assert.Null(TextOf(Screen.m_vMinerals.m_vNeedGroup[0]));

        static void ShowHalcons(int count)
        {
            SampleGame.Account.SetResources(KQ_ResourceType.fire_halcon, count);
            Screen.m_vMinerals.ResetINFO();
        }
    }

    /// <summary>Returns the text of a label, or null if it is hidden.</summary>
    private static string? TextOf(Label? label) => label!.Owner.Active ? label.PlainText : null;

    private static KQ_ItemCtrl AddSlot(string template) => Screen.AddItem<KQ_ItemCtrl>(template, Screen.a_vPopupUIs)!;

    /// <summary>Lists the sprites, texts, colours and sizes of a slot.</summary>
    private static string[] DescribeLook(KQ_ItemCtrl slot) =>
        [
            .. slot
                .Owner.FindAll<Widget>()
                .Select(widget =>
                    $"{(widget as Sprite)?.SpriteName}{(widget as Label)?.Text} {widget.Colour} {widget.Size}"
                ),
        ];

    private static KQ_GearItem CreateGear(int id, KQ_ItemGradeType grade, int reinforcement = 0)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(id))!;
        item.a_eGrade = grade;
        item.a_iReinforce = reinforcement;
        item.CreateOption();
        item.UpdateSTATs();
        return item;
    }

    private sealed class HeroWithStats : KQ_CharacterDB
    {
        private readonly Dictionary<KQ_StatType, int> stats = [];

        public int this[KQ_StatType stat]
        {
            set => stats[stat] = value;
        }

        public override int GetSTAT(KQ_StatType eType) => stats.GetValueOrDefault(eType);
    }
}
