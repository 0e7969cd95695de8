using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// The armoury behind the inventory and the item book: a gilded round to stand on, before an arcade hung with banners.
/// </summary>
internal static class Hall
{
    private const float Depth = 6;
    private const float Bay = 4;

    public static Site Compose()
    {
        var site = new Site("hall", Palette.Tower, Polygon.Regular(12, 5), seed: 77) { Start = default };
        site.Floor.With(0x1A1E30).Lathe(Up(-0.1f), 16, (16, 0), (0, 0));
        site.PaveRings([0.7f, 1.3f, 2.1f, 3, 4, 5, 6.2f, 7.6f, 9.2f, 11], 1.1f, (ring, _) =>
            site.AnyStone() * (ring < 2 ? 0.5f : 0.62f)
        );
        site.Into(site.Floor, () =>
        {
            site.Floor.With(Gold).Band(Up(Land.Inlay), 1.3f, 0.04f);
            site.Floor.Band(Up(Land.Inlay), 0.9f, 0.025f);
            foreach (float bearing in Around(14))
                site.Rune(Polar(bearing, 1.1f).Lifted(Land.Inlay), bearing, 0.24f);
        });

        var bay = site.Prop("bay", () =>
        {
            site.Rampart(Bay + 0.1f, 7, 0.6f);
            site.Brush.With(0x1E2C66).Opening(new(0, 0, -0.12f), 1.15f, 2.3f);
            site.Arch(new(0, 2.3f, -0.2f), 1.1f, 0.4f, 0.5f, 9);
            foreach (int end in BothSides)
                site.Stone(new(end * 1.3f, 1.15f, -0.2f), new(0.42f, 2.3f, 0.5f), 0);
        });
        var pillar = site.Prop("pillar", () => site.Pillar(6, radius: 0.36f));
        for (int place = -1; place <= 3; place++)
        {
            float x = place * Bay - 1.7f;
            site.Hang(bay, new(x, 0, Depth));
            site.Hang(pillar, new(x + Bay / 2, 0, Depth - 0.5f));
            site.At(new(x + Bay / 2, 4.6f, Depth - 1), 0, () => site.Hanging(0x9E2430), 0.7f);
        }

        site.At(new(-3.3f, 0, 4.2f), 0, site.Brazier, 0.8f);
        site.At(new(0.7f, 0, 4.2f), 0, site.Brazier, 0.8f);
        site.At(new(5.5f, 0, 4.2f), 0, site.Wares);
        return site;
    }
}
