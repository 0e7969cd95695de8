using System.Reflection;
using System.Text.RegularExpressions;
using Orvane.Dev;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>The text keys that the game's code spells out, and the assets that its marked constants and lists name, must exist.</summary>
internal sealed partial class NamesInCodeRule : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Check;

    public override void Run(ContentBuild build)
    {
        if (build.CodeFolder == null)
            return;
        var assets = MarkedAssets();
        var files = ((string[])["Game", "Dev"])
            .SelectMany(project => Directory.GetFiles(Path.Combine(build.CodeFolder, "src", project), "*.cs", SearchOption.AllDirectories));
        foreach (string file in files)
        {
            string[] lines = File.ReadAllLines(file);
            for (int i = 0; i < lines.Length; i++)
            {
                foreach (string name in WholeName().Matches(lines[i]).Select(match => match.Groups[1].Value))
                {
                    if (name.StartsWith("text_key_", StringComparison.Ordinal) && !name.EndsWith('_') && !build.TextKeys.Contains(name))
                        build.Findings.Error(file, i + 1, $"There is no text \"{name}\"");
                    foreach (var kind in assets[name].Where(kind => !build.HasAsset(name, kind)))
                        build.Findings.Error(file, i + 1, $"There is no {kind.Name} \"{name}\"");
                }
            }
        }
    }

    private static ILookup<string, Type> MarkedAssets() =>
        typeof(GameAssembly).Assembly.GetTypes().Concat(typeof(DevContent).Assembly.GetTypes())
            .SelectMany(type => type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
            .Where(field => field.IsDefined(typeof(AssetNameAttribute)))
            .SelectMany(NamesIn, (field, name) => (Name: name, field.GetCustomAttribute<AssetNameAttribute>()!.Kind))
            .ToLookup(asset => asset.Name, asset => asset.Kind);

    private static IEnumerable<string> NamesIn(FieldInfo field) => field.GetValue(null) switch
    {
        string name => [name],
        IEnumerable<string> names => names,
        _ => throw new InvalidOperationException($"{field.DeclaringType}.{field.Name} is marked as asset names but holds no text"),
    };

    // A text that something is added to is only the beginning of a name.
    [GeneratedRegex("""
        "([\w/@]+)"(?! \+)
        """)]
    private static partial Regex WholeName();
}
