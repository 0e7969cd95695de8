/*
 * Builds three landmarks from oversized arms: a sword with its point in the ground, a helmet in
 * snow and a shield split by glowing cracks. AddGiantsSword, AddGiantsHelmet and AddGiantsShield
 * are the entry methods, and the last two hand parts of their work to helpers. The helpers add to
 * the same site.Shape as their caller and must run inside its AddPlaced call, or their parts would
 * be neither moved nor tilted. A shape keeps the last paint given to With, and AddShieldCracks
 * depends on that.
 */
using Orvane.Art.Landmarks;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Territory
{
    private static void AddGiantsSword(Site site)
    {
        Vector3 point = new(3.9f, -0.3f, 0.9f);
        Vector3 hilt = new(-3.6f, 2, -0.5f);
        // Turns.Along uses the direction from point to hilt, while the size comes from the scale,
        // so moving hilt turns the sword but does not lengthen it. The point is 0.3 below the
        // ground, which makes the blade look driven in.
        site.Shape.AddPlaced(point, Turns.Along(hilt - point, new(0.1f, 0.7f, -1)), scale: 4.6f, () =>
            site.AddSword(Steel, Gold)
        );
        site.AddBoulders((75, 3.6f, 0.9f), (100, 4.4f, 0.7f), (-65, 2.2f, 0.8f), (-100, 3.4f, 0.6f));
        (float X, float Z, int Lean)[] swords =
        [
            (-2.2f, -1.5f, 8),
            (-0.6f, -1.7f, -7),
            (1.2f, -1.5f, 5),
            (2.6f, -1.3f, -9),
        ];
        foreach (var (x, z, lean) in swords)
        {
            // The lean is used as the roll and, times three, as the yaw: a lean of 8 also turns
            // the sword by 24 degrees. Leans of alternating sign keep the row uneven.
            site.Shape.AddPlaced(new(x, 0, z), Turns.Euler(pitch: 0, yaw: lean * 3, roll: lean), scale: 0.95f, () =>
                site.AddSword(0x8C8C94, Timber)
            );
        }
        var poppies = site.CreateProp("wreath", () => site.AddFlowers(0xB01410, blooms: 8, heart: 0x24080C));
        // 17 clumps over 9.2 units stand 0.575 apart. The random offset spreads them from 1.1 in
        // front of BackZ to 0.3 beyond it.
        foreach (float x in EvenlySpaced(first: -4.6f, last: 4.6f, count: 17))
        {
            site.PlaceProp(
                poppies,
                new(x, 0, BackZ - 0.6f + site.RandomFloat(-0.5f, 0.9f)),
                scale: site.RandomFloat(1.1f, 1.6f)
            );
        }
    }

    private static void AddGiantsHelmet(Site site)
    {
        var shape = site.Shape;
        // Both helpers run inside one placement, so the dome, eyes and horns tilt together. The
        // snow below is added outside it, so the mound stays level around the tilted edge.
        shape.AddPlaced(new(0, 0.2f, 0.5f), Turns.Euler(pitch: -12, yaw: 8, roll: 6), scale: 1, () =>
        {
            AddHelmet(site);
            AddHelmetEyesAndHorns(site);
        });
        shape.With(Snow).Ball(new(0, -0.1f, 0.4f), new(4.2f, 0.6f, 1.9f), sides: 16, bands: 3, lowest: 0);
        (float X, float Z, float Size)[] crystals =
        [
            (-3.6f, -0.6f, 0.8f),
            (3.7f, -0.5f, 0.95f),
            (2.2f, -1.3f, 0.45f),
            (-2.4f, -1.2f, 0.5f),
        ];
        foreach (var (x, z, size) in crystals)
        {
            // The root is set 0.1 below the ground, so that no gap shows under the crystals.
            site.BuildAt(
                new(x, -0.1f, z),
                bearing: 0,
                () => site.AddCrystals(root: 0x143C68, Paint.Glowing(0x58D8E0, glow: 0.25f), count: 5),
                size
            );
        }
        site.AddLamp(new(0, 1, -2.2f), colour: 0x70F0F0, range: 8, intensity: 0.8f, halo: 0.6f);
        site.AddAmbience("glitter", new(0, 1.5f, -0.5f));
    }

    private static void AddHelmet(Site site)
    {
        var shape = site.Shape;
        Paint steel = new(Paint.Rgb(0x5C7090), Metal: 0.5f, Gloss: 0.5f);
        // The second function repaints what the first has built. Snow starts where height plus
        // noise passes 1.9 and is full at 2.4, so it gathers on the crown, which ends at 0.9 + 2 =
        // 2.9, and on the top of the nose guard.
        shape.BuildPainted(
            () =>
            {
                shape.With(steel).Ball(Up(0.9f), new(1.9f, 2, 2), sides: 16, bands: 7, lowest: -30, squareness: 2.4f);
                shape.With(Gold * 0.85f).Lathe(Up(1.05f), sides: 18, (2.02f, -0.2f), (2.08f, 0), (2, 0.26f));
                shape
                    .With(steel * 1.2f)
                    .BevelledBox(new(0, 1.5f, -1.85f), new(0.36f, 2.2f, 0.5f), Turns.Euler(pitch: 16), bevel: 0.1f);
            },
            (point, paint) =>
                paint.MixedWith(
                    Snow,
                    SmoothStep(1.9f, 2.4f, point.Y + Noise(point.XZ() * 2, size: 1.5f, seed: 6) * 0.8f)
                )
        );
    }

    private static void AddHelmetEyesAndHorns(Site site)
    {
        var shape = site.Shape;
        Paint ice = Paint.Glowing(0x58E0E0, glow: 0.8f);
        // AddMirrored repeats the parts on the other side, so eye and horn are given for positive
        // x alone.
        shape.AddMirrored(() =>
        {
            shape
                .With(0x0C1420)
                .Ball(
                    new(0.78f, 0.62f, -1.68f),
                    new(0.62f, 0.24f, 0.24f),
                    sides: 8,
                    bands: 4,
                    Turns.Euler(pitch: 0, yaw: -22, roll: 8)
                );
            // The glow has the same turn as the dark socket behind it. It reaches 1.9 + 0.08 =
            // 1.98 forward against 1.92 for the socket, or it would be buried.
            shape
                .With(ice)
                .Ball(
                    new(0.74f, 0.62f, -1.9f),
                    new(0.3f, 0.1f, 0.08f),
                    sides: 7,
                    bands: 3,
                    Turns.Euler(pitch: 0, yaw: -22, roll: 8)
                );
            // The horn starts at 1.8, inside the dome's half width of 1.9, so its root is hidden.
            // The second point bends it and the third is the tip.
            shape
                .With(Ivory)
                .Spike(
                    new(1.8f, 1.3f, 0),
                    new(4, 1.2f, -0.2f),
                    new(3.7f, 3.1f, -0.8f),
                    width: 0.5f,
                    thickness: 0.5f,
                    tipPaint: 0x8C9CB8,
                    steps: 8,
                    sides: 8
                );
        });
    }

    private static void AddGiantsShield(Site site)
    {
        var shape = site.Shape;
        Paint iron = new(Paint.Rgb(0x5C4C5C), Metal: 0.5f, Gloss: 0.45f);
        Paint molten = Paint.Glowing(0xF05010, glow: 0.7f);
        // The shield is modelled lying flat with its face up, and BuildUpright then sets it on
        // edge. Heights in the inner function are therefore distances out of the face. The outer
        // placement leans the finished shield.
        shape.AddPlaced(new(0, 1.5f, 0.9f), Turns.Euler(pitch: 32, yaw: 0, roll: 5), scale: 1, () =>
            shape.BuildUpright(Vector3.Zero, () =>
            {
                shape
                    .With(Gold * 0.8f)
                    .Lathe(Vector3.Zero, sides: 26, (2.75f, -0.2f), (2.85f, 0), (2.75f, 0.2f), (2.4f, 0.2f));
                shape.With(iron).Lathe(Vector3.Zero, sides: 26, (2.4f, 0.12f), (1.5f, 0.36f));
                shape.With(0x6E1C22).Lathe(Vector3.Zero, sides: 26, (1.5f, 0.38f), (0.7f, 0.52f));
                shape.With(Gold).Ball(Up(0.5f), new(0.72f, 0.4f, 0.72f), sides: 12, bands: 4, lowest: 0);
                foreach (float bearing in EvenBearings(count: 12, first: 15))
                {
                    shape
                        .With(Gold)
                        .Ball(
                            Polar(bearing, 2.08f).AtHeight(0.24f),
                            new(0.13f, 0.1f, 0.13f),
                            sides: 6,
                            bands: 2,
                            lowest: 0
                        );
                }
                // AddShieldCracks sets no paint of its own, so this has to be the last With before
                // the call.
                shape.With(molten);
                AddShieldCracks(site);
            })
        );
        // The molten pool is added after the placement has ended, so it lies level. Its top is at
        // -0.05 + 0.16 = 0.11.
        shape.With(molten).Ball(new(0, -0.05f, -1.1f), new(2.9f, 0.16f, 0.75f), sides: 18, bands: 2, lowest: 0);
        site.AddBoulders((-95, 3.6f, 0.9f), (95, 3.7f, 1), (-120, 3, 0.6f), (125, 3.1f, 0.5f));
        site.AddAmbience("lava", new(0, 0.1f, -0.9f));
        site.AddLamp(new(0, 1.4f, -2.2f), colour: 0xFF7830, range: 9, intensity: 1.1f, halo: 0.5f);
    }

    private static void AddShieldCracks(Site site)
    {
        var shape = site.Shape;
        (float From, float Over, float To)[] cracks =
        [
            (20f, 38f, 30f),
            (110, 92, 104),
            (165, 180, 172),
            (238, 222, 236),
            (300, 318, 312),
        ];
        // A crack runs from 0.75, just outside the boss with its radius of 0.72, to 2.4, where the
        // gold rim begins. The middle bearing overshoots the last one, as in 20, 38, 30, which
        // makes the kink. Both rods are 0.09 thick where they meet, so the joint has no step.
        foreach (var (from, middle, to) in cracks)
        {
            // The height falls with the reach to follow the curve of the shield. At 1.5 it is 0.58
            // - 0.2325 = 0.3475, a little below the surface at 0.36 to 0.38, so a rod of radius
            // 0.09 is partly sunk and still stands out.
            Vector3 PointAt(float bearing, float reach) => Polar(bearing, reach).AtHeight(0.58f - reach * 0.155f);
            shape.Rod(
                PointAt(from, reach: 0.75f),
                PointAt(middle, reach: 1.5f),
                radius: 0.06f,
                endRadius: 0.09f,
                sides: 4
            );
            shape.Rod(
                PointAt(middle, reach: 1.5f),
                PointAt(to, reach: 2.4f),
                radius: 0.09f,
                endRadius: 0.13f,
                sides: 4
            );
        }
    }
}
