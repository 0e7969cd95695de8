using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>Tests the table of stages, the records that a hero has of them, and where monsters appear.</summary>
public sealed class StageRecordTests : IDisposable
{
    private const int FirstStage = 10100;
    private const int SecondStage = 10200;
    private const int StageOfChapter2 = 20100;
    private const int StageOfChapter3 = 30100;
    private const int TowerFloor = 90000;
    private const int NoStage = 99999;

    private readonly TestClient client = new();
    private readonly KQ_CharacterDB hero = new();

    public StageRecordTests()
    {
        const int unknownStage = 5;
        const int noExtraReward = 255;
        Load(
            (
                KQ_ChartType.Stage,
                [
                    $"iID={FirstStage} iChapter=1 iNextID={SecondStage} iPrevID={unknownStage} "
                        + "fTime0=30 fTime1=60 fTime2=90 iDropMAX=3",
                    $"iID={SecondStage} iChapter=1 btAddRewardsType={noExtraReward}",
                    $"iID={StageOfChapter2} iChapter=2",
                    $"iID={StageOfChapter3} iChapter=3",
                    $"iID={TowerFloor} btType={(int)KQ_StageType.kaya}",
                    $"iID={NoStage} btType={(int)KQ_StageType.count}",
                ]
            ),
            (
                KQ_ChartType.BotData,
                [$"iID=2 iStageID={SecondStage} fStartX=4", $"iID=1 iStageID={SecondStage} btRelation=1"]
            ),
            (KQ_ChartType.BattleFieldData, [$"iID=2 iStageID={SecondStage}", $"iID=1 iStageID={SecondStage}"]),
            (KQ_ChartType.Class, ["iID=1"])
        );
    }

    public void Dispose() => client.Dispose();

    /// <summary>The limits of this stage are 30 seconds for a perfect victory, and 60 for a good one.</summary>
    [Theory]
    [InlineData(0, KQ_StageResult.Perfect)]
    [InlineData(29, KQ_StageResult.Perfect)]
    [InlineData(30, KQ_StageResult.Good)]
    [InlineData(59, KQ_StageResult.Good)]
    [InlineData(60, KQ_StageResult.NotBad)]
    [InlineData(5000, KQ_StageResult.NotBad)]
    public void A_victory_is_graded_by_its_time(long seconds, KQ_StageResult expectedGrade) =>
        Assert.Equal(expectedGrade, GetRow(FirstStage).CalcResult(seconds));

    [Fact]
    public void A_stage_knows_the_one_before_and_after_it()
    {
        Assert.Same(GetRow(SecondStage), GetRow(FirstStage).a_vNext);

        // The table names a stage before the first one, but that does not exist.
        Assert.Null(GetRow(FirstStage).a_vPrev);
    }

    [Fact]
    public void A_stage_has_an_extra_reward_unless_its_table_excludes_it()
    {
        Assert.Equal(KQ_ExtraRewardTYPE.equipment, GetRow(FirstStage).a_vExtraRewardDATA!.a_eRewardsTYPE);

        // The row of this stage says that it has none.
        Assert.Null(GetRow(SecondStage).a_vExtraRewardDATA);
    }

    [Fact]
    public void A_stage_collects_its_rows_of_other_tables_in_the_order_of_the_file()
    {
        // In the file, the bot with the ID 2 comes first. It is an ally, and the other one is an enemy.
        var bots = GetRow(SecondStage).a_vStageBotData!;
        Assert.Equal([KQ_RelationType.alliance, KQ_RelationType.enemy], bots.Select(bot => bot.a_eRelation));

        // Of the two rows about the battlefield, only the last one counts. It has the ID 1.
        Assert.Equal(1, GetRow(SecondStage).a_vStageBattleFieldData!.a_iID);

        Assert.Null(GetRow(FirstStage).a_vStageBotData);
    }

    /// <summary>The text says how often the hero has had each result.</summary>
    [Theory]
    [InlineData("Good=3 NotBad=1", KQ_StageResult.Good, 2)]
    [InlineData("Failed=2", KQ_StageResult.Failed, 0)]
    [InlineData("", KQ_StageResult.None, 0)]
    public void The_best_result_in_a_stage_determines_its_stars(
        string numberOfEachResult,
        KQ_StageResult expectedResult,
        int expectedStars
    )
    {
        var record = RecordResults(FirstStage, numberOfEachResult);

        Assert.Equal(expectedResult, record.a_eResult);
        Assert.Equal(expectedStars, record.a_iStarCnt);
    }

    [Fact]
    public void A_stage_record_is_saved_as_JSON_and_sent_to_the_service()
    {
        var record = RecordResults(FirstStage, "Perfect=1 NotBad=2 Failed=4");
        record.a_timeLastClear = new DateTime(2030, 2, 3, 4, 5, 6);
        var copy = KQ_StageDB.CreateStageDB<KQ_MissionDB>(record.a_vStageData)!;

        copy.FromJSON(record.ToJSON());

        Assert.Equal(record.a_timeLastClear, copy.a_timeLastClear);

        // v5 is the stage, v6 to v8 are the victories of each grade, and v9 the defeats.
        Assert.Equal("""{"v5":"10100","v9":"4","v6":"1","v7":"0","v8":"2"}""", copy.ToAPI()!.ToString());
    }

    [Fact]
    public void The_last_cleared_stage_is_the_one_with_the_highest_ID_in_the_adventure()
    {
        Assert.Null(hero.GetFinalClearStageDB());

        RecordResults(StageOfChapter2, "Good=1");
        RecordResults(FirstStage, "Perfect=1");

        // Neither a defeat in a later stage nor a victory in the tower counts.
        RecordResults(StageOfChapter3, "Failed=1");
        RecordResults(TowerFloor, "Perfect=1");

        Assert.Equal(StageOfChapter2, hero.GetFinalClearStageID());
    }

    [Fact]
    public void The_stars_up_to_a_chapter_include_those_of_the_chapters_before_it()
    {
        RecordResults(FirstStage, "Perfect=1");
        RecordResults(StageOfChapter2, "Good=1");

        // A perfect victory has three stars, and a good one has two.
        Assert.Equal(3, hero.GetChapterTotalStarCnt(iChapter: 1));
        Assert.Equal(3 + 2, hero.GetChapterTotalStarCnt(iChapter: 2));
        Assert.Equal(3 + 2, hero.GetChapterTotalStarCnt(iChapter: 3));
    }

    [Fact]
    public void Records_are_created_when_they_are_needed_and_only_for_real_stages()
    {
        // This row of the table is no real stage, so it never gets a record.
        Assert.Null(hero.GetStageDB(NoStage));
        Assert.Empty(hero.a_dicSTAGEs);

        // A floor of the tower is a real stage. The hero has no record of it yet, so asking for one creates it. The
        // tower has its own kind of records.
        Assert.IsType<KQ_KayaTowerDB>(hero.GetStageDB(TowerFloor));
    }

    [Fact]
    public void A_sweep_and_the_tower_keep_their_planned_rewards_but_a_new_run_of_an_adventure_clears_them()
    {
        // Items and gold are planned for one run. The hero has also earned gold in an earlier one.
        hero.m_vStageITEMs[0] = [];
        hero.m_vStageGOLDs[0] = 50;
        hero.m_lStageGold = 50;

        // A sweep begins, which plays a stage several times at once. The table allows up to three drops in this stage.
        hero.ResetSuppressTime(FirstStage);
        Assert.Equal(0, hero.m_lStageGold);
        Assert.Equal(3, hero.m_iStageItemMAX);
        Assert.Single(hero.m_vStageGOLDs);

        // In the tower, only the items are planned.
        hero.ResetSTAGE(TowerFloor);
        Assert.Empty(hero.m_vStageGOLDs);
        Assert.Single(hero.m_vStageITEMs);

        hero.ResetSTAGE(FirstStage);
        Assert.Empty(hero.m_vStageITEMs);
    }

    /// <summary>
    /// Halcons are stones that raise the grade of an item. The order began with fire on 1 January 2016.
    /// </summary>
    [Theory]
    [InlineData(1, KQ_ShopGoodsType.UpgradeStone_fire)]
    [InlineData(5, KQ_ShopGoodsType.UpgradeStone_dark)]
    [InlineData(6, KQ_ShopGoodsType.UpgradeStone_fire)]
    public void The_element_of_the_daily_halcon_changes_every_day_and_repeats_after_five(
        int day,
        KQ_ShopGoodsType expectedHalcon
    )
    {
        Charts.a_vAccountCtrl.SetServerDateNow(new DateTime(2016, 1, day, 23, 0, 0));

        Assert.Equal(expectedHalcon, hero.GetTodayReward());
    }

    [Fact]
    public void Loading_an_account_replaces_stage_records_and_skips_invalid_rows()
    {
        const int firstHero = 0;
        const int unknownHero = 1;
        const int unknownStage = 404;
        var account = Charts.a_vAccountCtrl;
        account.LoadCHARs(JsonNode.Array([CreateRow(firstHero, "Class ID", 1)]));
        var loadedHero = account.GetCharDB(firstHero)!;

        // This creates a record, which must be replaced.
        loadedHero.GetStageDB(StageOfChapter2);

        // Only the last row is about a known hero and a known stage.
        bool isLoaded = account.LoadSTAGEs(
            JsonNode.Array(
                CreateRow(unknownHero, "Stage ID", FirstStage),
                CreateRow(firstHero, "Stage ID", unknownStage),
                CreateRow(firstHero, "Stage ID", SecondStage)
            )
        );

        Assert.True(isLoaded);
        Assert.Equal([SecondStage], loadedHero.a_dicSTAGEs.Keys);
    }

    /// <summary>
    /// The first group asks for two rows, and the second one for more than there are. A group is used if a random
    /// number from 0 to 9999 is not higher than its rate.
    /// </summary>
    [Theory]
    [InlineData("iRate=10000 iCountMIN=2 iCountMAX=2")]
    [InlineData("iRate=9999 iCountMIN=3 iCountMAX=5")]
    public void A_spawn_group_picks_only_rows_with_a_rate_and_each_at_most_once(string group)
    {
        const int withRate = 1;
        const int withoutRate = 2;
        const int alsoWithRate = 3;
        LoadLevel(
            (KQ_ChartType.SpawnGroup, [$"iID=1 {group}"]),
            (
                KQ_ChartType.Spawn,
                [
                    $"iID={withRate} iGroupID=1 iRate=5",
                    $"iID={withoutRate} iGroupID=1",
                    $"iID={alsoWithRate} iGroupID=1 iRate=5",
                    "iID=4 iGroupID=2 iRate=5",
                ]
            )
        );

        Assert.Equal([withRate, alsoWithRate], PickFromFirstGroup()!.Order());
    }

    /// <summary>
    /// The first group does not say how many rows it wants. The second one has a rate that no random number can reach.
    /// </summary>
    [Theory]
    [InlineData("iRate=10000")]
    [InlineData("iRate=-1 iCountMIN=2 iCountMAX=2")]
    public void A_spawn_group_without_a_number_or_a_rate_picks_nothing(string group)
    {
        LoadLevel((KQ_ChartType.SpawnGroup, [$"iID=1 {group}"]), (KQ_ChartType.Spawn, ["iID=1 iGroupID=1 iRate=5"]));

        Assert.Null(PickFromFirstGroup());
    }

    [Fact]
    public void Only_local_spawn_positions_are_relative_to_the_host()
    {
        var host = new Vector3(10, 0, 10);

        // The host is the unit around which others appear. Type 1 is a local position.
        Assert.Equal(new Vector3(11, 0, 12), Make<KQ_SpawnData>("btPosType=1 fPosX=1 fPosZ=2").PickPOS(host));
        Assert.Equal(new Vector3(1, 0, 2), Make<KQ_SpawnData>("fPosX=1 fPosZ=2").PickPOS(host));
    }

    private static KQ_StageData GetRow(int stage) => Charts.GetData<KQ_StageData>(KQ_ChartType.Stage, stage)!;

    private static IEnumerable<int>? PickFromFirstGroup() =>
        KQ_GameMGR.a_inst.GetData<KQ_SpawnGroupData>(KQ_ChartType.SpawnGroup, 1)!.Pick()?.Select(row => row.a_iID);

    private static JsonNode CreateRow(int slotOfHero, string column, int value)
    {
        var row = JsonNode.Object();
        KQ_JSONCtrl.Set(row, "Slot Index", slotOfHero);
        KQ_JSONCtrl.Set(row, column, value);
        return row;
    }

    /// <summary>Sets how often the hero has had each result in a stage.</summary>
    private KQ_StageDB RecordResults(int stage, string numberOfEachResult)
    {
        var record = hero.GetStageDB(stage)!;
        record.FromJSON(Row(numberOfEachResult));
        return record;
    }
}
