using System.Globalization;
using System.Reflection;

namespace Orvane.Engine;

/// <summary>
/// Reads the value of an attribute. What is wrong throws a <see cref="FormatException"/> that says what to write.
/// </summary>
internal static class LayoutValues
{
    private const string None = "none";

    public static object? Read(string text, Type type, LayoutScope scope)
    {
        if (type == typeof(string))
            return text;
        if (Nullable.GetUnderlyingType(type) is { } underlying)
            return text == None ? null : Read(text, underlying, scope);
        if (type == typeof(Colour) && Theme.Colours.TryGetValue(text, out var named))
            return named;
        if (type.IsEnum)
            return ReadEnum(text, type);
        if (type.IsPrimitive)
            return ReadPrimitive(text, type);
        if (type.IsAssignableTo(typeof(EngineObject)))
            return ReadReference(text, type, scope);
        if (type == typeof(Callback))
            return LayoutCalls.Read(text, scope);
        if (ContentField.ElementOf(type) is { } element)
            return Collect(type, Split(text, element).ConvertAll(item => Read(item, element, scope)));
        return ReadNumbers(text, type) ?? ReadByParse(text, type);
    }

    public static IList Collect(Type listType, List<object?> items)
    {
        var array = Array.CreateInstance(ContentField.ElementOf(listType)!, items.Count);
        for (int i = 0; i < items.Count; i++)
            array.SetValue(items[i], i);
        return listType.IsArray ? array : (IList)Activator.CreateInstance(listType, array)!;
    }

    /// <summary>Splits at the separator, but not inside single quotes.</summary>
    public static List<string> Split(string text, char separator)
    {
        var parts = new List<string>();
        bool quoted = false;
        for (int i = 0, start = 0; i <= text.Length; i++)
        {
            if (i < text.Length && text[i] == '\'')
                quoted = !quoted;
            if (i < text.Length && (quoted || text[i] != separator))
                continue;
            if (text[start..i].Trim() is { Length: > 0 } part)
                parts.Add(part);
            start = i + 1;
        }

        return parts;
    }

    public static string Unquoted(string text) => text is ['\'', .. var inside, '\''] ? inside : text;

    public static EngineObject Target(string reference, LayoutScope scope) =>
        scope.Find(reference[1..])?.Made.OrNull()
        ?? throw new FormatException($"no element of this layout has the id \"{reference[1..]}\"");

    // Values that have spaces of their own are set apart by semicolons.
    private static List<string> Split(string text, Type element)
    {
        bool oneWord =
            element == typeof(string)
            || element == typeof(Colour)
            || element.IsPrimitive
            || element.IsEnum
            || element.IsAssignableTo(typeof(EngineObject));
        return oneWord ? Split(text, ' ').ConvertAll(Unquoted) : Split(text, ';');
    }

    private static object ReadEnum(string text, Type type)
    {
        // Names that differ only in case exist, so the exact one has to win.
        string names = text.Trim().Replace("-", text.StartsWith('-') ? "-" : "").Replace(' ', ',');
        return
            Enum.TryParse(type, names, ignoreCase: false, out object? value)
            || Enum.TryParse(type, names, ignoreCase: true, out value)
            ? value
            : throw new FormatException($"write one of {string.Join(", ", Enum.GetNames(type).Take(24))}");
    }

    private static object ReadPrimitive(string text, Type type)
    {
        try
        {
            return Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
        }
        catch (FormatException)
        {
            throw new FormatException(
                type == typeof(bool) ? "write true or false" : $"write a number that fits {type.Name}"
            );
        }
    }

    private static EngineObject? ReadReference(string text, Type type, LayoutScope scope)
    {
        if (text is None or "")
            return null;
        var found = text.StartsWith('#')
            ? Target(text, scope)
            : Assets.Find(text, type.IsAssignableTo(typeof(Component)) ? typeof(SceneObject) : type)
                ?? throw new FormatException(
                    $"there is no such {(type.IsAssignableTo(typeof(Asset)) ? type.Name : "template")} in the "
                        + "bundles that are open by then"
                );
        if (type.IsInstanceOfType(found))
            return found;

        var holder = found as SceneObject ?? ((Component)found).Owner;
        return type == typeof(SceneObject)
            ? holder
            : holder.Components.ToArray().FirstOrDefault(type.IsInstanceOfType)
                ?? throw new FormatException($"{text} has no {type.Name}");
    }

    private static object? ReadNumbers(string text, Type type)
    {
        int count =
            type == typeof(Vector2) ? 2
            : type == typeof(Vector3) || type == typeof(Quaternion) ? 3
            : type == typeof(Vector4) || type == typeof(Rect) ? 4
            : 0;
        if (count == 0)
            return null;
        var n = Split(text, ' ').ConvertAll(part => (float)ReadPrimitive(part, typeof(float)));
        if (n.Count == 1)
            n.AddRange(Enumerable.Repeat(n[0], count - 1));
        if (n.Count != count)
            throw new FormatException($"write {count} numbers, or one for all");
        return type == typeof(Vector2) ? new Vector2(n[0], n[1])
            : type == typeof(Vector3) ? new Vector3(n[0], n[1], n[2])
            : type == typeof(Quaternion) ? Rotations.FromEuler(new Vector3(n[0], n[1], n[2]))
            : type == typeof(Rect) ? new Rect(n[0], n[1], n[2], n[3])
            : (object)new Vector4(n[0], n[1], n[2], n[3]);
    }

    private static object? ReadByParse(string text, Type type)
    {
        var parse = type.GetMethod("Parse", BindingFlags.Static | BindingFlags.Public, [typeof(string)])
            ?? throw new FormatException($"a {type.Name} is written as a nested element");
        return parse.Invoke(null, BindingFlags.DoNotWrapExceptions, null, [text], null);
    }
}
