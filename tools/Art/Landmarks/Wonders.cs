/*
 * Models six landmarks, with one extension method on Site for each. A method draws through the
 * site's brush and the site's own helpers, and it sets its light last. Shapes inside a Placed, At
 * or Upright callback are written in local coordinates around the origin. Those callbacks take no
 * argument and use the same captured brush or site, so moving a shape into or out of one moves it
 * in the world. Several shapes name no paint of their own and depend on what the brush holds at
 * that moment, so reordering calls can recolour them.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

/// <summary>What nobody built.</summary>
internal static class Wonders
{
    /// <summary>A fire that burns in a crown of ice, and neither gives way.</summary>
    public static void Frostfire(this Site site)
    {
        // The crown and the small clusters beside it share these two paints, so a change here
        // recolours both.
        Paint root = 0x14387C,
            tip = Paint.Glowing(0x58A8E0, 0.12f);
        foreach (var (shard, bearing) in Around(11, 8).Index())
        {
            // Shards whose bearing lies strictly between 120 and 240 stay at 1.25, which leaves a
            // low gap in the crown. Elsewhere the height cycles through 2, 2.5 and 3 by index:
            // shard 4 gets 2 + 1 * 0.5 = 2.5.
            float height = bearing is > 120 and < 240 ? 1.25f : 2 + shard % 3 * 0.5f;
            // The radius of 1.35 is stretched to 1.6875 along x and squeezed to 1.08 along z, and
            // the bases are sunk by 0.2. Even shards lean at 30 and are 0.42 wide, odd ones at 22
            // and 0.54, so neighbours differ.
            site.Brush.Placed(
                (Polar(bearing, 1.35f) * new Vector2(1.25f, 0.8f)).Lifted(-0.2f),
                Turns.Euler(30 - shard % 2 * 8, bearing),
                1,
                () => site.Crystal(height, 0.42f + shard % 2 * 0.12f, root, tip)
            );
        }

        foreach (var (x, z, size) in new[] { (-2.6f, -0.7f, 0.75f), (2.65f, -0.6f, 0.85f), (1.2f, -1.5f, 0.4f) })
            site.At(new(x, -0.1f, z), 0, () => site.Crystals(root, tip, 5), size);
        site.Tongues(Up(0.1f), 3.2f, Paint.Glowing(0xB82404, 0.4f), Paint.Glowing(0xE88818, 0.5f));
        site.Fit("fire", new(0, 1, -0.7f));
        // Set at z -1.6, beyond the ring's reach of 1.08 on that axis, so the light falls on the
        // crown from outside.
        site.Flame(new(0, 1.8f, -1.6f), 0xFFA050, 8, 0.8f, 0.9f);
    }

    /// <summary>The moon's own sickle, come down and chained, since somebody wanted the night to stay.</summary>
    public static void FallenMoon(this Site site)
    {
        // Both rims must be sampled with this same count, because the loop below pairs their
        // points by index. 26 points give 25 segments.
        const int steps = 26;
        var shape = site.Brush;
        Paint pale = Paint.Glowing(0x98A8E0, 0.22f),
            dark = Paint.Glowing(0x5864B0, 0.15f);
        shape.Placed(new(-0.1f, 1.55f, 0.3f), Turns.Euler(-16, 0, 24), 1, () =>
        {
            Vector2[] outer = [.. Steps(38, 322, steps).Select(angle => Polar(angle, 1.95f))];
            // The inner rim cuts a varying depth out of the outer radius. Halfway, at 180, the
            // sine is 1 and the radius is 1.95 - 1.15 = 0.8. The 38 and 284 are the first angle
            // and the span from 38 to 322, so they must follow any change to the limits.
            Vector2[] inner =
            [
                .. Steps(38, 322, steps)
                    .Select(angle =>
                        Polar(angle, 1.95f - 1.15f * MathF.Pow(MathF.Sin((angle - 38) / 284 * MathF.PI), 0.8f))
                    ),
            ];
            for (int i = 0; i + 1 < steps; i++)
            {
                // Lifts a flat rim point to depth z and gives it a paint, so that each corner of a
                // face can carry its own colour.
                Corner On(Vector2 point, float z, Paint paint) => shape.At(new(point, z), paint: paint);
                var (a, b, c, d) = (outer[i], outer[i + 1], inner[i + 1], inner[i]);
                // The ridge runs midway between the rims. Pushed to z -0.42 while both rims stay
                // at 0, it gives the sickle a sharp spine, with one slope towards each rim.
                var (ridge, next) = ((a + d) / 2, (b + c) / 2);
                shape.Quad(On(a, 0, dark), On(b, 0, dark), On(next, -0.42f, pale), On(ridge, -0.42f, pale));
                shape.Quad(
                    On(ridge, -0.42f, pale * 0.9f),
                    On(next, -0.42f, pale * 0.9f),
                    On(c, 0, dark * 0.8f),
                    On(d, 0, dark * 0.8f)
                );
                // The flat back reuses the same four corners in the opposite order (b, a, d, c),
                // so that it faces away from the two slopes.
                shape.Quad(On(b, 0, dark * 0.5f), On(a, 0, dark * 0.5f), On(d, 0, dark * 0.5f), On(c, 0, dark * 0.5f));
            }
        });
        shape.With(Palette.Iron).Chain(new(-1.55f, 1.9f, 0), new(-3.1f, 0, -0.7f), 0.55f);
        // Names no paint, so it has to stay behind the iron chain to match it.
        shape.Chain(new(1.3f, 2.3f, 0.1f), new(3.1f, 0, -0.4f), 0.55f);
        // Each star's inner radius is 0.42 of its outer one, so the largest goes from 0.5 in to
        // 0.21.
        foreach (var (x, y, size) in new[] { (0.75f, 1.9f, 0.5f), (1.5f, 1.05f, 0.3f), (0.2f, 1.1f, 0.24f) })
        {
            shape
                .With(Paint.Glowing(0xF0C050, 0.5f))
                .Upright(new(x, y, 0.1f), () => shape.Star(default, 5, size, size * 0.42f));
        }
        site.Footing((-100, 1.7f, 1), (95, 1.8f, 0.85f), (180, 1.1f, 0.7f), (150, 2.2f, 0.5f), (-145, 2.4f, 0.55f));
        site.Lamp(new(0, 1.8f, -2.4f), 0xC0D0FF, 8, 0.5f, halo: 0);
    }

    /// <summary>A harp of ice, on which the northern lights have come down to play.</summary>
    public static void SkyHarp(this Site site)
    {
        var shape = site.Brush;
        Paint ice = 0x3C74A8,
            bright = Paint.Glowing(0xA0F0F0, 0.2f);
        shape.Placed(new(-0.2f, 0, 0.3f), Turns.Euler(-8, 10), 1, () =>
        {
            // Points must stay in order of rising x: the strings below search this array for the
            // segment above them. The post also ends at the first point, so moving that point
            // moves the joint with it.
            Vector3[] neck =
            [
                new(-2.4f, 3, 0),
                new(-1.75f, 3.7f, 0),
                new(-0.7f, 3.5f, 0),
                new(0.5f, 2.9f, 0),
                new(1.6f, 3.1f, 0),
                new(2.35f, 3.75f, 0),
            ];
            shape.Facets(() =>
            {
                // The radius alternates between 0.24 and 0.29 to give a knotted outline, and the
                // paint runs from ice at point 0 to bright at point 5. The 5 is the last index of
                // the neck, so it must change if points are added.
                shape
                    .With(ice)
                    .Tube(
                        [
                            .. neck.Select(
                                (point, i) =>
                                    new Ring(point, 0.24f + i % 2 * 0.05f) { Paint = ice.Towards(bright, i / 5f) }
                            ),
                        ],
                        6
                    );
                shape
                    .With(ice)
                    .Tube(
                        [
                            new(new(-2.3f, -0.3f, 0), 0.5f),
                            new(new(-2.5f, 1.4f, 0), 0.3f) { Paint = bright },
                            new(neck[0], 0.26f),
                        ],
                        6
                    );
                // The sounding body bends at (0.3, 1). The strings' lower ends repeat its slopes
                // as plain numbers, so reshape both together.
                shape
                    .With(ice)
                    .Tube(
                        [
                            new(new(-2.2f, 0.1f, 0), 0.5f),
                            new(new(0.3f, 1, 0), 0.44f),
                            new(new(2.3f, 3.65f, 0), 0.24f) { Paint = bright },
                        ],
                        6
                    );
            });
            // These shares put x between about -1.95 and 1.62, well within the neck's -2.4 to
            // 2.35. That keeps the search below from returning -1 and keeps at + 1 inside the
            // array.
            foreach (var (index, share) in Steps(0.07f, 0.9f, 11).Index())
            {
                float x = -2.25f + share * 4.3f;
                int at = Array.FindLastIndex(neck, point => point.X <= x);
                // Finds the neck's height straight above the string by blending the two points
                // around it. For x = -0.1 the segment starts at -0.7 and is 1.2 long, so the blend
                // is 0.5 and the top is 3.2.
                float top = float.Lerp(neck[at].Y, neck[at + 1].Y, (x - neck[at].X) / (neck[at + 1].X - neck[at].X));
                // Follows the centre line of the sounding body, with its bend at x 0.3: slope 0.36
                // is 0.9 / 2.5 and slope 1.32 is close to 2.65 / 2. The strings therefore start
                // inside the tube and show no loose ends.
                float foot = x < 0.3f ? 0.2f + (x + 2.2f) * 0.36f : 1 + (x - 0.3f) * 1.32f;
                var light = Paint.Glowing(
                    index % 3 == 0 ? 0x38E890
                        : index % 3 == 1 ? 0x28C8A0
                        : 0x7C58F0,
                    0.6f
                );
                shape.With(light).Rod(new(x, foot, 0), new(x, top, 0), 0.08f, sides: 4);
            }
        });
        foreach (
            var (x, z, size) in new[]
            {
                (-2.8f, -0.8f, 0.8f),
                (-1.3f, -1.2f, 0.5f),
                (2.4f, -0.3f, 0.9f),
                (1.2f, -1, 0.55f),
            }
        )
        {
            // Each cluster is built at its own origin, then moved and scaled by At. The y of -0.1
            // sinks its base a little.
            site.At(new(x, -0.1f, z), 0, () => site.Crystals(0x285C90, Paint.Glowing(0x70FFC0, 0.35f), 5), size);
        }
        site.Fit("glitter", new(0, 1.8f, -0.4f));
        site.Lamp(new(-0.5f, 1.7f, -1.9f), 0x80FFC8, 8, 0.6f, halo: 0);
    }

    /// <summary>The book in which the master of the blight enters every death, open at today.</summary>
    public static void Ledger(this Site site)
    {
        var shape = site.Brush;
        Paint page = 0xD0C49C,
            ink = 0x3C3024,
            leather = 0x5C3048;
        // Height and depth both come from the size, so a larger stone sits higher and further
        // towards negative z: 0.7 gives y 0.23 and z 0.2.
        foreach (var (x, size) in new[] { (-1.5f, 0.62f), (1.5f, 0.7f), (0, 0.55f) })
            site.Stone(new(x, size * 0.4f - 0.05f, 0.9f - size), new(1.5f, size, 1.5f), 3);
        shape.Placed(new(0, 1.25f, 0.25f), Turns.Euler(-52, 0, 2), 1, () =>
        {
            // The cover's top lies at -0.28 + 0.08 = -0.2, which is where the page edges below
            // begin. It reaches 0.2 beyond the pages on each outer side.
            shape.With(leather).Box(new(0, -0.28f, 0), new(5.5f, 0.16f, 3.5f), bevel: 0.05f);
            // The side is -1 or 1 and mirrors x for each half of the book. The page height starts
            // at 0.12 in the fold, peaks near 0.5 at about 0.4 of the width and ends near 0.22.
            foreach (int side in BothSides)
            {
                // Pages rise from the fold and fall to the edge.
                float Rise(float share) =>
                    0.12f + 0.5f * MathF.Sin(MathF.Pow(share, 0.55f) * 2.6f) * 0.85f - 0.12f * share;
                // Gives one grid corner of a page. The shade grows from 0.72 in the fold to 1.02
                // at column 3 and stays there, which darkens the gutter.
                Corner Leaf(int column, int row) =>
                    shape.At(
                        new(side * column * 2.55f / 8, Rise(column / 8f), row * 3.1f - 1.55f),
                        paint: page * (0.72f + 0.3f * MathF.Min(column / 3f, 1))
                    );
                // The left half counts its columns backwards, so x rises with the column on both
                // halves and both sheets face the same way.
                shape.Sheet(8, 1, (column, row) => Leaf(side > 0 ? column : 8 - column, row));
                // Fills the wall between cover and page along z -1.55. It samples the page height
                // at the same eighths as the sheet, so the two meet without gaps.
                for (int column = 0; column < 8; column++)
                {
                    var (from, to) = (side * column * 2.55f / 8, side * (column + 1) * 2.55f / 8);
                    var (near, far) = (Rise(column / 8f), Rise((column + 1) / 8f));
                    Vector3[] edge =
                    [
                        new(from, -0.2f, -1.55f),
                        new(from, near, -1.55f),
                        new(to, far, -1.55f),
                        new(to, -0.2f, -1.55f),
                    ];
                    // On the left half x runs the other way, which would turn the face round, so
                    // the corners are reversed. The outer edge below needs the same swap.
                    shape.With(page * 0.62f).Face(side > 0 ? edge : [.. edge.Reverse()]);
                }

                Vector3[] fore =
                [
                    new(side * 2.55f, -0.2f, -1.55f),
                    new(side * 2.55f, Rise(1), -1.55f),
                    new(side * 2.55f, Rise(1), 1.55f),
                    new(side * 2.55f, -0.2f, 1.55f),
                ];
                shape.With(page * 0.6f).Face(side > 0 ? fore : [.. fore.Reverse()]);
                // The left page gets nine lines and the right page six, so the right one looks
                // unfinished.
                foreach (var (line, z) in Steps(1.15f, -1.15f, side < 0 ? 9 : 6).Index())
                {
                    // Each pass draws one word. Every third line stops after four words instead of
                    // six, like the end of an entry.
                    for (int column = 1; column < (line % 3 == 2 ? 5 : 7); column++)
                    {
                        // Places a point on the curved page, raised by 0.02 so that the ink does
                        // not coincide with the paper.
                        Vector3 On(float at) => new(side * at * 2.55f / 8, Rise(at / 8f) + 0.02f, z);
                        var (one, two) = (On(column), On(column + 0.86f));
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
        });
        shape
            .With(Palette.Ivory)
            .Spike(
                new(1.3f, 1.6f, -0.5f),
                new(1.9f, 2.7f, -0.6f),
                new(3, 3.4f, -0.2f),
                0.34f,
                0.04f,
                new(0.3f, 0.2f, -1),
                0x8CA048,
                steps: 7
            );
        // The nib passes through the quill's starting point (1.3, 1.6) and ends slightly beyond
        // it, which hides the joint. Both are placed in site coordinates, so they do not follow
        // the book if it is moved.
        shape.With(0x28202C).Rod(new(1.12f, 1.25f, -0.5f), new(1.35f, 1.7f, -0.5f), 0.02f, 0.05f, 5);
        site.At(new(-2.8f, 0, -1), 0, () =>
        {
            shape.With(0x3C5048).Lathe(default, 10, (0.5f, -0.1f), (0.55f, 0.4f), (0.25f, 0.62f), (0.3f, 0.8f));
            // The glowing ink is a flat disc at height 0.7, below the neck's rim at 0.8. Its
            // radius of 0.26 just fits the neck, which is about 0.27 there.
            shape.With(Paint.Glowing(0xA8C830, 0.6f)).Lathe(Up(0.7f), 10, (0.26f, 0), (0, 0));
        });
        foreach (float x in (float[])[-2.2f, 2.6f])
            site.At(new(x, 0, -1.45f), 0, () => site.Candles(default), 2);
        site.Lamp(new(0, 2.4f, -1.8f), 0xFFD890, 6, 0.7f, halo: 0);
    }

    /// <summary>A mirror of black glass, out of which something looks.</summary>
    public static void BlackMirror(this Site site)
    {
        var shape = site.Brush;
        Paint frame = new(Paint.Rgb(0x3C3048), 0.5f, 0.6f),
            glow = Paint.Glowing(0xF058F0, 0.9f);
        shape.Placed(new(0, 1.55f, 0.35f), Turns.Euler(-13), 1, () =>
        {
            // Gives a point on the mirror's oval, with half axes 2.25 and 1.8, at a fraction of
            // its size. Glass, spikes and cracks all use it, but the frame's bow repeats slightly
            // larger numbers by hand.
            Vector2 Rim(float angle, float size) => Polar(angle, 1) * new Vector2(2.25f, 1.8f) * size;
            shape
                .With(new Paint(Paint.Rgb(0x140C20), 0.7f, 1))
                .Slice(default, 0.2f, [.. Around(24).Select(angle => Rim(angle, 1))]);
            shape.With(frame).Bow(default, 2.3f, 1.85f, 0.22f, steps: 24);
            // Spikes alternate between 1.42 and 1.25 times the rim. The count of 14 is even, so
            // the pattern closes without two equal neighbours.
            foreach (var (spike, angle) in Around(14).Index())
            {
                var way = new Vector3(Rim(angle, 1), 0);
                shape
                    .With(frame * 0.8f)
                    .Spike(
                        way,
                        way * 1.15f + new Vector3(0, 0, -0.1f),
                        way * (spike % 2 == 0 ? 1.42f : 1.25f),
                        0.24f,
                        0.2f,
                        tipPaint: glow,
                        steps: 3,
                        sides: 5
                    );
            }

            // Each row holds a starting size and two angles for one crack. The f suffixes in the
            // first row make the whole array float, so (75 + 62) / 2 gives 68.5 and not 68.
            foreach (
                var (from, over, to) in new[]
                {
                    (0.34f, 12f, 30f),
                    (0.36f, 75, 62),
                    (0.32f, 145, 160),
                    (0.36f, 205, 188),
                    (0.34f, 262, 280),
                    (0.36f, 318, 305),
                }
            )
            {
                Vector3 At(float angle, float size) => new(Rim(angle, size), -0.13f);
                // The crack is two rods that share a bend at 0.66 of the rim. The first row starts
                // at 0.34 * 1.35 = 0.459 and angle 12, bends at 21, and ends at 0.98 and angle 30,
                // just inside the rim.
                shape.With(glow * 0.8f).Rod(At(over, from * 1.35f), At((over + to) / 2, 0.66f), 0.035f, sides: 4);
                shape.Rod(At((over + to) / 2, 0.66f), At(to, 0.98f), 0.035f, 0.015f, 4);
            }

            // Traces the eye's outline as two parabolas, 0.5 high above and 0.42 deep below. The
            // lower run drops its first and last points because the upper one already holds both
            // corners.
            Vector2[] lid =
            [
                .. Steps(-1, 1, 9).Select(x => new Vector2(x, 0.5f * (1 - x * x))),
                .. Steps(1, -1, 9).Skip(1).SkipLast(1).Select(x => new Vector2(x, -0.42f * (1 - x * x))),
            ];
            shape.With(Paint.Glowing(0xE8C8F0, 0.5f)).Slice(new(0, 0, -0.12f), 0.08f, lid);
            // The eye is layered by depth: lid at z -0.12, iris at -0.17, pupil at -0.21. Keep
            // that order, or a layer will be covered by the one behind it. The iris spans -0.39 to
            // 0.45 and so stays within the lids.
            shape.With(glow).Upright(new(0, 0.03f, -0.17f), () => shape.Lathe(default, 16, (0.42f, 0), (0, 0.02f)));
            shape
                .With(0x0C0414)
                .Slice(new(0, 0.03f, -0.21f), 0.02f, new(0, 0.4f), new(0.1f, 0), new(0, -0.38f), new(-0.1f, 0));
        });
        foreach (
            var (x, z, size) in new[]
            {
                (-2.7f, -0.5f, 1.05f),
                (2.7f, -0.4f, 1.15f),
                (-1.6f, -1.2f, 0.6f),
                (1.7f, -1.25f, 0.55f),
            }
        )
        {
            // The crystals' root colour repeats that of the glass.
            site.At(new(x, -0.1f, z), 0, () => site.Crystals(0x140C20, Paint.Glowing(0xA838C0, 0.25f), 5), size);
        }
        site.Lamp(new(0, 1.7f, -1.7f), 0xF070FF, 7, 0.9f, halo: 1.2f);
    }

    /// <summary>The heart of the world, breaking out of its shell.</summary>
    public static void FirstHeart(this Site site)
    {
        var shape = site.Brush;
        Paint hot = Paint.Glowing(0xC02408, 0.4f),
            white = Paint.Glowing(0xF08820, 0.5f),
            shell = 0x3C3040;
        shape.Placed(new(0, 1.72f, 0.1f), Turns.Euler(-18, 0, -6), 0.92f, () =>
        {
            Paint edge = Paint.Glowing(0x8C1408, 0.15f),
                heart = Paint.Glowing(0xE04810, 0.35f);
            // One lobe is written on the positive x side and mirrored. Its middle rings reach past
            // x 0, so the halves merge, while the ring at 1.25 stops at 0.32 and leaves the cleft
            // between the lobes.
            shape.Facets(() =>
                shape.Mirrored(() =>
                {
                    shape
                        .With(edge)
                        .Loft(
                            [
                                new(new(0.02f, -1.7f, 0), 0.03f) { Paint = white },
                                new(new(0.42f, -0.85f, -0.05f), 0.58f, 0.5f, 0.55f) { Paint = heart },
                                new(new(0.62f, 0.1f, -0.1f), 0.98f, 0.7f, 0.8f) { Paint = heart },
                                new(new(0.7f, 0.75f, 0), 0.86f, 0.62f, 0.7f),
                                new(new(0.72f, 1.25f, 0), 0.4f, 0.3f, 0.35f) { Paint = heart },
                                new(new(0.72f, 1.36f, 0), 0.03f),
                            ],
                            7,
                            false,
                            false
                        );
                })
            );
            // The second crack begins at the first one's bend, (-0.22, 0.25), so it reads as a
            // branch. The first row spells out Vector2 because the shortened rows need it to
            // settle the array's type.
            foreach (
                var (from, over, to) in new[]
                {
                    (new Vector2(0.05f, 0.75f), new Vector2(-0.22f, 0.25f), new Vector2(0.12f, -0.95f)),
                    (new(-0.22f, 0.25f), new(-0.75f, 0.1f), new(-1.1f, 0.5f)),
                    (new(0, -0.1f), new(0.55f, 0.15f), new(1.05f, -0.05f)),
                }
            )
            {
                shape.With(white).Rod(new(from, -0.78f), new(over, -0.9f), 0.06f, 0.08f, 4);
                shape.Rod(new(over, -0.9f), new(to, -0.72f), 0.08f, 0.03f, 4);
            }

            // Both vessels start at y 0.85, within the lobes, so that their lower ends are hidden.
            shape
                .With(shell)
                .Tube(
                    [
                        new(new(0.25f, 0.85f, 0.1f), 0.34f),
                        new(new(0.3f, 1.5f, 0.1f), 0.26f),
                        new(new(0.75f, 1.95f, 0.1f), 0.2f),
                    ],
                    7
                );
            shape.Tube(
                [
                    new(new(-0.3f, 0.85f, 0.1f), 0.3f),
                    new(new(-0.35f, 1.45f, 0.1f), 0.22f),
                    new(new(-0.9f, 1.7f, 0.1f), 0.16f),
                ],
                7
            );
        });
        foreach (var (claw, bearing) in Around(9, 20).Index())
        {
            var foot = Polar(bearing, 1.9f) * new Vector2(1.2f, 0.85f);
            // Claws between 130 and 230 stay at 1 so that the heart is not walled in there. The
            // others alternate between 2.2 and 2.9.
            float height = bearing is > 130 and < 230 ? 1 : 2.2f + claw % 2 * 0.7f;
            // Each claw bulges out to 1.45 times its foot's distance and then curls back to 0.85
            // times. The second callback repaints by height alone, blending towards the hot paint
            // between y 0.35 and -0.1.
            shape.Facets(() =>
                shape.Shaded(
                    () =>
                        shape
                            .With(shell)
                            .Spike(
                                foot.Lifted(-0.3f),
                                (foot * 1.45f).Lifted(height * 0.55f),
                                (foot * 0.85f).Lifted(height),
                                0.55f,
                                0.42f,
                                steps: 5,
                                sides: 6
                            ),
                    (point, paint) => paint.Towards(hot, Ramp(0.35f, -0.1f, point.Y))
                )
            );
        }

        foreach (float bearing in (float[])[150, 180, 212, 100, 258])
        {
            // Each vein swings by 9 and then -5 degrees on its way out, so it is not a straight
            // spoke, while it thins from 0.22 to 0.04 and sinks to the ground.
            Vector3[] vein =
            [
                Polar(bearing, 0.7f).Lifted(0.1f),
                Polar(bearing + 9, 1.5f).Lifted(0.05f),
                Polar(bearing - 5, 2.3f).Lifted(0),
            ];
            shape.With(hot).Tube([new(vein[0], 0.22f), new(vein[1], 0.15f), new(vein[2], 0.04f)], 6);
        }

        site.Fit("sparks", new(0, 2.6f, -0.4f));
        site.Lamp(new(0, 1.6f, -2.2f), 0xFF8840, 9, 0.9f, halo: 0);
    }
}
