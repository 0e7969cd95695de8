using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class SmithyScenarios : SmithyVisit
{
    [Fact]
    public void Items_can_be_combined_upgraded_and_transcended()
    {
        Begin([new(hero, 20), new(hero, 20), new(advanced, 20, 3), new(imperishability, 20), new(imperishability)]);
        Open("mix", 0);
        Player.Picture("mix_empty");
        Player.TapItem(Item(1));
        Player.Picture("mix");
        Player.Tap("startMix");
        AwaitResult("Combined");
        Player.Picture("mixed");
        Assert.Equal("Grade:  > Ancient", Lines("mixResult")[0]);
        CloseResult();
        Assert.True(
            Screen.IsEquipMode
                && Item(0) == null
                && Screen.a_vTabItemList.Exists(slot => slot.a_vItem!.a_eGrade == ancient)
        );
        Assert.False(Account.GetCharacterDB()!.a_bNewItem);

        Open("advance", 2);
        Player.Picture("advance");
        var (preview, stones) = (Lines("tab_advancement"), Account.GetResources(fire_halcon));
        Player.Tap("startAdvance");
        AwaitResult("Upgraded");
        Player.Picture("advanced");
        Assert.Equal(preview, Lines("itemResult"));
        Assert.Equal((rare, 1, 3), (Item(2).a_eGrade, Item(2).a_iUpgrade, Item(2).a_iReinforce));
        Assert.Equal(stones - 10, Account.GetResources(fire_halcon));
        CloseResult();

        Open("transcend", 3);
        Player.TapItem(Item(4));
        Player.Picture("transcend");
        Player.Tap("startTranscend");
        AwaitResult("Transcended");
        Player.Picture("transcended");
        Assert.Equal(["Max level: 20 > 22", "Transcendence: 0/10 > 1/10"], Lines("transcendResult")[..2]);
        var result = Scenes.FindAll<KQ_ItemResultCtrl>().Single(one => one.a_vAfterItem != null);
        Assert.Equal(
            ["20", "0/10", "22", "1/10"],
            Enum.GetValues<KQ_ItemResultCtrl.KQ_TransecendTextType>()
                .Select(type => result.GetTransecendText(type)!.Text)
        );
        Player.Back();
        Player.SettleInInventory();
        Assert.True(Screen.IsEquipMode && Item(3).a_iMaxUpgrade == 22);
        Player.AssertInSync();
    }

    [Fact]
    public void Another_reinforcement_type_can_be_selected_as_soon_as_a_success_has_been_shown()
    {
        Begin([new(legend, 10)], (_, ledger) =>
            Array.ForEach([ticket_B, ticket_C, ticket_P], ticket => ledger.Pay(ticket, 20))
        );
        (KQ_ResMGR.a_inst.a_btReinforce_Normal, KQ_ResMGR.a_inst.a_btReinforce_Premium) = (1, 1);
        Open("reinforce", 0);
        Player.FocusedControl = Player.Widget("reinforceNormal").Find<Button>()!.Owner;
        Player.Press(Key.PadSouth);
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
        Player.WaitFor(() => Player.CanTap("reinforceNormal"));
        Player.Press(Key.PadLeft);
        Player.Press(Key.PadSouth);
        Player.WaitFor(() => Account.GetResources(ticket_P) == 19);
        Assert.Equal(19, Account.GetResources(ticket_C));
    }

    [Fact]
    public void A_gamepad_can_do_all_smithy_work_and_the_focus_moves_to_the_next_step()
    {
        Begin([new(hero, 20), new(hero, 20), new(advanced, 20, 3), new(imperishability, 20), new(imperishability)]);
        Player.Press(Key.PadDown);
        object[] presses =
        [
            0,
            "mix",
            1,
            "startMix",
            "done",
            2,
            "advance",
            "startAdvance",
            "done",
            3,
            "transcend",
            4,
            "startTranscend",
        ];
        Assert.Equal(
            "equip item startMix done equip advance startAdvance done grow equip item item done".Split(' '),
            presses.Select(Take)
        );

        string Take(object what)
        {
            var button = what is int item
                ? Screen.a_vTabItemList.Find(slot => slot.a_vItem == Item(item))!.Owner
                : Player.Widget($"{what}");
            var reached = Player.Around(Player.FocusedControl!).FirstOrDefault(one => one.IsInside(button));
            Assert.True(reached != null, $"The cross does not lead from {Player.FocusedControl} to {what}");
            Player.FocusedControl = reached;
            Player.Press(Key.PadSouth);
            Player.Wait(0.7f);
            Player.WaitFor(() => Player.FocusedControl != null);
            return Player.FocusedControl!.Get<KQ_ItemCtrl>().Exists() ? "item"
                : Player.FocusedControl.Name == "button" ? Player.FocusedControl.Parent!.Name
                : Player.FocusedControl.Name;
        }
    }

    [Theory]
    [InlineData("mix", hero)]
    [InlineData("transcend", imperishability)]
    public void The_focus_starts_on_the_first_material_and_a_locked_material_shows_a_message(
        string work,
        KQ_ItemGradeType grade
    )
    {
        Begin([.. Enumerable.Repeat(new Piece(grade, 20), 4)]);
        foreach (int partners in (int[])[3, 0])
        {
            var chosen = Screen.a_vTabItemList.FindLast(slot =>
                slot.a_vItem!.a_eGrade == grade && slot.a_vItem.a_iTranscendence == 0
            )!;
            Player.PressByKeys(chosen.Owner);
            Player.Wait(1);
            Player.PressByKeys(Player.Widget("chosenItem").FindDescendant(work)!);
            Player.Wait(1);
            Assert.Equal(partners, Screen.a_vTabItemList.Count);
            if (partners == 0)
                break;
            Assert.Equal(Screen.a_vTabItemList[0].Owner, Player.FocusedControl);
            Player.Press(Key.Enter, Key.Digit3);
            AwaitResult(work == "mix" ? "Combined" : "Transcended");
            CloseResult();
            var next = Screen.a_vTabItemList.FindLast(slot =>
                slot.a_vItem!.a_eGrade == grade && slot.a_vItem.a_iTranscendence == 0
            );
            Screen.a_vTabItemList.ForEach(slot => slot.a_vItem!.a_bLock = slot != next);
        }

        Player.WaitForText("is locked");
    }

    [Fact]
    public void Safe_combining_always_succeeds_and_a_reinforcement_can_end_in_a_result_window()
    {
        Begin([new(hero, 20), new(hero, 20), new(legend, 1, 5)]);
        Open("mix", 0);
        Player.TapItem(Item(1));
        var (panel, before) = (Screen.MixPanel!, Account.a_lOdin);
        Assert.Null(Player.Find("safe"));
        panel.isGLOBAL = true;
        panel.ResetUI();
        Assert.True(Player.Shows("Chance: 90%"));
        Player.Step();
        Player.Tap("safe");
        Player.Picture("safe_mix");
        Assert.Equal(("Chance: 100%", "20"), (Player.TextOf("tab_mix/rate"), Player.TextOf("safeCost")));
        Screen.StartWithInputLocked(Account.DoAPI_ITEM_RATE_MIX(Item(0).a_lGUID, Item(1).a_lGUID, panel.isSafeMix));
        AwaitResult("Combined");
        Assert.Equal((true, before - 20), (KQ_MixItemCtrl.a_IsSuccess, Account.a_lOdin));
        CloseResult();

        Open("reinforce", 2);
        Screen.CloseChattingCTRL();
        long tickets = Account.GetResources(KQ_ResourceType.ticket_P);
        Account.SetResources(KQ_ResourceType.ticket_P, 4321);
        Player.WaitForText("4,321", frames: 3);
        Account.SetResources(KQ_ResourceType.ticket_P, tickets);
        var omen = Screen.ReinforcePanel!.m_vHiddenMark;
        Player.WaitFor(() => omen.Owner.Active, 20_000);
        Player.Picture("omen");
        Assert.Contains(
            KQ_GuildChartDataMgr
                .m_dicSymbolDATA[KQ_GuildSymbolPartType.Mark]
                .SkipLast(1)
                .Cast<KQ_GuildSymbolMarkData>(),
            mark => mark.a_strMarkSpriteName == omen.SpriteName
        );
        Screen.ReinforcePanel.OnItemReinforceFinished();
        AwaitResult("Reinforced");
        int AttackAt(int step) => Item(2).GetItemVirtualSTAT(KQ_StatType.AP, legend, 1, step);
        Assert.Contains($"Attack: {AttackAt(4):N0} > {AttackAt(5):N0}", Lines("itemResult"));
    }

    [Fact]
    public void Missing_materials_are_named_and_missing_stones_lead_to_the_shop()
    {
        Begin([new(mythology, 20)]);
        Open("mix", 0);
        Assert.True(Player.Shows("No other matching level 20 item"));
        Player.Tap("leave");
        Player.SettleInInventory();

        Open("advance", 0);
        Assert.True(Player.Shows("170 more needed") && Player.Find("startAdvance") == null);
        Player.Picture("advance_short");
        var missing = Smithing.GetGradeRow(Item(0)).a_iGradeupItem - Account.GetResources(fire_halcon);
        Account.AddResources(fire_halcon, missing);
        Player.Step(2);
        Player.WaitFor(() => Player.CanTap("startAdvance") && !Player.Shows("170 more needed"), 10);
        Account.AddResources(fire_halcon, -missing);
        Player.Step(2);
        Player.Tap("buyStones");
        Answer("Go to the shop?");
        Player.WaitFor(() => Player.ScenesSeen[^1] == "ui_scene_shop", Player.FramesToAScene);
    }

    [Fact]
    public void Reasons_blocking_a_reinforcement_are_shown_up_front()
    {
        Begin([new(normal), new(hero)]);
        Open("reinforce", 0);
        Player.Picture("barred");
        Assert.Equal("- 100% -", Chances());
        Assert.Equal("barred barred barred", Styles());
        Assert.True(
            Player.Shows("Requires Epic grade or higher.") && Player.Shows("You can only reforge reinforced items.")
        );
        Player.Press(Key.Enter);
        Player.WaitForText("Requires Epic grade or higher.\nEach transcendence counts as one extra grade.");

        // The open window must update when the player receives a ticket, for example by mail.
        Assert.True(Player.Shows("Not enough Premium Reinforcement Tickets."));
        Account.SetResources(ticket_P, 1);
        Player.WaitForText("Double the chance.", frames: 3);
        Assert.Equal("barred secondary barred", Styles());
        Player.WaitFor(() => Player.CanTap("leave"));
        Player.Tap("leave");
        Player.SettleInInventory();

        Open("reinforce", 1);
        Assert.Equal("Not enough Reinforcement Tickets.", Screen.ReinforcePanel!.m_vRisks[0].PlainText);
        Account.SetResources(ticket_C, 1);
        Player.WaitFor(() => Styles() == "primary secondary barred", 3);
        Assert.Equal("100% 100% -", Chances());

        string Styles() => string.Join(' ', Screen.ReinforcePanel!.m_vStarts.Select(button => button.Style));

        string Chances() => string.Join(' ', Screen.ReinforcePanel!.m_vChances.Select(label => label.PlainText));
    }

    [Fact]
    public void Steps_that_need_premium_reinforcement_do_not_ask_for_a_higher_grade_or_standard_tickets()
    {
        Begin([new(legend, 10, 17)]);
        Open("reinforce", 0);
        Assert.True(Player.Shows("Only premium reinforcement can go this high."));
    }

    [Fact]
    public void Items_can_be_reinforced_with_standard_or_premium_tickets_and_reforged()
    {
        Begin([new(legend, 10)], (_, ledger) =>
            Array.ForEach([ticket_B, ticket_C, ticket_P], ticket => ledger.Pay(ticket, 20))
        );
        Open("reinforce", 0);
        Assert.True(Player.CanTap("popup_chat/send"));
        Player.Tap("reinforceBack");
        Player.WaitForText("You can only reforge");
        Player.WaitFor(() => Player.CanTap("reinforceNormal"));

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
        Assert.Equal((1, "+1"), (Item(0).a_iReinforce, Screen.ReinforcePanel!.m_vGradeLabel.PlainText));

        Attempt("reinforceNormal", null);
        Attempt("reinforcePremium", "Reinforce this item?");
        Assert.InRange(Item(0).a_iReinforce, 2, 3);
        Player.Picture("reinforce");
        Attempt("reinforceBack", "Reforge this item?");
        Assert.Equal(
            (19, 17, 18),
            (Account.GetResources(ticket_B), Account.GetResources(ticket_C), Account.GetResources(ticket_P))
        );

        Player.Tap("rates");
        Player.Picture("rates");
        Player.WaitForText("95%");
        Player.Back();
        Player.WaitAndTap("odds");
        Player.Picture("how_it_works");
        Player.Back();
        Player.WaitFor(() => Player.CanTap("rates"));
        Player.WaitAndTap("whisperTab");
        Player.WaitAndTap("newWhisper");
        Player.Tap("tab_reinforce/leave");
        Player.SettleInInventory();
        Assert.Null(Player.Find("popup_chat"));
        Player.AssertInSync();

        void Attempt(string button, string? question)
        {
            Player.WaitFor(() => !Screen.a_vDirectValueCtrl.Exists());
            Player.Tap(button);
            if (question != null)
                Answer(question);
            Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
        }
    }

    [Fact]
    public void Do_not_ask_again_is_asked_once_more_when_a_failure_costs_a_reinforcement_level()
    {
        Begin([new(legend, 10, Step: 12)], (_, ledger) =>
        {
            ledger.Pay(ticket_B, 50);
            ledger.Pay(ticket_C, 50);
        });
        Open("reinforce", 0);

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
        Begin([new(legend, 10), new(legend, 10)]);
        Open("reinforce", 1);
        Player.GoTo(KQ_Constant.m_strSceneShop).SettleInShop();
        Player.Back();
        Player.RunTo("ui_scene_inventory");
        Player.WaitFor(() => Player.CanTap("reinforceNormal"));
        Assert.Equal(Item(1), Screen.ReinforcePanel!.a_vItem);
    }

    [Fact]
    public void Moving_a_bonus_stat_uses_up_the_material_even_if_it_fails()
    {
        Begin([.. Enumerable.Repeat(new Piece(imperishability), 12), new(ancient)], (_, ledger) =>
            ledger.Pay(odin, 5000)
        );
        Player.Tap("optionChange");
        Player.SettleInInventory().TapItem(Item(0)).TapItem(Item(12));
        Player.WaitForText("must be Eternal or better");
        Player.WaitFor(() => Player.CanTap("baseBack"));
        Player.Tap("baseBack");

        var outcomes = new HashSet<bool>();
        for (int material = 1; outcomes.Count < 2; material++)
        {
            Player.TapItem(Item(0)).TapItem(Item(material));
            Player.Tap("material1");
            Player.Picture("option");
            var (stat, option) = Item(material).a_dicItemOptions.GetAt(1);
            var (before, promised) = (Item(0).ToJSON()!.ToString(), Player.TextOf("bubble"));
            Player.Tap("startTransfer");
            Answer("for 180 Odin");
            Player.WaitFor(() => Player.CanTap("done"));
            Player.Step(20);
            bool moved = Player.Shows("Bonus moved");
            Player.Picture(moved ? "moved" : "not_moved");
            outcomes.Add(moved);
            if (moved)
            {
                var taken = Item(0).a_dicItemOptions[stat];
                Assert.Equal(
                    (option.a_fOptionRating, promised),
                    (taken.a_fOptionRating, $"New value: {taken.GetSTAT(stat):N0}")
                );
            }
            else
            {
                Assert.Equal(before, Item(0).ToJSON()!.ToString());
            }
            CloseResult();
            Assert.DoesNotContain(Screen.a_vTabItemList, slot => Account.GetItem(slot.a_vItem!.a_lGUID) == null);
        }

        Player.AssertInSync();
    }

    [Fact]
    public void A_moved_bonus_stat_takes_a_free_slot_and_replacing_another_shows_a_warning()
    {
        Begin([new(ancient), new(ancient)], (hero, ledger) =>
        {
            ledger.Pay(odin, 5000);
            var items = hero.Record.a_vITEMs.TakeLast(2).ToList();
            items[1].a_dicItemOptions.Clear();
            foreach (var option in items[0].a_dicItemOptions.Values)
                Smithing.SetOption(items[1], int.MaxValue, option);
            while (items[0].a_dicItemOptions.Count > 1)
                items[0].a_dicItemOptions.RemoveAt(1);
            hero.Save();
        });
        Player.Tap("optionChange");
        Player.SettleInInventory().TapItem(Item(0)).TapItem(Item(1));
        Assert.True(Player.CanTap("base1") && !Player.CanTap("material2"), "only the base has a free place");
        string own = Player.TextOf("base0");
        Ask("base0", $"replaces {own}");
        Player.Tap("material1");
        Ask("base1", null);
        Player.Tap("base0");
        Ask("base0", $"replaces {own}");

        void Ask(string place, string? warning)
        {
            Player.Step();
            Assert.True(Player.Widget(place).Find<Button>()!.Chosen, place);
            Player.Tap("startTransfer");
            Player.WaitForText("for 60 Odin");
            Player.Step(15);
            Player.Picture($"ask_{place}_{warning != null}");
            Assert.Equal(warning != null, Player.Shows("replaces"));
            Assert.True(warning == null || Player.Shows(warning));
            string moving = Player.TextOf(place == "base1" ? "material1" : "material0");
            Assert.Contains(moving, Player.Texts.Single(text => text.Contains("for 60 Odin")));
            Player.Back();
            Player.Step(15);
        }
    }
}
