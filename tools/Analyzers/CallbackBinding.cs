using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// A callback as it is created in the code: the name of an operation, the object that has it, and arguments for it. Any
/// of these can be a parameter of the method that creates the callback. They are then looked up in the calls of that
/// method.
/// </summary>
/// <param name="callback">The expression that creates the callback.</param>
/// <param name="target">The object that has the operation.</param>
/// <param name="name">The name of the operation.</param>
/// <param name="arguments">The arguments that the callback passes to the operation.</param>
/// <param name="calls">
/// The calls in which parameters are looked up. The first one calls the method that creates the callback, the second
/// one calls the method with the first call, and so on.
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
    /// Returns true if an argument of a call may be the name of an operation, so that the call must be known.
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

    /// <summary>Returns a message for each operation that does not exist or does not take the arguments.</summary>
    /// <param name="callsByMethod">All calls that may pass on the name of an operation.</param>
    public IEnumerable<(Location Location, string Message)> FindMistakes(
        ILookup<ISymbol, IInvocationOperation> callsByMethod,
        Compilation compilation
    ) => FindMistakes(name, callsByMethod, compilation);

    /// <summary>Finds mistakes for a name. If the name is a parameter, checks all calls that pass one.</summary>
    private IEnumerable<(Location, string)> FindMistakes(
        IOperation nameExpression,
        ILookup<ISymbol, IInvocationOperation> callsByMethod,
        Compilation compilation
    )
    {
        nameExpression = Resolve(nameExpression);

        // Both names of "condition ? a : b" are checked.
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

        // The name is a parameter, so it is checked for each call of the method.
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

    /// <summary>Returns why the callback can't call an operation, or null if it can.</summary>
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

        // What runs the callback can pass arguments, too. They replace the first ones of the callback.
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
    /// Returns the type that has the operation. With "nameof(Derived.Operation)", the code says that the target is a
    /// Derived, even if it was declared with the type of a base class.
    /// </summary>
    private ITypeSymbol? FindTargetType(IOperation nameExpression)
    {
        var declaredType = Resolve(target).Type;
        if (declaredType == null || nameExpression is not INameOfOperation nameOf)
            return declaredType;

        // If there are several overloads, the compiler lists them as candidates.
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
    /// Returns the types of the arguments that the callback gets when it runs. The attribute [CallbackArguments]
    /// declares them on the parameter that takes the callback.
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
    /// Returns the parameters that take the callback. If a method creates and returns it, these are the parameters that
    /// take the result of the method.
    /// </summary>
    private IEnumerable<IParameterSymbol> FindReceivingParameters()
    {
        foreach (var expression in calls.Prepend(callback))
        {
            // The callback can also be an element of a list, or one of two choices.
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
    /// Returns the types of the arguments that the code gives to the callback. A type is null if the argument is null.
    /// "MayHaveMore" is true if a whole list is passed on, whose length is not known.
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

    /// <summary>Returns true if a method can be called with arguments of the given types.</summary>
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

        // An argument that is declared as a base class may turn out to have the right type, so it is accepted.
        var conversion = compilation.ClassifyConversion(argument, parameter);
        return conversion.IsImplicit || conversion.IsReference || conversion.IsUnboxing;
    }

    /// <summary>
    /// If an expression is a parameter of a method, returns the argument that the known calls pass for it. Otherwise
    /// returns the expression itself.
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
