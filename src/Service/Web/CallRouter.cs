using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks <c>static Reply Handler(WebCall call)</c> as the answer to a call. Whenever it has changed the database, a repeat of the
/// request gets the same answer without running it.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class AnswersAttribute(string name) : Attribute
{
    public AnswersAttribute(KQ_API call)
        : this(call.ToString())
    {
    }

    public string Name => name;

    /// <summary>For the rare change that does no harm twice and whose answer must be fresh or must not be stored.</summary>
    public bool RunsAgain { get; set; }
}

/// <summary>Finds a call's handler and runs it in a transaction of its own.</summary>
internal static class CallRouter
{
    private static readonly Dictionary<string, (Func<WebCall, Reply> Run, bool RunsAgain)> Handlers = (
        from type in typeof(CallRouter).Assembly.GetTypes()
        from method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
        from mark in method.GetCustomAttributes<AnswersAttribute>()
        select (mark.Name, Handler: (method.CreateDelegate<Func<WebCall, Reply>>(), mark.RunsAgain)))
        .ToDictionary(found => found.Name, found => found.Handler);

    public static bool Knows(string name) => Handlers.ContainsKey(name);

    public static string Answer(WebCall call)
    {
        try
        {
            return call.Db.InTransaction(() => Apply(call));
        }
        catch (Refusal refusal)
        {
            return refusal.Reply.ToString();
        }
        catch (Exception failure)
        {
            Log.Error($"The call {call.Name} failed and was undone", failure);
            return Reply.Failure().ToString();
        }
    }

    private static string Apply(WebCall call)
    {
        var (run, runsAgain) = Handlers[call.Name];
        var stored = new StoredAnswers(call);
        stored.ForgetOutdated();
        if (stored.Find() is { } earlier)
            return earlier;
        long changesBefore = call.Db.RowsChanged;
        string answer = run(call).ToString();
        if (!runsAgain && call.Db.RowsChanged != changesBefore)
            stored.Keep(answer);
        return answer;
    }
}
