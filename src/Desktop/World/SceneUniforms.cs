namespace Orvane.Desktop;

/// <summary>What one camera's picture has in common: eye, light and air, laid out as scene.glsl reads them.</summary>
internal sealed class SceneUniforms
{
    private const int FirstLamp = 13;
    private const int MostLamps = 8;

    /// <summary>
    /// How far above and below the middle of the picture, towards the sun, things still throw and take shadows.
    /// </summary>
    private const float ShadowDepth = 60;

    private readonly Atmosphere summerAfternoon = new();
    private readonly Vector4[] values = new Vector4[FirstLamp + MostLamps * 2];

    /// <summary>
    /// A subject's middle above its place, how far above and below that it is kept in sight, and how much darker a
    /// figure before it gets there. One who is shown through all figures may lie on the ground.
    /// </summary>
    private static readonly (float Middle, float Radius, float Shade) Standing = (0.85f, 1.5f, 0.5f),
        Lying = (0.5f, 2.1f, 0);

    /// <summary>How much less it is kept in sight beside its middle, where scenery hides nobody.</summary>
    private const float Slimness = 2.2f;

    /// <summary>The room that a subject needs itself. Figures bend over it.</summary>
    private const float RoomInScenery = 0.7f,
        RoomAmongFigures = 0.1f;

    /// <summary>How far behind its middle a subject reaches, with all that it wears and swings.</summary>
    private const float Depth = 1;

    /// <summary>By how many metres, as the camera sees it, ground may lie higher than it is walked on.</summary>
    private const float Unevenness = 0.15f;

    /// <summary>Changes with every camera and frame, so that a program knows whether it holds these values.</summary>
    public int Stamp { get; private set; }

    public ReadOnlySpan<Vector4> Values => values;

    public Vector3 Eye { get; private set; }

    public Vector3 ToSun => values[1].AsVector3();

    public Matrix4x4 ViewProjection { get; private set; }

    public Matrix4x4 ShadowMatrix { get; private set; }

    public ViewFrustum Sight { get; private set; }

    /// <summary>
    /// What stands in here may hide the camera's subject, and is seen through. Null without a subject.
    /// </summary>
    public ViewFrustum? BeforeSubject { get; private set; }

    public void Look(Camera camera, QualityProfile quality, Atmosphere? air = null)
    {
        air ??= ComponentRegistry<Atmosphere>.Shown is [.., var last] ? last : summerAfternoon;
        Stamp++;
        (Eye, BeforeSubject) = (camera.Owner.Position, null);
        ViewProjection = camera.ViewMatrix * camera.Projection;
        Sight = new ViewFrustum(ViewProjection);
        if (quality.ShadowSize > 0)
            AimShadows(Eye + camera.Owner.Forward * quality.ShadowRange * 0.85f, air.ToSun, quality);

        var fog = air.Fog.ToVector().AsVector3();
        var fogAtSun = Vector3.Lerp(
            fog,
            air.Sun.ToVector().AsVector3(),
            MathF.Min(air.SunStrength, 1) * MathF.Min(air.Clouds * 4, 0.7f)
        );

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
        values[10] = values[11] = values[12] = Vector4.Zero;
    }

    /// <summary>
    /// After <see cref="Look"/>: finds the camera's subject in its picture, whose place and size are in pixels.
    /// </summary>
    public void KeepInSight(Camera camera, Vector2 corner, Vector2 size)
    {
        if (camera.Subject.OrNull() is not { } subject)
            return;
        var shape = camera.SeesThroughFigures ? Lying : Standing;
        var away = subject.Position + Vector3.UnitY * shape.Middle - Eye;
        float distance = away.Length();
        if (distance <= RoomInScenery || Vector3.Dot(away, camera.Owner.Forward) <= RoomInScenery)
            return;

        // From the left and lower edges, and into the depth.
        Vector3 InPicture(Vector3 point)
        {
            var seen = Vector4.Transform(new Vector4(point, 1), ViewProjection);
            var share = (seen.AsVector3() / seen.W + Vector3.One) / 2;
            return new Vector3(corner + new Vector2(share.X, share.Y) * size, share.Z);
        }

        var middle = InPicture(Eye + away * (1 - RoomInScenery / distance));
        float radius = shape.Radius / (distance * camera.HalfSizeAtOneMetre.Y) * size.Y / 2;
        values[10] = new Vector4(middle.X, middle.Y, radius, middle.Z);

        // No scenery that appears below the feet hides anybody, and most of it is ground.
        var feet = InPicture(subject.Position);
        float front = InPicture(Eye + away * (1 - RoomAmongFigures / distance)).Z;
        values[11] = new Vector4(feet.Y, Slimness, shape.Shade, front);

        // In the picture the depth of a slope grows evenly.
        Vector3 Ground(Vector3 way)
        {
            Navigation.TryFindNearest(subject.Position, 1, out var here);
            Navigation.TryFindNearest(here + way, 1, out var there);
            return InPicture(subject.Position + way with { Y = there.Y - here.Y }) - feet;
        }

        var ahead = Vector3.Normalize(away with { Y = 0 });
        var (behind, before) = (Ground(ahead * 0.7f), Ground(ahead * -0.7f));
        float back = InPicture(Eye + away * (1 + Depth / distance)).Z;
        float ground = InPicture(subject.Position + Vector3.Normalize(Eye - subject.Position) * Unevenness).Z;
        values[12] = new Vector4(
            back,
            ground,
            behind.Z / MathF.Max(behind.Y, 0.01f),
            before.Z / MathF.Min(before.Y, -0.01f)
        );

        // The shaders let the subject through in an ellipse round its middle, scenery only down to its feet.
        float bottom = camera.SeesThroughFigures ? middle.Y - radius : Math.Clamp(feet.Y, middle.Y - radius, middle.Y);
        float aside = radius / Slimness;
        var room = Rect.Between(
            (new Vector2(middle.X - aside, bottom) - corner) / size * 2 - Vector2.One,
            (new Vector2(middle.X + aside, middle.Y + radius) - corner) / size * 2 - Vector2.One
        );
        var zoom = Matrix4x4.CreateScale(2 / room.Width, 2 / room.Height, 1 / front);
        zoom.W = new Vector4(-room.Centre.X * zoom.M11, -room.Centre.Y * zoom.M22, zoom.M33 - 1, 1);
        BeforeSubject = new ViewFrustum(ViewProjection * zoom);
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

    // Keeps the lamps that matter most, in that order. The last ones are dimmed by how narrowly they won, so that none
    // pops in.
    private int ChooseLamps(Camera camera)
    {
        var middle = Eye + camera.Owner.Forward * 10;
        Span<float> ranks = stackalloc float[MostLamps + 1];
        Span<Vector4> lamps = stackalloc Vector4[(MostLamps + 1) * 2];
        ranks.Fill(float.MaxValue);
        foreach (var lamp in ComponentRegistry<PointLight>.Shown)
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
