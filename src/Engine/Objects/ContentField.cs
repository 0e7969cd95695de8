using System.Collections.Concurrent;
using System.Reflection;

namespace Orvane.Engine;

/// <summary>
/// A field or property that layouts can set and clones copy. <see cref="ContentAttribute"/> explains which ones these
/// are.
/// </summary>
public sealed class ContentField
{
    private const BindingFlags DeclaredMembers =
        BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    [ProcessWide]
    private static readonly ConcurrentDictionary<Type, ContentField[]> FieldsOfType = new();

    private readonly FieldInfo storage;
    private readonly PropertyInfo? property;

    private ContentField(FieldInfo storage, PropertyInfo? property)
    {
        this.storage = storage;
        this.property = property;
        IsPlainValue = IsPlain(storage.FieldType);
    }

    public string Name => property?.Name ?? storage.Name;

    public Type Type => storage.FieldType;

    /// <summary>
    /// True if a clone can take over the value as it is, because it contains no references to objects.
    /// </summary>
    internal bool IsPlainValue { get; }

    /// <summary>
    /// True if layouts and clones use this field: by default if it is public, otherwise if it is marked.
    /// </summary>
    private bool IsContent
    {
        get
        {
            bool isPublic = storage.IsPublic || property?.SetMethod is { IsPublic: true } || IsPublicCallbackList;
            return isPublic ? Mark<NotContentAttribute>() == null : Mark<ContentAttribute>() != null;
        }
    }

    /// <summary>
    /// True for a list of callbacks without a setter. Code adds callbacks to the list, and layouts and clones set it.
    /// </summary>
    private bool IsPublicCallbackList =>
        property is { GetMethod.IsPublic: true, SetMethod: null } && property.PropertyType == typeof(List<Callback>);

    /// <summary>Returns the content fields of a type. Those of its base types come first.</summary>
    public static ContentField[] Of(Type type) => FieldsOfType.GetOrAdd(type, Collect);

    public object? Get(object holder) => storage.GetValue(holder);

    /// <summary>
    /// Writes the field behind a property instead of calling its setter. The setter could start something that must not
    /// happen before the object is alive.
    /// </summary>
    public void Set(object holder, object? value) => storage.SetValue(holder, value);

    /// <summary>Returns an attribute of the field or its property, or null if neither has it.</summary>
    public T? Mark<T>()
        where T : Attribute => storage.GetCustomAttribute<T>() ?? property?.GetCustomAttribute<T>();

    /// <summary>True for texts, numbers and other values without references to objects.</summary>
    internal static bool IsPlain(Type type) => type == typeof(string) || type.IsValueType && !IsRecord(type);

    internal static bool IsRecord(Type type) => type.IsDefined(typeof(LayoutRecordAttribute), inherit: true);

    /// <summary>Returns the type of the items of an array or list, or null for all other types.</summary>
    internal static Type? ElementOf(Type type)
    {
        if (type.IsArray)
            return type.GetElementType();
        bool isList = type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>);
        return isList ? type.GetGenericArguments()[0] : null;
    }

    /// <summary>Finds the content fields of a class and its base classes.</summary>
    private static ContentField[] Collect(Type type)
    {
        if (type == typeof(Component) || type == typeof(object) || type == typeof(ValueType))
            return [];

        var fields = new List<ContentField>(Of(type.BaseType!));
        var properties = type.GetProperties(DeclaredMembers);
        foreach (var storage in type.GetFields(DeclaredMembers))
        {
            var field = new ContentField(storage, FindPropertyOf(storage, properties));
            if (CanCopy(storage.FieldType) && field.IsContent)
                fields.Add(field);
        }

        return [.. fields];
    }

    /// <summary>Finds the property that a field belongs to, by its name.</summary>
    private static PropertyInfo? FindPropertyOf(FieldInfo storage, PropertyInfo[] properties)
    {
        // The compiler names the field of an automatic property "<Name>k__BackingField".
        string name = storage.Name;
        if (name.StartsWith('<'))
            name = name[1..name.IndexOf('>')];
        return Array.Find(properties, property => property.Name.Equals(name, StringComparison.OrdinalIgnoreCase));
    }

    private static bool CanCopy(Type type)
    {
        if (ElementOf(type) is { } element && CanCopy(element))
            return true;
        return IsPlain(type)
            || IsRecord(type)
            || type == typeof(Callback)
            || type.IsAssignableTo(typeof(EngineObject))
            || type.IsAssignableTo(typeof(ISharedValue));
    }
}

/// <summary>
/// A class whose instances never change, so that an object and its clones can share one. Layouts create instances with
/// its static method <c>Parse(string)</c>.
/// </summary>
public interface ISharedValue;
