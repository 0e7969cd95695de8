namespace Orvane.Art.Monsters;

internal sealed class Wisp() : Monster("wisp", WispBones(), shadowRadius: 0.4f)
{
    private const int Shards = 3;

    private static readonly Paint Core = Paint.Glowing(rgb: 0x8CD4F4, glow: 0.12f);
    private static readonly Paint Frost = Paint.Glowing(rgb: 0x1C7CD8, glow: 0.2f);
    private static readonly Paint Deep = Paint.Glowing(rgb: 0x3430B8, glow: 0.3f);
    private static readonly Paint Ice = new(Paint.Rgb(0x74BCF0), Gloss: 0.9f, Glow: 0.08f);
    private static readonly Paint Hollow = 0x101A4A;

    protected override float GaitSeconds => 1;

    protected override int FootstepsPerCycle => 0;

    protected override Pose Stance => Floating(rise: 0, forward: 0, bow: 0, stretch: 1);

    protected override Pose Crouch =>
        Floating(rise: -0.2f, forward: -0.05f, bow: 12, stretch: 0.82f)
            .With(Hands(-0.08f, -0.04f, 0.06f))
            .ScaleEvenly("ring", size: 0.75f);

    protected override Pose Roar =>
        Floating(rise: 0.2f, forward: 0, bow: -16, stretch: 1.2f)
            .With(Hands(0.1f, 0.3f, 0))
            .ScaleEvenly("jaw", size: 1.5f)
            .ScaleEvenly("ring", size: 1.3f);

    protected override Pose Boast =>
        Floating(rise: 0.25f, forward: 0.1f, bow: 8, stretch: 1.2f)
            .With(Hands(0.16f, 0.24f, 0.1f))
            .ScaleEvenly("jaw", size: 1.5f)
            .ScaleEvenly("ring", size: 1.3f);

    protected override CameraAngle BoastCamera =>
        new(FromDegrees: 30, ToDegrees: -14, DegreesFromAbove: -12, VisibleShare: 0.8f);

    protected override Pose Recoiling =>
        Floating(rise: 0.05f, forward: -0.3f, bow: -32, stretch: 0.8f)
            .With(Hands(0.1f, 0.1f, 0.2f))
            .ScaleEvenly("jaw", size: 1.3f);

    protected override Pose Thrown =>
        Floating(rise: 0.1f, forward: -0.35f, bow: -70, stretch: 1.15f)
            .With(Hands(0.15f, 0.2f, 0.1f))
            .Turn("ring", pitch: 30);

    protected override Pose Dead =>
        Floating(rise: -0.88f, forward: -0.35f, bow: -40, stretch: 0.55f)
            .ScaleEvenly("tail_1", size: 0.2f)
            .Turn("ring", pitch: 40);

    protected override Attack[] Attacks =>
        [
            Attack.Shoot("shot_frost"),
            Attack.Shoot("shot_frost"),
            new(Zone.Around(1.8f), HitReaction.Shove, EffectLayers.Shock) { Tint = Tint.Ice },
            new(Zone.Around(2.4f), Reaction: HitReaction.Stun, EffectLayers.Shock, EffectLayers.Spikes)
            {
                Tint = Tint.Ice,
            },
        ];

    protected override Pose BreathingPose(float phase) =>
        Hands(0, 0.04f * Curves.Wave(phase - 0.25f), 0)
            .Move("hips", 0.04f * Curves.Wave(phase + 0.25f), 0.08f * Curves.Wave(phase), 0)
            .Turn("hips", pitch: 0, yaw: 8 * Curves.Wave(phase), roll: 5 * Curves.Wave(phase + 0.4f))
            .Turn("ring", pitch: 0, 360 * phase)
            .ScaleEvenly("jaw", 1 + 0.12f * Curves.Wave(phase * 2)) + Flicker(phase * 4);

    protected override Pose GaitPose(float phase, float distance) =>
        Floating(rise: 0.06f * Curves.Wave(phase * 2), forward: 0, bow: 20, stretch: 1)
            .With(Hands(0, 0, -0.22f))
            .Turn("ring", pitch: 0, 360 * phase)
            .Move("root", 0.12f * Curves.Wave(phase), 0, 0)
            .Turn("root", pitch: 0, yaw: 0, roll: 10 * Curves.Wave(phase)) + Flicker(phase * 3);

    protected override Motion[] AttackMotions() =>
        [Spit(), Throw(), Flare("skill", durationFactor: 1), Flare("skill_1", durationFactor: 1.4f)];

    protected override Motion Die()
    {
        var gone = Stance
            .ScaleEvenly("chest", size: 0.01f)
            .ScaleEvenly("ring", size: 1.4f)
            .Turn("ring", pitch: 0, yaw: 100);
        return new Motion("die", Stance)
            .Keyframe(0.08f, Recoiling, Ease.Out)
            .Keyframe(0.24f, Crouch)
            .Keyframe(0.44f, Roar.ScaleEvenly("chest", size: 1.4f), Ease.In)
            .ShowEffect(0.44f, "fx_hit_ice")
            .Keyframe(0.54f, gone, Ease.Out)
            .Keyframe(0.95f, gone.Move("ring", 0, -0.86f, 0).Turn("ring", pitch: 0, yaw: 150), Ease.In);
    }

    protected override void ModelBody()
    {
        With(Frost, "head").Ball(centre: new(0, 116, 0), radii: new(28, 27, 26), sides: 16, bands: 9);
        Spray(Core, new(0, 113, 24), new(32, 30, 26));
        AttachTo("head", Face);
        With(Frost);
        AlongBones(["head", "flame_1", "flame_2"], softness: 12, () =>
            Body.Tube(
                [
                    RoundSection(new(0, 126, -2), radius: 23),
                    RoundSection(new(0, 143, -4), radius: 18),
                    RoundSection(new(0, 157, -11), radius: 11),
                    RoundSection(new(0, 170, -11), radius: 6, Deep),
                    RoundSection(new(0, 186, -2), radius: 0, Deep),
                ],
                sides: 10,
                capFirst: false
            )
        );
        AlongBones(["head", "tail_1", "tail_2"], softness: 12, () =>
            Body.Tube(
                rings:
                [
                    RoundSection(new(0, 104, -3), radius: 20),
                    RoundSection(new(0, 86, -7), radius: 14),
                    RoundSection(new(0, 70, -17), radius: 9, Deep),
                    RoundSection(new(0, 61, -32), radius: 5, Deep),
                    RoundSection(new(0, 66, -50), radius: 0, Deep),
                ],
                sides: 10,
                front: Vector3.UnitX,
                capFirst: false
            )
        );
        BothSides(FlamesAndHand);
        for (int shard = 0; shard < Shards; shard++)
        {
            var turn = Turns.Euler(0, 60 + shard * 360f / Shards);
            var place = JointPosition("ring") + Vector3.Transform(Vector3.UnitZ * 56, turn);
            WithFacets(() =>
                With(Ice, "ring")
                    .Ball(
                        place,
                        radii: new(7, 16, 7),
                        sides: 4,
                        bands: 2,
                        turn: turn * Turns.Euler(pitch: 15, yaw: 0, roll: 35)
                    )
            );
        }
    }

    private static Skeleton WispBones() =>
        new Skeleton { Pivot = new(0, 1.15f, 0) }
            .AddJoint("hips", "root", new(0, 114, 0))
            .AddJoint("chest", "hips", new(0, 115, 0))
            .AddJoint("head", "chest", new(0, 116, 0))
            .AddJoint("jaw", "head", new(0, 105, 24))
            .AddJoint("weapon", "head", new(0, 110, 28))
            .AddJoint("hand_r", "chest", new(38, 102, 16))
            .AddJoint("ring", "hips", new(0, 100, 0))
            .AddDanglingBones(
                "flame",
                parent: "head",
                stiffness: 110,
                weight: 0,
                new(0, 138, -3),
                new(0, 158, -11),
                new(0, 186, -2)
            )
            .AddDanglingBones(
                "tail",
                parent: "head",
                stiffness: 60,
                weight: 0,
                new(0, 94, -4),
                new(0, 70, -17),
                new(0, 66, -50)
            )
            .AddDocks(195);

    /// <summary>
    /// "rise" and "forward" are in metres, and "bow" is in degrees. "stretch" multiplies the height of the body.
    /// </summary>
    private static Pose Floating(float rise, float forward, float bow, float stretch) =>
        Pose
            .Rest.Move("hips", 0, rise, forward)
            .Turn("hips", bow)
            .Scale("chest", 1 / MathF.Sqrt(stretch), stretch, 1 / MathF.Sqrt(stretch));

    private static Pose Hands(float x, float y, float z) => Pose.Rest.BothSides(side => side.Move("hand_r", x, y, z));

    private static Pose Flicker(float phase) =>
        Pose
            .Rest.Scale("flame_1", 1, 1 + 0.12f * Curves.Wave(phase), 1)
            .Turn("flame_2", pitch: 0, yaw: 0, roll: 20 * Curves.Wave(phase + 0.3f));

    private Motion Spit() =>
        new Motion("attack", Stance)
            .Keyframe(
                0.5f,
                Floating(rise: 0.16f, forward: -0.25f, bow: -22, stretch: 1)
                    .ScaleEvenly("chest", size: 1.28f)
                    .ScaleEvenly("jaw", size: 0.4f)
                    .With(Hands(0.06f, 0.12f, -0.1f))
                    .Turn("ring", pitch: 0, yaw: 90)
            )
            .Keyframe(
                0.62f,
                Floating(rise: -0.02f, forward: 0.35f, bow: 16, stretch: 0.8f)
                    .ScaleEvenly("jaw", size: 1.7f)
                    .With(Hands(0, 0, -0.3f))
                    .Turn("ring", pitch: 0, yaw: 200),
                Ease.In
            )
            .Keyframe(
                0.82f,
                Floating(rise: 0.06f, forward: -0.14f, bow: -8, stretch: 1.12f).Turn("ring", pitch: 0, yaw: 310),
                Ease.Out
            )
            .Keyframe(1.15f, Stance.Turn("ring", pitch: 0, yaw: 360))
            .HitWindow(from: 0.6f, to: 0.7f);

    private Motion Throw() =>
        new Motion("attack_1", Stance)
            .Keyframe(
                0.42f,
                Stance
                    .Turn("hips", pitch: -14, yaw: 50)
                    .Move("hand_r", 0.05f, 0.45f, -0.2f)
                    .ScaleEvenly("hand_r", size: 1.7f)
            )
            .Keyframe(
                0.55f,
                Floating(rise: -0.05f, forward: 0.25f, bow: 0, stretch: 0.9f)
                    .Turn("hips", pitch: 16, yaw: -35)
                    .Move("hand_r", 0, 0.15f, 0.45f)
                    .ScaleEvenly("hand_r", size: 1.7f)
                    .ScaleEvenly("jaw", size: 1.4f),
                Ease.In
            )
            .Keyframe(
                0.75f,
                Floating(rise: -0.08f, forward: 0.2f, bow: 0, stretch: 1)
                    .Turn("hips", pitch: 18, yaw: -55)
                    .Move("hand_r", -0.15f, -0.1f, 0.3f)
                    .ScaleEvenly("hand_r", size: 0.6f),
                Ease.Out
            )
            .Keyframe(1.1f, Stance)
            .HitWindow(from: 0.53f, to: 0.63f);

    private Motion Flare(string clip, float durationFactor) =>
        new Motion(clip, Stance)
            .ShowEffect(0.1f, "fx_cast_ice")
            .Keyframe(0.6f * durationFactor, Crouch.Turn("ring", pitch: 0, yaw: -90))
            .Keyframe(
                0.75f * durationFactor,
                Roar.ScaleEvenly("ring", size: 2).Turn("ring", pitch: 0, yaw: 90),
                Ease.In
            )
            .Keyframe(
                1.1f * durationFactor,
                Roar.ScaleEvenly("ring", size: 2.4f).Turn("ring", pitch: 0, yaw: 600),
                Ease.Linear
            )
            .Keyframe(1.5f * durationFactor, Stance.Turn("ring", pitch: 0, yaw: 720), Ease.Out)
            .HitWindow(0.7f * durationFactor, 1.1f * durationFactor);

    private void Face()
    {
        BothSides(() =>
        {
            FlatMark(Hollow, (3.4f, 2), (5.4f, -3), (11, -4.6f), (16.6f, -1), (18.6f, 5), (17.6f, 11), (10.5f, 6.6f));
            With(Paint.Glowing(0xFFFFFF))
                .Ball(FrontPoint(10.6f, 0.8f), radii: new(2.8f, 3.4f, 1.4f), sides: 6, bands: 3);
        });
        // The mouth has its own bone, so that attacks can enlarge it.
        Body.Binding = Bones["jaw"];
        BothSides(() =>
        {
            FlatMark(Hollow, (0, -15), (3, -17), (3.4f, -11.6f), (0, -9));
            FlatMark(Hollow, (3, -17), (6.4f, -13.4f), (6.6f, -8.6f), (3.4f, -11.6f));
            FlatMark(Hollow, (6.4f, -13.4f), (9.4f, -14), (13, -7.6f), (9.2f, -10.2f), (6.6f, -8.6f));
        });
    }

    private void FlamesAndHand()
    {
        With(Frost, "head")
            .Spike(
                root: new(17, 124, 0),
                bend: new(36, 134, -2),
                tip: new(29, 162, -8),
                width: 11,
                thickness: 11,
                tipPaint: Deep,
                steps: 5,
                sides: 7
            );
        Body.Spike(
            root: new(10, 118, -16),
            bend: new(20, 124, -36),
            tip: new(14, 148, -38),
            width: 10,
            thickness: 10,
            tipPaint: Deep,
            sides: 5
        );
        AttachTo("hand_r", () =>
        {
            With(Core).Ball(Vector3.Zero, radii: new(7.5f), sides: 6, bands: 4);
            With(Frost)
                .Spike(
                    root: new(0, 2, -1),
                    bend: new(4, 8, -8),
                    tip: new(3, 20, -9),
                    width: 6.5f,
                    thickness: 6.5f,
                    tipPaint: Deep,
                    sides: 5
                );
            for (int finger = -1; finger <= 1; finger++)
            {
                With(Core)
                    .Spike(
                        root: new(finger * 4, 0, 4),
                        bend: new(finger * 6, 2, 13),
                        tip: new(finger * 6, -7, 15),
                        width: 2.6f,
                        thickness: 2.6f,
                        steps: 2,
                        sides: 3
                    );
            }
        });
    }
}
