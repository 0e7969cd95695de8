/*
 * Builds four landmarks: a powder keg on a cart, a mine head, a burning pyre and a great horn on
 * trestles. Each public method calls private helpers that draw one piece apiece, and adds the
 * ambience, lamps or repeated props itself. The pieces do not pass positions to one another, so
 * where two must meet, such as fuse and sparks, the numbers are repeated and have to be changed
 * together. The extension helpers at the end draw small props around a local origin, and AddWheel
 * serves three of the landmarks.
 */
using Orvane.Art.Places;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Landmarks;

internal static partial class WoodenLandmarks
{
    /// <summary>
    /// Shared by the charred beams of the pyre and the horns of its straw figure.
    /// </summary>
    private static readonly Paint Soot = 0x2C2420;

    public static void BuildThunderKeg(this Site site)
    {
        // Used for both the sign and the studs on the small barrels, so they glow alike.
        Paint spark = Paint.Glowing(0xFFE050, glow: 0.9f);
        AddKegCart(site);
        AddKeg(site);
        AddLightningSign(site, spark);
        site.AddCoinHeap(new(1.9f, -0.02f, -1.1f), radius: 0.95f);
        AddSmallBarrels(site, spark);
        AddFuse(site);
        // The sparks sit exactly on the last point of the fuse, so move both together.
        site.AddAmbience("sparks", new(1, 3.35f, -0.2f));
        site.AddLamp(new(0, 2.2f, -2), colour: 0xFFE070, range: 5, intensity: 0.6f, halo: 0.8f);
    }

    private static void AddKegCart(Site site)
    {
        var shape = site.Shape;
        // The 0.3 added to z centres the cart under the keg, which lies at z 0.3. The wheels' hubs
        // are at 0.62 with a radius of 0.72, so the rims sink 0.1 into the ground.
        foreach (int side in BothSides)
        {
            shape
                .With(Timber)
                .Beam(new(-2.2f, 0.75f, side * 0.75f + 0.3f), new(2.1f, 0.75f, side * 0.75f + 0.3f), width: 0.2f);
            foreach (float x in (float[])[-1.35f, 1.35f])
                site.AddWheel(new(x, 0.62f, side * 1.15f + 0.3f), radius: 0.72f);
        }
    }

    private static void AddKeg(Site site)
    {
        var shape = site.Shape;
        Paint oak = 0x9C5C34;
        // The roll of 90 lays the keg's axis along x, so heights inside this callback run along
        // its length. Above the cart's beams its underside is at about 0.81, so it rests on them
        // at 0.75 with their width of 0.2.
        shape.AddPlaced(new(0, 1.85f, 0.3f), Turns.Euler(pitch: 0, yaw: 0, roll: 90), scale: 1, () =>
        {
            // The paint callback tints the keg stave by stave. Dividing by 18 and cutting off the
            // fraction gives 20 cells, one for each of the 20 sides: bearing 40 falls in cell 2.
            // Row and seed are fixed, so a stave keeps its tone along its whole length. Change the
            // 18 if the number of sides changes.
            shape.BuildPainted(
                () =>
                    shape
                        .With(oak)
                        .Lathe(
                            Vector3.Zero,
                            sides: 20,
                            (0, -1.75f),
                            (0.98f, -1.75f),
                            (1.2f, -0.9f),
                            (1.28f, 0),
                            (1.2f, 0.9f),
                            (0.98f, 1.75f),
                            (0, 1.75f)
                        ),
                (point, paint) =>
                    paint * (0.85f + 0.3f * CellRandom(column: (int)(BearingOf(point.XZ()) / 18), row: 0, seed: 3))
            );
            foreach (float height in (float[])[-1.45f, -0.75f, 0.75f, 1.45f])
            {
                // This is the hoop's radius, shrinking towards the ends to follow the keg's bulge.
                // At 0.75 it is about 1.24 against the keg's 1.21, and at 1.45 about 1.09 against
                // 1.06, so the hoops stay just outside the wood.
                float thickness = 1.3f - 0.1f * height * height;
                shape.With(Gold).Lathe(Up(height - 0.11f), sides: 20, (thickness, 0), (thickness, 0.22f));
            }
        });
    }

    private static void AddLightningSign(Site site, Paint spark)
    {
        var shape = site.Shape;
        // The bolt stands at z -1.02, just beyond the keg's belly, which reaches 0.3 - 1.28 =
        // -0.98.
        shape
            .With(spark)
            .Extrude(
                new(0, 1.9f, -1.02f),
                thickness: 0.12f,
                new(0.3f, 0.78f),
                new(0.02f, 0.12f),
                new(0.42f, 0.12f),
                new(-0.3f, -0.85f),
                new(-0.08f, -0.1f),
                new(-0.45f, -0.1f),
                new(-0.1f, 0.78f)
            );
    }

    private static void AddSmallBarrels(Site site, Paint spark)
    {
        var shape = site.Shape;
        foreach (var (x, z, size) in new[] { (-2.55f, -0.9f, 1.15f), (-1.75f, -1.35f, 0.85f), (-2.75f, 0.5f, 1.3f) })
        {
            site.BuildAt(new(x, 0, z), bearing: 0, () => site.AddBarrel(Vector3.Zero), size);
            // The stud is drawn outside BuildAt and is not scaled with its barrel, so its height
            // is multiplied by the size here: 1.15 * 0.95 is about 1.09.
            shape.With(spark).Ball(new(x, size * 0.95f, z), new(0.14f), sides: 6, bands: 3);
        }
    }

    private static void AddFuse(Site site)
    {
        var shape = site.Shape;
        // The fuse starts at y 3.1, about where the keg's surface lies at x 0.4 (1.85 + 1.24), and
        // thins towards its burning end.
        shape
            .With(0xC8B890)
            .Tube(
                [
                    new(new(0.4f, 3.1f, 0.3f), radius: 0.06f),
                    new(new(0.6f, 3.45f, 0.1f), radius: 0.05f),
                    new(new(1, 3.35f, -0.2f), radius: 0.04f),
                ],
                sides: 5
            );
    }

    public static void BuildPithead(this Site site)
    {
        // One paint for the lanterns and for the crystals in the cart.
        Paint glow = Paint.Glowing(0xA8E828, glow: 0.8f);

        AddShaft(site);
        AddWindingTower(site);
        AddMineCart(site, glow);
        site.AddHangingLantern(new(-2.05f, 1.1f, -0.4f), cord: 0.1f, size: 0.42f, glow);
        site.AddHangingLantern(new(0.15f, 1.6f, -0.3f), cord: 0.15f, size: 0.42f, glow);
        // The smoke rises from the middle of the shaft, so it shares the shaft's x and z.
        site.AddAmbience("smoke", new(-0.9f, 0.3f, 0.5f));
        site.AddLamp(new(0.4f, 1.5f, -1.4f), colour: 0xB8F040, range: 7, intensity: 1, halo: 1);
    }

    private static void AddShaft(Site site)
    {
        var shape = site.Shape;
        // The pit is a flat dark disc just above the ground, not a real hole.
        shape.With(0x10140C).Lathe(new(-0.9f, 0.06f, 0.5f), sides: 8, (1.25f, 0), (0, 0));
        // The bearings become 90, 180, 270 and 360, one for each side of a square frame. Each
        // timber lies 1.15 from the centre and is 0.3 thick, so its half-length of 1.3 ends flush
        // with its neighbours' outer faces.
        foreach (float bearing in EvenBearings(count: 4, first: 45))
        {
            site.BuildAt(
                new Vector3(-0.9f, 0.15f, 0.5f) + Polar(bearing + 45, 1.15f).AtHeight(0),
                bearing: bearing + 45,
                () => shape.With(Timber * 0.9f).Box(Vector3.Zero, new(2.6f, 0.34f, 0.3f))
            );
        }
    }

    private static void AddWindingTower(Site site)
    {
        var shape = site.Shape;
        // Two pairs of legs lean together around x -0.9, the middle of the shaft, and the spread
        // in z narrows from 0.85 at the feet to 0.4 at the top.
        foreach (int side in BothSides)
        {
            shape
                .With(Wood * 0.75f)
                .Beam(new(-2.5f, -0.2f, 0.5f + side * 0.85f), new(-0.95f, 3.5f, 0.5f + side * 0.4f), width: 0.24f);
            shape.Beam(new(0.7f, -0.2f, 0.5f + side * 0.85f), new(-0.85f, 3.5f, 0.5f + side * 0.4f), width: 0.24f);
            shape
                .With(Timber)
                .Beam(new(-2, 1.1f, 0.5f + side * 0.72f), new(0.2f, 1.1f, 0.5f + side * 0.72f), width: 0.16f);
        }

        shape.With(Iron).Rod(new(-0.9f, 2.95f, -0.15f), new(-0.9f, 2.95f, 1.15f), radius: 0.1f);
        // The rope leaves the wheel at its rim, 0.7 from the hub at x -0.9, and drops into the
        // shaft. It is drawn outside the turning part and so stays still.
        shape.Rod(new(-0.2f, 2.95f, 0.5f), new(-0.5f, 0.1f, 0.5f), radius: 0.035f, sides: 4);
        // Makes the wheel a separate part that turns a full circle around z, the direction of its
        // axle, in 12 seconds. The wheel must be drawn at the part's own origin, since any offset
        // would make it swing around the axle instead of spinning on it.
        site.BuildTurningPart("winding_wheel", new(-0.9f, 2.95f, 0.5f), new(0, 0, 360), seconds: 12, () =>
            site.AddWheel(Vector3.Zero, radius: 0.78f)
        );
    }

    private static void AddMineCart(Site site, Paint glow)
    {
        var shape = site.Shape;
        Paint sulphur = 0xC8B420;
        // Rails, wheels, tub and load share this frame, so the whole cart turns by 18 as one.
        shape.AddPlaced(new(1.75f, 0, -0.75f), Turns.Euler(pitch: 0, yaw: 18), scale: 1, () =>
        {
            foreach (int side in BothSides)
            {
                shape.With(Iron).Beam(new(-1.6f, 0.06f, side * 0.42f), new(1.5f, 0.06f, side * 0.42f), width: 0.1f);
                foreach (float x in (float[])[-0.5f, 0.5f])
                    site.AddWheel(new(x, 0.28f, side * 0.52f), radius: 0.27f);
            }

            // The tub widens from 0.75 to 1 along its length and from 0.45 to 0.66 across it. The
            // raised Squareness turns both rings from ovals into near rectangles.
            shape
                .With(Iron * 1.2f)
                .Loft(
                    [
                        new(Up(0.4f), Side: 0.75f, Front: 0.45f, Back: 0.45f) { Squareness = 6 },
                        new(Up(1.15f), Side: 1, Front: 0.66f, Back: 0.66f) { Squareness = 6 },
                    ],
                    sides: 12
                );
            // Six lumps lie in a ring at height 1.1, so that their tops rise above the tub's edge
            // at 1.15. Each draws its own random tone.
            foreach (float bearing in EvenBearings(6))
            {
                site.BuildAt(Polar(bearing, 0.42f).AtHeight(1.1f), bearing, () =>
                    shape.BuildFaceted(() =>
                        shape
                            .With(sulphur * site.RandomFloat(0.8f, 1.2f))
                            .Ball(Vector3.Zero, new(0.42f, 0.34f, 0.4f), sides: 6, bands: 3)
                    )
                );
            }
            site.BuildAt(Up(1.2f), bearing: 0, () => site.AddCrystals(root: 0x6C8010, glow, count: 5), scale: 0.55f);
        });
    }

    public static void BuildPyre(this Site site)
    {
        AddBurningBeams(site);
        site.AddFlames(
            new(0, 0.1f, 0),
            height: 2.5f,
            Paint.Glowing(0xC02C04, glow: 0.4f),
            Paint.Glowing(0xF09018, glow: 0.5f)
        );
        AddThrownFurniture(site);
        AddStrawFigure(site);
        site.AddAmbience("fire", new(-0.7f, 0.8f, -0.9f));
        site.AddAmbience("fire", new(0.8f, 1, -0.7f));
        site.AddAmbience("smoke", Up(3));
        site.AddFlickeringLamp(new(0, 1.6f, -1.6f), colour: 0xFF8838, range: 9, intensity: 1.2f, halo: 1.6f);
    }

    private static void AddBurningBeams(Site site)
    {
        var shape = site.Shape;
        // Even beams start far out and end low (2.3 and 2.1), odd ones start close in and end high
        // (1.6 and 2.6), which fills the pile in two layers. Each top is turned 20 degrees past
        // its foot, so the beams cross instead of meeting in a cone. Every third beam is sooty and
        // the rest get a random shade of wood.
        foreach (var (index, bearing) in EvenBearings(17).Index())
        {
            float reach = index % 2 == 0 ? 2.3f : 1.6f;
            shape
                .With(index % 3 == 0 ? Soot : Wood * site.RandomFloat(0.5f, 0.9f))
                .Beam(
                    Polar(bearing, reach).AtHeight(-0.2f),
                    Polar(bearing + 20, 0.25f).AtHeight(index % 2 == 0 ? 2.1f : 2.6f),
                    width: site.RandomFloat(0.18f, 0.28f)
                );
        }
    }

    private static void AddThrownFurniture(Site site)
    {
        var shape = site.Shape;
        site.BuildAt(new(-1.55f, 0.55f, -0.95f), bearing: 35, () => site.AddChair(), scale: 0.95f);
        // BuildAt is given only a bearing here, so the chair is tipped over by an inner AddPlaced
        // with a roll of 105 around the same origin.
        site.BuildAt(
            new(1.35f, 0.9f, -0.85f),
            bearing: -60,
            () =>
                shape.AddPlaced(Vector3.Zero, Turns.Euler(pitch: 0, yaw: 0, roll: 105), scale: 1, () =>
                    site.AddChair()
                ),
            scale: 0.9f
        );
        shape.AddPlaced(new(0.4f, 0.75f, -1.5f), Turns.Euler(pitch: 38), scale: 1, () =>
            site.AddWheel(Vector3.Zero, radius: 0.72f)
        );
        site.BuildAt(new(2.2f, 0, -0.9f), bearing: 20, () => site.AddCrate(Vector3.Zero, bearing: 0, size: 0.85f));
    }

    private static void AddStrawFigure(Site site)
    {
        var shape = site.Shape;
        // The figure starts at 1.9, below the beams' tops at 2.1 and 2.6, so its lower end is
        // hidden in the pile.
        site.BuildAt(Up(1.9f), bearing: 0, () =>
        {
            shape
                .With(0x8C6030)
                .Loft(
                    [new(Vector3.Zero, radius: 0.28f), new(Up(0.55f), radius: 0.52f), new(Up(0.95f), radius: 0.25f)],
                    sides: 7
                );
            shape.Ball(Up(1.2f), new(0.34f, 0.36f, 0.32f), sides: 8, bands: 5);
            // Arm, horn and eye are written once at positive x and mirrored. The arm begins inside
            // the body, and the eye is centred roughly on the surface of the head so that part of
            // it stands out.
            shape.AddMirrored(() =>
            {
                shape
                    .With(0x8C6030)
                    .Rod(new(0.35f, 0.75f, 0), new(1.35f, 1.25f, -0.15f), radius: 0.15f, endRadius: 0.1f);
                shape
                    .With(Soot)
                    .Spike(
                        new(0.2f, 1.4f, 0),
                        new(0.85f, 1.45f, 0),
                        new(0.7f, 2.05f, -0.1f),
                        width: 0.14f,
                        thickness: 0.14f,
                        steps: 5,
                        sides: 6
                    );
                shape
                    .With(Paint.Glowing(0xFFC040, glow: 1))
                    .Ball(new(0.14f, 1.24f, -0.28f), new(0.09f, 0.06f, 0.05f), sides: 6, bands: 3);
            });
        });
    }

    public static void BuildWarHorn(this Site site)
    {
        AddHornStand(site);
        AddHorn(site);

        (float X, float Z, int Cloth)[] banners =
        [
            (-2.75f, 1, 0xA82C2C),
            (-1, 1.3f, 0x2C5CA0),
            (0.8f, 1.3f, 0xC08C28),
            (2.8f, 1, 0x3C7C48),
        ];
        // The banners are set 0.9 below the ground, which shortens the visible poles.
        foreach (var (x, z, cloth) in banners)
            site.BuildAt(new(x, -0.9f, z), bearing: 0, () => site.AddBanner(cloth), scale: 1.05f);

        (float X, int Bearing, int Cloth)[] shields =
        [
            (-2.3f, 20, 0x2C5CA0),
            (-0.1f, -6, 0xA82C2C),
            (2.3f, -22, 0xC08C28),
        ];
        // The shields repeat three of the four banner colours as plain numbers, so recolour both
        // lists together.
        foreach (var (x, bearing, cloth) in shields)
            site.AddShield(new(x, 0.52f, -1.15f), bearing, cloth);
    }

    private static void AddHornStand(Site site)
    {
        var shape = site.Shape;
        // Each trestle is two beams that cross at z 0, 0.85 / 1.25 = 68 % of the way up. That is
        // about y 0.89 for the first and 1.19 for the second, and the horn lies in the forks
        // above.
        foreach (var (x, height) in new[] { (-1.35f, 1.05f), (1.15f, 1.5f) })
        {
            foreach (int side in BothSides)
            {
                shape
                    .With(Timber)
                    .Beam(
                        new(x - side * 0.15f, -0.2f, side * 0.85f),
                        new(x + side * 0.1f, height + 0.35f, side * -0.4f),
                        width: 0.2f
                    );
            }
        }
    }

    private static void AddHorn(Site site)
    {
        var shape = site.Shape;
        var horn = Ivory * 0.95f;
        // Lists the horn's centre line from mouthpiece to bell, with the radius growing from 0.12
        // to 0.9. The code below refers to these rings by index, so adding one means changing the
        // 4, the 5 and the list of bands.
        Ring[] bend =
        [
            new(new(-2.9f, 2.5f, 0), radius: 0.12f),
            new(new(-2.2f, 1.75f, 0), radius: 0.22f),
            new(new(-1.2f, 1.35f, 0), radius: 0.34f),
            new(new(0, 1.45f, 0), radius: 0.47f),
            new(new(1.1f, 1.85f, -0.1f), radius: 0.64f),
            new(new(2, 2.45f, -0.3f), radius: 0.9f),
        ];
        shape.With(horn).Tube(bend, sides: 14, capFirst: true, capLast: false);
        // Turns the bell's fittings along the last stretch of the horn. The tube is left open at
        // that end, and a dark dish, sunk from 0.18 at the edge to 0.02 in the middle, closes it.
        var mouth = Turns.Along(bend[5].Centre - bend[4].Centre, Vector3.UnitZ);
        shape.AddPlaced(bend[5].Centre, mouth, scale: 1, () =>
        {
            shape.With(Gold).Lathe(Vector3.Zero, sides: 18, (0.92f, -0.2f), (1.1f, 0.15f), (0.9f, 0.2f));
            shape.With(0x2C2030).Lathe(Vector3.Zero, sides: 18, (0.92f, 0.18f), (0, 0.02f));
        });
        // Leaves out the first and last rings because the direction is taken from the neighbours
        // on both sides. The band is scaled by the ring's Side, so on a radius of 0.47 its 1.08
        // becomes about 0.51, just outside the horn.
        foreach (int ring in (int[])[1, 2, 3, 4])
        {
            shape.AddPlaced(
                bend[ring].Centre,
                Turns.Along(bend[ring + 1].Centre - bend[ring - 1].Centre, Vector3.UnitZ),
                bend[ring].Side,
                () => shape.With(Gold).Lathe(Vector3.Zero, sides: 14, (1.08f, -0.22f), (1.14f, 0), (1.08f, 0.22f))
            );
        }
    }

    /// <summary>
    /// Builds a shield as stacked round layers, tilted back by 22 and turned by the bearing. The
    /// cloth's edge overlaps the steel rim, and the gold boss, with a radius of 0.22, covers the
    /// hole of 0.2 left in the middle.
    /// </summary>
    private static void AddShield(this Site site, Vector3 centre, float bearing, Paint cloth) =>
        site.Shape.AddPlaced(centre, Turns.Euler(pitch: 22, yaw: bearing), scale: 1, () =>
            site.Shape.BuildUpright(Vector3.Zero, () =>
            {
                site.Shape.With(Steel * 0.8f)
                    .Lathe(Vector3.Zero, sides: 14, (0.72f, -0.06f), (0.72f, 0.05f), (0.6f, 0.09f));
                site.Shape.With(cloth).Lathe(Vector3.Zero, sides: 14, (0.62f, 0.08f), (0.2f, 0.16f));
                site.Shape.With(Gold).Ball(Up(0.14f), new(0.22f, 0.16f, 0.22f), sides: 8, bands: 3, lowest: 0);
            })
        );

    /// <summary>
    /// Draws a wheel of radius 1 around the hub and lets the placement scale it, so its thickness
    /// grows with the radius too: at 0.72 the rim is 0.2 * 0.72 = 0.144 wide. Its axis runs along
    /// z.
    /// </summary>
    private static void AddWheel(this Site site, Vector3 hub, float radius) =>
        site.Shape.AddPlaced(hub, Quaternion.Identity, radius, () => site.Shape.BuildUpright(Vector3.Zero, () =>
            {
                // The last point repeats the first, which closes the rim's rectangular section on
                // all four sides.
                site.Shape.With(Wood * 0.8f)
                    .Lathe(Vector3.Zero, sides: 16, (0.8f, -0.1f), (1, -0.1f), (1, 0.1f), (0.8f, 0.1f), (0.8f, -0.1f));
                // Each bar spans the whole wheel, so four of them, 45 degrees apart, give eight
                // spokes. Going on to 180 would draw the first bar twice. Their half-length of
                // 0.875 ends inside the rim, between 0.8 and 1.
                foreach (float bearing in EvenlySpaced(first: 0, last: 135, count: 4))
                {
                    site.Shape.With(Wood)
                        .Box(Vector3.Zero, new(1.75f, 0.12f, 0.13f), Turns.Euler(pitch: 0, yaw: bearing));
                }
                site.Shape.With(Iron).Lathe(Vector3.Zero, sides: 8, (0.2f, -0.16f), (0.2f, 0.16f), (0, 0.18f));
            }));

    /// <summary>
    /// Builds a chair standing on its local origin, with its back at z 0.36. The rear legs are 1.7
    /// tall and double as posts for the back, and the two slats span the gap between them.
    /// </summary>
    private static void AddChair(this Site site)
    {
        site.Shape.With(Wood).Box(Up(0.6f), new(0.85f, 0.12f, 0.85f));
        site.Shape.AddMirrored(() =>
        {
            site.Shape.With(Wood * 0.8f).Box(new(0.36f, 0.3f, -0.36f), new(0.12f, 0.6f, 0.12f));
            site.Shape.Box(new(0.36f, 0.85f, 0.36f), new(0.12f, 1.7f, 0.12f));
        });
        foreach (float height in (float[])[1.05f, 1.5f])
            site.Shape.With(Wood * 1.1f).Box(new(0, height, 0.36f), new(0.74f, 0.24f, 0.07f));
    }
}
