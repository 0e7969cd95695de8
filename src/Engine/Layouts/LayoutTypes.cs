using System.Collections.Concurrent;
using System.Reflection;

namespace Orvane.Engine;

/// <summary>Finds the classes that layouts use by their names, in all assemblies of the game.</summary>
public static class LayoutTypes
{
    [ProcessWide]
    private static readonly ConcurrentDictionary<string, Type> KnownTypes = new();

    [ProcessWide]
    private static readonly ConcurrentDictionary<string, bool> LowerCaseComponents = new();

    /// <summary>
    /// Returns true if there is a component class with exactly this name. Used for names that begin with a small
    /// letter, because most of these are no components.
    /// </summary>
    public static bool IsLowerCaseComponent(string name) =>
        LowerCaseComponents.GetOrAdd(name, static name =>
            GetGameAssemblies()
                .Any(assembly => FindInAssembly(assembly, name)?.IsAssignableTo(typeof(Component)) == true)
        );

    /// <summary>
    /// Returns the class with this name that derives from <paramref name="basis"/>, or null if there is
    /// none.
    /// </summary>
    public static Type? Find(string name, Type basis)
    {
        if (KnownTypes.TryGetValue(name, out var knownType))
            return knownType.IsAssignableTo(basis) ? knownType : null;

        // PERF: Searching by the full name is fast. Only nested classes need a search through all types, which takes
        // tens of milliseconds.
        var assemblies = GetGameAssemblies();
        var foundType = assemblies.Select(assembly => FindInAssembly(assembly, name)).FirstOrDefault(IsWanted);
        foundType ??= assemblies
            .SelectMany(assembly => assembly.GetTypes())
            .FirstOrDefault(type => type.Name == name && IsWanted(type));
        if (foundType != null)
            KnownTypes[name] = foundType;
        return foundType;

        bool IsWanted(Type? type) => type != null && type.IsAssignableTo(basis);
    }

    /// <summary>Finds a class that is not nested. Its namespace has the same name as the assembly.</summary>
    private static Type? FindInAssembly(Assembly assembly, string name) =>
        assembly.GetType($"{assembly.GetName().Name}.{name}");

    private static IEnumerable<Assembly> GetGameAssemblies() =>
        AppDomain
            .CurrentDomain.GetAssemblies()
            .Where(assembly => assembly.FullName!.StartsWith("Orvane.", StringComparison.Ordinal));
}
