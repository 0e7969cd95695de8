using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Orvane.Engine;

/// <summary>
/// The states of an animator and the transitions between them, read from an XML file. All figures whose clips have the
/// same names share one graph.
/// </summary>
public sealed partial class AnimatorGraph : Asset
{
    private readonly OrderedDictionary<string, AnimatorState> states = [];

    /// <summary>Initial values of the parameters, by the hash of their names.</summary>
    internal Dictionary<int, float> Defaults { get; } = [];

    /// <summary>Transitions that are possible in every state. They are checked before those of the state.</summary>
    internal List<AnimatorTransition> FromAnywhere { get; } = [];

    /// <summary>The state in which every animator begins.</summary>
    internal AnimatorState Entry => states.GetAt(0).Value;

    /// <summary>Reads a graph, and throws an exception with the line if the file has a mistake.</summary>
    public static AnimatorGraph FromXml(byte[] bytes)
    {
        var root = XmlAsset.Root(bytes, "graph");
        foreach (var element in root.Elements())
        {
            if (element.Name.LocalName is not ("parameter" or "state" or "way"))
                throw element.CreateError($"a graph holds <parameter>, <state> and <way>, not <{element.Name}>");
        }

        // States name parameters, and transitions name both.
        var graph = new AnimatorGraph();
        root.Elements("parameter").ToList().ForEach(graph.AddParameter);
        root.Elements("state").ToList().ForEach(graph.AddState);
        root.Elements("way").ToList().ForEach(graph.AddTransition);
        if (graph.states.Count == 0)
            throw root.CreateError("a graph needs at least one <state>");
        return graph;
    }

    internal AnimatorState? Find(string name) => states.GetValueOrDefault(name);

    private static string[] SplitWords(string text) => text.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>Reads a number, or "true" as 1 and "false" as 0.</summary>
    private static float ParseNumber(string text)
    {
        if (bool.TryParse(text, out bool flag))
            return flag ? 1 : 0;
        return float.Parse(text);
    }

    [GeneratedRegex(@"^(?<parameter>\w+)(?<comparison>=|!=|>|<)(?<value>.+)$")]
    private static partial Regex ConditionForm();

    private void AddParameter(XElement element)
    {
        element.CheckAttributeNames("name", "value");
        int parameter = NameHash.Of(element.Needed("name").Value);
        Defaults[parameter] = element.Attribute("value")?.Read(ParseNumber) ?? 0;
    }

    /// <summary>Adds the state that a &lt;state&gt; element describes.</summary>
    private void AddState(XElement element)
    {
        element.CheckAttributeNames("name", "tag", "clip", "variant", "loop", "speed", "gait");
        string name = element.Needed("name").Value;
        var state = new AnimatorState(name)
        {
            Tag = NameHash.Of(element.Attribute("tag")?.Value),
            ClipNames = SplitWords(element.Attribute("clip")?.Value ?? name),
            VariantParameter = element.Attribute("variant")?.Read(GetParameter) ?? 0,
            Loop = element.Attribute("loop")?.Read(bool.Parse) ?? false,
            Speed = element.Attribute("speed")?.Read(float.Parse) ?? 1,
            IsGait = element.Attribute("gait")?.Read(bool.Parse) ?? false,
        };
        if (!states.TryAdd(name, state))
            throw element.CreateError($"there are two states \"{name}\"");
    }

    /// <summary>Adds the transition of a &lt;way&gt; element to all states in which it can begin.</summary>
    private void AddTransition(XElement element)
    {
        element.CheckAttributeNames("from", "to", "when", "at", "fade", "cut");
        var transition = new AnimatorTransition(element.Needed("to").Read(GetState))
        {
            Conditions = element.Attribute("when")?.Read(ParseConditions) ?? [],
            MinProgress = element.Attribute("at")?.Read(float.Parse) ?? 0,
            Fade = element.Attribute("fade")?.Read(float.Parse) ?? 0.1f,
            Cut = element.Attribute("cut")?.Read(bool.Parse) ?? false,
        };

        var startStates = element.Attribute("from")?.Read(GetStates);
        if (startStates == null)
        {
            FromAnywhere.Add(transition);
            return;
        }

        foreach (var state in startStates)
            state.Transitions.Add(transition);
    }

    private AnimatorState GetState(string name) =>
        Find(name) ?? throw new FormatException($"there is no state \"{name}\"");

    private AnimatorState[] GetStates(string names) => Array.ConvertAll(SplitWords(names), GetState);

    private int GetParameter(string name)
    {
        int parameter = NameHash.Of(name);
        if (!Defaults.ContainsKey(parameter))
            throw new FormatException($"there is no parameter \"{name}\"");
        return parameter;
    }

    private AnimatorCondition[] ParseConditions(string text) => Array.ConvertAll(SplitWords(text), ParseCondition);

    private AnimatorCondition ParseCondition(string text)
    {
        var match = ConditionForm().Match(text);
        if (!match.Success)
            throw new FormatException("write a condition as name=1, name!=1, name>1 or name<1");
        return new AnimatorCondition(
            GetParameter(match.Groups["parameter"].Value),
            Comparison: match.Groups["comparison"].Value[0],
            ParseNumber(match.Groups["value"].Value)
        );
    }
}

/// <summary>A state of an <see cref="AnimatorGraph"/>, such as "walk" or "attack".</summary>
internal sealed class AnimatorState(string name)
{
    public string Name { get; } = name;

    /// <summary>
    /// Hash of a name that several states can share, so that the game can ask for all of them at once.
    /// </summary>
    public int Tag { get; init; }

    /// <summary>The first of these clips that the model has is played.</summary>
    public required string[] ClipNames { get; init; }

    /// <summary>
    /// A parameter that selects a variant of the clip: with the value n, the clip "name_n". 0 for none.
    /// </summary>
    public int VariantParameter { get; init; }

    public bool Loop { get; init; }

    public float Speed { get; init; }

    /// <summary>True for walking and running, which play more slowly on figures that are scaled up.</summary>
    public bool IsGait { get; init; }

    public List<AnimatorTransition> Transitions { get; } = [];
}

/// <summary>A way to another state.</summary>
internal sealed class AnimatorTransition(AnimatorState to)
{
    public AnimatorState To { get; } = to;

    /// <summary>All of these must be true.</summary>
    public required AnimatorCondition[] Conditions { get; init; }

    /// <summary>How much of the clip must have played before: 0 nothing, 1 all of it.</summary>
    public float MinProgress { get; init; }

    /// <summary>Length of the fade in seconds.</summary>
    public float Fade { get; init; }

    /// <summary>True if the old state ends at once, and only its last pose fades out.</summary>
    public bool Cut { get; init; }
}

/// <summary>Compares a parameter of the animator with a value.</summary>
/// <param name="Comparison">'=', '!' (not equal), '>' or '&lt;'.</param>
internal readonly record struct AnimatorCondition(int Parameter, char Comparison, float Value)
{
    public bool IsTrueFor(float parameterValue) =>
        Comparison switch
        {
            '=' => parameterValue == Value,
            '!' => parameterValue != Value,
            '>' => parameterValue > Value,
            _ => parameterValue < Value,
        };
}
