/*
 * Finds null tests on engine objects that are read directly from where they are stored.
 * CheckOperation takes the tested expression out of the operation, removes its conversions and
 * reports it if its type is or derives from EngineObject and it is a field, an element or an
 * auto-property. Results of method calls are not reported, so the value that OrNull() returns can
 * be compared with null. Locals and parameters are not reported either.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Orvane.Analyzers;

/// <summary>
/// Reports code that compares an engine object with null. A destroyed engine object is not null, so the code must use
/// OrNull() or Exists().
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class PresenceAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor WrongNullCheck = new(
        "ORV001",
        "Read engine objects through OrNull()",
        "'{0}' may refer to a destroyed object, which is not null: read it through OrNull() or Exists()",
        "Orvane",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(WrongNullCheck);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        // These kinds must match the cases in FindTestedExpression. A kind that is added in one
        // place alone has no effect.
        context.RegisterOperationAction(
            CheckOperation,
            OperationKind.ConditionalAccess,
            OperationKind.Coalesce,
            OperationKind.CoalesceAssignment,
            OperationKind.Binary,
            OperationKind.IsPattern
        );
    }

    private static void CheckOperation(OperationAnalysisContext context)
    {
        // In a comparison the object can be wrapped in a conversion to object, which would hide
        // its engine type from the next test.
        var tested = WithoutConversions(FindTestedExpression(context.Operation));
        if (tested == null || !IsEngineObject(tested.Type) || !IsStoredReference(tested))
            return;
        var location = tested.Syntax.GetLocation();
        context.ReportDiagnostic(Diagnostic.Create(WrongNullCheck, location, tested.Syntax.ToString()));
    }

    /// <summary>Returns "a" for operations such as a?.B, a ?? b and a == null.</summary>
    private static IOperation? FindTestedExpression(IOperation operation) =>
        operation switch
        {
            IConditionalAccessOperation access => access.Operation,
            ICoalesceOperation coalesce => coalesce.Value,
            ICoalesceAssignmentOperation assignment => assignment.Target,
            IBinaryOperation binary when IsNull(binary.RightOperand) => binary.LeftOperand,
            IBinaryOperation binary when IsNull(binary.LeftOperand) => binary.RightOperand,
            IIsPatternOperation test when TestsForNull(test.Pattern) => test.Value,
            _ => null,
        };

    /// <summary>
    /// Removes explicit casts as well as implicit conversions. The result is null only if the input
    /// is null.
    /// </summary>
    private static IOperation? WithoutConversions(IOperation? expression)
    {
        while (expression is IConversionOperation conversion)
            expression = conversion.Operand;
        return expression;
    }

    private static bool IsNull(IOperation expression) =>
        WithoutConversions(expression)!.ConstantValue is { HasValue: true, Value: null };

    /// <summary>
    /// Covers "is null", "is not null" through the negation, and patterns with braces such as "is {
    /// }", which match just when the value is not null. Patterns joined by "and" or "or" are not
    /// examined.
    /// </summary>
    private static bool TestsForNull(IPatternOperation pattern) =>
        pattern switch
        {
            INegatedPatternOperation negated => TestsForNull(negated.Pattern),
            IConstantPatternOperation constant => IsNull(constant.Value),
            _ => pattern is IRecursivePatternOperation,
        };

    /// <summary>
    /// A property with a written getter does not count as stored, because the getter can run code
    /// of its own before it returns the object.
    /// </summary>
    private static bool IsStoredReference(IOperation expression) =>
        expression switch
        {
            IFieldReferenceOperation or IArrayElementReferenceOperation => true,
            IPropertyReferenceOperation { Property: var property } => property.IsIndexer || IsAutoProperty(property),
            _ => false,
        };

    private static bool IsAutoProperty(IPropertySymbol property)
    {
        // The parent and the owner of an object are destroyed after the object, so references to them need no check.
        if (property.Name is "Parent" or "Owner")
            return false;

        // The compiler gives this name to the field behind an auto-property, so a property Door
        // has the field <Door>k__BackingField.
        string backingField = $"<{property.Name}>k__BackingField";
        bool isAutoPropertyOfThisProject = !property.ContainingType.GetMembers(backingField).IsEmpty;
        // Private fields of a referenced assembly may not be loaded, so the attribute on the
        // getter serves as the second sign. A property without a getter has no attributes to look
        // at.
        var getterAttributes = property.GetMethod?.GetAttributes() ?? ImmutableArray<AttributeData>.Empty;
        bool isAutoPropertyOfOtherProject = getterAttributes.Any(attribute =>
            attribute.AttributeClass?.Name == "CompilerGeneratedAttribute"
        );
        return isAutoPropertyOfThisProject || isAutoPropertyOfOtherProject;
    }

    /// <summary>
    /// Goes up the base classes until the name matches or no base is left. A type parameter has no
    /// useful base class here, so its constraints are examined: with "where T : EngineObject", T
    /// counts as an engine object.
    /// </summary>
    private static bool IsEngineObject(ITypeSymbol? type) =>
        type switch
        {
            null => false,
            ITypeParameterSymbol parameter => parameter.ConstraintTypes.Any(IsEngineObject),
            _ => type.Name == "EngineObject" || IsEngineObject(type.BaseType),
        };
}
