/*
 * Builds the scene "town": a paved square around a fountain, with NPCs in an arc, houses behind
 * them, a gate at +Z and a canal at -Z. Build creates the Site with its walkable ground and with
 * HeightAt as terrain height, and then hands it to the helpers, which add their parts to it.
 * QuayZ, CanalWidth and GateZ keep the terrain, water, walls and plants aligned. The random
 * numbers come from one seeded site, so a random call that is added or moved changes the scattered
 * parts that follow.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Town
{
    private const float QuayZ = -15;
    private const float CanalWidth = 6;
    private const float GateZ = 21;
    private const float NpcDistance = 12.2f;
    private const float OuterNpcOffset = 1.7f;

    /// <summary>
    /// Bearings are in degrees, with 0 towards the gate at +Z and positive values towards +X. They
    /// mirror each other, and the space around 0 and 180 stays free for the avenue. Further is
    /// added to NpcDistance, so the two outermost NPCs stand at 13.9 and not 12.2. AddObject must
    /// draw around its local origin.
    /// </summary>
    private static readonly (string Id, float Bearing, float Further, Action<Site> AddObject)[] Npcs =
    [
        ("npc_valor", -106, OuterNpcOffset, AddTrophy),
        ("npc_battlefield", -80, 0, AddWarTent),
        ("npc_arena", -52, 0, AddWeaponRack),
        ("npc_adventure", -24, 0, AddSignpost),
        ("npc_guild", 24, 0, AddGuildBanners),
        ("npc_dayli", 52, 0, AddNoticeBoard),
        ("npc_kaya", 80, 0, AddRuneStone),
        ("npc_raid", 106, OuterNpcOffset, AddPortal),
    ];

    public static Site Build()
    {
        // Clip keeps the points whose product with the direction is at most the limit. With -UnitY
        // and 13.8, this keeps z from -13.8 upwards, so the walkable ground ends 1.2 before the
        // quay.
        var square = Polygon.Regular(sides: 12, radius: 19).Clip(-Vector2.UnitY, limit: -QuayZ - 1.2f);
        var site = new Site("town", Palette.Town, square, seed: 5) { TerrainHeight = HeightAt, Start = new(0, -8) };
        site.AddTerrain(GroundPaintAt, cell: 1.7f);
        AddPaving(site);
        site.BuildObstacle(Vector2.Zero, bearing: 0, () => AddFountain(site));
        foreach (var (id, bearing, further, addObject) in Npcs)
        {
            // Adding 180° turns the NPC to face the centre of the town. Its object stands 2.8
            // further out on the same bearing.
            site.AddMarker(id, Polar(bearing, NpcDistance + further).AtHeight(0), bearing: bearing + 180);

            // Turn the object only half towards the centre of the town, because players look at it from the south.
            site.BuildObstacle(Polar(bearing, NpcDistance + further + 2.8f), bearing: bearing * 0.55f, () =>
                addObject(site)
            );
        }

        AddHouses(site);
        AddTownWall(site);
        AddCanal(site);
        AddMarket(site);
        AddGardens(site);
        site.BuildDriftingPart("balloon", new(-26, 15, 60), new(34, 1.6f), new(0.45f, 0.16f), () =>
            site.AddBalloon(stripe: 0xC83C30, other: 0xE8D8B0)
        );
        site.AddMountains(distance: 150, height: 46, foot: 0x24385C, peak: 0x8898BC);
        site.BuildInto(site.Horizon, () =>
            site.BuildAt(new(0, 3, 78), bearing: 0, () => site.AddCastle(Houses.BlueRoof), scale: 0.8f)
        );
        return site;
    }

    /// <summary>
    /// The canal's middle is at z = -18. The bed has its full depth of 2.5 up to 3.5 from there,
    /// and the slope ends at 4.7, so the trench is slightly wider than the 6 between the quay
    /// walls. Hills begin 38 from the centre and are highest from 80 on, which leaves the town
    /// level.
    /// </summary>
    private static float HeightAt(Vector2 spot) =>
        Land.GroundHeight
        - Land.PavingDepth
        + 9 * Noise(spot, size: 25, seed: 4) * SmoothStep(38, 80, spot.Length())
        - 2.5f * SmoothStep(CanalWidth / 2 + 1.7f, CanalWidth / 2 + 0.5f, MathF.Abs(spot.Y - QuayZ + CanalWidth / 2));

    /// <summary>
    /// Bare earth replaces the grass within 23 of the centre and fades out until 27. Beyond the
    /// canal its share is 0, so the far bank is green even where it is close enough.
    /// </summary>
    private static Paint GroundPaintAt(Vector2 spot) =>
        Blend(0x4C6C3A, 0x6C8442, Noise(spot, size: 6, seed: 2))
            .MixedWith(0x80735E, spot.Y < QuayZ - CanalWidth ? 0 : SmoothStep(27, 23, spot.Length()));

    private static void AddPaving(Site site)
    {
        Paint brick = 0x8C6456;
        site.AddPavingRings([3.2f, 4.2f, 4.7f, 5.8f, 6.9f, 8, 8.5f, 9.3f], length: 1.3f, (ring, _) =>
            ring is 2 or 6
                ? brick * site.RandomFloat(0.88f, 1.05f)
                : site.RandomStonePaint() * (ring == 7 ? 0.78f : 0.92f)
        );
        foreach (float bearing in EvenBearings(count: 8, first: 22.5f))
        {
            site.Floor.With(0x4C6490)
                .FlatStar(
                    Polar(bearing, 6.35f).AtHeight(Land.InlayHeight),
                    rays: 4,
                    outer: 0.8f,
                    inner: 0.26f,
                    bearing
                );
        }

        var streets = Polygon.Rectangle(new(-40, QuayZ), new(40, GateZ + 2));
        foreach (var stone in Land.Flagstones(reach: 21.5f, size: 1.05f))
        {
            // Clipping inwards with a negative limit removes what lies nearer than 9.27 to the
            // centre, measured along the stone's own direction. The paving rings reach 9.3, so the
            // two kinds of paving meet without a gap.
            var inwards = -Vector2.Normalize(stone.Centre);
            var fitted = stone.Intersect(streets).Clip(inwards, limit: -9.27f).WithoutShortEdges(0.06f);
            bool isAvenue = MathF.Abs(stone.Centre.X) < 2.2f;
            // Clipping can leave slivers or nothing at all, so tiny pieces are dropped. Stones
            // within 2.2 of the middle line form the avenue, which is lighter and has no earth
            // mixed in.
            if (fitted.Area > 0.1f)
            {
                site.AddPavingStone(
                    fitted,
                    site.RandomStonePaint().MixedWith(0x8E7C62, isAvenue ? 0 : Noise(stone.Centre, size: 4, seed: 9))
                        * (isAvenue ? 0.93f : 0.84f),
                    bevel: 0.045f
                );
            }
        }
    }

    private static void AddFountain(Site site)
    {
        var shape = site.Shape;
        var stone = site.Palette.Stone;
        AddFountainStone(site, stone);
        AddFountainWater(site);
        AddSpouts(site);
        // The star lies 0.015 above the top of the pedestal at 1.66, so that the two surfaces
        // don't flicker.
        shape.With(Gold).FlatStar(Up(1.675f), rays: 8, outer: 0.95f, inner: 0.4f);

        // The game shows the statue of the champion at this position.
        site.AddMarker("sculpture_pos", Up(1.66f), bearing: 180);
    }

    /// <summary>
    /// Each profile is a list of (radius, height) points. The basin is split at (2.9, 0.5) only to
    /// give its rim a lighter paint, so both parts must keep that point. The gold band starts at
    /// 1.3, a little below the pedestal's top at 1.35, which hides the joint.
    /// </summary>
    private static void AddFountainStone(Site site, Paint stone)
    {
        var shape = site.Shape;
        shape
            .With(stone * 0.85f)
            .Lathe(Vector3.Zero, sides: 16, (3.2f, -0.1f), (3.2f, 0.16f), (2.9f, 0.16f), (2.9f, 0.5f));
        shape
            .With(stone * 1.08f)
            .Lathe(
                Vector3.Zero,
                sides: 16,
                (2.9f, 0.5f),
                (3.02f, 0.54f),
                (3.02f, 0.68f),
                (2.55f, 0.68f),
                (2.55f, 0.2f)
            );
        shape.With(stone).Lathe(Vector3.Zero, sides: 8, (1.45f, 0.2f), (1.45f, 0.62f), (1.15f, 0.75f), (1.05f, 1.35f));
        shape.With(Gold).Lathe(Vector3.Zero, sides: 8, (1.05f, 1.3f), (1.2f, 1.36f), (1.2f, 1.44f));
        shape
            .With(stone * 1.08f)
            .Lathe(Vector3.Zero, sides: 8, (1.2f, 1.44f), (1.32f, 1.5f), (1.32f, 1.66f), (0, 1.66f));
        shape.BuildUpright(new(0, 1.03f, -1.08f), () =>
            shape.With(Gold).FlatStar(Vector3.Zero, rays: 4, outer: 0.27f, inner: 0.09f)
        );
    }

    private static void AddFountainWater(Site site)
    {
        // The water's outer edge at 2.6 lies inside the rim, whose inner wall is at 2.55, and its
        // inner edge at 1.3 lies inside the pedestal, so neither edge shows. The point at 2.05 is
        // there for the paint: it falls between 1.8 and 2.3 and gives a lighter ring between two
        // dark edges.
        site.Liquid.BuildPainted(
            () => site.Liquid.Lathe(Up(0.48f), sides: 16, (2.6f, 0), (2.05f, 0), (1.3f, 0)),
            (point, _) =>
                new Paint(
                    Paint.Rgb(point.XZ().Length() is > 1.8f and < 2.3f ? 0x4890B0 : 0x28608C),
                    Metal: 0.2f,
                    Gloss: 0.9f
                )
        );
    }

    private static void AddSpouts(Site site)
    {
        var shape = site.Shape;
        foreach (float bearing in EvenBearings(count: 4, first: 45))
        {
            shape
                .With(Gold)
                .Rod(
                    Polar(bearing, 1).AtHeight(1),
                    Polar(bearing, 1.35f).AtHeight(1.15f),
                    radius: 0.11f,
                    endRadius: 0.07f
                );
            site.AddAmbience("spout", Polar(bearing, 1.35f).AtHeight(1.15f), bearing);
        }
    }

    private static void AddHouses(Site site)
    {
        Prop[] houses =
        [
            site.CreateProp("house_1", () =>
                site.AddHouse(width: 5.6f, storeys: 2, plaster: 0xE8DCBC, Houses.BlueRoof, showsGable: true)
            ),
            site.CreateProp("house_2", () =>
                site.AddHouse(width: 6.2f, storeys: 2, plaster: 0xE8C898, roof: 0x40649C, showsGable: false)
            ),
            site.CreateProp("house_3", () =>
                site.AddHouse(width: 5.2f, storeys: 3, plaster: 0xE4C8B8, roof: 0x3C4F94, showsGable: true)
            ),
        ];
        foreach (int side in BothSides)
        {
            AddRowsOfHouses(site, houses, side);
            AddLanternsAndFlags(site, side);
        }
    }

    private static void AddRowsOfHouses(Site site, Prop[] houses, int side)
    {
        // The six bearings are 28, 44 and so on up to 108. On the left the houses follow the order
        // 0, 1, 2, on the right 1, 2, 0, so that neighbours differ and no house faces its own copy
        // across the square. Odd ones stand 0.6 further back, which breaks up the row.
        foreach (var (index, bearing) in EvenlySpaced(first: 28, last: 108, count: 6).Index())
        {
            site.PlaceObstacle(
                houses[(index + (side < 0 ? 0 : 1)) % 3],
                Polar(side * bearing, 22.3f + index % 2 * 0.6f),
                scale: 1,
                bearing: side * bearing
            );
        }
        // A second row fills the view behind the first, with random distances and turns.
        foreach (float bearing in EvenlySpaced(first: 38, last: 104, count: 5))
        {
            site.PlaceObstacle(
                site.PickRandom(houses),
                Polar(side * bearing, site.RandomFloat(31, 33)),
                scale: 1.15f,
                bearing: side * bearing + site.RandomFloat(-15, 15)
            );
        }
        foreach (float x in EvenlySpaced(first: 8, last: 24, count: 3))
        {
            site.PlaceObstacle(
                site.PickRandom(houses),
                new(side * x, site.RandomFloat(40, 46)),
                scale: 1.1f,
                bearing: site.RandomFloat(-20, 20)
            );
            // These houses stand beyond the canal. A bearing near 180 turns their fronts to the
            // town, while the houses beyond the gate need one near 0.
            site.PlaceObstacle(
                site.PickRandom(houses),
                new(side * (x - 3.5f), site.RandomFloat(-37, -34)),
                scale: 1,
                bearing: site.RandomFloat(170, 190)
            );
        }
    }

    private static void AddLanternsAndFlags(Site site, int side)
    {
        // The lanterns are behind the NPCs, so that they don't hide the NPCs' heads.
        const float lanternDistance = NpcDistance + 1.3f;

        // The first three bearings fall between those of the NPCs, and the bunting below starts at
        // the same lanterns, so change both together. The lantern at 145 stands near the quay,
        // where there are no NPCs, and is further out.
        foreach (float bearing in (float[])[38, 70, 94, 145])
        {
            site.BuildObstacleFacingCentre(
                bearing: side * bearing,
                distance: bearing > 140 ? 16.6f : lanternDistance,
                site.AddLantern
            );
        }
        site.AddBunting(Polar(side * 38, lanternDistance).AtHeight(3.2f), Polar(side * 46, 20).AtHeight(5.2f));
        site.AddBunting(Polar(side * 70, lanternDistance).AtHeight(3.2f), Polar(side * 63, 19.4f).AtHeight(5.2f));
        site.AddBunting(Polar(side * 94, lanternDistance).AtHeight(3.2f), Polar(side * 97, 19.4f).AtHeight(5.2f));
    }

    private static void AddTownWall(Site site)
    {
        foreach (int side in BothSides)
        {
            site.BuildObstacle(new(side * 5.2f, GateZ), bearing: 0, () =>
                site.AddTurret(Up(-0.1f), radius: 2.1f, height: 7.2f, Houses.BlueRoof)
            );
            site.BuildAt(new(side * 5.2f, 6.3f, GateZ - 2.6f), bearing: 0, () => site.AddBannerCloth(), scale: 1.7f);
            // The wall runs 4 behind the gate's line and is angled by 8°.
            site.BuildAt(new(side * 15, 0, GateZ + 4), bearing: side * 8, () =>
            {
                site.AddPaintedWall(length: 18, height: 6.3f, course: 0.9f);
                site.AddBattlements(length: 18, height: 6.4f);
            });
            site.BuildObstacle(new(side * 2.6f, GateZ - 1), bearing: 0, () =>
                site.AddWall(length: 1, height: 2.7f, thickness: 1.2f)
            );
            site.BuildObstacle(new(side * 3, GateZ - 4), bearing: 0, site.AddBrazier);
        }

        // The gate wall is 7 long and reaches x = 3.5 on both sides. The turrets begin at 5.2 -
        // 2.1 = 3.1, so they cover its ends.
        site.BuildObstacle(new(0, GateZ - 0.6f), bearing: 0, () =>
        {
            site.AddPaintedWall(length: 7, height: 7);
            site.AddBattlements(length: 7, height: 7.1f);
            site.AddArch(new(0, 2.65f, -0.4f), radius: 2.1f, thickness: 0.85f, depth: 1.2f);
            // The door is built in layers, each further to the front than the last: the leaf at z
            // = -0.15, the boards at -0.16, the iron bands at -0.2 and the star at -0.27. Equal
            // depths would make them flicker. The wider board at x = 0 marks where the two wings
            // meet.
            site.Shape.With(Wood * 1.15f).ArchedOpening(new(0, 0, -0.15f), radius: 2.15f, straightHeight: 2.65f);
            foreach (float x in EvenlySpaced(first: -1.6f, last: 1.6f, count: 7))
                site.Shape.With(Timber).Box(new(x, 2.2f, -0.16f), new(x == 0 ? 0.12f : 0.05f, 4.4f, 0.04f));
            foreach (float height in EvenlySpaced(first: 0.7f, last: 3.3f, count: 3))
                site.Shape.With(Iron).Box(new(0, height, -0.2f), new(4.2f, 0.2f, 0.06f));
            site.Shape.BuildUpright(new(0, 2, -0.27f), () =>
                site.Shape.With(Gold).FlatStar(Vector3.Zero, rays: 4, outer: 0.9f, inner: 0.28f)
            );
        });
    }

    private static void AddCanal(Site site)
    {
        // The water reaches from z = -23 to -13, 2 beyond the canal on both sides. The trench's
        // slopes end at -22.7 and -13.3, so the edges of the sheet lie outside it and don't show.
        site.Liquid.With(new Paint(Paint.Rgb(0x2C6488), Metal: 0.2f, Gloss: 0.9f))
            .Sheet(columns: 12, rows: 1, (column, row) =>
                site.Liquid.VertexAt(new(column * 10 - 60, -0.9f, QuayZ - CanalWidth - 2 + row * (CanalWidth + 4)))
            );
        // One section of the quay: the railing, a slab that extends 2.6 away from the water, and
        // the wall below. Its pieces are 4 long, which must match the step between the sections:
        // 64 / 16 = 4.
        var rail = site.CreateProp("balustrade", () =>
        {
            site.AddBalustrade(4);
            site.AddStone(new(0, -0.3f, 1.3f), new(4, 0.46f, 2.6f), askew: 0);
            site.BuildAt(new(0, -1.4f, -0.35f), bearing: 0, () =>
                site.AddPaintedWall(length: 4, height: 1.38f, course: 0.46f)
            );
        });
        foreach (float x in EvenlySpaced(first: -32, last: 32, count: 17))
        {
            site.PlaceProp(rail, new(x, 0, QuayZ + 0.2f), scale: 1, Quaternion.Identity);
            // The far bank uses the same section turned by 180°, so that its slab also points away
            // from the water. Neither bank needs an obstacle, because the walkable ground ends
            // before the quay.
            site.PlaceProp(rail, new(x, 0, QuayZ - CanalWidth), scale: 1, Turns.Euler(pitch: 0, yaw: 180));
        }
    }

    /// <summary>The stalls are far from the centre, so that their awnings don't hide the NPCs.</summary>
    private static void AddMarket(Site site)
    {
        site.BuildObstacle(new(-15.4f, -9.6f), bearing: -70, () =>
            site.AddMarketStall(site.Palette.Cloth, 0xC8342C, 0x8CB040, 0xE89A2C)
        );
        site.BuildObstacle(new(15.4f, -9.6f), bearing: 70, () =>
            site.AddMarketStall(0x34609E, 0x8A4AC0, 0x3CB4C0, 0xD8485A)
        );
        var wares = site.CreateProps("wares", count: 2, site.AddCratesAndBarrel);
        foreach (float bearing in (float[])[-136, -96, -60, -37, 41, 69, 100, 136])
            site.PlaceObstacle(site.PickRandom(wares), Polar(bearing, 18.2f), scale: 1, bearing);
    }

    private static void AddGardens(Site site)
    {
        Prop[] trees =
        [
            site.CreateProp("blossom_tree", () => site.AddTree(Plants.Blossom)),
            site.CreateProp("green_tree", () => site.AddTree(Plants.Green)),
        ];
        Prop[] flowers =
        [
            site.CreateProp("red_flowers", () => site.AddFlowers(0xE8506A, blooms: 8)),
            site.CreateProp("white_flowers", () => site.AddFlowers(0xF0E8D0, blooms: 8)),
        ];
        var bush = site.CreateProp("bush", () => site.AddBush(Plants.Green, 0xF0D0DC));
        var bed = site.CreateProp("flower_bed", () =>
        {
            site.Shape.With(site.Palette.Stone)
                .Lathe(
                    Vector3.Zero,
                    sides: 12,
                    (1.45f, 0),
                    (1.45f, 0.42f),
                    (1.38f, 0.48f),
                    (1.18f, 0.48f),
                    (1.18f, 0.36f)
                );
            site.Shape.With(0x527A34).Lathe(Vector3.Zero, sides: 12, (1.2f, 0.4f), (0, 0.5f));
        });

        // The two southern flower beds have bushes, because trees would hide the players.
        foreach (float bearing in (float[])[-141, -66, -38, 38, 66, 141])
        {
            // The beds at ±141 ignore their polar position and stand at x = ±6.6, z = -11.6. Of
            // the others, those at ±38 get blossom trees and those at ±66 green ones.
            bool isLow = MathF.Abs(bearing) > 120;
            var spot = isLow ? new Vector2(MathF.Sign(bearing) * 6.6f, -11.6f) : Polar(bearing, 15.6f);
            site.PlaceObstacle(bed, spot);
            // The plant is a mere prop, because the bed around it is already an obstacle.
            site.PlaceProp(
                isLow ? bush : trees[MathF.Abs(bearing) < 50 ? 0 : 1],
                spot.AtHeight(0.4f),
                scale: isLow ? 0.8f : 0.95f
            );
            foreach (float side in EvenBearings(count: 4, bearing))
                site.PlaceProp(site.PickRandom(flowers), (spot + Polar(side, 0.7f)).AtHeight(0.5f));
        }

        // The height test keeps trees out of the canal, whose bed lies 2.5 deeper than the ground.
        // The test on X keeps a lane of 8 free along the middle line, through the gate and beyond.
        var treeSpots = site.RandomSpots(count: 44, nearest: 24, furthest: 66, room: 2.4f, spot =>
            !Land.WouldHideFighters(spot, height: 7) && HeightAt(spot) > -0.2f && MathF.Abs(spot.X) > 4
        );
        foreach (var spot in treeSpots)
            site.PlaceObstacle(trees[site.RandomFloat() < 0.25f ? 0 : 1], spot, scale: site.RandomFloat(1.1f, 1.6f));

        // The bushes are about 2.9 apart and shift by at most 0.8, so they keep their order and
        // leave no large gaps. They start 2 behind the canal's far edge, at z = -23, where the
        // slope has already ended.
        foreach (float x in EvenlySpaced(first: -26, last: 26, count: 19))
        {
            site.PlaceObstacle(
                bush,
                new(x + site.RandomFloat(-0.8f, 0.8f), QuayZ - CanalWidth - site.RandomFloat(2, 3.5f)),
                scale: site.RandomFloat(0.9f, 1.4f)
            );
        }
    }
}
