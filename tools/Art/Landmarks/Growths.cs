/*
 * Builds four landmarks out of simple solids: an overflowing well, a nest, a tree of lanterns and
 * a rose. Each public method adds to the given Site, drawing shapes through its Brush and placing
 * props and lamps through the Site itself. Y points up, the ground is at 0, and the side meant to
 * be seen is towards negative z, where the lamps stand. The private helpers model one petal,
 * toadstool or eggshell around its own origin, and Placed moves, turns and scales it into
 * position. Most numbers are fitted to one another, so a changed height or radius usually has
 * neighbours that must follow.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

/// <summary>What grew, or was hatched.</summary>
internal static class Growths
{
    /// <summary>A well that has risen over its rim, and what thrives on it.</summary>
    public static void RottenWell(this Site site)
    {
        var shape = site.Brush;
        Paint slime = Paint.Glowing(0x5CA818, 0.3f),
            pale = Paint.Glowing(0xA8D840, 0.45f);
        // Three rings of 11 stones, each ring 0.42 higher, which is the height of a stone. The
        // stones stand 360 / 11, about 33 degrees, apart, so the shift of 16 per ring sets each
        // stone over a joint of the ring below.
        for (int course = 0; course < 3; course++)
        {
            foreach (float bearing in Around(11, course * 16))
            {
                // The stone is drawn at the origin of a frame that At has already moved and
                // turned, so it follows the ring. Each has about 0.77 of arc at radius 1.35 and is
                // 0.82 wide, so neighbours overlap slightly and leave no gaps.
                site.At(Polar(bearing, 1.35f).Lifted(0.2f + course * 0.42f), bearing, () =>
                    site.Stone(default, new(0.82f, 0.42f, 0.5f), 3)
                );
            }
        }

        shape.With(slime).Ball(Up(1.2f), new(1.25f, 0.35f, 1.25f), 14, 3, lowest: 0);
        // Three runs of slime go over the rim, given by bearing and width. Each thins as it falls
        // and spreads at the ground: a width of 0.5 gives ring sizes of 0.4, 0.31, 0.25 and then
        // 0.55. The second point, at radius 1.6, clears the outer face of the stones.
        foreach (var (bearing, width) in new[] { (180f, 0.5f), (215, 0.3f), (140, 0.36f) })
        {
            shape
                .With(slime)
                .Tube(
                    [
                        new(Polar(bearing, 0.9f).Lifted(1.36f), width * 0.8f),
                        new(Polar(bearing, 1.6f).Lifted(1.3f), width * 0.62f),
                        new(Polar(bearing, 1.74f).Lifted(0.5f), width * 0.5f),
                        new(Polar(bearing, 2).Lifted(0.02f), width * 1.1f),
                    ],
                    8
                );
        }
        // The puddle names no paint and takes what the brush holds at this point. The last With
        // before it asks for slime, so keep it after the runs.
        shape.Ball(new(0.1f, -0.04f, -1.9f), new(1.9f, 0.14f, 0.65f), 16, 2, lowest: 0);
        // Two bubbles sit on the slime in the well, at height 1.5, and two on the puddle, at 0.1.
        foreach (
            var (x, y, z, size) in new[]
            {
                (0.4f, 1.5f, -0.3f, 0.24f),
                (-0.5f, 1.5f, 0.1f, 0.17f),
                (-0.8f, 0.1f, -2.1f, 0.16f),
                (0.9f, 0.1f, -1.8f, 0.2f),
            }
        )
        {
            shape.With(pale).Ball(new(x, y, z), new(size), 8, 5);
        }
        // The sign of side mirrors the posts in x. They lean inwards, from 1.45 at the foot to 1.2
        // at the top.
        foreach (int side in BothSides)
            shape.With(Palette.Timber).Beam(new(side * 1.45f, 0, 0.35f), new(side * 1.2f, 3, 0.2f), 0.22f);
        // The crossbar slopes from 2.5 down to 2.35, and its ends stick out past the posts, which
        // are about 1.25 from the middle at that height.
        shape.With(Palette.Timber).Rod(new(-1.5f, 2.5f, 0.25f), new(1.5f, 2.35f, 0.25f), 0.13f);
        site.Toadstool(new(-2.35f, 0, 0.1f), 2.5f, 0xA83C78, 6);
        site.Toadstool(new(2.3f, 0, 0.5f), 2.9f, 0x6C4C98, -8);
        site.Toadstool(new(-2.85f, 0, -0.95f), 1.2f, 0x6C4C98, 10);
        site.Toadstool(new(2.5f, 0, -0.85f), 1.45f, 0xA83C78, -12);
        site.Toadstool(new(1.75f, 0, -1.35f), 0.8f, 0xC86090, 4);
        site.Lamp(new(0, 1.9f, -1.2f), 0xA8F050, 7, 0.9f, halo: 0.8f);
    }

    /// <summary>The nest of a brood of drakes. Whoever was in the eggs has left.</summary>
    public static void Nest(this Site site)
    {
        var shape = site.Brush;
        Paint soot = 0x30261F;
        // Remainders of the beam's number vary height, radius and colour in cycles of different
        // length, so the ring looks heaped but stays evenly filled. Roll adds the smaller
        // irregularities.
        foreach (var (beam, bearing) in Around(34).Index())
        {
            float height = 0.25f + beam % 3 * 0.3f;
            // A beam starts at radius 2.3 or 2.6 and ends 48 degrees further on. With 34 beams
            // about 10.6 degrees apart, it crosses the next four, which weaves the nest together.
            // The factors 1.12 and 0.7 below flatten the circle into an oval and are applied
            // before Lifted, so heights are not stretched.
            var from = Polar(bearing, 2.3f + beam % 2 * 0.3f);
            var to = Polar(bearing + 48, 2.25f);
            shape
                .With(beam % 4 == 0 ? 0x5C3420 : soot * site.Roll(0.9f, 1.5f))
                .Rod(
                    (from * new Vector2(1.12f, 0.7f)).Lifted(height),
                    (to * new Vector2(1.12f, 0.7f)).Lifted(height + site.Roll(-0.15f, 0.4f)),
                    0.17f,
                    0.08f,
                    5
                );
        }

        // The glowing bed, 2.1 by 1.3, stays inside the inner ends of the beams, which lie about
        // 2.5 by 1.6 from the middle.
        shape.With(Paint.Glowing(0xC83008, 0.4f)).Ball(default, new(2.1f, 0.35f, 1.3f), 12, 2, lowest: 0);
        site.Eggshell(new(-1.05f, 0.35f, 0.25f), 1.15f, Turns.Euler(-14, 0, 12));
        site.Eggshell(new(1.15f, 0.3f, 0.35f), 1.3f, Turns.Euler(-22, 0, -16));
        site.Eggshell(new(0.15f, 0.3f, -0.75f), 0.8f, Turns.Euler(-40, 20, -30));
        // This shell lies outside the ring of beams, and the turn of -95 tips it over on its side.
        site.Eggshell(new(2.5f, 0.25f, -1.35f), 0.7f, Turns.Euler(-95, 35));
        site.At(new(-2.6f, 0, -1.2f), 30, site.Bones, 1.8f);
        site.Lamp(new(0, 1.4f, -1.2f), 0xFF8838, 7, 1, halo: 1);
    }

    /// <summary>The tree on which each mourner hung a lantern before leaving.</summary>
    public static void LanternTree(this Site site)
    {
        var shape = site.Brush;
        Paint bark = 0x342C34,
            tip = 0x5C5060,
            glow = Paint.Glowing(0xF0A848, 0.45f);
        // The trunk starts below the ground, so its foot is never seen. It swells again to 0.52 at
        // height 1.9, where the boughs leave it.
        shape
            .With(bark)
            .Tube(
                [
                    new(Up(-0.3f), 0.95f),
                    new(new(0.1f, 0.4f, 0.1f), 0.6f),
                    new(new(-0.15f, 1.2f, 0.2f), 0.5f),
                    new(new(0.05f, 1.9f, 0.25f), 0.52f),
                    new(new(0.1f, 2.5f, 0.3f), 0.2f),
                ],
                9
            );
        // Roots begin inside the trunk and end under the ground, so neither end shows. The extra
        // 12 degrees at the tip bends them all the same way.
        foreach (float bearing in Around(7))
        {
            shape
                .With(bark)
                .Spike(
                    Polar(bearing, 0.3f).Lifted(0.55f),
                    Polar(bearing, 0.9f).Lifted(0.25f),
                    Polar(bearing + 12, 1.7f).Lifted(-0.15f),
                    0.28f,
                    0.24f,
                    steps: 4,
                    sides: 6
                );
        }

        // Boughs that bow under their load, low enough to be seen whole.
        (Vector3 Bend, Vector3 End)[] boughs =
        [
            (new(-1.9f, 3.3f, 0), new(-3.3f, 1.9f, -0.5f)),
            (new(2, 3.4f, 0), new(3.4f, 2, -0.4f)),
            (new(-1, 3.2f, -0.9f), new(-1.9f, 2, -1.6f)),
            (new(1.1f, 3.1f, -1), new(2, 2.1f, -1.6f)),
            (new(-1.3f, 3.9f, 0.6f), new(-2.4f, 3, 0.7f)),
            (new(1.5f, 3.9f, 0.6f), new(2.6f, 3.1f, 0.7f)),
        ];
        foreach (var (index, (bend, end)) in boughs.Index())
        {
            // Each bough starts 0.1 above the last, from 1.75 to 2.25, which keeps all six within
            // the thick part of the trunk.
            Vector3 root = new(0, 1.75f + index * 0.1f, 0.25f);
            // Finds a point on the bough by blending root to bend and bend to end, then blending
            // the two results. The curve is drawn towards bend without reaching it: for the first
            // bough On(0.5) is at height 0.25 * 1.75 + 0.5 * 3.3 + 0.25 * 1.9, about 2.56. The
            // Spike below gets the same three points, so lanterns stay on the wood only while both
            // use them.
            Vector3 On(float share) =>
                Vector3.Lerp(Vector3.Lerp(root, bend, share), Vector3.Lerp(bend, end, share), share);
            shape.With(bark).Spike(root, bend, end, 0.3f, 0.3f, tipPaint: tip, steps: 7, sides: 6);
            foreach (var (number, share) in new[] { 0.5f, 0.75f, 0.96f }.Index())
            {
                // Adding the number of the bough to that of the lantern shifts the cycle from
                // bough to bough. The second argument runs 0.12, 0.32, 0.52 on the first bough and
                // 0.32, 0.52, 0.12 on the next, so lanterns do not hang in rows.
                site.HungLantern(
                    On(share),
                    0.12f + (index + number) % 3 * 0.2f,
                    0.5f + (index + number) % 2 * 0.1f,
                    glow
                );
            }
            shape
                .With(tip)
                .Spike(On(0.6f), On(0.7f) + Up(0.5f), On(0.8f) + new Vector3(0.2f, 0.7f, 0), 0.08f, 0.08f, steps: 3);
        }

        // Four more lanterns low by the foot of the tree, made by the same helper with almost
        // nothing for the second argument.
        foreach (var (x, z) in new[] { (-1.5f, -1.2f), (0.4f, -1.55f), (2.1f, -1), (-2.5f, -0.4f) })
            site.HungLantern(new(x, 0.6f, z), 0.01f, 0.5f, glow);
        site.Lamp(new(-1.6f, 1.5f, -1.8f), 0xFFB058, 7, 0.8f, halo: 0);
        site.Lamp(new(1.7f, 1.5f, -1.8f), 0xFFB058, 7, 0.8f, halo: 0);
    }

    /// <summary>A rose as wide as a cart, on briars that would stop one.</summary>
    public static void Rose(this Site site)
    {
        var shape = site.Brush;
        Paint deep = 0x8C1444,
            bright = 0xE85890,
            briar = 0x2C5034;
        // Each briar is given by its two ends and the point it bends towards. The ends at -0.2 are
        // under the ground. The first row spells out Vector3 because the compiler takes the type
        // of the array from it, which lets the others use a bare new.
        foreach (
            var (from, over, to) in new[]
            {
                (new Vector3(-3, -0.2f, -0.3f), new Vector3(-2.4f, 3, 0.6f), new Vector3(0, 0.6f, 0.8f)),
                (new(3, -0.2f, 0), new(2.6f, 3.1f, 0.9f), new(0.2f, 0.6f, 0.8f)),
                (new(-2.3f, -0.2f, -1.5f), new(-1.2f, 1.7f, -1.2f), new(1.4f, -0.2f, -1.6f)),
                (new(2.8f, -0.2f, -1.3f), new(1.6f, 1.3f, -1.1f), new(0.6f, 0.2f, -0.6f)),
            }
        )
        {
            // The same double blend as for the boughs: the first briar bends towards a height of 3
            // but is only at 1.6 halfway along. Tube, thorns and leaves all take their places from
            // here.
            Vector3 On(float share) =>
                Vector3.Lerp(Vector3.Lerp(from, over, share), Vector3.Lerp(over, to, share), share);
            shape.With(briar).Tube([.. Steps(0, 1, 10).Select(share => new Ring(On(share), 0.2f))], 6);
            foreach (var (thorn, share) in Steps(0.08f, 0.9f, 8).Index())
            {
                // The thorn's number picks its direction: x alternates between -0.5 and 0.5, and z
                // goes through -1.4, -0.4 and 0.6. The pattern repeats after six thorns.
                var way = new Vector3(thorn % 2 - 0.5f, 0.6f, thorn % 3 - 1.4f);
                shape
                    .With(0x5C3848)
                    .Spike(
                        On(share),
                        On(share) + way * 0.25f,
                        On(share) + way * 0.55f + Up(0.05f),
                        0.1f,
                        0.1f,
                        tipPaint: 0xD8A8A0,
                        steps: 2
                    );
                // Every third thorn, beginning with number 1, also carries a leaf. It shares way.X
                // with the thorn, so leaves change sides from one to the next.
                if (thorn % 3 == 1)
                {
                    shape
                        .With(0x4C7C40)
                        .Spike(
                            On(share),
                            On(share) + new Vector3(way.X, 0.5f, -0.3f),
                            On(share) + new Vector3(way.X * 1.8f, 0.25f, -0.8f),
                            0.3f,
                            0.05f,
                            Vector3.UnitY,
                            0x7CA050,
                            steps: 4
                        );
                }
            }
        }

        // The bloom is modelled upright around its own origin, then lifted to 1.45 and tilted by
        // 42 degrees as a whole. Petals are placed inside this callback, so their own turns come
        // on top of the tilt.
        shape.Placed(new(0, 1.45f, 0.1f), Turns.Euler(-42), 1, () =>
        {
            shape.With(briar * 1.2f).Lathe(Up(-0.75f), 10, (0.2f, -0.5f), (0.7f, 0.1f));
            // Rings of petals from the outermost to the heart. As reach shrinks, the petals lean
            // out less and sit higher, until the last three tilt slightly inwards at -4.
            foreach (
                var (ring, (count, reach, lean, height)) in new[]
                {
                    (6, 1.2f, 62f, 0f),
                    (6, 0.95f, 44, 0.12f),
                    (5, 0.66f, 26, 0.25f),
                    (4, 0.4f, 10, 0.35f),
                    (3, 0.2f, -4, 0.42f),
                }.Index()
            )
            {
                // Turning each ring by a further 31 degrees puts the second six petals, 60 degrees
                // apart, over the gaps of the first six.
                foreach (float bearing in Around(count, ring * 31))
                {
                    // Reach sets both place and size. The outer ring, with 1.2, stands 0.5 from
                    // the middle with petals of width 1.12 and height 1.4, and the innermost, with
                    // 0.2, stands 0.08 from it with 0.7 and 1.15.
                    shape.Placed(
                        Polar(bearing, reach * 0.42f).Lifted(height - 0.5f),
                        Turns.Euler(lean, bearing),
                        1,
                        () => site.Petal(0.62f + reach * 0.42f, 1.1f + reach * 0.25f, deep, bright)
                    );
                }
            }

            shape.With(Paint.Glowing(0xFFD060, 0.6f)).Ball(Up(0.3f), new(0.2f), 7, 4);
        });
        site.Lamp(new(0, 2.2f, -1.6f), 0xFFA0C8, 5, 0.5f, halo: 0);
    }

    /// <summary>Upright at the origin, hollow towards its own south, and darker at its foot.</summary>
    private static void Petal(this Site site, float width, float height, Paint deep, Paint bright)
    {
        const int columns = 6,
            rows = 4;
        site.Brush.Sheet(
            columns,
            rows,
            (column, row) =>
            {
                // Turns grid numbers into across, from -1 to 1, and rise, from 0 to 1. The float
                // in each term matters, because whole-number division would drop the steps
                // between.
                var (across, rise) = (column * 2f / columns - 1, (float)row / rows);
                // Half the width at this height: about 0.46 of width at the foot, 0.95 near the
                // middle and 0.49 at the top.
                float spread = width * MathF.Sin(0.5f + rise * 2.1f) * 0.95f;
                // The side edges reach only 78 percent of the height, which rounds the tip. The z
                // term pulls the edges forward to make the hollow and curls the top backwards.
                return site.Brush.At(
                    new(
                        across * spread,
                        rise * height * (1 - across * across * 0.22f),
                        -across * across * 0.3f * width + rise * rise * 0.28f
                    ),
                    paint: deep.Towards(bright, rise * rise * 0.95f + MathF.Abs(across) * 0.15f)
                );
            },
            bothSides: true
        );
    }

    /// <summary>
    /// Modelled about 1 high and scaled by height, so a taller toadstool is wider in proportion: at
    /// 2.5 the cap has a radius of 0.46 * 2.5 = 1.15.
    /// </summary>
    private static void Toadstool(this Site site, Vector3 foot, float height, Paint cap, float lean) =>
        site.Brush.Placed(foot, Turns.Euler(0, 0, lean), height, () =>
        {
            var shape = site.Brush;
            shape.With(0xC8C8A8).Loft([new(Up(-0.1f), 0.16f), new(Up(0.3f), 0.1f), new(Up(0.8f), 0.09f)], 9);
            // The underside ends at (0.46, 0.04), the very point where the cap's profile begins.
            // Change both together or the rim opens.
            shape.With(0x98A070).Lathe(Up(0.6f), 12, (0.09f, 0.2f), (0.46f, 0.04f));
            shape
                .With(cap)
                .Lathe(Up(0.6f), 12, (0.46f, 0.04f), (0.45f, 0.14f), (0.32f, 0.32f), (0.14f, 0.41f), (0, 0.43f));
            // Spots alternate between two circles. Their heights are read off the cap's profile:
            // at radius 0.36 the cap is about 0.27 above its base at 0.6, hence 0.87, and at
            // radius 0.2 about 0.38, hence 0.98. A new profile needs new numbers here.
            foreach (var (spot, bearing) in Around(7, 170).Index())
            {
                shape
                    .With(0xE8E4B0)
                    .Ball(
                        Polar(bearing, spot % 2 == 0 ? 0.36f : 0.2f).Lifted(spot % 2 == 0 ? 0.87f : 0.98f),
                        new(0.07f, 0.04f, 0.07f),
                        7,
                        3
                    );
            }
        });

    /// <summary>The lower part of an egg whose rim has broken in teeth.</summary>
    private static void Eggshell(this Site site, Vector3 foot, float size, Quaternion turn) =>
        site.Brush.Placed(foot, turn, size, () =>
        {
            const int columns = 18;
            var shape = site.Brush;
            // Gives one corner of the shell for both its outside and its inside. Scale shrinks
            // height and girth alike, measured from the foot.
            Corner On(int column, int row, float scale, Paint paint)
            {
                // Row 4 is the broken rim, so this number must match the row count given to Sheet.
                // Even columns stand up as teeth, and Hash varies them. Column 18 has to equal
                // column 0 for the shell to close, hence the remainder, and the count must stay
                // even for the teeth to meet.
                float height =
                    row == 4
                        ? 1.15f + (column % 2 == 0 ? 0.34f : -0.1f) + Hash(column % columns, 0, 5) * 0.25f
                        : row * 0.3f;
                // The radius of an egg centred at 0.72 with a half-height of 0.98: about 0.56 at
                // the foot and 0.81 at height 0.6. A tall tooth can pass the top of that egg,
                // where the root of a negative number would give NaN, so Max holds the value at
                // 0.02 and the tooth ends narrow.
                float girth = MathF.Sqrt(MathF.Max(0.02f, 1 - MathF.Pow((height - 0.72f) / 0.98f, 2))) * 0.82f * scale;
                return shape.At(Polar(-column * 360f / columns, girth).Lifted(height * scale), paint: paint);
            }

            // The halved column and row give neighbouring corners the same Hash, so the darker
            // colour falls in blotches and not in single specks.
            shape.Sheet(columns, 4, (column, row) =>
                On(
                    column,
                    row,
                    1,
                    ((Paint)0xE0C8A0).Towards(0xA05C38, Hash(column % columns / 2, row / 2, 9) > 0.6f ? 0.6f : 0)
                )
            );
            // The lining is the same shell at 0.93, with the columns walked backwards so that its
            // surface faces inwards. It takes its teeth from the same columns, so they line up
            // with the outside, and its glow grows from 0.25 at the foot to 0.57 at the rim.
            shape.Sheet(columns, 4, (column, row) =>
                On(columns - column, row, 0.93f, Paint.Glowing(0xF87820, 0.25f + row * 0.08f))
            );
        });
}
