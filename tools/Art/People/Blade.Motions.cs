/*
 * Defines how the mage moves: a set of shared poses, then two methods that string them into named
 * motions for attacks and for everything else. Most poses grow out of Stance, so a change there
 * shifts nearly all of the fighting motions. Poses that use the blade of light start from
 * LightBladeDrawn, the only one that enlarges the "light" bone; in the others the blade stays at
 * its small size. The static poses initialise from top to bottom, so a pose must stand below those
 * it is built from.
 */
namespace Orvane.Art.People;

internal sealed partial class Blade
{
    /// <summary>
    /// The root of the fighting poses. Chains start from this one shared object again and again,
    /// which works only as long as pose methods return a new pose and leave their receiver
    /// unchanged.
    /// </summary>
    private static readonly Pose Stance = PersonPoses
        .FightingStance.BendTrunk(bow: 4, twist: 24, sink: 0.07f)
        .RightHand(0.55f, -0.42f, 0.55f, pitch: -74, yaw: 35)
        .LeftHand(-0.3f, -0.45f, 0.55f, pitch: -50, yaw: -20);
    /// <summary>
    /// Starts from Pose.Rest and sets just the right hand, so that With can lay it over another
    /// pose, as MenuStance does, without carrying a trunk or foot position along.
    /// </summary>
    private static readonly Pose StaffUpright = Pose.Rest.RightHand(0.55f, -0.42f, 0.42f, pitch: -87, yaw: 60);

    /// <summary>
    /// The weapon is moved after With has placed the right hand, so the shift of -0.2 applies on
    /// top of the upright grip. This pose is both the "ui" loop and the start of "ui_action"; using
    /// one pose for both lets the gesture begin where the loop stands.
    /// </summary>
    private static readonly Pose MenuStance = PersonPoses
        .StandingUpright.PlaceFoot("foot_r", 0.01f, 0, 0.06f)
        .BendTrunk(bow: -3, twist: -6, sink: 0.018f, forward: 0, lean: -4)
        .With(StaffUpright)
        .Move("weapon", 0, 0, -0.2f)
        .LeftHandOnHip();

    /// <summary>
    /// Scaling by LightGrowth cancels the 1 / LightGrowth at which AddWeapon models the blade, so
    /// it appears at its modelled length of 1.4. The shift of 0.66 slides the staff through the
    /// hand: its shaft starts at -0.85, so the hand ends up about 0.19 from the lower end and the
    /// reach grows by the same 0.66.
    /// </summary>
    private static readonly Pose LightBladeDrawn = Stance
        .Move("weapon", 0, 0, 0.66f)
        .Scale("light", LightGrowth, LightGrowth, LightGrowth)
        .LeftHand(-0.75f, -0.35f, -0.1f, pitch: -30, yaw: -60);

    private static readonly Pose StaffRaised = Stance
        .BendTrunk(bow: -14, twist: -8, sink: 0.05f)
        .TurnHead(-16)
        .RightHand(0.5f, 0.75f, 0.35f, pitch: -90)
        .LeftHand(-0.8f, -0.2f, 0.1f, pitch: -40, yaw: -70)
        .Move("weapon", 0, 0, 0.3f);

    private static readonly Pose GatheringPower = Stance
        .BendTrunk(bow: 22, twist: 10, sink: 0.18f, forward: -0.04f)
        .TurnHead(22)
        .RightHand(-0.05f, -0.35f, 0.7f, pitch: -80)
        .LeftHand(0.2f, -0.3f, 0.55f, pitch: -60, yaw: 40)
        .CloseEyes();

    private static readonly Pose StaffPlanted = Stance
        .Lunge(bow: 26, twist: 0, depth: 0.26f)
        .RightHand(0.1f, -0.2f, 0.85f, pitch: -88)
        .LeftHand(-0.8f, -0.3f, -0.2f, pitch: 0, yaw: -80);

    /// <summary>
    /// The weapon shift of 0.5 pushes the staff forward through the hand for reach. The "light"
    /// bone is not scaled here, so this is a thrust of the bare staff.
    /// </summary>
    private static readonly Pose StaffPointed = Stance
        .Lunge(bow: 14, twist: -38)
        .RightHand(0.05f, -0.05f, 0.96f, pitch: -14)
        .LeftHand(-0.6f, -0.4f, -0.5f, pitch: 0, yaw: -90)
        .Move("weapon", 0, 0, 0.5f);

    /// <summary>
    /// Calls made on this object, such as WeaponAttack, PowerBurst or Dash, pass no starting pose,
    /// because it already holds Stance. Breathing and Gesture are static and must be handed their
    /// poses explicitly.
    /// </summary>
    protected override PersonMotions Motions { get; } =
        new(Stance, Pose.Rest.RightHand(0.55f, -0.5f, 0.25f, pitch: -52, yaw: 6)) { HeelLift = 0.2f };

    /// <summary>
    /// Yields three weapon attacks and then eleven skills. The order matches the entries of Attacks
    /// and Strikes, so a motion added or moved here needs the same change there.
    /// </summary>
    protected override IEnumerable<Motion> AttackMotions()
    {
        // The two ends of the first swing. With the contact pose between them, the yaw runs from
        // 130 through 5 to -105 while the trunk twists from 62 through 0 to -55, so body and blade
        // turn the same way.
        var (right, left) = (
            LightBladeDrawn
                .BendTrunk(bow: 2, twist: 62, sink: 0.11f, forward: -0.04f)
                .SwingRight(pitch: -24, yaw: 130, roll: -90),
            LightBladeDrawn.Lunge(bow: 14, twist: -55, depth: 0.16f).SwingRight(pitch: 4, yaw: -105, roll: -90)
        );
        // Puts the left hand forward as the striking hand and draws the staff back. "skill"
        // releases into it directly; "skill_6" restates the lunge and the left hand to strike low,
        // and keeps the right arm from here.
        var palm = Stance
            .Lunge(bow: 12, twist: 52, depth: 0.18f)
            .LeftHand(0.1f, 0.05f, 0.97f, pitch: -85)
            .RightHand(0.5f, -0.4f, -0.3f, pitch: -60, yaw: 150);
        // Holds no spin of its own, because its users differ: "skill_5" gets its turn from
        // WhirlAttack, "skill_8" does not turn, and "skill_9" adds Spun itself.
        var wide = Stance
            .BendTrunk(bow: -16, twist: 0, sink: 0.02f)
            .TurnHead(-14)
            .BothHands(0.92f, 0.25f, 0.1f, pitch: -80, yaw: 80);
        // The first attacks chain: "attack" ends at yaw -105 and "attack_1" winds up at -110, then
        // swings back to 120 with the roll flipped from -90 to 90, so that the blade is turned
        // over for the return cut. In "skill_9" the top and the landing both carry Spun(-360); a
        // landing left at 0 would undo the turn on the way down.
        return
        [
            Motions.WeaponAttack(
                "attack",
                windUpSeconds: 0.14f,
                windUp: right,
                contact: LightBladeDrawn
                    .Lunge(bow: 12, twist: 0, depth: 0.16f)
                    .SwingRight(pitch: -4, yaw: 5, roll: -90),
                followThrough: left,
                recoverySeconds: 0.28f
            ),
            Motions.WeaponAttack(
                "attack_1",
                windUpSeconds: 0.18f,
                windUp: LightBladeDrawn
                    .BendTrunk(bow: 8, twist: -50, sink: 0.12f)
                    .SwingRight(pitch: -6, yaw: -110, roll: 90),
                contact: LightBladeDrawn
                    .Lunge(bow: 10, twist: 0, depth: 0.16f)
                    .SwingRight(pitch: -6, yaw: -5, roll: 90),
                followThrough: LightBladeDrawn
                    .Lunge(bow: 2, twist: 58, depth: 0.16f)
                    .SwingRight(pitch: -20, yaw: 120, roll: 90),
                recoverySeconds: 0.24f
            ),
            Motions.WeaponAttack(
                "attack_2",
                windUpSeconds: 0.27f,
                windUp: LightBladeDrawn
                    .BendTrunk(bow: -14, twist: 34, sink: 0.05f, forward: -0.05f)
                    .RightHand(0.55f, 0.7f, 0.1f, pitch: -140, yaw: -10),
                contact: LightBladeDrawn.Lunge(bow: 16, twist: -15).SwingRight(pitch: -30, yaw: 0),
                followThrough: LightBladeDrawn.Lunge(bow: 32, twist: -28, depth: 0.26f).SwingRight(pitch: 10, yaw: -4),
                recoverySeconds: 0.34f
            ),
            Motions.PowerBurst(
                "skill",
                gatherSeconds: 0.38f,
                gathered: Stance
                    .BendTrunk(bow: -4, twist: -35, sink: 0.12f, forward: -0.08f)
                    .LeftHand(-0.35f, -0.2f, -0.15f, pitch: -80)
                    .RightHand(0.2f, -0.3f, 0.8f, pitch: -80),
                released: palm
            ),
            Motions.RisingAttack(
                "skill_1",
                crouch: Stance
                    .BendTrunk(bow: 26, twist: 50, sink: 0.24f)
                    .RightHand(0.5f, -0.7f, -0.1f, pitch: 15, yaw: 130),
                contact: StaffPointed,
                top: StaffRaised.InAir(0.45f)
            ),
            Motions.LeapAttack(
                "skill_2",
                crouch: GatheringPower,
                riseSeconds: 0.26f,
                top: StaffRaised.InAir(0.3f),
                landing: StaffPlanted
            ),
            Motions.PowerBurst(
                "skill_3",
                gatherSeconds: 0.65f,
                gathered: StaffRaised,
                released: StaffPointed.Lunge(bow: 28, twist: -38, depth: 0.24f).SwingRight(pitch: 14, yaw: 0)
            ),
            Motions.PowerBurst(
                "skill_4",
                gatherSeconds: 0.5f,
                gathered: StaffPlanted.LeftHand(-0.1f, -0.8f, 0.5f),
                released: StaffRaised.LeftHand(-0.45f, 0.8f, 0.35f, pitch: -150)
            ),
            Motions.WhirlAttack(
                "skill_5",
                turns: 1,
                secondsPerTurn: 0.5f,
                windUp: GatheringPower,
                whirling: wide.InAir(0.2f),
                followThrough: StaffPointed
            ),
            Motions.PowerBurst(
                "skill_6",
                gatherSeconds: 0.32f,
                gathered: Stance.BendTrunk(bow: -10, twist: 20, sink: 0.05f).LeftHand(-0.55f, 0.7f, 0.3f, pitch: -120),
                released: palm.Lunge(bow: 40, twist: 30, depth: 0.3f).LeftHand(0.1f, -0.75f, 0.6f)
            ),
            Motions.WeaponAttack(
                "skill_7",
                windUpSeconds: 0.34f,
                windUp: LightBladeDrawn
                    .BendTrunk(bow: -6, twist: 66, sink: 0.14f, forward: -0.08f)
                    .RightHand(0.45f, -0.4f, -0.4f, pitch: -24, yaw: -6),
                contact: ThrustLightBlade(0.18f),
                followThrough: ThrustLightBlade(0.25f),
                recoverySeconds: 0.36f
            ),
            Motions.PowerBurst(
                "skill_8",
                gatherSeconds: 0.42f,
                GatheringPower,
                released: wide.Lunge(bow: 8, twist: 0, depth: 0.2f)
            ),
            Motions.LeapAttack(
                "skill_9",
                crouch: GatheringPower,
                riseSeconds: 0.75f,
                top: wide.InAir(1).Spun(-360),
                landing: StaffPlanted.Spun(-360)
            ),
            Motions.WeaponAttack(
                "skill_10",
                windUpSeconds: 0.26f,
                windUp: LightBladeDrawn
                    .BendTrunk(bow: -10, twist: 60, sink: 0.1f, forward: -0.06f)
                    .RightHand(0.45f, 0.3f, -0.2f, pitch: -90, yaw: -6),
                contact: ThrustLightBlade(0.2f),
                followThrough: ThrustLightBlade(0.26f),
                recoverySeconds: 0.4f
            ),
        ];
    }

    protected override IEnumerable<Motion> OtherMotions()
    {
        // Shared by "ui_sit" and "ui_sit_action", so the gesture starts from the same seat, feet
        // and staff as the loop.
        var seated = PersonMotions.Seated(
            StaffUpright
                .Move("weapon", 0, 0, 0.2f)
                .LeftHand(0.15f, -0.72f, 0.45f)
                .PlaceFoot("foot_r", -0.02f, 0, 0.34f)
                .PlaceFoot("foot_l", 0.02f, 0, 0.4f)
        );
        // The airborne middle of the dodge. The keyframes before and after it use Stance without
        // InAir, which puts the take-off and the landing on the ground.
        var gliding = Stance
            .BendTrunk(bow: 16, twist: 0, sink: 0.1f)
            .BothHands(0.7f, -0.4f, 0.1f, pitch: -70, yaw: 60)
            .InAir(0.16f);
        // Sets only the left hand, so With can lay it over both Stance in "emote" and MenuStance
        // in "ui_action" while each keeps its own staff grip.
        var hatTipped = Pose.Rest.LeftHand(-0.1f, 0.62f, 0.5f, pitch: -100, yaw: 40);
        // The dodge's spin is a running angle: 0, -130, -290, -360. Its last keyframe keeps -360
        // although that looks the same as 0, because going back to 0 would count as a whole turn
        // in reverse. The idle loops and their gestures are paired by pose, so replace the pose in
        // both if one changes.
        return
        [
            Motions.Dash(Pose.Rest.RightHand(0.55f, -0.7f, -0.2f, pitch: -14, yaw: 2).LeftHand(-0.5f, -0.6f, -0.5f)),
            new Motion("dodge", Stance)
                .Keyframe(0.07f, Stance.BendTrunk(bow: 22, twist: 45, sink: 0.2f))
                .Keyframe(0.2f, gliding.Spun(-130))
                .Keyframe(0.34f, gliding.Spun(-290))
                .Keyframe(0.46f, Stance.BendTrunk(bow: 20, twist: 5, sink: 0.22f).Spun(-360))
                .Keyframe(0.66f, Stance.Spun(-360))
                .AtSpeed(3),
            Motions.Spawn(StaffPlanted.PlaceFoot("foot_l", -0.07f, 0, 0.2f).BendTrunk(bow: 28, twist: 0, sink: 0.3f)),
            PersonMotions.Breathing("ui", MenuStance),
            PersonMotions.Breathing("ui_sit", seated),
            PersonMotions.Gesture(
                "emote",
                from: Stance,
                dip: Stance.With(hatTipped),
                heldPose: Stance
                    .BendTrunk(bow: 20, twist: 0, sink: 0.15f)
                    .TurnHead(nod: 22, turn: 0, tilt: 8)
                    .LeftHand(-0.8f, -0.5f, 0.1f, pitch: 0, yaw: -60)
                    .CloseEyes(),
                holdSeconds: 0.5f
            ),
            PersonMotions.Gesture(
                "emote_1",
                from: Stance,
                dip: GatheringPower,
                heldPose: StaffRaised.TurnHead(nod: 14, turn: 0, tilt: -8).LeftHandOnHip(),
                holdSeconds: 1
            ),
            PersonMotions.Gesture(
                "ui_action",
                from: MenuStance,
                dip: MenuStance.BendTrunk(bow: 8, twist: 12, sink: 0.05f).TurnHead(12),
                heldPose: MenuStance.TurnHead(nod: 6, turn: -10, tilt: 8).With(hatTipped),
                holdSeconds: 1
            ),
            PersonMotions.Gesture(
                "ui_sit_action",
                from: seated,
                dip: seated.TurnHead(10),
                heldPose: seated
                    .BendTrunk(bow: -8, twist: 0, sink: 0.4f, forward: -0.04f)
                    .TurnHead(-18)
                    .LeftHand(0.28f, 0.15f, 0.42f, pitch: -90, yaw: 70)
                    .CloseEyes(),
                holdSeconds: 0.9f
            ),
        ];
    }

    /// <summary>
    /// Contact and follow-through of a thrust differ only in the depth passed here, for example
    /// 0.18 and then 0.25 in "skill_7". Arm and blade therefore hold their line while the body
    /// drives them onward.
    /// </summary>
    private static Pose ThrustLightBlade(float depth) =>
        LightBladeDrawn.Lunge(8, twist: -42, depth).RightHand(0, 0.3f, 0.93f, pitch: -26);
}
