namespace Orvane.Art.Places;

/// <summary>
/// A trampled heath with a blue camp in the west, a red one in the east, and a ring of standing stones between them.
/// </summary>
internal static class Battlefield
{
    private const float Ring = 8.4f;
    private const float Camp = 30;

    /// <summary>The land is this much longer from west to east than an ordinary stage's.</summary>
    private static readonly Vector2 Stretch = new(2, 1);
    private static readonly Vector2 Reach = new(36, 11.5f);
    private static readonly Paint Blue = 0x2450A4,
        Red = 0xA4242A,
        Canvas = 0xC4B89C;

    public static Site Compose()
    {
        var outline = new Polygon([.. Polygon.Regular(20, 1).Corners.Select(corner => corner * Reach)]);
        var site = new Site("battlefield", Palette.Fields, outline, seed: 32)
        {
            Height = Height,
            Start = new(-Camp, 0),
        };
        Land.Spread(site.Floor, 0.7f, spot =>
            site.Floor.At((spot * Stretch).Lifted(Height(spot * Stretch)), paint: Turf(spot * Stretch))
        );
        Circle(site);
        Pitch(site, -1, Blue);
        Pitch(site, 1, Red);
        Woods(site);
        Heath(site);
        site.Mountains(98, 17, 0x3A4836, 0x5E6840);
        site.Mountains(165, 50, 0x34345C, 0xA090B0);
        return site;
    }

    /// <summary>About how many metres beyond the walkable ground.</summary>
    private static float Beyond(Vector2 spot) => ((spot / (Reach + new Vector2(4, 1))).Length() - 1) * 15;

    private static float OffCamp(Vector2 spot) => Vector2.Distance(new(MathF.Abs(spot.X), spot.Y), new(Camp, 0));

    private static float Height(Vector2 spot) =>
        Land.Level
        + Noise(spot, 15, 5) * 4.5f * Ramp(4, 22, Beyond(spot)) * Ramp(-30, 4, spot.Y)
        - Land.Bed * Ramp(Ring + 0.8f, Ring - 1.5f, spot.Length());

    private static float Bareness(Vector2 spot)
    {
        float fray = Noise(spot, 2.8f, 31) * 2.4f;
        float road =
            Ramp(1.8f + fray, 1.2f, MathF.Abs(spot.Y - MathF.Sin(spot.X * 0.21f)))
            * Ramp(Camp + 4, Camp, MathF.Abs(spot.X));
        return MathF.Max(
            road,
            MathF.Max(Ramp(Ring + 0.8f + fray, Ring, spot.Length()), Ramp(5 + fray, 4, OffCamp(spot)))
        );
    }

    private static Paint Turf(Vector2 spot)
    {
        var grass = Blend(0x506638, 0x767C40, Ramp(0.35f, 0.65f, Noise(spot, 7, 20)))
            .Towards(0x5E4C4C, Ramp(0.6f, 0.78f, Noise(spot, 4, 23)) * 0.55f);
        var earth = Blend(0x66543F, 0x847054, Noise(spot, 1.8f, 33))
            .Towards(0x302820, Ramp(Ring - 1, Ring - 2.4f, spot.Length()));
        return grass.Towards(earth, Bareness(spot));
    }

    private static void Circle(Site site)
    {
        site.PaveRings([2.2f, 2.8f, 4, 5.2f, 6.4f, 7, Ring], 1.4f, (ring, spot) =>
            ring is 1 or 5 ? (site.AnyStone() * 0.6f).Towards(spot.X < 0 ? Blue : Red, 0.6f) : site.AnyStone() * 0.78f
        );
        // Not golden, or it would seem to shine through the golden giant who stands on it.
        site.Floor.With(0x5C6478).Star(Up(Land.Inlay), 8, 2, 0.9f);
        foreach (int side in BothSides)
        {
            site.PutFacing(side * 13, 13, () => site.Obelisk(Paint.Glowing(side < 0 ? 0x3C8CF0 : 0xF03C28, 0.5f)));
            site.PutFacing(side * 31, 14.2f, () => site.Pillar(side < 0 ? 3.6f : 2.4f, isWhole: side < 0));
            site.PutFacing(side * 23, 12.6f, site.Brazier);
            site.PutFacing(side * 160, 13.4f, () => site.Wall(4.4f, 1.1f, ruin: 0.8f));
        }

        site.Put(new(0, 15.5f), 0, () => site.Wall(9, 3.4f, ruin: 0.55f));
    }

    private static void Pitch(Site site, int side, Paint colour)
    {
        Vector2 Spot(float away, float north) => new(side * away, north);
        site.PaveRings(
            [0.1f, 1.3f, 2.4f, 2.9f],
            1.2f,
            (ring, _) => (site.AnyStone() * 0.7f).Towards(colour, ring == 2 ? 0.75f : 0.1f),
            Spot(Camp, 0)
        );
        foreach (var spot in (Vector2[])[Spot(26, 10.6f), Spot(31, 8.8f), Spot(35.6f, 6), Spot(46, 2)])
            site.Put(spot, side * 20, () => site.Tent(colour, Canvas), site.Roll(1, 1.15f));
        foreach (var spot in (Vector2[])[Spot(28.4f, 7.3f), Spot(33.4f, 4.8f), Spot(22.5f, 9.4f), Spot(15, 11)])
            site.Put(spot, 0, () => site.Banner(colour));

        site.Put(Spot(26.5f, 4.6f), 0, site.Campfire);
        site.Put(Spot(37, -3.4f), side * 60, site.Wares);
        site.Put(Spot(31, -8), side * 70, site.Cart);
        site.Put(Spot(19, 11.2f), side * 8, () => site.Fence(5));
        site.Put(Spot(24.5f, -9.4f), side * -16, () => site.Fence(5));
        site.Put(Spot(18, -10.9f), side * -9, () => site.Fence(4));
        var bones = site.Prop($"bones_{side + 1}", site.Bones);
        foreach (var spot in (Vector2[])[Spot(12, -5), Spot(18, 6), Spot(20, -6.5f)])
            site.Sow(bones, spot);
        foreach (var spot in (Vector2[])[Spot(11.5f, 11.4f), Spot(13, -11.2f), Spot(17, 10.6f)])
            site.Put(spot, site.Roll(0, 60), () => site.At(Up(0.9f), 0, () => site.Sword(Palette.Steel, colour), 0.9f));
    }

    private static void Woods(Site site)
    {
        var pine = site.Prop("pine", () => site.Pine(0x1F4236, 0x4A7848));
        Prop[] trees =
        [
            pine,
            pine,
            site.Prop("golden_tree", () => site.Tree(Nature.Golden)),
            site.Prop("dead_tree", () => site.DeadTree(0x4A3C34, 0x7C6C58)),
        ];
        foreach (var spot in site.Scatter(90, 17, 62, 1.8f, spot => Beyond(spot) is > 4 and < 30 && spot.Y > -2))
            site.Plant(site.Pick(trees), spot, site.Roll(0.9f, 1.4f));
        var rocks = site.Props("rock", 3, () => site.Rock(site.Roll(0.6f, 0.95f)));
        foreach (var spot in site.Scatter(36, 13, 46, 1.2f, spot => Beyond(spot) is > 1 and < 9))
            site.Plant(site.Pick(rocks), spot, site.Roll(0.5f, 1.2f));
        var bush = site.Prop("bush", () => site.Bush(Nature.Golden with { Dark = Nature.Green.Dark }));
        foreach (var spot in site.Scatter(44, 13, 46, 0.7f, spot => Beyond(spot) is > 0.3f and < 6))
            site.Plant(bush, spot, site.Roll(0.8f, 1.3f));
    }

    private static void Heath(Site site)
    {
        bool Grows(Vector2 spot) =>
            Beyond(spot) < 6 && Around(3).All(bearing => Bareness(spot + Polar(bearing, 0.7f)) < 0.45f);
        var heather = site.Prop("heather", () => site.Flowers(0xB07CC8));
        foreach (var spot in site.Scatter(70, 9, 42, 0.5f, spot => Grows(spot) && Noise(spot, 4, 23) > 0.55f))
            site.Sow(heather, spot);
        var tufts = site.Prop("tufts", () => site.Grass(0x34482C, 0x7C8840, radius: 0.6f, tufts: 12, height: 0.28f));
        foreach (var spot in site.Scatter(110, 9, 42, 0.7f, Grows))
            site.Sow(tufts, spot);
        var grass = site.Props(
            "grass",
            2,
            () => site.Grass(0x465C32, 0x9CA050, radius: 1.15f, tufts: 40, height: 0.32f),
            isDetail: true
        );
        foreach (var spot in site.Scatter(480, 9, 46, 0.55f, Grows))
            site.Sow(site.Pick(grass), spot, site.Roll(0.8f, 1.15f));
        var pebbles = site.Prop("pebbles", site.Pebbles, isDetail: true);
        foreach (var spot in site.Scatter(30, 9, 35, 0.8f, spot => Bareness(spot) > 0.5f && OffCamp(spot) > 3.6f))
            site.Sow(pebbles, spot, 0.8f);
    }
}
