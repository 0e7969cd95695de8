using System.Collections.Concurrent;
using System.Reflection;

namespace Orvane.Engine;

/// <summary>
/// A method that layouts, animations and callbacks call by its name. The methods of each type are looked up only once.
/// </summary>
public sealed class Operation
{
    private const BindingFlags DeclaredMethods =
        BindingFlags.Instance
        | BindingFlags.Static
        | BindingFlags.Public
        | BindingFlags.NonPublic
        | BindingFlags.DeclaredOnly;

    private const int DoesNotFit = -1;

    [ProcessWide]
    private static readonly ConcurrentDictionary<(Type Type, string Name), Operation[]> KnownOverloads = new();

    private readonly MethodInvoker invoker;
    private readonly ParameterInfo[] parameters;
    private readonly Type[] parameterTypes;

    private Operation(MethodInfo method)
    {
        invoker = MethodInvoker.Create(method);
        parameters = method.GetParameters();
        parameterTypes = Array.ConvertAll(parameters, parameter => parameter.ParameterType);
    }

    public IReadOnlyList<Type> ParameterTypes => parameterTypes;

    /// <summary>
    /// Returns all methods of the type that have this name, including private and inherited ones. The array is empty if
    /// there are none.
    /// </summary>
    public static Operation[] GetOverloads(Type type, string name) =>
        KnownOverloads.GetOrAdd((type, name), static key => FindOverloads(key.Type, key.Name));

    /// <summary>
    /// Returns the overload that fits the arguments best: by their number, then by their types. Throws an exception if
    /// none fits, or two fit equally well.
    /// </summary>
    public static Operation ChooseOverload(Type type, string name, ReadOnlySpan<object?> values)
    {
        Operation? best = null;
        int bestScore = DoesNotFit;
        bool isTie = false;
        foreach (var candidate in GetOverloads(type, name))
        {
            int score = candidate.ScoreFit(values);
            if (score > bestScore)
            {
                best = candidate;
                bestScore = score;
                isTie = false;
            }
            else if (best != null && score == bestScore)
            {
                isTie = true;
            }
        }

        if (best != null && !isTie)
            return best;
        string givenTypes = string.Join(", ", values.ToArray().Select(value => value?.GetType().Name ?? "none"));
        throw new MissingMethodException(
            $"{type.Name} has {(best == null ? "no" : "more than one")} operation {name}({givenTypes})"
        );
    }

    /// <summary>
    /// Returns true if the method can be called with this number of arguments. Parameters with default values can be
    /// left out.
    /// </summary>
    public bool AcceptsCount(int count) =>
        count == parameterTypes.Length || count < parameterTypes.Length && parameters[count].HasDefaultValue;

    /// <summary>
    /// Calls the method. Numbers are converted to the types of the parameters, and missing arguments get their default
    /// values.
    /// </summary>
    internal object? Invoke(object target, Span<object?> values)
    {
        // PERF: Most calls need no conversion, and then no new array either.
        if (MatchExactly(values))
            return invoker.Invoke(target, values);

        var arguments = new object?[parameterTypes.Length];
        for (int i = 0; i < arguments.Length; i++)
        {
            bool isGiven = i < values.Length;
            arguments[i] = isGiven ? ConvertTo(parameterTypes[i], values[i]) : parameters[i].DefaultValue;
        }

        return invoker.Invoke(target, arguments.AsSpan());
    }

    /// <summary>Searches the class and its base classes for methods with a name.</summary>
    private static Operation[] FindOverloads(Type type, string name)
    {
        var found = new List<Operation>();
        for (var declaringType = type; declaringType != null; declaringType = declaringType.BaseType)
        {
            var methods = declaringType.GetMember(name, MemberTypes.Method, DeclaredMethods).Cast<MethodInfo>();
            foreach (var method in methods)
            {
                if (method.ContainsGenericParameters)
                    continue;

                // A method with the same parameters in a derived class overrides or hides this one.
                var operation = new Operation(method);
                bool isOverridden = found.Exists(known => known.parameterTypes.SequenceEqual(operation.parameterTypes));
                if (!isOverridden)
                    found.Add(operation);
            }
        }

        return [.. found];
    }

    private static bool IsNumber(Type type) => Type.GetTypeCode(type) is >= TypeCode.SByte and <= TypeCode.Double;

    private static object? ConvertTo(Type type, object? value)
    {
        if (value == null || type.IsInstanceOfType(value))
            return value;
        if (type.IsEnum)
            return Enum.ToObject(type, Convert.ToInt64(value));
        return Convert.ChangeType(value, type);
    }

    private bool MatchExactly(ReadOnlySpan<object?> values)
    {
        if (values.Length != parameterTypes.Length)
            return false;
        for (int i = 0; i < values.Length; i++)
        {
            if (values[i] != null && !parameterTypes[i].IsInstanceOfType(values[i]))
                return false;
        }

        return true;
    }

    /// <summary>
    /// Returns how well the arguments fit this overload, or <see cref="DoesNotFit"/>. An overload that needs no default
    /// values always wins; after that, each argument adds up to 2 points.
    /// </summary>
    private int ScoreFit(ReadOnlySpan<object?> values)
    {
        const int sameCountScore = 1000;

        if (!AcceptsCount(values.Length))
            return DoesNotFit;

        int score = values.Length == parameterTypes.Length ? sameCountScore : 0;
        for (int i = 0; i < values.Length; i++)
        {
            int scoreOfArgument = ScoreType(parameterTypes[i], values[i]?.GetType());
            if (scoreOfArgument == DoesNotFit)
                return DoesNotFit;
            score += scoreOfArgument;
        }

        return score;
    }

    /// <summary>Returns how well an argument fits a parameter, or <see cref="DoesNotFit"/>.</summary>
    /// <param name="givenType">The type of the argument. Null if the argument is null.</param>
    private static int ScoreType(Type wantedType, Type? givenType)
    {
        const int isSame = 2;
        const int isCompatible = 1;
        const int needsConversion = 0;

        // For a value type, null becomes the default value.
        if (givenType == null)
            return wantedType.IsValueType ? needsConversion : isCompatible;
        if (givenType == wantedType)
            return isSame;
        if (wantedType.IsAssignableFrom(givenType))
            return isCompatible;
        return IsNumber(givenType) && IsNumber(wantedType) ? needsConversion : DoesNotFit;
    }
}
