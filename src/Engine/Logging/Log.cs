namespace Orvane.Engine;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

/// <summary>
/// The current client's log. A message says what failed, on what, and what to do. An error fails any test that did not
/// announce it.
/// </summary>
public static class Log
{
    public static void Info(string message) => Client.Current.Log.Write(LogLevel.Info, message);

    /// <summary>For trouble that comes from outside and that the game copes with.</summary>
    public static void Warning(string message) => Client.Current.Log.Write(LogLevel.Warning, message);

    public static void Error(string message, Exception? cause = null) =>
        Client.Current.Log.Write(LogLevel.Error, cause == null ? message : $"{message}: {cause}");

    /// <summary>From now on this text (a token, an account or device identity) is masked wherever it appears.</summary>
    public static void Mask(string? secret) => Client.Current.Log.Mask(secret);
}
