namespace Orvane.Engine;

/// <summary>
/// Decides what happens with errors in layouts. The game only logs them. The content build collects them, and also
/// makes checks that would take too long in the game.
/// </summary>
public sealed class LayoutChecks
{
    public static LayoutChecks Current => Client.State<LayoutChecks>();

    /// <summary>Called with the file, the line and the message of each error.</summary>
    public Action<LayoutLocation, string> Report { get; set; } = (place, message) => Log.Error($"{place}: {message}");

    /// <summary>Called with each value of a field that is marked with <see cref="TextKeyAttribute"/>.</summary>
    public Action<LayoutLocation, string>? CheckTextKey { get; set; }

    /// <summary>Called with each value of a field that is marked with <see cref="AssetNameAttribute"/>.</summary>
    public Action<LayoutLocation, string, Type>? CheckAssetName { get; set; }
}
