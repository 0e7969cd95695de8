namespace Orvane.Art.Monsters;

/// <summary>
/// Mossy boulders held together by a cold light. It stomps along, swaying, and strikes with fists as big as its chest.
/// </summary>
internal sealed class Golem() : Biped("golem", GolemBuild.Bones(), 1.1f)
{
    private static readonly Paint Stone = 0x565F7C;
    private static readonly Paint Moss = 0x486E2C;
    private static readonly Paint Light = Paint.Glowing(0x20B8E8, 0.55f);

    private static readonly Build GolemBuild = new(
        Chest: new(0, 125, 0),
        Head: new(0, 192, 30),
        Jaw: new(0, 4, 0),
        Arm: [new(68, 188, 0), new(88, 136, -6), new(96, 78, 2), new(97, 58, 4)],
        Leg: [new(28, 96, 0), new(35, 58, 6), new(38, 18, 0)],
        Top: 265
    );

    private int rocks;

    protected override float Speed => 2;

    protected override float Pace => 0.95f;

    protected override float Bulk => 1.5f;

    protected override float ElbowRoom => 1.2f;

    protected override float Hunch => 10;

    protected override Pose Guard => Pose.Rest.Arms(0.26f, -0.82f, 0.25f, -20, -20);

    protected override Pose Crouch => Trunk(18, 8, 0.3f, -0.08f).Arms(0.2f, -0.62f, 0.4f, -40, -20);

    protected override Shot Shot => FromBelow;

    /// <summary>Then: bowed over whoever woke it.</summary>
    protected override (Pose Pose, Shot Shot)[] Boasts =>
        [
            .. base.Boasts,
            (
                Trunk(24, -16, 0.24f, 0.1f).Turn("head", -8).Jaw(24).Arms(0.72f, -0.42f, 0.4f, -30, 30),
                new(-38, -12, -8)
            ),
        ];

    protected override Blow[] Strikes =>
        [
            Ordinary(2.6f, 80, Impact.Shove),
            Ordinary(2.6f, 175, Impact.Shove),
            new(Zone.Ahead(1.6f, 1.5f), Impact.KnockDown, Flairs.Shock) { Warns = true, Jolt = 0.8f },
            new(Zone.Around(3.3f), Impact.Launch, Flairs.Shock, Flairs.Spikes)
            {
                Tint = Tint.Ice,
                Warns = true,
                Jolt = 1.2f,
            },
            Hurl(1.6f),
        ];

    protected override Pose Gait(float phase, float distance) =>
        Stepping(phase, distance, 0.94f / distance, 2, 8, 0.4f);

    protected override Motion WindUp(Motion motion) => Stamping(motion, 0.8f);

    protected override Motion[] Blows() => [Punch(), Backhand(), Hammer(), Stamp("skill_1", 1.5f), Grab()];

    /// <summary>It sags, shudders, and drops into a heap of stones.</summary>
    protected override Motion Die()
    {
        var sagging = Trunk(14, -10, 0.4f, 0, 8).Turn("head", 20).Arms(0.3f, -0.65f, 0.2f, -10).Jaw(20);
        Pose Heap(float spread) =>
            Trunk(0, 0, 0.86f, -0.35f)
                .Turn("chest", 38, 10, -8)
                .Move("chest", 0, -0.25f * spread, 0.05f)
                .Arms(0.7f, -0.26f, 0.45f, -80, 30)
                .Swivel("foot_r", -60)
                .Swivel("foot_l", 60)
                .Jaw(24)
                .Move("head", 0.2f * spread, -0.05f * spread, 0.42f * spread)
                .Turn("head", -40 * spread, 30 * spread, 35 * spread)
                .Both(side => side.Move("arm_r", 0.12f * spread, -0.22f * spread, 0.1f * spread));
        return Shaking(new Motion("die", Stance).Key(0.14f, Recoil, Ease.Out).Key(0.55f, sagging), sagging, 0.3f)
            .Key(1.15f, Heap(1), Ease.In)
            .Effect(1.15f, "fx_dust")
            .Key(1.27f, Heap(0.8f), Ease.Out)
            .Key(1.4f, Heap(1), Ease.In)
            .Key(1.7f, Heap(1));
    }

    protected override void Model()
    {
        Rock("hips", new(0, 100, 0), new(40, 26, 30), 0.8f);
        Use(Light).Ball(new(0, 124, 0), new(25, 20, 20), 6, 3);
        Rock("chest", new(0, 168, -4), new(58, 50, 44), 1, 9, 5);
        Rock("chest", new(0, 202, -20), new(40, 28, 34), 0.9f);
        Heart();
        BothSides(Limbs);
        Crystal("chest", new(-14, 215, -26), new(-14, 52, -16), 12);
        Crystal("chest", new(14, 212, -32), new(18, 38, -22), 10);
        Crystal("chest", new(0, 190, -42), new(-2, 24, -36), 10);
        Crystal("arm_r", new(76, 208, -2), new(14, 34, -4), 9);
        Crystal("arm_r", new(88, 200, 6), new(20, 18, 6), 6);
        On("head", Head, 1.15f);
    }

    private Motion Punch() =>
        new Motion("attack", Stance)
            .Key(
                0.55f,
                Trunk(-10, 52, 0.14f, -0.18f).Right(0.42f, 0.05f, -0.35f, -85, 10).Left(-0.1f, -0.35f, 0.65f, -70)
            )
            .Key(
                0.72f,
                Lunge(20, -38).Right(-0.15f, -0.45f, 0.88f, -65, -10).Left(-0.4f, -0.5f, -0.3f, -30).Jaw(20),
                Ease.In
            )
            .Key(
                1,
                Lunge(25, -46, 0.32f).Right(-0.2f, -0.52f, 0.82f, -60, -12).Left(-0.4f, -0.45f, -0.4f, -20),
                Ease.Out
            )
            .Key(1.55f, Stance)
            .Strike(0.65f, 0.84f);

    private Motion Backhand() =>
        new Motion("attack_1", Stance)
            .Key(0.55f, Trunk(12, -60, 0.22f, -0.1f).Right(-0.6f, -0.3f, 0.5f, -80, -70).Left(-0.4f, -0.6f, -0.3f, 0))
            .Key(0.72f, Lunge(16, -5).Right(0, -0.5f, 0.86f, -60).Jaw(20), Ease.In)
            .Key(1, Lunge(4, 48).Right(0.9f, -0.25f, 0.1f, -70, 85), Ease.Out)
            .Key(1.55f, Stance)
            .Strike(0.64f, 0.88f);

    private Motion Hammer()
    {
        var down = Trunk(44, 0, 0.4f, 0.15f).Arms(-0.3f, -0.58f, 0.7f, -55).Jaw(24);
        return new Motion("skill", Stance)
            .Key(0.35f, Trunk(0, 0, 0.18f).Arms(0.3f, 0, 0.7f, -90))
            .Key(0.85f, Trunk(-28, 0, 0.02f, -0.12f).Arms(-0.25f, 0.88f, -0.15f, -190).Jaw(16))
            .Key(0.98f, Trunk(10, 0, 0.16f).Arms(-0.3f, 0.45f, 0.8f, -115), Ease.In)
            .Key(1.06f, down, Ease.Even)
            .Effect(1.06f, "fx_slam")
            .Key(1.16f, down + Pose.Rest.Move("hips", 0, 0.05f, 0), Ease.Out)
            .Key(1.45f, down)
            .Key(2.1f, Stance)
            .Strike(1.02f, 1.16f);
    }

    private void Limbs()
    {
        Rock("arm_r", OnArm(0) + new Vector3(4, 4, 0), new(33, 29, 32), 1.08f, 7);
        Rock("arm_r", OnArm(0.65f), new(20, 25, 21), 0.75f, 6, 3);
        Use(Light).Ball(OnArm(1), new(13), 5, 3);
        Rock("forearm_r", OnArm(1.58f), new(27, 33, 28), 1, 7);
        Rock("hand_r", Joint("weapon"), new(22, 19, 26), 0.85f, 6, 3);
        for (int finger = -1; finger <= 1; finger++)
            Rock("hand_r", Joint("weapon") + new Vector3(-3, -17, finger * 15), new(18, 11, 9), 1.05f, 4, 3);
        Rock("hand_r", Joint("weapon") + new Vector3(-17, -2, 20), new(9, 14, 9), 1.05f, 4, 3);
        Rock("thigh_r", OnLeg(0.5f), new(23, 29, 24), 0.8f, 6, 3);
        Rock("shin_r", OnLeg(1.5f), new(23, 27, 24), 1, 6);
        Use(Stone * 0.8f, "foot_r").Box(Joint("foot_r") with { Y = 11, Z = 8 }, new(46, 22, 60), bevel: 7);
    }

    /// <summary>A boulder with uneven faces, mossy where it looks up.</summary>
    private void Rock(string bone, Vector3 centre, Vector3 radii, float shade, int sides = 7, int bands = 4)
    {
        var chance = new Random(++rocks);
        var dents = new Dictionary<Vector3, Vector3>();
        int start = Body.Corners.Length;
        Vector3 Dent(Vector3 point)
        {
            var spot = Vector3.Round(point * 500) + Vector3.Zero;
            dents.TryAdd(
                spot,
                (new Vector3(chance.NextSingle(), chance.NextSingle(), chance.NextSingle()) - new Vector3(0.5f))
                    * radii
                    * 0.24f
            );
            return point + dents[spot] * Centimetre;
        }

        Faceted(() =>
            Body.Changed(
                () => Use(Stone, bone).Ball(centre, radii * new Vector3(1, 0.92f, 1), sides, bands, squareness: 2.8f),
                corner => corner with { Position = Dent(corner.Position) }
            )
        );
        for (int first = start; first < Body.Corners.Length; first += 3)
        {
            var face = Body.Corners.Slice(first, 3);
            float up = Vector3
                .Normalize(Vector3.Cross(face[1].Position - face[0].Position, face[2].Position - face[0].Position))
                .Y;
            var paint = (up > 0.66f && centre.Y > 160 ? Moss : Stone) * shade * (0.9f + 0.2f * chance.NextSingle());
            foreach (ref var corner in face)
                corner.Paint = paint;
        }
    }

    private void Crystal(string bone, Vector3 root, Vector3 way, float radius) =>
        Faceted(() =>
            Use(Paint.Glowing(0x1C8FC8, 0.25f), bone)
                .Tube(
                    [
                        Round(root, radius * 0.7f),
                        Round(root + way * 0.7f, radius, Light with { Glow = 0.4f }),
                        Round(root + way, 0, Paint.Glowing(0xC8FAFF, 0.6f)),
                    ],
                    5,
                    capFirst: false
                )
        );

    private void Heart()
    {
        var place = Front(0, 156);
        Use(Stone * 0.5f, "chest").Box(place, new(32, 32, 12), Turns.Euler(14, 0, 45), 4);
        Faceted(() =>
            Use(Light).Ball(place + new Vector3(0, -1, 6), new(13, 7, 13), 4, 2, Turns.Euler(104) * Turns.Euler(0, 45))
        );
    }

    private void Head()
    {
        Use(Stone, "head").Box(new(0, 14, 6), new(42, 32, 40), bevel: 7);
        Use(Ink).Box(new(0, 14, 24), new(32, 13, 5));
        Use(Stone * 0.9f).Box(new(0, 11, 26), new(7, 15, 9), Turns.Euler(-14));
        Use(Light).Box(new(0, 0, 14), new(28, 8, 22));
        BothSides(() =>
        {
            Use(Light with { Glow = 1 }, "head").Box(new(10, 14.5f, 26), new(10, 6, 3), Turns.Euler(0, 0, 12));
            Use(Stone * 1.12f).Box(new(12, 23.5f, 23), new(27, 11, 18), Turns.Euler(0, 8, 15), 3);
            Use(Stone * 1.2f, "jaw");
            Faceted(() => Thorn(new(15, -2, 28), new(1, 13, 1), 5, 4));
        });
        Use(Stone * 0.9f, "jaw").Box(new(0, -8, 13), new(46, 15, 42), bevel: 5);
    }
}
