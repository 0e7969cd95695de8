namespace Orvane.Engine;

/// <summary>Where the client's layout errors go, and the checks that only the content build can make.</summary>
public sealed class LayoutChecks
{
    public static LayoutChecks Current => Client.State<LayoutChecks>();

    public Action<LayoutLocation, string> Report { get; set; } = (place, message) => Log.Error($"{place}: {message}");

    /// <summary>Gets each value of a field marked <see cref="TextKeyAttribute"/>.</summary>
    public Action<LayoutLocation, string>? CheckTextKey { get; set; }

    /// <summary>Gets each value of a field marked <see cref="AssetNameAttribute"/>.</summary>
    public Action<LayoutLocation, string, Type>? CheckAssetName { get; set; }
}
