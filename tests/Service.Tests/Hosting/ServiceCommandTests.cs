namespace Orvane.Service.Tests;

/// <summary>Commands are typed instructions to the running service, such as "raise Ada 60".</summary>
public sealed class ServiceCommandTests : RunningService
{
    [Theory]
    [InlineData("")] // There is no command.
    [InlineData("close 3")] // There are only two servers.
    [InlineData("close one")] // The server must be a number.
    [InlineData("clock -1d")] // The clock cannot go back.
    [InlineData("raise Ada")] // The level is missing.
    [InlineData("drop everything")] // Only "room", "chat" and "guild" can be dropped.
    [InlineData("fail kq_nothing lost")] // There is no such web call.
    public void Commands_that_make_no_sense_are_rejected(string command) =>
        Assert.Throws<FormatException>(() => Send(command));

    [Fact]
    public void A_command_accepts_names_of_several_words()
    {
        LogInWithHero("Ada", level: 20);

        // This makes Ada a member of the guild "Ember Pact".
        Send("guild Ada Ember Pact");

        Assert.Equal("Ember Pact", InService(() => Service.Db.QueryScalar<string>($"SELECT name FROM guild")));
    }

    [Fact]
    public void A_command_that_fails_reports_the_reason()
    {
        LogInWithHero("Ada", level: 20);

        // The database cannot grow any more, as on a full disk. The mails soon fill the rest of its last page.
        InService(() => Service.Db.Execute($"PRAGMA max_page_count = 1"));

        var failure = Assert.Throws<IOException>(() =>
        {
            for (int mail = 0; mail < 1000; mail++)
                Send("mail Ada");
        });

        // Without the reason, players would believe that the service is not running.
        Assert.Contains("disk is full", failure.Message);

        // Let it grow again, so that the service can end without another error.
        InService(() => Service.Db.Execute($"PRAGMA max_page_count = 1000000"));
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

    private void Send(string command) => ServiceCommands.Send(Service.DataFolder, Service.WebPort, command);
}
