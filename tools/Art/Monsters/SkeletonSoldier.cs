/*
 * Builds a skeleton warrior with sword and shield: its bones, its mesh, and the poses and timed
 * motions it plays. SoldierBones runs first, as an argument to the base constructor, and its
 * joints are what Limbs reads back through ArmPoint and LegPoint when the mesh is drawn. ModelBody
 * draws the trunk and hands the rest to Limbs, Clothes, Cap, Sword and Shield, with skull, ribs
 * and bone shafts coming from Undead. Mesh and joints are measured in centimetres, poses in
 * metres. Bone names such as "cape_1" or "apron" link skeleton and mesh, so rename them in both.
 */
namespace Orvane.Art.Monsters;

internal sealed class SkeletonSoldier() : Undead("skeleton", SoldierBones(), shadowRadius: 0.55f)
{
    private static readonly Paint Cloth = 0x1A6C7C;
    private static readonly Paint Rust = Paint.Metallic(rgb: 0xA8663A, gloss: 0.3f);

    protected override float GaitSeconds => 0.62f;

    protected override float StoopDegrees => 8;

    protected override Pose RestingHands =>
        Pose
            .Rest.RightHand(0.35f, -0.62f, 0.35f, pitch: -38, yaw: 14)
            .LeftHand(-0.12f, -0.5f, 0.55f, pitch: -80, yaw: 55);

    protected override WeaponTrail[] Trails => [new("weapon", From: 0.1f, To: 1, Colour: "#9FF4FF")];

    /// <summary>
    /// Runs in the same order as AttackMotions: the second zone is a narrow strip for Thrust, and
    /// the last a circle for Whirl. Keep the two lists in step.
    /// </summary>
    protected override Attack[] Attacks =>
        [
            BasicAttack(reach: 1.9f, roll: 10),
            new(Zone.Strip(reach: 1.9f, width: 1.1f), HitReaction.Scratch, EffectLayers.Rush) { TravelMetres = 0.3f },
            new(Zone.Ahead(distance: 1, radius: 1.1f), HitReaction.Stun, EffectLayers.Shock)
            {
                Tint = Tint.Ice,
                TravelMetres = 0.5f,
            },
            new(Zone.Around(2), HitReaction.Shove, EffectLayers.Whirl) { Tint = Tint.Ice },
        ];

    /// <summary>
    /// Dividing by distance keeps stride times ground share at 0.68: a distance of 1 gives a share
    /// of 0.68, and 1.36 gives 0.5. A distance of zero would make the share infinite. The jaw
    /// rattles four times per cycle.
    /// </summary>
    protected override Pose GaitPose(float phase, float distance) =>
        WalkingPose(phase, distance, groundShare: 0.68f / distance, lean: 6, waddle: 3, armSwing: 0.16f)
        + Rattle(phase * 4, strength: 1)
        + Pose.Rest.Turn("head", pitch: 0, yaw: 0, roll: 9 * Curves.Wave(phase - 0.1f));

    /// <summary>
    /// The rattle runs twelve times per breath but takes its strength from the breath, so the jaw
    /// chatters while the wave is positive and stays still in the other half, where Math.Max gives
    /// zero.
    /// </summary>
    protected override Pose BreathingPose(float phase) =>
        base.BreathingPose(phase) + Rattle(phase * 12, Math.Max(0, Curves.Wave(phase)));

    protected override Motion[] AttackMotions() =>
        [
            Sweep("attack", durationFactor: 1),
            Thrust(),
            LeapingSmash("skill", durationFactor: 1.05f, height: 0.55f, effect: "fx_dust"),
            Whirl("skill_1", durationFactor: 1.05f),
        ];

    protected override Motion Die()
    {
        var kneeling = BendBody(bow: 10, twist: -10, sink: 0.55f)
            .BothHands(0.3f, -0.85f, 0.1f, pitch: 0, yaw: 40)
            .Turn("head", pitch: -25, yaw: 0, roll: 20)
            .OpenJaw(30);
        var heap = BendBody(bow: 0, twist: 0, sink: 0.88f, forward: -0.3f)
            .Turn("hips", pitch: 20)
            .Turn("chest", pitch: 70, yaw: 0, roll: 10)
            .Move("chest", 0, -0.1f, 0)
            .OpenJaw(30)
            .RightHand(0.85f, -0.25f, 0.2f, pitch: 0, yaw: 60, roll: 90)
            .LeftHand(-0.8f, -0.25f, 0.3f, pitch: 0, yaw: 0, roll: -90)
            .Swivel("foot_r", degrees: -40)
            .Swivel("foot_l", degrees: 40);
        // The hips' 20 and the chest's 70 degrees lay the trunk flat, so the head's y axis runs
        // along the ground and its negative z axis points up; hence far goes into y and high into
        // minus z. The pitch of -90 cancels the trunk's. An angle of 70 gives pitch -104 and roll
        // 21.
        Pose Rolled(float far, float high, float angle) =>
            heap.Move("head", far * 0.4f, far, -high)
                .Turn("head", pitch: -90 - angle * 0.2f, yaw: angle, roll: angle * 0.3f);
        // The dust at 0.56 meets the landing of the heap. The head then bounces to 0.16, drops to
        // -0.14 and keeps that height, so it rolls on along the ground. No keyframe returns to
        // Stance, so the motion ends in the heap.
        return new Motion("die", Stance)
            .Keyframe(0.08f, Recoiling, Ease.Out)
            .Keyframe(0.36f, kneeling)
            .Keyframe(0.56f, Rolled(far: 0.08f, high: 0, angle: 0), Ease.In)
            .ShowEffect(0.56f, "fx_dust")
            .Keyframe(0.7f, Rolled(far: 0.25f, high: 0.16f, angle: 20), Ease.Out)
            .Keyframe(0.85f, Rolled(far: 0.42f, high: -0.14f, angle: 45), Ease.In)
            .Keyframe(1.2f, Rolled(far: 0.55f, high: -0.14f, angle: 70), Ease.Out);
    }

    protected override void ModelBody()
    {
        AttachTo(
            "head",
            () =>
            {
                Skull(Paint.Glowing(0x5CF0FF));
                Cap();
            },
            scale: 1.12f
        );
        Ribs(top: 131, gap: 7.5f, 16, 18, 15.5f);
        // Seven rings from y 86 to 113 make the spine, thick at even links and thin at odd ones to
        // suggest vertebrae. They are spread over hips and chest so that the spine bends with the
        // trunk.
        AlongBones(["hips", "chest"], softness: 10, () =>
            With(Bone * 0.85f)
                .Tube(
                    [
                        .. Enumerable
                            .Range(0, 7)
                            .Select(link => RoundSection(new(0, 86 + link * 4.5f, -4), link % 2 == 0 ? 4.6f : 2.8f)),
                    ],
                    sides: 5
                )
        );
        With(Bone, "chest").Rod(from: new(0, 130, -3), to: new(0, 150, 2), radius: 3.2f, sides: 5);
        BothSides(Limbs);
        Clothes();
        AttachTo("weapon", Sword);
        // Shield is modelled lying flat with its boss along y; the roll of 90 degrees stands it
        // upright beside the hand. It hangs on the forearm bone, so turning the hand alone does
        // not turn it.
        With(Cloth, "forearm_l")
            .AddPlaced(
                position: JointPosition("hand_l") + new Vector3(-7, 7, 0),
                turn: Turns.Euler(pitch: 0, yaw: 0, roll: 90),
                scale: 1,
                model: Shield
            );
    }

    /// <summary>
    /// Arm and Leg list the right side, where x is positive. The last of the three cape points is
    /// the tip, which leaves the two bones cape_1 and cape_2 that Clothes uses.
    /// </summary>
    private static Skeleton SoldierBones() =>
        new BipedBuild(
            Chest: new(0, 108, 0),
            Head: new(0, 144, 3),
            Jaw: new(0, 9, 0),
            Arm: [new(22, 134, 0), new(28, 108, -2), new(32, 83, 1), new(33, 76, 2)],
            Leg: [new(10, 82, 0), new(12, 45, 3), new(13, 8, 0)],
            NamePlateHeight: 192
        )
            .CreateSkeleton()
            .AddDanglingBones(
                "cape",
                parent: "chest",
                stiffness: 30,
                weight: 0.5f,
                new(0, 138, -14),
                new(0, 115, -19),
                new(0, 90, -22)
            )
            .AddJoint("apron", "hips", new(0, 81, 8))
            .AddJoint("train", "hips", new(0, 81, -8));

    /// <summary>
    /// With a wave between -1 and 1 the jaw opens by 0 to 14 degrees times strength; the constant 7
    /// keeps the angle from going below zero.
    /// </summary>
    private static Pose Rattle(float phase, float strength) =>
        Pose.Rest.OpenJaw(strength * (7 + 7 * Curves.Wave(phase)));

    /// <summary>
    /// The sword hand goes from 0.42 behind to 0.99 in front while the body twists by 100 degrees,
    /// from 58 to -42. The hit window opens 0.06 before full reach and closes before the
    /// follow-through ends at 0.68.
    /// </summary>
    private Motion Thrust() =>
        new Motion("attack_1", Stance)
            .Keyframe(
                0.38f,
                BendBody(bow: -6, twist: 58, sink: 0.2f, forward: -0.16f)
                    .RightHand(0.4f, -0.15f, -0.42f, pitch: -4, yaw: -4)
                    .LeftHand(0, -0.2f, 0.8f, pitch: -85, yaw: 70)
            )
            .Keyframe(
                0.5f,
                Lunge(bow: 20, twist: -42)
                    .RightHand(-0.05f, -0.12f, 0.99f, pitch: 3, yaw: -3)
                    .LeftHand(-0.55f, -0.5f, -0.2f, pitch: -50, yaw: 0)
                    .OpenJaw(26),
                Ease.In
            )
            .Keyframe(
                0.68f,
                Lunge(bow: 24, twist: -48, sink: 0.3f)
                    .RightHand(-0.05f, -0.16f, 0.98f, pitch: 6, yaw: -3)
                    .LeftHand(-0.55f, -0.5f, -0.3f, pitch: -40, yaw: 0)
                    .OpenJaw(12),
                Ease.Out
            )
            .Keyframe(1.08f, Stance)
            .HitWindow(from: 0.44f, to: 0.6f);

    private void Limbs()
    {
        Shaft("arm_r", from: ArmPoint(0), to: ArmPoint(1), radius: 2.9f);
        Shaft("forearm_r", from: ArmPoint(1), to: ArmPoint(2), radius: 2.7f);
        Shaft("thigh_r", from: LegPoint(0), to: LegPoint(1), radius: 3.5f);
        // The shin stops at 1.6, between knee and ankle, because the boot takes over from 1.42.
        // Its end knob, 3.2 * 1.6 = 5.1 in radius, stays hidden inside the boot, which is wider
        // than 6.2 there.
        Shaft("shin_r", from: LegPoint(1), to: LegPoint(1.6f), radius: 3.2f);
        Fist(Bone, size: 6);
        With(Leather * 0.8f, "shin_r")
            .Tube(
                [
                    RoundSection(LegPoint(1.42f), radius: 8.4f, Leather),
                    RoundSection(LegPoint(1.6f), radius: 6.2f),
                    RoundSection(LegPoint(2.05f), radius: 5.4f),
                ],
                sides: 6
            );
        Foot(skin: Leather * 0.8f, width: 7, length: 13, claws: Bone);
        With(Iron * 0.8f, "arm_r")
            .Ball(
                centre: ArmPoint(0) + Vector3.UnitX,
                radii: new(11.5f, 9, 11),
                sides: 7,
                bands: 3,
                turn: Turns.Euler(pitch: 0, yaw: 0, roll: -24),
                lowest: -15
            );
        With(Rust);
        Thorn(root: ArmPoint(0) + new Vector3(4, 6, 0), direction: new(6, 10, 0), radius: 3.4f, sides: 4);
    }

    private void Cap()
    {
        With(Rust, "head")
            .Loft(
                [
                    CrossSection(23.6f, 0.5f, side: 15.6f, front: 15.4f, back: 15.6f),
                    CrossSection(27, 0.5f, side: 15, front: 14.6f, back: 15),
                ],
                sides: 10
            );
        With(Iron * 0.8f).Ball(centre: new(0, 26, 0.5f), radii: new(14.2f, 11, 14.2f), sides: 10, bands: 3, lowest: 0);
        // One whole horn on the right and, below, a stub on the left that ends at radius 2.8.
        // ModelBody calls Cap outside BothSides so that the two can differ.
        With(Ivory * 0.8f)
            .Spike(
                root: new(11, 29, 0),
                bend: new(25, 30, 1),
                tip: new(23, 46, 4),
                width: 4.4f,
                thickness: 4.4f,
                tipPaint: Ivory,
                sides: 5
            );
        Body.Tube(
            [
                RoundSection(new(-11, 29, 0), radius: 4.4f),
                RoundSection(new(-19, 31, 1), radius: 3.6f),
                RoundSection(new(-22, 35, 1), radius: 2.8f),
            ],
            sides: 5
        );
    }

    private void Clothes()
    {
        With(Leather * 0.8f, "hips")
            .Loft(
                [
                    CrossSection(80, 0, side: 15.5f, front: 11, back: 11),
                    CrossSection(88, 0, side: 14, front: 10, back: 10),
                ],
                sides: 8
            );
        With(Rust).Box(new(0, 84, 10.5f), new(8, 8, 3));
        With(Cloth, "apron");
        TornCloth(left: new(-11, 81, 8), right: new(11, 81, 8), fall: new(0, -32, 7), bulge: new(0, 0, 3));
        With(Cloth, "train");
        TornCloth(left: new(-14, 81, -7), right: new(14, 81, -7), fall: new(0, -30, -7), bulge: new(0, 0, -4));
        With(Cloth, "chest")
            .Loft(
                [
                    CrossSection(133, 0, side: 17, front: 14, back: 14, paint: Cloth * 0.7f),
                    CrossSection(139, 0, side: 16, front: 13, back: 15),
                    CrossSection(144, 0, side: 9, front: 7, back: 10, paint: Cloth * 1.15f),
                ],
                sides: 8
            );
        // The cloth falls by 48 from y 138 to 90, the height of the cape's tip in SoldierBones,
        // and follows both cape bones so that it can bend midway.
        AlongBones(["cape_1", "cape_2"], softness: 12, () =>
            TornCloth(
                left: new(-16, 138, -10),
                right: new(16, 138, -10),
                fall: new(0, -48, -8),
                bulge: new(0, 0, -5),
                tatters: 3,
                spread: 1.25f
            )
        );
    }

    private void Sword()
    {
        With(Leather * 0.7f).Rod(from: new(0, 0, -11), to: new(0, 0, 10), radius: 2, sides: 4);
        With(Rust).Box(new(0, 0, 10), new(4.5f, 24, 4));
        Body.Ball(centre: new(0, 0, -12), radii: new(3.4f), sides: 4, bands: 2);
        // Below dips to 2.4 at z 47 between two wide sections, which cuts a notch into one edge.
        Blade(
            paint: Steel * 0.82f,
            thickness: 1.8f,
            (Z: 12, Above: 5, Below: 5),
            (Z: 44, Above: 5.6f, Below: 5.6f),
            (Z: 47, Above: 5.6f, Below: 2.4f),
            (Z: 51, Above: 5.8f, Below: 5.8f),
            (Z: 80, Above: 7, Below: 7),
            (Z: 98, Above: 0, Below: 0)
        );
    }

    private void Shield()
    {
        With(Wood * 0.7f)
            .Loft(
                [
                    CrossSection(-1, 0, side: 26, front: 26, back: 26),
                    CrossSection(2.5f, 0, side: 26, front: 26, back: 26, paint: Iron),
                    CrossSection(3, 0, side: 22.5f, front: 22.5f, back: 22.5f, paint: Iron),
                ],
                sides: 12,
                capLast: false
            );
        // The quarters start at 15, 105, 195 and 285 degrees, and the last ends at 375, which is
        // 15 again, so the circle closes. Their outer radius of 23 overlaps the board's open top
        // of 22.5, so neither needs a cap there.
        for (int quarter = 0; quarter < 4; quarter++)
        {
            With(quarter % 2 == 0 ? Cloth : Bone)
                .Loft(
                    rings:
                    [
                        CrossSection(2.6f, 0, side: 23, front: 23, back: 23),
                        CrossSection(6, 0, side: 0, front: 0, back: 0),
                    ],
                    sides: 3,
                    capFirst: false,
                    capLast: false,
                    arc: (From: 15 + quarter * 90, To: 105 + quarter * 90)
                );
        }
        With(Rust).Ball(centre: new(0, 4, 0), radii: new(7.5f, 6, 7.5f), sides: 6, bands: 2, lowest: 0);
    }
}
