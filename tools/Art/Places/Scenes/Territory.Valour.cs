/*
 * Describes three keep scenes, a meadow, a snowfield and a hot crater, with the decorations that
 * belong to them. Each Build method passes a theme to the shared Build method, whose floor
 * functions choose slab and ground colours spot by spot. The same noise or heat function often
 * steers several things at once, so that grass grows where slabs are missing and wide gaps appear
 * where the ground glows. Scattered items are built once as props and then placed many times on
 * random spots that pass a filter.
 */
using Orvane.Art.Landmarks;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Territory
{
    /// <summary>
    /// Shared by the snowy floor, the drifts and the supplies, so that they blend into one another.
    /// </summary>
    private static readonly Paint Snow = 0x9CB8E4;
    /// <summary>
    /// Mixed into the crater's slabs, its ground and the feet of its columns. How much is used
    /// comes from HeatAt on the floor and from height on the columns.
    /// </summary>
    private static readonly Paint Heat = Paint.Glowing(0xD8380C, glow: 0.4f);

    /// <summary>
    /// The floor is chosen by distance from the centre line: cloth-coloured slabs up to 2.2, a
    /// gold-tinted border up to 3.4, then plain stone. Beyond the border a slab is laid only in
    /// front of FrontZ, within 6.6 of the centre or where noise exceeds 0.6. Elsewhere null leaves
    /// the slab out and the green ground shows. LawnSpots uses the same noise size and seed to find
    /// these bare places, so change both together.
    /// </summary>
    public static Site BuildField() =>
        Build(
            new(
                "keep_1",
                "swords",
                Palette.Fields,
                Houses.BlueRoof,
                new(Dark: 0x4C7034, Light: 0x8CA048),
                new(Dark: 0x1E5468, Light: 0x3C8C98),
                Peaks: 0x8898BC
            )
            {
                Floor = new(
                    LongSlabs,
                    (site, spot) =>
                        MathF.Abs(spot.X) switch
                        {
                            < 2.2f => site.RandomStonePaint().MixedWith(site.Palette.Cloth, 0.55f) * 0.8f,
                            < 3.4f => site.RandomStonePaint().MixedWith(Gold, 0.2f) * 0.8f,
                            _ => spot.Y < FrontZ || spot.Length() < 6.6f || Noise(spot, size: 3, seed: 9) > 0.6f
                                ? site.RandomStonePaint() * 0.88f
                                : null,
                        },
                    spot => spot.Y < FrontZ ? 0x54504C : Blend(0x365628, 0x587238, Noise(spot, size: 2.6f, seed: 5))
                )
                {
                    AddDecoration = AddMeadow,
                },
                AddLandmark = AddGiantsSword,
                AddMoatDecoration = AddSwordInRock,
                AddSupplies = AddBarrelAndCrate,
                AddTree = site => site.AddTree(site.PickRandom(Plants.Green, Plants.Orange)),
            }
        );

    private static void AddSwordInRock(Site site)
    {
        // The rock is sunk by 0.6 to bury its underside. The sword is placed separately with its
        // own scale and a slight tilt, so resizing the rock does not move it and the two have to
        // be matched again.
        site.BuildAt(Up(-0.6f), bearing: 0, () => site.AddRock(1.3f), scale: 1.7f);
        site.Shape.AddPlaced(Up(0.6f), Turns.Euler(pitch: -10, yaw: 0, roll: 14), scale: 2.1f, () =>
            site.AddSword(0xA0A4AC, Gold)
        );
    }

    private static void AddBarrelAndCrate(Site site)
    {
        site.AddBarrel(new(-0.5f, 0, 0));
        site.AddCrate(new(0.5f, 0, 0), bearing: 8, size: 0.9f);
    }

    public static Site BuildSnows() =>
        Build(
            new(
                "keep_2",
                "snowflake",
                Palette.Ice,
                Roof: 0x8E2C34,
                new(Dark: 0x84A4D8, Light: 0xB0C8F0),
                new(Dark: 0x40628C, Light: 0x7CA4D0),
                Peaks: 0xD8E4F4
            )
            {
                Floor = new(
                    Diamonds,
                    (site, spot) =>
                    {
                        // Ice comes first and overrides snow and stone. With noise between 0 and 1
                        // its edge wanders between 7 and 12 from the centre, and 12 is also the
                        // limit in the last floor function below.
                        if (spot.Length() < 7 + Noise(spot, size: 4, seed: 12) * 5)
                            return Blend(0x3C648C, 0x7CA8D0, site.RandomFloat()) with { Gloss = 0.7f, Metal = 0.12f };
                        // The ramp is 0 up to 1 from the centre line, so no snow gathers there. At
                        // 4 from the line it is 0.5, and noise of 0.8 gives a drift of 0.4.
                        float drift = Noise(spot, size: 4, seed: 9) * SmoothStep(1, 7, MathF.Abs(spot.X));
                        // Above 0.5 the slab is left out and the snowy ground shows. Between 0.25
                        // and 0.5 snow is mixed in gradually, up to a share of 0.6, which softens
                        // the edge: a drift of 0.4 gives about 0.39.
                        return drift > 0.5f
                            ? null
                            : (site.RandomStonePaint() * 0.8f).MixedWith(Snow, SmoothStep(0.25f, 0.5f, drift) * 0.6f);
                    },
                    spot => Blend(0x84A4D8, Snow, Noise(spot, size: 2, seed: 10)),
                    spot => spot.Length() < 12 ? 0xB8D8FC : 0x40506C
                )
                {
                    AddDecoration = AddSnowdrifts,
                },
                AddLandmark = AddGiantsHelmet,
                AddMoatDecoration = site =>
                    site.BuildAt(
                        Up(-0.4f),
                        bearing: 0,
                        () => site.AddCrystals(0x143C68, Paint.Glowing(0x48C4C4, glow: 0.2f)),
                        scale: 1.7f
                    ),
                AddSupplies = AddSnowAndCrystals,
                AddTree = site => site.AddPine(dark: 0x173E44, light: 0x2F6A62, site.Palette.Cover),
            }
        );

    private static void AddSnowAndCrystals(Site site)
    {
        site.Shape.With(Snow).Ball(Vector3.Zero, new(1.3f, 0.42f, 0.7f), sides: 9, bands: 3, lowest: 0);
        site.BuildAt(
            new(0.4f, 0, 0),
            bearing: 0,
            () => site.AddCrystals(root: 0x143C68, Paint.Glowing(0x48C4C4, glow: 0.2f), count: 4),
            scale: 0.5f
        );
    }

    /// <summary>
    /// Keeps the Ember palette except for its two stone colours. One function, HeatAt, drives the
    /// slab tint, the ground colours and the gap width, so cracks glow and widen in the same
    /// places.
    /// </summary>
    public static Site BuildCrater() =>
        Build(
            new(
                "keep_3",
                "flame",
                Palette.Ember with
                {
                    Stone = 0x686274,
                    OtherStone = 0x504C5E,
                },
                Roof: 0x6E1C22,
                new(Dark: 0x34303E, Light: 0x58505E),
                new(Paint.Glowing(0x701408, glow: 0.3f), Paint.Glowing(0xFF5410, glow: 0.6f)),
                Peaks: 0x58406C
            )
            {
                Floor = new(
                    ground => Flagstones(ground, size: 1.7f),
                    (site, spot) => (site.RandomStonePaint() * 0.8f).MixedWith(0x742C28, 0.35f * HeatAt(spot)),
                    spot => ((Paint)0x2C2430).MixedWith(Heat, HeatAt(spot)),
                    spot => ((Paint)0x241C28).MixedWith(Heat, HeatAt(spot))
                )
                {
                    // Gaps grow from 0.03 on cold ground to 0.17 at full heat.
                    GapWidthAt = spot => 0.03f + 0.14f * HeatAt(spot),
                },
                AddLandmark = AddGiantsShield,
                AddMoatDecoration = AddHotColumns,
                AddSupplies = AddRockAndCrystals,
                AddTree = site => site.AddDeadTree(bark: 0x2C2430, tips: 0x5A3430),
            }
        );

    /// <summary>
    /// Builds a cluster of six-sided columns, tallest in the middle, with glowing feet. The
    /// ambience is added once for the cluster and not for each column.
    /// </summary>
    private static void AddHotColumns(Site site)
    {
        (float X, float Z, float Height)[] columns =
        [
            (0, 0, 2.6f),
            (-0.9f, 0.3f, 1.9f),
            (0.9f, 0.2f, 1.6f),
            (-0.4f, -0.8f, 1.2f),
            (0.5f, -0.7f, 0.8f),
        ];
        foreach (var (x, z, height) in columns)
        {
            // The profile starts 0.8 below ground, bevels the top edge over the last 0.08 and
            // closes at radius 0. The painter then receives the stone colour picked for that
            // column and mixes in heat by height: full at -0.1 and below, half at 0.25, none from
            // 0.6 up. The ramp's limits are given in falling order for this reason.
            site.Shape.BuildPainted(
                () =>
                    site.Shape.BuildFaceted(() =>
                        site
                            .Shape.With(site.RandomStonePaint())
                            .Lathe(
                                new(x, 0, z),
                                sides: 6,
                                (0.52f, -0.8f),
                                (0.52f, height - 0.08f),
                                (0.44f, height),
                                (0, height)
                            )
                    ),
                (point, paint) => paint.MixedWith(Heat, SmoothStep(0.6f, -0.1f, point.Y))
            );
        }

        site.AddAmbience("lava", Vector3.Zero);
    }

    private static void AddRockAndCrystals(Site site)
    {
        site.BuildAt(new(-0.4f, 0, 0), bearing: 20, () => site.AddRock(), scale: 0.55f);
        site.BuildAt(
            new(0.5f, 0, 0),
            bearing: 0,
            () => site.AddCrystals(root: 0x241A34, Paint.Glowing(0xC82C18, glow: 0.3f), count: 4),
            scale: 0.5f
        );
    }

    /// <summary>
    /// Returns heat from 0 to 1 as the stronger of two patterns. The first makes thin veins where
    /// noise passes 0.5: full within 0.015 of it, gone at 0.05. The second makes a wavering ring
    /// whose radius is 8.8 less three times the noise, so 7.3 where noise is 0.5. Taking the
    /// maximum keeps the value within 1 where they cross, which colour mixing and gap width rely
    /// on.
    /// </summary>
    private static float HeatAt(Vector2 spot) =>
        MathF.Max(
            SmoothStep(0.05f, 0.015f, MathF.Abs(Noise(spot, size: 8, seed: 12) - 0.5f)),
            SmoothStep(0.9f, 0.2f, MathF.Abs(spot.Length() + Noise(spot, size: 3, seed: 13) * 3 - 8.8f))
        );

    /// <summary>
    /// Scatters flowers and small tufts first, then wider grass, from two separate draws of spots.
    /// The second draw knows nothing of the first, so grass may grow among the flowers.
    /// </summary>
    private static void AddMeadow(Site site)
    {
        var poppies = site.CreateProps("poppies", count: 2, () =>
            site.AddFlowers(0xB01410, blooms: 8, heart: 0x24080C)
        );
        var tufts = site.CreateProp("tufts", () =>
            site.AddGrass(root: 0x34542C, tip: 0x7C9444, radius: 0.55f, tufts: 12, height: 0.24f)
        );
        foreach (var spot in LawnSpots(site, count: 150, room: 0.45f))
        {
            // Slightly under half of the spots get one of the two poppy versions. Plants are set a
            // little below ground so that their roots do not hover.
            site.PlaceProp(
                site.RandomFloat() < 0.45f ? site.PickRandom(poppies) : tufts,
                spot.AtHeight(-0.01f),
                scale: site.RandomFloat(0.8f, 1.15f)
            );
        }
        var grass = site.CreateProp(
            "grass",
            () => site.AddGrass(root: 0x446434, tip: 0x98A858, radius: 1, tufts: 34, height: 0.28f),
            isDetail: true
        );
        foreach (var spot in LawnSpots(site, count: 90, room: 0.6f))
            site.PlaceProp(grass, spot.AtHeight(-0.02f));
    }

    /// <summary>
    /// Keeps plants off the paving. The limit of 3.9 lies beyond the border at 3.4, the nearest
    /// distance of 6.8 lies beyond the paved circle at 6.6, and noise must be under 0.58 while
    /// slabs need over 0.6. These margins leave room for a plant's own width, so shifting a floor
    /// limit means shifting its partner here.
    /// </summary>
    private static IEnumerable<Vector2> LawnSpots(Site site, int count, float room) =>
        site.RandomSpots(count, nearest: 6.8f, furthest: 20, room, spot =>
            MathF.Abs(spot.X) is > 3.9f and < HalfWidth - 0.7f
            && spot.Y is > FrontZ + 1 and < BackZ - 1
            && Noise(spot, size: 3, seed: 9) < 0.58f
        );

    private static void AddSnowdrifts(Site site)
    {
        AddDrifts(site);

        AddLostWeapons(site);

        AddCracksInIce(site);
    }

    private static void AddDrifts(Site site)
    {
        // The random sizes shape the two versions of the prop and not each placed drift. Further
        // variety comes from the scale given at placing.
        var drift = site.CreateProps("drift", count: 2, () =>
            site
                .Shape.With(Snow)
                .Ball(
                    Vector3.Zero,
                    new(site.RandomFloat(0.9f, 1.5f), 0.17f, site.RandomFloat(0.5f, 0.8f)),
                    sides: 10,
                    bands: 2,
                    lowest: 0
                )
        );
        var driftSpots = site.RandomSpots(count: 40, nearest: 8, furthest: 20, room: 0.8f, spot =>
            MathF.Abs(spot.X) is > 5 and < HalfWidth - 1 && spot.Y is > FrontZ and < BackZ
        );
        foreach (var spot in driftSpots)
            site.PlaceProp(site.PickRandom(drift), spot.AtHeight(-0.03f), scale: site.RandomFloat(0.8f, 1.3f));
    }

    private static void AddLostWeapons(Site site)
    {
        // Builds one sword and one shield to be placed repeatedly. The sword is pitched by 90
        // degrees to lie down and lifted by 0.06 so that it is not buried.
        Prop[] arms =
        [
            site.CreateProp("lost_sword", () =>
                site.Shape.AddPlaced(Up(0.06f), Turns.Euler(pitch: 90), scale: 1.1f, () =>
                    site.AddSword(0x8494B0, Timber)
                )
            ),
            site.CreateProp("lost_shield", () => site.Shape.AddPlaced(Up(0.02f), Turns.Euler(pitch: 5), scale: 1, () =>
                {
                    // The three parts share radii: the timber starts where the iron rim ends, at
                    // 0.42, and the gold boss starts at 0.14, slightly below the timber's inner
                    // edge, so no gap opens between them.
                    site.Shape.With(Iron).Lathe(Vector3.Zero, sides: 14, (0.5f, -0.05f), (0.5f, 0.03f), (0.42f, 0.06f));
                    site.Shape.With(Timber).Lathe(Vector3.Zero, sides: 14, (0.42f, 0.06f), (0.14f, 0.12f));
                    site.Shape.With(Gold).Lathe(Vector3.Zero, sides: 10, (0.14f, 0.1f), (0.1f, 0.17f), (0, 0.18f));
                })),
        ];
        // Keeps the weapons more than 3 from the centre line, which leaves the path through the
        // middle free.
        var armSpots = site.RandomSpots(count: 26, nearest: 6, furthest: 20, room: 1, spot =>
            MathF.Abs(spot.X) is > 3 and < HalfWidth - 2 && spot.Y > FrontZ && spot.Y < 15
        );
        foreach (var spot in armSpots)
            site.PlaceProp(site.PickRandom(arms), spot.AtHeight(0), scale: site.RandomFloat(0.9f, 1.1f));
    }

    private static void AddCracksInIce(Site site)
    {
        // Sets the floor's current paint, which the FlatLine calls below go on using. Without this
        // line the cracks would take whatever paint was set last.
        site.Floor.With(0xD0E8FF);
        foreach (float bearing in EvenBearings(count: 6, first: 14))
        {
            var from = Polar(bearing, 5);
            foreach (var (step, reach) in EvenlySpaced(first: 6, last: 9, count: 4).Index())
            {
                // Each step turns up to 9 degrees either way from the crack's main bearing and not
                // from the last point, so the crack wavers without drifting off course.
                var to = Polar(bearing + site.RandomFloat(-9, 9), reach);
                site.Floor.FlatLine(
                    from.AtHeight(Land.InlayHeight),
                    to.AtHeight(Land.InlayHeight),
                    width: 0.06f - step * 0.01f
                );
                // Adds a short side crack at every joint. Its turn from the main bearing goes 50,
                // 20, -10, -40 over the four steps, so the branches swing from one side to the
                // other.
                site.Floor.FlatLine(
                    to.AtHeight(Land.InlayHeight),
                    (to + Polar(bearing + 50 - step * 30, 0.9f)).AtHeight(Land.InlayHeight),
                    width: 0.04f
                );
                from = to;
            }
        }
    }
}
