namespace Orvane.Service;

/// <summary>What a player may read of the day's plunder in his world.</summary>
internal static class PlunderLists
{
    [Answers(KQ_API.kq_plunder_daily_rank)]
    public static Reply LoadStandings(WebCall call)
    {
        var standings = Standings(call);
        int asker = call.AccountNo == 0 ? 0 : Guild.Of(call.Service, Account.Of(call).Serial)?.Id ?? 0;
        if (standings.Find(one => one.Guild == asker) is { } own)
            standings.RemoveAll(one => one.League != own.League);
        return Reply.Bare().Table(standings.Select(one => RowOf(one, new Row
        {
            ["InWar"] = InWar(call),
            ["LeagueRank"] = one.LeagueRank,
            ["TotalRank"] = one.TotalRank,
            ["Team"] = one.Team,
            ["Defence"] = one.Losses,
            ["Attack"] = one.Attacks,
            ["Demote"] = one.Marks,
        }))).Table(new Row { ["MapID"] = PlunderDays.StageOfToday(call.Service) });
    }

    [Answers(KQ_API.kq_daily_plunder_rank)]
    public static Reply LoadRanking(WebCall call) => Reply.Bare().Table(
        Standings(call).Select(one => RowOf(one, new Row { ["Rank"] = one.TotalRank, ["InWar"] = InWar(call), ["Demote"] = one.Marks })));

    [Answers(KQ_API.kq_plunder_daily_team_info)]
    public static Reply LoadTeam(WebCall call) => Reply.Bare().Table(
        Standings(call).Where(one => one.Team == call.Int("iTeam"))
            .Select((one, place) => RowOf(one, new Row { ["TeamRank"] = place + 1 })));

    /// <summary>The guilds that have taken that guild's core today, with what it has brought them.</summary>
    [Answers(KQ_API.kq_plunder_battle_info)]
    public static Reply LoadAttackers(WebCall call) => Reply.Bare().Table(Feats(call, suffered: true)
        .Select(feat => RowOf(feat, new Row { ["DefGuildNo"] = call.Int("iGuildNo") })));

    /// <summary>Whose cores a guild has taken today, and who has taken its own. All fight on one territory a day.</summary>
    [Answers(KQ_API.kq_guild_load_plunderresult)]
    public static Reply LoadResults(WebCall call) => Reply.Bare()
        .Table(Feats(call, suffered: false).Select(feat => RowOf(feat, new Row { ["Result"] = 1 })))
        .Table(Feats(call, suffered: true).Select(feat => RowOf(feat, new Row { ["Result"] = 0 })));

    [Receives]
    public static void TellBattles(Member sender, CS_GUILDBATTLEINFO_REQ request)
    {
        var (service, world) = (sender.Service, sender.Pass.World);
        var open = service.Now - (PlunderDays.Running(service)?.Start ?? service.Now);
        var answer = new CS_GUILDBATTLEINFO_ACK { nPassSecond = (int)open.TotalSeconds };
        foreach (var best in Leagues.Standings(service.Db, world).DistinctBy(one => one.Side))
        {
            var room = PlunderRules.Of(service, world, best.Side)?.Room;
            answer.lstGuildNo.Add(best.Side);
            answer.lstGuildName.Add(best.Name);
            answer.lstSymbol.Add(best.Symbol);
            answer.lstTerritory.Add(0);
            answer.lstAtkCount.Add((byte)(room?.SizeOfTeam((byte)KQ_TeamType.Red) ?? 0));
            answer.lstDefCount.Add((byte)(room?.SizeOfTeam((byte)KQ_TeamType.Blue) ?? 0));
            answer.lstSecond.Add(Cores.Seconds(service, world, best.Side));
        }

        sender.Connection.Send(answer);
    }

    private static List<Plunderer> Standings(WebCall call) => Leagues.Standings(call.Db, Account.OfCaller(call).World);

    private static KQ_InWarType InWar(WebCall call) =>
        PlunderDays.Running(call.Service) != null ? KQ_InWarType.plunder_realtime : KQ_InWarType.plunder_result;

    /// <summary>The guilds on the other end of the asked one's feats, with those feats' points in place of their own.</summary>
    private static IEnumerable<Plunderer> Feats(WebCall call, bool suffered)
    {
        var standings = Standings(call);
        var asked = standings.Find(one => one.Guild == call.Int("iGuildNo"));
        var feats = call.Db.Query(
            $"SELECT guild, against, sum(points) AS points FROM plunder_feat GROUP BY guild, against",
            row => (Guild: row.Int("guild"), Against: row.Int("against"), Points: row.Int("points")));
        return
            from feat in feats
            where suffered ? feat.Against == asked?.Side : feat.Guild == asked?.Guild
            from other in standings
            where suffered ? other.Guild == feat.Guild : other.Side == feat.Against
            select other with { Points = feat.Points };
    }

    private static Row RowOf(Plunderer guild, Row row)
    {
        (row["GuildNo"], row["GuildName"], row["GuildSymbol"], row["Honor"], row["Point"]) =
            (guild.Guild, guild.Name, guild.Symbol, guild.Honour, guild.Points);
        return row;
    }
}
