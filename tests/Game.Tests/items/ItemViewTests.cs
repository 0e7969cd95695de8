using Orvane.Dev;
using static Orvane.Game.KQ_InventoryIconType;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

/// <summary>Tests the shipped item templates and tables on a screen that stands in for the inventory.</summary>
public sealed class ItemViewTests : IDisposable
{
    private const int PlainSword = 100100;
    private const int AncientSword = 2110100;

    // The chemistry of these items with the ancient sword, which is of the element fire. Plain gear belongs to no set.
    // The IDs of its ice items are higher by ten.
    private const int ShoulderOfSameSet = AncientSword + (int)KQ_EquipPart.shoulder;
    private const int ShoulderOfSameElement = PlainSword + (int)KQ_EquipPart.shoulder;
    private const int ShoulderOfOtherElement = PlainSword + 10 + (int)KQ_EquipPart.shoulder;

    private const int StatCount = (int)KQ_StatType.Count;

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

    /// <summary>A list uses its slots again, so nothing of the former content may be left.</summary>
    [Theory]
    [InlineData(KQ_Constant.m_strItemUI)]
    [InlineData(KQ_Constant.m_strItemSmallUI)]
    [InlineData(KQ_ItemCtrl.NamedTemplate)]
    public void A_reused_item_slot_looks_like_a_new_one(string template)
    {
        // Each of these actions shows something else in a slot.
        var fillActions = CreateFillActions();
        foreach (var fillBefore in fillActions)
        {
            foreach (var fill in fillActions)
            {
                var reusedSlot = AddSlot(template);
                fillBefore(reusedSlot);
                ShowAllMarks(reusedSlot);
                reusedSlot.ResetToEmpty();
                var newSlot = AddSlot(template);

                fill(reusedSlot);
                fill(newSlot);
                game.Step();

                Assert.Equal(DescribeLook(newSlot), DescribeLook(reusedSlot));
            }
        }
    }

    [Theory]
    [InlineData(0, null, false)]
    [InlineData(10, "+10", false)]
    [InlineData(11, "+11", true)]
    public void An_item_slot_shows_the_reinforcement_of_an_item_and_above_10_also_a_frame(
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

        slot.a_eUIType = KQ_EventUIType.detailinfo;
        game.Tap(slot.Owner);
        Assert.Null(Screen.a_vTargetItem);

        slot.a_eUIType = KQ_EventUIType.itemlist;
        game.Tap(slot.Owner);
        Assert.Same(item, Screen.a_vTargetItem);
    }

    /// <summary>Only while the player sells items, a tap marks them.</summary>
    [Fact]
    public void A_tap_on_an_item_in_a_list_does_not_mark_it_for_sale()
    {
        var slot = AddSlot(KQ_Constant.m_strItemSmallUI);
        slot.ResetITEM(CreateGear(PlainSword, rare), small);
        slot.a_eUIType = KQ_EventUIType.itemlist;

        game.Tap(slot.Owner);

        bool isMarked = slot.GetMaterialSetEnabled();
        Assert.False(isMarked);
    }

    /// <summary>Otherwise, players could not tell the items apart.</summary>
    [Fact]
    public void Only_gear_with_the_same_name_and_icon_type_has_the_same_icon()
    {
        // Only gear has classes that can equip it.
        var gear = KQ_GlobalChartMGR.a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item).Where(row => row.a_iClassCode != 0);

        // The icon type stands for a class and a part of the body, such as the armour of a berserker.
        foreach (var gearWithSameIcon in gear.GroupBy(row => row.a_strIconSprite))
            Assert.Single(gearWithSameIcon.DistinctBy(row => (row.a_eIconType, row.a_strNameKey)));
    }

    [Fact]
    public void Every_stat_has_its_own_icon()
    {
        var stats = Enumerable.Range(0, StatCount).Cast<KQ_StatType>();

        Assert.Equal(StatCount, stats.Select(KQ_FormulaData.GetStatIcon).Distinct().Count());
    }

    /// <summary>The skill screen shows the value of a stat now and at the next level.</summary>
    [Fact]
    public void Every_stat_has_a_text_for_its_current_value_and_another_for_its_next_value()
    {
        var currentTexts = KQ_SkillComponentBase.a_vCurrentSTATKeys.Take(StatCount);
        var nextTexts = KQ_SkillComponentBase.a_vNextSTATKeys.Take(StatCount);

        // The union contains equal texts only once.
        string[] differentTexts = [.. currentTexts.Union(nextTexts)];
        Assert.Equal(2 * StatCount, differentTexts.Length);

        const int anyValue = 123;
        Assert.All(differentTexts, text => Assert.Contains($"{anyValue}", Localization.Format(text, anyValue)));
    }

    [Fact]
    public void The_texts_for_the_highest_level_and_the_cooldown_of_a_skill_contain_their_value()
    {
        const int anyValue = 123;

        // These two texts follow those of the stats.
        string[] texts = [.. KQ_SkillComponentBase.a_vCurrentSTATKeys.Skip(StatCount)];

        Assert.Equal(2, texts.Length);
        Assert.All(texts, text => Assert.Contains($"{anyValue}", Localization.Format(text, anyValue)));
    }

    [Fact]
    public void Arrows_on_the_character_sheet_show_where_a_hero_is_better_or_worse_than_another()
    {
        // DP is defence, and AL is accuracy.
        var hero = new HeroWithStats { [KQ_StatType.DP] = 5, [KQ_StatType.AL] = 7 };
        var otherHero = new HeroWithStats { [KQ_StatType.DP] = 9, [KQ_StatType.AL] = 2 };
        Screen.m_vPanels.SetActive(true);

        // The sheet has shown the player's own hero before. Nothing of that may disturb the arrows.
        Screen.m_vSheet.ResetCharacterInfo(Hero);

        Screen.m_vSheet.ResetCharacterInfo(hero);
        Screen.m_vSheet.ResetCompareInfoArrow(otherHero);

        AssertSheetRow("Defence", value: "5", arrow: "icon_down");
        AssertSheetRow("Accuracy", value: "7", arrow: "icon_up");
    }

    /// <summary>The game computes at least 1 for each stat, also if the hero does not have it.</summary>
    [Fact]
    public void A_stat_of_1_counts_as_0_on_the_character_sheet()
    {
        var hero = new HeroWithStats { [KQ_StatType.AP] = 1 };
        var heroWithoutStats = new HeroWithStats();
        Screen.m_vPanels.SetActive(true);

        Screen.m_vSheet.ResetCharacterInfo(hero);
        Screen.m_vSheet.ResetCompareInfoArrow(heroWithoutStats);

        AssertSheetRow("Attack", value: "0", arrow: null);
    }

    [Fact]
    public void The_character_sheet_lists_only_stats_of_the_hero_that_it_shows_now()
    {
        Screen.m_vPanels.SetActive(true);
        Screen.m_vSheet.ResetCharacterInfo(Hero);

        Screen.m_vSheet.ResetCharacterInfo(new HeroWithStats { [KQ_StatType.DP] = 5 });

        // The last stat is always listed, so that the list is never empty.
        var listedStats = Screen.m_vSheet.Owner.FindAll<SheetRow>().Select(row => row.m_vName.Text);
        Assert.Equal(["Defence", "Defence vs. Monsters"], listedStats);
    }

    /// <summary>
    /// Equipped items of the same element strengthen each other. The character sheet shows this as lines between the
    /// items.
    /// </summary>
    [Theory]
    [InlineData(ShoulderOfSameSet, true, true)]
    [InlineData(ShoulderOfSameElement, true, false)]
    [InlineData(ShoulderOfOtherElement, false, false)]
    public void A_thick_line_connects_items_of_the_same_element_and_a_thin_line_those_of_the_same_set(
        int shoulder,
        bool hasThickLine,
        bool hasThinLine
    )
    {
        const int lineFromWeaponToShoulder = 0;
        Hero.EquipGEAR(CreateGear(AncientSword, rare));
        Hero.EquipGEAR(CreateGear(shoulder, rare));

        Screen.m_vLines.ResetUI();

        Assert.Equal(hasThickLine, Screen.m_vLines.m_vThickSet![lineFromWeaponToShoulder]!.Owner.Active);
        Assert.Equal(hasThinLine, Screen.m_vLines.m_vThinSet![lineFromWeaponToShoulder]!.Owner.Active);
    }

    /// <summary>The first three lines connect the weapon with the shoulder, the gauntlet and the amulet.</summary>
    [Fact]
    public void Two_items_of_the_same_element_have_only_the_line_between_their_parts_of_the_body()
    {
        const int lineFromWeaponToGauntlet = 1;

        // Both swords are of the element fire, and so is the gauntlet that belongs to the plain one.
        const int gauntletOfSameElement = PlainSword + (int)KQ_EquipPart.gauntlet;
        Hero.EquipGEAR(CreateGear(AncientSword, rare));
        Hero.EquipGEAR(CreateGear(gauntletOfSameElement, rare));

        Screen.m_vLines.ResetUI();

        var lines = Screen.m_vLines.m_vThickSet!;
        Assert.Same(lines[lineFromWeaponToGauntlet], Assert.Single(lines, line => line!.Owner.Active));
    }

    [Fact]
    public void Parts_of_the_body_without_an_item_have_no_colour_and_no_chemistry_line()
    {
        Hero.EquipGEAR(CreateGear(AncientSword, rare));

        Screen.m_vLines.ResetUI();

        var colouredPart = Assert.Single(Screen.m_vLines.m_vItemColorSet!, part => part!.Owner.Active);
        Assert.Same(Screen.m_vLines.GetItemColorSet(KQ_EquipPart.weapon), colouredPart);
        Assert.DoesNotContain(Screen.m_vLines.m_vThickSet!, line => line!.Owner.Active);
        Assert.DoesNotContain(Screen.m_vLines.m_vThinSet!, line => line!.Owner.Active);
    }

    /// <summary>
    /// The upgrade of an item to the next grade costs halcons: 5 for a common item, and 10 for an uncommon one. Eternal
    /// is the highest grade.
    /// </summary>
    [Theory]
    [InlineData(0, null, "5 to the next upgrade")]
    [InlineData(9, "Common › Uncommon", "1 to the next upgrade")]
    [InlineData(9000, "Mythic › Eternal", null)]
    public void The_halcon_panel_shows_the_possible_upgrade_and_what_is_missing_for_the_next_one(
        int halcons,
        string? expectedPossibleUpgrade,
        string? expectedMissingHalcons
    )
    {
        // With 6 halcons, the panel shows both texts. A text that is not needed any more must disappear.
        ShowHalcons(6);

        ShowHalcons(halcons);

        Assert.Equal(expectedPossibleUpgrade, TextOf(Screen.m_vMinerals.m_vPossibleGroup![0]));
        Assert.Equal(expectedMissingHalcons, TextOf(Screen.m_vMinerals.m_vNeedGroup![0]));

        static void ShowHalcons(int count)
        {
            SampleGame.Account.SetResources(KQ_ResourceType.fire_halcon, count);
            Screen.m_vMinerals.ResetINFO();
        }
    }

    /// <summary>Returns the text of a label, or null if it is hidden.</summary>
    private static string? TextOf(Label? label) => label!.Owner.Active ? label.PlainText : null;

    private static KQ_ItemCtrl AddSlot(string template) => Screen.AddItem<KQ_ItemCtrl>(template, Screen.a_vPopupUIs)!;

    /// <summary>Returns actions that show an item, a resource or nothing in a slot.</summary>
    private static Action<KQ_ItemCtrl>[] CreateFillActions()
    {
        var specialItem = CreateGear(AncientSword, mythology, reinforcement: 15);
        specialItem.a_bNew = true;
        specialItem.a_bLock = true;
        Hero.EquipGearAll(specialItem);
        var plainItem = CreateGear(PlainSword + 1, normal);
        var stones = new KQ_RandomResourceItem { m_eType = KQ_ResourceType.ice_halcon, m_iValue = 3 };
        return
        [
            slot => slot.ResetITEM(specialItem, big, bEnableDIFF: true),
            slot => slot.ResetITEM(plainItem, small),
            slot => slot.ResetRecourceItem(KQ_ResourceType.gold, 5, bRotate: true),
            slot => slot.ResetResourceItemUI(stones),
            slot => slot.EmptyItemUI(),
        ];
    }

    /// <summary>Shows everything that a slot can show beside its content.</summary>
    private static void ShowAllMarks(KQ_ItemCtrl slot)
    {
        slot.ResetStagePrepareItem(normal, rare);
        slot.SetMaterialSetEnabled(true);
        slot.SetMaterialSellPrice(10);
        slot.a_vAutoSell = true;
    }

    private static void AssertSheetRow(string stat, string value, string? arrow)
    {
        var row = Screen.m_vSheet.Owner.FindAll<SheetRow>().Single(row => row.m_vName.Text == stat);
        Assert.Equal(value, row.m_vValue.Text);
        Assert.Equal(arrow, row.m_vArrow.Owner.Active ? row.m_vArrow.SpriteName : null);
    }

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
