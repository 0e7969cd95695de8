namespace Orvane.Art;

/// <summary>Keeps figures above the ground, by lifting the hips and bending the limbs.</summary>
public sealed class GroundContact
{
    /// <summary>
    /// How deep the skin may sink into the ground, in metres. With 0, the figure would seem to float.
    /// </summary>
    private const float AllowedDepth = 0.025f;

    private const float InnerJointShare = 0.25f;

    private const float MaxRadiansPerStep = 0.12f;
    private const int MaxSteps = 24;

    private const float BendShareKeptInNextPose = 0.85f;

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

    public GroundContact(Skeleton skeleton, IEnumerable<Shape> skin)
    {
        this.skeleton = skeleton;
        trunkBones =
        [
            .. skeleton.Limbs.SelectMany(limb => BoneAndParents(limb.Upper).Skip(1)),
            .. BoneAndParents(skeleton["hips"]),
        ];

        // Among points that move together, only the outermost ones can touch the ground first.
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

    /// <summary>
    /// Calculates the positions and rotations of all bones in a pose. If the trunk would be below the ground, the hips
    /// are lifted.
    /// </summary>
    public SolvedPose SolveAboveGround(Pose pose)
    {
        var solved = new SolvedPose(skeleton, pose);
        float requiredLift = FindDeepestPoint(solved, trunkPoints).RequiredLift;
        if (requiredLift <= 0)
            return solved;

        var lift = Vector3.Transform(Vector3.UnitY * requiredLift, Quaternion.Conjugate(solved.Rotations[0]));
        return new SolvedPose(skeleton, pose + Pose.Rest.Move("hips", lift.X, lift.Y, lift.Z));
    }

    /// <summary>
    /// Bends the limbs until they are above the ground. Returns how each bone is bent, for the call with the next pose.
    /// </summary>
    public Quaternion[] BendLimbsUp(SolvedPose solved, Quaternion[] previousBends)
    {
        const float toleratedLift = 0.003f;
        Quaternion[] originalRotations = [.. solved.LocalRotations];
        for (int bone = 1; bone < previousBends.Length; bone++)
        {
            var keptBend = Quaternion.Slerp(Quaternion.Identity, previousBends[bone], BendShareKeptInNextPose);
            solved.LocalRotations[bone] *= keptBend;
        }
        solved.UpdateFrom(1);

        for (int step = 0; step < MaxSteps; step++)
        {
            var deepest = FindDeepestPoint(solved, limbPoints);
            if (deepest.RequiredLift <= toleratedLift)
                break;
            BendUp(solved, deepest.Bone, deepest.Position, deepest.RequiredLift);
        }

        var bends = originalRotations.Zip(solved.LocalRotations, (original, bent) =>
            Quaternion.Normalize(Quaternion.Conjugate(original) * bent)
        );
        return [.. bends];
    }

    public float RequiredLiftAfterBending(SolvedPose solved)
    {
        const float extraDepthForLimbs = 0.025f;
        return Math.Max(0, FindDeepestPoint(solved, limbPoints).RequiredLift - extraDepthForLimbs);
    }

    private IEnumerable<int> BoneAndParents(int bone)
    {
        for (; bone >= 0; bone = skeleton.Bones[bone].Parent)
            yield return bone;
    }

    /// <summary>
    /// Turns the joints of a limb, so that a point on the limb rises by about <paramref name="lift"/> metres.
    /// </summary>
    private void BendUp(SolvedPose solved, int bone, Vector3 point, float lift)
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
            float angle = Math.Min(lift * axis.Length() * share / totalLeverage, MaxRadiansPerStep);
            var turn = Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), angle);
            solved.SetRotation(joint, turn * solved.Rotations[joint]);
        }
    }

    private static (float RequiredLift, int Bone, Vector3 Position) FindDeepestPoint(
        SolvedPose solved,
        SkinPoint[] points
    )
    {
        var boneTransforms = solved.SkinTransforms();
        (float RequiredLift, int Bone, Vector3 Position) deepest = default;
        foreach (var point in points)
        {
            var position = point.Binding.TransformPoint(point.Position, boneTransforms);
            float requiredLift = -position.Y - AllowedDepth;
            if (requiredLift > deepest.RequiredLift)
                deepest = (requiredLift, point.Bone, position);
        }

        return deepest;
    }

    private readonly record struct SkinPoint(Vector3 Position, Binding Binding)
    {
        public int Bone =>
            Binding.SecondWeight switch
            {
                < 0.2f => Binding.Bone,
                > 0.8f => Binding.SecondBone,
                _ => ChildBone,
            };

        private int ChildBone => Math.Max(Binding.Bone, Binding.SecondBone);
    }
}
