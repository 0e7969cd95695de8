using System.Reflection;
using System.Text.RegularExpressions;
using Orvane.Dev;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// What the game's code spells out must exist: text keys, templates, scenes, the sounds that it plays, the sprites that
/// it sets, and the assets that its marked constants and lists name.
/// </summary>
public sealed partial class NamesInCodeRule : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Check;

    public override void Run(ContentBuild build)
    {
        if (build.CodeFolder == null)
            return;
        var assets = MarkedAssets();
        var files = ((string[])["Game", "Dev"]).SelectMany(project =>
            Directory.GetFiles(Path.Combine(build.CodeFolder, "src", project), "*.cs", SearchOption.AllDirectories)
        );
        foreach (string file in files)
        {
            string[] lines = File.ReadAllLines(file);
            for (int i = 0; i < lines.Length; i++)
            {
                foreach (var (name, told) in NamesOn(lines[i]))
                {
                    if (
                        name.StartsWith("text_key_", StringComparison.Ordinal)
                        && !name.EndsWith('_')
                        && !build.TextKeys.Contains(name)
                    )
                    {
                        build.Findings.Error(file, i + 1, $"There is no text \"{name}\"");
                    }
                    foreach (
                        var kind in assets[name]
                            .DefaultIfEmpty(told)
                            .OfType<Type>()
                            .Where(kind => !build.HasAsset(name, kind))
                    )
                    {
                        build.Findings.Error(file, i + 1, $"There is no {kind.Name} \"{name}\"");
                    }
                }
            }
        }
    }

    /// <summary>
    /// The names on a line of code, each with the kind of asset that its spelling or its place tells.
    /// </summary>
    public static IEnumerable<(string Name, Type? Kind)> NamesOn(string line) =>
        from match in WholeName().Matches(line)
        let name = match.Groups[1].Value
        let before = line[..match.Index]
        select name.StartsWith("Prefabs/", StringComparison.Ordinal) && !name.EndsWith('/')
            ? (name, typeof(SceneObject))
        : SceneName().IsMatch(name) ? ($"scenes/{name}", typeof(SceneObject))
        : PlayedHere().IsMatch(before) ? (name, typeof(SoundClip))
        : (name, ShownHere().IsMatch(before) ? typeof(Drawing) : null);

    private static ILookup<string, Type> MarkedAssets() =>
        typeof(GameAssembly)
            .Assembly.GetTypes()
            .Concat(typeof(DevContent).Assembly.GetTypes())
            .SelectMany(type => type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
            .Where(field => field.IsDefined(typeof(AssetNameAttribute)))
            .SelectMany(NamesIn, (field, name) => (Name: name, field.GetCustomAttribute<AssetNameAttribute>()!.Kind))
            .ToLookup(asset => asset.Name, asset => asset.Kind);

    private static IEnumerable<string> NamesIn(FieldInfo field) =>
        field.GetValue(null) switch
        {
            string name => [name],
            IEnumerable<string> names => names,
            _ => throw new InvalidOperationException(
                $"{field.DeclaringType}.{field.Name} is marked as asset names but holds no text"
            ),
        };

    // A text that something is added to is only the beginning of a name.
    [GeneratedRegex(
        """
            "([\w/@]+)"(?! \+)
            """
    )]
    private static partial Regex WholeName();

    [GeneratedRegex(@"^ui_(scene|castle)_\w*[^_]$")]
    private static partial Regex SceneName();

    // Straight away, or as one of two choices.
    [GeneratedRegex(@"Sounds\.Play\(([^;,]*[?:] )?$")]
    private static partial Regex PlayedHere();

    [GeneratedRegex(@"SpriteName = ([^;,(]*[?:] )?$")]
    private static partial Regex ShownHere();
}
