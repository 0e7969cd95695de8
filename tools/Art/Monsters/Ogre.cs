namespace Orvane.Art.Monsters;

/// <summary>
/// Three metres of belly and shoulders, with a small head, great tusks and a studded trunk for a club.
/// </summary>
internal sealed class Ogre() : Biped("ogre", OgreBones(), 1.25f)
{
    private static readonly Paint Skin = new(Paint.Rgb(0x56508E), Gloss: 0.25f);
    private static readonly Paint Belly = 0x9480AC;
    private static readonly Paint Hair = 0xC0481E;
    private static readonly Paint Pelt = 0x6A4428;

    protected override float Pace => 0.86f;

    protected override float Bulk => 1.5f;

    protected override float ElbowRoom => 1.2f;

    protected override float Hunch => 10;

    protected override float Girth => 0.56f;

    protected override float EntersFrom => 5;

    protected override Pose Guard => Pose.Rest.Right(0.45f, -0.62f, 0.3f, -32, 26).Left(-0.42f, -0.76f, 0.22f, -20, 20);

    protected override Edge[] Edges => [new("weapon", 0.2f, 1.9f, "#FFC470")];

    protected override Shot Shot => FromBelow;

    /// <summary>
    /// Then: laughing over his belly, showing his fist, shouldering the club, and coming out of the ground.
    /// </summary>
    protected override (Pose Pose, Shot Shot)[] Boasts =>
        [
            .. base.Boasts,
            (
                Trunk(-20, 0, 0.14f)
                    .Turn("head", -6, 0, 10)
                    .Jaw(30)
                    .Right(0.5f, -0.55f, 0.55f, -30, 40)
                    .Left(-0.05f, -0.6f, 0.62f, -60, 40),
                new(-36, -10, 2)
            ),
            (
                Trunk(8, 34, 0.2f)
                    .Turn("head", 0, -10)
                    .Jaw(24)
                    .Right(0.6f, -0.5f, -0.3f, -20, 60)
                    .Left(-0.1f, 0.02f, 0.9f, -80),
                new(36, 12, -8)
            ),
            (
                Trunk(-6, -18, 0.08f)
                    .Turn("head", 4, 12)
                    .Jaw(14)
                    .Right(0.35f, -0.1f, 0.35f, -135, 10)
                    .Left(-0.55f, -0.55f, 0.3f, -40, -40),
                new(44, 14, -10)
            ),
            (
                Trunk(30, 0, 0.36f, 0.1f)
                    .Turn("head", -10)
                    .Jaw(34)
                    .Right(0.75f, -0.1f, 0.45f, -60, 60)
                    .Left(-0.7f, 0.25f, 0.5f, -110, -20),
                new(-24, 12, -4)
            ),
        ];

    protected override Blow[] Strikes =>
        [
            Ordinary(3.3f, 10, Impact.Shove),
            Ordinary(3.3f, 70, Impact.Shove),
            new(Zone.Around(3.8f), Impact.Stun, Flairs.Shock, Flairs.Dust) { Warns = true, Jolt = 1 },
            new(Zone.Ahead(1.8f, 2.8f), Impact.Pin, Flairs.Shock, Flairs.Rubble)
            {
                Tint = Tint.Amber,
                Warns = true,
                Jolt = 1.6f,
            },
            Hurl(1.8f),
        ];

    protected override Pose Breath(float phase) =>
        base.Breath(phase).Sized("belly", 1 + 0.035f * Curves.Wave(phase * 2));

    protected override Pose Gait(float phase, float distance) =>
        Stepping(phase, distance, 1.1f / distance, 3, 7, 0.3f)
            .Move("belly", 0, -0.045f * Curves.Wave(phase * 2 - 0.15f), 0);

    protected override Motion WindUp(Motion motion) => Stamping(motion, 0.8f);

    protected override Motion[] Blows() =>
        [
            Sweep("attack", 1.45f),
            Chop("attack_1", 1.45f),
            Stamp("skill", 1.4f),
            LeapingSmash("skill_1", 1.6f, 1.3f, "fx_slam"),
            Grab(),
        ];

    protected override void Model()
    {
        Use(Skin);
        Jointed(["hips", "chest"], 26, () =>
            Body.Loft(
                [
                    Cut(92, 0, 28, 22, 26),
                    Cut(110, 0, 50, 38, 40),
                    Cut(140, 0, 55, 42, 40),
                    Cut(172, 0, 55, 40, 42),
                    Cut(204, -2, 66, 42, 50),
                    Cut(232, -2, 62, 36, 48),
                    Cut(252, 4, 40, 26, 34),
                    Cut(262, 14, 18, 16, 18),
                ],
                12
            )
        );
        Use(Skin, "belly").Ball(new(0, 148, 20), new(51, 44, 47), 12, 6);
        BothSides(() =>
            Use(Skin, "chest").Ball(new(27, 206, 27), new(33, 23, 17), 8, 4, Turns.Euler(-10, 15, 8), squareness: 2.6f)
        );
        Spray(Belly, new(0, 160, 62), new(58, 78, 46), 0.9f);
        Spray(Skin * 0.68f, new(0, 230, -46), new(70, 70, 40));
        Use(Skin * 0.6f, "belly").Ball(Front(0, 139), new(3.6f, 3, 1.5f), 5, 2);
        BothSides(Limbs);
        On("head", Head, 1.3f);
        Clothes();
        On("arm_l", Pauldron, 1.08f);
        On("weapon", Club);
    }

    private static Skeleton OgreBones() =>
        new Build(
            Chest: new(0, 165, 0),
            Head: new(0, 244, 28),
            Jaw: new(0, 12, 0),
            Arm: [new(72, 226, 0), new(94, 170, -8), new(104, 116, 2), new(106, 98, 4)],
            Leg: [new(29, 112, 0), new(37, 64, 8), new(40, 17, 0)],
            Top: 345
        )
            .Bones()
            .Joint("belly", "hips", new(0, 148, 20))
            .Joint("mane", "chest", new(0, 254, -16))
            .Joint("apron", "hips", new(0, 108, 46))
            .Joint("train", "hips", new(0, 108, -30))
            .Dangling("knot", "head", 90, 0.2f, new(0, 312, 20), new(0, 326, 2), new(0, 298, -26));

    private void Limbs()
    {
        Use(Skin);
        Arm(8, 28, 25, 18, 24, 16);
        Use(Skin, "arm_r").Ball(OnArm(0.04f), new(31, 31, 31), 8, 5);
        Leg(8, 28, 28, 20, 21, 15);
        Fist(Skin * 0.92f, 19);
        Foot(Skin * 0.85f, 21, 31, Ivory * 0.85f);
        Bracer(Iron * 0.6f, 1.52f, 1.95f, 26, 21);
        Use(Ivory);
        for (int stud = -1; stud <= 1; stud++)
        {
            var outwards = Vector3.Transform(Vector3.UnitX, Turns.Euler(0, stud * 55));
            Thorn(OnArm(1.72f) + outwards * 20, outwards * 17, 6, 4);
        }
    }

    private void Head()
    {
        Use(Skin, "head")
            .Loft(
                [
                    Cut(6, 4, 20, 20, 16),
                    Cut(14, 3, 25, 23, 20),
                    Cut(24, 2, 24, 22, 22),
                    Cut(34, 1, 22, 22, 21),
                    Cut(43, -1, 17, 16, 17),
                    Cut(50, -3, 7, 7, 8),
                ],
                12
            );
        BothSides(() =>
        {
            Eye(Front(10, 29), 5.4f, Paint.Glowing(0xFFC83A, 0.6f), Hair * 0.8f, 20);
            Use(Skin * 1.1f).Ball(new(6, 18.5f, 25), new(4.6f, 4, 4.6f), 5, 3);
            Use(Skin);
            Leaf(new(21, 24, 0), new(31, 25, -2), new(40, 35, -7), 7.5f, 3.4f, Vector3.UnitZ, Belly);
            if (!IsBare)
            {
                Use(Ivory * 0.7f)
                    .Spike(new(13, 41, 5), new(27, 47, 6), new(25, 64, 12), 6, 6, tipPaint: Ivory, sides: 5);
            }
        });
        Use(Paint.Mix(Skin, 0xD8808A, 0.5f)).Ball(new(0, 21, 26), new(6.4f, 7.5f, 7), 6, 4);
        Use(Gullet).Ball(new(0, 8, 8), new(20, 7, 18), 8, 2);
        Use(Skin, "jaw")
            .Loft(
                [
                    Cut(-10, 12, 12, 12, 10, Belly),
                    Cut(-4, 9, 23, 22, 16, Belly),
                    Cut(8, 6, 28, 27, 18),
                    Cut(9, 6, 23, 23, 15, Gullet),
                ],
                10
            );
        BothSides(() =>
        {
            Use(Ivory * 0.9f)
                .Spike(new(16, 5, 25), new(22, 14, 33), new(21, 29, 31), 5.2f, 5.2f, tipPaint: Ivory, sides: 5);
            Use(Ivory).Box(new(4.6f, 10, 29), new(6, 6.5f, 3), Turns.Euler(0, 10, -5));
        });
        Use(Hair * 0.8f).Spike(new(0, -5, 22), new(0, -16, 28), new(0, -28, 25), 10, 7, tipPaint: Hair, sides: 5);
        if (!IsBare)
            Use(Gold, "head").Rod(new(0, 47, -4), new(0, 55, -7), 6.4f);
    }

    private void Clothes()
    {
        Use(Hair * 0.8f);
        if (!IsBare)
        {
            Jointed(["knot_1", "knot_2"], 10, () =>
                Leaf(new(0, 312, 20), new(0, 348, 2), new(0, 294, -32), 13, 13, Vector3.UnitX, Hair * 1.15f, 6)
            );
        }
        Use(Leather * 0.7f, "hips").Loft([Cut(104, 4, 52, 48, 46), Cut(122, 4, 58, 58, 48)], 12);
        Use(Gold).Ball(new(0, 112, 58), new(17, 7, 15), 8, 2, Turns.Euler(108));
        Jointed(["hips", "chest"], 26, () =>
            Use(Leather * 0.8f)
                .Tube(
                    Array.ConvertAll<Vector3, Ring>(
                        [
                            new(48, 118, -26),
                            new(24, 160, -39),
                            new(-10, 204, -52),
                            new(-38, 238, -34),
                            new(-42, 250, 0),
                            Front(-36, 230),
                            Front(-20, 208),
                            Front(4, 186),
                        ],
                        point => new Ring(point, 9, 4, 4)
                    ),
                    4
                )
        );
        Use(Ivory, "chest").Ball(Front(2, 186), new(12, 12, 8), 6, 4);
        Use(Ink).Ball(Front(-3, 186), new(3.4f, 3.6f, 1.5f), 4, 2);
        Body.Ball(Front(7, 186), new(3.4f, 3.6f, 1.5f), 4, 2);
        Use(Hair * 0.8f, "apron");
        Rag(new(-26, 108, 46), new(26, 108, 46), new(0, -62, 10), new(0, 0, 6));
        Use(Pelt, "train");
        Rag(new(-40, 108, -30), new(40, 108, -30), new(0, -56, -14), new(0, 0, -12), 3, 1);
        BothSides(() =>
        {
            Body.Binding = Bones.Between("hips", "thigh_r", 0.4f);
            Rag(new(42, 110, 34), new(44, 110, -28), new(18, -42, 0), new(13, 0, 0), 3, 1.1f);
        });
        for (int tuft = 0; tuft < 4; tuft++)
        {
            var root = new Vector3(0, 254, -16) + new Vector3(0, -tuft * tuft * 3 - tuft * 9, -MathF.Sqrt(tuft) * 18);
            Use(Hair * 0.7f, "mane")
                .Spike(
                    root,
                    root + new Vector3(0, 14, -14),
                    root + new Vector3(0, 10 - tuft * 6, -36),
                    17,
                    11,
                    Vector3.UnitY,
                    Hair,
                    2
                );
        }
    }

    private void Pauldron() => Body.Placed(new(-3, 4, 0), Turns.Euler(0, 0, 26), 1, () =>
        {
            Use(Gold * 0.8f).Loft([Cut(-5, 0, 39, 39, 39), Cut(3, 0, 38, 38, 38)], 10);
            Use(Iron * 0.6f).Ball(new(0, 2, 0), new(35, 27, 35), 10, 3, lowest: 0);
            for (int spike = -1; spike <= 1; spike++)
            {
                var root = new Vector3(-6, 24 - spike * spike * 6, spike * 19);
                Use(Ivory * 0.8f)
                    .Spike(
                        root,
                        root + new Vector3(-12, 16, spike * 8),
                        root + new Vector3(-4, 40 - spike * spike * 10, spike * 12),
                        8.5f,
                        8.5f,
                        tipPaint: Ivory,
                        sides: 5
                    );
            }
        });

    private void Club() => Body.Placed(Vector3.Zero, Turns.Euler(90), 1, () =>
        {
            Ring At(float y, float radius, Paint? paint = null) => Cut(y, 0, radius, radius, radius, paint);
            Use(Wood * 0.75f)
                .Loft(
                    [
                        At(-36, 10),
                        At(-26, 7),
                        At(30, 8),
                        At(90, 16),
                        At(150, 24, Wood),
                        At(176, 22, Wood),
                        At(184, 12, Wood * 1.3f),
                    ],
                    8
                );
            foreach (var (y, radius) in ((float, float)[])[(108, 21), (154, 26.5f)])
            {
                Use(Iron * 0.6f).Loft([At(y - 7, radius - 1), At(y + 7, radius)], 8);
                Use(Steel);
                for (int spike = 0; spike < 5; spike++)
                {
                    var outwards = Vector3.Transform(Vector3.UnitX, Turns.Euler(0, spike * 72 + y * 0.8f));
                    Thorn(Vector3.UnitY * y + outwards * (radius - 3), outwards * 20, 7, 4);
                }
            }
        });
}
