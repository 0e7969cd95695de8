/*
 * Draws named emblems as flat shapes, both onto floors and into model files. The table All pairs
 * each name with a paint and a drawing action, which works in x (east) and z (north) at height
 * zero and sets no paint itself. AddEmblem and Write therefore set the paint first and then run
 * the action: the former inside a scaled placement on an existing shape, the latter on a new shape
 * for each file. The private helpers turn coordinates into faces and lines, and AddTurnedCopies
 * repeats a drawing around a pivot.
 */
namespace Orvane.Art.Places;

/// <summary>
/// Emblems on the ground, with a radius of one metre and their top in the north. None is red, because red marks on the
/// ground warn players of attacks.
/// </summary>
internal static class Emblems
{
    /// <summary>
    /// Must stay above All: static fields are initialised in the order they are written, and the
    /// table copies this value while it is being built.
    /// </summary>
    private static readonly Paint Gold = (Paint)0xD9A23C * 0.85f;

    /// <summary>
    /// The keys serve both as the names AddEmblem looks up and as part of the file names in Write,
    /// so renaming one changes both. Repeating a key here raises no error; the later entry replaces
    /// the earlier.
    /// </summary>
    private static readonly Dictionary<string, (Paint Paint, Action<Shape> Draw)> All = new()
    {
        ["sheaf"] = (Gold, sign => AddTurnedCopies(
                sign,
                count: 5,
                first: -44,
                last: 44,
                () =>
                {
                    // Measured from the pivot at z = -0.2, so the stalks cross there and fan out
                    // both above and below it. The upright one runs from z = -0.95 to 0.2 on the
                    // emblem.
                    AddLine(sign, 0, -0.75f, 0, 0.4f, width: 0.06f);
                    foreach (float z in EvenlySpaced(first: 0.1f, last: 0.62f, count: 4))
                        sign.AddMirrored(() => AddLeaf(sign, 0.09f, z, turn: 35, length: 0.2f));
                },
                pivotX: 0,
                pivotZ: -0.2f
            )),
        ["paw"] = (0x98B4C8, sign =>
        {
            AddEllipse(sign, 0, -0.25f, across: 0.42f, along: 0.32f);
            foreach (var (x, z) in new[] { (-0.52f, 0.18f), (-0.2f, 0.42f), (0.2f, 0.42f), (0.52f, 0.18f) })
            {
                AddEllipse(sign, x, z, across: 0.15f, along: 0.19f);
                // The claw's tip lies at 1.1 times the toe's x, so claws lean away from the
                // middle, the outer ones more.
                AddArea(sign, (x - 0.07f, z + 0.24f), (x * 1.1f, z + 0.42f), (x + 0.07f, z + 0.24f));
            }
        }),
        ["mask"] = (0xCDBE9A, sign => sign.AddMirrored(() =>
            {
                AddArea(sign, (0, 0.35f), (0.3f, 0.42f), (0.3f, 0.2f), (0, 0.12f));
                AddArea(sign, (0.3f, 0.42f), (0.92f, 0.6f), (0.5f, 0.12f), (0.3f, 0.2f));
                // The eye is the bare ground left between this strip, which ends at x = 0.1, and
                // the cheek piece, which starts at x = 0.3.
                AddArea(sign, (0, 0.12f), (0.1f, 0.08f), (0.1f, -0.2f), (0, -0.2f));
                AddArea(sign, (0.4f, 0.17f), (0.5f, 0.12f), (0.42f, -0.3f), (0.3f, -0.12f));
                AddArea(sign, (0, -0.2f), (0.3f, -0.12f), (0.42f, -0.3f), (0.2f, -0.72f), (0, -0.78f));
                AddArea(sign, (0.3f, 0.42f), (0.24f, 0.4f), (0.4f, 0.88f));
            })),
        ["millstone"] = (0xC8BCA8, sign =>
        {
            sign.FlatRing(Vector3.Zero, radius: 0.2f, width: 0.08f, sides: 16);
            AddTurnedCopies(sign, count: 8, first: 0, last: 315, () =>
            {
                AddLine(sign, 0.02f, 0.28f, 0.2f, 0.84f, width: 0.055f);
                AddLine(sign, 0.09f, 0.46f, -0.1f, 0.84f, width: 0.04f);
            });
        }),
        ["web"] = (0xD0D8E4, sign =>
        {
            AddTurnedCopies(sign, count: 8, first: 0, last: 315, () =>
            {
                AddLine(sign, 0, 0, 0, 0.92f, width: 0.03f);
                foreach (float reach in EvenlySpaced(first: 0.25f, last: 0.85f, count: 4))
                {
                    float x = reach * MathF.Sin(MathF.PI / 4);
                    float z = reach * MathF.Cos(MathF.PI / 4);
                    // Each thread runs to the same reach on the next spoke, 45 degrees on, so the
                    // angle must match the eight copies. A factor of 0.5 would put the bend on the
                    // straight chord; 0.45 sags it a tenth closer to the centre.
                    AddLine(sign, 0, reach, x * 0.45f, (reach + z) * 0.45f, width: 0.028f);
                    AddLine(sign, x * 0.45f, (reach + z) * 0.45f, x, z, width: 0.028f);
                }
            });
            AddEllipse(sign, 0, 0, across: 0.1f, along: 0.14f);
        }),
        ["spiral"] = (Paint.Glowing(0x58B8B0, glow: 0.25f), sign =>
            AddTurnedCopies(sign, count: 3, first: 0, last: 240, () =>
            {
                // The radius shrinks from 0.26 to about 0.018 as the turn goes from 0 to 400
                // degrees. Dividing by 430, more than the last turn, keeps it above zero.
                var turns = EvenlySpaced(first: 0, last: 400, count: 26)
                    .Select(turn => Polar(-turn, 0.26f * (1 - turn / 430)) + new Vector2(0, 0.48f))
                    .Prepend(new(0, 0))
                    .ToList();
                foreach (var (from, to) in turns.Skip(1).Zip(turns.Skip(2)))
                    AddLine(sign, from.X, from.Y, to.X, to.Y, width: 0.055f);
            })
        ),
        ["snowflake"] = (0xB8DCF4, sign => AddTurnedCopies(sign, count: 6, first: 0, last: 300, () =>
            {
                AddLine(sign, 0, 0, 0, 0.88f, width: 0.07f);
                foreach (float z in (float[])[0.32f, 0.56f])
                    sign.AddMirrored(() => AddLine(sign, 0, z, 0.24f, z + 0.2f, width: 0.06f));
            })),
        ["toadstool"] = (0xA8C468, sign => sign.AddMirrored(() =>
            {
                AddArea(sign, (0, 0.72f), (0.42f, 0.56f), (0.72f, 0.1f), (0, 0.04f));
                AddArea(sign, (0, -0.02f), (0.16f, -0.02f), (0.24f, -0.66f), (0, -0.72f));
            })),
        ["bolt"] = (0xF0D058, sign =>
        {
            AddArea(sign, (0.18f, 0.86f), (0.1f, 0.14f), (-0.4f, -0.02f));
            AddArea(sign, (0.4f, 0.1f), (-0.18f, -0.86f), (-0.1f, 0), (0.1f, 0.14f));
        }),
        ["flame"] = (0xF0B43C, sign =>
        {
            AddArea(
                sign,
                (0.05f, 0.88f),
                (0.24f, 0.28f),
                (0.3f, -0.2f),
                (0.14f, -0.72f),
                (-0.14f, -0.72f),
                (-0.3f, -0.2f),
                (-0.2f, 0.3f)
            );
            sign.AddMirrored(() =>
                AddArea(sign, (0.6f, 0.44f), (0.7f, -0.06f), (0.5f, -0.54f), (0.26f, -0.7f), (0.4f, -0.16f))
            );
        }),
        ["crown"] = (Gold, sign => sign.AddMirrored(() =>
            {
                // This outline has a notch at (0.28, 0), so the first corner matters: Face fans
                // its triangles out from it, and from (0, -0.34) they all stay inside the outline.
                AddArea(sign, (0, -0.34f), (0, 0.66f), (0.28f, 0), (0.56f, -0.34f));
                AddArea(sign, (0.28f, 0), (0.76f, 0.46f), (0.56f, -0.34f));
                AddArea(sign, (0, -0.42f), (0.58f, -0.42f), (0.58f, -0.6f), (0, -0.6f));
            })),
        ["sun"] = (Gold, sign =>
        {
            AddEllipse(sign, 0, 0, across: 0.36f, along: 0.36f);
            AddTurnedCopies(sign, count: 12, first: 0, last: 330, () =>
                AddArea(sign, (-0.1f, 0.42f), (0, 0.88f), (0.1f, 0.42f))
            );
        }),
        ["drop"] = (0xC8D048, sign =>
        {
            // The lower area repeats this triangle's two base corners, so the tip and the round
            // part meet along one edge at z = 0.16.
            AddArea(sign, (0, 0.86f), (0.36f, 0.16f), (-0.36f, 0.16f));
            AddArea(
                sign,
                [
                    .. EvenlySpaced(first: 90, last: 270, count: 11)
                        .Select(turn => Polar(turn, 0.48f))
                        .Select(at => (at.X, at.Y - 0.14f)),
                    (-0.36f, 0.16f),
                    (0.36f, 0.16f),
                ]
            );
        }),
        ["moon"] = (0xD0D8F4, sign =>
        {
            var sections = EvenlySpaced(first: 30, last: 300, count: 15)
                .Zip(EvenlySpaced(first: 30, last: 300, count: 15).Skip(1));
            foreach (var (from, to) in sections)
            {
                // The inner edge dips from radius 0.62 at both ends to 0.2 at bearing 165. Against
                // the outer 0.68, the crescent is 0.06 thick at its tips and 0.48 in the middle.
                Vector2 Inner(float turn) => Polar(turn, 0.62f - 0.42f * MathF.Sin((turn - 30) / 270 * MathF.PI));
                var one = Polar(from, 0.68f);
                var two = Polar(to, 0.68f);
                var three = Inner(to);
                var four = Inner(from);
                AddArea(sign, (one.X, one.Y), (two.X, two.Y), (three.X, three.Y), (four.X, four.Y));
            }
        }),
        ["swords"] = (0xD8A0A0, sign =>
            sign.AddMirrored(() => sign.AddPlaced(Vector3.Zero, Turns.Euler(pitch: 0, yaw: 45), scale: 1, () =>
                {
                    AddArea(sign, (-0.07f, -0.36f), (-0.07f, 0.66f), (0, 0.9f), (0.07f, 0.66f), (0.07f, -0.36f));
                    AddLine(sign, -0.24f, -0.42f, 0.24f, -0.42f, width: 0.09f);
                    AddLine(sign, 0, -0.46f, 0, -0.82f, width: 0.09f);
                }))
        ),
        ["hammer"] = (Gold, sign =>
        {
            AddArea(sign, (-0.5f, 0.2f), (-0.5f, 0.62f), (0.36f, 0.62f), (0.7f, 0.3f), (0.36f, 0.2f));
            AddLine(sign, 0, 0.18f, 0, -0.82f, width: 0.16f);
        }),
        ["wave"] = (0x6CD8D0, sign =>
        {
            foreach (float z in (float[])[-0.4f, 0, 0.4f])
            {
                // The sine uses x before it is narrowed, so each row has about two full waves. The
                // outer rows are squeezed to 0.82 of the width, ending at 0.574 instead of 0.7.
                var line = EvenlySpaced(first: -0.7f, last: 0.7f, count: 15)
                    .Select(x => new Vector2(x * (1 - MathF.Abs(z) * 0.45f), z + 0.12f * MathF.Sin(x * 9)))
                    .ToList();
                foreach (var (from, to) in line.Zip(line.Skip(1)))
                    AddLine(sign, from.X, from.Y, to.X, to.Y, width: 0.1f);
            }
        }),
        ["feather"] = (0xC0C4CC, sign => sign.AddPlaced(Vector3.Zero, Turns.Euler(pitch: 0, yaw: 30), scale: 1, () =>
            {
                AddLine(sign, 0, -0.88f, 0, 0.6f, width: 0.05f);
                foreach (float z in EvenlySpaced(first: -0.5f, last: 0.5f, count: 6))
                {
                    // Barbs start 0.2 apart but are 0.16 deep at the shaft, which leaves gaps of
                    // 0.04. They shorten towards the tip: the outer x falls from 0.38 to 0.26.
                    sign.AddMirrored(() =>
                        AddArea(
                            sign,
                            (0.04f, z),
                            (0.04f, z + 0.16f),
                            (0.32f - z * 0.12f, z + 0.34f),
                            (0.32f - z * 0.12f, z + 0.2f)
                        )
                    );
                }
            })),
        ["rose"] = (0xE88CA8, sign =>
        {
            AddTurnedCopies(sign, count: 5, first: 0, last: 288, () =>
                AddEllipse(sign, 0, 0.5f, across: 0.27f, along: 0.3f)
            );
            AddEllipse(sign, 0, 0, across: 0.15f, along: 0.15f);
        }),
        ["comet"] = (0x80F0B8, sign => sign.AddPlaced(Vector3.Zero, Turns.Euler(pitch: 0, yaw: 40), scale: 1, () =>
            {
                sign.FlatStar(new(0, 0, 0.4f), rays: 5, outer: 0.44f, inner: 0.19f);
                foreach (float x in (float[])[-0.2f, 0, 0.2f])
                    AddLine(sign, x, -0.02f, x * 1.4f, -0.86f + MathF.Abs(x), width: 0.07f);
            })),
        ["key"] = (Gold, sign =>
        {
            sign.FlatRing(new(0, 0, 0.46f), radius: 0.26f, width: 0.13f, sides: 18);
            AddLine(sign, 0, 0.2f, 0, -0.82f, width: 0.12f);
            AddLine(sign, 0, -0.48f, 0.3f, -0.48f, width: 0.12f);
            AddLine(sign, 0, -0.74f, 0.36f, -0.74f, width: 0.12f);
        }),
        ["dawn"] = (0xF8B8A0, sign =>
        {
            AddArea(
                sign,
                [
                    .. EvenlySpaced(first: -90, last: 90, count: 13)
                        .Select(turn => Polar(turn, 0.4f))
                        .Select(at => (at.X, at.Y - 0.2f)),
                ]
            );
            // The pivot matches the -0.2 offset of the half disc, so the rays spread from the
            // disc's own centre and start 0.1 beyond its rim.
            AddTurnedCopies(
                sign,
                count: 5,
                first: -72,
                last: 72,
                () => AddLine(sign, 0, 0.5f, 0, 0.92f, width: 0.09f),
                pivotZ: -0.2f
            );
            AddLine(sign, -0.8f, -0.32f, 0.8f, -0.32f, width: 0.08f);
            AddLine(sign, -0.5f, -0.52f, 0.5f, -0.52f, width: 0.07f);
        }),
        ["hourglass"] = (0xB8A878, sign => AddTurnedCopies(sign, count: 2, first: 0, last: 180, () =>
            {
                AddArea(sign, (0, 0.02f), (-0.4f, 0.6f), (0.4f, 0.6f));
                AddLine(sign, -0.52f, 0.7f, 0.52f, 0.7f, width: 0.12f);
            })),
        ["eye"] = (0xE08CF0, sign =>
        {
            // At x = 0.86 the cosine's angle is 1.565, just short of a quarter turn, so the height
            // falls to about 0.002 and the mirrored lids meet at the corners.
            var eyelid = EvenlySpaced(first: -0.86f, last: 0.86f, count: 17)
                .Select(x => new Vector2(x, 0.42f * MathF.Cos(x * 1.82f)))
                .ToList();
            foreach (var (from, to) in eyelid.Zip(eyelid.Skip(1)))
            {
                AddLine(sign, from.X, from.Y, to.X, to.Y, width: 0.08f);
                AddLine(sign, from.X, -from.Y, to.X, -to.Y, width: 0.08f);
            }

            AddEllipse(sign, 0, 0, across: 0.12f, along: 0.27f);
        }),
        ["shield"] = (0xA0D4E8, sign => sign.AddMirrored(() =>
            {
                // Starting at x = 0.05 and stopping at z = 0.12, above the lower piece's 0.02,
                // leaves a bare cross 0.1 wide between the four parts.
                AddArea(sign, (0.05f, 0.72f), (0.6f, 0.6f), (0.6f, 0.12f), (0.05f, 0.12f));
                AddArea(sign, (0.05f, 0.02f), (0.58f, 0.02f), (0.42f, -0.46f), (0.05f, -0.8f));
            })),
        ["skull"] = (0xD8D0BC, sign => sign.AddMirrored(() =>
            {
                AddArea(sign, (0, 0.78f), (0.36f, 0.68f), (0.58f, 0.36f), (0.46f, 0.2f), (0, 0.3f));
                AddArea(sign, (0.46f, 0.2f), (0.58f, 0.36f), (0.5f, -0.16f), (0.42f, -0.1f));
                AddArea(sign, (0, 0.3f), (0.1f, 0.24f), (0.1f, -0.06f), (0, 0.06f));
                AddArea(sign, (0.1f, -0.06f), (0.42f, -0.1f), (0.5f, -0.16f), (0.3f, -0.32f), (0.06f, -0.26f));
                foreach (float x in (float[])[0.08f, 0.25f])
                    AddLine(sign, x, -0.36f, x, -0.66f, width: 0.12f);
            })),
        ["heart"] = (0xF090A8, sign =>
            sign.AddMirrored(() =>
                AddArea(sign, (0, -0.8f), (0, 0.34f), (0.16f, 0.6f), (0.44f, 0.66f), (0.7f, 0.44f), (0.7f, 0.12f))
            )
        ),
    };

    /// <summary>
    /// Emblems are drawn for a radius of one, so the radius is simply the scale: with 3, a point at
    /// z = 0.9 lands 2.7 north of the centre. A name that is not in the table throws
    /// KeyNotFoundException. The rim that Write adds is not drawn here.
    /// </summary>
    public static void AddEmblem(this Shape floor, string name, Vector3 centre, float radius) =>
        floor.AddPlaced(centre, Quaternion.Identity, radius, () => All[name].Draw(floor.With(All[name].Paint)));

    public static void Write(ArtOutput output)
    {
        foreach (var (name, (paint, draw)) in All)
        {
            // A new shape and file for each emblem keep the geometry of one out of the next.
            var sign = new Shape();
            sign.With(paint);
            draw(sign);
            // The rim comes after the drawing because it changes the paint, which the drawing
            // needs at full strength.
            sign.With(paint * 0.75f).FlatRing(Vector3.Zero, radius: 1, width: 0.07f, sides: 28);
            var file = new GlbFile();
            file.AddNode("emblem", flags: new() { ["shadow"] = false }).Mesh = file.AddMesh(
                "emblem",
                sign,
                material: file.AddMaterial("emblem", extras: new() { ["_Rim"] = 0 })
            );
            output.Write($"models/ways/emblem_{name}.glb", file.ToBytes());
        }
    }

    /// <summary>
    /// Accepts corners in either direction and passes them on clockwise, as Face expects. Face fans
    /// out from the first corner it receives, so every other corner must be in plain view of that
    /// one; split other outlines into several areas. An empty list throws at corners[0].
    /// </summary>
    private static void AddArea(Shape sign, params (float X, float Z)[] corners)
    {
        // Twice the signed area, positive for clockwise corners seen with north up: (0, 0), (0,
        // 1), (1, 0) gives 1. It judges the corners as passed, before any placement of the shape.
        float area = corners.Zip(corners.Skip(1).Append(corners[0]), (from, to) => to.X * from.Z - from.X * to.Z).Sum();
        bool isClockwise = area > 0;
        var clockwiseCorners = isClockwise ? corners : corners.Reverse();
        sign.Face([.. clockwiseCorners.Select(corner => new Vector3(corner.X, 0, corner.Z))]);
    }

    private static void AddLine(Shape sign, float x1, float z1, float x2, float z2, float width) =>
        sign.FlatLine(new(x1, 0, z1), new(x2, 0, z2), width);

    /// <summary>
    /// Across and along are half-widths: 0.42 across makes an ellipse 0.84 wide. It is really a
    /// polygon with 14 corners.
    /// </summary>
    private static void AddEllipse(Shape sign, float x, float z, float across, float along) =>
        AddArea(
            sign,
            [.. EvenBearings(14).Select(turn => Polar(turn, 1)).Select(at => (x + at.X * across, z + at.Y * along))]
        );

    /// <summary>
    /// A diamond with its foot at (x, z), widest halfway up: a length of 0.2 gives a width of 0.12.
    /// </summary>
    private static void AddLeaf(Shape sign, float x, float z, float turn, float length) =>
        sign.AddPlaced(new(x, 0, z), Turns.Euler(pitch: 0, yaw: turn), scale: 1, () =>
            AddArea(sign, (0, 0), (length * 0.3f, length * 0.5f), (0, length), (length * -0.3f, length * 0.5f))
        );

    /// <summary>
    /// Both first and last are included, so a full circle must stop one step short: 8 copies from 0
    /// to 315 lie 45 degrees apart, while ending at 360 would draw the first one twice. The pivot
    /// becomes the origin for draw, whose coordinates are measured from it. A single copy is turned
    /// halfway between first and last.
    /// </summary>
    private static void AddTurnedCopies(
        Shape sign,
        int count,
        float first,
        float last,
        Action draw,
        float pivotX = 0,
        float pivotZ = 0
    )
    {
        foreach (float turn in EvenlySpaced(first, last, count))
            sign.AddPlaced(new(pivotX, 0, pivotZ), Turns.Euler(pitch: 0, yaw: turn), scale: 1, draw);
    }
}
