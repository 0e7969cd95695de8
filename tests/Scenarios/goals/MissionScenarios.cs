using Orvane.Service;
using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;
using static Orvane.Scenarios.MissionIds;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the lists of daily, weekly and monthly missions, and the challenges, which lead new players from chapter to
/// chapter. <see cref="AchievementScenarios"/> tests what is announced by itself.
/// </summary>
public sealed class MissionScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Playing_a_stage_advances_missions_and_a_restart_keeps_their_progress()
    {
        var player = StartWithDailyMissions(KillMonstersToday, ClearStagesToday, EarnGoldToday);

        player.EnterStage(StageIds.Adventure).Fight().LeaveStage().GoTo(KQ_Constant.m_strSceneTown).SettleInTown();

        // The hero has killed monsters, cleared one stage and earned gold.
        Assert.InRange(ProgressOf(player, KillMonstersToday), 5, 30);
        Assert.Equal(1, ProgressOf(player, ClearStagesToday));
        Assert.InRange(ProgressOf(player, EarnGoldToday), 200, 4999);

        string oldMissions = DescribeMissions(player);
        player = scenario.Restart(player).ReturnToTown();
        Assert.Equal(oldMissions, DescribeMissions(player));
    }

    [Fact]
    public void A_double_click_on_the_reward_of_a_mission_pays_it_once()
    {
        var player = StartWithDailyMissions(
            CompleteOtherDailyMissions,
            FindWeaponsToday,
            KillMonstersToday,
            ClearStagesToday,
            EarnGoldToday
        );

        // Complete the mission to kill monsters.
        player.AddMissionProgress(mon_kill, 100);

        // Open the list. In the menu before it, only the missions are marked, not the challenges.
        player.Press(Key.L);
        player.Picture("archive");
        Assert.NotNull(player.Find("missionsNew"));
        Assert.Null(player.Find("challengesNew"));
        player.WaitAndTap("missions");
        player.WaitFor(() => player.CanTap("claim"));
        player.Picture("daily");

        // Click the reward twice. It is paid once.
        long oldGold = player.AmountOf(KQ_ResourceType.gold);
        var claimButton = player.Widget("claim");
        var placeOfButton = claimButton.Get<Widget>()!.ScreenBounds.Centre;
        var mission = claimButton.FindAbove<KQ_MissionCtrl>()!;
        mission.OnReceiveButtonClick();
        mission.OnReceiveButtonClick();
        player.WaitForReward("You received: 3,000 gold");
        Assert.Equal(oldGold + 3000, player.AmountOf(KQ_ResourceType.gold));

        // A late click on the same place does nothing. One of the other four missions is complete.
        player.Wait(2);
        player.TapAt(placeOfButton);
        player.Wait(1);
        player.Picture("all claimed");
        Assert.True(player.Shows("1 / 4"));
    }

    [Fact]
    public void The_go_button_of_a_mission_leads_to_the_place_where_it_can_be_done()
    {
        var player = StartWithDailyMissions(DrawGearToday, ClearStagesToday);
        player.Ask(() => player.Town).OpenMissionPopup();

        // Look at the other tabs. The player has no achievements, so their tab ("loopTab") is empty.
        player.WaitAndTap("monthlyTab");
        player.Picture("monthly");
        player.WaitAndTap("loopTab");
        player.WaitForText("All done.");
        player.WaitAndTap("dailyTab");
        player.Step(2);

        // Stages can be cleared from the map.
        player.TapInRow("Clear 5 stages", "go");
        player.RunTo(Map);

        // Gear can be drawn in the shop.
        player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown().Town.OpenMissionPopup();
        player.WaitForText("Draw a piece of gear in the shop");
        player.TapInRow("Draw a piece of gear in the shop", "go");
        player.RunTo(KQ_Constant.m_strSceneShop).WaitForText("10 Gear Draws");
    }

    [Fact]
    public void The_go_button_of_an_arena_mission_lets_the_hero_walk_to_the_arena_NPC()
    {
        var player = StartWithDailyMissions(FightInArenaToday);

        // Open the list of missions on the world map.
        player.GoTo(Map).WaitFor(() => player.CanTap("missions"));
        KQ_UIBase.a_vCurrentUI!.OpenMissionPopup();
        player.Wait(0.5f);

        player.TapInRow("Fight 3 arena matches", "go");

        // The town opens, and the hero walks to the NPC.
        var npc = player.WaitForTown().Town.m_vPosts![(int)KQ_ContentsMoveNPCType.arena]!;
        player.WaitFor(() => npc.HasVisitor, Player.FramesToAScene);
    }

    [Fact]
    public void Repeated_Enter_presses_claim_all_missions_and_leave_the_list_open()
    {
        var player = StartWithDailyMissions(
            CompleteOtherDailyMissions,
            FindWeaponsToday,
            KillMonstersToday,
            ClearStagesToday,
            EarnGoldToday
        );

        // Complete two of the missions.
        player.AddMissionProgress(mon_kill, 100);
        player.AddMissionProgress(adv_complete, 5);

        // L opens a menu, from which Enter leads to the missions and their rewards.
        player.Press(Key.L);

        for (int press = 0; press < 20; press++)
        {
            player.Wait(0.5f);
            player.Press(Key.Enter);
        }

        player.Picture("all_claimed");

        // No reward is left. The list still shows the mission that is not complete.
        Assert.DoesNotContain(player.Missions.GetMissionBase(daily), mission => mission.a_bClaimable);
        Assert.True(player.Shows("Find 3 weapons"));
    }

    /// <summary>Challenges are missions that lead new players from chapter to chapter.</summary>
    [Fact]
    public void Enter_claims_a_challenge_and_the_focus_moves_to_the_next_one()
    {
        var player = scenario.StartInTown(slot: 1);
        player.RequireReactionTime();

        // Complete the first challenge, which is to clear two stages.
        player.AddMissionProgress(adv_complete, 2);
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

        // The focus is now on the button of the second challenge, which leads to the place where it can be done.
        player.Wait(1.5f);
        Assert.Equal("go", player.FocusedControl?.Name);
        Assert.Equal("place1", player.FocusedControl?.Parent!.Name);

        // The list opens again, and Enter opens the daily missions.
        player.Back();
        player.Wait(1);
        player.Press(Key.L);
        player.Wait(1);
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("dailyTab"));
    }

    /// <summary>Challenges are missions that lead new players from chapter to chapter.</summary>
    [Fact]
    public void The_challenge_panel_in_town_leads_through_chapter_1_into_chapter_2()
    {
        var player = scenario.StartInTown(slot: 1);
        player.Picture("panel");
        player.Tap("challenge");
        player.WaitForText("Chapter 1 challenges (0/8)");

        // The second challenge can already be done, but the first one has to be claimed before it.
        player.AddMissionProgress(mon_kill, 60);
        player.Picture("done_ahead");
        Assert.True(player.Shows("60 / 60"));
        Assert.True(player.Shows("Chapter 1 challenges (0/8)"));

        // Complete the first seven challenges, and claim their rewards. Nothing is missing for those that were done
        // ahead.
        Complete(1, adv_complete, missingProgress: 2);
        Complete(2, mon_kill, missingProgress: 0);
        Complete(3, gear_levelup, missingProgress: 1);
        Complete(4, earn_gear, missingProgress: 5);
        Complete(5, earn_star, missingProgress: 22);

        // The hero already has the level that the sixth challenge requires.
        player.Missions.AddLevelReached(player.Account.GetCharacterDB()!);
        Complete(6, char_levelup, missingProgress: 0);
        Complete(7, daydungeon_complete, missingProgress: 1);

        // The eighth challenge is to complete the others. Its prize is an item, and then the next chapter begins.
        int oldItemCount = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        player.WaitAndTap("claimPrize");
        player.WaitForReward("You received");
        Assert.Equal(oldItemCount + 1, player.Account.GetCharacterDB()!.a_vITEMs.Count);
        Assert.True(player.Shows("Chapter 2 challenges (0/8)"));

        // The player can turn back to the first chapter. The panel in town shows the first challenge of the second one.
        player.Tap("before");
        player.WaitForText("Chapter 1 challenges (8/8)");
        player.SettleInTown();
        Assert.True(player.Shows("Draw a piece of gear in the shop"));
        player.AssertInSync();

        void Complete(int number, KQ_MissionConditionType condition, int missingProgress)
        {
            player.SettleInTown();
            player.AddMissionProgress(condition, missingProgress);
            player.Town.ResetChallengeUI();
            Assert.True(player.Shows("Claim your reward!"));
            player.Tap("challenge");
            player.Picture($"chapter_{number}");
            player.WaitAndTap("claim");
            player.WaitForReward("You received");
            Assert.True(player.Shows($"Chapter 1 challenges ({number}/8)"));
        }
    }

    [Fact]
    public void New_daily_weekly_and_monthly_missions_appear_while_the_game_is_open()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);
        long account = player.Account.a_lSerialNO;

        // The test begins on a Wednesday. The current week has begun on the day before.
        Assert.Equal(new DateTime(2030, 1, 9), scenario.Service.Now.Date);
        AssertMissionsBeganOn(day: new(2030, 1, 9), week: new(2030, 1, 8), month: new(2030, 1, 1));

        scenario.Advance(TimeSpan.FromDays(1));
        AssertMissionsBeganOn(day: new(2030, 1, 10), week: new(2030, 1, 8), month: new(2030, 1, 1));

        // A new week begins on Tuesday.
        scenario.Advance(TimeSpan.FromDays(5));
        AssertMissionsBeganOn(day: new(2030, 1, 15), week: new(2030, 1, 15), month: new(2030, 1, 1));

        scenario.Advance(TimeSpan.FromDays(17));
        AssertMissionsBeganOn(day: new(2030, 2, 1), week: new(2030, 1, 29), month: new(2030, 2, 1));

        void AssertMissionsBeganOn(DateTime day, DateTime week, DateTime month)
        {
            // The days of the check-in calendar are stored as missions too, but they are not tested here.
            const int FirstPlaceOfCalendar = 400;
            player.Step(2);
            player.Run(player.Account.DoAPI_MISSIONS_UPDATE(onFinish: null));
            var stored = scenario
                .InService(service => Missions.Load(service.Db, account))
                .FindAll(mission => mission.Guid < FirstPlaceOfCalendar);

            // There are five missions of each type, and the game has the same ones as the service.
            var beginnings = stored.Select(mission => new DateTime(mission.Created));
            Assert.Equal(
                [day, day, day, day, day, week, week, week, week, week, .. Enumerable.Repeat(month, 5)],
                beginnings
            );
            Assert.All(stored, mission =>
                Assert.Equal(mission.Id, player.Missions.GetMission(mission.Guid)!.a_vMissionData.a_iID)
            );
        }
    }

    [Fact]
    public void Every_daily_mission_except_the_fallback_can_be_drawn_for_an_experienced_hero()
    {
        // Players get a random choice of missions every day. Those about these dungeons are only drawn for heroes who
        // have cleared them.
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 30, prepare: (hero, ledger) =>
            Array.ForEach([StageIds.DailyDungeon, StageIds.TowerFloor, StageIds.Raid], dungeon =>
                StageRun
                    .StartWithoutCharging(hero, StageRun.FindStageData(dungeon)!)
                    .End(ledger, KQ_StageResult.Perfect)
            )
        );

        // Draw new missions so often that each of them appears at least once.
        HashSet<int> drawnMissions = [];
        for (int day = 0; day < 300; day++)
        {
            player.Missions.ResetMission(daily);
            drawnMissions.UnionWith(
                player.Missions.GetMissionBase(daily).Select(mission => mission.a_vMissionData.a_iID)
            );
        }

        // The last row of the table fills up the list if there are too few others.
        var expectedMissions = KQ_MissionData.a_dicMissionData[daily].SkipLast(1).Select(row => row.a_iID);
        Assert.Equal(expectedMissions, drawnMissions.Order());
    }

    [Fact]
    public void New_gear_counts_for_missions_of_its_kind_and_for_the_ancient_set_challenge()
    {
        const int FindFourPiecesOfAncientSet = 20602;
        KQ_EquipPart[] parts = [KQ_EquipPart.weapon, KQ_EquipPart.gauntlet, KQ_EquipPart.cape, KQ_EquipPart.ring];
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
            {
                hero.SetDailyMissions(FindWeaponsToday, FindGauntletToday, FindArmorToday, FindAccessoryToday);
                hero.AddMission(FindFourPiecesOfAncientSet, isComplete: false);

                // Send four pieces of an ancient set, a weapon, gauntlets, a cape and a ring, by mail.
                hero.DeleteMail();
                var pieces = AncientSets.GetPieces(hero.Record.a_vAncientForce!.a_iSetGroupID).ToList();
                foreach (var part in parts)
                {
                    var piece = pieces.First(row => row.a_eEquipPartID == part);
                    ledger.SendMail(Mail.WithItem(Items.CreateItem(piece, KQ_ItemGradeType.ancient)));
                }
            }
        );

        player.Picture("longest_title");

        // Claim the four pieces one after the other.
        foreach (var _ in parts)
        {
            player.Tap("mail");
            player.WaitAndTap("goods");
            player.Idle().Tap("collect");
            player.Idle().SettleInTown();
        }

        // Each piece has counted for one daily mission: the cape is armour, and the ring is an accessory.
        Assert.Equal(1, ProgressOf(player, FindWeaponsToday));
        Assert.Equal(1, ProgressOf(player, FindGauntletToday));
        Assert.Equal(1, ProgressOf(player, FindArmorToday));
        Assert.Equal(1, ProgressOf(player, FindAccessoryToday));
        Assert.True(player.Missions.GetMission(FindFourPiecesOfAncientSet)!.a_bComplete);
    }

    /// <summary>Halcons are materials for gear, one for each of five elements.</summary>
    [Fact]
    public void A_reward_of_Halcons_can_be_claimed_with_Enter_and_lets_the_player_choose_an_element()
    {
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
            {
                StoreCompleteHalconMission(hero);

                // Add the weekly mission to complete four others. The week has begun yesterday.
                hero.StoreMission(place: 202, id: 201, isComplete: false, hero.Service.Now.Date.AddDays(-1));
            }
        );
        long oldHalcons = player.AmountOf(KQ_ResourceType.ice_halcon);

        // The focus leads from the menu to the tab of the complete mission, and there to its reward.
        player.Press(Key.L);
        player.Wait(1);
        player.PressByKeys(player.Widget("missions"));
        player.Wait(1);
        Assert.Equal("weeklyTab", player.FocusedControl?.Name);
        player.Press(Key.Enter);
        player.Wait(1);
        Assert.Equal("claim", player.FocusedControl?.Name);
        player.Press(Key.Enter);

        ChooseIce(player);
        player.WaitAndTap("confirm");
        player.WaitForReward("You received: Ice Halcon ×20");
        Assert.Equal(oldHalcons + 20, player.AmountOf(KQ_ResourceType.ice_halcon));

        // The claimed mission counts for the one to complete four others.
        Assert.True(player.Shows("1 / 4"));
    }

    /// <summary>Halcons are materials for gear, one for each of five elements.</summary>
    [Fact]
    public void Halcons_are_paid_by_their_own_mission_even_if_another_tab_opens_meanwhile()
    {
        const int Achievement = 2083;

        // Most tests remove all achievements, but this one needs them.
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
            {
                // The achievement can be claimed, because the one before it has been paid.
                hero.AddMission(Achievement - 1, isComplete: true, isRewarded: true);
                hero.AddMission(Achievement, isComplete: true);
                StoreCompleteHalconMission(hero);
            }
        );
        long oldHalcons = player.AmountOf(KQ_ResourceType.ice_halcon);

        // Begin to claim the halcons of the achievement.
        player.Town.OpenMissionPopup();
        player.WaitAndTap("loopTab");
        player.WaitAndTap("claim");
        ChooseIce(player);

        // The tab of the weekly missions also has a reward of halcons.
        Scenes.Find<KQ_MissionInfoCtrl>()!.OnTabSelect(weekly);
        player.WaitAndTap("confirm");

        player.WaitForReward("You received: Ice Halcon ×20");
        Assert.True(player.Missions.GetMission(Achievement)!.a_bRewarded);
        Assert.Equal(oldHalcons + 20, player.AmountOf(KQ_ResourceType.ice_halcon));
    }

    /// <summary>Halcons are materials for gear, one for each of five elements.</summary>
    [Fact]
    public void A_reward_that_expires_while_the_player_chooses_an_element_arrives_by_mail()
    {
        const int HalconBundle = 201010;
        var player = scenario.StartInTown(prepare: (hero, _) => StoreCompleteHalconMission(hero));
        player.Town.OpenMissionPopup();
        player.WaitAndTap("weeklyTab");
        player.WaitAndTap("claim");
        ChooseIce(player);

        // A new week begins, so the old weekly missions disappear before the player confirms the choice.
        scenario.Advance(TimeSpan.FromDays(7));
        player.WaitAndTap("confirm");

        player.WaitForText("This mission has expired");
        player.Run(player.Account.DoAPI_MISSIONS_UPDATE(onFinish: null));
        player.AssertInSync();

        // The service has sent the halcons by mail instead.
        long account = player.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        Assert.Single(mails, mail => mail.ShopId == HalconBundle);
    }

    private Player StartWithDailyMissions(params int[] missions) =>
        scenario.StartInTown(prepare: (hero, _) => hero.SetDailyMissions(missions));

    private static int ProgressOf(Player player, int dailyMission) =>
        player.Missions.GetMission(daily, dailyMission)!.a_iProgressValue;

    /// <summary>Adds a weekly mission whose reward, halcons of any element, can be claimed.</summary>
    private static void StoreCompleteHalconMission(Hero hero)
    {
        const int ClearDailyDungeons = 210;
        var beginOfWeek = hero.Service.Now.Date.AddDays(-1);
        hero.StoreMission(201, ClearDailyDungeons, isComplete: true, beginOfWeek);
    }

    private static void ChooseIce(Player player)
    {
        player.WaitFor(() => Scenes.Find<KQ_UpgradeStoneSelectorCtrl>() != null);
        player.Picture("bundle");
        player.Tap("iceChoice/pick");
        player.WaitAndTap("take");
    }

    private static string DescribeMissions(Player player) =>
        string.Join(
            '\n',
            player.Missions.Missions.OrderBy(mission => mission.a_lGUID).Select(mission => $"{mission.ToAPI()}")
        );
}
