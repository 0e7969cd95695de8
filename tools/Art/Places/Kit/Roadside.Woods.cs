/*
 * Builds props for dark woods in a Site: a spider web, a cocoon, eggs, toadstools, a standing
 * stone and a gateway. The methods add to site.Shape around the local origin, with random sizes
 * and tints from the site where they vary. AddStoneGateway relies on AddStandingStone for its two
 * posts, so a change to the stone's shape changes the gateway too. Stones take their overgrowth
 * from site.Palette.Cover, blended in by height after the shape is built.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Roadside
{
    /// <summary>The web is upright and faces south.</summary>
    public static void AddSpiderWeb(this Site site, float width, float height)
    {
        const int rays = 11;
        const int rings = 5;
        var shape = site.Shape;
        // Finds a point on an ellipse: share 0 is the hub and 1 the given width and height. The
        // sine in Z takes the web slightly out of its plane. Ray 11 must meet ray 0; its Z differs
        // by no more than about 0.02 because 11 * 2.3 is close to four full turns, so take care
        // when changing either number.
        Vector3 PointAt(int ray, float share) =>
            new(
                MathF.Sin(ray * MathF.Tau / rays) * width / 2 * share,
                MathF.Cos(ray * MathF.Tau / rays) * height / 2 * share,
                0.12f * MathF.Sin(ray * 2.3f) * share
            );
        void Strand(Vector3 from, Vector3 to, float thick)
        {
            // The cross product with Z makes the strand's width lie in the plane of the web. The
            // ends must differ in X or Y, or there is no direction to normalize.
            var side = Vector3.Normalize(Vector3.Cross(to - from, Vector3.UnitZ)) * thick / 2;
            var paint = Silk with { SwayOrDye = 0.25f, Glow = 0.06f };
            shape.With(paint).Face(from - side, from + side, to + side, to - side);
            // The reversed corner order gives the strand a back, in the paint set above.
            shape.Face(to - side, to + side, from + side, from - side);
        }

        for (int ray = 0; ray < rays; ray++)
        {
            // Rays run to 1.15, so they go past the given width and height as anchor threads,
            // while the outermost ring stays near 0.93.
            Strand(Vector3.Zero, PointAt(ray, share: 1.15f), thick: 0.045f);
            for (int ring = 1; ring <= rings; ring++)
            {
                // A thread ends a little nearer the hub than it starts: ring 1 goes from a share
                // of 0.185 to 0.152. That gives the rings small steps at the rays instead of
                // perfect polygons.
                Strand(
                    PointAt(ray, share: ring / (rings + 0.4f)),
                    PointAt(ray: ray + 1, share: (ring - 0.18f) / (rings + 0.4f)),
                    thick: 0.032f
                );
            }
        }
    }

    public static void AddCocoon(this Site site, float length = 1.5f)
    {
        var shape = site.Shape;
        // Heights scale with the length but radii do not, so a longer cocoon gets slimmer.
        shape
            .With(Silk * 0.9f)
            .Loft(
                [
                    new(Vector3.Zero, radius: 0.05f),
                    new(Up(length * 0.2f), radius: 0.26f),
                    new(Up(length * 0.6f), radius: 0.33f),
                    new(Up(length * 0.88f), radius: 0.2f),
                    new(Up(length), radius: 0.05f),
                ],
                sides: 8
            );
        foreach (float height in EvenlySpaced(first: 0.18f, last: 0.85f, count: 5))
        {
            // The wrapping bands follow the body's outline a few hundredths outside it, so they
            // stay visible: a radius of 0.37 at the middle and about 0.27 near both ends. Change
            // these numbers together with the rings above.
            shape
                .With(Silk * 1.15f)
                .Lathe(
                    Up(length * height),
                    sides: 8,
                    (0.37f - MathF.Abs(height - 0.5f) * 0.3f, 0),
                    (0.36f - MathF.Abs(height - 0.5f) * 0.3f, 0.07f)
                );
        }
    }

    public static void AddSpiderEggs(this Site site)
    {
        foreach (var (index, bearing) in EvenBearings(7).Index())
        {
            float size = site.RandomFloat(0.2f, 0.36f);
            // Egg 0 goes to the middle and 0.2 higher, on top of the six around it. The blend
            // cycles through 0, 0.4 and 0.8, so that some eggs glow more than others.
            site.Shape.With(Silk.MixedWith(Paint.Glowing(0x9CD87C, glow: 0.35f), index % 3 * 0.4f))
                .Ball(
                    Polar(bearing, index == 0 ? 0 : 0.42f).AtHeight(size * 0.7f + (index == 0 ? 0.2f : 0)),
                    new(size, size * 1.25f, size),
                    sides: 7,
                    bands: 4
                );
        }
    }

    public static void AddToadstools(this Site site, Paint cap)
    {
        foreach (var (index, bearing) in EvenBearings(count: 5, first: site.RandomFloat(0, 70)).Index())
        {
            // Toadstools shrink and move outwards in turn: 0.75 high at the centre, then 0.56,
            // 0.44, 0.37 and 0.31 at up to 0.52 away.
            float height = 0.75f / (1 + index * 0.35f);
            site.BuildAt(Polar(bearing, index * 0.13f).AtHeight(0), bearing, () =>
            {
                site.Shape.With(0xC8C4B0)
                    .Rod(Up(-0.05f), Up(height), radius: height * 0.16f, endRadius: height * 0.11f);
                site.Shape.With(cap)
                    .Lathe(
                        Up(height),
                        sides: 8,
                        (height * 0.5f, -0.08f * height),
                        (height * 0.4f, height * 0.22f),
                        (0, height * 0.36f)
                    );
                // The dark underside runs from the centre to the same rim point where the cap's
                // outline starts, so the two close without a gap.
                site.Shape.With(cap * 0.5f).Lathe(Up(height), sides: 8, (0, -0.04f), (height * 0.5f, -0.08f * height));
            });
        }
    }

    public static void AddStandingStone(this Site site, float height)
    {
        var shape = site.Shape;
        // Taller stones are thicker, but not in proportion: 0.51 for a height of 1 and 0.69 for 3.
        float thickness = 0.42f + height * 0.09f;
        var lean = new Vector3(site.RandomFloat(-0.06f, 0.06f), 0, site.RandomFloat(-0.04f, 0.04f)) * height;

        // The lean grows with the rings from none at the buried foot to full at 0.9 of the height.
        // The painting step gets the finished points and blends cover into the top 14 percent.
        shape.BuildFaceted(() =>
            shape.BuildPainted(
                () =>
                    shape
                        .With(site.RandomStonePaint() * 0.95f)
                        .Loft(
                            [
                                new(Up(-0.4f), Side: thickness * 1.25f, Front: thickness * 0.8f, Back: thickness * 0.8f)
                                {
                                    Squareness = 3,
                                },
                                new(
                                    Up(height * 0.45f) + lean / 2,
                                    thickness,
                                    Front: thickness * 0.66f,
                                    Back: thickness * 0.6f
                                )
                                {
                                    Squareness = 3,
                                },
                                new(
                                    Up(height * 0.9f) + lean,
                                    Side: thickness * 0.78f,
                                    Front: thickness * 0.5f,
                                    Back: thickness * 0.5f
                                )
                                {
                                    Squareness = 3,
                                },
                                new(
                                    Up(height) + lean,
                                    Side: thickness * 0.4f,
                                    Front: thickness * 0.25f,
                                    Back: thickness * 0.3f
                                ),
                            ],
                            sides: 7
                        ),
                (point, paint) =>
                    paint.MixedWith(site.Palette.Cover, SmoothStep(height * 0.86f, height, point.Y) * 0.8f)
            )
        );

        // At least one rune is placed, however low the stone: a height of 0.5 gives one, and 3
        // gives three.
        var runeHeights = EvenlySpaced(
            first: height * 0.35f,
            last: height * 0.75f,
            count: Math.Max(1, (int)(height / 0.95f))
        );
        foreach (float rise in runeHeights)
        {
            // The rune must stay just in front of the tapering face. At 0.45 of the height it lies
            // 0.74 of the thickness out, against a Front of 0.66 there. It also moves along with
            // the lean.
            shape
                .With(site.Palette.Glow)
                .AddPlaced(
                    new Vector3(0, rise, -thickness * (0.86f - rise / height * 0.26f)) + lean * rise / height,
                    Turns.Euler(pitch: -86),
                    scale: 1,
                    () => site.AddRune(Vector3.Zero, bearing: 0, size: 0.2f + height * 0.09f)
                );
        }
    }

    public static void AddStoneGateway(this Site site, float height)
    {
        foreach (int side in BothSides)
            site.BuildAt(new(side * height * 0.4f, 0, 0), bearing: side * 4, () => site.AddStandingStone(height));
        // The lintel's centre is 0.2 above the posts, so with a height of 0.75 its underside is
        // 0.175 below their tops and no gap shows. Its width of 1.25 times the height overhangs
        // the post centres, which are 0.8 apart. Cover starts near its upper edge.
        site.Shape.BuildPainted(
            () => site.AddStone(Up(height + 0.2f), new(height * 1.25f, 0.75f, 1.1f), askew: 1.5f),
            (point, paint) =>
                paint.MixedWith(site.Palette.Cover, SmoothStep(height + 0.4f, height + 0.56f, point.Y) * 0.7f)
        );
    }
}
