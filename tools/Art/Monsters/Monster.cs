namespace Orvane.Art.Monsters;

/// <summary>
/// One kind of monster. It models its body, shows a few telling poses, and brings its own gait and blows;
/// the clips that all monsters need are made from those poses.
/// </summary>
internal abstract partial class Monster(string name, Skeleton bones, float shadowRadius)
{
    /// <summary>The number of the second volume, which reaches further than the weapon: all around, or along a breath or a tail.</summary>
    protected const int Wide = 1;

    private const float DashFactor = 1.6f;
    private const float Heavy = 1.3f;
    private const float EntranceSeconds = 1.8f;

    private readonly Figure figure = new(name, bones) { ShadowRadius = shadowRadius };

    protected Skeleton Bones { get; } = bones;

    /// <summary>The metres a second at which its feet stand still on the ground.</summary>
    protected virtual float Speed => 3;

    /// <summary>Seconds for one round of its gait.</summary>
    protected abstract float Pace { get; }

    /// <summary>Stretches the time of its reactions. From <see cref="Heavy"/> on, a heavy blow only makes it stagger.</summary>
    protected virtual float Bulk => 1;

    /// <summary>How many steps are heard in one round of its gait.</summary>
    protected virtual int Footfalls => 2;

    /// <summary>The height from which it enters; below 0 it breaks out of the ground.</summary>
    protected virtual float EntersFrom => -Bones.Docks.Max(dock => dock.Position.Y);

    protected abstract Pose Stance { get; }

    protected abstract Pose Crouch { get; }

    protected abstract Pose Roar { get; }

    protected abstract Pose Recoil { get; }

    /// <summary>Off its feet, halfway to <see cref="Dead"/>.</summary>
    protected abstract Pose Thrown { get; }

    protected abstract Pose Dead { get; }

    /// <summary>Its volumes, in the order in which clips number them.</summary>
    protected abstract Edge[] Edges { get; }

    public Figure Make()
    {
        Body.Placed(Vector3.Zero, Quaternion.Identity, Centimetre, Model);
        figure.Edges.AddRange(Edges);
        figure.Motions.AddRange(
        [
            Motion.Loop("idle", 2 * Bulk, phase => Stance + Breath(phase)),
            Run("move", Pace, Speed),
            Run("dash", Pace * 0.78f, Speed * DashFactor),
            Run("ui_enter", Pace, Speed, (int)MathF.Round(EntranceSeconds / Pace)),
            Motion.Loop("ui_sit", 3 * Bulk, phase => Crouch + Breath(phase)),
            LookAround(), Dodge(), Spawn(), Grabbed(), Fall().Sound(0.1f, Cry("die")), Emote().Sound(0.4f * Bulk, Cry("attack")),
            .. Blows().Select(blow => blow.Sound(Math.Max(0, blow.Blows[0].Time - 0.2f * Bulk), Cry("attack"))
                .Swishing(Bulk >= Heavy ? "swing_heavy" : "swing_2")),
            Hit().Sound(0.02f, Cry("hurt")), PowerHit().Sound(0.02f, Cry("hurt")), Die().Sound(0.02f, Cry("die")), Die().Ended("dead"),
        ]);
        return figure;
    }

    /// <summary>A ball around the feet, for stamps and shock waves.</summary>
    protected static Edge Around(float radius) => new("root", -radius, radius, radius);

    protected abstract void Model();

    /// <summary>What is added to the stance while it waits.</summary>
    protected abstract Pose Breath(float phase);

    /// <summary>One round covers that many metres.</summary>
    protected abstract Pose Gait(float phase, float distance);

    /// <summary>"attack", "attack_1", "skill" and "skill_1", and "grab" if it is large enough to lift somebody.</summary>
    protected abstract Motion[] Blows();

    protected virtual Motion Die() => new Motion("die", Stance)
        .Key(0.08f * Bulk, Recoil, Ease.Out)
        .Key(0.3f * Bulk, Thrown)
        .Key(0.52f * Bulk, Dead, Ease.In).Effect(0.52f * Bulk, "fx_dust")
        .Key(0.63f * Bulk, Pose.Mix(Dead, Thrown, 0.14f), Ease.Out)
        .Key(0.76f * Bulk, Dead, Ease.In)
        .Key(1.1f * Bulk, Dead);

    /// <summary>Holds a pose from the motion's end on, shaking its head.</summary>
    protected static Motion Shaking(Motion motion, Pose pose, float seconds)
    {
        const float beat = 0.11f;
        for (int i = 0; i < seconds / beat; i++)
            motion.Key(motion.Length + beat, pose + Pose.Rest.Turn("head", 0, i % 2 * 14 - 7, i % 2 * 8 - 4));
        return motion;
    }

    private string Cry(string kind) => $"{figure.Name}_{kind}";

    private Motion Run(string clip, float seconds, float speed, int rounds = 1) =>
        Motion.Loop(clip, seconds * rounds, phase => FlatFooted(Gait(phase * rounds % 1, speed * seconds)))
            .Moving(speed).Footfalls(Footfalls * rounds, Bulk >= Heavy);

    /// <summary>The heavier it is, the less it tips its feet: long toes would dig into the ground.</summary>
    private Pose FlatFooted(Pose pose) => Bones.Limbs.Where(limb => limb.Tool == null).Select(leg => Bones.Bones[leg.End].Name)
        .Aggregate(pose, (flat, foot) => flat.Aim(foot, flat[foot, Channel.Aim].X / (Bulk * Bulk)));

    private Motion Dodge() => new Motion("dodge", Stance)
        .Key(0.08f * Bulk, Crouch)
        .Key(0.25f * Bulk, Pose.Mix(Stance, Recoil, 0.4f).Raised(0.35f), Ease.Out)
        .Key(0.4f * Bulk, Stance, Ease.In).Effect(0.4f * Bulk, "fx_dust")
        .Key(0.48f * Bulk, Crouch, Ease.Out)
        .Key(0.7f * Bulk, Stance);

    private Motion Emote()
    {
        var motion = Shaking(new Motion("emote", Stance).Key(0.3f * Bulk, Crouch).Key(0.55f * Bulk, Roar, Ease.Snap), Roar, 0.6f * Bulk);
        return motion.Key(motion.Length + 0.45f * Bulk, Stance);
    }

    private Motion Spawn()
    {
        var motion = new Motion("spawn", (EntersFrom < 0 ? Crouch : Roar).Raised(EntersFrom))
        {
            GroundlessUntil = EntersFrom < 0 ? 0.4f * Bulk : 0,
        }.Effect(0, "fx_spawn");
        if (EntersFrom < 0)
            motion.Key(0.4f * Bulk, Roar.Raised(0.3f / Bulk), Ease.Out);
        return motion
            .Key(0.56f * Bulk, Stance, Ease.In).Effect(0.56f * Bulk, "fx_dust")
            .Key(0.68f * Bulk, Crouch, Ease.Out)
            .Key(1.05f * Bulk, Stance);
    }

    private Motion Hit() => new Motion("hit", Stance)
        .Key(0.07f, Pose.Mix(Stance, Recoil, 1 / Bulk), Ease.Out)
        .Key(0.28f, Pose.Mix(Stance, Crouch, 0.25f))
        .Key(0.45f, Stance);

    private Motion PowerHit()
    {
        var motion = new Motion("power_hit", Stance).Key(0.08f, Recoil, Ease.Out);
        if (Bulk >= Heavy)
            return Shaking(motion.Key(0.3f, Pose.Mix(Stance, Recoil, 1.2f)).Key(0.65f, Crouch), Crouch, 0.3f).Key(1.4f, Stance);
        var down = Pose.Mix(Dead, Thrown, 0.06f);
        return motion
            .Key(0.26f, Thrown.Raised(0.25f), Ease.Out)
            .Key(0.48f, down, Ease.In).Effect(0.48f, "fx_dust")
            .Key(0.58f, Pose.Mix(Dead, Thrown, 0.22f), Ease.Out)
            .Key(0.72f, down, Ease.In)
            .Key(0.85f, down)
            .Key(1.05f, Pose.Mix(Dead, Crouch, 0.5f).Raised(0.26f), Ease.Out)
            .Key(1.22f, Crouch, Ease.In)
            .Key(1.5f, Stance);
    }

    private Motion LookAround() => new Motion("ui_sit_action", Crouch)
        .Key(0.4f * Bulk, Pose.Mix(Crouch, Stance, 0.3f) + Pose.Rest.Turn("head", -8, -30))
        .Key(1 * Bulk, Pose.Mix(Crouch, Stance, 0.3f) + Pose.Rest.Turn("head", -8, 30))
        .Key(1.5f * Bulk, Crouch);

    private Pose Kicking(int kick) => Pose.Mix(Thrown, kick % 2 == 0 ? Crouch : Roar, 0.4f).Raised(0.2f);

    /// <summary>Whatever its bulk, it struggles for as long as a grab holds it.</summary>
    private Motion Grabbed()
    {
        var motion = new Motion("grabbed", Stance).Sound(0.28f, Cry("hurt"));
        for (int kick = 1; kick <= 6; kick++)
            motion.Key(kick * 0.18f, Kicking(kick));
        return motion.Key(1.3f, Crouch, Ease.In).Key(1.55f, Stance);
    }

    private Motion Fall() => new Motion("fall", Stance) { GroundlessUntil = float.MaxValue }
        .Key(0.3f, Kicking(1), Ease.Out).Key(1.2f, Thrown.Raised(-8), Ease.In);
}
