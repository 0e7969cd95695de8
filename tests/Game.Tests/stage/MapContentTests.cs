namespace Orvane.Game.Tests;

/// <summary>Tests the map of each chapter and what it shows about the stages of the adventure.</summary>
public sealed class MapContentTests : IDisposable
{
    private const int LevelChallenge = (int)KQ_BuffID.ChallengeLevel100;

    private readonly ScreenClient game = new();

    public MapContentTests()
    {
        TestTables.Load();
        Account.ResetSlotIndex(0);
    }

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    private static IEnumerable<KQ_StageData> Stages =>
        KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(stage => stage.a_eType == KQ_StageType.mission);

    public void Dispose() => game.Dispose();

    /// <summary>A node is the button of a stage on the map.</summary>
    [Fact]
    public void Every_chapter_map_has_one_node_for_each_stage()
    {
        foreach (var chapter in Chapters)
        {
            var stages = Stages.Where(stage => stage.a_iChapter == chapter.a_iID);

            Assert.Equal(stages.Select(stage => stage.a_iID), NodesOf(chapter).Select(node => node.a_iStageID));
        }
    }

    [Fact]
    public void The_nodes_of_a_chapter_map_do_not_overlap_each_other_or_the_panels_around_the_map()
    {
        const float sizeOfNode = 90;
        var areaWithoutPanels = Rect.Between(new Vector2(-600, -240), new Vector2(600, 100));
        foreach (var chapter in Chapters)
        {
            var nodes = NodesOf(chapter);
            foreach (var node in nodes)
            {
                var place = PlaceOf(node);
                Assert.True(areaWithoutPanels.Contains(place), $"{place} in chapter {chapter.a_iID}");

                var otherNodes = nodes.Where(other => other != node);
                Assert.DoesNotContain(otherNodes, other => Vector2.Distance(PlaceOf(other), place) < sizeOfNode);
            }
        }

        static Vector2 PlaceOf(KQ_StageCtrl node) => node.Owner.LocalPosition.AsVector2();
    }

    /// <summary>The table names an icon for each stage. It must be the one for the items that drop there.</summary>
    [Fact]
    public void A_stage_icon_shows_the_kind_of_gear_that_drops_there() =>
        Assert.All(Stages, stage => Assert.Equal(stage.a_strTabIcon, KQ_StagePrepareCtrl.PictureOfDrops(stage)));

    /// <summary>Players can buy three buffs when they start a stage: for health, attack and defence.</summary>
    [Theory]
    [InlineData(KQ_StageConsumables.m_iHealthBuff, KQ_StatType.Recover)]
    [InlineData(KQ_StageConsumables.m_iAttackBuff, KQ_StatType.AP)]
    [InlineData(KQ_StageConsumables.m_iDefenceBuff, KQ_StatType.DP)]
    public void Each_buff_for_a_run_raises_its_own_stat(int buff, KQ_StatType stat)
    {
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, buff)!;

        Assert.Equal(stat, row.GetOptionData(KQ_BuffOptionType.stat)!.a_btStatType);
    }

    /// <summary>
    /// A stage guide is a person who says something about a stage. In Korean, the ending of a sentence shows the tone.
    /// </summary>
    [Theory]
    [InlineData("friendly", "요 죠", "npc_002 npc_003 npc_portrait_04")]
    [InlineData("soldierly", "오 소 거요 자요 시요", "npc_001 npc_portrait_06")]
    [InlineData("commanding", "다 라", "npc_005 npc_portrait_01")]
    [InlineData("fatherly", "네 게 지 세 군 야 어", "npc_004 npc_portrait_05")]
    public void The_Korean_lines_of_stage_guides_match_the_tone_of_their_portraits(
        string tone,
        string endings,
        string portraits
    )
    {
        Localization.Language = "한국어";
        var stages = Stages.Where(stage => portraits.Split(' ').Contains(stage.a_strNPCSprite)).ToList();
        Assert.NotEmpty(stages);

        foreach (string line in stages.Select(stage => Localization.Get(stage.a_strNPCTalkKey)))
        {
            bool hasTone = endings.Split(' ').Any(ending => HasSentenceWithEnding(line, ending));
            Assert.True(hasTone, $"This line does not sound {tone}: {line}");
        }

        static bool HasSentenceWithEnding(string line, string ending) =>
            line.Contains($"{ending}.") || line.Contains($"{ending}!") || line.Contains($"{ending}?");
    }

    /// <summary>
    /// These missions ask for several runs of a stage. They must be worth it, but the stage itself must pay more.
    /// </summary>
    [Fact]
    public void A_repeatable_mission_about_a_stage_adds_20_to_60_percent_to_the_gold_of_each_run()
    {
        var missions = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission)
            .Where(mission => mission.a_eMissionType == KQ_MissionType.advloop)
            .ToList();
        Assert.NotEmpty(missions);

        foreach (var stage in Stages)
        {
            foreach (var mission in missions)
            {
                int requiredRuns = mission.a_iGoal;
                float reward = mission.a_iRewardValue * stage.a_fRewardRate;
                float rewardPerRun = reward / requiredRuns;

                Assert.InRange(rewardPerRun / stage.a_lGoldinfo, 0.2f, 0.6f);
            }
        }
    }

    /// <summary>
    /// Some daily missions ask for armour or weapons. The icon of such a mission tells the map which of them it is.
    /// </summary>
    [Theory]
    [InlineData("achieve_armor", true)]
    [InlineData("achieve_weapon", false)]
    [InlineData(null, false)] // No open mission asks for gear.
    public void A_stage_is_highlighted_if_an_open_daily_mission_asks_for_its_kind_of_gear(
        string? iconOfMission,
        bool isHighlighted
    )
    {
        const int stageWithArmour = 10200;
        var icon = game.Screen.AddItem<StageIcon>("Prefabs/UI/Stage/stage_icon", vParent: null)!;
        var node = new SceneObject("node").Add(new KQ_StageCtrl { a_iStageID = stageWithArmour });

        icon.Show(node, iconOfMission);

        Assert.Equal(isHighlighted, icon.m_vHint.Active);
    }

    /// <summary>
    /// In the level challenge, a hero has bonuses for some time. Only the largest unit of the remaining time is shown.
    /// </summary>
    [Theory]
    [InlineData(77 * 3600, "Ends in 3d")] // 77 hours are three days and five hours.
    [InlineData(20 * 3600 + 60, "Ends in 20h")] // 20 hours and one minute.
    [InlineData(30, "Ends in 30s")]
    public void The_level_challenge_says_that_it_ends_after_some_time_or_at_level_100(int seconds, string expectedTime)
    {
        Account.GetCharacterDB()!.a_vBuffCMD.AddBuff(LevelChallenge, seconds, iCool: 0);

        game.Screen.CreateChallengeLevelPopup()!.InitProcess(LevelChallenge);
        game.Picture("challenge");

        Assert.True(game.Shows(expectedTime));
        Assert.True(game.Shows("or when you reach level 100"));
    }

    /// <summary>In the level challenge, a hero has bonuses for some time, and gets rewards for new levels.</summary>
    [Fact]
    public void The_window_of_the_level_challenge_can_list_bonuses_and_rewards()
    {
        Account.GetCharacterDB()!.a_vBuffCMD.AddBuff(LevelChallenge, iDuration: 30, iCool: 0);
        var popup = game.Screen.CreateChallengeLevelPopup()!;
        popup.InitProcess(LevelChallenge);

        // Add a bonus of 15 % gold, and a reward of 1,200 odin.
        popup.CreateItem()!.ResetBuff(LevelChallenge, "text_key_buff_option_gold", fRate: 15);
        popup.CreateItem()!.ResetDATA(KQ_ResourceType.odin, 1200, iShopID: 0);
        game.Picture("challenge rewards");

        Assert.Contains("Adventure gold", game.Texts);
        Assert.True(game.Shows("15%"));
        Assert.True(game.Shows("1,200"));
    }

    private static IEnumerable<KQ_ChapterData> Chapters =>
        KQ_GlobalChartMGR.a_inst.GetRows<KQ_ChapterData>(KQ_ChartType.Chapter);

    private List<KQ_StageCtrl> NodesOf(KQ_ChapterData chapter) =>
        [.. game.Screen.AddDynamicUI(chapter.a_strStagesetPath)!.Find<KQ_StageBtnSetCtrl>()!.Nodes];
}
