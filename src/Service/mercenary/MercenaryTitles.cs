namespace Orvane.Service;

/// <summary>The titles that heroes get for their mercenary points and ranks.</summary>
internal static class MercenaryTitles
{
    /// <summary>
    /// Number of the first total ranking in the message to the client, which numbers the two weekly rankings first.
    /// </summary>
    private const int FirstTotalRanking = 2;

    public static void SendToAllPlayers(LocalService service)
    {
        foreach (var member in service.RoomServer.Members.Where(member => member.Room.Key.Type == GROUP_TYPE.GAME_ROOM))
            SendRanks(member);
    }

    /// <summary>True if the player's current hero has earned the title with this text key.</summary>
    public static bool HasTitle(RoomMember member, string titleKey)
    {
        if (titleKey == "")
            return false;

        var hero = Hero.FindCurrent(member.Service, member.Account);
        return hero != null
            && MercenaryPoints.Kinds.Any(kind => GetTitleKeys(hero, member.Pass.World, kind).Contains(titleKey));
    }

    [EventListener]
    private static void SendOnArrivalInTown(RoomMemberJoined joined)
    {
        if (Hires.IsTown(joined.Member.Room))
            SendRanks(joined.Member);
    }

    /// <summary>
    /// Sends the ranks by mercenary points that give the player's heroes a title. The message is also sent when there
    /// are none, because the client shows no titles at all before it.
    /// </summary>
    private static void SendRanks(RoomMember member)
    {
        var message = new CS_MERCENARYRANK_ACK();
        foreach (var hero in Hero.GetAll(member.Service, member.Account))
        {
            foreach (var kind in MercenaryPoints.Kinds)
            {
                var (total, _, lastWeeklyRank) = MercenaryPoints.Load(hero, kind);
                int totalRank = TitledTotalRankOf(hero, member.Pass.World, kind, total);

                // The client numbers the rankings: first those of last week, one for each kind, then those of all time.
                // AddRank leaves out the rank 0, which gives no title.
                AddRank(message, hero, ranking: (int)kind, lastWeeklyRank);
                AddRank(message, hero, ranking: FirstTotalRanking + (int)kind, totalRank);
            }
        }

        member.Connection.Send(message);
    }

    private static void AddRank(CS_MERCENARYRANK_ACK message, Hero hero, int ranking, int rank)
    {
        if (rank == 0)
            return;

        message.btClass.Add((byte)(hero.Slot + 1));
        message.btType.Add((byte)ranking);
        message.iRank.Add(rank);
    }

    /// <summary>
    /// Returns the hero's rank among the points of all time, or 0 if it gives no title. For a title, the hero must have
    /// reached the highest grade that needs only points, and be one of the first three.
    /// </summary>
    private static int TitledTotalRankOf(Hero hero, int world, KQ_MercenaryKindType kind, int totalPoints)
    {
        bool hasHighestGradeByPoints =
            KQ_MercenaryGradeData.GetMercenaryGradeData(kind, totalPoints) is { a_bIsLastByPoints: true };
        if (!hasHighestGradeByPoints)
            return 0;

        return MercenaryPoints
            .GetRanking(hero.Service.Db, world, kind, ofAllTime: true)
            .Take(KQ_MercenaryGradeData.TitledRanks)
            .FirstOrDefault(standing => standing.Hero == hero.Serial)
            ?.Rank
            ?? 0;
    }

    /// <summary>
    /// Returns the text keys of all titles that a hero has earned with one kind of mercenary points: for the rank of
    /// last week, for the points, and for the rank by all points. The last two kinds of titles share a table.
    /// </summary>
    private static IEnumerable<string> GetTitleKeys(Hero hero, int world, KQ_MercenaryKindType kind)
    {
        var (total, _, lastWeeklyRank) = MercenaryPoints.Load(hero, kind);
        string? weeklyTitle = KQ_WeekMercenaryGradeData.GetMercenaryGradeData(kind, lastWeeklyRank)?.a_strRankTitleKEY;
        if (weeklyTitle != null)
            yield return weeklyTitle;

        var gradesByPoints = KQ_MercenaryGradeData.a_dicMercenaryGradeData[kind].Where(grade => !grade.IsForSingleRank);
        foreach (var grade in gradesByPoints)
        {
            if (grade.a_iGradeValue <= total)
                yield return grade.a_strGradeName;
        }

        int totalRank = TitledTotalRankOf(hero, world, kind, total);
        string? rankedTitle = KQ_MercenaryGradeData.GetRankedGradeData(kind, totalRank, total)?.a_strGradeName;
        if (rankedTitle != null)
            yield return rankedTitle;
    }
}
