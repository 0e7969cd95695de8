using System.Collections.Concurrent;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Orvane.Art;
using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>Checks every generated figure, as the game imports it, against the rules in content/MODELS.md.</summary>
public sealed class FigureTests
{
    private const int MaxTriangles = 3999;
    private const int MaxBones = 59;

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

    /// <summary>The names of all figures with a skeleton of their own.</summary>
    public static TheoryData<string> Names =>
        [
            .. Directory
                .GetFiles(FigureFolder, "*.glb")
                .Select(file => Path.GetFileNameWithoutExtension(file))
                .Where(name => !name.StartsWith("chief_", StringComparison.Ordinal))
                .Where(name => !ContainsOnlyMeshes(name)),
        ];

    /// <summary>Otherwise, a fight with many figures would be too slow.</summary>
    [Theory]
    [MemberData(nameof(Names))]
    public void A_figure_has_fewer_than_4000_triangles_and_60_bones(string name)
    {
        // A figure wears one mesh of each part, such as "helmet_1" or "helmet_2". Its largest ones count.
        var meshesOfParts = ReadAllMeshes(name).GroupBy(mesh => mesh.Name.Split('_')[0]);
        int triangles = meshesOfParts.Sum(meshes => meshes.Max(CountTriangles));
        int bones = Read(name).Nodes.Count(node => node.Mesh < 0);

        Assert.InRange(triangles, 1, MaxTriangles);
        Assert.InRange(bones, 1, MaxBones);
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void A_figure_has_all_bones_of_its_meshes_and_all_attachment_points(string name)
    {
        // The game puts effects, names and the like at these points.
        string[] attachmentPoints = ["root", "dock_hit", "dock_head", "dock_feet"];
        var bonesOfMeshes = ReadAllMeshes(name).SelectMany(mesh => mesh.BoneNames);
        var nodes = Read(name).Nodes.Select(node => node.Name);

        Assert.Empty(bonesOfMeshes.Concat(attachmentPoints).Except(nodes));
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void A_figure_has_a_clip_for_every_animation_state_and_loops_end_as_they_begin(string name)
    {
        var model = Read(name);
        var states = XElement.Load(Path.Combine(Repository.Root, "content", "animators", "unit.xml")).Elements("state");
        foreach (var state in states)
        {
            // If the first clip does not exist, the next one in the list plays.
            string stateName = (string)state.Attribute("name")!;
            string[] clipNames = ((string?)state.Attribute("clip") ?? stateName).Split(' ');
            bool needsNoClip = clipNames is [""];
            if (needsNoClip)
                continue;

            Assert.True(clipNames.Any(clip => model.FindClip(clip) != null), $"There is no clip for {stateName}.");

            bool isLoop = state.Attribute("loop") != null;
            var firstClip = model.FindClip(clipNames[0]);
            if (isLoop && firstClip != null)
                Assert.True(EndsAsItBegins(firstClip), $"{firstClip.Name} jumps at its end.");
        }
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void Every_attack_of_a_figure_can_hit_and_stops_hitting_before_it_can_be_cancelled(string name)
    {
        // The attacks of NPCs are only for show.
        bool canFight = !name.StartsWith("npc_", StringComparison.Ordinal);
        if (!canFight)
            return;

        var attacks = Read(name).Clips.Where(clip => Regex.IsMatch(clip.Name, "^(attack|skill|grab$)"));

        // An attack shoots something, or switches its weapon on. It must switch the weapon off before it can be
        // cancelled.
        Assert.All(attacks, AssertWeaponIsUsedCorrectly);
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

    [Theory]
    // Every object has the first method, and every animator the second one.
    [InlineData("SetActive(true)")]
    [InlineData("Travel(1, 2)")]
    public void A_clip_event_that_can_run_is_no_mistake(string call) => Assert.Empty(FindMistakesInClipWith(call));

    [Theory]
    [InlineData("Travel(1)", "with 1 values")] // It needs a distance and a duration.
    [InlineData("Nobody()", "nothing on its object")]
    [InlineData("Travel(@nowhere, 2)", "no template")]
    public void A_clip_event_that_cannot_run_is_reported(string call, string reason) =>
        Assert.Contains(reason, Assert.Single(FindMistakesInClipWith(call)));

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
    [InlineData("spider", 3, "tip1_r tip2_l tip3_r tip4_l")]
    public void Each_foot_of_a_walking_monster_stays_in_one_place_for_a_fifth_of_its_step(
        string name,
        float metresPerSecond,
        string feet
    )
    {
        const int SamplesPerStep = 100;
        const int SamplesOnGround = SamplesPerStep / 5;
        var model = Read(name);
        var walk = model.FindClip("move")!;

        Assert.All(feet.Split(' '), foot =>
        {
            // The positions of the foot in the world during two steps. The clip itself plays on the spot.
            float groundHeight = PositionOf(foot, model, clip: null, time: 0).Y;
            var positions = new List<Vector3>();
            for (int sample = 0; sample < SamplesPerStep * 2; sample++)
            {
                float time = walk.Length * sample / SamplesPerStep;
                var positionOfFigure = new Vector3(0, 0, metresPerSecond * time);
                positions.Add(positionOfFigure + PositionOf(foot, model, walk, time % walk.Length));
            }

            Assert.Contains(Enumerable.Range(0, SamplesPerStep), StaysInPlaceFrom);

            bool StaysInPlaceFrom(int firstSample)
            {
                var placeOnGround = positions[firstSample] with { Y = groundHeight };
                return positions
                    .GetRange(firstSample, SamplesOnGround)
                    .TrueForAll(position => Vector3.Distance(position, placeOnGround) < 0.02f);
            }
        });
    }

    /// <summary>So a file changes only if somebody has changed its figure.</summary>
    [Theory]
    [InlineData("People")]
    [InlineData("Monsters")]
    public void Generating_figures_again_creates_exactly_the_same_files(string groupName)
    {
        using var folder = new TempFolder();
        var group = ArtGroup.All().Single(group => group.Name == groupName);

        group.Generate(new ArtOutput(folder.Path, group));

        string newFolder = Path.Combine(folder.Path, "content", "generated");
        string[] newFiles = Directory.GetFiles(newFolder, "*", SearchOption.AllDirectories);
        Assert.NotEmpty(newFiles);
        // Compare each new file with the one that belongs to the game.
        foreach (string newFile in newFiles)
        {
            string oldFile = Path.Combine(GeneratedFolder, Path.GetRelativePath(newFolder, newFile));
            bool isSame = File.ReadAllBytes(newFile).AsSpan().SequenceEqual(File.ReadAllBytes(oldFile));
            Assert.True(isSame, $"{oldFile} has changed.");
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

    private static string PathOfFigure(string name) => Path.Combine(FigureFolder, name + ".glb");

    private static bool ContainsOnlyMeshes(string name) =>
        MeshFileSuffixes.Any(suffix =>
            name.EndsWith(suffix, StringComparison.Ordinal) && File.Exists(PathOfFigure(name[..^suffix.Length]))
        );

    private static List<string> FindMistakesInClipWith(string eventCall)
    {
        using var game = new TestClient();
        TestModels.Open(TestModels.Figure(TestModels.Slide("idle", 1, 0, 0, (0.5f, eventCall))));
        return [.. ClipEventCheck.FindMistakes(game.Make("<model src='figure' graph='unit'/>"))];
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

    /// <summary>
    /// Checks that an attack shoots something, or switches its weapon on and off again. The weapon must be off when the
    /// player can cancel the attack, because it would stay on.
    /// </summary>
    private static void AssertWeaponIsUsedCorrectly(Clip attack)
    {
        bool isWeaponOn = false;
        bool canHit = false;
        foreach (var call in attack.Events.Select(clipEvent => clipEvent.Call))
        {
            switch (call.Name)
            {
                case "EnableWeapon":
                    Assert.False(isWeaponOn);
                    isWeaponOn = true;
                    canHit = true;
                    break;
                case "DisableWeapon":
                    Assert.True(isWeaponOn);
                    isWeaponOn = false;
                    break;
                case "CheckSkillBreak":
                    Assert.False(isWeaponOn);
                    break;
                default:
                    canHit |= call.ToString().Contains("/shot_");
                    break;
            }
        }

        Assert.False(isWeaponOn);
        Assert.True(canHit);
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
}
