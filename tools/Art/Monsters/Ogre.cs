namespace Orvane.Art.Monsters;

internal sealed class Ogre() : Biped("ogre", OgreBones(), shadowRadius: 1.25f)
{
    private static readonly Paint Skin = new(Paint.Rgb(0x56508E), Gloss: 0.25f);
    private static readonly Paint Belly = 0x9480AC;
    private static readonly Paint Hair = 0xC0481E;
    private static readonly Paint Pelt = 0x6A4428;

    protected override float GaitSeconds => 0.86f;

    protected override float Heaviness => 1.5f;

    protected override float ExtraSpacing => 1.2f;

    protected override float StoopDegrees => 10;

    protected override float BodyThickness => 0.56f;

    protected override float EntranceHeight => 5;

    protected override Pose RestingHands =>
        Pose
            .Rest.RightHand(0.45f, -0.62f, 0.3f, pitch: -32, yaw: 26)
            .LeftHand(-0.42f, -0.76f, 0.22f, pitch: -20, yaw: 20);

    protected override WeaponTrail[] Trails => [new("weapon", From: 0.2f, To: 1.9f, Colour: "#FFC470")];

    protected override CameraAngle BoastCamera => SeenFromBelow;

    protected override (Pose Pose, CameraAngle Camera)[] NumberedBoasts =>
        [.. base.NumberedBoasts, Laughing, ShowingFist, ClubOnShoulder, ClimbingOutOfGround];

    private (Pose Pose, CameraAngle Camera) Laughing =>
        (
            BendBody(bow: -20, twist: 0, sink: 0.14f)
                .Turn("head", pitch: -6, yaw: 0, roll: 10)
                .OpenJaw(30)
                .RightHand(0.5f, -0.55f, 0.55f, pitch: -30, yaw: 40)
                .LeftHand(-0.05f, -0.6f, 0.62f, pitch: -60, yaw: 40),
            new(FromDegrees: -36, ToDegrees: -10, DegreesFromAbove: 2)
        );

    private (Pose Pose, CameraAngle Camera) ShowingFist =>
        (
            BendBody(bow: 8, twist: 34, sink: 0.2f)
                .Turn("head", pitch: 0, yaw: -10)
                .OpenJaw(24)
                .RightHand(0.6f, -0.5f, -0.3f, pitch: -20, yaw: 60)
                .LeftHand(-0.1f, 0.02f, 0.9f, pitch: -80),
            new(FromDegrees: 36, ToDegrees: 12, DegreesFromAbove: -8)
        );

    private (Pose Pose, CameraAngle Camera) ClubOnShoulder =>
        (
            BendBody(bow: -6, twist: -18, sink: 0.08f)
                .Turn("head", pitch: 4, yaw: 12)
                .OpenJaw(14)
                .RightHand(0.35f, -0.1f, 0.35f, pitch: -135, yaw: 10)
                .LeftHand(-0.55f, -0.55f, 0.3f, pitch: -40, yaw: -40),
            new(FromDegrees: 44, ToDegrees: 14, DegreesFromAbove: -10)
        );

    private (Pose Pose, CameraAngle Camera) ClimbingOutOfGround =>
        (
            BendBody(bow: 30, twist: 0, sink: 0.36f, forward: 0.1f)
                .Turn("head", pitch: -10)
                .OpenJaw(34)
                .RightHand(0.75f, -0.1f, 0.45f, pitch: -60, yaw: 60)
                .LeftHand(-0.7f, 0.25f, 0.5f, pitch: -110, yaw: -20),
            new(FromDegrees: -24, ToDegrees: 12, DegreesFromAbove: -4)
        );

    protected override Attack[] Attacks =>
        [
            BasicAttack(3.3f, roll: 10, HitReaction.Shove),
            BasicAttack(3.3f, roll: 70, HitReaction.Shove),
            new(Zone.Around(3.8f), Reaction: HitReaction.Stun, EffectLayers.Shock, EffectLayers.Dust)
            {
                HasWarning = true,
                CameraShakeDegrees = 1,
            },
            new(
                Zone.Ahead(distance: 1.8f, radius: 2.8f),
                Reaction: HitReaction.Pin,
                EffectLayers.Shock,
                EffectLayers.Rubble
            )
            {
                Tint = Tint.Amber,
                HasWarning = true,
                CameraShakeDegrees = 1.6f,
            },
            ThrowDown(1.8f),
        ];

    protected override Pose BreathingPose(float phase) =>
        base.BreathingPose(phase).ScaleEvenly("belly", 1 + 0.035f * Curves.Wave(phase * 2));

    protected override Pose GaitPose(float phase, float distance) =>
        WalkingPose(phase, distance, groundShare: 1.1f / distance, lean: 3, waddle: 7, armSwing: 0.3f)
            .Move("belly", 0, -0.045f * Curves.Wave(phase * 2 - 0.15f), 0);

    protected override Motion StartBoast(Motion motion) => AddStamp(motion, durationFactor: 0.8f);

    protected override Motion[] AttackMotions() =>
        [
            Sweep("attack", durationFactor: 1.45f),
            Chop("attack_1", durationFactor: 1.45f),
            Stamp("skill", durationFactor: 1.4f),
            LeapingSmash("skill_1", durationFactor: 1.6f, height: 1.3f, effect: "fx_slam"),
            Grab(),
        ];

    protected override void ModelBody()
    {
        With(Skin);
        AlongBones(["hips", "chest"], softness: 26, () =>
            Body.Loft(
                [
                    CrossSection(92, 0, side: 28, front: 22, back: 26),
                    CrossSection(110, 0, side: 50, front: 38, back: 40),
                    CrossSection(140, 0, side: 55, front: 42, back: 40),
                    CrossSection(172, 0, side: 55, front: 40, back: 42),
                    CrossSection(204, -2, side: 66, front: 42, back: 50),
                    CrossSection(232, -2, side: 62, front: 36, back: 48),
                    CrossSection(252, 4, side: 40, front: 26, back: 34),
                    CrossSection(262, 14, side: 18, front: 16, back: 18),
                ],
                sides: 12
            )
        );
        With(Skin, "belly").Ball(centre: new(0, 148, 20), radii: new(51, 44, 47), sides: 12, bands: 6);
        BothSides(() =>
            With(Skin, "chest")
                .Ball(
                    centre: new(27, 206, 27),
                    radii: new(33, 23, 17),
                    sides: 8,
                    bands: 4,
                    turn: Turns.Euler(pitch: -10, yaw: 15, roll: 8),
                    squareness: 2.6f
                )
        );
        Spray(Belly, centre: new(0, 160, 62), radii: new(58, 78, 46), strength: 0.9f);
        Spray(Skin * 0.68f, new(0, 230, -46), new(70, 70, 40));
        With(Skin * 0.6f, "belly").Ball(FrontPoint(0, 139), radii: new(3.6f, 3, 1.5f), sides: 5, bands: 2);
        BothSides(Limbs);
        AttachTo("head", Head, scale: 1.3f);
        Clothes();
        AttachTo("arm_l", ShoulderPlate, scale: 1.08f);
        AttachTo("weapon", Club);
    }

    private static Skeleton OgreBones() =>
        new BipedBuild(
            Chest: new(0, 165, 0),
            Head: new(0, 244, 28),
            Jaw: new(0, 256, 28),
            Arm: [new(72, 226, 0), new(94, 170, -8), new(104, 116, 2), new(106, 98, 4)],
            Leg: [new(29, 112, 0), new(37, 64, 8), new(40, 17, 0)],
            NamePlateHeight: 345
        )
            .CreateSkeleton()
            .AddJoint("belly", "hips", new(0, 148, 20))
            .AddJoint("mane", "chest", new(0, 254, -16))
            .AddJoint("apron", "hips", new(0, 108, 46))
            .AddJoint("train", "hips", new(0, 108, -30))
            .AddDanglingBones(
                "knot",
                parent: "head",
                stiffness: 90,
                weight: 0.2f,
                new(0, 312, 20),
                new(0, 326, 2),
                new(0, 298, -26)
            );

    private void Limbs()
    {
        With(Skin);
        Arm(sides: 8, 28, 25, 18, 24, 16);
        With(Skin, "arm_r").Ball(ArmPoint(0.04f), radii: new(31, 31, 31), sides: 8, bands: 5);
        Leg(sides: 8, 28, 28, 20, 21, 15);
        Fist(Skin * 0.92f, size: 19);
        Foot(skin: Skin * 0.85f, width: 21, length: 31, claws: Ivory * 0.85f);
        Bracer(paint: Iron * 0.6f, from: 1.52f, to: 1.95f, radius: 26, endRadius: 21);
        With(Ivory);
        for (int stud = -1; stud <= 1; stud++)
        {
            var outwards = Vector3.Transform(Vector3.UnitX, Turns.Euler(0, stud * 55));
            Thorn(root: ArmPoint(1.72f) + outwards * 20, direction: outwards * 17, radius: 6, sides: 4);
        }
    }

    private void Head()
    {
        With(Skin, "head")
            .Loft(
                [
                    CrossSection(6, 4, side: 20, front: 20, back: 16),
                    CrossSection(14, 3, side: 25, front: 23, back: 20),
                    CrossSection(24, 2, side: 24, front: 22, back: 22),
                    CrossSection(34, 1, side: 22, front: 22, back: 21),
                    CrossSection(43, -1, side: 17, front: 16, back: 17),
                    CrossSection(50, -3, side: 7, front: 7, back: 8),
                ],
                sides: 12
            );
        BothSides(() =>
        {
            Eye(
                FrontPoint(10, 29),
                size: 5.4f,
                iris: Paint.Glowing(rgb: 0xFFC83A, glow: 0.6f),
                brow: Hair * 0.8f,
                outwards: 20
            );
            With(Skin * 1.1f).Ball(centre: new(6, 18.5f, 25), radii: new(4.6f, 4, 4.6f), sides: 5, bands: 3);
            With(Skin);
            Leaf(
                root: new(21, 24, 0),
                bend: new(31, 25, -2),
                tip: new(40, 35, -7),
                width: 7.5f,
                thickness: 3.4f,
                front: Vector3.UnitZ,
                tipPaint: Belly
            );
            if (!OmitsHeadgear)
            {
                With(Ivory * 0.7f)
                    .Spike(
                        root: new(13, 41, 5),
                        bend: new(27, 47, 6),
                        tip: new(25, 64, 12),
                        width: 6,
                        thickness: 6,
                        tipPaint: Ivory,
                        sides: 5
                    );
            }
        });
        With(Paint.Mix(Skin, to: 0xD8808A, share: 0.5f))
            .Ball(centre: new(0, 21, 26), radii: new(6.4f, 7.5f, 7), sides: 6, bands: 4);
        With(Gullet).Ball(centre: new(0, 8, 8), radii: new(20, 7, 18), sides: 8, bands: 2);
        With(Skin, "jaw")
            .Loft(
                [
                    CrossSection(-10, 12, side: 12, front: 12, back: 10, paint: Belly),
                    CrossSection(-4, 9, side: 23, front: 22, back: 16, paint: Belly),
                    CrossSection(8, 6, side: 28, front: 27, back: 18),
                    CrossSection(9, 6, side: 23, front: 23, back: 15, paint: Gullet),
                ],
                sides: 10
            );
        BothSides(() =>
        {
            With(Ivory * 0.9f)
                .Spike(
                    root: new(16, 5, 25),
                    bend: new(22, 14, 33),
                    tip: new(21, 29, 31),
                    width: 5.2f,
                    thickness: 5.2f,
                    tipPaint: Ivory,
                    sides: 5
                );
            With(Ivory).Box(new(4.6f, 10, 29), new(6, 6.5f, 3), Turns.Euler(pitch: 0, yaw: 10, roll: -5));
        });
        With(Hair * 0.8f)
            .Spike(
                root: new(0, -5, 22),
                bend: new(0, -16, 28),
                tip: new(0, -28, 25),
                width: 10,
                thickness: 7,
                tipPaint: Hair,
                sides: 5
            );
        if (!OmitsHeadgear)
            With(Gold, "head").Rod(new(0, 47, -4), new(0, 55, -7), radius: 6.4f);
    }

    private void Clothes()
    {
        With(Hair * 0.8f);
        if (!OmitsHeadgear)
        {
            AlongBones(["knot_1", "knot_2"], softness: 10, () =>
                Leaf(
                    root: new(0, 312, 20),
                    bend: new(0, 348, 2),
                    tip: new(0, 294, -32),
                    width: 13,
                    thickness: 13,
                    front: Vector3.UnitX,
                    tipPaint: Hair * 1.15f,
                    sides: 6
                )
            );
        }
        With(Leather * 0.7f, "hips")
            .Loft(
                [
                    CrossSection(104, 4, side: 52, front: 48, back: 46),
                    CrossSection(122, 4, side: 58, front: 58, back: 48),
                ],
                sides: 12
            );
        With(Gold).Ball(centre: new(0, 112, 58), radii: new(17, 7, 15), sides: 8, bands: 2, turn: Turns.Euler(108));
        AlongBones(["hips", "chest"], softness: 26, () =>
            With(Leather * 0.8f)
                .Tube(
                    Array.ConvertAll<Vector3, Ring>(
                        [
                            new(48, 118, -26),
                            new(24, 160, -39),
                            new(-10, 204, -52),
                            new(-38, 238, -34),
                            new(-42, 250, 0),
                            FrontPoint(-36, 230),
                            FrontPoint(-20, 208),
                            FrontPoint(4, 186),
                        ],
                        point => new Ring(point, Side: 9, Front: 4, Back: 4)
                    ),
                    sides: 4
                )
        );
        With(Ivory, "chest").Ball(FrontPoint(2, 186), radii: new(12, 12, 8), sides: 6, bands: 4);
        With(Ink).Ball(FrontPoint(-3, 186), radii: new(3.4f, 3.6f, 1.5f), sides: 4, bands: 2);
        Body.Ball(FrontPoint(7, 186), radii: new(3.4f, 3.6f, 1.5f), sides: 4, bands: 2);
        With(Hair * 0.8f, "apron");
        TornCloth(left: new(-26, 108, 46), right: new(26, 108, 46), fall: new(0, -62, 10), bulge: new(0, 0, 6));
        With(Pelt, "train");
        TornCloth(
            left: new(-40, 108, -30),
            right: new(40, 108, -30),
            fall: new(0, -56, -14),
            bulge: new(0, 0, -12),
            tatters: 3,
            spread: 1
        );
        BothSides(() =>
        {
            Body.Binding = Bones.Blend("hips", "thigh_r", share: 0.4f);
            TornCloth(
                left: new(42, 110, 34),
                right: new(44, 110, -28),
                fall: new(18, -42, 0),
                bulge: new(13, 0, 0),
                tatters: 3,
                spread: 1.1f
            );
        });
        for (int tuft = 0; tuft < 4; tuft++)
        {
            var root = new Vector3(0, 254, -16) + new Vector3(0, -tuft * tuft * 3 - tuft * 9, -MathF.Sqrt(tuft) * 18);
            With(Hair * 0.7f, "mane")
                .Spike(
                    root,
                    bend: root + new Vector3(0, 14, -14),
                    tip: root + new Vector3(0, 10 - tuft * 6, -36),
                    width: 17,
                    thickness: 11,
                    front: Vector3.UnitY,
                    tipPaint: Hair,
                    steps: 2
                );
        }
    }

    private void ShoulderPlate() =>
        Body.AddPlaced(position: new(-3, 4, 0), turn: Turns.Euler(pitch: 0, yaw: 0, roll: 26), scale: 1, () =>
        {
            With(Gold * 0.8f)
                .Loft(
                    [
                        CrossSection(-5, 0, side: 39, front: 39, back: 39),
                        CrossSection(3, 0, side: 38, front: 38, back: 38),
                    ],
                    sides: 10
                );
            With(Iron * 0.6f).Ball(centre: new(0, 2, 0), radii: new(35, 27, 35), sides: 10, bands: 3, lowest: 0);
            for (int spike = -1; spike <= 1; spike++)
            {
                var root = new Vector3(-6, 24 - spike * spike * 6, spike * 19);
                With(Ivory * 0.8f)
                    .Spike(
                        root,
                        bend: root + new Vector3(-12, 16, spike * 8),
                        tip: root + new Vector3(-4, 40 - spike * spike * 10, spike * 12),
                        width: 8.5f,
                        thickness: 8.5f,
                        tipPaint: Ivory,
                        sides: 5
                    );
            }
        });

    private void Club() => Body.AddPlaced(Vector3.Zero, turn: Turns.Euler(90), scale: 1, () =>
        {
            Ring At(float y, float radius, Paint? paint = null) =>
                CrossSection(y, 0, side: radius, front: radius, back: radius, paint);
            With(Wood * 0.75f)
                .Loft(
                    [
                        At(-36, radius: 10),
                        At(-26, radius: 7),
                        At(30, radius: 8),
                        At(90, radius: 16),
                        At(150, radius: 24, Wood),
                        At(176, radius: 22, Wood),
                        At(184, radius: 12, Wood * 1.3f),
                    ],
                    sides: 8
                );
            foreach (var (y, radius) in ((float, float)[])[(108, 21), (154, 26.5f)])
            {
                With(Iron * 0.6f).Loft([At(y - 7, radius - 1), At(y + 7, radius)], sides: 8);
                With(Steel);
                for (int spike = 0; spike < 5; spike++)
                {
                    var outwards = Vector3.Transform(Vector3.UnitX, Turns.Euler(0, spike * 72 + y * 0.8f));
                    Thorn(
                        root: Vector3.UnitY * y + outwards * (radius - 3),
                        direction: outwards * 20,
                        radius: 7,
                        sides: 4
                    );
                }
            }
        });
}
