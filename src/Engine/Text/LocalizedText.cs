namespace Orvane.Engine;

/// <summary>
/// A text that is inserted into another one, such as the name of an item in a sentence. It is translated each time it
/// is shown, so it follows a change of the language.
/// </summary>
public sealed class LocalizedText(string? key, params object?[] values)
{
    public override string ToString() => values.Length == 0 ? Localization.Get(key) : Localization.Format(key, values);
}
