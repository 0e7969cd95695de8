using static Orvane.Game.KQ_MercenaryGradeType;
using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the grades and titles of mercenaries. A grade depends on all points of a hero, or on the hero's rank in the
/// current week.
/// </summary>
public class MercenaryRecordTests : RecordTest
{
    public MercenaryRecordTests()
    {
        // The last grade has no points, because it is only for the first rank.
        Fill(
            KQ_ChartType.MercenaryGrade,
            "iID,iGradeType,strNameKey,iPointValue\n1,101,hand,10\n2,102,sellsword,300\n3,108,king,0"
        );

        // A rank of type 1 is exact. Type 0 means the best 50 % and so on.
        Fill(
            KQ_ChartType.WeekMercenaryGrade,
            """
            iID,btRankType,iValue,strNameKey
            1,1,1,first
            2,1,2,second
            3,0,50,
            4,0,10,
            5,2,50,
            6,0,120,
            """
        );
    }

    /// <summary>
    /// A hand needs 10 points and a sellsword 300. The highest grade, the king, is only for the first rank.
    /// </summary>
    [Theory]
    [InlineData(9, null)]
    [InlineData(10, "hand")]
    [InlineData(9999, "sellsword")]
    public void Points_alone_never_reach_the_mercenary_grades_reserved_for_ranks(int points, string? expectedGrade) =>
        Assert.Equal(expectedGrade, KQ_MercenaryGradeData.GetMercenaryGradeData(Selection, points)?.a_strGradeName);

    /// <summary>
    /// All grades in this table are of the kind "selection", so 9999 points of another kind bring none.
    /// </summary>
    [Fact]
    public void Each_kind_of_mercenaries_has_its_own_grades() =>
        Assert.Null(KQ_MercenaryGradeData.GetMercenaryGradeData(Command, 9999));

    /// <summary>
    /// Row 4 is for the best 10 %, and the rows 3 and 5 are for the best 50 %. Of two equal ranges, the later row
    /// counts. Row 6 is ignored, because its range is greater than 100 %.
    /// </summary>
    [Theory]
    [InlineData(0, 4)]
    [InlineData(10, 4)]
    [InlineData(10.5f, 5)]
    [InlineData(101, null)]
    public void A_weekly_mercenary_rank_gets_the_grade_of_the_narrowest_matching_range(
        float percentage,
        int? expectedRow
    ) =>
        Assert.Equal(
            expectedRow,
            KQ_WeekMercenaryGradeData.GetMercenaryGradeData(Selection, percentage, bRanking: false)?.a_iID
        );

    [Fact]
    public void A_mercenary_points_reply_keeps_melee_points_and_play_time()
    {
        var points = OwnHero().a_vMercenaryData;
        const string ofAnotherHero = "Slot Index=0;Serial No=1";
        Account.LoadMercenary(
            Rows("Slot Index=0;Serial No=77;Melee Point=3;Play Time=1.5;Command Point=9", ofAnotherHero)
        );

        // This reply contains neither melee points nor a play time, so the old ones stay.
        points.SaveMercenaryPoint(Rows("Mercenary Point=20;Week Command Point=4"));

        Assert.Equal(3, points.a_iMeleePoint);
        Assert.Equal(1.5f, points.a_fMiniGamePlayTime);
        Assert.Equal(20, points.a_iMercenaryPoint);
        Assert.Equal(4, points.a_iWeekCommandPoint);

        // The reply contains all other points, so a missing one is 0.
        Assert.Equal(0, points.a_iCommandPoint);
    }

    [Fact]
    public void Before_the_ranks_of_the_week_are_known_a_hero_has_no_title()
    {
        using var folder = UseFolderForOptions();

        // The player chooses the title of the first rank. The service has not sent the ranks yet, so nobody knows
        // whether the hero still has this one.
        Assert.Equal("", ChooseTitle(OwnHero(), WeeklyTitle(Selection_8)));
    }

    [Fact]
    public void A_weekly_title_follows_the_rank_and_is_lost_with_it()
    {
        using var folder = UseFolderForOptions();
        var hero = OwnHero();

        // The service has sent the ranks, and the player chooses the title of the first one.
        KQ_ResMGR.a_inst.a_bTitleSET = true;
        Assert.Equal("first", ChooseTitle(hero, WeeklyTitle(Selection_8)));

        // Now the hero has the second rank.
        hero.a_vMercenaryTitleDatas.Add(WeeklyTitle(Selection_7));
        Assert.Equal("second", CurrentTitle(hero));
        Assert.Equal(Selection_7, KQ_ResMGR.a_inst.a_eTitleMercenaryGradeType[0]);

        // Now the hero has no rank any more.
        hero.a_vMercenaryTitleDatas.Clear();
        Assert.Equal("", CurrentTitle(hero));
        Assert.Equal(KQ_MercenaryKindType.None, KQ_ResMGR.a_inst.a_eTitleMercenaryType[0]);
    }

    [Fact]
    public void A_hero_who_loses_a_total_rank_keeps_the_title_for_their_points()
    {
        using var folder = UseFolderForOptions();
        var hero = OwnHero();
        hero.a_vMercenaryData.a_iMercenaryPoint = 300;

        // The service has sent the ranks.
        KQ_ResMGR.a_inst.a_bTitleSET = true;

        // The title "king" is only for the first rank of all time.
        var titleOfRank = new KQ_MercenaryTitleData { a_eKindType = Selection, a_eGradeType = Selection_8 };
        Assert.Equal("king", ChooseTitle(hero, titleOfRank));

        // The hero has no rank any more, but 300 points are enough for this title.
        Assert.Equal("sellsword", CurrentTitle(hero));
        Assert.Equal(Selection_2, KQ_ResMGR.a_inst.a_eTitleMercenaryGradeType[0]);
    }

    [Fact]
    public void Choosing_the_same_title_again_changes_nothing()
    {
        using var folder = UseFolderForOptions();
        var hero = OwnHero();

        // The service has sent the ranks.
        KQ_ResMGR.a_inst.a_bTitleSET = true;

        // The method says whether the title has changed.
        bool hasChanged = true;
        hero.GetCurrentTitle(ref hasChanged, WeeklyTitle(Selection_8));
        Assert.True(hasChanged);

        hero.GetCurrentTitle(ref hasChanged, WeeklyTitle(Selection_8));

        Assert.False(hasChanged);
    }

    /// <summary>The chosen title is saved with the options of the game.</summary>
    private static TempFolder UseFolderForOptions()
    {
        var folder = new TempFolder();
        Device.Current.DataFolder = folder.Path;
        KQ_ResMGR.a_inst.SaveLocalConfig(0);
        return folder;
    }

    private static KQ_MercenaryTitleData WeeklyTitle(KQ_MercenaryGradeType grade) =>
        new()
        {
            a_eKindType = Selection,
            a_bWeek = true,
            a_eGradeType = grade,
        };

    private static string ChooseTitle(KQ_CharacterDB hero, KQ_MercenaryTitleData title)
    {
        bool hasChanged = true;
        return hero.GetCurrentTitle(ref hasChanged, title);
    }

    private static string CurrentTitle(KQ_CharacterDB hero)
    {
        bool hasChanged = true;
        return hero.GetCurrentTitle(ref hasChanged, vChosen: null);
    }
}
