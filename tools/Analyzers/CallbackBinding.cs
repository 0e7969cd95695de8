using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// An expression that creates a callback, with everything that is needed to check it. An "operation" is a method that
/// callbacks call by its name. If the target, name or arguments are parameters of the surrounding method, the analyzer
/// looks up their values in the calls of that method.
/// </summary>
/// <param name="callback">The expression that creates the callback.</param>
/// <param name="target">The object that has the operation.</param>
/// <param name="name">The name of the operation.</param>
/// <param name="arguments">The arguments that the callback passes to the operation.</param>
/// <param name="calls">
/// The chain of calls that leads to the callback, innermost first. Used to find the values that callers pass for
/// parameters.
/// </param>
internal sealed class CallbackBinding(
    IOperation callback,
    IOperation target,
    IOperation name,
    IOperation arguments,
    ImmutableList<IInvocationOperation> calls
)
{
    private const int MaxCalls = 4;

    /// <summary>
    /// Returns true for a nameof expression or a string parameter. Both can contain the name of the method that a
    /// callback calls.
    /// </summary>
    public static bool CanBeOperationName(IOperation argument)
    {
        if (argument.Type?.SpecialType != SpecialType.System_String)
            return false;
        return WithoutConversions(argument) switch
        {
            IConditionalOperation { WhenFalse: { } whenFalse } choice => CanBeOperationName(choice.WhenTrue)
                || CanBeOperationName(whenFalse),
            IParameterReferenceOperation or INameOfOperation => true,
            _ => false,
        };
    }

    /// <summary>
    /// Checks that the target object of the callback has the named method, and that this method accepts the callback's
    /// arguments. Returns all mistakes.
    /// </summary>
    /// <param name="callsByMethod">
    /// All calls that may pass the name of a callback's method, grouped by the method that they call.
    /// </param>
    public IEnumerable<(Location Location, string Message)> FindMistakes(
        ILookup<ISymbol, IInvocationOperation> callsByMethod,
        Compilation compilation
    ) => FindMistakes(name, callsByMethod, compilation);

    /// <summary>
    /// Checks an expression that contains the name of the callback's method. If the expression is a parameter, checks
    /// the name that each caller passes.
    /// </summary>
    private IEnumerable<(Location, string)> FindMistakes(
        IOperation nameExpression,
        ILookup<ISymbol, IInvocationOperation> callsByMethod,
        Compilation compilation
    )
    {
        nameExpression = Resolve(nameExpression);

        // Check both names of "condition ? a : b".
        if (nameExpression is IConditionalOperation { WhenFalse: { } whenFalse } choice)
        {
            return FindMistakes(choice.WhenTrue, callsByMethod, compilation)
                .Concat(FindMistakes(whenFalse, callsByMethod, compilation));
        }

        if (nameExpression.ConstantValue is { HasValue: true, Value: string operationName })
        {
            string? mistake = FindMistakeIn(nameExpression, operationName, compilation);
            return mistake == null ? [] : [(nameExpression.Syntax.GetLocation(), mistake)];
        }

        // The name is a parameter of the surrounding method, so check the name that each caller passes. If callers only
        // pass on their own parameters, give up after MaxCalls levels.
        bool isParameter = nameExpression is IParameterReferenceOperation;
        if (!isParameter || calls.Count >= MaxCalls)
            return [];
        var method = ((IParameterReferenceOperation)nameExpression).Parameter.ContainingSymbol;
        return callsByMethod[method]
            .SelectMany(call =>
                new CallbackBinding(callback, target, name, arguments, calls.Add(call)).FindMistakes(
                    callsByMethod,
                    compilation
                )
            );
    }

    /// <summary>
    /// Returns an error message if the callback cannot call the method "operationName", and null if it can.
    /// </summary>
    private string? FindMistakeIn(IOperation nameExpression, string operationName, Compilation compilation)
    {
        if (FindTargetType(nameExpression) is not { } type)
            return null;
        var overloads = TypeWithBaseTypes(type)
            .SelectMany(level => level.GetMembers(operationName))
            .OfType<IMethodSymbol>()
            .ToList();
        if (overloads.Count == 0)
            return $"{type.Name} has no operation {operationName}";

        // A callback is created with its own arguments, but the code that runs it can replace the first ones.
        var argumentsOfRunner = FindArgumentsOfRunner();
        var (ownArguments, mayHaveMore) = FindOwnArguments();
        ITypeSymbol?[] allArguments = [.. argumentsOfRunner, .. ownArguments.Skip(argumentsOfRunner.Length)];
        if (overloads.Exists(overload => CanTake(overload, allArguments, mayHaveMore, compilation)))
            return null;

        var possibleArguments = overloads
            .Select(overload => Describe(overload.Parameters.Select(parameter => parameter.Type)))
            .Distinct();
        return $"{type.Name}.{operationName} takes {string.Join(" or ", possibleArguments)}, "
            + $"but would get {Describe(allArguments)}";
    }

    /// <summary>
    /// Returns the type of the target object. If the name is written as nameof(Derived.Operation), this is Derived.
    /// Otherwise, it is the type with which the object's variable is declared.
    /// </summary>
    private ITypeSymbol? FindTargetType(IOperation nameExpression)
    {
        var declaredType = Resolve(target).Type;
        if (declaredType == null || nameExpression is not INameOfOperation nameOf)
            return declaredType;

        // If the method has several overloads, the compiler returns a list of candidates instead of a single symbol.
        var namedMember = nameExpression.SemanticModel!.GetSymbolInfo(nameOf.Argument.Syntax);
        var symbol = namedMember.Symbol ?? namedMember.CandidateSymbols.FirstOrDefault();
        var namedType = symbol?.ContainingType;
        return namedType != null && IsOrDerivesFrom(namedType, declaredType) ? namedType : declaredType;
    }

    private static string Describe(IEnumerable<ITypeSymbol?> types)
    {
        var names = types.Select(type => type?.ToDisplayString(SymbolDisplayFormat.MinimallyQualifiedFormat) ?? "null");
        return $"({string.Join(", ", names)})";
    }

    /// <summary>
    /// Returns the types of the arguments that the callback gets from the code that runs it. They are listed in the
    /// attribute [CallbackArguments] of the parameter that receives the callback.
    /// </summary>
    private ITypeSymbol?[] FindArgumentsOfRunner()
    {
        var declaration = FindReceivingParameters()
            .SelectMany(parameter => parameter.GetAttributes())
            .FirstOrDefault(attribute => attribute.AttributeClass?.Name == "CallbackArgumentsAttribute");
        return declaration == null
            ? []
            : [.. declaration.ConstructorArguments[0].Values.Select(value => (ITypeSymbol?)value.Value)];
    }

    /// <summary>
    /// Returns the parameters that receive the callback. If a method returns the callback, its callers can pass the
    /// callback to further parameters.
    /// </summary>
    private IEnumerable<IParameterSymbol> FindReceivingParameters()
    {
        foreach (var expression in calls.Prepend(callback))
        {
            // Skip lists, casts and conditions around the callback, such as "condition ? callback : null".
            var parent = expression.Parent;
            while (
                parent
                    is IConversionOperation
                        or ICoalesceOperation
                        or IConditionalOperation
                        or ICollectionExpressionOperation
                        or IArrayInitializerOperation
                        or IArrayCreationOperation
            )
            {
                parent = parent.Parent;
            }

            if (parent is IArgumentOperation { Parameter: { } parameter })
                yield return parameter;
        }
    }

    /// <summary>
    /// Returns the types of the arguments with which the callback is created. For an argument that is null, the type is
    /// null too. "MayHaveMore" is true if the number of arguments is unknown.
    /// </summary>
    private (ITypeSymbol?[] Types, bool MayHaveMore) FindOwnArguments()
    {
        var list = Resolve(arguments);
        ImmutableArray<IOperation> elements;
        if (IsNull(list))
            return ([], false);
        if (list is IArrayCreationOperation { Initializer: { } initializer })
            elements = initializer.ElementValues;
        else if (list is ICollectionExpressionOperation collection)
            elements = collection.Elements;
        else
            return ([], true);

        var types = new List<ITypeSymbol?>();
        foreach (var element in elements)
        {
            if (element is ISpreadOperation)
                return ([.. types], true);
            var argument = Resolve(element);
            types.Add(IsNull(argument) ? null : argument.Type);
        }

        return ([.. types], false);
    }

    /// <summary>
    /// Returns true if the method accepts arguments of the given types. If "mayHaveMore" is true, the call may have
    /// further arguments, whose types are unknown.
    /// </summary>
    private static bool CanTake(
        IMethodSymbol overload,
        ITypeSymbol?[] arguments,
        bool mayHaveMore,
        Compilation compilation
    )
    {
        var parameters = overload.Parameters;
        if (overload.IsGenericMethod || arguments.Length > parameters.Length)
            return false;
        bool hasAllArguments =
            mayHaveMore || parameters.Skip(arguments.Length).All(parameter => parameter.HasExplicitDefaultValue);
        return hasAllArguments
            && arguments
                .Zip(parameters, (argument, parameter) => CanConvert(argument, parameter.Type, compilation))
                .All(canConvert => canConvert);
    }

    private static bool CanConvert(ITypeSymbol? argument, ITypeSymbol parameter, Compilation compilation)
    {
        bool isNullable = parameter.OriginalDefinition.SpecialType == SpecialType.System_Nullable_T;
        if (argument == null)
            return parameter.IsReferenceType || isNullable;

        // An argument that is declared with a base class may have the right type at run time, so accept it.
        var conversion = compilation.ClassifyConversion(argument, parameter);
        return conversion.IsImplicit || conversion.IsReference || conversion.IsUnboxing;
    }

    /// <summary>
    /// If the expression is a parameter, returns the value that is passed for it in "calls". Returns all other
    /// expressions unchanged.
    /// </summary>
    private IOperation Resolve(IOperation expression)
    {
        expression = WithoutConversions(expression);
        foreach (var call in calls)
        {
            if (expression is not IParameterReferenceOperation { Parameter: var parameter })
                continue;
            var calledMethod = call.TargetMethod.OriginalDefinition;
            if (!SymbolEqualityComparer.Default.Equals(calledMethod, parameter.ContainingSymbol))
                continue;
            var argument = call.Arguments.First(argument => argument.Parameter!.Ordinal == parameter.Ordinal);
            expression = WithoutConversions(argument.Value);
        }

        return expression;
    }

    private static bool IsNull(IOperation expression) => expression.ConstantValue is { HasValue: true, Value: null };

    private static IOperation WithoutConversions(IOperation expression)
    {
        while (expression is IConversionOperation { IsImplicit: true } conversion)
            expression = conversion.Operand;
        return expression;
    }

    private static bool IsOrDerivesFrom(ITypeSymbol type, ITypeSymbol baseType) =>
        TypeWithBaseTypes(type).Any(level => SymbolEqualityComparer.Default.Equals(level, baseType));

    private static IEnumerable<ITypeSymbol> TypeWithBaseTypes(ITypeSymbol type)
    {
        for (var level = type; level != null; level = level.BaseType!)
            yield return level;
    }
}
