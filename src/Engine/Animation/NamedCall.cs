using System.Buffers;
using System.Text.RegularExpressions;

namespace Orvane.Engine;

/// <summary>
/// A call that is written as text in clips and cutscenes, and whose target is only known when it runs:
/// <c>EnableWeapon(0)</c>, <c>Speak('hello')</c>, <c>ExecFX(@effects/dust)</c>. A value after @ is the path of a
/// template.
/// </summary>
public sealed partial class NamedCall : ISharedValue
{
    private readonly string text;
    private readonly object?[] values;

    private NamedCall(string text, string name, object?[] values)
    {
        this.text = text;
        Name = name;
        this.values = values;
    }

    /// <summary>Name of the method.</summary>
    public string Name { get; }

    /// <summary>Paths of the templates among the arguments.</summary>
    public IEnumerable<string> Templates => values.OfType<TemplatePath>().Select(template => template.Path);

    /// <summary>The first argument if it is a text, otherwise null.</summary>
    public string? FirstText => values.FirstOrDefault() as string;

    /// <summary>Reads a call such as "EnableWeapon(0)".</summary>
    public static NamedCall Parse(string text)
    {
        var match = CallForm().Match(text);
        if (!match.Success)
        {
            throw new FormatException(
                $"\"{text}\" is no call: write Name(), Name(1), Name('text') or Name(@template/path)"
            );
        }

        var values = match.Groups["value"].Captures.Select(capture => ParseValue(capture.Value));
        return new NamedCall(text, match.Groups["name"].Value, [.. values]);
    }

    /// <summary>
    /// Calls the method on all components of the object that have it. If none has it, calls it on the object itself, or
    /// does nothing if the object does not have it either.
    /// </summary>
    public void SendTo(SceneObject receiver)
    {
        bool hasReceiver = false;
        for (int i = 0; receiver.Exists() && i < receiver.Components.Length; i++)
            hasReceiver |= TryCall(receiver.Components[i]);
        if (!hasReceiver)
            TryCall(receiver);
    }

    /// <summary>
    /// Returns why <see cref="SendTo"/> would fail or do nothing for this object, or null if the call is correct. The
    /// content build checks all clips with this.
    /// </summary>
    public string? FaultOn(SceneObject receiver)
    {
        foreach (string path in Templates)
        {
            if (!Assets.Find<SceneObject>(path).Exists())
                return $"there is no template \"{path}\"";
        }

        var possibleTargets = receiver.Components.ToArray().Append<EngineObject>(receiver);
        if (possibleTargets.Any(AcceptsCall))
            return null;
        return $"nothing on its object has that operation with {values.Length} values";
    }

    public override string ToString() => text;

    [GeneratedRegex(@"^\s*(?<name>\w+)\s*(\(\s*((?<value>'[^']*'|[^\s,()']+)\s*(,\s*|(?=\))))*\))?\s*$")]
    private static partial Regex CallForm();

    private static object ParseValue(string text)
    {
        if (text[0] == '\'')
            return text[1..^1];
        if (text[0] == '@')
            return new TemplatePath(text[1..]);
        if (bool.TryParse(text, out bool flag))
            return flag;
        if (int.TryParse(text, out int wholeNumber))
            return wholeNumber;
        return float.Parse(text);
    }

    private bool AcceptsCall(EngineObject target)
    {
        var overloads = Operation.GetOverloads(target.GetType(), Name);
        return Array.Exists(overloads, overload => overload.AcceptsCount(values.Length));
    }

    /// <summary>
    /// Calls the method and logs its exception, if it throws one. Returns false if the target has no method with this
    /// name.
    /// </summary>
    private bool TryCall(EngineObject target)
    {
        if (!target.Exists() || Operation.GetOverloads(target.GetType(), Name).Length == 0)
            return false;

        // PERF: Clips make such calls all the time during a fight, so the arguments are in a rented array.
        var buffer = ArrayPool<object?>.Shared.Rent(values.Length);
        var arguments = buffer.AsSpan(0, values.Length);
        for (int i = 0; i < values.Length; i++)
            arguments[i] = values[i] is TemplatePath template ? Assets.Find<SceneObject>(template.Path) : values[i];

        try
        {
            object? result = Operation.ChooseOverload(target.GetType(), Name, arguments).Invoke(target, arguments);
            if (result is IEnumerator steps)
                (target as Component).OrNull()?.Start(steps);
        }
        catch (Exception failure)
        {
            Log.Error($"The operation {this} of {target} failed", failure);
        }

        ArrayPool<object?>.Shared.Return(buffer, clearArray: true);
        return true;
    }

    private sealed record TemplatePath(string Path);
}
