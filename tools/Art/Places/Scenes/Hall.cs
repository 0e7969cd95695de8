/*
 * Builds a round paved floor with a gold rune circle in the middle, then a straight arcade behind
 * it. Build lays the floor first, has AddArchesAndBanners raise the wall from two repeated props,
 * and last sets single furnishings before it.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>The background of the inventory.</summary>
internal static class Hall
{
    private const float WallDistance = 6;
    private const float BayWidth = 4;

    public static Site Build()
    {
        var site = new Site("hall", Palette.Tower, Polygon.Regular(sides: 12, radius: 5), seed: 77)
        {
            Start = Vector2.Zero,
        };
        site.Floor.With(0x1A1E30).Lathe(Up(-0.1f), sides: 16, (16, 0), (0, 0));
        site.AddPavingRings([0.7f, 1.3f, 2.1f, 3, 4, 5, 6.2f, 7.6f, 9.2f, 11], length: 1.1f, (ring, _) =>
            site.RandomStonePaint() * (ring < 2 ? 0.5f : 0.62f)
        );
        // AddRune takes no shape to draw on, so the floor is named here for the calls inside.
        site.BuildInto(site.Floor, () =>
        {
            site.Floor.With(Gold).FlatRing(Up(Land.InlayHeight), radius: 1.3f, width: 0.04f);
            // No paint is given, so the ring keeps the gold set on the floor just before.
            site.Floor.FlatRing(Up(Land.InlayHeight), radius: 0.9f, width: 0.025f);
            // Radius 1.1 is midway between the two rings, at 0.9 and 1.3.
            foreach (float bearing in EvenBearings(14))
                site.AddRune(Polar(bearing, 1.1f).AtHeight(Land.InlayHeight), bearing, size: 0.24f);
        });

        AddArchesAndBanners(site);
        site.BuildAt(new(-3.3f, 0, 4.2f), bearing: 0, site.AddBrazier, scale: 0.8f);
        site.BuildAt(new(0.7f, 0, 4.2f), bearing: 0, site.AddBrazier, scale: 0.8f);
        site.BuildAt(new(5.5f, 0, 4.2f), bearing: 0, site.AddCratesAndBarrel);
        return site;
    }

    private static void AddArchesAndBanners(Site site)
    {
        var bay = site.CreateProp("bay", () =>
        {
            // The wall is 0.1 longer than the spacing, so neighbouring bays overlap and leave no
            // slit.
            site.AddPaintedWall(length: BayWidth + 0.1f, height: 7, course: 0.6f);
            site.Shape.With(0x1E2C66).ArchedOpening(new(0, 0, -0.12f), radius: 1.15f, straightHeight: 2.3f);
            site.AddArch(new(0, 2.3f, -0.2f), radius: 1.1f, thickness: 0.4f, depth: 0.5f, stones: 9);
            // Each post is 2.3 high and centred at 1.15, so it ends where the arch springs.
            foreach (int end in BothSides)
                site.AddStone(new(end * 1.3f, 1.15f, -0.2f), new(0.42f, 2.3f, 0.5f), askew: 0);
        });
        var pillar = site.CreateProp("pillar", () => site.AddPillar(height: 6, radius: 0.36f));
        for (int place = -1; place <= 3; place++)
        {
            // Five bays stand at -5.7, -1.7, 2.3, 6.3 and 10.3; each pillar comes half a bay later
            // and covers a seam.
            float x = place * BayWidth - 1.7f;
            site.PlaceProp(bay, new(x, 0, WallDistance));
            site.PlaceProp(pillar, new(x + BayWidth / 2, 0, WallDistance - 0.5f));
            site.BuildAt(
                new(x + BayWidth / 2, 4.6f, WallDistance - 1),
                bearing: 0,
                () => site.AddBannerCloth(0x9E2430),
                scale: 0.7f
            );
        }
    }
}
