namespace Orvane.Art.Monsters;

/// <summary>Storm-blue, all shoulders, mane and teeth. It lopes, snaps and pounces.</summary>
internal sealed class Wolf() : Beast("wolf", WolfBones(), 0.75f)
{
    private static readonly Paint Fur = 0x62709A;
    private static readonly Paint Saddle = 0x343A5C;
    private static readonly Paint Pale = 0xD4DAE6;

    protected override float Pace => 0.52f;

    protected override float Girth => 0.2f;

    protected override float ElbowRoom => 0.7f;

    protected override Blow[] Strikes =>
        [
            Ordinary(1.9f, 90),
            Ordinary(1.9f, 55),
            new(Zone.Ahead(0.9f, 0.9f), Impact.KnockDown, Flairs.Shock) { Travel = 1 },
            new(Zone.Around(1.8f), Impact.Shove, Flairs.Whirl),
        ];

    /// <summary>
    /// The hind paws push off one after the other, the back stretches, and the forepaws catch the body.
    /// </summary>
    protected override Pose Gait(float phase, float distance)
    {
        float share = 0.5f / distance;
        float rock = Curves.Wave(phase - 0.42f);
        var spine = Pose
            .Rest.Turn("chest", 7 * Curves.Wave(phase - 0.62f))
            .Turn("tail_1", 18 + 14 * Curves.Wave(phase - 0.2f));
        return (
            Trunk(0.14f - 0.04f * Curves.Wave(phase - 0.2f), 0.03f * Curves.Wave(phase), 7 * rock, 14 - 7 * rock)
                .Jaw(14 + 6 * rock) + spine
        )
            .Stride("foot_l", phase, distance, share, 0.17f)
            .Stride("foot_r", phase - 0.12f, distance, share, 0.17f)
            .Stride("hand_l", phase - 0.45f, distance, share, 0.22f, z: 0.04f)
            .Stride("hand_r", phase - 0.58f, distance, share, 0.22f, z: 0.04f);
    }

    protected override Motion[] Blows() => [Bite("attack", 0.9f, 0), Bite("attack_1", 0.9f, 34), Pounce(), ChaseTail()];

    protected override void Model()
    {
        Use(Fur);
        Jointed(["hips", "chest", "neck", "head"], 14, () =>
            Body.Tube(
                [
                    Cut(69, -56, 7, 6, 8),
                    Cut(68, -46, 15, 13, 15),
                    Cut(68, -30, 15, 13, 13),
                    Cut(69, -14, 14.5f, 13, 12),
                    Cut(68, 4, 19, 18, 21),
                    Cut(69, 22, 22, 22, 26),
                    Cut(76, 40, 19, 19, 22),
                    Cut(85, 56, 13, 13, 14),
                ],
                10,
                Vector3.UnitY
            )
        );
        BothSides(Legs);
        Jointed(["tail_1", "tail_2", "tail_3"], 10, () =>
            Use(Fur)
                .Tube(
                    [
                        Round(new(0, 72, -52), 4.5f),
                        Round(new(0, 71, -68), 8),
                        Round(new(0, 66, -84), 11.5f, Saddle),
                        Round(new(0, 62, -99), 9, Fur),
                        Round(new(0, 62, -108), 6, Pale),
                        Round(new(0, 66, -122), 0, Pale),
                    ],
                    6,
                    Vector3.UnitY,
                    false,
                    false
                )
        );
        Spray(Saddle, new(0, 90, -10), new(22, 24, 66));
        Spray(Pale, new(0, 46, 20), new(14, 22, 60), 0.9f);
        Mane();
        On("head", Head, 1.12f);
    }

    private static Skeleton WolfBones()
    {
        var trunk = new Skeleton { Pivot = new(0, 0.66f, 0) }
            .Joint("hips", "root", new(0, 68, -36))
            .Joint("chest", "hips", new(0, 69, -2))
            .Joint("neck", "chest", new(0, 74, 34))
            .Joint("head", "neck", new(0, 86, 58))
            .Joint("jaw", "head", new(0, 80, 66))
            .Joint("weapon", "head", new(0, 80, 88))
            .Dangling("tail", "hips", 170, 0, new(0, 72, -54), new(0, 70, -74), new(0, 63, -94), new(0, 66, -122));
        return WithLegs(
                trunk,
                [new(15, 64, 24), new(16, 36, 17), new(15, 9, 25)],
                [new(12, 66, -40), new(15, 41, -27), new(15, 21, -48)]
            )
            .Docked(125);
    }

    private Motion Pounce()
    {
        var flying = Trunk(0, 0.5f, -14, 8)
            .Raised(0.42f)
            .Jaw(46)
            .Both(side =>
                side.Step("hand_r", 0.06f, 0.5f, 0.78f).Aim("hand_r", -30).Step("foot_r", 0, 0.12f, 0).Aim("foot_r", 60)
            );
        Pose Landed(float sink, float jaw) =>
            Trunk(sink, 0.6f, 10, 16)
                .Jaw(jaw)
                .Both(side => side.Step("hand_r", 0.05f, 0, 0.6f).Step("foot_r", 0, 0, 0.4f));
        return new Motion("skill", Stance)
            .Key(0.35f, Crouch)
            .Key(0.52f, Pose.Mix(Stance, Crouch, 1.25f))
            .Key(0.72f, flying, Ease.Out)
            .Key(0.86f, Landed(0.1f, 40), Ease.In)
            .Effect(0.86f, "fx_dust")
            .Key(0.98f, Landed(0.28f, 0), Ease.Out)
            .Key(
                1.2f,
                Trunk(0.04f, 0.2f, -4, 0)
                    .Raised(0.12f)
                    .Both(side => side.Step("hand_r", 0, 0.1f, 0.2f).Step("foot_r", 0, 0.08f, 0.1f))
            )
            .Key(1.34f, Trunk(0.16f, -0.06f, 2, 8))
            .Key(1.55f, Stance)
            .Strike(0.72f, 0.96f);
    }

    private Motion ChaseTail()
    {
        var curled = Trunk(0.1f, 0, 0, 10, 40).Jaw(42).Raised(0.22f);
        return new Motion("skill_1", Stance)
            .Key(0.45f, Trunk(0.26f, -0.1f, 6, 10, -40).Jaw(16))
            .Key(0.58f, curled.Turn("root", 0, 80), Ease.In)
            .Key(0.8f, curled.Turn("root", 0, 300), Ease.Even)
            .Key(0.88f, Stance.Turn("root", 0, 360), Ease.Even)
            .Effect(0.88f, "fx_dust")
            .Key(1, Crouch.Turn("root", 0, 360), Ease.Out)
            .Key(1.35f, Stance.Turn("root", 0, 360))
            .Strike(0.54f, 0.88f);
    }

    private void Legs()
    {
        Jointed(["arm_r", "forearm_r", "hand_r"], 6, () =>
            Use(Fur)
                .Tube(
                    [
                        new(new(13, 78, 25), 5, 7, 7),
                        new(new(16, 62, 24), 9, 13, 13),
                        new(new(16, 38, 18), 6.4f, 7.4f, 8),
                        Round(new(15.5f, 24, 21), 5.2f),
                        Round(new(15, 6, 25), 5.2f, Pale),
                    ],
                    6
                )
        );
        Use(Pale);
        Paw("hand_r", 4, new(7.6f, 6, 10), Ink);
        Jointed(["thigh_r", "shin_r", "foot_r"], 6, () =>
            Use(Fur)
                .Tube(
                    [
                        new(new(10, 77, -41), 5, 8, 8),
                        new(new(13, 62, -38), 9, 15, 14),
                        new(new(15, 42, -30), 6.6f, 8, 10),
                        Round(new(15, 23, -47), 4.8f),
                        Round(new(15, 5, -44), 4.8f, Pale),
                    ],
                    6
                )
        );
        Use(Pale);
        Paw("foot_r", 8, new(7, 5.6f, 9.5f), Ink);
    }

    /// <summary>Three collars of tufts that sweep back: dark along the spine, pale at the throat.</summary>
    private void Mane()
    {
        (string Bone, Vector3 Middle, float Radius, int Tufts)[] collars =
        [
            ("neck", new(0, 83, 54), 13, 9),
            ("neck", new(0, 77, 41), 18, 10),
            ("chest", new(0, 74, 24), 18, 5),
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
                Use(paint, bone)
                    .Spike(
                        root + Vector3.UnitZ * 4,
                        root + outwards * 10,
                        root + outwards * 14 + new Vector3(0, -2, -21),
                        10.5f,
                        6,
                        outwards,
                        Paint.Mix(paint, Pale, 0.35f),
                        2
                    );
            }
        }

        for (int tuft = 0; tuft < 3; tuft++)
        {
            var root = new Vector3(0, 82 - tuft * 2.6f, 4 - tuft * 15);
            Use(Saddle, tuft < 2 ? "chest" : "hips")
                .Spike(
                    root,
                    root + new Vector3(0, 8, -5),
                    root + new Vector3(0, 10 - tuft, -19),
                    7,
                    6,
                    Vector3.UnitY,
                    Fur,
                    2
                );
        }
    }

    private void Head()
    {
        Use(Fur)
            .Tube(
                [
                    Cut(1, -8, 9, 9, 9),
                    Cut(2, 1, 15, 13, 12),
                    Cut(2, 10, 14, 12, 9),
                    Cut(0, 17, 9, 7.5f, 5.5f),
                    Cut(-1, 26, 6.8f, 5.6f, 4.4f, Pale * 0.85f),
                    Cut(-1.4f, 34, 5.4f, 4.6f, 3.8f, Pale),
                ],
                10,
                Vector3.UnitY
            );
        Spray(Saddle, new(0, 13, 10), new(7, 12, 22));
        Spray(Pale, new(11, -5, 10), new(10, 8, 18));
        Use(Ink with { Gloss = 0.6f }).Ball(new(0, 1.2f, 34.5f), new(4, 3, 3.2f), 6, 3);
        BothSides(() =>
        {
            Use(Fur, "head");
            Eye(new(7.8f, 7, 14.2f), 3.5f, Paint.Glowing(0xFFC02E, 0.6f), Saddle, 38);
            Use(Fur);
            Leaf(new(8, 9, 1), new(12, 20, 0), new(13, 30, -4), 7, 3.6f, new(0.4f, 0, 1), Saddle, 6);
            Use(0xA86878);
            Leaf(new(9, 11, 3.4f), new(12.8f, 19.6f, 2.6f), new(13.2f, 27, -1.4f), 4.6f, 2.4f, new(0.4f, 0, 1));
            Use(Pale).Spike(new(10, -3, 8), new(18, -3, 4), new(24, -6, -7), 7, 4, Vector3.UnitX, steps: 2);
            Use(Ivory);
            for (int tooth = 0; tooth < 3; tooth++)
            {
                Thorn(
                    new(4 + tooth * 0.9f, -4, 31 - tooth * 5),
                    new(0, tooth == 0 ? -7 : -4, 0),
                    tooth == 0 ? 1.9f : 1.5f
                );
            }
            Use(Ivory, "jaw");
            Thorn(new(3, -8, 28.4f), new(0.5f, 5, 0.5f), 1.5f);
            Thorn(new(4.2f, -8, 22), new(0, 3.4f, 0), 1.4f);
        });
        Use(Pale, "jaw")
            .Tube([Cut(-7, 3, 9, 3, 5), Cut(-8, 16, 6.6f, 1.6f, 4), Cut(-8.4f, 31, 4, 1.2f, 2.6f)], 6, Vector3.UnitY);
        Use(0xC43A52).Ball(new(0, -6.6f, 17), new(4.6f, 1.4f, 11), 6, 2);
        Use(Gullet, "head").Ball(new(0, -5.2f, 14), new(6.4f, 3, 11), 6, 2);
    }
}
