using static Orvane.Game.KQ_EventType;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

/// <summary>Tests the gold, experience and items that a hero earns in a stage.</summary>
public sealed class EarningTests
{
    [Fact]
    public void Fractions_of_experience_and_its_bonus_add_up_over_several_kills()
    {
        using var game = new StageClient();
        var hero = game.Hero;
        StartEvents((hottime_expboost, 30), (hottime_expboost, 20));

        // Each kill brings half a point of experience, and a bonus.
        for (int kill = 0; kill < 4; kill++)
            hero.AddEXP(0.5f, hero.GetEventEXP(0.5f));

        // The bonus of both events is 50 %.
        Assert.Equal(4 * 0.5f, hero.a_lStageEXP);
        Assert.Equal(4 * 0.25f, hero.a_lEventEXP);

        // The hero gets both.
        Assert.Equal(2 + 1, hero.a_lEXP);
    }

    [Fact]
    public void Bonus_gold_is_rounded_down_for_each_kill()
    {
        using var game = new StageClient();
        var hero = game.Hero;

        // An event adds 50 % to the gold. Each kill brings 3 gold.
        StartEvents((hottime_goldboost, 50));

        for (int kill = 0; kill < 4; kill++)
            game.EarnGold(3);

        Assert.Equal(4 * 3, hero.a_lStageGold);

        // Half of 3 is rounded down to 1.
        Assert.Equal(4 * 1, hero.a_lEventGold);
    }

    [Fact]
    public void The_latest_item_event_adds_copies_which_have_the_planned_grade_of_their_drop()
    {
        using var game = new StageClient();

        // The grade "rare" is planned for the first drop, and the grade "hero" for the second one.
        PlanDrops(game.Hero, rare, hero);
        StartEvents((hottime_itemboost, 200), (hottime_itemboost, 100));

        // This run has only two drops, however many monsters the hero kills.
        for (int kill = 0; kill < 5; kill++)
            DropItem(game.Hero);

        // Only the latest event counts. Its 100 % double each drop.
        Assert.Equal([rare, rare, hero, hero], GradesOfDrops(game.Hero));

        // The panel shows how many items the hero has, and how many this run brings in total.
        Assert.Equal("4/4", game.TextOf("itemCount"));
    }

    [Fact]
    public void An_item_event_that_ends_during_a_run_has_doubled_only_the_drops_before()
    {
        using var game = new StageClient();

        // The grade "rare" is planned for the first drop, and the grade "hero" for the second one.
        PlanDrops(game.Hero, rare, hero);

        StartEvents((hottime_itemboost, 100));
        DropItem(game.Hero);
        KQ_EventMGR.a_inst.a_dicEvent.Clear();
        DropItem(game.Hero);

        Assert.Equal([rare, rare, hero], GradesOfDrops(game.Hero));

        // The panel shows how many items the hero has, and how many this run brings in total.
        Assert.Equal("3/3", game.TextOf("itemCount"));
    }

    [Fact]
    public void An_item_event_that_starts_during_a_run_doubles_only_the_drops_after_it()
    {
        using var game = new StageClient();

        // The grade "rare" is planned for the first drop, and the grade "hero" for the second one.
        PlanDrops(game.Hero, rare, hero);

        DropItem(game.Hero);
        StartEvents((hottime_itemboost, 100));
        DropItem(game.Hero);

        Assert.Equal([rare, hero, hero], GradesOfDrops(game.Hero));

        // The panel shows how many items the hero has, and how many this run brings in total.
        Assert.Equal("3/3", game.TextOf("itemCount"));
    }

    /// <summary>The victory is perfect in less than 40 seconds, and good in less than 60.</summary>
    [Theory]
    [InlineData(39, KQ_StageResult.Perfect)]
    [InlineData(40, KQ_StageResult.Good)]
    [InlineData(200, KQ_StageResult.NotBad)]
    public void A_fast_victory_and_a_gold_boost_add_percentages_of_the_gold_for_kills_and_the_victory(
        int seconds,
        KQ_StageResult expectedGrade
    )
    {
        const int goldForVictory = 200;
        const int goldForKills = 801;
        const int total = goldForVictory + goldForKills;
        using var game = new StageClient(cells: $"lGold={goldForVictory}");

        // The player uses a gold boost of 50 %.
        TestTables.Fill(KQ_ChartType.Boost, "iID=1 fRate=0.5");
        SampleGame.Account.a_iUsedBoostGold = 1;
        game.Hero.AddGold(goldForKills);
        game.Skip(seconds);

        // The hero wins, and the stage ends.
        game.Run(game.Stage.ExitMission(vAction: null, vHost: null));

        Assert.Equal(total, game.Hero.a_lStageGold);

        // The boost and the grade of the victory each add a share of all this gold.
        Assert.Equal(total / 2, game.Hero.a_lBoostGold);

        // The lowest grade adds nothing.
        float bonusOfGrade =
            KQ_FormulaData.GetRewardRATE(expectedGrade) - KQ_FormulaData.GetRewardRATE(KQ_StageResult.NotBad);
        Assert.Equal((long)(bonusOfGrade * total), game.Hero.a_lRewardGold);
    }

    [Fact]
    public void In_a_room_gold_waits_for_the_replies_to_earlier_saves_except_at_the_end_of_the_run()
    {
        // With this value in the table, the stage is played in a room.
        using var game = new StageClient(KQ_StageType.subjugate, "btUseNET=1");
        var network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        var room = network.GetHost(GROUP_TYPE.GAME_ROOM);
        game.Hero.AddGold(500);

        // The saves are numbered from 1.
        var unansweredSaves = game.Panel.a_dicSavePacket;

        // An item is saved immediately. The gold has to wait.
        DropItem(game.Hero);
        SaveGold(isLastSave: false);
        Assert.Equal([KQ_SendResourceType.Item], unansweredSaves.Values);

        // The reply contains the ID of the saved item.
        network.OnCS_SAVE_STAGE_ITEM(room, new() { nIndex = 1, lGUID = 900 });
        Assert.Equal(900, game.Hero.a_vStageITEMs[0][0].a_lGUID);
        SaveGold(isLastSave: false);
        Assert.Equal([KQ_SendResourceType.Resource], unansweredSaves.Values);

        // The last save does not wait for the one before it.
        SaveGold(isLastSave: true);
        Assert.Equal([2, 3], unansweredSaves.Keys);

        // A reply says how much gold the room has saved.
        network.OnCS_SAVE_STAGE_RESOURCE(room, new() { nIndex = 3, lGold = 300 });
        Assert.Equal([2], unansweredSaves.Keys);
        Assert.Equal(500 - 300, game.Panel.GetNotSavedGold());

        void SaveGold(bool isLastSave) =>
            game.Panel.SendPacket_Reward(KQ_SendResourceType.Resource, btEnd: (byte)(isLastSave ? 1 : 0));
    }

    [Fact]
    public void If_a_room_refuses_to_save_the_run_ends_and_nothing_more_is_saved()
    {
        // With this value in the table, the stage is played in a room.
        using var game = new StageClient(KQ_StageType.subjugate, "btUseNET=1");
        var network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        game.Hero.AddGold(500);
        game.Panel.SendPacket_Reward(KQ_SendResourceType.Resource, btEnd: 0);

        const int refused = 1;
        var reply = new CS_SAVESTAGERESOURCE_ACK { nIndex = 1, nResult = refused };
        network.OnCS_SAVE_STAGE_RESOURCE(network.GetHost(GROUP_TYPE.GAME_ROOM), reply);

        // The client does not try again to save the 500 gold.
        Assert.Equal(0, game.Panel.GetNotSavedGold());

        // The run ends with the result window.
        game.WaitFor(() => game.Stage.a_vResultUI.Exists());
    }

    [Fact]
    public void Only_known_materials_are_added_to_the_drop_log_and_only_jackpots_are_announced()
    {
        const int nothing = 0;
        const int unknownMaterial = 9999;
        const byte ordinary = 0;
        const byte jackpot = 2;
        using var game = new StageClient(KQ_StageType.subjugate);
        var log = game.Stage.a_vReinforceMaterialData!;

        // The room reports a material, its amount, and whether it is a jackpot.
        log.ResetData(nothing, 5, jackpot);
        log.ResetData(unknownMaterial, 5, jackpot);
        log.ResetData((int)KQ_ResourceType.gold, 7, ordinary);
        Assert.Equal([KeyValuePair.Create(KQ_ResourceType.gold, 7)], log.a_DicLog);

        // There is no announcement yet.
        Assert.Null(game.Find("popup_jackpot_ui"));

        log.ResetData((int)KQ_ResourceType.gold, 3, jackpot);
        Assert.Equal([KeyValuePair.Create(KQ_ResourceType.gold, 7 + 3)], log.a_DicLog);
        game.Picture("jackpot");
        Assert.NotNull(game.Find("popup_jackpot_ui"));

        // The announcement disappears by itself.
        game.Skip(125);
        Assert.Null(game.Find("popup_jackpot_ui"));
    }

    [Fact]
    public void The_drop_log_lists_the_last_twenty_jackpots()
    {
        using var game = new StageClient(KQ_StageType.subjugate);
        var log = game.Stage.a_vReinforceMaterialData!;

        // At first, the list is empty.
        game.Panel.OnClickReinforceChest();
        game.WaitForText("No materials yet");
        game.Back();

        // The gold is the oldest of 21 jackpots, so it leaves the list. The others are fire halcons, another material.
        log.AddLog(KQ_ResourceType.gold, iCount: 3, bJackPot: true);
        for (int count = 0; count < 20; count++)
            log.AddLog(KQ_ResourceType.fire_halcon, iCount: 2_500_000, bJackPot: true);

        // The player looks at the list two minutes later.
        game.Skip(125);
        game.Panel.OnClickReinforceChest();
        game.Picture("log");

        Assert.Equal(20, log.a_vJackPotLog.Count);
        Assert.All(log.a_vJackPotLog, drop => Assert.Equal(KQ_ResourceType.fire_halcon, drop.a_eResourceType));
        Assert.True(game.Shows("2,500K"));
        Assert.True(game.Shows("2m ago"));
    }

    [Fact]
    public void The_drop_log_says_how_long_ago_a_jackpot_was()
    {
        using var game = new StageClient(KQ_StageType.subjugate);
        game.Stage.a_vReinforceMaterialData!.AddLog(KQ_ResourceType.gold, iCount: 1, bJackPot: true);
        game.Panel.OnClickReinforceChest();
        var row = game.Stage.a_vReinforceGainListCtrl!.Owner.Find<KQ_ReinforceGainDropCtrl>()!;

        Assert.Equal("40m ago", TextAfter(minutes: 40));
        Assert.Equal("3h ago", TextAfter(minutes: 180));
        Assert.Equal("3h 5m ago", TextAfter(minutes: 185));
        Assert.Equal("Over a day ago", TextAfter(minutes: 1500));

        // If the clock of the device was set back since then, the jackpot seems to be in the future.
        Assert.Equal("Just now", TextAfter(minutes: -299));

        string TextAfter(int minutes)
        {
            row.ResetITEM(KQ_ResourceType.gold, 1, Time.DeviceNow - TimeSpan.FromMinutes(minutes));
            return row.m_vTimeLabel!.Text;
        }
    }

    private static void StartEvents(params (KQ_EventType Type, int Percent)[] events)
    {
        const byte inAdventures = 1;
        foreach (var (index, (type, percent)) in events.Index())
            KQ_EventMGR.a_inst.RecvEventData(index + 1, (byte)type, inAdventures, percent, true, 3600);
    }

    /// <summary>Sets the grades of all drops of the run, as the service does at its start.</summary>
    private static void PlanDrops(KQ_CharacterDB hero, params KQ_ItemGradeType[] grades) =>
        hero.a_vStageItemRates[0] = [.. grades.Select(grade => (byte)grade)];

    private static void DropItem(KQ_CharacterDB hero)
    {
        const int anyItem = 1011;
        hero.AddDropITEM(TestTables.Charts.GetData<KQ_ItemGroupData>(KQ_ChartType.ItemGroup, anyItem), 0);
    }

    private static IEnumerable<KQ_ItemGradeType> GradesOfDrops(KQ_CharacterDB hero) =>
        hero.a_vStageITEMs[0].Select(item => item.a_eGrade);
}
