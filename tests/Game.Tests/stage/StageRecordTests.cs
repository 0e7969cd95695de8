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
    private const int StageOfUnknownType = 99999;

    /// <summary>The slot of the first hero of an account.</summary>
    private const int FirstHero = 0;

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
                    $"iID={SecondStage} iChapter=1 iPrevID={FirstStage} btAddRewardsType={noExtraReward}",
                    $"iID={StageOfChapter2} iChapter=2",
                    $"iID={StageOfChapter3} iChapter=3",
                    $"iID={TowerFloor} btType={(int)KQ_StageType.kaya}",
                    $"iID={StageOfUnknownType} btType={(int)KQ_StageType.count}",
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
        Assert.Same(GetRow(FirstStage), GetRow(SecondStage).a_vPrev);

        // The table also names a stage before the first one, but that does not exist.
        Assert.Null(GetRow(FirstStage).a_vPrev);
    }

    [Fact]
    public void The_extra_reward_of_a_stage_is_equipment_unless_the_table_says_that_there_is_none()
    {
        // The table says nothing about the extra reward of the first stage.
        Assert.Equal(KQ_ExtraRewardTYPE.equipment, GetRow(FirstStage).a_vExtraRewardDATA!.a_eRewardsTYPE);

        // It says that the second stage has none.
        Assert.Null(GetRow(SecondStage).a_vExtraRewardDATA);
    }

    [Fact]
    public void The_bots_of_a_stage_have_the_same_order_as_in_the_table()
    {
        // The table lists an ally with the ID 2, and then an enemy with the ID 1.
        var bots = GetRow(SecondStage).a_vStageBotData!;
        Assert.Equal([KQ_RelationType.alliance, KQ_RelationType.enemy], bots.Select(bot => bot.a_eRelation));

        // The first stage has no bots.
        Assert.Null(GetRow(FirstStage).a_vStageBotData);
    }

    [Fact]
    public void If_a_stage_has_two_rows_in_the_table_of_battlefields_the_last_one_counts()
    {
        // The game keeps only one row for each stage. The table has two for this one, first ID 2 and then ID 1.
        const int idOfLastRow = 1;
        Assert.Equal(idOfLastRow, GetRow(SecondStage).a_vStageBattleFieldData!.a_iID);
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
    public void A_stage_record_can_be_saved_as_JSON_and_loaded_again()
    {
        var record = RecordResults(FirstStage, "Perfect=1 NotBad=2 Failed=4");
        record.a_timeLastClear = new DateTime(2030, 2, 3, 4, 5, 6);

        var copy = KQ_StageDB.CreateStageDB<KQ_MissionDB>(record.a_vStageData)!;
        copy.FromJSON(record.ToJSON());

        Assert.Equal(record.a_timeLastClear, copy.a_timeLastClear);

        // ToAPI returns the number of each result.
        Assert.Equal(record.ToAPI()!.ToString(), copy.ToAPI()!.ToString());
    }

    [Fact]
    public void The_service_gets_the_number_of_each_result_in_a_stage()
    {
        var record = RecordResults(FirstStage, "Perfect=1 NotBad=2 Failed=4");

        // v5 is the stage. The results are v6: perfect, v7: good, v8: not bad, v9: failed.
        Assert.Equal("""{"v5":"10100","v9":"4","v6":"1","v7":"0","v8":"2"}""", record.ToAPI()!.ToString());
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
    public void A_missing_stage_record_is_created_when_it_is_needed()
    {
        Assert.Empty(hero.a_dicSTAGEs);

        var record = hero.GetStageDB(TowerFloor);

        // The tower has its own kind of records.
        Assert.IsType<KQ_KayaTowerDB>(record);
        Assert.Equal([TowerFloor], hero.a_dicSTAGEs.Keys);
    }

    [Fact]
    public void A_stage_of_an_unknown_type_gets_no_record()
    {
        Assert.Null(hero.GetStageDB(StageOfUnknownType));
        Assert.Empty(hero.a_dicSTAGEs);
    }

    /// <summary>In a sweep, a stage is played several times at once. At its end, the player sees each run.</summary>
    [Fact]
    public void The_next_run_of_a_sweep_keeps_the_list_of_earlier_earnings_but_counts_its_own_from_0()
    {
        const int maxDropsInTable = 3;
        ListEarningsOfFirstRun();
        hero.m_lStageGold = 50;

        // The second run begins.
        hero.ResetSuppressTime(FirstStage);

        Assert.Single(hero.m_vStageGOLDs);
        Assert.Equal(0, hero.m_lStageGold);

        // The next run can have as many drops as the table allows.
        Assert.Equal(maxDropsInTable, hero.m_iStageItemMAX);
    }

    /// <summary>
    /// In the tower, the hero's items are already decided when a run begins. Gold can only be left from an earlier run.
    /// </summary>
    [Fact]
    public void A_new_run_in_the_tower_keeps_its_items_but_no_gold_of_an_earlier_run()
    {
        ListEarningsOfFirstRun();

        hero.ResetSTAGE(TowerFloor);

        Assert.Single(hero.m_vStageITEMs);
        Assert.Empty(hero.m_vStageGOLDs);
    }

    [Fact]
    public void A_new_run_of_an_adventure_forgets_the_earnings_of_an_earlier_one()
    {
        ListEarningsOfFirstRun();

        hero.ResetSTAGE(FirstStage);

        Assert.Empty(hero.m_vStageITEMs);
        Assert.Empty(hero.m_vStageGOLDs);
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
    public void Loading_an_account_replaces_the_stage_records_of_its_hero()
    {
        var loadedHero = LoadFirstHero();

        // This creates a record of another stage.
        loadedHero.GetStageDB(StageOfChapter2);

        // The loaded account contains only a record of the second stage.
        Assert.True(Charts.a_vAccountCtrl.LoadSTAGEs(JsonNode.Array([RecordOf(FirstHero, SecondStage)])));

        Assert.Equal([SecondStage], loadedHero.a_dicSTAGEs.Keys);
    }

    [Fact]
    public void Loading_an_account_skips_records_of_unknown_heroes_and_stages()
    {
        const int unknownHero = 1;
        const int unknownStage = 404;
        var loadedHero = LoadFirstHero();

        bool isLoaded = Charts.a_vAccountCtrl.LoadSTAGEs(
            JsonNode.Array(
                RecordOf(unknownHero, FirstStage),
                RecordOf(FirstHero, unknownStage),
                RecordOf(FirstHero, SecondStage)
            )
        );

        Assert.True(isLoaded);
        Assert.Equal([SecondStage], loadedHero.a_dicSTAGEs.Keys);
    }

    /// <summary>A spawn group is a list of monsters. When it is used, it picks some of them by their rates.</summary>
    [Fact]
    public void A_spawn_group_picks_only_its_own_monsters_that_have_a_rate()
    {
        const int withRate = 1;
        const int withoutRate = 2;
        const int alsoWithRate = 3;
        const int ofOtherGroup = 4;

        // Group 1 is always used, and picks two monsters.
        LoadLevel(
            (KQ_ChartType.SpawnGroup, ["iID=1 iRate=10000 iCountMIN=2 iCountMAX=2"]),
            (
                KQ_ChartType.Spawn,
                [
                    $"iID={withRate} iGroupID=1 iRate=5",
                    $"iID={withoutRate} iGroupID=1",
                    $"iID={alsoWithRate} iGroupID=1 iRate=5",
                    $"iID={ofOtherGroup} iGroupID=2 iRate=5",
                ]
            )
        );

        Assert.Equal([withRate, alsoWithRate], PickFromFirstGroup()!.Order());
    }

    [Fact]
    public void A_spawn_group_picks_each_monster_only_once_even_if_it_asks_for_more()
    {
        // The group has two monsters, and asks for three to five. Its rate of 9999 means that it is always used.
        LoadLevel(
            (KQ_ChartType.SpawnGroup, ["iID=1 iRate=9999 iCountMIN=3 iCountMAX=5"]),
            (KQ_ChartType.Spawn, ["iID=1 iGroupID=1 iRate=5", "iID=2 iGroupID=1 iRate=5"])
        );

        Assert.Equal([1, 2], PickFromFirstGroup()!.Order());
    }

    [Fact]
    public void A_spawn_group_that_asks_for_no_monsters_picks_nothing()
    {
        // The group does not say how many monsters it needs.
        LoadLevel((KQ_ChartType.SpawnGroup, ["iID=1 iRate=10000"]), (KQ_ChartType.Spawn, ["iID=1 iGroupID=1 iRate=5"]));

        Assert.Null(PickFromFirstGroup());
    }

    /// <summary>A spawn group is used if a random number from 0 to 9999 is not higher than its rate.</summary>
    [Fact]
    public void A_spawn_group_with_a_rate_below_0_is_never_used()
    {
        LoadLevel(
            (KQ_ChartType.SpawnGroup, ["iID=1 iRate=-1 iCountMIN=2 iCountMAX=2"]),
            (KQ_ChartType.Spawn, ["iID=1 iGroupID=1 iRate=5"])
        );

        Assert.Null(PickFromFirstGroup());
    }

    [Fact]
    public void Only_local_spawn_positions_are_relative_to_the_host()
    {
        // The host is the unit around which others appear.
        var host = new Vector3(10, 0, 10);
        var position = new Vector3(1, 0, 2);

        var localSpawn = CreateRow<KQ_SpawnData>("btPosType=1 fPosX=1 fPosZ=2");
        Assert.Equal(host + position, localSpawn.PickPOS(host));

        var otherSpawn = CreateRow<KQ_SpawnData>("fPosX=1 fPosZ=2");
        Assert.Equal(position, otherSpawn.PickPOS(host));
    }

    private static KQ_StageData GetRow(int stage) => Charts.GetData<KQ_StageData>(KQ_ChartType.Stage, stage)!;

    private static IEnumerable<int>? PickFromFirstGroup() =>
        KQ_GameMGR.a_inst.GetData<KQ_SpawnGroupData>(KQ_ChartType.SpawnGroup, 1)!.Pick()?.Select(row => row.a_iID);

    /// <summary>Loads an account with a hero in the first slot.</summary>
    private static KQ_CharacterDB LoadFirstHero()
    {
        Charts.a_vAccountCtrl.LoadCHARs(JsonNode.Array([CreateRow(FirstHero, "Class ID", 1)]));
        return Charts.a_vAccountCtrl.GetCharDB(FirstHero)!;
    }

    /// <summary>Creates a saved record of a stage. It belongs to the hero in this slot.</summary>
    private static JsonNode RecordOf(int slotOfHero, int stage) => CreateRow(slotOfHero, "Stage ID", stage);

    private static JsonNode CreateRow(int slotOfHero, string column, int value)
    {
        var row = JsonNode.Object();
        KQ_JSONCtrl.Set(row, "Slot Index", slotOfHero);
        KQ_JSONCtrl.Set(row, column, value);
        return row;
    }

    /// <summary>Lists 50 gold and an empty list of items as the earnings of the first run.</summary>
    private void ListEarningsOfFirstRun()
    {
        hero.m_vStageITEMs[0] = [];
        hero.m_vStageGOLDs[0] = 50;
    }

    /// <summary>Sets how often the hero has had each result in a stage.</summary>
    private KQ_StageDB RecordResults(int stage, string numberOfEachResult)
    {
        var record = hero.GetStageDB(stage)!;
        record.FromJSON(Row(numberOfEachResult));
        return record;
    }
}
