using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static class Houses
{
    public static readonly Paint BlueRoof = 0x35599A;

    private const float StoreyHeight = 2.7f;
    private const float Overhang = 0.3f;

    private static readonly Paint Pane = Paint.Glowing(0xD99A48, glow: 0.22f);

    /// <summary>The front of the house faces south.</summary>
    public static void AddHouse(this Site site, float width, int storeys, Paint plaster, Paint roof, bool showsGable)
    {
        const float depth = 5.4f;
        site.AddGroundFloor(width, depth, roof);
        for (int storey = 1; storey < storeys; storey++)
        {
            site.Shape.With(Timber)
                .Box(Up(storey * StoreyHeight), new(width + Overhang * 2 + 0.2f, 0.26f, depth + Overhang * 2 + 0.2f));
            foreach (var (side, bearing) in EvenBearings(4).Index())
            {
                var (across, away) = side % 2 == 0 ? (width, depth) : (depth, width);
                site.BuildAt(Polar(bearing, -away / 2 - Overhang).AtHeight(storey * StoreyHeight), bearing, () =>
                    site.AddTimberWall(width: across + Overhang * 2, plaster, side == 0)
                );
            }
        }

        var (span, length) = showsGable ? (width, depth) : (depth, width);
        site.BuildAt(Up(storeys * StoreyHeight), bearing: showsGable ? 0 : 90, () =>
            site.AddRoof(span: span + Overhang * 2, length: length + Overhang * 2, plaster, roof)
        );
        site.AddStone(new(width * 0.27f, storeys * StoreyHeight + 2, 0.9f), new(0.75f, 3, 0.75f), askew: 0);
        site.AddStone(new(width * 0.27f, storeys * StoreyHeight + 3.5f, 0.9f), new(0.95f, 0.25f, 0.95f), askew: 0);
    }

    public static void AddMarketStall(this Site site, Paint stripe, params Paint[] fruitColours)
    {
        var shape = site.Shape;

        // The counter.
        shape.With(Wood * 0.85f).Box(new(0, 0.42f, -0.45f), new(2.8f, 0.85f, 0.8f));
        shape.With(Wood * 1.15f).Box(new(0, 0.88f, -0.45f), new(3.05f, 0.08f, 1));

        shape
            .With(Timber)
            .AddMirrored(() =>
            {
                shape.Beam(new(1.45f, 0, -0.85f), new(1.45f, 2.3f, -0.85f), width: 0.11f);
                shape.Beam(new(1.45f, 0, 0.9f), new(1.45f, 2.85f, 0.9f), width: 0.11f);
            });
        site.BuildAt(new(0, 2.9f, 1), bearing: 0, () => site.AddAwning(width: 3.3f, reach: 2.15f, stripe));

        foreach (var (paint, x) in fruitColours.Zip(EvenlySpaced(first: -0.95f, last: 0.95f, fruitColours.Length)))
        {
            shape.With(Wood * 0.7f).Box(new(x, 0.98f, -0.5f), new(0.8f, 0.14f, 0.66f));
            foreach (float bearing in EvenBearings(5))
            {
                shape
                    .With(paint * site.RandomFloat(0.85f, 1.1f))
                    .Ball(
                        Polar(bearing, 0.19f).AtHeight(1.12f) + new Vector3(x, 0, -0.5f),
                        new(0.13f),
                        sides: 5,
                        bands: 3
                    );
            }
        }
    }

    public static void AddWindmill(this Site site)
    {
        var shape = site.Shape;

        // Walls and roof.
        shape.With(site.Palette.OtherStone).Lathe(Vector3.Zero, sides: 10, (2.9f, -1.5f), (2.6f, 1.6f), (2.4f, 1.6f));
        shape.With(0xD6C8A8).Lathe(Vector3.Zero, sides: 10, (2.45f, 1.6f), (2.1f, 4.5f), (1.75f, 7.4f));
        shape.With(0xA8482C).Lathe(Vector3.Zero, sides: 10, (1.7f, 7.3f), (2.25f, 7.2f), (1.4f, 8.8f), (0, 10));

        // Door, window, and the axle on which the windmill's sails turn.
        shape.With(Timber).ArchedOpening(new(0, -0.4f, -2.8f), radius: 0.55f, straightHeight: 1.5f);
        shape.ArchedOpening(new(0, 3.6f, -2.2f), radius: 0.3f, straightHeight: 0.6f);
        shape.Rod(Up(7.4f), new(0, 7.4f, -2.9f), radius: 0.25f);

        site.BuildTurningPart("sails", new(0, 7.4f, -2.75f), new(0, 0, 360), seconds: 24, () =>
        {
            foreach (float angle in EvenBearings(count: 4, first: 25))
            {
                site.Shape.AddPlaced(Vector3.Zero, Turns.Euler(pitch: 0, yaw: 0, roll: angle), scale: 1, () =>
                {
                    site.Shape.With(Timber).Beam(Vector3.Zero, Up(5.6f), width: 0.18f);
                    site.Shape.With(0xE2D6B8).Box(new(0.65f, 3.4f, 0.06f), new(1.2f, 4.1f, 0.04f));
                    foreach (float height in EvenlySpaced(first: 1.35f, last: 5.45f, count: 5))
                        site.Shape.With(Wood).Box(new(0.6f, height, 0), new(1.4f, 0.08f, 0.1f));
                });
            }
        });
    }

    public static void AddBalloon(this Site site, Paint stripe, Paint other)
    {
        var shape = site.Shape;
        AddEnvelope(site, stripe, other);
        shape.With(Wood).Lathe(Vector3.Zero, sides: 8, (0.5f, -0.5f), (0.62f, 0.35f), (0.5f, 0.35f), (0.4f, -0.4f));
        foreach (float bearing in EvenBearings(count: 4, first: 45))
        {
            shape
                .With(Timber)
                .Rod(
                    Polar(bearing, 0.55f).AtHeight(0.3f),
                    Polar(bearing, 0.5f).AtHeight(2.3f),
                    radius: 0.03f,
                    sides: 3
                );
        }
    }

    private static void AddEnvelope(Site site, Paint stripe, Paint other)
    {
        var shape = site.Shape;
        (float Radius, float Height)[] profile =
        [
            (0.5f, 2.2f),
            (1.7f, 4),
            (2.5f, 6),
            (2.2f, 7.8f),
            (1.2f, 8.9f),
            (0, 9.2f),
        ];
        foreach (var (panel, bearing) in EvenBearings(12).Index())
        {
            shape
                .With(panel % 2 == 0 ? stripe : other)
                .Sheet(
                    columns: 1,
                    rows: profile.Length - 1,
                    (column, row) =>
                        shape.VertexAt(Polar(bearing + column * 30, profile[row].Radius).AtHeight(profile[row].Height)),
                    bothSides: true
                );
        }
    }

    private static void AddGroundFloor(this Site site, float width, float depth, Paint door)
    {
        var shape = site.Shape;
        shape
            .With(site.Palette.Stone * 0.8f)
            .Box(new(0, StoreyHeight / 2 - 0.5f, 0.05f), new(width - 0.1f, StoreyHeight + 1, depth - 0.2f));
        foreach (int side in BothSides)
        {
            site.BuildAt(new(side * width / 2, 0, 0), bearing: side * -90, () =>
                site.AddPaintedWall(length: depth - 0.1f, StoreyHeight, course: 0.675f)
            );
        }
        site.BuildAt(new(0, 0, -depth / 2), bearing: 0, () =>
        {
            site.AddPaintedWall(width, StoreyHeight, course: 0.54f);
            float x = site.PickRandom(-1, 1) * width * 0.22f;
            shape.With(Timber).ArchedOpening(new(x, 0, -0.12f), radius: 0.76f, straightHeight: 1.6f);
            shape.With(door * 0.9f).ArchedOpening(new(x, 0, -0.15f), radius: 0.6f, straightHeight: 1.58f);
            shape.With(Gold).Ball(new(x + 0.35f, 1, -0.17f), new(0.06f), sides: 4, bands: 2);
            site.AddStone(new(x, 0.06f, -0.3f), new(1.7f, 0.2f, 0.6f), askew: 0);
            site.AddWindow(new(-x, 1.45f, -0.12f), hasFlowerBox: true);
            site.BuildAt(new(-x, 2.55f, -0.1f), bearing: 0, () =>
                site.AddAwning(width: 2, reach: 0.95f, site.Palette.Cloth)
            );
        });
    }

    private static void AddTimberWall(this Site site, float width, Paint plaster, bool isFront)
    {
        var shape = site.Shape;
        int bays = isFront ? (int)MathF.Round(width / 1.9f) : 3;
        float bay = width / bays;
        shape
            .With(plaster)
            .Sheet(columns: bays * 2, rows: 2, (column, row) =>
                shape.VertexAt(new(column * bay / 2 - width / 2, row * StoreyHeight / 2, 0))
            );
        shape.With(Timber).Box(Up(0.85f), new(width, 0.14f, 0.1f));
        foreach (var (index, left) in EvenlySpaced(first: -width / 2, last: width / 2 - bay, bays).Index())
        {
            shape.With(Timber).Beam(new(left, 0, 0), new(left, StoreyHeight, 0), width: 0.2f);
            if (isFront || index == 1)
            {
                site.AddWindow(new(left + bay / 2, 1.6f, 0), isFront);
            }
            else
            {
                shape.Beam(
                    new(left + (index == 0 ? 0 : bay), 0.85f, 0),
                    new(left + (index == 0 ? bay : 0), StoreyHeight, 0),
                    width: 0.14f,
                    depth: 0.08f
                );
            }
        }
    }

    private static void AddWindow(this Site site, Vector3 centre, bool hasFlowerBox) =>
        site.BuildAt(centre, bearing: 0, () =>
        {
            var shape = site.Shape;
            shape.With(Timber).Box(Vector3.Zero, new(0.95f, 1.15f, 0.12f));
            Vector2[] panes = [new(-0.37f, -0.47f), new(0.03f, -0.47f), new(-0.37f, 0.03f), new(0.03f, 0.03f)];
            foreach (var low in panes)
            {
                shape
                    .With(Pane)
                    .Face([
                        .. Polygon
                            .Rectangle(low, low + new Vector2(0.34f, 0.44f))
                            .Corners.Select(corner => new Vector3(corner, -0.08f)),
                    ]);
            }
            if (!hasFlowerBox)
                return;
            shape.With(Wood).Box(new(0, -0.66f, -0.17f), new(1.1f, 0.22f, 0.3f));
            foreach (float x in EvenlySpaced(first: -0.38f, last: 0.38f, count: 4))
            {
                shape
                    .With(site.PickRandom<Paint>(0x4F8A38, 0x4F8A38, 0xD8485A, 0xE8B040))
                    .Ball(new(x, -0.52f, -0.2f), new(0.18f, 0.14f, 0.16f), sides: 5, bands: 2);
            }
        });

    private static void AddAwning(this Site site, float width, float reach, Paint stripe)
    {
        var shape = site.Shape;
        int stripes = (int)(width / 0.4f) | 1;
        (float Down, float Out)[] fall = [(0.3f * reach + 0.2f, 1), (0.3f * reach, 1), (0.2f * reach, 0.55f), (0, 0)];
        var leftEdges = EvenlySpaced(first: -width / 2, last: width / 2 - width / stripes, stripes).Index();
        foreach (var (index, left) in leftEdges)
        {
            float Across(int column, int row) => left + (row == 0 ? 0.2f + column * 0.6f : column) * width / stripes;
            var cloth = index % 2 == 0 ? stripe : 0xE0D2B0;
            shape.Sheet(
                columns: 1,
                rows: 3,
                (column, row) =>
                    shape.VertexAt(
                        new(Across(column, row), -fall[row].Down, -fall[row].Out * reach),
                        paint: cloth with
                        {
                            SwayOrDye =
                                row == 0 ? 0.6f
                                : row == 1 ? 0.25f
                                : 0,
                        }
                    ),
                bothSides: true
            );
        }
    }

    /// <summary>The ridge of the roof runs from south to north.</summary>
    private static void AddRoof(this Site site, float span, float length, Paint plaster, Paint tiles)
    {
        var shape = site.Shape;
        float rise = span * 0.56f;
        foreach (float bearing in EvenBearings(2))
        {
            site.BuildAt(Polar(bearing, -length / 2).AtHeight(0), bearing, () =>
            {
                shape.With(plaster).Face(new(-span / 2, 0, 0), Up(rise), new(span / 2, 0, 0));
                shape.With(Timber).Box(Vector3.Zero, new(span, 0.22f, 0.2f));
                shape.AddMirrored(() =>
                    shape.Beam(
                        new(span / 2 + 0.5f, -0.5f, -0.45f),
                        new(-0.05f, rise + 0.1f, -0.45f),
                        width: 0.26f,
                        depth: 0.16f
                    )
                );
                site.AddWindow(Up(rise * 0.34f), hasFlowerBox: false);
            });
            site.BuildAt(Vector3.Zero, bearing: bearing + 90, () =>
                site.AddTiles(length: length + 0.9f, new(0, -0.42f, -span / 2 - 0.5f), Up(rise + 0.16f), tiles)
            );
        }

        shape
            .With(tiles * 0.7f)
            .Rod(new(0, rise + 0.2f, -length / 2 - 0.55f), new(0, rise + 0.2f, length / 2 + 0.55f), radius: 0.15f);
    }

    private static void AddTiles(this Site site, float length, Vector3 eaves, Vector3 ridge, Paint tiles)
    {
        const int rows = 7;
        var shape = site.Shape;
        var along = Vector3.UnitX * length / 2;
        shape.With(Timber * 0.8f).Face(eaves - along, eaves + along, ridge + along, ridge - along);
        for (int row = 0; row < rows; row++)
        {
            var low = Vector3.Lerp(eaves, ridge, (float)row / rows);
            var high = Vector3.Lerp(eaves, ridge, (row + 1f) / rows);
            var lip = low + Up(0.13f);
            shape.With(tiles * 0.5f).Face(low - along, lip - along, lip + along, low + along);
            float[] joints = [.. EvenlySpaced(first: -1, last: 1, count: 7 + row % 2)];
            foreach (var (left, right) in joints.Zip(joints.Skip(1)))
            {
                shape
                    .With(tiles * site.RandomFloat(0.88f, 1.12f))
                    .Face(lip + along * left, high + along * left, high + along * right, lip + along * right);
            }
        }
    }
}
