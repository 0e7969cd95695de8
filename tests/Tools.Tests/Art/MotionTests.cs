using Orvane.Art;

namespace Orvane.Tools.Tests;

/// <summary>Tests how the bones of a figure follow its feet, hands and weapons.</summary>
public sealed class MotionTests
{
    private const float WeaponLength = 1.5f;

    // Bones with "_r" also exist on the left side, with "_l".
    private readonly Skeleton skeleton = new Skeleton()
        .AddBone("hips", "root", new(0, 0.9f, 0))
        .AddBone("thigh_r", "hips", new(0.1f, 0.9f, 0))
        .AddBone("shin_r", "thigh_r", new(0.1f, 0.5f, 0))
        .AddBone("foot_r", "shin_r", new(0.1f, 0.1f, 0))
        .AddBone("arm_r", "hips", new(0.2f, 1.4f, 0))
        .AddBone("forearm_r", "arm_r", new(0.2f, 1.15f, 0))
        .AddBone("hand_r", "forearm_r", new(0.2f, 0.9f, 0))
        .AddBone("weapon", "hand_r", new(0.2f, 0.82f, 0))
        .AddBone("weapon_l", "hand_l", new(-0.2f, 0.82f, 0))
        .AddBone("cape", "hips", new(0, 0.9f, -0.15f))
        .AddLeg("foot_r", Vector3.UnitZ)
        .AddArm("hand_r", "weapon", toolLength: WeaponLength)
        .AddArm("hand_l", "weapon_l")
        .AddChain(
            new BoneChain(["cape"], new(0, 0.1f, -0.15f))
            {
                Stiffness = 15,
                GravityShare = 1,
                Avoids = [("foot_r", 0.1f)],
            }
        );

    [Fact]
    public void Feet_stay_in_place_and_knees_bend_forwards_while_the_hips_move()
    {
        // The hips sink, move forwards and to the side, and turn.
        var lungePose = Pose.Rest.Move("hips", 0.1f, -0.3f, 0.2f).Turn("hips", 20, 50);
        var lunge = new Motion("lunge", Pose.Rest.Move("hips", 0, -0.05f, 0)).Keyframe(0.4f, lungePose);

        Assert.All(new BakedMotion(skeleton, lunge).Poses, pose =>
        {
            Near.Equal(skeleton.PositionOf("foot_l"), PositionOf("foot_l", pose), within: 0.001f);

            // A leg consists of the thigh, which begins at the hip, and the shin, which begins at the knee.
            float hip = PositionOf("thigh_l", pose).Z;
            float knee = PositionOf("shin_l", pose).Z;
            float foot = PositionOf("foot_l", pose).Z;
            // The knee is in front of the line from the hip to the foot.
            Assert.True(knee > (hip + foot) / 2);
        });
    }

    [Fact]
    public void A_foot_on_the_ground_does_not_slide_while_the_figure_runs()
    {
        // During a full step, the game moves the figure forward by this distance.
        const float StepLength = 2.4f;
        var placeAtStart = FindFootInWorld(0);

        // The foot is on the ground during the first quarter of a step.
        foreach (float phase in (float[])[0.08f, 0.16f, 0.24f])
            Near.Equal(placeAtStart, FindFootInWorld(phase), within: 0.001f);

        Vector3 FindFootInWorld(float phase)
        {
            var pose = Pose
                .Rest.Move("hips", 0, -0.12f, 0)
                .Stride("foot_r", phase, StepLength, groundShare: 0.25f, lift: 0.3f);
            var positionOfFigure = new Vector3(0, 0, StepLength * phase);
            return positionOfFigure + PositionOf("foot_r", new SolvedPose(skeleton, pose));
        }
    }

    [Fact]
    public void The_left_hand_stays_on_a_weapon_that_the_right_hand_holds_too_far_away()
    {
        // The left hand holds the weapon 15 cm behind the right one.
        const float GripPosition = -0.15f;
        // The right hand stretches out, so that the left one could not reach the weapon.
        var pose = Pose
            .Rest.PlaceHand("hand_r", 0.7f, -0.2f, 0.6f)
            .Aim("hand_r", pitch: -30, yaw: 40)
            .GripTool("hand_l", GripPosition);

        var solvedPose = new SolvedPose(skeleton, pose);

        Near.Equal(PointOnWeapon(solvedPose, GripPosition), PositionOf("weapon_l", solvedPose), within: 0.02f);
    }

    [Fact]
    public void The_tip_of_a_weapon_that_points_down_rests_on_the_ground()
    {
        // The weapon is longer than the hand is high, so its tip would be in the ground.
        // Aim the weapon steeply down, by 70 degrees.
        var pose = new SolvedPose(skeleton, Pose.Rest.Aim("hand_r", pitch: 70));

        Assert.Equal(0, PointOnWeapon(pose, WeaponLength).Y, tolerance: 0.02f);
    }

    [Fact]
    public void A_foot_that_is_kicked_back_pushes_the_cape_aside()
    {
        // The foot moves up by 35 cm and back by 50 cm.
        var kick = new Motion("kick", Pose.Rest).Keyframe(time: 0.2f, Pose.Rest.PlaceFoot("foot_r", 0, 0.35f, -0.5f));

        Assert.All(new BakedMotion(skeleton, kick).Poses, pose =>
        {
            // The position of the foot as the cape sees it. In front of the cape, z is positive.
            var footFromCape = Vector3.Transform(
                PositionOf("foot_r", pose) - PositionOf("cape", pose),
                Quaternion.Conjugate(pose.Rotations[skeleton["cape"]])
            );
            Assert.True(footFromCape.Z > 0.05f);
        });
    }

    [Fact]
    public void A_pose_with_an_unknown_bone_is_refused()
    {
        // The name of the head is misspelt.
        var motion = new Motion("nod", Pose.Rest).Keyframe(time: 1, Pose.Rest.Turn("haed", pitch: 10));

        Assert.Throws<ArgumentException>(() => new BakedMotion(skeleton, motion));
    }

    private Vector3 PositionOf(string bone, SolvedPose pose) => pose.Positions[skeleton[bone]];

    /// <summary>Returns a point of the weapon, at a distance from the right hand.</summary>
    private Vector3 PointOnWeapon(SolvedPose pose, float distance)
    {
        var direction = Vector3.Transform(Vector3.UnitZ, pose.Rotations[skeleton["weapon"]]);
        return PositionOf("weapon", pose) + direction * distance;
    }
}
