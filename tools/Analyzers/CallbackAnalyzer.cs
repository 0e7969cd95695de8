using System.Collections.Concurrent;
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// Checks the arguments of callbacks. A callback finds its operation by name when it runs, so the compiler does not
/// notice a wrong name or wrong arguments. If a method takes the name as a parameter, the names in its calls are
/// checked.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class CallbackAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor WrongCallback = new(
        "ORV005",
        "Callbacks have the arguments of their operation",
        "{0}",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true,
        customTags: WellKnownDiagnosticTags.CompilationEnd
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(WrongCallback);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterCompilationStartAction(RegisterForCompilation);
    }

    /// <summary>Collects all callbacks and calls of a project first, and checks them at its end.</summary>
    private static void RegisterForCompilation(CompilationStartAnalysisContext context)
    {
        var callbacks = new ConcurrentBag<CallbackBinding>();
        var calls = new ConcurrentBag<IInvocationOperation>();
        context.RegisterOperationAction(
            found => Collect(found.Operation, callbacks, calls),
            OperationKind.ObjectCreation,
            OperationKind.Invocation
        );
        context.RegisterCompilationEndAction(end =>
        {
            var callsByMethod = calls.ToLookup<IInvocationOperation, ISymbol>(
                call => call.TargetMethod.OriginalDefinition,
                SymbolEqualityComparer.Default
            );
            var mistakes = callbacks.SelectMany(callback => callback.FindMistakes(callsByMethod, end.Compilation));
            foreach (var (location, message) in mistakes.Distinct())
                end.ReportDiagnostic(Diagnostic.Create(WrongCallback, location, message));
        });
    }

    /// <summary>Remembers an operation if it creates a callback or may pass on the name for one.</summary>
    private static void Collect(
        IOperation operation,
        ConcurrentBag<CallbackBinding> callbacks,
        ConcurrentBag<IInvocationOperation> calls
    )
    {
        // Both ways to create a callback take the target, the name and the arguments.
        var arguments = operation switch
        {
            IObjectCreationOperation { Type.Name: "Callback" } creation => creation.Arguments,
            IInvocationOperation { TargetMethod.Name: "CreateEventDelegate" } call => call.Arguments,
            _ => ImmutableArray<IArgumentOperation>.Empty,
        };
        if (arguments.Length == 3)
        {
            var values = arguments
                .OrderBy(argument => argument.Parameter!.Ordinal)
                .Select(argument => argument.Value)
                .ToArray();
            callbacks.Add(
                new CallbackBinding(
                    operation,
                    target: values[0],
                    name: values[1],
                    arguments: values[2],
                    calls: ImmutableList<IInvocationOperation>.Empty
                )
            );
        }
        else if (operation is IInvocationOperation call)
        {
            if (call.Arguments.Any(argument => CallbackBinding.CanBeOperationName(argument.Value)))
                calls.Add(call);
        }
    }
}
