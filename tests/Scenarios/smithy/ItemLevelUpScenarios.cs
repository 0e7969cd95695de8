using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

public sealed class ItemLevelUpScenarios : SmithyVisit
{
    private const string Question = "Level up this item?";

    private KQ_GrowItemCtrl Panel => Screen.GrowPanel!;

    [Fact]
    public void Levelling_up_gives_the_previewed_result_and_only_fast_growth_costs_Odin()
    {
        Begin([
            new(legend, 3, 4),
            new(rare),
            new(mythology),
            .. Enumerable.Range(2, 11).Select(level => new Piece(normal, level)),
        ]);
        Open("grow", 0);
        Player.Picture("grow_empty");
        Player.TapItem(Item(1));
        Player.Tap("take0");
        Assert.Equal([1, .. Enumerable.Range(1, 9)], Panel.Materials.Select(item => item.a_iUpgrade));
        Player.TapItem(Item(2));
        Assert.Equal(10, Panel.a_vGrowItemList.Count);
        Player.Picture("grow");
        Player.Tap("levelOrder");
        Assert.Equal(Enumerable.Range(3, 10).Reverse(), Panel.Materials.Select(item => item.a_iUpgrade));

        var (gold, odin, price, preview) = (
            Account.a_lGold,
            Account.a_lOdin,
            Panel.a_iRequireGrowGold,
            Lines("tab_grow")
        );
        Player.Tap("fastGrowth");
        Answer($"costs {Panel.a_iRequireGrowCash} Odin");
        Answer(Question, yes: false);
        Player.Tap("startGrowth");
        Answer(Question);
        AwaitResult("Levelled up");
        Player.Picture("grown");
        Assert.Equal(preview, Lines("itemResult")[1..]);
        Assert.Equal((gold - price, odin), (Account.a_lGold, Account.a_lOdin));
        CloseResult();
        Assert.Equal((KQ_InventoryUI.KQ_InventoryType.grow, 4), (Screen.a_eInvenType, Screen.a_vTabItemList.Count));

        Player.Back();
        Player.SettleInInventory();
        Open("grow", 0);
        Player.TapItem(Item(2));
        Player.Tap("fastGrowth");
        Answer("costs 6 Odin");
        Answer(Question);
        Answer("higher grade");
        AwaitResult("Levelled up");
        Assert.Equal((gold - price, odin - 6), (Account.a_lGold, Account.a_lOdin));
        Player.AssertInSync();
    }

    [Fact]
    public void Keyboard_focus_starts_on_the_material_grades_and_returns_to_the_item_in_the_list()
    {
        Begin([new(normal), new(rare), new(advanced), new(legend), new(normal, 3), new(hero)]);
        Player.PressByKeys(Screen.a_vTabItemList[2].Owner);
        Player.Wait(1);
        Player.PressByKeys(Player.Widget("chosenItem").FindDescendant("grow")!);
        Player.Wait(1);
        Assert.Equal("take0", Player.FocusedControl?.Name);
        Player.Press(Key.Escape);
        Player.Wait(1);
        Assert.Equal(2, Screen.a_vTabItemList.FindIndex(slot => slot.Owner == Player.FocusedControl));
    }

    [Fact]
    public void Players_can_choose_not_to_be_asked_again_but_are_still_warned_about_valuable_materials()
    {
        Begin([new(hero), new(rare, 12), new(rare, 12), new(legend)]);
        Open("grow", 0);
        Player.TapItem(Item(1));
        Player.Tap("startGrowth");
        Player.WaitForText(Question);
        Player.Step(15);
        Player.Tap("skipGrowth");
        Answer(Question);
        AwaitResult("Levelled up");
        CloseResult();

        Player.TapItem(Item(2));
        Player.Tap("startGrowth");
        AwaitResult("Levelled up");
        CloseResult();

        Player.TapItem(Item(3));
        Player.Tap("startGrowth");
        Player.WaitForText("higher grade");
    }

    [Fact]
    public void A_warning_appears_if_levelling_up_would_not_improve_any_stat()
    {
        Begin([new(hero), new(normal), new(rare, 12)]);
        Open("grow", 0);
        foreach (var (material, says) in new[] { (1, "This won't boost any stats yet."), (2, "Level up this item?") })
        {
            var before = Lines("tab_grow");
            Player.TapItem(Item(material));
            Assert.Equal(material == 1, before[1..].SequenceEqual(Lines("tab_grow")[1..]));
            Player.Tap("startGrowth");
            Player.WaitForText(says);
            Player.Picture($"ask_{material}");
            Assert.Equal(material == 1, Player.Texts.Any(text => text.Contains("won't boost")));
            Answer(Question, yes: false);
        }
    }

    /// <summary>With a keyboard or gamepad, the focus stays on the items, and another key starts.</summary>
    [Theory]
    [InlineData("PadSouth", "PadWest")]
    [InlineData("Enter", "Digit3")]
    [InlineData("mouse", "mouse")]
    [InlineData("touch", "touch")]
    public void Quick_presses_select_start_and_confirm(string device, string deviceForStart)
    {
        Begin([new(normal, 3), new(rare)]);
        Open("grow", 0);
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        var rareItem = Screen.a_vTabItemList.Single(slot => slot.a_vItem == Item(1)).Owner;
        Player.FocusedControl = rareItem;

        Press(device, rareItem);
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
    public void The_level_up_preview_matches_the_service_up_to_the_max_level(bool inGuild, string bonus)
    {
        var chance = new Random(5);
        int[] rows = [100100, Sword, 100300, 2110100];
        Begin(
            [
                new(rare),
                .. Enumerable
                    .Range(0, 36)
                    .Select(_ => new Piece(
                        (KQ_ItemGradeType)chance.Next(3),
                        chance.Next(1, 20),
                        chance.Next(6),
                        rows[chance.Next(rows.Length)]
                    )),
            ],
            (hero, _) =>
            {
                if (inGuild)
                    Service.Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawnwatch");
            }
        );
        Open("grow", 0);
        Assert.Equal("Next stat boost at level 3", Player.TextOf("nextRise"));
        Assert.StartsWith(bonus, Player.TextOf("guildBonus"));
        Player.Picture(inGuild ? "guild" : "no_guild");
        while (!Screen.IsEquipMode)
        {
            foreach (var slot in Screen.a_vTabItemList.OrderBy(_ => chance.Next()).Take(chance.Next(1, 5)))
                slot.OnItemClick();
            var foreseen = (
                Account.a_lGold - Panel.a_iRequireGrowGold,
                Panel.a_vVirtualItem!.a_iUpgrade,
                Panel.a_vVirtualItem.a_lEXP
            );
            Screen.StartGrowth();
            AwaitResult("Levelled up");
            Assert.Equal(foreseen, (Account.a_lGold, Item(0).a_iUpgrade, Item(0).a_lEXP));
            CloseResult();
        }

        Assert.Equal((20, 0), (Item(0).a_iUpgrade, Item(0).a_lEXP));
    }

    [Fact]
    public void The_level_up_preview_includes_a_guild_skill_that_was_levelled_up_meanwhile()
    {
        const int Armour = Sword + 1;
        var owner = Scenario.StartInTown("Ada", 20, prepare: (hero, _) =>
            Service.Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawnwatch")
        );
        Begin([new(rare, Id: Armour), new(rare, Id: Armour)], (hero, _) =>
            Service.Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawnwatch")
        );
        Player.GoTo("ui_castle_town01").WaitFor(() => Player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        Player.SettleInTown().GoTo("ui_scene_inventory").SettleInInventory();
        Player.Tap("armorTab");
        Player.SettleInInventory();
        Open("grow", 0);
        Player.TapItem(Item(1));
        string before = Player.TextOf("guildBonus");
        owner.Run(
            owner.Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.RaiseSkill,
                owner.Account.a_vGuildPersonalInfo.a_iGuildNo,
                owner.Account.a_lSerialNO,
                0,
                (int)KQ_GuildSkillKind.ArmorBuff,
                null
            )
        );
        Player.WaitFor(() => Account.a_vGuild!.SkillOf(KQ_GuildSkillKind.ArmorBuff)!.a_btLevel == 1);
        Player.Step(2);
        Assert.NotEqual(before, Player.TextOf("guildBonus"));
        var foreseen = (Panel.a_vVirtualItem!.a_iUpgrade, Panel.a_vVirtualItem.a_lEXP);
        Screen.StartGrowth();
        AwaitResult("Levelled up");
        Assert.Equal(foreseen, (Item(0).a_iUpgrade, Item(0).a_lEXP));
    }

    [Fact]
    public void Cleaning_up_a_full_bag_leaves_the_predicted_number_of_items()
    {
        Begin([new(advanced, 5), new(advanced, 8), new(normal, 20)], (hero, ledger) =>
        {
            for (int i = 0; !hero.Record.IsFullInventory(); i++)
            {
                ledger.GrantItem(
                    hero,
                    Service.Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, i % 5 == 0 ? advanced : normal)
                );
            }
        });
        Player.Tap("organize");
        Player.Step(20);
        var rows = Player.Widget("grades").FindAll<KQ_OrganizeObjectItemCtrl>();
        rows[..3].ForEach(row => Player.Tap(row.Owner));
        Player.Picture("organise");
        var foretold = rows[..2].ConvertAll(row => row.GetLabel(KQ_OrganizeObjectItemCtrl.E_LABELs.result)!.Text);
        long goldLeft = Account.a_lGold - rows.Sum(row => row.a_lCost);

        Player.Tap("startOrganize");
        Answer("Clean-up complete.");
        Player.SettleInInventory();
        var listed = Screen.a_vTabItemList.ToLookup(slot => slot.a_vItem!.a_eGrade);
        Assert.Equal(foretold, [$"{listed[normal].Count()}", $"{listed[advanced].Count()}"]);
        Assert.Equal((goldLeft, true), (Account.a_lGold, listed[normal].Count() is > 1 and < 10));
        Player.AssertInSync();
    }
}
