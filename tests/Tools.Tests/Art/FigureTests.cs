using System.Text.RegularExpressions;
using System.Xml.Linq;
using Orvane.Art;
using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>Checks every generated figure, as the game imports it, against the rules in content/MODELS.md.</summary>
public sealed class FigureTests
{
    private const string Wardrobe = "_wardrobe";
    private static readonly string Generated = Path.Combine(Repository.Root, "content", "generated");
    private static readonly string Figures = Path.Combine(Generated, "models", "figures");

    /// <summary>
    /// File name suffixes. A file with the name of a figure and one of these suffixes contains only additional meshes
    /// for that figure.
    /// </summary>
    private static readonly string[] Looks = [Wardrobe, "_fire", "_ice", "_thunder", "_poison", "_dark", "_deathless"];

    public static TheoryData<string> Names =>
        [
            .. Directory
                .GetFiles(Figures, "*.glb")
                .Select(file => Path.GetFileNameWithoutExtension(file))
                .Where(name => !name.StartsWith("chief_", StringComparison.Ordinal))
                .Where(name =>
                    !Looks.Any(look =>
                        name.EndsWith(look, StringComparison.Ordinal) && File.Exists(FileOf(name[..^look.Length]))
                    )
                ),
        ];

    [Theory]
    [MemberData(nameof(Names))]
    public void A_figure_meets_the_requirements_for_models(string name)
    {
        var model = Read(name);
        var meshes = LooksOf(name);
        var states = XElement
            .Load(Path.Combine(Repository.Root, "content", "animators", "unit.xml"))
            .Elements("state")
            .Select(state =>
                (
                    Clips: ((string?)state.Attribute("clip") ?? (string)state.Attribute("name")!).Split(' '),
                    Loops: state.Attribute("loop") != null
                )
            )
            .Where(state => state.Clips is not [""])
            .ToList();

        Assert.InRange(meshes.GroupBy(mesh => mesh.Name.Split('_')[0]).Sum(looks => looks.Max(Triangles)), 1, 3999);
        Assert.InRange(model.Nodes.Count(node => node.Mesh < 0), 1, 59);
        Assert.Empty(
            meshes
                .SelectMany(mesh => mesh.BoneNames)
                .Concat(["root", "dock_hit", "dock_head", "dock_feet"])
                .Except(model.Nodes.Select(node => node.Name))
        );
        Assert.Empty(
            states.Where(state => state.Clips.All(clip => model.FindClip(clip) == null)).Select(state => state.Clips[0])
        );
        Assert.Empty(
            states
                .Where(state => state.Loops && model.FindClip(state.Clips[0]) is { } clip && !EndsAsItBegins(clip))
                .Select(state => state.Clips[0])
        );
        Assert.Empty(
            model
                .Clips.Where(clip => Regex.IsMatch(clip.Name, "^(attack|skill|grab$)") && !StrikesInOrder(clip))
                .Where(_ => !name.StartsWith("npc_", StringComparison.Ordinal))
                .Select(clip => clip.Name)
        );
    }

    [Theory]
    [InlineData("burster")]
    [InlineData("saber")]
    [InlineData("blade")]
    public void Every_hero_class_has_a_clip_for_each_animation_of_its_skills(string name)
    {
        string[] wanted =
        [
            "attack_1",
            "attack_2",
            "emote_1",
            "grab",
            "ui",
            "ui_sit",
            "skill",
            .. Enumerable.Range(1, 9).Select(blend => $"skill_{blend}"),
        ];

        Assert.Empty(wanted.Except(Read(name).Clips.Select(clip => clip.Name)));
    }

    [Theory]
    [InlineData("SetActive(true)", null)]
    [InlineData("Travel(1, 2)", null)]
    [InlineData("Travel(1)", "with 1 values")]
    [InlineData("Nobody()", "nothing on its object")]
    [InlineData("Travel(@nowhere, 2)", "no template")]
    public void A_clip_event_that_cannot_run_is_reported(string call, string? finding)
    {
        using var game = new TestClient();
        TestModels.Open(TestModels.Figure(TestModels.Slide("idle", 1, 0, 0, (0.5f, call))));

        var faults = ClipEventCheck.FindMistakes(game.Make("<model src='figure' graph='unit'/>")).ToList();

        Assert.Equal(finding == null ? 0 : 1, faults.Count);
        Assert.All(faults, fault => Assert.Contains(finding!, fault));
    }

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
    public void A_monster_plants_its_feet_firmly_at_its_walking_speed(string name, float speed, string feet)
    {
        const int steps = 100,
            planted = 20;
        var model = Read(name);
        var move = model.FindClip("move")!;

        Assert.All(feet.Split(' '), foot =>
        {
            float ground = PlaceOf(model, foot, null, 0).Y;
            var track = Enumerable
                .Range(0, steps * 2)
                .Select(step => move.Length * step / steps)
                .Select(time => PlaceOf(model, foot, move, time % move.Length) + Vector3.UnitZ * speed * time)
                .ToList();
            Assert.Contains(Enumerable.Range(0, steps), first =>
                track
                    .GetRange(first, planted)
                    .TrueForAll(place => Vector3.Distance(place, track[first] with { Y = ground }) < 0.02f)
            );
        });
    }

    [Theory]
    [InlineData("People")]
    [InlineData("Monsters")]
    public void Generated_figures_are_identical_to_the_built_files_byte_for_byte(string name)
    {
        using var elsewhere = new TempFolder();
        var group = ArtGroup.All().Single(each => each.Name == name);

        group.Generate(new ArtOutput(elsewhere.Path, group));

        string again = Path.Combine(elsewhere.Path, "content", "generated");
        var files = Directory
            .GetFiles(again, "*", SearchOption.AllDirectories)
            .Select(file => Path.GetRelativePath(again, file))
            .ToList();
        Assert.NotEmpty(files);
        Assert.DoesNotContain(files, file =>
            !File.ReadAllBytes(Path.Combine(again, file))
                .SequenceEqual(File.ReadAllBytes(Path.Combine(Generated, file)))
        );
    }

    /// <summary>Returns the name of the figure whose skeleton and clips the given figure uses.</summary>
    internal static string KindOf(string name)
    {
        var template = XElement.Load(Path.Combine(Generated, "templates", "Prefabs", "Units", name + ".xml"));
        return template.Name == "model" ? name : KindOf(Path.GetFileName((string)template.Attribute("template")!));
    }

    internal static int Triangles(Mesh mesh) => mesh.Chunks.Sum(chunk => chunk.Levels[0].Indices.Length) / 3;

    internal static Model Read(string name) => GltfReader.Read(File.ReadAllBytes(FileOf(name)));

    internal static Mesh[] LooksOf(string name) =>
        [
            .. Read(name).Meshes,
            .. Looks.Where(look => File.Exists(FileOf(name + look))).SelectMany(look => Read(name + look).Meshes),
        ];

    private static string FileOf(string name) => Path.Combine(Figures, name + ".glb");

    private static Vector3 PlaceOf(Model model, string bone, Clip? clip, float time)
    {
        var pose = Array.ConvertAll(model.Nodes, node => node.Rest);
        clip?.Sample(time, pose);
        var place = Vector3.Zero;
        for (
            int node = Array.FindIndex(model.Nodes, each => each.Name == bone);
            node >= 0;
            node = model.Nodes[node].Parent
        )
        {
            place = Vector3.Transform(place, pose[node].ToMatrix());
        }
        return place;
    }

    /// <summary>
    /// Returns true if the clip shoots, or switches each weapon on and then off again. No weapon may be on when the
    /// player can cancel the attack.
    /// </summary>
    private static bool StrikesInOrder(Clip clip)
    {
        int armed = 0;
        return clip.Events.Any(each => each.Call.Name == "EnableWeapon" || each.Call.ToString().Contains("/shot_"))
            && clip.Events.All(each =>
                each.Call.Name switch
                {
                    "EnableWeapon" => ++armed == 1,
                    "DisableWeapon" => --armed == 0,
                    "CheckSkillBreak" => armed == 0,
                    _ => true,
                }
            )
            && armed == 0;
    }

    private static bool EndsAsItBegins(Clip clip) =>
        clip.Tracks.All(track =>
            (track.Rotations is [] || Math.Abs(Quaternion.Dot(track.Rotations[0], track.Rotations[^1])) > 0.9999f)
            && (track.Positions is [] || Vector3.Distance(track.Positions[0], track.Positions[^1]) < 0.005f)
        );
}
