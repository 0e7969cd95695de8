using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Orvane.Engine;

/// <summary>The states of an animator and the ways between them. Figures with the same clip names share one.</summary>
public sealed partial class AnimatorGraph : Asset
{
    private readonly OrderedDictionary<string, AnimatorState> states = [];

    internal Dictionary<int, float> Defaults { get; } = [];

    /// <summary>Ways that lead from every state; they are tried first.</summary>
    internal List<AnimatorTransition> FromAnywhere { get; } = [];

    internal AnimatorState Entry => states.GetAt(0).Value;

    public static AnimatorGraph FromXml(byte[] bytes)
    {
        var root = XmlAsset.Root(bytes, "graph");
        if (
            root.Elements()
                .FirstOrDefault(element => element.Name.LocalName is not ("parameter" or "state" or "way")) is
            { } stranger
        )
        {
            throw stranger.Mistake($"a graph holds <parameter>, <state> and <way>, not <{stranger.Name}>");
        }
        var graph = new AnimatorGraph();
        root.Elements("parameter").ToList().ForEach(graph.AddParameter);
        root.Elements("state").ToList().ForEach(graph.AddState);
        root.Elements("way").ToList().ForEach(graph.AddWay);
        return graph.states.Count > 0 ? graph : throw root.Mistake("a graph needs at least one <state>");
    }

    internal AnimatorState? Find(string name) => states.GetValueOrDefault(name);

    private static string[] Words(string text) => text.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    private static float Number(string text) => bool.TryParse(text, out bool flag) ? (flag ? 1 : 0) : float.Parse(text);

    [GeneratedRegex(@"^(\w+)(=|!=|>|<)(.+)$")]
    private static partial Regex ConditionForm();

    private void AddParameter(XElement element)
    {
        element.Allow("name", "value");
        Defaults[NameHash.Of(element.Needed("name").Value)] = element.Attribute("value")?.Read(Number) ?? 0;
    }

    private void AddState(XElement element)
    {
        element.Allow("name", "tag", "clip", "variant", "loop", "speed", "gait");
        string name = element.Needed("name").Value;
        var state = new AnimatorState(
            name,
            NameHash.Of(element.Attribute("tag")?.Value),
            Words(element.Attribute("clip")?.Value ?? name),
            element.Attribute("variant")?.Read(Parameter) ?? 0,
            element.Attribute("loop")?.Read(bool.Parse) ?? false,
            element.Attribute("speed")?.Read(float.Parse) ?? 1,
            element.Attribute("gait")?.Read(bool.Parse) ?? false
        );
        if (!states.TryAdd(name, state))
            throw element.Mistake($"there are two states \"{name}\"");
    }

    private void AddWay(XElement element)
    {
        element.Allow("from", "to", "when", "at", "fade", "cut");
        var way = new AnimatorTransition(
            element.Needed("to").Read(State),
            element.Attribute("when")?.Read(text => Array.ConvertAll(Words(text), Condition)) ?? [],
            element.Attribute("at")?.Read(float.Parse) ?? 0,
            element.Attribute("fade")?.Read(float.Parse) ?? 0.1f,
            element.Attribute("cut")?.Read(bool.Parse) ?? false
        );
        var starts = element.Attribute("from")?.Read(text => Array.ConvertAll(Words(text), name => State(name).Ways))
            ?? [FromAnywhere];
        Array.ForEach(starts, ways => ways.Add(way));
    }

    private AnimatorState State(string name) =>
        Find(name) ?? throw new FormatException($"there is no state \"{name}\"");

    private int Parameter(string name) =>
        Defaults.ContainsKey(NameHash.Of(name))
            ? NameHash.Of(name)
            : throw new FormatException($"there is no parameter \"{name}\"");

    private AnimatorCondition Condition(string text) =>
        ConditionForm().Match(text) is { Success: true, Groups: var parts }
            ? new AnimatorCondition(Parameter(parts[1].Value), parts[2].Value[0], Number(parts[3].Value))
            : throw new FormatException("write a condition as name=1, name!=1, name>1 or name<1");
}

/// <param name="Clips">The first of these that the model has is played.</param>
/// <param name="Variant">The parameter whose value n, on entering, prefers the clip "name_n".</param>
internal sealed record AnimatorState(
    string Name,
    int Tag,
    string[] Clips,
    int Variant,
    bool Loop,
    float Speed,
    bool Gait
)
{
    public List<AnimatorTransition> Ways { get; } = [];
}

/// <param name="At">The share of the clip that must have played.</param>
/// <param name="Cut">The old state ends at once, and only its last pose fades.</param>
internal sealed record AnimatorTransition(AnimatorState To, AnimatorCondition[] When, float At, float Fade, bool Cut);

internal readonly record struct AnimatorCondition(int Parameter, char Comparison, float Value)
{
    public bool HoldsFor(float actual) =>
        Comparison switch
        {
            '=' => actual == Value,
            '!' => actual != Value,
            '>' => actual > Value,
            _ => actual < Value,
        };
}
