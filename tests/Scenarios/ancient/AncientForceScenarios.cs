using Orvane.Service;
using static Orvane.Game.KQ_InfluenceType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class AncientForceScenarios : SharedStage
{
    private const int Ember = 21101;
    private const int PassiveChallenge = 20807;
    private const string Ok = "text_key_ui_ok";

    // Ids of the challenges to feed tributes and to liberate a set.
    private static readonly int[] Challenges = [20505, 20805];

    private Player player = null!;

    private KQ_AncientForceUI Screen => player.Ask(() => KQ_AncientForceUI.Current!);

    private KQ_CharacterDB Character => player.Account.GetCharacterDB()!;

    private KQ_AncientMaterialStorageItemCtrl[] Rows => Screen.m_vResourceSliderCtrl.m_vRows;

    [Fact]
    public void An_ancient_skill_is_unlocked_with_gear_and_tributes_and_survives_a_restart()
    {
        Open(80, (_, ledger) =>
        {
            Veterans.Raise(Scenario.Service, Account.FindByNickname(Scenario.Service.Db, "Aldric", 1)!, 80);
            ledger.Pay(gold, 20_000);
            foreach (int mission in Challenges)
            {
                Missions.Store(
                    Scenario.Service.Db,
                    ledger.Account,
                    new StoredMission(mission, mission, false, false, 0, 0)
                );
            }
        });
        int owned = Character.a_vITEMs.Count;
        player.Tap("register");
        player.Answer("text_key_ui_reg_skill_open_item_shortage", Ok);
        Mark(0, 1, 2, 1, 9);
        Assert.True(player.Shows("15.00%"));
        player.Picture("marked");
        Confirm("register", "registered");
        Assert.Equal((517, owned - 3), ((int)Character.a_vAncientForce!.a_eRegPart, Character.a_vITEMs.Count));
        Mark(0, 1, 2, 3, 4, 5, 6);
        Confirm("register");
        Assert.True(player.Shows("All ten pieces") && !player.CanTap("btn_skill_up/button"));

        Go("Resource_register");
        for (int amount = 1; amount <= 3000; amount++)
        {
            Rows[0].OnIncrease();
            Assert.Equal(amount, Rows[0].a_lAmount);
        }

        player.Tap("tribute0/less");
        player.Drag("tribute1/amount", new Vector2(400, 0));
        player.Picture("feeding");
        Assert.True(player.Shows("91.65%"));
        Confirm("feed/button");
        Assert.Equal([2999, 2000, 0], Character.a_vAncientForce!.a_lResources);
        Go("openStorage");
        player.Tap("popup_ancient_material_storage/tribute0/more");
        player.Drag("popup_ancient_material_storage/tribute2/amount", new Vector2(400, 0));
        player.Picture("storage");
        Confirm("store/button");
        Assert.True(player.Shows("95.00%") && player.Shows("1,000 / 1,000"));
        Assert.NotNull(player.Find("one/fire/mark"));

        Leave();
        player.Picture("ready");
        Confirm("btn_skill_up/button", "freed");
        Assert.Equal(Ember * 10, Character.GetSKILL(KQ_SkillSLOT.ancient_Active)?.a_iID);
        player.Picture("liberated");
        player.Tap("stat_1");
        player.Tap("btn_skill_up/button");
        player.WaitForText("2 / 10");
        Go("Resource_register");
        Assert.Null(player.Find("one/fire/mark"));
        player.AssertInSync();

        player = Scenario.Restart(player).SignIn();
        Assert.All(Challenges, mission => Assert.True(player.Missions.GetMission(mission)!.a_bComplete));
        Assert.Equal([1, 2], ((KQ_CharSkillBase)Character.GetSKILL(KQ_SkillSLOT.ancient_Active)!).a_iSkillLevel!);
    }

    [Fact]
    public void Ancient_sets_can_be_browsed_and_a_ticket_changes_the_active_set()
    {
        Open(30, (hero, ledger) =>
        {
            ledger.Pay(ancient_change_ticket, 1);
            ledger.Pay(ancient_soul, 5);
            hero.Record.a_vAncientForce!.a_eRegPart = KQ_AncientPartFlag.ring;
            Missions.Store(Scenario.Service.Db, hero.Account, new StoredMission(20704, 20704, false, false, 0, 2));
        });
        player.Picture("empty");
        float turn = Screen.m_vFigure.Turn;
        player.Drag("relic", new Vector2(-100, 0));
        Assert.InRange(Screen.m_vFigure.Turn - turn, 80, 120);
        player.Press(Key.PadLeftShoulder);
        Assert.Equal(24105, Screen.GetCurrentGroupID());
        var seen = Enumerable
            .Range(0, 20)
            .Select(_ =>
            {
                player.Tap("arrow_r");
                return Screen.GetCurrentGroupID();
            })
            .ToList();
        Assert.Equal(20, seen.Distinct().Count());
        Go("category");
        player.Picture("picker");
        Pick("Andarasa");
        Go("group");
        Pick(Localization.Get(AncientSets.GetAncientNameKEY(Andarasa, 1)));

        Go("Resource_register");
        Assert.NotNull(player.Find("one/poison/mark"));
        player.Tap("one/poison");
        Assert.Equal(21104, Screen.m_vResourceSliderCtrl.a_iGurrentGroupID);
        player.Tap("topBar/back");
        Assert.Equal(21102, Screen.GetCurrentGroupID());

        player.Wait(0.3f);
        Confirm("btn_ancientforcechange");
        Assert.Equal(21102, Character.a_vAncientForce!.a_iSetGroupID);
        Assert.Equal(KQ_AncientPartFlag.ring, Character.GetAncientProgress(Ember).a_eRegPart);
        Assert.Equal(0, player.Missions.GetMission(20704)!.a_iProgressValue);
        player.AssertInSync();

        player.Tap("arrow_l");
        player.Tap("btn_ancientforcechange");
        player.Answer("text_key_ui_ancient_change_ticket_shortage", Ok);
        player.RunTo("ui_scene_shop");
    }

    [Fact]
    public void Ancient_passives_raise_the_max_level_and_shorten_the_cooldown()
    {
        Open(80, (hero, ledger) =>
        {
            ledger.Pay(gold, 60_000_000);
            Missions.Store(
                Scenario.Service.Db,
                hero.Account,
                new StoredMission(PassiveChallenge, PassiveChallenge, false, false, 0, 0)
            );
            foreach (
                int set in Enumerable
                    .Range(1, 4)
                    .SelectMany(category => AncientSets.GetSetIDs(hero.Record, (KQ_InfluenceType)category))
            )
            {
                AncientForce.Liberate(hero.Record, set).a_iSkillLevel![0] = 10;
            }
        });
        Assert.True(player.Shows("Learn Legacy of Andarasa") && !player.CanTap("btn_skill_up/button"));
        Go("passive_skillinfo");
        player.Picture("past");
        player.Tap("btn_skill_up/button");
        player.WaitForText("Spend 5,000,000 gold on");
        player.TapButton("text_key_ui_cancel");
        Confirm("btn_skill_up/button", "opened");
        player.Picture("after");
        Assert.True(player.Missions.GetMission(PassiveChallenge)!.a_bComplete);
        player.Tap("final");
        player.Picture("barred");
        Assert.Equal("barred", player.Widget("btn_skill_up/button").Get<Button>()!.Style);
        player.Tap("btn_skill_up/button");
        player.WaitForText("all four lineages");
        player.TapButton(Ok);
        foreach (string passive in (string[])["britrah/passive", "deva/passive", "legends/passive", "final"])
        {
            Go(passive);
            Assert.DoesNotContain(ScreenInspector.Faults(), static fault =>
                fault.StartsWith("cut", StringComparison.Ordinal)
            );
            Assert.Equal("primary", player.Widget("btn_skill_up/button").Get<Button>()!.Style);
            Confirm("btn_skill_up/button");
        }

        player.Tap("btn_skill_up/button");
        player.WaitForText("Level 2 / ");
        player.Picture("final");

        // The bar's back button closes the inner view before it leaves.
        Go("topBar/back");
        Assert.True(player.Shows("10 / 12") && player.Shows("Cooldown 57.6s"));
        player.AssertInSync();
        player.Tap("topBar/back");
        player.RunTo(KQ_Constant.m_strSceneTown);
    }

    [Fact]
    public void The_ancient_soul_lasts_an_hour_recharges_for_an_hour_and_allocates_nothing()
    {
        Open(30);
        Go("btn_ancient_soul_buff");
        player.Picture("soul");
        player.Tap("call");
        player.WaitForText("Soul active: 59:");
        player.Picture("soul_runs", 0.05f);
        player.WaitFor(() => player.CanTap("arrow_r"));
        Assert.True(Screen.a_vBuffRoot!.GetBuffItem((int)KQ_BuffID.AncientSoul)?.Owner.ActiveInTree);
        Assert.Equal(0, Enumerable.Range(0, 4).Min(_ => player.BytesOfFrames(10)));
        Assert.Equal((10f, 10f), BonusInAStage());

        Scenario.Advance(TimeSpan.FromMinutes(61));
        player.WaitForText("Soul resting: 58:");
        Assert.Equal((0f, 0f), BonusInAStage());
        Scenario.Advance(TimeSpan.FromMinutes(60));
        player.WaitFor(() => player.CanTap("btn_ancient_soul_buff"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_town_highlights_the_ancient_soul_only_while_it_can_be_activated(bool isCalled)
    {
        player = Scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            Follow(hero, Ember);
            if (isCalled)
                Buffs.Start(hero, (int)KQ_BuffID.AncientSoul);
        });

        Assert.Equal(!isCalled, player.Town.a_vAncientBuffEffect!.Active);
        if (!isCalled)
            return;

        // The effect ends after an hour, and its cooldown after another hour. The open town must show both changes.
        Scenario.Advance(TimeSpan.FromMinutes(61));
        player.Wait(1);
        Assert.True(player.Town.a_vBuffRoot!.ContainsNoBuffItem(KQ_NoBuff.AncientSoul));
        Assert.False(player.Town.a_vAncientBuffEffect.Active);
        Scenario.Advance(TimeSpan.FromMinutes(60));
        player.WaitFor(() => player.Town.a_vAncientBuffEffect.Active);
    }

    [Fact]
    public void Offering_tributes_without_enough_gold_leads_to_the_shop()
    {
        Open(30, (_, ledger) =>
        {
            ledger.Pay(ancient_bless, 10);
            ledger.Charge(gold, ledger.AmountOf(gold));
        });
        Go("Resource_register");
        player.Tap("tribute0/more");
        player.Tap("feed/button");
        player.Answer("text_key_ui_not_enough_gold", Ok);
        player.RunTo("ui_scene_shop");
        Assert.Equal(10, player.Account.GetResources(ancient_bless));
    }

    [Fact]
    public void The_tribute_page_focuses_the_storage_button_if_there_are_no_tributes()
    {
        Open(30, (_, ledger) => ledger.Charge(ancient_soul, ledger.AmountOf(ancient_soul)));
        player.PressByKeys(player.Widget("Resource_register"), Key.PadSouth);
        player.WaitFor(() => player.FocusedControl?.Name == "openStorage");
        player.Tap("feed/button");
        player.WaitFor(() => player.Texts.Count(text => text == "You don't have any of these tributes.") == 4);

        player.Back();
        player.PressByKeys(player.Widget("openStorage"), Key.PadSouth);
        player.WaitFor(() => player.FocusedControl?.Name == "close");
        player.Picture("empty_storage");
        player.Account.SetResources(ancient_wreckage, 5);
        player.WaitFor(() => player.CanTap("store/button"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Keyboard_focus_starts_on_an_owned_tribute_and_Enter_offers_it(bool inStorage)
    {
        Open(30, (_, ledger) => ledger.Pay(ancient_wreckage, 10));
        player.PressByKeys(player.Widget("Resource_register"));
        string window = "";
        if (inStorage)
        {
            player.Wait(0.6f);
            window = "popup_ancient_material_storage/";
            player.PressByKeys(player.Widget("openStorage"));
        }

        player.Wait(0.6f);
        var slider = player.Widget(window + "tribute1/amount");
        Assert.Same(slider, player.FocusedControl);
        player.Picture("start");
        player.Press(Key.Right);
        player.Wait(0.5f);
        Assert.Same(slider, player.FocusedControl);
        player.Picture("chosen");
        player.Press(Key.Enter);
        player.Wait(0.5f);
        Assert.True(player.Shows("Pay 200 gold to offer 1 of your tributes?"));
        player.Picture("asked");
        player.Press(Key.Enter);
        player.WaitFor(() => player.Account.GetResources(ancient_wreckage) < 10);
        player.Wait(1);
        Assert.Same(player.Widget(inStorage ? "openStorage" : window + "tribute1/amount"), player.FocusedControl);
        player.Picture("offered");
    }

    [Fact]
    public void Keyboard_focus_goes_to_gear_first_and_to_tributes_once_the_soul_is_active()
    {
        Open(30, (hero, ledger) => ledger.GrantItem(hero, AncientKit.CreatePiece(AncientSets.GetPieces(Ember)[3])));
        player.Press(Key.Down);
        Assert.Same(Screen.m_vRegistrableItems.FindRow<KQ_ItemCtrl>(0)!.Owner, player.FocusedControl);
        player.Press(Key.Enter);
        player.Press(Key.Down);
        Assert.Same(player.Widget("register"), player.FocusedControl);
        foreach (string page in (string[])["Resource_register", "passive_skillinfo"])
        {
            player.PressByKeys(player.Widget(page));
            player.Wait(0.6f);
            Leave();
            Assert.Same(player.Widget(page), player.FocusedControl);
        }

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
        Open(30, (_, ledger) => ledger.Pay(ancient_bless, 10));
        Go("Resource_register");
        player.Tap("tribute0/more");
        player.Account.SetResources(ancient_bless, 20);
        player.Account.SetResources(ancient_wreckage, 5);
        player.Wait(0.1f);
        Assert.Equal(1, Rows[0].a_lAmount);
        player.Tap("tribute1/more");
        Assert.True(player.Shows("20") && Rows[1].a_lAmount == 1);
    }

    [Fact]
    public void An_unexpected_refusal_to_register_gear_changes_nothing()
    {
        Open(30, (hero, ledger) => ledger.GrantItem(hero, AncientKit.CreatePiece(AncientSets.GetPieces(Ember)[3])));
        Mark(0);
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
        Open(30);
        var (account, screen) = (player.Account, Screen);
        var empty = JsonNode.Parse(new Reply().AddTable().AddTable().ToString());
        player.Ask(() =>
        {
            account.OnAPI_SAVE_CHAR_ANCIENT(
                empty,
                false,
                null,
                screen.CreateEventDelegate(screen, nameof(screen.OnDisableUICamera))
            );
            return true;
        });
        player.Wait(0.3f);
        Assert.Equal((Ember, true), (Character.a_vAncientForce?.a_iSetGroupID, player.CanTap("arrow_r")));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Heroes_without_an_ancient_set_choose_one_for_their_class_in_town(byte slot)
    {
        player = Scenario.StartInTown(level: 13, slot: slot);
        Scenario.InService(service => service.Db.Execute($"DELETE FROM ancient_force"));
        Character.ClearAncient();
        player.TapSideButton("ancients");
        Go("legends");
        Go("dark");
        player.Picture("select");
        player.Tap("follow");
        player.RunTo(KQ_Constant.m_strSceneAncientForce).Wait(0.5f);
        Assert.Equal((24105 + 100 * slot, true), (Screen.GetCurrentGroupID(), player.CanTap("btn_ancient_soul_buff")));
        player.Picture($"weapon{slot}");
        player.AssertInSync();
        player.Back();
        player.RunTo(KQ_Constant.m_strSceneTown);
    }

    [Fact]
    public void The_shop_delivers_the_chosen_tribute()
    {
        player = Scenario.StartInShop((odin, 45));
        player.TapShopTab("stones");
        player.ScrollToRow("100 Tributes");
        player.Tap(player.Card(2050));
        Go("bless");
        Go("token");
        player.Picture("selector");
        player.Tap("ok_btn/button");
        player.TapButton(Ok);
        player.WaitFor(() => player.Find("popup_ancient_tribute_selector") == null);
        Assert.Equal((100, 15), (player.Account.GetResources(ancient_token), player.Account.GetResources(odin)));
    }

    [Fact]
    public void Other_players_see_the_ancient_skills_element_and_its_cooldown_matches_the_panel()
    {
        var ada = Enter(Hero("Ada"));
        player = Enter(Scenario.StartHero(level: 80, nickname: "Bo", prepare: (hero, _) =>
            {
                Follow(hero, 21102);
                AncientForce.Liberate(hero.Record, 21102);
                AncientForce.UnlockPassive(hero.Record, Final).a_iSkillLevel![0] = 5;
                AncientKit.GiveToHero(hero);
            }));
        var skill = Character.GetSKILL(KQ_SkillSLOT.ancient_Active)!;
        player.WaitFor(() => Sees(ada, player).Exists());
        skill.ResetCoolTime();
        player.WaitFor(() => player.Stage.a_vMainChar!.GetCurrentAnimState() == 0);
        player.Wait(0.2f);
        player.Press(Key.Digit4);
        player.WaitFor(() => !skill.IsReady());
        var world = Sees(ada, player)!.Owner.Parent!;
        ada.WaitFor(() => world.FindAll<SoundSource>().Any(sound => sound.Clip?.Name.EndsWith("_ice") == true));
        ada.Picture("cast", 0.15f);
        Assert.Equal(player.Ask(() => KQ_AncientForceSkillCtrl.GetSkillIReuseTime(21102)), skill.a_fReuseTime, 3f);
        Assert.InRange(skill.a_fReuseTime, 51, 54);
    }

    private static void Follow(Hero hero, int set)
    {
        hero.Service.Db.Execute($"DELETE FROM ancient_force WHERE character = {hero.Serial}");
        hero.Record.ClearAncient();
        hero.Record.m_dicAncientForce[set] = new KQ_AncientForce(set, bApplying: true);
        hero.Service.Db.Execute(
            $"INSERT INTO ancient_force (character, set_id, applying) VALUES ({hero.Serial}, {set}, 1)"
        );
    }

    private void Open(int level, Action<Hero, Ledger>? prepare = null)
    {
        player = Scenario.StartHero(KQ_Constant.m_strSceneAncientForce, level, prepare: (hero, ledger) =>
        {
            Follow(hero, Ember);
            prepare?.Invoke(hero, ledger);
        });
        player.Wait(0.4f);
    }

    private (float Gold, float Experience) BonusInAStage() =>
        player.Ask(() =>
        {
            KQ_ResMGR.a_inst.a_iCurrentStageID = 10100;
            return (
                Character.BonusRate(KQ_EventType.hottime_goldboost, KQ_BuffOptionType.gold),
                Character.GetEventEXP(100)
            );
        });

    private void Go(string button)
    {
        player.WaitAndTap(button);
        player.Wait(0.4f);
    }

    private void Leave()
    {
        player.Back();
        player.Wait(0.4f);
    }

    private void Pick(string entry)
    {
        var labels = player.Widget("popup_select_item_ancient_category").FindAll<Label>();
        player.Tap(labels.First(label => label.PlainText == entry).Owner.Parent!);
        player.Wait(0.4f);
    }

    private void Mark(params int[] candidates) =>
        Array.ForEach(candidates, index => player.Tap(Screen.m_vRegistrableItems.FindRow<KQ_ItemCtrl>(index)!.Owner));

    /// <summary>
    /// Presses the button, confirms the message, and waits for the reply and the effect. The screen must not accept
    /// input in the meantime.
    /// </summary>
    private void Confirm(string button, string? effect = null)
    {
        player.Tap(button);
        player.TapButton(Ok);
        if (effect != null)
        {
            player.WaitFor(() => player.Find(effect) != null);
            player.Picture($"{effect}_effect", 0.35f);
            Assert.False(player.CanTap("topBar/back"));
        }

        player.Wait(0.3f);
        player.WaitFor(() => !player.Account.m_bAPIProcess && player.CanTap("topBar/back"));
        player.Wait(0.3f);
    }
}
