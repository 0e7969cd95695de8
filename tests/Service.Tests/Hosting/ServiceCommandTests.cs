using System.Runtime.CompilerServices;
using Orvane.Game;

namespace Orvane.Service.Tests;

/// <summary>Commands are typed instructions to the running service, such as "raise Ada 60".</summary>
public sealed class ServiceCommandTests : RunningService
{
    [Theory]
    [InlineData("")] // There is no command.
    [InlineData("close 3")] // Players can choose between two servers, so only these can be closed.
    [InlineData("close one")] // The server must be a number.
    [InlineData("clock -1d")] // The clock cannot go back by a day.
    [InlineData("raise Ada")] // The level to which Ada's hero is raised is missing.
    [InlineData("drop everything")] // Only the connections to "room", "chat" or "guild" can be dropped.
    [InlineData("fail kq_nothing lost")] // No web call has this name, so its reply cannot be lost.
    public void Commands_that_make_no_sense_are_rejected(string command) =>
        Assert.Throws<FormatException>(() => Send(command));

    [Fact]
    public void The_last_value_of_a_command_can_have_several_words()
    {
        LogInWithHero("Ada", level: 20);

        // The command "guild" needs a player and the name of a guild, here "Ember Pact".
        Send("guild Ada Ember Pact");

        Assert.Equal("Ember Pact", InService(() => Service.Db.QueryScalar<string>($"SELECT name FROM guild")));
    }

    [Fact]
    public void A_command_for_an_unknown_player_says_that_nobody_has_this_name() =>
        Assert.Equal("Nobody is called Eve.", Send("raise Eve 10"));

    [Fact]
    public void The_raise_command_gives_a_hero_the_level_and_all_that_a_real_player_would_have_by_then()
    {
        long hero = LogInWithHero("Ada", level: 1).Hero;

        // A name can be typed in small letters. The hero also gets items, skills and gold that fit the level.
        Assert.Contains("level 60", Send("raise ada 60"));
        InService(() => ResidentTests.AssertReadyToFight(Hero.FindById(Service, hero)!));

        // The command never takes anything away, so the hero keeps the higher level.
        Assert.Contains("level 60", Send("raise Ada 10"));
        InService(() => ResidentTests.AssertReadyToFight(Hero.FindById(Service, hero)!));
    }

    [Fact]
    public void The_raise_command_claims_the_rewards_for_all_levels_up_to_the_new_one()
    {
        const int RewardForLevel50 = 1013;
        const int RewardForLevel70 = 1016;
        const int ChallengeToReachLevel7 = 20006;
        long account = LogInWithHero("Ada", level: 1).Account;
        InService(() =>
        {
            foreach (int id in new[] { RewardForLevel50, RewardForLevel70, ChallengeToReachLevel7 })
            {
                var mission = new StoredMission(id, id, Complete: false, Rewarded: false, Created: 0, Progress: 0);
                Missions.Store(Service.Db, account, mission);
            }
        });

        Send("raise Ada 60");

        var missions = InService(() => Missions.Load(Service.Db, account));
        Assert.True(missions.Find(mission => mission.Id == RewardForLevel50)!.Rewarded);
        Assert.False(missions.Find(mission => mission.Id == RewardForLevel70)!.Rewarded);

        // Challenges are claimed in order. One that is missing would hide all chapters after it.
        Assert.False(missions.Find(mission => mission.Id == ChallengeToReachLevel7)!.Rewarded);
    }

    [Fact]
    public void The_raise_command_adds_two_items_to_try_the_smithy_but_only_once()
    {
        long hero = LogInWithHero("Ada", level: 1).Hero;

        // The hero has level 60 after the first command. The second one must not add the items again.
        Send("raise Ada 60");
        Send("raise Ada 60");

        InService(() =>
        {
            var bag = Hero.FindById(Service, hero)!.Record.a_vITEMs;

            // Only one of the two items can be transcended. The other one is the material that this uses up.
            var target = Assert.Single(bag, Smithing.CanTranscend);
            Assert.Contains(bag, material => material != target && Smithing.CanTranscend(target, material));
        });
    }

    /// <summary>Without the reason, the developer would believe that the service is not running.</summary>
    [Fact]
    public void A_command_that_fails_reports_the_reason()
    {
        LogInWithHero("Ada", level: 20);

        // The database may not grow any more, as on a full disk.
        SetMaxDatabasePages(1);

        // Each mail needs some space, so one of them is too much.
        var failure = Assert.Throws<IOException>(() =>
        {
            for (int mail = 0; mail < 1000; mail++)
                Send("mail Ada");
        });
        Assert.Contains("disk is full", failure.Message);

        // Without space, the end of the service would cause another error.
        SetMaxDatabasePages(1_000_000);
    }

    [Fact]
    public void Commands_are_accepted_only_from_callers_who_know_the_data_folder()
    {
        // "close" closes the service for players. Callers prove that they may do that by naming the data folder.
        string wrongFolder = Path.GetTempPath();
        Assert.Throws<IOException>(() => ServiceCommands.Send(wrongFolder, Service.WebPort, "close"));
        Assert.Equal(ServiceStatus.Open, Service.FaultInjection.Status);

        Send("close");
        Assert.Equal(ServiceStatus.Closed, Service.FaultInjection.Status);
    }

    private string Send(string command) => ServiceCommands.Send(Service.DataFolder, Service.WebPort, command);

    /// <summary>Limits the size of the database. SQLite does not make it smaller than it is now.</summary>
    private void SetMaxDatabasePages(int count)
    {
        // A PRAGMA cannot have parameters.
        var statement = FormattableStringFactory.Create($"PRAGMA max_page_count = {count}");
        InService(() => Service.Db.Execute(statement));
    }
}
