using System.Collections.Immutable;
using System.Reflection;

namespace Orvane.Game;

/// <summary>
/// Marks the account's handler of a call that the protocol's own tables lack, and so adds the call and its step. What
/// the handler takes behind the usual three values is what the feature hands in behind those of the call.
/// </summary>
/// <param name="parameters">The names of the query's values, in order and with the prefixes of their types.</param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class AddsCallAttribute(StepRoute route, string name, string parameters) : Attribute
{
    /// <summary>The numbers never leave the process, so they may change with each build.</summary>
    internal static readonly ImmutableArray<(AddsCallAttribute Mark, StepRow Row)> All = FoundIn(
        typeof(KQ_AccountCtrl)
    );

    public string Name => name;

    public string Parameters => parameters;

    /// <summary>For an update that only reads.</summary>
    public bool ChangesNothing { get; set; }

    /// <inheritdoc cref="StepRow.BringsItem"/>
    public bool BringsItem { get; set; }

    public static ImmutableArray<(AddsCallAttribute Mark, StepRow Row)> FoundIn(Type owner) =>
        [
            .. owner
                .GetMethods()
                .SelectMany(
                    vMethod => vMethod.GetCustomAttributes<AddsCallAttribute>(),
                    (vMethod, vMark) => (method: vMethod, mark: vMark)
                )
                .OrderBy(vFound => vFound.mark.Name, StringComparer.Ordinal)
                .Select((vFound, iIndex) => (vFound.mark, vFound.mark.RowOf(vFound.method, iIndex + 1))),
        ];

    private StepRow RowOf(MethodInfo vHandler, int iNumber)
    {
        int iSent = parameters.Split(' ').Length;
        var vBound = Enumerable
            .Range(iSent, vHandler.GetParameters().Length - 3)
            .Select(iPosition => (StepValue)iPosition);
        return new(
            route,
            KQ_AccountCtrl.STEP.Count + iNumber,
            KQ_API.count + iNumber,
            vHandler.Name,
            null,
            [.. vBound],
            Changes: route == StepRoute.Update && !ChangesNothing,
            BringsItem
        );
    }
}
