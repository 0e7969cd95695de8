using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that a full bag does not block actions that bring no item, and that its message does not appear repeatedly.
/// </summary>
public sealed class FullBagScenarios : MeleeTest
{
    [Fact]
    public void Trial_drops_can_be_collected_with_a_full_bag()
    {
        // A trial is open. Until it closes, players can collect in town what its bosses have dropped.
        Scenario.AdvanceTo(12, 5);
        var ada = Scenario.StartInTown("Ada", level: 20, prepare: FillBag);

        // A boss has dropped five tokens for the player, which need no room in the bag.
        long account = ada.Account.a_lSerialNO;
        Scenario.InService(service =>
            DropStore.Add(service, account, StageRun.FindStageData(StageIds.Trial)!, ancient_token, 5)
        );

        ada.WaitAndTap("valorRewards");
        ada.WaitFor(() => ada.CanTap("free"));
        ada.Tap("free");
        ada.Agree("Collect now?");
        ada.Wait(1.5f);

        // The game and the service agree about what the player has now.
        ada.AssertInSync();
    }

    /// <summary>In a free fight, everybody fights against everybody for points.</summary>
    [Fact]
    public void A_hero_with_a_full_bag_can_revive_in_a_free_fight()
    {
        var ada = EnterFreeFightWithFullBag();

        // A bot kills the hero.
        HitDeadly(ada.Stage.GetBotChar(iIndex: 0)!, ada.HeroInStage);
        ada.WaitInFight(() => ada.Stage.a_vRevivalUI.Exists());

        // A revival brings no item. So the game must not refuse it because of the full bag.
        ada.WaitAndTap("revive");

        ada.WaitInFight(() => !ada.HeroInStage.IsDie(), seconds: 3);
    }

    /// <summary>In a free fight, everybody fights against everybody for points.</summary>
    [Fact]
    public void The_reward_of_a_free_fight_can_be_claimed_with_a_full_bag()
    {
        var ada = EnterFreeFightWithFullBag();

        // Two kills of a bot bring enough points for a reward.
        var bot = ada.Stage.GetBotChar(iIndex: 0)!;
        for (int kill = 0; kill < 2; kill++)
        {
            ada.WaitInFight(() => !bot.IsDie());
            HitDeadly(ada.HeroInStage, bot);
            ada.WaitInFight(() => bot.IsDie());
        }

        // The round ends. Wait until the points are counted up, and claim the reward.
        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Free Fight result");
        ada.WaitInFight(() => !ada.Shows("?"));
        ada.Tap("claim");
        ada.WaitForTown();

        long account = ada.Account.a_lSerialNO;
        int meleePoints = Scenario.InService(service =>
            MercenaryRecord.Load(Hero.FindCurrent(service, account)!).MeleePoints
        );
        const int RewardForTwoKills = 400;
        Assert.Equal(RewardForTwoKills, meleePoints);
    }

    [Fact]
    public void The_full_bag_message_appears_only_once_after_a_return_to_town()
    {
        // The hero has just reached level 13. The rewards for all levels before that were claimed.
        const int FirstLevelReward = 1001;
        const int NewLevelReward = 1005;
        const int StageWithBoss = 11200;
        var ada = ReturnToTownWithFullBag(level: 13, StageWithBoss, hero =>
        {
            for (int reward = FirstLevelReward; reward <= NewLevelReward; reward++)
            {
                bool isClaimed = reward < NewLevelReward;
                StoreCompleteMission(hero, reward, isClaimed, progress: 13);
            }
        });

        // The reward for the new level is an item, which does not fit into the bag, and neither does that of the stage.
        ada.WaitForText("Your bag is full.");
        ada.Wait(2);
        ada.Picture("full");

        // There is only one message with a button "Cancel", and it doesn't come back.
        Assert.Single(ada.Texts, text => text == "Cancel");
        ada.Tap("Cancel");
        ada.Wait(2);
        Assert.True(ada.Hides("text_key_error_inven_full"));
        ada.SettleInTown();
    }

    [Fact]
    public void Opening_a_mystery_box_with_a_full_bag_says_so_before_other_popups_appear()
    {
        const int StageWithKey = 20600;
        const int CompleteAchievement = 2081;

        // Two popups are waiting in town: one for the key that a stage has given, and one for an achievement.
        var ada = ReturnToTownWithFullBag(level: 20, StageWithKey, hero =>
            StoreCompleteMission(hero, CompleteAchievement, isClaimed: false, progress: 1)
        );

        // The stage has given a key for a mystery box, and the player wants to use it at once.
        ada.TapButton("text_key_open_mystery_box");

        ada.WaitForText("Your bag is full.");
        ada.Wait(2);
        Assert.True(ada.Hides("text_key_ui_level_up_mission_reward"));

        // The achievement is announced only after the message was closed.
        ada.Back();
        ada.WaitForText("Achievement complete");
    }

    private static void StoreCompleteMission(Hero hero, int id, bool isClaimed, int progress)
    {
        var mission = new StoredMission(id, id, Complete: true, Rewarded: isClaimed, Created: 0, progress);
        Missions.Store(hero.Service.Db, hero.Account, mission);
    }

    private static void FillBag(Hero hero, Ledger ledger)
    {
        var row = hero.Record.m_vITEMs.First(item => item.a_vItemData != null).a_vItemData!;
        while (!hero.Record.IsFullInventory())
            ledger.GrantItem(hero, Items.CreateItem(row, KQ_ItemGradeType.normal));
    }

    /// <summary>Enters a free fight two minutes before its end, and waits for the bot.</summary>
    private Player EnterFreeFightWithFullBag()
    {
        Scenario.AdvanceTo(10, 38);
        var player = Enter(StageIds.FreeFight, "Ada", prepare: FillBag);
        player.WaitInFight(() => player.Stage.GetBotChar(iIndex: 0).Exists(), seconds: 60);
        return player;
    }

    /// <summary>Brings a hero with a full bag to the town, where the extra reward of a stage is waiting.</summary>
    private Player ReturnToTownWithFullBag(int level, int stage, Action<Hero> prepare)
    {
        Scenario.Meets = Meets.Achievements;
        var player = Scenario.StartHero(level: level, nickname: "Ada", prepare: (hero, ledger) =>
        {
            FillBag(hero, ledger);
            hero.Record.GetStageDB(stage)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
            prepare(hero);
        });
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI?.a_vADScreenCTRL != null, Player.FramesToAScene);
        player.WaitAndTap("popup_ad_screen/close");
        return player;
    }
}
