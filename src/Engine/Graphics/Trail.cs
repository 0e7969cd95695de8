using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>A ribbon swept by a line on its object: the arc of a blade, the tail of a missile.</summary>
public sealed class Trail : RegisteredComponent<Trail>
{
    private const float SamplesASecond = 240;

    /// <summary>The inner end of the line, in the object's space.</summary>
    public Vector3 From = new(0, 0, 0.25f);

    /// <summary>The outer end, which draws the bright edge.</summary>
    public Vector3 To = new(0, 0, 1.2f);

    /// <summary>When above 0, the ribbon is instead so wide round the outer end and turns to the camera.</summary>
    public float Width;

    /// <summary>How long a piece of the ribbon stays.</summary>
    public float Seconds = 0.14f;

    public Colour Colour = Colour.FromRgba(0x66C7FFF2);
    public Colour EndColour = Colour.FromRgba(0x1440F24D);

    /// <summary>0 adds light, 1 covers what lies behind.</summary>
    public float Cover = 0.25f;

    /// <summary>Switched off, the ribbon that is there dies away.</summary>
    public bool Emitting = true;

    private readonly List<TrailPoint> points = new(64);
    private readonly List<(SceneObject Joint, LocalTransform Before)> chain = new(16);
    private bool wasEmitting;
    private float secondsLeft;

    /// <summary>From the oldest to the newest.</summary>
    public ReadOnlySpan<TrailPoint> Points => CollectionsMarshal.AsSpan(points);

    public void Begin() => Emitting = true;

    /// <summary>Ends by itself, also when what began it is broken off.</summary>
    public void BeginFor(float seconds) => (Emitting, secondsLeft) = (true, seconds);

    public void End() => Emitting = false;

    internal void Step(float seconds)
    {
        if (seconds <= 0)
            return;
        int expired = 0;
        foreach (ref var point in CollectionsMarshal.AsSpan(points))
        {
            point.Age += seconds / Seconds;
            expired += point.Age > 1 ? 1 : 0;
        }

        points.RemoveRange(0, expired);
        if (Emitting)
            Sweep(seconds);
        if (secondsLeft > 0 && (secondsLeft -= seconds) <= 0)
            End();
        wasEmitting = Emitting;
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        points.Clear();
        wasEmitting = false;
    }

    // A blade crosses half a circle in a few frames. Turning every joint above it part of the way gives the arc between
    // them.
    private void Sweep(float seconds)
    {
        bool goesOn = wasEmitting && IsChainWhole();
        float covered = MathF.Min(seconds, Seconds);
        int samples = goesOn ? (int)MathF.Ceiling(covered * SamplesASecond) : 1;
        for (int left = samples - 1; left >= 0; left--)
        {
            float ago = covered * left / samples;
            var matrix = left == 0 ? Owner.WorldMatrix : MatrixAt(1 - ago / seconds);
            points.Add(
                new TrailPoint(
                    Vector3.Transform(From, matrix),
                    Vector3.Transform(To, matrix),
                    ago / Seconds,
                    Joined: goesOn
                )
            );
        }

        chain.Clear();
        for (var joint = Owner; joint.Exists(); joint = joint.Parent)
            chain.Add((joint, LocalTransform.Of(joint)));
    }

    private bool IsChainWhole()
    {
        for (int i = 0; i < chain.Count; i++)
        {
            if (chain[i].Joint.Parent.OrNull() != (i + 1 < chain.Count ? chain[i + 1].Joint : null))
                return false;
        }

        return true;
    }

    private Matrix4x4 MatrixAt(float share)
    {
        var matrix = Matrix4x4.Identity;
        foreach (var (joint, before) in chain)
            matrix *= LocalTransform.Blend(before, LocalTransform.Of(joint), share).ToMatrix();
        return matrix;
    }
}

/// <summary>Lets the clips of a figure draw the trails of its blades.</summary>
public sealed class ClipTrails : Component
{
    public Trail[] Trails = [];

    public void DrawTrails(float seconds)
    {
        foreach (var trail in Trails)
            trail.BeginFor(seconds);
    }
}

/// <summary>One rung of a ribbon. Its age runs from 0 to 1; one that is not joined begins a new stroke.</summary>
public record struct TrailPoint(Vector3 From, Vector3 To, float Age, bool Joined);

/// <summary>Moves particles and trails once everything that they hang on has found its place for this frame.</summary>
internal static class Effects
{
    public static void Step()
    {
        float seconds = Time.Delta;
        foreach (var emitter in ComponentRegistry<ParticleEmitter>.Shown)
            emitter.Step(seconds);
        foreach (var trail in ComponentRegistry<Trail>.Shown)
            trail.Step(seconds);
    }
}
