using System.Reflection;

namespace Orvane.Scenarios;

/// <summary>
/// Marks a method <c>static IEnumerator Change(Player player)</c>, anywhere in this project, as a valid example of an
/// update call that a feature has added. <see cref="LostReplyScenarios"/> runs the method with and without a lost
/// reply, for an account that has plenty of everything.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ChangeAttribute(string call) : Attribute
{
    internal static IEnumerable<(KQ_API Call, Func<Player, IEnumerator> Change)> All =>
        from type in typeof(ChangeAttribute).Assembly.GetTypes()
        from method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
        let mark = method.GetCustomAttribute<ChangeAttribute>()
        where mark != null
        orderby mark.Call
        select (CallTable.Find(mark.Call)!.Value, method.CreateDelegate<Func<Player, IEnumerator>>());

    public string Call => call;
}
