/*
 * Builds four metal landmarks: a cracked storm bell, an anvil, a padlock and a stopped clock. A
 * public method places the larger pieces in site coordinates and hands the detailed ones to
 * private helpers. Those work inside AddPlaced or BuildAt callbacks, where coordinates are local
 * to the piece and take on its position, turn and scale. Drawing goes through site.Shape, whose
 * current paint is set by With and stays set, so a call without With uses the paint of the call
 * before it and the order of calls matters. Most joints rely on parts overlapping by a few
 * hundredths, so sizes and positions must change together.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

internal static class MetalLandmarks
{
    private static readonly Paint Bronze = new(Paint.Rgb(0x9C6C38), Metal: 0.6f, Gloss: 0.5f);

    public static void BuildStormBell(this Site site)
    {
        var shape = site.Shape;
        AddBellPillars(site);
        shape.With(Palette.Timber).Beam(new(-2.9f, 3.35f, 0.3f), new(2.9f, 3.2f, 0.3f), width: 0.5f);
        // The lower end at 2.75 hangs in the bell's top ring, whose centre is at 0.35 + 1.72 *
        // 1.42, about 2.8, before the tilt. Moving or scaling the bell means moving this end too.
        shape.With(Palette.Iron).Chain(new(0, 3.3f, 0.3f), new(0, 2.75f, 0.3f), linkLength: 0.5f);
        AddBell(site);
        site.AddBoulders((-110, 2.9f, 0.6f), (95, 3, 0.5f));
        site.AddAmbience("sparks", new(0, 1.6f, -1.2f));
        site.AddLamp(new(0, 1.7f, -2), colour: 0xFFE070, range: 6, intensity: 0.8f, halo: 1.2f);
    }

    private static void AddBellPillars(Site site)
    {
        var shape = site.Shape;
        foreach (int side in BothSides)
        {
            site.BuildAt(new(side * 2.35f, 0, 0.3f), bearing: side * 4, () =>
            {
                site.AddStone(Up(0.2f), new(1.3f, 0.6f, 1.3f), askew: 1);
                // Gives heights 0.85, 1.75 and 2.65. The step of 0.9 is a little less than the
                // stone height of 0.92, so the stones overlap by 0.02 and leave no gaps.
                foreach (float height in EvenlySpaced(first: 0.85f, last: 2.65f, count: 3))
                    site.AddStone(Up(height), new(0.95f, 0.92f, 0.95f), askew: 3);
            });
            shape
                .With(Palette.Iron)
                .Spike(
                    new(side * 2.35f, 3, 0.3f),
                    new(side * 2.4f, 3.8f, 0.3f),
                    new(side * 2.9f, 4.8f, 0.3f),
                    width: 0.14f,
                    thickness: 0.14f
                );
        }
    }

    private static void AddBell(Site site)
    {
        var shape = site.Shape;
        Paint spark = Paint.Glowing(0xFFE060, glow: 0.9f);
        Paint bronze = Bronze * 0.9f;
        shape.AddPlaced(new(0, 0.35f, 0.3f), Turns.Euler(pitch: -9, yaw: 0, roll: 7), scale: 1.42f, () =>
        {
            // Closes the mouth with a dark disc. Its outer point (1.1, 0) is also the first point
            // of the wall below, so the two meet at the lip.
            shape.With(bronze * 0.4f).Lathe(Vector3.Zero, sides: 18, (0, 0.05f), (1.1f, 0));
            shape.With(bronze).Lathe(Vector3.Zero, sides: 18, (1.1f, 0), (1.12f, 0.12f), (0.96f, 0.3f), (0.84f, 0.62f));
            // This band stands about 0.03 outside the wall, which ends at radius 0.84, and the
            // dome, which starts at 0.82, so it covers the seam between them.
            shape.With(bronze * 1.2f).Lathe(Vector3.Zero, sides: 18, (0.87f, 0.6f), (0.85f, 0.72f));
            shape
                .With(bronze * 0.9f)
                .Lathe(
                    Vector3.Zero,
                    sides: 18,
                    (0.82f, 0.72f),
                    (0.76f, 1.15f),
                    (0.6f, 1.48f),
                    (0.3f, 1.63f),
                    (0, 1.66f)
                );
            // The ring's lowest point is at 1.72 - 0.22 = 1.5, under the crown's top at 1.66, so
            // its foot is buried in the bell.
            shape.With(bronze).BentBar(Up(1.72f), halfWidth: 0.22f, halfHeight: 0.22f, thickness: 0.07f, steps: 8);
            shape.With(spark);
            // The points lie just outside the bell's surface. At height 1.3 the point is 0.73 from
            // the axis and the dome about 0.69. If the profile above grows, these must move
            // outwards or the crack sinks into the metal.
            Vector3[] crack =
            [
                new(-0.28f, 1.3f, -0.67f),
                new(-0.05f, 1.02f, -0.81f),
                new(-0.3f, 0.82f, -0.82f),
                new(0.05f, 0.42f, -0.94f),
                new(-0.1f, 0.05f, -1.12f),
            ];
            // Zip stops at the shorter sequence, so five points give four rods and the line stays
            // open.
            foreach (var (from, to) in crack.Zip(crack.Skip(1)))
                shape.Rod(from, to, radius: 0.05f, endRadius: 0.035f, sides: 4);
        });
    }

    public static void BuildAnvil(this Site site)
    {
        Paint iron = new(Paint.Rgb(0x4C5470), Metal: 0.6f, Gloss: 0.5f);
        site.AddStone(Up(0.15f), new(4.4f, 0.55f, 2.9f), askew: 0);
        AddAnvilBody(site, iron);
        AddHotBlade(site);
        AddHammer(site, iron);
        site.AddAmbience("sparks", new(0.3f, 2.6f, -0.4f));
        site.AddLamp(new(0.3f, 3, -1), colour: 0xFF9840, range: 7, intensity: 1, halo: 1.4f);
    }

    private static void AddAnvilBody(Site site, Paint iron)
    {
        var shape = site.Shape;
        shape.With(iron * 0.8f).BevelledBox(Up(0.65f), new(2.9f, 0.5f, 1.9f), bevel: 0.14f);
        // The waist runs from 0.85, below the foot's top at 0.9, to 1.8, above the block's
        // underside at 1.725. Its ends reach into both boxes, which is why it goes without caps.
        shape
            .With(iron * 0.9f)
            .Loft(
                [
                    new(Up(0.85f), Side: 1.25f, Front: 0.85f, Back: 0.85f) { Squareness = 5 },
                    new(Up(1.3f), Side: 0.75f, Front: 0.55f, Back: 0.55f) { Squareness = 5 },
                    new(Up(1.8f), Side: 1.3f, Front: 0.8f, Back: 0.8f) { Squareness = 5 },
                ],
                sides: 16,
                capFirst: false,
                capLast: false
            );
        shape.With(iron).BevelledBox(new(0.25f, 2.1f, 0), new(3, 0.75f, 1.7f), bevel: 0.12f);
        // Rises to 2.51 while the block ends at 2.475, so the bright plate shows above the block
        // instead of sharing its surface.
        shape.With(iron * 1.6f).Box(new(0.25f, 2.49f, 0), new(2.8f, 0.04f, 1.5f));
        // The horn starts at x -1.15, inside the block, whose side is at -1.25. A roll of 90 makes
        // Side the half height, so the top edge stays nearly level while the horn narrows: 2.1 +
        // 0.38 and 2.2 + 0.28 both give 2.48, and the tip 2.44.
        shape
            .With(iron)
            .Loft(
                [
                    new(new(-1.15f, 2.1f, 0), Side: 0.38f, Front: 0.82f, Back: 0.82f)
                    {
                        Turn = Turns.Euler(pitch: 0, yaw: 0, roll: 90),
                    },
                    new(new(-1.9f, 2.2f, 0), Side: 0.28f, Front: 0.5f, Back: 0.5f)
                    {
                        Turn = Turns.Euler(pitch: 0, yaw: 0, roll: 90),
                    },
                    new(new(-2.75f, 2.4f, 0), radius: 0.04f) { Turn = Turns.Euler(pitch: 0, yaw: 0, roll: 90) },
                ],
                sides: 10
            );
    }

    private static void AddHotBlade(Site site)
    {
        var shape = site.Shape;
        Paint hot = Paint.Glowing(0xD83C08, glow: 0.5f);
        // The blade is drawn along local z, 2.8 long, with its rings pitched to face that way. The
        // yaw of -72 then swings it to within 18 degrees of the anvil's length.
        shape.AddPlaced(new(1.75f, 2.56f, -0.35f), Turns.Euler(pitch: 0, yaw: -72), scale: 1, () =>
            shape.BuildFaceted(() =>
                shape
                    .With(hot)
                    .Loft(
                        [
                            new(Vector3.Zero, Side: 0.24f, Front: 0.08f, Back: 0.08f) { Turn = Turns.Euler(pitch: 90) },
                            new(new(0, 0, 2.1f), Side: 0.3f, Front: 0.09f, Back: 0.09f)
                            {
                                Turn = Turns.Euler(pitch: 90),
                            },
                            new(new(0, 0, 2.8f), radius: 0.02f)
                            {
                                Turn = Turns.Euler(pitch: 90),
                                Paint = Paint.Glowing(0xF09020, glow: 0.6f),
                            },
                        ],
                        sides: 4
                    )
            )
        );
    }

    private static void AddHammer(Site site, Paint iron)
    {
        var shape = site.Shape;
        shape.AddPlaced(new(2.55f, 0.3f, -1.15f), Turns.Euler(pitch: 8, yaw: 25, roll: -14), scale: 1, () =>
        {
            shape.With(Palette.Wood).Rod(Up(0.2f), Up(2.9f), radius: 0.13f, endRadius: 0.12f, sides: 8);
            shape.With(Palette.Gold).BevelledBox(Up(0.35f), new(1.5f, 0.85f, 0.85f), bevel: 0.1f);
            // The striking faces span 0.63 to 0.93 from the middle, so they overlap the gold head,
            // which ends at 0.75, and stand 0.075 proud of it around the edge. The second face
            // keeps this paint.
            shape.With(iron * 1.3f).BevelledBox(new(0.78f, 0.35f, 0), new(0.3f, 1, 1), bevel: 0.08f);
            shape.BevelledBox(new(-0.78f, 0.35f, 0), new(0.3f, 1, 1), bevel: 0.08f);
        });
    }

    public static void BuildPadlock(this Site site)
    {
        var shape = site.Shape;
        Paint iron = new(Paint.Rgb(0x54505C), Metal: 0.55f, Gloss: 0.45f);
        shape.With(iron * 0.85f).Chain(new(-0.9f, 2.3f, 0.5f), new(-3, 0, 0.9f), linkLength: 0.78f);
        shape.Chain(new(0.9f, 2.3f, 0.5f), new(3, 0, 0.7f), linkLength: 0.78f);
        AddLock(site, iron);
        AddKey(site);
        site.AddLamp(new(0, 1.2f, -1.6f), colour: 0xFF8030, range: 6, intensity: 0.9f, halo: 1);
    }

    private static void AddLock(Site site, Paint iron)
    {
        var shape = site.Shape;
        shape.AddPlaced(new(0, 1.02f, 0), Turns.Euler(pitch: -14, yaw: 8, roll: -5), scale: 1, () =>
        {
            // Zero degrees is the top of the arch. Running 4 degrees past 90 on both sides brings
            // the ends down to about 0.66, well inside the body, whose top is at 1.05.
            shape
                .With(iron * 1.25f)
                .BentBar(Up(0.75f), halfWidth: 0.82f, halfHeight: 1.25f, thickness: 0.2f, from: -94, to: 94, steps: 12);
            shape.With(iron).BevelledBox(Vector3.Zero, new(2.6f, 2.1f, 0.95f), bevel: 0.2f);
            // The bands are 0.08 wider and 0.07 deeper than the body, so they show on its sides,
            // front and back.
            shape.With(Bronze).Box(new(0, 0.82f, 0), new(2.68f, 0.2f, 1.02f));
            shape.Box(new(0, -0.82f, 0), new(2.68f, 0.2f, 1.02f));
            foreach (float x in (float[])[-1.08f, 1.08f])
            {
                foreach (float y in (float[])[-0.82f, 0.82f])
                    shape.With(Bronze * 1.3f).Ball(new(x, y, -0.52f), new(0.1f), sides: 6, bands: 3);
            }

            // BuildUpright turns the lathe's axis towards the front, so profile height counts
            // towards negative z. The plate's flat front is therefore at -0.48 - 0.1 = -0.58, and
            // the keyhole must start beyond that to be seen.
            shape.BuildUpright(new(0, 0, -0.48f), () =>
                shape.With(Bronze).Lathe(Vector3.Zero, sides: 16, (0.68f, 0), (0.6f, 0.1f), (0, 0.1f))
            );
            shape
                .With(Paint.Glowing(0xFF7018, glow: 0.9f))
                .BuildUpright(new(0, 0.14f, -0.6f), () => shape.Lathe(Vector3.Zero, sides: 12, (0.22f, 0), (0, 0.01f)));
            // The lower part of the keyhole, in the same glowing paint. Its top edge at 0.08 lies
            // within the round part, which reaches down to 0.14 - 0.22 = -0.08, so the two join.
            shape.Face(
                new(-0.09f, 0.08f, -0.605f),
                new(0.09f, 0.08f, -0.605f),
                new(0.2f, -0.42f, -0.605f),
                new(-0.2f, -0.42f, -0.605f)
            );
        });
    }

    private static void AddKey(Site site)
    {
        var shape = site.Shape;
        // The key is modelled standing up, with its shaft along y, and the pitch of 90 lays it
        // flat. Both teeth begin at x 0.02, inside the shaft's radius of 0.09.
        shape.AddPlaced(new(2.1f, 0.12f, -1.2f), Turns.Euler(pitch: 90, yaw: 62), scale: 1, () =>
        {
            shape
                .With(Palette.Gold)
                .BentBar(Vector3.Zero, halfWidth: 0.34f, halfHeight: 0.34f, thickness: 0.09f, steps: 10);
            shape.Rod(new(0, -0.34f, 0), new(0, -1.7f, 0), radius: 0.09f, sides: 6);
            shape.Box(new(0.2f, -1.55f, 0), new(0.36f, 0.14f, 0.12f));
            shape.Box(new(0.16f, -1.25f, 0), new(0.28f, 0.14f, 0.12f));
        });
    }

    public static void BuildStoppedClock(this Site site)
    {
        AddClockFace(site);
        AddIceSpikes(site);

        (float X, float Z, float Size)[] crystals =
        [
            (-2.4f, -0.5f, 0.8f),
            (2.4f, -0.3f, 1),
            (1.5f, -1, 0.5f),
            (-1.4f, -1.1f, 0.45f),
        ];
        foreach (var (x, z, size) in crystals)
        {
            site.BuildAt(
                new(x, -0.1f, z),
                bearing: 0,
                () => site.AddCrystals(0xC08CA8, Paint.Glowing(0xFFD8C8, glow: 0.2f)),
                size
            );
        }
        site.AddGear(new(2.2f, 0.35f, -1.25f), radius: 0.72f, Turns.Euler(pitch: -70, yaw: 20));
        site.AddGear(new(-2.5f, 0.5f, 0.9f), radius: 0.95f, Turns.Euler(pitch: -25, yaw: -30));
    }

    private static void AddClockFace(Site site)
    {
        Paint dial = 0xE0D4DC;
        // Sets the rim and the dial's edge. The hour marks, inner disc, star and hands have fixed
        // sizes and do not follow a change here.
        const float radius = 2.15f;
        var shape = site.Shape;
        // The rim reaches 2.43 from a centre only 1.25 high, so the lower part of the clock is
        // sunk in the ground.
        shape.AddPlaced(new(0, 1.25f, 0.35f), Turns.Euler(pitch: -20, yaw: 0, roll: -6), scale: 1, () =>
            shape.BuildUpright(Vector3.Zero, () =>
            {
                shape
                    .With(Palette.Gold * 0.85f)
                    .Lathe(
                        Vector3.Zero,
                        sides: 28,
                        (radius, -0.35f),
                        (radius + 0.28f, -0.25f),
                        (radius + 0.28f, 0.18f),
                        (radius, 0.24f),
                        (radius - 0.06f, 0.06f)
                    );
                // Inside BuildUpright, y points out of the dial and z up it. Layers rise in small
                // steps, 0.06 for the dial, 0.07 for the disc, 0.09 for the marks and 0.1 for the
                // star, so none hides or coincides with the next.
                shape.With(dial).Lathe(Vector3.Zero, sides: 28, (radius, 0.06f), (1.05f, 0.06f));
                shape.With(0x7C68A8).Lathe(Vector3.Zero, sides: 28, (1.05f, 0.07f), (0, 0.07f));

                shape.With(0x3C2C50);
                // Hours 0, 3, 6 and 9 get marks 0.6 long and the others 0.35, with the outer ends
                // lined up at 1.95.
                foreach (var (hour, bearing) in EvenBearings(12).Index())
                {
                    shape.FlatLine(
                        Polar(bearing, hour % 3 == 0 ? 1.35f : 1.6f).AtHeight(0.09f),
                        Polar(bearing, 1.95f).AtHeight(0.09f),
                        width: hour % 3 == 0 ? 0.24f : 0.13f
                    );
                }
                shape.With(Palette.Gold).FlatStar(Up(0.1f), rays: 8, outer: 0.95f, inner: 0.4f);

                // The long hand spans z -0.28 to 1.72 and points to twelve. The short one spans
                // about -1.2 to 0.16 and points to six, so the clock shows six o'clock.
                shape.With(0x281C38).Box(new(0, 0.2f, 0.72f), new(0.16f, 0.08f, 2));
                shape.Box(new(0, 0.26f, -0.52f), new(0.24f, 0.08f, 1.35f));
                shape.With(Palette.Gold).Ball(Up(0.26f), new(0.2f, 0.14f, 0.2f), sides: 8, bands: 3, lowest: 0);
            })
        );
    }

    private static void AddIceSpikes(Site site)
    {
        var shape = site.Shape;
        Paint ice = 0xB8D4F0;
        // Fifteen spikes stand about 0.33 apart. The widest is 0.7 * 0.4 = 0.28, so they do not
        // merge at the foot, though the random lean of up to 0.15 can bring tips together.
        foreach (float x in EvenlySpaced(first: -2.3f, last: 2.3f, count: 15))
        {
            float size = site.RandomFloat(0.25f, 0.7f);
            shape
                .With(ice)
                .Spike(
                    new(x, -0.1f, -0.75f),
                    new(x, size * 0.5f, -0.8f),
                    new(x + site.RandomFloat(-0.15f, 0.15f), size, -0.7f),
                    width: size * 0.4f,
                    thickness: size * 0.4f,
                    steps: 2,
                    sides: 5
                );
        }
    }

    /// <summary>
    /// The gear is modelled at unit size and the radius is passed as the scale, so thickness and
    /// teeth grow with it. The profile ends on its first point, which closes the ring around a hole
    /// of 0.35.
    /// </summary>
    private static void AddGear(this Site site, Vector3 centre, float radius, Quaternion turn) =>
        site.Shape.AddPlaced(centre, turn, radius, () =>
        {
            var shape = site.Shape.With(Palette.Gold * 0.8f);
            shape.Lathe(
                Vector3.Zero,
                sides: 16,
                (0.35f, -0.12f),
                (0.82f, -0.12f),
                (0.82f, 0.12f),
                (0.35f, 0.12f),
                (0.35f, -0.12f)
            );
            foreach (float bearing in EvenBearings(10))
            {
                // A tooth spans 0.77 to 1.03 from the centre, biting 0.05 into the ring. The yaw
                // turns its 0.26 side along the radius.
                shape.Box(
                    Polar(bearing, 0.9f).AtHeight(0),
                    new(0.24f, 0.22f, 0.26f),
                    Turns.Euler(pitch: 0, yaw: bearing)
                );
            }
        });
}
