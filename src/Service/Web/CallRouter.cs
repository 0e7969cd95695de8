using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks <c>static Reply Handler(WebCall call)</c> as the answer to a call that only reads, or that may safely run twice.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public class AnswersAttribute(string name) : Attribute
{
    public AnswersAttribute(KQ_API call)
        : this(call.ToString())
    {
    }

    public string Name => name;
}

/// <summary>Marks the handler of a call that must not be applied twice: a repeat within the same update gets the stored answer.</summary>
public sealed class AppliesOnceAttribute(KQ_API call) : AnswersAttribute(call);

/// <summary>Finds a call's handler and runs it in a transaction of its own.</summary>
internal static class CallRouter
{
    private static readonly Dictionary<string, (Func<WebCall, Reply> Run, bool Once)> Handlers = (
        from type in typeof(CallRouter).Assembly.GetTypes()
        from method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
        from mark in method.GetCustomAttributes<AnswersAttribute>()
        select (mark.Name, Handler: (method.CreateDelegate<Func<WebCall, Reply>>(), mark is AppliesOnceAttribute)))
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
        var (run, once) = Handlers[call.Name];
        var stored = new StoredAnswers(call.Db);
        stored.Notice(call);
        if (once && stored.Find(call) is { } earlier)
            return earlier;
        string answer = run(call).ToString();
        if (once)
            stored.Keep(call, answer);
        return answer;
    }
}
