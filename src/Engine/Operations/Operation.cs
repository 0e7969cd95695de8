using System.Collections.Concurrent;
using System.Reflection;

namespace Orvane.Engine;

/// <summary>A method that can be called by name. Each type's are looked up once a name.</summary>
public sealed class Operation
{
    private const BindingFlags Declared =
        BindingFlags.Instance
        | BindingFlags.Static
        | BindingFlags.Public
        | BindingFlags.NonPublic
        | BindingFlags.DeclaredOnly;

    [ProcessWide]
    private static readonly ConcurrentDictionary<(Type, string), Operation[]> Known = new();

    private readonly MethodInvoker invoker;
    private readonly ParameterInfo[] parameters;
    private readonly Type[] types;

    private Operation(MethodInfo method)
    {
        invoker = MethodInvoker.Create(method);
        parameters = method.GetParameters();
        types = Array.ConvertAll(parameters, parameter => parameter.ParameterType);
        IsHarmless = method.IsDefined(typeof(HarmlessAttribute), inherit: true);
    }

    public IReadOnlyList<Type> ParameterTypes => types;

    /// <summary>Whether it is marked as <see cref="HarmlessAttribute"/>.</summary>
    public bool IsHarmless { get; }

    /// <summary>
    /// All overloads, inherited and private ones too; an override stands for the method it overrides.
    /// </summary>
    public static Operation[] GetOverloads(Type type, string name) => Known.GetOrAdd((type, name), static key =>
        {
            var found = new List<Operation>();
            for (var level = key.Item1; level != null; level = level.BaseType)
            {
                foreach (var method in level.GetMember(key.Item2, MemberTypes.Method, Declared).Cast<MethodInfo>())
                {
                    if (method.ContainsGenericParameters)
                        continue;
                    var operation = new Operation(method);
                    if (!found.Exists(known => known.types.SequenceEqual(operation.types)))
                        found.Add(operation);
                }
            }

            return [.. found];
        });

    /// <summary>
    /// The overload for these values: by their count, then by how exactly their types fit. None and a tie throw.
    /// </summary>
    public static Operation Choose(Type type, string name, ReadOnlySpan<object?> values)
    {
        Operation? best = null;
        int bestFit = -1;
        bool tie = false;
        foreach (var candidate in GetOverloads(type, name))
        {
            int fit = candidate.Fit(values);
            if (fit > bestFit)
                (best, bestFit, tie) = (candidate, fit, false);
            else if (fit == bestFit)
                tie = true;
        }

        if (best != null && !tie)
            return best;
        string given = string.Join(", ", values.ToArray().Select(value => value?.GetType().Name ?? "none"));
        throw new MissingMethodException(
            $"{type.Name} has {(best == null ? "no" : "more than one")} operation {name}({given})"
        );
    }

    /// <summary>Whether so many values are enough and not too many; the rest have defaults.</summary>
    public bool Takes(int count) => count == types.Length || count < types.Length && parameters[count].HasDefaultValue;

    internal object? Invoke(object target, Span<object?> values)
    {
        bool ready = values.Length == types.Length;
        for (int i = 0; ready && i < values.Length; i++)
            ready = values[i] == null || types[i].IsInstanceOfType(values[i]);
        if (ready)
            return invoker.Invoke(target, values);

        var fitted = new object?[types.Length];
        for (int i = 0; i < fitted.Length; i++)
            fitted[i] = i < values.Length ? Converted(values[i], types[i]) : parameters[i].DefaultValue;
        return invoker.Invoke(target, fitted.AsSpan());
    }

    private static bool IsNumber(Type type) => Type.GetTypeCode(type) is >= TypeCode.SByte and <= TypeCode.Double;

    private static object? Converted(object? value, Type type) =>
        value == null || type.IsInstanceOfType(value) ? value
        : type.IsEnum ? Enum.ToObject(type, Convert.ToInt64(value))
        : Convert.ChangeType(value, type);

    private int Fit(ReadOnlySpan<object?> values)
    {
        const int exactCount = 1000;
        if (!Takes(values.Length))
            return -1;
        int fit = values.Length == types.Length ? exactCount : 0;
        for (int i = 0; i < values.Length; i++)
        {
            if (values[i]?.GetType() is not { } given)
                fit += types[i].IsValueType ? 0 : 1;
            else if (given == types[i])
                fit += 2;
            else if (types[i].IsAssignableFrom(given))
                fit += 1;
            else if (!IsNumber(given) || !IsNumber(types[i]))
                return -1;
        }

        return fit;
    }
}
