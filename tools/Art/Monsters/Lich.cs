using static System.FormattableString;

namespace Orvane.Art.Monsters;

/// <summary>
/// A crowned sorcerer's bones in a torn robe, a green flame on his staff. He never touches the ground until he dies.
/// </summary>
internal sealed class Lich() : Undead("lich", LichBones(), 0.9f)
{
    private static readonly Paint Robe = 0x3E2470;
    private static readonly Paint Night = 0x221A40;
    private static readonly Paint Lining = 0x841E40;
    private static readonly Paint Flame = Paint.Glowing(0x22D85A, 0.45f);

    /// <summary>It burns along the edge of his ground, so that whoever stands in there is still seen.</summary>
    private static readonly Flair GraveFire = (zone, tint, _) =>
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

    protected override float Pace => 1.4f;

    protected override int Footfalls => 0;

    protected override float Bulk => 1.3f;

    protected override float Hunch => 4;

    protected override Pose Guard =>
        Pose.Rest.Right(0.45f, -0.4f, 0.45f, -86, 0, -4).Left(-0.45f, -0.42f, 0.45f, -50, -10, 60);

    protected override Pose Crouch => base.Crouch.Aim("hand_r", -65).Raised(0.14f);

    /// <summary>Then: calling down the sky, reaching for a head, at his prayers, and unfolding over the dead.</summary>
    protected override (Pose Pose, Shot Shot)[] Boasts =>
        [
            .. base.Boasts,
            (
                Trunk(-16, -6)
                    .Turn("head", -8, -16)
                    .Right(0.3f, 0.95f, 0.1f, -88)
                    .Left(-0.75f, -0.35f, 0.35f, -40, -50)
                    .Jaw(30)
                    .Raised(0.3f),
                new(-34, -6, -12, 0.84f)
            ),
            (
                Trunk(20, -20, 0.1f, 0.1f)
                    .Turn("head", -14, 34, 10)
                    .Right(0.6f, -0.2f, -0.1f, -96, 0, -8)
                    .Left(-0.3f, -0.16f, 0.88f, -70, 0, 70)
                    .Jaw(16),
                new(40, 18, 0)
            ),
            (
                Trunk(10, 0)
                    .Turn("head", 10)
                    .Right(0.1f, -0.25f, 0.5f, -88)
                    .Left(-0.1f, -0.2f, 0.55f, -88)
                    .Raised(0.35f),
                new(14, -16, -8)
            ),
            (Trunk(-12, 0).Turn("head", 8).Arms(0.85f, -0.12f, 0.3f, -96, 20).Jaw(34).Raised(0.6f), new(-22, 16, -14)),
        ];

    protected override Pose Thrown => Trunk(-34, 0).Turn("root", -18).Arms(0.8f, 0.2f, 0.2f, -110, 30).Jaw(30);

    protected override Pose Dead =>
        Trunk(0, 0, 0)
            .Move("hips", 0, -1.12f, 0)
            .Scale("robe_1", 1.3f, 0.18f, 1.3f)
            .Move("chest", 0, -0.2f, 0)
            .Turn("chest", 68, 0, 8)
            .Turn("head", -30, 35, 20)
            .Right(0.75f, -0.36f, 0.4f, 0, 20)
            .Left(-0.7f, -0.36f, 0.5f, -60)
            .Jaw(26)
            .Sized("flame", 0.01f);

    protected override Edge[] Edges => [new("weapon", 0.5f, 1.5f, "#54F08A")];

    protected override Blow[] Strikes =>
        [
            Blow.Shot("shot_grave"),
            Blow.Shot("shot_grave"),
            Blow.Shot("shot_grave_wave"),
            new(Zone.Around(3.4f).With(Zone.Cone(4.6f, 9.2f, 3.6f, 3.6f)), Impact.Launch, Flairs.Rune, GraveFire)
            {
                Tint = Tint.Poison,
                Warns = true,
                Jolt = 1,
            },
            Hurl(1.4f),
        ];

    protected override Pose Breath(float phase) =>
        base.Breath(phase).Raised(0.07f * Curves.Wave(phase)) + Flicker(phase * 5);

    protected override Pose Gait(float phase, float distance) =>
        Flicker(phase * 3)
        + Trunk(14 + 2 * Curves.Wave(phase), 8 * Curves.Wave(phase), 0, 0, 4 * Curves.Wave(phase + 0.2f))
            .Right(0.45f, -0.5f, 0.3f, -66)
            .Left(-0.55f, -0.6f, -0.35f, 20)
            .Raised(0.06f * Curves.Wave(phase - 0.2f));

    protected override Motion[] Blows() =>
        [Point(), Fling(), Sweep("skill", 1.5f).Effect(0.2f, "fx_cast_dark"), Summon(), Grab()];

    protected override Motion Die()
    {
        var agony = Roar.Raised(0.35f);
        return Shaking(new Motion("die", Stance).Key(0.1f, Recoil, Ease.Out).Key(0.5f, agony), agony, 0.5f)
            .Key(1.3f, Pose.Mix(agony, Dead, 0.45f).Scale("robe_1", 1.2f, 0.45f, 1.2f), Ease.In)
            .Key(1.45f, Dead, Ease.Even)
            .Effect(1.45f, "fx_dust")
            .Key(1.58f, Pose.Mix(Dead, Stance, 0.06f), Ease.Out)
            .Key(1.75f, Dead, Ease.In)
            .Key(2, Dead);
    }

    protected override void Model()
    {
        On(
            "head",
            () =>
            {
                Skull(Flame with { Glow = 0.7f });
                if (!IsBare)
                    Crown();
            },
            1.35f
        );
        Ribs(208, 9, 21, 23, 20);
        Use(Flame, "chest").Ball(new(0, 190, 12), new(7, 9, 7), 6, 3);
        Use(Bone).Rod(new(0, 205, -3), new(0, 232, 3), 4.4f, sides: 5);
        Robes();
        BothSides(Sleeve);
        On("weapon", Staff);
        On("flame", () =>
        {
            Use(Paint.Glowing(0x7CF08A, 0.6f)).Ball(Vector3.Zero, new(10), 6, 4);
            Use(Flame).Spike(new(0, 0, 2), new(0, -8, 22), new(0, 4, 40), 11, 11, Vector3.UnitX, sides: 6);
        });
    }

    private static Skeleton LichBones() =>
        new Build(
            Chest: new(0, 172, 0),
            Head: new(0, 224, 5),
            Jaw: new(0, 11, 0),
            Arm: [new(33, 210, 0), new(42, 174, -3), new(48, 138, 1), new(49, 129, 2)],
            Leg: [new(12, 145, 0), new(14, 100, 4), new(14, 55, 0)],
            Top: 310
        )
            .Bones()
            .Joint("flame", "weapon", new(49, 129, 134))
            .Dangling("robe", "hips", 70, 0.2f, new(0, 140, 0), new(0, 90, -2), new(0, 30, -8))
            .Dangling("cape", "chest", 26, 0.5f, new(0, 214, -22), new(0, 160, -36), new(0, 105, -46), new(0, 48, -54));

    private static Pose Flicker(float phase) =>
        Pose.Rest.Scale("flame", 1, 1, 1 + 0.2f * Curves.Wave(phase)).Turn("flame", 10 * Curves.Wave(phase + 0.3f));

    private Motion Point() =>
        new Motion("attack", Stance)
            .Key(
                0.5f,
                Trunk(-16, 45, 0, -0.2f)
                    .Right(0.5f, 0.4f, -0.2f, -125)
                    .Left(-0.1f, 0, 0.8f, -90)
                    .Sized("flame", 1.8f)
                    .Raised(0.15f)
            )
            .Key(
                0.64f,
                Trunk(20, -30, 0.1f, 0.3f)
                    .Right(0.05f, -0.1f, 0.97f, -18)
                    .Left(-0.6f, -0.4f, -0.4f, 10)
                    .Sized("flame", 2)
                    .Jaw(26),
                Ease.In
            )
            .Key(
                0.88f,
                Trunk(22, -36, 0.12f, 0.24f)
                    .Right(0.05f, -0.15f, 0.9f, -26)
                    .Left(-0.6f, -0.4f, -0.5f, 20)
                    .Sized("flame", 0.5f),
                Ease.Out
            )
            .Key(1.35f, Stance)
            .Strike(0.62f, 0.72f);

    private Motion Fling() =>
        new Motion("attack_1", Stance)
            .Key(0.45f, Trunk(-14, -50, 0, -0.2f).Left(-0.55f, 0.6f, -0.35f, -160).Raised(0.12f))
            .Key(
                0.6f,
                Trunk(18, 36, 0.1f, 0.3f)
                    .Left(0.05f, 0.05f, 0.98f, -90, 0, 80)
                    .Right(0.7f, -0.4f, 0, -95, 0, -20)
                    .Jaw(26),
                Ease.In
            )
            .Key(
                0.85f,
                Trunk(22, 44, 0.12f, 0.26f)
                    .Left(0.2f, -0.2f, 0.92f, -70, 0, 80)
                    .Right(0.7f, -0.4f, -0.1f, -100, 0, -24),
                Ease.Out
            )
            .Key(1.3f, Stance)
            .Strike(0.58f, 0.68f);

    private Motion Summon()
    {
        var aloft = Trunk(-22, 0, 0)
            .Turn("head", -12)
            .Arms(0.45f, 0.85f, 0.15f, -92)
            .Jaw(30)
            .Sized("flame", 2.4f)
            .Raised(0.8f);
        var struck = Trunk(28, 0, 0.22f, 0.15f).Right(0, -0.3f, 0.75f, -84).Left(-0.85f, -0.2f, 0, -40, -60).Jaw(30);
        return Shaking(
                new Motion("skill_1", Stance).Key(0.3f, Crouch).Effect(0.3f, "fx_cast_dark").Key(0.85f, aloft),
                aloft,
                0.4f
            )
            .Key(1.46f, struck.Sized("flame", 2.4f), Ease.In)
            .Effect(1.46f, "fx_lich_nova")
            .Key(1.85f, struck + Pose.Rest.Turn("chest", 6), Ease.Out)
            .Key(2.4f, Stance)
            .Strike(1.45f, 1.6f);
    }

    private void Crown()
    {
        Use(Gold, "head")
            .Loft([Cut(24, 0.5f, 15, 14.8f, 15), Cut(29.5f, 0.5f, 15.6f, 15.2f, 15.6f)], 10, capLast: false);
        for (int point = -3; point <= 3; point++)
        {
            var outwards = Vector3.Transform(Vector3.UnitZ, Turns.Euler(0, point * 48));
            Faceted(() =>
                Thorn(
                    new Vector3(0, 28, 0.5f) + outwards * 13.4f,
                    outwards * 4 + Vector3.UnitY * (21 - Math.Abs(point) * 3.4f),
                    4,
                    4
                )
            );
        }

        Use(Flame).Ball(new(0, 27.5f, 15.6f), new(3, 4, 2), 4, 2);
    }

    private void Robes()
    {
        Jointed(["hips", "chest"], 14, () =>
            Use(Robe)
                .Loft(
                    [
                        Cut(146, 0, 21, 16, 17),
                        Cut(170, 0, 22, 17, 18),
                        Cut(196, 0, 29, 20, 20),
                        Cut(214, 0, 29, 16, 20),
                        Cut(221, 0, 14, 9, 13),
                    ],
                    10,
                    false,
                    false,
                    (122, 418)
                )
        );
        Use(Night, "hips")
            .Loft(
                [
                    Cut(140, 0, 23, 18, 19, Gold),
                    Cut(146, 0, 22, 17, 18),
                    Cut(160, 0, 20, 15, 17),
                    Cut(182, 0, 15, 10, 12),
                ],
                10
            );
        Use(Gold).Box(new(0, 146, 18), new(13, 13, 4), Turns.Euler(0, 0, 45), 1.5f);
        Jointed(["hips", "robe_1", "robe_2"], 22, () =>
        {
            Skirt();
            Use(Lining);
            Rag(new(-9, 142, 18), new(9, 142, 18), new(0, -96, 20), new(0, 0, 3), 1, 1.5f);
        });
        Use(Night * 1.25f);
        Jointed(["cape_1", "cape_2", "cape_3"], 26, () =>
            Rag(new(-32, 216, -13), new(32, 216, -13), new(0, -170, -30), new(0, 0, -12), 4, 1.8f)
        );

        if (IsBare)
            return;

        // The collar stands behind the skull like a fan, so that the face shows against it.
        foreach (bool inside in (bool[])[false, true])
        {
            Body.Binding = Bones["chest"];
            Body.Sheet(8, 2, (column, row) =>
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

    private void Skirt() =>
        Body.Sheet(
            16,
            4,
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

    private void Sleeve()
    {
        Jointed(["arm_r", "forearm_r"], 9, () =>
            Use(Robe)
                .Tube(
                    [
                        Round(OnArm(0), 10),
                        Round(OnArm(0.6f), 9),
                        Round(OnArm(1), 9.5f),
                        new(OnArm(1.62f), 13, 11, 21),
                        new(OnArm(1.64f), 13.6f, 11.6f, 22) { Paint = Gold },
                        new(OnArm(1.76f), 14, 12, 24) { Paint = Gold },
                        Round(OnArm(1.6f), 4, Ink),
                    ],
                    7
                )
        );
        Shaft("forearm_r", OnArm(1.4f), OnArm(2), 3);
        Use(Bone, "hand_r").Ball(Joint("weapon") + Vector3.UnitY * 3, new(4, 8, 7.5f), 6, 3);
        for (int finger = -1; finger <= 2; finger++)
        {
            var root = Joint("weapon") + new Vector3(1, finger == 2 ? 4 : -1, finger * 4 - 1);
            Body.Spike(
                root,
                root + new Vector3(3, -13, finger * 4),
                root + new Vector3(-11, -16, finger * 4),
                2.4f,
                2.4f,
                sides: 3
            );
        }

        Use(Gold, "arm_r")
            .Placed(OnArm(0) + new Vector3(3, 2, 0), Turns.Euler(0, 0, -18), 1, () =>
            {
                Body.Loft([Cut(-4, 0, 21, 18, 18), Cut(0, 0, 20.5f, 17.5f, 17.5f)], 8);
                Use(Night * 1.4f).Ball(Vector3.Zero, new(19, 13, 16), 8, 2, lowest: 0);
                Use(Bone).Spike(new(6, 7, 0), new(24, 10, 0), new(27, 34, 0), 6, 6, sides: 5);
            });
    }

    private void Staff()
    {
        Use(Night * 1.3f)
            .Tube(
                [
                    Round(new(0, 0, -118), 1),
                    Round(new(0, 0, -90), 3),
                    Round(new(0, 0, 60), 3.2f),
                    Round(new(0, 0, 104), 4),
                ],
                5,
                Vector3.UnitY
            );
        Use(Gold).Ball(new(0, 0, 104), new(7, 7, 9), 6, 3);
        Body.Mirrored(() =>
            Use(Gold).Spike(new(2, 0, 106), new(38, 0, 124), new(12, 0, 166), 5.4f, 4, Vector3.UnitY, Bone, 5)
        );
    }
}
