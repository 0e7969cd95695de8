/*
 * Builds a round paved floor with a gold inlay, a pedestal at its centre, a wall with pillars in
 * front of it, and candles. Build returns the site itself and not a finished file. The floor and
 * the candles are built directly, while the pedestal, the wall pieces and the pillars are props,
 * made by CreateProp and then set down by PlaceProp.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static class Shrine
{
    private const float WallDistance = 7;

    public static Site Build()
    {
        var site = new Site("shrine", Palette.Tower, Polygon.Regular(sides: 12, radius: 5), seed: 91)
        {
            Start = Vector2.Zero,
        };
        site.Floor.With(0x14162A).Lathe(Up(-0.1f), sides: 16, (16, 0), (0, 0));
        site.AddPavingRings([0.7f, 1.4f, 2.2f, 3.1f, 4.1f, 5.2f, 6.4f, 7.8f, 9.4f, 11], length: 1.2f, (_, _) =>
            site.RandomStonePaint() * 0.6f
        );
        // AddRune has no parameter for its target, so BuildInto directs the runes to the floor.
        // They sit at 0.96, between the pedestal's foot at 0.68 and the gold ring at 1.15.
        site.BuildInto(site.Floor, () =>
        {
            site.Floor.With(Gold).FlatRing(Up(Land.InlayHeight), radius: 1.15f, width: 0.03f);
            foreach (float bearing in EvenBearings(10))
                site.AddRune(Polar(bearing, 0.96f).AtHeight(Land.InlayHeight), bearing, size: 0.22f);
        });

        AddPedestal(site);
        AddWallAndPillars(site);

        Vector3[] candles = [new(-1.2f, 0, 0.7f), new(0.95f, 0, 0.9f), new(-1.9f, 0, 4), new(0.2f, 0, 4.6f)];
        foreach (var foot in candles)
            site.AddCandles(foot);

        return site;
    }

    private static void AddPedestal(Site site)
    {
        site.PlaceProp(site.CreateProp("pedestal", () =>
            {
                site.Shape.BuildFaceted(() =>
                    site
                        .Shape.With(0x5C6288)
                        .Lathe(
                            Vector3.Zero,
                            sides: 10,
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
                // The ring lies 0.005 above the pedestal's top at 0.42, because two faces at the
                // same height would flicker.
                site.Shape.With(Gold).FlatRing(Up(0.425f), radius: 0.42f, width: 0.03f);
            }), Vector3.Zero);
    }

    private static void AddWallAndPillars(Site site)
    {
        var wall = site.CreateProp("wall", () => site.AddPaintedWall(length: 4.1f, height: 7, course: 0.6f));
        // Six pieces stand 4 apart, from x -8 to 12. Their length of 4.1 makes neighbours overlap
        // by 0.1, so no gap shows.
        for (int place = -2; place <= 3; place++)
            site.PlaceProp(wall, new(place * 4, 0, WallDistance));

        var pillar = site.CreateProp("pillar", () => site.AddPillar(height: 6, radius: 0.34f));
        Vector3[] pillarPositions =
        [
            new(-2.3f, 0, 2.4f),
            new(-2.4f, 0, 5.4f),
            new(1.1f, 0, 3.6f),
            new(4.4f, 0, 4),
            new(7, 0, 3),
        ];
        foreach (var foot in pillarPositions)
            site.PlaceProp(pillar, foot);
    }
}
