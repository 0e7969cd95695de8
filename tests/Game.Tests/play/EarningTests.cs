using static Orvane.Game.KQ_EventType;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

public sealed class EarningTests
{
    private const byte InAdventures = 1;

    [Fact]
    public void Experience_and_bonus_experience_share_one_remainder_and_gold_keeps_none()
    {
        using var game = new StageClient();
        var hero = game.Hero;
        Announce((hottime_expboost, 30), (hottime_expboost, 20), (hottime_goldboost, 50));

        for (int kill = 0; kill < 4; kill++)
        {
            hero.AddEXP(0.5f, hero.GetEventEXP(0.5f));
            hero.AddGold(3);
            hero.EventGold(3);
        }

        Assert.Equal((2, 1, 3), (hero.a_lStageEXP, hero.a_lEventEXP, hero.a_lEXP));
        Assert.Equal((12, 4), (hero.a_lStageGold, hero.a_lEventGold));
    }

    [Fact]
    public void Copies_of_a_drop_share_its_planned_grade_and_only_the_last_event_adds_copies()
    {
        using var game = new StageClient();
        Announce((hottime_itemboost, 200), (hottime_itemboost, 100));
        game.Hero.a_vStageItemRates[0] = [(byte)rare, (byte)hero];

        for (int kill = 0; kill < 5; kill++)
            game.Hero.AddDropITEM(TestTables.Charts.GetData<KQ_ItemGroupData>(KQ_ChartType.ItemGroup, 1011), 0);

        Assert.Equal([rare, rare, hero, hero], game.Hero.a_vStageITEMs[0].Select(item => item.a_eGrade));
        Assert.Equal("4/4", game.TextOf("itemCount"));
    }

    [Theory]
    [InlineData(true, new[] { rare, rare, hero })]
    [InlineData(false, new[] { rare, hero, hero })]
    public void Bonus_events_that_start_or_end_during_a_run_change_drop_copies_but_not_planned_drops(
        bool ends,
        KQ_ItemGradeType[] expected
    )
    {
        using var game = new StageClient();
        game.Hero.a_vStageItemRates[0] = [(byte)rare, (byte)hero];
        for (int kill = 0; kill < 5; kill++)
        {
            KQ_EventMGR.a_inst.a_dicEvent.Clear();
            if (ends == (kill == 0))
                Announce((hottime_itemboost, 100));
            game.Hero.AddDropITEM(TestTables.Charts.GetData<KQ_ItemGroupData>(KQ_ChartType.ItemGroup, 1011), 0);
        }

        Assert.Equal(expected, game.Hero.a_vStageITEMs[0].Select(item => item.a_eGrade));
        Assert.Equal("3/3", game.TextOf("itemCount"));
    }

    [Theory]
    [InlineData(39, KQ_StageResult.Perfect)]
    [InlineData(40, KQ_StageResult.Good)]
    [InlineData(200, KQ_StageResult.NotBad)]
    public void Grade_and_boost_bonuses_are_percentages_of_kill_and_clear_gold_together(
        int seconds,
        KQ_StageResult grade
    )
    {
        using var game = new StageClient("btType=0 lGold=200");
        TestTables.Fill(KQ_ChartType.Boost, "iID=1 fRate=0.5");
        SampleGame.Account.a_iUsedBoostGold = 1;
        game.Hero.AddGold(801);
        game.Skip(seconds);

        game.Run(game.Stage.ExitMission(null, null));

        float share = KQ_FormulaData.GetRewardRATE(grade) - KQ_FormulaData.GetRewardRATE(KQ_StageResult.NotBad);
        Assert.Equal(
            (1001, (long)(share * 1001), 500),
            (game.Hero.a_lStageGold, game.Hero.a_lRewardGold, game.Hero.a_lBoostGold)
        );
    }

    [Fact]
    public void Room_saves_run_one_at_a_time_and_a_refused_save_leaves_nothing_unsaved()
    {
        using var game = new StageClient("btType=1 btUseNET=1");
        var (panel, network) = (game.Panel, KQ_ResMGR.a_inst.a_vNetworkCtrl);
        var room = network.GetHost(GROUP_TYPE.GAME_ROOM);
        game.Hero.AddGold(500);
        game.Hero.AddDropITEM(TestTables.Charts.GetData<KQ_ItemGroupData>(KQ_ChartType.ItemGroup, 1011), 0);
        panel.SendPacket_Reward(KQ_SendResourceType.Resource, 0);
        Assert.Equal([KeyValuePair.Create(1, KQ_SendResourceType.Item)], panel.a_dicSavePacket);

        network.OnCS_SAVE_STAGE_ITEM(room, new() { nIndex = 1, lGUID = 900 });
        panel.SendPacket_Reward(KQ_SendResourceType.Resource, 0);
        panel.SendPacket_Reward(KQ_SendResourceType.Resource, 1);
        network.OnCS_SAVE_STAGE_RESOURCE(room, new() { nIndex = 3, lGold = 300 });
        Assert.Equal(
            (2, 200, 900),
            (panel.a_dicSavePacket.Single().Key, panel.GetNotSavedGold(), game.Hero.a_vStageITEMs[0][0].a_lGUID)
        );

        network.OnCS_SAVE_STAGE_RESOURCE(room, new() { nIndex = 2, nResult = 1 });
        Assert.Equal(0, panel.GetNotSavedGold());
        game.WaitFor(() => game.Stage.a_vResultUI.Exists());
    }

    [Fact]
    public void The_drop_log_shows_totals_and_the_last_twenty_jackpots()
    {
        using var game = new StageClient("btType=1");
        var log = game.Stage.a_vReinforceMaterialData!;
        game.Panel.OnClickReinforceChest();
        game.WaitForText("No materials yet");
        game.Back();

        Array.ForEach([0, 9999], type => log.ResetData(type, 5, 1));
        log.ResetData((int)KQ_ResourceType.gold, 7, 0);
        Assert.Null(game.Find("popup_jackpot_ui"));
        log.ResetData((int)KQ_ResourceType.gold, 3, 2);
        game.Picture("jackpot");
        for (int count = 0; count < 20; count++)
            log.AddLog(KQ_ResourceType.fire_halcon, 2_500_000, bJackPot: true);
        game.Skip(125);
        game.Panel.OnClickReinforceChest();
        game.Picture("log");

        Assert.Equal([10, 50_000_000], log.a_DicLog.Values);
        Assert.Equal(
            Enumerable.Repeat(KQ_ResourceType.fire_halcon, 20),
            log.a_vJackPotLog.Select(entry => entry.a_eResourceType)
        );
        Assert.True(game.Shows("2,500K") && game.Shows("2m ago") && game.Find("popup_jackpot_ui") == null);

        var row = game.Stage.a_vReinforceGainListCtrl!.Owner.Find<KQ_ReinforceGainDropCtrl>()!;
        foreach (
            var (minutes, age) in ((int, string)[])
                [(40, "40m ago"), (180, "3h ago"), (185, "3h 5m ago"), (1500, "Over a day ago"), (-299, "Just now")]
        )
        {
            row.ResetITEM(KQ_ResourceType.gold, 1, Time.DeviceNow - TimeSpan.FromMinutes(minutes));
            Assert.Equal(age, row.m_vTimeLabel!.Text);
        }
    }

    private static void Announce(params (KQ_EventType Type, int Percent)[] events)
    {
        foreach (var (place, (type, percent)) in events.Index())
            KQ_EventMGR.a_inst.RecvEventData(place + 1, (byte)type, InAdventures, percent, true, 3600);
    }
}
