/*
 * Defines how the Drake stands, walks, shows off, dies and fights, on the skeleton that DrakeBones
 * lays out. Poses start from BendBody, Rearing or an inherited pose, then turn single joints and
 * set the wings through Wings. Attacks states where each blow lands and what it does, while
 * AttackMotions gives the movement for the same blow, so the two lists must stay in step. Joint
 * positions are in centimetres like the model, but distances in poses and attacks use a unit a
 * hundred times larger.
 */
namespace Orvane.Art.Monsters;

internal sealed partial class Drake() : Beast("drake", DrakeBones(), shadowRadius: 1.8f)
{
    protected override float GaitSeconds => 0.86f;

    protected override float Heaviness => 1.6f;

    protected override float BodyThickness => 0.55f;

    protected override float EntranceHeight => 6;

    protected override Pose Roar =>
        Rearing(30).Turn("head", pitch: -14).OpenJaw(40).With(Wings(up: 14, back: -8, fold: 0));

    protected override Pose Boast =>
        Rearing(24).Turn("head", pitch: 24).OpenJaw(42).With(Wings(up: 24, back: -6, fold: -10));

    protected override CameraAngle BoastCamera => new(FromDegrees: 56, ToDegrees: 26, DegreesFromAbove: -5);

    /// <summary>
    /// The inherited boasts come first and keep their positions. A new one belongs at the end,
    /// since inserting it earlier would shift those after it.
    /// </summary>
    protected override (Pose Pose, CameraAngle Camera)[] NumberedBoasts =>
        [.. base.NumberedBoasts, Starving, BreathingIn, RearingHigh, TakingOff, Bowing, SpreadingWings];

    private (Pose Pose, CameraAngle Camera) Starving =>
        (
            BendBody(sink: 0.3f, forward: 0.12f, bow: 6, neck: 14, look: -24)
                .Turn("head", pitch: -12, yaw: -22, roll: 10)
                .OpenJaw(46)
                .With(Wings(up: 46, back: 10, fold: 0))
                .PlaceFoot("hand_r", 0.1f, 0, 0.4f),
            new(FromDegrees: -30, ToDegrees: -52, DegreesFromAbove: 3)
        );

    private (Pose Pose, CameraAngle Camera) BreathingIn =>
        (
            BendBody(sink: 0.1f, forward: -0.16f, bow: -8, neck: -14, look: -16)
                .Turn("head", pitch: 36, yaw: -30)
                .OpenJaw(24)
                .With(Wings(up: -6, back: 34, fold: 30)),
            new(FromDegrees: -66, ToDegrees: -40, DegreesFromAbove: -4)
        );

    private (Pose Pose, CameraAngle Camera) RearingHigh =>
        (
            Rearing(34)
                .Turn("neck", pitch: 20)
                .Turn("head", pitch: 28)
                .OpenJaw(40)
                .With(Wings(up: 44, back: -20, fold: -16)),
            new(FromDegrees: 20, ToDegrees: -14, DegreesFromAbove: -10)
        );

    private (Pose Pose, CameraAngle Camera) TakingOff =>
        (
            Rearing(16)
                .RaisedBy(0.5f)
                .Turn("head", pitch: 20, yaw: -16)
                .OpenJaw(44)
                .With(Wings(up: -4, back: -14, fold: -20)),
            new(FromDegrees: -46, ToDegrees: -24, DegreesFromAbove: -12)
        );

    private (Pose Pose, CameraAngle Camera) Bowing =>
        (
            BendBody(sink: 0.12f, forward: 0, bow: 4, neck: 14, look: 26)
                .Turn("head", pitch: -4, yaw: 14, roll: 16)
                .OpenJaw(10)
                .With(Wings(up: 30, back: 40, fold: 34))
                .PlaceFoot("hand_l", 0, 0.35f, 0.25f)
                .Aim("hand_l", pitch: 40),
            new(FromDegrees: 40, ToDegrees: 14, DegreesFromAbove: 0)
        );

    private (Pose Pose, CameraAngle Camera) SpreadingWings =>
        (
            Rearing(30).Turn("head", pitch: 12, yaw: 10).OpenJaw(50).With(Wings(up: 16, back: -24, fold: -24)),
            new(FromDegrees: 34, ToDegrees: 8, DegreesFromAbove: -12)
        );

    protected override Pose Recoiling => base.Recoiling.With(Wings(up: 34, back: 10, fold: 10));

    protected override Pose Thrown =>
        Rearing(20)
            .Turn("neck", pitch: -18, yaw: 20)
            .Turn("head", pitch: -20, yaw: 10, roll: 20)
            .OpenJaw(38)
            .With(Wings(up: 25, back: 0, fold: 0));

    /// <summary>
    /// BendBody gets a neck of 0 so that the bend can be set joint by joint. The pitches of 46, 22
    /// and -62 add up to just 6, which lays the neck down but leaves the head nearly level, while
    /// the yaws of 14, 16 and 10 all curl it to the same side.
    /// </summary>
    protected override Pose Dead =>
        BendBody(sink: 0.56f, forward: 0, bow: 2, neck: 0)
            .Turn("neck", pitch: 46, yaw: 14)
            .Turn("throat", pitch: 22, yaw: 16)
            .Turn("head", pitch: -62, yaw: 10, roll: 24)
            .OpenJaw(14)
            .Turn("tail_1", pitch: 8, yaw: 20)
            .Turn("tail_2", pitch: 4, yaw: 25)
            .With(Wings(up: -42, back: 12, fold: 6))
            .BothSides(side =>
                side.PlaceFoot("hand_r", 0.35f, 0, 0.75f)
                    .Aim("hand_r", pitch: 0, yaw: 30)
                    .Swivel("hand_r", degrees: -60)
                    .PlaceFoot("foot_r", 0.45f, 0, -0.3f)
                    .Aim("foot_r", pitch: 0, yaw: 50)
            );

    /// <summary>
    /// In the same order as AttackMotions: bite, claw swipe, spin, fire and grab. The zones suit
    /// those movements, a circle for the spin and a widening cone for the breath.
    /// </summary>
    protected override Attack[] Attacks =>
        [
            BasicAttack(4.3f, roll: 90, HitReaction.Shove),
            BasicAttack(4.3f, roll: 25, HitReaction.Shove),
            new(Zone.Around(4.9f), HitReaction.KnockDown, EffectLayers.Whirl)
            {
                Tint = Tint.Amber,
                HasWarning = true,
                CameraShakeDegrees = 0.8f,
            },
            new(
                Zone.Cone(firstCentre: 2.6f, reach: 8, nearWidth: 2.6f, farWidth: 3.6f),
                HitReaction.KnockDown,
                EffectLayers.Flames
            )
            {
                Tint = Tint.Fire,
                HasWarning = true,
            },
            ThrowDown(3),
        ];

    /// <summary>
    /// Spreads the bend over the long neck. The throat takes half of the neck pitch, and the head
    /// turns back by 80 percent of the whole bend so that it keeps facing ahead. With bow 6 and
    /// neck 14 the throat gets 7 and the head 8 - (6 + 21) * 0.8 = -13.6. With no bend at all, the
    /// head still dips by 8.
    /// </summary>
    protected override Pose BendBody(float sink, float forward, float bow, float neck, float look = 0) =>
        base.BendBody(sink, forward, bow, neck, look)
            .Turn("throat", neck * 0.5f, look * 0.4f)
            .Turn("head", 8 - (bow + neck * 1.5f) * 0.8f, -look * 0.6f)
            .With(Wings(up: 10, back: 22, fold: 22));

    /// <summary>
    /// The fold moves against the lift and 0.15 of a cycle later, so the wingtips trail behind the
    /// wings.
    /// </summary>
    protected override Pose BreathingPose(float phase) =>
        base.BreathingPose(phase)
        + Wings(6 * Curves.Wave(phase), 3 * Curves.Wave(phase), -8 * Curves.Wave(phase - 0.15f));

    protected override Pose GaitPose(float phase, float distance)
    {
        // Keeps each foot on the ground for the same 1.05 of travel whatever the stride: a
        // distance of 2.1 gives a share of 0.5. The distance must be above 1.05, or the share
        // reaches a full cycle and no time is left to lift the foot.
        float share = 1.05f / distance;
        // Hips, chest and neck swing together by -5, 10 and -5, which cancel out, so the shoulders
        // sway while the head keeps its heading. The second tail bone runs 0.2 of a cycle late to
        // send a wave down the tail.
        var spine = Pose
            .Rest.Turn("hips", pitch: 0, yaw: -5 * Curves.Wave(phase + 0.25f), roll: 3 * Curves.Wave(phase))
            .Turn("chest", pitch: 0, 10 * Curves.Wave(phase + 0.25f))
            .Turn("neck", pitch: 0, -5 * Curves.Wave(phase + 0.25f))
            .Turn("tail_1", pitch: 0, 12 * Curves.Wave(phase))
            .Turn("tail_2", pitch: 0, 12 * Curves.Wave(phase - 0.2f));
        float bounce = Curves.Wave(phase * 2 - 0.15f);
        // The body bobs at twice the phase because two pairs of feet land in each cycle. The
        // strides form a trot: right hind with left front, then half a cycle later the other
        // diagonal, with each front foot 0.04 off its partner.
        return (
            BendBody(sink: 0.14f + 0.03f * bounce, forward: 0, bow: 2, neck: 16 + 3 * Curves.Wave(phase * 2 - 0.35f))
            + spine
            + Wings(-6 * Curves.Wave(phase * 2 - 0.3f), back: 6, fold: 0)
        )
            .Stride("foot_r", phase, distance, groundShare: share, lift: 0.26f)
            .Stride("hand_l", phase: phase + 0.04f, distance, groundShare: share, lift: 0.3f)
            .Stride("foot_l", phase: phase + 0.5f, distance, groundShare: share, lift: 0.26f)
            .Stride("hand_r", phase: phase + 0.54f, distance, groundShare: share, lift: 0.3f);
    }

    protected override Motion[] AttackMotions() => [Snap(), Swipe(), Lash(), BreatheFire(), Grab()];

    private static Skeleton DrakeBones()
    {
        // Each joint is added after its parent. The first four tail points match the body rings at
        // z -104, -160, -218 and -272, where the skin blends from one bone to the next, so the two
        // have to be changed together.
        var trunk = new Skeleton { Pivot = new(0, 1.2f, 0) }
            .AddJoint("hips", "root", new(0, 122, -62))
            .AddJoint("chest", "hips", new(0, 128, 0))
            .AddJoint("neck", "chest", new(0, 150, 72))
            .AddJoint("throat", "neck", new(0, 196, 108))
            .AddJoint("head", "throat", new(0, 238, 128))
            .AddJoint("jaw", "head", new(0, 226, 142))
            .AddJoint("weapon", "head", new(0, 228, 200))
            .AddJoint("wing_r", "chest", new(32, 172, 34))
            .AddJoint("wingtip_r", "wing_r", new(142, 262, 44))
            .AddDanglingBones(
                "tail",
                parent: "hips",
                stiffness: 260,
                weight: 0,
                new(0, 120, -100),
                new(0, 102, -160),
                new(0, 82, -218),
                new(0, 74, -272),
                new(0, 92, -350)
            );
        // The weapon joint lies in the mouth, and dock_grab is put at the same spot under the
        // head, so a grabbed victim hangs from the jaws.
        return WithLegs(
                trunk,
                front: [new(46, 116, 48), new(56, 66, 30), new(54, 16, 52)],
                hind: [new(40, 118, -68), new(54, 74, -36), new(54, 36, -80)]
            )
            .AddDocks(320)
            .AddDock("dock_grab", "head", trunk.PositionOf("weapon"));
    }

    /// <summary>
    /// "up" and "back" turn the whole wing, and "fold" only turns its outer half. All three are degrees.
    /// </summary>
    private static Pose Wings(float up, float back, float fold) =>
        Pose.Rest.BothSides(side =>
            side.Turn("wing_r", pitch: 0, yaw: back, roll: up)
                .Turn("wingtip_r", pitch: 0, yaw: fold, roll: -fold * 0.9f)
        );

    private Motion Snap()
    {
        // Both front feet stay on the same spots through the three keyframes that use this, so
        // they don't slide during the bite. The head turns back by slightly more than the neck
        // bends down, which keeps the muzzle forward.
        Pose Down(float neck, float jaw) =>
            BendBody(sink: 0.16f, forward: 0.36f, bow: 6, neck)
                .Turn("head", -neck * 1.05f)
                .OpenJaw(jaw)
                .With(Wings(up: 30, back: 25, fold: 10))
                .PlaceFoot("hand_r", 0, 0, 0.65f)
                .PlaceFoot("hand_l", 0, 0, 0.25f);
        // Draws back for 0.52 seconds, lunges in 0.18 and shuts the jaws by 0.78. The hit window
        // spans the end of the lunge and the closing of the jaws.
        return new Motion("attack", Stance)
            .Keyframe(
                0.52f,
                BendBody(sink: 0.12f, forward: -0.22f, bow: -5, neck: -22)
                    .OpenJaw(24)
                    .With(Wings(up: 0, back: 20, fold: 20))
            )
            .Keyframe(0.7f, Down(neck: 36, jaw: 50), Ease.In)
            .Keyframe(0.78f, Down(neck: 44, jaw: 0), Ease.Out)
            .Keyframe(0.98f, Down(neck: 40, jaw: 0) + Pose.Rest.Turn("head", pitch: 0, yaw: 12, roll: -22))
            .Keyframe(1.5f, Stance)
            .HitWindow(from: 0.65f, to: 0.85f);
    }

    /// <summary>
    /// The right hand goes from high on its own side, x 0.6 and height 1.5, through the front to
    /// low on the far side at x -0.6, and the chest turns from 22 to -20 with it. The hit window
    /// closes just before the hand reaches the ground.
    /// </summary>
    private Motion Swipe() =>
        new Motion("attack_1", Stance)
            .Keyframe(
                0.55f,
                Rearing(24)
                    .Turn("chest", pitch: 0, yaw: 22, roll: 14)
                    .PlaceFoot("hand_r", 0.6f, 1.5f, 0)
                    .Aim("hand_r", pitch: -50)
                    .With(Wings(up: 26, back: 5, fold: 5))
            )
            .Keyframe(
                0.7f,
                BendBody(sink: 0.04f, forward: 0.3f, bow: -10, neck: 6)
                    .PlaceFoot("hand_r", 0, 0.8f, 1.3f)
                    .Aim("hand_r", pitch: -40)
                    .PlaceFoot("hand_l", 0, 0.1f, 0.2f)
                    .OpenJaw(30),
                Ease.In
            )
            .Keyframe(
                0.86f,
                BendBody(sink: 0.2f, forward: 0.34f, bow: 6, neck: 14, look: -20)
                    .Turn("chest", pitch: 0, yaw: -20, roll: -8)
                    .PlaceFoot("hand_r", -0.6f, 0, 0.95f)
                    .PlaceFoot("hand_l", 0, 0, 0.2f),
                Ease.Out
            )
            .Keyframe(1.5f, Stance)
            .HitWindow(from: 0.64f, to: 0.84f);

    private Motion Lash()
    {
        var aloft = BendBody(sink: 0.04f, forward: 0, bow: 0, neck: 14, look: 24)
            .RaisedBy(0.45f)
            .With(Wings(up: -10, back: 0, fold: 0))
            .OpenJaw(24);
        // The root makes one full turn and stays at 360 to the end, since going back to 0 would
        // unwind the spin. At 1.36 the pose loses its height, so the slam effect has to share that
        // time, and the hit window covers just the spin in the air.
        return new Motion("skill", Stance)
            .Keyframe(
                0.65f,
                BendBody(sink: 0.28f, forward: 0, bow: 5, neck: 18, look: -34)
                    .Turn("tail_1", pitch: 0, yaw: -35)
                    .With(Wings(up: 40, back: 15, fold: 10))
            )
            .Keyframe(0.86f, aloft.Turn("root", pitch: 0, yaw: 85), Ease.In)
            .Keyframe(1.22f, aloft.Turn("root", pitch: 0, yaw: 300), Ease.Linear)
            .Keyframe(1.36f, Stance.Turn("root", pitch: 0, yaw: 360), Ease.Linear)
            .ShowEffect(1.36f, "fx_slam")
            .Keyframe(1.54f, Crouch.Turn("root", pitch: 0, yaw: 360), Ease.Out)
            .Keyframe(2.1f, Stance.Turn("root", pitch: 0, yaw: 360))
            .HitWindow(from: 0.85f, to: 1.35f);
    }

    private Motion BreatheFire()
    {
        Pose Blowing(float look) =>
            BendBody(sink: 0.2f, forward: 0.14f, bow: 5, neck: 30)
                .Turn("head", pitch: -44, look)
                .OpenJaw(42)
                .With(Wings(up: 24, back: -4, fold: 0));
        // The breath effect starts with the first Blowing pose at 1.26, and the hit window follows
        // 0.04 later and ends with the last one at 2.35. Between them the head sweeps 7 degrees to
        // either side. The wind-up borrows Roar, so changing that pose changes this motion too.
        return new Motion("skill_1", Stance)
            .Keyframe(0.3f, Crouch)
            .ShowEffect(0.3f, "fx_cast_fire")
            .Keyframe(0.85f, Roar.OpenJaw(12).Turn("neck", pitch: -8))
            .Keyframe(1.05f, Rearing(33).Turn("neck", pitch: -12).OpenJaw(16).With(Wings(up: 34, back: 6, fold: 0)))
            .Keyframe(1.26f, Blowing(0), Ease.In)
            .ShowEffect(1.26f, "fx_drake_breath")
            .Keyframe(1.6f, Blowing(7))
            .Keyframe(2, Blowing(-7))
            .Keyframe(2.35f, Blowing(0))
            .Keyframe(2.95f, Stance)
            .HitWindow(from: 1.3f, to: 2.35f);
    }

    private Motion Grab()
    {
        Pose Shaken(float look) =>
            BendBody(sink: 0.08f, forward: -0.1f, bow: -6, neck: -8, look)
                .OpenJaw(16)
                .With(Wings(up: 30, back: 5, fold: 5));
        // The victim is held from 0.3, when the jaws close from 40 to 16, until 1.1, when they
        // open to 46 for the throw. Shaken keeps the jaw at 16 in between, and the head swings
        // from 36 to -20 on release.
        return new Motion("grab", Stance)
            .Keyframe(0.14f, BendBody(sink: 0.12f, forward: -0.1f, bow: -2, neck: -8).OpenJaw(40))
            .Keyframe(
                0.3f,
                BendBody(sink: 0.2f, forward: 0.25f, bow: 6, neck: 40).Turn("head", pitch: -42).OpenJaw(16),
                Ease.In
            )
            .Keyframe(0.58f, Shaken(24))
            .Keyframe(0.76f, Shaken(-24))
            .Keyframe(0.96f, Shaken(36))
            .Keyframe(1.1f, BendBody(sink: 0.18f, forward: 0.2f, bow: 4, neck: 26, look: -20).OpenJaw(46), Ease.In)
            .Keyframe(1.35f, BendBody(sink: 0.2f, forward: 0.16f, bow: 4, neck: 22, look: -32).OpenJaw(30), Ease.Out)
            .Keyframe(1.85f, Stance)
            .HoldVictim(from: 0.3f, to: 1.1f);
    }
}
