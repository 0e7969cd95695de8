/*
 * Supplies props and basic forms that landmarks can share: bent bars, chains, flames, boulders,
 * lanterns, coin heaps and flat slabs. Methods on Shape draw where the caller's coordinates put
 * them, while those on Site draw through site.Brush or place pieces with site.At. Chain builds its
 * links with Bow; the others stand alone. Nothing is stored here between calls, but the brush
 * keeps the last paint given to With, so Bow, Chain and Slice, which set none, come out in
 * whatever paint the caller chose.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

/// <summary>What several landmarks are made of.</summary>
internal static class Parts
{
    /// <summary>
    /// A bar of even thickness bent along an ellipse that faces south. Degrees: 0 is up, 90 the east.
    /// </summary>
    public static void Bow(
        this Shape shape,
        Vector3 centre,
        float width,
        float height,
        float thickness,
        float from = 0,
        float to = 360,
        int steps = 14
    ) =>
        shape.Tube(
            [
                .. Steps(from, to, steps + 1)
                    .Select(angle => Polar(angle, 1))
                    .Select(way => new Ring(centre + new Vector3(way.X * width, way.Y * height, 0), thickness)),
            ],
            6
        );

    /// <summary>Links as long as three times their thickness, each turned against the last.</summary>
    public static void Chain(this Shape shape, Vector3 from, Vector3 to, float size)
    {
        // Links number one per 0.72 of their size, rounded down: a distance of 2 with size 0.5
        // gives 2 / 0.36, so 5. The minimum of two keeps a link at both ends of a very short
        // chain.
        int count = Math.Max(2, (int)(Vector3.Distance(from, to) / (size * 0.72f)));
        var turn = Turns.Along(to - from, Vector3.UnitZ);
        foreach (var (link, share) in Steps(0, 1, count).Index())
        {
            // A parabola that is zero at both ends, so these stay where the caller put them, and
            // deepest in the middle, at 0.25 * 0.35, or nearly 9% of the distance.
            float sag = share * (1 - share) * Vector3.Distance(from, to) * 0.35f;
            shape.Placed(Vector3.Lerp(from, to, share) - Up(sag), turn * Turns.Euler(0, link % 2 * 90), 1, () =>
                shape.Bow(default, size * 0.3f, size * 0.5f, size * 0.11f, steps: 8)
            );
        }
    }

    /// <summary>Tongues of fire that stand still, paler towards their heart.</summary>
    public static void Tongues(this Site site, Vector3 foot, float height, Paint outer, Paint inner)
    {
        foreach (var (tongue, bearing) in Around(7, 15).Index())
        {
            var root = foot + Polar(bearing, height * 0.13f).Lifted(0);
            // Odd tongues are taller than even ones, yet both stay below the central flame, which
            // rises to the full height.
            float rise = height * (tongue % 2 == 0 ? 0.62f : 0.82f);
            site.Brush.With(outer)
                .Spike(
                    root,
                    root + Polar(bearing + 40, height * 0.24f).Lifted(rise * 0.5f),
                    foot + Polar(bearing + 70, height * 0.1f).Lifted(rise),
                    height * 0.13f,
                    height * 0.1f,
                    tipPaint: inner,
                    steps: 5,
                    sides: 5
                );
        }

        site.Brush.With(inner)
            .Spike(
                foot,
                foot + new Vector3(height * 0.12f, height * 0.6f, 0),
                foot + Up(height),
                height * 0.18f,
                height * 0.16f,
                tipPaint: outer,
                steps: 6,
                sides: 6
            );
    }

    /// <summary>Boulders at the foot of something heavy, by bearing, distance and size.</summary>
    public static void Footing(this Site site, params (float Bearing, float Distance, float Size)[] rocks)
    {
        foreach (var (bearing, distance, size) in rocks)
            site.At(Polar(bearing, distance).Lifted(-0.1f), bearing * 3, () => site.Rock(), size);
    }

    /// <summary>A lantern that hangs from the point on a cord.</summary>
    public static void HungLantern(this Site site, Vector3 from, float cord, float size, Paint glow)
    {
        // The cord lies outside the scaled block below, so its radius is multiplied by size here,
        // while its length is taken as given.
        site.Brush.With(Palette.Timber * 0.5f).Rod(from, from - Up(cord), size * 0.07f, sides: 3);
        site.At(
            from - Up(cord),
            0,
            () =>
            {
                var shape = site.Brush;
                shape.With(glow).Lathe(default, 6, (0.3f, -1.05f), (0.34f, -0.4f));
                shape
                    .With(Palette.Iron * 0.6f)
                    .Lathe(default, 6, (0.62f, -0.42f), (0.5f, -0.3f), (0.14f, 0), (0, 0.02f));
                // No With here, so the base and the bars below take the cap's dark iron. The base
                // reaches 1.22 * size under the cord's end: a cord of 1 and size 0.5 put it 1.61
                // below the hanging point.
                shape.Lathe(default, 6, (0, -1.22f), (0.46f, -1.2f), (0.46f, -1.04f), (0, -1.03f));
                foreach (float bearing in Around(6))
                {
                    shape.Rod(
                        Polar(bearing, 0.4f).Lifted(-1.1f),
                        Polar(bearing, 0.42f).Lifted(-0.4f),
                        0.045f,
                        sides: 3
                    );
                }
            },
            size
        );
    }

    /// <summary>A heap of coins with a few that have rolled away.</summary>
    public static void Hoard(this Site site, Vector3 foot, float radius)
    {
        site.Brush.With(Palette.Gold * 0.8f).Ball(foot, new(radius, radius * 0.42f, radius * 0.8f), 12, 3, lowest: 0);
        for (int coin = 0; coin < 46; coin++)
        {
            // The square root, with turns of 137.5 degrees, spreads the coins evenly over the
            // area. The factor 1.15 takes the last eleven, from coin 35, past the edge of the
            // heap, where share exceeds 1.
            float share = MathF.Sqrt((coin + 0.5f) / 46) * 1.15f;
            // Height follows the heap's curved surface, and Max keeps the root from becoming NaN
            // for coins beyond the edge, which lie at foot level. The 0.8 matches the heap's depth
            // and scales the offset alone, not foot.
            var spot =
                foot
                + Polar(coin * 137.5f, radius * share)
                    .Lifted(radius * 0.42f * MathF.Sqrt(MathF.Max(0, 1 - share * share))) * new Vector3(1, 1, 0.8f);
            site.Brush.With(Palette.Gold * site.Roll(0.95f, 1.35f))
                .Placed(spot + Up(0.03f), Turns.Euler(site.Roll(-35, 35), 0, site.Roll(-35, 35)), 1, () =>
                    site.Brush.Lathe(default, 8, (0.17f, -0.03f), (0.17f, 0.03f), (0, 0.03f))
                );
        }
    }

    /// <summary>
    /// A flat figure that faces south and is as thick as that, from its outline seen from there, clockwise.
    /// </summary>
    public static void Slice(this Shape shape, Vector3 centre, float thickness, params Vector2[] outline)
    {
        Vector3 On(Vector2 point, int side) => centre + new Vector3(point, side * thickness / 2);
        shape.Face([.. outline.Select(point => On(point, -1))]);
        // The back is seen from the other side, so its points are reversed to run clockwise from
        // there as well.
        shape.Face([.. outline.Reverse().Select(point => On(point, 1))]);
        // Appending the first point pairs the last corner with it, so three corners give three
        // side faces. The outline must hold at least one point, or outline[0] throws.
        foreach (var (from, to) in outline.Zip(outline.Skip(1).Append(outline[0])))
            shape.Face(On(from, -1), On(from, 1), On(to, 1), On(to, -1));
    }
}
