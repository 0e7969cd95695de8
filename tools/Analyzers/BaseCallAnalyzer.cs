/*
 * Raises an error on an override of a Component hook that never mentions the base method. For each
 * method declaration, CheckMethod lets IsHook trace the override back to its first declaration,
 * and then searches the syntax for base followed by the same name. Declarations may be checked
 * concurrently, so the methods keep no state between calls.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Orvane.Analyzers;

/// <summary>Reports methods that override a Component method such as OnFrame without calling the base method.</summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class BaseCallAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor MissingBaseCall = new(
        "ORV002",
        "Hooks call their base",
        "'{0}' must call base.{0}",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(MissingBaseCall);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSyntaxNodeAction(CheckMethod, SyntaxKind.MethodDeclaration);
    }

    private static void CheckMethod(SyntaxNodeAnalysisContext context)
    {
        if (context.ContainingSymbol is not IMethodSymbol { IsOverride: true } method || !IsHook(method))
            return;
        // The search covers the whole declaration, including nested blocks and lambdas, and
        // compares names only.
        bool callsBase = context
            .Node.DescendantNodes()
            .OfType<MemberAccessExpressionSyntax>()
            .Any(access => access.Expression is BaseExpressionSyntax && access.Name.Identifier.Text == method.Name);
        if (!callsBase)
            context.ReportDiagnostic(Diagnostic.Create(MissingBaseCall, method.Locations[0], method.Name));
    }

    private static bool IsHook(IMethodSymbol method)
    {
        var declaration = method;
        // A class can derive from Component through other classes, so climb to the first
        // declaration. Its containing type decides, not the direct base class.
        while (declaration.OverriddenMethod != null)
            declaration = declaration.OverriddenMethod;
        return declaration.ContainingType.Name == "Component"
            && declaration.Name.StartsWith("On", StringComparison.Ordinal);
    }
}
