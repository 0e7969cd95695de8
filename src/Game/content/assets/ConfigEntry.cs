using System.Globalization;

namespace Orvane.Game;

/// <summary>
/// A value of the local configuration. It knows how to take the value from the file, and how to write it there as a
/// text.
/// </summary>
/// <param name="Key">Name of the value in the file.</param>
/// <param name="Read">Takes the value from the file.</param>
/// <param name="GetText">Returns the text for the file. Null means that the value is not set.</param>
internal sealed record ConfigEntry(string Key, Action<JsonNode> Read, Func<string?> GetText)
{
    public void Write(JsonNode file) => KQ_JSONCtrl.Set(file, Key, GetText());

    public static ConfigEntry Words(string key, Func<string> get, Action<string> set) =>
        new(
            key,
            vFile => set(KQ_JSONCtrl.Get(vFile, key, "")),
            () => get() is { Length: > 0 } strText ? strText : null
        );

    /// <param name="missing">The value if the file does not have it.</param>
    public static ConfigEntry Number(string key, Func<int> get, Action<int> set, int missing = 0) =>
        new(key, vFile => set(KQ_JSONCtrl.GetINT(vFile, key, missing)), () => FieldText.Format(get()));

    /// <summary>
    /// A number from 0 to <paramref name="top"/>. Other numbers in the file are corrected, because the number is used
    /// as an index.
    /// </summary>
    public static ConfigEntry Step(string key, int top, Func<int> get, Action<int> set, int missing = 0) =>
        Number(key, get, iValue => set(Math.Clamp(iValue, 0, top)), missing);

    public static ConfigEntry Long(string key, Func<long> get, Action<long> set) =>
        new(key, vFile => set(KQ_JSONCtrl.GetLONG(vFile, key)), () => FieldText.Format(get()));

    /// <param name="keepWhenMissing">True to keep the current value if the file does not have it.</param>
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
