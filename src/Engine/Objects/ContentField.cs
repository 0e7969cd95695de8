using System.Collections.Concurrent;
using System.Reflection;

namespace Orvane.Engine;

/// <summary>A field that layouts set and clones copy; <see cref="ContentAttribute"/> tells which these are.</summary>
public sealed class ContentField
{
    private const BindingFlags Declared =
        BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    [ProcessWide]
    private static readonly ConcurrentDictionary<Type, ContentField[]> Known = new();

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

    /// <summary>Whether it holds nothing that a clone would have to copy or re-point.</summary>
    internal bool IsPlainValue { get; }

    public static ContentField[] Of(Type type) => Known.GetOrAdd(type, Collect);

    public static ContentField? Named(Type type, string name)
    {
        var fields = Of(type);
        return Array.FindLast(fields, field => field.Name.Equals(name, StringComparison.OrdinalIgnoreCase));
    }

    public object? Get(object holder) => storage.GetValue(holder);

    /// <summary>
    /// Writes the storage itself: a property's setter may do things that are wrong for an object that does not live
    /// yet.
    /// </summary>
    public void Set(object holder, object? value) => storage.SetValue(holder, value);

    public T? Mark<T>()
        where T : Attribute => storage.GetCustomAttribute<T>() ?? property?.GetCustomAttribute<T>();

    internal static bool IsPlain(Type type) => type == typeof(string) || type.IsValueType && !IsRecord(type);

    internal static bool IsRecord(Type type) => type.IsDefined(typeof(LayoutRecordAttribute), inherit: true);

    internal static Type? ElementOf(Type type) =>
        type.IsArray ? type.GetElementType()
        : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0]
        : null;

    private static ContentField[] Collect(Type type)
    {
        if (type == typeof(Component) || type == typeof(object) || type == typeof(ValueType))
            return [];

        var fields = new List<ContentField>(Of(type.BaseType!));
        var properties = type.GetProperties(Declared);
        foreach (var storage in type.GetFields(Declared))
        {
            string name = storage.Name.StartsWith('<') ? storage.Name[1..storage.Name.IndexOf('>')] : storage.Name;
            var property = Array.Find(properties, candidate =>
                candidate.Name.Equals(name, StringComparison.OrdinalIgnoreCase)
            );
            var field = new ContentField(storage, property);

            // A list is changed through its getter alone.
            bool open =
                storage.IsPublic
                || property?.SetMethod is { IsPublic: true }
                || property?.GetMethod is { IsPublic: true }
                    && property.SetMethod == null
                    && property.PropertyType == typeof(List<Callback>);
            if (
                CanCopy(storage.FieldType)
                && (open ? field.Mark<NotContentAttribute>() == null : field.Mark<ContentAttribute>() != null)
            )
            {
                fields.Add(field);
            }
        }

        return [.. fields];
    }

    private static bool CanCopy(Type type) =>
        IsPlain(type)
        || IsRecord(type)
        || type == typeof(Callback)
        || type.IsAssignableTo(typeof(EngineObject))
        || type.IsAssignableTo(typeof(ISharedValue))
        || ElementOf(type) is { } element && CanCopy(element);
}

/// <summary>
/// A class whose instances never change, so that clones share them. Layouts read it through its static
/// <c>Parse(string)</c>.
/// </summary>
public interface ISharedValue;
