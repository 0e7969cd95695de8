namespace Orvane.Art.Monsters;

/// <summary>
/// One kind of monster. It models its body, shows a few telling poses, and brings its own gait and blows; the clips
/// that all monsters need are made from those poses.
/// </summary>
internal abstract partial class Monster(string name, Skeleton bones, float shadowRadius)
{
    private const float DashFactor = 1.6f;
    private const float Heavy = 1.3f;
    private const float EntranceSeconds = 1.8f;

    private Figure figure = null!;

    public string Name => Guise?.Name ?? name;

    /// <summary>Without the horns, crown or hair of its kind, since it wears something else.</summary>
    public bool IsBare { get; set; }

    protected Skeleton Bones { get; } = bones;

    /// <summary>The metres a second at which its feet stand still on the ground.</summary>
    protected virtual float Speed => 3;

    /// <summary>Seconds for one round of its gait.</summary>
    protected abstract float Pace { get; }

    /// <summary>
    /// Stretches the time of its reactions. From <see cref="Heavy"/> on, a heavy blow only makes it stagger.
    /// </summary>
    protected virtual float Bulk => 1;

    /// <summary>
    /// Metres of arms or back that stick out between two of its kind, who keep so much further apart.
    /// </summary>
    protected virtual float ElbowRoom => 0;

    /// <summary>How many steps are heard in one round of its gait.</summary>
    protected virtual int Footfalls => 2;

    /// <summary>The height from which it enters; below 0 it breaks out of the ground.</summary>
    protected virtual float EntersFrom => -Bones.Docks.Max(dock => dock.Position.Y);

    protected abstract Pose Stance { get; }

    protected abstract Pose Crouch { get; }

    protected abstract Pose Roar { get; }

    /// <summary>What it holds before the eyes of a hero who has come for it as a chief.</summary>
    protected virtual Pose Boast => Roar;

    /// <summary>From where that is best seen.</summary>
    protected virtual Shot Shot => new(26, -10, -3);

    /// <summary>That, and what other chiefs of its kind hold instead.</summary>
    protected virtual (Pose Pose, Shot Shot)[] Boasts => [(Boast, Shot)];

    protected abstract Pose Recoil { get; }

    /// <summary>Off its feet, halfway to <see cref="Dead"/>.</summary>
    protected abstract Pose Thrown { get; }

    protected abstract Pose Dead { get; }

    protected virtual Edge[] Edges => [];

    /// <summary>
    /// What each of <see cref="Blows"/> does. It reaches as far as the range of its AI row and its radius together.
    /// </summary>
    protected abstract Blow[] Strikes { get; }

    public Figure Make()
    {
        figure = new(Name, Bones)
        {
            ShadowRadius = shadowRadius,
            Role = Role.Monster,
            Tint = Guise?.Tint,
        };
        Body.Placed(Vector3.Zero, Quaternion.Identity, Centimetre, Model);
        if (Guise != null)
            Body.Placed(Vector3.Zero, Quaternion.Identity, Centimetre, () => Disguise(Guise));
        figure.Portrait = PortraitOf(1);
        figure.Edges.AddRange(Edges);
        figure.Motions.AddRange([
            Motion.Loop("idle", 2 * Bulk, phase => Stance + Breath(phase)),
            Run("move", Pace, Speed),
            Run("dash", Pace * 0.78f, Speed * DashFactor),
            Run("ui_enter", Pace, Speed, (int)MathF.Round(EntranceSeconds / Pace)),
            Motion.Loop("ui_sit", 3 * Bulk, phase => Crouch + Breath(phase)),
            LookAround(),
            Dodge(),
            Spawn(),
            Grabbed(),
            Fall().Sound(0.1f, Cry("die")),
            Emote().Sound(0.4f * Bulk, Cry("attack")),
            .. Boasts.Select((boast, i) => Boasting($"emote_{i + 1}", boast.Pose)),
            Hit().Sound(0.02f, Cry("hurt")),
            PowerHit().Sound(0.02f, Cry("hurt")),
            Launched(),
            Stunned(),
            Dissolving(Die()).Sound(0.02f, Cry("die")),
            Die().Ended("dead"),
        ]);
        (figure.Speeds, figure.IsHeavy, figure.ElbowRoom) = ((Speed, Speed * DashFactor), Bulk >= Heavy, ElbowRoom);
        foreach (var (motion, blow) in Blows().Zip(Strikes.Select(InGuise)))
        {
            if (Guise != null && blow.Warns)
                motion.WindUpFor(BossWarningSeconds);
            motion.Sound(Math.Max(0, motion.Blows[0].From - 0.2f * Bulk), Cry("attack"));
            figure.Add(
                blow.Missile != null ? motion : motion.Swishing(Bulk >= Heavy ? "swing_heavy" : "swing_2"),
                blow
            );
        }

        return figure;
    }

    /// <summary>How it is seen in its first boast, its second …</summary>
    public Portrait PortraitOf(int boast) => Portrait.Of(Bones, Body, Boasts[boast - 1].Pose, Boasts[boast - 1].Shot);

    /// <summary>An ordinary blow at whoever stands before it.</summary>
    protected static Blow Ordinary(float reach, float roll, Impact? impact = null) =>
        new(Zone.Arc(reach), impact ?? Impact.Scratch, Flairs.Slash(roll, layers: 1)) { Travel = 0.2f };

    /// <summary>What a thrown victim is hurt by.</summary>
    protected static Blow Hurl(float distance) =>
        new(Zone.Ahead(distance, 1.6f), Impact.KnockDown, Flairs.Shock, Flairs.Dust)
        {
            Sound = "skill_slam",
            Jolt = 1.2f,
        };

    protected abstract void Model();

    /// <summary>What is added to the stance while it waits.</summary>
    protected abstract Pose Breath(float phase);

    /// <summary>One round covers that many metres.</summary>
    protected abstract Pose Gait(float phase, float distance);

    /// <summary>
    /// "attack", "attack_1", "skill" and "skill_1", and "grab" if it is large enough to lift somebody.
    /// </summary>
    protected abstract Motion[] Blows();

    protected virtual Motion Die() =>
        new Motion("die", Stance)
            .Key(0.08f * Bulk, Recoil, Ease.Out)
            .Key(0.3f * Bulk, Thrown)
            .Key(0.52f * Bulk, Dead, Ease.In)
            .Effect(0.52f * Bulk, "fx_dust")
            .Key(0.63f * Bulk, Pose.Mix(Dead, Thrown, 0.14f), Ease.Out)
            .Key(0.76f * Bulk, Dead, Ease.In)
            .Key(1.1f * Bulk, Dead);

    /// <summary>What comes before its <see cref="Boast"/>.</summary>
    protected virtual Motion WindUp(Motion motion) => motion.Key(0.3f * Bulk, Crouch);

    /// <summary>Holds a pose from the motion's end on, shaking its head.</summary>
    protected static Motion Shaking(Motion motion, Pose pose, float seconds)
    {
        const float beat = 0.11f;
        for (int i = 0; i < seconds / beat; i++)
            motion.Key(motion.Length + beat, pose + Pose.Rest.Turn("head", 0, i % 2 * 14 - 7, i % 2 * 8 - 4));
        return motion;
    }

    private static Motion Dissolving(Motion dying) =>
        dying
            .Event(dying.Length - 0.25f, "ChangeMaterials(1)")
            .Effect(dying.Length - 0.25f, "fx_death")
            .Key(dying.Length + 0.45f, dying.At(dying.Length));

    private string Cry(string kind) => $"{name}_{kind}";

    private Motion Run(string clip, float seconds, float speed, int rounds = 1) =>
        Motion
            .Loop(clip, seconds * rounds, phase => FlatFooted(Gait(phase * rounds % 1, speed * seconds)))
            .Moving(speed)
            .Footfalls(Footfalls * rounds, Bulk >= Heavy);

    /// <summary>The heavier it is, the less it tips its feet: long toes would dig into the ground.</summary>
    private Pose FlatFooted(Pose pose) =>
        Bones
            .Limbs.Where(limb => limb.Tool == null)
            .Select(leg => Bones.Bones[leg.End].Name)
            .Aggregate(pose, (flat, foot) => flat.Aim(foot, flat[foot, Channel.Aim].X / (Bulk * Bulk)));

    private Motion Dodge() =>
        new Motion("dodge", Stance)
            .Key(0.08f * Bulk, Crouch)
            .Key(0.25f * Bulk, Pose.Mix(Stance, Recoil, 0.4f).Raised(0.35f), Ease.Out)
            .Key(0.4f * Bulk, Stance, Ease.In)
            .Effect(0.4f * Bulk, "fx_dust")
            .Key(0.48f * Bulk, Crouch, Ease.Out)
            .Key(0.7f * Bulk, Stance)
            .Travel(0.08f * Bulk, -2, 0.32f * Bulk);

    private Motion Emote()
    {
        var motion = Shaking(
            new Motion("emote", Stance).Key(0.3f * Bulk, Crouch).Key(0.55f * Bulk, Roar, Ease.Snap),
            Roar,
            0.6f * Bulk
        );
        return motion.Key(motion.Length + 0.45f * Bulk, Stance).Event(0.55f * Bulk, "Speech()");
    }

    private Motion Boasting(string clip, Pose boast)
    {
        var motion = WindUp(new Motion(clip, Stance));
        float roars = motion.Length + 0.25f * Bulk;
        motion.Key(roars, boast, Ease.Snap).Sound(roars - 0.15f * Bulk, Cry("attack")).Event(roars, "Speech()");
        Shaking(motion, boast, 1.3f);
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
            .Key(0.56f * Bulk, Stance, Ease.In)
            .Effect(0.56f * Bulk, "fx_dust")
            .Key(0.68f * Bulk, Crouch, Ease.Out)
            .Key(1.05f * Bulk, Stance);
    }

    private Motion Hit() =>
        new Motion("hit", Stance)
            .Key(0.07f, Pose.Mix(Stance, Recoil, 1 / Bulk), Ease.Out)
            .Key(0.28f, Pose.Mix(Stance, Crouch, 0.25f))
            .Key(0.45f, Stance);

    private Motion PowerHit() => Floored("power_hit", 0.25f, 0);

    private Motion Launched() => Floored("power_hit_1", 1.9f, 0.5f).Sound(0.02f, Cry("hurt"));

    private Motion Floored(string clip, float height, float flight)
    {
        var motion = new Motion(clip, Stance).Key(0.08f, Recoil, Ease.Out);
        if (Bulk >= Heavy)
        {
            return Shaking(motion.Key(0.3f, Pose.Mix(Stance, Recoil, 1.2f)).Key(0.65f, Crouch), Crouch, 0.3f)
                .Key(1.4f, Stance);
        }
        var down = Pose.Mix(Dead, Thrown, 0.06f);
        return motion
            .Key(0.26f + flight / 2, Thrown.Raised(height), Ease.Out)
            .Key(0.48f + flight, down, Ease.In)
            .Effect(0.48f + flight, "fx_dust")
            .Key(0.58f + flight, Pose.Mix(Dead, Thrown, 0.22f), Ease.Out)
            .Key(0.72f + flight, down, Ease.In)
            .Key(0.85f + flight, down)
            .Key(1.05f + flight, Pose.Mix(Dead, Crouch, 0.5f).Raised(0.26f), Ease.Out)
            .Key(1.22f + flight, Crouch, Ease.In)
            .Key(1.5f + flight, Stance);
    }

    private Motion Stunned()
    {
        var motion = new Motion("power_hit_2", Stance)
            .Key(0.08f, Recoil, Ease.Out)
            .Sound(0.02f, Cry("hurt"))
            .Effect(0.1f, "fx_stun");
        for (int sway = 1; sway <= (Bulk >= Heavy ? 3 : 4); sway++)
            motion.Key(sway * 0.4f, Pose.Mix(Stance, Crouch, 0.6f) + Pose.Rest.Turn("head", 18, 0, sway % 2 * 36 - 18));
        return motion.Key(motion.Length + 0.3f, Stance);
    }

    private Motion LookAround() =>
        new Motion("ui_sit_action", Crouch)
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

    private Motion Fall() =>
        new Motion("fall", Stance) { GroundlessUntil = float.MaxValue }
            .Key(0.3f, Kicking(1), Ease.Out)
            .Key(1.2f, Thrown.Raised(-8), Ease.In);
}
