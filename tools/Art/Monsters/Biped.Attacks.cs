/*
 * Builds attack motions for two-legged monsters as timed sequences of poses. A finished motion
 * starts from Stance, gets keyframes made from BendBody, Lunge or Leap with hands and jaw placed
 * on top, goes back to Stance, and names the time span in which it hits or holds a victim. Where a
 * method takes durationFactor, it multiplies keyframes, effects and hit windows alike, so these
 * stay aligned at any speed; Grab uses fixed times. Stamp gets its keyframes from AddStamp, which
 * can extend any motion but leaves the ending to its caller.
 */
namespace Orvane.Art.Monsters;

internal abstract partial class Biped
{
    /// <summary>
    /// The twist runs from 42 degrees at the top of the wind-up to -28 at the blow, and the hand
    /// drops from 0.8 to -0.3 arm lengths in the same 0.14. The hit window opens just before the
    /// key at 0.46 and closes after the blow at 0.52, so it must move along with those keys. With
    /// durationFactor 2, the blow lands at 1.04 and Stance is reached at 2.1.
    /// </summary>
    protected Motion Chop(string clip, float durationFactor) =>
        new Motion(clip, Stance)
            .Keyframe(
                0.16f * durationFactor,
                BendBody(bow: -8, twist: 28, sink: 0.08f, forward: -0.08f)
                    .RightHand(0.5f, 0.25f, 0.4f, pitch: -100, yaw: 10)
            )
            .Keyframe(
                0.38f * durationFactor,
                BendBody(bow: -24, twist: 42, sink: 0.05f, forward: -0.16f, tilt: 8)
                    .RightHand(0.35f, 0.8f, -0.2f, pitch: -190, yaw: 10)
                    .OpenJaw(12)
            )
            .Keyframe(
                0.46f * durationFactor,
                Lunge(bow: 4, twist: 5, sink: 0.16f).RightHand(0.2f, 0.65f, 0.7f, pitch: -85).OpenJaw(24),
                Ease.In
            )
            .Keyframe(
                0.52f * durationFactor,
                Lunge(bow: 26, twist: -28).RightHand(-0.05f, -0.3f, 0.92f, pitch: 8, yaw: -8).OpenJaw(24),
                Ease.Linear
            )
            .Keyframe(
                0.68f * durationFactor,
                Lunge(bow: 32, twist: -36, sink: 0.3f).RightHand(-0.15f, -0.5f, 0.75f, pitch: 20, yaw: -14).OpenJaw(10),
                Ease.Out
            )
            .Keyframe(1.05f * durationFactor, Stance)
            .HitWindow(0.45f * durationFactor, 0.58f * durationFactor);

    /// <summary>
    /// The right hand crosses from x 0.8 at 0.45 to -0.05 at 0.51 and -0.7 at 0.7. The hit window
    /// covers the crossing but closes at 0.6, so the end of the follow-through does no harm.
    /// </summary>
    protected Motion Sweep(string clip, float durationFactor) =>
        new Motion(clip, Stance)
            .Keyframe(
                0.36f * durationFactor,
                BendBody(bow: -4, twist: 68, sink: 0.2f, forward: -0.14f)
                    .RightHand(0.75f, 0.05f, -0.5f, pitch: -25, yaw: 150, roll: 80)
                    .OpenJaw(10)
            )
            .Keyframe(
                0.45f * durationFactor,
                Lunge(bow: 8, twist: 15, sink: 0.2f)
                    .RightHand(0.8f, -0.15f, 0.55f, pitch: -5, yaw: 65, roll: 85)
                    .OpenJaw(22),
                Ease.In
            )
            .Keyframe(
                0.51f * durationFactor,
                Lunge(bow: 14, twist: -30).RightHand(-0.05f, -0.2f, 0.97f, pitch: 3, yaw: -15, roll: 85).OpenJaw(22),
                Ease.Linear
            )
            .Keyframe(
                0.7f * durationFactor,
                Lunge(bow: 16, twist: -62)
                    .RightHand(-0.7f, -0.22f, 0.5f, pitch: 5, yaw: -100, roll: 85)
                    .LeftHand(-0.5f, -0.5f, -0.4f, pitch: 10, yaw: -70),
                Ease.Out
            )
            .Keyframe(1.08f * durationFactor, Stance)
            .HitWindow(0.43f * durationFactor, 0.6f * durationFactor);

    /// <summary>
    /// Only the key at 0.66 is raised off the ground; those at 0.42 and 0.8 have both feet at
    /// height 0, so the jump lies between them. The height is not scaled by durationFactor: a
    /// slower smash jumps just as high.
    /// </summary>
    protected Motion LeapingSmash(string clip, float durationFactor, float height, string effect)
    {
        // Serves both the impact at 0.86 and the recovery at 1.1, which adds 4 degrees of chest
        // pitch so that the body still moves a little while the weapon is down.
        var landed = BendBody(bow: 40, twist: -10, sink: 0.42f, forward: 0.12f)
            .RightHand(-0.1f, -0.45f, 0.85f, pitch: 10)
            .LeftHand(-0.6f, -0.3f, -0.3f, pitch: 0, yaw: -40)
            .OpenJaw(20);
        // The hit window opens at 0.8, while the arms are still coming down, and the effect starts
        // 0.02 before the landing pose. If the landing is moved, both have to follow.
        return new Motion(clip, Stance)
            .Keyframe(0.34f * durationFactor, Crouch.BothHands(0.4f, -0.6f, -0.45f, pitch: 0, yaw: 40))
            .Keyframe(
                0.42f * durationFactor,
                BendBody(bow: 0, twist: 0, sink: 0).BothHands(0.4f, 0.1f, 0.7f, pitch: -90),
                Ease.In
            )
            .Keyframe(
                0.66f * durationFactor,
                Leap(-30, height).BothHands(0.2f, 0.85f, -0.2f, pitch: -195).OpenJaw(28),
                Ease.Out
            )
            .Keyframe(
                0.8f * durationFactor,
                BendBody(bow: 12, twist: 0).BothHands(0.1f, 0.5f, 0.8f, pitch: -75).OpenJaw(28),
                Ease.In
            )
            .Keyframe(0.86f * durationFactor, landed, Ease.Linear)
            .ShowEffect(0.84f * durationFactor, effect)
            .Keyframe(1.1f * durationFactor, landed + Pose.Rest.Turn("chest", pitch: 4), Ease.Out)
            .Keyframe(1.5f * durationFactor, Stance)
            .HitWindow(0.8f * durationFactor, 0.94f * durationFactor);
    }

    /// <summary>
    /// HoldVictim starts at the key where the left hand reaches out, 0.3, and ends at the key of
    /// the downward hurl, 1.1. These numbers repeat the key times, so change them together.
    /// </summary>
    protected Motion Grab()
    {
        // Side 1 gives a twist of 20 degrees and a hand x of -0.03; side -1 gives 0 degrees and
        // -0.27. Playing one after the other is what shakes the victim.
        Pose Shown(float side) =>
            BendBody(-10, 10 + side * 10)
                .Turn("head", pitch: -18, yaw: -20)
                .LeftHand(-0.15f + side * 0.12f, 0.3f, 0.75f, pitch: -120)
                .OpenJaw(26);
        return new Motion("grab", Stance)
            .Keyframe(
                0.16f,
                BendBody(bow: 4, twist: -25, sink: 0.16f, forward: -0.08f).LeftHand(-0.6f, -0.3f, 0, pitch: -50)
            )
            .Keyframe(0.3f, Lunge(bow: 28, twist: 40).LeftHand(0.1f, -0.35f, 0.92f, pitch: -70).OpenJaw(14), Ease.In)
            .Keyframe(0.6f, Shown(1))
            .Keyframe(0.74f, Shown(-1))
            .Keyframe(
                0.94f,
                BendBody(bow: -22, twist: -30, sink: 0.08f, forward: -0.12f)
                    .LeftHand(-0.35f, 0.88f, 0.1f, pitch: -170)
                    .OpenJaw(12)
            )
            .Keyframe(1.1f, Lunge(bow: 30, twist: 36).LeftHand(0.05f, -0.4f, 0.9f, pitch: -60).OpenJaw(28), Ease.In)
            .Keyframe(1.35f, Lunge(bow: 34, twist: 44, sink: 0.3f).LeftHand(0.2f, -0.55f, 0.7f, pitch: -40), Ease.Out)
            .Keyframe(1.85f, Stance)
            .HoldVictim(from: 0.3f, to: 1.1f);
    }

    protected Motion Whirl(string clip, float durationFactor)
    {
        // Coils to the right because the spin goes to the left, with negative yaw.
        var wound = BendBody(bow: 10, twist: 65, sink: 0.3f)
            .RightHand(0.6f, -0.2f, -0.6f, pitch: -10, yaw: 150, roll: 80);
        // Two keys share this pose and differ only in root yaw, so the limbs stay still in
        // relation to the body while it spins.
        var flung = Leap(bow: -6, height: 0.18f)
            .RightHand(0.97f, -0.15f, 0.1f, pitch: 0, yaw: 85, roll: 85)
            .LeftHand(-0.9f, -0.1f, 0, pitch: 0, yaw: -85)
            .OpenJaw(24);
        // The twist of -50 carries on in the direction of the spin, so the body overshoots before
        // it straightens.
        var spent = BendBody(bow: 20, twist: -50, sink: 0.32f)
            .RightHand(-0.5f, -0.3f, 0.7f, pitch: 5, yaw: -70, roll: 85);
        // Root yaw is a running total and does not wrap: -70, -640, then -720, which is two full
        // turns and faces the same way as 0. The last three keys all keep -720, Stance included;
        // with 0 there, the root would have two turns to undo during the recovery.
        return new Motion(clip, Stance)
            .Keyframe(0.5f * durationFactor, wound)
            .Keyframe(0.62f * durationFactor, flung.Turn("root", pitch: 0, yaw: -70), Ease.In)
            .Keyframe(1.1f * durationFactor, flung.Turn("root", pitch: 0, yaw: -640), Ease.Linear)
            .Keyframe(
                1.2f * durationFactor,
                BendBody(bow: 8, twist: -20)
                    .RightHand(0.6f, -0.2f, 0.7f, pitch: 0, yaw: 30, roll: 85)
                    .Turn("root", pitch: 0, yaw: -720),
                Ease.Linear
            )
            .ShowEffect(1.2f * durationFactor, "fx_dust")
            .Keyframe(1.36f * durationFactor, spent.Turn("root", pitch: 0, yaw: -720), Ease.Out)
            .Keyframe(1.75f * durationFactor, Stance.Turn("root", pitch: 0, yaw: -720))
            .HitWindow(0.58f * durationFactor, 1.24f * durationFactor);
    }

    protected Motion Stamp(string clip, float durationFactor) =>
        AddStamp(new Motion(clip, Stance), durationFactor)
            .Keyframe(1.3f * durationFactor, Stance)
            .HitWindow(0.66f * durationFactor, 0.78f * durationFactor);

    /// <summary>
    /// Times count from the start of the motion, not from its last key, and run from 0.18 to 0.9
    /// times durationFactor. The caller must add the final pose and the hit window, with its own
    /// next key after 0.9.
    /// </summary>
    protected Motion AddStamp(Motion motion, float durationFactor)
    {
        // The negative tilt leans the body to the right, over the leg that stays on the ground,
        // while the left foot rises by 0.7 leg lengths.
        var heaved = BendBody(bow: -18, twist: 10, sink: 0.04f, forward: -0.12f, tilt: -12)
            .BothHands(0.75f, 0.25f, 0.2f, pitch: -100, yaw: 40)
            .OpenJaw(14)
            .PlaceFoot("foot_l", -0.25f * LegLength, 0.7f * LegLength, 0.45f * LegLength)
            .Aim("foot_l", pitch: -15, yaw: -20);
        // The foot keeps its forward offset of 0.45 and drops to height 0, so it comes down almost
        // vertically. Its aim stays as BendBody sets it, with pitch 0, so it lands flat.
        var stamped = BendBody(bow: 24, twist: 0, sink: 0.34f, forward: 0.12f, tilt: 5)
            .BothHands(0.6f, -0.6f, 0.15f, pitch: -20, yaw: 40)
            .OpenJaw(28)
            .PlaceFoot("foot_l", -0.2f * LegLength, 0, 0.45f * LegLength);
        return motion
            .Keyframe(0.18f * durationFactor, BendBody(bow: 8, twist: 12, sink: 0.2f, forward: -0.08f))
            .Keyframe(0.55f * durationFactor, heaved)
            .Keyframe(0.67f * durationFactor, stamped, Ease.In)
            .ShowEffect(0.67f * durationFactor, "fx_slam")
            .Keyframe(0.9f * durationFactor, stamped + Pose.Rest.Turn("chest", pitch: 6), Ease.Out);
    }
}
