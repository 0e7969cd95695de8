using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Furniture
{
    public static void AddSword(this Site site, Paint blade, Paint hilt)
    {
        var shape = site.Shape;
        Ring Edge(float height, float width) =>
            new(Up(height), width, Front: width / 3, Back: width / 3) { Squareness = 2 };
        shape.BuildFaceted(() =>
            shape
                .With(blade)
                .Loft(
                    [
                        Edge(height: -0.05f, width: 0.01f),
                        Edge(height: 0.2f, width: 0.1f),
                        Edge(height: 1.25f, width: 0.115f),
                    ],
                    sides: 4,
                    arc: (0, 360)
                )
        );
        shape.With(hilt).BevelledBox(Up(1.28f), new(0.56f, 0.09f, 0.11f), bevel: 0.025f);
        shape.Ball(Up(1.68f), new(0.07f), sides: 6, bands: 3);
        shape.With(hilt * 0.6f).Rod(Up(1.3f), Up(1.65f), radius: 0.04f, sides: 5);
    }

    public static void AddSkull(this Site site, Paint eyes, bool isHorned)
    {
        var shape = site.Shape;

        // Head and upper jaw.
        shape.With(Ivory).Ball(Up(0.56f), new(0.5f, 0.44f, 0.52f), sides: 10, bands: 6, squareness: 2.4f);
        shape.BevelledBox(new(0, 0.26f, -0.32f), new(0.52f, 0.26f, 0.5f), bevel: 0.08f);

        // Teeth.
        foreach (float x in EvenlySpaced(first: -0.18f, last: 0.18f, count: 4))
            shape.Rod(new(x, 0.18f, -0.5f), new(x, -0.02f, -0.52f), radius: 0.06f, endRadius: 0.025f, sides: 4);

        // Nose.
        shape.With(0x1C1620).Face(new(-0.06f, 0.27f, -0.58f), new(0, 0.4f, -0.58f), new(0.06f, 0.27f, -0.58f));

        // The skull's eye sockets, eyes, cheekbones and horns.
        shape.AddMirrored(() =>
        {
            shape
                .With(0x1C1620)
                .Ball(
                    new(0.21f, 0.53f, -0.45f),
                    new(0.16f, 0.12f, 0.08f),
                    sides: 7,
                    bands: 3,
                    Turns.Euler(pitch: 0, yaw: -18, roll: 20)
                );
            shape.With(eyes).Ball(new(0.2f, 0.52f, -0.52f), new(0.07f, 0.05f, 0.03f), sides: 5, bands: 2);
            shape
                .With(Ivory)
                .Rod(new(0.04f, 0.59f, -0.52f), new(0.4f, 0.72f, -0.38f), radius: 0.06f, endRadius: 0.07f, sides: 5);
            if (isHorned)
            {
                shape
                    .With(Ivory * 0.8f)
                    .Spike(
                        new(0.35f, 0.75f, 0),
                        new(1.15f, 0.75f, 0),
                        new(0.85f, 1.65f, -0.25f),
                        width: 0.19f,
                        thickness: 0.19f,
                        tipPaint: Timber,
                        steps: 6,
                        sides: 7
                    );
            }
        });
    }

    public static void AddBones(this Site site)
    {
        site.BuildAt(
            Vector3.Zero,
            bearing: site.RandomFloat(-50, 50),
            () => site.AddSkull(0x1C1620, isHorned: false),
            scale: 0.24f
        );
        foreach (var (x, z, bearing) in new[] { (0.3f, -0.25f, 65), (0.5f, -0.4f, 5), (-0.75f, 0.2f, 110) })
        {
            var from = new Vector3(x, 0.06f, z);
            var to = from + Polar(bearing, 0.5f).AtHeight(0);
            Ring RingAt(float share, float radius) => new(Vector3.Lerp(from, to, share), radius);
            site.Shape.With(Ivory * 0.8f)
                .Tube(
                    [
                        RingAt(share: 0, radius: 0.06f),
                        RingAt(share: 0.2f, radius: 0.028f),
                        RingAt(share: 0.8f, radius: 0.028f),
                        RingAt(share: 1, radius: 0.06f),
                    ],
                    sides: 4
                );
        }
    }

    public static void AddTomb(this Site site)
    {
        site.AddStone(Up(0.1f), new(1.5f, 0.3f, 2.7f), askew: 0);
        site.AddStone(Up(0.55f), new(1.1f, 0.7f, 2.3f), askew: 0);
        site.AddStone(Up(1), new(1.35f, 0.24f, 2.5f), askew: 0.5f, Turns.Euler(pitch: 0, yaw: site.RandomFloat(-7, 7)));
        site.Shape.AddPlaced(new(0, 1.15f, -0.85f), Turns.Euler(pitch: 90), scale: 1, () => site.AddSword(Steel, Gold));
        site.AddCandles(new(0.85f, 0, -1.3f));
    }

    public static void AddCandles(this Site site, Vector3 foot)
    {
        foreach (float bearing in EvenBearings(count: 3, first: site.RandomFloat(0, 120)))
        {
            var stand = foot + Polar(bearing, 0.15f).AtHeight(0);
            float height = site.RandomFloat(0.2f, 0.5f);
            site.Shape.With(Paint.Glowing(0xD8BC88, glow: 0.12f))
                .Rod(stand, stand + Up(height), radius: 0.055f, sides: 5);
            site.Shape.With(site.Palette.Glow).Lathe(stand + Up(height), sides: 4, (0, 0), (0.04f, 0.05f), (0, 0.17f));
        }
    }
}
