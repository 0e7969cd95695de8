namespace Orvane.Art;

/// <summary>
/// One chain in one motion: the end of each bone is a small weight on a spring, in the wind of the figure's run.
/// </summary>
internal sealed class Swing(Skeleton skeleton, Chain chain, Motion motion)
{
    private const float Gravity = 16;
    private const float Clearance = 0.05f;

    /// <summary>Radians from its pose, and from one posture to the next.</summary>
    private const float WidestBend = 1.35f,
        WidestStep = 0.5f;

    private readonly Vector3?[] ends = new Vector3?[chain.Bones.Length];
    private readonly Quaternion[] bends = [.. chain.Bones.Select(_ => Quaternion.Identity)];
    private readonly Vector3[] speeds = new Vector3[chain.Bones.Length];

    public void Step(Posture posture, float time, float seconds)
    {
        var anchor = posture.Rotations[skeleton.Bones[skeleton[chain.Bones[0]]].Parent];

        // What a pose has crumpled hardly swings.
        var size = posture.Scales[skeleton[chain.Bones[0]]];
        float slack = Math.Min(1, Math.Min(size.Y, size.Z));
        for (int i = 0; i < ends.Length; i++)
        {
            int bone = skeleton[chain.Bones[i]];
            var rest =
                (i + 1 < ends.Length ? skeleton.At(chain.Bones[i + 1]) : chain.Tip) - skeleton.Bones[bone].Position;
            var (joint, posed) = (posture.Positions[bone], Vector3.Transform(rest, posture.Rotations[bone]));
            var before = ends[i] ?? joint + posed;
            var pull =
                (joint + posed - before) * chain.Stiffness
                - Vector3.UnitY * Gravity * chain.Weight
                + (Wind(time, i) * chain.Wind - speeds[i]) * chain.Drag;
            var way = Limited(before + (speeds[i] + pull * seconds) * seconds - joint, posed, WidestBend);
            way = Avoiding(
                posture,
                joint,
                way,
                Turns.Along(Vector3.Transform(rest, anchor), Vector3.Transform(chain.Away, anchor))
            );
            way = AboveGround(way, Math.Min(Clearance, chain.Tip.Y) - joint.Y);
            way = Limited(way, Vector3.Transform(rest, posture.Rotations[bone] * bends[i]), WidestStep);
            bends[i] = Turns.Between(rest, Vector3.Transform(way, Quaternion.Conjugate(posture.Rotations[bone])));
            posture.TurnTo(
                bone,
                posture.Rotations[bone] * Quaternion.Slerp(Quaternion.Identity, bends[i], slack * slack)
            );

            // Part of what the constraints did is forgotten, or each kick of a heel would whip the cloth over the head.
            speeds[i] = Vector3.Lerp(speeds[i] + pull * seconds, (joint + way - before) / seconds, 0.5f);
            ends[i] = joint + way;
        }
    }

    /// <summary>As long as the other, and turned from it by no more than these radians.</summary>
    private static Vector3 Limited(Vector3 way, Vector3 other, float widest)
    {
        float angle = MathF.Acos(Math.Clamp(Vector3.Dot(Vector3.Normalize(way), Vector3.Normalize(other)), -1, 1));
        return Vector3.Transform(
            other,
            Quaternion.Slerp(Quaternion.Identity, Turns.Between(other, way), widest / Math.Max(angle, widest))
        );
    }

    private static Vector3 AboveGround(Vector3 way, float lowest)
    {
        if (way.Y >= lowest || way with { Y = 0 } == Vector3.Zero)
            return way;
        float height = Math.Min(lowest, way.Length() * 0.7f);
        return Vector3.Normalize(way with { Y = 0 }) * MathF.Sqrt(way.LengthSquared() - height * height)
            + Vector3.UnitY * height;
    }

    /// <summary>Gusts run down the chain, a whole number of them in a loop.</summary>
    private Vector3 Wind(float time, int link)
    {
        float gusts = Math.Max(1, MathF.Round(motion.Length * (0.4f + motion.Speed * 0.6f)));
        float gust = Curves.Wave(time / motion.Length * gusts - link * 0.3f);
        return new Vector3(gust * 0.05f, gust * motion.Speed * 0.2f, -motion.Speed * 0.75f - 0.08f * (1 + gust));
    }

    /// <summary>
    /// Seen from the side, so that a cape clears both legs in all its width. The frame has the hanging bone as y, and
    /// away as z.
    /// </summary>
    private Vector3 Avoiding(Posture posture, Vector3 joint, Vector3 way, Quaternion frame)
    {
        var local = Vector3.Transform(way, Quaternion.Conjugate(frame));
        float angle = MathF.Atan2(local.Z, local.Y);
        foreach (var (bone, distance) in chain.Avoids)
        {
            var spot = Vector3.Transform(posture.Positions[skeleton[bone]] - joint, Quaternion.Conjugate(frame)) with
            {
                X = 0,
            };
            float beyond = Math.Max(0, spot.Length() - way.Length() - distance) * 2.5f + Math.Max(0, -spot.Y) * 14;
            float grazing =
                MathF.Atan2(spot.Z, Math.Max(spot.Y, 0.02f)) + MathF.Asin(Math.Min(distance / spot.Length(), 1));
            angle = Math.Max(angle, grazing - beyond);
        }

        // Cloth that lies on the knees would slide off sideways.
        float aside = angle > MathF.Atan2(local.Z, local.Y) ? local.X * 0.8f : local.X;
        float reach = MathF.Sqrt(local.LengthSquared() - aside * aside);
        return Vector3.Transform(new Vector3(aside, MathF.Cos(angle) * reach, MathF.Sin(angle) * reach), frame);
    }
}
