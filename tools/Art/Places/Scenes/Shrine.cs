using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>The crypt behind the ancient force screen: a pedestal in a half round of pillars, by candlelight.</summary>
internal static class Shrine
{
    private const float Depth = 7;

    public static Site Compose()
    {
        var site = new Site("shrine", Palette.Tower, Polygon.Regular(12, 5), seed: 91) { Start = default };
        site.Floor.With(0x14162A).Lathe(Up(-0.1f), 16, (16, 0), (0, 0));
        site.PaveRings([0.7f, 1.4f, 2.2f, 3.1f, 4.1f, 5.2f, 6.4f, 7.8f, 9.4f, 11], 1.2f, (_, _) =>
            site.AnyStone() * 0.6f
        );
        site.Into(site.Floor, () =>
        {
            site.Floor.With(Gold).Band(Up(Land.Inlay), 1.15f, 0.03f);
            foreach (float bearing in Around(10))
                site.Rune(Polar(bearing, 0.96f).Lifted(Land.Inlay), bearing, 0.22f);
        });

        site.Hang(site.Prop("pedestal", () =>
            {
                site.Brush.Facets(() =>
                    site
                        .Brush.With(0x5C6288)
                        .Lathe(
                            default,
                            10,
                            (0.68f, 0),
                            (0.68f, 0.1f),
                            (0.54f, 0.12f),
                            (0.4f, 0.2f),
                            (0.38f, 0.3f),
                            (0.5f, 0.36f),
                            (0.5f, 0.42f),
                            (0, 0.42f)
                        )
                );
                site.Brush.With(Gold).Band(Up(0.425f), 0.42f, 0.03f);
            }), default);

        var wall = site.Prop("wall", () => site.Rampart(4.1f, 7, 0.6f));
        for (int place = -2; place <= 3; place++)
            site.Hang(wall, new(place * 4, 0, Depth));

        var pillar = site.Prop("pillar", () => site.Pillar(6, radius: 0.34f));
        foreach (
            var foot in (Vector3[])
                [new(-2.3f, 0, 2.4f), new(-2.4f, 0, 5.4f), new(1.1f, 0, 3.6f), new(4.4f, 0, 4), new(7, 0, 3)]
        )
        {
            site.Hang(pillar, foot);
        }
        foreach (
            var foot in (Vector3[])[new(-1.2f, 0, 0.7f), new(0.95f, 0, 0.9f), new(-1.9f, 0, 4), new(0.2f, 0, 4.6f)]
        )
        {
            site.Candles(foot);
        }
        return site;
    }
}
