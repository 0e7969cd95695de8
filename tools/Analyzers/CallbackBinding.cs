/*
 * Works out the name, target and arguments of one callback and compares them with the methods of
 * the target's type. FindMistakes follows the name: if it is a parameter, a new binding is made
 * for each collected call of the method that owns it, with this call added to callChain, and the
 * search starts again. Once the name is a constant, FindMistakeIn determines the target type,
 * merges the argument types and tries the overloads. ReplaceParameterWithArgument resolves name,
 * target and arguments through the same chain, so they belong to the same path of calls.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// Checks a single callback that <see cref="CallbackAnalyzer"/> has found in the code: the target object must have the
/// method that the callback names, and this method must accept the arguments.
/// </summary>
internal sealed class CallbackBinding(
    IOperation callback,
    IOperation target,
    IOperation name,
    IOperation arguments,
    ImmutableList<IInvocationOperation> callChain
)
{
    /// <summary>
    /// Ends the search when a method passes its own name parameter to itself, which would otherwise
    /// lengthen the chain forever. A chain of four calls is still checked, but a name that is a
    /// parameter even then gives no mistakes.
    /// </summary>
    private const int MaxCalls = 4;

    /// <summary>
    /// Looks for a nameof or a parameter, also within a choice: isOpen ? nameof(Open) : null counts
    /// because one branch is enough. The type is tested before conversions are removed, so a string
    /// passed as object does not count.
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

    public IEnumerable<(Location Location, string Message)> FindMistakes(
        ILookup<ISymbol, IInvocationOperation> callsByMethod,
        Compilation compilation
    ) => FindMistakes(name, callsByMethod, compilation);

    private IEnumerable<(Location, string)> FindMistakes(
        IOperation nameExpression,
        ILookup<ISymbol, IInvocationOperation> callsByMethod,
        Compilation compilation
    )
    {
        nameExpression = ReplaceParameterWithArgument(nameExpression);

        // Either branch can be the name at run time, so both are checked, and each mistake is
        // placed at its own branch.
        if (nameExpression is IConditionalOperation { WhenFalse: { } whenFalse } choice)
        {
            return FindMistakes(choice.WhenTrue, callsByMethod, compilation)
                .Concat(FindMistakes(whenFalse, callsByMethod, compilation));
        }

        // A nameof expression is a constant too. The mistake is placed where the name is written,
        // which can be a call site far from the callback.
        if (nameExpression.ConstantValue is { HasValue: true, Value: string operationName })
        {
            string? mistake = FindMistakeIn(nameExpression, operationName, compilation);
            return mistake == null ? [] : [(nameExpression.Syntax.GetLocation(), mistake)];
        }

        // A name that is neither a constant nor a parameter is known only at run time, so nothing
        // is reported.
        if (nameExpression is not IParameterReferenceOperation { Parameter: var parameter })
            return [];
        if (callChain.Count >= MaxCalls)
            return [];

        var method = parameter.ContainingSymbol;
        // The new binding starts from the full name again, because its longer chain now resolves
        // the parameter. If the name is a choice, its other branch is visited again too, so the
        // result can contain duplicates, which the caller must remove.
        return callsByMethod[method]
            .SelectMany(call =>
                new CallbackBinding(callback, target, name, arguments, callChain.Add(call)).FindMistakes(
                    callsByMethod,
                    compilation
                )
            );
    }

    private string? FindMistakeIn(IOperation nameExpression, string operationName, Compilation compilation)
    {
        if (FindTargetType(nameExpression) is not { } type)
            return null;
        // GetMembers returns just the members that a type declares itself, so inherited methods
        // have to be collected level by level.
        var overloads = TypeWithBaseTypes(type)
            .SelectMany(level => level.GetMembers(operationName))
            .OfType<IMethodSymbol>()
            .ToList();
        if (overloads.Count == 0)
            return $"{type.Name} has no operation {operationName}";

        var argumentsOfRunner = FindArgumentsOfRunner();
        var (ownArguments, mayHaveMore) = FindOwnArguments();
        int replacedCount = argumentsOfRunner.Length;
        // The runner's arguments take the place of the first own ones. If the runner passes (int)
        // and the callback has (string, bool), the method gets (int, bool). If the runner passes
        // more than the callback has, just the runner's types remain.
        ITypeSymbol?[] allArguments = [.. argumentsOfRunner, .. ownArguments.Skip(replacedCount)];
        if (overloads.Exists(overload => CanTake(overload, allArguments, mayHaveMore, compilation)))
            return null;

        // An override and its base method are both in the list, and Distinct keeps the message
        // from saying "(int) or (int)".
        var possibleArguments = overloads
            .Select(overload => Describe(overload.Parameters.Select(parameter => parameter.Type)))
            .Distinct();
        return $"{type.Name}.{operationName} takes {string.Join(" or ", possibleArguments)}, "
            + $"but would get {Describe(allArguments)}";
    }

    /// <summary>
    /// Prefers the type named in nameof to the declared type of the target if it is more specific.
    /// With a target declared as Node and the name nameof(Door.Open), the method is looked up in
    /// Door, provided that Door derives from Node. If it does not, or if the name is a plain
    /// string, the declared type stays. The result is null if the target has no type, as with a
    /// null literal.
    /// </summary>
    private ITypeSymbol? FindTargetType(IOperation nameExpression)
    {
        var declaredType = ReplaceParameterWithArgument(target).Type;
        if (declaredType == null || nameExpression is not INameOfOperation nameOf)
            return declaredType;

        // If the method has several overloads, the compiler sets CandidateSymbols instead of Symbol.
        var namedMember = nameExpression.SemanticModel!.GetSymbolInfo(nameOf.Argument.Syntax);
        var symbol = namedMember.Symbol ?? namedMember.CandidateSymbols.FirstOrDefault();

        var namedType = symbol?.ContainingType;
        return namedType != null && IsOrDerivesFrom(namedType, declaredType) ? namedType : declaredType;
    }

    /// <summary>
    /// An argument without a type is the null literal, so an int and a null give "(int, null)", and
    /// an empty list gives "()".
    /// </summary>
    private static string Describe(IEnumerable<ITypeSymbol?> types)
    {
        var names = types.Select(type => type?.ToDisplayString(SymbolDisplayFormat.MinimallyQualifiedFormat) ?? "null");
        return $"({string.Join(", ", names)})";
    }

    /// <summary>
    /// Reads the types that the receiving method promises to pass, from the first attribute found
    /// on the way outwards from the callback. The attribute's first constructor argument must be an
    /// array of types. Without an attribute the callback's own arguments stay as they are.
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
    /// Finds the parameters to which the callback is handed. The calls of the chain are included
    /// because a helper can create the callback and return it: in Run(Make(nameof(Open))) the
    /// callback inside Make is no argument of Run, but the call of Make is.
    /// </summary>
    private IEnumerable<IParameterSymbol> FindReceivingParameters()
    {
        foreach (var expression in callChain.Prepend(callback))
        {
            // The callback can be inside a list, a cast or a condition, as in Run(isOpen ? callback : null). So go
            // outwards from the callback until the whole argument is found.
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
    /// Returns the types of the arguments with which the callback is created. "MayHaveMore" is true if there can be
    /// more arguments, which are only known at run time.
    /// </summary>
    private (ITypeSymbol?[] Types, bool MayHaveMore) FindOwnArguments()
    {
        var list = ReplaceParameterWithArgument(arguments);
        ImmutableArray<IOperation> elements;
        // A null list surely has no arguments, unlike a list whose content cannot be seen here.
        if (IsNull(list))
            return ([], false);
        // Elements can be read just from an array with an initializer or from a collection
        // expression. For anything else, such as a variable, the number of arguments stays open.
        if (list is IArrayCreationOperation { Initializer: { } initializer })
            elements = initializer.ElementValues;
        else if (list is ICollectionExpressionOperation collection)
            elements = collection.Elements;
        else
            return ([], true);

        var types = new List<ITypeSymbol?>();
        foreach (var element in elements)
        {
            // The length of a spread is unknown, so the positions after it are too. For [1, ..
            // rest, "a"] the result is (int) with MayHaveMore set.
            if (element is ISpreadOperation)
                return ([.. types], true);
            var argument = ReplaceParameterWithArgument(element);
            // Implicit conversions are already removed, so an int in a list of objects counts as
            // int and not as object.
            types.Add(IsNull(argument) ? null : argument.Type);
        }

        return ([.. types], false);
    }

    /// <summary>
    /// Compares by position. Arguments (int, string) fit the parameters (int, string, bool =
    /// false), because the rest has default values, while (int) alone fits only if more arguments
    /// may follow. Zip stops at the shorter sequence, so parameters without a known argument are
    /// not compared.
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

        var conversion = compilation.ClassifyConversion(argument, parameter);
        // The declared type can be wider than the value, so a conversion from a base class to a
        // derived one, or from object to int, is accepted. A conversion from long to int is
        // neither implicit, a reference conversion nor an unboxing, so it is refused.
        bool mayFitAtRunTime = conversion.IsReference || conversion.IsUnboxing;
        return conversion.IsImplicit || mayFitAtRunTime;
    }

    /// <summary>
    /// Follows a parameter outwards through the chain. One pass is enough, because the calls are
    /// stored from the innermost to the outermost: with the chain Inner(name), Outer(nameof(Open)),
    /// the parameter of Inner becomes the parameter "name" of Outer and then nameof(Open). If no
    /// call fits, the expression comes back without its implicit conversions.
    /// </summary>
    private IOperation ReplaceParameterWithArgument(IOperation expression)
    {
        expression = WithoutConversions(expression);
        foreach (var call in callChain)
        {
            if (expression is not IParameterReferenceOperation { Parameter: var parameter })
                continue;
            // The parameter belongs to the original definition, so the called method must be
            // reduced to it before the comparison.
            var calledMethod = call.TargetMethod.OriginalDefinition;
            if (!SymbolEqualityComparer.Default.Equals(calledMethod, parameter.ContainingSymbol))
                continue;
            var argument = call.Arguments.First(argument => argument.Parameter!.Ordinal == parameter.Ordinal);
            expression = WithoutConversions(argument.Value);
        }

        return expression;
    }

    private static bool IsNull(IOperation expression) => expression.ConstantValue is { HasValue: true, Value: null };

    /// <summary>
    /// An explicit cast stays, so its type counts as the type of the expression.
    /// </summary>
    private static IOperation WithoutConversions(IOperation expression)
    {
        while (expression is IConversionOperation { IsImplicit: true } conversion)
            expression = conversion.Operand;
        return expression;
    }

    private static bool IsOrDerivesFrom(ITypeSymbol type, ITypeSymbol baseType) =>
        TypeWithBaseTypes(type).Any(level => SymbolEqualityComparer.Default.Equals(level, baseType));

    /// <summary>
    /// Begins with the type itself and goes up to its last base class, so a caller sees the most
    /// derived members first.
    /// </summary>
    private static IEnumerable<ITypeSymbol> TypeWithBaseTypes(ITypeSymbol type)
    {
        for (var level = type; level != null; level = level.BaseType!)
            yield return level;
    }
}
