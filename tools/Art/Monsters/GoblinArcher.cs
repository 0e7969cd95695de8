namespace Orvane.Art.Monsters;

internal sealed class GoblinArcher() : GoblinBody("goblin_archer", ArcherBones())
{
    private const float HalfBowCentimetres = 50;

    private const float BowToStringCentimetres = 14;

    private const float PullMetres = 0.3f;

    private static readonly Paint Cloth = 0x58309A;
    private static readonly Paint Feather = 0xFFB938;

    protected override float StoopDegrees => 20;

    protected override Pose RestingHands =>
        Pose
            .Rest.RightHand(0.4f, -0.62f, 0.25f, pitch: -30, yaw: -15)
            .LeftHand(-0.45f, -0.38f, 0.5f, pitch: -56, yaw: 0, roll: -14)
            .ScaleEvenly("arrow", size: 0.01f);

    protected override Pose Dead =>
        base.Dead.Aim("hand_l", pitch: -90, yaw: 0, roll: -90).ScaleEvenly("arrow", size: 0.01f);

    protected override Pose Thrown => base.Thrown.ScaleEvenly("arrow", size: 0.01f);

    protected override Attack[] Attacks => [.. Enumerable.Repeat(Attack.Shoot("shot_arrow"), 4)];

    protected override Pose GaitPose(float phase, float distance) =>
        WalkingPose(phase, distance, groundShare: 0.46f / distance, lean: 22, waddle: 4, armSwing: 0.22f)
            .ScaleEvenly("arrow", size: 0.01f);

    protected override Motion[] AttackMotions() =>
        [
            Shoot("attack", elevation: 0, sink: 0.1f, arrows: 1),
            Shoot("attack_1", elevation: 0, sink: 0.42f, arrows: 1),
            Shoot("skill", elevation: 35, sink: 0.3f, arrows: 1),
            Shoot("skill_1", elevation: 0, sink: 0.3f, arrows: 3),
        ];

    protected override void ModelBody()
    {
        ModelGoblin(skin: 0x7E9C34, belly: 0xB8C062);
        Belt();
        AttachTo("head", Hood);
        With(Cloth);
        AlongBones(["hood_1", "hood_2"], softness: 8, () =>
            Body.Spike(
                root: new(0, 122, -4),
                bend: new(0, 136, -26),
                tip: new(0, 112, -44),
                width: 11,
                thickness: 10,
                front: Vector3.UnitX,
                tipPaint: Cloth * 0.7f,
                steps: 4,
                sides: 6
            )
        );
        With(Cloth, "chest")
            .Loft(
                [
                    CrossSection(74, 0, side: 24, front: 17, back: 19, paint: Feather),
                    CrossSection(77, 0, side: 25, front: 16.5f, back: 18.5f),
                    CrossSection(88, 1, side: 21, front: 13, back: 15),
                    CrossSection(96, 3, side: 9, front: 8, back: 9),
                ],
                sides: 10
            );
        With(Cloth * 0.8f, "hips");
        TornCloth(left: new(-10, 50, 12), right: new(10, 50, 12), fall: new(0, -20, 6), bulge: new(0, 0, 2.5f));
        TornCloth(left: new(-13, 50, -10), right: new(13, 50, -10), fall: new(0, -23, -6), bulge: new(0, 0, -3));
        BothSides(() => Bracer(Leather, from: 1.45f, to: 1.95f, radius: 7, endRadius: 5.6f));
        With(Leather, "chest")
            .AddPlaced(
                position: new(3, 72, -21),
                turn: Turns.Euler(pitch: -10, yaw: 0, roll: -32),
                scale: 1,
                model: Quiver
            );
        AttachTo("weapon_l", Bow);
        AttachTo("arrow", () => Arrow(Vector3.Zero, new(0, -62, 0)));
    }

    private static Skeleton ArcherBones()
    {
        var bones = GoblinBones()
            .AddDanglingBones(
                "hood",
                parent: "head",
                stiffness: 120,
                weight: 0,
                new(0, 124, -8),
                new(0, 127, -26),
                new(0, 112, -44)
            );
        var nock = bones.PositionOf("weapon_l") / Centimetre + Vector3.UnitY * BowToStringCentimetres;
        return bones.AddJoint("nock", "weapon_l", nock).AddJoint("arrow", "nock", nock);
    }

    private Motion Shoot(string clip, float elevation, float sink, int arrows)
    {
        var (up, ahead) = MathF.SinCos(float.DegreesToRadians(elevation + 4));
        Pose Aiming(float twist, float draw) =>
            HandOnString(
                BendBody(-StoopDegrees - elevation * 0.4f, twist, sink)
                    .Turn("head", -elevation * 0.5f, -twist * 0.85f)
                    .LeftHand(0.12f, up * 0.98f, ahead * 0.98f, pitch: -90 - elevation)
                    .Move("nock", 0, draw, 0)
                    .ScaleEvenly("arrow", size: 1)
            );
        var loosed = Aiming(70, PullMetres).Move("nock", 0, -0.03f, 0).ScaleEvenly("arrow", size: 0.01f).OpenJaw(16);
        var motion = new Motion(clip, Stance).Keyframe(
            0.18f,
            BendBody(-8, twist: 25, sink).RightHand(0.35f, 0.5f, -0.2f, pitch: -150)
        );
        for (int shot = 0; shot < arrows; shot++)
        {
            float start = motion.Length;
            float release = start + (shot == 0 ? 0.56f : 0.26f);
            motion
                .Keyframe(start + 0.12f, Aiming(twist: 42, draw: 0.04f))
                .Keyframe(release - 0.06f, Aiming(68, PullMetres * 0.95f), Ease.Out)
                .Keyframe(release, Aiming(70, PullMetres))
                .Keyframe(release + 0.02f, loosed, Ease.Linear)
                .HitWindow(release, release + 0.08f)
                .Keyframe(
                    release + 0.14f,
                    loosed.Move("nock", 0, 0, 0).RightHand(0.55f, 0.2f, -0.45f, pitch: -120, yaw: 40)
                        + Pose.Rest.Aim("hand_l", pitch: 14),
                    Ease.Out
                );
        }

        return motion.Keyframe(motion.Length + 0.38f, Stance);
    }

    private Pose HandOnString(Pose pose)
    {
        var solved = new SolvedPose(Bones, pose);
        float arm = Vector3.Distance(Bones.PositionOf("arm_r"), Bones.PositionOf("hand_r"));
        var direction =
            (solved.Positions[Bones["nock"]] - solved.Positions[Bones["arm_r"]] + new Vector3(0.04f, 0, -0.04f)) / arm;
        return pose.RightHand(direction.X, direction.Y, direction.Z, pitch: -90);
    }

    private void Hood()
    {
        Ring[] rings =
        [
            CrossSection(4, 0, side: 17, front: 12, back: 14),
            CrossSection(16, 1, side: 21.5f, front: 18, back: 18.5f),
            CrossSection(29, 1, side: 20.5f, front: 19, back: 19),
        ];
        With(Cloth * 0.85f).Loft(rings, sides: 8, capFirst: false, capLast: false, arc: (From: 155, To: 385));
        With(Cloth)
            .Loft(
                [
                    CrossSection(28, 1, side: 21.5f, front: 22, back: 19.5f, paint: Feather),
                    CrossSection(30.5f, 1, side: 20.5f, front: 21, back: 19),
                    CrossSection(37, 0, side: 15, front: 15, back: 16),
                    CrossSection(42, -3, side: 5, front: 6, back: 8),
                ],
                sides: 10
            );
        With(0xE8452C);
        Leaf(
            root: new(13, 33, 6),
            bend: new(20, 46, 0),
            tip: new(20, 54, -16),
            width: 4.4f,
            thickness: 1.4f,
            front: Vector3.UnitX,
            tipPaint: Feather
        );
    }

    private void Quiver()
    {
        Body.Loft(
            [
                CrossSection(-18, 0, side: 4.5f, front: 4.5f, back: 4.5f),
                CrossSection(12, 0, side: 6.5f, front: 6, back: 6),
                CrossSection(16, 0, side: 7.4f, front: 7, back: 7, paint: Gold),
            ],
            sides: 6
        );
        for (int arrow = -1; arrow <= 1; arrow++)
            ArrowFeathers(new(arrow * 5, 34 - arrow * arrow * 4, 0), new(-arrow * 2, -20, 0));
    }

    private void ArrowFeathers(Vector3 end, Vector3 direction)
    {
        With(Feather);
        Leaf(
            end,
            bend: end + direction * 0.3f,
            tip: end + direction,
            width: 3.6f,
            thickness: 1.6f,
            front: Vector3.UnitZ,
            tipPaint: 0xE8452C,
            sides: 3
        );
    }

    private void Arrow(Vector3 nock, Vector3 tip)
    {
        With(Wood * 1.3f).Rod(nock, to: tip, radius: 1.1f, sides: 3);
        ArrowFeathers(nock, (tip - nock) * 0.28f);
        With(Steel);
        Thorn(tip, direction: (tip - nock) * 0.18f, radius: 3.2f, sides: 4);
    }

    private void Bow()
    {
        foreach (int end in (int[])[-1, 1])
        {
            var tip = new Vector3(0, BowToStringCentimetres, end * HalfBowCentimetres);
            With(Wood, "weapon_l")
                .Tube(
                    rings:
                    [
                        RoundSection(Vector3.Zero, radius: 2.6f, Leather * 0.6f),
                        RoundSection(new(0, -2, end * 14), radius: 3.2f),
                        RoundSection(new(0, 2, end * 32), radius: 2.6f),
                        RoundSection(tip, radius: 1.8f, Ivory),
                        RoundSection(tip + new Vector3(0, -5, end * 11), radius: 0, Ivory),
                    ],
                    sides: 5,
                    front: Vector3.UnitX,
                    capFirst: false,
                    capLast: false
                );
            With(Ivory)
                .Tube(
                    rings:
                    [
                        RoundSection(tip, radius: 0.7f),
                        RoundSection(tip with { Z = 0 }, radius: 0.7f) with
                        {
                            Binding = Bones["nock"],
                        },
                    ],
                    sides: 3,
                    front: Vector3.UnitX,
                    capFirst: false,
                    capLast: false
                );
        }
    }
}
