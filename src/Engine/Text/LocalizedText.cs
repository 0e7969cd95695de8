namespace Orvane.Engine;

/// <summary>
/// A text among the values of another, such as a name in a sentence. It is read anew whenever the language changes.
/// </summary>
public sealed class LocalizedText(string? key, params object?[] values)
{
    public override string ToString() => values.Length == 0 ? Localization.Get(key) : Localization.Format(key, values);
}
