using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// The hall in which a raid gathers: three gilded rounds between braziers, before a wall of gates and banners.
/// </summary>
internal static class Muster
{
    private const float Depth = 6;
    private const float Bay = 4;

    public static Site Compose()
    {
        var site = new Site("muster", Palette.Tower, Polygon.Regular(12, 5), seed: 78) { Start = default };
        site.Floor.With(0x1A1E30).Lathe(Up(-0.1f), 16, (16, 0), (0, 0));
        site.PaveRings([0.9f, 1.7f, 2.6f, 3.6f, 4.8f, 6.2f, 7.6f, 9.2f, 11], 1.1f, (_, _) => site.AnyStone() * 0.55f);
        site.Into(site.Floor, () =>
        {
            foreach (
                var stand in (Vector3[])
                    [new(0, Land.Inlay, 0), new(-2.2f, Land.Inlay, 0.6f), new(2.2f, Land.Inlay, 0.6f)]
            )
            {
                site.Floor.With(Gold).Band(stand, 0.9f, 0.04f);
                foreach (float bearing in Around(10))
                    site.Rune(stand + Polar(bearing, 0.7f).Lifted(0), bearing, 0.2f);
            }
        });

        var gate = site.Prop("gate", () =>
        {
            site.Rampart(Bay + 0.1f, 7, 0.6f);
            site.Brush.With(0x4A1420).Opening(new(0, 0, -0.12f), 1.15f, 2.3f);
            site.Arch(new(0, 2.3f, -0.2f), 1.1f, 0.4f, 0.5f, 9);
            foreach (int end in BothSides)
                site.Stone(new(end * 1.3f, 1.15f, -0.2f), new(0.42f, 2.3f, 0.5f), 0);
        });
        var pillar = site.Prop("pillar", () => site.Pillar(6, radius: 0.36f));
        for (int place = -2; place <= 2; place++)
        {
            site.Hang(gate, new(place * Bay, 0, Depth));
            site.Hang(pillar, new((place + 0.5f) * Bay, 0, Depth - 0.5f));
            site.At(new((place + 0.5f) * Bay, 4.6f, Depth - 1), 0, () => site.Hanging(0x9E2430), 0.7f);
        }

        foreach (float x in (float[])[-4.6f, -1.6f, 1.6f, 4.6f])
            site.At(new(x, 0, 3.6f), 0, site.Brazier, 0.8f);
        return site;
    }
}
