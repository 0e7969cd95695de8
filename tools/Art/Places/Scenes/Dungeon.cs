using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static class Dungeon
{
    private const int Sides = 16;
    private const float Radius = 17.6f;
    private const float WallHeight = 11.2f;
    private const float SealRadius = 4.6f;

    private static readonly Paint Ghostly = Paint.Glowing(0x389C94, glow: 0.4f);

    public static Site Build()
    {
        var site = new Site("dungeon", Palette.Dungeon, Polygon.Regular(Sides, radius: Radius - 1), seed: 41);
        AddFloor(site);
        AddArcades(site);
        AddThrone(site);
        AddTombs(site);
        AddChasm(site);
        foreach (var spot in (Vector2[])[new(-7.2f, 6), new(7.2f, 6), new(-7.2f, -6), new(7.2f, -6)])
        {
            site.BuildAt(spot.AtHeight(Land.InlayHeight), bearing: 0, () => AddFurnaceGrate(site));

            // Paint the light of the fire onto the floor. The game shows at most eight lamps, and the dungeon already
            // has eight.
            foreach (ref var corner in site.Floor.Vertices)
            {
                corner.Paint = corner.Paint.MixedWith(
                    0xE0945C,
                    0.6f * SmoothStep(3.6f, 0, Vector2.Distance(corner.Position.XZ(), spot))
                );
            }
        }

        foreach (float x in (float[])[-7, 1, 9])
            site.AddLightShaft(new(x, 0, 13), new(x - 8, 13, 11), width: 1.8f, 0x6C8CE0, strength: 0.25f);
        return site;
    }

    private static void AddFloor(Site site)
    {
        const float tile = 1.2f;
        var hall = Polygon.Regular(Sides, radius: Radius + 0.3f);
        site.Floor.With(0x1A1E30).Lathe(Up(-0.1f), Sides, (Radius + 0.6f, 0), (0, 0));
        site.AddPavingRings([1.6f, 2.7f, 3.7f, SealRadius], length: 1.3f, (ring, _) =>
            site.RandomStonePaint() * (ring == 2 ? 0.7f : 1.05f)
        );
        for (int cell = 0; cell < 32 * 32; cell++)
        {
            var low = new Vector2(cell % 32 - 16, cell / 32 - 16) * tile;
            var square = Polygon.Rectangle(low, low + new Vector2(tile));
            var fitted = square
                .Intersect(hall)
                .Clip(-Vector2.Normalize(square.Centre), limit: 0.05f - SealRadius)
                .WithoutShortEdges(0.1f);
            var stone = (site.RandomStonePaint() * ((cell + cell / 32) % 2 == 0 ? 1 : 0.86f)).MixedWith(
                site.Palette.Cover,
                SmoothStep(0.52f, 0.75f, Noise(low, size: 4, seed: 3)) * 0.7f
            );
            if (fitted.Area > 0.1f)
                AddTile(site, fitted, stone);
        }

        site.BuildInto(site.Floor, () =>
        {
            site.Floor.With(Ghostly with { Glow = 0.2f }).FlatRing(Up(Land.InlayHeight), radius: 2.7f, width: 0.06f);
            site.Floor.FlatRing(Up(Land.InlayHeight), radius: 3.7f, width: 0.06f);
            foreach (float bearing in EvenBearings(18))
                site.AddRune(Polar(bearing, 3.2f).AtHeight(Land.InlayHeight), bearing, size: 0.62f);
            site.Floor.With(0x9A7A40).FlatStar(Up(Land.InlayHeight), rays: 8, outer: 1.45f, inner: 0.5f);
        });
        AddCarpet(site, southZ: SealRadius + 0.5f, northZ: 14.8f);
        AddCarpet(site, southZ: -16.5f, northZ: -SealRadius - 0.5f);
    }

    private static void AddTile(Site site, Polygon tile, Paint stone)
    {
        var crack = Polar(site.RandomFloat(0, 360), 1);
        float line = Vector2.Dot(tile.Centre, crack) + 0.1f;
        Polygon[] pieces =
            tile.Area > 1.4f && site.RandomFloat() < 0.13f
                ? [tile.Clip(crack, line), tile.Clip(-crack, limit: -line)]
                : [tile];
        foreach (var piece in pieces)
            site.AddPavingStone(piece.WithoutShortEdges(0.1f), stone);
    }

    private static void AddCarpet(Site site, float southZ, float northZ)
    {
        var cloth = site.Palette.Cloth;
        (float Left, float Right, Paint Paint)[] stripes =
        [
            (-1.4f, -1.2f, cloth),
            (-1.2f, -1.06f, 0xA8823E),
            (-1.06f, 1.06f, cloth),
            (1.06f, 1.2f, 0xA8823E),
            (1.2f, 1.4f, cloth),
        ];
        foreach (var (left, right, paint) in stripes)
        {
            site.Floor.Sheet(columns: 1, rows: 9, (column, row) =>
                site.Floor.VertexAt(
                    new(column == 0 ? left : right, Land.InlayHeight, float.Lerp(southZ, northZ, row / 9f)),
                    paint: paint * (0.8f + 0.25f * CellRandom(column, row, seed: 4))
                )
            );
        }

        foreach (float z in EvenlySpaced(first: southZ + 1.3f, last: northZ - 1.3f, count: 4))
        {
            site.Floor.With(0xA8823E)
                .FlatStar(new(0, Land.InlayHeight + 0.012f, z), rays: 4, outer: 0.55f, inner: 0.18f);
        }
    }

    private static void AddFurnaceGrate(Site site)
    {
        var shape = site.Shape;
        shape.With(Paint.Glowing(0xE8480E, glow: 0.5f)).Lathe(Vector3.Zero, sides: 12, (0.8f, 0), (0, 0));
        shape.With(Iron).Lathe(Vector3.Zero, sides: 12, (1, -0.04f), (0.95f, 0.05f), (0.78f, 0.05f), (0.78f, 0));
        foreach (float x in EvenlySpaced(first: -0.56f, last: 0.56f, count: 5))
            shape.Box(new(x, 0.02f, 0), new(0.13f, 0.05f, 2 * MathF.Sqrt(0.7f - x * x)));
        shape.Box(Up(0.025f), new(1.6f, 0.05f, 0.13f));
        site.AddAmbience("sparks", Vector3.Zero);
    }

    private static void AddArcades(Site site)
    {
        float side = 2 * Radius * MathF.Tan(MathF.PI / Sides);

        var bay = site.CreateProp("bay", () =>
        {
            site.AddPaintedWall(length: side + 0.3f, WallHeight, course: 0.8f);
            site.BuildAt(new(0, -6.4f, 1.1f), bearing: 180, () =>
                site.AddPaintedWall(length: side + 0.45f, height: 12.8f, course: 0.8f)
            );
            site.Shape.With(0x12162A).ArchedOpening(new(0, 0, -0.12f), radius: 1.55f, straightHeight: 2.7f);
            site.AddArch(new(0, 2.7f, -0.25f), radius: 1.5f, thickness: 0.6f, depth: 0.7f, stones: 9);
            foreach (int end in BothSides)
            {
                site.BuildAt(new(end * 1.8f, 0, -0.25f), bearing: 0, () =>
                    site.AddWall(length: 0.62f, height: 2.7f, course: 0.55f, thickness: 0.7f)
                );
            }
            foreach (float x in EvenlySpaced(first: -1.2f, last: 1.2f, count: 7))
                site.Shape.With(Iron).Rod(new(x, 0, -0.25f), new(x, 4, -0.25f), radius: 0.04f, sides: 4);
            site.Shape.Box(new(0, 2.5f, -0.25f), new(3, 0.12f, 0.1f));
            site.Shape.Box(new(0, 0.9f, -0.25f), new(3, 0.12f, 0.1f));
            site.AddStone(new(0, 5.7f, -0.1f), new(side, 0.35f, 0.6f), askew: 0);
            site.AddArch(new(0, 6.4f, -0.5f), radius: side / 2 - 0.75f, thickness: 0.7f, depth: 1.2f);
        });
        var pillar = site.CreateProp("pillar", () => site.AddPillar(height: 6, radius: 0.62f));
        foreach (float bearing in EvenlySpaced(first: -90, last: 90, count: 9))
            site.PlaceObstacle(bay, Polar(bearing, Radius), scale: 1, bearing);
        foreach (var (index, bearing) in EvenlySpaced(first: -101.25f, last: 101.25f, count: 10).Index())
        {
            site.PlaceObstacle(pillar, Polar(bearing, Radius - 0.5f), scale: 1, bearing);
            site.BuildAt(Polar(bearing, Radius - 1.2f).AtHeight(0), bearing, () =>
            {
                if (index is 0 or 2 or 7 or 9)
                    site.BuildAt(Up(5.5f), bearing: 0, () => site.AddBannerCloth(), scale: 1.15f);
                else
                    site.AddTorch(new(0, 2.7f, -0.3f));
            });
        }
    }

    private static void AddThrone(Site site)
    {
        site.BuildObstacle(new(0, 14.7f), bearing: 0, () =>
        {
            site.AddStairs(width: 5.4f, steps: 3, landing: 1.4f);
            site.AddStone(new(0, 1.15f, 2), new(1.9f, 0.7f, 1.2f), askew: 0);
            site.AddStone(new(0, 2.3f, 2.5f), new(1.9f, 3, 0.45f), askew: 0);
            site.Shape.With(site.Palette.Cloth).BevelledBox(new(0, 2.3f, 2.28f), new(1.2f, 1.9f, 0.12f));
            foreach (int side in BothSides)
                site.AddStone(new(side * 1.05f, 1.45f, 1.95f), new(0.4f, 1.3f, 1.3f), askew: 0);
            site.BuildAt(new(0, 3.6f, 2.1f), bearing: 0, () => site.AddSkull(Ghostly, isHorned: true), scale: 1.3f);
        });
        foreach (int side in BothSides)
        {
            site.BuildObstacle(
                new(side * 5.6f, 14.9f),
                bearing: side * 20,
                () => site.AddSword(Steel, Gold),
                scale: 2.9f
            );
        }
    }

    private static void AddTombs(Site site)
    {
        var tomb = site.CreateProp("tomb", site.AddTomb);
        foreach (float bearing in (float[])[-112, -90, -45, 45, 67, 112])
            site.PlaceObstacle(tomb, Polar(bearing, 16.1f), scale: 1, bearing: bearing + 90);
        site.BuildObstacleFacingCentre(bearing: -67, distance: 16.1f, site.AddCratesAndBarrel);
        site.BuildObstacleFacingCentre(bearing: 90, distance: 16.1f, site.AddFallenPillar);
        var rubble = site.CreateProps("rubble", count: 2, site.AddRubble);
        foreach (var spot in site.RandomSpots(count: 10, nearest: 15.7f, furthest: 16.6f, room: 0.6f))
            site.PlaceObstacle(site.PickRandom(rubble), spot, scale: 0.9f);
        Prop[] litter = [site.CreateProp("bones", site.AddBones), site.CreateProp("chips", site.AddPebbles)];
        var litterSpots = site.RandomSpots(count: 18, nearest: 7, furthest: 15, room: 1, spot =>
            MathF.Abs(spot.X) > 2.2f
        );
        foreach (var spot in litterSpots)
            site.PlaceOnSlope(site.PickRandom(litter), spot);
    }

    private static void AddChasm(Site site)
    {
        float side = 2 * Radius * MathF.Tan(MathF.PI / Sides);
        var edge = site.CreateProp("parapet", () =>
        {
            site.AddWall(side, height: 1.35f, ruin: 0.6f);
            site.BuildAt(new(0, -6, 0.4f), bearing: 180, () =>
                site.AddPaintedWall(length: side + 0.2f, height: 5.9f, course: 0.85f)
            );
        });
        foreach (float bearing in EvenlySpaced(first: 112.5f, last: 247.5f, count: 7))
            site.PlaceObstacle(edge, Polar(bearing, Radius), scale: 1, bearing);
        foreach (float bearing in (float[])[142, 218])
            site.BuildObstacleFacingCentre(bearing, distance: 16.2f, site.AddBrazier);

        site.Liquid.With(Paint.Glowing(0x102830, glow: 0.25f)).Lathe(Up(-5.5f), sides: 16, (70, 0), (30, 0), (0, 0));
        var crags = site.CreateProps("crag", count: 2, () => site.AddRock(2));
        foreach (var spot in site.RandomSpots(count: 26, nearest: 21, furthest: 34, room: 1.6f, spot => spot.Y < 0))
            site.PlaceProp(site.PickRandom(crags), spot.AtHeight(-5.8f), scale: site.RandomFloat(1, 2));
        site.AddMountains(distance: 52, height: 40, foot: 0x1C2238, peak: 0x262E4A);
    }
}
