/*
 * Sets up the lich, a hovering undead caster: colours, skeleton, poses, attacks and motions.
 * LichBones feeds the base constructor, and its joint names are what the poses and the mesh refer
 * to. Idle and gait poses add Flicker for the staff flame, and the attack motions swell that flame
 * through the same joint. Attacks lists what hits, with GraveFire as an extra effect for the large
 * area attack, and AttackMotions lists the movements in the same order. GraveFire formats its
 * numbers with Invariant, because a decimal comma from the local culture would corrupt the markup.
 */
using static System.FormattableString;

namespace Orvane.Art.Monsters;

internal sealed partial class Lich() : Undead("lich", LichBones(), shadowRadius: 0.9f)
{
    private static readonly Paint Robe = 0x3E2470;
    private static readonly Paint Night = 0x221A40;
    private static readonly Paint Lining = 0x841E40;
    /// <summary>
    /// Shared by mesh parts that need other strengths of glow; they take a changed copy through
    /// "with".
    /// </summary>
    private static readonly Paint Flame = Paint.Glowing(rgb: 0x22D85A, glow: 0.45f);

    /// <summary>
    /// Shows flames only along the edge of the area that an attack hits. In the middle, they would hide the players.
    /// </summary>
    private static readonly EffectLayer GraveFire = (zone, tint, _) =>
        string.Concat(
            zone.Discs.Select(disc =>
                Invariant(
                    $"""
                    <object position="{disc.X:0.##} 0.3 {disc.Z:0.##}">
                      <particles look="flame" shape="ring" radius="{disc.Radius * 0.95f:0.##}" direction="0 1 0"
                          burst="{disc.Radius * 7:0}"
                                 speed="1.5 3.5" size="0.6 1" growth="0.5" lifetime="0.4 0.7" colour="{tint.Light}"
                                 endColour="{tint.Deep}"
                                 cover="0.7" />
                    </object>
                    """
                )
            )
        );

    protected override float GaitSeconds => 1.4f;

    /// <summary>
    /// No footsteps, since the lich glides: GaitPose never plants a foot.
    /// </summary>
    protected override int FootstepsPerCycle => 0;

    protected override float Heaviness => 1.3f;

    protected override float StoopDegrees => 4;

    /// <summary>
    /// The staff is modelled along z, so a pitch of -86 on the right hand sets it almost upright.
    /// </summary>
    protected override Pose RestingHands =>
        Pose
            .Rest.RightHand(0.45f, -0.4f, 0.45f, pitch: -86, yaw: 0, roll: -4)
            .LeftHand(-0.45f, -0.42f, 0.45f, pitch: -50, yaw: -10, roll: 60);

    /// <summary>
    /// Raises the base crouch a little to keep the lich hovering, and sets the staff hand to -65,
    /// which leans the staff 25 degrees from upright. Summon uses this version.
    /// </summary>
    protected override Pose Crouch => base.Crouch.Aim("hand_r", pitch: -65).RaisedBy(0.14f);

    /// <summary>
    /// The lich's own boasts follow the inherited ones, so those keep their numbers. Add new ones
    /// at the end for the same reason.
    /// </summary>
    protected override (Pose Pose, CameraAngle Camera)[] NumberedBoasts =>
        [.. base.NumberedBoasts, RaisingRightHand, ReachingForwards, Praying, Floating];

    /// <summary>
    /// A negative DegreesFromAbove puts the camera below the lich, which makes the raised figure
    /// loom.
    /// </summary>
    private (Pose Pose, CameraAngle Camera) RaisingRightHand =>
        (
            BendBody(bow: -16, twist: -6)
                .Turn("head", pitch: -8, yaw: -16)
                .RightHand(0.3f, 0.95f, 0.1f, pitch: -88)
                .LeftHand(-0.75f, -0.35f, 0.35f, pitch: -40, yaw: -50)
                .OpenJaw(30)
                .RaisedBy(0.3f),
            new(FromDegrees: -34, ToDegrees: -6, DegreesFromAbove: -12, VisibleShare: 0.84f)
        );

    private (Pose Pose, CameraAngle Camera) ReachingForwards =>
        (
            BendBody(bow: 20, twist: -20, sink: 0.1f, forward: 0.1f)
                .Turn("head", pitch: -14, yaw: 34, roll: 10)
                .RightHand(0.6f, -0.2f, -0.1f, pitch: -96, yaw: 0, roll: -8)
                .LeftHand(-0.3f, -0.16f, 0.88f, pitch: -70, yaw: 0, roll: 70)
                .OpenJaw(16),
            new(FromDegrees: 40, ToDegrees: 18, DegreesFromAbove: 0)
        );

    private (Pose Pose, CameraAngle Camera) Praying =>
        (
            BendBody(bow: 10, twist: 0)
                .Turn("head", pitch: 10)
                .RightHand(0.1f, -0.25f, 0.5f, pitch: -88)
                .LeftHand(-0.1f, -0.2f, 0.55f, pitch: -88)
                .RaisedBy(0.35f),
            new(FromDegrees: 14, ToDegrees: -16, DegreesFromAbove: -8)
        );

    private (Pose Pose, CameraAngle Camera) Floating =>
        (
            BendBody(bow: -12, twist: 0)
                .Turn("head", pitch: 8)
                .BothHands(0.85f, -0.12f, 0.3f, pitch: -96, yaw: 20)
                .OpenJaw(34)
                .RaisedBy(0.6f),
            new(FromDegrees: -22, ToDegrees: 16, DegreesFromAbove: -14)
        );

    protected override Pose Thrown =>
        BendBody(bow: -34, twist: 0)
            .Turn("root", pitch: -18)
            .BothHands(0.8f, 0.2f, 0.2f, pitch: -110, yaw: 30)
            .OpenJaw(30);

    /// <summary>
    /// Collapses the lich into its robe: the hips sink by 1.12, and robe_1 is squashed to 18 % of
    /// its height and widened by 30 %, so the skirt spreads like a heap of cloth. The flame shrinks
    /// to 0.01 and not to 0, as a zero scale would leave its joint without an invertible transform.
    /// </summary>
    protected override Pose Dead =>
        BendBody(bow: 0, twist: 0, sink: 0)
            .Move("hips", 0, -1.12f, 0)
            .Scale("robe_1", 1.3f, 0.18f, 1.3f)
            .Move("chest", 0, -0.2f, 0)
            .Turn("chest", pitch: 68, yaw: 0, roll: 8)
            .Turn("head", pitch: -30, yaw: 35, roll: 20)
            .RightHand(0.75f, -0.36f, 0.4f, pitch: 0, yaw: 20)
            .LeftHand(-0.7f, -0.36f, 0.5f, pitch: -60)
            .OpenJaw(26)
            .ScaleEvenly("flame", size: 0.01f);

    /// <summary>
    /// Measured along the staff from the hand. Read as metres, 0.5 to 1.5 covers the upper shaft
    /// and most of the prongs, which end at 166 cm.
    /// </summary>
    protected override WeaponTrail[] Trails => [new("weapon", From: 0.5f, To: 1.5f, Colour: "#54F08A")];

    /// <summary>
    /// Stands in the same order as AttackMotions: Point and Fling shoot, Sweep sends the wave,
    /// Summon sets off the area attack and Grab goes with ThrowDown. The area joins a circle to a
    /// cone of equal near and far width, which makes a straight lane. GraveFire draws one ring per
    /// disc: a radius of 3.4 gives a ring of 3.23 and a burst of 24 particles, and because the
    /// burst grows with the radius, large rings are as dense as small ones.
    /// </summary>
    protected override Attack[] Attacks =>
        [
            Attack.Shoot("shot_grave"),
            Attack.Shoot("shot_grave"),
            Attack.Shoot("shot_grave_wave"),
            new(
                Zone.Around(3.4f).With(Zone.Cone(firstCentre: 4.6f, reach: 9.2f, nearWidth: 3.6f, farWidth: 3.6f)),
                Reaction: HitReaction.Launch,
                EffectLayers.Rune,
                GraveFire
            )
            {
                Tint = Tint.Poison,
                HasWarning = true,
                CameraShakeDegrees = 1,
            },
            ThrowDown(1.4f),
        ];

    /// <summary>
    /// The whole body bobs by 0.07 with the breath, while the flame flickers five times as fast.
    /// </summary>
    protected override Pose BreathingPose(float phase) =>
        base.BreathingPose(phase).RaisedBy(0.07f * Curves.Wave(phase)) + Flicker(phase * 5);

    /// <summary>
    /// Glides without any Stride call, so nothing here depends on the distance covered. The tilt
    /// runs ahead of the twist by 0.2 of a cycle and the bobbing lags by as much, which keeps the
    /// movement from looking stiff.
    /// </summary>
    protected override Pose GaitPose(float phase, float distance) =>
        Flicker(phase * 3)
        + BendBody(
                bow: 14 + 2 * Curves.Wave(phase),
                twist: 8 * Curves.Wave(phase),
                sink: 0,
                forward: 0,
                tilt: 4 * Curves.Wave(phase + 0.2f)
            )
            .RightHand(0.45f, -0.5f, 0.3f, pitch: -66)
            .LeftHand(-0.55f, -0.6f, -0.35f, pitch: 20)
            .RaisedBy(0.06f * Curves.Wave(phase - 0.2f));

    protected override Motion[] AttackMotions() =>
        [Point(), Fling(), Sweep("skill", durationFactor: 1.5f).ShowEffect(0.2f, "fx_cast_dark"), Summon(), Grab()];

    /// <summary>
    /// Recoils, screams, collapses. The scream pose is used for the keyframe at 0.5, for the shake
    /// and for the first mix, so each stage starts where the last one ended. The dust appears at
    /// 1.45, exactly when the body reaches Dead. Mixing 6 % of Stance back in at 1.58 makes a small
    /// bounce, and the equal keyframes at 1.75 and 2 hold the corpse still at the end.
    /// </summary>
    protected override Motion Die()
    {
        var agony = Roar.RaisedBy(0.35f);
        return ShakeHead(
                new Motion("die", Stance).Keyframe(0.1f, Recoiling, Ease.Out).Keyframe(0.5f, agony),
                agony,
                seconds: 0.5f
            )
            .Keyframe(1.3f, Pose.Mix(agony, Dead, share: 0.45f).Scale("robe_1", 1.2f, 0.45f, 1.2f), Ease.In)
            .Keyframe(1.45f, Dead, Ease.Linear)
            .ShowEffect(1.45f, "fx_dust")
            .Keyframe(1.58f, Pose.Mix(Dead, Stance, share: 0.06f), Ease.Out)
            .Keyframe(1.75f, Dead, Ease.In)
            .Keyframe(2, Dead);
    }

    /// <summary>
    /// Static, because it runs as an argument of the base constructor. The leg joints stop at
    /// height 55 and carry no mesh, as the skirt hides that region. The flame joint shares x and y
    /// with the last arm point and lies 132 in front of it, at the end of the staff; if the hand
    /// moves, move it too. Three robe points span robe_1 and robe_2, and four cape points span
    /// cape_1 to cape_3. The cape is less stiff than the robe, so it trails more.
    /// </summary>
    private static Skeleton LichBones() =>
        new BipedBuild(
            Chest: new(0, 172, 0),
            Head: new(0, 224, 5),
            Jaw: new(0, 11, 0),
            Arm: [new(33, 210, 0), new(42, 174, -3), new(48, 138, 1), new(49, 129, 2)],
            Leg: [new(12, 145, 0), new(14, 100, 4), new(14, 55, 0)],
            NamePlateHeight: 310
        )
            .CreateSkeleton()
            .AddJoint("flame", "weapon", new(49, 129, 134))
            .AddDanglingBones(
                "robe",
                parent: "hips",
                stiffness: 70,
                weight: 0.2f,
                new(0, 140, 0),
                new(0, 90, -2),
                new(0, 30, -8)
            )
            .AddDanglingBones(
                "cape",
                parent: "chest",
                stiffness: 26,
                weight: 0.5f,
                new(0, 214, -22),
                new(0, 160, -36),
                new(0, 105, -46),
                new(0, 48, -54)
            );

    /// <summary>
    /// Stretches the flame along its length by up to a fifth and sways it by up to 10 degrees. The
    /// shift of 0.3 keeps the longest and the most tilted moments apart.
    /// </summary>
    private static Pose Flicker(float phase) =>
        Pose.Rest.Scale("flame", 1, 1, 1 + 0.2f * Curves.Wave(phase)).Turn("flame", 10 * Curves.Wave(phase + 0.3f));

    /// <summary>
    /// Thrusts the staff forwards. The flame swells to 1.8 and then 2 until the thrust at 0.64,
    /// within the hit window, and drops to 0.5 afterwards as if the shot had used it up. Returning
    /// to Stance restores its size.
    /// </summary>
    private Motion Point() =>
        new Motion("attack", Stance)
            .Keyframe(
                0.5f,
                BendBody(bow: -16, twist: 45, sink: 0, forward: -0.2f)
                    .RightHand(0.5f, 0.4f, -0.2f, pitch: -125)
                    .LeftHand(-0.1f, 0, 0.8f, pitch: -90)
                    .ScaleEvenly("flame", size: 1.8f)
                    .RaisedBy(0.15f)
            )
            .Keyframe(
                0.64f,
                BendBody(bow: 20, twist: -30, sink: 0.1f, forward: 0.3f)
                    .RightHand(0.05f, -0.1f, 0.97f, pitch: -18)
                    .LeftHand(-0.6f, -0.4f, -0.4f, pitch: 10)
                    .ScaleEvenly("flame", size: 2)
                    .OpenJaw(26),
                Ease.In
            )
            .Keyframe(
                0.88f,
                BendBody(bow: 22, twist: -36, sink: 0.12f, forward: 0.24f)
                    .RightHand(0.05f, -0.15f, 0.9f, pitch: -26)
                    .LeftHand(-0.6f, -0.4f, -0.5f, pitch: 20)
                    .ScaleEvenly("flame", size: 0.5f),
                Ease.Out
            )
            .Keyframe(1.35f, Stance)
            .HitWindow(from: 0.62f, to: 0.72f);

    /// <summary>
    /// Throws with the free left hand, so the body twists the opposite way to Point: from -50 to
    /// 36. The window from 0.58 to 0.68 encloses the throw at 0.6.
    /// </summary>
    private Motion Fling() =>
        new Motion("attack_1", Stance)
            .Keyframe(
                0.45f,
                BendBody(bow: -14, twist: -50, sink: 0, forward: -0.2f)
                    .LeftHand(-0.55f, 0.6f, -0.35f, pitch: -160)
                    .RaisedBy(0.12f)
            )
            .Keyframe(
                0.6f,
                BendBody(bow: 18, twist: 36, sink: 0.1f, forward: 0.3f)
                    .LeftHand(0.05f, 0.05f, 0.98f, pitch: -90, yaw: 0, roll: 80)
                    .RightHand(0.7f, -0.4f, 0, pitch: -95, yaw: 0, roll: -20)
                    .OpenJaw(26),
                Ease.In
            )
            .Keyframe(
                0.85f,
                BendBody(bow: 22, twist: 44, sink: 0.12f, forward: 0.26f)
                    .LeftHand(0.2f, -0.2f, 0.92f, pitch: -70, yaw: 0, roll: 80)
                    .RightHand(0.7f, -0.4f, -0.1f, pitch: -100, yaw: 0, roll: -24),
                Ease.Out
            )
            .Keyframe(1.3f, Stance)
            .HitWindow(from: 0.58f, to: 0.68f);

    private Motion Summon()
    {
        // Shared by the keyframe at 0.85 and the shake, which lasts 0.4 and so ends at 1.25,
        // leaving 0.21 for the plunge to 1.46.
        var aloft = BendBody(bow: -22, twist: 0, sink: 0)
            .Turn("head", pitch: -12)
            .BothHands(0.45f, 0.85f, 0.15f, pitch: -92)
            .OpenJaw(30)
            .ScaleEvenly("flame", size: 2.4f)
            .RaisedBy(0.8f);
        // Says nothing about the flame. The keyframe at 1.46 adds size 2.4, so the flame stays
        // large during the plunge and shrinks only after the blow, on the way to 1.85.
        var struck = BendBody(bow: 28, twist: 0, sink: 0.22f, forward: 0.15f)
            .RightHand(0, -0.3f, 0.75f, pitch: -84)
            .LeftHand(-0.85f, -0.2f, 0, pitch: -40, yaw: -60)
            .OpenJaw(30);
        // The strike pose and the nova effect share the time 1.46, and the hit window opens at
        // 1.45. Shift all three together, or the damage will no longer match what is seen.
        return ShakeHead(
                new Motion("skill_1", Stance)
                    .Keyframe(0.3f, Crouch)
                    .ShowEffect(0.3f, "fx_cast_dark")
                    .Keyframe(0.85f, aloft),
                aloft,
                seconds: 0.4f
            )
            .Keyframe(1.46f, struck.ScaleEvenly("flame", size: 2.4f), Ease.In)
            .ShowEffect(1.46f, "fx_lich_nova")
            .Keyframe(1.85f, struck + Pose.Rest.Turn("chest", pitch: 6), Ease.Out)
            .Keyframe(2.4f, Stance)
            .HitWindow(from: 1.45f, to: 1.6f);
    }
}
