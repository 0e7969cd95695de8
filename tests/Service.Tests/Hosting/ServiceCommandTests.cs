namespace Orvane.Service.Tests;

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
    public void An_unknown_command_is_rejected_with_an_explanation(string order) =>
        Assert.Throws<FormatException>(() => ServiceCommands.Send(Service.DataFolder, Service.WebPort, order));

    [Fact]
    public void A_command_accepts_names_of_several_words()
    {
        LogInWithHero("Ada", level: 20);
        ServiceCommands.Send(Service.DataFolder, Service.WebPort, "guild Ada Ember Pact");
        Assert.Equal("Ember Pact", InService(() => Service.Db.QueryScalar<string>($"SELECT name FROM guild")));
    }

    [Fact]
    public void A_failed_command_is_not_mistaken_for_a_service_that_is_not_running()
    {
        LogInWithHero("Ada", level: 20);
        InService(() => Service.Db.Execute($"PRAGMA max_page_count = 1"));
        var failure = Assert.Throws<IOException>(() =>
        {
            for (int mail = 0; mail < 1000; mail++)
                ServiceCommands.Send(Service.DataFolder, Service.WebPort, "mail Ada");
        });
        Assert.Contains("disk is full", failure.Message);
        InService(() => Service.Db.Execute($"PRAGMA max_page_count = 1000000"));
    }

    [Fact]
    public void Commands_are_accepted_only_from_callers_who_know_the_data_folder()
    {
        Assert.Throws<IOException>(() => ServiceCommands.Send(Path.GetTempPath(), Service.WebPort, "close"));
        Assert.Equal(ServiceStatus.Open, Service.FaultInjection.Status);

        ServiceCommands.Send(Service.DataFolder, Service.WebPort, "close");
        Assert.Equal(ServiceStatus.Closed, Service.FaultInjection.Status);
    }
}
