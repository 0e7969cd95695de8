using System.Reflection;

namespace Orvane.Service;

/// <summary>Finds what features have marked, so that none of them has to enter itself in a list.</summary>
internal static class AttributeScanner
{
    private const BindingFlags Statics =
        BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    // By name, so that the order does not depend on how the files were compiled.
    private static readonly MemberInfo[] Members =
    [
        .. typeof(AttributeScanner)
            .Assembly.GetTypes()
            .Where(type => !type.Name.StartsWith('<'))
            .OrderBy(type => type.FullName, StringComparer.Ordinal)
            .SelectMany(type => type.GetMembers(Statics)),
    ];

    public static IEnumerable<(MethodInfo Method, TMark Mark)> Methods<TMark>()
        where TMark : Attribute => With<MethodInfo, TMark>();

    public static IEnumerable<(FieldInfo Field, TMark Mark)> Fields<TMark>()
        where TMark : Attribute => With<FieldInfo, TMark>();

    private static IEnumerable<(TMember, TMark)> With<TMember, TMark>()
        where TMember : MemberInfo
        where TMark : Attribute =>
        from member in Members.OfType<TMember>()
        where member.IsDefined(typeof(TMark), inherit: false)
        from mark in member.GetCustomAttributes<TMark>()
        select (member, mark);
}
