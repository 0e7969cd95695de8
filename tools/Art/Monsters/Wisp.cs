namespace Orvane.Art.Monsters;

/// <summary>
/// A cold flame with a spiteful face, two loose hands and a ring of ice. It has no weight: it drifts, swells and darts.
/// </summary>
internal sealed class Wisp() : Monster("wisp", WispBones(), 0.4f)
{
    private const int Shards = 3;

    private static readonly Paint Core = Paint.Glowing(0x8CD4F4, 0.12f);
    private static readonly Paint Frost = Paint.Glowing(0x1C7CD8, 0.2f);
    private static readonly Paint Deep = Paint.Glowing(0x3430B8, 0.3f);
    private static readonly Paint Ice = new(Paint.Rgb(0x74BCF0), Gloss: 0.9f, Glow: 0.08f);
    private static readonly Paint Hollow = 0x101A4A;

    protected override float Pace => 1;

    protected override int Footfalls => 0;

    protected override Pose Stance => Floating(0, 0, 0, 1);

    protected override Pose Crouch =>
        Floating(-0.2f, -0.05f, 12, 0.82f).With(Hands(-0.08f, -0.04f, 0.06f)).Sized("ring", 0.75f);

    protected override Pose Roar =>
        Floating(0.2f, 0, -16, 1.2f).With(Hands(0.1f, 0.3f, 0)).Sized("jaw", 1.5f).Sized("ring", 1.3f);

    /// <summary>It leans out over whoever looks up at it.</summary>
    protected override Pose Boast =>
        Floating(0.25f, 0.1f, 8, 1.2f).With(Hands(0.16f, 0.24f, 0.1f)).Sized("jaw", 1.5f).Sized("ring", 1.3f);

    protected override Shot Shot => new(30, -14, -12, 0.8f);

    protected override Pose Recoil =>
        Floating(0.05f, -0.3f, -32, 0.8f).With(Hands(0.1f, 0.1f, 0.2f)).Sized("jaw", 1.3f);

    protected override Pose Thrown =>
        Floating(0.1f, -0.35f, -70, 1.15f).With(Hands(0.15f, 0.2f, 0.1f)).Turn("ring", 30);

    protected override Pose Dead => Floating(-0.88f, -0.35f, -40, 0.55f).Sized("tail_1", 0.2f).Turn("ring", 40);

    protected override Blow[] Strikes =>
        [
            Blow.Shot("shot_frost"),
            Blow.Shot("shot_frost"),
            new(Zone.Around(1.8f), Impact.Shove, Flairs.Shock) { Tint = Tint.Ice },
            new(Zone.Around(2.4f), Impact.Stun, Flairs.Shock, Flairs.Spikes) { Tint = Tint.Ice },
        ];

    protected override Pose Breath(float phase) =>
        Hands(0, 0.04f * Curves.Wave(phase - 0.25f), 0)
            .Move("hips", 0.04f * Curves.Wave(phase + 0.25f), 0.08f * Curves.Wave(phase), 0)
            .Turn("hips", 0, 8 * Curves.Wave(phase), 5 * Curves.Wave(phase + 0.4f))
            .Turn("ring", 0, 360 * phase)
            .Sized("jaw", 1 + 0.12f * Curves.Wave(phase * 2)) + Flicker(phase * 4);

    protected override Pose Gait(float phase, float distance) =>
        Floating(0.06f * Curves.Wave(phase * 2), 0, 20, 1)
            .With(Hands(0, 0, -0.22f))
            .Turn("ring", 0, 360 * phase)
            .Move("root", 0.12f * Curves.Wave(phase), 0, 0)
            .Turn("root", 0, 0, 10 * Curves.Wave(phase)) + Flicker(phase * 3);

    protected override Motion[] Blows() => [Spit(), Throw(), Flare("skill", 1), Flare("skill_1", 1.4f)];

    /// <summary>It swells, bursts, and leaves nothing but its ice.</summary>
    protected override Motion Die()
    {
        var gone = Stance.Sized("chest", 0.01f).Sized("ring", 1.4f).Turn("ring", 0, 100);
        return new Motion("die", Stance)
            .Key(0.08f, Recoil, Ease.Out)
            .Key(0.24f, Crouch)
            .Key(0.44f, Roar.Sized("chest", 1.4f), Ease.In)
            .Effect(0.44f, "fx_hit_ice")
            .Key(0.54f, gone, Ease.Out)
            .Key(0.95f, gone.Move("ring", 0, -0.86f, 0).Turn("ring", 0, 150), Ease.In);
    }

    protected override void Model()
    {
        Use(Frost, "head").Ball(new(0, 116, 0), new(28, 27, 26), 16, 9);
        Spray(Core, new(0, 113, 24), new(32, 30, 26));
        On("head", Face);
        Use(Frost);
        Jointed(["head", "flame_1", "flame_2"], 12, () =>
            Body.Tube(
                [
                    Round(new(0, 126, -2), 23),
                    Round(new(0, 143, -4), 18),
                    Round(new(0, 157, -11), 11),
                    Round(new(0, 170, -11), 6, Deep),
                    Round(new(0, 186, -2), 0, Deep),
                ],
                10,
                capFirst: false
            )
        );
        Jointed(["head", "tail_1", "tail_2"], 12, () =>
            Body.Tube(
                [
                    Round(new(0, 104, -3), 20),
                    Round(new(0, 86, -7), 14),
                    Round(new(0, 70, -17), 9, Deep),
                    Round(new(0, 61, -32), 5, Deep),
                    Round(new(0, 66, -50), 0, Deep),
                ],
                10,
                Vector3.UnitX,
                capFirst: false
            )
        );
        BothSides(Flames);
        for (int shard = 0; shard < Shards; shard++)
        {
            var turn = Turns.Euler(0, 60 + shard * 360f / Shards);
            var place = Joint("ring") + Vector3.Transform(Vector3.UnitZ * 56, turn);
            Faceted(() => Use(Ice, "ring").Ball(place, new(7, 16, 7), 4, 2, turn * Turns.Euler(15, 0, 35)));
        }
    }

    private static Skeleton WispBones() =>
        new Skeleton { Pivot = new(0, 1.15f, 0) }
            .Joint("hips", "root", new(0, 114, 0))
            .Joint("chest", "hips", new(0, 115, 0))
            .Joint("head", "chest", new(0, 116, 0))
            .Joint("jaw", "head", new(0, 105, 24))
            .Joint("weapon", "head", new(0, 110, 28))
            .Joint("hand_r", "chest", new(38, 102, 16))
            .Joint("ring", "hips", new(0, 100, 0))
            .Dangling("flame", "head", 110, 0, new(0, 138, -3), new(0, 158, -11), new(0, 186, -2))
            .Dangling("tail", "head", 60, 0, new(0, 94, -4), new(0, 70, -17), new(0, 66, -50))
            .Docked(195);

    private static Pose Floating(float rise, float forward, float bow, float stretch) =>
        Pose
            .Rest.Move("hips", 0, rise, forward)
            .Turn("hips", bow)
            .Scale("chest", 1 / MathF.Sqrt(stretch), stretch, 1 / MathF.Sqrt(stretch));

    private static Pose Hands(float x, float y, float z) => Pose.Rest.Both(side => side.Move("hand_r", x, y, z));

    private static Pose Flicker(float phase) =>
        Pose
            .Rest.Scale("flame_1", 1, 1 + 0.12f * Curves.Wave(phase), 1)
            .Turn("flame_2", 0, 0, 20 * Curves.Wave(phase + 0.3f));

    private Motion Spit() =>
        new Motion("attack", Stance)
            .Key(
                0.5f,
                Floating(0.16f, -0.25f, -22, 1)
                    .Sized("chest", 1.28f)
                    .Sized("jaw", 0.4f)
                    .With(Hands(0.06f, 0.12f, -0.1f))
                    .Turn("ring", 0, 90)
            )
            .Key(
                0.62f,
                Floating(-0.02f, 0.35f, 16, 0.8f).Sized("jaw", 1.7f).With(Hands(0, 0, -0.3f)).Turn("ring", 0, 200),
                Ease.In
            )
            .Key(0.82f, Floating(0.06f, -0.14f, -8, 1.12f).Turn("ring", 0, 310), Ease.Out)
            .Key(1.15f, Stance.Turn("ring", 0, 360))
            .Strike(0.6f, 0.7f);

    private Motion Throw() =>
        new Motion("attack_1", Stance)
            .Key(0.42f, Stance.Turn("hips", -14, 50).Move("hand_r", 0.05f, 0.45f, -0.2f).Sized("hand_r", 1.7f))
            .Key(
                0.55f,
                Floating(-0.05f, 0.25f, 0, 0.9f)
                    .Turn("hips", 16, -35)
                    .Move("hand_r", 0, 0.15f, 0.45f)
                    .Sized("hand_r", 1.7f)
                    .Sized("jaw", 1.4f),
                Ease.In
            )
            .Key(
                0.75f,
                Floating(-0.08f, 0.2f, 0, 1)
                    .Turn("hips", 18, -55)
                    .Move("hand_r", -0.15f, -0.1f, 0.3f)
                    .Sized("hand_r", 0.6f),
                Ease.Out
            )
            .Key(1.1f, Stance)
            .Strike(0.53f, 0.63f);

    private Motion Flare(string clip, float tempo) =>
        new Motion(clip, Stance)
            .Effect(0.1f, "fx_cast_ice")
            .Key(0.6f * tempo, Crouch.Turn("ring", 0, -90))
            .Key(0.75f * tempo, Roar.Sized("ring", 2).Turn("ring", 0, 90), Ease.In)
            .Key(1.1f * tempo, Roar.Sized("ring", 2.4f).Turn("ring", 0, 600), Ease.Even)
            .Key(1.5f * tempo, Stance.Turn("ring", 0, 720), Ease.Out)
            .Strike(0.7f * tempo, 1.1f * tempo);

    private void Face()
    {
        BothSides(() =>
        {
            Mark(Hollow, (3.4f, 2), (5.4f, -3), (11, -4.6f), (16.6f, -1), (18.6f, 5), (17.6f, 11), (10.5f, 6.6f));
            Use(Paint.Glowing(0xFFFFFF)).Ball(Front(10.6f, 0.8f), new(2.8f, 3.4f, 1.4f), 6, 3);
        });
        Body.Binding = Bones["jaw"];
        BothSides(() =>
        {
            Mark(Hollow, (0, -15), (3, -17), (3.4f, -11.6f), (0, -9));
            Mark(Hollow, (3, -17), (6.4f, -13.4f), (6.6f, -8.6f), (3.4f, -11.6f));
            Mark(Hollow, (6.4f, -13.4f), (9.4f, -14), (13, -7.6f), (9.2f, -10.2f), (6.6f, -8.6f));
        });
    }

    private void Flames()
    {
        Use(Frost, "head")
            .Spike(new(17, 124, 0), new(36, 134, -2), new(29, 162, -8), 11, 11, tipPaint: Deep, steps: 5, sides: 7);
        Body.Spike(new(10, 118, -16), new(20, 124, -36), new(14, 148, -38), 10, 10, tipPaint: Deep, sides: 5);
        On("hand_r", () =>
        {
            Use(Core).Ball(Vector3.Zero, new(7.5f), 6, 4);
            Use(Frost).Spike(new(0, 2, -1), new(4, 8, -8), new(3, 20, -9), 6.5f, 6.5f, tipPaint: Deep, sides: 5);
            for (int finger = -1; finger <= 1; finger++)
            {
                Use(Core)
                    .Spike(
                        new(finger * 4, 0, 4),
                        new(finger * 6, 2, 13),
                        new(finger * 6, -7, 15),
                        2.6f,
                        2.6f,
                        steps: 2,
                        sides: 3
                    );
            }
        });
    }
}
