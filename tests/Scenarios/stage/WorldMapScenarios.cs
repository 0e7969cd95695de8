using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class WorldMapScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_map_opens_on_the_heros_chapter_and_buttons_keys_and_a_list_change_it()
    {
        var player = OnMap(level: 15);
        Assert.Equal(("Frost and Flame", "6 / 36"), (player.TextOf("chapterTitle"), player.TextOf("starCount")));
        Assert.Equal((true, null), (player.Find("stage3/here") != null, player.Find("stage3/lock")));
        Assert.True(player.Find("stage4/lock") != null && player.Find("stage4/special_reward") != null);
        player.Picture("second chapter");
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("start") && player.TextOf("prepare/number") == "2-3");
        player.Back();
        AtRest(player);

        player.Press(Key.Right);
        AtRest(player);
        Assert.True(player.TextOf("chapterTitle") == "The Rotting Wood" && player.Find("stage1/lock") != null);
        player.Press(Key.Left);
        AtRest(player).Press(Key.Left);
        AtRest(player);
        Assert.Equal(("The Green Marches", "36 / 36"), (player.TextOf("chapterTitle"), player.TextOf("starCount")));
        Assert.Null(player.Find("special_reward"));
        player.Picture("first chapter");

        player.Tap("nextChapter");
        AtRest(player).Tap("chapters");
        player.Picture("chapters");
        player.WaitAndTap("The Green Marches");
        AtRest(player);
        Assert.Equal("Chapter 1", player.TextOf("chapterNumber"));

        player.Back();
        player.RunTo(KQ_Constant.m_strSceneTown);
    }

    [Theory]
    [InlineData(13, "Frost and Flame")]
    [InlineData(15, "The Green Marches")]
    public void The_map_skips_a_finished_chapter_only_until_the_next_one_has_been_started(int level, string chapter)
    {
        var player = OnMap(level);
        player.Account.GetCharacterDB()!.a_iChapterID = 1;
        AtRest(player.GoTo("ui_scene_skill").GoTo(Map));
        Assert.Equal(chapter, player.TextOf("chapterTitle"));
    }

    [Fact]
    public void Enter_on_the_map_opens_the_stage_that_the_current_hero_viewed_last()
    {
        var player = OnMap(level: 15, (hero, _) =>
        {
            Veterans.CreateHero(hero.Service, hero.Account, 15, slot: 1);
            Characters.SelectHero(hero);
        });
        Prepare(player, 1).Back();
        AtRest(AtRest(player).GoTo("ui_scene_skill").GoTo(Map)).Press(Key.Enter);
        player.WaitFor(() => player.CanTap("start") && player.TextOf("prepare/number") == "2-1");

        player.GoTo(KQ_ResMGR.CharacterScene).Choose("saber").Tap("start");
        AtRest(player.RunTo(KQ_Constant.m_strSceneTown).GoTo(Map)).Press(Key.Enter);
        player.WaitFor(() => player.CanTap("start"));
        Assert.Equal("2-3", player.TextOf("prepare/number"));
    }

    [Fact]
    public void The_M_key_opens_the_map_from_every_menu()
    {
        var player = OnMap(level: 60, (hero, _) => Array.ForEach([1, 2, 3, 4], buff => Buffs.Start(hero, buff)));
        foreach (
            string menu in new[]
            {
                KQ_Constant.m_strSceneInven,
                KQ_Constant.m_strSceneShop,
                KQ_Constant.m_strSceneItemAtlas,
                KQ_Constant.m_strSceneCostumeShop,
                KQ_Constant.m_strSceneAncientForce,
            }
        )
        {
            player.GoTo(menu).Idle();
            player.Press(Key.M);
            AtRest(player.RunTo(Map));
        }
    }

    [Fact]
    public void Clearing_a_stage_gives_stars_and_a_first_clear_reward_and_unlocks_the_next_stage()
    {
        var player = OnMap(level: 4);
        player.Picture("map");
        Prepare(player, 4);
        long goldBefore = player.Account.a_lGold,
            odinBefore = player.Account.a_lOdin;
        player.Tap("goldBoost/slot");
        player.Tap("attack/slot");
        player.Picture("prepare");
        Assert.Equal("926 › 1,389", player.TextOf("prepare/gold"));

        player.Press(Key.Enter);
        InStage(player);
        Assert.Equal(
            (goldBefore - 500, 1, 56),
            (player.Account.a_lGold, player.Account.a_iBoostGOLDPoint, player.Account.a_lAdventurePoint)
        );
        player.Fight().WaitAndTap("next", Player.FramesToAScene);

        player.WaitForText("First clear reward", Player.FramesToAScene);
        player.Picture("extra reward");
        player.Back();
        Assert.Null(player.Find("popup_extra_reward"));
        player.WaitFor(() =>
        {
            KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNull()?.DoNextStep(false);
            return player.CanTap("start");
        });
        Assert.Equal(("1-5", odinBefore + 20), (player.TextOf("prepare/number"), player.Account.a_lOdin));
        Assert.NotNull(player.Find("goldBoost/chosen"));

        player.Back();
        AtRest(player);
        Assert.True(
            player.Find("stage4/star1") != null
                && player.Find("stage5/here") != null
                && player.Find("stage4/special_reward") == null
        );
        player.AssertInSync();
    }

    [Fact]
    public void An_unclaimed_reward_card_is_revealed_on_arrival_in_town()
    {
        var player = scenario.StartHero(level: 13, prepare: (hero, _) =>
            hero.Record.GetStageDB(11200)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting
        );
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI?.a_vADScreenCTRL != null, Player.FramesToAScene);
        player.WaitAndTap("popup_ad_screen/close");
        player.WaitForText("Boss Gear ×1");
        int items = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        player.Picture("card");
        player.WaitAndTap("Reveal");
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vShopResultCTRL.Exists());
        player.SettleInTown();

        Assert.Equal(
            KQ_ExtraRewardSTATE.complete,
            player.Account.GetCharacterDB()!.GetStageDB(11200)!.a_eExtraRewardSTATE
        );
        player.AssertInSync();
        Assert.Equal(items, player.Account.GetCharacterDB()!.a_vITEMs.Count);
    }

    [Fact]
    public void Auto_play_is_announced_once_after_the_third_chapter_is_finished()
    {
        var player = OnMap(level: 3).GoTo("ui_scene_skill");
        player.Account.GetCharacterDB()!.GetStageDB(31200)!.a_iSucceeded[(int)KQ_StageResult.Good]++;
        player.GoTo(Map).Answer("text_key_ui_activate_auto_play", "text_key_ui_ok");

        AtRest(AtRest(player).GoTo("ui_scene_skill").GoTo(Map));
        Assert.Null(player.Find("popup_msgbox"));
    }

    [Fact]
    public void The_sage_gives_a_speech_before_the_final_boss()
    {
        var player = OnMap(level: 3, (hero, _) =>
            hero.Record.GetStageDB(241100)!.a_iSucceeded[(int)KQ_StageResult.Good]++
        );
        player.Tap("stage12");
        player.WaitForText("Every road you have walked");
        Assert.NotNull(player.Find("popup_msgbox/sage"));
        player.Picture("last boss");
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("start") && player.TextOf("prepare/number") == "24-12");
    }

    [Fact]
    public void Continuing_into_the_next_chapter_opens_its_first_stage_and_keeps_selected_boosts()
    {
        var player = OnMap(level: 13);
        player.Tap("prevChapter");
        Prepare(AtRest(player), 12).Tap("expBoost/slot");
        player.Press(Key.Right);
        player.WaitFor(() => player.CanTap("start") && player.TextOf("prepare/number") == "2-1");

        Assert.NotNull(player.Find("expBoost/chosen"));
        player.Wait(0.3f);
        player.Press(Key.K);
        player.RunTo("ui_scene_skill").WaitAndTap("topBar/back");
        player.WaitFor(() => player.CanTap("start") && player.TextOf("prepare/number") == "2-1", Player.FramesToAScene);
        player.Tap("prepareClose");
        Assert.Equal("Frost and Flame", AtRest(player).TextOf("chapterTitle"));
    }

    [Fact]
    public void The_stage_that_was_started_is_played_even_if_the_map_was_about_to_open_the_next_one()
    {
        var player = OnMap(level: 8);
        var map = (KQ_StageUI)KQ_UIBase.a_vCurrentUI!;
        long account = player.Account.a_lSerialNO;

        // Simulate a press of "Next stage" while something else still keeps the map from opening that stage.
        KQ_ResMGR.a_inst.a_iCurrentStageID = 10300;
        map.ResetSTAGEs();
        Prepare(player, 2);
        scenario.Lockstep.Fate = (_, call) =>
            call == CallTable.NameOf(KQ_API.kq_stage_start) ? Mishap.Slow : Mishap.None;
        player.Tap("start");
        player.Step(5);
        player.Ask(() => map.Start(map.CompleteENTER()));
        InStage(player);

        int open = scenario.InService(service => StageRun.Find(service, account)!.Stage.a_iID);
        Assert.Equal((10200, 10200), (player.Stage.a_vStageDB!.a_vStageData!.a_iID, open));
    }

    [Fact]
    public void Selected_boosts_stay_selected_on_switching_to_the_next_stage()
    {
        var player = Prepare(OnMap(level: 8), 2);
        player.Tap("attack/slot");
        player.Tap("goldBoost/slot");
        player.Tap("nextStage");
        player.WaitFor(() => player.TextOf("prepare/number") == "1-3");
        Assert.Equal((true, true), (player.Find("goldBoost/chosen") != null, player.Find("attack/chosen") != null));
    }

    [Fact]
    public void A_locked_stage_and_missing_points_or_tickets_show_a_message_and_cost_nothing()
    {
        var player = Prepare(OnMap(level: 3, (_, ledger) => ledger.Charge(adv_point, 58)), 6);
        player.Picture("locked");
        Assert.False(player.CanTap("sweepOne"));
        Assert.True(player.Hides("text_key_not_clear_stage"));
        Assert.Equal(
            (true, "secondary"),
            (player.Shows("Clear The Burnt Mill (1-5) first."), player.Widget("start").Get<Button>()!.Style)
        );
        Told(player, "start", "Clear the previous stage first.");

        player.Back();
        Prepare(AtRest(player), 3);
        player.Picture("no points");
        Assert.True(player.Shows("Clear this stage"));
        Told(player, "repeat", "You can only repeat stages you've cleared");
        player.Tap("prevStage");
        Assert.Equal("30", player.TextOf("sweepMany/points"));
        Told(player, "sweepMany", "Not enough Sweep Tickets");

        scenario.Advance(TimeSpan.FromMinutes(3));
        player.WaitFor(() => player.CanTap("start"));
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_stage_start));
    }

    [Theory]
    [InlineData(Fault.None)]
    [InlineData(Fault.Lost)]
    public void A_sweep_of_ten_runs_pays_exactly_ten_perfect_runs(Fault fault)
    {
        var player = OnMap(level: 8, (_, ledger) => ledger.Pay(suppress_boost, 7));
        var (account, hero) = (player.Account, player.Account.GetCharacterDB()!);
        var (gold, exp, items) = (account.a_lGold, hero.a_lEXP, hero.a_vITEMs.Count);
        scenario.Faults.Fail(KQ_API.kq_stage_result, fault, 2);
        var counted = player.Count(KQ_MissionConditionType.adv_complete, KQ_MissionConditionType.earn_gear);
        Prepare(player, 2).Tap("goldBoost/slot");
        player.Tap("sweepMany");
        player.WaitAndTap("saveRule");
        player.AcceptQuestionsUntil(() => player.Shows("Run 3"));
        player.Picture("sweeping", 0.2f);
        player.Back();
        player.WaitFor(() => player.CanTap("done"), frames: 10);
        player.Picture("swept", 0.5f);
        Assert.True(player.Shows("Level up!"));

        // The hero has four gold boosts, each worth half of a plain run.
        const int Paid = 10 * 1112 + 4 * 278;
        Assert.Equal($"{Paid:N0} gold", player.TextOf("totalGold"));
        Assert.Equal((gold + Paid, exp + 10 * 404, items + 20), (account.a_lGold, hero.a_lEXP, hero.a_vITEMs.Count));
        Assert.Equal([10, 20], counted());

        player.Tap("againOne");
        player.WaitFor(() => player.CanTap("done") && account.a_iBoostSUPPRESSIONPoint == 0);
        Assert.Equal(("1,112 gold", false), (player.TextOf("totalGold"), player.Shows("Run 2")));
        player.Back();
        player.WaitFor(() => player.CanTap("start"));
        player.AssertInSync();
    }

    [Fact]
    public void A_run_paid_with_the_last_points_still_starts_after_a_lost_reply()
    {
        var player = Prepare(
            OnMap(level: 3, (_, ledger) => ledger.Charge(adv_point, (int)ledger.AmountOf(adv_point) - 3)),
            2
        );
        scenario.Faults.Fail(KQ_API.kq_stage_start, Fault.Lost, 2);
        player.Press(Key.Enter);
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.Press(Key.Enter);
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.Idle().WaitFor(() => player.CanTap("start"));

        player.Enters(10200, () => player.Press(Key.Enter));
    }

    [Fact]
    public void A_sweep_paid_with_the_last_tickets_still_works_after_a_lost_reply()
    {
        var player = Prepare(OnMap(level: 8, (_, ledger) => ledger.Pay(suppress_boost, 6)), 2);
        var (account, row) = (player.Account, player.Account.GetCharacterDB()!.GetStageDB(10200)!.a_vStageData!);
        var (tickets, points) = (account.a_iBoostSUPPRESSIONPoint, account.a_lAdventurePoint);
        scenario.Faults.Fail(KQ_API.kq_stage_start, Fault.Lost, 2);
        Sweep();
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        Sweep();
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(account.IsSyncAPI);
        Assert.Equal((tickets, points), (account.a_iBoostSUPPRESSIONPoint, account.a_lAdventurePoint));

        Sweep();
        player.WaitFor(() => player.CanTap("done"));
        points -= tickets * row.a_lUseAdventurePoint;
        Assert.Equal((0, points), (account.a_iBoostSUPPRESSIONPoint, account.a_lAdventurePoint));

        void Sweep()
        {
            player.WaitAndTap("sweepMany");
            player.WaitAndTap("saveRule");
        }
    }

    [Fact]
    public void A_selected_boost_stays_selected_until_none_are_left()
    {
        var player = Prepare(OnMap(level: 8, (_, ledger) => ledger.Pay(gold_boost, 2)), 2);
        player.Tap("goldBoost/slot");
        player.Account.SetResources(exp_boost, 77);
        player.WaitForText("77", frames: 3);
        Assert.NotNull(player.Find("goldBoost/chosen"));
        player.Account.SetResources(gold_boost, 0);
        player.WaitFor(() => player.Find("goldBoost/chosen") == null, frames: 3);
    }

    [Fact]
    public void A_sweep_during_a_bonus_event_pays_extra_gold_and_sells_items_automatically()
    {
        using var timed = new Scenario(setup: new() { Timetable = true, Date = new DateTime(2030, 1, 8, 11, 50, 0) });
        var player = AtRest(
            timed.StartInTown(level: 8, prepare: (_, ledger) => ledger.Pay(suppress_boost, 7)).GoTo(Map)
        );
        var (account, hero) = (player.Account, player.Account.GetCharacterDB()!);
        var (gold, items, row) = (account.a_lGold, hero.a_vITEMs.Count, hero.GetStageDB(10200)!.a_vStageData!);
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = (int)KQ_ItemGradeType.normal;
        timed.AdvanceTo(12, 1);
        player.WaitForText("Gold X1.5");
        player.Picture("hot map");
        Prepare(player, 2).WaitForText("Gold X1.5");
        player.Picture("hot stage");

        player.Tap("sweepMany");
        player.WaitAndTap("saveRule");
        player.WaitFor(() => player.CanTap("done"));
        player.Picture("sold");
        var drops = hero
            .m_vStageITEMs.Values.SelectMany(run => run)
            .ToLookup(item => item.a_eGrade == KQ_ItemGradeType.normal);
        long sold = drops[true].Sum(item => item.SalePrice);
        Assert.True(sold > 0);
        Assert.Contains($"{sold:N0}", player.TextOf("sweep/sold"));
        Assert.Equal(
            (gold + 10 * (row.a_lGoldinfo + row.a_lGoldinfo / 4) + sold, items + drops[false].Count()),
            (account.a_lGold, hero.a_vITEMs.Count)
        );

        player.Tap("done");
        player.Picture("explored");
        Assert.True(player.Missions.GetMission(KQ_MissionType.advloop, 0, 10200)!.a_bComplete);
        player.AssertInSync();
    }

    [Fact]
    public void A_sweep_names_the_bag_slots_that_it_needs_and_missing_tickets_lead_to_the_shop()
    {
        var player = Prepare(OnMap(level: 8, (hero, ledger) =>
            {
                ledger.Pay(suppress_boost, 7);
                while (!hero.Record.IsFullInventory(20))
                    ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(100100)!, KQ_ItemGradeType.normal));
            }), 2);
        player.Tap("sweepMany");
        player.WaitAndTap("saveRule");
        player.WaitForText("You need 20 free bag slots.");
        player.Picture("no room to sweep");
        player.Back();

        player.Account.a_iBoostSUPPRESSIONPoint = 0;
        player.WaitAndTap("sweepMany");
        player.Answer("text_key_not_enough_suppressboost", "text_key_ui_ok");
        player.RunTo("ui_scene_shop").SettleInShop();
        Assert.True(player.Shows("Sweep Tickets"));
    }

    [Fact]
    public void Missing_points_lead_to_their_tab_in_the_shop_and_Back_returns_to_the_stage()
    {
        var player = Prepare(OnMap(level: 3, (_, ledger) => ledger.Charge(adv_point, 58)), 2);
        player.Press(Key.Enter);
        player.RunTo("ui_scene_shop").SettleInShop();
        player.Picture("points in the shop");
        Assert.True(player.Shop.GetTabSelect(KQ_ShopTabType.advpoint)!.Active);

        player.Back();
        player.WaitFor(
            () => player.CanTap("noPoints") && player.TextOf("prepare/number") == "1-2",
            Player.FramesToAScene
        );
    }

    [Fact]
    public void A_key_given_by_a_stage_can_open_the_mystery_box_on_the_map()
    {
        var player = OnMap(level: 20);
        player.GoTo("ui_scene_skill");
        long serial = player.Account.GetCharacterDB()!.a_lSerialNO;
        scenario.InService(service =>
        {
            var hero = Hero.FindById(service, serial)!;
            hero.Record.GetStageDB(20600)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
            hero.Save();
        });
        player.Account.GetCharacterDB()!.GetStageDB(20600)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
        player.GoTo(Map).WaitForText("First clear reward", Player.FramesToAScene);
        player.Picture("key");
        player.WaitAndTap(player.Ask(() => Localization.Get(KQ_Constant.m_strOpenBoxBT)));
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vMysteryBoxCTRL.Exists());
        player.Picture("box", 1.5f);
        player.WaitFor(() =>
        {
            if (KQ_UIBase.a_vCurrentUI!.IsExtraRewardSTEP())
                player.Back();
            return player.CanTap("chapters");
        });
        player.AssertInSync();
    }

    [Fact]
    public void The_icon_of_a_purchased_challenge_shows_the_reward_for_its_next_level()
    {
        int[] others = [1, 2, 3, 4];
        var player = OnMap(level: 12, (hero, _) => Array.ForEach(others, buff => Buffs.Start(hero, buff)));
        player.Run(player.Account.LoadShopDataFromAPI(null));
        player.Run(player.Account.DoAPI_SHOP_PURCHASE(6050, null));
        AtRest(player.GoTo("ui_scene_skill").GoTo(Map));
        player.Picture("buffs");
        player.Drag("ui_buff_items/open", new Vector2(-200, 0));
        player.Tap(
            KQ_UIBase
                .a_vCurrentUI!.a_vBuffRoot!.Owner.FindAll<KQ_BuffItemCtrl>()
                .Single(icon => icon.a_iBuffID == (int)KQ_BuffID.ChallengeLevel100)
                .Owner
        );
        player.WaitFor(() => player.Find("ui_challenge_level_item") != null);
        player.Picture("challenge");
        Assert.True(player.Shows("level 25") && player.Shows("200"));
    }

    [Fact]
    public void A_repeat_can_be_cancelled_in_its_countdown_and_runs_minimised_until_points_run_out()
    {
        var player = Prepare(OnMap(level: 12, (_, ledger) => ledger.Charge(adv_point, 54)), 2);
        player.Tap("repeat");
        player.WaitAndTap("saveRule");
        player.Picture("countdown");
        player.Back();
        player.Wait(8);
        Assert.Equal((0, true), (scenario.Faults.CountOf(KQ_API.kq_stage_start), player.CanTap("start")));

        long gold = player.Account.a_lGold;
        player.Tap("repeat");
        player.WaitAndTap("saveRule");
        player.Client.SetMinimised(true);
        player.WaitFor(() => player.Shows("Go to the shop?"), 20_000, Player.FightFrame);
        player.Client.SetMinimised(false);
        player.WaitAndTap("No");
        player.WaitForText("Repeat results");
        player.Picture("summary");
        int found = KQ_AccountMGR.a_inst.a_vContinuityReward!.m_iGradeCount.Sum();
        Assert.Equal(found, player.Widget("popup_continuity_result_info").FindAll<KQ_ItemCtrl>().Count());
        Assert.Equal(2, scenario.Faults.CountOf(KQ_API.kq_stage_result));

        // Each of the two sweeps pays 1,112 gold.
        Assert.Equal(gold + 2 * 1112, player.Account.a_lGold);
        player.AssertInSync();
    }

    [Fact]
    public void Each_run_of_a_repeat_earns_the_guild_merit_shown_in_its_window()
    {
        var player = Prepare(
            OnMap(level: 12, (hero, _) => Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn Patrol")),
            2
        );
        var (account, before) = (player.Account.a_lSerialNO, (Guild: 0, Own: 0));
        before = Honour();
        player.Tap("repeat");
        player.WaitAndTap("saveRule");
        for (int run = 1; run <= 2; run++)
        {
            player.WaitFor(() => player.Shows("Guild honour"), 20_000, Player.FightFrame);
            int told = run * player.Ask(() => KQ_SuppressResultCtrl.MeritOfARun);
            player.Wait(1);
            Assert.Equal((before.Guild + told, before.Own + told), Honour());
            Assert.NotEqual(before, Honour());
            if (run == 1)
                player.WaitFor(() => !player.Shows("Guild honour"), 2000);
        }

        player = scenario.Restart(player, afterCrash: true).ReturnToTown();
        player.WaitFor(() => player.Account.a_vGuild?.a_iHonor == Honour().Guild);

        (int Guild, int Own) Honour() =>
            scenario.InService(service =>
                (
                    Guild.FindByMember(service, account)!.Honour,
                    service.Db.QueryScalar<int>($"SELECT honour FROM guild_member WHERE account = {account}")
                )
            );
    }

    [Theory]
    [InlineData(true, false)]
    [InlineData(false, false)]
    [InlineData(false, true)]
    public void A_level_reward_does_not_interrupt_a_repeat_while_the_game_is_in_the_background(
        bool isMinimised,
        bool isFocused
    )
    {
        scenario.Meets = Meets.Achievements;
        var player = Prepare(OnMap(level: 12, (_, ledger) => ledger.Charge(adv_point, 54)), 2);
        player.Tap("repeat");
        player.WaitAndTap("saveRule");
        player.Missions.AddLevelReached(player.Account.GetCharacterDB()!);
        player.Missions.ProgressMission();
        player.Client.SetMinimised(isMinimised);
        player.Client.SetFocused(isFocused);
        player.WaitFor(() => player.Shows("Go to the shop?"), 20_000, Player.FightFrame);
        player.Client.SetMinimised(false);
        player.Client.SetFocused(true);
        player.WaitAndTap("No");
        player.WaitForText("Repeat results");
        Assert.Equal(2, scenario.Faults.CountOf(KQ_API.kq_stage_result));

        player.GoTo("ui_scene_skill").GoTo(Map).WaitForText("Level reward");
    }

    [Fact]
    public void A_repeat_waits_while_it_asks_whether_to_stop_and_ends_before_an_uncleared_stage()
    {
        var player = Prepare(OnMap(level: 12, (hero, _) =>
            {
                var third = hero.Record.GetStageDB(10300)!;
                Array.Clear(third.a_iSucceeded);
                third.a_iFailed = 1;
            }), 2);
        player.Tap("repeat");
        player.WaitAndTap("saveRule");
        player.WaitFor(() => player.CanTap("stopRepeat"), 20_000, Player.FightFrame);
        player.Tap("stopRepeat");
        player.Wait(15);
        player.Picture("stop_asked");
        player.TapButton("text_key_ui_cancel");
        player.WaitAndTap("next");

        player.RunTo(Map).WaitForText("Repeat results");
        player.Wait(8);
        Assert.Equal((1, Map), (scenario.Faults.CountOf(KQ_API.kq_stage_start), Scenes.Current));
    }

    [Fact]
    public void A_repeat_does_not_continue_after_a_new_sign_in()
    {
        var player = Prepare(OnMap(level: 12), 2);
        player.Tap("repeat");
        player.WaitAndTap("saveRule");
        player.WaitFor(() => KQ_GameMGR.a_bConsecutivelyFlag);
        KQ_AccountMGR.a_inst.GoToLogin();
        player.RunTo(KQ_ResMGR.LoginScene).AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);

        Prepare(AtRest(player.GoTo(Map)), 3).Wait(8);
        Assert.Equal((0, true), (scenario.Faults.CountOf(KQ_API.kq_stage_start), player.CanTap("start")));
    }

    [Fact]
    public void A_full_bag_prevents_a_repeat_and_shows_no_summary()
    {
        var player = Prepare(OnMap(level: 3, (hero, ledger) =>
            {
                while (!hero.Record.IsFullInventory(1))
                    ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(100100)!, KQ_ItemGradeType.normal));
            }), 2);
        player.Tap("repeat");
        player.WaitAndTap("saveRule");
        player.WaitAndTap("Cancel");

        player.WaitFor(() => player.CanTap("start"));
        Assert.Equal((false, 0), (player.Shows("Repeat results"), scenario.Faults.CountOf(KQ_API.kq_stage_start)));
    }

    [Fact]
    public void Adventure_points_and_their_timer_are_correct_after_an_hour_offline()
    {
        var player = OnMap(level: 3, (_, ledger) => ledger.Charge(adv_point, 50));
        scenario.Quit(player);
        scenario.Advance(TimeSpan.FromMinutes(61));
        player = scenario.Start("Aldric");
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.GoTo(Map);

        Assert.Equal("30/60", AtRest(player).TextOf("life"));
        Assert.StartsWith("01:", player.TextOf("lifeTime"));
    }

    [Fact]
    public void The_request_for_a_rating_waits_until_the_player_is_back_in_town()
    {
        var player = scenario.StartInTown(level: 30).GoTo(Map);
        KQ_FeedbackMGR.NoteStageCleared(KQ_Constant.m_iFeedbackShowStage);
        Prepare(AtRest(player), 2).Wait(4);
        Assert.True(player.Hides("text_key_ui_feedback_msg"));

        player.GoTo(KQ_Constant.m_strSceneTown).WaitForText("Are you enjoying Orvane?", 3000);
    }

    private static Player AtRest(Player player)
    {
        player.WaitFor(() => player.CanTap("chapters") && player.Find("popup_wait") == null, Player.FramesToAScene);
        return player;
    }

    private static Player Prepare(Player player, int stage)
    {
        player.WaitAndTap($"stage{stage}");
        player.WaitFor(() => player.CanTap("repeat"));
        player.Wait(0.3f);
        return player;
    }

    private static void InStage(Player player) =>
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);

    private static void Told(Player player, string button, string text)
    {
        player.WaitAndTap(button);
        player.WaitFor(() => player.Find("popup_msgbox") != null && player.Shows(text));
        player.Back();
        player.WaitFor(() => player.Find("popup_msgbox") == null);
    }

    private Player OnMap(int level, Action<Hero, Ledger>? prepare = null) =>
        AtRest(scenario.StartHero(Map, level, prepare: prepare));

    [Theory]
    [InlineData("next")]
    [InlineData("shop")]
    [InlineData("sweep")]
    public void A_boost_is_not_selected_again_automatically_after_the_last_one_was_used(string way)
    {
        var player = OnMap(level: 12, (_, ledger) => ledger.Charge(gold_boost, ledger.AmountOf(gold_boost) - 1));
        Prepare(player, 2).Tap("goldBoost/slot");
        if (way == "sweep")
        {
            // Save the selected boost in the local settings, as an earlier game would have done.
            KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
            player.Tap("sweepOne");
            player.WaitAndTap("saveRule");
            player.WaitFor(() => player.CanTap("done"), 3000);
            player = scenario.Restart(player);
            player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        }
        else
        {
            player.Press(Key.Enter);
            InStage(player);
        }

        if (way == "next")
        {
            player.Fight().WaitAndTap("next", Player.FramesToAScene);
            player.WaitFor(
                () =>
                {
                    KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNull()?.DoNextStep(false);
                    return player.CanTap("start");
                },
                Player.FramesToAScene
            );
            player.Back();
        }

        player.Account.SetResources(gold_boost, 1);
        if (way == "shop")
            player.GoTo("ui_scene_shop").GoTo(Map).WaitFor(() => player.CanTap("start"), Player.FramesToAScene);
        else
            Prepare(AtRest(way == "next" ? player : player.GoTo(Map)), 2);
        Assert.Null(player.Find("goldBoost/chosen"));
    }

    [Fact]
    public void Starting_a_stage_without_enough_bag_slots_says_how_many_are_needed()
    {
        var player = Prepare(OnMap(level: 12, (hero, ledger) =>
            {
                while (!hero.Record.IsFullInventory(4))
                    ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(100100)!, KQ_ItemGradeType.normal));
            }), 2);
        player.Tap("itemBoost/slot");
        player.Tap("start");
        player.WaitForText("You need 4 free bag slots.");
    }
}
