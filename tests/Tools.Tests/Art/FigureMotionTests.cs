using System.Text.RegularExpressions;
using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>Plays every clip and every animation state of every generated figure as the game does.</summary>
public sealed class FigureMotionTests
{
    private const float FrameSeconds = 1 / 60f;

    // Animation states of the graph content/animators/unit.xml.
    private const int Idle = 0;
    private const int Move = 1;
    private const int Dodge = 10;
    private const int Emote = 50;
    private const int Spawn = 100;
    private const int StandInMenu = 110;
    private const int SitInMenu = 120;
    private const int WalkToFront = 130;
    private const int WalkToSeat = 140;
    private const int StandingMenuAction = 150;
    private const int SittingMenuAction = 160;
    private const int Attack = 200;
    private const int Grab = 210;
    private const int Skill = 220;
    private const int Hit = 300;
    private const int DoHit = 301;
    private const int PowerHit = 305;
    private const int DoPowerHit = 306;
    private const int Grabbed = 310;
    private const int Die = 400;
    private const int Fall = 405;
    private const int Dead = 410;
    private const int Cancel = 500;

    public static TheoryData<string> Names => FigureTests.Names;

    /// <summary>The names of the campaign's bosses. Each is an armour for another figure.</summary>
    public static TheoryData<string> Bosses => [.. Enumerable.Range(1, 24).Select(chapter => $"chief_{chapter}")];

    /// <summary>A few centimetres are allowed, because nobody sees them.</summary>
    [Theory]
    [MemberData(nameof(Names))]
    public void No_part_of_a_figure_sinks_into_the_ground(string name)
    {
        // In the clip "fall", the figure falls over an edge.
        var clips = FigureTests.Read(name).Clips.Where(clip => clip.Name != "fall");

        AssertAboveGround(FigureTests.Read(name), FigureTests.ReadAllMeshes(name), clips);
    }

    /// <summary>Otherwise, a fight would be too slow.</summary>
    [Theory]
    [MemberData(nameof(Bosses))]
    public void The_armour_of_a_boss_has_fewer_than_4000_triangles(string name)
    {
        var armour = FigureTests.Read(name).Meshes.Single();

        Assert.InRange(FigureTests.CountTriangles(armour), 1, 3999);
    }

    /// <summary>A boss is only an armour. Another figure wears it, and moves it with its bones.</summary>
    [Theory]
    [MemberData(nameof(Bosses))]
    public void The_armour_of_a_boss_uses_only_bones_of_the_figure_that_wears_it(string name)
    {
        var armour = FigureTests.Read(name).Meshes.Single();
        var wearer = FigureTests.Read(FigureTests.FindSkeletonOwner(name));
        var bonesOfWearer = wearer.Nodes.Select(node => node.Name);

        Assert.All(armour.BoneNames, bone => Assert.Contains(bone, bonesOfWearer));
    }

    /// <summary>While a boss is hit or dies, its armour may touch the ground.</summary>
    [Theory]
    [MemberData(nameof(Bosses))]
    public void The_armour_of_a_boss_stays_above_the_ground_while_the_boss_stands_moves_or_attacks(string name)
    {
        var armour = FigureTests.Read(name).Meshes.Single();
        var wearer = FigureTests.Read(FigureTests.FindSkeletonOwner(name));

        AssertAboveGround(wearer, [armour], wearer.Clips.Where(IsUpright));
    }

    /// <summary>Otherwise, the legs would come through the robe.</summary>
    [Theory]
    [InlineData("move")]
    [InlineData("dash")]
    public void Each_side_of_a_robe_swings_forward_with_the_leg_below_it(string clipName)
    {
        var moments = MeasureFeetAndRobe(clipName);

        // When the right foot is in front, the right side of the robe is 10 to 60 cm in front of the left one.
        var rightFootInFront = moments.MaxBy(moment => moment.LeadOfRightFoot);
        Assert.InRange(rightFootInFront.LeadOfRightSide, 0.1f, 0.6f);

        // When the left foot is in front, the right side of the robe is just as far behind.
        var leftFootInFront = moments.MinBy(moment => moment.LeadOfRightFoot);
        Assert.InRange(leftFootInFront.LeadOfRightSide, -0.6f, -0.1f);
    }

    /// <summary>A faster turn would look like a mistake.</summary>
    [Theory]
    [MemberData(nameof(Names))]
    public void No_bone_turns_more_than_55_degrees_within_a_frame(string name)
    {
        var model = FigureTests.Read(name);
        foreach (var clip in model.Clips)
        {
            var turn = FindFastestTurn(model, clip);
            Assert.True(
                turn.Degrees <= 55,
                $"{turn.Bone} turns {turn.Degrees} degrees at {turn.Time} s of {clip.Name}."
            );
        }
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void After_each_action_a_figure_stands_still_unless_it_is_dead_or_in_a_menu(string name)
    {
        using var client = OpenContent();

        int[] movements = [Idle, Dodge, Emote, Spawn, Cancel];
        int[] attacks = [Attack, Grab, Skill];
        int[] hits = [Hit, DoHit, PowerHit, DoPowerHit, Grabbed];
        AssertEndsIn(Idle, after: [.. movements, .. attacks, .. hits]);

        AssertEndsIn(Dead, after: [Die, Fall, Dead]);

        // In the menu of heroes, the selected one stands at the front, and the others sit.
        AssertEndsIn(StandInMenu, after: [StandInMenu, WalkToFront, StandingMenuAction]);
        AssertEndsIn(SitInMenu, after: [SitInMenu, WalkToSeat, SittingMenuAction]);

        void AssertEndsIn(int finalState, int[] after) => Assert.All(after, state =>
            {
                var animator = Play(client, name, state, seconds: 5);
                Assert.Equal(TagOf(finalState), animator.CurrentTag);
                animator.Owner.DestroyNow();
            });
    }

    /// <summary>
    /// Players who join a fight late have not seen how a unit died. For them, it is dead from the start.
    /// </summary>
    [Theory]
    [MemberData(nameof(Names))]
    public void A_unit_that_is_dead_from_the_start_lies_in_the_same_pose_as_one_that_has_died(string name)
    {
        using var client = OpenContent();

        // It is enough to compare where the heads are.
        var headAfterDeath = FindHeadAfter(Die);
        var headOfDeadUnit = FindHeadAfter(Dead);
        Near.Equal(headAfterDeath, headOfDeadUnit, within: 0.05f);

        Vector3 FindHeadAfter(int state) =>
            Play(client, name, state, seconds: 3).Owner.FindDescendant("head")!.Position;
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void Every_sound_used_by_a_clip_exists(string name)
    {
        using var client = OpenContent();

        foreach (string sound in FigureTests.Read(name).Clips.SelectMany(FindNamesOfSounds))
            Assert.True(Assets.Find<SoundClip>(sound).Exists(), $"There is no sound {sound}.");
    }

    /// <summary>The figure is 5 metres away from the player, who listens for 0.8 seconds.</summary>
    [Theory]
    [InlineData("goblin", Attack, "goblin_attack swing_2")]
    [InlineData("wolf", Hit, "wolf_hurt")]
    [InlineData("lich", Die, "lich_die")]
    [InlineData("ogre", Move, "step_heavy step_heavy")] // The ogre takes two steps.
    public void Animations_of_near_figures_can_be_heard(string name, int state, string expectedSounds) =>
        Assert.Equal(expectedSounds, PlayAndListen(name, state, distance: 5));

    /// <summary>The player is 40 metres away.</summary>
    [Fact]
    public void Animations_of_distant_figures_are_silent() =>
        Assert.Equal("", PlayAndListen("goblin", Attack, distance: 40));

    /// <summary>True if the figure is neither hit nor dying in this clip.</summary>
    private static bool IsUpright(Clip clip) => Regex.IsMatch(clip.Name, "^(idle|move|dash|attack|skill|emote)");

    /// <summary>Returns the names of all sounds that a clip plays.</summary>
    private static IEnumerable<string> FindNamesOfSounds(Clip clip) =>
        clip
            .Events.Select(clipEvent => clipEvent.Call)
            .Where(call => call.Name == "PlaySound")
            // The name of the sound is between quotes.
            .Select(call => Regex.Match(call.ToString(), "'(.*)'").Groups[1].Value);

    /// <summary>
    /// Returns for each frame of a clip how far the right foot is in front of the left one, and the same for the two
    /// sides of the robe.
    /// </summary>
    private static List<(float LeadOfRightFoot, float LeadOfRightSide)> MeasureFeetAndRobe(string clipName)
    {
        var model = FigureTests.Read("blade");
        var clip = model.FindClip(clipName)!;
        var robe = new SkinnedMesh(model, FigureTests.ReadAllMeshes("blade").Single(mesh => mesh.Name == "armor_1"));
        int rightFoot = Array.FindIndex(model.Nodes, node => node.Name == "foot_r");
        int leftFoot = Array.FindIndex(model.Nodes, node => node.Name == "foot_l");
        var restingBones = BoneMatrices(model, model.FindClip("idle")!, time: 0);
        float rightSide = MathF.Sign(restingBones[rightFoot].Translation.X);

        var moments = new List<(float LeadOfRightFoot, float LeadOfRightSide)>();
        foreach (float time in TimesIn(clip, FrameSeconds))
        {
            var bones = BoneMatrices(model, clip, time);
            var positions = robe.FindPositions(bones);
            float leadOfRightFoot = bones[rightFoot].Translation.Z - bones[leftFoot].Translation.Z;
            float leadOfRightSide = FindHem(positions, rightSide) - FindHem(positions, -rightSide);
            moments.Add((leadOfRightFoot, leadOfRightSide));
        }

        return moments;

        // Returns how far the lower front edge of the robe is in front of the figure, on one side.
        float FindHem(Vector3[] positions, float side)
        {
            var restingPositions = robe.Vertices.Select(vertex => vertex.Position);
            return positions
                .Zip(restingPositions)
                .Where(vertex => vertex.Second is { Y: < 0.45f, Z: > 0.05f } && vertex.Second.X * side > 0.05f)
                .Average(vertex => vertex.First.Z);
        }
    }

    /// <summary>Returns which bone turns most from one frame to the next, and when.</summary>
    private static (float Degrees, string Bone, float Time) FindFastestTurn(Model model, Clip clip)
    {
        var fastest = (Degrees: 0f, Bone: "", Time: 0f);
        Quaternion[]? previous = null;
        foreach (float time in TimesIn(clip, FrameSeconds))
        {
            var rotations = BoneRotations(model, clip, time);
            for (int bone = 0; bone < rotations.Length && previous != null; bone++)
            {
                float degrees = DegreesBetween(previous[bone], rotations[bone]);
                if (degrees > fastest.Degrees)
                    fastest = (degrees, model.Nodes[bone].Name, time);
            }

            previous = rotations;
        }

        return fastest;
    }

    private static string PlayAndListen(string name, int state, float distance)
    {
        using var client = OpenContent();
        var ears = new RecordingSpeaker();
        Sounds.Output = ears;
        new SceneObject("listener") { Position = new Vector3(0, 0, distance) }.Add<SoundListener>();

        Play(client, name, state, seconds: 0.8f);

        return string.Join(' ', ears.PlayedSounds.Select(clip => Path.GetFileName(clip.Path)));
    }

    private static TestClient OpenContent()
    {
        // Layouts find their components only in assemblies that are loaded.
        GC.KeepAlive(typeof(Game.KQ_MonsterCtrl));
        var client = new TestClient();
        Bundle.Open(Path.Combine(Repository.BuiltContent, "builtin"));
        foreach (string bundle in (string[])["base", "default", "sound", "fx", "ui", "atlas"])
            Bundle.Open(Path.Combine(Repository.BuiltContent, "Assets", bundle));
        return client;
    }

    /// <summary>Creates a figure, puts it into an animation state, and lets some time pass.</summary>
    private static Animator Play(TestClient client, string name, int state, float seconds)
    {
        const int NoRequest = -1;
        int requestedState = NameHash.Of("m_iAnimState");
        var animator = Assets.Find<SceneObject>($"Prefabs/Units/{name}")!.Clone().Get<Animator>()!;

        animator.SetInt(requestedState, state);
        animator.SetInt(NameHash.Of("m_iMoveState"), state == Move ? 1 : 0);
        client.Step();
        Assert.Equal(TagOf(state), animator.IsFading ? animator.NextTag : animator.CurrentTag);

        animator.SetInt(requestedState, NoRequest);
        client.Step((int)(seconds / TestClient.FrameSeconds));
        return animator;
    }

    /// <summary>Returns the tag that the animation graph gives to a state.</summary>
    private static int TagOf(int state) => NameHash.Of($"{state}");

    private static void AssertAboveGround(Model model, Mesh[] meshes, IEnumerable<Clip> clips)
    {
        const float MaxDepth = 0.07f;
        var skinnedMeshes = meshes.Select(mesh => new SkinnedMesh(model, mesh)).ToList();
        foreach (var clip in clips)
        {
            // Some monsters emerge from the ground in the first half of this clip.
            float firstTime = clip.Name == "spawn" ? clip.Length / 2 : 0;
            foreach (float time in TimesIn(clip, FrameSeconds * 2).Where(time => time >= firstTime))
            {
                var bones = BoneMatrices(model, clip, time);
                float lowest = skinnedMeshes.Min(mesh => mesh.FindPositions(bones).Min(position => position.Y));
                if (lowest < -MaxDepth)
                    Assert.Fail($"The figure is {-lowest} m below the ground at {time} s of {clip.Name}.");
            }
        }
    }

    /// <summary>Returns times from the start to the end of a clip.</summary>
    private static IEnumerable<float> TimesIn(Clip clip, float interval)
    {
        for (float time = 0; time < clip.Length; time += interval)
            yield return time;
        yield return clip.Length;
    }

    /// <summary>Returns the transformation of each bone relative to the figure.</summary>
    private static Matrix4x4[] BoneMatrices(Model model, Clip clip, float time)
    {
        var pose = SamplePose(model, clip, time);
        var matrices = new Matrix4x4[pose.Length];
        foreach (var (i, node) in model.Nodes.Index())
        {
            var parent = node.Parent < 0 ? Matrix4x4.Identity : matrices[node.Parent];
            matrices[i] = pose[i].ToMatrix() * parent;
        }

        return matrices;
    }

    /// <summary>Returns the rotation of each bone relative to the figure.</summary>
    private static Quaternion[] BoneRotations(Model model, Clip clip, float time)
    {
        var pose = SamplePose(model, clip, time);
        var rotations = new Quaternion[pose.Length];
        foreach (var (i, node) in model.Nodes.Index())
        {
            var parent = node.Parent < 0 ? Quaternion.Identity : rotations[node.Parent];
            rotations[i] = parent * pose[i].Rotation;
        }

        return rotations;
    }

    private static LocalTransform[] SamplePose(Model model, Clip clip, float time)
    {
        var pose = Array.ConvertAll(model.Nodes, node => node.Rest);
        clip.Sample(time, pose);
        return pose;
    }

    private static float DegreesBetween(Quaternion one, Quaternion other)
    {
        float cosineOfHalf = Math.Min(1, Math.Abs(Quaternion.Dot(one, other)));
        return float.RadiansToDegrees(2 * MathF.Acos(cosineOfHalf));
    }

    /// <summary>A mesh whose vertices follow the bones of a model.</summary>
    private sealed class SkinnedMesh(Model model, Mesh mesh)
    {
        private readonly int[] bones = Array.ConvertAll(mesh.BoneNames, bone =>
            Array.FindIndex(model.Nodes, node => node.Name == bone)
        );

        /// <summary>The vertices at rest. Several at the same position count as one.</summary>
        public Vertex[] Vertices { get; } =
        [.. mesh.Chunks.SelectMany(chunk => chunk.Levels[0].Vertices).DistinctBy(vertex => vertex.Position)];

        /// <summary>Returns where the vertices are in a pose.</summary>
        /// <param name="boneMatrices">The matrices of all bones of the model.</param>
        public Vector3[] FindPositions(Matrix4x4[] boneMatrices)
        {
            var matrices = mesh.BindPoses.Zip(bones, (bindPose, bone) => bindPose * boneMatrices[bone]).ToArray();
            return Array.ConvertAll(Vertices, vertex =>
            {
                // Each vertex follows up to two bones.
                var first = Vector3.Transform(vertex.Position, matrices[vertex.Bones.X]);
                var second = Vector3.Transform(vertex.Position, matrices[vertex.Bones.Y]);
                return first * vertex.Weights.X / 255 + second * vertex.Weights.Y / 255;
            });
        }
    }
}
