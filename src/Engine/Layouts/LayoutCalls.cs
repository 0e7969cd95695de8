namespace Orvane.Engine;

/// <summary>
/// Reads a call such as <c>#box.Show(2, 'a text', #other)</c> and makes sure that the operation exists and takes these
/// values.
/// </summary>
internal static class LayoutCalls
{
    public static Callback Read(string text, LayoutScope scope)
    {
        int open = text.IndexOf('(');
        int dot = open < 0 ? -1 : text.LastIndexOf('.', open);
        if (!text.StartsWith('#') || dot < 0 || !text.EndsWith(')'))
            throw new FormatException($"\"{text}\" is no call: write #id.Operation(values)");
        string name = text[(dot + 1)..open];
        var words = LayoutValues.Split(text[(open + 1)..^1], ',');

        string? refusal = null;
        foreach (var target in Candidates(LayoutValues.Target(text[..dot], scope)))
        {
            // A word may read as a number and as a text; the overload with fewer texts is the one that was meant.
            var overloads = Operation
                .GetOverloads(target.GetType(), name)
                .Where(overload => overload.Takes(words.Count))
                .OrderBy(overload => overload.ParameterTypes.Count(type => type == typeof(string)));
            foreach (var overload in overloads)
            {
                try
                {
                    object?[] values =
                    [
                        .. words.Select((word, i) => ReadValue(word, overload.ParameterTypes[i], scope)),
                    ];
                    Operation.Choose(target.GetType(), name, values);
                    return new Callback(target, name, values);
                }
                catch (Exception wrong) when (wrong is FormatException or OverflowException or MissingMethodException)
                {
                    refusal = $"{name}: {wrong.Message}";
                }
            }
        }

        throw new FormatException(refusal ?? $"{text[..dot]} has no operation {name} that takes {words.Count} values");
    }

    // The id of an object stands for its components too, and they come first.
    private static IEnumerable<EngineObject> Candidates(EngineObject named) =>
        named is SceneObject whole ? [.. whole.Components, whole] : [named];

    private static object? ReadValue(string word, Type type, LayoutScope scope)
    {
        if (word.StartsWith('\'') && type.IsPrimitive)
            throw new FormatException($"{word} is a text, not a {type.Name}");
        return LayoutValues.Read(LayoutValues.Unquoted(word), type, scope);
    }
}
