namespace Orvane.Engine;

/// <summary>The shape of a collider in the world: a box, or a capsule. A sphere is a capsule without length.</summary>
internal readonly struct ColliderShape
{
    private const float Epsilon = 1e-10f;
    private const float NoHit = float.MaxValue;

    private readonly bool isBox;
    private readonly Vector3 centre;

    // For a capsule, the way from its centre to the centre of one round end, in world space. For a box, half its size
    // along its own axes.
    private readonly Vector3 half;
    private readonly float radius;
    private readonly Quaternion rotation;

    private ColliderShape(bool isBox, Vector3 centre, Vector3 half, float radius, Quaternion rotation, Box3 bounds)
    {
        this.isBox = isBox;
        this.centre = centre;
        this.half = half;
        this.radius = radius;
        this.rotation = rotation;
        Bounds = bounds;
    }

    public Box3 Bounds { get; }

    /// <param name="toEnd">Way from the centre of the capsule to the centre of one of its round ends.</param>
    public static ColliderShape Capsule(Vector3 centre, Vector3 toEnd, float radius) =>
        new(
            isBox: false,
            centre,
            half: toEnd,
            radius,
            Quaternion.Identity,
            Box3.Around(centre, Vector3.Abs(toEnd) * 2f).Grown(radius)
        );

    public static ColliderShape Box(Vector3 centre, Vector3 size, Quaternion rotation)
    {
        var matrix = Matrix4x4.CreateFromQuaternion(rotation);
        matrix.Translation = centre;
        var bounds = Box3.Around(Vector3.Zero, size).Transformed(matrix);
        return new ColliderShape(isBox: true, centre, half: size * 0.5f, radius: 0f, rotation, bounds);
    }

    /// <summary>
    /// Returns in how many steps the way from an earlier position must be tested, so that the shape cannot jump over
    /// anything.
    /// </summary>
    public int CountStepsFrom(in ColliderShape before)
    {
        const float minThickness = 0.05f;
        float thickness = isBox ? MathF.Min(half.X, MathF.Min(half.Y, half.Z)) : radius;
        float distance = Vector3.Distance(centre, before.centre) + Vector3.Distance(half, before.half);
        return (int)MathF.Ceiling(distance / MathF.Max(thickness, minThickness));
    }

    /// <summary>
    /// Returns the shape at a point of its way from an earlier position. Its bounds stay those of the end.
    /// </summary>
    /// <param name="share">0 for the earlier position, 1 for the current one.</param>
    public ColliderShape InterpolateFrom(in ColliderShape before, float share)
    {
        if (share >= 1)
            return this;
        return new ColliderShape(
            isBox,
            Vector3.Lerp(before.centre, centre, share),
            Vector3.Lerp(before.half, half, share),
            radius,
            LocalTransform.LerpRotation(before.rotation, rotation, share),
            Bounds
        );
    }

    public bool Touches(in ColliderShape other) =>
        (isBox, other.isBox) switch
        {
            (true, true) => BoxTouchesBox(other),
            (true, false) => BoxTouchesCapsule(other),
            (false, true) => other.BoxTouchesCapsule(this),
            _ => CapsuleTouchesCapsule(other),
        };

    /// <summary>Returns true if the ray enters the shape. A ray that starts inside does not.</summary>
    /// <param name="distance">Distance from the start of the ray to where it enters.</param>
    public bool Raycast(in Ray ray, out float distance)
    {
        distance = isBox ? DistanceToBox(ray) : DistanceToCapsule(ray);
        return distance is >= 0f and < NoHit;
    }

    /// <summary>Converts a direction from world space to the axes of the box.</summary>
    private Vector3 ToBoxAxes(Vector3 direction) => Vector3.Transform(direction, Quaternion.Conjugate(rotation));

    /// <summary>
    /// Returns where on a line the point nearest to another one is: -1 at one end, 0 in the middle, 1 at the other end.
    /// </summary>
    /// <param name="offset">The other point, relative to the middle of the line.</param>
    /// <param name="halfLine">Way from the middle of the line to its end.</param>
    private static float NearestOnLine(Vector3 offset, Vector3 halfLine)
    {
        if (halfLine.LengthSquared() < Epsilon)
            return 0f;
        return Math.Clamp(Vector3.Dot(offset, halfLine) / halfLine.LengthSquared(), -1f, 1f);
    }

    /// <summary>Compares the distance between the centre lines of two capsules with the sum of their radii.</summary>
    private bool CapsuleTouchesCapsule(in ColliderShape other)
    {
        // Where the two lines would be nearest if they had no ends. Parallel lines have no such point, and any will do.
        var offset = other.centre - centre;
        float dot = Vector3.Dot(half, other.half);
        float otherLengthSquared = other.half.LengthSquared();
        float determinant = half.LengthSquared() * otherLengthSquared - dot * dot;
        bool areParallel = determinant < Epsilon;
        float position = areParallel
            ? 0f
            : (Vector3.Dot(offset, half) * otherLengthSquared - Vector3.Dot(offset, other.half) * dot) / determinant;

        // Then limits the point to each line in turn. All points are relative to the centre of this capsule.
        var pointOnThis = half * Math.Clamp(position, -1f, 1f);
        var pointOnOther = offset + other.half * NearestOnLine(pointOnThis - offset, other.half);
        pointOnThis = half * NearestOnLine(pointOnOther, half);
        float touchingDistance = radius + other.radius;
        return Vector3.DistanceSquared(pointOnThis, pointOnOther) <= touchingDistance * touchingDistance;
    }

    /// <summary>Searches the centre line of the capsule for a point that is near enough to the box.</summary>
    private bool BoxTouchesCapsule(in ColliderShape capsule)
    {
        const int maxSteps = 16;
        var capsuleCentre = ToBoxAxes(capsule.centre - centre);
        var toEnd = ToBoxAxes(capsule.half);

        // Along the line, the distance to the box first falls and then rises. So the half in which it falls towards the
        // middle can be left out each time, until the nearest point is found.
        float low = -1f;
        float high = 1f;
        for (int step = 0; step < maxSteps; step++)
        {
            float middle = (low + high) * 0.5f;
            var point = capsuleCentre + toEnd * middle;
            var fromBox = point - Vector3.Clamp(point, -half, half);
            if (fromBox.LengthSquared() <= capsule.radius * capsule.radius)
                return true;

            bool isDistanceRising = Vector3.Dot(fromBox, toEnd) > 0f;
            if (isDistanceRising)
                high = middle;
            else
                low = middle;
        }

        return false;
    }

    /// <summary>
    /// Tests two boxes with the separating axis theorem: they touch unless there is a direction in which they can be
    /// seen apart.
    /// </summary>
    private bool BoxTouchesBox(in ColliderShape other)
    {
        // Everything is measured along the axes of this box.
        var offset = ToBoxAxes(other.centre - centre);
        var otherRotation = Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(rotation) * other.rotation);
        ReadOnlySpan<Vector3> axes = [Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ];
        ReadOnlySpan<Vector3> otherAxes =
        [
            otherRotation.X.AsVector3(),
            otherRotation.Y.AsVector3(),
            otherRotation.Z.AsVector3(),
        ];
        for (int i = 0; i < 3; i++)
        {
            if (AreApartAlong(axes[i], offset, otherAxes, other.half))
                return false;
            if (AreApartAlong(otherAxes[i], offset, otherAxes, other.half))
                return false;
            foreach (var otherAxis in otherAxes)
            {
                if (AreApartAlong(Vector3.Cross(axes[i], otherAxis), offset, otherAxes, other.half))
                    return false;
            }
        }

        return true;
    }

    /// <summary>Returns true if there is a gap between this box and another one in the direction of an axis.</summary>
    private bool AreApartAlong(Vector3 axis, Vector3 offset, ReadOnlySpan<Vector3> otherAxes, Vector3 otherHalf)
    {
        const float tolerance = 1e-5f;
        var axisSeenByOther = new Vector3(
            Vector3.Dot(axis, otherAxes[0]),
            Vector3.Dot(axis, otherAxes[1]),
            Vector3.Dot(axis, otherAxes[2])
        );
        float halfSizes = Vector3.Dot(Vector3.Abs(axis), half) + Vector3.Dot(Vector3.Abs(axisSeenByOther), otherHalf);
        return MathF.Abs(Vector3.Dot(axis, offset)) > halfSizes + tolerance;
    }

    /// <summary>Returns the distance along a ray to the surface of the box.</summary>
    private float DistanceToBox(in Ray ray)
    {
        // For each axis, the distances at which the ray passes the two faces of the box. The ray is in the box where it
        // is between the faces of all three axes.
        var origin = ToBoxAxes(ray.Origin - centre);
        var direction = ToBoxAxes(ray.Direction);
        var toMin = (-half - origin) / direction;
        var toMax = (half - origin) / direction;
        var entry = Vector3.MinNumber(toMin, toMax);
        var exit = Vector3.MaxNumber(toMin, toMax);
        float lastEntry = MathF.Max(entry.X, MathF.Max(entry.Y, entry.Z));
        float firstExit = MathF.Min(exit.X, MathF.Min(exit.Y, exit.Z));
        return lastEntry <= firstExit ? lastEntry : NoHit;
    }

    /// <summary>
    /// Returns the distance along a ray to the surface of the capsule: to one of its round ends, or to its side.
    /// </summary>
    private float DistanceToCapsule(in Ray ray)
    {
        var origin = ray.Origin - centre;
        float toFirstEnd = DistanceToSphere(origin - half, ray.Direction);
        float toSecondEnd = DistanceToSphere(origin + half, ray.Direction);
        float toEnds = MathF.Min(toFirstEnd, toSecondEnd);
        bool isSphere = half.LengthSquared() < Epsilon;
        if (isSphere)
            return toEnds;

        // Seen along its axis, the cylinder between the ends is a circle.
        var axis = Vector3.Normalize(half);
        var originAcross = origin - axis * Vector3.Dot(origin, axis);
        var directionAcross = ray.Direction - axis * Vector3.Dot(ray.Direction, axis);
        float toSide = DistanceToSphere(originAcross, directionAcross);

        float heightOfHit = MathF.Abs(Vector3.Dot(origin + ray.Direction * toSide, axis));
        bool hitsSideFirst = toSide < toEnds && heightOfHit <= half.Length();
        return hitsSideFirst ? toSide : toEnds;
    }

    /// <summary>
    /// Returns the distance along a ray to a sphere around (0, 0, 0) with the radius of this capsule.
    /// </summary>
    private float DistanceToSphere(Vector3 origin, Vector3 direction)
    {
        // Solves the quadratic equation for the points of the ray that are one radius away from the centre.
        float a = direction.LengthSquared();
        float b = Vector3.Dot(origin, direction);
        float c = origin.LengthSquared() - radius * radius;
        float discriminant = b * b - a * c;
        bool isMissed = a < Epsilon || discriminant < 0f;
        return isMissed ? NoHit : (-b - MathF.Sqrt(discriminant)) / a;
    }
}

/// <summary>A line that begins at a point and has no end.</summary>
public readonly struct Ray(Vector3 origin, Vector3 direction)
{
    public Vector3 Origin { get; } = origin;

    /// <summary>Direction with the length 1. Forward if the given direction had no length.</summary>
    public Vector3 Direction { get; } = direction == Vector3.Zero ? Vector3.UnitZ : Vector3.Normalize(direction);

    public Vector3 At(float distance) => Origin + Direction * distance;
}
