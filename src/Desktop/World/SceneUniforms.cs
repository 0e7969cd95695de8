using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Values that all shaders need for the picture of one camera: its position, light, fog, lamps, and the subject that
/// must stay visible. They are in the order in which scene.glsl reads them.
/// </summary>
internal sealed class SceneUniforms
{
    private const int SubjectIndex = 10;
    private const int FirstLampIndex = 13;
    private const int MaxLamps = 8;

    /// <summary>
    /// How far from the middle of the scene, towards the sun and away from it, objects have shadows. In metres.
    /// </summary>
    private const float ShadowDepth = 60;

    private readonly Atmosphere defaultAtmosphere = new();
    private readonly Vector4[] values = new Vector4[FirstLampIndex + MaxLamps * 2];

    /// <summary>Position and size of the camera's picture, in pixels from the lower left.</summary>
    private Rect picture;

    /// <summary>
    /// Changes whenever the values change. A shader program compares it to see whether it already has the values.
    /// </summary>
    public int Version { get; private set; }

    public ReadOnlySpan<Vector4> Values => values;

    /// <summary>Position of the camera.</summary>
    public Vector3 Eye { get; private set; }

    public Vector3 ToSun => values[1].AsVector3();

    public Matrix4x4 ViewProjection { get; private set; }

    /// <summary>Converts positions of the world into those of the shadow map.</summary>
    public Matrix4x4 ShadowMatrix { get; private set; }

    public ViewFrustum View { get; private set; }

    /// <summary>
    /// The space between the camera and its subject. Objects there may hide the subject and become transparent. Null if
    /// the camera has no subject.
    /// </summary>
    public ViewFrustum? SpaceBeforeSubject { get; private set; }

    /// <summary>Updates everything for a camera, without its subject.</summary>
    /// <param name="atmosphere">Light and fog, or null for those of the scene.</param>
    public void Update(Camera camera, QualityProfile quality, Atmosphere? atmosphere = null)
    {
        Version++;
        Eye = camera.Owner.Position;
        ViewProjection = camera.ViewMatrix * camera.Projection;
        View = new ViewFrustum(ViewProjection);
        SpaceBeforeSubject = null;
        values.AsSpan(SubjectIndex, FirstLampIndex - SubjectIndex).Clear();

        var air = atmosphere ?? AtmosphereOfScene();
        if (quality.ShadowSize > 0)
            UpdateShadowMatrix(Eye + camera.Owner.Forward * quality.ShadowRange * 0.85f, air.ToSun, quality);
        UpdateLightAndFog(air, quality);
        int lampCount = UpdateLamps(camera);
        values[9] = new Vector4(air.Wind, lampCount, 0);
    }

    /// <summary>
    /// Finds out where the camera's subject is in its picture, so that the shaders can keep it visible behind other
    /// objects. Call this after <see cref="Update"/>. Does nothing if the camera has no subject.
    /// </summary>
    /// <param name="pictureArea">Position and size of the camera's picture, in pixels from the lower left.</param>
    public void UpdateSubject(Camera camera, Rect pictureArea)
    {
        if (camera.Subject.OrNull() is not { } subject)
            return;
        picture = pictureArea;
        var shape = camera.SeesThroughFigures ? SubjectShape.Lying : SubjectShape.Standing;
        var toSubject = subject.Position + Vector3.UnitY * shape.MiddleHeight - Eye;
        float distance = toSubject.Length();
        bool isTooClose = Vector3.Dot(toSubject, camera.Owner.Forward) <= SubjectShape.SpaceInScenery;
        if (isTooClose)
            return;

        // The shaders keep an ellipse around the subject visible, but only where something is closer to the camera than
        // the subject. Figures may come closer to it than scenery, because they bend over it.
        var middle = PointBehindSubject(-SubjectShape.SpaceInScenery);
        float frontDepth = PointBehindSubject(-SubjectShape.SpaceAmongFigures).Z;
        float metresInHalfPicture = distance * camera.HalfSizeAtOneMetre.Y;
        float radius = shape.Radius / metresInHalfPicture * picture.Height / 2;
        var feet = ToPicture(subject.Position);
        var ground = GroundAround(subject, toSubject, feet);
        var subjectValues = new SubjectValues
        {
            Middle = new Vector2(middle.X, middle.Y),
            Radius = radius,
            Depth = middle.Z,
            Feet = feet.Y,
            Slimness = SubjectShape.Slimness,
            Shade = shape.Shade,
            FrontDepth = frontDepth,
            BackDepth = PointBehindSubject(SubjectShape.Depth).Z,
            GroundDepth = ground.Depth,
            GroundBehind = ground.SlopeBehind,
            GroundBefore = ground.SlopeBefore,
        };
        MemoryMarshal.Write(MemoryMarshal.AsBytes(values.AsSpan(SubjectIndex)), in subjectValues);

        // Scenery below the feet stays opaque, because it hides nothing, and most of it is ground.
        float lowest = middle.Y - radius;
        float bottom = camera.SeesThroughFigures ? lowest : Math.Clamp(feet.Y, lowest, middle.Y);
        float halfWidth = radius / SubjectShape.Slimness;
        SpaceBeforeSubject = SpaceBefore(
            new Vector2(middle.X - halfWidth, bottom),
            new Vector2(middle.X + halfWidth, middle.Y + radius),
            frontDepth
        );

        Vector3 PointBehindSubject(float metres) => ToPicture(Eye + toSubject * (1 + metres / distance));
    }

    /// <summary>
    /// Returns the depth of the ground at the feet of the subject, and how much it changes with each pixel behind and
    /// in front of the subject. The shaders use it to keep transparent figures above the ground.
    /// </summary>
    private (float Depth, float SlopeBehind, float SlopeBefore) GroundAround(
        SceneObject subject,
        Vector3 toSubject,
        Vector3 feet
    )
    {
        const float distance = 0.7f;
        var toCamera = Vector3.Normalize(Eye - subject.Position);
        float depth = ToPicture(subject.Position + toCamera * SubjectShape.GroundTolerance).Z;
        var awayFromCamera = Vector3.Normalize(toSubject with { Y = 0 });
        var behind = GroundInPicture(subject.Position, awayFromCamera * distance) - feet;
        var before = GroundInPicture(subject.Position, awayFromCamera * -distance) - feet;

        // Behind the subject the ground is higher in the picture, and in front of it lower.
        const float minPixels = 0.01f;
        float slopeBehind = behind.Z / MathF.Max(behind.Y, minPixels);
        float slopeBefore = before.Z / MathF.Min(before.Y, -minPixels);
        return (depth, slopeBehind, slopeBefore);
    }

    private Atmosphere AtmosphereOfScene()
    {
        var atmospheres = ComponentRegistry<Atmosphere>.Shown;
        return atmospheres.IsEmpty ? defaultAtmosphere : atmospheres[^1];
    }

    /// <summary>
    /// Returns the colour of a light for the shaders. They calculate with real amounts of light, which are about the
    /// square of the brightness on a screen.
    /// </summary>
    private static Vector4 LightOf(Colour colour, float strength) => colour.ToVector() * colour.ToVector() * strength;

    /// <summary>
    /// Sets the values for the time, the sun, the other light, the fog and the sky. The numbers adjust the designers'
    /// settings to the shaders.
    /// </summary>
    private void UpdateLightAndFog(Atmosphere air, QualityProfile quality)
    {
        var fog = air.Fog.ToVector().AsVector3();
        var sun = air.Sun.ToVector().AsVector3();
        float sunShareInFog = MathF.Min(air.SunStrength, 1) * MathF.Min(air.Clouds * 4, 0.7f);
        var fogTowardsSun = Vector3.Lerp(fog, sun, sunShareInFog);
        float fogDensity = 3 / MathF.Max(air.FogEnd - air.FogStart, 0.1f);

        // The time begins again after 1000 waves of the wind. Otherwise it would get too large to be exact.
        float time = Time.Now % (MathF.Tau * 1000);
        values[0] = new Vector4(Eye, time);
        values[1] = new Vector4(air.ToSun, 1f / Math.Max(quality.ShadowSize, 1));
        values[2] = LightOf(air.Sun, air.SunStrength * 2.15f) with { W = air.Clouds };
        values[3] = LightOf(air.SkyFill, air.FillStrength * 0.78f);
        values[4] = LightOf(air.GroundFill, air.FillStrength * 0.85f);
        values[5] = LightOf(air.Rim, 1.1f);
        values[6] = new Vector4(fog, air.FogStart);
        values[7] = new Vector4(fogTowardsSun, fogDensity);
        values[8] = air.Sky.ToVector();
    }

    /// <summary>
    /// Converts a position into pixels from the lower left of the window. Z is the depth, from 0 to 1.
    /// </summary>
    private Vector3 ToPicture(Vector3 position)
    {
        var projected = Vector4.Transform(new Vector4(position, 1), ViewProjection);
        var share = (projected.AsVector3() / projected.W + Vector3.One) / 2;
        return new Vector3(picture.Min + new Vector2(share.X, share.Y) * picture.Size, share.Z);
    }

    /// <summary>Returns where the ground is in the picture, at some distance from a position.</summary>
    private Vector3 GroundInPicture(Vector3 position, Vector3 offset)
    {
        Navigation.TryFindNearest(position, within: 1, out var groundHere);
        Navigation.TryFindNearest(groundHere + offset, within: 1, out var groundThere);
        return ToPicture(position + offset with { Y = groundThere.Y - groundHere.Y });
    }

    /// <summary>Returns the space that the camera sees in a part of its picture, up to the given depth.</summary>
    /// <param name="min">Lower left corner of the part, in pixels.</param>
    /// <param name="max">Upper right corner of the part, in pixels.</param>
    private ViewFrustum SpaceBefore(Vector2 min, Vector2 max, float depth)
    {
        // In the projection, the picture reaches from (-1, -1) to (1, 1). It is enlarged until the part has that size.
        // Depths also begin at -1, and are stretched until the given one is at 1.
        var part = Rect.Between(
            (min - picture.Min) / picture.Size * 2 - Vector2.One,
            (max - picture.Min) / picture.Size * 2 - Vector2.One
        );
        var zoom = Matrix4x4.CreateScale(2 / part.Width, 2 / part.Height, 1 / depth);
        zoom.W = new Vector4(-part.Centre.X * zoom.M11, -part.Centre.Y * zoom.M22, zoom.M33 - 1, 1);
        return new ViewFrustum(ViewProjection * zoom);
    }

    /// <summary>Lets the sun look at the ground in front of the camera.</summary>
    /// <param name="middle">Middle of the ground that has shadows.</param>
    private void UpdateShadowMatrix(Vector3 middle, Vector3 toSun, QualityProfile quality)
    {
        var view = Camera.ViewFrom(middle, Rotations.LookAlong(-toSun));

        // The shadow map moves by whole pixels only. Otherwise the edges of shadows would flicker when the camera
        // moves.
        float pixelSize = quality.ShadowPixelSize;
        view.M41 = MathF.Round(view.M41 / pixelSize) * pixelSize;
        view.M42 = MathF.Round(view.M42 / pixelSize) * pixelSize;
        ShadowMatrix = view * Matrix4x4.CreateScale(1 / quality.ShadowRange, 1 / quality.ShadowRange, -1 / ShadowDepth);
    }

    /// <summary>Chooses the lamps that are closest to the middle of the scene, and returns their number.</summary>
    private int UpdateLamps(Camera camera)
    {
        const float fadeMetres = 2;

        // The last place is for the closest lamp that is not chosen.
        Span<RankedLamp> lamps = stackalloc RankedLamp[MaxLamps + 1];
        FindClosestLamps(camera, lamps);
        float distanceOfNextLamp = lamps[MaxLamps].Distance;

        int count = 0;
        while (count < MaxLamps && lamps[count].Distance < float.MaxValue)
        {
            // A lamp is darker if it is hardly closer than the one that is not chosen. So no lamp goes on or off
            // suddenly when the camera moves.
            var lamp = lamps[count];
            float brightness = MathF.Min((distanceOfNextLamp - lamp.Distance) / fadeMetres, 1);
            values[FirstLampIndex + count * 2] = lamp.PositionAndRange;
            values[FirstLampIndex + count * 2 + 1] = lamp.Light * brightness;
            count++;
        }

        return count;
    }

    /// <summary>Finds the closest visible lamps, in order. Places that stay empty have the distance MaxValue.</summary>
    private void FindClosestLamps(Camera camera, Span<RankedLamp> places)
    {
        const float metresToMiddle = 10;
        const float shaderLightPerIntensity = 2.4f;

        places.Fill(new RankedLamp(Distance: float.MaxValue, PositionAndRange: default, Light: default));
        var middle = Eye + camera.Owner.Forward * metresToMiddle;
        foreach (var lamp in ComponentRegistry<PointLight>.Shown)
        {
            var position = lamp.Owner.Position;
            float distance = Vector3.Distance(position, middle) - lamp.Range;
            bool isOn = lamp.Intensity > 0 && lamp.Range > 0 && camera.Sees(lamp.Owner.Layer);
            if (!isOn || distance >= places[^1].Distance)
                continue;
            if (!View.Intersects(new Box3(position, position).Grown(lamp.Range)))
                continue;

            var positionAndRange = new Vector4(position, 1 / (lamp.Range * lamp.Range));
            var light = LightOf(lamp.Colour, lamp.Intensity * shaderLightPerIntensity);
            InsertLamp(places, new RankedLamp(distance, positionAndRange, light));
        }
    }

    /// <summary>Inserts a lamp in order of distance. The last lamp is removed.</summary>
    private static void InsertLamp(Span<RankedLamp> lamps, in RankedLamp lamp)
    {
        int index = lamps.Length - 1;
        while (index > 0 && lamps[index - 1].Distance > lamp.Distance)
        {
            lamps[index] = lamps[index - 1];
            index--;
        }

        lamps[index] = lamp;
    }

    /// <param name="Distance">Distance between the middle of the scene and the lamp's light, in metres.</param>
    /// <param name="PositionAndRange">XYZ is the position, and W is 1 / range².</param>
    private readonly record struct RankedLamp(float Distance, Vector4 PositionAndRange, Vector4 Light);

    /// <summary>
    /// What the shaders know about the subject. Positions and sizes are in pixels, and depths from 0 to 1. The order is
    /// that of scene.glsl.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    private struct SubjectValues
    {
        public Vector2 Middle;
        public float Radius;
        public float Depth;
        public float Feet;
        public float Slimness;
        public float Shade;
        public float FrontDepth;
        public float BackDepth;
        public float GroundDepth;
        public float GroundBehind;
        public float GroundBefore;
    }

    /// <summary>The ellipse around the camera's subject in which other objects become transparent.</summary>
    /// <param name="MiddleHeight">Height of its middle above the subject's position, in metres.</param>
    /// <param name="Radius">Half its height in metres.</param>
    /// <param name="Shade">How much darker figures get in front of the subject, from 0 to 1.</param>
    private readonly record struct SubjectShape(float MiddleHeight, float Radius, float Shade)
    {
        /// <summary>Height of the ellipse compared with its width.</summary>
        public const float Slimness = 2.2f;

        /// <summary>Scenery that is closer to the subject than this stays opaque. In metres.</summary>
        public const float SpaceInScenery = 0.7f;

        /// <summary>Figures that are closer to the subject than this stay as they are. In metres.</summary>
        public const float SpaceAmongFigures = 0.1f;

        /// <summary>How far the subject reaches behind its middle, with its weapon and cape. In metres.</summary>
        public const float Depth = 1;

        /// <summary>How much higher the ground may be than the height at which figures walk. In metres.</summary>
        public const float GroundTolerance = 0.15f;

        public static readonly SubjectShape Standing = new(MiddleHeight: 0.85f, Radius: 1.5f, Shade: 0.5f);

        /// <summary>For a camera that sees through all figures. Its subject may lie on the ground.</summary>
        public static readonly SubjectShape Lying = new(MiddleHeight: 0.5f, Radius: 2.1f, Shade: 0);
    }
}
