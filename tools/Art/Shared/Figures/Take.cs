using SharpGLTF.Schema2;

namespace Orvane.Art;

/// <summary>
/// A motion played through on a skeleton, posture by posture, with its chains swinging and the ground in its way.
/// </summary>
public sealed class Take
{
    private const float PosturesASecond = 60;
    private const float SettlingSeconds = 1.2f;

    /// <summary>Radians from one posture to the next. The quickest blows stay just below it.</summary>
    private const float WidestStep = 0.75f;

    private readonly Motion motion;

    public Take(Skeleton skeleton, Motion motion, Ground? ground = null)
    {
        this.motion = motion;
        int steps = Math.Max(1, (int)MathF.Round(motion.Length * PosturesASecond));
        float seconds = motion.Length / steps;
        var poses = Enumerable.Range(0, steps + 1).Select(step => motion.At(step * seconds)).ToList();
        foreach (var (bone, _) in poses.SelectMany(pose => pose.Channels).Distinct())
            _ = skeleton[bone];

        // The chains settle first: at the opening pose, or in earlier rounds of a loop.
        var swings = skeleton.Chains.ConvertAll(chain => new Swing(skeleton, chain, motion));
        var bends = skeleton.Bones.Select(_ => Quaternion.Identity).ToArray();
        Ground? GroundAt(int step) => step * seconds >= motion.GroundlessUntil ? ground : null;
        for (int step = -(int)(SettlingSeconds * PosturesASecond); step <= steps; step++)
        {
            int shown =
                step >= 0 ? step
                : motion.Loops ? (step % steps + steps) % steps
                : 0;
            var posture = GroundAt(shown)?.Carry(poses[shown]) ?? new Posture(skeleton, poses[shown]);
            swings.ForEach(swing => swing.Step(posture, shown * seconds, seconds));
            GroundAt(shown)?.Fend(posture, bends);
            if (step >= 0)
                Postures.Add(posture);
        }

        SpreadFlips(skeleton);
        if (motion.Loops)
            CloseLoop();
        Lift([.. Postures.Select((posture, step) => GroundAt(step)?.Remainder(posture) ?? 0)]);
    }

    public List<Posture> Postures { get; } = [];

    public void Write(GlbFile file, IReadOnlyList<Node> nodes, Skeleton skeleton)
    {
        var clip = file.AddClip(motion.Name, motion.Events);
        foreach (var (index, bone) in skeleton.Bones.Index())
        {
            // The root is never at rest, so that even a clip without movement has a track, and with it a length.
            var rest =
                bone.Parent < 0 ? Vector4.NaN : (bone.Position - skeleton.Bones[bone.Parent].Position).AsVector4();
            if (Keys(posture => posture.LocalPositions[index].AsVector4(), rest, 0.002f) is { } moves)
                GlbFile.AddMoves(clip, nodes[index], moves.Select(key => (key.Time, key.Value.AsVector3())));
            if (Keys(posture => posture.Scales[index].AsVector4(), Vector3.One.AsVector4(), 0.005f) is { } scales)
                GlbFile.AddScales(clip, nodes[index], scales.Select(key => (key.Time, key.Value.AsVector3())));
            var last = Quaternion.Identity;
            Vector4 Unflipped(Quaternion turn) => (last = Quaternion.Dot(last, turn) < 0 ? -turn : turn).AsVector4();
            if (
                Keys(posture => Unflipped(posture.LocalTurns[index]), Vector4.UnitW, motion.Loops ? 0.004f : 0.008f) is
                { } turns
            )
            {
                GlbFile.AddTurns(clip, nodes[index], turns.Select(key => (key.Time, key.Value.AsQuaternion())));
            }
        }
    }

    /// <summary>
    /// The fewest keys between which straight lines stay within the tolerance; null for a track that stays at rest.
    /// </summary>
    private List<(float Time, Vector4 Value)>? Keys(Func<Posture, Vector4> read, Vector4 rest, float tolerance)
    {
        var values = Postures.ConvertAll(posture => read(posture));
        if (values.TrueForAll(value => Vector4.Distance(value, rest) < tolerance))
            return null;
        var kept = new SortedSet<int> { 0, values.Count - 1 };
        Refine(0, values.Count - 1);
        return [.. kept.Select(step => (motion.Length * step / (values.Count - 1), values[step]))];

        void Refine(int from, int to)
        {
            float Error(int step) =>
                Vector4.Distance(
                    values[step],
                    Vector4.Lerp(values[from], values[to], (float)(step - from) / (to - from))
                );
            int worst = Enumerable.Range(from, to - from).MaxBy(Error);
            if (Error(worst) <= tolerance)
                return;
            kept.Add(worst);
            Refine(from, worst);
            Refine(worst, to);
        }
    }

    /// <summary>
    /// A wrist or an elbow that finds its way round the other side jumps there; this spreads the jump over the postures
    /// around it. It works in the figure's space, so that a weapon keeps its course while the fist turns.
    /// </summary>
    private void SpreadFlips(Skeleton skeleton)
    {
        for (int bone = 1; bone < skeleton.Bones.Count; bone++)
        {
            var turns = Postures.ConvertAll(posture => posture.Rotations[bone]);
            bool Jumps(int step) => Math.Abs(Quaternion.Dot(turns[step - 1], turns[step])) < MathF.Cos(WidestStep / 2);
            for (int round = 0; round < 100 && Enumerable.Range(1, turns.Count - 1).Any(Jumps); round++)
            {
                foreach (
                    int step in Enumerable
                        .Range(1, turns.Count - 2)
                        .Where(step => Jumps(step) || Jumps(step + 1))
                        .ToList()
                )
                {
                    turns[step] = Quaternion.Slerp(
                        turns[step],
                        Quaternion.Slerp(turns[step - 1], turns[step + 1], 0.5f),
                        0.5f
                    );
                }
            }

            foreach (var (posture, turn) in Postures.Zip(turns))
            {
                var above = posture.Rotations[skeleton.Bones[bone].Parent];
                (posture.Rotations[bone], posture.LocalTurns[bone]) = (
                    turn,
                    Quaternion.Normalize(Quaternion.Conjugate(above) * turn)
                );
            }
        }

        Postures.ForEach(posture => posture.Follow(1));
    }

    /// <summary>Each posture rises at least so far, and its neighbours with it, or the figure would twitch.</summary>
    private void Lift(float[] heights)
    {
        const float metresAStep = 0.012f;
        foreach (var (step, posture) in Postures.Index())
        {
            posture.LocalPositions[0].Y += heights
                .Select((height, other) => height - Math.Abs(other - step) * metresAStep)
                .Max();
        }
    }

    /// <summary>Spreads what is left between the last posture and the first over the whole round.</summary>
    private void CloseLoop()
    {
        for (int bone = 0; bone < Postures[0].LocalTurns.Length; bone++)
        {
            var gap = Quaternion.Conjugate(Postures[^1].LocalTurns[bone]) * Postures[0].LocalTurns[bone];
            foreach (var (step, posture) in Postures.Index())
            {
                posture.LocalTurns[bone] *= Quaternion.Slerp(
                    Quaternion.Identity,
                    gap,
                    (float)step / (Postures.Count - 1)
                );
            }
        }
    }
}
