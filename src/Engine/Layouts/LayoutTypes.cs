using System.Collections.Concurrent;

namespace Orvane.Engine;

/// <summary>Finds the classes that layouts name, in all loaded assemblies of ours.</summary>
public static class LayoutTypes
{
    [ProcessWide]
    private static readonly ConcurrentDictionary<string, Type> Known = new();

    [ProcessWide]
    private static readonly ConcurrentDictionary<string, bool> LowerCaseComponents = new();

    public static bool IsLowerCaseComponent(string name) =>
        LowerCaseComponents.GetOrAdd(name, static name =>
            Ours()
                .Any(assembly =>
                    assembly.GetType($"{assembly.GetName().Name}.{name}")?.IsAssignableTo(typeof(Component)) == true
                )
        );

    public static Type? Find(string name, Type basis)
    {
        if (Known.TryGetValue(name, out var known))
            return known.IsAssignableTo(basis) ? known : null;
        var ours = Ours();

        // PERF: asking by full name is quick; listing all types, as nested classes need, would cost the start tens of
        // milliseconds.
        var found = ours.Select(assembly => assembly.GetType($"{assembly.GetName().Name}.{name}")).FirstOrDefault(Fits)
            ?? ours.SelectMany(assembly => assembly.GetTypes()).FirstOrDefault(type => type.Name == name && Fits(type));
        return found == null ? null : Known[name] = found;

        bool Fits(Type? type) => type != null && type.IsAssignableTo(basis);
    }

    private static IEnumerable<System.Reflection.Assembly> Ours() =>
        AppDomain
            .CurrentDomain.GetAssemblies()
            .Where(assembly => assembly.FullName!.StartsWith("Orvane.", StringComparison.Ordinal));
}
