/*
 * Builds a green arena: a round plaza on a winding road, ringed by ruins, with a pond, a farm,
 * woods and a distant castle. Build makes one Site and passes it through the Add methods, from
 * terrain and water to plants and horizon. Road, pond and plaza exist as distance formulas, not
 * stored shapes, so the ground's height, its colour and the placing of plants agree because they
 * ask the same functions. Changing one of these formulas moves all that depends on it, but the
 * mill and castle sight lines are fixed angles that must be updated by hand.
 */
namespace Orvane.Art.Places;

internal static class Fields
{
    private const float PlazaRadius = 8.6f;
    private const float PondLevel = -0.4f;

    /// <summary>
    /// Lies about 25 from the centre, outside the arena's edge at 16. The search ranges for reeds
    /// are chosen around this distance, so moving the pond means adjusting them.
    /// </summary>
    private static readonly Vector2 PondCentre = new(23.5f, 9);
    /// <summary>
    /// Seen from the centre this is bearing -21.6. WouldHideMillOrCastle keeps trees out of that
    /// direction with fixed numbers, so it must follow if the mill moves.
    /// </summary>
    private static readonly Vector2 MillPosition = new(-17, 43);

    public static Site Build()
    {
        var site = new Site("fields", Palette.Fields, Polygon.Regular(sides: 14, radius: 16), seed: 11)
        {
            TerrainHeight = HeightAt,
        };
        site.AddTerrain(GroundPaintAt);
        AddPond(site);
        AddPaving(site);
        AddRuins(site);
        AddFarm(site);
        AddWoods(site);
        AddMeadow(site);
        // The nearer, lower range at 95 and the taller one at 165 leave room between them for the
        // castle, which stands about 116 away.
        site.AddMountains(distance: 95, height: 15, foot: 0x2C5038, peak: 0x46703E);
        site.AddMountains(distance: 165, height: 50, foot: 0x24385C, peak: 0x8898BC);
        site.BuildInto(site.Horizon, () =>
            site.BuildAt(new(30, 8, 112), bearing: 10, () => site.AddCastle(Houses.BlueRoof), scale: 0.55f)
        );
        return site;
    }

    /// <summary>
    /// Measures sideways along X from the road's middle line, not the shortest distance. The line
    /// is straight at X = 0 for Y from -24 to 16, then eases into a sine bend that is complete at
    /// 34 and -42. At Y = 34 the middle lies near X = -2.9.
    /// </summary>
    private static float DistanceFromRoad(Vector2 spot) =>
        MathF.Abs(spot.X - 3 * MathF.Sin(spot.Y * 0.13f) * SmoothStep(12, 30, MathF.Abs(spot.Y + 4) - 8));

    /// <summary>
    /// The noise pushes the shore in and out, so the pond isn't a plain circle. Anything that must
    /// follow the real bank has to use this and not the distance to PondCentre.
    /// </summary>
    private static float DistanceFromPond(Vector2 spot) =>
        Vector2.Distance(spot, PondCentre) + (Noise(spot, size: 5, seed: 8) - 0.5f) * 3;

    private static float HeightAt(Vector2 spot)
    {
        float away = spot.Length();
        // Three parts add up: rolling hills that begin at 19, a steady rise of 4 between 35 and 90
        // that closes off the view, and a knoll of 2 under the mill.
        float hills =
            (Noise(spot, size: 17, seed: 3) - 0.3f) * 5 * SmoothStep(19, 40, away)
            + 4 * SmoothStep(35, 90, away)
            + 2 * SmoothStep(14, 2, Vector2.Distance(spot, MillPosition));
        // Hills keep 55 percent of their height on the road and all of it 9 away, so the road runs
        // through a shallow dip. The last term sinks the plaza to make room for its stones.
        float land =
            Land.GroundHeight
            + hills * (0.55f + 0.45f * SmoothStep(1, 9, DistanceFromRoad(spot)))
            - Land.PavingDepth * SmoothStep(PlazaRadius + 0.8f, PlazaRadius - 1.5f, away);
        // The two opposite steps add up to 1, so the land fades into level GroundHeight between 13
        // and 6 from the pond. Without this a hill could tilt the shore while the water stays
        // flat. The outer blend then digs the basin down to -1.2.
        return float.Lerp(
            land * SmoothStep(6, 13, DistanceFromPond(spot))
                + Land.GroundHeight * SmoothStep(13, 6, DistanceFromPond(spot)),
            -1.2f,
            SmoothStep(6.6f, 3.2f, DistanceFromPond(spot))
        );
    }

    /// <summary>
    /// Returns 0 for grass and 1 for bare earth. Besides the paint, it decides where rubble,
    /// flowers, tufts, grass and pebbles may go.
    /// </summary>
    private static float ShareOfEarthAt(Vector2 spot)
    {
        // The noise moves only the outer edge of each fade, so the border with the grass is ragged
        // while the middle of the plaza and road stays fully bare.
        float fray = Noise(spot, size: 2.5f, seed: 31) * 2.2f;
        float trodden = MathF.Max(
            SmoothStep(PlazaRadius + 0.6f + fray, PlazaRadius - 0.2f, spot.Length()),
            SmoothStep(1.3f + fray, 0.9f, DistanceFromRoad(spot))
        );
        // The largest share wins rather than the sum, so the result stays within 0 to 1 where road
        // and plaza overlap.
        return MathF.Max(trodden, SmoothStep(6.8f, 5.6f, DistanceFromPond(spot)));
    }

    private static Paint GroundPaintAt(Vector2 spot)
    {
        var grass = Blend(0x4C6C3A, 0x6C8442, SmoothStep(0.35f, 0.65f, Noise(spot, size: 7, seed: 20)))
            .MixedWith(0x3E6040, SmoothStep(0.55f, 0.75f, Noise(spot, size: 2.4f, seed: 23)) * 0.6f);
        grass = grass.MixedWith(0x888448, SmoothStep(0.58f, 0.72f, Noise(spot, size: 13, seed: 27)) * 0.7f);
        // Earth turns dark inside 7.6, beneath the plaza's rings, so the joints between stones
        // look deep.
        var earth = Blend(0x72604A, 0x8C7A5C, Noise(spot, size: 1.6f, seed: 33))
            .MixedWith(0x302820, SmoothStep(7.6f, 6.2f, spot.Length()));
        return grass.MixedWith(earth, ShareOfEarthAt(spot));
    }

    private static void AddPond(Site site)
    {
        // Must be even, since cells / 2 is a whole-number division that centres the sheet. Nine
        // steps of 0.85 reach 7.65 to each side, and the higher bank hides the surplus.
        const int cells = 18;
        site.Liquid.Sheet(cells, cells, (column, row) =>
        {
            var spot = PondCentre + new Vector2(column - cells / 2, row - cells / 2) * 0.85f;
            // Colour follows depth: pale where the bed is at -0.3 or higher, dark blue where it
            // reaches -1.2.
            var water = Blend(0x5C9488, 0x24587C, SmoothStep(PondLevel + 0.1f, -1.2f, HeightAt(spot)))
                .MixedWith(0x5890B0, SmoothStep(0.5f, 0.8f, Noise(spot, size: 1.5f, seed: 9)));
            return site.Liquid.VertexAt(spot.AtHeight(PondLevel), paint: water with { Gloss = 0.9f });
        });
        // Eleven bearings are about 33 degrees apart and the shift is at most 30, so the lily pads
        // stay spread around the pond without an obvious pattern.
        foreach (float bearing in EvenBearings(11))
        {
            var pad = (PondCentre + Polar(bearing + site.RandomFloat(0, 30), site.RandomFloat(2.2f, 4))).AtHeight(
                PondLevel + 0.03f
            );
            site.Liquid.With(0x4C7C3C).Lathe(pad, sides: 8, (site.RandomFloat(0.2f, 0.38f), 0), (0, 0));
            if (site.RandomFloat() < 0.4f)
                site.Liquid.With(0xE8A0B8).FlatStar(pad + Up(0.05f), rays: 6, outer: 0.2f, inner: 0.1f);
        }
    }

    private static void AddPaving(Site site)
    {
        // Rings count from 0, so 1 and 4 are the two narrow dark bands, from 2.1 to 2.6 and from 5
        // to 5.6. Returning null leaves a stone out: the noise must pass 0.62 in ring 6 but only
        // 0.5 in ring 7, so the edge crumbles outward. The green cover also grows with the ring
        // number, from nothing in the middle.
        site.AddPavingRings([2.1f, 2.6f, 3.8f, 5, 5.6f, 6.8f, 7.9f, 9], length: 1.45f, (ring, spot) =>
            ring >= 6 && Noise(spot, size: 2.5f, seed: 40) > 1.34f - ring * 0.12f
                ? null
                : (site.RandomStonePaint() * (ring is 1 or 4 ? 0.66f : 0.84f)).MixedWith(
                    site.Palette.Cover,
                    SmoothStep(0.5f, 0.8f, Noise(spot, size: 3, seed: 41)) * ring * 0.07f
                )
        );
        // Lies 0.006 above the second star, since overlapping faces at the same height would
        // flicker.
        site.Floor.With(0x987A44).FlatStar(Up(Land.InlayHeight + 0.006f), rays: 4, outer: 1.95f, inner: 0.5f);
        site.Floor.With(0x6E7382).FlatStar(Up(Land.InlayHeight), rays: 4, outer: 1.45f, inner: 0.6f, first: 45);
        // Loose stones start at 9.7, just past the last ring at 9.
        foreach (var stone in Land.Flagstones(reach: 22, size: 1.05f).Where(stone => stone.Centre.Length() > 9.7f))
        {
            // Within 0.3 of the road's middle a stone is always laid, beyond 1.9 never by this
            // test, and between them by chance. The second test scatters strays near the plaza: 12
            // percent at 9, 6 percent at 11, none from 13.
            if (
                DistanceFromRoad(stone.Centre) < site.RandomFloat(0.3f, 1.9f)
                || site.RandomFloat() < 0.12f * SmoothStep(13, 9, stone.Centre.Length())
            )
            {
                site.AddPavingStone(stone.Inset(0.04f), site.RandomStonePaint() * 0.82f);
            }
        }
    }

    private static void AddRuins(Site site)
    {
        // Tests on side break the symmetry on purpose: at 36 degrees the left pillar is whole and
        // the right one broken, and at 98 degrees it is the other way round.
        foreach (int side in BothSides)
        {
            site.BuildObstacle(new(side * 2.7f, 15.9f), bearing: 0, () => site.AddPillar(height: 3.1f, radius: 0.62f));
            site.BuildObstacleFacingCentre(bearing: side * 19, distance: 15.5f, () => site.AddBanner());
            site.BuildObstacleFacingCentre(bearing: side * 22, distance: 16.9f, () =>
                site.AddWall(length: 5, height: 3.6f, ruin: 0.5f)
            );
            site.BuildObstacleFacingCentre(bearing: side * 36, distance: 15.8f, () =>
                site.AddPillar(height: side < 0 ? 3.8f : 2.2f, isWhole: side < 0)
            );
            site.BuildObstacleFacingCentre(bearing: side * 47, distance: 15.2f, site.AddLantern);
            site.BuildObstacleFacingCentre(bearing: side * 98, distance: 15.8f, () =>
                site.AddPillar(height: side < 0 ? 1.7f : 3.4f, isWhole: side > 0)
            );
            site.BuildObstacleFacingCentre(bearing: side * 118, distance: 16, () =>
                site.AddWall(length: 5.4f, height: 1.5f, ruin: 0.75f)
            );
        }

        // The pillars stand at 2.7, which is the radius of 2.2 plus half the thickness, so the
        // arch comes down on their middles.
        site.AddArch(new(0, 3.55f, 15.9f), radius: 2.2f, thickness: 1, depth: 1.35f);
        site.Shape.BuildUpright(new(0, 7.7f, 15.9f), () => AddSunDisc(site));
        site.BuildObstacleFacingCentre(bearing: -55, distance: 16.4f, () =>
            site.AddWall(length: 6.3f, height: 2.7f, ruin: 0.7f)
        );
        site.BuildObstacleFacingCentre(bearing: -76, distance: 15.8f, () => site.AddPillar(3.6f));
        site.BuildObstacleFacingCentre(bearing: -87, distance: 15.7f, site.AddCratesAndBarrel);
        site.BuildObstacleFacingCentre(bearing: 58, distance: 15.9f, site.AddFallenPillar);
        site.BuildObstacleFacingCentre(bearing: 84, distance: 16.2f, () =>
            site.AddWall(length: 4.5f, height: 1.8f, ruin: 0.7f)
        );
        var rubble = site.CreateProps("rubble", count: 2, site.AddRubble);
        var rubbleSpots = site.RandomSpots(count: 14, nearest: 15.8f, furthest: 19.5f, room: 0.8f, spot =>
            ShareOfEarthAt(spot) < 0.2f
        );
        foreach (var spot in rubbleSpots)
            site.PlaceObstacle(site.PickRandom(rubble), spot);
    }

    private static void AddSunDisc(Site site)
    {
        // The star and the half ball face one way only, so a second pass rolled by 180 degrees
        // gives the disc its back.
        foreach (float roll in EvenBearings(2))
        {
            site.Shape.AddPlaced(Vector3.Zero, Turns.Euler(pitch: 0, yaw: 0, roll: roll), scale: 1, () =>
            {
                site.Shape.With(Palette.Gold).FlatStar(Up(0.04f), rays: 12, outer: 1.15f, inner: 0.62f);
                site.Shape.With(Paint.Glowing(0xE08C2C, glow: 0.15f))
                    .Ball(Vector3.Zero, new(0.5f, 0.22f, 0.5f), sides: 12, bands: 3, lowest: 0);
            });
        }
    }

    private static void AddFarm(Site site)
    {
        site.BuildObstacle(MillPosition, bearing: -25, site.AddWindmill);
        site.BuildObstacle(MillPosition + new Vector2(-8, 0), bearing: -15, () =>
            site.AddHouse(width: 5.5f, storeys: 1, plaster: 0xD6C8A8, roof: 0xA8482C, showsGable: false)
        );
        site.BuildObstacleFacingCentre(bearing: -138, distance: 17, site.AddCart);
        // The gap between 162 and 198 leaves the road open where it passes at bearing 180.
        foreach (float bearing in (float[])[143, 162, 198])
            site.BuildObstacleFacingCentre(bearing, distance: 16.6f, () => site.AddFence(5));
        // The profile starts 0.4 below the ground so that no gap shows under a stack on a slope.
        var stack = site.CreateProp("haystack", () =>
            site
                .Shape.With(0xA4884A)
                .Lathe(Vector3.Zero, sides: 9, (1, -0.4f), (1.15f, 0.5f), (0.9f, 1.3f), (0.4f, 1.85f), (0, 2.1f))
        );
        // The mill is about 46 from the centre and the search ends at 42, so the stacks land on
        // the side facing the arena.
        var stackSpots = site.RandomSpots(count: 5, nearest: 28, furthest: 42, room: 1.6f, spot =>
            Vector2.Distance(spot, MillPosition) < 15 && DistanceFromRoad(spot) > 5
        );
        foreach (var spot in stackSpots)
            site.PlaceObstacle(stack, spot, scale: site.RandomFloat(0.7f, 1));
    }

    private static void AddWoods(Site site)
    {
        AddTrees(site);
        AddRocks(site);
        AddBushes(site);
    }

    private static void AddTrees(Site site)
    {
        var orange = site.CreateProps("orange_tree", count: 2, () => site.AddTree(Plants.Orange));
        Prop[] others =
        [
            site.CreateProp("golden_tree", () => site.AddTree(Plants.Golden)),
            site.CreateProp("green_tree", () => site.AddTree(Plants.Green)),
        ];
        var pine = site.CreateProp("pine", () => site.AddPine(dark: 0x1F4A3A, light: 0x4F8A50));
        // These six stand at chosen bearings and skip the spot tests used below, so check sight
        // lines by hand when changing them.
        foreach (float bearing in (float[])[-104, -68, -42, 38, 53, 104])
        {
            site.PlaceObstacle(
                site.PickRandom(orange),
                Polar(bearing, site.RandomFloat(19, 20.5f)),
                scale: site.RandomFloat(1, 1.25f)
            );
        }
        var orangeSpots = site.RandomSpots(count: 46, nearest: 21, furthest: 52, room: 2.1f, spot =>
            CanHavePlant(spot, height: 6) && !WouldHideMillOrCastle(spot)
        );
        // Slow noise picks the kind of tree, so orange trees and the others form groves instead of
        // an even mix.
        foreach (var spot in orangeSpots)
        {
            site.PlaceObstacle(
                site.PickRandom(Noise(spot, size: 14, seed: 60) > 0.5f ? orange : others),
                spot,
                scale: site.RandomFloat(0.9f, 1.4f)
            );
        }
        var pineSpots = site.RandomSpots(count: 60, nearest: 30, furthest: 80, room: 1.8f, spot =>
            CanHavePlant(spot, height: 8) && !WouldHideMillOrCastle(spot) && Noise(spot, size: 18, seed: 61) > 0.48f
        );
        foreach (var spot in pineSpots)
            site.PlaceObstacle(pine, spot, scale: site.RandomFloat(1, 1.6f));
    }

    private static void AddRocks(Site site)
    {
        var rocks = site.CreateProps("rock", count: 3, () => site.AddRock(site.RandomFloat(0.6f, 0.95f)));
        var rockSpots = site.RandomSpots(count: 26, nearest: 16.6f, furthest: 40, room: 1.3f, spot =>
            CanHavePlant(spot, height: 1)
        );
        foreach (var spot in rockSpots)
            site.PlaceObstacle(site.PickRandom(rocks), spot, scale: site.RandomFloat(0.5f, 1.3f));

        // Rocks for the pond's edge are placed directly, because CanHavePlant rejects spots this
        // close to the water.
        foreach (float bearing in EvenBearings(13))
        {
            site.PlaceObstacle(
                site.PickRandom(rocks),
                PondCentre + Polar(bearing + site.RandomFloat(0, 20), site.RandomFloat(5.2f, 6.2f)),
                scale: site.RandomFloat(0.3f, 0.8f)
            );
        }
    }

    private static void AddBushes(Site site)
    {
        // The autumn bush is a changed copy of Plants.Golden that borrows the dark shade of
        // Plants.Green, which ties both bushes together.
        Prop[] bushes =
        [
            site.CreateProp("bush", () => site.AddBush(Plants.Green, berries: 0xD8443A)),
            site.CreateProp("autumn_bush", () => site.AddBush(Plants.Golden with { Dark = Plants.Green.Dark })),
        ];
        var bushSpots = site.RandomSpots(count: 36, nearest: 16.4f, furthest: 25, room: 0.7f, spot =>
            CanHavePlant(spot, height: 0.5f)
        );
        foreach (var spot in bushSpots)
            site.PlaceObstacle(site.PickRandom(bushes), spot, scale: site.RandomFloat(0.8f, 1.3f));
    }

    /// <summary>
    /// The height is that of the thing to be placed, from 0.5 for a bush to 8 for a pine, so that
    /// tall ones can be kept from blocking the view of the fight.
    /// </summary>
    private static bool CanHavePlant(Vector2 spot, float height) =>
        DistanceFromRoad(spot) > 3.2f && DistanceFromPond(spot) > 6.5f && !Land.WouldHideFighters(spot, height);

    /// <summary>
    /// The first range surrounds the mill at -21.6 and the second the castle at 15. The pattern is
    /// evaluated before &amp;&amp;, so the distance limit applies to both ranges, and nearer spots
    /// are allowed.
    /// </summary>
    private static bool WouldHideMillOrCastle(Vector2 spot) =>
        BearingOf(spot) is > -30 and < -15 or > 8 and < 25 && spot.Length() > 20;

    private static void AddMeadow(Site site)
    {
        AddFlowers(site);
        AddGrass(site);
        AddReedsAndPebbles(site);
    }

    private static void AddFlowers(Site site)
    {
        Prop[] flowers =
        [
            .. new Paint[] { 0xF0E8D0, 0xE8607C, 0x8C86F0 }.Select(
                (petals, i) => site.CreateProp($"flowers_{i}", () => site.AddFlowers(petals))
            ),
        ];
        var flowerSpots = site.RandomSpots(count: 64, nearest: 10, furthest: 22, room: 0.45f, spot =>
            ShareOfEarthAt(spot) < 0.2f && Noise(spot, size: 4, seed: 70) > 0.5f
        );
        // Noise picks the colour, so neighbours tend to match: 0.5 gives 3 and colour 0, 0.6 gives
        // 4 and colour 1. The 3 must equal the number of flower props.
        foreach (var spot in flowerSpots)
            site.PlaceOnSlope(flowers[(int)(Noise(spot, size: 7, seed: 71) * 7) % 3], spot);
    }

    private static void AddGrass(Site site)
    {
        // Created without isDetail, unlike the denser grass below, so some grass doesn't depend on
        // how detail props are treated.
        var alwaysVisibleTufts = site.CreateProp("tufts", () =>
            site.AddGrass(root: 0x2C4C2C, tip: 0x6C8C40, radius: 0.6f, tufts: 12, height: 0.28f)
        );
        var tuftSpots = site.RandomSpots(count: 80, nearest: 10, furthest: 22, room: 0.7f, spot =>
            ShareOfEarthAt(spot) < 0.5f
        );
        foreach (var spot in tuftSpots)
            site.PlaceOnSlope(alwaysVisibleTufts, spot);

        var grass = site.CreateProps(
            "grass",
            count: 2,
            () => site.AddGrass(root: 0x3C6032, tip: 0x8CA64E, radius: 1.15f, tufts: 40, height: 0.34f),
            isDetail: true
        );
        // Three points 0.7 around the spot are tested because a clump is 1.15 wide in radius and
        // would spill onto the road if only its middle were checked.
        var grassSpots = site.RandomSpots(count: 520, nearest: 10, furthest: 28, room: 0.45f, spot =>
            EvenBearings(3).All(bearing => ShareOfEarthAt(spot + Polar(bearing, 0.7f)) < 0.45f)
        );
        foreach (var spot in grassSpots)
            site.PlaceOnSlope(site.PickRandom(grass), spot, scale: site.RandomFloat(0.8f, 1.15f));
    }

    private static void AddReedsAndPebbles(Site site)
    {
        var reeds = site.CreateProp(
            "reeds",
            () => site.AddGrass(root: 0x3F6A34, tip: 0xA8A848, radius: 0.5f, tufts: 9, height: 1.1f),
            isDetail: true
        );
        // This narrow band follows the uneven shore, just inside the 6.5 limit that keeps other
        // plants away.
        var reedSpots = site.RandomSpots(count: 18, nearest: 17, furthest: 32, room: 0.35f, spot =>
            DistanceFromPond(spot) is > 5 and < 5.9f
        );
        foreach (var spot in reedSpots)
            site.PlaceOnSlope(reeds, spot);

        var pebbles = site.CreateProp("pebbles", site.AddPebbles, isDetail: true);
        // More than half earth is the opposite of the test for tufts, so the two never share a
        // spot.
        var pebbleSpots = site.RandomSpots(count: 24, nearest: 9, furthest: 24, room: 0.8f, spot =>
            ShareOfEarthAt(spot) > 0.5f
        );
        foreach (var spot in pebbleSpots)
            site.PlaceOnSlope(pebbles, spot, scale: 0.8f);
    }
}
