namespace Orvane.Engine;

/// <summary>A volume's shape in world space: a capsule (a sphere when both ends meet) or a turned box.</summary>
internal readonly struct ColliderShape
{
    private const float Tiny = 1e-10f;

    private readonly bool isBox;
    private readonly Vector3 centre;

    // A capsule reaches from centre - half to centre + half; a box has these half sizes along its own axes.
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

    public static ColliderShape Capsule(Vector3 centre, Vector3 toEnd, float radius) =>
        new(
            false,
            centre,
            toEnd,
            radius,
            Quaternion.Identity,
            Box3.Around(centre, Vector3.Abs(toEnd) * 2f).Grown(radius)
        );

    public static ColliderShape Box(Vector3 centre, Vector3 size, Quaternion rotation)
    {
        var placement = Matrix4x4.CreateFromQuaternion(rotation) with { Translation = centre };
        return new ColliderShape(
            true,
            centre,
            size * 0.5f,
            0f,
            rotation,
            Box3.Around(Vector3.Zero, size).Transformed(placement)
        );
    }

    /// <summary>In how many steps it gets here from there without leaping over anything.</summary>
    public int StepsFrom(in ColliderShape before)
    {
        float thickness = isBox ? MathF.Min(half.X, MathF.Min(half.Y, half.Z)) : radius;
        float way = Vector3.Distance(centre, before.centre) + Vector3.Distance(half, before.half);
        return (int)MathF.Ceiling(way / MathF.Max(thickness, 0.05f));
    }

    public ColliderShape ComingFrom(in ColliderShape before, float share) =>
        share >= 1
            ? this
            : new ColliderShape(
                isBox,
                Vector3.Lerp(before.centre, centre, share),
                Vector3.Lerp(before.half, half, share),
                radius,
                LocalTransform.Turn(before.rotation, rotation, share),
                Bounds
            );

    public bool Touches(in ColliderShape other) =>
        (isBox, other.isBox) switch
        {
            (true, true) => BoxTouchesBox(other),
            (true, false) => BoxTouchesCapsule(other),
            (false, true) => other.BoxTouchesCapsule(this),
            _ => CapsuleTouchesCapsule(other),
        };

    /// <summary>How far along the ray it enters; a ray that starts inside hits nothing.</summary>
    public bool Cast(in Ray ray, out float distance)
    {
        distance = isBox ? EnterBox(ray) : EnterCapsule(ray);
        return distance is >= 0f and < float.MaxValue;
    }

    private Vector3 ToBoxAxes(Vector3 direction) => Vector3.Transform(direction, Quaternion.Conjugate(rotation));

    private static float Along(Vector3 offset, Vector3 line) =>
        line.LengthSquared() < Tiny ? 0f : Math.Clamp(Vector3.Dot(offset, line) / line.LengthSquared(), -1f, 1f);

    private bool CapsuleTouchesCapsule(in ColliderShape other)
    {
        var apart = other.centre - centre;
        var across = Vector3.Dot(half, other.half);
        var theirs = other.half.LengthSquared();
        var skew = half.LengthSquared() * theirs - across * across;
        var own =
            skew < Tiny ? 0f : (Vector3.Dot(apart, half) * theirs - Vector3.Dot(apart, other.half) * across) / skew;
        var onOther = apart + other.half * Along(half * Math.Clamp(own, -1f, 1f) - apart, other.half);
        var reach = radius + other.radius;
        return Vector3.DistanceSquared(half * Along(onOther, half), onOther) <= reach * reach;
    }

    private bool BoxTouchesCapsule(in ColliderShape capsule)
    {
        var middle = ToBoxAxes(capsule.centre - centre);
        var toEnd = ToBoxAxes(capsule.half);
        float low = -1f,
            high = 1f;

        // The distance to a box along a line has a single valley, so halving by its slope finds the nearest point.
        for (var step = 0; step < 16; step++)
        {
            var at = (low + high) * 0.5f;
            var point = middle + toEnd * at;
            var outside = point - Vector3.Clamp(point, -half, half);
            if (outside.LengthSquared() <= capsule.radius * capsule.radius)
                return true;
            (low, high) = Vector3.Dot(outside, toEnd) > 0f ? (low, at) : (at, high);
        }

        return false;
    }

    private bool BoxTouchesBox(in ColliderShape other)
    {
        var apart = ToBoxAxes(other.centre - centre);
        var turn = Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(rotation) * other.rotation);
        ReadOnlySpan<Vector3> own = [Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ];
        ReadOnlySpan<Vector3> theirs = [turn.X.AsVector3(), turn.Y.AsVector3(), turn.Z.AsVector3()];
        for (var i = 0; i < 3; i++)
        {
            if (Separates(own[i], apart, theirs, other.half) || Separates(theirs[i], apart, theirs, other.half))
                return false;
            foreach (var axis in theirs)
            {
                if (Separates(Vector3.Cross(own[i], axis), apart, theirs, other.half))
                    return false;
            }
        }

        return true;
    }

    private bool Separates(Vector3 axis, Vector3 apart, ReadOnlySpan<Vector3> otherAxes, Vector3 otherHalf)
    {
        var seenByOther = new Vector3(
            Vector3.Dot(axis, otherAxes[0]),
            Vector3.Dot(axis, otherAxes[1]),
            Vector3.Dot(axis, otherAxes[2])
        );
        var reach = Vector3.Dot(Vector3.Abs(axis), half) + Vector3.Dot(Vector3.Abs(seenByOther), otherHalf);
        return MathF.Abs(Vector3.Dot(axis, apart)) > reach + 1e-5f;
    }

    private float EnterBox(in Ray ray)
    {
        var origin = ToBoxAxes(ray.Origin - centre);
        var direction = ToBoxAxes(ray.Direction);
        var first = (-half - origin) / direction;
        var second = (half - origin) / direction;
        var near = Vector3.MinNumber(first, second);
        var far = Vector3.MaxNumber(first, second);
        var enter = MathF.Max(near.X, MathF.Max(near.Y, near.Z));
        return enter <= MathF.Min(far.X, MathF.Min(far.Y, far.Z)) ? enter : float.MaxValue;
    }

    private float EnterCapsule(in Ray ray)
    {
        var origin = ray.Origin - centre;
        var enter = MathF.Min(EnterRound(origin - half, ray.Direction), EnterRound(origin + half, ray.Direction));
        if (half.LengthSquared() < Tiny)
            return enter;
        var axis = Vector3.Normalize(half);
        var side = EnterRound(
            origin - axis * Vector3.Dot(origin, axis),
            ray.Direction - axis * Vector3.Dot(ray.Direction, axis)
        );
        var betweenEnds = side < enter && MathF.Abs(Vector3.Dot(origin + ray.Direction * side, axis)) <= half.Length();
        return betweenEnds ? side : enter;
    }

    private float EnterRound(Vector3 origin, Vector3 direction)
    {
        var speed = direction.LengthSquared();
        var approach = Vector3.Dot(origin, direction);
        var room = approach * approach - speed * (origin.LengthSquared() - radius * radius);
        return speed < Tiny || room < 0f ? float.MaxValue : (-approach - MathF.Sqrt(room)) / speed;
    }
}

/// <summary>A half-line; its direction has length 1.</summary>
public readonly struct Ray(Vector3 origin, Vector3 direction)
{
    public Vector3 Origin { get; } = origin;

    public Vector3 Direction { get; } = direction == Vector3.Zero ? Vector3.UnitZ : Vector3.Normalize(direction);

    public Vector3 At(float distance) => Origin + Direction * distance;
}
