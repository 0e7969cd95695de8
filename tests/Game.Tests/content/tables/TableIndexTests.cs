using static Orvane.Game.KQ_ChartType;
using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how the game finds rows by something else than their ID. Each test loads its tables twice, as a second player
/// who signs in does. No row may appear twice after that. One of the tables contains raid helpers, whom the game offers
/// as companions. The ID of their row is their class.
/// </summary>
public sealed class TableIndexTests : IDisposable
{
    private readonly TestClient client = new();

    public void Dispose() => client.Dispose();

    [Fact]
    public void Every_table_has_a_class_for_its_rows_except_for_MonSpawn_which_the_game_never_uses()
    {
        var globalTables = KQ_ChartFILE.a_vGlobalFILEs.SelectMany(file => file.m_vChartTypes);

        // All levels have the same tables, so the path does not matter.
        var tablesOfLevel = KQ_ChartFILE.OfLevel(strChartPath: "").m_vChartTypes;

        var withoutClass = globalTables.Concat(tablesOfLevel).Where(type => KQ_ChartData.CreateChartData(type) == null);
        Assert.Equal([MonSpawn], withoutClass);
    }

    [Fact]
    public void Arena_rewards_of_a_league_are_sorted_by_grade()
    {
        const int Gold = (int)KQ_ArenaLeagueType.Gold;
        const int Silver = (int)KQ_ArenaLeagueType.Silver;
        LoadTables(
            (
                ArenaReward,
                [
                    $"iID=1 btLeague={Gold} btGrade=3",
                    $"iID=2 btLeague={Silver} btGrade=2",
                    $"iID=3 btLeague={Gold} btGrade=1",
                ]
            )
        );

        var goldRewards = KQ_1vs1ArenaRewardData.a_dicArenaWeeklyRewarDATA[KQ_ArenaLeagueType.Gold];
        Assert.Equal([1, 3], goldRewards.Select(reward => (int)reward.a_btGrade));
    }

    [Fact]
    public void Melee_grades_of_a_league_stay_in_the_order_of_the_table()
    {
        const int Silver = (int)KQ_ArenaLeagueType.Silver;
        const int First = 5;
        const int Second = 4;
        LoadTables((MeleeGrade, [$"iID={First} btLeagueType={Silver}", $"iID={Second} btLeagueType={Silver}"]));

        // Players get the first grade for which they have enough points, so the order matters.
        Assert.Equal([First, Second], Ids(KQ_MeleeGradeData.a_dicMeleeGradeData[KQ_ArenaLeagueType.Silver]));
    }

    [Fact]
    public void A_melee_grade_without_a_league_belongs_to_the_league_None()
    {
        LoadTables((MeleeGrade, ["iID=3"]));

        Assert.Equal([3], Ids(KQ_MeleeGradeData.a_dicMeleeGradeData[KQ_ArenaLeagueType.None]));
    }

    [Fact]
    public void Icons_of_the_training_game_are_found_by_type()
    {
        const int PauseIcon = 2;
        const int OtherIcon = 1;
        const int Pause = (int)KQ_ItemIconType.Pause;
        LoadTables((MiniGameIcon, [$"iID={PauseIcon} btIconType={Pause}", $"iID={OtherIcon}"]));

        Assert.Equal([PauseIcon], Ids(KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.Pause]));
    }

    [Fact]
    public void A_mission_gets_its_conditions_from_another_table()
    {
        const int WithoutCondition = 7;
        const int WithCondition = 6;
        const int Missing = 99;
        const int Weekly = (int)KQ_MissionType.weekly;
        LoadTables(
            (Mission, [$"iID={WithoutCondition} btType={Weekly}", $"iID={WithCondition} btType={Weekly}"]),
            // The second condition is ignored, because its mission does not exist.
            (MissionCondition, [$"iID=1 iMissionID={WithCondition}", $"iID=2 iMissionID={Missing}"])
        );

        var missions = KQ_MissionData.a_dicMissionData[KQ_MissionType.weekly];
        Assert.Equal([WithoutCondition, WithCondition], Ids(missions));
        Assert.Empty(missions[0].a_vCondition);
        Assert.Single(missions[1].a_vCondition);
    }

    /// <summary>The chat announces special events, such as a player who has found an item of a high grade.</summary>
    [Fact]
    public void Announcements_are_found_by_type_and_kind()
    {
        const int Item = (int)SHOW_TYPE.Item;
        const int Grade = (int)SHOW_KIND.Grade;
        const int First = 9;
        const int OtherKind = 8;
        const int Second = 7;
        LoadTables(
            (
                Showoff,
                [
                    $"iID={First} btType={Item} btKind={Grade}",
                    $"iID={OtherKind} btType={Item}",
                    $"iID={Second} btType={Item} btKind={Grade}",
                ]
            )
        );

        Assert.Equal([First, Second], Ids(KQ_ShowoffData.m_vShowoffData[(SHOW_TYPE.Item, SHOW_KIND.Grade)]));
    }

    [Fact]
    public void The_steps_of_a_tutorial_are_sorted_by_id()
    {
        const int Reinforce = (int)KQ_TutorialTYPE.Reinforce;
        LoadTables((Tutorial, [$"iID=2 btType={Reinforce}", $"iID=1 btType={Reinforce}"]));

        Assert.Equal([1, 2], Ids(KQ_TutorialMGR.a_inst.m_vDATA[Reinforce]!));
    }

    [Fact]
    public void The_steps_of_an_unknown_tutorial_are_ignored()
    {
        // This number comes after the last tutorial.
        const int Unknown = (int)KQ_TutorialTYPE.Count;
        LoadTables((Tutorial, [$"iID=3 btType={Unknown}"]));

        Assert.All(KQ_TutorialMGR.a_inst.m_vDATA, steps => Assert.Null(steps));
    }

    /// <summary>The game offers a tutorial after certain stages.</summary>
    [Fact]
    public void The_stages_before_a_tutorial_are_found_by_the_type_of_the_tutorial()
    {
        const int Stage = 10300;
        const int Guild = (int)KQ_TutorialTYPE.Guild;
        LoadTables((TutorialGroup, [$"iID={Stage} btType={Guild}"]));

        Assert.Equal([Stage], Ids(KQ_TutorialMGR.a_inst.m_vGROUPs[Guild]!));
    }

    [Fact]
    public void Basic_values_of_guilds_are_found_by_their_id()
    {
        LoadTables((GuildBasic, [$"iID={(int)KQ_GuildBasicType.CreatePrice} iData=5000"]));

        Assert.Equal(5000, KQ_GuildChartDataMgr.m_dicBasicDATA[KQ_GuildBasicType.CreatePrice]);
    }

    [Fact]
    public void The_rights_of_a_guild_member_are_found_by_their_position()
    {
        const int Deputy = (int)KQ_GuildMemberPositionType.subowner;
        LoadTables((GuildPosition, [$"iID=1 btPositionCode={Deputy} btCanMemberBan=1"]));

        Assert.True(HasRight(KQ_GuildAuthorityType.Ban));
        Assert.False(HasRight(KQ_GuildAuthorityType.AccpetOrRefuse));
        Assert.False(HasRight(KQ_GuildAuthorityType.Position));
        Assert.False(HasRight(KQ_GuildAuthorityType.Setting));

        static bool HasRight(KQ_GuildAuthorityType right) =>
            KQ_GuildChartDataMgr.HasRight(KQ_GuildMemberPositionType.subowner, right);
    }

    [Fact]
    public void The_mark_and_the_frame_of_a_guild_symbol_share_one_table_of_colours()
    {
        const int Red = 4;
        LoadTables((GuildSymbolColor, [$"iID={Red}"]));

        var parts = KQ_GuildChartDataMgr.m_dicSymbolDATA;
        Assert.Equal([Red], Ids(parts[KQ_GuildSymbolPartType.Mark_color]));
        Assert.Equal([Red], Ids(parts[KQ_GuildSymbolPartType.Frame_color]));

        // The shapes are in other tables, which are empty.
        Assert.Empty(parts[KQ_GuildSymbolPartType.Mark]);
        Assert.Empty(parts[KQ_GuildSymbolPartType.Frame]);
    }

    [Fact]
    public void Guild_tiers_stay_in_the_order_of_the_table()
    {
        LoadTables((GuildTier, ["iID=2", "iID=1"]));

        // Guilds get the first tier that fits their honour, so the order matters.
        Assert.Equal([2, 1], Ids(KQ_GuildChartDataMgr.m_vGuildTierDATA));
    }

    [Fact]
    public void A_raid_helper_has_the_skills_that_its_class_has_from_the_start()
    {
        const int Saber = (int)KQ_ClassType.saber;
        const int StartingSkill = 1;
        const int LaterSkill = 2;
        const int SkillOfOtherClass = 3;
        LoadTables(
            (Class, ["iID=1", $"iID={Saber}"]),
            (
                CharSkill,
                [
                    // Heroes have only skills with IsLearning=1 from the start.
                    $"iID={StartingSkill} iClass={Saber} IsLearning=1",
                    $"iID={LaterSkill} iClass={Saber}",
                    $"iID={SkillOfOtherClass} iClass=1 IsLearning=1",
                ]
            ),
            (RaidHelper, [$"iID={Saber}"])
        );

        var helper = Charts.GetData<KQ_RaidHelperData>(RaidHelper, Saber)!;
        Assert.Equal(StartingSkill, Assert.Single(helper.a_vSKILLs!).a_iID);
    }

    [Fact]
    public void The_skills_of_a_raid_helper_grow_with_its_level()
    {
        const int Saber = (int)KQ_ClassType.saber;
        const int LevelOfHelper = 2;
        LoadTables(
            // Each level needs 10 experience. The helper has 15, and is therefore at level 2.
            (Level, ["iID=1 lEXP=10", "iID=2 lEXP=10", "iID=3 lEXP=10"]),
            (RaidHelper, [$"iID={Saber} lExp=15"]),
            (Class, [$"iID={Saber}"]),
            // The skill has one stat. The level of this stat can be as high as that of the helper.
            (CharSkill, [$"iID=1 iClass={Saber} IsLearning=1 iStatCount=1 btUseStat0=1"]),
            (
                CharSkillLevel,
                [
                    "iID=1 iSkillID=1 iLevel=1 iNeedLevel=1",
                    "iID=2 iSkillID=1 iLevel=2 iNeedLevel=2",
                    "iID=3 iSkillID=1 iLevel=3 iNeedLevel=3",
                ]
            )
        );

        var skill = Assert.Single(Charts.GetData<KQ_RaidHelperData>(RaidHelper, Saber)!.a_vSKILLs!);
        Assert.Equal(LevelOfHelper, skill.GetSkillLevel(iIndex: 0));
    }

    [Fact]
    public void A_raid_helper_has_only_items_that_exist()
    {
        const int Saber = (int)KQ_ClassType.saber;
        const int Existing = 50;
        const int Missing = 404;
        const int Legend = (int)KQ_ItemGradeType.legend;
        LoadTables(
            (Class, [$"iID={Saber}"]),
            (Level, ["iID=1 lEXP=10"]),
            (Item, [$"iID={Existing} btType=0"]),
            (RaidHelper, [$"iID={Saber} iPart0={Missing} btGrade0=1 iPart2={Existing} btGrade2={Legend}"])
        );

        // The grade shows that this is the existing item.
        var item = Assert.Single(Charts.GetData<KQ_RaidHelperData>(RaidHelper, Saber)!.a_vITEMs!);
        Assert.Equal(KQ_ItemGradeType.legend, item.a_eGrade);
    }

    private static IEnumerable<int> Ids(IEnumerable<KQ_ChartData> rows) => rows.Select(row => row.a_iID);

    /// <summary>Loads the tables twice. The second time must replace the rows, and not add them again.</summary>
    private static void LoadTables(params (KQ_ChartType Type, string[] Rows)[] tables)
    {
        Load(tables);
        Load(tables);
    }
}
