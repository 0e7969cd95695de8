namespace Orvane.Art.Monsters;

/// <summary>
/// Black-violet with venom-green marks. It scuttles on eight legs, four of which always stand, and rears up to bite.
/// </summary>
internal sealed class Spider() : Monster("spider", SpiderBones(), 0.95f)
{
    private static readonly Paint Shell = new(Paint.Rgb(0x372A50), Gloss: 0.55f);
    private static readonly Paint Plum = new(Paint.Rgb(0x703490), Gloss: 0.45f);
    private static readonly Paint Venom = Paint.Glowing(0x62C41E, 0.25f);

    /// <summary>Of each pair of legs, from the front.</summary>
    private static readonly float[] Bearings = [32, 68, 104, 140];

    protected override float Pace => 0.36f;

    protected override float ElbowRoom => 0.5f;

    protected override int Footfalls => 1;

    protected override float EntersFrom => 3;

    protected override Pose Stance => Trunk(0, 0, 0);

    protected override Pose Crouch => Trunk(-0.15f, -0.08f, 5, 12);

    protected override Pose Roar => Rearing(30, 0.75f);

    protected override Shot Shot => new(48, 20, 3);

    protected override Pose Recoil =>
        Rearing(16, 0.3f) + Pose.Rest.Move("hips", 0, -0.06f, -0.12f).Turn("hips", 0, 14, 8);

    protected override Pose Thrown => Curled(0.2f).Turn("root", 0, 0, 85).Raised(0.5f);

    protected override Pose Dead => Curled(0.8f).Turn("root", 0, 0, 176).Raised(-0.17f).Turn("abdomen", -30);

    protected override Blow[] Strikes =>
        [
            Ordinary(2, 90),
            Ordinary(2, 60),
            new(Zone.Ahead(1.2f, 1.1f), Impact.Stun, Flairs.Shock) { Tint = Tint.Poison },
            new(Zone.Around(2), Impact.KnockDown, Flairs.Shock) { Tint = Tint.Poison },
        ];

    protected override Pose Breath(float phase) =>
        Pose
            .Rest.Move("hips", 0.02f * Curves.Wave(phase), 0.015f * Curves.Wave(phase * 2), 0)
            .Turn("abdomen", 4 * Curves.Wave(phase * 2 - 0.2f), 4 * Curves.Wave(phase - 0.2f))
            .Sized("abdomen", 1 + 0.02f * Curves.Wave(phase * 2))
            .Both(side => side.Turn("hand_r", 0, 0, 9 * Curves.Wave(phase * 4)))
            .Step("tip1_r", 0, 0.14f * Math.Max(0, Curves.Wave(phase) * 3 - 2), 0)
            .Step("tip1_l", 0, 0.14f * Math.Max(0, -Curves.Wave(phase) * 3 - 2), 0);

    protected override Pose Gait(float phase, float distance)
    {
        var pose = Trunk(-0.03f + 0.012f * Curves.Wave(phase * 2), 0, 2)
            .Turn("hips", 2, 3 * Curves.Wave(phase))
            .Turn("abdomen", 6, -7 * Curves.Wave(phase - 0.1f));
        for (int pair = 1; pair <= Bearings.Length; pair++)
        {
            float start = phase + pair * 0.54f;
            float inwards = (pair - 2.5f) * 0.08f;
            pose = pose.Stride($"tip{pair}_r", start, distance, 0.54f / distance, 0.16f, z: inwards)
                .Stride($"tip{pair}_l", start + 0.5f, distance, 0.54f / distance, 0.16f, z: inwards);
        }

        return pose;
    }

    protected override Motion[] Blows() => [Bite(), Stab(), Sting(), Drop()];

    protected override void Model()
    {
        Use(Shell, "chest").Ball(new(0, 43, 4), new(24, 16, 28), 8, 4);
        On("abdomen", Abdomen);
        BothSides(() =>
        {
            for (int pair = 1; pair <= Bearings.Length; pair++)
                Leg(pair);
        });
        On("head", Head, 1.22f);
    }

    private static Skeleton SpiderBones()
    {
        var bones = new Skeleton { Pivot = new(0, 0.45f, 0) }
            .Joint("hips", "root", new(0, 43, 0))
            .Joint("chest", "hips", new(0, 43, 4))
            .Joint("abdomen", "hips", new(0, 48, -18))
            .Joint("head", "chest", new(0, 46, 28))
            .Joint("hand_r", "head", new(10, 42, 54))
            .Joint("weapon", "head", new(0, 38, 52));
        foreach (var (index, bearing) in Bearings.Index())
        {
            var (x, z) = MathF.SinCos(float.DegreesToRadians(bearing));
            Vector3 Out(float far, float y) => new(x * far, y, z * far + 6);
            int pair = index + 1;
            bones
                .Joint($"leg{pair}_r", "hips", Out(19, 42))
                .Joint($"knee{pair}_r", $"leg{pair}_r", Out(54, 76))
                .Joint($"tip{pair}_r", $"knee{pair}_r", Out(90, 0))
                .Leg($"tip{pair}_r", Vector3.UnitY);
        }

        return bones.Docked(125);
    }

    private static Pose Trunk(float rise, float forward, float bow, float fangs = 0) =>
        Pose
            .Rest.Move("hips", 0, rise, forward)
            .Turn("hips", bow)
            .Turn("abdomen", -bow * 0.6f)
            .Both(side => side.Turn("hand_r", -fangs, 0, fangs));

    private static Pose Rearing(float degrees, float legs) =>
        Trunk(0.1f, -0.12f, -degrees, 35)
            .Both(side => side.Step("tip1_r", -0.05f, legs * 1.45f, -0.25f).Step("tip2_r", -0.05f, legs * 0.6f, 0));

    private Pose Curled(float share) =>
        Enumerable
            .Range(1, Bearings.Length)
            .Aggregate(Trunk(0, 0, 0, 20), (pose, pair) =>
            {
                var inwards = Bones.At($"tip{pair}_r") * -share;
                return pose.Both(side =>
                    side.Step($"tip{pair}_r", inwards.X, -0.3f * share * share - pair % 2 * 0.06f, inwards.Z)
                );
            });

    private Motion Bite()
    {
        Pose Down(float rise, float fangs) =>
            Trunk(rise, 0.34f, 12, fangs).Both(side => side.Step("tip1_r", -0.08f, 0, 0.34f));
        return new Motion("attack", Stance)
            .Key(0.4f, Roar)
            .Key(0.52f, Down(-0.04f, 40), Ease.In)
            .Key(0.64f, Down(-0.1f, -14), Ease.Out)
            .Key(1, Stance)
            .Strike(0.47f, 0.62f);
    }

    private Motion Stab()
    {
        var raised = Trunk(0.06f, -0.08f, -12, 20).Turn("hips", -12, 16, 8).Step("tip1_r", -0.05f, 1.05f, -0.3f);
        var driven = Trunk(-0.05f, 0.3f, 6, 30).Turn("hips", 6, -18, -4).Step("tip1_r", -0.42f, 0.1f, 0.62f);
        return new Motion("attack_1", Stance)
            .Key(0.34f, raised)
            .Key(0.45f, driven, Ease.In)
            .Key(0.58f, raised.Mirrored())
            .Key(0.68f, driven.Mirrored(), Ease.In)
            .Key(0.8f, driven.Mirrored())
            .Key(1.1f, Stance)
            .Strike(0.41f, 0.72f);
    }

    private Motion Sting()
    {
        var arched = Trunk(0.04f, 0.12f, 26, 30).Turn("abdomen", 74).Turn("head", -22);
        return new Motion("skill", Stance)
            .Key(0.5f, Crouch.Turn("abdomen", 28).Sized("abdomen", 1.2f))
            .Effect(0.2f, "fx_cast_poison")
            .Key(0.66f, arched.Scale("abdomen", 0.85f, 0.85f, 1.15f), Ease.In)
            .Key(0.9f, arched, Ease.Snap)
            .Key(1.35f, Stance)
            .Strike(0.64f, 0.82f);
    }

    private Motion Drop() =>
        new Motion("skill_1", Stance)
            .Key(0.42f, Trunk(-0.2f, 0, 0, 20))
            .Key(0.74f, Curled(0.3f).Turn("root", -14).Raised(1.1f), Ease.Out)
            .Key(0.96f, Stance, Ease.In)
            .Effect(0.96f, "fx_dust")
            .Key(1.06f, Trunk(-0.22f, 0, 4, 35).Turn("abdomen", -10), Ease.Out)
            .Key(1.45f, Stance)
            .Strike(0.92f, 1.08f);

    private void Leg(int pair)
    {
        var (hip, knee, tip) = (Joint($"leg{pair}_r"), Joint($"knee{pair}_r"), Joint($"tip{pair}_r"));
        var outwards = Vector3.Normalize((tip - hip) with { Y = 0 });
        var across = Vector3.Cross(outwards, Vector3.UnitY);
        Vector3 Shin(float share) => Curve(knee, (knee + tip) / 2 + outwards * 16, tip, share);
        Use(Shell, $"leg{pair}_r")
            .Tube(
                [Round(hip, 4.6f), Round(Vector3.Lerp(hip, knee, 0.6f), 6), Round(knee, 4.6f, Plum)],
                6,
                across,
                false,
                false
            );
        Use(Shell, $"knee{pair}_r")
            .Tube(
                [
                    Round(Shin(-0.16f), 0, Venom),
                    Round(Shin(0.02f), 7.4f, Plum),
                    Round(Shin(0.3f), 6),
                    Round(Shin(0.55f), 4.6f),
                    Round(Shin(0.6f), 5.2f, Plum),
                    Round(tip, 0, Ink),
                ],
                6,
                across,
                false,
                false
            );
    }

    private void Abdomen()
    {
        Body.Placed(new(0, 16, -36), Turns.Euler(-70), 1, () =>
        {
            // Modelled standing up, so that its back is the front on which marks are laid.
            Use(Shell).Ball(Vector3.Zero, new(36, 44, 32), 14, 8);
            Spray(Plum, new(0, 0, 34), new(36, 52, 30));
            BothSides(() =>
            {
                for (int chevron = 0; chevron < 3; chevron++)
                {
                    float y = 20 - chevron * 17;
                    float width = 19 - Math.Abs(chevron - 1) * 4;
                    Mark(Venom, (0, y - 3), (width * 0.5f, y - 7), (width, y - 14), (width * 0.6f, y), (0, y + 8));
                }

                Use(Shell);
                for (int spike = 0; spike < 3; spike++)
                {
                    Thorn(
                        Front(27 - Math.Abs(spike - 1) * 4, 19 - spike * 19, -3),
                        new(11, 6 - spike * 3, 14),
                        5.4f,
                        4
                    );
                }
            });
            Use(Ivory);
            Thorn(new(0, 40, 0), new(0, 20, 3), 6, 5);
        });
    }

    private void Head()
    {
        Use(Shell, "head").Ball(new(0, 3, 8), new(20, 17, 18), 12, 6);
        Spray(Plum, new(0, 14, 12), new(22, 16, 22), 0.8f);
        BothSides(() =>
        {
            Use(Paint.Glowing(0xF0241E, 0.5f), "head").Ball(Front(4.6f, 14.6f), new(2.4f), 5, 3);
            Body.Ball(Front(16.4f, 7), new(2.6f), 5, 3);
            Eye(Front(7.6f, 5), 5, Paint.Glowing(0xFF4A1E, 0.5f), Shell * 0.7f, 24);
            Use(Plum, "hand_r").Ball(new(8.5f, -8, 23), new(6.4f, 8, 6.4f), 6, 3);
            Use(Ivory).Spike(new(9, -12, 25), new(13, -19, 32), new(3, -25, 30), 4, 4, tipPaint: Venom);
        });
    }
}
