using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>The background of the raid menu.</summary>
internal static class Muster
{
    private const float WallDistance = 6;
    private const float BayWidth = 4;

    public static Site Build()
    {
        var site = new Site("muster", Palette.Tower, Polygon.Regular(sides: 12, radius: 5), seed: 78)
        {
            Start = Vector2.Zero,
        };
        site.Floor.With(0x1A1E30).Lathe(Up(-0.1f), sides: 16, (16, 0), (0, 0));
        site.AddPavingRings([0.9f, 1.7f, 2.6f, 3.6f, 4.8f, 6.2f, 7.6f, 9.2f, 11], length: 1.1f, (_, _) =>
            site.RandomStonePaint() * 0.55f
        );
        site.BuildInto(site.Floor, () =>
        {
            Vector3[] runes =
            [
                new(0, Land.InlayHeight, 0),
                new(-2.2f, Land.InlayHeight, 0.6f),
                new(2.2f, Land.InlayHeight, 0.6f),
            ];
            foreach (var stand in runes)
            {
                site.Floor.With(Gold).FlatRing(stand, radius: 0.9f, width: 0.04f);
                foreach (float bearing in EvenBearings(10))
                    site.AddRune(stand + Polar(bearing, 0.7f).AtHeight(0), bearing, size: 0.2f);
            }
        });

        AddGatesAndBanners(site);

        foreach (float x in (float[])[-4.6f, -1.6f, 1.6f, 4.6f])
            site.BuildAt(new(x, 0, 3.6f), bearing: 0, site.AddBrazier, scale: 0.8f);
        return site;
    }

    private static void AddGatesAndBanners(Site site)
    {
        var gate = site.CreateProp("gate", () =>
        {
            site.AddPaintedWall(length: BayWidth + 0.1f, height: 7, course: 0.6f);
            site.Shape.With(0x4A1420).ArchedOpening(new(0, 0, -0.12f), radius: 1.15f, straightHeight: 2.3f);
            site.AddArch(new(0, 2.3f, -0.2f), radius: 1.1f, thickness: 0.4f, depth: 0.5f, stones: 9);
            foreach (int end in BothSides)
                site.AddStone(new(end * 1.3f, 1.15f, -0.2f), new(0.42f, 2.3f, 0.5f), askew: 0);
        });
        var pillar = site.CreateProp("pillar", () => site.AddPillar(height: 6, radius: 0.36f));
        for (int place = -2; place <= 2; place++)
        {
            site.PlaceProp(gate, new(place * BayWidth, 0, WallDistance));
            site.PlaceProp(pillar, new((place + 0.5f) * BayWidth, 0, WallDistance - 0.5f));
            site.BuildAt(
                new((place + 0.5f) * BayWidth, 4.6f, WallDistance - 1),
                bearing: 0,
                () => site.AddBannerCloth(0x9E2430),
                scale: 0.7f
            );
        }
    }
}
