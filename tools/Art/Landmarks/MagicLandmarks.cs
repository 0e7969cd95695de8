/*
 * Builds landmarks of ice, light and magic: burning ice, a fallen moon, a harp, a giant book and a
 * heart. The public methods draw the main body, often through private helpers inside a tilted
 * AddPlaced frame, and add loose parts, a lamp and sometimes an effect in the site's own
 * coordinates. The front is at negative z, and bearings near 180 point there. Helpers that draw in
 * one frame depend on shared numbers, such as the harp's neck points and PageHeightAt, so they
 * must change together.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

internal static partial class MagicLandmarks
{
    public static void BuildFrostfire(this Site site)
    {
        Paint root = 0x14387C;
        Paint tip = Paint.Glowing(0x58A8E0, glow: 0.12f);
        foreach (var (shard, bearing) in EvenBearings(count: 11, first: 8).Index())
        {
            // With 11 shards from bearing 8, four fall between 120 and 240, the front, and stay at
            // 1.25 so that the flames can be seen. The others are 2, 2.5 or 3 high.
            float height = bearing is > 120 and < 240 ? 1.25f : 2 + shard % 3 * 0.5f;
            // The shards stand on an oval, 1.69 to the sides and 1.08 to the front, and lean along
            // their own bearing by 30 or 22 degrees. They start at -0.2 to hide their feet.
            site.Shape.AddPlaced(
                (Polar(bearing, 1.35f) * new Vector2(1.25f, 0.8f)).AtHeight(-0.2f),
                Turns.Euler(pitch: 30 - shard % 2 * 8, yaw: bearing),
                scale: 1,
                () => site.AddCrystal(height, radius: 0.42f + shard % 2 * 0.12f, root, tip)
            );
        }

        foreach (var (x, z, size) in new[] { (-2.6f, -0.7f, 0.75f), (2.65f, -0.6f, 0.85f), (1.2f, -1.5f, 0.4f) })
            site.BuildAt(new(x, -0.1f, z), bearing: 0, () => site.AddCrystals(root, tip, count: 5), size);
        site.AddFlames(
            Up(0.1f),
            height: 3.2f,
            Paint.Glowing(0xB82404, glow: 0.4f),
            Paint.Glowing(0xE88818, glow: 0.5f)
        );
        site.AddAmbience("fire", new(0, 1, -0.7f));
        site.AddFlickeringLamp(new(0, 1.8f, -1.6f), colour: 0xFFA050, range: 8, intensity: 0.8f, halo: 0.9f);
    }

    public static void BuildFallenMoon(this Site site)
    {
        var shape = site.Shape;
        shape.AddPlaced(new(-0.1f, 1.55f, 0.3f), Turns.Euler(pitch: -16, yaw: 0, roll: 24), scale: 1, () =>
        {
            AddCrescent(site);
        });
        // The chains are fixed to points on the site and not to the moon, so a change to its place
        // or tilt needs new end points here. The second chain keeps the iron paint.
        shape.With(Palette.Iron).Chain(new(-1.55f, 1.9f, 0), new(-3.1f, 0, -0.7f), linkLength: 0.55f);
        shape.Chain(new(1.3f, 2.3f, 0.1f), new(3.1f, 0, -0.4f), linkLength: 0.55f);
        foreach (var (x, y, size) in new[] { (0.75f, 1.9f, 0.5f), (1.5f, 1.05f, 0.3f), (0.2f, 1.1f, 0.24f) })
        {
            shape
                .With(Paint.Glowing(0xF0C050, glow: 0.5f))
                .BuildUpright(new(x, y, 0.1f), () => shape.FlatStar(Vector3.Zero, rays: 5, size, inner: size * 0.42f));
        }
        site.AddBoulders((-100, 1.7f, 1), (95, 1.8f, 0.85f), (180, 1.1f, 0.7f), (150, 2.2f, 0.5f), (-145, 2.4f, 0.55f));
        site.AddLamp(new(0, 1.8f, -2.4f), colour: 0xC0D0FF, range: 8, intensity: 0.5f, halo: 0);
    }

    private static void AddCrescent(Site site)
    {
        Paint dark = Paint.Glowing(0x5864B0, glow: 0.15f);
        Paint pale = Paint.Glowing(0x98A8E0, glow: 0.22f);
        const int steps = 26;
        var shape = site.Shape;

        // Both arcs take the same angles, so equal indices belong together. The gap of 76 degrees
        // is centred on 0, the top, before the moon is rolled.
        Vector2[] outer = [.. EvenlySpaced(first: 38, last: 322, steps).Select(angle => Polar(angle, 1.95f))];
        // The crescent is widest at 180 degrees, where the sine is 1 and the inner radius is 1.95
        // - 1.15 = 0.8. A power below 1 keeps it broad for longer before it narrows.
        Vector2[] inner =
        [
            .. EvenlySpaced(first: 38, last: 322, steps)
                .Select(angle =>
                    Polar(angle, 1.95f - 1.15f * MathF.Pow(MathF.Sin((angle - 38) / 284 * MathF.PI), 0.8f))
                ),
        ];
        for (int i = 0; i + 1 < steps; i++)
        {
            Vertex CornerAt(Vector2 point, float z, Paint paint) => shape.VertexAt(new(point, z), paint: paint);
            var a = outer[i];
            var b = outer[i + 1];
            var c = inner[i + 1];
            var d = inner[i];
            var ridge = (a + d) / 2;
            var next = (b + c) / 2;
            shape.Quad(
                CornerAt(a, 0, dark),
                CornerAt(b, 0, dark),
                CornerAt(next, -0.42f, pale),
                CornerAt(ridge, -0.42f, pale)
            );
            shape.Quad(
                CornerAt(ridge, -0.42f, pale * 0.9f),
                CornerAt(next, -0.42f, pale * 0.9f),
                CornerAt(c, 0, dark * 0.8f),
                CornerAt(d, 0, dark * 0.8f)
            );
            // The back is flat, and its corners run the other way round so that it faces away from
            // the front.
            shape.Quad(
                CornerAt(b, 0, dark * 0.5f),
                CornerAt(a, 0, dark * 0.5f),
                CornerAt(d, 0, dark * 0.5f),
                CornerAt(c, 0, dark * 0.5f)
            );
        }
    }

    public static void BuildSkyHarp(this Site site)
    {
        var shape = site.Shape;
        shape.AddPlaced(new(-0.2f, 0, 0.3f), Turns.Euler(pitch: -8, yaw: 10), scale: 1, () =>
        {
            // The points must be in order of rising x, because AddHarpStrings searches them that
            // way. The first is also the top of the pillar in AddHarpFrame.
            Vector3[] neck =
            [
                new(-2.4f, 3, 0),
                new(-1.75f, 3.7f, 0),
                new(-0.7f, 3.5f, 0),
                new(0.5f, 2.9f, 0),
                new(1.6f, 3.1f, 0),
                new(2.35f, 3.75f, 0),
            ];
            AddHarpFrame(site, neck);
            AddHarpStrings(site, neck);
        });
        (float X, float Z, float Size)[] crystals =
        [
            (-2.8f, -0.8f, 0.8f),
            (-1.3f, -1.2f, 0.5f),
            (2.4f, -0.3f, 0.9f),
            (1.2f, -1, 0.55f),
        ];
        foreach (var (x, z, size) in crystals)
        {
            site.BuildAt(
                new(x, -0.1f, z),
                bearing: 0,
                () => site.AddCrystals(root: 0x285C90, Paint.Glowing(0x70FFC0, glow: 0.35f), count: 5),
                size
            );
        }
        site.AddAmbience("glitter", new(0, 1.8f, -0.4f));
        site.AddLamp(new(-0.5f, 1.7f, -1.9f), colour: 0x80FFC8, range: 8, intensity: 0.6f, halo: 0);
    }

    private static void AddHarpFrame(Site site, Vector3[] neck)
    {
        var shape = site.Shape;
        Paint bright = Paint.Glowing(0xA0F0F0, glow: 0.2f);
        Paint ice = 0x3C74A8;
        shape.BuildFaceted(() =>
        {
            // Alternate rings are thicker, which makes the neck uneven. Dividing by 5 fades the
            // paint from ice to bright over exactly six points, so it must change with their
            // number.
            shape
                .With(ice)
                .Tube(
                    [
                        .. neck.Select(
                            (point, i) =>
                                new Ring(point, radius: 0.24f + i % 2 * 0.05f) { Paint = ice.MixedWith(bright, i / 5f) }
                        ),
                    ],
                    sides: 6
                );
            shape
                .With(ice)
                .Tube(
                    [
                        new(new(-2.3f, -0.3f, 0), radius: 0.5f),
                        new(new(-2.5f, 1.4f, 0), radius: 0.3f) { Paint = bright },
                        new(neck[0], radius: 0.26f),
                    ],
                    sides: 6
                );
            shape
                .With(ice)
                .Tube(
                    [
                        new(new(-2.2f, 0.1f, 0), radius: 0.5f),
                        new(new(0.3f, 1, 0), radius: 0.44f),
                        new(new(2.3f, 3.65f, 0), radius: 0.24f) { Paint = bright },
                    ],
                    sides: 6
                );
        });
    }

    private static void AddHarpStrings(Site site, Vector3[] neck)
    {
        var shape = site.Shape;
        foreach (var (index, share) in EvenlySpaced(first: 0.07f, last: 0.9f, count: 11).Index())
        {
            float x = -2.25f + share * 4.3f;
            // Finds the piece of the neck above the string. x must be at least that of the first
            // point and less than that of the last, or an index falls outside the array. Here it
            // runs from about -1.95 to 1.62, between -2.4 and 2.35.
            int at = Array.FindLastIndex(neck, point => point.X <= x);
            // For the first string, x = -1.95 lies 0.69 of the way from -2.4 to -1.75, so its top
            // is at 3 + 0.7 * 0.69 = 3.48.
            float top = float.Lerp(neck[at].Y, neck[at + 1].Y, (x - neck[at].X) / (neck[at + 1].X - neck[at].X));
            // Two straight lines follow the axis of the lower tube in AddHarpFrame, with the bend
            // at x = 0.3, so the strings end inside it. At x = 1.62 the foot is at 1 + 1.32 * 1.32
            // = 2.74.
            float foot = x < 0.3f ? 0.2f + (x + 2.2f) * 0.36f : 1 + (x - 0.3f) * 1.32f;
            var light = Paint.Glowing(
                index % 3 == 0 ? 0x38E890
                    : index % 3 == 1 ? 0x28C8A0
                    : 0x7C58F0,
                glow: 0.6f
            );
            shape.With(light).Rod(new(x, foot, 0), new(x, top, 0), radius: 0.08f, sides: 4);
        }
    }

    public static void BuildLedger(this Site site)
    {
        var shape = site.Shape;
        Paint page = 0xD0C49C;

        Paint leather = 0x5C3048;
        foreach (var (x, size) in new[] { (-1.5f, 0.62f), (1.5f, 0.7f), (0, 0.55f) })
            site.AddStone(new(x, size * 0.4f - 0.05f, 0.9f - size), new(1.5f, size, 1.5f), askew: 3);
        shape.AddPlaced(new(0, 1.25f, 0.25f), Turns.Euler(pitch: -52, yaw: 0, roll: 2), scale: 1, () =>
        {
            // The cover's top is at -0.2, where the page edges start, and it reaches 0.2 beyond
            // the pages.
            shape.With(leather).Box(new(0, -0.28f, 0), new(5.5f, 0.16f, 3.5f), bevel: 0.05f);
            foreach (int side in BothSides)
            {
                // Column 0 is the fold and 8 the outer edge at 2.55. The paper is darkest at the
                // fold, with a factor of 0.72, and reaches 1.02 at column 3.
                Vertex Leaf(int column, int row) =>
                    shape.VertexAt(
                        new(side * column * 2.55f / 8, PageHeightAt(column / 8f), row * 3.1f - 1.55f),
                        paint: page * (0.72f + 0.3f * MathF.Min(column / 3f, 1))
                    );
                // The left page counts its columns backwards, so x rises on both pages and both
                // sheets face up.
                shape.Sheet(columns: 8, rows: 1, (column, row) => Leaf(column: side > 0 ? column : 8 - column, row));
                AddPageEdges(site, page, side);
                AddWriting(site, side);
            }
        });
        AddQuillAndInk(site);

        foreach (float x in (float[])[-2.2f, 2.6f])
            site.BuildAt(new(x, 0, -1.45f), bearing: 0, () => site.AddCandles(Vector3.Zero), scale: 2);
        site.AddLamp(new(0, 2.4f, -1.8f), colour: 0xFFD890, range: 6, intensity: 0.7f, halo: 0);
    }

    /// <summary>
    /// Closes the gap between cover and paper along the front and the outer side. Mirroring turns
    /// the order of the corners round, so the left page reverses them to keep the faces pointing
    /// outwards.
    /// </summary>
    private static void AddPageEdges(Site site, Paint page, int side)
    {
        var shape = site.Shape;
        for (int column = 0; column < 8; column++)
        {
            float from = side * column * 2.55f / 8;
            float to = side * (column + 1) * 2.55f / 8;
            float near = PageHeightAt(column / 8f);
            float far = PageHeightAt((column + 1) / 8f);
            Vector3[] edge =
            [
                new(from, -0.2f, -1.55f),
                new(from, near, -1.55f),
                new(to, far, -1.55f),
                new(to, -0.2f, -1.55f),
            ];
            shape.With(page * 0.62f).Face(side > 0 ? edge : [.. edge.Reverse()]);
        }

        Vector3[] outerEdge =
        [
            new(side * 2.55f, -0.2f, -1.55f),
            new(side * 2.55f, PageHeightAt(1), -1.55f),
            new(side * 2.55f, PageHeightAt(1), 1.55f),
            new(side * 2.55f, -0.2f, 1.55f),
        ];
        shape.With(page * 0.6f).Face(side > 0 ? outerEdge : [.. outerEdge.Reverse()]);
    }

    /// <summary>
    /// Adds the writing on one page of a giant open book. "side" is -1 for the left page, and 1 for the right page.
    /// </summary>
    private static void AddWriting(Site site, int side)
    {
        var shape = site.Shape;
        Paint ink = 0x3C3024;
        foreach (var (line, z) in EvenlySpaced(first: 1.15f, last: -1.15f, count: side < 0 ? 9 : 6).Index())
        {
            for (int column = 1; column < (line % 3 == 2 ? 5 : 7); column++)
            {
                // Words follow the curve of the page and float 0.02 above it, or the paper could
                // cover them. A word fills 0.86 of a column, which leaves a space before the next.
                Vector3 PointAt(float at) => new(side * at * 2.55f / 8, PageHeightAt(at / 8f) + 0.02f, z);
                var one = PointAt(column);
                var two = PointAt(column + 0.86f);
                // The last line on the right page is red. The offset is multiplied by side so that
                // the corners keep their order where x is mirrored.
                shape
                    .With(line == 5 && side > 0 ? 0xA81C28 : ink)
                    .Face(
                        one + new Vector3(0, 0, 0.06f * side),
                        two + new Vector3(0, 0, 0.06f * side),
                        two - new Vector3(0, 0, 0.06f * side),
                        one - new Vector3(0, 0, 0.06f * side)
                    );
            }
        }
    }

    private static void AddQuillAndInk(Site site)
    {
        var shape = site.Shape;
        shape
            .With(Palette.Ivory)
            .Spike(
                new(1.3f, 1.6f, -0.5f),
                new(1.9f, 2.7f, -0.6f),
                new(3, 3.4f, -0.2f),
                width: 0.34f,
                thickness: 0.04f,
                new(0.3f, 0.2f, -1),
                0x8CA048,
                steps: 7
            );
        shape
            .With(0x28202C)
            .Rod(new(1.12f, 1.25f, -0.5f), new(1.35f, 1.7f, -0.5f), radius: 0.02f, endRadius: 0.05f, sides: 5);
        site.BuildAt(new(-2.8f, 0, -1), bearing: 0, () =>
        {
            shape
                .With(0x3C5048)
                .Lathe(Vector3.Zero, sides: 10, (0.5f, -0.1f), (0.55f, 0.4f), (0.25f, 0.62f), (0.3f, 0.8f));
            shape.With(Paint.Glowing(0xA8C830, glow: 0.6f)).Lathe(Up(0.7f), sides: 10, (0.26f, 0), (0, 0));
        });
    }

    /// <summary>
    /// Gives the height of the paper for a share from 0 at the fold to 1 at the outer edge: 0.12 at
    /// the fold, about 0.5 at 0.4, and 0.22 at the edge. A negative share would give NaN, because
    /// the power is a fraction. The sheet, its edges and the writing use this same curve, so they
    /// fit together.
    /// </summary>
    private static float PageHeightAt(float shareFromFold) =>
        0.12f + 0.5f * MathF.Sin(MathF.Pow(shareFromFold, 0.55f) * 2.6f) * 0.85f - 0.12f * shareFromFold;

    public static void BuildFirstHeart(this Site site)
    {
        var shape = site.Shape;
        Paint hot = Paint.Glowing(0xC02408, glow: 0.4f);
        Paint white = Paint.Glowing(0xF08820, glow: 0.5f);
        Paint shell = 0x3C3040;
        // Scale and tilt apply to the body, the cracks and the arteries. The claws and veins are
        // drawn outside this frame because they belong to the ground.
        shape.AddPlaced(new(0, 1.72f, 0.1f), Turns.Euler(pitch: -18, yaw: 0, roll: -6), scale: 0.92f, () =>
        {
            AddHeartBody(site, white);
            AddHeartCracks(site, white);
            AddArteries(site, shell);
        });
        AddClaws(site, hot, shell);
        AddVeins(site, hot);
        site.AddAmbience("sparks", new(0, 2.6f, -0.4f));
        site.AddLamp(new(0, 1.6f, -2.2f), colour: 0xFF8840, range: 9, intensity: 0.9f, halo: 0);
    }

    private static void AddHeartBody(Site site, Paint white)
    {
        var shape = site.Shape;
        Paint heart = Paint.Glowing(0xE04810, glow: 0.35f);
        Paint edge = Paint.Glowing(0x8C1408, glow: 0.15f);
        shape.BuildFaceted(() =>
            shape.AddMirrored(() =>
            {
                // Half a heart, which AddMirrored repeats on the other side. Up to y = 0.75 the
                // rings are wider than their distance from the middle, so the halves merge. At
                // 1.25 they reach in only to 0.72 - 0.4 = 0.32, which leaves the cleft.
                shape
                    .With(edge)
                    .Loft(
                        [
                            new(new(0.02f, -1.7f, 0), radius: 0.03f) { Paint = white },
                            new(new(0.42f, -0.85f, -0.05f), Side: 0.58f, Front: 0.5f, Back: 0.55f) { Paint = heart },
                            new(new(0.62f, 0.1f, -0.1f), Side: 0.98f, Front: 0.7f, Back: 0.8f) { Paint = heart },
                            new(new(0.7f, 0.75f, 0), Side: 0.86f, Front: 0.62f, Back: 0.7f),
                            new(new(0.72f, 1.25f, 0), Side: 0.4f, Front: 0.3f, Back: 0.35f) { Paint = heart },
                            new(new(0.72f, 1.36f, 0), radius: 0.03f),
                        ],
                        sides: 7,
                        capFirst: false,
                        capLast: false
                    );
            })
        );
    }

    private static void AddHeartCracks(Site site, Paint white)
    {
        var shape = site.Shape;
        (Vector2 From, Vector2 Over, Vector2 To)[] cracks =
        [
            (new Vector2(0.05f, 0.75f), new Vector2(-0.22f, 0.25f), new Vector2(0.12f, -0.95f)),
            (new(-0.22f, 0.25f), new(-0.75f, 0.1f), new(-1.1f, 0.5f)),
            (new(0, -0.1f), new(0.55f, 0.15f), new(1.05f, -0.05f)),
        ];
        // The second crack starts at the bend of the first, so the two must be moved together. The
        // bends stand out furthest, at -0.9.
        foreach (var (from, middle, to) in cracks)
        {
            shape.With(white).Rod(new(from, -0.78f), new(middle, -0.9f), radius: 0.06f, endRadius: 0.08f, sides: 4);
            shape.Rod(new(middle, -0.9f), new(to, -0.72f), radius: 0.08f, endRadius: 0.03f, sides: 4);
        }
    }

    private static void AddArteries(Site site, Paint shell)
    {
        var shape = site.Shape;
        shape
            .With(shell)
            .Tube(
                [
                    new(new(0.25f, 0.85f, 0.1f), radius: 0.34f),
                    new(new(0.3f, 1.5f, 0.1f), radius: 0.26f),
                    new(new(0.75f, 1.95f, 0.1f), radius: 0.2f),
                ],
                sides: 7
            );
        shape.Tube(
            [
                new(new(-0.3f, 0.85f, 0.1f), radius: 0.3f),
                new(new(-0.35f, 1.45f, 0.1f), radius: 0.22f),
                new(new(-0.9f, 1.7f, 0.1f), radius: 0.16f),
            ],
            sides: 7
        );
    }

    private static void AddClaws(Site site, Paint hot, Paint shell)
    {
        var shape = site.Shape;
        foreach (var (claw, bearing) in EvenBearings(count: 9, first: 20).Index())
        {
            var foot = Polar(bearing, 1.9f) * new Vector2(1.2f, 0.85f);
            // With 9 claws from bearing 20, those at 140, 180 and 220 are in front and stay low to
            // leave the heart in view. The others are 2.2 or 2.9 high.
            bool isInFrontOfHeart = bearing is > 130 and < 230;
            float height = isInFrontOfHeart ? 1 : 2.2f + claw % 2 * 0.7f;
            // The claws bend out to 1.45 times the distance of their foot and curl back to 0.85.
            // The callback tints them by height: hot from -0.1 down, shell from 0.35 up, and a
            // blend between, because the limits of SmoothStep are given in falling order.
            shape.BuildFaceted(() =>
                shape.BuildPainted(
                    () =>
                        shape
                            .With(shell)
                            .Spike(
                                foot.AtHeight(-0.3f),
                                (foot * 1.45f).AtHeight(height * 0.55f),
                                (foot * 0.85f).AtHeight(height),
                                width: 0.55f,
                                thickness: 0.42f,
                                steps: 5,
                                sides: 6
                            ),
                    (point, paint) => paint.MixedWith(hot, SmoothStep(0.35f, -0.1f, point.Y))
                )
            );
        }
    }

    private static void AddVeins(Site site, Paint hot)
    {
        var shape = site.Shape;
        foreach (float bearing in (float[])[150, 180, 212, 100, 258])
        {
            // The bearing swerves by 9 degrees one way and then 5 the other, while the vein thins
            // out and sinks to the ground.
            Vector3[] vein =
            [
                Polar(bearing, 0.7f).AtHeight(0.1f),
                Polar(bearing + 9, 1.5f).AtHeight(0.05f),
                Polar(bearing - 5, 2.3f).AtHeight(0),
            ];
            shape
                .With(hot)
                .Tube(
                    [new(vein[0], radius: 0.22f), new(vein[1], radius: 0.15f), new(vein[2], radius: 0.04f)],
                    sides: 6
                );
        }
    }
}
