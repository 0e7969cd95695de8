using System.Collections.Immutable;
using System.Reflection;

namespace Orvane.Game;

/// <summary>
/// Marks the account's handler of a call that the protocol's own tables lack, and so adds the call and its step. What the handler
/// takes behind the usual three values is what the feature hands in behind those of the call.
/// </summary>
/// <param name="parameters">The names of the query's values, in order and with the prefixes of their types.</param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class AddsCallAttribute(StepRoute route, string name, string parameters) : Attribute
{
    /// <summary>The numbers never leave the process, so they may change with each build.</summary>
    internal static readonly ImmutableArray<(AddsCallAttribute Mark, StepRow Row)> All = FoundIn(typeof(KQ_AccountCtrl));

    public string Name => name;

    public string Parameters => parameters;

    /// <summary>For an update that only reads.</summary>
    public bool ChangesNothing { get; set; }

    /// <inheritdoc cref="StepRow.BringsItem"/>
    public bool BringsItem { get; set; }

    public static ImmutableArray<(AddsCallAttribute Mark, StepRow Row)> FoundIn(Type owner) =>
    [
        .. owner.GetMethods().SelectMany(method => method.GetCustomAttributes<AddsCallAttribute>(), (method, mark) => (method, mark))
            .OrderBy(found => found.mark.Name, StringComparer.Ordinal)
            .Select((found, index) => (found.mark, found.mark.RowOf(found.method, index + 1))),
    ];

    private StepRow RowOf(MethodInfo handler, int number)
    {
        int sent = parameters.Split(' ').Length;
        var bound = Enumerable.Range(sent, handler.GetParameters().Length - 3).Select(position => (StepValue)position);
        return new(
            route, KQ_AccountCtrl.STEP.Count + number, KQ_API.count + number, handler.Name, null, [.. bound],
            Changes: route == StepRoute.Update && !ChangesNothing, BringsItem);
    }
}
