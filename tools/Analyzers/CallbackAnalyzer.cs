/*
 * Gathers the places in a compilation that create a callback, and the calls that may pass a method
 * name on, then judges them together once the compilation ends. Collect runs for object creations
 * and invocations and fills two bags. The end action groups the calls by called method and hands
 * this lookup to each CallbackBinding, which returns the mistakes to report. The judgement has to
 * wait for the end, because a name can be a parameter whose values appear at call sites in files
 * that are analyzed later.
 */
using System.Collections.Concurrent;
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// Checks that callbacks name an existing method and pass the right arguments. The compiler cannot check this, because
/// callbacks look up their method at run time.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class CallbackAnalyzer : DiagnosticAnalyzer
{
    /// <summary>
    /// The message is just "{0}", because CallbackBinding builds the whole text. The CompilationEnd
    /// tag belongs to a rule that is reported from a compilation end action.
    /// </summary>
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

    private static void RegisterForCompilation(CompilationStartAnalysisContext context)
    {
        // Operation actions can run in parallel, so the bags must be thread-safe. They are created
        // per compilation, so nothing carries over to the next one.
        var callbacks = new ConcurrentBag<CallbackBinding>();
        var calls = new ConcurrentBag<IInvocationOperation>();
        context.RegisterOperationAction(
            found => Collect(found.Operation, callbacks, calls),
            OperationKind.ObjectCreation,
            OperationKind.Invocation
        );
        context.RegisterCompilationEndAction(end =>
        {
            // Calls of a generic method with different type arguments get the same key through
            // OriginalDefinition. A method without collected calls gives an empty group, not an
            // exception.
            var callsByMethod = calls.ToLookup<IInvocationOperation, ISymbol>(
                call => call.TargetMethod.OriginalDefinition,
                SymbolEqualityComparer.Default
            );
            var mistakes = callbacks.SelectMany(callback => callback.FindMistakes(callsByMethod, end.Compilation));
            // The same name can be reached along several call chains, which would repeat the same
            // location and message.
            foreach (var (location, message) in mistakes.Distinct())
                end.ReportDiagnostic(Diagnostic.Create(WrongCallback, location, message));
        });
    }

    private static void Collect(
        IOperation operation,
        ConcurrentBag<CallbackBinding> callbacks,
        ConcurrentBag<IInvocationOperation> calls
    )
    {
        var arguments = operation switch
        {
            IObjectCreationOperation { Type.Name: "Callback" } creation => creation.Arguments,
            IInvocationOperation { TargetMethod.Name: "CreateEventDelegate" } call => call.Arguments,
            _ => ImmutableArray<IArgumentOperation>.Empty,
        };
        if (arguments.Length == 3)
        {
            // Named arguments can be written in another order, so sorting by ordinal makes sure
            // that values[0] to values[2] are target, name and arguments.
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
                    callChain: ImmutableList<IInvocationOperation>.Empty
                )
            );
        }
        else if (operation is IInvocationOperation call)
        {
            // A call matters later only if it can supply a name, so other calls are left out of
            // the lookup.
            if (call.Arguments.Any(argument => CallbackBinding.CanBeOperationName(argument.Value)))
                calls.Add(call);
        }
    }
}
