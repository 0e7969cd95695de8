using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// Ground shadows, halos, particles and trails of one camera as quads in one buffer, drawn in one call.
/// </summary>
internal sealed unsafe class EffectBatch : IDisposable
{
    private const int MostQuads = 16000;
    private const float FaintestAlpha = 0.03f;

    /// <summary>The share of the picture's height from which a quad is cut to what shows of it.</summary>
    private const float SmallestCut = 0.05f;

    /// <summary>
    /// Metres by which flat things are drawn towards the eye, so that uneven ground does not cut them.
    /// </summary>
    private const float GroundLift = 0.22f;

    private readonly Corner[] corners = new Corner[MostQuads * 4];
    private readonly Vector2[] whole = [new(-1, -1), new(-1, 1), new(1, 1), new(1, -1)];
    private readonly List<ParticleEmitter> emitters = new(256);
    private readonly List<float> emitterOrder = new(256);
    private readonly Gl gl;
    private readonly uint layout;
    private readonly uint vertexBuffer;
    private readonly uint indexBuffer;
    private readonly ParticleOutlines outlines;
    private Vector3 eye,
        right,
        up;
    private float opening;
    private ViewFrustum sight;

    public EffectBatch(Gl gl, ParticleOutlines outlines)
    {
        (this.gl, this.outlines, layout) = (gl, outlines, gl.GenVertexArray());
        ushort[] indices =
        [
            .. Enumerable
                .Range(0, MostQuads)
                .SelectMany(quad => new[] { 0, 1, 2, 0, 2, 3 }.Select(corner => (ushort)(quad * 4 + corner))),
        ];
        gl.BindVertexArray(layout);
        vertexBuffer = gl.CreateVertexBuffer(null, corners.Length * sizeof(Corner), changes: true);
        gl.DescribeVertices(
            [
                (3, VertexAttribPointerType.Float, false, 0),
                (3, VertexAttribPointerType.Float, false, 12),
                (4, VertexAttribPointerType.UnsignedByte, true, 24),
            ],
            sizeof(Corner)
        );
        indexBuffer = gl.CreateIndexBuffer(indices);
        gl.BindVertexArray(0);
    }

    public int QuadCount { get; private set; }

    /// <summary>So many of them, the first, belong to emitters that show through.</summary>
    public int MarkCount { get; private set; }

    public void Gather(Camera camera, SceneUniforms scene, QualityProfile quality)
    {
        (eye, right, up, sight, QuadCount) = (scene.Eye, camera.Owner.Right, camera.Owner.Up, scene.Sight, 0);
        opening = camera.HalfSizeAtOneMetre.Y;
        var ordered = FurthestFirst(camera);
        foreach (var emitter in ordered)
        {
            if (emitter.ShowsThrough)
                AddParticles(emitter);
        }

        MarkCount = QuadCount;
        foreach (var shadow in ComponentRegistry<GroundShadow>.Shown)
        {
            if (camera.Sees(shadow.Owner.Layer))
                AddShadow(shadow, darkness: quality.ShadowSize > 0 ? 0.25f : 0.5f);
        }

        foreach (var lamp in ComponentRegistry<PointLight>.Shown)
        {
            if (lamp.Halo > 0 && camera.Sees(lamp.Owner.Layer))
                AddHalo(lamp);
        }

        foreach (var emitter in ordered)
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
    /// Sends what was gathered. Do it before anything is drawn: a driver may have to finish all that first.
    /// </summary>
    public void Upload()
    {
        fixed (Corner* first = corners)
            gl.UpdateVertexBuffer(vertexBuffer, first, QuadCount * 4 * sizeof(Corner));
    }

    public void Draw() => Draw(MarkCount, QuadCount);

    public void DrawMarks() => Draw(0, MarkCount);

    /// <summary>One quad without area.</summary>
    public void DrawNothing()
    {
        corners.AsSpan(0, 4).Clear();
        (QuadCount, MarkCount) = (1, 0);
        Upload();
        Draw();
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(layout);
        gl.DeleteBuffer(vertexBuffer);
        gl.DeleteBuffer(indexBuffer);
    }

    private void Draw(int from, int to)
    {
        gl.BindVertexArray(layout);
        gl.DrawTriangles((to - from) * 6, from * 6);
    }

    private static Vector3 Unit(Vector3 direction, Vector3 otherwise) =>
        direction.LengthSquared() > 1e-10f ? Vector3.Normalize(direction) : otherwise;

    private static Corner At(Vector3 position, ParticleLook look, float u, float v, Bytes4 colour, float cover)
    {
        const int columns = BuiltInPictures.Columns;
        return new Corner(
            position,
            new Vector2((int)look % columns + u, (int)look / columns + v) / columns,
            cover,
            colour
        );
    }

    private Span<ParticleEmitter> FurthestFirst(Camera camera)
    {
        emitters.Clear();
        emitterOrder.Clear();
        foreach (var emitter in ComponentRegistry<ParticleEmitter>.Shown)
        {
            if (emitter.Particles.IsEmpty || !camera.Sees(emitter.Owner.Layer))
                continue;

            // The parts of one effect stand in one place and keep the order of their layout.
            emitterOrder.Add(emitters.Count * 1e-4f - Vector3.Distance(emitter.Owner.Position, eye));
            emitters.Add(emitter);
        }

        CollectionsMarshal.AsSpan(emitterOrder).Sort(CollectionsMarshal.AsSpan(emitters));
        return CollectionsMarshal.AsSpan(emitters);
    }

    private void AddShadow(GroundShadow shadow, float darkness)
    {
        float radius = shadow.Radius * shadow.Owner.WorldScale.X * 1.3f;
        var shade = new Vector4(0.04f, 0.05f, 0.14f, darkness);
        AddQuad(
            shadow.Owner.Position,
            Vector3.UnitX * radius,
            Vector3.UnitZ * radius,
            ParticleLook.Spot,
            shade,
            cover: 1,
            GroundLift
        );
    }

    private void AddHalo(PointLight lamp)
    {
        var glow = lamp.Colour.ToVector() with { W = lamp.Intensity * 0.5f };
        AddQuad(
            lamp.Owner.Position,
            right * lamp.Halo,
            up * lamp.Halo,
            ParticleLook.Glow,
            glow,
            cover: 0,
            lamp.Halo * 0.5f
        );
    }

    private void AddParticles(ParticleEmitter emitter)
    {
        var space = emitter.Space;
        var (flatRight, flatForward) =
            emitter.Facing == ParticleFacing.Flat ? (emitter.Owner.Right, emitter.Owner.Forward) : default;
        foreach (ref readonly var particle in emitter.Particles)
        {
            var centre = Vector3.Transform(particle.Position, space);
            float half = emitter.SizeOf(particle) / 2;
            var (x, y, lift) = (right, up, MathF.Min(half * 0.6f, 0.6f));
            switch (emitter.Facing)
            {
                case ParticleFacing.Flight:
                    x = Unit(Vector3.TransformNormal(particle.Velocity, space), right);
                    y = Unit(Vector3.Cross(centre - eye, x), up);
                    break;
                case ParticleFacing.Flat:
                    (x, y, lift) = (flatForward, -flatRight, GroundLift);
                    break;
                case ParticleFacing.Upright:
                    (x, y, lift) = (Unit(right with { Y = 0 }, right), Vector3.UnitY, GroundLift);
                    centre.Y += half;
                    break;
            }

            var (sin, cos) = particle.Angle == 0 ? (0, 1) : MathF.SinCos(float.DegreesToRadians(particle.Angle));
            var across = (x * cos + y * sin) * half * emitter.Stretch;
            AddQuad(
                centre,
                across,
                (y * cos - x * sin) * half,
                emitter.Look,
                emitter.ColourOf(particle),
                emitter.Cover,
                lift
            );
        }
    }

    /// <param name="lift">Metres towards the eye along the line of sight, which changes what hides the quad but not its
    /// outline.</param>
    private void AddQuad(
        Vector3 centre,
        Vector3 across,
        Vector3 along,
        ParticleLook look,
        Vector4 colour,
        float cover,
        float lift
    )
    {
        if (
            QuadCount == MostQuads
            || colour.W < FaintestAlpha
            || !sight.Reaches(Box3.Around(centre, (Vector3.Abs(across) + Vector3.Abs(along)) * 2))
        )
        {
            return;
        }
        float nearer = MathF.Max(1 - lift / Vector3.Distance(centre, eye), 0.5f);
        (centre, across, along) = (Vector3.Lerp(eye, centre, nearer), across * nearer, along * nearer);
        var packed = Bytes4.FromFractions(colour);

        // Whatever is smaller is not worth more corners.
        float share = MathF.Max(across.Length(), along.Length()) / (Vector3.Distance(centre, eye) * opening);
        float hole = 0;
        var outline =
            share < SmallestCut || QuadCount + ParticleOutlines.Corners > MostQuads
                ? whole
                : outlines.Of(look, colour.W, out hole);
        if (hole > 0)
        {
            for (int side = 0; side < outline.Length; side++)
            {
                var (here, next) = (outline[side], outline[(side + 1) % outline.Length]);
                var quad = corners.AsSpan(QuadCount++ * 4, 4);
                (quad[0], quad[1], quad[2], quad[3]) = (
                    Place(here * hole),
                    Place(here),
                    Place(next),
                    Place(next * hole)
                );
            }

            return;
        }

        for (int last = 3; last < outline.Length; last += 2)
        {
            var quad = corners.AsSpan(QuadCount++ * 4, 4);
            quad[0] = Place(outline[0]);
            quad[1] = Place(outline[last - 2]);
            quad[2] = Place(outline[last - 1]);
            quad[3] = Place(outline[last]);
        }

        Corner Place(Vector2 place) =>
            At(centre + across * place.X + along * place.Y, look, (place.X + 1) / 2, (place.Y + 1) / 2, packed, cover);
    }

    private void AddTrail(Trail trail)
    {
        var points = trail.Points;
        for (int i = 1; i < points.Length && QuadCount < MostQuads; i++)
        {
            if (!points[i].Joined)
                continue;
            var quad = corners.AsSpan(QuadCount++ * 4, 4);
            (quad[0], quad[1]) = Rung(trail, i - 1);
            (quad[3], quad[2]) = Rung(trail, i);
        }
    }

    private (Corner Inner, Corner Outer) Rung(Trail trail, int index)
    {
        var points = trail.Points;
        var (from, to, age, joined) = points[index];

        // A stroke sets in softly, however young its first rung is.
        var colour = Bytes4.FromFractions(
            Colour.Lerp(trail.Colour, trail.EndColour, age).ToVector() * new Vector4(1, 1, 1, joined ? 1 : 0)
        );
        if (trail.Width <= 0)
        {
            float along = float.Lerp(0.96f, 0.02f, age);
            return (
                At(from, ParticleLook.Slash, along, 0.02f, colour, trail.Cover),
                At(to, ParticleLook.Slash, along, 0.98f, colour, trail.Cover)
            );
        }

        var heading = points[Math.Min(index + 1, points.Length - 1)].To - points[Math.Max(index - 1, 0)].To;
        var side = Unit(Vector3.Cross(to - eye, heading), up) * trail.Width / 2;
        float u = float.Lerp(0.55f, 0.02f, age);
        return (
            At(to - side, ParticleLook.Streak, u, 0.02f, colour, trail.Cover),
            At(to + side, ParticleLook.Streak, u, 0.98f, colour, trail.Cover)
        );
    }

    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct Corner(Vector3 Position, Vector2 Uv, float Cover, Bytes4 Colour);
}
