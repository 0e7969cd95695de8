using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// One style of names: what is local to the game's code begins with its kind, and a test is named by a sentence.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class NameAnalyzer : DiagnosticAnalyzer
{
    private const int MostPartsToCompare = 3;

    private static readonly string[] Anywhere = ["v", "on", "is", "has", "by", "n", "s", "d"];

    private static readonly DiagnosticDescriptor Local = new(
        "ORV006",
        "Locals begin with their kind",
        "Call '{0}' '{1}'",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    private static readonly DiagnosticDescriptor Test = new(
        "ORV007",
        "A test's name is a sentence",
        "Write '{0}' as a sentence, with underscores between the words",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    private static readonly DiagnosticDescriptor Parts = new(
        "ORV008",
        "A failure names the part that is wrong",
        "Compare so many values one by one, or a failure leaves the reader counting",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics =>
        ImmutableArray.Create(Local, Test, Parts);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSyntaxNodeAction(
            CheckLocal,
            SyntaxKind.VariableDeclarator,
            SyntaxKind.SingleVariableDesignation,
            SyntaxKind.ForEachStatement,
            SyntaxKind.Parameter
        );
        context.RegisterSyntaxNodeAction(CheckTest, SyntaxKind.MethodDeclaration);
        context.RegisterOperationAction(CheckParts, OperationKind.Invocation);
    }

    private static void CheckLocal(SyntaxNodeAnalysisContext context)
    {
        if (
            context.SemanticModel.GetDeclaredSymbol(context.Node) is not { Name.Length: > 2 } symbol
            || TypeOf(symbol) is not { } type
        )
        {
            return;
        }
        string kind = KindOf(type);
        if (!Anywhere.Append(kind).Append(KindOf(ElementOf(type))).Any(letters => BeginsWith(symbol.Name, letters)))
        {
            string better = kind + char.ToUpperInvariant(symbol.Name[0]) + symbol.Name.Substring(1);
            context.ReportDiagnostic(Diagnostic.Create(Local, symbol.Locations[0], symbol.Name, better));
        }
    }

    private static void CheckTest(SyntaxNodeAnalysisContext context)
    {
        var method = (MethodDeclarationSyntax)context.Node;
        string name = method.Identifier.Text;
        if (
            !name.Contains('_')
            && name.Skip(1).Any(char.IsUpper)
            && method
                .AttributeLists.SelectMany(list => list.Attributes)
                .Any(mark => mark.Name.ToString() is "Fact" or "Theory")
        )
        {
            context.ReportDiagnostic(Diagnostic.Create(Test, method.Identifier.GetLocation(), name));
        }
    }

    private static void CheckParts(OperationAnalysisContext context)
    {
        if (
            context.Operation
                is IInvocationOperation { TargetMethod: { Name: "Equal", ContainingType.Name: "Assert" } } call
            && call.Syntax is InvocationExpressionSyntax { ArgumentList.Arguments: var arguments }
            && arguments.Count == 2
            && arguments[0].Expression is TupleExpressionSyntax { Arguments.Count: > MostPartsToCompare }
            && arguments[1].Expression is TupleExpressionSyntax
        )
        {
            context.ReportDiagnostic(Diagnostic.Create(Parts, call.Syntax.GetLocation()));
        }
    }

    // Parameters of methods that others call keep the names by which those may call them.
    private static ITypeSymbol? TypeOf(ISymbol symbol) =>
        symbol switch
        {
            ILocalSymbol { IsConst: false } local => local.Type,
            IParameterSymbol { ContainingSymbol: IMethodSymbol method } parameter
                when method.MethodKind is MethodKind.AnonymousFunction or MethodKind.LocalFunction
                    || method is { MethodKind: MethodKind.Ordinary, DeclaredAccessibility: Accessibility.Private } =>
                parameter.Type,
            _ => null,
        };

    private static bool BeginsWith(string name, string letters) =>
        name.Length > letters.Length
        && name.StartsWith(letters, StringComparison.Ordinal)
        && char.IsUpper(name[letters.Length]);

    private static ITypeSymbol ElementOf(ITypeSymbol type) =>
        type switch
        {
            IArrayTypeSymbol array => ElementOf(array.ElementType),
            INamedTypeSymbol { TypeArguments: { Length: 1 } arguments } => arguments[0],
            _ => type,
        };

    private static string KindOf(ITypeSymbol type) =>
        type switch
        {
            INamedTypeSymbol { OriginalDefinition.SpecialType: SpecialType.System_Nullable_T } optional => KindOf(
                optional.TypeArguments[0]
            ),
            { TypeKind: TypeKind.Enum } => "e",
            { TypeKind: TypeKind.Delegate } or { Name: "Callback" } => "on",
            { Name: "Dictionary" or "OrderedDictionary" or "FrozenDictionary" } => "dic",
            _ => type.SpecialType switch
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
            },
        };
}
