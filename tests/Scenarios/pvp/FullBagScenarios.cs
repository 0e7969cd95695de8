using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that a full bag does not block actions that bring no item, and that its message does not appear repeatedly.
/// </summary>
public sealed class FullBagScenarios : MeleeCourt
{
    [Fact]
    public void Trial_drops_can_be_collected_with_a_full_bag()
    {
        Scenario.AdvanceTo(12, 5);
        var ada = Scenario.StartInTown("Ada", 20, prepare: Fill);
        long account = ada.Account.a_lSerialNO;
        Scenario.InService(service =>
            DropStore.Add(service, account, StageRun.FindStageData(StageIds.Trial)!, ancient_token, 5)
        );
        ada.WaitAndTap("valorRewards");
        ada.WaitFor(() => ada.CanTap("free"));
        ada.Tap("free");
        ada.Agree("Collect now?");
        ada.Wait(1.5f);
        ada.AssertInSync();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Free_fight_revivals_and_rewards_work_with_a_full_bag(bool falls)
    {
        Scenario.AdvanceTo(10, 38);
        var ada = Enter(FreeFight, "Ada", prepare: Fill);
        Until(ada, () => ada.Stage.GetBotChar(0).Exists(), 60);
        var bot = ada.Stage.GetBotChar(0)!;
        if (falls)
        {
            Strike(bot, Own(ada), Own(ada).a_iMaxHP);
            Until(ada, () => ada.Stage.a_vRevivalUI.Exists());
            ada.WaitAndTap("revive");
            Until(ada, () => !Own(ada).IsDie(), 3);
            return;
        }

        for (int kill = 0; kill < 2; kill++)
        {
            Until(ada, () => !bot.IsDie());
            Strike(Own(ada), bot, bot.a_iMaxHP);
            Until(ada, () => bot.IsDie());
        }

        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Free Fight result");
        Until(ada, () => !ada.Shows("?"));
        ada.Tap("claim");
        AwaitTown(ada);
        long account = ada.Account.a_lSerialNO;
        Assert.Equal(
            400,
            Scenario.InService(service => MercenaryRecord.Load(Hero.FindCurrent(service, account)!).MeleePoints)
        );
    }

    [Fact]
    public void The_full_bag_message_appears_only_once_after_a_return_to_town()
    {
        const int Boss = 11200,
            PieceForLevel = 1005;
        var ada = ArriveWithFullBag(level: 13, Boss, hero =>
        {
            for (int id = 1001; id <= PieceForLevel; id++)
                Missions.Store(hero.Service.Db, hero.Account, new(id, id, true, id < PieceForLevel, 0, 13));
        });
        ada.WaitForText("Your bag is full.");
        ada.Wait(2);
        ada.Picture("full");
        Assert.Single(ada.Texts, text => text == "Cancel");
        ada.Tap("Cancel");
        ada.Wait(2);
        Assert.True(ada.Hides("text_key_error_inven_full"));
        ada.SettleInTown();
    }

    [Fact]
    public void Opening_a_mystery_box_with_a_full_bag_says_so_before_other_popups_appear()
    {
        const int StageWithKey = 20600,
            Achievement = 2081;
        var ada = ArriveWithFullBag(level: 20, StageWithKey, hero =>
            Missions.Store(hero.Service.Db, hero.Account, new(Achievement, Achievement, true, false, 0, 1))
        );
        ada.TapButton("text_key_open_mystery_box");
        ada.WaitForText("Your bag is full.");
        ada.Wait(2);
        Assert.True(ada.Hides("text_key_ui_level_up_mission_reward"));
        ada.Back();
        ada.WaitForText("Achievement complete");
    }

    /// <summary>Brings a hero with a full bag to the town, where the extra reward of a stage is waiting.</summary>
    private Player ArriveWithFullBag(int level, int stage, Action<Hero> prepare)
    {
        Scenario.Meets = Meets.Achievements;
        var ada = Scenario.StartHero(level: level, nickname: "Ada", prepare: (hero, ledger) =>
        {
            Fill(hero, ledger);
            hero.Record.GetStageDB(stage)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
            prepare(hero);
        });
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI?.a_vADScreenCTRL != null, Player.FramesToAScene);
        ada.WaitAndTap("popup_ad_screen/close");
        return ada;
    }

    private static void Fill(Hero hero, Ledger ledger)
    {
        var row = hero.Record.m_vITEMs.First(item => item.a_vItemData != null).a_vItemData!;
        while (!hero.Record.IsFullInventory())
            ledger.GrantItem(hero, Items.CreateItem(row, KQ_ItemGradeType.normal));
    }
}
