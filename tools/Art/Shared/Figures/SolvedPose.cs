/*
 * Turns the channels of a pose into bone transforms, with all the solving done in the constructor.
 * The local arrays are the source, and UpdateFrom derives Positions and Rotations from them, so a
 * change to a local value shows only after UpdateFrom has run. Forward kinematics comes first;
 * then each limb is solved in the order of the skeleton's list, overwriting the rotations of its
 * bones through SetRotation. That order matters, because an arm that grips the tool of the first
 * arm needs that arm to be solved already. SkinTransforms then reads the local arrays and the
 * scales.
 */
namespace Orvane.Art;

/// <summary>
/// Calculates the positions and rotations of all bones in a pose. Legs and arms bend automatically (inverse
/// kinematics).
/// </summary>
public sealed class SolvedPose
{
    /// <summary>How far the hand turns with its tool, from 0 (not at all) to 1 (completely).</summary>
    private const float WristShare = 0.65f;

    private readonly Skeleton skeleton;
    private readonly Pose pose;

    public SolvedPose(Skeleton skeleton, Pose pose)
    {
        this.skeleton = skeleton;
        this.pose = pose;
        var bones = skeleton.Bones;
        LocalRotations = [.. bones.Select(bone => ToRotation(pose[bone.Name, Channel.Turn]))];
        // The root has parent -1, which Math.Max turns into 0, so its rest offset is its position
        // minus itself, and only its Move channel remains.
        LocalPositions =
        [
            .. bones.Select(bone =>
                bone.Position - RestPosition(Math.Max(bone.Parent, 0)) + pose[bone.Name, Channel.Move].AsVector3()
            ),
        ];
        // The Scale channel is a difference from full size: 0 leaves a bone as it is, and -1
        // shrinks it to nothing.
        Scales = [.. bones.Select(bone => Vector3.One + pose[bone.Name, Channel.Scale].AsVector3())];

        // Rotate the figure around its pivot, which is at the height of its hips. Otherwise, it would rotate around its
        // feet in a somersault.
        LocalPositions[0] += skeleton.Pivot - Vector3.Transform(skeleton.Pivot, LocalRotations[0]);

        Positions = new Vector3[bones.Count];
        Rotations = new Quaternion[bones.Count];
        Positions[0] = LocalPositions[0];
        Rotations[0] = LocalRotations[0];
        // Starts at 1 because the root has no parent to derive its transform from. The limbs need
        // these positions for their hips and shoulders.
        UpdateFrom(1);
        foreach (var limb in skeleton.Limbs)
        {
            if (limb.Tool == null)
                SolveLeg(limb);
            else
                SolveArm(limb);
        }
    }

    public Quaternion[] LocalRotations { get; }

    /// <summary>
    /// Offset from the parent bone, in the axes of the parent. MoveHand replaces the value for tool
    /// bones.
    /// </summary>
    public Vector3[] LocalPositions { get; }

    /// <summary>
    /// Used only by SkinTransforms. Positions and the limb calculations ignore scaling.
    /// </summary>
    public Vector3[] Scales { get; }

    /// <summary>Position of each bone relative to the figure.</summary>
    public Vector3[] Positions { get; }

    /// <summary>Rotation of each bone relative to the figure.</summary>
    public Quaternion[] Rotations { get; }

    /// <summary>Sets the rotation of a bone relative to the figure. The children of the bone rotate too.</summary>
    public void SetRotation(int bone, Quaternion rotation)
    {
        // The bone must not be the root, whose parent index of -1 is outside the array.
        var parentRotation = Rotations[skeleton.Bones[bone].Parent];
        LocalRotations[bone] = Quaternion.Normalize(Quaternion.Conjugate(parentRotation) * rotation);
        UpdateFrom(bone);
    }

    /// <summary>
    /// Recalculates every bone from this index on, whether or not it descends from the changed one.
    /// One pass is enough because parents come before their children. The index must be at least 1.
    /// </summary>
    public void UpdateFrom(int firstChangedBone)
    {
        for (int bone = firstChangedBone; bone < Positions.Length; bone++)
        {
            int parent = skeleton.Bones[bone].Parent;
            Positions[bone] = Positions[parent] + Vector3.Transform(LocalPositions[bone], Rotations[parent]);
            Rotations[bone] = Rotations[parent] * LocalRotations[bone];
        }
    }

    /// <summary>Returns a matrix for each bone, which moves a vertex from the rest pose to this pose.</summary>
    public Matrix4x4[] SkinTransforms()
    {
        var transforms = new Matrix4x4[skeleton.Bones.Count];
        for (int bone = 0; bone < transforms.Length; bone++)
        {
            // With these matrices, the leftmost factor acts first: scale, rotation, offset, then
            // the parent's whole transform. Children therefore inherit the scale of their parents.
            transforms[bone] =
                Matrix4x4.CreateScale(Scales[bone])
                * Matrix4x4.CreateFromQuaternion(LocalRotations[bone])
                * Matrix4x4.CreateTranslation(LocalPositions[bone])
                * (bone == 0 ? Matrix4x4.Identity : transforms[skeleton.Bones[bone].Parent]);
        }

        // Vertices are stored relative to the figure, so the bone's rest position is subtracted
        // first. This needs a second loop, since the first one multiplies by parent matrices that
        // must not contain this step yet.
        for (int bone = 0; bone < transforms.Length; bone++)
            transforms[bone] = Matrix4x4.CreateTranslation(-RestPosition(bone)) * transforms[bone];
        return transforms;
    }

    private static Quaternion ToRotation(Vector4 degrees) => Turns.Euler(degrees.X, degrees.Y, degrees.Z);

    /// <summary>
    /// Tilts a tool up until its tip touches the ground at y = 0. The tip's height in tool lengths
    /// is the hand's height plus direction.Y. With a hand at 0.5 and direction.Y at -0.8, the tip
    /// would be at -0.3, so direction.Y becomes -0.5 and the horizontal share 0.87.
    /// </summary>
    private static Quaternion KeepAboveGround(Quaternion toolRotation, float handHeightInToolLengths)
    {
        var direction = Vector3.Transform(Vector3.UnitZ, toolRotation);
        bool isFallingIntoChasm = handHeightInToolLengths < 0;
        if (isFallingIntoChasm || direction.Y >= -handHeightInToolLengths)
            return toolRotation;

        // The tiny +z part gives a tool that points straight down a direction to tilt in;
        // normalizing a zero vector would give NaN.
        var horizontal = Vector3.Normalize(direction with { Y = 0 } + Vector3.UnitZ * 1e-4f);
        float horizontalShare = MathF.Sqrt(1 - handHeightInToolLengths * handHeightInToolLengths);
        var touchingGround = horizontal * horizontalShare - Vector3.UnitY * handHeightInToolLengths;
        return Turns.FromTo(direction, touchingGround) * toolRotation;
    }

    private Vector3 RestPosition(int bone) => skeleton.Bones[bone].Position;

    private Vector4 EndChannel(Limb limb, Channel channel) => pose[skeleton.Bones[limb.End].Name, channel];

    private float LengthOf(Limb limb) =>
        Vector3.Distance(RestPosition(limb.Upper), RestPosition(limb.Lower))
        + Vector3.Distance(RestPosition(limb.Lower), RestPosition(limb.End));

    private Quaternion ParentRotation(Limb limb) => Rotations[skeleton.Bones[limb.Upper].Parent];

    private void SolveLeg(Limb leg)
    {
        const float footShareOfKneeDirection = 0.65f;
        // The foot's goal depends on the root only, so a foot stays planted while the hips move or
        // turn.
        var footInRootSpace = RestPosition(leg.End) + EndChannel(leg, Channel.FootPosition).AsVector3();
        var footPosition = Positions[0] + Vector3.Transform(footInRootSpace, Rotations[0]);
        var facing = Quaternion.Slerp(
            ParentRotation(leg),
            Rotations[0] * Turns.Euler(pitch: 0, yaw: EndChannel(leg, Channel.Aim).Y),
            footShareOfKneeDirection
        );
        BendLimb(
            leg,
            footPosition,
            usualDirection: Vector3.Transform(RestPosition(leg.End) - RestPosition(leg.Upper), facing),
            jointDirection: Vector3.Transform(leg.BendDirection, facing)
        );
        // Must follow BendLimb, because turning the thigh and lower leg carries the foot along.
        SetRotation(leg.End, Rotations[0] * ToRotation(EndChannel(leg, Channel.Aim)));
    }

    private void SolveArm(Limb arm)
    {
        var hand = EndChannel(arm, Channel.HandPosition);
        var shoulderToWrist = RestPosition(arm.End) - RestPosition(arm.Upper);
        // W is the distance from the shoulder as a share of the arm's length, and XYZ only gives
        // the direction. With W = 0.8 and an arm of 0.6 m, the wrist goes 0.48 m away. With W = 0,
        // the arm keeps its rest offset.
        if (hand.W > 0)
            shoulderToWrist = Vector3.Normalize(hand.AsVector3()) * hand.W * LengthOf(arm);
        var wrist = Positions[arm.Upper] + Vector3.Transform(shoulderToWrist, Rotations[0]);
        var toolRotation = Rotations[0] * ToRotation(EndChannel(arm, Channel.Aim));
        MoveHand(arm, wrist, toolRotation);

        if (arm.ToolLength > 0)
        {
            // The height of the tool is known only after the first MoveHand, so the arm is solved
            // again with the corrected rotation.
            toolRotation = KeepAboveGround(toolRotation, Positions[arm.Tool!.Value].Y / arm.ToolLength);
            MoveHand(arm, wrist, toolRotation);
        }

        var grip = EndChannel(arm, Channel.Grip);
        if (grip.W > 0)
            GripToolOfFirstHand(arm, wrist, toolRotation, distanceAlongTool: grip.Z, share: Math.Min(grip.W, 1));
    }

    /// <summary>
    /// Brings the second fist to a point on the first arm's tool. Both hands must have been placed
    /// before, as their current positions are the starting point. If the second arm falls 10 cm
    /// short at a share of 1, the first hand is moved 10 cm towards it. The rounds repeat this
    /// because the first arm may not get there either, and because the second wrist turns as its
    /// arm moves.
    /// </summary>
    private void GripToolOfFirstHand(
        Limb secondArm,
        Vector3 freeWrist,
        Quaternion freeRotation,
        float distanceAlongTool,
        float share
    )
    {
        const int rounds = 5;
        var firstArm = skeleton.Limbs.First(limb => limb.Tool != null);
        int firstTool = firstArm.Tool!.Value;
        var firstToolRotation = Rotations[firstTool];
        for (int round = 0; round < rounds; round++)
        {
            var grip = Positions[firstTool] + Vector3.Transform(Vector3.UnitZ * distanceAlongTool, firstToolRotation);
            // The fist has to meet the grip, but BendLimb places the wrist, so the offset between
            // them is taken off the goal.
            var wristToFist = Positions[secondArm.Tool!.Value] - Positions[secondArm.End];
            var goal = Vector3.Lerp(freeWrist, grip - wristToFist, share);
            MoveHand(secondArm, goal, Quaternion.Slerp(freeRotation, firstToolRotation, share));

            var missingReach = (Positions[secondArm.End] - goal) * share;
            MoveHand(firstArm, Positions[firstArm.End] + missingReach, firstToolRotation);
        }
    }

    private void MoveHand(Limb arm, Vector3 wrist, Quaternion toolRotation)
    {
        // 1 or -1 depending on the side of the shoulder, so that both elbows point outwards.
        float side = MathF.Sign(RestPosition(arm.Upper).X);
        BendLimb(
            arm,
            wrist,
            usualDirection: Vector3.Transform(new(side * 0.4f, -0.4f, 0.8f), ParentRotation(arm)),
            jointDirection: Vector3.Transform(new(side * 0.6f, -0.6f, -0.6f), ParentRotation(arm))
        );

        TurnHand(arm, toolRotation);
        int tool = arm.Tool!.Value;
        // The slide is given in the tool's axes, but local positions use the hand's axes, hence
        // the conversion. The sum replaces the old value, so repeated calls don't add up, and
        // SetRotation below applies it.
        var slideAlongTool = Vector3.Transform(
            pose[skeleton.Bones[tool].Name, Channel.Move].AsVector3(),
            Quaternion.Conjugate(Rotations[arm.End]) * toolRotation
        );
        LocalPositions[tool] = RestPosition(tool) - RestPosition(arm.End) + slideAlongTool;
        SetRotation(tool, toolRotation);
    }

    /// <summary>Turns the hand with its tool, as far as the wrist can bend.</summary>
    private void TurnHand(Limb arm, Quaternion toolRotation)
    {
        var knuckles = Vector3.Transform(-Vector3.UnitY, toolRotation);
        var forearm = Vector3.Normalize(Positions[arm.End] - Positions[arm.Lower]);
        float angle = MathF.Acos(Math.Clamp(Vector3.Dot(knuckles, forearm), -1, 1));
        // The hand takes the tool's rotation, turned back towards the forearm. Up to 1 radian, the
        // wrist keeps 65% of the angle: 0.8 becomes 0.52. Beyond that, the bend stays at 0.65
        // radians, since 2 * 0.65 / 2 = 0.65.
        var towardsForearm = Quaternion.Slerp(
            Turns.FromTo(knuckles, forearm),
            Quaternion.Identity,
            WristShare / Math.Max(angle, 1)
        );
        SetRotation(arm.End, towardsForearm * toolRotation);
    }

    /// <summary>Bends a limb so that its hand or foot reaches the goal, or comes as close as possible.</summary>
    /// <param name="usualDirection">
    /// Direction from the shoulder to the hand, or from the hip to the foot, in a natural pose.
    /// </param>
    /// <param name="jointDirection">
    /// Direction in which the elbow or knee points in the same natural pose. The method uses both directions to
    /// calculate where the joint points when the hand or foot is at the goal.
    /// </param>
    private void BendLimb(Limb limb, Vector3 goal, Vector3 usualDirection, Vector3 jointDirection)
    {
        var upperBone = RestPosition(limb.Lower) - RestPosition(limb.Upper);
        var lowerBone = RestPosition(limb.End) - RestPosition(limb.Lower);
        float upperLength = upperBone.Length();
        float lowerLength = lowerBone.Length();
        var direction = Vector3.Normalize(goal - Positions[limb.Upper]);
        // Keeps the triangle of upper bone, lower bone and distance solvable, and the joint
        // slightly bent. A goal out of range is approached along the same line.
        float distance = Math.Clamp(
            Vector3.Distance(goal, Positions[limb.Upper]),
            Math.Abs(upperLength - lowerLength) + 0.02f,
            (upperLength + lowerLength) * 0.999f
        );

        float swivelDegrees = EndChannel(limb, Channel.Swivel).Y;
        var swivel = Quaternion.CreateFromAxisAngle(direction, float.DegreesToRadians(swivelDegrees));
        jointDirection = Vector3.Transform(jointDirection, swivel * Turns.FromTo(usualDirection, direction));
        // Removes the part along the limb, leaving a unit vector at right angles to it.
        jointDirection = Vector3.Normalize(jointDirection - direction * Vector3.Dot(jointDirection, direction));

        // Law of cosines: the joint lies this far along the line to the goal, and "beside" away
        // from it. With two bones of 0.3 m and a distance of 0.48 m, that is 0.24 m along and 0.18
        // m beside.
        float along = (upperLength * upperLength - lowerLength * lowerLength + distance * distance) / (2 * distance);
        float beside = MathF.Sqrt(Math.Max(upperLength * upperLength - along * along, 0));
        var joint = direction * along + jointDirection * beside;

        var hinge = Vector3.Cross(direction, jointDirection);
        // Uses the bend direction instead of the rest pose's own bend, so a limb that is straight
        // at rest also has a hinge.
        var restHinge = Vector3.Cross(upperBone + lowerBone, limb.BendDirection);
        // Undoes the frame of the rest bone, then applies the frame of the bent one, which fixes
        // the twist as well as the direction. The upper bone goes first, because the lower bone's
        // local rotation is calculated from it.
        SetRotation(limb.Upper, Turns.Along(joint, hinge) * Quaternion.Conjugate(Turns.Along(upperBone, restHinge)));
        SetRotation(
            limb.Lower,
            Turns.Along(direction * distance - joint, hinge) * Quaternion.Conjugate(Turns.Along(lowerBone, restHinge))
        );
    }
}
