/*
 * Describes three keeps, each as a look handed to Compose: colours, emblem, flooring, and
 * functions that build its scenery. Paving calls the inlay, which is Conductors, Heavens or Coins,
 * once the stones are down; StormsGate, TheMoon and WyrmsSkull are the centrepieces. Coil and
 * LanternTree serve more than one role at different sizes. The builders set a paint on a shape and
 * go on using it until the next, so the order of calls within them matters.
 */
using Orvane.Art.Landmarks;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

// The three territories that are fought for by the strongest.
internal static partial class Keep
{
    /// <summary>
    /// The colours of a palette go by position, so two of them swapped still compile and only show
    /// in the picture. The last is a glowing paint, as in the two palettes below.
    /// </summary>
    private static readonly Palette Storm = new(
        0x6C7890,
        0x4C5870,
        0x485064,
        0x4C6858,
        0xC08820,
        Paint.Glowing(0xFFE068, 0.5f)
    );
    private static readonly Palette Night = new(
        0x5C64A0,
        0x404888,
        0x3C4478,
        0x98A4DC,
        0x6C34A0,
        Paint.Glowing(0xFFC860, 0.6f)
    );
    private static readonly Palette Wyrm = new(
        0x94786C,
        0x745850,
        0x685048,
        0x88745C,
        0x1C7468,
        Paint.Glowing(0xFF9030, 0.5f)
    );
    /// <summary>
    /// For the ball on top of each coil.
    /// </summary>
    private static readonly Paint Spark = Paint.Glowing(0xE8B040, 0.5f);

    /// <summary>Wet slate, over which gold leads the lightning away.</summary>
    public static Site Stormgate() =>
        Compose(
            new("keep_4", "bolt", Storm, 0xB07818, new(0x34504C, 0x5C7C60), new(0x182C44, 0x3C5C74), 0x50607C)
            {
                Floor = new(
                    Courses,
                    (site, spot) =>
                    {
                        // Rolled once for each slab, so that no two neighbours need match.
                        var slate = Blend(0x3C4860, 0x586880, site.Roll());
                        // Wetness comes from noise at the place of the slab and not from a roll,
                        // so wet slabs lie together in pools. Above 0.56 the slate is darkened and
                        // made glossy.
                        return Noise(spot, 3.5f, 14) > 0.56f
                            ? (slate * 0.72f) with
                            {
                                Gloss = 0.9f,
                                Metal = 0.25f,
                            }
                            : slate;
                    },
                    _ => 0x202838
                )
                {
                    // Conductors draws over finished paving. Coil then serves both as guardian,
                    // 4.6 high, and as stores, 1.9 high.
                    Inlay = Conductors,
                },
                Wonder = StormsGate,
                Guardian = site => Coil(site, 4.6f),
                Stores = site => Coil(site, 1.9f),
                Growth = site => site.Pine(0x14302C, 0x3C6450),
            }
        );

    /// <summary>The sky of one winter's night, from the gate to the tower.</summary>
    public static Site Longnight() =>
        Compose(
            new("keep_5", "moon", Night, 0x582C8C, new(0x5C6CB0, 0x8C9CD8), new(0x10184C, 0x30408C), 0x98A8E0)
            {
                Floor = new(
                    Rings,
                    (site, spot) =>
                        Blend(0x4C5474, 0x646C90, site.Roll())
                            .Towards(
                                0x98A0C0,
                                Ramp(0.45f, 0.75f, Noise(spot, 4, 9)) * Ramp(3, 12, MathF.Abs(spot.X)) * 0.8f
                            ) with
                        {
                            Gloss = 0.5f,
                        },
                    _ => 0x141840
                )
                {
                    // The moons of Heavens lie on the middle line. The pale tint of the stones
                    // starts only 3 to either side of it, so they keep a dark ground.
                    Inlay = Heavens,
                },
                Wonder = TheMoon,
                Guardian = site => LanternTree(site, 1.5f),
                Stores = site =>
                {
                    // A low mound that starts at ground level, with two lanterns of unequal size
                    // and height above it.
                    site.Brush.With(0xA8B4E8).Ball(default, new(1.2f, 0.35f, 0.6f), 9, 3, lowest: 0);
                    site.HungLantern(new(-0.3f, 0.85f, -0.1f), 0.02f, 0.6f, site.Palette.Accent);
                    site.HungLantern(new(0.45f, 0.65f, 0), 0.02f, 0.45f, site.Palette.Accent);
                },
                Light = site => site.Lantern(),
                Growth = site => site.Pine(0x14285C, 0x2C488C, 0xA8B4E8),
            }
        );

    /// <summary>Scales of stone and the gold of a hundred cities, which nobody has swept up.</summary>
    public static Site WyrmsSeat() =>
        Compose(
            new("keep_6", "crown", Wyrm, 0x1C6458, new(0x6C4438, 0xA87858), new(0x2C4C48, 0x4C8478), 0x7C3C40)
            {
                Floor = new(
                    Scales,
                    (site, spot) =>
                        Blend(0x6C5044, 0x8A6C5C, site.Roll())
                            .Towards(0x305C54, Ramp(0.5f, 0.62f, Noise(spot, 5, 15)) * 0.8f),
                    _ => 0x30242A
                )
                {
                    // Coins leaves the scales themselves alone and only lays props over them.
                    Inlay = Coins,
                },
                Wonder = WyrmsSkull,
                Guardian = site =>
                {
                    // Six ribs 1.6 apart, in one row. Each bulges outwards and then leans in and
                    // forward: the one at 4 passes 4.2 and ends at 3.6. The roots are sunk 0.6
                    // into the ground.
                    foreach (float x in Steps(-4, 4, 6))
                    {
                        site.Brush.With(Ivory)
                            .Spike(
                                new(x, -0.6f, 0.8f),
                                new(x * 1.05f, 3.6f, 1.4f),
                                new(x * 0.9f, 5, -1.9f),
                                0.42f,
                                0.36f,
                                Vector3.UnitX,
                                steps: 8,
                                sides: 7
                            );
                    }
                },
                Stores = site => site.Hoard(default, 0.75f),
                Growth = site => site.DeadTree(0x4C3430, 0x8C5C48),
            }
        );

    /// <summary>
    /// Eight jagged lines run outwards from the seal, and two more along the bridge, in the same
    /// faintly glowing gold. They are strokes at inlay height, so they must come after the stones.
    /// </summary>
    private static void Conductors(Site site)
    {
        var floor = site.Floor.With(Paint.Glowing(0xA87418, 0.2f));
        foreach (var (number, bearing) in Around(8, 22.5f).Index())
        {
            // Starts just outside the outer gold band of the seal, at 4.7.
            var from = Polar(bearing, 4.9f);
            foreach (var (step, reach) in Steps(6.6f, 13.4f, 5).Index())
            {
                // The corners swing 9 degrees to one side and then the other, at 6.6, 8.3, 10,
                // 11.7 and 13.4 from the centre.
                var to = Polar(bearing + (step % 2 == 0 ? 9 : -9), reach);
                // Ends the whole line at the first corner too near a side wall, so lines heading
                // sideways are shorter than those along the court.
                if (MathF.Abs(to.X) > Side - 1)
                    break;
                // Thins from 0.2 at the first stroke to 0.12 at the fifth.
                floor.Stroke(from.Lifted(Land.Inlay), to.Lifted(Land.Inlay), 0.2f - step * 0.02f);
                // One side branch for each line that gets far enough, at the second corner for
                // even lines and the third for odd ones, so neighbours differ.
                if (step == 1 + number % 2)
                    floor.Stroke(to.Lifted(Land.Inlay), (to + Polar(bearing + 40, 2)).Lifted(Land.Inlay), 0.09f);
                // The next stroke must begin where this one ended.
                from = to;
            }
        }

        foreach (int side in BothSides)
        {
            // Twelve points between the gate and the end of the bridge, alternately 3.4 and 4.1
            // from the middle. They are kept in a list because pairing each with the next reads
            // them twice.
            var line = Steps(Front, BridgeEnd, 12)
                .Select((z, i) => new Vector3(side * (i % 2 == 0 ? 3.4f : 4.1f), Land.Inlay, z))
                .ToList();
            foreach (var (from, to) in line.Zip(line.Skip(1)))
                floor.Stroke(from, to, 0.14f);
        }
    }

    /// <summary>
    /// Nearly all sizes are shares of the height, so one routine makes coils of any size. The foot
    /// alone has a fixed thickness, from -0.1 to 0.4.
    /// </summary>
    private static void Coil(Site site, float height)
    {
        var shape = site.Brush;
        Paint copper = new(Paint.Rgb(0xA86030), 0.6f, 0.6f);
        site.Stone(Up(0.15f), new(height * 0.28f, 0.5f, height * 0.28f), 0);
        shape.With(Iron).Rod(default, Up(height), height * 0.05f, sides: 8);
        // Seven rings, 0.09 of the height apart and 0.06 thick, so the rod shows between them. At
        // a height of 1.9 the lowest begins at about 0.48, just above the foot; a much smaller
        // coil would sink its rings into it.
        foreach (float at in Steps(0.28f, 0.82f, 7))
        {
            shape
                .With(copper)
                .Lathe(
                    Up(height * at),
                    12,
                    (height * 0.06f, -height * 0.03f),
                    (height * 0.12f, 0),
                    (height * 0.06f, height * 0.03f)
                );
        }
        shape.With(Spark).Ball(Up(height), new(height * 0.09f), 9, 5);
    }

    /// <summary>What comes through it has flattened the heath for miles.</summary>
    private static void StormsGate(Site site)
    {
        var shape = site.Brush;
        foreach (int side in BothSides)
        {
            site.At(new(side * 3.9f, 0, -0.2f), 0, () => Coil(site, 3.3f));
            // The piers are 1.5 high and the arch springs at 1.45, so the two overlap and no gap
            // shows.
            site.At(new(side * 2.25f, 0, 0.4f), 0, () => site.Wall(1.2f, 1.5f, course: 0.5f, thickness: 1.3f));
        }

        site.Arch(new(0, 1.45f, 0.4f), 1.75f, 0.75f, 1.2f);
        // A shallow dish stood on edge fills the arch. Its radius of 1.8 is a little more than the
        // 1.75 of the arch, so the rim disappears behind the stones. The glow is brightest in the
        // middle and darkest from 1.3 outwards, measured from the centre of the dish.
        shape.Placed(new(0, 1.45f, 0.35f), Quaternion.Identity, 1, () =>
            shape.Upright(default, () =>
                shape.Shaded(
                    () => shape.Lathe(default, 24, (1.8f, 0), (1.1f, -0.1f), (0.5f, -0.25f), (0, -0.3f)),
                    (point, _) =>
                        Blend(
                            Paint.Glowing(0x7CB0E0, 0.35f),
                            Paint.Glowing(0x102468, 0.1f),
                            Ramp(0, 1.3f, point.Spot().Length())
                        )
                )
            )
        );
        site.Fit("lightning", new(0, 1.5f, -0.4f));
        // Set in front of the dish, so that its light falls on the arch and the floor before it.
        site.Lamp(new(0, 1.6f, -1.8f), 0xA8D0FF, 9, 0.7f, halo: 0.4f);
    }

    /// <summary>
    /// Stars are strewn over the court, with a row of seven moons along its middle line that waxes
    /// towards the back.
    /// </summary>
    private static void Heavens(Site site)
    {
        var floor = site.Floor;
        Paint pale = Paint.Glowing(0x98A4CC, 0.12f),
            gold = Paint.Glowing(0xC08C38, 0.1f);
        // The stars start 6 out, clear of the seal, and the test keeps them 1 away from the side
        // walls and off the bridge.
        foreach (
            var spot in site.Scatter(70, 6, 20, 0.7f, spot =>
                MathF.Abs(spot.X) < Side - 1 && spot.Y is > Front and < Back
            )
        )
        {
            // About seven in ten are pale and the others gold; half have four points and half
            // eight. The rolls are taken in this order: paint, points, size.
            floor
                .With(site.Roll() < 0.7f ? pale : gold)
                .Star(spot.Lifted(Land.Inlay), site.Roll() < 0.5f ? 4 : 8, site.Roll(0.2f, 0.55f), 0.09f);
        }

        // Three moons before the seal and four behind it. They are joined before being numbered,
        // so the phase runs from 0 to 6 across the gap.
        foreach (var (phase, z) in Steps(-11.5f, -6.6f, 3).Concat(Steps(6.6f, 14, 4)).Index())
        {
            // A dark disc goes down first, and the ring and the lit part lie 0.006 above it so
            // that they do not flicker.
            floor.With(0x141840).Lathe(new(0, Land.Inlay, z), 24, (0.95f, 0), (0, 0));
            floor.With(pale).Band(new(0, Land.Inlay + 0.006f, z), 0.98f, 0.07f, 24);
            // Goes from -1 at the first moon through 0 at the fourth to 1 at the last.
            float turn = phase / 6f * 2 - 1;
            Vector2[] limb = [.. Steps(0, 180, 13).Select(bearing => Polar(bearing, 0.86f))];
            // The inner edge of the lit part is the outer edge with its X scaled by -turn. At -1
            // both edges coincide and nothing is lit, at 0 the inner one is a straight line and
            // the moon is half, and at 1 it is the mirror image and the moon is full.
            Vector2[] shade = [.. limb.Reverse().Select(point => new Vector2(point.X * -turn, point.Y))];
            // Reversing the shade again pairs its points with those of the limb at the same
            // height, so the lit part falls into twelve level strips.
            foreach (var ((a, b), (c, d)) in limb.Zip(limb.Skip(1)).Zip(shade.Reverse().Zip(shade.Reverse().Skip(1))))
            {
                Vector3 On(Vector2 point) => (point + new Vector2(0, z)).Lifted(Land.Inlay + 0.006f);
                // D comes before c, so that the corners go round the strip; the other order would
                // cross it over itself.
                floor.With(pale).Face(On(a), On(b), On(d), On(c));
            }
        }
    }

    /// <summary>
    /// The lanterns and the lamp are placed inside the scaled block, so they stay with the branches
    /// whatever the size.
    /// </summary>
    private static void LanternTree(Site site, float size) =>
        site.At(
            Up(-0.3f),
            0,
            () =>
            {
                site.DeadTree(0x2C2C50, 0x8C9CD8);
                // The bearings run from 60 to 290 by way of 180, so the lanterns hang on the front
                // and sides, the lower ones in front. The back is left without.
                foreach (
                    var (bearing, reach, height) in new[]
                    {
                        (170f, 1.2f, 2.3f),
                        (120, 1.3f, 1.9f),
                        (225, 1.3f, 2),
                        (60, 1.1f, 2.6f),
                        (290, 1.1f, 2.7f),
                    }
                )
                {
                    site.HungLantern(Polar(bearing, reach).Lifted(height), 0.25f, 0.42f, site.Palette.Accent);
                }
                site.Lamp(new(0, 1.8f, -1), 0xFFC060, 8, 0.7f, halo: 0.9f);
            },
            size
        );

    /// <summary>
    /// It was fetched down so that the night would never end, and hangs in the cradle that was forged for it.
    /// </summary>
    private static void TheMoon(Site site)
    {
        // Everything round the moon is placed from heart, except the foot of the cradle and the
        // mound, which have places of their own and must be moved by hand if heart moves.
        var shape = site.Brush;
        Vector3 heart = new(0, 1.85f, 0.4f);
        shape.Shaded(
            () => shape.Ball(heart, new(1.5f), 22, 14),
            (point, _) =>
            {
                // Only the direction from the centre counts, so the pattern does not depend on the
                // radius of the ball.
                var way = Vector3.Normalize(point - heart);
                // Folds three axes into two for the flat noise. Taking Z into both keeps the front
                // and back from showing the same pattern, which X and Y alone would give.
                float sea = Noise(new Vector2(way.X + way.Z, way.Y - way.Z) * 2, 1.1f, 21);
                // The narrow ramp from 0.46 to 0.56 gives the dark patches fairly crisp edges.
                return Blend(Paint.Glowing(0x9CA4C8, 0.14f), Paint.Glowing(0x545C90, 0.06f), Ramp(0.46f, 0.56f, sea));
            }
        );
        // The bow has a radius of 2.15 round a ball of 1.5, so 0.65 stays open between them. It
        // covers 170 degrees, a little less than half the circle.
        shape.With(Gold).Bow(heart, 2.15f, 2.15f, 0.13f, 95, 265, 16);
        // The foot ends at 0.4, and the underside of the moon is at 1.85 - 1.5 = 0.35, so the two
        // touch.
        shape.With(Gold * 0.9f).Lathe(new(0, -0.1f, 0.4f), 10, (1.2f, 0), (0.9f, 0.2f), (0.25f, 0.35f), (0.2f, 0.5f));
        foreach (int side in BothSides)
        {
            // Each of these trees brings a lamp of its own, besides the two lamps below.
            site.At(new(side * 3.9f, 0, 0.3f), side * 30, () => LanternTree(site, 0.95f));
            shape
                .With(Gold)
                .Upright(heart + new Vector3(side * 2.2f, -0.15f, 0), () => shape.Star(default, 8, 0.5f, 0.17f));
        }

        shape.With(0x7C88B4).Ball(new(0, -0.15f, 0.6f), new(4.8f, 0.4f, 1.7f), 16, 3, lowest: 0);
        // Light and halo are split between two lamps: this one in front lights the scene without a
        // halo, and the next, behind the moon, has no range or intensity and gives only the halo.
        site.Lamp(heart + new Vector3(0, -0.2f, -2.4f), 0xC8D4FF, 9, 0.45f, halo: 0);
        site.Lamp(heart + new Vector3(0, 0, 2), 0xC8D4FF, 0, 0, halo: 2.4f);
        site.Fit("glitter", heart);
    }

    private static void Coins(Site site)
    {
        // Three differing heaps are made once and reused, which is much less to build than every
        // heap afresh.
        var coins = site.Props("coins", 3, () =>
        {
            for (int coin = 0; coin < 9; coin++)
            {
                // Turning 137.5 degrees for each coin and growing with the square root spreads
                // them evenly round the first, which stays in the centre. The roll loosens this:
                // the ninth lands between about 0.36 and 0.91 out.
                var spot = Polar(coin * 137.5f, 0.16f * MathF.Sqrt(coin) * site.Roll(0.8f, 2)).Lifted(0);
                site.Brush.With(Gold * site.Roll(0.8f, 1.2f)).Lathe(spot, 7, (0.12f, 0), (0.11f, 0.035f), (0, 0.035f));
            }
        });
        foreach (
            var spot in site.Scatter(70, 5.5f, 20, 0.5f, spot =>
                MathF.Abs(spot.X) < Side - 1
                && spot.Y is > Front and < Back
                && Noise(spot, 5, 33) + Ramp(2, 16, spot.Y) * 0.25f + Ramp(6, 12, MathF.Abs(spot.X)) * 0.2f > 0.6f
            )
        )
        {
            site.Hang(site.Pick(coins), spot.Lifted(0.02f), site.Roll(0.9f, 1.4f));
        }
    }

    /// <summary>The last of the old wyrms still sits on what he gathered. Kings have used him as a throne.</summary>
    private static void WyrmsSkull(Site site)
    {
        // The skull rests on three hoards. It is built in coordinates of its own, with the snout
        // towards negative Z, and is then tilted, turned and enlarged as a whole.
        var shape = site.Brush;
        Paint bone = Ivory * 0.72f,
            ember = Paint.Glowing(0xFF7018, 0.8f);
        site.Hoard(new(-2.9f, -0.1f, 0.2f), 1.7f);
        site.Hoard(new(2.9f, -0.1f, 0.3f), 1.8f);
        site.Hoard(new(0, -0.1f, 1.4f), 1.9f);
        // The factor of 1.2 applies to all measures inside the block, the offset of the parts
        // included.
        shape.Placed(new(0, 1.35f, 0.6f), Turns.Euler(12, 10), 1.2f, () =>
        {
            // One tube from the back of the head to the snout, widest at the second section and
            // narrowing from 1.2 to 0.24.
            shape
                .With(bone)
                .Tube(
                    [
                        new(new(0, 0.35f, 1.2f), 0.9f, 0.5f, 0.5f),
                        new(new(0, 0.45f, 0.3f), 1.2f, 0.7f, 0.6f),
                        new(new(0, 0.25f, -0.8f), 0.64f, 0.45f, 0.4f),
                        new(new(0, 0, -2), 0.4f, 0.28f, 0.3f),
                        new(new(0, -0.1f, -2.6f), 0.24f, 0.2f, 0.2f),
                    ],
                    12,
                    Vector3.UnitY
                );
            // What is built in here appears on both sides, so it is written for positive X only.
            shape.Mirrored(() =>
            {
                shape
                    .With(0x1C1014)
                    .Ball(new(0.72f, 0.68f, -0.15f), new(0.42f, 0.26f, 0.44f), 9, 4, Turns.Euler(12, -20, 34));
                // The ember has the same turn as the dark socket but is smaller and sits a little
                // further out, up and forward, so that it shows against it.
                shape
                    .With(ember)
                    .Ball(new(0.8f, 0.86f, -0.3f), new(0.24f, 0.12f, 0.26f), 7, 3, Turns.Euler(12, -20, 34));
                shape.With(0x3C2820).Ball(new(0.17f, 0.26f, -2.25f), new(0.05f, 0.05f, 0.16f), 6, 3);
                shape
                    .With(bone * 1.1f)
                    .Spike(new(0.2f, 0.78f, -0.85f), new(0.7f, 1.1f, -0.5f), new(1.5f, 1.35f, 0.35f), 0.26f, 0.2f);
                // Half of the lower jaw. It closes in from 0.75 to 0.12 at the chin, where it
                // nearly meets its mirror image.
                shape
                    .With(bone * 0.85f)
                    .Tube(
                        [
                            new(new(0.75f, -0.35f, 0.5f), 0.22f),
                            new(new(0.5f, -0.75f, -1), 0.2f),
                            new(new(0.12f, -0.7f, -2.3f), 0.14f),
                        ],
                        6
                    );
                // The great horn sweeps outwards to about 3.4 and then bends forward, darkening
                // towards the tip.
                shape
                    .With(bone * 0.95f)
                    .Spike(
                        new(0.8f, 0.8f, 0.8f),
                        new(3.4f, 1.3f, 1.1f),
                        new(3.3f, 0.9f, -1.5f),
                        0.4f,
                        0.38f,
                        tipPaint: 0x6C4838,
                        steps: 9,
                        sides: 8
                    );
                // No paint is set, so this lesser horn takes that of the great one.
                shape.Spike(
                    new(1, 0.3f, 0.7f),
                    new(2, 0.2f, 0.9f),
                    new(2.5f, 0, -0.2f),
                    0.24f,
                    0.22f,
                    tipPaint: 0x6C4838,
                    steps: 6
                );
                foreach (float z in Steps(-2.2f, -0.5f, 7))
                {
                    // Brings the row of teeth in along the narrowing snout: 0.7 from the middle at
                    // the back, about 0.5 at the front.
                    float x = 0.76f + z * 0.12f;
                    shape
                        .With(bone * 1.1f)
                        .Spike(new(x, -0.1f, z), new(x + 0.1f, -0.4f, z), new(x, -0.75f, z), 0.11f, 0.1f, steps: 2);
                }
            });
            // The crest stands on the middle line and so comes after the mirrored part; inside it,
            // each spike would be built twice in the same place.
            foreach (float z in Steps(-1.2f, 1, 5))
            {
                // Follows the slope of the skull, from about 0.46 at the front spike to 0.72 at
                // the rear one.
                float height = 0.6f + z * 0.12f;
                shape
                    .With(bone * 0.9f)
                    .Spike(
                        new(0, height, z),
                        new(0, height + 0.4f, z + 0.1f),
                        new(0, height + 0.7f, z + 0.4f),
                        0.14f,
                        0.16f
                    );
            }
        });
        // Lamp and sparks are placed outside the tilted block, so they use the site's own measures
        // and do not follow when the skull is moved.
        site.Lamp(new(0, 2, -2.2f), 0xFFA850, 8, 0.55f, halo: 0);
        site.Fit("sparks", new(0, 1.4f, -0.6f));
    }
}
