namespace Orvane.Engine;

/// <summary>Addresses and keys that the program passes to the game.</summary>
public sealed record ProgramSettings
{
    /// <summary>Address of the first web call, with a slash at its end.</summary>
    public string ServiceAddress { get; init; } = "http://127.0.0.1:8083/function/";

    public string SignInClientId { get; init; } = "orvane-desktop";

    /// <summary>Address of the community forum with a slash at its end, or empty if there is none.</summary>
    public string ForumAddress { get; init; } = "";
}
