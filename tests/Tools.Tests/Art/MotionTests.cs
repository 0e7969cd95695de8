using Orvane.Art;

namespace Orvane.Tools.Tests;

public sealed class MotionTests
{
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
        .AddArm("hand_r", "weapon", toolLength: 1.5f)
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
    public void Feet_stay_planted_and_knees_bend_forwards_while_the_body_moves()
    {
        var lunge = new Motion("lunge", Pose.Rest.Move("hips", 0, -0.05f, 0)).Keyframe(
            0.4f,
            Pose.Rest.Move("hips", 0.1f, -0.3f, 0.2f).Turn("hips", 20, 50)
        );

        Assert.All(new BakedMotion(skeleton, lunge).Poses, posture =>
        {
            Assert.InRange(Vector3.Distance(At(posture, "foot_l"), skeleton.PositionOf("foot_l")), 0, 0.001f);
            Assert.True(At(posture, "shin_l").Z > (At(posture, "thigh_l").Z + At(posture, "foot_l").Z) / 2);
        });
    }

    [Fact]
    public void A_foot_on_the_ground_does_not_slide_under_a_running_figure()
    {
        const float distance = 2.4f;
        var places = ((float[])[0, 0.08f, 0.16f, 0.24f]).Select(phase =>
            At(
                new SolvedPose(
                    skeleton,
                    Pose.Rest.Move("hips", 0, -0.12f, 0).Stride("foot_r", phase, distance, 0.25f, 0.3f)
                ),
                "foot_r"
            )
            + Vector3.UnitZ * distance * phase
        );

        Assert.All(places, place => Assert.InRange(Vector3.Distance(place, places.First()), 0, 0.001f));
    }

    [Fact]
    public void The_second_hand_keeps_its_grip_on_a_weapon_held_out_of_reach()
    {
        var posture = new SolvedPose(
            skeleton,
            Pose.Rest.PlaceHand("hand_r", 0.7f, -0.2f, 0.6f).Aim("hand_r", -30, 40).GripTool("hand_l", -0.15f)
        );

        Assert.InRange(Vector3.Distance(At(posture, "weapon_l"), AlongWeapon(posture, -0.15f)), 0, 0.02f);
    }

    [Fact]
    public void A_weapon_aimed_into_the_ground_rests_on_it() =>
        Assert.InRange(AlongWeapon(new SolvedPose(skeleton, Pose.Rest.Aim("hand_r", 70)), 1.5f).Y, -0.02f, 0.02f);

    [Fact]
    public void A_heel_kicked_back_pushes_the_cape_aside()
    {
        var kick = new Motion("kick", Pose.Rest).Keyframe(0.2f, Pose.Rest.PlaceFoot("foot_r", 0, 0.35f, -0.5f));

        Assert.All(new BakedMotion(skeleton, kick).Poses, posture =>
        {
            var heel = Vector3.Transform(
                At(posture, "foot_r") - At(posture, "cape"),
                Quaternion.Conjugate(posture.Rotations[skeleton["cape"]])
            );
            Assert.True(heel.Z > 0.05f);
        });
    }

    [Fact]
    public void A_pose_that_names_an_unknown_bone_is_refused() =>
        Assert.Throws<ArgumentException>(() =>
            new BakedMotion(skeleton, new Motion("nod", Pose.Rest).Keyframe(1, Pose.Rest.Turn("haed", 10)))
        );

    private Vector3 At(SolvedPose posture, string bone) => posture.Positions[skeleton[bone]];

    private Vector3 AlongWeapon(SolvedPose posture, float metres) =>
        At(posture, "weapon") + Vector3.Transform(Vector3.UnitZ * metres, posture.Rotations[skeleton["weapon"]]);
}
