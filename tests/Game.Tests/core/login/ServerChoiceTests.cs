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
    private const string NoServer = "";
    private const int NoLastServer = 0;

    private readonly AccountClient client = new(loaded: false);

    public void Dispose() => client.Dispose();

    [Fact]
    public void New_players_get_the_server_that_the_service_recommends()
    {
        OpenServerList(NoLastServer, $"{Server1}; {Recommended2}; {Closed3}");

        CheckSelectedServer(2);
    }

    [Fact]
    public void Servers_without_an_id_or_with_the_id_of_another_one_are_ignored()
    {
        // The high rates would recommend these servers more than any other.
        string withoutId = "ID=0, StatusCode=1, Rate=900";
        string withIdOfServer1 = "ID=1, StatusCode=1, Rate=900";

        OpenServerList(NoLastServer, $"{Server1}; {Recommended2}; {withoutId}; {withIdOfServer1}");

        CheckSelectedServer(2);
    }

    [Fact]
    public void A_server_on_which_the_player_has_an_account_is_preferred_to_a_recommended_one()
    {
        OpenServerList(NoLastServer, $"{Recommended2}; {Server1}, {WithAccount}");

        CheckSelectedServer(1);
    }

    [Fact]
    public void The_server_that_was_used_last_is_selected_again_even_if_the_player_has_an_account_on_another()
    {
        OpenServerList(lastServer: 1, $"{Server1}; {Recommended2}, {WithAccount}");

        CheckSelectedServer(1);
    }

    [Fact]
    public void Another_server_is_selected_if_the_last_one_no_longer_exists()
    {
        // Server 9 is not in the list any more, only server 2.
        OpenServerList(lastServer: 9, Recommended2);

        CheckSelectedServer(2);
    }

    [Fact]
    public void Players_cannot_choose_a_closed_server()
    {
        OpenServerList(lastServer: 1, $"{Server1}; {Closed3}");
        client.WaitAndTap("chosenServer");

        client.WaitAndTap("Closed");

        // The list stays open.
        client.PressEscape();
        CheckSelectedServer(1);
    }

    /// <summary>Only the server itself knows why it is closed, and whether it lets this player in after all.</summary>
    [Theory]
    [InlineData(3, Closed3)] // The player was on this server last time.
    [InlineData(NoLastServer, $"{Closed3}, {WithAccount}")] // The player has an account there.
    public void If_the_only_server_is_closed_players_who_have_been_there_enter_it_at_once(
        int lastServer,
        string servers
    )
    {
        OpenServerList(lastServer, servers);

        CheckEnteredServer(3);
    }

    [Fact]
    public void A_closed_server_that_was_used_last_can_be_entered_from_the_list()
    {
        OpenServerList(lastServer: 3, $"{Server1}; {Closed3}");

        client.WaitAndTap(Enter);

        CheckEnteredServer(3);
    }

    [Theory]
    [InlineData(NoServer)]
    [InlineData($"{Server1}; {Closed3}")] // Server 1 accepts no new players, and server 3 is closed.
    public void If_no_server_accepts_new_players_they_can_request_the_list_again(string servers)
    {
        OpenServerList(NoLastServer, servers);

        // A message offers to retry. The new list has only server 2, so the player enters it at once.
        PlanServerList(Recommended2);
        client.TapButton(Retry);

        CheckEnteredServer(2);
    }

    [Theory]
    [InlineData("", "text_key_error_closed")] // The reply is empty.
    [InlineData("Result=1", "text_key_error_maintenance")]
    [InlineData("Result=-1", "text_key_app_mismatch")]
    public void If_the_check_of_the_version_fails_players_see_why_and_cannot_sign_in(string reply, string message)
    {
        const string OnlyServer = Recommended2;
        client.PlanReply(kq_check_app_version, Reply(reply));

        // The game enters the only server at once, and begins with this check.
        OpenServerList(NoLastServer, OnlyServer);
        client.WaitForMessageBox(message);

        // Nothing follows after the check.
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

        client.PressEscape();
        Assert.False(client.Shows(OtherServer));
        Assert.True(client.IsTextAbsent(AskToQuit));

        client.PressEscape();
        client.WaitForMessageBox(AskToQuit);

        // Another press closes the question.
        client.PressEscape();
        client.WaitFor(() => client.CanTap(Enter));
        Assert.False(client.Client.WantsToQuit);
    }

    /// <summary>Signs in, and gets a list of servers. Semicolons separate them.</summary>
    private void OpenServerList(int lastServer, string servers)
    {
        _ = new ScriptedSignIn();
        client.Account.a_eAccountType = KQ_AccountType.google;
        KQ_ResMGR.a_inst.a_iWorldServerID = lastServer;
        PlanServerList(servers);
        client.GoTo("ui_scene_login");
    }

    /// <summary>Sets the list that the game gets when it requests the servers the next time.</summary>
    private void PlanServerList(string servers) => client.PlanReply(kq_server_list, Reply("Result=0", servers));

    private void CheckSelectedServer(int expected)
    {
        client.WaitFor(() => client.CanTap(Enter));
        Assert.Equal(expected, KQ_ResMGR.a_inst.a_iWorldServerID);
        Assert.Equal($"http://localhost/{expected}/", KQ_APICtrl.GetURL());
        CheckThatNoServerWasEntered();
    }

    /// <summary>When players enter a server, the game first checks its version there.</summary>
    private void CheckEnteredServer(int expected)
    {
        client.WaitFor(() => client.Calls.Contains("kq_check_app_version"));
        Assert.Equal($"http://localhost/{expected}/", KQ_APICtrl.GetURL());
    }

    private void CheckThatNoServerWasEntered() => Assert.Equal(["kq_server_list"], client.Calls);
}
