namespace Orvane.Art.Places;

/// <summary>
/// The sign that is let into the middle of each clearing of a place, in a ring of one metre; up is north. None is red:
/// that is the colour of the marks that warn of a blow.
/// </summary>
internal static class Emblems
{
    private static readonly Paint Gold = (Paint)0xD9A23C * 0.85f;

    private static readonly Dictionary<string, (Paint Paint, Action<Shape> Draw)> All = new()
    {
        ["sheaf"] = (Gold, sign => Fan(
                sign,
                5,
                -44,
                44,
                () =>
                {
                    Line(sign, 0, -0.75f, 0, 0.4f, 0.06f);
                    foreach (float z in Steps(0.1f, 0.62f, 4))
                        sign.Mirrored(() => Leaf(sign, 0.09f, z, 35, 0.2f));
                },
                fromX: 0,
                fromZ: -0.2f
            )),
        ["paw"] = (0x98B4C8, sign =>
        {
            Disc(sign, 0, -0.25f, 0.42f, 0.32f);
            foreach (var (x, z) in new[] { (-0.52f, 0.18f), (-0.2f, 0.42f), (0.2f, 0.42f), (0.52f, 0.18f) })
            {
                Disc(sign, x, z, 0.15f, 0.19f);
                Area(sign, (x - 0.07f, z + 0.24f), (x * 1.1f, z + 0.42f), (x + 0.07f, z + 0.24f));
            }
        }),
        ["mask"] = (0xCDBE9A, sign => sign.Mirrored(() =>
            {
                Area(sign, (0, 0.35f), (0.3f, 0.42f), (0.3f, 0.2f), (0, 0.12f));
                Area(sign, (0.3f, 0.42f), (0.92f, 0.6f), (0.5f, 0.12f), (0.3f, 0.2f));
                Area(sign, (0, 0.12f), (0.1f, 0.08f), (0.1f, -0.2f), (0, -0.2f));
                Area(sign, (0.4f, 0.17f), (0.5f, 0.12f), (0.42f, -0.3f), (0.3f, -0.12f));
                Area(sign, (0, -0.2f), (0.3f, -0.12f), (0.42f, -0.3f), (0.2f, -0.72f), (0, -0.78f));
                Area(sign, (0.3f, 0.42f), (0.24f, 0.4f), (0.4f, 0.88f));
            })),
        ["millstone"] = (0xC8BCA8, sign =>
        {
            sign.Band(default, 0.2f, 0.08f, 16);
            Fan(sign, 8, 0, 315, () =>
            {
                Line(sign, 0.02f, 0.28f, 0.2f, 0.84f, 0.055f);
                Line(sign, 0.09f, 0.46f, -0.1f, 0.84f, 0.04f);
            });
        }),
        ["web"] = (0xD0D8E4, sign =>
        {
            Fan(sign, 8, 0, 315, () =>
            {
                Line(sign, 0, 0, 0, 0.92f, 0.03f);
                foreach (float reach in Steps(0.25f, 0.85f, 4))
                {
                    var (x, z) = (reach * MathF.Sin(MathF.PI / 4), reach * MathF.Cos(MathF.PI / 4));
                    Line(sign, 0, reach, x * 0.45f, (reach + z) * 0.45f, 0.028f);
                    Line(sign, x * 0.45f, (reach + z) * 0.45f, x, z, 0.028f);
                }
            });
            Disc(sign, 0, 0, 0.1f, 0.14f);
        }),
        ["spiral"] = (Paint.Glowing(0x58B8B0, 0.25f), sign => Fan(sign, 3, 0, 240, () =>
            {
                var turns = Steps(0, 400, 26)
                    .Select(turn => Polar(-turn, 0.26f * (1 - turn / 430)) + new Vector2(0, 0.48f))
                    .Prepend(new(0, 0))
                    .ToList();
                foreach (var (from, to) in turns.Skip(1).Zip(turns.Skip(2)))
                    Line(sign, from.X, from.Y, to.X, to.Y, 0.055f);
            })),
        ["snowflake"] = (0xB8DCF4, sign => Fan(sign, 6, 0, 300, () =>
            {
                Line(sign, 0, 0, 0, 0.88f, 0.07f);
                foreach (float z in (float[])[0.32f, 0.56f])
                    sign.Mirrored(() => Line(sign, 0, z, 0.24f, z + 0.2f, 0.06f));
            })),
        ["toadstool"] = (0xA8C468, sign => sign.Mirrored(() =>
            {
                Area(sign, (0, 0.72f), (0.42f, 0.56f), (0.72f, 0.1f), (0, 0.04f));
                Area(sign, (0, -0.02f), (0.16f, -0.02f), (0.24f, -0.66f), (0, -0.72f));
            })),
        ["bolt"] = (0xF0D058, sign =>
        {
            Area(sign, (0.18f, 0.86f), (0.1f, 0.14f), (-0.4f, -0.02f));
            Area(sign, (0.4f, 0.1f), (-0.18f, -0.86f), (-0.1f, 0), (0.1f, 0.14f));
        }),
        ["flame"] = (0xF0B43C, sign =>
        {
            Area(
                sign,
                (0.05f, 0.88f),
                (0.24f, 0.28f),
                (0.3f, -0.2f),
                (0.14f, -0.72f),
                (-0.14f, -0.72f),
                (-0.3f, -0.2f),
                (-0.2f, 0.3f)
            );
            sign.Mirrored(() =>
                Area(sign, (0.6f, 0.44f), (0.7f, -0.06f), (0.5f, -0.54f), (0.26f, -0.7f), (0.4f, -0.16f))
            );
        }),
        ["crown"] = (Gold, sign => sign.Mirrored(() =>
            {
                Area(sign, (0, -0.34f), (0, 0.66f), (0.28f, 0), (0.56f, -0.34f));
                Area(sign, (0.28f, 0), (0.76f, 0.46f), (0.56f, -0.34f));
                Area(sign, (0, -0.42f), (0.58f, -0.42f), (0.58f, -0.6f), (0, -0.6f));
            })),
        ["sun"] = (Gold, sign =>
        {
            Disc(sign, 0, 0, 0.36f, 0.36f);
            Fan(sign, 12, 0, 330, () => Area(sign, (-0.1f, 0.42f), (0, 0.88f), (0.1f, 0.42f)));
        }),
        ["drop"] = (0xC8D048, sign =>
        {
            Area(sign, (0, 0.86f), (0.36f, 0.16f), (-0.36f, 0.16f));
            Area(
                sign,
                [
                    .. Steps(90, 270, 11).Select(turn => Polar(turn, 0.48f)).Select(at => (at.X, at.Y - 0.14f)),
                    (-0.36f, 0.16f),
                    (0.36f, 0.16f),
                ]
            );
        }),
        ["moon"] = (0xD0D8F4, sign =>
        {
            foreach (var (from, to) in Steps(30, 300, 15).Zip(Steps(30, 300, 15).Skip(1)))
            {
                Vector2 Inner(float turn) => Polar(turn, 0.62f - 0.42f * MathF.Sin((turn - 30) / 270 * MathF.PI));
                var (one, two, three, four) = (Polar(from, 0.68f), Polar(to, 0.68f), Inner(to), Inner(from));
                Area(sign, (one.X, one.Y), (two.X, two.Y), (three.X, three.Y), (four.X, four.Y));
            }
        }),
        ["swords"] = (0xD8A0A0, sign => sign.Mirrored(() => sign.Placed(default, Turns.Euler(0, 45), 1, () =>
                {
                    Area(sign, (-0.07f, -0.36f), (-0.07f, 0.66f), (0, 0.9f), (0.07f, 0.66f), (0.07f, -0.36f));
                    Line(sign, -0.24f, -0.42f, 0.24f, -0.42f, 0.09f);
                    Line(sign, 0, -0.46f, 0, -0.82f, 0.09f);
                }))),
        ["hammer"] = (Gold, sign =>
        {
            Area(sign, (-0.5f, 0.2f), (-0.5f, 0.62f), (0.36f, 0.62f), (0.7f, 0.3f), (0.36f, 0.2f));
            Line(sign, 0, 0.18f, 0, -0.82f, 0.16f);
        }),
        ["wave"] = (0x6CD8D0, sign =>
        {
            foreach (float z in (float[])[-0.4f, 0, 0.4f])
            {
                var line = Steps(-0.7f, 0.7f, 15)
                    .Select(x => new Vector2(x * (1 - MathF.Abs(z) * 0.45f), z + 0.12f * MathF.Sin(x * 9)))
                    .ToList();
                foreach (var (from, to) in line.Zip(line.Skip(1)))
                    Line(sign, from.X, from.Y, to.X, to.Y, 0.1f);
            }
        }),
        ["feather"] = (0xC0C4CC, sign => sign.Placed(default, Turns.Euler(0, 30), 1, () =>
            {
                Line(sign, 0, -0.88f, 0, 0.6f, 0.05f);
                foreach (float z in Steps(-0.5f, 0.5f, 6))
                {
                    sign.Mirrored(() =>
                        Area(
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
            Fan(sign, 5, 0, 288, () => Disc(sign, 0, 0.5f, 0.27f, 0.3f));
            Disc(sign, 0, 0, 0.15f, 0.15f);
        }),
        ["comet"] = (0x80F0B8, sign => sign.Placed(default, Turns.Euler(0, 40), 1, () =>
            {
                sign.Star(new(0, 0, 0.4f), 5, 0.44f, 0.19f);
                foreach (float x in (float[])[-0.2f, 0, 0.2f])
                    Line(sign, x, -0.02f, x * 1.4f, -0.86f + MathF.Abs(x), 0.07f);
            })),
        ["key"] = (Gold, sign =>
        {
            sign.Band(new(0, 0, 0.46f), 0.26f, 0.13f, 18);
            Line(sign, 0, 0.2f, 0, -0.82f, 0.12f);
            Line(sign, 0, -0.48f, 0.3f, -0.48f, 0.12f);
            Line(sign, 0, -0.74f, 0.36f, -0.74f, 0.12f);
        }),
        ["dawn"] = (0xF8B8A0, sign =>
        {
            Area(sign, [.. Steps(-90, 90, 13).Select(turn => Polar(turn, 0.4f)).Select(at => (at.X, at.Y - 0.2f))]);
            Fan(sign, 5, -72, 72, () => Line(sign, 0, 0.5f, 0, 0.92f, 0.09f), fromZ: -0.2f);
            Line(sign, -0.8f, -0.32f, 0.8f, -0.32f, 0.08f);
            Line(sign, -0.5f, -0.52f, 0.5f, -0.52f, 0.07f);
        }),
        ["hourglass"] = (0xB8A878, sign => Fan(sign, 2, 0, 180, () =>
            {
                Area(sign, (0, 0.02f), (-0.4f, 0.6f), (0.4f, 0.6f));
                Line(sign, -0.52f, 0.7f, 0.52f, 0.7f, 0.12f);
            })),
        ["eye"] = (0xE08CF0, sign =>
        {
            var lid = Steps(-0.86f, 0.86f, 17).Select(x => new Vector2(x, 0.42f * MathF.Cos(x * 1.82f))).ToList();
            foreach (var (from, to) in lid.Zip(lid.Skip(1)))
            {
                Line(sign, from.X, from.Y, to.X, to.Y, 0.08f);
                Line(sign, from.X, -from.Y, to.X, -to.Y, 0.08f);
            }

            Disc(sign, 0, 0, 0.12f, 0.27f);
        }),
        ["shield"] = (0xA0D4E8, sign => sign.Mirrored(() =>
            {
                Area(sign, (0.05f, 0.72f), (0.6f, 0.6f), (0.6f, 0.12f), (0.05f, 0.12f));
                Area(sign, (0.05f, 0.02f), (0.58f, 0.02f), (0.42f, -0.46f), (0.05f, -0.8f));
            })),
        ["skull"] = (0xD8D0BC, sign => sign.Mirrored(() =>
            {
                Area(sign, (0, 0.78f), (0.36f, 0.68f), (0.58f, 0.36f), (0.46f, 0.2f), (0, 0.3f));
                Area(sign, (0.46f, 0.2f), (0.58f, 0.36f), (0.5f, -0.16f), (0.42f, -0.1f));
                Area(sign, (0, 0.3f), (0.1f, 0.24f), (0.1f, -0.06f), (0, 0.06f));
                Area(sign, (0.1f, -0.06f), (0.42f, -0.1f), (0.5f, -0.16f), (0.3f, -0.32f), (0.06f, -0.26f));
                foreach (float x in (float[])[0.08f, 0.25f])
                    Line(sign, x, -0.36f, x, -0.66f, 0.12f);
            })),
        ["heart"] = (0xF090A8, sign =>
            sign.Mirrored(() =>
                Area(sign, (0, -0.8f), (0, 0.34f), (0.16f, 0.6f), (0.44f, 0.66f), (0.7f, 0.44f), (0.7f, 0.12f))
            )
        ),
    };

    /// <summary>Lets one into a floor, so large.</summary>
    public static void Emblem(this Shape floor, string name, Vector3 middle, float radius) =>
        floor.Placed(middle, Quaternion.Identity, radius, () => All[name].Draw(floor.With(All[name].Paint)));

    public static void Write(ArtOutput output)
    {
        foreach (var (name, (paint, draw)) in All)
        {
            var sign = new Shape();
            sign.With(paint);
            draw(sign);
            sign.With(paint * 0.75f).Band(default, 1, 0.07f, 28);
            var file = new GlbFile();
            file.AddNode("emblem", flags: new() { ["shadow"] = false }).Mesh = file.AddMesh(
                "emblem",
                sign,
                material: file.AddMaterial("emblem", extras: new() { ["_Rim"] = 0 })
            );
            output.Write($"models/ways/emblem_{name}.glb", file.ToBytes());
        }
    }

    private static void Area(Shape sign, params (float X, float Z)[] corners)
    {
        // Written in whatever order came to hand, but seen from above.
        float area = corners.Zip(corners.Skip(1).Append(corners[0]), (from, to) => to.X * from.Z - from.X * to.Z).Sum();
        sign.Face([.. (area > 0 ? corners : corners.Reverse()).Select(corner => new Vector3(corner.X, 0, corner.Z))]);
    }

    private static void Line(Shape sign, float x1, float z1, float x2, float z2, float width) =>
        sign.Stroke(new(x1, 0, z1), new(x2, 0, z2), width);

    private static void Disc(Shape sign, float x, float z, float across, float along) =>
        Area(sign, [.. Around(14).Select(turn => Polar(turn, 1)).Select(at => (x + at.X * across, z + at.Y * along))]);

    private static void Leaf(Shape sign, float x, float z, float turn, float length) =>
        sign.Placed(new(x, 0, z), Turns.Euler(0, turn), 1, () =>
            Area(sign, (0, 0), (length * 0.3f, length * 0.5f), (0, length), (length * -0.3f, length * 0.5f))
        );

    private static void Fan(
        Shape sign,
        int count,
        float first,
        float last,
        Action draw,
        float fromX = 0,
        float fromZ = 0
    )
    {
        foreach (float turn in Steps(first, last, count))
            sign.Placed(new(fromX, 0, fromZ), Turns.Euler(0, turn), 1, draw);
    }
}
