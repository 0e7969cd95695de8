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

    private KQ_CharacterDB Hero => Account.GetCharacterDB()!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_reply_to_a_stage_start_contains_the_grades_of_the_drops_of_each_run()
    {
        // A sweep plays a stage several times at once. The runs are counted from 0.
        client.Plan(
            kq_stage_start,
            ReplyToStart(drops: "Time Index=0, Item Grade=3; Time Index=1, Item Grade=4; Time Index=0, Item Grade=2")
        );

        client.Finish(StartStage());

        Assert.Equal([3, 2], Hero.a_vStageItemRates[0]);
        Assert.Equal([4], Hero.a_vStageItemRates[1]);
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void Experience_that_the_service_does_not_know_yet_is_sent_with_the_result()
    {
        Hero.a_lEXP = 1200;

        // The service knows only 1,000 of the 1,200 experience of this hero.
        client.Plan(kq_stage_start, ReplyToStart(experience: 1000));

        client.Finish(StartStage());
        client.Finish(ReportVictory(experience: 300));

        Assert.Contains($"&lEXP={300 + 200}&", client.Requests[^1]);

        // Now the service knows it, so it will not be sent again.
        Assert.Equal(0, Hero.a_iRevEXP);
    }

    [Fact]
    public void A_gold_boost_counts_until_the_result_is_reported()
    {
        // The player uses the boost with the number 2.
        client.Plan(kq_stage_start, ReplyToStart(usedGoldBoost: 2));

        client.Finish(StartStage());
        Assert.Equal(2, Account.a_iUsedBoostGold);

        client.Finish(ReportVictory());
        Assert.Equal(0, Account.a_iUsedBoostGold);
    }

    [Fact]
    public void Shares_of_unknown_party_members_are_ignored()
    {
        // The indexes of the party members end with 3.
        client.Plan(kq_stage_start, ReplyToStart(shares: "Index=4, Rate=9; Index=1, Rate=0.5"));

        client.Finish(StartStage());

        // Only the share of the known member counts.
        Assert.Equal(0.5f, Account.m_fPartyShareRate.Sum());
    }

    [Theory]
    [InlineData(-60, "text_key_error_suppressboost_shortage", true)]
    [InlineData(-40, "text_key_error_gold_shortage", true)]
    [InlineData(-30, "text_key_error_advpoint_shortage", false)]
    public void A_refused_stage_start_shows_the_reason_and_without_adventure_points_repeated_runs_end(
        int resultCode,
        string expectedTextKey,
        bool continuesRepeatedRuns
    )
    {
        // The player repeats the stage.
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        client.Plan(kq_stage_start, Reply($"Result={resultCode}"));

        client.Finish(StartStage());

        client.WaitForBox(expectedTextKey);
        Assert.Equal(continuesRepeatedRuns, KQ_GameMGR.a_bConsecutivelyFlag);
        Assert.Equal(0, client.Completions);

        // Nothing has changed, so the account is still valid.
        Assert.True(Account.IsSyncAPI());
    }

    /// <summary>A sweep plays a stage several times at once.</summary>
    [Fact]
    public void A_sweep_needs_enough_bag_slots_for_all_its_drops()
    {
        // Each run of this stage drops two items, so three runs need six free slots. The hero has only five.
        Hero.a_iInvenCountMAX = Hero.a_vITEMs.Count + 5;

        client.Finish(StartStage(sweeps: 3));

        client.WaitForBox("text_key_error_inven_places");
        Assert.Empty(client.Requests);
    }

    [Fact]
    public void A_repeated_run_sells_drops_of_low_grades_and_reports_the_others_in_order()
    {
        const string hero = "3";
        const string legend = "5";
        StartRepeatedRuns();
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = (int)KQ_ItemGradeType.rare;

        // The player sells rare items and all of lower grades.
        var soldItem = CreateDrop(KQ_ItemGradeType.normal);

        // The legendary item belongs to a later run, so it must be reported last.
        Hero.a_vStageITEMs[2] = [CreateDrop(KQ_ItemGradeType.legend)];
        Hero.a_vStageITEMs[0] = [CreateDrop(KQ_ItemGradeType.hero), soldItem];

        client.Finish(ReportVictory(gold: 50));

        Assert.Equal(["kq_begin_update", "kq_stage_result_item", "kq_begin_update", "kq_stage_result"], client.Calls);

        // In each reported row, v6 is the place in the list, and v8 is the grade.
        string reportedItems = Uri.UnescapeDataString(client.Requests[1].Split("DATA=")[1]);
        var rows = JsonNode.Parse(reportedItems)!.ToList();
        Assert.Equal(["0", "1"], rows.Select(row => KQ_JSONCtrl.GetString(row, "v6")));
        Assert.Equal([hero, legend], rows.Select(row => KQ_JSONCtrl.GetString(row, "v8")));

        // The price is added to the gold of the run.
        Assert.Contains($"&lGold={50 + soldItem.SalePrice}&", client.Requests[3]);
        Assert.Equal(soldItem.SalePrice, KQ_AccountMGR.a_inst.a_vContinuityReward!.m_lItemSellGold);
    }

    [Fact]
    public void The_result_of_a_run_is_reported_only_once()
    {
        // The second attempt comes before the reply, and the third one after it.
        var report = ReportVictory();
        Assert.True(ReportVictory().IsDone);
        client.Finish(report);
        client.Finish(ReportVictory());

        Assert.Single(client.Calls, "kq_stage_result");

        // Both attempts that had to wait for something say that they have ended.
        Assert.Equal(2, client.Completions);
    }

    [Fact]
    public void The_summary_of_repeated_runs_contains_what_the_service_has_paid()
    {
        StartRepeatedRuns();

        // The hero has earned 70 gold in this run.
        Hero.m_lStageGold = 70;

        client.Finish(ReportVictory());

        Assert.Equal(70, KQ_AccountMGR.a_inst.a_vContinuityReward!.m_lGold);
    }

    [Fact]
    public void The_summary_of_repeated_runs_does_not_contain_what_the_service_has_refused()
    {
        StartRepeatedRuns();

        // The hero has earned 70 gold in this run, but the service refuses the result.
        Hero.m_lStageGold = 70;
        client.Plan(kq_stage_result, Reply("Result=-1"));

        // The player goes on without trying again.
        var report = ReportVictory();
        client.Answer("text_key_error_connect", "text_key_ui_ignore");
        client.Finish(report);

        Assert.Equal(0, KQ_AccountMGR.a_inst.a_vContinuityReward!.m_lGold);
    }

    [Fact]
    public void The_reply_to_a_tower_start_contains_its_reward()
    {
        AddTowerFloor();

        client.Finish(StartTower());

        // The reward of this floor is an item, and two packs with 3 and 4 fire halcons.
        Assert.Same(KQ_ItemData.a_vBookItemData[0], Assert.Single(Hero.a_vStageITEMs[0]).a_vItemData);
        Assert.Equal([3, 4], Hero.a_vStageAddRewards[KQ_ShopGoodsType.UpgradeStone_fire]);
    }

    /// <summary>
    /// The tower is called "kaya" here. The reply contains the number of all defeats on this floor. There were none
    /// before.
    /// </summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(1, 0)]
    public void Tower_missions_count_each_run_and_its_victory_if_the_reply_contains_no_new_defeat(
        int defeats,
        int expectedVictories
    )
    {
        AddTowerFloor();
        client.GiveMissions((kaya_try, 5), (kaya_complete, 5));
        client.Plan(kq_pve_stage_result, Reply("Result=0", "", $"Stage ID={TowerFloor}, Failed={defeats}"));
        // The service accepts two updates of the missions.
        for (int update = 0; update < 2; update++)
        {
            client.Plan(kq_mission_update, ListReply(0));
            client.Plan(kq_commit_update_mission, Reply("Result=0", "GUID=999"));
        }

        client.Finish(StartTower());
        bool hasWon = defeats == 0;
        client.Finish(client.Begin(Account.DoAPI_PVE_STAGE_RESULT(TowerFloor, hasWon, client.Completion)));

        Assert.Equal(1, KQ_MissionMGR.a_inst.Missions[0].a_iProgressValue);
        Assert.Equal(expectedVictories, KQ_MissionMGR.a_inst.Missions[1].a_iProgressValue);
        Assert.Equal(2, client.Completions);
    }

    /// <summary>Adds a tower floor whose reward is an item and two packs of fire halcons.</summary>
    private void AddTowerFloor()
    {
        var row = new KQ_StageData();
        row.Load(Row($"iID={TowerFloor}, btType={(int)KQ_StageType.kaya}"));
        Hero.a_dicSTAGEs[TowerFloor] = KQ_StageDB.CreateStageDB<KQ_StageDB>(row)!;

        int item = KQ_ItemData.a_vBookItemData[0].a_iID;
        client.Plan(
            kq_pve_stage_start,
            Reply("Result=0", "Type=306, Count=4", $"Item ID={item}", "GoodsType=7, Count=3; GoodsType=7, Count=4")
        );
    }

    private static void StartRepeatedRuns()
    {
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        KQ_AccountMGR.a_inst.a_vContinuityReward = new KQ_ContinuityReward();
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
        int usedGoldBoost = 0,
        string shares = ""
    ) => Reply($"Result=0, lEXP={experience}", "", drops, $"Used Gold Boost={usedGoldBoost}", shares);

    private Coroutine StartStage(int sweeps = 0) =>
        client.Begin(
            Account.DoAPI_STAGE_START(
                Stage,
                bGoldBoost: true,
                bEXPBoost: false,
                bItemBoost: false,
                iSuppBoost: sweeps,
                iHPCost: 0,
                iAPCost: 0,
                iDPCost: 0,
                bTutorial: false,
                client.Completion
            )
        );

    private Coroutine StartTower() =>
        client.Begin(
            Account.DoAPI_PVE_STAGE_START(
                TowerFloor,
                KQ_ShopGoodsType.item,
                iRate: 1,
                bTutorial: false,
                client.Completion
            )
        );

    private Coroutine ReportVictory(long gold = 0, long experience = 0) =>
        client.Begin(
            Account.DoAPI_STAGE_RESULT_ITEM(
                bSubjugateType: false,
                bSuccess: true,
                Stage,
                iRepeatCount: 1,
                iSecond: 30,
                gold,
                experience,
                bTutorial: false,
                client.Completion
            )
        );
}
