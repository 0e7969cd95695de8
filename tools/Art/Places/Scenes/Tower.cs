/*
 * Builds the scene "tower": a round stone platform above a sea of clouds, with a ring-shaped gate
 * at bearing 0, which is +Z. Build lays the dial first and then adds the rim, the gate and the
 * sky, all to the same Site. Radius and CloudLevel keep the parts aligned with each other. Several
 * helpers draw from the site's random numbers, so a random call that is added or moved changes the
 * look of what comes after it. Repeated things are created once as props and then placed many
 * times.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static class Tower
{
    private const float Radius = 17;
    private const int Sides = 24;
    private const float CloudLevel = -13;

    private static readonly Vector3 Moon = new(16, 20, 72);
    private static readonly Shades Cloud = new(Dark: 0x4C5084, Light: 0xC0B0C8);

    public static Site Build()
    {
        var site = new Site("tower", Palette.Tower, Polygon.Regular(sides: 12, radius: Radius - 1.4f), seed: 53);
        AddDial(site);
        AddRim(site);
        AddRingGate(site);
        AddSky(site);
        return site;
    }

    private static void AddDial(Site site)
    {
        Paint night = 0x404664;
        // This dark disc lies 0.1 lower than the paving, so that the joints between the stones
        // show a ground and not a hole.
        site.Floor.With(night * 0.6f).Lathe(Up(-0.1f), Sides, (Radius + 0.4f, 0), (0, 0));
        site.AddPavingRings(
            [2.6f, 3.8f, 5, 6.3f, 7.6f, 8.9f, 10.2f, 11.5f, 12.8f, 14.2f, 15.6f, Radius],
            length: 1.9f,
            (ring, _) =>
                (
                    ring switch
                    {
                        0 or 2 or 7 => night,
                        3 or 8 => 0x5A5080,
                        5 or 10 => 0x48628A,
                        _ => site.RandomStonePaint() * 0.9f,
                    }
                ) * site.RandomFloat(0.9f, 1.08f)
        );
        // AddRune takes no shape, so BuildInto is what sends the runes to the floor. The rune
        // circles use the glowing paint that is set here, so they must come before the stars,
        // which change the paint to gold.
        site.BuildInto(site.Floor, () =>
        {
            var floor = site.Floor.With(site.Palette.Glow with { Glow = 0.2f });
            float height = Land.InlayHeight;
            AddRuneCircles(site, floor, height);
            AddStars(floor, height);
        });
    }

    private static void AddRuneCircles(Site site, Shape floor, float height)
    {
        // The two lines of a circle lie 0.6 inside and 0.62 outside its runes: at 3.8 and 5.02,
        // and at 10.25 and 11.47. They frame the dial's radii 3.8 to 5 and 10.2 to 11.5, so change
        // both places together.
        foreach (var (radius, runes) in new[] { (4.4f, 20), (10.85f, 48) })
        {
            floor.FlatRing(Up(height), radius: radius - 0.6f, width: 0.07f, sides: 72);
            floor.FlatRing(Up(height), radius: radius + 0.62f, width: 0.07f, sides: 72);
            foreach (float bearing in EvenBearings(runes))
                site.AddRune(Polar(bearing, radius).AtHeight(height), bearing, size: 0.75f);
        }
    }

    private static void AddStars(Shape floor, float height)
    {
        floor.With(Gold).FlatStar(Up(height + 0.008f), rays: 4, outer: 2.45f, inner: 0.55f);
        floor.With(Gold * 0.8f).FlatStar(Up(height), rays: 4, outer: 1.7f, inner: 0.6f, first: 45);
        foreach (float bearing in EvenBearings(8))
        {
            // The line spans the gap between the two rune circles, from just past 5.02 to 10.25.
            // The star on it is raised by 0.008, because flat shapes at the same height would
            // flicker where they overlap.
            floor
                .With(Gold * 0.9f)
                .FlatLine(
                    Polar(bearing, 5.05f).AtHeight(height),
                    Polar(bearing, 10.25f).AtHeight(height),
                    width: 0.08f
                );
            floor.FlatStar(Polar(bearing, 7.6f).AtHeight(height + 0.008f), rays: 4, outer: 0.6f, inner: 0.2f, bearing);
        }
    }

    private static void AddRim(Site site)
    {
        // The side of a regular polygon is 2 * distance * tan(180° / sides). Here that is 2 * 16.7
        // * tan(7.5°), about 4.4, so that neighbouring rails meet.
        float sideLength = 2 * (Radius - 0.3f) * MathF.Tan(MathF.PI / Sides);
        var rail = site.CreateProp("balustrade", () => site.AddBalustrade(sideLength));
        // The bearings run from 7.5 to 352.5 in steps of 15. The filter drops the first and the
        // last, which leaves an opening of 30° for the stairs to the gate.
        foreach (float bearing in EvenBearings(Sides, first: 7.5f).Where(bearing => bearing is > 10 and < 350))
            site.PlaceObstacle(rail, Polar(bearing, Radius - 0.3f), scale: 1, bearing);
        site.Shape.With(site.Palette.Stone)
            .Lathe(
                Vector3.Zero,
                Sides,
                (Radius - 0.4f, -1.6f),
                (Radius + 0.5f, -0.7f),
                (Radius + 0.5f, -0.02f),
                (Radius - 0.2f, -0.02f)
            );
        // The shaft starts at height -17, below the sea of clouds, which lies at -16 where its
        // noise is zero. It ends at (Radius - 0.4, -1.6), the first point of the rim above, so
        // that no seam shows.
        site.Shape.With(site.Palette.OtherStone)
            .Lathe(Vector3.Zero, Sides, (Radius - 3, CloudLevel - 4), (Radius - 3, -5), (Radius - 0.4f, -1.6f));

        var obelisk = site.CreateProp("obelisk", () => site.AddObelisk(site.Palette.Glow));
        foreach (int side in BothSides)
        {
            foreach (float bearing in (float[])[30, 60, 90, 120])
            {
                site.PlaceObstacle(
                    obelisk,
                    Polar(side * bearing, 15.6f),
                    scale: bearing < 90 ? 1 : 0.4f,
                    bearing: side * bearing
                );
            }
            foreach (float bearing in (float[])[45, 75, 105])
                site.BuildObstacleFacingCentre(bearing: side * bearing, distance: 15.9f, () => site.AddBanner());
            site.BuildObstacleFacingCentre(bearing: side * 15, distance: 15.4f, site.AddBrazier);
            site.BuildObstacleFacingCentre(bearing: side * 150, distance: 15.6f, site.AddBrazier);
        }
    }

    private static void AddRingGate(Site site)
    {
        // The radius of the stone ring's middle line. The arches start 0.45 further in and are 0.9
        // thick, so they span 2.85 to 3.75, and the runes at 3.3 run along their middle.
        const float ring = 3.3f;
        site.BuildObstacle(new(0, 15), bearing: 0, () => site.AddStairs(width: 6.4f, steps: 3, landing: 5));
        site.Shape.With(site.Palette.Rock)
            .Lathe(new(0, 0, 19), sides: 8, (0, -7), (2.4f, -3), (4.4f, -0.6f), (4.4f, 0), (0, 0));
        site.BuildAt(new(0, 0.7f + ring, 19), bearing: 0, () =>
        {
            site.AddArch(Vector3.Zero, radius: ring - 0.45f, thickness: 0.9f, depth: 1.1f);
            // An arch is only the upper half of the ring. A second one, rolled by 180°, closes it.
            site.Shape.AddPlaced(Vector3.Zero, Turns.Euler(pitch: 0, yaw: 0, roll: 180), scale: 1, () =>
                site.AddArch(Vector3.Zero, radius: ring - 0.45f, thickness: 0.9f, depth: 1.1f)
            );
            // The start is offset by half a step, about 8.2°, so that no rune sits on the joints
            // of the two arches at 90° and 270°. The runes lie at z = -0.66, in front of the
            // arches' face at -0.55.
            foreach (float angle in EvenBearings(count: 22, first: 180f / 22 + 90))
            {
                site.Shape.With(site.Palette.Glow)
                    .BuildUpright(new(Polar(angle, ring), -0.66f), () =>
                        site.AddRune(Vector3.Zero, angle, size: 0.58f)
                    );
            }
            // The moving parts nest without touching. The outer hoop leaves 2.36 free inside, the
            // inner hoop reaches about 1.95 and leaves 1.81 free, and the heart reaches 1.3. Full
            // turns of 360° end where they began.
            site.BuildTurningPart("outer_ring", Vector3.Zero, new(0, 360, 0), seconds: 14, () =>
                AddHoop(site, radius: 2.5f, Turns.Euler(pitch: 70))
            );
            site.BuildTurningPart("inner_ring", Vector3.Zero, new(360, 0, 0), seconds: 9, () =>
                AddHoop(site, radius: 1.95f, Turns.Euler(pitch: 30, yaw: 0, roll: 60))
            );
            site.BuildTurningPart("heart", Vector3.Zero, new(0, -360, 0), seconds: 20, () =>
                site.Shape.BuildFaceted(() =>
                    site
                        .Shape.With(site.Palette.Glow)
                        .Lathe(Vector3.Zero, sides: 6, (0, -1.3f), (0.65f, -0.2f), (0.65f, 0.2f), (0, 1.3f))
                )
            );
            site.AddLamp(new(0, 0, -1), colour: 0xFFB860, range: 9, intensity: 0.8f, halo: 3.2f);
            site.AddAmbience("glitter", Vector3.Zero);
        });
    }

    /// <summary>
    /// The profile returns to its first point, which closes the hoop's cross-section. The turn
    /// tilts the hoop, because a level hoop that spins about the vertical axis would seem to stand
    /// still.
    /// </summary>
    private static void AddHoop(Site site, float radius, Quaternion turn) =>
        site.Shape.AddPlaced(Vector3.Zero, turn, scale: 1, () =>
            site
                .Shape.With(Gold)
                .Lathe(
                    Vector3.Zero,
                    sides: 28,
                    (radius, -0.12f),
                    (radius, 0.12f),
                    (radius - 0.14f, 0.12f),
                    (radius - 0.14f, -0.12f),
                    (radius, -0.12f)
                )
        );

    private static void AddSky(Site site)
    {
        AddSeaOfClouds(site);
        AddMoon(site);
        AddSingleClouds(site);
        AddOtherTowers(site);
        AddFloatingRocks(site);
    }

    private static void AddSeaOfClouds(Site site)
    {
        // The noise is sampled before the spot is stretched by 2.4. Cells of 2.2 thus end up 5.28
        // apart, and the billows grow by the same factor.
        Land.AddTerrainMesh(site.Liquid, cell: 2.2f, spot =>
        {
            float billow = Noise(spot, size: 6, seed: 2);
            var paint = Cloud.Dark.MixedWith(Cloud.Light, SmoothStep(0.3f, 0.9f, billow));
            return site.Liquid.VertexAt((spot * 2.4f).AtHeight(CloudLevel - 3 + billow * 5), paint: paint);
        });
    }

    private static void AddMoon(Site site)
    {
        site.LightShafts.BuildUpright(Moon, () =>
            site.LightShafts.With(0xFFF4C8).Lathe(Vector3.Zero, sides: 32, (4.5f, 0), (0, 0))
        );
        site.AddAmbience("moon", Moon);
    }

    private static void AddSingleClouds(Site site)
    {
        var clouds = site.CreateProps("cloud", count: 2, () =>
        {
            foreach (float x in EvenlySpaced(first: -1.7f, last: 1.7f, count: 5))
            {
                // The puffs shrink towards the ends of the cloud: at x = 1.7 the radius loses
                // 0.476, in the middle nothing.
                site.AddFoliage(
                    new(x, 0, site.RandomFloat(-0.6f, 0.6f)),
                    radius: site.RandomFloat(0.9f, 1.3f) - MathF.Abs(x) * 0.28f,
                    Vector3.Zero,
                    crownRadius: 1,
                    Cloud,
                    sides: 12
                );
            }
        });
        foreach (var spot in site.RandomSpots(count: 56, nearest: 25, furthest: 120, room: 5))
        {
            // Distance adds to the scale, 0.83 at 25 and 4 at 120, so that far clouds still look
            // large.
            site.PlaceProp(
                site.PickRandom(clouds),
                spot.AtHeight(CloudLevel + site.RandomFloat(0, 2)),
                scale: site.RandomFloat(2.5f, 4) + spot.Length() / 30
            );
        }
    }

    private static void AddOtherTowers(Site site)
    {
        var spire = site.CreateProp("spire", () => site.AddTurret(Vector3.Zero, radius: 2.6f, height: 18, 0x443C7C));
        (int Bearing, int Distance, float Scale)[] spires =
        [
            (-32, 48, 0.9f),
            (-22, 84, 1.25f),
            (27, 58, 1),
            (40, 40, 0.7f),
            (-70, 44, 1),
            (85, 50, 1.1f),
            (170, 70, 1),
        ];
        // The spires start at height -17, below the clouds, so a smaller scale also lowers their
        // tops: 0.7 gives a height of 12.6, and 1.25 gives 22.5.
        foreach (var (bearing, distance, scale) in spires)
            site.PlaceProp(spire, Polar(bearing, distance).AtHeight(CloudLevel - 4), scale, Quaternion.Identity);
    }

    private static void AddFloatingRocks(Site site)
    {
        var isle = site.CreateProp("isle", () =>
        {
            site.Shape.AddPlaced(Vector3.Zero, Turns.Euler(pitch: 180), scale: 1, () => site.AddRock(1.7f));
            site.Shape.With(site.Palette.Stone)
                .Lathe(Vector3.Zero, sides: 8, (0.7f, 0.1f), (1.15f, 0.3f), (1.15f, 0.55f), (0, 0.55f));
            site.BuildAt(Up(0.55f), bearing: 0, () => site.AddCrystals(0x6A4A2C, site.Palette.Glow), scale: 0.65f);
        });
        foreach (var spot in site.RandomSpots(count: 16, nearest: 22, furthest: 40, room: 3))
        {
            // Rocks on the -Z side stay at least 4 below the platform, while the others may float
            // up to 1.5 above it.
            site.PlaceProp(
                isle,
                spot.AtHeight(spot.Y < 0 ? site.RandomFloat(-7, -4) : site.RandomFloat(-4, 1.5f)),
                scale: site.RandomFloat(0.7f, 1.4f)
            );
        }
    }
}
