using System.Globalization;
using System.Reflection;

namespace Orvane.Engine;

/// <summary>
/// Converts the text of an attribute to the type of a field. A wrong text causes a <see cref="FormatException"/> whose
/// message says what to write instead.
/// </summary>
internal static class LayoutValues
{
    private const string None = "none";

    /// <summary>Converts a text to a type.</summary>
    public static object? Read(string text, Type type, LayoutScope scope)
    {
        if (type == typeof(string))
            return text;
        if (Nullable.GetUnderlyingType(type) is { } underlyingType)
            return text == None ? null : Read(text, underlyingType, scope);
        if (type == typeof(Colour) && Theme.Colours.TryGetValue(text, out var themeColour))
            return themeColour;
        if (type.IsEnum)
            return ReadEnum(text, type);
        if (type.IsPrimitive)
            return ReadPrimitive(text, type);
        if (type.IsAssignableTo(typeof(EngineObject)))
            return ReadReference(text, type, scope);
        if (type == typeof(Callback))
            return LayoutCalls.Read(text, scope);
        if (ContentField.ElementOf(type) is { } itemType)
        {
            var items = SplitItems(text, itemType).ConvertAll(item => Read(item, itemType, scope));
            return CreateList(type, items);
        }

        return ReadNumbers(text, type) ?? ReadWithParseMethod(text, type);
    }

    public static IList CreateList(Type listType, List<object?> items)
    {
        var array = Array.CreateInstance(ContentField.ElementOf(listType)!, items.Count);
        for (int i = 0; i < items.Count; i++)
            array.SetValue(items[i], i);
        return listType.IsArray ? array : (IList)Activator.CreateInstance(listType, array)!;
    }

    /// <summary>
    /// Splits a text at a separator, but not inside single quotes. Removes spaces around the parts, and leaves out
    /// empty parts.
    /// </summary>
    public static List<string> Split(string text, char separator)
    {
        var parts = new List<string>();
        bool isInQuotes = false;
        int start = 0;
        for (int i = 0; i < text.Length; i++)
        {
            if (text[i] == '\'')
                isInQuotes = !isInQuotes;
            if (isInQuotes || text[i] != separator)
                continue;
            AddPart(text[start..i]);
            start = i + 1;
        }

        AddPart(text[start..]);
        return parts;

        void AddPart(string part)
        {
            string trimmedPart = part.Trim();
            if (trimmedPart.Length > 0)
                parts.Add(trimmedPart);
        }
    }

    /// <summary>Removes the single quotes around a text, if there are any.</summary>
    public static string RemoveQuotes(string text) => text is ['\'', .. var inside, '\''] ? inside : text;

    /// <summary>Returns the object or component with the id of a reference such as "#box".</summary>
    public static EngineObject FindTarget(string reference, LayoutScope scope)
    {
        string id = reference[1..];
        return scope.Find(id)?.Made.OrNull()
            ?? throw new FormatException($"no element of this layout has the id \"{id}\"");
    }

    /// <summary>
    /// Splits the items of a list. Spaces separate them, or semicolons if the items themselves can contain spaces.
    /// </summary>
    private static List<string> SplitItems(string text, Type itemType)
    {
        bool isSingleWord =
            itemType == typeof(string)
            || itemType == typeof(Colour)
            || itemType.IsPrimitive
            || itemType.IsEnum
            || itemType.IsAssignableTo(typeof(EngineObject));
        return isSingleWord ? Split(text, ' ').ConvertAll(RemoveQuotes) : Split(text, ';');
    }

    /// <summary>Reads a name of an enum, such as "top-left", or several names with spaces between them.</summary>
    private static object ReadEnum(string text, Type type)
    {
        // The hyphens are only there for readability. The exception is a negative number.
        bool isNegativeNumber = text.StartsWith('-');
        string names = text.Trim();
        if (!isNegativeNumber)
            names = names.Replace("-", "");
        names = names.Replace(' ', ',');

        // Some enums have names that differ only in upper and lower case, so the exact name is tried first.
        bool isKnown =
            Enum.TryParse(type, names, ignoreCase: false, out object? value)
            || Enum.TryParse(type, names, ignoreCase: true, out value);
        if (isKnown)
            return value!;
        throw new FormatException($"write one of {string.Join(", ", Enum.GetNames(type).Take(24))}");
    }

    /// <summary>Reads a number, or true or false.</summary>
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

    /// <summary>
    /// Reads a reference to an element of the layout ("#box") or to an asset (its path). If the field needs a
    /// component, the reference can also name the object that has it.
    /// </summary>
    private static EngineObject? ReadReference(string text, Type type, LayoutScope scope)
    {
        if (text is None or "")
            return null;
        var found = text.StartsWith('#') ? FindTarget(text, scope) : FindAsset(text, type);
        if (type.IsInstanceOfType(found))
            return found;

        var holder = found as SceneObject ?? ((Component)found).Owner;
        if (type == typeof(SceneObject))
            return holder;
        return holder.Components.ToArray().FirstOrDefault(type.IsInstanceOfType)
            ?? throw new FormatException($"{text} has no {type.Name}");
    }

    private static EngineObject FindAsset(string path, Type type)
    {
        // A component is found through the template that has it.
        var assetType = type.IsAssignableTo(typeof(Component)) ? typeof(SceneObject) : type;
        var asset = Assets.Find(path, assetType);
        if (asset != null)
            return asset;

        string kind = type.IsAssignableTo(typeof(Asset)) ? type.Name : "template";
        throw new FormatException($"there is no such {kind} in the bundles that are open by then");
    }

    /// <summary>
    /// Reads a type that consists of several numbers, such as a vector. A single number is used for all of them.
    /// Returns null for any other type.
    /// </summary>
    private static object? ReadNumbers(string text, Type type)
    {
        int count = GetNumberCount(type);
        if (count == 0)
            return null;

        var numbers = Split(text, ' ').ConvertAll(part => (float)ReadPrimitive(part, typeof(float)));
        if (numbers.Count == 1)
            numbers.AddRange(Enumerable.Repeat(numbers[0], count - 1));
        if (numbers.Count != count)
            throw new FormatException($"write {count} numbers, or one for all");

        if (type == typeof(Vector2))
            return new Vector2(numbers[0], numbers[1]);
        if (type == typeof(Vector3))
            return new Vector3(numbers[0], numbers[1], numbers[2]);
        if (type == typeof(Quaternion))
            return Rotations.FromEuler(new Vector3(numbers[0], numbers[1], numbers[2]));
        if (type == typeof(Rect))
            return new Rect(numbers[0], numbers[1], numbers[2], numbers[3]);
        return new Vector4(numbers[0], numbers[1], numbers[2], numbers[3]);
    }

    /// <summary>
    /// Returns how many numbers a layout writes for a type, or 0 if the type does not consist of numbers.
    /// </summary>
    private static int GetNumberCount(Type type)
    {
        if (type == typeof(Vector2))
            return 2;

        // Rotations are written as pitch, yaw and roll.
        if (type == typeof(Vector3) || type == typeof(Quaternion))
            return 3;
        if (type == typeof(Vector4) || type == typeof(Rect))
            return 4;
        return 0;
    }

    /// <summary>Reads any other type with its static method Parse.</summary>
    private static object? ReadWithParseMethod(string text, Type type)
    {
        var parse = type.GetMethod("Parse", BindingFlags.Static | BindingFlags.Public, [typeof(string)])
            ?? throw new FormatException($"a {type.Name} is written as a nested element");
        return parse.Invoke(obj: null, BindingFlags.DoNotWrapExceptions, binder: null, [text], culture: null);
    }
}
