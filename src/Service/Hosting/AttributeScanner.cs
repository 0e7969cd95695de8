using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Finds the static methods and fields that are marked with an attribute. So a new feature works without being entered
/// in a list.
/// </summary>
internal static class AttributeScanner
{
    private const BindingFlags StaticMembers =
        BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>
    /// All static members of the service, without those of types that the compiler has generated. They are sorted by
    /// the names of their types, so that event listeners run in the same order in every build.
    /// </summary>
    private static readonly MemberInfo[] Members =
    [
        .. typeof(AttributeScanner)
            .Assembly.GetTypes()
            .Where(type => !type.Name.StartsWith('<'))
            .OrderBy(type => type.FullName, StringComparer.Ordinal)
            .SelectMany(type => type.GetMembers(StaticMembers)),
    ];

    public static IEnumerable<(MethodInfo Method, TMark Mark)> FindMethods<TMark>()
        where TMark : Attribute => FindMembers<MethodInfo, TMark>();

    public static IEnumerable<(FieldInfo Field, TMark Mark)> FindFields<TMark>()
        where TMark : Attribute => FindMembers<FieldInfo, TMark>();

    private static IEnumerable<(TMember, TMark)> FindMembers<TMember, TMark>()
        where TMember : MemberInfo
        where TMark : Attribute =>
        from member in Members.OfType<TMember>()
        where member.IsDefined(typeof(TMark), inherit: false)
        from mark in member.GetCustomAttributes<TMark>()
        select (member, mark);
}
