using static Orvane.Game.KQ_MercenaryGradeType;
using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the grades and titles of mercenaries. A grade depends on all points of a hero, or on the hero's rank in the
/// current week.
/// </summary>
public class MercenaryRecordTests : RecordTest
{
    private const string RowOfOwnHero = "Slot Index=0;Serial No=77";

    // The grades of the first two ranks.
    private const KQ_MercenaryGradeType FirstRank = Selection_8;
    private const KQ_MercenaryGradeType SecondRank = Selection_7;

    private const KQ_MercenaryGradeType Sellsword = Selection_2;

    public MercenaryRecordTests()
    {
        // The last grade has no points, because it is only for the first rank.
        ReplaceTable(
            KQ_ChartType.MercenaryGrade,
            "iID,iGradeType,strNameKey,iPointValue\n1,101,hand,10\n2,102,sellsword,300\n3,108,king,0"
        );

        // A rank of type 1 is exact. Type 0 means the best 50 % and so on.
        ReplaceTable(
            KQ_ChartType.WeekMercenaryGrade,
            """
            iID,btRankType,iValue,strNameKey
            1,1,1,first
            2,1,2,second
            3,0,50,best50Earlier
            4,0,10,best10
            5,2,50,best50Later
            6,0,120,best120
            """
        );
    }

    private static KQ_MercenaryKindType KindOfSavedTitle => KQ_ResMGR.a_inst.a_eTitleMercenaryType[0];

    private static KQ_MercenaryGradeType GradeOfSavedTitle => KQ_ResMGR.a_inst.a_eTitleMercenaryGradeType[0];

    /// <summary>The grades are "hand" for 10 points, "sellsword" for 300, and "king" for the first rank.</summary>
    [Theory]
    [InlineData(9, null)]
    [InlineData(10, "hand")]
    [InlineData(9999, "sellsword")]
    public void Mercenary_grades_depend_on_points_but_the_last_one_is_only_for_the_first_rank(
        int points,
        string? expectedGrade
    ) => Assert.Equal(expectedGrade, KQ_MercenaryGradeData.GetMercenaryGradeData(Selection, points)?.a_strGradeName);

    /// <summary>Mercenaries have two kinds of points. Here, only the kind "selection" has any grades.</summary>
    [Fact]
    public void Points_of_one_kind_bring_no_mercenary_grade_of_another_kind()
    {
        const int enoughForAnyGrade = 9999;

        Assert.NotNull(KQ_MercenaryGradeData.GetMercenaryGradeData(Selection, enoughForAnyGrade));
        Assert.Null(KQ_MercenaryGradeData.GetMercenaryGradeData(Command, enoughForAnyGrade));
    }

    /// <summary>
    /// The table has a grade for the best 10 % of the week, and two for the best 50 %, of which the later one counts.
    /// </summary>
    [Theory]
    [InlineData(0, "best10")]
    [InlineData(10, "best10")]
    [InlineData(10.5f, "best50Later")] // Not among the best 10 % any more.
    [InlineData(101, null)] // By mistake, the table also has a grade for the best 120 %. It is ignored.
    public void Mercenaries_get_the_best_weekly_grade_whose_percentage_they_reach(
        float percentage,
        string? expectedGrade
    )
    {
        var grade = KQ_WeekMercenaryGradeData.GetMercenaryGradeData(Selection, percentage, bRanking: false);

        Assert.Equal(expectedGrade, grade?.a_strRankTitleKEY);
    }

    [Fact]
    public void A_hero_does_not_get_the_mercenary_points_of_another_hero()
    {
        const string rowOfOtherHero = "Slot Index=0;Serial No=1";
        var points = CreateOwnHero().a_vMercenaryData;

        Account.LoadMercenary(Rows($"{RowOfOwnHero};Melee Point=3", $"{rowOfOtherHero};Melee Point=5"));

        Assert.Equal(3, points.a_iMeleePoint);
    }

    /// <summary>A reply with new mercenary points never contains the melee points and the play time.</summary>
    [Fact]
    public void A_reply_with_new_mercenary_points_does_not_change_melee_points_and_play_time()
    {
        var points = CreateOwnHero().a_vMercenaryData;
        Account.LoadMercenary(Rows($"{RowOfOwnHero};Melee Point=3;Play Time=1.5;Command Point=9"));

        points.SaveMercenaryPoint(Rows("Mercenary Point=20;Week Command Point=4"));

        Assert.Equal(3, points.a_iMeleePoint);
        Assert.Equal(1.5f, points.a_fMiniGamePlayTime);

        // All other points are replaced. A number that is missing in the reply is 0.
        Assert.Equal(20, points.a_iMercenaryPoint);
        Assert.Equal(4, points.a_iWeekCommandPoint);
        Assert.Equal(0, points.a_iCommandPoint);
    }

    /// <summary>
    /// A title belongs to a rank. Without the ranks, the game does not know whether the hero still has it.
    /// </summary>
    [Fact]
    public void A_hero_has_no_title_before_the_service_has_sent_the_ranks()
    {
        using var folder = UseFolderForSavedTitle();
        var hero = CreateOwnHero();

        string shownTitle = ChooseTitle(hero, WeeklyTitle(FirstRank));

        Assert.Equal("", shownTitle);
    }

    /// <summary>The game saves the present title, so that the hero has it again after the next start.</summary>
    [Fact]
    public void A_weekly_title_changes_with_the_rank_and_is_lost_with_it()
    {
        using var folder = UseFolderForSavedTitle();
        var hero = CreateOwnHero();
        NoteThatRanksHaveArrived();
        Assert.Equal("first", ChooseTitle(hero, WeeklyTitle(FirstRank)));

        // In the next week, the hero has the second rank.
        hero.a_vMercenaryTitleDatas.Add(WeeklyTitle(SecondRank));
        Assert.Equal("second", GetCurrentTitle(hero));
        Assert.Equal(SecondRank, GradeOfSavedTitle);

        // After that, the hero has no rank any more.
        hero.a_vMercenaryTitleDatas.Clear();
        Assert.Equal("", GetCurrentTitle(hero));
        Assert.Equal(KQ_MercenaryKindType.None, KindOfSavedTitle);
    }

    /// <summary>The title "king" is for the first rank of all time, and "sellsword" is for 300 points.</summary>
    [Fact]
    public void A_hero_who_loses_a_rank_of_all_time_gets_the_title_for_their_points()
    {
        using var folder = UseFolderForSavedTitle();
        var hero = CreateOwnHero();
        hero.a_vMercenaryData.a_iMercenaryPoint = 300;
        NoteThatRanksHaveArrived();
        var titleOfRank = new KQ_MercenaryTitleData { a_eKindType = Selection, a_eGradeType = FirstRank };
        hero.a_vMercenaryTitleDatas.Add(titleOfRank);
        Assert.Equal("king", ChooseTitle(hero, titleOfRank));

        // Another hero has more points now.
        hero.a_vMercenaryTitleDatas.Clear();

        Assert.Equal("sellsword", GetCurrentTitle(hero));
        Assert.Equal(Sellsword, GradeOfSavedTitle);
    }

    /// <summary>The game tells the other players in town only about a new title.</summary>
    [Fact]
    public void Choosing_the_same_title_again_does_not_count_as_a_new_title()
    {
        using var folder = UseFolderForSavedTitle();
        var hero = CreateOwnHero();
        NoteThatRanksHaveArrived();

        ChooseTitle(hero, WeeklyTitle(FirstRank), out bool isNewAtFirst);
        ChooseTitle(hero, WeeklyTitle(FirstRank), out bool isNewAgain);

        Assert.True(isNewAtFirst);
        Assert.False(isNewAgain);
    }

    /// <summary>The chosen title is saved with the options of the game.</summary>
    private static TempFolder UseFolderForSavedTitle()
    {
        var folder = new TempFolder();
        Device.Current.DataFolder = folder.Path;
        KQ_ResMGR.a_inst.SaveLocalConfig(0);
        return folder;
    }

    private static void NoteThatRanksHaveArrived() => KQ_ResMGR.a_inst.a_bTitleSET = true;

    private static KQ_MercenaryTitleData WeeklyTitle(KQ_MercenaryGradeType grade) =>
        new()
        {
            a_eKindType = Selection,
            a_bWeek = true,
            a_eGradeType = grade,
        };

    /// <summary>Returns the title that the game then shows above the hero.</summary>
    private static string ChooseTitle(KQ_CharacterDB hero, KQ_MercenaryTitleData title) =>
        ChooseTitle(hero, title, out _);

    private static string ChooseTitle(KQ_CharacterDB hero, KQ_MercenaryTitleData title, out bool isNew)
    {
        isNew = true;
        return hero.GetCurrentTitle(ref isNew, title);
    }

    private static string GetCurrentTitle(KQ_CharacterDB hero)
    {
        bool hasChanged = true;
        return hero.GetCurrentTitle(ref hasChanged, vChosen: null);
    }
}
