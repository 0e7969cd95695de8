using static Orvane.Game.KQ_ChartType;
using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the indexes of the tables that are shipped empty. Every case loads the tables twice, like a second sign-in.
/// </summary>
public sealed class TableIndexTests : IDisposable
{
    private readonly TestClient client = new();

    public void Dispose() => client.Dispose();

    [Fact]
    public void Every_table_except_MonSpawn_creates_rows()
    {
        var tables = KQ_ChartFILE
            .a_vGlobalFILEs.Append(KQ_ChartFILE.OfLevel(""))
            .SelectMany(file => file.m_vChartTypes);

        Assert.Equal([MonSpawn], tables.Where(type => KQ_ChartData.CreateChartData(type) == null));
    }

    [Fact]
    public void Rows_are_indexed_by_key_in_table_order_and_arena_rewards_by_grade()
    {
        LoadTwice(
            (ArenaReward, ["iID=1 btLeague=2 btGrade=3", "iID=2 btLeague=1", "iID=3 btLeague=2 btGrade=1"]),
            (MeleeGrade, ["iID=5 btLeagueType=1", "iID=4 btLeagueType=1", "iID=3"]),
            (MiniGameIcon, ["iID=2 btIconType=5", "iID=1"]),
            (Mission, ["iID=7 btType=1", "iID=6 btType=1"]),
            (MissionCondition, ["iID=1 iMissionID=6", "iID=2 iMissionID=99"]),
            (Showoff, ["iID=9 btType=3 btKind=1", "iID=8 btType=3", "iID=7 btType=3 btKind=1"])
        );

        Assert.Equal([3, 1], Ids(KQ_1vs1ArenaRewardData.a_dicArenaWeeklyRewarDATA[KQ_ArenaLeagueType.Gold]));
        Assert.Equal([5, 4], Ids(KQ_MeleeGradeData.a_dicMeleeGradeData[KQ_ArenaLeagueType.Silver]));
        Assert.Equal([3], Ids(KQ_MeleeGradeData.a_dicMeleeGradeData[KQ_ArenaLeagueType.None]));
        Assert.Equal([2], Ids(KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.Pause]));
        Assert.Equal(
            [0, 1],
            KQ_MissionData.a_dicMissionData[(KQ_MissionType)1].Select(mission => mission.a_vCondition.Count)
        );
        Assert.Equal([9, 7], Ids(KQ_ShowoffData.m_vShowoffData[(SHOW_TYPE.Item, SHOW_KIND.Grade)]));
    }

    [Fact]
    public void Tutorial_steps_are_sorted_by_id_and_unknown_types_are_ignored()
    {
        LoadTwice(
            (Tutorial, ["iID=2 btType=1", "iID=1 btType=1", "iID=3 btType=9"]),
            (TutorialGroup, ["iID=10300 btType=8"])
        );

        var tutorials = KQ_TutorialMGR.a_inst;
        Assert.Equal([1, 2], Ids(tutorials.m_vDATA[(int)KQ_TutorialTYPE.Reinforce]!));
        Assert.Equal(8, tutorials.m_vDATA.Count(steps => steps == null));
        Assert.Equal([10300], Ids(tutorials.m_vGROUPs[(int)KQ_TutorialTYPE.Guild]!));
    }

    [Fact]
    public void Guild_rows_are_filed_by_id_by_position_and_by_symbol_part()
    {
        LoadTwice(
            (GuildBasic, ["iID=2 iData=5000"]),
            (GuildPosition, ["iID=1 btPositionCode=200 btCanMemberBan=1"]),
            (GuildSymbolColor, ["iID=4"]),
            (GuildTier, ["iID=2", "iID=1"])
        );

        Assert.Equal(5000, KQ_GuildChartDataMgr.m_dicBasicDATA[KQ_GuildBasicType.CreatePrice]);
        var deputy = KQ_GuildChartDataMgr.m_dicGuildPositionDATA[KQ_GuildMemberPositionType.subowner];
        Assert.Equal([0, 0, 1, 0], deputy.a_eAuthority.Select(right => (int)right));
        Assert.Equal(
            [0, 1, 0, 1],
            KQ_GuildChartDataMgr.m_dicSymbolDATA.OrderBy(part => part.Key).Select(part => part.Value.Count)
        );
        Assert.Equal([2, 1], Ids(KQ_GuildChartDataMgr.m_vGuildTierDATA));
    }

    [Fact]
    public void A_raid_helper_has_the_starting_skills_of_its_class_at_the_level_it_has_reached()
    {
        LoadTwice(
            (Class, ["iID=2"]),
            (Level, ["iID=1 lEXP=10", "iID=2 lEXP=10", "iID=3 lEXP=10"]),
            (Item, ["iID=50 btType=0"]),
            (
                CharSkill,
                [
                    "iID=1 iClass=2 IsLearning=1 iStatCount=1 btUseStat0=1",
                    "iID=2 iClass=2",
                    "iID=3 iClass=1 IsLearning=1",
                ]
            ),
            (
                CharSkillLevel,
                [.. Enumerable.Range(1, 3).Select(level => $"iID={level} iSkillID=1 iLevel={level} iNeedLevel={level}")]
            ),
            (RaidHelper, ["iID=2 lExp=15 iPart0=404 iPart2=50 btGrade0=1 btGrade2=5"])
        );

        var helper = Charts.GetData<KQ_RaidHelperData>(RaidHelper, 2)!;
        Assert.Equal([(1, 2)], helper.a_vSKILLs!.Select(skill => (skill.a_iID, skill.GetSkillLevel(0))));
        Assert.Equal(KQ_ItemGradeType.legend, Assert.Single(helper.a_vITEMs!).a_eGrade);
    }

    private static IEnumerable<int> Ids(IEnumerable<KQ_ChartData> rows) => rows.Select(row => row.a_iID);

    private static void LoadTwice(params (KQ_ChartType Type, string[] Rows)[] tables)
    {
        Load(tables);
        Load(tables);
    }
}
