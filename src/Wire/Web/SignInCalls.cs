namespace Orvane.Wire;

/// <summary>
/// The calls with which the local service stands in for a sign-in provider. They lie beside the game's own calls.
/// </summary>
public static class SignInCalls
{
    /// <summary>
    /// "Result" 0 and a "Token" for a device that is signed in; else 1, and in "table1" the players to choose from.
    /// </summary>
    public const string Current = "signin_current";

    /// <summary>Signs the device in as "lPlayer", unless it is signed in already, and gives a "Token".</summary>
    public const string Choose = "signin_choose";

    /// <summary>Trades "strToken", the latest that this device was given, for the "User ID".</summary>
    public const string Verify = "signin_verify";

    public const string Leave = "signin_leave";

    public const long NewPlayer = 0;
}
