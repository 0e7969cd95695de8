namespace Orvane.Engine;

/// <summary>
/// Decides what happens with errors in layouts. The game only logs them. The content build collects them, and also
/// makes checks that would take too long when players load a layout.
/// </summary>
public sealed class LayoutChecks
{
    public static LayoutChecks Current => Client.State<LayoutChecks>();

    /// <summary>Called with the file, the line and the message of each error.</summary>
    public Action<LayoutLocation, string> Report { get; set; } = (place, message) => Log.Error($"{place}: {message}");

    /// <summary>Called with each value of a field that is marked with <see cref="TextKeyAttribute"/>.</summary>
    public Action<LayoutLocation, string>? CheckTextKey { get; private set; }

    /// <summary>Called with each value of a field that is marked with <see cref="AssetNameAttribute"/>.</summary>
    public Action<LayoutLocation, string, Type>? CheckAssetName { get; private set; }

    /// <summary>Makes all checks from now on, and reports text keys and assets that don't exist.</summary>
    public void CheckEverything(Func<string, bool> hasText, Func<string, Type, bool> hasAsset)
    {
        CheckTextKey = (place, key) =>
        {
            if (!hasText(key))
                Report(place, $"There is no text \"{key}\"");
        };
        CheckAssetName = (place, name, type) =>
        {
            if (!hasAsset(name, type))
                Report(place, $"There is no {type.Name} \"{name}\"");
        };
    }
}
