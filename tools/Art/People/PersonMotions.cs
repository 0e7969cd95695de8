/*
 * Builds a person's animations in two ways: loops such as breathing and gaits compute a pose from
 * a phase, while actions string keyframes together at times in seconds. The attacks start and end
 * in Stance, turned by whatever spin the move has made. Walking and running share LegsInGait, and
 * their stride length comes from the same speed that the motion reports. Reactions that throw
 * somebody to the ground build the fall first and then hand it to LandAndGetUp, which appends the
 * landing and the way back to Stance. Hit windows, events and effects are timed from the same
 * moments as the keyframes, so they have to move together.
 */
using static Orvane.Art.Curves;

namespace Orvane.Art.People;

/// <param name="Stance">The pose in which actions begin and end.</param>
internal sealed record PersonMotions(Pose Stance, Pose ArmsWhileWalking)
{
    /// <summary>Speeds in metres per second.</summary>
    public const float WalkSpeed = 1.1f,
        RunSpeed = 4.5f,
        DashSpeed = 7;

    /// <summary>Duration of two steps.</summary>
    private const float WalkSeconds = 0.9f;

    /// <summary>
    /// How high the feet rise behind a running person, in metres. Use a smaller value for people in robes, because
    /// their feet would lift the robe.
    /// </summary>
    public float HeelLift { get; init; } = 0.36f;

    /// <summary>
    /// InAir comes after ThrownBack because it sets the feet and lifts the root, while the bent
    /// trunk, the flung hands and the closed eyes stay as ThrownBack made them.
    /// </summary>
    private Pose HangingInAir => ThrownBack(Stance).InAir(0.4f);

    /// <summary>
    /// Mirroring swaps the raised and the trailing leg, so switching between this pose and
    /// HangingInAir looks like kicking. The hands are placed anew afterwards, a little farther
    /// forward than in ThrownBack (0.5 instead of 0.45).
    /// </summary>
    private Pose KickingInAir => HangingInAir.Mirrored().BothHands(0.7f, -0.3f, 0.5f, pitch: -20, yaw: 60);

    /// <summary>
    /// Works from any pose, hence static. The movement is computed as an offset from Pose.Rest and
    /// added to the given pose, so strength scales the swaying and breathing but not the blink.
    /// </summary>
    public static Motion Breathing(string name, Pose pose, float strength = 1) =>
        Motion.Loop(name, seconds: 3.6f, phase =>
        {
            // Two breaths fit into a loop, 1.8 seconds each. The chest and head use the late wave,
            // 0.12 of a breath (about 0.2 seconds) behind the hips, so the body doesn't move as
            // one block. Keep the factors of phase whole, or the end of the loop won't meet its
            // start.
            var (breath, late) = (Wave(phase * 2), Wave(phase * 2 - 0.12f));
            var living = Pose
                .Rest.Move("hips", Wave(phase) * 0.008f, (breath - 1) * 0.006f, 0)
                .Turn("chest", -late * 1.8f)
                .Turn("head", late * 1.5f, Wave(phase) * 4)
                .Aim("hand_r", late * 1.2f);
            // Blinks once per loop. The share of closed eyes is 1 at phase 0.7, 0.6 at 0.71 and 0
            // from 0.025 away, so the blink lasts 0.05 of the loop, or 0.18 seconds.
            return Pose.Mix(pose, pose.CloseEyes(), Math.Max(0, 1 - Math.Abs(phase - 0.7f) * 40)) + living * strength;
        });

    /// <summary>
    /// Sinks the hips by 0.4 metres and puts both feet ahead, one farther than the other. The arms
    /// are laid over the result last.
    /// </summary>
    public static Pose Seated(Pose arms) =>
        PersonPoses
            .StandingUpright.BendTrunk(bow: 12, twist: 0, sink: 0.4f, forward: -0.04f)
            .PlaceFoot("foot_r", 0.09f, 0, 0.3f)
            .PlaceFoot("foot_l", -0.07f, 0, 0.42f)
            .With(arms);

    /// <summary>
    /// One loop can hold several walking cycles. With stepsPerFoot 2 it lasts 1.8 seconds, phase
    /// runs from 0 to 2, and four footsteps are marked.
    /// </summary>
    public Motion Walk(string name, int stepsPerFoot = 1) =>
        Motion
            .Loop(name, WalkSeconds * stepsPerFoot, whole =>
            {
                float phase = whole * stepsPerFoot;
                // A quarter cycle ahead of the phase, and used with opposite signs for the two
                // hands: at swing 1 the right hand is at -0.18 and the left at 0.34. The trunk
                // twists with the same value, so arms and shoulders stay in step.
                float swing = Wave(phase + 0.25f);
                // The distance per cycle is 1.1 * 0.9 = 0.99 metres, which matches AtSpeed below;
                // if the two differed, the feet would slide. A ground share above one half means
                // that both feet are down for a moment at each change of legs.
                return LegsInGait(phase, distance: WalkSpeed * WalkSeconds, groundShare: 0.56f, lift: 0.08f)
                    .BendTrunk(
                        bow: 3,
                        twist: -swing * 5,
                        sink: 0.036f + 0.02f * Wave(phase * 2 + 0.2f),
                        forward: 0,
                        lean: Wave(phase) * 1.5f
                    )
                    .RightHand(0.3f, -0.88f, 0.08f - swing * 0.26f)
                    .LeftHand(-0.3f, -0.88f, 0.08f + swing * 0.26f)
                    .With(ArmsWhileWalking);
            })
            .AtSpeed(WalkSpeed)
            .WithFootsteps(2 * stepsPerFoot);

    /// <summary>
    /// Covers 4.5 * 0.62 = 2.79 metres per cycle. With a ground share of 0.25 for each foot, the
    /// runner is off the ground for half of the time.
    /// </summary>
    public Motion Run(string name) =>
        CreateRun(name, RunSpeed, seconds: 0.62f, groundShare: 0.25f, lean: 15, armPose: ArmsWhileWalking);

    /// <summary>
    /// Takes its own arm pose instead of ArmsWhileWalking. One cycle covers 7 * 0.5 = 3.5 metres,
    /// and the share of time in the air grows to 0.6.
    /// </summary>
    public Motion Dash(Pose arms) => CreateRun("dash", DashSpeed, seconds: 0.5f, groundShare: 0.2f, lean: 34, arms);

    public Motion WeaponAttack(
        string name,
        float windUpSeconds,
        Pose windUp,
        Pose contact,
        Pose followThrough,
        float recoverySeconds
    )
    {
        // The other times count from this moment of contact. With a wind-up of 0.3 seconds,
        // contact is at 0.39, the hit window runs from 0.34 to 0.48, and the follow-through and
        // its event come at 0.56; only then does the recovery begin.
        float hit = windUpSeconds + 0.09f;
        return new Motion(name, Stance)
            .Keyframe(windUpSeconds, windUp)
            .Keyframe(hit, contact, Ease.In)
            .Keyframe(hit + 0.17f, followThrough, Ease.Out)
            .Keyframe(hit + 0.17f + recoverySeconds, Stance)
            .HitWindow(hit - 0.05f, hit + 0.09f)
            .Event(hit + 0.17f, "CheckSkillBreak()");
    }

    public Motion LeapAttack(string name, Pose crouch, float riseSeconds, Pose top, Pose landing)
    {
        // Crouching takes 0.2 seconds and coming down 0.15. A rise of 0.25 seconds thus gives the
        // top at 0.45, the hit at 0.6 and the end at 1.02.
        float hit = 0.2f + riseSeconds + 0.15f;
        // Keeps the pitch and yaw with which the body lands. The closing Stance has the same root
        // turn; without it, a somersault or spin would unwind backwards during the last 0.2
        // seconds.
        var spin = Pose.Rest.Turn("root", landing["root", Channel.Turn].X, landing["root", Channel.Turn].Y);
        return new Motion(name, Stance)
            .Keyframe(0.2f, crouch)
            .Keyframe(0.2f + riseSeconds, top, Ease.Out)
            .Keyframe(hit, landing, Ease.In)
            .Keyframe(hit + 0.22f, landing + Pose.Rest.Move("hips", 0, -0.04f, 0).Turn("head", pitch: 8), Ease.Out)
            .Keyframe(hit + 0.42f, Stance.With(spin))
            .HitWindow(hit - 0.06f, hit + 0.1f)
            .Event(hit + 0.25f, "CheckSkillBreak()");
    }

    public Motion RisingAttack(string name, Pose crouch, Pose contact, Pose top)
    {
        // The jump may turn the body, so the landing and the closing Stance take over the yaw of
        // the top pose. Only the yaw is carried over, so any pitch in the top pose is gone again
        // by the landing at 0.82.
        var landed = Stance.Spun(top["root", Channel.Turn].Y);
        return new Motion(name, Stance)
            .Keyframe(0.26f, crouch)
            .Keyframe(0.35f, contact, Ease.In)
            .Keyframe(0.62f, top, Ease.Out)
            .Keyframe(0.82f, landed.BendTrunk(bow: 14, twist: 15, sink: 0.14f), Ease.In)
            .Keyframe(0.92f, landed.BendTrunk(bow: 26, twist: 15, sink: 0.26f), Ease.Out)
            .Keyframe(1.05f, landed)
            .HitWindow(from: 0.3f, to: 0.48f)
            .Event(0.92f, "CheckSkillBreak()")
            .ShowEffect(0.82f, "fx_dust");
    }

    public Motion WhirlAttack(
        string name,
        int turns,
        float secondsPerTurn,
        Pose windUp,
        Pose whirling,
        Pose followThrough
    )
    {
        // The linear part turns from -60 to yaw + 48 degrees, which is 108 degrees or 0.3 turns
        // short of the full count; hence turns - 0.3. With 2 turns of 0.4 seconds it covers 612
        // degrees in 0.68 seconds and ends at 1.02. The last 48 degrees fall into the
        // follow-through, and Stance keeps the full yaw so that nothing spins back.
        var (yaw, end) = (turns * -360f, 0.34f + (turns - 0.3f) * secondsPerTurn);
        return new Motion(name, Stance)
            .Keyframe(0.24f, windUp)
            .Keyframe(0.34f, whirling.Spun(-60), Ease.In)
            .Keyframe(end, whirling.Spun(yaw + 48), Ease.Linear)
            .Keyframe(end + 0.18f, followThrough.Spun(yaw), Ease.Out)
            .Keyframe(end + 0.36f, Stance.Spun(yaw))
            .HitWindow(0.3f, end + 0.05f)
            .Event(end + 0.18f, "CheckSkillBreak()");
    }

    public Motion PowerBurst(string name, float gatherSeconds, Pose gathered, Pose released)
    {
        // The release takes 0.16 seconds after gathering. A gatherSeconds of 0.5 gives the hit at
        // 0.66, a hit window from 0.56 to 0.74 and the end at 1.1. The share of 1.08 goes slightly
        // past the gathered pose, which keeps the body tensing up until it bursts. The two small
        // head turns after the hit are the aftershock.
        float hit = gatherSeconds + 0.16f;
        return new Motion(name, Stance)
            .Keyframe(gatherSeconds * 0.7f, gathered)
            .Keyframe(gatherSeconds, Pose.Mix(Stance, gathered, share: 1.08f))
            .Keyframe(hit, released, Ease.Overshoot)
            .Keyframe(hit + 0.12f, released.TurnHead(nod: -3, turn: 3))
            .Keyframe(hit + 0.26f, released.TurnHead(nod: 2, turn: -2))
            .Keyframe(hit + 0.44f, Stance)
            .HitWindow(hit - 0.1f, hit + 0.08f)
            .Event(hit + 0.26f, "CheckSkillBreak()");
    }

    /// <summary>
    /// Returns to the pose it came from, not to Stance, so it also suits people who sit or stand at
    /// ease. Halfway through the hold the body sinks and the head turns a little, to keep it from
    /// freezing. holdSeconds must be above 0, or three keyframes fall on 0.7.
    /// </summary>
    public static Motion Gesture(string name, Pose from, Pose dip, Pose heldPose, float holdSeconds) =>
        new Motion(name, from)
            .Keyframe(0.35f, dip)
            .Keyframe(0.7f, heldPose, Ease.Overshoot)
            .Keyframe(
                0.7f + holdSeconds / 2,
                heldPose + Pose.Rest.Move("hips", 0, -0.012f, 0).Turn("chest", pitch: 2).Turn("head", pitch: 0, yaw: 6)
            )
            .Keyframe(0.7f + holdSeconds, heldPose)
            .Keyframe(1.2f + holdSeconds, from);

    /// <summary>
    /// The root pitch goes 95, 190, 285, 360 and only ever grows, so the roll runs forwards
    /// throughout. The last keyframe is Stance at 360 degrees, which looks like 0 but doesn't make
    /// the body roll back. ballHeight is the height of the ball's middle when upside down; the
    /// keyframes before and after derive their own heights from it.
    /// </summary>
    public Motion DodgeRoll(float ballHeight, Pose arms)
    {
        var ball = Stance.With(arms);
        return new Motion("dodge", Stance)
            .Keyframe(0.07f, ball.BendTrunk(bow: 45, twist: 0, sink: 0.24f, forward: 0.1f))
            .Keyframe(0.17f, ball.RolledUp(95, ballHeight + 0.12f))
            .Keyframe(0.27f, ball.RolledUp(190, ballHeight))
            .Keyframe(0.37f, ball.RolledUp(285, ballHeight * 0.5f + 0.25f))
            .Keyframe(0.47f, ball.BendTrunk(bow: 48, twist: 10, sink: 0.36f).Turn("root", pitch: 360))
            .Keyframe(0.68f, Stance.Turn("root", pitch: 360))
            .AtSpeed(3)
            .PlaySound(0.2f, "dodge");
    }

    /// <summary>
    /// Starts 2.2 metres up instead of in Stance and falls for 0.3 seconds, speeding up; the dust
    /// appears at the moment of landing. The landed pose is held with a look around before it
    /// changes to Stance.
    /// </summary>
    public Motion Spawn(Pose landed) =>
        new Motion("spawn", landed.BendTrunk(bow: -5, twist: 0, sink: 0).InAir(2.2f))
            .Keyframe(0.3f, landed.BendTrunk(bow: 20, twist: 10, sink: 0.15f), Ease.In)
            .Keyframe(0.5f, landed, Ease.Out)
            .Keyframe(0.7f, landed.TurnHead(-10))
            .Keyframe(1.2f, Stance)
            .ShowEffect(0.3f, "fx_dust");

    public Motion Grab()
    {
        // The walking arms replace those of Stance as the base of the throw, and the left hand is
        // then placed anew in each keyframe up to the return to Stance.
        var free = Stance.With(ArmsWhileWalking);
        // Shared by the release at 1.1 and the deeper follow-through after it. HoldVictim ends at
        // that release and begins at 0.28, when the left hand is stretched out, so its times have
        // to follow these two keyframes.
        var hurled = free.Lunge(bow: 36, twist: 40, depth: 0.26f).LeftHand(0.1f, -0.35f, 0.9f, pitch: -50);
        return new Motion("grab", Stance)
            .Keyframe(
                0.16f,
                free.BendTrunk(bow: 6, twist: -25, sink: 0.14f, forward: -0.05f)
                    .LeftHand(-0.45f, -0.2f, 0.1f, pitch: -70)
            )
            .Keyframe(0.28f, free.Lunge(bow: 20, twist: 45).LeftHand(0.05f, 0, 0.98f, pitch: -90), Ease.In)
            .Keyframe(
                0.42f,
                free.Lunge(bow: 12, twist: 30, depth: 0.24f).LeftHand(0, -0.1f, 0.75f, pitch: -90),
                Ease.Out
            )
            .Keyframe(
                0.74f,
                free.BendTrunk(bow: -12, twist: 10, sink: 0.08f)
                    .TurnHead(-18)
                    .LeftHand(-0.15f, 0.75f, 0.6f, pitch: -140)
            )
            .Keyframe(
                0.96f,
                free.BendTrunk(bow: -20, twist: -25, sink: 0.1f, forward: -0.08f)
                    .TurnHead(-10)
                    .LeftHand(-0.35f, 0.9f, 0.1f, pitch: -170)
            )
            .Keyframe(1.1f, hurled, Ease.In)
            .Keyframe(
                1.28f,
                hurled.Lunge(bow: 42, twist: 48, depth: 0.3f).LeftHand(0.25f, -0.6f, 0.65f, pitch: -30),
                Ease.Out
            )
            .Keyframe(1.65f, Stance)
            .HoldVictim(from: 0.28f, to: 1.1f);
    }

    /// <summary>
    /// The body is knocked back within 0.09 seconds, swings forward past the upright at 0.24 and is
    /// back in Stance at 0.44. The eyes are shut only in the first of these poses.
    /// </summary>
    public Motion Flinch() =>
        new Motion("hit", Stance)
            .Keyframe(
                0.09f,
                Stance
                    .BendTrunk(bow: -20, twist: 35, sink: 0.09f, forward: -0.1f)
                    .TurnHead(nod: -22, turn: 10)
                    .CloseEyes(),
                Ease.Out
            )
            .Keyframe(0.24f, Stance.BendTrunk(bow: 16, twist: 15, sink: 0.13f, forward: -0.04f).TurnHead(10))
            .Keyframe(0.44f, Stance);

    /// <param name="addedWhenLying">Added to the pose on the ground, for example to flatten a cape.</param>
    public Motion Die(Pose? addedWhenLying = null)
    {
        // Without an extra pose, Pose.Rest is added, which changes nothing. The addition starts at
        // 0.9, when the body tips over, so a cape isn't flattened while the person still kneels.
        var lying = addedWhenLying ?? Pose.Rest;
        // The later poses are built from this one, so they inherit its closed eyes.
        var kneeling = Stance
            .BendTrunk(bow: 32, twist: 0, sink: 0.3f, forward: -0.05f)
            .TurnHead(35)
            .BothHands(0.45f, -0.8f, 0.2f, pitch: 15, yaw: 50)
            .CloseEyes();
        // The hips drop to their lying height at 1.02, bounce up to 0.23 at 1.14 and settle at
        // 1.3. There is no way back to Stance: the motion ends with the body on the ground and the
        // head rolled to the side.
        return new Motion("die", Stance)
            .Keyframe(0.14f, ThrownBack(Stance), Ease.Out)
            .Keyframe(0.55f, kneeling)
            .Keyframe(0.7f, kneeling.BendTrunk(bow: 12, twist: 0, sink: 0.33f, forward: -0.16f).TurnHead(-20))
            .Keyframe(0.9f, HalfLying(kneeling, hipHeight: 0.4f) + lying, Ease.In)
            .Keyframe(1.02f, kneeling.LyingOnBack() + lying, Ease.Linear)
            .Keyframe(1.14f, kneeling.LyingOnBack(pitch: -85, hipHeight: 0.23f).TurnHead(14) + lying, Ease.Out)
            .Keyframe(1.3f, kneeling.LyingOnBack() + lying, Ease.In)
            .Keyframe(1.7f, kneeling.LyingOnBack().TurnHead(nod: 0, turn: 18) + lying);
    }

    /// <summary>
    /// The knock-downs, PinnedDown and Grabbed end in Stance because they pass through
    /// LandAndGetUp. Stunned ends still dazed, and FallOverEdge ends deep below the ground.
    /// </summary>
    public IEnumerable<Motion> HeavyHitReactions() =>
        [
            KnockedDown("power_hit", flightSeconds: 0.2f, height: 0.75f),
            KnockedDown("power_hit_1", flightSeconds: 0.42f, height: 1.9f),
            Stunned(),
            PinnedDown(),
            Grabbed(),
            FallOverEdge(),
        ];

    /// <summary>
    /// Sways to one side and then the other by reversing both the lean and the tilt of the head. It
    /// stops bent over at 1.25 seconds, without a keyframe for Stance.
    /// </summary>
    private Motion Stunned()
    {
        var dazed = Stance.BothHands(0.4f, -0.85f, 0.2f, pitch: 22, yaw: 30).CloseEyes();
        var swayingLeft = dazed
            .BendTrunk(bow: 20, twist: -10, sink: 0.14f, forward: 0, lean: 9)
            .TurnHead(nod: 25, turn: 0, tilt: 16);
        var swayingRight = dazed
            .BendTrunk(bow: 8, twist: 20, sink: 0.1f, forward: -0.04f, lean: -9)
            .TurnHead(nod: 12, turn: 0, tilt: -16);
        return new Motion("power_hit_2", Stance)
            .Keyframe(0.1f, ThrownBack(Stance), Ease.Out)
            .Keyframe(0.45f, swayingLeft)
            .Keyframe(0.85f, swayingRight)
            .Keyframe(1.25f, dazed.BendTrunk(bow: 22, twist: 5, sink: 0.15f).TurnHead(28))
            .ShowEffect(0.1f, "fx_stun");
    }

    private Motion PinnedDown()
    {
        var lying = Stance.CloseEyes().LyingOnBack();
        var struggling = lying.TurnHead(nod: -24, turn: 20).BothHands(0.5f, -0.2f, 0.4f, pitch: -20, yaw: 60);
        var pinned = new Motion("power_hit_3", Stance)
            .Keyframe(0.14f, lying, Ease.In)
            .ShowEffect(0.1f, "fx_pin")
            .Event(0.12f, "BlockByPowerHIT()")
            .Keyframe(0.45f, struggling)
            .Keyframe(0.7f, lying.TurnHead(nod: -24, turn: -20));
        // The body already lies on the ground, so this landing is only a last jolt before getting
        // up. Stance is reached at 0.95 + 1.15 = 2.1 seconds, and the block raised at 0.12 is
        // released at 1.95, shortly before that. Move the release along with landingTime.
        return LandAndGetUp(pinned, landingTime: 0.95f).Event(1.95f, "ReleaseBLOCK()");
    }

    private Motion Grabbed()
    {
        var thrownAway = Stance
            .CloseEyes()
            .LyingOnBack(pitch: -62, hipHeight: 0.6f)
            .BendTrunk(bow: 24, twist: 0, sink: 0.06f);
        // The kicks change every 0.22 seconds until 1.08, and the throw starts at 1.12. Grab lets
        // go of its victim at 1.1, so if both motions start together, their times have to be
        // changed together.
        var grabbed = new Motion("grabbed", Stance)
            .Keyframe(0.2f, HangingInAir, Ease.Out)
            .Keyframe(0.42f, KickingInAir)
            .Keyframe(0.64f, HangingInAir)
            .Keyframe(0.86f, KickingInAir)
            .Keyframe(1.08f, HangingInAir)
            .Travel(time: 1.12f, metres: -2.6f, seconds: 0.45f)
            .Keyframe(1.24f, thrownAway);
        return LandAndGetUp(grabbed, landingTime: 1.4f);
    }

    private Motion FallOverEdge()
    {
        var tippingOver = HangingInAir.Turn("root", pitch: -30).BothHands(0.7f, 0.6f, 0.3f, pitch: -70, yaw: 60);
        var fallenDeep = KickingInAir.Turn("root", pitch: -115).Move("root", 0, -6, 0);
        // The last pose lies six metres down. The ground is ignored for the whole motion, as it
        // would otherwise get in the way of the fall.
        return new Motion("fall", Stance) { IgnoresGroundUntil = float.MaxValue }
            .Keyframe(0.3f, tippingOver, Ease.Out)
            .Keyframe(1.1f, fallenDeep, Ease.In);
    }

    /// <summary>
    /// Shared by Stunned, Die and HangingInAir. BendTrunk turns the head forward by 16.8 degrees to
    /// make up for the bow of -28, and TurnHead adds -32, which leaves it thrown back by about 15.
    /// </summary>
    private static Pose ThrownBack(Pose pose) =>
        pose.BendTrunk(bow: -28, twist: 0, sink: 0.07f, forward: -0.1f)
            .TurnHead(-32)
            .BothHands(0.7f, -0.3f, 0.45f, pitch: -20, yaw: 60)
            .CloseEyes();

    /// <summary>
    /// Halfway between lying and sitting, used both for falling in Die and for getting up. The
    /// lower the hips, the farther out the feet: 0.18 at a hip height of 0.4, and 0.34 at 0.24.
    /// </summary>
    private static Pose HalfLying(Pose pose, float hipHeight) =>
        pose.LyingOnBack(-48, hipHeight)
            .BendTrunk(bow: 16, twist: 0, sink: 0)
            .BothSides(side =>
                side.PlaceFoot("foot_r", 0.08f, 0.32f, 0.58f - hipHeight).Aim("foot_r", pitch: 20, yaw: 20)
            );

    /// <summary>
    /// The left foot does the same as the right one, half a cycle later. The result starts from
    /// Pose.Rest, so callers have to add the trunk and the arms.
    /// </summary>
    private static Pose LegsInGait(float phase, float distance, float groundShare, float lift) =>
        Pose
            .Rest.Stride("foot_r", phase, distance, groundShare, lift, -0.015f)
            .Stride("foot_l", phase: phase + 0.5f, distance, groundShare, lift, 0.015f);

    private Motion CreateRun(string name, float speed, float seconds, float groundShare, float lean, Pose armPose) =>
        Motion
            .Loop(name, seconds, phase =>
            {
                // The bounce peaks when phase is half the ground share, in the middle of the right
                // foot's contact, and again half a cycle later for the left. There the hips are
                // lowest, at a sink of 0.12; between the steps it is 0.05.
                var (swing, bounce) = (Wave(phase + 0.3f), Wave((phase - groundShare / 2) * 2 + 0.25f));
                // Speed times seconds gives the stride that fits AtSpeed. The tremble of the right
                // hand is added after armPose, so it also shows when that pose fixes the hand.
                return LegsInGait(phase, distance: speed * seconds, groundShare, HeelLift)
                        .BendTrunk(
                            bow: lean + bounce * 2,
                            twist: swing * 13,
                            sink: 0.085f + bounce * 0.035f,
                            forward: 0.03f
                        )
                        .RightHand(0.28f, -0.5f - swing * 0.16f, 0.1f - swing * 0.4f, pitch: -50 + swing * 35)
                        .LeftHand(-0.28f, -0.5f + swing * 0.16f, 0.1f + swing * 0.4f, pitch: -50 - swing * 35)
                        .With(armPose) + Pose.Rest.Aim("hand_r", Wave(phase * 2 - 0.15f) * 2.5f);
            })
            .AtSpeed(speed)
            .WithFootsteps(2);

    /// <summary>
    /// Flies up to the given hip height in flightSeconds and comes down in 0.9 times as long. A
    /// flight of 0.2 seconds lands at 0.38 and ends in Stance at 1.53.
    /// </summary>
    private Motion KnockedDown(string name, float flightSeconds, float height) =>
        LandAndGetUp(
            new Motion(name, Stance).Keyframe(
                flightSeconds,
                Stance.CloseEyes().LyingOnBack(-62, height).BendTrunk(bow: 24, twist: 0, sink: 0.06f),
                Ease.Out
            ),
            flightSeconds * 1.9f
        );

    /// <summary>
    /// Appends to a motion that has already begun, so landingTime must be later than its last
    /// keyframe. Callers that add events of their own have to allow for the 1.15 seconds this
    /// takes.
    /// </summary>
    private Motion LandAndGetUp(Motion falling, float landingTime)
    {
        var limp = Stance.CloseEyes();
        var sitting = Stance
            .BendTrunk(bow: 42, twist: 0, sink: 0.62f, forward: -0.25f)
            .BothHands(0.6f, -0.7f, 0, pitch: 0, yaw: 60);
        // The body bounces at 0.1 and is down again at 0.22. The same pose follows at 0.42 to keep
        // it still; without it, getting up would begin straight after the bounce. The eyes open
        // with HalfLying, which starts from Stance instead of limp.
        return falling
            .Keyframe(landingTime, limp.LyingOnBack(), Ease.In)
            .ShowEffect(landingTime, "fx_dust")
            .Keyframe(landingTime + 0.1f, limp.LyingOnBack(pitch: -96, hipHeight: 0.26f), Ease.Out)
            .Keyframe(landingTime + 0.22f, limp.LyingOnBack(), Ease.In)
            .Keyframe(landingTime + 0.42f, limp.LyingOnBack())
            .Keyframe(landingTime + 0.6f, HalfLying(Stance, hipHeight: 0.24f))
            .Keyframe(landingTime + 0.76f, sitting)
            .Keyframe(landingTime + 0.92f, Stance.BendTrunk(bow: 45, twist: 10, sink: 0.32f))
            .Keyframe(landingTime + 1.15f, Stance);
    }
}
