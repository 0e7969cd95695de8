using System.Buffers;
using System.Text.RegularExpressions;

namespace Orvane.Engine;

/// <summary>
/// An operation whose target is known only when it is due: <c>EnableWeapon(0)</c>, <c>Speak('hello')</c>,
/// <c>ExecFX(@effects/dust)</c>. A value after @ is the path of a template.
/// </summary>
public sealed partial class NamedCall : ISharedValue
{
    private readonly string text;
    private readonly object?[] values;

    private NamedCall(string text, string name, object?[] values) =>
        (this.text, Name, this.values) = (text, name, values);

    public string Name { get; }

    /// <summary>The paths of the templates among its values.</summary>
    public IEnumerable<string> Templates => values.OfType<TemplatePath>().Select(template => template.Path);

    /// <summary>Its first value, if that is a text.</summary>
    public string? Word => values is [string word, ..] ? word : null;

    public static NamedCall Parse(string text)
    {
        var match = Form().Match(text);
        if (!match.Success)
        {
            throw new FormatException(
                $"\"{text}\" is no call: write Name(), Name(1), Name('text') or Name(@template/path)"
            );
        }
        return new NamedCall(
            text,
            match.Groups["name"].Value,
            [.. match.Groups["value"].Captures.Select(value => ParseValue(value.Value))]
        );
    }

    /// <summary>
    /// Calls it on every component of the object that has it, or else on the object itself. Nobody need have it.
    /// </summary>
    public void SendTo(SceneObject receiver)
    {
        bool taken = false;
        for (int i = 0; receiver.Exists() && i < receiver.Components.Length; i++)
            taken |= TryOn(receiver.Components[i]);
        if (!taken)
            TryOn(receiver);
    }

    /// <summary>Why sending it to that object would do nothing or fail; null when all is well.</summary>
    public string? FaultOn(SceneObject receiver)
    {
        if (
            values
                .OfType<TemplatePath>()
                .FirstOrDefault(template => !Assets.Find<SceneObject>(template.Path).Exists()) is
            { } missing
        )
        {
            return $"there is no template \"{missing.Path}\"";
        }
        bool taken = receiver
            .Components.ToArray()
            .Append<EngineObject>(receiver)
            .Any(target =>
                Array.Exists(Operation.GetOverloads(target.GetType(), Name), operation =>
                    operation.Takes(values.Length)
                )
            );
        return taken ? null : $"nothing on its object has that operation with {values.Length} values";
    }

    public override string ToString() => text;

    [GeneratedRegex(@"^\s*(?<name>\w+)\s*(\(\s*((?<value>'[^']*'|[^\s,()']+)\s*(,\s*|(?=\))))*\))?\s*$")]
    private static partial Regex Form();

    private static object ParseValue(string text) =>
        text[0] == '\'' ? text[1..^1]
        : text[0] == '@' ? new TemplatePath(text[1..])
        : bool.TryParse(text, out bool flag) ? flag
        : int.TryParse(text, out int whole) ? whole
        : (object)float.Parse(text);

    private bool TryOn(EngineObject target)
    {
        if (!target.Exists() || Operation.GetOverloads(target.GetType(), Name).Length == 0)
            return false;

        // PERF: clips fire these all through a fight, and a callback for each would be garbage.
        var buffer = ArrayPool<object?>.Shared.Rent(values.Length);
        var arguments = buffer.AsSpan(0, values.Length);
        for (int i = 0; i < values.Length; i++)
            arguments[i] = values[i] is TemplatePath template ? Assets.Find<SceneObject>(template.Path) : values[i];
        try
        {
            if (Operation.Choose(target.GetType(), Name, arguments).Invoke(target, arguments) is IEnumerator steps)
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
