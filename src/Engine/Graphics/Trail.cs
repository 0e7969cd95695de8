using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>
/// Draws a ribbon behind a moving object, such as the arc of a blade or the tail of a missile. The ribbon is the area
/// that a line on the object has passed over.
/// </summary>
public sealed class Trail : RegisteredComponent<Trail>
{
    private const float PointsPerSecond = 240;

    /// <summary>Inner end of the line, in the space of the object.</summary>
    public Vector3 From = new(0, 0, 0.25f);

    /// <summary>Outer end of the line, which draws the bright edge of the ribbon.</summary>
    public Vector3 To = new(0, 0, 1.2f);

    /// <summary>
    /// If this is above 0, the ribbon only follows the outer end. It has this width in metres, and always faces the
    /// camera.
    /// </summary>
    public float Width;

    /// <summary>Seconds until a piece of the ribbon vanishes.</summary>
    public float Seconds = 0.14f;

    public Colour Colour = Colour.FromRgba(0x66C7FFF2);
    public Colour EndColour = Colour.FromRgba(0x1440F24D);

    /// <summary>How much the ribbon covers what is behind it: 0 only adds light, 1 covers it.</summary>
    public float Cover = 0.25f;

    /// <summary>True while the ribbon grows. What has been drawn still fades out afterwards.</summary>
    public bool Emitting = true;

    private readonly List<TrailPoint> points = new(64);

    // Where the object and its parents were in the previous frame: first the object, then its parent, and so on.
    private readonly List<(SceneObject Part, LocalTransform Placement)> previousPlacements = new(16);
    private bool wasEmitting;
    private float secondsLeft;

    /// <summary>The ribbon, from its oldest point to its newest.</summary>
    public ReadOnlySpan<TrailPoint> Points => CollectionsMarshal.AsSpan(points);

    public void Begin() => Emitting = true;

    /// <summary>
    /// Draws the ribbon for this time. It then ends by itself, even if the animation that has started it was
    /// interrupted.
    /// </summary>
    public void BeginFor(float seconds)
    {
        Emitting = true;
        secondsLeft = seconds;
    }

    public void End() => Emitting = false;

    internal void Step(float frameSeconds)
    {
        if (frameSeconds <= 0)
            return;
        RemoveOldPoints(frameSeconds);
        if (Emitting)
            AddPoints(frameSeconds);

        if (secondsLeft > 0)
        {
            secondsLeft -= frameSeconds;
            if (secondsLeft <= 0)
                End();
        }

        wasEmitting = Emitting;
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        points.Clear();
        wasEmitting = false;
    }

    private void RemoveOldPoints(float frameSeconds)
    {
        int expiredCount = 0;
        foreach (ref var point in CollectionsMarshal.AsSpan(points))
        {
            point.Age += frameSeconds / Seconds;
            if (point.Age > 1)
                expiredCount++;
        }

        points.RemoveRange(0, expiredCount);
    }

    /// <summary>
    /// Adds the points of this frame to the ribbon. A blade moves through half a circle within a few frames, so points
    /// between two frames are needed for a round arc.
    /// </summary>
    private void AddPoints(float frameSeconds)
    {
        bool continuesRibbon = wasEmitting && AreParentsUnchanged();

        // In a long frame, only the last part is still visible.
        float visibleSeconds = MathF.Min(frameSeconds, Seconds);
        int pointCount = continuesRibbon ? (int)MathF.Ceiling(visibleSeconds * PointsPerSecond) : 1;
        for (int pointsLeft = pointCount - 1; pointsLeft >= 0; pointsLeft--)
        {
            float secondsAgo = visibleSeconds * pointsLeft / pointCount;
            var matrix = pointsLeft == 0 ? Owner.WorldMatrix : GetMatrixBetweenFrames(1 - secondsAgo / frameSeconds);
            points.Add(
                new TrailPoint(
                    Vector3.Transform(From, matrix),
                    Vector3.Transform(To, matrix),
                    Age: secondsAgo / Seconds,
                    Joined: continuesRibbon
                )
            );
        }

        previousPlacements.Clear();
        for (var part = Owner; part.Exists(); part = part.Parent)
            previousPlacements.Add((part, LocalTransform.Of(part)));
    }

    /// <summary>
    /// Returns false if the object or one of its parents has got another parent since the previous frame.
    /// </summary>
    private bool AreParentsUnchanged()
    {
        for (int i = 0; i < previousPlacements.Count; i++)
        {
            var previousParent = i + 1 < previousPlacements.Count ? previousPlacements[i + 1].Part : null;
            if (previousPlacements[i].Part.Parent.OrNull() != previousParent)
                return false;
        }

        return true;
    }

    /// <summary>
    /// Returns where the object was between the previous frame and this one. Each parent is turned separately, because
    /// the joints of an arm move a blade on an arc, and not on a straight line.
    /// </summary>
    /// <param name="share">0 for the previous frame, 1 for this one.</param>
    private Matrix4x4 GetMatrixBetweenFrames(float share)
    {
        var matrix = Matrix4x4.Identity;
        foreach (var (part, previous) in previousPlacements)
            matrix *= LocalTransform.Blend(previous, LocalTransform.Of(part), share).ToMatrix();
        return matrix;
    }
}

/// <summary>Lets the clips of a figure draw the trails of its weapons.</summary>
public sealed class ClipTrails : Component
{
    public Trail[] Trails = [];

    public void DrawTrails(float seconds)
    {
        foreach (var trail in Trails)
            trail.BeginFor(seconds);
    }
}

/// <summary>A point of a <see cref="Trail"/>: the line as it was at one moment.</summary>
/// <param name="Age">0 when the point is new, 1 when it vanishes.</param>
/// <param name="Joined">False for the first point of a ribbon, which is not connected with the point before it.</param>
public record struct TrailPoint(Vector3 From, Vector3 To, float Age, bool Joined);

/// <summary>Updates particles and trails after all objects have moved in this frame.</summary>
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
