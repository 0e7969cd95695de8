using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class ResidentPlunderTests() : RunningService(new ServiceSetup { Timetable = true, Residents = true })
{
    /// <summary>Residents are simulated players, who also have guilds.</summary>
    [Fact]
    public void There_are_four_guilds_of_residents_in_the_master_league_and_some_in_each_bronze_team()
    {
        var guildsByTeam = LoadStandings().ToLookup(guild => guild.Team);

        Assert.Equal(4, guildsByTeam[Leagues.MasterTeam].Count());

        // The bronze league has the teams 0 to 2.
        Assert.NotEmpty(guildsByTeam[0]);
        Assert.NotEmpty(guildsByTeam[1]);
        Assert.NotEmpty(guildsByTeam[2]);
    }

    /// <summary>
    /// Residents are simulated players. In the plunder, which begins at 18:00, guilds destroy the cores of others.
    /// </summary>
    [Fact]
    public void Resident_guilds_destroy_cores_every_hour_but_none_that_a_player_is_guarding()
    {
        var player = LogInWithHero("Ada", level: 30);
        // The player joins a resident guild of the master league.
        int ownGuild = InService(() => Guilds.JoinOrCreate(Service, player.Account, "Iron Crown").Id);
        AdvanceTo(18, 30);
        using var room = DefendOwnCore(player);

        const int Hours = 3;
        for (int hour = 0; hour < Hours; hour++)
            Service.Advance(TimeSpan.FromHours(1));

        var masters = LoadStandings().FindAll(guild => guild.League == KQ_GuildLeague.Master);
        Assert.Equal(0, masters.Single(guild => guild.Guild == ownGuild).CoresLost);

        // In each hour, two or three of the four sides of a league find a core.
        int coresTakenByMasters = masters.Sum(guild => guild.CoresTaken);
        Assert.InRange(coresTakenByMasters, 2 * Hours, 3 * Hours);

        // Within a league, each core that one guild takes is lost by another one.
        Assert.Equal(coresTakenByMasters, masters.Sum(guild => guild.CoresLost));

        // About as many cores fall in the other league.
        int coresTakenByOthers = LoadStandings().Sum(guild => guild.CoresTaken) - coresTakenByMasters;
        Assert.InRange(coresTakenByOthers, 2 * Hours, 3 * Hours);
    }

    private List<PlunderStanding> LoadStandings() => InService(() => Leagues.Standings(Service.Db, world: 1));

    private BareSession DefendOwnCore(BarePlayer player)
    {
        int stage = InService(() =>
        {
            int ownSide = Leagues.StandingOf(Guild.FindByMember(Service, player.Account))!.Side;
            Assert.True(PlunderCalls.TryGrantPlace(Service, player.Account, ownSide));
            return PlunderDays.StageOfToday(Service);
        });
        const int WithOdin = 0;
        const int IsAttack = 0;
        player.Call(
            KQ_API.kq_guild_plunder_start,
            "01",
            player.Name,
            player.Account,
            player.Hero,
            stage,
            WithOdin,
            IsAttack
        );
        return player.Enter(login => login.nMapID = stage);
    }
}
