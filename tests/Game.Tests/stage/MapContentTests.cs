namespace Orvane.Game.Tests;

public sealed class MapContentTests : IDisposable
{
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

    [Fact]
    public void Every_chapter_map_has_one_node_per_stage_without_overlaps()
    {
        var free = Rect.Between(new Vector2(-600, -240), new Vector2(600, 100));
        foreach (var chapter in KQ_GlobalChartMGR.a_inst.GetRows<KQ_ChapterData>(KQ_ChartType.Chapter))
        {
            var nodes = game.Screen.AddDynamicUI(chapter.a_strStagesetPath)!.Find<KQ_StageBtnSetCtrl>()!.Nodes.ToList();
            var places = nodes.ConvertAll(node => node.Owner.LocalPosition.AsVector2());

            Assert.Equal(
                Stages.Where(stage => stage.a_iChapter == chapter.a_iID).Select(stage => stage.a_iID),
                nodes.Select(n => n.a_iStageID)
            );
            Assert.All(places, place => Assert.True(free.Contains(place)));
            Assert.All(places, place => Assert.Single(places, other => Vector2.Distance(place, other) < 90));
        }
    }

    [Fact]
    public void A_stage_icon_shows_the_kind_of_gear_that_drops_there() =>
        Assert.All(Stages, stage => Assert.Equal(stage.a_strTabIcon, KQ_StagePrepareCtrl.PictureOfDrops(stage)));

    /// <summary>
    /// The ending of a Korean sentence shows the speaker's tone: friendly, soldierly, commanding or fatherly.
    /// </summary>
    [Theory]
    [InlineData("npc_002 npc_003 npc_portrait_04", "[요죠]")]
    [InlineData("npc_001 npc_portrait_06", "(오|소|[거자시]요)")]
    [InlineData("npc_005 npc_portrait_01", "[다라]")]
    [InlineData("npc_004 npc_portrait_05", "[네게지세군야어]")]
    public void The_Korean_lines_of_stage_guides_match_the_tone_of_their_portraits(string portraits, string ending)
    {
        Localization.Language = "한국어";
        var tales = Stages
            .Where(stage => portraits.Split(' ').Contains(stage.a_strNPCSprite))
            .Select(stage => Localization.Get(stage.a_strNPCTalkKey))
            .ToList();
        Assert.NotEmpty(tales);
        Assert.All(tales, tale => Assert.Matches($"{ending}[.!?]", tale));
    }

    [Fact]
    public void Exploration_missions_pay_a_fair_share_of_the_stage_gold_in_every_chapter()
    {
        var missions = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission)
            .Where(mission => mission.a_eMissionType == KQ_MissionType.advloop)
            .ToList();
        Assert.All(Stages, stage =>
            Assert.All(missions, mission =>
                Assert.InRange(
                    stage.a_fRewardRate * mission.a_iRewardValue / mission.a_iGoal / stage.a_lGoldinfo,
                    0.2f,
                    0.6f
                )
            )
        );
    }

    [Fact]
    public void Stages_that_serve_an_open_daily_mission_are_highlighted()
    {
        var icon = game.Screen.AddItem<StageIcon>("Prefabs/UI/Stage/stage_icon", null)!;
        var node = new SceneObject("node").Add(new KQ_StageCtrl { a_iStageID = 10200 });
        foreach (var (wanted, hinted) in new[] { ("achieve_armor", true), ("achieve_weapon", false), (null, false) })
        {
            icon.Show(node, wanted);
            Assert.Equal(hinted, icon.m_vHint.Active);
        }
    }

    [Theory]
    [InlineData(77 * 3600, "Ends in 3d")]
    [InlineData(20 * 3600 + 60, "Ends in 20h")]
    [InlineData(30, "Ends in 30s")]
    public void The_level_challenge_shows_its_remaining_time_in_the_largest_unit(int seconds, string time)
    {
        Account.GetCharacterDB()!.a_vBuffCMD.AddBuff((int)KQ_BuffID.ChallengeLevel100, seconds, 0);
        var popup = game.Screen.CreateChallengeLevelPopup()!;
        popup.InitProcess((int)KQ_BuffID.ChallengeLevel100);
        popup.CreateItem()!.ResetBuff((int)KQ_BuffID.ChallengeLevel100, "text_key_buff_option_gold", 15);
        popup.CreateItem()!.ResetDATA(KQ_ResourceType.odin, 1200, 0);
        game.Picture("challenge");

        Assert.All([time, "or when you reach level 100", "15%", "1,200"], text => Assert.True(game.Shows(text), text));
        Assert.Contains("Adventure gold", game.Texts);
    }
}
