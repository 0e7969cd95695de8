/*
 * Assembles the same kind of motion for each blow: slow wind-up keys, a fast strike, a
 * follow-through that eases out, and a return to Stance. Key, Effect and Strike times are all
 * multiplied by tempo, so a change of tempo stretches the motion without shifting the hit against
 * the poses. Each Strike span opens at or just before a fast key and closes before the recovery
 * key that follows the hit. Grab has no tempo and marks a Hold span instead. Stamp finishes what
 * Stamping begins.
 */
namespace Orvane.Art.Monsters;

// Blows with a weapon in the right hand. Each winds up for long enough to be seen coming; a tempo above 1 is slower.
internal abstract partial class Biped
{
    /// <summary>From behind the head, straight down.</summary>
    protected Motion Chop(string clip, float tempo) =>
        new Motion(clip, Stance)
            .Key(0.16f * tempo, Trunk(-8, 28, 0.08f, -0.08f).Right(0.5f, 0.25f, 0.4f, -100, 10))
            .Key(0.38f * tempo, Trunk(-24, 42, 0.05f, -0.16f, 8).Right(0.35f, 0.8f, -0.2f, -190, 10).Jaw(12))
            .Key(0.46f * tempo, Lunge(4, 5, 0.16f).Right(0.2f, 0.65f, 0.7f, -85).Jaw(24), Ease.In)
            .Key(0.52f * tempo, Lunge(26, -28).Right(-0.05f, -0.3f, 0.92f, 8, -8).Jaw(24), Ease.Even)
            .Key(0.68f * tempo, Lunge(32, -36, 0.3f).Right(-0.15f, -0.5f, 0.75f, 20, -14).Jaw(10), Ease.Out)
            .Key(1.05f * tempo, Stance)
            .Strike(0.45f * tempo, 0.58f * tempo);

    /// <summary>Flat, from far right to far left.</summary>
    protected Motion Sweep(string clip, float tempo) =>
        new Motion(clip, Stance)
            .Key(0.36f * tempo, Trunk(-4, 68, 0.2f, -0.14f).Right(0.75f, 0.05f, -0.5f, -25, 150, 80).Jaw(10))
            .Key(0.45f * tempo, Lunge(8, 15, 0.2f).Right(0.8f, -0.15f, 0.55f, -5, 65, 85).Jaw(22), Ease.In)
            .Key(0.51f * tempo, Lunge(14, -30).Right(-0.05f, -0.2f, 0.97f, 3, -15, 85).Jaw(22), Ease.Even)
            .Key(
                0.7f * tempo,
                Lunge(16, -62).Right(-0.7f, -0.22f, 0.5f, 5, -100, 85).Left(-0.5f, -0.5f, -0.4f, 10, -70),
                Ease.Out
            )
            .Key(1.08f * tempo, Stance)
            .Strike(0.43f * tempo, 0.6f * tempo);

    /// <summary>A jump that ends with the weapon in the ground.</summary>
    protected Motion LeapingSmash(string clip, float tempo, float height, string effect)
    {
        // Used for the landing and for the settling after it, so a change here alters both keys.
        var landed = Trunk(40, -10, 0.42f, 0.12f)
            .Right(-0.1f, -0.45f, 0.85f, 10)
            .Left(-0.6f, -0.3f, -0.3f, 0, -40)
            .Jaw(20);
        // With tempo 1.5, the take-off is at 0.63, the top of the leap at 0.99, the landing at
        // 1.29, and the strike lasts from 1.2 to 1.41. Only the Leap key uses height, and tempo
        // does not affect it.
        return new Motion(clip, Stance)
            .Key(0.34f * tempo, Crouch.Arms(0.4f, -0.6f, -0.45f, 0, 40))
            .Key(0.42f * tempo, Trunk(0, 0, 0).Arms(0.4f, 0.1f, 0.7f, -90), Ease.In)
            .Key(0.66f * tempo, Leap(-30, height).Arms(0.2f, 0.85f, -0.2f, -195).Jaw(28), Ease.Out)
            .Key(0.8f * tempo, Trunk(12, 0).Arms(0.1f, 0.5f, 0.8f, -75).Jaw(28), Ease.In)
            .Key(0.86f * tempo, landed, Ease.Even)
            .Effect(0.84f * tempo, effect)
            .Key(1.1f * tempo, landed + Pose.Rest.Turn("chest", 4), Ease.Out)
            .Key(1.5f * tempo, Stance)
            .Strike(0.8f * tempo, 0.94f * tempo);
    }

    /// <summary>Snatches with the left hand, shakes the victim before its face and hurls it down.</summary>
    protected Motion Grab()
    {
        // Only the second Trunk value and the sideways place of the hand depend on side: 20 and
        // -0.03 for 1, but 0 and -0.27 for -1.
        Pose Shown(float side) =>
            Trunk(-10, 10 + side * 10).Turn("head", -18, -20).Left(-0.15f + side * 0.12f, 0.3f, 0.75f, -120).Jaw(26);
        // Hold begins with the first Lunge key and ends with the second. The two shakes and the
        // overhead swing lie between them, so retiming either lunge means changing Hold as well.
        return new Motion("grab", Stance)
            .Key(0.16f, Trunk(4, -25, 0.16f, -0.08f).Left(-0.6f, -0.3f, 0, -50))
            .Key(0.3f, Lunge(28, 40).Left(0.1f, -0.35f, 0.92f, -70).Jaw(14), Ease.In)
            .Key(0.6f, Shown(1))
            .Key(0.74f, Shown(-1))
            .Key(0.94f, Trunk(-22, -30, 0.08f, -0.12f).Left(-0.35f, 0.88f, 0.1f, -170).Jaw(12))
            .Key(1.1f, Lunge(30, 36).Left(0.05f, -0.4f, 0.9f, -60).Jaw(28), Ease.In)
            .Key(1.35f, Lunge(34, 44, 0.3f).Left(0.2f, -0.55f, 0.7f, -40), Ease.Out)
            .Key(1.85f, Stance)
            .Hold(0.3f, 1.1f);
    }

    /// <summary>Twice around in one hop, with the arms flung out.</summary>
    protected Motion Whirl(string clip, float tempo)
    {
        var wound = Trunk(10, 65, 0.3f).Right(0.6f, -0.2f, -0.6f, -10, 150, 80);
        // The hop of 0.18 is independent of tempo, and the pose is shared by the keys at 0.62 and
        // 1.1, between which only the root turns.
        var flung = Leap(-6, 0.18f).Right(0.97f, -0.15f, 0.1f, 0, 85, 85).Left(-0.9f, -0.1f, 0, 0, -85).Jaw(24);
        var spent = Trunk(20, -50, 0.32f).Right(-0.5f, -0.3f, 0.7f, 5, -70, 85);
        // At tempo 1, the root turns 570 degrees in 0.48 and then the last 80 degrees in 0.1, so
        // the spin slows down as the feet reach the ground. The yaw must remain at -720 to the
        // end, because a final 0 would put two turns between neighbouring keys.
        return new Motion(clip, Stance)
            .Key(0.5f * tempo, wound)
            .Key(0.62f * tempo, flung.Turn("root", 0, -70), Ease.In)
            .Key(1.1f * tempo, flung.Turn("root", 0, -640), Ease.Even)
            .Key(1.2f * tempo, Trunk(8, -20).Right(0.6f, -0.2f, 0.7f, 0, 30, 85).Turn("root", 0, -720), Ease.Even)
            .Effect(1.2f * tempo, "fx_dust")
            .Key(1.36f * tempo, spent.Turn("root", 0, -720), Ease.Out)
            .Key(1.75f * tempo, Stance.Turn("root", 0, -720))
            .Strike(0.58f * tempo, 1.24f * tempo);
    }

    /// <summary>Heaves one knee up and stamps, which hurts all around.</summary>
    protected Motion Stamp(string clip, float tempo) =>
        Stamping(new Motion(clip, Stance), tempo).Key(1.3f * tempo, Stance).Strike(0.66f * tempo, 0.78f * tempo);

    /// <summary>
    /// Adds neither Stance nor Strike, so the caller ends the motion itself, as Stamp does with
    /// Stance at 1.3. Keys already in the motion should come before 0.18 times tempo.
    /// </summary>
    protected Motion Stamping(Motion motion, float tempo)
    {
        // Foot offsets are multiples of LegLength, the drop from hip to ankle: with a LegLength of
        // 0.5, the foot is lifted by 0.35.
        var heaved = Trunk(-18, 10, 0.04f, -0.12f, -12)
            .Arms(0.75f, 0.25f, 0.2f, -100, 40)
            .Jaw(14)
            .Step("foot_l", -0.25f * LegLength, 0.7f * LegLength, 0.45f * LegLength)
            .Aim("foot_l", -15, -20);
        // The foot moves only 0.05 leg lengths sideways from its place in heaved, and otherwise
        // straight down.
        var stamped = Trunk(24, 0, 0.34f, 0.12f, 5)
            .Arms(0.6f, -0.6f, 0.15f, -20, 40)
            .Jaw(28)
            .Step("foot_l", -0.2f * LegLength, 0, 0.45f * LegLength);
        // The stamped pose and the slam effect share the time 0.67, so they coincide at any tempo;
        // keep the two numbers equal.
        return motion
            .Key(0.18f * tempo, Trunk(8, 12, 0.2f, -0.08f))
            .Key(0.55f * tempo, heaved)
            .Key(0.67f * tempo, stamped, Ease.In)
            .Effect(0.67f * tempo, "fx_slam")
            .Key(0.9f * tempo, stamped + Pose.Rest.Turn("chest", 6), Ease.Out);
    }
}
