using static Orvane.Game.KQ_MercenaryGradeType;
using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Game.Tests;

public class MercenaryRecordTests : RecordTest
{
    public MercenaryRecordTests()
    {
        Fill(
            KQ_ChartType.MercenaryGrade,
            "iID,iGradeType,strNameKey,iPointValue\n1,101,hand,10\n2,102,sellsword,300\n3,108,king,0"
        );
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

    [Theory]
    [InlineData(9, null)]
    [InlineData(10, "hand")]
    [InlineData(9999, "sellsword")]
    public void Points_alone_never_reach_the_mercenary_grades_reserved_for_ranks(int points, string? name)
    {
        Assert.Equal(name, KQ_MercenaryGradeData.GetMercenaryGradeData(Selection, points)?.a_strGradeName);
        Assert.Null(KQ_MercenaryGradeData.GetMercenaryGradeData(Command, points));
    }

    [Theory]
    [InlineData(0, 4)]
    [InlineData(10, 4)]
    [InlineData(10.5f, 5)]
    [InlineData(101, null)]
    public void A_weekly_mercenary_rank_gets_the_grade_of_the_narrowest_matching_range(float place, int? row) =>
        Assert.Equal(row, KQ_WeekMercenaryGradeData.GetMercenaryGradeData(Selection, place, false)?.a_iID);

    [Fact]
    public void A_mercenary_points_reply_keeps_melee_points_and_play_time()
    {
        var hero = OwnHero();
        Account.LoadMercenary(
            Rows("Slot Index=0;Serial No=77;Melee Point=3;Play Time=1.5;Command Point=9", "Slot Index=0;Serial No=1")
        );

        var data = hero.a_vMercenaryData;
        data.SaveMercenaryPoint(Rows("Mercenary Point=20;Week Command Point=4"));

        Assert.Equal(20, data.a_iMercenaryPoint);
        Assert.Equal(0, data.a_iCommandPoint);
        Assert.Equal(4, data.a_iWeekCommandPoint);
        Assert.Equal(3, data.a_iMeleePoint);
        Assert.Equal(1.5f, data.a_fMiniGamePlayTime);
    }

    [Fact]
    public void The_title_follows_the_rank_and_falls_back_when_the_rank_is_lost()
    {
        using var folder = new TempFolder();
        Device.Current.DataFolder = folder.Path;
        var (hero, resources) = (OwnHero(), KQ_ResMGR.a_inst);
        resources.SaveLocalConfig(0);
        hero.a_vMercenaryData.a_iMercenaryPoint = 300;
        (string, bool) Title(KQ_MercenaryTitleData? chosen = null)
        {
            bool changed = true;
            return (hero.GetCurrentTitle(ref changed, chosen), changed);
        }

        var weekly = new KQ_MercenaryTitleData
        {
            a_eKindType = Selection,
            a_bWeek = true,
            a_eGradeType = Selection_8,
        };
        Assert.Equal(("", true), Title(weekly));
        resources.a_bTitleSET = true;
        Assert.Equal([("first", true), ("first", false)], [Title(weekly), Title(weekly)]);

        hero.a_vMercenaryTitleDatas.Add(
            new()
            {
                a_eKindType = Selection,
                a_bWeek = true,
                a_eGradeType = Selection_7,
            }
        );
        Assert.Equal((("second", true), Selection_7), (Title(), resources.a_eTitleMercenaryGradeType[0]));
        hero.a_vMercenaryTitleDatas.Clear();
        Assert.Equal((("", true), KQ_MercenaryKindType.None), (Title(), resources.a_eTitleMercenaryType[0]));

        Assert.Equal(("king", true), Title(new() { a_eKindType = Selection, a_eGradeType = Selection_8 }));
        Assert.Equal((("sellsword", true), Selection_2), (Title(), resources.a_eTitleMercenaryGradeType[0]));
    }
}
