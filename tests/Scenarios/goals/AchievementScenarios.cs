using Orvane.Service;
using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;
using static Orvane.Scenarios.MissionIds;

namespace Orvane.Scenarios;

/// <summary>
/// Tests what the game announces by itself when the player enters the town or the world map: rewards for levels, and
/// achievements that have been completed.
/// </summary>
public sealed class AchievementScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;
    private const string Announcement = "Achievement complete";

    private readonly Scenario scenario = new() { AutomaticPopups = AutomaticPopups.Achievements };

    public void Dispose() => scenario.Dispose();

    /// <summary>Some levels of a hero earn a reward. The world map pays one of them on each visit.</summary>
    [Fact]
    public void The_world_map_pays_a_reward_for_a_level_and_then_announces_an_achievement()
    {
        const int RewardForLevel7 = 75;
        const int MissionToReachLevel10 = 1005;
        var player = scenario.StartInTown(level: 10);

        // The hero has reached the levels 7 and 10, and has completed the achievement to kill 3,000 monsters.
        player.Missions.AddLevelReached(player.HeroRecord);
        player.AddMissionProgress(mon_kill, 3000);
        long oldOdin = player.AmountOf(KQ_ResourceType.odin);

        player.GoTo(Map).WaitForText("Level reward");
        player.Picture("level reward");
        Assert.True(player.Shows($"Odin ×{RewardForLevel7}"));
        Assert.Equal(oldOdin + RewardForLevel7, player.AmountOf(KQ_ResourceType.odin));
        player.WaitForText($"{Announcement}: Defeat 3,000 monsters");

        // The reward for level 10 is still waiting.
        Assert.True(player.Missions.GetMission(loop, MissionToReachLevel10)!.a_bClaimable);
    }

    [Fact]
    public void The_world_map_shows_a_level_reward_a_first_clear_reward_and_an_achievement_one_after_the_other()
    {
        var player = scenario.StartInTown(level: 30);

        // The hero has not got the reward for a first victory yet, nor that for their level. They have also completed
        // the achievement to kill 3,000 monsters.
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
        {
            var hero = Hero.FindCurrent(service, account)!;
            LeaveExtraReward(hero.Record, KQ_ExtraRewardTYPE.resource);
            hero.Save();
        });
        LeaveExtraReward(player.HeroRecord, KQ_ExtraRewardTYPE.resource);
        player.Missions.AddLevelReached(player.HeroRecord);
        player.AddMissionProgress(mon_kill, 3000);

        player.GoTo(Map).WaitForText("Level reward");
        Assert.True(player.IsTextAbsent("text_key_adv_extra_reward"));

        player.WaitForText("First clear reward");
        Assert.True(player.IsTextAbsent("text_key_levelup_reward"));
        Assert.False(player.Shows(Announcement));

        player.WaitForText(Announcement);
    }

    [Fact]
    public void Enter_on_the_announcement_of_an_achievement_opens_the_list_with_its_reward()
    {
        const int KilledMonsters = 3230;
        var player = scenario.StartInTown(level: 3);
        player.AddMissionProgress(mon_kill, KilledMonsters);

        // Enter only counts if the player has had time to read the announcement.
        player.GoTo(Map).RequireReactionTime();
        player.WaitForText($"{Announcement}: Defeat 3,000 monsters");
        player.Wait(1);
        player.Press(Key.Enter);

        // Claim the reward in the list. This needs no reaction time.
        player.InputQueue.ReactionSeconds = 0;
        player.Picture("achievements");
        player.Press(Key.Enter);
        player.WaitForReward("You received: 35,000 gold");

        // The next achievement is to kill even more monsters. The same ones count for it too.
        Assert.Equal(KilledMonsters, player.Missions.GetMission(loop, KillMoreMonsters)!.a_iProgressValue);
    }

    /// <summary>
    /// Each stage has an exploration: a mission to win the stage several times. After its reward, it begins again.
    /// </summary>
    [Fact]
    public void An_exploration_keeps_surplus_victories_when_its_reward_is_claimed()
    {
        const int Stage = StageIds.Adventure;
        var player = scenario.StartInTown(level: 3);
        OpenStageOnMap(player, Stage);

        // The player wins the stage once more than necessary, and claims the reward.
        var exploration = player.Missions.GetMission(advloop, btSlot: 0, Stage)!;
        AddVictories(player, Stage, exploration.a_vMissionData.a_iGoal + 1);
        ClaimReward(player, exploration);

        // The exploration has begun again with one victory, in the game and in the service.
        Assert.Equal(1, exploration.a_iProgressValue);
        Assert.False(exploration.a_bComplete);
        Assert.False(exploration.a_bRewarded);
        var storedExploration = LoadExploration(player, Stage);
        Assert.Equal(1, storedExploration.Progress);
        Assert.False(storedExploration.Rewarded);
    }

    [Fact]
    public void Popups_in_town_appear_one_at_a_time_and_a_double_press_skips_none()
    {
        var player = StartWithReasonsForThreePopups();

        // Leave the town, and come back. From now on, presses on something that has just appeared do not count.
        player.GoTo("ui_scene_skill").GoTo(KQ_Constant.m_strSceneTown);
        player.RequireReactionTime();

        // The first press closes the popup. The second one must not close the next popup.
        ReadAndPressTwice(player, "Repeat results", Key.Enter);
        ReadAndPressTwice(player, Announcement, Key.Escape);
        ReadAndPressTwice(player, "Better gear", Key.Escape);

        // After the last popup, the player can use the town.
        player.WaitFor(() => player.Town.HasStartedUp);
    }

    /// <summary>The first victory in some stages earns an extra item, which the town pays.</summary>
    [Fact]
    public void If_the_bag_is_too_full_for_an_extra_item_the_town_still_announces_achievements()
    {
        var player = scenario.StartInTown(level: 30);
        var hero = player.HeroRecord;
        while (!hero.IsFullInventory())
            hero.a_vITEMs.Add(hero.a_vITEMs[0]);

        // The hero has not got the item of one stage yet, and has completed the achievement to kill 3,000 monsters.
        LeaveExtraReward(hero, KQ_ExtraRewardTYPE.equipment);
        player.AddMissionProgress(mon_kill, 3000);

        // Leave the town, and come back.
        player.GoTo("ui_scene_skill").GoTo(KQ_Constant.m_strSceneTown);

        player.WaitForMessageBox("text_key_error_inven_full");
        player.Wait(1);
        player.PressEscape();
        player.WaitForText(Announcement);
    }

    [Fact]
    public void Each_visit_to_the_map_or_the_town_announces_an_achievement_until_its_reward_is_claimed()
    {
        const string AnnouncementKey = "text_key_ui_level_up_mission_reward";
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, prepare: (hero, _) =>
            hero.AddMission(KillMonsters, isComplete: true)
        );

        foreach (string scene in (ReadOnlySpan<string>)[Map, KQ_Constant.m_strSceneTown, Map])
        {
            player.GoTo(scene).WaitForText(Announcement);
            player.PressEscape();
        }

        // Claim the reward.
        player.InGame(() => KQ_UIBase.a_vCurrentUI!).OpenMissionArchivePopup();
        player.WaitAndTap("claim");
        player.WaitFor(() => player.Missions.GetMission(loop, KillMonsters)!.a_bRewarded);

        player.GoTo(KQ_Constant.m_strSceneTown).Wait(3);
        Assert.True(player.IsTextAbsent(AnnouncementKey));
    }

    /// <summary>Opens the window of a stage, as a click on the world map does.</summary>
    private static void OpenStageOnMap(Player player, int stage)
    {
        player.GoTo(Map);
        ((KQ_StageUI)KQ_UIBase.a_vCurrentUI!).OnSTAGE(stage, bKeepBoosts: false);
        player.Picture("exploration");
    }

    /// <summary>Claims the reward in the window of the stage.</summary>
    private static void ClaimReward(Player player, KQ_MissionBase exploration)
    {
        // The reward depends on the stage. This one pays a tenth more than the normal value.
        int reward = exploration.a_vMissionData.a_iRewardValue * 11 / 10;
        player.WaitAndTap("claimExploration");
        player.WaitForReward($"You received: {reward:N0} gold");
    }

    /// <summary>Starts in town with a player to whom the town has to show three popups on the next visit.</summary>
    private Player StartWithReasonsForThreePopups()
    {
        const int Sword = 2110100;
        var player = scenario.StartInTown(level: 2, prepare: (hero, _) =>
            hero.Give(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.legend)
        );

        // The town will show the results of a stage that was repeated automatically.
        KQ_AccountMGR.a_inst.a_vContinuityReward = new() { m_lGold = 1, m_lExp = 1 };

        // It will pay a reward for the hero's level, with a notice that closes by itself. Then it will announce the
        // achievement to kill 3,000 monsters.
        player.Missions.AddLevelReached(player.HeroRecord);
        player.AddMissionProgress(mon_kill, 3000);

        // It will suggest equipping the sword, which is better than the hero's weapon.
        player.HeroRecord.a_vITEMs.ForEach(item => KQ_ShiftItemMGR.a_inst.AddShiftITEM(item as KQ_GearItem));
        return player;
    }

    private static void ReadAndPressTwice(Player player, string title, Key key)
    {
        player.WaitForText(title);
        player.Wait(1);
        Assert.True(player.Shows(title), $"{title} has been answered already");
        player.Picture(title);
        player.Press(key);
        player.Wait(0.1f);
        player.Press(key);
    }

    /// <summary>Pretends that the hero has not got the extra reward of a stage that they have cleared.</summary>
    private static void LeaveExtraReward(KQ_CharacterDB hero, KQ_ExtraRewardTYPE type) =>
        KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(row => row.a_vExtraRewardDATA?.a_eRewardsTYPE == type)
            .Select(row => hero.GetStageDB(row.a_iID))
            .First(stage => stage != null && stage.GetBestRank() != KQ_StageResult.None)!
            .a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;

    /// <summary>Adds victories to the exploration of a stage, in the game and in the service.</summary>
    private void AddVictories(Player player, int stage, int victories)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            service.Db.Execute($"INSERT INTO explored VALUES ({account}, {PlaceOfExploration(stage)}, {victories})")
        );
        player.Missions.AddMissionValue(new Dictionary<KQ_MissionConditionType, int> { [adv_complete] = victories });
        player.Missions.ProgressMission();
        KQ_UIBase.a_vCurrentUI!.OnMissionRewarded();
    }

    private StoredMission LoadExploration(Player player, int stage)
    {
        long account = player.Account.a_lSerialNO;
        return scenario
            .InService(service => Missions.Load(service.Db, account))
            .Single(mission => mission.Guid == PlaceOfExploration(stage));
    }

    /// <summary>Returns the number under which the service stores the exploration of a stage.</summary>
    private static int PlaceOfExploration(int stage) => 10 * stage;
}
