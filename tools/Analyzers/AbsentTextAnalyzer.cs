/*
 * Looks at how test assertions are written and raises an error where a call with a fixed text is
 * expected to return false. CheckAssertion picks out Assert.True and Assert.False and works out
 * which calls inside them must be false. FindBetterMethod then supplies the method to suggest, or
 * null to leave the call alone. The check works on syntax alone, so names count and not the types
 * behind them.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Orvane.Analyzers;

/// <summary>
/// Reports checks such as Assert.False(player.Shows("You won")). If the game's text is later changed to "Victory", this
/// check can never fail again.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class AbsentTextAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor UncheckedText = new(
        "ORV009",
        "A test notices if a text was reworded",
        "Use {0} with the text's key. If the game has no such text, give the words a name.",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(UncheckedText);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSyntaxNodeAction(CheckAssertion, SyntaxKind.InvocationExpression);
    }

    private static void CheckAssertion(SyntaxNodeAnalysisContext context)
    {
        var assertion = (InvocationExpressionSyntax)context.Node;
        string assertedMethod = assertion.Expression.ToString();
        if (assertedMethod is not ("Assert.False" or "Assert.True"))
            return;

        // Calls inside a larger condition are found as well, such as the one in Assert.True(ready
        // && !player.Shows("You won")).
        foreach (var call in assertion.ArgumentList.DescendantNodes().OfType<InvocationExpressionSyntax>())
        {
            bool isNegated = call.Parent.IsKind(SyntaxKind.LogicalNotExpression);
            // Assert.False without a ! gives false == false, and Assert.True with one gives true
            // == true, so both demand absence. In the other two cases, the sides differ.
            bool mustBeAbsent = isNegated == (assertedMethod == "Assert.True");
            if (mustBeAbsent && FindBetterMethod(call) is { } betterMethod)
                context.ReportDiagnostic(Diagnostic.Create(UncheckedText, call.GetLocation(), betterMethod));
        }
    }

    private static string? FindBetterMethod(InvocationExpressionSyntax call)
    {
        // A variable or an interpolated string is no string literal, so such a call gets no
        // suggestion.
        bool hasFixedText =
            call.ArgumentList.Arguments is { Count: 1 } arguments
            && arguments[0].Expression.IsKind(SyntaxKind.StringLiteralExpression);
        if (!hasFixedText || call.Expression is not MemberAccessExpressionSyntax { Name.Identifier.Text: var method })
            return null;

        return method switch
        {
            "Shows" => "IsTextAbsent",
            "ChatContains" => "IsTextAbsentFromChat",
            _ => null,
        };
    }
}
