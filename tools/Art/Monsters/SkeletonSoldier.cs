namespace Orvane.Art.Monsters;

/// <summary>
/// A dead soldier with a horned cap, a notched sword and a round shield. He marches stiffly, rattles, and falls to
/// pieces.
/// </summary>
internal sealed class SkeletonSoldier() : Undead("skeleton", SoldierBones(), 0.55f)
{
    private static readonly Paint Cloth = 0x1A6C7C;
    private static readonly Paint Rust = Paint.Metallic(0xA8663A, 0.3f);

    protected override float Pace => 0.62f;

    protected override float Hunch => 8;

    protected override Pose Guard => Pose.Rest.Right(0.35f, -0.62f, 0.35f, -38, 14).Left(-0.12f, -0.5f, 0.55f, -80, 55);

    protected override Edge[] Edges => [new("weapon", 0.1f, 1, "#9FF4FF")];

    protected override Blow[] Strikes =>
        [
            Ordinary(1.9f, 10),
            new(Zone.Lane(1.9f, 1.1f), Impact.Scratch, Flairs.Rush) { Travel = 0.3f },
            new(Zone.Ahead(1, 1.1f), Impact.Stun, Flairs.Shock) { Tint = Tint.Ice, Travel = 0.5f },
            new(Zone.Around(2), Impact.Shove, Flairs.Whirl) { Tint = Tint.Ice },
        ];

    protected override Pose Gait(float phase, float distance) =>
        Stepping(phase, distance, 0.68f / distance, 6, 3, 0.16f)
        + Rattle(phase * 4, 1)
        + Pose.Rest.Turn("head", 0, 0, 9 * Curves.Wave(phase - 0.1f));

    protected override Pose Breath(float phase) =>
        base.Breath(phase) + Rattle(phase * 12, Math.Max(0, Curves.Wave(phase)));

    protected override Motion[] Blows() =>
        [Sweep("attack", 1), Thrust(), LeapingSmash("skill", 1.05f, 0.55f, "fx_dust"), Whirl("skill_1", 1.05f)];

    /// <summary>His knees give, the bones drop in a heap, and the skull rolls away.</summary>
    protected override Motion Die()
    {
        var kneeling = Trunk(10, -10, 0.55f).Arms(0.3f, -0.85f, 0.1f, 0, 40).Turn("head", -25, 0, 20).Jaw(30);
        var heap = Trunk(0, 0, 0.88f, -0.3f)
            .Turn("hips", 20)
            .Turn("chest", 70, 0, 10)
            .Move("chest", 0, -0.1f, 0)
            .Jaw(30)
            .Right(0.85f, -0.25f, 0.2f, 0, 60, 90)
            .Left(-0.8f, -0.25f, 0.3f, 0, 0, -90)
            .Swivel("foot_r", -40)
            .Swivel("foot_l", 40);
        Pose Rolled(float far, float high, float angle) =>
            heap.Move("head", far * 0.4f, far, -high).Turn("head", -90 - angle * 0.2f, angle, angle * 0.3f);
        return new Motion("die", Stance)
            .Key(0.08f, Recoil, Ease.Out)
            .Key(0.36f, kneeling)
            .Key(0.56f, Rolled(0.08f, 0, 0), Ease.In)
            .Effect(0.56f, "fx_dust")
            .Key(0.7f, Rolled(0.25f, 0.16f, 20), Ease.Out)
            .Key(0.85f, Rolled(0.42f, -0.14f, 45), Ease.In)
            .Key(1.2f, Rolled(0.55f, -0.14f, 70), Ease.Out);
    }

    protected override void Model()
    {
        On(
            "head",
            () =>
            {
                Skull(Paint.Glowing(0x5CF0FF));
                Cap();
            },
            1.12f
        );
        Ribs(131, 7.5f, 16, 18, 15.5f);
        Jointed(["hips", "chest"], 10, () =>
            Use(Bone * 0.85f)
                .Tube(
                    [
                        .. Enumerable
                            .Range(0, 7)
                            .Select(link => Round(new(0, 86 + link * 4.5f, -4), link % 2 == 0 ? 4.6f : 2.8f)),
                    ],
                    5
                )
        );
        Use(Bone, "chest").Rod(new(0, 130, -3), new(0, 150, 2), 3.2f, sides: 5);
        BothSides(Limbs);
        Clothes();
        On("weapon", Sword);
        Use(Cloth, "forearm_l").Placed(Joint("hand_l") + new Vector3(-7, 7, 0), Turns.Euler(0, 0, 90), 1, Shield);
    }

    private static Skeleton SoldierBones() =>
        new Build(
            Chest: new(0, 108, 0),
            Head: new(0, 144, 3),
            Jaw: new(0, 9, 0),
            Arm: [new(22, 134, 0), new(28, 108, -2), new(32, 83, 1), new(33, 76, 2)],
            Leg: [new(10, 82, 0), new(12, 45, 3), new(13, 8, 0)],
            Top: 192
        )
            .Bones()
            .Dangling("cape", "chest", 30, 0.5f, new(0, 138, -14), new(0, 115, -19), new(0, 90, -22))
            .Joint("apron", "hips", new(0, 81, 8))
            .Joint("train", "hips", new(0, 81, -8));

    private static Pose Rattle(float phase, float strength) => Pose.Rest.Jaw(strength * (7 + 7 * Curves.Wave(phase)));

    private Motion Thrust() =>
        new Motion("attack_1", Stance)
            .Key(0.38f, Trunk(-6, 58, 0.2f, -0.16f).Right(0.4f, -0.15f, -0.42f, -4, -4).Left(0, -0.2f, 0.8f, -85, 70))
            .Key(
                0.5f,
                Lunge(20, -42).Right(-0.05f, -0.12f, 0.99f, 3, -3).Left(-0.55f, -0.5f, -0.2f, -50, 0).Jaw(26),
                Ease.In
            )
            .Key(
                0.68f,
                Lunge(24, -48, 0.3f).Right(-0.05f, -0.16f, 0.98f, 6, -3).Left(-0.55f, -0.5f, -0.3f, -40, 0).Jaw(12),
                Ease.Out
            )
            .Key(1.08f, Stance)
            .Strike(0.44f, 0.6f);

    private void Limbs()
    {
        Shaft("arm_r", OnArm(0), OnArm(1), 2.9f);
        Shaft("forearm_r", OnArm(1), OnArm(2), 2.7f);
        Shaft("thigh_r", OnLeg(0), OnLeg(1), 3.5f);
        Shaft("shin_r", OnLeg(1), OnLeg(1.6f), 3.2f);
        Fist(Bone, 6);
        Use(Leather * 0.8f, "shin_r")
            .Tube([Round(OnLeg(1.42f), 8.4f, Leather), Round(OnLeg(1.6f), 6.2f), Round(OnLeg(2.05f), 5.4f)], 6);
        Foot(Leather * 0.8f, 7, 13, Bone);
        Use(Iron * 0.8f, "arm_r")
            .Ball(OnArm(0) + Vector3.UnitX, new(11.5f, 9, 11), 7, 3, Turns.Euler(0, 0, -24), lowest: -15);
        Use(Rust);
        Thorn(OnArm(0) + new Vector3(4, 6, 0), new(6, 10, 0), 3.4f, 4);
    }

    private void Cap()
    {
        Use(Rust, "head").Loft([Cut(23.6f, 0.5f, 15.6f, 15.4f, 15.6f), Cut(27, 0.5f, 15, 14.6f, 15)], 10);
        Use(Iron * 0.8f).Ball(new(0, 26, 0.5f), new(14.2f, 11, 14.2f), 10, 3, lowest: 0);
        Use(Ivory * 0.8f).Spike(new(11, 29, 0), new(25, 30, 1), new(23, 46, 4), 4.4f, 4.4f, tipPaint: Ivory, sides: 5);
        Body.Tube([Round(new(-11, 29, 0), 4.4f), Round(new(-19, 31, 1), 3.6f), Round(new(-22, 35, 1), 2.8f)], 5);
    }

    private void Clothes()
    {
        Use(Leather * 0.8f, "hips").Loft([Cut(80, 0, 15.5f, 11, 11), Cut(88, 0, 14, 10, 10)], 8);
        Use(Rust).Box(new(0, 84, 10.5f), new(8, 8, 3));
        Use(Cloth, "apron");
        Rag(new(-11, 81, 8), new(11, 81, 8), new(0, -32, 7), new(0, 0, 3));
        Use(Cloth, "train");
        Rag(new(-14, 81, -7), new(14, 81, -7), new(0, -30, -7), new(0, 0, -4));
        Use(Cloth, "chest")
            .Loft(
                [Cut(133, 0, 17, 14, 14, Cloth * 0.7f), Cut(139, 0, 16, 13, 15), Cut(144, 0, 9, 7, 10, Cloth * 1.15f)],
                8
            );
        Jointed(["cape_1", "cape_2"], 12, () =>
            Rag(new(-16, 138, -10), new(16, 138, -10), new(0, -48, -8), new(0, 0, -5), 3, 1.25f)
        );
    }

    private void Sword()
    {
        Use(Leather * 0.7f).Rod(new(0, 0, -11), new(0, 0, 10), 2, sides: 4);
        Use(Rust).Box(new(0, 0, 10), new(4.5f, 24, 4));
        Body.Ball(new(0, 0, -12), new(3.4f), 4, 2);
        Blade(
            Steel * 0.82f,
            1.8f,
            (12, 5, 5),
            (44, 5.6f, 5.6f),
            (47, 5.6f, 2.4f),
            (51, 5.8f, 5.8f),
            (80, 7, 7),
            (98, 0, 0)
        );
    }

    private void Shield()
    {
        Use(Wood * 0.7f)
            .Loft(
                [Cut(-1, 0, 26, 26, 26), Cut(2.5f, 0, 26, 26, 26, Iron), Cut(3, 0, 22.5f, 22.5f, 22.5f, Iron)],
                12,
                capLast: false
            );
        for (int quarter = 0; quarter < 4; quarter++)
        {
            Use(quarter % 2 == 0 ? Cloth : Bone)
                .Loft(
                    [Cut(2.6f, 0, 23, 23, 23), Cut(6, 0, 0, 0, 0)],
                    3,
                    false,
                    false,
                    (15 + quarter * 90, 105 + quarter * 90)
                );
        }
        Use(Rust).Ball(new(0, 4, 0), new(7.5f, 6, 7.5f), 6, 2, lowest: 0);
    }
}
