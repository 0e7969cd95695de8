using System.Reflection;
using System.Text.RegularExpressions;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>The text keys that the game's code spells out, and the assets that its marked constants name, must exist.</summary>
internal sealed partial class NamesInCodeRule : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Check;

    public override void Run(ContentBuild build)
    {
        if (build.CodeFolder == null)
            return;
        var assets = MarkedAssets();
        foreach (string file in Directory.EnumerateFiles(Path.Combine(build.CodeFolder, "src", "Game"), "*.cs", SearchOption.AllDirectories))
        {
            string[] lines = File.ReadAllLines(file);
            for (int i = 0; i < lines.Length; i++)
            {
                foreach (string name in WholeName().Matches(lines[i]).Select(match => match.Groups[1].Value))
                {
                    if (name.StartsWith("text_key_", StringComparison.Ordinal) && !name.EndsWith('_') && !build.TextKeys.Contains(name))
                        build.Findings.Missing(file, i + 1, $"There is no text \"{name}\"");
                    foreach (var kind in assets[name].Where(kind => !build.HasAsset(name, kind)))
                        build.Findings.Missing(file, i + 1, $"There is no {kind.Name} \"{name}\"");
                }
            }
        }
    }

    private static ILookup<string, Type> MarkedAssets() =>
        typeof(GameAssembly).Assembly.GetTypes()
            .SelectMany(type => type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
            .Where(field => field.IsLiteral && field.IsDefined(typeof(AssetNameAttribute)))
            .ToLookup(field => (string)field.GetRawConstantValue()!, field => field.GetCustomAttribute<AssetNameAttribute>()!.Kind);

    // A text that something is added to is only the beginning of a name.
    [GeneratedRegex("""
        "([\w/@]+)"(?! \+)
        """)]
    private static partial Regex WholeName();
}
