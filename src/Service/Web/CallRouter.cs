namespace Orvane.Service;

/// <summary>
/// Marks <c>static Reply Handler(WebCall call)</c> as the answer to a call. Whenever it has changed the database, a
/// repeat of the request gets the same answer without running it.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class AnswersAttribute(string name) : Attribute
{
    public AnswersAttribute(KQ_API call)
        : this(call.ToString()) { }

    public string Name => name;

    /// <summary>
    /// For a change that does no harm twice and whose answer must be fresh or must not be stored. So it is with every
    /// load: one that notes something down in passing would otherwise hide what has changed since.
    /// </summary>
    public bool IsIdempotent
    {
        get => field || name.Contains("_load", StringComparison.Ordinal);
        set;
    }

    /// <summary>
    /// The call concerns no account and leaves the database alone. So it is answered on its own thread, however busy
    /// the service is.
    /// </summary>
    public bool BeforeSignIn { get; set; }
}

/// <summary>Finds a call's handler and runs it in a transaction of its own.</summary>
public static class CallRouter
{
    private static readonly Dictionary<string, (Func<WebCall, Reply> Run, AnswersAttribute Mark)> Handlers =
        AttributeScanner
            .Methods<AnswersAttribute>()
            .ToDictionary(
                found => found.Mark.Name,
                found => (found.Method.CreateDelegate<Func<WebCall, Reply>>(), found.Mark)
            );

    /// <summary>The calls of the game that the service answers.</summary>
    public static IEnumerable<KQ_API> Answered => CallTable.All.Where(call => Knows(CallTable.NameOf(call)));

    internal static bool Knows(string name) => Handlers.ContainsKey(name);

    public static AnswersAttribute MarkOf(string name) => Handlers[name].Mark;

    /// <summary>From any thread, for a call before sign-in.</summary>
    internal static string AnswerAtOnce(WebCall call)
    {
        try
        {
            return Handlers[call.Name].Run(call).ToString();
        }
        catch (Refusal refusal)
        {
            return call.Refuse(refusal).ToString();
        }
    }

    internal static string Answer(WebCall call)
    {
        try
        {
            return call.Db.InTransaction(() => Apply(call));
        }
        catch (Exception failure)
        {
            Log.Error($"The call {call} failed and was undone", failure);
            return Reply.Failure().ToString();
        }
    }

    private static string Apply(WebCall call)
    {
        var (run, mark) = Handlers[call.Name];
        var stored = new StoredReplies(call);
        try
        {
            stored.ForgetOutdated();
            if (stored.Find() is { } earlier)
                return earlier;
            long changesBefore = call.Db.RowsChanged;
            string answer = call.Db.InTransaction(() => run(call)).ToString();
            if (!mark.IsIdempotent && call.Db.RowsChanged != changesBefore)
                stored.Keep(answer);
            return answer;
        }
        catch (Refusal refusal)
        {
            // A refused request has outdated the stored answers like any other.
            return call.Refuse(refusal).ToString();
        }
    }
}
