namespace Orvane.Art.Places;

internal static class Court
{
    private const float Radius = 18;
    private const float StandDistance = 10.5f;

    private static readonly Palette Sandstone = new(
        Stone: 0x968874,
        OtherStone: 0x787070,
        Rock: 0x7E6C62,
        Cover: 0x74763C,
        Cloth: 0x9C2830,
        Paint.Glowing(0xFFB04A)
    );

    public static Site Build()
    {
        var site = new Site("court", Sandstone, Polygon.Regular(sides: 16, radius: Radius - 1.2f), seed: 71)
        {
            TerrainHeight = HeightAt,
        };
        site.AddTerrain(GroundPaintAt);
        AddFloor(site);
        AddColonnade(site);
        AddBenches(site);
        AddSurroundings(site);
        site.AddMountains(distance: 95, height: 16, foot: 0x54403C, peak: 0x86644C);
        site.AddMountains(distance: 165, height: 46, foot: 0x483C58, peak: 0xA88488);
        return site;
    }

    private static float HeightAt(Vector2 spot) =>
        Land.GroundHeight
        - Land.PavingDepth * SmoothStep(Radius + 1, Radius - 1, spot.Length())
        + (Noise(spot, size: 15, seed: 4) - 0.3f) * 6 * SmoothStep(23, 44, spot.Length());

    private static Paint GroundPaintAt(Vector2 spot) =>
        Blend(0x6C6438, 0x8C7A48, Noise(spot, size: 5, seed: 12))
            .MixedWith(0x4C5830, SmoothStep(0.55f, 0.75f, Noise(spot, size: 3, seed: 13)) * 0.7f)
            .MixedWith(0x483A2C, SmoothStep(Radius + 1, Radius - 2, spot.Length()));

    private static void AddFloor(Site site)
    {
        Paint red = 0x5E4240;
        site.AddPavingRings(
            [2.8f, 3.4f, 4.8f, 6.2f, 7.6f, 9, 9.5f, 11.5f, 12, 13.5f, 15, 16.5f, Radius],
            length: 1.8f,
            (ring, spot) =>
                ring >= 9 && Noise(spot, size: 2.5f, seed: 40) > 1.5f - ring * 0.07f ? null
                : ring is 1 or 6 or 8 ? red * site.RandomFloat(0.9f, 1.1f)
                : (site.RandomStonePaint() * 0.82f).MixedWith(
                    site.Palette.Cover,
                    SmoothStep(0.55f, 0.85f, Noise(spot, size: 3, seed: 41)) * ring * 0.05f
                )
        );
        site.Floor.With(red).FlatStar(Up(Land.InlayHeight), rays: 8, outer: 2.6f, inner: 1.1f, first: 22.5f);
        site.Floor.With(0x847048).FlatStar(Up(Land.InlayHeight + 0.006f), rays: 8, outer: 2.1f, inner: 0.7f);
        foreach (float bearing in EvenBearings(8))
        {
            var post = Polar(bearing, StandDistance).AtHeight(Land.InlayHeight);
            site.Floor.With(0x847048).FlatRing(post, radius: 0.75f, width: 0.09f, sides: 24);
            site.Floor.With(red).FlatStar(post, rays: 4, outer: 0.6f, inner: 0.2f, bearing);
        }

        var pebbles = site.CreateProp("pebbles", site.AddPebbles, isDetail: true);
        foreach (var spot in site.RandomSpots(count: 26, nearest: 12, furthest: 22, room: 0.8f))
            site.PlaceOnSlope(pebbles, spot, scale: 0.8f);
    }

    private static void AddColonnade(Site site)
    {
        foreach (int side in BothSides)
        {
            foreach (float bearing in (float[])[9, 27, 45, 63, 81, 99])
            {
                bool isWhole = bearing < 20 || site.RandomFloat() < 0.6f;
                site.BuildObstacleFacingCentre(bearing: side * bearing, distance: 16.4f, () =>
                    site.AddPillar(height: isWhole ? 4.2f : site.RandomFloat(1.6f, 2.8f), isWhole, radius: 0.58f)
                );
            }

            // The southern pillars are low, so that the camera can look over them.
            foreach (float bearing in (float[])[117, 135, 153, 171])
            {
                site.BuildObstacleFacingCentre(bearing: side * bearing, distance: 16.8f, () =>
                    site.AddPillar(height: site.RandomFloat(0.8f, 1.4f), isWhole: false, radius: 0.58f)
                );
            }
            foreach (float bearing in (float[])[36, 72])
                site.BuildObstacleFacingCentre(bearing: side * bearing, distance: 16.8f, () => site.AddBanner());
            foreach (float bearing in (float[])[18, 54, 90, 144])
                site.BuildObstacleFacingCentre(bearing: side * bearing, distance: 16.6f, site.AddBrazier);
            foreach (float bearing in (float[])[20, 42, 66, 90])
            {
                site.BuildObstacleFacingCentre(bearing: side * bearing, distance: 19.4f, () =>
                    site.AddWall(length: 6.6f, height: 4.6f - bearing / 40, ruin: 0.35f + bearing / 250)
                );
            }
            site.BuildObstacleFacingCentre(bearing: side * 126, distance: 18.4f, site.AddFallenPillar);
        }

        site.AddArch(new(0, 4.65f, 16.2f), radius: 2.1f, thickness: 0.95f, depth: 1.3f);
        site.BuildObstacle(new(0, 18), bearing: 0, () => site.AddStairs(width: 6, steps: 4, landing: 4));
    }

    private static void AddBenches(Site site)
    {
        const float front = 17.5f;
        const float depth = 0.8f;
        const float rise = 0.55f;
        var people = site.CreateSpectatorRows(seats: 4, seatWidth: 0.76f, distance: front + depth);
        var bay = site.CreateProp("bench", () =>
        {
            for (int step = 0; step < 3; step++)
            {
                site.Shape.With(site.Palette.Stone * (step % 2 == 0 ? 0.9f : 0.78f))
                    .BevelledBox(new(0, (step + 1) * rise / 2, step * depth), new(3.3f, (step + 1) * rise, depth));
            }
        });

        // There are no benches in the south, because they would hide the fighters.
        foreach (float bearing in EvenBearings(36).Where(bearing => bearing is > 10 and < 102 or > 258 and < 350))
        {
            site.PlaceObstacle(bay, Polar(bearing, front), scale: 1, bearing);
            for (int step = 0; step < 3; step++)
            {
                var seats = Polar(bearing, front + step * depth).AtHeight((step + 1) * rise);
                site.PlaceProp(site.PickRandom(people), seats, scale: 1.05f, Turns.Euler(pitch: 0, yaw: bearing));
            }
        }
    }

    private static void AddSurroundings(Site site)
    {
        var rubble = site.CreateProps("rubble", count: 2, site.AddRubble);
        foreach (var spot in site.RandomSpots(count: 22, nearest: 17.4f, furthest: 23, room: 0.8f))
            site.PlaceObstacle(site.PickRandom(rubble), spot);
        var rocks = site.CreateProps("rock", count: 2, () => site.AddRock(site.RandomFloat(0.6f, 0.95f)));
        foreach (var spot in site.RandomSpots(count: 24, nearest: 20, furthest: 42, room: 1.3f))
            site.PlaceObstacle(site.PickRandom(rocks), spot, scale: site.RandomFloat(0.6f, 1.6f));
        Prop[] trees =
        [
            site.CreateProp("tree", () => site.AddTree(Plants.Golden)),
            site.CreateProp("dead_tree", () => site.AddDeadTree(bark: 0x54402E, tips: 0x80684C)),
        ];
        var treeSpots = site.RandomSpots(count: 34, nearest: 22, furthest: 52, room: 2.2f, spot =>
            !Land.WouldHideFighters(spot * 0.85f, height: 6)
        );
        foreach (var spot in treeSpots)
            site.PlaceObstacle(site.PickRandom(trees), spot, scale: site.RandomFloat(0.9f, 1.4f));

        var tufts = site.CreateProp("tufts", () =>
            site.AddGrass(root: 0x4C4C28, tip: 0xA09448, radius: 0.6f, tufts: 12, height: 0.32f)
        );
        foreach (var spot in site.RandomSpots(count: 130, nearest: 16, furthest: 27, room: 0.6f))
            site.PlaceOnSlope(tufts, spot);
    }
}
