using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>The buildings of people who are at peace: timbered houses, stalls and a mill.</summary>
internal static class Houses
{
    public static readonly Paint BlueRoof = 0x35599A;

    private const float Storey = 2.7f;
    private const float Jetty = 0.3f;

    private static readonly Paint Pane = Paint.Glowing(0xD99A48, 0.22f);

    /// <summary>Stone below, timber and plaster above; its ridge runs back from the street, or along it.</summary>
    public static void House(this Site site, float width, int storeys, Paint plaster, Paint roof, bool showsGable)
    {
        const float depth = 5.4f;
        site.GroundFloor(width, depth, roof);
        for (int storey = 1; storey < storeys; storey++)
        {
            site.Brush.With(Timber)
                .Box(Up(storey * Storey), new(width + Jetty * 2 + 0.2f, 0.26f, depth + Jetty * 2 + 0.2f));
            foreach (var (side, bearing) in Around(4).Index())
            {
                var (across, away) = side % 2 == 0 ? (width, depth) : (depth, width);
                site.At(Polar(bearing, -away / 2 - Jetty).Lifted(storey * Storey), bearing, () =>
                    site.TimberWall(across + Jetty * 2, plaster, side == 0)
                );
            }
        }

        var (span, length) = showsGable ? (width, depth) : (depth, width);
        site.At(Up(storeys * Storey), showsGable ? 0 : 90, () =>
            site.Roof(span + Jetty * 2, length + Jetty * 2, plaster, roof)
        );
        site.Stone(new(width * 0.27f, storeys * Storey + 2, 0.9f), new(0.75f, 3, 0.75f), 0);
        site.Stone(new(width * 0.27f, storeys * Storey + 3.5f, 0.9f), new(0.95f, 0.25f, 0.95f), 0);
    }

    public static void Stall(this Site site, Paint stripe, params Paint[] goods)
    {
        var shape = site.Brush;
        shape.With(Wood * 0.85f).Box(new(0, 0.42f, -0.45f), new(2.8f, 0.85f, 0.8f));
        shape.With(Wood * 1.15f).Box(new(0, 0.88f, -0.45f), new(3.05f, 0.08f, 1));
        shape
            .With(Timber)
            .Mirrored(() =>
            {
                shape.Beam(new(1.45f, 0, -0.85f), new(1.45f, 2.3f, -0.85f), 0.11f);
                shape.Beam(new(1.45f, 0, 0.9f), new(1.45f, 2.85f, 0.9f), 0.11f);
            });
        site.At(new(0, 2.9f, 1), 0, () => site.Awning(3.3f, 2.15f, stripe));
        foreach (var (paint, x) in goods.Zip(Steps(-0.95f, 0.95f, goods.Length)))
        {
            shape.With(Wood * 0.7f).Box(new(x, 0.98f, -0.5f), new(0.8f, 0.14f, 0.66f));
            foreach (float bearing in Around(5))
            {
                shape
                    .With(paint * site.Roll(0.85f, 1.1f))
                    .Ball(Polar(bearing, 0.19f).Lifted(1.12f) + new Vector3(x, 0, -0.5f), new(0.13f), 5, 3);
            }
        }
    }

    public static void Windmill(this Site site)
    {
        var shape = site.Brush;
        shape.With(site.Palette.OtherStone).Lathe(default, 10, (2.9f, -1.5f), (2.6f, 1.6f), (2.4f, 1.6f));
        shape.With(0xD6C8A8).Lathe(default, 10, (2.45f, 1.6f), (2.1f, 4.5f), (1.75f, 7.4f));
        shape.With(0xA8482C).Lathe(default, 10, (1.7f, 7.3f), (2.25f, 7.2f), (1.4f, 8.8f), (0, 10));
        shape.With(Timber).Opening(new(0, -0.4f, -2.8f), 0.55f, 1.5f);
        shape.Opening(new(0, 3.6f, -2.2f), 0.3f, 0.6f);
        shape.Rod(Up(7.4f), new(0, 7.4f, -2.9f), 0.25f);
        site.Turning("sails", new(0, 7.4f, -2.75f), new(0, 0, 360), 24, () =>
        {
            foreach (float angle in Around(4, 25))
            {
                site.Brush.Placed(default, Turns.Euler(0, 0, angle), 1, () =>
                {
                    site.Brush.With(Timber).Beam(default, Up(5.6f), 0.18f);
                    site.Brush.With(0xE2D6B8).Box(new(0.65f, 3.4f, 0.06f), new(1.2f, 4.1f, 0.04f));
                    foreach (float height in Steps(1.35f, 5.45f, 5))
                        site.Brush.With(Wood).Box(new(0.6f, height, 0), new(1.4f, 0.08f, 0.1f));
                });
            }
        });
    }

    /// <summary>As high as a house, with its basket at the origin.</summary>
    public static void Balloon(this Site site, Paint stripe, Paint other)
    {
        var shape = site.Brush;
        (float Radius, float Height)[] profile =
        [
            (0.5f, 2.2f),
            (1.7f, 4),
            (2.5f, 6),
            (2.2f, 7.8f),
            (1.2f, 8.9f),
            (0, 9.2f),
        ];
        foreach (var (panel, bearing) in Around(12).Index())
        {
            shape
                .With(panel % 2 == 0 ? stripe : other)
                .Sheet(
                    1,
                    profile.Length - 1,
                    (column, row) =>
                        shape.At(Polar(bearing + column * 30, profile[row].Radius).Lifted(profile[row].Height)),
                    bothSides: true
                );
        }

        shape.With(Wood).Lathe(default, 8, (0.5f, -0.5f), (0.62f, 0.35f), (0.5f, 0.35f), (0.4f, -0.4f));
        foreach (float bearing in Around(4, 45))
        {
            shape
                .With(Timber)
                .Rod(Polar(bearing, 0.55f).Lifted(0.3f), Polar(bearing, 0.5f).Lifted(2.3f), 0.03f, sides: 3);
        }
    }

    private static void GroundFloor(this Site site, float width, float depth, Paint door)
    {
        var shape = site.Brush;
        shape
            .With(site.Palette.Stone * 0.8f)
            .Box(new(0, Storey / 2 - 0.5f, 0.05f), new(width - 0.1f, Storey + 1, depth - 0.2f));
        foreach (int side in BothSides)
            site.At(new(side * width / 2, 0, 0), side * -90, () => site.Rampart(depth - 0.1f, Storey, 0.675f));
        site.At(new(0, 0, -depth / 2), 0, () =>
        {
            site.Rampart(width, Storey, 0.54f);
            float x = site.Pick(-1, 1) * width * 0.22f;
            shape.With(Timber).Opening(new(x, 0, -0.12f), 0.76f, 1.6f);
            shape.With(door * 0.9f).Opening(new(x, 0, -0.15f), 0.6f, 1.58f);
            shape.With(Gold).Ball(new(x + 0.35f, 1, -0.17f), new(0.06f), 4, 2);
            site.Stone(new(x, 0.06f, -0.3f), new(1.7f, 0.2f, 0.6f), 0);
            site.Window(new(-x, 1.45f, -0.12f), isDressed: true);
            site.At(new(-x, 2.55f, -0.1f), 0, () => site.Awning(2, 0.95f, site.Palette.Cloth));
        });
    }

    private static void TimberWall(this Site site, float width, Paint plaster, bool isFront)
    {
        var shape = site.Brush;
        int bays = isFront ? (int)MathF.Round(width / 1.9f) : 3;
        float bay = width / bays;
        shape
            .With(plaster)
            .Sheet(bays * 2, 2, (column, row) => shape.At(new(column * bay / 2 - width / 2, row * Storey / 2, 0)));
        shape.With(Timber).Box(Up(0.85f), new(width, 0.14f, 0.1f));
        foreach (var (index, left) in Steps(-width / 2, width / 2 - bay, bays).Index())
        {
            shape.With(Timber).Beam(new(left, 0, 0), new(left, Storey, 0), 0.2f);
            if (isFront || index == 1)
            {
                site.Window(new(left + bay / 2, 1.6f, 0), isFront);
            }
            else
            {
                shape.Beam(
                    new(left + (index == 0 ? 0 : bay), 0.85f, 0),
                    new(left + (index == 0 ? bay : 0), Storey, 0),
                    0.14f,
                    0.08f
                );
            }
        }
    }

    private static void Window(this Site site, Vector3 centre, bool isDressed) => site.At(centre, 0, () =>
        {
            var shape = site.Brush;
            shape.With(Timber).Box(default, new(0.95f, 1.15f, 0.12f));
            foreach (
                var low in (Vector2[])[new(-0.37f, -0.47f), new(0.03f, -0.47f), new(-0.37f, 0.03f), new(0.03f, 0.03f)]
            )
            {
                shape
                    .With(Pane)
                    .Face([
                        .. Polygon
                            .Between(low, low + new Vector2(0.34f, 0.44f))
                            .Corners.Select(corner => new Vector3(corner, -0.08f)),
                    ]);
            }
            if (!isDressed)
                return;
            shape.With(Wood).Box(new(0, -0.66f, -0.17f), new(1.1f, 0.22f, 0.3f));
            foreach (float x in Steps(-0.38f, 0.38f, 4))
            {
                shape
                    .With(site.Pick<Paint>(0x4F8A38, 0x4F8A38, 0xD8485A, 0xE8B040))
                    .Ball(new(x, -0.52f, -0.2f), new(0.18f, 0.14f, 0.16f), 5, 2);
            }
        });

    /// <summary>Striped cloth that slopes from the origin down to the south and ends in scallops.</summary>
    private static void Awning(this Site site, float width, float reach, Paint stripe)
    {
        var shape = site.Brush;
        int stripes = (int)(width / 0.4f) | 1;
        (float Down, float Out)[] fall = [(0.3f * reach + 0.2f, 1), (0.3f * reach, 1), (0.2f * reach, 0.55f), (0, 0)];
        foreach (var (index, left) in Steps(-width / 2, width / 2 - width / stripes, stripes).Index())
        {
            float Across(int column, int row) => left + (row == 0 ? 0.2f + column * 0.6f : column) * width / stripes;
            var cloth = index % 2 == 0 ? stripe : 0xE0D2B0;
            shape.Sheet(
                1,
                3,
                (column, row) =>
                    shape.At(
                        new(Across(column, row), -fall[row].Down, -fall[row].Out * reach),
                        paint: cloth with
                        {
                            Sway =
                                row == 0 ? 0.6f
                                : row == 1 ? 0.25f
                                : 0,
                        }
                    ),
                bothSides: true
            );
        }
    }

    private static void Roof(this Site site, float span, float length, Paint plaster, Paint tiles)
    {
        var shape = site.Brush;
        float rise = span * 0.56f;
        foreach (float bearing in Around(2))
        {
            site.At(Polar(bearing, -length / 2).Lifted(0), bearing, () =>
            {
                shape.With(plaster).Face(new(-span / 2, 0, 0), Up(rise), new(span / 2, 0, 0));
                shape.With(Timber).Box(default, new(span, 0.22f, 0.2f));
                shape.Mirrored(() =>
                    shape.Beam(new(span / 2 + 0.5f, -0.5f, -0.45f), new(-0.05f, rise + 0.1f, -0.45f), 0.26f, 0.16f)
                );
                site.Window(Up(rise * 0.34f), isDressed: false);
            });
            site.At(default, bearing + 90, () =>
                site.Tiles(length + 0.9f, new(0, -0.42f, -span / 2 - 0.5f), Up(rise + 0.16f), tiles)
            );
        }

        shape
            .With(tiles * 0.7f)
            .Rod(new(0, rise + 0.2f, -length / 2 - 0.55f), new(0, rise + 0.2f, length / 2 + 0.55f), 0.15f);
    }

    private static void Tiles(this Site site, float length, Vector3 eaves, Vector3 ridge, Paint tiles)
    {
        const int rows = 7;
        var shape = site.Brush;
        var along = Vector3.UnitX * length / 2;
        shape.With(Timber * 0.8f).Face(eaves - along, eaves + along, ridge + along, ridge - along);
        for (int row = 0; row < rows; row++)
        {
            var (low, high) = (
                Vector3.Lerp(eaves, ridge, (float)row / rows),
                Vector3.Lerp(eaves, ridge, (row + 1f) / rows)
            );
            var lip = low + Up(0.13f);
            shape.With(tiles * 0.5f).Face(low - along, lip - along, lip + along, low + along);
            float[] joints = [.. Steps(-1, 1, 7 + row % 2)];
            foreach (var (left, right) in joints.Zip(joints.Skip(1)))
            {
                shape
                    .With(tiles * site.Roll(0.88f, 1.12f))
                    .Face(lip + along * left, high + along * left, high + along * right, lip + along * right);
            }
        }
    }
}
