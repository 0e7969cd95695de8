using static Orvane.Game.KQ_EventType;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

/// <summary>Tests the gold, experience and items that a hero earns in a stage.</summary>
public sealed class EarningTests
{
    private const int GoldForKills = 801;
    private const int GoldForVictory = 200;

    // Materials of the drop log, as the room sends them.
    private const int NoMaterial = 0;
    private const int Gold = (int)KQ_ResourceType.gold;
    private const int UnknownMaterial = 9999;

    // Kinds of drops.
    private const byte OrdinaryDrop = 0;
    private const byte Jackpot = 2;

    private static KQ_NetworkCtrl Network => KQ_ResMGR.a_inst.a_vNetworkCtrl;

    private static KQ_Session? GameRoom => Network.GetHost(GROUP_TYPE.GAME_ROOM);

    /// <summary>
    /// The events add 30 % and 20 %, so each half point of experience brings another quarter. If each kill brought only
    /// whole points, all of them would be lost.
    /// </summary>
    [Fact]
    public void Fractions_of_experience_and_its_bonus_add_up_over_several_kills()
    {
        const float experienceOfKill = 0.5f;
        const float bonusOfKill = 0.25f;
        using var game = new StageClient();
        var hero = game.Hero;
        StartEvents((hottime_expboost, 30), (hottime_expboost, 20));

        for (int kill = 0; kill < 4; kill++)
            hero.AddEXP(experienceOfKill, hero.GetEventEXP(experienceOfKill));

        Assert.Equal(4 * experienceOfKill, hero.a_lStageEXP);
        Assert.Equal(4 * bonusOfKill, hero.a_lEventEXP);
        Assert.Equal(4 * (experienceOfKill + bonusOfKill), hero.a_lEXP);
    }

    /// <summary>The event adds 50 %. For 3 gold this is 1.5 gold, of which the hero gets 1.</summary>
    [Fact]
    public void Bonus_gold_is_rounded_down_for_each_kill()
    {
        const int goldOfKill = 3;
        const int bonusOfKill = 1;
        using var game = new StageClient();
        StartEvents((hottime_goldboost, 50));

        for (int kill = 0; kill < 4; kill++)
            game.EarnGold(goldOfKill);

        Assert.Equal(4 * goldOfKill, game.Hero.a_lStageGold);
        Assert.Equal(4 * bonusOfKill, game.Hero.a_lEventGold);
    }

    /// <summary>When a run starts, the service plans the grade of each item that can drop.</summary>
    [Fact]
    public void A_run_drops_only_the_planned_items_however_many_monsters_the_hero_kills()
    {
        using var game = new StageClient(stageColumns: "iDropMAX=2");
        PlanDrops(game.Hero, normal, rare);

        for (int kill = 0; kill < 5; kill++)
            DropItem(game.Hero);

        Assert.Equal([normal, rare], GradesOfDrops(game.Hero));
    }

    /// <summary>During an item event, each drop brings a second item of the same grade.</summary>
    [Fact]
    public void Only_items_that_drop_during_an_item_event_are_doubled()
    {
        using var game = new StageClient(stageColumns: "iDropMAX=3");
        PlanDrops(game.Hero, normal, rare, legend);

        DropItem(game.Hero);
        StartEvents((hottime_itemboost, 100));
        DropItem(game.Hero);
        KQ_EventMGR.a_inst.a_dicEvent.Clear();
        DropItem(game.Hero);

        Assert.Equal([normal, rare, rare, legend], GradesOfDrops(game.Hero));

        // The panel says that the hero has all items of this run: three drops and one copy.
        Assert.Equal("4/4", game.TextOf("itemCount"));
    }

    /// <summary>An event of 200 % adds two copies of each item, and an event of 100 % adds one.</summary>
    [Fact]
    public void If_several_item_events_run_only_the_latest_one_counts()
    {
        using var game = new StageClient(stageColumns: "iDropMAX=2");
        PlanDrops(game.Hero, normal, rare);
        StartEvents((hottime_itemboost, 200), (hottime_itemboost, 100));

        DropItem(game.Hero);
        DropItem(game.Hero);

        Assert.Equal([normal, normal, rare, rare], GradesOfDrops(game.Hero));

        // The panel says that the hero has all items of this run: two drops and two copies.
        Assert.Equal("4/4", game.TextOf("itemCount"));
    }

    /// <summary>The bonus is 100 % in the first 40 seconds, and 50 % in the next 20.</summary>
    [Theory]
    [InlineData(39, 100)]
    [InlineData(40, 50)]
    [InlineData(200, 0)]
    public void A_fast_victory_adds_a_bonus_to_the_gold_for_kills_and_the_victory(int seconds, int expectedPercentage)
    {
        using var game = new StageClient(stageColumns: $"lGold={GoldForVictory}");
        game.Hero.AddGold(GoldForKills);
        game.SkipSeconds(seconds);

        WinStage(game);

        Assert.Equal(GoldForKills + GoldForVictory, game.Hero.a_lStageGold);
        Assert.Equal((GoldForKills + GoldForVictory) * expectedPercentage / 100, game.Hero.a_lRewardGold);
    }

    [Fact]
    public void A_gold_boost_adds_a_bonus_to_the_gold_for_kills_and_the_victory()
    {
        using var game = new StageClient(stageColumns: $"lGold={GoldForVictory}");
        game.Hero.AddGold(GoldForKills);

        // The player uses a boost of 50 %.
        TestTables.ReplaceTable(KQ_ChartType.Boost, "iID=1 fRate=0.5");
        SampleGame.Account.a_iUsedBoostGold = 1;

        WinStage(game);

        Assert.Equal((GoldForKills + GoldForVictory) / 2, game.Hero.a_lBoostGold);

        // The hero has won in the first 40 seconds, which adds 100 %. The boost does not raise this bonus.
        Assert.Equal(GoldForKills + GoldForVictory, game.Hero.a_lRewardGold);
    }

    /// <summary>Each save of gold contains all gold so far, so only the last one of a run is urgent.</summary>
    [Fact]
    public void Gold_is_saved_only_after_the_reply_to_earlier_saves_except_at_the_end_of_a_run()
    {
        using var game = StartInRoom();
        var unansweredSaves = game.Panel.a_dicSavePacket;

        // Save 1 contains a dropped item. The gold has to wait for the reply.
        DropItem(game.Hero);
        SaveGold(game, isLastSave: false);
        Assert.Equal([KQ_SendResourceType.Item], unansweredSaves.Values);

        // The room replies to save 1, so the gold can be saved. This is save 2.
        Network.OnCS_SAVE_STAGE_ITEM(GameRoom, new() { nIndex = 1 });
        SaveGold(game, isLastSave: false);
        Assert.Equal([KQ_SendResourceType.Resource], unansweredSaves.Values);

        // At the end of the run, save 3 does not wait for the reply to save 2.
        SaveGold(game, isLastSave: true);
        Assert.Equal([2, 3], unansweredSaves.Keys);

        // The replies can arrive in any order.
        Network.OnCS_SAVE_STAGE_RESOURCE(GameRoom, new() { nIndex = 3 });
        Assert.Equal([2], unansweredSaves.Keys);
    }

    [Fact]
    public void The_replies_to_saves_tell_the_client_the_id_of_the_item_and_how_much_gold_is_saved()
    {
        const long idOfItem = 900;
        using var game = StartInRoom();
        game.Hero.AddGold(500);
        DropItem(game.Hero);
        SaveGold(game, isLastSave: true);

        // Save 1 was the item, and save 2 the gold. The room has saved only 300 of the 500 gold.
        Network.OnCS_SAVE_STAGE_ITEM(GameRoom, new() { nIndex = 1, lGUID = idOfItem });
        Network.OnCS_SAVE_STAGE_RESOURCE(GameRoom, new() { nIndex = 2, lGold = 300 });

        Assert.Equal(idOfItem, game.Hero.a_vStageITEMs[0][0].a_lGUID);
        Assert.Equal(500 - 300, game.Panel.GetNotSavedGold());
    }

    [Fact]
    public void If_a_room_refuses_to_save_gold_the_run_ends_and_nothing_more_is_saved()
    {
        const int refused = 1;
        using var game = StartInRoom();
        game.Hero.AddGold(500);
        SaveGold(game, isLastSave: false);

        Network.OnCS_SAVE_STAGE_RESOURCE(GameRoom, new() { nIndex = 1, nResult = refused });

        // The client gives up the 500 gold. Otherwise, it would try to save them again.
        Assert.Equal(0, game.Panel.GetNotSavedGold());

        // The run ends with the result window.
        game.WaitFor(() => game.Stage.a_vResultUI.Exists());
    }

    [Fact]
    public void The_drop_log_adds_up_the_amounts_of_each_known_material()
    {
        using var client = new GameClient();
        TestTables.Load();
        var log = new KQ_ReinforceMaterialData();

        log.ResetData(Gold, 7, OrdinaryDrop);
        log.ResetData(Gold, 3, Jackpot);
        log.ResetData(NoMaterial, 5, Jackpot);
        log.ResetData(UnknownMaterial, 5, Jackpot);

        Assert.Equal([KeyValuePair.Create(KQ_ResourceType.gold, 7 + 3)], log.a_DicLog);
    }

    [Fact]
    public void Only_jackpots_of_known_materials_are_announced()
    {
        using var game = new StageClient(KQ_StageType.subjugate);
        var log = game.Stage.a_vReinforceMaterialData!;

        log.ResetData(NoMaterial, 5, Jackpot);
        log.ResetData(UnknownMaterial, 5, Jackpot);
        log.ResetData(Gold, 7, OrdinaryDrop);
        Assert.Null(game.Find("popup_jackpot_ui"));

        log.ResetData(Gold, 3, Jackpot);
        game.Picture("jackpot");
        Assert.NotNull(game.Find("popup_jackpot_ui"));

        // The announcement disappears by itself.
        game.WaitFor(() => game.Find("popup_jackpot_ui") == null, secondsPerFrame: 0.25f);
    }

    [Fact]
    public void The_drop_log_keeps_only_the_last_twenty_jackpots()
    {
        using var client = new GameClient();
        var log = new KQ_ReinforceMaterialData();

        log.AddLog(KQ_ResourceType.gold, iCount: 1, bJackPot: true);
        for (int drop = 0; drop < 20; drop++)
            log.AddLog(KQ_ResourceType.fire_halcon, iCount: 1, bJackPot: true);

        // The gold was the oldest jackpot, so only the 20 others are left.
        Assert.Equal(20, log.a_vJackPotLog.Count);
        Assert.All(log.a_vJackPotLog, drop => Assert.Equal(KQ_ResourceType.fire_halcon, drop.a_eResourceType));
    }

    [Fact]
    public void The_list_of_jackpots_shows_their_amount_and_when_they_dropped()
    {
        using var game = new StageClient(KQ_StageType.subjugate);
        var log = game.Stage.a_vReinforceMaterialData!;

        // At first, the list is empty.
        game.Panel.OnClickReinforceChest();
        game.WaitForText("No materials yet");
        game.PressEscape();

        // Fill the list, which has room for twenty jackpots. Open it a little more than two minutes later.
        for (int drop = 0; drop < 20; drop++)
            log.AddLog(KQ_ResourceType.fire_halcon, iCount: 2_500_000, bJackPot: true);
        game.SkipSeconds(125);
        game.Panel.OnClickReinforceChest();

        game.Picture("log");
        Assert.True(game.Shows("2,500K"));
        Assert.True(game.Shows("2m ago"));
    }

    [Fact]
    public void The_list_of_jackpots_says_how_long_ago_each_one_was()
    {
        using var client = new GameClient();
        var timeLabel = new SceneObject("time").Add<Label>();
        var row = new SceneObject("row").Add(new KQ_ReinforceGainDropCtrl { m_vTimeLabel = timeLabel });

        Assert.Equal("40m ago", TextAfter(minutes: 40));
        Assert.Equal("3h ago", TextAfter(minutes: 180));
        Assert.Equal("3h 5m ago", TextAfter(minutes: 185));
        Assert.Equal("Over a day ago", TextAfter(minutes: 1500));

        // If the player has set back the clock of the device, the jackpot seems to be in the future.
        Assert.Equal("Just now", TextAfter(minutes: -90));

        string TextAfter(int minutes)
        {
            row.ResetITEM(KQ_ResourceType.gold, 1, Time.DeviceNow - TimeSpan.FromMinutes(minutes));
            return timeLabel.Text;
        }
    }

    /// <summary>Starts a stage in a room, which saves what the hero earns.</summary>
    private static StageClient StartInRoom() => new(KQ_StageType.subjugate, "btUseNET=1");

    private static void SaveGold(StageClient game, bool isLastSave) =>
        game.Panel.SendPacket_Reward(KQ_SendResourceType.Resource, btEnd: (byte)(isLastSave ? 1 : 0));

    private static void WinStage(StageClient game) => game.Run(game.Stage.ExitMission(vAction: null, vHost: null));

    private static void StartEvents(params (KQ_EventType Type, int Percent)[] events)
    {
        const byte inAdventures = 1;
        foreach (var (index, (type, percent)) in events.Index())
            KQ_EventMGR.a_inst.RecvEventData(index + 1, (byte)type, inAdventures, percent, bEnable: true, 3600);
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
