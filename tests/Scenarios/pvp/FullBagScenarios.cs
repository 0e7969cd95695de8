using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that a full bag does not block what players would otherwise lose, and that its message does not appear
/// repeatedly.
/// </summary>
public sealed class FullBagScenarios : MeleeTest
{
    /// <summary>While a trial is open, players can collect in town what its bosses have dropped for them.</summary>
    [Fact]
    public void Trial_drops_can_be_collected_with_a_full_bag()
    {
        // A trial is open from 12:00 to 12:55.
        Scenario.AdvanceClockTo(12, 5);
        var ada = Scenario.StartInTown("Ada", level: 20, prepare: FillBag);
        long oldTokens = ada.AmountOf(ancient_token);

        // A boss has dropped five tokens, which need no room in the bag.
        AddTrialDrop(ada, ancient_token, amount: 5);

        // The first drops can be collected for free.
        ada.WaitAndTap("valorRewards");
        ada.WaitAndTap("free");
        ada.ConfirmMessageBox("Collect now?");

        ada.WaitFor(() => ada.AmountOf(ancient_token) == oldTokens + 5);

        ada.AssertSameDataAsService();
    }

    [Fact]
    public void A_hero_with_a_full_bag_can_revive_in_a_free_fight()
    {
        var ada = EnterFreeFightWithFullBag();

        // A bot kills the hero.
        HitDeadly(ada.Stage.GetBotChar(iIndex: 0)!, ada.HeroInStage);
        ada.WaitInFight(() => ada.Stage.a_vRevivalUI.Exists());

        // The player has only seconds for a revival. So the game must not refuse it because of the full bag.
        ada.WaitAndTap("revive");

        ada.WaitInFight(() => !ada.HeroInStage.IsDie(), seconds: 3);
    }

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

        // The round ends. The result shows "?" until the points have been counted up. Then the reward can be claimed.
        Scenario.AdvanceClockTo(10, 40);
        ada.WaitForText("Free Fight result");
        ada.WaitInFight(() => !ada.Shows("?"));
        ada.Tap("claim");
        ada.WaitForTown();

        const int RewardForTwoKills = 400;
        Assert.Equal(RewardForTwoKills, LoadMeleePoints(ada));
    }

    /// <summary>The bag is full, so the player can't get items that are waiting as rewards.</summary>
    [Fact]
    public void The_full_bag_message_appears_only_once_after_a_return_to_town()
    {
        // Two items are waiting in town: one from a stage, and the reward for the hero's level.
        const int StageWithItem = 20600;
        var ada = ReturnToTownWithFullBag(level: 20, StageWithItem, prepare: AddRewardForLevel13);

        // There is only one message, with one button "Cancel", and not a message for each item.
        ada.WaitForMessageBox("text_key_error_inven_full");
        ada.Wait(2);
        ada.Picture("full");
        Assert.Single(ada.Texts, text => text == "Cancel");

        // After the player has closed it, it doesn't come back.
        ada.Tap("Cancel");
        ada.Wait(2);
        Assert.True(ada.IsTextAbsent("text_key_error_inven_full"));
        ada.ArriveInTown();
    }

    /// <summary>
    /// The player returns to town with a key for a mystery box, and wants to use it at once. The player has also
    /// completed an achievement, which the town announces.
    /// </summary>
    [Fact]
    public void Opening_a_mystery_box_with_a_full_bag_says_so_before_an_achievement_is_announced()
    {
        const int StageWithKey = 11200;
        const int Achievement = 2081;
        const string Announcement = "Achievement complete";
        var ada = ReturnToTownWithFullBag(level: 20, StageWithKey, prepare: hero =>
            StoreCompleteMission(hero, Achievement, isClaimed: false, progress: 1)
        );

        ada.TapButton("text_key_open_mystery_box");

        // The announcement of the achievement waits until the player has closed the message.
        ada.WaitForMessageBox("text_key_error_inven_full");
        ada.Wait(2);
        Assert.False(ada.Shows(Announcement));
        ada.PressEscape();
        ada.WaitForText(Announcement);
    }

    /// <summary>Gives the hero the rewards for all levels up to 13. Only the last one is still unclaimed.</summary>
    private static void AddRewardForLevel13(Hero hero)
    {
        const int FirstLevelReward = 1001;
        const int RewardForLevel13 = 1005;
        for (int reward = FirstLevelReward; reward <= RewardForLevel13; reward++)
            StoreCompleteMission(hero, reward, isClaimed: reward < RewardForLevel13, progress: 13);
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

    /// <summary>Lets a boss of the trial drop something that the player can collect in town.</summary>
    private void AddTrialDrop(Player player, KQ_ResourceType type, int amount)
    {
        long account = player.Account.a_lSerialNO;
        Scenario.InService(service =>
            DropStore.Add(service, account, StageRun.FindStageData(StageIds.Trial)!, type, amount)
        );
    }

    /// <summary>
    /// Enters a free fight two minutes before its end, and waits for the bot. The bag is full only now, because a hero
    /// with a full bag can't enter.
    /// </summary>
    private Player EnterFreeFightWithFullBag()
    {
        Scenario.AdvanceClockTo(10, 38);
        var player = Enter(StageIds.FreeFight, "Ada");
        player.HeroRecord.a_iInvenCountMAX = player.HeroRecord.a_vITEMs.Count;
        player.WaitInFight(() => player.Stage.GetBotChar(iIndex: 0).Exists(), seconds: 60);
        return player;
    }

    /// <summary>Brings a hero with a full bag to the town, where the extra reward of a stage is waiting.</summary>
    private Player ReturnToTownWithFullBag(int level, int stage, Action<Hero> prepare)
    {
        Scenario.AutomaticPopups = AutomaticPopups.Achievements;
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
