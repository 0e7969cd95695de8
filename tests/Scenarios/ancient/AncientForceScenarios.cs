using Orvane.Service;
using static Orvane.Game.KQ_InfluenceType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the screen of the ancient sets. A hero has one active set at a time. When they have registered its ten pieces
/// of gear and offered enough tributes, they can liberate it, which gives them a skill. They can also activate the
/// ancient soul, a bonus for the experience and gold that they get in stages.
/// </summary>
public sealed class AncientForceScenarios : SharedStage
{
    // Ids of ancient sets.
    private const int FireSet = 21101;
    private const int IceSet = 21102;
    private const int PoisonSet = 21104;
    private const int LastSet = 24105;
    private const int DarkSetOfSabers = 24205;
    private const int DarkSetOfBlades = 24305;

    private const int SkillOfFireSet = 211010;

    // Places in the list of pieces while none of them is registered.
    private const int Weapon = 0;
    private const int Armour = 1;
    private const int Helmet = 2;
    private const int Ring = 9;

    private const byte SlotOfSaber = 1;
    private const byte SlotOfBlade = 2;

    /// <summary>The flags of all ten pieces of gear.</summary>
    private const KQ_AncientPartFlag AllPieces = (KQ_AncientPartFlag)((1 << 10) - 1);

    // Ids of missions.
    private const int OfferTributes = 20505;
    private const int LiberateSet = 20805;
    private const int CollectPieces = 20704;
    private const int LearnPassive = 20807;

    private const string Ok = "text_key_ui_ok";

    private Player player = null!;

    private KQ_AncientForceUI Screen => player.InGame(() => KQ_AncientForceUI.Current!);

    private KQ_CharacterDB Character => player.Account.GetCharacterDB()!;

    /// <summary>The rows of the tribute page, on which the player selects how many tributes to offer.</summary>
    private KQ_AncientMaterialStorageItemCtrl[] TributeRows => Screen.m_vResourceSliderCtrl.m_vRows;

    /// <summary>The style of the button that unlocks and levels up a skill.</summary>
    private string? SkillButtonStyle => player.Widget("btn_skill_up/button").Get<Button>()!.Style;

    /// <summary>The screen shows the progress: each piece brings 5 percent, and the tributes bring the rest.</summary>
    [Fact]
    public void Registering_gear_for_an_ancient_set_uses_it_up_and_raises_the_progress()
    {
        OpenAncientScreen(level: 80, prepare: (hero, _) => AncientKit.GiveToHero(hero));
        int oldItemCount = Character.a_vITEMs.Count;

        // Without a selected piece, the button only shows a message.
        player.Tap("register");
        player.AnswerMessageBox("text_key_ui_reg_skill_open_item_shortage", Ok);

        // Select three pieces. The second tap on the armour deselects it again.
        TapPieces(Weapon, Armour, Helmet, Armour, Ring);
        Assert.True(player.Shows("15.00%"));
        player.Picture("marked");

        TapAndConfirm("register", effect: "registered");
        var registered = KQ_AncientPartFlag.weapon | KQ_AncientPartFlag.helmet | KQ_AncientPartFlag.ring;
        Assert.Equal(registered, Character.a_vAncientForce!.a_eRegPart);
        Assert.Equal(oldItemCount - 3, Character.a_vITEMs.Count);

        // Register the other seven. Without tributes, that is not enough to liberate the set.
        TapPieces(0, 1, 2, 3, 4, 5, 6);
        TapAndConfirm("register");
        Assert.True(player.Shows("All ten pieces"));
        Assert.Null(player.Find("btn_skill_up"));
    }

    [Fact]
    public void A_hero_who_has_offered_all_tributes_liberates_the_ancient_set_and_learns_its_skill()
    {
        OpenAncientScreen(level: 80, prepare: RegisterAllPiecesAndGiveTributes);
        OfferMostTributesOnTheirPage();
        OfferTheOtherTributesInTheStorage();

        // A mark says that the set can be liberated now. This gives the hero its skill.
        Assert.NotNull(player.Find("one/fire/mark"));
        GoBack();
        player.Picture("ready");
        TapAndConfirm("btn_skill_up/button", effect: "freed");
        Assert.Equal(SkillOfFireSet, Character.GetSKILL(KQ_SkillSLOT.ancient_Active)?.a_iID);
        player.Picture("liberated");
        LevelUpSecondStatOfSkill();

        // The set is liberated, so it has no mark any more.
        OpenPage("Resource_register");
        Assert.Null(player.Find("one/fire/mark"));
        player.AssertSameDataAsService();

        // After a restart, the hero still has the skill, with level 2 for its second stat.
        player = Scenario.RestartGame(player).SignIn();
        var skill = (KQ_CharSkillBase)Character.GetSKILL(KQ_SkillSLOT.ancient_Active)!;
        Assert.Equal([1, 2], skill.a_iSkillLevel!);
        Assert.True(player.Missions.GetMission(OfferTributes)!.a_bComplete);
        Assert.True(player.Missions.GetMission(LiberateSet)!.a_bComplete);
    }

    [Fact]
    public void The_player_can_turn_the_relic_of_an_ancient_set_and_look_at_all_other_sets()
    {
        const int SetCount = 20;
        OpenAncientScreen();
        player.Picture("empty");

        // Dragging by 100 pixels turns the relic by about 100 degrees.
        float oldTurn = Screen.m_vFigure.Turn;
        player.Drag("relic", new Vector2(-100, 0));
        Assert.InRange(Screen.m_vFigure.Turn - oldTurn, 80, 120);

        // The sets are in a circle. One step back from the first set is the last one.
        player.Press(Key.PadLeftShoulder);
        Assert.Equal(LastSet, Screen.GetCurrentGroupID());

        // The arrow leads forwards through the whole circle.
        var visitedSets = new HashSet<int>();
        for (int step = 0; step < SetCount; step++)
        {
            player.Tap("arrow_r");
            visitedSets.Add(Screen.GetCurrentGroupID());
        }

        Assert.Equal(SetCount, visitedSets.Count);
    }

    [Fact]
    public void The_screen_still_shows_the_same_ancient_set_after_a_look_at_the_tributes_for_another_one()
    {
        OpenAncientScreen(prepare: (_, ledger) => ledger.Grant(ancient_soul, 5));
        PickIceSet();
        Assert.Equal(IceSet, Screen.GetCurrentGroupID());

        // On the page of the tributes, marks show the sets for which the player has some. An ancient soul is a tribute
        // for several sets. Look at the poison set.
        OpenPage("Resource_register");
        Assert.NotNull(player.Find("one/poison/mark"));
        player.Tap("one/poison");
        Assert.Equal(PoisonSet, Screen.m_vResourceSliderCtrl.a_iGurrentGroupID);

        player.Tap("topBar/back");
        Assert.Equal(IceSet, Screen.GetCurrentGroupID());
    }

    [Fact]
    public void A_ticket_changes_the_active_set_and_the_old_one_keeps_its_progress()
    {
        OpenAncientScreen(
            prepare: (hero, ledger) =>
            {
                ledger.Grant(ancient_change_ticket, 1);

                // The hero has found two pieces of the fire set, and has registered one of them, a ring.
                hero.Record.a_vAncientForce!.a_eRegPart = KQ_AncientPartFlag.ring;
                StartMission(hero, CollectPieces, progress: 2);
            }
        );

        // Use the ticket to change from the fire set to the ice set.
        PickIceSet();
        player.Wait(0.3f);
        TapAndConfirm("btn_ancientforcechange");

        Assert.Equal(0, player.AmountOf(ancient_change_ticket));
        Assert.Equal(IceSet, Character.a_vAncientForce!.a_iSetGroupID);
        Assert.Equal(KQ_AncientPartFlag.ring, Character.GetAncientProgress(FireSet).a_eRegPart);

        // The mission counts only the pieces of the active set, so it begins again.
        Assert.Equal(0, player.Missions.GetMission(CollectPieces)!.a_iProgressValue);
        player.AssertSameDataAsService();
    }

    /// <summary>
    /// A hero who has liberated all ancient sets of a lineage can learn its passive skill. There are four lineages, and
    /// one final passive skill.
    /// </summary>
    [Fact]
    public void Ancient_passives_raise_the_max_level_and_shorten_the_cooldown_of_ancient_skills()
    {
        OpenAncientScreen(level: 80, prepare: GiveAllSetsAndGoldForPassives);

        // The skill of the set already has the highest level, so the screen suggests a passive skill.
        Assert.True(player.Shows("Learn Legacy of Andarasa to raise the max level"));
        Assert.Null(player.Find("btn_skill_up"));

        // Learn the passive skills of all four lineages, and then the final one.
        LearnPassiveOfAndarasa();
        AssertFinalPassiveIsBarred();
        UnlockPassive("britrah/passive");
        UnlockPassive("deva/passive");
        UnlockPassive("legends/passive");
        UnlockPassive("final");
        LevelUpFinalPassive();

        // Behind this page is the skill of the set. The first passive skill has raised its max level from 10 to 12. The
        // final one has level 2, and each level shortens the cooldown of 60 seconds by 2 percent.
        player.Tap("topBar/back");
        player.Wait(0.4f);
        Assert.True(player.Shows("10 / 12"));
        Assert.True(player.Shows("Cooldown 57.6s"));
        player.AssertSameDataAsService();

        // The first press on this button has only closed the page. The next one leaves the screen.
        player.Tap("topBar/back");
        player.WaitForScene(KQ_Constant.m_strSceneTown);
    }

    [Fact]
    public void The_ancient_soul_is_active_for_an_hour_and_can_be_activated_again_an_hour_later()
    {
        OpenAncientScreen();
        OpenPage("btn_ancient_soul_buff");
        player.Picture("soul");

        // Activate the soul.
        player.Tap("call");
        WaitForSoulCountdown("59:");
        player.Picture("soul_runs", afterSeconds: 0.05f);
        AssertStageBonus(percent: 10);

        // A minute after the soul has ended, almost 59 minutes are left until it can be activated again.
        Scenario.AdvanceClock(TimeSpan.FromMinutes(61));
        WaitForSoulCountdown("58:");
        AssertStageBonus(percent: 0);

        Scenario.AdvanceClock(TimeSpan.FromMinutes(60));
        player.WaitFor(() => player.CanTap("btn_ancient_soul_buff"));
    }

    [Fact]
    public void The_active_ancient_soul_allocates_memory_only_when_its_countdown_changes()
    {
        OpenAncientScreen(prepare: (hero, _) => Buffs.Start(hero, (int)KQ_BuffID.AncientSoul));
        WaitForSoulCountdown("59:");
        Assert.True(Screen.a_vBuffRoot!.GetBuffItem((int)KQ_BuffID.AncientSoul)?.Owner.ActiveInTree);

        // The countdown changes every second, which is every 60 frames, and the network allocates something now and
        // then. So measure four short periods, and take the best one.
        var allocatedBytes = Enumerable.Range(0, 4).Select(_ => player.BytesAllocatedInFrames(10));
        Assert.Equal(0, allocatedBytes.Min());
    }

    [Fact]
    public void The_town_highlights_the_ancient_soul_if_the_hero_can_activate_it()
    {
        // This hero has not activated the ancient soul yet.
        player = Scenario.StartInTown(level: 30, prepare: (hero, _) => ActivateSet(hero, FireSet));
        Assert.True(player.Town.a_vAncientBuffEffect!.Active);
    }

    [Fact]
    public void The_town_highlights_the_ancient_soul_again_after_its_cooldown()
    {
        player = Scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            ActivateSet(hero, FireSet);

            // The soul lasts for an hour. It is active when the player arrives.
            Buffs.Start(hero, (int)KQ_BuffID.AncientSoul);
        });
        var highlight = player.Town.a_vAncientBuffEffect!;
        Assert.False(highlight.Active);

        // After an hour, the bonus has ended. An icon says so, but the player can't activate the soul again yet.
        Scenario.AdvanceClock(TimeSpan.FromMinutes(61));
        player.Wait(1);
        bool showsIconOfMissingBonus = player.Town.a_vBuffRoot!.ContainsNoBuffItem(KQ_NoBuff.AncientSoul);
        Assert.True(showsIconOfMissingBonus);
        Assert.False(highlight.Active);

        // The cooldown ends after another hour.
        Scenario.AdvanceClock(TimeSpan.FromMinutes(60));
        player.WaitFor(() => highlight.Active);
    }

    [Fact]
    public void Without_a_ticket_or_gold_the_screen_of_the_ancient_sets_leads_to_the_shop()
    {
        OpenAncientScreen(
            prepare: (hero, ledger) =>
            {
                ledger.Grant(ancient_bless, 10);
                hero.SetAmount(ancient_change_ticket, 0);
                hero.SetAmount(gold, 0);
            }
        );

        // Try to change to another set, which costs a ticket.
        player.Tap("arrow_r");
        player.Tap("btn_ancientforcechange");
        player.AnswerMessageBox("text_key_ui_ancient_change_ticket_shortage", Ok);
        player.WaitForScene("ui_scene_shop");

        // Come back, and try to offer a tribute, which costs gold.
        player.GoTo(KQ_Constant.m_strSceneAncientForce).Wait(0.4f);
        OpenPage("Resource_register");
        player.Tap("tribute0/more");
        player.Tap("feed/button");
        player.AnswerMessageBox("text_key_ui_not_enough_gold", Ok);
        player.WaitForScene("ui_scene_shop");

        // The hero still has all tributes.
        Assert.Equal(10, player.AmountOf(ancient_bless));
    }

    [Fact]
    public void Players_without_tributes_can_open_the_empty_storage_and_use_it_as_soon_as_some_arrive()
    {
        OpenAncientScreen(prepare: (hero, _) => hero.SetAmount(ancient_soul, 0));

        // There is nothing to select on the page, so the focus starts on the button of the storage.
        player.FocusAndPress(player.Widget("Resource_register"), Key.PadSouth);
        player.WaitFor(() => player.FocusedControl?.Name == "openStorage");

        player.Tap("feed/button");
        player.WaitForText("Choose how many tributes to offer.");
        player.PressEscape();

        // In the storage, the button for an offer only closes it.
        const string Storage = "popup_ancient_material_storage";
        player.FocusAndPress(player.Widget("openStorage"), Key.PadSouth);
        player.WaitFor(() => player.CanTap("store/button"));
        player.Picture("empty_storage");
        player.Tap("store/button");
        player.WaitFor(() => player.Find(Storage) == null);

        // Some tributes arrive while the storage is open.
        player.Tap("openStorage");
        Assert.False(player.CanTap($"{Storage}/tribute1/amount"));
        player.Account.SetResources(ancient_wreckage, 5);
        player.WaitFor(() => player.CanTap($"{Storage}/tribute1/amount"));
    }

    [Fact]
    public void Keyboard_focus_starts_on_an_owned_kind_of_tribute_and_Enter_offers_it()
    {
        // The hero has only tributes of the second kind, whose rows are called "tribute1".
        OpenAncientScreen(prepare: (_, ledger) => ledger.Grant(ancient_wreckage, 11));

        // After an offer on the page of the tributes, the focus is still there, so that the player can offer more.
        PressAndWait("Resource_register");
        OfferOneTributeByKeyboard("tribute1/amount");
        Assert.Same(player.Widget("tribute1/amount"), player.FocusedControl);

        // After an offer in the storage, it closes, and its button has the focus again.
        PressAndWait("openStorage");
        OfferOneTributeByKeyboard("popup_ancient_material_storage/tribute1/amount");
        Assert.Same(player.Widget("openStorage"), player.FocusedControl);
    }

    /// <summary>With more tributes, an arrow key selects a tenth of them at once.</summary>
    [Fact]
    public void If_the_player_has_fewer_than_ten_tributes_each_arrow_key_selects_one_more_or_less()
    {
        // The hero has only tributes of the second kind, so the focus starts on their slider.
        OpenAncientScreen(prepare: (_, ledger) => ledger.Grant(ancient_wreckage, 3));
        PressAndWait("Resource_register");
        Assert.Same(player.Widget("tribute1/amount"), player.FocusedControl);

        player.Press(Key.Right);
        Assert.Equal(1, SelectedAmount(row: 1));

        player.Press(Key.Right);
        Assert.Equal(2, SelectedAmount(row: 1));

        player.Press(Key.Left);
        Assert.Equal(1, SelectedAmount(row: 1));
    }

    [Fact]
    public void Arrow_keys_lead_to_a_piece_of_gear_and_then_to_the_button_that_registers_it()
    {
        // The hero has one piece of gear that belongs to the set.
        OpenAncientScreen(prepare: (hero, _) => GiveOnePiece(hero));

        player.Press(Key.Down);
        Assert.Same(PieceSlot(0), player.FocusedControl);

        // Select the piece, so that it can be registered.
        player.Press(Key.Enter);
        player.Press(Key.Down);
        Assert.Same(player.Widget("register"), player.FocusedControl);
    }

    [Fact]
    public void The_focus_returns_to_the_button_of_a_closed_page_or_to_the_next_one_if_it_is_disabled()
    {
        OpenAncientScreen();

        foreach (string page in (string[])["Resource_register", "passive_skillinfo"])
        {
            PressAndWait(page);
            GoBack();
            Assert.Same(player.Widget(page), player.FocusedControl);
        }

        // Activate the ancient soul. A light appears, during which the player can press nothing. The button is disabled
        // after that, so the focus moves to the next one, which opens the page of the tributes.
        PressAndWait("btn_ancient_soul_buff");
        player.Press(Key.Enter);
        WaitForSoulCountdown("59:");
        player.Wait(0.2f);
        Assert.Null(player.FocusedControl);
        player.WaitFor(() => player.FocusedControl != null);
        Assert.Same(player.Widget("Resource_register"), player.FocusedControl);
    }

    [Fact]
    public void Tributes_that_arrive_can_be_offered_at_once_and_change_no_selected_amount()
    {
        OpenAncientScreen(prepare: (_, ledger) => ledger.Grant(ancient_bless, 10));

        // Select one tribute of the first kind.
        OpenPage("Resource_register");
        player.Tap("tribute0/more");

        // More of them arrive, for example by mail, and also some of the second kind.
        player.Account.SetResources(ancient_bless, 20);
        player.Account.SetResources(ancient_wreckage, 5);
        player.Wait(0.1f);

        // The page shows the new number. One tribute is still selected.
        Assert.True(player.Shows("20"));
        Assert.Equal(1, SelectedAmount(row: 0));

        // The second kind can be selected too.
        player.Tap("tribute1/more");
        Assert.Equal(1, SelectedAmount(row: 1));
    }

    [Fact]
    public void Gear_that_the_service_refuses_to_register_does_not_count()
    {
        OpenAncientScreen(prepare: (hero, _) => GiveOnePiece(hero));
        TapPieces(0);

        // Delete the piece without telling the game. So the service refuses to register it.
        long piece = Character.a_vITEMs[^1].a_lGUID;
        Scenario.InService(service => service.Db.Execute($"DELETE FROM item WHERE guid = {piece}"));

        // Confirm the registration, and ignore the error message.
        player.Tap("register");
        player.TapButton(Ok);
        player.TapButton("text_key_ui_ignore");

        player.WaitFor(() => player.CanTap("register"));
        Assert.Equal(KQ_AncientPartFlag.none, Character.a_vAncientForce!.a_eRegPart);
    }

    [Fact]
    public void A_reply_without_data_changes_nothing_and_runs_no_callback()
    {
        OpenAncientScreen();
        var screen = Screen;

        // This is a reply to a change of the active set. It reports no error, but its tables have no rows.
        var emptyReply = JsonNode.Parse(new Reply().AddTable().AddTable().ToString());

        // The callback is only for a successful change. If it ran, the player could tap nothing after this.
        player.InGame(() =>
        {
            var switchInputOff = screen.CreateEventDelegate(screen, nameof(screen.OnDisableUICamera));
            player.Account.OnAPI_SAVE_CHAR_ANCIENT(emptyReply, bERROR: false, strERROR: null, switchInputOff);
            return true;
        });
        player.Wait(0.3f);

        // The set is still the same, and the player can still tap something, because the callback has not run.
        Assert.Equal(FireSet, Character.a_vAncientForce?.a_iSetGroupID);
        Assert.True(player.CanTap("arrow_r"));
    }

    /// <summary>There is a set of darkness for each class.</summary>
    [Theory]
    [InlineData(SlotOfSaber, DarkSetOfSabers)]
    [InlineData(SlotOfBlade, DarkSetOfBlades)]
    public void Heroes_without_an_ancient_set_choose_one_for_their_class_in_town(byte slot, int darkSetOfClass)
    {
        player = Scenario.StartInTown(level: 13, slot: slot);

        // Take away the set with which the hero was created.
        Scenario.InService(service => service.Db.Execute($"DELETE FROM ancient_force"));
        Character.ClearAncient();

        // Choose the set of darkness.
        player.TapSideButton("ancients");
        OpenPage("legends");
        OpenPage("dark");
        player.Picture("select");
        player.Tap("follow");

        // The game shows the set on its screen, where the player can use it.
        player.WaitForScene(KQ_Constant.m_strSceneAncientForce).Wait(0.5f);
        Assert.Equal(darkSetOfClass, Screen.GetCurrentGroupID());
        Assert.True(player.CanTap("btn_ancient_soul_buff"));
        player.Picture($"weapon{slot}");
        player.AssertSameDataAsService();

        player.PressEscape();
        player.WaitForScene(KQ_Constant.m_strSceneTown);
    }

    [Fact]
    public void The_shop_delivers_the_kind_of_tributes_that_was_selected_last()
    {
        const int TributeChoiceBox = 2050;
        const int PriceInOdin = 30;
        const int OdinAtStart = 45;
        player = Scenario.StartInShop((odin, OdinAtStart));
        player.TapShopTab("stones");
        player.ScrollToRow("100 Tributes");
        player.Tap(player.ShopCard(TributeChoiceBox));

        // The window offers several kinds of tributes. Select one, and then another, and buy it.
        player.WaitAndTap("bless");
        player.Wait(0.4f);
        player.WaitAndTap("token");
        player.Wait(0.4f);
        player.Picture("selector");
        player.Tap("ok_btn/button");
        player.TapButton(Ok);
        player.WaitFor(() => player.Find("popup_ancient_tribute_selector") == null);

        Assert.Equal(100, player.AmountOf(ancient_token));
        Assert.Equal(OdinAtStart - PriceInOdin, player.AmountOf(odin));
    }

    [Fact]
    public void Others_hear_the_skill_of_the_ice_set_and_its_cooldown_is_as_long_as_the_screen_says()
    {
        var ada = Enter(Hero("Ada"));
        player = Enter(StartHeroWithIceSkill("Bo"));
        player.WaitFor(() => Sees(ada, player).Exists());

        var skill = Character.GetSKILL(KQ_SkillSLOT.ancient_Active)!;
        UseWithKey(skill, Key.Digit4);

        // The other player hears the sound of ice.
        var world = Sees(ada, player)!.Owner.Parent!;
        ada.WaitFor(() => world.FindAll<SoundSource>().Any(sound => sound.Clip?.Name.EndsWith("_ice") == true));
        ada.Picture("cast", afterSeconds: 0.15f);

        // The screen shows the full cooldown, which a passive skill has shortened from 60 to 54 seconds. It has been
        // running for less than three seconds.
        float shownCooldown = player.InGame(() => KQ_AncientForceSkillCtrl.GetSkillIReuseTime(IceSet));
        float remainingCooldown = skill.a_fReuseTime;
        Assert.Equal(54, shownCooldown, tolerance: 0.01f);
        Assert.InRange(remainingCooldown, 51, 54);
    }

    /// <summary>Makes this the active set of the hero, without any progress in this or another one.</summary>
    private static void ActivateSet(Hero hero, int set)
    {
        hero.Service.Db.Execute($"DELETE FROM ancient_force WHERE character = {hero.Serial}");
        hero.Record.ClearAncient();
        hero.Record.m_dicAncientForce[set] = new KQ_AncientForce(set, bApplying: true);
        hero.Service.Db.Execute(
            $"INSERT INTO ancient_force (character, set_id, applying) VALUES ({hero.Serial}, {set}, 1)"
        );
    }

    /// <summary>Lets the hero liberate all sets and level up their skills.</summary>
    private static void LiberateAllSets(Hero hero, int skillLevel)
    {
        foreach (var lineage in (KQ_InfluenceType[])[Andarasa, Britrah, Deva, FiveLegend])
        {
            foreach (int set in AncientSets.GetSetIDs(hero.Record, lineage))
                AncientForce.Liberate(hero.Record, set).a_iSkillLevel![0] = skillLevel;
        }
    }

    /// <summary>The tributes and the gold are enough to liberate the set.</summary>
    private static void RegisterAllPiecesAndGiveTributes(Hero hero, Ledger ledger)
    {
        hero.Record.a_vAncientForce!.a_eRegPart = AllPieces;
        AncientKit.GiveToHero(hero);
        ledger.Grant(gold, 20_000);
        StartMission(hero, OfferTributes);
        StartMission(hero, LiberateSet);
    }

    private Player StartHeroWithIceSkill(string nickname) =>
        Scenario.StartHero(level: 80, nickname: nickname, prepare: (hero, _) =>
        {
            ActivateSet(hero, IceSet);
            AncientForce.Liberate(hero.Record, IceSet);

            // This passive skill shortens the cooldown from 60 to 54 seconds.
            AncientForce.UnlockPassive(hero.Record, Final).a_iSkillLevel![0] = 5;

            // The hero can use the skill of the set only while wearing all its pieces.
            AncientKit.GiveToHero(hero);
        });

    /// <summary>Ends the cooldown of the skill, and presses its key when the hero stands still.</summary>
    private void UseWithKey(KQ_SkillBase skill, Key key)
    {
        skill.ResetCoolTime();
        player.WaitFor(() => player.HeroInStage.GetCurrentAnimState() == 0);
        player.Wait(0.2f);
        player.Press(key);
        player.WaitFor(() => !skill.IsReady());
    }

    private static void GiveAllSetsAndGoldForPassives(Hero hero, Ledger ledger)
    {
        ledger.Grant(gold, 60_000_000);
        StartMission(hero, LearnPassive);
        LiberateAllSets(hero, skillLevel: 10);
    }

    private static void StartMission(Hero hero, int id, int progress = 0) =>
        Missions.Store(
            hero.Service.Db,
            hero.Account,
            new StoredMission(id, id, Complete: false, Rewarded: false, Created: 0, progress)
        );

    /// <summary>Gives the hero one piece of the fire set, which they can register.</summary>
    private static void GiveOnePiece(Hero hero) => hero.Give(AncientKit.CreatePiece(AncientSets.GetPieces(FireSet)[3]));

    /// <summary>Starts a hero whose active set is the fire set, and opens the screen of the ancient sets.</summary>
    private void OpenAncientScreen(int level = 30, Action<Hero, Ledger>? prepare = null)
    {
        player = Scenario.StartHero(KQ_Constant.m_strSceneAncientForce, level, prepare: (hero, ledger) =>
        {
            ActivateSet(hero, FireSet);
            prepare?.Invoke(hero, ledger);
        });
        player.Wait(0.4f);
    }

    /// <summary>Taps a button that opens a page, a window or a list.</summary>
    private void OpenPage(string button)
    {
        player.WaitAndTap(button);
        player.Wait(0.4f);
    }

    private void GoBack()
    {
        player.PressEscape();
        player.Wait(0.4f);
    }

    private void PickIceSet()
    {
        OpenPage("category");
        player.Picture("picker");
        Pick("Andarasa");
        OpenPage("group");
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

    private long SelectedAmount(int row) => TributeRows[row].a_lAmount;

    /// <summary>Presses Enter on a button that opens a page or a window.</summary>
    private void PressAndWait(string button)
    {
        player.FocusAndPress(player.Widget(button));
        player.Wait(0.6f);
    }

    /// <summary>
    /// Offers one tribute of the second kind. The focus must be on its slider from the start. Right moves the slider by
    /// a tenth, so this is only one tribute if the player has 10 to 19.
    /// </summary>
    private void OfferOneTributeByKeyboard(string slider)
    {
        long oldAmount = player.AmountOf(ancient_wreckage);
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
        player.WaitFor(() => player.AmountOf(ancient_wreckage) == oldAmount - 1);
        player.Wait(1);
        player.Picture("offered");
    }

    /// <summary>Offers 2,999 of the 3,000 tributes of the first kind, and all 2,000 of the second.</summary>
    private void OfferMostTributesOnTheirPage()
    {
        OpenPage("Resource_register");
        for (int amount = 1; amount <= 3000; amount++)
        {
            TributeRows[0].OnIncrease();
            Assert.Equal(amount, SelectedAmount(row: 0));
        }

        player.Tap("tribute0/less");
        player.Drag("tribute1/amount", new Vector2(400, 0));
        player.Picture("feeding");

        // The gear has brought 50 percent of progress. 6,000 tributes would bring the other half.
        Assert.True(player.Shows("91.65%"));
        TapAndConfirm("feed/button");
        Assert.Equal([2999, 2000, 0], Character.a_vAncientForce!.a_lResources);
    }

    /// <summary>Offers the last tribute of the first kind, and all 1,000 of the third.</summary>
    private void OfferTheOtherTributesInTheStorage()
    {
        OpenPage("openStorage");
        player.Tap("popup_ancient_material_storage/tribute0/more");
        player.Drag("popup_ancient_material_storage/tribute2/amount", new Vector2(400, 0));
        player.Picture("storage");
        TapAndConfirm("store/button");

        // The last five percent come with the liberation.
        Assert.True(player.Shows("95.00%"));
        Assert.True(player.Shows("1,000 / 1,000"));
    }

    private void LevelUpSecondStatOfSkill()
    {
        player.Tap("stat_1");
        player.Tap("btn_skill_up/button");
        player.WaitForText("2 / 10");
    }

    /// <summary>
    /// Learns the passive skill of the first lineage. It costs much gold, so the game asks. The player refuses once and
    /// then agrees.
    /// </summary>
    private void LearnPassiveOfAndarasa()
    {
        OpenPage("passive_skillinfo");
        player.Picture("past");
        player.Tap("btn_skill_up/button");
        player.WaitForText("Spend 5,000,000 gold on");
        player.TapButton("text_key_ui_cancel");
        TapAndConfirm("btn_skill_up/button", effect: "opened");
        player.Picture("after");
        Assert.True(player.Missions.GetMission(LearnPassive)!.a_bComplete);
    }

    /// <summary>Fails unless the game says that the final passive skill needs those of all four lineages.</summary>
    private void AssertFinalPassiveIsBarred()
    {
        player.Tap("final");
        player.Picture("barred");
        Assert.Equal("barred", SkillButtonStyle);
        player.Tap("btn_skill_up/button");
        player.WaitForText("all four lineages");
        player.TapButton(Ok);
    }

    private void LevelUpFinalPassive()
    {
        player.Tap("btn_skill_up/button");
        player.WaitFor(() => player.TextOf("coolTime").StartsWith("2 / "));
        player.Picture("final");
    }

    /// <summary>Selects a passive skill that the hero can learn, and learns it.</summary>
    private void UnlockPassive(string name)
    {
        OpenPage(name);
        Assert.DoesNotContain(ScreenInspector.Faults(), fault => fault.StartsWith("cut"));
        Assert.Equal("primary", SkillButtonStyle);
        TapAndConfirm("btn_skill_up/button");
    }

    /// <summary>Waits until the countdown of the ancient soul begins with these minutes.</summary>
    private void WaitForSoulCountdown(string minutes) =>
        player.WaitFor(() => player.Find("ancient_soul_buff_time")?.Get<Label>()!.Text?.StartsWith(minutes) == true);

    /// <summary>Fails unless stages bring this much more gold and experience.</summary>
    private void AssertStageBonus(float percent)
    {
        player.InGame(() => KQ_ResMGR.a_inst.a_iCurrentStageID = StageIds.Intro);
        Assert.Equal(percent, Character.BonusRate(KQ_EventType.hottime_goldboost, KQ_BuffOptionType.gold));

        // For 100 points of experience, the bonus is equal to the percentage.
        Assert.Equal(percent, Character.GetEventEXP(100));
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
