using Orvane.Service;
using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;
using static Orvane.Scenarios.MissionIds;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the lists of daily, weekly and monthly missions, and the challenges, which lead new players from chapter to
/// chapter. Some missions pay halcons, materials for gear, of which there is one for each of five elements.
/// <see cref="AchievementScenarios"/> tests what is announced by itself.
/// </summary>
public sealed class MissionScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;
    private const string AchievementTab = "loopTab";

    /// <summary>The service stores weekly missions under the numbers from 201 on.</summary>
    private const int WeeklyHalconMission = 201;

    /// <summary>This achievement also pays halcons.</summary>
    private const int HalconAchievement = 2083;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Playing_a_stage_advances_missions_and_a_restart_keeps_their_progress()
    {
        var player = StartWithDailyMissions(KillMonstersToday, ClearStagesToday, EarnGoldToday);

        player.EnterStage(StageIds.Adventure).Fight().LeaveStage().GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();

        // The hero has cleared one stage. The number of monsters and the amount of gold depend on the fight. One run is
        // not enough for the mission to earn 5,000 gold.
        Assert.InRange(ProgressOf(player, KillMonstersToday), 5, 30);
        Assert.Equal(1, ProgressOf(player, ClearStagesToday));
        Assert.InRange(ProgressOf(player, EarnGoldToday), 200, 4999);

        string missionsBeforeRestart = DescribeMissions(player);
        player = scenario.RestartGame(player).ReturnToTown();
        Assert.Equal(missionsBeforeRestart, DescribeMissions(player));
    }

    [Fact]
    public void The_menu_marks_the_missions_if_one_of_them_has_a_reward()
    {
        // Complete a daily mission, which is to kill 100 monsters.
        var player = StartWithDailyMissions(KillMonstersToday);
        player.AddMissionProgress(mon_kill, 100);

        // L opens the menu, which leads to missions, achievements and challenges.
        player.Press(Key.L);
        player.Picture("archive");

        // Only the button for the missions has a mark.
        Assert.NotNull(player.Find("missionsNew"));
        Assert.Null(player.Find("challengesNew"));
    }

    [Fact]
    public void The_list_begins_with_the_missions_that_have_a_reward()
    {
        // Of these missions, only the last one is complete.
        var player = StartWithDailyMissions(FindWeaponsToday, KillMonstersToday, ClearStagesToday);
        player.AddMissionProgress(adv_complete, 5);

        OpenMissionsAndFindReward(player);

        var rows = player.Town.a_vMissionCTRL!.Owner.FindAll<KQ_MissionCtrl>();
        var firstRow = rows.MaxBy(row => row.Owner.Position.Y)!;
        Assert.Equal(ClearStagesToday, firstRow.a_vMission!.a_vMissionData.a_iID);
    }

    [Fact]
    public void A_double_click_on_the_reward_of_a_mission_pays_it_once()
    {
        const int Reward = 3000;
        var player = StartWithFiveDailyMissions();
        long oldGold = player.AmountOf(KQ_ResourceType.gold);

        // One of the missions is to kill 100 monsters.
        player.AddMissionProgress(mon_kill, 100);
        var mission = OpenMissionsAndFindReward(player).FindAbove<KQ_MissionCtrl>()!;

        mission.OnReceiveButtonClick();
        mission.OnReceiveButtonClick();

        player.WaitForReward($"You received: {Reward:N0} gold");
        Assert.Equal(oldGold + Reward, player.AmountOf(KQ_ResourceType.gold));
    }

    [Fact]
    public void A_tab_without_missions_says_that_all_of_them_are_done()
    {
        var player = scenario.StartInTown();
        player.Town.OpenMissionPopup();

        // All players have monthly missions.
        player.WaitAndTap("monthlyTab");
        player.Picture("monthly");

        // But this player has no achievements, so their tab is empty.
        player.WaitAndTap(AchievementTab);

        player.WaitForText("All done.");
    }

    [Fact]
    public void The_go_button_of_a_mission_leads_to_the_place_where_it_can_be_done()
    {
        var player = StartWithDailyMissions(DrawGearToday, ClearStagesToday);

        // Stages can be cleared from the map.
        player.Town.OpenMissionPopup();
        player.WaitForText("Clear 5 stages");
        player.TapInRow("Clear 5 stages", "go");
        player.WaitForScene(Map);

        // Gear can be drawn in the shop.
        player.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown().Town.OpenMissionPopup();
        player.WaitForText("Draw a piece of gear in the shop");
        player.TapInRow("Draw a piece of gear in the shop", "go");
        player.WaitForScene(KQ_Constant.m_strSceneShop).WaitForShop();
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

    /// <summary>
    /// Missions that are not complete have a button "Go", which leaves the list. Players who claim their rewards
    /// quickly must not press it by mistake.
    /// </summary>
    [Fact]
    public void Repeated_Enter_presses_claim_all_rewards_and_keep_the_mission_list_open()
    {
        var player = StartWithFiveDailyMissions();
        player.AddMissionProgress(mon_kill, 100);
        player.AddMissionProgress(adv_complete, 5);

        // L opens a menu, from which Enter leads to the missions and their rewards. Most of the presses come when there
        // is nothing left to claim.
        player.Press(Key.L);
        for (int press = 0; press < 20; press++)
        {
            player.Wait(0.5f);
            player.Press(Key.Enter);
        }

        // No reward is left, and the list is still open. It shows a mission that is not complete.
        player.Picture("all_claimed");
        Assert.DoesNotContain(player.Missions.GetMissionBase(daily), mission => mission.a_bClaimable);
        Assert.True(player.Shows("Find 1 weapon"));

        // Above the list is the mission to complete four others.
        Assert.Equal("2 / 4", player.TextOf("pinned/progress"));
    }

    [Fact]
    public void Enter_claims_a_challenge_and_the_focus_moves_to_the_next_one()
    {
        // The player has completed the first challenge, which is to clear two stages.
        var player = scenario.StartInTown(slot: 1);
        player.RequireReactionTime();
        player.AddMissionProgress(adv_complete, 2);
        player.Wait(1);

        OpenChallengesWithKeys(player);
        player.Press(Key.Enter);
        player.Wait(0.5f);
        Assert.True(player.Shows("Chapter 1 challenges (1/8)"));

        // The focus is now on the button of the second challenge, which leads to the place where it can be done.
        player.Wait(1.5f);
        Assert.Equal("go", player.FocusedControl?.Name);
        Assert.Equal("place1", player.FocusedControl?.Parent!.Name);

        // No reward is left, so the menu no longer leads to the challenges first.
        AssertMenuStartsWithDailyMissions(player);
    }

    [Fact]
    public void A_challenge_can_be_completed_early_but_its_reward_waits_for_the_challenges_before_it()
    {
        var player = scenario.StartInTown(slot: 1);
        player.Tap("challenge");
        player.WaitForText("Chapter 1 challenges (0/8)");

        // Complete the second challenge, which is to kill 60 monsters.
        player.AddMissionProgress(mon_kill, 60);

        player.Picture("done_ahead");
        Assert.True(player.Shows("60 / 60"));
        Assert.False(player.CanTap("claim"));
        Assert.True(player.Shows("Chapter 1 challenges (0/8)"));

        // Complete the first challenge, which is to clear two stages, and claim its reward.
        player.AddMissionProgress(adv_complete, 2);
        player.WaitAndTap("claim");
        player.WaitForText("Chapter 1 challenges (1/8)");

        // Now the reward of the second one can be claimed too.
        player.WaitAndTap("claim");
        player.WaitForText("Chapter 1 challenges (2/8)");
    }

    /// <summary>A panel in town shows the next challenge.</summary>
    [Fact]
    public void The_challenge_panel_in_town_leads_through_chapter_1_into_chapter_2()
    {
        var player = scenario.StartInTown(slot: 1);
        player.Picture("panel");
        CompleteAndClaimSevenChallenges(player);

        // The eighth challenge is to complete the others. After its reward, the next chapter begins.
        ClaimItemForChapter(player);
        Assert.True(player.Shows("Chapter 2 challenges (0/8)"));

        // The player can turn back to the first chapter.
        player.Tap("before");
        player.WaitForText("Chapter 1 challenges (8/8)");

        // The panel in town shows the first challenge of the second chapter.
        player.ArriveInTown();
        Assert.True(player.Shows("Draw a piece of gear in the shop"));
        player.AssertSameDataAsService();
    }

    /// <summary>Tests begin on Wednesday, 9 January. A new week begins on Tuesday.</summary>
    [Fact]
    public void New_daily_weekly_and_monthly_missions_appear_while_the_game_is_open()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);
        Assert.Equal(January(9), scenario.Service.Now.Date);
        AssertMissionsBeganOn(player, day: January(9), week: January(8), month: January(1));

        // On Thursday, only the daily missions are new.
        scenario.AdvanceClock(TimeSpan.FromDays(1));
        AssertMissionsBeganOn(player, day: January(10), week: January(8), month: January(1));

        // On the next Tuesday, the weekly missions are new too.
        scenario.AdvanceClock(TimeSpan.FromDays(5));
        AssertMissionsBeganOn(player, day: January(15), week: January(15), month: January(1));

        // In the next month, all are new.
        var firstOfFebruary = new DateTime(2030, 2, 1);
        scenario.AdvanceClock(TimeSpan.FromDays(17));
        AssertMissionsBeganOn(player, day: firstOfFebruary, week: January(29), month: firstOfFebruary);
    }

    /// <summary>
    /// Players get a random choice of missions every day. The last row of the table is a fallback, which is only used
    /// if there are too few others.
    /// </summary>
    [Fact]
    public void Every_daily_mission_except_the_fallback_can_be_drawn_for_an_experienced_hero()
    {
        var player = StartWithClearedDungeons();

        // After so many days, each mission has appeared at least once.
        HashSet<int> drawnMissions = [];
        for (int day = 0; day < 300; day++)
        {
            player.Missions.ResetMission(daily);
            var missionsOfDay = player.Missions.GetMissionBase(daily);
            drawnMissions.UnionWith(missionsOfDay.Select(mission => mission.a_vMissionData.a_iID));
        }

        var allExceptFallback = KQ_MissionData.a_dicMissionData[daily].SkipLast(1).Select(row => row.a_iID);
        Assert.Equal(allExceptFallback, drawnMissions.Order());
    }

    /// <summary>Ancient gear belongs to sets. One of the challenges is to find four pieces of a set.</summary>
    [Fact]
    public void New_gear_counts_for_missions_of_its_kind_and_for_the_ancient_set_challenge()
    {
        const int FindFourPiecesOfAncientSet = 20602;
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
            {
                hero.SetDailyMissions(FindWeaponsToday, FindGauntletToday, FindArmorToday, FindAccessoryToday);
                hero.AddMission(FindFourPiecesOfAncientSet, isComplete: false);
                ReplaceMailWithPiecesOfAncientSet(hero, ledger);
            }
        );
        player.Picture("longest_title");
        ClaimItemsFromMail(player, count: 4);

        // The items are a weapon, a gauntlet, a cape, which is armour, and a ring, which is an accessory.
        Assert.Equal(1, ProgressOf(player, FindWeaponsToday));
        Assert.Equal(1, ProgressOf(player, FindGauntletToday));
        Assert.Equal(1, ProgressOf(player, FindArmorToday));
        Assert.Equal(1, ProgressOf(player, FindAccessoryToday));
        Assert.True(player.Missions.GetMission(FindFourPiecesOfAncientSet)!.a_bComplete);
    }

    [Fact]
    public void A_reward_of_Halcons_can_be_claimed_with_Enter_and_lets_the_player_choose_an_element()
    {
        var player = StartWithWeeklyMissions();
        long oldHalcons = player.AmountOf(KQ_ResourceType.ice_halcon);

        // The focus leads to the tab of the complete mission, and there to its reward.
        OpenMissionsWithKeys(player);
        PressEnterOn("weeklyTab", player);
        PressEnterOn("claim", player);

        ChooseIce(player);
        player.WaitAndTap("confirm");
        player.WaitForReward("You received: Ice Halcon ×20");
        Assert.Equal(oldHalcons + 20, player.AmountOf(KQ_ResourceType.ice_halcon));

        // The claimed mission counts for the one above the list, which is to complete four weekly missions.
        Assert.Equal("1 / 4", player.TextOf("pinned/progress"));
    }

    [Fact]
    public void Opening_another_tab_while_claiming_a_reward_does_not_claim_a_different_one()
    {
        // An achievement and a weekly mission can be claimed. Both pay Halcons.
        var player = StartWithTwoHalconRewards();
        long oldHalcons = player.AmountOf(KQ_ResourceType.ice_halcon);
        player.Town.OpenMissionPopup();
        player.WaitAndTap(AchievementTab);
        player.WaitAndTap("claim");
        ChooseIce(player);

        // The tab of the weekly missions opens before the player confirms the choice.
        Scenes.Find<KQ_MissionInfoCtrl>()!.OnTabSelect(weekly);
        player.WaitAndTap("confirm");

        // Only the achievement has paid.
        player.WaitForReward("You received: Ice Halcon ×20");
        Assert.True(player.Missions.GetMission(HalconAchievement)!.a_bRewarded);
        Assert.False(player.Missions.GetMission(WeeklyHalconMission)!.a_bRewarded);
        Assert.Equal(oldHalcons + 20, player.AmountOf(KQ_ResourceType.ice_halcon));
    }

    [Fact]
    public void A_reward_that_expires_while_the_player_chooses_an_element_arrives_by_mail()
    {
        const int ShopIdOfHalcons = 201010;
        var player = scenario.StartInTown(prepare: (hero, _) => StoreCompleteHalconMission(hero));
        player.Town.OpenMissionPopup();
        player.WaitAndTap("weeklyTab");
        player.WaitAndTap("claim");
        ChooseIce(player);

        // A new week begins, so the old weekly missions disappear before the player confirms the choice.
        scenario.AdvanceClock(TimeSpan.FromDays(7));
        player.WaitAndTap("confirm");

        player.WaitForText("This mission has expired");

        // The game loads the missions of the new week. It has not paid the Halcons on its own.
        player.Run(player.Account.DoAPI_MISSIONS_UPDATE(onFinish: null));
        player.AssertSameDataAsService();

        // The service has sent the Halcons by mail instead.
        long account = player.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        Assert.Single(mails, mail => mail.ShopId == ShopIdOfHalcons);
    }

    private Player StartWithDailyMissions(params int[] missions) =>
        scenario.StartInTown(prepare: (hero, _) => hero.SetDailyMissions(missions));

    /// <summary>The first of the five missions is to complete the four others.</summary>
    private Player StartWithFiveDailyMissions() =>
        StartWithDailyMissions(
            CompleteOtherDailyMissions,
            FindWeaponsToday,
            KillMonstersToday,
            ClearStagesToday,
            EarnGoldToday
        );

    /// <summary>Missions about these dungeons are only drawn for heroes who have cleared them.</summary>
    private Player StartWithClearedDungeons()
    {
        return scenario.StartHero(KQ_ResMGR.CharacterScene, level: 30, prepare: (hero, ledger) =>
        {
            ClearStage(hero, ledger, StageIds.DailyDungeon);
            ClearStage(hero, ledger, StageIds.TowerFloor);
            ClearStage(hero, ledger, StageIds.Raid);
        });

        static void ClearStage(Hero hero, Ledger ledger, int stage) =>
            StageRun.StartWithoutCharging(hero, StageRun.FindStageData(stage)!).End(ledger, KQ_StageResult.Perfect);
    }

    /// <summary>One weekly mission is complete and pays halcons. Another one is to complete four of them.</summary>
    private Player StartWithWeeklyMissions()
    {
        const int CompleteFourWeeklyMissions = 201;
        return scenario.StartInTown(
            prepare: (hero, _) =>
            {
                StoreCompleteHalconMission(hero);
                hero.StoreMission(place: 202, CompleteFourWeeklyMissions, isComplete: false, BeginOfWeek(hero));
            }
        );
    }

    /// <summary>Starts with a complete achievement and a complete weekly mission, which both pay halcons.</summary>
    private Player StartWithTwoHalconRewards()
    {
        const int PreviousAchievement = 2081;

        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        return scenario.StartInTown(
            prepare: (hero, _) =>
            {
                // The achievement can be claimed, because the one before it has been paid.
                hero.AddMission(PreviousAchievement, isComplete: true, isRewarded: true);
                hero.AddMission(HalconAchievement, isComplete: true);
                StoreCompleteHalconMission(hero);
            }
        );
    }

    /// <summary>Opens the list of missions, and returns the button that claims a reward.</summary>
    private static SceneObject OpenMissionsAndFindReward(Player player)
    {
        player.Town.OpenMissionPopup();
        player.WaitFor(() => player.CanTap("claim"));
        player.Picture("daily");
        return player.Widget("claim");
    }

    private static void OpenMissionsWithKeys(Player player)
    {
        player.Press(Key.L);
        player.Wait(1);
        player.FocusAndPress(player.Widget("missions"));
    }

    /// <summary>Presses Enter. Fails if the focus does not reach this control within a second.</summary>
    private static void PressEnterOn(string control, Player player)
    {
        player.Wait(1);
        Assert.Equal(control, player.FocusedControl?.Name);
        player.Press(Key.Enter);
    }

    private static void OpenChallengesWithKeys(Player player)
    {
        // L opens a menu with three buttons. From each of them, two presses of Right lead to the last one, which opens
        // the challenges.
        player.Press(Key.L);
        player.Wait(1);
        player.Press(Key.Right);
        player.Press(Key.Right);
        player.Press(Key.Enter);
        player.Wait(0.5f);
    }

    /// <summary>
    /// The focus of the menu starts on a button with a reward. If there is none, it starts on the first button, and
    /// Enter leads to the daily missions.
    /// </summary>
    private static void AssertMenuStartsWithDailyMissions(Player player)
    {
        player.PressEscape();
        player.Wait(1);
        player.Press(Key.L);
        player.Wait(1);
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("dailyTab"));
    }

    /// <summary>Completes the first seven challenges one after the other, and claims their rewards.</summary>
    private static void CompleteAndClaimSevenChallenges(Player player)
    {
        CompleteAndClaimChallenge(player, 1, adv_complete, requiredProgress: 2);
        CompleteAndClaimChallenge(player, 2, mon_kill, requiredProgress: 60);
        CompleteAndClaimChallenge(player, 3, gear_levelup, requiredProgress: 1);
        CompleteAndClaimChallenge(player, 4, earn_gear, requiredProgress: 5);
        CompleteAndClaimChallenge(player, 5, earn_star, requiredProgress: 22);

        // The sixth is to reach a level that the hero already has, so no further progress is needed.
        player.Missions.AddLevelReached(player.HeroRecord);
        CompleteAndClaimChallenge(player, 6, char_levelup, requiredProgress: 0);
        CompleteAndClaimChallenge(player, 7, daydungeon_complete, requiredProgress: 1);
    }

    /// <summary>Completes a challenge, and opens it with the panel in town.</summary>
    private static void CompleteAndClaimChallenge(
        Player player,
        int number,
        KQ_MissionConditionType condition,
        int requiredProgress
    )
    {
        player.ArriveInTown();
        player.AddMissionProgress(condition, requiredProgress);
        player.Town.ResetChallengeUI();
        Assert.True(player.Shows("Claim your reward!"));
        player.Tap("challenge");
        player.Picture($"chapter_{number}");
        player.WaitAndTap("claim");
        player.WaitForReward("You received");
        Assert.True(player.Shows($"Chapter 1 challenges ({number}/8)"));
    }

    private static void ClaimItemForChapter(Player player)
    {
        int oldItemCount = player.HeroRecord.a_vITEMs.Count;
        player.WaitAndTap("claimPrize");
        player.WaitForReward("You received");
        Assert.Equal(oldItemCount + 1, player.HeroRecord.a_vITEMs.Count);
    }

    private static void ClaimItemsFromMail(Player player, int count)
    {
        for (int item = 0; item < count; item++)
        {
            player.Tap("mail");
            player.WaitAndTap("goods");
            player.WaitUntilIdle().Tap("collect");
            player.WaitUntilIdle().ArriveInTown();
        }
    }

    private static int ProgressOf(Player player, int dailyMission) =>
        player.Missions.GetMission(daily, dailyMission)!.a_iProgressValue;

    /// <summary>Adds a weekly mission whose reward, halcons of any element, can be claimed.</summary>
    private static void StoreCompleteHalconMission(Hero hero)
    {
        const int ClearDailyDungeons = 210;
        hero.StoreMission(WeeklyHalconMission, ClearDailyDungeons, isComplete: true, BeginOfWeek(hero));
    }

    /// <summary>Returns the first day of the current week. Tests begin on the second one.</summary>
    private static DateTime BeginOfWeek(Hero hero) => hero.Service.Now.Date.AddDays(-1);

    /// <summary>Replaces all mail with a weapon, a gauntlet, a cape and a ring of the hero's ancient set.</summary>
    private static void ReplaceMailWithPiecesOfAncientSet(Hero hero, Ledger ledger)
    {
        KQ_EquipPart[] parts = [KQ_EquipPart.weapon, KQ_EquipPart.gauntlet, KQ_EquipPart.cape, KQ_EquipPart.ring];
        var pieces = AncientSets.GetPieces(hero.Record.a_vAncientForce!.a_iSetGroupID).ToList();
        hero.DeleteMail();
        foreach (var part in parts)
        {
            var piece = pieces.First(row => row.a_eEquipPartID == part);
            ledger.SendMail(Mail.WithItem(Items.CreateItem(piece, KQ_ItemGradeType.ancient)));
        }
    }

    private static DateTime January(int day) => new(2030, 1, day);

    /// <summary>Updates the missions, and checks when those of the current day, week and month have begun.</summary>
    private void AssertMissionsBeganOn(Player player, DateTime day, DateTime week, DateTime month)
    {
        player.Step(2);
        player.Run(player.Account.DoAPI_MISSIONS_UPDATE(onFinish: null));

        // The service numbers the daily missions from 101, the weekly ones from 201 and the monthly ones from 301.
        AssertFiveMissions(player, firstPlace: 101, begin: day);
        AssertFiveMissions(player, firstPlace: 201, begin: week);
        AssertFiveMissions(player, firstPlace: 301, begin: month);
    }

    /// <summary>
    /// Checks that five missions, which are stored from this place on, have this begin, and that the game knows them.
    /// </summary>
    private void AssertFiveMissions(Player player, int firstPlace, DateTime begin)
    {
        long account = player.Account.a_lSerialNO;
        var missions = scenario
            .InService(service => Missions.Load(service.Db, account))
            .FindAll(mission => mission.Guid >= firstPlace && mission.Guid < firstPlace + 100);
        Assert.Equal(5, missions.Count);
        foreach (var mission in missions)
        {
            Assert.Equal(begin, new DateTime(mission.Created));
            Assert.Equal(mission.Id, player.Missions.GetMission(mission.Guid)!.a_vMissionData.a_iID);
        }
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
