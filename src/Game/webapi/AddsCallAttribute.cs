using System.Collections.Immutable;
using System.Reflection;

namespace Orvane.Game;

/// <summary>
/// Adds a web call to the account. Belongs on the method of <see cref="KQ_AccountCtrl"/> that handles the reply. The
/// feature passes the values of the call, and behind them the values for further parameters of the handler.
/// </summary>
/// <param name="route">How the call is sent.</param>
/// <param name="name">The name of the call, which the service must have, too.</param>
/// <param name="parameters">
/// The parameters of the call in order, separated by spaces. Each begins with the prefix of its type.
/// </param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class AddsCallAttribute(StepRoute route, string name, string parameters) : Attribute
{
    // Every handler gets the reply, the error flag and the error text first.
    private const int UsualHandlerParameters = 3;

    /// <summary>All calls that were added in this way.</summary>
    internal static readonly ImmutableArray<(AddsCallAttribute Mark, StepRow Row)> All = FoundIn(
        typeof(KQ_AccountCtrl)
    );

    public string Name => name;

    public string Parameters => parameters;

    /// <summary>True for an update that only reads.</summary>
    public bool ChangesNothing { get; set; }

    /// <summary>Returns all calls that methods of the type add, ordered by name.</summary>
    public static ImmutableArray<(AddsCallAttribute Mark, StepRow Row)> FoundIn(Type owner)
    {
        List<(MethodInfo Handler, AddsCallAttribute Mark)> vFound = [];
        foreach (var vMethod in owner.GetMethods())
        {
            foreach (var vMark in vMethod.GetCustomAttributes<AddsCallAttribute>())
                vFound.Add((vMethod, vMark));
        }

        var vSorted = vFound.OrderBy(vCall => vCall.Mark.Name, StringComparer.Ordinal);
        return [.. vSorted.Select((vCall, iIndex) => (vCall.Mark, vCall.Mark.CreateRow(vCall.Handler, iIndex + 1)))];
    }

    /// <summary>Creates the row for the table of the account's calls, for example for this handler:</summary>
    /// <code>
    /// [AddsCall(StepRoute.Update, "kq_buy", "TOKEN lCharNo iID")]
    /// public void OnAPI_BUY(JsonNode? vRESULT, bool bERROR, string? strERROR, int iCount)
    /// </code>
    /// <param name="iNumber">
    /// Added to the last value of the enums for steps and calls. It can change with each build, because it is neither
    /// sent nor saved.
    /// </param>
    private StepRow CreateRow(MethodInfo vHandler, int iNumber) =>
        new(
            route,
            KQ_AccountCtrl.STEP.Count + iNumber,
            KQ_API.count + iNumber,
            vHandler.Name,
            Sent: null,
            Bound: ValuesFor(vHandler),
            ChangesAccount: route == StepRoute.Update && !ChangesNothing
        );

    /// <summary>
    /// Returns which values the handler gets after the reply. A feature makes the call with one list: first the values
    /// that are sent, and then those for the handler. In the example above, "iCount" is the value with index 3.
    /// </summary>
    private StepValue[] ValuesFor(MethodInfo vHandler)
    {
        var iSentValues = parameters.Split(' ').Length;
        var iHandlerValues = vHandler.GetParameters().Length - UsualHandlerParameters;
        return [.. Enumerable.Range(iSentValues, iHandlerValues).Select(iIndex => (StepValue)iIndex)];
    }
}
