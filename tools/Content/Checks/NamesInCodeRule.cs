/*
 * Reads the source of the projects Game and Dev line by line and looks up the quoted names in the
 * build. FindNames guesses an asset type from the shape of a name or from the code before it,
 * while ReadAssetNameAttributes collects types from fields marked with AssetNameAttribute.
 * CheckFile joins both and reports what TextKeys or HasAsset doesn't know, so the import phase
 * must have run before.
 */
using System.Reflection;
using System.Text.RegularExpressions;
using Orvane.Dev;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>Reports text keys and asset names in the game's code if the text or the asset does not exist.</summary>
public sealed partial class NamesInCodeRule : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Check;

    public override void Run(ContentBuild build)
    {
        if (build.RepositoryFolder == null)
            return;
        var typesInAttributes = ReadAssetNameAttributes();
        foreach (string project in (string[])["Game", "Dev"])
        {
            string folder = Path.Combine(build.RepositoryFolder, "src", project);
            foreach (string file in Directory.GetFiles(folder, "*.cs", SearchOption.AllDirectories))
                CheckFile(build, file, typesInAttributes);
        }
    }

    /// <summary>
    /// The first matching case wins. A null type means that the line doesn't tell what the name
    /// stands for, so only an attribute can then cause an asset check.
    /// </summary>
    public static IEnumerable<(string Name, Type? Type)> FindNames(string line)
    {
        foreach (Match match in QuotedName().Matches(line))
        {
            string name = match.Groups[1].Value;
            // Ends just before the opening quote, so the "$" in the patterns below ties them to
            // the code directly in front of the name.
            string codeBefore = line[..match.Index];
            if (name.StartsWith("Prefabs/", StringComparison.Ordinal) && !name.EndsWith('/'))
                yield return (name, typeof(SceneObject));
            else if (SceneName().IsMatch(name))
                yield return ($"scenes/{name}", typeof(SceneObject));
            else if (CodeBeforeSoundName().IsMatch(codeBefore))
                yield return (name, typeof(SoundClip));
            else if (CodeBeforeSpriteName().IsMatch(codeBefore))
                yield return (name, typeof(Drawing));
            else
                yield return (name, null);
        }
    }

    private static void CheckFile(ContentBuild build, string file, ILookup<string, Type> typesInAttributes)
    {
        string[] lines = File.ReadAllLines(file);
        for (int i = 0; i < lines.Length; i++)
        {
            foreach (var (name, typeInCode) in FindNames(lines[i]))
            {
                // Ignore incomplete names such as "text_key_rank_". The game adds a number or a word to them while it
                // runs.
                bool isTextKey = name.StartsWith("text_key_", StringComparison.Ordinal) && !name.EndsWith('_');
                if (isTextKey && !build.TextKeys.Contains(name))
                    build.Findings.AddError(file, i + 1, $"There is no text \"{name}\"");

                // A lookup gives an empty sequence for an unknown name, so a name without any type
                // passes unchecked. Types from attributes take precedence over the guess from the
                // line, and the name must exist for each of them.
                var types = typesInAttributes[name];
                if (typeInCode != null && !typesInAttributes.Contains(name))
                    types = [typeInCode];
                foreach (var assetType in types)
                {
                    if (!build.HasAsset(name, assetType))
                        build.Findings.AddError(file, i + 1, $"There is no {assetType.Name} \"{name}\"");
                }
            }
        }
    }

    private static ILookup<string, Type> ReadAssetNameAttributes()
    {
        const BindingFlags constants = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;
        var assets = new List<(string Name, Type Type)>();
        foreach (var assembly in (Assembly[])[typeof(GameAssembly).Assembly, typeof(DevContent).Assembly])
        {
            foreach (var field in assembly.GetTypes().SelectMany(type => type.GetFields(constants)))
            {
                if (field.GetCustomAttribute<AssetNameAttribute>() is { } mark)
                    assets.AddRange(NamesIn(field).Select(name => (name, mark.Kind)));
            }
        }

        return assets.ToLookup(asset => asset.Name, asset => asset.Type);
    }

    /// <summary>
    /// A null value fits neither pattern, so it ends in the exception too.
    /// </summary>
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
    /// Skips a text followed by " +", because it is only the start of a longer name.
    /// </summary>
    [GeneratedRegex(
        """
            "([\w/@]+)"(?! \+)
            """
    )]
    private static partial Regex QuotedName();

    /// <summary>
    /// Accepts "ui_castle_gate", but not "ui_castle_", which is incomplete.
    /// </summary>
    [GeneratedRegex(@"^ui_(scene|castle)_\w*[^_]$")]
    private static partial Regex SceneName();

    /// <summary>
    /// The optional part covers conditional names: in Sounds.Play(isBig ? "boom" : "hit"), both are
    /// sounds. A comma ends the match, so later arguments don't count.
    /// </summary>
    [GeneratedRegex(@"Sounds\.Play\(([^;,]*[?:] )?$")]
    private static partial Regex CodeBeforeSoundName();

    /// <summary>
    /// Works like the pattern for sounds, but "(" also ends the match, so names passed to a call
    /// inside the assignment don't count as sprites.
    /// </summary>
    [GeneratedRegex(@"SpriteName = ([^;,(]*[?:] )?$")]
    private static partial Regex CodeBeforeSpriteName();
}
