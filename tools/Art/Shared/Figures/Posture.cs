/*
 * Solves a pose for a skeleton: first forward from the root, then with two-bone inverse kinematics
 * for the limbs. The constructor turns the pose's channels into local turns, offsets and scales,
 * places all bones, and then bends the limbs in the skeleton's order, towards a foothold if they
 * have no tool and otherwise towards a wrist position and tool direction. Positions and Rotations
 * are derived from the local arrays, so direct changes to those arrays show up there only after
 * Follow. Frames reads just the local arrays and the scales.
 */
namespace Orvane.Art;

/// <summary>
/// A pose worked out for a skeleton: where each bone is against its parent and in the figure's space.
/// </summary>
public sealed class Posture
{
    /// <summary>
    /// How much of the angle between forearm and tool the wrist takes, up to a radian; for the rest the grip lies
    /// aslant.
    /// </summary>
    private const float WristShare = 0.65f;

    private readonly Skeleton skeleton;
    private readonly Pose pose;

    public Posture(Skeleton skeleton, Pose pose)
    {
        (this.skeleton, this.pose) = (skeleton, pose);
        var bones = skeleton.Bones;
        LocalTurns = [.. bones.Select(bone => Euler(pose[bone.Name, Channel.Turn]))];
        LocalPositions =
        [
            .. bones.Select(bone =>
                bone.Position - Rest(Math.Max(bone.Parent, 0)) + pose[bone.Name, Channel.Move].AsVector3()
            ),
        ];
        Scales = [.. bones.Select(bone => Vector3.One + pose[bone.Name, Channel.Grow].AsVector3())];
        // Makes the root turn about the pivot: a pivot p ends at p - R(p) + R(p) = p, plus any
        // Move of the root.
        LocalPositions[0] += skeleton.Pivot - Vector3.Transform(skeleton.Pivot, LocalTurns[0]);
        (Positions, Rotations) = (new Vector3[bones.Count], new Quaternion[bones.Count]);
        (Positions[0], Rotations[0]) = (LocalPositions[0], LocalTurns[0]);
        Follow(1);
        foreach (var limb in skeleton.Limbs)
        {
            if (limb.Tool == null)
                Stand(limb);
            else
                Wield(limb);
        }
    }

    public Quaternion[] LocalTurns { get; }

    public Vector3[] LocalPositions { get; }

    /// <summary>
    /// Applied only in Frames, where children inherit them. Positions and the limb solving ignore
    /// them.
    /// </summary>
    public Vector3[] Scales { get; }

    public Vector3[] Positions { get; }

    public Quaternion[] Rotations { get; }

    /// <summary>Turns a bone to this rotation in the figure's space; all below it goes along.</summary>
    public void TurnTo(int bone, Quaternion rotation)
    {
        // Dividing out the parent's rotation requires a bone with a parent, so this can't turn the
        // root.
        LocalTurns[bone] = Quaternion.Normalize(
            Quaternion.Conjugate(Rotations[skeleton.Bones[bone].Parent]) * rotation
        );
        Follow(bone);
    }

    /// <summary>Works out the figure's space anew from this bone on.</summary>
    public void Follow(int first)
    {
        // Parents must precede their children in the skeleton, and the first bone must be at least
        // 1, because the root has no parent to follow.
        for (int bone = first; bone < Positions.Length; bone++)
        {
            int parent = skeleton.Bones[bone].Parent;
            Positions[bone] = Positions[parent] + Vector3.Transform(LocalPositions[bone], Rotations[parent]);
            Rotations[bone] = Rotations[parent] * LocalTurns[bone];
        }
    }

    /// <summary>For each bone, what carries a point of the skin from its rest to here.</summary>
    public Matrix4x4[] Frames()
    {
        var frames = new Matrix4x4[skeleton.Bones.Count];
        for (int bone = 0; bone < frames.Length; bone++)
        {
            frames[bone] =
                Matrix4x4.CreateScale(Scales[bone])
                * Matrix4x4.CreateFromQuaternion(LocalTurns[bone])
                * Matrix4x4.CreateTranslation(LocalPositions[bone])
                * (bone == 0 ? Matrix4x4.Identity : frames[skeleton.Bones[bone].Parent]);
        }

        // Needs its own loop, because children above multiply with their parent's frame before the
        // rest offset is taken out of it.
        for (int bone = 0; bone < frames.Length; bone++)
            frames[bone] = Matrix4x4.CreateTranslation(-Rest(bone)) * frames[bone];
        return frames;
    }

    private static Quaternion Euler(Vector4 degrees) => Turns.Euler(degrees.X, degrees.Y, degrees.Z);

    /// <summary>
    /// The height of the grip is counted in tool's lengths. Below the ground, in a fall, nothing is in the way.
    /// </summary>
    private static Quaternion AboveGround(Quaternion aim, float height)
    {
        var way = Vector3.Transform(Vector3.UnitZ, aim);
        // The tip is at height + way.Y tool's lengths. At a height of 0.6, a tool pointing
        // straight down (-1) is raised to 0.8 forwards and 0.6 down, so its tip just touches the
        // ground.
        if (height < 0 || way.Y >= -height)
            return aim;
        // The small forward part gives a vertical tool a direction to tilt in, where normalizing
        // would otherwise divide by zero.
        var level = Vector3.Normalize(way with { Y = 0 } + Vector3.UnitZ * 1e-4f);
        return Turns.Between(way, level * MathF.Sqrt(1 - height * height) - Vector3.UnitY * height) * aim;
    }

    private Vector3 Rest(int bone) => skeleton.Bones[bone].Position;

    private Vector4 Asked(Limb limb, Channel channel) => pose[skeleton.Bones[limb.End].Name, channel];

    private float LengthOf(Limb limb) =>
        Vector3.Distance(Rest(limb.Upper), Rest(limb.Lower)) + Vector3.Distance(Rest(limb.Lower), Rest(limb.End));

    private Quaternion Above(Limb limb) => Rotations[skeleton.Bones[limb.Upper].Parent];

    private void Stand(Limb leg)
    {
        // Measured from the root and not from the hips, so the foot stays planted while the trunk
        // moves.
        var goal = Positions[0] + Vector3.Transform(Rest(leg.End) + Asked(leg, Channel.Step).AsVector3(), Rotations[0]);
        var facing = Quaternion.Slerp(Above(leg), Rotations[0] * Turns.Euler(0, Asked(leg, Channel.Aim).Y), 0.65f);
        Bend(
            leg,
            goal,
            Vector3.Transform(Rest(leg.End) - Rest(leg.Upper), facing),
            Vector3.Transform(leg.Bend, facing)
        );
        // Must come after Bend, which carries the foot along with the shin.
        TurnTo(leg.End, Rotations[0] * Euler(Asked(leg, Channel.Aim)));
    }

    private void Wield(Limb arm)
    {
        var reach = Asked(arm, Channel.Reach);
        // The distance comes from W alone, so a blended reach of (0.5, 0, 0.5) with W = 1 still
        // stretches the full arm's length instead of 0.71 of it.
        var way =
            reach.W > 0
                ? Vector3.Normalize(reach.AsVector3()) * reach.W * LengthOf(arm)
                : Rest(arm.End) - Rest(arm.Upper);
        var wrist = Positions[arm.Upper] + Vector3.Transform(way, Rotations[0]);
        var aim = Rotations[0] * Euler(Asked(arm, Channel.Aim));
        Grip(arm, wrist, aim);
        // The first Grip is needed to find the height of the tool. The corrected aim is also kept
        // for the blend below.
        if (arm.ToolLength > 0)
            Grip(arm, wrist, aim = AboveGround(aim, Positions[arm.Tool!.Value].Y / arm.ToolLength));
        var hold = Asked(arm, Channel.Hold);
        if (hold.W <= 0)
            return;

        // Where the fist lies depends on the arm and the other way round, and a grip out of reach draws the leading
        // hand in.
        var leader = skeleton.Limbs.First(limb => limb.Tool != null);
        // The leader is the first limb with a tool, so it is already posed when a later arm gets
        // here. Its tool keeps this rotation in all rounds and only shifts.
        var (held, share) = (Rotations[leader.Tool!.Value], Math.Min(hold.W, 1));
        for (int round = 0; round < 5; round++)
        {
            var grip = Positions[leader.Tool.Value] + Vector3.Transform(Vector3.UnitZ * hold.Z, held);
            var goal = Vector3.Lerp(wrist, grip - (Positions[arm.Tool!.Value] - Positions[arm.End]), share);
            Grip(arm, goal, Quaternion.Slerp(aim, held, share));
            // The difference is what the arm fell short of its goal, and is zero within reach. If
            // 0.1 m is missing at share 1, the leading wrist comes 0.1 m closer.
            Grip(leader, Positions[leader.End] + (Positions[arm.End] - goal) * share, held);
        }
    }

    private void Grip(Limb arm, Vector3 wrist, Quaternion aim)
    {
        float side = MathF.Sign(Rest(arm.Upper).X);
        Bend(
            arm,
            wrist,
            Vector3.Transform(new(side * 0.4f, -0.4f, 0.8f), Above(arm)),
            Vector3.Transform(new(side * 0.6f, -0.6f, -0.6f), Above(arm))
        );

        var (knuckles, forearm) = (
            Vector3.Transform(-Vector3.UnitY, aim),
            Vector3.Normalize(Positions[arm.End] - Positions[arm.Lower])
        );
        float angle = MathF.Acos(Math.Clamp(Vector3.Dot(knuckles, forearm), -1, 1));
        // Starts with the hand in line with the forearm and turns it towards the aim. The wrist
        // bends by 0.65 of the angle, but at most 0.65 radians: 0.325 for an angle of 0.5, and
        // 0.65 for an angle of 2.
        TurnTo(
            arm.End,
            Quaternion.Slerp(Turns.Between(knuckles, forearm), Quaternion.Identity, WristShare / Math.Max(angle, 1))
                * aim
        );

        int tool = arm.Tool!.Value;
        // Converts the tool's Move from the axes of the tool to those of the slanted hand, so the
        // hand must be turned first.
        var slide = Vector3.Transform(
            pose[skeleton.Bones[tool].Name, Channel.Move].AsVector3(),
            Quaternion.Conjugate(Rotations[arm.End]) * aim
        );
        // Set anew from the rest pose, because repeated calls of Grip would otherwise add up the
        // slide.
        LocalPositions[tool] = Rest(tool) - Rest(arm.End) + slide;
        TurnTo(tool, aim);
    }

    /// <summary>
    /// The joint points to <paramref name="pole"/> while the limb points to <paramref name="usual"/>, and is carried
    /// along from there.
    /// </summary>
    private void Bend(Limb limb, Vector3 goal, Vector3 usual, Vector3 pole)
    {
        var (upper, lower) = (Rest(limb.Lower) - Rest(limb.Upper), Rest(limb.End) - Rest(limb.Lower));
        var (first, second) = (upper.Length(), lower.Length());
        var way = Vector3.Normalize(goal - Positions[limb.Upper]);
        // Keeps the triangle solvable. Bones of 0.3 and 0.25 m allow 0.07 to 0.549 m, and a goal
        // beyond that is approached but not reached.
        float distance = Math.Clamp(
            Vector3.Distance(goal, Positions[limb.Upper]),
            Math.Abs(first - second) + 0.02f,
            (first + second) * 0.999f
        );
        var swivel = Quaternion.CreateFromAxisAngle(way, float.DegreesToRadians(Asked(limb, Channel.Swivel).Y));
        pole = Vector3.Transform(pole, swivel * Turns.Between(usual, way));
        pole = Vector3.Normalize(pole - way * Vector3.Dot(pole, way));

        // Law of cosines: with bones of 0.5 and a distance of 0.6, the joint lies 0.3 along the
        // way and 0.4 to the side.
        float along = (first * first - second * second + distance * distance) / (2 * distance);
        var joint = way * along + pole * MathF.Sqrt(Math.Max(first * first - along * along, 0));
        var (hinge, restHinge) = (Vector3.Cross(way, pole), Vector3.Cross(upper + lower, limb.Bend));
        // The upper bone goes first, because the lower one's local turn is calculated from its
        // parent's final rotation.
        TurnTo(limb.Upper, Turns.Along(joint, hinge) * Quaternion.Conjugate(Turns.Along(upper, restHinge)));
        TurnTo(
            limb.Lower,
            Turns.Along(way * distance - joint, hinge) * Quaternion.Conjugate(Turns.Along(lower, restHinge))
        );
    }
}
