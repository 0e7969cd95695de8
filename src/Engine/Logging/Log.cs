namespace Orvane.Engine;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

/// <summary>
/// The current client's log. A good message says what failed, for which object, and what to do about it. A test fails
/// if an error is logged that the test has not announced.
/// </summary>
public static class Log
{
    public static void Info(string message) => Client.Current.Log.Write(LogLevel.Info, message);

    /// <summary>Logs a problem that comes from outside the game and that the game can handle.</summary>
    public static void Warning(string message) => Client.Current.Log.Write(LogLevel.Warning, message);

    public static void Error(string message, Exception? cause = null) =>
        Client.Current.Log.Write(LogLevel.Error, cause == null ? message : $"{message}: {cause}");

    /// <summary>
    /// Replaces this text with *** in all later log lines. Use it for tokens, account names and device identities.
    /// </summary>
    public static void Mask(string? secret) => Client.Current.Log.Mask(secret);
}
