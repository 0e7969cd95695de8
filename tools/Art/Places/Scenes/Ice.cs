/*
 * Builds a frozen lake in snowy country, with a shrine on one side and a camp and a skeleton on
 * others. DistanceFromShore ties it together: the height of the terrain, the choice and tint of
 * the floes, and the spots for pebbles and stalks all follow from it, so changing it moves them
 * together. Build sets up the terrain, fills the lake, places the fixed landmarks by bearing and
 * distance, and then scatters props round them before adding two rows of mountains.
 */
namespace Orvane.Art.Places;

internal static class Ice
{
    private const float ClearIceRadius = 3.5f;

    private static readonly Paint CrystalRoot = Paint.Glowing(0x143C68, glow: 0.04f);

    public static Site Build()
    {
        // The height function is set in the initialiser, so the site has it before any terrain or
        // prop is added.
        var site = new Site("ice", Palette.Ice, Polygon.Regular(sides: 14, radius: 16), seed: 23)
        {
            TerrainHeight = HeightAt,
        };
        site.AddTerrain(GroundPaintAt, cell: 0.95f);
        AddLake(site);
        AddShrine(site);
        site.BuildObstacleFacingCentre(bearing: -58, distance: 18.2f, () => AddWyrmSkeleton(site));
        site.BuildObstacleFacingCentre(bearing: 60, distance: 18, () =>
            site.AddTent(cloth: 0x8A5E3C, stripe: 0xB89C74)
        );
        site.BuildObstacleFacingCentre(bearing: 50, distance: 15.6f, site.AddCampfire);
        site.BuildObstacleFacingCentre(bearing: 71, distance: 16, site.AddCratesAndBarrel);
        AddSurroundings(site);
        site.AddMountains(distance: 70, height: 26, foot: 0x34466C, peak: 0xCAD8EE);
        site.AddMountains(distance: 130, height: 62, foot: 0x5A74A4, peak: 0xD8E4F4);
        return site;
    }

    /// <summary>
    /// Negative on the lake and positive on land. Noise bends the shoreline: where it gives 0.5,
    /// the shore lies at 7 + 3.5 = 10.5 from the centre, so a spot 12 away is 1.5 up the land.
    /// </summary>
    private static float DistanceFromShore(Vector2 spot) => spot.Length() - 7 - Noise(spot, size: 6, seed: 4) * 7;

    private static float HeightAt(Vector2 spot)
    {
        // Drifts depend on the distance from the centre, not from the shore. Low ones swell
        // between 16.5 and 21, large ones between 24 and 55, so the ground inside 16.5 has none.
        float away = spot.Length();
        float drifts =
            Noise(spot, size: 5, seed: 2) * 1.1f * SmoothStep(16.5f, 21, away)
            + Noise(spot, size: 16, seed: 3) * 7 * SmoothStep(24, 55, away);
        // Under the lake the terrain lies a paving depth below the ground height, which leaves
        // room for the floes. It climbs to 0.06 from 1 inside the shore to 0.9 outside it.
        return float.Lerp(Land.GroundHeight - Land.PavingDepth, 0.06f, SmoothStep(-1, 0.9f, DistanceFromShore(spot)))
            + drifts;
    }

    private static Paint GroundPaintAt(Vector2 spot)
    {
        // X is squeezed to 0.4, so the noise changes more slowly that way and its patches stretch
        // into streaks; the share of Y added to X slants them.
        float blown = Noise(new(spot.X * 0.4f + spot.Y * 0.2f, spot.Y), size: 1.5f, seed: 9);
        // The weights 0.6 and 0.4 add up to 1, so the mix stays in the range of the noise and the
        // two thresholds keep their meaning.
        return Blend(0x84A4D8, 0xB0C8F0, SmoothStep(0.25f, 0.7f, blown * 0.6f + Noise(spot, size: 7, seed: 10) * 0.4f));
    }

    private static void AddLake(Site site)
    {
        // Floes are taken up to 1.2 beyond the shore, so that they overlap the rising bank and no
        // bare rim shows.
        var floes = Land.Flagstones(reach: 16, size: 2.1f).Where(floe => DistanceFromShore(floe.Centre) < 1.2f);
        foreach (var floe in floes)
        {
            var deep = Blend(0x40628C, 0x5480A8, site.RandomFloat());
            // The ice pales from 5.5 inside the shore outwards. The random factor keeps
            // neighbouring floes from matching.
            var ice = deep.MixedWith(
                0x8CACD4,
                SmoothStep(-5.5f, 1, DistanceFromShore(floe.Centre)) * site.RandomFloat(0.7f, 1)
            ) with
            {
                Gloss = 0.6f,
                Metal = 0.12f,
            };
            // Cuts each floe along a straight line across its own direction from the centre, 3.4
            // out, because 0.1 - 3.5 = -3.4 along the inward normal. The disc of clear ice reaches
            // 3.65 and so covers the cut edges.
            var fitted = floe.Clip(-Vector2.Normalize(floe.Centre), limit: 0.1f - ClearIceRadius)
                .WithoutShortEdges(0.1f);
            // Drops slivers, and floes of which the cut has left nothing.
            if (fitted.Area > 0.15f)
                site.AddPavingStone(fitted, ice, edgePaint: 0xB8D8FC);
        }

        AddSnowflake(site.Floor);
    }

    private static void AddSnowflake(Shape floor)
    {
        // The profile is flat, so its point at 2.1 does not change the form; it adds a ring
        // between rim and centre for the blend. There the blend is about 0.3 of the way to the
        // paler blue, at the rim about 0.96.
        floor.BuildPainted(
            () => floor.Lathe(Up(0.025f), sides: 48, (ClearIceRadius + 0.15f, 0), (ClearIceRadius * 0.6f, 0), (0, 0)),
            (point, _) =>
                Blend(0x2C4C78, 0x5480A8, SmoothStep(1, ClearIceRadius + 0.5f, point.Length())) with
                {
                    Gloss = 0.6f,
                }
        );
        floor.With(0x9CC4E8).FlatRing(Up(Land.InlayHeight), radius: ClearIceRadius + 0.12f, width: 0.16f);
        foreach (float bearing in EvenBearings(6))
        {
            floor.FlatLine(
                Polar(bearing, 0.5f).AtHeight(Land.InlayHeight),
                Polar(bearing, 3.1f).AtHeight(Land.InlayHeight),
                width: 0.13f
            );
            // The far end is 60 degrees on, which is the next of the six arms, so these lines
            // close into a hexagon.
            floor.FlatLine(
                Polar(bearing, 0.9f).AtHeight(Land.InlayHeight),
                Polar(bearing + 60, 0.9f).AtHeight(Land.InlayHeight),
                width: 0.09f
            );
            // Two pairs of twigs on each arm, 50 degrees to either side of it. Dividing 1.3 by the
            // distance shortens the outer ones: about 0.87 long at 1.5, and 0.57 at 2.3.
            foreach (var (from, side) in new[] { (1.5f, -1), (1.5f, 1), (2.3f, -1), (2.3f, 1) })
            {
                floor.FlatLine(
                    Polar(bearing, from).AtHeight(Land.InlayHeight),
                    (Polar(bearing, from) + Polar(bearing + side * 50, 1.3f / from)).AtHeight(Land.InlayHeight),
                    width: 0.09f
                );
            }
        }
    }

    private static void AddShrine(Site site)
    {
        site.BuildObstacle(new(0, 15.2f), bearing: 0, () => site.AddStairs(width: 6.4f, steps: 3, landing: 2));
        site.BuildObstacle(
            new(0, 20),
            bearing: 20,
            () => site.AddCrystals(CrystalRoot, site.Palette.Glow, count: 9),
            scale: 4
        );
        site.AddLamp(new(0, 2.5f, 16.5f), colour: 0x50F0E0, range: 9, intensity: 0.45f, halo: 0);
        site.AddAmbience("glitter", new(0, 3, 18));
        // Pillar, banner and wall follow each other outwards at 15, 23 and 31 degrees, mirrored
        // about the shrine. Only the nearer pillar on the positive side is whole.
        foreach (int side in BothSides)
        {
            site.BuildObstacleFacingCentre(bearing: side * 15, distance: 16, () =>
                site.AddPillar(height: 3.6f, isWhole: side > 0)
            );
            site.BuildObstacleFacingCentre(bearing: side * 23, distance: 15.4f, () => site.AddBanner());
            site.BuildObstacleFacingCentre(bearing: side * 31, distance: 16.6f, () =>
                site.AddWall(length: 3.6f, height: 2.3f, ruin: 0.7f)
            );
            site.BuildObstacleFacingCentre(bearing: side * 104, distance: 15.8f, () =>
                site.AddPillar(height: 1.8f, isWhole: false)
            );
        }
    }

    private static void AddWyrmSkeleton(Site site)
    {
        var shape = site.Shape.With(Palette.Ivory);
        // Six pairs of ribs, 1.2 apart. The size peaks near x = -0.2 and falls off both ways: 0.66
        // at -3.6, 0.98 at 0 and 0.74 at 2.4. The roots start below the ground, and the tips end
        // 0.35 from the middle, so that each pair nearly closes overhead.
        foreach (float x in EvenlySpaced(first: -3.6f, last: 2.4f, count: 6))
        {
            float size = 1 - MathF.Abs(x + 0.2f) * 0.1f;
            foreach (int side in BothSides)
            {
                shape.Spike(
                    new(x, -0.5f, side * 1.3f),
                    new(x, 2.6f * size, side * 3 * size),
                    new(x + 0.3f, 4.4f * size, side * 0.35f),
                    width: 0.3f,
                    thickness: 0.22f,
                    Vector3.UnitX,
                    steps: 7,
                    sides: 6
                );
            }
        }

        shape.AddPlaced(new(4.8f, -0.25f, -0.6f), Turns.Euler(pitch: 0, yaw: 10, roll: -12), scale: 2.2f, () =>
            site.AddSkull(site.Palette.Glow, isHorned: true)
        );
    }

    private static void AddSurroundings(Site site)
    {
        var crystals = site.CreateProps("crystals", count: 2, () => site.AddCrystals(CrystalRoot, site.Palette.Glow));
        // These bearings leave gaps for the shrine at 0, the skeleton at -58 and the camp from 50
        // to 71; moving one of those means checking this list. Beyond 130 either way, at -150, 158
        // and 187, the crystals are fixed at a small size.
        foreach (float bearing in (float[])[-150, -122, -90, -76, 40, 86, 120, 158, 187])
        {
            site.PlaceObstacle(
                site.PickRandom(crystals),
                Polar(bearing, 16.2f),
                scale: MathF.Abs(bearing) > 130 ? 0.55f : site.RandomFloat(0.85f, 1.2f)
            );
        }
        // The height passed to the test goes with the kind of prop, here 5, for pines 7 and for
        // crags 8. Larger props need a larger value, or they may be accepted where they block the
        // view.
        var crystalSpots = site.RandomSpots(count: 10, nearest: 22, furthest: 42, room: 2, spot =>
            !Land.WouldHideFighters(spot, height: 5)
        );
        foreach (var spot in crystalSpots)
            site.PlaceObstacle(site.PickRandom(crystals), spot, scale: site.RandomFloat(1.2f, 2.4f));

        var crags = site.CreateProps("crag", count: 3, () => site.AddRock(site.RandomFloat(1, 1.5f)));
        var cragSpots = site.RandomSpots(count: 22, nearest: 27, furthest: 46, room: 3.2f, spot =>
            !Land.WouldHideFighters(spot, height: 8)
        );
        foreach (var spot in cragSpots)
            site.PlaceObstacle(site.PickRandom(crags), spot, scale: site.RandomFloat(2, 4));

        var pines = site.CreateProps("pine", count: 2, () =>
            site.AddPine(dark: 0x173E44, light: 0x2F6A62, site.Palette.Cover)
        );
        // Pines also keep 9 degrees clear on either side of bearing 0, where the shrine stands.
        var pineSpots = site.RandomSpots(count: 72, nearest: 19.5f, furthest: 58, room: 1.5f, spot =>
            !Land.WouldHideFighters(spot, height: 7) && MathF.Abs(BearingOf(spot)) > 9
        );
        foreach (var spot in pineSpots)
            site.PlaceObstacle(site.PickRandom(pines), spot, scale: site.RandomFloat(0.8f, 1.45f));

        // The crag props again, at less than a quarter of their largest size above. These spots
        // are not tested for hiding fighters.
        foreach (var spot in site.RandomSpots(count: 34, nearest: 16.2f, furthest: 25, room: 0.9f))
            site.PlaceObstacle(site.PickRandom(crags), spot, scale: site.RandomFloat(0.3f, 0.85f));

        var pebbles = site.CreateProp("pebbles", site.AddPebbles);
        var pebbleSpots = site.RandomSpots(count: 10, nearest: 10, furthest: 18, room: 1, spot =>
            DistanceFromShore(spot) > 0.8f
        );
        foreach (var spot in pebbleSpots)
            site.PlaceOnSlope(pebbles, spot);

        var stalks = site.CreateProp(
            "stalks",
            () => site.AddGrass(root: 0x6A6458, tip: 0xB8A47C, radius: 0.45f, tufts: 6, height: 0.38f),
            isDetail: true
        );
        // The noise threshold gathers the stalks into patches; distance alone would spread them
        // evenly over the bank.
        var stalkSpots = site.RandomSpots(count: 70, nearest: 10, furthest: 24, room: 0.5f, spot =>
            DistanceFromShore(spot) > 1.2f && Noise(spot, size: 4, seed: 30) > 0.48f
        );
        foreach (var spot in stalkSpots)
            site.PlaceOnSlope(stalks, spot);
    }
}
