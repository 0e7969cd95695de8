using System.Collections.Frozen;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Orvane.Game.Tests;

public sealed class StaticStateTests
{
    /// <summary>
    /// Two clients and the service share a process, so state that one of them changes must be stored in its Client.
    /// </summary>
    [Fact]
    public void No_static_field_of_engine_or_game_can_change()
    {
        const BindingFlags statics =
            BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

        // Constants and read-only fields cannot change, unless a read-only field has a collection that can grow. The
        // attribute marks fields that the whole process may share.
        var changing = new[] { typeof(Client).Assembly, typeof(GameAssembly).Assembly }
            .SelectMany(assembly => assembly.GetTypes())
            .Where(type => !IsGenerated(type))
            .SelectMany(type => type.GetFields(statics))
            .Where(field => !field.IsLiteral && !field.IsDefined(typeof(ProcessWideAttribute)))
            .Where(field => !field.IsInitOnly || IsOpenCollection(field.FieldType));

        Assert.Empty(changing.Select(field => $"{field.DeclaringType!.Name}.{field.Name}"));
    }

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
