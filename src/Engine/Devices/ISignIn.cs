namespace Orvane.Engine;

public enum SignInCommand
{
    SignIn = 0,
    SignOut = 1,
    Revoke = 2,
}

/// <summary>Lets players sign in. The result is an identity token, which proves who they are.</summary>
public interface ISignIn
{
    /// <summary>Runs a command and calls <paramref name="answer"/> on the main thread when it is done.</summary>
    /// <param name="answer">
    /// Gets whether the command has succeeded, and a text. After signing in, the text is the identity token. Otherwise
    /// it describes the result, or is empty.
    /// </param>
    void Execute(string clientId, SignInCommand command, Action<bool, string> answer);
}

public enum AuthenticationStatus
{
    Completed,
    Cancelled,
    Faulted,
}

/// <summary>Result of an authentication.</summary>
/// <param name="Text">The user id if the authentication was completed, or a description of the error.</param>
public readonly record struct AuthenticationResult(AuthenticationStatus Status, string Text);

/// <summary>Exchanges an identity token for the user id that belongs to the player's account.</summary>
public interface IAuthentication : IOptionalService
{
    /// <summary>Calls <paramref name="answer"/> on the main thread when the result is known.</summary>
    void SignIn(string identityToken, Action<AuthenticationResult> answer);

    void SignOut();
}

/// <summary>Refuses every command.</summary>
public sealed class NoSignIn : ISignIn
{
    public void Execute(string clientId, SignInCommand command, Action<bool, string> answer) => answer(false, "");
}

public sealed class NoAuthentication : IAuthentication
{
    public bool IsAvailable => false;

    public void Repair(Action ended) => ended();

    public void SignIn(string identityToken, Action<AuthenticationResult> answer) =>
        answer(new AuthenticationResult(AuthenticationStatus.Faulted, ""));

    public void SignOut() { }
}
