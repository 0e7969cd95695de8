namespace Orvane.Art.Monsters;

/// <summary>
/// Base class of all kinds of monsters. Subclasses define the body, some poses, the gait and the attacks. This class
/// creates all other animation clips from the poses.
/// </summary>
internal abstract partial class Monster(string name, Skeleton bones, float shadowRadius)
{
    private const float DashFactor = 1.6f;
    private const float HeavyFrom = 1.3f;
    private const float EntranceSeconds = 1.8f;

    private Figure figure = null!;

    public string Name => BossLook?.Name ?? name;

    /// <summary>
    /// True to leave out horns, crowns and hair, so that a boss can have other ornaments on the head.
    /// </summary>
    public bool OmitsHeadgear { get; set; }

    protected Skeleton Bones { get; } = bones;

    /// <summary>Walking speed in metres per second.</summary>
    protected virtual float Speed => 3;

    /// <summary>Duration of one cycle of the gait, in seconds.</summary>
    protected abstract float GaitSeconds { get; }

    /// <summary>
    /// Factor that makes the animations of heavy monsters slower. If it is at least <see cref="HeavyFrom"/>, the
    /// monster only staggers after heavy hits, and does not fall down.
    /// </summary>
    protected virtual float Heaviness => 1;

    /// <summary>Additional distance to other units in metres, for monsters with wide arms or backs.</summary>
    protected virtual float ExtraSpacing => 0;

    /// <summary>Number of footstep sounds in one cycle of the gait.</summary>
    protected virtual int FootstepsPerRound => 2;

    /// <summary>
    /// Height in metres from which the monster drops when it appears. If the height is negative, the monster breaks out
    /// of the ground instead.
    /// </summary>
    protected virtual float EntranceHeight => -Bones.Docks.Max(dock => dock.Position.Y);

    /// <summary>True if the monster only staggers after heavy hits. Lighter monsters fall down.</summary>
    private bool IsHeavy => Heaviness >= HeavyFrom;

    protected abstract Pose Stance { get; }

    protected abstract Pose Crouch { get; }

    protected abstract Pose Roar { get; }

    /// <summary>The first entrance pose of a boss of this kind.</summary>
    protected virtual Pose Boast => Roar;

    /// <summary>Movement of the camera during the first entrance pose of a boss.</summary>
    protected virtual CameraAngle BoastCamera => new(FromDegrees: 26, ToDegrees: -10, DegreesFromAbove: -3);

    /// <summary>
    /// Entrance poses of bosses of this kind, and the movement of the camera during each pose. The first pose is the
    /// clip "emote_1", the second "emote_2", and so on.
    /// </summary>
    protected virtual (Pose Pose, CameraAngle Camera)[] Boasts => [(Boast, BoastCamera)];

    protected abstract Pose Recoiling { get; }

    /// <summary>Pose in the air after a hit, before the monster falls on the ground.</summary>
    protected abstract Pose Thrown { get; }

    protected abstract Pose Dead { get; }

    protected virtual WeaponTrail[] Trails => [];

    /// <summary>
    /// Hit zones and effects of the clips in <see cref="AttackMotions"/>, in the same order. Each zone must reach as
    /// far as the attack range (fRangeMAX in KQ_AI_CHART) plus the radius of the monster. Otherwise the attack can
    /// miss.
    /// </summary>
    protected abstract Attack[] Attacks { get; }

    public Figure CreateFigure()
    {
        figure = new(Name, Bones)
        {
            ShadowRadius = shadowRadius,
            Role = Role.Monster,
            Tint = BossLook?.Tint,
        };
        Body.AddPlaced(Vector3.Zero, Quaternion.Identity, Centimetre, ModelBody);
        if (BossLook != null)
            Body.AddPlaced(Vector3.Zero, Quaternion.Identity, Centimetre, () => ApplyBossLook(BossLook));
        figure.Portrait = PortraitOf(boast: 1);
        figure.Trails.AddRange(Trails);
        figure.Speeds = (Speed, Speed * DashFactor);
        figure.IsHeavy = IsHeavy;
        figure.ExtraSpacing = ExtraSpacing;
        AddMotions();
        AddAttacks();
        return figure;
    }

    /// <summary>
    /// Returns the portrait of the monster in one of its entrance poses. "boast" is the number of the pose, from 1.
    /// </summary>
    public Portrait PortraitOf(int boast) => Portrait.Of(Bones, Body, Boasts[boast - 1].Pose, Boasts[boast - 1].Camera);

    /// <summary>
    /// Creates a normal attack that hits everybody in front of the monster, up to "reach" metres away. "roll" is the
    /// direction of the swing in degrees: 0 is to the left, 180 to the right, and 90 from above.
    /// </summary>
    protected static Attack BasicAttack(float reach, float roll, HitReaction? impact = null) =>
        new(Zone.Arc(reach), impact ?? HitReaction.Scratch, EffectLayers.Slash(roll, layers: 1))
        {
            TravelMetres = 0.2f,
        };

    /// <summary>
    /// Creates the hit for the moment when a grabbed enemy is thrown down. "distance" is how many metres in front of
    /// the monster the enemy lands.
    /// </summary>
    protected static Attack ThrowDown(float distance) =>
        new(Zone.Ahead(distance, radius: 1.6f), Reaction: HitReaction.KnockDown, EffectLayers.Shock, EffectLayers.Dust)
        {
            Sound = "skill_slam",
            CameraShakeDegrees = 1.2f,
        };

    protected abstract void ModelBody();

    /// <summary>Returns small movements, such as breathing. They are added to the stance of an idle monster.</summary>
    protected abstract Pose BreathingPose(float phase);

    /// <summary>
    /// Returns the pose for a phase of walking, from 0 to 1. "distance" is how many metres the monster moves in one
    /// cycle.
    /// </summary>
    protected abstract Pose GaitPose(float phase, float distance);

    /// <summary>
    /// Creates the clips "attack", "attack_1", "skill" and "skill_1". Monsters that can lift an enemy also have "grab".
    /// </summary>
    protected abstract Motion[] AttackMotions();

    /// <summary>Creates the clip in which the monster dies: it is thrown back, falls, and bounces once.</summary>
    protected virtual Motion Die() =>
        new Motion("die", Stance)
            .Keyframe(0.08f * Heaviness, Recoiling, Ease.Out)
            .Keyframe(0.3f * Heaviness, Thrown)
            .Keyframe(0.52f * Heaviness, Dead, Ease.In)
            .ShowEffect(0.52f * Heaviness, "fx_dust")
            .Keyframe(0.63f * Heaviness, Pose.Mix(Dead, Thrown, share: 0.14f), Ease.Out)
            .Keyframe(0.76f * Heaviness, Dead, Ease.In)
            .Keyframe(1.1f * Heaviness, Dead);

    /// <summary>Adds the movements before the entrance pose of a boss.</summary>
    protected virtual Motion StartBoast(Motion motion) => motion.Keyframe(0.3f * Heaviness, Crouch);

    /// <summary>Extends a clip: the monster holds a pose for some seconds and shakes its head.</summary>
    protected static Motion ShakeHead(Motion motion, Pose pose, float seconds)
    {
        const float beat = 0.11f;
        for (int i = 0; i < seconds / beat; i++)
        {
            motion.Keyframe(
                motion.Length + beat,
                pose + Pose.Rest.Turn("head", pitch: 0, yaw: i % 2 * 14 - 7, roll: i % 2 * 8 - 4)
            );
        }
        return motion;
    }

    /// <summary>Extends the clip of a dying monster, so that its body dissolves at the end.</summary>
    private static Motion Dissolve(Motion dying) =>
        dying
            .Event(dying.Length - 0.25f, "ChangeMaterials(1)")
            .ShowEffect(dying.Length - 0.25f, "fx_death")
            .Keyframe(dying.Length + 0.45f, dying.PoseAt(dying.Length));

    private string SoundName(string kind) => $"{name}_{kind}";

    /// <summary>Adds all animation clips except the attacks.</summary>
    private void AddMotions() =>
        figure.Motions.AddRange([
            Motion.Loop("idle", 2 * Heaviness, phase => Stance + BreathingPose(phase)),
            CreateGait("move", GaitSeconds, Speed),
            CreateGait("dash", GaitSeconds * 0.78f, Speed * DashFactor),
            CreateGait("ui_enter", GaitSeconds, Speed, rounds: (int)MathF.Round(EntranceSeconds / GaitSeconds)),
            Motion.Loop("ui_sit", 3 * Heaviness, phase => Crouch + BreathingPose(phase)),
            LookAround(),
            Dodge(),
            Spawn(),
            Grabbed(),
            Fall().PlaySound(0.1f, SoundName("die")),
            Emote().PlaySound(0.4f * Heaviness, SoundName("attack")),
            .. Boasts.Select((boast, i) => CreateBoast($"emote_{i + 1}", boast.Pose)),
            Hit().PlaySound(0.02f, SoundName("hurt")),
            PowerHit().PlaySound(0.02f, SoundName("hurt")),
            Launched(),
            Stunned(),
            Dissolve(Die()).PlaySound(0.02f, SoundName("die")),
            Die().HoldLastPose("dead"),
        ]);

    /// <summary>
    /// Adds the clips of all attacks, with their sounds. If a boss's attack marks the ground, it hits later, so that
    /// players can leave the marked area.
    /// </summary>
    private void AddAttacks()
    {
        foreach (var (motion, attack) in AttackMotions().Zip(Attacks.Select(AsBossAttack)))
        {
            if (BossLook != null && attack.HasWarning)
                motion.DelayFirstHit(BossWarningSeconds);
            motion.PlaySound(Math.Max(0, motion.HitWindows[0].From - 0.2f * Heaviness), SoundName("attack"));
            if (attack.Projectile == null)
                motion.WithSwingSounds(IsHeavy ? "swing_heavy" : "swing_2");
            figure.AddAttack(motion, attack);
        }
    }

    /// <summary>
    /// Creates a looping clip of walking or running. "rounds" is the number of gait cycles in the clip.
    /// </summary>
    private Motion CreateGait(string clip, float secondsPerRound, float speed, int rounds = 1)
    {
        float distance = speed * secondsPerRound;
        return Motion
            .Loop(clip, secondsPerRound * rounds, phase => LevelFeet(GaitPose(phase * rounds % 1, distance)))
            .AtSpeed(speed)
            .WithFootsteps(FootstepsPerRound * rounds, IsHeavy);
    }

    /// <summary>Tilts the feet of heavy monsters less. Otherwise their long toes would sink into the ground.</summary>
    private Pose LevelFeet(Pose pose)
    {
        foreach (var leg in Bones.Limbs.Where(limb => limb.Tool == null))
        {
            string foot = Bones.Bones[leg.End].Name;
            float pitch = pose[foot, Channel.Aim].X;
            pose = pose.Aim(foot, pitch / (Heaviness * Heaviness));
        }
        return pose;
    }

    /// <summary>Creates the clip of a jump backwards.</summary>
    private Motion Dodge() =>
        new Motion("dodge", Stance)
            .Keyframe(0.08f * Heaviness, Crouch)
            .Keyframe(0.25f * Heaviness, Pose.Mix(Stance, Recoiling, share: 0.4f).RaisedBy(0.35f), Ease.Out)
            .Keyframe(0.4f * Heaviness, Stance, Ease.In)
            .ShowEffect(0.4f * Heaviness, "fx_dust")
            .Keyframe(0.48f * Heaviness, Crouch, Ease.Out)
            .Keyframe(0.7f * Heaviness, Stance)
            .Travel(0.08f * Heaviness, metres: -2, 0.32f * Heaviness);

    /// <summary>Creates the clip of a roar. Some monsters also say a line.</summary>
    private Motion Emote()
    {
        var motion = ShakeHead(
            new Motion("emote", Stance)
                .Keyframe(0.3f * Heaviness, Crouch)
                .Keyframe(0.55f * Heaviness, Roar, Ease.Overshoot),
            Roar,
            0.6f * Heaviness
        );
        return motion.Keyframe(motion.Length + 0.45f * Heaviness, Stance).Event(0.55f * Heaviness, "Speech()");
    }

    /// <summary>Creates the entrance clip of a boss, who holds a pose and says a line.</summary>
    private Motion CreateBoast(string clip, Pose boast)
    {
        const float holdSeconds = 1.3f;
        var motion = StartBoast(new Motion(clip, Stance));
        float boastTime = motion.Length + 0.25f * Heaviness;
        motion
            .Keyframe(boastTime, boast, Ease.Overshoot)
            .PlaySound(boastTime - 0.15f * Heaviness, SoundName("attack"))
            .Event(boastTime, "Speech()");
        ShakeHead(motion, boast, holdSeconds);
        return motion.Keyframe(motion.Length + 0.45f * Heaviness, Stance);
    }

    /// <summary>
    /// Creates the clip in which a monster appears: it drops from above, or breaks out of the ground.
    /// </summary>
    private Motion Spawn()
    {
        bool breaksOutOfGround = EntranceHeight < 0;
        var firstPose = (breaksOutOfGround ? Crouch : Roar).RaisedBy(EntranceHeight);
        var motion = new Motion("spawn", firstPose) { IgnoresGroundUntil = breaksOutOfGround ? 0.4f * Heaviness : 0 };
        motion.ShowEffect(0, "fx_spawn");
        if (breaksOutOfGround)
            motion.Keyframe(0.4f * Heaviness, Roar.RaisedBy(0.3f / Heaviness), Ease.Out);
        return motion
            .Keyframe(0.56f * Heaviness, Stance, Ease.In)
            .ShowEffect(0.56f * Heaviness, "fx_dust")
            .Keyframe(0.68f * Heaviness, Crouch, Ease.Out)
            .Keyframe(1.05f * Heaviness, Stance);
    }

    private Motion Hit() =>
        new Motion("hit", Stance)
            .Keyframe(0.07f, Pose.Mix(Stance, Recoiling, 1 / Heaviness), Ease.Out)
            .Keyframe(0.28f, Pose.Mix(Stance, Crouch, share: 0.25f))
            .Keyframe(0.45f, Stance);

    private Motion PowerHit() => KnockedDown("power_hit", height: 0.25f, flight: 0);

    private Motion Launched() =>
        KnockedDown("power_hit_1", height: 1.9f, flight: 0.5f).PlaySound(0.02f, SoundName("hurt"));

    /// <summary>
    /// Creates the clip after a heavy hit: the monster is thrown down and gets up again. A heavy monster only staggers.
    /// </summary>
    /// <param name="height">How high the monster is thrown, in metres.</param>
    /// <param name="flight">Seconds that are added to the time in the air.</param>
    private Motion KnockedDown(string clip, float height, float flight)
    {
        var motion = new Motion(clip, Stance).Keyframe(0.08f, Recoiling, Ease.Out);
        if (IsHeavy)
        {
            motion.Keyframe(0.3f, Pose.Mix(Stance, Recoiling, share: 1.2f)).Keyframe(0.65f, Crouch);
            return ShakeHead(motion, Crouch, seconds: 0.3f).Keyframe(1.4f, Stance);
        }

        var lying = Pose.Mix(Dead, Thrown, share: 0.06f);
        return motion
            .Keyframe(0.26f + flight / 2, Thrown.RaisedBy(height), Ease.Out)
            .Keyframe(0.48f + flight, lying, Ease.In)
            .ShowEffect(0.48f + flight, "fx_dust")
            .Keyframe(0.58f + flight, Pose.Mix(Dead, Thrown, share: 0.22f), Ease.Out)
            .Keyframe(0.72f + flight, lying, Ease.In)
            .Keyframe(0.85f + flight, lying)
            .Keyframe(1.05f + flight, Pose.Mix(Dead, Crouch, share: 0.5f).RaisedBy(0.26f), Ease.Out)
            .Keyframe(1.22f + flight, Crouch, Ease.In)
            .Keyframe(1.5f + flight, Stance);
    }

    /// <summary>Creates the clip of a stunned monster, which sways with a hanging head.</summary>
    private Motion Stunned()
    {
        var motion = new Motion("power_hit_2", Stance)
            .Keyframe(0.08f, Recoiling, Ease.Out)
            .PlaySound(0.02f, SoundName("hurt"))
            .ShowEffect(0.1f, "fx_stun");
        var bentForwards = Pose.Mix(Stance, Crouch, share: 0.6f);
        int swayCount = IsHeavy ? 3 : 4;
        for (int sway = 1; sway <= swayCount; sway++)
        {
            float headRoll = sway % 2 * 36 - 18;
            motion.Keyframe(sway * 0.4f, bentForwards + Pose.Rest.Turn("head", pitch: 18, yaw: 0, headRoll));
        }
        return motion.Keyframe(motion.Length + 0.3f, Stance);
    }

    private Motion LookAround() =>
        new Motion("ui_sit_action", Crouch)
            .Keyframe(
                0.4f * Heaviness,
                Pose.Mix(Crouch, Stance, share: 0.3f) + Pose.Rest.Turn("head", pitch: -8, yaw: -30)
            )
            .Keyframe(1 * Heaviness, Pose.Mix(Crouch, Stance, share: 0.3f) + Pose.Rest.Turn("head", pitch: -8, yaw: 30))
            .Keyframe(1.5f * Heaviness, Crouch);

    private Pose KickingPose(int kick) => Pose.Mix(Thrown, kick % 2 == 0 ? Crouch : Roar, share: 0.4f).RaisedBy(0.2f);

    /// <summary>
    /// Creates the clip of a grabbed monster, which kicks until it is dropped. It is equally long for all monsters,
    /// because it must match the attacker's clip.
    /// </summary>
    private Motion Grabbed()
    {
        var motion = new Motion("grabbed", Stance).PlaySound(0.28f, SoundName("hurt"));
        for (int kick = 1; kick <= 6; kick++)
            motion.Keyframe(kick * 0.18f, KickingPose(kick));
        return motion.Keyframe(1.3f, Crouch, Ease.In).Keyframe(1.55f, Stance);
    }

    private Motion Fall() =>
        new Motion("fall", Stance) { IgnoresGroundUntil = float.MaxValue }
            .Keyframe(0.3f, KickingPose(1), Ease.Out)
            .Keyframe(1.2f, Thrown.RaisedBy(-8), Ease.In);
}
