using System.Text.RegularExpressions;
using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>Plays every clip and every state of every generated figure as the game does.</summary>
public sealed class FigureMotionTests
{
    private const float Frame = 1 / 60f;
    private static readonly int AnimState = NameHash.Of("m_iAnimState");

    public static TheoryData<string> Names => FigureTests.Names;

    public static TheoryData<string> Chiefs => [.. Enumerable.Range(1, 24).Select(chapter => $"chief_{chapter}")];

    [Theory]
    [MemberData(nameof(Names))]
    public void Nothing_sinks_into_the_ground(string name)
    {
        // The fall clip is left out, because the figure falls over an edge.
        Assert.Equal("", Sunk(FigureTests.Read(name), FigureTests.LooksOf(name), "^(?!fall$)"));
    }

    [Theory]
    [MemberData(nameof(Chiefs))]
    public void The_armour_of_a_boss_fits_the_animation_clips_of_its_kind(string name)
    {
        var (kind, look) = (FigureTests.Read(FigureTests.KindOf(name)), FigureTests.Read(name).Meshes.Single());

        Assert.InRange(FigureTests.Triangles(look), 1, 3999);
        Assert.Empty(look.BoneNames.Except(kind.Nodes.Select(node => node.Name)));
        Assert.Equal("", Sunk(kind, [look], "^(idle|move|dash|attack|skill|emote)"));
    }

    /// <summary>Returns the names of the matching clips in which a part of the figure sinks into the ground.</summary>
    private static string Sunk(Model model, Mesh[] looks, string clips)
    {
        var skins = looks.Select(mesh => Skin(model, mesh)).ToList();
        float Lowest(Matrix4x4[] frames) => skins.Min(skin => skin(frames).Min(corner => corner.Y));

        // Some monsters emerge from the ground in the first half of their spawn clip.
        var depths = model
            .Clips.Where(clip => Regex.IsMatch(clip.Name, clips))
            .Select(clip =>
                (
                    clip.Name,
                    Depth: -Moments(clip, Frame * 2)
                        .Where(time => clip.Name != "spawn" || time > clip.Length / 2)
                        .Min(time => Lowest(Frames(model, clip, time)))
                )
            );
        return string.Join(", ", depths.Where(clip => clip.Depth > 0.07f));
    }

    /// <summary>
    /// Returns a function that computes the position of each corner of a mesh from the matrices of its bones.
    /// </summary>
    private static Func<Matrix4x4[], Vector3[]> Skin(Model model, Mesh mesh)
    {
        var corners = Corners(mesh);
        int[] nodes = Array.ConvertAll(mesh.BoneNames, bone => Array.FindIndex(model.Nodes, node => node.Name == bone));
        return frames =>
        {
            var moves = mesh.BindPoses.Zip(nodes, (bind, node) => bind * frames[node]).ToArray();
            return Array.ConvertAll(corners, corner =>
                Vector3.Transform(corner.Position, moves[corner.Bones.X]) * corner.Weights.X / 255
                + Vector3.Transform(corner.Position, moves[corner.Bones.Y]) * corner.Weights.Y / 255
            );
        };
    }

    private static Vertex[] Corners(Mesh mesh) =>
        [.. mesh.Chunks.SelectMany(chunk => chunk.Levels[0].Vertices).DistinctBy(corner => corner.Position)];

    [Theory]
    [InlineData("move")]
    [InlineData("dash")]
    public void The_hem_of_a_robe_swings_with_each_leg(string gait)
    {
        var model = FigureTests.Read("blade");
        var (clip, robe) = (model.FindClip(gait)!, FigureTests.LooksOf("blade").Single(mesh => mesh.Name == "armor_1"));
        var (skin, corners) = (Skin(model, robe), Corners(robe));
        int right = Array.FindIndex(model.Nodes, node => node.Name == "foot_r");
        int left = Array.FindIndex(model.Nodes, node => node.Name == "foot_l");
        float side = MathF.Sign(Frames(model, model.FindClip("idle")!, 0)[right].Translation.X);

        float HemOf(Vector3[] posed, float way) =>
            posed
                .Zip(corners, (now, corner) => (Now: now, corner.Position))
                .Where(corner => corner.Position is { Y: < 0.45f, Z: > 0.05f } && corner.Position.X * way > 0.05f)
                .Average(corner => corner.Now.Z);
        var strides = Moments(clip, Frame)
            .Select(time => Frames(model, clip, time))
            .Select(frames => (frames, Posed: skin(frames)))
            .Select(now =>
                (
                    Feet: now.frames[right].Translation.Z - now.frames[left].Translation.Z,
                    Hem: HemOf(now.Posed, side) - HemOf(now.Posed, -side)
                )
            )
            .ToList();

        Assert.InRange(strides.MaxBy(stride => stride.Feet).Hem, 0.1f, 0.6f);
        Assert.InRange(strides.MinBy(stride => stride.Feet).Hem, -0.6f, -0.1f);
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void No_bone_flips_within_a_frame(string name)
    {
        var model = FigureTests.Read(name);

        var flips = model.Clips.SelectMany(clip =>
        {
            var turns = Moments(clip, Frame).Select(time => Turns(model, clip, time)).ToList();
            return model.Nodes.Select(
                (node, i) =>
                    (
                        Clip: clip.Name,
                        Bone: node.Name,
                        Degrees: turns.Zip(turns.Skip(1), (before, after) => DegreesBetween(before[i], after[i])).Max()
                    )
            );
        });
        Assert.Equal("", string.Join(", ", flips.Where(flip => flip.Degrees > 55)));
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void Every_animation_state_leads_to_the_state_that_the_game_expects(string name)
    {
        (int[] Asked, int End)[] courses =
        [
            ([0, 10, 50, 100, 200, 210, 220, 300, 301, 305, 306, 310, 500], 0),
            ([110, 130, 150], 110),
            ([120, 140, 160], 120),
            ([400, 405, 410], 410),
        ];
        using var client = OpenContent();

        Assert.All(courses.SelectMany(course => course.Asked.Select(asked => (Asked: asked, course.End))), course =>
        {
            var animator = Play(client, name, course.Asked, seconds: 5);
            Assert.Equal(NameHash.Of($"{course.End}"), animator.CurrentTag);
            animator.Owner.DestroyNow();
        });
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void A_unit_that_is_dead_from_the_start_lies_in_the_same_pose_as_after_dying(string name)
    {
        using var client = OpenContent();
        Vector3 Head(int state) => Play(client, name, state, seconds: 3).Owner.FindDescendant("head")!.Position;

        Assert.InRange(Vector3.Distance(Head(400), Head(410)), 0, 0.05f);
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void Every_sound_used_by_a_clip_exists(string name)
    {
        using var client = OpenContent();
        var sounds = FigureTests
            .Read(name)
            .Clips.SelectMany(clip => clip.Events)
            .Where(each => each.Call.Name == "PlaySound")
            .Select(each => Regex.Match(each.Call.ToString(), "'(.*)'").Groups[1].Value);

        Assert.DoesNotContain(sounds, sound => !Assets.Find<SoundClip>(sound).Exists());
    }

    [Theory]
    [InlineData("goblin", 200, 5, "goblin_attack swing_2")]
    [InlineData("goblin", 200, 40, "")]
    [InlineData("wolf", 300, 5, "wolf_hurt")]
    [InlineData("lich", 400, 5, "lich_die")]
    [InlineData("ogre", 1, 5, "step_heavy step_heavy")]
    public void Animation_sounds_are_heard_only_nearby(string name, int state, float distance, string sounds)
    {
        using var client = OpenContent();
        var ears = new Ears();
        Sounds.Output = ears;
        new SceneObject("listener") { Position = Vector3.UnitZ * distance }.Add<SoundListener>();

        Play(client, name, state, seconds: 0.8f);

        Assert.Equal(sounds, string.Join(' ', ears.Heard.Select(clip => Path.GetFileName(clip.Path))));
    }

    private static TestClient OpenContent()
    {
        // Layouts find their components only in assemblies that are loaded.
        GC.KeepAlive(typeof(Game.KQ_MonsterCtrl));
        var client = new TestClient();
        Bundle.Open(Path.Combine(Repository.BuiltContent, "builtin"));
        Bundle.Open(Path.Combine(Repository.BuiltContent, "Assets", "base"));
        foreach (string bundle in (string[])["default", "sound", "fx", "ui", "atlas"])
            Bundle.Open(Path.Combine(Repository.BuiltContent, "Assets", bundle));
        return client;
    }

    private static Animator Play(TestClient client, string name, int state, float seconds)
    {
        var animator = Assets.Find<SceneObject>($"Prefabs/Units/{name}")!.Clone().Get<Animator>()!;
        animator.SetInt(AnimState, state);
        animator.SetInt(NameHash.Of("m_iMoveState"), state == 1 ? 1 : 0);
        client.Step();
        Assert.Equal(NameHash.Of($"{state}"), animator.IsFading ? animator.NextTag : animator.CurrentTag);
        animator.SetInt(AnimState, -1);
        client.Step((int)(seconds / TestClient.FrameSeconds));
        return animator;
    }

    private static IEnumerable<float> Moments(Clip clip, float apart) =>
        Enumerable.Range(0, (int)(clip.Length / apart) + 2).Select(step => Math.Min(step * apart, clip.Length));

    private static Matrix4x4[] Frames(Model model, Clip clip, float time) =>
        Composed(model, clip, time, own => own.ToMatrix(), (own, above) => own * above);

    private static Quaternion[] Turns(Model model, Clip clip, float time) =>
        Composed(model, clip, time, own => own.Rotation, (own, above) => above * own);

    private static T[] Composed<T>(
        Model model,
        Clip clip,
        float time,
        Func<LocalTransform, T> read,
        Func<T, T, T> below
    )
    {
        var pose = Array.ConvertAll(model.Nodes, node => node.Rest);
        clip.Sample(time, pose);
        var all = new T[pose.Length];
        foreach (var (i, node) in model.Nodes.Index())
            all[i] = node.Parent < 0 ? read(pose[i]) : below(read(pose[i]), all[node.Parent]);
        return all;
    }

    private static float DegreesBetween(Quaternion one, Quaternion other) =>
        float.RadiansToDegrees(2 * MathF.Acos(Math.Min(1, Math.Abs(Quaternion.Dot(one, other)))));
}
