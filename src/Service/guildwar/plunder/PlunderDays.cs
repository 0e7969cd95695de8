using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Service;

/// <summary>A day of plunder: its opening, the residents' attacks and its settlement. All hang on turnovers, so none is missed.</summary>
public static class PlunderDays
{
    private const string Name = "plunder";

    /// <summary>None outside the hours.</summary>
    public static Occurrence? Running(LocalService service) =>
        service.Setup.Timetable && Last(service) is var day && day.End > service.Now ? day : null;

    /// <summary>The stages take turns.</summary>
    public static int StageOfToday(LocalService service) =>
        KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage).Where(stage => stage.a_eType == KQ_StageType.plunder).ToList()
            is { Count: > 0 } stages
            ? stages[DateOnly.FromDateTime(service.Now).DayNumber % stages.Count].a_iID
            : 0;

    /// <summary>The guilds of which somebody is in the game, by their numbers.</summary>
    internal static Dictionary<int, Group> ChatsOf(LocalService service, int world) => service.Rooms.Groups
        .Where(group => group.Key.Type == GROUP_TYPE.CHAT_GUILD && group.Key.World == world).ToDictionary(group => group.Key.Id);

    private static Occurrence Last(LocalService service) =>
        service.Timetable.Row(Name, nameof(KQ_GuildWarState.Plunder)).LastAt(service.Now);

    [On]
    private static void Begin(PhaseBegan begun)
    {
        if (begun.Occurrence.Row.Name == Name)
            Cores.Watch(begun.Service);
    }

    [On]
    private static void Turn(HourTurned turn)
    {
        var service = turn.Service;
        if (!service.Setup.Timetable || Last(service) is var day && turn.At > day.End)
            return;

        if (turn.At == day.Start)
        {
            service.Db.Execute($"UPDATE guild SET plunder_points = 0, cores_taken = 0, cores_lost = 0");
            service.Db.Execute($"DELETE FROM plunder_feat");
            return;
        }

        Cores.CatchUp(service, day);
        foreach (int world in service.Db.Column<int>($"SELECT DISTINCT world FROM guild"))
        {
            if (turn.At < day.End)
                LetResidentsAttack(service, world);
            else
                Settle(service, world);
        }

        if (turn.At < day.End)
            Cores.Watch(service);
        else
            Close(service);
    }

    private static void LetResidentsAttack(LocalService service, int world)
    {
        var sides = service.Db.Column<int>($"SELECT DISTINCT side FROM guild WHERE world = {world} ORDER BY side");
        var theirs = service.Db.Query(
            $"""
            SELECT id, side FROM guild JOIN guild_member ON guild = id AND position = {KQ_GuildMemberPositionType.owner}
            JOIN resident USING (account) WHERE guild.world = {world} ORDER BY id
            """,
            row => (Guild: row.Int("id"), Side: row.Int("side")));

        // In any order, or the last side would too often find only its own core standing.
        foreach (var side in theirs.GroupBy(one => one.Side, one => one.Guild).OrderBy(_ => Chance.Range(0, int.MaxValue)))
        {
            var open = sides.FindAll(other => other != side.Key && Leagues.LeagueOfSide(other) == Leagues.LeagueOfSide(side.Key)
                && PlunderRules.Of(service, world, other) is not { Room.Party.Count: > 0 } && Cores.Seconds(service, world, other) >= 0);
            if (open.Count > 0)
                Cores.Fall(service, world, open[Chance.Range(0, open.Count)], [side.ElementAt(Chance.Range(0, side.Count()))]);
        }
    }

    private static void Settle(LocalService service, int world)
    {
        var standings = Leagues.Standings(service.Db, world);
        var fighters = PlunderFighters.Of(service.Db, world).ToLookup(fighter => fighter.Guild);

        var day = Last(service);
        foreach (var guild in standings)
        {
            if (KQ_GuildPlunderRewardData.Of(guild.League, guild.LeagueRank) is not { } reward)
                continue;

            bool hasFought = guild.Attacks > 0 || fighters.Contains(guild.Guild);
            foreach (var fighter in fighters[guild.Guild])
                PlunderFighters.Reward(service, fighter.Account, reward);
            if (hasFought)
                WarStandings.Credit(Guild.Find(service, world, guild.Guild)!, reward.a_iTerriPoint);
            Tell(guild.Guild, hasFought, account => new CS_PLUNDERRESULT_ACK
            {
                iTeam = guild.Team,
                iRank = guild.LeagueRank,
                iBattlePoint = fighters[guild.Guild].FirstOrDefault(fighter => fighter.Account == account).BattlePoints,
                iGuildHonor = guild.Honour,
            });
        }

        if (standings is [{ Points: > 0 } first, ..])
        {
            foreach (long account in service.Db.Column<long>(
                $"SELECT account FROM guild_member WHERE guild = {first.Guild} AND account NOT IN (SELECT account FROM resident)"))
                new Ledger(service, account, Name)
                    .Surprise(new Mail("text_key_mail_plunder_first", KQ_ResourceType.odin, WarValue(DailyPlunderReward)));
            Tell(first.Guild, hasFought: true, _ => new CS_PLUNDERREWARD_ACK());
        }

        // Even of a day long past: a game that is running must learn its league.
        foreach (var (guild, team) in Leagues.Judge(service.Db, standings))
            GuildNotices.Send(Guild.Find(service, world, guild)!, KQ_GuildCSAction.LeagueChange, team, 0);

        // After a jump of the clock only the last evening is news. It waits until the next one, also for games that start again meanwhile.
        void Tell(int guild, bool hasFought, Func<long, CS_MESSAGE> word)
        {
            if (service.Clock.Exact - service.Now < TimeSpan.FromDays(1))
                GuildNotices.TellAll(service, guild, word, hasFought ? () => Last(service).Start == day.Start : null);
        }
    }

    private static void Close(LocalService service)
    {
        PlunderFighters.Dismiss(service);
        service.Db.Execute($"DELETE FROM plunder_core");
        service.Db.Execute($"DELETE FROM plunder_grant");
    }
}
