namespace Orvane.Service;

/// <summary>The titles that ranks and points give.</summary>
internal static class MercenaryTitles
{
    /// <summary>The notice counts the two weekly kinds first, then the two total ones.</summary>
    private const int FirstTotalType = 2;

    public static void TellAll(LocalService service)
    {
        foreach (var member in service.RoomServer.Members.Where(member => member.Room.Key.Type == GROUP_TYPE.GAME_ROOM))
            Tell(member);
    }

    public static bool Holds(RoomMember member, string key) =>
        key != ""
        && Hero.FindCurrent(member.Service, member.Account) is { } hero
        && MercenaryPoints.Kinds.Any(kind => KeysOf(hero, member.Pass.World, kind).Contains(key));

    /// <summary>Also when there is none: the game shows no title at all until it has been told.</summary>
    [EventListener]
    private static void Greet(RoomMemberJoined joined)
    {
        if (Hires.IsTown(joined.Member.Room))
            Tell(joined.Member);
    }

    private static void Tell(RoomMember member)
    {
        var notice = new CS_MERCENARYRANK_ACK();
        foreach (
            var (hero, kind) in Hero.GetAll(member.Service, member.Account)
                .SelectMany(_ => MercenaryPoints.Kinds, ValueTuple.Create)
        )
        {
            var (total, _, lastRank) = MercenaryPoints.Of(hero, kind);
            Add((int)kind, lastRank);
            Add(FirstTotalType + (int)kind, TotalRank(hero, member.Pass.World, kind, total));

            void Add(int type, int rank)
            {
                if (rank == 0)
                    return;
                notice.btClass.Add((byte)(hero.Slot + 1));
                notice.btType.Add((byte)type);
                notice.iRank.Add(rank);
            }
        }

        member.Connection.Send(notice);
    }

    /// <summary>0 unless it gives a title.</summary>
    private static int TotalRank(Hero hero, int world, KQ_MercenaryKindType kind, int total) =>
        KQ_MercenaryGradeData.GetMercenaryGradeData(kind, total) is { a_bIsLastByPoints: true }
            ? MercenaryPoints
                .Ranking(hero.Service.Db, world, kind, total: true)
                .Take(MercenaryPoints.TitledRanks)
                .FirstOrDefault(standing => standing.Hero == hero.Serial)
                ?.Rank
                ?? 0
            : 0;

    private static IEnumerable<string?> KeysOf(Hero hero, int world, KQ_MercenaryKindType kind)
    {
        var (total, _, lastRank) = MercenaryPoints.Of(hero, kind);
        yield return KQ_WeekMercenaryGradeData.GetMercenaryGradeData(kind, lastRank)?.a_strRankTitleKEY;
        foreach (var grade in KQ_MercenaryGradeData.a_dicMercenaryGradeData[kind].Where(row => !row.a_bRanking))
            yield return grade.a_iGradeValue <= total ? grade.a_strGradeName : null;
        yield return KQ_MercenaryGradeData
            .GetRankedGradeData(kind, TotalRank(hero, world, kind, total), total)
            ?.a_strGradeName;
    }
}
