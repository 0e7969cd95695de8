using static Orvane.Game.KQ_ChartType;
using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how the game finds rows by something else than their ID. Each test loads its tables twice, as a second player
/// who signs in does. No row may appear twice after that.
/// </summary>
public sealed class TableIndexTests : IDisposable
{
    private readonly TestClient client = new();

    public void Dispose() => client.Dispose();

    [Fact]
    public void Every_table_except_MonSpawn_has_a_class_for_its_rows()
    {
        // These are all tables of the game, and those of a level, which are the same for each path. The game never uses
        // the table MonSpawn, so it needs no class.
        var tables = KQ_ChartFILE
            .a_vGlobalFILEs.Append(KQ_ChartFILE.OfLevel(strChartPath: ""))
            .SelectMany(file => file.m_vChartTypes);

        Assert.Equal([MonSpawn], tables.Where(type => KQ_ChartData.CreateChartData(type) == null));
    }

    [Fact]
    public void Arena_rewards_of_a_league_are_sorted_by_grade()
    {
        const int Gold = (int)KQ_ArenaLeagueType.Gold;
        const int Silver = (int)KQ_ArenaLeagueType.Silver;
        LoadTwiceToFindDuplicates(
            (
                ArenaReward,
                [$"iID=1 btLeague={Gold} btGrade=3", $"iID=2 btLeague={Silver}", $"iID=3 btLeague={Gold} btGrade=1"]
            )
        );

        Assert.Equal([3, 1], Ids(KQ_1vs1ArenaRewardData.a_dicArenaWeeklyRewarDATA[KQ_ArenaLeagueType.Gold]));
    }

    [Fact]
    public void Melee_grades_of_a_league_stay_in_the_order_of_the_table()
    {
        const int Silver = (int)KQ_ArenaLeagueType.Silver;
        LoadTwiceToFindDuplicates(
            (MeleeGrade, [$"iID=5 btLeagueType={Silver}", $"iID=4 btLeagueType={Silver}", "iID=3"])
        );

        Assert.Equal([5, 4], Ids(KQ_MeleeGradeData.a_dicMeleeGradeData[KQ_ArenaLeagueType.Silver]));

        // The last row names no league.
        Assert.Equal([3], Ids(KQ_MeleeGradeData.a_dicMeleeGradeData[KQ_ArenaLeagueType.None]));
    }

    [Fact]
    public void Icons_of_the_training_game_are_found_by_type()
    {
        LoadTwiceToFindDuplicates((MiniGameIcon, [$"iID=2 btIconType={(int)KQ_ItemIconType.Pause}", "iID=1"]));

        Assert.Equal([2], Ids(KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.Pause]));
    }

    [Fact]
    public void A_mission_has_the_conditions_that_name_it()
    {
        const int WithoutCondition = 7;
        const int WithCondition = 6;
        const int Missing = 99;
        LoadTwiceToFindDuplicates(
            (Mission, [$"iID={WithoutCondition} btType=1", $"iID={WithCondition} btType=1"]),
            (MissionCondition, [$"iID=1 iMissionID={WithCondition}", $"iID=2 iMissionID={Missing}"])
        );

        // The condition of the missing mission is ignored.
        var missions = KQ_MissionData.a_dicMissionData[(KQ_MissionType)1];
        Assert.Equal([WithoutCondition, WithCondition], Ids(missions));
        Assert.Empty(missions[0].a_vCondition);
        Assert.Single(missions[1].a_vCondition);
    }

    [Fact]
    public void Announcements_are_found_by_type_and_kind()
    {
        const int Item = (int)SHOW_TYPE.Item;
        const int Grade = (int)SHOW_KIND.Grade;
        LoadTwiceToFindDuplicates(
            (
                Showoff,
                [$"iID=9 btType={Item} btKind={Grade}", $"iID=8 btType={Item}", $"iID=7 btType={Item} btKind={Grade}"]
            )
        );

        Assert.Equal([9, 7], Ids(KQ_ShowoffData.m_vShowoffData[(SHOW_TYPE.Item, SHOW_KIND.Grade)]));
    }

    [Fact]
    public void Steps_of_a_tutorial_are_sorted_by_id_and_those_of_unknown_tutorials_are_ignored()
    {
        const int Reinforce = (int)KQ_TutorialTYPE.Reinforce;
        const int Unknown = 9;
        LoadTwiceToFindDuplicates(
            (Tutorial, [$"iID=2 btType={Reinforce}", $"iID=1 btType={Reinforce}", $"iID=3 btType={Unknown}"])
        );

        var stepsOfTutorials = KQ_TutorialMGR.a_inst.m_vDATA;
        Assert.Equal([1, 2], Ids(stepsOfTutorials[Reinforce]!));

        // No other tutorial has steps.
        Assert.Single(stepsOfTutorials, steps => steps != null);
    }

    [Fact]
    public void Groups_of_a_tutorial_are_found_by_its_type()
    {
        const int Guild = (int)KQ_TutorialTYPE.Guild;
        LoadTwiceToFindDuplicates((TutorialGroup, [$"iID=10300 btType={Guild}"]));

        Assert.Equal([10300], Ids(KQ_TutorialMGR.a_inst.m_vGROUPs[Guild]!));
    }

    [Fact]
    public void Basic_values_of_guilds_are_found_by_their_id()
    {
        LoadTwiceToFindDuplicates((GuildBasic, [$"iID={(int)KQ_GuildBasicType.CreatePrice} iData=5000"]));

        Assert.Equal(5000, KQ_GuildChartDataMgr.m_dicBasicDATA[KQ_GuildBasicType.CreatePrice]);
    }

    [Fact]
    public void The_rights_of_a_guild_member_are_found_by_their_position()
    {
        const int Deputy = (int)KQ_GuildMemberPositionType.subowner;
        LoadTwiceToFindDuplicates((GuildPosition, [$"iID=1 btPositionCode={Deputy} btCanMemberBan=1"]));

        Assert.True(HasRight(KQ_GuildAuthorityType.Ban));
        Assert.False(HasRight(KQ_GuildAuthorityType.AccpetOrRefuse));
        Assert.False(HasRight(KQ_GuildAuthorityType.Position));
        Assert.False(HasRight(KQ_GuildAuthorityType.Setting));

        static bool HasRight(KQ_GuildAuthorityType right) =>
            KQ_GuildChartDataMgr.HasRight(KQ_GuildMemberPositionType.subowner, right);
    }

    [Fact]
    public void A_guild_symbol_uses_the_same_colours_for_its_mark_and_its_frame()
    {
        LoadTwiceToFindDuplicates((GuildSymbolColor, ["iID=4"]));

        Assert.Equal([4], Ids(KQ_GuildChartDataMgr.m_dicSymbolDATA[KQ_GuildSymbolPartType.Mark_color]));
        Assert.Equal([4], Ids(KQ_GuildChartDataMgr.m_dicSymbolDATA[KQ_GuildSymbolPartType.Frame_color]));
        Assert.Empty(KQ_GuildChartDataMgr.m_dicSymbolDATA[KQ_GuildSymbolPartType.Mark]);
        Assert.Empty(KQ_GuildChartDataMgr.m_dicSymbolDATA[KQ_GuildSymbolPartType.Frame]);
    }

    [Fact]
    public void Guild_tiers_stay_in_the_order_of_the_table()
    {
        LoadTwiceToFindDuplicates((GuildTier, ["iID=2", "iID=1"]));

        Assert.Equal([2, 1], Ids(KQ_GuildChartDataMgr.m_vGuildTierDATA));
    }

    /// <summary>The game offers helpers as companions for raids. The ID of their row is their class.</summary>
    [Fact]
    public void A_raid_helper_has_the_starting_skills_of_its_class_at_the_level_it_has_reached()
    {
        const int Saber = (int)KQ_ClassType.saber;
        const int StartingSkill = 1;

        // Heroes have only skills with IsLearning=1 from the start.
        string laterSkill = $"iID=2 iClass={Saber}";
        string skillOfOtherClass = "iID=3 iClass=1 IsLearning=1";
        LoadTwiceToFindDuplicates(
            (Class, [$"iID={Saber}"]),
            (
                CharSkill,
                [
                    $"iID={StartingSkill} iClass={Saber} IsLearning=1 iStatCount=1 btUseStat0=1",
                    laterSkill,
                    skillOfOtherClass,
                ]
            ),
            // The skill grows with each level of the hero.
            (
                CharSkillLevel,
                [
                    $"iID=1 iSkillID={StartingSkill} iLevel=1 iNeedLevel=1",
                    $"iID=2 iSkillID={StartingSkill} iLevel=2 iNeedLevel=2",
                    $"iID=3 iSkillID={StartingSkill} iLevel=3 iNeedLevel=3",
                ]
            ),
            // Each level needs 10 experience, so the helper is at level 2.
            (Level, ["iID=1 lEXP=10", "iID=2 lEXP=10", "iID=3 lEXP=10"]),
            (RaidHelper, [$"iID={Saber} lExp=15"])
        );

        var skill = Assert.Single(Charts.GetData<KQ_RaidHelperData>(RaidHelper, Saber)!.a_vSKILLs!);
        Assert.Equal(StartingSkill, skill.a_iID);
        Assert.Equal(2, skill.GetSkillLevel(0));
    }

    /// <summary>The game offers helpers as companions for raids. The ID of their row is their class.</summary>
    [Fact]
    public void A_raid_helper_has_the_items_of_its_row_that_exist()
    {
        const int Existing = 50;
        const int Missing = 404;
        const int Legend = (int)KQ_ItemGradeType.legend;
        LoadTwiceToFindDuplicates(
            (Class, ["iID=2"]),
            (Level, ["iID=1 lEXP=10"]),
            (Item, [$"iID={Existing} btType=0"]),
            (RaidHelper, [$"iID=2 iPart0={Missing} iPart2={Existing} btGrade0=1 btGrade2={Legend}"])
        );

        // The other item is missing, so its grade is ignored.
        var item = Assert.Single(Charts.GetData<KQ_RaidHelperData>(RaidHelper, 2)!.a_vITEMs!);
        Assert.Equal(KQ_ItemGradeType.legend, item.a_eGrade);
    }

    private static IEnumerable<int> Ids(IEnumerable<KQ_ChartData> rows) => rows.Select(row => row.a_iID);

    private static void LoadTwiceToFindDuplicates(params (KQ_ChartType Type, string[] Rows)[] tables)
    {
        Load(tables);
        Load(tables);
    }
}
