namespace Orvane.Art.Monsters;

/// <summary>
/// Green, with a red crest and a cleaver too big for him. He scampers, hacks, and throws himself after his blows.
/// </summary>
internal sealed class Goblin() : Goblinkind("goblin", GoblinBones())
{
    private static readonly Paint Skin = 0x58982E;
    private static readonly Paint Red = 0xBE2A1E;

    protected override float Hunch => 16;

    protected override Pose Guard => Pose.Rest.Right(0.42f, -0.55f, 0.36f, -42, 18).Left(-0.42f, -0.62f, 0.3f, -35, 20);

    protected override Edge[] Edges => [new("weapon", 0, 0.75f, "#FFE2B0")];

    protected override Blow[] Strikes =>
        [
            Ordinary(1.6f, 70),
            Ordinary(1.6f, 10),
            new(Zone.Ahead(0.8f, 1.1f), Impact.KnockDown, Flairs.Shock) { Warns = true },
            new(Zone.Around(2.2f), Impact.KnockDown, Flairs.Whirl) { Warns = true, Sound = "skill_whirl" },
        ];

    protected override Pose Gait(float phase, float distance) =>
        Stepping(phase, distance, 0.44f / distance, 12, 9, 0.42f);

    protected override Motion[] Blows() =>
        [Chop("attack", 1), Sweep("attack_1", 1), LeapingSmash("skill", 1, 0.7f, "fx_dust"), Whirl("skill_1", 1.3f)];

    protected override void Model()
    {
        Flesh(Skin, 0xA8BC58);
        Belt();
        On("head", Crest);
        Use(Red, "hips");
        Rag(new(-10, 50, 12), new(10, 50, 12), new(0, -22, 5), new(0, 0, 2.5f));
        Rag(new(-13, 50, -10), new(13, 50, -10), new(0, -23, -6), new(0, 0, -3));
        BothSides(() => Bracer(Leather, 1.45f, 1.95f, 7, 5.6f));
        Jointed(["hips", "chest"], 10, () =>
            Use(Leather * 0.8f)
                .Loft(
                    [
                        Cut(69.5f, 0.6f, 25.5f, 16.2f, 14.6f) with
                        {
                            Turn = Turns.Euler(0, 0, -48),
                        },
                        Cut(75.5f, 0.6f, 25.5f, 15.4f, 15.2f) with
                        {
                            Turn = Turns.Euler(0, 0, -48),
                        },
                    ],
                    10,
                    capFirst: false,
                    capLast: false
                )
        );
        On("arm_l", Pauldron);
        On("weapon", Cleaver);
    }

    private void Crest()
    {
        for (int tuft = 0; tuft < 5; tuft++)
        {
            var outwards = Vector3.Transform(Vector3.UnitY, Turns.Euler(28 - tuft * 29));
            var back = Vector3.Transform(-Vector3.UnitZ, Turns.Euler(28 - tuft * 29));
            var root = new Vector3(0, 21, 0) + outwards * 13;
            Use(Red * 0.75f);
            Leaf(
                root,
                root + outwards * 13,
                root + outwards * (22 - Math.Abs(tuft - 1.5f) * 2) + back * 10,
                4.4f,
                6.5f,
                back,
                0xF0602A
            );
        }
    }

    private void Pauldron() => Body.Placed(new(-1.5f, 0, 0), Turns.Euler(0, 0, 30), 1, () =>
        {
            Use(Iron * 0.7f).Loft([Cut(-3, 0, 12, 12, 12), Cut(0, 0, 11.4f, 11.4f, 11.4f)], 8);
            Use(Iron).Ball(Vector3.Zero, new(10.5f, 9, 10.5f), 8, 2, lowest: 0);
            Use(Ivory);
            for (int spike = -1; spike <= 1; spike++)
            {
                Thorn(
                    new(-2, 6 - spike * spike * 2, spike * 5.5f),
                    new(-3, 11 - spike * spike * 3, spike * 4),
                    2.8f,
                    4
                );
            }
        });

    private void Cleaver()
    {
        Use(Leather * 0.7f).Rod(new(0, 0, -11), new(0, 0, 14), 2.2f, sides: 5);
        Use(Gold).Ball(new(0, 0, -12), new(3.4f), 5, 3);
        Use(Iron * 0.7f).Box(new(0, -1, 11), new(5, 12, 3.5f));
        Blade(
            Steel * 0.86f,
            2,
            (12, 3, 6),
            (28, 4, 11),
            (36, 4.4f, 12.5f),
            (38, 4.5f, 8.5f),
            (41, 4.7f, 13.5f),
            (58, 7, 16),
            (68, 11, 3),
            (69, 0, 0)
        );
    }
}
