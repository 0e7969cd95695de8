/*
 * Describes two stronghold scenes, a storm keep and a night keep, and models the things that stand
 * in them. Each Build method hands the shared Build method a theme: colours, a floor with its
 * paint functions, and callbacks that add the landmark, moat decoration, supplies and trees. The
 * callbacks work around their own zero point, so one helper can serve several places: AddCoil and
 * AddLanternTree are used both in the moat and, through site.BuildAt, beside the landmark. Flat
 * floor drawings go to site.Floor at Land.InlayHeight, and solid models go to site.Shape.
 */
using Orvane.Art.Landmarks;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Territory
{
    private static readonly Palette Storm = new(
        Stone: 0x6C7890,
        OtherStone: 0x4C5870,
        Rock: 0x485064,
        Cover: 0x4C6858,
        Cloth: 0xC08820,
        Paint.Glowing(0xFFE068, glow: 0.5f)
    );
    private static readonly Palette Night = new(
        Stone: 0x5C64A0,
        OtherStone: 0x404888,
        Rock: 0x3C4478,
        Cover: 0x98A4DC,
        Cloth: 0x6C34A0,
        Paint.Glowing(0xFFC860, glow: 0.6f)
    );
    private static readonly Palette Wyrm = new(
        Stone: 0x94786C,
        OtherStone: 0x745850,
        Rock: 0x685048,
        Cover: 0x88745C,
        Cloth: 0x1C7468,
        Paint.Glowing(0xFF9030, glow: 0.5f)
    );
    /// <summary>
    /// Colours the ball on top of a coil, set apart from the Storm palette so that either can be
    /// tuned alone.
    /// </summary>
    private static readonly Paint Spark = Paint.Glowing(0xE8B040, glow: 0.5f);

    public static Site BuildStormgate() =>
        Build(
            new(
                "keep_4",
                "bolt",
                Storm,
                Roof: 0xB07818,
                new(Dark: 0x34504C, Light: 0x5C7C60),
                new(Dark: 0x182C44, Light: 0x3C5C74),
                Peaks: 0x50607C
            )
            {
                Floor = new(
                    LongSlabs,
                    (site, spot) =>
                    {
                        // The random blend varies from call to call, but the noise depends on the
                        // spot, so neighbouring slabs fall into the same patch. Where it exceeds
                        // 0.56 the slab is darkened to 0.72 and made glossy, which reads as wet
                        // stone.
                        var slate = Blend(0x3C4860, 0x586880, site.RandomFloat());
                        return Noise(spot, size: 3.5f, seed: 14) > 0.56f
                            ? (slate * 0.72f) with
                            {
                                Gloss = 0.9f,
                                Metal = 0.25f,
                            }
                            : slate;
                    },
                    _ => 0x202838
                )
                {
                    AddDecoration = AddLightningConductors,
                },
                AddLandmark = AddStormGate,
                AddMoatDecoration = site => AddCoil(site, height: 4.6f),
                AddSupplies = site => AddCoil(site, height: 1.9f),
                AddTree = site => site.AddPine(dark: 0x14302C, light: 0x3C6450),
            }
        );

    /// <summary>
    /// The floor multiplies two ramps, so pale patches need both high noise and distance from the
    /// centre line. Up to 3 from the middle the second ramp is 0 and the path stays plain. At 7.5
    /// from the middle with noise 0.6 both ramps give 0.5, so the pale share is 0.5 * 0.5 * 0.8 =
    /// 0.2. The gloss is set on the mixed result and therefore covers the whole floor.
    /// </summary>
    public static Site BuildLongnight() =>
        Build(
            new(
                "keep_5",
                "moon",
                Night,
                Roof: 0x582C8C,
                new(Dark: 0x5C6CB0, Light: 0x8C9CD8),
                new(Dark: 0x10184C, Light: 0x30408C),
                Peaks: 0x98A8E0
            )
            {
                Floor = new(
                    Rings,
                    (site, spot) =>
                        Blend(0x4C5474, 0x646C90, site.RandomFloat())
                            .MixedWith(
                                0x98A0C0,
                                SmoothStep(0.45f, 0.75f, Noise(spot, size: 4, seed: 9))
                                    * SmoothStep(3, 12, MathF.Abs(spot.X))
                                    * 0.8f
                            ) with
                        {
                            Gloss = 0.5f,
                        },
                    _ => 0x141840
                )
                {
                    AddDecoration = AddStarsAndMoons,
                },
                AddLandmark = AddMoon,
                AddMoatDecoration = site => AddLanternTree(site, size: 1.5f),
                AddSupplies = AddSnowAndLanterns,
                AddLight = site => site.AddLantern(),
                AddTree = site => site.AddPine(dark: 0x14285C, light: 0x2C488C, snow: 0xA8B4E8),
            }
        );

    private static void AddSnowAndLanterns(Site site)
    {
        site.Shape.With(0xA8B4E8).Ball(Vector3.Zero, new(1.2f, 0.35f, 0.6f), sides: 9, bands: 3, lowest: 0);
        site.AddHangingLantern(new(-0.3f, 0.85f, -0.1f), cord: 0.02f, size: 0.6f, site.Palette.Glow);
        site.AddHangingLantern(new(0.45f, 0.65f, 0), cord: 0.02f, size: 0.45f, site.Palette.Glow);
    }

    /// <summary>
    /// Draws eight zigzag bolts outwards from the centre, then a zigzag line along either side of
    /// the bridge. Bolts are 45 degrees apart starting from 22.5, so none of them runs straight
    /// along the X or Z axis.
    /// </summary>
    private static void AddLightningConductors(Site site)
    {
        var floor = site.Floor.With(Paint.Glowing(0xA87418, glow: 0.2f));
        foreach (var (number, bearing) in EvenBearings(count: 8, first: 22.5f).Index())
        {
            var from = Polar(bearing, 4.9f);
            foreach (var (step, reach) in EvenlySpaced(first: 6.6f, last: 13.4f, count: 5).Index())
            {
                // Even steps swing 9 degrees one way and odd steps 9 degrees the other. The first
                // bolt therefore goes through bearings 31.5, 13.5, 31.5 and so on while its reach
                // grows.
                var to = Polar(bearing + (step % 2 == 0 ? 9 : -9), reach);
                // The test comes before drawing, so a segment that would end too near the side is
                // left out. Leaving the loop matters: skipping just this step would let the next
                // one draw a long line from the old point.
                if (MathF.Abs(to.X) > HalfWidth - 1)
                    break;
                // Narrows from 0.2 at the first step to 0.12 at the fifth, so the bolt tapers
                // outwards.
                floor.FlatLine(
                    from.AtHeight(Land.InlayHeight),
                    to.AtHeight(Land.InlayHeight),
                    width: 0.2f - step * 0.02f
                );
                // Gives a bolt at most one side branch, after its second segment for even numbers
                // and its third for odd ones, so that neighbours differ. A bolt cut short by the
                // width test may end before its branch.
                if (step == 1 + number % 2)
                {
                    floor.FlatLine(
                        to.AtHeight(Land.InlayHeight),
                        (to + Polar(bearing + 40, 2)).AtHeight(Land.InlayHeight),
                        width: 0.09f
                    );
                }
                from = to;
            }
        }

        foreach (int side in BothSides)
        {
            // X switches between 3.4 and 4.1 from point to point, and side mirrors the line.
            // Pairing the list with itself shifted by one turns 12 points into 11 joined segments.
            var line = EvenlySpaced(FrontZ, BridgeEndZ, count: 12)
                .Select((z, i) => new Vector3(side * (i % 2 == 0 ? 3.4f : 4.1f), Land.InlayHeight, z))
                .ToList();
            foreach (var (from, to) in line.Zip(line.Skip(1)))
                floor.FlatLine(from, to, width: 0.14f);
        }
    }

    /// <summary>
    /// Nearly every size is a share of height, so a coil keeps its proportions at 1.9, 3.3 or 4.6.
    /// Only the base stone's thickness and its lift are fixed.
    /// </summary>
    private static void AddCoil(Site site, float height)
    {
        var shape = site.Shape;
        Paint copper = new(Paint.Rgb(0xA86030), Metal: 0.6f, Gloss: 0.6f);
        site.AddStone(Up(0.15f), new(height * 0.28f, 0.5f, height * 0.28f), askew: 0);
        shape.With(Iron).Rod(Vector3.Zero, Up(height), radius: height * 0.05f, sides: 8);
        // Discs sit 0.09 of the height apart and are 0.06 thick, which leaves gaps between them.
        // Their inner edge at 0.06 lies just outside the rod's radius of 0.05.
        foreach (float at in EvenlySpaced(first: 0.28f, last: 0.82f, count: 7))
        {
            shape
                .With(copper)
                .Lathe(
                    Up(height * at),
                    sides: 12,
                    (height * 0.06f, -height * 0.03f),
                    (height * 0.12f, 0),
                    (height * 0.06f, height * 0.03f)
                );
        }
        // Centred on the rod's end and wider than the rod, so it hides the cut end. It takes the
        // whole coil to 1.09 times the given height.
        shape.With(Spark).Ball(Up(height), new(height * 0.09f), sides: 9, bands: 5);
    }

    private static void AddStormGate(Site site)
    {
        var shape = site.Shape;
        foreach (int side in BothSides)
        {
            site.BuildAt(new(side * 3.9f, 0, -0.2f), bearing: 0, () => AddCoil(site, height: 3.3f));
            // Each wall spans 1.65 to 2.85 from the middle and rises to 1.5. The arch is centred
            // at 1.45, slightly below the wall tops, so the two overlap.
            site.BuildAt(new(side * 2.25f, 0, 0.4f), bearing: 0, () =>
                site.AddWall(length: 1.2f, height: 1.5f, course: 0.5f, thickness: 1.3f)
            );
        }

        site.AddArch(new(0, 1.45f, 0.4f), radius: 1.75f, thickness: 0.75f, depth: 1.2f);
        // The lathe turns its profile about the vertical axis, giving a shallow dish that
        // BuildUpright then stands on edge. The painter measures distance from the centre in X and
        // Z, the plane of the dish before it is raised, so the painting has to stay inside
        // BuildUpright. Colour runs from bright at the centre to dark at 1.3. The rim at 1.8
        // reaches past the arch radius of 1.75 and the walls' inner faces, so no slit shows around
        // it.
        shape.AddPlaced(new(0, 1.45f, 0.35f), Quaternion.Identity, scale: 1, () =>
            shape.BuildUpright(Vector3.Zero, () =>
                shape.BuildPainted(
                    () => shape.Lathe(Vector3.Zero, sides: 24, (1.8f, 0), (1.1f, -0.1f), (0.5f, -0.25f), (0, -0.3f)),
                    (point, _) =>
                        Blend(
                            Paint.Glowing(0x7CB0E0, glow: 0.35f),
                            Paint.Glowing(0x102468, glow: 0.1f),
                            SmoothStep(0, 1.3f, point.XZ().Length())
                        )
                )
            )
        );
        site.AddAmbience("lightning", new(0, 1.5f, -0.4f));
        site.AddLamp(new(0, 1.6f, -1.8f), colour: 0xA8D0FF, range: 9, intensity: 0.7f, halo: 0.4f);
    }

    private static void AddStarsAndMoons(Site site)
    {
        var floor = site.Floor;
        Paint pale = Paint.Glowing(0x98A4CC, glow: 0.12f);
        Paint gold = Paint.Glowing(0xC08C38, glow: 0.1f);
        // A spot is a point on the ground whose Y is the scene's Z, which is why it is compared
        // with FrontZ and BackZ and needs AtHeight before drawing. These two names appear in a
        // pattern, so they have to remain constants.
        var spots = site.RandomSpots(count: 70, nearest: 6, furthest: 20, room: 0.7f, spot =>
            MathF.Abs(spot.X) < HalfWidth - 1 && spot.Y is > FrontZ and < BackZ
        );
        foreach (var spot in spots)
        {
            floor
                .With(site.RandomFloat() < 0.7f ? pale : gold)
                .FlatStar(
                    spot.AtHeight(Land.InlayHeight),
                    rays: site.RandomFloat() < 0.5f ? 4 : 8,
                    outer: site.RandomFloat(0.2f, 0.55f),
                    inner: 0.09f
                );
        }

        AddMoonPhases(floor, pale);
    }

    /// <summary>
    /// Draws seven moons along the centre line, from new to full, each as a dark disc, a pale ring
    /// and a lit part made of thin faces.
    /// </summary>
    private static void AddMoonPhases(Shape floor, Paint pale)
    {
        // Three moons lie on one side of the centre and four on the other, with nothing between
        // -6.6 and 6.6. Index runs over the joined list, so phase counts 0 to 6 without restarting
        // after the gap.
        var moons = EvenlySpaced(first: -11.5f, last: -6.6f, count: 3)
            .Concat(EvenlySpaced(first: 6.6f, last: 14, count: 4))
            .Index();
        foreach (var (phase, z) in moons)
        {
            floor.With(0x141840).Lathe(new(0, Land.InlayHeight, z), sides: 24, (0.95f, 0), (0, 0));
            // Raised 0.006 above the dark disc, as the lit part is, because surfaces at the same
            // height would flicker through each other.
            floor.With(pale).FlatRing(new(0, Land.InlayHeight + 0.006f, z), radius: 0.98f, width: 0.07f, sides: 24);
            // Runs from -1 at phase 0 through 0 at phase 3 to 1 at phase 6. The divisor is the
            // number of moons less one, so it must change with the counts above.
            float turn = phase / 6f * 2 - 1;
            Vector2[] rightEdge =
            [
                .. EvenlySpaced(first: 0, last: 180, count: 13).Select(bearing => Polar(bearing, 0.86f)),
            ];

            // Scales the right edge sideways to get the border between light and dark. At turn -1
            // it coincides with the right edge and nothing is lit, at 0 it is a straight line and
            // gives a half moon, and at 1 it is the mirrored edge and gives a full moon.
            Vector2[] shadowBorder = [.. rightEdge.Select(point => new Vector2(point.X * -turn, point.Y))];
            for (int i = 0; i + 1 < rightEdge.Length; i++)
            {
                floor
                    .With(pale)
                    .Face(
                        PointAt(rightEdge[i]),
                        PointAt(rightEdge[i + 1]),
                        PointAt(shadowBorder[i + 1]),
                        PointAt(shadowBorder[i])
                    );
            }

            Vector3 PointAt(Vector2 point) => (point + new Vector2(0, z)).AtHeight(Land.InlayHeight + 0.006f);
        }
    }

    /// <summary>
    /// Everything inside is in the tree's own units and grows with size, while the whole tree is
    /// sunk by 0.3 to bury its foot.
    /// </summary>
    private static void AddLanternTree(Site site, float size) =>
        site.BuildAt(
            Up(-0.3f),
            bearing: 0,
            () =>
            {
                // The lantern positions below are fixed numbers and are not taken from the
                // branches, so a change to the tree's shape means checking them by eye.
                site.AddDeadTree(bark: 0x2C2C50, tips: 0x8C9CD8);
                (float Bearing, float Reach, float Height)[] hangingLanterns =
                [
                    (170f, 1.2f, 2.3f),
                    (120, 1.3f, 1.9f),
                    (225, 1.3f, 2),
                    (60, 1.1f, 2.6f),
                    (290, 1.1f, 2.7f),
                ];
                foreach (var (bearing, reach, height) in hangingLanterns)
                {
                    site.AddHangingLantern(
                        Polar(bearing, reach).AtHeight(height),
                        cord: 0.25f,
                        size: 0.42f,
                        site.Palette.Glow
                    );
                }
                site.AddLamp(new(0, 1.8f, -1), colour: 0xFFC060, range: 8, intensity: 0.7f, halo: 0.9f);
            },
            size
        );

    private static void AddMoon(Site site)
    {
        var shape = site.Shape;
        // The ball, its painter, the bent bar, the stars, both lamps and the ambience follow this
        // point. The pedestal does not: its top at 0.4 reaches just into the ball, whose lowest
        // point is 0.35, so moving the moon means moving the pedestal too.
        Vector3 moonCentre = new(0, 1.85f, 0.4f);

        shape.BuildPainted(
            () => shape.Ball(moonCentre, new(1.5f), sides: 22, bands: 14),
            (point, _) =>
            {
                // Noise is sampled by direction from the centre, so the pattern does not depend on
                // the ball's radius. Mixing Z into both coordinates keeps the front and back from
                // showing the same patches.
                var direction = Vector3.Normalize(point - moonCentre);
                float darkAreas = Noise(
                    new Vector2(direction.X + direction.Z, direction.Y - direction.Z) * 2,
                    size: 1.1f,
                    seed: 21
                );
                return Blend(
                    Paint.Glowing(0x9CA4C8, glow: 0.14f),
                    Paint.Glowing(0x545C90, glow: 0.06f),
                    SmoothStep(0.46f, 0.56f, darkAreas)
                );
            }
        );

        shape
            .With(Gold)
            .BentBar(moonCentre, halfWidth: 2.15f, halfHeight: 2.15f, thickness: 0.13f, from: 95, to: 265, steps: 16);
        shape
            .With(Gold * 0.9f)
            .Lathe(new(0, -0.1f, 0.4f), sides: 10, (1.2f, 0), (0.9f, 0.2f), (0.25f, 0.35f), (0.2f, 0.5f));
        foreach (int side in BothSides)
        {
            site.BuildAt(new(side * 3.9f, 0, 0.3f), bearing: side * 30, () => AddLanternTree(site, size: 0.95f));
            shape
                .With(Gold)
                .BuildUpright(moonCentre + new Vector3(side * 2.2f, -0.15f, 0), () =>
                    shape.FlatStar(Vector3.Zero, rays: 8, outer: 0.5f, inner: 0.17f)
                );
        }

        shape.With(0x7C88B4).Ball(new(0, -0.15f, 0.6f), new(4.8f, 0.4f, 1.7f), sides: 16, bands: 3, lowest: 0);

        // The two lamps split the work. This one lights the scene without a halo and sits outside
        // the ball, 2.4 in front of its centre. The next has no range or intensity and adds only
        // the halo, from behind the moon.
        site.AddLamp(moonCentre + new Vector3(0, -0.2f, -2.4f), colour: 0xC8D4FF, range: 9, intensity: 0.45f, halo: 0);
        site.AddLamp(moonCentre + new Vector3(0, 0, 2), colour: 0xC8D4FF, range: 0, intensity: 0, halo: 2.4f);
        site.AddAmbience("glitter", moonCentre);
    }
}
