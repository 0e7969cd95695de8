namespace Orvane.Game;

// Stand-ins. The owner deletes what collides.

// PENDING(ui): delete this when the engine's Localization is in; it hides that one.
internal static class Localization
{
    public static IReadOnlyList<string> Languages => [];
    public static string Language { get => ""; set { } }
    public static void Load(string csv) { }
    public static string Get(string? key) => key ?? "";
    public static string Format(string? key, params object?[] values) => key ?? "";
}
