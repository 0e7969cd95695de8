namespace Orvane.Art;

/// <summary>Simulates a chain of bones that swings during an animation, such as a cape or a tail.</summary>
internal sealed class ChainSimulation(Skeleton skeleton, BoneChain chain, Motion motion)
{
    private const float Gravity = 16;
    private const float GroundClearance = 0.05f;
    private const float MaxBendRadians = 1.35f;
    private const float MaxRadiansPerStep = 0.5f;

    private readonly int firstBone = skeleton[chain.Bones[0]];
    private readonly Vector3?[] boneEnds = new Vector3?[chain.Bones.Length];
    private readonly Quaternion[] bends = [.. chain.Bones.Select(_ => Quaternion.Identity)];
    private readonly Vector3[] speeds = new Vector3[chain.Bones.Length];

    /// <summary>Moves the chain on by one step, and bends its bones in the given pose.</summary>
    public void Step(SolvedPose solved, float time, float stepSeconds)
    {
        for (int i = 0; i < boneEnds.Length; i++)
        {
            int bone = skeleton[chain.Bones[i]];
            var restEnd = i + 1 < boneEnds.Length ? skeleton.PositionOf(chain.Bones[i + 1]) : chain.Tip;
            var restDirection = restEnd - skeleton.Bones[bone].Position;
            var joint = solved.Positions[bone];
            var posedEnd = joint + Vector3.Transform(restDirection, solved.Rotations[bone]);
            var oldEnd = boneEnds[i] ?? posedEnd;

            // The end of the bone is pulled back to its pose, falls, and is blown by the wind.
            var acceleration =
                (posedEnd - oldEnd) * chain.Stiffness
                - Vector3.UnitY * Gravity * chain.GravityShare
                + (Wind(time, i) * chain.WindShare - speeds[i]) * chain.Drag;
            var freeSpeed = speeds[i] + acceleration * stepSeconds;
            var freeEnd = oldEnd + freeSpeed * stepSeconds;

            var direction = LimitDirection(solved, i, restDirection, freeEnd - joint);
            Bend(solved, i, restDirection, direction);

            // A limit takes away half of the speed against it.
            boneEnds[i] = joint + direction;
            var limitedSpeed = (joint + direction - oldEnd) / stepSeconds;
            speeds[i] = Vector3.Lerp(freeSpeed, limitedSpeed, 0.5f);
        }
    }

    /// <summary>Returns the direction in which a bone can point that comes closest to the wanted one.</summary>
    private Vector3 LimitDirection(SolvedPose solved, int link, Vector3 restDirection, Vector3 wantedDirection)
    {
        int bone = skeleton[chain.Bones[link]];
        var joint = solved.Positions[bone];
        var posedDirection = Vector3.Transform(restDirection, solved.Rotations[bone]);
        var direction = RotateTowards(posedDirection, wantedDirection, MaxBendRadians);

        var parentRotation = solved.Rotations[skeleton.Bones[firstBone].Parent];
        var avoidanceAxes = Turns.Along(
            Vector3.Transform(restDirection, parentRotation),
            Vector3.Transform(chain.AvoidDirection, parentRotation)
        );
        direction = AvoidJoints(solved, joint, direction, avoidanceAxes);
        direction = KeepAboveGround(direction, Math.Min(GroundClearance, chain.Tip.Y) - joint.Y);

        var oldDirection = Vector3.Transform(restDirection, solved.Rotations[bone] * bends[link]);
        return RotateTowards(oldDirection, direction, MaxRadiansPerStep);
    }

    /// <summary>Bends a bone in the pose. A chain that the animation has made small bends less.</summary>
    private void Bend(SolvedPose solved, int link, Vector3 restDirection, Vector3 direction)
    {
        int bone = skeleton[chain.Bones[link]];
        var localDirection = Vector3.Transform(direction, Quaternion.Conjugate(solved.Rotations[bone]));
        bends[link] = Turns.FromTo(restDirection, localDirection);

        var size = solved.Scales[firstBone];
        float looseness = Math.Min(1, Math.Min(size.Y, size.Z));
        var looseBend = Quaternion.Slerp(Quaternion.Identity, bends[link], looseness * looseness);
        solved.SetRotation(bone, solved.Rotations[bone] * looseBend);
    }

    private static Vector3 RotateTowards(Vector3 from, Vector3 to, float maxRadians)
    {
        float cosine = Vector3.Dot(Vector3.Normalize(to), Vector3.Normalize(from));
        float angle = MathF.Acos(Math.Clamp(cosine, -1, 1));
        float share = maxRadians / Math.Max(angle, maxRadians);
        return Vector3.Transform(from, Quaternion.Slerp(Quaternion.Identity, Turns.FromTo(from, to), share));
    }

    private static Vector3 KeepAboveGround(Vector3 direction, float minY)
    {
        var horizontal = direction with { Y = 0 };
        if (direction.Y >= minY || horizontal == Vector3.Zero)
            return direction;

        float height = Math.Min(minY, direction.Length() * 0.7f);
        float reach = MathF.Sqrt(direction.LengthSquared() - height * height);
        return Vector3.Normalize(horizontal) * reach + Vector3.UnitY * height;
    }

    private Vector3 Wind(float time, int link)
    {
        float wholeGustsPerLoop = Math.Max(1, MathF.Round(motion.Length * (0.4f + motion.Speed * 0.6f)));
        float gust = Curves.Wave(time / motion.Length * wholeGustsPerLoop - link * 0.3f);
        return new Vector3(gust * 0.05f, gust * motion.Speed * 0.2f, -motion.Speed * 0.75f - 0.08f * (1 + gust));
    }

    /// <summary>Turns a bone of the chain away from obstacles, such as the knees under a cape.</summary>
    private Vector3 AvoidJoints(SolvedPose solved, Vector3 joint, Vector3 direction, Quaternion axes)
    {
        var toLocal = Quaternion.Conjugate(axes);
        var local = Vector3.Transform(direction, toLocal);
        float freeAngle = MathF.Atan2(local.Z, local.Y);
        float angle = freeAngle;
        foreach (var (bone, distance) in chain.Avoids)
        {
            // A leg pushes the whole width of a cape, so ignore how far to the left or right the leg is.
            var obstacle = Vector3.Transform(solved.Positions[skeleton[bone]] - joint, toLocal) with { X = 0 };
            float touchingAngle =
                MathF.Atan2(obstacle.Z, Math.Max(obstacle.Y, 0.02f))
                + MathF.Asin(Math.Min(distance / obstacle.Length(), 1));

            float metresBeyondEnd = Math.Max(0, obstacle.Length() - direction.Length() - distance);
            float metresBeforeStart = Math.Max(0, -obstacle.Y);
            angle = Math.Max(angle, touchingAngle - (metresBeyondEnd * 2.5f + metresBeforeStart * 14));
        }

        // Reduce the sideways movement, so that cloth does not slide off the knees of a sitting figure.
        float sideways = angle > freeAngle ? local.X * 0.8f : local.X;
        float reach = MathF.Sqrt(local.LengthSquared() - sideways * sideways);
        return Vector3.Transform(new Vector3(sideways, MathF.Cos(angle) * reach, MathF.Sin(angle) * reach), axes);
    }
}
