/*
 * Builds the imp, a small winged and tailed biped: its skeleton, poses, attacks and mesh. ImpBones
 * supplies the skeleton to the Biped constructor, and ModelBody then hangs shapes on those joints
 * by name, so a renamed joint must be renamed in the poses and the mesh too. Wings, and Flap on
 * top of it, provide the wing poses for idling, gait, roar and attacks. Attacks describes the hits
 * and AttackMotions the movements that go with them. With and Body.Binding set a paint and bone
 * that later shape calls keep using, so the order of modelling calls matters.
 */
namespace Orvane.Art.Monsters;

internal sealed class Imp() : Biped("imp", ImpBones(), shadowRadius: 0.45f)
{
    private static readonly Paint Skin = 0xC4362A;
    private static readonly Paint Soot = 0x3E1828;
    private static readonly Paint Ember = Paint.Glowing(rgb: 0xF0701E, glow: 0.35f);

    protected override float GaitSeconds => 0.54f;

    /// <summary>
    /// One step per cycle, because GaitPose gives both feet the same phase: the imp hops, and its
    /// feet land together.
    /// </summary>
    protected override int FootstepsPerCycle => 1;

    protected override float StoopDegrees => 14;

    protected override float EntranceHeight => 2.5f;

    /// <summary>
    /// The wings are part of this pose as well. A yaw of 24 is what Wings calls "back", so they
    /// rest swept backwards, with no roll.
    /// </summary>
    protected override Pose RestingHands =>
        Pose
            .Rest.BothHands(0.5f, -0.4f, 0.45f, pitch: -50, yaw: -25)
            .BothSides(side => side.Turn("wing_r", pitch: 0, yaw: 24));

    protected override Pose Roar => base.Roar.With(Wings(up: 30, back: 0));

    /// <summary>
    /// The entries stand in the same order as AttackMotions: scratch, dive, spit (the cone) and
    /// whirl (the circle). Reorder or extend both lists together.
    /// </summary>
    protected override Attack[] Attacks =>
        [
            BasicAttack(reach: 1.55f, roll: 30),
            BasicAttack(reach: 1.55f, roll: 110),
            new(Zone.Cone(firstCentre: 0.7f, reach: 2.3f, nearWidth: 0.8f, farWidth: 1.3f), HitReaction.Flinch),
            new(Zone.Around(1.5f), HitReaction.Shove, EffectLayers.Whirl) { Tint = Tint.Fire },
        ];

    /// <summary>
    /// Adds its movements onto the base pose, so the ordinary breathing stays. The wings run
    /// through three beats per breath at 40 % strength, which cuts Flap's 26 and 18 degrees to 10.4
    /// and 7.2.
    /// </summary>
    protected override Pose BreathingPose(float phase) =>
        base.BreathingPose(phase)
        + Flap(phase * 3) * 0.4f
        + Pose.Rest.Turn("tail_1", pitch: 0, 28 * Curves.Wave(phase));

    /// <summary>
    /// A hop in two parts: the feet stay planted for the first share of the cycle, then the body
    /// flies for the rest.
    /// </summary>
    protected override Pose GaitPose(float phase, float distance)
    {
        // The ground covered with planted feet stays at 0.36 whatever the distance, so a longer
        // hop spends more of its cycle in the air. With distance 1.2 the share is 0.3. The
        // distance has to exceed 0.36, or no time is left for the flight.
        float share = 0.36f / distance;
        // Runs from 0 at take-off to 1 at landing, and Max holds it at 0 during ground contact.
        // With share 0.3, phase 0.65 gives 0.35 / 0.7 = 0.5, the middle of the flight.
        float air = Math.Max(0, (phase - share) / (1 - share));
        // On the ground the hips dip by up to 0.07 and come back; in the air they follow a
        // parabola that peaks at 1.2 * 0.5 * 0.5 = 0.3. Both parts are 0 at take-off, and the
        // second is 0 again at phase 1, so the hips never jump.
        float height = phase < share ? -0.07f * MathF.Sin(phase / share * MathF.PI) : 1.2f * air * (1 - air);
        // The two waves are shifted against each other, so the hands swing 0.15 of a cycle ahead
        // of the torso.
        var body = BendBody(12 - 10 * Curves.Wave(phase - 0.25f), twist: 0, sink: 0.2f)
            .BothHands(0.6f, -0.35f - 0.3f * Curves.Wave(phase - 0.1f), 0.25f, pitch: -40, yaw: -10);
        // Both feet share phase and ground share, which makes this a hop and not a walk. The small
        // differences in lift and z keep the legs from moving as exact copies.
        return body.Stride("foot_r", phase, distance, groundShare: share, lift: 0.4f)
                .Stride("foot_l", phase, distance, groundShare: share, lift: 0.36f, z: 0.05f)
            + Pose.Rest.Move("hips", 0, height, 0)
            + Flap(phase * 2 + 0.1f);
    }

    /// <summary>
    /// Whirl is told its motion name here, while the other three set "attack", "attack_1" and
    /// "skill" themselves. The names must stay distinct.
    /// </summary>
    protected override Motion[] AttackMotions() => [Scratch(), Dive(), Spit(), Whirl("skill_1", durationFactor: 0.85f)];

    protected override void ModelBody()
    {
        With(Skin);
        // Spreads the torso over both bones, so that the waist bends smoothly when a pose bows or
        // twists the body.
        AlongBones(["hips", "chest"], softness: 8, () =>
            Body.Loft(
                [
                    CrossSection(36, 0, side: 7, front: 6, back: 7),
                    CrossSection(42, 0, side: 12, front: 11, back: 10),
                    CrossSection(51, 1, side: 12.5f, front: 13, back: 9),
                    CrossSection(61, 0, side: 12, front: 10, back: 9),
                    CrossSection(69, 0, side: 14, front: 9, back: 10),
                    CrossSection(78, 2, side: 5, front: 5, back: 5),
                ],
                sides: 8
            )
        );
        // A lighter belly patch. It reaches from z = 3 to z = 23, so it tints the front of the
        // torso and leaves the back in Skin.
        Spray(0xE08440, new(0, 53, 13), new(12, 20, 10));
        // The tail curve lies wholly in the plane x = 0. UnitX is therefore at right angles to it
        // everywhere and gives the tube a steady orientation through the upward bend.
        AlongBones(["tail_1", "tail_2", "tail_3"], softness: 8, () =>
            With(Skin)
                .Tube(
                    [
                        RoundSection(new(0, 43, -6), radius: 4.4f),
                        RoundSection(new(0, 35, -24), radius: 3),
                        RoundSection(new(0, 38, -42), radius: 2.4f),
                        RoundSection(new(0, 52, -53), radius: 2),
                        RoundSection(new(0, 66, -54), radius: 1.6f, Soot),
                    ],
                    sides: 5,
                    Vector3.UnitX
                )
        );
        // Binds the flame at the end of the tail to the last tail bone. Its root at height 63 lies
        // below the last tail ring at 66, so the two shapes overlap without a gap.
        With(Ember, "tail_3");
        Leaf(
            root: new(0, 63, -54),
            bend: new(0, 72, -55),
            tip: new(0, 88, -47),
            width: 8,
            thickness: 5,
            front: Vector3.UnitZ,
            tipPaint: Paint.Glowing(rgb: 0xFFB030, glow: 0.6f),
            sides: 6
        );
        BothSides(Limbs);
        AttachTo("head", Head);
    }

    /// <summary>
    /// Static, because the result is an argument of the base constructor, when no instance can be
    /// used yet. Limb joints are listed for the right side only (x &gt; 0); GaitPose still
    /// addresses foot_l, so the left side comes from mirroring. The four tail points span the three
    /// bones tail_1 to tail_3 that ModelBody uses.
    /// </summary>
    private static Skeleton ImpBones() =>
        new BipedBuild(
            Chest: new(0, 57, 0),
            Head: new(0, 75, 3),
            Jaw: new(0, 84, 3),
            Arm: [new(14, 69, 0), new(21, 52, -2), new(25, 35, 1), new(26, 29, 1)],
            Leg: [new(8, 43, 0), new(11, 26, 5), new(11, 7, -1)],
            NamePlateHeight: 136
        )
            .CreateSkeleton()
            .AddJoint("wing_r", "chest", new(5, 68, -9))
            .AddJoint("wingtip_r", "wing_r", new(34, 92, -17))
            .AddDanglingBones(
                "tail",
                parent: "hips",
                stiffness: 150,
                weight: 0,
                new(0, 42, -8),
                new(0, 35, -26),
                new(0, 44, -48),
                new(0, 80, -52)
            );

    /// <summary>
    /// The wingtip hangs on the wing joint and adds a smaller turn of its own, so the wing curls
    /// instead of swinging like a board. With up 30 the wing rolls by 30 and the tip by a further
    /// 12. Negative values swing the other way.
    /// </summary>
    private static Pose Wings(float up, float back) =>
        Pose.Rest.BothSides(side =>
            side.Turn("wing_r", pitch: 0, yaw: back, roll: up)
                .Turn("wingtip_r", pitch: 0, yaw: back * 0.3f, roll: up * 0.4f)
        );

    /// <summary>
    /// The backward swing trails the upward one by 0.12 of a beat, so the wings trace a loop and
    /// not a straight line up and down.
    /// </summary>
    private static Pose Flap(float phase) => Wings(26 * Curves.Wave(phase), 18 * Curves.Wave(phase - 0.12f));

    /// <summary>
    /// Winds up with twist 55, then whips through 5 to -50. The hit window from 0.34 to 0.48
    /// encloses the keyframe at 0.38, where the claw is furthest forward; move both together when
    /// retiming.
    /// </summary>
    private Motion Scratch() =>
        new Motion("attack", Stance)
            .Keyframe(
                0.3f,
                BendBody(bow: -16, twist: 55, sink: 0.12f, forward: -0.16f)
                    .RightHand(0.7f, 0.55f, -0.3f, pitch: -150, yaw: 30)
                    .With(Wings(up: 28, back: 10))
            )
            .Keyframe(0.38f, Lunge(bow: 8, twist: 5).RightHand(0.45f, 0.3f, 0.82f, pitch: -100).OpenJaw(24), Ease.In)
            .Keyframe(
                0.54f,
                Lunge(bow: 28, twist: -50)
                    .RightHand(-0.55f, -0.5f, 0.6f, pitch: -40, yaw: -60)
                    .LeftHand(-0.6f, 0, -0.4f, pitch: -60)
                    .With(Wings(up: -15, back: 45)),
                Ease.Out
            )
            .Keyframe(0.85f, Stance)
            .HitWindow(from: 0.34f, to: 0.48f);

    /// <summary>
    /// Crouch, leap, strike, landing. The hit window opens at 0.5, shortly before the strike pose
    /// at 0.54, and closes before the landing pose at 0.68. The wings beat down in the leap (up
    /// -25) and flare up again for the strike.
    /// </summary>
    private Motion Dive() =>
        new Motion("attack_1", Stance)
            .Keyframe(0.18f, Crouch.With(Wings(up: 35, back: 30)))
            .Keyframe(
                0.42f,
                Leap(bow: -24, height: 0.5f)
                    .BothHands(0.55f, 0.7f, 0, pitch: -160)
                    .OpenJaw(20)
                    .With(Wings(up: -25, back: -10)),
                Ease.Out
            )
            .Keyframe(
                0.54f,
                Lunge(bow: 20, twist: 0, sink: 0.1f)
                    .BothHands(0.15f, 0.2f, 0.95f, pitch: -95)
                    .OpenJaw(28)
                    .With(Wings(up: 35, back: 40)),
                Ease.In
            )
            .Keyframe(
                0.68f,
                Lunge(bow: 38, twist: 0, sink: 0.38f)
                    .BothHands(-0.3f, -0.65f, 0.55f, pitch: -30, yaw: -40)
                    .With(Wings(up: 10, back: 30)),
                Ease.Out
            )
            .Keyframe(1, Stance)
            .HitWindow(from: 0.5f, to: 0.64f);

    private Motion Spit()
    {
        // Kept in a variable because the keyframe at 0.62 and the head shake need the same pose;
        // otherwise the body would jump when the shake begins.
        var blowing = Lunge(bow: 26, twist: 0)
            .BothHands(0.55f, -0.3f, -0.6f, pitch: 30)
            .OpenJaw(34)
            .With(Wings(up: 32, back: 0));
        var motion = new Motion("skill", Stance)
            .Keyframe(
                0.5f,
                BendBody(bow: -32, twist: 0, sink: 0.04f, forward: -0.14f)
                    .Turn("head", pitch: -10)
                    .BothHands(0.3f, -0.2f, 0.4f, pitch: -90)
                    .Scale("chest", 1.15f, 1.05f, 1.2f)
                    .With(Wings(up: -10, back: 50))
            )
            .Keyframe(0.62f, blowing, Ease.In)
            .ShowEffect(0.6f, "fx_imp_breath");
        // The shake of 0.3 after the keyframe at 0.62 lasts until 0.92, just inside the hit window
        // that ends at 0.95.
        return ShakeHead(motion, blowing, seconds: 0.3f).Keyframe(1.35f, Stance).HitWindow(from: 0.62f, to: 0.95f);
    }

    /// <summary>
    /// Models the right arm, leg and wing; ModelBody calls it through BothSides, which supplies the
    /// left ones.
    /// </summary>
    private void Limbs()
    {
        With(Skin);
        Arm(sides: 5, 5.4f, 4, 3.2f, 4.6f, 3.6f);
        Leg(sides: 6, 7.5f, 7.5f, 4.6f, 4, 3.2f);
        With(Soot, "hand_r")
            .Ball(centre: JointPosition("weapon") + Vector3.UnitY, radii: new(4, 6.4f, 6.4f), sides: 6, bands: 3);
        for (int finger = -1; finger <= 1; finger++)
        {
            // Three claws that fan out towards their tips. For finger 1 the z offset from the
            // weapon joint grows from 3.8 at the root to 7.8 at the bend and 8.8 at the tip. In x
            // they bow outwards first and then hook back towards the body.
            var root = JointPosition("weapon") + new Vector3(0.5f, -2, finger * 3.8f);
            With(Soot)
                .Spike(
                    root,
                    bend: root + new Vector3(3, -10, finger * 4),
                    tip: root + new Vector3(-5, -17, finger * 5),
                    width: 2.8f,
                    thickness: 2.8f,
                    tipPaint: Ember,
                    sides: 3
                );
        }

        Foot(Soot, width: 5.6f, length: 9.5f, claws: Ember);
        // Covers heights 20 to 52, which is the arm from the elbow down; the next patch darkens
        // the leg to just above the knee. Both come after the limbs that they tint.
        Spray(Soot, new(24, 36, 1), new(10, 16, 12));
        Spray(Soot, new(11, 6, 0), new(12, 24, 14));
        BatWing(
            Soot,
            skinPaint: 0xD0502A,
            thickness: 2.2f,
            flank: new(7, 50, -9),
            new(68, 84, -22),
            new(58, 62, -21),
            new(36, 52, -17)
        );
    }

    /// <summary>
    /// Coordinates are relative to the head joint, since ModelBody calls this through AttachTo.
    /// </summary>
    private void Head()
    {
        With(Skin)
            .Loft(
                [
                    CrossSection(-2, 7, side: 3, front: 5, back: 3),
                    CrossSection(2, 4, side: 11, front: 11, back: 8),
                    CrossSection(8, 2, side: 17, front: 14.5f, back: 13),
                    CrossSection(15, 1, side: 19, front: 15.5f, back: 16),
                    CrossSection(22, 0, side: 18, front: 16, back: 16.5f),
                    CrossSection(29, 0, side: 14.5f, front: 13, back: 14),
                    CrossSection(34, 0, side: 6, front: 6, back: 7),
                ],
                sides: 12
            );
        Spray(Soot, centre: new(0, 33, -8), radii: new(22, 18, 22), strength: 0.6f);
        BothSides(() =>
        {
            // Sets the bone directly, because the marks and shapes that follow name only a paint.
            Body.Binding = Bones["head"];
            (float X, float Top, float Bottom)[] grin =
            [
                (0, Top: 8.6f, Bottom: 2.6f),
                (4.4f, Top: 9, Bottom: 3.2f),
                (8.6f, Top: 10.4f, Bottom: 5.6f),
                (13.4f, Top: 13.6f, Bottom: 12.6f),
            ];
            // Zip with Skip(1) pairs neighbouring points, so four points give three quads. The
            // opening narrows from 6 at the middle to 1 at the corner, and starting at x = 0 lets
            // the mirrored half join without a gap.
            foreach (var (inner, outer) in grin.Zip(grin.Skip(1)))
            {
                // The corners run anticlockwise with x to the right and y up, and the teeth below
                // do the same. Keep this order for new marks, as it decides which way a face
                // points.
                FlatMark(
                    Ink,
                    (inner.X, inner.Bottom),
                    (outer.X, outer.Bottom),
                    (outer.X, outer.Top),
                    (inner.X, inner.Top)
                );
            }
            FlatMark(Ivory, (0.2f, 8.4f), (2.2f, 5.4f), (4, 8.7f));
            FlatMark(Ivory, (4.4f, 8.8f), (6.4f, 4.2f), (8.2f, 10));
            FlatMark(Ivory, (8.6f, 10.2f), (10.2f, 8.6f), (11.4f, 12));
            Eye(
                FrontPoint(8.2f, 19.4f),
                size: 5.2f,
                iris: Paint.Glowing(rgb: 0xFFC82A, glow: 0.4f),
                brow: Soot,
                outwards: 24
            );
            // The horn leans out to x = 27 and returns to 16 at the tip.
            With(Soot)
                .Spike(
                    root: new(10, 27, 3),
                    bend: new(27, 36, 3),
                    tip: new(16, 56, 0),
                    width: 5.6f,
                    thickness: 5.6f,
                    tipPaint: Ember,
                    steps: 4,
                    sides: 6
                );
            With(Skin);
            Leaf(
                root: new(16, 15, 0),
                bend: new(25, 15, -2),
                tip: new(35, 24, -8),
                width: 6,
                thickness: 2.4f,
                front: Vector3.UnitZ,
                tipPaint: Soot
            );
        });
        With(Skin * 0.85f);
        Thorn(root: new(0, 14, 15), direction: new(0, -1.5f, 6), radius: 2.8f, sides: 4);
        // Bound to the jaw, so that this tuft follows when a pose opens the mouth.
        With(Soot, "jaw")
            .Spike(
                root: new(0, 0, 8),
                bend: new(0, -6, 10),
                tip: new(0, -9, 17),
                width: 3.6f,
                thickness: 3.6f,
                steps: 2
            );
    }
}
