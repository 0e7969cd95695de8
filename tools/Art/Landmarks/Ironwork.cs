/*
 * Builds metal landmarks as extension methods on Site: a cracked bell, an anvil, a padlock and a
 * stopped clock. The public methods don't call one another; the bell and the padlock share the
 * Bronze paint, and the clock uses the private Gear. Within a method the order matters, because
 * the brush keeps its last paint until the next With, so some shapes rely on the line before them.
 * Tilted parts are drawn inside Placed in their own coordinates, while lamps and chains use those
 * of the site.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

/// <summary>What was cast and forged.</summary>
internal static class Ironwork
{
    /// <summary>
    /// StormBell and Padlock both derive their tints from this by multiplication, so a change here
    /// recolours two landmarks.
    /// </summary>
    private static readonly Paint Bronze = new(Paint.Rgb(0x9C6C38), 0.6f, 0.5f);

    /// <summary>It hangs low between two pillars, and lightning has found it every night.</summary>
    public static void StormBell(this Site site)
    {
        var shape = site.Brush;
        Paint bronze = Bronze * 0.9f,
            spark = Paint.Glowing(0xFFE060, 0.9f);
        foreach (int side in BothSides)
        {
            site.At(new(side * 2.35f, 0, 0.3f), side * 4, () =>
            {
                site.Stone(Up(0.2f), new(1.3f, 0.6f, 1.3f), 1);
                // The three blocks are 0.92 high and stand 0.9 apart, so they overlap slightly and
                // show no gaps. The lowest starts at 0.39, inside the base stone that ends at 0.5.
                foreach (float height in Steps(0.85f, 2.65f, 3))
                    site.Stone(Up(height), new(0.95f, 0.92f, 0.95f), 3);
            });
            shape
                .With(Palette.Iron)
                .Spike(
                    new(side * 2.35f, 3, 0.3f),
                    new(side * 2.4f, 3.8f, 0.3f),
                    new(side * 2.9f, 4.8f, 0.3f),
                    0.14f,
                    0.14f
                );
        }

        shape.With(Palette.Timber).Beam(new(-2.9f, 3.35f, 0.3f), new(2.9f, 3.2f, 0.3f), 0.5f);
        // The chain starts inside the beam and ends at 2.75, near the bell's ring, which before
        // the tilt sits at 0.35 + 1.72 * 1.42 = 2.79. If the bell is moved or scaled, this end
        // must follow by hand.
        shape.With(Palette.Iron).Chain(new(0, 3.3f, 0.3f), new(0, 2.75f, 0.3f), 0.5f);
        shape.Placed(new(0, 0.35f, 0.3f), Turns.Euler(-9, 0, 7), 1.42f, () =>
        {
            shape.With(bronze * 0.4f).Lathe(default, 18, (0, 0.05f), (1.1f, 0));
            shape.With(bronze).Lathe(default, 18, (1.1f, 0), (1.12f, 0.12f), (0.96f, 0.3f), (0.84f, 0.62f));
            shape.With(bronze * 1.2f).Lathe(default, 18, (0.87f, 0.6f), (0.85f, 0.72f));
            shape
                .With(bronze * 0.9f)
                .Lathe(default, 18, (0.82f, 0.72f), (0.76f, 1.15f), (0.6f, 1.48f), (0.3f, 1.63f), (0, 1.66f));
            shape.With(bronze).Bow(Up(1.72f), 0.22f, 0.22f, 0.07f, steps: 8);
            shape.With(spark);
            // The points lie just outside the wall, or the rods would vanish in the bronze. At
            // height 1.3 the wall has a radius of about 0.69, and the first point lies about 0.73
            // from the axis.
            Vector3[] crack =
            [
                new(-0.28f, 1.3f, -0.67f),
                new(-0.05f, 1.02f, -0.81f),
                new(-0.3f, 0.82f, -0.82f),
                new(0.05f, 0.42f, -0.94f),
                new(-0.1f, 0.05f, -1.12f),
            ];
            foreach (var (from, to) in crack.Zip(crack.Skip(1)))
                shape.Rod(from, to, 0.05f, 0.035f, 4);
        });
        site.Footing((-110, 2.9f, 0.6f), (95, 3, 0.5f));
        site.Fit("sparks", new(0, 1.6f, -1.2f));
        site.Lamp(new(0, 1.7f, -2), 0xFFE070, 6, 0.8f, halo: 1.2f);
    }

    /// <summary>An anvil for giants, with the last blade still hot on it and the hammer leaning beside.</summary>
    public static void Anvil(this Site site)
    {
        var shape = site.Brush;
        Paint iron = new(Paint.Rgb(0x4C5470), 0.6f, 0.5f);
        site.Stone(Up(0.15f), new(4.4f, 0.55f, 2.9f), 0);
        shape.With(iron * 0.8f).Block(Up(0.65f), new(2.9f, 0.5f, 1.9f), bevel: 0.14f);
        // Both ends are open, which stays hidden because they are sunk into the blocks: the foot
        // at 0.85 is below the base's top of 0.9, and the head at 1.8 is above the body's
        // underside of 1.725.
        shape
            .With(iron * 0.9f)
            .Loft(
                [
                    new(Up(0.85f), 1.25f, 0.85f, 0.85f) { Squareness = 5 },
                    new(Up(1.3f), 0.75f, 0.55f, 0.55f) { Squareness = 5 },
                    new(Up(1.8f), 1.3f, 0.8f, 0.8f) { Squareness = 5 },
                ],
                16,
                false,
                false
            );
        shape.With(iron).Block(new(0.25f, 2.1f, 0), new(3, 0.75f, 1.7f), bevel: 0.12f);
        shape.With(iron * 1.6f).Box(new(0.25f, 2.49f, 0), new(2.8f, 0.04f, 1.5f));
        // The rings are turned by 90 degrees because this loft runs along x instead of upwards. It
        // starts at -1.15, 0.1 inside the body's end at -1.25, and narrows and rises to form the
        // horn.
        shape
            .With(iron)
            .Loft(
                [
                    new(new(-1.15f, 2.1f, 0), 0.38f, 0.82f, 0.82f) { Turn = Turns.Euler(0, 0, 90) },
                    new(new(-1.9f, 2.2f, 0), 0.28f, 0.5f, 0.5f) { Turn = Turns.Euler(0, 0, 90) },
                    new(new(-2.75f, 2.4f, 0), 0.04f) { Turn = Turns.Euler(0, 0, 90) },
                ],
                10
            );
        Paint hot = Paint.Glowing(0xD83C08, 0.5f);
        // The blade is modelled along z from its own origin and then turned by 72 degrees, so
        // about 2.66 of its 2.8 length lies across the anvil. At 2.56 it rests on the plate, whose
        // top is at 2.51.
        shape.Placed(new(1.75f, 2.56f, -0.35f), Turns.Euler(0, -72), 1, () =>
            shape.Facets(() =>
                shape
                    .With(hot)
                    .Loft(
                        [
                            new(default, 0.24f, 0.08f, 0.08f) { Turn = Turns.Euler(90) },
                            new(new(0, 0, 2.1f), 0.3f, 0.09f, 0.09f) { Turn = Turns.Euler(90) },
                            new(new(0, 0, 2.8f), 0.02f)
                            {
                                Turn = Turns.Euler(90),
                                Paint = Paint.Glowing(0xF09020, 0.6f),
                            },
                        ],
                        4
                    )
            )
        );
        shape.Placed(new(2.55f, 0.3f, -1.15f), Turns.Euler(8, 25, -14), 1, () =>
        {
            shape.With(Palette.Wood).Rod(Up(0.2f), Up(2.9f), 0.13f, 0.12f, 8);
            shape.With(Palette.Gold).Block(Up(0.35f), new(1.5f, 0.85f, 0.85f), bevel: 0.1f);
            shape.With(iron * 1.3f).Block(new(0.78f, 0.35f, 0), new(0.3f, 1, 1), bevel: 0.08f);
            shape.Block(new(-0.78f, 0.35f, 0), new(0.3f, 1, 1), bevel: 0.08f);
        });
        site.Fit("sparks", new(0.3f, 2.6f, -0.4f));
        site.Lamp(new(0.3f, 3, -1), 0xFF9840, 7, 1, halo: 1.4f);
    }

    /// <summary>The lock of a prison, as high as its gaoler, with its chains run into the ground.</summary>
    public static void Padlock(this Site site)
    {
        var shape = site.Brush;
        Paint iron = new(Paint.Rgb(0x54505C), 0.55f, 0.45f);
        // The chains use the site's coordinates and not the lock's, so their upper ends must be
        // moved by hand if the lock moves. The second chain keeps the paint of the first.
        shape.With(iron * 0.85f).Chain(new(-0.9f, 2.3f, 0.5f), new(-3, 0, 0.9f), 0.78f);
        shape.Chain(new(0.9f, 2.3f, 0.5f), new(3, 0, 0.7f), 0.78f);
        shape.Placed(new(0, 1.02f, 0), Turns.Euler(-14, 8, -5), 1, () =>
        {
            // The arc runs a little past half an oval, from -94 to 94 degrees with 0 at the top.
            // Its ends come down to about 0.66, well inside the body, whose top is at 1.05.
            shape.With(iron * 1.25f).Bow(Up(0.75f), 0.82f, 1.25f, 0.2f, -94, 94, 12);
            shape.With(iron).Block(default, new(2.6f, 2.1f, 0.95f), bevel: 0.2f);
            shape.With(Bronze).Box(new(0, 0.82f, 0), new(2.68f, 0.2f, 1.02f));
            shape.Box(new(0, -0.82f, 0), new(2.68f, 0.2f, 1.02f));
            // The casts give the collection expressions a type, which foreach can't infer. The
            // rivets' centres are at -0.52, just before the bands' front at -0.51, so about half
            // of the ball shows.
            foreach (float x in (float[])[-1.08f, 1.08f])
            {
                foreach (float y in (float[])[-0.82f, 0.82f])
                    shape.With(Bronze * 1.3f).Ball(new(x, y, -0.52f), new(0.1f), 6, 3);
            }

            // Upright turns the lathe's axis towards the front. The layers step forward so that
            // they don't coincide: the plate ends at -0.58, the glowing disc starts at -0.6 and
            // the slot lies at -0.605.
            shape.Upright(new(0, 0, -0.48f), () =>
                shape.With(Bronze).Lathe(default, 16, (0.68f, 0), (0.6f, 0.1f), (0, 0.1f))
            );
            shape
                .With(Paint.Glowing(0xFF7018, 0.9f))
                .Upright(new(0, 0.14f, -0.6f), () => shape.Lathe(default, 12, (0.22f, 0), (0, 0.01f)));
            shape.Face(
                new(-0.09f, 0.08f, -0.605f),
                new(0.09f, 0.08f, -0.605f),
                new(0.2f, -0.42f, -0.605f),
                new(-0.2f, -0.42f, -0.605f)
            );
        });
        shape.Placed(new(2.1f, 0.12f, -1.2f), Turns.Euler(90, 62), 1, () =>
        {
            shape.With(Palette.Gold).Bow(default, 0.34f, 0.34f, 0.09f, steps: 10);
            shape.Rod(new(0, -0.34f, 0), new(0, -1.7f, 0), 0.09f, sides: 6);
            shape.Box(new(0.2f, -1.55f, 0), new(0.36f, 0.14f, 0.12f));
            shape.Box(new(0.16f, -1.25f, 0), new(0.28f, 0.14f, 0.12f));
        });
        site.Lamp(new(0, 1.2f, -1.6f), 0xFF8030, 6, 0.9f, halo: 1);
    }

    /// <summary>The face of a great clock that stopped at six, and has frozen to the ground since.</summary>
    public static void StoppedClock(this Site site)
    {
        // Sets the rim and the outer edge of the dial. The marks, hands and star have their own
        // lengths and don't follow it.
        const float radius = 2.15f;
        var shape = site.Brush;
        Paint dial = 0xE0D4DC,
            ice = 0xB8D4F0;
        // Inside Upright the y axis points at the viewer, so heights are layers, from the dial at
        // 0.06 to the hands at 0.2 and 0.26. The centre is at 1.25 and the rim reaches 2.43, so
        // the lower part is buried.
        shape.Placed(new(0, 1.25f, 0.35f), Turns.Euler(-20, 0, -6), 1, () => shape.Upright(default, () =>
            {
                shape
                    .With(Palette.Gold * 0.85f)
                    .Lathe(
                        default,
                        28,
                        (radius, -0.35f),
                        (radius + 0.28f, -0.25f),
                        (radius + 0.28f, 0.18f),
                        (radius, 0.24f),
                        (radius - 0.06f, 0.06f)
                    );
                shape.With(dial).Lathe(default, 28, (radius, 0.06f), (1.05f, 0.06f));
                shape.With(0x7C68A8).Lathe(default, 28, (1.05f, 0.07f), (0, 0.07f));
                shape.With(0x3C2C50);
                foreach (var (hour, bearing) in Around(12).Index())
                {
                    shape.Stroke(
                        Polar(bearing, hour % 3 == 0 ? 1.35f : 1.6f).Lifted(0.09f),
                        Polar(bearing, 1.95f).Lifted(0.09f),
                        hour % 3 == 0 ? 0.24f : 0.13f
                    );
                }
                shape.With(Palette.Gold).Star(Up(0.1f), 8, 0.95f, 0.4f);
                // The long hand reaches 1.72 towards 12, and the short one about 1.2 towards 6.
                shape.With(0x281C38).Box(new(0, 0.2f, 0.72f), new(0.16f, 0.08f, 2));
                shape.Box(new(0, 0.26f, -0.52f), new(0.24f, 0.08f, 1.35f));
                shape.With(Palette.Gold).Ball(Up(0.26f), new(0.2f, 0.14f, 0.2f), 8, 3, lowest: 0);
            }));
        foreach (float x in Steps(-2.3f, 2.3f, 15))
        {
            float size = site.Roll(0.25f, 0.7f);
            shape
                .With(ice)
                .Spike(
                    new(x, -0.1f, -0.75f),
                    new(x, size * 0.5f, -0.8f),
                    new(x + site.Roll(-0.15f, 0.15f), size, -0.7f),
                    size * 0.4f,
                    size * 0.4f,
                    steps: 2,
                    sides: 5
                );
        }

        foreach (
            var (x, z, size) in new[]
            {
                (-2.4f, -0.5f, 0.8f),
                (2.4f, -0.3f, 1),
                (1.5f, -1, 0.5f),
                (-1.4f, -1.1f, 0.45f),
            }
        )
        {
            site.At(new(x, -0.1f, z), 0, () => site.Crystals(0xC08CA8, Paint.Glowing(0xFFD8C8, 0.2f)), size);
        }
        site.Gear(new(2.2f, 0.35f, -1.25f), 0.72f, Turns.Euler(-70, 20));
        site.Gear(new(-2.5f, 0.5f, 0.9f), 0.95f, Turns.Euler(-25, -30));
    }

    /// <summary>
    /// The radius is passed as the scale, so the gear is modelled at a size near 1. The teeth are
    /// centred at 0.9 and reach 1.03, so a radius of 0.72 gives a gear of about 0.74.
    /// </summary>
    private static void Gear(this Site site, Vector3 centre, float radius, Quaternion turn) =>
        site.Brush.Placed(centre, turn, radius, () =>
        {
            var shape = site.Brush.With(Palette.Gold * 0.8f);
            shape.Lathe(default, 16, (0.35f, -0.12f), (0.82f, -0.12f), (0.82f, 0.12f), (0.35f, 0.12f), (0.35f, -0.12f));
            foreach (float bearing in Around(10))
                shape.Box(Polar(bearing, 0.9f).Lifted(0), new(0.24f, 0.22f, 0.26f), Turns.Euler(0, bearing));
        });
}
