namespace Orvane.Wire;

/// <summary>Web calls for signing in. The local service answers them in place of a sign-in provider.</summary>
public static class SignInCalls
{
    /// <summary>
    /// Asks who is signed in on this device. The reply has "Result" 0 and a "Token", or "Result" 1 and in "table1" a
    /// list of the players who can sign in.
    /// </summary>
    public const string Current = "signin_current";

    /// <summary>
    /// Signs in as the player "lPlayer", unless somebody is already signed in on this device. The reply has a "Token".
    /// </summary>
    public const string Choose = "signin_choose";

    /// <summary>Returns the "User ID" for the token "strToken". Only the last token of a device is valid.</summary>
    public const string Verify = "signin_verify";

    /// <summary>Signs out.</summary>
    public const string Leave = "signin_leave";

    /// <summary>The value of "lPlayer" that creates a new player.</summary>
    public const long NewPlayer = 0;
}
