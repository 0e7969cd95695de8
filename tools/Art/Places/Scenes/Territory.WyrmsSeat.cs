/*
 * Describes the wyrm's keep, with ribs in the moat, scattered coins and a great skull on heaps of
 * gold as its landmark. BuildWyrmsSeat passes the theme and its callbacks to the shared Build
 * method. AddWyrmSkull assembles the skull in a frame of its own from small helpers whose
 * coordinates are all set against the cranium. Parts on the middle line are built once, while
 * parts to one side are built inside a mirrored block that supplies the other half.
 */
using Orvane.Art.Landmarks;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Territory
{
    /// <summary>
    /// The floor blends two browns at random for each scale and lays green over them in patches set
    /// by noise. The green starts at noise 0.5, reaches a share of 0.4 at 0.56 and stops at 0.8
    /// from 0.62 up, so the brown still shows through.
    /// </summary>
    public static Site BuildWyrmsSeat() =>
        Build(
            new(
                "keep_6",
                "crown",
                Wyrm,
                Roof: 0x1C6458,
                new(Dark: 0x6C4438, Light: 0xA87858),
                new(Dark: 0x2C4C48, Light: 0x4C8478),
                Peaks: 0x7C3C40
            )
            {
                Floor = new(
                    ReptileScales,
                    (site, spot) =>
                        Blend(0x6C5044, 0x8A6C5C, site.RandomFloat())
                            .MixedWith(0x305C54, SmoothStep(0.5f, 0.62f, Noise(spot, size: 5, seed: 15)) * 0.8f),
                    _ => 0x30242A
                )
                {
                    AddDecoration = AddCoins,
                },
                AddLandmark = AddWyrmSkull,
                AddMoatDecoration = AddRibsInMoat,
                AddSupplies = site => site.AddCoinHeap(Vector3.Zero, radius: 0.75f),
                AddTree = site => site.AddDeadTree(bark: 0x4C3430, tips: 0x8C5C48),
            }
        );

    private static void AddRibsInMoat(Site site)
    {
        // Six ribs across 8 units stand at -4, -2.4, -0.8, 0.8, 2.4 and 4, so none is on the
        // middle line. Each starts below ground, bulges outwards and then bends in and forwards:
        // for x = 4 the points are at 4, 4.2 and 3.6.
        foreach (float x in EvenlySpaced(first: -4, last: 4, count: 6))
        {
            site.Shape.With(Ivory)
                .Spike(
                    new(x, -0.6f, 0.8f),
                    new(x * 1.05f, 3.6f, 1.4f),
                    new(x * 0.9f, 5, -1.9f),
                    width: 0.42f,
                    thickness: 0.36f,
                    Vector3.UnitX,
                    steps: 8,
                    sides: 7
                );
        }
    }

    private static void AddCoins(Site site)
    {
        // Three versions of a coin scatter are built once and then reused, so the random values
        // inside vary the versions and not each placed copy.
        var coins = site.CreateProps("coins", count: 3, () =>
        {
            for (int coin = 0; coin < 9; coin++)
            {
                // Turning by 137.5 degrees for each coin and growing the distance with the square
                // root spreads coins evenly without visible rows. The first coin lies at the
                // centre because its root is 0. The last, at 0.45 before the random factor, ends
                // between about 0.36 and 0.9.
                var spot = Polar(coin * 137.5f, 0.16f * MathF.Sqrt(coin) * site.RandomFloat(0.8f, 2)).AtHeight(0);
                site.Shape.With(Gold * site.RandomFloat(0.8f, 1.2f))
                    .Lathe(spot, sides: 7, (0.12f, 0), (0.11f, 0.035f), (0, 0.035f));
            }
        });
        // Adds up to 0.25 towards the back and up to 0.2 towards the sides, so coins gather there.
        // On the middle line the noise has to exceed 0.6 near the front but only 0.475 at a Y of 9
        // and 0.35 from 16 on.
        var coinSpots = site.RandomSpots(count: 70, nearest: 5.5f, furthest: 20, room: 0.5f, spot =>
            MathF.Abs(spot.X) < HalfWidth - 1
            && spot.Y is > FrontZ and < BackZ
            && Noise(spot, size: 5, seed: 33)
                + SmoothStep(2, 16, spot.Y) * 0.25f
                + SmoothStep(6, 12, MathF.Abs(spot.X)) * 0.2f
                > 0.6f
        );
        foreach (var spot in coinSpots)
            site.PlaceProp(site.PickRandom(coins), spot.AtHeight(0.02f), scale: site.RandomFloat(0.9f, 1.4f));
    }

    private static void AddWyrmSkull(Site site)
    {
        var shape = site.Shape;
        // The common base colour. Each helper multiplies it by its own factor, so changing it here
        // shifts all the bone together.
        Paint bone = Ivory * 0.72f;

        site.AddCoinHeap(new(-2.9f, -0.1f, 0.2f), radius: 1.7f);
        site.AddCoinHeap(new(2.9f, -0.1f, 0.3f), radius: 1.8f);
        site.AddCoinHeap(new(0, -0.1f, 1.4f), radius: 1.9f);
        // Turns, tilts and enlarges the finished skull as a whole. The heaps, lamp and ambience
        // stay outside this frame, so their positions are in the landmark's own units.
        shape.AddPlaced(new(0, 1.35f, 0.6f), Turns.Euler(pitch: 12, yaw: 10), scale: 1.2f, () =>
        {
            AddWyrmCranium(site, bone);
            // Parts in this block are modelled at positive X, and the mirror adds their twins. The
            // cranium and crest sit at X = 0 and stay outside, since mirroring would build them
            // twice in the same place.
            shape.AddMirrored(() =>
            {
                AddWyrmEye(site);
                AddWyrmJaw(site, bone);
                AddWyrmHorns(site, bone);
                AddWyrmTeeth(site, bone);
            });
            AddWyrmCrest(site, bone);
        });
        site.AddLamp(new(0, 2, -2.2f), colour: 0xFFA850, range: 8, intensity: 0.55f, halo: 0);
        site.AddAmbience("sparks", new(0, 1.4f, -0.6f));
    }

    /// <summary>
    /// Lofts one tube through five rings from the back of the head to the snout tip at z = -2.6. It
    /// is widest, 1.2, at the second ring. The eye, horns, teeth and crest use fixed positions
    /// chosen for this outline, so reshaping it means moving them as well.
    /// </summary>
    private static void AddWyrmCranium(Site site, Paint bone)
    {
        var shape = site.Shape;
        shape
            .With(bone)
            .Tube(
                [
                    new(new(0, 0.35f, 1.2f), Side: 0.9f, Front: 0.5f, Back: 0.5f),
                    new(new(0, 0.45f, 0.3f), Side: 1.2f, Front: 0.7f, Back: 0.6f),
                    new(new(0, 0.25f, -0.8f), Side: 0.64f, Front: 0.45f, Back: 0.4f),
                    new(new(0, 0, -2), Side: 0.4f, Front: 0.28f, Back: 0.3f),
                    new(new(0, -0.1f, -2.6f), Side: 0.24f, Front: 0.2f, Back: 0.2f),
                ],
                sides: 12,
                Vector3.UnitY
            );
    }

    private static void AddWyrmEye(Site site)
    {
        var shape = site.Shape;
        Paint ember = Paint.Glowing(0xFF7018, glow: 0.8f);
        shape
            .With(0x1C1014)
            .Ball(
                new(0.72f, 0.68f, -0.15f),
                new(0.42f, 0.26f, 0.44f),
                sides: 9,
                bands: 4,
                Turns.Euler(pitch: 12, yaw: -20, roll: 34)
            );
        // Smaller than the dark ball and set higher and further forward, so that it breaks through
        // the surface and is seen. Both use the same turn, which keeps the glow in line with its
        // socket.
        shape
            .With(ember)
            .Ball(
                new(0.8f, 0.86f, -0.3f),
                new(0.24f, 0.12f, 0.26f),
                sides: 7,
                bands: 3,
                Turns.Euler(pitch: 12, yaw: -20, roll: 34)
            );
        shape.With(0x3C2820).Ball(new(0.17f, 0.26f, -2.25f), new(0.05f, 0.05f, 0.16f), sides: 6, bands: 3);
    }

    private static void AddWyrmJaw(Site site, Paint bone)
    {
        var shape = site.Shape;
        // This spike passes above the eye and sweeps outwards and back, so it forms a brow ridge
        // and is not part of the lower jaw.
        shape
            .With(bone * 1.1f)
            .Spike(
                new(0.2f, 0.78f, -0.85f),
                new(0.7f, 1.1f, -0.5f),
                new(1.5f, 1.35f, 0.35f),
                width: 0.26f,
                thickness: 0.2f
            );
        // The lower jaw narrows from the hinge to the chin. At the chin its centre is 0.12 from
        // the middle with a radius of 0.14, so it crosses the mirror line and the two halves join.
        shape
            .With(bone * 0.85f)
            .Tube(
                [
                    new(new(0.75f, -0.35f, 0.5f), radius: 0.22f),
                    new(new(0.5f, -0.75f, -1), radius: 0.2f),
                    new(new(0.12f, -0.7f, -2.3f), radius: 0.14f),
                ],
                sides: 6
            );
    }

    private static void AddWyrmHorns(Site site, Paint bone)
    {
        var shape = site.Shape;
        shape
            .With(bone * 0.95f)
            .Spike(
                new(0.8f, 0.8f, 0.8f),
                new(3.4f, 1.3f, 1.1f),
                new(3.3f, 0.9f, -1.5f),
                width: 0.4f,
                thickness: 0.38f,
                tipPaint: 0x6C4838,
                steps: 9,
                sides: 8
            );
        // Sets no paint, so it keeps the bone shade chosen for the large horn. A paint change put
        // between the two would colour this horn too.
        shape.Spike(
            new(1, 0.3f, 0.7f),
            new(2, 0.2f, 0.9f),
            new(2.5f, 0, -0.2f),
            width: 0.24f,
            thickness: 0.22f,
            tipPaint: 0x6C4838,
            steps: 6
        );
    }

    private static void AddWyrmTeeth(Site site, Paint bone)
    {
        var shape = site.Shape;
        foreach (float z in EvenlySpaced(first: -2.2f, last: -0.5f, count: 7))
        {
            // Moves the teeth inwards as the snout narrows: 0.7 from the middle at z = -0.5 but
            // about 0.5 at z = -2.2.
            float x = 0.76f + z * 0.12f;
            shape
                .With(bone * 1.1f)
                .Spike(
                    new(x, -0.1f, z),
                    new(x + 0.1f, -0.4f, z),
                    new(x, -0.75f, z),
                    width: 0.11f,
                    thickness: 0.1f,
                    steps: 2
                );
        }
    }

    private static void AddWyrmCrest(Site site, Paint bone)
    {
        var shape = site.Shape;
        foreach (float z in EvenlySpaced(first: -1.2f, last: 1, count: 5))
        {
            // Raises the roots towards the back of the head, from about 0.46 at z = -1.2 to 0.72
            // at z = 1. Each spike also leans back, its tip 0.4 behind its root.
            float height = 0.6f + z * 0.12f;
            shape
                .With(bone * 0.9f)
                .Spike(
                    new(0, height, z),
                    new(0, height + 0.4f, z + 0.1f),
                    new(0, height + 0.7f, z + 0.4f),
                    width: 0.14f,
                    thickness: 0.16f
                );
        }
    }
}
