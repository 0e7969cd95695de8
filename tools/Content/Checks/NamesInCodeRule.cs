using System.Reflection;
using System.Text.RegularExpressions;
using Orvane.Dev;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Searches the game's code for names of texts and assets, and reports those that don't exist. It finds text keys,
/// templates, scenes, sounds that are played, sprites that are shown, and constants marked with
/// <see cref="AssetNameAttribute"/>.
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
    /// Returns all names on a line of code. If the name or the code before it tells the type of the asset, the type is
    /// returned, too.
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

    /// <summary>Reports all names in a code file that have no text or asset.</summary>
    private static void CheckFile(ContentBuild build, string file, ILookup<string, Type> markedNames)
    {
        string[] lines = File.ReadAllLines(file);
        for (int i = 0; i < lines.Length; i++)
        {
            foreach (var (name, type) in FindNames(lines[i]))
            {
                // A text that ends with an underscore is only the beginning of a key.
                bool isTextKey = name.StartsWith("text_key_", StringComparison.Ordinal) && !name.EndsWith('_');
                if (isTextKey && !build.TextKeys.Contains(name))
                    build.Findings.AddError(file, i + 1, $"There is no text \"{name}\"");

                // The attribute of a constant is more exact than what the line of code tells.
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
    /// Returns the values of all constants and lists that are marked as names of assets, with their types.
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
    /// Finds a name in quotation marks. If something is added to it, it is not complete and is ignored.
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
    /// Matches the code before a sound that is played. It may be one of two sounds, as in "x ? a : b".
    /// </summary>
    [GeneratedRegex(@"Sounds\.Play\(([^;,]*[?:] )?$")]
    private static partial Regex SoundArgument();

    /// <summary>Matches the code before a sprite that is shown. It may be one of two sprites.</summary>
    [GeneratedRegex(@"SpriteName = ([^;,(]*[?:] )?$")]
    private static partial Regex SpriteAssignment();
}
