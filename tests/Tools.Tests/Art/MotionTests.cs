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
    public void Feet_stay_in_place_while_the_hips_move()
    {
        var footAtRest = skeleton.PositionOf("foot_l");

        Assert.All(BakeMovementOfHips().Poses, pose =>
            Near.Equal(footAtRest, PositionOf("foot_l", pose), within: 0.001f)
        );
    }

    [Fact]
    public void Knees_bend_forwards_while_the_hips_move()
    {
        Assert.All(BakeMovementOfHips().Poses, pose =>
        {
            // The thigh begins at the hip, and the shin at the knee. A larger z is further forwards.
            float hip = PositionOf("thigh_l", pose).Z;
            float knee = PositionOf("shin_l", pose).Z;
            float foot = PositionOf("foot_l", pose).Z;

            float middleOfStraightLeg = (hip + foot) / 2;
            Assert.True(knee > middleOfStraightLeg);
        });
    }

    /// <summary>The game moves a running figure forward. But a foot on the ground must stay where it is.</summary>
    [Fact]
    public void A_foot_on_the_ground_does_not_slide_while_the_figure_runs()
    {
        var placeAtStart = FindFootOfRunner(shareOfStep: 0);

        // The foot is on the ground during the first quarter of a step.
        Near.Equal(placeAtStart, FindFootOfRunner(shareOfStep: 0.08f), within: 0.001f);
        Near.Equal(placeAtStart, FindFootOfRunner(shareOfStep: 0.16f), within: 0.001f);
        Near.Equal(placeAtStart, FindFootOfRunner(shareOfStep: 0.24f), within: 0.001f);
    }

    /// <summary>If the left arm is too short, the right hand brings the weapon closer.</summary>
    [Fact]
    public void The_left_hand_stays_on_a_weapon_even_if_the_right_arm_is_stretched_out()
    {
        // The left hand holds the weapon 15 cm behind the right one.
        const float LeftGrip = -0.15f;
        // The right hand is almost as far from its shoulder as the arm is long.
        var pose = new SolvedPose(
            skeleton,
            Pose.Rest.PlaceHand("hand_r", 0.7f, -0.2f, 0.6f)
                .Aim("hand_r", pitch: -30, yaw: 40)
                .GripTool("hand_l", LeftGrip)
        );

        var leftHand = PositionOf("weapon_l", pose);
        Near.Equal(PointOnWeapon(pose, LeftGrip), leftHand, within: 0.02f);
    }

    /// <summary>The weapon is so long that its tip would be below the ground if it pointed straight there.</summary>
    [Fact]
    public void The_tip_of_a_long_weapon_that_points_down_rests_on_the_ground()
    {
        var pose = new SolvedPose(skeleton, Pose.Rest.Aim("hand_r", pitch: 70));

        var tip = PointOnWeapon(pose, WeaponLength);
        Assert.Equal(0, tip.Y, tolerance: 0.02f);
    }

    [Fact]
    public void A_foot_that_is_kicked_back_pushes_the_cape_aside()
    {
        // The foot moves up by 35 cm and back by 50 cm.
        var kick = new Motion("kick", Pose.Rest).Keyframe(time: 0.2f, Pose.Rest.PlaceFoot("foot_r", 0, 0.35f, -0.5f));

        // The foot never gets through the cape, which is behind it.
        Assert.All(new BakedMotion(skeleton, kick).Poses, pose =>
        {
            float metresInFrontOfCape = PositionRelativeToCape("foot_r", pose).Z;
            Assert.True(metresInFrontOfCape > 0.05f);
        });
    }

    [Fact]
    public void A_pose_with_an_unknown_bone_is_refused()
    {
        // The name of the head is misspelt.
        var motion = new Motion("nod", Pose.Rest).Keyframe(time: 1, Pose.Rest.Turn("haed", pitch: 10));

        Assert.Throws<ArgumentException>(() => new BakedMotion(skeleton, motion));
    }

    /// <summary>Creates a motion in which the hips sink, move forwards and to the side, and turn.</summary>
    private BakedMotion BakeMovementOfHips()
    {
        var lunge = Pose.Rest.Move("hips", 0.1f, -0.3f, 0.2f).Turn("hips", 20, 50);
        var start = Pose.Rest.Move("hips", 0, -0.05f, 0);
        return new BakedMotion(skeleton, new Motion("lunge", start).Keyframe(0.4f, lunge));
    }

    /// <summary>Returns where the right foot of a running figure is in the world.</summary>
    /// <param name="shareOfStep">0 at the start of a step, and 1 at its end.</param>
    private Vector3 FindFootOfRunner(float shareOfStep)
    {
        // During a full step, the game moves the figure forward by this distance.
        const float StepLength = 2.4f;
        var pose = Pose
            .Rest.Move("hips", 0, -0.12f, 0)
            .Stride("foot_r", shareOfStep, StepLength, groundShare: 0.25f, lift: 0.3f);
        var positionOfFigure = new Vector3(0, 0, StepLength * shareOfStep);
        return positionOfFigure + PositionOf("foot_r", new SolvedPose(skeleton, pose));
    }

    /// <summary>Returns where a bone is relative to the cape. In front of the cape, z is positive.</summary>
    private Vector3 PositionRelativeToCape(string bone, SolvedPose pose) =>
        Vector3.Transform(
            PositionOf(bone, pose) - PositionOf("cape", pose),
            Quaternion.Conjugate(pose.Rotations[skeleton["cape"]])
        );

    private Vector3 PositionOf(string bone, SolvedPose pose) => pose.Positions[skeleton[bone]];

    /// <summary>Returns a point of the weapon, at a distance from the right hand.</summary>
    private Vector3 PointOnWeapon(SolvedPose pose, float distance)
    {
        var direction = Vector3.Transform(Vector3.UnitZ, pose.Rotations[skeleton["weapon"]]);
        return PositionOf("weapon", pose) + direction * distance;
    }
}
