using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

public sealed class SignInTests : IDisposable
{
    private readonly AccountClient client = new(loaded: false);
    private readonly ScriptedSignIn signIn = new();

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_first_sign_in_offers_to_move_the_device_account_and_then_remembers_it()
    {
        client.Plan(kq_change_accid, Reply("Result=-1"));
        KQ_AccountMGR.a_inst.InitMGR(client.Completion);
        client.WaitForBox("text_key_ui_login_init");
        client.TapButton("text_key_ui_continue");
        client.WaitForBox("text_key_ui_login_error");
        Assert.False(File.Exists(KQ_ResMGR.a_strConfigPath));

        client.TapButton("text_key_ui_popup_retry");
        client.WaitFor(() => client.Completions == 1);

        string change = $"kq_change_accid.html?strOldID={Device.Current.Id}&btOldType=0&strNewID=user&btNewType=1";
        Assert.Equal([change, change], client.Requests);
        Assert.Equal("user", KQ_JSONCtrl.Get(KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath), "Account ID"));
    }

    [Theory]
    [InlineData("unavailable", "text_key_ui_login_error", "")]
    [InlineData("empty token", "text_key_ui_login_error", "")]
    [InlineData("device refuses", "text_key_ui_login_faulted", "busy")]
    [InlineData("cancelled", "text_key_ui_login_canceled", "")]
    [InlineData("faulted", "text_key_ui_login_error", "")]
    public void A_failed_sign_in_shows_the_reason_and_can_be_retried(string failure, string key, string fault)
    {
        client.Account.a_eAccountType = KQ_AccountType.google;
        signIn.Failure = failure;
        KQ_AccountMGR.a_inst.InitMGR(client.Completion);
        client.Step();
        Assert.Contains(Localization.Get(key) + fault, client.Texts);
        Assert.Equal(
            failure != "cancelled",
            client.LogLines.Any(line => line.Contains("signed in") && line.Contains(fault))
        );

        signIn.Failure = "";
        client.TapButton("text_key_ui_popup_retry");
        client.WaitFor(() => client.Completions == 1);

        Assert.Equal(("user", 0), (client.Account.a_strAccountID, client.Requests.Count));
    }

    [Fact]
    public void Signing_out_clears_saved_battle_settings_and_returns_to_the_sign_in_question()
    {
        var manager = KQ_AccountMGR.a_inst;
        client.Account.a_eAccountType = KQ_AccountType.google;
        (manager.a_vRaidConfig, manager.a_vTerritoryConfig, manager.a_vContinuityReward) = (new(), new(), new());
        signIn.Failure = "device refuses";
        manager.SignoutFirebase();
        client.WaitForText(Localization.Get("text_key_ui_logout_faulted") + "busy");

        signIn.Failure = "";
        client.TapButton("text_key_ui_popup_retry");
        client.WaitForBox("text_key_ui_login_init");

        Assert.Equal(
            ("ui_scene_login", null, null),
            (Scenes.Current, manager.a_vRaidConfig, manager.a_vTerritoryConfig)
        );
        Assert.NotNull(manager.a_vContinuityReward);
    }

    [Fact]
    public void A_guild_master_cannot_delete_the_account_and_stays_signed_in()
    {
        client.Plan(kq_delete_account, Reply("Result=-1"));

        client.Run(client.Account.DoAPI_DELETE_ACCOUNT());

        client.WaitForBox("text_key_cannot_delete_account_guild_master");
        Assert.Empty(signIn.Commands);
    }
}

/// <summary>Signs the current client in as "user", unless the test makes the sign-in fail.</summary>
public sealed class ScriptedSignIn : ISignIn, IAuthentication
{
    public ScriptedSignIn() => (Device.Current.SignIn, Device.Current.Authentication) = (this, this);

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
