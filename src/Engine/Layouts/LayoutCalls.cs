namespace Orvane.Engine;

/// <summary>
/// Reads a call such as <c>#box.Show(2, 'a text', #other)</c>, and checks that the object has such a method with
/// matching parameters.
/// </summary>
internal static class LayoutCalls
{
    /// <summary>
    /// Returns the callback for a call. Throws an exception that says what is wrong if there is no such method.
    /// </summary>
    public static Callback Read(string text, LayoutScope scope)
    {
        int openingBracket = text.IndexOf('(');
        int dot = openingBracket < 0 ? -1 : text.LastIndexOf('.', openingBracket);
        bool isCall = text.StartsWith('#') && dot >= 0 && text.EndsWith(')');
        if (!isCall)
            throw new FormatException($"\"{text}\" is no call: write #id.Operation(values)");

        string reference = text[..dot];
        string name = text[(dot + 1)..openingBracket];
        var words = LayoutValues.Split(text[(openingBracket + 1)..^1], ',');

        string? lastError = null;
        foreach (var target in GetPossibleTargets(LayoutValues.FindTarget(reference, scope)))
        {
            foreach (var overload in GetOverloads(target, name, words.Count))
            {
                try
                {
                    object?[] values = new object?[words.Count];
                    for (int i = 0; i < values.Length; i++)
                        values[i] = ReadValue(words[i], overload.ParameterTypes[i], scope);

                    // Throws an exception if the call would fail later.
                    Operation.ChooseOverload(target.GetType(), name, values);
                    return new Callback(target, name, values);
                }
                catch (Exception failure)
                    when (failure is FormatException or OverflowException or MissingMethodException)
                {
                    lastError = $"{name}: {failure.Message}";
                }
            }
        }

        throw new FormatException(lastError ?? $"{reference} has no operation {name} that takes {words.Count} values");
    }

    /// <summary>
    /// Returns the object or component with an id. For an object, its components are also possible, and come first.
    /// </summary>
    private static IEnumerable<EngineObject> GetPossibleTargets(EngineObject named) =>
        named is SceneObject sceneObject ? [.. sceneObject.Components, sceneObject] : [named];

    /// <summary>
    /// Returns the methods with this name that accept this number of values. Those with fewer text parameters come
    /// first, because every value could also be read as a text.
    /// </summary>
    private static IEnumerable<Operation> GetOverloads(EngineObject target, string name, int valueCount) =>
        Operation
            .GetOverloads(target.GetType(), name)
            .Where(overload => overload.AcceptsCount(valueCount))
            .OrderBy(overload => overload.ParameterTypes.Count(type => type == typeof(string)));

    private static object? ReadValue(string word, Type type, LayoutScope scope)
    {
        bool isText = word.StartsWith('\'');
        if (isText && type.IsPrimitive)
            throw new FormatException($"{word} is a text, not a {type.Name}");
        return LayoutValues.Read(LayoutValues.RemoveQuotes(word), type, scope);
    }
}
