/*
 * Models landmarks of timber, cloth and metal, such as carts, a mine tower, a ship and a bonfire,
 * through the brush of the site they extend. Each public method stands alone: it draws the
 * structure, then its dressing, and adds lights and, for some, named effects at fixed points. The
 * private helpers draw wheels, shields and chairs around a local origin and use the same brush, so
 * they follow whatever placement encloses the call. Many coordinates are tied to one another, so
 * moving a part often means moving what hangs on it, covers it or burns on it.
 */
using Orvane.Art.Places;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Landmarks;

/// <summary>What was built of beams and planks, and mostly broken since.</summary>
internal static class Timberwork
{
    private static readonly Paint Soot = 0x2C2420;

    /// <summary>
    /// Thunder, as a warlord sells it: a barrel on wheels that takes four oxen, and what has been paid for it.
    /// </summary>
    public static void ThunderKeg(this Site site)
    {
        var shape = site.Brush;
        Paint oak = 0x9C5C34,
            spark = Paint.Glowing(0xFFE050, 0.9f);
        // The side is -1 or 1 and mirrors the cart about z = 0.3, the barrel's own axis, which
        // puts the rails at z = -0.45 and 1.05.
        foreach (int side in BothSides)
        {
            shape
                .With(Timber)
                .Beam(new(-2.2f, 0.75f, side * 0.75f + 0.3f), new(2.1f, 0.75f, side * 0.75f + 0.3f), 0.2f);
            // A hub at 0.62 with a radius of 0.72 sinks the wheels 0.1 into the ground, as under a
            // heavy load.
            foreach (float x in (float[])[-1.35f, 1.35f])
                site.Wheel(new(x, 0.62f, side * 1.15f + 0.3f), 0.72f);
        }

        // The quarter turn lays the barrel down: what is height inside this block runs along the
        // cart's length outside it.
        shape.Placed(new(0, 1.85f, 0.3f), Turns.Euler(0, 0, 90), 1, () =>
        {
            // Shades the staves one by one. Bearings are cut into steps of 18 degrees, matching
            // the 20 sides of the barrel, so a bearing of 50 falls into stave 2 and takes that
            // stave's shade. Change the number of sides and the divisor together.
            shape.Shaded(
                () =>
                    shape
                        .With(oak)
                        .Lathe(
                            default,
                            20,
                            (0, -1.75f),
                            (0.98f, -1.75f),
                            (1.2f, -0.9f),
                            (1.28f, 0),
                            (1.2f, 0.9f),
                            (0.98f, 1.75f),
                            (0, 1.75f)
                        ),
                (point, paint) => paint * (0.85f + 0.3f * Hash((int)(BearingOf(point.Spot()) / 18), 0, 3))
            );
            foreach (float height in (float[])[-1.45f, -0.75f, 0.75f, 1.45f])
            {
                // The parabola follows the bulge of the barrel and keeps the hoops just outside
                // it. At 0.75 the hoop's radius is 1.24 against about 1.21 for the wood; at 1.45
                // it is 1.09 against about 1.06.
                float girth = 1.3f - 0.1f * height * height;
                shape.With(Gold).Lathe(Up(height - 0.11f), 20, (girth, 0), (girth, 0.22f));
            }
        });
        // The bolt is drawn outside the turned block, so its corners are in upright coordinates.
        // Its z of -1.02 lies just before the barrel's front, 0.3 - 1.28 = -0.98; a fatter barrel
        // would swallow it.
        shape
            .With(spark)
            .Slice(
                new(0, 1.9f, -1.02f),
                0.12f,
                new(0.3f, 0.78f),
                new(0.02f, 0.12f),
                new(0.42f, 0.12f),
                new(-0.3f, -0.85f),
                new(-0.08f, -0.1f),
                new(-0.45f, -0.1f),
                new(-0.1f, 0.78f)
            );
        site.Hoard(new(1.9f, -0.02f, -1.1f), 0.95f);
        foreach (var (x, z, size) in new[] { (-2.55f, -0.9f, 1.15f), (-1.75f, -1.35f, 0.85f), (-2.75f, 0.5f, 1.3f) })
        {
            site.At(new(x, 0, z), 0, () => site.Barrel(default), size);
            // This stands outside the scaled placement, so the height is scaled by hand: a barrel
            // of size 1.15 gets its spark at about 1.09.
            shape.With(spark).Ball(new(x, size * 0.95f, z), new(0.14f), 6, 3);
        }

        shape
            .With(0xC8B890)
            .Tube(
                [
                    new(new(0.4f, 3.1f, 0.3f), 0.06f),
                    new(new(0.6f, 3.45f, 0.1f), 0.05f),
                    new(new(1, 3.35f, -0.2f), 0.04f),
                ],
                5
            );
        // The sparks sit on the last ring of the fuse and must move with it.
        site.Fit("sparks", new(1, 3.35f, -0.2f));
        site.Lamp(new(0, 2.2f, -2), 0xFFE070, 5, 0.6f, halo: 0.8f);
    }

    /// <summary>The winding tower of a mine, its wheel still turning, and a cart of what came up last.</summary>
    public static void Pithead(this Site site)
    {
        var shape = site.Brush;
        Paint glow = Paint.Glowing(0xA8E828, 0.8f),
            sulphur = 0xC8B420;
        // The shaft is no real hole but a flat dark disc just above the ground. Its centre, x =
        // -0.9 and z = 0.5, is shared by the kerb, tower, wheel and smoke.
        shape.With(0x10140C).Lathe(new(-0.9f, 0.06f, 0.5f), 8, (1.25f, 0), (0, 0));
        foreach (float bearing in Around(4, 45))
        {
            // Position and facing add the same 45 degrees, so each beam lies across the direction
            // it is moved in. The outer faces are 1.15 + 0.15 = 1.3 from the centre, half the
            // beam's length of 2.6, so the four close at the corners.
            site.At(new Vector3(-0.9f, 0.15f, 0.5f) + Polar(bearing + 45, 1.15f).Lifted(0), bearing + 45, () =>
                shape.With(Timber * 0.9f).Box(default, new(2.6f, 0.34f, 0.3f))
            );
        }
        // On each side two legs lean together over the shaft, from x = -2.5 and 0.7 to either side
        // of -0.9. The frames also lean towards each other, so the brace at height 1.1 is set at
        // 0.72 from the middle, close to where the legs pass.
        foreach (int side in BothSides)
        {
            shape
                .With(Wood * 0.75f)
                .Beam(new(-2.5f, -0.2f, 0.5f + side * 0.85f), new(-0.95f, 3.5f, 0.5f + side * 0.4f), 0.24f);
            shape.Beam(new(0.7f, -0.2f, 0.5f + side * 0.85f), new(-0.85f, 3.5f, 0.5f + side * 0.4f), 0.24f);
            shape.With(Timber).Beam(new(-2, 1.1f, 0.5f + side * 0.72f), new(0.2f, 1.1f, 0.5f + side * 0.72f), 0.16f);
        }

        shape.With(Iron).Rod(new(-0.9f, 2.95f, -0.15f), new(-0.9f, 2.95f, 1.15f), 0.1f);
        // The cable leaves the wheel near its rim, 0.7 from the hub, and runs down into the dark
        // disc.
        shape.Rod(new(-0.2f, 2.95f, 0.5f), new(-0.5f, 0.1f, 0.5f), 0.035f, sides: 4);
        // The wheel is drawn at the origin because the turning part brings its own pivot. That
        // pivot lies on the axle above, which is drawn outside and so stays still; the turn is
        // about Z, the axis the wheel faces.
        site.Turning("winding_wheel", new(-0.9f, 2.95f, 0.5f), new(0, 0, 360), 12, () => site.Wheel(default, 0.78f));
        // The cart has its own frame, turned by 18 degrees. The site's helpers can be used inside
        // it because they draw through this same brush.
        shape.Placed(new(1.75f, 0, -0.75f), Turns.Euler(0, 18), 1, () =>
        {
            foreach (int side in BothSides)
            {
                shape.With(Iron).Beam(new(-1.6f, 0.06f, side * 0.42f), new(1.5f, 0.06f, side * 0.42f), 0.1f);
                foreach (float x in (float[])[-0.5f, 0.5f])
                    site.Wheel(new(x, 0.28f, side * 0.52f), 0.27f);
            }

            shape
                .With(Iron * 1.2f)
                .Loft(
                    [
                        new(Up(0.4f), 0.75f, 0.45f, 0.45f) { Squareness = 6 },
                        new(Up(1.15f), 1, 0.66f, 0.66f) { Squareness = 6 },
                    ],
                    12
                );
            // The lumps are centred 0.05 below the tub's rim at 1.15 and stand up to 0.34 above
            // their centres, so they heap over the edge while their undersides stay hidden.
            foreach (float bearing in Around(6))
            {
                site.At(Polar(bearing, 0.42f).Lifted(1.1f), bearing, () =>
                    shape.Facets(() =>
                        shape.With(sulphur * site.Roll(0.8f, 1.2f)).Ball(default, new(0.42f, 0.34f, 0.4f), 6, 3)
                    )
                );
            }
            site.At(Up(1.2f), 0, () => site.Crystals(0x6C8010, glow, 5), 0.55f);
        });
        site.HungLantern(new(-2.05f, 1.1f, -0.4f), 0.1f, 0.42f, glow);
        site.HungLantern(new(0.15f, 1.6f, -0.3f), 0.15f, 0.42f, glow);
        site.Fit("smoke", new(-0.9f, 0.3f, 0.5f));
        site.Lamp(new(0.4f, 1.5f, -1.4f), 0xB8F040, 7, 1, halo: 1);
    }

    /// <summary>Nine tribes march to one drum, under one banner.</summary>
    public static void WarDrum(this Site site)
    {
        var shape = site.Brush;
        Paint red = 0xA81C1C,
            hide = 0xD8BC8C;
        foreach (int side in BothSides)
        {
            shape.With(Timber).Rod(new(side * 2.9f, -0.2f, 0.9f), new(side * 2.75f, 4, 0.9f), 0.15f, 0.12f, 7);
            shape
                .With(Ivory)
                .Spike(
                    new(side * 2.2f, 0, 0.1f),
                    new(side * 3.7f, 0.9f, -0.4f),
                    new(side * 2.7f, 2.5f, -0.7f),
                    0.27f,
                    0.27f,
                    tipPaint: 0xF0E4C8,
                    steps: 6,
                    sides: 7
                );
        }

        shape.With(Timber).Rod(new(-3.1f, 3.65f, 0.9f), new(3.1f, 3.65f, 0.9f), 0.11f);
        // Lays a flat point of the banner onto its folds. Cloth and emblem both go through here,
        // so they ripple and sway alike, and the last argument lifts the emblem towards the
        // viewer. Paint brightens with height, from about 0.8 at y = 0.55 to 1.08 at y = 3.65.
        Corner Woven(float x, float y, Paint paint, float before = 0) =>
            shape.At(
                new(x, y, 0.8f - before + 0.16f * MathF.Sin(x * 2.2f + y)),
                paint: (paint * (0.75f + y * 0.09f)) with
                {
                    Sway = 0.12f,
                }
            );
        // Column 9 gives x = 2.6, and row 5 gives 0.55 + 5 * 0.62 = 3.65, the height of the
        // crossbar. Even columns of the lowest row drop to 0.15, which makes the torn hem.
        shape.Sheet(
            9,
            5,
            (column, row) =>
                Woven(-2.6f + column * 5.2f / 9, row == 0 && column % 2 == 0 ? 0.15f : 0.55f + row * 0.62f, red),
            bothSides: true
        );
        foreach (int side in BothSides)
        {
            Vector2[] horn =
            [
                new(0.5f, 2.1f),
                new(1.1f, 2.35f),
                new(1.75f, 3.3f),
                new(1.9f, 2.5f),
                new(1.35f, 1.7f),
                new(0.6f, 1.6f),
            ];
            // The emblem is held 0.1 in front of the cloth; without that the two surfaces would
            // coincide and flicker.
            var points = horn.Select(point => Woven(point.X * side, point.Y, 0xE8D0A0, 0.1f)).ToArray();
            // Six corners make a fan of four triangles from the first one. Mirroring X reverses
            // the order of the corners, so the last two are swapped on the negative side: 0, 1, 2
            // there becomes 0, 2, 1, and each triangle faces the same way as its twin.
            for (int i = 2; i < points.Length; i++)
                shape.Triangle(points[0], points[side < 0 ? i : i - 1], points[side < 0 ? i - 1 : i]);
        }

        // The tilt turns the skin towards the front. Inside, Y is the drum's own axis, and the
        // painted ring is kept about 0.02 above the hide so that it is not lost in it.
        shape.Placed(new(0, 1.05f, -0.45f), Turns.Euler(-58), 1, () =>
        {
            shape.With(0x7C2418).Lathe(default, 18, (0, -0.85f), (0.95f, -0.85f), (1.28f, -0.3f), (1.3f, 0.3f));
            shape.With(Gold).Lathe(default, 18, (1.34f, 0.12f), (1.36f, 0.3f), (1.2f, 0.36f));
            shape.With(hide).Lathe(default, 18, (1.25f, 0.34f), (0, 0.36f));
            shape.With(red).Lathe(default, 18, (0.62f, 0.37f), (0.46f, 0.375f));
            foreach (float bearing in Around(9))
            {
                // The lower end is 16 degrees further round, which slants the lacing. Its radius
                // of 1.12 stays just outside the shell, about 1.10 at that depth.
                shape
                    .With(Ivory)
                    .Rod(
                        Polar(bearing, 1.33f).Lifted(0.2f),
                        Polar(bearing + 16, 1.12f).Lifted(-0.6f),
                        0.045f,
                        sides: 4
                    );
            }
        });
        foreach (var (x, bearing) in new[] { (-1.85f, 30f), (1.95f, -25f) })
            site.At(new(x, 0, -1.15f), bearing, () => site.Skull(Paint.Glowing(0xF06010, 0.5f), isHorned: true), 0.75f);
        site.Lamp(new(0, 2, -1.8f), 0xFF9858, 6, 0.6f, halo: 0);
    }

    /// <summary>A ship that sank with her city, and whose lamps are still lit.</summary>
    public static void Wreck(this Site site)
    {
        var shape = site.Brush;
        Paint plank = 0x4C5C58,
            lamp = Paint.Glowing(0x58FFD8, 0.9f),
            frost = 0x8CC4C0;
        shape.Placed(new(0.1f, 0.35f, 0.5f), Turns.Euler(-16, 8, 9), 1, () =>
        {
            (float X, float Half, float Keel, float Deck)[] ribs =
            [
                (-2.7f, 0.95f, 0.1f, 2.3f),
                (-1.7f, 1.15f, -0.35f, 1.75f),
                (-0.4f, 1.2f, -0.5f, 1.45f),
                (0.9f, 1.1f, -0.45f, 1.5f),
                (2, 0.75f, -0.2f, 1.8f),
                (3, 0.06f, 0.5f, 2.35f),
            ];
            // Gives a point on the hull at a share of the way from keel to deck. At 0 the width is
            // zero, so both sides meet at the keel; at 0.25 it is already about 65 percent of the
            // half width, and near 0.9 it is full. Shares above 1 bend inwards again, so callers
            // stay within 0 to 1.
            Vector3 On((float X, float Half, float Keel, float Deck) rib, float share, int side) =>
                new(
                    rib.X,
                    float.Lerp(rib.Keel, rib.Deck, share),
                    side * rib.Half * MathF.Sqrt(MathF.Sin(share * 1.75f))
                );
            foreach (int side in BothSides)
            {
                // Pairs each rib with the next, so six ribs make five stretches. The ribs must
                // stay in order along X, and inserting one shifts the index that places the
                // breach.
                foreach (var (stretch, (from, to)) in ribs.Zip(ribs.Skip(1)).Index())
                {
                    // Five rows of boards climb each stretch. The breach leaves out the second and
                    // third on the side at negative Z, between x = 0.9 and 2.
                    for (int strake = 0; strake < 5; strake++)
                    {
                        // She broke open where she struck.
                        if (side < 0 && stretch == 3 && strake is 1 or 2 && side < 0)
                            continue;
                        // Each board stops at 94 percent of its row, leaving an open seam: the
                        // first ends at 0.188 and the next starts at 0.2.
                        var (low, high) = (strake / 5f, (strake + 0.94f) / 5f);
                        Vector3[] board =
                        [
                            On(from, low, side),
                            On(from, high, side),
                            On(to, high, side),
                            On(to, low, side),
                        ];
                        shape
                            .With((plank * site.Roll(0.75f, 1.15f)).Towards(frost, strake == 4 ? 0.5f : 0))
                            .Face(board);
                        // The same board with its corners reversed, so that the hull can be seen
                        // from either side, in a darker tone.
                        shape.With(plank * 0.35f).Face([.. board.Reverse()]);
                    }
                }

                // The last rib is left out because the hull is almost closed there. Shares above 1
                // are clamped for the curve and turned into a straight rise instead, so 1.12 ends
                // 0.24 above the hull's edge.
                foreach (var rib in ribs[..^1])
                {
                    shape
                        .With(Timber * 0.6f)
                        .Tube(
                            [
                                .. Steps(0.1f, 1.12f, 5)
                                    .Select(share => new Ring(
                                        On(rib, MathF.Min(share, 1), side) + Up(MathF.Max(share - 1, 0) * 2),
                                        0.09f
                                    )),
                            ],
                            5
                        );
                }
            }

            // The deck lies at a share of 0.8, the foot of the topmost row of boards, which
            // therefore stands above it as a rail.
            foreach (var (from, to) in ribs.Zip(ribs.Skip(1)))
                shape.With(plank * 0.8f).Face(On(from, 0.8f, -1), On(from, 0.8f, 1), On(to, 0.8f, 1), On(to, 0.8f, -1));
            shape.With(Timber).Rod(new(0.2f, 0.6f, 0), new(0.75f, 4.4f, 0.1f), 0.2f, 0.13f, 8);
            shape.Rod(new(-0.9f, 3.05f, -0.1f), new(1.9f, 2.7f, -0.1f), 0.09f);
            shape
                .With(Gold * 0.8f)
                .Spike(new(2.9f, 2.1f, 0), new(3.5f, 2.5f, 0), new(3.4f, 3.2f, 0), 0.2f, 0.2f, steps: 4);
            foreach (float x in (float[])[-2.1f, -1.05f, 0.25f])
            {
                shape.Upright(new(x, 0.95f, -1.17f), () =>
                {
                    shape.With(Gold * 0.7f).Lathe(default, 12, (0.3f, 0), (0.28f, 0.1f), (0.2f, 0.06f));
                    shape.With(lamp).Lathe(default, 12, (0.21f, 0.05f), (0, 0.08f));
                });
            }

            site.HungLantern(new(-2.7f, 3.1f, -0.7f), 0.1f, 0.6f, lamp);
            // This arm ends where the lantern above hangs, so move the two together. The other
            // lantern hangs by the end of the yard.
            shape.With(Timber).Rod(new(-2.65f, 2, 0), new(-2.7f, 3.1f, -0.75f), 0.07f);
            site.HungLantern(new(1.8f, 2.7f, -0.1f), 0.15f, 0.45f, lamp);
        });
        // Placed outside the tilted block, so the crystals stand on the level ground and do not
        // list with the ship.
        foreach (var (x, z, size) in new[] { (2.4f, -1.1f, 0.8f), (-3, -0.6f, 0.7f), (0.9f, -1.5f, 0.45f) })
            site.At(new(x, -0.1f, z), 0, () => site.Crystals(0x245C60, Paint.Glowing(0x70E8D8, 0.25f), 5), size);
        site.Lamp(new(-0.8f, 1.4f, -2), 0x60FFE0, 7, 1, halo: 0);
    }

    /// <summary>Whatever they could carry, heaped up for the mountain, under the one they burn it for.</summary>
    public static void Pyre(this Site site)
    {
        var shape = site.Brush;
        // Even beams start further out and end lower, odd ones stand steeper. The tops are turned
        // by 20 degrees, so the beams lean past one another instead of meeting in a point. As 17
        // is odd, the last and first are both long ones.
        foreach (var (index, bearing) in Around(17).Index())
        {
            float reach = index % 2 == 0 ? 2.3f : 1.6f;
            shape
                .With(index % 3 == 0 ? Soot : Wood * site.Roll(0.5f, 0.9f))
                .Beam(
                    Polar(bearing, reach).Lifted(-0.2f),
                    Polar(bearing + 20, 0.25f).Lifted(index % 2 == 0 ? 2.1f : 2.6f),
                    site.Roll(0.18f, 0.28f)
                );
        }

        site.Tongues(new(0, 0.1f, 0), 2.5f, Paint.Glowing(0xC02C04, 0.4f), Paint.Glowing(0xF09018, 0.5f));
        site.At(new(-1.55f, 0.55f, -0.95f), 35, () => site.Chair(), 0.95f);
        // The outer call only takes a bearing, so the roll of 105 degrees that tips the chair over
        // needs a placement of its own inside it.
        site.At(
            new(1.35f, 0.9f, -0.85f),
            -60,
            () => shape.Placed(default, Turns.Euler(0, 0, 105), 1, () => site.Chair()),
            0.9f
        );
        shape.Placed(new(0.4f, 0.75f, -1.5f), Turns.Euler(38), 1, () => site.Wheel(default, 0.72f));
        site.At(new(2.2f, 0, -0.9f), 20, () => site.Crate(default, 0, 0.85f));
        // The figure is built from its own feet and lifted to 1.9, below the beam tops at 2.1 and
        // 2.6, which hide its base.
        site.At(Up(1.9f), 0, () =>
        {
            shape.With(0x8C6030).Loft([new(default, 0.28f), new(Up(0.55f), 0.52f), new(Up(0.95f), 0.25f)], 7);
            shape.Ball(Up(1.2f), new(0.34f, 0.36f, 0.32f), 8, 5);
            shape.Mirrored(() =>
            {
                shape.With(0x8C6030).Rod(new(0.35f, 0.75f, 0), new(1.35f, 1.25f, -0.15f), 0.15f, 0.1f);
                shape
                    .With(Soot)
                    .Spike(
                        new(0.2f, 1.4f, 0),
                        new(0.85f, 1.45f, 0),
                        new(0.7f, 2.05f, -0.1f),
                        0.14f,
                        0.14f,
                        steps: 5,
                        sides: 6
                    );
                shape.With(Paint.Glowing(0xFFC040, 1)).Ball(new(0.14f, 1.24f, -0.28f), new(0.09f, 0.06f, 0.05f), 6, 3);
            });
        });
        site.Fit("fire", new(-0.7f, 0.8f, -0.9f));
        site.Fit("fire", new(0.8f, 1, -0.7f));
        site.Fit("smoke", Up(3));
        site.Flame(new(0, 1.6f, -1.6f), 0xFF8838, 9, 1.2f, 1.6f);
    }

    /// <summary>The horn that called the last muster, on its trestle among the banners that came.</summary>
    public static void WarHorn(this Site site)
    {
        var shape = site.Brush;
        var horn = Ivory * 0.95f;
        // The beams of each pair cross above the middle, at about 0.89 and 1.19, just under the
        // horn's belly at those places. Change the heights here if the bend below changes.
        foreach (var (x, height) in new[] { (-1.35f, 1.05f), (1.15f, 1.5f) })
        {
            foreach (int side in BothSides)
            {
                shape
                    .With(Timber)
                    .Beam(
                        new(x - side * 0.15f, -0.2f, side * 0.85f),
                        new(x + side * 0.1f, height + 0.35f, side * -0.4f),
                        0.2f
                    );
            }
        }

        // Centres and radii of the horn from mouthpiece to bell. The bell's rim and the hoops are
        // placed from these same rings, by index, so adding or removing one means revising those
        // indices too.
        Ring[] bend =
        [
            new(new(-2.9f, 2.5f, 0), 0.12f),
            new(new(-2.2f, 1.75f, 0), 0.22f),
            new(new(-1.2f, 1.35f, 0), 0.34f),
            new(new(0, 1.45f, 0), 0.47f),
            new(new(1.1f, 1.85f, -0.1f), 0.64f),
            new(new(2, 2.45f, -0.3f), 0.9f),
        ];
        shape.With(horn).Tube(bend, 14, capFirst: true, capLast: false);
        // The bell faces along the last stretch of the bend, so its rim meets the tube squarely.
        var mouth = Turns.Along(bend[5].Centre - bend[4].Centre, Vector3.UnitZ);
        shape.Placed(bend[5].Centre, mouth, 1, () =>
        {
            shape.With(Gold).Lathe(default, 18, (0.92f, -0.2f), (1.1f, 0.15f), (0.9f, 0.2f));
            shape.With(0x2C2030).Lathe(default, 18, (0.92f, 0.18f), (0, 0.02f));
        });
        // A hoop takes its direction from the rings on both sides of it, which is why the first
        // and last are left out. It is scaled by the ring's own size: at 0.47 its radius runs from
        // about 0.51 to 0.54, always a little wider than the horn.
        foreach (int ring in (int[])[1, 2, 3, 4])
        {
            shape.Placed(
                bend[ring].Centre,
                Turns.Along(bend[ring + 1].Centre - bend[ring - 1].Centre, Vector3.UnitZ),
                bend[ring].Side,
                () => shape.With(Gold).Lathe(default, 14, (1.08f, -0.22f), (1.14f, 0), (1.08f, 0.22f))
            );
        }
        foreach (
            var (x, z, cloth) in new[]
            {
                (-2.75f, 1, 0xA82C2C),
                (-1, 1.3f, 0x2C5CA0),
                (0.8f, 1.3f, 0xC08C28),
                (2.8f, 1, 0x3C7C48),
            }
        )
        {
            site.At(new(x, -0.9f, z), 0, () => site.Banner(cloth), 1.05f);
        }
        // The colours are plain integers here and turn into paint when passed on.
        foreach (
            var (x, bearing, cloth) in new[] { (-2.3f, 20, 0x2C5CA0), (-0.1f, -6, 0xA82C2C), (2.3f, -22, 0xC08C28) }
        )
        {
            site.Shield(new(x, 0.52f, -1.15f), bearing, cloth);
        }
    }

    /// <summary>
    /// The shield is modelled lying flat, with Y pointing out of its face, then stood up, leant
    /// back and turned. The cloth leaves a hole of radius 0.2 in the middle, so the boss must stay
    /// wider than that to cover it.
    /// </summary>
    private static void Shield(this Site site, Vector3 centre, float bearing, Paint cloth) =>
        site.Brush.Placed(centre, Turns.Euler(22, bearing), 1, () => site.Brush.Upright(default, () =>
            {
                site.Brush.With(Steel * 0.8f).Lathe(default, 14, (0.72f, -0.06f), (0.72f, 0.05f), (0.6f, 0.09f));
                site.Brush.With(cloth).Lathe(default, 14, (0.62f, 0.08f), (0.2f, 0.16f));
                site.Brush.With(Gold).Ball(Up(0.14f), new(0.22f, 0.16f, 0.22f), 8, 3, lowest: 0);
            }));

    /// <summary>Of four crossed spokes, its face to the south.</summary>
    private static void Wheel(this Site site, Vector3 hub, float radius) =>
        site.Brush.Placed(hub, Quaternion.Identity, radius, () => site.Brush.Upright(default, () =>
            {
                // The profile ends on its first point, which closes the rim into a solid ring with
                // an inner face.
                site.Brush.With(Wood * 0.8f)
                    .Lathe(default, 16, (0.8f, -0.1f), (1, -0.1f), (1, 0.1f), (0.8f, 0.1f), (0.8f, -0.1f));
                // Each bar runs through the hub and makes two arms, so half a turn is enough. Its
                // half length of 0.875 ends inside the rim, between 0.8 and 1.
                foreach (float bearing in Steps(0, 135, 4))
                    site.Brush.With(Wood).Box(default, new(1.75f, 0.12f, 0.13f), Turns.Euler(0, bearing));
                site.Brush.With(Iron).Lathe(default, 8, (0.2f, -0.16f), (0.2f, 0.16f), (0, 0.18f));
            }));

    /// <summary>
    /// Stands on the local origin with its back at positive Z. The front legs stop at the seat,
    /// while the rear posts go on to 1.7 and carry the slats.
    /// </summary>
    private static void Chair(this Site site)
    {
        site.Brush.With(Wood).Box(Up(0.6f), new(0.85f, 0.12f, 0.85f));
        site.Brush.Mirrored(() =>
        {
            site.Brush.With(Wood * 0.8f).Box(new(0.36f, 0.3f, -0.36f), new(0.12f, 0.6f, 0.12f));
            site.Brush.Box(new(0.36f, 0.85f, 0.36f), new(0.12f, 1.7f, 0.12f));
        });
        foreach (float height in (float[])[1.05f, 1.5f])
            site.Brush.With(Wood * 1.1f).Box(new(0, height, 0.36f), new(0.74f, 0.24f, 0.07f));
    }
}
