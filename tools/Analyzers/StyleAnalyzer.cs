/*
 * Checks the source text for two matters of layout: bodies without braces and lines over the
 * configured length. CheckIf looks at a whole chain of if, else if and else at once, because
 * braces on one branch demand braces on the others, while CheckLoop looks at one loop. Both use
 * TakesSeveralLines to measure and Report to place the error at the first token of the body.
 * CheckLineLengths works on each syntax tree by itself and exempts lines that IsSql recognizes.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Text;

namespace Orvane.Analyzers;

/// <summary>Reports missing braces and long lines, because the formatter does not correct them.</summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class StyleAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor MissingBraces = new(
        "ORV003",
        "Statements of several lines have braces",
        "Put this into braces, because {0}",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    private static readonly DiagnosticDescriptor LongLine = new(
        "ORV004",
        "Lines are short",
        "This line has {0} characters: break it at {1}",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    /// <summary>
    /// The search is case-sensitive and includes the space after the word, so ordinary text such as
    /// "Select a door" does not count as SQL.
    /// </summary>
    private static readonly string[] SqlWords =
    [
        "SELECT ",
        "INSERT ",
        "UPDATE ",
        "DELETE ",
        "CREATE ",
        "WITH ",
        "FROM ",
        "WHERE ",
        "VALUES ",
        "ORDER BY ",
    ];

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics =>
        ImmutableArray.Create(MissingBraces, LongLine);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSyntaxNodeAction(CheckIf, SyntaxKind.IfStatement);
        // A foreach that deconstructs its element has its own syntax kind,
        // ForEachVariableStatement, and must be registered separately.
        context.RegisterSyntaxNodeAction(
            CheckLoop,
            SyntaxKind.ForStatement,
            SyntaxKind.ForEachStatement,
            SyntaxKind.ForEachVariableStatement,
            SyntaxKind.WhileStatement
        );
        context.RegisterSyntaxTreeAction(CheckLineLengths);
    }

    private static void CheckIf(SyntaxNodeAnalysisContext context)
    {
        // An "else if" is checked together with the first "if".
        if (context.Node.Parent is ElseClauseSyntax)
            return;

        var branches = BranchesOf((IfStatementSyntax)context.Node).ToList();
        // If one branch has braces, the others need them even if they are short. That is why the
        // branches are put into a list and examined before the first report.
        bool hasBraces = branches.Exists(branch => branch.Body is BlockSyntax);
        foreach (var (start, body) in branches)
        {
            if (body is BlockSyntax)
                continue;

            if (hasBraces)
                Report(context, body, "another branch has braces");
            else if (TakesSeveralLines(start, body))
                Report(context, body, "it takes several lines");
        }
    }

    /// <summary>
    /// Returns the branches from top to bottom, each with the node from which its length is
    /// measured. An "else if" is an if statement inside an else clause, so the loop goes down
    /// through these. A final else, if there is one, starts at its own clause.
    /// </summary>
    private static IEnumerable<(SyntaxNode Start, StatementSyntax Body)> BranchesOf(IfStatementSyntax first)
    {
        var current = first;
        yield return (current, current.Statement);
        while (current.Else?.Statement is IfStatementSyntax next)
        {
            current = next;
            yield return (current, current.Statement);
        }

        if (current.Else != null)
            yield return (current.Else, current.Else.Statement);
    }

    private static void CheckLoop(SyntaxNodeAnalysisContext context)
    {
        var body = context.Node switch
        {
            ForStatementSyntax loop => loop.Statement,
            CommonForEachStatementSyntax loop => loop.Statement,
            WhileStatementSyntax loop => loop.Statement,
            _ => null,
        };
        // The body can itself be a loop or an if statement without braces. A foreach, an if and a
        // statement on three lines are therefore reported.
        if (body != null && body is not BlockSyntax && TakesSeveralLines(context.Node, body))
            Report(context, body, "it takes several lines");
    }

    private static void Report(SyntaxNodeAnalysisContext context, StatementSyntax body, string reason) =>
        context.ReportDiagnostic(Diagnostic.Create(MissingBraces, body.GetFirstToken().GetLocation(), reason));

    private static bool TakesSeveralLines(SyntaxNode start, StatementSyntax body)
    {
        // Measures from the keyword to the end of the body, so a condition that is broken over
        // several lines counts too.
        var lines = start.SyntaxTree.GetLineSpan(TextSpan.FromBounds(start.SpanStart, body.Span.End));
        return lines.EndLinePosition.Line - lines.StartLinePosition.Line > 1;
    }

    private static void CheckLineLengths(SyntaxTreeAnalysisContext context)
    {
        // The options are read per tree, because an .editorconfig can set different lengths for
        // different folders.
        var options = context.Options.AnalyzerConfigOptionsProvider.GetOptions(context.Tree);
        // Without the setting, or with one that is not a number, such as "off", the file is not
        // checked for long lines.
        if (!options.TryGetValue("max_line_length", out string? setting) || !int.TryParse(setting, out int maxLength))
            return;

        foreach (var line in context.Tree.GetText().Lines)
        {
            // The length comes first, so the search for a string is made just for lines that are
            // too long. The span leaves out the line break.
            if (line.Span.Length <= maxLength || IsSql(context, line))
                continue;

            var location = Location.Create(context.Tree, line.Span);
            context.ReportDiagnostic(Diagnostic.Create(LongLine, location, line.Span.Length, maxLength));
        }
    }

    /// <summary>
    /// Looks at the string in which the line's first visible character lies. A line within a
    /// multi-line query is exempt, but a line that starts with code, such as "var sql =", is not,
    /// even if a query follows.
    /// </summary>
    private static bool IsSql(SyntaxTreeAnalysisContext context, TextLine line)
    {
        string text = line.ToString();
        int indent = text.Length - text.TrimStart().Length;
        var token = context.Tree.GetRoot(context.CancellationToken).FindToken(line.Start + indent);
        // The nearest enclosing string is taken as a whole, so a line with nothing but column
        // names is exempt if another line of the same string has one of the words.
        var literal = token
            .Parent?.AncestorsAndSelf()
            .FirstOrDefault(node =>
                node is InterpolatedStringExpressionSyntax || node.IsKind(SyntaxKind.StringLiteralExpression)
            );
        return literal?.ToString() is { } content && SqlWords.Any(content.Contains);
    }
}
