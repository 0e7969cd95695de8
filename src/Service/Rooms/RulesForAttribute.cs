using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks a class as the rules for all stages of a type, or for one map that is no stage, such as the town (0).
/// </summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
internal sealed class RulesForAttribute : Attribute
{
    public RulesForAttribute(KQ_StageType type) => Subject = type;

    public RulesForAttribute(int map) => Subject = map;

    /// <summary>The <see cref="KQ_StageType"/> or the number of the map.</summary>
    public object Subject { get; }

    /// <summary>
    /// True if players enter with the web call <c>kq_stage_start</c>. Other rooms have web calls of their own, or are
    /// reserved for certain players.
    /// </summary>
    public bool IsOpenField { get; init; }

    /// <summary>Returns the marked classes that derive from the given class, by their subjects.</summary>
    public static Dictionary<object, Type> ClassesOf<TRules>()
    {
        Dictionary<object, Type> classes = [];
        foreach (var type in typeof(TRules).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(TRules))))
        {
            foreach (var mark in type.GetCustomAttributes<RulesForAttribute>())
                classes.Add(mark.Subject, type);
        }

        return classes;
    }
}
