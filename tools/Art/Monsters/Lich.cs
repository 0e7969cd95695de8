using static System.FormattableString;

namespace Orvane.Art.Monsters;

/// <summary>
/// The skeleton of a crowned sorcerer in a torn robe, with a green flame on the staff. It floats above the ground until
/// it dies.
/// </summary>
internal sealed class Lich() : Undead("lich", LichBones(), shadowRadius: 0.9f)
{
    private static readonly Paint Robe = 0x3E2470;
    private static readonly Paint Night = 0x221A40;
    private static readonly Paint Lining = 0x841E40;
    private static readonly Paint Flame = Paint.Glowing(rgb: 0x22D85A, glow: 0.45f);

    /// <summary>
    /// Flames along the edge of the marked ground. The middle stays free, so that players can still be seen there.
    /// </summary>
    private static readonly EffectLayer GraveFire = (zone, tint, _) =>
        string.Concat(
            zone.Discs.Select(disc =>
                Invariant(
                    $"""
                    <object position="{disc.X:0.##} 0.3 {disc.Z:0.##}">
                      <particles look="flame" shape="ring" radius="{disc.Radius * 0.95f:0.##}" direction="0 1 0"
                          burst="{disc.Radius * 7:0}"
                                 speed="1.5 3.5" size="0.6 1" growth="0.5" lifetime="0.4 0.7" colour="{tint.Light}"
                                 endColour="{tint.Deep}"
                                 cover="0.7" />
                    </object>
                    """
                )
            )
        );

    protected override float GaitSeconds => 1.4f;

    protected override int FootstepsPerRound => 0;

    protected override float Heaviness => 1.3f;

    protected override float StoopDegrees => 4;

    protected override Pose RestingHands =>
        Pose
            .Rest.RightHand(0.45f, -0.4f, 0.45f, pitch: -86, yaw: 0, roll: -4)
            .LeftHand(-0.45f, -0.42f, 0.45f, pitch: -50, yaw: -10, roll: 60);

    protected override Pose Crouch => base.Crouch.Aim("hand_r", pitch: -65).RaisedBy(0.14f);

    /// <summary>
    /// Entrance poses after the first: calling down the sky, reaching for a head, praying, and spreading the arms over
    /// the dead.
    /// </summary>
    protected override (Pose Pose, CameraAngle Camera)[] Boasts =>
        [
            .. base.Boasts,
            (
                BendBody(bow: -16, twist: -6)
                    .Turn("head", pitch: -8, yaw: -16)
                    .RightHand(0.3f, 0.95f, 0.1f, pitch: -88)
                    .LeftHand(-0.75f, -0.35f, 0.35f, pitch: -40, yaw: -50)
                    .OpenJaw(30)
                    .RaisedBy(0.3f),
                new(FromDegrees: -34, ToDegrees: -6, DegreesFromAbove: -12, VisibleShare: 0.84f)
            ),
            (
                BendBody(bow: 20, twist: -20, sink: 0.1f, forward: 0.1f)
                    .Turn("head", pitch: -14, yaw: 34, roll: 10)
                    .RightHand(0.6f, -0.2f, -0.1f, pitch: -96, yaw: 0, roll: -8)
                    .LeftHand(-0.3f, -0.16f, 0.88f, pitch: -70, yaw: 0, roll: 70)
                    .OpenJaw(16),
                new(FromDegrees: 40, ToDegrees: 18, DegreesFromAbove: 0)
            ),
            (
                BendBody(bow: 10, twist: 0)
                    .Turn("head", pitch: 10)
                    .RightHand(0.1f, -0.25f, 0.5f, pitch: -88)
                    .LeftHand(-0.1f, -0.2f, 0.55f, pitch: -88)
                    .RaisedBy(0.35f),
                new(FromDegrees: 14, ToDegrees: -16, DegreesFromAbove: -8)
            ),
            (
                BendBody(bow: -12, twist: 0)
                    .Turn("head", pitch: 8)
                    .BothHands(0.85f, -0.12f, 0.3f, pitch: -96, yaw: 20)
                    .OpenJaw(34)
                    .RaisedBy(0.6f),
                new(FromDegrees: -22, ToDegrees: 16, DegreesFromAbove: -14)
            ),
        ];

    protected override Pose Thrown =>
        BendBody(bow: -34, twist: 0)
            .Turn("root", pitch: -18)
            .BothHands(0.8f, 0.2f, 0.2f, pitch: -110, yaw: 30)
            .OpenJaw(30);

    protected override Pose Dead =>
        BendBody(bow: 0, twist: 0, sink: 0)
            .Move("hips", 0, -1.12f, 0)
            .Scale("robe_1", 1.3f, 0.18f, 1.3f)
            .Move("chest", 0, -0.2f, 0)
            .Turn("chest", pitch: 68, yaw: 0, roll: 8)
            .Turn("head", pitch: -30, yaw: 35, roll: 20)
            .RightHand(0.75f, -0.36f, 0.4f, pitch: 0, yaw: 20)
            .LeftHand(-0.7f, -0.36f, 0.5f, pitch: -60)
            .OpenJaw(26)
            .ScaleEvenly("flame", size: 0.01f);

    protected override WeaponTrail[] Trails => [new("weapon", From: 0.5f, To: 1.5f, Colour: "#54F08A")];

    protected override Attack[] Attacks =>
        [
            Attack.Shoot("shot_grave"),
            Attack.Shoot("shot_grave"),
            Attack.Shoot("shot_grave_wave"),
            new(
                Zone.Around(3.4f).With(Zone.Cone(first: 4.6f, reach: 9.2f, nearWidth: 3.6f, farWidth: 3.6f)),
                Reaction: HitReaction.Launch,
                EffectLayers.Rune,
                GraveFire
            )
            {
                Tint = Tint.Poison,
                HasWarning = true,
                CameraShakeDegrees = 1,
            },
            ThrowDown(1.4f),
        ];

    protected override Pose BreathingPose(float phase) =>
        base.BreathingPose(phase).RaisedBy(0.07f * Curves.Wave(phase)) + Flicker(phase * 5);

    protected override Pose GaitPose(float phase, float distance) =>
        Flicker(phase * 3)
        + BendBody(
                bow: 14 + 2 * Curves.Wave(phase),
                twist: 8 * Curves.Wave(phase),
                sink: 0,
                forward: 0,
                tilt: 4 * Curves.Wave(phase + 0.2f)
            )
            .RightHand(0.45f, -0.5f, 0.3f, pitch: -66)
            .LeftHand(-0.55f, -0.6f, -0.35f, pitch: 20)
            .RaisedBy(0.06f * Curves.Wave(phase - 0.2f));

    protected override Motion[] AttackMotions() =>
        [Point(), Fling(), Sweep("skill", tempo: 1.5f).ShowEffect(0.2f, "fx_cast_dark"), Summon(), Grab()];

    /// <summary>It rises in pain, and then its robe collapses on the ground.</summary>
    protected override Motion Die()
    {
        var agony = Roar.RaisedBy(0.35f);
        return ShakeHead(
                new Motion("die", Stance).Keyframe(0.1f, Recoiling, Ease.Out).Keyframe(0.5f, agony),
                agony,
                seconds: 0.5f
            )
            .Keyframe(1.3f, Pose.Mix(agony, Dead, share: 0.45f).Scale("robe_1", 1.2f, 0.45f, 1.2f), Ease.In)
            .Keyframe(1.45f, Dead, Ease.Linear)
            .ShowEffect(1.45f, "fx_dust")
            .Keyframe(1.58f, Pose.Mix(Dead, Stance, share: 0.06f), Ease.Out)
            .Keyframe(1.75f, Dead, Ease.In)
            .Keyframe(2, Dead);
    }

    /// <summary>Adds skull and crown, ribs, the robe, both arms, the staff, and the flame on it.</summary>
    protected override void ModelBody()
    {
        AttachTo(
            "head",
            () =>
            {
                Skull(Flame with { Glow = 0.7f });
                if (!OmitsHeadgear)
                    Crown();
            },
            scale: 1.35f
        );
        Ribs(top: 208, gap: 9, 21, 23, 20);
        With(Flame, "chest").Ball(centre: new(0, 190, 12), radii: new(7, 9, 7), sides: 6, bands: 3);
        With(Bone).Rod(from: new(0, 205, -3), to: new(0, 232, 3), radius: 4.4f, sides: 5);
        Robes();
        BothSides(Sleeve);
        AttachTo("weapon", Staff);
        AttachTo("flame", () =>
        {
            With(Paint.Glowing(rgb: 0x7CF08A, glow: 0.6f)).Ball(Vector3.Zero, radii: new(10), sides: 6, bands: 4);
            With(Flame)
                .Spike(
                    root: new(0, 0, 2),
                    bend: new(0, -8, 22),
                    tip: new(0, 4, 40),
                    width: 11,
                    thickness: 11,
                    front: Vector3.UnitX,
                    sides: 6
                );
        });
    }

    private static Skeleton LichBones() =>
        new BipedBuild(
            Chest: new(0, 172, 0),
            Head: new(0, 224, 5),
            Jaw: new(0, 11, 0),
            Arm: [new(33, 210, 0), new(42, 174, -3), new(48, 138, 1), new(49, 129, 2)],
            Leg: [new(12, 145, 0), new(14, 100, 4), new(14, 55, 0)],
            Top: 310
        )
            .CreateSkeleton()
            .AddJoint("flame", "weapon", new(49, 129, 134))
            .AddDanglingBones(
                "robe",
                parent: "hips",
                stiffness: 70,
                weight: 0.2f,
                new(0, 140, 0),
                new(0, 90, -2),
                new(0, 30, -8)
            )
            .AddDanglingBones(
                "cape",
                parent: "chest",
                stiffness: 26,
                weight: 0.5f,
                new(0, 214, -22),
                new(0, 160, -36),
                new(0, 105, -46),
                new(0, 48, -54)
            );

    /// <summary>Lets the flame on the staff flicker.</summary>
    private static Pose Flicker(float phase) =>
        Pose.Rest.Scale("flame", 1, 1, 1 + 0.2f * Curves.Wave(phase)).Turn("flame", 10 * Curves.Wave(phase + 0.3f));

    /// <summary>Creates an attack that points the staff at the target and shoots.</summary>
    private Motion Point() =>
        new Motion("attack", Stance)
            .Keyframe(
                0.5f,
                BendBody(bow: -16, twist: 45, sink: 0, forward: -0.2f)
                    .RightHand(0.5f, 0.4f, -0.2f, pitch: -125)
                    .LeftHand(-0.1f, 0, 0.8f, pitch: -90)
                    .ScaleEvenly("flame", size: 1.8f)
                    .RaisedBy(0.15f)
            )
            .Keyframe(
                0.64f,
                BendBody(bow: 20, twist: -30, sink: 0.1f, forward: 0.3f)
                    .RightHand(0.05f, -0.1f, 0.97f, pitch: -18)
                    .LeftHand(-0.6f, -0.4f, -0.4f, pitch: 10)
                    .ScaleEvenly("flame", size: 2)
                    .OpenJaw(26),
                Ease.In
            )
            .Keyframe(
                0.88f,
                BendBody(bow: 22, twist: -36, sink: 0.12f, forward: 0.24f)
                    .RightHand(0.05f, -0.15f, 0.9f, pitch: -26)
                    .LeftHand(-0.6f, -0.4f, -0.5f, pitch: 20)
                    .ScaleEvenly("flame", size: 0.5f),
                Ease.Out
            )
            .Keyframe(1.35f, Stance)
            .HitWindow(from: 0.62f, to: 0.72f);

    /// <summary>Creates an attack that throws with the left hand.</summary>
    private Motion Fling() =>
        new Motion("attack_1", Stance)
            .Keyframe(
                0.45f,
                BendBody(bow: -14, twist: -50, sink: 0, forward: -0.2f)
                    .LeftHand(-0.55f, 0.6f, -0.35f, pitch: -160)
                    .RaisedBy(0.12f)
            )
            .Keyframe(
                0.6f,
                BendBody(bow: 18, twist: 36, sink: 0.1f, forward: 0.3f)
                    .LeftHand(0.05f, 0.05f, 0.98f, pitch: -90, yaw: 0, roll: 80)
                    .RightHand(0.7f, -0.4f, 0, pitch: -95, yaw: 0, roll: -20)
                    .OpenJaw(26),
                Ease.In
            )
            .Keyframe(
                0.85f,
                BendBody(bow: 22, twist: 44, sink: 0.12f, forward: 0.26f)
                    .LeftHand(0.2f, -0.2f, 0.92f, pitch: -70, yaw: 0, roll: 80)
                    .RightHand(0.7f, -0.4f, -0.1f, pitch: -100, yaw: 0, roll: -24),
                Ease.Out
            )
            .Keyframe(1.3f, Stance)
            .HitWindow(from: 0.58f, to: 0.68f);

    /// <summary>Creates an attack that rises into the air and hits the ground with the staff.</summary>
    private Motion Summon()
    {
        var aloft = BendBody(bow: -22, twist: 0, sink: 0)
            .Turn("head", pitch: -12)
            .BothHands(0.45f, 0.85f, 0.15f, pitch: -92)
            .OpenJaw(30)
            .ScaleEvenly("flame", size: 2.4f)
            .RaisedBy(0.8f);
        var struck = BendBody(bow: 28, twist: 0, sink: 0.22f, forward: 0.15f)
            .RightHand(0, -0.3f, 0.75f, pitch: -84)
            .LeftHand(-0.85f, -0.2f, 0, pitch: -40, yaw: -60)
            .OpenJaw(30);
        return ShakeHead(
                new Motion("skill_1", Stance)
                    .Keyframe(0.3f, Crouch)
                    .ShowEffect(0.3f, "fx_cast_dark")
                    .Keyframe(0.85f, aloft),
                aloft,
                seconds: 0.4f
            )
            .Keyframe(1.46f, struck.ScaleEvenly("flame", size: 2.4f), Ease.In)
            .ShowEffect(1.46f, "fx_lich_nova")
            .Keyframe(1.85f, struck + Pose.Rest.Turn("chest", pitch: 6), Ease.Out)
            .Keyframe(2.4f, Stance)
            .HitWindow(from: 1.45f, to: 1.6f);
    }

    /// <summary>Adds a crown with seven points.</summary>
    private void Crown()
    {
        With(Gold, "head")
            .Loft(
                [
                    CrossSection(24, 0.5f, side: 15, front: 14.8f, back: 15),
                    CrossSection(29.5f, 0.5f, side: 15.6f, front: 15.2f, back: 15.6f),
                ],
                sides: 10,
                capLast: false
            );
        for (int point = -3; point <= 3; point++)
        {
            var outwards = Vector3.Transform(Vector3.UnitZ, Turns.Euler(0, point * 48));
            WithFacets(() =>
                Thorn(
                    root: new Vector3(0, 28, 0.5f) + outwards * 13.4f,
                    direction: outwards * 4 + Vector3.UnitY * (21 - Math.Abs(point) * 3.4f),
                    radius: 4,
                    sides: 4
                )
            );
        }

        With(Flame).Ball(centre: new(0, 27.5f, 15.6f), radii: new(3, 4, 2), sides: 4, bands: 2);
    }

    /// <summary>Adds the robe, the belt, the cape, and a high collar that is open in front.</summary>
    private void Robes()
    {
        AlongBones(["hips", "chest"], softness: 14, () =>
            With(Robe)
                .Loft(
                    rings:
                    [
                        CrossSection(146, 0, side: 21, front: 16, back: 17),
                        CrossSection(170, 0, side: 22, front: 17, back: 18),
                        CrossSection(196, 0, side: 29, front: 20, back: 20),
                        CrossSection(214, 0, side: 29, front: 16, back: 20),
                        CrossSection(221, 0, side: 14, front: 9, back: 13),
                    ],
                    sides: 10,
                    capFirst: false,
                    capLast: false,
                    arc: (From: 122, To: 418)
                )
        );
        With(Night, "hips")
            .Loft(
                [
                    CrossSection(140, 0, side: 23, front: 18, back: 19, paint: Gold),
                    CrossSection(146, 0, side: 22, front: 17, back: 18),
                    CrossSection(160, 0, side: 20, front: 15, back: 17),
                    CrossSection(182, 0, side: 15, front: 10, back: 12),
                ],
                sides: 10
            );
        With(Gold)
            .Box(
                centre: new(0, 146, 18),
                size: new(13, 13, 4),
                turn: Turns.Euler(pitch: 0, yaw: 0, roll: 45),
                bevel: 1.5f
            );
        AlongBones(["hips", "robe_1", "robe_2"], softness: 22, () =>
        {
            Skirt();
            With(Lining);
            TornCloth(
                left: new(-9, 142, 18),
                right: new(9, 142, 18),
                fall: new(0, -96, 20),
                bulge: new(0, 0, 3),
                tatters: 1,
                spread: 1.5f
            );
        });
        With(Night * 1.25f);
        AlongBones(["cape_1", "cape_2", "cape_3"], softness: 26, () =>
            TornCloth(
                left: new(-32, 216, -13),
                right: new(32, 216, -13),
                fall: new(0, -170, -30),
                bulge: new(0, 0, -12),
                tatters: 4,
                spread: 1.8f
            )
        );

        if (OmitsHeadgear)
            return;

        // The collar stands behind the skull like a fan, so that the face is seen against it.
        foreach (bool inside in (bool[])[false, true])
        {
            Body.Binding = Bones["chest"];
            Body.Sheet(8, rows: 2, (column, row) =>
            {
                var (x, z) = MathF.SinCos(float.DegreesToRadians((column - 4) * (inside ? -26 : 26)));
                float height =
                    row < 2 ? row * 20
                    : column % 2 == 0 ? 56 - Math.Abs(column - 4) * 3
                    : 38;
                var point =
                    new Vector3(x, 0, -z * 0.85f) * (19 + height * 0.48f + (inside ? 0 : 1))
                    + Vector3.UnitY * (214 + height);
                return Body.At(
                    point,
                    paint: inside ? Lining * (0.6f + row * 0.25f)
                        : row == 2 ? Robe
                        : Night
                );
            });
        }
    }

    /// <summary>Adds the lower part of the robe, with a ragged hem that glows.</summary>
    private void Skirt() =>
        Body.Sheet(
            columns: 16,
            rows: 4,
            (column, row) =>
            {
                var (z, x) = MathF.SinCos(-column * MathF.Tau / 16);
                float down =
                    row < 4 ? row * 0.25f
                    : column % 2 == 0 ? 0.8f
                    : 1 + 0.07f * MathF.Sin(column * 2.1f);
                float radius = 21 + 21 * MathF.Sqrt(down) + column % 2 * down * 6;
                var paint =
                    row == 4 && column % 2 == 1
                        ? Flame with
                        {
                            Glow = 0.3f,
                        }
                        : Paint.Mix(Robe, Night, down * (1 - column % 2 * 0.6f));
                return Body.At(new Vector3(x * radius, 142 - down * 112, z * radius * 0.82f - down * 4), paint: paint);
            },
            bothSides: true
        );

    /// <summary>Adds the right sleeve, the hand of bones in it, and a shoulder plate.</summary>
    private void Sleeve()
    {
        AlongBones(["arm_r", "forearm_r"], softness: 9, () =>
            With(Robe)
                .Tube(
                    [
                        RoundSection(ArmPoint(0), radius: 10),
                        RoundSection(ArmPoint(0.6f), radius: 9),
                        RoundSection(ArmPoint(1), radius: 9.5f),
                        new(ArmPoint(1.62f), Side: 13, Front: 11, Back: 21),
                        new(ArmPoint(1.64f), Side: 13.6f, Front: 11.6f, Back: 22) { Paint = Gold },
                        new(ArmPoint(1.76f), Side: 14, Front: 12, Back: 24) { Paint = Gold },
                        RoundSection(ArmPoint(1.6f), radius: 4, Ink),
                    ],
                    sides: 7
                )
        );
        Shaft("forearm_r", from: ArmPoint(1.4f), to: ArmPoint(2), radius: 3);
        With(Bone, "hand_r")
            .Ball(centre: JointPosition("weapon") + Vector3.UnitY * 3, radii: new(4, 8, 7.5f), sides: 6, bands: 3);
        for (int finger = -1; finger <= 2; finger++)
        {
            var root = JointPosition("weapon") + new Vector3(1, finger == 2 ? 4 : -1, finger * 4 - 1);
            Body.Spike(
                root,
                bend: root + new Vector3(3, -13, finger * 4),
                tip: root + new Vector3(-11, -16, finger * 4),
                width: 2.4f,
                thickness: 2.4f,
                sides: 3
            );
        }

        With(Gold, "arm_r")
            .Placed(
                position: ArmPoint(0) + new Vector3(3, 2, 0),
                turn: Turns.Euler(pitch: 0, yaw: 0, roll: -18),
                scale: 1,
                () =>
                {
                    Body.Loft(
                        [
                            CrossSection(-4, 0, side: 21, front: 18, back: 18),
                            CrossSection(0, 0, side: 20.5f, front: 17.5f, back: 17.5f),
                        ],
                        sides: 8
                    );
                    With(Night * 1.4f).Ball(Vector3.Zero, radii: new(19, 13, 16), sides: 8, bands: 2, lowest: 0);
                    With(Bone)
                        .Spike(
                            root: new(6, 7, 0),
                            bend: new(24, 10, 0),
                            tip: new(27, 34, 0),
                            width: 6,
                            thickness: 6,
                            sides: 5
                        );
                }
            );
    }

    /// <summary>Adds the staff with two horns at its top.</summary>
    private void Staff()
    {
        With(Night * 1.3f)
            .Tube(
                [
                    RoundSection(new(0, 0, -118), radius: 1),
                    RoundSection(new(0, 0, -90), radius: 3),
                    RoundSection(new(0, 0, 60), radius: 3.2f),
                    RoundSection(new(0, 0, 104), radius: 4),
                ],
                sides: 5,
                Vector3.UnitY
            );
        With(Gold).Ball(centre: new(0, 0, 104), radii: new(7, 7, 9), sides: 6, bands: 3);
        Body.Mirrored(() =>
            With(Gold)
                .Spike(
                    root: new(2, 0, 106),
                    bend: new(38, 0, 124),
                    tip: new(12, 0, 166),
                    width: 5.4f,
                    thickness: 4,
                    front: Vector3.UnitY,
                    tipPaint: Bone,
                    steps: 5
                )
        );
    }
}
