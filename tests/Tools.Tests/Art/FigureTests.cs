using System.Collections.Concurrent;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Orvane.Art;
using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>Checks every generated figure, as the game imports it, against the rules in content/MODELS.md.</summary>
public sealed class FigureTests
{
    private static readonly string GeneratedFolder = Path.Combine(Repository.Root, "content", "generated");
    private static readonly string FigureFolder = Path.Combine(GeneratedFolder, "models", "figures");

    /// <summary>
    /// File name suffixes. A file with the name of a figure and one of these suffixes contains only additional meshes
    /// for that figure.
    /// </summary>
    private static readonly string[] MeshFileSuffixes =
    [
        "_wardrobe",
        "_fire",
        "_ice",
        "_thunder",
        "_poison",
        "_dark",
        "_deathless",
    ];

    private static readonly ConcurrentDictionary<string, Lazy<Model>> Models = new();

    /// <summary>The states of the animation graph that show a clip.</summary>
    private static readonly List<AnimationState> AnimationStates = ReadAnimationStates();

    /// <summary>The names of all figures with a skeleton of their own.</summary>
    public static TheoryData<string> Names => [.. FindNames()];

    /// <summary>The names of the figures that fight. The attacks of NPCs are only for show.</summary>
    public static TheoryData<string> NamesOfFighters =>
        [.. FindNames().Where(name => !name.StartsWith("npc_", StringComparison.Ordinal))];

    /// <summary>Otherwise, a fight with many figures would be too slow.</summary>
    [Theory]
    [MemberData(nameof(Names))]
    public void A_figure_has_fewer_than_4000_triangles_and_60_bones(string name)
    {
        Assert.InRange(CountTrianglesOfLargestOutfit(name), 1, 3999);
        Assert.InRange(CountBones(name), 1, 59);
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void A_figure_has_all_bones_of_its_meshes_and_all_attachment_points(string name)
    {
        var bones = Read(name).Nodes.Select(node => node.Name).ToList();

        var bonesOfMeshes = ReadAllMeshes(name).SelectMany(mesh => mesh.BoneNames);
        Assert.All(bonesOfMeshes, bone => Assert.Contains(bone, bones));

        // The game puts effects, names and the like at these bones.
        string[] attachmentPoints = ["root", "dock_hit", "dock_head", "dock_feet"];
        Assert.All(attachmentPoints, bone => Assert.Contains(bone, bones));
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void A_figure_has_a_clip_for_every_animation_state(string name)
    {
        foreach (var state in AnimationStates)
            Assert.True(FindClipFor(state, name) != null, $"There is no clip for {state.Name}.");
    }

    /// <summary>Otherwise, the figure would jump each time the clip begins again.</summary>
    [Theory]
    [MemberData(nameof(Names))]
    public void A_clip_that_is_repeated_ends_as_it_begins(string name)
    {
        foreach (var state in AnimationStates.Where(state => state.IsRepeated))
        {
            var clip = FindClipFor(state, name)!;
            Assert.True(EndsAsItBegins(clip), $"{clip.Name} jumps at its end.");
        }
    }

    /// <summary>An attack hits with a projectile, or with a weapon that its clip switches on and off.</summary>
    [Theory]
    [MemberData(nameof(NamesOfFighters))]
    public void Every_attack_of_a_figure_can_hit(string name)
    {
        var attacks = Read(name).Clips.Where(IsAttack);

        Assert.All(attacks, attack =>
        {
            var hits = FollowHits(attack);
            Assert.True(hits.ShootsProjectile || hits.SwitchesWeaponOn);
        });
    }

    /// <summary>If an attack were cancelled before its weapon is off, the weapon would stay on.</summary>
    [Theory]
    [MemberData(nameof(NamesOfFighters))]
    public void An_attack_switches_its_weapon_off_before_it_can_be_cancelled(string name)
    {
        var attacks = Read(name).Clips.Where(IsAttack);

        Assert.All(attacks, attack =>
        {
            var hits = FollowHits(attack);
            Assert.False(hits.IsWeaponOnWhenAttackCanBeCancelled);
            Assert.False(hits.IsWeaponOnAtEnd);
        });
    }

    [Theory]
    [InlineData("burster")]
    [InlineData("saber")]
    [InlineData("blade")]
    public void Every_hero_class_has_a_clip_for_each_animation_of_its_skills(string name)
    {
        string[] skills = [.. Enumerable.Range(1, 9).Select(number => $"skill_{number}")];
        string[] others = ["attack_1", "attack_2", "emote_1", "grab", "ui", "ui_sit", "skill"];

        var clips = Read(name).Clips.Select(clip => clip.Name);

        // No clip is missing.
        Assert.Empty(skills.Concat(others).Except(clips));
    }

    /// <summary>At certain moments, a clip calls methods of its figure. The build checks that they exist.</summary>
    [Theory]
    [InlineData("SetActive(true)")]
    [InlineData("Travel(1, 2)")]
    public void A_clip_can_call_the_methods_of_its_figure(string call) => Assert.Empty(FindMistakesInClipWith(call));

    [Theory]
    [InlineData("Nobody()", "nothing on its object")] // There is no method "Nobody".
    [InlineData("Travel(1)", "with 1 values")] // "Travel" needs a distance and a duration.
    [InlineData("Travel(@nowhere, 2)", "no template")] // A value with "@" is the path of a template.
    public void A_clip_with_a_wrong_call_is_reported(string call, string reason)
    {
        string mistake = Assert.Single(FindMistakesInClipWith(call));

        Assert.Contains(reason, mistake);
    }

    /// <summary>Otherwise, the feet would slide over the ground.</summary>
    [Theory]
    [InlineData("goblin", 3, "foot_r foot_l")]
    [InlineData("goblin_archer", 3, "foot_r foot_l")]
    [InlineData("imp", 3, "foot_r foot_l")]
    [InlineData("skeleton", 3, "foot_r foot_l")]
    [InlineData("golem", 2, "foot_r foot_l")]
    [InlineData("ogre", 3, "foot_r foot_l")]
    [InlineData("wolf", 3, "foot_r foot_l hand_r hand_l")]
    [InlineData("drake", 3, "foot_r foot_l hand_r hand_l")]
    [InlineData("spider", 3, "tip1_r tip2_l tip3_r tip4_l")] // One foot of each pair.
    public void Each_foot_of_a_walking_monster_stays_in_one_place_for_at_least_a_fifth_of_its_step(
        string name,
        float metresPerSecond,
        string feet
    )
    {
        string[] namesOfFeet = feet.Split(' ');

        Assert.All(namesOfFeet, foot =>
        {
            float shareOfStep = MeasureTimeOnGround(name, foot, metresPerSecond);
            Assert.InRange(shareOfStep, 0.2f, 1);
        });
    }

    /// <summary>Otherwise, files would change even if nobody has changed their figures.</summary>
    [Theory]
    [InlineData("People")]
    [InlineData("Monsters")]
    public void Generating_figures_again_creates_exactly_the_same_files(string groupName)
    {
        using var folder = new TempFolder();
        var group = ArtGroup.All().Single(group => group.Name == groupName);

        group.Generate(CreateOutput(folder, group));

        string newFolder = Path.Combine(folder.Path, "content", "generated");
        string[] newFiles = Directory.GetFiles(newFolder, "*", SearchOption.AllDirectories);
        Assert.NotEmpty(newFiles);
        foreach (string newFile in newFiles)
        {
            string oldFile = Path.Combine(GeneratedFolder, Path.GetRelativePath(newFolder, newFile));
            Assert.True(HaveSameContent(oldFile, newFile), $"{oldFile} has changed.");
        }
    }

    /// <summary>Returns the name of the figure whose skeleton and clips the given figure uses.</summary>
    internal static string FindSkeletonOwner(string name)
    {
        var template = XElement.Load(Path.Combine(GeneratedFolder, "templates", "Prefabs", "Units", name + ".xml"));
        if (template.Name == "model")
            return name;

        string baseTemplate = (string)template.Attribute("template")!;
        return FindSkeletonOwner(Path.GetFileName(baseTemplate));
    }

    internal static int CountTriangles(Mesh mesh) => mesh.Chunks.Sum(chunk => chunk.Levels[0].Indices.Length) / 3;

    /// <summary>Imports a figure. All tests share the result, and must not change it.</summary>
    internal static Model Read(string name) =>
        Models
            .GetOrAdd(name, name => new Lazy<Model>(() => GltfReader.Read(File.ReadAllBytes(PathOfFigure(name)))))
            .Value;

    /// <summary>Returns the meshes of a figure, including those in files of their own.</summary>
    internal static Mesh[] ReadAllMeshes(string name)
    {
        var meshFiles = MeshFileSuffixes.Select(suffix => name + suffix).Where(file => File.Exists(PathOfFigure(file)));
        return [.. Read(name).Meshes, .. meshFiles.SelectMany(file => Read(file).Meshes)];
    }

    private static IEnumerable<string> FindNames() =>
        Directory
            .GetFiles(FigureFolder, "*.glb")
            .Select(file => Path.GetFileNameWithoutExtension(file))
            .Where(name => !name.StartsWith("chief_", StringComparison.Ordinal))
            .Where(name => !ContainsOnlyMeshes(name));

    private static List<AnimationState> ReadAnimationStates()
    {
        var graph = XElement.Load(Path.Combine(Repository.Root, "content", "animators", "unit.xml"));
        return graph
            .Elements("state")
            .Where(state => (string?)state.Attribute("clip") != "")
            .Select(state =>
            {
                string name = (string)state.Attribute("name")!;
                string clips = (string?)state.Attribute("clip") ?? name;
                return new AnimationState(name, clips.Split(' '), IsRepeated: state.Attribute("loop") != null);
            })
            .ToList();
    }

    /// <summary>Returns the clip that a figure plays in an animation state, or null if it has none.</summary>
    private static Clip? FindClipFor(AnimationState state, string figure)
    {
        // If the first clip does not exist, the next one in the list plays.
        var model = Read(figure);
        return state.Clips.Select(clip => model.FindClip(clip)).FirstOrDefault(clip => clip != null);
    }

    /// <summary>
    /// Returns how many triangles a figure can have. It wears one mesh of each part, such as "helmet_1" or "helmet_2".
    /// </summary>
    private static int CountTrianglesOfLargestOutfit(string name)
    {
        var meshesOfParts = ReadAllMeshes(name).GroupBy(mesh => mesh.Name.Split('_')[0]);
        return meshesOfParts.Sum(meshes => meshes.Max(CountTriangles));
    }

    private static int CountBones(string name) => Read(name).Nodes.Count(node => node.Mesh < 0);

    private static bool IsAttack(Clip clip) => Regex.IsMatch(clip.Name, "^(attack|skill|grab$)");

    /// <summary>
    /// Creates an output that writes into the folder. It expects the folders of the source code there, but they can be
    /// empty.
    /// </summary>
    private static ArtOutput CreateOutput(TempFolder folder, ArtGroup group)
    {
        Directory.CreateDirectory(Path.Combine(folder.Path, "tools", "Art", group.Name));
        Directory.CreateDirectory(Path.Combine(folder.Path, "tools", "Art", "Shared"));
        return new ArtOutput(folder.Path, group);
    }

    private static bool HaveSameContent(string file, string otherFile) =>
        File.ReadAllBytes(file).AsSpan().SequenceEqual(File.ReadAllBytes(otherFile));

    private static string PathOfFigure(string name) => Path.Combine(FigureFolder, name + ".glb");

    private static bool ContainsOnlyMeshes(string name) =>
        MeshFileSuffixes.Any(suffix =>
            name.EndsWith(suffix, StringComparison.Ordinal) && File.Exists(PathOfFigure(name[..^suffix.Length]))
        );

    private static List<string> FindMistakesInClipWith(string eventCall)
    {
        using var game = new TestClient();
        TestModels.Open(TestModels.Figure(TestModels.Slide("idle", seconds: 1, from: 0, to: 0, (0.5f, eventCall))));
        return [.. ClipEventCheck.FindMistakes(game.CreateFromLayout("<model src='figure' graph='unit'/>"))];
    }

    /// <summary>
    /// Returns for which share of a step a foot stays in one place on the ground, while the game moves the figure
    /// forward.
    /// </summary>
    private static float MeasureTimeOnGround(string name, string foot, float metresPerSecond)
    {
        const int SamplesPerStep = 100;
        var model = Read(name);
        var walk = model.FindClip("move")!;
        float groundHeight = PositionOf(foot, model, clip: null, time: 0).Y;

        // The positions of the foot in the world during two steps. The clip itself plays on the spot.
        var positions = new List<Vector3>();
        for (int sample = 0; sample < SamplesPerStep * 2; sample++)
        {
            float time = walk.Length * sample / SamplesPerStep;
            var positionOfFigure = new Vector3(0, 0, metresPerSecond * time);
            positions.Add(positionOfFigure + PositionOf(foot, model, walk, time % walk.Length));
        }

        int longestRest = Enumerable.Range(0, SamplesPerStep).Max(CountSamplesInPlace);
        return (float)longestRest / SamplesPerStep;

        int CountSamplesInPlace(int firstSample)
        {
            var placeOnGround = positions[firstSample] with { Y = groundHeight };
            return positions
                .GetRange(firstSample, SamplesPerStep)
                .TakeWhile(position => Vector3.Distance(position, placeOnGround) < 0.02f)
                .Count();
        }
    }

    /// <summary>Returns the position of a bone in the figure.</summary>
    /// <param name="clip">The clip that is playing, or null if the figure is at rest.</param>
    private static Vector3 PositionOf(string bone, Model model, Clip? clip, float time)
    {
        var pose = Array.ConvertAll(model.Nodes, node => node.Rest);
        clip?.Sample(time, pose);
        var position = Vector3.Zero;
        int index = Array.FindIndex(model.Nodes, node => node.Name == bone);
        while (index >= 0)
        {
            position = Vector3.Transform(position, pose[index].ToMatrix());
            index = model.Nodes[index].Parent;
        }

        return position;
    }

    /// <summary>Follows the events with which an attack shoots, or switches its weapon on and off.</summary>
    private static HitsOfAttack FollowHits(Clip attack)
    {
        var hits = new HitsOfAttack();
        foreach (var call in attack.Events.Select(clipEvent => clipEvent.Call))
        {
            switch (call.Name)
            {
                case "EnableWeapon":
                    Assert.False(hits.IsWeaponOnAtEnd);
                    hits = hits with { SwitchesWeaponOn = true, IsWeaponOnAtEnd = true };
                    break;
                case "DisableWeapon":
                    Assert.True(hits.IsWeaponOnAtEnd);
                    hits = hits with { IsWeaponOnAtEnd = false };
                    break;
                case "CheckSkillBreak" when hits.IsWeaponOnAtEnd:
                    hits = hits with { IsWeaponOnWhenAttackCanBeCancelled = true };
                    break;
                default:
                    hits = hits with { ShootsProjectile = hits.ShootsProjectile || call.ToString().Contains("/shot_") };
                    break;
            }
        }

        return hits;
    }

    private static bool EndsAsItBegins(Clip clip) =>
        clip.Tracks.All(track =>
        {
            bool isSameRotation =
                track.Rotations is [] || Math.Abs(Quaternion.Dot(track.Rotations[0], track.Rotations[^1])) > 0.9999f;
            bool isSamePosition =
                track.Positions is [] || Vector3.Distance(track.Positions[0], track.Positions[^1]) < 0.005f;
            return isSameRotation && isSamePosition;
        });

    /// <param name="Clips">The names of possible clips. The first one that the figure has plays.</param>
    private sealed record AnimationState(string Name, string[] Clips, bool IsRepeated);

    private readonly record struct HitsOfAttack(
        bool ShootsProjectile,
        bool SwitchesWeaponOn,
        bool IsWeaponOnWhenAttackCanBeCancelled,
        bool IsWeaponOnAtEnd
    );
}
