namespace Orvane.Service;

/// <summary>Web calls for mercenary points and their rankings.</summary>
internal static class MercenaryCalls
{
    /// <summary>
    /// Pays the mercenary points that a client reports, but not more than the rooms have counted. Too high a number is
    /// lowered instead of refused, because the client would repeat a refused request for ever.
    /// </summary>
    [Answers(KQ_API.kq_save_mercenary_point)]
    public static Reply SavePoints(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var kind = (KQ_MercenaryKindType)call.Byte("btMercenaryType");

        // The client reports all points when the run ends. Counted points that it leaves out are dropped.
        int countedPoints = Hires.ClaimPoints(call.Db, hero.Account, kind, call.Int("iStageID"));
        int paidPoints = Math.Clamp(call.Int("iSavePoint"), 0, countedPoints);
        if (paidPoints > 0)
            MercenaryPoints.Add(hero, kind, paidPoints);

        return new Reply()
            .AddTable(MercenaryRecord.Load(hero).ToRow())
            .AddTable(new ReplyRow { ["Mercenary Type"] = kind, ["Current Point"] = paidPoints });
    }

    /// <summary>
    /// Returns a hero's ranks in one kind of mercenary points, and the leader of this week. Players earn selection
    /// points when they help others as mercenaries, and command points when mercenaries help them.
    /// </summary>
    [Answers(KQ_API.kq_load_mercenary_info)]
    public static Reply LoadInfo(WebCall call)
    {
        var hero = Hero.GetForRead(call);
        var kind = KindOf(call);
        var weeklyRanking = MercenaryPoints.GetRanking(call.Db, call.World, kind, ofAllTime: false);
        var totalRanking = MercenaryPoints.GetRanking(call.Db, call.World, kind, ofAllTime: true);
        int weeklyRank = RankIn(weeklyRanking, hero);
        var nextReset = ResetSchedule.StartOfWeek(call.Now).AddDays(7);

        var head = new ReplyRow
        {
            ["iWeekRank"] = weeklyRank,
            ["fWeekPercent"] = MercenaryPoints.PercentOf(weeklyRank, weeklyRanking.Count),
            ["iTotalRank"] = RankIn(totalRanking, hero),
            ["iRewardSecond"] = (int)(nextReset - call.Now).TotalSeconds,
        };

        // This table has one row, or none while nobody has points.
        var leaderTable = weeklyRanking.Take(1).Select(leader => CreateRow(call, leader, rankColumn: "btRank"));
        return new Reply(head).AddTable(leaderTable).AddTable(WeeklyPointsOf(hero, kind));
    }

    /// <summary>
    /// Returns one page of the ranking by one kind of mercenary points, either of this week or of all time, and the
    /// hero's own rank.
    /// </summary>
    [Answers(KQ_API.kq_ranking_mercenary)]
    public static Reply LoadRanking(WebCall call)
    {
        var hero = Hero.GetForRead(call);
        var kind = KindOf(call);
        bool ofAllTime = call.Byte("btRankType") != 0;
        var ranking = MercenaryPoints.GetRanking(call.Db, call.World, kind, ofAllTime);

        var head = new ReplyRow
        {
            ["btMercenaryType"] = kind,
            ["btRankType"] = ofAllTime,
            ["iRank"] = RankIn(ranking, hero),

            // The client loads the ranking again at the next full hour.
            ["iSecond"] = RankPage.SecondsToNextHour(call.Now),
        };
        int firstIndex = (int)Math.Min(RankPage.Offset(call), ranking.Count);
        var page = ranking.Skip(firstIndex).Take(RankPage.Length);
        return new Reply(head)
            .AddTable(page.Select(standing => CreateRow(call, standing, rankColumn: "iRank")))
            .AddTable(WeeklyPointsOf(hero, kind));
    }

    private static KQ_MercenaryKindType KindOf(WebCall call) => (KQ_MercenaryKindType)call.Byte("btType");

    /// <summary>Returns the hero's rank from 1, or 0 if the hero has no points.</summary>
    private static int RankIn(List<MercenaryStanding> ranking, Hero hero) =>
        ranking.Find(standing => standing.Hero == hero.Serial)?.Rank ?? 0;

    private static ReplyRow WeeklyPointsOf(Hero hero, KQ_MercenaryKindType kind) =>
        new() { ["iPoint"] = MercenaryPoints.Load(hero, kind).Week };

    private static ReplyRow CreateRow(WebCall call, MercenaryStanding standing, string rankColumn) =>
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
