using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// A destroyed engine object is not null, so testing a kept reference for null asks the wrong question. Kept means a
/// field, an array element or an automatic property; what a call or a written getter answers is its author's business.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class PresenceAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor Rule = new(
        "ORV001",
        "Read engine objects through OrNull()",
        "'{0}' may refer to a destroyed object, which is not null: read it through OrNull() or Exists()",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Rule);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterOperationAction(
            Check,
            OperationKind.ConditionalAccess,
            OperationKind.Coalesce,
            OperationKind.CoalesceAssignment,
            OperationKind.Binary,
            OperationKind.IsPattern
        );
    }

    private static void Check(OperationAnalysisContext context)
    {
        var tested = Bare(
            context.Operation switch
            {
                IConditionalAccessOperation access => access.Operation,
                ICoalesceOperation coalesce => coalesce.Value,
                ICoalesceAssignmentOperation assignment => assignment.Target,
                IBinaryOperation binary when IsNull(binary.RightOperand) => binary.LeftOperand,
                IBinaryOperation binary when IsNull(binary.LeftOperand) => binary.RightOperand,
                IIsPatternOperation test when TestsForNull(test.Pattern) => test.Value,
                _ => null,
            }
        );
        if (tested != null && IsEngineObject(tested.Type) && IsKept(tested))
            context.ReportDiagnostic(Diagnostic.Create(Rule, tested.Syntax.GetLocation(), tested.Syntax.ToString()));
    }

    private static IOperation? Bare(IOperation? operation) =>
        operation is IConversionOperation conversion ? Bare(conversion.Operand) : operation;

    private static bool IsNull(IOperation operation) =>
        Bare(operation)!.ConstantValue is { HasValue: true, Value: null };

    private static bool TestsForNull(IPatternOperation pattern) =>
        pattern switch
        {
            INegatedPatternOperation negated => TestsForNull(negated.Pattern),
            IConstantPatternOperation constant => IsNull(constant.Value),
            _ => pattern is IRecursivePatternOperation,
        };

    private static bool IsKept(IOperation operation) =>
        operation switch
        {
            IFieldReferenceOperation or IArrayElementReferenceOperation => true,
            IPropertyReferenceOperation { Property: var property } => property.IsIndexer || IsAutomatic(property),
            _ => false,
        };

    // The tree's own links never lead to a destroyed object from a living one.
    private static bool IsAutomatic(IPropertySymbol property) =>
        property.Name is not ("Parent" or "Owner")
        && (
            property.ContainingType.GetMembers($"<{property.Name}>k__BackingField").Length > 0
            || property
                .GetMethod?.GetAttributes()
                .Any(mark => mark.AttributeClass?.Name == "CompilerGeneratedAttribute") == true
        );

    private static bool IsEngineObject(ITypeSymbol? type) =>
        type switch
        {
            null => false,
            ITypeParameterSymbol parameter => parameter.ConstraintTypes.Any(IsEngineObject),
            _ => type.Name == "EngineObject" || IsEngineObject(type.BaseType),
        };
}
