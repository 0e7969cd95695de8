/*
 * Checks whether the operation that a callback names as a string exists on its target and can take
 * the values it would get. Complaints resolves the name. Where it is a parameter, each known call
 * of the method that owns it extends the way, and a new Binding tries again. Once the name is a
 * constant, Complaint compares the target's overloads with the types from TypesGiven and Bound.
 * Given replaces parameters by the arguments on the way, so name, target and values are seen
 * through the same chain of calls.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// The target, name and values of one callback, as they are written. A parameter among them stands for what the calls
/// on the way hand in.
/// </summary>
internal sealed class Binding(
    IOperation callback,
    IOperation target,
    IOperation name,
    IOperation values,
    ImmutableList<IInvocationOperation>? way = null
)
{
    /// <summary>
    /// The name is followed through up to four calls. The limit also ends the search when methods
    /// forward the name to each other in a circle.
    /// </summary>
    private const int MostCallsOnTheWay = 4;

    private readonly ImmutableList<IInvocationOperation> way = way ?? ImmutableList<IInvocationOperation>.Empty;

    /// <summary>Whether a value can be an operation's name that is on its way to a callback.</summary>
    public static bool MayName(IOperation value) =>
        value.Type?.SpecialType == SpecialType.System_String
        && Bare(value) switch
        {
            IConditionalOperation choice => MayName(choice.WhenTrue) || choice.WhenFalse is { } other && MayName(other),
            IParameterReferenceOperation or INameOfOperation => true,
            _ => false,
        };

    public IEnumerable<(Location Place, string Message)> Complaints(
        ILookup<ISymbol, IInvocationOperation> callers,
        Compilation compilation
    ) => Complaints(name, callers, compilation);

    private IEnumerable<(Location, string)> Complaints(
        IOperation named,
        ILookup<ISymbol, IInvocationOperation> callers,
        Compilation compilation
    )
    {
        named = Given(named);
        if (named is IConditionalOperation { WhenFalse: { } other } choice)
            return Complaints(choice.WhenTrue, callers, compilation).Concat(Complaints(other, callers, compilation));
        // A nameof expression has a constant value too, so it is checked like a literal. The
        // complaint appears where the constant is written, which can be in a caller.
        if (named.ConstantValue is { HasValue: true, Value: string operation })
        {
            return Complaint(named, operation, compilation) is { } message
                ? [(named.Syntax.GetLocation(), message)]
                : [];
        }
        if (
            named is IParameterReferenceOperation { Parameter.ContainingSymbol: { } forwarder }
            && way.Count < MostCallsOnTheWay
        )
        {
            // The new Binding starts again from the original name, so that Given can follow the
            // longer way. If no caller is known, the lookup is empty and nothing is reported.
            return callers[forwarder]
                .SelectMany(call =>
                    new Binding(callback, target, name, values, way.Add(call)).Complaints(callers, compilation)
                );
        }

        return [];
    }

    private string? Complaint(IOperation named, string operation, Compilation compilation)
    {
        if (Given(target).Type is not { } type)
            return null;
        // The name may say that the target is of a derived class.
        if (
            named is INameOfOperation { Argument: var argument }
            && named.SemanticModel!.GetSymbolInfo(argument.Syntax) is var found
            && (found.Symbol ?? found.CandidateSymbols.FirstOrDefault())?.ContainingType is { } declaring
            && Inherits(declaring, type)
        )
        {
            type = declaring;
        }

        // GetMembers returns only what a type declares itself, so the base classes are searched
        // too.
        var overloads = Lineage(type).SelectMany(level => level.GetMembers(operation)).OfType<IMethodSymbol>().ToList();
        if (overloads.Count == 0)
            return $"{type.Name} has no operation {operation}";

        // Whoever runs the callback fills the first places, whatever is bound there.
        var ((bound, isOpen), given) = (Bound(), TypesGiven());
        // If (int) is given and (string, bool) is bound, the result is (int, bool).
        ITypeSymbol?[] types = [.. given, .. bound.Skip(given.Length)];
        if (overloads.Exists(overload => Takes(overload, types, isOpen, compilation)))
            return null;
        // An override and the method it overrides are both in the list, so equal descriptions are
        // merged.
        string takes = string.Join(
            " or ",
            overloads.Select(overload => Describe(overload.Parameters.Select(one => one.Type))).Distinct()
        );
        return $"{type.Name}.{operation} takes {takes}, but would get {Describe(types)}";
    }

    private static string Describe(IEnumerable<ITypeSymbol?> types)
    {
        var names = types.Select(type => type?.ToDisplayString(SymbolDisplayFormat.MinimallyQualifiedFormat) ?? "null");
        return $"({string.Join(", ", names)})";
    }

    /// <summary>
    /// Only the first attribute counts, and Receivers begins with the parameter that takes the
    /// callback itself. Without an attribute, the array is empty and all bound values count. The
    /// attribute's first constructor argument has to be an array.
    /// </summary>
    private ITypeSymbol?[] TypesGiven() =>
        Receivers()
            .SelectMany(receiver => receiver.GetAttributes())
            .Where(mark => mark.AttributeClass?.Name == "CallbackArgumentsAttribute")
            .Take(1)
            .SelectMany(mark => mark.ConstructorArguments[0].Values.Select(value => (ITypeSymbol?)value.Value))
            .ToArray();

    // The parameters that take the callback, or what a call on the way makes of it.
    private IEnumerable<IParameterSymbol> Receivers()
    {
        foreach (var made in way.Prepend(callback))
        {
            var holder = made.Parent;
            // The callback may sit inside a list, a ?? or a conditional expression, so climb to
            // the argument that holds it.
            while (
                holder
                    is IConversionOperation
                        or ICoalesceOperation
                        or IConditionalOperation
                        or ICollectionExpressionOperation
                        or IArrayInitializerOperation
                        or IArrayCreationOperation
            )
            {
                holder = holder.Parent;
            }
            if (holder is IArgumentOperation { Parameter: { } receiver })
                yield return receiver;
        }
    }

    // Open: more values may follow than are written here.
    private (IEnumerable<ITypeSymbol?> Types, bool IsOpen) Bound()
    {
        var written = Given(values) switch
        {
            var array when IsNull(array) => [],
            IArrayCreationOperation { Initializer.ElementValues: var elements } => elements,
            ICollectionExpressionOperation { Elements: var elements } => elements,
            var other => ImmutableArray.Create(other),
        };
        // Reading stops at the first spread, because the number of its values is unknown: [a, ..
        // rest, b] gives the type of a and is open. If the values are not written out, the only
        // element is the expression itself, so no type is known and the result is open too.
        var known = written
            .TakeWhile(value => value is not ISpreadOperation && value != Given(values))
            .Select(Given)
            .ToArray();
        return (known.Select(value => IsNull(value) ? null : value.Type), known.Length < written.Length);
    }

    /// <summary>
    /// With parameters (int a, string b = ""), the single type int is enough. An empty list of
    /// types is accepted only if it is open.
    /// </summary>
    private static bool Takes(
        IMethodSymbol overload,
        IReadOnlyList<ITypeSymbol?> values,
        bool isOpen,
        Compilation compilation
    )
    {
        var parameters = overload.Parameters;
        return !overload.IsGenericMethod
            && values.Count <= parameters.Length
            && (isOpen || parameters.Skip(values.Count).All(parameter => parameter.HasExplicitDefaultValue))
            && values.Zip(parameters, (value, parameter) => Fits(value, parameter.Type, compilation)).All(fits => fits);
    }

    private static bool Fits(ITypeSymbol? value, ITypeSymbol type, Compilation compilation)
    {
        if (value == null)
            return type.IsReferenceType || type.OriginalDefinition.SpecialType == SpecialType.System_Nullable_T;
        // An object passes for an int parameter by unboxing, but a long does not, as that needs an
        // explicit numeric conversion.
        var conversion = compilation.ClassifyConversion(value, type);
        // What is declared more widely than it turns out to be is the binder's business.
        return conversion.IsImplicit || conversion.IsReference || conversion.IsUnboxing;
    }

    private IOperation Given(IOperation written)
    {
        written = Bare(written);
        // The calls run from the callback outwards, and the order matters. With Bind(op) and then
        // Load("Run") on the way, Bind's parameter first becomes op, and op, a parameter of Load,
        // then becomes "Run".
        foreach (var call in way)
        {
            if (
                written is IParameterReferenceOperation { Parameter: var parameter }
                && SymbolEqualityComparer.Default.Equals(
                    call.TargetMethod.OriginalDefinition,
                    parameter.ContainingSymbol
                )
            )
            {
                // Named arguments can stand in another order than the parameters, so the ordinal
                // decides.
                written = Bare(
                    call.Arguments.First(argument => argument.Parameter!.Ordinal == parameter.Ordinal).Value
                );
            }
        }

        return written;
    }

    private static bool IsNull(IOperation value) => value.ConstantValue is { HasValue: true, Value: null };

    private static IOperation Bare(IOperation operation) =>
        operation is IConversionOperation { IsImplicit: true } conversion ? Bare(conversion.Operand) : operation;

    private static bool Inherits(ITypeSymbol type, ITypeSymbol ancestor) =>
        Lineage(type).Any(level => SymbolEqualityComparer.Default.Equals(level, ancestor));

    private static IEnumerable<ITypeSymbol> Lineage(ITypeSymbol type)
    {
        for (var level = type; level != null; level = level.BaseType!)
            yield return level;
    }
}
