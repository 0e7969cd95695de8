using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// Draws all effects that a camera sees with one call of OpenGL: dark spots under figures, halos of lamps, particles,
/// and trails of weapons.
/// </summary>
internal sealed unsafe class EffectBatch : IDisposable
{
    private const int MaxQuads = 16000;
    private const int CornersPerQuad = 4;

    /// <summary>A quad consists of two triangles.</summary>
    private const int IndicesPerQuad = 6;

    /// <summary>Fainter effects are invisible.</summary>
    private const float MinAlpha = 0.03f;

    /// <summary>
    /// From this share of the picture's height on, only the visible area of a particle is drawn. For smaller particles,
    /// this would save nothing.
    /// </summary>
    private const float MinSizeForOutline = 0.05f;

    /// <summary>
    /// Metres by which effects on the ground are drawn closer to the camera. Otherwise uneven ground would hide parts
    /// of them.
    /// </summary>
    private const float GroundOffset = 0.22f;

    /// <summary>The corners of a particle that is drawn as a whole.</summary>
    private static readonly Vector2[] WholeSquare = [new(-1, -1), new(-1, 1), new(1, 1), new(1, -1)];

    private readonly EffectVertex[] vertices = new EffectVertex[MaxQuads * CornersPerQuad];
    private readonly List<ParticleEmitter> emitters = new(256);
    private readonly List<float> emitterOrder = new(256);
    private readonly Gl gl;
    private readonly uint vertexArray;
    private readonly uint vertexBuffer;
    private readonly uint indexBuffer;
    private readonly ParticleOutlines outlines;

    // Position and directions of the camera that is being drawn.
    private Vector3 eye,
        right,
        up;

    /// <summary>Half the height of what the camera sees at a distance of one metre, in metres.</summary>
    private float halfViewHeightAtOneMetre;

    private ViewFrustum view;

    /// <summary>Creates OpenGL's buffers for the effects.</summary>
    public EffectBatch(Gl gl, ParticleOutlines outlines)
    {
        this.gl = gl;
        this.outlines = outlines;
        vertexArray = gl.GenVertexArray();
        gl.BindVertexArray(vertexArray);
        vertexBuffer = gl.CreateVertexBuffer(vertices: null, vertices.Length * sizeof(EffectVertex), changes: true);
        gl.DescribeVertices(
            [
                (3, VertexAttribPointerType.Float, false, 0),
                (3, VertexAttribPointerType.Float, false, 12),
                (4, VertexAttribPointerType.UnsignedByte, true, 24),
            ],
            sizeof(EffectVertex)
        );
        indexBuffer = gl.CreateQuadIndexBuffer(MaxQuads);
        gl.BindVertexArray(0);
    }

    public int QuadCount { get; private set; }

    /// <summary>
    /// Number of quads that belong to marks, which players must not miss (<see cref="ParticleEmitter.ShowsThrough"/>).
    /// They are the first ones of the buffer.
    /// </summary>
    public int MarkCount { get; private set; }

    /// <summary>Replaces the content of the batch by the effects that a camera sees.</summary>
    public void Collect(Camera camera, SceneUniforms scene, QualityProfile quality)
    {
        eye = scene.Eye;
        right = camera.Owner.Right;
        up = camera.Owner.Up;
        view = scene.View;
        halfViewHeightAtOneMetre = camera.HalfSizeAtOneMetre.Y;
        QuadCount = 0;
        var sortedEmitters = SortEmitters(camera);
        foreach (var emitter in sortedEmitters)
        {
            if (emitter.ShowsThrough)
                AddParticles(emitter);
        }

        MarkCount = QuadCount;
        foreach (var shadow in ComponentRegistry<GroundShadow>.Shown)
        {
            // The spot is lighter if the sun's shadows are drawn, too.
            if (camera.Sees(shadow.Owner.Layer))
                AddGroundShadow(shadow, darkness: quality.ShadowSize > 0 ? 0.25f : 0.5f);
        }

        foreach (var lamp in ComponentRegistry<PointLight>.Shown)
        {
            if (lamp.Halo > 0 && camera.Sees(lamp.Owner.Layer))
                AddHalo(lamp);
        }

        foreach (var emitter in sortedEmitters)
        {
            if (!emitter.ShowsThrough)
                AddParticles(emitter);
        }

        foreach (var trail in ComponentRegistry<Trail>.Shown)
        {
            if (camera.Sees(trail.Owner.Layer))
                AddTrail(trail);
        }
    }

    /// <summary>
    /// Uploads the collected effects. Call this before anything is drawn. Otherwise some drivers finish all drawing
    /// first.
    /// </summary>
    public void Upload()
    {
        fixed (EffectVertex* first = vertices)
            gl.UpdateVertexBuffer(vertexBuffer, first, QuadCount * CornersPerQuad * sizeof(EffectVertex));
    }

    /// <summary>Draws all effects except marks.</summary>
    public void DrawEffects() => DrawQuads(MarkCount, QuadCount);

    public void DrawMarks() => DrawQuads(0, MarkCount);

    /// <summary>Draws a quad without a size. This makes the driver prepare the current program.</summary>
    public void DrawEmptyQuad()
    {
        vertices.AsSpan(0, CornersPerQuad).Clear();
        QuadCount = 1;
        MarkCount = 0;
        Upload();
        DrawEffects();
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(vertexArray);
        gl.DeleteBuffer(vertexBuffer);
        gl.DeleteBuffer(indexBuffer);
    }

    private void DrawQuads(int first, int end)
    {
        gl.BindVertexArray(vertexArray);
        gl.DrawTriangles((end - first) * IndicesPerQuad, first * IndicesPerQuad);
    }

    /// <summary>
    /// Adds an empty quad and returns its corners. The caller must fill them, in order around the quad.
    /// </summary>
    private Span<EffectVertex> AddEmptyQuad()
    {
        var corners = vertices.AsSpan(QuadCount * CornersPerQuad, CornersPerQuad);
        QuadCount++;
        return corners;
    }

    /// <summary>
    /// Returns a direction with a length of 1, or the fallback if the direction is too short to tell.
    /// </summary>
    private static Vector3 NormalizeOr(Vector3 direction, Vector3 fallback) =>
        direction.LengthSquared() > 1e-10f ? Vector3.Normalize(direction) : fallback;

    /// <summary>Creates a corner of a quad that shows a particle's picture.</summary>
    /// <param name="u">Horizontal position in the picture of the particle, from 0 to 1.</param>
    /// <param name="v">Vertical position in the picture of the particle, from 0 to 1.</param>
    /// <param name="cover">How much the effect covers what is behind it: 0 only adds light.</param>
    private static EffectVertex CreateVertex(
        Vector3 position,
        ParticleLook look,
        float u,
        float v,
        Bytes4 colour,
        float cover
    )
    {
        const int columns = BuiltInPictures.Columns;
        int column = (int)look % columns;
        int row = (int)look / columns;
        return new EffectVertex(position, new Vector2(column + u, row + v) / columns, cover, colour);
    }

    /// <summary>Returns the visible emitters, the most distant first.</summary>
    private Span<ParticleEmitter> SortEmitters(Camera camera)
    {
        emitters.Clear();
        emitterOrder.Clear();
        foreach (var emitter in ComponentRegistry<ParticleEmitter>.Shown)
        {
            if (emitter.Particles.IsEmpty || !camera.Sees(emitter.Owner.Layer))
                continue;

            // The emitters of one effect have the same position. The small number keeps them in the order of their
            // layout.
            float layoutOrder = emitters.Count * 1e-4f;
            emitterOrder.Add(layoutOrder - Vector3.Distance(emitter.Owner.Position, eye));
            emitters.Add(emitter);
        }

        CollectionsMarshal.AsSpan(emitterOrder).Sort(CollectionsMarshal.AsSpan(emitters));
        return CollectionsMarshal.AsSpan(emitters);
    }

    /// <summary>Adds the soft dark spot under a figure.</summary>
    private void AddGroundShadow(GroundShadow shadow, float darkness)
    {
        float radius = shadow.Radius * shadow.Owner.WorldScale.X * 1.3f;
        AddParticle(
            shadow.Owner.Position,
            Vector3.UnitX * radius,
            Vector3.UnitZ * radius,
            ParticleLook.Spot,
            colour: new Vector4(0.04f, 0.05f, 0.14f, darkness),
            cover: 1,
            GroundOffset
        );
    }

    private void AddHalo(PointLight lamp) =>
        AddParticle(
            lamp.Owner.Position,
            right * lamp.Halo,
            up * lamp.Halo,
            ParticleLook.Glow,
            colour: lamp.Colour.ToVector() with
            {
                W = lamp.Intensity * 0.5f,
            },
            cover: 0,
            offsetToCamera: lamp.Halo * 0.5f
        );

    /// <summary>Adds all particles of an emitter, turned as the emitter wants.</summary>
    private void AddParticles(ParticleEmitter emitter)
    {
        var toWorld = emitter.Space;
        var emitterRight = emitter.Owner.Right;
        var emitterForward = emitter.Owner.Forward;
        foreach (ref readonly var particle in emitter.Particles)
        {
            var centre = Vector3.Transform(particle.Position, toWorld);
            float halfSize = emitter.SizeOf(particle) / 2;

            // The directions in which the particle's picture is drawn. By default, it faces the camera.
            var pictureRight = right;
            var pictureUp = up;
            float offsetToCamera = MathF.Min(halfSize * 0.6f, 0.6f);
            switch (emitter.Facing)
            {
                case ParticleFacing.Flight:
                    pictureRight = NormalizeOr(Vector3.TransformNormal(particle.Velocity, toWorld), right);
                    pictureUp = NormalizeOr(Vector3.Cross(centre - eye, pictureRight), up);
                    break;
                case ParticleFacing.Flat:
                    pictureRight = emitterForward;
                    pictureUp = -emitterRight;
                    offsetToCamera = GroundOffset;
                    break;
                case ParticleFacing.Upright:
                    pictureRight = NormalizeOr(right with { Y = 0 }, right);
                    pictureUp = Vector3.UnitY;
                    offsetToCamera = GroundOffset;
                    centre.Y += halfSize;
                    break;
            }

            var (sin, cos) = particle.Angle == 0 ? (0, 1) : MathF.SinCos(float.DegreesToRadians(particle.Angle));
            AddParticle(
                centre,
                (pictureRight * cos + pictureUp * sin) * halfSize * emitter.Stretch,
                (pictureUp * cos - pictureRight * sin) * halfSize,
                emitter.Look,
                emitter.ColourOf(particle),
                emitter.Cover,
                offsetToCamera
            );
        }
    }

    /// <summary>Adds a flat picture to the scene.</summary>
    /// <param name="halfWidth">From the centre to the right edge of the picture.</param>
    /// <param name="halfHeight">From the centre to the upper edge of the picture.</param>
    /// <param name="offsetToCamera">
    /// Metres by which the picture is moved towards the camera. It also gets smaller, so that it looks the same, but
    /// fewer objects hide it.
    /// </param>
    private void AddParticle(
        Vector3 centre,
        Vector3 halfWidth,
        Vector3 halfHeight,
        ParticleLook look,
        Vector4 colour,
        float cover,
        float offsetToCamera
    )
    {
        if (QuadCount == MaxQuads || colour.W < MinAlpha)
            return;
        if (!view.Intersects(Box3.Around(centre, (Vector3.Abs(halfWidth) + Vector3.Abs(halfHeight)) * 2)))
            return;

        float scale = MathF.Max(1 - offsetToCamera / Vector3.Distance(centre, eye), 0.5f);
        centre = Vector3.Lerp(eye, centre, scale);
        halfWidth *= scale;
        halfHeight *= scale;

        float halfViewHeight = Vector3.Distance(centre, eye) * halfViewHeightAtOneMetre;
        float shareOfPicture = MathF.Max(halfWidth.Length(), halfHeight.Length()) / halfViewHeight;
        bool isDrawnWhole = shareOfPicture < MinSizeForOutline || QuadCount + ParticleOutlines.CornerCount > MaxQuads;
        float hole = 0;
        ReadOnlySpan<Vector2> outline = isDrawnWhole ? WholeSquare : outlines.Of(look, colour.W, out hole);
        var packedColour = Bytes4.FromFractions(colour);
        if (hole > 0)
            AddRing(outline, hole);
        else
            AddPolygon(outline);

        // A ring has one quad for each side.
        void AddRing(ReadOnlySpan<Vector2> corners, float holeSize)
        {
            for (int side = 0; side < corners.Length; side++)
            {
                var corner = corners[side];
                var nextCorner = corners[(side + 1) % corners.Length];
                var quad = AddEmptyQuad();
                quad[0] = VertexAt(corner * holeSize);
                quad[1] = VertexAt(corner);
                quad[2] = VertexAt(nextCorner);
                quad[3] = VertexAt(nextCorner * holeSize);
            }
        }

        // All quads of a polygon begin at its first corner, and each covers two more sides.
        void AddPolygon(ReadOnlySpan<Vector2> corners)
        {
            for (int last = 3; last < corners.Length; last += 2)
            {
                var quad = AddEmptyQuad();
                quad[0] = VertexAt(corners[0]);
                quad[1] = VertexAt(corners[last - 2]);
                quad[2] = VertexAt(corners[last - 1]);
                quad[3] = VertexAt(corners[last]);
            }
        }

        EffectVertex VertexAt(Vector2 corner)
        {
            var position = centre + halfWidth * corner.X + halfHeight * corner.Y;
            return CreateVertex(position, look, (corner.X + 1) / 2, (corner.Y + 1) / 2, packedColour, cover);
        }
    }

    /// <summary>Adds the trail of a weapon or projectile: a ribbon with one quad between two points each.</summary>
    private void AddTrail(Trail trail)
    {
        var points = trail.Points;
        for (int i = 1; i < points.Length && QuadCount < MaxQuads; i++)
        {
            if (!points[i].Joined)
                continue;
            var quad = AddEmptyQuad();
            (quad[0], quad[1]) = EdgeOfTrail(trail, i - 1);
            (quad[3], quad[2]) = EdgeOfTrail(trail, i);
        }
    }

    /// <summary>Returns the two sides of a trail at one of its points.</summary>
    private (EffectVertex Inner, EffectVertex Outer) EdgeOfTrail(Trail trail, int index)
    {
        var points = trail.Points;
        var point = points[index];

        // The first point of a ribbon is transparent, so that the ribbon has a soft beginning.
        var colour = Colour.Lerp(trail.Colour, trail.EndColour, point.Age).ToVector();
        if (!point.Joined)
            colour.W = 0;
        var packedColour = Bytes4.FromFractions(colour);

        const float innerEdge = 0.02f;
        const float outerEdge = 0.98f;
        if (trail.Width <= 0)
        {
            // The trail of a blade is as wide as the blade. The blade is at the right edge of the picture.
            float bladeU = float.Lerp(0.96f, 0.02f, point.Age);
            return (
                CreateVertex(point.From, ParticleLook.Slash, bladeU, innerEdge, packedColour, trail.Cover),
                CreateVertex(point.To, ParticleLook.Slash, bladeU, outerEdge, packedColour, trail.Cover)
            );
        }

        // Other trails follow the second end of the line and face the camera. They begin in the middle of the picture,
        // which is the brightest part of a streak.
        var previousPoint = points[Math.Max(index - 1, 0)];
        var nextPoint = points[Math.Min(index + 1, points.Length - 1)];
        var direction = nextPoint.To - previousPoint.To;
        var halfWidth = NormalizeOr(Vector3.Cross(point.To - eye, direction), up) * trail.Width / 2;
        float u = float.Lerp(0.55f, 0.02f, point.Age);
        return (
            CreateVertex(point.To - halfWidth, ParticleLook.Streak, u, innerEdge, packedColour, trail.Cover),
            CreateVertex(point.To + halfWidth, ParticleLook.Streak, u, outerEdge, packedColour, trail.Cover)
        );
    }

    /// <summary>A corner of a quad, as effect.vert reads it.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct EffectVertex(Vector3 Position, Vector2 Uv, float Cover, Bytes4 Colour);
}
