namespace Orvane.Engine;

public enum SignInCommand
{
    SignIn = 0,
    SignOut = 1,
    Revoke = 2,
}

/// <summary>The device's side of signing in: it proves who the player is with an identity token.</summary>
public interface ISignIn
{
    /// <summary>
    /// Runs a command. The answer comes on the main thread: whether it succeeded, and the identity token of a sign-in
    /// or else a text, possibly empty, about the outcome.
    /// </summary>
    void Execute(string clientId, SignInCommand command, Action<bool, string> answer);
}

public enum AuthenticationStatus
{
    Completed,
    Cancelled,
    Faulted,
}

/// <summary>
/// How an authentication ended; the text is the user id when it completed and the fault's when it faulted.
/// </summary>
public readonly record struct AuthenticationResult(AuthenticationStatus Status, string Text);

/// <summary>Turns an identity token into the user id that the account is kept under.</summary>
public interface IAuthentication : IOptionalService
{
    /// <summary>The answer comes on the main thread.</summary>
    void SignIn(string identityToken, Action<AuthenticationResult> answer);

    void SignOut();
}

public sealed class NoSignIn : ISignIn
{
    public void Execute(string clientId, SignInCommand command, Action<bool, string> answer) => answer(false, "");
}

public sealed class NoAuthentication : IAuthentication
{
    public bool IsAvailable => false;

    public void Repair(Action ended) => ended();

    public void SignIn(string identityToken, Action<AuthenticationResult> answer) =>
        answer(new(AuthenticationStatus.Faulted, ""));

    public void SignOut() { }
}
