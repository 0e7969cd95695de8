using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

/// <summary>Tests the web calls that start a stage and report its result.</summary>
public sealed class StageCallTests : IDisposable
{
    private const int Stage = 10200;
    private const int TowerFloor = 777;

    private readonly AccountClient client = new();

    private KQ_AccountCtrl Account => client.Account;

    private static bool AreRunsRepeated => KQ_GameMGR.a_bConsecutivelyFlag;

    private KQ_CharacterDB Hero => Account.GetCharacterDB()!;

    public void Dispose() => client.Dispose();

    /// <summary>A sweep plays a stage several times at once. The service decides what drops in each run.</summary>
    [Fact]
    public void The_reply_to_a_stage_start_contains_the_grades_of_the_drops_of_each_run()
    {
        const int firstRun = 0;
        const int secondRun = 1;
        string dropsOfFirstRun = $"Time Index={firstRun}, Item Grade=3; Time Index={firstRun}, Item Grade=2";
        string dropOfSecondRun = $"Time Index={secondRun}, Item Grade=4";
        client.PlanReply(kq_stage_start, ReplyToStart(drops: $"{dropsOfFirstRun}; {dropOfSecondRun}"));

        client.WaitForEndOf(StartStage());

        Assert.Equal([3, 2], Hero.a_vStageItemRates[firstRun]);
        Assert.Equal([4], Hero.a_vStageItemRates[secondRun]);
        Assert.Equal(1, client.CallbackRuns);
    }

    [Fact]
    public void Experience_that_the_service_has_not_got_is_sent_with_the_next_result()
    {
        const int savedExperience = 1000;
        const int lostExperience = 200;
        const int experienceOfRun = 300;

        // A part of the hero's experience was lost on its way to the service. The reply shows that.
        Hero.a_lEXP = savedExperience + lostExperience;
        client.PlanReply(kq_stage_start, ReplyToStart(experience: savedExperience));

        client.WaitForEndOf(StartStage());
        client.WaitForEndOf(ReportVictory(experience: experienceOfRun));

        Assert.Contains($"&lEXP={experienceOfRun + lostExperience}&", client.Requests[^1]);

        // Now the service has it, so it will not be sent again.
        Assert.Equal(0, Hero.a_iRevEXP);
    }

    /// <summary>A gold boost raises the gold of a run.</summary>
    [Fact]
    public void Used_gold_boosts_count_until_the_result_is_reported()
    {
        const int usedBoosts = 2;
        client.PlanReply(kq_stage_start, ReplyToStart(usedGoldBoosts: usedBoosts));

        client.WaitForEndOf(StartStage());
        Assert.Equal(usedBoosts, Account.a_iUsedBoostGold);

        client.WaitForEndOf(ReportVictory());
        Assert.Equal(0, Account.a_iUsedBoostGold);
    }

    /// <summary>
    /// The members of a party share their experience. The share depends on their number, which is at most four.
    /// </summary>
    [Fact]
    public void A_share_of_experience_for_a_party_of_five_is_ignored()
    {
        // The index is the number of members minus 1. So these are the shares for five members, and for two.
        client.PlanReply(kq_stage_start, ReplyToStart(shares: "Index=4, Rate=9; Index=1, Rate=0.5"));

        client.WaitForEndOf(StartStage());

        Assert.Equal([0, 0.5f, 0, 0], Account.m_fPartyShareRate);
    }

    /// <summary>
    /// If a start is refused, the map ends the repeated runs. There is no map in this test, so they must go on here.
    /// </summary>
    [Theory]
    [InlineData(-60, "text_key_error_suppressboost_shortage")] // The player has no sweep tickets left.
    [InlineData(-40, "text_key_error_gold_shortage")]
    public void A_start_without_enough_tickets_or_gold_shows_the_reason_and_lets_the_map_end_repeated_runs(
        int resultCode,
        string expectedTextKey
    )
    {
        StartRepeatedRuns();
        client.PlanReply(kq_stage_start, Reply($"Result={resultCode}"));

        client.WaitForEndOf(StartStage());

        client.WaitForMessageBox(expectedTextKey);
        Assert.True(AreRunsRepeated);
        AssertStageHasNotStarted();
    }

    [Fact]
    public void Repeated_runs_end_if_the_player_has_no_adventure_points_left()
    {
        const int noAdventurePoints = -30;
        StartRepeatedRuns();
        client.PlanReply(kq_stage_start, Reply($"Result={noAdventurePoints}"));

        client.WaitForEndOf(StartStage());

        client.WaitForMessageBox("text_key_error_advpoint_shortage");
        Assert.False(AreRunsRepeated);
        AssertStageHasNotStarted();
    }

    [Fact]
    public void A_sweep_needs_enough_bag_slots_for_all_its_drops()
    {
        // Each run of this stage drops two items, so three runs need six free slots. The hero has only five.
        Hero.a_iInvenCountMAX = Hero.a_vITEMs.Count + 5;

        client.WaitForEndOf(StartStage(sweeps: 3));

        client.WaitForMessageBox("text_key_error_inven_full");
        Assert.Empty(client.Requests);
    }

    /// <summary>While a stage is repeated, the game sells items up to the grade that the player has chosen.</summary>
    [Fact]
    public void The_price_of_automatically_sold_items_is_added_to_the_gold_of_a_repeated_run()
    {
        StartRepeatedRuns();
        SellItemsUpTo(KQ_ItemGradeType.rare);
        var soldItem = CreateDrop(KQ_ItemGradeType.normal);
        Hero.a_vStageITEMs[0] = [soldItem];

        client.WaitForEndOf(ReportVictory(gold: 50));

        Assert.Contains($"&lGold={50 + soldItem.SalePrice}&", client.Requests[^1]);
        Assert.Equal(soldItem.SalePrice, KQ_AccountMGR.a_inst.a_vContinuityReward!.m_lItemSellGold);
    }

    [Fact]
    public void Only_items_that_reach_the_bag_count_for_missions_to_find_gear()
    {
        client.GiveMissions((earn_gear, 5));
        client.AcceptMissionProgress();
        StartRepeatedRuns();
        SellItemsUpTo(KQ_ItemGradeType.rare);
        var soldItem = CreateDrop(KQ_ItemGradeType.normal);
        var keptItem = CreateDrop(KQ_ItemGradeType.legend);
        Hero.a_vStageITEMs[0] = [soldItem, keptItem];
        string itemInBag = $"Slot Index=0, Item ID={keptItem.a_vItemData!.a_iID}";
        client.PlanReply(kq_stage_result, Reply("Result=0", "", "", "", "", itemInBag));

        client.WaitForEndOf(ReportVictory());

        Assert.Equal(1, MissionProgressOf(earn_gear));
    }

    [Fact]
    public void Items_that_are_not_sold_are_reported_in_the_order_of_their_runs()
    {
        const int firstRun = 0;
        const int thirdRun = 2;
        StartRepeatedRuns();

        // The game sells the normal item at once.
        SellItemsUpTo(KQ_ItemGradeType.rare);
        Hero.a_vStageITEMs[thirdRun] = [CreateDrop(KQ_ItemGradeType.legend)];
        Hero.a_vStageITEMs[firstRun] = [CreateDrop(KQ_ItemGradeType.hero), CreateDrop(KQ_ItemGradeType.normal)];

        client.WaitForEndOf(ReportVictory());

        // The items are reported before the result. Each report begins with "kq_begin_update".
        Assert.Equal(["kq_begin_update", "kq_stage_result_item", "kq_begin_update", "kq_stage_result"], client.Calls);

        // The reported items are numbered from 0.
        var reportedItems = ReadReportedItems();
        Assert.Equal([0, 1], reportedItems.Select(item => item.Number));
        Assert.Equal([KQ_ItemGradeType.hero, KQ_ItemGradeType.legend], reportedItems.Select(item => item.Grade));
    }

    [Fact]
    public void The_result_of_a_run_is_reported_only_once()
    {
        var report = ReportVictory();

        // A second attempt before the reply does nothing.
        Assert.True(ReportVictory().IsDone);
        client.WaitForEndOf(report);
        Assert.Equal(1, client.CallbackRuns);

        // An attempt after the reply only runs its callback.
        client.WaitForEndOf(ReportVictory());
        Assert.Equal(2, client.CallbackRuns);

        Assert.Single(client.Calls, "kq_stage_result");
    }

    [Fact]
    public void The_summary_of_repeated_runs_contains_what_the_service_has_paid()
    {
        StartRepeatedRuns();

        Hero.m_lStageGold = 70;

        client.WaitForEndOf(ReportVictory());

        Assert.Equal(70, KQ_AccountMGR.a_inst.a_vContinuityReward!.m_lGold);
    }

    [Fact]
    public void The_summary_of_repeated_runs_does_not_contain_the_run_in_which_the_player_stops_them()
    {
        StartRepeatedRuns();
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        Hero.m_lStageGold = 70;

        client.WaitForEndOf(ReportVictory());

        Assert.Equal(0, KQ_AccountMGR.a_inst.a_vContinuityReward!.m_lGold);
    }

    [Fact]
    public void The_summary_of_repeated_runs_does_not_contain_what_the_service_has_refused()
    {
        StartRepeatedRuns();

        // The service refuses the result.
        Hero.m_lStageGold = 70;
        client.PlanReply(kq_stage_result, Reply("Result=-1"));

        // The player goes on without trying again.
        var report = ReportVictory();
        client.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
        client.WaitForEndOf(report);

        Assert.Equal(0, KQ_AccountMGR.a_inst.a_vContinuityReward!.m_lGold);
    }

    /// <summary>
    /// The service decides the reward of a tower floor before the fight. Here it is an item, and two packs of halcons,
    /// which are stones that raise the grade of an item.
    /// </summary>
    [Fact]
    public void The_reply_to_a_tower_start_contains_its_reward()
    {
        var item = KQ_ItemData.a_vBookItemData[0];
        int[] halconsInPacks = [3, 4];

        client.WaitForEndOf(StartTower(item, halconsInPacks));

        Assert.Same(item, Assert.Single(Hero.a_vStageITEMs[0]).a_vItemData);
        Assert.Equal(halconsInPacks, Hero.a_vStageAddRewards[KQ_ShopGoodsType.UpgradeStone_fire]);
    }

    /// <summary>The tower is called "kaya" here.</summary>
    [Fact]
    public void A_victory_in_the_tower_counts_for_missions_about_runs_and_about_victories()
    {
        client.GiveMissions((kaya_try, 5), (kaya_complete, 5));

        client.WaitForEndOf(StartTower(KQ_ItemData.a_vBookItemData[0]));
        client.WaitForEndOf(ReportTowerResult(hasWon: true));

        Assert.Equal(1, MissionProgressOf(kaya_try));
        Assert.Equal(1, MissionProgressOf(kaya_complete));

        // The start and the result have each run their callback.
        Assert.Equal(2, client.CallbackRuns);
    }

    [Fact]
    public void A_defeat_in_the_tower_counts_only_for_missions_about_runs()
    {
        client.GiveMissions((kaya_try, 5), (kaya_complete, 5));

        client.WaitForEndOf(StartTower(KQ_ItemData.a_vBookItemData[0]));
        client.WaitForEndOf(ReportTowerResult(hasWon: false));

        Assert.Equal(1, MissionProgressOf(kaya_try));
        Assert.Equal(0, MissionProgressOf(kaya_complete));

        Assert.Equal(2, client.CallbackRuns);
    }

    private static void StartRepeatedRuns()
    {
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        KQ_AccountMGR.a_inst.a_vContinuityReward = new KQ_ContinuityReward();
    }

    /// <summary>Lets the game sell all items up to this grade.</summary>
    private static void SellItemsUpTo(KQ_ItemGradeType grade) =>
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = (int)grade;

    /// <summary>Reads the number and the grade of each item from the request that has reported them.</summary>
    private List<(int Number, KQ_ItemGradeType Grade)> ReadReportedItems()
    {
        string request = client.Requests.Single(request => request.StartsWith("kq_stage_result_item"));
        var rows = JsonNode.Parse(Uri.UnescapeDataString(request.Split("DATA=")[1]))!;
        return [.. rows.Select(row => (ReadNumber(row, "v6"), (KQ_ItemGradeType)ReadNumber(row, "v8")))];

        static int ReadNumber(JsonNode row, string column) => int.Parse(KQ_JSONCtrl.GetString(row, column)!);
    }

    private void AssertStageHasNotStarted()
    {
        Assert.Equal(0, client.CallbackRuns);

        // Nothing has changed, so the account is still valid.
        Assert.True(Account.IsSyncAPI());
    }

    private static KQ_GearItem CreateDrop(KQ_ItemGradeType grade)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(100100))!;
        item.a_eGrade = grade;
        item.CreateOption();
        return item;
    }

    private static string ReplyToStart(
        long experience = 0,
        string drops = "",
        int usedGoldBoosts = 0,
        string shares = ""
    ) => Reply($"Result=0, lEXP={experience}", "", drops, $"Used Gold Boost={usedGoldBoosts}", shares);

    private Coroutine StartStage(int sweeps = 0) =>
        client.StartCoroutine(
            Account.DoAPI_STAGE_START(Stage, bGoldBoost: true, iSuppBoost: sweeps, onFinish: client.CountedCallback)
        );

    /// <summary>Starts a floor of the tower. Its reward is an item and several packs of fire halcons.</summary>
    private Coroutine StartTower(KQ_ItemData item, params int[] fireHalcons)
    {
        var row = new KQ_StageData();
        row.Load(Row($"iID={TowerFloor}, btType={(int)KQ_StageType.kaya}"));
        Hero.a_dicSTAGEs[TowerFloor] = KQ_StageDB.CreateStageDB<KQ_StageDB>(row)!;

        string packs = string.Join("; ", fireHalcons.Select(count => $"GoodsType=7, Count={count}"));
        client.PlanReply(kq_pve_stage_start, Reply("Result=0", "Type=306, Count=4", $"Item ID={item.a_iID}", packs));
        client.AcceptMissionProgress();
        return client.StartCoroutine(
            Account.DoAPI_PVE_STAGE_START(
                TowerFloor,
                KQ_ShopGoodsType.item,
                iRate: 1,
                bTutorial: false,
                client.CountedCallback
            )
        );
    }

    private Coroutine ReportTowerResult(bool hasWon)
    {
        // The reply contains the number of all defeats on this floor. There were none before.
        int defeats = hasWon ? 0 : 1;
        client.PlanReply(kq_pve_stage_result, Reply("Result=0", "", $"Stage ID={TowerFloor}, Failed={defeats}"));
        client.AcceptMissionProgress();
        return client.StartCoroutine(Account.DoAPI_PVE_STAGE_RESULT(TowerFloor, hasWon, client.CountedCallback));
    }

    private Coroutine ReportVictory(long gold = 0, long experience = 0) =>
        client.StartCoroutine(
            Account.DoAPI_STAGE_RESULT_ITEM(
                bSubjugateType: false,
                bSuccess: true,
                Stage,
                iRepeatCount: 1,
                iSecond: 30,
                gold,
                experience,
                bTutorial: false,
                client.CountedCallback
            )
        );
}
