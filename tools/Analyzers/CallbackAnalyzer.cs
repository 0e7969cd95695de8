using System.Collections.Concurrent;
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// Checks the method names and arguments of callbacks. A callback finds its method by name at run time, so the compiler
/// would not notice mistakes.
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

    /// <summary>
    /// Collects all callbacks and calls of a project, and checks them when the whole project has been compiled.
    /// </summary>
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

    /// <summary>
    /// Adds the expression to "callbacks" if it creates a callback. Adds it to "calls" if it passes a string that may
    /// be the method name of a callback.
    /// </summary>
    private static void Collect(
        IOperation operation,
        ConcurrentBag<CallbackBinding> callbacks,
        ConcurrentBag<IInvocationOperation> calls
    )
    {
        // Both expressions create a callback from three arguments: the target object, the name of its method, and the
        // method's arguments.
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
