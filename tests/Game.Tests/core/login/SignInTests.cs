using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how players sign in with their account of another company, and how they sign out. <see cref="ScriptedSignIn"/>
/// plays that company.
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
    public void The_first_sign_in_moves_the_account_of_the_device_to_the_player_and_is_remembered()
    {
        // The first attempt fails.
        client.Plan(kq_change_accid, Reply("Result=-1"));
        // This begins to sign in.
        Manager.InitMGR(client.Completion);
        client.WaitForBox(AskHowToSignIn);
        client.TapButton("text_key_ui_continue");
        client.WaitForBox(SignInFailed);
        Assert.False(File.Exists(KQ_ResMGR.a_strConfigPath));

        client.TapButton(Retry);
        client.WaitFor(() => client.Completions == 1);

        // Both attempts have sent the same request: it replaces the ID of the device by that of the player.
        string request = $"kq_change_accid.html?strOldID={Device.Current.Id}&btOldType=0&strNewID=user&btNewType=1";
        Assert.Equal([request, request], client.Requests);
        var settings = KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath);
        Assert.Equal("user", KQ_JSONCtrl.Get(settings, "Account ID"));
    }

    [Theory]
    [InlineData("unavailable", SignInFailed)]
    [InlineData("empty token", SignInFailed)]
    [InlineData("faulted", SignInFailed)]
    [InlineData("device refuses", "text_key_ui_login_faulted")]
    [InlineData("cancelled", "text_key_ui_login_canceled")]
    public void After_a_failed_sign_in_players_see_a_message_and_can_retry(string failure, string message)
    {
        client.Account.a_eAccountType = KQ_AccountType.google;
        signIn.Failure = failure;
        // This begins to sign in.
        Manager.InitMGR(client.Completion);
        client.WaitForBox(message);

        signIn.Failure = "";
        client.TapButton(Retry);
        client.WaitFor(() => client.Completions == 1);

        Assert.Equal("user", client.Account.a_strAccountID);

        // The account belongs to the player already.
        Assert.Empty(client.Requests);
    }

    [Fact]
    public void The_reason_of_a_failed_sign_in_is_shown_and_logged()
    {
        client.Account.a_eAccountType = KQ_AccountType.google;
        signIn.Failure = "device refuses";

        // This begins to sign in.
        Manager.InitMGR(client.Completion);
        client.Step();

        // The device has refused with the reason "busy".
        Assert.Contains(Localization.Get("text_key_ui_login_faulted") + "busy", client.Texts);
        Assert.Contains(client.LogLines, line => line.Contains("signed in") && line.Contains("busy"));
    }

    [Theory]
    [InlineData("unavailable", true)]
    [InlineData("empty token", true)]
    [InlineData("faulted", true)]
    [InlineData("cancelled", false)]
    public void Every_failed_sign_in_is_logged_unless_the_player_has_cancelled_it(string failure, bool isLogged)
    {
        client.Account.a_eAccountType = KQ_AccountType.google;
        signIn.Failure = failure;

        // This begins to sign in.
        Manager.InitMGR(client.Completion);
        client.Step();

        Assert.Equal(isLogged, client.LogLines.Any(line => line.Contains("signed in")));
    }

    [Fact]
    public void Players_can_retry_to_sign_out()
    {
        client.Account.a_eAccountType = KQ_AccountType.google;
        signIn.Failure = "device refuses";
        Manager.SignoutFirebase();
        client.WaitForText(Localization.Get("text_key_ui_logout_faulted") + "busy");

        // Now the device no longer refuses.
        signIn.Failure = "";
        client.TapButton(Retry);

        client.WaitForBox(AskHowToSignIn);
        Assert.Equal("ui_scene_login", Scenes.Current);
    }

    [Fact]
    public void Signing_out_clears_what_the_player_has_set_for_fights()
    {
        client.Account.a_eAccountType = KQ_AccountType.google;
        Manager.a_vRaidConfig = new();
        Manager.a_vTerritoryConfig = new();
        Manager.a_vContinuityReward = new();

        Manager.SignoutFirebase();
        client.WaitForBox(AskHowToSignIn);

        Assert.Null(Manager.a_vRaidConfig);
        Assert.Null(Manager.a_vTerritoryConfig);

        // The rewards of repeated runs stay until another player signs in.
        Assert.NotNull(Manager.a_vContinuityReward);
    }

    [Fact]
    public void A_guild_master_cannot_delete_the_account_and_stays_signed_in()
    {
        // The service refuses because the guild would have no master any more.
        client.Plan(kq_delete_account, Reply("Result=-1"));

        client.Run(client.Account.DoAPI_DELETE_ACCOUNT());

        client.WaitForBox("text_key_cannot_delete_account_guild_master");

        // The game has not signed the player out.
        Assert.Empty(signIn.Commands);
    }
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
