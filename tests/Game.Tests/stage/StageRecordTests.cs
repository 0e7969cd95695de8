using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

public sealed class StageRecordTests : IDisposable
{
    private readonly TestClient client = new();
    private readonly KQ_CharacterDB character = new();

    public StageRecordTests() =>
        Load(
            (
                KQ_ChartType.Stage,
                [
                    "iID=10100 iChapter=1 iNextID=10200 iPrevID=5 fTime0=30 fTime1=60 fTime2=90 iDropMAX=3",
                    "iID=10200 iChapter=1 btAddRewardsType=255",
                    "iID=20100 iChapter=2",
                    "iID=30100 iChapter=3",
                    "iID=90000 btType=4",
                    "iID=99999 btType=14",
                ]
            ),
            (KQ_ChartType.BotData, ["iID=2 iStageID=10200 fStartX=4", "iID=1 iStageID=10200 btRelation=1"]),
            (KQ_ChartType.BattleFieldData, ["iID=2 iStageID=10200", "iID=1 iStageID=10200"]),
            (KQ_ChartType.Class, ["iID=1"])
        );

    public void Dispose() => client.Dispose();

    [Fact]
    public void Stages_are_linked_in_order_and_grade_a_run_by_its_time()
    {
        var first = character.GetStageDB(10100)!.a_vStageData!;
        var second = first.a_vNext!;

        Assert.Equal(
            [0, 0, 1, 1, 2, 2],
            new long[] { 0, 29, 30, 59, 60, 5000 }.Select(seconds => (int)first.CalcResult(seconds))
        );
        Assert.Equal(
            (null, null, KQ_ExtraRewardTYPE.equipment),
            (first.a_vPrev, first.a_vStageBotData, first.a_vExtraRewardDATA!.a_eRewardsTYPE)
        );
        Assert.Null(second.a_vExtraRewardDATA);
        Assert.Equal(
            [KQ_RelationType.alliance, KQ_RelationType.enemy],
            second.a_vStageBotData!.Select(bot => bot.a_eRelation)
        );
        Assert.Equal(1, second.a_vStageBattleFieldData!.a_iID);
    }

    [Theory]
    [InlineData("Good=3 NotBad=1", KQ_StageResult.Good, 2)]
    [InlineData("Failed=2", KQ_StageResult.Failed, 0)]
    [InlineData("", KQ_StageResult.None, 0)]
    public void Result_counters_determine_the_best_grade_and_stars(string row, KQ_StageResult grade, int stars)
    {
        var record = Clear(10100, row);

        Assert.Equal((grade, stars), (record.a_eResult, record.a_iStarCnt));
    }

    [Fact]
    public void A_stage_record_is_saved_as_JSON_and_sent_to_the_service()
    {
        var record = Clear(10100, "Perfect=1 NotBad=2 Failed=4");
        record.a_timeLastClear = new DateTime(2030, 2, 3, 4, 5, 6);
        var copy = KQ_StageDB.CreateStageDB<KQ_MissionDB>(record.a_vStageData)!;

        copy.FromJSON(record.ToJSON());

        Assert.Equal(record.a_timeLastClear, copy.a_timeLastClear);
        Assert.Equal("""{"v5":"10100","v9":"4","v6":"1","v7":"0","v8":"2"}""", copy.ToAPI()!.ToString());
    }

    [Fact]
    public void Progress_counts_only_cleared_campaign_stages()
    {
        Assert.Null(character.GetFinalClearStageDB());
        Assert.Null(character.GetStageDB(99999));
        Assert.Empty(character.a_dicSTAGEs);

        Clear(20100, "Good=1");
        Clear(10100, "Perfect=1");
        Clear(30100, "Failed=1");
        Assert.IsType<KQ_KayaTowerDB>(Clear(90000, "Perfect=1"));

        Assert.Equal(20100, character.GetFinalClearStageID());
        Assert.Equal([3, 5, 5], new[] { 1, 2, 3 }.Select(character.GetChapterTotalStarCnt));
    }

    [Fact]
    public void A_sweep_and_the_tower_keep_planned_rewards_that_a_campaign_start_clears()
    {
        character.m_vStageITEMs[0] = [];
        character.m_vStageGOLDs[0] = character.m_lStageGold = 50;

        character.ResetSuppressTime(10100);
        Assert.Equal((0, 3, 1), (character.m_lStageGold, character.m_iStageItemMAX, character.m_vStageGOLDs.Count));
        character.ResetSTAGE(90000);
        Assert.Equal((0, 1), (character.m_vStageGOLDs.Count, character.m_vStageITEMs.Count));
        character.ResetSTAGE(10100);
        Assert.Empty(character.m_vStageITEMs);
    }

    [Theory]
    [InlineData(1, KQ_ShopGoodsType.UpgradeStone_fire)]
    [InlineData(5, KQ_ShopGoodsType.UpgradeStone_dark)]
    [InlineData(6, KQ_ShopGoodsType.UpgradeStone_fire)]
    public void The_daily_stone_cycles_through_the_elements(int day, KQ_ShopGoodsType stone)
    {
        Charts.a_vAccountCtrl.SetServerDateNow(new DateTime(2016, 1, day, 23, 0, 0));

        Assert.Equal(stone, character.GetTodayReward());
    }

    [Fact]
    public void Loading_an_account_replaces_stage_records_and_skips_invalid_rows()
    {
        var account = Charts.a_vAccountCtrl;
        account.LoadCHARs(JsonNode.Array([OfSlot(0, "Class ID", 1)]));
        var loaded = account.GetCharDB(0)!;
        loaded.GetStageDB(20100);

        Assert.True(
            account.LoadSTAGEs(
                JsonNode.Array(OfSlot(1, "Stage ID", 10100), OfSlot(0, "Stage ID", 404), OfSlot(0, "Stage ID", 10200))
            )
        );

        Assert.Equal([10200], loaded.a_dicSTAGEs.Keys);
    }

    [Theory]
    [InlineData("iRate=10000 iCountMIN=2 iCountMAX=2", new[] { 1, 3 })]
    [InlineData("iRate=9999 iCountMIN=3 iCountMAX=5", new[] { 1, 3 })]
    [InlineData("iRate=10000", null)]
    [InlineData("iRate=-1 iCountMIN=2 iCountMAX=2", null)]
    public void A_spawn_group_picks_only_rows_with_a_positive_rate(string group, int[]? expected)
    {
        LoadLevel(
            (KQ_ChartType.SpawnGroup, ["iID=1 " + group]),
            (
                KQ_ChartType.Spawn,
                ["iID=1 iGroupID=1 iRate=5", "iID=2 iGroupID=1", "iID=3 iGroupID=1 iRate=5", "iID=4 iGroupID=2 iRate=5"]
            )
        );

        var picked = KQ_GameMGR.a_inst.GetData<KQ_SpawnGroupData>(KQ_ChartType.SpawnGroup, 1)!.Pick();

        Assert.Equal(expected, picked?.Select(row => row.a_iID).Order().ToArray());
    }

    [Fact]
    public void Only_local_spawn_positions_are_relative_to_the_host()
    {
        var host = new Vector3(10, 0, 10);

        Assert.Equal(new Vector3(11, 0, 12), Make<KQ_SpawnData>("btPosType=1 fPosX=1 fPosZ=2").PickPOS(host));
        Assert.Equal(new Vector3(1, 0, 2), Make<KQ_SpawnData>("fPosX=1 fPosZ=2").PickPOS(host));
    }

    private static JsonNode OfSlot(int slot, string column, int value)
    {
        var row = JsonNode.Object();
        KQ_JSONCtrl.Set(row, "Slot Index", slot);
        KQ_JSONCtrl.Set(row, column, value);
        return row;
    }

    private KQ_StageDB Clear(int stage, string counters)
    {
        var record = character.GetStageDB(stage)!;
        record.FromJSON(Row(counters));
        return record;
    }
}
