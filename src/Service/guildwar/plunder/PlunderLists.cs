namespace Orvane.Service;

/// <summary>Answers the calls that show the standings and the battles of today's plunder.</summary>
internal static class PlunderLists
{
    /// <summary>
    /// Loads today's standings in the plunder, the daily battle of the guilds, for the league of the player's guild.
    /// Players without a guild get those of all guilds.
    /// </summary>
    [Answers(KQ_API.kq_plunder_daily_rank)]
    public static Reply LoadStandings(WebCall call)
    {
        var rows = StandingsOfOwnLeague(call)
            .Select(standing =>
            {
                var row = new ReplyRow
                {
                    // Says whether the plunder is still on, or this is its result.
                    ["InWar"] = WarTypeOf(call),
                    ["LeagueRank"] = standing.LeagueRank,
                    ["TotalRank"] = standing.TotalRank,
                    ["Team"] = standing.Team,
                    ["Defence"] = standing.CoresLost,
                    ["Attack"] = standing.CoresTaken,
                    ["Demote"] = standing.DemotionMarks,
                };
                return AddGuild(standing, row);
            });
        return Reply
            .CreateWithoutResult()
            .AddTable(rows)
            .AddTable(new ReplyRow { ["MapID"] = PlunderDays.StageOfToday(call.Service) });
    }

    [Answers(KQ_API.kq_daily_plunder_rank)]
    public static Reply LoadTotalRanking(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(
                Standings(call)
                    .Select(standing =>
                        AddGuild(
                            standing,
                            new ReplyRow
                            {
                                ["Rank"] = standing.TotalRank,
                                ["InWar"] = WarTypeOf(call),
                                ["Demote"] = standing.DemotionMarks,
                            }
                        )
                    )
            );

    /// <summary>Ranks the guilds of one team.</summary>
    [Answers(KQ_API.kq_plunder_daily_team_info)]
    public static Reply LoadTeam(WebCall call)
    {
        var team = Standings(call).Where(standing => standing.Team == call.Int("iTeam"));
        return Reply
            .CreateWithoutResult()
            .AddTable(team.Select((standing, index) => AddGuild(standing, new ReplyRow { ["TeamRank"] = index + 1 })));
    }

    /// <summary>
    /// Lists the guilds that have destroyed the core of the requested guild today, with the points they got for that.
    /// </summary>
    [Answers(KQ_API.kq_plunder_battle_info)]
    public static Reply LoadAttackers(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(
                AttackersOfRequestedGuild(call)
                    .Select(attacker => AddGuild(attacker, new ReplyRow { ["DefGuildNo"] = call.Int("iGuildNo") }))
            );

    /// <summary>
    /// Lists the guilds whose core the requested guild has destroyed today, and those that have destroyed its core.
    /// </summary>
    [Answers(KQ_API.kq_guild_load_plunderresult)]
    public static Reply LoadResults(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(VictimsOfRequestedGuild(call).Select(victim => AddGuild(victim, new ReplyRow { ["Result"] = 1 })))
            .AddTable(
                AttackersOfRequestedGuild(call).Select(attacker => AddGuild(attacker, new ReplyRow { ["Result"] = 0 }))
            );

    /// <summary>
    /// Sends an overview of today's plunder: for each side, the number of attackers and defenders, and how long its
    /// core has been standing.
    /// </summary>
    [Receives]
    public static void SendBattles(RoomMember sender, CS_GUILDBATTLEINFO_REQ request)
    {
        var service = sender.Service;
        int world = sender.Pass.World;
        var day = PlunderDays.Running(service);
        var timeSinceStart = day == null ? TimeSpan.Zero : service.Now - day.Start;
        var answer = new CS_GUILDBATTLEINFO_ACK { nPassSecond = (int)timeSinceStart.TotalSeconds };

        // Despite its name, lstGuildNo has the numbers of the sides. Each side is shown by the name and symbol of its
        // best guild. Clients don't read the territory.
        foreach (var bestGuild in Leagues.Standings(service.Db, world).DistinctBy(standing => standing.Side))
        {
            var room = PlunderRules.Of(service, world, bestGuild.Side)?.Room;
            answer.lstGuildNo.Add(bestGuild.Side);
            answer.lstGuildName.Add(bestGuild.Name);
            answer.lstSymbol.Add(bestGuild.Symbol);
            answer.lstTerritory.Add(0);
            answer.lstAtkCount.Add((byte)(room?.SizeOfTeam(PlunderRules.Attackers) ?? 0));
            answer.lstDefCount.Add((byte)(room?.SizeOfTeam(PlunderRules.Defenders) ?? 0));
            answer.lstSecond.Add(Cores.SecondsStanding(service, world, bestGuild.Side));
        }

        sender.Connection.Send(answer);
    }

    private static List<PlunderStanding> Standings(WebCall call) =>
        Leagues.Standings(call.Db, Account.GetCaller(call).World);

    /// <summary>
    /// Returns the standings of all guilds in the league of the player's guild, or in all leagues if the player has no
    /// guild.
    /// </summary>
    private static List<PlunderStanding> StandingsOfOwnLeague(WebCall call)
    {
        var standings = Standings(call);

        // A client that asks for account number 0 wants the standings of all leagues.
        var guild = call.AccountNo == 0 ? null : Guild.FindByMember(call.Service, Account.GetForRead(call).Serial);
        var own = standings.Find(standing => standing.Guild == guild?.Id);
        if (own != null)
            standings.RemoveAll(standing => standing.League != own.League);
        return standings;
    }

    private static KQ_InWarType WarTypeOf(WebCall call) =>
        PlunderDays.Running(call.Service) != null ? KQ_InWarType.plunder_realtime : KQ_InWarType.plunder_result;

    /// <summary>
    /// Returns the guilds that have destroyed the requested guild's core, with their points from that in place of the
    /// total.
    /// </summary>
    private static IEnumerable<PlunderStanding> AttackersOfRequestedGuild(WebCall call)
    {
        var standings = Standings(call);
        var requested = standings.Find(standing => standing.Guild == call.Int("iGuildNo"));
        return from attack in LoadAttacks(call.Db)
            where attack.Side == requested?.Side
            join attacker in standings on attack.Guild equals attacker.Guild
            select attacker with
            {
                Points = attack.Points,
            };
    }

    /// <summary>
    /// Returns the guilds whose core the requested guild has destroyed, with its points from that in place of their
    /// own.
    /// </summary>
    private static IEnumerable<PlunderStanding> VictimsOfRequestedGuild(WebCall call)
    {
        var standings = Standings(call);
        var requested = standings.Find(standing => standing.Guild == call.Int("iGuildNo"));
        return from attack in LoadAttacks(call.Db)
            where attack.Guild == requested?.Guild
            join victim in standings on attack.Side equals victim.Side
            select victim with
            {
                Points = attack.Points,
            };
    }

    /// <summary>
    /// Returns which guilds have destroyed the core of which side today, and the points they got for that.
    /// </summary>
    private static List<(int Guild, int Side, int Points)> LoadAttacks(Database db) =>
        db.Query($"SELECT guild, against, sum(points) AS points FROM plunder_feat GROUP BY guild, against", row =>
            (row.Int("guild"), row.Int("against"), row.Int("points"))
        );

    /// <summary>Adds the columns that all lists of guilds share to a row.</summary>
    private static ReplyRow AddGuild(PlunderStanding guild, ReplyRow row)
    {
        row["GuildNo"] = guild.Guild;
        row["GuildName"] = guild.Name;
        row["GuildSymbol"] = guild.Symbol;
        row["Honor"] = guild.Honour;
        row["Point"] = guild.Points;
        return row;
    }
}
