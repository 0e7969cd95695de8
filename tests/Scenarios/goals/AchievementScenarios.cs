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

    private readonly Scenario scenario = new() { Meets = Meets.Achievements };

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_world_map_pays_rewards_for_levels_and_announces_achievements()
    {
        const int SecondLevelReward = 1002;
        var player = scenario.StartInTown(level: 3);

        // Complete the missions for levels, and the achievement to kill 200 monsters.
        player.Missions.AddLevelReached(player.Account.GetCharacterDB()!);
        player.AddMissionProgress(mon_kill, 230);
        long oldGold = player.AmountOf(KQ_ResourceType.gold);

        // The map pays the first reward for a level by itself.
        player.GoTo(Map).WaitForText("Level reward: 2,000 gold");
        player.Picture("level reward");
        Assert.Equal(oldGold + 2000, player.AmountOf(KQ_ResourceType.gold));

        // Enter opens the list of achievements, where the player claims the reward.
        player.RequireReactionTime();
        player.WaitForText($"{Announcement}: Defeat 200 monsters");
        player.Wait(1);
        player.Press(Key.Enter);
        player.Feed.ReactionSeconds = 0;
        player.Picture("achievements");
        player.TapInRow("Defeat 200 monsters", "claim");
        player.WaitForReward("You received: 5,000 gold");

        // The next achievement for monsters has the same progress. The next reward for a level can be claimed too.
        Assert.Equal(230, player.Missions.GetMission(loop, KillMoreMonsters)!.a_iProgressValue);
        Assert.True(player.Missions.GetMission(loop, SecondLevelReward)!.a_bClaimable);
    }

    [Fact]
    public void Exploring_a_stage_pays_again_and_again_and_keeps_surplus_victories()
    {
        // Each stage has a mission to win it several times. The service stores it under ten times the number of the
        // stage.
        const int Stage = StageIds.Adventure;
        const int PlaceOfMission = 10 * Stage;
        var player = scenario.StartInTown(level: 3).GoTo(Map);

        // Open the window of the stage, as a click on the map does.
        ((KQ_StageUI)KQ_UIBase.a_vCurrentUI!).OnSTAGE(Stage, false);
        player.Picture("exploration");

        // The player has won the stage once more than necessary.
        var exploration = player.Missions.GetMission(advloop, btSlot: 0, Stage)!;
        int victories = exploration.a_vMissionData.a_iGoal + 1;
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            service.Db.Execute($"INSERT INTO explored VALUES ({account}, {PlaceOfMission}, {victories})")
        );
        player.Missions.AddMissionValue(new Dictionary<KQ_MissionConditionType, int> { [adv_complete] = victories });
        player.Missions.ProgressMission();
        KQ_UIBase.a_vCurrentUI!.OnMissionRewarded();

        // This stage pays a tenth more than the mission table says.
        int reward = exploration.a_vMissionData.a_iRewardValue * 11 / 10;
        player.WaitAndTap("claimExploration");
        player.WaitForReward($"You received: {reward:N0} gold");

        // The mission has begun again with the surplus victory, in the game and in the service.
        Assert.Equal(1, exploration.a_iProgressValue);
        Assert.False(exploration.a_bComplete);
        Assert.False(exploration.a_bRewarded);
        var stored = scenario
            .InService(service => Missions.Load(service.Db, account))
            .Single(mission => mission.Guid == PlaceOfMission);
        Assert.Equal(1, stored.Progress);
        Assert.False(stored.Rewarded);
    }

    [Fact]
    public void Popups_in_town_appear_one_at_a_time_and_a_double_press_skips_none()
    {
        const int Sword = 2110100;
        var player = scenario.StartInTown(level: 2, prepare: (hero, _) =>
            hero.Give(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.legend)
        );

        // Prepare three popups: the results of repeated runs, the achievement to kill 200 monsters, and a better
        // weapon.
        KQ_AccountMGR.a_inst.a_vContinuityReward = new() { m_lGold = 1, m_lExp = 1 };
        player.Missions.AddLevelReached(player.Account.GetCharacterDB()!);
        player.AddMissionProgress(mon_kill, 230);
        player
            .Account.GetCharacterDB()!
            .a_vITEMs.ForEach(item => KQ_ShiftItemMGR.a_inst.AddShiftITEM(item as KQ_GearItem));

        // Leave the town, and come back. Now the popups appear.
        player.GoTo("ui_scene_skill").GoTo(KQ_Constant.m_strSceneTown);

        // From now on, presses on something that has just appeared do not count.
        player.RequireReactionTime();

        // Each popup appears although the player has pressed twice to close the one before.
        ReadAndPressTwice("Repeat results", Key.Enter);
        ReadAndPressTwice(Announcement, Key.Escape);
        ReadAndPressTwice("Better gear", Key.Escape);

        // After the last popup, the player can use the town.
        player.WaitFor(() => player.Town.HasStartedUp);

        void ReadAndPressTwice(string title, Key key)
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
    }

    [Fact]
    public void A_reward_blocked_by_a_full_bag_does_not_block_later_popups()
    {
        var player = scenario.StartInTown(level: 30);
        var hero = player.Account.GetCharacterDB()!;
        while (!hero.IsFullInventory())
            hero.a_vITEMs.Add(hero.a_vITEMs[0]);

        // A stage still owes the hero an item. The hero has also completed the achievement to kill 200 monsters.
        var stagesWithItem = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(row => row.a_vExtraRewardDATA?.a_eRewardsTYPE == KQ_ExtraRewardTYPE.equipment);
        var clearedStage = stagesWithItem.Select(row => hero.GetStageDB(row.a_iID)).First(stage => stage != null)!;
        clearedStage.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
        player.AddMissionProgress(mon_kill, 230);

        // The item doesn't fit into the bag. After this message, the game still announces the achievement.
        player.GoTo("ui_scene_skill").GoTo(KQ_Constant.m_strSceneTown);

        player.WaitForText("Your bag is full.");
        player.Wait(1);
        player.Back();
        player.WaitForText(Announcement);
    }

    [Fact]
    public void One_announcement_covers_all_achievements_and_only_a_restart_repeats_it()
    {
        const int ClearDailyDungeons = 2081;
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, prepare: (hero, _) =>
        {
            hero.AddMission(KillMoreMonsters, isComplete: true);
            hero.AddMission(ClearDailyDungeons, isComplete: true);
        });

        // Two achievements are complete, but the game announces them together.
        player.GoTo(Map).WaitForText(Announcement);
        player.Back();

        // Neither achievement is announced again in town or on the map, although their rewards still wait.
        player.GoTo(KQ_Constant.m_strSceneTown).Wait(3);
        Assert.True(player.Hides("text_key_ui_level_up_mission_reward"));
        player.GoTo(Map).Wait(3);
        Assert.True(player.Hides("text_key_ui_level_up_mission_reward"));
        Assert.True(player.Missions.GetMission(loop, ClearDailyDungeons)!.a_bClaimable);

        // After a restart, the game reminds the player once more.
        scenario.Restart(player).SignIn().GoTo(Map).WaitForText(Announcement);
    }
}
