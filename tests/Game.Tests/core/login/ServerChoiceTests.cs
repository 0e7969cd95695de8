using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

public sealed class ServerChoiceTests : IDisposable
{
    private const string First = "ID=1, Name=First, URL=http://localhost/1/, StatusCode=1";
    private const string Second = "ID=2, Name=Second, URL=http://localhost/2/, StatusCode=2, Magnification=5";
    private const string Closed = "ID=3, Name=Shut, URL=http://localhost/3/, StatusCode=0, Rate=100";

    private readonly AccountClient client = new(loaded: false);

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(0, $"{First}; {Second}; {Closed}; ID=0, StatusCode=1, Rate=900; ID=1, StatusCode=1, Rate=900", 2)]
    [InlineData(0, $"{Second}; {First}, HasNick=1", 1)]
    [InlineData(1, $"{First}; {Second}, HasNick=1", 2)]
    [InlineData(1, $"{First}, HasNick=1; {Second}, HasNick=1", 1)]
    [InlineData(1, $"{First}; {Second}", 1)]
    [InlineData(9, Second, 2)]
    public void The_server_list_preselects_by_account_then_last_choice_then_weight(
        int remembered,
        string servers,
        int expected
    )
    {
        Open(remembered, servers);

        client.WaitFor(() => client.CanTap("enter"));

        Assert.Equal(
            (expected, $"http://localhost/{expected}/"),
            (KQ_ResMGR.a_inst.a_iWorldServerID, KQ_APICtrl.GetURL())
        );
        Assert.Equal(["kq_server_list"], client.Calls);
    }

    [Fact]
    public void A_closed_server_cannot_be_entered_even_if_it_was_chosen_last_time()
    {
        Open(3, $"{First}; {Closed}");
        client.WaitAndTap("enter");
        client.WaitForBox("text_key_ui_server_closed_choose");
        client.TapButton("text_key_ui_ok");
        client.WaitAndTap("Shut");
        Assert.Equal(["kq_server_list"], client.Calls);

        client.WaitAndTap("First");
        client.WaitAndTap("enter");

        Assert.Equal(("http://localhost/1/", "kq_check_app_version"), (KQ_APICtrl.GetURL(), client.Calls.ElementAt(1)));
    }

    [Theory]
    [InlineData(3, Closed)]
    [InlineData(0, $"{Closed}, HasNick=1")]
    [InlineData(3, $"{Closed}; ID=4, StatusCode=0")]
    public void Players_see_a_message_while_all_servers_are_closed_and_can_enter_once_one_opens(
        int remembered,
        string servers
    )
    {
        Open(remembered, servers);
        client.WaitForBox("text_key_error_closed");
        Assert.Equal(["kq_server_list"], client.Calls);

        client.Plan(kq_server_list, Reply("Result=0", Closed.Replace("StatusCode=0", "StatusCode=1")));
        client.TapButton("text_key_ui_popup_retry");

        client.WaitFor(() => client.Calls.Contains("kq_check_app_version"));
        Assert.Equal("http://localhost/3/", KQ_APICtrl.GetURL());
    }

    [Theory]
    [InlineData("")]
    [InlineData($"{First}; {Closed}")]
    public void A_server_list_without_a_usable_server_can_be_requested_again(string servers)
    {
        Open(0, servers);
        client.Plan(kq_server_list, Reply("Result=0", Second));

        client.TapButton("text_key_ui_popup_retry");

        client.WaitFor(() => client.Calls.Contains("kq_check_app_version"));
        Assert.Equal("http://localhost/2/", KQ_APICtrl.GetURL());
    }

    [Theory]
    [InlineData("", "text_key_error_closed")]
    [InlineData("Result=1", "text_key_error_maintenance")]
    [InlineData("Result=-1", "text_key_app_mismatch")]
    public void A_refused_app_version_shows_an_error_and_stops_the_sign_in(string row, string box)
    {
        client.Plan(kq_check_app_version, Reply(row));
        Open(0, Second);

        client.WaitForBox(box);
        client.Step(10);

        Assert.Equal(["kq_server_list", "kq_check_app_version"], client.Calls);
    }

    [Fact]
    public void Back_closes_the_drop_down_before_it_asks_to_quit()
    {
        const string OtherServer = "Second";
        Open(1, $"{First}; {Second}");
        client.WaitAndTap("chosenServer");
        client.WaitForText(OtherServer);

        client.Back();
        Assert.False(client.Shows(OtherServer) || client.Shows(Localization.Get("text_key_ui_quit_game")));
        client.Back();
        client.WaitForBox("text_key_ui_quit_game");
        client.Back();

        client.WaitFor(() => client.CanTap("enter"));
        Assert.False(client.Client.WantsToQuit);
    }

    private void Open(int remembered, string servers)
    {
        _ = new ScriptedSignIn();
        client.Account.a_eAccountType = KQ_AccountType.google;
        KQ_ResMGR.a_inst.a_iWorldServerID = remembered;
        client.Plan(kq_server_list, Reply("Result=0", servers));
        client.GoTo("ui_scene_login");
    }
}
