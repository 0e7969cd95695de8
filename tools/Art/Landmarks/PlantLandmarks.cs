/*
 * Builds the geometry and lamps of four scenes: a slimy well, a nest with broken eggs, a tree hung
 * with lanterns and a large rose. Each public method takes a site, draws through site.Shape,
 * partly by way of private helpers, and sets its own lamps. Coordinates are relative to the site's
 * origin, with y up and the ground near 0. Callbacks given to BuildAt or AddPlaced are written
 * around their own origin and get position, turn and scale from that call. Most drawing calls
 * first choose a paint using With, so order matters wherever a call chooses none.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

internal static class PlantLandmarks
{
    public static void BuildRottenWell(this Site site)
    {
        AddWellWall(site);
        AddSlime(site);
        AddWellFrame(site);
        site.AddToadstool(new(-2.35f, 0, 0.1f), height: 2.5f, 0xA83C78, lean: 6);
        site.AddToadstool(new(2.3f, 0, 0.5f), height: 2.9f, 0x6C4C98, lean: -8);
        site.AddToadstool(new(-2.85f, 0, -0.95f), height: 1.2f, 0x6C4C98, lean: 10);
        site.AddToadstool(new(2.5f, 0, -0.85f), height: 1.45f, 0xA83C78, lean: -12);
        site.AddToadstool(new(1.75f, 0, -1.35f), height: 0.8f, 0xC86090, lean: 4);
        site.AddLamp(new(0, 1.9f, -1.2f), colour: 0xA8F050, range: 7, intensity: 0.9f, halo: 0.8f);
    }

    private static void AddWellWall(Site site)
    {
        // Course heights are 0.2, 0.62 and 1.04. The step of 0.42 equals the stone height passed
        // below, so courses meet without gaps; change both together.
        for (int course = 0; course < 3; course++)
        {
            // Eleven stones stand about 32.7 degrees apart, so starting each course 16 degrees
            // further on puts its joints near the middle of the stones beneath. At radius 1.35
            // each stone has about 0.77 of the circle but is 0.82 wide, which closes the ring.
            foreach (float bearing in EvenBearings(count: 11, first: course * 16))
            {
                site.BuildAt(Polar(bearing, 1.35f).AtHeight(0.2f + course * 0.42f), bearing, () =>
                    site.AddStone(Vector3.Zero, new(0.82f, 0.42f, 0.5f), askew: 3)
                );
            }
        }
    }

    private static void AddSlime(Site site)
    {
        var shape = site.Shape;
        Paint pale = Paint.Glowing(0xA8D840, glow: 0.45f);
        Paint slime = Paint.Glowing(0x5CA818, glow: 0.3f);
        shape.With(slime).Ball(Up(1.2f), new(1.25f, 0.35f, 1.25f), sides: 14, bands: 3, lowest: 0);
        // Each drip leaves the pool inside the wall at radius 0.9, crosses the top at 1.6, falls
        // outside the stones at 1.74 and spreads on the ground at 2. Radii follow width: for 0.5
        // they are 0.4, 0.31, 0.25 and 0.55, thinnest on the fall and widest at the foot.
        foreach (var (bearing, width) in new[] { (180f, 0.5f), (215, 0.3f), (140, 0.36f) })
        {
            shape
                .With(slime)
                .Tube(
                    [
                        new(Polar(bearing, 0.9f).AtHeight(1.36f), radius: width * 0.8f),
                        new(Polar(bearing, 1.6f).AtHeight(1.3f), radius: width * 0.62f),
                        new(Polar(bearing, 1.74f).AtHeight(0.5f), radius: width * 0.5f),
                        new(Polar(bearing, 2).AtHeight(0.02f), radius: width * 1.1f),
                    ],
                    sides: 8
                );
        }
        // No paint is chosen here, so the puddle depends on the slime paint set before it. Its
        // centre lies 1.9 out, close to where the drips end.
        shape.Ball(new(0.1f, -0.04f, -1.9f), new(1.9f, 0.14f, 0.65f), sides: 16, bands: 2, lowest: 0);
        (float X, float Y, float Z, float Size)[] bubbles =
        [
            (0.4f, 1.5f, -0.3f, 0.24f),
            (-0.5f, 1.5f, 0.1f, 0.17f),
            (-0.8f, 0.1f, -2.1f, 0.16f),
            (0.9f, 0.1f, -1.8f, 0.2f),
        ];
        // The first two bubbles sit at height 1.5 on the pool in the well, the other two at 0.1 on
        // the puddle.
        foreach (var (x, y, z, size) in bubbles)
            shape.With(pale).Ball(new(x, y, z), new(size), sides: 8, bands: 5);
    }

    private static void AddWellFrame(Site site)
    {
        var shape = site.Shape;
        // The side factor mirrors x, so the posts lean towards each other, from 1.45 at the foot
        // to 1.2 at height 3.
        foreach (int side in BothSides)
            shape.With(Palette.Timber).Beam(new(side * 1.45f, 0, 0.35f), new(side * 1.2f, 3, 0.2f), width: 0.22f);
        // At height 2.5 a post has come in to about x 1.24, so a bar reaching 1.5 sticks out past
        // both. Its ends differ by 0.15 in height to make it sag to one side.
        shape.With(Palette.Timber).Rod(new(-1.5f, 2.5f, 0.25f), new(1.5f, 2.35f, 0.25f), radius: 0.13f);
    }

    public static void BuildNest(this Site site)
    {
        var shape = site.Shape;
        Paint soot = 0x30261F;
        foreach (var (beam, bearing) in EvenBearings(34).Index())
        {
            // The remainders 3 and 2 spread the beams over three heights and two radii. Beam 5
            // gets height 0.25 + 2 * 0.3 = 0.85 and radius 2.3 + 0.3 = 2.6.
            float height = 0.25f + beam % 3 * 0.3f;
            var from = Polar(bearing, 2.3f + beam % 2 * 0.3f);
            // Ending 48 degrees further round, while beams start about 10.6 degrees apart, makes
            // each beam cross over several neighbours, which gives the woven ring.
            var to = Polar(bearing + 48, 2.25f);
            // Every fourth beam has a fixed brown and draws no random shade. Both ends are then
            // stretched by 1.12 in x and squeezed by 0.7 in z, turning the ring into an oval;
            // apply the same factors to both ends or the beams leave it.
            shape
                .With(beam % 4 == 0 ? 0x5C3420 : soot * site.RandomFloat(0.9f, 1.5f))
                .Rod(
                    (from * new Vector2(1.12f, 0.7f)).AtHeight(height),
                    (to * new Vector2(1.12f, 0.7f)).AtHeight(height + site.RandomFloat(-0.15f, 0.4f)),
                    radius: 0.17f,
                    endRadius: 0.08f,
                    sides: 5
                );
        }

        // The glowing bed is 2.1 by 1.3, small enough to stay inside the oval of beams, whose
        // inner ends lie near 2.52 in x and 1.58 in z.
        shape
            .With(Paint.Glowing(0xC83008, glow: 0.4f))
            .Ball(Vector3.Zero, new(2.1f, 0.35f, 1.3f), sides: 12, bands: 2, lowest: 0);
        site.AddEggshell(new(-1.05f, 0.35f, 0.25f), size: 1.15f, Turns.Euler(pitch: -14, yaw: 0, roll: 12));
        site.AddEggshell(new(1.15f, 0.3f, 0.35f), size: 1.3f, Turns.Euler(pitch: -22, yaw: 0, roll: -16));
        site.AddEggshell(new(0.15f, 0.3f, -0.75f), size: 0.8f, Turns.Euler(pitch: -40, yaw: 20, roll: -30));
        // This shell lies outside the oval and is pitched 95 degrees, so it rests on its side
        // while the other three stay in the nest.
        site.AddEggshell(new(2.5f, 0.25f, -1.35f), size: 0.7f, Turns.Euler(pitch: -95, yaw: 35));
        site.BuildAt(new(-2.6f, 0, -1.2f), bearing: 30, site.AddBones, scale: 1.8f);
        site.AddLamp(new(0, 1.4f, -1.2f), colour: 0xFF8838, range: 7, intensity: 1, halo: 1);
    }

    public static void BuildLanternTree(this Site site)
    {
        Paint bark = 0x342C34;

        Paint glow = Paint.Glowing(0xF0A848, glow: 0.45f);
        AddTrunkAndRoots(site, bark);

        AddBranchesWithLanterns(site, bark, glow);

        // The cord of 0.01 is almost no length, so the hanging lantern also serves for lanterns
        // standing near the ground.
        foreach (var (x, z) in new[] { (-1.5f, -1.2f), (0.4f, -1.55f), (2.1f, -1), (-2.5f, -0.4f) })
            site.AddHangingLantern(new(x, 0.6f, z), cord: 0.01f, size: 0.5f, glow);
        site.AddLamp(new(-1.6f, 1.5f, -1.8f), colour: 0xFFB058, range: 7, intensity: 0.8f, halo: 0);
        site.AddLamp(new(1.7f, 1.5f, -1.8f), colour: 0xFFB058, range: 7, intensity: 0.8f, halo: 0);
    }

    private static void AddTrunkAndRoots(Site site, Paint bark)
    {
        var shape = site.Shape;
        shape
            .With(bark)
            .Tube(
                [
                    new(Up(-0.3f), radius: 0.95f),
                    new(new(0.1f, 0.4f, 0.1f), radius: 0.6f),
                    new(new(-0.15f, 1.2f, 0.2f), radius: 0.5f),
                    new(new(0.05f, 1.9f, 0.25f), radius: 0.52f),
                    new(new(0.1f, 2.5f, 0.3f), radius: 0.2f),
                ],
                sides: 9
            );
        // Roots start inside the trunk, bend 12 degrees sideways and end at height -0.15, so both
        // ends are hidden.
        foreach (float bearing in EvenBearings(7))
        {
            shape
                .With(bark)
                .Spike(
                    Polar(bearing, 0.3f).AtHeight(0.55f),
                    Polar(bearing, 0.9f).AtHeight(0.25f),
                    Polar(bearing + 12, 1.7f).AtHeight(-0.15f),
                    width: 0.28f,
                    thickness: 0.24f,
                    steps: 4,
                    sides: 6
                );
        }
    }

    private static void AddBranchesWithLanterns(Site site, Paint bark, Paint glow)
    {
        var shape = site.Shape;
        Paint tip = 0x5C5060;
        (Vector3 Bend, Vector3 End)[] branches =
        [
            (new(-1.9f, 3.3f, 0), new(-3.3f, 1.9f, -0.5f)),
            (new(2, 3.4f, 0), new(3.4f, 2, -0.4f)),
            (new(-1, 3.2f, -0.9f), new(-1.9f, 2, -1.6f)),
            (new(1.1f, 3.1f, -1), new(2, 2.1f, -1.6f)),
            (new(-1.3f, 3.9f, 0.6f), new(-2.4f, 3, 0.7f)),
            (new(1.5f, 3.9f, 0.6f), new(2.6f, 3.1f, 0.7f)),
        ];
        foreach (var (index, (bend, end)) in branches.Index())
        {
            // The six branches start between heights 1.75 and 2.25, inside the trunk tube, so
            // their bases don't show. A trunk change must keep these points covered.
            Vector3 root = new(0, 1.75f + index * 0.1f, 0.25f);
            // Two nested Lerps give a quadratic curve that starts at root, ends at end and is
            // drawn towards bend without touching it. For the first branch, share 0.5 gives about
            // (-1.78, 2.56, -0.06). Lanterns and twigs hang on these points, so the Spike call
            // needs the same three points.
            Vector3 PointAt(float share) =>
                Vector3.Lerp(Vector3.Lerp(root, bend, share), Vector3.Lerp(bend, end, share), share);
            shape.With(bark).Spike(root, bend, end, width: 0.3f, thickness: 0.3f, tipPaint: tip, steps: 7, sides: 6);

            // Index plus number varies the lanterns without random values. On the second branch
            // the middle lantern has sum 2, so cord 0.52 and size 0.5. Three consecutive sums per
            // branch mean that each branch shows all three cord lengths.
            foreach (var (number, share) in new[] { 0.5f, 0.75f, 0.96f }.Index())
            {
                site.AddHangingLantern(
                    PointAt(share),
                    cord: 0.12f + (index + number) % 3 * 0.2f,
                    size: 0.5f + (index + number) % 2 * 0.1f,
                    glow
                );
            }

            // The twig leaves the branch at 0.6, and its other points are lifted above 0.7 and
            // 0.8, so it rises while leaning towards the branch's end.
            shape
                .With(tip)
                .Spike(
                    PointAt(0.6f),
                    PointAt(0.7f) + Up(0.5f),
                    PointAt(0.8f) + new Vector3(0.2f, 0.7f, 0),
                    width: 0.08f,
                    thickness: 0.08f,
                    steps: 3
                );
        }
    }

    public static void BuildRose(this Site site)
    {
        Paint stemPaint = 0x2C5034;
        AddThornyStems(site, stemPaint);
        AddBlossom(site, stemPaint);
        site.AddLamp(new(0, 2.2f, -1.6f), colour: 0xFFA0C8, range: 5, intensity: 0.5f, halo: 0);
    }

    private static void AddThornyStems(Site site, Paint stemPaint)
    {
        var shape = site.Shape;
        (Vector3 From, Vector3 Over, Vector3 To)[] stems =
        [
            (new Vector3(-3, -0.2f, -0.3f), new Vector3(-2.4f, 3, 0.6f), new Vector3(0, 0.6f, 0.8f)),
            (new(3, -0.2f, 0), new(2.6f, 3.1f, 0.9f), new(0.2f, 0.6f, 0.8f)),
            (new(-2.3f, -0.2f, -1.5f), new(-1.2f, 1.7f, -1.2f), new(1.4f, -0.2f, -1.6f)),
            (new(2.8f, -0.2f, -1.3f), new(1.6f, 1.3f, -1.1f), new(0.6f, 0.2f, -0.6f)),
        ];
        // The first two stems arch over and meet behind the blossom near (0, 0.6, 0.8), to carry
        // it; the other two stay low in front. Starting at -0.2 hides the cut ends in the ground.
        foreach (var (from, middle, to) in stems)
        {
            // This is the same quadratic curve as for the branches. Stem rings, thorns and leaves
            // all read from it, which keeps the thorns rooted in the stem.
            Vector3 PointAt(float share) =>
                Vector3.Lerp(Vector3.Lerp(from, middle, share), Vector3.Lerp(middle, to, share), share);
            shape
                .With(stemPaint)
                .Tube(
                    [
                        .. EvenlySpaced(first: 0, last: 1, count: 10)
                            .Select(share => new Ring(PointAt(share), radius: 0.2f)),
                    ],
                    sides: 6
                );
            foreach (var (thorn, share) in EvenlySpaced(first: 0.08f, last: 0.9f, count: 8).Index())
            {
                // The remainders give x -0.5 or 0.5 and z -1.4, -0.4 or 0.6, so six directions
                // repeat along the stem. The vector isn't normalised, so thorn length varies too:
                // thorn 0 has length 1.6, thorn 1 about 0.88.
                var direction = new Vector3(thorn % 2 - 0.5f, 0.6f, thorn % 3 - 1.4f);

                shape
                    .With(0x5C3848)
                    .Spike(
                        PointAt(share),
                        PointAt(share) + direction * 0.25f,
                        PointAt(share) + direction * 0.55f + Up(0.05f),
                        width: 0.1f,
                        thickness: 0.1f,
                        tipPaint: 0xD8A8A0,
                        steps: 2
                    );

                // Thorns 1, 4 and 7 also get a leaf. Their x signs alternate, so the leaves change
                // sides up the stem.
                if (thorn % 3 == 1)
                {
                    shape
                        .With(0x4C7C40)
                        .Spike(
                            PointAt(share),
                            PointAt(share) + new Vector3(direction.X, 0.5f, -0.3f),
                            PointAt(share) + new Vector3(direction.X * 1.8f, 0.25f, -0.8f),
                            width: 0.3f,
                            thickness: 0.05f,
                            Vector3.UnitY,
                            0x7CA050,
                            steps: 4
                        );
                }
            }
        }
    }

    private static void AddBlossom(Site site, Paint stemPaint)
    {
        var shape = site.Shape;
        Paint bright = 0xE85890;
        Paint deep = 0x8C1444;
        // The tilt of -42 degrees applies to the cup, petals and heart together, so all heights
        // inside the callback are measured along the tilted flower's axis.
        shape.AddPlaced(new(0, 1.45f, 0.1f), Turns.Euler(pitch: -42), scale: 1, () =>
        {
            shape.With(stemPaint * 1.2f).Lathe(Up(-0.75f), sides: 10, (0.2f, -0.5f), (0.7f, 0.1f));
            (int Count, float Reach, float Lean, float Height)[] petals =
            [
                (6, 1.2f, 62f, 0f),
                (6, 0.95f, 44, 0.12f),
                (5, 0.66f, 26, 0.25f),
                (4, 0.4f, 10, 0.35f),
                (3, 0.2f, -4, 0.42f),
            ];
            foreach (var (ring, (count, reach, lean, height)) in petals.Index())
            {
                // Six petals stand 60 degrees apart, so the 31 degree shift per ring puts the
                // second ring in the gaps of the first. Lean drops from 62 to -4 degrees, which
                // opens the outer petals and closes the inner ones.
                foreach (float bearing in EvenBearings(count, first: ring * 31))
                {
                    // Reach drives distance and size alike: the outer ring's 1.2 gives radius
                    // 0.504, width 1.124 and height 1.4, the inner ring's 0.2 gives 0.084, 0.704
                    // and 1.15.
                    shape.AddPlaced(
                        Polar(bearing, reach * 0.42f).AtHeight(height - 0.5f),
                        Turns.Euler(pitch: lean, yaw: bearing),
                        scale: 1,
                        () => site.AddPetal(width: 0.62f + reach * 0.42f, height: 1.1f + reach * 0.25f, deep, bright)
                    );
                }
            }

            shape.With(Paint.Glowing(0xFFD060, glow: 0.6f)).Ball(Up(0.3f), new(0.2f), sides: 7, bands: 4);
        });
    }

    private static void AddPetal(this Site site, float width, float height, Paint basePaint, Paint tipPaint)
    {
        const int columns = 6;
        const int rows = 4;
        site.Shape.Sheet(
            columns,
            rows,
            (column, row) =>
            {
                // Maps columns 0, 3 and 6 to -1, 0 and 1. The 2f also keeps the division from
                // being done in integers.
                float across = column * 2f / columns - 1;
                float rise = (float)row / rows;
                // Half the petal's width at this row. The sine is 0.48 at the base, almost 1
                // halfway up and 0.52 at the top, so the petal is broadest in the middle.
                float spread = width * MathF.Sin(0.5f + rise * 2.1f) * 0.95f;
                // Squaring across treats both edges alike: they end 22% lower than the centre line
                // and curl back, while the rise term tips the top forward.
                return site.Shape.VertexAt(
                    new(
                        across * spread,
                        rise * height * (1 - across * across * 0.22f),
                        -across * across * 0.3f * width + rise * rise * 0.28f
                    ),
                    paint: basePaint.MixedWith(tipPaint, rise * rise * 0.95f + MathF.Abs(across) * 0.15f)
                );
            },
            bothSides: true
        );
    }

    /// <summary>
    /// The toadstool is modelled about 1 unit tall, with its cap ending at 0.6 + 0.43 = 1.03, so
    /// height can be passed as the scale. It scales cap and stem thickness as well.
    /// </summary>
    private static void AddToadstool(this Site site, Vector3 foot, float height, Paint cap, float lean) =>
        site.Shape.AddPlaced(foot, Turns.Euler(pitch: 0, yaw: 0, roll: lean), height, () =>
        {
            var shape = site.Shape;
            shape
                .With(0xC8C8A8)
                .Loft(
                    [new(Up(-0.1f), radius: 0.16f), new(Up(0.3f), radius: 0.1f), new(Up(0.8f), radius: 0.09f)],
                    sides: 9
                );
            shape.With(0x98A070).Lathe(Up(0.6f), sides: 12, (0.09f, 0.2f), (0.46f, 0.04f));
            // The cap starts at (0.46, 0.04), where the underside ends, so the two meet without a
            // gap; move both points together.
            shape
                .With(cap)
                .Lathe(Up(0.6f), sides: 12, (0.46f, 0.04f), (0.45f, 0.14f), (0.32f, 0.32f), (0.14f, 0.41f), (0, 0.43f));
            foreach (var (spot, bearing) in EvenBearings(count: 7, first: 170).Index())
            {
                // Spots alternate between radius 0.36 at height 0.87 and radius 0.2 at 0.98. Both
                // pairs lie on the cap's profile, so reshaping the cap means working them out
                // again.
                shape
                    .With(0xE8E4B0)
                    .Ball(
                        Polar(bearing, spot % 2 == 0 ? 0.36f : 0.2f).AtHeight(spot % 2 == 0 ? 0.87f : 0.98f),
                        new(0.07f, 0.04f, 0.07f),
                        sides: 7,
                        bands: 3
                    );
            }
        });

    private static void AddEggshell(this Site site, Vector3 foot, float size, Quaternion turn) =>
        site.Shape.AddPlaced(foot, turn, size, () =>
        {
            const int columns = 18;
            var shape = site.Shape;
            // Gives the point of either shell surface. Inner and outer sheets share it so that
            // their jagged rims match.
            Vertex CornerAt(int column, int row, float scale, Paint paint)
            {
                // Rows 0 to 3 rise by 0.3; row 4 is the broken edge, near 1.49 on even columns and
                // 1.05 on odd ones before the random part. Taking the column modulo 18 gives
                // column 18 the height of column 0, which closes the seam.
                float height =
                    row == 4
                        ? 1.15f
                            + (column % 2 == 0 ? 0.34f : -0.1f)
                            + CellRandom(column: column % columns, row: 0, seed: 5) * 0.25f
                        : row * 0.3f;
                // This is the shell's radius at the given height, from an ellipse centred at 0.72:
                // about 0.56 at height 0 and 0.81 at 0.6. A rim point at 1.74 would take the root
                // of a negative number and give NaN, so the floor of 0.02 holds the radius at
                // 0.116.
                float thickness =
                    MathF.Sqrt(MathF.Max(0.02f, 1 - MathF.Pow((height - 0.72f) / 0.98f, 2))) * 0.82f * scale;
                return shape.VertexAt(
                    Polar(-column * 360f / columns, thickness).AtHeight(height * scale),
                    paint: paint
                );
            }

            // Integer division by 2 gives each block of two columns and two rows one random value,
            // so the stain appears in patches instead of single points.
            shape.Sheet(columns, rows: 4, (column, row) =>
                CornerAt(
                    column,
                    row,
                    scale: 1,
                    ((Paint)0xE0C8A0).MixedWith(
                        0xA05C38,
                        CellRandom(column: column % columns / 2, row: row / 2, seed: 9) > 0.6f ? 0.6f : 0
                    )
                )
            );
            // Running the columns backwards reverses the winding, so this sheet faces into the
            // egg. The 0.93 scale keeps it inside the outer one.
            shape.Sheet(columns, rows: 4, (column, row) =>
                CornerAt(
                    column: columns - column,
                    row,
                    scale: 0.93f,
                    Paint.Glowing(0xF87820, glow: 0.25f + row * 0.08f)
                )
            );
        });
}
