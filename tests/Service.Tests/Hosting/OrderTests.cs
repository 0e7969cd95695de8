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
        Assert.Throws<FormatException>(() => Orders.Give(Service.DataFolder, Service.WebPort, order));

    [Fact]
    public void A_name_of_several_words_is_read_to_its_end()
    {
        LogInVeteran("Ada", 20);
        Orders.Give(Service.DataFolder, Service.WebPort, "guild Ada Ember Pact");
        Assert.Equal("Ember Pact", OnRules(() => Service.Db.Scalar<string>($"SELECT name FROM guild")));
    }

    [Fact]
    public void Only_a_caller_who_names_the_data_folder_is_obeyed()
    {
        Assert.Throws<IOException>(() => Orders.Give(Path.GetTempPath(), Service.WebPort, "close"));
        Assert.Equal(ServiceStatus.Open, Service.Switches.Status);

        Orders.Give(Service.DataFolder, Service.WebPort, "close");
        Assert.Equal(ServiceStatus.Closed, Service.Switches.Status);
    }
}
