namespace Orvane.Art.Monsters;

internal sealed class Golem() : Biped("golem", GolemBuild.CreateSkeleton(), shadowRadius: 1.1f)
{
    private static readonly Paint Stone = 0x565F7C;
    private static readonly Paint Moss = 0x486E2C;
    private static readonly Paint Light = Paint.Glowing(rgb: 0x20B8E8, glow: 0.55f);

    private static readonly BipedBuild GolemBuild = new(
        Chest: new(0, 125, 0),
        Head: new(0, 192, 30),
        Jaw: new(0, 196, 30),
        Arm: [new(68, 188, 0), new(88, 136, -6), new(96, 78, 2), new(97, 58, 4)],
        Leg: [new(28, 96, 0), new(35, 58, 6), new(38, 18, 0)],
        NamePlateHeight: 265
    );

    private int rockCount;

    protected override float Speed => 2;

    protected override float GaitSeconds => 0.95f;

    protected override float Heaviness => 1.5f;

    protected override float ExtraSpacing => 1.2f;

    protected override float StoopDegrees => 10;

    protected override Pose RestingHands => Pose.Rest.BothHands(0.26f, -0.82f, 0.25f, pitch: -20, yaw: -20);

    protected override Pose Crouch =>
        BendBody(bow: 18, twist: 8, sink: 0.3f, forward: -0.08f).BothHands(0.2f, -0.62f, 0.4f, pitch: -40, yaw: -20);

    protected override CameraAngle BoastCamera => SeenFromBelow;

    protected override (Pose Pose, CameraAngle Camera)[] NumberedBoasts =>
        [
            .. base.NumberedBoasts,
            (
                BendBody(bow: 24, twist: -16, sink: 0.24f, forward: 0.1f)
                    .Turn("head", pitch: -8)
                    .OpenJaw(24)
                    .BothHands(0.72f, -0.42f, 0.4f, pitch: -30, yaw: 30),
                new(FromDegrees: -38, ToDegrees: -12, DegreesFromAbove: -8)
            ),
        ];

    protected override Attack[] Attacks =>
        [
            BasicAttack(2.6f, roll: 80, HitReaction.Shove),
            BasicAttack(2.6f, roll: 175, HitReaction.Shove),
            new(Zone.Ahead(distance: 1.6f, radius: 1.5f), HitReaction.KnockDown, EffectLayers.Shock)
            {
                HasWarning = true,
                CameraShakeDegrees = 0.8f,
            },
            new(Zone.Around(3.3f), Reaction: HitReaction.Launch, EffectLayers.Shock, EffectLayers.Spikes)
            {
                Tint = Tint.Ice,
                HasWarning = true,
                CameraShakeDegrees = 1.2f,
            },
            ThrowDown(1.6f),
        ];

    protected override Pose GaitPose(float phase, float distance) =>
        WalkingPose(phase, distance, groundShare: 0.94f / distance, lean: 2, waddle: 8, armSwing: 0.4f);

    protected override Motion StartBoast(Motion motion) => AddStamp(motion, durationFactor: 0.8f);

    protected override Motion[] AttackMotions() =>
        [Punch(), Backhand(), Hammer(), Stamp("skill_1", durationFactor: 1.5f), Grab()];

    protected override Motion Die()
    {
        var sagging = BendBody(bow: 14, twist: -10, sink: 0.4f, forward: 0, tilt: 8)
            .Turn("head", pitch: 20)
            .BothHands(0.3f, -0.65f, 0.2f, pitch: -10)
            .OpenJaw(20);
        Pose Heap(float spread) =>
            BendBody(bow: 0, twist: 0, sink: 0.86f, forward: -0.35f)
                .Turn("chest", pitch: 38, yaw: 10, roll: -8)
                .Move("chest", 0, -0.25f * spread, 0.05f)
                .BothHands(0.7f, -0.26f, 0.45f, pitch: -80, yaw: 30)
                .Swivel("foot_r", degrees: -60)
                .Swivel("foot_l", degrees: 60)
                .OpenJaw(24)
                .Move("head", 0.2f * spread, -0.05f * spread, 0.42f * spread)
                .Turn("head", pitch: -40 * spread, yaw: 30 * spread, roll: 35 * spread)
                .BothSides(side => side.Move("arm_r", 0.12f * spread, -0.22f * spread, 0.1f * spread));
        return ShakeHead(
                new Motion("die", Stance).Keyframe(0.14f, Recoiling, Ease.Out).Keyframe(0.55f, sagging),
                sagging,
                seconds: 0.3f
            )
            .Keyframe(1.15f, Heap(1), Ease.In)
            .ShowEffect(1.15f, "fx_dust")
            .Keyframe(1.27f, Heap(0.8f), Ease.Out)
            .Keyframe(1.4f, Heap(1), Ease.In)
            .Keyframe(1.7f, Heap(1));
    }

    protected override void ModelBody()
    {
        Rock("hips", centre: new(0, 100, 0), radii: new(40, 26, 30), shade: 0.8f);
        With(Light).Ball(centre: new(0, 124, 0), radii: new(25, 20, 20), sides: 6, bands: 3);
        Rock("chest", centre: new(0, 168, -4), radii: new(58, 50, 44), shade: 1, sides: 9, bands: 5);
        Rock("chest", centre: new(0, 202, -20), radii: new(40, 28, 34), shade: 0.9f);
        GlowingHeart();
        BothSides(Limbs);
        Crystal("chest", root: new(-14, 215, -26), direction: new(-14, 52, -16), radius: 12);
        Crystal("chest", root: new(14, 212, -32), direction: new(18, 38, -22), radius: 10);
        Crystal("chest", root: new(0, 190, -42), direction: new(-2, 24, -36), radius: 10);
        Crystal("arm_r", root: new(76, 208, -2), direction: new(14, 34, -4), radius: 9);
        Crystal("arm_r", root: new(88, 200, 6), direction: new(20, 18, 6), radius: 6);
        AttachTo("head", Head, scale: 1.15f);
    }

    private Motion Punch() =>
        new Motion("attack", Stance)
            .Keyframe(
                0.55f,
                BendBody(bow: -10, twist: 52, sink: 0.14f, forward: -0.18f)
                    .RightHand(0.42f, 0.05f, -0.35f, pitch: -85, yaw: 10)
                    .LeftHand(-0.1f, -0.35f, 0.65f, pitch: -70)
            )
            .Keyframe(
                0.72f,
                Lunge(bow: 20, twist: -38)
                    .RightHand(-0.15f, -0.45f, 0.88f, pitch: -65, yaw: -10)
                    .LeftHand(-0.4f, -0.5f, -0.3f, pitch: -30)
                    .OpenJaw(20),
                Ease.In
            )
            .Keyframe(
                1,
                Lunge(bow: 25, twist: -46, sink: 0.32f)
                    .RightHand(-0.2f, -0.52f, 0.82f, pitch: -60, yaw: -12)
                    .LeftHand(-0.4f, -0.45f, -0.4f, pitch: -20),
                Ease.Out
            )
            .Keyframe(1.55f, Stance)
            .HitWindow(from: 0.65f, to: 0.84f);

    private Motion Backhand() =>
        new Motion("attack_1", Stance)
            .Keyframe(
                0.55f,
                BendBody(bow: 12, twist: -60, sink: 0.22f, forward: -0.1f)
                    .RightHand(-0.6f, -0.3f, 0.5f, pitch: -80, yaw: -70)
                    .LeftHand(-0.4f, -0.6f, -0.3f, pitch: 0)
            )
            .Keyframe(0.72f, Lunge(bow: 16, twist: -5).RightHand(0, -0.5f, 0.86f, pitch: -60).OpenJaw(20), Ease.In)
            .Keyframe(1, Lunge(bow: 4, twist: 48).RightHand(0.9f, -0.25f, 0.1f, pitch: -70, yaw: 85), Ease.Out)
            .Keyframe(1.55f, Stance)
            .HitWindow(from: 0.64f, to: 0.88f);

    private Motion Hammer()
    {
        var down = BendBody(bow: 44, twist: 0, sink: 0.4f, forward: 0.15f)
            .BothHands(-0.3f, -0.58f, 0.7f, pitch: -55)
            .OpenJaw(24);
        return new Motion("skill", Stance)
            .Keyframe(0.35f, BendBody(bow: 0, twist: 0, sink: 0.18f).BothHands(0.3f, 0, 0.7f, pitch: -90))
            .Keyframe(
                0.85f,
                BendBody(bow: -28, twist: 0, sink: 0.02f, forward: -0.12f)
                    .BothHands(-0.25f, 0.88f, -0.15f, pitch: -190)
                    .OpenJaw(16)
            )
            .Keyframe(
                0.98f,
                BendBody(bow: 10, twist: 0, sink: 0.16f).BothHands(-0.3f, 0.45f, 0.8f, pitch: -115),
                Ease.In
            )
            .Keyframe(1.06f, down, Ease.Linear)
            .ShowEffect(1.06f, "fx_slam")
            .Keyframe(1.16f, down + Pose.Rest.Move("hips", 0, 0.05f, 0), Ease.Out)
            .Keyframe(1.45f, down)
            .Keyframe(2.1f, Stance)
            .HitWindow(from: 1.02f, to: 1.16f);
    }

    private void Limbs()
    {
        Rock("arm_r", centre: ArmPoint(0) + new Vector3(4, 4, 0), radii: new(33, 29, 32), shade: 1.08f, sides: 7);
        Rock("arm_r", centre: ArmPoint(0.65f), radii: new(20, 25, 21), shade: 0.75f, sides: 6, bands: 3);
        With(Light).Ball(ArmPoint(1), radii: new(13), sides: 5, bands: 3);
        Rock("forearm_r", centre: ArmPoint(1.58f), radii: new(27, 33, 28), shade: 1, sides: 7);
        Rock("hand_r", centre: JointPosition("weapon"), radii: new(22, 19, 26), shade: 0.85f, sides: 6, bands: 3);
        for (int finger = -1; finger <= 1; finger++)
        {
            Rock(
                "hand_r",
                centre: JointPosition("weapon") + new Vector3(-3, -17, finger * 15),
                radii: new(18, 11, 9),
                shade: 1.05f,
                sides: 4,
                bands: 3
            );
        }
        Rock(
            "hand_r",
            centre: JointPosition("weapon") + new Vector3(-17, -2, 20),
            radii: new(9, 14, 9),
            shade: 1.05f,
            sides: 4,
            bands: 3
        );
        Rock("thigh_r", centre: LegPoint(0.5f), radii: new(23, 29, 24), shade: 0.8f, sides: 6, bands: 3);
        Rock("shin_r", centre: LegPoint(1.5f), radii: new(23, 27, 24), shade: 1, sides: 6);
        With(Stone * 0.8f, "foot_r").Box(JointPosition("foot_r") with { Y = 11, Z = 8 }, new(46, 22, 60), bevel: 7);
    }

    private void Rock(string bone, Vector3 centre, Vector3 radii, float shade, int sides = 7, int bands = 4)
    {
        const float dentDepth = 0.24f;
        const float lowestMoss = 160;
        var random = new Random(++rockCount);
        var dents = new Dictionary<Vector3, Vector3>();
        int start = Body.Vertices.Length;
        WithFacets(() =>
            Body.AddChanged(
                () => With(Stone, bone).Ball(centre, radii * new Vector3(1, 0.92f, 1), sides, bands, squareness: 2.8f),
                vertex => vertex with { Position = Dent(vertex.Position) }
            )
        );

        for (int first = start; first < Body.Vertices.Length; first += 3)
        {
            var face = Body.Vertices.Slice(first, 3);
            var normal = Vector3.Cross(face[1].Position - face[0].Position, face[2].Position - face[0].Position);
            bool looksUp = Vector3.Normalize(normal).Y > 0.66f;
            var material = looksUp && centre.Y > lowestMoss ? Moss : Stone;
            var paint = material * shade * (0.9f + 0.2f * random.NextSingle());
            foreach (ref var vertex in face)
                vertex.Paint = paint;
        }

        Vector3 Dent(Vector3 point)
        {
            var spot = Vector3.Round(point * 500) + Vector3.Zero;
            var offset = new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) - new Vector3(0.5f);
            dents.TryAdd(spot, offset * radii * dentDepth);
            return point + dents[spot] * Centimetre;
        }
    }

    private void Crystal(string bone, Vector3 root, Vector3 direction, float radius) =>
        WithFacets(() =>
            With(Paint.Glowing(rgb: 0x1C8FC8, glow: 0.25f), bone)
                .Tube(
                    [
                        RoundSection(root, radius * 0.7f),
                        RoundSection(root + direction * 0.7f, radius, Light with { Glow = 0.4f }),
                        RoundSection(root + direction, radius: 0, Paint.Glowing(rgb: 0xC8FAFF, glow: 0.6f)),
                    ],
                    sides: 5,
                    capFirst: false
                )
        );

    private void GlowingHeart()
    {
        var place = FrontPoint(0, 156);
        With(Stone * 0.5f, "chest")
            .Box(place, size: new(32, 32, 12), turn: Turns.Euler(pitch: 14, yaw: 0, roll: 45), bevel: 4);
        WithFacets(() =>
            With(Light)
                .Ball(
                    centre: place + new Vector3(0, -1, 6),
                    radii: new(13, 7, 13),
                    sides: 4,
                    bands: 2,
                    turn: Turns.Euler(104) * Turns.Euler(pitch: 0, yaw: 45)
                )
        );
    }

    private void Head()
    {
        With(Stone, "head").Box(new(0, 14, 6), new(42, 32, 40), bevel: 7);
        With(Ink).Box(new(0, 14, 24), new(32, 13, 5));
        With(Stone * 0.9f).Box(new(0, 11, 26), new(7, 15, 9), Turns.Euler(-14));
        With(Light).Box(new(0, 0, 14), new(28, 8, 22));
        BothSides(() =>
        {
            With(Light with { Glow = 1 }, "head")
                .Box(new(10, 14.5f, 26), new(10, 6, 3), Turns.Euler(pitch: 0, yaw: 0, roll: 12));
            With(Stone * 1.12f)
                .Box(
                    centre: new(12, 23.5f, 23),
                    size: new(27, 11, 18),
                    turn: Turns.Euler(pitch: 0, yaw: 8, roll: 15),
                    bevel: 3
                );
            With(Stone * 1.2f, "jaw");
            WithFacets(() => Thorn(root: new(15, -2, 28), direction: new(1, 13, 1), radius: 5, sides: 4));
        });
        With(Stone * 0.9f, "jaw").Box(new(0, -8, 13), new(46, 15, 42), bevel: 5);
    }
}
