using System.Globalization;

namespace Orvane.Game;

/// <summary>
/// One key of the local configuration: how its value is taken from the file, and the text that is stored for it.
/// </summary>
internal sealed record ConfigEntry(string Key, Action<JsonNode> Read, Func<string?> Text)
{
    public void Write(JsonNode file) => KQ_JSONCtrl.Set(file, Key, Text());

    public static ConfigEntry Words(string key, Func<string> get, Action<string> set) =>
        new(
            key,
            vFile => set(KQ_JSONCtrl.Get(vFile, key, "")),
            () => get() is { Length: > 0 } strText ? strText : null
        );

    public static ConfigEntry Number(string key, Func<int> get, Action<int> set, int missing = 0) =>
        new(key, vFile => set(KQ_JSONCtrl.GetINT(vFile, key, missing)), () => FieldText.Format(get()));

    /// <summary>A number that indexes the stops of a slider or a list, whatever the file says.</summary>
    public static ConfigEntry Step(string key, int top, Func<int> get, Action<int> set, int missing = 0) =>
        Number(key, get, iValue => set(Math.Clamp(iValue, 0, top)), missing);

    public static ConfigEntry Long(string key, Func<long> get, Action<long> set) =>
        new(key, vFile => set(KQ_JSONCtrl.GetLONG(vFile, key)), () => FieldText.Format(get()));

    public static ConfigEntry Byte(string key, Func<byte> get, Action<byte> set, bool keepWhenMissing = false) =>
        new(
            key,
            vFile => set(KQ_JSONCtrl.GetBYTE(vFile, key, keepWhenMissing ? get() : default)),
            () => FieldText.Format(get())
        );

    public static ConfigEntry Flag(string key, Func<bool> get, Action<bool> set) =>
        Number(key, () => get() ? 1 : 0, iValue => set(iValue != 0));

    public static ConfigEntry Fraction(string key, Func<double> get, Action<double> set) =>
        new(key, vFile => set(KQ_JSONCtrl.GetFLOAT(vFile, key)), () => get().ToString(CultureInfo.InvariantCulture));

    public static ConfigEntry Date(string key, Func<DateTime> get, Action<DateTime> set) =>
        new(
            key,
            vFile => set(KQ_JSONCtrl.GetDateTime(vFile, key)),
            () => get().ToString("o", CultureInfo.InvariantCulture)
        );
}
