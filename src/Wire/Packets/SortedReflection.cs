using System.Collections.Concurrent;
using System.Reflection;

namespace P6NetLib;

/// <summary>
/// The wire order of a record's public fields: those of its bases first, each class's in declaration order.
/// </summary>
public static class SortedReflection
{
    private static readonly ConcurrentDictionary<Type, FieldInfo[]> m_dicReflection = new();

    public static IReadOnlyList<FieldInfo> Get(Type type) => m_dicReflection.GetOrAdd(type, Add);

    // Tokens order the fields of one class only: across classes they follow the order in which the files were compiled.
    public static int Compare(FieldInfo x, FieldInfo y) =>
        x.DeclaringType == y.DeclaringType ? x.MetadataToken.CompareTo(y.MetadataToken)
        : x.DeclaringType!.IsAssignableFrom(y.DeclaringType) ? -1
        : 1;

    private static FieldInfo[] Add(Type type) =>
        [.. type.GetFields(BindingFlags.Public | BindingFlags.Instance).Order(Comparer<FieldInfo>.Create(Compare))];
}
