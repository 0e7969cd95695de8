namespace Orvane.Game;

/// <summary>The game's own diagnostics, mute by design. What a developer must see goes to <see cref="Log"/>.</summary>
public static class KQ_Log
{
    public static void Trace(object? vSender, object? vMessage) { }

    public static void Warning(object? vSender, object? vMessage) { }

    public static void Error(object? vSender, object? vMessage) { }

    public static string GetTypeString(object? vSender) =>
        (vSender as Type ?? vSender?.GetType())?.FullName ?? "Unknown class";
}
