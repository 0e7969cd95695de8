namespace Orvane.Game;

/// <summary>
/// Messages for debugging. They are switched off, so these methods do nothing. Use <see cref="Log"/> for messages that
/// developers must see.
/// </summary>
public static class KQ_Log
{
    public static void Trace(object? vSender, object? vMessage) { }

    public static void Warning(object? vSender, object? vMessage) { }

    public static void Error(object? vSender, object? vMessage) { }

    public static string GetTypeString(object? vSender) =>
        (vSender as Type ?? vSender?.GetType())?.FullName ?? "Unknown class";
}
