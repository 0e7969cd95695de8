namespace Orvane.Engine;

/// <summary>The addresses and keys that the program hands to the game.</summary>
public sealed record ProgramSettings
{
    /// <summary>Where the first web call goes; it ends with a slash.</summary>
    public string ServiceAddress { get; init; } = "http://127.0.0.1:8083/function/";

    public string SignInClientId { get; init; } = "orvane-desktop";

    public int TrackingAppId { get; init; }

    public string TrackingAppKey { get; init; } = "";

    /// <summary>The home of the community forum, ending with a slash; empty when there is none.</summary>
    public string ForumAddress { get; init; } = "";
}
