namespace Orvane.Art.Monsters;

/// <summary>
/// A crimson fire drake, six metres from snout to tail. It prowls with its wings half raised, bites, lashes out and
/// breathes fire.
/// </summary>
internal sealed partial class Drake() : Beast("drake", DrakeBones(), 1.8f)
{
    protected override float Pace => 0.86f;

    protected override float Bulk => 1.6f;

    protected override float Girth => 0.55f;

    protected override float EntersFrom => 6;

    protected override Pose Roar => Rearing(30).Turn("head", -14).Jaw(40).With(Wings(14, -8, 0));

    protected override Pose Boast => Rearing(24).Turn("head", 24).Jaw(42).With(Wings(24, -6, -10));

    protected override Shot Shot => new(56, 26, -5);

    /// <summary>
    /// Then: starved and low, breathing in, over its victim, as if to take off, bowing, and spread out like the dawn.
    /// </summary>
    protected override (Pose Pose, Shot Shot)[] Boasts =>
        [
            .. base.Boasts,
            (
                Trunk(0.3f, 0.12f, 6, 14, -24)
                    .Turn("head", -12, -22, 10)
                    .Jaw(46)
                    .With(Wings(46, 10, 0))
                    .Step("hand_r", 0.1f, 0, 0.4f),
                new(-30, -52, 3)
            ),
            (
                Trunk(0.1f, -0.16f, -8, -14, -16).Turn("head", 36, -30).Jaw(24).With(Wings(-6, 34, 30)),
                new(-66, -40, -4)
            ),
            (Rearing(34).Turn("neck", 20).Turn("head", 28).Jaw(40).With(Wings(44, -20, -16)), new(20, -14, -10)),
            (Rearing(16).Raised(0.5f).Turn("head", 20, -16).Jaw(44).With(Wings(-4, -14, -20)), new(-46, -24, -12)),
            (
                Trunk(0.12f, 0, 4, 14, 26)
                    .Turn("head", -4, 14, 16)
                    .Jaw(10)
                    .With(Wings(30, 40, 34))
                    .Step("hand_l", 0, 0.35f, 0.25f)
                    .Aim("hand_l", 40),
                new(40, 14, 0)
            ),
            (Rearing(30).Turn("head", 12, 10).Jaw(50).With(Wings(16, -24, -24)), new(34, 8, -12)),
        ];

    protected override Pose Recoil => base.Recoil.With(Wings(34, 10, 10));

    protected override Pose Thrown =>
        Rearing(20).Turn("neck", -18, 20).Turn("head", -20, 10, 20).Jaw(38).With(Wings(25, 0, 0));

    /// <summary>On its belly, with the neck stretched out and the wings spread over the ground.</summary>
    protected override Pose Dead =>
        Trunk(0.56f, 0, 2, 0)
            .Turn("neck", 46, 14)
            .Turn("throat", 22, 16)
            .Turn("head", -62, 10, 24)
            .Jaw(14)
            .Turn("tail_1", 8, 20)
            .Turn("tail_2", 4, 25)
            .With(Wings(-42, 12, 6))
            .Both(side =>
                side.Step("hand_r", 0.35f, 0, 0.75f)
                    .Aim("hand_r", 0, 30)
                    .Swivel("hand_r", -60)
                    .Step("foot_r", 0.45f, 0, -0.3f)
                    .Aim("foot_r", 0, 50)
            );

    protected override Blow[] Strikes =>
        [
            Ordinary(4.3f, 90, Impact.Shove),
            Ordinary(4.3f, 25, Impact.Shove),
            new(Zone.Around(4.9f), Impact.KnockDown, Flairs.Whirl)
            {
                Tint = Tint.Amber,
                Warns = true,
                Jolt = 0.8f,
            },
            new(Zone.Cone(2.6f, 8, 2.6f, 3.6f), Impact.KnockDown, Flairs.Flames) { Tint = Tint.Fire, Warns = true },
            Hurl(3),
        ];

    protected override Pose Trunk(float sink, float forward, float bow, float neck, float look = 0) =>
        base.Trunk(sink, forward, bow, neck, look)
            .Turn("throat", neck * 0.5f, look * 0.4f)
            .Turn("head", 8 - (bow + neck * 1.5f) * 0.8f, -look * 0.6f)
            .With(Wings(10, 22, 22));

    protected override Pose Breath(float phase) =>
        base.Breath(phase) + Wings(6 * Curves.Wave(phase), 3 * Curves.Wave(phase), -8 * Curves.Wave(phase - 0.15f));

    /// <summary>
    /// Paws move in crosswise pairs, and a wave runs down the spine from the neck to the tip of the tail.
    /// </summary>
    protected override Pose Gait(float phase, float distance)
    {
        float share = 1.05f / distance;
        var spine = Pose
            .Rest.Turn("hips", 0, -5 * Curves.Wave(phase + 0.25f), 3 * Curves.Wave(phase))
            .Turn("chest", 0, 10 * Curves.Wave(phase + 0.25f))
            .Turn("neck", 0, -5 * Curves.Wave(phase + 0.25f))
            .Turn("tail_1", 0, 12 * Curves.Wave(phase))
            .Turn("tail_2", 0, 12 * Curves.Wave(phase - 0.2f));
        float bounce = Curves.Wave(phase * 2 - 0.15f);
        return (
            Trunk(0.14f + 0.03f * bounce, 0, 2, 16 + 3 * Curves.Wave(phase * 2 - 0.35f))
            + spine
            + Wings(-6 * Curves.Wave(phase * 2 - 0.3f), 6, 0)
        )
            .Stride("foot_r", phase, distance, share, 0.26f)
            .Stride("hand_l", phase + 0.04f, distance, share, 0.3f)
            .Stride("foot_l", phase + 0.5f, distance, share, 0.26f)
            .Stride("hand_r", phase + 0.54f, distance, share, 0.3f);
    }

    protected override Motion[] Blows() => [Snap(), Swipe(), Lash(), BreatheFire(), Grab()];

    private static Skeleton DrakeBones()
    {
        var trunk = new Skeleton { Pivot = new(0, 1.2f, 0) }
            .Joint("hips", "root", new(0, 122, -62))
            .Joint("chest", "hips", new(0, 128, 0))
            .Joint("neck", "chest", new(0, 150, 72))
            .Joint("throat", "neck", new(0, 196, 108))
            .Joint("head", "throat", new(0, 238, 128))
            .Joint("jaw", "head", new(0, 226, 142))
            .Joint("weapon", "head", new(0, 228, 200))
            .Joint("wing_r", "chest", new(32, 172, 34))
            .Joint("wingtip_r", "wing_r", new(142, 262, 44))
            .Dangling(
                "tail",
                "hips",
                260,
                0,
                new(0, 120, -100),
                new(0, 102, -160),
                new(0, 82, -218),
                new(0, 74, -272),
                new(0, 92, -350)
            );
        return WithLegs(
                trunk,
                [new(46, 116, 48), new(56, 66, 30), new(54, 16, 52)],
                [new(40, 118, -68), new(54, 74, -36), new(54, 36, -80)]
            )
            .Docked(320)
            .Dock("dock_grab", "head", trunk.At("weapon"));
    }

    private static Pose Wings(float up, float back, float fold) =>
        Pose.Rest.Both(side => side.Turn("wing_r", 0, back, up).Turn("wingtip_r", 0, fold, -fold * 0.9f));

    private Motion Snap()
    {
        Pose Down(float neck, float jaw) =>
            Trunk(0.16f, 0.36f, 6, neck)
                .Turn("head", -neck * 1.05f)
                .Jaw(jaw)
                .With(Wings(30, 25, 10))
                .Step("hand_r", 0, 0, 0.65f)
                .Step("hand_l", 0, 0, 0.25f);
        return new Motion("attack", Stance)
            .Key(0.52f, Trunk(0.12f, -0.22f, -5, -22).Jaw(24).With(Wings(0, 20, 20)))
            .Key(0.7f, Down(36, 50), Ease.In)
            .Key(0.78f, Down(44, 0), Ease.Out)
            .Key(0.98f, Down(40, 0) + Pose.Rest.Turn("head", 0, 12, -22))
            .Key(1.5f, Stance)
            .Strike(0.65f, 0.85f);
    }

    private Motion Swipe() =>
        new Motion("attack_1", Stance)
            .Key(
                0.55f,
                Rearing(24)
                    .Turn("chest", 0, 22, 14)
                    .Step("hand_r", 0.6f, 1.5f, 0)
                    .Aim("hand_r", -50)
                    .With(Wings(26, 5, 5))
            )
            .Key(
                0.7f,
                Trunk(0.04f, 0.3f, -10, 6)
                    .Step("hand_r", 0, 0.8f, 1.3f)
                    .Aim("hand_r", -40)
                    .Step("hand_l", 0, 0.1f, 0.2f)
                    .Jaw(30),
                Ease.In
            )
            .Key(
                0.86f,
                Trunk(0.2f, 0.34f, 6, 14, -20)
                    .Turn("chest", 0, -20, -8)
                    .Step("hand_r", -0.6f, 0, 0.95f)
                    .Step("hand_l", 0, 0, 0.2f),
                Ease.Out
            )
            .Key(1.5f, Stance)
            .Strike(0.64f, 0.84f);

    private Motion Lash()
    {
        var aloft = Trunk(0.04f, 0, 0, 14, 24).Raised(0.45f).With(Wings(-10, 0, 0)).Jaw(24);
        return new Motion("skill", Stance)
            .Key(0.65f, Trunk(0.28f, 0, 5, 18, -34).Turn("tail_1", 0, -35).With(Wings(40, 15, 10)))
            .Key(0.86f, aloft.Turn("root", 0, 85), Ease.In)
            .Key(1.22f, aloft.Turn("root", 0, 300), Ease.Even)
            .Key(1.36f, Stance.Turn("root", 0, 360), Ease.Even)
            .Effect(1.36f, "fx_slam")
            .Key(1.54f, Crouch.Turn("root", 0, 360), Ease.Out)
            .Key(2.1f, Stance.Turn("root", 0, 360))
            .Strike(0.85f, 1.35f);
    }

    private Motion BreatheFire()
    {
        Pose Blowing(float look) => Trunk(0.2f, 0.14f, 5, 30).Turn("head", -44, look).Jaw(42).With(Wings(24, -4, 0));
        return new Motion("skill_1", Stance)
            .Key(0.3f, Crouch)
            .Effect(0.3f, "fx_cast_fire")
            .Key(0.85f, Roar.Jaw(12).Turn("neck", -8))
            .Key(1.05f, Rearing(33).Turn("neck", -12).Jaw(16).With(Wings(34, 6, 0)))
            .Key(1.26f, Blowing(0), Ease.In)
            .Effect(1.26f, "fx_drake_breath")
            .Key(1.6f, Blowing(7))
            .Key(2, Blowing(-7))
            .Key(2.35f, Blowing(0))
            .Key(2.95f, Stance)
            .Strike(1.3f, 2.35f);
    }

    /// <summary>Takes the victim in its jaws, shakes it and flings it away.</summary>
    private Motion Grab()
    {
        Pose Shaken(float look) => Trunk(0.08f, -0.1f, -6, -8, look).Jaw(16).With(Wings(30, 5, 5));
        return new Motion("grab", Stance)
            .Key(0.14f, Trunk(0.12f, -0.1f, -2, -8).Jaw(40))
            .Key(0.3f, Trunk(0.2f, 0.25f, 6, 40).Turn("head", -42).Jaw(16), Ease.In)
            .Key(0.58f, Shaken(24))
            .Key(0.76f, Shaken(-24))
            .Key(0.96f, Shaken(36))
            .Key(1.1f, Trunk(0.18f, 0.2f, 4, 26, -20).Jaw(46), Ease.In)
            .Key(1.35f, Trunk(0.2f, 0.16f, 4, 22, -32).Jaw(30), Ease.Out)
            .Key(1.85f, Stance)
            .Hold(0.3f, 1.1f);
    }
}
