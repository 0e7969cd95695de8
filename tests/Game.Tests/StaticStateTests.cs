using System.Collections.Frozen;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Orvane.Game.Tests;

public sealed class StaticStateTests
{
    /// <summary>Several clients can run in one process. A changed static field would affect all of them.</summary>
    [Fact]
    public void No_static_field_of_engine_or_game_can_change()
    {
        var staticFields = new[] { typeof(Client).Assembly, typeof(GameAssembly).Assembly }
            .SelectMany(assembly => assembly.GetTypes())
            .Where(type => !IsGenerated(type))
            .SelectMany(StaticFieldsOf);

        var fieldsThatCanChange = staticFields.Where(CanChange).Where(field => !IsMarkedAsProcessWide(field));

        Assert.Empty(fieldsThatCanChange.Select(field => $"{field.DeclaringType!.Name}.{field.Name}"));
    }

    private static FieldInfo[] StaticFieldsOf(Type type) =>
        type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly);

    /// <summary>Returns false for constants, and for read-only fields without a collection that can grow.</summary>
    private static bool CanChange(FieldInfo field) =>
        !field.IsLiteral && (!field.IsInitOnly || IsOpenCollection(field.FieldType));

    /// <summary>Returns true for fields that all clients of the process may share.</summary>
    private static bool IsMarkedAsProcessWide(FieldInfo field) => field.IsDefined(typeof(ProcessWideAttribute));

    private static bool IsGenerated(Type type) =>
        type.IsDefined(typeof(CompilerGeneratedAttribute))
        || type.Name.StartsWith('<')
        || type.DeclaringType is { } outer && IsGenerated(outer);

    // Arrays are allowed as tables of constants. A collection that can grow must be declared with a read-only or frozen
    // type.
    private static bool IsOpenCollection(Type type) =>
        !type.IsArray
        && type.IsAssignableTo(typeof(IEnumerable))
        && type.Namespace != typeof(FrozenSet).Namespace
        && (type.GetMethod("Clear", Type.EmptyTypes)?.ReturnType == typeof(void));
}
