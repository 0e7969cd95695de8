namespace Orvane.Service;

internal static class MercenaryCalls
{
    /// <summary>It never refuses a sound request: the game would offer to retry for ever.</summary>
    [Answers(KQ_API.kq_save_mercenary_point)]
    public static Reply SavePoints(WebCall call)
    {
        var (hero, kind) = (Hero.GetForUpdate(call), (KQ_MercenaryKindType)call.Byte("btMercenaryType"));
        int seen = Hires.Take(call.Db, hero.Account, kind, call.Int("iStageID"));
        int granted = Math.Clamp(call.Int("iSavePoint"), 0, seen);
        if (granted > 0)
            MercenaryPoints.Add(hero, kind, granted);
        return new Reply()
            .AddTable(MercenaryRecord.Of(hero).ToRow())
            .AddTable(new ReplyRow { ["Mercenary Type"] = kind, ["Current Point"] = granted });
    }

    [Answers(KQ_API.kq_load_mercenary_info)]
    public static Reply LoadInfo(WebCall call)
    {
        var (hero, kind) = (Hero.GetForRead(call), KindOf(call));
        var week = MercenaryPoints.Ranking(call.Db, call.World, kind, total: false);
        return new Reply(
            new ReplyRow
            {
                ["iWeekRank"] = RankIn(week, hero),
                ["fWeekPercent"] = MercenaryPoints.PercentOf(RankIn(week, hero), week.Count),
                ["iTotalRank"] = RankIn(MercenaryPoints.Ranking(call.Db, call.World, kind, total: true), hero),
                ["iRewardSecond"] = (int)(ResetSchedule.StartOfWeek(call.Now).AddDays(7) - call.Now).TotalSeconds,
            }
        ).AddTable(week.Take(1).Select(best => RowOf(call, best, "btRank"))).AddTable(WeeklyPoints(hero, kind));
    }

    [Answers(KQ_API.kq_ranking_mercenary)]
    public static Reply LoadRanking(WebCall call)
    {
        var (hero, kind, total) = (Hero.GetForRead(call), KindOf(call), call.Byte("btRankType") != 0);
        var ranking = MercenaryPoints.Ranking(call.Db, call.World, kind, total);
        var page = ranking.Skip((int)Math.Min(RankPage.Offset(call), ranking.Count)).Take(RankPage.Length);
        return new Reply(
            new ReplyRow
            {
                ["btMercenaryType"] = kind,
                ["btRankType"] = total,
                ["iRank"] = RankIn(ranking, hero),
                ["iSecond"] = RankPage.SecondsToHour(call.Now),
            }
        ).AddTable(page.Select(standing => RowOf(call, standing, "iRank"))).AddTable(WeeklyPoints(hero, kind));
    }

    private static KQ_MercenaryKindType KindOf(WebCall call) => (KQ_MercenaryKindType)call.Byte("btType");

    private static int RankIn(List<MercenaryStanding> ranking, Hero hero) =>
        ranking.Find(one => one.Hero == hero.Serial)?.Rank ?? 0;

    private static ReplyRow WeeklyPoints(Hero hero, KQ_MercenaryKindType kind) =>
        new() { ["iPoint"] = MercenaryPoints.Of(hero, kind).Week };

    private static ReplyRow RowOf(WebCall call, MercenaryStanding standing, string rankColumn) =>
        new()
        {
            [rankColumn] = standing.Rank,
            ["strNickName"] = standing.Nickname,
            ["btClassID"] = standing.ClassId,
            ["lEXP"] = standing.Experience,
            ["iMercenaryPoint"] = standing.Points,
            ["lCharNo"] = standing.Hero,
            ["btGameDB"] = call.World,
        };
}
