/*
 * Builds the animations of a sword fighter from a small set of shared poses. The static poses
 * branch from Stance, SwordOnShoulder and MenuStance; AttackMotions and OtherMotions adjust them
 * further and hand them to Motions or PersonMotions, which turn them into named motions. Many
 * chains start from the same pose, so the code relies on Pose calls leaving their receiver
 * unchanged. Static fields are initialised from top to bottom, so a pose has to stand below the
 * poses it is made from. The order of the attacks matches the lists of blows, so a new attack
 * belongs at the same position there.
 */
namespace Orvane.Art.People;

internal sealed partial class Burster
{
    /// <summary>
    /// Passed as inwards to SwingRight in poses that come from Stance, where the left hand grips
    /// the sword too. The swing in "ui_action" leaves it out, because MenuStance has the left hand
    /// on the hip.
    /// </summary>
    private const float WithinReachOfLeftHand = 0.3f;

    /// <summary>
    /// Starting point for the fighting poses, so a change here shifts nearly every attack. The
    /// negative metresTowardsTip puts the left hand 0.16 metres from the grip on the side away from
    /// the tip, which makes this a two-handed hold.
    /// </summary>
    private static readonly Pose Stance = PersonPoses
        .FightingStance.BendTrunk(bow: 8, twist: 22, sink: 0.09f)
        .LeftHand(0.2f, -0.7f, 0.5f)
        .RightHand(-0.08f, -0.58f, 0.76f, pitch: -36, yaw: 8)
        .GripTool("hand_l", metresTowardsTip: -0.16f);

    /// <summary>
    /// Starts from Pose.Rest and sets the right hand alone, so that it can be laid over another
    /// pose. MenuStance takes it in through With, the seated pose adds a left hand to it, and
    /// Motions receives it next to Stance.
    /// </summary>
    private static readonly Pose SwordOnShoulder = Pose.Rest.RightHand(
        0.3f,
        -0.12f,
        0.55f,
        pitch: -140,
        yaw: -14,
        roll: 35
    );

    /// <summary>
    /// Built from StandingUpright instead of Stance, so it has no two-handed grip. The lambda names
    /// the right foot alone and BothSides covers the left. The left hand is set after With, so it
    /// goes onto the combined pose.
    /// </summary>
    private static readonly Pose MenuStance = PersonPoses
        .StandingUpright.BothSides(pose => pose.PlaceFoot("foot_r", 0.09f, 0, 0))
        .BendTrunk(bow: -4, twist: 8, sink: 0.025f)
        .With(SwordOnShoulder)
        .LeftHandOnHip();

    /// <summary>
    /// Beginning of the swing from right to left. In "attack" the twist runs from 72 here through 0
    /// at contact to -68 in SweptLeft, and the yaw from 140 through 5 to -128, while the roll stays
    /// at -90 so that the edge keeps its angle. "skill_4", "skill_7", "skill_9" and "skill_10" use
    /// this pose as well.
    /// </summary>
    private static readonly Pose DrawnBackRight = Stance
        .BendTrunk(bow: 4, twist: 72, sink: 0.14f, forward: -0.06f)
        .SwingRight(pitch: -22, yaw: 140, roll: -90, inwards: WithinReachOfLeftHand);

    /// <summary>
    /// Counterpart of DrawnBackRight for the swing back in "attack_1", where the yaw runs from -130
    /// through -5 to 128. Its twist of -62 is close to the -68 of SweptLeft, so this attack begins
    /// about where "attack" ends.
    /// </summary>
    private static readonly Pose DrawnBackLeft = Stance
        .BendTrunk(bow: 12, twist: -62, sink: 0.15f)
        .SwingRight(pitch: 18, yaw: -130, roll: 90, inwards: WithinReachOfLeftHand);

    /// <summary>
    /// Shared end of "attack" and of the whirl in "skill_4". Both swing with a roll of -90, so a
    /// different roll here would turn the blade at the end of both.
    /// </summary>
    private static readonly Pose SweptLeft = Stance
        .Lunge(bow: 18, twist: -68)
        .SwingRight(pitch: 8, yaw: -128, roll: -90, inwards: WithinReachOfLeftHand);

    /// <summary>
    /// Top of the overhead cuts. "attack_2" uses it on the ground, while four leaps add their own
    /// height through InAir, from 0.45 in "skill" to 1.5 in "skill_9". Keep height out of this
    /// pose, or "attack_2" would leave the ground too.
    /// </summary>
    private static readonly Pose SwordRaised = Stance
        .BendTrunk(bow: -14, twist: 58, sink: 0.05f, forward: -0.07f)
        .RightHand(0.55f, 0.5f, 0.3f, pitch: -152, yaw: -8);

    /// <summary>
    /// End of the overhead cuts: "attack_2" follows through to it, and "skill", "skill_3",
    /// "skill_9" and "skill_10" land in it. Spawn also starts from it, with a deeper sink, so check
    /// all six after a change.
    /// </summary>
    private static readonly Pose BladeInGround = Stance
        .Lunge(bow: 44, twist: -6, depth: 0.3f)
        .RightHand(-0.36f, -0.6f, 0.66f, pitch: 18, yaw: -3);

    /// <summary>
    /// Deep crouch with the sword held behind, used before "skill_1", "skill_3", "skill_5" and
    /// "skill_7" and as the dip of "emote_1". Its sink of 0.26 compares with 0.09 in Stance, which
    /// leaves room for a visible rise.
    /// </summary>
    private static readonly Pose CrouchedLow = Stance
        .BendTrunk(bow: 30, twist: 62, sink: 0.26f, forward: -0.04f)
        .RightHand(0.35f, -0.8f, 0.1f, pitch: 14, yaw: 150, roll: -130);

    /// <summary>
    /// Created once per instance and given the two base poses, so calls through it pass only the
    /// poses that are special to a motion. The static PersonMotions methods lack them and have to
    /// be given a complete pose.
    /// </summary>
    protected override PersonMotions Motions { get; } = new(Stance, SwordOnShoulder);

    protected override string[] SwingSounds => ["swing_heavy"];

    /// <summary>
    /// The poses of an attack run from preparation through contact or the top of a leap to the end.
    /// In "skill_9" the top and the landing both have Spun(-360): with the same value in both, the
    /// body doesn't turn back while it falls. Two turns of 0.34 seconds make the whirl of "skill_4"
    /// last 0.68 seconds, apart from its start and end. "skill_5" is finished as a normal weapon
    /// attack before AtSpeed(2) is applied, so its seconds are those before that call.
    /// </summary>
    protected override IEnumerable<Motion> AttackMotions() =>
        [
            Motions.WeaponAttack(
                "attack",
                windUpSeconds: 0.17f,
                windUp: DrawnBackRight,
                contact: Stance
                    .Lunge(bow: 16, twist: 0)
                    .SwingRight(pitch: -2, yaw: 5, roll: -90, inwards: WithinReachOfLeftHand),
                followThrough: SweptLeft,
                recoverySeconds: 0.35f
            ),
            Motions.WeaponAttack(
                "attack_1",
                windUpSeconds: 0.19f,
                windUp: DrawnBackLeft,
                contact: Stance
                    .Lunge(bow: 12, twist: 0)
                    .SwingRight(pitch: -4, yaw: -5, roll: 100, inwards: WithinReachOfLeftHand),
                followThrough: Stance
                    .Lunge(bow: 0, twist: 66)
                    .SwingRight(pitch: -32, yaw: 128, roll: 110, inwards: WithinReachOfLeftHand),
                recoverySeconds: 0.33f
            ),
            Motions.WeaponAttack(
                "attack_2",
                windUpSeconds: 0.28f,
                windUp: SwordRaised,
                contact: Stance
                    .Lunge(bow: 24, twist: 4, depth: 0.24f)
                    .SwingRight(pitch: -24, yaw: 0, roll: 0, inwards: WithinReachOfLeftHand),
                followThrough: BladeInGround,
                recoverySeconds: 0.48f
            ),
            Motions.LeapAttack(
                "skill",
                crouch: Stance.BendTrunk(bow: 24, twist: 40, sink: 0.24f),
                riseSeconds: 0.26f,
                top: SwordRaised.InAir(0.45f),
                landing: BladeInGround
            ),
            Motions.RisingAttack(
                "skill_1",
                crouch: CrouchedLow,
                contact: Stance
                    .Lunge(bow: 12, twist: 10)
                    .SwingRight(pitch: 6, yaw: 15, roll: -170, inwards: WithinReachOfLeftHand),
                top: Stance
                    .BendTrunk(bow: -18, twist: -20, sink: 0)
                    .RightHand(-0.2f, 0.6f, 0.7f, pitch: -105, yaw: -10, roll: -180)
                    .InAir(0.6f)
            ),
            Motions.PowerBurst(
                "skill_2",
                gatherSeconds: 0.4f,
                gathered: Stance
                    .BendTrunk(bow: 38, twist: 0, sink: 0.24f)
                    .TurnHead(35)
                    .RightHand(0.1f, -0.6f, 0.5f, pitch: 0, yaw: 50)
                    .LeftHand(0.3f, -0.3f, 0.5f)
                    .CloseEyes(),
                released: Stance
                    .BendTrunk(bow: -22, twist: 0, sink: 0.13f, forward: 0.06f)
                    .TurnHead(-28)
                    .BothHands(0.85f, -0.1f, -0.1f, pitch: -45, yaw: 85)
            ),
            Motions.LeapAttack(
                "skill_3",
                crouch: CrouchedLow,
                riseSeconds: 0.45f,
                top: SwordRaised.BendTrunk(bow: -26, twist: 52, sink: 0).InAir(1.3f),
                landing: BladeInGround
            ),
            Motions.WhirlAttack(
                "skill_4",
                turns: 2,
                secondsPerTurn: 0.34f,
                windUp: DrawnBackRight,
                whirling: Stance
                    .BendTrunk(bow: -6, twist: 15, sink: 0.04f)
                    .SwingRight(pitch: -4, yaw: 35, roll: -90, inwards: WithinReachOfLeftHand)
                    .InAir(0.1f),
                followThrough: SweptLeft
            ),
            Motions
                .WeaponAttack(
                    "skill_5",
                    windUpSeconds: 0.3f,
                    windUp: CrouchedLow.LeftHand(0.3f, -0.3f, 0.4f),
                    contact: ShoulderRam(0.22f),
                    followThrough: ShoulderRam(0.3f),
                    recoverySeconds: 0.4f
                )
                .AtSpeed(2),
            Motions.LeapAttack(
                "skill_6",
                crouch: Stance.BendTrunk(bow: 20, twist: 20, sink: 0.22f),
                riseSeconds: 0.28f,
                top: Stance
                    .BendTrunk(bow: -10, twist: 10, sink: 0)
                    .RightHand(-0.3f, 0.35f, 0.75f, pitch: 62)
                    .InAir(0.8f),
                landing: Stance.Lunge(bow: 30, twist: 0, depth: 0.28f).RightHand(-0.35f, -0.1f, 0.8f, pitch: 58)
            ),
            Motions.LeapAttack(
                "skill_7",
                crouch: CrouchedLow,
                riseSeconds: 0.36f,
                top: DrawnBackRight
                    .SwingRight(pitch: -60, yaw: 130, roll: -60, inwards: WithinReachOfLeftHand)
                    .InAir(1.1f),
                landing: Stance
                    .Lunge(bow: 38, twist: -35, depth: 0.28f)
                    .SwingRight(pitch: 20, yaw: -50, roll: -45, inwards: WithinReachOfLeftHand)
            ),
            Motions.WeaponAttack(
                "skill_8",
                windUpSeconds: 0.32f,
                windUp: Stance
                    .BendTrunk(bow: 2, twist: 70, sink: 0.16f, forward: -0.1f)
                    .RightHand(0.5f, -0.3f, 0.1f, pitch: -4, yaw: -8, roll: -90),
                contact: Thrust(0.22f),
                followThrough: Thrust(0.3f),
                recoverySeconds: 0.38f
            ),
            Motions.LeapAttack(
                "skill_9",
                crouch: DrawnBackRight.BendTrunk(bow: 25, twist: 72, sink: 0.28f),
                riseSeconds: 0.6f,
                top: SwordRaised.InAir(1.5f).Spun(-360),
                landing: BladeInGround.Spun(-360)
            ),
            Motions.LeapAttack(
                "skill_10",
                crouch: DrawnBackRight.BendTrunk(bow: 16, twist: 66, sink: 0.24f),
                riseSeconds: 0.24f,
                top: SwordRaised.InAir(0.6f),
                landing: BladeInGround
            ),
        ];

    /// <summary>
    /// Motions outside of attacks. Each action starts from the pose of the idle motion it
    /// interrupts: "ui_action" from MenuStance like "ui", and "ui_sit_action" from the seated pose
    /// like "ui_sit". Keep these pairs equal, or the figure would jump when one follows the other.
    /// </summary>
    protected override IEnumerable<Motion> OtherMotions()
    {
        // Kept in a local because "ui_sit" and both ends of "ui_sit_action" need the identical
        // pose.
        var seated = PersonMotions.Seated(SwordOnShoulder.LeftHand(0.05f, -0.72f, 0.55f));
        // Sword held up high, used unchanged by "ui_action". "emote_1" combines it with
        // FightingStance and then sets trunk and left hand again, because those calls have to work
        // on the combined pose.
        var salute = MenuStance
            .BendTrunk(bow: -10, twist: -12, sink: 0.02f)
            .TurnHead(nod: -12, turn: 10)
            .RightHand(0.3f, 0.9f, 0.25f, pitch: -86, yaw: 0, roll: 80);
        return
        [
            Motions.Dash(Pose.Rest.RightHand(0.5f, -0.65f, -0.4f, pitch: 6, yaw: 165)),
            Motions.DodgeRoll(
                0.48f,
                Pose.Rest.RightHand(0.4f, -0.3f, 0.5f, pitch: 0, yaw: 90).LeftHand(0, -0.4f, 0.6f)
            ),
            Motions.Spawn(BladeInGround.PlaceFoot("foot_l", -0.07f, 0, 0.2f).BendTrunk(bow: 40, twist: 0, sink: 0.36f)),
            PersonMotions.Breathing("ui", MenuStance),
            PersonMotions.Breathing("ui_sit", seated),
            PersonMotions.Gesture(
                "emote",
                from: Stance,
                dip: Stance.RightHand(0.4f, -0.7f, 0.3f, pitch: 10, yaw: 40).LeftHand(-0.6f, -0.3f, 0.5f),
                heldPose: Stance
                    .BendTrunk(bow: 14, twist: 0, sink: 0.05f)
                    .TurnHead(18)
                    .RightHand(0.4f, -0.8f, 0.2f, pitch: 15, yaw: 35)
                    .LeftHand(0.45f, -0.15f, 0.5f, pitch: -60, yaw: 60),
                holdSeconds: 0.6f
            ),
            PersonMotions.Gesture(
                "emote_1",
                from: Stance,
                dip: CrouchedLow,
                heldPose: salute
                    .With(PersonPoses.FightingStance)
                    .BendTrunk(bow: -10, twist: -5, sink: 0.06f)
                    .LeftHand(-0.5f, -0.4f, 0.3f, pitch: -70),
                holdSeconds: 1
            ),
            PersonMotions.Gesture(
                "ui_action",
                from: MenuStance,
                dip: MenuStance.BendTrunk(bow: 12, twist: 30, sink: 0.09f).SwingRight(pitch: 5, yaw: 70, roll: -60),
                heldPose: salute,
                holdSeconds: 1
            ),
            PersonMotions.Gesture(
                "ui_sit_action",
                from: seated,
                dip: seated.TurnHead(nod: 8, turn: -25),
                heldPose: seated
                    .BendTrunk(bow: -4, twist: -10, sink: 0.4f, forward: -0.04f)
                    .TurnHead(nod: 0, turn: -20)
                    .LeftHand(-0.6f, 0.25f, 0.2f, pitch: -120),
                holdSeconds: 0.9f
            ),
        ];
    }

    /// <summary>
    /// Contact and follow-through of "skill_5" differ in depth alone, 0.22 and then 0.3, so the
    /// body sinks further into the same pose. The sword trails behind at -0.4 while the left side
    /// leads.
    /// </summary>
    private static Pose ShoulderRam(float depth) =>
        Stance
            .Lunge(32, twist: 70, depth)
            .RightHand(0.3f, -0.7f, -0.4f, pitch: 0, yaw: 160)
            .LeftHand(0.45f, -0.2f, 0.3f, pitch: -40, yaw: 80);

    /// <summary>
    /// Used twice in "skill_8" like ShoulderRam, with depths of 0.22 and 0.3. From the wind-up the
    /// twist goes from 70 to -20 and the hand's last coordinate from 0.1 to 0.95, while the roll
    /// stays at -90, so the blade goes straight ahead without turning.
    /// </summary>
    private static Pose Thrust(float depth) =>
        Stance.Lunge(22, twist: -20, depth).RightHand(-0.25f, -0.1f, 0.95f, pitch: 0, yaw: 0, roll: -90);
}
