/*
 * Offers shapes for landmarks to share, as extension methods in two layers. Those on Shape draw
 * with the paint that the caller has set, and Chain builds its links from BentBar. The flames, the
 * lantern and the coins set paints on the site's shape themselves, so callers should set their own
 * again afterwards.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

internal static class LandmarkParts
{
    /// <summary>
    /// The bar lies in the x-y plane, with angle 0 at the top. Both ends of the range get a ring,
    /// hence steps + 1. A full turn with 8 steps puts rings 45 degrees apart, and the last falls on
    /// the first to close the loop.
    /// </summary>
    public static void BentBar(
        this Shape shape,
        Vector3 centre,
        float halfWidth,
        float halfHeight,
        float thickness,
        float from = 0,
        float to = 360,
        int steps = 14
    ) =>
        shape.Tube(
            [
                .. EvenlySpaced(from, to, count: steps + 1)
                    .Select(angle => Polar(angle, 1))
                    .Select(direction => new Ring(
                        centre + new Vector3(direction.X * halfWidth, direction.Y * halfHeight, 0),
                        thickness
                    )),
            ],
            sides: 6
        );

    public static void Chain(this Shape shape, Vector3 from, Vector3 to, float linkLength)
    {
        // Links are set closer than their length so that they interlock. A distance of 2.55 with
        // links of 0.55 gives 2.55 / 0.396 = 6.4, so 6 links. The minimum of 2 puts a link on both
        // ends.
        int count = Math.Max(2, (int)(Vector3.Distance(from, to) / (linkLength * 0.72f)));
        var turn = Turns.Along(to - from, Vector3.UnitZ);
        foreach (var (link, share) in EvenlySpaced(first: 0, last: 1, count).Index())
        {
            // A parabola that is 0 at both ends and deepest in the middle, where it is 0.0875 of
            // the distance. The links keep the direction of the straight line.
            float sag = share * (1 - share) * Vector3.Distance(from, to) * 0.35f;
            shape.AddPlaced(
                Vector3.Lerp(from, to, share) - Up(sag),
                turn * Turns.Euler(pitch: 0, yaw: link % 2 * 90),
                scale: 1,
                () =>
                    shape.BentBar(
                        Vector3.Zero,
                        halfWidth: linkLength * 0.3f,
                        halfHeight: linkLength * 0.5f,
                        thickness: linkLength * 0.11f,
                        steps: 8
                    )
            );
        }
    }

    public static void AddFlames(this Site site, Vector3 foot, float height, Paint outer, Paint inner)
    {
        // The outer tongues are 0.62 or 0.82 of the height, and twist by 40 and then 70 degrees
        // around the foot. The core alone reaches the full height, with the two paints swapped.
        foreach (var (tongue, bearing) in EvenBearings(count: 7, first: 15).Index())
        {
            var root = foot + Polar(bearing, height * 0.13f).AtHeight(0);
            float rise = height * (tongue % 2 == 0 ? 0.62f : 0.82f);
            site.Shape.With(outer)
                .Spike(
                    root,
                    root + Polar(bearing + 40, height * 0.24f).AtHeight(rise * 0.5f),
                    foot + Polar(bearing + 70, height * 0.1f).AtHeight(rise),
                    width: height * 0.13f,
                    thickness: height * 0.1f,
                    tipPaint: inner,
                    steps: 5,
                    sides: 5
                );
        }

        site.Shape.With(inner)
            .Spike(
                foot,
                foot + new Vector3(height * 0.12f, height * 0.6f, 0),
                foot + Up(height),
                width: height * 0.18f,
                thickness: height * 0.16f,
                tipPaint: outer,
                steps: 6,
                sides: 6
            );
    }

    public static void AddBoulders(this Site site, params (float Bearing, float Distance, float Size)[] rocks)
    {
        foreach (var (bearing, distance, size) in rocks)
            site.BuildAt(Polar(bearing, distance).AtHeight(-0.1f), bearing: bearing * 3, () => site.AddRock(), size);
    }

    /// <summary>
    /// The lantern hangs below its own origin, down to -1.22, so "from" is the top of the cord and
    /// the whole takes cord + 1.22 * size. The size doesn't change the length of the cord.
    /// </summary>
    public static void AddHangingLantern(this Site site, Vector3 from, float cord, float size, Paint glow)
    {
        site.Shape.With(Palette.Timber * 0.5f).Rod(from, from - Up(cord), radius: size * 0.07f, sides: 3);
        site.BuildAt(
            from - Up(cord),
            bearing: 0,
            () =>
            {
                var shape = site.Shape;
                shape.With(glow).Lathe(Vector3.Zero, sides: 6, (0.3f, -1.05f), (0.34f, -0.4f));
                shape
                    .With(Palette.Iron * 0.6f)
                    .Lathe(Vector3.Zero, sides: 6, (0.62f, -0.42f), (0.5f, -0.3f), (0.14f, 0), (0, 0.02f));
                shape.Lathe(Vector3.Zero, sides: 6, (0, -1.22f), (0.46f, -1.2f), (0.46f, -1.04f), (0, -1.03f));
                foreach (float bearing in EvenBearings(6))
                {
                    shape.Rod(
                        Polar(bearing, 0.4f).AtHeight(-1.1f),
                        Polar(bearing, 0.42f).AtHeight(-0.4f),
                        radius: 0.045f,
                        sides: 3
                    );
                }
            },
            size
        );
    }

    public static void AddCoinHeap(this Site site, Vector3 foot, float radius)
    {
        site.Shape.With(Palette.Gold * 0.8f)
            .Ball(foot, new(radius, radius * 0.42f, radius * 0.8f), sides: 12, bands: 3, lowest: 0);
        for (int coin = 0; coin < 46; coin++)
        {
            // The square root spreads the coins evenly over the area, and steps of 137.5 degrees
            // keep them from forming rows. The factor 1.15 takes coins 35 to 45 past the edge of
            // the heap, where Max prevents the root of a negative number and leaves them at foot
            // height.
            float share = MathF.Sqrt((coin + 0.5f) / 46) * 1.15f;
            var spot =
                foot
                + Polar(coin * 137.5f, radius * share)
                    .AtHeight(radius * 0.42f * MathF.Sqrt(MathF.Max(0, 1 - share * share))) * new Vector3(1, 1, 0.8f);
            site.Shape.With(Palette.Gold * site.RandomFloat(0.95f, 1.35f))
                .AddPlaced(
                    spot + Up(0.03f),
                    Turns.Euler(pitch: site.RandomFloat(-35, 35), yaw: 0, roll: site.RandomFloat(-35, 35)),
                    scale: 1,
                    () => site.Shape.Lathe(Vector3.Zero, sides: 8, (0.17f, -0.03f), (0.17f, 0.03f), (0, 0.03f))
                );
        }
    }

    /// <summary>
    /// The outline must be clockwise as seen from the front, at negative z, and must not be empty.
    /// The back uses it in reverse, so that both faces point outwards.
    /// </summary>
    public static void Extrude(this Shape shape, Vector3 centre, float thickness, params Vector2[] clockwiseOutline)
    {
        Vector3 PointAt(Vector2 point, int side) => centre + new Vector3(point, side * thickness / 2);
        shape.Face([.. clockwiseOutline.Select(point => PointAt(point, side: -1))]);
        shape.Face([.. clockwiseOutline.Reverse().Select(point => PointAt(point, side: 1))]);
        foreach (var (from, to) in clockwiseOutline.Zip(clockwiseOutline.Skip(1).Append(clockwiseOutline[0])))
            shape.Face(PointAt(from, side: -1), PointAt(from, side: 1), PointAt(to, side: 1), PointAt(to, side: -1));
    }
}
