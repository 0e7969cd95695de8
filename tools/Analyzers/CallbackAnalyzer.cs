using System.Collections.Concurrent;
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// A callback finds its operation by name when it runs, so the compiler lets pass whatever is bound to it. This
/// compares the bound values with the overloads. A method that binds a name which it is given is checked with the names
/// that its callers give.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class CallbackAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor Rule = new(
        "ORV005",
        "Callbacks bind what their operation takes",
        "{0}",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true,
        customTags: WellKnownDiagnosticTags.CompilationEnd
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Rule);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterCompilationStartAction(start =>
        {
            var (bindings, calls) = (new ConcurrentBag<Binding>(), new ConcurrentBag<IInvocationOperation>());
            start.RegisterOperationAction(
                found => Collect(found.Operation, bindings, calls),
                OperationKind.ObjectCreation,
                OperationKind.Invocation
            );
            start.RegisterCompilationEndAction(end =>
            {
                var callers = calls.ToLookup<IInvocationOperation, ISymbol>(Called, SymbolEqualityComparer.Default);
                foreach (
                    var complaint in bindings
                        .SelectMany(binding => binding.Complaints(callers, end.Compilation))
                        .Distinct()
                )
                {
                    end.ReportDiagnostic(Diagnostic.Create(Rule, complaint.Place, complaint.Message));
                }
            });
        });
    }

    private static void Collect(
        IOperation operation,
        ConcurrentBag<Binding> bindings,
        ConcurrentBag<IInvocationOperation> calls
    )
    {
        var arguments = operation switch
        {
            IObjectCreationOperation { Type.Name: "Callback" } creation => creation.Arguments,
            IInvocationOperation { TargetMethod.Name: "CreateEventDelegate" } binder => binder.Arguments,
            _ => ImmutableArray<IArgumentOperation>.Empty,
        };
        if (arguments.Length == 3)
        {
            var parts = arguments
                .OrderBy(argument => argument.Parameter!.Ordinal)
                .Select(argument => argument.Value)
                .ToArray();
            bindings.Add(new(operation, parts[0], parts[1], parts[2]));
        }
        else if (
            operation is IInvocationOperation call
            && call.Arguments.Any(argument => Binding.MayName(argument.Value))
        )
        {
            calls.Add(call);
        }
    }

    private static ISymbol Called(IInvocationOperation call) => call.TargetMethod.OriginalDefinition;
}
