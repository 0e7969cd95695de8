namespace Orvane.Art;

/// <summary>
/// Keeps the skin of a figure above the ground (y = 0) in every pose. If the trunk would sink in, the hips are lifted
/// while the feet stay planted. Limbs, tails and clothes bend at their joints instead.
/// </summary>
public sealed class GroundContact
{
    /// <summary>Metres by which skin may sink in. Without them, the figure would seem to hover.</summary>
    private const float AllowedDepth = 0.025f;

    /// <summary>Each joint bends by this share of what the next joint further out does.</summary>
    private const float InnerJointShare = 0.25f;

    private const float MaxRadiansPerStep = 0.12f;
    private const int MaxSteps = 24;

    /// <summary>
    /// Share of a bend with which the next pose begins. It keeps a limb from jumping from one side to the other between
    /// two poses.
    /// </summary>
    private const float KeptBend = 0.85f;

    /// <summary>Directions in which the outermost points of the skin are searched.</summary>
    private static readonly Vector3[] Directions =
    [
        .. from x in Enumerable.Range(-2, 5)
        from y in Enumerable.Range(-2, 5)
        from z in Enumerable.Range(-2, 5)
        select new Vector3(x, y, z),
    ];

    private readonly Skeleton skeleton;
    private readonly HashSet<int> trunkBones;
    private readonly SkinPoint[] trunkPoints;
    private readonly SkinPoint[] limbPoints;

    /// <summary>
    /// Finds the few points of the skin that can touch the ground: for each pair of bones, the outermost points in all
    /// directions.
    /// </summary>
    public GroundContact(Skeleton skeleton, IEnumerable<Shape> skin)
    {
        this.skeleton = skeleton;
        trunkBones =
        [
            .. skeleton.Limbs.SelectMany(limb => BoneAndParents(limb.Upper).Skip(1)),
            .. BoneAndParents(skeleton["hips"]),
        ];

        var outermostPoints = skin.SelectMany(shape => shape.Vertices.ToArray())
            .Select(corner => new SkinPoint(corner.Position, corner.Binding))
            .Distinct()
            .GroupBy(point => point.Binding with { SecondWeight = MathF.Round(point.Binding.SecondWeight * 4) })
            .SelectMany(points =>
                Directions.Select(direction => points.MaxBy(point => Vector3.Dot(point.Position, direction))).Distinct()
            )
            .ToLookup(point => trunkBones.Contains(point.Bone));
        trunkPoints = [.. outermostPoints[true]];
        limbPoints = [.. outermostPoints[false]];
    }

    /// <summary>Solves a pose, with the hips lifted as far as the trunk would sink into the ground.</summary>
    public SolvedPose SolveAboveGround(Pose pose)
    {
        var solved = new SolvedPose(skeleton, pose);
        float depth = FindDeepestPoint(solved, trunkPoints).Depth;
        if (depth <= 0)
            return solved;

        var lift = Vector3.Transform(Vector3.UnitY * depth, Quaternion.Conjugate(solved.Rotations[0]));
        return new SolvedPose(skeleton, pose + Pose.Rest.Move("hips", lift.X, lift.Y, lift.Z));
    }

    /// <summary>
    /// Bends limbs, tails and clothes step by step until their deepest point is above the ground, or nearly.
    /// </summary>
    /// <param name="bends">How far this method turned each bone in the pose before. It is updated for the next
    /// pose.</param>
    public void BendLimbsUp(SolvedPose solved, Quaternion[] bends)
    {
        const float toleratedDepth = 0.003f;
        Quaternion[] originalRotations = [.. solved.LocalRotations];
        for (int bone = 1; bone < bends.Length; bone++)
            solved.LocalRotations[bone] *= Quaternion.Slerp(Quaternion.Identity, bends[bone], KeptBend);
        solved.UpdateFrom(1);

        for (int step = 0; step < MaxSteps; step++)
        {
            var deepest = FindDeepestPoint(solved, limbPoints);
            if (deepest.Depth <= toleratedDepth)
                break;
            BendUp(solved, deepest.Bone, deepest.Position, deepest.Depth);
        }

        for (int bone = 1; bone < bends.Length; bone++)
        {
            bends[bone] = Quaternion.Normalize(
                Quaternion.Conjugate(originalRotations[bone]) * solved.LocalRotations[bone]
            );
        }
    }

    /// <summary>
    /// Returns how deep the limbs still are in the ground after <see cref="BendLimbsUp"/>. The whole figure has to be
    /// lifted by that.
    /// </summary>
    public float RemainingDepth(SolvedPose solved) =>
        Math.Max(0, FindDeepestPoint(solved, limbPoints).Depth - AllowedDepth);

    private IEnumerable<int> BoneAndParents(int bone)
    {
        for (; bone >= 0; bone = skeleton.Bones[bone].Parent)
            yield return bone;
    }

    /// <summary>
    /// Turns the joints between a point and the trunk so that the point rises by about its depth. Joints that move the
    /// point further up turn more, and so do outer joints.
    /// </summary>
    private void BendUp(SolvedPose solved, int bone, Vector3 point, float depth)
    {
        var joints = BoneAndParents(bone)
            .TakeWhile(joint => !trunkBones.Contains(joint))
            .Select(
                (joint, distanceFromPoint) =>
                    (
                        Bone: joint,
                        Axis: Vector3.Cross(point - solved.Positions[joint], Vector3.UnitY),
                        Share: MathF.Pow(InnerJointShare, distanceFromPoint)
                    )
            )
            .Where(joint => joint.Axis.LengthSquared() > 1e-8f)
            .ToList();
        float totalLeverage = joints.Sum(joint => joint.Axis.LengthSquared() * joint.Share);
        foreach (var (joint, axis, share) in joints)
        {
            float angle = Math.Min(depth * axis.Length() * share / totalLeverage, MaxRadiansPerStep);
            var turn = Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), angle);
            solved.SetRotation(joint, turn * solved.Rotations[joint]);
        }
    }

    /// <summary>Finds the point that is deepest below the allowed depth. If there is none, the depth is 0.</summary>
    private static (float Depth, int Bone, Vector3 Position) FindDeepestPoint(SolvedPose solved, SkinPoint[] points)
    {
        var boneTransforms = solved.SkinTransforms();
        (float Depth, int Bone, Vector3 Position) deepest = default;
        foreach (var point in points)
        {
            var position = point.Binding.TransformPoint(point.Position, boneTransforms);
            float depth = -position.Y - AllowedDepth;
            if (depth > deepest.Depth)
                deepest = (depth, point.Bone, position);
        }

        return deepest;
    }

    /// <summary>A point of the skin that can touch the ground, with the bones that it follows.</summary>
    private readonly record struct SkinPoint(Vector3 Position, Binding Binding)
    {
        /// <summary>The bone that moves the point. If two do with similar weights, the one further out.</summary>
        public int Bone
        {
            get
            {
                if (Binding.SecondWeight < 0.2f)
                    return Binding.Bone;
                if (Binding.SecondWeight > 0.8f)
                    return Binding.SecondBone;
                return Math.Max(Binding.Bone, Binding.SecondBone);
            }
        }
    }
}
