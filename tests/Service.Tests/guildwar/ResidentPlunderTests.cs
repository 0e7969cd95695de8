using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Residents are simulated players, who also have guilds. In the plunder, which begins at 18:00, guilds destroy the
/// cores of others.
/// </summary>
public class ResidentPlunderTests() : RunningService(new ServiceSetup { Timetable = true, Residents = true })
{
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

    /// <summary>The guilds of residents attack at each full hour.</summary>
    [Fact]
    public void Resident_guilds_destroy_cores_every_hour_but_none_that_a_player_is_guarding()
    {
        // This guild of residents is in the master league.
        const string OwnGuild = "Iron Crown";
        var player = LogInWithHero("Ada", level: 30);
        InService(() => Guilds.JoinOrCreate(Service, player.Account, OwnGuild));
        AdvanceClockTo(18, 30);
        using var room = DefendOwnCore(player);

        // In each league, three cores are unguarded: the master league has four, and Ada is guarding one of them. Each
        // hour, two or three are destroyed, because the last guild to attack may find no other core standing.
        for (int hour = 1; hour <= 3; hour++)
        {
            Service.AdvanceClock(TimeSpan.FromHours(1));
            Assert.InRange(CountDestroyedCores(KQ_GuildLeague.Master), 2 * hour, 3 * hour);
            Assert.InRange(CountDestroyedCores(KQ_GuildLeague.Bronze), 2 * hour, 3 * hour);
        }

        Assert.Equal(0, LoadStandings().Single(guild => guild.Name == OwnGuild).CoresLost);

        // Each destroyed core is counted for the guild that has taken it.
        int CountDestroyedCores(KQ_GuildLeague league) =>
            LoadStandings().FindAll(guild => guild.League == league).Sum(guild => guild.CoresTaken);
    }

    [Fact]
    public void Each_core_that_a_resident_guild_of_the_master_league_takes_is_lost_by_another_one()
    {
        AdvanceClockTo(18, 30);
        Service.AdvanceClock(TimeSpan.FromHours(1));

        var masters = LoadStandings().FindAll(guild => guild.League == KQ_GuildLeague.Master);
        Assert.NotEqual(0, masters.Sum(guild => guild.CoresTaken));
        Assert.Equal(masters.Sum(guild => guild.CoresTaken), masters.Sum(guild => guild.CoresLost));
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
        return player.EnterRoom(login => login.nMapID = stage);
    }
}
