namespace Orvane.Service;

/// <summary>
/// Marks <c>static Reply Handler(WebCall call)</c> as the handler of a web call. If the handler has changed the
/// database, its reply is stored. When the client repeats the request, it gets the stored reply, and the handler does
/// not run again.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class AnswersAttribute(string name) : Attribute
{
    public AnswersAttribute(KQ_API call)
        : this(call.ToString()) { }

    public string Name => name;

    /// <summary>
    /// True if the handler runs again when a request is repeated. Use it if a second run does no harm, and the reply
    /// has to be up to date or must not be stored. It is always true for loads: some of them write to the database, and
    /// their stored reply would hide later changes.
    /// </summary>
    public bool RunsWhenRepeated
    {
        get => field || name.Contains("_load", StringComparison.Ordinal);
        set;
    }

    /// <summary>
    /// True if the call needs neither an account nor the database. Its handler then runs at once on another thread,
    /// even if the service thread is busy.
    /// </summary>
    public bool BeforeSignIn { get; set; }
}

/// <summary>Finds the handler of a web call and runs it in a transaction.</summary>
public static class CallRouter
{
    private static readonly Dictionary<string, (Func<WebCall, Reply> Run, AnswersAttribute Mark)> Handlers =
        AttributeScanner
            .FindMethods<AnswersAttribute>()
            .ToDictionary(
                found => found.Mark.Name,
                found => (found.Method.CreateDelegate<Func<WebCall, Reply>>(), found.Mark)
            );

    /// <summary>The calls of the game that have a handler.</summary>
    public static IEnumerable<KQ_API> Answered => CallTable.All.Where(call => IsKnown(CallTable.NameOf(call)));

    internal static bool IsKnown(string name) => Handlers.ContainsKey(name);

    public static AnswersAttribute AttributeOf(string name) => Handlers[name].Mark;

    /// <summary>
    /// Answers a call that is marked with <see cref="AnswersAttribute.BeforeSignIn"/>. Any thread may call this.
    /// </summary>
    internal static string AnswerBeforeSignIn(WebCall call)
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

    /// <summary>
    /// Answers a call. If its handler throws, all changes are rolled back, and the client gets a failure.
    /// </summary>
    internal static string Answer(WebCall call)
    {
        try
        {
            return call.Db.InTransaction(() => FindStoredReplyOrRun(call));
        }
        catch (Exception exception)
        {
            Log.Error($"The call {call} failed and was undone", exception);
            return Reply.Failure().ToString();
        }
    }

    /// <summary>
    /// Runs the handler of a web call and returns its reply. If the client only repeats a request, because it never got
    /// the reply, the handler is not run again, and the stored reply is returned.
    /// </summary>
    private static string FindStoredReplyOrRun(WebCall call)
    {
        var (runHandler, attribute) = Handlers[call.Name];
        var storedReplies = new StoredReplies(call);
        try
        {
            storedReplies.DeleteOutdated();
            string? storedReply = storedReplies.Find();
            if (storedReply != null)
                return storedReply;

            // The caller has begun an outer transaction. A refusal only rolls back this inner one, but not the deletion
            // of outdated replies.
            long changesBefore = call.Db.RowsChanged;
            string reply = call.Db.InTransaction(() => runHandler(call)).ToString();

            // A handler that has changed something usually must not run again. If the client repeats the request, it
            // gets this reply. The outer transaction commits the reply together with the handler's changes.
            bool hasChangedDatabase = call.Db.RowsChanged != changesBefore;
            if (hasChangedDatabase && !attribute.RunsWhenRepeated)
                storedReplies.Add(reply);
            return reply;
        }
        catch (Refusal refusal)
        {
            return call.Refuse(refusal).ToString();
        }
    }
}
