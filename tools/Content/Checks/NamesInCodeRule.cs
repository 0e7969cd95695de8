using System.Reflection;
using System.Text.RegularExpressions;
using Orvane.Dev;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Reports texts and assets that the game's code uses but that don't exist. The rule checks text keys, templates,
/// scenes, sounds that are played, sprites that are shown, and constants with an <see cref="AssetNameAttribute"/>.
/// </summary>
public sealed partial class NamesInCodeRule : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Check;

    public override void Run(ContentBuild build)
    {
        if (build.CodeFolder == null)
            return;
        var markedNames = FindMarkedNames();
        foreach (string project in (string[])["Game", "Dev"])
        {
            string folder = Path.Combine(build.CodeFolder, "src", project);
            foreach (string file in Directory.GetFiles(folder, "*.cs", SearchOption.AllDirectories))
                CheckFile(build, file, markedNames);
        }
    }

    /// <summary>
    /// Returns all names in quotation marks on a line of code. Type is the asset type that the line expects, such as
    /// SoundClip in Sounds.Play("win"). It is null if the line does not show a type.
    /// </summary>
    public static IEnumerable<(string Name, Type? Type)> FindNames(string line)
    {
        foreach (Match match in QuotedName().Matches(line))
        {
            string name = match.Groups[1].Value;
            string codeBefore = line[..match.Index];
            if (name.StartsWith("Prefabs/", StringComparison.Ordinal) && !name.EndsWith('/'))
                yield return (name, typeof(SceneObject));
            else if (SceneName().IsMatch(name))
                yield return ($"scenes/{name}", typeof(SceneObject));
            else if (SoundArgument().IsMatch(codeBefore))
                yield return (name, typeof(SoundClip));
            else if (SpriteAssignment().IsMatch(codeBefore))
                yield return (name, typeof(Drawing));
            else
                yield return (name, null);
        }
    }

    private static void CheckFile(ContentBuild build, string file, ILookup<string, Type> markedNames)
    {
        string[] lines = File.ReadAllLines(file);
        for (int i = 0; i < lines.Length; i++)
        {
            foreach (var (name, type) in FindNames(lines[i]))
            {
                // A name that ends with an underscore is only the beginning of a text key. The code adds the rest.
                bool isTextKey = name.StartsWith("text_key_", StringComparison.Ordinal) && !name.EndsWith('_');
                if (isTextKey && !build.TextKeys.Contains(name))
                    build.Findings.AddError(file, i + 1, $"There is no text \"{name}\"");

                // If a constant with an [AssetName] attribute contains this name, check the type in the attribute.
                // Otherwise check the type that the line shows.
                var types = markedNames[name];
                if (type != null && !markedNames.Contains(name))
                    types = [type];
                foreach (var assetType in types)
                {
                    if (!build.HasAsset(name, assetType))
                        build.Findings.AddError(file, i + 1, $"There is no {assetType.Name} \"{name}\"");
                }
            }
        }
    }

    /// <summary>
    /// Returns all asset names from fields with an <see cref="AssetNameAttribute"/>. The attribute contains the type of
    /// the asset.
    /// </summary>
    private static ILookup<string, Type> FindMarkedNames()
    {
        const BindingFlags constants = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;
        var markedNames = new List<(string Name, Type Type)>();
        foreach (var assembly in (Assembly[])[typeof(GameAssembly).Assembly, typeof(DevContent).Assembly])
        {
            foreach (var field in assembly.GetTypes().SelectMany(type => type.GetFields(constants)))
            {
                if (field.GetCustomAttribute<AssetNameAttribute>() is { } mark)
                    markedNames.AddRange(NamesIn(field).Select(name => (name, mark.Kind)));
            }
        }

        return markedNames.ToLookup(asset => asset.Name, asset => asset.Type);
    }

    private static IEnumerable<string> NamesIn(FieldInfo field) =>
        field.GetValue(null) switch
        {
            string name => [name],
            IEnumerable<string> names => names,
            _ => throw new InvalidOperationException(
                $"{field.DeclaringType}.{field.Name} has an [AssetName], but is neither a text nor a list of texts"
            ),
        };

    /// <summary>
    /// Matches a name in quotation marks. Leaves out incomplete names, such as "icon_" in "icon_" + kind.
    /// </summary>
    [GeneratedRegex(
        """
            "([\w/@]+)"(?! \+)
            """
    )]
    private static partial Regex QuotedName();

    [GeneratedRegex(@"^ui_(scene|castle)_\w*[^_]$")]
    private static partial Regex SceneName();

    /// <summary>
    /// Matches code in front of a sound name, such as <c>Sounds.Play(</c> or <c>Sounds.Play(hasWon ?</c>.
    /// </summary>
    [GeneratedRegex(@"Sounds\.Play\(([^;,]*[?:] )?$")]
    private static partial Regex SoundArgument();

    /// <summary>
    /// Matches code in front of a sprite name, such as <c>SpriteName =</c> or <c>SpriteName = isOpen ?</c>.
    /// </summary>
    [GeneratedRegex(@"SpriteName = ([^;,(]*[?:] )?$")]
    private static partial Regex SpriteAssignment();
}
