using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the choice of a server after the sign-in. Players see a list with the selected server, and a button to enter.
/// After that, the game checks its version.
/// </summary>
public sealed class ServerChoiceTests : IDisposable
{
    // Entries of the list. "HasNick" marks servers on which the player has an account. A rate or magnification above 0
    // recommends a server to new players. The status 0 means that it is closed.
    private const string Server1 = "ID=1, Name=First, URL=http://localhost/1/, StatusCode=1";
    private const string Recommended2 = "ID=2, Name=Second, URL=http://localhost/2/, StatusCode=2, Magnification=5";
    private const string Closed3 = "ID=3, Name=Closed, URL=http://localhost/3/, StatusCode=0, Rate=100";
    private const string WithAccount = "HasNick=1";

    private const string Enter = "enter";
    private const string AllClosed = "text_key_error_closed";
    private const string NoServer = "";
    private const int NoLastServer = 0;

    private readonly AccountClient client = new(loaded: false);

    public void Dispose() => client.Dispose();

    [Fact]
    public void New_players_get_the_server_that_the_service_recommends()
    {
        string withoutAddress = "ID=1, StatusCode=1, Rate=900";
        string withoutId = "ID=0, StatusCode=1, Rate=900";

        OpenServerList(NoLastServer, $"{Server1}; {Recommended2}; {Closed3}; {withoutId}; {withoutAddress}");

        // The service recommends server 2. The closed server and the entries without an ID or address have higher
        // rates, which mean a stronger recommendation, but nobody can enter them.
        CheckSelectedServer(2);
    }

    [Theory]
    [InlineData(NoLastServer, $"{Recommended2}; {Server1}, {WithAccount}", 1)] // The other server is recommended.
    [InlineData(1, $"{Server1}; {Recommended2}, {WithAccount}", 2)] // Another player has used this device.
    public void A_server_on_which_the_player_has_an_account_is_selected_first(
        int lastServer,
        string servers,
        int selected
    )
    {
        OpenServerList(lastServer, servers);

        CheckSelectedServer(selected);
    }

    [Theory]
    [InlineData($"{Server1}, {WithAccount}; {Recommended2}, {WithAccount}")] // The player has an account on both.
    [InlineData($"{Server1}; {Recommended2}")] // The player has no account.
    public void Among_equal_servers_the_one_that_was_used_last_is_selected_again(string servers)
    {
        OpenServerList(lastServer: 1, servers);

        CheckSelectedServer(1);
    }

    [Fact]
    public void Another_server_is_selected_if_the_last_one_no_longer_exists()
    {
        // Server 9 is not in the list any more.
        OpenServerList(lastServer: 9, Recommended2);

        CheckSelectedServer(2);
    }

    [Fact]
    public void A_closed_server_cannot_be_entered_even_if_it_was_chosen_last_time()
    {
        OpenServerList(lastServer: 3, $"{Server1}; {Closed3}");
        client.WaitAndTap(Enter);
        client.WaitForBox("text_key_ui_server_closed_choose");
        client.TapButton("text_key_ui_ok");

        // It cannot be chosen from the list either.
        client.WaitAndTap("Closed");
        Assert.Equal(["kq_server_list"], client.Calls);

        client.WaitAndTap("First");
        client.WaitAndTap(Enter);
        Assert.Equal("http://localhost/1/", KQ_APICtrl.GetURL());
        Assert.Equal("kq_check_app_version", client.Calls.ElementAt(1));
    }

    [Theory]
    [InlineData(3, Closed3)] // The player was on this server last time.
    [InlineData(NoLastServer, $"{Closed3}, {WithAccount}")] // The player has an account there.
    [InlineData(3, $"{Closed3}; ID=4, StatusCode=0")] // There are two closed servers.
    public void While_all_servers_are_closed_players_can_ask_again(int lastServer, string servers)
    {
        OpenServerList(lastServer, servers);
        client.WaitForBox(AllClosed);
        Assert.Equal(["kq_server_list"], client.Calls);

        // Now the server opens. Because it is the only one, the player enters it at once.
        client.Plan(kq_server_list, Reply("Result=0", Closed3.Replace("StatusCode=0", "StatusCode=1")));
        client.TapButton(Retry);

        WaitForVersionCheck();
        Assert.Equal("http://localhost/3/", KQ_APICtrl.GetURL());
    }

    [Theory]
    [InlineData(NoServer)]
    [InlineData($"{Server1}; {Closed3}")] // One is not recommended to new players, and the other one is closed.
    public void A_server_list_without_a_usable_server_can_be_requested_again(string servers)
    {
        OpenServerList(NoLastServer, servers);
        client.Plan(kq_server_list, Reply("Result=0", Recommended2));

        client.TapButton(Retry);

        WaitForVersionCheck();
        Assert.Equal("http://localhost/2/", KQ_APICtrl.GetURL());
    }

    [Theory]
    [InlineData("", AllClosed)] // The reply is empty.
    [InlineData("Result=1", "text_key_error_maintenance")]
    [InlineData("Result=-1", "text_key_app_mismatch")]
    public void If_the_server_refuses_this_version_of_the_game_players_see_why_and_cannot_sign_in(
        string versionReply,
        string message
    )
    {
        client.Plan(kq_check_app_version, Reply(versionReply));

        OpenServerList(NoLastServer, Recommended2);

        client.WaitForBox(message);
        client.Step(10);
        Assert.Equal(["kq_server_list", "kq_check_app_version"], client.Calls);
    }

    [Fact]
    public void Escape_closes_the_list_of_servers_before_it_asks_whether_to_quit()
    {
        const string AskToQuit = "text_key_ui_quit_game";
        const string OtherServer = "Second";
        OpenServerList(lastServer: 1, $"{Server1}; {Recommended2}");

        // This opens the list.
        client.WaitAndTap("chosenServer");
        client.WaitForText(OtherServer);

        client.Back();
        Assert.False(client.Shows(OtherServer));
        Assert.True(client.Hides(AskToQuit));

        client.Back();
        client.WaitForBox(AskToQuit);

        // Another press closes the question.
        client.Back();
        client.WaitFor(() => client.CanTap(Enter));
        Assert.False(client.Client.WantsToQuit);
    }

    /// <summary>Signs in, and gets a list of servers. Semicolons separate them.</summary>
    private void OpenServerList(int lastServer, string servers)
    {
        _ = new ScriptedSignIn();
        client.Account.a_eAccountType = KQ_AccountType.google;
        KQ_ResMGR.a_inst.a_iWorldServerID = lastServer;
        client.Plan(kq_server_list, Reply("Result=0", servers));
        client.GoTo("ui_scene_login");
    }

    private void CheckSelectedServer(int expected)
    {
        client.WaitFor(() => client.CanTap(Enter));
        Assert.Equal(expected, KQ_ResMGR.a_inst.a_iWorldServerID);
        Assert.Equal($"http://localhost/{expected}/", KQ_APICtrl.GetURL());

        // The game has not entered it yet.
        Assert.Equal(["kq_server_list"], client.Calls);
    }

    private void WaitForVersionCheck() => client.WaitFor(() => client.Calls.Contains("kq_check_app_version"));
}
