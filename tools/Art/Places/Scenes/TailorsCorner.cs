using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// Behind the costume shop: a pedestal on a rug, before a curtain, with dressed dummies and bolts of cloth.
/// </summary>
internal static class TailorsCorner
{
    private const float Depth = 3.6f;
    private const int Folds = 72;

    private static readonly Paint[] Cloths = [0x9A2C58, 0x1C6C7C, 0xB08838, 0x48248C, 0xA8A090, 0x2C4C8C];

    public static Site Compose()
    {
        var site = new Site("tailor", Palette.Town, Polygon.Regular(12, 3), seed: 78) { Start = default };
        site.Into(site.Floor, () =>
        {
            for (float x = -6; x < 10; x += 0.4f)
            {
                site.Floor.With(Timber * site.Roll(0.6f, 0.8f))
                    .Block(new(x, -0.06f, 0), new(0.39f, 0.1f, 9), bevel: 0.01f);
            }
            site.Floor.With(0x4C1830).Lathe(default, 32, (1.7f, 0), (1.7f, 0.01f), (0, 0.01f));
            site.Floor.With(Gold).Band(Up(0.02f), 1.55f, 0.04f);
        });
        site.Brush.With(Gold)
            .Lathe(default, 32, (0.92f, 0), (0.92f, 0.05f), (0.84f, 0.07f), (0.84f, 0.14f), (0, 0.14f));
        site.Brush.With(0x38204C).Lathe(Up(0.14f), 32, (0.78f, 0), (0.76f, 0.02f), (0, 0.02f));

        site.Brush.Sheet(
            Folds,
            3,
            (fold, row) =>
                site.Brush.At(
                    new(-5 + fold * 0.2f, row * 1.6f, Depth + fold % 2 * 0.16f),
                    paint: (Paint)0x40204C * (1 - fold % 2 * 0.35f)
                ),
            bothSides: true
        );
        site.Bunting(new(-3.2f, 3.5f, Depth - 0.4f), new(1.4f, 3.5f, Depth - 0.4f));
        site.At(new(-1.75f, 0, 2.2f), 20, () => Dummy(site, Cloths[0], Cloths[1]));
        site.At(new(4.4f, 0, 2.4f), -10, () => Dummy(site, Cloths[3], Cloths[2]));
        site.At(new(0.55f, 0, Depth - 0.6f), 0, () => Shelves(site));
        site.At(new(-2.6f, 0, Depth - 0.6f), 0, () => Shelves(site));
        site.Lamp(new(-0.6f, 2.6f, 2.2f), 0xFFC48A, 5, 0.9f, halo: 0);
        return site;
    }

    private static void Dummy(Site site, Paint gown, Paint sash)
    {
        site.Brush.With(Wood)
            .Lathe(default, 10, (0.28f, 0), (0.04f, 0.08f), (0.035f, 1.62f), (0.08f, 1.68f), (0, 1.76f));
        site.Brush.With(gown)
            .Lathe(Up(0.35f), 12, (0.46f, 0), (0.3f, 0.45f), (0.15f, 0.72f), (0.24f, 1), (0.22f, 1.14f), (0, 1.22f));
        site.Brush.With(sash).Lathe(Up(1.02f), 12, (0.2f, 0), (0.18f, 0.1f));
        site.Brush.With(Gold).Lathe(Up(0.33f), 12, (0.48f, 0), (0.45f, 0.07f));
    }

    private static void Shelves(Site site)
    {
        foreach (int side in BothSides)
            site.Brush.With(Timber).Block(new(side * 0.58f, 1.3f, 0), new(0.07f, 2.6f, 0.5f), bevel: 0.01f);
        for (float height = 0.2f; height < 2.7f; height += 0.58f)
        {
            site.Brush.With(Wood).Block(Up(height), new(1.2f, 0.05f, 0.5f), bevel: 0.01f);
            foreach (var (x, y) in ((float, float)[])[(-0.36f, 0.17f), (-0.06f, 0.17f), (0.26f, 0.17f), (-0.21f, 0.4f)])
            {
                site.Brush.With(site.Pick(Cloths))
                    .Rod(new(x, height + y, -0.3f), new(x, height + y, 0.2f), 0.14f, sides: 10);
            }
        }
    }
}
