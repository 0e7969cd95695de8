/*
 * Builds the war drum: a tilted drum in front of a ragged banner, flanked by poles, tusks and two
 * glowing skulls. The public method hands one red to both banner and drum, then adds the skulls
 * and the lamp itself. The helpers share no state beyond the site and its shape, but their
 * measurements depend on each other, as the banner's crossbar has to meet the poles.
 */
using Orvane.Art.Places;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Landmarks;

internal static partial class WoodenLandmarks
{
    public static void BuildWarDrum(this Site site)
    {
        Paint red = 0xA81C1C;

        AddPolesAndTusks(site);
        AddWarBanner(site, red);
        AddDrum(site, red);

        // The skulls are turned in opposite directions, and their distances and angles differ
        // slightly so that the pair is not an exact mirror image.
        foreach (var (x, bearing) in new[] { (-1.85f, 30f), (1.95f, -25f) })
        {
            site.BuildAt(
                new(x, 0, -1.15f),
                bearing,
                () => site.AddSkull(Paint.Glowing(0xF06010, glow: 0.5f), isHorned: true),
                scale: 0.75f
            );
        }
        site.AddLamp(new(0, 2, -1.8f), colour: 0xFF9858, range: 6, intensity: 0.6f, halo: 0);
    }

    /// <summary>
    /// Builds one pole and one tusk for each side by multiplying x by -1 or 1. The poles lean in
    /// from 2.9 to 2.75 and share z 0.9 with the banner's crossbar, so move them together. The
    /// tusks swing out to 3.7 and come back to 2.7 at the tip.
    /// </summary>
    private static void AddPolesAndTusks(Site site)
    {
        var shape = site.Shape;
        foreach (int side in BothSides)
        {
            shape
                .With(Timber)
                .Rod(
                    new(side * 2.9f, -0.2f, 0.9f),
                    new(side * 2.75f, 4, 0.9f),
                    radius: 0.15f,
                    endRadius: 0.12f,
                    sides: 7
                );
            shape
                .With(Ivory)
                .Spike(
                    new(side * 2.2f, 0, 0.1f),
                    new(side * 3.7f, 0.9f, -0.4f),
                    new(side * 2.7f, 2.5f, -0.7f),
                    width: 0.27f,
                    thickness: 0.27f,
                    tipPaint: 0xF0E4C8,
                    steps: 6,
                    sides: 7
                );
        }
    }

    private static void AddWarBanner(Site site, Paint red)
    {
        var shape = site.Shape;
        shape.With(Timber).Rod(new(-3.1f, 3.65f, 0.9f), new(3.1f, 3.65f, 0.9f), radius: 0.11f);
        // Gives a point on the waving cloth. Depth and shade follow from x and y alone, so the
        // emblem takes on the same folds as the banner, and before moves it towards negative z to
        // keep it off the cloth. Both also carry the same SwayOrDye.
        Vertex CornerAt(float x, float y, Paint paint, float before = 0) =>
            shape.VertexAt(
                new(x, y, 0.8f - before + 0.16f * MathF.Sin(x * 2.2f + y)),
                paint: (paint * (0.75f + y * 0.09f)) with
                {
                    SwayOrDye = 0.12f,
                }
            );
        // Row 0 alternates between 0.15 and 0.55 to cut teeth into the hem. Row 5 ends at 0.55 + 5
        // * 0.62 = 3.65, the height of the crossbar.
        shape.Sheet(
            columns: 9,
            rows: 5,
            (column, row) =>
                CornerAt(-2.6f + column * 5.2f / 9, row == 0 && column % 2 == 0 ? 0.15f : 0.55f + row * 0.62f, red),
            bothSides: true
        );
        foreach (int side in BothSides)
        {
            Vector2[] horn =
            [
                new(0.5f, 2.1f),
                new(1.1f, 2.35f),
                new(1.75f, 3.3f),
                new(1.9f, 2.5f),
                new(1.35f, 1.7f),
                new(0.6f, 1.6f),
            ];
            var points = horn.Select(point => CornerAt(point.X * side, point.Y, 0xE8D0A0, before: 0.1f)).ToArray();
            // Fans four triangles out from the first of the six points. Mirroring x reverses their
            // direction, so the left horn swaps the last two corners to face the same way as the
            // right.
            for (int i = 2; i < points.Length; i++)
                shape.Triangle(points[0], points[side < 0 ? i : i - 1], points[side < 0 ? i - 1 : i]);
        }
    }

    private static void AddDrum(Site site, Paint red)
    {
        var shape = site.Shape;
        Paint hide = 0xD8BC8C;
        shape.AddPlaced(new(0, 1.05f, -0.45f), Turns.Euler(pitch: -58), scale: 1, () =>
        {
            // Profile pairs are radius and height. The shell starts on the axis, which closes the
            // bottom, and stays open at the top for the hide.
            shape
                .With(0x7C2418)
                .Lathe(Vector3.Zero, sides: 18, (0, -0.85f), (0.95f, -0.85f), (1.28f, -0.3f), (1.3f, 0.3f));
            shape.With(Gold).Lathe(Vector3.Zero, sides: 18, (1.34f, 0.12f), (1.36f, 0.3f), (1.2f, 0.36f));
            // The hide's edge, at radius 1.25, is tucked under the gold band, which reaches in to
            // 1.2. The red ring that follows floats about 0.02 above the hide so that the two
            // surfaces do not coincide.
            shape.With(hide).Lathe(Vector3.Zero, sides: 18, (1.25f, 0.34f), (0, 0.36f));
            shape.With(red).Lathe(Vector3.Zero, sides: 18, (0.62f, 0.37f), (0.46f, 0.375f));
            // Each cord ends 16 degrees further round than it starts, which slants the lacing. Its
            // ends lie just outside the shell: 1.33 against about 1.30 above, 1.12 against 1.10
            // below.
            foreach (float bearing in EvenBearings(9))
            {
                shape
                    .With(Ivory)
                    .Rod(
                        Polar(bearing, 1.33f).AtHeight(0.2f),
                        Polar(bearing + 16, 1.12f).AtHeight(-0.6f),
                        radius: 0.045f,
                        sides: 4
                    );
            }
        });
    }
}
