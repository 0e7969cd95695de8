namespace Orvane.Art;

/// <summary>
/// Keeps a figure's skin out of the ground. The trunk is lifted over the planted feet; all that hangs on it gives way
/// at its joints.
/// </summary>
public sealed class Ground
{
    /// <summary>So deep a thing may press in, or it would seem to hover.</summary>
    private const float Give = 0.025f;

    /// <summary>How readily a joint gives way, against the next one further out.</summary>
    private const float InnerShare = 0.25f;

    private const float WidestNudge = 0.12f;
    private const int MostNudges = 24;

    /// <summary>
    /// What is left of a bend in the next posture. Starting from it keeps a limb on the side to which it first gave
    /// way.
    /// </summary>
    private const float Memory = 0.85f;

    private static readonly Vector3[] Directions =
    [
        .. from x in Enumerable.Range(-2, 5)
        from y in Enumerable.Range(-2, 5)
        from z in Enumerable.Range(-2, 5)
        select new Vector3(x, y, z),
    ];

    private readonly Skeleton skeleton;
    private readonly HashSet<int> trunk;
    private readonly Spot[] trunkSpots;
    private readonly Spot[] outerSpots;

    public Ground(Skeleton skeleton, IEnumerable<Shape> skin)
    {
        this.skeleton = skeleton;
        trunk = [.. skeleton.Limbs.SelectMany(limb => Upwards(limb.Upper).Skip(1)), .. Upwards(skeleton["hips"])];
        var outermost = skin.SelectMany(shape => shape.Corners.ToArray())
            .Select(corner => new Spot(corner.Position, corner.Binding))
            .Distinct()
            .GroupBy(spot => spot.Binding with { Share = MathF.Round(spot.Binding.Share * 4) })
            .SelectMany(alike =>
                Directions.Select(way => alike.MaxBy(spot => Vector3.Dot(spot.Position, way))).Distinct()
            )
            .ToLookup(spot => trunk.Contains(spot.Bone));
        (trunkSpots, outerSpots) = ([.. outermost[true]], [.. outermost[false]]);
    }

    /// <summary>The posture of that pose, with the hips as much higher as the trunk needs.</summary>
    public Posture Carry(Pose pose)
    {
        var posture = new Posture(skeleton, pose);
        float depth = Deepest(posture, trunkSpots).Depth;
        if (depth <= 0)
            return posture;
        var lift = Vector3.Transform(Vector3.UnitY * depth, Quaternion.Conjugate(posture.Rotations[0]));
        return new Posture(skeleton, pose + Pose.Rest.Move("hips", lift.X, lift.Y, lift.Z));
    }

    /// <param name="bends">By how much each bone gave way in the posture before; it is brought up to date.</param>
    public void Fend(Posture posture, Quaternion[] bends)
    {
        Quaternion[] posed = [.. posture.LocalTurns];
        for (int bone = 1; bone < bends.Length; bone++)
            posture.LocalTurns[bone] *= Quaternion.Slerp(Quaternion.Identity, bends[bone], Memory);
        posture.Follow(1);
        for (int nudge = 0; nudge < MostNudges && Deepest(posture, outerSpots) is { Depth: > 0.003f } deepest; nudge++)
            Nudge(posture, deepest.Bone, deepest.Place, deepest.Depth);
        for (int bone = 1; bone < bends.Length; bone++)
            bends[bone] = Quaternion.Normalize(Quaternion.Conjugate(posed[bone]) * posture.LocalTurns[bone]);
    }

    /// <summary>How far to lift the whole figure for what no joint could get out of the way.</summary>
    public float Remainder(Posture posture) => Math.Max(0, Deepest(posture, outerSpots).Depth - Give);

    private IEnumerable<int> Upwards(int bone)
    {
        for (; bone >= 0; bone = skeleton.Bones[bone].Parent)
            yield return bone;
    }

    /// <summary>Each joint between the place and the trunk turns by as much as it has leverage.</summary>
    private void Nudge(Posture posture, int bone, Vector3 place, float depth)
    {
        var joints = Upwards(bone)
            .TakeWhile(joint => !trunk.Contains(joint))
            .Select(
                (joint, inwards) =>
                    (
                        Bone: joint,
                        Axis: Vector3.Cross(place - posture.Positions[joint], Vector3.UnitY),
                        Share: MathF.Pow(InnerShare, inwards)
                    )
            )
            .Where(joint => joint.Axis.LengthSquared() > 1e-8f)
            .ToList();
        float leverage = joints.Sum(joint => joint.Axis.LengthSquared() * joint.Share);
        foreach (var (joint, axis, share) in joints)
        {
            float angle = Math.Min(depth * axis.Length() * share / leverage, WidestNudge);
            posture.TurnTo(
                joint,
                Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), angle) * posture.Rotations[joint]
            );
        }
    }

    private (float Depth, int Bone, Vector3 Place) Deepest(Posture posture, Spot[] spots)
    {
        var frames = posture.Frames();
        (float Depth, int Bone, Vector3 Place) deepest = default;
        foreach (var spot in spots)
        {
            var place = spot.Binding.Carry(spot.Position, frames);
            if (-place.Y - Give > deepest.Depth)
                deepest = (-place.Y - Give, spot.Bone, place);
        }

        return deepest;
    }

    private readonly record struct Spot(Vector3 Position, Binding Binding)
    {
        /// <summary>Of the two that move it, the one further out, unless that has little say.</summary>
        public int Bone =>
            Binding.Share < 0.2f ? Binding.Bone
            : Binding.Share > 0.8f ? Binding.Other
            : Math.Max(Binding.Bone, Binding.Other);
    }
}
