using Orvane.Service;
using static Orvane.Game.KQ_InfluenceType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the screen of the ancient sets. A hero follows one set at a time. When they have registered its ten pieces of
/// gear and offered enough tributes, they can liberate it, which gives them a skill. The chance rises with each piece
/// and tribute.
/// </summary>
public sealed class AncientForceScenarios : SharedStage
{
    // Ids of ancient sets.
    private const int FireSet = 21101;
    private const int IceSet = 21102;
    private const int PoisonSet = 21104;
    private const int LastSet = 24105;

    // Ids of missions.
    private const int OfferTributes = 20505;
    private const int LiberateSet = 20805;
    private const int CollectPieces = 20704;
    private const int UnlockPassive = 20807;

    private const string Ok = "text_key_ui_ok";

    private Player player = null!;

    private KQ_AncientForceUI Screen => player.Ask(() => KQ_AncientForceUI.Current!);

    private KQ_CharacterDB Character => player.Account.GetCharacterDB()!;

    /// <summary>The rows of the tribute page, on which the player selects how many tributes to offer.</summary>
    private KQ_AncientMaterialStorageItemCtrl[] TributeRows => Screen.m_vResourceSliderCtrl.m_vRows;

    /// <summary>The style of the button that unlocks and levels up a skill.</summary>
    private string? SkillButtonStyle => player.Widget("btn_skill_up/button").Get<Button>()!.Style;

    [Fact]
    public void An_ancient_skill_is_unlocked_with_gear_and_tributes_and_survives_a_restart()
    {
        // To liberate an ancient set, a hero registers its ten pieces of gear and offers tributes. Each of these raises
        // the chance of success, and the liberated set gives the hero a skill.
        Open(level: 80, prepare: (hero, ledger) =>
        {
            // The hero gets all pieces and tributes that they need.
            AncientKit.GiveToHero(hero);
            ledger.Pay(gold, 20_000);
            StartMission(hero, OfferTributes);
            StartMission(hero, LiberateSet);
        });
        int oldItemCount = Character.a_vITEMs.Count;

        // Select three pieces by their places in the list. Another one, in place 1, is selected and deselected again.
        player.Tap("register");
        player.Answer("text_key_ui_reg_skill_open_item_shortage", Ok);
        TapPieces(0, 1, 2, 1, 9);

        // The screen shows the chance with these three.
        Assert.True(player.Shows("15.00%"));
        player.Picture("marked");
        TapAndConfirm("register", effect: "registered");
        Assert.Equal(
            KQ_AncientPartFlag.weapon | KQ_AncientPartFlag.helmet | KQ_AncientPartFlag.ring,
            Character.a_vAncientForce!.a_eRegPart
        );
        Assert.Equal(oldItemCount - 3, Character.a_vITEMs.Count);

        // Register the other seven. That is not enough to liberate the set.
        TapPieces(0, 1, 2, 3, 4, 5, 6);
        TapAndConfirm("register");
        Assert.True(player.Shows("All ten pieces"));
        Assert.False(player.CanTap("btn_skill_up/button"));

        // Offer 2,999 tributes of the first kind, and all 2,000 of the second.
        Open("Resource_register");
        for (int amount = 1; amount <= 3000; amount++)
        {
            TributeRows[0].OnIncrease();
            Assert.Equal(amount, TributeRows[0].a_lAmount);
        }

        player.Tap("tribute0/less");
        player.Drag("tribute1/amount", new Vector2(400, 0));
        player.Picture("feeding");
        Assert.True(player.Shows("91.65%"));
        TapAndConfirm("feed/button");
        Assert.Equal([2999, 2000, 0], Character.a_vAncientForce!.a_lResources);

        // Offer the missing ones in the window of the storage.
        Open("openStorage");
        player.Tap("popup_ancient_material_storage/tribute0/more");
        player.Drag("popup_ancient_material_storage/tribute2/amount", new Vector2(400, 0));
        player.Picture("storage");
        TapAndConfirm("store/button");

        // The set has all that it needs. A mark says that its skill can be unlocked.
        Assert.True(player.Shows("95.00%"));
        Assert.True(player.Shows("1,000 / 1,000"));
        Assert.NotNull(player.Find("one/fire/mark"));

        // Liberate the set. The hero learns its skill, whose ID is ten times that of the set.
        GoBack();
        player.Picture("ready");
        TapAndConfirm("btn_skill_up/button", effect: "freed");
        Assert.Equal(FireSet * 10, Character.GetSKILL(KQ_SkillSLOT.ancient_Active)?.a_iID);
        player.Picture("liberated");

        // Level up the second stat of the skill.
        player.Tap("stat_1");
        player.Tap("btn_skill_up/button");
        player.WaitForText("2 / 10");
        Open("Resource_register");

        // On the page of the tributes, the set has no mark any more.
        Assert.Null(player.Find("one/fire/mark"));
        player.AssertInSync();

        player = Scenario.Restart(player).SignIn();
        Assert.True(player.Missions.GetMission(OfferTributes)!.a_bComplete);
        Assert.True(player.Missions.GetMission(LiberateSet)!.a_bComplete);
        var skill = (KQ_CharSkillBase)Character.GetSKILL(KQ_SkillSLOT.ancient_Active)!;

        // Only the second stat of the skill has been levelled up.
        Assert.Equal([1, 2], skill.a_iSkillLevel!);
    }

    [Fact]
    public void Ancient_sets_can_be_browsed_with_arrows_and_picked_from_lists()
    {
        Open(prepare: (_, ledger) => ledger.Pay(ancient_soul, 5));
        player.Picture("empty");

        // The figure can be turned.
        float oldTurn = Screen.m_vFigure.Turn;
        player.Drag("relic", new Vector2(-100, 0));
        Assert.InRange(Screen.m_vFigure.Turn - oldTurn, 80, 120);

        // The set before the first one is the last one. After twenty steps, all have been visible.
        player.Press(Key.PadLeftShoulder);
        Assert.Equal(LastSet, Screen.GetCurrentGroupID());
        var visitedSets = new HashSet<int>();
        for (int step = 0; step < 20; step++)
        {
            player.Tap("arrow_r");
            visitedSets.Add(Screen.GetCurrentGroupID());
        }

        Assert.Equal(20, visitedSets.Count);

        // Pick a set from the lists.
        PickIceSet();
        Assert.Equal(IceSet, Screen.GetCurrentGroupID());

        // On the page of the tributes, a mark shows for which sets the player has some. They can look at such a set.
        // The way back leads to the picked one.
        Open("Resource_register");
        Assert.NotNull(player.Find("one/poison/mark"));
        player.Tap("one/poison");
        Assert.Equal(PoisonSet, Screen.m_vResourceSliderCtrl.a_iGurrentGroupID);
        player.Tap("topBar/back");
        Assert.Equal(IceSet, Screen.GetCurrentGroupID());
    }

    [Fact]
    public void A_ticket_changes_the_active_set_and_the_old_one_keeps_its_progress()
    {
        Open(
            prepare: (hero, ledger) =>
            {
                ledger.Pay(ancient_change_ticket, 1);

                // The hero has registered a ring for the fire set.
                hero.Record.a_vAncientForce!.a_eRegPart = KQ_AncientPartFlag.ring;
                StartMission(hero, CollectPieces, progress: 2);
            }
        );
        PickIceSet();
        player.Wait(0.3f);

        // Use the ticket to change from the fire set to the ice set.
        TapAndConfirm("btn_ancientforcechange");

        Assert.Equal(IceSet, Character.a_vAncientForce!.a_iSetGroupID);
        Assert.Equal(KQ_AncientPartFlag.ring, Character.GetAncientProgress(FireSet).a_eRegPart);

        // The mission counts the pieces of the active set.
        Assert.Equal(0, player.Missions.GetMission(CollectPieces)!.a_iProgressValue);
        player.AssertInSync();

        // Without another ticket, the button leads to the shop.
        player.Tap("arrow_l");
        player.Tap("btn_ancientforcechange");
        player.Answer("text_key_ui_ancient_change_ticket_shortage", Ok);
        player.RunTo("ui_scene_shop");
    }

    [Fact]
    public void Ancient_passives_raise_the_max_level_and_shorten_the_cooldown()
    {
        Open(level: 80, prepare: (hero, ledger) =>
        {
            ledger.Pay(gold, 60_000_000);
            StartMission(hero, UnlockPassive);

            // The hero has liberated all sets, and has levelled up their skills to the maximum.
            foreach (var lineage in (KQ_InfluenceType[])[Andarasa, Britrah, Deva, FiveLegend])
            {
                foreach (int set in AncientSets.GetSetIDs(hero.Record, lineage))
                    AncientForce.Liberate(hero.Record, set).a_iSkillLevel![0] = 10;
            }
        });
        Assert.True(player.Shows("Learn Legacy of Andarasa"));
        Assert.False(player.CanTap("btn_skill_up/button"));

        // Unlock the passive skill of the first lineage. The first time, the player cancels.
        Open("passive_skillinfo");
        player.Picture("past");
        player.Tap("btn_skill_up/button");
        player.WaitForText("Spend 5,000,000 gold on");
        player.TapButton("text_key_ui_cancel");
        TapAndConfirm("btn_skill_up/button", effect: "opened");
        player.Picture("after");
        Assert.True(player.Missions.GetMission(UnlockPassive)!.a_bComplete);

        // The final one needs those of all four lineages.
        player.Tap("final");
        player.Picture("barred");
        Assert.Equal("barred", SkillButtonStyle);
        player.Tap("btn_skill_up/button");
        player.WaitForText("all four lineages");
        player.TapButton(Ok);
        foreach (string passive in (string[])["britrah/passive", "deva/passive", "legends/passive", "final"])
        {
            Open(passive);
            Assert.DoesNotContain(ScreenInspector.Faults(), fault => fault.StartsWith("cut"));
            Assert.Equal("primary", SkillButtonStyle);
            TapAndConfirm("btn_skill_up/button");
        }

        // Level up the final one.
        player.Tap("btn_skill_up/button");
        player.WaitForText("Level 2 / ");
        player.Picture("final");

        // The back button of the top bar first closes the page, which shows the improved skill behind it.
        player.Tap("topBar/back");
        player.Wait(0.4f);
        // The passive skills have raised the max level from 10 to 12, and have shortened the cooldown of a minute.
        Assert.True(player.Shows("10 / 12"));
        Assert.True(player.Shows("Cooldown 57.6s"));
        player.AssertInSync();
        player.Tap("topBar/back");
        player.RunTo(KQ_Constant.m_strSceneTown);
    }

    [Fact]
    public void The_ancient_soul_lasts_an_hour_recharges_for_an_hour_and_allocates_nothing()
    {
        // The soul is a bonus that the player can activate in the screen of the ancient sets.
        Open();
        Open("btn_ancient_soul_buff");
        player.Picture("soul");
        player.Tap("call");
        player.WaitForText("Soul active: 59:");
        player.Picture("soul_runs", afterSeconds: 0.05f);
        player.WaitFor(() => player.CanTap("arrow_r"));
        Assert.True(Screen.a_vBuffRoot!.GetBuffItem((int)KQ_BuffID.AncientSoul)?.Owner.ActiveInTree);

        // While the soul is active, the open screen allocates no memory. The network may do so now and then, so only
        // the best of four measurements counts.
        Assert.Equal(0, Enumerable.Range(0, 4).Min(_ => player.BytesOfFrames(10)));
        AssertStageBonus(percent: 10);

        // After an hour, the soul has ended, and its rest of an hour has begun.
        Scenario.Advance(TimeSpan.FromMinutes(61));
        player.WaitForText("Soul resting: 58:");
        AssertStageBonus(percent: 0);

        // After another hour, it can be activated again.
        Scenario.Advance(TimeSpan.FromMinutes(60));
        player.WaitFor(() => player.CanTap("btn_ancient_soul_buff"));

        void AssertStageBonus(float percent)
        {
            // In a stage, the soul brings more gold and experience. For 100 points of experience, the bonus is equal to
            // the percentage.
            player.Ask(() => KQ_ResMGR.a_inst.a_iCurrentStageID = StageIds.Intro);
            float goldBonus = Character.BonusRate(KQ_EventType.hottime_goldboost, KQ_BuffOptionType.gold);
            Assert.Equal(percent, goldBonus);
            Assert.Equal(percent, Character.GetEventEXP(100));
        }
    }

    [Fact]
    public void The_town_highlights_the_ancient_soul_while_it_can_be_activated()
    {
        // The ancient soul is a bonus for heroes who follow an ancient set. This one has not activated it yet.
        player = Scenario.StartInTown(level: 30, prepare: (hero, _) => Follow(hero, FireSet));
        Assert.True(player.Town.a_vAncientBuffEffect!.Active);
    }

    [Fact]
    public void The_town_highlights_the_ancient_soul_again_after_its_cooldown()
    {
        player = Scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            Follow(hero, FireSet);

            // The soul is a bonus that lasts for an hour. It is active when the player arrives.
            Buffs.Start(hero, (int)KQ_BuffID.AncientSoul);
        });
        Assert.False(player.Town.a_vAncientBuffEffect!.Active);

        // The effect ends after an hour. The town shows an icon for the missing soul, but does not highlight it yet.
        Scenario.Advance(TimeSpan.FromMinutes(61));
        player.Wait(1);
        Assert.True(player.Town.a_vBuffRoot!.ContainsNoBuffItem(KQ_NoBuff.AncientSoul));
        Assert.False(player.Town.a_vAncientBuffEffect.Active);

        // The cooldown ends after another hour.
        Scenario.Advance(TimeSpan.FromMinutes(60));
        player.WaitFor(() => player.Town.a_vAncientBuffEffect.Active);
    }

    [Fact]
    public void Offering_tributes_without_enough_gold_leads_to_the_shop()
    {
        Open(
            prepare: (hero, ledger) =>
            {
                ledger.Pay(ancient_bless, 10);
                hero.SetAmount(gold, 0);
            }
        );
        Open("Resource_register");

        // Select one tribute, and try to offer it. That costs gold.
        player.Tap("tribute0/more");
        player.Tap("feed/button");
        player.Answer("text_key_ui_not_enough_gold", Ok);
        player.RunTo("ui_scene_shop");

        // The hero still has all tributes.
        Assert.Equal(10, player.Account.GetResources(ancient_bless));
    }

    [Fact]
    public void The_tribute_page_focuses_the_storage_button_if_there_are_no_tributes()
    {
        // The hero has no tributes, so there is nothing to select on the page.
        Open(prepare: (hero, _) => hero.SetAmount(ancient_soul, 0));
        player.PressByKeys(player.Widget("Resource_register"), Key.PadSouth);
        player.WaitFor(() => player.FocusedControl?.Name == "openStorage");

        // Each of the three rows says that there are no tributes. So does a message after a press on the button.
        player.Tap("feed/button");
        player.WaitFor(() => player.Texts.Count(text => text == "You don't have any of these tributes.") == 3 + 1);

        player.Back();
        player.PressByKeys(player.Widget("openStorage"), Key.PadSouth);
        player.WaitFor(() => player.FocusedControl?.Name == "close");
        player.Picture("empty_storage");

        // As soon as the player gets some, the open storage accepts them.
        player.Account.SetResources(ancient_wreckage, 5);
        player.WaitFor(() => player.CanTap("store/button"));
    }

    [Fact]
    public void Keyboard_focus_starts_on_an_owned_tribute_and_Enter_offers_it()
    {
        // The hero has only tributes of the second kind. Open the page of the tributes.
        Open(prepare: (_, ledger) => ledger.Pay(ancient_wreckage, 10));
        player.PressByKeys(player.Widget("Resource_register"));
        player.Wait(0.6f);

        // The focus is on the slider of this kind. Right selects one tribute, and Enter offers it.
        OfferOneTributeByKeyboard("tribute1/amount");

        // The focus is still there, so that the player can offer more.
        Assert.Same(player.Widget("tribute1/amount"), player.FocusedControl);
    }

    [Fact]
    public void Keyboard_focus_in_the_storage_starts_on_an_owned_tribute_and_Enter_offers_it()
    {
        // The hero has only tributes of the second kind. Open the page of the tributes, and then the storage.
        Open(prepare: (_, ledger) => ledger.Pay(ancient_wreckage, 10));
        player.PressByKeys(player.Widget("Resource_register"));
        player.Wait(0.6f);
        player.PressByKeys(player.Widget("openStorage"));
        player.Wait(0.6f);

        // The focus is on the slider of this kind. Right selects one tribute, and Enter offers it.
        OfferOneTributeByKeyboard("popup_ancient_material_storage/tribute1/amount");

        // The storage has closed, and its button has the focus again.
        Assert.Same(player.Widget("openStorage"), player.FocusedControl);
    }

    [Fact]
    public void Keyboard_focus_goes_to_gear_first_and_to_tributes_once_the_soul_is_active()
    {
        // The hero has one piece of gear that belongs to the set.
        Open(prepare: (hero, _) => GiveOnePiece(hero));

        // Select the piece of gear. The next control is the button that registers it.
        player.Press(Key.Down);
        Assert.Same(PieceSlot(0), player.FocusedControl);
        player.Press(Key.Enter);
        player.Press(Key.Down);
        Assert.Same(player.Widget("register"), player.FocusedControl);

        // The focus returns to the button of a page after the page has been closed.
        foreach (string page in (string[])["Resource_register", "passive_skillinfo"])
        {
            player.PressByKeys(player.Widget(page));
            player.Wait(0.6f);
            GoBack();
            Assert.Same(player.Widget(page), player.FocusedControl);
        }

        // Activate the soul. Its button is disabled after that, so the focus moves to the button of the tributes.
        player.PressByKeys(player.Widget("btn_ancient_soul_buff"));
        player.Wait(0.6f);
        player.Press(Key.Enter);
        player.WaitForText("Soul active: 59:");
        player.Wait(0.2f);
        Assert.Same(player.Widget("Resource_register"), player.FocusedControl);
    }

    [Fact]
    public void New_tributes_can_be_offered_at_once_and_keep_the_selected_amounts()
    {
        Open(prepare: (_, ledger) => ledger.Pay(ancient_bless, 10));
        Open("Resource_register");
        player.Tap("tribute0/more");

        // More tributes arrive, for example by mail.
        player.Account.SetResources(ancient_bless, 20);
        player.Account.SetResources(ancient_wreckage, 5);
        player.Wait(0.1f);

        // The page shows the new number. One tribute is still selected, and the new kind can be selected too.
        Assert.True(player.Shows("20"));
        Assert.Equal(1, TributeRows[0].a_lAmount);
        player.Tap("tribute1/more");
        Assert.Equal(1, TributeRows[1].a_lAmount);
    }

    [Fact]
    public void An_unexpected_refusal_to_register_gear_changes_nothing()
    {
        Open(prepare: (hero, _) => GiveOnePiece(hero));
        TapPieces(0);

        // The service doesn't know the piece any more.
        long piece = Character.a_vITEMs[^1].a_lGUID;
        Scenario.InService(service => service.Db.Execute($"DELETE FROM item WHERE guid = {piece}"));

        player.Tap("register");
        player.TapButton(Ok);
        player.TapButton("text_key_ui_ignore");
        player.WaitFor(() => player.CanTap("register"));
        Assert.Equal(KQ_AncientPartFlag.none, Character.a_vAncientForce!.a_eRegPart);
    }

    [Fact]
    public void An_empty_success_reply_changes_nothing_and_runs_no_callback()
    {
        Open();
        var screen = Screen;

        // The reply reports no error, but its tables have no rows.
        var emptyReply = JsonNode.Parse(new Reply().AddTable().AddTable().ToString());

        // The callback would switch the screen's input off.
        player.Ask(() =>
        {
            var callback = screen.CreateEventDelegate(screen, nameof(screen.OnDisableUICamera));
            player.Account.OnAPI_SAVE_CHAR_ANCIENT(emptyReply, bERROR: false, strERROR: null, callback);
            return true;
        });
        player.Wait(0.3f);

        Assert.Equal(FireSet, Character.a_vAncientForce?.a_iSetGroupID);
        Assert.True(player.CanTap("arrow_r"));
    }

    [Theory]
    [InlineData(1, 24205)]
    [InlineData(2, 24305)]
    public void Heroes_without_an_ancient_set_choose_one_for_their_class_in_town(byte classSlot, int darkSetOfClass)
    {
        player = Scenario.StartInTown(level: 13, slot: classSlot);

        // Take away the set with which the hero was created.
        Scenario.InService(service => service.Db.Execute($"DELETE FROM ancient_force"));
        Character.ClearAncient();

        // Choose the set of darkness. Each class has its own variant of it.
        player.TapSideButton("ancients");
        Open("legends");
        Open("dark");
        player.Picture("select");
        player.Tap("follow");
        player.RunTo(KQ_Constant.m_strSceneAncientForce).Wait(0.5f);

        Assert.Equal(darkSetOfClass, Screen.GetCurrentGroupID());
        Assert.True(player.CanTap("btn_ancient_soul_buff"));
        player.Picture($"weapon{classSlot}");
        player.AssertInSync();
        player.Back();
        player.RunTo(KQ_Constant.m_strSceneTown);
    }

    [Fact]
    public void The_shop_delivers_the_chosen_tribute()
    {
        const int TributesOfChoice = 2050;
        const int Price = 30;
        const int OdinAtStart = 45;
        player = Scenario.StartInShop((odin, OdinAtStart));
        player.TapShopTab("stones");
        player.ScrollToRow("100 Tributes");
        player.Tap(player.Card(TributesOfChoice));

        // The player changes their mind before they buy.
        Open("bless");
        Open("token");
        player.Picture("selector");
        player.Tap("ok_btn/button");
        player.TapButton(Ok);
        player.WaitFor(() => player.Find("popup_ancient_tribute_selector") == null);

        Assert.Equal(100, player.Account.GetResources(ancient_token));
        Assert.Equal(OdinAtStart - Price, player.Account.GetResources(odin));
    }

    [Fact]
    public void Other_players_see_the_ancient_skills_element_and_its_cooldown_matches_the_panel()
    {
        var ada = Enter(Hero("Ada"));
        player = Enter(Scenario.StartHero(level: 80, nickname: "Bo", prepare: (hero, _) =>
            {
                Follow(hero, IceSet);
                AncientForce.Liberate(hero.Record, IceSet);

                // This passive skill shortens the cooldown.
                AncientForce.UnlockPassive(hero.Record, Final).a_iSkillLevel![0] = 5;
                AncientKit.GiveToHero(hero);
            }));
        var skill = Character.GetSKILL(KQ_SkillSLOT.ancient_Active)!;
        player.WaitFor(() => Sees(ada, player).Exists());
        skill.ResetCoolTime();

        // Wait until the hero stands still, and use the ancient skill with its key.
        player.WaitFor(() => player.HeroInStage.GetCurrentAnimState() == 0);
        player.Wait(0.2f);
        player.Press(Key.Digit4);
        player.WaitFor(() => !skill.IsReady());

        // Ada hears the sound of ice.
        var world = Sees(ada, player)!.Owner.Parent!;
        ada.WaitFor(() => world.FindAll<SoundSource>().Any(sound => sound.Clip?.Name.EndsWith("_ice") == true));
        ada.Picture("cast", afterSeconds: 0.15f);

        // The skill needs a minute, which the passive skill has shortened.
        float shownCooldown = player.Ask(() => KQ_AncientForceSkillCtrl.GetSkillIReuseTime(IceSet));
        Assert.Equal(shownCooldown, skill.a_fReuseTime, 3f);
        Assert.InRange(skill.a_fReuseTime, 51, 54);
    }

    /// <summary>Lets the hero follow this set, without any progress in this or another one.</summary>
    private static void Follow(Hero hero, int set)
    {
        hero.Service.Db.Execute($"DELETE FROM ancient_force WHERE character = {hero.Serial}");
        hero.Record.ClearAncient();
        hero.Record.m_dicAncientForce[set] = new KQ_AncientForce(set, bApplying: true);
        hero.Service.Db.Execute(
            $"INSERT INTO ancient_force (character, set_id, applying) VALUES ({hero.Serial}, {set}, 1)"
        );
    }

    private static void StartMission(Hero hero, int id, int progress = 0) =>
        Missions.Store(
            hero.Service.Db,
            hero.Account,
            new StoredMission(id, id, Complete: false, Rewarded: false, 0, progress)
        );

    /// <summary>Gives the hero one piece of the fire set, which they can register.</summary>
    private static void GiveOnePiece(Hero hero) => hero.Give(AncientKit.CreatePiece(AncientSets.GetPieces(FireSet)[3]));

    /// <summary>Starts a hero who follows the fire set, and opens the screen of the ancient sets.</summary>
    private void Open(int level = 30, Action<Hero, Ledger>? prepare = null)
    {
        player = Scenario.StartHero(KQ_Constant.m_strSceneAncientForce, level, prepare: (hero, ledger) =>
        {
            Follow(hero, FireSet);
            prepare?.Invoke(hero, ledger);
        });
        player.Wait(0.4f);
    }

    /// <summary>Taps a button that opens a page, a window or a list.</summary>
    private void Open(string button)
    {
        player.WaitAndTap(button);
        player.Wait(0.4f);
    }

    private void GoBack()
    {
        player.Back();
        player.Wait(0.4f);
    }

    private void PickIceSet()
    {
        Open("category");
        player.Picture("picker");
        Pick("Andarasa");
        Open("group");
        Pick(Localization.Get(AncientSets.GetAncientNameKEY(Andarasa, 1)));

        void Pick(string entry)
        {
            var labels = player.Widget("popup_select_item_ancient_category").FindAll<Label>();
            player.Tap(labels.First(label => label.PlainText == entry).Owner.Parent!);
            player.Wait(0.4f);
        }
    }

    private SceneObject PieceSlot(int index) => Screen.m_vRegistrableItems.FindRow<KQ_ItemCtrl>(index)!.Owner;

    /// <summary>Selects pieces of gear in the list, or deselects them.</summary>
    private void TapPieces(params int[] indices)
    {
        foreach (int index in indices)
            player.Tap(PieceSlot(index));
    }

    private void OfferOneTributeByKeyboard(string slider)
    {
        Assert.Same(player.Widget(slider), player.FocusedControl);
        player.Picture("start");
        player.Press(Key.Right);
        player.Wait(0.5f);
        Assert.Same(player.Widget(slider), player.FocusedControl);
        player.Picture("chosen");

        player.Press(Key.Enter);
        player.Wait(0.5f);
        Assert.True(player.Shows("Pay 200 gold to offer 1 of your tributes?"));
        player.Picture("asked");
        player.Press(Key.Enter);
        player.WaitFor(() => player.Account.GetResources(ancient_wreckage) == 10 - 1);
        player.Wait(1);
        player.Picture("offered");
    }

    /// <summary>
    /// Presses the button, confirms the message, and waits for the reply and the effect. The screen must not accept
    /// input in the meantime.
    /// </summary>
    private void TapAndConfirm(string button, string? effect = null)
    {
        player.Tap(button);
        player.TapButton(Ok);
        if (effect != null)
        {
            player.WaitFor(() => player.Find(effect) != null);
            player.Picture($"{effect}_effect", afterSeconds: 0.35f);
            Assert.False(player.CanTap("topBar/back"));
        }

        player.Wait(0.3f);
        player.WaitFor(() => !player.Account.m_bAPIProcess && player.CanTap("topBar/back"));
        player.Wait(0.3f);
    }
}
