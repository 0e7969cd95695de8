namespace Orvane.Service.Tests;

/// <summary>Commands are typed instructions to the running service, such as "raise Ada 60".</summary>
public sealed class ServiceCommandTests : RunningService
{
    [Theory]
    [InlineData("")]
    [InlineData("close 3")]
    [InlineData("close one")]
    [InlineData("clock -1d")]
    [InlineData("raise Ada")]
    [InlineData("drop everything")]
    [InlineData("fail kq_nothing lost")]
    public void An_unknown_command_is_rejected_with_an_explanation(string command) =>
        Assert.Throws<FormatException>(() => Send(command));

    [Fact]
    public void A_command_accepts_names_of_several_words()
    {
        LogInWithHero("Ada", level: 20);

        Send("guild Ada Ember Pact");

        Assert.Equal("Ember Pact", InService(() => Service.Db.QueryScalar<string>($"SELECT name FROM guild")));
    }

    [Fact]
    public void A_command_that_fails_reports_the_reason()
    {
        LogInWithHero("Ada", level: 20);

        // The database cannot grow any more.
        InService(() => Service.Db.Execute($"PRAGMA max_page_count = 1"));

        var failure = Assert.Throws<IOException>(() =>
        {
            for (int mail = 0; mail < 1000; mail++)
                Send("mail Ada");
        });

        // Without the reason, players would believe that the service is not running.
        Assert.Contains("disk is full", failure.Message);
        InService(() => Service.Db.Execute($"PRAGMA max_page_count = 1000000"));
    }

    [Fact]
    public void Commands_are_accepted_only_from_callers_who_know_the_data_folder()
    {
        string wrongFolder = Path.GetTempPath();
        Assert.Throws<IOException>(() => ServiceCommands.Send(wrongFolder, Service.WebPort, "close"));
        Assert.Equal(ServiceStatus.Open, Service.FaultInjection.Status);

        Send("close");
        Assert.Equal(ServiceStatus.Closed, Service.FaultInjection.Status);
    }

    private void Send(string command) => ServiceCommands.Send(Service.DataFolder, Service.WebPort, command);
}
