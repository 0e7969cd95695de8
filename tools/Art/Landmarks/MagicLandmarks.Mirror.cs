/*
 * Builds a leaning black mirror with an eye in its glass and crystals at its foot.
 * BuildBlackMirror opens one tilted frame and draws the glass, the cracks and the eye in it, so
 * their coordinates agree, while the crystals and the lamp use the site's own. The parts are
 * layered towards the front, at negative z, and PointOnOval gives the glass, the spikes and the
 * cracks the same outline.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

internal static partial class MagicLandmarks
{
    public static void BuildBlackMirror(this Site site)
    {
        var shape = site.Shape;
        Paint glow = Paint.Glowing(0xF058F0, glow: 0.9f);
        shape.AddPlaced(new(0, 1.55f, 0.35f), Turns.Euler(pitch: -13), scale: 1, () =>
        {
            AddMirrorGlass(site, glow);
            AddMirrorCracks(site, glow);
            AddMirrorEye(site, glow);
        });
        (float X, float Z, float Size)[] crystals =
        [
            (-2.7f, -0.5f, 1.05f),
            (2.7f, -0.4f, 1.15f),
            (-1.6f, -1.2f, 0.6f),
            (1.7f, -1.25f, 0.55f),
        ];
        foreach (var (x, z, size) in crystals)
        {
            site.BuildAt(
                new(x, -0.1f, z),
                bearing: 0,
                () => site.AddCrystals(root: 0x140C20, Paint.Glowing(0xA838C0, glow: 0.25f), count: 5),
                size
            );
        }
        site.AddLamp(new(0, 1.7f, -1.7f), colour: 0xF070FF, range: 7, intensity: 0.9f, halo: 1.2f);
    }

    private static void AddMirrorGlass(Site site, Paint glow)
    {
        var shape = site.Shape;
        Paint frame = new(Paint.Rgb(0x3C3048), Metal: 0.5f, Gloss: 0.6f);
        // Rising angles run clockwise, as Extrude requires. The front of the glass is at z = -0.1,
        // so the cracks and the eye must reach further forward to be seen.
        shape
            .With(new Paint(Paint.Rgb(0x140C20), Metal: 0.7f, Gloss: 1))
            .Extrude(Vector3.Zero, thickness: 0.2f, [.. EvenBearings(24).Select(angle => PointOnOval(angle, size: 1))]);
        shape.With(frame).BentBar(Vector3.Zero, halfWidth: 2.3f, halfHeight: 1.85f, thickness: 0.22f, steps: 24);
        foreach (var (spike, angle) in EvenBearings(14).Index())
        {
            var direction = new Vector3(PointOnOval(angle, size: 1), 0);
            shape
                .With(frame * 0.8f)
                .Spike(
                    direction,
                    direction * 1.15f + new Vector3(0, 0, -0.1f),
                    direction * (spike % 2 == 0 ? 1.42f : 1.25f),
                    width: 0.24f,
                    thickness: 0.2f,
                    tipPaint: glow,
                    steps: 3,
                    sides: 5
                );
        }
    }

    private static void AddMirrorCracks(Site site, Paint glow)
    {
        var shape = site.Shape;
        (float From, float Over, float To)[] cracks =
        [
            (0.34f, 12f, 30f),
            (0.36f, 75, 62),
            (0.32f, 145, 160),
            (0.36f, 205, 188),
            (0.34f, 262, 280),
            (0.36f, 318, 305),
        ];
        // The first value is a distance from the centre, while the other two are angles. The first
        // crack starts at 12 degrees and 0.34 * 1.35 = 0.46, just outside the eye, bends at 21
        // degrees and 0.66, and thins out at 30 degrees near the edge.
        foreach (var (from, middle, to) in cracks)
        {
            Vector3 PointAt(float angle, float size) => new(PointOnOval(angle, size), -0.13f);
            shape
                .With(glow * 0.8f)
                .Rod(
                    PointAt(middle, size: from * 1.35f),
                    PointAt(angle: (middle + to) / 2, size: 0.66f),
                    radius: 0.035f,
                    sides: 4
                );
            shape.Rod(
                PointAt(angle: (middle + to) / 2, size: 0.66f),
                PointAt(to, size: 0.98f),
                radius: 0.035f,
                endRadius: 0.015f,
                sides: 4
            );
        }
    }

    private static void AddMirrorEye(Site site, Paint glow)
    {
        var shape = site.Shape;
        // The upper lid runs from left to right and the lower one back, which is clockwise. The
        // lower one drops its end points because the upper has them, so there are 9 + 7 = 16
        // points.
        Vector2[] eyelid =
        [
            .. EvenlySpaced(first: -1, last: 1, count: 9).Select(x => new Vector2(x, 0.5f * (1 - x * x))),
            .. EvenlySpaced(first: 1, last: -1, count: 9)
                .Skip(1)
                .SkipLast(1)
                .Select(x => new Vector2(x, -0.42f * (1 - x * x))),
        ];
        shape.With(Paint.Glowing(0xE8C8F0, glow: 0.5f)).Extrude(new(0, 0, -0.12f), thickness: 0.08f, eyelid);
        shape
            .With(glow)
            .BuildUpright(new(0, 0.03f, -0.17f), () => shape.Lathe(Vector3.Zero, sides: 16, (0.42f, 0), (0, 0.02f)));
        // The pupil lies from z = -0.2 to -0.22, in front of the iris, which ends at -0.19.
        shape
            .With(0x0C0414)
            .Extrude(
                new(0, 0.03f, -0.21f),
                thickness: 0.02f,
                new(0, 0.4f),
                new(0.1f, 0),
                new(0, -0.38f),
                new(-0.1f, 0)
            );
    }

    /// <summary>
    /// Size 1 is the edge of the glass, so 90 degrees gives (2.25, 0). Between the axes the stretch
    /// shifts the true direction away from the angle.
    /// </summary>
    private static Vector2 PointOnOval(float angle, float size) => Polar(angle, 1) * new Vector2(2.25f, 1.8f) * size;
}
