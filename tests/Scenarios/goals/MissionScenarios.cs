using Orvane.Service;
using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Scenarios;

public sealed class MissionScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Playing_a_stage_advances_missions_and_each_reward_is_paid_once()
    {
        var player = scenario.StartInTown(prepare: (hero, _) => HoldDailySet(hero, 101, 107, 102, 103, 104));
        player.EnterStage(StageIds.Adventure).Fight().LeaveStage().GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        Assert.Equal(1, player.Missions.GetMission(daily, 103)!.a_iProgressValue);
        Assert.InRange(player.Missions.GetMission(daily, 102)!.a_iProgressValue, 5, 30);
        Assert.InRange(player.Missions.GetMission(daily, 104)!.a_iProgressValue, 200, 4999);

        Report(player, mon_kill, 100);
        player.Press(Key.L);
        player.Picture("archive");
        Assert.Equal((true, false), (player.Find("missionsNew") != null, player.Find("challengesNew") != null));
        player.WaitAndTap("missions");
        player.WaitFor(() => player.CanTap("claim"));
        player.Picture("daily");
        long gold = player.Account.a_lGold;
        var row = player.Widget("claim").FindAbove<KQ_MissionCtrl>()!;
        var place = player.Widget("claim").Get<Widget>()!.ScreenBounds.Centre;
        row.OnReceiveButtonClick();
        row.OnReceiveButtonClick();
        Acknowledge(player, "You received: 3,000 gold");
        Assert.Equal(gold + 3000, player.Account.a_lGold);
        player.Wait(2);
        player.TapAt(place);
        player.Wait(1);
        player.Picture("all claimed");
        Assert.True(player.Shows("1 / 4"));
        player.WaitAndTap("monthlyTab");
        player.Picture("monthly");
        player.WaitAndTap("loopTab");
        player.WaitForText("All done.");
        player.WaitAndTap("dailyTab");
        player.Step(2);
        player.TapInRow("Clear 5 stages", "go");
        player.RunTo(Map);

        var before = StateOf(player);
        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        Assert.Equal(before, StateOf(player));
    }

    [Fact]
    public void The_go_button_of_a_gear_draw_mission_opens_the_gear_shop()
    {
        var player = scenario.StartInTown(prepare: (hero, _) => HoldDailySet(hero, 106));
        player.Ask(() => player.Town).OpenMissionPopup();
        player.WaitForText("Draw a piece of gear in the shop");
        player.TapInRow("Draw a piece of gear in the shop", "go");
        player.RunTo(KQ_Constant.m_strSceneShop).WaitForText("10 Gear Draws");
    }

    [Fact]
    public void Repeated_Enter_presses_claim_all_missions_and_leave_the_list_open()
    {
        var player = scenario.StartInTown(prepare: (hero, _) => HoldDailySet(hero, 101, 107, 102, 103, 104));
        Report(player, mon_kill, 100);
        Report(player, adv_complete, 5);
        player.Press(Key.L);
        for (int strike = 0; strike < 20; strike++)
        {
            player.Wait(0.5f);
            player.Press(Key.Enter);
        }

        player.Picture("all_claimed");
        Assert.DoesNotContain(player.Missions.GetMissionBase(daily), mission => mission.a_bClaimable);
        Assert.True(player.Shows("Find 3 weapons"));
    }

    [Fact]
    public void Enter_claims_a_challenge_and_the_focus_moves_to_the_next_one()
    {
        var player = scenario.StartInTown(slot: 1);
        player.RequireReactionTime();
        Report(player, adv_complete, 2);
        player.Wait(1);

        // Open the challenges in the list of missions, and claim the first one.
        player.Press(Key.L);
        player.Wait(1);
        player.Press(Key.Right);
        player.Press(Key.Right);
        player.Press(Key.Enter);
        player.Wait(0.5f);
        player.Press(Key.Enter);
        player.Wait(0.5f);
        Assert.True(player.Shows("Chapter 1 challenges (1/8)"));

        player.Wait(1.5f);
        Assert.Equal("place1/go", $"{player.FocusedControl?.Parent!.Name}/{player.FocusedControl?.Name}");

        // The list opens again, and Enter opens the daily missions.
        player.Back();
        player.Wait(1);
        player.Press(Key.L);
        player.Wait(1);
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("dailyTab"));
    }

    [Fact]
    public void The_challenge_panel_in_town_leads_through_chapter_1_into_chapter_2()
    {
        var player = scenario.StartInTown(slot: 1);
        player.Picture("panel");
        player.Tap("challenge");
        player.WaitForText("Chapter 1 challenges (0/8)");
        Report(player, mon_kill, 60);
        player.Picture("done_ahead");
        Assert.True(player.Shows("60 / 60") && player.Shows("Chapter 1 challenges (0/8)"));
        player.Missions.AddLevelReached(player.Account.GetCharacterDB()!);

        (KQ_MissionConditionType Type, int Value)[] deeds =
        [
            (adv_complete, 2),
            (mon_kill, 0),
            (gear_levelup, 1),
            (earn_gear, 5),
            (earn_star, 22),
            (char_levelup, 0),
            (daydungeon_complete, 1),
        ];
        foreach (var (done, (type, value)) in deeds.Index())
        {
            player.SettleInTown();
            Report(player, type, value);
            player.Town.ResetChallengeUI();
            Assert.True(player.Shows("Claim your reward!"));
            player.Tap("challenge");
            player.Picture($"chapter_{done}");
            player.WaitAndTap("claim");
            Acknowledge(player, "You received");
            Assert.True(player.Shows($"Chapter 1 challenges ({done + 1}/8)"));
        }

        int items = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        player.WaitAndTap("claimPrize");
        Acknowledge(player, "You received");
        Assert.Equal(items + 1, player.Account.GetCharacterDB()!.a_vITEMs.Count);
        Assert.True(player.Shows("Chapter 2 challenges (0/8)"));
        player.Tap("before");
        player.WaitForText("Chapter 1 challenges (8/8)");
        player.SettleInTown();
        Assert.True(player.Shows("Draw a piece of gear in the shop"));
        player.AssertInSync();
    }

    [Fact]
    public void The_world_map_pays_level_and_exploration_rewards_and_announces_achievements()
    {
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 3);
        player.Missions.AddLevelReached(player.Account.GetCharacterDB()!);
        Report(player, mon_kill, 230);
        long gold = player.Account.a_lGold;

        player.GoTo(Map).WaitForText("Level reward: 2,000 gold");
        player.Picture("level reward");
        Assert.Equal(gold + 2000, player.Account.a_lGold);
        player.RequireReactionTime();
        player.WaitForText("Achievement complete: Defeat 200 monsters");

        player.Wait(1);
        player.Press(Key.Enter);
        player.Feed.ReactionSeconds = 0;
        player.Picture("achievements");
        player.TapInRow("Defeat 200 monsters", "claim");
        Acknowledge(player, "You received: 5,000 gold");
        Assert.Equal(230, player.Missions.GetMission(loop, 2002)!.a_iProgressValue);
        Assert.True(player.Missions.GetMission(loop, 1002)!.a_bClaimable);
        player.Back();
        player.Wait(0.5f);

        ((KQ_StageUI)KQ_UIBase.a_vCurrentUI!).OnSTAGE(10200, false);
        player.Picture("exploration");
        var exploration = player.Missions.GetMission(advloop, 0, 10200)!;
        var (goal, pay) = (exploration.a_vMissionData.a_iGoal, exploration.a_vMissionData.a_iRewardValue * 11 / 10);
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            service.Db.Execute($"INSERT INTO explored VALUES ({account}, 102000, {goal + 1})")
        );
        player.Missions.AddMissionValue(new Dictionary<KQ_MissionConditionType, int> { [adv_complete] = goal + 1 });
        player.Missions.ProgressMission();
        KQ_UIBase.a_vCurrentUI!.OnMissionRewarded();
        player.WaitAndTap("claimExploration");
        Acknowledge(player, $"You received: {pay:N0} gold");
        Assert.Equal(
            (1, false, false),
            (exploration.a_iProgressValue, exploration.a_bComplete, exploration.a_bRewarded)
        );
        Assert.Contains(scenario.InService(service => Missions.Load(service.Db, account)), one =>
            one is { Guid: 102000, Progress: 1, Rewarded: false }
        );
    }

    [Fact]
    public void Popups_in_town_appear_one_at_a_time_and_a_double_press_skips_none()
    {
        const int Sword = 2110100;
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 2, prepare: (hero, ledger) =>
            ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.legend))
        );
        player
            .Account.GetCharacterDB()!
            .a_vITEMs.ForEach(item => KQ_ShiftItemMGR.a_inst.AddShiftITEM(item as KQ_GearItem));
        player.Missions.AddLevelReached(player.Account.GetCharacterDB()!);
        KQ_AccountMGR.a_inst.a_vContinuityReward = new() { m_lGold = 1, m_lExp = 1 };
        Report(player, mon_kill, 230);
        player.GoTo("ui_scene_skill").GoTo(KQ_Constant.m_strSceneTown);
        player.RequireReactionTime();
        foreach (
            var (title, key) in new[]
            {
                ("Repeat results", Key.Enter),
                ("Achievement complete", Key.Escape),
                ("Better gear", Key.Escape),
            }
        )
        {
            player.WaitForText(title);
            player.Wait(1);
            Assert.True(player.Shows(title), $"{title} has been answered already");
            player.Picture(title);

            // The second press must not answer the next popup.
            player.Press(key);
            player.Wait(0.1f);
            player.Press(key);
        }

        player.WaitFor(() => player.Town.HasStartedUp);
    }

    [Fact]
    public void A_reward_blocked_by_a_full_bag_does_not_block_later_popups()
    {
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 30);
        var hero = player.Account.GetCharacterDB()!;
        while (!hero.IsFullInventory())
            hero.a_vITEMs.Add(hero.a_vITEMs[0]);
        KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(static row => row.a_vExtraRewardDATA?.a_eRewardsTYPE == KQ_ExtraRewardTYPE.equipment)
            .Select(row => hero.GetStageDB(row.a_iID))
            .First(static stage => stage != null)!
            .a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
        Report(player, mon_kill, 230);
        player.GoTo("ui_scene_skill").GoTo(KQ_Constant.m_strSceneTown);
        player.WaitForText("Your bag is full.");
        player.Wait(1);
        player.Back();
        player.WaitForText("Achievement complete");
    }

    [Fact]
    public void One_question_offers_all_achievement_rewards_and_only_a_restart_repeats_it()
    {
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, prepare: (hero, _) =>
            Array.ForEach([2002, 2081], id =>
                Missions.Store(hero.Service.Db, hero.Account, new(id, id, true, false, 0, 1))
            )
        );
        player.GoTo(Map).WaitForText("Achievement complete");
        player.Back();
        foreach (string scene in new[] { KQ_Constant.m_strSceneTown, Map })
        {
            player.GoTo(scene).Wait(3);
            Assert.Equal(
                (false, true),
                (player.Shows("Achievement complete"), player.Missions.GetMission(loop, 2081)!.a_bClaimable)
            );
        }

        scenario.Restart(player).SignIn().GoTo(Map).WaitForText("Achievement complete");
    }

    [Fact]
    public void The_daily_check_in_stamps_one_day_for_each_day_played()
    {
        scenario.Meets = Meets.Attendance;
        var player = scenario.StartHero(level: 10);
        Stamp("Welcome week", "You received: 10,000 gold");
        player
            .GoTo(Map)
            .GoTo(KQ_Constant.m_strSceneTown)
            .WaitFor(() => player.Town.HasStartedUp || player.Town.a_bShowsPopup, 3000);
        Assert.True(player.Hides("text_key_ui_newbie_attend_check"));

        scenario.Advance(TimeSpan.FromDays(3));
        player.GoTo(Map).GoTo(KQ_Constant.m_strSceneTown);
        Stamp("Welcome week", "You received: 50 Odin");
        Assert.False(player.Missions.CheckAttendReward());

        scenario.Advance(TimeSpan.FromDays(6));
        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        Stamp("Daily check-in", "You received: 5,000 gold", closes: false);

        // At midnight the second day begins. Its reward is points, which need no space in the bag.
        player.WaitForText("Close");
        scenario.Advance(TimeSpan.FromDays(1));
        player.WaitForText("Stamp");
        var hero = player.Account.GetCharacterDB()!;
        hero.a_vITEMs.AddRange(Enumerable.Repeat(hero.a_vITEMs[0], hero.GetInventoryMaxCount()));
        player.Back();
        Acknowledge(player, "You received: 20");
        player.Back();
        player.WaitFor(() => player.Find("popup_attend") == null);

        void Stamp(string title, string reward, bool closes = true)
        {
            player.WaitForText(title, 3000);
            player.WaitFor(() => player.Find("popup_wait") == null, 3000);
            player.Wait(0.5f);
            if (player.Find("popup_ad_screen") != null)
                player.Back();
            player.WaitAndTap("stampDay");
            Acknowledge(player, reward);
            player.Picture(title.Split(' ')[^1]);
            if (!closes)
                return;

            player.WaitAndTap("stampDay");
            player.WaitFor(() => !player.Shows(title));
        }
    }

    /// <summary>A player who has missed a day can make up for it on the eighth day.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(3)]
    public void The_monthly_check_in_starts_the_day_after_the_welcome_week_ends(int missed)
    {
        scenario.Meets = Meets.Attendance;
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);
        for (int day = 1; day <= 7; day++)
        {
            player.WaitFor(() => player.Missions.CheckAttendReward());
            var today = player.Missions.GetMission(KQ_MissionMGR.m_iNEWBIE_ATTEND_START_ID + day - 1)!;
            player.Ask(() =>
                player.Account.Start(player.Account.DoAPI_MISSION_GETREWARD(today, KQ_MissionData.NoElement, () => { }))
            );
            player.WaitFor(() => today.a_bRewarded);
            player.Wait(1);
            Assert.False(player.Missions.CheckAttendReward());
            if (day == missed)
            {
                scenario.Quit(player);
                scenario.Advance(TimeSpan.FromDays(2));
                player = scenario.Start("Aldric").SignIn().GoTo(KQ_ResMGR.CharacterScene);
            }
            else
            {
                scenario.Advance(TimeSpan.FromDays(1));
            }
        }

        player.GoTo(KQ_Constant.m_strSceneTown).WaitForText("Daily check-in", 3000);
        player.Picture("eighth_day", 0.6f);
        player.WaitAndTap("stampDay");
        Acknowledge(player, "You received: 5,000 gold");
    }

    [Fact]
    public void An_open_welcome_week_calendar_switches_to_the_monthly_check_in_when_it_ends()
    {
        scenario.Meets = Meets.Attendance;
        var player = scenario.StartHero(level: 10);
        player.WaitForText("Welcome week", 3000);
        player.WaitFor(() => player.Find("popup_wait") == null, 3000);
        player.Wait(0.5f);
        player.WaitAndTap("stampDay");
        Acknowledge(player, "You received: 10,000 gold");
        player.Wait(1);
        var calendar = player.Town.a_vMissionCTRL!;
        player.Tap(calendar.m_vWeek!.Children[3]);
        player.WaitForText("Gear for your hero.");
        player.Picture("gear_of_a_day", 0.6f);
        player.Back();

        scenario.Advance(TimeSpan.FromDays(8));
        player.WaitForText("Daily check-in");
        player.Picture("month");
        Assert.Equal(28, calendar.m_vMonth!.Children.Count(day => day.ActiveInTree));
        Assert.False(calendar.m_vWeek!.ActiveInTree);
        player.WaitAndTap("stampDay");
        Acknowledge(player, "You received: 5,000 gold");
    }

    [Fact]
    public void New_daily_weekly_and_monthly_missions_appear_while_the_game_is_open()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);
        long account = player.Account.a_lSerialNO;
        (int Days, int[] Starts)[] passages = [(0, [9, 8, 1]), (1, [10, 8, 1]), (5, [15, 15, 1]), (17, [32, 29, 32])];
        foreach (var (days, starts) in passages)
        {
            scenario.Advance(TimeSpan.FromDays(days));
            player.Step(2);
            player.Run(player.Account.DoAPI_MISSIONS_UPDATE(null));

            var held = scenario.InService(service => Missions.Load(service.Db, account)).FindAll(one => one.Guid < 400);
            Assert.Equal(
                starts.SelectMany(day => Enumerable.Repeat(day, 5)),
                held.Select(one => new DateTime(one.Created).DayOfYear)
            );
            Assert.Equal(
                held.Select(one => one.Id),
                held.Select(one => player.Missions.GetMission(one.Guid)!.a_vMissionData.a_iID)
            );
        }
    }

    [Fact]
    public void Every_daily_mission_except_the_fallback_can_be_drawn_for_an_experienced_hero()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 30, prepare: (hero, ledger) =>
            Array.ForEach([StageIds.DailyDungeon, StageIds.TowerFloor, StageIds.Raid], dungeon =>
                StageRun
                    .StartWithoutCharging(hero, StageRun.FindStageData(dungeon)!)
                    .End(ledger, KQ_StageResult.Perfect)
            )
        );
        HashSet<int> drawn = [];
        for (int day = 0; day < 300; day++)
        {
            player.Missions.ResetMission(daily);
            drawn.UnionWith(player.Missions.GetMissionBase(daily).Select(mission => mission.a_vMissionData.a_iID));
        }

        Assert.Equal(KQ_MissionData.a_dicMissionData[daily].SkipLast(1).Select(row => row.a_iID), drawn.Order());
    }

    [Fact]
    public void New_gear_counts_for_missions_of_its_kind_and_for_the_ancient_set_challenge()
    {
        const int AncientPiece = 20602;
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
            {
                HoldDailySet(hero, 101, 107, 108, 109, 110);
                Missions.Store(hero.Service.Db, hero.Account, new(AncientPiece, AncientPiece, false, false, 0, 0));
                Mailbox.GetMails(hero.Service, hero.Account).ForEach(ledger.DeleteMail);
                var pieces = AncientSets.GetPieces(hero.Record.a_vAncientForce!.a_iSetGroupID).ToList();
                foreach (
                    var part in (KQ_EquipPart[])
                        [KQ_EquipPart.weapon, KQ_EquipPart.gauntlet, KQ_EquipPart.cape, KQ_EquipPart.ring]
                )
                {
                    ledger.SendMail(
                        Mail.WithItem(
                            Items.CreateItem(pieces.First(row => row.a_eEquipPartID == part), KQ_ItemGradeType.ancient)
                        )
                    );
                }
            }
        );

        player.Picture("longest_title");
        for (int piece = 0; piece < 4; piece++)
        {
            player.Tap("mail");
            player.WaitAndTap("goods");
            player.Idle().Tap("collect");
            player.Idle().SettleInTown();
        }

        Assert.All([107, 108, 109, 110], id =>
            Assert.Equal(1, player.Missions.GetMission(daily, id)!.a_iProgressValue)
        );
        Assert.True(player.Missions.GetMission(AncientPiece)!.a_bComplete);
    }

    [Fact]
    public void The_go_button_leads_to_the_NPC_in_town_and_a_Halcon_bundle_asks_for_an_element()
    {
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
            {
                HoldDailySet(hero, 101, 107, 111, 116, 104);
                long tuesday = hero.Service.Now.Date.AddDays(-1).Ticks;
                Missions.Store(hero.Service.Db, hero.Account, new(201, 210, true, false, tuesday, 5));
                Missions.Store(hero.Service.Db, hero.Account, new(202, 201, false, false, tuesday, 0));
            }
        );
        long ice = player.Account.GetResources(KQ_ResourceType.ice_halcon);
        player.Press(Key.L);
        player.Wait(1);
        player.PressByKeys(player.Widget("missions"));
        player.Wait(1);
        Assert.Equal("weeklyTab", player.FocusedControl?.Name);
        player.Press(Key.Enter);
        player.Wait(1);
        Assert.Equal("claim", player.FocusedControl?.Name);
        player.Press(Key.Enter);
        player.WaitFor(() => Scenes.Find<KQ_UpgradeStoneSelectorCtrl>() != null);
        player.Picture("bundle");
        player.Tap("iceChoice/pick");
        player.WaitAndTap("take");
        player.WaitAndTap("confirm");
        Acknowledge(player, "You received: Ice Halcon ×20");
        Assert.Equal(ice + 20, player.Account.GetResources(KQ_ResourceType.ice_halcon));
        Assert.True(player.Shows("1 / 4"));

        player.GoTo(Map).WaitFor(() => player.CanTap("missions"));
        KQ_UIBase.a_vCurrentUI!.OpenMissionPopup();
        player.Wait(0.5f);
        player.TapInRow("Fight 3 arena matches", "go");
        var npc = player.RunTo(KQ_Constant.m_strSceneTown).Town.m_vPosts![(int)KQ_ContentsMoveNPCType.arena]!;
        player.WaitFor(() => npc.HasVisitor, Player.FramesToAScene);
    }

    [Fact]
    public void A_Halcon_bundle_is_paid_by_its_own_mission_and_arrives_by_mail_if_it_expires()
    {
        const int Achievement = 2083;
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
            {
                Missions.Store(hero.Service.Db, hero.Account, new(Achievement - 1, Achievement - 1, true, true, 0, 0));
                Missions.Store(hero.Service.Db, hero.Account, new(Achievement, Achievement, true, false, 0, 0));
                Missions.Store(
                    hero.Service.Db,
                    hero.Account,
                    new(201, 210, true, false, hero.Service.Now.Date.AddDays(-1).Ticks, 5)
                );
            }
        );
        long ice = player.Account.GetResources(KQ_ResourceType.ice_halcon);
        player.Town.OpenMissionPopup();
        player.WaitAndTap("loopTab");
        player.WaitAndTap("claim");
        var row = player.Missions.GetMission(Achievement)!;
        ChooseIce(() => Scenes.Find<KQ_MissionInfoCtrl>()!.OnTabSelect(weekly));
        Acknowledge(player, "You received: Ice Halcon ×20");
        Assert.Equal((true, ice + 20), (row.a_bRewarded, player.Account.GetResources(KQ_ResourceType.ice_halcon)));

        player.WaitAndTap("claim");
        ChooseIce(() => scenario.Advance(TimeSpan.FromDays(7)));
        player.WaitForText("This mission has expired");
        player.Run(player.Account.DoAPI_MISSIONS_UPDATE(null));
        player.AssertInSync();
        long account = player.Account.a_lSerialNO;
        Assert.Single(scenario.InService(service => Mailbox.GetMails(service, account)), mail => mail.ShopId == 201010);

        void ChooseIce(Action meanwhile)
        {
            player.WaitFor(() => Scenes.Find<KQ_UpgradeStoneSelectorCtrl>() != null);
            player.Step(2);
            player.Tap("iceChoice/pick");
            player.WaitAndTap("take");
            meanwhile();
            player.WaitAndTap("confirm");
        }
    }

    private static void HoldDailySet(Hero hero, params int[] ids)
    {
        foreach (var (place, one) in ids.Index())
        {
            Missions.Store(
                hero.Service.Db,
                hero.Account,
                new(101 + place, one, false, false, hero.Service.Now.Date.Ticks, 0)
            );
        }
    }

    private static void Report(Player player, KQ_MissionConditionType type, int value)
    {
        player.Missions.AddMissionValue(type, value);
        player.Missions.ProgressMission();
    }

    /// <summary>
    /// Turns the reward cards, if there are any, and waits until the popup with the given text has appeared and closed.
    /// </summary>
    private static void Acknowledge(Player player, string text)
    {
        for (int tries = 0; !player.Shows(text); tries++)
        {
            if (tries == 200)
                player.Fail($"No box says \"{text}\".");

            // The loop counts game time, which must not run out while the service is still answering.
            player.WaitFor(() => !player.Account.m_bAPIProcess || player.Shows(text));
            player.Wait(0.1f);
            KQ_UIBase.a_vCurrentUI!.a_vShopResultCTRL.OrNull()?.CheckShowPopup();
        }

        player.WaitFor(() => !player.Shows(text));
        player.Wait(0.3f);
        if (player.CanTap("skip"))
            player.Tap("skip");
        player.Wait(0.3f);
    }

    private static List<(long, int, int, bool, bool)> StateOf(Player player) =>
        [
            .. player
                .Missions.Missions.OrderBy(one => one.a_lGUID)
                .Select(one =>
                    (one.a_lGUID, one.a_vMissionData.a_iID, one.a_iProgressValue, one.a_bComplete, one.a_bRewarded)
                ),
        ];
}
