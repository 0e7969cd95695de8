using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Orvane.Analyzers;

/// <summary>The two rules of .editorconfig that the compiler's own style checks can't enforce.</summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class StyleAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor Braces = new(
        "ORV003", "No braces round a single line", "Leave out the braces round a statement of one line",
        "Orvane", DiagnosticSeverity.Error, isEnabledByDefault: true);

    private static readonly DiagnosticDescriptor Length = new(
        "ORV004", "Lines are short", "This line has {0} characters: break it at {1}",
        "Orvane", DiagnosticSeverity.Error, isEnabledByDefault: true);

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Braces, Length);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSyntaxNodeAction(CheckBraces, SyntaxKind.Block);
        context.RegisterSyntaxTreeAction(CheckLengths);
    }

    private static void CheckBraces(SyntaxNodeAnalysisContext context)
    {
        if (HasNeedlessBraces((BlockSyntax)context.Node))
            context.ReportDiagnostic(Diagnostic.Create(Braces, context.Node.GetFirstToken().GetLocation()));
    }

    // Braces stay where they hold a comment too, or keep an "else" from the wrong "if".
    private static bool HasNeedlessBraces(BlockSyntax block) =>
        block.Parent is IfStatementSyntax or ElseClauseSyntax or ForStatementSyntax or CommonForEachStatementSyntax
            or WhileStatementSyntax or LockStatementSyntax or UsingStatementSyntax
        && block.Statements.Count == 1
        && block.Statements[0] is not (IfStatementSyntax or LocalDeclarationStatementSyntax or LocalFunctionStatementSyntax)
        && block.GetLocation().GetLineSpan() is var lines
        && lines.EndLinePosition.Line - lines.StartLinePosition.Line <= 2;

    private static void CheckLengths(SyntaxTreeAnalysisContext context)
    {
        if (!context.Options.AnalyzerConfigOptionsProvider.GetOptions(context.Tree).TryGetValue("max_line_length", out string? setting)
            || !int.TryParse(setting, out int most))
            return;
        foreach (var line in context.Tree.GetText().Lines.Where(line => line.Span.Length > most))
            context.ReportDiagnostic(Diagnostic.Create(Length, Location.Create(context.Tree, line.Span), line.Span.Length, most));
    }
}
