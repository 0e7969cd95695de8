/*
 * Models and animates a giant spider on eight jointed legs. LegBearings is the shared source for
 * them: SpiderBones turns its four angles into bones named leg, knee and tip with a pair number
 * from 1, and ModelBody, GaitPose and Curled loop over the same numbers. Much of the code spells
 * out the right side and lets BothSides or Mirrored supply the left. Apart from breathing, the
 * poses start from BendBody, directly or through Rearing and Curled, and the four attack motions
 * string such poses along a timeline. The fangs hang on hand_r and its mirror, so turning the
 * hands opens and closes them.
 */
namespace Orvane.Art.Monsters;

internal sealed class Spider() : Monster("spider", SpiderBones(), shadowRadius: 0.95f)
{
    private static readonly Paint Shell = new(Paint.Rgb(0x372A50), Gloss: 0.55f);
    private static readonly Paint Plum = new(Paint.Rgb(0x703490), Gloss: 0.45f);
    private static readonly Paint Venom = Paint.Glowing(rgb: 0x62C41E, glow: 0.25f);

    /// <summary>
    /// Directions of the four right legs in degrees, from front to back: 0 is straight ahead, and 90 is to the right.
    /// The left legs are mirror images.
    /// </summary>
    private static readonly float[] LegBearings = [32, 68, 104, 140];

    protected override float GaitSeconds => 0.36f;

    protected override float ExtraSpacing => 0.5f;

    protected override int FootstepsPerCycle => 1;

    protected override float EntranceHeight => 3;

    protected override Pose Stance => BendBody(rise: 0, forward: 0, bow: 0);

    protected override Pose Crouch => BendBody(rise: -0.15f, forward: -0.08f, bow: 5, fangs: 12);

    protected override Pose Roar => Rearing(degrees: 30, legs: 0.75f);

    protected override CameraAngle BoastCamera => new(FromDegrees: 48, ToDegrees: 20, DegreesFromAbove: 3);

    protected override Pose Recoiling =>
        Rearing(degrees: 16, legs: 0.3f)
        + Pose.Rest.Move("hips", 0, -0.06f, -0.12f).Turn("hips", pitch: 0, yaw: 14, roll: 8);

    protected override Pose Thrown => Curled(0.2f).Turn("root", pitch: 0, yaw: 0, roll: 85).RaisedBy(0.5f);

    /// <summary>
    /// A roll of 176 degrees lays the curled body on its back, slightly off level, and the drop of
    /// 0.17 brings it down towards the ground.
    /// </summary>
    protected override Pose Dead =>
        Curled(0.8f).Turn("root", pitch: 0, yaw: 0, roll: 176).RaisedBy(-0.17f).Turn("abdomen", pitch: -30);

    protected override Attack[] Attacks =>
        [
            BasicAttack(reach: 2, roll: 90),
            BasicAttack(reach: 2, roll: 60),
            new(Zone.Ahead(distance: 1.2f, radius: 1.1f), HitReaction.Stun, EffectLayers.Shock) { Tint = Tint.Poison },
            new(Zone.Around(2), HitReaction.KnockDown, EffectLayers.Shock) { Tint = Tint.Poison },
        ];

    /// <summary>
    /// The front feet tap in turn. Wave * 3 - 2 is above zero just while the wave is past 2/3, and
    /// at 1 it lifts the right foot by 0.14. The left foot uses the negated wave, so it taps in the
    /// other half of the cycle.
    /// </summary>
    protected override Pose BreathingPose(float phase) =>
        Pose
            .Rest.Move("hips", 0.02f * Curves.Wave(phase), 0.015f * Curves.Wave(phase * 2), 0)
            .Turn("abdomen", 4 * Curves.Wave(phase * 2 - 0.2f), 4 * Curves.Wave(phase - 0.2f))
            .ScaleEvenly("abdomen", 1 + 0.02f * Curves.Wave(phase * 2))
            .BothSides(side => side.Turn("hand_r", pitch: 0, yaw: 0, roll: 9 * Curves.Wave(phase * 4)))
            .PlaceFoot("tip1_r", 0, 0.14f * Math.Max(0, Curves.Wave(phase) * 3 - 2), 0)
            .PlaceFoot("tip1_l", 0, 0.14f * Math.Max(0, -Curves.Wave(phase) * 3 - 2), 0);

    protected override Pose GaitPose(float phase, float distance)
    {
        var pose = BendBody(-0.03f + 0.012f * Curves.Wave(phase * 2), forward: 0, bow: 2)
            .Turn("hips", pitch: 2, 3 * Curves.Wave(phase))
            .Turn("abdomen", pitch: 6, -7 * Curves.Wave(phase - 0.1f));
        for (int pair = 1; pair <= LegBearings.Length; pair++)
        {
            // Steps of 0.54 put neighbouring pairs nearly opposite. At phase 0 the right legs
            // start at 0.54, 0.08, 0.62 and 0.16, leaving out whole cycles, and the left ones half
            // a cycle away. So right 1 and 3 move with left 2 and 4, and the other four legs
            // alternate with them.
            float start = phase + pair * 0.54f;
            // Gives -0.12, -0.04, 0.04 and 0.12, which draws the front feet back and the hind feet
            // forward. The 2.5 is the mean of pairs 1 to 4, so it has to change with the number of
            // bearings.
            float inwards = (pair - 2.5f) * 0.08f;
            pose = pose.Stride(
                    foot: $"tip{pair}_r",
                    phase: start,
                    distance,
                    groundShare: 0.54f / distance,
                    lift: 0.16f,
                    z: inwards
                )
                .Stride(
                    foot: $"tip{pair}_l",
                    phase: start + 0.5f,
                    distance,
                    groundShare: 0.54f / distance,
                    lift: 0.16f,
                    z: inwards
                );
        }

        return pose;
    }

    protected override Motion[] AttackMotions() => [Bite(), Stab(), Sting(), Drop()];

    protected override void ModelBody()
    {
        With(Shell, "chest").Ball(centre: new(0, 43, 4), radii: new(24, 16, 28), sides: 8, bands: 4);
        AttachTo("abdomen", Abdomen);
        BothSides(() =>
        {
            for (int pair = 1; pair <= LegBearings.Length; pair++)
                Leg(pair);
        });
        AttachTo("head", Head, scale: 1.22f);
    }

    /// <summary>
    /// Static, because it fills a base constructor argument before the instance exists. Pivot is in
    /// metres and lies just above the hips, which are placed at 43 centimetres. Left bones are not
    /// listed, though GaitPose names tips ending in _l, so it counts on mirrored ones.
    /// </summary>
    private static Skeleton SpiderBones()
    {
        var bones = new Skeleton { Pivot = new(0, 0.45f, 0) }
            .AddJoint("hips", "root", new(0, 43, 0))
            .AddJoint("chest", "hips", new(0, 43, 4))
            .AddJoint("abdomen", "hips", new(0, 48, -18))
            .AddJoint("head", "chest", new(0, 46, 28))
            .AddJoint("hand_r", "head", new(10, 42, 54))
            .AddJoint("weapon", "head", new(0, 38, 52));
        foreach (var (index, bearing) in LegBearings.Index())
        {
            var (x, z) = MathF.SinCos(float.DegreesToRadians(bearing));
            // Goes far along the bearing from a centre 6 ahead of the origin. For 32 degrees x is
            // 0.53 and z 0.85, so the tip at 90 lands near (48, 0, 82).
            Vector3 Out(float far, float y) => new(x * far, y, z * far + 6);
            int pair = index + 1;
            bones
                .AddJoint($"leg{pair}_r", "hips", Out(far: 19, 42))
                .AddJoint($"knee{pair}_r", $"leg{pair}_r", Out(far: 54, 76))
                .AddJoint($"tip{pair}_r", $"knee{pair}_r", Out(far: 90, 0))
                .AddLeg($"tip{pair}_r", Vector3.UnitY);
        }

        return bones.AddDocks(125);
    }

    /// <summary>
    /// The abdomen hangs on the hips, so it turns back by 0.6 of the bow: with a bow of 30 it tilts
    /// by 12. Positive fangs spread them, and a negative value, as at the end of Bite, closes them.
    /// </summary>
    private static Pose BendBody(float rise, float forward, float bow, float fangs = 0) =>
        Pose
            .Rest.Move("hips", 0, rise, forward)
            .Turn("hips", bow)
            .Turn("abdomen", -bow * 0.6f)
            .BothSides(side => side.Turn("hand_r", pitch: -fangs, yaw: 0, roll: fangs));

    private static Pose Rearing(float degrees, float legs) =>
        BendBody(rise: 0.1f, forward: -0.12f, bow: -degrees, fangs: 35)
            .BothSides(side =>
                side.PlaceFoot("tip1_r", -0.05f, legs * 1.45f, -0.25f).PlaceFoot("tip2_r", -0.05f, legs * 0.6f, 0)
            );

    /// <summary>
    /// Reads the rest positions in Bones, so it needs an instance. Moving a foot by minus share of
    /// its position pulls it towards the middle: 0.8 leaves a fifth of the distance.
    /// </summary>
    private Pose Curled(float share) =>
        Enumerable
            .Range(1, LegBearings.Length)
            .Aggregate(BendBody(rise: 0, forward: 0, bow: 0, fangs: 20), (pose, pair) =>
            {
                var inwards = Bones.PositionOf($"tip{pair}_r") * -share;
                // Odd pairs go 0.06 lower, which keeps neighbouring feet from meeting in one spot:
                // a share of 0.8 gives about -0.25 for odd pairs and -0.19 for even ones.
                return pose.BothSides(side =>
                    side.PlaceFoot(foot: $"tip{pair}_r", inwards.X, -0.3f * share * share - pair % 2 * 0.06f, inwards.Z)
                );
            });

    private Motion Bite()
    {
        // The front feet go forward by the same 0.34 as the body, so they stay in place beneath
        // it. The fangs go from 40 to -14 between the two uses, which makes the snap.
        Pose Down(float rise, float fangs) =>
            BendBody(rise, forward: 0.34f, bow: 12, fangs)
                .BothSides(side => side.PlaceFoot("tip1_r", -0.08f, 0, 0.34f));
        return new Motion("attack", Stance)
            .Keyframe(0.4f, Roar)
            .Keyframe(0.52f, Down(rise: -0.04f, fangs: 40), Ease.In)
            .Keyframe(0.64f, Down(rise: -0.1f, fangs: -14), Ease.Out)
            .Keyframe(1, Stance)
            .HitWindow(from: 0.47f, to: 0.62f);
    }

    /// <summary>
    /// Strikes with the right front leg, then with the left by mirroring the same two poses. One
    /// hit window, 0.41 to 0.72, covers both blows, at 0.45 and 0.68.
    /// </summary>
    private Motion Stab()
    {
        var raised = BendBody(rise: 0.06f, forward: -0.08f, bow: -12, fangs: 20)
            .Turn("hips", pitch: -12, yaw: 16, roll: 8)
            .PlaceFoot("tip1_r", -0.05f, 1.05f, -0.3f);
        var driven = BendBody(rise: -0.05f, forward: 0.3f, bow: 6, fangs: 30)
            .Turn("hips", pitch: 6, yaw: -18, roll: -4)
            .PlaceFoot("tip1_r", -0.42f, 0.1f, 0.62f);
        return new Motion("attack_1", Stance)
            .Keyframe(0.34f, raised)
            .Keyframe(0.45f, driven, Ease.In)
            .Keyframe(0.58f, raised.Mirrored())
            .Keyframe(0.68f, driven.Mirrored(), Ease.In)
            .Keyframe(0.8f, driven.Mirrored())
            .Keyframe(1.1f, Stance)
            .HitWindow(from: 0.41f, to: 0.72f);
    }

    private Motion Sting()
    {
        // The head's pitch of -22 nearly cancels the bow of 26 it inherits from the hips, so the
        // face stays almost level while the abdomen swings.
        var arched = BendBody(rise: 0.04f, forward: 0.12f, bow: 26, fangs: 30)
            .Turn("abdomen", pitch: 74)
            .Turn("head", pitch: -22);
        return new Motion("skill", Stance)
            .Keyframe(0.5f, Crouch.Turn("abdomen", pitch: 28).ScaleEvenly("abdomen", size: 1.2f))
            .ShowEffect(0.2f, "fx_cast_poison")
            .Keyframe(0.66f, arched.Scale("abdomen", 0.85f, 0.85f, 1.15f), Ease.In)
            .Keyframe(0.9f, arched, Ease.Overshoot)
            .Keyframe(1.35f, Stance)
            .HitWindow(from: 0.64f, to: 0.82f);
    }

    /// <summary>
    /// Leaps 1.1 high with the legs drawn in, lands at 0.96 and sinks under the impact. The hit
    /// window reaches from 0.04 before the landing to 0.12 after it.
    /// </summary>
    private Motion Drop() =>
        new Motion("skill_1", Stance)
            .Keyframe(0.42f, BendBody(rise: -0.2f, forward: 0, bow: 0, fangs: 20))
            .Keyframe(0.74f, Curled(0.3f).Turn("root", pitch: -14).RaisedBy(1.1f), Ease.Out)
            .Keyframe(0.96f, Stance, Ease.In)
            .ShowEffect(0.96f, "fx_dust")
            .Keyframe(
                1.06f,
                BendBody(rise: -0.22f, forward: 0, bow: 4, fangs: 35).Turn("abdomen", pitch: -10),
                Ease.Out
            )
            .Keyframe(1.45f, Stance)
            .HitWindow(from: 0.92f, to: 1.08f);

    private void Leg(int pair)
    {
        var (hip, knee, tip) = (
            JointPosition($"leg{pair}_r"),
            JointPosition($"knee{pair}_r"),
            JointPosition($"tip{pair}_r")
        );
        var outwards = Vector3.Normalize((tip - hip) with { Y = 0 });
        // Level and at right angles to the leg. Both tubes take it as front, so their six-sided
        // sections line up at the knee. Normalize needs hip and tip to be apart on the level;
        // SpiderBones puts 71 between them.
        var across = Vector3.Cross(outwards, Vector3.UnitY);
        Vector3 Shin(float share) => CurvePoint(knee, bend: (knee + tip) / 2 + outwards * 16, to: tip, share);
        With(Shell, $"leg{pair}_r")
            .Tube(
                rings:
                [
                    RoundSection(hip, radius: 4.6f),
                    RoundSection(Vector3.Lerp(hip, knee, 0.6f), radius: 6),
                    RoundSection(knee, radius: 4.6f, Plum),
                ],
                sides: 6,
                front: across,
                capFirst: false,
                capLast: false
            );
        // The negative first share runs the curve back beyond the knee to a point of radius zero,
        // a spur. The ring of 7.4 swallows the upper tube's end of 4.6, so no cap is needed there.
        With(Shell, $"knee{pair}_r")
            .Tube(
                rings:
                [
                    RoundSection(Shin(-0.16f), radius: 0, Venom),
                    RoundSection(Shin(0.02f), radius: 7.4f, Plum),
                    RoundSection(Shin(0.3f), radius: 6),
                    RoundSection(Shin(0.55f), radius: 4.6f),
                    RoundSection(Shin(0.6f), radius: 5.2f, Plum),
                    RoundSection(tip, radius: 0, Ink),
                ],
                sides: 6,
                front: across,
                capFirst: false,
                capLast: false
            );
    }

    private void Abdomen()
    {
        // The pitch of -70 turns the local front mostly upwards, so marks and spikes placed on it
        // show on the spider's back, and the last thorn, along local y, points backwards.
        Body.AddPlaced(position: new(0, 16, -36), turn: Turns.Euler(-70), scale: 1, () =>
        {
            With(Shell).Ball(Vector3.Zero, radii: new(36, 44, 32), sides: 14, bands: 8);
            Spray(Plum, new(0, 0, 34), new(36, 52, 30));
            BothSides(() =>
            {
                for (int chevron = 0; chevron < 3; chevron++)
                {
                    // y goes 20, 3, -14 and width 15, 19, 15, so the middle mark is the widest.
                    // Its points start and end at x 0, where the mirrored half completes the
                    // chevron.
                    float y = 20 - chevron * 17;
                    float width = 19 - Math.Abs(chevron - 1) * 4;
                    FlatMark(Venom, (0, y - 3), (width * 0.5f, y - 7), (width, y - 14), (width * 0.6f, y), (0, y + 8));
                }

                With(Shell);
                for (int spike = 0; spike < 3; spike++)
                {
                    Thorn(
                        FrontPoint(27 - Math.Abs(spike - 1) * 4, 19 - spike * 19, lift: -3),
                        direction: new(11, 6 - spike * 3, 14),
                        radius: 5.4f,
                        sides: 4
                    );
                }
            });
            With(Ivory);
            Thorn(root: new(0, 40, 0), direction: new(0, 20, 3), radius: 6, sides: 5);
        });
    }

    private void Head()
    {
        With(Shell, "head").Ball(centre: new(0, 3, 8), radii: new(20, 17, 18), sides: 12, bands: 6);
        Spray(Plum, centre: new(0, 14, 12), radii: new(22, 16, 22), strength: 0.8f);
        BothSides(() =>
        {
            With(Paint.Glowing(rgb: 0xF0241E, glow: 0.5f), "head")
                .Ball(FrontPoint(4.6f, 14.6f), radii: new(2.4f), sides: 5, bands: 3);
            Body.Ball(FrontPoint(16.4f, 7), radii: new(2.6f), sides: 5, bands: 3);
            Eye(
                FrontPoint(7.6f, 5),
                size: 5,
                iris: Paint.Glowing(rgb: 0xFF4A1E, glow: 0.5f),
                brow: Shell * 0.7f,
                outwards: 24
            );
            // Drawn in the head's frame but bound to the hand bone, so the fangs ride on the head
            // and still open with BendBody.
            With(Plum, "hand_r").Ball(centre: new(8.5f, -8, 23), radii: new(6.4f, 8, 6.4f), sides: 6, bands: 3);
            With(Ivory)
                .Spike(
                    root: new(9, -12, 25),
                    bend: new(13, -19, 32),
                    tip: new(3, -25, 30),
                    width: 4,
                    thickness: 4,
                    tipPaint: Venom
                );
        });
    }
}
