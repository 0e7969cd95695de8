namespace Orvane.Desktop;

/// <summary>What one camera's picture has in common: eye, light and air, laid out as scene.glsl reads them.</summary>
internal sealed class SceneUniforms
{
    private const int FirstLamp = 12;
    private const int MostLamps = 8;

    /// <summary>How far above and below the middle of the picture, towards the sun, things still throw and take shadows.</summary>
    private const float ShadowDepth = 60;

    private readonly Atmosphere summerAfternoon = new();
    private readonly Vector4[] values = new Vector4[FirstLamp + MostLamps * 2];

    /// <summary>
    /// A subject's middle above its place, how far above and below that it is kept in sight and how much less beside it; and what is left
    /// of a figure before it. One who is shown through all figures lies on the ground.
    /// </summary>
    private static readonly (float Middle, float Radius, float Slimness, float Left)
        Standing = (0.85f, 1.5f, 1.5f, 0.5f), Lying = (0.5f, 2.1f, 1, 0);

    /// <summary>The room that a subject needs itself. Figures bend over it.</summary>
    private const float RoomInScenery = 0.7f, RoomAmongFigures = 0.1f;

    /// <summary>Changes with every camera and frame, so that a program knows whether it holds these values.</summary>
    public int Stamp { get; private set; }

    public ReadOnlySpan<Vector4> Values => values;

    public Vector3 Eye { get; private set; }

    public Vector3 ToSun => values[1].AsVector3();

    public Matrix4x4 ViewProjection { get; private set; }

    public Matrix4x4 ShadowMatrix { get; private set; }

    public Sight Sight { get; private set; }

    /// <summary>What stands in here may hide the camera's subject, and is seen through. Null without a subject.</summary>
    public Sight? BeforeSubject { get; private set; }

    public void Look(Camera camera, QualityProfile quality, Atmosphere? air = null)
    {
        air ??= Roster<Atmosphere>.Shown is [.., var last] ? last : summerAfternoon;
        Stamp++;
        (Eye, BeforeSubject) = (camera.Owner.Position, null);
        ViewProjection = camera.ViewMatrix * camera.Projection;
        Sight = new Sight(ViewProjection);
        if (quality.ShadowSize > 0)
            AimShadows(Eye + camera.Owner.Forward * quality.ShadowRange * 0.85f, air.ToSun, quality);

        var fog = air.Fog.ToVector().AsVector3();
        var fogAtSun = Vector3.Lerp(fog, air.Sun.ToVector().AsVector3(), MathF.Min(air.SunStrength, 1) * MathF.Min(air.Clouds * 4, 0.7f));

        // Whole turns of the wind and of scrolling textures, before single precision grows coarse.
        values[0] = new Vector4(Eye, Time.Now % (MathF.Tau * 1000));
        values[1] = new Vector4(air.ToSun, 1f / Math.Max(quality.ShadowSize, 1));
        values[2] = Light(air.Sun, air.SunStrength * 2.15f) with { W = air.Clouds };
        values[3] = Light(air.SkyFill, air.FillStrength * 0.78f);
        values[4] = Light(air.GroundFill, air.FillStrength * 0.85f);
        values[5] = Light(air.Rim, air.RimStrength * 1.1f);
        values[6] = new Vector4(fog, air.FogStart);
        values[7] = new Vector4(fogAtSun, 3 / MathF.Max(air.FogEnd - air.FogStart, 0.1f));
        values[8] = air.Sky.ToVector();
        values[9] = new Vector4(air.Wind, ChooseLamps(camera), 0);
        values[10] = values[11] = Vector4.Zero;
    }

    /// <summary>After <see cref="Look"/>: finds the camera's subject in its picture, whose place and size are in pixels.</summary>
    public void KeepInSight(Camera camera, Vector2 corner, Vector2 size)
    {
        if (camera.Subject.OrNone() is not { } subject)
            return;
        var shape = camera.SeesThroughFigures ? Lying : Standing;
        var away = subject.Position + Vector3.UnitY * shape.Middle - Eye;
        float distance = away.Length();
        if (distance <= RoomInScenery || Vector3.Dot(away, camera.Owner.Forward) <= RoomInScenery)
            return;
        var seen = Vector4.Transform(new Vector4(Eye + away * (1 - RoomInScenery / distance), 1), ViewProjection);
        var place = (seen / seen.W + Vector4.One) / 2;
        float radius = shape.Radius / (distance * camera.Opening.Y) * size.Y / 2;
        values[10] = new Vector4(corner + new Vector2(place.X, place.Y) * size, radius, place.Z);

        // No scenery that appears below the feet hides anybody, and most of it is ground.
        var feet = Vector4.Transform(new Vector4(subject.Position, 1), ViewProjection);
        var close = Vector4.Transform(new Vector4(Eye + away * (1 - RoomAmongFigures / distance), 1), ViewProjection);
        float nearest = (close.Z / close.W + 1) / 2;
        values[11] = new Vector4(corner.Y + (feet.Y / feet.W + 1) / 2 * size.Y, shape.Slimness, shape.Left, nearest);

        // The shaders let the subject through in an ellipse round its middle, scenery only down to its feet.
        var (middle, reach) = (new Vector2(seen.X, seen.Y) / seen.W, new Vector2(radius / shape.Slimness, radius) * 2 / size);
        float bottom = camera.SeesThroughFigures ? middle.Y - reach.Y : Math.Clamp(feet.Y / feet.W, middle.Y - reach.Y, middle.Y);
        var room = Rect.Between(new Vector2(middle.X - reach.X, bottom), middle + reach);
        var zoom = Matrix4x4.CreateScale(2 / room.Width, 2 / room.Height, 1 / nearest);
        zoom.W = new Vector4(-room.Centre.X * zoom.M11, -room.Centre.Y * zoom.M22, zoom.M33 - 1, 1);
        BeforeSubject = new Sight(ViewProjection * zoom);
    }

    private static Vector4 Light(Colour colour, float strength) => colour.ToVector() * colour.ToVector() * strength;

    private void AimShadows(Vector3 middle, Vector3 toSun, QualityProfile quality)
    {
        var view = Camera.ViewFrom(middle, Rotations.LookAlong(-toSun));

        // Moved by whole texels only, or the edges of shadows crawl when the camera does.
        float texel = quality.ShadowTexel;
        view.M41 = MathF.Round(view.M41 / texel) * texel;
        view.M42 = MathF.Round(view.M42 / texel) * texel;
        ShadowMatrix = view * Matrix4x4.CreateScale(1 / quality.ShadowRange, 1 / quality.ShadowRange, -1 / ShadowDepth);
    }

    // Keeps the lamps that matter most, in that order. The last ones are dimmed by how narrowly they won, so that none pops in.
    private int ChooseLamps(Camera camera)
    {
        var middle = Eye + camera.Owner.Forward * 10;
        Span<float> ranks = stackalloc float[MostLamps + 1];
        Span<Vector4> lamps = stackalloc Vector4[(MostLamps + 1) * 2];
        ranks.Fill(float.MaxValue);
        foreach (var lamp in Roster<PointLight>.Shown)
        {
            var place = lamp.Owner.Position;
            float rank = Vector3.Distance(place, middle) - lamp.Range;
            bool shines = lamp.Intensity > 0 && lamp.Range > 0 && camera.Sees(lamp.Owner.Layer);
            if (!shines || rank >= ranks[^1] || !Sight.Reaches(new Box3(place, place).Grown(lamp.Range)))
                continue;
            int at = MostLamps;
            for (; at > 0 && ranks[at - 1] > rank; at--)
                (ranks[at], lamps[at * 2], lamps[at * 2 + 1]) = (ranks[at - 1], lamps[at * 2 - 2], lamps[at * 2 - 1]);
            ranks[at] = rank;
            lamps[at * 2] = new Vector4(place, 1 / (lamp.Range * lamp.Range));
            lamps[at * 2 + 1] = Light(lamp.Colour, lamp.Intensity * 2.4f);
        }

        int count = 0;
        for (; count < MostLamps && ranks[count] < float.MaxValue; count++)
        {
            values[FirstLamp + count * 2] = lamps[count * 2];
            values[FirstLamp + count * 2 + 1] = lamps[count * 2 + 1] * MathF.Min((ranks[^1] - ranks[count]) / 2, 1);
        }

        return count;
    }
}
