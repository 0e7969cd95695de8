using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the smithy panel that uses up items to level up another one.
/// </summary>
public sealed class ItemLevelUpScenarios : SmithyVisit
{
    private const string LevelUpQuestion = "Level up this item?";

    /// <summary>Name of the button that selects items of the lowest grade as materials.</summary>
    private const string SelectNormalItems = "take0";

    private readonly Random random = new(5);

    private KQ_GrowItemCtrl Panel => Screen.GrowPanel!;

    private IEnumerable<int> LevelsOfMaterials => Panel.Materials.Select(material => material.a_iUpgrade);

    /// <summary>Levelling up an item uses up other items, the materials.</summary>
    [Fact]
    public void Up_to_ten_materials_are_selected_beginning_with_the_lowest_or_the_highest_levels()
    {
        var target = new BagItem(Grade: legend, Level: 3);
        var rareItem = new BagItem(Grade: rare, Level: 15);
        var mythicItem = new BagItem(Grade: mythology);

        // These normal items have the levels 2 to 12. The hero already has one of level 1.
        var normalItems = Enumerable.Range(2, 11).Select(level => new BagItem(Grade: normal, Level: level));
        StartWithItems([target, rareItem, mythicItem, .. normalItems]);
        OpenSmithy(LevelUpButton, target);
        Player.Picture("grow_empty");

        // Select the rare item. The normal items of the lowest levels fill the other nine places.
        Player.TapItem(Item(rareItem));
        Player.Tap(SelectNormalItems);
        Assert.Equal([15, 1, 2, 3, 4, 5, 6, 7, 8, 9], LevelsOfMaterials);

        // There is no place for an eleventh material.
        Player.TapItem(Item(mythicItem));
        Assert.Equal(10, Panel.a_vGrowItemList.Count);
        Player.Picture("grow");

        // This button deselects everything, and selects normal items again: now those with the highest levels.
        Player.Tap("levelOrder");
        Assert.Equal([12, 11, 10, 9, 8, 7, 6, 5, 4, 3], LevelsOfMaterials);
    }

    /// <summary>Otherwise, the player would lose items that they have just decided to keep.</summary>
    [Fact]
    public void A_second_press_on_a_grade_deselects_its_items()
    {
        var target = new BagItem(Grade: legend, Level: 3);
        var rareItem = new BagItem(Grade: rare);
        StartWithItems([target, rareItem, new(normal), new(normal)]);
        OpenSmithy(LevelUpButton, target);
        Player.TapItem(Item(rareItem));

        // The first press selects all normal items, and the second one deselects them again.
        Player.Tap(SelectNormalItems);
        Player.Tap(SelectNormalItems);

        Assert.Equal(Item(rareItem), Assert.Single(Panel.Materials));
    }

    [Fact]
    public void Levelling_up_gives_the_previewed_result_and_uses_up_the_materials()
    {
        var target = new BagItem(Grade: legend, Level: 3, Reinforcement: 4);
        var normalItems = Enumerable.Range(1, 9).Select(level => new BagItem(Grade: normal, Level: level));
        StartWithItems([target, .. normalItems]);

        // With the weapon that the hero already has, there are ten materials.
        OpenSmithy(LevelUpButton, target);
        Player.Tap(SelectNormalItems);
        string[] preview = ReadChangeTable(under: "tab_grow");
        Player.Tap("startGrowth");
        AnswerMessageBox(LevelUpQuestion);
        WaitForResult("Levelled up");
        Player.Picture("grown");

        // The first line of the result is the grade, which the preview doesn't show.
        string[] result = ReadChangeTable(under: "itemResult");
        Assert.Equal(preview, result[1..]);

        // The item is still reinforced to +4.
        Assert.Equal(4, Item(target).a_iReinforce);

        // The panel is still open, although all materials are used up.
        CloseResult();
        Assert.Equal(KQ_InventoryUI.KQ_InventoryType.grow, Screen.a_eInvenType);
        Assert.Empty(Player.ListedItems);
    }

    /// <summary>There are two buttons to level up an item: the normal one, and one for fast growth.</summary>
    [Fact]
    public void Levelling_up_costs_gold_and_only_fast_growth_costs_Odin_instead()
    {
        const int OdinPerMaterial = 6;
        var target = new BagItem(Grade: legend, Level: 3);
        var normalItem = new BagItem(Grade: normal, Level: 12);
        var mythicItem = new BagItem(Grade: mythology);
        StartWithItems([target, normalItem, mythicItem]);
        long oldGold = Account.a_lGold;
        long oldOdin = Account.a_lOdin;

        // The player declines to pay odin for fast growth. The normal button costs gold.
        OpenSmithy(LevelUpButton, target);
        Player.TapItem(Item(normalItem));
        int goldPrice = Panel.a_iRequireGrowGold;
        DeclineFastGrowth($"costs {OdinPerMaterial} Odin");
        LevelUp("startGrowth", LevelUpQuestion);
        Assert.Equal(oldGold - goldPrice, Account.a_lGold);
        Assert.Equal(oldOdin, Account.a_lOdin);

        // This time, the player pays odin. One more question warns that the material is better than the target.
        CloseResultAndOpenPanelAgain(target);
        Player.TapItem(Item(mythicItem));
        LevelUp("fastGrowth", $"costs {OdinPerMaterial} Odin", LevelUpQuestion, "higher grade");
        Assert.Equal(oldGold - goldPrice, Account.a_lGold);
        Assert.Equal(oldOdin - OdinPerMaterial, Account.a_lOdin);
        Player.AssertSameDataAsService();
    }

    [Fact]
    public void After_fast_growth_has_failed_the_normal_button_still_costs_gold_and_no_Odin()
    {
        var target = new BagItem(Grade: legend, Level: 3);
        var material = new BagItem(Grade: normal, Level: 12);
        StartWithItems([target, material]);
        long oldGold = Account.a_lGold;
        long oldOdin = Account.a_lOdin;
        OpenSmithy(LevelUpButton, target);
        Player.TapItem(Item(material));
        int goldPrice = Panel.a_iRequireGrowGold;

        // The service can't be reached, and the player does not try it again.
        Scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, times: 99);
        Player.Tap("fastGrowth");
        AnswerMessageBox("costs");
        AnswerMessageBox(LevelUpQuestion);
        AnswerMessageBox("Can't connect to the server", yes: false);
        Scenario.Faults.ClearFaults();

        LevelUp("startGrowth", LevelUpQuestion);

        Assert.Equal(oldOdin, Account.a_lOdin);
        Assert.Equal(oldGold - goldPrice, Account.a_lGold);
    }

    [Fact]
    public void Keyboard_focus_starts_on_the_material_grades_and_returns_to_the_item_in_the_list()
    {
        StartWithItems([new(normal), new(rare), new(advanced), new(legend), new(normal, Level: 3), new(hero)]);

        // Open the panel for the third item. The focus starts on the button that selects all materials of the lowest
        // grade.
        OpenByKeyboard(LevelUpButton, Player.ListedItems[2]);
        Assert.Equal(SelectNormalItems, Player.FocusedControl?.Name);

        // Escape leads back to the list, where the focus is on the third item again.
        Player.Press(Key.Escape);
        Player.Wait(1);
        var thirdSlot = Screen.a_vTabItemList[2].Owner;
        Assert.Equal(thirdSlot, Player.FocusedControl);
    }

    [Fact]
    public void The_preview_shows_whether_the_materials_are_enough_to_improve_a_stat()
    {
        var target = new BagItem(Grade: ancient);
        var smallMaterial = new BagItem(Grade: normal);
        var largeMaterial = new BagItem(Grade: rare, Level: 12);
        StartWithItems([target, smallMaterial, largeMaterial]);
        OpenSmithy(LevelUpButton, target);
        Assert.Equal("Next stat boost at level 3", Player.TextOf("nextRise"));
        string[] oldStats = ReadStatsInPreview();

        // The small material gives too little experience for level 3.
        Player.TapItem(Item(smallMaterial));
        Assert.Equal(oldStats, ReadStatsInPreview());

        // With the large one, it is enough.
        Player.TapItem(Item(largeMaterial));
        Assert.NotEqual(oldStats, ReadStatsInPreview());
    }

    /// <summary>The game ignores a press that comes too soon after a change on the screen.</summary>
    /// <param name="input">Selects the material and answers the questions.</param>
    /// <param name="startInput">Starts the level-up. Keyboards and gamepads have another key for that.</param>
    [Theory]
    [InlineData("PadSouth", "PadWest")]
    [InlineData("Enter", "Digit3")]
    [InlineData("mouse", "mouse")]
    [InlineData("touch", "touch")]
    public void Presses_0_4_seconds_apart_are_slow_enough_to_level_up_an_item(string input, string startInput)
    {
        var target = new BagItem(Grade: normal, Level: 3);
        var material = new BagItem(Grade: rare);
        StartWithItems([target, material]);
        OpenSmithy(LevelUpButton, target);
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        var slot = FocusOnSlotOf(material);

        // Select the material, start, and answer the question.
        PressAndWait(input, slot);
        PressAndWait(startInput, Player.Widget("startGrowth"));
        PressAndWait(input, Player.Widget("confirm"));

        // A second question warns that the material has a higher grade than the target.
        Assert.True(Player.Shows("higher grade"));
        PressAndWait(input, Player.Widget("confirm"));
        WaitForResult("Levelled up");
    }

    /// <summary>In a guild, an item gets more experience from the same materials.</summary>
    [Theory]
    [InlineData(false, "Join a guild")]
    [InlineData(true, "Guild Weaponcraft: +2%")]
    public void Each_level_up_gives_what_the_preview_has_shown_with_and_without_a_guild(
        bool isInGuild,
        string guildBonus
    )
    {
        const int MaxLevel = 20;
        var target = new BagItem(Grade: rare);
        StartWithRandomMaterials(target, isInGuild);
        OpenSmithy(LevelUpButton, target);
        Assert.StartsWith(guildBonus, Player.TextOf("guildBonus"));
        Player.Picture(isInGuild ? "guild" : "no_guild");

        // Level the item up until it has the max level. The panel closes then.
        while (!Screen.IsEquipMode)
        {
            SelectRandomMaterials();
            LevelUpAndCompareWithPreview(target);
        }

        // At the max level, the item keeps no experience for a next one.
        Assert.Equal(MaxLevel, Item(target).a_iUpgrade);
        Assert.Equal(0, Item(target).a_lEXP);
    }

    /// <summary>
    /// A guild has a skill for each kind of item. The higher it is, the more experience members get from the same
    /// materials. This test uses the skill for armour.
    /// </summary>
    [Fact]
    public void The_open_level_up_preview_changes_when_the_guild_leader_levels_up_a_skill()
    {
        const int Armour = 100201;
        var guildLeader = Scenario.StartInTown("Ada", level: 20, prepare: (hero, _) => hero.JoinGuild("Dawnwatch"));
        var target = new BagItem(Grade: rare, Id: Armour);
        var material = new BagItem(Grade: rare, Id: Armour);
        StartWithItems([target, material], prepare: (hero, _) => hero.JoinGuild("Dawnwatch"));

        // The game connects to the guild's chat in town. Through this connection, it will learn of the new skill level.
        Player.GoTo("ui_castle_town01").WaitFor(() => Player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
        Player.ArriveInTown().GoTo("ui_scene_inventory").WaitForInventory();
        Player.Tap("armorTab");
        Player.WaitForInventory();
        OpenSmithy(LevelUpButton, target);
        Player.TapItem(Item(material));
        string oldBonus = Player.TextOf("guildBonus");

        LevelUpArmourSkill(guildLeader);
        Player.WaitFor(() => Account.a_vGuild!.SkillOf(KQ_GuildSkillKind.ArmorBuff)!.a_btLevel == 1);
        Player.Step(2);

        Assert.NotEqual(oldBonus, Player.TextOf("guildBonus"));
        LevelUpAndCompareWithPreview(target);
    }

    /// <summary>Cleaning up levels up some items, and uses up others of the same grade for that.</summary>
    [Fact]
    public void Cleaning_up_a_full_bag_costs_the_shown_gold_and_leaves_the_predicted_number_of_items()
    {
        StartWithFullBag();

        // Select the three lowest grades. The hero has no items of the third one, which must not cause an error.
        var grades = SelectGradesToCleanUp(count: 3);
        string predictedNormal = GetPredictedCount(grades[0]);
        string predictedAdvanced = GetPredictedCount(grades[1]);
        long price = grades.Sum(grade => grade.a_lCost);
        long oldGold = Account.a_lGold;
        int oldNormalItems = CountItems(normal);

        Player.Tap("startOrganize");
        AnswerMessageBox("Clean-up complete.");
        Player.WaitForInventory();

        Assert.Equal(predictedNormal, $"{CountItems(normal)}");
        Assert.Equal(predictedAdvanced, $"{CountItems(advanced)}");
        Assert.Equal(oldGold - price, Account.a_lGold);

        // The clean-up has really made room: the bag was full of normal items, and most of them are gone.
        Assert.InRange(CountItems(normal), 2, oldNormalItems / 2);
        Player.AssertSameDataAsService();

        // The next clean-up begins without any grades.
        Assert.DoesNotContain(SelectGradesToCleanUp(count: 0), grade => grade.IsCheck);
    }

    /// <summary>Presses the button for fast growth, agrees to its price, and then declines to level up.</summary>
    private void DeclineFastGrowth(string priceQuestion)
    {
        Player.Tap("fastGrowth");
        AnswerMessageBox(priceQuestion);
        AnswerMessageBox(LevelUpQuestion, yes: false);
    }

    /// <summary>Presses a button that levels up the item, and answers these questions with yes.</summary>
    private void LevelUp(string button, params string[] questions)
    {
        Player.Tap(button);
        foreach (string question in questions)
            AnswerMessageBox(question);
        WaitForResult("Levelled up");
    }

    /// <summary>After a result, the button for fast growth is hidden until the panel opens again.</summary>
    private void CloseResultAndOpenPanelAgain(BagItem target)
    {
        CloseResult();
        Player.PressEscape();
        Player.WaitForInventory();
        OpenSmithy(LevelUpButton, target);
    }

    /// <summary>Returns the lines of the panel without the first one, which is the level.</summary>
    private string[] ReadStatsInPreview() => ReadChangeTable(under: "tab_grow")[1..];

    /// <summary>Moves the keyboard focus to an item in the list, and returns its slot.</summary>
    private SceneObject FocusOnSlotOf(BagItem item)
    {
        var slot = Screen.a_vTabItemList.Single(slot => slot.a_vItem == Item(item)).Owner;
        Player.FocusedControl = slot;
        return slot;
    }

    /// <summary>Presses a key, or clicks or touches the control.</summary>
    private void PressAndWait(string keyOrPointer, SceneObject control)
    {
        new Hand(Player, keyOrPointer, control.Get<Widget>()!.ScreenBounds.Centre).Press();
        Player.Wait(0.4f);
    }

    /// <summary>Starts with the item and 36 random weapons.</summary>
    private void StartWithRandomMaterials(BagItem target, bool isInGuild) =>
        StartWithItems([target, .. CreateRandomWeapons(36)], prepare: (hero, _) =>
        {
            if (isInGuild)
                hero.JoinGuild("Dawnwatch");
        });

    private void SelectRandomMaterials()
    {
        int materialCount = random.Next(1, 5);
        foreach (var slot in Screen.a_vTabItemList.OrderBy(_ => random.Next()).Take(materialCount))
            slot.OnItemClick();
    }

    /// <summary>Fills the bag with normal items, of which every fifth is of the next grade.</summary>
    private void StartWithFullBag() =>
        StartWithItems([new(advanced, Level: 5), new(advanced, Level: 8), new(normal, Level: 20)], prepare: (hero, _) =>
        {
            var sword = KQ_ItemData.GetItemData(Sword)!;
            for (int count = 0; !hero.Record.IsFullInventory(); count++)
                hero.Give(sword, count % 5 == 0 ? advanced : normal);
        });

    /// <summary>Opens the panel for cleaning up, and selects the lowest grades. Returns all grades.</summary>
    private List<KQ_OrganizeObjectItemCtrl> SelectGradesToCleanUp(int count)
    {
        Player.Tap("organize");
        Player.Step(20);
        var grades = Player.Widget("grades").FindAll<KQ_OrganizeObjectItemCtrl>();
        foreach (var grade in grades[..count])
            Player.Tap(grade.Owner);
        Player.Picture("organise");
        return grades;
    }

    /// <summary>Returns how many items of this grade the panel expects to be left.</summary>
    private static string GetPredictedCount(KQ_OrganizeObjectItemCtrl grade) =>
        grade.GetLabel(KQ_OrganizeObjectItemCtrl.E_LABELs.result)!.Text;

    private int CountItems(KQ_ItemGradeType grade) => Player.ListedItems.Count(item => item.a_eGrade == grade);

    private static void LevelUpArmourSkill(Player guildLeader) =>
        guildLeader.Run(
            guildLeader.Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.RaiseSkill,
                guildLeader.Account.a_vGuildPersonalInfo.a_iGuildNo,
                guildLeader.Account.a_lSerialNO,
                btGrade: 0,
                iSkillID: (int)KQ_GuildSkillKind.ArmorBuff,
                vResult: null
            )
        );

    private BagItem[] CreateRandomWeapons(int count)
    {
        int[] weapons = [100100, Sword, 100300, 2110100];
        return
        [
            .. Enumerable
                .Range(0, count)
                .Select(_ => new BagItem(
                    Grade: (KQ_ItemGradeType)random.Next(3),
                    Level: random.Next(1, 20),
                    Reinforcement: random.Next(6),
                    Id: weapons[random.Next(weapons.Length)]
                )),
        ];
    }

    /// <summary>Uses up the selected materials, and compares the result with what the panel has shown before.</summary>
    private void LevelUpAndCompareWithPreview(BagItem target)
    {
        long expectedGold = Account.a_lGold - Panel.a_iRequireGrowGold;
        int expectedLevel = Panel.a_vVirtualItem!.a_iUpgrade;
        long expectedExperience = Panel.a_vVirtualItem.a_lEXP;

        Screen.StartGrowth();
        WaitForResult("Levelled up");

        Assert.Equal(expectedGold, Account.a_lGold);
        Assert.Equal(expectedLevel, Item(target).a_iUpgrade);
        Assert.Equal(expectedExperience, Item(target).a_lEXP);
        CloseResult();
    }
}
