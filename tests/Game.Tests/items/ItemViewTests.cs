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
        var crowded = Gear(AncientSword, mythology, step: 15);
        (crowded.a_bNew, crowded.a_bLock) = (true, true);
        Hero.EquipGearAll(crowded);
        var stones = new KQ_RandomResourceItem { m_eType = KQ_ResourceType.ice_halcon, m_iValue = 3 };
        var plain = Gear(PlainSword + 1, normal);
        Action<KQ_ItemCtrl>[] uses =
        [
            slot => slot.ResetITEM(crowded, big, true),
            slot => slot.ResetITEM(plain, small),
            slot => slot.ResetRecourceItem(KQ_ResourceType.gold, 5, bRotate: true),
            slot => slot.ResetResourceItemUI(stones),
            slot => slot.EmptyItemUI(),
        ];

        foreach (var (before, after) in uses.SelectMany(_ => uses, (one, other) => (one, other)))
        {
            var (used, fresh) = (Slot(template), Slot(template));
            before(used);
            used.ResetStagePrepareItem(normal, rare);
            used.SetMaterialSetEnabled(true);
            used.SetMaterialSellPrice(10);
            used.a_vAutoSell = true;
            used.ResetToEmpty();
            after(used);
            after(fresh);
            game.Step();
            Assert.Equal(Looks(fresh), Looks(used));
        }
    }

    [Fact]
    public void Item_slots_show_reinforcement_gear_sets_and_stat_differences()
    {
        var slot = Slot(KQ_Constant.m_strItemUI);
        foreach (
            var (step, text, framed) in ((int, string?, bool)[])
                [(11, "+11", true), (10, "+10", false), (0, null, false)]
        )
        {
            slot.ResetITEM(Gear(PlainSword, rare, step), big);
            Assert.Equal((text, framed), (Shown(slot.m_vItemReinforce), slot.m_vReinforceLine!.Owner.Active));
        }

        var (worn, worse, better) = (Gear(PlainSword, rare), Gear(PlainSword, normal), Gear(PlainSword, legend));
        Hero.EquipGEAR(worn, KQ_GearSetType.set_0);
        Hero.EquipGEAR(worn, KQ_GearSetType.set_2);
        foreach (
            var (item, compare, gain, loss) in ((KQ_GearItem, bool, int?, int?)[])
                [
                    (better, true, better.a_iPureMainSTAT - worn.a_iPureMainSTAT, null),
                    (worse, true, null, worn.a_iPureMainSTAT - worse.a_iPureMainSTAT),
                    (better, false, null, null),
                    (worn, true, null, null),
                ]
        )
        {
            slot.ResetITEM(item, big, compare);
            Assert.Equal([gain?.ToString("N0"), loss?.ToString("N0")], slot.m_vItemDifferValueSet!.Select(Shown));
        }

        Assert.Equal(
            ["icon_key_4", "icon_key"],
            slot.m_vItemSlotSet!.Where(mark => mark!.Owner.Active).Select(mark => mark!.SpriteName)
        );

        slot.ResetITEM(new KQ_GearItem { a_lGUID = 77 }, big);
        Assert.Same(worn, slot.a_vItem);
        Assert.Contains(game.LogLines, line => line.Contains("Item 77 has no row"));
    }

    [Fact]
    public void The_usage_of_an_item_slot_decides_what_a_tap_opens()
    {
        var (slot, item) = (Slot(KQ_Constant.m_strItemSmallUI), Gear(PlainSword, rare));
        slot.ResetITEM(item, small);
        foreach (
            var (usage, opened) in ((KQ_EventUIType, KQ_GearItem?)[])
                [(KQ_EventUIType.detailinfo, null), (KQ_EventUIType.itemlist, item)]
        )
        {
            slot.a_eUIType = usage;
            game.Tap(slot.Owner);
            Assert.Equal((opened, false), (Screen.a_vTargetItem, slot.GetMaterialSetEnabled()));
        }
    }

    [Fact]
    public void Every_kind_of_gear_and_every_stat_has_its_own_icon_and_text()
    {
        var items = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
            .Where(row => row.a_iClassCode != 0);
        Assert.All(items.GroupBy(row => row.a_strIconSprite), rows =>
            Assert.Single(rows.DistinctBy(row => (row.a_eIconType, row.a_strNameKey)))
        );
        Assert.Equal(
            38,
            Enumerable.Range(0, 38).Select(stat => KQ_FormulaData.GetStatIcon((KQ_StatType)stat)).Distinct().Count()
        );

        string[] keys = [.. KQ_SkillComponentBase.a_vCurrentSTATKeys.Union(KQ_SkillComponentBase.a_vNextSTATKeys)];
        Assert.Equal(78, keys.Length);
        Assert.All(keys, key => Assert.Contains("123", Localization.Format(key, 123)));
    }

    [Fact]
    public void Comparison_arrows_on_the_character_sheet_are_in_the_row_of_their_stat()
    {
        var other = new SetStats
        {
            [KQ_StatType.AP] = 1,
            [KQ_StatType.DP] = 9,
            [KQ_StatType.AL] = 2,
        };
        var shown = new SetStats
        {
            [KQ_StatType.AP] = 1,
            [KQ_StatType.DP] = 5,
            [KQ_StatType.AL] = 7,
            [KQ_StatType.MS] = 1,
        };
        Screen.m_vPanels.SetActive(true);
        Screen.m_vSheet.ResetCharacterInfo(Hero);
        Screen.m_vSheet.ResetCharacterInfo(shown);
        Screen.m_vSheet.ResetCompareInfoArrow(other);

        Assert.Equal(
            ["Attack 0 ", "Defence 5 icon_down", "Accuracy 7 icon_up", "Move Speed 0 ", "Defence vs. Monsters 0 "],
            Screen
                .m_vSheet.Owner.FindAll<SheetRow>()
                .Select(row =>
                    $"{row.m_vName.Text} {row.m_vValue.Text} "
                    + $"{(row.m_vArrow.Owner.Active ? row.m_vArrow.SpriteName : "")}"
                )
        );
    }

    [Fact]
    public void Chemistry_lines_are_thick_for_one_element_and_have_a_core_for_one_set()
    {
        // Chemistry lines 1 to 3 connect the weapon with the shoulder, the gauntlet and the amulet.
        foreach (int id in (int[])[AncientSword, AncientSword + 3, PlainSword + 5, PlainSword + 17])
            Hero.EquipGEAR(Gear(id, rare));
        Screen.m_vLines.ResetUI();

        static IEnumerable<int> Lit(Sprite?[]? sprites) =>
            sprites!.Index().Where(one => one.Item!.Owner.Active).Select(one => one.Index);
        Assert.Equal([0, 1], Lit(Screen.m_vLines.m_vThickSet));
        Assert.Equal([0], Lit(Screen.m_vLines.m_vThinSet));
        Assert.Equal([0, 3, 5, 7], Lit(Screen.m_vLines.m_vItemColorSet));
    }

    [Fact]
    public void The_mineral_panel_shows_no_outdated_numbers()
    {
        foreach (
            var (held, possible, needed) in ((int, string?, string?)[])
                [
                    (9, "Common › Uncommon", "1 to the next upgrade"),
                    (0, null, "5 to the next upgrade"),
                    (9000, "Mythic › Eternal", null),
                ]
        )
        {
            SampleGame.Account.SetResources(KQ_ResourceType.fire_halcon, held);
            Screen.m_vMinerals.ResetINFO();
            Assert.Equal(
                (possible, needed),
                (Shown(Screen.m_vMinerals.m_vPossibleGroup![0]), Shown(Screen.m_vMinerals.m_vNeedGroup![0]))
            );
        }
    }

    private static string? Shown(Label? label) => label!.Owner.Active ? label.PlainText : null;

    private static KQ_ItemCtrl Slot(string template) => Screen.AddItem<KQ_ItemCtrl>(template, Screen.a_vPopupUIs)!;

    private static string[] Looks(KQ_ItemCtrl slot) =>
        [
            .. slot
                .Owner.FindAll<Widget>()
                .Select(widget =>
                    $"{(widget as Sprite)?.SpriteName}{(widget as Label)?.Text} {widget.Colour} {widget.Size}"
                ),
        ];

    private static KQ_GearItem Gear(int id, KQ_ItemGradeType grade, int step = 0)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(id))!;
        (item.a_eGrade, item.a_iReinforce) = (grade, step);
        item.CreateOption();
        item.UpdateSTATs();
        return item;
    }

    private sealed class SetStats : KQ_CharacterDB
    {
        private readonly Dictionary<KQ_StatType, int> stats = [];

        public int this[KQ_StatType stat]
        {
            set => stats[stat] = value;
        }

        public override int GetSTAT(KQ_StatType eType) => stats.GetValueOrDefault(eType);
    }
}
