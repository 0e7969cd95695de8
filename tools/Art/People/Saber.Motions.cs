/*
 * Builds the key poses of a fighter with two sabres and strings them into named motions. The
 * static poses are mostly variations on Stance. AttackMotions joins them into wind-up, contact and
 * follow-through, while OtherMotions covers dash, roll, spawn, menu and emote motions. Twirl and
 * Thrust hold patterns that more than one motion needs. Static fields are initialised in textual
 * order, so Stance has to stay above the poses derived from it. Many chains start from the same
 * shared pose, which works only as long as a pose step returns a new pose and leaves its receiver
 * unchanged.
 */
namespace Orvane.Art.People;

internal sealed partial class Saber
{
    /// <summary>
    /// Besides being the base of the fighting poses, this is the pose handed to Motions and the
    /// start of both emotes, so a change here shifts the attacks and emotes together.
    /// </summary>
    private static readonly Pose Stance = PersonPoses
        .FightingStance.BendTrunk(bow: 12, twist: 26, sink: 0.12f)
        .RightHand(0.55f, -0.55f, 0.15f, pitch: -18, yaw: 30)
        .LeftHand(0, -0.45f, 0.6f, pitch: -34, yaw: -18);

    /// <summary>
    /// Starts from Pose.Rest and sets only the hands, so that With can lay it over another body
    /// pose, as the crouch in AttackMotions does, and Dash can take it alone.
    /// </summary>
    private static readonly Pose SabresBehind = Pose.Rest.BothHands(0.5f, -0.62f, -0.45f, pitch: 8, yaw: 155);

    /// <summary>
    /// Shared by "ui" and "ui_action". The action starts from the same pose that the idle breathing
    /// holds, so switching between them causes no jump.
    /// </summary>
    private static readonly Pose MenuStance = PersonPoses
        .StandingUpright.PlaceFoot("foot_l", -0.07f, 0, 0.1f)
        .BendTrunk(bow: -3, twist: 10, sink: 0.025f, forward: 0, lean: 5)
        .TurnHead(nod: 0, turn: 0, tilt: 4)
        .BothHands(0.42f, -0.86f, 0.1f, pitch: 34, yaw: 42);

    /// <summary>
    /// The yaws of SabresCrossed and SabresOpened have opposite signs for each hand. In "attack_2"
    /// the right sabre runs from -110 through 5 to 125 and the left from 110 through -5 to -125, so
    /// both cut outwards without changing direction.
    /// </summary>
    private static readonly Pose SabresCrossed = Stance
        .BendTrunk(bow: 24, twist: 0, sink: 0.22f)
        .SwingRight(pitch: -20, yaw: -110, roll: 90)
        .SwingLeft(pitch: -5, yaw: 110, roll: -90);

    private static readonly Pose SabresOpened = Stance
        .Lunge(bow: 26, twist: 0, depth: 0.26f)
        .SwingRight(pitch: -6, yaw: 125, roll: 90)
        .SwingLeft(pitch: -6, yaw: -125, roll: -90);

    /// <summary>
    /// Top of the overhead cuts. In "skill_3" it leads to SabresLowered: the hands drop from 0.75
    /// to -0.6 and the pitch goes from -140 to 24, while the roll stays at -25 so that the edges
    /// don't turn over on the way.
    /// </summary>
    private static readonly Pose SabresRaised = Stance
        .BendTrunk(bow: -16, twist: 0, sink: 0.04f)
        .BothHands(0.5f, 0.75f, 0.1f, pitch: -140, yaw: -25, roll: -25);

    private static readonly Pose SabresLowered = Stance
        .Lunge(bow: 42, twist: 0, depth: 0.3f)
        .BothHands(-0.15f, -0.6f, 0.72f, pitch: 24, yaw: -32, roll: -25);

    /// <summary>
    /// Wind-up counterpart of TwistedLeft. In "attack" the trunk unwinds from 66 through 0 to -52,
    /// while the right sabre's yaw falls from 135 through 5 to -105. Keep the contact values
    /// between the two ends, or the cut would reverse halfway.
    /// </summary>
    private static readonly Pose TwistedRight = Stance
        .BendTrunk(bow: 14, twist: 66, sink: 0.18f, forward: -0.05f)
        .SwingRight(pitch: -28, yaw: 135, roll: -70)
        .SwingLeft(pitch: -10, yaw: 50, roll: -90);

    private static readonly Pose TwistedLeft = Stance
        .Lunge(bow: 22, twist: -52)
        .SwingRight(pitch: 16, yaw: -105, roll: -70)
        .SwingLeft(pitch: -10, yaw: -150, roll: -90);

    /// <summary>
    /// The yaws 100 and -80 lie 180 degrees apart, so the sabres point in opposite directions, out
    /// to either side. That gives the whirls their full reach on both sides of the body.
    /// </summary>
    private static readonly Pose ArmsSpread = Stance
        .BendTrunk(bow: 0, twist: 0, sink: 0.02f)
        .RightHand(0.95f, -0.1f, 0.1f, pitch: 0, yaw: 100, roll: -90)
        .LeftHand(-0.95f, -0.1f, -0.1f, pitch: 0, yaw: -80, roll: -90);

    /// <summary>
    /// Instance initialisers run after the static ones, so Stance is already set here.
    /// AttackMotions and OtherMotions both build through this one object and so share the same
    /// basic stance.
    /// </summary>
    protected override PersonMotions Motions { get; } =
        new(Stance, Pose.Rest.BothHands(0.5f, -0.7f, -0.2f, pitch: 14, yaw: 148));

    /// <summary>
    /// Each call builds the whole list anew. The order matters to a maintainer because the blows in
    /// Strikes carry no motion name: both lists have fourteen entries that correspond by position,
    /// so insert, remove or reorder in both.
    /// </summary>
    protected override IEnumerable<Motion> AttackMotions()
    {
        // Contact pose of "attack", halfway through the sweep from TwistedRight to TwistedLeft.
        var level = Stance
            .Lunge(bow: 18, twist: 0)
            .SwingRight(pitch: -4, yaw: 5, roll: -70)
            .SwingLeft(pitch: -10, yaw: -70, roll: -90);
        // Both sabres point almost straight ahead, at yaw 5 and -5, with opposite rolls. Three
        // attacks use it as contact; "skill_5" overrides the left hand to yaw -140, so that the
        // right sabre cuts alone while the left stays back.
        var crossing = Stance
            .Lunge(bow: 22, twist: 0, depth: 0.22f)
            .SwingRight(pitch: -10, yaw: 5, roll: 90)
            .SwingLeft(pitch: 0, yaw: -5, roll: -90);
        // Right hand pulled back to -0.2 and left hand stretched out to 0.85, ready for a thrust.
        // It serves as wind-up in "skill_2" and as crouch in "skill_6", whose top changes only the
        // right hand and the height.
        var drawn = Stance
            .BendTrunk(bow: 6, twist: 68, sink: 0.16f, forward: -0.08f)
            .RightHand(0.3f, -0.15f, -0.2f, pitch: 0, yaw: -5, roll: -90)
            .LeftHand(0, -0.1f, 0.85f, pitch: -15, yaw: 20);
        // With comes last, so the hands of SabresBehind replace those of Stance while the deep
        // crouch remains.
        var crouched = Stance.BendTrunk(bow: 36, twist: 10, sink: 0.32f).With(SabresBehind);
        // Turning angles are running totals, not headings. In "skill_7" the body has spun -620
        // degrees at the top and lands at -720, two whole turns, so it faces forwards again after
        // the last 100 degrees. "skill_9" does the same as a somersault: 320 degrees at the top,
        // 360 on landing. Ending at 0 would make the figure unwind instead. For the whirls,
        // multiply turns by secondsPerTurn: "skill_4" turns for 3 * 0.24 = 0.72 seconds,
        // "skill_10" for 0.52.
        return
        [
            Motions.WeaponAttack(
                "attack",
                windUpSeconds: 0.12f,
                windUp: TwistedRight,
                contact: level,
                followThrough: TwistedLeft,
                recoverySeconds: 0.16f
            ),
            Motions.WeaponAttack(
                "attack_1",
                windUpSeconds: 0.12f,
                windUp: Stance.BendTrunk(bow: 12, twist: -40, sink: 0.16f).SwingLeft(pitch: -35, yaw: -130, roll: 65),
                contact: Stance
                    .Lunge(bow: 18, twist: 15)
                    .SwingLeft(pitch: -4, yaw: -5, roll: 65)
                    .SwingRight(pitch: 0, yaw: 90),
                followThrough: Stance
                    .Lunge(bow: 22, twist: 62)
                    .SwingLeft(pitch: 18, yaw: 100, roll: 65)
                    .SwingRight(pitch: -10, yaw: 145),
                recoverySeconds: 0.16f
            ),
            Motions.WeaponAttack(
                "attack_2",
                windUpSeconds: 0.2f,
                windUp: SabresCrossed,
                contact: crossing,
                followThrough: SabresOpened,
                recoverySeconds: 0.28f
            ),
            Motions.WhirlAttack(
                "skill",
                turns: 1,
                secondsPerTurn: 0.34f,
                windUp: TwistedRight.BendTrunk(bow: 28, twist: 66, sink: 0.3f),
                whirling: ArmsSpread
                    .BendTrunk(bow: 30, twist: 0, sink: 0.42f)
                    .PlaceFoot("foot_r", 0.5f, 0.04f, 0)
                    .PlaceFoot("foot_l", 0.06f, 0.02f, 0),
                followThrough: TwistedLeft.Lunge(bow: 30, twist: -45, depth: 0.3f)
            ),
            Motions.RisingAttack(
                "skill_1",
                crouch: crouched,
                contact: Stance.Lunge(bow: 10, twist: 0).BothHands(0.1f, -0.5f, 0.8f, pitch: 5, yaw: 10, roll: 170),
                top: Stance
                    .BendTrunk(bow: -18, twist: 0, sink: 0)
                    .BothHands(0.45f, 0.8f, 0.3f, pitch: -100, yaw: 20, roll: 180)
                    .InAir(0.95f)
                    .Spun(-360)
            ),
            Motions.WeaponAttack(
                "skill_2",
                windUpSeconds: 0.26f,
                windUp: drawn,
                contact: Thrust(depth: 0.24f, pitch: 0),
                followThrough: Thrust(depth: 0.32f, pitch: 0),
                recoverySeconds: 0.3f
            ),
            Motions.LeapAttack(
                "skill_3",
                crouch: crouched,
                riseSeconds: 0.32f,
                top: SabresRaised.InAir(1),
                landing: SabresLowered
            ),
            Motions.WhirlAttack(
                "skill_4",
                turns: 3,
                secondsPerTurn: 0.24f,
                windUp: TwistedRight,
                whirling: ArmsSpread.InAir(0.22f),
                followThrough: TwistedLeft
            ),
            Motions
                .WeaponAttack(
                    "skill_5",
                    windUpSeconds: 0.4f,
                    windUp: Stance
                        .BendTrunk(bow: 30, twist: -50, sink: 0.28f, forward: -0.05f)
                        .SwingRight(pitch: 12, yaw: -150, roll: 90)
                        .SwingLeft(pitch: 10, yaw: -160),
                    contact: crossing.SwingLeft(pitch: 0, yaw: -140),
                    followThrough: Stance
                        .Lunge(bow: 32, twist: 55, depth: 0.32f)
                        .SwingRight(pitch: -12, yaw: 120, roll: 90)
                        .SwingLeft(pitch: 0, yaw: -110),
                    recoverySeconds: 0.4f
                )
                .AtSpeed(2),
            Motions.LeapAttack(
                "skill_6",
                crouch: drawn,
                riseSeconds: 0.22f,
                top: drawn.RightHand(0.4f, 0.5f, 0, pitch: 35, yaw: -10, roll: -90).InAir(0.5f),
                landing: Thrust(depth: 0.32f, pitch: 36)
            ),
            Motions.LeapAttack(
                "skill_7",
                crouch: crouched,
                riseSeconds: 0.45f,
                top: ArmsSpread.InAir(1.25f).Spun(-620),
                landing: SabresLowered.Spun(-720)
            ),
            Motions
                .WeaponAttack(
                    "skill_8",
                    windUpSeconds: 0.24f,
                    windUp: SabresCrossed.BendTrunk(bow: 36, twist: 0, sink: 0.32f, forward: -0.08f),
                    contact: crossing,
                    followThrough: SabresOpened.Lunge(bow: 40, twist: 0, depth: 0.33f),
                    recoverySeconds: 0.36f
                )
                .AtSpeed(2),
            Motions.LeapAttack(
                "skill_9",
                crouch: SabresCrossed,
                riseSeconds: 0.55f,
                top: SabresRaised.InAir(1.4f).Turn("root", pitch: 320),
                landing: SabresOpened.Turn("root", pitch: 360)
            ),
            Motions.WhirlAttack(
                "skill_10",
                turns: 2,
                secondsPerTurn: 0.26f,
                windUp: SabresCrossed,
                whirling: ArmsSpread,
                followThrough: SabresOpened
            ),
        ];
    }

    protected override IEnumerable<Motion> OtherMotions()
    {
        // Used for both "ui_sit" and "ui_sit_action", so the gesture starts from exactly the pose
        // in which the figure sits. The feet are set forward at unequal distances, 0.34 and 0.46.
        var seated = PersonMotions.Seated(
            Pose.Rest.BothHands(0.3f, -0.72f, 0.45f, pitch: 22, yaw: 35)
                .PlaceFoot("foot_r", -0.02f, 0, 0.34f)
                .PlaceFoot("foot_l", 0.02f, 0, 0.46f)
        );
        // The pitch of -430 looks the same as -70 but makes the right sabre travel one extra full
        // turn on its way there, which is the twirl itself. Based on Pose.Rest, it can be laid
        // over both Stance and MenuStance.
        var flourish = Pose
            .Rest.RightHand(0.55f, 0.75f, 0.25f, pitch: -70 - 360, yaw: 60)
            .LeftHand(-0.6f, -0.7f, -0.1f, pitch: 25, yaw: -70);
        // Gestures and twirls take their starting pose explicitly because they belong to different
        // idle poses: the emotes to Stance, the menu actions to MenuStance or the seated pose.
        return
        [
            Motions.Dash(SabresBehind),
            Motions.DodgeRoll(1, Pose.Rest.BothHands(0.7f, -0.3f, 0.3f, pitch: 0, yaw: 100)),
            Motions.Spawn(
                Stance
                    .BendTrunk(bow: 42, twist: 0, sink: 0.38f)
                    .BothHands(0.8f, -0.4f, -0.2f, pitch: -10, yaw: 115, roll: 90)
            ),
            PersonMotions.Breathing("ui", MenuStance),
            PersonMotions.Breathing("ui_sit", seated),
            PersonMotions.Gesture(
                "emote",
                from: Stance,
                dip: Stance.BendTrunk(bow: -4, twist: 0, sink: 0.06f).RightHand(-0.2f, -0.2f, 0.55f, pitch: -88),
                heldPose: Stance
                    .BendTrunk(bow: 34, twist: 0, sink: 0.14f, forward: -0.05f)
                    .TurnHead(25)
                    .BothHands(0.75f, -0.55f, -0.1f, pitch: 20, yaw: 100),
                holdSeconds: 0.5f
            ),
            Twirl(
                "emote_1",
                from: Stance,
                dip: SabresCrossed,
                held: Stance
                    .BendTrunk(bow: -8, twist: 10, sink: 0.06f, forward: 0, lean: 6)
                    .TurnHead(nod: -6, turn: 8)
                    .With(flourish),
                seconds: 1
            ),
            Twirl(
                "ui_action",
                from: MenuStance,
                dip: MenuStance.BendTrunk(bow: 10, twist: 20, sink: 0.07f).SwingRight(pitch: 10, yaw: 70),
                held: MenuStance.BendTrunk(bow: -6, twist: -8, sink: 0.025f, forward: 0, lean: 6).With(flourish),
                seconds: 0.9f
            ),
            PersonMotions.Gesture(
                "ui_sit_action",
                from: seated,
                dip: seated.TurnHead(nod: 10, turn: 20),
                heldPose: seated
                    .TurnHead(nod: 4, turn: 18, tilt: -8)
                    .RightHand(0.1f, -0.25f, 0.75f, pitch: -65, yaw: -25, roll: 60),
                holdSeconds: 1.2f
            ),
        ];
    }

    /// <summary>
    /// Moves through a dip to the held pose, drifts slightly during the hold so that the figure
    /// doesn't freeze, then returns to the start. Only the hold varies: with seconds = 1 the
    /// keyframes fall at 0.3, 0.85, 1.85 and 2.35. The held pose must include the extra turn of
    /// -360 degrees, as flourish does, to match the last keyframe.
    /// </summary>
    private static Motion Twirl(string name, Pose from, Pose dip, Pose held, float seconds) =>
        new Motion(name, from)
            .Keyframe(0.3f, dip)
            .Keyframe(0.85f, held, Ease.Out)
            .Keyframe(0.85f + seconds, held.TurnHead(nod: 0, turn: 6, tilt: 4))
            // End at -360 instead of 0 degrees. Otherwise, the sabre would spin back.
            .Keyframe(1.35f + seconds, from + Pose.Rest.Aim("hand_r", pitch: -360));

    /// <summary>
    /// Derives the stab from its slope, so that the trunk and hand follow the blade. A pitch of 0
    /// gives a bow of 22 and a hand height of 0; the pitch of 36 in "skill_6" gives a bow of 40 and
    /// a height of about -0.51. "skill_2" calls it twice with growing depth, which drives the same
    /// level thrust further forward.
    /// </summary>
    private static Pose Thrust(float depth, float pitch) =>
        Stance
            .Lunge(22 + pitch / 2, twist: -50, depth)
            .SwingRight(pitch, yaw: 0, roll: -90)
            .PlaceHand("hand_r", -0.1f, -pitch / 70, 0.98f)
            .LeftHand(-0.4f, -0.1f, -0.8f, pitch: -10, yaw: -165);
}
