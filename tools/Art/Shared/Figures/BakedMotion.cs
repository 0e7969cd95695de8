/*
 * Samples a motion at a fixed rate, solves each pose against the ground, simulates the hanging
 * chains and writes the result as a clip with few keyframes. The constructor does all the baking:
 * it steps through time in order, because chains and limb bends carry over from step to step, then
 * smooths sudden turns, closes loops and lifts the figure above the ground. WriteClip only reads
 * the finished Poses and drops the keys that interpolation can restore within a tolerance.
 */
using SharpGLTF.Schema2;

namespace Orvane.Art;

/// <summary>Calculates all poses of an animation clip, with swinging capes and tails.</summary>
public sealed class BakedMotion
{
    private const float PosesPerSecond = 60;

    /// <summary>
    /// At 60 poses per second this makes 72 steps that run before the first kept pose, so that the
    /// chains do not start from rest.
    /// </summary>
    private const float ChainSettlingSeconds = 1.2f;

    /// <summary>
    /// A larger turn between neighbouring poses, about 43 degrees, counts as a jump and is
    /// smoothed.
    /// </summary>
    private const float MaxRadiansPerPose = 0.75f;

    private readonly Motion motion;

    public BakedMotion(Skeleton skeleton, Motion motion, GroundContact? ground = null)
    {
        this.motion = motion;
        // The step is fitted to the length so that the last pose falls exactly on the clip's end:
        // 0.5 seconds give 30 steps and 31 poses.
        int steps = Math.Max(1, (int)MathF.Round(motion.Length * PosesPerSecond));
        float stepSeconds = motion.Length / steps;
        var poses = Enumerable.Range(0, steps + 1).Select(step => motion.PoseAt(step * stepSeconds)).ToList();
        ThrowIfBoneIsUnknown(skeleton, poses);

        var chains = skeleton.Chains.ConvertAll(chain => new ChainSimulation(skeleton, chain, motion));
        var limbBends = skeleton.Bones.Select(_ => Quaternion.Identity).ToArray();
        int settlingSteps = (int)(ChainSettlingSeconds * PosesPerSecond);
        for (int step = -settlingSteps; step <= steps; step++)
        {
            int shownStep = step;
            // Negative steps settle the chains. A loop runs through its own end, so with 30 steps,
            // step -1 shows pose 29 and step -72 shows pose 18; other clips hold their first pose.
            if (step < 0)
                shownStep = motion.Loops ? (step % steps + steps) % steps : 0;

            var groundNow = GroundAt(shownStep);
            var solved = groundNow?.SolveAboveGround(poses[shownStep]) ?? new SolvedPose(skeleton, poses[shownStep]);
            foreach (var chain in chains)
                chain.Step(solved, shownStep * stepSeconds, stepSeconds);
            limbBends = groundNow?.BendLimbsUp(solved, limbBends) ?? limbBends;
            if (step >= 0)
                Poses.Add(solved);
        }

        SmoothSuddenTurns(skeleton);
        if (motion.Loops)
            CloseLoop();
        // The collection expression measures all lifts before the call, so no measurement sees a
        // pose that is already lifted.
        LiftAboveGround([.. Poses.Select((solved, step) => GroundAt(step)?.RequiredLiftAfterBending(solved) ?? 0)]);

        GroundContact? GroundAt(int step) => step * stepSeconds >= motion.IgnoresGroundUntil ? ground : null;
    }

    public List<SolvedPose> Poses { get; } = [];

    public void WriteClip(GlbFile file, IReadOnlyList<Node> nodes, Skeleton skeleton)
    {
        const float positionTolerance = 0.002f;
        const float scaleTolerance = 0.005f;
        float rotationTolerance = motion.Loops ? 0.004f : 0.008f;

        var clip = file.AddClip(motion.Name, motion.Events);
        foreach (var (index, bone) in skeleton.Bones.Index())
        {
            // The root gets keyframes in every clip, because a clip without keyframes would have no length.
            bool needsKeyframes = bone.Parent < 0;
            Vector4? restPosition = needsKeyframes
                ? null
                : (bone.Position - skeleton.Bones[bone.Parent].Position).AsVector4();
            var positions = ReduceToKeyframes(
                pose => pose.LocalPositions[index].AsVector4(),
                restPosition,
                positionTolerance
            );
            if (positions != null)
                GlbFile.AddPositionKeys(clip, nodes[index], positions.Select(key => (key.Time, key.Value.AsVector3())));

            var scales = ReduceToKeyframes(
                pose => pose.Scales[index].AsVector4(),
                Vector3.One.AsVector4(),
                scaleTolerance
            );
            if (scales != null)
                GlbFile.AddScaleKeys(clip, nodes[index], scales.Select(key => (key.Time, key.Value.AsVector3())));

            // Each rotation takes the sign nearest to the one before it, starting from identity.
            // This relies on ReduceToKeyframes reading every pose exactly once and in order.
            var previous = Quaternion.Identity;
            var rotations = ReduceToKeyframes(
                pose =>
                {
                    previous = NearestSign(pose.LocalRotations[index], previous);
                    return previous.AsVector4();
                },
                Vector4.UnitW,
                rotationTolerance
            );
            if (rotations != null)
            {
                GlbFile.AddRotationKeys(
                    clip,
                    nodes[index],
                    rotations.Select(key => (key.Time, key.Value.AsQuaternion()))
                );
            }
        }
    }

    /// <summary>
    /// The looked-up bone is discarded; the lookup is made only so that an unknown name fails
    /// before the simulation starts.
    /// </summary>
    private static void ThrowIfBoneIsUnknown(Skeleton skeleton, List<Pose> poses)
    {
        foreach (var (bone, _) in poses.SelectMany(pose => pose.Channels).Distinct())
            _ = skeleton[bone];
    }

    /// <summary>
    /// A quaternion and its negative are the same rotation. Returns the one that is closer to
    /// <paramref name="previous"/>, so that the bone turns the short way.
    /// </summary>
    private static Quaternion NearestSign(Quaternion rotation, Quaternion previous) =>
        Quaternion.Dot(previous, rotation) < 0 ? -rotation : rotation;

    /// <summary>
    /// Returns null if the value stays near its rest value throughout, and the bone then gets no
    /// keys for it. Otherwise it keeps the first and last steps and adds more only where linear
    /// interpolation strays beyond the tolerance.
    /// </summary>
    private List<(float Time, Vector4 Value)>? ReduceToKeyframes(
        Func<SolvedPose, Vector4> valueOf,
        Vector4? restValue,
        float tolerance
    )
    {
        var values = Poses.ConvertAll(pose => valueOf(pose));
        if (restValue is { } rest && values.TrueForAll(value => Vector4.Distance(value, rest) < tolerance))
            return null;

        var keptSteps = new SortedSet<int> { 0, values.Count - 1 };
        KeepWorstBetween(0, values.Count - 1);
        return [.. keptSteps.Select(step => (motion.Length * step / (values.Count - 1), values[step]))];

        void KeepWorstBetween(int from, int to)
        {
            // The error at the start of the span is 0, so neighbouring steps end the recursion,
            // and a step that is kept always splits the span into two shorter ones.
            int worst = Enumerable.Range(from, to - from).MaxBy(Error);
            if (Error(worst) <= tolerance)
                return;
            keptSteps.Add(worst);
            KeepWorstBetween(from, worst);
            KeepWorstBetween(worst, to);

            float Error(int step)
            {
                float share = (float)(step - from) / (to - from);
                return Vector4.Distance(values[step], Vector4.Lerp(values[from], values[to], share));
            }
        }
    }

    private void SmoothSuddenTurns(Skeleton skeleton)
    {
        // Skips the root, which has no parent. Parents must come before their children, because
        // the local rotation is derived from the parent's already smoothed one.
        for (int bone = 1; bone < skeleton.Bones.Count; bone++)
        {
            var rotations = Poses.ConvertAll(pose => pose.Rotations[bone]);
            SmoothJumps(rotations);
            foreach (var (pose, rotation) in Poses.Zip(rotations))
            {
                var parentRotation = pose.Rotations[skeleton.Bones[bone].Parent];
                pose.Rotations[bone] = rotation;
                pose.LocalRotations[bone] = Quaternion.Normalize(Quaternion.Conjugate(parentRotation) * rotation);
            }
        }

        Poses.ForEach(pose => pose.UpdateFrom(1));
    }

    private static void SmoothJumps(List<Quaternion> rotations)
    {
        const int maxRounds = 100;
        // Smoothing one jump can create another beside it, hence the rounds; the cap ends the work
        // if some jump never vanishes.
        for (int round = 0; round < maxRounds && Enumerable.Range(1, rotations.Count - 1).Any(IsJump); round++)
        {
            // The list is fixed before any rotation changes. The first and last poses are left
            // out, so they keep their rotations.
            var stepsAtJumps = Enumerable
                .Range(1, rotations.Count - 2)
                .Where(step => IsJump(step) || IsJump(step + 1))
                .ToList();
            foreach (int step in stepsAtJumps)
            {
                var middle = Quaternion.Slerp(rotations[step - 1], rotations[step + 1], 0.5f);
                rotations[step] = Quaternion.Slerp(rotations[step], middle, 0.5f);
            }
        }

        // The dot product is the cosine of half the angle, and its absolute value ignores the sign
        // of the quaternions. The limit is cos(0.375), about 0.93.
        bool IsJump(int step) =>
            Math.Abs(Quaternion.Dot(rotations[step - 1], rotations[step])) < MathF.Cos(MaxRadiansPerPose / 2);
    }

    /// <summary>
    /// Spreads each lift to neighbouring poses, so that the figure rises and sinks gradually. A
    /// lift of 0.06 at step 10 gives 0.036 at step 8 and fades out five steps away. No pose gets
    /// less than its own lift.
    /// </summary>
    private void LiftAboveGround(float[] requiredLifts)
    {
        const float maxMetresPerStep = 0.012f;
        foreach (var (step, pose) in Poses.Index())
        {
            pose.LocalPositions[0].Y += requiredLifts
                .Select((lift, otherStep) => lift - Math.Abs(otherStep - step) * maxMetresPerStep)
                .Max();
        }
    }

    /// <summary>
    /// Changes the poses of a loop slightly, so that the last pose equals the first one. Otherwise, capes and tails
    /// would jump each time the loop starts again.
    /// </summary>
    private void CloseLoop()
    {
        for (int bone = 0; bone < Poses[0].LocalRotations.Length; bone++)
        {
            // The turn that takes the last pose to the first. Its share grows from 0 to 1 over the
            // clip, so the first pose stays unchanged and the last receives all of it.
            var gap = Quaternion.Conjugate(Poses[^1].LocalRotations[bone]) * Poses[0].LocalRotations[bone];
            foreach (var (step, pose) in Poses.Index())
            {
                float share = (float)step / (Poses.Count - 1);
                pose.LocalRotations[bone] *= Quaternion.Slerp(Quaternion.Identity, gap, share);
            }
        }
    }
}
