using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the smithy: combining two items ("mix"), upgrading to the next grade ("advance"), raising the max level
/// ("transcend"), reinforcing, and moving bonus stats.
/// </summary>
public sealed class SmithyScenarios : SmithyVisit
{
    private const KQ_ResourceType StandardTicket = ticket_C;
    private const KQ_ResourceType GreaterTicket = ticket_B;
    private const KQ_ResourceType PremiumTicket = ticket_P;

    /// <summary>What the three buttons of the reinforcement panel look like: standard, premium and reforge.</summary>
    private string[] ReinforceButtonStyles => Array.ConvertAll(Screen.ReinforcePanel!.m_vStarts, start => start.Style!);

    private string[] ReinforceChances => Array.ConvertAll(Screen.ReinforcePanel!.m_vChances, label => label.PlainText);

    [Fact]
    public void Two_items_are_combined_into_one_of_the_next_grade()
    {
        var first = new BagItem(hero, Level: 20);
        var second = new BagItem(hero, Level: 20);
        Begin([first, second]);

        Open("mix", first);
        Player.Picture("mix_empty");
        Player.TapItem(Item(second));
        Player.Picture("mix");
        Player.Tap("startMix");
        AwaitResult("Combined");
        Player.Picture("mixed");

        // The first row of the result names the new grade.
        Assert.Equal("Grade:  > Ancient", Lines("mixResult")[0]);
        CloseResult();

        Assert.True(Screen.IsEquipMode);
        Assert.False(Has(first));
        Assert.False(Has(second));
        Assert.Contains(Player.ListedItems, item => item.a_eGrade == ancient);

        // The player has just seen the new item, so nothing points to it.
        Assert.False(Account.GetCharacterDB()!.a_bNewItem);
        Player.AssertInSync();
    }

    [Fact]
    public void An_upgraded_item_has_the_next_grade_starts_at_level_1_and_keeps_its_reinforcement()
    {
        const int PriceInStones = 10;

        // The item has the highest level of its grade, and is reinforced to +3.
        var item = new BagItem(advanced, Level: 20, Step: 3);
        Begin([item]);

        Open("advance", item);
        Player.Picture("advance");
        string[] preview = Lines("tab_advancement");
        long oldStones = Account.GetResources(fire_halcon);
        Player.Tap("startAdvance");
        AwaitResult("Upgraded");
        Player.Picture("advanced");

        Assert.Equal(preview, Lines("itemResult"));
        Assert.Equal(rare, Item(item).a_eGrade);
        Assert.Equal(1, Item(item).a_iUpgrade);
        Assert.Equal(3, Item(item).a_iReinforce);
        Assert.Equal(oldStones - PriceInStones, Account.GetResources(fire_halcon));
        CloseResult();
        Player.AssertInSync();
    }

    [Fact]
    public void Transcending_an_item_raises_its_max_level()
    {
        var item = new BagItem(imperishability, Level: 20);
        var material = new BagItem(imperishability);
        Begin([item, material]);

        Open("transcend", item);
        Player.TapItem(Item(material));
        Player.Picture("transcend");
        Player.Tap("startTranscend");
        AwaitResult("Transcended");
        Player.Picture("transcended");

        // The result window names the change in a table. It also shows the old and the new values beside the two
        // pictures of the item.
        Assert.Equal(["Max level: 20 > 22", "Transcendence: 0/10 > 1/10"], Lines("transcendResult")[..2]);
        var result = Scenes.FindAll<KQ_ItemResultCtrl>().Single(one => one.a_vAfterItem != null);
        var textsBesidePictures = Enum.GetValues<KQ_ItemResultCtrl.KQ_TransecendTextType>()
            .Select(type => result.GetTransecendText(type)!.Text);
        Assert.Equal(["20", "0/10", "22", "1/10"], textsBesidePictures);

        Player.Back();
        Player.SettleInInventory();
        Assert.True(Screen.IsEquipMode);
        Assert.Equal(22, Item(item).a_iMaxUpgrade);
        Player.AssertInSync();
    }

    [Fact]
    public void Another_reinforcement_type_can_be_selected_as_soon_as_a_success_has_been_shown()
    {
        var item = new BagItem(legend, Level: 10);
        BeginWithTickets(item);

        // The player has ticked "Don't ask again" for both ways.
        KQ_ResMGR.a_inst.a_btReinforce_Normal = 1;
        KQ_ResMGR.a_inst.a_btReinforce_Premium = 1;
        Open("reinforce", item);

        // Use the standard way.
        Player.PressByKeys(Player.Widget("reinforceNormal").Find<Button>()!.Owner, Key.PadSouth);
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
        Player.WaitFor(() => Player.CanTap("reinforceNormal"));

        // The premium way is the next button on the left.
        Player.Press(Key.PadLeft);
        Player.Press(Key.PadSouth);
        // Each way has cost one of the twenty tickets.
        Player.WaitFor(() => Account.GetResources(PremiumTicket) == 19);
        Assert.Equal(19, Account.GetResources(StandardTicket));
    }

    [Fact]
    public void A_gamepad_can_do_all_smithy_work_and_the_focus_moves_to_the_next_step()
    {
        var firstOfPair = new BagItem(hero, Level: 20);
        var secondOfPair = new BagItem(hero, Level: 20);
        var upgradable = new BagItem(advanced, Level: 20, Step: 3);
        var transcendable = new BagItem(imperishability, Level: 20);
        var material = new BagItem(imperishability);
        Begin([firstOfPair, secondOfPair, upgradable, transcendable, material]);

        // The first press only shows the focus.
        Player.Press(Key.PadDown);

        // Combine two items.
        PressItem(firstOfPair, leadsTo: "equip");
        PressButton("mix", leadsTo: "an item");
        PressItem(secondOfPair, leadsTo: "startMix");
        PressButton("startMix", leadsTo: "done");
        PressButton("done", leadsTo: "equip");

        // Upgrade an item.
        PressItem(upgradable, leadsTo: "advance");
        PressButton("advance", leadsTo: "startAdvance");
        PressButton("startAdvance", leadsTo: "done");
        PressButton("done", leadsTo: "grow");

        // Transcend an item.
        PressItem(transcendable, leadsTo: "equip");
        PressButton("transcend", leadsTo: "an item");
        PressItem(material, leadsTo: "an item");
        PressButton("startTranscend", leadsTo: "done");

        void PressItem(BagItem item, string leadsTo) =>
            Press(Screen.a_vTabItemList.Single(slot => slot.a_vItem == Item(item)).Owner, leadsTo);

        void PressButton(string button, string leadsTo) => Press(Player.Widget(button), leadsTo);

        void Press(SceneObject target, string leadsTo)
        {
            // The D-pad must lead to the target, or to a button inside it.
            var reachable = Player.Around(Player.FocusedControl!).FirstOrDefault(control => control.IsInside(target));
            Assert.True(reachable != null, $"The D-pad does not lead from {Player.FocusedControl} to {target}");
            Player.PressByKeys(reachable!, Key.PadSouth);
            Player.Wait(0.7f);
            Player.WaitFor(() => Player.FocusedControl != null);
            Assert.Equal(leadsTo, NameOf(Player.FocusedControl!));
        }

        static string NameOf(SceneObject control)
        {
            if (control.Get<KQ_ItemCtrl>().Exists())
                return "an item";
            return control.Name == "button" ? control.Parent!.Name : control.Name;
        }
    }

    [Theory]
    [InlineData("mix", hero, "Combined")]
    [InlineData("transcend", imperishability, "Transcended")]
    public void The_focus_starts_on_the_first_material_and_a_locked_material_shows_a_message(
        string work,
        KQ_ItemGradeType grade,
        string resultTitle
    )
    {
        Begin([new(grade, Level: 20), new(grade, Level: 20), new(grade, Level: 20), new(grade, Level: 20)]);

        // The other three items are listed as materials.
        OpenByKeyboard(work, FindTarget());
        Assert.Equal(3, Screen.a_vTabItemList.Count);
        Assert.Equal(Screen.a_vTabItemList[0].Owner, Player.FocusedControl);

        // Enter selects the first one, and 3 starts.
        Player.Press(Key.Enter, Key.Digit3);
        AwaitResult(resultTitle);
        CloseResult();

        // Lock all other items. Then there is no material for the next target.
        var nextTarget = FindTarget();
        foreach (var item in Player.ListedItems)
            item.a_bLock = item != nextTarget;
        OpenByKeyboard(work, nextTarget);
        Assert.Empty(Screen.a_vTabItemList);
        Player.WaitForText("is locked");

        KQ_GearItem FindTarget() =>
            Player.ListedItems.FindLast(item => item.a_eGrade == grade && item.a_iTranscendence == 0)!;
    }

    [Fact]
    public void Where_combining_can_fail_players_can_pay_Odin_to_be_safe()
    {
        const int PriceOfSafety = 20;
        var first = new BagItem(hero, Level: 20);
        var second = new BagItem(hero, Level: 20);
        Begin([first, second]);
        Open("mix", first);
        Player.TapItem(Item(second));
        Assert.Null(Player.Find("safe"));

        // There is a version of the game in which combining can fail.
        var panel = Screen.MixPanel!;
        panel.isGLOBAL = true;
        panel.ResetUI();
        Assert.True(Player.Shows("Chance: 90%"));

        // The player pays for a safe result.
        Player.Step();
        Player.Tap("safe");
        Player.Picture("safe_mix");
        Assert.Equal("Chance: 100%", Player.TextOf("tab_mix/rate"));
        Assert.Equal($"{PriceOfSafety}", Player.TextOf("safeCost"));

        // This is the request of the version in which combining can fail.
        long oldOdin = Account.a_lOdin;
        Screen.StartWithInputLocked(
            Account.DoAPI_ITEM_RATE_MIX(Item(first).a_lGUID, Item(second).a_lGUID, panel.isSafeMix)
        );
        AwaitResult("Combined");
        Assert.True(KQ_MixItemCtrl.a_IsSuccess);
        Assert.Equal(oldOdin - PriceOfSafety, Account.a_lOdin);
    }

    [Fact]
    public void A_guild_symbol_sometimes_appears_over_an_item_to_be_reinforced_and_the_result_compares_two_steps()
    {
        var item = new BagItem(legend, Step: 5);
        Begin([item]);
        Open("reinforce", item);
        Screen.CloseChattingCTRL();

        // After some time, a guild symbol appears. It means nothing, but players like to read something into it. The
        // game never chooses the last symbol.
        var symbol = Screen.ReinforcePanel!.m_vHiddenMark;
        Player.WaitFor(() => symbol.Owner.Active, frames: 20_000);
        Player.Picture("omen");
        var guildSymbols = KQ_GuildChartDataMgr.m_dicSymbolDATA[KQ_GuildSymbolPartType.Mark];
        Assert.Contains(guildSymbols.SkipLast(1).Cast<KQ_GuildSymbolMarkData>(), guildSymbol =>
            guildSymbol.a_strMarkSpriteName == symbol.SpriteName
        );

        // Let the game show the result as if the item had just become +5. The result compares this step with +4.
        Screen.ReinforcePanel.OnItemReinforceFinished();
        AwaitResult("Reinforced");
        int attackBefore = Item(item).GetItemVirtualSTAT(KQ_StatType.AP, legend, iUpgrade: 1, iReinforce: 4);
        int attackAfter = Item(item).GetItemVirtualSTAT(KQ_StatType.AP, legend, iUpgrade: 1, iReinforce: 5);
        Assert.Contains($"Attack: {attackBefore:N0} > {attackAfter:N0}", Lines("itemResult"));
    }

    [Fact]
    public void Combining_without_a_matching_item_says_what_is_missing()
    {
        var item = new BagItem(mythology, Level: 20);
        Begin([item]);
        Open("mix", item);
        Assert.True(Player.Shows("No other matching level 20 item"));
    }

    [Fact]
    public void Missing_stones_for_an_upgrade_are_counted_and_lead_to_the_shop()
    {
        const int missingStones = 170;
        const string hint = "170 more needed";
        var item = new BagItem(mythology, Level: 20);
        Begin([item]);
        Open("advance", item);
        Assert.True(Player.Shows(hint));
        Assert.Null(Player.Find("startAdvance"));
        Player.Picture("advance_short");

        // The open panel notices when the player gets the stones.
        Account.AddResources(fire_halcon, missingStones);
        Player.Step(2);
        Player.WaitFor(() => Player.CanTap("startAdvance") && !Player.Shows(hint), frames: 10);

        // Without these stones, the panel offers the way to the shop again.
        Account.AddResources(fire_halcon, -missingStones);
        Player.Step(2);
        Player.Tap("buyStones");
        Answer("Go to the shop?");
        Player.WaitFor(() => Player.ScenesSeen[^1] == "ui_scene_shop", Player.FramesToAScene);
    }

    [Fact]
    public void A_reinforcement_says_up_front_if_the_grade_of_the_item_is_too_low()
    {
        var item = new BagItem(normal);
        Begin([item]);
        Open("reinforce", item);
        Player.Picture("barred");

        // The three ways are standard, premium and reforge. None of them is possible now.
        Assert.Equal(["-", "100%", "-"], ReinforceChances);
        Assert.Equal(["barred", "barred", "barred"], ReinforceButtonStyles);
        Assert.True(Player.Shows("Requires Epic grade or higher."));
        Assert.True(Player.Shows("You can only reforge reinforced items."));

        Player.Press(Key.Enter);
        Player.WaitForText("Requires Epic grade or higher.\nEach transcendence counts as one extra grade.");

        // The open window must update when the player receives a ticket, for example by mail. Then it says what the
        // ticket is good for.
        Assert.True(Player.Shows("Not enough Premium Reinforcement Tickets."));
        Account.SetResources(PremiumTicket, 1);
        Player.WaitForText("Double the chance.", frames: 3);
        Assert.Equal(["barred", "secondary", "barred"], ReinforceButtonStyles);
    }

    [Fact]
    public void A_reinforcement_says_up_front_if_tickets_are_missing()
    {
        var item = new BagItem(hero);
        Begin([item]);
        Open("reinforce", item);
        Assert.Equal("Not enough Reinforcement Tickets.", Screen.ReinforcePanel!.m_vRisks[0].PlainText);

        // The open window must update when the player receives tickets.
        Account.SetResources(StandardTicket, 1);
        Account.SetResources(PremiumTicket, 1);
        Player.WaitFor(() => ReinforceButtonStyles is ["primary", "secondary", "barred"], 3);

        // Only reforging is still impossible, because the item is not reinforced yet.
        Assert.Equal(["100%", "100%", "-"], ReinforceChances);
        Account.SetResources(PremiumTicket, 4321);
        Player.WaitForText("4,321", frames: 3);
    }

    [Fact]
    public void Steps_that_need_premium_reinforcement_do_not_ask_for_a_higher_grade_or_standard_tickets()
    {
        // The next step is +18, which only premium reinforcement can reach. A higher grade or standard tickets would
        // not help.
        var item = new BagItem(legend, Level: 10, Step: 17);
        Begin([item]);
        Open("reinforce", item);

        // The player has no standard tickets either, but the panel names the reason that matters.
        Assert.True(Player.Shows("Only premium reinforcement can go this high."));
    }

    [Fact]
    public void Items_can_be_reinforced_with_standard_or_premium_tickets_and_reforged()
    {
        var item = new BagItem(legend, Level: 10);
        BeginWithTickets(item);
        Open("reinforce", item);

        // An item that is not reinforced can't be reforged.
        Player.Tap("reinforceBack");
        Player.WaitForText("You can only reforge");
        Player.WaitFor(() => Player.CanTap("reinforceNormal"));

        // Reinforce it. The player ticks "Don't ask again" in the question.
        Player.Tap("reinforceNormal");
        Player.WaitForText("Reinforce this item?");
        Player.Step(15);
        Player.Picture("ask");
        Player.Tap(Screen.a_vPopupUIs!.Find<KQ_MessageBoxCtrl>()!.m_vDoNotSeeAgain![0]!.Find<Button>()!.Owner);
        Answer("Reinforce this item?");
        Player.WaitFor(() => Screen.a_vReinforceDirectCtrl != null);
        Player.Picture("numbers");
        Player.Picture("real_number");
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
        Player.Picture("reinforced");
        Assert.Equal(1, Item(item).a_iReinforce);
        Assert.Equal("+1", Screen.ReinforcePanel!.m_vGradeLabel.PlainText);

        // The second time, the standard way starts without a question. The second step costs two standard tickets and a
        // greater one.
        TryToReinforce("reinforceNormal", question: null);
        Assert.Equal(20 - 1 - 2, Account.GetResources(StandardTicket));
        Assert.Equal(20 - 1, Account.GetResources(GreaterTicket));
        Assert.Equal(20, Account.GetResources(PremiumTicket));

        // The premium way asks a question of its own, and costs only a premium ticket.
        TryToReinforce("reinforcePremium", "Reinforce this item?");

        // The standard attempt may have failed, but the premium one always succeeds at this step.
        Assert.InRange(Item(item).a_iReinforce, 2, 3);
        Player.Picture("reinforce");
        TryToReinforce("reinforceBack", "Reforge this item?");
        Assert.Equal(20 - 1 - 2, Account.GetResources(StandardTicket));
        Assert.Equal(20 - 1, Account.GetResources(GreaterTicket));
        Assert.Equal(20 - 1 - 1, Account.GetResources(PremiumTicket));
        Player.AssertInSync();

        void TryToReinforce(string button, string? question)
        {
            Player.WaitFor(() => !Screen.a_vDirectValueCtrl.Exists());
            Player.Tap(button);
            if (question != null)
                Answer(question);
            Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
        }
    }

    [Fact]
    public void The_reinforcement_panel_explains_the_chances_and_has_a_chat_that_closes_with_it()
    {
        var item = new BagItem(legend, Level: 10, Step: 1);
        BeginWithTickets(item);
        Open("reinforce", item);
        Assert.True(Player.CanTap("popup_chat/send"));

        // One button opens a table of the chances, and another one explains how reinforcing works.
        Player.Tap("rates");
        Player.Picture("rates");
        Player.WaitForText("95%");
        Player.Back();
        Player.WaitAndTap("odds");
        Player.Picture("how_it_works");
        Player.Back();

        // Begin a whisper in the chat, and leave the panel.
        Player.WaitFor(() => Player.CanTap("rates"));
        Player.WaitAndTap("whisperTab");
        Player.WaitAndTap("newWhisper");
        Player.Tap("tab_reinforce/leave");
        Player.SettleInInventory();
        Assert.Null(Player.Find("popup_chat"));
    }

    [Fact]
    public void Do_not_ask_again_is_asked_once_more_when_a_failure_costs_a_reinforcement_level()
    {
        // From +10 on, an item loses a level if its reinforcement fails. This one is +12.
        var item = new BagItem(legend, Level: 10, Step: 12);
        BeginWithTickets(item);
        Open("reinforce", item);

        // The player has ticked "Don't ask again" for an item that could not lose a level.
        KQ_ResMGR.a_inst.a_btReinforce_Normal = 1;

        Player.Tap("reinforceNormal");
        Player.WaitForText("you also lose one reinforcement level");
        Player.Picture("risk");
        Answer("Reinforce this item?");
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
        Player.WaitFor(() => !Screen.a_vDirectValueCtrl.Exists());

        // The next attempt starts without a question.
        Player.Tap("reinforceNormal");
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
    }

    [Fact]
    public void Back_from_the_shop_leads_to_the_item_that_needs_tickets()
    {
        var item = new BagItem(legend, Level: 10);
        var other = new BagItem(legend, Level: 10);

        // The other item is equal, so the test notices if the game returns to the wrong one.
        Begin([other, item]);
        Open("reinforce", item);

        // Go to the shop for tickets, and come back.
        Player.GoTo(KQ_Constant.m_strSceneShop).SettleInShop();

        Player.Back();
        Player.RunTo("ui_scene_inventory");
        Player.WaitFor(() => Player.CanTap("reinforceNormal"));
        Assert.Equal(Item(item), Screen.ReinforcePanel!.a_vItem);
    }

    [Fact]
    public void Only_items_of_a_high_grade_can_give_a_bonus_stat_away()
    {
        var target = new BagItem(imperishability);
        var ancientItem = new BagItem(ancient);
        Begin([target, ancientItem]);

        // Select the target first, and then an item that can't be the material.
        Player.Tap("optionChange");
        Player.SettleInInventory().TapItem(Item(target)).TapItem(Item(ancientItem));
        Player.WaitForText("must be Eternal or better");

        // The player can take the target back and select another one.
        Player.WaitAndTap("baseBack");
        Player.TapItem(Item(ancientItem));
        Player.WaitFor(() => Player.CanTap("baseBack"));
    }

    [Fact]
    public void Moving_a_bonus_stat_uses_up_the_material_even_if_it_fails()
    {
        var target = new BagItem(imperishability);
        var materials = Enumerable.Range(0, 11).Select(_ => new BagItem(imperishability)).ToArray();
        Begin([target, .. materials], (_, ledger) => ledger.Pay(odin, 5000));
        Player.Tap("optionChange");
        Player.SettleInInventory();

        // Use up one material after the other, until one attempt has succeeded and one has failed.
        bool hasSucceeded = false;
        bool hasFailed = false;
        foreach (var material in materials)
        {
            if (hasSucceeded && hasFailed)
                break;

            // Choose the second bonus stat of the material.
            Player.TapItem(Item(target)).TapItem(Item(material));
            Player.Tap("material1");
            Player.Picture("option");
            var (stat, option) = Item(material).a_dicItemOptions.GetAt(1);
            string targetBefore = Item(target).ToJSON()!.ToString();
            string preview = Player.TextOf("bubble");

            Player.Tap("startTransfer");
            Answer("for 180 Odin");
            Player.WaitFor(() => Player.CanTap("done"));
            Player.Step(20);
            if (Player.Shows("Bonus moved"))
            {
                hasSucceeded = true;
                Player.Picture("moved");
                var movedOption = Item(target).a_dicItemOptions[stat];
                Assert.Equal(option.a_fOptionRating, movedOption.a_fOptionRating);
                Assert.Equal(preview, $"New value: {movedOption.GetSTAT(stat):N0}");
            }
            else
            {
                hasFailed = true;
                Player.Picture("not_moved");
                Assert.Equal(targetBefore, Item(target).ToJSON()!.ToString());
            }

            CloseResult();
            Assert.False(Has(material));
            Assert.DoesNotContain(Player.ListedItems, item => item.a_lGUID == material.Serial);
        }

        Assert.True(hasSucceeded && hasFailed);
        Player.AssertInSync();
    }

    [Fact]
    public void A_moved_bonus_stat_takes_a_free_slot_and_replacing_another_shows_a_warning()
    {
        const string warningWords = "replaces";
        var target = new BagItem(ancient);
        var material = new BagItem(ancient);
        Begin([target, material], (hero, ledger) =>
        {
            ledger.Pay(odin, 5000);

            // Both items have the same first stat. Only the material has a second one.
            var targetItem = hero.Record.a_vITEMs.Single(item => item.a_lGUID == target.Serial);
            var materialItem = hero.Record.a_vITEMs.Single(item => item.a_lGUID == material.Serial);
            materialItem.a_dicItemOptions.Clear();
            foreach (var option in targetItem.a_dicItemOptions.Values)
                Smithing.SetOption(materialItem, int.MaxValue, option);
            while (targetItem.a_dicItemOptions.Count > 1)
                targetItem.a_dicItemOptions.RemoveAt(1);
            hero.Save();
        });
        Player.Tap("optionChange");
        Player.SettleInInventory().TapItem(Item(target)).TapItem(Item(material));

        // The target's second slot is free. The material has no third stat.
        Assert.True(Player.CanTap("base1"));
        Assert.False(Player.CanTap("material2"));

        // The material's first stat can only replace the same stat.
        string replacedStat = Player.TextOf("base0");
        AssertQuestion(slot: "base0", movedStat: "material0", warning: $"{warningWords} {replacedStat}");

        // The second stat goes to the free slot.
        Player.Tap("material1");
        AssertQuestion(slot: "base1", movedStat: "material1", warning: null);

        // The player selects the first slot again.
        Player.Tap("base0");
        AssertQuestion(slot: "base0", movedStat: "material0", warning: $"{warningWords} {replacedStat}");

        void AssertQuestion(string slot, string movedStat, string? warning)
        {
            Player.Step();
            Assert.True(Player.Widget(slot).Find<Button>()!.Chosen);
            Player.Tap("startTransfer");
            Player.WaitForText("for 60 Odin");
            Player.Step(15);
            Player.Picture($"ask_{slot}_{warning != null}");

            string question = Player.Texts.Single(text => text.Contains("for 60 Odin"));
            Assert.Contains(Player.TextOf(movedStat), question);
            if (warning != null)
                Assert.True(Player.Shows(warning));
            else
                Assert.False(Player.Shows(warningWords));
            Player.Back();
            Player.Step(15);
        }
    }

    private void BeginWithTickets(BagItem item) => Begin([item], (_, ledger) =>
        {
            ledger.Pay(StandardTicket, 20);
            ledger.Pay(GreaterTicket, 20);
            ledger.Pay(PremiumTicket, 20);
        });
}
