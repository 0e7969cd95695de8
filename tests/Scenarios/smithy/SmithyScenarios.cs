using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the smithy: combining two items ("mix"), upgrading to the next grade ("advance"), raising the max level
/// ("transcend"), reinforcing in three ways (standard, premium and reforging), and moving a bonus stat from one item,
/// the material, to another, the target.
/// </summary>
public sealed class SmithyScenarios : SmithyVisit
{
    private const KQ_ResourceType StandardTicket = ticket_C;
    private const KQ_ResourceType GreaterTicket = ticket_B;
    private const KQ_ResourceType PremiumTicket = ticket_P;

    /// <summary>Number of tickets of each kind that <see cref="BeginWithTickets"/> gives to the player.</summary>
    private const int TicketsAtStart = 20;

    // Names of the slots for bonus stats in the panel that moves them.
    private const string FirstStatOfTarget = "base0";
    private const string SecondSlotOfTarget = "base1";
    private const string SecondStatOfMaterial = "material1";
    private const string ThirdSlotOfMaterial = "material2";

    /// <summary>The ways to reinforce an item, in the order of their buttons.</summary>
    private static readonly string[] Reinforcements = ["standard", "premium", "reforge"];

    private readonly BagItem heroItem = new(hero, Level: 20);
    private readonly BagItem otherHeroItem = new(hero, Level: 20);
    private readonly BagItem upgradableItem = new(advanced, Level: 20, Reinforcement: 3);
    private readonly BagItem eternalItem = new(imperishability, Level: 20);
    private readonly BagItem otherEternalItem = new(imperishability);

    /// <summary>The ways to reinforce the item that are possible now. The other buttons look unusable.</summary>
    private IEnumerable<string> PossibleReinforcements => Reinforcements.Where(name => StyleOf(name) != "barred");

    /// <summary>The chance of each way to reinforce the item, such as "premium: 100%".</summary>
    private IEnumerable<string> ReinforceChances =>
        Reinforcements.Select((name, index) => $"{name}: {Screen.ReinforcePanel!.m_vChances[index].PlainText}");

    private bool IsReinforcementResultShown => Screen.a_vDirectValueCtrl.Exists();

    [Fact]
    public void Two_items_are_combined_into_one_of_the_next_grade()
    {
        var first = new BagItem(Grade: hero, Level: 20);
        var second = new BagItem(Grade: hero, Level: 20);
        StartWithItems([first, second]);

        OpenSmithy(CombineButton, first);
        Player.Picture("mix_empty");
        Player.TapItem(Item(second));
        Player.Picture("mix");
        Player.Tap("startMix");
        WaitForResult("Combined");
        Player.Picture("mixed");

        // The first row of the result names only the new grade, and leaves the place of the old one empty.
        Assert.Equal("Grade:  > Ancient", ReadChangeTable("mixResult")[0]);
        CloseResult();

        // The player is back in the inventory, where the new item has replaced the other two.
        Assert.True(Screen.IsEquipMode);
        Assert.False(StillHas(first));
        Assert.False(StillHas(second));
        Assert.Contains(Player.ListedItems, item => item.a_eGrade == ancient);

        // The mark for new items stays off, because the player has just seen the item.
        Assert.False(Account.GetCharacterDB()!.a_bNewItem);
        Player.AssertSameDataAsService();
    }

    [Fact]
    public void An_upgraded_item_has_the_next_grade_starts_at_level_1_and_keeps_its_reinforcement()
    {
        const int PriceInStones = 10;

        // The item has the highest level of its grade, and is reinforced to +3. The next grade is "rare".
        var item = new BagItem(Grade: advanced, Level: 20, Reinforcement: 3);
        StartWithItems([item]);

        OpenSmithy(UpgradeButton, item);
        Player.Picture("advance");
        string[] preview = ReadChangeTable("tab_advancement");
        long oldStones = Account.GetResources(fire_halcon);
        Player.Tap("startAdvance");
        WaitForResult("Upgraded");
        Player.Picture("advanced");

        Assert.Equal(preview, ReadChangeTable("itemResult"));
        Assert.Equal(rare, Item(item).a_eGrade);
        Assert.Equal(1, Item(item).a_iUpgrade);
        Assert.Equal(3, Item(item).a_iReinforce);
        Assert.Equal(oldStones - PriceInStones, Account.GetResources(fire_halcon));
        CloseResult();
        Player.AssertSameDataAsService();
    }

    /// <summary>
    /// Only items of the highest grade, "imperishability", can be transcended. Each transcendence uses up another one.
    /// </summary>
    [Fact]
    public void Transcending_an_item_raises_its_max_level()
    {
        var item = new BagItem(Grade: imperishability, Level: 20);
        var material = new BagItem(Grade: imperishability);
        StartWithItems([item, material]);

        Transcend(item, material);

        // The first two rows of the result show what has changed. The game can also return their four texts.
        string[] result = ReadChangeTable("transcendResult");
        Assert.Equal("Max level: 20 > 22", result[0]);
        Assert.Equal("Transcendence: 0/10 > 1/10", result[1]);
        Assert.Equal(["20", "0/10", "22", "1/10"], FindTextsOfTranscendence());

        ReturnToInventory();
        Assert.True(Screen.IsEquipMode);
        Assert.Equal(22, Item(item).a_iMaxUpgrade);
        Player.AssertSameDataAsService();
    }

    [Fact]
    public void A_gamepad_can_start_the_next_reinforcement_as_soon_as_the_last_result_has_disappeared()
    {
        var item = new BagItem(Grade: legend, Level: 10);
        BeginWithTickets(item);
        TickDoNotAskAgainForStandardAndPremium();
        OpenSmithy(ReinforceButton, item);

        // Use the standard way, which always succeeds for the first step.
        Player.FocusAndPress(Player.Widget("reinforceNormal").Find<Button>()!.Owner, Key.PadSouth);
        Player.WaitFor(() => IsReinforcementResultShown);
        Assert.False(Player.CanTap("reinforceNormal"));
        Player.WaitFor(() => !IsReinforcementResultShown);

        // The focus is still on the same button. The one for the premium way is to the left of it.
        Player.Press(Key.PadLeft);
        Player.Press(Key.PadSouth);

        Player.WaitFor(() => Account.GetResources(PremiumTicket) == TicketsAtStart - 1);
        Assert.Equal(TicketsAtStart - 1, Account.GetResources(StandardTicket));
    }

    /// <summary>
    /// After each press, the focus is on the button or item that the player probably needs next. For an item that is
    /// better than the equipped one, that is the button "equip".
    /// </summary>
    [Fact]
    public void A_gamepad_can_combine_upgrade_and_transcend_items_and_the_focus_leads_to_the_next_step()
    {
        StartWithItems([heroItem, otherHeroItem, upgradableItem, eternalItem, otherEternalItem]);

        // The first press only shows the focus.
        Player.Press(Key.PadDown);

        // Combine two items.
        PressItemOnGamepad(heroItem, nextFocus: "equip");
        PressButtonOnGamepad(CombineButton, nextFocus: "an item");
        PressItemOnGamepad(otherHeroItem, nextFocus: "startMix");
        PressButtonOnGamepad("startMix", nextFocus: "done");
        PressButtonOnGamepad("done", nextFocus: "an item");

        // Upgrade an item.
        PressItemOnGamepad(upgradableItem, nextFocus: UpgradeButton);
        PressButtonOnGamepad(UpgradeButton, nextFocus: "startAdvance");
        PressButtonOnGamepad("startAdvance", nextFocus: "done");
        PressButtonOnGamepad("done", nextFocus: "an item");

        // Transcend an item. Because this costs a lot, the focus does not lead from the material to the start button.
        PressItemOnGamepad(eternalItem, nextFocus: "equip");
        PressButtonOnGamepad(TranscendButton, nextFocus: "an item");
        PressItemOnGamepad(otherEternalItem, nextFocus: "an item");
        PressButtonOnGamepad("startTranscend", nextFocus: "done");
    }

    /// <summary>Combining and transcending an item both use up another item, the material.</summary>
    [Fact]
    public void When_combining_or_transcending_starts_the_keyboard_focus_is_on_the_first_possible_material()
    {
        BagItem[] materialsForHeroItem = [new(hero, Level: 20), new(hero, Level: 20)];
        BagItem[] materialsForEternalItem = [new(imperishability), new(imperishability)];
        StartWithItems([heroItem, eternalItem, .. materialsForHeroItem, .. materialsForEternalItem]);

        // In both panels, Enter selects the focused material, and the 3 key starts.
        OpenByKeyboard(CombineButton, Item(heroItem));
        Assert.Equal(materialsForHeroItem.Length, Screen.a_vTabItemList.Count);
        Assert.Equal(Screen.a_vTabItemList[0].Owner, Player.FocusedControl);
        Player.Press(Key.Enter, Key.Digit3);
        WaitForResult("Combined");
        CloseResult();

        OpenByKeyboard(TranscendButton, Item(eternalItem));
        Assert.Equal(materialsForEternalItem.Length, Screen.a_vTabItemList.Count);
        Assert.Equal(Screen.a_vTabItemList[0].Owner, Player.FocusedControl);
        Player.Press(Key.Enter, Key.Digit3);
        WaitForResult("Transcended");
    }

    /// <summary>The game contains the rules of another version, in which combining two items can fail.</summary>
    [Fact]
    public void In_the_version_in_which_combining_can_fail_players_can_pay_Odin_to_be_safe()
    {
        const int PriceOfSafety = 20;
        StartWithItems([heroItem, otherHeroItem]);
        OpenSmithy(CombineButton, heroItem);
        Player.TapItem(Item(otherHeroItem));

        // In the normal version, combining never fails, and there is no such option.
        Assert.Null(Player.Find("safe"));

        SwitchToOtherVersion();
        Assert.Equal("Chance: 90%", Player.TextOf("tab_mix/rate"));

        // The player chooses to pay for a safe result.
        Player.Tap("safe");
        Player.Picture("safe_mix");
        Assert.Equal("Chance: 100%", Player.TextOf("tab_mix/rate"));
        Assert.Equal($"{PriceOfSafety}", Player.TextOf("safeCost"));

        long oldOdin = Account.a_lOdin;
        CombineInOtherVersion(heroItem, otherHeroItem);
        Assert.True(KQ_MixItemCtrl.a_IsSuccess);
        Assert.Equal(oldOdin - PriceOfSafety, Account.a_lOdin);
    }

    /// <summary>The symbol means nothing, but players like to read something into it.</summary>
    [Fact]
    public void While_the_player_waits_a_guild_symbol_appears_over_an_item_to_be_reinforced()
    {
        var item = new BagItem(Grade: legend, Reinforcement: 5);
        StartWithItems([item]);
        OpenSmithy(ReinforceButton, item);

        // The symbol appears at random, every few seconds.
        var symbol = Screen.ReinforcePanel!.m_vHiddenMark;
        Player.WaitFor(() => symbol.Owner.Active, frames: 3000);
        Player.Picture("omen");

        // The game chooses any symbol but the last one.
        var guildSymbols = KQ_GuildChartDataMgr.m_dicSymbolDATA[KQ_GuildSymbolPartType.Mark];
        var possibleSprites = guildSymbols
            .SkipLast(1)
            .Cast<KQ_GuildSymbolMarkData>()
            .Select(row => row.a_strMarkSpriteName);
        Assert.Contains(symbol.SpriteName, possibleSprites);
    }

    [Fact]
    public void The_result_of_a_reinforcement_compares_the_attack_with_that_of_the_step_before()
    {
        var item = new BagItem(Grade: legend, Reinforcement: 5);
        StartWithItems([item]);
        OpenSmithy(ReinforceButton, item);

        // Show the result as if the item had just become +5.
        Screen.ReinforcePanel!.OnItemReinforceFinished();
        WaitForResult("Reinforced");

        int attackBefore = Item(item).GetItemVirtualSTAT(KQ_StatType.AP, legend, iUpgrade: 1, iReinforce: 4);
        int attackNow = Item(item).GetItemVirtualSTAT(KQ_StatType.AP, legend, iUpgrade: 1, iReinforce: 5);
        Assert.Contains($"Attack: {attackBefore:N0} > {attackNow:N0}", ReadChangeTable(under: "itemResult"));
    }

    /// <summary>
    /// To combine items, both must have the same grade and level 20. Only Eternal items can be transcended, and the
    /// material must be Eternal, too.
    /// </summary>
    [Fact]
    public void The_smithy_says_whether_the_material_for_an_item_is_missing_or_locked()
    {
        var onlyMythicItem = new BagItem(Grade: mythology, Level: 20);
        var lockedHeroItem = new BagItem(Grade: hero, Level: 20);
        var lockedEternalItem = new BagItem(Grade: imperishability, Level: 20);
        StartWithItems([onlyMythicItem, heroItem, lockedHeroItem, eternalItem, lockedEternalItem]);
        Item(lockedHeroItem).a_bLock = true;
        Item(lockedEternalItem).a_bLock = true;

        // There is no second mythic item.
        OpenSmithy(CombineButton, onlyMythicItem);
        Assert.True(Player.Shows("No other matching level 20 item"));
        ReturnToInventory();

        // The only material for each of the other two items is locked.
        OpenSmithy(CombineButton, heroItem);
        AssertAllMaterialIsLocked();
        ReturnToInventory();
        OpenSmithy(TranscendButton, eternalItem);
        AssertAllMaterialIsLocked();
    }

    /// <summary>Upgrading an item to the next grade costs stones.</summary>
    [Fact]
    public void The_upgrade_panel_says_how_many_stones_are_missing_and_leads_to_the_shop()
    {
        // The price, minus the stones that the player has at the start.
        const int MissingStones = 170;
        string hint = $"{MissingStones} more needed";
        var item = new BagItem(Grade: mythology, Level: 20);
        StartWithItems([item]);
        OpenSmithy(UpgradeButton, item);
        Assert.True(Player.Shows(hint));
        Assert.Null(Player.Find("startAdvance"));
        Player.Picture("advance_short");

        // While the panel is open, the player gets these stones, for example by mail. The upgrade can start now.
        Account.AddResources(fire_halcon, MissingStones);
        Player.Step(2);
        Player.WaitFor(() => Player.CanTap("startAdvance") && !Player.Shows(hint), frames: 10);

        // Without them, there is a button to the shop instead.
        Account.AddResources(fire_halcon, -MissingStones);
        Player.Step(2);
        Player.Tap("buyStones");
        AnswerMessageBox("Go to the shop?");
        Player.WaitFor(() => Player.ScenesSeen[^1] == "ui_scene_shop", Player.FramesToAScene);
    }

    [Fact]
    public void An_item_of_a_low_grade_allows_only_premium_reinforcement_and_the_panel_says_why()
    {
        var item = new BagItem(Grade: normal);
        StartWithItems([item], prepare: (_, ledger) => ledger.Grant(PremiumTicket, 1));
        OpenSmithy(ReinforceButton, item);
        Player.Picture("barred");

        Assert.Equal(["premium"], PossibleReinforcements);
        Assert.Equal(["standard: -", "premium: 100%", "reforge: -"], ReinforceChances);
        Assert.True(Player.Shows("Requires Epic grade or higher."));
        Assert.True(Player.Shows("You can only reforge reinforced items."));

        // Enter presses the button for the standard way, which then explains the rule in more detail.
        Player.Press(Key.Enter);
        Player.WaitForText("Requires Epic grade or higher.\nEach transcendence counts as one extra grade.");
    }

    [Fact]
    public void The_open_reinforcement_panel_says_which_tickets_are_missing_until_the_player_gets_them()
    {
        var item = new BagItem(Grade: hero);
        StartWithItems([item]);
        OpenSmithy(ReinforceButton, item);
        Assert.Empty(PossibleReinforcements);
        Assert.True(Player.Shows("Not enough Reinforcement Tickets."));
        Assert.True(Player.Shows("Not enough Premium Reinforcement Tickets."));

        // The player gets tickets, for example by mail. Now the panel says what premium tickets are good for, and how
        // many there are. Only the button for the standard way is highlighted.
        Account.SetResources(StandardTicket, 1);
        Account.SetResources(PremiumTicket, 4321);
        Player.WaitForText("Double the chance.", frames: 3);
        Assert.True(Player.Shows("4,321"));
        Assert.Equal(["standard: 100%", "premium: 100%", "reforge: -"], ReinforceChances);
        Assert.Equal(["standard", "premium"], PossibleReinforcements);
        Assert.Equal("primary", StyleOf("standard"));
        Assert.Equal("secondary", StyleOf("premium"));

        // Reforging is still impossible, because the item is not reinforced yet. The panel says so, and a tap on the
        // button shows the same text once more.
        Player.Tap("reinforceBack");
        Player.WaitFor(() => Player.Texts.Count(text => text.Contains("You can only reforge")) == 2);
    }

    /// <summary>
    /// For standard reinforcement, the panel usually says what is missing. But from +18 on, only premium reinforcement
    /// is possible.
    /// </summary>
    [Fact]
    public void The_reinforcement_panel_does_not_ask_for_standard_tickets_or_a_higher_grade_if_they_would_not_help()
    {
        const string NotEnoughTickets = "text_key_ui_not_enough_ticketC";
        const string GradeTooLow = "text_key_smith_needs_grade";

        // The player has no standard tickets, and the grade of the item is too low for them. But its next step is +18.
        var item = new BagItem(Grade: legend, Level: 10, Reinforcement: 17);
        StartWithItems([item]);
        OpenSmithy(ReinforceButton, item);

        Assert.True(Player.Shows("Only premium reinforcement can go this high."));
        Assert.True(Player.IsTextAbsent(NotEnoughTickets));
        Assert.True(Player.IsTextAbsent(GradeTooLow));
    }

    [Fact]
    public void After_ticking_do_not_ask_again_only_standard_reinforcement_starts_without_a_question()
    {
        var item = new BagItem(Grade: legend, Level: 10);
        BeginWithTickets(item);
        OpenSmithy(ReinforceButton, item);

        // Tick "Don't ask again" in the first question, and answer it.
        Player.Tap("reinforceNormal");
        TickDoNotAskAgain();
        Player.Press(Key.Enter);
        WatchFlyingNumbers();
        Assert.Equal(1, Item(item).a_iReinforce);
        Assert.Equal("+1", Screen.ReinforcePanel!.m_vGradeLabel.PlainText);

        // The second time, the result appears without a question.
        ReinforceWithoutQuestion("reinforceNormal");

        // Premium reinforcement still asks.
        Player.WaitFor(() => !IsReinforcementResultShown);
        Player.Tap("reinforcePremium");
        Player.WaitForText("Reinforce this item?");
    }

    /// <summary>Reforging changes the reinforcement of an item at random.</summary>
    [Fact]
    public void Standard_reinforcement_costs_other_tickets_than_premium_reinforcement_and_reforging()
    {
        var item = new BagItem(Grade: legend, Level: 10, Reinforcement: 1);
        BeginWithTickets(item);
        TickDoNotAskAgainForStandardAndPremium();
        OpenSmithy(ReinforceButton, item);

        // At this step, the standard way costs two standard tickets and a greater one.
        ReinforceWithoutQuestion("reinforceNormal");
        AssertTicketsPaid(standard: 2, greater: 1, premium: 0);

        // The premium way costs a premium ticket, and always succeeds at this step.
        int oldStep = Item(item).a_iReinforce;
        ReinforceWithoutQuestion("reinforcePremium");
        Assert.Equal(oldStep + 1, Item(item).a_iReinforce);
        AssertTicketsPaid(standard: 2, greater: 1, premium: 1);
        Player.Picture("reinforce");

        // Reforging costs another premium ticket.
        Reforge();
        AssertTicketsPaid(standard: 2, greater: 1, premium: 2);
        Player.AssertSameDataAsService();
    }

    [Fact]
    public void The_table_of_chances_opens_at_the_next_reinforcement_step_of_the_item()
    {
        const string FarStep = "+13";
        var weakItem = new BagItem(Grade: legend, Reinforcement: 1);
        var strongItem = new BagItem(Grade: legend, Reinforcement: 10);
        StartWithItems([weakItem, strongItem]);

        // The next step of this item is +2, which succeeds in 95 % of all cases.
        OpenSmithy(ReinforceButton, weakItem);
        Player.Tap("rates");
        Player.Picture("rates");
        Player.WaitForText("95%");
        Assert.False(Player.Shows(FarStep));
        Player.PressEscape();

        // Another button explains how reinforcing works.
        Player.WaitAndTap("odds");
        Player.Picture("how_it_works");
        Player.PressEscape();
        Player.WaitAndTap("tab_reinforce/leave");
        Player.WaitForInventory();

        // For the other item, the table opens at +11, so that +13 is in view.
        OpenSmithy(ReinforceButton, strongItem);
        Player.Tap("rates");
        Player.WaitForText(FarStep);
        Player.Picture("rates_ahead");
    }

    [Fact]
    public void An_item_can_not_give_its_bonus_stat_to_one_of_a_higher_grade_but_can_become_the_target_itself()
    {
        var higherItem = new BagItem(Grade: imperishability);
        var lowerItem = new BagItem(Grade: ancient);
        StartWithItems([higherItem, lowerItem]);
        Player.Tap("optionChange");
        Player.WaitForInventory();

        // The first selected item is the target. The second one is refused as material, because its grade is lower.
        Player.TapItem(Item(higherItem));
        Player.TapItem(Item(lowerItem));
        Player.WaitForText("must be Eternal or better");

        // Deselect the target. Now the lower item can take its place.
        Player.WaitAndTap("baseBack");
        Player.TapItem(Item(lowerItem));
        Player.WaitFor(() => Player.CanTap("baseBack"));
    }

    [Fact]
    public void Moving_a_bonus_stat_uses_up_the_material_even_if_it_fails()
    {
        // A reinforced target gets more out of the same bonus stat.
        var target = new BagItem(Grade: imperishability, Reinforcement: 5);
        var material = new BagItem(Grade: imperishability);
        var otherMaterial = new BagItem(Grade: imperishability);
        StartWithItems([target, material, otherMaterial], prepare: (_, ledger) => ledger.Grant(odin, 5000));
        Player.Tap("optionChange");
        Player.WaitForInventory();

        MoveSecondStat(material, target);
        AssertUsedUp(material);

        // If it fails, the target stays as it was.
        string oldTarget = Item(target).ToJSON()!.ToString();
        FailToMoveSecondStat(otherMaterial, target);
        Assert.Equal(oldTarget, Item(target).ToJSON()!.ToString());
        AssertUsedUp(otherMaterial);
        Player.AssertSameDataAsService();
    }

    /// <summary>No item can have the same stat twice.</summary>
    [Fact]
    public void A_moved_bonus_stat_replaces_the_same_stat_of_the_target_or_goes_to_any_slot()
    {
        var target = new BagItem(Grade: ancient);
        var material = new BagItem(Grade: ancient);
        SelectItemsWithSameFirstStat(target, material);

        // The first stat of both items is the same. Only the material has a second one.
        string statOfBoth = Player.TextOf(FirstStatOfTarget);
        string statOfMaterial = Player.TextOf(SecondStatOfMaterial);
        Assert.Equal("", Player.TextOf(ThirdSlotOfMaterial));

        // The first stat replaces the same stat of the target.
        AssertSelectedMove(statOfBoth, to: FirstStatOfTarget, replaces: statOfBoth);

        // The target doesn't have the second stat. It would replace the first one, too.
        Player.Tap(SecondStatOfMaterial);
        AssertSelectedMove(statOfMaterial, to: FirstStatOfTarget, replaces: statOfBoth);

        // But the player can also let it go to the free slot.
        Player.Tap(SecondSlotOfTarget);
        AssertSelectedMove(statOfMaterial, to: SecondSlotOfTarget, replaces: null);
    }

    /// <summary>Lets the game behave as if the player had ticked this when it asked whether to reinforce.</summary>
    private static void TickDoNotAskAgainForStandardAndPremium()
    {
        KQ_ResMGR.a_inst.a_btReinforce_Normal = 1;
        KQ_ResMGR.a_inst.a_btReinforce_Premium = 1;
    }

    /// <summary>Gives both items the same first bonus stat, and only the material a second one.</summary>
    private static void GiveSameFirstStat(Hero hero, BagItem target, BagItem material)
    {
        var targetItem = hero.Record.a_vITEMs.Single(item => item.a_lGUID == target.Serial);
        var materialItem = hero.Record.a_vITEMs.Single(item => item.a_lGUID == material.Serial);
        materialItem.a_dicItemOptions.Clear();
        foreach (var option in targetItem.a_dicItemOptions.Values)
            Smithing.SetOption(materialItem, int.MaxValue, option);
        while (targetItem.a_dicItemOptions.Count > 1)
            targetItem.a_dicItemOptions.RemoveAt(1);
        hero.Save();
    }

    /// <summary>Returns the max level and transcendence of the old item, and then of the new one.</summary>
    private static IEnumerable<string> FindTextsOfTranscendence()
    {
        var result = Scenes.FindAll<KQ_ItemResultCtrl>().Single(one => one.a_vAfterItem != null);
        return Enum.GetValues<KQ_ItemResultCtrl.KQ_TransecendTextType>()
            .Select(type => result.GetTransecendText(type)!.Text);
    }

    private void BeginWithTickets(BagItem item) => StartWithItems([item], prepare: (_, ledger) =>
        {
            ledger.Grant(StandardTicket, TicketsAtStart);
            ledger.Grant(GreaterTicket, TicketsAtStart);
            ledger.Grant(PremiumTicket, TicketsAtStart);
        });

    /// <summary>Starts with the two items, and selects them in the panel that moves bonus stats.</summary>
    private void SelectItemsWithSameFirstStat(BagItem target, BagItem material)
    {
        StartWithItems([target, material], prepare: (hero, ledger) =>
        {
            ledger.Grant(odin, 5000);
            GiveSameFirstStat(hero, target, material);
        });
        Player.Tap("optionChange");
        Player.WaitForInventory().TapItem(Item(target)).TapItem(Item(material));
    }

    private void ReturnToInventory()
    {
        Player.PressEscape();
        Player.WaitForInventory();
    }

    private void Transcend(BagItem item, BagItem material)
    {
        OpenSmithy(TranscendButton, item);
        Player.TapItem(Item(material));
        Player.Picture("transcend");
        Player.Tap("startTranscend");
        WaitForResult("Transcended");
        Player.Picture("transcended");
    }

    private void AssertAllMaterialIsLocked()
    {
        Assert.Empty(Screen.a_vTabItemList);
        Assert.True(Player.Shows("All matching gear is locked."));
    }

    /// <summary>Switches the open panel to the version of the game in which combining can fail.</summary>
    private void SwitchToOtherVersion()
    {
        var panel = Screen.MixPanel!;
        panel.isGLOBAL = true;
        panel.ResetUI();
        Player.Step();
    }

    /// <summary>
    /// Sends the request of the version in which combining can fail. The start button sends that of the normal version.
    /// </summary>
    private void CombineInOtherVersion(BagItem first, BagItem second)
    {
        var request = Account.DoAPI_ITEM_RATE_MIX(
            Item(first).a_lGUID,
            Item(second).a_lGUID,
            Screen.MixPanel!.isSafeMix
        );
        Screen.StartWithInputLocked(request);
        WaitForResult("Combined");
    }

    /// <summary>Ticks the box in the question whether to reinforce, which is left open.</summary>
    private void TickDoNotAskAgain()
    {
        Player.WaitForText("Reinforce this item?");
        Player.Step(15);
        Player.Picture("ask");
        Player.Tap(Screen.a_vPopupUIs!.Find<KQ_MessageBoxCtrl>()!.m_vDoNotSeeAgain![0]!.Find<Button>()!.Owner);
    }

    /// <summary>Watches the numbers that fly over the screen, until the new reinforcement level appears.</summary>
    private void WatchFlyingNumbers()
    {
        Player.WaitFor(() => Screen.a_vReinforceDirectCtrl != null);
        Player.Picture("numbers", afterSeconds: 0.1f);
        Player.WaitFor(() => IsReinforcementResultShown);
        Player.Picture("reinforced", afterSeconds: 0.1f);
    }

    /// <summary>Waits until the last result has disappeared, presses the button, and waits for the next one.</summary>
    private void ReinforceWithoutQuestion(string button)
    {
        Player.WaitFor(() => !IsReinforcementResultShown);
        Player.Tap(button);
        Player.WaitFor(() => IsReinforcementResultShown);
    }

    private void Reforge()
    {
        Player.WaitFor(() => !IsReinforcementResultShown);
        Player.Tap("reinforceBack");
        AnswerMessageBox("Reforge this item?");
        Player.WaitFor(() => IsReinforcementResultShown);
    }

    /// <summary>Checks how many tickets the player has paid since the start.</summary>
    private void AssertTicketsPaid(int standard, int greater, int premium)
    {
        Assert.Equal(TicketsAtStart - standard, Account.GetResources(StandardTicket));
        Assert.Equal(TicketsAtStart - greater, Account.GetResources(GreaterTicket));
        Assert.Equal(TicketsAtStart - premium, Account.GetResources(PremiumTicket));
    }

    /// <summary>Returns what the button for a way to reinforce the item looks like.</summary>
    private string? StyleOf(string reinforcement) =>
        Screen.ReinforcePanel!.m_vStarts[Array.IndexOf(Reinforcements, reinforcement)].Style;

    private void PressItemOnGamepad(BagItem item, string nextFocus) =>
        PressOnGamepad(Screen.a_vTabItemList.Single(slot => slot.a_vItem == Item(item)).Owner, nextFocus);

    private void PressButtonOnGamepad(string button, string nextFocus) =>
        PressOnGamepad(Player.Widget(button), nextFocus);

    /// <summary>Presses a control that the D-pad can reach, and tests where the focus is then.</summary>
    /// <param name="nextFocus">The name of a button, or "an item".</param>
    private void PressOnGamepad(SceneObject target, string nextFocus)
    {
        // The D-pad must lead to the target, or to a button inside it.
        var reachable = Player
            .ReachableFrom(Player.FocusedControl!)
            .FirstOrDefault(control => control.IsInside(target));
        Assert.True(reachable != null, $"The D-pad does not lead from {Player.FocusedControl} to {target}");
        Player.FocusAndPress(reachable!, Key.PadSouth);
        Player.Wait(0.7f);
        Player.WaitFor(() => Player.FocusedControl != null);

        var focused = Player.FocusedControl!;
        string buttonName = focused.Name == "button" ? focused.Parent!.Name : focused.Name;
        Assert.Equal(nextFocus, focused.Get<KQ_ItemCtrl>().Exists() ? "an item" : buttonName);
    }

    /// <summary>Returns whether a slot of the panel that moves bonus stats is selected.</summary>
    private bool IsSelected(string slot) => Player.Widget(slot).Find<Button>()!.Chosen;

    /// <summary>Presses the button that moves a bonus stat, reads the question, and declines.</summary>
    private string ReadQuestionBeforeMoving(string price = "for 60 Odin")
    {
        Player.Tap("startTransfer");
        Player.WaitForText(price);
        Player.Step(15);
        string question = Player.Texts.Single(text => text.Contains(price));
        Player.Picture(question.Contains("replaces") ? "ask_replace" : "ask_add");
        Player.PressEscape();
        Player.Step(15);
        return question;
    }

    /// <summary>
    /// Checks the selected slot of the target, and the question that the game asks before it moves a bonus stat there.
    /// </summary>
    /// <param name="replaces">The stat that is lost, or null if the slot is free.</param>
    private void AssertSelectedMove(string stat, string to, string? replaces)
    {
        Assert.True(IsSelected(to));
        string question = ReadQuestionBeforeMoving();
        Assert.Contains(stat, question);
        if (replaces == null)
            Assert.DoesNotContain("replaces", question);
        else
            Assert.Contains($"replaces {replaces}", question);
    }

    /// <summary>
    /// Moves the second bonus stat of the material. The target must then have it, with the value that the panel has
    /// predicted.
    /// </summary>
    private void MoveSecondStat(BagItem material, BagItem target)
    {
        Player.TapItem(Item(target)).TapItem(Item(material));
        Player.Tap(SecondStatOfMaterial);
        Player.Picture("option");
        var (stat, option) = Item(material).a_dicItemOptions.GetAt(1);
        string preview = Player.TextOf("bubble");
        string question = ReadQuestionBeforeMoving("for 180 Odin");

        MoveBonusStat(isLucky: true);
        Assert.True(Player.Shows("Bonus moved"));
        Player.Picture("moved");
        CloseResult();

        var movedOption = Item(target).a_dicItemOptions[stat];
        Assert.Equal(option.a_fOptionRating, movedOption.a_fOptionRating);
        Assert.Equal(preview, $"New value: {movedOption.GetSTAT(stat):N0}");
        Assert.Contains($") {movedOption.GetSTAT(stat):N0}\n", question);
    }

    private void FailToMoveSecondStat(BagItem material, BagItem target)
    {
        Player.TapItem(Item(target)).TapItem(Item(material));
        Player.Tap(SecondStatOfMaterial);
        MoveBonusStat(isLucky: false);
        Assert.True(Player.IsTextAbsent("text_key_ui_option_change_result1"));
        Player.Picture("not_moved");
        CloseResult();
    }

    /// <summary>Tries to move the selected bonus stat, and waits for the result.</summary>
    /// <param name="isLucky">Whether the attempt succeeds.</param>
    private void MoveBonusStat(bool isLucky)
    {
        // An attempt succeeds if the random number is below the chance.
        Scenario.SeedRandomSoThat(() => isLucky ? LocalRandom.Value < 0.01f : LocalRandom.Value > 0.99f);
        Player.Tap("startTransfer");
        AnswerMessageBox("for 180 Odin");
        Player.WaitFor(() => Player.CanTap("done"));
        Player.Step(20);
    }

    private void AssertUsedUp(BagItem material)
    {
        Assert.False(StillHas(material));
        Assert.DoesNotContain(Player.ListedItems, item => item.a_lGUID == material.Serial);
    }
}
