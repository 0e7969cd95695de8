using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how players sign in with their account of another company, and how they sign out. <see cref="ScriptedSignIn"/>
/// plays that company. At first, the account of a new player belongs to their device. The first sign-in moves it to the
/// ID with which they sign in.
/// </summary>
public sealed class SignInTests : IDisposable
{
    private const string AskHowToSignIn = "text_key_ui_login_init";
    private const string SignInFailed = "text_key_ui_login_error";

    private readonly AccountClient client = new(loaded: false);
    private readonly ScriptedSignIn signIn = new();

    private static KQ_AccountMGR Manager => KQ_AccountMGR.a_inst;

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_first_sign_in_moves_the_account_from_the_device_to_the_player_and_is_remembered()
    {
        BeginFirstSignIn();
        WaitUntilSignedIn();

        // This request replaces the ID of the device (type 0) by that of the player (type 1).
        string device = Device.Current.Id;
        Assert.Equal(
            [$"kq_change_accid.html?strOldID={device}&btOldType=0&strNewID=user&btNewType=1"],
            client.Requests
        );

        // The next start reads from the settings file who has signed in.
        var settings = KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath);
        Assert.Equal("user", KQ_JSONCtrl.Get(settings, "Account ID"));
    }

    [Fact]
    public void If_the_account_cannot_be_moved_from_the_device_to_the_player_they_can_retry()
    {
        // The service refuses the first attempt.
        client.PlanReply(kq_change_accid, Reply("Result=-1"));
        BeginFirstSignIn();
        client.WaitForMessageBox(SignInFailed);

        // Nothing was saved yet.
        Assert.False(File.Exists(KQ_ResMGR.a_strConfigPath));

        client.TapButton(Retry);
        WaitUntilSignedIn();

        // The game has sent the same request again.
        Assert.Equal(2, client.Requests.Count);
        Assert.Equal(client.Requests[0], client.Requests[1]);
    }

    [Fact]
    public void Later_sign_ins_do_not_move_the_account_again()
    {
        BeginLaterSignIn();
        WaitUntilSignedIn();

        // Only moving the account would need a request.
        Assert.Empty(client.Requests);
    }

    [Theory]
    [InlineData("unavailable", SignInFailed)]
    [InlineData("empty token", SignInFailed)]
    [InlineData("faulted", SignInFailed)]
    [InlineData("device refuses", "text_key_ui_login_faulted")] // Only this failure has a reason, which is shown, too.
    [InlineData("cancelled", "text_key_ui_login_canceled")]
    public void After_a_failed_sign_in_players_see_a_message_and_can_retry(string failure, string message)
    {
        signIn.Failure = failure;
        BeginLaterSignIn();
        client.WaitForMessageBox(message);

        // The next attempt succeeds.
        signIn.Failure = "";
        client.TapButton(Retry);
        WaitUntilSignedIn();

        Assert.Equal("user", client.Account.a_strAccountID);
    }

    [Fact]
    public void The_reason_of_a_failed_sign_in_is_shown_and_logged()
    {
        // The player has signed in before. This time, the device refuses it, and gives "busy" as the reason.
        signIn.Failure = "device refuses";
        BeginLaterSignIn();
        client.Step();

        Assert.Contains(Localization.Get("text_key_ui_login_faulted") + "busy", client.Texts);
        Assert.Contains(client.LogLines, line => line.Contains("Nobody could be signed in: busy"));
    }

    [Theory]
    [InlineData("unavailable", true)]
    [InlineData("empty token", true)]
    [InlineData("faulted", true)]
    [InlineData("cancelled", false)]
    public void Every_failed_sign_in_is_logged_unless_the_player_has_cancelled_it(string failure, bool isLogged)
    {
        signIn.Failure = failure;

        BeginLaterSignIn();
        client.Step();

        // The log says "Nobody could be signed in", or "Nobody can be signed in" if the device has no such service.
        Assert.Equal(isLogged, client.LogLines.Any(line => line.Contains("be signed in")));
    }

    [Fact]
    public void If_signing_out_fails_players_see_the_reason_and_can_retry()
    {
        // The player is signed in.
        client.Account.a_eAccountType = KQ_AccountType.google;

        // The device gives "busy" as the reason.
        signIn.Failure = "device refuses";
        Manager.SignoutFirebase();
        client.WaitForText(Localization.Get("text_key_ui_logout_faulted") + "busy");

        // The next attempt succeeds.
        signIn.Failure = "";
        client.TapButton(Retry);

        // The player is signed out now, so the game asks how to sign in.
        client.WaitForMessageBox(AskHowToSignIn);
        Assert.Equal("ui_scene_login", Scenes.Current);
    }

    [Fact]
    public void Signing_out_clears_the_settings_of_the_next_fight_but_not_the_rewards_of_repeated_runs()
    {
        client.Account.a_eAccountType = KQ_AccountType.google;

        // These are the settings of the next raid and territory war, and the rewards of repeated runs.
        Manager.a_vRaidConfig = new();
        Manager.a_vTerritoryConfig = new();
        Manager.a_vContinuityReward = new();

        Manager.SignoutFirebase();
        client.WaitForMessageBox(AskHowToSignIn);

        Assert.Null(Manager.a_vRaidConfig);
        Assert.Null(Manager.a_vTerritoryConfig);

        // The rewards stay in case the same player signs in again. They are cleared when another player does.
        Assert.NotNull(Manager.a_vContinuityReward);
    }

    [Fact]
    public void A_guild_master_cannot_delete_the_account_and_stays_signed_in()
    {
        // The service refuses because the guild would have no master any more.
        client.PlanReply(kq_delete_account, Reply("Result=-1"));

        client.Run(client.Account.DoAPI_DELETE_ACCOUNT());

        client.WaitForMessageBox("text_key_cannot_delete_account_guild_master");

        // The device got no command to sign the player out.
        Assert.Empty(signIn.Commands);
    }

    /// <summary>Signs in a new player. The game first asks whether to continue.</summary>
    private void BeginFirstSignIn()
    {
        Manager.InitMGR(client.CountedCallback);
        client.WaitForMessageBox(AskHowToSignIn);
        client.TapButton("text_key_ui_continue");
    }

    /// <summary>Signs in a player to whom the account already belongs. The game asks nothing first.</summary>
    private void BeginLaterSignIn()
    {
        client.Account.a_eAccountType = KQ_AccountType.google;
        Manager.InitMGR(client.CountedCallback);
    }

    /// <summary>The game runs the callback when the player is signed in.</summary>
    private void WaitUntilSignedIn() => client.WaitFor(() => client.CallbackRuns == 1);
}

/// <summary>
/// Signs the current client in as "user", unless <see cref="Failure"/> says what goes wrong.
/// </summary>
public sealed class ScriptedSignIn : ISignIn, IAuthentication
{
    public ScriptedSignIn() => (Device.Current.SignIn, Device.Current.Authentication) = (this, this);

    /// <summary>
    /// Empty, "unavailable", "device refuses", "empty token", "cancelled" or "faulted".
    /// </summary>
    public string Failure { get; set; } = "";

    public List<SignInCommand> Commands { get; } = [];

    public bool IsAvailable => Failure != "unavailable";

    public void Repair(Action ended) => ended();

    public void Execute(string clientId, SignInCommand command, Action<bool, string> answer)
    {
        Commands.Add(command);
        answer(
            Failure != "device refuses",
            Failure switch
            {
                "device refuses" => "busy",
                "empty token" => "",
                _ => "token",
            }
        );
    }

    public void SignIn(string identityToken, Action<AuthenticationResult> answer) =>
        answer(
            Failure switch
            {
                "cancelled" => new(AuthenticationStatus.Cancelled, ""),
                "faulted" => new(AuthenticationStatus.Faulted, ""),
                _ => new(AuthenticationStatus.Completed, "user"),
            }
        );

    public void SignOut() { }
}
