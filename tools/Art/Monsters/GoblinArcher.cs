namespace Orvane.Art.Monsters;

/// <summary>A sallow goblin under a violet hood. He sneaks along low, and leans into every shot.</summary>
internal sealed class GoblinArcher() : Goblinkind("goblin_archer", ArcherBones())
{
    private const float BowHalf = 50;
    private const float StringHeight = 14;
    private const float Drawn = 0.3f;

    private static readonly Paint Cloth = 0x58309A;
    private static readonly Paint Feather = 0xFFB938;

    protected override float Hunch => 20;

    protected override Pose Guard =>
        Pose.Rest.Right(0.4f, -0.62f, 0.25f, -30, -15).Left(-0.45f, -0.38f, 0.5f, -56, 0, -14).Sized("arrow", 0.01f);

    protected override Pose Dead => base.Dead.Aim("hand_l", -90, 0, -90).Sized("arrow", 0.01f);

    protected override Pose Thrown => base.Thrown.Sized("arrow", 0.01f);

    protected override Blow[] Strikes => [.. Enumerable.Repeat(Blow.Shot("shot_arrow"), 4)];

    protected override Pose Gait(float phase, float distance) =>
        Stepping(phase, distance, 0.46f / distance, 22, 4, 0.22f).Sized("arrow", 0.01f);

    protected override Motion[] Blows() =>
        [
            Shoot("attack", 0, 0.1f, 1),
            Shoot("attack_1", 0, 0.42f, 1),
            Shoot("skill", 35, 0.3f, 1),
            Shoot("skill_1", 0, 0.3f, 3),
        ];

    protected override void Model()
    {
        Flesh(0x7E9C34, 0xB8C062);
        Belt();
        On("head", Hood);
        Use(Cloth);
        Jointed(["hood_1", "hood_2"], 8, () =>
            Body.Spike(new(0, 122, -4), new(0, 136, -26), new(0, 112, -44), 11, 10, Vector3.UnitX, Cloth * 0.7f, 4, 6)
        );
        Use(Cloth, "chest")
            .Loft(
                [
                    Cut(74, 0, 24, 17, 19, Feather),
                    Cut(77, 0, 25, 16.5f, 18.5f),
                    Cut(88, 1, 21, 13, 15),
                    Cut(96, 3, 9, 8, 9),
                ],
                10
            );
        Use(Cloth * 0.8f, "hips");
        Rag(new(-10, 50, 12), new(10, 50, 12), new(0, -20, 6), new(0, 0, 2.5f));
        Rag(new(-13, 50, -10), new(13, 50, -10), new(0, -23, -6), new(0, 0, -3));
        BothSides(() => Bracer(Leather, 1.45f, 1.95f, 7, 5.6f));
        Use(Leather, "chest").Placed(new(3, 72, -21), Turns.Euler(-10, 0, -32), 1, Quiver);
        On("weapon_l", Bow);
        On("arrow", () => Arrow(Vector3.Zero, new(0, -62, 0)));
    }

    private static Skeleton ArcherBones()
    {
        var bones = GoblinBones().Dangling("hood", "head", 120, 0, new(0, 124, -8), new(0, 127, -26), new(0, 112, -44));
        var nock = bones.At("weapon_l") / Centimetre + Vector3.UnitY * StringHeight;
        return bones.Joint("nock", "weapon_l", nock).Joint("arrow", "nock", nock);
    }

    private Motion Shoot(string clip, float elevation, float sink, int arrows)
    {
        var (up, ahead) = MathF.SinCos(float.DegreesToRadians(elevation + 4));
        Pose Aiming(float twist, float draw) =>
            HandOnString(
                Trunk(-Hunch - elevation * 0.4f, twist, sink)
                    .Turn("head", -elevation * 0.5f, -twist * 0.85f)
                    .Left(0.12f, up * 0.98f, ahead * 0.98f, -90 - elevation)
                    .Move("nock", 0, draw, 0)
                    .Sized("arrow", 1)
            );
        var loosed = Aiming(70, Drawn).Move("nock", 0, -0.03f, 0).Sized("arrow", 0.01f).Jaw(16);
        var motion = new Motion(clip, Stance).Key(0.18f, Trunk(-8, 25, sink).Right(0.35f, 0.5f, -0.2f, -150));
        for (int shot = 0; shot < arrows; shot++)
        {
            float start = motion.Length;
            float release = start + (shot == 0 ? 0.56f : 0.26f);
            motion
                .Key(start + 0.12f, Aiming(42, 0.04f))
                .Key(release - 0.06f, Aiming(68, Drawn * 0.95f), Ease.Out)
                .Key(release, Aiming(70, Drawn))
                .Key(release + 0.02f, loosed, Ease.Even)
                .Strike(release, release + 0.08f)
                .Key(
                    release + 0.14f,
                    loosed.Move("nock", 0, 0, 0).Right(0.55f, 0.2f, -0.45f, -120, 40) + Pose.Rest.Aim("hand_l", 14),
                    Ease.Out
                );
        }

        return motion.Key(motion.Length + 0.38f, Stance);
    }

    private Pose HandOnString(Pose pose)
    {
        var posture = new Posture(Bones, pose);
        float arm = Vector3.Distance(Bones.At("arm_r"), Bones.At("hand_r"));
        var way =
            (posture.Positions[Bones["nock"]] - posture.Positions[Bones["arm_r"]] + new Vector3(0.04f, 0, -0.04f))
            / arm;
        return pose.Right(way.X, way.Y, way.Z, -90);
    }

    private void Hood()
    {
        Ring[] rings = [Cut(4, 0, 17, 12, 14), Cut(16, 1, 21.5f, 18, 18.5f), Cut(29, 1, 20.5f, 19, 19)];
        Use(Cloth * 0.85f).Loft(rings, 8, false, false, arc: (155, 385));
        Use(Cloth)
            .Loft(
                [
                    Cut(28, 1, 21.5f, 22, 19.5f, Feather),
                    Cut(30.5f, 1, 20.5f, 21, 19),
                    Cut(37, 0, 15, 15, 16),
                    Cut(42, -3, 5, 6, 8),
                ],
                10
            );
        Use(0xE8452C);
        Leaf(new(13, 33, 6), new(20, 46, 0), new(20, 54, -16), 4.4f, 1.4f, Vector3.UnitX, Feather);
    }

    private void Quiver()
    {
        Body.Loft([Cut(-18, 0, 4.5f, 4.5f, 4.5f), Cut(12, 0, 6.5f, 6, 6), Cut(16, 0, 7.4f, 7, 7, Gold)], 6);
        for (int arrow = -1; arrow <= 1; arrow++)
            Fletching(new(arrow * 5, 34 - arrow * arrow * 4, 0), new(-arrow * 2, -20, 0));
    }

    private void Fletching(Vector3 end, Vector3 way)
    {
        Use(Feather);
        Leaf(end, end + way * 0.3f, end + way, 3.6f, 1.6f, Vector3.UnitZ, 0xE8452C, 3);
    }

    private void Arrow(Vector3 nock, Vector3 tip)
    {
        Use(Wood * 1.3f).Rod(nock, tip, 1.1f, sides: 3);
        Fletching(nock, (tip - nock) * 0.28f);
        Use(Steel);
        Thorn(tip, (tip - nock) * 0.18f, 3.2f, 4);
    }

    private void Bow()
    {
        foreach (int end in (int[])[-1, 1])
        {
            var tip = new Vector3(0, StringHeight, end * BowHalf);
            Use(Wood, "weapon_l")
                .Tube(
                    [
                        Round(Vector3.Zero, 2.6f, Leather * 0.6f),
                        Round(new(0, -2, end * 14), 3.2f),
                        Round(new(0, 2, end * 32), 2.6f),
                        Round(tip, 1.8f, Ivory),
                        Round(tip + new Vector3(0, -5, end * 11), 0, Ivory),
                    ],
                    5,
                    Vector3.UnitX,
                    false,
                    false
                );
            Use(Ivory)
                .Tube(
                    [Round(tip, 0.7f), Round(tip with { Z = 0 }, 0.7f) with { Binding = Bones["nock"] }],
                    3,
                    Vector3.UnitX,
                    false,
                    false
                );
        }
    }
}
