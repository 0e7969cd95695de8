namespace Orvane.Art;

/// <summary>
/// Keeps all parts of a figure above the ground (y = 0) in every pose. If the trunk is too low, the hips are lifted
/// while the feet stay where they are. If a limb, a tail or clothes are too low, they bend at their joints.
/// </summary>
public sealed class GroundContact
{
    /// <summary>
    /// How deep the skin may sink into the ground, in metres. If it were 0, the figure would seem to hover.
    /// </summary>
    private const float AllowedDepth = 0.025f;

    /// <summary>
    /// How much a joint turns compared with the next joint towards the end of the limb. With a value below 1, a
    /// shoulder turns less than an elbow.
    /// </summary>
    private const float InnerJointShare = 0.25f;

    private const float MaxRadiansPerStep = 0.12f;
    private const int MaxSteps = 24;

    /// <summary>
    /// A limb that was bent in the previous pose starts the next pose with this share of that bend. Otherwise, it could
    /// bend to opposite sides in two successive poses.
    /// </summary>
    private const float KeptBendShare = 0.85f;

    /// <summary>
    /// Only the outermost points of the skin in these directions are tested for contact with the ground.
    /// </summary>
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
    /// Finds the few points of the skin that can touch the ground. For each bone or pair of bones, these are the
    /// outermost points in all <see cref="Directions"/>.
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

    /// <summary>Calculates a pose, and lifts the hips if the trunk would be below the ground.</summary>
    public SolvedPose SolveAboveGround(Pose pose)
    {
        var solved = new SolvedPose(skeleton, pose);
        float depth = FindDeepestPoint(solved, trunkPoints).Depth;
        if (depth <= 0)
            return solved;

        var lift = Vector3.Transform(Vector3.UnitY * depth, Quaternion.Conjugate(solved.Rotations[0]));
        return new SolvedPose(skeleton, pose + Pose.Rest.Move("hips", lift.X, lift.Y, lift.Z));
    }

    /// <summary>Bends limbs, tails and clothes in small steps until they are above the ground.</summary>
    /// <param name="bends">
    /// How far this method turned each bone in the previous pose. The method updates the values for the next pose.
    /// </param>
    public void BendLimbsUp(SolvedPose solved, Quaternion[] bends)
    {
        const float toleratedDepth = 0.003f;
        Quaternion[] originalRotations = [.. solved.LocalRotations];
        for (int bone = 1; bone < bends.Length; bone++)
            solved.LocalRotations[bone] *= Quaternion.Slerp(Quaternion.Identity, bends[bone], KeptBendShare);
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
    /// Returns how far the caller has to lift the whole figure, in metres. This is more than 0 if limbs are still too
    /// deep in the ground after <see cref="BendLimbsUp"/>.
    /// </summary>
    public float RemainingDepth(SolvedPose solved) =>
        Math.Max(0, FindDeepestPoint(solved, limbPoints).Depth - AllowedDepth);

    private IEnumerable<int> BoneAndParents(int bone)
    {
        for (; bone >= 0; bone = skeleton.Bones[bone].Parent)
            yield return bone;
    }

    /// <summary>
    /// Turns the joints between the trunk and a point, so that the point rises by about its depth. Joints further from
    /// the trunk turn more.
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

    /// <summary>
    /// Finds the point that is furthest below the ground. "Depth" is how much deeper it is than
    /// <see cref="AllowedDepth"/>, in metres. If no point is that deep, all returned values are 0.
    /// </summary>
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

    /// <summary>A point of the skin that can touch the ground, with the bones that move it.</summary>
    private readonly record struct SkinPoint(Vector3 Position, Binding Binding)
    {
        /// <summary>
        /// The bone that moves the point. If two bones have similar weights, this is the one further from the trunk.
        /// </summary>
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
