/*
 * Checks the names of locals, parameters and tests, and the size of the tuples that a test
 * compares. The three checks share no state and run separately: CheckPrefix and CheckTestName on
 * syntax nodes, CheckComparedValues on invocations. CheckPrefix asks FindTypeToCheck whether a
 * symbol is subject to the rule, and PrefixOf which letters suit its type. A name may also use the
 * letters of its element type or one of the common prefixes.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class NameAnalyzer : DiagnosticAnalyzer
{
    /// <summary>
    /// The message of TooManyValues spells this number out as "three", so the two must change
    /// together.
    /// </summary>
    private const int MaxComparedValues = 3;

    /// <summary>
    /// These are accepted for any type, so an int may be called nCount although PrefixOf would
    /// suggest "i".
    /// </summary>
    private static readonly string[] CommonPrefixes = ["v", "on", "is", "has", "by", "n", "s", "d"];

    private static readonly DiagnosticDescriptor WrongPrefix = new(
        "ORV006",
        "Locals begin with letters for their type",
        "Rename '{0}' to '{1}'",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    private static readonly DiagnosticDescriptor WrongTestName = new(
        "ORV007",
        "The name of a test is a sentence",
        "Write '{0}' as a sentence, with underscores between the words",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    private static readonly DiagnosticDescriptor TooManyValues = new(
        "ORV008",
        "A failed test shows which value is wrong",
        "Compare at most three values at once, because a failure would not show which one is wrong",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics =>
        ImmutableArray.Create(WrongPrefix, WrongTestName, TooManyValues);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        // Variables from "out var" and deconstructions are designations, not declarators.
        // Declarators also include fields, which FindTypeToCheck filters out.
        context.RegisterSyntaxNodeAction(
            CheckPrefix,
            SyntaxKind.VariableDeclarator,
            SyntaxKind.SingleVariableDesignation,
            SyntaxKind.ForEachStatement,
            SyntaxKind.Parameter
        );
        context.RegisterSyntaxNodeAction(CheckTestName, SyntaxKind.MethodDeclaration);
        context.RegisterOperationAction(CheckComparedValues, OperationKind.Invocation);
    }

    private static void CheckPrefix(SyntaxNodeAnalysisContext context)
    {
        // Names of one or two letters, such as "i" or "id", are exempt.
        if (context.SemanticModel.GetDeclaredSymbol(context.Node) is not { Name.Length: > 2 } symbol)
            return;
        if (FindTypeToCheck(symbol) is not { } type)
            return;

        string prefix = PrefixOf(type);
        // For a string[] the array itself gives "v" and its element type gives "str", so both
        // vNames and strNames are accepted.
        bool hasPrefix =
            HasPrefix(symbol.Name, prefix)
            || HasPrefix(symbol.Name, PrefixOf(ElementTypeOf(type)))
            || CommonPrefixes.Any(commonPrefix => HasPrefix(symbol.Name, commonPrefix));
        if (hasPrefix)
            return;
        // An int called "count" gets the suggestion "iCount".
        string betterName = prefix + char.ToUpperInvariant(symbol.Name[0]) + symbol.Name.Substring(1);
        context.ReportDiagnostic(Diagnostic.Create(WrongPrefix, symbol.Locations[0], symbol.Name, betterName));
    }

    private static void CheckTestName(SyntaxNodeAnalysisContext context)
    {
        var method = (MethodDeclarationSyntax)context.Node;
        string name = method.Identifier.Text;
        // The first letter is skipped because a capital there does not start a second word:
        // "Opens" is left alone, but "OpensDoor" needs underscores.
        bool hasSeveralWords = name.Skip(1).Any(char.IsUpper);
        if (!hasSeveralWords || name.Contains('_'))
            return;
        // Compares the attribute's name as it is written in the source. Its arguments are not part
        // of that name.
        bool isTest = method
            .AttributeLists.SelectMany(list => list.Attributes)
            .Any(attribute => attribute.Name.ToString() is "Fact" or "Theory");
        if (isTest)
            context.ReportDiagnostic(Diagnostic.Create(WrongTestName, method.Identifier.GetLocation(), name));
    }

    private static void CheckComparedValues(OperationAnalysisContext context)
    {
        var call = (IInvocationOperation)context.Operation;
        if (call.TargetMethod is not { Name: "Equal", ContainingType.Name: "Assert" })
            return;
        // Calls with a third argument, such as a comparer, are not checked.
        if (call.Syntax is not InvocationExpressionSyntax { ArgumentList.Arguments: { Count: 2 } arguments })
            return;
        // Both sides must be written as tuples, and the size is read from the first. Three values
        // against three pass, four against four are reported.
        bool comparesTuples =
            arguments[0].Expression is TupleExpressionSyntax { Arguments.Count: > MaxComparedValues }
            && arguments[1].Expression is TupleExpressionSyntax;
        if (comparesTuples)
            context.ReportDiagnostic(Diagnostic.Create(TooManyValues, call.Syntax.GetLocation()));
    }

    /// <summary>
    /// Returns null for symbols that need no prefix, such as fields, constants and the parameters
    /// of constructors.
    /// </summary>
    private static ITypeSymbol? FindTypeToCheck(ISymbol symbol)
    {
        if (symbol is ILocalSymbol { IsConst: false } local)
            return local.Type;
        if (symbol is not IParameterSymbol { ContainingSymbol: IMethodSymbol method } parameter)
            return null;

        // Parameters of public methods need no prefix, so that callers can write "speed: 2" instead of "fSpeed: 2".
        bool isInsideMethod = method.MethodKind is MethodKind.AnonymousFunction or MethodKind.LocalFunction;
        // An explicit interface implementation has a method kind of its own, so it does not count
        // as private here.
        bool isPrivate = method is { MethodKind: MethodKind.Ordinary, DeclaredAccessibility: Accessibility.Private };
        return isInsideMethod || isPrivate ? parameter.Type : null;
    }

    /// <summary>
    /// The capital after the prefix separates "isOpen" from "island", which does not have the
    /// prefix "is". The length is tested first, so that the index stays inside the name.
    /// </summary>
    private static bool HasPrefix(string name, string prefix) =>
        name.Length > prefix.Length
        && name.StartsWith(prefix, StringComparison.Ordinal)
        && char.IsUpper(name[prefix.Length]);

    /// <summary>
    /// Nested arrays are followed to the end, so int[][] gives int, but a generic type is opened
    /// just once: List&lt;List&lt;int&gt;&gt; gives List&lt;int&gt;. A type with two type
    /// arguments, such as a dictionary, is returned unchanged.
    /// </summary>
    private static ITypeSymbol ElementTypeOf(ITypeSymbol type) =>
        type switch
        {
            IArrayTypeSymbol array => ElementTypeOf(array.ElementType),
            INamedTypeSymbol { TypeArguments: { Length: 1 } arguments } => arguments[0],
            _ => type,
        };

    /// <summary>
    /// The order matters: int? must be unwrapped first, and enums and delegates must be recognized
    /// before the switch, because their SpecialType would lead to "v". Types without an entry get
    /// "v", which is also a common prefix.
    /// </summary>
    private static string PrefixOf(ITypeSymbol type)
    {
        if (type is INamedTypeSymbol { OriginalDefinition.SpecialType: SpecialType.System_Nullable_T } nullable)
            return PrefixOf(nullable.TypeArguments[0]);
        if (type.TypeKind == TypeKind.Enum)
            return "e";
        if (type.TypeKind == TypeKind.Delegate || type.Name == "Callback")
            return "on";
        if (type.Name is "Dictionary" or "OrderedDictionary" or "FrozenDictionary")
            return "dic";
        return type.SpecialType switch
        {
            SpecialType.System_Boolean => "b",
            SpecialType.System_Byte => "bt",
            SpecialType.System_Int16
            or SpecialType.System_Int32
            or SpecialType.System_UInt32
            or SpecialType.System_UInt16 => "i",
            SpecialType.System_Int64 or SpecialType.System_UInt64 => "l",
            SpecialType.System_Single => "f",
            SpecialType.System_Double or SpecialType.System_Decimal => "d",
            SpecialType.System_String => "str",
            SpecialType.System_DateTime => "dt",
            _ => "v",
        };
    }
}
