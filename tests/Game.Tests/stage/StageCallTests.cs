using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

public sealed class StageCallTests : IDisposable
{
    private const int Stage = 10200;

    private readonly AccountClient client = new();

    private KQ_AccountCtrl Account => client.Account;

    private KQ_CharacterDB Hero => Account.GetCharacterDB()!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_stage_start_loads_the_drop_plan_and_the_result_sends_unreported_experience()
    {
        Hero.a_lEXP = 1200;
        client.Plan(
            kq_stage_start,
            Reply(
                "Result=0, lEXP=1000",
                "",
                "Time Index=0, Item Grade=3; Time Index=1, Item Grade=4; Time Index=0, Item Grade=2",
                "Used Gold Boost=2",
                "Index=4, Rate=9; Index=1, Rate=0.5"
            )
        );
        client.Plan(kq_stage_result, Reply("Result=0"));

        client.Finish(Start());
        Assert.Equal(
            [
                [3, 2],
                [4],
            ],
            Hero.a_vStageItemRates.Values
        );
        Assert.Equal((2, 0.5f), (Account.a_iUsedBoostGold, Account.m_fPartyShareRate.Sum()));
        client.Finish(Finish(300));

        Assert.Contains("&lEXP=500&", client.Requests[^1]);
        Assert.Equal((2, 0, 0), (client.Completions, Hero.a_iRevEXP, Account.a_iUsedBoostGold));
    }

    [Theory]
    [InlineData(-60, "text_key_error_suppressboost_shortage", true)]
    [InlineData(-40, "text_key_error_gold_shortage", true)]
    [InlineData(-30, "text_key_error_advpoint_shortage", false)]
    public void A_refused_stage_start_shows_the_reason_and_too_few_points_end_repeated_runs(
        int code,
        string text,
        bool repeats
    )
    {
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        client.Plan(kq_stage_start, Reply($"Result={code}"));

        client.Finish(Start());

        client.WaitForBox(text);
        Assert.Equal((0, repeats, true), (client.Completions, KQ_GameMGR.a_bConsecutivelyFlag, Account.IsSyncAPI()));
    }

    [Fact]
    public void A_sweep_needs_enough_bag_slots_for_all_its_drops()
    {
        Hero.a_iInvenCountMAX = Hero.a_vITEMs.Count + 5;

        client.Finish(Start(sweeps: 3));

        client.WaitForBox("text_key_error_inven_places");
        Assert.Empty(client.Requests);
    }

    [Fact]
    public void A_repeated_run_sells_marked_drops_reports_the_rest_in_order_and_closes_once()
    {
        KQ_ItemBase[] drops =
        [
            Drop(KQ_ItemGradeType.hero),
            Drop(KQ_ItemGradeType.normal),
            Drop(KQ_ItemGradeType.legend),
        ];
        (Hero.a_vStageITEMs[2], Hero.a_vStageITEMs[0]) = ([drops[2]], [drops[0], drops[1]]);
        (KQ_GameMGR.a_bConsecutivelyFlag, KQ_AccountMGR.a_inst.a_vContinuityReward) = (true, new());
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = (int)KQ_ItemGradeType.rare;
        client.Plan(kq_stage_result_item, Reply("Result=0"));
        client.Plan(kq_stage_result, Reply("Result=0"));

        var closing = Finish(0);
        Assert.True(Finish(0).IsDone);
        client.Finish(closing);
        client.Finish(Finish(0));

        Assert.Equal(["kq_begin_update", "kq_stage_result_item", "kq_begin_update", "kq_stage_result"], client.Calls);
        var rows = JsonNode.Parse(Uri.UnescapeDataString(client.Requests[1].Split("DATA=")[1]))!;
        Assert.Equal(
            ["0:3", "1:5"],
            rows.Select(row => $"{KQ_JSONCtrl.GetString(row, "v6")}:{KQ_JSONCtrl.GetString(row, "v8")}")
        );
        Assert.Contains($"&lGold={50 + drops[1].SalePrice}&", client.Requests[3]);
        Assert.Equal(
            (drops[1].SalePrice, 2),
            (KQ_AccountMGR.a_inst.a_vContinuityReward!.m_lItemSellGold, client.Completions)
        );
    }

    [Theory]
    [InlineData(0, 70)]
    [InlineData(-1, 0)]
    public void Repeated_runs_count_only_what_the_service_has_paid(int code, long counted)
    {
        Hero.m_lStageGold = 70;
        (KQ_GameMGR.a_bConsecutivelyFlag, KQ_AccountMGR.a_inst.a_vContinuityReward) = (true, new());
        client.Plan(kq_stage_result, Reply($"Result={code}"));

        var closing = Finish(0);
        if (counted == 0)
            client.Answer("text_key_error_connect", "text_key_ui_ignore");
        client.Finish(closing);

        Assert.Equal(counted, KQ_AccountMGR.a_inst.a_vContinuityReward!.m_lGold);
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(1, 0)]
    public void Tower_missions_count_each_run_but_a_clear_only_if_the_record_shows_no_new_failure(
        int failures,
        int clears
    )
    {
        const int floor = 777;
        var row = new KQ_StageData();
        row.Load(Row($"iID={floor}, btType={(int)KQ_StageType.kaya}"));
        Hero.a_dicSTAGEs[floor] = KQ_StageDB.CreateStageDB<KQ_StageDB>(row)!;
        client.GiveMissions((kaya_try, 5), (kaya_complete, 5));
        int item = KQ_ItemData.a_vBookItemData[0].a_iID;
        client.Plan(
            kq_pve_stage_start,
            Reply("Result=0", "Type=306, Count=4", $"Item ID={item}", "GoodsType=7, Count=3; GoodsType=7, Count=4")
        );
        client.Plan(kq_pve_stage_result, Reply("Result=0", "", $"Stage ID={floor}, Failed={failures}"));
        for (int update = 0; update < 2; update++)
        {
            client.Plan(kq_mission_update, ListReply(0));
            client.Plan(kq_commit_update_mission, Reply("Result=0", "GUID=999"));
        }

        client.Finish(
            client.Begin(Account.DoAPI_PVE_STAGE_START(floor, KQ_ShopGoodsType.item, 1, false, client.Completion))
        );
        Assert.Equal(item, Assert.Single(Hero.a_vStageITEMs[0]).a_vItemData!.a_iID);
        Assert.Equal([3, 4], Hero.a_vStageAddRewards[KQ_ShopGoodsType.UpgradeStone_fire]);
        client.Finish(client.Begin(Account.DoAPI_PVE_STAGE_RESULT(floor, failures == 0, client.Completion)));

        Assert.Equal([1, clears], KQ_MissionMGR.a_inst.Missions.Select(mission => mission.a_iProgressValue));
        Assert.Equal(2, client.Completions);
    }

    private static KQ_GearItem Drop(KQ_ItemGradeType grade)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(100100))!;
        item.a_eGrade = grade;
        item.CreateOption();
        return item;
    }

    private Coroutine Start(int sweeps = 0) =>
        client.Begin(Account.DoAPI_STAGE_START(Stage, true, false, false, sweeps, 0, 0, 0, false, client.Completion));

    private Coroutine Finish(long experience) =>
        client.Begin(
            Account.DoAPI_STAGE_RESULT_ITEM(false, true, Stage, 1, 30, 50, experience, false, client.Completion)
        );
}
