namespace Orvane.Art.Monsters;

/// <summary>
/// The body that all goblins share: a pot belly on thin legs, and a head that is mostly ears, nose and teeth.
/// </summary>
internal abstract class Goblinkind(string name, Skeleton bones) : Biped(name, bones, 0.5f)
{
    private static readonly Paint Flush = 0xE58A6A;

    private static readonly Build Build = new(
        Chest: new(0, 68, 0),
        Head: new(0, 89, 5),
        Jaw: new(0, 9, 0),
        Arm: [new(18, 83, 0), new(26, 63, -2), new(30, 43, 1), new(31, 36, 2)],
        Leg: [new(9, 51, 0), new(12, 29, 3), new(13, 7, 0)],
        Top: 142
    );

    protected override float Pace => 0.46f;

    protected static Skeleton GoblinBones() =>
        Build
            .Bones()
            .Joint("ear_r", "head", new(17, 109, 4))
            .Lag(new Chain(["ear_r"], new(0.46f, 1.2f, -0.06f)) { Stiffness = 420, Drag = 9 });

    protected void Flesh(Paint skin, Paint belly)
    {
        Use(skin);
        Jointed(["hips", "chest"], 10, () =>
            Body.Loft(
                [
                    Cut(43, 0, 9, 7, 8),
                    Cut(50, 0, 15, 13, 12),
                    Cut(59, 1, 16.5f, 16, 12),
                    Cut(69, 1, 15, 13, 12),
                    Cut(79, 0, 18, 12, 14),
                    Cut(87, 1, 14, 8, 11),
                    Cut(94, 5, 6, 6, 6),
                ],
                10
            )
        );
        Spray(belly, new(0, 63, 16), new(15, 22, 12));
        BothSides(() =>
        {
            Use(skin);
            Arm(6, 7, 5.4f, 4.2f, 5.8f, 4.2f);
            Leg(6, 8, 7, 4.8f, 5.6f, 3.8f);
            Fist(skin, 6.6f);
            Foot(skin * 0.88f, 7, 12, Ivory);
        });
        On("head", () => Head(skin, belly));
    }

    protected void Belt()
    {
        Use(Leather, "hips").Loft([Cut(48, 0, 16, 14, 13, Leather * 0.7f), Cut(55, 0.5f, 17.6f, 16.5f, 13.4f)], 10);
        Use(Gold).Box(new(0, 51.5f, 15.5f), new(8, 7, 2.5f), Turns.Euler(14));
    }

    private void Head(Paint skin, Paint chin)
    {
        Use(skin)
            .Loft(
                [
                    Cut(7, 4, 13, 13, 8),
                    Cut(11, 3, 18.5f, 16, 13),
                    Cut(17, 2, 19.5f, 16, 16),
                    Cut(24, 1, 18.5f, 16.5f, 17),
                    Cut(31, 0, 16, 14.5f, 16),
                    Cut(36, 0, 10, 9, 11),
                    Cut(38, 0, 0, 0, 0),
                ],
                12
            );
        Spray(skin * 0.72f, new(0, 34, -8), new(24, 16, 24));
        BothSides(() =>
        {
            Eye(Front(8.6f, 21.5f), 5, Paint.Glowing(0xFFD83A, 0.35f), skin * 0.62f, 22);
            Use(Ivory);
            Thorn(new(3, 10.5f, 18), new(0, -4, 0.5f), 2);
            Use(skin, "ear_r");
            Leaf(new(15, 19, 0), new(30, 19, -3), new(48, 32, -11), 9, 3, new(0.2f, 0.3f, 1), skin * 0.85f, 6);
            Use(Flush);
            Leaf(new(18, 19, 1.6f), new(30, 19.4f, -0.6f), new(42, 28.4f, -6.6f), 6.4f, 2.4f, new(0.2f, 0.3f, 1));
            Body.Binding = Bones["head"];
        });
        Use(skin * 1.05f, "head");
        Leaf(new(0, 20, 14), new(0, 20, 28), new(0, 11, 33), 4.8f, 4.6f, Vector3.UnitY, Flush, 6);
        Use(Gullet).Ball(new(0, 7, 6), new(14, 5, 12), 8, 2);
        Use(skin, "jaw")
            .Loft(
                [
                    Cut(-3, 7, 6, 7, 6, chin),
                    Cut(0, 5, 13, 14, 10, chin),
                    Cut(5.5f, 4, 17.5f, 17.5f, 11),
                    Cut(6, 4, 15, 15, 9, Gullet),
                ],
                10
            );
        BothSides(() =>
        {
            Use(Ivory);
            Thorn(new(10, 5, 17), new(1.6f, 9.5f, 1.6f), 2.8f, 4);
            Thorn(new(5.6f, 5, 19), new(0, 4.4f, 0.6f), 2);
            Thorn(new(14, 5, 12.5f), new(1, 5, 0.6f), 2);
        });
    }
}
