using System.Collections.Concurrent;
using System.Reflection;

namespace P6NetLib;

/// <summary>
/// Lists the public fields of a record in the order in which messages contain them: the fields of base classes first,
/// and those of each class in the order of their declaration.
/// </summary>
public static class SortedReflection
{
    private static readonly ConcurrentDictionary<Type, FieldInfo[]> m_dicReflection = new();

    public static IReadOnlyList<FieldInfo> Get(Type type) => m_dicReflection.GetOrAdd(type, Add);

    /// <summary>Compares two fields of a record by their order in messages.</summary>
    public static int Compare(FieldInfo x, FieldInfo y)
    {
        // Metadata tokens give the order of declaration only within one class. Across classes, they depend on the order
        // in which the files were compiled.
        if (x.DeclaringType == y.DeclaringType)
            return x.MetadataToken.CompareTo(y.MetadataToken);

        var isXInBaseClass = x.DeclaringType!.IsAssignableFrom(y.DeclaringType);
        return isXInBaseClass ? -1 : 1;
    }

    private static FieldInfo[] Add(Type type) =>
        [.. type.GetFields(BindingFlags.Public | BindingFlags.Instance).Order(Comparer<FieldInfo>.Create(Compare))];
}
