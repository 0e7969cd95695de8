namespace Orvane.Art.Monsters;

internal sealed class Wolf() : Beast("wolf", WolfBones(), shadowRadius: 0.75f)
{
    private static readonly Paint Fur = 0x62709A;
    private static readonly Paint Saddle = 0x343A5C;
    private static readonly Paint Pale = 0xD4DAE6;

    protected override float GaitSeconds => 0.52f;

    protected override float BodyThickness => 0.2f;

    protected override float ExtraSpacing => 0.7f;

    protected override Attack[] Attacks =>
        [
            BasicAttack(reach: 1.9f, roll: 90),
            BasicAttack(reach: 1.9f, roll: 55),
            new(Zone.Ahead(distance: 0.9f, radius: 0.9f), HitReaction.KnockDown, EffectLayers.Shock)
            {
                TravelMetres = 1,
            },
            new(Zone.Around(1.8f), HitReaction.Shove, EffectLayers.Whirl),
        ];

    protected override Pose GaitPose(float phase, float distance)
    {
        float share = 0.5f / distance;
        float rock = Curves.Wave(phase - 0.42f);
        var spine = Pose
            .Rest.Turn("chest", 7 * Curves.Wave(phase - 0.62f))
            .Turn("tail_1", 18 + 14 * Curves.Wave(phase - 0.2f));
        return (
            BendBody(
                    sink: 0.14f - 0.04f * Curves.Wave(phase - 0.2f),
                    forward: 0.03f * Curves.Wave(phase),
                    bow: 7 * rock,
                    neck: 14 - 7 * rock
                )
                .OpenJaw(14 + 6 * rock) + spine
        )
            .Stride("foot_l", phase, distance, groundShare: share, lift: 0.17f)
            .Stride("foot_r", phase: phase - 0.12f, distance, groundShare: share, lift: 0.17f)
            .Stride("hand_l", phase: phase - 0.45f, distance, groundShare: share, lift: 0.22f, z: 0.04f)
            .Stride("hand_r", phase: phase - 0.58f, distance, groundShare: share, lift: 0.22f, z: 0.04f);
    }

    protected override Motion[] AttackMotions() =>
        [
            Bite("attack", seconds: 0.9f, degreesToTheRight: 0),
            Bite("attack_1", seconds: 0.9f, degreesToTheRight: 34),
            Pounce(),
            SpinAttack(),
        ];

    protected override void ModelBody()
    {
        With(Fur);
        AlongBones(["hips", "chest", "neck", "head"], softness: 14, () =>
            Body.Tube(
                [
                    CrossSection(69, -56, side: 7, front: 6, back: 8),
                    CrossSection(68, -46, side: 15, front: 13, back: 15),
                    CrossSection(68, -30, side: 15, front: 13, back: 13),
                    CrossSection(69, -14, side: 14.5f, front: 13, back: 12),
                    CrossSection(68, 4, side: 19, front: 18, back: 21),
                    CrossSection(69, 22, side: 22, front: 22, back: 26),
                    CrossSection(76, 40, side: 19, front: 19, back: 22),
                    CrossSection(85, 56, side: 13, front: 13, back: 14),
                ],
                sides: 10,
                Vector3.UnitY
            )
        );
        BothSides(Legs);
        AlongBones(["tail_1", "tail_2", "tail_3"], softness: 10, () =>
            With(Fur)
                .Tube(
                    rings:
                    [
                        RoundSection(new(0, 72, -52), radius: 4.5f),
                        RoundSection(new(0, 71, -68), radius: 8),
                        RoundSection(new(0, 66, -84), radius: 11.5f, Saddle),
                        RoundSection(new(0, 62, -99), radius: 9, Fur),
                        RoundSection(new(0, 62, -108), radius: 6, Pale),
                        RoundSection(new(0, 66, -122), radius: 0, Pale),
                    ],
                    sides: 6,
                    front: Vector3.UnitY,
                    capFirst: false,
                    capLast: false
                )
        );
        Spray(Saddle, new(0, 90, -10), new(22, 24, 66));
        Spray(Pale, centre: new(0, 46, 20), radii: new(14, 22, 60), strength: 0.9f);
        Mane();
        AttachTo("head", Head, scale: 1.12f);
    }

    private static Skeleton WolfBones()
    {
        var trunk = new Skeleton { Pivot = new(0, 0.66f, 0) }
            .AddJoint("hips", "root", new(0, 68, -36))
            .AddJoint("chest", "hips", new(0, 69, -2))
            .AddJoint("neck", "chest", new(0, 74, 34))
            .AddJoint("head", "neck", new(0, 86, 58))
            .AddJoint("jaw", "head", new(0, 80, 66))
            .AddJoint("weapon", "head", new(0, 80, 88))
            .AddDanglingBones(
                "tail",
                parent: "hips",
                stiffness: 170,
                weight: 0,
                new(0, 72, -54),
                new(0, 70, -74),
                new(0, 63, -94),
                new(0, 66, -122)
            );
        return WithLegs(
                trunk,
                front: [new(15, 64, 24), new(16, 36, 17), new(15, 9, 25)],
                hind: [new(12, 66, -40), new(15, 41, -27), new(15, 21, -48)]
            )
            .AddDocks(125);
    }

    private Motion Pounce()
    {
        var flying = BendBody(sink: 0, forward: 0.5f, bow: -14, neck: 8)
            .RaisedBy(0.42f)
            .OpenJaw(46)
            .BothSides(side =>
                side.PlaceFoot("hand_r", 0.06f, 0.5f, 0.78f)
                    .Aim("hand_r", pitch: -30)
                    .PlaceFoot("foot_r", 0, 0.12f, 0)
                    .Aim("foot_r", pitch: 60)
            );
        Pose Landed(float sink, float jaw) =>
            BendBody(sink, forward: 0.6f, bow: 10, neck: 16)
                .OpenJaw(jaw)
                .BothSides(side => side.PlaceFoot("hand_r", 0.05f, 0, 0.6f).PlaceFoot("foot_r", 0, 0, 0.4f));
        return new Motion("skill", Stance)
            .Keyframe(0.35f, Crouch)
            .Keyframe(0.52f, Pose.Mix(Stance, Crouch, share: 1.25f))
            .Keyframe(0.72f, flying, Ease.Out)
            .Keyframe(0.86f, Landed(sink: 0.1f, jaw: 40), Ease.In)
            .ShowEffect(0.86f, "fx_dust")
            .Keyframe(0.98f, Landed(sink: 0.28f, jaw: 0), Ease.Out)
            .Keyframe(
                1.2f,
                BendBody(sink: 0.04f, forward: 0.2f, bow: -4, neck: 0)
                    .RaisedBy(0.12f)
                    .BothSides(side => side.PlaceFoot("hand_r", 0, 0.1f, 0.2f).PlaceFoot("foot_r", 0, 0.08f, 0.1f))
            )
            .Keyframe(1.34f, BendBody(sink: 0.16f, forward: -0.06f, bow: 2, neck: 8))
            .Keyframe(1.55f, Stance)
            .HitWindow(from: 0.72f, to: 0.96f);
    }

    private Motion SpinAttack()
    {
        var curled = BendBody(sink: 0.1f, forward: 0, bow: 0, neck: 10, look: 40).OpenJaw(42).RaisedBy(0.22f);
        return new Motion("skill_1", Stance)
            .Keyframe(0.45f, BendBody(sink: 0.26f, forward: -0.1f, bow: 6, neck: 10, look: -40).OpenJaw(16))
            .Keyframe(0.58f, curled.Turn("root", pitch: 0, yaw: 80), Ease.In)
            .Keyframe(0.8f, curled.Turn("root", pitch: 0, yaw: 300), Ease.Linear)
            .Keyframe(0.88f, Stance.Turn("root", pitch: 0, yaw: 360), Ease.Linear)
            .ShowEffect(0.88f, "fx_dust")
            .Keyframe(1, Crouch.Turn("root", pitch: 0, yaw: 360), Ease.Out)
            .Keyframe(1.35f, Stance.Turn("root", pitch: 0, yaw: 360))
            .HitWindow(from: 0.54f, to: 0.88f);
    }

    private void Legs()
    {
        AlongBones(["arm_r", "forearm_r", "hand_r"], softness: 6, () =>
            With(Fur)
                .Tube(
                    [
                        new(Centre: new(13, 78, 25), Side: 5, Front: 7, Back: 7),
                        new(Centre: new(16, 62, 24), Side: 9, Front: 13, Back: 13),
                        new(Centre: new(16, 38, 18), Side: 6.4f, Front: 7.4f, Back: 8),
                        RoundSection(new(15.5f, 24, 21), radius: 5.2f),
                        RoundSection(new(15, 6, 25), radius: 5.2f, Pale),
                    ],
                    sides: 6
                )
        );
        With(Pale);
        Paw("hand_r", ahead: 4, radii: new(7.6f, 6, 10), claws: Ink);
        AlongBones(["thigh_r", "shin_r", "foot_r"], softness: 6, () =>
            With(Fur)
                .Tube(
                    [
                        new(Centre: new(10, 77, -41), Side: 5, Front: 8, Back: 8),
                        new(Centre: new(13, 62, -38), Side: 9, Front: 15, Back: 14),
                        new(Centre: new(15, 42, -30), Side: 6.6f, Front: 8, Back: 10),
                        RoundSection(new(15, 23, -47), radius: 4.8f),
                        RoundSection(new(15, 5, -44), radius: 4.8f, Pale),
                    ],
                    sides: 6
                )
        );
        With(Pale);
        Paw("foot_r", ahead: 8, radii: new(7, 5.6f, 9.5f), claws: Ink);
    }

    private void Mane()
    {
        (string Bone, Vector3 Middle, float Radius, int Tufts)[] collars =
        [
            ("neck", new(0, 83, 54), Radius: 13, Tufts: 9),
            ("neck", new(0, 77, 41), Radius: 18, Tufts: 10),
            ("chest", new(0, 74, 24), Radius: 18, Tufts: 5),
        ];
        foreach (var (bone, middle, radius, tufts) in collars)
        {
            for (int tuft = 0; tuft < tufts; tuft++)
            {
                var (side, up) = MathF.SinCos((tuft - (tufts - 1) / 2f) * MathF.Tau / Math.Max(tufts, 9));
                var outwards = new Vector3(side, up, -up * 0.35f);
                var paint =
                    up > 0.5f ? Saddle
                    : up > -0.3f ? Fur
                    : Pale;
                var root = middle + outwards * radius * 0.8f;
                With(paint, bone)
                    .Spike(
                        root: root + Vector3.UnitZ * 4,
                        bend: root + outwards * 10,
                        tip: root + outwards * 14 + new Vector3(0, -2, -21),
                        width: 10.5f,
                        thickness: 6,
                        front: outwards,
                        tipPaint: Paint.Mix(paint, Pale, share: 0.35f),
                        steps: 2
                    );
            }
        }

        for (int tuft = 0; tuft < 3; tuft++)
        {
            var root = new Vector3(0, 82 - tuft * 2.6f, 4 - tuft * 15);
            With(Saddle, tuft < 2 ? "chest" : "hips")
                .Spike(
                    root,
                    bend: root + new Vector3(0, 8, -5),
                    tip: root + new Vector3(0, 10 - tuft, -19),
                    width: 7,
                    thickness: 6,
                    front: Vector3.UnitY,
                    tipPaint: Fur,
                    steps: 2
                );
        }
    }

    private void Head()
    {
        With(Fur)
            .Tube(
                [
                    CrossSection(1, -8, side: 9, front: 9, back: 9),
                    CrossSection(2, 1, side: 15, front: 13, back: 12),
                    CrossSection(2, 10, side: 14, front: 12, back: 9),
                    CrossSection(0, 17, side: 9, front: 7.5f, back: 5.5f),
                    CrossSection(-1, 26, side: 6.8f, front: 5.6f, back: 4.4f, paint: Pale * 0.85f),
                    CrossSection(-1.4f, 34, side: 5.4f, front: 4.6f, back: 3.8f, paint: Pale),
                ],
                sides: 10,
                Vector3.UnitY
            );
        Spray(Saddle, new(0, 13, 10), new(7, 12, 22));
        Spray(Pale, new(11, -5, 10), new(10, 8, 18));
        With(Ink with { Gloss = 0.6f }).Ball(centre: new(0, 1.2f, 34.5f), radii: new(4, 3, 3.2f), sides: 6, bands: 3);
        BothSides(() =>
        {
            With(Fur, "head");
            Eye(
                position: new(7.8f, 7, 14.2f),
                size: 3.5f,
                iris: Paint.Glowing(rgb: 0xFFC02E, glow: 0.6f),
                brow: Saddle,
                outwards: 38
            );
            With(Fur);
            Leaf(
                root: new(8, 9, 1),
                bend: new(12, 20, 0),
                tip: new(13, 30, -4),
                width: 7,
                thickness: 3.6f,
                front: new(0.4f, 0, 1),
                tipPaint: Saddle,
                sides: 6
            );
            With(0xA86878);
            Leaf(
                root: new(9, 11, 3.4f),
                bend: new(12.8f, 19.6f, 2.6f),
                tip: new(13.2f, 27, -1.4f),
                width: 4.6f,
                thickness: 2.4f,
                front: new(0.4f, 0, 1)
            );
            With(Pale)
                .Spike(
                    root: new(10, -3, 8),
                    bend: new(18, -3, 4),
                    tip: new(24, -6, -7),
                    width: 7,
                    thickness: 4,
                    front: Vector3.UnitX,
                    steps: 2
                );
            With(Ivory);
            for (int tooth = 0; tooth < 3; tooth++)
            {
                Thorn(
                    new(4 + tooth * 0.9f, -4, 31 - tooth * 5),
                    new(0, tooth == 0 ? -7 : -4, 0),
                    tooth == 0 ? 1.9f : 1.5f
                );
            }
            With(Ivory, "jaw");
            Thorn(new(3, -8, 28.4f), new(0.5f, 5, 0.5f), radius: 1.5f);
            Thorn(new(4.2f, -8, 22), new(0, 3.4f, 0), radius: 1.4f);
        });
        With(Pale, "jaw")
            .Tube(
                [
                    CrossSection(-7, 3, side: 9, front: 3, back: 5),
                    CrossSection(-8, 16, side: 6.6f, front: 1.6f, back: 4),
                    CrossSection(-8.4f, 31, side: 4, front: 1.2f, back: 2.6f),
                ],
                sides: 6,
                Vector3.UnitY
            );
        With(0xC43A52).Ball(centre: new(0, -6.6f, 17), radii: new(4.6f, 1.4f, 11), sides: 6, bands: 2);
        With(Gullet, "head").Ball(centre: new(0, -5.2f, 14), radii: new(6.4f, 3, 11), sides: 6, bands: 2);
    }
}
