/*
 * Builds a lava arena: a round stone island with a causeway toward +Y, lying in a glowing liquid
 * sheet with a volcano on the horizon. Build creates one Site and passes it through the Add
 * methods, which fill its meshes, props, lamps and sounds. HeightAt is the shared rule for where
 * land ends: the terrain, its heat colour, the slag, the dead trees and the rock sizes depend on
 * it. Many steps draw random values from the same site, so adding, removing or moving a draw
 * changes what later steps get.
 */
namespace Orvane.Art.Places;

internal static class Ember
{
    /// <summary>
    /// Must stay above the -1.3 bed that HeightAt gives open lava and below the island's ground, or
    /// the liquid would vanish or flood the floor. At -0.55 it stands 0.75 above the bed.
    /// </summary>
    private const float LavaLevel = -0.55f;
    /// <summary>
    /// Ties the hollow that HeightAt sinks for the floor to the reach of the stones that fill it.
    /// </summary>
    private const float PlatesRadius = 15.4f;

    private static readonly Paint Heat = Paint.Glowing(0xD8380C, glow: 0.45f);

    public static Site Build()
    {
        var site = new Site("ember", Palette.Ember, Polygon.Regular(sides: 14, radius: 15.6f), seed: 31)
        {
            TerrainHeight = HeightAt,
        };
        site.AddTerrain(GroundPaintAt, cell: 1);
        // The lava is one flat sheet, and the terrain alone decides where it shows: ground higher
        // than LavaLevel covers it.
        Land.AddTerrainMesh(site.Liquid, cell: 1.4f, spot =>
            site.Liquid.VertexAt(spot.AtHeight(LavaLevel), paint: LavaPaintAt(spot))
        );
        AddSlag(site);
        AddBasaltPlates(site);
        AddGate(site);
        AddSurroundings(site);
        AddVolcano(site, new(-38, -2, 100));
        site.AddMountains(distance: 115, height: 30, foot: 0x1C1828, peak: 0x38304A);
        // Starting at 30 gives bearings 30, 90, 150 and so on, which leaves bearing 0, the gate's
        // direction, without a lamp.
        foreach (float bearing in EvenBearings(count: 6, first: 30))
        {
            site.AddLamp(Polar(bearing, 19.5f).AtHeight(1.2f), colour: 0xFF6A28, range: 9, intensity: 1.1f, halo: 0);
            site.AddAmbience("lava", Polar(bearing + 10, 20.5f).AtHeight(LavaLevel));
        }

        return site;
    }

    private static float HeightAt(Vector2 spot)
    {
        float away = spot.Length();
        // Subtracting noise makes the coast bulge outward unevenly, while the plain distance in
        // away keeps the paved hollow round.
        float shore = away - Noise(spot, size: 5, seed: 2) * 3.5f;
        // SmoothStep takes its two edges first, and edges in falling order make the result fall:
        // full land up to 15.4, none from 17.6. The second product is the causeway, full within
        // 3.5 of the middle line and gone at 5.5. Max joins both without raising the ground where
        // they overlap.
        float island = MathF.Max(
            SmoothStep(17.6f, 15.4f, shore),
            SmoothStep(5.5f, 3.5f, MathF.Abs(spot.X)) * SmoothStep(0, 5, spot.Y)
        );
        // Far land rises in patches where the noise is high, and the bias of up to 0.12 makes it
        // more common with distance. The second factor is zero until 20.5, which keeps a moat of
        // lava beyond the island's edge at 17.6.
        float beyond =
            SmoothStep(0.36f, 0.5f, Noise(spot, size: 15, seed: 5) + SmoothStep(25, 70, away) * 0.12f)
            * SmoothStep(20.5f, 25, shore);
        // Lowers the ground by the full PavingDepth inside 13.9 and returns to GroundHeight at
        // 15.9, so the stones have room to lie in.
        float level = Land.GroundHeight - Land.PavingDepth * SmoothStep(PlatesRadius + 0.5f, PlatesRadius - 1.5f, away);
        // Hills are multiplied by beyond as well, so they lift only the far land and leave the
        // lava bed level.
        return float.Lerp(-1.3f, level, MathF.Max(island, beyond))
            + beyond * Noise(spot, size: 9, seed: 6) * 4 * SmoothStep(24, 50, away);
    }

    /// <summary>
    /// Heat starts at height -0.15, above the lava surface, so the bank already warms before it
    /// dips under, and is complete at -1.1.
    /// </summary>
    private static Paint GroundPaintAt(Vector2 spot) =>
        Blend(0x383544, 0x524E5E, Noise(spot, size: 3, seed: 8))
            .MixedWith(Heat, SmoothStep(-0.15f, -1.1f, HeightAt(spot)));

    private static Paint LavaPaintAt(Vector2 spot)
    {
        // Two ramps that meet at 0.5 make a three-colour scale: dark up to 0.25, the middle colour
        // at exactly 0.5, brightest from 0.75.
        float flow = Noise(spot, size: 2.6f, seed: 12);
        return Blend(
                Paint.Glowing(0x8A1406, glow: 0.3f),
                Paint.Glowing(0xF02C0A, glow: 0.55f),
                SmoothStep(0.25f, 0.5f, flow)
            )
            .MixedWith(Paint.Glowing(0xFF5014, glow: 0.7f), SmoothStep(0.5f, 0.75f, flow));
    }

    private static void AddSlag(Site site)
    {
        // The -0.9 limit keeps slag off the banks, where the bed rises. The query is lazy, so each
        // floe's threshold draw is followed by its inset draw; turning it into a list first would
        // reorder the random values.
        var floes = Land.Flagstones(reach: 30, size: 1.25f)
            .Where(floe =>
                HeightAt(floe.Centre) < -0.9f && Noise(floe.Centre, size: 4, seed: 13) > site.RandomFloat(0.36f, 0.62f)
            );
        foreach (var floe in floes.Select(floe => floe.Inset(site.RandomFloat(0.04f, 0.2f))))
        {
            // Each floe is a fan of triangles around a raised heart, 0.14 above the lava against
            // 0.05 at the rim. The rim corners copy the heart and so keep its upward normal, which
            // shades the floe as if it were flat.
            var heart = site.Liquid.VertexAt(floe.Centre.AtHeight(LavaLevel + 0.14f), paint: 0x2C1C24) with
            {
                Normal = Vector3.UnitY,
            };
            Vertex RimCorner(Vector2 spot) =>
                heart with
                {
                    Position = spot.AtHeight(LavaLevel + 0.05f),
                    Paint = Paint.Glowing(0x58140C, glow: 0.15f),
                };
            foreach (var (from, to) in floe.Edges)
                site.Liquid.Triangle(heart, RimCorner(from), RimCorner(to));
        }
    }

    private static void AddBasaltPlates(Site site)
    {
        const float seal = 3.6f;
        // Ring 1 is the band from 1.5 to 2.6, darkened as a ground for the runes, which stand at
        // its middle radius of 2.05.
        site.AddPavingRings([1.5f, 2.6f, seal], length: 1.5f, (ring, _) =>
            site.RandomStonePaint() * (ring == 1 ? 0.75f : 1)
        );
        site.BuildInto(site.Floor, () =>
        {
            site.Floor.With(Heat).FlatRing(Up(Land.InlayHeight), radius: 2.6f, width: 0.08f);
            site.Floor.FlatStar(Up(Land.InlayHeight), rays: 7, outer: 1.25f, inner: 0.45f);
            foreach (float bearing in EvenBearings(12))
                site.AddRune(Polar(bearing, 2.05f).AtHeight(Land.InlayHeight), bearing, size: 0.65f);
        });

        // Taken after the seal is laid and before the plates, so the recolouring below leaves the
        // seal untouched.
        int start = site.Floor.Vertices.Length;
        foreach (var plate in Land.Flagstones(PlatesRadius, size: 1.5f))
        {
            // Cuts away the part of a plate nearer the centre than 3.55, which tucks its edge 0.05
            // under the seal's rim at 3.6. The area test then drops slivers left by the cut.
            var fitted = plate.Clip(-Vector2.Normalize(plate.Centre), limit: -seal + 0.05f).WithoutShortEdges(0.1f);
            if (fitted.Area > 0.2f)
                site.AddPavingStone(fitted, site.RandomStonePaint(), bevel: 0.08f);
        }

        // Only a few gaps in the floor glow, because more light would distract players from the fight.
        foreach (ref var corner in site.Floor.Vertices[start..])
        {
            // Veins follow the line where the noise crosses 0.5: a difference of 0.02 gives about
            // 0.93, and 0.06 or more gives nothing. Corners below zero take the glow at full
            // strength, while those above get only a dull tint.
            float vein = SmoothStep(0.06f, 0.012f, MathF.Abs(Noise(corner.Position.XZ(), size: 9, seed: 15) - 0.5f));
            corner.Paint =
                corner.Position.Y < 0
                    ? corner.Paint.MixedWith(site.Palette.Glow, vein)
                    : corner.Paint.MixedWith(0x5C3C40, vein * 0.4f);
        }
    }

    private static void AddGate(Site site)
    {
        site.BuildObstacle(new(0, 15.2f), bearing: 0, () => site.AddStairs(width: 6.4f, steps: 3, landing: 3));
        // The factor side mirrors everything across the middle line, so the two horns bend outward
        // and then lean back toward each other.
        foreach (int side in BothSides)
        {
            site.BuildObstacle(new(side * 4.2f, 17.6f), bearing: 0, () =>
            {
                site.AddWall(length: 2, height: 1.8f, course: 0.6f, thickness: 2);
                site.Shape.BuildFaceted(() =>
                    site.Shape.BuildPainted(
                        () =>
                            site.Shape.Spike(
                                Up(1.6f),
                                new(side * 2.4f, 5.5f, 0),
                                new(-side * 2.6f, 8.6f, 0),
                                width: 0.95f,
                                thickness: 0.95f,
                                steps: 8,
                                sides: 6
                            ),
                        (point, _) => site.Palette.Rock.MixedWith(Heat, SmoothStep(5, 9, point.Y))
                    )
                );
            });
            site.BuildObstacle(new(side * 4.4f, 14.9f), bearing: 0, site.AddBrazier);
            site.BuildObstacleFacingCentre(bearing: side * 27, distance: 15.5f, () => site.AddBanner());
        }

        site.BuildObstacle(new(0, 18.3f), bearing: 0, () =>
            site.BuildAt(Up(0.8f), bearing: 0, () => site.AddSkull(site.Palette.Glow, isHorned: true), scale: 2.8f)
        );
    }

    private static void AddBasaltColumns(Site site)
    {
        Vector2[] spots =
        [
            Vector2.Zero,
            .. EvenBearings(6).Select(bearing => Polar(bearing, 0.86f)),
            .. EvenBearings(count: 3, first: 30).Select(bearing => Polar(bearing, 1.5f)),
        ];
        foreach (var spot in spots)
        {
            // Columns get shorter away from the middle: the factor is 2.6 at the centre, about 1.5
            // on the inner ring and about 0.7 on the outer one.
            float height = site.RandomFloat(0.55f, 1.1f) * (2.6f - spot.Length() * 1.25f);
            // The lowest ring, at -1.2, is painted with heat and the next, at 0.1, is plain stone,
            // so the glow fades out near the ground. The height test lightens just the flat top.
            site.Shape.BuildPainted(
                () =>
                    site.Shape.BuildFaceted(() =>
                        site
                            .Shape.With(site.RandomStonePaint() * 0.85f)
                            .Lathe(
                                spot.AtHeight(0),
                                sides: 6,
                                (0.48f, -1.2f),
                                (0.48f, 0.1f),
                                (0.48f, height - 0.06f),
                                (0.41f, height),
                                (0, height)
                            )
                    ),
                (point, paint) =>
                    point.Y < -1 ? Heat
                    : point.Y > height - 0.01f ? paint * 1.25f
                    : paint
            );
        }
    }

    private static void AddSurroundings(Site site)
    {
        AddColumns(site);
        AddDeadTrees(site);
        AddCrystalsAndRocks(site);
    }

    private static void AddColumns(Site site)
    {
        var columns = site.CreateProps("columns", count: 3, () => AddBasaltColumns(site));
        foreach (float bearing in (float[])[-162, -131, -100, -72, -41, 43, 66, 97, 127, 170])
        {
            site.PlaceObstacle(
                site.PickRandom(columns),
                Polar(bearing, 17.3f),
                scale: MathF.Abs(bearing) > 120 ? 0.65f : site.RandomFloat(0.95f, 1.25f)
            );
        }
        var columnSpots = site.RandomSpots(count: 44, nearest: 22, furthest: 60, room: 2.6f, spot =>
            !Land.WouldHideFighters(spot, height: 6) && MathF.Abs(spot.X) > 5
        );
        // Growth with distance keeps far columns visible: the factor is 1 at 22 and 2 at 44.
        foreach (var spot in columnSpots)
        {
            site.PlaceObstacle(
                site.PickRandom(columns),
                spot,
                scale: site.RandomFloat(0.8f, 1.3f) * spot.Length() / 22
            );
        }
    }

    private static void AddDeadTrees(Site site)
    {
        var trees = site.CreateProps("dead_tree", count: 2, () => site.AddDeadTree(bark: 0x2C2830, tips: 0x583430));
        foreach (float bearing in (float[])[-113, -56, 54, 74])
            site.PlaceObstacle(site.PickRandom(trees), Polar(bearing, 16.5f), scale: site.RandomFloat(0.9f, 1.1f));
        // A height above -0.1 means dry land, well clear of the lava at -0.55.
        var treeSpots = site.RandomSpots(count: 18, nearest: 24, furthest: 50, room: 1.5f, spot =>
            HeightAt(spot) > -0.1f && !Land.WouldHideFighters(spot, height: 5)
        );
        foreach (var spot in treeSpots)
            site.PlaceObstacle(site.PickRandom(trees), spot, scale: site.RandomFloat(1, 1.6f));
    }

    private static void AddCrystalsAndRocks(Site site)
    {
        var shards = site.CreateProp("shards", () => site.AddCrystals(0x241A34, Paint.Glowing(0xC82C18, glow: 0.3f)));
        var rocks = site.CreateProps("rock", count: 2, () => site.AddRock());
        foreach (var spot in site.RandomSpots(count: 14, nearest: 15.6f, furthest: 17, room: 0.6f))
            site.PlaceObstacle(shards, spot, scale: site.RandomFloat(0.35f, 0.6f));
        // Rocks on low ground grow so that they still break the surface: on the -1.3 bed they gain
        // 0.65, on ground above zero nothing.
        foreach (var spot in site.RandomSpots(count: 50, nearest: 16, furthest: 34, room: 0.8f))
        {
            site.PlaceObstacle(
                site.PickRandom(rocks),
                spot,
                scale: site.RandomFloat(0.4f, 0.9f) - MathF.Min(HeightAt(spot), 0) * 0.5f
            );
        }
        var bones = site.CreateProp("bones", site.AddBones);
        foreach (var spot in site.RandomSpots(count: 5, nearest: 8, furthest: 14, room: 2))
            site.PlaceOnSlope(bones, spot);
    }

    private static void AddVolcano(Site site, Vector3 foot)
    {
        const int columns = 64;
        (float Radius, float Height)[] slope = [(0, 27), (6, 31), (9, 27), (15, 19), (24, 11), (36, 4), (52, -2)];
        site.Horizon.BuildFaceted(() => site.Horizon.Sheet(columns, rows: slope.Length - 1, (column, row) =>
            {
                // The sheet visits column 64 as well as 0, and the remainder gives both the same
                // random values, which closes the seam.
                int line = column % columns;
                // A stream uses one random value for its whole column, so it runs unbroken from
                // the crater and stops where the rising threshold passes it. A value of 0.9 glows
                // through row 4 and ends before row 5.
                bool flows = row == 0 || CellRandom(line, row: 0, seed: 21) > 0.58f + row * 0.075f;
                float swell = flows ? 0.95f : 0.92f + 0.2f * CellRandom(line, row, seed: 23);
                // The sideways shift stays under one column's width, so neighbouring columns can't
                // cross.
                var spot = Polar(
                    (line + CellRandom(line, row, seed: 22) * 0.8f) * 360 / columns,
                    slope[row].Radius * swell
                );
                return site.Horizon.VertexAt(
                    foot + spot.AtHeight(slope[row].Height),
                    paint: flows ? site.Palette.Glow : 0x1C1828
                );
            }));
        site.AddAmbience("eruption", foot + Up(30));
    }
}
