namespace Orvane.Art.Monsters;

/// <summary>
/// A grinning ember devil with wings too small to fly. It gets about in flapping hops, and claws with both hands.
/// </summary>
internal sealed class Imp() : Biped("imp", ImpBones(), 0.45f)
{
    private static readonly Paint Skin = 0xC4362A;
    private static readonly Paint Soot = 0x3E1828;
    private static readonly Paint Ember = Paint.Glowing(0xF0701E, 0.35f);

    protected override float Pace => 0.54f;

    protected override int Footfalls => 1;

    protected override float Hunch => 14;

    protected override float EntersFrom => 2.5f;

    protected override Pose Guard =>
        Pose.Rest.Arms(0.5f, -0.4f, 0.45f, -50, -25).Both(side => side.Turn("wing_r", 0, 24));

    protected override Pose Roar => base.Roar.With(Wings(30, 0));

    protected override Blow[] Strikes =>
        [
            Ordinary(1.55f, 30),
            Ordinary(1.55f, 110),
            new(Zone.Cone(0.7f, 2.3f, 0.8f, 1.3f), Impact.Flinch),
            new(Zone.Around(1.5f), Impact.Shove, Flairs.Whirl) { Tint = Tint.Fire },
        ];

    protected override Pose Breath(float phase) =>
        base.Breath(phase) + Flap(phase * 3) * 0.4f + Pose.Rest.Turn("tail_1", 0, 28 * Curves.Wave(phase));

    protected override Pose Gait(float phase, float distance)
    {
        float share = 0.36f / distance;
        float air = Math.Max(0, (phase - share) / (1 - share));
        float height = phase < share ? -0.07f * MathF.Sin(phase / share * MathF.PI) : 1.2f * air * (1 - air);
        var body = Trunk(12 - 10 * Curves.Wave(phase - 0.25f), 0, 0.2f)
            .Arms(0.6f, -0.35f - 0.3f * Curves.Wave(phase - 0.1f), 0.25f, -40, -10);
        return body.Stride("foot_r", phase, distance, share, 0.4f)
                .Stride("foot_l", phase, distance, share, 0.36f, z: 0.05f)
            + Pose.Rest.Move("hips", 0, height, 0)
            + Flap(phase * 2 + 0.1f);
    }

    protected override Motion[] Blows() => [Scratch(), Dive(), Spit(), Whirl("skill_1", 0.85f)];

    protected override void Model()
    {
        Use(Skin);
        Jointed(["hips", "chest"], 8, () =>
            Body.Loft(
                [
                    Cut(36, 0, 7, 6, 7),
                    Cut(42, 0, 12, 11, 10),
                    Cut(51, 1, 12.5f, 13, 9),
                    Cut(61, 0, 12, 10, 9),
                    Cut(69, 0, 14, 9, 10),
                    Cut(78, 2, 5, 5, 5),
                ],
                8
            )
        );
        Spray(0xE08440, new(0, 53, 13), new(12, 20, 10));
        Jointed(["tail_1", "tail_2", "tail_3"], 8, () =>
            Use(Skin)
                .Tube(
                    [
                        Round(new(0, 43, -6), 4.4f),
                        Round(new(0, 35, -24), 3),
                        Round(new(0, 38, -42), 2.4f),
                        Round(new(0, 52, -53), 2),
                        Round(new(0, 66, -54), 1.6f, Soot),
                    ],
                    5,
                    Vector3.UnitX
                )
        );
        Use(Ember, "tail_3");
        Leaf(new(0, 63, -54), new(0, 72, -55), new(0, 88, -47), 8, 5, Vector3.UnitZ, Paint.Glowing(0xFFB030, 0.6f), 6);
        BothSides(Limbs);
        On("head", Head);
    }

    private static Skeleton ImpBones() =>
        new Build(
            Chest: new(0, 57, 0),
            Head: new(0, 75, 3),
            Jaw: new(0, 9, 0),
            Arm: [new(14, 69, 0), new(21, 52, -2), new(25, 35, 1), new(26, 29, 1)],
            Leg: [new(8, 43, 0), new(11, 26, 5), new(11, 7, -1)],
            Top: 136
        )
            .Bones()
            .Joint("wing_r", "chest", new(5, 68, -9))
            .Joint("wingtip_r", "wing_r", new(34, 92, -17))
            .Dangling("tail", "hips", 150, 0, new(0, 42, -8), new(0, 35, -26), new(0, 44, -48), new(0, 80, -52));

    private static Pose Wings(float up, float back) =>
        Pose.Rest.Both(side => side.Turn("wing_r", 0, back, up).Turn("wingtip_r", 0, back * 0.3f, up * 0.4f));

    private static Pose Flap(float phase) => Wings(26 * Curves.Wave(phase), 18 * Curves.Wave(phase - 0.12f));

    private Motion Scratch() =>
        new Motion("attack", Stance)
            .Key(0.3f, Trunk(-16, 55, 0.12f, -0.16f).Right(0.7f, 0.55f, -0.3f, -150, 30).With(Wings(28, 10)))
            .Key(0.38f, Lunge(8, 5).Right(0.45f, 0.3f, 0.82f, -100).Jaw(24), Ease.In)
            .Key(
                0.54f,
                Lunge(28, -50).Right(-0.55f, -0.5f, 0.6f, -40, -60).Left(-0.6f, 0, -0.4f, -60).With(Wings(-15, 45)),
                Ease.Out
            )
            .Key(0.85f, Stance)
            .Strike(0.34f, 0.48f);

    private Motion Dive() =>
        new Motion("attack_1", Stance)
            .Key(0.18f, Crouch.With(Wings(35, 30)))
            .Key(0.42f, Leap(-24, 0.5f).Arms(0.55f, 0.7f, 0, -160).Jaw(20).With(Wings(-25, -10)), Ease.Out)
            .Key(0.54f, Lunge(20, 0, 0.1f).Arms(0.15f, 0.2f, 0.95f, -95).Jaw(28).With(Wings(35, 40)), Ease.In)
            .Key(0.68f, Lunge(38, 0, 0.38f).Arms(-0.3f, -0.65f, 0.55f, -30, -40).With(Wings(10, 30)), Ease.Out)
            .Key(1, Stance)
            .Strike(0.5f, 0.64f);

    private Motion Spit()
    {
        var blowing = Lunge(26, 0).Arms(0.55f, -0.3f, -0.6f, 30).Jaw(34).With(Wings(32, 0));
        var motion = new Motion("skill", Stance)
            .Key(
                0.5f,
                Trunk(-32, 0, 0.04f, -0.14f)
                    .Turn("head", -10)
                    .Arms(0.3f, -0.2f, 0.4f, -90)
                    .Scale("chest", 1.15f, 1.05f, 1.2f)
                    .With(Wings(-10, 50))
            )
            .Key(0.62f, blowing, Ease.In)
            .Effect(0.6f, "fx_imp_breath");
        return Shaking(motion, blowing, 0.3f).Key(1.35f, Stance).Strike(0.62f, 0.95f);
    }

    private void Limbs()
    {
        Use(Skin);
        Arm(5, 5.4f, 4, 3.2f, 4.6f, 3.6f);
        Leg(6, 7.5f, 7.5f, 4.6f, 4, 3.2f);
        Use(Soot, "hand_r").Ball(Joint("weapon") + Vector3.UnitY, new(4, 6.4f, 6.4f), 6, 3);
        for (int finger = -1; finger <= 1; finger++)
        {
            var root = Joint("weapon") + new Vector3(0.5f, -2, finger * 3.8f);
            Use(Soot)
                .Spike(
                    root,
                    root + new Vector3(3, -10, finger * 4),
                    root + new Vector3(-5, -17, finger * 5),
                    2.8f,
                    2.8f,
                    tipPaint: Ember,
                    sides: 3
                );
        }

        Foot(Soot, 5.6f, 9.5f, Ember);
        Spray(Soot, new(24, 36, 1), new(10, 16, 12));
        Spray(Soot, new(11, 6, 0), new(12, 24, 14));
        Wing(Soot, 0xD0502A, 2.2f, new(7, 50, -9), new(68, 84, -22), new(58, 62, -21), new(36, 52, -17));
    }

    private void Head()
    {
        Use(Skin)
            .Loft(
                [
                    Cut(-2, 7, 3, 5, 3),
                    Cut(2, 4, 11, 11, 8),
                    Cut(8, 2, 17, 14.5f, 13),
                    Cut(15, 1, 19, 15.5f, 16),
                    Cut(22, 0, 18, 16, 16.5f),
                    Cut(29, 0, 14.5f, 13, 14),
                    Cut(34, 0, 6, 6, 7),
                ],
                12
            );
        Spray(Soot, new(0, 33, -8), new(22, 18, 22), 0.6f);
        BothSides(() =>
        {
            Body.Binding = Bones["head"];
            (float X, float Top, float Bottom)[] grin =
            [
                (0, 8.6f, 2.6f),
                (4.4f, 9, 3.2f),
                (8.6f, 10.4f, 5.6f),
                (13.4f, 13.6f, 12.6f),
            ];
            foreach (var (inner, outer) in grin.Zip(grin.Skip(1)))
                Mark(Ink, (inner.X, inner.Bottom), (outer.X, outer.Bottom), (outer.X, outer.Top), (inner.X, inner.Top));
            Mark(Ivory, (0.2f, 8.4f), (2.2f, 5.4f), (4, 8.7f));
            Mark(Ivory, (4.4f, 8.8f), (6.4f, 4.2f), (8.2f, 10));
            Mark(Ivory, (8.6f, 10.2f), (10.2f, 8.6f), (11.4f, 12));
            Eye(Front(8.2f, 19.4f), 5.2f, Paint.Glowing(0xFFC82A, 0.4f), Soot, 24);
            Use(Soot)
                .Spike(new(10, 27, 3), new(27, 36, 3), new(16, 56, 0), 5.6f, 5.6f, tipPaint: Ember, steps: 4, sides: 6);
            Use(Skin);
            Leaf(new(16, 15, 0), new(25, 15, -2), new(35, 24, -8), 6, 2.4f, Vector3.UnitZ, Soot);
        });
        Use(Skin * 0.85f);
        Thorn(new(0, 14, 15), new(0, -1.5f, 6), 2.8f, 4);
        Use(Soot, "jaw").Spike(new(0, 0, 8), new(0, -6, 10), new(0, -9, 17), 3.6f, 3.6f, steps: 2);
    }
}
