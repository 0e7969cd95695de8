using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Service;

/// <summary>
/// Runs the daily plunder: resets the points when it begins, lets the residents attack every hour, and rewards the
/// guilds when it ends. All of this is done by hourly resets, because a missed one still runs later.
/// </summary>
public static class PlunderDays
{
    private const string Name = "plunder";

    /// <summary>Returns today's plunder while it is on, otherwise null.</summary>
    public static Occurrence? Running(LocalService service)
    {
        if (!service.Setup.Timetable)
            return null;

        var day = LatestPlunder(service);
        return day.End > service.Now ? day : null;
    }

    /// <summary>Returns the stage in which today's plunder takes place. It changes every day.</summary>
    public static int StageOfToday(LocalService service)
    {
        var stages = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(stage => stage.a_eType == KQ_StageType.plunder)
            .ToList();
        return stages.Count == 0 ? 0 : stages[DateOnly.FromDateTime(service.Now).DayNumber % stages.Count].a_iID;
    }

    /// <summary>Returns the chats of all guilds that have a member online, by guild.</summary>
    internal static Dictionary<int, Room> GuildChatsOf(LocalService service, int world) =>
        service
            .RoomServer.Rooms.Where(room => room.Key.Type == GROUP_TYPE.CHAT_GUILD && room.Key.World == world)
            .ToDictionary(room => room.Key.Id);

    private static TimetableRow GetRow(LocalService service) =>
        service.Timetable.GetRow(Name, nameof(KQ_GuildWarState.Plunder));

    /// <summary>Returns the plunder that is on, or otherwise the last one.</summary>
    private static Occurrence LatestPlunder(LocalService service) => GetRow(service).LastOccurrenceAt(service.Now);

    [EventListener]
    private static void UpdateCores(PhaseBegan began)
    {
        if (began.Occurrence.Row.Name == Name)
            Cores.KeepUpdating(began.Service);
    }

    /// <summary>
    /// Updates the day's plunder on the full hour. If the service was off, this runs once for all the hours that it has
    /// missed. Then the plunder that was on before may still have to end, and a newer one to begin.
    /// </summary>
    [EventListener]
    private static void OnFullHour(HourlyReset reset)
    {
        var service = reset.Service;
        if (!service.Setup.Timetable)
            return;

        var timetable = GetRow(service);
        var previousPlunder = timetable.LastOccurrenceAt(reset.Previous);
        var latestPlunder = timetable.LastOccurrenceAt(reset.At);
        bool wasRunningBefore = previousPlunder.End > reset.Previous;
        if (wasRunningBefore)
            UpdatePlunder(service, previousPlunder, reset);

        // If no other plunder has begun since the last reset, these are the same one.
        if (latestPlunder != previousPlunder)
            UpdatePlunder(service, latestPlunder, reset);
    }

    /// <summary>
    /// Begins or ends a plunder, or lets the residents (simulated players) fight for another hour of it.
    /// </summary>
    private static void UpdatePlunder(LocalService service, Occurrence plunder, HourlyReset reset)
    {
        bool hasBegunSinceLastReset = plunder.Start > reset.Previous;
        bool hasEnded = plunder.End <= reset.At;
        if (hasBegunSinceLastReset)
            ResetPoints(service.Db);

        // The residents fight on each full hour between the start and the end. If the whole plunder has passed while
        // the service was off, they fight once.
        bool goesOn = !hasBegunSinceLastReset && !hasEnded;
        bool wasMissed = hasBegunSinceLastReset && hasEnded;
        if (goesOn || wasMissed)
            PlayHour(service, plunder);
        if (hasEnded)
            EndPlunder(service, plunder);
    }

    private static void ResetPoints(Database db)
    {
        db.Execute($"UPDATE guild SET plunder_points = 0, cores_taken = 0, cores_lost = 0");
        db.Execute($"DELETE FROM plunder_feat");
    }

    private static void PlayHour(LocalService service, Occurrence day)
    {
        Cores.Update(service, day);
        foreach (int world in WorldsWithGuilds(service.Db))
            LetResidentsAttack(service, world);
        Cores.KeepUpdating(service);
    }

    private static void EndPlunder(LocalService service, Occurrence day)
    {
        Cores.Update(service, day);
        foreach (int world in WorldsWithGuilds(service.Db))
            RewardGuilds(service, world, day);

        PlunderFighters.PayAndRemoveAll(service);
        service.Db.Execute($"DELETE FROM plunder_core");
        service.Db.Execute($"DELETE FROM plunder_grant");
    }

    private static List<int> WorldsWithGuilds(Database db) => db.QueryColumn<int>($"SELECT DISTINCT world FROM guild");

    /// <summary>
    /// Simulates an hour of the plunder, the daily battle of the guilds, for the residents (simulated players). One of
    /// their guilds on each side destroys another side's core. They leave alone the cores that players are defending or
    /// attacking.
    /// </summary>
    private static void LetResidentsAttack(LocalService service, int world)
    {
        var sides = service.Db.QueryColumn<int>($"SELECT DISTINCT side FROM guild WHERE world = {world} ORDER BY side");

        // The order is random, because the last side often finds all other cores destroyed.
        var guildsBySide = LoadResidentGuilds(service.Db, world)
            .GroupBy(guild => guild.Side, guild => guild.Id)
            .OrderBy(_ => LocalRandom.Range(0, int.MaxValue));
        foreach (var guilds in guildsBySide)
        {
            int attackingSide = guilds.Key;
            var league = Leagues.LeagueOfSide(attackingSide);
            var targets = sides.FindAll(side => side != attackingSide && IsOpenToAttack(side, league));
            if (targets.Count == 0)
                continue;

            int target = targets[LocalRandom.Range(0, targets.Count)];
            int attacker = guilds.ElementAt(LocalRandom.Range(0, guilds.Count()));
            Cores.Destroy(service, world, target, [attacker]);
        }

        bool IsOpenToAttack(int side, KQ_GuildLeague league)
        {
            var room = PlunderRules.Of(service, world, side)?.Room;
            bool hasPlayers = room != null && room.Party.Count > 0;

            // The seconds are negative until a destroyed core returns.
            bool isDestroyed = Cores.SecondsStanding(service, world, side) < 0;
            return Leagues.LeagueOfSide(side) == league && !hasPlayers && !isDestroyed;
        }
    }

    /// <summary>Returns the guilds whose owner is a resident (a simulated player).</summary>
    private static List<(int Id, int Side)> LoadResidentGuilds(Database db, int world) =>
        db.Query(
            $"""
            SELECT id, side FROM guild JOIN guild_member ON guild_member.guild = guild.id AND position = {KQ_GuildMemberPositionType.owner}
            JOIN resident USING (account) WHERE guild.world = {world} ORDER BY id
            """,
            row => (row.Int("id"), row.Int("side"))
        );

    /// <summary>
    /// Rewards the guilds of a world after a plunder, their daily battle: all for their rank in the league, and the
    /// best guild of the world also with the paid currency. Then guilds can move to another league.
    /// </summary>
    private static void RewardGuilds(LocalService service, int world, Occurrence day)
    {
        var standings = Leagues.Standings(service.Db, world);
        var fightersByGuild = PlunderFighters.Of(service.Db, world).ToLookup(fighter => fighter.Guild);
        foreach (var standing in standings)
        {
            var reward = KQ_GuildPlunderRewardData.Of(standing.League, standing.LeagueRank);
            if (reward != null)
                RewardGuild(service, world, day, standing, [.. fightersByGuild[standing.Guild]], reward);
        }

        // The standings begin with the best guild.
        if (standings.Count > 0 && standings[0].Points > 0)
            RewardBestGuild(service, day, standings[0].Guild);

        foreach (var (guildId, team) in Leagues.UpdateLeagues(service.Db, standings))
        {
            var guild = Guild.Find(service, world, guildId)!;
            GuildNotices.Send(guild, KQ_GuildCSAction.LeagueChange, target: team, value: 0);
        }
    }

    /// <summary>
    /// Rewards a guild and its fighters for the guild's rank in the league, and tells all members the result.
    /// </summary>
    private static void RewardGuild(
        LocalService service,
        int world,
        Occurrence day,
        PlunderStanding guild,
        List<PlunderFighter> fighters,
        KQ_GuildPlunderRewardData reward
    )
    {
        foreach (var fighter in fighters)
            PlunderFighters.Reward(service, fighter.Account, reward);

        // Residents fight without being stored as fighters.
        bool hasFought = guild.CoresTaken > 0 || fighters.Count > 0;
        if (hasFought)
            WarStandings.AddPointsToTarget(Guild.Find(service, world, guild.Guild)!, reward.a_iTerriPoint);

        NotifyMembers(service, day, guild.Guild, reachesOfflinePlayers: hasFought, account => new CS_PLUNDERRESULT_ACK
        {
            iTeam = guild.Team,
            iRank = guild.LeagueRank,
            iBattlePoint = fighters.Find(fighter => fighter.Account == account)?.BattlePoints ?? 0,
            iGuildHonor = guild.Honour,
        });
    }

    /// <summary>
    /// Sends odin (the paid currency) to all players of the guild that has won a plunder, and tells them of the
    /// victory.
    /// </summary>
    private static void RewardBestGuild(LocalService service, Occurrence day, int guild)
    {
        // Residents are simulated players, who need no reward.
        var players = service.Db.QueryColumn<long>(
            $"SELECT account FROM guild_member WHERE guild = {guild} AND account NOT IN (SELECT account FROM resident)"
        );
        foreach (long account in players)
        {
            var mail = new Mail("text_key_mail_plunder_first", KQ_ResourceType.odin, WarValue(DailyPlunderReward));
            new Ledger(service, account, PlunderFighters.LedgerReason).SendMailAndNotify(mail);
        }

        // This message has no content. It only means that the guild has won.
        NotifyMembers(service, day, guild, reachesOfflinePlayers: true, _ => new CS_PLUNDERREWARD_ACK());
    }

    /// <summary>Sends the result of a plunder to the members of a guild.</summary>
    /// <param name="reachesOfflinePlayers">
    /// True if players who are offline get the message when they sign in again, until the next plunder begins. False if
    /// only those get it who are online or lose their connection for a moment.
    /// </param>
    private static void NotifyMembers(
        LocalService service,
        Occurrence day,
        int guild,
        bool reachesOfflinePlayers,
        Func<long, CS_MESSAGE> createMessage
    )
    {
        GuildNotices.SendToMembers(service, guild, createMessage, reachesOfflinePlayers ? IsLatestPlunder : null);

        bool IsLatestPlunder() => LatestPlunder(service).Start == day.Start;
    }
}
