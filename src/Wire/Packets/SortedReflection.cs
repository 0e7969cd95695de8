using System.Collections.Concurrent;
using System.Reflection;

namespace P6NetLib;

/// <summary>The wire order of a record's public fields: those of its bases first, each class's in declaration order.</summary>
public static class SortedReflection
{
    private static readonly ConcurrentDictionary<Type, FieldInfo[]> m_dicReflection = new();

    public static IReadOnlyList<FieldInfo> Get(Type type) => m_dicReflection.GetOrAdd(type, Collect);

    // Tokens order the fields of one class only: across classes they follow the order in which the files were compiled.
    private static FieldInfo[] Collect(Type type) =>
    [
        .. type.BaseType == null ? [] : Get(type.BaseType),
        .. type.GetFields(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly).OrderBy(field => field.MetadataToken),
    ];
}
