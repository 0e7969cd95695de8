using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the smithy panel that uses up items to level up another one. Its buttons "take0", "take1" … select all
/// materials of one grade.
/// </summary>
public sealed class ItemLevelUpScenarios : SmithyVisit
{
    private const string Question = "Level up this item?";

    private KQ_GrowItemCtrl Panel => Screen.GrowPanel!;

    private IEnumerable<int> LevelsOfMaterials => Panel.Materials.Select(material => material.a_iUpgrade);

    [Fact]
    public void Levelling_up_takes_up_to_ten_materials_and_those_of_the_highest_level_if_the_player_wants()
    {
        var target = new BagItem(legend, Level: 3, Step: 4);
        var rareItem = new BagItem(rare, Level: 1);
        var mythicItem = new BagItem(mythology);
        var normalItems = Enumerable.Range(2, 11).Select(level => new BagItem(normal, level));
        Begin([target, rareItem, mythicItem, .. normalItems]);

        // The rare item is selected. The normal items fill the other places, from level 1 on. One of these was in the
        // bag before.
        Open("grow", target);
        Player.Picture("grow_empty");
        Player.TapItem(Item(rareItem));
        Player.Tap("take0");
        Assert.Equal([1, 1, 2, 3, 4, 5, 6, 7, 8, 9], LevelsOfMaterials);

        // There is no place for an eleventh item.
        Player.TapItem(Item(mythicItem));
        Assert.Equal(10, Panel.a_vGrowItemList.Count);
        Player.Picture("grow");

        // This button selects the materials again, from the highest level on.
        Player.Tap("levelOrder");
        Assert.Equal([12, 11, 10, 9, 8, 7, 6, 5, 4, 3], LevelsOfMaterials);
    }

    [Fact]
    public void Levelling_up_gives_the_previewed_result_and_only_fast_growth_costs_Odin()
    {
        const int PriceOfFastGrowth = 6;
        var target = new BagItem(legend, Level: 3, Step: 4);
        var mythicItem = new BagItem(mythology);
        var normalItems = Enumerable.Range(2, 11).Select(level => new BagItem(normal, level));
        Begin([target, mythicItem, .. normalItems]);
        long oldGold = Account.a_lGold;
        long oldOdin = Account.a_lOdin;

        Open("grow", target);
        Player.Tap("take0");
        string[] preview = Lines("tab_grow");
        int goldPrice = Panel.a_iRequireGrowGold;
        var usedItems = Panel.Materials.ToList();

        // The player first thinks of fast growth, but doesn't want to pay odin.
        Player.Tap("fastGrowth");
        Answer($"costs {Panel.a_iRequireGrowCash} Odin");
        Answer(Question, yes: false);

        Player.Tap("startGrowth");
        Answer(Question);
        AwaitResult("Levelled up");
        Player.Picture("grown");

        // The table of the result has one more line, at the top.
        Assert.Equal(preview, Lines("itemResult")[1..]);
        Assert.Equal(oldGold - goldPrice, Account.a_lGold);
        Assert.Equal(oldOdin, Account.a_lOdin);

        // The panel is still open, so that the player can go on with other materials.
        CloseResult();
        Assert.Equal(KQ_InventoryUI.KQ_InventoryType.grow, Screen.a_eInvenType);
        Assert.Empty(Player.ListedItems.Intersect(usedItems));

        // Fast growth costs odin instead of gold. Its button comes back only when the panel is opened again. Another
        // question warns of the valuable material.
        Player.Back();
        Player.SettleInInventory();
        Open("grow", target);
        Player.TapItem(Item(mythicItem));
        Player.Tap("fastGrowth");
        Answer($"costs {PriceOfFastGrowth} Odin");
        Answer(Question);
        Answer("higher grade");
        AwaitResult("Levelled up");
        Assert.Equal(oldGold - goldPrice, Account.a_lGold);
        Assert.Equal(oldOdin - PriceOfFastGrowth, Account.a_lOdin);
        Player.AssertInSync();
    }

    [Fact]
    public void Keyboard_focus_starts_on_the_material_grades_and_returns_to_the_item_in_the_list()
    {
        Begin([new(normal), new(rare), new(advanced), new(legend), new(normal, Level: 3), new(hero)]);
        var thirdSlot = Screen.a_vTabItemList[2].Owner;

        // Level up the third item. The focus starts on the button that selects all materials of the lowest grade.
        OpenByKeyboard("grow", Player.ListedItems[2]);
        Assert.Equal("take0", Player.FocusedControl?.Name);

        // Escape leads back to the list, where the focus is on the third item again.
        Player.Press(Key.Escape);
        Player.Wait(1);
        Assert.Equal(Screen.a_vTabItemList[2].Owner, Player.FocusedControl);
    }

    [Fact]
    public void Players_can_choose_not_to_be_asked_again_but_are_still_warned_about_valuable_materials()
    {
        var target = new BagItem(hero);
        var material = new BagItem(rare, Level: 12);
        var secondMaterial = new BagItem(rare, Level: 12);
        var valuableMaterial = new BagItem(legend);
        Begin([target, material, secondMaterial, valuableMaterial]);
        Open("grow", target);

        // Tick "Don't ask again" in the first question.
        Player.TapItem(Item(material));
        Player.Tap("startGrowth");
        Player.WaitForText(Question);
        Player.Step(15);
        Player.Tap("skipGrowth");
        Answer(Question);
        AwaitResult("Levelled up");
        CloseResult();

        // The second time, there is no question.
        Player.TapItem(Item(secondMaterial));
        Player.Tap("startGrowth");
        AwaitResult("Levelled up");
        CloseResult();

        // The third material has a higher grade than the item that it levels up.
        Player.TapItem(Item(valuableMaterial));
        Player.Tap("startGrowth");
        Player.WaitForText("higher grade");
    }

    [Fact]
    public void A_warning_appears_if_levelling_up_would_not_improve_any_stat()
    {
        const string warning = "This won't boost any stats yet.";
        var target = new BagItem(hero);
        var smallMaterial = new BagItem(normal);
        var largeMaterial = new BagItem(rare, Level: 12);
        Begin([target, smallMaterial, largeMaterial]);
        Open("grow", target);

        // The first line is the experience. The others are stats.
        string[] oldStats = Lines("tab_grow")[1..];
        Player.TapItem(Item(smallMaterial));
        Assert.Equal(oldStats, Lines("tab_grow")[1..]);
        Player.Tap("startGrowth");
        Player.WaitForText(warning);
        Player.Picture("ask_small");
        Answer(Question, yes: false);

        Player.TapItem(Item(largeMaterial));
        Assert.NotEqual(oldStats, Lines("tab_grow")[1..]);
        Player.Tap("startGrowth");
        Player.WaitForText(Question);
        Player.Picture("ask_large");
        Assert.False(Player.Shows(warning));
    }

    /// <summary>With a keyboard or gamepad, the focus stays on the items, and another key starts.</summary>
    [Theory]
    [InlineData("PadSouth", "PadWest")]
    [InlineData("Enter", "Digit3")]
    [InlineData("mouse", "mouse")]
    [InlineData("touch", "touch")]
    public void Quick_presses_select_start_and_confirm(string device, string deviceForStart)
    {
        var target = new BagItem(normal, Level: 3);
        var material = new BagItem(rare);
        Begin([target, material]);
        Open("grow", target);

        // From now on, a press counts only if the player has had time to see what it hits.
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        var slot = Screen.a_vTabItemList.Single(slot => slot.a_vItem == Item(material)).Owner;
        Player.FocusedControl = slot;

        // Select the material, start, and confirm.
        Press(device, slot);
        Press(deviceForStart, Player.Widget("startGrowth"));
        Press(device, Player.Widget("confirm"));

        // A second question warns that the item to use up is better.
        Assert.True(Player.Shows("higher grade"));
        Press(device, Player.Widget("confirm"));
        AwaitResult("Levelled up");

        void Press(string by, SceneObject control)
        {
            new Hand(Player, by, control.Get<Widget>()!.ScreenBounds.Centre).Press();
            Player.Wait(0.4f);
        }
    }

    [Theory]
    [InlineData(false, "Join a guild")]
    [InlineData(true, "Guild Weaponcraft: +2%")]
    public void The_level_up_preview_matches_the_service_up_to_the_max_level(bool inGuild, string guildBonus)
    {
        // Random items of several kinds are the materials.
        var random = new Random(5);
        int[] kinds = [100100, Sword, 100300, 2110100];
        var target = new BagItem(rare);
        var materials = Enumerable
            .Range(0, 36)
            .Select(_ => new BagItem(
                Grade: (KQ_ItemGradeType)random.Next(3),
                Level: random.Next(1, 20),
                Step: random.Next(6),
                Id: kinds[random.Next(kinds.Length)]
            ));
        Begin([target, .. materials], (hero, _) =>
        {
            if (inGuild)
                hero.JoinGuild("Dawnwatch");
        });

        Open("grow", target);

        // Not every level improves the stats of an item. The next one that does is level 3.
        Assert.Equal("Next stat boost at level 3", Player.TextOf("nextRise"));
        Assert.StartsWith(guildBonus, Player.TextOf("guildBonus"));
        Player.Picture(inGuild ? "guild" : "no_guild");

        // The panel closes when the item has reached the max level.
        while (!Screen.IsEquipMode)
        {
            foreach (var slot in Screen.a_vTabItemList.OrderBy(_ => random.Next()).Take(random.Next(1, 5)))
                slot.OnItemClick();

            // Level the item up, and compare the result with what the panel has predicted.
            LevelUpAsPreviewed(target);
        }

        Assert.Equal(20, Item(target).a_iUpgrade);
        Assert.Equal(0, Item(target).a_lEXP);
    }

    [Fact]
    public void The_level_up_preview_includes_a_guild_skill_that_was_levelled_up_meanwhile()
    {
        const int Armour = Sword + 1;
        var guildLeader = Scenario.StartInTown("Ada", level: 20, prepare: (hero, _) => hero.JoinGuild("Dawnwatch"));
        var target = new BagItem(rare, Id: Armour);
        var material = new BagItem(rare, Id: Armour);
        Begin([target, material], (hero, _) => hero.JoinGuild("Dawnwatch"));

        // The game connects to the guild's chat in the town.
        Player.GoTo("ui_castle_town01").WaitFor(() => Player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        Player.SettleInTown().GoTo("ui_scene_inventory").SettleInInventory();
        Player.Tap("armorTab");
        Player.SettleInInventory();
        Open("grow", target);
        Player.TapItem(Item(material));
        string oldBonus = Player.TextOf("guildBonus");

        // The leader levels up the guild's skill for armour.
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
        Player.WaitFor(() => Account.a_vGuild!.SkillOf(KQ_GuildSkillKind.ArmorBuff)!.a_btLevel == 1);
        Player.Step(2);

        Assert.NotEqual(oldBonus, Player.TextOf("guildBonus"));
        // The panel has noticed the new level of the skill, so its preview is right again.
        LevelUpAsPreviewed(target);
    }

    [Fact]
    public void Cleaning_up_a_full_bag_leaves_the_predicted_number_of_items()
    {
        Begin([new(advanced, Level: 5), new(advanced, Level: 8), new(normal, Level: 20)], (hero, _) =>
        {
            // Every fifth item is of a better grade.
            var sword = KQ_ItemData.GetItemData(Sword)!;
            for (int count = 0; !hero.Record.IsFullInventory(); count++)
                hero.Give(sword, count % 5 == 0 ? advanced : normal);
        });

        // Select the three lowest grades. The hero has no items of the third one.
        Player.Tap("organize");
        Player.Step(20);
        var grades = Player.Widget("grades").FindAll<KQ_OrganizeObjectItemCtrl>();
        foreach (var grade in grades[..3])
            Player.Tap(grade.Owner);
        Player.Picture("organise");
        string predictedNormal = PredictedCount(grades[0]);
        string predictedAdvanced = PredictedCount(grades[1]);
        long goldLeft = Account.a_lGold - grades.Sum(grade => grade.a_lCost);

        Player.Tap("startOrganize");
        Answer("Clean-up complete.");
        Player.SettleInInventory();

        int normalCount = Player.ListedItems.Count(item => item.a_eGrade == normal);
        int advancedCount = Player.ListedItems.Count(item => item.a_eGrade == advanced);
        Assert.Equal(predictedNormal, $"{normalCount}");
        Assert.Equal(predictedAdvanced, $"{advancedCount}");
        // Most of the normal items have been used up.
        Assert.InRange(normalCount, 2, 9);
        Assert.Equal(goldLeft, Account.a_lGold);
        Player.AssertInSync();

        static string PredictedCount(KQ_OrganizeObjectItemCtrl grade) =>
            grade.GetLabel(KQ_OrganizeObjectItemCtrl.E_LABELs.result)!.Text;
    }

    /// <summary>Uses up the selected materials, and compares the result with what the panel has shown before.</summary>
    private void LevelUpAsPreviewed(BagItem target)
    {
        long expectedGold = Account.a_lGold - Panel.a_iRequireGrowGold;
        int expectedLevel = Panel.a_vVirtualItem!.a_iUpgrade;
        long expectedExperience = Panel.a_vVirtualItem.a_lEXP;

        Screen.StartGrowth();
        AwaitResult("Levelled up");

        Assert.Equal(expectedGold, Account.a_lGold);
        Assert.Equal(expectedLevel, Item(target).a_iUpgrade);
        Assert.Equal(expectedExperience, Item(target).a_lEXP);
        CloseResult();
    }
}
