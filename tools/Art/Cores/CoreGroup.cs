/*
 * Builds two binary glTF models, a floating crystal with its animations and a still plinth, and
 * hands their bytes to the output. The crystal hangs on two nested nodes: the outer one, "spin",
 * only bobs up and down, while "body" below it carries the mesh and takes the turns and scales.
 * That way the clips for a hit, spawning and dying leave the floating height alone. Turned and
 * CreateShaking supply the rotations of the clips, and PointOnCircle places whatever stands in a
 * ring.
 */
using SharpGLTF.Schema2;

namespace Orvane.Art.Cores;

/// <summary>
/// Generates the crystal that a guild defends in the game mode "plunder", and the plinth below the crystal.
/// </summary>
internal sealed class CoreGroup : ArtGroup
{
    private const float FloatHeight = 2.3f;

    private const float IdleSeconds = 8;
    private const int SmallCrystals = 5;

    private static readonly Paint DarkBlue = new(Paint.Rgb(0x1438A8), Metal: 0, Gloss: 0.9f, Glow: 0.15f);
    private static readonly Paint BrightBlue = new(Paint.Rgb(0x38B8F0), Metal: 0, Gloss: 0.9f, Glow: 0.45f);
    private static readonly Paint Stone = 0x585C70;

    public override string Name => "Cores";

    public override void Generate(ArtOutput output)
    {
        output.Write("models/cores/guild_core.glb", CreateCore());
        output.Write("models/cores/guild_core_plinth.glb", CreatePlinth());
    }

    private static byte[] CreateCore()
    {
        var shape = new Shape { Faceted = true };
        AddCrystal(shape, Vector3.Zero, height: 3.6f, radius: 0.85f);
        for (int i = 0; i < SmallCrystals; i++)
        {
            // Even crystals sit at -0.6 and odd ones at 0.1. As the count is odd, the last and the
            // first are neighbours at the same low height.
            float height = i % 2 * 0.7f - 0.6f;
            var centre = PointOnCircle((float)i / SmallCrystals, radius: 1.3f, height);
            AddCrystal(shape, centre, height: 0.95f, radius: 0.18f);
        }

        var file = new GlbFile();
        var floatingNode = file.AddNode("spin", position: new(0, FloatHeight, 0));
        var body = file.AddNode("body", floatingNode);
        body.Mesh = file.AddMesh("crystal", shape);

        // The game attaches effects and the name plate to these nodes.
        file.AddNode("dock_hit", position: new(0, 1.6f, 0));
        // The big crystal's tip is at 2.3 + 1.8 = 4.1 and bobs up to 4.2, so this node stays just
        // above it. It has no parent here and doesn't bob along.
        file.AddNode("dock_head", position: new(0, 4.3f, 0));
        file.AddNode("dock_feet");

        AddIdleClip(file, floatingNode, body);
        GlbFile.AddRotationKeys(file.AddClip("hit"), body, CreateShaking(seconds: 0.3f, tiltRadians: 0.07f));
        AddSpawnClip(file, body);
        AddDeathClip(file, body);
        return file.ToBytes();
    }

    private static void AddIdleClip(GlbFile file, Node floatingNode, Node body)
    {
        var clip = file.AddClip("idle");
        // 33 keys make 32 steps of a quarter second. Phases 0 and 1 give the same pose, so the
        // clip loops without a jump as long as the sines below run through whole rounds: two bobs
        // and one sway.
        var phases = Enumerable.Range(0, 33).Select(step => step / 32f).ToList();
        GlbFile.AddPositionKeys(clip, floatingNode, phases.Select(phase => (phase * IdleSeconds, PositionAt(phase))));
        GlbFile.AddRotationKeys(clip, body, phases.Select(phase => (phase * IdleSeconds, TurnAt(phase))));

        static Vector3 PositionAt(float phase)
        {
            // Position keys replace the node's own position, so the floating height has to be
            // added again, or the crystal would drop to the ground.
            var rest = new Vector3(0, FloatHeight, 0);
            return rest + new Vector3(0, MathF.Sin(phase * 2 * MathF.Tau) * 0.1f, 0);
        }

        static Quaternion TurnAt(float phase) => Turned(0, tiltRadians: MathF.Sin(phase * MathF.Tau) * 0.04f);
    }

    private static void AddSpawnClip(GlbFile file, Node body)
    {
        var clip = file.AddClip("spawn", (0, "ExecFX(@Prefabs/FX/fx_core_return)"));
        GlbFile.AddScaleKeys(clip, body, [(0, new(0.05f)), (0.7f, new(1.12f)), (1, Vector3.One)]);
        // The turn starts fast and slows down: at half time it is 0.75 of a round. The keys
        // between are needed, because a full turn ends in the pose it began with, and two keys
        // alone would show no motion.
        var times = Enumerable.Range(0, 9).Select(step => step / 8f);
        GlbFile.AddRotationKeys(clip, body, times.Select(time => (time, Turned(1 - MathF.Pow(1 - time, 2)))));
    }

    /// <summary>
    /// Adds the animation of the crystal's destruction. The crystal bursts early in the animation, because the message
    /// about its destruction appears as soon as the animation starts.
    /// </summary>
    private static void AddDeathClip(GlbFile file, Node body)
    {
        const float burstTime = 0.15f;
        var clip = file.AddClip("die", (burstTime, "ExecFX(@Prefabs/FX/fx_core_shatter)"));
        GlbFile.AddRotationKeys(clip, body, CreateShaking(burstTime, tiltRadians: 0.1f));
        // The shaking ends upright at the moment of the burst. The crystal then shrinks to almost
        // nothing within 0.05 seconds, and the last key holds it there until the clip ends.
        GlbFile.AddScaleKeys(
            clip,
            body,
            [(0, Vector3.One), (burstTime, new(1.2f)), (burstTime + 0.05f, new(0.001f)), (1, new(0.001f))]
        );
    }

    private static IEnumerable<(float Time, Quaternion Turn)> CreateShaking(float seconds, float tiltRadians)
    {
        const int steps = 6;
        for (int step = 0; step <= steps; step++)
        {
            // Starting and ending upright lets the shaking join the resting pose. Steps 1 to 5
            // tilt to alternate sides, beginning with the positive one.
            bool isUpright = step is 0 or steps;
            float direction = step % 2 == 0 ? -1 : 1;
            yield return (seconds * step / steps, Turned(0, isUpright ? 0 : direction * tiltRadians));
        }
    }

    private static void AddCrystal(Shape shape, Vector3 centre, float height, float radius)
    {
        // The widest ring lies below the middle, at -0.14 of the height, which gives the crystal a
        // short lower and a long upper point.
        var paintBelowMiddle = Paint.Mix(DarkBlue, BrightBlue, 0.35f);
        shape
            .With(BrightBlue)
            .Tube(
                [
                    new Ring(PointAt(-0.5f), radius: 0.01f) { Paint = DarkBlue },
                    new Ring(PointAt(-0.14f), radius) { Paint = paintBelowMiddle },
                    new Ring(PointAt(0.2f), radius * 0.86f) { Paint = BrightBlue },
                    new Ring(PointAt(0.5f), radius: 0.01f) { Paint = Paint.Glowing(0xC8F4FF, glow: 0.8f) },
                ],
                sides: 6
            );

        Vector3 PointAt(float share) => centre + new Vector3(0, share * height, 0);
    }

    private static byte[] CreatePlinth()
    {
        var shape = new Shape { Faceted = true };

        // Heroes don't step up onto these three flat discs, but walk through them. Higher discs would hide their feet.
        shape.With(Stone * 0.8f).Rod(new(0, -0.1f, 0), new(0, 0.05f, 0), radius: 3.1f, endRadius: 3, sides: 12);
        // Each disc is a little higher and narrower than the one before, 0.05, 0.065 and 0.09, so
        // the glowing one shows only as a thin ring around the stone.
        shape.With(Paint.Glowing(0x38B8F0, glow: 0.6f)).Rod(Vector3.Zero, new(0, 0.065f, 0), radius: 2.5f, sides: 12);
        shape.With(Stone).Rod(Vector3.Zero, new(0, 0.09f, 0), radius: 2.38f, endRadius: 2.34f, sides: 12);

        shape.With(Stone * 0.7f).Rod(Vector3.Zero, new(0, 0.3f, 0), radius: 1.2f, endRadius: 0.95f, sides: 6);
        for (int i = 0; i < 6; i++)
        {
            float turns = i / 6f;
            // The claws are rooted inside the stone block, bend out past it and lean in again
            // towards the crystal.
            shape
                .With(Paint.Metallic(0xB8863C))
                .Spike(
                    root: PointOnCircle(turns, radius: 0.8f, height: 0.2f),
                    bend: PointOnCircle(turns, radius: 1.25f, height: 0.6f),
                    tip: PointOnCircle(turns, radius: 0.85f, height: 1.2f),
                    width: 0.16f,
                    thickness: 0.12f
                );
        }

        var file = new GlbFile();
        file.AddNode("plinth").Mesh = file.AddMesh("plinth", shape);
        return file.ToBytes();
    }

    /// <summary>
    /// Turn 0 lies on +z and a quarter turn on +x.
    /// </summary>
    private static Vector3 PointOnCircle(float turns, float radius, float height) =>
        new(MathF.Sin(turns * MathF.Tau) * radius, height, MathF.Cos(turns * MathF.Tau) * radius);

    private static Quaternion Turned(float turns, float tiltRadians = 0) =>
        Quaternion.CreateFromYawPitchRoll(turns * MathF.Tau, 0, tiltRadians);
}
