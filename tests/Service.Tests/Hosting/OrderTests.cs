namespace Orvane.Service.Tests;

public sealed class OrderTests : RunningService
{
    [Theory]
    [InlineData("")]
    [InlineData("close 3")]
    [InlineData("close one")]
    [InlineData("clock -1d")]
    [InlineData("raise Ada")]
    [InlineData("drop everything")]
    [InlineData("fail kq_nothing lost")]
    public void An_order_that_is_not_understood_says_so(string order) =>
        Assert.Throws<FormatException>(() => ServiceCommands.Send(Service.DataFolder, Service.WebPort, order));

    [Fact]
    public void A_name_of_several_words_is_read_to_its_end()
    {
        LogInVeteran("Ada", 20);
        ServiceCommands.Send(Service.DataFolder, Service.WebPort, "guild Ada Ember Pact");
        Assert.Equal("Ember Pact", OnRules(() => Service.Db.QueryScalar<string>($"SELECT name FROM guild")));
    }

    [Fact]
    public void What_the_service_could_not_do_is_not_taken_for_a_service_that_does_not_run()
    {
        LogInVeteran("Ada", 20);
        OnRules(() => Service.Db.Execute($"PRAGMA max_page_count = 1"));
        var failure = Assert.Throws<IOException>(() =>
        {
            for (int mail = 0; mail < 1000; mail++)
                ServiceCommands.Send(Service.DataFolder, Service.WebPort, "mail Ada");
        });
        Assert.Contains("disk is full", failure.Message);
        OnRules(() => Service.Db.Execute($"PRAGMA max_page_count = 1000000"));
    }

    [Fact]
    public void Only_a_caller_who_names_the_data_folder_is_obeyed()
    {
        Assert.Throws<IOException>(() => ServiceCommands.Send(Path.GetTempPath(), Service.WebPort, "close"));
        Assert.Equal(ServiceStatus.Open, Service.FaultInjection.Status);

        ServiceCommands.Send(Service.DataFolder, Service.WebPort, "close");
        Assert.Equal(ServiceStatus.Closed, Service.FaultInjection.Status);
    }
}
